/*
 * Imports STEP files and measures the geometry that arises: closed surfaces, volume, area,
 * position, names and messages. Whole parts are compared with a table beside them; for
 * peculiarities the tests change the text of a good file, or write a short one, and import that.
 * All measuring helpers read the one global model, so a case makes its own Testdeck before it
 * imports and keeps it until it has measured.
 */
#include "geometry/stepimport.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <filesystem>
#include <fstream>
#include <map>
#include <regex>
#include <sstream>

#include "formats/deck.h"
#include "geometry/cadimport.h"
#include "model/element.h"
#include "model/geometrie.h"
#include "model/knoten.h"
#include "model/modellpruefung.h"
#include "model/text.h"
#include "model/vektor.h"
#include "orte.h"

using namespace korvex;

namespace {

// One row of the table: the counts must be met exactly, volume and area within a tolerance.
struct Werte {
  int koerper, flaechen;
  double volumen, inhalt;
};
std::map<std::string, Werte> werte_lesen(const std::string& ordner) {
  std::map<std::string, Werte> werte;
  std::ifstream datei(ordner + "/werte.tsv");
  std::string zeile, name;
  // The first line holds the headings.
  std::getline(datei, zeile);
  while (std::getline(datei, zeile)) {
    std::istringstream felder(zeile);
    Werte w;
    felder >> name >> w.koerper >> w.flaechen >> w.volumen >> w.inhalt;
    // Cut at the first dot, so that the key equals the stem of the file name: quader.step becomes
    // quader.
    werte[name.substr(0, name.find('.'))] = w;
  }
  return werte;
}

// Sums over the triangles of the first components. An edge counts up one way and down the other.
struct Messung {
  int flaechen = 0, offene_kanten = 0;
  double volumen = 0, inhalt = 0;
};
Messung geometrie_messen(int bauteile) {
  Messung m;
  // Corners are the same only if their coordinates agree exactly. Neighbouring faces must
  // therefore share the very same points along an edge, or it counts as open.
  std::map<std::array<float, 3>, int> ecken;
  std::map<std::pair<int, int>, int> kanten;
  for (int g = 1; g <= geometrie_anzahl(); ++g) {
    // Components beyond the given number are left out, such as a profile that the file holds
    // besides its bodies.
    if (geometrietyp_lesen(g) != GEOMETRIE_FLAECHE || geometrie_bauteilnummer_lesen(g) > bauteile) continue;
    ++m.flaechen;
    for (int d = 1; d <= geometriedreieck_anzahl(g); ++d) {
      Vektor p[3];
      int k[3];
      for (int i = 0; i < 3; ++i) {
        const float* xyz = geometriepunkt(g, geometriedreieck(g, d)[i + 1]);
        p[i] = vektor(xyz);
        // A new corner gets the next free number, a known one keeps its own.
        k[i] = ecken.try_emplace({xyz[0], xyz[1], xyz[2]}, static_cast<int>(ecken.size())).first->second;
      }
      for (int i = 0; i < 3; ++i) {
        const int a = k[i], b = k[(i + 1) % 3];
        // Both directions share one entry. Two triangles that run against each other add up to 0;
        // a missing neighbour or one turned over leaves a rest.
        kanten[std::minmax(a, b)] += a < b ? 1 : -1;
      }
      // The signed volume of the tetrahedron between triangle and origin. What lies outside the
      // body cancels out, provided that the surface is closed; it is positive only if the
      // triangles face outwards.
      m.volumen += spatprodukt(p[0], p[1], p[2]) / 6;
      m.inhalt += laenge(kreuzprodukt(p[1] - p[0], p[2] - p[0])) / 2;
    }
  }
  for (const auto& [kante, summe] : kanten) m.offene_kanten += summe != 0;
  return m;
}

// The box around a component.
struct Kasten {
  // Turned inside out, so that the first point sets both corners. A component without faces keeps
  // these values and fails any comparison.
  Vektor unten = {1e30, 1e30, 1e30}, oben = {-1e30, -1e30, -1e30};
};
Kasten kasten_messen(int bauteil) {
  Kasten k;
  for (int g = 1; g <= geometrie_anzahl(); ++g) {
    if (geometrietyp_lesen(g) != GEOMETRIE_FLAECHE || geometrie_bauteilnummer_lesen(g) != bauteil) continue;
    for (int i = 1; i <= geometriepunkt_anzahl(g); ++i) {
      const Vektor p = vektor(geometriepunkt(g, i));
      k.unten = {std::min(k.unten.x, p.x), std::min(k.unten.y, p.y), std::min(k.unten.z, p.z)};
      k.oben = {std::max(k.oben.x, p.x), std::max(k.oben.y, p.y), std::max(k.oben.z, p.z)};
    }
  }
  return k;
}

int anzahl_vom_typ(int typ) {
  int anzahl = 0;
  for (int g = 1; g <= geometrie_anzahl(); ++g) anzahl += geometrietyp_lesen(g) == typ;
  return anzahl;
}

// Replaces every occurrence and fails the test if there is none, since an unchanged file would
// prove nothing.
std::string ersetzt(std::string text, const std::string& alt, const std::string& neu) {
  std::size_t i = text.find(alt);
  EXPECT_NE(i, std::string::npos) << alt;
  // Goes on behind the inserted text, so that the new text may contain the old one without an
  // endless loop.
  for (; i != std::string::npos; i = text.find(alt, i + neu.size())) text.replace(i, alt.size(), neu);
  return text;
}

std::string teil(const std::string& name) { return std::string(KORVEX_TEILE) + "/" + name + ".step"; }

}  // namespace

