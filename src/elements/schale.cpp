#include "elements/schale.h"

#include "elements/aufbauart.h"
#include "elements/elementfehler.h"
#include "elements/materialwerte.h"
#include "elements/direktor.h"
#include "elements/schale_drehung.h"
#include "elements/schale_spin.h"
#include "elements/schale_system.h"
#include "model/arbeitsfelder.h"
#include "model/topologie.h"

namespace korvex {

namespace {

// A director that turns far moves on a sphere, so the force on it resists or helps further turns. Nothing resists a spin of the
// node about it. A linear computation leaves that at rest, but here the node would wander with every iteration: the matrix
// holds it, not the force, so the solution stays the same. Where a support or another element has a say in the rotation, a
// hold would be in their way: a part of every rotation is spin wherever the director leans.
template <int N>
void grosse_drehungen_eintragen(const Schalenelement& e, const Schalensystem<N>& s, double* K) {
  constexpr int n = 6 * N;
  constexpr double halt = 100;  // times as stiff as the shell
  for (int k = 0; k < N; ++k) {
    const int d = N + k, knoten = e.knoten[k + 1];
    const Vektor ruhe = schalendirektor(e, k), jetzt = ruhe + Vektor{e.weg[0][d], e.weg[1][d], e.weg[2][d]};
    const Vektor kraft = {-s.f[s.direktor(0, k)], -s.f[s.direktor(1, k)], -s.f[s.direktor(2, k)]};
    double H[3][3], *block = K + (n + 1) * (6 * k + 3);
    direktorkruemmung(ruhe, vektor(knotenberechnungsgroessen(knoten) + 3), kraft, H);
    const Vektor spin = schalenspin_ist_frei(knoten) ? spinrichtung(jetzt, e.drehung[k]) : Vektor{};
    const double t[] = {spin.x, spin.y, spin.z}, steifigkeit = block[0] + block[n + 1] + block[2 * (n + 1)];
    for (int i = 0; i < 3; ++i)
      for (int j = 0; j < 3; ++j) H[i][j] += halt * steifigkeit * t[i] * t[j];
    for (int i = 0; i < 3; ++i)
      for (int j = 0; j < 3; ++j) block[n * i + j] += H[i][j];
  }
}

void schalensteifigkeit(int element, bool endlich, const Plastizitaetsfeld& feld, double* K, double* f) {
  Schalenelement e;
  schalenelement_lesen(element, endlich, &e);
  std::fill_n(K, 36 * e.anzahl * e.anzahl, 0.);
  std::fill_n(f, 6 * e.anzahl, 0.);
  mit_schalenknoten(e.anzahl, [&]<int N>() {
    Schalensystem<N> s;
    if (schalensystem_bestimmen(e, schalenpunkte(e.typ, N), feld, &s)) {
      kraefte_umrechnen(e, s, f);
      if (!aufbau_ohne_matrix()) auf_freiheitsgrade_umrechnen(e, s, K);
      if (endlich && !aufbau_ohne_matrix()) grosse_drehungen_eintragen(e, s, K);
      schalenspin_binden(e, K, f);
    }
  });
}

// Mass of the section per area, and its first and second moment.
std::array<double, 3> massen_bestimmen(const Schalenelement& e, const Schalenpunkt& p) {
  std::array<double, 3> massen{};
  schichten_durchlaufen(e.property, [&](const Schicht& s) {
    double dichte = 0;
    if (s.material > 0) strukturdichte(s.material, schnittort_bestimmen(e, p).temperatur[0], &dichte);
    for (std::size_t i = 0; i < 3; ++i) massen[i] += dichte * s.momente()[i];
  });
  return massen;
}

// Of types with one point for the stiffness too: with one for the mass, patterns of motion would have none, and a run over time
// that begins with a load needs it for each.
constexpr int massenpunkte(int typ) {
  const int grundtyp = elementgestalt(typ).grundtyp;
  return grundtyp == E_DREIECK3 ? 3 : grundtyp == E_VIERECK4 ? 4 : grundtyp == E_DREIECK6 ? 7 : 9;
}

}  // namespace

void allgemeine_schale_steifigkeit(int element, double* matrix, double* vektor) {
  schalensteifigkeit(element, aufbau_mit_grossen_wegen(), plastizitaetsfeld_bestimmen(element), matrix, vektor);
}

void mindlin_reisser_schale_steifigkeit(int element, double* matrix, double* vektor) {
  schalensteifigkeit(element, false, {}, matrix, vektor);
}

void schale_masse(int element, double* matrix) {
  Schalenelement e;
  schalenelement_lesen(element, false, &e);
  mit_schalenknoten(e.anzahl, [&]<int N>() {
    const Schalenansatz& ansatz = schalenansatz(N, massenpunkte(e.typ));
    Schalensystem<N> s;
    for (int punkt = 0; punkt < ansatz.punkte->punkte; ++punkt) {
      Schalenpunkt p;
      if (!schalenpunkt_bestimmen<N>(e, ansatz, punkt, &p)) return elementfehler(element, element_entartet);
      const std::array<double, 3> m = massen_bestimmen(e, p);
      for (int i = 0; i < N; ++i)
        for (int j = 0; j < N; ++j)
          for (int c = 0; c < 3; ++c) {
            const double anteil = p.flaeche * p.n[i] * p.n[j];
            s.K[s.ort(c, i)][s.ort(c, j)] += anteil * m[0];
            s.K[s.ort(c, i)][s.direktor(c, j)] += anteil * m[1];
            s.K[s.direktor(c, i)][s.ort(c, j)] += anteil * m[1];
            s.K[s.direktor(c, i)][s.direktor(c, j)] += anteil * m[2];
          }
    }
    auf_freiheitsgrade_umrechnen(e, s, matrix);
  });
}

}  // namespace korvex
