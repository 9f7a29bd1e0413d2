/*
 * Fills the region inside closed chains of marked line elements with a plane mesh, which it leaves
 * in the geo work store. The lines are listed from both ends, so that a chain can be followed from
 * node to node by binary search. Each loop is then projected onto the two axes of the plane and
 * written as one ring, and inner nodes that the filling adds are carried back into space. Marks
 * are removed while the lines are collected, so they are gone even when the chains turn out not to
 * be closed.
 */
#include "geometry/ebene.h"

#include <algorithm>
#include <array>
#include <utility>
#include <vector>

#include "geometry/geonetz.h"
#include "geometry/region.h"
#include "model/element.h"
#include "model/knoten.h"
#include "model/topologie.h"
#include "model/vektor.h"

namespace korvex {

namespace {

struct Linie {
  int knoten, nachbar;
};

// Every marked line once from each of its ends, sorted by node.
std::vector<Linie> markierte_linien_uebernehmen() {
  std::vector<Linie> linien;
  for (int e = 1; e <= element_anzahl(); ++e) {
    const int* knoten = elementknoten_lesen(e);
    if (!element_markieren(e, 0) || knoten[0] != 2) continue;
    element_markieren(e, -1);
    linien.push_back({knoten[1], knoten[2]});
    linien.push_back({knoten[2], knoten[1]});
  }
  std::ranges::stable_sort(linien, {}, &Linie::knoten);
  return linien;
}

double mittlere_laenge(const std::vector<Linie>& linien) {
  double summe = 0;
  for (const Linie& l : linien) summe += knotenabstand(l.knoten, l.nachbar);
  return summe / linien.size();
}

// Nodes of the loops, one after another. A chain that comes to an end is no loop: the result is empty.
std::vector<std::vector<int>> schleifen_verfolgen(const std::vector<Linie>& linien) {
  std::vector<char> verfolgt(knoten_anzahl() + 1);
  std::vector<std::vector<int>> schleifen;
  for (const Linie& erste : linien) {
    if (verfolgt[erste.knoten]) continue;
    std::vector<int> schleife;
    for (int k = erste.knoten, weiter = erste.nachbar; !std::exchange(verfolgt[k], 1);) {
      schleife.push_back(k);
      // A node of a plain loop is listed exactly twice. One entry means an open end, three or more
      // a branching, and either discards the loops found so far as well.
      const auto am_ende = std::ranges::equal_range(linien, weiter, {}, &Linie::knoten);
      if (am_ende.size() != 2) return {};
      // The exchange moves k on and yields the node just left, so the neighbour that isn't that
      // node comes next. From 1 to 2 with the neighbours 1 and 3, k becomes 2 and weiter 3.
      weiter = std::exchange(k, weiter) == am_ende[0].nachbar ? am_ende[1].nachbar : am_ende[0].nachbar;
    }
    schleifen.push_back(std::move(schleife));
  }
  return schleifen;
}

}  // namespace

int ebene_vernetzen(const float* ebene) {
  const std::vector<Linie> linien = markierte_linien_uebernehmen();
  const std::vector<std::vector<int>> schleifen = schleifen_verfolgen(linien);
  // Without marked lines there are no loops either, so this must come before the mean length,
  // which divides by their number.
  if (schleifen.empty()) return 1;
  const double groesse = mittlere_laenge(linien);
  // Entries 0 to 2 are the first axis, 6 to 8 are crossed with it for the second, 9 to 11 are the
  // origin. The way back below fits only if both axes have length 1.
  const Vektor achse1 = vektor(ebene), achse2 = kreuzprodukt(vektor(ebene + 6), achse1), ursprung = vektor(ebene + 9);
  for (const std::vector<int>& schleife : schleifen) {
    const int erster = geoknoten_anzahl() + 1;
    for (const int k : schleife) {
      const Vektor p = knotenort(k) - ursprung;
      const float rs[] = {static_cast<float>(punktprodukt(p, achse1) / groesse),
                          static_cast<float>(punktprodukt(p, achse2) / groesse)};
      geoknoten_schreiben(k, rs, knotenkoordinaten(k));
    }
    georing_schreiben(erster, geoknoten_anzahl());
  }
  const int rand = geoknoten_anzahl();
  if (const int uebrige = region_fuellen()) return uebrige;
  // Nodes up to rand keep the exact position of their model node; only those added by the filling
  // get theirs from the plane.
  for (int i = rand + 1; i <= geoknoten_anzahl(); ++i) {
    int nummer;
    float rs[2], xyz[3];
    geoknoten_lesen(i, &nummer, rs, xyz);
    ablegen(ursprung + groesse * (rs[0] * achse1 + rs[1] * achse2), xyz);
    geoknoten_modifizieren(i, 0, rs, xyz);
  }
  return 0;
}

}  // namespace korvex