// Everyday parts, and those that show one peculiarity each.
TEST(Stepimport, TeileSindGeschlossenUndHabenIhrVolumen) {
  int dateien = 0;
  for (const std::string& ordner : {std::string(KORVEX_TEILE), std::string(KORVEX_TEILE) + "/proben"}) {
    const std::map<std::string, Werte> werte = werte_lesen(ordner);
    for (const auto& eintrag : std::filesystem::directory_iterator(ordner)) {
      std::string name = eintrag.path().stem();
      // The damaged files have a test of their own.
      if (eintrag.path().extension() != ".step" || name.starts_with("kaputt")) continue;
      SCOPED_TRACE(name);
      // Must come before the ending is cut off below. A name with its own row in the table is
      // taken as it stands.
      const double mm = !werte.contains(name) && name.ends_with("_zoll") ? 25.4 : 1;  // the same numbers in inches
      // Variants of a part share its row, as they describe the same body in another way.
      for (const char* endung : {"_zoll", "_grad", "_ohne_naht", "_versetzt"})
        if (!werte.contains(name) && name.ends_with(endung)) name.resize(name.size() - std::string(endung).size());
      // Throws if a part has no row, so a new file cannot go unchecked.
      const Werte& w = werte.at(name);
      // Lengths count once, areas twice and volumes three times: 25.4 cubed makes 16387 cubic
      // millimetres of one cubic inch.
      const double volumen = w.volumen * mm * mm * mm, inhalt = w.inhalt * mm * mm;
      const Testdeck deck(IMPORT);
      const Importergebnis e = stepdatei_einlesen(eintrag.path());
      EXPECT_STREQ(e.meldung, nullptr) << e.betroffene;
      const Messung m = geometrie_messen(w.koerper);
      EXPECT_EQ(anzahl_vom_typ(GEOMETRIE_BAUTEIL), w.koerper + (name == "drehteil"));  // its file holds its profile, too
      EXPECT_EQ(m.flaechen, w.flaechen);
      EXPECT_EQ(m.offene_kanten, 0);
      EXPECT_NEAR(m.volumen, volumen, (name == "linse" ? 0.1 : 0.005) * volumen);  // a slim one, of flat triangles
      EXPECT_NEAR(m.inhalt, inhalt, 0.005 * inhalt);
      ++dateien;
    }
  }
  // Without this an empty folder would pass.
  EXPECT_GT(dateien, 50);
}

// Files name the placement of the part first or that of the assembly.
TEST(Stepimport, BauteileStehenAnIhremPlatzInDerBaugruppe) {
  const std::string text = dateiinhalt(teil("baugruppe_versetzt"));
  // Catches the two placements separately, so that the second round can swap them. Both orders
  // must put the part in the same place.
  const std::regex lagen("(ITEM_DEFINED_TRANSFORMATION\\('','',)(#\\d+),(#\\d+)");
  for (const char* reihenfolge : {"$1$2,$3", "$1$3,$2"}) {
    SCOPED_TRACE(reihenfolge);
    const Testdeck deck(IMPORT);
    deck.schreiben("teil.step", std::regex_replace(text, lagen, reihenfolge));
    EXPECT_STREQ(stepdatei_einlesen(deck.pfad("teil.step")).meldung, nullptr);
    const auto [unten, oben] = kasten_messen(2);
    // The distances of both corners of the box are added, so one limit covers position and size.
    EXPECT_LT(laenge(unten - Vektor{110, 14, 14}) + laenge(oben - Vektor{140, 26, 26}), 0.05);
  }
}

