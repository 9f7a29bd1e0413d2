/*
 * Ties overlapping flow meshes together by interpolation. The first pass through
 * bewegte_randbedingungen_anpassen searches a giving element for each fluid node of a sliding
 * condition and keeps it, with the weight of each corner, in laufzustand.stroemung.bezuege; later
 * passes reuse this list without a new search. Each pass then overwrites the nodes with the
 * weighted values of their elements. bewegten_rand_fixieren has to mark the same quantities as
 * fixed, or the next iteration would solve for them anew.
 */
#include "flow/bewegte_raender.h"

#include <algorithm>
#include <cmath>
#include <span>
#include <utility>

#include "elements/formfunktionen.h"
#include "elements/stroemung.h"
#include "flow/stroemungsloesung.h"
#include "model/arbeitsfelder.h"
#include "model/element.h"
#include "model/mathe.h"
#include "model/protokoll.h"
#include "model/randbedingungsziele.h"
#include "model/sets.h"
#include "model/topologie.h"

namespace korvex {

namespace {

enum Gleitwort { GLEIT_SET = 4, GLEIT_ELEMENT = 7 };
enum Gleitgroesse { GLEIT_GESCHWINDIGKEIT = 1, GLEIT_DRUCK = 2 };

struct Eckpunkte {
  float x[9], y[9], z[9];  // the node, then the corners of the element
};

using Ortsbestimmung = void (*)(const Eckpunkte& o, float* lokal, float* abstand);
struct Spenderart {
  int typ, form;  // the shape as mpcwerte_begrenzen names it
  Ortsbestimmung bestimmen;
};
// Looked up by basic type; a type without a row can't give values. The shell functions return one
// value more, dropped here so that all share one signature.
constexpr Spenderart spenderarten[] = {
    {E_DREIECK3, 3,
     [](const Eckpunkte& o, float* lokal, float* abstand) {
       float ebene;
       mpcwerte_im_dreieck_berechnen(o.x, o.y, o.z, lokal, abstand, &ebene);
     }},
    {E_VIERECK4, 4,
     [](const Eckpunkte& o, float* lokal, float* abstand) {
       float ebene;
       mpcwerte_im_viereck_berechnen(o.x, o.y, o.z, lokal, abstand, &ebene);
     }},
    {E_TETRAEDER4, 6, [](const Eckpunkte& o, float* l, float* a) { mpcwerte_im_tetraeder_berechnen(o.x, o.y, o.z, l, a); }},
    {E_KEIL6, 9, [](const Eckpunkte& o, float* l, float* a) { mpcwerte_im_prisma_berechnen(o.x, o.y, o.z, l, a); }},
    {E_HEXAEDER8, 12, [](const Eckpunkte& o, float* l, float* a) { mpcwerte_im_hexaeder_berechnen(o.x, o.y, o.z, l, a); }},
};

// The element is no nearer than its box: most are passed over by this.
float kastenabstand(int element, const float* p) {
  // Root of the squared overshoots per axis, 0 inside the box. With a box from 0 to 2 on each
  // axis, the point (5, 1, -4) gives 3, 0 and 4, so 5.
  float summe = 0;
  const std::span<const int> knoten = zaehlinhalt(elementknoten_lesen(element));
  for (int a = 0; a < 3; ++a) {
    float unten = 1e30f, oben = -1e30f;
    for (const int k : knoten) unten = std::min(unten, knotenkoordinaten(k)[a]), oben = std::max(oben, knotenkoordinaten(k)[a]);
    summe += quadrat(std::max({unten - p[a], p[a] - oben, 0.f}));
  }
  return std::sqrt(summe);
}

// Element 0 where nothing is found. The first of several at the same distance gives.
Strombezug spender_suchen(int knoten, const int* b) {
  Strombezug bezug{knoten, 0, b[RW_STELLE], {}};
  float naechster = kein_abstand;
  // A record whose length b[0] is too short has no element field, so it must not be read there. An
  // element named there goes before the set.
  const int einzelnes = b[0] >= GLEIT_ELEMENT ? b[GLEIT_ELEMENT] : 0;
  for (const int e : einzelnes ? std::span(&einzelnes, 1) : zaehlinhalt(elementsetelement_lesen(b[GLEIT_SET]))) {
    const int typ = elementgestalt(elementtyp_lesen(e)).grundtyp, *ecken = elementknoten_lesen(e);
    const auto* art = std::ranges::find(spenderarten, typ, &Spenderart::typ);
    const bool moeglich = art != std::end(spenderarten) && (!ist_schale(typ) || b[RW_TYP] == R_GLEITFLAECHE_TRANSLATION);
    if (!moeglich || !fluidknoten(ecken[1]) || kastenabstand(e, knotenkoordinaten(knoten)) >= naechster) continue;
    Eckpunkte o;
    for (int i = 0; i <= ecken[0]; ++i) {
      const float* ort = knotenkoordinaten(i ? ecken[i] : knoten);
      o.x[i] = ort[0], o.y[i] = ort[1], o.z[i] = ort[2];
    }
    float lokal[3] = {}, abstand = kein_abstand;
    art->bestimmen(o, lokal, &abstand);
    // Negated so that a distance that is not a number is refused too.
    if (!(abstand < naechster)) continue;
    // Limited after measuring: the distance still tells how far off the node lies, while the
    // weights belong to the limited place.
    mpcwerte_begrenzen(art->form, lokal);
    naechster = abstand;
    bezug.element = e;
    for (int k = 0; k < ecken[0]; ++k) {
      double n, ableitung[3];
      lokale_formfunktionen(ist_schale(typ) ? 2 : 3, ecken[0], k, lokal[0], lokal[1], lokal[2], &n, &ableitung[0], &ableitung[1],
                            &ableitung[2]);
      bezug.gewichte[k] = static_cast<float>(n);
    }
  }
  return bezug;
}

void bezuege_bestimmen() {
  for (int i = 1; i <= randbedingungen_anzahl(); ++i) {
    const int* b = randbedingungen_lesen(i);
    if (b[RW_TYP] != R_GLEITFLAECHE_TRANSLATION && b[RW_TYP] != R_GLEITFLAECHE_ROTATION) continue;
    int verwaist = 0;
    for (const int k : zielknoten(b)) {
      if (!fluidknoten(k)) continue;
      const Strombezug bezug = spender_suchen(k, b);
      // Without an element nothing is stored, so the later pass can read the nodes of each entry
      // unchecked.
      if (bezug.element) laufzustand.stroemung.bezuege.push_back(bezug);
      if (!bezug.element) verwaist = k;
    }
    if (verwaist)
      berechnung_fehler(WARNUNG, formatiert(" Fuer den Knoten > %i < der MOVING INTERFACE-Definition gibt es kein Element,\n"
                                            " dem er folgen kann: er behaelt seine Werte",
                                            knotennummer_lesen(verwaist)));
  }
}

}  // namespace

void bewegten_rand_fixieren(const int* b) {
  // One bit per quantity: 7 stands for the three velocity components. A field of 3 asks for
  // velocity and pressure.
  const int groessen = (b[RW_STELLE] & GLEIT_GESCHWINDIGKEIT ? 7 : 0) | (b[RW_STELLE] & GLEIT_DRUCK ? zwei_hoch(DRUCK) : 0);
  // Three times a power of two sets two neighbouring bits; they go with the velocity.
  const int wirbel = turbulenz() && b[RW_STELLE] & GLEIT_GESCHWINDIGKEIT ? 3 * zwei_hoch(WIRBELENERGIE) : 0;
  for (const int k : zielknoten(b))
    if (fluidknoten(k)) *knotenfixierung(k) |= groessen | wirbel;
}

void bewegte_randbedingungen_anpassen() {
  auto& s = laufzustand.stroemung;
  if (!stroemung_vorhanden()) return;
  // The flag is set after the test for a flow, so a call without one doesn't use up the single
  // search.
  if (!std::exchange(s.bezuege_bekannt, true)) bezuege_bestimmen();
  for (const Strombezug& b : s.bezuege) {
    float* ziel = knotenstroemungsgroessen(b.knoten);
    const int* knoten = elementknoten_lesen(b.element);
    for (int g = 0; g < 4 + turbulenz(); ++g) {
      if (!(b.groessen & (g == DRUCK ? GLEIT_DRUCK : GLEIT_GESCHWINDIGKEIT))) continue;
      // Summed before it is written, as the node may be a corner of its own element. Corners with
      // 2 and 4 and weights 0.25 and 0.75 give 3.5.
      float wert = 0;
      for (int k = 0; k < knoten[0]; ++k) wert += b.gewichte[k] * knotenstroemungsgroessen(knoten[k + 1])[g];
      ziel[g] = wert;
    }
  }
}

}  // namespace korvex
