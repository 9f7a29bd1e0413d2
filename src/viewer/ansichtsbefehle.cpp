/*
 * Carries out the view commands of the menu bar: turning and centring the view, its perspective,
 * and which kinds of things are drawn. A table at the end ties widget names to handlers, with a
 * number for those that serve several widgets. A handler first changes the stored setting, then
 * brings the widgets that display it up to date, and redraws last, so that the picture shows the
 * new state.
 */
#include "viewer/ansichtsbefehle.h"

#include <cmath>

#include "graphics/ansichtsbild.h"
#include "graphics/blick.h"
#include "mesh/oberflaechen.h"
#include "model/einstellungen.h"
#include "model/element.h"
#include "model/mpc.h"
#include "platform/fenster.h"
#include "toolkit/eingabe.h"
#include "toolkit/menue.h"
#include "toolkit/zeichnen.h"
#include "viewer/befehle.h"
#include "viewer/dialog.h"
#include "viewer/ergebnisparameter.h"
#include "viewer/teile.h"

namespace korvex {

namespace {

constexpr Text winkel = "EY_Ansichtswinkel";

void zentrieren(int) {
  bildschirm_zentrieren();
  viewer_zeichnen(1);
}

// ---- Angles

void winkel_schreiben(float alpha, float beta, float gamma) {
  alpha_schreiben(alpha);
  beta_schreiben(beta);
  gamma_schreiben(gamma);
}
void winkel_setzen(float alpha, float beta, float gamma) {
  winkel_schreiben(alpha, beta, gamma);
  ansichtswinkel_zeigen();
  viewer_zeichnen(1);
}

// The number indexes the list of views and is not checked, so the table may pass only 0, 1 or 2.
void ebene_zeigen(int ebene) {
  constexpr float ansichten[][3] = {{0, 0, 0}, {0, 0, 90}, {0, -90, -90}};  // xy, xz, yz
  winkel_setzen(ansichten[ebene][0], ansichten[ebene][1], ansichten[ebene][2]);
}

// The array starts with the current angles, so whatever the reading leaves untouched keeps its
// value. A negative result changes nothing and writes the current angles back over the typed text.
void winkel_uebernehmen(int) {
  float werte[] = {alpha_lesen(), beta_lesen(), gamma_lesen()};
  if (zahlen_lesen(winkel, werte) < 0) return ansichtswinkel_zeigen();
  winkel_setzen(werte[0], werte[1], werte[2]);
}

// Half a turn about an axis of the screen, or the part with its z axis upwards, seen from a corner.
enum Ansicht { UM_X, UM_Y, UM_Z, ISOMETRISCH, DIMETRISCH, TRIMETRISCH };
void ansicht_waehlen(int ansicht) {
  constexpr int grad = 5;  // the mouse turns the view by a degree for so many points
  struct Drehung {
    int hinunter, nach_rechts;
  };
  // In the order of Ansicht, which is the index. The distances are mouse points: 180 degrees are
  // 900 points. UM_Z has no movement here because its half turn is made on alpha directly.
  constexpr Drehung drehungen[] = {{180 * grad, 0},         {0, 180 * grad},         {0, 0},
                                   {35 * grad, -45 * grad}, {19 * grad, -21 * grad}, {25 * grad, -30 * grad}};
  // The sign decides the direction, so an angle between -180 and 180 stays there: 30 becomes -150,
  // -30 becomes 150 and 0 becomes 180.
  if (ansicht == UM_Z) alpha_schreiben(alpha_lesen() > 0 ? alpha_lesen() - 180 : alpha_lesen() + 180);
  // These three start from a fixed position, so the result does not depend on how the part was
  // turned before; the half turns go on from the current view.
  if (ansicht >= ISOMETRISCH) winkel_schreiben(0, 0, -90);  // x to the right, z upwards
  // Turned sideways first and downwards second. Rotations about different axes cannot be swapped,
  // so the other order would give another view.
  drehwinkel_berechnen(0, drehungen[ansicht].nach_rechts);
  drehwinkel_berechnen(drehungen[ansicht].hinunter, 0);
  ansichtswinkel_zeigen();
  viewer_zeichnen(1);
}

enum Perspektive { KLEIN = 1, NORMAL = 12, GROSS = 30 };  // degrees
// Only an exact match gets the tick; with a perspective of 20 degrees, say, none of the three has
// one.
void perspektive_ankreuzen(float grad) {
  for (const auto& [item, wert] : {std::pair{"MI_Klein", KLEIN}, {"MI_Normal", NORMAL}, {"MI_Gross", GROSS}})
    kwMenuItem_Pixmap_setzen(item, static_cast<float>(wert) == grad ? "Haken" : "", 2, 3);
}
void perspektive_waehlen(int grad) {
  perspektive_ankreuzen(static_cast<float>(grad));
  viewer_perspektive_aendern(static_cast<float>(grad));
  viewer_zeichnen(1);
}

// ---- What is shown

// 1 shown, -1 hidden; whatever else the word holds stays.
template <class Aenderung>
void sichtbarkeit_aendern(Aenderung neu) {
  for (int e = 1; e <= element_anzahl(); ++e) elementshow_setzen(e, neu(elementshow_lesen(e)));
  for (int m = 1; m <= mpc_anzahl(); ++m) mpcshow_setzen(m, neu(mpcshow_lesen(m)));
  // Runs after both loops, when elements and constraints have their new words.
  oberflaechen_bestimmen();
  ergebnisgrenzen_erweitern();
  viewer_zeichnen(1);
}
void alles_einblenden(int) {
  sichtbarkeit_aendern([](int wort) { return wort == -1 ? 1 : wort; });
}
// Swaps 1 and -1; a word of 0 or 2 comes through unchanged.
void show_tauschen(int) {
  sichtbarkeit_aendern([](int wort) { return wort == 1 || wort == -1 ? -wort : wort; });
}

void flaechenkanten_umschalten(int) {
  Flaechenwinkel_aktivieren(!Flaechenwinkel_aktiv());
  darstellung_flaechenkanten();
  viewer_zeichnen(1);
}

enum Schalter { UMRANDUNG, FREIE_KNOTEN, KOPPLUNGEN_, BEDINGUNGEN };
void darstellung_umschalten(int schalter) {
  constexpr int alle_symbole = 207;
  if (schalter == UMRANDUNG) Drehen_schreiben(Drehen_lesen() == 0);
  if (schalter == FREIE_KNOTEN) FreieKnoten_schreiben(FreieKnoten_lesen() ? 0 : 1);
  if (schalter == KOPPLUNGEN_) RBE_schreiben(RBE_lesen() ? 0 : 2);
  // An odd value loses only its lowest bit, an even one is replaced as a whole: 207 becomes 206,
  // and the next press makes it 207 again.
  if (schalter == BEDINGUNGEN)
    Randbedingungen_schreiben(Randbedingungen_lesen() & 1 ? Randbedingungen_lesen() - 1 : alle_symbole);
  viewer_zeichnen(1);
}

constexpr Befehl tabelle[] = {
    {"BT_Zentrieren", zentrieren},
    {"MI_ZeichenflaecheZentrieren", zentrieren},
    {"BT_xyKoordinaten", ebene_zeigen, 0},
    {"BT_xzKoordinaten", ebene_zeigen, 1},
    {"BT_yzKoordinaten", ebene_zeigen, 2},
    {winkel, winkel_uebernehmen},
    {"MI_ZeichenflaecheXAchse", ansicht_waehlen, UM_X},
    {"MI_ZeichenflaecheYAchse", ansicht_waehlen, UM_Y},
    {"MI_ZeichenflaecheZAchse", ansicht_waehlen, UM_Z},
    {"MI_ZeichenflaecheIsometric", ansicht_waehlen, ISOMETRISCH},
    {"MI_ZeichenflaecheDimetric", ansicht_waehlen, DIMETRISCH},
    {"MI_ZeichenflaecheTrimetric", ansicht_waehlen, TRIMETRISCH},
    {"MI_Klein", perspektive_waehlen, KLEIN},
    {"MI_Normal", perspektive_waehlen, NORMAL},
    {"MI_Gross", perspektive_waehlen, GROSS},
    {"BT_AllesEinblenden", alles_einblenden},
    {"BT_ShowNoshow", show_tauschen},
    {"BT_Flaechenkanten", flaechenkanten_umschalten},
    {"BT_Umrandungslinien", darstellung_umschalten, UMRANDUNG},
    {"BT_FreieKnoten", darstellung_umschalten, FREIE_KNOTEN},
    {"BT_RBE", darstellung_umschalten, KOPPLUNGEN_},
    {"BT_Randbedingungen", darstellung_umschalten, BEDINGUNGEN},
};

}  // namespace

// Without extern a constant at namespace level would be visible in this source only. The span
// points at the table and copies nothing.
extern const std::span<const Befehl> befehle_ansicht = tabelle;

void ansichtswinkel_zeigen() {
  std::string text;
  // A blank pair goes before every angle but the first, as in "0.0  -90.0  -90.0". An angle of
  // -0.04 is rounded to -0, and adding 0 makes that a plain 0.
  for (const float w : {alpha_lesen(), beta_lesen(), gamma_lesen()})
    text += formatiert(text.empty() ? "%.1f" : "  %.1f", std::round(10 * w) / 10 + 0.f);  // no -0.0
  kwEntry_Text_setzen(winkel, text);
  kwEntry_Update(winkel);
}

// The first frame of a window has the normal perspective, whatever the file says.
void ansicht_anzeigen() {
  ansichtswinkel_zeigen();
  if (fenster_offen()) perspektive_ankreuzen(Ansichtsperspektive_lesen(1));
}

}  // namespace korvex
