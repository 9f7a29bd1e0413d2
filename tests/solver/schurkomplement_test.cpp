// The reduced system against T'K T and T'b, formed densely from the equations alone.
#include "couplings/schurgraf.h"
#include "couplings/schurkomplement.h"

#include <gtest/gtest.h>

#include <bit>
#include <functional>
#include <random>

#include "couplings/kopplungen.h"
#include "mesh/elementgraf.h"
#include "model/arbeitsfelder.h"
#include "model/element.h"
#include "model/kopplungssatz.h"
#include "model/randbedingung.h"
#include "solver/matrixgraf.h"

using namespace korvex;

namespace {

using Matrix = std::vector<std::vector<double>>;

// The terms add up to zero. The first one is the dependent degree of freedom, for which
// ersetzung_dicht solves the equation.
struct Gleichung {
  std::vector<std::pair<int, float>> terme;  // degree of freedom from 0, factor
};

// Nodes of 3 and 6 degrees of freedom, joined by random trusses. The last quarter belongs to no element.
struct Modell {
  std::mt19937 zufall;
  std::vector<int> knoten;  // by degree of freedom from 0: node x 10 + component
  // The last node with a truss: of 24 nodes, 1 to 18 have one and 19 to 24 have none.
  int stabknoten;

  int zahl(int bis) { return static_cast<int>(zufall() % static_cast<unsigned>(bis)); }
  double wert() { return std::uniform_real_distribution<double>(-1, 1)(zufall); }

  // Nodes and elements go into tables outside this object. Both initialisations come first because
  // the tests build one model after the other on the same tables.
  Modell(unsigned saat, int anzahl) : zufall(saat), stabknoten(anzahl - anzahl / 4) {
    parameter_initialisieren();
    daten_initialisieren();
    int erster = 1;
    for (int k = 1; k <= anzahl; ++k) {
      const float ort[] = {static_cast<float>(wert()), static_cast<float>(wert()), static_cast<float>(wert())};
      knoten_schreiben(k, ort);
      knotenphysik_schreiben(k, STRUKTURKNOTEN);
      *knotenfreiheitsgrad(k) = erster;
      // Every third node has 6 degrees of freedom: node 1 begins at 1, node 2 at 4, node 3 at 7,
      // node 4 at 13. Component 5 of node 3 is entry 10 of knoten, with the value 35.
      for (int d = 1; d <= (k % 3 ? 3 : 6); ++d, ++erster) knoten.push_back(10 * k + d);
    }
    zusatzknoten_schreiben(-1, erster);
    for (int k = 2; k <= stabknoten; ++k) {
      // The partner is drawn from 1 to k - 1, so no truss joins a node to itself, and the nodes up
      // to stabknoten hang together in one tree.
      const int stab[] = {101, k, 0, 2, k, 1 + zahl(k - 1)};
      element_schreiben(stab);
    }
    berechnungsgroessen_dimensionieren(1, erster - 1);
  }

  int n() const { return static_cast<int>(knoten.size()); }
  // First degree of freedom and component both count from 1, the result from 0, hence the 2: for
  // 35 it is 7 + 5 - 2 = 10.
  int freiheitsgrad(int knotenkomponente) const {
    return ersterknotenfreiheitsgrad(knotenkomponente / 10) + knotenkomponente % 10 - 2;
  }

  // Each with terms of a later place in a random order, so that there is no ring, but chains are.
  std::vector<Gleichung> gleichungen_erfinden(int anzahl, int hoechstens) {
    // Each equation takes its dependent from a place of its own, so none is dependent twice;
    // anzahl must not exceed the number of degrees of freedom.
    std::vector<int> folge(knoten.size());
    for (std::size_t i = 0; i < folge.size(); ++i) folge[i] = static_cast<int>(i);
    std::shuffle(folge.begin(), folge.end(), zufall);
    std::vector<Gleichung> gleichungen(anzahl);
    for (int i = 0; i < anzahl; ++i) {
      // With a factor other than 1, a forgotten division by it shows in the result.
      // ersetzung_dicht has this 2 written into it, so both must change together.
      gleichungen[i].terme.push_back({folge[i], 2});
      // Every fifth equation is long: 40 further terms for hoechstens = 4, against 1 to 4 in the
      // others. The loop below ends sooner if fewer places are left.
      const int terme = i % 5 == 4 ? 10 * hoechstens : 1 + zahl(hoechstens);
      std::vector<int> andere(folge.begin() + i + 1, folge.end());
      std::shuffle(andere.begin(), andere.end(), zufall);
      for (int j = 0; j < std::min(terme, static_cast<int>(andere.size())); ++j)
        gleichungen[i].terme.push_back({andere[j], static_cast<float>(wert())});
    }
    // Until here the equations stand in the order of their chains. Shuffled, one may come before
    // or after those that it needs.
    std::shuffle(gleichungen.begin(), gleichungen.end(), zufall);
    return gleichungen;
  }

