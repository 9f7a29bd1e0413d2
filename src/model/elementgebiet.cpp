/*
 * Spreads marks from a starting element, face or node to what hangs together with it. For the
 * orientation the element marks are the only state: a visited shell carries in its mark whether it
 * must be turned, and its neighbours derive theirs from that. The nodes stay untouched, so the
 * marks are the result.
 */
#include "model/elementgebiet.h"

#include <span>
#include <vector>

#include "model/einstellungen.h"
#include "model/element.h"
#include "model/elementauswahl.h"
#include "model/knotenzug.h"
#include "model/oberflaechen.h"
#include "model/topologie.h"

namespace korvex {

namespace {

// 1 when the shell runs along its edge from a to b, -1 from b to a, 0 when it has no such edge.
int laufsinn(int element, int a, int b) {
  const Elementgestalt& gestalt = elementgestalt(elementtyp_lesen(element));
  const int* knoten = elementknoten_lesen(element);
  for (int i = 0; gestalt.dimension == 2 && i < gestalt.seiten; ++i) {
    const int von = knoten[gestalt.seite[i].ecken[0]], nach = knoten[gestalt.seite[i].ecken[1]];
    if (von == a && nach == b) return 1;
    if (von == b && nach == a) return -1;
  }
  return 0;
}

// The other element at the edge; 0 when there is none or more than one.
int nachbar_bestimmen(const Knotenelemente& tabelle, int element, int a, int b) {
  int anzahl = 0, nachbar = 0;
  gemeinsame_besuchen(tabelle, a, b, [&](int e) {
    const int marke = element_markieren(e, 0);
    // Visited shells still count. Where three chosen shells meet, leaving out a visited one would
    // make the third look like the sole neighbour, and the sense would spread across a branching
    // edge.
    const bool gewaehlt = marke == GEWAEHLT || marke & BESUCHT;
    if (gewaehlt && e != element && laufsinn(e, a, b)) ++anzahl, nachbar = e;
  });
  return anzahl == 1 ? nachbar : 0;
}

void orientierung_ausbreiten(const Knotenelemente& tabelle, int start) {
  std::vector<int> gruppe = {start};
  element_markieren(start, BESUCHT);
  // The group grows while it is walked, hence the index: push_back may move the vector and
  // invalidate iterators.
  for (std::size_t i = 0; i < gruppe.size(); ++i) {
    const int element = gruppe[i], gedreht = element_markieren(element, 0) & UMDREHEN;
    const Elementgestalt& gestalt = elementgestalt(elementtyp_lesen(element));
    const int* knoten = elementknoten_lesen(element);
    for (int k = 0; gestalt.dimension == 2 && k < gestalt.seiten; ++k) {
      const int von = knoten[gestalt.seite[k].ecken[0]], nach = knoten[gestalt.seite[k].ecken[1]];
      const int nachbar = nachbar_bestimmen(tabelle, element, von, nach);
      if (!nachbar || element_markieren(nachbar, 0) & BESUCHT) continue;
      const bool gegeneinander = laufsinn(nachbar, von, nach) > 0;  // consistent neighbours run along it in opposite directions
      // If the current shell is to be turned and the neighbour runs the same way along the edge,
      // UMDREHEN ^ UMDREHEN gives 0 and the neighbour keeps its sense.
      element_markieren(nachbar, BESUCHT | (gegeneinander ? gedreht ^ UMDREHEN : gedreht));
      gruppe.push_back(nachbar);
    }
  }
}

}  // namespace

void flaechenorientierung_anpassen_elemente_markieren() {
  const Knotenelemente tabelle = knotenelemente_bestimmen();
  for (int e = 1; e <= element_anzahl(); ++e)
    if (element_markieren(e, 0) == GEWAEHLT) orientierung_ausbreiten(tabelle, e);
}

int elemente_ueber_flaechenwinkel_markieren(int element, int seite, bool seiten) {
  // The side is compared as a bit: side 3 of a solid is asked for as 4.
  const int start = ersten_suchen(oberflaechen_anzahl(), [=](int i) {
    const int* flaeche = oberflaechen_lesen(i);
    return flaeche[0] == element && oberflaeche_ist_elementseite(flaeche) == seite;
  });
  if (!start) return 0;
  const std::vector<int> flaechen = flaechen_ueber_flaechenwinkel(start);
  for (const int i : flaechen) flaechenelement_markieren(oberflaechen_lesen(i), seiten);
  // Counts faces, so a solid with two faces in the region counts twice.
  return static_cast<int>(flaechen.size());
}

int elemente_ueber_knotenschleife_markieren(int knoten, bool seiten) {
  knotenzug_bestimmen(2, 0, knoten);
  return knotenschleife_auswerten(seiten ? SCHLEIFE_ELEMENTSEITEN : SCHLEIFE_ELEMENTE);
}

}  // namespace korvex
