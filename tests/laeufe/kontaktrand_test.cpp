// A foot on a plate with a finer mesh. Its edge lies between two nodes of the plate.
#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <string>
#include <utility>
#include <vector>

#include "laeufe/lauf.h"
#include "laeufe/quader.h"

namespace {

struct Fuss {
  std::string typ;
  double rand;  // how far its edge gets into the element of the plate below it, which is 1 wide
  std::string kontakt = "*CONTACT, NAME=K\nSOHLE, PLATTE\n";

  static constexpr int teile = 5, unter_dem_fuss = 6;
  static constexpr double masche = 2, last = 200;

  double breite() const { return masche * (unter_dem_fuss - 1 + rand); }
  // A quarter of both, as the planes x = 0 and y = 0 are those of symmetry.
  Quader fuss() const { return {.typ = typ, .teile = {teile, teile, 3}, .laenge = {breite(), breite(), 12}, .erster = 200001}; }
  Quader platte() const { return {.typ = typ, .teile = {8, 8, 3}, .laenge = {16, 16, 9}, .ecke = {0, 0, -9}}; }

  std::string deck() const {
    const Quader f = fuss(), p = platte();
    return p.netz("P") + f.netz("F") + "*NSET, NSET=SOHLE\n" + f.ebene(2, 0) + "*NSET, NSET=KANTE\n" +
           f.knoten([](const Stelle& s) { return s[2] == 0 && std::max(s[0], s[1]) == 2 * teile; }) + "*NSET, NSET=LINKS\n" +
           f.knoten([](const Stelle& s) { return s[2] == 0 && s[0] <= 4; }) + "*NSET, NSET=RECHTS\n" +
           f.knoten([](const Stelle& s) { return s[2] == 0 && s[0] >= 4; }) + "*NSET, NSET=PLATTE\n" + p.ebene(2, 6) +
           "*NSET, NSET=GANZER_FUSS\n" + f.alle() + "*NSET, NSET=GANZE_PLATTE\n" + p.alle() + "*NSET, NSET=BODEN\n" +
           p.ebene(2, 0) + "*NSET, NSET=X\n" + p.ebene(0, 0) + f.ebene(0, 0) + "*NSET, NSET=Y\n" + p.ebene(1, 0) + f.ebene(1, 0) +
           "*MATERIAL, NAME=M\n*ELASTIC\n210000., 0.3\n*SOLID SECTION, ELSET=P, MATERIAL=M\n"
           "*SOLID SECTION, ELSET=F, MATERIAL=M\n" +
           kontakt + "*STEP\n*PARAMETER, ITERATION=20\n*STATIC\n*BOUNDARY\nX, 1, 1\nY, 2, 2\nBODEN, 3, 3\n*DLOAD\n" +
           f.druck_von_oben(last) + "*NODE FILE\nU, RF, NS\n*END STEP\n";
  }
};

}  // namespace

TEST(Kontaktrand, EckeSinktNichtEin) {
  std::vector<Fuss> faelle;
  for (const char* typ : {"C3D8R", "C3D10", "C3D20"})
    for (const double rand : {0.05, 0.5, 0.98}) faelle.push_back({typ, rand});
  faelle.push_back({"C3D8R", 1});      // its corner is over a node of the plate
  faelle.push_back({"C3D8R", 0.988});  // which is just as far beside it as may be
  for (const char* kontakt : {
           "*CONTACT, NAME=K\nPLATTE, SOHLE\n", "*CONTACT, NAME=K\nGANZER_FUSS, GANZE_PLATTE\n",
           "*CONTACT, NAME=K\nSOHLE, PLATTE\n*CONTACT, NAME=R\nKANTE, PLATTE\n",
           "*CONTACT, NAME=L\nLINKS, PLATTE\n*CONTACT, NAME=R\nRECHTS, PLATTE\n",  // the nodes between them are there twice
       })
    faelle.push_back({"C3D8R", 0.98, kontakt});
  for (const Fuss& f : faelle) {
    SCOPED_TRACE(testing::Message() << f.typ << " " << f.rand << f.kontakt);
    Lauf lauf;
    ASSERT_EQ(lauf.rechnen(f.deck()), 0) << lauf.protokoll;
    const double F = Fuss::last * f.breite() * f.breite();
    EXPECT_NEAR(lauf.summe(korvex::EB_REAKTIONSKRAFT, 2), F, 1e-4 * F);
    const double ecke = lauf.werte(korvex::EB_VERSCHIEBUNG).at(f.fuss().nummer({2 * Fuss::teile, 2 * Fuss::teile, 0}))[2];
    EXPECT_NEAR(ecke, -0.0029, 0.0004);
    double tiefste = 0;  // in the plate
    for (const auto& [k, s] : lauf.werte(korvex::EB_KNOTENSPANNUNG))
      if (k < 200000) tiefste = std::min(tiefste, s[2]);
    EXPECT_GT(tiefste, -300);
  }
}

