#include "model/nahtanpassung.h"

#include <algorithm>
#include <map>
#include <string>
#include <vector>

#include "model/element.h"
#include "model/knoten.h"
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
  std::vector<int> rollen(static_cast<std::size_t>(knoten_anzahl()) + 1);
  for (const int m : mpcs) {
    const int* paare = mpcknoten_lesen(m);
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
  for (std::size_t i = 0; i < zwischen.size(); i += 2 + static_cast<std::size_t>(zwischen[i + 1])) {
    int gemeinsame = ANGEBUNDEN | TRAEGT, &eigene = rollen[static_cast<std::size_t>(zwischen[i])];
    for (const int k : zaehlfeld(&zwischen[i + 1]).subspan(1)) gemeinsame &= rollen[static_cast<std::size_t>(k)];
    geaendert |= gemeinsame != 0;
    if (gemeinsame & ~eigene & ANGEBUNDEN) anzubinden.push_back(zwischen[i]);
    eigene |= gemeinsame;
  }
  return anzubinden;
}

// The sides of solids, and shells, all of whose corners carry.
Nahtseite traeger_bestimmen(const std::vector<int>& rollen) {
  Nahtseite traeger;
  const auto traegt = [&](int k) { return (rollen[static_cast<std::size_t>(k)] & TRAEGT) != 0; };
  for (int e = 1; e <= element_anzahl(); ++e) {
    const Elementgestalt& gestalt = elementgestalt(elementtyp_lesen(e));
    const int* knoten = elementknoten_lesen(e);
    if (gestalt.dimension < 2 || std::count_if(knoten + 1, knoten + 1 + gestalt.ecken, traegt) < 3) continue;
    for (int s = 1; s <= (gestalt.dimension == 3 ? gestalt.seiten : 1); ++s) {
      const Formpunkte f = elementseite_lesen(e, s);
      if (std::all_of(f.knoten + 1, f.knoten + 1 + f.ecken, traegt)) traeger.seiten.push_back(10 * e + s);
    }
  }
  return traeger;
}

void anbinden(const std::string& name, int vorbild, int nummer, Auflage auflage) {
  auflage.freiheitsgrade = mpcfreiheitsgrad_lesen(vorbild);
  naht_schreiben(name, nummer, auflage);
  mpcshow_setzen(mpc_anzahl(), mpcshow_lesen(vorbild));
  for (int i = 0; i <= auflage.form.anzahl(); ++i) element_am_knoten(auflage.form.knoten[i]);
}

}  // namespace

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
    for (const int m : mpcs) knoten.push_back(mpcknoten_lesen(m)[1]);
    knoten.insert(knoten.end(), anzubinden.begin(), anzubinden.end());
    const std::vector<Auflage> auflagen = naechste_auflagen({knoten, {}}, traeger_bestimmen(rollen));
    for (std::size_t i = 0; i < mpcs.size(); ++i)
      if (!bindbar(knoten[i]))
        mpc_markieren(mpcs[i], GEWAEHLT);  // nothing is left to be tied, or its own mesh has it
      else if (auflagen[i].seite)
        mpcknoten_ersetzen(mpcs[i], nahtpaare(auflagen[i]));
    int nummer = maximale_elementnummer_bestimmen();
    for (std::size_t i = mpcs.size(); i < knoten.size(); ++i)
      if (bindbar(knoten[i]) && auflagen[i].seite) anbinden(name, mpcs[0], ++nummer, auflagen[i]);
  }
  markierte_elemente_und_mpc_loeschen();
}

}  // namespace korvex
