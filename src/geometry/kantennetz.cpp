/*
 * Keeps a hash table from directed edges to the element on their left, with open addressing.
 * Changes go through netzelement_setzen, which withdraws the edges of the old corners and enters
 * the new ones; element_links reads them, and elemente_um_knoten walks from neighbour to neighbour
 * with it. Turning and replacing corners works on copies and leaves the mesh as it is.
 */
#include "geometry/kantennetz.h"

#include <algorithm>

namespace korvex {

namespace {

// The start fills the upper half, so both directions of an edge differ. Corners above 0 never give
// key 0, which marks an empty place.
std::uint64_t kantenschluessel(int von, int nach) {
  return static_cast<std::uint64_t>(static_cast<std::uint32_t>(von)) << 32 | static_cast<std::uint32_t>(nach);
}

// Place of an edge in the map, or the empty one where it would go.
std::size_t platz(const Kantennetz& netz, std::uint64_t kante) {
  // Works as a mask only while the size is a power of two; the search ends because at least half
  // of the places are empty.
  const std::size_t maske = netz.karte.size() - 1;
  std::size_t i = (kante * 0x9E3779B97F4A7C15u >> 32) & maske;
  while (netz.karte[i].kante && netz.karte[i].kante != kante) i = (i + 1) & maske;
  return i;
}

void karte_vergroessern(Kantennetz& netz) {
  std::vector<Kantennetz::Eintrag> alte(std::max<std::size_t>(64, 2 * netz.karte.size()));
  alte.swap(netz.karte);
  netz.belegt = 0;
  // Edges without an element are dropped here, and only here.
  for (const auto& eintrag : alte)
    if (eintrag.element) netz.karte[platz(netz, eintrag.kante)] = eintrag, ++netz.belegt;
}

void kante_eintragen(Kantennetz& netz, int von, int nach, int element) {
  // Must come before the search, as growing moves the entries. Of 64 places 32 get filled.
  if (2 * (netz.belegt + 1) > netz.karte.size()) karte_vergroessern(netz);
  const std::uint64_t kante = kantenschluessel(von, nach);
  auto& eintrag = netz.karte[platz(netz, kante)];
  // A removed edge keeps its key, or searches for others would stop at the gap; entering it again
  // doesn't count twice.
  netz.belegt += eintrag.kante == 0;
  eintrag = {kante, element};
}

}  // namespace

int element_links(const Kantennetz& netz, int von, int nach) {
  return netz.karte.empty() ? 0 : netz.karte[platz(netz, kantenschluessel(von, nach))].element;
}

int netzelement_anfuegen(Kantennetz& netz, const Ecken& ecken) {
  netz.elemente.push_back({});
  const int element = static_cast<int>(netz.elemente.size()) - 1;
  netzelement_setzen(netz, element, ecken);
  return element;
}

void netzelement_setzen(Kantennetz& netz, int element, const Ecken& ecken) {
  const Ecken alte = netz.elemente[element];
  // A neighbour may have taken over an edge meanwhile, and keeps it. Clearing comes first, since
  // old and new corners can share edges.
  for (int i = 0, n = eckenzahl(alte); i < n && alte[0]; ++i)
    if (element_links(netz, alte[i], alte[(i + 1) % n]) == element) kante_eintragen(netz, alte[i], alte[(i + 1) % n], 0);
  netz.elemente[element] = ecken;
  for (int i = 0, n = eckenzahl(ecken); i < n && ecken[0]; ++i) kante_eintragen(netz, ecken[i], ecken[(i + 1) % n], element);
}

Ecken gedreht(const Ecken& ecken, int ecke) {
  Ecken ergebnis = ecken;
  // Leaves the 0 of a triangle in place: {1, 2, 3, 0} from 3 on is {3, 1, 2, 0}. `ecke` must be
  // among the corners.
  std::rotate(ergebnis.begin(), std::ranges::find(ergebnis, ecke), ergebnis.begin() + eckenzahl(ecken));
  return ergebnis;
}

// Damaged surfaces have nodes with most of the mesh around them, or ways around that never come back to where they began.
std::vector<int> elemente_um_knoten(const Kantennetz& netz, int knoten, int element) {
  constexpr std::size_t hoechstens = 1000;
  std::vector<int> elemente;
  int e = element;
  do {
    elemente.push_back(e);
    const Ecken ecken = gedreht(netz.elemente[e], knoten);
    // The element has the edge from its last corner to the node, so the reverse one belongs to the
    // next element.
    e = element_links(netz, knoten, ecken[eckenzahl(ecken) - 1]);
    if (!e || elemente.size() > hoechstens) return {};
  } while (e != element);
  return elemente;
}

Ecken ecke_ersetzt(const Ecken& ecken, int alt, int neu) {
  Ecken ergebnis = ecken;
  std::ranges::replace(ergebnis, alt, neu);
  const int n = eckenzahl(ergebnis);
  for (int i = 0; i < n; ++i) {
    if (ergebnis[i] != ergebnis[(i + 1) % n]) continue;
    if (n == 3) return {};
    // {1, 2, 3, 4} with 4 replaced by 3 is turned to {3, 3, 1, 2}, and leaves {3, 1, 2, 0}.
    std::rotate(ergebnis.begin(), ergebnis.begin() + i, ergebnis.end());  // the equal corners come first
    return {ergebnis[1], ergebnis[2], ergebnis[3], 0};
  }
  // Equal opposite corners mean a quadrilateral folded onto itself.
  return ergebnis[0] == ergebnis[2] || (n == 4 && ergebnis[1] == ergebnis[3]) ? Ecken{} : ergebnis;
}

}  // namespace korvex
