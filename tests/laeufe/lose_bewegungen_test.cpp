// Parts that may move without any force give the same however they are drawn; only what their load drives away is refused.
#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <functional>
#include <numbers>
#include <utility>
#include <vector>

#include "elements/direktor.h"
#include "laeufe/lauf.h"
#include "laeufe/quader.h"
#include "model/vektor.h"

using namespace korvex;

namespace {

constexpr const char* lose = "Ein Teil des Modells ist lose";
constexpr const char* verweigert = "Das Bauteil ist nicht ausreichend gelagert";

// How a model lies in space: turned by a rotation vector, its coordinates maybe written in whole steps. Supports and loads along
// its own axes become equations and components.
struct Lage {
  Vektor drehung{};
  double schritt = 0;

  Vektor im_raum(const Vektor& p) const {
    double ableitung[3][3];
    return p + direktorweg(p, drehung, true, ableitung);
  }
  static std::string zahlen(const Vektor& q) { return formatiert("%.9e, %.9e, %.9e", q.x, q.y, q.z); }
  std::string ort(const Vektor& p) const { return zahlen(gerundet(im_raum(p))); }
  std::string richtung(const Vektor& p) const { return zahlen(im_raum(p)); }
  Vektor gerundet(const Vektor& p) const {
    const auto zahl = [this](double x) { return schritt > 0 ? std::round(x / schritt) * schritt : x; };
    return {zahl(p.x), zahl(p.y), zahl(p.z)};
  }
  // Components of a force or moment at a node or in a set, from the first one on.
  std::string last(int knoten, int erste, const Vektor& f) const {
    const Vektor g = im_raum(f);
    return formatiert("%i, %i, %.9e\n%i, %i, %.9e\n%i, %i, %.9e\n", knoten, erste, g.x, knoten, erste + 1, g.y, knoten, erste + 2,
                      g.z);
  }
  // The node stays in the plane across the model's own x axis.
  std::string rolle(int knoten) const {
    const Vektor q = im_raum({1, 0, 0});
    std::vector<std::pair<double, int>> n = {{q.x, 1}, {q.y, 2}, {q.z, 3}};
    std::ranges::sort(n, std::greater(), [](const auto& teil) { return std::abs(teil.first); });
    std::erase_if(n, [](const auto& teil) { return std::abs(teil.first) < 1e-12; });
    if (n.size() == 1) return formatiert("*BOUNDARY\n%i, %i, %i\n", knoten, n[0].second, n[0].second);
    std::string gleichung = formatiert("*EQUATION\n%i\n", static_cast<int>(n.size()));
    for (const auto& [anteil, grad] : n) gleichung += formatiert("%i, %i, %.9e,", knoten, grad, anteil);
    return gleichung.substr(0, gleichung.size() - 1) + "\n";
  }
};

// Along the axes, hardly turned, and askew. Beams also to the millimetre.
const Lage lagen[] = {{}, {{0, 0, 1e-5}}, {{0, 0, 0.01}}, {{0.5236, 0, 0}}, {{0, 0.7854, 0}}, {{0.4, 0.7, -1.1}}, {{-1, 1, 1}}};
const Lage balkenlagen[] = {{}, {{0, 0, 0.01}}, {{0.4, 0.7, -1.1}}, {{0.4, 0.7, -1.1}, 1}, {{-1, 1, 1}, 1}};

double groesster_weg(const Lauf& lauf) {
  double weg = 0;
  for (const auto& [_, u] : lauf.werte(EB_VERSCHIEBUNG)) weg = std::max(weg, laenge(vektor(u.data())));
  return weg;
}

}  // namespace

