// From a CAD file to the stresses of the part.
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <fstream>
#include <functional>
#include <sstream>

#include "geometry/cadimport.h"
#include "geometry/modellinhalt.h"
#include "laeufe/lauf.h"
#include "model/speicher.h"
#include "orte.h"

using namespace korvex;

namespace {

using Ortsfrage = std::function<bool(const Vektor&)>;

// The part as a deck of its own: clamped at x = 0.
std::string deck(const std::string& teil, double groesse, const std::string& querkontraktion) {
  // The import and the helpers below work on one model in memory. It is emptied first so that
  // nodes of an earlier part can't slip into this deck, and it stays filled afterwards, because
  // druck() and kraft() look up their places in it.
  daten_initialisieren();
  const Importergebnis e = caddatei_importieren({std::string(KORVEX_TEILE) + "/proben/" + teil + ".step", groesse, VOLUMEN, 1});
  // A function that returns a value can't use ASSERT, so a failed import is recorded here and the
  // deck is still built.
  EXPECT_STREQ(e.meldung, nullptr) << e.betroffene;
  std::ostringstream knoten, elemente, fest;
  // With the default of six digits 123.45678 would become 123.457, enough to shift nodes of a fine
  // mesh.
  knoten.precision(9);
  for (int k = 1; k <= knoten_anzahl(); ++k) {
    const Vektor p = knotenort(k);
    knoten << k << ", " << p.x << ", " << p.y << ", " << p.z << "\n";
    // The tolerance takes in nodes that the mesher left slightly off the plane. "1, 3" holds the
    // directions 1 to 3.
    if (std::abs(p.x) < 1e-4) fest << k << ", 1, 3\n";
  }
  for (int i = 1; i <= element_anzahl(); ++i) {
    elemente << i;
    // Entry 0 holds the number of nodes, the nodes themselves start at 1.
    for (int k = 1; k <= elementknoten_lesen(i)[0]; ++k) elemente << ", " << elementknoten_lesen(i)[k];
    elemente << "\n";
  }
  // The step stays open: a caller appends its loads and then `ausgabe`, which ends it. The type is
  // written as C3D10 for whatever was meshed, so the import has to deliver tetrahedra of ten
  // nodes.
  return "*NODE\n" + knoten.str() + "*ELEMENT, TYPE=C3D10, ELSET=V\n" + elemente.str() +
         "*SOLID SECTION, ELSET=V, MATERIAL=M\n*MATERIAL, NAME=M\n*ELASTIC\n210000., " + querkontraktion + "\n*BOUNDARY\n" +
         fest.str() + "*STEP\n*STATIC\n";
}
const std::string ausgabe = "*NODE FILE\nU, RF, NS\n*END STEP\n";

// Elements and sides whose corners all lie there.
std::string druck(const Ortsfrage& dort) {
  // Reads the model in memory, so deck() must have run for the same part before. Side s of element
  // i becomes the label P<s> with a pressure of 1.
  std::ostringstream text;
  for (int i = 1; i <= element_anzahl(); ++i)
    for (int s = 1; s <= 4; ++s) {
      // Counted from 1 like the element's nodes: the three corners stand in 1 to 3, hence the
      // range from ecken + 1 up to, but not including, ecken + 4. Nodes between the corners are
      // not asked.
      int ecken[5] = {};
      seitenknoten_ohne_physik_bestimmen(1, i, s, ecken);
      if (std::all_of(ecken + 1, ecken + 4, [&](int k) { return dort(knotenort(k)); })) text << i << ", P" << s << ", 1.\n";
    }
  return "*DLOAD\n" + text.str();
}

std::vector<int> knoten_suchen(const Ortsfrage& dort) {
  std::vector<int> knoten;
  for (int k = 1; k <= knoten_anzahl(); ++k)
    if (dort(knotenort(k))) knoten.push_back(k);
  return knoten;
}

// Shared by the nodes there.
std::string kraft(const Ortsfrage& dort, int richtung, double wert) {
  // The shares are equal and add up to `wert`, whatever the mesh: 1000 on 300 nodes gives 3.333333
  // each, as std::to_string writes six decimals. Where no node matches, the loop doesn't run and
  // nothing is divided by zero.
  const std::vector<int> knoten = knoten_suchen(dort);
  std::string text = "*CLOAD\n";
  for (const int k : knoten)
    text += std::to_string(k) + ", " + std::to_string(richtung) + ", " + std::to_string(wert / knoten.size()) + "\n";
  return text;
}

// Equivalent stress after von Mises, from three normal and three shear components. The loop
// compares twice its square and takes the root once at the end: a pure pull of 10 gives 100 + 0 +
// 100 = 200, and sqrt(200 / 2) = 10. If no node lies there the result is 0, which fails against
// the positive values expected below.
double groesste_spannung(const Lauf& lauf, const Ortsfrage& dort) {
  double groesste = 0;
  for (const auto& [k, s] : lauf.werte(EB_KNOTENSPANNUNG))
    if (dort(knotenort(k)))
      groesste = std::max(groesste, (s[0] - s[1]) * (s[0] - s[1]) + (s[1] - s[2]) * (s[1] - s[2]) +
                                        (s[2] - s[0]) * (s[2] - s[0]) + 6 * (s[3] * s[3] + s[4] * s[4] + s[5] * s[5]));
  return std::sqrt(groesste / 2);
}

int verzerrte_elemente() {
  int anzahl = 0;
  for (int e = 1; e <= element_anzahl(); ++e) {
    std::vector<Vektor> ecken;
    // Corners alone are handed over; the nodes in the middle of the edges play no part in this
    // judgement.
    for (int k = 1; k <= elementgestalt(elementtyp_lesen(e)).ecken; ++k) ecken.push_back(knotenort(elementknoten_lesen(e)[k]));
    float wert[4];
    anzahl += gestaltfehler(elementtyp_lesen(e), ecken, wert) != 0;
  }
  return anzahl;
}

}  // namespace

