/*
 * Keeps an entry at the end of the journal for the node or element under the pointer and redraws
 * the view when it changes. The two menu commands set `art`, the only state here, and
 * werte_anzeigen() reads it to decide what to search for. Deletion works from the end of the
 * journal and stops at the first entry with another key.
 */
#include "viewer/wertanzeige.h"

#include <algorithm>
#include <array>

#include "graphics/ansichtsbild.h"
#include "graphics/auswahl.h"
#include "mesh/elementauswahl.h"
#include "model/einstellungen.h"
#include "model/element.h"
#include "model/geometrie.h"
#include "model/knoten.h"
#include "results/ergebnisanzeige.h"
#include "toolkit/menue.h"
#include "viewer/befehle.h"
#include "viewer/dialog.h"

namespace korvex {

namespace {

constexpr int wertanzeige = 901;  // journal: {901, 3, kind, index, value}; a constraint as the negated index
constexpr int ohne_wert = -1;
constexpr int alle_elemente = 0x61FF;  // and the constraints RBE2 and RBE3

// Also written to the journal as the kind, so whoever reads the entry depends on these numbers.
enum Art { KEINE = 0, KNOTENWERTE = 1, ELEMENTWERTE = 2 };
int art = KEINE;

// Node and element values stand in the same words whatever is shown: only those of the shown kind mean something.
int wert_lesen(int index) {
  // A constraint has a negative index, which must not reach the result functions.
  const bool elementwerte = elementweises_ergebnis(Ergebniskey_lesen()), kopplung = index < 0;
  if (kopplung || !Ergebnis_lesen() || elementwerte != (art == ELEMENTWERTE)) return ohne_wert;
  return f2i(art == KNOTENWERTE ? knotenprepostergebnis(index) : elementprepostergebnis(index));
}

// Skips key and length. The value is compared too, so another result at the same node counts as
// new.
bool steht_schon_da(const std::array<int, 3>& anzeige) {
  const int* letzter = prepost_anzahl() ? prepost_lesen(prepost_anzahl()) : nullptr;
  return letzter && letzter[0] == wertanzeige && std::equal(anzeige.begin(), anzeige.end(), letzter + 2);
}

bool anzeige_loeschen() {
  const int vorher = prepost_anzahl();
  while (prepost_anzahl() && prepostkey(prepost_anzahl()) == wertanzeige) letzter_preposteintrag_loeschen();
  return prepost_anzahl() < vorher;
}

// Choosing the active kind again switches the display off.
void art_umschalten(int neue) {
  art = art == neue ? KEINE : neue;
  kwMenuItem_Pixmap_setzen("MI_ZeichenflaecheKnotenwerte", art == KNOTENWERTE ? "Haken" : "", 2, 3);
  kwMenuItem_Pixmap_setzen("MI_ZeichenflaecheElementwerte", art == ELEMENTWERTE ? "Haken" : "", 2, 3);
  if (anzeige_loeschen()) viewer_zeichnen(0);
}

constexpr Befehl tabelle[] = {
    {"MI_ZeichenflaecheKnotenwerte", art_umschalten, KNOTENWERTE},
    {"MI_ZeichenflaecheElementwerte", art_umschalten, ELEMENTWERTE},
};

}  // namespace

// Without extern a constant would be local to this translation unit.
extern const std::span<const Befehl> befehle_wertanzeige = tabelle;

void werte_anzeigen(int x, int y) {
  if (art == KEINE || Drehen_lesen() || Ausschnitt_lesen()) return;
  const int index = art == KNOTENWERTE ? knotennummer_bestimmen(x, y) : elementnummer_bestimmen(x, y, alle_elemente).teil;
  const std::array<int, 3> anzeige = {art, index, index ? wert_lesen(index) : ohne_wert};
  // Spares the redraw while the pointer moves on the same element.
  if (index && steht_schon_da(anzeige)) return;
  const bool war_da = anzeige_loeschen();
  if (index) journal_eintragen(wertanzeige, anzeige);
  // Index 0 means that nothing was hit: leaving a node redraws once to remove its label, and
  // further moves over empty space do nothing.
  if (index || war_da) viewer_zeichnen(0);
}

}  // namespace korvex
