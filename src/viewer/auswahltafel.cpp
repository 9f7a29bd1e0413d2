/*
 * Builds the two panels for picking nodes and elements and fits them to the open dialog and the
 * chosen way. auswahltafeln_einrichten sets the type mask, then tafel_einrichten limits the ways
 * of each panel and tafel_anpassen lays out the rest. A change by the user enters through the
 * command table and runs the same tafel_anpassen. The way in use ends up in knotenauswahltyp or
 * elementauswahltyp, and typmaske decides which type boxes and properties are offered.
 * auswahltafeln_erzeugen has to run first, because everything else addresses the widgets by name.
 */
#include "viewer/auswahltafel.h"

#include <algorithm>
#include <span>
#include <string>

#include "mesh/elementauswahl.h"
#include "mesh/knotenzug.h"
#include "model/einstellungen.h"
#include "model/element.h"
#include "model/geometrie.h"
#include "model/mpc.h"
#include "model/property.h"
#include "model/sets.h"
#include "toolkit/auswahlliste.h"
#include "toolkit/button.h"
#include "toolkit/container.h"
#include "toolkit/eingabe.h"
#include "toolkit/tastenfilter.h"
#include "toolkit/zeichnen.h"
#include "viewer/befehle.h"
#include "viewer/dialog.h"
#include "viewer/teile.h"

