#include "checks/teilgewicht.h"

#include <algorithm>
#include <array>
#include <map>
#include <set>
#include <string>
#include <vector>

#include "checks/lastpruefung.h"
#include "model/einstellungen.h"
#include "model/element.h"
#include "model/fensterwarnungen.h"
#include "model/property.h"
#include "model/protokoll.h"
#include "model/randbedingungsziele.h"
#include "model/topologie.h"
#include "model/zeitschritte.h"

namespace korvex {

namespace {

enum { OHNE_ANGABE = 0, GEWICHT_NULL = -1 };  // who gives 0 has said what he means

using Kurven = std::set<int>;

// Those of the weights that act together: in a load case not all do.
Kurven wirkende_kurven(float zeit) {
  Kurven kurven;
  for (int i = 1; i <= randbedingungen_anzahl(); ++i)
    if (const int* b = randbedingungen_lesen(i); b[RW_TYP] == R_SCHWERKRAFT)
      if (!lastfaelle_getrennt() || amplitudenwert_bestimmen(zeit, b[RW_AMPLITUDE]) != 0) kurven.insert(b[RW_AMPLITUDE]);
  return kurven;
}

// By element; the same number is the same weight.
std::vector<int> gewichte_bestimmen(const Kurven& kurven) {
  std::vector<int> gewichte(static_cast<std::size_t>(element_anzahl()) + 1);
  std::map<std::array<int, 5>, int> nummern;  // the weight that others gave before, curve, acceleration
  for (int i = 1; i <= randbedingungen_anzahl(); ++i) {
    const int* b = randbedingungen_lesen(i);
    if (b[RW_TYP] != R_SCHWERKRAFT || !kurven.contains(b[RW_AMPLITUDE])) continue;
    const bool wirkt = ist_last(b);
    for (const int e : zielelemente(b)) {
      int& gewicht = gewichte[e];
      const std::array summe = {std::max(gewicht, 0), b[RW_AMPLITUDE], b[RW_WERT], b[RW_WERT + 1], b[RW_WERT + 2]};
      if (wirkt)
        gewicht = nummern.try_emplace(summe, static_cast<int>(nummern.size()) + 1).first->second;
      else if (gewicht == OHNE_ANGABE)
        gewicht = GEWICHT_NULL;
    }
  }
  return gewichte;
}

// For beams it is the only load along them, as snow on some of a roof.
bool ist_teil_eines_koerpers(int element) { return elementgestalt(elementtyp_lesen(element)).dimension >= 2; }

// Elements of one property.
struct Anteil {
  int mit = 0, ohne = 0, alle = 0;
  bool endet = false;  // the weight, between two that touch
};

std::map<int, Anteil> anteile_bestimmen(const std::vector<int>& gewichte) {
  std::map<int, Anteil> anteile;
  for (int e = 1; e <= element_anzahl(); ++e) {
    if (!ist_teil_eines_koerpers(e)) continue;
    Anteil& a = anteile[elementproperty_lesen(e)];
    a.mit += gewichte[e] > 0;
    a.ohne += gewichte[e] == OHNE_ANGABE;
    ++a.alle;
  }
  std::erase_if(anteile, [](const auto& a) { return !a.second.mit || !a.second.ohne; });
  return anteile;
}

// Whether the weight ends at this element. Where its neighbours have another one it depends on the place, as that of a part that
// turns, and may well be 0 on the axis.
bool endet_hier(int element, const std::vector<int>& gewichte, const Knotenelemente& netz) {
  bool endet = false;
  for (const int k : zaehlinhalt(elementknoten_lesen(element)))
    for (const int anderes : netz.am_knoten(k)) {
      if (elementproperty_lesen(anderes) != elementproperty_lesen(element) || !ist_teil_eines_koerpers(anderes)) continue;
      if (gewichte[anderes] > 0 && gewichte[anderes] != gewichte[element]) return false;
      endet |= gewichte[anderes] == OHNE_ANGABE;
    }
  return endet;
}

// Of the properties inside which the weight ends.
std::map<int, Anteil> teilgewichte_bestimmen(const Kurven& kurven) {
  const std::vector<int> gewichte = gewichte_bestimmen(kurven);
  std::map<int, Anteil> anteile = anteile_bestimmen(gewichte);
  if (anteile.empty()) return anteile;
  const Knotenelemente netz = knotenelemente_bestimmen();
  for (int e = 1; e <= element_anzahl(); ++e)
    if (const auto a = anteile.find(elementproperty_lesen(e)); a != anteile.end() && !a->second.endet)
      a->second.endet = gewichte[e] > 0 && ist_teil_eines_koerpers(e) && endet_hier(e, gewichte, netz);
  std::erase_if(anteile, [](const auto& a) { return !a.second.endet; });
  return anteile;
}

}  // namespace

void teilgewicht_melden() {
  if (berechnungsart() == BERECHNUNG_EIGENWERTE || fehler_anzahl()) return;  // modes bear no load
  const Zeitschritte schritte;
  std::set<Kurven> faelle;
  for (long long i = lastfaelle_getrennt() ? schritte.anzahl : 1; i > 0; --i) faelle.insert(wirkende_kurven(schritte.ende(i)));
  std::map<int, Anteil> anteile;
  for (const Kurven& kurven : faelle) anteile.merge(teilgewichte_bestimmen(kurven));
  std::string teile;
  for (const auto& [property, a] : anteile)
    teile += formatiert("\n %i von %i Elementen von > %s <", a.mit, a.alle, propertyname(property));
  if (!teile.empty())
    berechnung_fehler(WARNUNG, std::string(gewicht_nur_auf_teil) + teile + "\n Die Auswahl 'Property' nimmt das ganze Teil");
}

}  // namespace korvex
