// Copies of nodes, moved, turned or mirrored. The picked nodes stay where they are.
#include <algorithm>
#include <utility>

#include "editing/bewegung.h"
#include "model/knoten.h"
#include "toolkit/eingabe.h"
#include "toolkit/tastenfilter.h"
#include "viewer/dialog.h"
#include "viewer/teile.h"

namespace korvex {

namespace {

// Makes new nodes by moving, turning or mirroring the places of picked ones. A pick comes through
// auswerten to aufnehmen, which asks bewegungsart for the chosen motion, has bewegung_lesen fill
// its parameters and records the resulting places as a pending addition. OK passes this on to
// zuwachs_uebernehmen. The three uses share one key, so their copies are gathered together.
constexpr int schluessel = 10120;
enum { LAYOUT = 11 };

constexpr Text box = "CX_KnotenverschiebenAuswahl", verschieben = "CO_KnotenverschiebenVektor",
               drehen = "CO_KnotenverschiebenDrehen", spiegeln = "CO_KnotenverschiebenSpiegeln",
               vektoreingabe = "EY_KnotenverschiebenVektor", stuetzeingabe = "EY_KnotenverschiebenStuetz",
               achseneingabe = "EY_KnotenverschiebenAchse", winkeleingabe = "EY_KnotenverschiebenWinkel",
               ebeneneingabe = "EY_KnotenverschiebenSpiegeln";

constexpr Dialogmodus modus(Text auswahl, Text felder) {
  return {.schluessel = schluessel,
          .menue = "MI_KnotenErzeugenVerschieben",
          .auswahl = auswahl,
          .titel = "Knoten verschieben/drehen/..",
          .speichern = "Knoten speichern",
          .zeigen = felder,
          .knotenmodi = 255};
}
// The order matters: bewegungsart turns the position in this table into the motion.
constexpr Dialogmodus modi[] = {modus("Knoten verschieben", verschieben), modus("Knoten drehen", drehen),
                                modus("Knoten spiegeln", spiegeln)};
constexpr Dialogteil teile[] = {
    {"CO_KnotenverschiebenAuswahl", "", 0, 0, 215, 30},
    {box, "CO_KnotenverschiebenAuswahl", 10, 5, 204, 20, "Knoten verschieben"},
    {"CI_KnotenverschiebenVerschieben", box, 0, 0, 0, 0, "Knoten verschieben"},
    {"CI_KnotenverschiebenDrehen", box, 0, 0, 0, 0, "Knoten drehen"},
    {"CI_KnotenverschiebenSpiegeln", box, 0, 0, 0, 0, "Knoten spiegeln"},
    {verschieben, "", 0, 0, 215, 50},
    {"LB_KnotenverschiebenVektor", verschieben, 10, 0, 200, 20, "Verschiebungsvektor:"},
    {vektoreingabe, verschieben, 90, 25, 124, 20, "", "drei Koordinaten des Verschiebungsvektors", EINGABE_DREI_ZAHLEN},
    {drehen, "", 0, 0, 215, 150},
    {"LB_KnotenverschiebenStuetz", drehen, 10, 0, 200, 20, "Drehachsenstuetzpunkt:"},
    {stuetzeingabe, drehen, 90, 25, 124, 20, "", "drei Koordinaten des Fusspunktes der Drehachse", EINGABE_DREI_ZAHLEN},
    {"LB_KnotenverschiebenAchse", drehen, 10, 50, 200, 20, "Drehachsenrichtung:"},
    {achseneingabe, drehen, 90, 75, 124, 20, "", "drei Komponeten des Richtungsvektors der Drehachse", EINGABE_DREI_ZAHLEN},
    {"LB_KnotenverschiebenWinkel", drehen, 10, 100, 200, 20, "Drehwinkel:"},
    {winkeleingabe, drehen, 90, 125, 124, 20, "", "positiver oder negativer Drehwinkel in Grad", EINGABE_ZAHL},
    {spiegeln, "", 0, 0, 215, 50},
    {"LB_KnotenverschiebenSpiegeln", spiegeln, 10, 0, 200, 20, "Normalformparameter:"},
    {ebeneneingabe, spiegeln, 90, 25, 124, 20, "", "Normale (a b c) der Spiegelebene und ihr Abstand d vom Nullpunkt",
     EINGABE_ZAHLEN},
    {"CO_Knotenverschieben_OkAbbrechen", "", 0, 0, 215, 40},
    {"CO_Knotenverschieben_Knotenauswahl", "", 0, 0, 215, 200},
};
constexpr Steuerung steuerungen[] = {{box, LAYOUT}};

// The uses stand in the order of the motions.
Bewegungsart bewegungsart() {
  // Compares translated texts, as the box shows them, and needs the box to hold one of the three.
  // The first use has position 0 and gives VERSCHIEBEN itself, the third gives VERSCHIEBEN + 2.
  const auto gewaehlt = std::ranges::find(modi, text_lesen(box), [](const Dialogmodus& m) { return knoten_sprache(m.auswahl); });
  return static_cast<Bewegungsart>(gewaehlt - std::begin(modi) + VERSCHIEBEN);
}

bool felder_leeren(Text = {}) {
  for (const Text eingabe : {vektoreingabe, ebeneneingabe}) kwEntry_Text_setzen(eingabe, "");
  return true;
}

// Turns down only a vector of length zero; a very short one still gives a direction.
bool hat_laenge(const float* v) { return laenge(vektor(v)) > 0; }

// The values for editing/bewegung; what is not typed is 0. False after a refusal.
bool bewegung_lesen(Bewegungsart art, float* w) {
  // The places in w depend on the motion. Moving uses w[0] to w[2] for the vector; mirroring uses
  // w[0] to w[2] for the normal and w[3] for the distance.
  if (art == VERSCHIEBEN) return werte_lesen(vektoreingabe, {w, 3});
  if (art == SPIEGELN) {
    if (!werte_lesen(ebeneneingabe, {w, 4})) return false;
    // Without a normal there is no plane to mirror at. The distance may be 0, which puts the plane
    // through the origin.
    return hat_laenge(w) || ablehnen("mindestens einer der ersten drei Werte der Normalform muss ungleich null sein");
  }
  // Turning uses w[0] for the angle in degrees, w[1] to w[3] for the point on the axis and w[4] to
  // w[6] for its direction. The first field that can't be read ends the reading.
  if (!werte_lesen(winkeleingabe, {w, 1}) || !werte_lesen(stuetzeingabe, {w + 1, 3}) || !werte_lesen(achseneingabe, {w + 4, 3}))
    return false;
  // Only the direction is checked: an angle of 0 or a point at the origin is a valid entry.
  return hat_laenge(w + 4) || ablehnen("der Richtungsvekter der Drehachse muss eine Komponente ungleich null besitzen");
}

int aufnehmen() {
  const std::vector<int> gewaehlt = knoten_uebernehmen();
  const Bewegungsart art = bewegungsart();
  // Turning needs the most values, 1 + 3 + 3 = 7. The zeros stand for what is not typed.
  float bewegung[7] = {};
  if (!bewegung_lesen(art, bewegung)) return 0;
  Zuwachs neu;
  // knotenort gives the place in the model, so copies still waiting for OK are not a starting
  // point. The new places follow the order of the picks.
  for (const int k : gewaehlt) neu.knoten.push_back(knoten_verschieben_drehen_spiegeln(art, bewegung, knotenort(k)));
  return zuwachs_eintragen(schluessel, std::move(neu));
}

int auswerten(int ereignis) {
  switch (ereignis) {
    // felder_leeren gives true, so a change of use returns 0.
    case LAYOUT: return felder_leeren() - 1;
    case AUSWAHL:
    case EINGABE: return aufnehmen();
    case OK: return zuwachs_uebernehmen();
    default: return -1;
  }
}

}  // namespace

extern const Dialog dialog_knotenverschieben = {.name = "Knotenverschieben",
                                                .auswerten = auswerten,
                                                .oeffnen = felder_leeren,
                                                .modi = modi,
                                                .teile = teile,
                                                .steuerungen = steuerungen,
                                                .modusbox = box,
                                                .merkmale = ERGEBNIS_AUS | AUSWAHL_HAT_WERTE,
                                                .sprache = knoten_sprache,
                                                .hilfe = "knoten/KnotenErzeugenVerschieben"};

}  // namespace korvex
