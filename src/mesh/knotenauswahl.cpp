/*
 * Marks nodes by what is shown of them and answers look-ups for single nodes and faces. The
 * marking functions go through knoten_neu_markieren and clear nothing, so successive calls add up,
 * and whoever wants one set alone clears the marks first. Mid-side nodes are found through the
 * edge table of the element type, which knows positions in the node list and not node numbers.
 */
#include "mesh/knotenauswahl.h"

#include <bit>
#include <cmath>

#include "mesh/elementauswahl.h"
#include "mesh/oberflaechen.h"
#include "model/einstellungen.h"
#include "model/element.h"
#include "model/knoten.h"
#include "model/mpc.h"
#include "model/topologie.h"

namespace korvex {

namespace {

// The node in the middle between two corners, given by their positions in the node list.
int kantenmitte_lesen(int element, int ecke1, int ecke2) {
  // Two faces may run along their common edge in opposite directions, so either order of the
  // corners fits.
  for (const auto& [mitte, a, b] : kantenmitten(elementtyp_lesen(element)))
    if ((a == ecke1 && b == ecke2) || (a == ecke2 && b == ecke1)) return elementknoten_lesen(element)[mitte];
  return 0;
}

}  // namespace

int knoten_neu_markieren(int knoten) {
  // Look-ups of mid-side nodes give 0 where there is none; their callers hand it on untested.
  if (!knoten) return 0;
  // Adding 0 just reads the mark. This has to come before the marking, or no node would ever count
  // as new.
  const int neu = !knoten_markieren(knoten, 0);
  knoten_markieren(knoten, GEWAEHLT);
  return neu;
}

void showknoten_markieren() {
  for (int e = 1; e <= element_anzahl(); ++e) {
    if (elementshow_lesen(e) != 1) continue;
    const int* knoten = elementknoten_lesen(e);
    for (int i = 1; i <= knoten[0]; ++i) knoten_neu_markieren(knoten[i]);
  }
  // The display setting is part of the loop condition: switched off, the loop doesn't run at all.
  // The same goes for free nodes below.
  for (int m = 1; RBE_lesen() && m <= mpc_anzahl(); ++m) {
    if (mpcshow_lesen(m) != 1) continue;
    const int* paare = mpcknoten_lesen(m);
    // Nodes stand at the odd places of the list.
    for (int i = 1; i <= paare[0]; i += 2) knoten_neu_markieren(paare[i]);
  }
  for (int k = 1; FreieKnoten_lesen() && k <= knoten_anzahl(); ++k)
    if (!elementanzahl_am_knoten(k)) knoten_neu_markieren(k);
}

int oberflaechenknoten_markieren() {
  // Entries 2 to 5 are the corners. A 0 among them is skipped, and a repeated node does no harm.
  for (int i = 1; i <= oberflaechen_anzahl(); ++i)
    for (int k = 2; k < 6; ++k) knoten_neu_markieren(oberflaechen_lesen(i)[k]);
  return oberflaechen_anzahl();
}

int zwischenknoten_markieren() {
  for (int e = 1; e <= element_anzahl(); ++e) {
    if (elementshow_lesen(e) != 1) continue;
    const int* knoten = elementknoten_lesen(e);
    for (const Kantenmitte& kante : kantenmitten(elementtyp_lesen(e))) knoten_neu_markieren(knoten[kante.knoten]);
  }
  return element_anzahl();
}

void zwischenknoten_auf_oberflaeche_markieren(const int* flaeche) {
  int knoten[4];
  zwischenknoten_auf_oberflaeche_bestimmen(flaeche, knoten);
  for (const int k : knoten) knoten_neu_markieren(k);
}

int knoten_ueber_flaechenwinkel_markieren(int element, int seitenbit, int zwischen) {
  int ecken[5] = {0};
  // Turns the bit into the number of the side: 4 becomes 3.
  seitenknoten_ohne_physik_bestimmen(1, element, std::bit_width(static_cast<unsigned>(seitenbit)), ecken);
  const int start = ecken[0] < 3 ? 0 : ersten_suchen(oberflaechen_anzahl(), [&](int i) {
    // The corners must agree in number and order with those of a display face. Without such a face
    // nothing is marked.
    return std::ranges::equal(zaehlinhalt(ecken), oberflaechenecken(oberflaechen_lesen(i)));
  });
  if (!start) return 0;
  int anzahl = 0;
  for (const int i : flaechen_ueber_flaechenwinkel(start)) {
    const int* flaeche = oberflaechen_lesen(i);
    // Nodes that several faces share count once, as the second marking returns 0.
    for (int k = 2; k < 6; ++k) anzahl += knoten_neu_markieren(flaeche[k]);
    if (!zwischen) continue;
    int mitten[4];
    zwischenknoten_auf_oberflaeche_bestimmen(flaeche, mitten);
    for (const int k : mitten) anzahl += knoten_neu_markieren(k);
  }
  return anzahl;
}

int knoten_in_minmaxbox(int knoten, const float* box) {
  const float* ort = knotenkoordinaten(knoten);
  // Negated so that a coordinate that is not a number counts as outside.
  for (int i = 0; i < 3; ++i)
    if (!(ort[i] >= box[2 * i] && ort[i] <= box[2 * i + 1])) return 0;
  return 1;
}

int schnittflaeche_knoten(int knoten) {
  float punkt[3], normale[3];
  double quadratlaenge = 0;
  for (int i = 0; i < 3; ++i) {
    punkt[i] = Schnittflaechenparameter_lesen(1 + i);
    normale[i] = Schnittflaechenparameter_lesen(4 + i);
    quadratlaenge += static_cast<double>(normale[i]) * normale[i];
  }
  const float laenge = static_cast<float>(std::sqrt(quadratlaenge)), *ort = knotenkoordinaten(knoten);
  // Without a normal there is no plane, and each node counts as behind it.
  if (!(laenge > 0)) return 1;
  for (float& n : normale) n /= laenge;
  const float lage = normale[0] * ort[0] + normale[1] * ort[1] + normale[2] * ort[2];
  // The signed distance along the normal. With normal (0, 0, 2) and a point at z = 5, a node at z
  // = 4 gives -1 and so 1; one at z = 6 gives 1 and so 0.
  return lage - (normale[0] * punkt[0] + normale[1] * punkt[1] + normale[2] * punkt[2]) <= 0;
}

// Runs through the display faces until one has the node as a corner, so asking for many nodes is
// slow.
int knoten_ist_eckknoten(int knoten) {
  return 0 < ersten_suchen(oberflaechen_anzahl(), [=](int i) {
           const std::span<const int> ecken = oberflaechenecken(oberflaechen_lesen(i));
           return std::ranges::find(ecken, knoten) != ecken.end();
         });
}

int interne_knotennummer_bestimmen(int nummer) {
  return ersten_suchen(knoten_anzahl(), [=](int k) { return knotennummer_lesen(k) == nummer; });
}

void zwischenknoten_auf_oberflaeche_bestimmen(const int* flaeche, int* knoten) {
  // Comes before any return, so that callers can read all four entries even when no side was
  // found.
  std::fill_n(knoten, 4, 0);
  const Elementgestalt& gestalt = elementgestalt(elementtyp_lesen(flaeche[0]));
  const int seite = oberflaechenseite_bestimmen(flaeche);
  if (!seite || gestalt.dimension < 2) return;
  constexpr int schalenecken[] = {1, 2, 3, 4};
  // A solid takes the corner positions from its side, counted from 1; a shell is its own face,
  // with corners at 1 to 4.
  const int* ecken = gestalt.dimension == 3 ? gestalt.seite[seite - 1].ecken : schalenecken;
  const int anzahl = static_cast<int>(oberflaechenecken(flaeche).size());
  // The last edge leads back to the first corner: a triangle has edges 0-1, 1-2 and 2-0, and the
  // fourth entry stays 0.
  for (int i = 0; i < anzahl; ++i) knoten[i] = kantenmitte_lesen(flaeche[0], ecken[i], ecken[(i + 1) % anzahl]);
}

int polynom_zwischenknoten_bestimmen(int element, int ecke1, int ecke2) {
  const int anzahl = elementgestalt(elementtyp_lesen(element)).ecken, *knoten = elementknoten_lesen(element);
  // Translates node numbers into positions, which kantenmitte_lesen compares. The search covers
  // just the corners, so a mid-side node given as a corner isn't found.
  const auto stelle = [=](int ecke) { return ersten_suchen(anzahl, [=](int i) { return knoten[i] == ecke; }); };
  return kantenmitte_lesen(element, stelle(ecke1), stelle(ecke2));
}

}  // namespace korvex
