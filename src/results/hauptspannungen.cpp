#include "results/hauptspannungen.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <limits>

#include "model/einstellungen.h"
#include "model/element.h"
#include "model/knoten.h"
#include "model/mathe.h"
#include "model/matrizen.h"

namespace korvex {

namespace {

constexpr float nullspannung = 1e-6f;

constexpr Zwischenknoten viereck8[] = {{5, 1, 2}, {6, 2, 3}, {7, 3, 4}, {8, 4, 1}};
constexpr Zwischenknoten dreieck6[] = {{4, 1, 2}, {5, 2, 3}, {6, 3, 1}};
constexpr Zwischenknoten tetraeder10[] = {{5, 1, 2}, {6, 2, 3}, {7, 3, 1}, {8, 1, 4}, {9, 2, 4}, {10, 3, 4}};
constexpr Zwischenknoten keil15[] = {{7, 1, 2},  {8, 2, 3},  {9, 3, 1},  {10, 4, 5}, {11, 5, 6},
                                     {12, 6, 4}, {13, 1, 4}, {14, 2, 5}, {15, 3, 6}};
constexpr Zwischenknoten hexaeder20[] = {{9, 1, 2},  {10, 2, 3}, {11, 3, 4}, {12, 4, 1}, {13, 5, 6}, {14, 6, 7},
                                         {15, 7, 8}, {16, 8, 5}, {17, 1, 5}, {18, 2, 6}, {19, 3, 7}, {20, 4, 8}};
constexpr Zwischenknoten pyramide13[] = {{6, 1, 2},  {7, 2, 3},  {8, 3, 4},  {9, 4, 1},
                                         {10, 1, 5}, {11, 2, 5}, {12, 3, 5}, {13, 4, 5}};

double skalarprodukt(const double* a, const double* b) { return a[0] * b[0] + a[1] * b[1] + a[2] * b[2]; }

void normieren(double* v) {
  const double laenge = std::sqrt(skalarprodukt(v, v));
  if (laenge > 0) std::for_each_n(v, 3, [&](double& x) { x /= laenge; });
}

// The largest of the three in magnitude, 0 when two share it.
float groesster_betrag(const float* s) {
  float betraege[] = {std::abs(s[0]), std::abs(s[1]), std::abs(s[2])};
  std::ranges::sort(betraege, std::greater());
  return betraege[0] > betraege[1] ? betraege[0] : 0.f;
}

}  // namespace

void hauptspannungen_bestimmen(int dimension, float* s) {
  const int anzahl = dimension == 2 ? 3 : dimension == 3 ? 6 : 0;
  if (std::none_of(s, s + anzahl, [](float x) { return std::abs(x) > nullspannung; })) {
    std::fill_n(s, 3, 0.f);
    return;
  }
  double vektoren[9];
  if (dimension == 2) {
    double A[] = {s[0], s[2], s[2], s[1]};
    jacobiverfahren(2, 0, A, vektoren);
    s[0] = static_cast<float>(std::max(A[0], A[3]));
    s[1] = static_cast<float>(std::min(A[0], A[3]));
    s[2] = 0;
  } else {
    double A[] = {s[0], s[3], s[4], s[3], s[1], s[5], s[4], s[5], s[2]};
    jacobiverfahren(3, 0, A, vektoren);
    for (int i = 0; i < 3; ++i) s[i] = static_cast<float>(A[4 * i]);
    std::sort(s, s + 3, std::greater());
    std::fill_n(s + 3, 3, -std::numeric_limits<float>::infinity());
  }
  for (int i = 0; i < 3; ++i)
    if (std::abs(s[i]) < nullspannung) s[i] = 0;
}

void lstdatei_hauptspannungen_bestimmen(int art, float* ergebnis, const float* spannungen) {
  if (art != 2 && art != 3) return;
  float s[6];
  std::copy_n(spannungen, 6, s);
  hauptspannungen_bestimmen(art, s);
  std::copy_n(s, 3, ergebnis);
  if (art == 3) return;
  hauptspannungen_bestimmen(2, s + 3);
  std::copy_n(s + 3, 3, ergebnis + 3);
}

float lstdatei_misesspannung_bestimmen(const float* s) {
  const float summe = 0.5f * quadrat(s[0] - s[1]) + 0.5f * quadrat(s[1] - s[2]) + 0.5f * quadrat(s[2] - s[0]) +
                      3 * (quadrat(s[3]) + quadrat(s[4]) + quadrat(s[5]));
  return static_cast<float>(std::sqrt(static_cast<double>(summe)));
}

void oberflaechenkoordinatensystem_bestimmen(const float* normale, double* achsen) {
  const double x = normale[0], y = normale[1], z = normale[2];
  double *e1 = achsen, *e2 = achsen + 3, *e3 = achsen + 6;
  e3[0] = x, e3[1] = y, e3[2] = z;
  normieren(e3);
  if (std::abs(x) < 0.999999) {
    e1[0] = 1 - x * x, e1[1] = -x * y, e1[2] = -x * z;
  } else {
    e1[0] = 0, e1[1] = 0, e1[2] = 1;
  }
  normieren(e1);
  e2[0] = e3[1] * e1[2] - e3[2] * e1[1];
  e2[1] = e3[2] * e1[0] - e3[0] * e1[2];
  e2[2] = e3[0] * e1[1] - e3[1] * e1[0];
  normieren(e2);
}

void lstdatei_oberflaechenspannungen_bestimmen(float* ebene, const float* s, const float* normale) {
  double achsen[9];
  oberflaechenkoordinatensystem_bestimmen(normale, achsen);
  const double tensor[3][3] = {{s[0], s[3], s[4]}, {s[3], s[1], s[5]}, {s[4], s[5], s[2]}};
  const auto komponente = [&](const double* a, const double* b) {
    const double vektor[] = {skalarprodukt(tensor[0], b), skalarprodukt(tensor[1], b), skalarprodukt(tensor[2], b)};
    return static_cast<float>(skalarprodukt(a, vektor));
  };
  ebene[0] = komponente(achsen, achsen);
  ebene[1] = komponente(achsen + 3, achsen + 3);
  ebene[2] = komponente(achsen, achsen + 3);
}

void vergleich_oberflaechenspannungen_bestimmen(const float* normale, float* spannungen, float* wert) {
  const int komponente = Ergebniskomponente_lesen();
  if (komponente < 11 || komponente > 16) return;
  const float laenge = std::sqrt(quadrat(normale[0]) + quadrat(normale[1]) + quadrat(normale[2]));
  *wert = 0;
  if (laenge < 0.1f) return;  // inside the body
  float ebene[] = {spannungen[0], spannungen[1], spannungen[3]};
  const bool schon_in_der_flaeche = laenge > 10;
  if (!schon_in_der_flaeche) lstdatei_oberflaechenspannungen_bestimmen(ebene, spannungen, normale);
  if (komponente <= 13) {
    *wert = ebene[komponente - 11];
    return;
  }
  hauptspannungen_bestimmen(2, ebene);
  if (komponente <= 15) {
    *wert = ebene[komponente - 14];
    return;
  }
  if (schon_in_der_flaeche) {
    *wert = 1;
    return;
  }
  hauptspannungen_bestimmen(3, spannungen);
  const float groesste = groesster_betrag(spannungen);
  *wert = std::max(std::abs(ebene[0]), std::abs(ebene[1]));
  if (groesste > 0) *wert /= groesste;
}

std::span<const Zwischenknoten> zwischenknoten(int elementtyp) {
  switch (elementtyp) {
    case 105: return viereck8;
    case 191: return dreieck6;
    case 107: return tetraeder10;
    case 110: return keil15;
    case 113: return hexaeder20;
    case 193: return pyramide13;
    default: return {};
  }
}

void vergleich_oberflaechenspannungen_zwischenknoten() {
  for (int e = 1; e <= element_anzahl(); ++e) {
    const int* knoten = elementknoten_lesen(e);
    for (const Zwischenknoten& z : zwischenknoten(elementtyp_lesen(e)))
      *knotenprepostergebnis(knoten[z.stelle]) =
          (*knotenprepostergebnis(knoten[z.ecke1]) + *knotenprepostergebnis(knoten[z.ecke2])) * 0.5f;
  }
}

}  // namespace korvex
