// The frame on which every dialog is built: a dialog is one table and one function.
//
//   constexpr Dialogmodus modi[] = {{.schluessel = 34100, .menue = "MI_ElementLoeschen", .titel = "Elemente loeschen",
//                                    .speichern = "Elemente loeschen", .elementmodi = 511, .elementfilter = 0x61FF}};
//   constexpr Dialogteil teile[] = {{"CO_Elementloeschen_OkAbbrechen", "", 0, 0, 215, 40},
//                                   {"CO_Elementloeschen_Elementauswahl", "", 0, 0, 215, 210}};
//   constexpr Vorschau vorschauen[] = {{.key = 34100, .farbe = INFO_WEG, .liste = elemente_zeigen}};
//   int auswerten(int ereignis) { ... }    // a pick goes into the journal, OK changes the model
//   extern const Dialog dialog_elementloeschen = {.name = "Elementloeschen",
//                                                 .auswerten = auswerten,
//                                                 .modi = modi,
//                                                 .teile = teile,
//                                                 .vorschauen = vorschauen,
//                                                 .hilfe = "elemente/ElementeLoeschen"};
//
// and the line DIALOG(elementloeschen) in bausteine.inc. The frame does the rest: it builds the widgets, opens the dialog
// from its menu item in place of the tree, docks the panels whose slots the dialog has (CO_<name> itself and CO_<name>Titel are
// always there, CO_<name>_OkAbbrechen, _Knotenauswahl, _Elementauswahl, _NurUndo), hands it every event while its key is the
// current one, and leaves no mark, no journal and no outline behind.
#pragma once

#include <initializer_list>
#include <span>
#include <string>
#include <vector>

#include "editing/zuwachs.h"
#include "graphics/eintragsbilder.h"
#include "model/vektor.h"
#include "viewer/sprache.h"

