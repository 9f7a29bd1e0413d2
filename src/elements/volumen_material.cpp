/*
 * Supplies the material law at a point of a solid: elastic matrices, free thermal strains and the
 * rubber law with its tangent, along with the conversions of stress between axes and strain
 * measures. Six-component values follow the order of voigt, and matrices are 6 x 6 by rows. Laws
 * are set up in the material's own axes and turned to global ones afterwards.
 * materialmatrix_anwenden finally works such a matrix into the blocks of an element matrix.
 */
#include "elements/volumen_material.h"

#include <algorithm>
#include <cmath>

#include "elements/formfunktionen.h"
#include "elements/materialwerte.h"
#include "model/einstellungen.h"
#include "model/koordinatensystem.h"
#include "model/material.h"
#include "model/matrizen.h"
#include "model/vektor.h"

namespace korvex {

namespace {

// T turns a stress from the axes e to global ones.
void spannungsdrehung_bestimmen(const Achsenmatrix& e, double (&T)[6][6]) {
  for (int r = 0; r < 6; ++r)
    for (int c = 0; c < 6; ++c) {
      const auto [i, j] = voigt[r];
      const auto [k, l] = voigt[c];
      // A shear stress stands once among the six but twice in the tensor, hence two products. The
      // formula holds for any 3 x 3 matrix, not just rotations, which the conversions with F and
      // the thermal stretch rely on.
      T[r][c] = k == l ? e[k][i] * e[k][j] : e[k][i] * e[l][j] + e[l][i] * e[k][j];
    }
}

void isotrope_matrix(const double* zeile, double* matrix) {
  // E = 1000 and nu = 0.25 give f = 1600, so 1200 on the diagonal, 400 beside it and 400 for
  // shear. With nu = 0.5 the division gives infinity, which solid_materialmatrix refuses.
  const double E = zeile[0], nu = zeile[1], f = E / ((1 + nu) * (1 - 2 * nu));
  for (int i = 0; i < 3; ++i) {
    for (int j = 0; j < 3; ++j) matrix[6 * i + j] = (i == j ? 1 - nu : nu) * f;
    matrix[7 * (3 + i)] = E / (2 * (1 + nu));
  }
}

// E1, E2, E3, nu12, nu13, nu23, G12, G13, G23
void orthotrope_matrix(const double* k, double* matrix) {
  // The compliance is symmetric, nu21 / E2 = nu12 / E1, so three Poisson's ratios are enough.
  const double nachgiebigkeit[3][3] = {
      {1 / k[0], -k[3] / k[0], -k[4] / k[0]}, {-k[3] / k[0], 1 / k[1], -k[5] / k[1]}, {-k[4] / k[0], -k[5] / k[1], 1 / k[2]}};
  double kehrwert[10];
  jacobi_umkehren(nachgiebigkeit, kehrwert);  // symmetric, so the order of the entries does not matter
  for (int i = 0; i < 3; ++i) {
    for (int j = 0; j < 3; ++j) matrix[6 * i + j] = kehrwert[1 + 3 * i + j];
    // Steps of 7 walk the diagonal: 21, 28, 35. Shear strains are engineering strains, so the
    // moduli stand there unchanged.
    matrix[7 * (3 + i)] = k[6 + i];
  }
}

double determinante(const double* F) {
  return F[0] * (F[4] * F[8] - F[5] * F[7]) - F[1] * (F[3] * F[8] - F[5] * F[6]) + F[2] * (F[3] * F[7] - F[4] * F[6]);
}

// C and its inverse from F; the determinant of F is returned.
double rechter_cauchy_green(const double* F, double (&C)[3][3], double (&umkehrung)[3][3]) {
  // Column i of F times column j, that is F'F.
  for (int i = 0; i < 3; ++i)
    for (int j = 0; j < 3; ++j) C[i][j] = F[i] * F[j] + F[3 + i] * F[3 + j] + F[6 + i] * F[6 + j];
  double kehrwert[10];
  jacobi_umkehren(C, kehrwert);
  std::copy_n(kehrwert + 1, 9, &umkehrung[0][0]);
  return determinante(F);
}

// Each block enters as G[c][d], derivative c of field i times derivative d of field j, and leaves
// as the sum of D(ca, db) G[c][d]. Blocks below the diagonal are left untouched.
void voll_anwenden(int felder, int n, const double* materialmatrix, double* K) {
  double D[9][9];
  for (int ab = 0; ab < 9; ++ab)
    for (int cd = 0; cd < 9; ++cd) D[ab][cd] = materialmatrix[6 * voigtstelle[ab / 3][cd / 3] + voigtstelle[ab % 3][cd % 3]];
  for (int i = 0; i < felder; ++i)
    for (int j = i; j < felder; ++j) {
      // Row 3i, column 3j: with n = 24, i = 1, j = 2 the offset is 78 = 3 * 24 + 6.
      double *block = K + 3 * (n * i + j), G[9], summe[9] = {};
      for (int cd = 0; cd < 9; ++cd) G[cd] = block[n * (cd / 3) + cd % 3];
      for (int cd = 0; cd < 9; ++cd)
        for (int ab = 0; ab < 9; ++ab) summe[ab] += D[cd][ab] * G[cd];
      for (int ab = 0; ab < 9; ++ab) block[n * (ab / 3) + ab % 3] = summe[ab];
    }
}

// The same where the material's axes are the global ones, so that normal and shear strains don't meet: a fifth of the work.
void in_achsen_anwenden(int felder, int n, const double* materialmatrix, double* K) {
  const double *D = materialmatrix, schub[3][3] = {{0, D[21], D[28]}, {D[21], 0, D[35]}, {D[28], D[35], 0}};
  for (int i = 0; i < felder; ++i)
    for (int j = i; j < felder; ++j) {
      double *block = K + 3 * (n * i + j), G[3][3];
      for (int a = 0; a < 3; ++a) std::copy_n(block + n * a, 3, G[a]);
      for (int a = 0; a < 3; ++a) {
        for (int b = 0; b < 3; ++b) block[n * a + b] = D[6 * a + b] * G[a][b] + schub[a][b] * G[b][a];
        // The diagonal of schub is zero, so the term of the own direction, already in the line
        // above, is not counted twice.
        block[n * a + a] += schub[a][0] * G[0][0] + schub[a][1] * G[1][1] + schub[a][2] * G[2][2];
      }
    }
}

// Looks only above the diagonal, so D must be symmetric. The test is for exact zeros: a tiny
// remainder from a rotation merely leads to the slower way, which gives the same result.
bool in_globalen_achsen(const double* D) {
  for (int r = 0; r < 6; ++r)
    for (int c = std::max(3, r + 1); c < 6; ++c)
      if (D[6 * r + c] != 0) return false;
  return true;
}

void neohooke_gesetz(double c10, double d1, const double* F, double* S, double* tangente) {
  double C[3][3], K[3][3];  // K = inverse of C
  // J must be positive, since the power below is no number for a point turned inside out.
  const double J = rechter_cauchy_green(F, C, K);
  const double spur = C[0][0] + C[1][1] + C[2][2], form = 2 * c10 * std::pow(J, -2. / 3), druck = 2 / d1 * J * (J - 1);
  for (int r = 0; r < 6; ++r) {
    const auto [i, j] = voigt[r];
    // Without deformation spur is 3 and J is 1, so both parts vanish.
    S[r] = form * ((i == j) - spur / 3 * K[i][j]) + druck * K[i][j];
    for (int c = 0; c < 6; ++c) {
      const auto [k, l] = voigt[c];
      const double KK = K[i][j] * K[k][l], gekreuzt = (K[i][k] * K[j][l] + K[i][l] * K[j][k]) / 2;
      // The derivative of S by engineering strains. Without deformation its shear entries are 2
      // c10, and 2 / d1 is the bulk modulus.
      tangente[6 * r + c] = 2 * form * (-((i == j) * K[k][l] + (k == l) * K[i][j]) / 3 + spur / 9 * KK + spur / 3 * gekreuzt) +
                            2 / d1 * J * (2 * J - 1) * KK - 2 * druck * gekreuzt;
    }
  }
}

}  // namespace

// The system is given by a point on axis 1, a point in the plane of axes 1 and 2, and the origin.
void achsen_bestimmen(int koordinatensystem, Achsenmatrix& e) {
  const float* werte = koordinatensystemachsen_lesen(koordinatensystem);
  const Vektor ursprung = vektor(werte + 6), e1 = normiert(vektor(werte) - ursprung);
  // The second point need not lie on axis 2: (1, 1, 0) with axis 1 along x still gives y as axis
  // 2. It must not lie on axis 1, though, or e3 has no direction.
  const Vektor e3 = normiert(kreuzprodukt(e1, vektor(werte + 3) - ursprung));
  double* ziel = e[0];
  for (const Vektor& achse : {e1, kreuzprodukt(e3, e1), e3}) {
    *ziel++ = achse.x;
    *ziel++ = achse.y;
    *ziel++ = achse.z;
  }
}

void spannung_drehen(const Achsenmatrix& e, double* spannung) {
  double T[6][6], s[6];
  spannungsdrehung_bestimmen(e, T);
  std::copy_n(spannung, 6, s);
  for (int r = 0; r < 6; ++r) {
    spannung[r] = 0;
    for (int c = 0; c < 6; ++c) spannung[r] += T[r][c] * s[c];
  }
}

// matrix := T matrix T'
void matrix_drehen(const Achsenmatrix& e, double* matrix) {
  // T' takes engineering strains from global axes to those of e, so the same T serves on both
  // sides.
  double T[6][6], TD[6][6] = {};
  spannungsdrehung_bestimmen(e, T);
  for (int r = 0; r < 6; ++r)
    for (int k = 0; k < 6; ++k)
      for (int c = 0; c < 6; ++c) TD[r][c] += T[r][k] * matrix[6 * k + c];
  for (int r = 0; r < 6; ++r)
    for (int c = 0; c < 6; ++c) {
      matrix[6 * r + c] = 0;
      for (int k = 0; k < 6; ++k) matrix[6 * r + c] += TD[r][k] * T[c][k];
    }
}

void cauchyspannung_bestimmen(const double* F, double* spannung) {
  Achsenmatrix spalten;
  // The rows of spalten are the columns of F, as spannung_drehen expects axes in rows; this gives
  // F S F'. A stretch of 2 along x with S = 3 yields 4 * 3 / 2 = 6.
  for (int i = 0; i < 9; ++i) spalten[i % 3][i / 3] = F[i];
  spannung_drehen(spalten, spannung);
  const double J = determinante(F);
  for (int r = 0; r < 6; ++r) spannung[r] /= J;
}

void spannungen_transformieren(const double* F, double* spannung) {
  double zurueck[9];
  std::copy_n(F, 9, zurueck);
  double_matrix_invertieren(3, zurueck);
  cauchyspannung_bestimmen(zurueck, spannung);  // 1 / det inv(F) is det F
}

// Approximates the stretch minus one by E - E^2 / 2, so errors are of third order: a stretch of
// 1.1 has E = 0.105 and gives 0.0995. The factor is 1 for shear because engineering strains are
// doubled.
void reine_streckung_bestimmen(const double* green_lagrange, double* streckung) {
  const double* E = green_lagrange;
  const double e[3][3] = {{E[0], E[3] / 2, E[4] / 2}, {E[3] / 2, E[1], E[5] / 2}, {E[4] / 2, E[5] / 2, E[2]}};
  for (int r = 0; r < 6; ++r) {
    const auto [i, j] = voigt[r];
    streckung[r] = E[r] - (i == j ? 0.5 : 1) * (e[i][0] * e[0][j] + e[i][1] * e[1][j] + e[i][2] * e[2][j]);
  }
}

// Applies the derivative of reine_streckung_bestimmen to the stress, so that it does the same work
// on the Green-Lagrange strain. s is a copy, as spannung changes during the loop.
void von_reiner_streckung_umrechnen(const double* green_lagrange, double* spannung) {
  const double *E = green_lagrange, *S = spannung;
  const double e[3][3] = {{E[0], E[3] / 2, E[4] / 2}, {E[3] / 2, E[1], E[5] / 2}, {E[4] / 2, E[5] / 2, E[2]}},
               s[3][3] = {{S[0], S[3], S[4]}, {S[3], S[1], S[5]}, {S[4], S[5], S[2]}};
  for (int r = 0; r < 6; ++r)
    for (int k = 0; k < 3; ++k) {
      const auto [i, j] = voigt[r];
      spannung[r] -= (e[i][k] * s[k][j] + s[i][k] * e[k][j]) / 2;
    }
}

int solid_materialmatrix(int material, int koordinatensystem, double temperatur, double* matrix) {
  std::fill_n(matrix, 36, 0.);
  const int* tabelle = materialwerte_lesen(material, MATERIAL_ELASTIZITAET);
  if (!tabelle) return 0;
  const int art = tabelle[1];
  double k[9];
  materialzeile_bestimmen(tabelle, elastizitaetsbreite(art), temperatur, k);
  if (art == ISOTROP) {
    isotrope_matrix(k, matrix);
  } else if (art == LAMINA) {
    // The second direction stands in for the third, and one Poisson's ratio serves all three
    // pairs.
    const double wie_dreiachsig[] = {k[0], k[1], k[1], k[2], k[2], k[2], k[3], k[4], k[5]};
    orthotrope_matrix(wie_dreiachsig, matrix);
  } else if (art == INGENIEURKONSTANTEN) {
    orthotrope_matrix(k, matrix);
    if (koordinatensystem) {
      Achsenmatrix e;
      achsen_bestimmen(koordinatensystem, e);
      matrix_drehen(e, matrix);
    }
  } else {
    return 0;
  }
  // 0 also where the values give no usable stiffness; only the first entry is tested.
  return std::isfinite(matrix[0]) && matrix[0] > 0;
}

void materialmatrix_anwenden(int felder, int zeilenlaenge, const double* materialmatrix, double* K) {
  (in_globalen_achsen(materialmatrix) ? in_achsen_anwenden : voll_anwenden)(felder, zeilenlaenge, materialmatrix, K);
}

int solid_temperaturdehnung(int material, int koordinatensystem, double temperatur, double* dehnung) {
  std::fill_n(dehnung, 6, 0.);
  if (topologie_optimierung()) return 0;  // its solids push with nothing, see punktzustand_bestimmen
  if (!ausdehnung_bestimmen(material, temperatur, dehnung)) return 0;
  const bool gleichmaessig = dehnung[0] == dehnung[1] && dehnung[1] == dehnung[2];
  // An expansion equal in all directions looks the same in any axes, so no rotation is needed.
  if (gleichmaessig || !koordinatensystem || elastizitaet_bestimmen(material) == LAMINA) return 1;

  Achsenmatrix e;
  achsen_bestimmen(koordinatensystem, e);
  const double achsendehnung[] = {dehnung[0], dehnung[1], dehnung[2]};
  for (int r = 0; r < 6; ++r) {
    const auto [i, j] = voigt[r];
    dehnung[r] = 0;
    // Twice for engineering shear: 0.002 along an axis at 45 degrees between x and y gives 0.001
    // in xx and yy and 0.002 in xy.
    for (int k = 0; k < 3; ++k) dehnung[r] += (i == j ? 1 : 2) * achsendehnung[k] * e[k][i] * e[k][j];
  }
  return 1;
}

void neohooke_werte(int material, double temperatur, double* c10, double* d1) {
  double k[2];
  materialzeile_bestimmen(materialwerte_lesen(material, MATERIAL_ELASTIZITAET), elastizitaetsbreite(NEO_HOOKE), temperatur, k);
  *c10 = k[0];
  *d1 = k[1];
}

// F = F_e G with the free stretch G. The energy belongs to the volume that G leaves, the stress to the one before:
//
//   S = det G  inv(G) S_e inv(G)'
void neohooke_spannung(int material, int koordinatensystem, double temperatur, const double* F, double* S, double* tangente) {
  double c10, d1, waerme[6], elastisch[9] = {};
  neohooke_werte(material, temperatur, &c10, &d1);
  if (!solid_temperaturdehnung(material, koordinatensystem, temperatur, waerme)) return neohooke_gesetz(c10, d1, F, S, tangente);
  Achsenmatrix zurueck;  // inverse of G
  for (int r = 0; r < 6; ++r) {
    const auto [i, j] = voigt[r];
    // Holds G itself until it is inverted below, so its determinant has to be taken before that.
    zurueck[i][j] = zurueck[j][i] = i == j ? 1 + waerme[r] : waerme[r] / 2;
  }
  const double volumen = determinante(zurueck[0]);
  double_matrix_invertieren(3, zurueck[0]);
  for (int i = 0; i < 9; ++i)
    for (int k = 0; k < 3; ++k) elastisch[i] += F[i / 3 * 3 + k] * zurueck[k][i % 3];
  neohooke_gesetz(c10, d1, elastisch, S, tangente);
  // zurueck is symmetric, so it does not matter that its rows are taken as axes.
  spannung_drehen(zurueck, S);
  matrix_drehen(zurueck, tangente);
  std::transform(S, S + 6, S, [=](double s) { return volumen * s; });
  std::transform(tangente, tangente + 36, tangente, [=](double d) { return volumen * d; });
}

}  // namespace korvex
