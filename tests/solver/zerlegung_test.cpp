/*
 * Solves symmetric block systems by factorisation and holds the result against closed solutions,
 * LAPACK, residuals and other ways of computing it. A matrix passes through zerlegung_planen,
 * zerlegen, pivots_lesen and einsetzen in this order; the pivots go through the hands of the
 * caller, who may change them before einsetzen. The solution by one process in memory is the
 * yardstick: threads, a file and helper processes must reproduce its bits. With several processes,
 * number 1 sends rows and solves, and the helpers have to join in with matching calls in the same
 * order. Vectors count from 1.
 */
#include "solver/zerlegung.h"

#include <gtest/gtest.h>

#include <cmath>
#include <random>

#include "platform/faeden.h"
#include "pruefmatrix.h"
#include "prozessgruppe.h"
#include "solver/gesamtmatrix.h"
#include "solver/zeilen.h"

// Fortran takes every argument by address. The call overwrites the matrix with its factor and the
// right side with the solution.
extern "C" void dsysv_(const char*, const int* n, const int* nrhs, double* a, const int* lda, int* ipiv, double* b,
                       const int* ldb, double* work, const int* lwork, int* info);

using namespace korvex;

namespace {

// Entry 0 is unused and stays zero, so whole vectors can be compared with ==.
std::vector<double> zufallsvektor(std::mt19937& zufall, int n) {
  std::uniform_real_distribution<double> wert(-1, 1);
  std::vector<double> x(n + 1);
  for (int i = 1; i <= n; ++i) x[i] = wert(zufall);
  return x;
}

// The copy of b turns into the solution. Several right sides follow each other at a distance of n
// = freiheitsgrade(), so that side s, from 0, begins at b[s * n + 1].
std::vector<double> loesen(const Pruefmatrix& m, std::vector<double> b, int faeden, bool auslagern = false, int anzahl = 1) {
  faeden_setzen(faeden);
  Matrixzerlegung z;
  std::vector<double> pivots(m.freiheitsgrade() + 1);
  zerlegung_planen(z, m.graf());
  EXPECT_TRUE(zerlegen(z, m.sicht(), auslagern, testing::TempDir()));
  pivots_lesen(z, pivots.data());
  EXPECT_TRUE(einsetzen(z, pivots.data(), anzahl, b.data(), m.freiheitsgrade()));
  // The number of threads is a setting outside this function; without this the next caller would
  // go on with the number used here.
  faeden_setzen(0);
  return b;
}

// The same system, full, by LAPACK with full pivoting.
std::vector<double> lapack_loesen(const Pruefmatrix& m, std::vector<double> b) {
  const int n = m.freiheitsgrade(), eins = 1, platz = 64 * n;
  std::vector<double> a(static_cast<std::size_t>(n) * n), einheit(n + 1), arbeit(platz);
  std::vector<int> tausch(n);
  for (int s = 1; s <= n; ++s) {
    // The product with a unit vector is a column of the full matrix. So LAPACK gets the same
    // operator that mal_vektor applies, and no second reading of the block storage is needed.
    einheit[s] = 1;
    const std::vector<double> spalte = mal_vektor(m, einheit);
    std::copy(spalte.begin() + 1, spalte.end(), a.begin() + static_cast<std::ptrdiff_t>(s - 1) * n);
    einheit[s] = 0;
  }
  int info = 0;
  dsysv_("L", &n, &eins, a.data(), &n, tausch.data(), b.data() + 1, &n, arbeit.data(), &platz, &info);
  EXPECT_EQ(info, 0);
  return b;
}

// Entry 0 is left out. The size of a counts, so b must be at least as long.
double groesster_abstand(const std::vector<double>& a, const std::vector<double>& b) {
  double d = 0;
  for (std::size_t i = 1; i < a.size(); ++i) d = std::max(d, std::abs(a[i] - b[i]));
  return d;
}

// Two bodies and some nodes on their own; widths of 0, 1, 3, 4 and 6; every third node diagonal when asked for; indefinite.
Pruefmatrix zufallsmatrix(unsigned saat, int knoten, bool diagonale) {
  std::mt19937 zufall(saat);
  const auto zahl = [&](int bis) { return static_cast<int>(zufall() % static_cast<unsigned>(bis)); };
  std::vector<std::pair<int, int>> kanten;
  // For 90 nodes the first body has nodes 1 to 30, the second 31 to 85, and 86 to 90 stay alone.
  const int grenze = knoten / 3;
  for (int i = 2; i <= knoten - 5; ++i)
    for (int j = 0; j < 3; ++j) {
      // Each node but the first of its body is tied to three earlier ones of the same body, which
      // keeps the body in one piece. The draws may coincide, so an edge can be listed twice.
      const int von = i <= grenze ? 1 : grenze + 1;
      if (i > von) kanten.emplace_back(i, von + zahl(i - von));
    }
  std::vector<char> diagonal(knoten + 1);
  for (int i = 3; diagonale && i <= knoten; i += 3) diagonal[i] = 1;
  Pruefmatrix m = pruefmatrix_anlegen(knoten, kanten, {1, 3, 6, 0, 3, 4, 6}, diagonal);
  std::uniform_real_distribution<double> wert(-1, 1);
  for (double& w : m.werte) w = wert(zufall);
  // The diagonal is large beside the other values, which lie between -1 and 1. Its sign is
  // negative where node plus component is a multiple of 4, as for node 3 and d = 1; both signs
  // together make the matrix indefinite.
  for (int i = 1; i <= knoten; ++i)
    for (int d = 0; d < m.graf().breite(i); ++d) *wert_lesen(m, i, d, i, d) = (i + d) % 4 ? 60 : -60;
  // About one degree of freedom in nine is fixed.
  for (char& f : m.fest) f = zahl(9) == 0;
  return m;
}

// The part of a helper, with the rows that process 1 sends.
void eigene_zeilen_zerlegen(Matrixzerlegung& z, const Pruefmatrix& m, int nummer, bool auslagern) {
  // The view keeps the graph of the whole matrix, while addresses and values are replaced by those
  // of the helper's own rows. Both vectors must live until zerlegen is done, since the view only
  // points to them.
  Blockmatrix eigene = m.sicht();
  std::vector<long long> adresse(m.adresse.size());
  // Values count from 1, hence one more than the number that zeilen_adressieren returns.
  std::vector<double> werte(zeilen_adressieren(eigene, knoten_des_anteils(z, nummer), adresse.data()) + 1);
  // Length and order must match what process 1 sends with zeilen_senden for the same share, so
  // both sides need the same plan and the same shares. A double has 8 bytes.
  parallel_empfangen(1, werte.data() + 1, static_cast<long long>(8 * (werte.size() - 1)));
  eigene.adresse = adresse.data(), eigene.werte = werte.data();
  EXPECT_TRUE(zerlegen(z, eigene, auslagern, testing::TempDir()));
}

}  // namespace