TEST(Stepimport, LaengenWerdenMillimeter) {
  const std::string zoll = dateiinhalt(teil("proben/quader_zoll")), meter = dateiinhalt(teil("proben/quader_meter"));
  // A second context in centimetres, to which the body does not belong. It must appear in the
  // message but not change the size.
  const std::string zweite_einheit =
      "DATA;\n#9000=(GLOBAL_UNIT_ASSIGNED_CONTEXT((#9001))REPRESENTATION_CONTEXT('',''));\n"
      "#9001=(LENGTH_UNIT()NAMED_UNIT(*)SI_UNIT(.CENTI.,.METRE.));\n";
  const std::string einheiten = "GLOBAL_UNIT_ASSIGNED_CONTEXT";
  struct Fall {
    std::string text;
    double faktor;
    Vektor groesse;
    const char* einheit;
  };
  // The size is the number in the file times its unit times the wanted factor: 4 inches are 101.6
  // mm, and 203.2 with factor 2. A unit called an inch but measuring 2.5 mm must go by its
  // measure, 4 * 2.5 = 10, and is then named by it. Plain millimetres need no mention, hence the
  // empty text.
  for (const Fall& fall : {
           Fall{zoll, 1, {101.6, 25.4, 12.7}, "Zoll"},
           {zoll, 2, {203.2, 50.8, 25.4}, "Zoll"},
           {meter, 1, {100, 25, 12.5}, "Meter"},
           {ersetzt(meter, "SI_UNIT($,.METRE.)", "SI_UNIT(.MILLI.,.METRE.)"), 10, {1, 0.25, 0.125}, ""},
           {ersetzt(zoll, "MEASURE(25.4)", "MEASURE(2.5)"), 1, {10, 2.5, 1.25}, "Einheiten von 2.5 mm"},
           {ersetzt(zoll, "DATA;", zweite_einheit), 1, {101.6, 25.4, 12.7}, "Zoll, Zentimeter"},
           {ersetzt(meter, einheiten, ");\n#9000=(" + einheiten), 1, {100, 25, 12.5}, "Meter"},  // not in the body's context
       }) {
    SCOPED_TRACE(fall.einheit);
    const Testdeck deck(IMPORT);
    deck.schreiben("teil.step", fall.text);
    const Importergebnis e = caddatei_importieren({deck.pfad("teil.step"), 0, 0, fall.faktor});
    EXPECT_STREQ(e.meldung, nullptr);
    EXPECT_EQ(e.einheit, fall.einheit);
    const auto [unten, oben] = kasten_messen(1);
    // Only the size is compared, not the place.
    EXPECT_LT(laenge(oben - unten - fall.groesse), 1e-4);
  }
}

// A body counts in the units of its context, its place in those of the assembly.
TEST(Stepimport, JedesTeilHatSeineEinheiten) {
  const std::string text = dateiinhalt(teil("baugruppe_versetzt")), mm = "SI_UNIT(.MILLI.,.METRE.)";
  struct Fall {
    int einheit;  // of the file: that of the assembly is the first one, that of the bolt the third
    Vektor unten, oben;
  };
  // The bolt sits at x = 100 and reaches from 10 to 40 in its own coordinates. With the assembly
  // in centimetres only the place grows: 1000 + 10 to 1000 + 40. With the bolt in centimetres only
  // its body does: 100 + 100 to 100 + 400.
  for (const Fall& fall : {Fall{0, {1010, 14, 14}, {1040, 26, 26}}, {2, {200, 140, 140}, {500, 260, 260}}}) {
    SCOPED_TRACE(fall.einheit);
    std::size_t i = text.find(mm);
    // Steps on to the wanted occurrence. ersetzt would change all of them at once.
    for (int k = 0; k < fall.einheit; ++k) i = text.find(mm, i + 1);
    const Testdeck deck(IMPORT);
    // In small letters, which must be understood as well.
    deck.schreiben("teil.step", text.substr(0, i) + "SI_UNIT(.centi.,.metre.)" + text.substr(i + mm.size()));
    const Importergebnis e = stepdatei_einlesen(deck.pfad("teil.step"));
    EXPECT_STREQ(e.meldung, nullptr);
    EXPECT_EQ(e.einheit, "Millimeter, Zentimeter");
    const auto [unten, oben] = kasten_messen(2);
    EXPECT_LT(laenge(unten - fall.unten) + laenge(oben - fall.oben), 0.5);
  }
}