// The size comes from the part. What gmsh leaves beside the body of one of them is an open face.
TEST(Cadteile, AlleTeileWerdenGefuellt) {
  for (const std::string& ordner : {std::string(KORVEX_TEILE), std::string(KORVEX_TEILE) + "/proben"}) {
    std::ifstream werte(ordner + "/werte.tsv");
    std::string name;
    // Drops the heading of the table; `name` merely serves as a place to put it.
    std::getline(werte, name);
    // The condition reads a whole row and ends the loop when one is incomplete. `flaechen` and
    // `oberflaeche` are read to keep the columns in step and are not compared.
    for (double koerper, flaechen, volumen, oberflaeche; werte >> name >> koerper >> flaechen >> volumen >> oberflaeche;) {
      if (!name.ends_with(".step")) name += ".step";
      if (name.starts_with("kaputt")) continue;
      SCOPED_TRACE(name);
      daten_initialisieren();
      const Importergebnis e = caddatei_importieren({ordner + "/" + name, 0, VOLUMEN, 1});
      const auto inhalt = modell_messen();
      const Teilinhalt ganz = summe(inhalt);
      EXPECT_NEAR(ganz.volumen, volumen, 0.002 * volumen);
      EXPECT_GT(ganz.tetraeder, 3900);
      EXPECT_LT(ganz.tetraeder, name == "lochblech.step" ? 70000 : 42000);  // it has 25 bores
      // Entries without tetrahedra, such as one made of shells, don't count as bodies.
      EXPECT_EQ(std::ranges::count_if(inhalt, [](const auto& i) { return i.second.tetraeder > 0; }),
                name.starts_with("bilder") ? 1 : koerper);  // one part that is shown twice
      EXPECT_EQ(verzerrte_elemente() + ganz.balken, 0);
      const bool offen = name == "drehteil.step";
      EXPECT_STREQ(e.meldung, offen                     ? MELDUNG_NICHT_GESCHLOSSEN
                              : name == "lochfeld.step" ? MELDUNG_RADIEN_GROB
                                                        : nullptr)
          << e.betroffene;
      EXPECT_EQ(ganz.schalen > 0, offen);
      // The name that comes with the message must lead to the entry with the shells. The test of
      // `offen` comes first because at() throws when there is no such name.
      EXPECT_TRUE(!offen || inhalt.at(e.betroffene).schalen > 0);
    }
  }
}

