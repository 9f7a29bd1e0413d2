/*
 * Turns the results of the modal analyses into framed headings and columns of fixed width, for the
 * console and the run log. Finished texts go through one helper that writes to both, so a block
 * may be longer in the log than on the screen. The largest displacements are gathered beforehand
 * by repeated comparison, one direction at a time, and printed with their nodes.
 */
#include "analysis/modalprotokoll.h"

#include <cmath>
#include <cstdio>
#include <string>

#include "model/protokoll.h"

namespace korvex {

namespace {

const std::string sterne = " " + std::string(71, '*') + "\n";

void ausgeben(const std::string& konsole, const std::string& log) {
  // With prepost() set neither of the two gets anything; the calls of infomeldung_ausgeben don't
  // pass through here.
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

void Groesstwerte::vergleichen(std::size_t richtung, double x, int knotennummer) {
  // Magnitudes are compared, but the sign is kept: after 0.002 at node 4, -0.003 at node 9 takes
  // over, and a later 0.003 changes nothing. A displacement of 0 never gets in, so node 0 means no
  // movement.
  if (std::abs(x) <= std::abs(wert[richtung])) return;
  wert[richtung] = x;
  knoten[richtung] = knotennummer;
}

void modalabschnitt_protokollieren(const char* titel) {
  const std::string text = "\n" + sterne + " **** " + titel + "\n" + sterne;
  ausgeben(text, text);
}

void modalantwort_protokollieren(const char* was, double bei, const Groesstwerte& groesste) {
  const auto& [w, k] = groesste;
  const std::string text = "\n" + sterne + sterne + formatiert("\n %s: %.3e\n\n", was, bei) +
                           " Struktur      dx_max     dy_max     dz_max\n " + std::string(71, '-') + "\n" +
                           formatiert(" Maximalwert: %10.2e %10.2e %10.2e\n", w[0], w[1], w[2]) +
                           formatiert(" Knoten:      %10i %10i %10i\n\n", k[0], k[1], k[2]);
  ausgeben(text, text);
}

void eigenwerte_protokollieren(const Eigenformen& formen) {
  const std::string anzahl =
      formatiert(" **** %i Eigenwerte und Eigenvektoren berechnet\n", static_cast<int>(formen.werte.size()));
  infomeldung_ausgeben(anzahl);
  // Both texts start alike; the generalised masses and the two tables go to the log alone.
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
  // Two blanks and 91 dashes are as wide as a row: 17 characters of label and 76 for six values.
  log += tabelle(formen, "\n Participation Faktor\n\n", &Eigenform::partizipation) +
         tabelle(formen, "\n Effektive Massen\n\n", &Eigenform::effektive_masse) + "  " + std::string(91, '-') +
         "\n          Summe: " + sechs_werte(summe);
  ausgeben(konsole, log);
}

}  // namespace korvex
