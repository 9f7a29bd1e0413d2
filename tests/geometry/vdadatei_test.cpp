/*
 * Writes small VDA files as text, imports them with caddatei_importieren and measures the model
 * that comes out. Vda collects the text: its helpers for curves and patches end in satz, which
 * breaks a statement into numbered lines, and a curve is written before the face that names it.
 * Testdeck provides the folder for the file, and modell_messen gives shells, area and volume by
 * group name, to be compared with values worked out from the geometry. An element size of 0 leaves
 * the choice to the import.
 */
#include <gtest/gtest.h>

#include <cmath>
#include <regex>
#include <set>

#include "formats/deck.h"
#include "geometry/cadimport.h"
#include "geometry/modellinhalt.h"

using namespace korvex;

namespace {

// Each number brings its comma in front, so the text can be put straight behind the orders of a
// statement. Values are rounded to six decimals.
std::string zahlen(std::initializer_list<double> werte) {
  std::string text;
  for (const double x : werte) text += ", " + std::to_string(x);
  return text;
}

// Writes statements in lines of 72 columns, with line numbers behind them.
struct Vda {
  std::string text;
  int zeilen = 0, kurven = 0;

  void zeile(std::string inhalt) {
    // This pads short lines and would also cut longer ones, so callers have to stay within 72
    // characters. The eight digits behind make it 80 columns.
    inhalt.resize(72, ' ');
    text += inhalt + std::to_string(10000000 + ++zeilen) + "\n";
  }
  void satz(const std::string& kopf, const std::string& werte) {
    zeile(kopf);  // alone on its line
    std::size_t anfang = 0;
    while (werte.size() - anfang > 60) {
      // The search starts at the 61st character and goes back, so a line ends with a comma and no
      // number is torn apart. A stretch of 61 characters without a comma would keep the loop from
      // moving on.
      const std::size_t komma = werte.rfind(',', anfang + 60);
      zeile(werte.substr(anfang, komma + 1 - anfang));
      anfang = komma + 1;
    }
    zeile(werte.substr(anfang));
  }
  // Writes the curve and its place on the surface at once and returns the name for the loop of a
  // face. The surface should therefore be written before, the face after.
  std::string kurve(const std::string& flaeche, const std::string& werte) {
    const std::string nummer = std::to_string(++kurven);
    satz("SURF" + nummer + " = CURVE /", werte);  // a name is no keyword
    satz("C" + nummer + " = CONS /", flaeche + ", SURF" + nummer + ", 0., 1.");
    return "C" + nummer;
  }
  std::string strecke(const std::string& flaeche, const Vektor& a, const Vektor& b) {
    const Vektor d = b - a;
    // One segment from 0 to 1 with two coefficients per coordinate: the start and the way to the
    // end.
    return kurve(flaeche, "1, 0., 1., 2" + zahlen({a.x, d.x, a.y, d.y, a.z, d.z}));
  }
  // A patch from a along u and v with its four edges, as a face of its own. It may have a hole.
  void viereck(const std::string& name, const Vektor& a, const Vektor& u, const Vektor& v, const std::vector<Vektor>& loch = {}) {
    // Four coefficients per coordinate: the corner, the step along u, the step along v, and 0 for
    // the mixed term, which keeps the patch a parallelogram.
    satz("F" + name + " = SURF /", "1, 1, 0., 1., 0., 1., 2, 2" + zahlen({a.x, u.x, v.x, 0, a.y, u.y, v.y, 0, a.z, u.z, v.z, 0}));
    std::string schleife = "F" + name + (loch.empty() ? ", 1, 4" : ", 2, 4");
    // The edges follow each other around the patch, but the last three are drawn against that
    // direction, so the import has to turn them itself.
    for (const auto& [p, q] : {std::pair(a, a + u), {a + u + v, a + u}, {a + v, a + u + v}, {a, a + v}})
      schleife += ", " + strecke("F" + name, p, q) + ", 0., 1.";
    if (!loch.empty()) schleife += ", " + std::to_string(loch.size());
    for (std::size_t i = 0; i < loch.size(); ++i)
      schleife += ", " + strecke("F" + name, loch[i], loch[(i + 1) % loch.size()]) + ", 0., 1.";
    satz("FA" + name + " = FACE /", schleife);
  }
};

}  // namespace