TEST(Zerlegung, KetteUndTraegheitssatz) {
  std::vector<std::pair<int, int>> kanten;
  for (int i = 2; i <= 10; ++i) kanten.emplace_back(i - 1, i);
  Pruefmatrix m = pruefmatrix_anlegen(10, kanten, {1});
  for (int i = 1; i <= 10; ++i) {
    *wert_lesen(m, i, 0, i, 0) = 2;
    if (i > 1) *wert_lesen(m, i, 0, i - 1, 0) = -1;
  }
  const std::vector<double> x = loesen(m, std::vector<double>(11, 1.), 1);
  // The closed solution for a load of 1 everywhere: x[5] is 5 * 6 / 2 = 15.
  for (int i = 1; i <= 10; ++i) EXPECT_NEAR(x[i], i * (11 - i) / 2., 1e-13);

  // The eigenvalues are 2 - 2 cos(j pi / 11): three of them lie below 1.
  for (int i = 1; i <= 10; ++i) *wert_lesen(m, i, 0, i, 0) -= 1;
  Matrixzerlegung z;
  zerlegung_planen(z, m.graf());
  ASSERT_TRUE(zerlegen(z, m.sicht(), false));
  // By Sylvester's law of inertia, the matrix less 1 on its diagonal has as many negative pivots
  // as eigenvalues below 1. These are about 0.08, 0.32 and 0.69; the fourth is 1.17.
  EXPECT_EQ(std::count_if(z.pivots.begin(), z.pivots.end(), [](double d) { return d < 0; }), 3);
}

