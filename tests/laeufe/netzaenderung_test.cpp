// A mesh that was refined or changed in the model computes as it should: what was held is held, and no load has grown.
#include <gtest/gtest.h>

#include <array>
#include <functional>
#include <numbers>
#include <sstream>

#include "editing/elementrichtung.h"
#include "editing/elementumbau.h"
#include "editing/elementzerlegung.h"
#include "formats/abaqus.h"
#include "formats/abaqus_schreiben.h"
#include "laeufe/importlauf.h"
#include "mesh/netzrand.h"
#include "model/element.h"
#include "model/geometrie.h"
#include "model/knoten.h"
#include "model/mpc.h"
#include "model/parameter.h"
#include "model/randbedingung.h"
#include "model/sets.h"
#include "model/topologie.h"
#include "model/verweise.h"

using namespace korvex;

namespace {

std::string kragarm() { return dateiinhalt(std::string(KORVEX_QUELLE) + "/examples/kragarm.inp"); }
std::string streifen() { return dateiinhalt(std::string(KORVEX_QUELLE) + "/tests/laeufe/netz/streifen.inp"); }

// Elements by their numbers; those whose parts are gone already are left out.
struct Nummern {
  int erste = 0, letzte = 1'000'000;
};
std::vector<int> elemente_mit(const Nummern& nummern) {
  std::vector<int> elemente;
  for (int e = element_anzahl(); e >= 1; --e)
    if (const int n = elementnummer_lesen(e); n >= nummern.erste && n <= nummern.letzte) elemente.push_back(e);
  return elemente;
}

void umwandeln(int key, const Nummern& nummern = {}) {
  prepost_definieren();
  prepost_eintrag(key, 0);
  for (const int e : elemente_mit(nummern)) prepost_eintrag(0, e);
  element_typ_modifizieren_speichern(key);
}

void zerlegen(int kante, const Nummern& nummern = {}, int schichten = 2) {
  Zerlegung zerlegung = zerlegung_beginnen();
  for (const int e : elemente_mit(nummern)) element_zerlegen(zerlegung, e, schichten, 1, kante);
  zerlegung_abschliessen(zerlegung);
}

int haengende() {
  int anzahl = 0;
  for (int m = 1; m <= mpc_anzahl(); ++m) anzahl += ist_netzrand(m);
  return anzahl;
}

void oeffnen_und_aendern(const Lauf& lauf, const std::string& deck, const std::function<void()>& aendern) {
  const std::string vorher = (lauf.ordner / "vorher.inp").string();
  std::ofstream(vorher) << deck;
  parameter_initialisieren();
  parameter_schreiben(P_PREPOST, 1);
  daten_initialisieren();
  EXPECT_EQ(eingabedatei_lesen(vorher), 0);
  for (int s = 1; s <= elementset_anzahl(); ++s) elementset_markieren(s, GEWAEHLT);
  markierte_elementset_loeschen();  // their members can't be divided
  EXPECT_EQ(elementset_anzahl(), 0);
  aendern();
}

// How far a node of the deck sinks after a change.
double senkung(const std::string& deck, int knoten, const std::function<void()>& aendern) {
  Lauf lauf;
  const std::string nachher = (lauf.ordner / "nachher.inp").string();
  oeffnen_und_aendern(lauf, deck, aendern);
  ausgabegroessen_markieren(1);
  EXPECT_EQ(ausgabedatei_schreiben(nachher), 1);
  ausgabegroessen_markieren(0);
  parameter_initialisieren();
  EXPECT_EQ(lauf.rechnen(dateiinhalt(nachher)), 0) << lauf.protokoll;
  // Given up middles stay as free nodes. Nothing else is to be warned of, like a support in the place of a tie.
  const char* warnungen = lauf.protokoll.find("freie Knoten") == std::string::npos ? "Warnungen: 0" : "Warnungen: 1";
  EXPECT_NE(lauf.protokoll.find(warnungen), std::string::npos) << lauf.protokoll;
  return -lauf.werte(231)[knoten][2];
}

double senkung(const std::function<void()>& aendern) { return senkung(kragarm(), 4008, aendern); }

// A beam of two pieces that are tied in the middle: 2 x 2 and 3 x 3 elements in their cross-sections, times `feinheit`. 1 and 2
// are the loaded corners.
std::string geteilter_kragarm(int feinheit, const std::string& typ = "C3D8R") {
  std::ostringstream knoten, elemente, fest, naht;
  knoten << "*NODE\n";
  elemente << "*ELEMENT, TYPE=" << typ << ", ELSET=BALKEN\n";
  int erster = 3, nummer = 0;
  for (const int stueck : {0, 1}) {
    const int q = feinheit * (2 + stueck), l = feinheit * 5, m = q + 1;
    const auto k = [&](int x, int y, int z) {
      if (stueck && x == l && y == 0 && (z == 0 || z == q)) return z ? 2 : 1;
      return erster + x * m * m + y * m + z;
    };
    for (int i = 0; i < (l + 1) * m * m; ++i) {
      const int x = i / m / m, y = i / m % m, z = i % m;
      knoten << k(x, y, z) << ", " << 50 * stueck + 50. * x / l << ", " << 10. * y / q << ", " << 10. * z / q << "\n";
      if (!stueck && !x) fest << k(x, y, z) << "\n";
      if (stueck && !x) naht << k(x, y, z) << "\n";
    }
    for (int i = 0; i < l * q * q; ++i) {
      const int x = i / q / q, y = i / q % q, z = i % q;
      elemente << ++nummer;
      for (const int h : {0, 1})
        for (const auto& [a, b] : {std::pair{0, 0}, {1, 0}, {1, 1}, {0, 1}}) elemente << ", " << k(x + a, y + b, z + h);
      elemente << "\n";
    }
    erster += (l + 1) * m * m;
  }
  const int letzte = feinheit * 2 * feinheit * 2, ende = feinheit * 5 * letzte;  // of the first piece, at its end
  return "*MATERIAL, NAME=M\n*ELASTIC\n210000., 0.3\n*SOLID SECTION, ELSET=BALKEN, MATERIAL=M\n" + knoten.str() + elemente.str() +
         "*NSET, NSET=FEST\n" + fest.str() + "*NSET, NSET=NAHT\n" + naht.str() + "*ELSET, ELSET=ENDE, GENERATE\n" +
         std::to_string(ende - letzte + 1) + ", " + std::to_string(ende) +
         "\n*SURFACE, NAME=SLAVE, TYPE=NODE\nNAHT\n*SURFACE, NAME=MASTER\nENDE, S4\n*TIE, NAME=NAHT\nSLAVE, MASTER\n"
         "*STEP\n*STATIC\n*BOUNDARY\nFEST, 1, 3\n*CLOAD\n1, 3, -30.\n2, 3, -30.\n*NODE FILE\nU\n*END STEP\n";
}

// A plate that holds the nodes of a set and can move, but not turn.
void starr_fuehren(const std::string& set, std::array<float, 3> ort) {
  const int referenz = knoten_schreiben(9999, ort.data());
  std::vector<int> rbe2 = {MPC_RBE2, 63, 0, 9999, 2, referenz, 0};
  for (const int k : zaehlinhalt(knotensetknoten_lesen(knotensetnummer_bestimmen(set))))
    rbe2.insert(rbe2.end(), {k, 0}), rbe2[4] += 2;
  mpc_schreiben(rbe2.data());
  mpcnamen_schreiben("PLATTE", "PLATTE");
  for (std::size_t i = 5; i < rbe2.size(); i += 2) element_am_knoten(rbe2[i]);
  const int drehungen[] = {5, R_VERSCHIEBUNG, referenz, 56, 0, 0};
  randbedingungen_schreiben(drehungen);
}

// Two strips of shells, tied along their long edge: so many to the left and to the right of it. Clamped at one end, and pushed
// down at the other; 1 and 2 are the outer corners there. Flat, or a quarter of a pipe.
std::string zwei_bleche(int links, int rechts, bool rund) {
  std::ostringstream knoten, elemente, fest, naht;
  int erster = 3, nummer = 0;
  for (const int n : {links, rechts}) {
    const bool rechter = nummer > 0;
    const auto k = [&](int x, int y) { return x == n && y != rechter ? 1 + rechter : erster + 2 * x + y; };
    for (int x = 0; x <= n; ++x)
      for (const int y : {0, 1}) {
        const double s = 100. * x / n, radius = 200 / std::numbers::pi;
        knoten << k(x, y) << ", " << (rund ? radius * std::sin(s / radius) : s) << ", " << 10 * (y + rechter) << ", "
               << (rund ? radius * std::cos(s / radius) : 0) << "\n";
        if (!x) fest << k(x, y) << ", 1, 6\n";
        if (rechter && !y) naht << k(x, y) << "\n";
      }
    for (int x = 0; x < n; ++x)
      elemente << ++nummer << ", " << k(x, 0) << ", " << k(x + 1, 0) << ", " << k(x + 1, 1) << ", " << k(x, 1) << "\n";
    erster += 2 * n + 2;
  }
  return "*MATERIAL, NAME=M\n*ELASTIC\n210000., 0.3\n*SHELL SECTION, ELSET=BLECH, MATERIAL=M\n2.\n*NODE\n" + knoten.str() +
         "*ELEMENT, TYPE=S4, ELSET=BLECH\n" + elemente.str() + "*ELSET, ELSET=LINKS, GENERATE\n1, " + std::to_string(links) +
         "\n*NSET, NSET=NAHT\n" + naht.str() + "*SURFACE, NAME=SLAVE, TYPE=NODE\nNAHT\n*SURFACE, NAME=MASTER\nLINKS, S1\n" +
         "*TIE, NAME=NAHT\nSLAVE, MASTER\n*STEP\n*STATIC\n*BOUNDARY\n" + fest.str() +
         "*CLOAD\n1, 3, -5.\n2, 3, -5.\n*NODE FILE\nU\n*END STEP\n";
}

}  // namespace

