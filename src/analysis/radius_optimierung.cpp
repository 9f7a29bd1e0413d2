#include "analysis/radius_optimierung.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <vector>

#include "analysis/lagrangefaktor.h"
#include "elements/balken.h"
#include "mesh/elementmass.h"
#include "model/arbeitsfelder.h"
#include "model/element.h"
#include "model/property.h"
#include "model/protokoll.h"
#include "model/randbedingung.h"
#include "model/text.h"
#include "model/topologie.h"

namespace korvex {

namespace {

struct Balken {
  int element;
  double laenge, radius, arbeit;
};

std::vector<Balken> balken_bestimmen(int property) {
  std::vector<Balken> balken;
  for (int e = 1; e <= element_anzahl(); ++e) {
    if (elementproperty_lesen(e) != property || elementtyp_lesen(e) != E_BALKEN) continue;
    const double laenge = elementvolumen_bestimmen(E_BALKEN, elementknoten_lesen(e));
    if (laenge > 0) balken.push_back({e, laenge, *element_optimierungsradius(e), std::max(0., balken_arbeit(e))});
  }
  return balken;
}

double flaeche(const Querschnitt& q, double radius) {
  const double innen = q.wand > 0 ? radius - q.wand : 0;
  return std::numbers::pi * (radius * radius - innen * innen);
}

// The best radii are those with r^3 ~ work r. But the work of bending falls with r^4: a step straight to this aim would swing
// between two shapes for ever, while the mean of aim and radius is there at once.
double neuer_radius(const Querschnitt& q, const Balken& b, double faktor) {
  const double ziel = std::cbrt(b.arbeit * 4 / std::numbers::pi * b.radius / b.laenge / faktor), weg = q.radius / 2;
  const double neu = std::clamp(std::sqrt(b.radius * ziel), b.radius - weg, b.radius + weg);
  return std::clamp(std::max(neu, q.wand), q.radius / 10, q.radius * 10);
}

void radien_verteilen(const Querschnitt& q, const std::vector<Balken>& balken) {
  double soll = 0, arbeit = 0;
  for (const Balken& b : balken) soll += b.laenge * flaeche(q, q.radius), arbeit += b.arbeit;
  if (!(arbeit > 0)) return;  // without a load there is nothing to learn
  const double faktor = lagrangefaktor_bestimmen(soll, [&](double f) {
    double volumen = 0;
    for (const Balken& b : balken) volumen += b.laenge * flaeche(q, neuer_radius(q, b, f));
    return volumen;
  });
  for (const Balken& b : balken) *element_optimierungsradius(b.element) = static_cast<float>(neuer_radius(q, b, faktor));
}

}  // namespace

void radius_optimierung_anpassen() {
  if (!radius_optimierung() || fehler_anzahl()) return;
  debug("  Anfang Radiusoptimierung");
  for (int i = 1; i <= randbedingungen_anzahl(); ++i) {
    const int* b = randbedingungen_lesen(i);
    if (b[RW_TYP] != R_RADIUSOPTIMIERUNG) continue;
    radien_verteilen(querschnitt_lesen(b[3]), balken_bestimmen(b[3]));
  }
  debug("  Ende Radiusoptimierung");
}

}  // namespace korvex