// Unknowns of very different size, as forces beside pressures: the scaled system has ones on its diagonal and the same solution.
TEST(Zerlegung, SkalierteMatrix) {
  std::mt19937 zufall(7);
  Pruefmatrix m = zufallsmatrix(5, 60, true);
  const std::vector<double> x = zufallsvektor(zufall, m.freiheitsgrade());
  std::vector<double> groesse(x.size());
  // The sizes run from 0.001 to 1000: d = 7 gives 10 to the power -3, d = 13 gives 10 to the power
  // 3. Fixed ones keep 1.
  for (std::size_t d = 1; d < x.size(); ++d) groesse[d] = m.fest[d] ? 1 : std::pow(10., static_cast<int>(d % 7) - 3);
  for (int i = 1; i <= m.knoten(); ++i)
    for (int e = m.zeiger[i]; e < m.zeiger[i + 1] && m.feld[e] <= i; ++e)
      for (int k = m.feld[e], r = 0; r < m.graf().breite(i); ++r)
        for (int c = 0; c < (i == k ? r + 1 : m.graf().breite(k)); ++c)
          if (!(m.diagonal[i] && m.diagonal[k]) || r == c) {
            // The condition above leaves out what is not stored: between two diagonal nodes there
            // are values for equal components only. Row and column are both multiplied, so the
            // matrix stays symmetric.
            double& wert = *wert_lesen(m, i, r, k, c);
            // Scaling row and column alike multiplies a diagonal value by a square. It cannot
            // change the sign, so a negative one could never become 1.
            if (i == k && r == c) wert = std::abs(wert);
            wert *= groesse[m.freiheitsgrad[i] + r] * groesse[m.freiheitsgrad[k] + c];
          }
  // The load must be formed before the scaling, which changes matrix and load in place.
  std::vector<double> b = mal_vektor(m, x);
  const std::vector<double> s = matrix_skalieren(m.sicht(), m.werte.data(), b.data());
  for (int i = 1; i <= m.knoten(); ++i)
    for (int r = 0; r < m.graf().breite(i); ++r)
      if (!m.fest[m.freiheitsgrad[i] + r]) {
        EXPECT_NEAR(*wert_lesen(m, i, r, i, r), 1, 1e-12);
      }
  const std::vector<double> y = loesen(m, b, 1);
  // The scaled system yields y, and s leads back to x. Where the size is small, the error may be
  // larger: 1e-7 for a size of 0.001.
  for (std::size_t d = 1; d < x.size(); ++d) EXPECT_NEAR(s[d] * y[d], x[d], 1e-10 * std::max(1., 1 / groesse[d])) << d;
}

TEST(Zerlegung, WieLapack) {
  struct {
    unsigned saat;
    int knoten;
    bool diagonale;
  } faelle[] = {{1, 12, false}, {2, 90, true}, {3, 240, false}, {4, 260, true}};
  for (const auto& [saat, knoten, diagonale] : faelle) {
    const Pruefmatrix m = zufallsmatrix(saat, knoten, diagonale);
    std::mt19937 zufall(saat);
    const std::vector<double> b = zufallsvektor(zufall, m.freiheitsgrade()), x = loesen(m, b, 1);
    // LAPACK checks the solution, the residual below checks the product as well, and both have to
    // hold for matrices from 12 to 260 nodes.
    EXPECT_LT(groesster_abstand(x, lapack_loesen(m, b)), 1e-11) << knoten;
    EXPECT_LT(groesster_abstand(mal_vektor(m, x), b), 1e-11) << knoten;
    // A fixed degree of freedom must return its right side exactly, not merely up to rounding.
    for (int i = 1; i <= m.freiheitsgrade(); ++i) EXPECT_TRUE(!m.fest[i] || x[i] == b[i]);
  }
}

