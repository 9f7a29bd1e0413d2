/*
 * Maps condition records to the attributes of nodes and elements and loads a chosen one into the
 * display values. An attribute's key is its group's base plus its place in the table, so the same
 * number serves as record type and as result key.
 */
#include "results/attribute.h"

#include <iterator>
#include <limits>

#include "formats/bof_datei.h"
#include "model/einstellungen.h"
#include "model/element.h"
#include "model/knoten.h"
#include "model/randbedingung.h"

namespace korvex {

static_assert(EB_KNOTENATTRIBUT == static_cast<int>(R_KNOTENATTRIBUT) &&
              EB_ELEMENTATTRIBUT == static_cast<int>(R_ELEMENTATTRIBUT));

int attributnummer(int schluessel) {
  for (const int art : {EB_KNOTENATTRIBUT, EB_ELEMENTATTRIBUT})
    if (schluessel > art && schluessel <= art + static_cast<int>(std::size(attribute))) return schluessel - art;
  return 0;
}

int vorhandene_attribute(int art) {
  int bits = 0;
  for (int i = 1; i <= randbedingungen_anzahl(); ++i) {
    const int nummer = attributnummer(randbedingungstyp_lesen(i));
    // The number alone would also match the other group's records; comparing the full type keeps
    // them out. The third attribute sets bit 2, value 4.
    if (nummer && randbedingungstyp_lesen(i) == art + nummer) bits |= 1 << (nummer - 1);
  }
  return bits;
}

void attribut_einlesen(int schluessel) {
  const bool an_knoten = schluessel < EB_ELEMENTATTRIBUT;
  const auto anzeige = an_knoten ? knotenprepostergebnis : elementprepostergebnis;
  const int anzahl = an_knoten ? knoten_anzahl() : element_anzahl();
  for (int i = 1; i <= anzahl; ++i) *anzeige(i) = std::numeric_limits<float>::quiet_NaN();
  for (int r = 1; r <= randbedingungen_anzahl(); ++r) {
    const int* satz = randbedingungen_lesen(r);
    if (satz[RW_TYP] != schluessel) continue;
    // Pairs of index and value start at word 2.
    for (int i = 2; i < satz[0]; i += 2)
      if (satz[i] >= 1 && satz[i] <= anzahl) *anzeige(satz[i]) = i2f(satz + i + 1);
  }
  Ergebniskey_schreiben(schluessel);
  Ergebniskomponente_schreiben(0);
}

}  // namespace korvex
