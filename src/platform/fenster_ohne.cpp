// The window without a screen: time passes and input comes only as the caller has put it in.
#include <algorithm>

#include "platform/ablage.h"
#include "platform/buchstaben.h"
#include "platform/fenster_intern.h"
#include "platform/tasten.h"

namespace korvex {

namespace {

int punktgroesse = 1;
// Moves only in abholen, by waiting and by a small step per event; zeit() hands out this same
// variable.
double uhr = 1;  // seconds
Rechteck ansicht;
std::string ablagetext;
Umschaltung gehalten = OHNE_UMSCHALTUNG;  // by the keys that were put in so far

void eingeben(Fensterereignis e) { ereignis_melden(e); }

// Waiting is done here, so that the clocks tick between the events around it.
bool abholen(double) {
  Fensterereignis e;
  for (;;) {
    if (!ereignis_nehmen(e)) return false;
    if (e.art != EREIGNIS_WARTEN) break;
    zeit_vergehen_lassen(uhr, e.x / 1000.);
  }
  // Each event gets a later time than the one before: after eingabe_warten(250) at 1.0 the next
  // event carries 1.251. It goes back to the front because fenster_runde takes it from the queue
  // itself.
  uhr += 0.001;
  e.zeit = uhr;
  ereignis_zuruecklegen(e);
  return true;
}

// A dialog that nobody will answer is none.
bool oeffnen(int fenster, const std::string&, int, int, long long eltern, const std::string&) {
  if (eltern) fensterfehler_merken("ohne Anzeige gibt es kein Parentfenster");
  // A dialog opens only if input for one is already queued, since otherwise its rounds would use
  // up the input meant for the main window.
  return eltern == 0 && (fenster == HAUPTFENSTER || dialogeingabe_vorhanden());
}

bool gl_lesen(Bild& bild) {
  bild = {};
  // Only the size is real: a view of 300 by 200 points at scale 2 gives 600 by 400. These are
  // pixels already, hence the scale of 1.
  bild_groesse(bild, ansicht.breite * punktgroesse, ansicht.hoehe * punktgroesse, 1);
  return true;
}

// clang-format off
const Anschluss ohne = {
    .massstab = [] { return punktgroesse; },
    .oeffnen = oeffnen,
    .anzeigen = [](int) {},
    .schliessen = [](int) {},
    .titel = [](const std::string&) {},
    .senden = [](int, const Bild&, Rechteck) {},
    .decke = [](const Bild&, const std::vector<Rechteck>&) {},
    .freigelegtes = [] {},
    .abholen = abholen,
    .zeit = [] { return uhr; },
    .gl_oeffnen = [](Rechteck lage) { ansicht = lage; return true; },
    .gl_lage = [](Rechteck lage) { ansicht = lage; },
    .gl_tauschen = [] {},
    .gl_lesen = gl_lesen,
    .text_setzen = [](const std::string& text) { ablagetext = text; return true; },
    .text_lesen = [](std::string& text) { text = ablagetext; return !text.empty(); },
    .bild_setzen = [](const std::string&) { return true; },
};
// clang-format on

}  // namespace

const Anschluss& anschluss_ohne_anzeige() { return ohne; }

// Belongs before fenster_oeffnen, which asks the connection for scale and window. The time and the
// clipboard text carry over from an earlier run.
void fenster_ohne_anzeige(int massstab) {
  punktgroesse = std::max(massstab, 1);
  gehalten = OHNE_UMSCHALTUNG;
  anschluss_setzen(ohne);
}

void eingabe_maus(int x, int y, int code, int unten) {
  eingeben({.art = EREIGNIS_MAUS, .x = x, .y = y, .code = code, .unten = unten, .umschaltung = gehalten});
}
void eingabe_mausklick(int x, int y) {
  eingabe_maus(x, y, MAUS_BEWEGT, 0);
  eingabe_maus(x, y, MAUS_LINKS, 1);
  eingabe_maus(x, y, MAUS_LINKS, 0);
}
void eingabe_taste(int taste, int unten) {
  for (const auto& [umschalter, art] : {std::pair{TASTE_SHIFT, SHIFT_GEHALTEN}, {TASTE_STRG, STRG_GEHALTEN}})
    if (taste == umschalter) gehalten = unten ? art : OHNE_UMSCHALTUNG;
  eingeben({.art = EREIGNIS_TASTE, .code = taste, .unten = unten});
}
void eingabe_text(std::string_view text) {
  while (!text.empty()) {
    // The loop relies on buchstabe_lesen taking the letter it returns off the front of `text`.
    const unsigned zeichen = buchstabe_lesen(text);
    for (const int unten : {1, 0}) eingeben({.art = EREIGNIS_TASTE, .unten = unten, .zeichen = zeichen});
  }
}
// Of several sizes in the queue only the newest arrives, unless an eingabe_aufruf stands between
// them.
void eingabe_groesse(int breite, int hoehe) { eingeben({.art = EREIGNIS_GROESSE, .x = breite, .y = hoehe}); }
void eingabe_schliessen() { eingeben({.art = EREIGNIS_SCHLIESSEN}); }
// Used up in abholen, so it does not reach verteilen in the main loop.
void eingabe_warten(int millisekunden) { eingeben({.art = EREIGNIS_WARTEN, .x = millisekunden}); }
void eingabe_aufruf(std::function<void()> aufruf) { eingeben({.art = EREIGNIS_AUFRUF, .aufruf = std::move(aufruf)}); }

void eingabe_dialog_taste(int taste) {
  for (const int unten : {1, 0}) eingeben({.art = EREIGNIS_TASTE, .fenster = VORDERSTER_DIALOG, .code = taste, .unten = unten});
}
void eingabe_dialog_text(std::string_view text) {
  // Letters for a dialog are put in as presses only, without the release that eingabe_text adds.
  while (!text.empty())
    eingeben({.art = EREIGNIS_TASTE, .fenster = VORDERSTER_DIALOG, .unten = 1, .zeichen = buchstabe_lesen(text)});
}

}  // namespace korvex
