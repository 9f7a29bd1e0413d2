#include "model/nahtanpassung.h"

#include <algorithm>
#include <map>
#include <string>
#include <vector>

#include "model/element.h"
#include "model/flaechensuche.h"
#include "model/knoten.h"
#include "model/mpc.h"
#include "model/mpcgewichte.h"
#include "model/netzrand.h"
#include "model/rbe3.h"
#include "model/topologie.h"
#include "model/verweise.h"

namespace korvex {

namespace {

// The constraints of each tie, by their common name: "RBE3_TIE_FLANSCH_17" belongs to "RBE3_TIE_FLANSCH". Those within one
// mesh are none.
std::map<std::string, std::vector<int>> naehte_bestimmen() {
  std::map<std::string, std::vector<int>> naehte;
  for (int m = 1; m <= mpc_anzahl(); ++m) {
    char name[recordpuffer] = "", flaeche[recordpuffer] = "";
    mpcnamen_lesen(m, name, flaeche);
    const std::string_view ganz = name;
    if (ganz.starts_with(nahtname) && !ganz.starts_with(netzrandname))
      naehte[std::string(ganz.substr(0, ganz.rfind('_')))].push_back(m);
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

struct Traeger {
  std::vector<Formpunkte> flaechen;
  Flaechensuche suche;
};

// The sides of solids, and shells, all of whose corners carry.
Traeger traeger_bestimmen(const std::vector<int>& rollen) {
  Traeger t;
  const auto traegt = [&](int k) { return (rollen[static_cast<std::size_t>(k)] & TRAEGT) != 0; };
  for (int e = 1; e <= element_anzahl(); ++e) {
    const Elementgestalt& gestalt = elementgestalt(elementtyp_lesen(e));
    const int* knoten = elementknoten_lesen(e);
    if (gestalt.dimension < 2 || std::count_if(knoten + 1, knoten + 1 + gestalt.ecken, traegt) < 3) continue;
    for (int s = 1; s <= (gestalt.dimension == 3 ? gestalt.seiten : 1); ++s) {
      const Formpunkte f = elementseite_lesen(e, s);
      if (!std::all_of(f.knoten + 1, f.knoten + 1 + f.ecken, traegt)) continue;
      t.flaechen.push_back(f);
      flaeche_anfuegen(t.suche, f.ecken, f.x, f.y, f.z);
    }
  }
  flaechensuche_aufbauen(t.suche);
  return t;
}

// The node and what it hangs on, as a constraint has them; empty when no face is below it.
std::vector<int> paare_bilden(const Traeger& traeger, int knoten) {
  const Flaechentreffer treffer = naechste_flaeche(traeger.suche, knotenkoordinaten(knoten));
  if (!treffer.flaeche) return {};
  Formpunkte f = traeger.flaechen[static_cast<std::size_t>(treffer.flaeche - 1)];
  float gewichte[groesste_seite];
  formpunkt_setzen(f, 0, knoten);
  if (!formgewichte_bestimmen(f, gewichte)) return {};
  std::vector<int> paare = {knoten, float2integer(-1)};
  for (int i = 1; i <= f.anzahl(); ++i) paare.insert(paare.end(), {f.knoten[i], float2integer(gewichte[i - 1])});
  return paare;
}

void anbinden(const std::string& name, int vorbild, int nummer, std::span<const int> paare) {
  std::vector<int> satz = {MPC_RBE3, mpcfreiheitsgrad_lesen(vorbild), mpckoordinatensystem_lesen(vorbild), nummer,
                           static_cast<int>(paare.size())};
  satz.insert(satz.end(), paare.begin(), paare.end());
  const int show = mpcshow_lesen(vorbild), m = mpc_schreiben(satz.data());
  const std::string ganz = name + "_" + std::to_string(nummer);
  mpcnamen_schreiben(ganz, ganz);
  mpcshow_setzen(m, show);
  for (std::size_t i = 0; i < paare.size(); i += 2) element_am_knoten(paare[i]);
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
    const Traeger traeger = traeger_bestimmen(rollen);
    for (const int m : mpcs) {
      const int knoten = mpcknoten_lesen(m)[1];
      const std::vector<int> paare = paare_bilden(traeger, knoten);
      if (!bindbar(knoten))
        mpc_markieren(m, GEWAEHLT);  // nothing is left to be tied, or its own mesh has it
      else if (!paare.empty())
        mpcknoten_ersetzen(m, paare);
    }
    int nummer = maximale_elementnummer_bestimmen();
    for (const int k : anzubinden)
      if (const std::vector<int> paare = paare_bilden(traeger, k); bindbar(k) && !paare.empty())
        anbinden(name, mpcs[0], ++nummer, paare);
  }
  markierte_elemente_und_mpc_loeschen();
}

}  // namespace korvex