// On rollers at one face, by force and by pressure. Nothing holds it sideways, and a hundredth of the pull drives it away there.
//
//   o▓▓▓▓▓▓ -->
//   o▓▓▓▓▓▓ -->
TEST(LoseBewegungen, QuaderAufRollen) {
  constexpr double zug = 100, weg = zug / 210000 * 60;
  for (const Lage& lage : lagen)
    for (const std::string was : {"Kraft", "Druck", "quer"}) {
      SCOPED_TRACE(testing::Message() << was << " " << &lage - lagen);
      const Quader q{.typ = "C3D8", .teile = {3, 2, 1}, .form = [&](const Stelle& s) {
                       const Vektor p = lage.im_raum({10. * s[0], 5. * s[1], 5. * s[2]});
                       return std::array{p.x, p.y, p.z};
                     }};
      std::string lager, last = was == "Druck" ? "*DLOAD\n3, P4, -100.\n6, P4, -100.\n" : "*CLOAD\n";
      for (const int j : {0, 2, 4})
        for (const int k : {0, 2}) {
          lager += lage.rolle(q.nummer({0, j, k}));
          const double F = zug * 10 * 20 / 8 * (j == 2 ? 2 : 1);
          if (was != "Druck") last += lage.last(q.nummer({6, j, k}), 1, {F, was == "quer" ? F / 100 : 0, 0});
        }
      Lauf lauf;
      const int status =
          lauf.rechnen(q.netz("V") + "*SOLID SECTION, ELSET=V, MATERIAL=M\n*MATERIAL, NAME=M\n*ELASTIC\n210000., 0.3\n" + lager +
                       last + "*STATIC\n*NODE FILE\nU, RF\n");
      EXPECT_EQ(status, was == "quer") << lauf.protokoll;
      EXPECT_EQ(lauf.anzahl(verweigert), was == "quer") << lauf.protokoll;
      EXPECT_EQ(lauf.anzahl(lose), was != "quer") << lauf.protokoll;
      if (status) continue;
      const auto u = lauf.werte(EB_VERSCHIEBUNG);
      EXPECT_NEAR(punktprodukt(vektor(u.at(q.nummer({6, 0, 2})).data()), lage.im_raum({1, 0, 0})), weg, 1e-3 * weg);
      EXPECT_LT(groesster_weg(lauf), 2 * weg);
    }
}

namespace {

const std::string stahl = "*MATERIAL, NAME=M\n*ELASTIC\n210000., 0.3\n*DENSITY\n7.85e-9\n*EXPANSION\n1.2e-5\n";

// Elements between places that follow one another, numbered from `erster` on like their nodes; the set has the name B<erster>.
std::string balkenzug(const Lage& lage, int erster, const Vektor& von, const Vektor& bis, int teile, const char* rohr,
                      const Vektor& quer) {
  std::string knoten = "*NODE\n", elemente = formatiert("*ELEMENT, TYPE=B31, ELSET=B%i\n", erster);
  for (int i = 0; i <= teile; ++i) {
    knoten += formatiert("%i, ", erster + i) + lage.ort(von + 1. * i / teile * (bis - von)) + "\n";
    if (i < teile) elemente += formatiert("%i, %i, %i\n", erster + i, erster + i, erster + i + 1);
  }
  return knoten + elemente + formatiert("*BEAM SECTION, ELSET=B%i, MATERIAL=M, SECTION=PIPE\n%s\n", erster, rohr) +
         lage.richtung(quer) + "\n";
}

// The dependent node follows the other one in its displacements, or in its rotations as well.
std::string gelenk(const char* art, int knoten, int folgt, const char* grade = "1, 3") {
  if (std::string(art) == "*EQUATION") {
    std::string text;
    for (int i = 1; i <= 3; ++i) text += formatiert("*EQUATION\n2\n%i, %i, 1., %i, %i, -1.\n", folgt, i, knoten, i);
    return text;
  }
  return formatiert("*SURFACE, NAME=S%i, TYPE=NODE\n%i, 1.\n*COUPLING, CONSTRAINT NAME=C%i, REF NODE=%i, SURFACE=S%i\n", folgt,
                    folgt, folgt, knoten, folgt) +
         art + "\n" + grade + "\n";
}

}  // namespace

