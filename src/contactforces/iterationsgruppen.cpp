/*
 * Sorts nodes and their degrees of freedom into groups by how far the bodies move and where they
 * touch. It measures the way of each node and the longest of each body, joins bodies over the
 * contact places, and then collects the nodes by the root of their body. A body without a contact
 * place gets into no group.
 */
#include "contactforces/iterationsgruppen.h"

#include <algorithm>
#include <map>
#include <utility>
#include <vector>

#include "contactforces/beruehrung.h"
#include "mesh/seiten.h"
#include "model/arbeitsfelder.h"
#include "model/knoten.h"
#include "model/koerper.h"
#include "model/speicher.h"
#include "model/vektor.h"

namespace korvex {

std::vector<Iterationsgruppe> iterationsgruppen_bilden(const double* weg) {
  constexpr double kaum = 0.01;  // of the way of the other one
  const std::vector<int> koerper = verbundene_koerper_bestimmen();
  std::vector<double> weite(koerper.size()), groesste(koerper.size());  // of each node, and of its body
  for (int k = 1; k <= knoten_anzahl(); ++k) {
    if (!strukturknoten(k)) continue;
    weite[k] = laenge(verschiebung(k) + vektor(weg + ersterknotenfreiheitsgrad(k)));
    groesste[koerper[k]] = std::max(groesste[koerper[k]], weite[k]);
  }
  std::vector<int> gruppe = koerper;
  std::vector<char> bewegt(koerper.size());  // by body: it isn't the ground of all that it touches
  for (const Kontaktstelle& s : laufzustand.kontakt.stellen) {
    const int slave = slave_lesen(s), gegen = seite_lesen(kontaktflaeche_lesen(s)).knoten[1];
    const int a = koerper[slave], b = koerper[gegen];
    // If a block moves by 1 and its ground by 0.001, the block counts as moved and the ground
    // doesn't, as 0.001 < 0.01. One contact is enough to count. To be joined, the touching nodes
    // themselves have to move as well.
    bewegt[a] |= groesste[a] >= kaum * groesste[b], bewegt[b] |= groesste[b] >= kaum * groesste[a];
    if (weite[slave] >= kaum * groesste[b] && weite[gegen] >= kaum * groesste[a]) gruppe[wurzel(gruppe, a)] = wurzel(gruppe, b);
  }
  std::map<int, Iterationsgruppe> gruppen;
  for (int k = 1; k <= knoten_anzahl(); ++k) {
    if (!bewegt[koerper[k]]) continue;
    // Only now are all bodies joined: a root that was asked for earlier might have changed since.
    Iterationsgruppe& g = gruppen[wurzel(gruppe, k)];
    g.knoten.push_back(k);
    for (int i = 0; i < knotenfreiheitsgradanzahl(k); ++i) g.freiheitsgrade.push_back(ersterknotenfreiheitsgrad(k) + i);
  }
  std::vector<Iterationsgruppe> ergebnis;
  for (auto& [_, g] : gruppen) ergebnis.push_back(std::move(g));
  return ergebnis;
}

}  // namespace korvex
