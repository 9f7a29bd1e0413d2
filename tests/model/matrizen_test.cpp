/*
 * Checks the dense matrix routines against plain reference loops or against the defining equation:
 * a factor, inverse or solution is multiplied back and compared with what went in. Matrices lie
 * row by row in flat arrays, and symmetric ones may be packed as a lower triangle. The helpers
 * draw random matrices from one shared generator, build transposes and products, and compare entry
 * by entry. Small hand-made systems cover what random ones hardly meet, such as zero pivots,
 * singular matrices and very small numbers.
 */
#include "model/matrizen.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <random>
#include <vector>

#include "model/mathe.h"
#include "model/matrixbloecke.h"

using namespace korvex;

namespace {

using Matrix = std::vector<double>;

// Shared by all helpers, so the order of their calls decides which numbers a matrix gets; a
// further draw in a test changes every later matrix of that test.
std::mt19937 zufall;
struct Matrizen : testing::Test {
  Matrizen() { zufall.seed(7); }  // each test draws the same numbers, alone or behind others
};

Matrix zufallsmatrix(int woerter, double nullanteil = 0) {
  std::uniform_real_distribution<double> wert(-1, 1), anteil(0, 1);
  Matrix A(woerter);
  for (double& a : A) a = anteil(zufall) < nullanteil ? 0 : wert(zufall);
  return A;
}

// The shift by n makes each diagonal entry outweigh the n - 1 others of its row, which are at most
// 1 in size. So elimination works without row exchange. The alternating sign makes the symmetric
// matrices built from it indefinite from n = 2 on.
Matrix dominante_matrix(int n) {
  Matrix A = zufallsmatrix(n * n);
  for (int i = 0; i < n; ++i) A[i * n + i] += i % 2 ? n : -n;
  return A;
}

// Takes an m by n matrix and returns it as n by m, so the result has rows of length m.
Matrix gedreht(int m, int n, const Matrix& A) {
  Matrix T(A.size());
  for (int i = 0; i < m; ++i)
    for (int j = 0; j < n; ++j) T[j * m + i] = A[i * n + j];
  return T;
}

// The reference for the fast routines: m by k times k by n, in plain loops that share no code with
// what is tested.
Matrix produkt(int m, int k, int n, const Matrix& A, const Matrix& B) {
  Matrix C(m * n);
  for (int i = 0; i < m; ++i)
    for (int l = 0; l < k; ++l)
      for (int j = 0; j < n; ++j) C[i * n + j] += A[i * k + l] * B[l * n + j];
  return C;
}

// A failed ASSERT leaves only this function, not the test that called it, so the caller goes on
// with its next comparison.
void erwarte_gleich(const Matrix& ist, const Matrix& soll, double genauigkeit, const char* was) {
  ASSERT_EQ(ist.size(), soll.size()) << was;
  for (std::size_t i = 0; i < ist.size(); ++i) ASSERT_NEAR(ist[i], soll[i], genauigkeit) << was << " " << i;
}

Matrix einheit(int n) {
  Matrix E(n * n);
  for (int i = 0; i < n; ++i) E[i * n + i] = 1;
  return E;
}

// The rows and columns of the full matrix that a run list names.
std::vector<int> vorhandene(const std::vector<int>& laeufe) {
  // Entry 0 is the number of present rows and is skipped; after it a positive run is present and a
  // negative one is a gap. {4, 1, -2, 3, -1} has row 0, lacks 1 and 2, has 3 to 5 and lacks 6,
  // which gives {0, 3, 4, 5}.
  std::vector<int> zeilen;
  for (int voll = 0, i = 1; i < static_cast<int>(laeufe.size()); ++i)
    for (int k = 0; k < std::abs(laeufe[i]); ++k, ++voll)
      if (laeufe[i] > 0) zeilen.push_back(voll);
  return zeilen;
}

}  // namespace