// Where both end, or go on in a plane of symmetry, their nodes touch as they are: no place is there twice.
TEST(Kontaktrand, GleicherUmriss) {
  const Quader unten{.typ = "C3D8", .teile = {12, 12, 2}, .laenge = {10, 10, 5}, .ecke = {0, 0, -5}},
      oben{.typ = "C3D8", .teile = {7, 7, 2}, .laenge = {10, 10, 5}, .erster = 100001};
  Lauf lauf;
  ASSERT_EQ(lauf.rechnen(unten.netz("E") + oben.netz("E") + "*NSET, NSET=U\n" + unten.ebene(2, 4) + "*NSET, NSET=O\n" +
                             oben.ebene(2, 0) + "*NSET, NSET=BODEN\n" + unten.ebene(2, 0) + "*NSET, NSET=X\n" +
                             unten.ebene(0, 0) + oben.ebene(0, 0) + "*NSET, NSET=Y\n" + unten.ebene(1, 0) + oben.ebene(1, 0) +
                             "*MATERIAL, NAME=M\n*ELASTIC\n210000., 0.3\n*SOLID SECTION, ELSET=E, MATERIAL=M\n*CONTACT, NAME=K\n"
                             "O, U\n*STEP\n*STATIC\n*BOUNDARY\nX, 1, 1\nY, 2, 2\nBODEN, 3, 3\n*DLOAD\n" +
                             oben.druck_von_oben(100) + "*NODE FILE\nNS\n*END STEP\n",
                         {"DEBUG"}),
            0)
      << lauf.protokoll;
  EXPECT_GT(lauf.anzahl("Berechnung T-Matrix mit 169 "), 0) << lauf.protokoll;  // 13 x 13 nodes
  for (const auto& [k, s] : lauf.werte(korvex::EB_KNOTENSPANNUNG)) EXPECT_NEAR(s[2], -100, 10) << k;
}

// Whichever of them is named first: the nodes of the coarser one would prick the finer one.
TEST(Kontaktrand, DasFeinereNetzGibtDieKnoten) {
  const Quader unten{.typ = "C3D8", .teile = {8, 8, 2}, .laenge = {10, 10, 5}, .ecke = {0, 0, -5}},
      oben{.typ = "C3D8", .teile = {2, 2, 2}, .laenge = {10, 10, 5}, .erster = 100001};
  const std::string flaechen =
      "*ELSET, ELSET=FU, GENERATE\n65, 128, 1\n*ELSET, ELSET=FO, GENERATE\n100001, 100004, 1\n"
      "*SURFACE, NAME=KU, TYPE=NODE\nU\n*SURFACE, NAME=KO, TYPE=NODE\nO\n"
      "*SURFACE, NAME=SU, TYPE=ELEMENT\nFU, S2\n*SURFACE, NAME=SO, TYPE=ELEMENT\nFO, S1\n*TIE, NAME=K\n";
  for (const std::string& kontakt :
       {std::string("*CONTACT, NAME=K\nO, U\n"), std::string("*CONTACT, NAME=K\nU, O\n"),
        std::string("*CONTACT, NAME=K, FIXED\nO, U\n"), std::string("*CONTACT, NAME=K, FIXED\nU, O\n"),
        std::string("*CONTACT, NAME=K, CLOSED\nO, U\n"), std::string("*CONTACT, NAME=K, CLOSED\nU, O\n"),
        std::string("*CONTACT, NAME=K, SMALL SLIDING\nO, U\n"), flaechen + "KO, SU\n", flaechen + "KU, SO\n",
        flaechen + "SO, SU\n"}) {
    SCOPED_TRACE(kontakt);
    Lauf lauf;
    ASSERT_EQ(lauf.rechnen(unten.netz("E") + oben.netz("E") + "*NSET, NSET=U\n" + unten.ebene(2, 4) + "*NSET, NSET=O\n" +
                           oben.ebene(2, 0) + "*NSET, NSET=BODEN\n" + unten.ebene(2, 0) + "*NSET, NSET=X\n" + unten.ebene(0, 0) +
                           oben.ebene(0, 0) + "*NSET, NSET=Y\n" + unten.ebene(1, 0) + oben.ebene(1, 0) +
                           "*MATERIAL, NAME=M\n*ELASTIC\n210000., 0.3\n*SOLID SECTION, ELSET=E, MATERIAL=M\n" + kontakt +
                           "*STEP\n*STATIC\n*BOUNDARY\nX, 1, 1\nY, 2, 2\nBODEN, 3, 3\n*DLOAD\n" + oben.druck_von_oben(210) +
                           "*NODE FILE\nU\n*END STEP\n"),
              0)
        << lauf.protokoll;
    EXPECT_NEAR(lauf.werte(korvex::EB_VERSCHIEBUNG).at(oben.nummer({4, 4, 4}))[2], -0.01, 1e-4);
  }
}

