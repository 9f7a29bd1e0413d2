// Merges result files: sources are collected in a list, OK asks for the new file.
#include <algorithm>
#include <filesystem>
#include <string>
#include <vector>

#include "formats/ergebnisverbindung.h"
#include "model/einstellungen.h"
#include "platform/datei.h"
#include "toolkit/button.h"
#include "toolkit/textfeld.h"
#include "viewer/dialog.h"
#include "viewer/ergebniswahl.h"
#include "viewer/rueckfragen.h"

namespace korvex {

namespace {

// Collects result files and merges them into a new one. The button appends a path to quellen and a
// row to the list; OK runs verbinden, which checks the sources, asks for the target and has it
// written. quellen and the list are emptied together, after a successful merge and whenever the
// dialog opens.
enum { HINZUFUEGEN = 11 };

constexpr Text bereich = "CO_ErgebnisVerbindenDateien", liste = "TB_ErgebnisVerbindenDateien",
               hinzufuegen = "BT_ErgebnisVerbindenHinzufuegen";

constexpr Dialogmodus modi[] = {{.schluessel = 110002, .menue = "MI_ErgebnisVerbinden", .titel = "Ergebnisdateien vereinen"}};
constexpr Dialogteil teile[] = {
    {bereich, "", 0, 0, 215, 150},
    {hinzufuegen, bereich, 10, 0, 204, 20, "Ergebnisdatei hinzufuegen", "", BUTTON_WEISS},
    {"LB_ErgebnisVerbindenDateien", bereich, 10, 30, 120, 20, "Ausgangsdateien:"},
    {liste, bereich, 10, 50, 204, 100},
    {"CO_ErgebnisVerbinden_OkAbbrechen", "", 0, 0, 215, 40},
};
constexpr Steuerung steuerungen[] = {{hinzufuegen, HINZUFUEGEN}};

// Full paths in the order of picking, which is also the order handed to the merge. The rows in the
// window are shortened and cannot stand in for them.
std::vector<std::string> quellen;

int quelle_hinzufuegen() {
  const std::string pfad = datei_erfragen(DATEI_OEFFNEN, ".bof", "Ergebnisdatei einlesen");
  if (pfad.empty()) return 0;
  quellen.push_back(pfad);
  const std::filesystem::path datei(pfad);  // the list is narrow: "lauf2/teil.bof"
  kwTextbox_Zeile_einfuegen(liste, textende, (datei.parent_path().filename() / datei.filename()).string());
  kwTextbox_Update(liste);
  return 0;
}

// Empties both, so that the rows keep matching the paths; the rows count from 1.
void liste_leeren() {
  quellen.clear();
  kwTextbox_Zeilen_loeschen(liste, 1, textende);
  kwTextbox_Update(liste);
}

int verbinden() {
  if (quellen.size() < 2) return ablehnen("es muessen mindestens zwei Ergebnisdateien ausgewaehlt werden");
  const std::string ziel = ausgabedatei_erfragen(".bof", {".bof"}, "Ergebnisdateien vereinen");
  if (ziel.empty()) return 0;
  // The target must be none of the sources, because their contents are still needed to write it.
  if (std::ranges::any_of(quellen, [&](const std::string& quelle) { return gleiche_datei(quelle, ziel); }))
    return ablehnen("die neue Ergebnisdatei muss einen anderen Namen wie die Ausgangsdateien besitzen");
  const std::string fehler = ergebnisdateien_verbinden(quellen, ziel);
  // The text is empty on success, otherwise the path of the file that failed: the target if it
  // could not be written, else a source without results. The return keeps the sources, so OK can
  // be tried again with another target.
  if (!fehler.empty()) {
    melden(fehler == ziel ? "die Datei kann nicht geschrieben werden: " : "die Datei enthaelt keine Ergebnisse: ", fehler);
    return 0;
  }
  liste_leeren();
  // If the target replaced the result file in use, it is opened again to bring the new contents
  // into the view. Any other target leaves the view alone.
  if (gleiche_datei(ziel, korvex_ergebnisdatei())) ergebnisse_oeffnen(ziel);
  return 0;
}

int auswerten(int ereignis) {
  if (ereignis == HINZUFUEGEN) return quelle_hinzufuegen();
  // Events other than these two are answered with -1.
  return ereignis == OK ? verbinden() : -1;
}

bool oeffnen(Text) {
  // Sources left from a merge that was not finished do not come back.
  liste_leeren();
  return true;
}

}  // namespace

extern const Dialog dialog_ergebnisverbinden = {.name = "ErgebnisVerbinden",
                                                .auswerten = auswerten,
                                                .oeffnen = oeffnen,
                                                .modi = modi,
                                                .teile = teile,
                                                .steuerungen = steuerungen,
                                                .merkmale = NUR_ANSICHT,
                                                .sprache = einaus_sprache,
                                                .hilfe = "onlinehilfeKORVEX#ErgebnisseVereinen"};

}  // namespace korvex