// Elements that suit a block are too large for the thin cap beside it, which gets smaller ones. A size that the user names is
// kept.
TEST(Cadteile, KleineTeileBekommenKleinereElemente) {
  const std::string datei = std::string(KORVEX_TEILE) + "/proben/block_und_kappe.step";
  daten_initialisieren();
  const Importergebnis e = caddatei_importieren({datei, 0, VOLUMEN, 1});
  EXPECT_STREQ(e.meldung, nullptr) << e.betroffene;
  std::vector<double> volumen;
  for (const auto& [name, inhalt] : modell_messen()) volumen.push_back(inhalt.volumen);
  ASSERT_EQ(volumen.size(), 2);
  // The entries come in the order of their names. Sorted, the cap is at 0 and the block at 1.
  std::ranges::sort(volumen);
  // The cap is allowed 1 % of its volume, the block of 8e6 just 1 in total.
  EXPECT_NEAR(volumen[0], 567.58, 0.01 * 567.58);
  EXPECT_NEAR(volumen[1], 8e6, 1);
  daten_initialisieren();
  // The size that the first import chose by itself is now given by hand. The same number draws a
  // message this time, because the cap no longer gets smaller elements.
  EXPECT_STREQ(caddatei_importieren({datei, e.groesse, VOLUMEN, 1}).meldung, MELDUNG_ZU_GROB);
}

// Right are shells of another program.
TEST(Cadteile, DuenneWaendeBiegenWieSchalen) {
  std::string text = deck("haube", 0, "0.3");
  text += druck([](const Vektor& p) { return p.z > 299.999; });
  Lauf lauf;
  ASSERT_EQ(lauf.rechnen(text + ausgabe), 0) << lauf.protokoll;
  double weg = 0;
  for (const auto& [k, u] : lauf.werte(EB_VERSCHIEBUNG)) weg = std::max(weg, std::hypot(u[0], u[1], u[2]));
  // A tenth of tolerance, since solids are compared with shells here and not with a closed
  // formula.
  EXPECT_NEAR(weg, 8.0, 0.8);
}

// Their surface alone would ask for more than twice as many.
TEST(Cadteile, VieleRohreBleibenRechenbar) {
  daten_initialisieren();
  const Importergebnis e = caddatei_importieren({std::string(KORVEX_TEILE) + "/proben/rohre/rohrbuendel.step", 0, VOLUMEN, 1});
  EXPECT_STREQ(e.meldung, MELDUNG_WAENDE_GROB);
  const auto inhalt = modell_messen();
  EXPECT_EQ(inhalt.size(), 16);
  EXPECT_LT(summe(inhalt).tetraeder, 260000);
  EXPECT_EQ(summe(inhalt).schalen, 0);
}

TEST(Cadteile, BiegenWieDieBalkentheorieSagt) {
  struct Fall {
    const char* teil;
    double durchbiegung;
  };
  // Both values are F L^3 / (3 E I) with F = 1, L = 100 and E = 210000: I = 0.8333 gives 1.905,
  // and I = 490.9, a circle of radius 5, gives 0.003234. Two element sizes have to meet the same
  // value.
  for (const Fall& f : {Fall{"streifen", 1.905}, Fall{"rundstab", 0.003234}})
    for (const double groesse : {4., 2.}) {
      SCOPED_TRACE(::testing::Message() << f.teil << " " << groesse);
      // Without lateral contraction the clamped face restrains nothing that beam theory leaves
      // free.
      std::string text = deck(f.teil, groesse, "0.");
      const Ortsfrage am_ende = [](const Vektor& p) { return p.x > 99.999; };
      text += kraft(am_ende, 3, 1);
      Lauf lauf;
      ASSERT_EQ(lauf.rechnen(text + ausgabe), 0) << lauf.protokoll;
      const auto u = lauf.werte(EB_VERSCHIEBUNG);
      const std::vector<int> ende = knoten_suchen(am_ende);
      double mittel = 0;
      // The mean over the loaded nodes evens out what the single forces do to their own nodes.
      for (const int k : ende) mittel += u.at(k)[2] / ende.size();
      EXPECT_NEAR(mittel, f.durchbiegung, 0.01 * f.durchbiegung);
    }
}

