// New elements on the border of picked ones: a skin of shells on solids, trusses around shells, pyramids on quadrilaterals.
//
//   journal   {30490, .., property, four corners each}    the fourth is 0 in a triangle
//             {30500, .., property, two nodes each}
//             {30510, .., property, quadrilateral and apex each}
#include <algorithm>

#include "model/einstellungen.h"
#include "model/element.h"
#include "model/elementauswahl.h"
#include "model/elementbau.h"
#include "model/knoten.h"
#include "model/oberflaechen.h"
#include "model/property.h"
#include "toolkit/label.h"
#include "toolkit/tastenfilter.h"
#include "viewer/dialog.h"
#include "viewer/propertywahl.h"

namespace korvex {

namespace {

// These keys name the mode and are also the keys under which the records are entered:
// raender_aufnehmen passes on what key_lesen returns.
enum { OBERFLAECHEN = 30490, FLAECHENUMRANDUNG = 30500, PYRAMIDEN = 30510 };
enum { LAYOUT = 11, PROPERTY_GEWAEHLT = 12 };

// Property types offered for each kind of new element. The arrays have static storage because a
// Propertywahl only refers to them through a span.
constexpr int schalen[] = {PROPERTY_SCHALE, PROPERTY_ALLGEMEINE_SCHALE}, staebe[] = {PROPERTY_STAB}, solids[] = {PROPERTY_SOLID};

// ---- Skins and outlines

constexpr Text randbox = "CX_ElementoberflaechenAuswahl", randbereich = "CO_ElementoberflaechenProperty",
               randlabel = "LB_ElementoberflaechenProperty", randpropertybox = "CX_ElementoberflaechenProperty",
               randpropertyeingabe = "EY_ElementoberflaechenProperty";

// Both modes share menu, title and element modes and differ in key, selection text and filter. The
// selection text is the same as that of an item of randbox in randteile.
constexpr Dialogmodus randmodus(int schluessel, Text auswahl, int filter) {
  return {.schluessel = schluessel,
          .menue = "MI_ElementErzeugenOberflaechen",
          .auswahl = auswahl,
          .titel = "Elementraender",
          .speichern = "Elemente speichern",
          .elementmodi = 511,
          .elementfilter = filter};
}
// A skin needs solids to start from, an outline needs triangles or quadrilaterals, so each mode
// filters the picking accordingly.
constexpr Dialogmodus randmodi[] = {
    randmodus(OBERFLAECHEN, "Oberflaechen", FILTER_TETRAEDER | FILTER_KEILE | FILTER_HEXAEDER | FILTER_PYRAMIDEN),
    randmodus(FLAECHENUMRANDUNG, "Flaechenumrandung", FILTER_DREIECKE | FILTER_VIERECKE)};
// The property box and the property entry lie on the same spot (90, 25), and the entry starts
// hidden. Both are handed over together in randpropertywahl, so they have to stay aligned.
constexpr Dialogteil randteile[] = {
    {"CO_ElementoberflaechenAuswahl", "", 0, 0, 215, 30},
    {randbox, "CO_ElementoberflaechenAuswahl", 10, 5, 204, 20, "Oberflaechen"},
    {"CI_ElementoberflaechenElement", randbox, 0, 0, 0, 0, "Oberflaechen"},
    {"CI_ElementoberflaechenKnoten", randbox, 0, 0, 0, 0, "Flaechenumrandung"},
    {randbereich, "", 0, 0, 215, 50},
    {randlabel, randbereich, 10, 0, 200, 20, "Flaechenproperty:"},
    {randpropertybox, randbereich, 90, 25, 124, 20},
    {randpropertyeingabe, randbereich, 90, 25, 124, 20, "", "", 0, VERBORGEN},
    {"CO_Elementoberflaechen_OkAbbrechen", "", 0, 0, 215, 40},
    {"CO_Elementoberflaechen_Elementauswahl", "", 0, 0, 215, 210},
};
constexpr Steuerung randsteuerungen[] = {{randbox, LAYOUT}, {randpropertybox, PROPERTY_GEWAEHLT}};

// Built anew at each call because the list of property types follows the current mode: two shell
// types for a skin, the truss type for an outline.
Propertywahl randpropertywahl() {
  // The explicit span is needed: the arrays have different lengths and so no common type in the
  // conditional, while staebe converts to the span of the other branch.
  return {randpropertybox, randpropertyeingabe, key_lesen() == OBERFLAECHEN ? std::span<const int>(schalen) : staebe};
}

// Serves both as the opening function, which gets a Text, and without argument for LAYOUT. Label
// and property list depend on the mode, so both are set again when it changes.
bool raender_anordnen(Text = {}) {
  kwLabel_Text_setzen(randlabel, element_sprache(key_lesen() == OBERFLAECHEN ? "Flaechenproperty:" : "Zugstabproperty:"));
  viewer_elementproperty_in_combobox_eintragen(randpropertywahl());
  return true;
}

// Builds the whole record from the current selection and entries, with the property words in front
// and the corners of all free sides behind. The same call finds the sides in both modes; only the
// key tells later whether they are faces or edges.
int raender_aufnehmen() {
  const std::vector<int> gewaehlt = elemente_uebernehmen();
  std::vector<int> eintrag = viewer_property_bestimmen(randpropertywahl());
  // An empty vector means that there is no usable property, and nothing is entered. The same holds
  // below when the selection has no free side.
  if (eintrag.empty()) return 0;
  const std::vector<int> raender = freie_seiten_der_auswahl(gewaehlt);
  if (raender.empty()) return 0;
  eintrag.insert(eintrag.end(), raender.begin(), raender.end());
  return zuwachs_eintragen(key_lesen(), eintrag);
}

// Returns -1 for an event it does not handle.
int raender_auswerten(int ereignis) {
  switch (ereignis) {
    // raender_anordnen returns true, so this gives 1 - 1 = 0, the value for a handled event.
    case LAYOUT: return raender_anordnen() - 1;
    // The comma keeps the order: first the change of property is dealt with, then the dialog is
    // laid out, and 0 is returned.
    case PROPERTY_GEWAEHLT: return propertywahl_geaendert(randpropertywahl()), dialog_anordnen(), 0;
    case AUSWAHL:
    case EINGABE: return raender_aufnehmen();
    case OK: return zuwachs_uebernehmen(randpropertywahl());
    default: return -1;
  }
}

// ---- Pyramids

constexpr Text pyramidenbereich = "CO_ElementpyramidenProperty", pyramidenbox = "CX_ElementpyramidenProperty",
               pyramideneingabe = "EY_ElementpyramidenProperty", hoeheneingabe = "EY_ElementpyramidenHoehe";
// Can be a constant, unlike randpropertywahl, since pyramids take solid properties in their only
// mode.
constexpr Propertywahl pyramidenproperty = {pyramidenbox, pyramideneingabe, solids};

constexpr Dialogmodus pyramidenmodi[] = {{.schluessel = PYRAMIDEN,
                                          .menue = "MI_ElementErzeugenPyramiden",
                                          .titel = "Anbindungspyramiden",
                                          .speichern = "Elemente speichern",
                                          .elementmodi = 511,
                                          .elementfilter = FILTER_VIERECKE}};
constexpr Dialogteil pyramidenteile[] = {
    {pyramidenbereich, "", 0, 0, 215, 100},
    {"LB_ElementpyramidenProperty", pyramidenbereich, 10, 0, 200, 20, "Pyramidenproperty:"},
    {pyramidenbox, pyramidenbereich, 90, 25, 124, 20},
    {pyramideneingabe, pyramidenbereich, 90, 25, 124, 20, "", "", 0, VERBORGEN},
    {"LB_ElementpyramidenHoehe", pyramidenbereich, 10, 50, 200, 20, "Pyramidenhoehe:"},
    {hoeheneingabe, pyramidenbereich, 90, 75, 124, 20, "", "Hoehe der erzeugten Pyramiden", EINGABE_GROESSE},
    {"CO_Elementpyramiden_OkAbbrechen", "", 0, 0, 215, 40},
    {"CO_Elementpyramiden_Elementauswahl", "", 0, 0, 215, 210},
};
constexpr Steuerung pyramidensteuerungen[] = {{pyramidenbox, PROPERTY_GEWAEHLT}};

// Fills the property box at each opening. With a single mode there is no label or list to switch,
// so this dialog needs no LAYOUT event.
bool pyramiden_oeffnen(Text) {
  viewer_elementproperty_in_combobox_eintragen(pyramidenproperty);
  return true;
}

// The apex stands above the mean of the corners, shifted along the element normal. Corners
// (0,0,0), (2,0,0), (2,2,0), (0,2,0) have the mean (1,1,0); with normal (0,0,1) and height 3 the
// apex is (1,1,3).
Vektor spitze_ueber(int element, double hoehe) {
  // The first word of the field is not a node. Left in, it would be looked up as one and would
  // also spoil the divisor of the mean.
  const std::span<const int> knoten = zaehlfeld(elementknoten_lesen(element)).subspan(1);
  Vektor mitte{0, 0, 0};
  for (const int k : knoten) mitte = mitte + 1. / static_cast<double>(knoten.size()) * knotenort(k);
  float normale[3];
  elementnormale(element, normale);
  return mitte + hoehe * vektor(normale);
}

// Enters one property for all pyramids, then each picked quadrilateral followed at once by its
// apex. The height is checked before the property is determined, so a bad height ends the call
// first.
int pyramiden_aufnehmen() {
  const std::vector<int> gewaehlt = elemente_uebernehmen();
  float hoehe = 0;
  if (zahlen_lesen(hoeheneingabe, {&hoehe, 1}) == 0) return ablehnen("es muss eine Pyramidenhoehe angegeben werden");
  // Written as a negation so that a value that is not a number is refused too; hoehe <= 0 would
  // let it pass.
  if (!(hoehe > 0)) return ablehnen("die Pyramidenhoehe muss groesser null sein");
  std::vector<int> eintrag = viewer_property_bestimmen(pyramidenproperty);
  if (eintrag.empty()) return 0;
  for (const int e : gewaehlt) {
    // Element and apex must stay in pairs and in this order, as the journal format lists them.
    eintrag.push_back(e);
    ort_anfuegen(eintrag, spitze_ueber(e, static_cast<double>(hoehe)));
  }
  return zuwachs_eintragen(PYRAMIDEN, eintrag);
}

// A new selection and a new entry lead to the same full rebuild of the record; no partial state is
// kept between events.
int pyramiden_auswerten(int ereignis) {
  switch (ereignis) {
    case PROPERTY_GEWAEHLT: return propertywahl_geaendert(pyramidenproperty), dialog_anordnen(), 0;
    case AUSWAHL:
    case EINGABE: return pyramiden_aufnehmen();
    case OK: return zuwachs_uebernehmen(pyramidenproperty);
    default: return -1;
  }
}

}  // namespace

// A const object at namespace scope is local to its file by default; extern makes it reachable
// from others. Here randbox switches the mode, while the pyramid dialog has no such box.
extern const Dialog dialog_elementoberflaechen = {.name = "Elementoberflaechen",
                                                  .auswerten = raender_auswerten,
                                                  .oeffnen = raender_anordnen,
                                                  .modi = randmodi,
                                                  .teile = randteile,
                                                  .steuerungen = randsteuerungen,
                                                  .modusbox = randbox,
                                                  .merkmale = ERGEBNIS_AUS};
extern const Dialog dialog_elementpyramiden = {.name = "Elementpyramiden",
                                               .auswerten = pyramiden_auswerten,
                                               .oeffnen = pyramiden_oeffnen,
                                               .modi = pyramidenmodi,
                                               .teile = pyramidenteile,
                                               .steuerungen = pyramidensteuerungen,
                                               .merkmale = ERGEBNIS_AUS};

}  // namespace korvex
