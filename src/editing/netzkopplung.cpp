/*
 * Builds distributing constraints that hang nodes of one mesh on faces of another, and hands them
 * back as records of integers for the caller to enter. A single node is looked up in a search over
 * the display faces, and its record is laid out in a buffer of the caller. Whole joints, and loose
 * nodes that don't belong to solids, go by the outer faces of the visible elements and the contact
 * rule instead, whose results become records of the same layout. The search by node takes the
 * node's own property from its mark, so that mark has to be set before the call.
 */
#include "editing/netzkopplung.h"

#include <algorithm>
#include <iterator>
#include <utility>

#include "contact/naht.h"
#include "mesh/knotenauswahl.h"
#include "mesh/mpcgewichte.h"
#include "mesh/oberflaechen.h"
#include "mesh/seiten.h"
#include "model/element.h"
#include "model/knoten.h"
#include "model/koerper.h"
#include "model/mpc.h"
#include "model/property.h"
#include "model/topologie.h"
#include "model/vektor.h"

namespace korvex {

namespace {

// Groups of the search start at 1, elements without property belong to one too.
int suchgruppe(int property) { return property + 1; }

// Corners fill the places from 1 on; place 0 stays free for the node that hangs, which
// projektionspunkt expects there.
Formpunkte flaechenform(int flaeche) {
  Formpunkte form;
  for (const int k : oberflaechenecken(oberflaechen_lesen(flaeche))) formpunkt_setzen(form, ++form.ecken, k);
  return form;
}

// A quadratic face moves with the middles of its edges too: then they stand behind the corners.
std::vector<int> flaechenknoten(int flaeche) {
  const std::span<const int> ecken = oberflaechenecken(oberflaechen_lesen(flaeche));
  std::vector<int> knoten(ecken.begin(), ecken.end());
  int mitten[4];
  zwischenknoten_auf_oberflaeche_bestimmen(oberflaechen_lesen(flaeche), mitten);
  if (mitten[0]) knoten.insert(knoten.end(), mitten, mitten + ecken.size());
  return knoten;
}

// satz: as for mpc_schreiben, with its nodes.
void gewichten(int ecken, int* satz) {
  Formpunkte form;
  form.ecken = ecken;
  // Each node takes two words, the hanging one included: for a quadratic triangle 14 / 2 - 1 - 3 =
  // 3 middles, for a linear one 8 / 2 - 1 - 3 = 0.
  form.mitten = satz[4] / 2 - 1 - ecken;
  for (int i = 0; i <= form.anzahl(); ++i) formpunkt_setzen(form, i, satz[5 + 2 * i]);
  float gewichte[groesste_seite];
  if (!formgewichte_bestimmen(form, gewichte)) return mpc_gewichtung(GEWICHT_ABSTAND, satz);
  for (int i = 1; i <= form.anzahl(); ++i) satz[6 + 2 * i] = float2integer(gewichte[i - 1]);
}

// The property that all elements at a node share; 0 = it has none, or no element uses it.
constexpr int verschiedene = -1;
// The result is indexed by node number and keeps -2 for nodes that weren't asked for, so the pass
// over the elements leaves these alone.
std::vector<int> eigene_properties(std::span<const int> knoten) {
  constexpr int ungefragt = -2, ohne_element = -3;
  std::vector<int> eigene(static_cast<std::size_t>(knoten_anzahl()) + 1, ungefragt);
  for (const int k : knoten) eigene[k] = ohne_element;
  for (int e = 1; e <= element_anzahl(); ++e)
    for (const int k : zaehlinhalt(elementknoten_lesen(e))) {
      int& p = eigene[k];
      // Elements with the properties 4, 4 and 7 at a node take it from -3 to 4, 4 and then -1,
      // where it stays.
      if (p != ungefragt) p = p == ohne_element || p == elementproperty_lesen(e) ? elementproperty_lesen(e) : verschiedene;
    }
  for (const int k : knoten)
    if (int& p = eigene[k]; p == ohne_element) p = 0;
  return eigene;
}

// The point of the face below the node. The constraint is drawn and evaluated between the two, so where they coincide
// it keeps a small distance, a thousandth of that to the corners.
Vektor projektionspunkt(const Formpunkte& form) {
  float gewichte[4];
  formgewichte_bestimmen(form, gewichte);
  Vektor q = {0, 0, 0};
  for (int i = 0; i < form.ecken; ++i) q = q + static_cast<double>(gewichte[i]) * form.punkt(i + 1);
  double mindestabstand = 0;
  for (int i = 1; i <= form.ecken; ++i) mindestabstand += laenge(form.punkt(i) - q) / form.ecken / 1000;
  const Vektor lot = form.punkt(0) - q;
  if (laenge(lot) >= mindestabstand) return q;
  Vektor richtung = normiert(lot);
  // So short a vector gives no reliable direction, so the normal of the face stands in for it.
  if (laenge(lot) < 1e-6) {
    float normale[3];
    flaechennormale_bestimmen(1, form.ecken, form.x + 1, form.y + 1, form.z + 1, normale);
    richtung = vektor(normale);
  }
  // Puts the point behind the node by exactly the smallest distance: with the node 0.005 above the
  // face and 0.02 required, q moves by -0.015 along the direction.
  return q + (punktprodukt(lot, richtung) - mindestabstand) * richtung;
}

// Faces of elements that nobody has hidden, and that no two of them share.
std::vector<int> sichtbare_haut() {
  std::vector<int> seiten;
  // A face is coded as 10 * element + side, so 123 is side 3 of element 12. Hidden elements add
  // none, which leaves the faces towards them on the skin.
  for (int e = 1; e <= element_anzahl(); ++e)
    for (int s = 1; elementshow_lesen(e) == 1 && s <= seitenanzahl(e); ++s) seiten.push_back(10 * e + s);
  return aussenseiten(std::move(seiten));
}

// Those of the elements for which this is true, as one side of a joint.
Nahtpartner seite_bilden(const std::vector<int>& haut, auto gehoert_dazu) {
  Nahtpartner seite;
  for (const int s : haut) {
    if (!gehoert_dazu(s / 10)) continue;
    seite.seiten.push_back(s);
    const Formpunkte f = seite_lesen(s);
    seite.knoten.insert(seite.knoten.end(), f.knoten + 1, f.knoten + 1 + f.anzahl());
  }
  // Neighbouring faces bring their common nodes several times. The sorted list without duplicates
  // also lets netze_verbinden put two sides in a fixed order.
  std::ranges::sort(seite.knoten);
  seite.knoten.erase(std::ranges::unique(seite.knoten).begin(), seite.knoten.end());
  return seite;
}

// A node a little beside its face has no larger gap there.
std::vector<int> saetze_bilden(const std::vector<Auflage>& auflagen, float abstand) {
  constexpr double fast = 0.999;  // else rounding would tell who hangs where all have this gap
  std::vector<int> saetze;
  for (const Auflage& a : auflagen) {
    const double hoehe = std::abs(punktprodukt(hebel_bestimmen(a.form, a.gewichte), seitennormale(a.form, false)));
    // With a distance of 1, a gap of 0.9985 is tied and one of 0.9995 is not.
    if (!a.seite || hoehe >= fast * static_cast<double>(abstand)) continue;
    const std::vector<int> paare = nahtpaare(a);
    saetze.insert(saetze.end(), {MPC_RBE3, a.freiheitsgrade, 0, 0, static_cast<int>(paare.size())});
    saetze.insert(saetze.end(), paare.begin(), paare.end());
  }
  return saetze;
}

}  // namespace

Koppelflaechen koppelflaechen_bestimmen(int property) {
  Koppelflaechen ergebnis;
  for (int i = 1; i <= oberflaechen_anzahl(); ++i) {
    const Formpunkte form = flaechenform(i);
    const int eigene = elementproperty_lesen(oberflaechen_lesen(i)[0]);
    if (!form.ecken || (property != -1 && eigene != property)) continue;
    flaeche_anfuegen(ergebnis.suche, form.ecken, form.x, form.y, form.z, suchgruppe(eigene));
    // Must grow in step with the search, whose hits count from 1: hit n is flaechen[n - 1]. A face
    // skipped above is missing from both.
    ergebnis.flaechen.push_back(i);
  }
  flaechensuche_aufbauen(ergebnis.suche);
  return ergebnis;
}

int rbe3_fuer_inkompatibles_netz_erzeugt(const Koppelflaechen& flaechen, int knoten, float abstand, int projektion, int* satz) {
  const int eigene = knoten_markieren(knoten, 0) / 10;
  const int treffer = naechste_flaeche(flaechen.suche, knotenkoordinaten(knoten), abstand, suchgruppe(eigene)).flaeche;
  if (!treffer) return 0;
  const int flaeche = flaechen.flaechen[treffer - 1];
  const std::vector<int> traeger = flaechenknoten(flaeche);
  const bool koerperknoten = eigene && propertytyp_lesen(eigene) == PROPERTY_SOLID;
  // The longest record belongs to a quadratic quadrilateral: 18 words here, 5 before them, the
  // count in front and 3 for the point make the 27 of koppelsatzwoerter.
  const int woerter = 2 * static_cast<int>(traeger.size()) + 2;
  const int kopf[] = {0, MPC_RBE3, koerperknoten ? 7 : 63, 0, 0, woerter, knoten, float2integer(-1)};
  std::copy(std::begin(kopf), std::end(kopf), satz);
  for (std::size_t i = 0; i < traeger.size(); ++i) satz[8 + 2 * i] = traeger[i];
  Formpunkte form = flaechenform(flaeche);
  gewichten(form.ecken, satz + 1);
  satz[0] = 5 + satz[5];
  if (projektion) {
    formpunkt_setzen(form, 0, knoten);
    const Vektor q = projektionspunkt(form);
    // The count grows with each coordinate, so a triangle's record goes from 13 to 16.
    for (const double wert : {q.x, q.y, q.z}) satz[++satz[0]] = float2integer(static_cast<float>(wert));
  }
  return 1;
}

std::vector<int> netze_verbinden(std::span<const int> elemente, int property, float abstand, Angebundene angebundene) {
  const std::vector<int> koerper = elementkoerper_bestimmen(), haut = sichtbare_haut();
  std::vector<bool> gemeint(koerper.size()), gewaehlt(koerper.size());
  const auto ist_ziel = [=](int e) { return elementproperty_lesen(e) == property; };
  for (const int e : elemente)
    for (const int k : zaehlinhalt(elementknoten_lesen(e)))
      if (!ist_ziel(e)) gemeint[koerper[k]] = gewaehlt[k] = true;
  // The nodes of an element hang together, so its first one tells the body.
  const auto ist_gemeint = [&](int e) { return !ist_ziel(e) && gemeint[koerper[elementknoten_lesen(e)[1]]]; };
  // Both sides are taken whole, not just as far as they are picked, so that who hangs on whom
  // doesn't depend on the pick. The pick only sifts the finished result below.
  Nahtpartner erste = seite_bilden(haut, ist_gemeint), zweite = seite_bilden(haut, ist_ziel);
  if (erste.knoten < zweite.knoten) std::swap(erste, zweite);  // whoever picks the other part means the same joint
  Nahtteile teile;
  std::vector<Auflage> auflagen =
      naht_bestimmen(erste, zweite, knotenelemente_bestimmen(), teile, abstand, &angebundene).auflagen;
  // Either side may be the one that hangs. A tie therefore stays if its node is picked, or if all
  // corners of the face that carries it are.
  std::erase_if(auflagen, [&](const Auflage& a) {
    return !gewaehlt[a.knoten()] &&
           !std::all_of(a.form.knoten + 1, a.form.knoten + 1 + a.form.ecken, [&](int k) { return gewaehlt[k]; });
  });
  return saetze_bilden(auflagen, abstand);
}

std::vector<int> knoten_anbinden(std::span<const int> knoten, int property) {
  const Koppelflaechen flaechen = koppelflaechen_bestimmen(property);
  const std::vector<int> eigene = eigene_properties(knoten);
  std::vector<int> saetze, drehbare;
  for (const int k : knoten) {
    const int p = eigene[k];
    if (p == verschiedene || p == property) continue;
    // What is left at 0 or below has no property or no element. Such nodes and those of other
    // types than solids go together through the contact rule, and their ties follow behind the
    // others, not in the order of the input.
    if (p <= 0 || propertytyp_lesen(p) != PROPERTY_SOLID) {
      drehbare.push_back(k);
      continue;
    }
    int satz[koppelsatzwoerter];
    // The call below divides this mark by 10 to get p, and searches with the group made from it.
    knoten_markieren(k, 10 * p + GEWAEHLT);
    if (rbe3_fuer_inkompatibles_netz_erzeugt(flaechen, k, kein_abstand, 0, satz))
      saetze.insert(saetze.end(), satz + 1, satz + 1 + satz[0]);
    knoten_markieren(k, -1);
  }
  const Nahtpartner ziel = seite_bilden(sichtbare_haut(), [=](int e) { return elementproperty_lesen(e) == property; });
  const std::vector<int> ihre = saetze_bilden(naechste_auflagen(drehbare, ziel.seiten, knotenelemente_bestimmen()), kein_abstand);
  saetze.insert(saetze.end(), ihre.begin(), ihre.end());
  return saetze;
}

// Builds the whole search anew for each call; for many nodes, build it once and use the version
// above.
int rbe3_fuer_inkompatibles_netz_erzeugt(int knoten, int property, float abstand, int projektion, int* satz) {
  return rbe3_fuer_inkompatibles_netz_erzeugt(koppelflaechen_bestimmen(property), knoten, abstand, projektion, satz);
}

}  // namespace korvex
