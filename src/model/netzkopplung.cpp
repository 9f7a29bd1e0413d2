/*
 * Ties a single node to a nearby face of another mesh, by writing an RBE3 record into an array of
 * the caller. The faces are first collected into a search structure, which can serve many nodes;
 * for each node the face found gives the corners, and the weights follow from its place in it.
 */
#include "model/netzkopplung.h"

#include "model/element.h"
#include "model/knoten.h"
#include "model/mpc.h"
#include "model/mpcgewichte.h"
#include "model/oberflaechen.h"
#include "model/property.h"
#include "model/vektor.h"

namespace korvex {

namespace {

// Groups of the search start at 1, elements without property belong to one too.
int suchgruppe(int property) { return property + 1; }

// Corners take the places from 1 on. Place 0 is left for the node that is projected.
Formpunkte flaechenform(int flaeche) {
  Formpunkte form;
  for (const int k : oberflaechenecken(oberflaechen_lesen(flaeche))) formpunkt_setzen(form, ++form.ecken, k);
  return form;
}

// The point of the face below the node. The constraint is drawn and evaluated between the two, so where they coincide
// it keeps a small distance, a thousandth of that to the corners.
Vektor projektionspunkt(const Formpunkte& form) {
  const auto punkt = [&form](int i) { return Vektor{form.x[i], form.y[i], form.z[i]}; };
  float gewichte[4];
  formgewichte_bestimmen(form, gewichte);
  Vektor q = {0, 0, 0};
  for (int i = 0; i < form.ecken; ++i) q = q + static_cast<double>(gewichte[i]) * punkt(i + 1);
  double mindestabstand = 0;
  for (int i = 1; i <= form.ecken; ++i) mindestabstand += laenge(punkt(i) - q) / form.ecken / 1000;
  const Vektor lot = punkt(0) - q;
  if (laenge(lot) >= mindestabstand) return q;
  Vektor richtung = 1 / laenge(lot) * lot;
  if (laenge(lot) < 1e-6) {
    float normale[3];
    flaechennormale_bestimmen(1, form.ecken, form.x + 1, form.y + 1, form.z + 1, normale);
    richtung = vektor(normale);
  }
  // The point ends up at the minimum distance from the node, on the line through both. With a
  // distance of 0.002 and a minimum of 0.005 it moves back by 0.003. If the two nearly coincide,
  // their line has no usable direction and the face normal stands in.
  return q + (punktprodukt(lot, richtung) - mindestabstand) * richtung;
}

}  // namespace

// -1 takes the faces of all properties. Search and list grow together, so that hit n of the search
// is flaechen[n - 1] even where surfaces were skipped.
Koppelflaechen koppelflaechen_bestimmen(int property) {
  Koppelflaechen ergebnis;
  for (int i = 1; i <= oberflaechen_anzahl(); ++i) {
    const Formpunkte form = flaechenform(i);
    const int eigene = elementproperty_lesen(oberflaechen_lesen(i)[0]);
    if (!form.ecken || (property != -1 && eigene != property)) continue;
    flaeche_anfuegen(ergebnis.suche, form.ecken, form.x, form.y, form.z, suchgruppe(eigene));
    ergebnis.flaechen.push_back(i);
  }
  flaechensuche_aufbauen(ergebnis.suche);
  return ergebnis;
}

// Returns 0 and leaves `satz` untouched when no face is found. The mark of the node must hold ten
// times its property plus a digit: 34 means property 3. With four corners the record ends at word
// 15, with the projected point at word 18, so `satz` needs 19 words.
int rbe3_fuer_inkompatibles_netz_erzeugt(const Koppelflaechen& flaechen, int knoten, float abstand, int projektion, int* satz) {
  const int eigene = knoten_markieren(knoten, 0) / 10;
  const int treffer = naechste_flaeche(flaechen.suche, knotenkoordinaten(knoten), abstand, suchgruppe(eigene)).flaeche;
  if (!treffer) return 0;
  Formpunkte form = flaechenform(flaechen.flaechen[treffer - 1]);
  // Nodes of solids are coupled in the three lowest degrees of freedom, the others in all six.
  const bool koerperknoten = eigene && propertytyp_lesen(eigene) == PROPERTY_SOLID;
  const int kopf[] = {0, MPC_RBE3, koerperknoten ? 7 : 63, 0, 0, 2 * form.ecken + 2, knoten, float2integer(-1)};
  std::copy(std::begin(kopf), std::end(kopf), satz);
  for (int i = 1; i <= form.ecken; ++i) satz[6 + 2 * i] = form.knoten[i];
  mpc_gewichtung(GEWICHT_INTERPOLIERT, satz + 1);
  satz[0] = 5 + satz[5];
  if (projektion) {
    formpunkt_setzen(form, 0, knoten);
    const Vektor q = projektionspunkt(form);
    for (const double wert : {q.x, q.y, q.z}) satz[++satz[0]] = float2integer(static_cast<float>(wert));
  }
  return 1;
}

// Builds the whole search for one node. For many nodes it is cheaper to build it once and call the
// other form.
int rbe3_fuer_inkompatibles_netz_erzeugt(int knoten, int property, float abstand, int projektion, int* satz) {
  return rbe3_fuer_inkompatibles_netz_erzeugt(koppelflaechen_bestimmen(property), knoten, abstand, projektion, satz);
}

}  // namespace korvex
