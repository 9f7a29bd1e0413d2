#include "results/innere_kraefte.h"

#include <algorithm>
#include <cstdlib>
#include <string>

#include "elements/balken.h"
#include "elements/materialwerte.h"
#include "elements/stab.h"
#include "formats/bof_datei.h"
#include "formats/ergebnisverzeichnis.h"
#include "model/anforderung.h"
#include "model/arbeitsfelder.h"
#include "model/einstellungen.h"
#include "model/element.h"
#include "model/knoten.h"
#include "model/randbedingungsziele.h"
#include "model/topologie.h"

namespace korvex {

namespace {

constexpr int gewaehlt = 1;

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

// Six values per node from the first selected block; false unless it has both nodes.
bool innere_kraefte_verschiebungen(const int* knoten, double* verschiebungen) {
  int i = 1;
  while (i < ergebnis_anzahl() && !(ergebnis_markieren(i, 0) & gewaehlt)) ++i;
  if (i >= ergebnis_anzahl() || ergebnis_lesen(i)[2] != EB_VERSCHIEBUNG) return false;
  const std::string pfad(packtext(ergebnis_lesen(ergebnis_anzahl()) + 1));
  Bofleser leser;
  if (!bof_block_oeffnen(leser, pfad, ergebnisanfang(i)) || leser.block.woerter < 7) return false;
  int gefunden = 0;
  while (const int* zeile = gefunden < 2 ? bof_zeile_lesen(leser) : nullptr)
    for (int k = 0; k < 2; ++k) {
      if (zeile[0] != knotennummer_lesen(knoten[k + 1])) continue;
      for (int d = 0; d < 6; ++d) verschiebungen[6 * k + d] = static_cast<double>(integer2float(zeile[1 + d]));
      ++gefunden;
    }
  return gefunden == 2;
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