// A plan may have an order of its own: its fronts are those of a graph whose nodes are numbered like that, and x is the same.
TEST(Zerlegung, EigeneReihenfolge) {
  // Nodes of width 0 do not enter the order; they keep the number 0.
  constexpr int knoten = 300;
  std::mt19937 zufall(11);
  const Pruefmatrix m = zufallsmatrix(6, knoten, true);
  std::vector<int> folge, nummer(knoten + 1), breiten;
  for (int k = 1; k <= knoten; ++k)
    if (m.graf().breite(k) > 0) folge.push_back(k);
  std::ranges::shuffle(folge, zufall);
  for (const int k : folge) {
    nummer[k] = static_cast<int>(breiten.size()) + 1;
    breiten.push_back(m.graf().breite(k));
  }
  std::vector<std::pair<int, int>> kanten;
  // An edge is taken from its end with the smaller number, so it comes once. Neighbours of width 0
  // have number 0 and drop out here, as does the node itself.
  for (const int k : folge)
    for (int e = m.zeiger[k]; e < m.zeiger[k + 1]; ++e)
      if (nummer[m.feld[e]] > nummer[k]) kanten.emplace_back(nummer[k], nummer[m.feld[e]]);
  const Pruefmatrix umnummeriert = pruefmatrix_anlegen(static_cast<int>(folge.size()), kanten, breiten);

  Matrixzerlegung z;
  zerlegung_planen(z, m.graf(), folge);
  const Eliminationsbaum erwartet = eliminationsbaum_bestimmen(umnummeriert.graf());
  ASSERT_EQ(z.baum.anzahl(), erwartet.anzahl());
  for (int f = 0; f < erwartet.anzahl(); ++f) {
    // The tree depends on graph and order alone, so it must agree exactly; the solution further
    // down may differ by rounding, because the eliminations run in another order.
    EXPECT_EQ(z.baum.fronten[f].spalten, erwartet.fronten[f].spalten);
    EXPECT_EQ(z.baum.fronten[f].hoehe, erwartet.fronten[f].hoehe);
    EXPECT_EQ(z.baum.fronten[f].elter, erwartet.fronten[f].elter);
  }
  const std::vector<double> b = zufallsvektor(zufall, m.freiheitsgrade());
  std::vector<double> x = b, pivots(x.size());
  ASSERT_TRUE(zerlegen(z, m.sicht(), false));
  pivots_lesen(z, pivots.data());
  ASSERT_TRUE(einsetzen(z, pivots.data(), 1, x.data(), m.freiheitsgrade()));
  EXPECT_LT(groesster_abstand(x, loesen(m, b, 1)), 1e-11);
}

TEST(Zerlegung, FaedenUndDateiAendernKeinBit) {
  const Pruefmatrix matrizen[] = {hexaederblock(12, 9, 9), zufallsmatrix(5, 400, false)};  // fronts of several tiles
  for (const Pruefmatrix& m : matrizen) {
    std::mt19937 zufall(7);
    const std::vector<double> b = zufallsvektor(zufall, m.freiheitsgrade()), x = loesen(m, b, 1);
    EXPECT_LT(groesster_abstand(mal_vektor(m, x), b), 1e-10);
    // Equality is meant without a tolerance: sums must be formed in the same order however the
    // work is shared out.
    for (const int faeden : {2, 3, 8}) EXPECT_EQ(loesen(m, b, faeden), x) << faeden;
    EXPECT_EQ(loesen(m, b, 1, true), x);
    EXPECT_EQ(loesen(m, b, 8, true), x);
  }
}

