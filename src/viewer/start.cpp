/*
 * Reads the command line and decides what the program becomes. startangaben_lesen turns the
 * arguments into one Startangaben record through two tables of keys and handlers; programm_starten
 * then chooses between a helper process of a computation, a batch run, a window of its own and a
 * window inside a partner program. Both window paths settle the language first, make an empty
 * model, create the main window and open the named files before kwView_starten.
 */
#include "viewer/start.h"

#include <cstdio>

#include "analysis/berechnung.h"
#include "formats/abaqus.h"
#include "model/einstellungen.h"
#include "model/geometrie.h"
#include "model/speicher.h"
#include "platform/datei.h"
#include "results/fremdformate.h"
#include "solver/helfer.h"
#include "solver/prozesse.h"
#include "toolkit/ansicht.h"
#include "viewer/dateien.h"
#include "viewer/ergebniswahl.h"
#include "viewer/hauptfenster.h"
#include "viewer/partner.h"
#include "viewer/rueckfragen.h"

namespace korvex {

namespace {

// What follows the first "=", without leading blanks; the whole argument when there is none.
std::string schluesselwert(std::string_view argument) {
  if (const std::size_t gleich = argument.find('='); gleich != std::string_view::npos) argument.remove_prefix(gleich + 1);
  while (!argument.empty() && ist_leerzeichen(argument.front())) argument.remove_prefix(1);
  return std::string(argument);
}

int zahl(const std::string& text) {
  int wert;
  integerwert_lesen(text, &wert);
  return wert;
}

// Rounds down to 1, 2, 4 or 8: 6 gives 4, 20 gives 8, 0 and negative numbers give 1.
int prozesse_normieren(int n) { return n >= 8 ? 8 : n >= 4 ? 4 : n >= 2 ? 2 : 1; }

void prozesse(Startangaben& a, const std::string& wert) {
  int n;
  a.prozesse = integerwert_lesen(wert, &n) == 0 ? prozesse_normieren(n) : 1;
}

void speicher_fuer_faktor(Startangaben& a, const std::string& wert) {
  int n;
  // Anything but a number above zero leaves the value as it was.
  if (integerwert_lesen(wert, &n) == 0 && n > 0) a.gigabytes = n;
}

void kindprozess(Startangaben& a, const std::string& wert) {
  a.stapellauf = true;
  // 4002 is process 2 of 4: 4002 / 1000 = 4 and 4002 % 1000 = 2.
  a.prozesse = zahl(wert) / 1000;
  a.prozessnummer = zahl(wert) % 1000;
}

// Bits of partner: 1 the key was given, 2 its file could be read, 4 a parent window was named. All
// three make 7.
void steuerungsdatei(Startangaben& a, const std::string& wert) { a.partner |= datei_einlesen(wert, a.steuerung) ? 1 | 2 : 1; }

// The bits of dateien, 1 geometry, 2 results, 4 fatigue life, tell the start later which files
// were named.
void startdatei(Startangaben& a, int bit, std::string& ziel, const std::string& wert) {
  a.dateien |= bit;
  ziel = wert;
}

struct Schluessel {
  std::string_view name;
  void (*wirkung)(Startangaben&, const std::string& wert);
};

constexpr Schluessel startdateien[] = {
    {"GEOMETRIE=", [](Startangaben& a, const std::string& w) { startdatei(a, 1, a.geometrie, w); }},
    {"ERGEBNIS=", [](Startangaben& a, const std::string& w) { startdatei(a, 2, a.ergebnis, w); }},
    {"LEBENSDAUER=", [](Startangaben& a, const std::string& w) { startdatei(a, 4, a.lebensdauer, w); }},
};

constexpr Schluessel schluessel[] = {
    {"INPUT", [](Startangaben& a, const std::string& w) { a.stapellauf = true, a.deck = w; }},
    {"DEBUG", [](Startangaben& a, const std::string&) { a.debugmodus = 2; }},
    {"METIS", [](Startangaben& a, const std::string&) { a.knotensortierung = 3; }},
    {"PROCESSES", prozesse},
    {"GBYTE", speicher_fuer_faktor},
    {"CHILD", kindprozess},
    {"TOLVARE_DATEI=", steuerungsdatei},
    {"TOLVARE_VIEWER=",
     [](Startangaben& a, const std::string& w) { a.partner |= 4, a.elternfenster = std::strtoll(w.c_str(), nullptr, 10); }},
};

template <std::size_t n>
void anwenden(const Schluessel (&tabelle)[n], std::string_view text, Startangaben& angaben) {
  // The first fitting key ends the search, so where one name begins another the longer must stand
  // first.
  for (const Schluessel& s : tabelle)
    if (text.starts_with(s.name)) return s.wirkung(angaben, schluesselwert(text));
}

int bildgroesse(std::string_view text, int vorgabe) {
  // 100 and 3000 are still accepted; 50 or 4000 gives the default.
  const int wert = zahl(schluesselwert(text));
  return wert >= 100 && wert <= 3000 ? wert : vorgabe;
}

// Only process 1 of a computation can start one: nobody else knows its pipes.
int helfer_sein(const Startangaben& a, const std::string& rohrliste) {
  parameter_initialisieren();
  parameter_schreiben(P_PROZESSE, a.prozesse);
  parameter_schreiben(P_PROZESSNUMMER, a.prozessnummer);
  if (!parallel_initialisieren(rohrliste)) {
    std::fputs(" CHILD= ist der Schluessel, mit dem eine Berechnung ihre Prozesse startet\n", stderr);
    return 1;
  }
  auftraege_ausfuehren();
  return 0;
}

int stapellauf(const Startangaben& a) {
  parameter_initialisieren();
  daten_initialisieren();
  record_setzen(korvex_geometriedatei(), a.deck);
  parameter_schreiben(P_STAPELLAUF, 2);
  parameter_schreiben(P_DEBUG, a.debugmodus);
  parameter_schreiben(P_PROZESSE, a.prozesse);
  parameter_schreiben(P_PROZESSNUMMER, a.prozessnummer);
  parameter_schreiben(P_SPEICHER_GB, a.gigabytes);
  parameter_schreiben(P_KNOTENSORTIERUNG, a.knotensortierung);
  // A batch run doesn't go through sprache_bestimmen, so the file is looked for here.
  Sprache_schreiben(datei_vorhanden("english.dat"));
  return standard_berechnung();
}

// "KORVEX" has its settings in "KORVEX.ini", "KORVEX.exe" too.
std::string inidatei() {
  std::string pfad = programmdatei();
  // A slash found last means that any dot belongs to a folder: "/opt/v1.2/KORVEX" stays whole. In
  // "KORVEX.exe" the dot is at 6 of 10 characters, and the 4 from there on are cut; "KORVEX.2"
  // stays.
  const std::size_t punkt = pfad.find_last_of("./");
  if (punkt != std::string::npos && pfad[punkt] == '.' && pfad.size() - punkt == 4) pfad.resize(punkt);
  return pfad + ".ini";
}

// In the window of another program. Its control file tells language and size, the keys what there is to see.
int beim_partner_starten(const Startangaben& a) {
  constexpr int ganz = 7;
  // programm_starten lets only 3 and 7 come here: 3 lacks the parent window, 7 may still lack the
  // geometry.
  const char* fehlt = a.partner != ganz ? "TOLVARE_VIEWER=" : a.dateien & 1 ? nullptr : "GEOMETRIE=";
  if (fehlt) {
    std::fprintf(stderr, " im Fenster eines anderen Programms braucht KORVEX auch %s\n", fehlt);
    return 1;
  }
  // Must come before the calls of steuerwert below, which read the control text handed over here.
  partner_setzen(ganz, a.steuerung);
  const auto groesse = [](Text wort, int vorgabe) {
    const int wert = zahl(steuerwert("Viewer", wort));
    return wert > 99 ? wert : vorgabe;
  };
  sprache_setzen(steuerwert("Sprache", "Sprache") == "englisch" ? ENGLISCH : DEUTSCH);
  leeres_modell_anlegen();
  hauptfenster_erzeugen(groesse("Breite", a.breite), groesse("Hoehe", a.hoehe));
  modell_oeffnen(a.geometrie);
  partnerversion_schreiben();
  if (a.dateien & 2) ergebnisse_oeffnen(a.ergebnis);
  return kwView_starten(a.elternfenster) ? 1 : partnerstatus();
}

int oberflaeche_starten(Startangaben angaben) {
  if (angaben.partner) return beim_partner_starten(angaben);
  // A start file named on the command line leaves out the ini file as a whole, its window size
  // included.
  if (angaben.dateien == 0) inidatei_lesen(inidatei(), angaben);
  sprache_bestimmen();
  leeres_modell_anlegen();
  hauptfenster_erzeugen(angaben.breite, angaben.hoehe);
  if (angaben.dateien & 1) modell_oeffnen(angaben.geometrie);
  if (angaben.dateien & 2) ergebnisse_oeffnen(angaben.ergebnis);
  if (angaben.dateien & 4) melden("KORVEX berechnet keine Lebensdauer");
  if (kwView_starten(0) == 0) return 0;
  std::fprintf(stderr, "%s\n",
               std::string(meldungswort("ohne Bildschirm wird ein Modell mit INPUT=<deck>.inp berechnet")).c_str());
  return 1;
}

}  // namespace

void leeres_modell_anlegen() {
  parameter_initialisieren();
  daten_initialisieren();
  ausschnitt_definieren();
  prepost_definieren();
  parameter_schreiben(P_PREPOST, 1);
  // Passes the chosen language on to the settings, so sprache_setzen or sprache_bestimmen has to
  // run before this function.
  Sprache_schreiben(sprache());
}

Startangaben startangaben_lesen(const std::vector<std::string>& argumente) {
  Startangaben angaben;
  for (const std::string& argument : argumente) {
    anwenden(schluessel, argument, angaben);
    anwenden(startdateien, argument, angaben);
  }
  return angaben;
}

void inidatei_lesen(const std::string& pfad, Startangaben& angaben) {
  Zeilenleser leser;
  std::string_view zeile;
  // Without a readable ini file the values stay as they are.
  if (!zeilen_oeffnen(leser, pfad)) return;
  while (zeile_lesen(leser, zeile)) {
    zeile = gekuerzt(zeile);
    if (zeile.starts_with("BREITE=")) angaben.breite = bildgroesse(zeile, 1000);
    if (zeile.starts_with("HOEHE=")) angaben.hoehe = bildgroesse(zeile, 800);
    anwenden(startdateien, zeile, angaben);
  }
}

int programm_starten(int anzahl, char** argumente) {
  const Startangaben angaben = startangaben_lesen({argumente, argumente + anzahl});
  // A parent window without a readable control file, or an unreadable control file alone, ends the
  // program quietly with status 0 before anything is set up.
  if (angaben.partner & 4 && !(angaben.partner & 2)) return 0;
  if (angaben.partner == 1) return 0;
  // CHILD=4002 leads here with number 2, and the last argument is then taken as the list of pipes.
  // Number 1 goes on to the batch run or the window.
  if (angaben.prozessnummer != 1) return helfer_sein(angaben, argumente[anzahl - 1]);
  abaqus_filkonverter = abaqus_geometrie_aus_ergebnisdatei;
  return angaben.stapellauf ? stapellauf(angaben) : oberflaeche_starten(angaben);
}

}  // namespace korvex
