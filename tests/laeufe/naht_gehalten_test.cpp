// Glued sheets: supports carry what acts, however they lie in space and whatever they are glued to.
#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <functional>
#include <sstream>
#include <string>
#include <vector>

#include "laeufe/lauf.h"
#include "laeufe/quader.h"
#include "model/fensterwarnungen.h"
#include "model/vektor.h"

using namespace korvex;

namespace {

using Lage = std::function<Vektor(const Vektor&)>;

Vektor gerade(const Vektor& p) { return p; }
Vektor gedreht(const Vektor& p) {
  const Vektor x = normiert({0.95, 0.3, 0.12}), z = normiert(kreuzprodukt(x, {0.32, -0.93, -0.18})), y = kreuzprodukt(z, x);
  return p.x * x + p.y * y + p.z * z;
}

// As many programs write coordinates.
Vektor gedreht_und_gerundet(const Vektor& p) {
  const Vektor q = gedreht(p);
  return {std::round(1e3 * q.x) / 1e3, std::round(1e3 * q.y) / 1e3, std::round(1e3 * q.z) / 1e3};
}

// Where a flat sheet gets when it stands instead.
Vektor quer_zu_x(const Vektor& p) { return {p.z, p.x, p.y}; }
Vektor quer_zu_y(const Vektor& p) { return {p.x, p.z, p.y}; }

// A sheet on a grid that has the middles of all edges too, from one corner to the other in its plane.
struct Blech {
  std::string typ;
  std::array<int, 2> teile;
  Vektor von, bis;
  double dicke;
  Lage stellung = gerade;  // of a sheet that doesn't lie flat

  int nummer(int erster, int i, int j) const { return erster + i + (2 * teile[0] + 1) * j; }
  bool hat(int i, int j) const { return typ == "S8R" ? i % 2 == 0 || j % 2 == 0 : i % 2 == 0 && j % 2 == 0; }

  std::vector<int> knoten(int erster, int spalte = -1) const {
    std::vector<int> liste;
    for (int j = 0; j <= 2 * teile[1]; ++j)
      for (int i = 0; i <= 2 * teile[0]; ++i)
        if (hat(i, j) && (spalte < 0 || i == spalte)) liste.push_back(nummer(erster, i, j));
    return liste;
  }
};

std::string zeilen(const std::vector<int>& knoten, const std::string& dahinter = "") {
  std::string text;
  for (const int k : knoten) text += std::to_string(k) + dahinter + "\n";
  return text;
}

constexpr int abstand = 10000;  // of the numbers of two sheets

// Sheet i has the sets ALLEi, ANFANGi and ENDEi, and its numbers begin behind i x 10000.
std::string bleche(const std::vector<Blech>& alle, const Lage& lage) {
  std::ostringstream text;
  text.precision(9);
  text << "*MATERIAL, NAME=M\n*ELASTIC\n210000., 0.\n*EXPANSION\n1.2e-5\n*DENSITY\n7.85e-9\n";
  for (std::size_t b = 0; b < alle.size(); ++b) {
    const Blech& blech = alle[b];
    const auto& [nx, ny] = blech.teile;
    const int erster = static_cast<int>(b) * abstand + 1;
    const auto nummer = [&](int i, int j) { return blech.nummer(erster, i, j); };
    text << "*NODE\n";
    for (int j = 0; j <= 2 * ny; ++j)
      for (int i = 0; i <= 2 * nx; ++i) {
        if (!blech.hat(i, j)) continue;
        const Vektor p = lage(blech.stellung({blech.von.x + (blech.bis.x - blech.von.x) * i / (2 * nx),
                                              blech.von.y + (blech.bis.y - blech.von.y) * j / (2 * ny), blech.von.z}));
        text << nummer(i, j) << ", " << p.x << ", " << p.y << ", " << p.z << "\n";
      }
    text << "*ELEMENT, TYPE=" << blech.typ << ", ELSET=E" << b << "\n";
    for (int j = 0, e = erster; j < 2 * ny; j += 2)
      for (int i = 0; i < 2 * nx; i += 2, ++e) {
        text << e << ", " << nummer(i, j) << ", " << nummer(i + 2, j) << ", " << nummer(i + 2, j + 2);
        if (blech.typ == "S3") text << "\n" << ++e << ", " << nummer(i, j) << ", " << nummer(i + 2, j + 2);
        text << ", " << nummer(i, j + 2);
        if (blech.typ == "S8R")
          text << ", " << nummer(i + 1, j) << ", " << nummer(i + 2, j + 1) << ", " << nummer(i + 1, j + 2) << ", "
               << nummer(i, j + 1);
        text << "\n";
      }
    text << "*SHELL SECTION, ELSET=E" << b << ", MATERIAL=M\n" << blech.dicke << "\n";
    text << "*NSET, NSET=ALLE" << b << "\n" << zeilen(blech.knoten(erster));
    text << "*NSET, NSET=ANFANG" << b << "\n" << zeilen(blech.knoten(erster, 0));
    text << "*NSET, NSET=ENDE" << b << "\n" << zeilen(blech.knoten(erster, 2 * nx));
  }
  return text.str();
}

std::string geklebt(int slave, int master) {
  const std::string s = std::to_string(slave), m = std::to_string(master);
  return "*CONTACT, NAME=K" + s + m + ", FIXED\nALLE" + s + ", ALLE" + m + "\n";
}

std::string schritt(const std::string& bedingungen, const std::string& parameter = "") {
  return "*STEP\n" + parameter + "*STATIC\n" + bedingungen + "*NODE FILE\nU, RF\n*END STEP\n";
}

std::string kraft(const std::string& set, const Vektor& f) {
  std::ostringstream text;
  text << "*CLOAD\n" << set << ", 1, " << f.x << "\n" << set << ", 2, " << f.y << "\n" << set << ", 3, " << f.z << "\n";
  return text.str();
}

Vektor lagerkraefte(const Lauf& lauf) {
  return {lauf.summe(EB_REAKTIONSKRAFT, 0), lauf.summe(EB_REAKTIONSKRAFT, 1), lauf.summe(EB_REAKTIONSKRAFT, 2)};
}

}  // namespace

