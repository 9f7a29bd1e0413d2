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
  daten_initialisieren();
  const Importergebnis e = caddatei_importieren({std::string(KORVEX_TEILE) + "/proben/" + teil + ".step", groesse, VOLUMEN, 1});
  EXPECT_STREQ(e.meldung, nullptr) << e.betroffene;
  std::ostringstream knoten, elemente, fest;
  knoten.precision(9);
  for (int k = 1; k <= knoten_anzahl(); ++k) {
    const Vektor p = knotenort(k);
    knoten << k << ", " << p.x << ", " << p.y << ", " << p.z << "\n";
    if (std::abs(p.x) < 1e-4) fest << k << ", 1, 3\n";
  }
  for (int i = 1; i <= element_anzahl(); ++i) {
    elemente << i;
    for (int k = 1; k <= elementknoten_lesen(i)[0]; ++k) elemente << ", " << elementknoten_lesen(i)[k];
    elemente << "\n";
  }
  return "*NODE\n" + knoten.str() + "*ELEMENT, TYPE=C3D10, ELSET=V\n" + elemente.str() +
         "*SOLID SECTION, ELSET=V, MATERIAL=M\n*MATERIAL, NAME=M\n*ELASTIC\n210000., " + querkontraktion + "\n*BOUNDARY\n" +
         fest.str() + "*STEP\n*STATIC\n";
}
const std::string ausgabe = "*NODE FILE\nU, RF, NS\n*END STEP\n";

// Elements and sides whose corners all lie there.
std::string druck(const Ortsfrage& dort) {
  std::ostringstream text;
  for (int i = 1; i <= element_anzahl(); ++i)
    for (int s = 1; s <= 4; ++s) {
      int ecken[5] = {};
      seitenknoten_ohne_physik_bestimmen(1, i, s, ecken);
      if (std::all_of(ecken + 1, ecken + 4, [&](int k) { return dort(knotenort(k)); })) text << i << ", P" << s << ", 1.\n";
    }
  return "*DLOAD\n" + text.str();
}

}  // namespace

// The size comes from the part. What gmsh leaves beside the body of one of them is an open face.
TEST(Cadteile, AlltagsteileWerdenGefuellt) {
  std::ifstream werte(std::string(KORVEX_TEILE) + "/werte.tsv");
  std::string name;
  std::getline(werte, name);
  for (double koerper, flaechen, volumen, oberflaeche; werte >> name >> koerper >> flaechen >> volumen >> oberflaeche;) {
    SCOPED_TRACE(name);
    daten_initialisieren();
    const Importergebnis e = caddatei_importieren({KORVEX_TEILE + ("/" + name + ".step"), 0, VOLUMEN, 1});
    const auto inhalt = modell_messen();
    const Teilinhalt ganz = summe(inhalt);
    EXPECT_NEAR(ganz.volumen, volumen, 0.002 * volumen);
    EXPECT_GT(ganz.tetraeder, 4000);
    EXPECT_LT(ganz.tetraeder, 25000);
    EXPECT_EQ(std::ranges::count_if(inhalt, [](const auto& i) { return i.second.tetraeder > 0; }), koerper);
    const bool offen = name == "drehteil";
    EXPECT_STREQ(e.meldung, offen ? MELDUNG_OHNE_VOLUMEN : nullptr) << e.betroffene;
    EXPECT_EQ(ganz.schalen > 0, offen);
    EXPECT_TRUE(!offen || inhalt.at(e.betroffene).schalen > 0);
  }
}

