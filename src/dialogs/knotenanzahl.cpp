// How many nodes the last pick holds.
//
//   journal   {15120, n, nodes}
#include <string>

#include "graphics/eintragsformen.h"
#include "toolkit/eingabe.h"
#include "viewer/dialog.h"

namespace korvex {

namespace {

constexpr int schluessel = 15120, alle_arten = 255;
constexpr Text anzahl = "EY_KnotenanzahlAnzahl";

constexpr Dialogmodus modi[] = {
    {.schluessel = schluessel, .menue = "MI_KnotenInfoAnzahl", .titel = "Knotenanzahl bestimmen", .knotenmodi = alle_arten}};
// The preview is tied to the key that auswerten writes, so the picked nodes and their count are
// drawn from the journal entry itself.
constexpr Vorschau vorschauen[] = {
    {.key = schluessel, .farbe = INFO_GEWAEHLT, .liste = knoten_zeigen, .bildzusatz = knotenanzahl_zeichnen}};
constexpr Dialogteil teile[] = {
    {"CO_KnotenanzahlAnzahl", "", 0, 0, 215, 50},
    {"LB_KnotenanzahlAnzahl", "CO_KnotenanzahlAnzahl", 10, 0, 204, 20, "Knotenanzahl:"},
    {anzahl, "CO_KnotenanzahlAnzahl", 90, 25, 124, 20, "", "", 0, NUR_LESEN},
    {"CO_Knotenanzahl_Knotenauswahl", "", 0, 0, 215, 165},
};

// The count is the size of the shown entry, so picking three nodes gives "3". A size of zero
// empties the field instead of showing "0". The text parameter is ignored; it is there to fit
// .oeffnen, and its default lets auswerten call the function too.
bool anzeigen(Text = {}) {
  const std::size_t knoten = gezeigter_eintrag(schluessel).size();
  kwEntry_Text_setzen(anzahl, knoten ? std::to_string(knoten) : "");
  kwEntry_Update(anzahl);
  return true;
}

// A new pick replaces the entry instead of adding one, so the field tells the last pick and not a
// sum.
int auswerten(int ereignis) {
  if (ereignis == AUSWAHL || ereignis == EINGABE)
    journal_ersetzen(schluessel, knoten_uebernehmen());
  else if (ereignis == RUECKGAENGIG)
    ersetzten_eintrag_zurueckholen();
  else
    return -1;
  // anzeigen returns true, so this is 1 - 1 = 0 for a handled event, against -1 for the others.
  return anzeigen() - 1;
}

}  // namespace

extern const Dialog dialog_knotenanzahl = {.name = "Knotenanzahl",
                                           .auswerten = auswerten,
                                           .oeffnen = anzeigen,
                                           .modi = modi,
                                           .teile = teile,
                                           .merkmale = MIT_ZWISCHENKNOTEN,
                                           .sprache = knoten_sprache,
                                           .vorschauen = vorschauen,
                                           .hilfe = "knoten/KnotenInfoAnzahl"};

}  // namespace korvex
