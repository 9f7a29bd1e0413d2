/*
 * Turns table rows into toolkit widgets and menus, and helps with radio panels, combo boxes and
 * texts. The first three characters of a name decide what is made: teil_erzeugen() finds them in
 * `teilarten` and calls the functions of that row. Rows that steht_hier() refuses are left out,
 * for widgets as for menus. menues_bereinigen() belongs behind menue_erzeugen(), because it goes
 * through the items that exist by then. No state is kept here; it lies in the toolkit's elements.
 */
#include "viewer/teile.h"

#include <string>

#include "toolkit/auswahlliste.h"
#include "toolkit/bedienung.h"
#include "toolkit/button.h"
#include "toolkit/container.h"
#include "toolkit/eingabe.h"
#include "toolkit/label.h"
#include "toolkit/leinwand.h"
#include "toolkit/menue.h"
#include "toolkit/slider.h"
#include "toolkit/tastenfilter.h"
#include "toolkit/textfeld.h"
#include "toolkit/tooltip.h"
#include "viewer/befehle.h"
#include "viewer/partner.h"

namespace korvex {

namespace {

// How one kind of widget is made and set up. A null pointer means that the step does not apply:
// lines of a combo box get no dimensions, labels no type.
struct Teilart {
  Text vorsilbe;
  int typ;
  int (*erzeugen)(Text name, Text mutter);
  void (*abmessungen)(Text name, int x, int y, int breite, int hoehe);
  void (*einstellen)(Text name, int typ) = nullptr;
};
// The prefixes all have the length `vorsilbe` and differ from each other, so at most one row
// matches a name.
constexpr Teilart teilarten[] = {
    {"CO_", KW_CONTAINER, kwContainer_erzeugen, kwContainer_Abmessungen_setzen},
    {"LB_", KW_LABEL, kwLabel_erzeugen, kwLabel_Abmessungen_setzen},
    {"EY_", KW_ENTRY, kwEntry_erzeugen, kwEntry_Abmessungen_setzen, kwEntry_Typ_setzen},
    {"CX_", KW_COMBOBOX, kwCombobox_erzeugen, kwCombobox_Abmessungen_setzen, kwCombobox_Typ_setzen},
    {"CI_", KW_COMBOBOXITEM, kwComboboxItem_erzeugen, nullptr},
    {"CB_", KW_CHECKBUTTON, kwCheckbutton_erzeugen, kwCheckbutton_Abmessungen_setzen},
    {"RB_", KW_RADIOBUTTON, kwRadiobutton_erzeugen, kwRadiobutton_Abmessungen_setzen},
    {"BT_", KW_BUTTON, kwButton_erzeugen, kwButton_Abmessungen_setzen, kwButton_Typ_setzen},
    {"MI_", KW_MENUITEM, kwMenuItem_erzeugen, kwMenuItem_Abmessungen_setzen},
    {"SL_", KW_SLIDER, kwSlider_erzeugen, kwSlider_Abmessungen_setzen, kwSlider_Button_setzen},
    {"TB_", KW_TEXTBOX, kwTextbox_erzeugen, kwTextbox_Abmessungen_setzen, kwTextbox_Typ_setzen},
    {"KW_", KW_PAINT, kwPaint_erzeugen, kwPaint_Abmessungen_setzen},
};

constexpr std::size_t vorsilbe = 3;  // characters

// The bottom line of a text in the middle of its widget, as entries and boxes have it: what stands in a row is on one line.
int grundlinie(int hoehe) { return (hoehe + texthoehe) / 2; }

// Labels write from the left edge, buttons and menu items in the middle: a button 75 wide starts a
// text of 45 at (75 - 45) / 2 = 15. A text wider than its button gets a negative start. A picture
// is set only where there is no text, and one that the toolkit does not know is passed over.
void beschriften(const Dialogteil& t, int typ, Text text) {
  const Text bild = t.bild.empty() ? t.name.substr(vorsilbe) : t.bild;
  kwElement_Text_setzen(typ, t.name, text);
  if (typ == KW_LABEL) kwLabel_Textposition_setzen(t.name, 0, grundlinie(t.hoehe));
  if (typ != KW_BUTTON && typ != KW_MENUITEM) return;
  if (!text.empty())
    kwElement_Textposition_setzen(typ, t.name, (t.breite - kwTextbreite(text)) / 2, grundlinie(t.hoehe));
  else if (kwElementnummer_bestimmen(KW_PIXMAP, bild))
    kwElement_Pixmap_setzen(typ, t.name, bild, 1, 1);
}

// EY_Radius gets TP_Radius, BT_Radius after it TP_Radius2, and a third widget of that name
// TP_Radius22.
void erklaeren(Text widget, Text text) {
  if (text.empty()) return;
  std::string name = "TP_" + std::string(widget.substr(vorsilbe));
  while (kwElementnummer_bestimmen(KW_TOOLTIP, name)) name += '2';  // an entry and its button may share their name
  kwTooltip_erzeugen(name, widget);
  kwTooltip_Text_setzen(name, text);
}

// What stands in a container takes over its colour, so it comes first.
void container_einstellen(const Dialogteil& t, Text mutter) {
  const bool gerahmt = t.merkmale & GERAHMT;
  // White goes to framed containers and to those at the top, where neither the row nor the caller
  // names a mother.
  if (gerahmt || (t.mutter.empty() && mutter.empty())) kwContainer_Hintergrundfarbe_setzen(t.name, 255, 255, 255);
  if (gerahmt) kwContainer_Rahmen_setzen(t.name, 1);
}

// A mother named by the row goes before the caller's. The flags come last because they override
// what the kind has set up: NUR_LESEN replaces the type of an entry, so it belongs on EY_ rows.
void teil_erzeugen(const Dialogteil& t, Text mutter, Text (*sprache)(Text)) {
  for (const Teilart& art : teilarten) {
    if (!t.name.starts_with(art.vorsilbe)) continue;
    art.erzeugen(t.name, t.mutter.empty() ? mutter : t.mutter);
    if (art.abmessungen) art.abmessungen(t.name, t.x, t.y, t.breite, t.hoehe);
    // Type 0 leaves the widget as it was created, except for text boxes, which are given the 0 as
    // well.
    if (art.einstellen && (t.typ || art.typ == KW_TEXTBOX)) art.einstellen(t.name, t.typ);  // text boxes are read-only
    if (art.typ == KW_CONTAINER) container_einstellen(t, mutter);
    beschriften(t, art.typ, sprache(t.text));
  }
  erklaeren(t.name, sprache(t.tooltip));
  if (t.merkmale & NUR_LESEN) kwEntry_Typ_setzen(t.name, EINGABE_GESPERRT);
  if (t.merkmale & VERBORGEN) kwElement_Sichtbarkeit_setzen(KW_ALLE, t.name, 0);
}

}  // namespace

void teile_erzeugen(std::span<const Dialogteil> teile, Text mutter, Text (*sprache)(Text)) {
  for (const Dialogteil& t : teile)
    if (steht_hier(t.merkmale)) teil_erzeugen(t, mutter, sprache);
  // The last radio button of a group is marked when it is created, so the ticks come when all are there.
  for (const Dialogteil& t : teile) {
    // A row left out in the first pass has no widget to tick, so the test is repeated.
    if (!(t.merkmale & ANGEKREUZT) || !steht_hier(t.merkmale)) continue;
    if (t.name.starts_with("RB_"))
      kwRadiobutton_Markierung_setzen(t.name);
    else
      kwCheckbutton_Checkbox_setzen(t.name, 1);
  }
}

// One pass is enough only while each menu stands in front of its items: a row whose mother is not
// there is skipped, and so is what would hang below it.
void menue_erzeugen(std::span<const Menuezeile> zeilen) {
  for (const Menuezeile& z : zeilen) {
    if (!steht_hier(z.merkmale) || (!z.mutter.empty() && !kwElementnummer_bestimmen(KW_MENUITEM, z.mutter))) continue;
    kwMenuItem_erzeugen(z.name, z.mutter);
    kwMenuItem_Text_setzen(z.name, viewer_sprache(z.text));
  }
}

// Whether the item has a command, or anything in its menu has one.
bool menue_brauchbar(int item) {
  // A submenu without a command of its own is usable as soon as one item at any depth has one.
  // Children that are not menu items do not count.
  bool brauchbar = befehl_vorhanden(element(item).name);
  for (int t = kwElementtochter_lesen(item); t; t = kwElementschwester_lesen(t)) brauchbar |= ist_item(t) && menue_brauchbar(t);
  return brauchbar;
}

// Items are switched on or off and not deleted, so the element numbers hold still during the loop.
void menues_bereinigen() {
  for (int n = 1; n <= kwElementanzahl_lesen(); ++n)
    if (ist_item(n)) kwMenuItem_aktivieren(element(n).name, menue_brauchbar(n));
}

// From y = 0, with three rows and the second marked, its panel 30 high: buttons at 0 and 25, the
// panel at 50, the third button at 50 + 30 + 5 = 85, and 110 is returned. It has to be called
// again when the mark changes.
int aufklappen(std::span<const Klappzeile> zeilen, int y) {
  constexpr int zeilenhoehe = 25, abstand = 5;
  const auto verschieben = [](int n, int y) {
    const Element& e = element(n);
    kwElementposition_schreiben(n, e.x, y, e.breite, e.hoehe);
  };
  // Hiding has a pass of its own, so that a panel shared by two rows is not hidden again after the
  // marked one has shown it.
  for (const Klappzeile& z : zeilen)
    if (!z.tafel.empty()) kwElement_Sichtbarkeit_setzen(KW_ALLE, z.tafel, 0);
  for (const Klappzeile& z : zeilen) {
    verschieben(kwElementnummer_suchen(KW_RADIOBUTTON, z.radio), y);
    y += zeilenhoehe;
    if (z.tafel.empty() || !kwRadiobutton_Markierung_lesen(z.radio)) continue;
    const int tafel = kwElementnummer_suchen(KW_ALLE, z.tafel);
    kwElement_Sichtbarkeit_setzen(KW_ALLE, z.tafel, 1);
    verschieben(tafel, y);
    y += element(tafel).hoehe + abstand;
  }
  return y;
}

// CX_Material and the text S235 give CI_Material_S235.
std::string boxzeile_anlegen(Text box, Text text) {
  const std::string item = "CI_" + std::string(box.substr(vorsilbe)) + "_" + std::string(text);
  kwComboboxItem_erzeugen(kwWiederholt(item), box);  // files may repeat a name
  kwComboboxItem_Text_setzen(item, text);
  return item;
}

std::string text_lesen(Text widget) {
  // Starts out empty, which is the result if nothing is written into it.
  char text[kwtextpuffer] = "";
  kwElement_Text_lesen(KW_ALLE, widget, text);
  return text;
}

}  // namespace korvex