// Small products run in own loops, large ones in the BLAS.
TEST_F(Matrizen, ProdukteInAllenLagen) {
  for (auto [m, k, n] : {std::array{3, 5, 2}, {24, 6, 24}, {7, 60, 40}, {40, 33, 50}}) {
    const Matrix A = zufallsmatrix(m * k, 0.5), B = zufallsmatrix(k * n), start = zufallsmatrix(m * n);
    const Matrix At = gedreht(m, k, A), Bt = gedreht(k, n, B), AB = produkt(m, k, n, A, B);
    Matrix soll = start;
    for (int i = 0; i < m * n; ++i) soll[i] -= 2.5 * AB[i];
    // An odd modus takes A as it is, an even one its transpose; 1 and 2 take B as it is, 3 and 4
    // its transpose. All four must add the same -2.5 A B to C.
    for (int modus = 1; modus <= 4; ++modus) {
      Matrix C = start;
      blas_double_skalarmatrixmatrix(modus, m, k, n, -2.5, C.data(), modus % 2 ? A.data() : At.data(),
                                     modus < 3 ? B.data() : Bt.data());
      erwarte_gleich(C, soll, 1e-12, "double");
      const auto gleit = [](const Matrix& M) { return std::vector<float>(M.begin(), M.end()); };
      std::vector<float> Cf = gleit(start), Af = gleit(modus % 2 ? A : At), Bf = gleit(modus < 3 ? B : Bt);
      blas_float_skalarmatrixmatrix(modus, m, k, n, -2.5f, Cf.data(), Af.data(), Bf.data());
      erwarte_gleich(Matrix(Cf.begin(), Cf.end()), soll, 2e-5, "float");
    }
    Matrix C = start;
    // This routine expects the second matrix transposed, like modus 3 above.
    CSkalar_AMatrix_BMatrix_Multiplikation(C.data(), m, k, n, -2.5, A.data(), Bt.data(), "XX");
    erwarte_gleich(C, soll, 1e-12, "XX");
  }
}

TEST_F(Matrizen, Dreifachprodukte) {
  for (auto [m, k, l, n] : {std::array{24, 6, 6, 24}, {5, 40, 3, 60}}) {
    const Matrix A = zufallsmatrix(m * k), B = zufallsmatrix(k * l), C = zufallsmatrix(l * n), start = zufallsmatrix(m * n);
    const Matrix At = gedreht(m, k, A), Ct = gedreht(l, n, C);
    // The reference multiplies B and C first; the order of the two products changes only the
    // rounding, which the tolerance of 1e-11 allows for.
    Matrix soll = produkt(m, k, n, A, produkt(k, l, n, B, C));
    for (int i = 0; i < m * n; ++i) soll[i] = start[i] + 0.5 * soll[i];
    for (int modus = 1; modus <= 4; ++modus) {
      Matrix D = start;
      blas_double_skalarmatrixmatrixmatrix(modus, m, k, l, n, 0.5, D.data(), modus % 2 ? A.data() : At.data(), B.data(),
                                           modus < 3 ? C.data() : Ct.data());
      erwarte_gleich(D, soll, 1e-11, "Modus");
    }
  }
}

TEST_F(Matrizen, GepackteDreiecke) {
  for (auto [m, k] : {std::array{5, 3}, {130, 20}}) {
    const int n = k, a = 4;
    const Matrix A = zufallsmatrix(m * k, 0.3), D = zufallsmatrix(k), V = zufallsmatrix(m * a), Q = zufallsmatrix(a * n);
    const Matrix start = zufallsmatrix(fakultaet(m));
    Matrix AD = A;
    // i % k is the column of entry i, so each column of A is scaled by its own entry of D.
    for (int i = 0; i < m * k; ++i) AD[i] *= D[i % k];
    const Matrix ADA = produkt(m, k, m, AD, gedreht(m, k, A));
    const Matrix VQR = produkt(m, n, m, produkt(m, a, n, V, Q), gedreht(m, n, A));
    Matrix soll1 = start, soll2 = start;
    for (int i = 0; i < m; ++i)
      for (int j = 0; j <= i; ++j) {
        // Row i of a packed triangle starts at i(i + 1) / 2, so entry (2, 1) stands at 3 + 1 = 4.
        // Five rows need 15 words.
        soll1[fakultaet(i) + j] -= ADA[i * m + j];
        soll2[fakultaet(i) + j] -= VQR[i * m + j];
      }
    Matrix P = start;
    blas_double_matrixmatrix_dreieck(m, k, P.data(), A.data(), D.data());
    erwarte_gleich(P, soll1, 1e-12, "A D A'");
    P = start;
    // V Q R' need not be symmetric; the routine delivers only the entries on and below the
    // diagonal, and only those are compared.
    blas_double_matrixmatrixmatrixt_dreieck(m, a, n, 0, P.data(), V.data(), Q.data(), A.data());
    erwarte_gleich(P, soll2, 1e-12, "V Q R'");
  }
}