// A beam of 6 m between ball joints spins about itself without force: under its own weight that changes nothing, and two torques
// against each other only twist it. A single one turns it for ever.
TEST(LoseBewegungen, TraegerZwischenKugelgelenken) {
  constexpr double L = 6000, G = 210000 / 2.6, J = 1382905;  // of a pipe of 80 x 4
  const std::string nichtlinear = "*PARAMETER, NONLINEAR STRAIN, ITERATION=20\n";
  const struct {
    const char* was;
    std::string parameter;
    double vorn, hinten, durchhang, verdreht;
    int waermer = 0;
  } faelle[] = {{"linear", "", 0, 0, 8.55, 0},
                {"far", nichtlinear, 0, 0, 8.35, 0},
                {"twisted", "", 1e6, -1e6, 8.55, 1e6 * L / (G * J)},
                {"driven", "", 0, 1e5, 0, 0},
                {"driven far", nichtlinear, 0, 1e5, 0, 0},
                {"driven while heat pushes far harder", "", 0, 1e5, 0, 0, 30}};
  for (const Lage& lage : balkenlagen)
    for (const auto& f : faelle) {
      SCOPED_TRACE(testing::Message() << f.was << " " << &lage - balkenlagen);
      Lauf lauf;
      const int status = lauf.rechnen(
          f.parameter + stahl + balkenzug(lage, 1, {}, {L, 0, 0}, 6, "40., 4.", {0, 1, 0}) + "*BOUNDARY\n1, 1, 3\n7, 1, 3\n" +
          "*ELSET, ELSET=ALLE, GENERATE\n1, 6\n*DLOAD\nALLE, GRAV, " + lage.richtung({0, 0, -9810}) +
          "\n*NSET, NSET=KNOTEN, GENERATE\n1, 7\n*TEMPERATURE\nKNOTEN, " + std::to_string(f.waermer) + "\n*CLOAD\n" +
          lage.last(1, 4, {f.vorn, 0, 0}) + lage.last(7, 4, {f.hinten, 0, 0}) + "*STATIC\n*NODE FILE\nU\n");
      ASSERT_EQ(status, f.durchhang == 0) << lauf.protokoll;
      EXPECT_EQ(lauf.anzahl(verweigert), status) << lauf.protokoll;
      EXPECT_EQ(lauf.anzahl("WARNING"), 0) << lauf.protokoll;
      if (status) continue;
      auto u = lauf.werte(EB_VERSCHIEBUNG);
      const Vektor twist = vektor(&u[7][3]) - vektor(&u[1][3]);
      EXPECT_NEAR(groesster_weg(lauf), f.durchhang, lage.schritt > 0 ? 0.02 : 0.01);
      EXPECT_NEAR(-punktprodukt(twist, lage.im_raum({1, 0, 0})), f.verdreht, 1e-4);
    }
}

// A beam on two supports carries a hinged span at its end, and has a load only by that joint. Both spin about themselves without
// force. Rounded places turn the beam a little, and a torque drives it, also one that comes when the load is there already.
//
//                     ↓
//   o────────o───o─────────o
TEST(LoseBewegungen, GerbertraegerTraegtNurAmGelenk) {
  const std::string schritte = "*AMPLITUDE, NAME=SPAET\n0., 0., 1., 0., 2., 1.\n*PARAMETER, NONLINEAR STRAIN, ITERATION=20\n";
  const struct {
    std::string parameter, analyse;
    double moment;
  } faelle[] = {{"", "*STATIC\n", 0}, {"", "*STATIC\n", 5e5}, {schritte, "*STATIC\n1., 2.\n", 1e4}};
  double gerade = 0;
  for (const Lage& lage : balkenlagen)
    for (const auto& f : faelle) {
      SCOPED_TRACE(testing::Message() << f.parameter << f.moment << " " << &lage - balkenlagen);
      Lauf lauf;
      const int status =
          lauf.rechnen(f.parameter + stahl + balkenzug(lage, 1, {}, {6000, 0, 0}, 6, "40., 4.", {0, 1, 0}) +
                       balkenzug(lage, 101, {6000, 0, 0}, {10000, 0, 0}, 4, "40., 4.", {0, 1, 0}) + gelenk("*EQUATION", 7, 101) +
                       "*BOUNDARY\n1, 1, 3\n5, 1, 3\n105, 1, 3\n*CLOAD\n" + lage.last(103, 1, {0, 0, -1000}) +
                       (f.parameter.empty() ? "" : "*CLOAD, AMPLITUDE=SPAET\n") + lage.last(3, 4, {f.moment, 0, 0}) + f.analyse +
                       "*NODE FILE\nU\n");
      ASSERT_EQ(status, f.moment != 0) << lauf.protokoll;
      EXPECT_EQ(lauf.anzahl(verweigert), status) << lauf.protokoll;
      if (status) continue;
      EXPECT_EQ(lauf.anzahl("WARNING"), 0) << lauf.protokoll;
      if (gerade == 0) gerade = groesster_weg(lauf);
      EXPECT_NEAR(groesster_weg(lauf) / gerade, 1, 2e-3);
    }
}

