#include <algorithm>

#include "elements/aufbauart.h"
#include "elements/elementfehler.h"
#include "elements/materialwerte.h"
#include "elements/plastizitaet.h"
#include "elements/volumen.h"
#include "elements/volumen_gummi.h"
#include "elements/volumen_material.h"
#include "elements/volumen_punkt.h"
#include "elements/volumen_stabilisierung.h"
#include "model/einstellungen.h"
#include "model/element.h"
#include "model/knoten.h"
#include "model/topologie.h"

namespace korvex {

namespace {

const Punkttabelle& steifigkeitstabelle(const Volumenelement& e) {
  return solid_punkttabelle(e.anzahl, e.typ == E_HEXAEDER8_REDUZIERT ? 1 : elementgestalt(e.typ).punkte);
}

void untere_haelfte_spiegeln(int n, double* K) {
  for (int r = 1; r < n; ++r)
    for (int c = 0; c < r; ++c) K[n * r + c] = K[n * c + r];
}

// f -= K u. K is symmetric, so its rows serve as columns: sums that don't wait for one another.
template <int n>
void rueckstellkraft_eintragen(const Volumenelement& e, const double* K, double* f) {
  const double* u = e.u[0];
  for (int r = 0; r < n; ++r)
    for (int c = 0; c < n; ++c) f[c] -= K[n * r + c] * u[r];
}

template <int N>
double punktableitungen(const Volumenelement& e, const Punkttabelle& t, int punkt, double (*dn)[3]) {
  if (N == 8 && e.typ == E_HEXAEDER8_REDUZIERT) return mittlere_ableitungen(e, dn);
  return globale_ableitungen<N>(e, t, punkt, dn);
}

// The quick way, for small strains and one elastic matrix in the whole element. The products of two gradients don't know the
// material, so they are summed over the points first and each pair of nodes i, j meets the matrix only once.
//
//   G[c][d] = sum of v dN_i/dx_c dN_j/dx_d
template <int N>
void gradienten_summieren(const Punkttabelle& t, const double (*dn)[N][3], const double* v, double* K) {
  constexpr int n = 3 * N;
  for (int r = 0; r < n; ++r) {
    double zeile[n] = {};
    for (int p = 0; p < t.punkte; ++p) {
      const double *g = dn[p][0], faktor = v[p] * g[r];
      for (int c = r / 3 * 3; c < n; ++c) zeile[c] += faktor * g[c];
    }
    std::copy_n(zeile, n, K + n * r);
  }
}

// f += integral of B' D eps_th
void waermelast_eintragen(const Volumenelement& e, const Punkttabelle& t, int punkt, const double (*dn)[3], double v,
                          const double* materialmatrix, double* f) {
  const double temperatur = punkttemperatur(e, t, punkt);
  double dehnung[6], s[6] = {};
  if (!solid_temperaturdehnung(e.material, e.koordinatensystem, temperatur, dehnung)) return;
  for (int r = 0; r < 6; ++r)
    for (int c = 0; c < 6; ++c) s[r] += v * materialmatrix[6 * r + c] * dehnung[c];
  for (int k = 0; k < e.anzahl; ++k)
    for (int r = 0; r < 3; ++r)
      for (int c = 0; c < 3; ++c) f[3 * k + r] += s[voigtstelle[r][c]] * dn[k][c];
}

template <int N>
void elastische_steifigkeit(const Volumenelement& e, double* K, double* f) {
  constexpr int n = 3 * N;
  const Punkttabelle& t = steifigkeitstabelle(e);
  double D[36], dn[27][N][3], v[27];
  if (!solid_materialmatrix(e.material, e.koordinatensystem, 0, D)) return elementfehler(e.element, ohne_elastizitaet);
  for (int p = 0; p < t.punkte; ++p) {
    v[p] = punktableitungen<N>(e, t, p, dn[p]);
    if (!(v[p] > 0)) return elementfehler(e.element, element_entartet);
  }
  gradienten_summieren<N>(t, dn, v, K);
  materialmatrix_anwenden(N, n, D, K);
  if (e.typ == E_HEXAEDER8_REDUZIERT) {
    double waermedehnung[8][6];
    Solidsanduhr sanduhr;
    const bool waerme = waermeunterschiede_bestimmen(e, waermedehnung);
    reese_wriggers_solidstabilisierung(e.x, D, waerme ? waermedehnung : nullptr, &sanduhr);
    sanduhrsteifigkeit_eintragen(sanduhr, K);
    sanduhrwaerme_eintragen(sanduhr, f);
  }
  untere_haelfte_spiegeln(n, K);
  rueckstellkraft_eintragen<n>(e, K, f);
  if (aufbau_mit_temperatur())
    for (int p = 0; p < t.punkte; ++p) waermelast_eintragen(e, t, p, dn[p], v[p], D, f);
}

// The general way, point by point: the material changes with the temperature, the density or the strain, or it yields.
struct Punktzustand {
  bool endlich;  // finite strains: F is the deformation gradient, otherwise the unit matrix
  double F[9], D[36], sigma[6];
  double elastisch[36];  // D as it would be without yielding
  double fliessenergie;  // of the stress that this would put beyond the yield stress, by volume; 0: it does not yield
};

bool punktzustand_bestimmen(const Volumenelement& e, const Punkttabelle& t, int punkt, const double (*dn)[3],
                            const Plastizitaetspunkt& plastizitaet, Punktzustand* z) {
  const double temperatur = punkttemperatur(e, t, punkt);
  double H[9];
  verschiebungsgradient(e, dn, H);
  z->fliessenergie = 0;
  z->endlich = aufbau_mit_grossen_wegen() || hyperelastisch(e.material);
  for (int i = 0; i < 9; ++i) z->F[i] = (i % 4 == 0) + (z->endlich ? H[i] : 0);
  if (hyperelastisch(e.material)) {
    neohooke_spannung(e.material, e.koordinatensystem, temperatur, z->F, z->sigma, z->D);
  } else {
    if (!solid_materialmatrix(e.material, e.koordinatensystem, temperatur, z->D)) return false;
    Soliddehnung d;
    solid_dehnungen(e, temperatur, H, &d);
    std::copy_n(z->D, 36, z->elastisch);
    if (laufzustand.aufbauart.nur_drehungen) reine_streckung_bestimmen(d.dehnung, d.mechanisch);
    const double zuviel = plastische_spannung<6>(e.material, temperatur, d.mechanisch, plastizitaet, z->D, z->sigma);
    z->fliessenergie = zuviel * zuviel / (2 * (z->elastisch[21] + z->elastisch[28] + z->elastisch[35]));  // 6 G, with a mean G
    if (laufzustand.aufbauart.nur_drehungen) von_reiner_streckung_umrechnen(d.dehnung, z->sigma);
    if (d.logarithmisch) {
      double spannung[6];
      std::copy_n(z->sigma, 6, spannung);
      auf_green_lagrange_umrechnen(d.log, spannung, z->elastisch);
      auf_green_lagrange_umrechnen(d.log, z->sigma, z->D);
    }
  }
  if (topologie_optimierung()) {  // every iteration starts from the unloaded body
    const double* ort = t.xi[punkt];
    materialmatrix_bei_topologie_optimierung(3, e.element, e.knoten, ort[0], ort[1], ort[2], z->D);
    std::fill_n(z->sigma, 6, 0.);
    z->fliessenergie = 0;
  }
  return true;
}

// Change of the strain with the node displacements: exact for Green-Lagrange strains, and with F = I that of small ones.
template <int N>
void dehnungsmatrix(const double* F, const double (*dn)[3], double (&B)[6][3 * N]) {
  for (int r = 0; r < 6; ++r) {
    const auto [i, j] = voigt[r];
    for (int k = 0; k < N; ++k)
      for (int d = 0; d < 3; ++d)
        B[r][3 * k + d] = i == j ? F[3 * d + i] * dn[k][i] : F[3 * d + i] * dn[k][j] + F[3 * d + j] * dn[k][i];
  }
}

// f -= v F S dN, as B' sigma is
template <int N>
void punktkraft_eintragen(const Punktzustand& z, double v, const double (*dn)[3], double* f) {
  for (int r = 0; r < 3; ++r)
    for (int c = 0; c < 3; ++c) {
      double spannung = 0;
      for (int i = 0; i < 3; ++i) spannung += v * z.F[3 * r + i] * z.sigma[voigtstelle[i][c]];
      for (int k = 0; k < N; ++k) f[3 * k + r] -= spannung * dn[k][c];
    }
}

// The stress turns with the element: K += v dN_i' S dN_j in each direction.
template <int N>
void spannungssteifigkeit_eintragen(const double* S, double v, const double (*dn)[3], double* K) {
  for (int i = 0; i < N; ++i) {
    double Sdn[3] = {};
    for (int r = 0; r < 3; ++r)
      for (int c = 0; c < 3; ++c) Sdn[r] += S[voigtstelle[r][c]] * dn[i][c];
    for (int j = i; j < N; ++j) {
      const double k = v * punktprodukt(vektor(Sdn), vektor(dn[j]));
      for (int d = 0; d < 3; ++d) K[3 * N * (3 * i + d) + 3 * j + d] += k;
    }
  }
}

// The stress of a bend grows from 0 in the middle to Y at the edges: a third of Y² / 2E on average.
void biegegrenze_bestimmen(const Volumenelement& e, const double* D, double volumen, double plastische_dehnung,
                           Sanduhrfliessen* fliessen) {
  const double temperatur = punkttemperatur(e, solid_punkttabelle(8, 1), 0);
  const auto [Y, H] = fliessgrenze_bestimmen(e.material, temperatur, plastische_dehnung);
  const double G = (D[21] + D[28] + D[35]) / 3,
               lambda = (D[0] + D[7] + D[14]) / 3 - 2 * G;  // mean ones of an orthotropic material
  const double E = G * (3 * lambda + 2 * G) / (lambda + G);
  fliessen->grenze = volumen * Y * Y / (6 * E);
  fliessen->verfestigung = std::max(H, 0.) / E;
}

void stabilisieren(const Volumenelement& e, const double (*dn)[3], double volumen, const Punktzustand& z,
                   const Plastizitaetsfeld& plastizitaet, double* K, double* f) {
  const bool fliesst = z.fliessenergie > 0;
  double waermedehnung[8][6];
  const bool waerme = waermeunterschiede_bestimmen(e, waermedehnung);
  Solidsanduhr elastisch, fliessend;
  double gummi[36];
  if (hyperelastisch(e.material)) gummimatrix_bestimmen(e, dn, gummi);
  const double* D = hyperelastisch(e.material) ? gummi : fliesst ? z.elastisch : z.D;
  reese_wriggers_solidstabilisierung(e.x, D, waerme ? waermedehnung : nullptr, &elastisch);
  if (fliesst) reese_wriggers_solidstabilisierung(e.x, z.D, nullptr, &fliessend);
  Sanduhrfliessen fliessen = {fliesst ? &fliessend : nullptr, volumen * z.fliessenergie, 0, 0};
  if (plastizitaet.erster && !fliesst) biegegrenze_bestimmen(e, D, volumen, *plastizitaet.punkt(0).jetzt, &fliessen);
  sanduhr_mit_kraft_eintragen(elastisch, fliessen, {dn, z.F, e.u, z.endlich}, plastizitaet, K, f);
}

template <int N>
void punktweise_steifigkeit(const Volumenelement& e, double* K, double* f) {
  constexpr int n = 3 * N;
  const Punkttabelle& t = steifigkeitstabelle(e);
  const Plastizitaetsfeld plastizitaet = plastizitaetsfeld_bestimmen(e.element);
  Punktzustand z;
  double dn[N][3], v = 0;
  for (int p = 0; p < t.punkte; ++p) {
    v = punktableitungen<N>(e, t, p, dn);
    if (!(v > 0)) return elementfehler(e.element, element_entartet);
    if (!punktzustand_bestimmen(e, t, p, dn, plastizitaet.punkt(p), &z)) return elementfehler(e.element, ohne_elastizitaet);
    if (aufbau_ohne_matrix()) {
      punktkraft_eintragen<N>(z, v, dn, f);
      continue;
    }
    const bool schwingt_elastisch = z.fliessenergie > 0 && berechnungsart() >= BERECHNUNG_EIGENWERTE;
    const double* D = schwingt_elastisch ? z.elastisch : z.D;
    double B[6][n], DB[6][n] = {};
    dehnungsmatrix<N>(z.F, dn, B);
    for (int r = 0; r < 6; ++r)
      for (int q = 0; q < 6; ++q)
        if (const double d = v * D[6 * r + q]; d != 0)
          for (int c = 0; c < n; ++c) DB[r][c] += d * B[q][c];
    for (int r = 0; r < n; ++r)
      for (int q = 0; q < 6; ++q)
        if (const double b = B[q][r]; b != 0) {  // small strains: half of them are zero
          f[r] -= v * b * z.sigma[q];
          for (int c = r; c < n; ++c) K[n * r + c] += b * DB[q][c];
        }
    if (z.endlich) spannungssteifigkeit_eintragen<N>(z.sigma, v, dn, K);
  }
  if (e.typ == E_HEXAEDER8_REDUZIERT) stabilisieren(e, dn, v, z, plastizitaet, K, f);
  if (!aufbau_ohne_matrix()) untere_haelfte_spiegeln(n, K);
}

bool gleiches_material_an_allen_punkten(int material) {
  return !aufbau_mit_grossen_wegen() && !topologie_optimierung() && !hyperelastisch(material) && !plastisch(material) &&
         !(aufbau_mit_temperatur() && elastizitaet_haengt_an_temperatur(material));
}

Volumenelement knotenorte_lesen(int typ, const int* knotenliste) {
  Volumenelement e = {};
  e.typ = typ;
  e.knoten = knotenliste;
  e.anzahl = e.knoten[0];
  for (int k = 0; k < e.anzahl && elementgestalt(e.typ).dimension == 3; ++k)
    std::copy_n(knotenkoordinaten(e.knoten[k + 1]), 3, e.x[k]);
  return e;
}

bool ist_umgestuelpt(const Volumenelement& e) {
  bool entartet = false;
  mit_knotenzahl(e.anzahl, [&]<int N>() {
    double dn[N][3];
    const Punkttabelle& t = steifigkeitstabelle(e);
    for (int p = 0; p < t.punkte && !entartet; ++p) entartet = !(punktableitungen<N>(e, t, p, dn) > 0);
  });
  return entartet;
}

// No arc stands out farther than half its chord, and none goes through the middle of another edge: there the nodes of the element
// were named in another order.
bool mitten_stehen_an_ihren_kanten(const Volumenelement& e) {
  const auto ort = [&](int k) { return vektor(e.x[k - 1]); };
  const auto neben = [&](int mitte, const Kantenmitte& k) { return laenge(ort(mitte) - 0.5 * (ort(k.ecke1) + ort(k.ecke2))); };
  const auto kanten = kantenmitten(e.typ);
  return std::ranges::all_of(kanten, [&](const Kantenmitte& k) {
    const double pfeil = neben(k.knoten, k);
    return pfeil <= 0.5 * laenge(ort(k.ecke2) - ort(k.ecke1)) &&
           std::ranges::none_of(kanten, [&](const Kantenmitte& andere) { return neben(k.knoten, andere) < 0.2 * pfeil; });
  });
}

}  // namespace

bool solidform_ist_entartet(int typ, const int* knotenliste) {
  return elementgestalt(typ).dimension == 3 && ist_umgestuelpt(knotenorte_lesen(typ, knotenliste));
}

bool solid_ist_entartet(int element) { return solidform_ist_entartet(elementtyp_lesen(element), elementknoten_lesen(element)); }

bool gebogene_kanten_falten(int element) {
  Volumenelement e = knotenorte_lesen(elementtyp_lesen(element), elementknoten_lesen(element));
  if (elementgestalt(e.typ).dimension != 3 || !hat_kantenmitten(e.typ) || !ist_umgestuelpt(e) ||
      !mitten_stehen_an_ihren_kanten(e))
    return false;
  kanten_begradigen(&e);
  return !ist_umgestuelpt(e);
}

void solid_steifigkeit(int element, double* matrix, double* vektor) {
  Volumenelement e;
  volumenelement_lesen(element, &e);
  const int n = 3 * e.anzahl;
  std::fill_n(matrix, n * n, 0.);
  std::fill_n(vektor, n, 0.);
  if (e.material <= 0) return elementfehler(element, ohne_elastizitaet);
  mit_knotenzahl(e.anzahl, [&]<int N>() {
    if (gleiches_material_an_allen_punkten(e.material))
      elastische_steifigkeit<N>(e, matrix, vektor);
    else
      punktweise_steifigkeit<N>(e, matrix, vektor);
  });
}

}  // namespace korvex