TEST(Vdadatei, FlickenMitMassstabUndGruppe) {
  const Testdeck deck(IMPORT);
  Vda vda;
  vda.zeile("P1 = POINT / 1.,");
  vda.zeile("2., 3.");
  vda.viereck("1", {0, 0, 0}, {4, 0, 0}, {0, 2, 0});
  vda.satz("DECKEL = GROUP /", "FA1, F1");
  deck.schreiben("teil.vda", vda.text);
  EXPECT_STREQ(caddatei_importieren({deck.pfad("teil.vda"), 10, FLAECHEN, 10}).meldung, nullptr);
  const auto inhalt = modell_messen();
  ASSERT_TRUE(inhalt.contains("DECKEL"));
  // Scaled by 10 the patch measures 40 x 20, which gives 4 x 2 elements of size 10 and an area of
  // 800. The group names both the face and its surface, yet the area counts once.
  EXPECT_EQ(inhalt.at("DECKEL").schalen, 8);
  EXPECT_NEAR(inhalt.at("DECKEL").flaeche, 800, 1e-3);
}

// Each set has names of its own. Comments end as they like, and zeros may be left out.
TEST(Vdadatei, ZweiSetsMitGleichenNamen) {
  const Testdeck deck(IMPORT);
  Vda vda;
  vda.zeile("Auftrag 12/91, Stuttgart,");
  vda.viereck("1", {0, 0, 0}, {4, 0, 0}, {0, 2, 0});
  vda.satz("DECKEL = GROUP /", "FA1");
  // Starting over makes the curve names repeat as well. Otherwise the second set would go on with
  // C5 and only F1 and FA1 would meet their doubles.
  vda.kurven = 0;
  vda.viereck("1", {0, 0, 10}, {6, 0, 0}, {0, 3, 0});
  vda.satz("BODEN = GROUP /", "FA1");
  // Eight blanks replace eight characters, so the line numbers stay in their columns.
  deck.schreiben("teil.vda", std::regex_replace(vda.text, std::regex("0\\.000000,"), "        ,"));
  EXPECT_STREQ(caddatei_importieren({deck.pfad("teil.vda"), 1, FLAECHEN, 1}).meldung, nullptr);
  const auto inhalt = modell_messen();
  EXPECT_EQ(inhalt.at("DECKEL").schalen, 8);
  EXPECT_EQ(inhalt.at("BODEN").schalen, 18);
}

// Six patches, each with curves of its own: they close all the same.
TEST(Vdadatei, WuerfelWirdGefuellt) {
  const Testdeck deck(IMPORT);
  Vda vda;
  const Vektor o = {0, 0, 0}, x = {3, 0, 0}, y = {0, 3, 0}, z = {0, 0, 3};
  vda.viereck("1", o, x, y), vda.viereck("2", z, x, y), vda.viereck("3", o, y, z);
  vda.viereck("4", x, y, z), vda.viereck("5", o, x, z), vda.viereck("6", y, x, z);
  deck.schreiben("teil.vda", vda.text);
  EXPECT_STREQ(caddatei_importieren({deck.pfad("teil.vda"), 1, FLAECHEN | VOLUMEN, 1}).meldung, nullptr);
  const auto inhalt = modell_messen();
  EXPECT_EQ(inhalt.at("VDA-Flaechen1").schalen, 54);
  EXPECT_NEAR(inhalt.at("VDA-Volumen1").volumen, 27, 1e-3);

  std::string offen = vda.text;
  // An unknown keyword of the same length takes the sixth face away without shifting a column, and
  // the cube is left open.
  offen.replace(offen.find("FA6 = FACE"), 10, "FA6 = FAXE");
  deck.schreiben("offen.vda", offen);
  const Importergebnis e = caddatei_importieren({deck.pfad("offen.vda"), 1, VOLUMEN, 1});
  EXPECT_STREQ(e.meldung, MELDUNG_NICHT_GESCHLOSSEN);
  EXPECT_EQ(e.betroffene, "VDA-Flaechen1(1)");
}