// One dimension in degrees made every cone of the file a wrong one.
TEST(Stepimport, WinkelZaehlenWieDerKontextSagt) {
  const std::string bogen = dateiinhalt(teil("kegelstumpf")), grad = dateiinhalt(teil("kegelstumpf_grad"));
  // A degree that no context refers to. The cone of this file counts in radians and must stay as
  // it is.
  const std::string mass =
      "DATA;\n#9000=(CONVERSION_BASED_UNIT('DEGREE',#9001)NAMED_UNIT(*)PLANE_ANGLE_UNIT());\n"
      "#9001=PLANE_ANGLE_MEASURE_WITH_UNIT(PLANE_ANGLE_MEASURE(0.01745329),#9002);\n"
      "#9002=(NAMED_UNIT(*)PLANE_ANGLE_UNIT()SI_UNIT($,.RADIAN.));\n";
  // The first pattern finds the factor of the degree, which is then pointed at an entity that does
  // not exist; the second finds the angle unit of the context, which is then dropped.
  const std::regex umrechnung("'DEGREE',#\\d+"), winkel("(GLOBAL_UNIT_ASSIGNED_CONTEXT\\s*\\(\\(#\\d+),#\\d+");
  const std::pair<const char*, std::string> faelle[] = {
      {"a dimension in degrees", ersetzt(bogen, "DATA;", mass)},
      {"another name", ersetzt(grad, "'DEGREE'", "'Altgrad'")},
      {"no factor", std::regex_replace(grad, umrechnung, "'degree',#9999")},
      {"no unit in the context", std::regex_replace(grad, winkel, "$1")},
  };
  // All four describe the same frustum. The factor must do without the known name, and the name
  // without the factor.
  for (const auto& [name, text] : faelle) {
    SCOPED_TRACE(name);
    const Testdeck deck(IMPORT);
    deck.schreiben("teil.step", text);
    EXPECT_STREQ(stepdatei_einlesen(deck.pfad("teil.step")).meldung, nullptr);
    EXPECT_NEAR(geometrie_messen(1).volumen, 408.41, 0.005 * 408.41);
  }
}

TEST(Stepimport, ZeichenInNamenSindKeineSyntax) {
  const Testdeck deck(IMPORT);
  // Within quotes a semicolon, a number sign, a bracket and the start of a comment are plain text,
  // and two quotes stand for one.
  std::string text = ersetzt(dateiinhalt(teil("quader")), "ADVANCED_FACE(''", "ADVANCED_FACE('f;#1(''x'/* ' ; */");
  // Puts a new number and name in front and opens a comment, which swallows the old ones.
  text = ersetzt(text, "PRODUCT('", "PRODUCT('7','Halter ''A(1;'/*");
  text = ersetzt(text, "MANIFOLD_SOLID_BREP(", "MANIFOLD_SOLID_BREP  (\r\n ");
  // The search starts behind the new name, because the name of the face holds the start of a
  // comment, too. The last quote before the list then becomes the end of the comment and an empty
  // description, so that the entity is whole again.
  const std::size_t produkt = text.find("/*", text.find("Halter")), komma = text.find("',(", produkt);
  text.replace(komma, 1, "*/,''");
  deck.schreiben("namen.step", text);
  EXPECT_STREQ(stepdatei_einlesen(deck.pfad("namen.step")).meldung, nullptr);
  const Messung m = geometrie_messen(1);
  EXPECT_EQ(m.flaechen, 6);
  EXPECT_NEAR(m.volumen, 240, 1e-3);
  // The component is written last, behind its faces.
  EXPECT_EQ(geometriename(geometrie_anzahl()), "Halter 'A(1;");

  // The ways to write special letters: four hex digits each after X2, eight after X4, two after X,
  // and S, which adds 128 to the code of the next letter, so that d becomes ä. A doubled backslash
  // is a single one, and the X behind it is no command.
  deck.schreiben("umlaute.step", ersetzt(text, "A(1;", R"(\X2\00C400DF\X0\ \X4\000000E4\X0\\X\E4\S\d \\X)"));
  EXPECT_STREQ(stepdatei_einlesen(deck.pfad("umlaute.step")).meldung, nullptr);
  EXPECT_EQ(geometriename(geometrie_anzahl()), R"(Halter 'Äß äää \X)");
}