// The edge of the foot lies on a row of the plate's nodes: these are all the places that it needs.
TEST(Kontaktrand, EineKnotenreiheTraegtDenRand) {
  Lauf lauf;
  const Fuss f{"C3D8R", 1};
  ASSERT_EQ(lauf.rechnen(f.deck(), {"DEBUG"}), 0) << lauf.protokoll;
  EXPECT_GT(lauf.anzahl("Berechnung T-Matrix mit 49 "), 0) << lauf.protokoll;  // 7 x 7 nodes
}

// A rubber pad ends flush with the steel on it. It bulges, and its outer row leaves the steel, whose edge then rests on it.
TEST(Kontaktrand, WeichesPolsterQuilltHinaus) {
  const Quader polster{.typ = "C3D8R", .teile = {4, 4, 3}, .laenge = {20, 20, 10}, .ecke = {0, 0, -10}},
      stahl{.typ = "C3D8R", .teile = {4, 4, 1}, .laenge = {20, 20, 5}, .erster = 100001};
  std::vector<double> wege;
  for (const char* kontakt : {"\nP, S", "\nS, P", ", SMALL SLIDING\nP, S"}) {
    Lauf lauf;
    ASSERT_EQ(
        lauf.rechnen(polster.netz("P") + stahl.netz("S") + "*NSET, NSET=P\n" + polster.ebene(2, 6) + "*NSET, NSET=S\n" +
                     stahl.ebene(2, 0) + "*NSET, NSET=BODEN\n" + polster.ebene(2, 0) + "*NSET, NSET=STAHL\n" + stahl.alle() +
                     "*MATERIAL, NAME=G\n*ELASTIC\n5., 0.45\n*MATERIAL, NAME=M\n*ELASTIC\n210000., 0.3\n"
                     "*SOLID SECTION, ELSET=P, MATERIAL=G\n*SOLID SECTION, ELSET=S, MATERIAL=M\n*CONTACT, NAME=K" +
                     kontakt + "\n*STEP\n*PARAMETER, ITERATION=50\n*STATIC\n*BOUNDARY\nBODEN, 1, 3\nSTAHL, 1, 2\n*DLOAD\n" +
                     stahl.druck_von_oben(0.5) + "*NODE FILE\nU\n*END STEP\n"),
        0)
        << lauf.protokoll;
    wege.push_back(lauf.werte(korvex::EB_VERSCHIEBUNG).at(stahl.nummer({4, 4, 2}))[2]);
    EXPECT_NEAR(wege.back(), wege.front(), -0.01 * wege.front()) << kontakt;
  }

  EXPECT_LT(wege.front(), -0.5);
}

