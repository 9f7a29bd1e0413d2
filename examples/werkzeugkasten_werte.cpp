// Everything that shows or takes a value.
#include <cstdio>
#include <string>

#include "toolkit/ansicht.h"
#include "toolkit/button.h"
#include "toolkit/container.h"
#include "toolkit/dienste.h"
#include "toolkit/eingabe.h"
#include "toolkit/formel.h"
#include "toolkit/label.h"
#include "toolkit/leinwand.h"
#include "toolkit/pixmap.h"
#include "toolkit/slider.h"
#include "toolkit/tooltip.h"
#include "werkzeugkasten.h"

using namespace korvex;

namespace {

// Fills one column of the example window with four sections: buttons, sliders, entries and a
// canvas. werte_zeigen runs one function per section; each first calls abschnitt for the container
// and its title and then hangs its widgets into that container by name. Names link the parts:
// helpers put them together from prefixes such as EY_ and CO_, and the callbacks compare them
// whole. The two callbacks go into slots of kwRueckrufe and are handed the name of the widget.
constexpr int breite = 270;

constexpr Pfad haken[] = {{0x1F7A3F, 2, "M2 7 L5.5 10.5 L12 3"}};
constexpr Pfad lupe[] = {{0x4B5671, 2.5f, "O12 12 6"}, {0xE5F1FD, 0, "O12 12 5"}, {0x4B5671, 3, "M17 17 L23 23"}};

// The part of the name before the first underscore picks the container: Eingaben_Punkt becomes the
// label LB_Eingaben_Punkt in CO_Eingaben. A name without an underscore is taken whole, since
// substr then runs to its end.
void beschriften(const std::string& name, const char* text, int x, int y) {
  kwLabel_erzeugen("LB_" + name, "CO_" + name.substr(0, name.find('_')));
  kwLabel_Abmessungen_setzen("LB_" + name, x, y, -200, 20);
  kwLabel_Textposition_setzen("LB_" + name, 0, 18);
  kwLabel_Text_setzen("LB_" + name, text);
}

// The picture Haken14 is 14 wide and sits at 10, so it ends at 24 and the text at 30 stays clear
// of it.
void knopf(const char* name, const char* text, int x, int y, int b, int typ) {
  kwButton_erzeugen(name, "CO_Knoepfe");
  kwButton_Abmessungen_setzen(name, x, y, b, 25);
  kwButton_Text_setzen(name, text);
  kwButton_Textposition_setzen(name, 30, 20);
  kwButton_Pixmap_setzen(name, "Haken14", 10, 6);
  kwButton_Typ_setzen(name, typ);
}

// The 3D view goes on turning behind the question.
void fragen(const char* name, const Mausevent&) {
  // A string_view compares the characters, where == on two char pointers would compare addresses.
  // Other buttons that arrive here do nothing.
  if (std::string_view(name) == "BT_Speichern") kwNachricht(2, "Datei ueberschreiben?");
}

void knoepfe_zeigen() {
  abschnitt("CO_Werte", "CO_Knoepfe", "Knoepfe", 150);
  kwPixmap_erzeugen_mit_Pfaden("Haken14", 14, 14, haken);
  kwPixmap_erzeugen_mit_Pfaden("Lupe", 30, 30, lupe);
  knopf("BT_Speichern", "Speichern", 10, 35, 120, BUTTON_ERHABEN);
  knopf("BT_Gesperrt", "Gesperrt", 140, 35, 120, BUTTON_ERHABEN);
  kwButton_aktivieren("BT_Gesperrt", 0);
  knopf("BT_Flach", "Flach", 10, 70, 80, BUTTON_WEISS);
  knopf("BT_Blau", "Blau", 100, 70, 80, BUTTON_HELLBLAU);
  kwButton_erzeugen("BT_Lupe", "CO_Knoepfe");
  kwButton_Abmessungen_setzen("BT_Lupe", 190, 66, 32, 32);
  kwButton_Pixmap_setzen("BT_Lupe", "Lupe", 1, 1);
  kwRueckrufe.kwUserButton_Mausevent = fragen;
  kwTooltip_erzeugen("TP_Lupe", "BT_Lupe");
  kwTooltip_Text_setzen("TP_Lupe",
                        "mit der linken Maustaste ist eine Box aufzuziehen, beim Loslassen der Taste wird der Inhalt der "
                        "Box vergroessert dargestellt");
  for (int i = 0; const char* text : {"Knoten", "Kanten", "Flaechen"}) {
    const std::string name = std::string("RB_") + text;
    kwRadiobutton_erzeugen(name, "CO_Knoepfe");
    // The counter goes up inside the position: 10, 95 and 180, so the last one ends at 260 of the
    // 270.
    kwRadiobutton_Abmessungen_setzen(name, 10 + 85 * i++, 105, 80, 20);
    kwRadiobutton_Text_setzen(name, text);
  }
  for (int i = 0; const char* text : {"Netz", "Lasten"}) {
    const std::string name = std::string("CB_") + text;
    kwCheckbutton_erzeugen(name, "CO_Knoepfe");
    kwCheckbutton_Abmessungen_setzen(name, 10 + 85 * i, 128, 80, 20);
    kwCheckbutton_Text_setzen(name, text);
    // The counter is needed twice per turn, so it goes up only here: Netz sits at 10 and gets 0,
    // Lasten sits at 95 and gets 1.
    kwCheckbutton_Checkbox_setzen(name, i++);
  }
}

void regler_zeigen() {
  abschnitt("CO_Werte", "CO_Regler", "Schieberegler", 90);
  // For 0 and 10 this gives SL_0 at height 32 with position 30 and SL_10 at height 60 with
  // position 70.
  for (int y = 32; const int schritt : {0, 10}) {
    const std::string name = "SL_" + std::to_string(schritt);
    kwSlider_erzeugen(name, "CO_Regler");
    kwSlider_Abmessungen_setzen(name, 10, y, 250, 22);
    kwSlider_Button_setzen(name, schritt);
    kwSlider_Schieberposition_setzen(name, 30 + 4 * schritt);
    y += 28;
  }
}

void feld(const std::string& name, const char* titel, const char* text, int y, int typ) {
  beschriften("Eingaben_" + name, titel, 10, y);
  kwEntry_erzeugen("EY_" + name, "CO_Eingaben");
  kwEntry_Abmessungen_setzen("EY_" + name, 100, y, 160, 22);
  kwEntry_Typ_setzen("EY_" + name, typ);
  kwEntry_Text_setzen("EY_" + name, text);
}

// The formula's value follows the Return key.
void rechnen(const char* name) {
  if (std::string_view(name) != "EY_Formel") return;
  char text[kwtextpuffer];
  float wert;
  kwEntry_Text_lesen(name, text);
  const bool gueltig = kwFunktion(text, &wert) == 0;
  char ergebnis[32];
  std::snprintf(ergebnis, sizeof ergebnis, "%g", wert);
  kwEntry_Text_setzen("EY_Ergebnis", gueltig ? ergebnis : "keine Formel");
  kwEntry_Update("EY_Ergebnis");
}

void eingaben_zeigen() {
  abschnitt("CO_Werte", "CO_Eingaben", "Eingaben", 145);
  feld("Punkt", "Punkt", "12.5 -3.25 0.0", 34, 28);
  feld("Auswahl", "Knoten", "1:100 250", 61, 101);
  feld("Formel", "Formel", "2*(3+quad(4))", 88, 1);
  // The result is written out by hand, because rechnen is hooked to the Return key and has not run
  // yet: 2*(3+16) is 38. Whoever changes the formula above has to change it too.
  feld("Ergebnis", "Ergebnis", "38", 115, 0);
  kwRueckrufe.kwUserEntry_Returnevent = rechnen;
}

void leinwand_zeigen() {
  constexpr char name[] = "KW_Achsen";
  abschnitt("CO_Werte", "CO_Leinwand", "Leinwand", 170);
  kwPaint_erzeugen(name, "CO_Leinwand");
  kwPaint_Abmessungen_setzen(name, 10, 32, 250, 130);
  kwPaint_Farbe_setzen(name, 221, 235, 249);
  kwPaint_Dreieck(name, 1, 60, 30, 160, 50, 110, 100);
  kwPaint_Farbe_setzen(name, 51, 153, 255);
  kwPaint_Linienstaerke_setzen(name, 2);
  kwPaint_Dreieck(name, 0, 60, 30, 160, 50, 110, 100);
  kwPaint_Kreisbogen(name, 0, 200, 70, 30, 60, 315);
  kwPaint_Farbe_setzen(name, 75, 86, 113);
  kwPaint_Linienstaerke_setzen(name, 1);
  kwPaint_Linie(name, 20, 15, 240, 15);
  kwPaint_Linie(name, 20, 15, 20, 125);
  kwPaint_Kreis(name, 1, 60, 30, 3);
  kwPaint_Text(name, "x", 230, 18);
  kwPaint_Text(name, "y", 26, 110);
}

}  // namespace

// The container comes first, since the label names it as its parent. The title takes the upper 24,
// and the height must hold the lowest row: in CO_Knoepfe that is 128 + 20 = 148 of 150.
void abschnitt(const char* spalte, const char* name, const char* titel, int hoehe) {
  const std::string label = std::string("LB_") + name;
  kwContainer_erzeugen(name, spalte);
  kwContainer_Abmessungen_setzen(name, 0, 0, breite, hoehe);
  kwLabel_erzeugen(label, name);
  kwLabel_Abmessungen_setzen(label, 0, 0, breite, 24);
  kwLabel_Hintergrundfarbe_setzen(label, 221, 235, 249);
  kwLabel_Textposition_setzen(label, 10, 18);
  kwLabel_Text_setzen(label, titel);
}

void werte_zeigen() {
  knoepfe_zeigen();
  regler_zeigen();
  eingaben_zeigen();
  leinwand_zeigen();
}