// What ccx computes on the same meshes. Bricks without mid-side nodes are new ones when they had some, and bend. With nodes that
// come loose at the clamped face it would be 0.12 to 0.14 mm.
TEST(Netzaenderung, KragarmBleibtEingespannt) {
  const struct {
    const char* name;
    double senkung;
    std::function<void()> aendern;
  } faelle[] = {
      {"as it is", 0.10963, [] {}},
      {"all elements halved", 0.11309, [] { zerlegen(ALLE_KANTEN); }},
      {"two layers along the second edge", 0.11026, [] { zerlegen(2); }},
      {"quadratic", 0.11422, [] { umwandeln(ZU_QUADRATISCH); }},
      {"there and back", 0.11407, [] { umwandeln(ZU_QUADRATISCH), umwandeln(ZU_LINEAR); }},
  };
  for (const auto& f : faelle) EXPECT_NEAR(senkung(f.aendern), f.senkung, 2e-5) << f.name;
}

// A pressure on the upper faces of the beam still pushes there when all elements lie on their side.
TEST(Netzaenderung, DruckBleibtAufSeinerSeite) {
  const auto druck = [] {
    for (int e = 1; e <= element_anzahl(); ++e) {
      const int b[] = {5, R_FLAECHENLAST, e, 2, 0, float2integer(0.01f)};
      if (knotenort(elementknoten_lesen(e)[5]).z == 10) randbedingungen_schreiben(b);
    }
  };
  const auto ausrichten = [] {
    const int* k = elementknoten_lesen(1);  // one of its upright sides
    elemente_ausrichten(ausrichtung_bestimmen(std::array{k[1], k[2], k[5]}));
  };
  const double erwartet = senkung(druck);
  EXPECT_GT(erwartet, 0.115);
  EXPECT_NEAR(senkung([=] { druck(), ausrichten(); }), erwartet, 1e-6);
}