static std::string deck_des_fusses(const Quader& platte, const Quader& fuss, const std::string& kontakt) {
  return platte.netz("E") + fuss.netz("E") + "*NSET, NSET=P\n" + platte.alle() + "*NSET, NSET=FUSS\n" + fuss.alle() +
         "*NSET, NSET=SOHLE\n" + fuss.knoten([&](const Stelle& s) { return s[2] == 0 && fuss.form(s)[2] == 0; }) +
         "*NSET, NSET=BODEN\n" + platte.ebene(2, 0) + "*NSET, NSET=OBEN\n" + fuss.ebene(2, 6) +
         "*MATERIAL, NAME=M\n*ELASTIC\n210000., 0.3\n*SOLID SECTION, ELSET=E, MATERIAL=M\n*CONTACT, NAME=K\n" + kontakt +
         "\n*STEP\n*PARAMETER, ITERATION=20\n*STATIC\n*BOUNDARY\nBODEN, 1, 3\nOBEN, 1, 2\n*DLOAD\n" + fuss.druck_von_oben(4) +
         "*NODE FILE\nU\n*END STEP\n";
}

// The flat sole of a foot is one element wide and turns into its chamfers like a chord of a circle. On a flat plate it stays
// flat.
TEST(Kontaktrand, SohleZwischenFasen) {
  const Quader platte{.typ = "C3D8R", .teile = {8, 5, 2}, .laenge = {20, 20, 5}, .ecke = {-10, 0, -5}};
  const std::pair<const char*, double> fuesse[] = {{"C3D8R", 0.1}, {"C3D8R", 0.4}, {"C3D8R", 1}, {"C3D20", 0.3}, {"C3D20", 1}};
  for (const auto& [typ, fase] : fuesse) {
    static constexpr double breite[] = {-3.5, -3, -2.5, 0, 2.5, 3, 3.5};
    const Quader fuss{.typ = typ, .teile = {3, 4, 3}, .erster = 100001, .form = [&](const Stelle& s) {
                        const double unten = fase * std::max(std::abs(breite[s[0]]) - 2.5, 0.);
                        return std::array{breite[s[0]], 2.5 * s[1], unten + (10 - unten) * s[2] / 6};
                      }};
    std::vector<double> wege;
    for (const char* kontakt : {"SOHLE, P", "FUSS, P", "P, FUSS"}) {
      SCOPED_TRACE(testing::Message() << typ << " " << fase << " " << kontakt);
      Lauf lauf;
      ASSERT_EQ(lauf.rechnen(deck_des_fusses(platte, fuss, kontakt)), 0) << lauf.protokoll;
      wege.push_back(lauf.werte(korvex::EB_VERSCHIEBUNG).at(fuss.nummer({2, 4, 6}))[2]);
      EXPECT_NEAR(wege.back(), wege[0], 0.03 * std::abs(wege[0]));
    }
    EXPECT_NEAR(wege[0], -0.0003, 0.0001);
  }
}

// The same with roundings, in elements of eight nodes to a face. The corners of the sole share their places with those, and it
// must not sink in by what they stand off.
TEST(Kontaktrand, SohleZwischenRundungen) {
  static constexpr double breite[] = {-3.5, -3.366, -3, -2.5, 2.5, 3, 3.366, 3.5},
                          hoehe[] = {0.6, 0.3, 0.0804, 0, 0, 0.0804, 0.3, 0.6};
  const auto linie = [](const double* p, int i) { return 0.5 * (p[i / 2] + p[(i + 1) / 2]); };
  const Quader platte{.typ = "C3D8R", .teile = {3, 3, 2}, .laenge = {20, 30, 8}, .ecke = {-10, -5, -8}};
  const Quader fuss{.typ = "C3D20", .teile = {7, 2, 2}, .erster = 100001, .form = [&](const Stelle& s) {
                      const double unten = linie(hoehe, s[0]);
                      return std::array{linie(breite, s[0]), 5. * s[1], unten + (10 - unten) * s[2] / 4};
                    }};
  std::vector<double> wege;
  for (const char* kontakt : {"SOHLE, P", "FUSS, P"}) {
    Lauf lauf;
    ASSERT_EQ(lauf.rechnen(deck_des_fusses(platte, fuss, kontakt)), 0) << lauf.protokoll;
    wege.push_back(lauf.werte(korvex::EB_VERSCHIEBUNG).at(fuss.nummer({6, 2, 4}))[2]);
  }
  EXPECT_NEAR(wege[1], wege[0], 0.2 * std::abs(wege[0]));
}