// A frame with a brace of four beams between ball joints, whoever follows in them, also with a rigid splice in the brace. It is
// as stiff as with a truss.
//
//   ->┌───o┐
//     │  / │
//     │/   │
//     o    │
TEST(LoseBewegungen, StrebeImRahmen) {
  constexpr const char *pfosten = "100., 6.", *rohr = "40., 4.", *starr = "1, 6";
  const Vektor quer{0, 1, 0}, kopf{5000, 0, 3500}, mitte = 0.5 * kopf;
  const auto rahmen = [&](const Lage& lage, const std::string& strebe) {
    return stahl + balkenzug(lage, 100, {}, {0, 0, 3500}, 1, pfosten, quer) +
           balkenzug(lage, 200, {5000, 0, 0}, kopf, 1, pfosten, quer) +
           balkenzug(lage, 500, {0, 0, 3500}, kopf, 1, pfosten, quer) + gelenk("*KINEMATIC", 101, 500, starr) +
           gelenk("*KINEMATIC", 201, 501, starr) + strebe + "*BOUNDARY\n100, 1, 6\n200, 1, 6\n*CLOAD\n" +
           lage.last(101, 1, {20000, 0, 0}) + "*STATIC\n*NODE FILE\nU\n";
  };
  Lauf fachwerk;
  ASSERT_EQ(fachwerk.rechnen(rahmen({},
                                    "*ELEMENT, TYPE=T3D2, ELSET=T\n300, 100, 201\n*SOLID SECTION, ELSET=T, MATERIAL=M\n"
                                    "955.0442\n")),
            0)
      << fachwerk.protokoll;
  struct Gelenke {
    const char* art;
    bool strebe_fuehrt = false, stoss = false;
  };
  for (const Lage& lage : balkenlagen)
    for (const Gelenke& g : {Gelenke{"*KINEMATIC"},
                             {"*KINEMATIC", true},
                             {"*DISTRIBUTING"},
                             {"*DISTRIBUTING", true},
                             {"*EQUATION"},
                             {"*KINEMATIC", false, true}}) {
      SCOPED_TRACE(testing::Message() << g.art << g.strebe_fuehrt << g.stoss << " " << &lage - balkenlagen);
      std::string strebe = balkenzug(lage, 300, {}, g.stoss ? mitte : kopf, g.stoss ? 2 : 4, rohr, quer);
      if (g.stoss) strebe += balkenzug(lage, 400, mitte, kopf, 2, rohr, quer) + gelenk("*KINEMATIC", 302, 400, starr);
      for (const auto& [knoten, ende] : {std::pair{100, 300}, std::pair{201, g.stoss ? 402 : 304}})
        strebe += g.strebe_fuehrt ? gelenk(g.art, ende, knoten) : gelenk(g.art, knoten, ende);
      Lauf lauf;
      ASSERT_EQ(lauf.rechnen(rahmen(lage, strebe)), 0) << lauf.protokoll;
      EXPECT_EQ(lauf.anzahl("WARNING"), 0) << lauf.protokoll;
      EXPECT_NEAR(groesster_weg(lauf), groesster_weg(fachwerk), (lage.schritt > 0 ? 1e-3 : 1e-4) * groesster_weg(fachwerk));
    }
}

