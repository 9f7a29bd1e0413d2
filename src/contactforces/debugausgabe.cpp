/*
 * Writes contacts to stderr as text and changes nothing in the model: one function lists and sums
 * the loaded places of a single condition, the other goes through the pairs of all conditions with
 * small sliding.
 */
#include "contactforces/debugausgabe.h"

#include <cstdio>
#include <cstdlib>

#include "model/einstellungen.h"
#include "model/knoten.h"
#include "model/laufzustand.h"
#include "model/mpc.h"
#include "model/randbedingung.h"
#include "model/text.h"

namespace korvex {

void kontaktdaten_ausgeben(int bedingung, int iteration) {
  std::string text = "\n PROTOKOLL KONTAKTFELD\n";
  int anzahl = 0;
  double summe = 0;
  for (const Kontaktstelle& s : laufzustand.kontakt.stellen) {
    // Places without force are neither listed nor counted, so a condition that pushes nowhere
    // still prints its heading and a count of 0.
    if (s.satz != bedingung || s.kraft == 0) continue;
    const int* rb = randbedingungen_lesen(bedingung);
    // Pair 0 begins at KONTAKT_PAARE itself. The face may be negative, and only its size is the
    // index.
    text += formatiert(" ZEIGER: %i KNOTEN: %i LAMBDA: %.4f FLAECHE: %i\n", KONTAKT_PAARE + KONTAKT_PAARWORTE * s.paar,
                       knotennummer_lesen(kontaktpaare(bedingung)[s.paar].knoten), s.kraft, rb[std::abs(s.flaeche)]);
    ++anzahl;
    summe += s.kraft;
  }
  text += formatiert(" KONTAKTITERATION: %i ANZAHL DER KONTAKTKNOTEN: %i KONTAKTKRAFT: %.4f\n\n", iteration, anzahl, summe);
  std::fputs(text.c_str(), stderr);
}

void small_kontakt() {
  const bool gekoppelt = berechnungsart() >= BERECHNUNG_EIGENWERTE;  // else the word has the place of the face
  for (int i = 1; i <= randbedingungen_anzahl(); ++i) {
    if (randbedingungstyp_lesen(i) != R_KONTAKT_KLEINES_GLEITEN) continue;
    for (const Kontaktpaar& p : kontaktpaare(i)) {
      // A coupling of 0 means none and is not looked up. Dividing drops the last digit of the
      // entry: 47113 gives node 4711.
      const int kopplung = gekoppelt ? p.flaeche : 0, erster = kopplung ? kopplungen_lesen(kopplung)[2] / 10 : 0;
      std::fputs(
          formatiert(" KNOTEN: %i %i WERT: %.4f KOPPLUNG: %i\n", knotennummer_lesen(p.knoten),
                     erster ? knotennummer_lesen(erster) : 0, integer2float(p.kraft), kopplung ? kopplungstyp_lesen(kopplung) : 0)
              .c_str(),
          stderr);
    }
  }
}

}  // namespace korvex