TEST_F(Matrizen, VerdichteteBloeckeKommenAnIhrenPlatz) {
  const std::vector<int> zeilen = {4, 1, -2, 3, -1}, innen = {3, -1, 2, -3, 1}, spalten = {2, -3, 2};
  const std::vector<int> z = vorhandene(zeilen), s = vorhandene(spalten), in = vorhandene(innen);
  // These sizes follow from the run lists: 4, 3 and 2 are the present entries, while 7 rows and 5
  // columns are the runs added up without their signs. Whoever changes a list must change them
  // too.
  const int m = 4, k = 3, n = 2, schritt = 5, volle_zeilen = 7;
  const Matrix A = zufallsmatrix(m * k), B = zufallsmatrix(k * n), AB = produkt(m, k, n, A, B);

  const Matrix start = zufallsmatrix(volle_zeilen * schritt);
  // The work array starts with threes, so the routine may not count on finding zeros in it, and it
  // must leave the part checked below cleared.
  Matrix soll = start, ziel = start, hilfsfeld(100, 3.);
  for (int i = 0; i < m; ++i)
    for (int j = 0; j < n; ++j) soll[z[i] * schritt + s[j]] -= AB[i * n + j];
  blas_double_matrixmatrix_verdichten(0, 0, schritt, zeilen.data(), innen.data(), spalten.data(), ziel.data(), A.data(), B.data(),
                                      hilfsfeld.data());
  erwarte_gleich(ziel, soll, 1e-14, "Rechteck");
  for (int i = 0; i < m * n; ++i) EXPECT_EQ(hilfsfeld[i], 0);

  const Matrix D = zufallsmatrix(7), dreieck = zufallsmatrix(fakultaet(volle_zeilen));
  soll = ziel = dreieck;
  for (int i = 0; i < m; ++i)
    for (int j = 0; j <= i; ++j)
      for (int l = 0; l < k; ++l) soll[fakultaet(z[i]) + z[j]] -= A[i * k + l] * D[in[l]] * A[j * k + l];
  blas_double_matrixmatrix_dreieck_verdichten(0, 0, zeilen.data(), innen.data(), ziel.data(), A.data(), D.data(),
                                              hilfsfeld.data());
  erwarte_gleich(ziel, soll, 1e-14, "Dreieck");
  for (int i = 0; i < fakultaet(m) + k; ++i) EXPECT_EQ(hilfsfeld[i], 0);
}

// Factorise a symmetric indefinite matrix and solve with its factors, as the solver does.
TEST_F(Matrizen, LdltZerlegenUndEinsetzen) {
  for (int n : {1, 2, 7, 60, 160}) {
    Matrix A = dominante_matrix(n);
    for (int i = 0; i < n; ++i)
      for (int j = 0; j < i; ++j) A[j * n + i] = A[i * n + j];
    // Only the lower triangle is handed over, row by row with the diagonal at the end of each row.
    Matrix P, D(n);
    for (int i = 0; i < n; ++i) P.insert(P.end(), A.begin() + i * n, A.begin() + i * n + i + 1);
    blas_double_ldltzerlegung(n, P.data(), D.data());

    const Matrix x = zufallsmatrix(n);
    Matrix streng;  // without the diagonal, which offset 1 skips
    for (int i = 1; i < n; ++i) streng.insert(streng.end(), P.begin() + fakultaet(i), P.begin() + fakultaet(i) + i);
    for (int versatz : {0, 1}) {
      Matrix y = produkt(n, n, 1, A, x);
      const double* L = versatz ? P.data() : streng.data();
      // With factor -1 the triangle product works in place as forward substitution: each row
      // subtracts the entries already solved. After the division by D the transposed call does the
      // same backwards. The three steps cannot change places.
      blas_double_matrixvektor_dreieck(0, versatz, n, -1, y.data(), L);
      for (int i = 0; i < n; ++i) y[i] /= D[i];
      blas_double_matrixvektor_dreieck(1, versatz, n, -1, y.data(), L);
      erwarte_gleich(y, x, 1e-12, "LDLt");
    }
  }
  // By hand: L = 2 / 4 = 0.5 and D = 5 - 0.5 * 0.5 * 4 = 4. The diagonal of the packed factor
  // comes back as 0, its ones being understood.
  double P[] = {4, 2, 5}, D[2], Q[] = {-1e-14}, E[1];
  blas_double_ldltzerlegung(2, P, D);
  EXPECT_EQ(P[1], 0.5);
  EXPECT_EQ(P[2], 0);
  EXPECT_EQ(D[1], 4);
  // A pivot this close to zero is replaced by +1e-12 whatever its sign, so that the later division
  // by D stays finite.
  blas_double_ldltzerlegung(1, Q, E);
  EXPECT_EQ(E[0], 1e-12);
}