// Two blocks that may part, on each other, and a bolt of beams that can spin between them: it gets shorter as it cools. Its hold
// lasts until the contact is solved, so nothing twists it.
TEST(LoseBewegungen, SchraubeImKontakt) {
  for (const std::string parameter : {"", "*PARAMETER, NONLINEAR STRAIN, ITERATION=20\n"})
    for (const Lage& lage : {lagen[0], lagen[5]}) {
      SCOPED_TRACE(parameter + std::to_string(lage.drehung.z));
      const auto block = [&](int erster, double unten) {
        return Quader{.typ = "C3D8R", .teile = {2, 2, 1}, .erster = erster, .form = [&lage, unten](const Stelle& s) {
                        const Vektor p = lage.im_raum({10. * s[0] - 20, 10. * s[1] - 20, unten + 5. * s[2]});
                        return std::array{p.x, p.y, p.z};
                      }};
      };
      const Quader unten = block(1001, 0), oben = block(2001, 10);
      std::string modell = stahl + unten.netz("V") + oben.netz("V") + "*SOLID SECTION, ELSET=V, MATERIAL=M\n" +
                           balkenzug(lage, 1, {}, {0, 0, 20}, 4, "4., 2.", {1, 0, 0}) + "*NSET, NSET=FUSS\n" + unten.ebene(2, 0) +
                           "*NSET, NSET=FU\n" + unten.ebene(2, 2) + "*NSET, NSET=FO\n" + oben.ebene(2, 0) +
                           "*CONTACT, NAME=K\nFU, FO\n*NSET, NSET=BOLZEN, GENERATE\n1, 5\n*TEMPERATURE\nBOLZEN, -100.\n";
      for (const auto& [mutter, flaeche] : {std::pair{1, unten.ebene(2, 0)}, std::pair{5, oben.ebene(2, 2)}}) {
        std::string knoten = flaeche;
        for (std::size_t i = 0; (i = knoten.find(",\n", i)) != std::string::npos; i += 6) knoten.replace(i, 2, ", 1.\n");
        modell +=
            formatiert("*SURFACE, NAME=S%i, TYPE=NODE\n", mutter) + knoten +
            formatiert("*COUPLING, CONSTRAINT NAME=C%i, REF NODE=%i, SURFACE=S%i\n*DISTRIBUTING\n1, 3\n", mutter, mutter, mutter);
      }
      Lauf lauf;
      ASSERT_EQ(lauf.rechnen(parameter + modell + "*BOUNDARY\nFUSS, 1, 3\n*STATIC\n*NODE FILE\nU, CF\n"), 0) << lauf.protokoll;
      auto u = lauf.werte(EB_VERSCHIEBUNG);
      const Vektor achse = lage.im_raum({0, 0, 1});
      for (int k = 1; k <= 5; ++k) EXPECT_NEAR(punktprodukt(vektor(&u[k][3]), achse), 0, 1e-6);
      EXPECT_EQ(lauf.anzahl(verweigert), 0) << lauf.protokoll;
    }
}

// A member on a ball joint is pulled, which makes it stiff, and then pushed aside by a tenth of that.
TEST(LoseBewegungen, GezogenesPendel) {
  for (const Lage& lage : lagen) {
    SCOPED_TRACE(&lage - lagen);
    Lauf lauf;
    ASSERT_EQ(lauf.rechnen("*PARAMETER, NONLINEAR STRAIN, ITERATION=40\n" + stahl +
                           balkenzug(lage, 1, {}, {1000, 0, 0}, 4, "40., 4.", {0, 1, 0}) + "*BOUNDARY\n1, 1, 3\n" +
                           "*AMPLITUDE, NAME=G\n0., 0., 1., 1., 2., 1.\n*AMPLITUDE, NAME=Q\n0., 0., 1., 0., 2., 1.\n" +
                           "*CLOAD, AMPLITUDE=G\n" + lage.last(5, 1, {1000, 0, 0}) + "*CLOAD, AMPLITUDE=Q\n" +
                           lage.last(5, 1, {0, 60, 80}) + "*STATIC\n0.1, 2.\n*NODE FILE, FREQUENCY=20\nU\n"),
              0)
        << lauf.protokoll;
    EXPECT_EQ(lauf.anzahl(lose), 1) << lauf.protokoll;
    EXPECT_NEAR(groesster_weg(lauf), 99.63, 0.05);  // 1000 sin(atan(0.1)), and the way back of the end
  }
}

