/*
 * Decides whether bodies can still move as rigid wholes. Nodes or elements are first merged into
 * bodies by a union-find forest. Then each support or coupling gives a row that tells how the six
 * rigid motions move it, the products of these rows are summed in a 6x6 matrix, and elimination
 * shows whether some motion meets no resistance. knoten_ohne_halt applies this to the supports of
 * each body, ist_ein_koerper to the joints between groups of solids that share no face.
 */
#include "analysis/koerperhalt.h"

#include <algorithm>
#include <array>
#include <map>
#include <numeric>
#include <set>
#include <utility>
#include <vector>

#include "model/element.h"
#include "model/knoten.h"
#include "model/kopplungssatz.h"
#include "model/property.h"
#include "model/topologie.h"
#include "model/vektor.h"
#include "solver/kopplungen.h"

namespace korvex {

namespace {

// Three translations, then three rotations about x, y and z. The degrees of freedom of a node,
// counted from 0, follow the same order.
constexpr std::size_t bewegungen = 6;
using Bewegungsmatrix = std::array<std::array<double, bewegungen>, bewegungen>;

// Shortens the path while it climbs, so even a query changes the vector. A root is its own
// predecessor.
int wurzel(std::vector<int>& vorgaenger, int k) {
  while (vorgaenger[k] != k) k = vorgaenger[k] = vorgaenger[vorgaenger[k]];
  return k;
}

// By node the first node of its body: elements and couplings hold it together. Bars and beams may turn at their ends, so what
// they join can tilt all the same.
std::vector<int> koerper_bestimmen() {
  std::vector<int> koerper(static_cast<std::size_t>(knoten_anzahl()) + 1);
  std::iota(koerper.begin(), koerper.end(), 0);
  const auto verbinden = [&](int a, int b) { koerper[wurzel(koerper, a)] = wurzel(koerper, b); };
  for (int e = 1; e <= element_anzahl(); ++e) {
    const int* knoten = elementknoten_lesen(e);
    if (knoten[0] == 2) continue;
    for (int i = 2; i <= knoten[0]; ++i) verbinden(knoten[1], knoten[i]);
  }
  for (int i = 1; i <= kopplungs_anzahl(); ++i) {
    const int* k = kopplungen_lesen(i);
    // A coupling names its terms as ten times the node plus the degree of freedom, each followed
    // by its factor. The dependent term is at 2, the others start at 4.
    for (int j = 4; j < k[0]; j += 2) verbinden(k[2] / 10, k[j] / 10);
  }
  // From here on each entry is the root itself, and callers can index with it without calling
  // wurzel.
  for (int k = 1; k <= knoten_anzahl(); ++k) koerper[k] = wurzel(koerper, k);
  return koerper;
}

// By node, as bits. Where a coupling gives the displacement, a support does nothing.
std::vector<int> wirksame_lager() {
  std::vector<int> lager = vorgegebene_freiheitsgrade();
  for (int i = 1; i <= kopplungs_anzahl(); ++i) {
    const int abhaengiger = kopplungen_lesen(i)[2];
    // For example, 123 is degree of freedom 3 of node 12 and clears bit 2 there.
    lager[abhaengiger / 10] &= ~(1 << (abhaengiger % 10 - 1));
  }
  return lager;
}

// How far each rigid motion moves a degree of freedom at the place p.
std::array<double, bewegungen> starre_wege(int freiheitsgrad, const Vektor& p) {
  // Small rotations: the displacement is the cross product of rotation and place. At p = (0, 0,
  // 2), a unit rotation about y moves the node by 2 in x. A rotational degree of freedom feels
  // only its own rotation, wherever it is.
  switch (freiheitsgrad) {
    case 0: return {1, 0, 0, 0, p.z, -p.y};
    case 1: return {0, 1, 0, -p.z, 0, p.x};
    case 2: return {0, 0, 1, p.y, -p.x, 0};
    case 3: return {0, 0, 0, 1, 0, 0};
    case 4: return {0, 0, 0, 0, 1, 0};
    default: return {0, 0, 0, 0, 0, 1};
  }
}

// Elimination with the largest diagonal first.
bool haelt_alles(Bewegungsmatrix m) {
  // An absolute bound makes sense only because Kasten::einpassen scales the places to the size of
  // the body first.
  constexpr double zu_wenig = 1e-8;
  std::array<bool, bewegungen> fertig{};
  for (std::size_t schritt = 0; schritt < bewegungen; ++schritt) {
    std::size_t p = bewegungen;
    for (std::size_t i = 0; i < bewegungen; ++i)
      if (!fertig[i] && (p == bewegungen || m[i][i] > m[p][p])) p = i;
    // The matrix is a sum of squares, so when the largest remaining diagonal is practically zero,
    // the whole rest is: a motion is left that nothing resists. Three nodes held only in z stop z
    // and two tilts at best, and this is where x, y and the turn about z show up.
    if (m[p][p] < zu_wenig) return false;
    fertig[p] = true;
    for (std::size_t i = 0; i < bewegungen; ++i)
      for (std::size_t j = 0; !fertig[i] && j < bewegungen; ++j)
        if (!fertig[j]) m[i][j] -= m[i][p] * m[p][j] / m[p][p];
  }
  return true;
}

struct Kasten {
  // Inside out at first, so the first point taken in sets both corners.
  Vektor unten{1e300, 1e300, 1e300}, oben{-1e300, -1e300, -1e300};

