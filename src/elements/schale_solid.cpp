#include "elements/schale_solid.h"

#include "elements/materialwerte.h"
#include "elements/schale_ergebnisse.h"
#include "elements/strukturelement.h"
#include "elements/volumen_material.h"
#include "model/arbeitsfelder.h"
#include "model/einstellungen.h"
#include "model/element.h"
#include "model/knoten.h"
#include "model/koordinatensystem.h"

namespace korvex {

namespace {

// Axis 1 of the material, global x without a coordinate system.
Vektor faserrichtung(int property) {
  const int system = propertykoordinatensystem_lesen(property);
  if (!system || elastizitaet_bestimmen(propertymaterial_lesen(property)) == LAMINA) return {1, 0, 0};
  const float* achsen = koordinatensystemachsen_lesen(system);
  return vektor(achsen) - vektor(achsen + 6);
}

// Each pair of nodes becomes a node of the mid-surface and its director.
void solid_in_lokale_koordinaten_transformieren(int element, Schalenelement* e) {
  e->element = element;
  e->typ = std::abs(elementtyp_lesen(element));
  e->property = elementproperty_lesen(element);
  e->knoten = elementknoten_lesen(element);
  e->anzahl = e->knoten[0] / 2;
  e->endlich = geometrisch_nichtlinear() != 0;
  e->in_ruhe = false;
  e->solid = true;
  e->faser = faserrichtung(e->property);
  const Vektor ursprung = vektor(knotenkoordinaten(e->knoten[1]));
  for (int k = 0; k < e->anzahl; ++k) {
    const int paar[] = {e->knoten[1 + k], e->knoten[1 + e->anzahl + k]};
    const Vektor unten = vektor(knotenkoordinaten(paar[0])) - ursprung, oben = vektor(knotenkoordinaten(paar[1])) - ursprung;
    const Vektor weg_unten = vektor(knotenberechnungsgroessen(paar[0])), weg_oben = vektor(knotenberechnungsgroessen(paar[1]));
    const double dicke = laenge(oben - unten);
    lage_schreiben(0.5 * (unten + oben), k, e->ruhe);
    lage_schreiben(1 / dicke * (oben - unten), e->anzahl + k, e->ruhe);
    lage_schreiben(0.5 * (weg_unten + weg_oben), k, e->weg);
    lage_schreiben(1 / dicke * (weg_oben - weg_unten), e->anzahl + k, e->weg);
    e->dicke[k] = dicke;
    for (int seite = 0; seite < 2; ++seite) e->temperatur[seite][k] = temperatur_definiert() ? *knotentemperatur(paar[seite]) : 0;
  }
  schalenachse_bestimmen(e);
  schubminderung_bestimmen(e);
}

// K := T' K T and f := T' f, T giving the mid-surface and the directors from the pairs.
template <int N>
void auf_paare_umrechnen(const Schalenelement& e, const Schalensystem<N>& s, double* K, double* f) {
  constexpr int n = 6 * N;
  for (int i = 0; i < n; ++i) {
    const auto anteil = [&](int knoten) { return (knoten < N ? -1 : 1) / e.dicke[knoten % N]; };  // in the director
    const int x = s.ort(i % 3, i / 3 % N), d = s.direktor(i % 3, i / 3 % N);
    f[i] = s.f[x] / 2 + anteil(i / 3) * s.f[d];
    for (int j = 0; j < n; ++j) {
      const int y = s.ort(j % 3, j / 3 % N), h = s.direktor(j % 3, j / 3 % N);
      K[n * i + j] = (s.K[x][y] / 2 + anteil(j / 3) * s.K[x][h]) / 2 +
                     anteil(i / 3) * (s.K[d][y] / 2 + anteil(j / 3) * s.K[d][h]);
    }
  }
}

bool paare_zeigen_nach_oben(const Schalenelement& e) {
  Vektor normalen[8];
  eigene_normalen_bestimmen(e, normalen);
  for (int k = 0; k < e.anzahl; ++k)
    if (!(punktprodukt(schalendirektor(e, k), normalen[k]) > 0)) return false;
  return true;
}

}  // namespace

bool ist_solid_als_schale(int element) {
  const int typ = std::abs(elementtyp_lesen(element));
  return (typ == 109 || typ == 112 || typ == 212) && propertyphysik_lesen(elementproperty_lesen(element)) & PHYSIK_ALS_SCHALE;
}

void solid_als_schale_steifigkeit(int element, double* matrix, double* vektor) {
  Schalenelement e;
  solid_in_lokale_koordinaten_transformieren(element, &e);
  std::fill_n(matrix, 36 * e.anzahl * e.anzahl, 0.);
  std::fill_n(vektor, 6 * e.anzahl, 0.);
  if (!paare_zeigen_nach_oben(e)) return elementfehler(element, element_entartet);
  mit_schalenknoten(e.anzahl, [&]<int N>() {
    Schalensystem<N> s;
    if (schalensystem_bestimmen(e, schalenpunkte(e.typ, N), plastizitaetsfeld_bestimmen(element), &s))
      auf_paare_umrechnen(e, s, matrix, vektor);
  });
}

void solid_als_schale_elementergebnisse(int art, int nummer, int element, float* werte) {
  Schalenelement e;
  Schalenpunkt p;
  Flaechenwerte w;
  solid_in_lokale_koordinaten_transformieren(element, &e);
  const int seite = art == 1 ? 0 : nummer > e.anzahl ? 1 : -1;
  flaechenwerte_bestimmen(e, plastizitaetsfeld_bestimmen(element), {art, (nummer - 1) % e.anzahl + 1, 0, seite}, &p, &w);
  // The transverse shear stress is a parabola: nothing on the faces, half as much again as its mean in the middle.
  for (int r = 3; r < 5; ++r) w.spannung[r] *= seite ? 0 : 1.5;

  double achsen[3][3];  // component, axis
  int c = 0;
  for (const Vektor& a : {p.e1, p.e2, p.normale}) achsen[0][c] = a.x, achsen[1][c] = a.y, achsen[2][c++] = a.z;
  constexpr int stellen[5][2] = {{0, 0}, {1, 1}, {0, 1}, {0, 2}, {1, 2}};  // axes of xx, yy, xy, xz, yz
  for (int r = 0; r < 6; ++r) {
    const double *x = achsen[voigt[r][0]], *y = achsen[voigt[r][1]];
    double spannung = 0, dehnung = 0;
    for (int q = 0; q < 5; ++q) {
      const auto [a, b] = stellen[q];
      const double anteil = a == b ? x[a] * y[a] : x[a] * y[b] + x[b] * y[a];
      spannung += anteil * w.spannung[q];
      dehnung += anteil * w.dehnung[q] * (r < 3 ? 1 : 2) / (q < 2 ? 1 : 2);  // engineering shear
    }
    werte[r] = static_cast<float>(spannung);
    werte[6 + r] = static_cast<float>(dehnung);
  }
}

}  // namespace korvex