// Held by a rigid plate instead of its nodes, the face stays as stiff.
TEST(Netzaenderung, StarreEinspannung) {
  const auto platte = [] {
    const float mitte[] = {0, 5, 5};
    const int referenz = knoten_schreiben(9999, mitte), einspannung = knotensetnummer_bestimmen("EINSPANNUNG");
    std::vector<int> rbe2 = {MPC_RBE2, 63, 0, 9999, 2, referenz, 0};
    for (const int k : zaehlinhalt(knotensetknoten_lesen(einspannung))) rbe2.insert(rbe2.end(), {k, 0}), rbe2[4] += 2;
    mpc_schreiben(rbe2.data());
    mpcnamen_schreiben("PLATTE", "PLATTE");
    for (std::size_t i = 5; i < rbe2.size(); i += 2) element_am_knoten(rbe2[i]);
    for (int i = 1; i <= randbedingungen_anzahl(); ++i) {
      int* b = randbedingungen_lesen(i);
      if (b[RW_TYP] == R_VERSCHIEBUNG && b[RW_ZIEL] == -einspannung) b[RW_ZIEL] = referenz, b[RW_STELLE] = 63;
    }
  };
  EXPECT_NEAR(senkung(platte), 0.10963, 2e-5);
  EXPECT_NEAR(senkung([=] { platte(), zerlegen(ALLE_KANTEN); }), 0.11309, 2e-5);
  EXPECT_NEAR(senkung([=] { platte(), umwandeln(ZU_QUADRATISCH); }), 0.11422, 2e-5);
  EXPECT_NEAR(senkung([=] { platte(), umwandeln(ZU_QUADRATISCH), umwandeln(ZU_LINEAR); }), 0.11407, 2e-5);
}

