/*
 * Cuts the model at a plane: it trims single faces to the part that stays and finds the polygons
 * that close the solids where the plane runs through them. schnittebene_lesen turns the settings
 * into a plane, flaeche_schneiden trims one face, and schnittflaechen_bestimmen goes through the
 * elements in parallel, splitting each cut solid into tetrahedra that yield at most one polygon
 * apiece. Faces and sections follow one rule: a corner goes when its ueberstand is above 0, stays
 * at 0 or below, and new corners come from schnittpunkt.
 */
#include "graphics/schnittebene.h"

#include <algorithm>
#include <array>
#include <bit>
#include <iterator>

#include "elements/formfunktionen.h"
#include "graphics/grundformen.h"
#include "graphics/haut.h"
#include "mesh/knotenauswahl.h"
#include "mesh/oberflaechen.h"
#include "model/einstellungen.h"
#include "model/element.h"
#include "model/knoten.h"
#include "model/topologie.h"
#include "platform/faeden.h"

namespace korvex {

namespace {

constexpr double neben_der_ebene = 1e-6;  // of the model's diagonal: a plane through a layer of nodes cuts just beside it

// Starts inside out, so that the first place sets all six values.
struct Sichtkasten {
  float unten[3] = {1e9f, 1e9f, 1e9f}, oben[3] = {-1e9f, -1e9f, -1e9f};
  void erweitern(const float* ort) {
    for (int d = 0; d < 3; ++d) {
      unten[d] = std::min(unten[d], ort[d]);
      oben[d] = std::max(oben[d], ort[d]);
    }
  }
  double diagonale() const { return laenge(vektor(oben) - vektor(unten)); }
};

// Positions in the node list, from 1. All of them turn as the tetrahedron with the corners 0, x, y and z.
using Tetraeder = int[4];
constexpr Tetraeder aus_tetraeder[] = {{1, 2, 3, 4}}, aus_keil[] = {{1, 2, 3, 4}, {3, 4, 2, 5}, {3, 4, 5, 6}},
                    aus_hexaeder[] = {{1, 2, 4, 5}, {4, 2, 3, 7}, {4, 2, 7, 5}, {5, 2, 7, 6}, {7, 4, 5, 8}},
                    aus_pyramide[] = {{1, 2, 3, 5}, {3, 4, 1, 5}};

// Empty for all that is not a solid, which element_schneiden takes as a sign to skip the element.
// The default table names positions up to 8, so what ends there needs eight corners.
std::span<const Tetraeder> zerlegung(int typ) {
  const Elementgestalt& g = elementgestalt(typ);
  if (g.dimension != 3) return {};
  switch (g.ecken) {
    case 4: return aus_tetraeder;
    case 5: return aus_pyramide;
    case 6: return aus_keil;
    default: return aus_hexaeder;
  }
}

// The share of the way from the kept corner to the other: with ueberstand -1 and 3 it is -1 / -4 =
// 0.25. One is at most 0 and the other above 0, so the divisor cannot be 0. Keep the order of the
// arguments: two elements with a common edge then compute the same point from the same numbers.
Wertpunkt schnittpunkt(const Schnittecke& bleibt, const Schnittecke& geht) {
  return zwischenpunkt(bleibt, geht, bleibt.ueberstand / (bleibt.ueberstand - geht.ueberstand));
}

// For each set of corners that are taken away (bit 0 to 3): a corner that is alone first, else those that go first. All are
// even permutations, so the tetrahedron still turns as before.
constexpr std::size_t reihenfolge[16][4] = {
    {},           {0, 1, 2, 3}, {1, 0, 3, 2}, {0, 1, 2, 3}, {2, 0, 1, 3}, {0, 2, 3, 1}, {1, 2, 0, 3}, {3, 0, 2, 1},
    {3, 0, 2, 1}, {0, 3, 1, 2}, {1, 3, 2, 0}, {2, 0, 1, 3}, {2, 3, 0, 1}, {1, 0, 3, 2}, {0, 1, 2, 3}, {}};

Vieleck tetraeder_schneiden(const std::array<const Schnittecke*, 4>& ecken) {
  unsigned gehen = 0;
  // Bit i stands for corner i. If corners 0 and 2 go, gehen is 5, and that row puts them first: a
  // = 0, b = 2, c = 3, d = 1.
  for (unsigned i = 0; i < 4; ++i) gehen |= static_cast<unsigned>(ecken[i]->ueberstand > 0) << i;
  const std::size_t* folge = reihenfolge[gehen];
  const Schnittecke &a = *ecken[folge[0]], &b = *ecken[folge[1]], &c = *ecken[folge[2]], &d = *ecken[folge[3]];
  switch (std::popcount(gehen)) {
    case 1: return {3, {schnittpunkt(b, a), schnittpunkt(d, a), schnittpunkt(c, a)}};
    // Two corners on either side mean four cut edges. Each shares a corner with the next, so the
    // points run round the section; another order would make the outline cross itself.
    case 2: return {4, {schnittpunkt(c, a), schnittpunkt(c, b), schnittpunkt(d, b), schnittpunkt(d, a)}};
    case 3: return {3, {schnittpunkt(a, b), schnittpunkt(a, c), schnittpunkt(a, d)}};
    default: return {};
  }
}

// The kept part as one polygon, up to five corners.
Schnittstueck vieleck_schneiden(std::span<const Schnittecke> flaeche, int kanten) {
  Schnittstueck rest{};
  const auto anfuegen = [&rest](const Wertpunkt& p, bool kante) {
    // The bit is set first, while anzahl is still the index of the corner about to be added.
    rest.kanten |= kante << rest.anzahl;
    rest.anfuegen(p);
  };
  // If corner 2 of a square goes, this gives 0, 1, the cut on 1-2, the cut on 2-3, and 3. The edge
  // from the first cut to the second is the line of the cut, hence drawn whatever the face's bits
  // say; the second cut starts the rest of edge 2-3 and keeps its bit.
  for (std::size_t i = 0; i < flaeche.size(); ++i) {
    const Schnittecke &p = flaeche[i], &q = flaeche[(i + 1) % flaeche.size()];
    const bool kante = kanten >> i & 1, p_geht = p.ueberstand > 0, q_geht = q.ueberstand > 0;
    if (!p_geht) anfuegen(p, kante);
    if (!p_geht && q_geht) anfuegen(schnittpunkt(p, q), true);
    if (p_geht && !q_geht) anfuegen(schnittpunkt(q, p), kante);
  }
  return rest;
}

// Of five corners the first four and a triangle; the line between them is not drawn.
int stuecke_ablegen(const Schnittstueck& vieleck, Schnittstueck* reste) {
  const Wertpunkt* e = vieleck.ecke;
  const int kanten = vieleck.kanten;
  if (vieleck.anzahl < 3) return 0;
  if (vieleck.anzahl < 5) return reste[0] = vieleck, 1;
  // With all five edges drawn kanten is 31. The first piece gets 7, without its closing edge
  // e[3]-e[0]; the triangle gets 3, for e[3]-e[4] and e[4]-e[0].
  reste[0] = {{4, {e[0], e[1], e[2], e[3]}}, kanten & 7};
  reste[1] = {{3, {e[3], e[4], e[0]}}, kanten >> 3};
  return 2;
}

// The middle of a quadratic solid, from all its nodes.
Schnittecke elementmitte(std::span<const Schnittecke> punkte, std::size_t ecken) {
  constexpr std::size_t pyramide = 13;  // has no shape functions: the middles of its edges count alike
  // For the pyramid 13 - 5 = 8 middles, so each weighs 0.125 and the corners nothing.
  const double gleich = 1. / static_cast<double>(punkte.size() - ecken);
  const double* n = punkte.size() == pyramide ? nullptr : solid_punkttabelle(static_cast<int>(punkte.size()), 1).n[0];
  Schnittecke mitte{{{0, 0, 0}, 0}, 0};
  double wert = 0;
  for (std::size_t i = 0; i < punkte.size(); ++i) {
    const double anteil = n ? n[i] : i < ecken ? 0 : gleich;
    mitte.ort = mitte.ort + anteil * punkte[i].ort;
    mitte.ueberstand += anteil * punkte[i].ueberstand;
    wert += anteil * punkte[i].wert;
  }
  mitte.wert = static_cast<float>(wert);
  return mitte;
}

// Each piece of a side, as it is drawn over the mid-side nodes, forms tetrahedra with the middle of the element: so the section
// ends where the drawn faces do.
template <class Ablegen>
void quadratisches_schneiden(int element, std::span<const Schnittecke> punkte, Ablegen ablegen) {
  const int* knoten = elementknoten_lesen(element);
  const Elementgestalt& g = elementgestalt(elementtyp_lesen(element));
  const Schnittecke mitte = elementmitte(punkte, static_cast<std::size_t>(g.ecken));
  // The pieces name their corners by node number; this finds the number's position in the
  // element's list, which is also its index in punkte.
  const auto punkt = [&](int k) { return &punkte[std::find(knoten + 1, knoten + knoten[0], k) - knoten - 1]; };
  for (int s = 0; s < g.seiten; ++s) {
    // Laid out as a face record: the element first, the nodes from index 2. A side of three nodes
    // leaves the last entry 0.
    int seite[6] = {element};
    for (int i = 0; i < g.seite[s].anzahl; ++i) seite[2 + i] = knoten[g.seite[s].ecken[i]];
    const Flaechenstuecke f = oberflaechenstuecke(seite, true);
    for (const auto& stueck : f.alle()) {
      const std::span<const int> ecken = oberflaechenecken(stueck.data());
      // Fans out from the first corner: a piece of four corners gives the triangles 0-1-2 and
      // 0-2-3, each a tetrahedron with the middle.
      for (std::size_t i = 2; i < ecken.size(); ++i)
        ablegen(tetraeder_schneiden({punkt(ecken[0]), punkt(ecken[i - 1]), punkt(ecken[i]), &mitte}));
    }
  }
}

void element_schneiden(const Schnittebene& ebene, bool ueber_mitten, int element, std::vector<Schnittflaeche>& flaechen) {
  if (elementshow_lesen(element) != 1) return;
  const int typ = elementtyp_lesen(element), *knoten = elementknoten_lesen(element);
  if (zerlegung(typ).empty()) return;
  const Elementgestalt& g = elementgestalt(typ);
  ueber_mitten = ueber_mitten && !g.mitten.empty();
  const std::size_t ecken = static_cast<std::size_t>(g.ecken), anzahl = ueber_mitten ? static_cast<std::size_t>(g.knoten) : ecken;
  Schnittecke punkte[20];
  // What goes is decided in the undeformed model; the drawn places, fetched below, only say where
  // the cut appears.
  for (std::size_t i = 0; i < anzahl; ++i) punkte[i].ueberstand = ueberstand(ebene, knotenkoordinaten(knoten[i + 1]));
  const auto geht = [](const Schnittecke& ecke) { return ecke.ueberstand > 0; };
  const auto anfang = punkte, ende = punkte + anzahl;
  // An element wholly on one side ends here, before its drawn places and results are fetched.
  if (std::all_of(anfang, ende, geht) || std::none_of(anfang, ende, geht)) return;
  for (std::size_t i = 0; i < anzahl; ++i) {
    punkte[i].ort = vektor(zeichnen_knotenkoordinaten(knoten[i + 1]));
    punkte[i].wert = *knotenprepostergebnis(knoten[i + 1]);
  }
  const auto ablegen = [&](const Vieleck& schnitt) {
    if (schnitt.anzahl > 0) flaechen.push_back({schnitt, element});
  };
  if (ueber_mitten) {
    // Replaces the values at the mid-side nodes. This has to come before quadratisches_schneiden,
    // whose elementmitte sums them up. mitte counts from 1, as the node list does.
    for (const auto& [mitte, ecke1, ecke2] : g.mitten)
      punkte[mitte - 1].wert = mittenwert(knoten[mitte], {knoten[ecke1], knoten[ecke2]});
    return quadratisches_schneiden(element, {punkte, anzahl}, ablegen);
  }
  Vieleck schnitte[groesste_schnittzahl];
  const int n = volumen_schneiden(typ, {punkte, anzahl}, schnitte);
  std::for_each_n(schnitte, n, ablegen);
}

}  // namespace

Schnittebene schnittebene_lesen() {
  const auto parameter = [](int i) {
    return Vektor{Schnittflaechenparameter_lesen(i), Schnittflaechenparameter_lesen(i + 1),
                  Schnittflaechenparameter_lesen(i + 2)};
  };
  const double l = laenge(parameter(4));
  // The negated test also catches a length that is not a number. The plane returned here has a
  // zero normal, so ueberstand is 0 everywhere and nothing goes.
  if (!Schnittflaeche_lesen() || !(l > 0)) return {};
  Sichtkasten modell;
  // All nodes count, shown or not, so hiding elements does not shift the plane.
  for (int k = 1; k <= knoten_anzahl(); ++k) modell.erweitern(knotenkoordinaten(k));
  const Vektor normale = 1 / l * parameter(4);
  // With the normal (0, 0, 2), the point (0, 0, 5) and a diagonal of 1000, the plane lies at 5 +
  // 0.001 along (0, 0, 1); nodes at height 5 stay.
  return {normale, punktprodukt(normale, parameter(1)) + neben_der_ebene * modell.diagonale()};
}

int flaeche_schneiden(std::span<const Schnittecke> flaeche, int kanten, Schnittstueck* reste) {
  const auto geht = [&](std::size_t i) { return flaeche[i].ueberstand > 0; };
  const bool gegenueber = flaeche.size() == 4 && geht(0) == geht(2) && geht(1) == geht(3) && geht(0) != geht(1);
  if (!gegenueber) return stuecke_ablegen(vieleck_schneiden(flaeche, kanten), reste);
  // Only a warped face loses two corners across: its two triangles, without the line between them.
  const Schnittecke haelften[][3] = {{flaeche[0], flaeche[1], flaeche[2]}, {flaeche[2], flaeche[3], flaeche[0]}};
  // Bits 0 and 1 belong to the first triangle, bits 2 and 3 to the second. The diagonal is the
  // third edge of both and gets no bit. Each triangle keeps one or two corners, so neither piece
  // is empty.
  reste[0] = vieleck_schneiden(haelften[0], kanten & 3);
  reste[1] = vieleck_schneiden(haelften[1], kanten >> 2);
  return 2;
}

int volumen_schneiden(int typ, std::span<const Schnittecke> ecken, Vieleck* schnitte) {
  int anzahl = 0;
  for (const Tetraeder& t : zerlegung(typ)) {
    const auto ecke = [&](int i) { return &ecken[t[i] - 1]; };
    // An empty polygon is written as well but not counted, so the next one overwrites it.
    schnitte[anzahl] = tetraeder_schneiden({ecke(0), ecke(1), ecke(2), ecke(3)});
    anzahl += schnitte[anzahl].anzahl > 0;
  }
  return anzahl;
}

std::vector<Schnittflaeche> schnittflaechen_bestimmen(const Schnittebene& ebene, bool ueber_mitten) {
  constexpr int elemente_je_stueck = 20000;
  const int anzahl = laenge(ebene.normale) > 0 ? element_anzahl() : 0;
  // One list for each range of elements, so the threads share none and joining them in turn keeps
  // the elements ascending. 45000 elements make three lists; element 20001 goes to the second.
  std::vector<std::vector<Schnittflaeche>> stuecke(static_cast<std::size_t>(anzahl / elemente_je_stueck + 1));
  parallel_schleife(1, anzahl, elemente_je_stueck, [&](long long von, long long bis) {
    std::vector<Schnittflaeche>& stueck = stuecke[(von - 1) / elemente_je_stueck];
    for (int e = static_cast<int>(von); e <= bis; ++e) element_schneiden(ebene, ueber_mitten, e, stueck);
  });
  std::vector<Schnittflaeche> alle;
  for (const auto& stueck : stuecke) alle.insert(alle.end(), stueck.begin(), stueck.end());
  return alle;
}

// With no node shown it returns 0 and leaves 1e9 three times, then -1e9 three times in box; look
// at the number first.
int schnittebene_minmax_bestimmen(float* box) {
  Sichtkasten gezeigt;
  int anzahl = 0;
  showknoten_besuchen([&](int k) {
    gezeigt.erweitern(knotenkoordinaten(k));
    ++anzahl;
  });
  std::copy_n(gezeigt.unten, 3, box);
  std::copy_n(gezeigt.oben, 3, box + 3);
  return anzahl;
}

}  // namespace korvex
