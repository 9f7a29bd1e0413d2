/*
 * Writes the log of a run, its messages and its closing summary, and measures times. The log is
 * opened at the start and held in laufzustand until the summary is written, while ordinary
 * messages open it again by name, append and close. The held handle serves the abort for lack of
 * memory, whose texts are made ready at the start. Log text that cannot be appended goes to
 * stderr, except debug lines.
 */
#include "model/protokoll.h"

#include <algorithm>
#include <cstdio>
#include <limits>
#include <string>

#include "model/einstellungen.h"
#include "model/laufzustand.h"
#include "platform/datei.h"
#include "platform/uhr.h"

namespace korvex {

// The log of a run, open to its end so that nobody else computes the deck; and what is said when there is no memory left.
struct Laufprotokoll {
  Ausgabedatei datei;
  std::string alte_ergebnisse, hinweis;
};

namespace {

constexpr const char* sternzeile = " ***********************************************************************\n";
constexpr const char* fehlerende = " **** KORVEX mit Fehlern vorzeitig beendet *****************************\n";

char debugdatei[recordpuffer];
// The two marks between which zeit_bestimmen measures.
double zeit1 = 0, zeit2 = 0;

// A log that was deleted is held again. One that another file has replaced may be that of the next run, but none begins while
// the results of this one are held.
bool darf_schreiben(const std::string& pfad) {
  // Only the log held by this run is guarded; other paths are written without a check.
  if (!laufzustand.protokoll || laufzustand.protokoll->datei.pfad != pfad) return true;
  Ausgabedatei& log = laufzustand.protokoll->datei;
  if (datei_noch_da(log)) return true;
  if (!datei_vorhanden(pfad)) return datei_an_ort_oeffnen(log, pfad);
  return laufzustand.ergebnisdatei && datei_noch_da(*laufzustand.ergebnisdatei);
}

bool anhaengen(const std::string& pfad, std::string_view text) {
  std::FILE* datei = darf_schreiben(pfad) ? std::fopen(pfad.c_str(), "ae") : nullptr;
  if (!datei) return false;
  const bool ganz = std::fwrite(text.data(), 1, text.size(), datei) == text.size();
  // fclose stands first in the condition, so the file is closed after a short write too. Its
  // result counts because buffered text may fail only when it is flushed.
  return std::fclose(datei) == 0 && ganz;
}

// "teil.inp" -> "teil.aof"; empty when the name has no extension
std::string modellname_mit_endung(const char* endung) {
  const std::string name = korvex_geometriedatei();
  const std::size_t punkt = endungspunkt(name);
  return punkt == std::string::npos ? std::string() : name.substr(0, punkt + 1) + endung;
}

std::string zeitzeile(const char* text, float sekunden) { return formatiert(" **** %-55s%6.2f sec\n", text, sekunden); }

std::string hinweis(const std::string& alte) { return " Die letzten vollstaendigen Ergebnisse stehen in > " + alte + " <\n\n"; }

// Returns 1 so that the caller can report and refuse in one statement.
int ablehnen(const std::string& meldung) {
  std::fputs(meldung.c_str(), stdout);
  std::fflush(stdout);
  warten(5);  // a console that closes with the program shows the message this long
  return 1;
}

}  // namespace

// 0 lets the run begin, 1 refuses it. While the interface runs there is no log to open.
int protokolldatei_initialisieren() {
  if (prepost()) return 0;
  const std::string deck = korvex_geometriedatei();
  if (deck.empty()) return ablehnen("\n Es wurde keine Eingabedatei angegeben\n\n");
  // A bare ".inp" has four characters and is refused too.
  if (deck.size() <= 4 || !deck.ends_with(".inp")) {
    // A name that fills the record to its full length may have lost its ending, so the length is
    // blamed instead.
    const char* grund = deck.size() == recordlaenge ? " ist mit ihrem Pfad zu lang\n\n" : " muss mit .inp enden\n\n";
    return ablehnen("\n Die Eingabedatei " + deck + grund);
  }

  const std::string name = modellname_mit_endung("aof"), ergebnisse = modellname_mit_endung("bof");
  const auto protokoll = std::make_shared<Laufprotokoll>();
  const bool wird_berechnet = datei_wird_geschrieben(ergebnisse);  // its log may have been deleted
  // The log is not even opened while the results are being written, so the other run is left
  // alone.
  if (wird_berechnet || !datei_an_ort_oeffnen(protokoll->datei, name))
    return ablehnen(wird_berechnet || protokoll->datei.vergeben
                        ? "\n Die Eingabedatei " + deck + " wird schon berechnet\n\n"
                        : "\n Die Protokolldatei " + name + " kann nicht angelegt werden\n\n");
  // Both strings are built now because abbruch_protokollieren has to manage without building any.
  protokoll->alte_ergebnisse = alte_ergebnisse(ergebnisse);
  protokoll->hinweis = hinweis(protokoll->alte_ergebnisse);
  laufzustand.protokoll = protokoll;
  protokoll_schreiben(std::string("\n") + sternzeile +
                      " **** Start KORVEX *****************************************************\n" + sternzeile +
                      " **** Finite-Element Strukturberechnung ********************************\n" + sternzeile);
  return 0;
}

void protokoll_schreiben(std::string_view text) {
  if (prepost() || parallel_nummer() != 1) return;
  const std::string name = modellname_mit_endung("aof");
  if (name.empty() || anhaengen(name, text)) return;
  std::fwrite(text.data(), 1, text.size(), stderr);
  // A run whose log cannot be written must not end as successful. One error is enough for that, so
  // repeated failures do not add up.
  if (!fehler_anzahl()) fehler_hinzufuegen();
}

void meldung_anhaengen(const std::string& datei, std::string_view text) {
  if (!anhaengen(datei, text)) std::fwrite(text.data(), 1, text.size(), stderr);
}

// Only process 1 reports and counts. While the interface runs nothing is written, but errors and
// warnings still count; other kinds get neither heading nor count.
void berechnung_fehler(int art, std::string_view text) {
  if (parallel_nummer() != 1) return;
  std::string block = art == FEHLER ? "\n  >>> ERROR <<<\n" : art == WARNUNG ? "\n  >>> WARNING <<<\n" : "";
  block.append(text).append("\n");
  if (const std::string name = modellname_mit_endung("aof"); !prepost() && !name.empty()) meldung_anhaengen(name, block);
  if (art == FEHLER) fehler_hinzufuegen();
  if (art == WARNUNG) parameter_schreiben(P_WARNUNGEN, parameter_lesen(P_WARNUNGEN) + 1);
}

void protokolldatei_schliessen() {
  if (prepost()) return;
  // Points to the first of seven neighbouring slots, which the names of Rechendauer index.
  const float* zeit = rechendauer_lesen(0);
  std::string t = std::string("\n") + sternzeile;
  t += zeit[ZEIT_GESAMT] < 0.01f ? " **** Gesamte Berechnungszeit:                               < 0.01 sec\n"
                                 : zeitzeile("Gesamte Berechnungszeit:", zeit[ZEIT_GESAMT]);
  t += zeitzeile("Zeit zum Ein- und Auslesen der Daten:", zeit[ZEIT_DATEIEN]);
  t += zeitzeile("Zeit fuer Berechnungsvorbereitungen:", zeit[ZEIT_VORBEREITUNG]);
  t += zeitzeile("Zeit zum Aufbau von Gesamtmatrix und Gesamtvektor:", zeit[ZEIT_AUFBAU]);
  if (zeit[ZEIT_SCHUR] != 0) t += zeitzeile("Zeit fuer das Schurkomplement:", zeit[ZEIT_SCHUR]);
  t += zeitzeile("Zeit fuer die Zerlegung der Vorkonditionierungsmatrix:", zeit[ZEIT_ZERLEGUNG]);
  // The comparison relies on the order of the numbers: 201, 301 and 302 take the first text, 1 and
  // 101 the second.
  t += zeitzeile(berechnungsart() >= BERECHNUNG_EIGENWERTE ? "Zeit fuer das Bestimmen der Eigenwerte und -vektoren:"
                                                           : "Zeit fuer das Loesen des Gleichungssystems:",
                 zeit[ZEIT_LOESUNG]);
  t += std::string(sternzeile) + "\n" + sternzeile;
  t += " **** Anzahl der Fehler:    " + std::to_string(fehler_anzahl()) + "\n";
  t += " **** Anzahl der Warnungen: " + std::to_string(parameter_lesen(P_WARNUNGEN)) + "\n";
  t += std::string(sternzeile) + "\n";
  if (fehler_anzahl()) t += hinweis_auf_alte_ergebnisse(modellname_mit_endung("bof"));
  t += sternzeile;
  t += fehler_anzahl() ? fehlerende : " **** KORVEX erfolgreich beendet ***************************************\n";
  t += sternzeile;
  protokoll_schreiben(t);
  // Released only after the summary is in the log; from here on another run can take the deck.
  laufzustand.ergebnisdatei.reset();
  laufzustand.protokoll.reset();

  std::fputs(sternzeile, stdout);
  // The count is read anew, since a summary that could not be written has raised it from 0 by now.
  if (fehler_anzahl())
    std::printf(" **** KORVEX wegen Fehlern vorzeitig beendet ***************************\n **** Fehlerprotokoll: %s\n",
                modellname_mit_endung("aof").c_str());
  else
    std::puts(" **** KORVEX erfolgreich beendet ***************************************");
  std::printf("%s\n", sternzeile);
}

// Used when memory has run out, so the pieces go one by one through the handle already open,
// without being joined. If no log is held, nothing happens.
void abbruch_protokollieren(std::string_view grund) {
  if (!laufzustand.protokoll) return;
  Laufprotokoll& p = *laufzustand.protokoll;
  for (const std::string_view zeile : {std::string_view("\n  >>> ERROR <<<\n"), grund, std::string_view("\n\n")})
    datei_schreiben(p.datei, zeile);
  if (datei_vorhanden(p.alte_ergebnisse)) datei_schreiben(p.datei, p.hinweis);
  for (const char* zeile : {sternzeile, fehlerende, sternzeile}) datei_schreiben(p.datei, zeile);
  datei_schliessen(p.datei);
}

// "teil.bof" becomes "teil.letzter_erfolg.bof"; without an extension the addition stands at the
// end.
std::string alte_ergebnisse(const std::string& ergebnisdatei) {
  const std::string datei = datei_hinter_link(ergebnisdatei);
  const std::size_t punkt = endungspunkt(datei);
  return datei.substr(0, punkt) + ".letzter_erfolg" + (punkt == std::string::npos ? "" : datei.substr(punkt));
}

std::string hinweis_auf_alte_ergebnisse(const std::string& ergebnisdatei) {
  const std::string alte = alte_ergebnisse(ergebnisdatei);
  return datei_vorhanden(alte) ? hinweis(alte) : "";
}

void infomeldung_ausgeben(std::string_view) {}

void debug(std::string_view text) {
  const int modus = parameter_lesen(P_DEBUG);
  if (modus == 0) return;
  // Goes to the file named through viewer_tolvare_debugdateiname. One failed write turns debugging
  // off, so later calls do not try again.
  if (modus == 999) {
    if (!anhaengen(debugdatei, " " + std::string(text) + "\n")) parameter_schreiben(P_DEBUG, 0);
    return;
  }
  if (const std::string name = modellname_mit_endung(modus == 99 ? "bug" : "aof"); !name.empty())
    anhaengen(name, "  >> DEBUG >> " + std::string(text) + "\n");
}

void viewer_tolvare_debugdateiname(int speichern, char* name) {
  if (speichern)
    record_setzen(debugdatei, name);
  else
    record_setzen(name, debugdatei);
}

// An art of 1 sets the first mark, anything else the second. Marks at 12.5 s and 14 s give 1500.
// The limit, about 24.8 days in milliseconds, keeps the conversion to int defined.
int zeit_bestimmen(int art) {
  (art == 1 ? zeit1 : zeit2) = uhr_sekunden();
  constexpr double grenze = std::numeric_limits<int>::max();
  return static_cast<int>(std::clamp((zeit2 - zeit1) * 1000, -grenze, grenze));
}

// felder needs room for six ints, and the seconds come before minutes and hours.
int datum_bestimmen(int* felder) {
  const Datum d = datum_und_uhrzeit();
  const int werte[] = {d.jahr, d.monat, d.tag, d.sekunde, d.minute, d.stunde};
  std::copy(std::begin(werte), std::end(werte), felder);
  return 0;
}

// Measures from construction to the end of its scope and adds the seconds to slot 130 + art.
// Nested measurements each add their full span, so the inner time is contained in the outer one
// too.
Zeitmessung::Zeitmessung(int art_) : art(art_), start(uhr_sekunden()) {}
Zeitmessung::~Zeitmessung() { *rechendauer_lesen(art) += static_cast<float>(sekunden()); }
double Zeitmessung::sekunden() const { return uhr_sekunden() - start; }

}  // namespace korvex
