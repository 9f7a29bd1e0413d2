// Drawing and text. Everything goes into the window's picture, which is sent to the screen when the event is over: a
// widget just draws itself, as often as it likes.
//
//   void kwLabel_zeichnen(int n) {
//     const Zeichnung z(n);  // the visible part of widget n; nothing is drawn outside it while z lives
//     if (!z.sichtbar) return;
//     kwVordergrund(element(n).farbe);
//     kwViereck(1, z.links, z.y, z.rechts - z.links, z.hoehe);
//     kwVordergrund(0, 0, 0);
//     kwText_zeichnen(z.x + 4, z.y + 16, element(n).text, z.links, z.rechts);
//   }
#pragma once

#include <span>
#include <string>

#include "platform/schrift.h"
#include "toolkit/element.h"

namespace korvex {

// The foreground colour and the line width hold until they are set again.
void kwVordergrund(int rot, int gruen, int blau);
void kwVordergrund(int farbe);
void kwLinieneigenschaften(int dicke);

void kwPunkt(int x, int y);
void kwLinie(int x0, int y0, int x1, int y1);                       // without the end point
void kwViereck(int gefuellt, int x, int y, int breite, int hoehe);  // outlined it is one point wider and higher
void kwFlaeche(int farbe, int x, int y, int breite, int hoehe);     // a filled rectangle; its colour becomes the foreground
void kwVieleck(std::span<const int> punkte);                        // filled; x, y, x, y, ...
void kwKreisbogen(int gefuellt, int x, int y, int radius, float von, float bis);  // x, y: corner of the square around the circle

constexpr int textgrau = -101;
void kwTexthintergrund(int art);                     // textgrau: the next text is grey
void kwString(int x, int y, std::string_view text);  // y is the bottom line, the text's top is at y - texthoehe
int kwTextbreite(std::string_view text);
int kwTextlaenge_anpassen(std::string& text, int& x, int links, int rechts);  // cuts it at both ends; returns its right end
void kwText_zeichnen(int x, int y, std::string text, int links, int rechts);  // cut, then drawn

// The frame of a widget's drawing. Where a container scrolls the widget, only that container's inside is drawn on.
struct Zeichnung {
  int x, y, breite, hoehe;         // the widget in the window
  int links, oben, rechts, unten;  // its visible part
  int kanten;                      // Kante: where a scrolled container cuts it
  bool sichtbar;                   // wider than 2 points, and whole where its type asks for that

  explicit Zeichnung(int n);
  ~Zeichnung();
  Zeichnung(const Zeichnung&) = delete;
  Zeichnung& operator=(const Zeichnung&) = delete;

 private:
  Rechteck vorher;
};

// Menus, lists, tooltips and the splitter that is being moved lie over everything in a picture of their own (platform/decke.h).
// It is drawn when the event is over, by the `decke_zeichnen` of each widget that is open; what is closed is just left out.
void kwDecke_aendern();
void kwDecke_zeichnen();

// Redraws: everything (0 or the root), or the daughters of one widget. Nothing while kw.elementflag has bit 1.
void kwZeichnen(int n);
void kwElement_zeichnen(int n);                         // one widget, by its type's routine; nothing when it is hidden
void kwElement_Update(int typ, std::string_view name);  // one widget at once, if it is to be seen
void kwView_Update();
void kwElementflag_setzen(int aenderung);

}  // namespace korvex
