/*
 * Fills a combo box with the names of those boundary condition records that are functions, and
 * turns the text shown there back into a record number. Names link both directions, and 0 stands
 * for the translated "keine Funktion". Each filling also starts the shared record of the user's
 * choice afresh.
 */
#include "dialogs/funktionswahl.h"

#include "model/randbedingung.h"
#include "toolkit/auswahlliste.h"
#include "viewer/befehle.h"
#include "viewer/dialog.h"
#include "viewer/teile.h"

namespace korvex {

constexpr Text keine_funktion = "keine Funktion";

Funktionswahl funktionswahl;

void funktionen_eintragen(Text box, int gewaehlt) {
  kwElementtoechter_loeschen(box);
  for (int i = 1; i <= randbedingungen_anzahl(); ++i)
    if (ist_funktion(i)) boxzeile_anlegen(box, amplitudenname(i));
  boxzeile_anlegen(box, physik_sprache(keine_funktion));
  funktion_zeigen(box, gewaehlt);
  funktionswahl = {.box = std::string(box)};
  const Befehl wahl[] = {{box, [](int) {
                            // Set first, so that whatever teil_geaendert sets off finds the choice
                            // marked as the user's.
                            funktionswahl.vom_benutzer = true;
                            teil_geaendert(funktionswahl.box);
                          }}};
  befehle_eintragen(wahl);
}

void funktion_zeigen(Text box, int funktion) {
  kwCombobox_Text_setzen(box, funktion ? amplitudenname(funktion) : physik_sprache(keine_funktion));
}

int funktion_lesen(Text box) {
  const std::string text = text_lesen(box);
  return text == physik_sprache(keine_funktion) ? 0 : funktionsnummer_bestimmen(text);
}

}  // namespace korvex
