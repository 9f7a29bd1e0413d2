#include "checks/waermepruefung.h"

#include <algorithm>
#include <array>
#include <numeric>
#include <set>
#include <string>
#include <vector>

#include "checks/lastpruefung.h"
#include "checks/materialpruefung.h"
#include "elements/waerme.h"
#include "mesh/netzrand.h"
#include "model/anforderung.h"
#include "model/einstellungen.h"
#include "model/element.h"
#include "model/fensterwarnungen.h"
#include "model/knoten.h"
#include "model/kopplungssatz.h"
#include "model/laufzustand.h"
#include "model/material.h"
#include "model/property.h"
#include "model/protokoll.h"
#include "model/randbedingungsziele.h"
#include "model/speicher.h"
#include "model/topologie.h"

namespace korvex {

namespace {

std::vector<bool> erwaermte_knoten() {
  std::vector<bool> warm(static_cast<std::size_t>(knoten_anzahl()) + 1);
  for (int i = 1; i <= randbedingungen_anzahl(); ++i)
    if (erwaermt(i))
      for (const int k : zielknoten(randbedingungen_lesen(i))) warm[k] = true;
  return warm;
}

// Without one every temperature would be a solution. Modes have none to find.
void vorgabe_pruefen() {
  const auto leitet = [](int p) { return (propertyphysik_lesen(p) & PHYSIK_TEMPERATUR) != 0; };
  const auto vorgegeben = [](int i) {
    return randbedingungstyp_lesen(i) == R_TEMPERATUR && !zielknoten(randbedingungen_lesen(i)).empty();
  };
  if (berechnungsart() < BERECHNUNG_EIGENWERTE && stationaer() && ersten_suchen(property_anzahl(), leitet) &&
      !ersten_suchen(randbedingungen_anzahl(), vorgegeben))
    berechnung_fehler(FEHLER, " Eine stationaere Waermeleitung braucht mindestens eine vorgegebene Temperatur");
}

// Where heat is computed, every part that it could stretch is meant to have a temperature. Where temperatures are only given, a
// single bolt may be warm on purpose: then those are asked that share a node with it.
void temperaturluecken_pruefen() {
  if (!temperatur_definiert() || berechnungsart() >= BERECHNUNG_EIGENWERTE) return;
  std::vector<bool> bekannt = haengende_knoten(), warm = erwaermte_knoten(), dehnt_sich(property_anzahl() + 1);
  for (int i = 1; i <= randbedingungen_anzahl(); ++i)
    if (randbedingungstyp_lesen(i) == R_TEMPERATUR)
      for (const int k : zielknoten(randbedingungen_lesen(i))) bekannt[k] = true;
  for (int k = 1; k <= knoten_anzahl(); ++k)
    if (temperaturknoten(k)) bekannt[k] = warm[k] = true;
  for (int p = 1; p <= property_anzahl(); ++p)
    dehnt_sich[p] = !(propertyphysik_lesen(p) & (PHYSIK_TEMPERATUR | PHYSIK_FLUID)) &&
                    std::ranges::any_of(materialien_der_property(p),
                                        [](int m) { return m > 0 && materialwerte_lesen(m, MATERIAL_AUSDEHNUNG); });
  const bool leitet = ersten_suchen(knoten_anzahl(), temperaturknoten) != 0;
  std::set<int> kalte;
  for (int e = 1; e <= element_anzahl(); ++e) {
    const std::span<const int> knoten = zaehlinhalt(elementknoten_lesen(e));
    if (dehnt_sich[elementproperty_lesen(e)] && (leitet || std::ranges::any_of(knoten, [&](int k) { return warm[k]; })))
      std::ranges::copy_if(knoten, std::inserter(kalte, kalte.end()), [&](int k) { return !bekannt[k]; });
  }
  if (!kalte.empty())
    berechnung_fehler(WARNUNG,
                      std::string(knoten_ohne_temperatur) + erster_von(kalte) + ". Waermeleitung berechnet *SECTION PHYSICS");
}

// Its thermal stresses are all missing. Who wants that says *EXPANSION with 0.
void waermeausdehnung_pruefen() {
  if (!temperatur_definiert() || berechnungsart() >= BERECHNUNG_EIGENWERTE) return;
  const std::vector<bool> warm = erwaermte_knoten();
  std::vector<bool> starr(static_cast<std::size_t>(material_anzahl()) + 1);
  for (int e = 1; e <= element_anzahl(); ++e) {
    const int property = elementproperty_lesen(e);
    if (propertyphysik_lesen(property) != PHYSIK_STRUKTUR) continue;
    if (std::ranges::none_of(zaehlinhalt(elementknoten_lesen(e)), [&](int k) { return warm[k]; })) continue;
    for (const int m : materialien_der_property(property))
      if (m > 0 && !materialwerte_lesen(m, MATERIAL_AUSDEHNUNG)) starr[m] = true;
  }
  std::string namen;
  for (int m = 1; m <= material_anzahl(); ++m)
    if (starr[m]) namen += "\n " + std::string(materialname(m));
  if (!namen.empty()) berechnung_fehler(WARNUNG, std::string(material_ohne_ausdehnung) + namen);
}

// By property: in which of its directions heat goes, a bit for each. A solver can't tell from none what conducts so much worse
// than the best.
std::vector<int> waermerichtungen() {
  constexpr double nichts = 1e-10;
  std::vector<std::array<double, 3>> leitung(static_cast<std::size_t>(property_anzahl()) + 1);
  double beste = 0;
  for (int p = 1; p <= property_anzahl(); ++p)
    for (const int m : materialien_der_property(p)) {
      double k[3] = {};
      if (propertyphysik_lesen(p) & PHYSIK_TEMPERATUR) hoechste_waermeleitfaehigkeit(m, k);
      for (std::size_t i = 0; i < 3; ++i) leitung[p][i] = std::max(leitung[p][i], k[i]), beste = std::max(beste, k[i]);
    }
  std::vector<int> richtungen(leitung.size());
  for (int p = 1; p <= property_anzahl(); ++p) {
    const bool stroemt = (propertyphysik_lesen(p) & PHYSIK_FLUID) != 0;
    for (std::size_t i = 0; i < 3 && propertyphysik_lesen(p) & PHYSIK_TEMPERATUR; ++i)
      richtungen[p] |= (stroemt || leitung[p][i] > nichts * beste) << i;
  }
  return richtungen;
}

}  // namespace

void waerme_pruefen() {
  vorgabe_pruefen();
  temperaturluecken_pruefen();
  waermeausdehnung_pruefen();
}

// Parts that only touch conduct nothing to each other. One without a temperature of its own would stay at 0, or over time at what
// another run has left it.
void kalte_teile_melden() {
  const bool beginnt_kalt = berechnungsart() == BERECHNUNG_DYNAMISCH && !neustartanforderung();
  if (fehler_anzahl() || !(berechnungsart() == BERECHNUNG_STATISCH || beginnt_kalt) ||
      !ersten_suchen(knoten_anzahl(), temperaturknoten))
    return;
  std::vector<int> teile(static_cast<std::size_t>(knoten_anzahl()) + 1);
  std::iota(teile.begin(), teile.end(), 0);
  const auto verbinden = [&](int a, int b) { teile[wurzel(teile, a)] = wurzel(teile, b); };
  const std::vector<int> richtungen = waermerichtungen();
  for (int e = 1; e <= element_anzahl(); ++e)
    if (const std::span<const int> knoten = zaehlinhalt(elementknoten_lesen(e)); richtungen[elementproperty_lesen(e)] > 0)
      for (const int k : knoten) verbinden(knoten[0], k);
  for (int i = 1; i <= kopplungs_anzahl(); ++i) {
    const int* kopplung = kopplungen_lesen(i);
    const int fuehrend = kopplung[2] / 10;
    if (!temperaturknoten(fuehrend) || kopplung[2] % 10 != knotenfreiheitsgradanzahl(fuehrend)) continue;
    for (const Kopplungsterm& t : kopplungsterme(kopplung)) verbinden(fuehrend, t.knoten());
  }

  std::vector<char> warm(teile.size());
  for (int i = 1; i <= randbedingungen_anzahl(); ++i)
    if (randbedingungstyp_lesen(i) == R_TEMPERATUR)
      for (const int k : zielknoten(randbedingungen_lesen(i))) warm[wurzel(teile, k)] = 1;
  for (int k = 1; k <= knoten_anzahl(); ++k) warm[k] = warm[wurzel(teile, k)];
  int kalt = 0;  // the first one of the deck: the run has its own order
  for (int k = 1; k <= knoten_anzahl(); ++k)
    if (temperaturknoten(k) && !warm[k] && (!kalt || knotennummer_lesen(k) < knotennummer_lesen(kalt))) kalt = k;
  if (kalt)
    berechnung_fehler(
        WARNUNG,
        std::string(teil_ohne_waerme) +
            formatiert("\n zuerst am Knoten > %i <. Wo sich Flaechen nur beruehren, leiten sie nicht: geklebt leiten sie",
                       knotennummer_lesen(kalt)));
  for (int e = 1; e <= element_anzahl(); ++e) {  // where heat goes along layers alone, nothing may heat some of them
    const int alle = (1 << elementgestalt(elementtyp_lesen(e)).dimension) - 1, r = richtungen[elementproperty_lesen(e)] & alle;
    for (const int k : zaehlinhalt(elementknoten_lesen(e)))
      if (r != 0 && r != alle) warm[k] = 0;
  }
  laufzustand.erwaermt = std::move(warm);
}

}  // namespace korvex
