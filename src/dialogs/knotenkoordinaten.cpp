// Nodes at typed places.
#include "graphics/blick.h"
#include "model/knoten.h"
#include "toolkit/eingabe.h"
#include "toolkit/tastenfilter.h"
#include "viewer/dialog.h"
#include "viewer/teile.h"

namespace korvex {

namespace {

// Makes one node at a time from three typed coordinates. The typed text comes as EINGABE through
// auswerten to aufnehmen, which reads the field and records the place as a pending addition under
// schluessel. OK then hands everything recorded to zuwachs_uebernehmen.
constexpr int schluessel = 10100;
constexpr Text bereich = "CO_KnotenXYZKoordinaten", koordinaten = "EY_KnotenXYZKoordinaten";

constexpr Dialogmodus modi[] = {{.schluessel = schluessel,
                                 .menue = "MI_KnotenErzeugenKoordinaten",
                                 .titel = "Knotenkoordinaten",
                                 .speichern = "Knoten speichern"}};
constexpr Dialogteil teile[] = {
    {bereich, "", 0, 0, 215, 50},
    {"LB_KnotenXYZKoordinaten", bereich, 10, 0, 200, 20, "xyz-Koordinaten:"},
    {koordinaten, bereich, 90, 25, 124, 20, "", "drei Koordinaten des zu erzeugenden Knotens", EINGABE_DREI_ZAHLEN},
    {"CO_Knotenkoordinaten_OkAbbrechen", "", 0, 0, 215, 40},
    {"CO_Knotenkoordinaten_NurUndo", "", 0, 0, 215, 50},
};
constexpr Steuerung steuerungen[] = {{koordinaten, EINGABE, true}};

// What is not typed is 0.
int aufnehmen() {
  float xyz[3] = {};
  // An empty field is turned away before it is read, so that the zeros preset above can't become a
  // node at the origin. A failed reading leaves without an entry too.
  if (text_lesen(koordinaten).empty() || !werte_lesen(koordinaten, xyz)) return 0;
  zuwachs_eintragen(schluessel, {.knoten = {vektor(xyz)}});
  // Only while the model counts no nodes; with nodes there, the view stays as it is.
  if (knoten_anzahl() == 0) anfangsbildschirm_zentrieren();
  // Cleared only after a success, so a text that could not be read stays in the field.
  kwEntry_Text_setzen(koordinaten, "");
  kwEntry_Update(koordinaten);
  return 0;
}

int auswerten(int ereignis) {
  if (ereignis == EINGABE) return aufnehmen();
  return ereignis == OK ? zuwachs_uebernehmen() : -1;
}

}  // namespace

extern const Dialog dialog_knotenkoordinaten = {.name = "Knotenkoordinaten",
                                                .auswerten = auswerten,
                                                .modi = modi,
                                                .teile = teile,
                                                .steuerungen = steuerungen,
                                                .merkmale = ERGEBNIS_AUS,
                                                .sprache = knoten_sprache,
                                                .hilfe = "knoten/KnotenErzeugenXYZ"};

}  // namespace korvex