// An arm on a bar that lies on three ball joints, almost in a row: hardly anything keeps it from turning.
//
//   o────┬────o
//        │ arm
TEST(LoseBewegungen, ArmDrehtSichZuWeit) {
  const struct {
    const char *vorher, *lager, *last;
    bool gemeldet;
  } faelle[] = {
      {"", "1, 1, 3\n2, 3, 3\n3, 2, 3\n", "4, 3, 100.\n", true},
      {"", "1, 1, 3\n2, 3, 3\n3, 2, 3\n", "4, 3, 1.\n", false},
      {"", "1, 1, 6\n", "4, 3, 1e6\n", false},  // the bar itself twists so far
      {"", "1, 1, 1, 5000.\n1, 2, 6\n", "2, 2, 1.\n", false},
      {"*PARAMETER, NONLINEAR STRAIN, ITERATION=40\n", "1, 1, 3\n2, 3, 3\n3, 2, 3\n", "4, 3, 1.\n", false},
  };
  for (const auto& f : faelle) {
    SCOPED_TRACE(&f - faelle);
    Lauf lauf;
    ASSERT_EQ(lauf.rechnen(f.vorher + std::string(stahl) +
                           "*NODE\n1, 0., 0., 0.\n2, 1000., 5., 0.\n3, 2000., 0., 0.\n4, 1000., 500., 0.\n"
                           "*ELEMENT, TYPE=B31, ELSET=B\n1, 1, 2\n2, 2, 3\n3, 2, 4\n"
                           "*BEAM SECTION, ELSET=B, MATERIAL=M, SECTION=CIRC\n20.\n0., 0., 1.\n*BOUNDARY\n" +
                           f.lager + "*CLOAD\n" + f.last + "*STATIC\n0.1, 1.\n*NODE FILE\nU\n"),
              0)
        << lauf.protokoll;
    EXPECT_EQ(lauf.anzahl("viel zu weit fuer eine lineare Berechnung"), f.gemeldet) << lauf.protokoll;
  }
}

// A coil spring that is pulled at the end of its wire turns there by more than a right angle: it is wound from beams that hold
// each other.
TEST(LoseBewegungen, SchraubenfederWirdWeitGezogen) {
  constexpr int windungen = 10, je_windung = 12, ende = windungen * je_windung + 1;
  std::ostringstream deck;
  deck << stahl << "*NODE\n";
  for (int k = 0; k < ende; ++k) {
    const double winkel = 2 * std::numbers::pi * k / je_windung;
    deck << k + 1 << ", " << 10 * std::cos(winkel) << ", " << 10 * std::sin(winkel) << ", " << 3. * k / je_windung << "\n";
  }
  deck << "*ELEMENT, TYPE=B31, ELSET=B\n";
  for (int e = 1; e < ende; ++e) deck << e << ", " << e << ", " << e + 1 << "\n";
  deck << "*BEAM SECTION, ELSET=B, MATERIAL=M, SECTION=CIRC\n1.\n1., 2., 33.\n*BOUNDARY\n1, 1, 6\n*CLOAD\n"
       << ende << ", 3, 100.\n*STATIC\n*NODE FILE\nU\n";
  Lauf lauf;
  ASSERT_EQ(lauf.rechnen(deck.str()), 0) << lauf.protokoll;
  EXPECT_GT(groesster_weg(lauf), 3. * windungen);
  EXPECT_EQ(lauf.anzahl("WARNING"), 0) << lauf.protokoll;
}

