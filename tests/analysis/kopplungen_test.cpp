/*
 * Checks how rigid bodies, weighted means, linear equations, ties, contacts and periodic planes
 * are turned into linear couplings between degrees of freedom. The model lives in shared storage
 * that the called functions read and write, so a test first starts or reads a model, has
 * freiheitsgrade number the nodes that exist by then, adds its records and only then converts
 * them. The results are either compared term by term or used: motions and loads are sent through
 * the couplings and held against values worked out by hand. Throughout, a degree of freedom is
 * coded as ten times its node plus its direction, so 31 is node 3 in direction 1.
 */
#include "couplings/abhaengige.h"
#include "couplings/kopplungen.h"
#include "couplings/kopplungen_mpc.h"
#include "couplings/kopplungen_randbedingungen.h"

#include <gtest/gtest.h>

#include <cmath>

#include "elements/modell.h"
#include "elements/schale_normalen.h"
#include "formats/deck.h"
#include "mesh/rbe3.h"
#include "model/kopplungssatz.h"
#include "model/property.h"
#include "model/randbedingung.h"
#include "model/sets.h"
#include "model/vektor.h"

using namespace korvex;

namespace {

// Structure nodes with so many degrees of freedom each; nodes without a number get the last one.
void freiheitsgrade(const std::vector<int>& anzahl) {
  // Numbers run from 1 without gaps, in the order of the nodes. With {6, 3} and three nodes, node
  // 1 starts at 1, node 2 at 7 and node 3 at 10. The list must not be empty, since its last entry
  // serves the remaining nodes.
  int erster = 1;
  for (int k = 1; k <= knoten_anzahl(); ++k) {
    knotenphysik_schreiben(k, STRUKTURKNOTEN);
    *knotenfreiheitsgrad(k) = erster;
    erster += anzahl[std::min<std::size_t>(k, anzahl.size()) - 1];
  }
  zusatzknoten_schreiben(-1, erster);
  // By now erster is one past the last number given out, so one less is the count of all degrees
  // of freedom.
  berechnungsgroessen_dimensionieren(1, erster - 1);
}

// The first node is the reference and gets the factor -1, the others weigh 1 each. The mask has
// one bit for each direction: 7 stands for the three displacements, 63 adds the three rotations, 5
// means directions 1 and 3. The fifth entry counts the numbers after it, two for each node.
void mpc(int typ, int maske, const std::vector<int>& knoten, int achse = 0) {
  std::vector<int> satz = {typ, maske, achse, 1, static_cast<int>(2 * knoten.size())};
  for (const int k : knoten) satz.insert(satz.end(), {k, float2integer(k == knoten[0] ? -1.f : 1.f)});
  mpc_schreiben(satz.data());
  mpcnamen_schreiben("NAME", "FLAECHE");
}

// The first entry of a record counts those that follow it. Two terms give 1 + 3 * 2 = 7: the type,
// then node, direction and factor of each. Floats travel as their bit patterns among the integers.
void gleichung(const std::vector<std::pair<int, float>>& terme) {
  std::vector<int> satz = {static_cast<int>(1 + 3 * terme.size()), R_GLEICHUNG};
  for (const auto& [k, faktor] : terme) satz.insert(satz.end(), {k / 10, k % 10, float2integer(faktor)});
  randbedingungen_schreiben(satz.data());
}

using Terme = std::map<int, float>;
// The pairs of code and factor begin at index 2, and k[0] is the index of the last entry. A map
// makes the comparison independent of the order of the terms.
Terme terme(int kopplung) {
  const int* k = kopplungen_lesen(kopplung);
  Terme t;
  for (int j = 2; j < k[0]; j += 2) t[k[j]] = integer2float(k[j + 1]);
  return t;
}
// The first term of a coupling is the dependent one. The list keeps the order in which the
// couplings are stored, which some tests compare as well.
std::vector<int> abhaengige() {
  std::vector<int> liste;
  for (int i = 1; i <= kopplungs_anzahl(); ++i) liste.push_back(kopplungen_lesen(i)[2]);
  return liste;
}

}  // namespace

