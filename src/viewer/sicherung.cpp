/*
 * Runs the backup dialog and the saving that follows from it. The radio buttons show or hide the
 * entries for file and interval; the ABBRUCH event checks them and leaves the result in
 * zeitspanne. viewer_sicherung_speichern compares that interval with the time passed since letzte
 * and saves when it has run out, while viewer_letzte_sicherung asks just whether the backup is on
 * and something is unsaved.
 */
#include "viewer/sicherung.h"

#include <string>

#include "model/text.h"
#include "platform/uhr.h"
#include "toolkit/button.h"
#include "toolkit/container.h"
#include "toolkit/eingabe.h"
#include "toolkit/tastenfilter.h"
#include "viewer/dateien.h"
#include "viewer/dialog.h"
#include "viewer/rueckfragen.h"

namespace korvex {

namespace {

enum { GEWAEHLT_WURDE = 11, DATEI = 21 };

constexpr Text an = "RB_SicherungAktivieren", aus = "RB_SicherungDeaktivieren", zeit = "EY_SicherungZeit",
               name = "BT_SicherungDateiname";

constexpr Dialogmodus modi[] = {{.schluessel = 110001, .menue = "MI_Sicherung", .titel = "Sicherungsdatei"}};
constexpr Dialogteil teile[] = {
    {"CO_SicherungAktivieren", "", 0, 0, 215, 50},
    {aus, "CO_SicherungAktivieren", 10, 0, 204, 20, "keine Sicherung", "", 0, ANGEKREUZT},
    {an, "CO_SicherungAktivieren", 10, 25, 204, 20, "Sicherung aktivieren"},
    {"CO_SicherungDatei", "", 0, 0, 215, 100},
    {"LB_SicherungDateiname", "CO_SicherungDatei", 30, 0, 150, 20, "Sicherungsdatei:"},
    {name, "CO_SicherungDatei", 30, 20, 184, 20, "waehlen", "", BUTTON_WEISS},
    {"LB_SicherungZeit", "CO_SicherungDatei", 30, 50, 150, 20, "Zeitspanne:"},
    {zeit, "CO_SicherungDatei", 90, 75, 124, 20, "",
     "in der angegebenen Zeitspanne in Sekunden wird die Geometrie in der kvx-Sicherungsdatei gespeichert", EINGABE_NUMMER},
};
constexpr Steuerung steuerungen[] = {{aus, GEWAEHLT_WURDE}, {an, GEWAEHLT_WURDE}, {name, DATEI}};

int zeitspanne = 0;  // seconds; 0 = no backup
double letzte = uhr_sekunden();

// The file's name without its folder: a path would not fit.
void name_zeigen() {
  const std::string pfad = korvex_geometriedatei();
  // Without a '/' rfind gives npos, and npos + 1 is 0: the whole name is shown.
  kwButton_Text_setzen(name, pfad.substr(pfad.rfind('/') + 1));
}

// The backup is the model's own file: its name becomes that of the model.
std::string sicherungsdatei() {
  const std::string pfad = korvexdateiname(korvex_geometriedatei());
  // A model for which korvexdateiname finds no name becomes KORVEX.kvx.
  record_setzen(korvex_geometriedatei(), pfad.empty() ? "KORVEX.kvx" : pfad);
  return korvex_geometriedatei();
}

void anordnen() {
  const bool aktiv = kwRadiobutton_Markierung_lesen(an);
  kwContainer_Sichtbarkeit_setzen("CO_SicherungDatei", aktiv);
  if (aktiv) {
    sicherungsdatei();
    name_zeigen();
    // An interval of 0 isn't written, so the entry keeps what stands in it.
    if (zeitspanne) kwEntry_Text_setzen(zeit, std::to_string(zeitspanne));
  }
  dialog_anordnen();
}

void datei_waehlen() {
  if (modelldatei_waehlen("Sicherungsdatei waehlen").empty()) return;
  name_zeigen();
  kwButton_Update(name);
}

void zeitspanne_uebernehmen() {
  constexpr int vorgabe = 600;
  const int vorher = zeitspanne;
  // Off until the checks are passed: each early return below leaves the backup switched off.
  zeitspanne = 0;
  if (!kwRadiobutton_Markierung_lesen(an)) return;
  if (!ueberschreiben_erlaubt(sicherungsdatei())) {
    kwRadiobutton_Markierung_setzen(aus);
    return melden("Die Sicherung bleibt ausgeschaltet");
  }
  // No number, 0 or a negative one gives 600 seconds, so the interval is above zero after this.
  if (nummern_lesen(zeit, {&zeitspanne, 1}) != 1 || zeitspanne <= 0) {
    ablehnen("es muss eine Zeitspanne groesser null angegeben werden, es wird 600s gewaehlt");
    zeitspanne = vorgabe;
  }
  // The time starts now only if the backup was off before; a new interval for a running backup
  // keeps the old starting time.
  if (!vorher) letzte = uhr_sekunden();
}

int auswerten(int ereignis) {
  if (ereignis == GEWAEHLT_WURDE) anordnen();
  if (ereignis == DATEI) datei_waehlen();
  // No event for OK is handled here: the settings take effect at ABBRUCH.
  if (ereignis == ABBRUCH) zeitspanne_uebernehmen();
  return -1;
}

bool oeffnen(Text) {
  anordnen();
  return true;
}

}  // namespace

extern const Dialog dialog_sicherung = {.name = "Sicherung",
                                        .auswerten = auswerten,
                                        .oeffnen = oeffnen,
                                        .modi = modi,
                                        .teile = teile,
                                        .steuerungen = steuerungen,
                                        .sprache = einaus_sprache,
                                        .hilfe = "physik/Sicherungsdatei"};

// A backup that fails is tried again at the next OK, one that the user doesn't want when the time has come again.
void viewer_sicherung_speichern() {
  const double jetzt = uhr_sekunden();
  // Fractions of a second are dropped and the interval must be exceeded: with 600 seconds and
  // letzte at 1000.9, 1600.5 isn't due (600), 1601 is (601).
  if (!ungesichert() || !sicherung_faellig(static_cast<long long>(jetzt), static_cast<long long>(letzte), zeitspanne)) return;
  if (!ueberschreiben_erlaubt(korvexdateiname(korvex_geometriedatei())) || viewer_korvexdatei_speichern()) letzte = jetzt;
}

void viewer_letzte_sicherung() {
  if (zeitspanne == 0 || !ungesichert()) return;
  // The name is set before saving, so a model without one still has a file to go to.
  sicherungsdatei();
  viewer_korvexdatei_speichern(false);
}

}  // namespace korvex
