// The window of the interface: its start, its callbacks into the application, and the way of every event to a widget.
//
//   kwRueckrufe = {.kwUserButton_Mausevent = knopf_gedrueckt};
//   kwView_initialisieren("Fenster", 1260, 870);
//   kwView_Hintergrundfarbe_setzen("Fenster", 191, 205, 219);
//   kwButton_erzeugen("BT_Ok", "Fenster"); ...        // the whole interface
//   kwView_starten(0);                                // until the window is closed
#pragma once

#include "toolkit/element.h"

namespace korvex {

// What the application does with the user's actions. Names come as in the creating call.
struct Rueckrufe {
  void (*kwUserButton_Mausevent)(const char* name, const Mausevent& e) = [](const char*, const Mausevent&) {};
  void (*kwUserRadiobutton_Markierevent)(const char* name) = [](const char*) {};
  void (*kwUserCheckbutton_Checkevent)(const char* name) = [](const char*) {};
  void (*kwUserSlider_Schieberevent)(const char* name) = [](const char*) {};
  void (*kwUserEntry_Text_geaendert)(const char* name) = [](const char*) {};
  void (*kwUserEntry_Returnevent)(const char* name) = [](const char*) {};
  void (*kwUserEntry_abgelehnt)(const char* name, unsigned zeichen) = [](const char*, unsigned) {};  // 0: the text is too long
  void (*kwUserCombobox_Text_geaendert)(const char* name) = [](const char*) {};
  void (*kwUserMenuItem_ausgewaehlt)(const char* name) = [](const char*) {};
  void (*kwUserTreeviewItem_Mausevent)(const char* name, const Mausevent& e) = [](const char*, const Mausevent&) {};
  void (*kwUserTreeviewItem_Checkevent)(const char* name, int zustand) = [](const char*, int) {};
  void (*kwUserOpenGL_Mausevent)(const char* name, const Mausevent& e) = [](const char*, const Mausevent&) {};
  void (*kwUserOpenGL_konfigurieren)(int erstmals, int breite, int hoehe) = [](int, int, int) {};
  void (*kwUserOpenGL_zeichnen)(int ganz) = [](int) {};  // 0: the last frame is still right
  void (*kwUserTimer)(int id) = [](int) {};
  void (*kwUserSchliessen)() = nullptr;      // the window's close button; unset it ends the window
  void (*kwUserUnterbrochen)() = nullptr;    // Ctrl+C in the terminal that started the program; the same
  void (*kwUserAnzeige_verloren)() = [] {};  // the screen has gone: the last call before the program ends, for a backup
};
extern Rueckrufe kwRueckrufe;

int kwView_initialisieren(std::string_view name, int breite, int hoehe);
void kwView_Hintergrundfarbe_setzen(std::string_view name, int rot, int gruen, int blau);
void kwView_Fenstertitel_setzen(std::string_view titel);
void kwView_Randabstand_setzen(std::string_view name, int abstand);
int kwView_starten(long long elternfenster);  // the partner's window, or 0; -1 when there can be no window
void kwView_beenden();                        // kwView_starten returns 0
void kwView_anzeigen();  // what was drawn so far is seen at once, not when the event is over: a text before a long computation
void kwFenstergroesse_anpassen();  // menu bars and the 3D view follow the window's size
void kwView_zuruecksetzen();       // no widgets, no window: for a fresh start in the same process

// For widgets whose event goes to the application: by name, unless the name is an internal one.
//   kwRueckruf(n, kwRueckrufe.kwUserSlider_Schieberevent);
template <class... Argumente>
void kwRueckruf(int n, void (*ruf)(const char*, Argumente...), std::type_identity_t<Argumente>... argumente) {
  const std::string name = element(n).name;  // the application may delete the widget
  if (kwElement_intern(n)) return;
  kwView_anzeigen();  // the answer may take its time
  ruf(name.c_str(), argumente...);
}

// Application clocks.
enum Zeitgeber { KW_ANIMATION = 1, KW_UEBERWACHUNG = 2 };
void kwTimer_starten(int id, int millisekunden);
void kwTimer_stoppen(int id);

// Offered, and not called yet.
void kwView_lesen(int n, char* name, int* x, int* y, int* breite, int* hoehe);
int kwKindfenster();
int kwTimer(int millisekunden);  // toggles the first clock

}  // namespace korvex