// A load at the reference goes to the nodes through the transposed coupling; force and moment must arrive whole.
TEST(Kopplungen, Rbe3GibtKraftUndMomentVollstaendigWeiter) {
  for (const int m : {8, 500, 5000})
    for (const double R : {0.001, 1., 200.}) {
      modell_beginnen();
      const int referenz = knoten(0.3 * R, -0.2 * R, 0.7 * R);
      std::vector<int> ring = {referenz};
      for (int i = 0; i < m; ++i) {
        const double phi = 2 * M_PI * i / m;
        ring.push_back(knoten(R * std::cos(phi), R * std::sin(phi), 0.1 * R * (i % 3)));
      }
      freiheitsgrade({6, 3});
      mpc(MPC_RBE3, 63, ring);
      kopplungen_erzeugen();
      ASSERT_EQ(kopplungs_anzahl(), 6);

      // The moments grow with R, so that the forces they cause at the ring stay of the same size
      // for a radius of 0.001 as for 200.
      const double last[] = {3, -2, 5, 7 * R, -4 * R, 6 * R};
      Vektor kraft{0, 0, 0}, moment{0, 0, 0};
      for (int i = 1; i <= 6; ++i)
        for (const auto& [k, faktor] : terme(i)) {
          if (k / 10 == referenz) continue;
          // The coupling reads u_ref + sum(faktor * u) = 0, so u_ref = -sum(faktor * u), and by
          // the transpose a load at the reference reaches each node times -faktor. The last digit
          // of the dependent code, 1 to 6, picks the load.
          const double f = -faktor * last[kopplungen_lesen(i)[2] % 10 - 1];
          const Vektor F{k % 10 == 1 ? f : 0, k % 10 == 2 ? f : 0, k % 10 == 3 ? f : 0};
          kraft = kraft + F;
          moment = moment + kreuzprodukt(knotenort(k / 10) - knotenort(referenz), F);
        }
      EXPECT_NEAR(laenge(kraft - Vektor{last[0], last[1], last[2]}), 0, 6e-5) << m << " " << R;
      EXPECT_NEAR(laenge(moment - Vektor{last[3], last[4], last[5]}), 0, 1e-4 * R) << m << " " << R;
    }
}

