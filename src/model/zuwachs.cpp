/*
 * Appends prepared nodes, elements and couplings to the model. For each addition the nodes are
 * written first, because the elements and couplings name them by negative numbers that are
 * resolved against the node count from before.
 */
#include "model/zuwachs.h"

#include <string>

#include "model/einstellungen.h"
#include "model/element.h"
#include "model/knoten.h"
#include "model/mpc.h"

namespace korvex {

namespace {

// Numbers that were given last. Elements and couplings share theirs.
struct Nummernstand {
  // Read once for all additions, so the numbers run on from one to the next.
  int knoten = maximale_knotennummer_bestimmen(), element = maximale_elementnummer_bestimmen();
};

void knoten_anfuegen(const Zuwachs& neu, int& nummer) {
  saetze_erwarten(speicher[KNOTEN], std::ssize(neu.knoten), knotenwoerter);
  for (const Vektor& p : neu.knoten) {
    float xyz[3];
    ablegen(p, xyz);
    knoten_schreiben(++nummer, xyz);
  }
}

void elemente_anfuegen(const Zuwachs& neu, int vorhandene, int& nummer) {
  if (neu.elemente.empty()) return;
  std::vector<int> verweis = neu.property, knoten;
  // One property is made for all elements of the addition that bring none of their own (e[1] = 0).
  const int gewaehlte = verweis.empty() ? 0 : property_anlegen(neu.vorlage, verweis.data());
  neue_elemente_besuchen(neu, [&](const int* e) {
    knoten.assign(e + 3, e + 3 + e[2]);
    // With 100 nodes present, -1 becomes 101 and -2 becomes 102; positive ones are indices
    // already.
    for (int& k : knoten) k = k < 0 ? vorhandene - k : k;
    element_anlegen(e[0], ++nummer, e[1] ? e[1] : gewaehlte, knoten);
  });
}

void kopplungen_anfuegen(const Zuwachs& neu, int vorhandene, int& nummer) {
  neue_kopplungen_besuchen(neu, [&](const int* m) {
    std::vector<int> satz(m, m + 5 + m[4]);
    satz[3] = ++nummer;
    for (std::size_t i = 5; i < satz.size(); i += 2) {
      satz[i] = satz[i] < 0 ? vorhandene - satz[i] : satz[i];
      // Raises the node's count of uses, which keeps it from being deleted.
      element_am_knoten(satz[i]);
    }
    mpcshow_setzen(mpc_schreiben(satz.data()), 1);
    const std::string name = (m[0] == MPC_RBE3 ? "RBE3_" : "RBE2_") + std::to_string(nummer);
    mpcnamen_schreiben(name, name);
  });
}

}  // namespace

Vektor zuwachsort(const Zuwachs& neu, int knoten) {
  return knoten < 0 ? neu.knoten[static_cast<std::size_t>(-knoten - 1)] : knotenort(knoten);
}

void zuwachs_anfuegen(std::span<const Zuwachs> neue) {
  Nummernstand stand;
  for (const Zuwachs& neu : neue) {
    // Must be taken before the nodes are appended, or the negative numbers would point too far.
    const int vorhandene = knoten_anzahl();
    knoten_anfuegen(neu, stand.knoten);
    elemente_anfuegen(neu, vorhandene, stand.element);
    kopplungen_anfuegen(neu, vorhandene, stand.element);
    if (!neu.knoten.empty() && neu.elemente.empty() && neu.kopplungen.empty()) FreieKnoten_schreiben(1);
    if (!neu.kopplungen.empty()) RBE_schreiben(2);
  }
}

}  // namespace korvex