// The log tells it where supports carry something else than what acts, and only there. An end that follows the mean of three
// nodes beside it does so with nearly twenty times the load, and factors that lack the rest of a third leave a thousandth of that
// in the ground.
TEST(NahtGehalten, VerfaelschteKraefteWerdenGemeldet) {
  const std::vector<Blech> hebel = {{"S4", {40, 4}, {0, 0, 0}, {100, 20, 0}, 2}},
                           doppler = {{"S4", {7, 2}, {0, 0, -1.5}, {100, 20, 0}, 1},
                                      {"S4", {20, 4}, {0, 0, 0}, {100, 20, 0}, 2},
                                      {"S4", {8, 3}, {0, 0, 1.5}, {100, 20, 0}, 1}},
                           stoss = {{"S4", {15, 4}, {0, 0, 0}, {120, 30, 0}, 2},
                                    {"S4", {9, 5}, {60, 0, -2}, {120, 30, 0}, 2},
                                    {"S4", {12, 6}, {0, 0, -2}, {60, 30, 0}, 2},
                                    {"S8R", {4, 3}, {40, 0, -4}, {80, 30, 0}, 2}};
  const Vektor last = {0, 0, -2};  // at each of five nodes
  const std::string drittel = "*EQUATION\n4\n405, 3, 1., 241, 3, -0.333, 403, 3, -0.333, 565, 3, -0.333\n";
  for (const std::string& modell :
       {bleche(hebel, gerade) + drittel + schritt("*BOUNDARY\nANFANG0, 1, 6\n" + kraft("ENDE0", last)),
        bleche(doppler, gerade) + geklebt(0, 1) + geklebt(2, 1) + schritt("*BOUNDARY\nANFANG1, 1, 6\n" + kraft("ENDE1", last)),
        bleche(stoss, gedreht) + geklebt(1, 0) + geklebt(2, 0) + geklebt(3, 1) + geklebt(3, 2) +
            schritt("*BOUNDARY\nANFANG0, 1, 6\n" + kraft("ENDE0", last))}) {
    const bool verfaelscht = modell.find(drittel) != std::string::npos;
    Lauf lauf;
    ASSERT_EQ(lauf.rechnen(modell), 0) << lauf.protokoll;
    const Vektor lager = lagerkraefte(lauf);
    EXPECT_EQ(laenge(lager + 5 * last) > 0.1, verfaelscht) << lager.x << " " << lager.y << " " << lager.z;
    EXPECT_EQ(lauf.anzahl(std::string(kraefte_verfaelscht)), verfaelscht) << lauf.protokoll;
  }
}

// Supports of a sound part may carry something else, too: an equation takes a force on purpose, and what heat, moved supports and
// moments leave to them is rounding.
TEST(NahtGehalten, HeileTeileBleibenOhneMeldung) {
  const std::string modell = bleche({{"S4", {12, 3}, {0, 0, 0}, {100, 20, 0}, 2}, {"S4", {5, 2}, {20, 0, 2}, {70, 20, 0}, 2}},
                                    gerade) +
                             geklebt(1, 0),
                    ungenau = "*PARAMETER, PRECONDITIONING=ILU\n";
  for (const std::string& rest :
       {schritt("*BOUNDARY\nANFANG0, 1, 6\n" + kraft("ENDE0", {1, 2, -3})),
        "*EQUATION\n2\n25, 3, 1., 175, 3, 1.\n" + schritt("*BOUNDARY\nANFANG0, 1, 6\n" + kraft("ENDE0", {1, 2, -3})),
        schritt("*BOUNDARY\n1, 1, 6\n*TEMPERATURE\nALLE0, 100.\nALLE1, 100.\n", ungenau),
        schritt("*BOUNDARY\n1, 1, 1, 5.\n1, 2, 6\n", ungenau), schritt("*BOUNDARY\nANFANG0, 1, 6\n*CLOAD\nENDE0, 5, 1000.\n")}) {
    Lauf lauf;
    ASSERT_EQ(lauf.rechnen(modell + rest), 0) << lauf.protokoll;
    EXPECT_EQ(lauf.anzahl(std::string(kraefte_verfaelscht)), 0) << lauf.protokoll;
  }
}

