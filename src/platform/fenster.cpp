/*
 * Runs the main window on one queue of events: the connection's abholen fills it, ereignis_nehmen
 * drops what is out of date, and verteilen hands the rest to the calls in Fensterrufe or to the
 * dialogs. Drawing goes into a picture in memory; schirm_zeigen collects the rectangles that
 * changed, and bild_senden sends them at the start of the next round. Clocks tick only in a round
 * that found no event. A dialog may run fenster_runde from inside a call, so queue, clocks and end
 * flag can have changed by the time a call returns.
 */
#include "platform/fenster.h"

#include <algorithm>
#include <deque>

#include "platform/fenster_intern.h"
#include "platform/tasten.h"

namespace korvex {

namespace {

constexpr long long wenig = 4000;         // points that may be sent without need
constexpr double kuerzester_takt = 0.01;  // seconds; an animation asks for one millisecond

struct Zeitgeber {
  int id;
  double takt, faellig;
};

const Anschluss* verbunden = nullptr;
std::deque<Fensterereignis> schlange;
std::vector<Zeitgeber> zeitgeber;
Fensterrufe rufe;
Bild bildschirm;
std::vector<Rechteck> geaendert;  // parts of the picture that the window does not show yet
bool offen = false, beendet = false;
int endwert = 0;
// Code -1 stands for no key, as an event carries a virtual key or 0.
Fensterereignis verschluckt{.art = EREIGNIS_TASTE, .code = -1};
std::vector<int> tickende;  // clocks whose call is still on its way: it may wait for an answer
std::string fehlergrund;
double eingabe = 0;  // when the input at hand was made
Umschaltung gehalten = OHNE_UMSCHALTUNG;

// The argument types come from the function pointer alone, and the values convert to them. A call
// that was not set is skipped.
template <class... Argumente>
void rufen(void (*ruf)(Argumente...), std::type_identity_t<Argumente>... argumente) {
  if (ruf) ruf(argumente...);
}

// A key that is held down comes again and again: what it has answered once is enough.
bool zu_verschlucken(const Fensterereignis& e) {
  if (e.art != EREIGNIS_TASTE || e.code != verschluckt.code || e.zeichen != verschluckt.zeichen) return false;
  // The release is swallowed as well and ends it: press, repeat and release are dropped, the next
  // press is heard.
  if (!e.unten) verschluckt.code = -1;
  return true;
}

void taste_verteilen(const Fensterereignis& e) {
  // A key with both a letter and a code goes to zeichen alone. With Ctrl held the letter is 0, so
  // the same key arrives at taste.
  if (e.zeichen) {
    rufen(rufe.zeichen, e.zeichen, e.unten);
  } else if (e.code) {
    rufen(rufe.taste, e.code, e.unten);
  }
}

void groesse_verteilen(int breite, int hoehe) {
  if (breite == bildschirm.breite && hoehe == bildschirm.hoehe) return;
  // The picture gets its new size before the call, which draws into it.
  bild_groesse(bildschirm, breite, hoehe, anzeige_massstab());
  rufen(rufe.groesse, breite, hoehe);
}

bool ist_eingabe(const Fensterereignis& e) {
  return e.art == EREIGNIS_MAUS || e.art == EREIGNIS_TASTE || e.art == EREIGNIS_SCHLIESSEN;
}

void verteilen(const Fensterereignis& e) {
  if (zu_verschlucken(e)) return;
  if (e.fenster != HAUPTFENSTER) return dialog_ereignis(e);
  // Only input is held back by a dialog; sizes, lost pictures and queued calls for the main window
  // go on below.
  if (offene_dialoge() && ist_eingabe(e)) return dialog_aufheben(e);
  eingabe = e.zeit;
  if (e.art == EREIGNIS_MAUS) gehalten = e.umschaltung;
  switch (e.art) {
    case EREIGNIS_MAUS: rufen(rufe.maus, e.x, e.y, e.code, e.unten); break;
    case EREIGNIS_TASTE: taste_verteilen(e); break;
    case EREIGNIS_GROESSE: groesse_verteilen(e.x, e.y); break;
    case EREIGNIS_SCHLIESSEN: rufe.schliessen ? rufe.schliessen() : fenster_beenden(0); break;
    case EREIGNIS_AUFRUF: e.aufruf(); break;
    case EREIGNIS_NEUZEICHNEN: rufen(rufe.ansicht); break;
    case EREIGNIS_WARTEN: break;
  }
}

// A tick may run further rounds while a dialog waits. Its clock is then left out both here and in
// wartezeit, which would otherwise report it as due without end.
bool tickt_gerade(const Zeitgeber& z) { return std::find(tickende.begin(), tickende.end(), z.id) != tickende.end(); }

// The one that is due first.
Zeitgeber* naechster_zeitgeber() {
  Zeitgeber* naechster = nullptr;
  for (Zeitgeber& z : zeitgeber)
    if (!tickt_gerade(z) && (!naechster || z.faellig < naechster->faellig)) naechster = &z;
  return naechster;
}

// A tick that took long does not pile up others behind it.
void zeitgeber_ausfuehren(double jetzt) {
  Zeitgeber* z = naechster_zeitgeber();
  if (!z || z->faellig > jetzt) return;
  // Counted from now, not from the missed time: a clock of 0.1 s due at 5.0 and reached at 5.35 is
  // next due at 5.45. All use of z ends before the call returns, since the call may start or stop
  // clocks and so move the vector.
  z->faellig = jetzt + z->takt;
  tickende.push_back(z->id);
  rufen(rufe.uhr, z->id);
  tickende.pop_back();
}

// Seconds until the next tick, 0 if it is overdue, and -1, which abholen takes as for ever, if no
// clock can tick.
double wartezeit() {
  const Zeitgeber* z = naechster_zeitgeber();
  return z ? std::max(z->faellig - anschluss().zeit(), 0.) : -1;
}

}  // namespace

const Anschluss& anschluss() { return verbunden ? *verbunden : x11_anschluss(); }
void anschluss_setzen(const Anschluss& neu) { verbunden = &neu; }

void ereignis_melden(const Fensterereignis& e) { schlange.push_back(e); }
void ereignis_zuruecklegen(const Fensterereignis& e) { schlange.push_front(e); }

bool dialogeingabe_vorhanden() {
  return std::any_of(schlange.begin(), schlange.end(), [](const Fensterereignis& e) { return e.fenster != HAUPTFENSTER; });
}

bool ereignis_nehmen(Fensterereignis& e) {
  while (!schlange.empty()) {
    e = schlange.front();
    schlange.pop_front();
    const auto ueberholt = [&](const Fensterereignis& a) { return a.art == e.art && a.fenster == e.fenster; };
    if (e.art == EREIGNIS_GROESSE || e.art == EREIGNIS_NEUZEICHNEN) {
      // A later size or loss of the same window replaces this one even with other events between
      // them, but not across a queued call, which has to find the state as it was at its turn.
      const auto naechstes = std::find_if(schlange.begin(), schlange.end(),
                                          [&](const Fensterereignis& a) { return ueberholt(a) || a.art == EREIGNIS_AUFRUF; });
      if (naechstes != schlange.end() && ueberholt(*naechstes)) continue;
    }
    // Moves are merged only when they are direct neighbours: move, press, move keeps both, so the
    // press still follows the move that led to it.
    if (e.art == EREIGNIS_MAUS && e.code == MAUS_BEWEGT && !schlange.empty() && ueberholt(schlange.front()) &&
        schlange.front().code == MAUS_BEWEGT)
      continue;
    return true;
  }
  return false;
}

// Works only if `uhr` is the variable that the connection's zeit() returns, because wartezeit
// measures from there. With 0.25 s to pass from 1.0 and a clock of 0.1 s started at 1.0, it ticks
// at 1.1 and 1.2; 1.3 lies beyond the end, and the time is set to 1.25.
void zeit_vergehen_lassen(double& uhr, double sekunden) {
  const double ende = uhr + sekunden;
  for (;;) {
    const double rest = wartezeit();
    if (rest < 0 || uhr + rest > ende) break;
    uhr += rest;
    zeitgeber_ausfuehren(uhr);
  }
  uhr = std::max(uhr, ende);  // a dialog may have taken longer
}

bool bild_senden() {
  if (!offen) return false;
  const bool aufgedeckt = decke_senden();
  for (const Rechteck& r : geaendert) anschluss().senden(HAUPTFENSTER, bildschirm, r);
  geaendert.clear();
  return aufgedeckt;
}

void schirm_auffrischen() {
  if (!bild_senden()) return;
  anschluss().freigelegtes();
  const auto verloren = [](const Fensterereignis& e) { return e.art == EREIGNIS_NEUZEICHNEN && e.fenster == HAUPTFENSTER; };
  // The losses are taken out of the queue and answered with one call here, so the next round does
  // not draw the view again. What that call draws needs the second bild_senden.
  if (std::erase_if(schlange, verloren)) rufen(rufe.ansicht);
  bild_senden();
}

void taste_verschlucken(const Fensterereignis& e) { verschluckt = e; }

void fenster_verloren() { rufen(rufe.verloren); }
void fenster_unterbrochen() { rufen(rufe.unterbrochen); }

void fensterfehler_merken(const std::string& grund) { fehlergrund = grund; }
const std::string& fensterfehler() { return fehlergrund; }

bool fenster_oeffnen(const std::string& titel, int breite, int hoehe, long long eltern, const std::string& ikone,
                     const Fensterrufe& neue_rufe) {
  fehlergrund = "es gibt schon ein Fenster";
  if (offen) return false;
  beendet = false;
  if (!anschluss().oeffnen(HAUPTFENSTER, titel, breite, hoehe, eltern, ikone)) return false;
  rufe = neue_rufe;
  offen = true;
  verschluckt.code = -1;  // a key that has closed the window before is let go where nobody hears it
  bildschirm = {};
  bild_groesse(bildschirm, breite, hoehe, anzeige_massstab());
  rufen(rufe.erzeugt);
  // Called directly, as groesse_verteilen would drop a size that the picture already has.
  rufen(rufe.groesse, breite, hoehe);
  anschluss().anzeigen(HAUPTFENSTER);
  return true;
}

bool fenster_runde() {
  if (!(offen || offene_dialoge()) || beendet) return false;
  bild_senden();
  // With events still queued it only collects what has arrived, so that newer moves can replace
  // older ones. Otherwise it waits until the next clock is due.
  const bool moeglich = anschluss().abholen(schlange.empty() ? wartezeit() : 0);
  Fensterereignis e;
  if (ereignis_nehmen(e)) {
    verteilen(e);
  } else if (moeglich) {
    zeitgeber_ausfuehren(anschluss().zeit());
  } else {
    // The queue is empty and nothing can come any more: the loop ends as if closed with 0.
    endwert = 0;
    return false;
  }
  return !beendet;
}

int fenster_schleife() {
  while (fenster_runde()) {
  }
  gl_vergessen();
  decke_vergessen();
  if (offen) anschluss().schliessen(HAUPTFENSTER);
  offen = false;
  // Clocks and events left over must not reach a window that is opened later.
  zeitgeber.clear();
  schlange.clear();
  return endwert;
}

// Only sets the flag: the running call finishes first. From then on fenster_runde returns false in
// nested rounds too, until fenster_oeffnen clears it.
void fenster_beenden(int wert) {
  beendet = true;
  endwert = wert;
}

void fenster_titel(const std::string& titel) {
  if (offen) anschluss().titel(titel);
}
bool fenster_offen() { return offen; }

Bild& schirm() { return offene_decke() ? *offene_decke() : bildschirm; }

// Neighbours are sent as one, but not half the window for two points at its ends.
void schirm_zeigen(Rechteck r) {
  if (offene_decke()) return;  // it is sent as a whole
  r = schnittmenge(r, {0, 0, bildschirm.breite, bildschirm.hoehe});
  if (leer(r)) return;
  const auto flaeche = [](Rechteck a) { return static_cast<long long>(a.breite) * a.hoehe; };
  for (Rechteck& alt : geaendert) {
    const Rechteck beide = umschliessend(alt, r);
    // Two areas of 10 by 10 at opposite corners of a window of 1010 by 710 would make 717100
    // points instead of 200, so they stay apart; 50 points apart in one row they make 600 and are
    // merged. At 20 entries the first one takes in whatever comes, so the list grows no further.
    if (flaeche(beide) > flaeche(alt) + flaeche(r) + wenig && geaendert.size() < 20) continue;
    alt = beide;
    return;
  }
  geaendert.push_back(r);
}

int anzeige_massstab() { return anschluss().massstab(); }
double eingabezeit() { return eingabe; }
Umschaltung eingabe_umschaltung() { return gehalten; }

void zeitgeber_starten(int id, int millisekunden) {
  // Starting a running clock again replaces it, so an id occurs once. Restarted from its own call,
  // it still waits for that call to return.
  zeitgeber_stoppen(id);
  const double takt = std::max(millisekunden / 1000., kuerzester_takt);
  zeitgeber.push_back({id, takt, anschluss().zeit() + takt});
}

void zeitgeber_stoppen(int id) {
  std::erase_if(zeitgeber, [id](const Zeitgeber& z) { return z.id == id; });
}

}  // namespace korvex
