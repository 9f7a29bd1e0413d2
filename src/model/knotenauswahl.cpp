/*
 * Adds the GEWAEHLT mark to nodes reached from shown elements and couplings, stored faces or a
 * spread over neighbouring faces, and answers single questions about a node's place, role and
 * number. Marks are only added here, so selections pile up until a caller clears them. Node 0
 * means no node, which the marking helpers skip. Midside nodes are looked up by positions in an
 * element's node list, so node numbers must first be turned into positions.
 */
#include "model/knotenauswahl.h"

#include <bit>
#include <cmath>

#include "model/einstellungen.h"
#include "model/element.h"
#include "model/elementauswahl.h"
#include "model/elementmass.h"
#include "model/knoten.h"
#include "model/mpc.h"
#include "model/oberflaechen.h"

namespace korvex {

namespace {

void waehlen(int knoten) {
  if (knoten) knoten_markieren(knoten, GEWAEHLT);
}

// 1 when the node was not marked yet.
int neu_waehlen(int knoten) {
  // With flag 0 the call only reads the mark, so a node shared by several faces is counted once.
  if (!knoten || knoten_markieren(knoten, 0)) return 0;
  knoten_markieren(knoten, GEWAEHLT);
  return 1;
}

// The node in the middle between two corners, given by their positions in the node list.
int kantenmitte_lesen(int element, int ecke1, int ecke2) {
  // The edge matches in either direction, so callers need not know which way the element type
  // lists it.
  for (const auto& [mitte, a, b] : kantenmitten(elementtyp_lesen(element)))
    if ((a == ecke1 && b == ecke2) || (a == ecke2 && b == ecke1)) return elementknoten_lesen(element)[mitte];
  return 0;
}

}  // namespace

void showknoten_markieren() {
  for (int e = 1; e <= element_anzahl(); ++e) {
    if (elementshow_lesen(e) != 1) continue;
    const int* knoten = elementknoten_lesen(e);
    for (int i = 1; i <= knoten[0]; ++i) waehlen(knoten[i]);
  }
  for (int m = 1; RBE_lesen() && m <= mpc_anzahl(); ++m) {
    if (mpcshow_lesen(m) != 1) continue;
    const int* paare = mpcknoten_lesen(m);
    // Every second word is a node: a count of 4 reads words 1 and 3.
    for (int i = 1; i <= paare[0]; i += 2) waehlen(paare[i]);
  }
  for (int k = 1; FreieKnoten_lesen() && k <= knoten_anzahl(); ++k)
    if (!elementanzahl_am_knoten(k)) waehlen(k);
}

int oberflaechenknoten_markieren() {
  for (int i = 1; i <= oberflaechen_anzahl(); ++i)
    for (int k = 2; k < 6; ++k) waehlen(oberflaechen_lesen(i)[k]);
  return oberflaechen_anzahl();
}

int zwischenknoten_markieren() {
  for (int e = 1; e <= element_anzahl(); ++e) {
    if (elementshow_lesen(e) != 1) continue;
    const int* knoten = elementknoten_lesen(e);
    for (const Kantenmitte& kante : kantenmitten(elementtyp_lesen(e))) waehlen(knoten[kante.knoten]);
  }
  return element_anzahl();
}

void zwischenknoten_auf_oberflaeche_markieren(const int* flaeche) {
  int knoten[4];
  zwischenknoten_auf_oberflaeche_bestimmen(flaeche, knoten);
  for (const int k : knoten) waehlen(k);
}

int knoten_ueber_flaechenwinkel_markieren(int element, int seitenbit, int zwischen) {
  int ecken[5] = {0};
  // bit_width turns the side's bit into its number, 4 into 3; the corner count lands in ecken[0].
  seitenknoten_ohne_physik_bestimmen(1, element, std::bit_width(static_cast<unsigned>(seitenbit)), ecken);
  // Fewer than three corners make no face. The stored face has to list the same corners in the
  // same order, else nothing is marked.
  const int start = ecken[0] < 3 ? 0 : ersten_suchen(oberflaechen_anzahl(), [&](int i) {
    const int* flaeche = oberflaechen_lesen(i);
    return oberflaechenecken(flaeche) == ecken[0] && std::equal(ecken + 1, ecken + 1 + ecken[0], flaeche + 2);
  });
  if (!start) return 0;
  int anzahl = 0;
  for (const int i : flaechen_ueber_flaechenwinkel(start)) {
    const int* flaeche = oberflaechen_lesen(i);
    for (int k = 2; k < 6; ++k) anzahl += neu_waehlen(flaeche[k]);
    if (!zwischen) continue;
    int mitten[4];
    zwischenknoten_auf_oberflaeche_bestimmen(flaeche, mitten);
    for (const int k : mitten) anzahl += neu_waehlen(k);
  }
  return anzahl;
}

int knoten_in_minmaxbox(int knoten, const float* box) {
  const float* ort = knotenkoordinaten(knoten);
  // Lower and upper bound alternate by axis and belong to the box; the negated test also puts a
  // NaN coordinate outside.
  for (int i = 0; i < 3; ++i)
    if (!(ort[i] >= box[2 * i] && ort[i] <= box[2 * i + 1])) return 0;
  return 1;
}

// 1 on the plane and on the side its normal points away from: with point z = 5 and normal (0, 0,
// 2), a node at z = 4 gives 4 - 5 = -1.
int schnittflaeche_knoten(int knoten) {
  float punkt[3], normale[3];
  double quadratlaenge = 0;
  for (int i = 0; i < 3; ++i) {
    punkt[i] = Schnittflaechenparameter_lesen(1 + i);
    normale[i] = Schnittflaechenparameter_lesen(4 + i);
    quadratlaenge += static_cast<double>(normale[i]) * normale[i];
  }
  const float laenge = static_cast<float>(std::sqrt(quadratlaenge)), *ort = knotenkoordinaten(knoten);
  // Without a direction there is no plane to cut with, so the node stays in.
  if (!(laenge > 0)) return 1;
  for (float& n : normale) n /= laenge;
  const float lage = normale[0] * ort[0] + normale[1] * ort[1] + normale[2] * ort[2];
  return lage - (normale[0] * punkt[0] + normale[1] * punkt[1] + normale[2] * punkt[2]) <= 0;
}

int knoten_ist_eckknoten(int knoten) {
  return 0 < ersten_suchen(oberflaechen_anzahl(), [=](int i) {
           const int *flaeche = oberflaechen_lesen(i), *ecken = flaeche + 2, *ende = ecken + oberflaechenecken(flaeche);
           return std::find(ecken, ende, knoten) != ende;
         });
}

int interne_knotennummer_bestimmen(int nummer) {
  return ersten_suchen(knoten_anzahl(), [=](int k) { return knotennummer_lesen(k) == nummer; });
}

// knoten[i] gets the node between corners i and i + 1, the last wrapping to corner 0; slots
// without one stay 0.
void zwischenknoten_auf_oberflaeche_bestimmen(const int* flaeche, int* knoten) {
  std::fill_n(knoten, 4, 0);
  const Elementgestalt& gestalt = elementgestalt(elementtyp_lesen(flaeche[0]));
  const int seite = oberflaechenseite_bestimmen(flaeche);
  if (!seite || gestalt.dimension < 2) return;
  constexpr int schalenecken[] = {1, 2, 3, 4};
  // A solid's side table names corner positions; a shell is its own face.
  const int* ecken = gestalt.dimension == 3 ? gestalt.seite[seite - 1].ecken : schalenecken;
  const int anzahl = oberflaechenecken(flaeche);
  for (int i = 0; i < anzahl; ++i) knoten[i] = kantenmitte_lesen(flaeche[0], ecken[i], ecken[(i + 1) % anzahl]);
}

int polynom_zwischenknoten_bestimmen(int element, int ecke1, int ecke2) {
  const int anzahl = elementgestalt(elementtyp_lesen(element)).ecken, *knoten = elementknoten_lesen(element);
  const auto stelle = [=](int ecke) { return ersten_suchen(anzahl, [=](int i) { return knoten[i] == ecke; }); };
  return kantenmitte_lesen(element, stelle(ecke1), stelle(ecke2));
}

}  // namespace korvex
