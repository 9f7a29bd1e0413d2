// What yielding costs, on one core: a return to the yield surface with its tangent next to one LAPACK solve of the textbook's
// system (stresses, plastic increment and back stresses as unknowns), and a C3D8 that yields next to an elastic one.
//
//   Komponenten  Verfestigung   us/Punkt   gegen LAPACK
//             6             1       0.92           2.28
#include <algorithm>
#include <array>
#include <cstdio>
#include <vector>

#include "elements/materialwerte.h"
#include "elements/plastizitaet.h"
#include "elements/strukturelement.h"
#include "elements/volumen_material.h"
#include "model/arbeitsfelder.h"
#include "model/element.h"
#include "model/knoten.h"
#include "model/material.h"
#include "model/matrizen.h"
#include "model/property.h"
#include "platform/uhr.h"

// Measures the material law alone at one point and then inside a whole element. punkt_messen sets
// the time of plastische_spannung against lapack, a dense system with as many unknowns as the
// textbook's; wuerfel_messen computes stiffness and forces of one cube with given displacements,
// with and without a yield curve. Both take their material from metall and their timing from
// mikrosekunden. LAPACK gets each argument by address and works in place: the matrix is replaced
// by its factors and the right side by the solution.
extern "C" void dgesv_(const int* n, const int* nrhs, double* a, const int* lda, int* ipiv, double* b, const int* ldb, int* info);

using namespace korvex;

namespace {

// Best of five rounds, in microseconds per call.
template <class F>
double mikrosekunden(F&& f) {
  double beste = 1e9;
  for (int runde = 0; runde < 5; ++runde) {
    constexpr int aufrufe = 20000;
    const double start = uhr_sekunden();
    for (int i = 0; i < aufrufe; ++i) f();
    beste = std::min(beste, (uhr_sekunden() - start) / aufrufe * 1e6);
  }
  return beste;
}

double lapack(int n) {
  std::vector<double> K(n * n), x(n);
  std::vector<int> tausch(n);
  return mikrosekunden([&] {
    // Filled again for each call, since the solve before has overwritten it. Every (n + 1)th entry
    // lies on the diagonal. At the largest size, n = 13, the others of a row add up to 1.2 against
    // 2, so the matrix stays regular.
    for (int i = 0; i < n * n; ++i) K[i] = i % (n + 1) ? 0.1 : 2;
    const int eins = 1;
    int info;
    dgesv_(&n, &eins, K.data(), &n, tausch.data(), x.data(), &n, &info);
  });
}

int metall(int verfestigung) {
  // The first word counts those that follow, 4 here and 7 in the curve; adding a value means
  // raising it. Reals go through float2integer, as the record is made of integers.
  const int elastisch[] = {4, ISOTROP, float2integer(210000), float2integer(0.3f), float2integer(-275)};
  const int kurve[] = {
      7, verfestigung, float2integer(200), 0, float2integer(-275), float2integer(400), float2integer(0.1f), float2integer(-275)};
  const int m = material_schreiben("METALL");
  materialwerte_schreiben(MATERIAL_ELASTIZITAET, elastisch);
  // With 0 there is no curve, and the material stays elastic.
  if (verfestigung) materialwerte_schreiben(MATERIAL_PLASTIZITAET, kurve);
  return m;
}

template <int N>
void punkt_messen(int verfestigung) {
  double fest[36], D[36], spannung[6];
  const int m = metall(verfestigung);
  solid_materialmatrix(m, 0, 0, fest);
  // 0.01 * 210000 = 2100 is far above the 200 at which the curve starts, so the point yields. The
  // state before is zero in each call, which makes all calls do the same work.
  const double dehnung[] = {0.01, -0.004, 0.002, 0.006, -0.003, 0.005};
  const float vorher[13] = {};
  float jetzt[13];
  const double zeit = mikrosekunden([&] {
    // Picks the N components out of the 6 x 6 matrix of the solid, anew for each call because D is
    // handed over for writing. For N = 5, i = 7 is row 1, column 2.
    for (int i = 0; i < N * N; ++i) D[i] = fest[6 * plastische_stelle<N>(i / N) + plastische_stelle<N>(i % N)];
    plastische_spannung<N>(m, 0, dehnung, {vorher, jetzt}, D, spannung);
  });
  std::printf("%11i %13i %10.2f %14.2f\n", N, verfestigung, zeit, zeit / lapack(verfestigung == 1 ? N + 1 : 2 * N + 1));
}

double wuerfel_messen(int verfestigung) {
  parameter_initialisieren();
  daten_initialisieren();
  plastizitaet_definieren();
  const int p = property_schreiben("P", PROPERTY_SOLID, metall(verfestigung));
  std::vector<int> satz = {112, 1, p, 8};
  for (const auto& [x, y, z] :
       {std::array{0, 0, 0}, {1, 0, 0}, {1, 1, 0}, {0, 1, 0}, {0, 0, 1}, {1, 0, 1}, {1, 1, 1}, {0, 1, 1}}) {
    const float xyz[] = {static_cast<float>(x), static_cast<float>(y), static_cast<float>(z)};
    // The record begins with four words, so its length less 3 numbers the nodes from 1 to 8.
    satz.push_back(knoten_schreiben(static_cast<int>(satz.size()) - 3, xyz));
  }
  const int e = element_schreiben(satz.data());
  // Three unknowns per node: node 1 starts at 1, node 8 at 22, and the last one is 24.
  for (int k = 1; k <= 8; ++k) *knotenfreiheitsgrad(k) = 3 * k - 2;
  zusatzknoten_schreiben(-1, 25);
  berechnungsgroessen_dimensionieren(1, 24);
  // Uneven displacements between 0 and 0.04 on an edge of 1: strains of some percent, enough to
  // yield where there is a curve.
  for (int k = 1; k <= 8; ++k)
    for (int d = 0; d < 3; ++d) knotenberechnungsgroessen(k)[d] = 0.01f * static_cast<float>((k * (d + 2)) % 5);
  strukturelemente_vorbereiten();
  double K[elementmatrix_woerter], f[elementvektor_woerter];
  return mikrosekunden([&] { struktur_steifigkeitsmatrix_und_vektor_erzeugen(e, K, f); });
}

}  // namespace

int main() {
  parameter_initialisieren();
  daten_initialisieren();
  std::printf("Komponenten  Verfestigung   us/Punkt   gegen LAPACK\n");
  for (const int verfestigung : {1, 2}) {
    punkt_messen<1>(verfestigung);
    punkt_messen<5>(verfestigung);
    punkt_messen<6>(verfestigung);
  }
  const double elastisch = wuerfel_messen(0), fliessend = wuerfel_messen(1);
  std::printf("\nC3D8: elastisch %.2f us, fliessend %.2f us, Verhaeltnis %.1f\n", elastisch, fliessend, fliessend / elastisch);
}