// Sheets of unlike elements, flush where one of them is clamped, or each glued to two others: whichever degree of freedom follows
// there, supports carry the load and nothing else, and the joint bends as it does along the axes.
TEST(NahtGehalten, SchiefWieGerade) {
  struct Fall {
    const char* name;
    std::vector<Blech> bleche;  // the end of the second one is pulled
    std::string fugen;
  };
  const Fall faelle[] = {
      {"flush", {{"S8R", {6, 4}, {0, 0, 0}, {60, 40, 0}, 2}, {"S8R", {9, 3}, {0, 0, 2}, {100, 40, 0}, 2}}, geklebt(1, 0)},
      {"lap", {{"S4", {8, 6}, {0, 0, 0}, {80, 45, 0}, 3}, {"S8R", {10, 6}, {45, 0, 3}, {130, 45, 0}, 3}}, geklebt(1, 0)},
      {"butted, with a strap on either side",
       {{"S8R", {5, 2}, {0, 0, 0}, {100, 40, 0}, 3},
        {"S8R", {5, 2}, {100, 0, 0}, {200, 40, 0}, 3},
        {"S4", {6, 4}, {70, 0, 3}, {130, 40, 0}, 3},
        {"S4", {10, 7}, {70, 0, -3}, {130, 40, 0}, 3}},
       geklebt(2, 1) + geklebt(3, 1) + geklebt(3, 0) + geklebt(2, 0)},
  };
  for (const Fall& fall : faelle) {
    SCOPED_TRACE(fall.name);
    double wege[2];
    for (const bool schief : {false, true}) {
      const Lage lage = schief ? gedreht : gerade;
      const Vektor last = lage({0, 0, -1});
      Lauf lauf;
      ASSERT_EQ(lauf.rechnen(bleche(fall.bleche, schief ? gedreht_und_gerundet : gerade) + fall.fugen +
                             schritt("*BOUNDARY\nANFANG0, 1, 6\n" + kraft("ENDE1", last))),
                0)
          << lauf.protokoll;
      const int spalte = 2 * fall.bleche[1].teile[0];
      const double knoten = static_cast<double>(fall.bleche[1].knoten(0, spalte).size());
      const Vektor lager = lagerkraefte(lauf);
      EXPECT_NEAR(laenge(lager + knoten * last), 0, 0.002 * knoten) << lager.x << " " << lager.y << " " << lager.z;
      wege[schief] = laenge(vektor(lauf.werte(EB_VERSCHIEBUNG)[fall.bleche[1].nummer(abstand + 1, spalte, 0)].data()));
    }
    EXPECT_NEAR(wege[1], wege[0], 0.02 * wege[0]);
  }
}

// Three sheets lie on each other, and whoever glues each to both others says nothing new with the third joint. Unlike meshes
// still ask a little of each other there, which must not lock the sheets when they are twisted.
TEST(NahtGehalten, DieDritteFugeSperrtNicht) {
  const std::vector<Blech> lagen = {{"S4", {12, 12}, {0, 0, 0}, {400, 400, 0}, 2},
                                    {"S4", {7, 7}, {0, 0, 2}, {400, 400, 0}, 2},
                                    {"S4", {16, 16}, {0, 0, 4}, {400, 400, 0}, 2}};
  const int spalte = 2 * lagen[0].teile[0], ecken[] = {lagen[0].nummer(1, spalte, 0), lagen[0].nummer(1, spalte, spalte)};
  const std::string last = "*CLOAD\n" + std::to_string(ecken[0]) + ", 3, 10\n" + std::to_string(ecken[1]) + ", 3, -10\n";
  double wege[2];
  for (const bool alle : {false, true}) {
    Lauf lauf;
    ASSERT_EQ(lauf.rechnen(bleche(lagen, gerade) + geklebt(1, 0) + geklebt(2, 1) + (alle ? geklebt(2, 0) : "") +
                           schritt("*BOUNDARY\nANFANG0, 1, 6\n" + last)),
              0)
        << lauf.protokoll;
    wege[alle] = lauf.werte(EB_VERSCHIEBUNG)[ecken[0]][2];
  }
  EXPECT_GT(wege[0], 0);
  EXPECT_NEAR(wege[1], wege[0], 0.2 * wege[0]);
}