// Faces that end beside each other. The size is left to the import: a large part closes over gaps that suit its elements, a small
// one over a hundredth of a millimetre, which is more than suits them.
TEST(Vdadatei, KleineSpaltenSchliessenSich) {
  for (const auto& [masse, spalt] : {std::pair(Vektor{100, 60, 40}, 0.02), {{10, 6, 4}, 0.007}}) {
    const Testdeck deck(IMPORT);
    Vda vda;
    const Vektor x = {masse.x, 0, 0}, y = {0, masse.y, 0}, z = {0, 0, masse.z};
    // Two faces that meet are moved at right angles to each other, so their edges lie weg *
    // sqrt(2) = spalt apart: 0.02 comes from moves of about 0.0141.
    const double weg = spalt / std::sqrt(2);  // of each face: those that meet go in different directions
    vda.viereck("1", Vektor{0, 0, weg}, x, y), vda.viereck("2", z + Vektor{0, 0, weg}, x, y);
    vda.viereck("3", Vektor{weg, 0, 0}, y, z), vda.viereck("4", x + Vektor{weg, 0, 0}, y, z);
    vda.viereck("5", Vektor{0, weg, 0}, x, z), vda.viereck("6", y + Vektor{0, weg, 0}, x, z);
    // In the replacement text two dollar signs stand for one, so the comment lines in the file
    // begin with two.
    deck.schreiben("teil.vda", std::regex_replace(vda.text, std::regex("\n"), "\n$$$$ a comment\n"));
    EXPECT_STREQ(caddatei_importieren({deck.pfad("teil.vda"), 0, VOLUMEN, 1}).meldung, nullptr) << spalt;
    const double volumen = masse.x * masse.y * masse.z;
    EXPECT_NEAR(modell_messen().at("VDA-Volumen1").volumen / volumen, 1, 5e-3);
  }
}

// Two halves of a sheet, 0.02 apart. The first one has a slit of 0.06, far narrower than its elements.
TEST(Vdadatei, EinSchlitzIstKeineSpalte) {
  constexpr double breite = 0.06;
  const Testdeck deck(IMPORT);
  Vda vda;
  const Vektor x = {500, 0, 0}, y = {0, 500, 0};
  // The second loop is the slit, 300 long and 0.06 wide. It is three times as wide as the gap
  // between the halves, which has to close.
  vda.viereck("1", {0, 0, 0}, x, y, {{100, 250, 0}, {100, 250 + breite, 0}, {400, 250 + breite, 0}, {400, 250, 0}});
  vda.viereck("2", {500.02, 0, 0}, x, y);
  deck.schreiben("teil.vda", vda.text);
  EXPECT_STREQ(caddatei_importieren({deck.pfad("teil.vda"), 0, FLAECHEN, 1}).meldung, nullptr);
  EXPECT_EQ(modell_messen().size(), 1) << "the halves have come apart";
  std::set<float> seiten;
  for (int k = 1; k <= knoten_anzahl(); ++k) {
    const Vektor p = vektor(knotenkoordinaten(k));
    // The slit runs from x = 100 to 400, so this window stays away from its ends. Its nodes should
    // lie at y = 250 and 250.06; a closed slit would leave one value.
    if (std::abs(p.x - 250) < 50 && std::abs(p.y - 250) < 1) seiten.insert(static_cast<float>(p.y));
  }
  EXPECT_EQ(seiten.size(), 2) << "the slit is closed";
}

