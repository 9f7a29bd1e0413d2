/*
 * Spares a linear run over time the repeated assembly of its elements. matrix_bleibt decides
 * whether K and M hold for the whole run; schrittmatrix_bilden then adds them up to the matrix of
 * a time step, and schrittkraefte_einbauen brings what the last state contributes to the
 * right-hand side. Both take their factors from the same step data, and must go on doing so, or
 * matrix and vector would belong to different equations. In a run of heat alone M holds the heat
 * capacities.
 */
#include "analysis/bleibende_matrix.h"

#include <algorithm>
#include <vector>

#include "analysis/inertia_relief.h"
#include "analysis/newmark.h"
#include "analysis/physik.h"
#include "elements/materialwerte.h"
#include "elements/waerme.h"
#include "model/arbeitsfelder.h"
#include "model/material.h"
#include "model/property.h"
#include "model/randbedingung.h"
#include "platform/faeden.h"
#include "solver/gradientenverfahren.h"

namespace korvex {

namespace {

template <int physik>
bool nur_mit(int property) {
  // Shells and plane elements are allowed beside the one physics; any other bit that is left over
  // rules the property out.
  return (propertyphysik_lesen(property) & ~(physik | PHYSIK_ALS_SCHALE | PHYSIK_EBENES_ELEMENT)) == 0;
}

bool gleich_leitendes_material(int material) { return !waerme_haengt_an_temperatur(material); }

// Loads and supports, whatever their amplitudes, and what ties nodes together for good.
bool bedingung_laesst_matrix(int bedingung) {
  // A kind that is not listed here makes the run assemble anew, so a new one belongs in the list
  // only if it leaves the matrix as it is.
  constexpr int arten[] = {R_VERSCHIEBUNG,   R_ZYLINDERLAGERUNG, R_PUNKTLAST, R_FLAECHENLAST, R_SCHWERKRAFT,
                           R_PROPERTYSYSTEM, R_KONTAKT_FEST,     R_AMPLITUDE, R_GLEICHUNG,    R_TEMPERATUR};
  return std::ranges::count(arten, randbedingungstyp_lesen(bedingung)) > 0;
}

// Where the matrix stays, a structure has no temperature.
bool nur_waerme() { return temperatur_definiert(); }

// The minus in x cancels that of the product: 300 degrees and a step of 0.5 give x = -600, and the
// vector gains C times 600.
void waermestrom_einbauen(const double* C, double* vektor) {
  const Waermeschritt schritt = waermeschritt_lesen();
  std::vector<double> x(vektorlaenge());  // f = - C x
  for (int k = 1; k <= grafzeiger_lesen()[0]; ++k)
    if (temperaturknoten(k)) x[ersterknotenfreiheitsgrad(k)] = -ausgangstemperatur(k, schritt) / schritt.dt;
  bvek_minus_Amat_mal_xvek(C, vektor, x.data());
}

}  // namespace

bool matrix_bleibt() {
  // Looks for the first one that does not fit; 0 means there is none, so an empty list passes.
  const auto alle = [](int anzahl, bool (*passt)(int)) { return ersten_suchen(anzahl, [=](int i) { return !passt(i); }) == 0; };
  return !stationaer() && !inertia_relief_verlangt() && !geometrisch_nichtlinear() && !topologie_optimierung() &&
         !radius_optimierung() && parameter_lesen(P_MATRIXAUSGABE) == 0 &&
         alle(property_anzahl(), nur_waerme() ? nur_mit<PHYSIK_TEMPERATUR> : nur_mit<PHYSIK_STRUKTUR>) &&
         alle(material_anzahl(), nur_waerme() ? gleich_leitendes_material : lineares_material) &&
         alle(randbedingungen_anzahl(), bedingung_laesst_matrix);
}

double schrittweite_der_matrix() { return nur_waerme() ? waermeschritt_lesen().dt : newmark_lesen().dt; }

void schrittmatrix_bilden(const double* K, const double* M, double* matrix) {
  const Newmark nm = newmark_lesen();
  // Damping goes with the stiffness and so only scales K. With shares of 0.02 for damping and 400
  // for inertia, K = 10 and M = 3 give 10.2 + 1200 = 1210.2.
  const double von_K = nur_waerme() ? 1 : 1 + daempfungsanteil(nm).matrix;
  const double von_M = nur_waerme() ? 1 / schrittweite_der_matrix() : traegheitsanteil(nm).matrix;
  parallel_schleife(1, grafadresse_lesen()[0], 1 << 20, [&](long long von, long long bis) {
    for (long long i = von; i <= bis; ++i) matrix[i] = von_K * K[i] + von_M * M[i];
  });
}

void schrittkraefte_einbauen(const double* K, const double* M, double* vektor) {
  if (nur_waerme()) return waermestrom_einbauen(M, vektor);
  const Newmark nm = newmark_lesen();
  const Newmarkanteil daempfung = daempfungsanteil(nm), traegheit = traegheitsanteil(nm);
  std::vector<double> x(vektorlaenge()), y(vektorlaenge());  // f = - K x - M y
  for (int k = 1; k <= grafzeiger_lesen()[0]; ++k)
    for (int i = 0; strukturknoten(k) && i < strukturphysik.am_knoten(k).anzahl; ++i) {
      // The sets of values of a node lie z apart, so from u the velocity and acceleration of the
      // same degree of freedom are reached in steps of z.
      const int g = ersterknotenfreiheitsgrad(k) + i, z = knotenfreiheitsgradanzahl(k);
      const float* u = knotenberechnungsgroessen(k) + i;
      // Subtracting K x takes off the elastic forces K u and adds the damping that comes from the
      // last state; y has only such a share, that of inertia. Degrees of freedom outside the
      // structure keep 0 in both.
      x[g] = static_cast<double>(*u) - newmark_verlauf(daempfung, u, z);
      y[g] = -newmark_verlauf(traegheit, u, z);
    }
  bvek_minus_Amat_mal_xvek(K, vektor, x.data());
  bvek_minus_Amat_mal_xvek(M, vektor, y.data());
}

}  // namespace korvex