// The same gap below a roller of straight elements: drawn by its circle, which touches, or meant. It counts as drawn, and the
// first one is told, with a node of the plate right below the axis and without one.
TEST(Kontaktrand, EckigeWalzeZaehltWieGezeichnet) {
  constexpr int teile = 12;
  constexpr double radius = 10;
  const double pfeil = radius * (1 - std::cos(M_PI / teile));
  for (const char* typ : {"C3D8R", "C3D10"})
    for (const auto& [spalt, daneben] : {std::pair{0., 0.}, {0.1, 0.}, {pfeil, 0.}, {pfeil, 1.3}}) {
      SCOPED_TRACE(testing::Message() << typ << " " << spalt << " " << daneben);
      const double hoch = spalt;
      const Quader platte{.typ = typ, .teile = {8, 2, 2}, .laenge = {24, 10, 8}, .ecke = {daneben - 12, 0, -8}, .erster = 10001},
          walze{.typ = typ,
                .teile = {1, teile, 2},
                .form =
                    [&](const Stelle&s) {
                      const auto ecke = [&](int i) { return M_PI * (i + 1) / teile; };
                      const double r = 4 + 3 * s[0], a = ecke(s[1] - s[1] % 2), b = ecke(s[1] + s[1] % 2);
                      return std::array{-r * (std::sin(a) + std::sin(b)) / 2, 2.5 * s[2],
                                        radius - pfeil + hoch - r * (std::cos(a) + std::cos(b)) / 2};
                    },
                .ring = true};
      Lauf lauf;
      ASSERT_EQ(
          lauf.rechnen(platte.netz("E") + walze.netz("E") + "*NSET, NSET=P\n" + platte.alle() + "*NSET, NSET=W\n" + walze.alle() +
                       "*NSET, NSET=BODEN\n" + platte.ebene(2, 0) + "*NSET, NSET=INNEN\n" + walze.ebene(0, 0) +
                       "*MATERIAL, NAME=M\n*ELASTIC\n210000., 0.3\n*SOLID SECTION, ELSET=E, MATERIAL=M\n*CONTACT, NAME=K\n"
                       "W, P\n*STEP\n*PARAMETER, ITERATION=20\n*STATIC\n*BOUNDARY\nBODEN, 1, 3\nINNEN, 1, 2\n*CLOAD\n"
                       "INNEN, 3, -10.\n*NODE FILE\nU\n*END STEP\n"),
          0)
          << lauf.protokoll;
      EXPECT_NEAR(lauf.werte(korvex::EB_VERSCHIEBUNG).at(walze.nummer({0, 0, 0}))[2], -spalt, 0.002);
      EXPECT_EQ(lauf.anzahl("beruehren sich mit ihrem Kreis"), spalt == pfeil) << lauf.protokoll;
    }
}

// A ball of 3 x 3 x 3 elements lies on its lowest face. The faces beside it look as round as it does, and would lift it.
TEST(Kontaktrand, KugelLiegtAufIhrerFlaeche) {
  constexpr double radius = 10;
  const Quader kugel{.typ = "C3D8R", .teile = {3, 3, 3}, .erster = 100001, .form = [](const Stelle& s) {
                       std::array<double, 3> p;
                       for (int i = 0; i < 3; ++i) p[i] = std::tan((s[i] / 3. - 1) * M_PI / 4);
                       const double weit = std::max({std::abs(p[0]), std::abs(p[1]), std::abs(p[2])});
                       const double lang = std::max(std::hypot(p[0], p[1], p[2]), 1e-9);
                       for (double& x : p) x *= radius * weit / lang;
                       return p;
                     }};
  const double unten = kugel.form({2, 2, 0})[2];
  const Quader platte{.typ = "C3D8R", .teile = {6, 6, 2}, .laenge = {14, 14, 6}, .ecke = {-7, -7, unten - 6}};
  Lauf lauf;
  ASSERT_EQ(
      lauf.rechnen(platte.netz("E") + kugel.netz("E") + "*NSET, NSET=P\n" + platte.alle() + "*NSET, NSET=K\n" + kugel.alle() +
                   "*NSET, NSET=BODEN\n" + platte.ebene(2, 0) + "*NSET, NSET=INNEN\n" +
                   kugel.knoten([](const Stelle& s) { return std::ranges::all_of(s, [](int i) { return i == 2 || i == 4; }); }) +
                   "*MATERIAL, NAME=M\n*ELASTIC\n210000., 0.3\n*SOLID SECTION, ELSET=E, MATERIAL=M\n*CONTACT, NAME=K\nK, P\n"
                   "*STEP\n*PARAMETER, ITERATION=20\n*STATIC\n*BOUNDARY\nBODEN, 1, 3\nINNEN, 1, 2\n*CLOAD\nINNEN, 3, -62.5\n"
                   "*NODE FILE\nU\n*END STEP\n"),
      0)
      << lauf.protokoll;
  EXPECT_NEAR(lauf.werte(korvex::EB_VERSCHIEBUNG).at(kugel.nummer({2, 2, 2}))[2], -0.0005, 0.0002);
}

