/*
 * Follows a straight line from each node with a volume through the mesh, both ways along an axis,
 * and raises the energy of nodes that lie between higher ones. The walk goes from element to
 * element: the point where the ray leaves one is the next start, and the corners that share this
 * point give the elements to try next. Energies are read from the old field and written to a copy,
 * so neither threads nor the order of the nodes change the result.
 */
#include "analysis/auszugsrichtung.h"

#include <algorithm>
#include <cmath>

#include "model/element.h"
#include "model/knoten.h"
#include "model/topologie.h"
#include "platform/faeden.h"

namespace korvex {

namespace {

constexpr double genauigkeit = 1e-4;  // of the size of a side

// Where a ray leaves an element: the corners that share the point, at most three, and their weights.
struct Austritt {
  int knoten[4] = {0};
  double gewicht[3];
};

// Through the triangle a, b, c; or, where c is 0, through the edge a, b of a surface with this normal.
bool seite_treffen(const Vektor& start, const Vektor& richtung, int a, int b, int c, const Vektor& normale, Austritt* treffer) {
  // An edge has no third corner, so the normal of its surface takes the place of the second side;
  // n then lies in the surface, square to the edge.
  const Vektor u = knotenort(b) - knotenort(a), v = c ? knotenort(c) - knotenort(a) : normale, n = kreuzprodukt(u, v);
  const double quer = punktprodukt(richtung, n);
  if (std::abs(quer) <= genauigkeit * laenge(n)) return false;
  const double weg = punktprodukt(knotenort(a) - start, n) / quer;
  // The direction has length 1, so weg is a distance. Sides behind the start or through it don't
  // count, else the walk would stay where it is.
  if (weg <= genauigkeit * laenge(u)) return false;
  const Vektor p = start + weg * richtung - knotenort(a);
  const double t = punktprodukt(kreuzprodukt(p, v), n) / punktprodukt(n, n);
  const double q = c ? punktprodukt(kreuzprodukt(u, p), n) / punktprodukt(n, n) : 0;
  const int ecken[] = {a, b, c};
  const double gewichte[] = {1 - t - q, t, q};
  if (*std::min_element(gewichte, gewichte + 3) < -genauigkeit) return false;
  *treffer = {};
  // Corners with hardly any weight drop out: 0, 0.25 and 0.75 leave b and c, and the walk goes on
  // among the elements at that edge. For an edge this also keeps out the missing corner 0.
  for (int i = 0; i < 3; ++i)
    if (gewichte[i] > genauigkeit) {
      treffer->gewicht[treffer->knoten[0]] = gewichte[i];
      treffer->knoten[++treffer->knoten[0]] = ecken[i];
    }
  return true;
}

bool element_verlassen(int element, const Vektor& start, const Vektor& richtung, Austritt* treffer) {
  const Elementgestalt& gestalt = elementgestalt(elementtyp_lesen(element));
  if (gestalt.dimension < 2) return false;
  const int* knoten = elementknoten_lesen(element);
  const Vektor normale = kreuzprodukt(knotenort(knoten[2]) - knotenort(knoten[1]), knotenort(knoten[3]) - knotenort(knoten[1]));
  for (int s = 0; s < gestalt.seiten; ++s) {
    const auto& [anzahl, ecken] = gestalt.seite[s];
    const auto treffen = [&](int b, int c) {
      return seite_treffen(start, richtung, knoten[ecken[0]], knoten[ecken[b]], c ? knoten[ecken[c]] : 0, normale, treffer);
    };
    // Four corners are tried as two triangles, 0 1 2 and 0 2 3; two corners are an edge.
    if (treffen(1, anzahl > 2 ? 2 : 0) || (anzahl == 4 && treffen(2, 3))) return true;
  }
  return false;
}

// The largest energy on the way from a node to the surface of the part.
double richtungsenergie_des_knotens(int knoten, const Vektor& richtung, const std::vector<double>& energie,
                                    const Knotenelemente& nachbarn) {
  double groesste = 0;
  Vektor p = knotenort(knoten);
  Austritt hier{{1, knoten}, {1}};
  // The number of elements bounds the walk, so it ends even if it should come round to one of them
  // again.
  for (int verlassen = 0, schritt = 0; schritt < element_anzahl(); ++schritt) {
    // Only a hit overwrites hier; elements that the ray doesn't leave through a side let it stand
    // for the next candidate.
    const std::vector<int> elemente = gemeinsame_verwender(nachbarn, zaehlinhalt(hier.knoten));
    const auto naechstes =
        std::ranges::find_if(elemente, [&](int e) { return e != verlassen && element_verlassen(e, p, richtung, &hier); });
    if (naechstes == elemente.end()) break;
    verlassen = *naechstes;
    p = {};
    double summe = 0, gewichte = 0;
    for (int i = 0; i < hier.knoten[0]; ++i) {
      p = p + hier.gewicht[i] * knotenort(hier.knoten[i + 1]);
      summe += hier.gewicht[i] * energie[hier.knoten[i + 1]];
      gewichte += hier.gewicht[i];
    }
    // The weights that were dropped leave a sum slightly off 1.
    p = 1 / gewichte * p;
    groesste = std::max(groesste, summe / gewichte);
  }
  return groesste;
}

}  // namespace

void auszugsrichtung_beruecksichtigen(const Vektor& richtung, const std::vector<double>& volumen, std::vector<double>& energie) {
  const Vektor d = normiert(richtung);
  const Knotenelemente nachbarn = knotenelemente_bestimmen();
  std::vector<double> neu = energie;
  parallel_schleife(1, knoten_anzahl(), 64, [&](long long von, long long bis) {
    for (int k = static_cast<int>(von); k <= bis; ++k) {
      if (!(volumen[k] > 0)) continue;
      const double davor = richtungsenergie_des_knotens(k, d, energie, nachbarn);
      const double dahinter = richtungsenergie_des_knotens(k, -1 * d, energie, nachbarn);
      // With 2 here, 9 before and 5 behind, the node gets 5. A ray that leaves the part at once
      // gives 0, and the node keeps its own energy.
      neu[k] = std::max(energie[k], std::min(davor, dahinter));
    }
  });
  energie = std::move(neu);
}

}  // namespace korvex