// Helpers have rows and factor of their own subtrees alone. The caller may put other pivots in place.
TEST(Zerlegung, ProzesseAendernKeinBit) {
  const Pruefmatrix matrizen[] = {hexaederblock(12, 9, 9), zufallsmatrix(5, 400, false), zufallsmatrix(6, 12, true)};
  for (const Pruefmatrix& m : matrizen) {
    const int n = m.freiheitsgrade(), anzahl = 50;
    std::mt19937 zufall(7);
    const std::vector<double> b = zufallsvektor(zufall, n * anzahl);
    std::vector<char> knoten(m.knoten() + 1);
    // Two nodes for the second solution, which passes only through the fronts that fronten_waehlen
    // picks for them.
    knoten[2] = knoten[m.knoten() / 2] = 1;
    // The whole course for one process, or for number 1 of several. It solves twice, for 50 right
    // sides on all fronts and for one on chosen fronts, and appends two values of the second
    // solution to the first, so one comparison covers both.
    const auto zerlegen_und_loesen = [&](Matrixzerlegung& z, const Blockmatrix& matrix, bool auslagern) {
      std::vector<double> x = b, pivots(n + 1), an_zweien(n + 1);
      EXPECT_TRUE(zerlegen(z, matrix, auslagern, testing::TempDir()));
      pivots_lesen(z, pivots.data());
      // Changed after the factorisation, so a helper that went on with the pivot from its own
      // factor would give another result.
      pivots[n / 3] *= -2;
      EXPECT_TRUE(einsetzen(z, pivots.data(), anzahl, x.data(), n));
      an_zweien[m.freiheitsgrad[2]] = an_zweien[m.freiheitsgrad[m.knoten() / 2]] = 1;
      EXPECT_TRUE(einsetzen(z, pivots.data(), 1, an_zweien.data(), n, fronten_waehlen(z, knoten)));
      for (const int k : {2, m.knoten() / 2}) x.push_back(an_zweien[m.freiheitsgrad[k]]);
      return x;
    };
    Matrixzerlegung allein;
    zerlegung_planen(allein, m.graf());
    const std::vector<double> x = zerlegen_und_loesen(allein, m.sicht(), false);
    for (const int prozesse : {2, 8})
      auf_prozessen(prozesse, [&](int nummer) {
        faeden_setzen(2);
        Matrixzerlegung z;
        // Each process plans for itself. Plan and shares must come out alike everywhere, as nobody
        // sends them.
        zerlegung_planen(z, m.graf());
        anteile_bestimmen(z, prozesse);
        // Only the first matrix has to be large enough for shares; the others may leave the
        // helpers idle.
        EXPECT_TRUE(!z.anteile.empty() || &m != matrizen) << "nothing for the helpers to do";
        for (const bool auslagern : {false, true}) {
          if (nummer == 1) {
            // The rows go out before process 1 starts to factorise, and anew for each round,
            // because eigene_zeilen_zerlegen receives them each time.
            for (int p = 2; p <= prozesse; ++p) zeilen_senden(p, m.sicht(), knoten_des_anteils(z, p));
            EXPECT_EQ(zerlegen_und_loesen(z, m.sicht(), auslagern), x);
            continue;
          }
          eigene_zeilen_zerlegen(z, m, nummer, auslagern);
          // Helpers join in the two solutions of zerlegen_und_loesen in the same order, an empty
          // vector standing for all fronts. A helper that joined one too many or too few would
          // leave the processes waiting for each other.
          for (const std::vector<char>& fronten : {std::vector<char>(), fronten_waehlen(z, knoten)})
            if (einsetzen_braucht_helfer(z, fronten)) einsetzen_helfen(z);
        }
      });
  }
}

