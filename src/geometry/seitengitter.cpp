/*
 * Covers a face between four edges with a grid of four-sided elements. Each edge is divided by
 * itself, and its points get surface parameters that run on without a jump around the loop. The
 * inner nodes blend the parameters of the four sides and are then put on the surface, while the
 * nodes of the border keep the points of the edges. Nodes are written row by row, and the elements
 * count on that order.
 */
#include "geometry/seitengitter.h"

#include <cmath>

#include "editing/elementbau.h"
#include "geometry/geonetz.h"
#include "geometry/plannetz.h"

namespace korvex {

namespace {

struct Seitenpunkt {
  double anteil;  // of the edge's length
  Vektor ort;
  Flaechenort uv;
};
using Seite = std::vector<Seitenpunkt>;

// Points of an edge as it is run around the face.
Seite seite_teilen(const Grundlinie& linie, int teile, double verzerrung) {
  // A negative grading is turned over but keeps its sign: -2 goes on as -0.5, and 2 stays 2.
  const float ende_zu_anfang = static_cast<float>(verzerrung < 0 ? 1 / verzerrung : verzerrung);
  std::vector<double> anteile = {0};
  for (int i = 1; i <= teile; ++i) anteile.push_back(verzerrungsfaktor(i, teile, ende_zu_anfang));
  Seite seite;
  // seite.size() is still the index of this point here, as the arguments are evaluated before the
  // vector grows.
  for (const double t : parameter_nach_laenge(linie, anteile))
    seite.push_back({anteile[seite.size()], linienpunkt_bestimmen(linie, t), {}});
  return seite;
}

// The surface's parameters run on from point to point, also across the place where it closes.
void orte_bestimmen(const Grundflaeche& f, std::array<Seite, 4>& seiten) {
  const Flaechenort* voriger = nullptr;
  for (Seite& seite : seiten)
    for (Seitenpunkt& p : seite) {
      p.uv = flaechenort_bestimmen(f, p.ort, voriger);
      // Whole periods are taken off until the step is half a period at most: with period 1, 0.05
      // after 0.95 becomes 1.05.
      for (int c = 0; c < 2 && voriger; ++c)
        if (f.periode[c] > 0) p.uv[c] -= f.periode[c] * std::round((p.uv[c] - (*voriger)[c]) / f.periode[c]);
      voriger = &p.uv;
    }
}

// Between the four sides: what opposite ones give, less what their corners give twice.
template <class Wert>
double dazwischen(double r, double s, const Seitenpunkt& unten, const Seitenpunkt& rechts, const Seitenpunkt& oben,
                  const Seitenpunkt& links, const std::array<Seite, 4>& seiten, Wert wert) {
  const double ecken = (1 - s) * ((1 - r) * wert(seiten[0].front()) + r * wert(seiten[1].front())) +
                       s * (r * wert(seiten[2].front()) + (1 - r) * wert(seiten[3].front()));
  return (1 - s) * wert(unten) + s * wert(oben) + (1 - r) * wert(links) + r * wert(rechts) - ecken;
}

bool sind_geschlossen(const std::vector<Grundlinie>& linien) {
  double umfang = 0, luecken = 0;
  for (std::size_t i = 0; i < linien.size(); ++i) {
    umfang += linienlaenge(linien[i], 10);
    luecken += laenge(linienpunkt_bestimmen(linien[i], 1) - linienpunkt_bestimmen(linien[(i + 1) % linien.size()], 0));
  }
  return luecken < 1e-4 * umfang;
}

}  // namespace

bool grundflaeche_vernetzen(const Freiformflaeche& f, const std::array<int, 2>& teile,
                            const std::array<double, 4>& verzerrungen) {
  const auto [n, m] = teile;
  if (f.linien.size() != 4 || n < 1 || m < 1 || !sind_geschlossen(f.linien)) return false;
  std::array<Seite, 4> seiten;
  for (int i = 0; i < 4; ++i) {
    const double g = verzerrungen[i];
    // Sides 2 and 3 run against the grid, so a ratio of 2 becomes 0.5 there. A negative grading is
    // alike from both ends and stays.
    seiten[i] = seite_teilen(f.linien[i], teile[i % 2], i >= 2 && g > 0 ? 1 / g : g);
  }
  orte_bestimmen(f.form, seiten);
  geofelder_auf_null_setzen();
  for (int j = 0; j <= m; ++j)
    for (int i = 0; i <= n; ++i) {
      const Seitenpunkt &unten = seiten[0][i], &rechts = seiten[1][j], &oben = seiten[2][n - i], &links = seiten[3][m - j];
      // s is read off the line from the left point to the right one, then r off the line from
      // bottom to top. Sides 2 and 3 count from the far corner, hence 1 - anteil.
      const double s = (1 - unten.anteil) * (1 - links.anteil) + unten.anteil * rechts.anteil;
      const double r = (1 - s) * unten.anteil + s * (1 - oben.anteil);
      const auto parameter = [&](int c) {
        return dazwischen(r, s, unten, rechts, oben, links, seiten, [=](const Seitenpunkt& p) { return p.uv[c]; });
      };
      const Vektor p = j == 0   ? unten.ort
                       : j == m ? oben.ort
                       : i == 0 ? links.ort
                       : i == n ? rechts.ort
                                : flaechenpunkt_bestimmen(f.form, {parameter(0), parameter(1)});
      const float rs[] = {static_cast<float>(r), static_cast<float>(s)};
      float xyz[3];
      ablegen(p, xyz);
      geoknoten_schreiben(0, rs, xyz);
    }
  for (int j = 0; j < m; ++j)
    for (int i = 1; i <= n; ++i) {
      // Nodes count from 1, n + 1 to a row: with 3 by 2 parts the first element gets 1, 2, 6, 5.
      const int k = j * (n + 1) + i;
      geoelement_schreiben(k, k + 1, k + n + 2, k + n + 1);
    }
  return true;
}

}  // namespace korvex
