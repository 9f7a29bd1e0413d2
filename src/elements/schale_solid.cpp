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
#include "model/topologie.h"

namespace korvex {

namespace {

// Axis 1 of the material, global x without a coordinate system.
Vektor faserrichtung(int property) {
  const int system = propertykoordinatensystem_lesen(property);
  if (!system || elastizitaet_bestimmen(propertymaterial_lesen(property)) == LAMINA) return {1, 0, 0};
  const float* achsen = koordinatensystemachsen_lesen(system);
  return vektor(achsen) - vektor(achsen + 6);
}

// The director of a pair is the direction from one node to the other. Its length does not count: couplings keep the distance
// of the nodes only as long as they turn little. For small displacements that length is the one at rest.
void direktor_bestimmen(const Vektor& ruhe, const Vektor& weg, int k, Schalenelement* e) {
  const Vektor jetzt = ruhe + weg;
  const double dicke = laenge(ruhe), abstand = e->endlich ? laenge(jetzt) : dicke;
  const Vektor direktor = 1 / abstand * jetzt;
  const double d[] = {direktor.x, direktor.y, direktor.z};
  for (int a = 0; a < 3; ++a)
    for (int c = 0; c < 3; ++c) e->drehung[k][a][c] = ((a == c) - (e->endlich ? d[a] * d[c] : 0)) / abstand;
  lage_schreiben(1 / dicke * ruhe, e->anzahl + k, e->ruhe);
  lage_schreiben(e->endlich ? direktor - 1 / dicke * ruhe : 1 / dicke * weg, e->anzahl + k, e->weg);
  e->dicke[k] = dicke;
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
    lage_schreiben(0.5 * (unten + oben), k, e->ruhe);
    lage_schreiben(0.5 * (weg_unten + weg_oben), k, e->weg);
    direktor_bestimmen(oben - unten, weg_oben - weg_unten, k, e);
    for (int seite = 0; seite < 2; ++seite) e->temperatur[seite][k] = temperatur_definiert() ? *knotentemperatur(paar[seite]) : 0;
  }
  schalenachse_bestimmen(e);
  schubminderung_bestimmen(e);
}

// A director that turns moves on a sphere, so the force on it resists or helps further turns: second derivatives of the
// product of `kraft` with the unit vector along the way between the pair.
template <int N>
void grosse_drehungen_eintragen(const Schalenelement& e, const Schalensystem<N>& s, double* K) {
  constexpr int n = 6 * N;
  for (int k = 0; k < N; ++k) {
    double d[3], kraft[3], laengs = 0, kehrwert = 0, *block = K + (n + 1) * (6 * k + 3);
    for (int a = 0; a < 3; ++a) {
      d[a] = e.ruhe[a][N + k] + e.weg[a][N + k];
      kraft[a] = -s.f[s.direktor(a, k)];
      laengs += d[a] * kraft[a];
      kehrwert += e.drehung[k][a][a] / 2;  // of the distance in the pair
    }
    for (int i = 0; i < 3; ++i)
      for (int j = 0; j < 3; ++j)
        block[n * i + j] -= kehrwert * kehrwert * (kraft[i] * d[j] + d[i] * kraft[j] + laengs * ((i == j) - 3 * d[i] * d[j]));
  }
}

// From the mid-surface and the ways between the pairs to the nodes of the pairs, which have half and one share in them.
template <int N>
void auf_paare_umrechnen(const double* flaeche, const double* kraft, double* K, double* f) {
  constexpr int n = 6 * N;
  for (int i = 0; i < n; ++i) {
    const int x = 6 * (i / 3 % N) + i % 3, vorzeichen = i / 3 < N ? -1 : 1;
    f[i] = kraft[x] / 2 + vorzeichen * kraft[x + 3];
    for (int j = 0; j < n; ++j) {
      const int y = 6 * (j / 3 % N) + j % 3, seite = j / 3 < N ? -1 : 1;
      const double *oben = flaeche + n * x + y, *unten = oben + 3 * n;
      K[n * i + j] = (oben[0] / 2 + seite * oben[3]) / 2 + vorzeichen * (unten[0] / 2 + seite * unten[3]);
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
  return (typ == E_KEIL6 || typ == E_HEXAEDER8 || typ == E_HEXAEDER8_REDUZIERT) &&
         propertyphysik_lesen(elementproperty_lesen(element)) & PHYSIK_ALS_SCHALE;
}

void solid_als_schale_steifigkeit(int element, double* matrix, double* vektor) {
  Schalenelement e;
  solid_in_lokale_koordinaten_transformieren(element, &e);
  std::fill_n(matrix, 36 * e.anzahl * e.anzahl, 0.);
  std::fill_n(vektor, 6 * e.anzahl, 0.);
  if (!paare_zeigen_nach_oben(e)) return elementfehler(element, element_entartet);
  mit_schalenknoten(e.anzahl, [&]<int N>() {
    Schalensystem<N> s;
    if (!schalensystem_bestimmen(e, schalenpunkte(e.typ, N), plastizitaetsfeld_bestimmen(element), &s)) return;
    double K[36 * N * N], f[6 * N] = {};
    auf_freiheitsgrade_umrechnen(e, s, K);
    kraefte_umrechnen(e, s, f);
    if (e.endlich) grosse_drehungen_eintragen(e, s, K);
    auf_paare_umrechnen<N>(K, f, matrix, vektor);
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