namespace korvex {

// 11 to 51 belong to own controls.
enum Ereignis { AUSWAHL = 1, EINGABE = 2, TAKT = 3, GEAENDERT = 4, OK = 101, ABBRUCH = 102, RUECKGAENGIG = 103 };

// A widget. Its kind follows from the prefix of its name: CO_ container, LB_ label, EY_ entry, CX_ combo box, CI_ item of
// one, CB_ check button, RB_ radio button, BT_ button, SL_ slider, TB_ text box, KW_ canvas.
struct Dialogteil {
  Text name, mutter;  // no mother: the dialog itself
  int x = 0, y = 0, breite = 0, hoehe = 0;
  Text text = {}, tooltip = {};  // German; translated when they are shown
  int typ = 0;                   // of an entry what may be typed, of a button its look
  unsigned merkmale = 0;         // Teilmerkmal
  Text bild = {};                // of a button without a text; else the picture that has its name
};
enum Teilmerkmal {
  VERBORGEN = 1,
  ANGEKREUZT = 2,
  GERAHMT = 4,
  NUR_LESEN = 8,    // an entry that only shows something
  GILT_BEI_OK = 16  // read when the picks are saved: it belongs to none of them
};

// One use of the dialog. Rows that share a menu item open in the use that was chosen last; they may share their key too.
struct Dialogmodus {
  int schluessel = 0;
  Text menue = {}, auswahl = {};    // opened by this menu item, or chosen by this text of the mode box or this radio button
  Text knopf = {};                  // where uses share a text of the mode box: the radio button that tells them apart
  Text titel = {}, speichern = {};  // of the title bar and of the OK button
  Text zeigen = {};                 // containers that this use shows and the others hide, with blanks between them
  int knotenmodi = 0, elementmodi = 0, elementfilter = 0;  // what the selection panels allow
  Text gemeinsam = {};                                     // uses with the same word make different things of the same picks
  Text hilfe = {};                                         // its page, where it is not that of the dialog
};

// A control, and the event that the dialog gets from it. The mode box and the radio buttons of the uses stand here only
// when the dialog has something to do after the change.
struct Steuerung {
  Text name;
  int ereignis = 0;
  bool vorschau = false;  // the overlays are drawn anew behind it
};

struct Dialog {
  Text name;                                 // "Elementloeschen": CO_Elementloeschen and its slots
  int (*auswerten)(int ereignis) = nullptr;  // 1 the model has changed, 0 only the preview, -1 do the usual
  bool (*oeffnen)(Text objekt) = nullptr;    // fills the fields; false: the dialog stays closed
  std::span<const Dialogmodus> modi = {};
  std::span<const Dialogteil> teile = {};
  std::span<const Steuerung> steuerungen = {};
  Text modusbox = {};
  unsigned merkmale = 0;                      // Dialogmerkmal
  Text (*sprache)(Text) = element_sprache;    // the table of its texts
  std::span<const Vorschau> vorschauen = {};  // how its entries in the journal are drawn until OK
  Text hilfe = {};                            // the page behind the help button, see viewer/hilfe.h
};
enum Dialogmerkmal {
  ERGEBNIS_AUS = 1,         // a shown result goes off when the dialog opens
  ALLES_MIT_MPC = 2,        // "A" and "S" pick constraints too
  NUMMERN_BEHALTEN = 4,     // typed numbers stay in their entry
  SEITEN_WAEHLEN = 8,       // loop and edge angle pick sides: the mark of an element holds their bits
  NUR_ANSICHT = 16,         // OK changes no element: faces and journal are left to the dialog
  MIT_ZWISCHENKNOTEN = 32,  // areas of nodes have their mid-side nodes: a condition or coupling leaves none out
  EINGABEN_VERFOLGEN = 64,  // GEAENDERT comes with each letter that is typed into its entries
  AUSWAHL_HAT_WERTE = 128   // a pick keeps what the dialog showed: OK asks when it shows something else by now
};

// What the functions of a dialog use.
std::vector<int> knoten_uebernehmen();                         // what was picked, ascending; the marks are cleared
std::vector<int> elemente_uebernehmen();                       // elements, then constraints as negative numbers
void zahl_zeigen(Text entry, float wert);                      // reads back bit for bit
int zahlen_lesen(Text entry, std::span<float> werte);          // how many; -1 = unreadable. A comma is a point
int nummern_lesen(Text entry, std::span<int> nummern);         // likewise, for numbers of nodes and elements
int anzahl_lesen(Text entry, Text grund);                      // from 1 to 10000; otherwise refused for this reason, and 0
bool werte_lesen(Text entry, std::span<float> werte);          // missing ones are 0; false: unreadable, and said so
void zahlen_zeigen(Text entry, std::span<const float> werte);  // as they are typed: with blanks between them
void zahlen_wie_getippt_zeigen(Text entry, std::span<const float> werte);  // 210000 and 7.85e-9. They read back likewise
std::string kurze_zahl(float wert, int ziffern);                           // -0.00673, 1.25e-5: as short as so many digits go
void tabelle_zeigen(Text box, std::size_t spalten, std::span<const float> werte);  // row by row, in a text box
// Likewise, as werte_lesen. Empty rows are left out; in others the last ones may be missing, as many as are dispensable.
bool tabelle_lesen(Text box, std::size_t spalten, std::vector<float>& werte, std::size_t entbehrlich = 0);
// Whatever was typed, as the nearest number from `kleinste` to `groesste`; what can't be read is `vorgabe`.
int ganzzahl_lesen(Text entry, int vorgabe, int kleinste, int groesste);
std::vector<int> journal_lesen(int schluessel);                      // the values of all entries with this key, in their order
void journal_eintragen(int schluessel, std::span<const int> werte);  // one entry; none without values
// One was changed since the dialog opened, or the last pick or OK went through; or since so many picks before.
bool beruehrt(std::initializer_list<Text> teile, int auswahlen_davor = 0);
// Whether the last pick was made with what is to be seen now, or the user wants it as it is. The frame asks before each OK.
bool auswahl_gilt();

// For dialogs that show one pick at a time: the entry before it is hidden by the sign of its key, and Undo brings it back.
void journal_ersetzen(int schluessel, std::span<const int> werte);
void ersetzten_eintrag_zurueckholen();
std::span<const int> gezeigter_eintrag(int schluessel);  // the values of the last entry; empty when it has another key

// The last entry, and the lines of a text box that told of it.
void eintrag_mit_zeilen_loeschen(Text textbox, int zeilen);

int ablehnen(Text text);  // one message in the language of the dialog; returns 0
int ablehnungen();        // how many there were so far: whether a call has refused something
void modell_geaendert();  // journal empty, display faces rebuilt, the panel's types renewed; after an OK the frame calls it

// Of dialogs that make nodes, elements or couplings: a pick becomes the piece of mesh that OK will append (editing/zuwachs.h),
// and that is drawn without a row. It is refused with a message when solids would be twisted, a formula has no value or another
// entry uses the name of the new property for another kind.
int zuwachs_eintragen(int schluessel, Zuwachs neu);  // returns 0
int zuwachs_uebernehmen();                           // what OK does; returns 1

// For menus, panels and code that opens or drives a dialog.
void dialog_anlegen(const Dialog& dialog);  // its widgets, hidden, and the rows of its controls
void dialoge_leeren();
std::vector<std::string> teilestand();                  // what the user sees in each row of the open dialog's table
void teile_merken();                                    // what beruehrt() compares with, from now on
void teile_zuruecknehmen();                             // behind Undo: what it compared with before that pick
const Dialog* offener_dialog();                         // the one that has the current key, null = none
bool dialog_oeffnen(int schluessel, Text objekt = {});  // an open one is closed first
void dialog_schliessen();                               // as Cancel does, without asking the dialog
void dialog_anordnen();                                 // a panel has changed its height
bool dialog_hat_offenes();                              // picks or entries wait for its "... speichern"
void steuerung_melden(Text name);                       // a control was used: its event, if the open dialog has one for it
void teil_geaendert(Text name);                         // by the user: GEAENDERT for the dialog that has this row
void dialog_melden(int ereignis);                       // hands the event to the open dialog and draws what follows from it

}  // namespace korvex
