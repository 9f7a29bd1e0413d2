#include "contactforces/iterationsgruppen.h"

#include <algorithm>
#include <cstdlib>
#include <map>
#include <numeric>
#include <utility>
#include <vector>

#include "contactforces/beruehrung.h"
#include "mesh/seiten.h"
#include "model/arbeitsfelder.h"
#include "model/element.h"
#include "model/knoten.h"
#include "model/kopplungssatz.h"
#include "model/randbedingung.h"
#include "model/speicher.h"
#include "model/vektor.h"

namespace korvex {

namespace {

void verbinden(std::vector<int>& gruppe, int a, int b) { gruppe[wurzel(gruppe, a)] = wurzel(gruppe, b); }

std::vector<int> wurzeln(std::vector<int> gruppe) {
  for (int k = 1; k < std::ssize(gruppe); ++k) gruppe[k] = wurzel(gruppe, k);
  return gruppe;
}

// Those that couplings or glue hold together are one.
std::vector<int> gekoppelte_koerper() {
  std::vector<int> koerper = elementkoerper_bestimmen();
  for (int i = 1; i <= verbindungs_anzahl(); ++i) {
    const int* v = verbindungen_lesen(i);
    for (int j = 4; j < v[0]; j += 2) verbinden(koerper, v[j] / 10, v[2] / 10);
  }
  return wurzeln(std::move(koerper));
}

}  // namespace

std::vector<int> elementkoerper_bestimmen() {
  std::vector<int> koerper(static_cast<std::size_t>(knoten_anzahl()) + 1);
  std::iota(koerper.begin(), koerper.end(), 0);
  for (int e = 1; e <= element_anzahl(); ++e) {
    const auto knoten = zaehlinhalt(elementknoten_lesen(e));
    for (const int k : knoten) verbinden(koerper, k, knoten[0]);
  }
  return wurzeln(std::move(koerper));
}

std::vector<Iterationsgruppe> iterationsgruppen_bilden(const double* weg) {
  constexpr double kaum = 0.01;  // of the way of the other one
  const std::vector<int> koerper = gekoppelte_koerper();
  std::vector<double> weite(koerper.size()), groesste(koerper.size());  // of each node, and of its body
  for (int k = 1; k <= knoten_anzahl(); ++k) {
    if (!strukturknoten(k)) continue;
    weite[k] = laenge(verschiebung(k) + vektor(weg + ersterknotenfreiheitsgrad(k)));
    groesste[koerper[k]] = std::max(groesste[koerper[k]], weite[k]);
  }
  std::vector<int> gruppe = koerper;
  std::vector<char> bewegt(koerper.size());  // by body: it isn't the ground of all that it touches
  for (const Kontaktstelle& s : laufzustand.kontakt.stellen) {
    const int slave = slave_lesen(s), gegen = seite_lesen(randbedingungen_lesen(s.satz)[std::abs(s.flaeche)]).knoten[1];
    const int a = koerper[slave], b = koerper[gegen];
    bewegt[a] |= groesste[a] >= kaum * groesste[b], bewegt[b] |= groesste[b] >= kaum * groesste[a];
    if (weite[slave] >= kaum * groesste[b] && weite[gegen] >= kaum * groesste[a]) verbinden(gruppe, a, b);
  }
  std::map<int, Iterationsgruppe> gruppen;
  for (int k = 1; k <= knoten_anzahl(); ++k) {
    if (!bewegt[koerper[k]]) continue;
    Iterationsgruppe& g = gruppen[wurzel(gruppe, k)];
    g.knoten.push_back(k);
    for (int i = 0; i < knotenfreiheitsgradanzahl(k); ++i) g.freiheitsgrade.push_back(ersterknotenfreiheitsgrad(k) + i);
  }
  std::vector<Iterationsgruppe> ergebnis;
  for (auto& [_, g] : gruppen) ergebnis.push_back(std::move(g));
  return ergebnis;
}

}  // namespace korvex