// A sheet stands glued on a held block: a support that names its foot, too, changes nothing.
TEST(NahtGehalten, LagerNenntDenFussMit) {
  const Quader block{.typ = "C3D8R", .teile = {5, 3, 1}, .laenge = {60, 40, 10}, .ecke = {0, 0, -10}, .erster = 2 * abstand};
  for (const std::string typ : {"S4", "S8R"}) {
    SCOPED_TRACE(typ);
    const Lage stehend = [](const Vektor& p) { return Vektor{28, p.y, p.x}; };
    const std::string modell = bleche({{typ, {6, 4}, {0, 5, 0}, {30, 35, 0}, 2}}, stehend) + block.netz("BLOCK") +
                               "*SOLID SECTION, ELSET=BLOCK, MATERIAL=M\n*NSET, NSET=BLOCK\n" + block.alle() +
                               "*CONTACT, NAME=K, FIXED\nANFANG0, BLOCK\n";
    double wege[2];
    for (const bool mit_fuss : {false, true}) {
      Lauf lauf;
      const std::string lager = std::string("*BOUNDARY\nBLOCK, 1, 3\n") + (mit_fuss ? "ANFANG0, 1, 3\n" : "");
      ASSERT_EQ(lauf.rechnen(modell + schritt(lager + kraft("ENDE0", {5, 0, 0}))), 0) << lauf.protokoll;
      wege[mit_fuss] = lauf.werte(EB_VERSCHIEBUNG)[13][0];
    }
    EXPECT_GT(wege[0], 0);
    EXPECT_NEAR(wege[1], wege[0], 0.01 * wege[0]);
  }
}

// A pad that is smaller than the elements of both blocks says little more to the second one than that it tilts with the first.
// That is a bond all the same, however thin the pad is: the blocks' load goes straight through it. Coarse meshes are stiffer than
// fine ones, with which the upper block moves by 0.0043 in one piece.
TEST(NahtGehalten, EinPlaettchenHaeltZweiBloecke) {
  struct Fall {
    int teile;
    const char* typ;
    double dicke;
  };
  for (const auto& [teile, typ, dicke] : {Fall{1, "S4", 2}, {2, "S4", 2}, {3, "S4", 2}, {2, "S3", 0.1}, {3, "S3", 0.1}}) {
    const Quader unten{.typ = "C3D8R", .teile = {teile, teile, 1}, .laenge = {40, 40, 20}, .erster = 100001},
        oben{.typ = "C3D8R", .teile = {teile, teile, 1}, .laenge = {40, 40, 20}, .ecke = {0, 0, 20 + dicke}, .erster = 200001};
    std::string modell = bleche({{typ, {2, 2}, {16, 16, 20 + dicke / 2}, {24, 24, 0}, dicke}}, gerade);
    for (const auto& [block, name] : {std::pair(&unten, "UNTEN"), {&oben, "OBEN"}})
      modell += block->netz(name) + "*SOLID SECTION, ELSET=" + name + ", MATERIAL=M\n*NSET, NSET=" + name + "\n" + block->alle() +
                "*CONTACT, NAME=K" + name + ", FIXED\nALLE0, " + name + "\n";
    for (const char* parameter : {"", "*PARAMETER, NONLINEAR STRAIN, ITERATION=30\n"}) {
      Lauf lauf;
      ASSERT_EQ(lauf.rechnen(
                    modell + "*NSET, NSET=SOHLE\n" + unten.ebene(2, 0) + "*NSET, NSET=DECKE\n" + oben.ebene(2, 2) +
                    schritt("*BOUNDARY\nSOHLE, 1, 3\n" + kraft("DECKE", {100. / ((teile + 1) * (teile + 1)), 0, 0}), parameter)),
                0)
          << lauf.protokoll;
      const double weg = lauf.werte(EB_VERSCHIEBUNG)[oben.nummer({0, 0, 2})][0];
      EXPECT_GT(weg, 0);
      EXPECT_LT(weg, 0.0043) << teile << typ;
    }
  }
}

