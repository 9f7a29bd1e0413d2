#include "dialogs/fuellungen.h"

#include <algorithm>
#include <array>
#include <climits>
#include <map>
#include <ranges>
#include <span>
#include <utility>

#include "editing/ueberdeckung.h"
#include "graphics/eintragszuwachs.h"
#include "model/element.h"
#include "model/geometrie.h"
#include "model/topologie.h"
#include "viewer/dialog.h"
#include "viewer/rueckfragen.h"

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

// Without those of a filled skin that were only clicked once more.
std::vector<int> wartende_auswahl(int schluessel, const Propertywahl& wahl) {
  std::vector<int> auswahl = geordnet(journal_lesen(schluessel + 1));
  const std::vector<int> gefuellte = geordnet(journal_lesen(-schluessel - 1));
  for (std::size_t vorher = 0; vorher != auswahl.size();) {  // filled faces that close nothing
    vorher = auswahl.size();
    std::map<Ecken, int> benutzer;
    for (const int e : auswahl) seiten_besuchen(e, [&](const Ecken& s) { ++benutzer[s]; });
    std::erase_if(auswahl, [&](int e) {
      bool offen = false;
      seiten_besuchen(e, [&](const Ecken& s) { offen |= benutzer[s] == 1; });
      return offen && std::ranges::binary_search(gefuellte, e);
    });
  }
  // Nor does a part of one wait, as the outer skin of a hollow ball, unless it is to be of another property.
  const std::vector<int> property = gezeigte_property(wahl);
  auto netz = journalzuwachs().rbegin();
  for (int i = prepost_anzahl(); i > 0; --i) {
    if (prepostkey(i) != -schluessel - 1) continue;
    const bool andere = !property.empty() && (netz++)->property != property;
    const std::span<const int> ganze = zaehlinhalt(prepost_lesen(i) + 1);
    if (std::ranges::includes(ganze, auswahl)) return andere || ganze.size() == auswahl.size() ? auswahl : std::vector<int>{};
  }
  return auswahl;
}

// ---- Bodies that were filled twice

// The sides of elements that lie in picked faces, and in which.
using Haut = std::map<Ecken, int>;
Haut haut_bestimmen(const std::vector<int>& auswahl) {
  Haut haut;
  for (const int e : auswahl) {
    const Elementseite ganz = {elementgestalt(elementtyp_lesen(e)).ecken, {1, 2, 3, 4}};
    const auto [a, b, c, d] = geordnete_ecken(ganz, elementknoten_lesen(e) + 1);
    for (const Ecken& s : {Ecken{a, b, c}, {a, b, d}, {a, c, d}, {b, c, d}}) haut[s] = e;  // also half a quadrilateral
  }
  return haut;
}

// From a side into its element, at right angles to the side: sheets in several planes may share an edge.
Vektor hinein(const Zuwachs& netz, const int* e, const Ecken& seite) {
  const Vektor a = zuwachsort(netz, seite[0]), kante = zuwachsort(netz, seite[1]) - a;
  Vektor innen = {};
  for (int i = 0; i < elementgestalt(e[0]).ecken; ++i) innen = innen + (zuwachsort(netz, e[3 + i]) - a);
  const Vektor quer = seite[2] == INT_MAX ? kreuzprodukt(innen, kante) : zuwachsort(netz, seite[2]) - a;
  const Vektor normale = normiert(kreuzprodukt(kante, quer));
  return punktprodukt(normale, innen) > 0 ? normale : -1 * normale;
}

// Where an element lies at a picked face, and on which side.
struct Anlage {
  int element, flaeche;  // the element by its place in the filling
  Vektor hinein;
};