// A solid bar on ball joints along its middle line. Coordinates with few digits put the joints beside it, and there they seem to
// hold its turn.
//
//   ▓▓▓▓▓▓▓▓▓
//   o▓▓▓o▓▓▓o   -> warm
//   ▓▓▓▓▓▓▓▓▓
TEST(LoseBewegungen, StabAufGelenklinie) {
  constexpr double weit = 0.01;
  const struct {
    const char* was;
    int waermer;
    double kraft;  // at one side of the bar
    std::string druck;
    bool getrieben;
  } faelle[] = {{"carried", 0, 0, "", false},
                {"driven", 0, 10, "", true},
                {"driven, and heat pushes far harder", 50, 10, "", true},
                {"driven by a pressure on one side beside heat", 50, 0, "*DLOAD\n9, P2, 1.\n", true},
                {"the force bears the pressure", 0, 250, "*DLOAD\n9, P2, 1.\n", false}};
  for (const double schritt : {0., 0.001, 0.02})
    for (const auto& f : faelle) {
      SCOPED_TRACE(testing::Message() << f.was << " " << schritt);
      const Lage lage = {{0.4, 0.7, -1.1}, schritt};
      const Quader q{.typ = "C3D8", .teile = {4, 2, 2}, .form = [&](const Stelle& s) {
                       const Vektor p = lage.gerundet(lage.im_raum({25. * s[0], 5. * s[1], 5. * s[2]}));
                       return std::array{p.x, p.y, p.z};
                     }};
      std::string lager;
      for (const int i : {0, 4, 8}) lager += std::to_string(q.nummer({i, 2, 2})) + ", 1, 3\n";
      Lauf lauf;
      const int status = lauf.rechnen(stahl + q.netz("V") + "*SOLID SECTION, ELSET=V, MATERIAL=M\n*NSET, NSET=ALLE\n" + q.alle() +
                                      "*BOUNDARY\n" + lager + "*TEMPERATURE\nALLE, " + std::to_string(f.waermer) + "\n" +
                                      f.druck + "*CLOAD\n" + lage.last(q.nummer({6, 2, 2}), 1, {50, 80, 100}) +
                                      lage.last(q.nummer({8, 0, 2}), 1, {0, 0, f.kraft}) + "*STATIC\n*NODE FILE\nU\n");
      ASSERT_EQ(status, f.getrieben) << lauf.protokoll;
      EXPECT_EQ(lauf.anzahl(verweigert), status) << lauf.protokoll;
      EXPECT_EQ(lauf.anzahl(lose), !status) << lauf.protokoll;
      if (!status) {
        EXPECT_LT(groesster_weg(lauf), weit);  // how far it leans is anybody's choice
      }
    }
}

// A flat truss of hinged members, held in its plane alone. Whether its joints can be told from ones that hold it across is a
// matter of rounding: then it is refused, with the advice that helps, and never shown far away.
//
//      o────o
//     ╱  ╲   ╲
//    o      ╲ o
TEST(LoseBewegungen, EbenesFachwerk) {
  constexpr const char* rat = "Ein ebenes Fachwerk braucht ein Lager quer zu seiner Ebene";
  constexpr double hoehe = 2000;
  const Vektor ecken[] = {{0, 0, 0}, {4000, 0, 0}, {1000, 0, hoehe}, {3000, 0, hoehe}};
  const std::array<int, 2> staebe[] = {{0, 2}, {2, 3}, {3, 1}, {2, 1}};
  const auto rechnen = [&](Lauf& lauf, const Lage& lage, const Vektor& last) {
    std::string modell;
    int am_ort[4] = {}, erster = 100;
    for (const auto& [a, b] : staebe) {
      modell += balkenzug(lage, erster, ecken[a], ecken[b], 1, "30., 3.", {0, 1, 0});
      for (const auto& [ecke, knoten] : {std::pair{a, erster}, std::pair{b, erster + 1}}) {
        if (am_ort[ecke]) modell += gelenk("*EQUATION", am_ort[ecke], knoten);
        am_ort[ecke] = knoten;
      }
      erster += 100;
    }
    return lauf.rechnen(stahl + modell + "*BOUNDARY\n100, 1, 3\n301, 1, 3\n*CLOAD\n" + lage.last(201, 1, last) +
                        "*STATIC\n*NODE FILE\nU\n");
  };
  Lauf gerade;
  ASSERT_EQ(rechnen(gerade, {}, {5000, 0, -10000}), 0) << gerade.protokoll;
  EXPECT_LT(groesster_weg(gerade), 1);
  for (const Lage& lage : lagen) {
    SCOPED_TRACE(&lage - lagen);
    Lauf lauf, quer;
    const int status = rechnen(lauf, lage, {5000, 0, -10000});
    EXPECT_EQ(lauf.anzahl(rat), 1) << lauf.protokoll;
    if (!status) {
      EXPECT_LT(groesster_weg(lauf), 2 * hoehe);
    }
    EXPECT_EQ(rechnen(quer, lage, {0, 500, -10000}), 1) << quer.protokoll;
  }
}