// Where several sheets meet in one joint, or a bolt stands on a glued pad, most nodes hang on others already. With NONLINEAR
// STRAIN such joints bend as they do in a linear run, as long as the ways are small.
TEST(NahtGehalten, EckenUndSchraubenBiegenSichWeitWieLinear) {
  const Blech flicken{"S4", {9, 9}, {80, 10, 3}, {120, 50, 0}, 3};
  std::string kopf = "*NODE\n90000, 100, 30, 30\n*SURFACE, NAME=KOPF, TYPE=NODE\n";
  for (int i = 6; i <= 12; i += 2)
    for (int j = 6; j <= 12; j += 2) kopf += std::to_string(flicken.nummer(abstand + 1, i, j)) + "\n";
  const struct {
    const char* name;
    std::vector<Blech> bleche;
    std::string verbindungen, lager, last;
  } faelle[] = {
      {"butted plates with a strap on either side",
       {{"S8R", {6, 2}, {0, 0, 1.5}, {100, 40, 0}, 3},
        {"S8R", {5, 2}, {100, 0, 1.5}, {200, 40, 0}, 3},
        {"S8R", {2, 2}, {70, 0, 4.5}, {130, 40, 0}, 3},
        {"S8R", {3, 2}, {70, 0, -1.5}, {130, 40, 0}, 3}},
       geklebt(1, 2) + geklebt(1, 3) + geklebt(3, 0) + geklebt(2, 0),
       "ANFANG0, 1, 6\n",
       kraft("ENDE1", {0, 0, 0.2})},
      {"the corner of a box that turns by two degrees",
       {{"S4", {6, 6}, {0, 0, 1.5}, {80, 80, 0}, 3},
        {"S4", {6, 2}, {0, 3, 1.5}, {80, 60, 0}, 3, quer_zu_x},
        {"S4", {10, 7}, {3, 3, 1.5}, {80, 60, 0}, 3, quer_zu_y},
        {"S4", {8, 8}, {0, 0, 61.5}, {80, 80, 0}, 3}},
       geklebt(0, 1) + geklebt(2, 0) + geklebt(1, 2) + geklebt(3, 1) + geklebt(2, 3),
       "ALLE0, 1, 6\n",
       kraft("ALLE3", {116, 0, 0})},
      {"a bolt on a glued pad",
       {{"S4", {14, 6}, {0, 0, 0}, {140, 60, 0}, 3}, flicken},
       geklebt(1, 0) + kopf + "*COUPLING, CONSTRAINT NAME=C, REF NODE=90000, SURFACE=KOPF\n*KINEMATIC\n1, 6\n",
       "ANFANG0, 1, 6\n",
       "*CLOAD\n90000, 1, 30.\n90000, 3, -50.\n"},
  };
  for (const auto& fall : faelle) {
    SCOPED_TRACE(fall.name);
    double wege[2] = {};
    for (const bool weit : {false, true}) {
      Lauf lauf;
      ASSERT_EQ(lauf.rechnen(
                    bleche(fall.bleche, gerade) + fall.verbindungen +
                    schritt("*BOUNDARY\n" + fall.lager + fall.last, weit ? "*PARAMETER, NONLINEAR STRAIN, ITERATION=30\n" : "")),
                0)
          << lauf.protokoll;
      EXPECT_EQ(lauf.anzahl("WARNING"), 0) << lauf.protokoll;
      for (const auto& [k, u] : lauf.werte(EB_VERSCHIEBUNG)) wege[weit] = std::max(wege[weit], laenge(vektor(u.data())));
    }
    EXPECT_NEAR(wege[true] / wege[false], 1, 0.01) << wege[false];
  }
}

// Both sides of the glue are rigid and share the ways of one point. Then the glue alone keeps the block from turning.
TEST(NahtGehalten, StarreSeitenDieEinPunktHaeltDrehenSichNicht) {
  std::ostringstream deck;
  deck << "*MATERIAL, NAME=M\n*ELASTIC\n210000., .3\n*NODE\n201, 10, 10, 1\n202, 10, 10, 0\n";
  for (int k = 0; k < 3; ++k)  // two layers of the block, and the pad below it
    for (int i = 0; i < 9; ++i)
      deck << 1 + i + (k < 2 ? 9 * k : 100) << ", " << 10 * (i % 3) << ", " << 10 * (i / 3) << ", " << (k < 2 ? 1 + 10 * k : 0)
           << "\n";
  const auto viereck = [&](int n) { deck << ", " << n << ", " << n + 1 << ", " << n + 4 << ", " << n + 3; };
  deck << "*ELEMENT, TYPE=C3D8R, ELSET=BLOCK";
  for (const int n : {1, 2, 4, 5}) deck << "\n" << n, viereck(n), viereck(n + 9);
  deck << "\n*ELEMENT, TYPE=S4, ELSET=BLECH";
  for (const int n : {101, 102, 104, 105}) deck << "\n" << n, viereck(n);
  deck << "\n*SOLID SECTION, ELSET=BLOCK, MATERIAL=M\n*SHELL SECTION, ELSET=BLECH, MATERIAL=M\n2.\n"
          "*ELSET, ELSET=UNTEN\n1, 2, 4, 5\n*ELSET, ELSET=OBEN\n101, 102, 104, 105\n"
          "*SURFACE, NAME=A, TYPE=ELEMENT\nUNTEN, S1\n*SURFACE, NAME=B, TYPE=ELEMENT\nOBEN, S1\n*TIE, NAME=T\nA, B\n";
  for (const int seite : {0, 1}) {
    deck << "*SURFACE, NAME=K" << seite << ", TYPE=NODE\n";
    for (int i = 1; i <= 9; ++i) deck << 100 * seite + i << "\n";
    deck << "*COUPLING, CONSTRAINT NAME=C" << seite << ", REF NODE=" << 201 + seite << ", SURFACE=K" << seite
         << "\n*KINEMATIC\n1, " << (seite ? 6 : 3) << "\n";
  }
  for (int i = 1; i <= 3; ++i) deck << "*EQUATION\n2\n201, " << i << ", 1., 202, " << i << ", -1.\n";
  double wege[2] = {};
  for (const bool weit : {false, true}) {
    Lauf lauf;
    ASSERT_EQ(lauf.rechnen(deck.str() + schritt("*BOUNDARY\n202, 1, 6\n*CLOAD\n10, 1, 100.\n",
                                                weit ? "*PARAMETER, NONLINEAR STRAIN, ITERATION=30\n" : "")),
              0)
        << lauf.protokoll;
    wege[weit] = laenge(vektor(lauf.werte(EB_VERSCHIEBUNG)[10].data()));
  }
  EXPECT_GT(wege[0], 0);
  EXPECT_NEAR(wege[1] / wege[0], 1, 0.01);
}

