#include "results/innere_kraefte.h"

#include <algorithm>
#include <cstdlib>
#include <string>

#include "elements/balken.h"
#include "elements/materialwerte.h"
#include "elements/stab.h"
#include "formats/ergebnisgroessen.h"
#include "formats/ergebnisverzeichnis.h"
#include "model/anforderung.h"
#include "model/arbeitsfelder.h"
#include "model/einstellungen.h"
#include "model/element.h"
#include "model/knoten.h"
#include "model/randbedingungsziele.h"
#include "model/topologie.h"
#include "results/ergebnisanzeige.h"

namespace korvex {

namespace {

// The viewer has no node temperatures, so the conditions tell them: of each node the first that names it.
double innere_kraefte_temperatur(const int* knoten) {
  if (!temperatur_definiert()) return 0;
  double summe = 0;
  bool gefunden[2] = {};
  for (int i = 1; i <= randbedingungen_anzahl() && !(gefunden[0] && gefunden[1]); ++i) {
    const int* b = randbedingungen_lesen(i);
    if (b[RW_TYP] != R_TEMPERATUR) continue;
    const std::span<const int> ziele = zielknoten(b);
    for (int k = 0; k < 2; ++k) {
      if (gefunden[k] || std::find(ziele.begin(), ziele.end(), knoten[k + 1]) == ziele.end()) continue;
      gefunden[k] = true;
      summe += 0.5 * static_cast<double>(integer2float(b[RW_WERT]));
    }
  }
  return summe;
}

const int* gezeigten_block_bestimmen() {
  const int i = ersten_suchen(ergebnis_anzahl() - 1, [](int i) { return ergebnis_markieren(i, 0) & GEZEIGT; });  // then the path
  return i ? ergebnis_lesen(i) : nullptr;
}

// Six values per node from a block of the shown case; false unless it has both nodes.
bool fallwerte_lesen(int schluessel, const int* knoten, double* ziel) {
  const int letzter = ergebnis_anzahl() - 1, *gezeigter = gezeigten_block_bestimmen();
  const std::string pfad(gezeigter ? packtext(ergebnis_lesen(letzter + 1) + 1) : "");
  bool gefunden[2] = {};
  for (int i = 1; i <= letzter && gezeigter; ++i) {
    if (ergebnis_lesen(i)[2] != schluessel || ergebnis_lesen(i)[3] != gezeigter[3]) continue;
    for (int k = 0; k < 2; ++k) {
      float werte[6] = {};
      if (gefunden[k] || !knotenergebnisse_lesen(knotennummer_lesen(knoten[k + 1]), ergebnisanfang(i), pfad, werte)) continue;
      std::copy_n(werte, 6, ziel + 6 * k);
      gefunden[k] = true;
    }
  }
  return gefunden[0] && gefunden[1];
}

// As balkenbeschleunigung_lesen, from the conditions at the time of the shown case. False when only the run knew it.
bool fallbeschleunigung_bestimmen(int element, const int* knoten, double* beschleunigung) {
  if (berechnungsart() == BERECHNUNG_EIGENWERTE || berechnungsart() == BERECHNUNG_RANDOM_RESPONSE) return true;
  double bewegung[12] = {};
  const bool bekannt = fallwerte_lesen(EB_BESCHLEUNIGUNG, knoten, bewegung);
  const int* gezeigter = gezeigten_block_bestimmen();
  for (int i = 0; i < 12; ++i) beschleunigung[i] = -bewegung[i];
  for (int i = 1; i <= randbedingungen_anzahl() && gezeigter; ++i) {
    const int* b = randbedingungen_lesen(i);
    if (b[RW_TYP] != R_SCHWERKRAFT || !std::ranges::count(zielelemente(b), element)) continue;
    const float faktor = amplitudenwert_bestimmen(integer2float(gezeigter[5]), b[RW_AMPLITUDE]);
    for (int k = 0; k < 12; ++k)
      if (k % 6 < 3) beschleunigung[k] += static_cast<double>(faktor * integer2float(b[RW_WERT + k % 6]));
  }
  return bekannt || !(stationaer() && inertiarelief_lesen() != 0);
}

}  // namespace

std::string_view innere_kraefte_bestimmen(int modus, int element, float* kraefte) {
  std::fill_n(kraefte, 12, 0.f);
  const int typ = std::abs(elementtyp_lesen(element)), *knoten = elementknoten_lesen(element);
  if (typ != E_STAB && typ != E_BALKEN) return "";
  double verschiebungen[12] = {}, beschleunigung[12] = {}, temperatur;
  if (modus == 1) {
    temperatur = innere_kraefte_temperatur(knoten);
    if (!fallwerte_lesen(EB_VERSCHIEBUNG, knoten, verschiebungen)) return "";
    if (typ == E_BALKEN && !fallbeschleunigung_bestimmen(element, knoten, beschleunigung))
      return "bei Inertia Relief muessen die Ergebnisse auch Beschleunigungen haben (*NODE FILE, A)";
  } else {
    if (typ == E_BALKEN) balkenbeschleunigung_lesen(element, beschleunigung);
    temperatur = stuetzstellentemperatur(1, knoten, 0.5, 0, 0);
    for (int k = 0; k < 2; ++k)
      std::copy_n(knotenberechnungsgroessen(knoten[k + 1]), typ == E_STAB ? 3 : 6, verschiebungen + 6 * k);
  }
  if (typ == E_STAB)
    zugstab_innere_kraefte(element, temperatur, verschiebungen, kraefte);
  else
    balken_innere_kraefte(element, temperatur, verschiebungen, beschleunigung, kraefte);
  return "";
}

}  // namespace korvex
