/*
 * Separates the bending and shear strains that a curved shell has merely from being stretched from
 * those its layers respond to. One Woelbungsanteil serves both directions: woelbung_abziehen
 * corrects the strains before the section is computed, and woelbung_zurueckgeben carries
 * resultants and stiffness back afterwards. Both must get the same one, or forces and strains no
 * longer match.
 */
#include "elements/schale_woelbung.h"

#include <algorithm>
#include <cmath>

namespace korvex {

Woelbungsanteil woelbungsanteil_bestimmen(const Schnittort& ort) {
  constexpr double kaum = 1e-6;
  const auto [x, y, xy, schraeg_x, schraeg_y] = ort.woelbung;
  const double dicke = ort.dicke > 0 ? ort.dicke : schalendicke(ort.property);
  if (std::max(dicke * std::max({std::abs(x), std::abs(y), std::abs(xy)}), std::hypot(schraeg_x, schraeg_y)) < kaum)
    return {true, {}};
  double quer = 0;  // the shell gets thinner by this share of a strain in its plane
  schichten_durchlaufen(ort, [&](const Schicht& s) {
    double D[25];
    if (s.nummer != 0 || !schale_materialmatrix(s.material, 0, ort.temperatur[0], D, s.normale)) return;
    // D is 5 by 5, so this is D12 / D22. A ratio of 0.3 gives quer = 0.3 / 0.7 = 0.43; without
    // usable values quer stays 0.
    const double nu = D[1] / D[6];
    quer = nu / (1 - nu);
  });
  return {false,
          {{-(2 + quer) * x, -quer * x, -xy / 2},
           {-quer * y, -(2 + quer) * y, -xy / 2},
           {-(1 + quer) * xy, -(1 + quer) * xy, -x - y},
           {-schraeg_x, 0, -schraeg_y / 2},
           {0, -schraeg_y, -schraeg_x / 2}}};
}

// The shares carry their minus sign already, hence the sum.
void woelbung_abziehen(const Woelbungsanteil& w, double* dehnung) {
  for (int i = 0; i < 5 && !w.eben; ++i)
    for (int j = 0; j < 3; ++j) dehnung[3 + i] += w.anteil[i][j] * dehnung[j];
}

// With strains e' = L e, the resultants are L' k and the stiffness L' C L: columns first, then
// rows. A share of -0.02 and a bending stiffness of 100 add 0.04 to the membrane stiffness.
void woelbung_zurueckgeben(const Woelbungsanteil& w, Schalenschnitt* schnitt, double* kraft) {
  if (w.eben) return;
  auto& C = schnitt->steifigkeit;
  for (int i = 0; i < 5; ++i)
    for (int j = 0; j < 3; ++j) {
      kraft[j] += w.anteil[i][j] * kraft[3 + i];
      for (int r = 0; r < 8; ++r) C[r][j] += w.anteil[i][j] * C[r][3 + i];
    }
  for (int i = 0; i < 5; ++i)
    for (int j = 0; j < 3; ++j)
      for (int r = 0; r < 8; ++r) C[j][r] += w.anteil[i][j] * C[3 + i][r];
}

std::array<double, 3> waermekruemmung_bestimmen(const Schnittort& ort, const double* dehnung) {
  const auto [x, y, xy, schraeg_x, schraeg_y] = ort.woelbung;
  const double schub = dehnung[2] * xy / 4;
  double e[8] = {dehnung[0],
                 dehnung[1],
                 dehnung[2],
                 dehnung[0] * x + schub,
                 dehnung[1] * y + schub,
                 ((dehnung[0] + dehnung[1]) * xy + (x + y) * dehnung[2]) / 2};
  woelbung_abziehen(woelbungsanteil_bestimmen(ort), e);
  return {e[3], e[4], e[5]};
}

}  // namespace korvex
