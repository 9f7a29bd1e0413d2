// Fills plane borders of trusses or beams with triangles and quadrilaterals. The button shows a mesh before OK takes all of them
// into the model.
//
//   journal   {30520} {30521, n, lines}               as dialogs/fuellungen tells them
//             {30522, n, open and branching nodes}    of the last attempt, until the next one
#include <algorithm>
#include <string>
#include <utility>

#include "dialogs/fuellungen.h"
#include "dialogs/propertywahl.h"
#include "editing/elementbau.h"
#include "geometry/ebene.h"
#include "geometry/geonetz.h"
#include "mesh/elementauswahl.h"
#include "model/element.h"
#include "model/geometrie.h"
#include "model/knoten.h"
#include "model/property.h"
#include "model/topologie.h"
#include "toolkit/button.h"
#include "viewer/dialog.h"

namespace korvex {

namespace {

constexpr int ebene = 30520, umrandung = 30521, alle_arten = 511;
enum { ERZEUGEN = 11, PROPERTY_GEWAEHLT = 12 };

constexpr Text bereich = "CO_ElementebenenvernetzungProperty", propertybox = "CX_ElementebenenvernetzungProperty",
               propertyeingabe = "EY_ElementebenenvernetzungProperty", erzeugen = "BT_ElementebenenvernetzungErzeugen";
constexpr int propertytypen[] = {PROPERTY_SCHALE, PROPERTY_ALLGEMEINE_SCHALE};
// Opening, a change of the box, meshing and saving all use this one description, so they speak of
// the same property.
constexpr Propertywahl propertywahl = {propertybox, propertyeingabe, propertytypen};

constexpr Dialogmodus modi[] = {{.schluessel = ebene,
                                 .menue = "MI_ElementErzeugenEbene",
                                 .titel = "ebene Umrandung vernetzen",
                                 .speichern = "Elemente speichern",
                                 .elementmodi = alle_arten,
                                 .elementfilter = FILTER_STAEBE | FILTER_BALKEN}};
constexpr Vorschau vorschauen[] = {{.key = umrandung, .liste = elemente_zeigen},
                                   {.key = OFFENE_UMRANDUNG, .farbe = INFO_GEWAEHLT, .liste = knoten_zeigen}};
// The box and the entry of the property share one place in the container; the entry starts hidden
// so that they don't cover each other.
constexpr Dialogteil teile[] = {
    {bereich, "", 0, 0, 215, 85},
    {"LB_ElementebenenvernetzungProperty", bereich, 10, 0, 204, 20, "Ebenenproperty:"},
    {propertybox, bereich, 90, 25, 124, 20},
    {propertyeingabe, bereich, 90, 25, 124, 20, "", "", 0, VERBORGEN},
    {erzeugen, bereich, 10, 60, 204, 20, "Ebene erzeugen",
     "die ausgewaehlten Balken oder Zustaebe muessen in einer Ebene liegen. Die eingeschlossene Flaeche wir mit Drei- und "
     "Vierecken ausgefuellt",
     BUTTON_WEISS},
    {"CO_Elementebenenvernetzung_OkAbbrechen", "", 0, 0, 215, 40},
    {"CO_Elementebenenvernetzung_Elementauswahl", "", 0, 0, 215, 210},
};
constexpr Steuerung steuerungen[] = {{propertybox, PROPERTY_GEWAEHLT}, {erzeugen, ERZEUGEN, true}};

// The work store as a piece of mesh. The nodes of its border are those of the model.
Zuwachs netz_lesen(const std::vector<int>& property) {
  Zuwachs netz;
  netz.property = property;
  netz.vorlage = NEUE_SCHALE;
  // Translates numbers of the work store: a positive one is a node of the model, -k the k-th new
  // node of netz. If point 1 is node 17 and point 2 is new, this becomes {0, 17, -1}. Entry 0 lets
  // the missing fourth corner of a triangle stay 0.
  std::vector<int> knoten = {0};
  for (int i = 1; i <= geoknoten_anzahl(); ++i) {
    int nummer;
    float rs[2], xyz[3];
    geoknoten_lesen(i, &nummer, rs, xyz);
    if (!nummer) netz.knoten.push_back(vektor(xyz));
    // Comes after push_back, so that the size is already the number of the new node, counted from
    // 1.
    knoten.push_back(nummer ? nummer : -static_cast<int>(netz.knoten.size()));
  }
  for (int i = 1; i <= geoelement_anzahl(); ++i) {
    int ecken[4];
    geoelement_lesen(i, ecken, ecken + 1, ecken + 2, ecken + 3);
    const bool dreieck = !ecken[3];
    for (int& ecke : ecken) ecke = knoten[ecke];
    element_anfuegen(netz, dreieck ? E_DREIECK3 : E_VIERECK4, std::span(ecken).first(dreieck ? 3 : 4));
  }
  return netz;
}

// False: there is no mesh. Refused, the border stays picked.
bool fuellen(const std::vector<int>& linien) {
  // The nodes of the last attempt go first, even if nothing is picked now.
  preposteintraege_loeschen(OFFENE_UMRANDUNG);
  if (linien.empty()) return false;
  // The check below gets no list of lines; the marks tell it the border. Every way past this point
  // runs through marken_loeschen.
  for (const int e : linien) element_markieren(e, GEWAEHLT);
  float lage[32];
  int offene = 0;
  // Fills lage, which ebene_vernetzen needs; without a passed check there is nothing to mesh with.
  const int hindernis = ebene_flaeche_lineinzug_geschlossen(&offene, lage);
  // Empty after an obstacle as well as when no property was found. Either way meshing is skipped
  // and netz stays empty.
  const std::vector<int> property = hindernis ? std::vector<int>{} : viewer_property_bestimmen(propertywahl);
  Zuwachs netz;
  if (!property.empty()) {
    geofelder_definieren(1);
    // The mesh is copied between the two calls of geofelder_definieren, since netz_lesen reads the
    // work store.
    if (ebene_vernetzen(lage) == 0) netz = netz_lesen(property);
    geofelder_definieren(0);
    if (ist_leer(netz)) ablehnen("die Umrandung kann nicht vernetzt werden");
  }
  marken_loeschen(speicher[ELEMENTE]);
  if (hindernis == 1) ablehnen("die Umrandung ist nicht geschlossen");
  if (hindernis == 2) ablehnen("die Umrandungelemente liegen in keiner Ebene");
  if (ist_leer(netz)) return false;
  // Only a mesh that succeeded uses up the picks; after a refusal the user can add the missing
  // lines. linien is still read after this, so it must not depend on the deleted entries.
  preposteintraege_loeschen(umrandung);
  return fuellung_eintragen(ebene, linien, std::move(netz));
}

// Returns -1 for an event that has no case here.
int auswerten(int ereignis) {
  switch (ereignis) {
    case AUSWAHL:
    case EINGABE: journal_eintragen(umrandung, elemente_uebernehmen()); return 0;
    // The result is dropped here; it is OK that hands fuellen on as a function, so that saving can
    // mesh a border itself.
    case ERZEUGEN: return fuellen(journal_lesen(umrandung)), 0;
    case PROPERTY_GEWAEHLT: propertywahl_geaendert(propertywahl); return dialog_anordnen(), 0;
    case OK: return fuellungen_speichern(ebene, propertywahl, fuellen);
    case RUECKGAENGIG:
      // Nodes of a failed attempt lie above the border they belong to. They are taken off first,
      // so that the same Undo goes on to the pick or filling below instead of only removing the
      // marks.
      if (prepost_anzahl() && prepostkey(prepost_anzahl()) == OFFENE_UMRANDUNG) letzter_preposteintrag_loeschen();
      // The count is read again, because the journal may be empty by now. Entries with other keys
      // are left alone.
      if (prepost_anzahl() && (prepostkey(prepost_anzahl()) == ebene || prepostkey(prepost_anzahl()) == umrandung))
        fuellung_zuruecknehmen();
      return 0;
    default: return -1;
  }
}

}  // namespace

// A const object is local to its source file unless it is declared extern.
extern const Dialog dialog_ebenenvernetzung = {
    .name = "Elementebenenvernetzung",
    .auswerten = auswerten,
    .oeffnen = [](Text) { return viewer_elementproperty_in_combobox_eintragen(propertywahl), true; },
    .modi = modi,
    .teile = teile,
    .steuerungen = steuerungen,
    .merkmale = ERGEBNIS_AUS | AUSWAHL_HAT_WERTE,
    .vorschauen = vorschauen,
    .hilfe = "onlinehilfeKORVEX#ElementeErzeugenEbene"};

}  // namespace korvex