// A quarter of a cylinder with radius 5 and height 4, as a polynomial of degree 3, with and without a window.
TEST(Vdadatei, GebogeneFlaecheMitLoch) {
  constexpr double r = 5, h = 4, k = 0.5522847498;
  // Coefficients of 1, t, t^2 and t^3. The arc starts at (5, 0), and at t = 1 they add up to (0,
  // 5): for x, 5 + 0 - 6.716 + 1.716 = 0.
  const double x[] = {r, 0, 3 * r * (k - 1), r * (2 - 3 * k)}, y[] = {0, 3 * r * k, 3 * r * (1 - 2 * k), r * (3 * k - 2)};
  for (const bool loch : {false, true}) {
    const Testdeck deck(IMPORT);
    Vda vda;
    // Four coefficients along the arc and two along the height make eight per coordinate. In x and
    // y the height terms are 0, in z just the one for the height is set, so z runs from 0 to h.
    vda.satz("F1 = SURF /", "1, 1, 0., 1., 0., 1., 4, 2" + zahlen({x[0], x[1], x[2], x[3], 0, 0, 0, 0}) +
                                zahlen({y[0], y[1], y[2], y[3], 0, 0, 0, 0}) + zahlen({0, 0, 0, 0, h, 0, 0, 0}));
    const auto bogen = [&](double z) {
      return vda.kurve("F1", "1, 0., 1., 4" + zahlen({x[0], x[1], x[2], x[3], y[0], y[1], y[2], y[3], z, 0, 0, 0}));
    };
    std::string schleifen = std::string("F1, ") + (loch ? "2" : "1") + ", 4";
    schleifen += ", " + bogen(0) + ", 0., 1., " + vda.strecke("F1", {0, r, 0}, {0, r, h}) + ", 0., 1., " + bogen(h) +
                 ", 0., 1., " + vda.strecke("F1", {r, 0, 0}, {r, 0, h}) + ", 0., 1.";
    const auto auf = [&](double t, double z) {
      return Vektor{x[0] + t * (x[1] + t * (x[2] + t * x[3])), y[0] + t * (y[1] + t * (y[2] + t * y[3])), z};
    };
    if (loch) {
      schleifen += ", 4";
      // The window lies between heights 1 and 3. Its edges are straight, so the two across the arc
      // are chords.
      for (const auto& [p, q] : {std::pair(auf(0.4, 1), auf(0.6, 1)),
                                 {auf(0.6, 1), auf(0.6, 3)},
                                 {auf(0.6, 3), auf(0.4, 3)},
                                 {auf(0.4, 3), auf(0.4, 1)}})
        schleifen += ", " + vda.strecke("F1", p, q) + ", 0., 1.";
    }
    vda.satz("FA1 = FACE /", schleifen);
    deck.schreiben("teil.vda", vda.text);
    const Importergebnis e = caddatei_importieren({deck.pfad("teil.vda"), 0.3, FLAECHEN, 1});
    EXPECT_STREQ(e.meldung, nullptr) << e.betroffene;
    // The whole face has pi / 2 * 5 * 4 = 31.4. The window takes its height of 2 times the chord,
    // a little less than the arc, which the tolerance of one percent covers.
    const double ganz = std::acos(-1.) / 2 * r * h, ausschnitt = loch ? 2 * laenge(auf(0.6, 1) - auf(0.4, 1)) : 0;
    EXPECT_NEAR(modell_messen().at("VDA-Flaechen1").flaeche + ausschnitt, ganz, 0.01 * ganz);
  }
}