// A cone of eight faces in its seat. At its rim it turns into its end by as much as a coarse circle does, and is round about its
// axis all the same.
TEST(Kontaktrand, GroberKegelInSeinemSitz) {
  const auto auf_dem_kreis = [](int teile, const Stelle& s, double r, double z) {
    const double a = M_PI * s[1] / teile;
    return std::array{r * std::cos(a), r * std::sin(a), z};
  };
  const Quader kegel{.typ = "C3D8R",
                     .teile = {1, 8, 2},
                     .erster = 100001,
                     .form = [&](const Stelle&s) { return auf_dem_kreis(8, s, (0.5 + 0.25 * s[0]) * (6 + s[2]), 2 * s[2]); },
                     .ring = true},
      sitz{.typ = "C3D8R",
           .teile = {2, 12, 2},
           .form =
               [&](const Stelle&s) {
                 const double innen = 5.5 + 1.25 * s[2];
                 return auf_dem_kreis(12, s, innen + s[0] / 4. * (20 - innen), 2.5 * s[2] - 1);
               },
           .ring = true};
  Lauf lauf;
  ASSERT_EQ(
      lauf.rechnen(sitz.netz("E") + kegel.netz("E") + "*NSET, NSET=S\n" + sitz.alle() + "*NSET, NSET=K\n" + kegel.alle() +
                   "*NSET, NSET=AUSSEN\n" + sitz.ebene(0, 4) + "*NSET, NSET=INNEN\n" + kegel.ebene(0, 0) +
                   "*MATERIAL, NAME=M\n*ELASTIC\n210000., 0.3\n*SOLID SECTION, ELSET=E, MATERIAL=M\n*CONTACT, NAME=K\nK, S\n"
                   "*STEP\n*PARAMETER, ITERATION=30\n*STATIC\n*BOUNDARY\nAUSSEN, 1, 3\nINNEN, 1, 2\n*CLOAD\nINNEN, 3, -80.\n"
                   "*NODE FILE\nU\n*END STEP\n"),
      0)
      << lauf.protokoll;
  EXPECT_NEAR(lauf.werte(korvex::EB_VERSCHIEBUNG).at(kegel.nummer({0, 0, 2}))[2], -0.0008, 0.0005);
}