  void aufnehmen(const Vektor& p) {
    unten = {std::min(unten.x, p.x), std::min(unten.y, p.y), std::min(unten.z, p.z)};
    oben = {std::max(oben.x, p.x), std::max(oben.y, p.y), std::max(oben.z, p.z)};
  }
  Vektor einpassen(const Vektor& p) const {  // its diagonal becomes 1
    // The centre moves to the origin. For a single point the diagonal is 0, and the lower bound
    // avoids a division by zero; the point then lands at the origin.
    return 1 / std::max(laenge(oben - unten), 1e-300) * (p - 0.5 * (unten + oben));
  }
};

// What joins two bodies: the terms that one of them has in each coupling. They tell how it may still move against the other.
struct Fuge {
  struct Term {
    int kopplung, freiheitsgrad;
    double faktor;
    Vektor ort;
  };
  // Terms of one coupling must stand next to each other, as ist_fest closes a row when the
  // coupling changes.
  std::vector<Term> terme;
  Kasten kasten;

  // Takes the other body as resting. Each coupling then forbids one combination of motions, the
  // factor-weighted sum over its terms. Three couplings that tie the displacements of one node
  // leave all rotations free, so that joint is a hinge and not rigid.
  bool ist_fest() const {
    Bewegungsmatrix m{};
    std::array<double, bewegungen> zeile{};
    for (std::size_t i = 0; i < terme.size(); ++i) {
      const auto weg = starre_wege(terme[i].freiheitsgrad, kasten.einpassen(terme[i].ort));
      for (std::size_t a = 0; a < bewegungen; ++a) zeile[a] += terme[i].faktor * weg[a];
      if (i + 1 < terme.size() && terme[i + 1].kopplung == terme[i].kopplung) continue;
      for (std::size_t a = 0; a < bewegungen; ++a)
        for (std::size_t b = 0; b < bewegungen; ++b) m[a][b] += zeile[a] * zeile[b];
      zeile = {};
    }
    return haelt_alles(m);
  }
};

// `am_knoten`: an element of each, or a place behind the elements for a node that has none.
std::map<std::pair<int, int>, Fuge> fugen_bestimmen(std::vector<int>& koerper, const std::vector<int>& am_knoten) {
  std::map<std::pair<int, int>, Fuge> fugen;
  for (int i = 1; i <= kopplungs_anzahl(); ++i) {
    const int *k = kopplungen_lesen(i), erster = wurzel(koerper, am_knoten[k[2] / 10]);
    int anderer = erster;
    bool zwei = true;
    for (int j = 4; j < k[0]; j += 2)
      if (const int w = wurzel(koerper, am_knoten[k[j] / 10]); w != erster)
        zwei &= std::exchange(anderer, w) == erster || anderer == w;
    if (anderer == erster || !zwei) continue;
    // The terms come from the body with the lower root, whichever side is the dependent one, so
    // that all couplings of a pair describe the same body.
    const int einer = std::min(erster, anderer);
    Fuge& fuge = fugen[std::minmax(erster, anderer)];
    for (int j = 2; j < k[0]; j += 2) {
      if (wurzel(koerper, am_knoten[k[j] / 10]) != einer) continue;
      const Vektor p = knotenort(k[j] / 10);
      fuge.terme.push_back({i, k[j] % 10 - 1, static_cast<double>(integer2float(k[j + 1])), p});
      fuge.kasten.aufnehmen(p);
    }
  }
  return fugen;
}

void feste_fugen_schliessen(std::vector<int>& koerper) {
  std::vector<int> am_knoten(static_cast<std::size_t>(knoten_anzahl()) + 1);
  // Nodes get places of their own behind the elements: with 100 elements, node 1 is at 101. This
  // lets a chain of couplings run through nodes that belong to no solid.
  for (int k = 1; k <= knoten_anzahl(); ++k) koerper.push_back(am_knoten[k] = static_cast<int>(koerper.size()));
  for (int e = 1; e <= element_anzahl(); ++e)
    if (koerper[e])
      for (const int k : zaehlfeld(elementknoten_lesen(e)).subspan(1)) am_knoten[k] = e;
  // Closing one joint can make another rigid: once A and B are one, their separate joints to C are
  // collected as one. So the joints are gathered anew until a round closes none. Each closing
  // leaves one body fewer, which bounds the rounds.
  for (bool weiter = kopplungs_anzahl() > 0; weiter;) {
    weiter = false;
    for (const auto& [paar, fuge] : fugen_bestimmen(koerper, am_knoten)) {
      // The keys are roots from the start of the round, and closings since then may have merged
      // them.
      const int a = wurzel(koerper, paar.first), b = wurzel(koerper, paar.second);
      if (a == b || !fuge.ist_fest()) continue;
      koerper[a] = b;
      weiter = true;
    }
  }
}

}  // namespace

bool ist_ein_koerper() {
  constexpr std::size_t ecken = 4;
  std::vector<std::array<int, ecken + 1>> seiten;  // corners in ascending order, after zeros, and the element
  std::vector<int> koerper(static_cast<std::size_t>(element_anzahl()) + 1);
  for (int e = 1; e <= element_anzahl(); ++e) {
    const Elementgestalt& g = elementgestalt(elementtyp_lesen(e));
    if (g.typ == E_PUNKTMASSE) continue;
    if (g.dimension != 3 || propertyphysik_lesen(elementproperty_lesen(e)) != PHYSIK_STRUKTUR) return false;
    koerper[e] = e;
    for (const Elementseite& s : std::span(g.seite, static_cast<std::size_t>(g.seiten))) {
      auto& seite = seiten.emplace_back();
      for (int i = 0; i < s.anzahl; ++i) seite[i] = elementknoten_lesen(e)[s.ecken[i]];
      // A triangle leaves one zero, which moves to the front: 7, 3, 9 becomes 0, 3, 7, 9. Two
      // elements list a common face in different orders and agree only after this.
      std::sort(seite.begin(), seite.begin() + ecken);
      seite[ecken] = e;
    }
  }
  std::ranges::sort(seiten);
  for (std::size_t i = 1; i < seiten.size(); ++i) {
    // Sorting has put equal faces side by side; the element number at the end is left out of the
    // comparison.
    if (!std::equal(seiten[i].begin(), seiten[i].begin() + ecken, seiten[i - 1].begin())) continue;
    koerper[wurzel(koerper, seiten[i - 1][ecken])] = wurzel(koerper, seiten[i][ecken]);
  }
  feste_fugen_schliessen(koerper);
  std::set<int> verschiedene;
  for (int e = 1; e <= element_anzahl(); ++e)
    if (koerper[e]) verschiedene.insert(wurzel(koerper, e));
  // Places of nodes behind the elements are not counted. A model without solids has no body and
  // gives false.
  return verschiedene.size() == 1;
}

std::vector<char> knoten_ohne_halt() {
  const std::vector<int> koerper = koerper_bestimmen(), lager = wirksame_lager();
  std::vector<Kasten> kasten(koerper.size());
  for (int k = 1; k <= knoten_anzahl(); ++k) kasten[koerper[k]].aufnehmen(knotenort(k));
  std::vector<Bewegungsmatrix> halt(koerper.size());
  for (int k = 1; k <= knoten_anzahl(); ++k) {
    const Vektor p = kasten[koerper[k]].einpassen(knotenort(k));
    // Ends after the highest bit set; a node without an effective support is passed over entirely.
    for (int d = 0; lager[k] >> d; ++d) {
      if (!(lager[k] >> d & 1)) continue;
      const auto weg = starre_wege(d, p);
      for (std::size_t i = 0; i < bewegungen; ++i)
        for (std::size_t j = 0; j < bewegungen; ++j) halt[koerper[k]][i][j] += weg[i] * weg[j];
    }
  }
  std::vector<char> lose(koerper.size());
  // Supports were summed at the roots, so only these are judged; the next loop passes the verdict
  // to all nodes of the body.
  for (int k = 1; k <= knoten_anzahl(); ++k)
    if (koerper[k] == k) lose[k] = !haelt_alles(halt[k]);
  for (int k = 1; k <= knoten_anzahl(); ++k) lose[k] = lose[koerper[k]];
  return lose;
}

}  // namespace korvex