// Free curves, in a file that counts angles in degrees.
TEST(Stepimport, KurvenWerdenBalken) {
  // All curves but the line lie about (1, 0, 0), so their x values are shifted by one. The point
  // #18 has only two coordinates.
  constexpr char kopf[] =
      "ISO-10303-21;\nDATA;\n"
      "#1=(CONVERSION_BASED_UNIT('degree',#2)NAMED_UNIT(*)PLANE_ANGLE_UNIT());\n"
      "#10=CARTESIAN_POINT('',(1.,0.,0.)); #11=DIRECTION('',(0.,0.,1.)); #12=DIRECTION('',(1.,0.,0.));\n"
      "#13=AXIS2_PLACEMENT_3D('',#10,#11,#12);#14=VECTOR('',#12,1.);#15=LINE('',#10,#14);\n"
      "#16=CIRCLE('',#13,5.);#17=ELLIPSE('',#13,5.,2.);#18=CARTESIAN_POINT('',(11.,0.));\n"
      "#8=PARABOLA('',#13,1.);#9=HYPERBOLA('',#13,2.,2.);\n";
  struct Fall {
    const char* kurve;
    double groesse;
    int balken;
    Vektor anfang, mitte, ende;
  };
  const double r = 5 * std::sqrt(0.5), s = std::sqrt(0.75), x = 2 * std::cosh(4), y = 2 * std::sinh(4);
  // A length of 10 at size 3 gives three bars, and at size 20 still one. The quarter circle is
  // 7.85 long and gets 7 bars; against its sense the same ends span the other three quarters,
  // 23.56 long, with 23 bars. On the parabola parameter 3 lies at (1 + 9, 2 * 3), and its middle
  // is that of the parameters 3 and -1.
  for (const Fall& fall : {
           Fall{"#15,(#10),(#18),.T.", 3, 3, {1, 0, 0}, {6, 0, 0}, {11, 0, 0}},
           Fall{"#15,(#10),(#18),.T.", 20, 1, {1, 0, 0}, {6, 0, 0}, {11, 0, 0}},
           Fall{"#15,(PARAMETER_VALUE(2.)),(PARAMETER_VALUE(4.)),.T.", 1, 2, {3, 0, 0}, {4, 0, 0}, {5, 0, 0}},
           Fall{"#16,(PARAMETER_VALUE(0.)),(PARAMETER_VALUE(90.)),.T.", 1, 7, {6, 0, 0}, {1 + r, r, 0}, {1, 5, 0}},
           Fall{"#16,(PARAMETER_VALUE(0.)),(PARAMETER_VALUE(90.)),.F.", 1, 23, {6, 0, 0}, {1 - r, -r, 0}, {1, 5, 0}},
           Fall{"#9,(PARAMETER_VALUE(-4.)),(PARAMETER_VALUE(4.)),.T.", 50, 3, {1 + x, -y, 0}, {3, 0, 0}, {1 + x, y, 0}},
           Fall{"#8,(PARAMETER_VALUE(3.)),(PARAMETER_VALUE(-1.)),.F.", 5, 2, {10, 6, 0}, {2, 2, 0}, {2, -2, 0}},
           Fall{"#17,(PARAMETER_VALUE(30.)),(PARAMETER_VALUE(90.)),.T.", 9, 1, {1 + 5 * s, 1, 0}, {3.5, 2 * s, 0}, {1, 2, 0}},
       }) {
    SCOPED_TRACE(fall.kurve);
    const Testdeck deck(IMPORT);
    deck.schreiben("kurve.stp", std::string(kopf) + "#20=TRIMMED_CURVE(''," + fall.kurve + ",.PARAMETER.);");
    EXPECT_STREQ(viewer_stepdatei_einlesen(deck.pfad("kurve.stp"), fall.groesse, 0).meldung, nullptr);
    EXPECT_EQ(modellfehler_bestimmen(), "");
    ASSERT_EQ(element_anzahl(), fall.balken);
    // An open chain has one node more than bars; more would mean that neighbours do not share
    // theirs.
    EXPECT_EQ(knoten_anzahl(), fall.balken + 1);
    const int n = geometriepunkt_anzahl(1);
    const Vektor anfang = vektor(geometriepunkt(1, 1)), ende = vektor(geometriepunkt(1, n));
    EXPECT_LT(laenge(anfang - fall.anfang) + laenge(ende - fall.ende), 1e-5);
    // A line consists of its two ends alone, so its middle has to be computed. On the other curves
    // the 51st point lies halfway in the parameter.
    const Vektor mitte = n == 2 ? 0.5 * (anfang + ende) : vektor(geometriepunkt(1, 51));
    EXPECT_LT(laenge(mitte - fall.mitte), 1e-5);
  }
}

