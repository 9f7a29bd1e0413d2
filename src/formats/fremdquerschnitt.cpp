/*
 * Packs beam sections into integer arrays: the length, the kind, the measures as float bits, and
 * last the direction. Since the direction is found from the length, it can be replaced later
 * whatever the kind, and compared to decide whether beams can share a property.
 */
#include "formats/fremdquerschnitt.h"

#include <algorithm>

#include "model/property.h"

namespace korvex {

namespace {

constexpr Vektor standardrichtung = {1, 2, 3};

std::vector<int> querschnitt(int art, std::initializer_list<float> werte) {
  // The length leaves itself out: a circle has 1 + 4 = 5, for kind, radius and three of direction,
  // in an array of 6.
  std::vector<int> feld = {static_cast<int>(werte.size()) + 4, art};
  for (const float x : werte) feld.push_back(float2integer(x));
  feld.resize(feld.size() + 3);
  querschnittsrichtung_setzen(feld.data(), standardrichtung);
  return feld;
}

}  // namespace

std::vector<int> querschnitt_allgemein(float a, float i11, float i12, float i22, float torsion) {
  return querschnitt(QUERSCHNITT_ALLGEMEIN, {a, i11, i12, i22, torsion});
}
std::vector<int> querschnitt_kreis(float radius) { return querschnitt(QUERSCHNITT_KREIS, {radius}); }
std::vector<int> querschnitt_rohr(float aussenradius, float wanddicke) {
  return querschnitt(QUERSCHNITT_ROHR, {aussenradius, wanddicke});
}

std::vector<int> querschnitt_rechteck(float b, float h) {
  const float a = b * h, lang = std::max(b, h), kurz = std::min(b, h), v = kurz / lang;
  // For a square the bracket is 1/3 - 0.21 · 11/12 = 0.141, times the fourth power of the side.
  const float torsion = lang * kurz * kurz * kurz * (1 / 3.f - 0.21f * v * (1 - v * v * v * v / 12));
  return querschnitt_allgemein(a, a * b * b / 12, 0, a * h * h / 12, torsion);
}

bool querschnitt_drehbar(const int* werte) {
  const Querschnitt q = querschnitt_lesen(werte);
  return q.I11 == q.I22 && q.I12 == 0;
}

bool querschnittsrichtung_passt(const int* werte, const Vektor& achse, const Vektor& richtung) {
  constexpr double cosinus_eines_grads = 0.99985;
  // Takes away the part along the axis, which needs an axis of length 1.
  const auto quer = [&](const Vektor& v) { return v - punktprodukt(v, achse) * achse; };
  const Vektor a = quer(querschnitt_lesen(werte).orientierung), b = quer(richtung);
  // Multiplying by the lengths avoids a division by zero. A direction along the axis leaves
  // nothing across, and 0 > 0 is no match.
  return punktprodukt(a, b) > cosinus_eines_grads * laenge(a) * laenge(b);
}

void querschnittsrichtung_setzen(int* werte, const Vektor& richtung) {
  // werte[0] is the index of the last value, so the three begin two before it.
  ablegen(richtung, reinterpret_cast<float*>(werte + werte[0] - 2));
}

Vektor querschnittsrichtung(int property) {
  const Querschnitt q =
      property > 0 && propertytyp_lesen(property) == PROPERTY_BALKEN ? querschnitt_lesen(property) : Querschnitt();
  return q.art ? q.orientierung : standardrichtung;
}

}  // namespace korvex