// The body of each element: those with a common side belong together, unless that lies in a picked face.
std::vector<int> koerper_bestimmen(const Zuwachs& netz, const Haut& haut, std::vector<Anlage>& anlagen) {
  std::vector<int> koerper;
  std::vector<std::pair<Ecken, int>> innere;
  neue_elemente_besuchen(netz, [&](const int* e) {
    const int element = static_cast<int>(koerper.size());
    koerper.push_back(element);
    seiten_besuchen(e[0], e + 3, [&](const Ecken& s) {
      if (const auto flaeche = haut.find(s); flaeche != haut.end())
        anlagen.push_back({element, flaeche->second, hinein(netz, e, s)});
      else
        innere.emplace_back(s, element);
    });
  });
  std::ranges::sort(innere);
  for (std::size_t i = 1; i < innere.size(); ++i)
    if (innere[i].first == innere[i - 1].first)
      koerper[wurzel(koerper, innere[i].second)] = wurzel(koerper, innere[i - 1].second);
  for (int& k : koerper) k = wurzel(koerper, k);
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

// A later filling takes the place of the bodies that lie on the same side of a common face. False: the user wants to look again.
bool spaetere_gelten(int schluessel) {
  const std::vector<int> gefuellte = journal_lesen(-schluessel - 1), auswahl = geordnet(gefuellte);
  if (auswahl.size() == gefuellte.size()) return haben_platz(journalzuwachs());  // no two fillings share a face
  const Haut haut = haut_bestimmen(auswahl);
  std::multimap<int, Vektor> spaetere;  // faces, and the side that is filled anew
  std::vector<Zuwachs> geltende;        // the last one first
  bool bleibt_leer = false;
  for (const Zuwachs& netz : std::views::reverse(journalzuwachs())) {
    std::vector<Anlage> anlagen;
    const std::vector<int> koerper = koerper_bestimmen(netz, haut, anlagen);
    const auto neu_gefuellt = [&](const Anlage& a) {
      constexpr double gleich = 0.99;  // the cosine between them
      const auto [von, bis] = spaetere.equal_range(a.flaeche);
      return std::any_of(von, bis, [&](const auto& s) { return punktprodukt(a.hinein, s.second) > gleich; });
    };
    std::vector<bool> ersetzt(koerper.size());
    for (const Anlage& a : anlagen)
      if (neu_gefuellt(a)) ersetzt[koerper[a.element]] = true;
    for (const Anlage& a : anlagen) bleibt_leer |= ersetzt[koerper[a.element]] && !neu_gefuellt(a);
    for (const Anlage& a : anlagen) spaetere.emplace(a.flaeche, a.hinein);
    geltende.push_back(teilstueck(netz, [&](int e) { return !ersetzt[koerper[e]]; }));
  }
  if (bleibt_leer && !bestaetigen("eine Vernetzung ersetzt eine fruehere, fuer die noch weitere Elemente ausgewaehlt waren. Was "
                                  "nur die fruehere ausfuellt, bleibt leer. Trotzdem speichern?"))
    return false;
  if (!haben_platz(geltende)) return false;
  preposteintraege_loeschen(schluessel);
  for (Zuwachs& netz : std::views::reverse(geltende))
    if (!ist_leer(netz)) zuwachs_merken(schluessel, std::move(netz));
  return true;
}

}  // namespace

// A block that was filled without its cavity is full there. So is a skin whose body was saved.
bool haben_platz(std::span<const Zuwachs> netze) {
  return !koerper_stehen_ineinander(netze) ||
         bestaetigen("wo die neuen Volumenelemente hinkommen, stehen schon andere. Trotzdem speichern?");
}

bool fuellung_eintragen(int schluessel, const std::vector<int>& auswahl, Zuwachs neu) {
  const int vorher = ablehnungen();
  journal_eintragen(-schluessel - 1, geordnet(auswahl));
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
  const std::vector<int> auswahl = wartende_auswahl(schluessel, wahl);
  const int vorher = prepost_anzahl();
  if (!auswahl.empty() && !fuellen(auswahl)) return 0;
  if (auswahl.empty()) {  // what else lies on the fillings: a click too many, marks of an attempt
    for (const int key : {schluessel + 1, schluessel + 2}) preposteintraege_loeschen(key);
    teile_zuruecknehmen();
    if (prepost_anzahl() < vorher && !auswahl_gilt()) return 0;
  }
  return spaetere_gelten(schluessel) ? zuwachs_uebernehmen(wahl) : 0;
}

}  // namespace korvex