// Floor, wall and gusset, each glued to the two others, turn by 20 degrees without a load: nothing is stressed.
TEST(NahtGehalten, WinkelMitRippeDrehtSichOhneSpannung) {
  const std::vector<std::array<std::string, 3>> netze = {{"S4", "S4", "S4"}, {"S4R", "S4R", "S4R"}, {"S8R", "S4", "S4R"}};
  for (const auto& [boden, wand, rippe] : netze) {
    SCOPED_TRACE(boden + wand + rippe);
    const std::vector<Blech> winkel = {{boden, {10, 6}, {0, 0, 1}, {100, 60, 0}, 2},
                                       {wand, {6, 5}, {0, 2, 1}, {60, 80, 0}, 2, quer_zu_x},
                                       {rippe, {3, 3}, {2, 2, 30}, {42, 42, 0}, 2, quer_zu_y}};
    std::string oben;
    for (int i = 0; i <= 12; i += 2) oben += std::to_string(winkel[1].nummer(abstand + 1, i, 10)) + "\n";
    Lauf lauf;
    ASSERT_EQ(lauf.rechnen(bleche(winkel, gerade) + geklebt(0, 2) + geklebt(1, 0) + geklebt(1, 2) +
                           "*NODE\n90000, 0, 0, 0\n*SURFACE, NAME=OBEN, TYPE=NODE\n" + oben +
                           "*COUPLING, CONSTRAINT NAME=C, REF NODE=90000, SURFACE=OBEN\n*KINEMATIC\n1, 6\n" +
                           "*AMPLITUDE, NAME=A\n0., 0., 1., 1.\n*PARAMETER, NONLINEAR STRAIN, ITERATION=30\n*STEP\n*STATIC\n" +
                           "0.2, 1.\n*BOUNDARY\n90000, 1, 4\n90000, 6, 6\n*BOUNDARY, AMPLITUDE=A\n90000, 5, 5, 0.349\n" +
                           "*NODE FILE, FREQUENCY=5\nU\n*EL FILE, FREQUENCY=5\nS\n*END STEP\n"),
              0)
        << lauf.protokoll;
    double groesste = 0;
    for (const auto& [element, spannungen] : lauf.werte(599))
      for (std::size_t i = 1; i < 7; ++i) groesste = std::max(groesste, std::abs(spannungen.at(i)));
    EXPECT_LT(groesste, 1);
    EXPECT_EQ(lauf.anzahl("WARNING"), 0) << lauf.protokoll;
  }
}

// ---- What supports hold beside a joint says nothing about how stiff glue has to be

namespace {

double groesster_wert(const Lauf& lauf, int schluessel, const std::vector<int>& knoten, std::size_t von, std::size_t bis) {
  const auto werte = lauf.werte(schluessel);
  double groesster = 0;
  for (const int k : knoten)
    for (std::size_t i = von; i < bis; ++i) groesster = std::max(groesster, std::abs(werte.at(k)[i]));
  return groesster;
}

}  // namespace

// Half of a plate with a pad or a rib, cut across x and pulled along y. Its cells lean, so neighbours at the cut aren't mirrors
// of each other, and the joint leaves small rests there. Inclined supports are equations.
TEST(NahtGehalten, AmSchnittStehtNurWasDieLastVerlangt) {
  const auto schraeg = [](const Vektor& p) { return Vektor{p.x, p.y + 5 * (1 - p.x / 60) * std::sin(p.y / 120 * 3.1416), p.z}; };
  const double c = std::cos(0.5), s = std::sin(0.5);
  const auto gedreht_um_z = [=](const Vektor& p) {
    const Vektor q = schraeg(p);
    return Vektor{c * q.x - s * q.y, s * q.x + c * q.y, q.z};
  };
  const Blech platte = {"S8R", {4, 7}, {0, 0, 0}, {60, 120, 0}, 2}, pad = {"S8R", {3, 4}, {0, 30, 4}, {40, 90, 0}, 6},
              rippe = {"S8R", {3, 2}, {0, 1, 50}, {40, 20, 0}, 2, quer_zu_y};
  for (const Blech& drauf : {pad, rippe})
    for (const bool gedreht : {false, true})
      for (const char* parameter : {"", "*PARAMETER, NONLINEAR STRAIN, ITERATION=30\n"}) {
        std::vector<int> fest, ende, schnitt;
        for (int i = 0; i <= 8; ++i) fest.push_back(platte.nummer(1, i, 0)), ende.push_back(platte.nummer(1, i, 14));
        for (const int k : platte.knoten(1, 0))
          if (k != fest[0]) schnitt.push_back(k);
        for (const int k : drauf.knoten(abstand + 1, 0)) schnitt.push_back(k);
        std::string lager = "*BOUNDARY\n" + zeilen(fest, ", 1, 6"), gleichungen;
        for (const int k : schnitt) {
          const std::string n = std::to_string(k), x = ", " + std::to_string(c) + ", ", y = ", " + std::to_string(s);
          lager += n + ", 6, 6\n" + (gedreht ? "" : n + ", 1, 1\n" + n + ", 5, 5\n");
          if (gedreht)
            gleichungen += "*EQUATION\n2\n" + n + ", 1" + x + n + ", 2" + y + "\n*EQUATION\n2\n" + n + ", 5" + x + n + ", 4, " +
                           std::to_string(-s) + "\n";
        }
        std::ostringstream last;
        for (const int k : ende)
          last << k << ", 1, " << (gedreht ? -s : 0) * 1000 << "\n" << k << ", 2, " << (gedreht ? c : 1) * 1000 << "\n";
        Lauf lauf;
        ASSERT_EQ(lauf.rechnen(bleche({platte, drauf}, gedreht ? Lage(gedreht_um_z) : Lage(schraeg)) + geklebt(1, 0) +
                               gleichungen + schritt(lager + "*CLOAD\n" + last.str(), parameter)),
                  0)
            << lauf.protokoll;
        EXPECT_LT(groesster_wert(lauf, EB_REAKTIONSKRAFT, schnitt, 0, 3), 600);
        EXPECT_LT(groesster_wert(lauf, EB_REAKTIONSKRAFT, schnitt, 3, 6), 1000);
      }
}