// Refined, the tied pieces are as stiff as if they had been finer from the beginning.
TEST(Netzaenderung, NahtBleibtGeschlossen) {
  const double fein = senkung(geteilter_kragarm(2), 1, [] {});
  const auto halbieren = [] {
    EXPECT_EQ(mpc_anzahl(), 4 * 4);
    zerlegen(ALLE_KANTEN);
    EXPECT_EQ(mpc_anzahl(), 7 * 7);
  };
  EXPECT_NEAR(senkung(geteilter_kragarm(1), 1, halbieren), fein, 1e-5 * fein);
  const double grob = senkung(geteilter_kragarm(1), 1, [] {});
  const auto hin_und_zurueck = [] {
    umwandeln(ZU_QUADRATISCH);
    EXPECT_EQ(mpc_anzahl(), 4 * 4 + 2 * 3 * 4);
    umwandeln(ZU_LINEAR);
    EXPECT_EQ(mpc_anzahl(), 4 * 4);
  };
  EXPECT_NEAR(senkung(geteilter_kragarm(1), 1, hin_und_zurueck), grob, 1e-5 * grob);
}

// A sheet bows between its nodes, and so does what is tied to it there: the seam doesn't lock, however coarse one side is.
TEST(Netzaenderung, NahtBiegtSichMitDemBlech) {
  for (const bool rund : {false, true}) {
    const auto sinkt = [=](int links, int rechts) {
      Lauf lauf;
      EXPECT_EQ(lauf.rechnen(zwei_bleche(links, rechts, rund)), 0) << lauf.protokoll;
      return -lauf.werte(231)[1][2];
    };
    const double gleich = sinkt(20, 20);
    EXPECT_NEAR(sinkt(10, 20), gleich, 0.01 * gleich) << rund;
    EXPECT_NEAR(sinkt(20, 10), gleich, 0.01 * gleich) << rund;
  }
}