TEST_F(Matrizen, BlockoperationenDesLoesers) {
  const int m = 6, n = 4;
  Matrix L = dominante_matrix(n), B = zufallsmatrix(m * n), X = B;
  for (int i = 0; i < n; ++i)
    for (int j = i + 1; j < n; ++j) L[i * n + j] = 99;  // the upper triangle must not be read
  // X goes in as the right side B and is overwritten by the solution of X L' = B.
  EXPECT_EQ(blas_double_gleichungssystem(m, n, X.data(), L.data()), 0);
  // The reference product reads the whole matrix, so the 99s have to go before it.
  for (int i = 0; i < n; ++i)
    for (int j = i + 1; j < n; ++j) L[i * n + j] = 0;
  erwarte_gleich(produkt(m, n, n, X, gedreht(n, n, L)), B, 1e-13, "X L'");

  const Matrix A = zufallsmatrix(m * n), x = zufallsmatrix(n), u = zufallsmatrix(m);
  Matrix y(m, 1.), v(n, 1.), soll_y = produkt(m, n, 1, A, x), soll_v = produkt(n, m, 1, gedreht(m, n, A), u);
  for (double& s : soll_y) s = 1 - 2 * s;
  for (double& s : soll_v) s = 1 - 2 * s;
  blas_double_matrixvektor(0, m, n, -2, y.data(), A.data(), x.data());
  blas_double_matrixvektor(1, m, n, -2, v.data(), A.data(), u.data());
  erwarte_gleich(y, soll_y, 1e-14, "A x");
  erwarte_gleich(v, soll_v, 1e-14, "A' u");
}

TEST_F(Matrizen, Inversen) {
  for (int n : {1, 2, 5, 12, 15, 80, 160}) {
    const Matrix A = dominante_matrix(n);
    Matrix B = A;
    EXPECT_EQ(blas_double_matrix_invertieren(n, B.data()), 0);
    erwarte_gleich(produkt(n, n, n, A, B), einheit(n), 1e-12, "ohne Pivotsuche");
    std::vector<float> F(A.begin(), A.end());
    EXPECT_EQ(blas_float_matrix_invertieren(n, F.data()), 0);
    erwarte_gleich(produkt(n, n, n, A, Matrix(F.begin(), F.end())), einheit(n), 1e-4, "float");
    // The routine with pivot search is only asked for an inverse up to 12 rows; what it does with
    // 13 is checked below.
    if (n > 12) continue;
    Matrix C = zufallsmatrix(n * n), D = C;
    double_matrix_invertieren(n, D.data());
    erwarte_gleich(produkt(n, n, n, C, D), einheit(n), 1e-10, "mit Pivotsuche");
  }
  // The second pivot is 4 - 2 * 2 = 0, which the return value 1 reports. The swap matrix has a
  // zero as its first pivot, so it needs a row exchange, and it is its own inverse.
  double singulaer[] = {1, 2, 2, 4}, tausch[] = {0, 1, 1, 0};
  EXPECT_EQ(blas_double_matrix_invertieren(2, singulaer), 1);
  double_matrix_invertieren(2, tausch);
  EXPECT_TRUE(tausch[0] == 0 && tausch[1] == 1 && tausch[2] == 1 && tausch[3] == 0);

  Matrix gross(13 * 13, 3.), soll = gross;
  // With 13 rows only the diagonal changes, each 3 to 1/3, and the rest stays. Index 14 i is the
  // diagonal of a matrix 13 wide.
  for (int i = 0; i < 13; ++i) soll[i * 14] = 1 / 3.;
  double_matrix_invertieren(13, gross.data());
  EXPECT_EQ(gross, soll);
}