// Some files name the wrong side of a surface. The head of a screw without a seam has a face on either side of its circle.
TEST(Stepimport, SchleifenSagenWasAussenIst) {
  // Swaps the sense of all faces, by way of X: without that step the second replacement would turn
  // back what the first had just changed. Since no semicolon may lie between, a match stays within
  // one entity.
  const auto umgedreht = [](const std::string& text) {
    return std::regex_replace(
        std::regex_replace(std::regex_replace(text, std::regex(R"((ADVANCED_FACE\([^;]*\.)T(\.\);))"), "$1X$2"),
                           std::regex(R"((ADVANCED_FACE\([^;]*\.)F(\.\);))"), "$1T$2"),
        std::regex(R"((ADVANCED_FACE\([^;]*\.)X(\.\);))"), "$1F$2");
  };
  const std::string linse = dateiinhalt(teil("proben/linsenkopf"));
  struct Fall {
    const char* name;
    std::string text;
    double volumen;
  };
  // The volumes are those of the proper parts, with their sign. The last case also cuts each loop
  // of three edges down to its first one, which removes the seam.
  for (const Fall& fall : {
           Fall{"lochplatte", umgedreht(dateiinhalt(teil("lochplatte"))), 67852.74},
           {"kegel", umgedreht(dateiinhalt(teil("kegel"))), 261.80},
           {"linsenkopf", umgedreht(linse), 54.772},
           {"linsenkopf ohne Naht",
            std::regex_replace(umgedreht(linse), std::regex(R"(EDGE_LOOP\('',\((#\d+),#\d+,#\d+\)\))"), "EDGE_LOOP('',($1))"),
            54.772},
       }) {
    SCOPED_TRACE(fall.name);
    const Testdeck deck(IMPORT);
    deck.schreiben("teil.step", fall.text);
    EXPECT_STREQ(stepdatei_einlesen(deck.pfad("teil.step")).meldung, nullptr);
    EXPECT_NEAR(geometrie_messen(1).volumen, fall.volumen, 0.005 * fall.volumen);
  }
}

// The vertex at a tip lies beside it, or beyond.
TEST(Stepimport, WenigeStellen) {
  for (const char* name : {"spitzbohrung", "linsenkopf", "halber_kegel", "durchbohrte_kugel"}) {
    std::string text = dateiinhalt(teil(std::string("proben/") + name));
    double genau = 0;
    // Must fall, as each round shortens the text of the one before and lost digits do not come
    // back. The first round also gives the volume that the others are measured by.
    for (const int stellen : {9, 5, 4, 3}) {
      SCOPED_TRACE(formatiert("%s, %i", name, stellen));
      // Cuts digits off without rounding: with 4 places 1.23456 becomes 1.2345.
      const std::regex weitere(formatiert(R"((CARTESIAN_POINT\('',\([^)]*?\.\d{%i})\d+)", stellen));
      // One pass shortens only one number of each point, so three coordinates take three passes.
      for (int i = 0; i < 3; ++i) text = std::regex_replace(text, weitere, "$1");
      const Testdeck deck(IMPORT);
      deck.schreiben("teil.step", text);
      EXPECT_STREQ(stepdatei_einlesen(deck.pfad("teil.step")).meldung, nullptr);
      const Messung m = geometrie_messen(1);
      // However coarse the points are, the faces must still meet exactly.
      EXPECT_EQ(m.offene_kanten, 0);
      if (stellen == 9) genau = m.volumen;
      EXPECT_NEAR(m.volumen, genau, 0.002 * genau);
    }
  }
}

