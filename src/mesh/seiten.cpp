/*
 * Collects faces of elements from nodes and measures them. Searches go from the nodes through the
 * table of elements to candidate faces, which marks of the given nodes or a comparison of corners
 * then thin out. Between functions a face travels as one number, split by / 10 and % 10, and
 * becomes a Formpunkte only where its points are needed. Places come from the model or, deformed,
 * with the displacements of the run added, which must exist by then.
 */
#include "mesh/seiten.h"

#include <algorithm>
#include <array>
#include <utility>

#include "model/arbeitsfelder.h"
#include "model/einstellungen.h"
#include "model/element.h"
#include "model/knoten.h"
#include "model/laufzustand.h"
#include "model/mathe.h"

namespace korvex {

int seitenanzahl(int element) {
  const Elementgestalt& gestalt = elementgestalt(elementtyp_lesen(element));
  return gestalt.dimension == 2 ? 1 : gestalt.dimension == 3 ? gestalt.seiten : 0;
}

bool ist_blech(int seite) { return ist_schale(elementtyp_lesen(seite / 10)); }

// An element stands in the list of each of its nodes, so repeats are removed. The ascending order
// carries over to the faces of seiten_zwischen.
static std::vector<int> elemente_an(std::span<const int> knoten, const Knotenelemente& netz) {
  std::vector<int> elemente;
  for (const int k : knoten) {
    const std::span<const int> liste = netz.am_knoten(k);
    elemente.insert(elemente.end(), liste.begin(), liste.end());
  }
  std::ranges::sort(elemente);
  elemente.erase(std::ranges::unique(elemente).begin(), elemente.end());
  return elemente;
}

std::vector<int> seiten_zwischen(std::span<const int> knoten, const Knotenelemente& netz) {
  std::vector<bool> dabei(static_cast<std::size_t>(knoten_anzahl()) + 1);
  std::vector<int> seiten;
  for (const int k : knoten) dabei[k] = true;
  for (const int e : elemente_an(knoten, netz))
    for (int s = 1; s <= seitenanzahl(e); ++s) {
      const Formpunkte f = elementseite_lesen(e, s);
      // Only corners are tested: a quadratic face counts even if its mid-side nodes are not in the
      // set.
      if (std::all_of(f.knoten + 1, f.knoten + 1 + f.ecken, [&](int k) { return dabei[k]; })) seiten.push_back(10 * e + s);
    }
  return seiten;
}

// Two solids name a shared face by the same corners in different order, so sorted corners serve as
// key. Side 2 of element 3 with corners 5, 9, 7 and side 1 of element 8 with 9, 5, 7 both give {0,
// 5, 7, 9}, and faces 32 and 81 both go.
std::vector<int> aussenseiten(std::vector<int> seiten) {
  std::ranges::sort(seiten);
  // A face given twice would otherwise match itself and be dropped as an inner one.
  seiten.erase(std::ranges::unique(seiten).begin(), seiten.end());
  std::vector<std::pair<std::array<int, 4>, int>> nach_ecken;
  for (const int seite : seiten) {
    // Sheets take no part in the pairing: a sheet lying on a solid stays, and so does the solid's
    // face under it.
    if (ist_blech(seite)) continue;
    int liste[5] = {0};
    seitenknoten_ohne_physik_bestimmen(1, seite / 10, seite % 10, liste);
    std::array<int, 4> ecken = {};
    std::copy_n(liste + 1, liste[0], ecken.begin());
    std::ranges::sort(ecken);
    nach_ecken.emplace_back(ecken, seite);
  }
  std::ranges::sort(nach_ecken);
  std::vector<int> innere;
  for (std::size_t i = 1; i < nach_ecken.size(); ++i)
    if (nach_ecken[i].first == nach_ecken[i - 1].first)
      innere.insert(innere.end(), {nach_ecken[i - 1].second, nach_ecken[i].second});
  std::ranges::sort(innere);
  std::erase_if(seiten, [&](int seite) { return std::ranges::binary_search(innere, seite); });
  return seiten;
}

// Sides of whole elements are paired first and filtered afterwards. At a face with a given corner
// the solid on the other side has that node too, so its side is in the list.
std::vector<int> aussenseiten_an(std::span<const int> knoten, const Knotenelemente& netz) {
  std::vector<bool> dabei(static_cast<std::size_t>(knoten_anzahl()) + 1);
  std::vector<int> seiten;
  for (const int k : knoten) dabei[k] = true;
  for (const int e : elemente_an(knoten, netz))
    for (int s = 1; s <= seitenanzahl(e); ++s) seiten.push_back(10 * e + s);
  seiten = aussenseiten(std::move(seiten));
  // Faces without a given node may only seem outer, since the neighbour behind them was not
  // collected. They go here, after the pairing.
  std::erase_if(seiten, [&](int nummer) {
    const Formpunkte f = seite_lesen(nummer);
    return std::none_of(f.knoten + 1, f.knoten + 1 + f.anzahl(), [&](int k) { return dabei[k]; });
  });
  return seiten;
}

// Faces enter in the order of `seiten`, corners only, so the number of a hit leads back to this
// list, and the caller must keep it unchanged.
Flaechensuche seitensuche_bilden(std::span<const int> seiten, bool verformt) {
  Flaechensuche suche;
  for (const int seite : seiten) {
    const Formpunkte f = seite_lesen(seite, verformt);
    flaeche_anfuegen(suche, f.ecken, f.x, f.y, f.z);
  }
  flaechensuche_aufbauen(suche);
  return suche;
}

// In a transient run with what the float lacks: a gap that rounding opens and closes would shake the part.
Vektor verschiebung(int knoten) {
  const Vektor u = vektor(knotenverschiebungen(knoten));
  if (stationaer()) return u;
  const Bewegung* b = &laufzustand.bewegungen[ersterknotenfreiheitsgrad(knoten)];
  return u + Vektor{b[0].rest, b[1].rest, b[2].rest};
}

Vektor knotenort(int knoten, bool verformt) {
  const Vektor p = knotenort(knoten);
  return verformt ? p + verschiebung(knoten) : p;
}

Formpunkte seite_lesen(int nummer, bool verformt) {
  Formpunkte seite = elementseite_lesen(nummer / 10, nummer % 10);
  for (int i = 1; verformt && i <= seite.anzahl(); ++i) punkt_setzen(seite, i, seite.knoten[i], verformt);
  return seite;
}

// The place is narrowed to float here. Functions that need the full digits read it again through
// seite.knoten.
void punkt_setzen(Formpunkte& seite, int i, int knoten, bool verformt) {
  const Vektor p = knotenort(knoten, verformt);
  seite.knoten[i] = knoten;
  seite.x[i] = static_cast<float>(p.x), seite.y[i] = static_cast<float>(p.y), seite.z[i] = static_cast<float>(p.z);
}

Vektor seitenmitte(const Formpunkte& s) {
  Vektor summe{0, 0, 0};
  for (int i = 1; i <= s.ecken; ++i) summe = summe + s.punkt(i);
  return 1. / s.ecken * summe;
}

// Takes the node numbers of the face, not its stored coordinates, so `verformt` counts here
// however the face was read.
Vektor seitennormale(const Formpunkte& s, bool verformt) {
  Vektor orte[4];
  std::transform(s.knoten + 1, s.knoten + 1 + s.ecken, orte, [=](int k) { return knotenort(k, verformt); });
  return flaechennormale(std::span(orte, s.ecken));
}

Vektor flaechenvektor(const Formpunkte& seite) {
  float n[3];
  flaechennormale_bestimmen(0, seite.ecken, seite.x + 1, seite.y + 1, seite.z + 1, n);
  return vektor(n);
}

// A quadrilateral of 3 by 4 gives its diagonal 5, a triangle with edges 3, 4, 5 also 5.
double seitengroesse(const Formpunkte& seite, bool verformt) {
  if (seite.ecken < 3) return 0;
  const auto weg = [&](int a, int b) {
    return laenge(knotenort(seite.knoten[a], verformt) - knotenort(seite.knoten[b], verformt));
  };
  return seite.ecken == 3 ? std::max({weg(1, 2), weg(2, 3), weg(1, 3)}) : weg(1, 3);
}

// A sum of places would lose the last digits, which are the gap.
Vektor hebel_bestimmen(const Formpunkte& seite, const float* gewichte, bool verformt) {
  // Point 0 must be set before. With weights of sum 1 the result is p - sum w x: 0.1 above the
  // middle of a square, with four weights of 0.25, the parts in the plane cancel and 0.1 along the
  // normal is left.
  const Vektor p = knotenort(seite.knoten[0], verformt);
  Vektor hebel{0, 0, 0};
  for (int i = 1; i <= seite.anzahl(); ++i)
    hebel = hebel + static_cast<double>(gewichte[i - 1]) * (p - knotenort(seite.knoten[i], verformt));
  return hebel;
}

}  // namespace korvex