// Nodes on a line or at one place: sheets turn there by themselves. Solids don't, and what would turn them about the line is
// lost.
TEST(Kopplungen, Rbe3AufEinerLinie) {
  const std::vector<Vektor> linien[] = {{{0, 0, 0}, {0, 20, 0}}, {{1, 2, 3}, {11, 17, -2}, {21, 32, -7}}, {{4, 5, 6}}};
  // The second line runs along (10, 15, -5), and M has no part in that direction: -35 * 10 + -70 *
  // -5 = 0. The first runs along y, where M is 0.
  const Vektor F{3, -2, 5}, M{-35, 0, -70};  // across both lines: about them the reference node is free to turn
  for (const std::vector<Vektor>& linie : linien)
    for (const int grade : {3, 6})
      for (const int maske : {7, 63}) {
        modell_beginnen();
        const int referenz = knoten(5, -3, 2);
        std::vector<int> liste = {referenz};
        for (const Vektor& p : linie) liste.push_back(knoten(p.x, p.y, p.z));
        freiheitsgrade({6, grade});
        const double last[] = {F.x, F.y, F.z, M.x, M.y, M.z};
        // Entry 0 is unused, as the degrees of freedom count from 1. Entries 1 to 6 belong to the
        // reference, and those of the first node on the line begin at 7.
        std::vector<double> f(1, 0.);
        for (int i = 1; i <= 6; ++i) {
          const int satz[] = {5, R_PUNKTLAST, referenz, i, 0, float2integer(last[i - 1])};
          // With mask 7 the rotations of the reference are not coupled, so a moment there would
          // have no way to the nodes.
          if (i <= 3 || maske > 7) randbedingungen_schreiben(satz);
          f.push_back(i <= 3 || maske > 7 ? last[i - 1] : 0);
        }
        f.resize(7 + grade * linie.size());
        mpc(MPC_RBE3, maske, liste);
        kopplungen_erzeugen();
        SCOPED_TRACE(testing::Message() << linie.size() << " " << grade << " " << maske);
        EXPECT_EQ(parameter_lesen(P_WARNUNGEN), grade == 3);

        // The moment about the first node of the line: (reference - first) x F + M. For the line
        // along y this is (-11, -19, -1) + (-35, 0, -70) = (-46, -19, -71) with mask 63.
        Vektor verlangt = kreuzprodukt(knotenort(referenz), F) + (maske > 7 ? M : Vektor{0, 0, 0}) - kreuzprodukt(linie[0], F);
        // Nodes with displacements only cannot take a moment about their own line, so that part is
        // removed: (-46, -19, -71) becomes (-46, 0, -71) for the line along y. At a single point
        // there is no lever at all, and nothing remains.
        if (grade == 3) {  // about the first node
          const Vektor t = linie.back() - linie[0];
          verlangt = linie.size() == 1 ? Vektor{0, 0, 0} : verlangt - punktprodukt(verlangt, t) / punktprodukt(t, t) * t;
        }
        // Moves the loads of the dependent degrees of freedom to those they depend on, within f
        // itself. What the nodes on the line hold afterwards must equal the load at the reference.
        abhaengige_entlasten(f.data());
        Vektor kraft{0, 0, 0}, moment{0, 0, 0};
        for (std::size_t i = 0; i < linie.size(); ++i) {
          const double* k = &f[7 + grade * i];
          kraft = kraft + vektor(k);
          moment = moment + kreuzprodukt(linie[i] - linie[0], vektor(k)) + (grade == 6 ? vektor(k + 3) : Vektor{0, 0, 0});
        }
        EXPECT_NEAR(laenge(kraft - F), 0, 1e-5);
        EXPECT_NEAR(laenge(moment - verlangt), 0, 1e-4);
      }
}

// What nodes lack is left out; the reference with three degrees of freedom is told about.
TEST(Kopplungen, Referenzknotenart) {
  modell_beginnen();
  for (const auto& [x, y, z] : {std::array{1, 0, 0}, {4, 2, 3}, {0, 0, 0}, {5, 0, 0}, {0, 5, 0}}) knoten(x, y, z);
  freiheitsgrade({6, 3, 3});
  mpc(MPC_RBE2, 63, {1, 2});
  mpc(MPC_RBE2, 5, {3, 2});
  // The converters are called singly here, without kopplungen_erzeugen: node 2 follows both 1 and
  // 3, which would count as an error there.
  rbe2_zu_kopplungen_umwandeln(1);
  // Node 2 has no rotations, so mask 63 yields three couplings instead of six. The first is u2x =
  // u1x + 3 * ry - 2 * rz, the rotation of node 1 crossed with d.
  ASSERT_EQ(kopplungs_anzahl(), 3);
  EXPECT_EQ(terme(1), (Terme{{21, 1}, {11, -1}, {15, -3}, {16, 2}}));  // d = (3, 2, 3)
  EXPECT_EQ(terme(2), (Terme{{22, 1}, {12, -1}, {14, 3}, {16, -3}}));
  EXPECT_EQ(terme(3), (Terme{{23, 1}, {13, -1}, {14, -2}, {15, 3}}));
  rbe2_zu_kopplungen_umwandeln(2);
  // Mask 5 adds directions 1 and 3. Node 3 has no rotations to offer, so despite the distance
  // between the nodes just the plain displacement is left.
  ASSERT_EQ(kopplungs_anzahl(), 5);
  EXPECT_EQ(terme(5), (Terme{{23, 1}, {33, -1}}));
  mpc(MPC_RBE3, 63, {3, 1, 4, 5});
  rbe3_zu_kopplungen_umwandeln(1, 3);
  // Three more, not six, since the reference node 3 has three degrees of freedom.
  EXPECT_EQ(kopplungs_anzahl(), 8);
  EXPECT_EQ(parameter_lesen(P_WARNUNGEN), 1);
}

