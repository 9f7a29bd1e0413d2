#include "dialogs/fuellungen.h"

#include <algorithm>
#include <array>
#include <climits>
#include <map>
#include <numeric>
#include <set>
#include <utility>

#include "graphics/eintragszuwachs.h"
#include "model/element.h"
#include "model/geometrie.h"
#include "model/topologie.h"
#include "viewer/dialog.h"

namespace korvex {

namespace {

// Its lowest corners tell a side: two of an edge, three of a face.
using Ecken = std::array<int, 3>;

// Ascending, the missing ones last.
std::array<int, 4> geordnete_ecken(const Elementseite& seite, const int* knoten) {
  std::array<int, 4> ecken;
  ecken.fill(INT_MAX);
  for (int i = 0; i < seite.anzahl; ++i) ecken[i] = knoten[seite.ecken[i] - 1];
  std::ranges::sort(ecken);
  return ecken;
}

void seiten_besuchen(int typ, const int* knoten, auto f) {
  const Elementgestalt& gestalt = elementgestalt(typ);
  for (int i = 0; i < gestalt.seiten; ++i) {
    const auto [a, b, c, d] = geordnete_ecken(gestalt.seite[i], knoten);
    f(Ecken{a, b, c});
  }
}
void seiten_besuchen(int element, auto f) { seiten_besuchen(elementtyp_lesen(element), elementknoten_lesen(element) + 1, f); }

std::vector<int> geordnet(std::vector<int> elemente) {
  std::ranges::sort(elemente);
  elemente.erase(std::ranges::unique(elemente).begin(), elemente.end());
  return elemente;
}

// The sides at which a skin or border is open.
std::vector<Ecken> offene_seiten(const std::vector<int>& elemente) {
  std::vector<Ecken> alle, offene;
  for (const int e : elemente) seiten_besuchen(e, [&](const Ecken& s) { alle.push_back(s); });
  std::ranges::sort(alle);
  for (auto s = alle.begin(); s != alle.end();) {
    const auto ende = std::upper_bound(s, alle.end(), *s);
    if (ende - s == 1) offene.push_back(*s);
    s = ende;
  }
  return offene;
}

// ---- Bodies that were filled twice

// What a filling consists of. A body is told by its corners on the model.
struct Koerper {
  std::vector<int> je_element;            // in the order of the elements
  std::map<int, std::vector<int>> ecken;  // of each body
};

using Seiten = std::vector<std::pair<Ecken, int>>;  // and the element, ascending

// Sides that lie in picked faces with solids on both sides. A quadrilateral there may meet two triangles.
std::vector<Ecken> waende_bestimmen(const Seiten& seiten, const std::vector<int>& auswahl) {
  std::vector<Ecken> waende;
  for (const int e : auswahl) {
    const Elementseite ganz = {elementgestalt(elementtyp_lesen(e)).ecken, {1, 2, 3, 4}};
    const auto [a, b, c, d] = geordnete_ecken(ganz, elementknoten_lesen(e) + 1);
    const Ecken dreiecke[] = {{a, b, c}, {a, b, d}, {a, c, d}, {b, c, d}};
    const auto aussen = [&](const Ecken& s) {
      return std::ranges::equal_range(seiten, s, {}, &Seiten::value_type::first).size() == 1;
    };
    if (std::ranges::none_of(dreiecke, aussen)) waende.insert(waende.end(), std::begin(dreiecke), std::end(dreiecke));
  }
  std::ranges::sort(waende);
  return waende;
}

// Elements with a common side belong together, unless that is a wall.
Koerper koerper_bestimmen(const Zuwachs& neu, const std::vector<int>& auswahl) {
  Seiten seiten;
  std::vector<int> vorgaenger;
  neue_elemente_besuchen(neu, [&](const int* e) {
    const int element = static_cast<int>(vorgaenger.size());
    vorgaenger.push_back(element);
    seiten_besuchen(e[0], e + 3, [&](const Ecken& s) { seiten.emplace_back(s, element); });
  });
  std::ranges::sort(seiten);
  const std::vector<Ecken> waende = waende_bestimmen(seiten, auswahl);
  for (std::size_t i = 1; i < seiten.size(); ++i) {
    const auto& [seite, element] = seiten[i];
    if (seite == seiten[i - 1].first && !std::ranges::binary_search(waende, seite))
      vorgaenger[wurzel(vorgaenger, element)] = wurzel(vorgaenger, seiten[i - 1].second);
  }
  Koerper koerper;
  neue_elemente_besuchen(neu, [&](const int* e) {
    const int k = wurzel(vorgaenger, static_cast<int>(koerper.je_element.size()));
    koerper.je_element.push_back(k);
    for (int i = 0; i < elementgestalt(e[0]).ecken; ++i)
      if (e[3 + i] > 0) koerper.ecken[k].push_back(e[3 + i]);
  });
  for (auto& [k, ecken] : koerper.ecken) ecken = geordnet(std::move(ecken));
  return koerper;
}

Zuwachs teilstueck(const Zuwachs& ganz, auto bleibt) {
  Zuwachs teil = {.property = ganz.property, .vorlage = ganz.vorlage};
  std::vector<int> neue(ganz.knoten.size() + 1);
  int nummer = 0;
  neue_elemente_besuchen(ganz, [&](const int* e) {
    if (!bleibt(nummer++)) return;
    std::vector<int> knoten(e + 3, e + 3 + e[2]);
    for (int& k : knoten) {
      if (k > 0) continue;
      int& neuer = neue[-k];
      if (!neuer) {
        teil.knoten.push_back(ganz.knoten[-k - 1]);
        if (!ganz.herkunft.empty()) teil.herkunft.push_back(ganz.herkunft[-k - 1]);
        neuer = -static_cast<int>(teil.knoten.size());
      }
      k = neuer;
    }
    element_anfuegen(teil, e[0], knoten);
  });
  return teil;
}

void spaetere_gelten(int schluessel) {
  const std::vector<int> gefuellte = journal_lesen(-schluessel - 1), auswahl = geordnet(gefuellte);
  if (auswahl.size() == gefuellte.size()) return;  // no two fillings share a face
  std::set<std::vector<int>> spaetere;
  std::size_t stueck = journalzuwachs().size();
  for (int i = prepost_anzahl(); i > 0; --i) {
    if (prepostkey(i) != schluessel) continue;
    const Zuwachs& neu = journalzuwachs()[--stueck];
    const Koerper koerper = koerper_bestimmen(neu, auswahl);
    std::set<int> doppelte;
    for (const auto& [k, ecken] : koerper.ecken)
      if (spaetere.contains(ecken)) doppelte.insert(k);
    for (const auto& [k, ecken] : koerper.ecken) spaetere.insert(ecken);
    if (doppelte.empty()) continue;
    Zuwachs rest = teilstueck(neu, [&](int e) { return !doppelte.contains(koerper.je_element[e]); });
    preposteintrag_loeschen(i);
    if (!ist_leer(rest)) zuwachs_merken(schluessel, std::move(rest));
  }
}

}  // namespace

std::vector<int> wartende_auswahl(int schluessel) {
  std::vector<int> auswahl = geordnet(journal_lesen(schluessel + 1));
  const std::vector<int> gefuellte = geordnet(journal_lesen(-schluessel - 1));
  for (std::size_t vorher = 0; vorher != auswahl.size();) {
    vorher = auswahl.size();
    const std::vector<Ecken> offene = offene_seiten(auswahl);
    std::erase_if(auswahl, [&](int e) {
      bool am_rand = false;
      seiten_besuchen(e, [&](const Ecken& s) { am_rand |= std::ranges::binary_search(offene, s); });
      return am_rand && std::ranges::binary_search(gefuellte, e);
    });
  }
  return auswahl;
}

bool fuellung_eintragen(int schluessel, const std::vector<int>& auswahl, Zuwachs neu) {
  const int vorher = ablehnungen();
  journal_eintragen(-schluessel - 1, auswahl);
  zuwachs_eintragen(schluessel, std::move(neu));
  if (ablehnungen() == vorher) return true;
  letzter_preposteintrag_loeschen();
  return false;
}

void fuellung_zuruecknehmen() {
  letzter_preposteintrag_loeschen();
  if (prepost_anzahl() && prepostkey(prepost_anzahl()) < 0) letzter_preposteintrag_loeschen();
}

int fuellungen_speichern(int schluessel, const Propertywahl& wahl, bool (*fuellen)(const std::vector<int>& auswahl)) {
  const std::vector<int> auswahl = wartende_auswahl(schluessel);
  const int vorher = prepost_anzahl();
  if (!auswahl.empty() && !fuellen(auswahl)) return 0;
  if (auswahl.empty()) {  // what else lies on the fillings: a click too many, marks of an attempt
    for (const int key : {schluessel + 1, schluessel + 2}) preposteintraege_loeschen(key);
    teile_zuruecknehmen();
    if (prepost_anzahl() < vorher && !auswahl_gilt()) return 0;
  }
  spaetere_gelten(schluessel);
  return zuwachs_uebernehmen(wahl);
}

}  // namespace korvex
