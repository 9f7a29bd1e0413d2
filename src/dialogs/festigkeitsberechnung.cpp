// A computation from the window: the model goes into a deck, the program starts itself with it, and the dialog follows the
// run log until the results are there.
//
//   deck.inp ─► KORVEX INPUT=deck.inp ─► deck.aof ─► text box
//                                   └──► deck.bof ─► the 3D view
#include <algorithm>
#include <fstream>
#include <span>
#include <string>
#include <utility>
#include <vector>

#include "graphics/ansichtsbild.h"
#include "graphics/legende.h"
#include "model/einstellungen.h"
#include "model/element.h"
#include "model/fensterwarnungen.h"
#include "model/knoten.h"
#include "model/property.h"
#include "model/protokoll.h"
#include "model/randbedingungsziele.h"
#include "model/text.h"
#include "model/topologie.h"
#include "model/verweise.h"
#include "platform/datei.h"
#include "platform/prozess.h"
#include "toolkit/ansicht.h"
#include "toolkit/button.h"
#include "toolkit/container.h"
#include "toolkit/label.h"
#include "toolkit/menue.h"
#include "toolkit/textfeld.h"
#include "toolkit/zeichnen.h"
#include "viewer/dateien.h"
#include "viewer/dialog.h"
#include "viewer/ergebniswahl.h"
#include "viewer/rueckfragen.h"

