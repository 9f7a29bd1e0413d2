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

// Six values per node from the displacements of the shown case; false unless it has both nodes.
bool innere_kraefte_verschiebungen(const int* knoten, double* verschiebungen) {
  const int letzter = ergebnis_anzahl() - 1;  // behind it only the path stands
  const int gezeigter = ersten_suchen(letzter, [](int i) { return ergebnis_markieren(i, 0) & GEZEIGT; });
  const std::string pfad(gezeigter ? packtext(ergebnis_lesen(letzter + 1) + 1) : "");
  bool gefunden[2] = {};
  for (int i = 1; i <= letzter && gezeigter; ++i) {
    if (ergebnis_lesen(i)[2] != EB_VERSCHIEBUNG || ergebnis_lesen(i)[3] != ergebnis_lesen(gezeigter)[3]) continue;
    for (int k = 0; k < 2; ++k) {
      float werte[6] = {};
      if (gefunden[k] || !knotenergebnisse_lesen(knotennummer_lesen(knoten[k + 1]), ergebnisanfang(i), pfad, werte)) continue;
      std::copy_n(werte, 6, verschiebungen + 6 * k);
      gefunden[k] = true;
    }
  }
  return gefunden[0] && gefunden[1];
}

}  // namespace

void innere_kraefte_bestimmen(int modus, int element, float* kraefte) {
  std::fill_n(kraefte, 12, 0.f);
  const int typ = std::abs(elementtyp_lesen(element)), *knoten = elementknoten_lesen(element);
  if (typ != E_STAB && typ != E_BALKEN) return;
  double verschiebungen[12] = {}, temperatur;
  if (modus == 1) {
    temperatur = innere_kraefte_temperatur(knoten);
    if (!innere_kraefte_verschiebungen(knoten, verschiebungen)) return;
  } else {
    temperatur = stuetzstellentemperatur(1, knoten, 0.5, 0, 0);
    for (int k = 0; k < 2; ++k)
      std::copy_n(knotenberechnungsgroessen(knoten[k + 1]), typ == E_STAB ? 3 : 6, verschiebungen + 6 * k);
  }
  (typ == E_STAB ? zugstab_innere_kraefte : balken_innere_kraefte)(element, temperatur, verschiebungen, kraefte);
}

}  // namespace korvex
