/*
 * Turns the mouse events of the 3D area into movements of the view, gestures, picks and the
 * context menu. kwUserOpenGL_Mausevent records a press and hands the event to auswerten, which
 * tries in turn the end of an outline drag, a waiting gesture, a movement of the view and a pick.
 * The steps share the last position and the flag gedrueckt. A press therefore has to be recorded
 * before auswerten runs, and a release may clear gedrueckt only afterwards, since picken still
 * asks for it.
 */
#include "viewer/maus.h"

#include <algorithm>
#include <cstdlib>

#include "graphics/ansichtsbild.h"
#include "graphics/auswahl.h"
#include "graphics/blick.h"
#include "mesh/elementauswahl.h"
#include "mesh/oberflaechen.h"
#include "model/einstellungen.h"
#include "model/element.h"
#include "model/geometrie.h"
#include "model/mpc.h"
#include "platform/fenster.h"
#include "toolkit/menue.h"
#include "toolkit/opengl.h"
#include "viewer/ansichtsbefehle.h"
#include "viewer/auswahl.h"
#include "viewer/auswahltafel.h"
#include "viewer/befehle.h"
#include "viewer/teile.h"
#include "viewer/wertanzeige.h"

namespace korvex {

namespace {

enum Umschalttaste { OHNE_TASTE = 0, MIT_STRG = 2 };

constexpr int ausblendbar = 0x21FF;  // everything but point masses
constexpr int mit_property = 0x7F;

// Where the mouse was at the last event that moved something. A drag counts only when it has begun here.
int vorher_x = 0, vorher_y = 0;
// bewegt stays set until the next press, so a right drag that zoomed does not open the menu when
// it ends.
bool gedrueckt = false, bewegt = false;

bool links_gedrueckt(const Mausevent& e) { return e.ereignis == MAUS_DRUECKEN && e.taste == MAUS_LINKS; }
bool links_losgelassen(const Mausevent& e) { return e.ereignis == MAUS_LOSLASSEN && e.taste == MAUS_LINKS; }
bool gezogen(const Mausevent& e, int taste) { return e.ereignis == MAUS_ZIEHEN && e.gehalten == taste && gedrueckt; }
bool gerollt(const Mausevent& e) { return e.taste == MAUS_RAD_VOR || e.taste == MAUS_RAD_ZURUECK; }

// ---- The menu of the area

void menue_oeffnen(bool auswahl) {
  constexpr Text anzeige[] = {"MI_ZeichenflaecheKnotenwerte", "MI_ZeichenflaecheElementwerte",
                              "MI_ZeichenflaecheErgebnisparameter", "MI_ZeichenflaecheZentrieren", "MI_ZeichenflaecheAnsichten"};
  constexpr Text ende[] = {"MI_OK", "MI_Rueckgaengig", "MI_Abbrechen"};
  // An entry is usable only if its group is wanted and menue_brauchbar agrees. The two groups
  // exclude each other: the display entries without an open outline, the ending ones with it.
  const auto anbieten = [](Text item, bool an) {
    kwMenuItem_aktivieren(item, an && menue_brauchbar(kwElementnummer_bestimmen(KW_MENUITEM, item)));
  };
  for (const Text item : anzeige) anbieten(item, !auswahl);
  for (const Text item : ende) anbieten(item, auswahl);
  kwMenuItem_aufrufen("MI_Zeichenflaeche");
}

// ---- Gestures

void ausblenden(int element) { elementshow_setzen(element, -1); }

// Marks carry the result of the box to the loops, which hide what is marked and take the mark off
// again. The surfaces are determined once at the end, when the visibility of all elements is
// settled.
void box_ausblenden() {
  ausschnitt_lesen()[0] = 2;
  elemente_ueber_box_markieren(0, ausblendbar);
  for (int e = 1; e <= element_anzahl(); ++e)
    if (element_markieren(e, 0)) ausblenden(e), element_markieren(e, -1);
  for (int m = 1; m <= mpc_anzahl(); ++m)
    if (mpc_markieren(m, 0)) mpcshow_setzen(m, -1), mpc_markieren(m, -1);
  oberflaechen_bestimmen();
}

// A click that hits no element hides nothing, but punkt_auswerten still runs geste_beenden.
void property_ausblenden(int x, int y) {
  const int element = elementnummer_bestimmen(x, y, mit_property).teil;
  if (element <= 0) return;
  const int property = elementproperty_lesen(element);
  for (int e = 1; e <= element_anzahl(); ++e)
    if (elementproperty_lesen(e) == property) ausblenden(e);
  oberflaechen_bestimmen();
}

void geste_beenden() {
  auswahlumriss_vorbereiten();
  viewer_zeichnen(1);
}

// An outline has room for so many corners; further ones are not taken.
void ecke_anfuegen(int x, int y) {
  // A corner takes two values, x and y, hence the factor 2. The area is redrawn even when the
  // corner was refused.
  if (ausschnitt_lesen()[1] < 2 * ausschnittpunkte) bildschirmausschnitt(1, x, y);
  viewer_zeichnen(0);
}

void boxecke_ziehen(int x, int y) {
  bildschirmausschnitt(11, x, y);
  viewer_zeichnen(0);
}

void box_auswerten(int geste) {
  if (geste == GESTE_LUPE)
    bildschirmausschnitt(2, 0, 0);
  else
    box_ausblenden();
  geste_beenden();
}

void punkt_auswerten(int geste, int x, int y) {
  if (geste == GESTE_DREHPUNKT)
    bildschirmausschnitt(2, x, y);
  else
    property_ausblenden(x, y);
  geste_beenden();
}

// True when the event belongs to the gesture.
bool geste_ausfuehren(int geste, const Mausevent& e) {
  // The box of the selection panel is shared work: press and drag are used up here, but its
  // release returns false and so reaches picken, which closes the selection. A polygon takes only
  // presses; a drag does not pull its corners.
  const bool einmalig = geste == GESTE_LUPE || geste == GESTE_AUSBLENDEN, auswahl = geste >= GESTE_AUSWAHLBOX;
  if (geste == GESTE_DREHPUNKT || geste == GESTE_PROPERTY) {
    if (!links_gedrueckt(e)) return false;
    punkt_auswerten(geste, e.x, e.y);
    return true;
  }
  if ((einmalig || auswahl) && links_gedrueckt(e)) return ecke_anfuegen(e.x, e.y), true;
  if ((einmalig || geste == GESTE_AUSWAHLBOX) && gezogen(e, MAUS_LINKS)) return boxecke_ziehen(e.x, e.y), true;
  if (einmalig && links_losgelassen(e)) return box_auswerten(geste), true;
  return false;
}

// ---- The view

// Slow moves add up until the view turns.
bool drehen(int rechts, int hinunter) {
  // On false, bewegen keeps the old position, and so the distance grows. Two moves of 1 point to
  // the right give 1, which is ignored, then 2, which turns.
  if (std::abs(rechts) <= 1 && std::abs(hinunter) <= 1) return false;
  drehwinkel_berechnen(hinunter, rechts);
  ansichtswinkel_zeigen();
  return true;
}

void zoomen(float faktor, int richtung) {
  mitte_zum_zentrum();
  zoom_berechnen(faktor, richtung);
}

// The right button zooms by the longer of the two distances, and upward counts like rightward: 3
// to the right and 8 up give 8. If both are equal the vertical one decides. Only turning can
// report that nothing moved.
bool blick_bewegen(const Mausevent& e) {
  const int rechts = e.x - vorher_x, hinunter = e.y - vorher_y;
  if (gerollt(e)) return zoomen(1.5f, e.taste == MAUS_RAD_VOR ? 1 : -1), true;
  if (gezogen(e, MAUS_MITTE)) return mittelpunktsverschiebung_berechnen(rechts, hinunter), true;
  if (gezogen(e, MAUS_RECHTS)) return zoomen(1, std::abs(rechts) > std::abs(hinunter) ? rechts : -hinunter), true;
  return gezogen(e, MAUS_LINKS) && drehen(rechts, hinunter);
}

// Ctrl switches a drag to the outline by setting Drehen to 2, which auswerten sets back on
// release. The wheel is left out, as it is no drag that a release would end.
void bewegen(const Mausevent& e, int taste) {
  if (taste == MIT_STRG && Drehen_lesen() == 0 && !gerollt(e)) Drehen_schreiben(2);
  if (!blick_bewegen(e)) return;
  vorher_x = e.x;
  vorher_y = e.y;
  viewer_zeichnen(1);
}

// ---- Picks

// A node is picked by a click that begins and ends here, not by the end of a drag that was to turn the part. A box ends
// wherever it is let go.
void picken(const Mausevent& e) {
  constexpr int ruhig = 4;  // points by which a hand moves during a click
  // Without Ctrl nothing on this path calls bewegen, so the stored position is still that of the
  // press. A press at (100, 100) let go at (104, 97) is a click, at (105, 100) it is not.
  const bool klick = gedrueckt && std::max(std::abs(e.x - vorher_x), std::abs(e.y - vorher_y)) <= ruhig;
  const bool box = Ausschnitt_lesen() == GESTE_AUSWAHLBOX, polygon = Ausschnitt_lesen() == GESTE_AUSWAHLPOLYGON;
  const bool knoten = knotenauswahltyp != 0, ende = links_losgelassen(e);
  const auto auswerten = knoten ? viewer_knotenevent_auswerten : viewer_elementevent_auswerten;
  if (box && ende && gedrueckt) auswerten(AUSWAHL_FERTIG, 0, 0);
  if (!box && !polygon && (knoten ? ende && klick : links_gedrueckt(e))) auswerten(AUSWAHL, e.x, e.y);
}

void auswerten(const Mausevent& e) {
  const int taste = kwOpenGL_Taste();
  // This comes before the look at the keys: Ctrl may have been let go before the button, and the
  // outline mode would otherwise remain.
  if (e.ereignis == MAUS_LOSLASSEN && Drehen_lesen() == 2) {
    Drehen_schreiben(0);
    return viewer_zeichnen(1);
  }
  if (taste == OHNE_TASTE && geste_ausfuehren(Ausschnitt_lesen(), e)) return;
  if (taste == MIT_STRG || key_lesen() == 0) {
    // Comparing e.gehalten with itself leaves the button open; what counts is a drag that began
    // here. blick_bewegen sorts out the buttons.
    if (gerollt(e) || gezogen(e, e.gehalten)) return bewegen(e, taste);
    if (key_lesen() == 0 && e.ereignis == MAUS_ZIEHEN && !gedrueckt) werte_anzeigen(e.x, e.y);
  } else if (taste == OHNE_TASTE) {
    picken(e);
  }
}

void geste_vorbereiten(int geste) {
  ausschnitt_schliessen();
  Ausschnitt_schreiben(geste);
}

constexpr Befehl tabelle[] = {
    {"BT_Lupe", geste_vorbereiten, GESTE_LUPE},
    {"BT_Drehpunkt", geste_vorbereiten, GESTE_DREHPUNKT},
    {"BT_PropertyAusblenden", geste_vorbereiten, GESTE_PROPERTY},
    {"BT_AusschnittAusblenden", geste_vorbereiten, GESTE_AUSBLENDEN},
};

}  // namespace

extern const std::span<const Befehl> befehle_maus = tabelle;

void kwUserOpenGL_Mausevent(const char*, const Mausevent& e) {
  const bool rechts = e.taste == MAUS_RECHTS;
  if (e.ereignis == MAUS_DRUECKEN && !gerollt(e)) {
    vorher_x = e.x;
    vorher_y = e.y;
    gedrueckt = true;
    bewegt = false;
    if (rechts && auswahl_offen()) {
      gedrueckt = false;
      return menue_oeffnen(true);
    }
  }
  // This has to precede auswerten, because bewegen moves the stored position to the pointer and
  // the difference would then be 0.
  bewegt |= e.ereignis == MAUS_ZIEHEN && (std::abs(e.x - vorher_x) > 1 || std::abs(e.y - vorher_y) > 1);
  const bool klick = e.ereignis == MAUS_LOSLASSEN && rechts && gedrueckt && !bewegt;
  auswerten(e);
  if (e.ereignis == MAUS_LOSLASSEN) gedrueckt = false;
  if (klick && key_lesen() == 0 && kwOpenGL_Taste() == OHNE_TASTE) menue_oeffnen(false);
}

}  // namespace korvex