// Few go another way than many, and the last of them may be alone.
TEST(Zerlegung, MehrereRechteSeiten) {
  const Pruefmatrix matrizen[] = {hexaederblock(6, 5, 5), zufallsmatrix(5, 400, true)};
  for (const Pruefmatrix& m : matrizen)
    for (const int anzahl : {2, 4, 7, 9, 49, 100}) {
      const int n = m.freiheitsgrade();
      std::mt19937 zufall(1);
      const std::vector<double> b = zufallsvektor(zufall, n * anzahl), x = loesen(m, b, 4, false, anzahl);
      std::vector<double> produkte(b.size());
      matrix_mal_vektoren(m.sicht(), anzahl, b.data(), produkte.data());
      for (const int spalte : {0, anzahl / 2, anzahl - 1}) {
        // Cuts out one right side as a vector of its own. Its entry 0 would be the last value of
        // the side before it, so it is set to zero.
        const auto auszug = [&](const std::vector<double>& v) {
          std::vector<double> teil(v.begin() + spalte * n, v.begin() + (spalte + 1) * n + 1);
          teil[0] = 0;
          return teil;
        };
        // Here rounding may differ, because one side can be computed along another way than many.
        // The products below must agree bit for bit.
        EXPECT_LT(groesster_abstand(auszug(x), loesen(m, auszug(b), 1)), 1e-13) << spalte << " of " << anzahl;
        std::vector<double> produkt(static_cast<std::size_t>(n) + 1);
        matrix_mal_vektor(m.sicht(), 1, m.knoten(), 1, auszug(b).data(), produkt.data());
        EXPECT_EQ(auszug(produkte), produkt) << spalte << " of " << anzahl;
      }
    }
}

// Forces at a few nodes, and what they do there: most of the factor is not needed.
TEST(Zerlegung, GewaehlteKnoten) {
  const Pruefmatrix m = hexaederblock(12, 9, 9);
  const int n = m.freiheitsgrade();
  std::vector<char> knoten(m.knoten() + 1);
  std::vector<double> b(n + 1), pivots(n + 1);
  // The load acts on the second degree of freedom of each chosen node and has the node number as
  // its value.
  for (const int k : {3, 17, 400, m.knoten() - 5}) knoten[k] = 1, b[m.freiheitsgrad[k] + 1] = k;
  Matrixzerlegung z;
  zerlegung_planen(z, m.graf());
  ASSERT_TRUE(zerlegen(z, m.sicht(), false));
  pivots_lesen(z, pivots.data());
  const std::vector<char> fronten = fronten_waehlen(z, knoten);
  // Guards the saving itself: if fronten_waehlen took all fronts, the values below would still be
  // right.
  EXPECT_LT(std::count(fronten.begin(), fronten.end(), 1), z.baum.anzahl() / 2);
  std::vector<double> x = b, alle = b;
  ASSERT_TRUE(einsetzen(z, pivots.data(), 1, alle.data(), n));
  // With chosen fronts only the values at the chosen nodes are compared; the rest of x is not
  // looked at.
  ASSERT_TRUE(einsetzen(z, pivots.data(), 1, x.data(), n, fronten));
  for (int k = 1; k <= m.knoten(); ++k)
    for (int g = m.freiheitsgrad[k]; knoten[k] && g < m.freiheitsgrad[k + 1]; ++g) EXPECT_EQ(x[g], alle[g]) << k;
}

