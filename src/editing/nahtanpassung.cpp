#include "editing/nahtanpassung.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <string>
#include <tuple>
#include <utility>

#include "contact/naht.h"
#include "editing/lagerung.h"
#include "editing/mitbewegung.h"
#include "mesh/flaechensuche.h"
#include "mesh/netzrand.h"
#include "mesh/rbe3.h"
#include "mesh/seiten.h"
#include "model/element.h"
#include "model/knoten.h"
#include "model/mpc.h"
#include "model/topologie.h"
#include "model/verweise.h"

namespace korvex {

namespace {

// What all ties of a joint have in common: its name, and the two parts, the smaller number first.
using Nahtschluessel = std::tuple<std::string, int, int>;

std::map<Nahtschluessel, std::vector<int>> naehte_bestimmen(const std::vector<int>& teile) {
  std::map<Nahtschluessel, std::vector<int>> naehte;
  for (int m = 1; m <= mpc_anzahl(); ++m) {
    const int* paare = mpcknoten_lesen(m);
    if (!verbindet_teile(m) || paare[0] < 4) continue;
    const auto [a, b] = std::minmax(teile[paare[1]], teile[paare[3]]);
    naehte[{nahtname_lesen(m), a, b}].push_back(m);
  }
  return naehte;
}

// All that hangs together has one number.
std::vector<int> teile_bestimmen() {
  const Knotenelemente netz = knotenelemente_mit_raendern();
  std::vector<int> teile(static_cast<std::size_t>(knoten_anzahl()) + 1), offen;
  for (int erster = 1; erster <= knoten_anzahl(); ++erster) {
    if (teile[erster] || netz.am_knoten(erster).empty()) continue;
    teile[erster] = erster;
    offen.push_back(erster);
    while (!offen.empty()) {
      const int knoten = offen.back();
      offen.pop_back();
      for (const int e : netz.am_knoten(knoten))
        for (const int k : zaehlinhalt(elementknoten_lesen(e)))
          if (!std::exchange(teile[k], erster)) offen.push_back(k);
    }
  }
  return teile;
}

// ---- The mesh as it is now

struct Nahtnetz {
  Knotenelemente elemente = knotenelemente_bestimmen();
  std::vector<bool> haengt = haengende_knoten();
  std::vector<Vektor> orte = knotenorte();
  const Nahtstand& vorher;