TEST(Cadteile, BiegenWieDieBalkentheorieSagt) {
  struct Fall {
    const char* teil;
    double durchbiegung;
  };
  for (const Fall& f : {Fall{"streifen", 1.905}, Fall{"rundstab", 0.003234}})
    for (const double groesse : {4., 2.}) {
      SCOPED_TRACE(::testing::Message() << f.teil << " " << groesse);
      std::string text = deck(f.teil, groesse, "0.");
      std::vector<int> ende;
      for (int k = 1; k <= knoten_anzahl(); ++k)
        if (knotenort(k).x > 99.999) ende.push_back(k);
      text += "*CLOAD\n";
      for (const int k : ende) text += std::to_string(k) + ", 3, " + std::to_string(1. / ende.size()) + "\n";
      Lauf lauf;
      ASSERT_EQ(lauf.rechnen(text + ausgabe), 0) << lauf.protokoll;
      const auto u = lauf.werte(EB_VERSCHIEBUNG);
      double mittel = 0;
      for (const int k : ende) mittel += u.at(k)[2] / ende.size();
      EXPECT_NEAR(mittel, f.durchbiegung, 0.01 * f.durchbiegung);
    }
}

TEST(Cadteile, WinkelZeigtSeineSpannung) {
  std::string text = deck("winkel", 0, "0.3");
  text += druck([](const Vektor& p) { return std::abs(p.z - 8) < 1e-4 && p.x > 7; });
  Lauf lauf;
  ASSERT_EQ(lauf.rechnen(text + ausgabe), 0) << lauf.protokoll;
  double weg = 0, spannung = 0;
  for (const auto& [k, u] : lauf.werte(EB_VERSCHIEBUNG)) weg = std::max(weg, std::abs(u[2]));
  for (const auto& [k, s] : lauf.werte(EB_KNOTENSPANNUNG))
    if (const Vektor p = knotenort(k); p.x > 8.01 && p.x < 14 && p.z > 8.01 && p.z < 14)
      spannung = std::max(spannung, std::sqrt(((s[0] - s[1]) * (s[0] - s[1]) + (s[1] - s[2]) * (s[1] - s[2]) +
                                               (s[2] - s[0]) * (s[2] - s[0]) + 6 * (s[3] * s[3] + s[4] * s[4] + s[5] * s[5])) /
                                              2));
  EXPECT_NEAR(weg, 0.1067, 0.001);
  EXPECT_NEAR(spannung, 118, 6);
  EXPECT_NEAR(std::abs(lauf.summe(EB_REAKTIONSKRAFT, 2)), 46 * 40 - std::acos(-1.) * 25, 0.5);
}

TEST(Cadteile, NurLineareTetraederWerdenGemeldet) {
  const std::string netz =
      "*NODE\n1, 0., 0., 0.\n2, 1., 0., 0.\n3, 0., 1., 0.\n4, 0., 0., 1.\n5, 0., 0., -1.\n6, 0.5, 0., 0.\n7, 0.5, 0.5, 0.\n"
      "8, 0., 0.5, 0.\n9, 0., 0., -0.5\n10, 0.5, 0., -0.5\n11, 0., 0.5, -0.5\n"
      "*SOLID SECTION, ELSET=V, MATERIAL=M\n*MATERIAL, NAME=M\n*ELASTIC\n210000., 0.3\n*CONDUCTIVITY\n50.\n"
      "*ELEMENT, TYPE=C3D4, ELSET=V\n1, 1, 2, 3, 4\n";
  const std::string
      quadratisch = "*ELEMENT, TYPE=C3D10, ELSET=V\n2, 1, 3, 2, 5, 8, 7, 6, 9, 11, 10\n",
      kraft = "*STEP\n*STATIC\n*BOUNDARY\n1, 1, 3\n2, 2, 3\n3, 3, 3\n*CLOAD\n4, 3, 1.\n*NODE FILE\nU\n*END STEP\n",
      waerme = "*SECTION PHYSICS, TYPE=TEMPERATURE\nV\n*STEP\n*STATIC\n*TEMPERATURE\n1, 20.\n4, 30.\n*NODE FILE\nNT\n*END STEP\n";
  struct Fall {
    std::string deck;
    int meldungen;
  };
  for (const Fall& f : {Fall{netz + kraft, 1}, Fall{netz + quadratisch + kraft, 0}, Fall{netz + waerme, 0}}) {
    Lauf lauf;
    EXPECT_EQ(lauf.rechnen(f.deck), 0) << lauf.protokoll;
    EXPECT_EQ(lauf.anzahl("Alle Volumenelemente sind lineare Tetraeder"), f.meldungen) << lauf.protokoll;
  }
}