// How forces of a few entries move each other's places: as the solution for each of them says. They come in two portions, and
// neither processes nor a file nor too little memory to keep anything change a bit.
TEST(Zerlegung, WegeVonEinzelkraeften) {
  const Pruefmatrix matrizen[] = {hexaederblock(12, 9, 9), zufallsmatrix(5, 400, false), zufallsmatrix(6, 60, true)};
  constexpr std::size_t anzahl = 130, zuerst = 60;
  for (const Pruefmatrix& m : matrizen) {
    const int n = m.freiheitsgrade();
    std::mt19937 zufall(3);
    std::uniform_real_distribution<double> wert(-1, 1);
    std::vector<Einzelkraft> kraefte(anzahl);
    std::vector<double> b(anzahl * n + 1);
    for (std::size_t i = 0; i < anzahl; ++i)
      for (int k = 0; k < 5; ++k) {
        const auto& [d, w] = kraefte[i].emplace_back(1 + static_cast<int>(zufall() % static_cast<unsigned>(n)), wert(zufall));
        // The same degree of freedom may be drawn twice for one force. Its shares add up, as they
        // do in the list of entries.
        b[i * n + d] += w;
      }
    // The order in which the groups hold the forces, written anew by each call of wege_berechnen.
    // Rows and columns of wege follow it, not the order of kraefte.
    std::vector<std::size_t> folge;
    const auto wege_berechnen = [&](Matrixzerlegung& z, const Blockmatrix& matrix, bool auslagern, long long platz) {
      std::vector<double> pivots(n + 1), wege(anzahl * anzahl);
      std::vector<Kraftgruppe> gruppen;
      EXPECT_TRUE(zerlegen(z, matrix, auslagern, testing::TempDir()));
      pivots_lesen(z, pivots.data());
      const std::vector<Einzelkraft> anfang(kraefte.begin(), kraefte.begin() + zuerst);
      EXPECT_TRUE(wege_bestimmen(z, pivots.data(), anfang, gruppen, wege.data(), anzahl, platz));
      // The second call gets all 130 forces along with the groups of the first 60, so 70 are new
      // to it.
      EXPECT_TRUE(wege_bestimmen(z, pivots.data(), kraefte, gruppen, wege.data(), anzahl, platz));
      folge.clear();
      for (const Kraftgruppe& g : gruppen) folge.insert(folge.end(), g.kraefte.begin(), g.kraefte.end());
      return wege;
    };
    constexpr long long viel = 1 << 30;
    Matrixzerlegung allein;
    zerlegung_planen(allein, m.graf());
    // wege_berechnen has to run before the comparison below, which reads folge.
    const std::vector<double> wege = wege_berechnen(allein, m.sicht(), false, viel), x = loesen(m, b, 1, false, anzahl);
    double groesster = 0, fehler = 0;
    for (std::size_t i = 0; i < anzahl; ++i)
      for (std::size_t k = 0; k <= i; ++k) {
        double weg = 0;
        // Force i times the solution for force k. Only the pairs with k up to i are checked, found
        // at wege[k * anzahl + i].
        for (const auto& [d, w] : kraefte[folge[i]]) weg += w * x[folge[k] * n + d];
        groesster = std::max(groesster, std::abs(weg)), fehler = std::max(fehler, std::abs(wege[k * anzahl + i] - weg));
      }
    EXPECT_LT(fehler, 1e-12 * groesster);
    // The last argument is the memory limit; with 0 the result must still be the same. The one
    // plan serves for several factorisations.
    for (const bool auslagern : {false, true}) EXPECT_EQ(wege_berechnen(allein, m.sicht(), auslagern, 0), wege);

    auf_prozessen(3, [&](int nummer) {
      faeden_setzen(2);
      Matrixzerlegung z;
      zerlegung_planen(z, m.graf());
      anteile_bestimmen(z, 3);
      if (nummer == 1) {
        for (const int p : {2, 3}) zeilen_senden(p, m.sicht(), knoten_des_anteils(z, p));
        EXPECT_EQ(wege_berechnen(z, m.sicht(), false, viel), wege);
        return;
      }
      eigene_zeilen_zerlegen(z, m, nummer, false);
      // One turn for each of the two calls of wege_bestimmen in process 1.
      for (int mal = 0; mal < 2 && einsetzen_braucht_helfer(z, {}); ++mal) einsetzen_helfen(z);
    });
  }
}

