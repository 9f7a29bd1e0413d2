#include "mesh/doppelt_tragende.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdint>
#include <span>

#include "mesh/elementmass.h"
#include "model/element.h"
#include "model/knoten.h"
#include "model/property.h"
#include "model/topologie.h"
#include "model/vektor.h"

namespace korvex {

namespace {

std::span<const int> ecken(int element) {
  return {elementknoten_lesen(element) + 1, static_cast<std::size_t>(elementgestalt(elementtyp_lesen(element)).ecken)};
}

bool traegt(int element) { return propertyphysik_lesen(elementproperty_lesen(element)) & PHYSIK_STRUKTUR; }

// ---- Solids: neighbours turn the corners of their common face against each other. Two that turn them the same way lie on the
// same side of it.

// Three corners tell a face. So a quadrilateral meets the triangles of another mesh, too.
struct Seite {
  std::array<int, 3> ecken;  // the lowest ones as the element turns them, the lowest first
  int element;
  auto operator<=>(const Seite&) const = default;
};

void seite_anfuegen(std::vector<Seite>& seiten, int element, const Elementseite& seite) {
  int liste[4], *ende = liste;
  for (int i = 0; i < seite.anzahl; ++i)  // a wedge may be written as a hexahedron whose corners fall together
    if (const int k = elementknoten_lesen(element)[seite.ecken[i]]; std::find(liste, ende, k) == ende) *ende++ = k;
  if (ende < liste + 3) return;
  std::rotate(liste, std::min_element(liste, ende), ende);
  if (ende == liste + 4) std::copy(std::max_element(liste, ende) + 1, ende, std::max_element(liste, ende));
  seiten.push_back({{liste[0], liste[1], liste[2]}, element});
}

// Rounded coordinates turn the flat tetrahedra of free meshes inside out.
bool ist_flach(int element) {
  constexpr double flach = 0.02;  // of the longest edge, cubed: a regular one has 0.12, and of free meshes 3 % lie below
  const std::span<const int> knoten = ecken(element);
  if (knoten.size() != 4) return false;
  Vektor orte[4];
  std::ranges::transform(knoten, orte, [](int k) { return knotenort(k); });
  double laengste = 0;
  for (const Vektor& a : orte)
    for (const Vektor& b : orte) laengste = std::max(laengste, laenge(b - a));
  return solidvolumen(E_TETRAEDER4, orte) < flach * std::pow(laengste, 3);
}

void doppelte_solids_anfuegen(std::vector<int>& doppelte) {
  std::vector<Seite> seiten;
  for (int e = 1; e <= element_anzahl(); ++e)
    if (const Elementgestalt& gestalt = elementgestalt(elementtyp_lesen(e)); gestalt.dimension == 3 && traegt(e))
      for (int s = 0; s < gestalt.seiten; ++s) seite_anfuegen(seiten, e, gestalt.seite[s]);
  std::ranges::sort(seiten);
  bool schon_da = false;
  for (std::size_t i = 1; i < seiten.size(); ++i) {
    const bool gemeinsam = seiten[i].ecken == seiten[i - 1].ecken;
    schon_da = gemeinsam && (schon_da || !ist_flach(seiten[i - 1].element));
    if (schon_da && !ist_flach(seiten[i].element)) doppelte.push_back(seiten[i].element);
  }
}

// ---- Shells, beams and trusses: at each corner of the larger one another one begins, in its plane and between its edges. One
// corner is not enough: a hem lies on its sheet, and stiff beams from one node to two rings lie on each other there.

bool ein_schnitt(int a, int b) {
  const int *werte_a = propertywerte_lesen(a), *werte_b = propertywerte_lesen(b);
  return a == b || (propertytyp_lesen(a) == propertytyp_lesen(b) && propertymaterial_lesen(a) == propertymaterial_lesen(b) &&
                    werte_a && werte_b && std::ranges::equal(zaehlfeld(werte_a), zaehlfeld(werte_b)));
}

// How an element begins at a corner: between the ways to the next one and to the one before. Those of a line are the same.
struct Anfang {
  Vektor a, b;