  int teil(int knoten) const { return vorher.teile[knoten]; }
  bool ist_da(int knoten) const {
    return !teil(knoten) || !elemente.am_knoten(knoten).empty();
  }  // it may never have had elements
  bool ist_bindbar(int knoten) const { return ist_da(knoten) && !haengt[knoten]; }
  std::vector<int> knoten(auto dabei) const {
    std::vector<int> liste;
    for (int k = 1; k <= knoten_anzahl(); ++k)
      if (dabei(k) && ist_da(k)) liste.push_back(k);
    return liste;
  }
  std::vector<int> ganzes_teil(int nummer) const {
    return knoten([&](int k) { return teil(k) == nummer; });
  }
};

Nahtpartner seite_zwischen(std::vector<int> knoten, const Nahtnetz& netz) {
  std::vector<int> seiten = seiten_zwischen(knoten, netz.elemente);
  return {std::move(knoten), std::move(seiten)};
}

// ---- One joint

enum Nahtrolle { ERSTE = 1, ZWEITE = 2 };  // the side to which a node belongs, as a bit

struct Nahtbestand {
  std::string name;
  int erstes, zweites;            // the part that hangs by the first tie, and the one below it
  std::vector<int> mpcs, rollen;  // the latter by node
  double spalt = 0;               // the largest that it had
  bool dreht = false;             // it hands on rotations
  bool gestoert = false, verrutscht = false;
};

std::span<const int> nahtpaare_lesen(int mpc) { return zaehlinhalt(mpcknoten_lesen(mpc)); }

// From the place in its face to the node that hangs.
Vektor hebel_bestimmen(std::span<const int> paare, const std::vector<Vektor>& orte) {
  Vektor hebel = orte[paare[0]];
  for (std::size_t i = 2; i < paare.size(); i += 2)
    hebel = hebel - static_cast<double>(integer2float(paare[i + 1])) * orte[paare[i]];
  return hebel;
}

// How far the node is beside its place in the face, in parts of this face.
double versatz_bestimmen(std::span<const int> paare, const std::vector<Vektor>& orte) {
  const auto ort = [&](std::size_t i) { return orte[paare[2 * i]]; };
  if (paare.size() < 8) return 0;
  const Vektor normale = kreuzprodukt(ort(2) - ort(1), ort(3) - ort(1));
  const double flaeche = laenge(normale);
  return flaeche > 0 ? laenge(kreuzprodukt(hebel_bestimmen(paare, orte), normale)) / (flaeche * std::sqrt(flaeche)) : 0;
}

// One element has three of its corners. Behind them may stand nodes of other faces.
bool flaeche_ist_da(std::span<const int> paare, const Nahtnetz& netz) {
  for (std::size_t i = 2; i < paare.size(); i += 2)
    if (!netz.ist_da(paare[i])) return false;
  return std::ranges::any_of(netz.elemente.am_knoten(paare[2]), [&](int e) {
    const std::span<const int> ihre = zaehlinhalt(elementknoten_lesen(e));
    for (std::size_t i = 4; i < std::min<std::size_t>(paare.size(), 8); i += 2)
      if (std::ranges::find(ihre, paare[i]) == ihre.end()) return false;
    return true;
  });
}

// New nodes have the part that all around them have. Returns whether there are any.
bool rollen_weitergeben(std::span<const int> zwischen, std::vector<int>& rollen) {
  bool neue = false;
  zwischenknoten_besuchen(zwischen, [&](int knoten, std::span<const int> um) {
    int gemeinsame = ERSTE | ZWEITE, &eigene = rollen[knoten];
    for (const int k : um) gemeinsame &= rollen[k];
    neue |= (gemeinsame & ~eigene) != 0;
    eigene |= gemeinsame;
  });
  return neue;
}

Nahtbestand naht_lesen(const std::vector<int>& mpcs, std::span<const int> zwischen, const Nahtnetz& netz) {
  constexpr double merklich = 1e-3;
  const int *erste = mpcknoten_lesen(mpcs[0]) + 1, knoten = static_cast<int>(netz.orte.size());
  Nahtbestand naht = {nahtname_lesen(mpcs[0]), netz.teil(erste[0]), netz.teil(erste[2]), mpcs,
                      std::vector<int>(static_cast<std::size_t>(knoten))};
  for (const int m : mpcs) {
    const std::span<const int> paare = nahtpaare_lesen(m);
    const int seite = netz.teil(paare[0]) == naht.erstes ? ERSTE : ZWEITE;
    naht.rollen[paare[0]] |= seite;
    for (std::size_t i = 2; i < paare.size(); i += 2) naht.rollen[paare[i]] |= ERSTE + ZWEITE - seite;
    naht.spalt = std::max(naht.spalt, laenge(hebel_bestimmen(paare, netz.vorher.orte)));
    naht.dreht |= mpcfreiheitsgrad_lesen(m) > 7;
    naht.gestoert |= !netz.ist_bindbar(paare[0]) || !flaeche_ist_da(paare, netz);
    naht.verrutscht |= versatz_bestimmen(paare, netz.orte) >= versatz_bestimmen(paare, netz.vorher.orte) + merklich;
  }
  naht.gestoert |= rollen_weitergeben(zwischen, naht.rollen) || naht.verrutscht;
  return naht;
}

// ---- Glued anew

// Somebody who has to have a place on the other side, no farther away than this.
struct Stehender {
  int knoten;
  double spalt;
  int freiheitsgrade;  // of his tie, 0 = he carried others
};

struct Klebung {
  std::vector<Auflage> auflagen;
  Nahtpartner seiten[2];
  std::vector<Stehender> stehende[2];
};

Klebung seiten_kleben(const Nahtpartner& erste, const Nahtpartner& zweite, double spalt, const Nahtnetz& netz) {
  Klebung k = {{}, {erste, zweite}, {}};
  k.auflagen = auflagen_bestimmen(k.seiten[0], k.seiten[1], netz.elemente, spalt);
  return k;
}

// Whatever has slid may lie on any face of the other part. That is a foot on its plate, or the plate below its foot: the one of
// which more lies there. What stands there may reach over the faces that it had. A part that is glued to itself stays on these.
Klebung naht_kleben(const Nahtbestand& naht, const Nahtnetz& netz) {
  const auto seite = [&](Nahtrolle rolle) {
    return seite_zwischen(netz.knoten([&](int k) { return (naht.rollen[k] & rolle) != 0; }), netz);
  };
  const auto ganzes_teil = [&](int teil) { return seite_zwischen(netz.ganzes_teil(teil), netz); };
  const Nahtpartner erste = seite(ERSTE);
  Nahtpartner zweite = seite(ZWEITE);
  const bool zwei_teile = naht.erstes && naht.zweites && naht.erstes != naht.zweites;
  const double spalt = naht.verrutscht ? naht.spalt : kein_abstand;
  if (zwei_teile && naht.dreht) zweite.seiten = ganzes_teil(naht.zweites).seiten;
  Klebung k = seiten_kleben(erste, zwei_teile && naht.verrutscht ? ganzes_teil(naht.zweites) : zweite, spalt, netz);
  if (zwei_teile && naht.verrutscht) {
    Klebung umgekehrt = seiten_kleben(ganzes_teil(naht.erstes), zweite, spalt, netz);
    for (const int knoten : zweite.knoten) umgekehrt.stehende[1].push_back({knoten, naht.spalt, 0});
    if (umgekehrt.auflagen.size() > k.auflagen.size()) return umgekehrt;
  }
  for (const int m : naht.mpcs) {
    const std::span<const int> paare = nahtpaare_lesen(m);
    const double eigener = laenge(hebel_bestimmen(paare, netz.vorher.orte));
    k.stehende[naht.rollen[paare[0]] == ZWEITE].push_back({paare[0], eigener, mpcfreiheitsgrad_lesen(m)});
  }
  return k;
}

// Who hangs no longer may carry others now, or was tied by hand to a face on which he doesn't lie, and stays there. Returns
// whether all have a place.
bool uebrige_binden(Klebung& k, const Nahtnetz& netz) {
  constexpr double kaum_weiter = 0.01, um_die_rundung = 0.1;  // of an edge
  std::vector<bool> haengt(netz.orte.size()), traegt(netz.orte.size());
  for (const Auflage& a : k.auflagen) {
    haengt[a.knoten()] = true;
    for (int i = 1; i <= a.form.anzahl(); ++i) traegt[a.form.knoten[i]] = true;
  }
  bool alle = true;
  for (const int seite : {0, 1}) {
    std::vector<Stehender>& stehende = k.stehende[seite];
    std::erase_if(stehende, [&](const Stehender& s) { return haengt[s.knoten] || !netz.ist_bindbar(s.knoten); });
    if (stehende.empty()) continue;
    std::vector<int> knoten;
    for (const Stehender& s : stehende) knoten.push_back(s.knoten);
    const std::vector<Auflage> naechste = naechste_auflagen(knoten, k.seiten[1 - seite].seiten, netz.elemente);
    for (std::size_t i = 0; i < stehende.size(); ++i) {
      const auto& [nummer, spalt, freiheitsgrade] = stehende[i];
      Auflage a = naechste[i];
      const double kante = a.seite ? knotenabstand(a.form.knoten[1], a.form.knoten[2]) : 0;
      const double mehr = traegt[nummer] ? um_die_rundung * kante : kaum_weiter * (kante + spalt);
      const bool liegt = a.seite && laenge(hebel_bestimmen(a.form, a.gewichte)) <= spalt + mehr;
      alle &= liegt;
      if (!liegt || traegt[nummer] || !freiheitsgrade) continue;
      a.freiheitsgrade = freiheitsgrade;
      k.auflagen.push_back(a);
    }
  }
  return alle;
}

// False when somebody lies on nothing. Who deletes a whole part knows that.
bool neu_kleben(const Nahtbestand& naht, const Nahtnetz& netz) {
  for (const int m : naht.mpcs) mpc_markieren(m, GEWAEHLT);
  if (netz.ganzes_teil(naht.erstes).empty() || netz.ganzes_teil(naht.zweites).empty()) return true;
  Klebung klebung = naht_kleben(naht, netz);
  const bool alle = uebrige_binden(klebung, netz);
  int nummer = maximale_elementnummer_bestimmen();
  for (const Auflage& a : klebung.auflagen) {
    if (netz.haengt[a.knoten()]) continue;
    naht_schreiben(naht.name, ++nummer, a);
    mpcshow_setzen(mpc_anzahl(), mpcshow_lesen(naht.mpcs[0]));
    for (int i = 0; i <= a.form.anzahl(); ++i) element_am_knoten(a.form.knoten[i]);
  }
  return alle;
}

}  // namespace

bool verbindet_teile(int mpc) { return ist_naht(mpc) && !ist_netzrand(mpc); }

Nahtstand nahtstand_bestimmen() {
  return {knotenorte(), ersten_suchen(mpc_anzahl(), verbindet_teile) ? teile_bestimmen() : std::vector<int>()};
}

bool naehte_erneuern(Nahtstand vorher, std::span<const int> zwischen) {
  if (vorher.teile.empty()) return true;
  zwischenknoten_besuchen(zwischen, [&](int k, std::span<const int> um) {  // who was given up belonged to his part
    if (int& teil = vorher.teile[k]; !teil) teil = vorher.teile[um[0]];
  });
  const Nahtnetz netz = {.vorher = vorher};
  bool alle_gebunden = true;
  for (const auto& [schluessel, mpcs] : naehte_bestimmen(vorher.teile))
    if (const Nahtbestand naht = naht_lesen(mpcs, zwischen, netz); naht.gestoert) alle_gebunden &= neu_kleben(naht, netz);
  markierte_elemente_und_mpc_loeschen();
  return alle_gebunden;
}

}  // namespace korvex