// Knots one apart, which the file leaves out. The control points are (0, 0), (2, 4), (4, 0), (6, 4) and (8, 0).
TEST(Stepimport, SplinesOhneKnoten) {
  struct Fall {
    const char* kurve;
    Vektor anfang, mitte, ende;
  };
  // The middle of the first arc is a quarter of the outer points and half of the inner one: (0 + 4
  // + 4) / 4 = 2, and (0 + 8 + 0) / 4 = 2. Five points make two arcs that meet at the third. The
  // uniform curve begins halfway between its first two points, the quasi-uniform one at its first.
  // A weight of 3 pulls the middle up to 24 / 8 = 3.
  for (const Fall& fall : {
           Fall{"BEZIER_CURVE('',2,(#1,#2,#3),.UNSPECIFIED.,.F.,.F.)", {0, 0, 0}, {2, 2, 0}, {4, 0, 0}},
           {"BEZIER_CURVE('',2,(#1,#2,#3,#4,#5),.UNSPECIFIED.,.F.,.F.)", {0, 0, 0}, {4, 0, 0}, {8, 0, 0}},
           {"UNIFORM_CURVE('',2,(#1,#2,#3),.UNSPECIFIED.,.F.,.F.)", {1, 2, 0}, {2, 3, 0}, {3, 2, 0}},
           {"QUASI_UNIFORM_CURVE('',2,(#1,#2,#3,#4),.UNSPECIFIED.,.F.,.F.)", {0, 0, 0}, {3, 2, 0}, {6, 4, 0}},
           {"(BEZIER_CURVE()BOUNDED_CURVE()B_SPLINE_CURVE(2,(#1,#2,#3),.UNSPECIFIED.,.F.,.F.)CURVE()"
            "GEOMETRIC_REPRESENTATION_ITEM()RATIONAL_B_SPLINE_CURVE((1.,3.,1.))REPRESENTATION_ITEM(''))",
            {0, 0, 0},
            {2, 3, 0},
            {4, 0, 0}},
       }) {
    SCOPED_TRACE(fall.kurve);
    const Testdeck deck(IMPORT);
    std::string text = "DATA;\n";
    for (int i = 0; i < 5; ++i) text += formatiert("#%i=CARTESIAN_POINT('',(%i.,%i.,0.));\n", i + 1, 2 * i, i % 2 * 4);
    // Wrapped in a composite curve of a single segment.
    deck.schreiben("kurve.stp", text + "#6=" + fall.kurve +
                                    ";\n#7=COMPOSITE_CURVE_SEGMENT(.CONTINUOUS.,.T.,#6);#8=COMPOSITE_CURVE('',(#7),.F.);");
    EXPECT_STREQ(stepdatei_einlesen(deck.pfad("kurve.stp")).meldung, nullptr);
    ASSERT_EQ(geometrie_anzahl(), 1);
    // With 101 points the 51st lies exactly at half the parameter range.
    ASSERT_EQ(geometriepunkt_anzahl(1), 101);
    EXPECT_LT(laenge(vektor(geometriepunkt(1, 1)) - fall.anfang), 1e-5);
    EXPECT_LT(laenge(vektor(geometriepunkt(1, 51)) - fall.mitte), 1e-5);
    EXPECT_LT(laenge(vektor(geometriepunkt(1, 101)) - fall.ende), 1e-5);
  }
}