namespace korvex {

namespace {

enum { STARTEN = 11, DECK_ZEIGEN = 12, LOG_ZEIGEN = 13 };

constexpr Text log_ansicht = "CO_FestigkeitsberechnungBerechnung", deck_ansicht = "CO_FestigkeitsberechnungInput",
               log_text = "TB_FestigkeitsberechnungBerechnung", deck_text = "TB_FestigkeitsberechnungInput",
               log_titel = "LB_FestigkeitsberechnungBerechnung", deck_titel = "LB_FestigkeitsberechnungInput",
               zum_deck = "BT_FestigkeitsberechnungInput", debuggen = "CB_FestigkeitsberechnungDebug",
               sortierung = "CB_FestigkeitsberechnungKnotensortierung";
constexpr const char* sortierprogramm = "nummerierung";

constexpr Dialogmodus modi[] = {
    {.schluessel = 500002, .menue = "MI_FestigkeitsberechnungBerechnenStart", .titel = "Festigkeitsberechnung"}};
constexpr Dialogteil teile[] = {
    {log_ansicht, "", 0, 0, 560, 450},
    {"BT_FestigkeitsberechnungStart", log_ansicht, 10, 0, 32, 32, "", "Berechnung starten", BUTTON_WEISS, 0, "Rechnen"},
    {zum_deck, log_ansicht, 181, 0, 32, 32, "",
     "nach abgeschlossener Berechnung kann im Textfeld die Geometriedatei editiert werden", BUTTON_WEISS, VERBORGEN, "Protokoll"},
    {debuggen, log_ansicht, 10, 40, 150, 20, "debuggen",
     "die bei der Berechnung durchgefuehrten Operationen werden protokolliert"},
    {sortierung, log_ansicht, 10, 65, 204, 20, "externe Knotensortierung",
     "die notwendige Neunummerierung der Knoten wird durch einen externen Funktionsaufruf durchgefuehrt", 0, ANGEKREUZT},
    {log_titel, log_ansicht, 10, 90, 540, 20, "Protokoll der Berechnung:"},
    {log_text, log_ansicht, 10, 115, 540, 325},
    {deck_ansicht, "", 0, 0, 560, 400, "", "", 0, VERBORGEN},
    {"BT_FestigkeitsberechnungBerechnung", deck_ansicht, 181, 0, 32, 32, "",
     "nach abgeschlossener Berechnung wird im Textfeld das Berechnungsprotokoll dargestellt", BUTTON_WEISS, 0, "Protokoll"},
    {deck_titel, deck_ansicht, 10, 40, 540, 20, "Berechnungsdatei:"},
    {deck_text, deck_ansicht, 10, 65, 540, 325},
};
constexpr Steuerung steuerungen[] = {{"BT_FestigkeitsberechnungStart", STARTEN},
                                     {zum_deck, DECK_ZEIGEN},
                                     {"BT_FestigkeitsberechnungBerechnung", LOG_ZEIGEN},
                                     {"KW_UEBERWACHUNG", TAKT}};

// The run that is being followed, or the last one.
struct Lauf {
  std::string deck;
  int aenderungen = 0;  // of the model that are in the deck
  int prozess = -1;
  bool verfolgt = false;
  std::streamoff gelesen = 0;                      // of its log, up to the last whole line
  std::string erster_fehler = {}, warnungen = {};  // what the message at the end repeats, in German
  std::string* meldung = nullptr;                  // the one of them that the next line belongs to
  int zeilen = 0;                                  // that it has got
};
Lauf lauf;

std::string neben(const std::string& deck, const char* endung) { return deck.substr(0, deck.size() - 3) + endung; }
std::string neben_dem_deck(const char* endung) { return neben(lauf.deck, endung); }

void titel_setzen(Text label, Text text, const std::string& datei) {
  kwLabel_Text_setzen(label, std::string(physik_sprache(text)) + " " + datei.substr(datei.rfind('/') + 1));
}

void textbox_leeren(Text box) { kwTextbox_Zeilen_loeschen(box, 1, textende); }

void ansicht_wechseln(bool deck) {
  kwContainer_Sichtbarkeit_setzen(log_ansicht, !deck);
  kwContainer_Sichtbarkeit_setzen(deck_ansicht, deck);
  dialog_anordnen();
}

// ---- Start

// What an earlier run has written there would be shown as that of the new one. The reason why it has to stay, else nothing.
Text log_leeren(const std::string& deck) {
  constexpr Text laeuft_schon = "diese Datei wird schon berechnet";
  Ausgabedatei log;
  if (datei_wird_geschrieben(neben(deck, "bof"))) return laeuft_schon;  // the log of that run may have been deleted
  if (datei_an_ort_oeffnen(log, neben(deck, "aof"))) return {};
  return log.vergeben ? laeuft_schon : "die Berechnungsdatei kann nicht geschrieben werden";
}

std::vector<std::string> programmaufruf() {
  std::vector<std::string> aufruf = {programmdatei(), "INPUT=" + lauf.deck};
  if (kwCheckbutton_Checkbox_lesen(debuggen)) aufruf.emplace_back("DEBUG");
  if (!programm_suchen(sortierprogramm).empty() && kwCheckbutton_Checkbox_lesen(sortierung)) aufruf.emplace_back("METIS");
  return aufruf;
}

// As the surface does from which a body was meshed. With a material it would be a skin that makes the part stiffer.
bool liegt_auf_volumen(int property) {
  const Knotenelemente netz = knotenelemente_bestimmen();
  const auto ecken = [](int e) {
    return std::span(elementknoten_lesen(e) + 1, static_cast<std::size_t>(elementgestalt(elementtyp_lesen(e)).ecken));
  };
  const auto bedeckt = [&](int schale, int e) {
    return elementgestalt(elementtyp_lesen(e)).dimension == 3 &&
           std::ranges::all_of(ecken(schale), [&](int k) { return std::ranges::find(ecken(e), k) != ecken(e).end(); });
  };
  bool gefunden = false;
  for (int schale = 1; schale <= element_anzahl(); ++schale) {
    if (elementproperty_lesen(schale) != property) continue;
    gefunden = ist_schale(elementtyp_lesen(schale)) &&
               std::ranges::any_of(netz.am_knoten(ecken(schale)[0]), [&](int e) { return bedeckt(schale, e); });
    if (!gefunden) break;
  }
  return gefunden;
}

// Who wanted a solid part may have read its surface alone: a thickness would make a hollow one of it.
Text ohne_material(int property) {
  const auto blech = [=](int e) { return elementproperty_lesen(e) == property && ist_schale(elementtyp_lesen(e)); };
  if (liegt_auf_volumen(property))
    return "der Property %s fehlt das Material. Sie liegt auf Volumen. Diente sie nur zum Vernetzen, ihre Elemente loeschen";
  if (ersten_suchen(element_anzahl(), blech))
    return "der Property %s fehlt das Material. Sie liegt auf Flaechen. Ein Volumen entsteht beim Einlesen mit 'Volumen'";
  return "der Property %s fehlt das Material";
}

int starten() {
  if (lauf.verfolgt) {
    melden("diese Berechnung laeuft noch: ", lauf.deck);
    return 0;
  }
  const std::vector<bool> benannt = benannte_saetze(PROPERTIES);
  const auto fehlt_material = [&](int p) { return benannt[p] && property_ohne_material(p); };
  if (const int p = ersten_suchen(property_anzahl(), fehlt_material))
    return ablehnen(formatiert(physik_sprache(ohne_material(p)), propertyname(p)));
  const auto fehlt_masse = [&](int p) {
    const int* werte = propertytyp_lesen(p) == PROPERTY_MASSE && benannt[p] ? propertywerte_lesen(p) : nullptr;
    return werte && werte[0] > 0 && !(integer2float(werte[1]) > 0);
  };
  if (const int p = ersten_suchen(property_anzahl(), fehlt_masse))
    return ablehnen(formatiert(physik_sprache("der Property %s fehlt die Masse"), propertyname(p)));
  const std::string deck = ausgabedatei_erfragen(".in2", {".inp"}, "Berechnungsdatei waehlen", deck_vorschlagen());
  if (deck.empty() || !ueberschreiben_erlaubt(deck, true)) return 0;
  if (const Text grund = log_leeren(deck); !grund.empty()) return ablehnen(grund);
  lauf = {.deck = deck, .aenderungen = modellaenderungen};
  textbox_leeren(log_text);
  textbox_leeren(deck_text);
  kwButton_Sichtbarkeit_setzen(zum_deck, 0);
  titel_setzen(log_titel, "Protokoll der Berechnung:", neben_dem_deck("aof"));
  dialog_anordnen();
  if (!deck_schreiben(lauf.deck, 1)) return ablehnen("die Berechnungsdatei kann nicht geschrieben werden");
  berechnungsdatei_merken(deck);
  if (prozess_starten(programmaufruf(), &lauf.prozess) != 0) return ablehnen("die Berechnung kann nicht gestartet werden");
  lauf.verfolgt = true;
  kwTimer_starten(KW_UEBERWACHUNG, 1000);
  return 0;
}

// ---- Following the log

enum Ende { LAEUFT, ERFOLG, FEHLER_IM_LAUF };

void meldung_beginnen(std::string& meldung) {
  if (!meldung.empty()) meldung += "\n";  // a line stays free between two of them
  lauf.meldung = &meldung;
  lauf.zeilen = 0;
}

// An error stands below its heading, a warning below its first line; both end with an empty one. The first error is the reason
// for what follows, and a warning may come in every time step.
void meldung_merken(const std::string& zeile) {
  constexpr int hoechstens = 8;
  const std::string text = zeile.substr(zeile.starts_with(' '));
  if (text.empty()) lauf.meldung = nullptr;
  if (ist_fensterwarnung(zeile) && lauf.warnungen.find(text) == text.npos) meldung_beginnen(lauf.warnungen);
  if (lauf.meldung && ++lauf.zeilen <= hoechstens)
    *lauf.meldung += (lauf.meldung->empty() ? "" : "\n") + (lauf.zeilen < hoechstens ? text : "...");
  if (zeile.ends_with(">>> ERROR <<<") && lauf.erster_fehler.empty()) meldung_beginnen(lauf.erster_fehler);
}

// A table of the log stands in columns of equal letters, which those of the window are not: what is behind a gap, and each number
// behind another one, ends where its column ends.
std::string in_spalten(Text zeile) {
  constexpr double spaltenbreite = 6.5;  // a number of ten characters and the blank before it just fit
  std::string text;
  bool nach_zahl = false;
  for (std::size_t i = 0, ende; i < zeile.size(); i = ende) {
    const std::size_t anfang = std::min(zeile.find_first_not_of(' ', i), zeile.size());
    ende = std::min(zeile.find(' ', anfang), zeile.size());
    const Text wort = zeile.substr(anfang, ende - anfang);
    float wert;
    const bool zahl = floatwert_lesen(wort, &wert) == 0;
    if (anfang > i) text += ' ';
    if (anfang > i + 1 || (zahl && nach_zahl))
      while (kwTextbreite(text + ' ') + kwTextbreite(wort) <= spaltenbreite * static_cast<double>(ende)) text += ' ';
    text += wort;
    nach_zahl = zahl;
  }
  return text;
}

// Shows every whole line that is new, without the blank in front.
Ende log_lesen() {
  std::ifstream log(neben_dem_deck("aof"), std::ios::binary);
  log.seekg(lauf.gelesen);
  std::string zeile;
  while (std::getline(log, zeile) && !log.eof()) {
    lauf.gelesen = log.tellg();
    kwTextbox_Zeile_einfuegen(log_text, textende, in_spalten(Text(zeile).substr(zeile.empty() ? 0 : 1)));
    meldung_merken(zeile);
    if (zeile.starts_with(" **** KORVEX erfolgreich ")) return ERFOLG;
    if (zeile.starts_with(" **** KORVEX mit Fehlern ")) return FEHLER_IM_LAUF;
  }
  return LAEUFT;
}

// Colours of an earlier run would pass for those of this one. Their file stays. What went wrong often has its cause, and the
// remedy, in a warning.
void fehlschlag_melden() {
  ergebnisauswahl_leeren();
  kwMenubar_Update("MB_Menubar");
  viewer_zeichnen(1);
  std::string text = lauf.erster_fehler.empty() ? std::string(physik_sprache("die Berechnung wurde abgebrochen"))
                                                : logmeldung_uebersetzen(lauf.erster_fehler);
  if (!lauf.warnungen.empty()) text += "\n\n" + logmeldung_uebersetzen(lauf.warnungen);
  melden({}, text);
}

void verfolgen() {
  if (!lauf.verfolgt) return;
  const bool am_leben = prozess_laeuft(lauf.prozess);  // asked first: what it wrote before its end is read now
  const Ende ende = log_lesen();
  if (ende == LAEUFT && !am_leben) {
    kwTextbox_Zeile_einfuegen(log_text, textende, physik_sprache("die Berechnung wurde abgebrochen"));
    if (const std::string hinweis = hinweis_auf_alte_ergebnisse(neben_dem_deck("bof")); !hinweis.empty())
      kwTextbox_Zeile_einfuegen(log_text, textende, gekuerzt(hinweis));
  }
  kwTextbox_Update(log_text);
  if (ende == LAEUFT && am_leben) return;
  lauf.verfolgt = false;
  kwTimer_stoppen(KW_UEBERWACHUNG);
  kwButton_Sichtbarkeit_setzen(zum_deck, 1);
  dialog_anordnen();
  if (deck_vorschlagen() != lauf.deck)  // another model has come meanwhile
    return melden("das berechnete Modell ist nicht mehr geoeffnet. Wie die Berechnung ausging, steht in ", neben_dem_deck("aof"));
  if (ende != ERFOLG) return fehlschlag_melden();
  if (ergebnisse_oeffnen(neben_dem_deck("bof"), true) &&
      std::exchange(aenderungen_im_ergebnis, lauf.aenderungen) != lauf.aenderungen)
    viewer_zeichnen(1);
  if (!lauf.warnungen.empty()) melden({}, logmeldung_uebersetzen(lauf.warnungen));
}

// ---- The deck

int deck_zeigen() {
  constexpr int viele_knoten = 1000;
  if (kwTextbox_Zeilenanzahl(deck_text) == 0) {
    if (knoten_anzahl() > viele_knoten &&
        !bestaetigen(
            physik_sprache("die Geometriedatei ist sehr gross. Es ist besser, sie mit einem externen Editor einzulesen")))
      return 0;
    std::ifstream deck(lauf.deck);
    for (std::string zeile; std::getline(deck, zeile);) kwTextbox_Zeile_einfuegen(deck_text, textende, zeile);
    kwTextbox_Eingabe_abschliessen(deck_text);
    titel_setzen(deck_titel, "Berechnungsdatei:", lauf.deck);
  }
  ansicht_wechseln(true);
  return 0;
}

int auswerten(int ereignis) {
  switch (ereignis) {
    case STARTEN: return starten();
    case DECK_ZEIGEN: return deck_zeigen();
    case LOG_ZEIGEN: ansicht_wechseln(false); return 0;
    case TAKT: verfolgen(); return 0;
    default: return -1;
  }
}

// A run goes on while the dialog is closed; what it wrote meanwhile comes now.
bool oeffnen(Text) {
  kwCheckbutton_Sichtbarkeit_setzen(sortierung, !programm_suchen(sortierprogramm).empty());
  kwContainer_Sichtbarkeit_setzen(log_ansicht, 1);
  kwContainer_Sichtbarkeit_setzen(deck_ansicht, 0);
  if (lauf.verfolgt) return true;
  kwLabel_Text_setzen(log_titel, physik_sprache("Protokoll der Berechnung:"));
  kwButton_Sichtbarkeit_setzen(zum_deck, 0);
  textbox_leeren(log_text);
  return true;
}

}  // namespace

extern const Dialog dialog_festigkeitsberechnung = {.name = "Festigkeitsberechnung",
                                                    .auswerten = auswerten,
                                                    .oeffnen = oeffnen,
                                                    .modi = modi,
                                                    .teile = teile,
                                                    .steuerungen = steuerungen,
                                                    .sprache = physik_sprache,
                                                    .hilfe = "physik/FestigkeitsberechnungBerechnen"};

}  // namespace korvex