TEST(Kopplungen, WerAbhaengtStehtVorDemVonDemErAbhaengt) {
  modell_beginnen();
  for (int i = 0; i < 6; ++i) knoten(i, 0, 0);
  freiheitsgrade({3});
  gleichung({{31, 2}, {41, -4}});  // 3 from 4
  gleichung({{51, 1}, {52, 1}});   // two of one node, one from the other
  gleichung({{52, 1}, {61, 3}});
  gleichung({{21, 1}, {31, -1}, {11, 0.5}});  // 2 from 3 and 1
  gleichung({{11, 1}, {31, -3}});             // 1 from 3
  // Just the free values are set. The call below has to fill in the dependent ones too, whose
  // values are read right after it.
  knotenberechnungsgroessen(4)[0] = 1;
  knotenberechnungsgroessen(6)[0] = 1;
  kopplungen_erzeugen();
  EXPECT_EQ(fehler_anzahl(), 0);
  // Values are found from the end of the list: 31 comes before 11, which needs it, and 21 needs
  // both. Likewise 52 must be known before 51. In any order that broke this, a coupling would read
  // a value not yet determined.
  EXPECT_EQ(abhaengige(), (std::vector<int>{51, 21, 52, 11, 31}));
  const float erwartet[] = {6, 2 - 3, 2, 1, 3, 1};  // u3 = 2 u4, u1 = 3 u3, u2 = u3 - u1 / 2, u5 = -v5 = 3 u6
  for (int k = 1; k <= 6; ++k) EXPECT_EQ(knotenberechnungsgroessen(k)[0], erwartet[k - 1]) << k;
}

// Rigid couplings name their followers for good, the reference node first.
TEST(Kopplungen, DoppelteUndRingeSindFehlerEinesJedenKnotens) {
  const struct {
    std::vector<std::vector<int>> rbe2;
    // Errors count nodes, not directions, although mask 3 ties two of them. In the first case node
    // 1 has two references; in the second all three nodes form a ring; in the third 1 and 2 lead
    // each other, while 3 merely hangs on the ring and is not counted.
    int fehler;
  } faelle[] = {{{{2, 1}, {3, 1}}, 1}, {{{2, 1}, {3, 2}, {1, 3}}, 3}, {{{2, 1}, {1, 2}, {1, 3}}, 2}};
  for (const auto& fall : faelle) {
    modell_beginnen();
    for (int i = 0; i < 3; ++i) knoten(i, 0, 0);
    freiheitsgrade({3});
    for (const auto& liste : fall.rbe2) mpc(MPC_RBE2, 3, liste);
    kopplungen_erzeugen();
    EXPECT_EQ(fehler_anzahl(), fall.fehler);
  }
}

