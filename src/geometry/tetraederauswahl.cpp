/*
 * Builds solid elements inside shells picked from the model. The shells are copied into the
 * imports' work store, linked, turned the same way round and checked; a hull without a hindrance
 * is then filled with tetrahedra or hexahedra. The result goes back as an addition that names
 * model nodes by positive numbers and new ones by negative numbers. The work store is shared
 * state, so lists that run parallel to its records keep the way back to the model and must change
 * with it.
 */
#include "geometry/tetraederauswahl.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <utility>
#include <vector>

#include "geometry/hexvernetzung.h"
#include "geometry/stlflaechen.h"
#include "geometry/stlnetz.h"
#include "geometry/stltetraeder.h"
#include "mesh/elementmass.h"
#include "model/element.h"
#include "model/knoten.h"
#include "model/topologie.h"

namespace korvex {

namespace {

// The picked elements in the work store of the imports, record by record.
struct Auswahl {
  // The store counts from 1, so entry 0 only fills the gap: knoten[n] is the model's number of
  // store node n.
  std::vector<int> elemente{0}, knoten{0};  // of the model
  double kantenlaenge = 0;                  // on average, each edge once for every element
};

Auswahl auswahl_uebernehmen(std::span<const int> schalen) {
  std::vector<int> elemente(schalen.begin(), schalen.end());  // picked twice they count once
  std::ranges::sort(elemente);
  elemente.erase(std::ranges::unique(elemente).begin(), elemente.end());
  Auswahl auswahl;
  // Store number of a model node, 0 while it has not been copied. Shells that meet at a node thus
  // share one copy, which later makes them neighbours.
  std::vector<int> stlnummer(knoten_anzahl() + 1);
  int kanten = 0;
  for (const int element : elemente) {
    const Elementgestalt& gestalt = elementgestalt(elementtyp_lesen(element));
    if (gestalt.dimension != 2) continue;
    const int* knoten = elementknoten_lesen(element) + 1;
    // A triangle leaves the fourth corner 0, which tells it from a quadrilateral further down.
    Ecken ecken = {};
    for (int i = 0; i < gestalt.ecken; ++i) {
      int& nummer = stlnummer[knoten[i]];
      if (!nummer) nummer = stlknoten_schreiben(knotenort(knoten[i])), auswahl.knoten.push_back(knoten[i]);
      ecken[i] = nummer;
      auswahl.kantenlaenge += knotenabstand(knoten[i], knoten[(i + 1) % gestalt.ecken]);
      ++kanten;
    }
    stlelement_schreiben(ecken, 0);
    auswahl.elemente.push_back(element);
  }
  // Without surface elements this would be 0 / 0.
  if (kanten) auswahl.kantenlaenge /= kanten;
  return auswahl;
}

// At a convex corner the cross product of the edges to the next and the previous corner points
// along the normal, at a reentrant one against it. With (0,0), (4,0), (1,1), (0,4), the corner
// (1,1) gives (-1,3) x (3,-1) = -8. A straight corner gives 0 and passes; triangles are skipped.
bool hat_einspringende_ecke(int element) {
  const Ecken& e = stlelement(element).ecken;
  for (int i = 0; i < 4 && e[3]; ++i) {
    const Vektor &p = stlknoten(e[i]), &vor = stlknoten(e[(i + 1) % 4]), &zurueck = stlknoten(e[(i + 3) % 4]);
    if (punktprodukt(kreuzprodukt(vor - p, zurueck - p), stlnormale(element)) < 0) return true;
  }
  return false;
}

// Neighbours that form a wedge of less than five degrees, or have the same corners.
bool ist_gefaltet(int a, int b) {
  // The normals must already be turned consistently: flat neighbours then have a cosine of 1, and
  // ones folded onto each other -1. The limit is about -0.996, scaled by both lengths since the
  // normals needn't have length 1.
  const double kleinster = std::cos(5 * M_PI / 180);
  Ecken ecken_a = stlelement(a).ecken, ecken_b = stlelement(b).ecken;
  std::ranges::sort(ecken_a);
  std::ranges::sort(ecken_b);
  const Vektor na = stlnormale(a), nb = stlnormale(b);
  return ecken_a == ecken_b || punktprodukt(na, nb) < -kleinster * laenge(na) * laenge(nb);
}

// Both sides of a wall belong to the shell of a body.
void kammern_trennen(Auswahl& auswahl) {
  // The numbers that come back are places in the old list, so the new one is built beside it
  // before it replaces it.
  std::vector<int> elemente;
  for (const int alte : stlkammern_trennen()) elemente.push_back(auswahl.elemente[alte]);
  auswahl.elemente = std::move(elemente);
}

// Goes on after the first finding, so that the user can be shown the other places too. `stellen`
// is one flat list, where the reason decides how many model numbers follow: an open edge between
// nodes 7 and 9 adds HUELLE_OFFEN, 7, 9.
void huelle_pruefen(const Auswahl& auswahl, Volumenfuellung& ergebnis) {
  const auto stelle = [&ergebnis](Fuellgrund grund, std::initializer_list<int> teile) {
    ergebnis.hindernis |= grund;
    ergebnis.stellen.push_back(grund);
    ergebnis.stellen.insert(ergebnis.stellen.end(), teile);
  };
  for (int i = 1; i <= stlelement_anzahl(); ++i) {
    const Ecken &ecken = stlelement(i).ecken, &nachbarn = stlelement(i).nachbarn;
    for (int k = 0, n = eckenzahl(ecken); k < n; ++k) {
      const int a = ecken[k], b = ecken[(k + 1) % n];
      if (!nachbarn[k] || a == b) stelle(HUELLE_OFFEN, {auswahl.knoten[a], auswahl.knoten[b]});
      // The comparison with i takes a pair from one side only and also skips a missing neighbour,
      // which is 0.
      if (nachbarn[k] > i && ist_gefaltet(i, nachbarn[k]))
        stelle(HUELLE_GEFALTET, {auswahl.elemente[i], auswahl.elemente[nachbarn[k]]});
    }
    if (hat_einspringende_ecke(i)) stelle(WINKEL_ZU_GROSS, {auswahl.elemente[i]});
  }
}

struct Fuellung {
  std::vector<Vektor> neue_knoten;  // they follow those of the surface
  std::vector<Zelle> zellen;
};

using Kantenmitten = std::map<std::pair<int, int>, int>;

// Those that the model has between nodes of the surface.
Kantenmitten vorhandene_kantenmitten(const Auswahl& auswahl) {
  // The whole model is searched, not just the picked shells, so that new tetrahedra also fit to
  // other elements on the same edges. The smaller node comes first in the key, whatever way an
  // element runs along the edge.
  std::vector<bool> gewaehlt(knoten_anzahl() + 1);
  for (const int k : auswahl.knoten) gewaehlt[k] = true;
  Kantenmitten mitten;
  for (int e = 1; e <= element_anzahl(); ++e) {
    const int* knoten = elementknoten_lesen(e);
    for (const auto& [mitte, a, b] : kantenmitten(elementtyp_lesen(e)))
      if (gewaehlt[knoten[a]] && gewaehlt[knoten[b]]) mitten[std::minmax(knoten[a], knoten[b])] = knoten[mitte];
  }
  return mitten;
}

// Bodies that wait on both sides of a wall share the nodes on its edges, as copies of one node do.
void tetraeder_anfuegen(Zuwachs& neu, std::span<const int> ecken, Kantenmitten& mitten) {
  std::vector<int> knoten(ecken.begin(), ecken.end());
  for (const auto& [stelle, a, b] : kantenmitten(E_TETRAEDER10)) {
    const auto [erste, zweite] = std::minmax({ecken[a - 1], ecken[b - 1]});
    int& mitte = mitten[{erste, zweite}];
    if (!mitte) {
      // Nodes from the filling have no origin yet; padding with 0 keeps both lists in step and has
      // to come before the new node is appended. `erste` is the smaller number, so an origin is
      // noted only between two model nodes: 7 and 12 give 7, -3 and 12 give 0.
      neu.herkunft.resize(neu.knoten.size());
      neu.herkunft.push_back(std::max(erste, 0));
      neu.knoten.push_back(0.5 * (zuwachsort(neu, erste) + zuwachsort(neu, zweite)));
      mitte = -static_cast<int>(neu.knoten.size());
    }
    knoten.push_back(mitte);
  }
  element_anfuegen(neu, E_TETRAEDER10, knoten);
}

// Beside hexahedra all elements have only their corners.
Zuwachs netzstueck(const Auswahl& auswahl, Fuellung fuellung, bool hexaeder) {
  const int alte = static_cast<int>(auswahl.knoten.size()) - 1;
  Zuwachs neu;
  neu.knoten = std::move(fuellung.neue_knoten);
  Kantenmitten mitten = hexaeder ? Kantenmitten() : vorhandene_kantenmitten(auswahl);
  for (Zelle& zelle : fuellung.zellen) {
    // Unused places at the end of a cell are 0, so the first 0 tells the number of corners.
    const std::span<int> ecken = std::span(zelle).first(static_cast<std::size_t>(std::ranges::find(zelle, 0) - zelle.begin()));
    // With 100 surface nodes, 100 is looked up in the selection and 103 becomes -3, the third new
    // node.
    for (int& k : ecken) k = k <= alte ? auswahl.knoten[k] : alte - k;
    if (hexaeder)
      element_anfuegen(neu, zellentypen[ecken.size()], ecken);
    else
      tetraeder_anfuegen(neu, ecken, mitten);
  }
  return neu;
}

// One body that stays empty makes the whole filling fail. The surface isn't divided, so its nodes
// remain those of the model.
bool mit_tetraedern_fuellen(const Auswahl& auswahl, Fuellung* fuellung) {
  viewer_stldatei_elemente_ebene_flaechen(TEILE);
  if (!viewer_stldatei_tetraedervernetzung({auswahl.kantenlaenge}).empty()) return false;
  // New records stand behind the copied ones. The lists include entry 0, so their size is the
  // first new number: 8 surface nodes give size 9.
  for (int k = static_cast<int>(auswahl.knoten.size()); k <= stlknoten_anzahl(); ++k)
    fuellung->neue_knoten.push_back(stlknoten(k));
  for (int i = static_cast<int>(auswahl.elemente.size()); i <= stlelement_anzahl(); ++i) {
    const auto& [a, b, c, d] = stlelement(i).ecken;
    fuellung->zellen.push_back({a, b, c, d});
  }
  return true;
}

// The nodes up to `feste` are left out, which must be as many as the selection has, since
// netzstueck() counts new nodes from there.
bool mit_hexaedern_fuellen(const Auswahl& auswahl, Fuellung* fuellung) {
  Hexnetz netz;
  if (!viewer_hexaeder_erzeugen(auswahl.kantenlaenge, netz)) return false;
  *fuellung = {{netz.knoten.begin() + netz.feste + 1, netz.knoten.end()}, std::move(netz.zellen)};
  return true;
}

// The order matters: separating the chambers changes the records, turning them needs neighbours,
// and the check for folds needs the turned normals.
void fuellen(std::span<const int> schalen, bool hexaeder, Volumenfuellung& ergebnis) {
  Auswahl auswahl = auswahl_uebernehmen(schalen);
  if (!stlelement_anzahl()) return (void)(ergebnis.hindernis = NICHTS_GEWAEHLT);
  kammern_trennen(auswahl);
  viewer_stldatei_elemente_nachbarelement_bestimmen();
  stlelemente_ausrichten();
  huelle_pruefen(auswahl, ergebnis);
  if (ergebnis.hindernis) return;
  Fuellung fuellung;
  if (!(hexaeder ? mit_hexaedern_fuellen : mit_tetraedern_fuellen)(auswahl, &fuellung))
    ergebnis.hindernis = NICHT_FUELLBAR;
  else
    ergebnis.neu = netzstueck(auswahl, std::move(fuellung), hexaeder);
}

}  // namespace

// The store is opened and closed out here, so that the early returns of fuellen() also pass the
// closing call.
Volumenfuellung tetraeder_erzeugen(std::span<const int> schalen, bool hexaeder) {
  Volumenfuellung ergebnis;
  stlfelder_definieren(1);
  fuellen(schalen, hexaeder, ergebnis);
  stlfelder_definieren(0);
  return ergebnis;
}

}  // namespace korvex