  void kopplungen_anlegen(const std::vector<Gleichung>& gleichungen) {
    for (const Gleichung& g : gleichungen) {
      std::vector<int> satz = {0, R_GLEICHUNG};
      for (const auto& [d, faktor] : g.terme) satz.insert(satz.end(), {knoten[d] / 10, knoten[d] % 10, float2integer(faktor)});
      // The record begins with the number of entries behind it: the kind and three for each term,
      // so 7 for two terms.
      satz[0] = static_cast<int>(satz.size()) - 1;
      randbedingungen_schreiben(satz.data());
    }
    kopplungen_erzeugen();
    EXPECT_EQ(kopplungs_anzahl(), static_cast<int>(gleichungen.size()));
  }

  // Calls f(value, row, column) for every stored value.
  template <class F>
  void fuer_alle_werte(F f) {
    for (int i = 1; i <= grafzeiger_lesen()[0]; ++i)
      for (int e = grafzeiger_lesen()[i]; graffeld_lesen()[e] <= i; ++e) {
        // A diagonal block holds its lower triangle by rows, 6 values for 3 degrees of freedom;
        // the others are full, 18 values for 3 rows and 6 columns. So f meets each pair once and
        // callers mirror it. It gets the value by reference and may write it.
        const int k = graffeld_lesen()[e], zeilen = knotenfreiheitsgradanzahl(i), spalten = knotenfreiheitsgradanzahl(k);
        const int zeile = ersterknotenfreiheitsgrad(i) - 1, spalte = ersterknotenfreiheitsgrad(k) - 1;
        double* ort = Amat_lesen() + grafadresse_lesen()[e];
        for (int r = 0; r < zeilen; ++r)
          for (int c = 0; c < (i == k ? r + 1 : spalten); ++c) f(*ort++, zeile + r, spalte + c);
        // The loop has no bound at the end of the row. Without this it could run on into the next
        // row, whose first columns may be below i as well.
        if (k == i) break;
      }
  }

  // What trusses could fill.
  Matrix matrix_fuellen() {
    Matrix K(knoten.size(), std::vector<double>(knoten.size()));
    std::vector<std::vector<char>> verbunden(knoten_anzahl() + 1, std::vector<char>(knoten_anzahl() + 1));
    for (int e = 1; e <= element_anzahl(); ++e) {
      const int *k = elementknoten_lesen(e), a = k[1], b = k[2];
      verbunden[a][a] = verbunden[b][b] = verbunden[a][b] = verbunden[b][a] = 1;
    }
    Amat_erzeugen(grafadresse_lesen()[0]);
    // Places that the graph has for the couplings alone are not filled, and K stays zero there.
    fuer_alle_werte([&](double& w, int z, int s) {
      if (verbunden[knoten[z] / 10][knoten[s] / 10]) w = K[z][s] = K[s][z] = wert();
    });
    return K;
  }
};

// Rows of T by putting the equations into each other until nothing dependent is left.
Matrix ersetzung_dicht(int n, const std::vector<Gleichung>& gleichungen) {
  std::vector<const Gleichung*> zu(n);
  for (const Gleichung& g : gleichungen) zu[g.terme[0].first] = &g;
  Matrix T(n);
  // An empty row is one not computed yet, so each is computed once. The recursion ends because the
  // equations form no ring. References to rows stay valid while others are computed, as T itself
  // never grows.
  const std::function<const std::vector<double>&(int)> zeile = [&](int d) -> const std::vector<double>& {
    if (!T[d].empty()) return T[d];
    std::vector<double> t(n);
    if (!zu[d]) t[d] = 1;
    // From 2 u0 + 0.5 u1 = 0 follows u0 = -0.25 u1, so row 0 gets -0.25 times row 1. An equation
    // with a single term leaves a row of zeros.
    for (std::size_t j = 1; zu[d] && j < zu[d]->terme.size(); ++j) {
      const auto [andere, faktor] = zu[d]->terme[j];
      const std::vector<double>& a = zeile(andere);
      for (int i = 0; i < n; ++i) t[i] -= static_cast<double>(faktor / 2) * a[i];
    }
    return T[d] = t;
  };
  for (int d = 0; d < n; ++d) zeile(d);
  return T;
}

// The column of a dependent degree of freedom is zero in T, so its row, column and load are
// expected to be zero in the reduced system, too.
void vergleichen(Modell& m, const Matrix& K, const std::vector<double>& b, const Matrix& T) {
  const int n = m.n();
  Matrix KT(n, std::vector<double>(n)), erwartet = KT;
  for (int i = 0; i < n; ++i)
    for (int k = 0; k < n; ++k)
      for (int j = 0; K[i][k] != 0 && j < n; ++j) KT[i][j] += K[i][k] * T[k][j];
  for (int i = 0; i < n; ++i)
    for (int k = 0; k < n; ++k)
      for (int j = 0; T[k][i] != 0 && j < n; ++j) erwartet[i][j] += T[k][i] * KT[k][j];
  // Places without an entry in the graph stay zero here, so an entry that the graph lacks shows up
  // as a difference.
  Matrix gerechnet(n, std::vector<double>(n));
  m.fuer_alle_werte([&](double w, int z, int s) { gerechnet[z][s] = gerechnet[s][z] = w; });
  for (int i = 0; i < n; ++i) {
    double last = 0;
    for (int k = 0; k < n; ++k) last += T[k][i] * b[k];
    EXPECT_NEAR(bvek_lesen()[i + 1], last, 1e-5 * (1 + std::abs(last))) << i;
    for (int k = 0; k < n; ++k)
      ASSERT_NEAR(gerechnet[i][k], erwartet[i][k], 1e-5 * (1 + std::abs(erwartet[i][k]))) << m.knoten[i] << " " << m.knoten[k];
  }
}

}  // namespace