// Whatever the free ones do: the dependent ones then fulfil every equation, and nothing that is held has moved. One coupling for
// each equation that says something new, or more would be held than they ask for.
TEST(Kopplungen, GleichungenGeltenInJederReihenfolge) {
  using Gleichung = std::vector<std::pair<int, float>>;
  const struct {
    std::vector<Gleichung> gleichungen;
    // The number of equations that are linearly independent. In the ring of three the third
    // equation follows from the other two, so 2 remain.
    int unabhaengige;
  } faelle[] = {
      {{{{11, 1}, {21, -2}}, {{21, 3}, {31, 1}, {41, -1}}}, 2},
      {{{{11, 1}, {21, -1}}, {{21, 1}, {31, -1}}, {{31, 1}, {11, -1}}}, 2},
      {{{{11, 1}, {21, 1}}, {{21, 1}, {11, -1}}}, 2},  // both are 0
      {{{{11, 1}, {11, 1}}, {{21, 1}, {31, 1e-9f}}}, 2},
  };
  for (const auto& fall : faelle)
    for (int gehalten = 0; gehalten <= 4; ++gehalten) {
      std::vector<Gleichung> gleichungen = fall.gleichungen;
      std::ranges::sort(gleichungen);
      do {
        for (Gleichung& g : gleichungen) std::ranges::sort(g);
        for (bool weiter = true; weiter;) {
          modell_beginnen();
          for (int i = 0; i < 4; ++i) knoten(i, 0, 0);
          freiheitsgrade({3});
          for (const Gleichung& g : gleichungen) gleichung(g);
          const int lager[] = {5, R_VERSCHIEBUNG, gehalten, 1, 0, 0};
          if (gehalten) randbedingungen_schreiben(lager);
          kopplungen_erzeugen();
          ASSERT_EQ(fehler_anzahl(), 0);
          std::vector<double> x(13);
          // Arbitrary values everywhere, in the dependent places too, so that one which is not
          // overwritten shows up in the sums below.
          for (std::size_t i = 1; i < x.size(); ++i) x[i] = std::sin(static_cast<double>(i));
          // Direction 1 of node n has the number 3n - 2, which is 4 for node 2. With nothing held,
          // the unused entry 0 takes its place.
          x[gehalten ? 3 * gehalten - 2 : 0] = 0;
          abhaengige_werte_bestimmen(x.data());
          EXPECT_EQ(x[gehalten ? 3 * gehalten - 2 : 0], 0);
          for (const Gleichung& g : gleichungen) {
            double summe = 0;
            for (const auto& [stelle, faktor] : g) summe += static_cast<double>(faktor) * x[termfreiheitsgrad(stelle)];
            EXPECT_NEAR(summe, 0, 1e-6) << gehalten << " " << g[0].first << " " << g[1].first;
          }
          EXPECT_LE(kopplungs_anzahl(), fall.unabhaengige);
          // A support may use up one equation: with node 1 held, u1 = 2 * u2 merely says that u2
          // is 0 as well, or an equation has nothing left to determine.
          EXPECT_GE(kopplungs_anzahl(), fall.unabhaengige - (gehalten ? 1 : 0));
          weiter = false;
          // Since || stops at the first success, this counts like an odometer: the next equation
          // moves on only when the one before has run through its orders and is back at its sorted
          // start. Two and three terms thus give 2 * 6 = 12 combinations.
          for (Gleichung& g : gleichungen) weiter = weiter || std::ranges::next_permutation(g).found;
        }
      } while (std::ranges::next_permutation(gleichungen).found);
    }
}

TEST(Kopplungen, ZylinderlagerHaeltDenRadius) {
  modell_beginnen();
  for (const auto& [x, y] : {std::array{11, 2}, {1, 7}, {4, 6}, {1, 2}}) knoten(x, y, 5);
  freiheitsgrade({3});
  knotenset_schreiben("ALLE");
  for (int k = 1; k <= 4; ++k) knotensetknoten_schreiben(k);
  const int lager[] = {7, R_ZYLINDERLAGERUNG, -1, 3, 0, float2integer(1), float2integer(2), float2integer(0)};  // around z
  randbedingungen_schreiben(lager);
  kopplungen_erzeugen();
  // Seen from the axis through (1, 2), the nodes lie at (10, 0), (0, 5), (3, 4) and (0, 0). The
  // last has no radial direction that could be held.
  ASSERT_EQ(kopplungs_anzahl(), 3);  // the last node lies on the axis
  EXPECT_EQ(terme(1), (Terme{{11, 1}, {12, 1e-9f}}));
  // The direction with the larger radial part becomes the dependent one, which keeps the factors
  // at 1 or below. Node 3 gives 3 * ux + 4 * uy = 0, hence uy + 0.75 * ux = 0.
  EXPECT_EQ(terme(2), (Terme{{22, 1}, {21, 1e-9f}}));
  EXPECT_EQ(terme(3)[31], 0.75f);
}