// Right is what meshes of gmsh with 0.25 to 0.5 in the fillet show. Where elements don't follow it, up to a quarter is missing.
TEST(Cadteile, KehlenZeigenIhreSpannung) {
  struct Fall {
    const char* teil;
    // The range starts well away from the clamp at x = 0, whose restraint raises the stress by
    // itself.
    double von, bis, spannung;  // between these x
  };
  for (const Fall& f :
       {Fall{"grosse_kehle", 90, 115, 21.66}, Fall{"kleine_kehle", 90, 115, 27.25}, Fall{"fenster", 20, 280, 75.3}}) {
    SCOPED_TRACE(f.teil);
    std::string text = deck(f.teil, 0, "0.3");
    double laenge = 0;
    // The length is taken from the mesh, so the force finds the far end of each part without a
    // number in the table.
    for (int k = 1; k <= knoten_anzahl(); ++k) laenge = std::max(laenge, knotenort(k).x);
    text += kraft([=](const Vektor& p) { return p.x > laenge - 1e-3; }, 2, 1000);
    Lauf lauf;
    ASSERT_EQ(lauf.rechnen(text + ausgabe), 0) << lauf.protokoll;
    EXPECT_NEAR(groesste_spannung(lauf, [&](const Vektor& p) { return p.x > f.von && p.x < f.bis; }), f.spannung,
                0.05 * f.spannung);
  }
}

// Where one element spanned the whole bend, up to 38 % were missing, and a shaft showed less when it was bent the other way.
TEST(Cadteile, KleineRadienZeigenIhreSpannung) {
  struct Fall {
    const char* teil;
    double groesse;
    int richtung;
    double laenge, kraft, spannung;
  };
  // The shaft is bent along 2 and along 3 with the same value expected, so the result may not
  // depend on how the elements lie around it.
  for (const Fall& f : {Fall{"wellenabsatz", 8, 2, 200, 1000, 65}, Fall{"wellenabsatz", 8, 3, 200, 1000, 65},
                        Fall{"stufe", 8, 1, 200, 1000, 12.1}, Fall{"loch", 0, 1, 200, 1000, 5.96},
                        Fall{"streifen_und_platte", 0, 1, 60, 60, 3.4}}) {
    SCOPED_TRACE(::testing::Message() << f.teil << " " << f.richtung);
    // Limits are shares of the length: with 200 the force acts from 186 on and the stress is read
    // between 60 and 160. The 1.01 keeps the end face itself inside the strict comparison.
    const auto zwischen = [&](const Vektor& p, double von, double bis) {
      return p.x > von * f.laenge && p.x < bis * f.laenge && p.z > -50;  // not the plate below the strip
    };
    std::string text = deck(f.teil, f.groesse, "0.3");
    text += kraft([&](const Vektor& p) { return zwischen(p, 0.93, 1.01); }, f.richtung, f.kraft);
    Lauf lauf;
    ASSERT_EQ(lauf.rechnen(text + ausgabe), 0) << lauf.protokoll;
    EXPECT_NEAR(groesste_spannung(lauf, [&](const Vektor& p) { return zwischen(p, 0.3, 0.8); }), f.spannung, 0.08 * f.spannung);
  }
}