// A quarter of a cylinder, drawn from a trimmed circle. That one is no curve of its own.
TEST(Stepimport, FlaecheAusBegrenzterKurve) {
  const Testdeck deck(IMPORT);
  // The surface extrudes the trimmed circle #9, while the edges run on the full circles #7 and #8.
  // No angle unit is given, so the end of the trim, a quarter turn, is in radians.
  deck.schreiben("flaeche.stp", R"(DATA;
#1=CARTESIAN_POINT('',(0.,0.,0.));#2=DIRECTION('',(0.,0.,1.));#3=DIRECTION('',(1.,0.,0.));#4=AXIS2_PLACEMENT_3D('',#1,#2,#3);
#5=CARTESIAN_POINT('',(0.,0.,4.));#6=AXIS2_PLACEMENT_3D('',#5,#2,#3);#7=CIRCLE('',#4,5.);#8=CIRCLE('',#6,5.);
#9=TRIMMED_CURVE('',#7,(PARAMETER_VALUE(0.)),(PARAMETER_VALUE(1.5707963267948966)),.T.,.PARAMETER.);
#10=VECTOR('',#2,1.);#11=SURFACE_OF_LINEAR_EXTRUSION('',#9,#10);
#21=CARTESIAN_POINT('',(5.,0.,0.));#22=CARTESIAN_POINT('',(0.,5.,0.));
#23=CARTESIAN_POINT('',(0.,5.,4.));#24=CARTESIAN_POINT('',(5.,0.,4.));
#31=VERTEX_POINT('',#21);#32=VERTEX_POINT('',#22);#33=VERTEX_POINT('',#23);#34=VERTEX_POINT('',#24);
#41=LINE('',#22,#10);#42=LINE('',#21,#10);
#51=EDGE_CURVE('',#31,#32,#7,.T.);#52=EDGE_CURVE('',#32,#33,#41,.T.);
#53=EDGE_CURVE('',#34,#33,#8,.T.);#54=EDGE_CURVE('',#31,#34,#42,.T.);
#61=ORIENTED_EDGE('',*,*,#51,.T.);#62=ORIENTED_EDGE('',*,*,#52,.T.);
#63=ORIENTED_EDGE('',*,*,#53,.F.);#64=ORIENTED_EDGE('',*,*,#54,.F.);
#71=EDGE_LOOP('',(#61,#62,#63,#64));#72=FACE_OUTER_BOUND('',#71,.T.);#73=ADVANCED_FACE('',(#72),#11,.T.);
)");
  const Importergebnis e = stepdatei_einlesen(deck.pfad("flaeche.stp"));
  EXPECT_STREQ(e.meldung, nullptr) << e.betroffene;
  // The trimmed circle must serve the surface only and not turn up as a curve besides.
  EXPECT_EQ(anzahl_vom_typ(GEOMETRIE_KURVE), 0);
  // A quarter of the circumference times the height: 7.854 * 4 = 31.4.
  EXPECT_NEAR(geometrie_messen(1).inhalt, std::acos(-1.) / 2 * 5 * 4, 0.05);
}

TEST(Stepimport, WasFehltWirdGenannt) {
  const Testdeck deck(IMPORT);
  EXPECT_STREQ(stepdatei_einlesen(deck.pfad("keine.stp")).meldung, MELDUNG_KEINE_GEOMETRIE);
  // References to parts, but no shape at all, which deserves another message than an empty file.
  deck.schreiben("verweise.stp", "DATA;\n#1=NEXT_ASSEMBLY_USAGE_OCCURRENCE('1','','',#2,#3,$);\n");
  EXPECT_STREQ(stepdatei_einlesen(deck.pfad("verweise.stp")).meldung, MELDUNG_NUR_BAUGRUPPE);
  const std::string text = dateiinhalt(teil("zylinder"));
  // Steps of 61 characters cut in the middle of names, numbers and entities alike. Each of these
  // files must end in some message and not in a crash.
  for (std::size_t laenge = 0; laenge < text.find("#109 ="); laenge += 61) {  // cut off before the last face
    deck.schreiben("ab.stp", text.substr(0, laenge));
    EXPECT_STRNE(stepdatei_einlesen(deck.pfad("ab.stp")).meldung, nullptr);
  }
  // A kind of surface that the import does not know, in an otherwise whole file.
  const std::string fremd = ersetzt(text, "CYLINDRICAL_SURFACE", "OFFSET_SURFACE");
  deck.schreiben("fremd.stp", ersetzt(fremd, "PRODUCT('", "PRODUCT('','Deckel','"));
  // The deck is still the one from the imports above, so only the increase counts.
  const int vorher = geometrie_anzahl();
  const Importergebnis e = stepdatei_einlesen(deck.pfad("fremd.stp"));
  EXPECT_STREQ(e.meldung, MELDUNG_OHNE_FLAECHEN);
  // The name of the part and the number of the face in the file, by which a user can find it.
  EXPECT_EQ(e.betroffene, "Deckel #17");
  EXPECT_EQ(geometrie_anzahl() - vorher, 3);  // both ends and the component
}

// Edges that lie far off their surface: a cylinder without width, a point that is a kilometre away.
TEST(Stepimport, BeschaedigteFlaechenFehlen) {
  for (const auto& [name, flaechen] : {std::pair("kaputt_radius", 2), {"kaputt_punkt", 1}}) {
    SCOPED_TRACE(name);
    const Testdeck deck(IMPORT);
    EXPECT_STREQ(stepdatei_einlesen(teil(std::string("proben/") + name)).meldung, MELDUNG_OHNE_FLAECHEN);
    // What is sound must stay: only the damaged faces are left out, not the whole part.
    EXPECT_EQ(anzahl_vom_typ(GEOMETRIE_FLAECHE), flaechen);
  }
}
