/*
 * Gives the edges of all volume elements in the stl store a bend, the vector from the straight
 * middle to the curved one. tetraederkanten_bestimmen takes it from the surface where there is
 * one, lets inner edges of nearly folded elements follow, has sterne_setzen replace elements, and
 * flattens what is still folded. An edge is known by its index in the sorted `enden`, which runs
 * parallel to `biegung`. A Tetraeder holds such indices, so both have to be collected anew once
 * the elements change.
 */
#include "geometry/tetraederkanten.h"

#include <algorithm>
#include <array>
#include <unordered_map>

#include "geometry/stlnetz.h"
#include "geometry/tetraederstern.h"
#include "mesh/elementmass.h"
#include "model/matrizen.h"
#include "model/topologie.h"

namespace korvex {

namespace {

int erster_knoten(std::uint64_t kante) { return static_cast<int>(kante >> 32); }
int zweiter_knoten(std::uint64_t kante) { return static_cast<int>(kante & 0xffffffff); }

struct Tetraeder {
  int element;
  Ecken ecken;
  // Indices into `enden` and `biegung`, in the order of kantenmitten(E_TETRAEDER10), which
  // determinante relies on.
  std::array<int, 6> kanten;
};

// The edges of `e` must have been collected before: a missing one becomes -1, which determinante
// would use as an index. `element` stays 0 where only the corners are known.
Tetraeder mit_kanten(const Tetraederkanten& kanten, const Ecken& e, int element = 0) {
  Tetraeder t = {element, e, {}};
  std::ranges::transform(kantenmitten(E_TETRAEDER10), t.kanten.begin(),
                         [&](const Kantenmitte& k) { return kante_suchen(kanten, e[k.ecke1 - 1], e[k.ecke2 - 1]); });
  return t;
}

std::vector<Tetraeder> tetraeder_sammeln(const Tetraederkanten& kanten) {
  std::vector<Tetraeder> tetraeder;
  for (int i = 1; i <= stlelement_anzahl(); ++i)
    if (stlelement(i).volumen) tetraeder.push_back(mit_kanten(kanten, stlelement(i).ecken, i));
  return tetraeder;
}

// `biegung` tells that of the edge between two nodes.
template <class Funktion>
Tetraederkanten kanten_sammeln(Funktion biegung) {
  Tetraederkanten kanten;
  for (int i = 1; i <= stlelement_anzahl(); ++i) {
    const Ecken& e = stlelement(i).ecken;
    if (!stlelement(i).volumen) continue;
    for (const auto& [mitte, a, b] : kantenmitten(E_TETRAEDER10)) kanten.enden.push_back(kantenschluessel(e[a - 1], e[b - 1]));
  }
  std::ranges::sort(kanten.enden);
  // An edge comes once from each tetrahedron around it. The sorting puts equal keys side by side
  // for this, and kante_suchen needs the order too.
  kanten.enden.erase(std::ranges::unique(kanten.enden).begin(), kanten.enden.end());
  for (const std::uint64_t k : kanten.enden) kanten.biegung.push_back(biegung(erster_knoten(k), zweiter_knoten(k)));
  return kanten;
}

// The volume around a place, given by its shares of the corners.
double determinante(const Tetraederkanten& kanten, const Tetraeder& t, const std::array<double, 4>& anteile) {
  // The place is the sum of share times corner, plus 4 * share a * share b * bend for each edge.
  // These are its derivatives by the four shares; without bends the result is six times the
  // straight volume. In the middle of an edge both shares are 0.5, so each end moves by twice the
  // bend.
  std::array<Vektor, 4> ableitung;
  for (int i = 0; i < 4; ++i) ableitung[i] = stlknoten(t.ecken[i]);
  for (const auto& [mitte, a, b] : kantenmitten(E_TETRAEDER10)) {
    // Middle nodes are numbered after the four corners, so 5 is the first edge.
    const Vektor& biegung = kanten.biegung[t.kanten[mitte - 5]];
    ableitung[a - 1] = ableitung[a - 1] + 4 * anteile[b - 1] * biegung;
    ableitung[b - 1] = ableitung[b - 1] + 4 * anteile[a - 1] * biegung;
  }
  return spatprodukt(ableitung[1] - ableitung[0], ableitung[2] - ableitung[0], ableitung[3] - ableitung[0]);
}

bool ist_gebogen(const Tetraederkanten& kanten, const Tetraeder& t) {
  return std::ranges::any_of(t.kanten, [&](int k) { return kanten.biegung[k] != Vektor{0, 0, 0}; });
}

// Whether less than this is left of the straight volume around a corner or the middle of an edge.
bool ist_gefaltet(const Tetraederkanten& kanten, const Tetraeder& t, double rest = kleinster_rest) {
  // A straight element doesn't count as folded, however flat it is. gefaltete_glaetten needs this
  // to come to an end.
  if (!ist_gebogen(kanten, t)) return false;
  const Vektor& p = stlknoten(t.ecken[0]);
  const double gerade = spatprodukt(stlknoten(t.ecken[1]) - p, stlknoten(t.ecken[2]) - p, stlknoten(t.ecken[3]) - p);
  for (int a = 0; a < 4; ++a)
    for (int b = a; b < 4; ++b) {
      std::array<double, 4> anteile = {};
      // With a == b the share is 1, a corner; otherwise 0.5 each, the middle of an edge. That
      // makes 4 + 6 = 10 places.
      anteile[a] += 0.5, anteile[b] += 0.5;
      if (determinante(kanten, t, anteile) / gerade < rest) return true;
    }
  return false;
}

std::vector<char> kanten_der_oberflaeche(const Tetraederkanten& kanten) {
  std::vector<char> aussen(kanten.enden.size());
  const auto eintragen = [&](int a, int b) {
    // Shells may have edges that no tetrahedron uses; those are left out.
    if (const int k = kante_suchen(kanten, a, b); k >= 0) aussen[k] = 1;
  };
  for (int i = 1; i <= stlelement_anzahl(); ++i) {
    const Ecken& e = stlelement(i).ecken;
    if (stlelement(i).volumen) continue;
    for (int k = 0, n = eckenzahl(e); k < n; ++k) eintragen(e[k], e[(k + 1) % n]);
    // A shell with four corners may be covered by two triangles, whose common edge then lies on
    // the surface as well.
    if (e[3]) eintragen(e[0], e[2]);
  }
  return aussen;
}

// How edges bend, as a quadratic form of their direction: fitted to those of the surface, and asked for one inside.
struct Biegeform {
  static constexpr int n = 6;
  std::array<std::array<double, n>, n> matrix = {};
  std::array<Vektor, n> rechts = {};

