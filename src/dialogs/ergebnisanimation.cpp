// Shows the load cases one after another, in one colour range for all of them.
#include <algorithm>
#include <string>

#include "formats/lastfaelle.h"
#include "model/einstellungen.h"
#include "results/ergebnisanzeige.h"
#include "toolkit/ansicht.h"
#include "toolkit/button.h"
#include "toolkit/eingabe.h"
#include "toolkit/tastenfilter.h"
#include "viewer/dialog.h"
#include "viewer/ergebniswahl.h"

namespace korvex {

namespace {

// Plays the load cases of the open results on a timer. The button toggles through umschalten,
// which takes over the entries and starts the timer; on a tick auswerten calls weiter, which steps
// lastfall, loads that case and widens the colour range in grenzen_erweitern. The range is held in
// grenzen and counted by gesehene_faelle, so both have to be reset when the dialog opens, while a
// change of the shown quantity resets the count alone. oeffnen remembers the display in vorher,
// and closing stops the run before it puts that display back.
constexpr int eine_stunde = 3600000;  // milliseconds
enum { UMSCHALTEN = 11 };

constexpr Text werte = "CO_Animationswerte", knopf = "BT_AnimationStart", spannung = "RB_AnimationSpannung",
               minimum = "EY_AnimationMin", maximum = "EY_AnimationMax", ueberhoehung = "EY_AnimationUeberhoehung",
               zeit = "EY_AnimationZeit", nummer = "EY_AnimationLastfall";

constexpr Dialogmodus modi[] = {{.schluessel = 100002, .menue = "MI_Ergebnisanimation", .titel = "Ergebnisanimation"}};
constexpr Dialogteil teile[] = {
    {werte, "", 0, 0, 215, 360},
    {"LB_AnimationMin", werte, 10, 0, 75, 20, "Minimum:"},
    {minimum, werte, 90, 25, 124, 20, "", "minimaler Wert der Ergebnispalette, kleinere Werte werden weiss dargestellt",
     EINGABE_ZAHL},
    {"LB_AnimationMax", werte, 10, 50, 75, 20, "Maximum:"},
    {maximum, werte, 90, 75, 124, 20, "", "maximaler Wert der Ergebnispalette, groessere Werte werden weiss dargestellt",
     EINGABE_ZAHL},
    {"LB_AnimationUeberhoehung", werte, 10, 100, 204, 20, "Verschiebungsueberhoehung:"},
    {ueberhoehung, werte, 90, 125, 124, 20, "",
     "die Verschiebungswerte des verformten Bauteils werden mit dem Ueberhoehungsfaktor multipliziert, dadurch werden "
     "Verformungen deutlicher sichtbar",
     EINGABE_GROESSE},
    {"LB_AnimationZeit", werte, 10, 150, 200, 20, "Zeitintervall:"},
    {zeit, werte, 90, 175, 124, 20, "", "Intervall in Millisekunden nachdem das zeitlich naechste Ergebnis eingeblendet wird",
     EINGABE_NUMMER},
    {spannung, werte, 10, 205, 204, 20, "Mises-Vergleichsspannung", "die Mises-Vergleichspannungen des Bauteils werden animiert"},
    {"RB_AnimationVerschiebung", werte, 10, 230, 204, 20, "Verschiebung", "die Verschiebunsgwerte des Bauteils werden animiert",
     0, ANGEKREUZT},
    {knopf, werte, 10, 265, 204, 20, "start", "", BUTTON_WEISS},
    {"LB_AnimationLastfall", werte, 10, 305, 200, 20, "dargestellter Lastfall:"},
    {nummer, werte, 90, 330, 124, 20, "",
     "die Nummer des dargestellten Ergebnis wird angezeigt, im Eingabefeld kann nichts geaendert/eingegeben werden",
     EINGABE_NUMMER},
};
constexpr Steuerung steuerungen[] = {{knopf, UMSCHALTEN}, {"KW_ANIMATION", TAKT}};

// The type that an entry gets back when the run stops; while it runs the entry is locked.
struct Feld {
  Text entry;
  int typ;
};
// The types have to agree with those in teile, else an entry would accept something else after the
// first stop. The case number is among them because umschalten reads from it where to begin.
constexpr Feld felder[] = {{minimum, EINGABE_ZAHL},
                           {maximum, EINGABE_ZAHL},
                           {ueberhoehung, EINGABE_GROESSE},
                           {zeit, EINGABE_NUMMER},
                           {nummer, EINGABE_NUMMER}};

bool laeuft = false;
// Counted from 1. It is the case shown last, so a start with 1 in the entry shows case 2 first if
// there are several.
int lastfall = 1;
Ergebnisanzeige vorher;

// A limit that nobody types widens until every case of the shown quantity has been seen, and then holds.
struct Grenze {
  Text entry;
  float (*lesen)();
  void (*schreiben)(float);
  float (*weitere)(float, float);
  float vorgeschlagen = 0;  // what the entry says unless somebody types
  // Set once a typed value differs from the proposal, and kept until the dialog is opened again.
  bool fest = false;
};
Grenze grenzen[] = {{minimum, Ergebnisminimum_lesen, Ergebnisminimum_schreiben, [](float a, float b) { return std::min(a, b); }},
                    {maximum, Ergebnismaximum_lesen, Ergebnismaximum_schreiben, [](float a, float b) { return std::max(a, b); }}};
// Loads since the range was begun, not case numbers; 0 makes the next case set the range instead
// of widening it.
int gesehene_faelle = 0;
bool mit_spannungen = false;

// Anything but exactly one readable number gives vorgabe, so an empty entry keeps the value in
// use.
float zahl_lesen(Text entry, float vorgabe) {
  float wert = vorgabe;
  return zahlen_lesen(entry, {&wert, 1}) == 1 ? wert : vorgabe;
}

void anhalten() {
  laeuft = false;
  kwTimer_stoppen(KW_ANIMATION);
}

void umschalten() {
  laeuft = !laeuft;
  kwButton_Text_setzen(knopf, einaus_sprache(laeuft ? "stop" : "start"));
  kwButton_Update(knopf);
  for (const Feld& f : felder) kwEntry_Typ_setzen(f.entry, laeuft ? EINGABE_GESPERRT : f.typ);
  // Stopping ends here, before the entries are read: what is typed takes effect at the next start.
  if (!laeuft) return anhalten();
  lastfall = ganzzahl_lesen(nummer, 1, 0, static_cast<int>(lastfaelle().size()));
  for (Grenze& g : grenzen) {
    const float wert = zahl_lesen(g.entry, g.vorgeschlagen);
    // An entry that still reads as proposed goes on widening after a pause. With 12.5 proposed and
    // 20 typed, the limit is fixed at 20 for the cases that follow.
    if (wert != g.vorgeschlagen) g.fest = true;
    g.schreiben(wert);
  }
  Ueberhoehung_schreiben(zahl_lesen(ueberhoehung, Ueberhoehung_lesen()));
  kwTimer_starten(KW_ANIMATION, ganzzahl_lesen(zeit, 100, 1, eine_stunde));
}

void grenzen_erweitern() {
  const bool anfang = gesehene_faelle == 0;
  // With five cases the count is 0 to 4 for the first five loads, which pass; the sixth returns
  // here and the range holds.
  if (gesehene_faelle++ >= static_cast<int>(lastfaelle().size())) return;
  // Saved before the range of the new case is determined, because g.lesen() is used below for that
  // new value. The order is that of grenzen: minimum, then maximum.
  const float bisher[] = {Ergebnisminimum_lesen(), Ergebnismaximum_lesen()};
  ergebnis_defaultminmax_bestimmen();
  for (std::size_t i = 0; i < std::size(grenzen); ++i) {
    Grenze& g = grenzen[i];
    // A typed limit is put back, the first case sets the limit, a later one widens it. Cases from
    // 2 to 50 and from -3 to 40 give 2 to 50, then -3 to 50.
    g.schreiben(g.fest ? bisher[i] : anfang ? g.lesen() : g.weitere(bisher[i], g.lesen()));
    // The proposal follows the widened limit, else the next start would take it for a typed one.
    if (!g.fest) g.vorgeschlagen = g.lesen();
    zahl_zeigen(g.entry, g.lesen());
    kwEntry_Update(g.entry);
  }
}

// The stresses that the case has, on the deformed part.
void lastfall_laden() {
  // The button can be changed during a run. Stresses and displacements have different ranges, so
  // the count starts again and the limits that are not typed begin with this case.
  if (const bool spannungen = kwRadiobutton_Markierung_lesen(spannung); spannungen != mit_spannungen) {
    mit_spannungen = spannungen;
    gesehene_faelle = 0;
  }
  lastfall_markieren(lastfall, mit_spannungen);
  Ergebniskey_schreiben(0);  // an attribute that was shown
  Ergebniskomponente_schreiben(0);
  ergebnis_einlesen(GEZEIGT);
  // Comes after the reading, since the limits are taken from the case that is now loaded.
  grenzen_erweitern();
}

int weiter() {
  // A tick that still arrives after the stop must not load another case.
  if (!laeuft) return 0;
  ergebnisstand_pruefen();
  // Without cases the remainder below would divide by zero. The toggle also unlocks the entries
  // and resets the button.
  if (lastfaelle().empty()) return umschalten(), 0;
  // Goes round: with five cases 4 becomes 5, and 5 becomes 5 % 5 + 1 = 1.
  lastfall = lastfall % static_cast<int>(lastfaelle().size()) + 1;
  lastfall_laden();
  kwEntry_Text_setzen(nummer, std::to_string(lastfall));
  kwEntry_Update(nummer);
  return 1;
}

int auswerten(int ereignis) {
  if (ereignis == TAKT) return weiter();
  if (ereignis == UMSCHALTEN) return umschalten(), 0;
  if (ereignis != ABBRUCH) return -1;
  // Stopped first, so that no tick replaces the display that is restored next.
  if (laeuft) umschalten();
  ergebnisanzeige_herstellen(vorher);
  return 1;
}

bool oeffnen(Text) {
  if (!Ergebnis_lesen()) return ablehnen("es sind keine Ergebnisse eingeblendet");
  // Has to be taken before the first case is loaded, as the run changes the case, the limits and
  // the magnification.
  vorher = ergebnisanzeige_merken();
  gesehene_faelle = 0;
  for (Grenze& g : grenzen) {
    g.vorgeschlagen = g.lesen();
    // Limits typed in an earlier session no longer hold; the entries begin with those of the
    // current display.
    g.fest = false;
    zahl_zeigen(g.entry, g.vorgeschlagen);
  }
  zahl_zeigen(ueberhoehung, Ueberhoehung_lesen());
  kwEntry_Text_setzen(zeit, "100");
  kwEntry_Text_setzen(nummer, "1");
  return true;
}

}  // namespace

extern const Dialog dialog_ergebnisanimation = {.name = "Ergebnisanimation",
                                                .auswerten = auswerten,
                                                .oeffnen = oeffnen,
                                                .modi = modi,
                                                .teile = teile,
                                                .steuerungen = steuerungen,
                                                .merkmale = NUR_ANSICHT,
                                                .sprache = einaus_sprache,
                                                .hilfe = "physik/ErgebnisseAnimation"};

}  // namespace korvex