// One surface all around, bounded by a circle, its seam, the other circle, and the seam once more: a pin, or a cone whose second
// circle is a point. It may show inwards: then it is turned before the body is filled.
TEST(Vdadatei, GeschlosseneFlaecheMitNaht) {
  constexpr double r = 5, h = 20, k = 0.5522847498;
  for (const bool spitz : {false, true})
    for (const bool verkehrt : {false, true}) {
      SCOPED_TRACE(::testing::Message() << spitz << verkehrt);
      std::array<double, 4> x = {r, 0, 3 * r * (k - 1), r * (2 - 3 * k)},
                            y = {0, 3 * r * k, 3 * r * (1 - 2 * k), r * (3 * k - 2)};
      const auto mal = [](double f, const std::array<double, 4>& a) { return zahlen({f * a[0], f * a[1], f * a[2], f * a[3]}); };
      const std::array<double, 4> eins = {1, 0, 0, 0};
      // Radius factor and height of the two circles. With a factor of 0 the second circle shrinks
      // to the tip of the cone.
      const double weite[] = {1, spitz ? 0. : 1.}, hoehe[] = {0, h};
      const std::string parameter = ", 0., 1., 2., 3., 4.", grenzen = ", 0., 1.";
      std::string mantel = "4, 1" + parameter + grenzen, kreis[] = {"4" + parameter, "4" + parameter};
      for (int viertel = 0; viertel < 4; ++viertel) {
        // Exchanging the ends runs the surface from the top down. It stays in the same place, but
        // its normal points the other way.
        const int von = verkehrt, bis = !verkehrt;
        mantel += ", 4, 2" + mal(weite[von], x) + mal(weite[bis] - weite[von], x) + mal(weite[von], y) +
                  mal(weite[bis] - weite[von], y) + mal(hoehe[von], eins) + mal(hoehe[bis] - hoehe[von], eins);
        for (const int i : {0, 1}) kreis[i] += ", 4" + mal(weite[i], x) + mal(weite[i], y) + mal(hoehe[i], eins);
        // Together with the change of sign below, this turns the arc by a quarter: (x, y) becomes
        // (-y, x). The next arc starts at (0, r), where the last one ended.
        std::swap(x, y);
        for (double& a : x) a = -a;
      }
      Vda vda;
      vda.satz("F1 = SURF /", mantel);
      // The seam is written once and named twice in the loop, so both sides of the surface meet in
      // the same curve.
      const std::string naht = vda.strecke("F1", {r, 0, 0}, {weite[1] * r, 0, h}) + grenzen;
      vda.satz("FA1 = FACE /", "F1, 1, 4, " + vda.kurve("F1", kreis[0]) + grenzen + ", " + naht + ", " +
                                   vda.kurve("F1", kreis[1]) + grenzen + ", " + naht);
      // The cone needs a lid at the bottom only, the pin one at each end.
      for (int i = 0; i < (spitz ? 1 : 2); ++i) {
        const std::string name = std::to_string(i + 2);
        // The lid is cut from a square from -9 to 9, larger than the circle of radius 5, so its
        // loop alone decides the outline.
        vda.satz("F" + name + " = SURF /",
                 "1, 1, 0., 1., 0., 1., 2, 2" + zahlen({-9, 18, 0, 0, -9, 0, 18, 0, hoehe[i], 0, 0, 0}));
        vda.satz("FA" + name + " = FACE /", "F" + name + ", 1, 1, " + vda.kurve("F" + name, kreis[i]) + grenzen);
      }
      const Testdeck deck(IMPORT);
      deck.schreiben("teil.vda", vda.text);
      const Importergebnis e = caddatei_importieren({deck.pfad("teil.vda"), 2, VOLUMEN, 1});
      EXPECT_STREQ(e.meldung, nullptr) << e.betroffene;
      const double richtig = std::acos(-1.) * r * r * h / (spitz ? 3 : 1);
      EXPECT_NEAR(summe(modell_messen()).volumen, richtig, 0.003 * richtig);
    }
}