// A single row of the plate's nodes lies below the sole. The foot may tilt, and must not rock on it.
TEST(Kontaktrand, FussKipptNichtUeberEineKnotenreihe) {
  static constexpr double breite[] = {-2.5, -1.5, 1.5, 2.5};
  const Quader platte{.typ = "C3D8R", .teile = {12, 12, 2}, .laenge = {20, 30, 8}, .ecke = {-10, -5, -8}};
  const Quader fuss{.typ = "C3D8R", .teile = {3, 2, 2}, .erster = 100001, .form = [](const Stelle& s) {
                      const double unten = s[0] == 0 || s[0] == 6 ? 1 : 0;
                      return std::array{breite[s[0] / 2], 5. * s[1], unten + (10 - unten) * s[2] / 4};
                    }};
  Lauf lauf;
  ASSERT_EQ(lauf.rechnen(platte.netz("E") + fuss.netz("E") + "*NSET, NSET=P\n" + platte.alle() + "*NSET, NSET=FUSS\n" +
                         fuss.alle() + "*NSET, NSET=BODEN\n" + platte.ebene(2, 0) + "*NSET, NSET=OBEN\n" + fuss.ebene(2, 4) +
                         "*MATERIAL, NAME=M\n*ELASTIC\n210000., 0.3\n*SOLID SECTION, ELSET=E, MATERIAL=M\n*CONTACT, NAME=K\n"
                         "P, FUSS\n*STEP\n*PARAMETER, ITERATION=30\n*STATIC\n*BOUNDARY\nBODEN, 1, 3\nOBEN, 1, 2\n*DLOAD\n" +
                         fuss.druck_von_oben(10) + "*NODE FILE\nU\n*END STEP\n"),
            0)
      << lauf.protokoll;
  for (const int seite : {0, 6})
    EXPECT_NEAR(lauf.werte(korvex::EB_VERSCHIEBUNG).at(fuss.nummer({seite, 2, 4}))[2], -0.0007, 0.0002);
}

// A shallow roof or pyramid stands on a finer plate, between two rows of its nodes as on one: its edge or tip must not pass
// between them, and the least tilt must not take it from one row to the next and back.
TEST(Kontaktrand, KanteStehtAuchZwischenZweiReihen) {
  struct Fall {
    const char *oben, *unten;
    double steigung;
    bool spitze;
  };
  for (const auto& [oben, unten, steigung, spitze] : {Fall{"C3D8R", "C3D8R", 0.1, false},
                                                      {"C3D8R", "C3D8R", 0.4, false},
                                                      {"C3D10", "C3D8R", 0.1, false},
                                                      {"C3D20", "C3D10", 0.1, false},
                                                      {"C3D8R", "C3D10", 0.05, false},
                                                      {"C3D8R", "C3D8R", 0.1, true}}) {
    std::vector<double> wege;
    for (const double daneben : {0., 0.5}) {
      SCOPED_TRACE(testing::Message() << oben << " " << unten << " " << steigung << " " << daneben);
      const double masche = 40. / 14;
      const Quader platte{.typ = unten,
                          .teile = {14, spitze ? 6 : 2, 2},
                          .laenge = {40, spitze ? 40. : 10, 10},
                          .ecke = {daneben * masche - 20, spitze ? -20. : 0, -10}},
          dach{.typ = oben, .teile = {2, 2, 2}, .erster = 100001, .form = [&](const Stelle&s) {
                 const double x = 10. * s[0] - 20, y = spitze ? 10. * s[1] - 20 : 2.5 * s[1];
                 const double unterseite = steigung * std::max(std::abs(x), spitze ? std::abs(y) : 0);
                 return std::array{x, y, unterseite + (20 - unterseite) * s[2] / 4};
               }};
      Lauf lauf;
      ASSERT_EQ(lauf.rechnen(platte.netz("E") + dach.netz("E") + "*NSET, NSET=P\n" + platte.alle() + "*NSET, NSET=D\n" +
                             dach.alle() + "*NSET, NSET=BODEN\n" + platte.ebene(2, 0) + "*NSET, NSET=OBEN\n" + dach.ebene(2, 4) +
                             "*MATERIAL, NAME=M\n*ELASTIC\n210000., 0.3\n*SOLID SECTION, ELSET=E, MATERIAL=M\n"
                             "*CONTACT, NAME=K\nD, P\n*STEP\n*PARAMETER, ITERATION=20\n*STATIC\n*BOUNDARY\nBODEN, 1, 3\n"
                             "OBEN, 1, 2\n*DLOAD\n" +
                             dach.druck_von_oben(2) + "*NODE FILE\nU\n*END STEP\n"),
                0)
          << lauf.protokoll;
      EXPECT_EQ(lauf.anzahl("ohne Konvergenz"), 0);
      wege.push_back(lauf.werte(korvex::EB_VERSCHIEBUNG).at(dach.nummer({2, 2, 4}))[2]);
    }
    EXPECT_LT(wege[0], 0);
    EXPECT_NEAR(wege[1] / wege[0], 0.8, 0.4) << wege[0] << " " << wege[1];
  }
}
