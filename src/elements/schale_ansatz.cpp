#include "elements/schale_ansatz.h"

#include <algorithm>
#include <vector>

#include "elements/formfunktionen.h"
#include "model/matrizen.h"

namespace korvex {

namespace {

struct Stelle {
  double xi, eta, a, b;  // the strain belongs to the direction a d/dxi + b d/deta
};

constexpr double vorn = 0.21132486540518708, hinten = 0.7886751345948129, mitte = 1. / 3, innen = hinten - vorn;

std::vector<Stelle> schubstellen_bestimmen(int knoten) {
  if (knoten == 3) return {{.5, 0, 1, 0}, {.5, .5, -1, 1}, {0, .5, 0, 1}};
  if (knoten == 4) return {{.5, 0, 1, 0}, {.5, 1, 1, 0}, {0, .5, 0, 1}, {1, .5, 0, 1}};
  if (knoten == 8)
    return {{vorn, 0, 1, 0}, {hinten, 0, 1, 0}, {vorn, 1, 1, 0}, {hinten, 1, 1, 0}, {vorn, .5, 1, 0}, {hinten, .5, 1, 0},
            {0, vorn, 0, 1}, {0, hinten, 0, 1}, {1, vorn, 0, 1}, {1, hinten, 0, 1}, {.5, vorn, 0, 1}, {.5, hinten, 0, 1}};
  return {{vorn, 0, 1, 0}, {hinten, 0, 1, 0}, {hinten, vorn, -1, 1}, {vorn, hinten, -1, 1},
          {0, vorn, 0, 1}, {0, hinten, 0, 1}, {mitte, mitte, 1, 0},  {mitte, mitte, 0, 1}};
}

// Functions that spread the shear: strains along xi and eta of function i.
void schubfunktion(int knoten, int i, double x, double y, double* f) {
  const double dreieck[][2] = {{1, 0}, {0, 1}, {y, -x}, {x, 0}, {0, x}, {0, y}, {x * y, -x * x}, {y * y, -x * y}};
  const double viereck[][2] = {{1, 0}, {y, 0}, {0, 1}, {0, x}};
  std::copy_n(knoten == 4 ? viereck[i] : dreieck[i], 2, f);
}

// Membrane strains of six nodes along the three edges, each linear. Its slopes come from two places on the edge and one inside:
// so a bent triangle stays soft. Its mean is that of the element, or an even pull would not balance an even pressure: the strain
// is quadratic, and these three places with the inner one mirrored at the edge have its exact mean. Where edges are bent, each
// place counts by the length of its tangent (wachstumsdehnung): a warm triangle grows without stress.
constexpr Stelle membranstellen_sechsknoten[3][4] = {
    {{vorn, 0, 1, 0}, {hinten, 0, 1, 0}, {vorn, innen, 1, 0}, {hinten, -innen, 1, 0}},
    {{0, vorn, 0, 1}, {0, hinten, 0, 1}, {innen, vorn, 0, 1}, {-innen, hinten, 0, 1}},
    {{hinten, vorn, -1, 1}, {vorn, hinten, -1, 1}, {vorn, vorn, -1, 1}, {hinten, hinten, -1, 1}}};
constexpr double anteile_am_mittel[] = {.25, .25, (.5 + innen) / 2, (.5 - innen) / 2};

Dehnungsstelle dehnungsstelle(int knoten, const Stelle& s) {
  Dehnungsstelle d{};
  for (int k = 0; k < knoten; ++k) {
    double nach_xi, nach_eta, null;
    lokale_formfunktionen(2, knoten, k, s.xi, s.eta, 0, &d.n[k], &nach_xi, &nach_eta, &null);
    d.dn[k] = s.a * nach_xi + s.b * nach_eta;
  }
  return d;
}

// Coefficients of the functions when the strain is 1 at one place and 0 at the others: row by function, column by place.
template <class Funktion>
std::vector<double> koeffizienten_bestimmen(int n, Funktion wert) {
  std::vector<double> M(n * n);
  for (int stelle = 0; stelle < n; ++stelle)
    for (int i = 0; i < n; ++i) M[n * stelle + i] = wert(stelle, i);
  double_matrix_invertieren(n, M.data());
  return M;
}

// Eight nodes have two places on each edge and two between opposite edges. Of these only the mean counts: with their
// difference the element would be too stiff again.
void achtknotenschub_verteilen(double x, double y, double (*anteile)[2]) {
  for (int richtung = 0; richtung < 2; ++richtung, std::swap(x, y), anteile += 6) {
    const double laengs[] = {(hinten - x) / innen, (x - vorn) / innen};
    for (int i = 0; i < 2; ++i) {
      anteile[i][richtung] = (1 - y) * (laengs[i] - y);
      anteile[2 + i][richtung] = y * (laengs[i] - 1 + y);
      anteile[4 + i][richtung] = 2 * y * (1 - y);
    }
  }
}

void schub_verteilen(int knoten, const std::vector<Stelle>& stellen, const Punkttabelle& t, Schalenansatz* a) {
  const int n = static_cast<int>(stellen.size());
  const std::vector<double> koeffizienten = koeffizienten_bestimmen(n, [&](int stelle, int i) {
    const Stelle& s = stellen[stelle];
    double f[2];
    schubfunktion(knoten, i, s.xi, s.eta, f);
    return s.a * f[0] + s.b * f[1];
  });
  for (int p = 0; p < t.punkte; ++p)
    for (int i = 0; i < n; ++i) {
      double f[2];
      schubfunktion(knoten, i, t.xi[p][0], t.xi[p][1], f);
      for (int stelle = 0; stelle < n; ++stelle)
        for (int b = 0; b < 2; ++b) a->anteile[p].schub[stelle][b] += f[b] * koeffizienten[n * i + stelle];
    }
}

void membran_verteilen(const Punkttabelle& t, Schalenansatz* a) {
  for (int kante = 0; kante < 3; ++kante) {
    const Stelle* s = membranstellen_sechsknoten[kante];
    const std::vector<double> koeffizienten = koeffizienten_bestimmen(3, [&](int stelle, int i) {
      return i == 0 ? 1 : i == 1 ? s[stelle].xi : s[stelle].eta;
    });
    for (int i = 0; i < 4; ++i) {
      a->membran[4 * kante + i] = dehnungsstelle(6, s[i]);
      for (int p = 0; p < t.punkte; ++p) {
        double anteil = anteile_am_mittel[i];
        for (int b = 0; b < 2 && i < 3; ++b) anteil += (t.xi[p][b] - mitte) * koeffizienten[3 * (b + 1) + i];
        double* m = a->anteile[p].membran[4 * kante + i];
        // Along the third edge the strain is xi xi + eta eta - 2 xi eta.
        if (kante < 2) m[kante] = anteil;
        m[2] = kante < 2 ? anteil : -anteil;
      }
    }
  }
}

Schalenansatz ansatz_berechnen(int knoten, int punkte) {
  const Punkttabelle& t = schalen_punkttabelle(knoten, punkte);
  Schalenansatz a = {};
  a.punkte = &t;
  const std::vector<Stelle> stellen = schubstellen_bestimmen(knoten);
  for (std::size_t i = 0; i < stellen.size(); ++i) a.schub[i] = dehnungsstelle(knoten, stellen[i]);
  if (knoten != 8) schub_verteilen(knoten, stellen, t, &a);
  for (int p = 0; p < t.punkte && knoten == 8; ++p) achtknotenschub_verteilen(t.xi[p][0], t.xi[p][1], a.anteile[p].schub);
  if (knoten == 6) membran_verteilen(t, &a);
  return a;
}

}  // namespace

const Schalenansatz& schalenansatz(int knoten, int punkte) {
  constexpr int regeln = 10;
  static const auto alle = [] {
    std::vector<Schalenansatz> ansaetze(9 * regeln);
    for (const int n : {3, 4, 6, 8})
      for (const int regel : {an_den_knoten, 1, n % 3 == 0 ? 3 : 4, n % 3 == 0 ? 7 : 9})
        ansaetze[n * regeln + regel] = ansatz_berechnen(n, regel);
    return ansaetze;
  }();
  return alle[knoten * regeln + punkte];
}

}  // namespace korvex
