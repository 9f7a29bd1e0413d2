/*
 * Opens, adds, exports, saves and closes the model, and keeps account of what would be lost by it.
 * Reading goes through hindernis, then one of the readers, then modell_zeigen; writing goes by the
 * ending of the name through the table schreiber. Shared state are the flag geaendert, the files
 * that belong to the model with their last known state, and the names for the next save or run.
 * ueberschreibfrage compares a target with these files and decides whether the user is asked.
 * dateien_vergessen resets that state, so it has to run before a newly read file is entered.
 */
#include "viewer/dateien.h"

#include <algorithm>
#include <array>
#include <span>
#include <sstream>

#include "formats/abaqus_schreiben.h"
#include "formats/ansys.h"
#include "formats/lesemeldungen.h"
#include "formats/modellimport.h"
#include "formats/nastran.h"
#include "formats/stl.h"
#include "graphics/ansichtsbild.h"
#include "graphics/blick.h"
#include "graphics/legende.h"
#include "mesh/oberflaechen.h"
#include "model/ausgabewahl.h"
#include "model/einstellungen.h"
#include "model/element.h"
#include "model/geometrie.h"
#include "model/knoten.h"
#include "model/modelldatei.h"
#include "model/modellpruefung.h"
#include "model/protokoll.h"
#include "model/randbedingungsziele.h"
#include "model/text.h"
#include "model/topologie.h"
#include "model/verweise.h"
#include "platform/datei.h"
#include "toolkit/ansicht.h"
#include "toolkit/menue.h"
#include "viewer/ansichtsbefehle.h"
#include "viewer/befehle.h"
#include "viewer/dateiimport.h"
#include "viewer/dialog.h"
#include "viewer/ergebniswahl.h"
#include "viewer/partner.h"
#include "viewer/rueckfragen.h"
#include "viewer/strukturbaum.h"

