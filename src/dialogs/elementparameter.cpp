// How elements are drawn: the angle from which on an edge between faces is one, and the width of lines.
#include <cmath>
#include <string>

#include "graphics/ansichtsbild.h"
#include "mesh/oberflaechen.h"
#include "model/einstellungen.h"
#include "toolkit/eingabe.h"
#include "toolkit/tastenfilter.h"
#include "viewer/dialog.h"

namespace korvex {

namespace {

constexpr Text kantenwinkel = "EY_ElementKantenwinkel", balkenbreite = "EY_ElementBalkenbreite";

constexpr Dialogmodus modi[] = {
    {.schluessel = 39999, .menue = "MI_Elementparameter", .titel = "Elementparameter", .speichern = "Parameter speichern"}};
constexpr Dialogteil teile[] = {
    {"CO_ElementParameterwerte", "", 0, 0, 215, 95},
    {"LB_ElementKantenwinkel", "CO_ElementParameterwerte", 10, 0, 204, 20, "Kantenwinkel:"},
    {kantenwinkel, "CO_ElementParameterwerte", 90, 25, 124, 20, "",
     "Grenzwinkel, der entscheidet, ob eine Elementkante beim Anklicken des entsprechenden Buttons in der Menueleiste "
     "dargestellt wird",
     EINGABE_GROESSE},
    {"LB_ElementBalkenbreite", "CO_ElementParameterwerte", 10, 50, 204, 20, "Balken- Zugstabreite:"},
    {balkenbreite, "CO_ElementParameterwerte", 90, 75, 124, 20, "", "Strichstaerke der gezeichneten Zugstaebe und Balken",
     EINGABE_NUMMER},
    {"CO_Elementparameter_OkAbbrechen", "", 0, 0, 215, 40},
};
// Both entries raise OK itself, so a value confirmed in the field is saved just as by the button.
constexpr Steuerung steuerungen[] = {{kantenwinkel, OK}, {balkenbreite, OK}};

// Shows the angle without its sign, since a negative one only means that the display of edges is
// switched. Also called by speichern to show what was really stored.
bool viewer_elementparameter_werte_eintragen(Text = {}) {
  kwEntry_Text_setzen(kantenwinkel, zahltext(std::abs(Absolutwert_Flaechenwinkel_lesen())));
  kwEntry_Text_setzen(balkenbreite, std::to_string(Balkenbreite_lesen()));
  kwEntry_Update(kantenwinkel);
  kwEntry_Update(balkenbreite);
  return true;
}

// The sign of the stored angle is the switch in the menu bar. What can't be read stays as it was.
int speichern() {
  // The field holds the angle as text, and reading it back may give a slightly different float.
  // Differences up to this margin count as no change, so 30.00005 against 30 does not rebuild the
  // edges.
  constexpr float gleich = 1e-4f;
  constexpr int dickster_strich = 100;
  const float bisher = std::abs(Absolutwert_Flaechenwinkel_lesen());
  float winkel = bisher;
  if (zahlen_lesen(kantenwinkel, {&winkel, 1}) == 1 && std::abs(winkel - bisher) > gleich) {
    Flaechenwinkel_schreiben(winkel);
    // The edges are computed anew only while they are shown.
    if (Flaechenwinkel_aktiv()) darstellung_flaechenkanten();
  }
  // The present width is handed over as the fallback, with 0 and 100 as bounds.
  Balkenbreite_schreiben(ganzzahl_lesen(balkenbreite, Balkenbreite_lesen(), 0, dickster_strich));
  // Replaces whatever was typed by the stored values, so input that was not accepted disappears
  // from the fields.
  viewer_elementparameter_werte_eintragen();
  viewer_zeichnen(1);
  return 0;  // the model is as it was
}

// The dialog picks no elements and keeps no journal, so OK is the only event with work to do.
int auswerten(int ereignis) { return ereignis == OK ? speichern() : -1; }

}  // namespace

extern const Dialog dialog_elementparameter = {.name = "Elementparameter",
                                               .auswerten = auswerten,
                                               .oeffnen = viewer_elementparameter_werte_eintragen,
                                               .modi = modi,
                                               .teile = teile,
                                               .steuerungen = steuerungen,
                                               .merkmale = NUR_ANSICHT,
                                               .hilfe = "elemente/ElementeParameter"};

}  // namespace korvex