namespace korvex {

// The two panel tables hold references to these, so tafel_einrichten and tafel_anpassen write them
// without knowing which panel they serve.
int knotenauswahltyp = 0, elementauswahltyp = 0;

namespace {

constexpr int tafelbreite = 204;

constexpr Text undo_text = "undo, die letzte Eingabe wird rueckgaengig gemacht";
constexpr Text ansicht_text = "Strg und Maus: Ansicht drehen, verschieben, zoomen";
// The second name in a row is the parent, which stands further up in the table. Places of the tick
// boxes and the undo button, and the height of CO_Knotenauswahl, are only a start:
// knotentafel_anordnen sets them again for each way.
constexpr Dialogteil knotenteile[] = {
    {"CO_Knotenauswahl", "", 10, 0, tafelbreite, 112, "", "", 0, GERAHMT},
    {"LB_Knotenauswahl1", "CO_Knotenauswahl", 8, 10, 65, 20, "Auswahl:"},
    {"CX_Knotenauswahl1", "CO_Knotenauswahl", 75, 10, 125, 20, "Knotennummer", ansicht_text},
    {"CI_KnotenauswahlNummer", "CX_Knotenauswahl1", 0, 0, 0, 0, "Knotennummer"},
    {"CI_KnotenauswahlBox", "CX_Knotenauswahl1", 0, 0, 0, 0, "Box"},
    {"CI_KnotenauswahlPolygonzug", "CX_Knotenauswahl1", 0, 0, 0, 0, "Polygonzug"},
    {"CI_KnotenauswahlKnotenset", "CX_Knotenauswahl1", 0, 0, 0, 0, "Knotenset"},
    {"CI_KnotenauswahlKnotenzug", "CX_Knotenauswahl1", 0, 0, 0, 0, "Knotenzug"},
    {"CI_KnotenauswahlKnotenschleife", "CX_Knotenauswahl1", 0, 0, 0, 0, "Knotenschleife"},
    {"CI_KnotenauswahlKantenwinkel", "CX_Knotenauswahl1", 0, 0, 0, 0, "Kantenwinkel"},
    {"CI_KnotenauswahlErgebnisse", "CX_Knotenauswahl1", 0, 0, 0, 0, "Ergebnisse"},
    {"LB_Knotenauswahl2", "CO_Knotenauswahl", 8, 40, 65, 20, "Nummer:"},
    {"EY_Knotenauswahl", "CO_Knotenauswahl", 75, 40, 125, 20, "", "", EINGABE_AUSWAHL},
    {"CX_Knotenauswahl2", "CO_Knotenauswahl", 8, 62, 192, 20, "", "", 0, VERBORGEN},  // names may be long
    {"CB_Knotenauswahl1", "CO_Knotenauswahl", 10, 75, 190, 20, "nur Oberflaechenknoten", "", 0, VERBORGEN},
    {"CB_Knotenauswahl2", "CO_Knotenauswahl", 10, 100, 190, 20, "mit Zwischenknoten", "", 0, VERBORGEN},
    {"BT_KnotenauswahlUndo", "CO_Knotenauswahl", 168, 75, 30, 30, "", undo_text, BUTTON_WEISS},
    {"CO_NurUndo", "", 10, 0, tafelbreite, 50, "", "", 0, GERAHMT},
    {"BT_NurUndo", "CO_NurUndo", 168, 10, 30, 30, "", undo_text, BUTTON_WEISS},
};
// The type boxes all start at 0, 0, since typboxen_anordnen gives a place to those that are
// visible.
constexpr Dialogteil elementteile[] = {
    {"CO_Elementauswahl", "", 10, 0, tafelbreite, 207, "", "", 0, GERAHMT},
    {"LB_Elementauswahl1", "CO_Elementauswahl", 8, 10, 65, 20, "Auswahl:"},
    {"CX_Elementauswahl1", "CO_Elementauswahl", 75, 10, 125, 20, "Elementnummer", ansicht_text},
    {"CI_ElementauswahlNummer", "CX_Elementauswahl1", 0, 0, 0, 0, "Elementnummer"},
    {"CI_ElementauswahlProperty", "CX_Elementauswahl1", 0, 0, 0, 0, "Property"},
    {"CI_ElementauswahlBox", "CX_Elementauswahl1", 0, 0, 0, 0, "Box"},
    {"CI_ElementauswahlPolygonzug", "CX_Elementauswahl1", 0, 0, 0, 0, "Polygonzug"},
    {"CI_ElementauswahlElementset", "CX_Elementauswahl1", 0, 0, 0, 0, "Elementset"},
    {"CI_ElementauswahlKantenwinkel", "CX_Elementauswahl1", 0, 0, 0, 0, "Kantenwinkel"},
    {"CI_ElementauswahlKnotenschleife", "CX_Elementauswahl1", 0, 0, 0, 0, "Knotenschleife"},
    {"CI_ElementauswahlErgebnisse", "CX_Elementauswahl1", 0, 0, 0, 0, "Ergebnisse"},
    {"LB_Elementauswahl2", "CO_Elementauswahl", 8, 40, 65, 20, "Nummer:"},
    {"EY_Elementauswahl", "CO_Elementauswahl", 75, 40, 125, 20, "", "", EINGABE_AUSWAHL},
    {"CX_Elementauswahl2", "CO_Elementauswahl", 8, 62, 192, 20, "", "", 0, VERBORGEN},
    {"CO_ElementauswahlTypfilter", "CO_Elementauswahl", 10, 70, 200, 80},
    {"CB_ElementauswahlDreieck", "CO_ElementauswahlTypfilter", 0, 0, 90, 20, "Dreieck"},
    {"CB_ElementauswahlViereck", "CO_ElementauswahlTypfilter", 0, 0, 90, 20, "Viereck"},
    {"CB_ElementauswahlTetraeder", "CO_ElementauswahlTypfilter", 0, 0, 90, 20, "Tetraeder"},
    {"CB_ElementauswahlPrisma", "CO_ElementauswahlTypfilter", 0, 0, 90, 20, "Prisma"},
    {"CB_ElementauswahlHexaeder", "CO_ElementauswahlTypfilter", 0, 0, 90, 20, "Hexaeder"},
    {"CB_ElementauswahlZugstab", "CO_ElementauswahlTypfilter", 0, 0, 90, 20, "Zugstab"},
    {"CB_ElementauswahlBalken", "CO_ElementauswahlTypfilter", 0, 0, 90, 20, "Balken"},
    {"CB_ElementauswahlRBE", "CO_ElementauswahlTypfilter", 0, 0, 90, 20, "RBE2/RBE3"},
    {"CB_ElementauswahlMasse", "CO_ElementauswahlTypfilter", 0, 0, 90, 20, "Masse"},
    {"CB_ElementauswahlPyramide", "CO_ElementauswahlTypfilter", 0, 0, 90, 20, "Pyramide"},
    {"BT_ElementauswahlUndo", "CO_Elementauswahl", 168, 170, 30, 30, "", undo_text, BUTTON_WEISS},
};

// Which types a box stands for, in the order in which the boxes are shown.
struct Typbox {
  Text name;
  // May hold more than one bit: the box for RBE2/RBE3 switches both.
  int filter;
};
constexpr Typbox typboxen[] = {
    {"CB_ElementauswahlDreieck", FILTER_DREIECKE},    {"CB_ElementauswahlViereck", FILTER_VIERECKE},
    {"CB_ElementauswahlTetraeder", FILTER_TETRAEDER}, {"CB_ElementauswahlPrisma", FILTER_KEILE},
    {"CB_ElementauswahlHexaeder", FILTER_HEXAEDER},   {"CB_ElementauswahlZugstab", FILTER_STAEBE},
    {"CB_ElementauswahlBalken", FILTER_BALKEN},       {"CB_ElementauswahlRBE", FILTER_RBE2 | FILTER_RBE3},
    {"CB_ElementauswahlPyramide", FILTER_PYRAMIDEN},  {"CB_ElementauswahlMasse", FILTER_MASSEN},
};

// Which types can have a property of a kind.
struct Propertyfilter {
  int typ, filter;
};
// A kind of property that has no row here is never offered in the list.
constexpr Propertyfilter propertyfilter[] = {
    {PROPERTY_SCHALE, FILTER_DREIECKE | FILTER_VIERECKE},
    {PROPERTY_ALLGEMEINE_SCHALE, FILTER_DREIECKE | FILTER_VIERECKE},
    {PROPERTY_SOLID, FILTER_TETRAEDER | FILTER_KEILE | FILTER_HEXAEDER | FILTER_PYRAMIDEN},
    {PROPERTY_STAB, FILTER_STAEBE},
    {PROPERTY_BALKEN, FILTER_BALKEN},
    {PROPERTY_MASSE, FILTER_MASSEN},
};

// What stands below the way: an entry for numbers or for two limits, a list, or nothing.
enum Zusatz { OHNE, NUMMERN, GRENZEN, SETS, PROPERTIES };
// Ties a way to its row in the list and to what the second row of the panel shows for it.
struct Art {
  int art;
  Text item;
  Zusatz zusatz = OHNE;
};

// Holds all that differs between the panels, so that one set of functions can serve both.
struct Auswahltafel {
  // Widget names are put together from this, so the names in the part tables must follow the same
  // pattern.
  std::string name;  // "Knotenauswahl": EY_Knotenauswahl, CX_Knotenauswahl1, ...
  int& typ;
  std::span<const Art> arten;  // the first one is always allowed
  Speicherart sets;
  Text setliste;
  Text (*sprache)(Text);
};

constexpr Art knotenarten[] = {
    {AUSWAHL_NUMMER, "CI_KnotenauswahlNummer", NUMMERN},   {AUSWAHL_BOX, "CI_KnotenauswahlBox"},
    {AUSWAHL_POLYGON, "CI_KnotenauswahlPolygonzug"},       {AUSWAHL_SET, "CI_KnotenauswahlKnotenset", SETS},
    {AUSWAHL_KNOTENZUG, "CI_KnotenauswahlKnotenzug"},      {AUSWAHL_SCHLEIFE, "CI_KnotenauswahlKnotenschleife"},
    {KNOTEN_KANTENWINKEL, "CI_KnotenauswahlKantenwinkel"}, {AUSWAHL_ERGEBNIS, "CI_KnotenauswahlErgebnisse", GRENZEN},
};
// The number has to stay first here and in knotenarten: gewaehlte_art and tafel_einrichten fall
// back to the front row.
constexpr Art elementarten[] = {
    {AUSWAHL_NUMMER, "CI_ElementauswahlNummer", NUMMERN},
    {ELEMENT_PROPERTY, "CI_ElementauswahlProperty", PROPERTIES},
    {AUSWAHL_BOX, "CI_ElementauswahlBox"},
    {AUSWAHL_POLYGON, "CI_ElementauswahlPolygonzug"},
    {AUSWAHL_SET, "CI_ElementauswahlElementset", SETS},
    {ELEMENT_KANTENWINKEL, "CI_ElementauswahlKantenwinkel"},
    {AUSWAHL_SCHLEIFE, "CI_ElementauswahlKnotenschleife"},
    {AUSWAHL_ERGEBNIS, "CI_ElementauswahlErgebnisse", GRENZEN},
};
// The table is const, but typ is a reference, so the way can still be written through it.
const Auswahltafel knotentafel = {"Knotenauswahl", knotenauswahltyp,    knotenarten,
                                  KNOTENSETS,      "Knotenset waehlen", knoten_sprache};
const Auswahltafel elementtafel = {"Elementauswahl", elementauswahltyp,    elementarten,
                                   ELEMENTSETS,      "Elementset waehlen", element_sprache};

// The types that the dialog wants and the model has. menutypfilter writes it; the layout, the
// property list and elementfilter_lesen read it.
int typmaske = 0;

// The way is found by comparing the text in the box with the text of each item, which works in any
// language as long as no two items read the same. If nothing matches, the first way holds.
const Art& gewaehlte_art(const Auswahltafel& t) {
  const std::string text = text_lesen("CX_" + t.name + "1");
  const auto art = std::ranges::find_if(t.arten, [&](const Art& a) { return text_lesen(a.item) == text; });
  return art == t.arten.end() ? t.arten.front() : *art;
}

// With only FILTER_STAEBE in typmaske, a PROPERTY_STAB passes and a PROPERTY_SCHALE does not.
bool property_passt(int property) {
  const auto p = std::ranges::find(propertyfilter, propertytyp_lesen(property), &Propertyfilter::typ);
  return p != std::end(propertyfilter) && p->filter & typmaske;
}

void liste_fuellen(const Auswahltafel& t, Zusatz zusatz) {
  const std::string box = "CX_" + t.name + "2";
  // The rows are built anew each time, because sets, properties and typmaske may have changed
  // since the list was last shown.
  kwElementtoechter_loeschen(box);
  // The box shows this request until the user chooses a row.
  kwCombobox_Text_setzen(box, t.sprache(zusatz == SETS ? t.setliste : "Property waehlen"));
  if (zusatz == SETS)
    for (int s = 1; s <= satz_anzahl(speicher[t.sets]); ++s) boxzeile_anlegen(box, setname(speicher[t.sets], s));
  else
    for (int p = 1; p <= property_anzahl(); ++p)
      if (property_passt(p)) boxzeile_anlegen(box, propertyname(p));
}

// The second row: a caption with an entry or a list.
void zusatz_zeigen(const Auswahltafel& t, Zusatz zusatz) {
  // Indexed by Zusatz, so the order must be that of the enum.
  constexpr Text ueberschriften[] = {"", "Nummer:", "Min.Max.:", "Setname:", "Property:"};
  const std::string label = "LB_" + t.name + "2", entry = "EY_" + t.name, box = "CX_" + t.name + "2";
  const bool eingabe = zusatz == NUMMERN || zusatz == GRENZEN, liste = zusatz == SETS || zusatz == PROPERTIES;
  kwElement_Sichtbarkeit_setzen(KW_LABEL, label, zusatz != OHNE);
  kwElement_Text_setzen(KW_LABEL, label, t.sprache(ueberschriften[zusatz]));
  kwEntry_Sichtbarkeit_setzen(entry, eingabe);
  // What was typed for one way has no meaning for the next: numbers are not limits.
  kwEntry_Text_setzen(entry, "");
  kwEntry_Typ_setzen(entry, zusatz == GRENZEN ? EINGABE_ZWEI_ZAHLEN : EINGABE_AUSWAHL);
  kwCombobox_Sichtbarkeit_setzen(box, liste);
  if (liste) liste_fuellen(t, zusatz);
}

// The callers pass y + 5 and y + 42, which leaves 7 below the button of height 30.
void undo_setzen(const Auswahltafel& t, int y, int hoehe) {
  kwButton_Abmessungen_setzen("BT_" + t.name + "Undo", 168, y, 30, 30);
  kwContainer_Abmessungen_setzen("CO_" + t.name, 10, 0, tafelbreite, hoehe);
}

// Where the second row ends: a list stands below its caption.
int zusatzende(Zusatz zusatz) { return zusatz == OHNE ? 40 : zusatz == SETS || zusatz == PROPERTIES ? 92 : 70; }

// The tick boxes that refine an area, one below the other, and the undo button behind them.
void knotentafel_anordnen(int art, Zusatz zusatz) {
  const bool bereich = art == AUSWAHL_BOX || art == AUSWAHL_POLYGON;
  const bool zwischenknoten = bereich || art == AUSWAHL_KNOTENZUG || art == AUSWAHL_SCHLEIFE || art == KNOTEN_KANTENWINKEL;
  int y = zusatzende(zusatz);
  // Only a visible box moves y on, so a hidden one leaves no gap. For AUSWAHL_BOX y starts at 40,
  // the boxes stand at 40 and 65, the undo button at 95, and the panel is 132 high. For
  // AUSWAHL_NUMMER no box shows, and the button stands at 75.
  const auto box_setzen = [&](Text name, bool sichtbar) {
    kwCheckbutton_Sichtbarkeit_setzen(name, sichtbar);
    if (sichtbar) kwCheckbutton_Abmessungen_setzen(name, 10, y, 190, 20), y += 25;
  };
  box_setzen("CB_Knotenauswahl1", bereich);
  box_setzen("CB_Knotenauswahl2", zwischenknoten);
  undo_setzen(knotentafel, y + 5, y + 42);
}

// The boxes of the types that can be picked, two in a row.
int typboxen_anordnen() {
  int anzahl = 0;
  for (const Typbox& b : typboxen) {
    const bool sichtbar = typmaske & b.filter;
    kwCheckbutton_Sichtbarkeit_setzen(b.name, sichtbar);
    if (!sichtbar) continue;
    // Counts visible boxes only: the third one (anzahl 2) goes to 0, 20 and the fourth to 95, 20.
    kwCheckbutton_Abmessungen_setzen(b.name, anzahl % 2 * 95, anzahl / 2 * 20, 100, 20);
    ++anzahl;
  }
  const int rbe = typmaske & (FILTER_RBE2 | FILTER_RBE3);
  // The caption names just the kind that can be picked. If neither is in the mask, the box is
  // hidden and the text doesn't matter.
  kwCheckbutton_Text_setzen("CB_ElementauswahlRBE", rbe == FILTER_RBE2 ? "RBE2" : rbe == FILTER_RBE3 ? "RBE3" : "RBE2/RBE3");
  // Rounds up to full rows: three boxes need 40, none gives 0.
  return (anzahl + 1) / 2 * 20;
}

void elementtafel_anordnen(Zusatz zusatz) {
  // The boxes are placed first, since their height decides where the undo button goes.
  const int y = zusatzende(zusatz), hoehe = typboxen_anordnen();
  kwContainer_Sichtbarkeit_setzen("CO_ElementauswahlTypfilter", hoehe > 0);
  kwContainer_Abmessungen_setzen("CO_ElementauswahlTypfilter", 10, y, 200, hoehe);
  undo_setzen(elementtafel, y + hoehe + 5, y + hoehe + 42);
}

// A half-drawn outline or chain ends with the way that it belongs to.
void zug_beenden(int art) {
  // For other ways, the loop below takes entries off the end of the journal as long as they belong
  // to a chain; finished picks before them stay.
  if (art == AUSWAHL_KNOTENZUG || art == AUSWAHL_SCHLEIFE) return;  // one goes on as the other
  while (prepost_anzahl() && prepostkey(prepost_anzahl()) == KNOTENZUG) letzter_preposteintrag_loeschen();
}
// Every way other than box and polygon writes 0, so no drawing mode is left over from the way
// before.
void umriss_vorbereiten(int art) {
  ausschnitt_schliessen();
  Ausschnitt_schreiben(art == AUSWAHL_BOX ? 11 : art == AUSWAHL_POLYGON ? 12 : 0);
}

// Brings everything in line with the way that the list shows now. It also clears the entry and
// ends a begun chain or outline, so it must not run for a mere change of layout.
void tafel_anpassen(const Auswahltafel& t) {
  const Art& art = gewaehlte_art(t);
  zusatz_zeigen(t, art.zusatz);
  // Compared by address: the two tables are the only objects of this type.
  if (&t == &knotentafel)
    knotentafel_anordnen(art.art, art.zusatz);
  else
    elementtafel_anordnen(art.zusatz);
  t.typ = art.art;
  zug_beenden(art.art);
  umriss_vorbereiten(art.art);
}

// A dialog has docked the panel if it has a visible container with both names in it: for a dialog
// called X and the node panel that is CO_X_Knotenauswahl. Visibility is read only if the container
// exists.
bool ist_angedockt(const Auswahltafel& t) {
  const Dialog* d = offener_dialog();
  const std::string platz = d ? "CO_" + std::string(d->name) + "_" + t.name : "";
  return kwElementnummer_bestimmen(KW_CONTAINER, platz) && kwContainer_Sichtbarkeit_lesen(platz);
}

// A dialog that takes single picks without the panel leaves there what was chosen, for the next one.
void tafel_einrichten(const Auswahltafel& t, int erlaubt) {
  constexpr int nur_nummern = 1 << (AUSWAHL_NUMMER - 1);
  // Stays 0 if the dialog allows no way of this kind.
  t.typ = 0;
  if (!erlaubt) return;
  if (erlaubt == nur_nummern && !ist_angedockt(t)) {
    t.typ = AUSWAHL_NUMMER;
    return zug_beenden(t.typ);
  }
  // The number is allowed even without its bit. With erlaubt = 5, binary 101, the polygon (5 >> 2
  // & 1) is allowed and the box (5 >> 1 & 1) is not.
  const auto ist_erlaubt = [&](const Art& a) { return a.art == AUSWAHL_NUMMER || erlaubt >> (a.art - 1) & 1; };
  for (const Art& a : t.arten) kwComboboxItem_aktivieren(a.item, ist_erlaubt(a));
  // The way of the last dialog is kept if this one allows it. The text must be right before
  // tafel_anpassen, which reads the way from it.
  if (!ist_erlaubt(gewaehlte_art(t))) kwCombobox_Text_setzen("CX_" + t.name + "1", text_lesen(t.arten.front().item));
  tafel_anpassen(t);
}

void auswahlart_gewechselt(int elemente) {
  // The panel is adapted before the dialog is told, so that the dialog already finds the new way.
  // The layout comes last because the height of the panel may have changed.
  tafel_anpassen(elemente ? elementtafel : knotentafel);
  steuerung_melden(elemente ? "CX_Elementauswahl1" : "CX_Knotenauswahl1");
  dialog_anordnen();
}

void rueckgaengig(int) { dialog_melden(RUECKGAENGIG); }

// The third value is handed to the function: 0 stands for nodes, 1 for elements.
constexpr Befehl tafelbefehle[] = {
    {"CX_Knotenauswahl1", auswahlart_gewechselt, 0},
    {"CX_Elementauswahl1", auswahlart_gewechselt, 1},
    {"BT_KnotenauswahlUndo", rueckgaengig},
    {"BT_ElementauswahlUndo", rueckgaengig},
    {"BT_NurUndo", rueckgaengig},
};

// What of the mask the model has.
int vorhandene_typen(int maske) {
  constexpr int rbe = FILTER_RBE2 | FILTER_RBE3;
  // The types still looked for. Each one found is taken out, and the loop over the elements ends
  // as soon as nothing is left. If triangles and quads are wanted and the model has only
  // triangles, the quads remain here and drop out of the result.
  int fehlend = maske & ~rbe;
  for (int e = 1; e <= element_anzahl() && fehlend; ++e) {
    if (!elementtypfiltervergleich(e, fehlend)) continue;
    for (const Typbox& b : typboxen)
      if (b.filter & fehlend && elementtypfiltervergleich(e, b.filter)) fehlend &= ~b.filter;
  }
  // Rigid elements are kept as constraints, not as elements, so they are looked up separately.
  // Both kinds count together, as they share one box.
  const int starr = ersten_suchen(mpc_anzahl(), [](int m) { return mpctypfiltervergleich(m, rbe); }) ? rbe : 0;
  return (maske & ~rbe & ~fehlend) | (maske & starr);
}

// The mask as the dialog asked for it, before it was reduced to the model. typfilter_erneuern
// needs it to find types that have been added since.
int gewuenschte_typen = 0;

}  // namespace

void auswahltafeln_erzeugen() {
  teile_erzeugen(knotenteile, "", knoten_sprache);
  teile_erzeugen(elementteile, "", element_sprache);
  for (const Text knopf : {"BT_KnotenauswahlUndo", "BT_NurUndo", "BT_ElementauswahlUndo"})
    kwButton_Pixmap_setzen(knopf, "Undo", 2, 2);
  befehle_eintragen(tafelbefehle);
}

// The way for nodes goes first; that for elements counts only if the dialog picks no nodes.
void auswahlumriss_vorbereiten() { umriss_vorbereiten(knotenauswahltyp ? knotenauswahltyp : elementauswahltyp); }

int menutypfilter(int maske) {
  // The full mask is kept in gewuenschte_typen and the reduced one in typmaske. A 0 changes
  // neither, so the types of the last dialog stay when it closes.
  if (maske) typmaske = vorhandene_typen(gewuenschte_typen = maske);
  return typmaske;
}

void auswahltafeln_einrichten(int knotenmodi, int elementmodi, int elementfilter) {
  // Needed here because tafel_einrichten can return before it reaches the outline, and the one of
  // the last dialog would stay.
  umriss_vorbereiten(0);
  // Must come before the panels are set up: their type boxes and property list depend on typmaske.
  menutypfilter(elementfilter);
  for (const Typbox& b : typboxen) kwCheckbutton_Checkbox_setzen(b.name, 1);
  // The node panel comes second, so its outline mode holds if both are set, which agrees with
  // auswahlumriss_vorbereiten.
  tafel_einrichten(elementtafel, elementmodi);
  tafel_einrichten(knotentafel, knotenmodi);
}

int elementfilter_lesen() {
  int filter = 0;
  for (const Typbox& b : typboxen)
    if (kwCheckbutton_Checkbox_lesen(b.name)) filter |= b.filter;
  // Hidden boxes stay ticked, so their types are masked out here. The mask also splits the shared
  // box: if the dialog works on RBE2 only, RBE3 is dropped.
  return filter & typmaske;
}

void typfilter_erneuern() {
  if (!elementauswahltyp) return;
  // Starts from the wanted types, because typmaske could only lose types and never gain one.
  menutypfilter(gewuenschte_typen);
  // Only the layout is renewed. tafel_anpassen would clear typed numbers and drop a chain that is
  // being drawn.
  elementtafel_anordnen(gewaehlte_art(elementtafel).zusatz);
  dialog_anordnen();
}

}  // namespace korvex
