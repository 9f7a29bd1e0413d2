#include "elements/schale_solid.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "elements/aufbauart.h"
#include "elements/elementfehler.h"
#include "elements/schale_ergebnisse.h"
#include "elements/volumen_material.h"
#include "model/arbeitsfelder.h"
#include "model/element.h"
#include "model/knoten.h"
#include "model/topologie.h"

namespace korvex {

namespace {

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
  e->endlich = aufbau_mit_grossen_wegen();
  e->in_ruhe = false;
  e->solid = true;
  const Vektor ursprung = knotenort(e->knoten[1]);
  Vektor dicken{};
  for (int k = 0; k < e->anzahl; ++k) {
    const int paar[] = {e->knoten[1 + k], e->knoten[1 + e->anzahl + k]};
    const Vektor unten = knotenort(paar[0]) - ursprung, oben = knotenort(paar[1]) - ursprung;
    const Vektor weg_unten = vektor(knotenberechnungsgroessen(paar[0])), weg_oben = vektor(knotenberechnungsgroessen(paar[1]));
    lage_schreiben(0.5 * (unten + oben), k, e->ruhe);
    lage_schreiben(0.5 * (weg_unten + weg_oben), k, e->weg);
    direktor_bestimmen(oben - unten, weg_oben - weg_unten, k, e);
    dicken = dicken + (oben - unten);
    for (int seite = 0; seite < 2; ++seite)
      e->temperatur[seite][k] = aufbau_mit_temperatur() ? *knotentemperatur(paar[seite]) : 0;
  }
  // Of all pairs together: those of a bent sheet lean to both sides of a flat element, but not from the sheet.
  e->neigung = punktprodukt(normiert(flaechennormale(*e, schalen_punkttabelle(e->anzahl, 1), 0)), normiert(dicken));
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

// As stiff as along the surface. Of a node's share of the element, the same for all; 0 where it is degenerate. Beside a single
// row of such nodes only as much of the sheet is pressed as it is thick, however long its elements are.
template <int N>
double dickensteifigkeit(const Schalenelement& e, bool alle) {
  Schalenpunkt mitte;
  Schalenschnitt schnitt;
  const Schalenansatz& ansatz = schalenansatz(N, 1);
  if (!schalenpunkt_bestimmen<N>(e, ansatz, 0, &mitte)) return 0;
  const Schnittort ort = schnittort_bestimmen(e, mitte);
  if (!schnitt_bestimmen(ort, &schnitt)) return 0;
  const double modul = (schnitt.steifigkeit[0][0] + schnitt.steifigkeit[1][1]) / 2 / ort.dicke;
  const double gedrueckt = alle ? 1 : std::min(1., ort.dicke / std::sqrt(mitte.flaeche));
  return modul * steifigkeitsanteil(e, ansatz.punkte->xi[0]) * gedrueckt * mitte.flaeche / N / ort.dicke;
}

// A bar between the two nodes of each such pair.
template <int N>
void gelagerte_dicken_eintragen(const Schalenelement& e, double* K, double* f) {
  constexpr int n = 6 * N;
  std::array<bool, N> gelagert;
  for (int k = 0; k < N; ++k) gelagert[k] = laufzustand.gelagerte_dicken.contains({e.knoten[1 + k], e.knoten[1 + N + k]});
  if (std::ranges::count(gelagert, true) == 0) return;
  const double steifigkeit = dickensteifigkeit<N>(e, std::ranges::count(gelagert, false) == 0);
  for (int k = 0; k < N; ++k) {
    if (!gelagert[k]) continue;
    const int unten = e.knoten[1 + k], oben = e.knoten[1 + N + k];
    const Vektor ruhe = knotenort(oben) - knotenort(unten);
    const Vektor weg = vektor(knotenberechnungsgroessen(oben)) - vektor(knotenberechnungsgroessen(unten));
    const Vektor jetzt = e.endlich ? ruhe + weg : ruhe, richtung = normiert(jetzt);
    // A difference of lengths would lose the last digits.
    const double dehnung = punktprodukt(ruhe + jetzt, weg) / (laenge(ruhe) + laenge(jetzt));
    double ableitung[n] = {};
    for (int i = 0; i < 3; ++i)
      ableitung[3 * (N + k) + i] = punktprodukt(richtung, modellachsen[i]), ableitung[3 * k + i] = -ableitung[3 * (N + k) + i];
    for (int i = 0; i < n; ++i) {
      f[i] -= steifigkeit * dehnung * ableitung[i];
      for (int j = 0; j < n; ++j) K[n * i + j] += steifigkeit * ableitung[i] * ableitung[j];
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

// The frame of a point as it has turned with the surface: its tangents without their stretch.
void mitdrehen(const Schalenelement& e, Schalenpunkt* p) {
  Vektor x{}, y{};
  for (int k = 0; k < e.anzahl; ++k) {
    const Vektor ort = schalenort(e, k) + Vektor{e.weg[0][k], e.weg[1][k], e.weg[2][k]};
    x = x + p->dn[k][0] * ort;
    y = y + p->dn[k][1] * ort;
  }
  const double a = punktprodukt(x, x), b = punktprodukt(x, y), c = punktprodukt(y, y);
  const double flaeche = std::sqrt(a * c - b * b), f = 1 / (flaeche * std::sqrt(a + c + 2 * flaeche));
  p->e1 = f * ((c + flaeche) * x - b * y);
  p->e2 = f * ((a + flaeche) * y - b * x);
  p->normale = kreuzprodukt(p->e1, p->e2);
}

// Six components in global axes of the five in the frame of a point. f: 2 for strains, which carry engineering shear.
void in_globale_achsen(const Schalenpunkt& p, const double* fuenf, int f, float* werte) {
  const Achsenmatrix achsen = {{p.e1.x, p.e1.y, p.e1.z}, {p.e2.x, p.e2.y, p.e2.z}, {p.normale.x, p.normale.y, p.normale.z}};
  double w[6] = {};
  for (int r = 0; r < 5; ++r) w[plastische_stelle<5>(r)] = fuenf[r] / (r < 2 ? 1 : f);
  spannung_drehen(achsen, w);
  for (int r = 0; r < 6; ++r) werte[r] = static_cast<float>((r < 3 ? 1 : f) * w[r]);
}

}  // namespace

bool dicke_ist_gelagert(const std::vector<Halteachsen>& gelagert, int unten, int oben) {
  const Vektor dicke = knotenort(oben) - knotenort(unten);
  return ist_schon_gehalten(gelagert[unten], dicke) && ist_schon_gehalten(gelagert[oben], dicke);
}

void gelagerte_dicken_bestimmen() {
  auto& dicken = laufzustand.gelagerte_dicken;
  dicken.clear();
  if (!ersten_suchen(element_anzahl(), ist_solid_als_schale)) return;
  const std::vector<Halteachsen> gelagert = gehaltene_achsen(HAELT_WEGE);
  for (int e = 1; e <= element_anzahl(); ++e) {
    const int *knoten = elementknoten_lesen(e) + 1, paare = knoten[-1] / 2;
    for (int k = 0; k < paare && ist_solid_als_schale(e); ++k)
      if (dicke_ist_gelagert(gelagert, knoten[k], knoten[k + paare])) dicken.insert({knoten[k], knoten[k + paare]});
  }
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
    gelagerte_dicken_eintragen<N>(e, matrix, vektor);
  });
}

void solid_als_schale_elementergebnisse(int art, int nummer, int element, float* werte, int anzahl) {
  const Plastizitaetsfeld feld = plastizitaetsfeld_bestimmen(element);
  Schalenelement e;
  solid_in_lokale_koordinaten_transformieren(element, &e);
  Schalenauswertung a = {e, feld, modenweg_bestimmen(e, feld)};
  for (const int ende = nummer + anzahl; nummer < ende; ++nummer, werte += 12) {
    Schalenpunkt p;
    Flaechenwerte w;
    const int seite = art == 1 ? 0 : nummer > e.anzahl ? 1 : -1;
    flaechenwerte_bestimmen(a, {art, (nummer - 1) % e.anzahl + 1, 0, seite}, &p, &w);
    // The transverse shear stress is a parabola: nothing on the faces, half as much again as its mean in the middle.
    for (int r = 3; r < 5; ++r) w.spannung[r] *= seite ? 0 : 1.5;
    in_globale_achsen(p, w.dehnung, 2, werte + 6);
    if (e.endlich) mitdrehen(e, &p);
    in_globale_achsen(p, w.spannung, 1, werte);
  }
}

}  // namespace korvex
