// Everything that holds lines and items.
#include <string>

#include "toolkit/ansicht.h"
#include "toolkit/auswahlliste.h"
#include "toolkit/baum.h"
#include "toolkit/container.h"
#include "toolkit/dienste.h"
#include "toolkit/eingabe.h"
#include "toolkit/menue.h"
#include "toolkit/pixmap.h"
#include "toolkit/textfeld.h"
#include "werkzeugkasten.h"

using namespace korvex;

namespace {

// Builds the menu bar and the sections for combo boxes, a table and a tree in the column
// CO_Listen. Widgets refer to their parents by name, so a parent is created before its children,
// and pixmaps before the items that show them. Constant tables describe icons, menu lines and tree
// items, and loops turn them into widgets. Two callbacks remain in force afterwards: gewaehlt
// handles chosen menu items, and item_gedrueckt handles mouse events on tree items.
constexpr Pfad ordner[] = {{0xB7791F, 0, "M3 7 L12 7 L15 10 L27 10 L27 25 L3 25"}, {0xF2C14E, 0, "M4 13 L26 13 L26 24 L4 24"}};
// Top, left and right face, from light to dark. The left face ends at x = 14.5 and the right one
// starts at 15.5, which leaves a narrow gap between them.
constexpr Pfad wuerfel[] = {{0x9CC4E8, 0, "M15 4 L26 9 L15 14 L4 9"},
                            {0x3F7FBF, 0, "M4 10 L14.5 15 L14.5 27 L4 22"},
                            {0x2B5F94, 0, "M26 10 L15.5 15 L15.5 27 L26 22"}};
constexpr Pfad haken[] = {{0x1F5FA8, 2, "M5 11 L8.5 14.5 L15 7"}};
constexpr Pfad dreieck[] = {{0x3F7FBF, 1.5f, "M3 13 L11 3 L19 13 L3 13"}};

// The lines are created in table order, so a parent must stand above its children, as MI_Geometrie
// does above MI_Einlesen. MI_Datei and MI_Ansicht are not in the table; leiste_zeigen makes them
// beforehand.
struct Menuezeile {
  const char *name, *mutter, *text;
};
// clang-format off
constexpr Menuezeile menuezeilen[] = {
    {"MI_Geometrie", "MI_Datei", "Geometrie"},         {"MI_Einlesen", "MI_Geometrie", "Einlesen"},
    {"MI_Exportieren", "MI_Geometrie", "Exportieren"}, {"MI_Ende", "MI_Datei", "Beenden"},
    {"MI_Klein", "MI_Ansicht", "klein"},               {"MI_Normal", "MI_Ansicht", "normal"},
    {"MI_Gross", "MI_Ansicht", "gross"},               {"MI_Richtung", "MI_Ansicht", "Blickrichtung"},
    {"MI_X", "MI_Richtung", "x-Achse"},                {"MI_Y", "MI_Richtung", "y-Achse"},
    {"MI_Drehen", "MI_Ansicht", "drehen"},
};
// clang-format on

// The size that was chosen has the tick.
void gewaehlt(const char* name) {
  // Copied into a string so that the comparisons below compare text and not pointers.
  const std::string wahl = name;
  char pfad[kwtextpuffer];
  if (wahl == "MI_Ende") kwView_beenden();
  // Only starts the timer; what happens then is decided by the function main put in kwUserTimer,
  // normally weiterdrehen.
  if (wahl == "MI_Drehen") kwTimer(40);
  if (wahl == "MI_Einlesen") kwDateiname_bestimmen(1, pfad, 0, ".inp", "Geometrie einlesen");
  if (wahl == "MI_Exportieren") kwDateiname_bestimmen(0, pfad, 0, ".inp", "Geometrie exportieren");
  // Everything but the three sizes ends here, so other menu items leave the tick where it is.
  if (wahl != "MI_Klein" && wahl != "MI_Normal" && wahl != "MI_Gross") return;
  // All three are set on each choice, so the tick of the earlier size goes without anyone having
  // to remember which it was.
  for (const char* groesse : {"MI_Klein", "MI_Normal", "MI_Gross"})
    kwMenuItem_Pixmap_setzen(groesse, wahl == groesse ? "Haken20" : "", 2, 3);
}

void leistenmenue(const char* name, const char* pixmap) {
  kwMenuItem_erzeugen(name, "MB_Leiste");
  kwMenuItem_Abmessungen_setzen(name, 1, 1, 50, 34);
  kwMenuItem_Pixmap_setzen(name, pixmap, 1, 2);
}

void auswahl(const std::string& name, const char* mutter, std::initializer_list<const char*> texte) {
  kwCombobox_erzeugen(name, mutter);
  // The first text is shown at the start, so the list must not be empty.
  kwCombobox_Text_setzen(name, *texte.begin());
  for (const char* text : texte) {
    // The name joins box and text, as in CI_CX_SetRand. Equal texts in different boxes therefore
    // stay apart, but within one box each text may occur only once.
    const std::string item = "CI_" + name + text;
    kwComboboxItem_erzeugen(item, name);
    kwComboboxItem_Text_setzen(item, text);
  }
}

void leiste_zeigen() {
  // The pixmaps come first, since leistenmenue and gewaehlt refer to them by name further down.
  kwPixmap_erzeugen_mit_Pfaden("Ordner", 30, 30, ordner);
  kwPixmap_erzeugen_mit_Pfaden("Wuerfel", 30, 30, wuerfel);
  kwPixmap_erzeugen_mit_Pfaden("Haken20", 20, 20, haken);
  kwMenubar_erzeugen("MB_Leiste", "Werkzeugkasten");
  kwMenubar_Abmessungen_setzen("MB_Leiste", 5, 5, 3000, 50);
  kwMenubar_Hintergrundfarbe_setzen("MB_Leiste", 191, 205, 219);
  kwMenubar_Orientierung_setzen("MB_Leiste", MENUBAR_REIHE | MENUBAR_UMBRUCH);
  leistenmenue("MI_Datei", "Ordner");
  auswahl("CB_Ergebnis", "MB_Leiste", {"Verschiebungen", "Spannungen", "Temperaturen"});
  kwCombobox_Abmessungen_setzen("CB_Ergebnis", 0, 0, 130, 34);
  // An empty container used as a spacer: it takes up 385 in the row, between the combo box and
  // MI_Ansicht.
  kwContainer_erzeugen("CO_Luecke", "MB_Leiste");
  kwContainer_Abmessungen_setzen("CO_Luecke", 0, 0, 385, 10);
  leistenmenue("MI_Ansicht", "Wuerfel");
  for (const Menuezeile& z : menuezeilen) {
    kwMenuItem_erzeugen(z.name, z.mutter);
    kwMenuItem_Text_setzen(z.name, z.text);
  }
  // Called directly to give the normal size its tick at the start. The loop above must have run,
  // since the three size items are created there.
  gewaehlt("MI_Normal");
  kwRueckrufe.kwUserMenuItem_ausgewaehlt = gewaehlt;
}

void auswahl_zeigen() {
  abschnitt("CO_Listen", "CO_Auswahl", "Auswahl", 70);
  auswahl("CX_Ebene", "CO_Auswahl", {"xy-Ebene", "xz-Ebene", "yz-Ebene"});
  kwCombobox_Abmessungen_setzen("CX_Ebene", 10, 35, 120, 22);
  auswahl("CX_Set", "CO_Auswahl", {"Rand", "Bohrung", "Oberseite"});
  // Starts at 140, which is the first box's 10 + 120 and a gap of 10. Both boxes end at 35 + 22 =
  // 57, within the section's height of 70.
  kwCombobox_Abmessungen_setzen("CX_Set", 140, 35, 120, 22);
  kwEntry_erzeugen("EY_Set", "CO_Auswahl");
  kwEntry_Text_setzen("EY_Set", "neues Set");
  // Joins two existing widgets, so both the box and the entry must have been created by now.
  kwCombobox_Entry_zuweisen("CX_Set", "EY_Set");
}

void tabelle_zeigen() {
  abschnitt("CO_Listen", "CO_Tabelle", "Tabelle", 155);
  kwTextbox_erzeugen("TB_Kurve", "CO_Tabelle");
  // Ends at 35 + 108 = 143, which leaves 12 below it in the section of 155.
  kwTextbox_Abmessungen_setzen("TB_Kurve", 10, 35, 250, 108);
  kwTextbox_Typ_setzen("TB_Kurve", 27);  // two numbers a line
  // Kept as text, so the numbers appear exactly as written here, with 0.0 and 262.0 keeping their
  // last zero.
  constexpr const char* kurve[][2] = {{"0.0", "0.0"}, {"0.1", "210.0"}, {"0.25", "240.5"}, {"1.5", "262.0"}};
  for (const auto& [dehnung, spannung] : kurve) {
    char zeile[kwtextpuffer];
    // The line is built in two steps: this one starts it with the first number, and the next adds
    // a tab and the second, as in 0.1, tab, 210.0.
    kwText_ausgeben(dehnung, zeile);
    kwText_mit_Tabulator_zusammensetzen(zeile, spannung);
    // Inserting at textende puts each line after the last, so the table keeps the order of the
    // array.
    kwTextbox_Zeile_einfuegen("TB_Kurve", textende, zeile);
  }
  kwTextbox_Eingabe_abschliessen("TB_Kurve");
}

// Like the menu lines, the items are created in table order: TI_Set has to stand above TI_Rand.
// Items of the top level name the tree itself, TV_Modell, as their parent.
struct Ast {
  const char *name, *mutter, *text;
  int checkbox;
};
constexpr Ast aeste[] = {
    {"TI_Netz", "TV_Modell", "Netz", CHECKBOX_KEINE},
    {"TI_Set", "TV_Modell", "Elementsets", CHECKBOX_KEINE},
    {"TI_Rand", "TI_Set", "Rand", CHECKBOX_MIT},
    {"TI_Bohrung", "TI_Set", "Bohrung", CHECKBOX_OHNE},
    {"TI_Gesperrt", "TI_Set", "Oberseite", CHECKBOX_MIT},
    {"TI_Material", "TV_Modell", "Material", CHECKBOX_KEINE},
    {"TI_Stahl", "TI_Material", "Stahl", CHECKBOX_KEINE},
    {"TI_Property", "TV_Modell", "Property", CHECKBOX_KEINE},
    {"TI_Platte", "TI_Property", "Platte", CHECKBOX_KEINE},
    {"TI_Rippe", "TI_Property", "Rippe", CHECKBOX_KEINE},
    {"TI_Ergebnisse", "TV_Modell", "Ergebnisse", CHECKBOX_KEINE},
};

// The items of the tree share one context menu.
void item_gedrueckt(const char*, const Mausevent& e) {
  // The menu is found by name at the moment of the press, so baum_zeigen creates MI_Item before it
  // installs this callback.
  if (e.taste == 3) kwMenuItem_aufrufen("MI_Item");
}

void baum_zeigen() {
  abschnitt("CO_Listen", "CO_Baum", "Baum", 260);
  // The tree sits in a container of its own inside the section, so it scrolls separately from the
  // column around it. It ends at 35 + 220 = 255 of the section's 260.
  kwContainer_erzeugen("CO_Modell", "CO_Baum");
  kwContainer_Abmessungen_setzen("CO_Modell", 10, 35, 250, 220);
  kwContainer_Xscroll_setzen("CO_Modell");
  kwContainer_Yscroll_setzen("CO_Modell");
  kwTreeview_erzeugen("TV_Modell", "CO_Modell");
  kwPixmap_erzeugen_mit_Pfaden("Dreieck", 22, 16, dreieck);
  for (const Ast& ast : aeste) {
    kwTreeviewItem_erzeugen(ast.name, ast.mutter);
    kwTreeviewItem_Text_setzen(ast.name, ast.text);
    kwTreeviewItem_Checkbox_setzen(ast.name, ast.checkbox);
  }
  // Runs after the loop, because the items must exist before they can be expanded or given a
  // pixmap.
  for (const char* offen : {"TI_Set", "TI_Property"}) kwTreeviewItem_Expandieren_setzen(offen, 1);
  for (const char* bauteil : {"TI_Platte", "TI_Rippe"}) kwTreeviewItem_Pixmap_setzen(bauteil, "Dreieck");
  kwTreeviewItem_Schriftfarbe_setzen("TI_Gesperrt", 1);
  kwMenuItem_erzeugen("MI_Item", "");
  for (const char* text : {"Bearbeiten", "Loeschen"}) {
    // Gives MI_ItemBearbeiten and MI_ItemLoeschen. gewaehlt knows neither name, so choosing one of
    // them changes nothing there.
    const std::string zeile = std::string("MI_Item") + text;
    kwMenuItem_erzeugen(zeile, "MI_Item");
    kwMenuItem_Text_setzen(zeile, text);
  }
  kwRueckrufe.kwUserTreeviewItem_Mausevent = item_gedrueckt;
}

}  // namespace

// The last three calls each add a section to CO_Listen, so their order is also the order of
// creation in that column.
void listen_zeigen() {
  leiste_zeigen();
  auswahl_zeigen();
  tabelle_zeigen();
  baum_zeigen();
}

// Needs the menu made by leiste_zeigen, so it may only be called after listen_zeigen;
// bild_schreiben does so from the timer.
void menue_aufklappen() { kwMenuItem_aufrufen("MI_Ansicht"); }
