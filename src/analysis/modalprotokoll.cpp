#include "analysis/modalprotokoll.h"

#include <cstdio>
#include <string>

#include "model/protokoll.h"

namespace korvex {

namespace {

const std::string sterne = " " + std::string(71, '*') + "\n";

void ausgeben(const std::string& konsole, const std::string& log) {
  if (prepost()) return;
  std::fputs(konsole.c_str(), stdout);
  protokoll_schreiben(log);
}

std::string sechs_werte(const std::array<double, 6>& w) {
  return formatiert("%11.4e, %11.4e, %11.4e, %11.4e, %11.4e, %11.4e\n", w[0], w[1], w[2], w[3], w[4], w[5]);
}

// One line of six values for each mode.
std::string tabelle(const Eigenformen& formen, const char* titel, std::array<double, 6> Eigenform::*werte) {
  std::string text = titel;
  int nummer = 0;
  for (const Eigenform& form : formen.werte) text += formatiert(" %3i. Eigenwert: ", ++nummer) + sechs_werte(form.*werte);
  return text;
}

}  // namespace

void modalraum_beginn_protokollieren() {
  const std::string text = "\n" + sterne + " **** Start der Berechnung der Eigenwerte und Eigenvektoren\n" + sterne;
  ausgeben(text, text);
}

void eigenwerte_protokollieren(const Eigenformen& formen) {
  const std::string anzahl =
      formatiert(" **** %i Eigenwerte und Eigenvektoren berechnet\n", static_cast<int>(formen.werte.size()));
  infomeldung_ausgeben(anzahl);
  std::string konsole = sterne + anzahl + sterne + "\n", log = konsole;
  int nummer = 0;
  std::array<double, 6> summe{};
  for (const Eigenform& form : formen.werte) {
    const std::string zeile =
        formatiert(" %3i. Eigenwert: Betrag: %11.4e, Frequenz: %11.4e", ++nummer, form.eigenwert, eigenfrequenz(form));
    infomeldung_ausgeben(zeile + "\n");
    konsole += zeile + "\n";
    log += zeile + formatiert(", Generalisierte Masse: %11.4e\n", form.masse);
    for (std::size_t i = 0; i < summe.size(); ++i) summe[i] += form.effektive_masse[i];
  }
  log += tabelle(formen, "\n Participation Faktor\n\n", &Eigenform::partizipation) +
         tabelle(formen, "\n Effektive Massen\n\n", &Eigenform::effektive_masse) + "  " + std::string(91, '-') +
         "\n          Summe: " + sechs_werte(summe);
  ausgeben(konsole, log);
}

}  // namespace korvex
