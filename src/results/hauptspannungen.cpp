/*
 * Stress tensors become principal, von Mises and surface values, in place or in the caller's
 * array. The core is an eigenvalue solve by Jacobi rotations on a plane or spatial tensor. Shell
 * and solid values go through it directly; at a surface, the tensor is first projected into a
 * frame built from the normal, and the plane state that results is solved. Nothing is kept between
 * calls, but the surface comparison reads the selected component from the settings.
 */
#include "results/hauptspannungen.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <limits>

#include "model/einstellungen.h"
#include "model/element.h"
#include "model/topologie.h"
#include "model/knoten.h"
#include "model/mathe.h"
#include "model/matrizen.h"
#include "model/vektor.h"

namespace korvex {

namespace {

constexpr float nullspannung = 1e-6f;

}  // namespace

void hauptspannungen_bestimmen(int dimension, float* s) {
  const int anzahl = dimension == 2 ? 3 : dimension == 3 ? 6 : 0;
  // For any dimension other than 2 and 3 the range is empty, so the test holds and three zeros
  // come out.
  if (std::none_of(s, s + anzahl, [](float x) { return std::abs(x) > nullspannung; })) {
    std::fill_n(s, 3, 0.f);
    return;
  }
  double vektoren[9];
  if (dimension == 2) {
    // {30, -10, 15} has mean 10 and radius sqrt(20² + 15²) = 25, which gives 35 and -15.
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
  // The plane solve above wrote only s[0..2], so the second surface still stands unchanged in s +
  // 3.
  hauptspannungen_bestimmen(2, s + 3);
  std::copy_n(s + 3, 3, ergebnis + 3);
}

float lstdatei_misesspannung_bestimmen(const float* s) {
  // Shears count three times: a pure xy of 10 gives sqrt(300) = 17.3, a lone xx of 100 gives 100.
  const float summe = 0.5f * quadrat(s[0] - s[1]) + 0.5f * quadrat(s[1] - s[2]) + 0.5f * quadrat(s[2] - s[0]) +
                      3 * (quadrat(s[3]) + quadrat(s[4]) + quadrat(s[5]));
  return static_cast<float>(std::sqrt(static_cast<double>(summe)));
}

void oberflaechenkoordinatensystem_bestimmen(const float* normale, double* achsen) {
  const Vektor n = vektor(normale), e3 = normiert(n);
  const bool laengs_x = std::abs(n.x) >= 0.999999;
  // Along x the projection would shrink to nothing and could not be normalised, so z takes its
  // place.
  const Vektor e1 = laengs_x ? Vektor{0, 0, 1} : normiert(Vektor{1, 0, 0} - n.x * n);
  const Vektor e2 = normiert(kreuzprodukt(e3, e1));
  for (const Vektor& e : {e1, e2, e3})
    for (const double x : {e.x, e.y, e.z}) *achsen++ = x;
}

void lstdatei_oberflaechenspannungen_bestimmen(float* ebene, const float* s, const float* normale) {
  double achsen[9];
  oberflaechenkoordinatensystem_bestimmen(normale, achsen);
  const Vektor e1 = vektor(achsen), e2 = vektor(achsen + 3);
  const auto spannungsvektor = [s](const Vektor& e) {
    return Vektor{s[0] * e.x + s[3] * e.y + s[4] * e.z, s[3] * e.x + s[1] * e.y + s[5] * e.z,
                  s[4] * e.x + s[5] * e.y + s[2] * e.z};
  };
  ebene[0] = static_cast<float>(punktprodukt(e1, spannungsvektor(e1)));
  ebene[1] = static_cast<float>(punktprodukt(e2, spannungsvektor(e2)));
  ebene[2] = static_cast<float>(punktprodukt(e1, spannungsvektor(e2)));
}

void vergleich_oberflaechenspannungen_bestimmen(const float* normale, float* spannungen, float* wert) {
  const int komponente = Ergebniskomponente_lesen();
  if (komponente < 11 || komponente > 16) return;
  const float laenge = std::sqrt(quadrat(normale[0]) + quadrat(normale[1]) + quadrat(normale[2]));
  *wert = 0;
  if (laenge < 0.1f) return;  // inside the body
  // Right as it stands if the values already lie in the surface; otherwise the projection
  // overwrites it.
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
  // Without a spatial tensor there is nothing larger to compare with, so the ratio is 1.
  if (schon_in_der_flaeche) {
    *wert = 1;
    return;
  }
  hauptspannungen_bestimmen(3, spannungen);
  // Surface values 50 and -80 against 100, 0 and -80 in space give 80 / 100 = 0.8.
  const float groesste = std::max(std::abs(spannungen[0]), std::abs(spannungen[2]));  // they descend
  *wert = std::max(std::abs(ebene[0]), std::abs(ebene[1]));
  if (groesste > 0) *wert /= groesste;
}

}  // namespace korvex