TEST(Schurkomplement, ErgibtDasSystemDerUnabhaengigen) {
  for (unsigned saat = 1; saat <= 60; ++saat) {
    Modell m(saat, 24);
    const std::vector<Gleichung> gleichungen = m.gleichungen_erfinden(1 + m.zahl(25), 4);
    // The couplings must exist before the graph is made, which has to offer room for what they
    // add.
    m.kopplungen_anlegen(gleichungen);
    druckrbe3_schreiben(saat % 3 == 0);
    matrixgraf_erzeugen();
    // K and b are copies taken before the reduction, which overwrites matrix and load in place.
    const Matrix K = m.matrix_fuellen();
    std::vector<double> b(m.n());
    bvek_erzeugen(m.n() + 1);
    for (int i = 0; i < m.n(); ++i) bvek_lesen()[i + 1] = b[i] = m.wert();
    schurkomplement(Amat_lesen(), bvek_lesen());
    ASSERT_EQ(fehler_anzahl(), 0) << saat;
    vergleichen(m, K, b, ersetzung_dicht(m.n(), gleichungen));
    // The fixed components of a node are bits of one number. Each equation has to fix exactly one.
    int fixiert = 0;
    for (int k = 1; k <= knoten_anzahl(); ++k) fixiert += std::popcount(static_cast<unsigned>(*knotenfixierung(k)));
    EXPECT_EQ(fixiert, static_cast<int>(gleichungen.size()));
    // An ASSERT in vergleichen leaves only that function, so the loop is ended here, with the seed
    // that failed.
    if (testing::Test::HasFailure()) FAIL() << "saat " << saat;
  }
}

// u1 = u2, u2 = u3, ...: only the last one may get the neighbours of all others.
TEST(Schurgraf, WaechstLinearMitDerLaengeEinerKette) {
  Modell m(1, 4000);
  std::vector<Gleichung> kette;
  // 10 * k + 11 is component 1 of the next node. The chain runs through nodes 1 to 3000 with 2999
  // equations.
  for (int k = 1; k < m.stabknoten; ++k)
    kette.push_back({{{m.freiheitsgrad(10 * k + 1), 1}, {m.freiheitsgrad(10 * k + 11), -1}}});
  m.kopplungen_anlegen(kette);
  matrixgraf_erzeugen();
  // The limit is 19000 entries. If each node got the neighbours of all nodes before it, there
  // would be millions.
  EXPECT_LT(graffeld_lesen()[0], 6 * m.stabknoten + 1000);
}

// A node that only spreads its load costs nothing, nor does a mass at rest; else all nodes that carry it are linked.
TEST(Schurgraf, VerbindetNurWoSteifigkeitIst) {
  constexpr int stab = 101, masse = 199, transient = 101;
  const struct {
    int element, berechnungsart;
    bool verbunden;
  } faelle[] = {{0, 1, false}, {stab, 1, true}, {masse, 1, false}, {masse, transient, true}};
  for (const auto& fall : faelle) {
    Modell m(2, 40);
    parameter_schreiben(P_BERECHNUNGSART, fall.berechnungsart);
    const int referenz = 40, traeger = 20;
    // The fourth number counts the nodes, so the mass has node 40 alone and the last entry is
    // ignored. Node 40 lies behind stabknoten = 30 and has no truss of its own.
    const int satz[] = {fall.element, 99, 0, fall.element == stab ? 2 : 1, referenz, traeger + 1};
    if (fall.element) element_schreiben(satz);
    elementgraf_erzeugen();
    const int vorher = graffeld_lesen()[0];
    Gleichung g{{{m.freiheitsgrad(10 * referenz + 1), 1}}};
    // Node 40 moves by the mean of nodes 1 to 20, each with the factor -1/20.
    for (int k = 1; k <= traeger; ++k) g.terme.push_back({m.freiheitsgrad(10 * k + 1), -1.f / traeger});
    m.kopplungen_anlegen({g});
    schurgraf_durch_kopplungen_ergaenzen();
    EXPECT_EQ(graffeld_lesen()[0] > vorher, fall.verbunden) << fall.element << " " << fall.berechnungsart;
  }
}
