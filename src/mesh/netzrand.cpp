/*
 * Works out which nodes are tied into the side of an element that lacks them, and what each tie
 * may still pass on. A tie is an ordinary constraint recognised by its name alone.
 * wirksame_raender gathers, in tables indexed by node number, what other couplings, supports and
 * given values already take, and leaves each tie the remainder. knotenelemente_mit_raendern uses
 * the ties the other way round: it adds the tied nodes to the elements on whose sides they lie.
 * Nothing is cached, so the results hold only until the model changes.
 */
#include "mesh/netzrand.h"

#include <algorithm>
#include <cmath>
#include <string_view>

#include "mesh/rbe3.h"
#include "model/element.h"
#include "model/knoten.h"
#include "model/mpc.h"
#include "model/property.h"
#include "model/randbedingungsziele.h"
#include "model/topologie.h"
#include "model/verweise.h"

namespace korvex {

namespace {

constexpr int alle_freiheitsgrade = 63 | RANDTEMPERATUR;

// By node: what the other couplings of the model lead.
std::vector<int> gekoppelte_freiheitsgrade() {
  std::vector<int> masken(static_cast<std::size_t>(knoten_anzahl()) + 1);
  for (int m = 1; m <= mpc_anzahl(); ++m) {
    const std::span<const int> paare = zaehlinhalt(mpcknoten_lesen(m));
    if (ist_netzrand(m) || paare.size() < 4) continue;
    const bool starr = mpctyp_lesen(m) == MPC_RBE2;
    // A rigid coupling leads its nodes from the second pair on, any other only its first node, so
    // the loop runs once with i = 0.
    for (std::size_t i = starr ? 2 : 0; i < (starr ? paare.size() : 1); i += 2) masken[paare[i]] |= mpcfreiheitsgrad_lesen(m);
  }
  // An equation takes one degree of freedom from node b[2]. It is counted from 1, so 3 sets the
  // bit with value 4.
  for (int i = 1; i <= randbedingungen_anzahl(); ++i)
    if (const int* b = randbedingungen_lesen(i); b[RW_TYP] == R_GLEICHUNG && b[0] > 3) masken[b[2]] |= 1 << (b[3] - 1);
  return masken;
}

// By node: the one that leads it in a rigid coupling, 0 = none.
std::vector<int> fuehrende_knoten() {
  std::vector<int> fuehrende(static_cast<std::size_t>(knoten_anzahl()) + 1);
  for (int m = 1; m <= mpc_anzahl(); ++m) {
    const std::span<const int> paare = zaehlinhalt(mpcknoten_lesen(m));
    for (std::size_t i = 2; i < paare.size() && mpctyp_lesen(m) == MPC_RBE2; i += 2) fuehrende[paare[i]] = paare[0];
  }
  return fuehrende;
}

// By node: what uses it. A truss says nothing, it would not bend.
enum Umgebung { BALKEN = 1, FLAECHE = 2, STROEMUNG = 4 };
std::vector<int> umgebungen_bestimmen() {
  std::vector<int> umgebung(static_cast<std::size_t>(knoten_anzahl()) + 1);
  for (int e = 1; e <= element_anzahl(); ++e) {
    const int typ = elementtyp_lesen(e), property = elementproperty_lesen(e);
    // The flow bit comes on top of the shape, so a beam with a fluid property no longer equals
    // BALKEN alone.
    const int art = (typ == E_BALKEN                      ? BALKEN
                     : elementgestalt(typ).dimension >= 2 ? FLAECHE
                                                          : 0) |
                    (property && propertyphysik_lesen(property) & PHYSIK_FLUID ? STROEMUNG : 0);
    for (const int k : zaehlinhalt(elementknoten_lesen(e))) umgebung[k] |= art;
  }
  return umgebung;
}

}  // namespace

bool ist_netzrand(int mpc) {
  char name[recordpuffer] = "", flaeche[recordpuffer] = "";
  mpcnamen_lesen(mpc, name, flaeche);
  return std::string_view(name).starts_with(netzrandname);
}

std::vector<int> gebundene_raender() {
  std::vector<int> zwischen;
  for (int m = 1; m <= mpc_anzahl(); ++m) {
    if (!ist_netzrand(m) || mpc_markieren(m, 0)) continue;
    const int* paare = mpcknoten_lesen(m);
    // The index is kept, not a reference, because push_back may move the storage. {6, x, w, a,
    // 0.5, b, 0.5} becomes {x, 2, a, b}: the count starts at 0 and grows with each node kept.
    const std::size_t anfang = zwischen.size();
    zwischen.insert(zwischen.end(), {paare[1], 0});
    for (int i = 3; i < paare[0]; i += 2)
      if (std::abs(integer2float(paare[i + 1])) > ohne_randgewicht) zwischen.push_back(paare[i]), ++zwischen[anfang + 1];
  }
  return zwischen;
}

std::vector<bool> haengende_knoten() {
  std::vector<bool> haengt(static_cast<std::size_t>(knoten_anzahl()) + 1);
  for (int m = 1; m <= mpc_anzahl(); ++m)
    if (ist_netzrand(m)) haengt[mpcknoten_lesen(m)[1]] = true;
  return haengt;
}

// Bits are only added, so the masks may already hold couplings. They need an entry for every node
// number.
void vorgegebene_eintragen(std::vector<int>& masken) {
  for (int i = 1; i <= randbedingungen_anzahl(); ++i) {
    const int* b = randbedingungen_lesen(i);
    const int grade = b[RW_TYP] == R_VERSCHIEBUNG || b[RW_TYP] == R_FLUID ? b[RW_STELLE]
                      : b[RW_TYP] == R_TEMPERATUR                         ? RANDTEMPERATUR
                                                                          : 0;
    if (!grade) continue;
    for (const int k : zielknoten(b)) masken[k] |= grade;
  }
}

// Takes its own copy of the masks, since it writes to them as it goes. The order of the
// constraints matters: the first tie of a node takes all that is left.
std::vector<Randbindung> wirksame_raender(std::vector<int> vergeben) {
  constexpr int geschwindigkeiten = 7;
  if (!ersten_suchen(mpc_anzahl(), ist_netzrand)) return {};
  if (vergeben.empty()) vergeben = gekoppelte_freiheitsgrade();
  vorgegebene_eintragen(vergeben);
  const std::vector<int> umgebung = umgebungen_bestimmen(), fuehrende = fuehrende_knoten();
  std::vector<Randbindung> raender;
  for (int m = 1; m <= mpc_anzahl(); ++m) {
    if (!ist_netzrand(m)) continue;
    const std::span<const int> paare = zaehlinhalt(mpcknoten_lesen(m));
    const std::size_t k = static_cast<std::size_t>(paare[0]);
    for (std::size_t i = 2; i < paare.size(); i += 2)  // it can't hang on those that it leads itself
      if (fuehrende[paare[i]] == paare[0]) vergeben[k] = alle_freiheitsgrade;
    const int moegliche = umgebung[k] == BALKEN     ? 0
                          : umgebung[k] & STROEMUNG ? geschwindigkeiten | RANDTEMPERATUR
                                                    : alle_freiheitsgrade;
    // With a support on bits 0 to 2 a node in a solid keeps 575 & ~7 = 568. A tie with nothing
    // left is dropped from the result.
    if (const int freie = moegliche & ~vergeben[k]) raender.push_back({m, freie});
    vergeben[k] = alle_freiheitsgrade;  // it may have two, after a mirror
  }
  return raender;
}

Knotenelemente knotenelemente_mit_raendern() {
  Knotenelemente tabelle = knotenelemente_bestimmen();
  std::vector<std::pair<int, int>> haengende;  // element and node
  const std::vector<int> gebundene = gebundene_raender();
  zwischenknoten_besuchen(gebundene, [&](int knoten, std::span<const int> um) {
    // An element with the whole side also has its first node, so searching there is enough. Those
    // that already contain the tied node are skipped, or they would list it twice.
    for (const int e : tabelle.am_knoten(um[0])) {
      const std::span<const int> ihre = zaehlinhalt(elementknoten_lesen(e));
      const auto hat = [=](int k) { return std::ranges::find(ihre, k) != ihre.end(); };
      if (!hat(knoten) && std::ranges::all_of(um, hat)) haengende.emplace_back(e, knoten);
    }
  });
  if (haengende.empty()) return tabelle;
  // The pass below walks the elements in ascending order with a single iterator, which works only
  // on pairs sorted by element.
  std::ranges::sort(haengende);
  return knotentabelle(knoten_anzahl(), [&haengende](auto f) {
    auto h = haengende.begin();
    for (int e = 1; e <= element_anzahl(); ++e) {
      for (const int k : zaehlinhalt(elementknoten_lesen(e))) f(k, e);
      for (; h != haengende.end() && h->first == e; ++h) f(h->second, e);
    }
  });
}

}  // namespace korvex