// A degree of freedom without stiffness keeps its load as its value and disturbs nobody; a pivot that the caller replaces
// counts from then on.
TEST(Zerlegung, Pivots) {
  Pruefmatrix m = pruefmatrix_anlegen(3, {{1, 2}, {2, 3}}, {2});  // a chain, whose nodes could also move sideways
  for (int i = 1; i <= 3; ++i) {
    *wert_lesen(m, i, 0, i, 0) = 2;
    if (i > 1) *wert_lesen(m, i, 0, i - 1, 0) = -1;
  }
  // Degrees of freedom 1, 3 and 5 are the chain and get 1.5, 2 and 1.5 from loads of 1. Numbers 2,
  // 4 and 6 have no stiffness, so the 5 at number 4 comes back as it is.
  const std::vector<double> last = {0, 1, 0, 1, 5, 1, 0}, erwartet = {0, 1.5, 0, 2, 5, 1.5, 0};
  EXPECT_LT(groesster_abstand(loesen(m, last, 1), erwartet), 1e-14);

  Matrixzerlegung z;
  std::vector<double> pivots(7), x = last;
  zerlegung_planen(z, m.graf());
  ASSERT_TRUE(zerlegen(z, m.sicht(), false));
  pivots_lesen(z, pivots.data());
  EXPECT_EQ(pivots[4], kleinster_pivot);
  // The load of 5 is now divided by the new pivot: 5 / -4 = -1.25.
  pivots[4] = -4;
  ASSERT_TRUE(einsetzen(z, pivots.data(), 1, x.data(), 6));
  EXPECT_NEAR(x[4], -1.25, 1e-14);
}

TEST(Zerlegung, EineDateiDieNichtGehtWirdGemeldet) {
  const Pruefmatrix m = hexaederblock(2, 2, 2);
  Matrixzerlegung z;
  zerlegung_planen(z, m.graf());
  // The directory does not exist. The failure has to arrive as a return value, which the caller
  // must look at.
  EXPECT_FALSE(zerlegen(z, m.sicht(), true, "/gibt/es/nicht"));
}

// The fronts hold the fill of the elimination, found here by playing it through, and few zeros besides.
TEST(Eliminationsbaum, HaeltDieFuelleUndWenigMehr) {
  for (const Pruefmatrix& m : {hexaederblock(7, 6, 5), zufallsmatrix(9, 150, false)}) {
    Matrixzerlegung z;
    zerlegung_planen(z, m.graf());
    const Eliminationsbaum& baum = z.baum;
    const int n = static_cast<int>(baum.folge.size());
    // Rows and columns are positions in the elimination order, not node numbers. Nodes without a
    // position have a negative platz and are left out.
    std::vector<std::vector<char>> voll(n, std::vector<char>(n));
    for (int p = 0; p < n; ++p)
      for (int e = m.zeiger[baum.folge[p]]; e < m.zeiger[baum.folge[p] + 1]; ++e)
        if (baum.platz[m.feld[e]] >= 0) voll[p][baum.platz[m.feld[e]]] = 1;
    // Eliminating p ties all its later neighbours to each other: if p is linked to i and k, then i
    // and k are linked from there on. Going upwards in p takes such new links into account.
    for (int p = 0; p < n; ++p)
      for (int i = p + 1; i < n; ++i)
        for (int k = p + 1; voll[p][i] && k < n; ++k) voll[i][k] |= voll[p][k];

    double fuelle = 0, fronten = 0;
    for (int f = 0; f < baum.anzahl(); ++f) {
      const Front& front = baum.fronten[f];
      // A front covers its own columns and the rows listed for it. The list ends where that of the
      // next front begins, so fronten needs one more entry behind the last front.
      std::vector<char> darin(n);
      std::fill(darin.begin() + front.anfang, darin.begin() + front.ende, 1);
      for (long long r = front.reihen; r < baum.fronten[f + 1].reihen; ++r) darin[baum.reihen[r]] = 1;
      for (int p = front.anfang; p < front.ende; ++p)
        for (int i = p; i < n; ++i) {
          EXPECT_TRUE(darin[i] || !voll[p][i]);
          // Counted in values, not in nodes: a node of width 3 beside one of width 6 makes 18.
          const double werte = static_cast<double>(m.graf().breite(baum.folge[p])) * m.graf().breite(baum.folge[i]);
          if (voll[p][i]) fuelle += werte;
          if (darin[i]) fronten += werte;
        }
    }
    // Joining fronts may cost zeros, but less than a quarter of the true fill.
    EXPECT_LT(fronten, 1.25 * fuelle);
  }
}