  Vektor mitte() const { return normiert(normiert(a) + normiert(b)); }
  double groesse() const { return std::max(laenge(a), laenge(b)); }
};
Anfang anfang_bestimmen(int element, int knoten) {
  const std::span<const int> liste = ecken(element);
  const std::size_t n = liste.size(), i = std::ranges::find(liste, knoten) - liste.begin();
  const Vektor ort = knotenort(knoten);
  return {knotenort(liste[(i + 1) % n]) - ort, knotenort(liste[(i + n - 1) % n]) - ort};
}

double winkel(const Vektor& a, const Vektor& b) { return std::atan2(laenge(kreuzprodukt(a, b)), punktprodukt(a, b)); }

bool liegt_auf(const Anfang& klein, const Anfang& gross, bool linien) {
  constexpr double genau = 0.0005;  // of the larger one, for rounded coordinates: a half may lean by twice as much
  const double abstand = genau * gross.groesse();
  const Vektor mitte = gross.mitte();
  if (linien) return punktprodukt(klein.a, mitte) > 0 && laenge(kreuzprodukt(klein.a, mitte)) <= abstand;
  const Vektor normale = normiert(kreuzprodukt(gross.a, gross.b));
  if (std::abs(punktprodukt(normale, klein.a)) > abstand || std::abs(punktprodukt(normale, klein.b)) > abstand) return false;
  constexpr double daneben = 0.01;  // by which neighbours may seem to overlap
  return winkel(klein.mitte(), mitte) < winkel(klein.a, klein.b) / 2 + winkel(gross.a, gross.b) / 2 - daneben;
}

void doppelte_flaechen_anfuegen(std::vector<int>& doppelte) {
  std::vector<float> groesse(static_cast<std::size_t>(element_anzahl()) + 1);  // 0: none of them
  for (int e = 1; e <= element_anzahl(); ++e)
    if (const int d = elementgestalt(elementtyp_lesen(e)).dimension; (d == 1 || d == 2) && traegt(e))
      groesse[e] = elementvolumen_bestimmen(elementtyp_lesen(e), elementknoten_lesen(e));
  const Knotenelemente netz = knotentabelle(knoten_anzahl(), [&](auto f) {
    for (int e = 1; e <= element_anzahl(); ++e)
      if (groesse[e] > 0)
        for (const int k : ecken(e)) f(k, e);
  });
  const auto ist_groesser = [&](int e, int als) {
    constexpr float gerundet = 0.001f;
    const float unterschied = groesse[e] - groesse[als];
    return std::abs(unterschied) > gerundet * groesse[e] ? unterschied > 0 : e > als;
  };
  for (int e = 1; e <= element_anzahl(); ++e) {
    if (!(groesse[e] > 0)) continue;
    std::vector<int> knoten(ecken(e).begin(), ecken(e).end());
    const bool linie = knoten.size() == 2;
    std::ranges::sort(knoten, {}, [&](int k) { return netz.am_knoten(k).size(); });  // thousands of beams may leave one node
    const auto gehoert_dazu = [&](int anderes) {
      return ein_schnitt(elementproperty_lesen(e), elementproperty_lesen(anderes)) ||
             std::ranges::is_permutation(knoten, ecken(anderes));
    };
    if (std::ranges::all_of(knoten, [&](int k) {
          const Anfang anfang = anfang_bestimmen(e, k);
          return std::ranges::any_of(netz.am_knoten(k), [&](int anderes) {
            return (ecken(anderes).size() == 2) == linie && ist_groesser(e, anderes) &&
                   liegt_auf(anfang_bestimmen(anderes, k), anfang, linie) && gehoert_dazu(anderes);
          });
        }))
      doppelte.push_back(e);
  }
}

}  // namespace

std::vector<int> doppelt_tragende() {
  std::vector<int> doppelte;
  doppelte_solids_anfuegen(doppelte);
  doppelte_flaechen_anfuegen(doppelte);
  std::ranges::sort(doppelte);
  doppelte.erase(std::ranges::unique(doppelte).begin(), doppelte.end());
  return doppelte;
}

}  // namespace korvex