// One of the 16 flat sides of a ring. In which direction its loop runs doesn't matter: it is never the other 15.
TEST(Vdadatei, EinStueckEinesRings) {
  // Corner u around the ring and v around its square section. The table is the cosine at quarter
  // turns, and read three places further on it is the sine. The remainders close the ring: corner
  // 4 is corner 0. For u = 1, v = 1 the radius is 10 and the corner (0, 10, 3).
  const auto ecke = [](int u, int v) {
    constexpr int x[] = {1, 0, -1, 0};
    const double radius = 10 + 3 * x[v % 4];
    return Vektor{radius * x[u % 4], radius * x[(u + 3) % 4], 3. * x[(v + 3) % 4]};
  };
  for (const bool andersherum : {false, true}) {
    SCOPED_TRACE(andersherum);
    const std::string parameter = ", 0., 1., 2., 3., 4.";
    std::string ring = "4, 4" + parameter + parameter;
    for (int v = 0; v < 4; ++v)
      for (int u = 0; u < 4; ++u) {
        // d is what the fourth corner lacks after a, b and c, so the patch passes through all four
        // corners.
        const Vektor a = ecke(u, v), b = ecke(u + 1, v) - a, c = ecke(u, v + 1) - a, d = ecke(u + 1, v + 1) - a - b - c;
        ring += ", 2, 2" + zahlen({a.x, b.x, c.x, d.x, a.y, b.y, c.y, d.y, a.z, b.z, c.z, d.z});
      }
    Vda vda;
    vda.satz("F1 = SURF /", ring);
    std::vector<Vektor> ecken = {ecke(1, 1), ecke(2, 1), ecke(2, 2), ecke(1, 2)};
    if (andersherum) std::ranges::reverse(ecken);
    std::string schleife = "F1, 1, 4";
    for (int i = 0; i < 4; ++i) schleife += ", " + vda.strecke("F1", ecken[i], ecken[(i + 1) % 4]) + ", 0., 1.";
    vda.satz("FA1 = FACE /", schleife);
    const Testdeck deck(IMPORT);
    deck.schreiben("teil.vda", vda.text);
    caddatei_importieren({deck.pfad("teil.vda"), 1, FLAECHEN, 1});
    // The side is a trapezoid with parallel edges of 10 * sqrt(2) and 7 * sqrt(2). The middles of
    // these edges are sqrt(13.5) apart, so the area is about 44.2.
    const double breite = laenge(ecke(1, 1) - ecke(2, 1)), innen = laenge(ecke(1, 2) - ecke(2, 2));
    const double hoehe = laenge(0.5 * (ecke(1, 1) + ecke(2, 1)) - 0.5 * (ecke(1, 2) + ecke(2, 2)));
    const double richtig = (breite + innen) / 2 * hoehe;
    EXPECT_NEAR(summe(modell_messen()).flaeche, richtig, 0.01 * richtig);
  }
}

TEST(Vdadatei, AbgeschnittenKommtWasDaIst) {
  Vda vda;
  vda.viereck("1", {0, 0, 0}, {4, 0, 0}, {0, 2, 0});
  vda.viereck("2", {0, 0, 0}, {4, 0, 0}, {0, 0, 2});
  // A line takes 81 characters with its end, so steps of 97 cut at a different column from one
  // step to the next. The first file is empty.
  for (std::size_t laenge = 0; laenge < vda.text.size(); laenge += 97) {
    SCOPED_TRACE(laenge);
    const Testdeck deck(IMPORT);
    deck.schreiben("teil.vda", vda.text.substr(0, laenge));
    const Importergebnis e = caddatei_importieren({deck.pfad("teil.vda"), 1, FLAECHEN, 1});
    // Either face gives 4 x 2 elements, so a remainder would mean that half a face was taken over.
    EXPECT_EQ(element_anzahl() % 8, 0);  // whole faces
    // Without elements there has to be a message, so that a file with nothing usable doesn't pass
    // in silence.
    EXPECT_TRUE(element_anzahl() || e.meldung);
    EXPECT_EQ(modellfehler_bestimmen(), "");
  }
}