TEST(Kopplungen, KontakteLassenDenNaechstenSatzInRuhe) {
  const std::string netz =
      "*NODE\n1, 0., 0., 0.\n2, 2., 0., 0.\n3, 2., 2., 0.\n4, 0., 2., 0.\n5, 0., 0., 1.\n6, 2., 0., 1.\n7, 2., 2., 1.\n8, 0., 2., 1.\n"
      "11, 1., 1., 1.\n12, 0.5, 1., 1.\n13, 1., 0.5, 1.\n14, 0., 0., 1.\n15, 1.5, 1.5, 1.\n"
      "*MATERIAL, NAME=M\n*ELASTIC\n210000., 0.3\n*SOLID SECTION, ELSET=K, MATERIAL=M\n"
      "*ELEMENT, ELSET=K, TYPE=C3D8\n1, 1, 2, 3, 4, 5, 6, 7, 8\n"
      "*NSET, NSET=MASTER\n5, 6, 7, 8\n*NSET, NSET=SLAVE, GENERATE\n11, 15\n";
  const Testdeck deck;
  ASSERT_EQ(deck.lesen(netz + "*CONTACT, NAME=C, CLOSED\nSLAVE, MASTER\n"), 0) << deck.protokoll();
  freiheitsgrade({3});
  // This record directly follows that of the contact, so a conversion writing past the end of its
  // own record would change it.
  const std::vector<int> danach = {3, R_AMPLITUDE, 4711, 4712};
  const int naechster = randbedingungen_schreiben(danach.data()), kontakt = naechster - 1;
  smallkontakt_zu_kopplung_umwandeln(kontakt);
  EXPECT_EQ(std::vector<int>(randbedingungen_lesen(naechster), randbedingungen_lesen(naechster) + 4), danach);
  ASSERT_EQ(kopplungs_anzahl(), 5);
  EXPECT_EQ(druckrbe3_lesen(), 5);
  // Couplings use the position of a node, not its number in the deck: 11 is the ninth node, so 93
  // is its direction 3. It lies in the middle of the face, and the four corners share equally.
  EXPECT_EQ(terme(1), (Terme{{93, 1}, {53, -0.25f}, {63, -0.25f}, {73, -0.25f}, {83, -0.25f}}));
  for (int paar = 0; paar < 5; ++paar) EXPECT_EQ(kontaktpaare(kontakt)[paar].flaeche, 1 + paar);
}

