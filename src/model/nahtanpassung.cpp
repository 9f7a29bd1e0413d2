/*
 * Brings the constraints that tie meshes together up to date, after a refinement or after nodes
 * have moved. Both entry points group the constraints by tie name, find out from the pairs of each
 * constraint who is tied and who carries, and look for the faces below the nodes in question.
 * Constraints that are done with are only marked on the way; they are deleted together at the end,
 * so the indices collected at the start hold for the whole run.
 */
#include "model/nahtanpassung.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <string>
#include <vector>

#include "model/element.h"
#include "model/knoten.h"
#include "model/mitbewegung.h"
#include "model/mpc.h"
#include "model/naht.h"
#include "model/netzrand.h"
#include "model/rbe3.h"
#include "model/topologie.h"
#include "model/verweise.h"

namespace korvex {

namespace {

// The constraints of each tie, by its name: "RBE3_TIE_FLANSCH_17" belongs to "FLANSCH". Those within one mesh are none.
std::map<std::string, std::vector<int>> naehte_bestimmen() {
  std::map<std::string, std::vector<int>> naehte;
  for (int m = 1; m <= mpc_anzahl(); ++m) {
    char name[recordpuffer] = "", flaeche[recordpuffer] = "";
    mpcnamen_lesen(m, name, flaeche);
    // The last underscore ends the name of the tie, so underscores of its own do no harm: what
    // stands behind the prefix as A_B_17 belongs to A_B.
    const std::string_view ganz = name;
    if (ganz.starts_with(nahtname) && !ganz.starts_with(netzrandname))
      naehte[std::string(ganz.substr(nahtname.size(), ganz.rfind('_') - nahtname.size()))].push_back(m);
  }
  return naehte;
}

// What a node is in a tie.
enum Rolle { ANGEBUNDEN = 1, TRAEGT = 2 };

// `geaendert`: whether a node has lost its elements.
std::vector<int> rollen_bestimmen(std::span<const int> mpcs, const std::vector<bool>& im_netz, bool& geaendert) {
  // Bits by node, with place 0 unused. One node can be tied by one constraint and carry in
  // another, so the roles are added and not replaced.
  std::vector<int> rollen(static_cast<std::size_t>(knoten_anzahl()) + 1);
  for (const int m : mpcs) {
    const int* paare = mpcknoten_lesen(m);
    // Word 0 counts the words behind it, which are pairs of node and weight. Nodes thus stand at
    // odd places, and the first of them is the tied one.
    for (int i = 1; i < paare[0]; i += 2) {
      const auto k = static_cast<std::size_t>(paare[i]);
      if (im_netz[k]) rollen[k] |= i == 1 ? ANGEBUNDEN : TRAEGT;
      geaendert |= !im_netz[k];
    }
  }
  return rollen;
}

// New nodes have the part that all around them have. Returns those that are to be tied; `geaendert`: whether there are any.
std::vector<int> rollen_weitergeben(std::span<const int> zwischen, std::vector<int>& rollen, bool& geaendert) {
  std::vector<int> anzubinden;
  // Records {node, n, n nodes} of different length follow each other, hence the step of 2 + n.
  // Roles are written back at once, so a later record can build on a new node that an earlier one
  // has settled.
  for (std::size_t i = 0; i < zwischen.size(); i += 2 + static_cast<std::size_t>(zwischen[i + 1])) {
    // Starts with both bits and loses those that a neighbour lacks: between a node that is only
    // tied (1) and one that is both (3) the new one gets 1, between 1 and 2 it gets none.
    int gemeinsame = ANGEBUNDEN | TRAEGT, &eigene = rollen[static_cast<std::size_t>(zwischen[i])];
    for (const int k : zaehlfeld(&zwischen[i + 1]).subspan(1)) gemeinsame &= rollen[static_cast<std::size_t>(k)];
    geaendert |= gemeinsame != 0;
    // Only who gains the bit here is returned. A node that was tied before has its constraint
    // already and would get a second one.
    if (gemeinsame & ~eigene & ANGEBUNDEN) anzubinden.push_back(zwischen[i]);
    eigene |= gemeinsame;
  }
  return anzubinden;
}

// The sides of solids, and shells, all of whose corners are among these nodes.
Nahtseite seite_zwischen(const std::vector<bool>& knoten) {
  Nahtseite seite;
  const auto dabei = [&](int k) { return static_cast<bool>(knoten[static_cast<std::size_t>(k)]); };
  for (int k = 1; k <= knoten_anzahl(); ++k)
    if (dabei(k)) seite.knoten.push_back(k);
  for (int e = 1; e <= element_anzahl(); ++e) {
    const Elementgestalt& gestalt = elementgestalt(elementtyp_lesen(e));
    const int* eigene = elementknoten_lesen(e);
    // A face needs three corners, so elements with fewer among the nodes are left out before their
    // sides are read. A shell counts as its one side, number 1.
    if (gestalt.dimension < 2 || std::count_if(eigene + 1, eigene + 1 + gestalt.ecken, dabei) < 3) continue;
    for (int s = 1; s <= (gestalt.dimension == 3 ? gestalt.seiten : 1); ++s) {
      const Formpunkte f = elementseite_lesen(e, s);
      // Element and side share one number: side 3 of element 12 is 123.
      if (std::all_of(f.knoten + 1, f.knoten + 1 + f.ecken, dabei)) seite.seiten.push_back(10 * e + s);
    }
  }
  return seite;
}

// A node that is tied and carries as well counts as carrying here.
Nahtseite traeger_bestimmen(const std::vector<int>& rollen) {
  std::vector<bool> traegt(rollen.size());
  for (std::size_t k = 0; k < rollen.size(); ++k) traegt[k] = (rollen[k] & TRAEGT) != 0;
  return seite_zwischen(traegt);
}

// The new constraint takes degrees of freedom and display from `vorbild`, which may be marked for
// deletion but must still be in the model. Once written it is the last one, so mpc_anzahl() is its
// index.
void anbinden(const std::string& name, int vorbild, int nummer, Auflage auflage) {
  auflage.freiheitsgrade = mpcfreiheitsgrad_lesen(vorbild);
  naht_schreiben(name, nummer, auflage);
  mpcshow_setzen(mpc_anzahl(), mpcshow_lesen(vorbild));
  for (int i = 0; i <= auflage.form.anzahl(); ++i) element_am_knoten(auflage.form.knoten[i]);
}

// How far the node of a tie is beside its place in the face, in parts of this face.
double versatz_bestimmen(std::span<const int> paare, const std::vector<Vektor>& orte) {
  const auto ort = [&](std::size_t i) { return orte[static_cast<std::size_t>(paare[2 * i])]; };
  // Eight words are the tied node and three corners. With fewer there is no normal, and the tie
  // counts as not displaced.
  if (paare.size() < 8) return 0;
  Vektor weg = ort(0);
  // What remains is the way from the weighted mean of the corners to the node. The weights are
  // floats kept in integer words.
  for (std::size_t i = 1; i < paare.size() / 2; ++i) weg = weg - static_cast<double>(integer2float(paare[2 * i + 1])) * ort(i);
  const Vektor normale = kreuzprodukt(ort(2) - ort(1), ort(3) - ort(1));
  const double flaeche = laenge(normale);
  // The cross product drops the part of the way along the normal, so a gap between the meshes
  // doesn't count. Dividing by the area and its root makes it independent of size: on a square of
  // side 2 an offset of 0.002 in the plane gives 0.008 / (4 * 2) = 0.001.
  return flaeche > 0 ? laenge(kreuzprodukt(weg, normale)) / (flaeche * std::sqrt(flaeche)) : 0;
}

// All nodes of the elements that hang together with these.
std::vector<bool> teil_bestimmen(std::vector<int> offen) {
  // With the hanging nodes included, the search also crosses from refined elements to coarse
  // neighbours that don't know these nodes.
  const Knotenelemente elemente = knotenelemente_mit_raendern();
  std::vector<bool> dabei(static_cast<std::size_t>(knoten_anzahl()) + 1), besucht(static_cast<std::size_t>(element_anzahl()) + 1);
  for (const int k : offen) dabei[static_cast<std::size_t>(k)] = true;
  while (!offen.empty()) {
    const int knoten = offen.back();
    offen.pop_back();
    for (const int e : zaehlfeld(elemente.am_knoten(knoten)).subspan(1)) {
      if (besucht[static_cast<std::size_t>(e)]) continue;
      besucht[static_cast<std::size_t>(e)] = true;
      for (const int k : zaehlfeld(elementknoten_lesen(e)).subspan(1))
        if (!dabei[static_cast<std::size_t>(k)]) dabei[static_cast<std::size_t>(k)] = true, offen.push_back(k);
    }
  }
  return dabei;
}

}  // namespace

// Ties in which no node lost its elements and no new node got a role are skipped.
void naehte_anpassen(std::span<const int> zwischen) {
  const std::map<std::string, std::vector<int>> naehte = naehte_bestimmen();
  if (naehte.empty()) return;
  const std::vector<bool> im_netz = knoten_in_elementen(), haengt = haengende_knoten();
  const auto bindbar = [&](int k) { return im_netz[static_cast<std::size_t>(k)] && !haengt[static_cast<std::size_t>(k)]; };
  for (const auto& [name, mpcs] : naehte) {
    bool geaendert = false;
    std::vector<int> rollen = rollen_bestimmen(mpcs, im_netz, geaendert);
    const std::vector<int> anzubinden = rollen_weitergeben(zwischen, rollen, geaendert);
    if (!geaendert) continue;
    std::vector<int> knoten;
    // The tied nodes of the present constraints come first, in the order of `mpcs`, and the new
    // ones behind them. The loops below rely on this: place i below mpcs.size() belongs to
    // constraint mpcs[i], the places after it need a new one.
    for (const int m : mpcs) knoten.push_back(mpcknoten_lesen(m)[1]);
    knoten.insert(knoten.end(), anzubinden.begin(), anzubinden.end());
    const std::vector<Auflage> auflagen = naechste_auflagen({knoten, {}}, traeger_bestimmen(rollen));
    for (std::size_t i = 0; i < mpcs.size(); ++i)
      if (!bindbar(knoten[i]))
        mpc_markieren(mpcs[i], GEWAEHLT);  // nothing is left to be tied, or its own mesh has it
      else if (auflagen[i].seite)
        mpcknoten_ersetzen(mpcs[i], nahtpaare(auflagen[i]));
    // Determined anew for each tie, as the one before may have added constraints.
    int nummer = maximale_elementnummer_bestimmen();
    for (std::size_t i = mpcs.size(); i < knoten.size(); ++i)
      if (bindbar(knoten[i]) && auflagen[i].seite) anbinden(name, mpcs[0], ++nummer, auflagen[i]);
  }
  markierte_elemente_und_mpc_loeschen();
}

// `vorher` is indexed by node and must reach up to the last node of the model, since the marks of
// who has slid take their size from it.
bool naehte_verlegen(const std::vector<Vektor>& vorher) {
  constexpr double merklich = 1e-3;
  const std::map<std::string, std::vector<int>> naehte = naehte_bestimmen();
  if (naehte.empty()) return true;
  const std::vector<Vektor> jetzt = knotenorte();
  const Knotenelemente netz = knotenelemente_bestimmen();
  bool alle_gebunden = true;
  for (const auto& [name, mpcs] : naehte) {
    std::vector<bool> verrutschte(vorher.size());
    std::vector<int> traeger;
    for (const int m : mpcs) {
      const std::span<const int> paare = zaehlfeld(mpcknoten_lesen(m)).subspan(1);
      // Only what was added by the movement counts, not an offset that was there before: from 0.02
      // to 0.0205 the tie stays, at 0.022 it is made anew.
      if (versatz_bestimmen(paare, jetzt) < versatz_bestimmen(paare, vorher) + merklich) continue;
      verrutschte[static_cast<std::size_t>(paare[0])] = true;
      for (std::size_t i = 2; i < paare.size(); i += 2) traeger.push_back(paare[i]);
      mpc_markieren(m, GEWAEHLT);
    }
    if (traeger.empty()) continue;
    const Nahtseite seite = seite_zwischen(verrutschte);
    std::vector<bool> teil = teil_bestimmen(traeger);
    if (std::ranges::any_of(seite.knoten, [&](int k) { return static_cast<bool>(teil[static_cast<std::size_t>(k)]); })) {
      teil.assign(teil.size(), false);  // the part is glued to itself: it stays on the faces of this tie
      for (const int k : traeger) teil[static_cast<std::size_t>(k)] = true;
    }
    const std::vector<Auflage> auflagen = auflagen_bestimmen(seite, seite_zwischen(teil), netz);
    // The first support may belong to a node that has not slid, which means that the two sides
    // have changed roles. The number of supports then says nothing about the slid nodes, so only
    // without such a change is it compared with theirs.
    const bool getauscht = !auflagen.empty() && !verrutschte[static_cast<std::size_t>(auflagen[0].knoten())];
    alle_gebunden &= getauscht || auflagen.size() == seite.knoten.size();
    int nummer = maximale_elementnummer_bestimmen();
    for (const Auflage& a : auflagen) anbinden(name, mpcs[0], ++nummer, a);
  }
  markierte_elemente_und_mpc_loeschen();
  return alle_gebunden;
}

}  // namespace korvex
