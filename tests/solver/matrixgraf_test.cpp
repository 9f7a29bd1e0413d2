#include "solver/matrixgraf.h"

#include <gtest/gtest.h>

#include <set>

#include "elements/modell.h"
#include "model/mpc.h"

using namespace korvex;

namespace {

using Kanten = std::set<std::pair<int, int>>;

void wuerfel(int n) {
  for (int k = 0; k <= n; ++k)
    for (int j = 0; j <= n; ++j)
      for (int i = 0; i <= n; ++i) knoten(i, j, k);
  const auto nummer = [&](int i, int j, int k) { return 1 + i + (n + 1) * (j + (n + 1) * k); };
  for (int k = 0; k < n; ++k)
    for (int j = 0; j < n; ++j)
      for (int i = 0; i < n; ++i)
        element(112, 1,
                {nummer(i, j, k), nummer(i + 1, j, k), nummer(i + 1, j + 1, k), nummer(i, j + 1, k), nummer(i, j, k + 1),
                 nummer(i + 1, j, k + 1), nummer(i + 1, j + 1, k + 1), nummer(i, j + 1, k + 1)});
}

void physik(int bits) {
  for (int k = 1; k <= knoten_anzahl(); ++k) knotenphysik_schreiben(k, bits);
}

Kanten kanten() {
  Kanten k;
  const int *zeiger = grafzeiger_lesen(), *feld = graffeld_lesen();
  for (int i = 1; i <= zeiger[0]; ++i)
    for (int e = zeiger[i]; e < zeiger[i + 1]; ++e) k.emplace(i, feld[e]);
  return k;
}

// Dependent degree of freedom first; codes are node * 10 + component.
void kopplung(int typ, const std::vector<int>& codes) {
  std::vector<int> satz = {0, typ};
  for (const int c : codes) satz.insert(satz.end(), {c, float2integer(1)});
  satz[0] = static_cast<int>(satz.size()) - 1;
  kopplungen_schreiben(satz.data());
}

}  // namespace

// m nodes along an edge: (3m - 2)^3 entries; every pair of distinct nodes has nine values, every node six of its own.
TEST(Matrixgraf, WuerfelAusHexaedern) {
  for (const int n : {1, 2, 5}) {
    modell_beginnen();
    wuerfel(n);
    knotenwerte_anlegen(3);
    physik(STRUKTURKNOTEN);
    matrixgraf_erzeugen();
    const long long m = n + 1, eintraege = (3 * m - 2) * (3 * m - 2) * (3 * m - 2), knoten = m * m * m;
    EXPECT_EQ(graffeld_lesen()[0], eintraege);
    EXPECT_EQ(grafadresse_lesen()[0], 9 * (eintraege - knoten) / 2 + 6 * knoten);
  }
}

// Every block has a place of its own, and the entry above the diagonal names the one below.
TEST(Matrixgraf, AdressenUndIhreSpiegel) {
  modell_beginnen();
  wuerfel(2);
  knoten(9, 9, 9);  // belongs to nothing and has no degrees of freedom
  for (int k = 1, erster = 1; k <= knoten_anzahl(); ++k) {
    const int breite = k == knoten_anzahl() ? 0 : 1 + k % 4;
    *knotenfreiheitsgrad(k) = erster;
    erster += breite;
    if (k == knoten_anzahl()) {
      zusatzknoten_schreiben(-1, erster);
      break;
    }
  }
  physik(FLUIDKNOTEN);
  knotenphysik_schreiben(5, STRUKTURKNOTEN);
  matrixgraf_erzeugen();
  const int *zeiger = grafzeiger_lesen(), *feld = graffeld_lesen();
  const long long* adresse = grafadresse_lesen();
  EXPECT_EQ(zeiger[0], 27);
  std::vector<int> belegt(adresse[0] + 1);
  for (int i = 1; i <= 27; ++i)
    for (int e = zeiger[i]; e < zeiger[i + 1]; ++e) {
      const int k = feld[e], d = knotenfreiheitsgradanzahl(i), dk = knotenfreiheitsgradanzahl(k);
      if (k > i) {
        EXPECT_EQ(adresse[e], -adresse[grafeintrag_bestimmen(k, i)]);
        continue;
      }
      const int groesse = i != 5 && k != 5 ? d : i == k ? d * (d + 1) / 2 : d * dk;
      for (int w = 0; w < groesse; ++w) ++belegt[adresse[e] + w];
    }
  EXPECT_EQ(std::count(belegt.begin() + 1, belegt.end(), 1), adresse[0]);
  EXPECT_EQ(grafeintrag_bestimmen(1, 27), 0);
}

// Nodes 1 2 3 in a chain of trusses, 4 and 5 apart from it. Node 2 depends on 4 as a whole, node 4 on 5 in one component.
TEST(Matrixgraf, KopplungenVerbindenNachbarn) {
  modell_beginnen();
  for (int k = 1; k <= 5; ++k) knoten(k, 0, 0);
  element(101, 1, {1, 2});
  element(101, 1, {2, 3});
  knotenwerte_anlegen(3);
  physik(STRUKTURKNOTEN);
  const Kanten eigene = {{1, 1}, {1, 2}, {2, 1}, {2, 2}, {2, 3}, {3, 2}, {3, 3}, {4, 4}, {5, 5}};
  matrixgraf_erzeugen();
  EXPECT_EQ(kanten(), eigene);

  for (int c = 1; c <= 3; ++c) kopplung(1, {20 + c, 40 + c});
  kopplung(1, {41, 51});
  matrixgraf_erzeugen();
  Kanten erwartet = eigene;
  const auto verbinden = [&](int a, int b) { erwartet.insert({{a, b}, {b, a}}); };
  verbinden(1, 4), verbinden(3, 4);                   // 2 is gone, its neighbours meet 4
  verbinden(1, 5), verbinden(3, 5), verbinden(4, 5);  // 4 stays with two components
  EXPECT_EQ(kanten(), erwartet);
}
