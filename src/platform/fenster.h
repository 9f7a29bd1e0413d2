// The program's one window: its input comes in as calls, its content is the picture `schirm()`.
//
//   if (!fenster_oeffnen("KORVEX", 1240, 820, 0, "KORVEX_30.ico", rufe)) return -1;
//   return fenster_schleife();          // until somebody calls fenster_beenden
//
//   void groesse(int breite, int hoehe) {               // one of the calls
//     bild_fuellen(schirm(), {0, 0, breite, hoehe}, 0xBFCDDB);
//     schirm_zeigen({0, 0, breite, hoehe});             // sent to the screen when the event is over
//   }
//
// Everything is counted in points (see bild.h) from the top left corner of the window's inner area.
#pragma once

#include <functional>
#include <string>

#include "platform/bild.h"

namespace korvex {

// Codes of the mouse: the buttons, a move and the two directions of the wheel.
enum Mauscode { MAUS_LINKS = 1, MAUS_MITTE = 2, MAUS_RECHTS = 3, MAUS_RAD_VOR = 4, MAUS_RAD_ZURUECK = 5, MAUS_BEWEGT = 99 };

enum Umschaltung { OHNE_UMSCHALTUNG = 0, SHIFT_GEHALTEN = 1, STRG_GEHALTEN = 2 };

struct Fensterrufe {
  void (*erzeugt)() = nullptr;                       // the window exists, nothing is drawn yet
  void (*groesse)(int breite, int hoehe) = nullptr;  // also once before the window is shown
  void (*maus)(int x, int y, int code, int unten) = nullptr;
  void (*taste)(int taste, int unten) = nullptr;           // virtual key (tasten.h); held down it comes again and again, up once
  void (*zeichen)(unsigned zeichen, int unten) = nullptr;  // a key that types a letter, whatever the keyboard's layout
  void (*uhr)(int id) = nullptr;
  void (*ansicht)() = nullptr;       // the 3D view has lost its picture
  void (*schliessen)() = nullptr;    // the user wants to close the window; it stays until fenster_beenden
  void (*verloren)() = nullptr;      // the screen has gone, and the program ends behind this call: time to save what there is
  void (*unterbrochen)() = nullptr;  // Ctrl+C in the terminal, where it may have been meant for another program
};

// eltern: the window of another program that takes this one in, 0 for none.
bool fenster_oeffnen(const std::string& titel, int breite, int hoehe, long long eltern, const std::string& ikone,
                     const Fensterrufe& rufe);
const std::string& fensterfehler();  // why it could not be opened
int fenster_schleife();
void fenster_beenden(int wert);
void fenster_titel(const std::string& titel);
bool fenster_offen();

Bild& schirm();
void schirm_zeigen(Rechteck r);
void schirm_auffrischen();  // at once: before something that takes long
int anzeige_massstab();     // pixels per point of this screen, known before there is a window

// Clocks tick only while no input waits. One whose call waits for an answer in a dialog does not tick again meanwhile.
void zeitgeber_starten(int id, int millisekunden);
void zeitgeber_stoppen(int id);
double eingabezeit();               // when the input at hand was made, in seconds
Umschaltung eingabe_umschaltung();  // what was held down at the last input of the mouse, wherever it went down

// The window without a screen: what would be shown is in schirm() and, over it, in platform/decke.h. The input is put in
// beforehand, and the loop ends when it is used up.
//
//   fenster_ohne_anzeige();
//   eingabe_mausklick(20, 20);
//   eingabe_text("1.5");
//   kwView_starten(0);
void fenster_ohne_anzeige(int massstab = 1);
void eingabe_maus(int x, int y, int code, int unten);
void eingabe_mausklick(int x, int y);  // comes, presses, lets go
void eingabe_taste(int taste, int unten);
void eingabe_text(std::string_view text);
void eingabe_groesse(int breite, int hoehe);
void eingabe_schliessen();
void eingabe_warten(int millisekunden);             // clocks tick meanwhile
void eingabe_aufruf(std::function<void()> aufruf);  // called when its turn comes: to look at the state between two inputs
void eingabe_dialog_taste(int taste);               // for the message or file dialog that is in front by then
void eingabe_dialog_text(std::string_view text);

}  // namespace korvex
