#include "analysis/modalanalyse.h"

#include "analysis/eigenwerte.h"
#include "formats/bof_datei.h"
#include "model/protokoll.h"
#include "results/ergebnisausgabe.h"
#include "solver/ldlt.h"

namespace korvex {

namespace {

// The frequency takes the place of the time.
void eigenformen_schreiben(const Eigenformen& formen) {
  for (int m = 0; m < static_cast<int>(formen.werte.size()); ++m) {
    for (int k = 1; k <= grafzeiger_lesen()[0]; ++k)
      for (int i = 0; i < knotenfreiheitsgradanzahl(k); ++i)
        knotenberechnungsgroessen(k)[i] = static_cast<float>(formen.form(m)[ersterknotenfreiheitsgrad(k) + i]);
    zeit_setzen(m + 1, static_cast<float>(eigenfrequenz(formen.werte[static_cast<std::size_t>(m)])));
    ergebnisdatei_schreiben(korvex_ergebnisdatei());
  }
}

}  // namespace

int modalanalyse() {
  if (fehler_anzahl()) return fehler_anzahl();
  ergebnisdatei_initialisieren(1, korvex_ergebnisdatei());
  const Eigenformen formen = eigenwerte_und_eigenvektoren_bestimmen();
  if (!fehler_anzahl()) eigenformen_schreiben(formen);
  ergebnisdatei_schliessen(korvex_ergebnisdatei());
  berechnungsdateien_loeschen();
  return fehler_anzahl();
}

}  // namespace korvex
