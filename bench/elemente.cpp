// Time for the stiffness and force of one solid or shell, on one core, next to the textbook way: B'DB by the BLAS at every
// integration point, with B and D ready made.
//
//   typ   us/Element   gegen BLAS   us einzeln
//   112         1.50         0.46         3.78
//
// "einzeln" goes point by point, as when the stiffness follows the temperature.
#include <cblas.h>

#include <algorithm>
#include <cstdio>
#include <vector>

#include "elements/formfunktionen.h"
#include "elements/materialwerte.h"
#include "elements/strukturelement.h"
#include "elements/volumen.h"
#include "model/arbeitsfelder.h"
#include "model/element.h"
#include "model/knoten.h"
#include "model/material.h"
#include "model/matrizen.h"
#include "model/property.h"
#include "model/text.h"
#include "platform/uhr.h"

using namespace korvex;

namespace {

// The values come in threes: modulus, Poisson's ratio, temperature. The leading count includes the
// word ISOTROP, so one row gives 4 and two give 7.
int material_anlegen(const std::vector<float>& zeilen) {
  std::vector<int> woerter = {static_cast<int>(zeilen.size()) + 1, ISOTROP};
  for (const float wert : zeilen) woerter.push_back(float2integer(wert));
  const int m = material_schreiben("STAHL");
  // Takes no material number, so it has to follow the creation of the material it is meant for;
  // the property values below work the same way.
  materialwerte_schreiben(MATERIAL_ELASTIZITAET, woerter.data());
  return m;
}

int property_anlegen(bool schale, int material) {
  const int werte[] = {2, float2integer(0.1f), 5};
  const int p = property_schreiben("P", schale ? PROPERTY_SCHALE : PROPERTY_SOLID, material);
  propertywerte_schreiben(werte);
  return p;
}

int element_anlegen(int typ, bool schale, int anzahl, int property) {
  std::vector<int> satz = {typ, 1, property, anzahl};
  for (int k = 0; k < anzahl; ++k) {
    double x[3];
    // Types above 200 take the reference positions of the type 100 lower, 212 those of 112.
    knotenstuetzstellen_bestimmen(schale ? 2 : 3, typ > 200 ? typ - 100 : typ, k, &x[0], &x[1], &x[2]);
    // Slants the element, so that its edges are not all parallel to the axes and the mapping has
    // mixed terms.
    const float xyz[] = {static_cast<float>(x[0] + 0.1 * x[1]), static_cast<float>(x[1] - 0.2 * x[2]), static_cast<float>(x[2])};
    satz.push_back(knoten_schreiben(k + 1, xyz));
  }
  return element_schreiben(satz.data());
}

// Best of five rounds, in microseconds per call.
template <class F>
double mikrosekunden(F&& f) {
  // A single call is too short for the clock, so 5000 are timed together: 7.5 ms for a round are
  // 1.5 microseconds per call.
  double beste = 1e9;
  for (int runde = 0; runde < 5; ++runde) {
    constexpr int aufrufe = 5000;
    const double start = uhr_sekunden();
    for (int i = 0; i < aufrufe; ++i) f();
    beste = std::min(beste, (uhr_sekunden() - start) / aufrufe * 1e6);
  }
  return beste;
}

// The first product overwrites DB (factor 0), the second adds to K (factor 1), which is why K is
// cleared before the points. The entries are arbitrary, as only the time matters; for 112, r is 6
// and n is 24.
double mit_blas(int r, int n, int punkte) {  // r strains
  std::vector<double> B(r * n, 1e-3), D(r * r, 1), DB(r * n), K(n * n);
  return mikrosekunden([&] {
    std::fill(K.begin(), K.end(), 0.);
    for (int p = 0; p < punkte; ++p) {
      cblas_dgemm(CblasRowMajor, CblasNoTrans, CblasNoTrans, r, n, r, 1, D.data(), r, B.data(), n, 0, DB.data(), n);
      cblas_dgemm(CblasRowMajor, CblasTrans, CblasNoTrans, n, n, r, 1, B.data(), n, DB.data(), n, 1, K.data(), n);
    }
  });
}

}  // namespace

int main() {
  // Keeps the BLAS on one core, or the comparison would be with several.
  openblas_set_num_threads(1);
  std::printf("typ   us/Element   gegen BLAS   us einzeln\n");
  struct {
    int typ, knoten, punkte;
  } constexpr formen[] = {{106, 4, 4}, {107, 10, 4}, {109, 6, 6}, {110, 15, 21}, {112, 8, 8}, {212, 8, 8}, {113, 20, 27},
                          {103, 3, 3}, {203, 3, 1},  {104, 4, 4}, {204, 4, 1},   {191, 6, 3}, {105, 8, 4}};
  for (const auto& form : formen) {
    // A fresh model for each form, so that nodes and unknowns are numbered from 1 again.
    parameter_initialisieren();
    daten_initialisieren();
    // The first has one row and thus constant stiffness; the second falls from 210000 at 0 to
    // 200000 at 100 degrees.
    const int gleich = material_anlegen({210000, 0.3f, -275}), wechselnd = material_anlegen({210000, 0.3f, 0, 200000, 0.3f, 100});
    // Six unknowns per node mark a shell here, and every choice between shell and solid below
    // rests on that.
    const int d = strukturfreiheitsgrade(form.typ);
    const int e = element_anlegen(form.typ, d == 6, form.knoten, property_anlegen(d == 6, gleich));
    zusatzknoten_schreiben(-1, d * form.knoten + 1);
    for (int k = 1; k <= form.knoten; ++k) *knotenfreiheitsgrad(k) = d * (k - 1) + 1;
    berechnungsgroessen_dimensionieren(1, d * form.knoten);
    temperatur_dimensionieren(form.knoten);
    strukturelemente_vorbereiten();

    double K[elementmatrix_woerter], f[elementvektor_woerter];
    const auto rechnen = [&] { struktur_steifigkeitsmatrix_und_vektor_erzeugen(e, K, f); };
    const double schnell = mikrosekunden(rechnen);
    // Switches the element to the material that varies with temperature; the fast time has to be
    // taken before this.
    propertymaterial_aendern(elementproperty_lesen(e), wechselnd);
    parameter_schreiben(321, 1);
    // Eight strains for a shell, six for a solid. The ratio printed below 1 means faster than the
    // BLAS way.
    const double einzeln = mikrosekunden(rechnen), blas = mit_blas(d == 6 ? 8 : 6, d * form.knoten, form.punkte);
    std::printf("%i %12.2f %12.2f %12.2f\n", form.typ, schnell, schnell / blas, einzeln);
  }
}