  static std::array<double, n> glieder(const Vektor& e) {
    // Being quadratic, the terms are the same for both directions of an edge: (1, 1, 0) and (-1,
    // -1, 0) both give {1, 1, 0, 2, 0, 0}. An edge twice as long bends four times as much.
    return {e.x * e.x, e.y * e.y, e.z * e.z, 2 * e.x * e.y, 2 * e.y * e.z, 2 * e.z * e.x};
  }
  void aufnehmen(const Vektor& kante, const Vektor& biegung) {
    const std::array<double, n> g = glieder(kante);
    for (int i = 0; i < n; ++i) {
      for (int k = 0; k < n; ++k) matrix[i][k] += g[i] * g[k];
      rechts[i] = rechts[i] + g[i] * biegung;
    }
  }
  // Directions that no edge of the surface has stay straight.
  Vektor biegung(const Vektor& kante) const {
    constexpr double daempfung = 1e-3;
    double spur = 0;
    for (int i = 0; i < n; ++i) spur += matrix[i][i];
    if (spur == 0) return {0, 0, 0};
    std::array<std::array<double, n + 1>, n> gleichungen;
    for (int i = 0; i < n; ++i) {
      std::ranges::copy(matrix[i], gleichungen[i].begin());
      // Fewer than six independent directions would leave the matrix singular. The addition is
      // relative to the trace, so the size of the model doesn't matter.
      gleichungen[i][i] += daempfung * spur;
      gleichungen[i][n] = glieder(kante)[i];
    }
    std::array<double, n> x;
    double_gaussgleichungssystem_loesen(n, gleichungen[0].data(), x.data());
    Vektor summe = {0, 0, 0};
    // The matrix is symmetric, so solving once for the terms of the edge, instead of once per
    // coordinate of `rechts`, gives the same bend.
    for (int i = 0; i < n; ++i) summe = summe + x[i] * rechts[i];
    return summe;
  }
};

// In a thin bent wall no tetrahedron fits between the sides unless its inner edges bend as they do.
void innere_kanten_biegen(const std::vector<Tetraeder>& tetraeder, Tetraederkanten& kanten) {
  // Twice kleinster_rest, so that elements close to folding are caught too.
  constexpr double knapp = 0.2;
  const std::vector<char> aussen = kanten_der_oberflaeche(kanten);
  std::unordered_map<int, Biegeform> gesuchte;
  for (const Tetraeder& t : tetraeder)
    if (ist_gefaltet(kanten, t, knapp))
      for (const int k : t.kanten)
        if (!aussen[k]) gesuchte[k];
  const auto richtung = [&](int k) {
    return stlknoten(zweiter_knoten(kanten.enden[k])) - stlknoten(erster_knoten(kanten.enden[k]));
  };
  // Edges wanted by one element learn from all tetrahedra around them, folded or not. Only bends
  // of the surface are read and only inner ones written below, so the order has no influence.
  for (const Tetraeder& t : tetraeder)
    for (const int k : t.kanten)
      if (const auto gesucht = gesuchte.find(k); gesucht != gesuchte.end())
        for (const int nachbar : t.kanten)
          if (aussen[nachbar]) gesucht->second.aufnehmen(richtung(nachbar), kanten.biegung[nachbar]);
  for (const auto& [k, form] : gesuchte) kanten.biegung[k] = form.biegung(richtung(k));
}

// Step by step, since little is enough for most. Returns whether the element isn't folded any more.
bool kanten_strecken(const Tetraeder& t, const std::vector<int>& gestreckte, Tetraederkanten& kanten) {
  constexpr int schritte = 100;
  constexpr double rest = 0.97;
  for (int i = 0; i < schritte; ++i) {
    // After all steps 0.97^100, about 5 %, of the bend is left. On failure the shrunken bends
    // stay, and the caller has to put them right.
    for (const int k : gestreckte) kanten.biegung[k] = rest * kanten.biegung[k];
    if (!ist_gefaltet(kanten, t)) return true;
  }
  return false;
}

// Inner edges first: those of the surface are the shape of the part. Straight edges fold nothing, but the flatter ones may fold a
// neighbour: then all begins anew. Where that goes on and on, whatever is folded gets straight edges at once.
void gefaltete_glaetten(const std::vector<Tetraeder>& tetraeder, Tetraederkanten& kanten) {
  constexpr int behutsame_durchgaenge = 20;
  const std::vector<char> aussen = kanten_der_oberflaeche(kanten);
  bool fertig = false;
  for (int durchgang = 0; !fertig; ++durchgang) {
    fertig = true;
    for (const Tetraeder& t : tetraeder) {
      if (!ist_gefaltet(kanten, t)) continue;
      fertig = false;
      std::vector<int> innen, alle(t.kanten.begin(), t.kanten.end());
      std::vector<Vektor> vorher;
      for (const int k : alle)
        if (!aussen[k]) innen.push_back(k), vorher.push_back(kanten.biegung[k]);
      if (durchgang < behutsame_durchgaenge) {
        if (kanten_strecken(t, innen, kanten)) continue;
        // The second attempt starts from the full inner bends, so that inner and surface edges
        // shrink together.
        for (std::size_t i = 0; i < innen.size(); ++i) kanten.biegung[innen[i]] = vorher[i];
        if (kanten_strecken(t, alle, kanten)) continue;
      }
      // No edge gets its bend back after the gentle passes, and each later pass that finds a fold
      // straightens at least one more edge. So the loop ends.
      for (const int k : alle) kanten.biegung[k] = {0, 0, 0};
    }
  }
}

// The numbers come out ascending, as tetraeder_sammeln goes through the store; sterne_setzen
// searches them by halves.
std::vector<int> gefaltete_suchen(const Tetraederkanten& kanten, const std::vector<Tetraeder>& tetraeder) {
  std::vector<int> gefaltete;
  for (const Tetraeder& t : tetraeder)
    if (ist_gefaltet(kanten, t)) gefaltete.push_back(t.element);
  return gefaltete;
}

}  // namespace

int kante_suchen(const Tetraederkanten& kanten, int a, int b) {
  const auto ort = std::ranges::lower_bound(kanten.enden, kantenschluessel(a, b));
  return ort != kanten.enden.end() && *ort == kantenschluessel(a, b) ? static_cast<int>(ort - kanten.enden.begin()) : -1;
}

// An unknown edge counts as straight. So do those to the new node of a star when the edges are
// collected again.
Vektor kantenbiegung(const Tetraederkanten& kanten, int a, int b) {
  const int k = kante_suchen(kanten, a, b);
  return k < 0 ? Vektor{0, 0, 0} : kanten.biegung[k];
}

Vektor kantenmitte(const Tetraederkanten& kanten, int kante) {
  const std::uint64_t enden = kanten.enden[kante];
  return 0.5 * (stlknoten(erster_knoten(enden)) + stlknoten(zweiter_knoten(enden))) + kanten.biegung[kante];
}

// The determinant is of third order in the place: five points integrate it exactly.
double tetraedervolumen(const Tetraederkanten& kanten, const Ecken& tetraeder) {
  const Tetraeder t = mit_kanten(kanten, tetraeder);
  // The weights add up to -0.8 + 4 * 0.45 = 1. For a straight element all five determinants are
  // equal, and a sixth of one is its volume.
  double summe = -0.8 * determinante(kanten, t, {0.25, 0.25, 0.25, 0.25});
  for (int i = 0; i < 4; ++i) {
    std::array<double, 4> anteile = {1. / 6, 1. / 6, 1. / 6, 1. / 6};
    anteile[i] = 0.5;
    summe += 0.45 * determinante(kanten, t, anteile);
  }
  return summe / 6;
}

Tetraederkanten tetraederkanten_bestimmen() {
  constexpr int runden = 3;
  Tetraederkanten kanten = kanten_sammeln([](int a, int b) {
    const Vektor* mitte = stlkantenmitte(a, b);
    return mitte ? *mitte - 0.5 * (stlknoten(a) + stlknoten(b)) : Vektor{0, 0, 0};
  });
  // Without a bend nothing can be folded, and no stars are tried either.
  if (std::ranges::all_of(kanten.biegung, [](const Vektor& b) { return b == Vektor{0, 0, 0}; })) return kanten;
  std::vector<Tetraeder> tetraeder = tetraeder_sammeln(kanten);
  innere_kanten_biegen(tetraeder, kanten);
  for (int i = 0; i < runden && sterne_setzen(kanten, gefaltete_suchen(kanten, tetraeder)); ++i) {
    // The old edges are read while the new ones are collected, and replaced only afterwards. The
    // indices in `tetraeder` are stale from then on.
    kanten = kanten_sammeln([&](int a, int b) { return kantenbiegung(kanten, a, b); });
    tetraeder = tetraeder_sammeln(kanten);
  }
  gefaltete_glaetten(tetraeder, kanten);
  return kanten;
}

}  // namespace korvex
