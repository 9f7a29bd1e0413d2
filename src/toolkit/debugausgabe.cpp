/*
 * Writes the element store, the lines of a text box and a running log of messages as plain text,
 * to the terminal or into a file. The two dumps just read the store and can be called at any
 * moment; kwDebug is steered by the bits in kwdebug.
 */
#include "toolkit/debugausgabe.h"

#include <algorithm>
#include <cstdio>
#include <fstream>
#include <iostream>

#include "toolkit/element.h"

namespace korvex {

// A set of bits: 1 the terminal, 2 the file, 3 both, 0 neither.
int kwdebug = 0;

namespace {

constexpr struct {
  int typ;
  const char* name;
} typnamen[] = {{KW_VIEW, "kwView"},
                {KW_CONTAINER, "kwContainer"},
                {KW_MENUBAR, "kwMenubar"},
                {KW_BUTTON, "kwButton"},
                {KW_RADIOBUTTON, "kwRadiobutton"},
                {KW_CHECKBUTTON, "kwCheckbutton"},
                {KW_LABEL, "kwLabel"},
                {KW_ENTRY, "kwEntry"},
                {KW_TEXTBOX, "kwTextbox"},
                {KW_SLIDER, "kwSlider"},
                {KW_TREEVIEW, "kwTreeview"},
                {KW_COMBOBOX, "kwCombobox"},
                {KW_MENUITEM, "kwMenuItem"},
                {KW_TREEVIEWITEM, "kwTreeviewItem"},
                {KW_COMBOBOXITEM, "kwComboboxItem"},
                {KW_OPENGL, "kwOpenGL"}};

const char* typname(int typ) {
  // A type that is not in the table ends at std::end and is shown as "nichts".
  const auto* t = std::ranges::find(typnamen, typ, [](const auto& zeile) { return zeile.typ; });
  return t == std::end(typnamen) ? "nichts" : t->name;
}

}  // namespace

void ausgabe(const char* pfad) {
  std::ofstream datei;
  if (*pfad) datei.open(pfad);
  std::ostream& ziel = *pfad ? datei : std::cerr;
  // Numbers start at 1, as 0 stands for no element.
  for (int n = std::max(kw.startelement, 1); n <= kwElementanzahl_lesen(); ++n) {
    const Element& e = element(n);
    if (e.typ == KW_ALLE || e.typ == KW_PIXMAP) continue;
    ziel << " II: " << n << " TYP: " << typname(e.typ) << " NAME: " << e.name << " MUTTER: " << kwElementmutter_lesen(n)
         << " SCHWESTER: " << kwElementschwester_lesen(n) << " TOCHTER: " << kwElementtochter_lesen(n) << " XX: " << e.x
         << " YY: " << e.y << " BREITE: " << e.breite << " HOEHE: " << e.hoehe << "\n";
  }
}

void textbox_protokoll(const char* name) {
  const int n = kwElementnummer_bestimmen(KW_TEXTBOX, name);
  if (!n) return;
  const Element& box = element(n);
  std::cerr << "\n **** PROTOKOLL DER TEXTBOX: " << name << " ****\n ZEILENANZAHL: " << box.zeilen.size() << "\n";
  for (std::size_t i = 0; i < box.zeilen.size(); ++i) std::cerr << " II: " << i + 1 << " RECORD: " << box.zeilen[i] << "\n";
}

void kwDebug(int n, std::string_view text) {
  // Counts every call, even while kwdebug is 0, so gaps in the numbers show how many messages were
  // not written.
  static int anzahl = 0;
  char zaehler[24];
  std::snprintf(zaehler, sizeof zaehler, " %4i:   ", ++anzahl);
  std::string zeile = zaehler + std::string(text) + " ";
  if (n) zeile += element(n).name + " ";
  zeile += std::to_string(n) + "\n";
  if (kwdebug & KWDEBUG_TERMINAL) std::cerr << zeile;
  // The file is opened and closed for each line, so that the lines are kept if the program stops.
  // Call number 1 empties it, later ones append.
  if (kwdebug & KWDEBUG_DATEI) std::ofstream("kwview_kwdebug.dat", anzahl == 1 ? std::ios::trunc : std::ios::app) << zeile;
}

}  // namespace korvex