// Each node of the lower sheet may spin about its own normal, and the one glued above it stays at rest. But as one piece both
// turn.
TEST(Kopplungen, NahtAufEinemRundenBlechFolgtKeinemSpin) {
  constexpr int spalten = 4;
  int element = 0;
  std::ostringstream netz, elemente;
  // The default of six digits would round the coordinates more coarsely than a float does.
  netz.precision(9);
  const auto ort = [](double r, double phi, double y) { return Vektor{r * std::sin(phi), y, r * std::cos(phi)}; };
  for (int i = 0; i < spalten * spalten; ++i) {
    const Vektor p = ort(60, 0.3 * (i % spalten), 15. * (i / spalten));
    netz << i + 1 << ", " << p.x << ", " << p.y << ", " << p.z << "\n";
    if (i % spalten && i / spalten)
      elemente << ++element << ", " << i - spalten << ", " << i - spalten + 1 << ", " << i + 1 << ", " << i << "\n";
  }
  for (int i = 0; i < 4; ++i) {
    // The angles 0.35, 0.55, 0.55, 0.35 go round the element in order. The radius of 62 is 2 above
    // the lower sheet, half the thickness of each, so that the sheets touch.
    const Vektor p = ort(62, 0.35 + 0.2 * (i % 3 != 0), 20 + 7 * (i / 2));
    netz << 101 + i << ", " << p.x << ", " << p.y << ", " << p.z << "\n";
  }
  const Testdeck deck;
  ASSERT_EQ(
      deck.lesen(
          "*NODE\n" + netz.str() + "*MATERIAL, NAME=M\n*ELASTIC\n210000., 0.3\n*ELEMENT, TYPE=S4, ELSET=A\n" + elemente.str() +
          "*ELEMENT, TYPE=S4, ELSET=B\n101, 101, 102, 103, 104\n*SHELL SECTION, ELSET=A, MATERIAL=M\n2.\n" +
          "*SHELL SECTION, ELSET=B, MATERIAL=M\n2.\n*NSET, NSET=OBEN, GENERATE\n101, 104\n" +
          "*SURFACE, NAME=O, TYPE=NODE\nOBEN\n*ELSET, ELSET=UNTEN, GENERATE\n1, 9\n*SURFACE, NAME=U\nUNTEN, S1\n*TIE, NAME=T\nO, U\n"),
      0)
      << deck.protokoll();
  freiheitsgrade({6});
  kopplungen_erzeugen();
  // Four upper nodes with six degrees of freedom each.
  ASSERT_EQ(kopplungs_anzahl(), 24) << deck.protokoll();
  const Vektor drehung{0.3, -0.5, 0.8};
  for (const bool starr : {false, true}) {
    std::vector<double> x(6 * static_cast<std::size_t>(knoten_anzahl()) + 1);
    const auto bewegung = [&](int k) { return &x[6 * static_cast<std::size_t>(k) - 5]; };
    const auto eintragen = [](const Vektor& v, double* ziel) { ziel[0] = v.x, ziel[1] = v.y, ziel[2] = v.z; };
    for (int k = 1; k <= spalten * spalten; ++k) {
      const Vektor radial = normiert({knotenort(k).x, 0, knotenort(k).z});
      if (starr) eintragen(kreuzprodukt(drehung, knotenort(k)), bewegung(k));
      // Without rigid motion the displacements stay 0 and node k turns by k about its normal. The
      // amounts differ from node to node, so a spin that leaked into the couplings would not be
      // uniform. With it, displacement is drehung x position and the rotation is the same
      // everywhere.
      eintragen(starr ? drehung : k * schalennormale(k, radial), bewegung(k) + 3);
    }
    abhaengige_werte_bestimmen(x.data());
    for (int k = spalten * spalten + 1; k <= knoten_anzahl(); ++k) {
      const Vektor weg = starr ? kreuzprodukt(drehung, knotenort(k)) : Vektor{}, dreht = starr ? drehung : Vektor{};
      EXPECT_LT(laenge(vektor(bewegung(k)) - weg), 1e-3) << starr << " " << k;
      EXPECT_LT(laenge(vektor(bewegung(k) + 3) - dreht), 1e-4) << starr << " " << k;
    }
  }
}

// The upper node of each pair follows the lower one, unless it already follows another or carries a support.
TEST(Kopplungen, SolidAlsSchaleBehaeltSeineDicke) {
  modell_beginnen();
  const int stahl = material({{MATERIAL_ELASTIZITAET, {1, 210000, 0, -275}}});
  const int p = section(PROPERTY_SOLID, stahl, {}, PHYSIK_STRUKTUR | PHYSIK_ALS_SCHALE);
  for (const int z : {0, 2})
    for (const auto& [x, y] : {std::array{0, 0}, {9, 0}, {9, 9}, {0, 9}, {0, 18}, {9, 18}}) knoten(x + z / 2., y, z);
  element(112, p, {1, 2, 3, 4, 7, 8, 9, 10});
  element(112, p, {4, 3, 6, 5, 10, 9, 12, 11});
  freiheitsgrade({3});
  for (const int k : {83, 93, 33, 121}) gleichung({{k, 1}, {12, 1}});  // the last one along the sheet
  for (const int k : {10, 5, 11}) {                                    // above alone, below and above
    const int fest[] = {5, R_VERSCHIEBUNG, k, 7, 0, 0};
    randbedingungen_schreiben(fest);
  }
  kopplungen_erzeugen();
  EXPECT_EQ(fehler_anzahl(), 0);
  EXPECT_EQ(parameter_lesen(P_WARNUNGEN), 0);
  // Node 8 already follows in direction 3, so 23 becomes dependent and stands before 83. Pair 3
  // and 9 follow others both, and 5 and 11 are both held, so they add nothing. Node 10 is held,
  // hence 43. Node 12 follows only along x, so 123 is still available and stands before 121, which
  // it uses.
  EXPECT_EQ(abhaengige(), (std::vector<int>{93, 33, 73, 23, 43, 123, 83, 121}));
  // The displacements along the joining line (1, 0, 2) must agree: u7x + 2 * u7z = u1x + 2 * u1z,
  // divided by 2.
  EXPECT_EQ(terme(3), (Terme{{73, 1}, {71, 0.5f}, {13, -1}, {11, -0.5f}}));
}

