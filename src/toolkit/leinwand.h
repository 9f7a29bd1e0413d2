// Paint canvases: drawings that are kept and shown again with every redraw. Coordinates begin in the lower left corner.
//
//   kwPaint_erzeugen("KW_Koord", "CO_Dialog");
//   kwPaint_Abmessungen_setzen("KW_Koord", 10, 10, 195, 180);
//   kwPaint_Farbe_setzen("KW_Koord", 255, 0, 0);               // of everything added from now on
//   kwPaint_Linie("KW_Koord", 20, 20, 170, 20);
//   kwPaint_Update("KW_Koord");
#pragma once

#include "toolkit/element.h"

namespace korvex {

int kwPaint_erzeugen(std::string_view name, std::string_view mutter);
void kwPaint_Abmessungen_setzen(std::string_view name, int x, int y, int breite, int hoehe);

// Offered, and not called yet.
void kwPaint_Hintergrundfarbe_setzen(std::string_view name, int rot, int gruen, int blau);  // kept: the canvas is white
void kwPaint_Farbe_setzen(std::string_view name, int rot, int gruen, int blau);
void kwPaint_Linienstaerke_setzen(std::string_view name, int dicke);
void kwPaint_Linie(std::string_view name, int x1, int y1, int x2, int y2);
void kwPaint_Rechteck(std::string_view name, int gefuellt, int x, int y, int breite, int hoehe);
void kwPaint_Dreieck(std::string_view name, int gefuellt, int x1, int y1, int x2, int y2, int x3, int y3);
void kwPaint_Viereck(std::string_view name, int gefuellt, int x1, int y1, int x2, int y2, int x3, int y3, int x4, int y4);
void kwPaint_Kreisbogen(std::string_view name, int gefuellt, int x, int y, int radius, int von, int bis);  // degrees
void kwPaint_Kreis(std::string_view name, int gefuellt, int x, int y, int radius);
void kwPaint_Text(std::string_view name, std::string_view text, int x, int y);
void kwPaint_Pixmap(std::string_view name, std::string_view pixmap, int x, int y);
void kwPaint_Update(std::string_view name);
void kwPaint_Loeschen(std::string_view name);  // everything drawn on it

// What of a line or rectangle lies on a canvas of this size; 0 when nothing does.
int kwPaint_Linie_anpassen(int breite, int hoehe, int* x1, int* y1, int* x2, int* y2);
int kwPaint_Rechteck_anpassen(int breite, int hoehe, int* x, int* y, int* rechteckbreite, int* rechteckhoehe);

// Where two lines meet: a x + b y = c and d x + e y = f, as {a, b, c, d, e, f}. Only for two unknowns.
void kwGleichungssystem(int ordnung, const float* koeffizienten, float* loesung);

}  // namespace korvex