namespace korvex {

namespace {

constexpr Text unlesbar = "die Datei kann nicht gelesen werden: ";
// hindernis returns these texts, and hindernis_melden compares with them to choose the form of the
// message. They serve as error codes too, so two of them must not become equal.
constexpr Text zu_lang = "Der Dateiname mit Pfad ist laenger als 255 Zeichen";
constexpr Text unbekannt = "das Format der Datei ist nicht bekannt: ";
constexpr Text gesperrt = "in diesem Verzeichnis kann nicht geschrieben werden: ";
constexpr Text ungeschrieben = "die Datei kann nicht geschrieben werden: ";
constexpr Text beschaedigt = "das Modell ist beschaedigt und wird so nicht gespeichert: ";
constexpr Text alles_loeschen = "alle Daten aus dem Arbeitsspeicher loeschen?";

// ---- What is in no file yet

bool geaendert = false;
struct Eigendatei {  // the model was read from it or written to it
  std::string pfad;
  Dateistand stand;  // by then
};
// One entry for each file: datei_merken removes the old one before it adds the new.
std::vector<Eigendatei> eigene_dateien;
// The deck of the last run. deck_vorschlagen offers it before any other name.
std::string gerechnet;
bool anders_exportiert = false;  // the last work is in a file of another name, and the user may take that for the model's
std::string erstes_bauteil;      // the CAD file that the model began with
// The name of the model itself comes first; that of the first part only stands in while there is
// none.
std::string namensgeber() { return *korvex_geometriedatei() ? korvex_geometriedatei() : erstes_bauteil; }

// In a partner's window the title is his.
void titel_zeigen() {
  if (tolvare()) return;
  const std::string pfad = korvex_geometriedatei();
  // Without a slash rfind gives npos, and npos + 1 is 0: the whole name stays. "/a/halter.inp"
  // becomes "halter.inp - KORVEX", after a change "halter.inp * - KORVEX"; a changed model without
  // a name shows "* - KORVEX".
  std::string titel = pfad.substr(pfad.rfind('/') + 1);
  if (geaendert) titel += titel.empty() ? "*" : " *";
  kwView_Fenstertitel_setzen(titel + (titel.empty() ? "" : " - ") + "KORVEX");
}

void datei_merken(const std::string& pfad, const Dateistand& stand) {
  std::erase_if(eigene_dateien, [&](const Eigendatei& eigene) { return gleiche_datei(eigene.pfad, pfad); });
  eigene_dateien.push_back({pfad, stand});
}

// After reading or complete writing: nothing is pending, and the file counts as the model's own.
// The flag has to fall before the title is drawn.
void gesichert(const std::string& datei, const Dateistand& stand) {
  geaendert = false;
  datei_merken(datei, stand);
  titel_zeigen();
}

// The pointer leads into the vector and holds only until the next datei_merken or
// dateien_vergessen.
const Eigendatei* eigene_datei(const std::string& pfad) {
  const auto gefunden =
      std::ranges::find_if(eigene_dateien, [&](const Eigendatei& eigene) { return gleiche_datei(eigene.pfad, pfad); });
  return gefunden == eigene_dateien.end() ? nullptr : &*gefunden;
}

// What has to be asked before this model takes the place of a file; empty when there is nothing to lose.
Text ueberschreibfrage(const std::string& pfad) {
  if (tolvare() || !datei_vorhanden(pfad)) return {};
  const Eigendatei* eigene = eigene_datei(pfad);
  if (!eigene) return "diese Datei gehoert zu einem anderen Modell, soll sie ueberschrieben werden?";
  // An own file with the state last seen holds nothing that the model doesn't know of, so it is
  // overwritten without a question. Any other state means that somebody wrote to it since then.
  if (eigene->stand == datei_stand(pfad)) return {};
  return "diese Datei wurde inzwischen von jemand anderem geaendert, soll sie ueberschrieben werden?";
}

// ---- Reading

// Exchanges the model for the one that is kept here; nothing is copied.
struct Modellablage {
  Speicherpaar paare[speicherarten];
  std::array<int, parameteranzahl> parameter;
};
void modell_tauschen(Modellablage& ablage) {
  for (int art = 0; art < speicherarten; ++art) {
    ablage.paare[art].zeiger = std::move(speicher[art].zeiger);
    ablage.paare[art].feld = std::move(speicher[art].feld);
  }
}

bool fremdformat_einlesen(const std::string& pfad) {
  Modellablage vorher;
  std::ranges::copy(parameterfeld, vorher.parameter.begin());
  modell_tauschen(vorher);
  daten_auf_null_setzen();
  modell_importieren(pfad);
  // A file counts as read when it gave at least one node; one with elements or materials alone is
  // reported as unreadable.
  if (knoten_anzahl() > 0) return true;
  modell_tauschen(vorher);
  std::ranges::copy(vorher.parameter, parameterfeld);
  return false;
}

std::string lesemeldungstext(const Lesemeldungen& m) {
  std::string text;
  for (const std::string& zeile : m.erste) text += "\n" + zeile;
  return text;
}

// The reason may stand in a file that this one includes.
bool unlesbar_melden(const std::string& pfad) {
  // Fetches the collected reasons and shows them below the path. The result is always false, so
  // that the caller can return it directly.
  const std::string gruende = lesemeldungstext(lesemeldungen_abholen(meldungswort));
  melden(unlesbar, gruende.empty() ? pfad : pfad + "\n" + gruende);
  return false;
}

// The reasons why a file is not even looked into; empty when there is none.
Text hindernis(const std::string& pfad) {
  lesemeldungen_abholen();                          // those of a file that gave no model
  if (pfad.size() >= recordlaenge) return zu_lang;  // it would be cut, and "Speichern" write somewhere else
  if (!datei_vorhanden(pfad)) return unlesbar;
  if (dateiname_enthaelt_keinen_punkt(pfad) || datenformat_bestimmen(pfad) == FORMAT_UNBEKANNT) return unbekannt;
  return verzeichnis_schreibgeschuetzt(pfad) ? gesperrt : Text{};
}

// The model, its runs and their results are written beside the file that was read.
void hindernis_melden(Text grund, const std::string& pfad) {
  constexpr Text ausweg = "Eine Kopie in einem eigenen Ordner laesst sich oeffnen";
  if (grund == zu_lang) return melden(grund);  // no window is wide enough for it
  melden(grund, grund == gesperrt ? pfad + "\n" + std::string(einaus_sprache(ausweg)) : pfad);
}

// What the deck reader could not take over. The user has to know before he computes.
void lesemeldungen_zeigen() {
  const Lesemeldungen m = lesemeldungen_abholen(meldungswort);
  if (m.fehler + m.warnungen == 0) return;
  melden(formatiert(einaus_sprache("Fehler: %i, Warnungen: %i"), m.fehler, m.warnungen) + "\n" + lesemeldungstext(m));
}

void schnittebene_ausschalten() {
  Schnittflaeche_schreiben(0);
  kwElement_Sichtbarkeit_setzen(KW_CONTAINER, "CO_Schnittebene", 0);
}

// Brings all views up to date after reading. vorher holds the counts before an import, or zeros
// for a newly opened model, and goes on to the tree. All elements are made visible before the
// surfaces are determined, and the picture is centred before it is drawn. The messages of the
// reader come last, over the finished picture.
void modell_zeigen(const Datenanzahlen& vorher) {
  schnittebene_ausschalten();
  for (int e = 1; e <= element_anzahl(); ++e) elementshow_setzen(e, 1);
  Randbedingungen_schreiben(0);
  FreieKnoten_schreiben(0);
  RBE_schreiben(0);
  ergebnisauswahl_leeren();
  oberflaechen_bestimmen();
  strukturbaum_anpasssen(1, vorher);
  viewer_sets_ausblenden();
  bildschirm_zentrieren();
  ansicht_anzeigen();
  fehleranzahl_auf_null_setzen();
  alle_markieren_loeschen();
  kwMenubar_Update("MB_Menubar");
  viewer_zeichnen(1);
  lesemeldungen_zeigen();
}

// ---- Writing

struct Schreiber {
  Text endung;
  int (*schreiben)(const std::string& pfad);
  bool vollstaendig = false;  // the file holds the whole model
};
// ".inp" has to stay first: show_exportieren takes first(1) as the list of its possible endings.
// Only rows with vollstaendig end the unsaved state; after an export to ".stl" the title keeps its
// star.
constexpr Schreiber schreiber[] = {
    {".inp", [](const std::string& pfad) { return deck_schreiben(pfad, 1); }, true},
    {".dat", nastrandaten_schreiben},
    {".bdf", nastrandaten_schreiben},
    {".nas", nastrandaten_schreiben},
    {".cdb", [](const std::string& pfad) { return ansysdaten_schreiben(pfad, 1); }},
    {".kvx", korvexdaten_schreiben, true},
    {".stl", stldaten_schreiben},
};

// "halter.v2" has none of them.
void endung_melden(const std::string& pfad, std::span<const Schreiber> moegliche) {
  std::string endungen;
  for (const Schreiber& s : moegliche) endungen += " " + std::string(s.endung);
  melden(unbekannt, pfad + "\n" + std::string(einaus_sprache("moegliche Endungen:")) + endungen);
}

// "Element 3 ist unvollstaendig" in the user's language, word by word.
std::string modellschaden() {
  std::istringstream fehler(modellfehler_bestimmen());
  std::string text;
  for (std::string wort; fehler >> wort;) text += (text.empty() ? "" : " ") + std::string(meldungswort(wort));
  return text;
}

// A damaged model could not be read from its own format again. The others take what there is, so that the work gets out.
bool schreiben(const std::string& pfad, int (*schreiben)(const std::string&)) {
  // In a write-protected folder the writer isn't called at all. Its result 0 means failure.
  const Text fehler = verzeichnis_schreibgeschuetzt(pfad) ? gesperrt : schreiben(pfad) ? Text{} : ungeschrieben;
  // Only a failed ".kvx" is searched for damage. When none is found, the general message with the
  // path remains.
  const std::string schaden = fehler == ungeschrieben && pfad.ends_with(".kvx") ? modellschaden() : "";
  if (!schaden.empty())
    melden(beschaedigt, schaden);
  else if (!fehler.empty())
    melden(fehler, pfad);
  lesemeldungen_zeigen();
  return fehler.empty();
}

// ---- Menu

template <class Tun>
void mit_datei(Dateiauswahl art, Text titel, Tun tun) {
  // An empty path means that the user cancelled; then nothing is done.
  const std::string pfad = datei_erfragen(art, ".inp", titel);
  if (!pfad.empty()) tun(pfad);
}

// Counts nodes and not conditions: one load on three nodes, two of them hidden, counts 2. It sets
// the same marks, 3, as the deck that is written afterwards, and takes them off again with 0.
int verborgene_kraefte_zaehlen() {
  int anzahl = 0;
  ausgabegroessen_markieren(3);
  for (int i = 1; i <= randbedingungen_anzahl(); ++i)
    if (const int* r = randbedingungen_lesen(i); r[RW_TYP] == R_PUNKTLAST)
      anzahl +=
          static_cast<int>(std::ranges::count_if(zielknoten(r), [](int k) { return !(knoten_markieren(k, 0) & GEWAEHLT); }));
  ausgabegroessen_markieren(0);
  return anzahl;
}

void show_exportieren(const std::string& pfad) {
  // Only a deck can hold the visible part, so other endings are refused here although the table
  // knows them. The export doesn't touch geaendert, since the file lacks part of the model.
  if (!pfad.ends_with(".inp")) return endung_melden(pfad, std::span(schreiber).first(1));
  const int verborgene = verborgene_kraefte_zaehlen();
  if (schreiben(pfad, [](const std::string& p) { return deck_schreiben(p, 3); }) && verborgene)
    melden({}, formatiert(einaus_sprache("%i Kraefte und Momente an ausgeblendeten Knoten fehlen in der Datei"), verborgene));
}

// A part from a CAD system has to be meshed first: its import dialog opens.
bool ist_bauteil(const std::string& pfad) { return !tolvare() && datei_vorhanden(pfad) && wird_vernetzt(pfad); }
// False also when the import dialog didn't open; the callers then go on and treat the path like
// any other file.
bool geometrie_vorlegen(const std::string& pfad) { return ist_bauteil(pfad) && importdialog_oeffnen(pfad); }

void geometrie_einlesen(int) {
  mit_datei(DATEI_OEFFNEN, "Geometriedatei einlesen", [](const std::string& pfad) {
    // A part empties the model before its dialog opens, so the question comes even when all is
    // saved, provided there are nodes. For other files it comes only with unsaved changes.
    const bool bauteil = ist_bauteil(pfad), leeren = bauteil && knoten_anzahl() > 0;
    if ((leeren || ungesichert()) && !verwerfen_erlaubt(alles_loeschen)) return;
    if (bauteil) modell_schliessen();  // its dialog adds what it reads
    modell_oeffnen(pfad);
  });
}

// An export doesn't rename the model. Who takes it for "save as" would lose what the model was before.
bool modelldatei_gemeint() {
  const std::string datei = korvexdateiname(korvex_geometriedatei());
  constexpr Text frage = "der Export hat den Namen des Modells nicht geaendert. Soll diese Datei ueberschrieben werden?";
  // Asks only where ueberschreibfrage has no question of its own; otherwise the user would be
  // asked twice for one save. Example: halter.inp is open, halter.kvx was saved, then kopie.kvx
  // exported. The next save would go to halter.kvx without a word, so it is asked here.
  const bool fragen = anders_exportiert && !tolvare() && datei_vorhanden(datei) && ueberschreibfrage(datei).empty();
  // After a "no" the flag stays, and the next save asks again. After a "yes", or when there was
  // nothing to ask, it falls.
  anders_exportiert = fragen && !bestaetigen(std::string(einaus_sprache(frage)) + "\n" + datei);
  return !anders_exportiert;
}

void modell_speichern(int) {
  if (!modelldatei_gemeint()) return;
  if (viewer_korvexdatei_speichern() && dialog_hat_offenes())
    melden("was im offenen Dialog steht, ist noch nicht im Modell: erst dort speichern");
}

constexpr Befehl tabelle[] = {
    {"MI_GeometrieEinlesen", geometrie_einlesen},
    {"MI_GeometrieEinfuegen", [](int) { mit_datei(DATEI_OEFFNEN, "Geometrie hinzufuegen", modell_hinzufuegen); }},
    {"MI_GeometrieSchreiben", [](int) { mit_datei(DATEI_SPEICHERN, "Geometriedatei exportieren", modell_exportieren); }},
    {"MI_GeometrieShowSchreiben", [](int) { mit_datei(DATEI_SPEICHERN, "Show Geometrie exportieren", show_exportieren); }},
    {"MI_Schliessen",
     [](int) {
       // Closing asks even when all is saved; verwerfen_erlaubt then only leaves out the sentence
       // about lost changes.
       if (verwerfen_erlaubt(alles_loeschen)) modell_schliessen();
     }},
    {"BT_Speichern", modell_speichern},
};

}  // namespace

// A const at namespace level is visible only in its own source file; extern makes the table
// reachable for others.
extern const std::span<const Befehl> befehle_dateien = tabelle;

bool modell_oeffnen(const std::string& pfad) {
  if (geometrie_vorlegen(pfad)) return true;
  if (const Text grund = hindernis(pfad); !grund.empty()) return hindernis_melden(grund, pfad), false;
  const Dateistand stand = datei_stand(pfad);  // somebody may save it while it is read
  const bool eigenes = datenformat_bestimmen(pfad) == FORMAT_KORVEX;
  if (!(eigenes ? korvexdaten_einlesen(pfad) : fremdformat_einlesen(pfad))) return unlesbar_melden(pfad);
  record_setzen(korvex_geometriedatei(), pfad);
  // This clears the list of own files and the flags of the old model, so it has to come before
  // gesichert enters the new file. The name is set before both, as they draw the title from it.
  dateien_vergessen();
  gesichert(pfad, stand);
  strukturbaum_anpasssen(0, {});
  modell_zeigen({});
  return true;
}

bool modell_hinzufuegen(const std::string& pfad) {
  if (geometrie_vorlegen(pfad)) return true;
  if (const Text grund = hindernis(pfad); !grund.empty()) return hindernis_melden(grund, pfad), false;
  if (datenformat_bestimmen(pfad) != FORMAT_ABAQUS)
    return melden("es koennen nur Eingabedateien hinzugefuegt werden: ", pfad), false;
  // Has to be counted before the import, since afterwards old and new can't be told apart by
  // number.
  const Datenanzahlen vorher = datenanzahlen_bestimmen();
  modell_importieren(pfad);
  // The first file gives an unnamed model its name; later ones leave it as it is.
  if (!*korvex_geometriedatei()) record_setzen(korvex_geometriedatei(), pfad);
  datei_merken(pfad, datei_stand(pfad));
  aenderung_merken();
  modell_zeigen(vorher);
  return true;
}

int deck_schreiben(const std::string& pfad, int auswahl) {
  // Runs that appear during writing are only for the deck. With 2 before and 3 afterwards, number
  // 3 is marked and deleted, so the model keeps its own. This happens after a failed write too,
  // which is why the result is kept until the end.
  const int eigene = berechnungen_anzahl();
  fehleranzahl_auf_null_setzen();
  ausgaben_vorgeben();
  ausgabegroessen_markieren(auswahl);
  const int geschrieben = ausgabedatei_schreiben(pfad);
  ausgabegroessen_markieren(0);
  for (int i = eigene + 1; i <= berechnungen_anzahl(); ++i) berechnungen_markieren(i, GEWAEHLT);
  markierte_berechnungen_loeschen();
  return geschrieben;
}

bool modell_exportieren(const std::string& pfad) {
  const auto s = std::ranges::find_if(schreiber, [&](const Schreiber& s) { return pfad.ends_with(s.endung); });
  if (s == std::end(schreiber)) return endung_melden(pfad, schreiber), false;
  const bool geschrieben = schreiben(pfad, s->schreiben);
  if (geschrieben && s->vollstaendig) gesichert(pfad, datei_stand(pfad));
  // Exporting halter.inp as kopie.kvx sets the flag for modelldatei_gemeint, as halter.kvx to
  // halter.kvx doesn't. With |= a later export to another format doesn't take it back.
  anders_exportiert |= geschrieben && pfad.ends_with(".kvx") && !gleiche_datei(pfad, korvexdateiname(korvex_geometriedatei()));
  return geschrieben;
}

void modell_schliessen() {
  schnittebene_ausschalten();
  ergebnisauswahl_leeren();
  strukturbaum_anpasssen(0, {});
  // Names and data are emptied before the surfaces are determined and the window is drawn, so both
  // work on the empty model. dateien_vergessen follows the names, because its title is made from
  // them.
  dateinamen_auf_null_setzen();
  daten_auf_null_setzen();
  dateien_vergessen();
  oberflaechen_bestimmen();
  ansicht_anzeigen();
  kwMenubar_Update("MB_Menubar");
  viewer_zeichnen(1);
}

void aenderung_merken() {
  // Counts every change, while the title is drawn only for the first one after a save.
  ++modellaenderungen;
  if (geaendert) return;
  geaendert = true;
  titel_zeigen();
}

bool ungesichert() { return geaendert; }

void dateien_vergessen() {
  geaendert = false;
  eigene_dateien.clear();
  gerechnet.clear();
  anders_exportiert = false;
  erstes_bauteil.clear();
  titel_zeigen();
}

void bauteil_merken(const std::string& pfad) {
  if (erstes_bauteil.empty()) erstes_bauteil = pfad;
}

void berechnungsdatei_merken(const std::string& deck) {
  // The deck becomes an own file, so that writing it again for the next run asks nothing unless
  // somebody changed it.
  gerechnet = deck;
  datei_merken(deck, datei_stand(deck));
}

std::string deck_vorschlagen() {
  const std::string modell = namensgeber(), deck = modell.substr(0, endungspunkt(modell)) + ".inp";
  if (!gerechnet.empty()) return gerechnet;
  // halter.kvx proposes halter.inp. A model that was read from halter.inp proposes nothing, as the
  // deck would replace its source.
  return modell.empty() || eigene_datei(deck) ? "" : deck;
}

bool verwerfen_erlaubt(Text frage) {
  constexpr Text verloren = "die letzten Aenderungen am Modell sind nicht gespeichert";
  return bestaetigen(geaendert ? std::string(einaus_sprache(verloren)) + "\n" + std::string(einaus_sprache(frage))
                               : std::string(frage));
}

std::string modelldatei_waehlen(Text titel) {
  const std::string pfad = ausgabedatei_erfragen(".kvx", {".kvx"}, titel, korvexdateiname(namensgeber()));
  // Cancelling leaves name and flags as they were. Otherwise the new name holds at once, before
  // anything is written.
  if (pfad.empty()) return {};
  record_setzen(korvex_geometriedatei(), pfad);
  anders_exportiert = false;
  datei_merken(pfad, datei_stand(pfad));  // the dialog has asked whether it may be written
  titel_zeigen();
  return pfad;
}

std::string korvexdateiname(const std::string& pfad) {
  const std::size_t punkt = pfad.rfind('.'), ordner = pfad.rfind('/');
  const std::size_t name = ordner == std::string::npos ? 0 : ordner + 1;
  // The dot must stand behind the first character of the file name: "/a/halter.v2.inp" gives
  // "/a/halter.v2.kvx", while "/a.b/halter" and "/a/.inp" give an empty string, which the callers
  // have to check.
  return punkt == std::string::npos || punkt <= name ? "" : pfad.substr(0, punkt) + ".kvx";
}

bool ueberschreiben_erlaubt(const std::string& datei, bool gefragt) {
  const Text frage = ueberschreibfrage(datei);
  // With gefragt the file dialog has already asked about a foreign file. An own file that somebody
  // changed is still asked about, since the dialog can't know of that.
  if (frage.empty() || (gefragt && !eigene_datei(datei))) return true;
  if (!bestaetigen(std::string(einaus_sprache(frage)) + "\n" + datei)) return false;
  // The state that the user agreed to is stored, so the same change isn't asked about again.
  datei_merken(datei, datei_stand(datei));
  return true;
}

bool viewer_korvexdatei_speichern(bool fragen) {
  if (!*korvex_geometriedatei() && fragen) modelldatei_waehlen("KORVEX-Datei schreiben");
  const std::string name = korvex_geometriedatei(), pfad = korvexdateiname(name);
  if (name.empty()) return false;  // the user gave up
  if (pfad.empty()) return melden("aus diesem Namen entsteht kein Dateiname: ", name), false;
  // Without fragen no window may open: where a question would be due, nothing is saved and the
  // result is false.
  if (fragen ? !ueberschreiben_erlaubt(pfad) : !ueberschreibfrage(pfad).empty()) return false;
  if (tolvare()) sets_uebergeben();
  debug("Beginn KORVEX-Geometriedatei " + pfad + " schreiben");
  // The way through modell_exportieren also clears geaendert and stores the new state of the file.
  const bool geschrieben = modell_exportieren(pfad);
  debug("Ende KORVEX-Geometriedatei " + pfad + " schreiben");
  return geschrieben;
}

}  // namespace korvex
