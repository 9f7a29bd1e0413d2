// New elements on the border of picked ones: a skin of shells on solids, trusses around shells, pyramids on quadrilaterals.
#include <algorithm>
#include <array>
#include <utility>

#include "dialogs/propertywahl.h"
#include "editing/elementbau.h"
#include "mesh/elementauswahl.h"
#include "mesh/oberflaechen.h"
#include "model/einstellungen.h"
#include "model/element.h"
#include "model/knoten.h"
#include "model/property.h"
#include "toolkit/label.h"
#include "toolkit/tastenfilter.h"
#include "viewer/dialog.h"

namespace korvex {

namespace {

// Mode keys that key_lesen() answers. The first two share one dialog, so its functions ask for the
// key again at each step to choose between shells and bars. A selection gathers new elements in a
// Zuwachs and hands them to zuwachs_eintragen under the key. OK goes to zuwachs_uebernehmen with
// the property choice.
enum { OBERFLAECHEN = 30490, FLAECHENUMRANDUNG = 30500, PYRAMIDEN = 30510 };
// Events of these dialogs. They arrive in the same switch as AUSWAHL, EINGABE and OK and so must
// differ from them.
enum { LAYOUT = 11, PROPERTY_GEWAEHLT = 12 };

// Propertywahl refers to these lists through a span, so they have to outlive it and can't move
// into a function as plain locals.
constexpr int schalen[] = {PROPERTY_SCHALE, PROPERTY_ALLGEMEINE_SCHALE}, staebe[] = {PROPERTY_STAB}, solids[] = {PROPERTY_SOLID};

// ---- Skins and outlines

constexpr Text randbox = "CX_ElementoberflaechenAuswahl", randbereich = "CO_ElementoberflaechenProperty",
               randlabel = "LB_ElementoberflaechenProperty", randpropertybox = "CX_ElementoberflaechenProperty",
               randpropertyeingabe = "EY_ElementoberflaechenProperty";

constexpr Dialogmodus randmodus(int schluessel, Text auswahl, int filter) {
  return {.schluessel = schluessel,
          .menue = "MI_ElementErzeugenOberflaechen",
          .auswahl = auswahl,
          .titel = "Elementraender",
          .speichern = "Elemente speichern",
          .elementmodi = 511,
          .elementfilter = filter};
}
// The captions are spelled like the two CI_ entries in randteile. The filters decide what
// freie_seiten_der_auswahl gets: solids for a skin, triangles and quadrilaterals for an outline.
constexpr Dialogmodus randmodi[] = {
    randmodus(OBERFLAECHEN, "Oberflaechen", FILTER_TETRAEDER | FILTER_KEILE | FILTER_HEXAEDER | FILTER_PYRAMIDEN),
    randmodus(FLAECHENUMRANDUNG, "Flaechenumrandung", FILTER_DREIECKE | FILTER_VIERECKE)};
// Box and entry for the property lie on the same rectangle, and the entry starts hidden.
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

// Built anew at each call because the permitted properties follow the mode. Both arrays differ in
// length, so one branch is made a span to give the conditional a common type.
Propertywahl randpropertywahl() {
  return {randpropertybox, randpropertyeingabe, key_lesen() == OBERFLAECHEN ? std::span<const int>(schalen) : staebe};
}

// Serves as the opening function, which passes a text, and as the answer to LAYOUT, which passes
// none. The text isn't used.
bool raender_anordnen(Text = {}) {
  kwLabel_Text_setzen(randlabel, element_sprache(key_lesen() == OBERFLAECHEN ? "Flaechenproperty:" : "Zugstabproperty:"));
  viewer_elementproperty_in_combobox_eintragen(randpropertywahl());
  return true;
}

// Sides come as four corners, of which a triangle leaves the last one 0, edges as two nodes.
int raender_aufnehmen() {
  const std::vector<int> gewaehlt = elemente_uebernehmen();
  const bool flaechen = key_lesen() == OBERFLAECHEN;
  Zuwachs neu;
  neu.property = viewer_property_bestimmen(randpropertywahl());
  neu.vorlage = flaechen ? NEUE_SCHALE : NEUER_STAB;
  // Without a property nothing is built and nothing reaches the journal.
  if (neu.property.empty()) return 0;
  std::vector<int> raender = freie_seiten_der_auswahl(gewaehlt);
  // Eight values are two faces at 0 and 4 in a skin, but four edges at 0, 2, 4 and 6 in an
  // outline.
  for (std::size_t i = 0; i < raender.size(); i += flaechen ? 4 : 2) {
    // The test for flaechen has to come first: with three edges the last one starts at 4, and
    // raender[7] would lie behind the end of six values.
    const bool dreieck = flaechen && !raender[i + 3];
    // Corners 1, 2, 3, 4 become 3, 2, 1, 4, and a triangle 1, 2, 3, 0 becomes 3, 2, 1, 0. The 0
    // stays last, so the first three values are still the triangle.
    if (flaechen) std::swap(raender[i], raender[i + 2]);  // the faces of a body look inwards, its skin outwards
    element_anfuegen(neu,
                     !flaechen ? E_STAB
                     : dreieck ? E_DREIECK3
                               : E_VIERECK4,
                     std::span(raender).subspan(i, !flaechen ? 2
                                                   : dreieck ? 3
                                                             : 4));
  }
  return zuwachs_eintragen(key_lesen(), std::move(neu));
}

int raender_auswerten(int ereignis) {
  switch (ereignis) {
    // raender_anordnen returns true, which less 1 is 0: dealt with. -1 is kept for events that
    // aren't handled here.
    case LAYOUT: return raender_anordnen() - 1;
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
// A constant, unlike randpropertywahl(), since this dialog has one mode and one kind of property.
constexpr Propertywahl pyramidenproperty = {pyramidenbox, pyramideneingabe, solids};

// pyramiden_aufnehmen reads four corners from each picked element without asking for its type. It
// relies on this filter letting in quadrilaterals alone.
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
// The height has no event here. It is read at the moment quadrilaterals are picked.
constexpr Steuerung pyramidensteuerungen[] = {{pyramidenbox, PROPERTY_GEWAEHLT}};

bool pyramiden_oeffnen(Text) {
  viewer_elementproperty_in_combobox_eintragen(pyramidenproperty);
  return true;
}

// The apex stands over the mean of the nodes, along the normal. For corners (0,0,0), (2,0,0),
// (2,2,0), (0,2,0), normal (0,0,1) and height 3 the mean is (1,1,0) and the apex (1,1,3). The
// height counts in lengths of the normal, and the node order decides the side.
Vektor spitze_ueber(int element, double hoehe) {
  const std::span<const int> knoten = zaehlinhalt(elementknoten_lesen(element));
  Vektor mitte{0, 0, 0};
  // All listed nodes weigh the same, 0.25 each with four of them.
  for (const int k : knoten) mitte = mitte + 1. / static_cast<double>(knoten.size()) * knotenort(k);
  float normale[3];
  elementnormale(element, normale);
  return mitte + hoehe * vektor(normale);
}

int pyramiden_aufnehmen() {
  const std::vector<int> gewaehlt = elemente_uebernehmen();
  float hoehe = 0;
  if (zahlen_lesen(hoeheneingabe, {&hoehe, 1}) == 0) return ablehnen("es muss eine Pyramidenhoehe angegeben werden");
  // Written as a negation so that a value that is not a number is refused too.
  if (!(hoehe > 0)) return ablehnen("die Pyramidenhoehe muss groesser null sein");
  Zuwachs neu;
  neu.property = viewer_property_bestimmen(pyramidenproperty);
  neu.vorlage = NEUER_SOLID;
  if (neu.property.empty()) return 0;
  for (const int e : gewaehlt) {
    // The apex goes in first, because the element below refers to it by the size of the list.
    neu.knoten.push_back(spitze_ueber(e, static_cast<double>(hoehe)));
    // Word 0 is the number of nodes, the corners follow.
    const int* ecken = elementknoten_lesen(e) + 1;
    // A negative number means a node of this Zuwachs, counted from 1: the first apex is -1, the
    // second -2. Counting from 0 would leave the first one without a sign to tell it from existing
    // nodes.
    element_anfuegen(neu, E_PYRAMIDE5, std::array{ecken[0], ecken[1], ecken[2], ecken[3], -static_cast<int>(neu.knoten.size())});
  }
  // Runs once over the whole batch, and before std::move gives it away.
  volumen_ausrichten(neu);
  return zuwachs_eintragen(PYRAMIDEN, std::move(neu));
}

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

// A const at namespace scope is visible in its own file only; extern lets others refer to the
// dialog.
extern const Dialog dialog_elementoberflaechen = {.name = "Elementoberflaechen",
                                                  .auswerten = raender_auswerten,
                                                  .oeffnen = raender_anordnen,
                                                  .modi = randmodi,
                                                  .teile = randteile,
                                                  .steuerungen = randsteuerungen,
                                                  .modusbox = randbox,
                                                  .merkmale = ERGEBNIS_AUS | AUSWAHL_HAT_WERTE,
                                                  .hilfe = "elemente/ElementeErzeugenUmrandung"};
extern const Dialog dialog_elementpyramiden = {.name = "Elementpyramiden",
                                               .auswerten = pyramiden_auswerten,
                                               .oeffnen = pyramiden_oeffnen,
                                               .modi = pyramidenmodi,
                                               .teile = pyramidenteile,
                                               .steuerungen = pyramidensteuerungen,
                                               .merkmale = ERGEBNIS_AUS | AUSWAHL_HAT_WERTE,
                                               .hilfe = "elemente/ElementeErzeugenPyramiden"};

}  // namespace korvex