// Compliances in Pa are around 1e-12: their coupling terms must not pass for zero.
TEST_F(Matrizen, KleineWerteSindKeineNullen) {
  const double E = 2.1e12;
  // This is the normal part of the isotropic compliance with Poisson's ratio 0.3. Its inverse has
  // 0.3 E / (1.3 * 0.4) beside the diagonal, about 0.577 E.
  const Matrix S = {1 / E, -0.3 / E, -0.3 / E, -0.3 / E, 1 / E, -0.3 / E, -0.3 / E, -0.3 / E, 1 / E};
  Matrix C = S;
  double_matrix_invertieren(3, C.data());
  EXPECT_NEAR(C[1] / E, 0.3 / (1.3 * 0.4), 1e-12);

  // Each row holds its coefficients and then the right side: 3x + y = 5 and x + 2y = 5, all times
  // 1e-10, give x = 1 and y = 2.
  double M[] = {3e-10, 1e-10, 5e-10, 1e-10, 2e-10, 5e-10}, x[2];
  double_gaussgleichungssystem_loesen(2, M, x);
  EXPECT_NEAR(x[0], 1, 1e-12);
  EXPECT_NEAR(x[1], 2, 1e-12);

  double A[] = {2e-14, 1e-14, 1e-14, 2e-14}, V[4];
  jacobiverfahren(2, 0, A, V);
  EXPECT_NEAR(A[0] * 1e14, 1, 1e-12);
  EXPECT_NEAR(A[3] * 1e14, 3, 1e-12);
}

TEST_F(Matrizen, GleichungssystemeMitPivotsuche) {
  for (int n : {1, 2, 3, 10, 100}) {
    Matrix A = dominante_matrix(n);
    std::rotate(A.begin(), A.begin() + n, A.end());  // each pivot stands in another row
    const Matrix x = zufallsmatrix(n), b = produkt(n, n, 1, A, x);
    Matrix M;
    for (int i = 0; i < n; ++i) {
      M.insert(M.end(), A.begin() + i * n, A.begin() + (i + 1) * n);
      M.push_back(b[i]);
    }
    Matrix y(n);
    double_gaussgleichungssystem_loesen(n, M.data(), y.data());
    erwarte_gleich(y, x, 1e-10, "Gauss");
  }
  // The first case is solvable after a row exchange. The others are singular, with contradicting
  // rows, dependent rows, equal rows of inexact decimals or a row of zeros, and every unknown
  // comes back as -1e9.
  const struct {
    std::vector<float> M;
    float x0, x1;
  } faelle[] = {
      {{0, 1, 1, 1, 0, 2}, 2, 1},         {{1, 1, 1, 1, 1, 2}, -1e9f, -1e9f},
      {{1, 2, 3, 2, 4, 6}, -1e9f, -1e9f}, {{0.1f, 0.3f, 1, 0.1f, 0.3f, 1}, -1e9f, -1e9f},
      {{0, 0, 1, 1, 1, 2}, -1e9f, -1e9f},
  };
  for (const auto& fall : faelle) {
    std::vector<float> M = fall.M;
    Matrix D(M.begin(), M.end()), y(2);
    float x[2];
    float_gaussgleichungssystem_loesen(2, M.data(), x);
    double_gaussgleichungssystem_loesen(2, D.data(), y.data());
    EXPECT_EQ(x[0], fall.x0);
    EXPECT_EQ(x[1], fall.x1);
    EXPECT_EQ(y[0], fall.x0);
  }
}

