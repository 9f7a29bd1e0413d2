// What the window, the dialogs and the 3D view share behind their headers: one queue of input, and the connection to
// a screen that fills it.
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "platform/bild.h"
#include "platform/fenster.h"

namespace korvex {

// The main window, and the dialogs one over the other: a clock may have a message while the user chooses a file.
enum Fensternummer { VORDERSTER_DIALOG = -1, HAUPTFENSTER = 0, ERSTER_DIALOG = 1, FENSTERANZAHL = 10 };

enum Ereignisart {
  EREIGNIS_MAUS,     // x, y, code, unten
  EREIGNIS_TASTE,    // code: the virtual key or 0, zeichen: the letter it types or 0, unten
  EREIGNIS_GROESSE,  // x, y: the new size
  EREIGNIS_SCHLIESSEN,
  EREIGNIS_NEUZEICHNEN,  // the 3D view or, with its number, a dialog has lost its picture
  EREIGNIS_WARTEN,       // x milliseconds pass
  EREIGNIS_AUFRUF,       // aufruf
};

struct Fensterereignis {
  Ereignisart art;
  int fenster = HAUPTFENSTER;
  int x = 0, y = 0, code = 0, unten = 0;
  unsigned zeichen = 0;
  double zeit = 0;                             // seconds
  Umschaltung umschaltung = OHNE_UMSCHALTUNG;  // of the mouse
  std::function<void()> aufruf{};
};

// The screen. Everything is in points, only the 3D view's picture in pixels.
struct Anschluss {
  int (*massstab)();
  bool (*oeffnen)(int fenster, const std::string& titel, int breite, int hoehe, long long eltern, const std::string& ikone);
  void (*anzeigen)(int fenster);  // an open window appears
  void (*schliessen)(int fenster);
  void (*titel)(const std::string& titel);
  void (*senden)(int fenster, const Bild& bild, Rechteck r);
  void (*decke)(const Bild& bild, const std::vector<Rechteck>& teile);  // lies over the main window in these places
  void (*freigelegtes)();            // reports at once what windows have lost their picture by what was sent last
  bool (*abholen)(double sekunden);  // waits as long for input (below 0: for ever); false when none can ever come
  double (*zeit)();

  bool (*gl_oeffnen)(Rechteck lage);
  void (*gl_lage)(Rechteck lage);
  void (*gl_tauschen)();
  bool (*gl_lesen)(Bild& bild);

  bool (*text_setzen)(const std::string& text);
  bool (*text_lesen)(std::string& text);
  bool (*bild_setzen)(const std::string& png);
};
const Anschluss& x11_anschluss();
const Anschluss& anschluss_ohne_anzeige();
const Anschluss& anschluss();
void anschluss_setzen(const Anschluss& neu);

void ereignis_melden(const Fensterereignis& e);
bool ereignis_nehmen(Fensterereignis& e);  // the next one; of moves and sizes only the newest
bool dialogeingabe_vorhanden();
void ereignis_zuruecklegen(const Fensterereignis& e);  // it comes first

// One event or one tick of a clock. Dialogs run it, too, so that everything but input for the window behind goes on.
// False: the window was closed, or nothing can come any more.
bool fenster_runde();

void fensterfehler_merken(const std::string& grund);
void fenster_verloren();  // there is no screen any more
void fenster_unterbrochen();
bool bild_senden();                                       // what changed; true: something that lay over it has gone
void taste_verschlucken(const Fensterereignis& e);        // it closed a dialog and means nothing more until it is let go
void zeit_vergehen_lassen(double& uhr, double sekunden);  // for a clock that only input moves

// dialoge.cpp
int offene_dialoge();
void dialog_ereignis(const Fensterereignis& e);
void dialog_aufheben(const Fensterereignis& e);  // input of the main window while a dialog is open

// decke.cpp
Bild* offene_decke();   // the picture that is being drawn over the window, nullptr: the window's own
bool decke_senden();    // true: what was there has gone, or lies elsewhere
void decke_erneuern();  // its window has lost its picture
void decke_vergessen();

// gl.cpp
void gl_vergessen();

}  // namespace korvex
