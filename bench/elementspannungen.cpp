// Node stresses of a cube of bricks with one point next to those of the same cube with eight: a brick with one point first has
// to find out how it is bent, and does so once for all of its nodes.
//
//   Elemente   C3D8 ms   C3D8R ms   Verhaeltnis
//      64000      77.0      158.4          2.06
#include <cstdio>

#include "elements/materialwerte.h"
#include "messung.h"
#include "model/arbeitsfelder.h"
#include "model/material.h"
#include "model/parameter.h"
#include "model/property.h"
#include "model/text.h"
#include "model/topologie.h"
#include "results/knotenspannungen.h"

using namespace korvex;

namespace {

double knotenspannungen_messen(int typ, const Wuerfel& w) {
  parameter_initialisieren();
  daten_initialisieren();
  const int stahl[] = {4, ISOTROP, float2integer(210000), float2integer(0.3f), float2integer(-275)};
  const int material = material_schreiben("STAHL");
  materialwerte_schreiben(MATERIAL_ELASTIZITAET, stahl);
  const int property = property_schreiben("P", PROPERTY_SOLID, material);
  propertyphysik_schreiben(property, PHYSIK_STRUKTUR);
  wuerfel_anlegen(
      w, 1, [=](int) { return property; }, typ);
  zusatzknoten_schreiben(-1, 3 * knoten_anzahl() + 1);
  for (int k = 1; k <= knoten_anzahl(); ++k) {
    *knotenfreiheitsgrad(k) = 3 * (k - 1) + 1;
    knotenphysik_schreiben(k, STRUKTURKNOTEN);
  }
  berechnungsgroessen_dimensionieren(1, 3 * knoten_anzahl());
  for (int k = 1; k <= knoten_anzahl(); ++k) knotenberechnungsgroessen(k)[k % 3] = 1e-3f * static_cast<float>(k % 7);
  return dauer([] { knotenspannungen_bestimmen(); }, 7);
}

}  // namespace

int main() {
  std::printf("Elemente   C3D8 ms   C3D8R ms   Verhaeltnis\n");
  const Wuerfel w{40};
  const double voll = knotenspannungen_messen(E_HEXAEDER8, w), reduziert = knotenspannungen_messen(E_HEXAEDER8_REDUZIERT, w);
  std::printf("%8i %9.1f %10.1f %13.2f\n", w.elemente(), 1e3 * voll, 1e3 * reduziert, reduziert / voll);
}