TEST_F(Matrizen, KondensationErhaeltDieLoesung) {
  const int n = 5;
  Matrix K = dominante_matrix(n), x = zufallsmatrix(n), f = produkt(n, n, 1, K, x);
  // Eliminates the last unknown and leaves the reduced matrix at the front of the array in rows of
  // n - 1. That is why cutting off the tail is enough, and the other four unknowns must still
  // solve the smaller system.
  double_statische_kondensation(n, K.data(), f.data());
  x.pop_back();
  f.pop_back();
  K.resize((n - 1) * (n - 1));
  erwarte_gleich(produkt(n - 1, n - 1, 1, K, x), f, 1e-12, "Kondensation");
}

TEST_F(Matrizen, JacobiMitBekanntenEigenwerten) {
  const int n = 5;
  Matrix A(n * n), V(n * n);
  for (int i = 0; i < n; ++i) {
    A[i * n + i] = 2;
    if (i) A[i * n + i - 1] = A[(i - 1) * n + i] = -1;
  }
  jacobiverfahren(n, 0, A.data(), V.data());
  // The matrix with 2 on the diagonal and -1 beside it has these eigenvalues, here from 0.268 to
  // 3.732; the comparison by index also demands ascending order.
  for (int i = 0; i < n; ++i) EXPECT_NEAR(A[i * n + i], 2 - 2 * std::cos((i + 1) * M_PI / 6), 1e-12);

  // With 1 as second argument the reciprocals of the eigenvalues 3 and 1 come back. Vectors stand
  // in columns: (1, 1) belongs to 1/3 and (1, -1) to 1.
  double B[] = {2, 1, 1, 2}, W[4];
  jacobiverfahren(2, 1, B, W);
  EXPECT_NEAR(B[0], 1 / 3., 1e-15);
  EXPECT_NEAR(B[3], 1, 1e-15);
  EXPECT_EQ((std::vector<double>(W, W + 4)), (std::vector<double>{1, 1, 1, -1}));
}

// Any size of numbers, also those beyond 1e18; A v = lambda v, ascending magnitude, largest entry 1.
TEST_F(Matrizen, JacobiAufZufallsmatrizen) {
  for (double mass : {1e-20, 1., 1e9, 1e20}) {
    const int n = 40;
    Matrix A = zufallsmatrix(n * n);
    for (int i = 0; i < n; ++i)
      for (int j = 0; j <= i; ++j) A[j * n + i] = A[i * n + j] *= mass;
    Matrix E = A, V(n * n);
    jacobiverfahren(n, 0, E.data(), V.data());
    const Matrix AV = produkt(n, n, n, A, V);
    for (int j = 0; j < n; ++j) {
      double groesster = 0;
      for (int i = 0; i < n; ++i) {
        groesster = std::max(groesster, std::abs(V[i * n + j]));
        // Both sides are divided by the size of the numbers, so one tolerance fits 1e-20 as well
        // as 1e20.
        ASSERT_NEAR(AV[i * n + j] / mass, V[i * n + j] * E[j * n + j] / mass, 1e-10) << mass;
      }
      ASSERT_EQ(groesster, 1);
      ASSERT_TRUE(j == 0 || std::abs(E[(j - 1) * (n + 1)]) <= std::abs(E[j * (n + 1)]));
    }
  }
}

TEST_F(Matrizen, Cholesky) {
  constexpr int n = 20;
  const Matrix B = zufallsmatrix(n * n), x = zufallsmatrix(n);
  Matrix A(n * n), b(n);
  for (int i = 0; i < n; ++i)
    for (int j = 0; j < n; ++j) {
      for (int k = 0; k < n; ++k) A[i * n + j] += B[i * n + k] * B[j * n + k];
      // B B' alone cannot have negative eigenvalues; adding 1 on the diagonal keeps them all at 1
      // or above, so the factorisation must succeed.
      A[i * n + j] += i == j;
      b[i] += A[i * n + j] * x[j];
    }
  ASSERT_TRUE(cholesky_zerlegen(n, A.data()));
  cholesky_einsetzen(n, A.data(), b.data());
  for (int i = 0; i < n; ++i) EXPECT_NEAR(b[i], x[i], 1e-10);
  // The eigenvalues are 3 and -1, and the second pivot would be 1 - 2 * 2 = -3, which has no real
  // root.
  double unbestimmt[] = {1, 2, 2, 1};
  EXPECT_FALSE(cholesky_zerlegen(2, unbestimmt));
}