// A pad on a plate, both clamped: who draws the edges half a millimetre out of line means flush ones.
TEST(NahtGehalten, FastBuendigeKantenHaltenWieBuendige) {
  double buendig = 0;
  for (const double daneben : {0., 0.1, 0.5}) {
    const std::vector<Blech> alle = {{"S8R", {9, 4}, {0, 0, 0}, {120, 40, 0}, 3},
                                     {"S8R", {4, 3}, {daneben, 0, 4}, {60, 40, 0}, 5}};
    Lauf lauf;
    ASSERT_EQ(lauf.rechnen(bleche(alle, gerade) + geklebt(0, 1) +
                           schritt("*BOUNDARY\nANFANG0, 1, 6\nANFANG1, 1, 6\n" + kraft("ENDE0", {0, 0, -10}))),
              0)
        << lauf.protokoll;
    const double weg = groesster_wert(lauf, EB_VERSCHIEBUNG, alle[0].knoten(1), 2, 3);
    if (daneben == 0) buendig = weg;
    EXPECT_NEAR(weg, buendig, 0.005 * buendig) << daneben;
    EXPECT_LT(groesster_wert(lauf, EB_REAKTIONSKRAFT, alle[0].knoten(1, 0), 0, 3), 500) << daneben;
  }
}

// What is held whole can't give way, whatever it is made of.
TEST(NahtGehalten, GehalteneFuesseSindStarr) {
  const Quader tisch{.typ = "C3D20", .teile = {10, 5, 1}, .laenge = {200, 100, 10}, .erster = 5 * abstand};
  std::vector<Blech> fuesse;
  std::string fugen, lager = "*BOUNDARY\n";
  for (int i = 0; i < 4; ++i) {
    const double x = i % 2 ? 0 : 165, y = i < 2 ? 0 : 65;
    fuesse.push_back({"S8R", {4, 4}, {x, y, -0.5}, {x + 35, y + 35, 0}, 1});
    const std::string n = std::to_string(i);
    fugen += "*CONTACT, NAME=K" + n + ", FIXED\nALLE" + n + ", TISCH\n", lager += "ALLE" + n + ", 1, 6\n";
  }
  std::vector<double> wege;
  for (const char* fuss : {"210000., 0.", "2000., 0.", "5., 0."}) {
    std::string modell = bleche(fuesse, gerade);
    modell.replace(modell.find("210000., 0."), 11, fuss);
    Lauf lauf;
    ASSERT_EQ(lauf.rechnen(modell + "*MATERIAL, NAME=STAHL\n*ELASTIC\n210000., 0.\n" + tisch.netz("TISCH") +
                           "*SOLID SECTION, ELSET=TISCH, MATERIAL=STAHL\n*NSET, NSET=TISCH\n" + tisch.alle() +
                           "*NSET, NSET=OBEN\n" + tisch.ebene(2, 2) + fugen + schritt(lager + kraft("OBEN", {0, 0, -50}))),
              0)
        << lauf.protokoll;
    wege.push_back(std::abs(lauf.werte(EB_VERSCHIEBUNG)[tisch.nummer({10, 4, 2})][2]));
    EXPECT_NEAR(wege.back(), wege[0], 0.005 * wege[0]) << fuss;
  }
}