// A velocity field that goes round with the axis must satisfy the periodic coupling of two planes.
TEST(Kopplungen, PeriodischeStroemungDrehtSichMitDerAchse) {
  for (int achse = 0; achse < 3; ++achse) {
    modell_beginnen();
    const auto ort = [&](double r, double phi, double h) {
      double p[3];
      // The cyclic shift keeps the three directions right-handed, so a positive angle turns the
      // same way about each axis.
      p[achse] = h, p[(achse + 1) % 3] = r * std::cos(phi), p[(achse + 2) % 3] = r * std::sin(phi);
      return knoten(p[0], p[1], p[2]);
    };
    for (const auto& [r, phi] : {std::array{2., 0.3}, {1., 1.5}, {3., 1.5}}) ort(r, phi, 1);
    freiheitsgrade({4});
    for (int k = 1; k <= 3; ++k) {  // radial 2, tangential 5, axial 7, pressure 3
      const float* x = knotenkoordinaten(k);
      const float a = x[(achse + 1) % 3], b = x[(achse + 2) % 3], r = std::hypot(a, b);
      float* u = knotenberechnungsgroessen(k);
      u[achse] = 7, u[(achse + 1) % 3] = (2 * a - 5 * b) / r, u[(achse + 2) % 3] = (2 * b + 5 * a) / r, u[3] = 3;
    }
    // A copy, because the values of node 1 in the model are compared with it after the dependent
    // ones have been determined.
    const std::vector<float> u(knotenberechnungsgroessen(1), knotenberechnungsgroessen(1) + 4);
    // Nodes 2 and 3 at radii 1 and 3 weigh half each and so meet node 1 at radius 2, turned by 1.2
    // about the axis. A mean taken without turning the velocities would miss the expected values.
    // Mask 15 takes in the pressure, which does not turn.
    int satz[] = {MPC_ROTATION, 15, achse + 1, 1, 6, 1, 0, 2, float2integer(0.5f), 3, float2integer(0.5f)};
    mpc_schreiben(satz);
    mpcnamen_schreiben("A", "B");
    rbef_rotation_zu_kopplungen_umwandeln(1);
    abhaengige_freiheitsgrade_bestimmen(false);
    for (int i = 0; i < 4; ++i) EXPECT_NEAR(knotenberechnungsgroessen(1)[i], u[i], 1e-5) << achse << " " << i;
  }
}

// Unless the node to which it is tied is held as well, or leads nobody else: then that one follows.
TEST(Kopplungen, VorgegebeneVerschiebungWeichtMitEinerWarnung) {
  const struct {
    std::vector<int> starr;  // the reference node first
    bool referenz_gehalten;
    // The dependent code of the first coupling stored. In the last case reference 3 is free and
    // leads only the held node 2, so 31 follows instead and no warning is due. In the first it
    // also leads node 1 and cannot follow both, so the support gives way.
    int warnungen, abhaengiger;
  } faelle[] = {{{3, 2, 1}, false, 1, 21}, {{3, 2, 1}, true, 0, 21}, {{3, 2}, true, 0, 21}, {{3, 2}, false, 0, 31}};
  for (const auto& f : faelle) {
    modell_beginnen();
    for (int i = 0; i < 3; ++i) knoten(i, 0, 0);
    freiheitsgrade({3});
    mpc(MPC_RBE2, 7, f.starr);
    for (const int k : {1, 2, 3}) {
      const int fest[] = {5, R_VERSCHIEBUNG, k, 7, 0, 0};
      if (k < 3 || f.referenz_gehalten) randbedingungen_schreiben(fest);
    }
    kopplungen_erzeugen();
    EXPECT_EQ(parameter_lesen(P_WARNUNGEN), f.warnungen) << &f - faelle;
    EXPECT_EQ(abhaengige()[0], f.abhaengiger) << &f - faelle;
  }
}
