// The widget store. The application knows a widget by its name, the toolkit by its number: 1, 2, ... in order of creation.
//
//   int n = kwElement_erzeugen(knopfart, "BT_Ok", "CO_Dialog");
//   element(n).text = "Eingabe speichern";
//   kwElementnummer_bestimmen(KW_BUTTON, "BT_Ok") == n;   // the oldest of that name; 0 when there is none
//
// Names are unique, and a call names a widget that exists: the test build stops where that is not so, and says which name
// it is. In the program itself the oldest widget is meant, and a call for an unknown one does nothing. Where a name comes
// twice on purpose, the call says so:
//
//   kwLabel_erzeugen(kwWiederholt("LB_Einheit"), "CO_Dialog");
//
// What may be missing is asked for with kwElementnummer_bestimmen.
//
// A new type of widget is one file that fills an `Elementart`: how it is drawn, hit and told of events. The store, the
// redraw and the routing ask only that, see the example at its end.
//
// While an event is handled, references to elements stay valid and numbers stay the same, whatever is created or
// deleted: a deleted record only loses its type, and the gaps are closed before the next event.
#pragma once

#include <array>
#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "platform/bild.h"

namespace korvex {

enum Widgettyp {
  KW_ALLE = 0,  // in a search; of a record: deleted
  KW_VIEW = 1,
  KW_CONTAINER = 2,
  KW_MENUBAR = 3,
  KW_BUTTON = 11,
  KW_RADIOBUTTON = 12,
  KW_CHECKBUTTON = 13,
  KW_LABEL = 14,
  KW_ENTRY = 15,
  KW_TEXTBOX = 16,
  KW_SLIDER = 17,
  KW_TREEVIEW = 21,
  KW_COMBOBOX = 22,
  KW_PAINT = 31,
  KW_MENUITEM = 101,
  KW_TOOLTIP = 101,  // told apart from a menu item by its mother: the widget it explains
  KW_TREEVIEWITEM = 102,
  KW_COMBOBOXITEM = 103,
  KW_PAINTITEM = 104,
  KW_PIXMAP = 1001,
  KW_OPENGL = 1002,
};

enum Zustand { KW_VERBORGEN = 0, KW_SICHTBAR = 1, KW_BESUCHT = 2, KW_GEDRUECKT = 3 };

struct Mausevent {
  int ereignis;  // Mausereignis
  int taste;     // 1 left, 2 middle, 3 right, 4 and 5 the wheel, 99 a move
  int gehalten;  // the button held down, 0 none; 4 or 5 from a turn of the wheel to the next press
  int x, y;      // in the main window; what the application gets from the 3D view counts from the view's own corner
};
enum Mausereignis {
  MAUS_DRUECKEN = 1,
  MAUS_LOSLASSEN = 2,
  MAUS_ZIEHEN = 3,
  MAUS_VERLASSEN = 4,    // the pointer left a widget that had taken the hover state; only `ereignis` has a meaning
  MAUS_DOPPELKLICK = 5,  // for types with `doppelklick`
  MAUS_VORWAERTS = 4,    // the wheel has the same two codes: test `taste` where both can come
  MAUS_RUECKWAERTS = 5,
};

constexpr int wortanzahl = 16;
constexpr int RANDABSTAND = 0;  // word of the root view: nothing is drawn this close to the right and bottom edge

// What the core has to know about a type of widget. What is not set does nothing.
struct Elementart {
  int typ = 0;
  void (*zeichnen)(int n) = nullptr;          // in a redraw of the window
  int (*maus)(int n, Mausevent e) = nullptr;  // returns n when it consumed the event, else 0
  void (*taste)(int n, int taste) = nullptr;  // while it has the focus; + 256 for a release
  void (*auswaehlen)(int n) = nullptr;        // Ctrl+A, Ctrl+C and Ctrl+V
  void (*kopieren)(int n) = nullptr;
  void (*einfuegen)(int n) = nullptr;
  void (*fokus_verloren)(int n) = nullptr;
  void (*anordnen)(int n) = nullptr;        // before the first drawing, a menu bar also when the window's size changes
  void (*decke_zeichnen)(int n) = nullptr;  // what of it lies over everything: its menu, its list, see kwDecke_zeichnen
  int (*breite)(int n) = nullptr;           // of types whose width follows from their text
  void (*trefferflaeche)(int n, Rechteck& r) = nullptr;  // where the mouse hits it, from its rectangle
  bool toechter_treffen = false;                         // the mouse goes on to the daughters when `maus` does not consume
  bool doppelklick = false;                              // the second of two quick presses comes as MAUS_DOPPELKLICK
  bool nur_ganz = false;                                 // not there when a scrolled container cuts it at the top or bottom
  bool schwebend = false;                                // never part of a redraw: tooltips
  unsigned verweise = 0;  // bit i: wort[i] holds the number of a widget; nowhere else may one stand
};

struct Element {
  const Elementart* art = nullptr;
  int typ = 0;
  int mutter = 0, schwester = 0, tochter = 0, letzte_tochter = 0;  // read through the functions below
  int zustand = KW_SICHTBAR;
  int x = 0, y = 0, breite = 10, hoehe = 10;  // relative to the mother
  int farbe = 0;                              // 0xRRGGBB
  std::array<int, wortanzahl> wort{};         // the type's own; it names them in an enum
  std::string name;
  std::string text;                 // at most 256 characters, see kwText_speichern
  std::vector<std::string> zeilen;  // of a text box
  std::vector<int> daten;           // of paint items and pixmaps
  std::span<const Pfad> pfade;      // of pixmaps
};

// The state of the toolkit outside the widgets. Words that hold a widget number are 0 when it was deleted.
struct Kwstand {
  int startelement = 0;   // root view
  int openglfenster = 0;  // 3D view
  int fokus = 0, besuch = 0;
  int menuitem = 0;   // the item whose popup is open
  int comboitem = 0;  // the combo box whose list is open
  int ziehend = 0;    // gets every move and release until the button is up, wherever the pointer is
  int tooltip = 0;    // pending or shown
  int abgelehnt = 0;  // the entry that has just refused a key
  int tooltipaktiv = 1;
  int maustaste = 0;  // the button held down
  int mausx = 0, mausy = 0;
  int shifttaste = 0;  // 3D view: 1 Shift, 2 Ctrl; entry: 1 Shift, 4 Alt
  int strgtaste = 0;
  int elementflag = 0;  // bit 1: no redraw, bit 2: the 3D view is drawn from its last frame
};
extern Kwstand kw;

constexpr int texthoehe = 14, reihenhoehe = texthoehe + 4;  // the latter of text boxes and trees

// A new widget is shown, 10 x 10 points large at (0, 0), black, and stands last in its mother. Without a mother it exists
// all the same, but is never drawn.
int kwElement_erzeugen(const Elementart& art, std::string_view name, std::string_view mutter);
int kwElement_einfuegen(const Elementart& art, std::string_view name, int mutter);  // the same below a known widget

Element& element(int n);
int kwElementanzahl_lesen();  // the highest number; deleted records below it have type 0
int kwElementnummer_bestimmen(int typ, std::string_view name);
std::string_view kwWiederholt(std::string_view name);  // the next widget created may be another one of this name

// For every function that is given the name of a widget. An empty name means none.
//   if (Element* e = kwElement_suchen(KW_SLIDER, name)) e->wort[SCHRITT] = schritt;
int kwElementnummer_suchen(int typ, std::string_view name);
Element* kwElement_suchen(int typ, std::string_view name);

int kwElementtyp_lesen(int n);
int kwElementmutter_lesen(int n);
int kwElementschwester_lesen(int n);          // the next one that is not deleted
int kwElementtochter_lesen(int n);            // the first one
int kwElementverweis_lesen(int n, int wort);  // a word that holds a widget number: 0 when that widget was deleted
int kwElementaenderungen_lesen();             // how often a widget came or went: what was noted of the tree may be out of date
bool kwElement_angezeigt(int n);              // the widget and everything it stands in are shown
bool kwElement_intern(int n);                 // the name begins with "!": its events never reach the application

int kwElement_loeschen(std::string_view name);          // with everything in it; returns how many widgets went
int kwElementtoechter_loeschen(std::string_view name);  // only what is in it
int kwElementnummer_loeschen(int n, int behalten);
void kwElement_Toechter_ausblenden(int n);  // hides everything in it
void kwElementfeld_aufraeumen();            // closes the gaps; only between two events
void kwElemente_zuruecksetzen();            // an empty store and state

// Places. The stored rectangle is relative to the mother.
void kwElementposition_lesen(int n, int* x, int* y, int* breite, int* hoehe);
void kwElementposition_schreiben(int n, int x, int y, int breite, int hoehe);
Rechteck kwElementposition_bestimmen(int n);  // in the window, cut at its mothers; it may be empty
enum Kante { KANTE_OBEN = 1, KANTE_LINKS = 2, KANTE_UNTEN = 4, KANTE_RECHTS = 8 };
int kwElement_ausserhalb_Scrollcontainer(int n, Rechteck& r);  // cuts r to the container that scrolls n; the edges cut

// What the setters and readers of every type do.
void kwElement_Abmessungen_setzen(int typ, std::string_view name, int x, int y, int breite, int hoehe);
void kwElement_Farbe_setzen(int typ, std::string_view name, int rot, int gruen, int blau);
void kwElement_Sichtbarkeit_setzen(int typ, std::string_view name, int flag);
void kwElement_Text_setzen(int typ, std::string_view name, std::string_view text);
void kwElement_Text_lesen(int typ, std::string_view name, char* text);

// Texts go in cut at 256 bytes, which an umlaut has two of, and come out into a buffer of `kwtextpuffer` characters, zero behind
// the text.
constexpr int kwtextlaenge = 256;
constexpr int kwtextpuffer = 264;
void kwText_speichern(std::string& ziel, std::string_view text);
void kwText_ausgeben(std::string_view text, char* puffer);

constexpr int kwElementfarbe_setzen(int rot, int gruen, int blau) { return rot * 65536 + gruen * 256 + blau; }

// A slider, for example, in slider.cpp:
//
//   enum { LAGE, SCHRITT };  // its words
//
//   void kwSlider_zeichnen(int n) {
//     const Zeichnung z(n);                    // toolkit/zeichnen.h
//     if (!z.sichtbar) return;
//     kwVordergrund(231, 234, 234);
//     kwViereck(1, z.x, z.y, z.breite, z.hoehe);
//   }
//   constexpr Elementart sliderart = {.typ = KW_SLIDER, .zeichnen = kwSlider_zeichnen, .maus = kwSliderMausevent_ausfuehren};
//
//   void kwSlider_erzeugen(std::string_view name, std::string_view mutter) {
//     Element& e = element(kwElement_erzeugen(sliderart, name, mutter));
//     e.wort[LAGE] = 50;
//   }

}  // namespace korvex
