/*
 * Turns an element of the mesh into the positions, directors and displacements from which the
 * shell's strains are computed. Reading has two stages: the nodes at rest are enough for the
 * element's own normals, from which the normals shared at the nodes are made, and the full reading
 * then looks up its directors among those. Each step relies on what earlier ones wrote into the
 * same Schalenelement, so their order matters.
 */
#include "elements/schale_punkt.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>

#include "elements/aufbauart.h"
#include "elements/direktor.h"
#include "elements/schale_normalen.h"
#include "elements/schale_schnitt.h"
#include "model/arbeitsfelder.h"
#include "model/einstellungen.h"
#include "model/element.h"
#include "model/knoten.h"

namespace korvex {

// Works on e.ruhe alone: whoever wants the normal of the moved surface writes the moved places
// there first, as gewoelbte_normale does.
Vektor flaechennormale(const Schalenelement& e, const Punkttabelle& t, int punkt) {
  Vektor g1{}, g2{};
  for (int k = 0; k < e.anzahl; ++k) {
    g1 = g1 + t.dn[punkt][k][0] * schalenort(e, k);
    g2 = g2 + t.dn[punkt][k][1] * schalenort(e, k);
  }
  return kreuzprodukt(g1, g2);
}

// Directors, flags and displacements stay unset here.
void schalenknoten_lesen(int element, Schalenelement* e) {
  e->element = element;
  e->typ = std::abs(elementtyp_lesen(element));
  e->property = elementproperty_lesen(element);
  e->knoten = elementknoten_lesen(element);
  e->anzahl = e->knoten[0];
  const Vektor ursprung = knotenort(e->knoten[1]);  // small coordinates keep small strains exact
  for (int k = 0; k < e->anzahl; ++k) lage_schreiben(knotenort(e->knoten[k + 1]) - ursprung, k, e->ruhe);
}

void eigene_normalen_bestimmen(const Schalenelement& e, Vektor* normalen) {
  const Punkttabelle& knoten = schalen_punkttabelle(e.anzahl, an_den_knoten);
  const Vektor mitte = flaechennormale(e, schalen_punkttabelle(e.anzahl, 1), 0);
  std::fill_n(normalen, e.anzahl, normiert(mitte));
  // Where a bent element's normal vanishes or points against the middle one, the node keeps the
  // middle one.
  for (int k = 0; k < e.anzahl && e.anzahl > 4; ++k)
    if (const Vektor n = flaechennormale(e, knoten, k); punktprodukt(n, mitte) > 0) normalen[k] = normiert(n);
}

// Taken once, in the middle; each point of a curved element projects it into its own tangent
// plane.
void schalenachse_bestimmen(Schalenelement* e) {
  const Vektor mitte = flaechennormale(*e, schalen_punkttabelle(e->anzahl, 1), 0);
  e->achse = flaechenachse(normiert(mitte));
}

// A bent plate has more transverse shear in three nodes than in truth. The larger a triangle is for what its section resists
// in shear and in bending, the less of it counts; as the mesh gets finer all of it does.
void schubminderung_bestimmen(Schalenelement* e) {
  e->schubminderung = 1;
  if (e->anzahl != 3) return;
  constexpr double anteil = 0.3;  // plates from thin to thick come out right on coarse meshes
  const Vektor normale = flaechennormale(*e, schalen_punkttabelle(3, 1), 0);
  Schnittort ort = {e->property, {0, 0}, 0, 0};
  if (e->solid)
    ort.dicke = e->dicke[0], ort.normale = faserlage_bestimmen(e->property, e->achse, kreuzprodukt(normale, e->achse)).normale;
  // The normal is as long as the parallelogram of two edges is large, hence the half.
  const double flaeche = laenge(normale) / 2;
  Schalenschnitt s;
  if (!schnitt_bestimmen(ort, &s)) return;
  const double biegung = s.steifigkeit[3][3] + s.steifigkeit[4][4] + 2 * s.steifigkeit[5][5];
  const double schub = (s.steifigkeit[6][6] + s.steifigkeit[7][7]) / 2;
  // If flaeche * schub / biegung is 10, the root is that of 1 + 3, and half of the shear strain
  // counts.
  e->schubminderung = 1 / std::sqrt(1 + anteil * flaeche * schub / biegung);
}

void schalenelement_lesen(int element, bool endlich, Schalenelement* e) {
  schalenknoten_lesen(element, e);
  e->endlich = endlich;
  e->in_ruhe = true;
  e->solid = false;
  e->neigung = 1;
  const double dicke = schalendicke(e->property);
  schalenachse_bestimmen(e);
  Vektor normalen[8];
  eigene_normalen_bestimmen(*e, normalen);
  for (int k = 0; k < e->anzahl; ++k) {
    // Comes back on the side of the element's own normal, even if neighbours are numbered the
    // other way round.
    const Vektor direktor = schalennormale(e->knoten[k + 1], normalen[k]);
    double u[6];
    for (int i = 0; i < 6; ++i) u[i] = aufbau_weg(e->knoten[k + 1], i);
    // One nonzero component at any node ends the rest; while it lasts, dehnung_bestimmen returns
    // zero strains without summing.
    e->in_ruhe = e->in_ruhe && std::ranges::all_of(u, [](double x) { return x == 0; });
    lage_schreiben(direktor, e->anzahl + k, e->ruhe);
    lage_schreiben(vektor(u), k, e->weg);
    lage_schreiben(direktorweg(direktor, vektor(u + 3), endlich, e->drehung[k]), e->anzahl + k, e->weg);
    e->dicke[k] = dicke;
    e->temperatur[0][k] = e->temperatur[1][k] = aufbau_mit_temperatur() ? *knotentemperatur(e->knoten[k + 1]) : 0;
  }
  schubminderung_bestimmen(e);
}

}  // namespace korvex
