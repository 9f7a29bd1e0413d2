/*
 * Writes the graph of the matrix to a file, and the start of its values to stderr. Both functions
 * only read the shared work fields, where zeiger[0] is the number of nodes and the entries of node
 * k stand from zeiger[k] to zeiger[k + 1] - 1.
 */
#include "solver/debugausgabe.h"

#include <algorithm>
#include <cstdio>

#include "model/arbeitsfelder.h"
#include "model/text.h"
#include "platform/datei.h"

namespace korvex {

void elementgraf_ausgeben(int bits, const char* pfad) {
  const int *zeiger = grafzeiger_lesen(), *feld = graffeld_lesen();
  Ausgabedatei datei;
  if (!zeiger || !feld || !datei_oeffnen(datei, pfad)) return;
  for (int k = 1; k <= zeiger[0]; ++k) {
    datei_schreiben(
        datei,
        formatiert(" KNOTENNUMMER: %i (%i) DIAGONALKNOTEN: %i, FREIHEITSGRADANZAHL: %i, ERSTERFREIHEITSGRAD: %i\n", k,
                   knotennummer_lesen(k), diagonalknoten(k) != 0, knotenfreiheitsgradanzahl(k), ersterknotenfreiheitsgrad(k)));
    // Ends at the first neighbour above k, so the lower ones are complete only if each row of
    // `feld` ascends.
    for (int e = zeiger[k]; e < zeiger[k + 1] && feld[e] <= k; ++e) {
      std::string zeile = formatiert("   GRAFKNOTEN: %i (%i), GRAFFELD: %i", feld[e], knotennummer_lesen(feld[e]), e);
      if ((bits & GRAF_MIT_ADRESSEN) && grafadresse_lesen()) zeile += formatiert(", GRAFADRESSE: %i", grafadresse_lesen()[e]);
      datei_schreiben(datei, zeile + "\n");
    }
  }
  datei_schliessen(datei);
}

void matrix_schreiben() {
  constexpr long long gezeigte_werte = 21;
  const int *zeiger = grafzeiger_lesen(), *feld = graffeld_lesen();
  const long long* adresse = grafadresse_lesen();
  if (!zeiger || !adresse || !Amat_lesen() || zeiger[0] < 1) return;
  std::string text = formatiert(" GRAFZEIGER: %i %i\n", zeiger[1], zeiger[2]);
  for (int e = zeiger[1]; e < zeiger[2]; ++e) {
    text += formatiert(" GRAFFELD: %i %i %i\n", e, feld[e], adresse[e]);
    // adresse[0] is taken as the last index of the values, so the count stops there: with
    // adresse[0] = 30 and adresse[e] = 16 it is 15, with adresse[e] = 1 it is 21. Neighbours above
    // node 1 show no values.
    const long long anzahl = feld[e] <= 1 ? std::min(gezeigte_werte, adresse[0] + 1 - adresse[e]) : 0;
    for (long long l = 0; l < anzahl; ++l)
      text += formatiert(" JJ: %i LL: %i GRAFAD: %i FELD: %i AMAT: %.4f G0: %i\n", e, l, adresse[e] + l, feld[e],
                         Amat_lesen()[adresse[e] + l], adresse[0]);
  }
  std::fputs(text.c_str(), stderr);
}

}  // namespace korvex