// They clamp a table of sheet, too: what a soft foot would give way by about its normal doesn't count.
TEST(NahtGehalten, GehalteneFuesseKlemmenEinBlech) {
  std::vector<Blech> teile = {{"S8R", {8, 4}, {0, 0, 5}, {200, 100, 0}, 10}};
  std::string fugen, lager = "*BOUNDARY\n";
  for (int i = 1; i <= 4; ++i) {
    const double x = i % 2 ? 0 : 165, y = i < 3 ? 0 : 65;
    teile.push_back({"S4", {4, 4}, {x, y, -0.5}, {x + 35, y + 35, 0}, 1});
    fugen += geklebt(i, 0), lager += "ALLE" + std::to_string(i) + ", 1, 6\n";
  }
  std::vector<double> wege;
  for (const char* fuss : {"210000., 0.", "200., 0.", "5., 0."}) {
    std::string modell = bleche(teile, gerade);
    for (int i = 1; i <= 4; ++i) {
      const std::string schnitt = "*SHELL SECTION, ELSET=E" + std::to_string(i) + ", MATERIAL=";
      modell.replace(modell.find(schnitt) + schnitt.size(), 1, "FUSS");
    }
    Lauf lauf;
    ASSERT_EQ(lauf.rechnen("*MATERIAL, NAME=FUSS\n*ELASTIC\n" + std::string(fuss) + "\n" + modell + fugen +
                           schritt(lager + kraft("ENDE0", {0, 0, -50}))),
              0)
        << lauf.protokoll;
    wege.push_back(groesster_wert(lauf, EB_VERSCHIEBUNG, teile[0].knoten(1), 2, 3));
    EXPECT_NEAR(wege.back(), wege[0], 0.005 * wege[0]) << fuss;
  }
}

// Three sheets, each glued to both others, harden while they cool, all at once or as heat flows. A yield curve that nothing
// reaches changes nothing.
TEST(NahtGehalten, AbgekuehltWieImmerKalt) {
  const std::vector<Blech> lagen = {{"S4", {12, 4}, {0, 0, 0}, {200, 60, 0}, 2},
                                    {"S4", {7, 3}, {0, 0, 2}, {200, 60, 0}, 2},
                                    {"S4", {16, 5}, {0, 0, 4}, {200, 60, 0}, 2}};
  std::string modell = bleche(lagen, gerade) + geklebt(1, 0) + geklebt(2, 1) + geklebt(2, 0);
  const std::string kalt = "210000., 0.\n", fliesst = "E0\nE1\nE2\n";
  modell.replace(modell.find(kalt), kalt.size(),
                 "210000., 0., 1.\n100., 0., 1000.\n*PLASTIC\n1.e5, 0.\n1.1e5, 0.1\n*CONDUCTIVITY\n50.\n");
  const struct {
    const char *anfang, *physik, *temperatur;
  } faelle[] = {{"1.", "", "ALLE0, 1.\nALLE1, 1.\nALLE2, 1.\n"},
                {"1000.", "", "ALLE0, 1.\nALLE1, 1.\nALLE2, 1.\n"},
                {"1000.", "*SECTION PHYSICS, TYPE=STRUCTURE AND TEMPERATURE\n", "ANFANG0, 1.\n"}};
  std::vector<double> wege;
  for (const auto& [anfang, physik, temperatur] : faelle) {
    Lauf lauf;
    ASSERT_EQ(lauf.rechnen(modell + physik + (*physik ? fliesst : "") + "*AMPLITUDE, NAME=T\n0., " + anfang + ", 1., " + anfang +
                           ", 2., 1.\n*PARAMETER, ITERATION=20\n*STEP\n*STATIC\n1., 2.\n*BOUNDARY\nANFANG0, 1, 6\n" +
                           kraft("ENDE0", {0, 0, -1}) + "*TEMPERATURE, AMPLITUDE=T\n" + temperatur +
                           "*NODE FILE, FREQUENCY=2\nU\n*END STEP\n"),
              0)
        << lauf.protokoll;
    wege.push_back(lauf.werte(EB_VERSCHIEBUNG)[lagen[0].nummer(1, 2 * lagen[0].teile[0], 0)][2]);
    EXPECT_LT(wege.back(), 0);
    EXPECT_NEAR(wege.back(), wege[0], -0.001 * wege[0]) << physik;
  }
}

// The web of an I section stands on its flanges. Beside its foot the flange is near, too, but across it.
TEST(NahtGehalten, NebenDemStegWirdNichtsVermisst) {
  const std::vector<Blech> profil = {{"S4", {36, 7}, {0, 0, 1.5}, {200, 40, 0}, 3},
                                     {"S4", {19, 5}, {0, 3, 20}, {200, 57, 0}, 3, quer_zu_y},
                                     {"S4", {36, 7}, {0, 0, 58.5}, {200, 40, 0}, 3}};
  Lauf lauf;
  ASSERT_EQ(lauf.rechnen(bleche(profil, gerade) + geklebt(0, 1) + geklebt(1, 2) +
                         schritt("*BOUNDARY\nANFANG0, 1, 6\nANFANG1, 1, 6\nANFANG2, 1, 6\n" + kraft("ENDE2", {0, 0, 10}))),
            0)
      << lauf.protokoll;
  EXPECT_EQ(lauf.anzahl("WARNING"), 0) << lauf.protokoll;
}
