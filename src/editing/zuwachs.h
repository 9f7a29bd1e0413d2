// Nodes and elements that are about to come: what the preview draws is what OK appends.
//
//   Zuwachs neu;
//   kopie_bilden(neu, auswahl, [](const Vektor& p, int) { return p + Vektor{10, 0, 0}; });
//   zuwachs_anfuegen({&neu, 1});                      // numbered on from the highest one
//
// Node numbers above 0 are those of the model; -1, -2, ... are the new ones in their order:
//
//   neu.knoten = {{0, 0, 1}};
//   neu.elemente = {E_STAB, property, 2, k1, -1};    // from node k1 of the model to the new one
#pragma once

#include <functional>
#include <span>
#include <vector>

#include "editing/elementbau.h"
#include "model/vektor.h"

namespace korvex {

struct Zuwachs {
  std::vector<Vektor> knoten = {};
  std::vector<int> herkunft = {};    // of each new node: the one of the model from which it was copied; empty = of none
  std::vector<int> elemente = {};    // {type, property, n, n nodes} one behind the other; property 0: the one below
  std::vector<int> kopplungen = {};  // {type, mask, system, number, count, pairs} likewise, as mpc_schreiben takes them
  std::vector<int> naehte = {};      // likewise, the ties between parts (contact/naht.h)
  std::vector<int> netzrand = {};    // likewise, the ties of hanging nodes (mesh/netzrand.h)
  std::vector<int> property = {};    // an index, or a name as property_anlegen takes it; empty when none is chosen
  bool gleichmaessig = false;        // the couplings get the weights of the faces between their nodes, where there are any
  int vorlage = 0;                   // Propertyvorlage: made when that property is missing
  int verdrehte = 0;                 // solids that are inside out at some of their corners
};

inline bool hat_kopplungen(const Zuwachs& neu) { return !neu.kopplungen.empty() || !neu.naehte.empty(); }
inline bool ist_leer(const Zuwachs& neu) { return neu.knoten.empty() && neu.elemente.empty() && !hat_kopplungen(neu); }
Vektor zuwachsort(const Zuwachs& neu, int knoten);

void element_anfuegen(Zuwachs& neu, int typ, std::span<const int> knoten);

// Whoever works on every element or coupling calls f(record) with {type, property, n, nodes} or {type, mask, ...}.
void neue_elemente_besuchen(auto& neu, auto f) {
  for (std::size_t i = 0; i < neu.elemente.size(); i += 3 + static_cast<std::size_t>(neu.elemente[i + 2])) f(&neu.elemente[i]);
}
void kopplungssaetze_besuchen(auto& saetze, auto f) {
  for (std::size_t i = 0; i < saetze.size(); i += 5 + static_cast<std::size_t>(saetze[i + 4])) f(&saetze[i]);
}
void neue_kopplungen_besuchen(auto& neu, auto f) {
  kopplungssaetze_besuchen(neu.kopplungen, f);
  kopplungssaetze_besuchen(neu.naehte, f);
}

// Where a point goes. The node that stands there is 0 for points beside the mesh.
using Abbildung = std::function<Vektor(const Vektor& punkt, int knoten)>;

// Elements, and constraints as negative numbers. The copies share their nodes among themselves, and are turned as their sources
// are: what was outside stays outside, also in a mirror. Whoever knows what the way does to left and right says so. Where a node
// hangs in its mesh, or on another part that is copied too, so does its copy.
enum Drehsinn { DREHSINN_BLEIBT, DREHSINN_WECHSELT, DREHSINN_UNBEKANNT };
void kopie_bilden(Zuwachs& neu, std::span<const int> auswahl, const Abbildung& wohin, Drehsinn sinn = DREHSINN_UNBEKANNT);

// Solids on three- and four-node shells, layer by layer; `schritt` leads from one to the next.
//
//   o---o---o     Where a node stays in its place, as on the axis of a turn, the solids there are wedges, pyramids and
//   |   |   |     tetrahedra. Where the last layer ends at the shells, as after a full turn, it has their nodes. With
//   o===o===o     `hinab` the shells are the tops of their solids.
void schichten_bilden(Zuwachs& neu, std::span<const int> schalen, int schichten, const Abbildung& schritt, bool hinab = false);

// Where the records of those elements begin that are seen from outside: solids with a free side, and all others.
std::vector<int> aeussere_elemente(const Zuwachs& neu);

// Solids that are inside out at all their corners are mirrored; those that are at some are counted.
void volumen_ausrichten(Zuwachs& neu);

// In their order. What has come is shown: free nodes and couplings are switched on when there are new ones. Pieces that were made
// of one mesh stay one: where a node was copied to the same place for several of them, they share it. Those that only touch do
// not.
void zuwachs_anfuegen(std::span<const Zuwachs> neue);

}  // namespace korvex
