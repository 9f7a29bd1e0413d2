#include "elements/volumen.h"

#include <algorithm>
#include <array>
#include <span>

#include "elements/aufbauart.h"
#include "elements/materialwerte.h"
#include "elements/plastizitaet.h"
#include "elements/punktanteile.h"
#include "elements/volumen_material.h"
#include "elements/volumen_punkt.h"
#include "elements/volumen_stabilisierung.h"
#include "model/einstellungen.h"
#include "model/matrizen.h"
#include "model/topologie.h"

namespace korvex {

namespace {

// Four points give a tetrahedron with ten nodes four patterns of motion that have a mass. The others would be thrown off by
// the first load of a run over time.
int massenpunkte(int typ) { return typ == E_TETRAEDER10 ? 14 : elementgestalt(typ).punkte; }

}  // namespace

void solid_masse(int element, double* matrix) {
  Volumenelement e;
  volumenelement_lesen(element, &e);
  const Punkttabelle& t = solid_punkttabelle(e.anzahl, massenpunkte(e.typ));
  double m[20][20] = {};  // the same in each direction
  for (int p = 0; p < t.punkte; ++p) {
    double dn[20][3], dichte, volumen = 0;
    mit_knotenzahl(e.anzahl, [&]<int N>() { volumen = globale_ableitungen<N>(e, t, p, dn); });
    strukturdichte(e.material, punkttemperatur(e, t, p), &dichte);
    for (int i = 0; i < e.anzahl; ++i)
      for (int j = 0; j < e.anzahl; ++j) m[i][j] += dichte * volumen * t.n[p][i] * t.n[p][j];
  }
  const int n = 3 * e.anzahl;
  std::fill_n(matrix, n * n, 0.);
  for (int r = 0; r < n; ++r)
    for (int j = 0; j < e.anzahl; ++j) matrix[n * r + 3 * j + r % 3] = m[r / 3][j];
}

namespace {

constexpr int ergebniswerte = 12;

// At a point: the stress, which belongs to the Green-Lagrange strain where strains are finite, and its derivative. Nothing
// yields any further here.
struct Spannungspunkt {
  bool endlich;
  double F[9], dehnung[6], spannung[6], D[36];  // F: the unit matrix for small strains
};

void spannung_summieren(const double* D, const double* dehnung, double* spannung) {
  for (int i = 0; i < 6; ++i)
    for (int j = 0; j < 6; ++j) spannung[i] += D[6 * i + j] * dehnung[j];
}

void spannungspunkt_bestimmen(const Volumenelement& e, const Punkttabelle& t, int punkt, const double (*dn)[3],
                              const Plastizitaetspunkt& stand, Spannungspunkt* z) {
  const double temperatur = punkttemperatur(e, t, punkt), *ort = t.xi[punkt];
  double H[9];
  verschiebungsgradient(e, dn, H);
  z->endlich = aufbau_mit_grossen_wegen() || (hyperelastisch(e.material) && !kleine_bewegung());
  for (int i = 0; i < 9; ++i) z->F[i] = (i % 4 == 0) + (z->endlich ? H[i] : 0);
  if (hyperelastisch(e.material)) {
    neohooke_spannung(e.material, e.koordinatensystem, temperatur, z->F, z->spannung, z->D);
    if (z->endlich) return;
    Soliddehnung d;
    solid_dehnungen(e, temperatur, H, &d);
    return spannung_summieren(z->D, d.dehnung, z->spannung);
  }
  solid_materialmatrix(e.material, e.koordinatensystem, temperatur, z->D);
  if (topologie_optimierung()) materialmatrix_bei_topologie_optimierung(3, e.element, e.knoten, ort[0], ort[1], ort[2], z->D);
  Soliddehnung d;
  solid_dehnungen(e, temperatur, H, &d);
  for (int i = 0; i < 6 && stand.jetzt; ++i) d.mechanisch[i] -= stand.jetzt[1 + i];
  std::copy_n(d.dehnung, 6, z->dehnung);
  std::fill_n(z->spannung, 6, 0.);
  spannung_summieren(z->D, d.mechanisch, z->spannung);
  if (d.logarithmisch) auf_green_lagrange_umrechnen(d.log, z->spannung, z->D);
}

// True stresses and the strains; rubber shows the first entries of F in their place.
void ergebniswerte_schreiben(const Volumenelement& e, Spannungspunkt& z, double* werte) {
  if (z.endlich) cauchyspannung_bestimmen(z.F, z.spannung);
  std::copy_n(z.spannung, 6, werte);
  std::copy_n(hyperelastisch(e.material) ? z.F : z.dehnung, 6, werte + 6);
}

// F at a point from that of the one point and the gradient H by which it differs. The square keeps a turn from stretching.
void gradient_anfuegen(const double* F, const double* H, double* ziel) {
  double zurueck[9], G[3][3];
  std::copy_n(F, 9, zurueck);
  double_matrix_invertieren(3, zurueck);
  for (int i = 0; i < 3; ++i)
    for (int j = 0; j < 3; ++j) {
      G[i][j] = H[3 * i + j];
      for (int k = 0; k < 3; ++k) G[i][j] += (H[3 * i + k] - H[3 * k + i]) * (H[3 * k + j] - H[3 * j + k]) / 8;
    }
  for (int i = 0; i < 3; ++i)
    for (int j = 0; j < 3; ++j) {
      ziel[3 * i + j] = F[3 * i + j];
      for (int k = 0; k < 3; ++k) ziel[3 * i + j] += zurueck[3 * k + i] * G[k][j];
    }
}

// Type E_HEXAEDER8_REDUZIERT at its eight points: what the one point has, and what the hourglass motions add to it.
void reduziertes_element_auswerten(const Volumenelement& e, double (*werte)[ergebniswerte]) {
  const Punkttabelle& mitte = solid_punkttabelle(8, 1);
  const Plastizitaetsfeld feld = plastizitaetsfeld_bestimmen(e.element);
  double dn[8][3], waermedehnung[8][6], mittlere_waerme[6];
  Spannungspunkt m;
  mittlere_ableitungen(e, dn);
  spannungspunkt_bestimmen(e, mitte, 0, dn, feld.punkt(0), &m);

  const bool waerme = waermeunterschiede_bestimmen(e, waermedehnung);
  solid_temperaturdehnung(e.material, e.koordinatensystem, punkttemperatur(e, mitte, 0), mittlere_waerme);
  Sanduhrdehnung punkte[8];
  sanduhrdehnungen_bestimmen(e.x, m.D, waerme ? waermedehnung : nullptr, {dn, m.F, e.u, m.endlich}, feld, punkte);
  for (int p = 0; p < 8; ++p) {
    Spannungspunkt z = m;
    const double* H = punkte[p].gradient;
    for (int r = 0; r < 6; ++r) {
      const auto [i, j] = voigt[r];
      z.dehnung[r] += i == j ? H[4 * i] : H[3 * i + j] + H[3 * j + i];
      if (waerme) punkte[p].elastisch[r] -= waermedehnung[p][r] - mittlere_waerme[r];
    }
    spannung_summieren(m.D, punkte[p].elastisch, z.spannung);
    if (m.endlich) gradient_anfuegen(m.F, H, z.F);
    ergebniswerte_schreiben(e, z, werte[p]);
  }
}

// How the place goes along with each of its natural coordinates.
template <int N>
std::array<Vektor, 3> ortswege(const Volumenelement& e, const Punkttabelle& t, int punkt) {
  std::array<Vektor, 3> j = {};
  for (int k = 0; k < N; ++k)
    for (int a = 0; a < 3; ++a) j[a] = j[a] + t.dn[punkt][k][a] * vektor(e.x[k]);
  return j;
}

// A measure at the place beside its mean over the points.
template <int N, class F>
double neben_den_punkten(const Volumenelement& e, const Punkttabelle& t, int ort, F&& mass) {
  const Punkttabelle& punkte = solid_punkttabelle(N, elementgestalt(e.typ).ecken);
  double mittel = 0;
  for (int p = 0; p < punkte.punkte; ++p) mittel += mass(ortswege<N>(e, punkte, p)) / punkte.punkte;
  return mass(ortswege<N>(e, t, ort)) / mittel;
}

// Where two bent edges meet in the middle of an arc, or all corners of a tetrahedron lie on a hole, the element is pressed flat:
//
//      ___o___       Its determinant is next to nothing at o, and the derivatives are divided by it:
//     /   x   |      a small error in a way becomes any strain. The integration points (x) are sound.
//    |  x   x |
//
// The measure is the determinant beside its mean. From `offen` on the place has derivatives of its own, below `flach` they are
// those of the points, and between both count by their share. An element that gets narrow, as around a small bore, is sound at
// its narrow end and has its peak there: its width is taken out of the measure, but for what is below `spitz`, where errors grow,
// too.
template <int N>
void ableitungen_am_ort(const Volumenelement& e, const Punkttabelle& t, int ort, std::span<const double> anteile,
                        double (*dn)[3]) {
  constexpr double flach = 0.2, offen = 0.4, spitz = 0.2;
  double weite = neben_den_punkten<N>(e, t, ort, [](const auto& j) { return spatprodukt(j[0], j[1], j[2]); });
  if (weite < offen && N != 10) {
    Volumenelement gerade = e;
    kanten_begradigen(&gerade);
    const double breite =
        neben_den_punkten<N>(gerade, t, ort, [](const auto& j) { return laenge(j[0]) * laenge(j[1]) * laenge(j[2]); });
    weite /= std::clamp(breite, spitz, 1.);
  }
  const double eigene = std::clamp((weite - flach) / (offen - flach), 0., 1.);
  if (eigene > 0) globale_ableitungen<N>(e, t, ort, dn);
  if (eigene == 1) return;

  for (int k = 0; k < N; ++k)
    for (int b = 0; b < 3; ++b) dn[k][b] = eigene > 0 ? eigene * dn[k][b] : 0;
  const Punkttabelle& punkte = solid_punkttabelle(N, static_cast<int>(anteile.size()));
  for (int p = 0; p < punkte.punkte; ++p) {
    double am_punkt[N][3];
    globale_ableitungen<N>(e, punkte, p, am_punkt);
    for (int k = 0; k < N; ++k)
      for (int b = 0; b < 3; ++b) dn[k][b] += (1 - eigene) * anteile[p] * am_punkt[k][b];
  }
}

// anteile: of the integration points in its derivatives; none where it is one itself, or no edge can bend.
void ort_auswerten(const Volumenelement& e, const Punkttabelle& t, int ort, std::span<const double> anteile,
                   const Plastizitaetspunkt& stand, double* werte) {
  double dn[20][3];
  Spannungspunkt z;
  if (e.typ == E_HEXAEDER8_REDUZIERT)
    mittlere_ableitungen(e, dn);
  else
    mit_knotenzahl(e.anzahl, [&]<int N>() {
      if (anteile.empty())
        globale_ableitungen<N>(e, t, ort, dn);
      else
        ableitungen_am_ort<N>(e, t, ort, anteile, dn);
    });
  spannungspunkt_bestimmen(e, t, ort, dn, stand, &z);
  ergebniswerte_schreiben(e, z, werte);
}

void punkte_auswerten(const Volumenelement& e, int anzahl, double (*werte)[ergebniswerte]) {
  if (e.typ == E_HEXAEDER8_REDUZIERT && anzahl > 1) return reduziertes_element_auswerten(e, werte);
  const Punkttabelle& t = solid_punkttabelle(e.anzahl, anzahl);
  const Plastizitaetsfeld feld = plastizitaetsfeld_bestimmen(e.element);
  for (int p = 0; p < anzahl; ++p) ort_auswerten(e, t, p, {}, feld.punkt(p), werte[p]);
}

}  // namespace

void solid_elementergebnisse(int art, int nummer, int element, float* ziel, int anzahl) {
  Volumenelement e;
  volumenelement_lesen(element, &e);
  const Punkttabelle& orte = solid_punkttabelle(e.anzahl, art == 1 ? 1 : art == 2 ? an_den_knoten : elementgestalt(e.typ).punkte);
  double punktwerte[27][ergebniswerte];
  bool ausgewertet = false;
  for (const int ende = nummer + anzahl; nummer < ende; ++nummer, ziel += ergebniswerte) {
    const std::span<const double> anteile = punktanteile(element, art, nummer, 0);
    double werte[ergebniswerte] = {};
    if (anteile.empty()) {
      const bool kann_flach_sein = art != 3 && hat_kantenmitten(e.typ);
      ort_auswerten(e, orte, art == 1 ? 0 : nummer - 1,
                    kann_flach_sein ? ableitungsanteile(e.anzahl, art, nummer) : std::span<const double>{}, {}, werte);
    }
    if (!anteile.empty() && !ausgewertet) punkte_auswerten(e, static_cast<int>(anteile.size()), punktwerte), ausgewertet = true;
    for (std::size_t p = 0; p < anteile.size(); ++p)
      for (int i = 0; i < ergebniswerte; ++i) werte[i] += anteile[p] * punktwerte[p][i];
    std::copy_n(werte, ergebniswerte, ziel);
  }
}

}  // namespace korvex
