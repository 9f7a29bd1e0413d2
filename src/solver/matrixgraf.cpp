#include "solver/matrixgraf.h"

#include <algorithm>
#include <cstdlib>
#include <utility>
#include <vector>

#include "model/arbeitsfelder.h"
#include "model/elementgraf.h"
#include "model/mpc.h"
#include "model/protokoll.h"

namespace korvex {

namespace {

// --- Links made by couplings ---

struct Kopplungsgruppe {
  int erste, ende;  // couplings whose dependents lie at the same node
  int knoten;
};

// Links beyond the graph. A node may stand in a list more than once until the list is put in order.
using Zusatzkanten = std::vector<std::vector<int>>;

void ordnen(std::vector<int>& knoten) {
  std::sort(knoten.begin(), knoten.end());
  knoten.erase(std::unique(knoten.begin(), knoten.end()), knoten.end());
}

// The node that a large rigid part hangs on is linked again and again with the same neighbours.
void verbinden(std::vector<int>& liste, const std::vector<int>& knoten) {
  if (liste.size() + knoten.size() > liste.capacity()) ordnen(liste);
  if (liste.capacity() < 2 * (liste.size() + knoten.size())) liste.reserve(2 * (liste.size() + knoten.size()));
  liste.insert(liste.end(), knoten.begin(), knoten.end());
}

int naechste_gruppe(Kopplungsgruppe& g) {
  g.erste = g.ende;
  if (g.erste > kopplungs_anzahl()) return 0;
  g.knoten = kopplungen_lesen(g.erste)[2] / 10;
  while (g.ende <= kopplungs_anzahl() && kopplungen_lesen(g.ende)[2] / 10 == g.knoten) ++g.ende;
  return 1;
}

// The nodes that are linked with the dependent one and still there.
std::vector<int> bisherige_nachbarn(const Kopplungsgruppe& g, bool ganz, const Zusatzkanten& kanten, const std::vector<char>& weg) {
  const int *zeiger = grafzeiger_lesen(), *feld = graffeld_lesen();
  std::vector<int> nachbarn(kanten[g.knoten]);
  nachbarn.insert(nachbarn.end(), feld + zeiger[g.knoten], feld + zeiger[g.knoten + 1]);
  std::erase_if(nachbarn, [&](int k) { return weg[k] || (ganz && k == g.knoten); });
  ordnen(nachbarn);
  return nachbarn;
}

std::vector<int> unabhaengige_knoten(const Kopplungsgruppe& g) {
  std::vector<int> knoten;
  for (int i = g.erste; i < g.ende; ++i) {
    const int* k = kopplungen_lesen(i);
    for (int j = 4; j < k[0]; j += 2) knoten.push_back(k[j] / 10);
  }
  ordnen(knoten);
  return knoten;
}

// Each row takes in its additional links.
void kanten_einmischen(Zusatzkanten& kanten) {
  int *zeiger = grafzeiger_lesen(), stelle = 1;
  const int* alt = graffeld_lesen();
  long long anzahl = alt[0];
  for (int i = 1; i <= zeiger[0]; ++i) {
    ordnen(kanten[i]);
    std::erase_if(kanten[i], [&](int k) { return grafeintrag_bestimmen(i, k) != 0; });
    anzahl += static_cast<long long>(kanten[i].size());
  }
  Arbeitsfeld<int> neu;
  feld_erzeugen(neu, anzahl)[0] = static_cast<int>(anzahl);
  int von = zeiger[1];
  for (int i = 1; i <= zeiger[0]; ++i) {
    const int bis = zeiger[i + 1];
    std::merge(alt + von, alt + bis, kanten[i].begin(), kanten[i].end(), neu.werte + stelle);
    stelle += bis - von + static_cast<int>(kanten[i].size());
    von = std::exchange(zeiger[i + 1], stelle);
  }
  graffeld_loeschen();
  arbeitsfelder.graffeld = neu;
}

// --- Blocks of values ---

long long blockgroesse(int i, int k) {
  const long long d = knotenfreiheitsgradanzahl(i);
  if (diagonalknoten(i) && diagonalknoten(k)) return d;
  return i == k ? d * (d + 1) / 2 : d * knotenfreiheitsgradanzahl(k);
}

}  // namespace

void matrixgraf_erzeugen() {
  if (fehler_anzahl()) return;
  debug("Beginn Matrixgraf erzeugen");
  elementgraf_erzeugen();
  schurgraf_durch_kopplungen_ergaenzen();
  diagonalknoten_kennzeichnen();
  grafadressen_bestimmen();
  debug("Ende Matrixgraf erzeugen");
}

void schurgraf_durch_kopplungen_ergaenzen() {
  if (kopplungs_anzahl() == 0) return;
  debug("  Schurgraf durch Kopplungen ergaenzen");
  const int knoten = grafzeiger_lesen()[0];
  Zusatzkanten kanten(knoten + 1);
  std::vector<char> weg(knoten + 1);
  for (Kopplungsgruppe g{0, 1, 0}; naechste_gruppe(g);) {
    const bool ganz = g.ende - g.erste == knotenfreiheitsgradanzahl(g.knoten);
    const std::vector<int> alt = bisherige_nachbarn(g, ganz, kanten, weg), neu = unabhaengige_knoten(g);
    for (const int a : alt) verbinden(kanten[a], neu);
    for (const int n : neu) {
      verbinden(kanten[n], alt);
      verbinden(kanten[n], neu);
    }
    if (ganz && !druckrbe3_lesen()) weg[g.knoten] = 1;
  }
  kanten_einmischen(kanten);
}

void diagonalknoten_kennzeichnen() {
  debug("  Diagonalknoten kennzeichnen");
  std::vector<char> voll(knoten_anzahl() + 1);
  for (int k = 1; k <= knoten_anzahl(); ++k) voll[k] = strukturknoten(k) != 0;
  for (int i = 1; i <= kopplungs_anzahl(); ++i) {
    const int* k = kopplungen_lesen(i);
    if (k[1] < 101 || k[1] > 103) continue;
    for (int j = 2; j < k[0]; j += 2) voll[k[j] / 10] = 1;
  }
  for (int k = 1; k <= knoten_anzahl(); ++k)
    if (!voll[k]) knotenphysik_schreiben(k, knotenphysik_lesen(k) | DIAGONALKNOTEN);
}

void grafadressen_bestimmen() {
  debug("  Grafadressen bestimmen");
  int *zeiger = grafzeiger_lesen(), *feld = graffeld_lesen();
  while (zeiger[0] > 0 && knotenfreiheitsgradanzahl(zeiger[0]) == 0) --zeiger[0];
  long long *adresse = grafadresse_erzeugen(feld[0]), stelle = 1;
  std::vector<int> naechster(zeiger, zeiger + zeiger[0] + 1);  // first higher neighbour without an address
  for (int i = 1; i <= zeiger[0]; ++i) {
    for (int e = zeiger[i]; feld[e] <= i; ++e) {
      adresse[e] = stelle;
      stelle += blockgroesse(i, feld[e]);
      if (feld[e] == i) {
        naechster[i] = e + 1;
        break;
      }
      adresse[naechster[feld[e]]++] = -adresse[e];
    }
  }
  adresse[0] = stelle - 1;
}

}  // namespace korvex