// A member hangs on the edge of a clamped solid, and is pulled along itself, in one case a little to the side: it would swing
// about the edge.
TEST(LoseBewegungen, StrebeAnKante) {
  constexpr const char* rohr = "10., 1.";
  for (const Lage& lage : {Lage{}, Lage{{0.4, 0.7, -1.1}}, Lage{{0.4, 0.7, -1.1}, 0.1}})
    for (const double quer : {0., 50.}) {
      SCOPED_TRACE(testing::Message() << lage.schritt << " " << quer);
      const Quader q{.typ = "C3D8R", .teile = {3, 3, 2}, .erster = 101, .form = [&](const Stelle& s) {
                       const Vektor p = lage.gerundet(lage.im_raum({20. * s[0], 10. * s[1], 10. * s[2]}));
                       return std::array{p.x, p.y, p.z};
                     }};
      std::string kante = q.knoten([](const Stelle& s) { return s[0] == 6 && s[2] == 4; });
      for (std::size_t i = 0; (i = kante.find(",\n", i)) != std::string::npos; i += 6) kante.replace(i, 2, ", 1.\n");
      Lauf lauf;
      const int status = lauf.rechnen(
          stahl + q.netz("V") + "*SOLID SECTION, ELSET=V, MATERIAL=M\n" +
          balkenzug(lage, 1, {120, 30, 40}, {420, 30, 340}, 3, rohr, {0, 1, 0}) + "*SURFACE, NAME=K, TYPE=NODE\n" + kante +
          "*COUPLING, CONSTRAINT NAME=K, REF NODE=1, SURFACE=K\n*KINEMATIC\n1, 6\n*NSET, NSET=FUSS\n" + q.ebene(2, 0) +
          "*BOUNDARY\nFUSS, 1, 3\n*CLOAD\n" + lage.last(4, 1, {1000 + quer, 0, 1000 - quer}) + "*STATIC\n*NODE FILE\nU\n");
      ASSERT_EQ(status, quer != 0) << lauf.protokoll;
      EXPECT_EQ(lauf.anzahl(lose), !status) << lauf.protokoll;
      if (!status) {
        EXPECT_LT(groesster_weg(lauf), 0.1);
      }
    }
}

// A rod hangs from a frame by a ball joint, and is pulled down, then a tenth as hard aside: far enough the pull holds it, and
// only its spin stays loose.
//
//   ┌──o──┐
//   │  │  │
//   │  ↓ →│
TEST(LoseBewegungen, StangeHaengtAmRahmen) {
  constexpr double lang = 1500, biegung = 4.7;
  constexpr const char* rohr = "20., 2.";
  const Vektor quer{0.1, 1, 0.3};
  for (const Lage& lage : balkenlagen)
    for (const bool weit : {false, true}) {
      SCOPED_TRACE(testing::Message() << weit << " " << &lage - balkenlagen);
      const std::string last = lage.last(702, 1, {0, 0, -500}), seitlich = lage.last(702, 1, {0, 50, 0});
      Lauf lauf;
      const int status = lauf.rechnen(
          (weit ? "*PARAMETER, NONLINEAR STRAIN, ITERATION=40\n" : "") + stahl +
          balkenzug(lage, 100, {0, 0, 2000}, {3000, 0, 2000}, 2, rohr, quer) +
          balkenzug(lage, 700, {1500, 0, 2000}, {1500, 0, 2000 - lang}, 2, rohr, quer) + gelenk("*EQUATION", 101, 700) +
          "*BOUNDARY\n100, 1, 6\n102, 1, 6\n*AMPLITUDE, NAME=G\n0., 0., 1., 1., 2., 1.\n*AMPLITUDE, NAME=Q\n0., 0., 1., 0., 2., 1.\n" +
          "*CLOAD, AMPLITUDE=G\n" + last + (weit ? "*CLOAD, AMPLITUDE=Q\n" + seitlich : "") +
          "*STATIC\n0.1, 2.\n*NODE FILE, FREQUENCY=20\nU\n");
      ASSERT_EQ(status, 0) << lauf.protokoll;
      EXPECT_EQ(lauf.anzahl(lose), 1) << lauf.protokoll;
      EXPECT_NEAR(groesster_weg(lauf), weit ? lang * std::sin(std::atan(0.1)) : biegung, 10);
    }
}