TEST(Cadteile, WinkelZeigtSeineSpannung) {
  std::string text = deck("winkel", 0, "0.3");
  text += druck([](const Vektor& p) { return std::abs(p.z - 8) < 1e-4 && p.x > 7; });
  Lauf lauf;
  ASSERT_EQ(lauf.rechnen(text + ausgabe), 0) << lauf.protokoll;
  double weg = 0;
  for (const auto& [k, u] : lauf.werte(EB_VERSCHIEBUNG)) weg = std::max(weg, std::abs(u[2]));
  EXPECT_NEAR(weg, 0.1067, 0.001);
  // The limits of 8.01 leave out the faces x = 8 and z = 8 themselves, so the stress is read in
  // the corner between them.
  EXPECT_NEAR(groesste_spannung(lauf, [](const Vektor& p) { return p.x > 8.01 && p.x < 14 && p.z > 8.01 && p.z < 14; }), 118, 6);
  // The reaction balances a pressure of 1 on the loaded face: 46 by 40 less a circle of radius 5,
  // so 1840 - 78.54 = 1761.46.
  EXPECT_NEAR(std::abs(lauf.summe(EB_REAKTIONSKRAFT, 2)), 46 * 40 - std::acos(-1.) * 25, 0.5);
}

TEST(Cadteile, NurLineareTetraederWerdenGemeldet) {
  const std::string netz =
      "*NODE\n1, 0., 0., 0.\n2, 1., 0., 0.\n3, 0., 1., 0.\n4, 0., 0., 1.\n5, 0., 0., -1.\n6, 0.5, 0., 0.\n7, 0.5, 0.5, 0.\n"
      "8, 0., 0.5, 0.\n9, 0., 0., -0.5\n10, 0.5, 0., -0.5\n11, 0., 0.5, -0.5\n"
      "*SOLID SECTION, ELSET=V, MATERIAL=M\n*MATERIAL, NAME=M\n*ELASTIC\n210000., 0.3\n*CONDUCTIVITY\n50.\n"
      "*ELEMENT, TYPE=C3D4, ELSET=V\n1, 1, 2, 3, 4\n";
  // The second tetrahedron hangs below the first on the nodes 1, 2 and 3 and brings the nodes
  // between its corners: 8 lies between 1 and 3, 7 between 3 and 2. The local `kraft` hides the
  // function of that name.
  const std::string
      quadratisch = "*ELEMENT, TYPE=C3D10, ELSET=V\n2, 1, 3, 2, 5, 8, 7, 6, 9, 11, 10\n",
      kraft = "*STEP\n*STATIC\n*BOUNDARY\n1, 1, 3\n2, 2, 3\n3, 3, 3\n*CLOAD\n4, 3, 1.\n*NODE FILE\nU\n*END STEP\n",
      waerme = "*SECTION PHYSICS, TYPE=TEMPERATURE\nV\n*STEP\n*STATIC\n*TEMPERATURE\n1, 20.\n4, 30.\n*NODE FILE\nNT\n*END STEP\n";
  // A wedge that is computed as a shell bends as it should.
  const std::string keil =
      "*NODE\n1, 0., 0., 0.\n2, 1., 0., 0.\n3, 0., 1., 0.\n4, 0., 0., 1.\n5, 1., 0., 1.\n6, 0., 1., 1.\n"
      "*ELEMENT, TYPE=C3D6, ELSET=V\n1, 1, 2, 3, 4, 5, 6\n*MATERIAL, NAME=M\n*ELASTIC\n210000., 0.3\n"
      "*SOLID SECTION, ELSET=V, MATERIAL=M";
  struct Fall {
    std::string deck;
    int meldungen;
  };
  // The message is due once when a mechanical run has nothing but linear solids, be it a
  // tetrahedron or a wedge. One quadratic element, a run for temperatures or INTERNAL SHELL
  // silences it. `keil` ends without a line break so that this word can still join its last line.
  for (const Fall& f : {Fall{netz + kraft, 1}, Fall{netz + quadratisch + kraft, 0}, Fall{netz + waerme, 0},
                        Fall{keil + "\n" + kraft, 1}, Fall{keil + ", INTERNAL SHELL\n" + kraft, 0}}) {
    Lauf lauf;
    EXPECT_EQ(lauf.rechnen(f.deck), 0) << lauf.protokoll;
    EXPECT_EQ(lauf.anzahl("Alle Volumenelemente sind lineare Tetraeder"), f.meldungen) << lauf.protokoll;
  }
}
