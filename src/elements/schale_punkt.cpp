#include "elements/schale_punkt.h"

#include <cstdlib>

#include "elements/schale_drehung.h"
#include "elements/schale_normalen.h"
#include "model/arbeitsfelder.h"
#include "model/einstellungen.h"
#include "model/element.h"
#include "model/knoten.h"
#include "model/matrizen.h"
#include <cmath>

namespace korvex {

namespace {

// Normal of the surface at a point of the table; its length is that of the determinant.
Vektor flaechennormale(const Schalenelement& e, const Punkttabelle& t, int punkt) {
  Vektor g1{}, g2{};
  for (int k = 0; k < e.anzahl; ++k) {
    g1 = g1 + t.dn[punkt][k][0] * schalenort(e, k);
    g2 = g2 + t.dn[punkt][k][1] * schalenort(e, k);
  }
  return kreuzprodukt(g1, g2);
}

void eintragen(const Vektor& v, int stelle, double (&lage)[3][16]) {
  lage[0][stelle] = v.x;
  lage[1][stelle] = v.y;
  lage[2][stelle] = v.z;
}

// The edges of a triangle with six nodes count as straight, since it would lock when it is curved and thin. Its mid-side
// nodes then lead the surface from where they are, by their directors.
void kanten_begradigen(Schalenelement* e) {
  const Vektor ecke = schalenort(*e, 0), normale = kreuzprodukt(schalenort(*e, 1) - ecke, schalenort(*e, 2) - ecke);
  for (int k = 3; k < 6; ++k) {
    e->hoehe[k] = punktprodukt(schalenort(*e, k) - ecke, normale) / punktprodukt(schalendirektor(*e, k), normale);
    for (int c = 0; c < 3; ++c) {
      e->ruhe[c][k] -= e->hoehe[k] * e->ruhe[c][6 + k];
      e->weg[c][k] -= e->hoehe[k] * e->weg[c][6 + k];
    }
  }
}

}  // namespace

const Mitc6& mitc6() {
  static const Mitc6 m = [] { Mitc6 m{}; const double g1 = schubstelle_vorn, g2 = schubstelle_hinten, h = 1 / std::sqrt(3.);
    const double o[9][2] = {{g1,0},{g2,0},{g1,h},{0,g1},{0,g2},{h,g1},{g2,g1},{g1,g2},{g1,g1}};
    for (int i = 0; i < 9; ++i) for (int k = 0; k < 6; ++k) { double n, r, s, z; lokale_formfunktionen(2, 6, k, o[i][0], o[i][1], 0, &n, &r, &s, &z); m.dn[i][k] = i < 3 ? r : i < 6 ? s : s - r; }
    for (int k = 0; k < 6; ++k) { double z; lokale_formfunktionen(2, 6, k, 1/3., 1/3., 0, &m.zn[k], &m.zr[k], &m.zs[k], &z); }
    const double t[8][4] = {{g1,0,1,0},{g2,0,1,0},{1-g1,g1,-1,1},{1-g2,g2,-1,1},{0,g1,0,1},{0,g2,0,1},{1/3.,1/3.,1,0},{1/3.,1/3.,0,1}};
    for (int i = 0; i < 8; ++i) { const double x = t[i][0], y = t[i][1], a = t[i][2], b = t[i][3]; const double p[2][8] = {{1,x,y,0,0,0,y*x,y*y},{0,0,0,1,x,y,-x*x,-x*y}}; for (int q = 0; q < 8; ++q) m.inv[8*i+q] = a*p[0][q]+b*p[1][q]; }
    double_matrix_invertieren(8, m.inv);
    return m; }();
  return m;
}
void schalenknoten_lesen(int element, Schalenelement* e) {
  e->element = element;
  e->typ = std::abs(elementtyp_lesen(element));
  e->property = elementproperty_lesen(element);
  e->knoten = elementknoten_lesen(element);
  e->anzahl = e->knoten[0];
  const Vektor ursprung = vektor(knotenkoordinaten(e->knoten[1]));  // small coordinates keep small strains exact
  for (int k = 0; k < e->anzahl; ++k) eintragen(vektor(knotenkoordinaten(e->knoten[k + 1])) - ursprung, k, e->ruhe);
}

void eigene_normalen_bestimmen(const Schalenelement& e, Vektor* normalen) {
  const Punkttabelle& knoten = schalen_punkttabelle(e.anzahl, an_den_knoten);
  const Vektor mitte = flaechennormale(e, schalen_punkttabelle(e.anzahl, 1), 0);
  for (int k = 0; k < e.anzahl; ++k) {
    const Vektor n = e.anzahl == 3 ? mitte : flaechennormale(e, knoten, k);
    // Where two nodes of an element coincide there is no tangent plane.
    const Vektor& gueltig = punktprodukt(n, mitte) > 1e-3 * punktprodukt(mitte, mitte) ? n : mitte;
    normalen[k] = 1 / laenge(gueltig) * gueltig;
  }
}

void schalenelement_lesen(int element, bool endlich, Schalenelement* e) {
  schalenknoten_lesen(element, e);
  e->endlich = endlich;
  const Vektor mitte = flaechennormale(*e, schalen_punkttabelle(e->anzahl, 1), 0);
  e->achse = flaechenachse(1 / laenge(mitte) * mitte);
  Vektor normalen[8];
  eigene_normalen_bestimmen(*e, normalen);
  for (int k = 0; k < e->anzahl; ++k) {
    const Vektor direktor = schalennormale(e->knoten[k + 1], normalen[k]);
    const float* u = knotenberechnungsgroessen(e->knoten[k + 1]);
    eintragen(direktor, e->anzahl + k, e->ruhe);
    eintragen(vektor(u), k, e->weg);
    eintragen(direktorweg(direktor, vektor(u + 3), endlich, e->drehung[k]), e->anzahl + k, e->weg);
    e->hoehe[k] = e->dicke[k] = 0;
    e->temperatur[0][k] = e->temperatur[1][k] = temperatur_definiert() ? *knotentemperatur(e->knoten[k + 1]) : 0;
  }
  if (e->anzahl == 6 && getenv("FLACH")) kanten_begradigen(e);
}

}  // namespace korvex