// Parts of a mesh are refined, the others are not: it sinks as a mesh without hanging nodes does. Loose ones would let the end of
// the example sink by 0.12 to 0.14 mm.
TEST(Netzaenderung, NichtsKommtLose) {
  struct Schritt {
    const char* name;
    std::function<void()> aendern;
    double senkung;
    int knoten = 0, haengende = -1;  // where they are known
  };
  const auto pruefen = [](const std::string& deck, int knoten, double genau, const std::vector<Schritt>& schritte) {
    for (std::size_t n = 1; n <= schritte.size(); ++n) {  // each one starts from the one before
      const Schritt& letzter = schritte[n - 1];
      const auto aendern = [&] {
        for (std::size_t i = 0; i < n; ++i) schritte[i].aendern();
        EXPECT_TRUE(!letzter.knoten || knoten_anzahl() == letzter.knoten) << letzter.name << ": " << knoten_anzahl();
        EXPECT_TRUE(letzter.haengende < 0 || haengende() == letzter.haengende) << letzter.name << ": " << haengende();
      };
      EXPECT_NEAR(senkung(deck, knoten, aendern), letzter.senkung, genau) << letzter.name;
    }
  };
  constexpr Nummern mitte = {501, 508}, daneben = {601, 608}, alte = {1, 3908};
  constexpr int ende = 4008;
  pruefen(kragarm(), ende, 5e-5,
          {{"eight halved", [=] { zerlegen(ALLE_KANTEN, mitte); }, 0.1098, 720, 60},
           {"the others too", [=] { zerlegen(ALLE_KANTEN, alte); }, 0.1131, 3645, 0}});
  pruefen(kragarm(), ende, 5e-4,
          {{"two layers", [=] { zerlegen(2, mitte); }, 0.110}, {"three beside them", [=] { zerlegen(2, daneben, 3); }, 0.110}});
  pruefen(kragarm(), ende, 5e-4,
          {{"six slices quadratic",
            [] {
              umwandeln(ZU_QUADRATISCH, {1, 508});
            },
            0.111, 0, 22},
           {"all", [] { umwandeln(ZU_QUADRATISCH); }, 0.1142, 0, 0},
           {"eight linear again", [=] { umwandeln(ZU_LINEAR, mitte); }, 0.114, 0, 44},
           {"quadratic again", [=] { umwandeln(ZU_QUADRATISCH, mitte); }, 0.1142, 0, 0}});
  pruefen(kragarm(), ende, 5e-4, {{"half of the clamped face", [] { zerlegen(ALLE_KANTEN, {1, 4}); }, 0.110, 672, 23}});
  pruefen(kragarm(), ende, 5e-4,
          {{"end on a rigid plate that can't turn",
            [] {
              starr_fuehren("LASTENDE", {110, 5, 5});
            },
            0.028},
           {"half of it halved",
            [] {
              zerlegen(ALLE_KANTEN, {3901, 3904});
            },
            0.028}});
  // 40 bricks at either side of the seam, 16 and 36 in each slice.
  pruefen(geteilter_kragarm(2, "C3D8"), 1, 5e-4,
          {{"seam",
            [] {
              zerlegen(ALLE_KANTEN, {145, 152}), zerlegen(ALLE_KANTEN, {161, 178});
            },
            0.105}});
  pruefen(streifen(), 11, 5e-3, {{"shells halved", [] { zerlegen(ALLE_KANTEN, {1, 6}); }, 1.16, 56, 2}});
  pruefen(streifen(), 11, 5e-3, {{"shells quadratic", [] { umwandeln(ZU_QUADRATISCH, {1, 6}); }, 1.166}});
}

// Other programs get the ties as equations.
TEST(Netzaenderung, HaengendeKnotenFuerAndereProgramme) {
  for (const char* name : {"fein.bdf", "fein.cdb"}) {
    SCOPED_TRACE(name);
    Importlauf lauf;
    oeffnen_und_aendern(lauf, kragarm(), [] {
      for (const Nummern& n : {Nummern{1, 4}, {501, 508}, {3909, 3916}}) zerlegen(ALLE_KANTEN, n);
    });
    const int knoten = knoten_anzahl();
    EXPECT_GT(haengende(), 60);
    ASSERT_EQ(lauf.exportieren_und_rechnen(name), 0) << lauf.protokoll;
    EXPECT_EQ(knoten_anzahl(), knoten);
    EXPECT_EQ(mpc_anzahl(), 0);
    EXPECT_EQ(lauf.protokoll.find("WARNING"), std::string::npos) << lauf.protokoll;
    EXPECT_NEAR(lauf.verschiebung(4008, 2), -0.114, 5e-4);  // bricks from there bend
  }
}

// In a sheet that was refined twice, shares of one node may cancel out. Programs refuse a term with 0.
TEST(Netzaenderung, GleichungenHabenKeineNullen) {
  Importlauf lauf;
  oeffnen_und_aendern(lauf, streifen(), [] {
    zerlegen(ALLE_KANTEN, {5, 10});
    zerlegen(ALLE_KANTEN, {41, 59});
    umwandeln(ZU_QUADRATISCH, {49, 79});
  });
  ASSERT_TRUE(nastrandaten_schreiben(lauf.ordner / "fein.bdf"));
  const std::string text = dateiinhalt(lauf.ordner / "fein.bdf");
  const std::size_t anfang = text.find("\nMPC, 1,"), ende = text.find("$ PSHELL", anfang);
  ASSERT_LT(ende, text.size());
  const std::string gleichungen = text.substr(anfang, ende - anfang);
  for (const char* null : {", 0.0\n", ", -0.0\n", ", 0.0,", ", -0.0,"}) EXPECT_EQ(gleichungen.find(null), std::string::npos);
}
