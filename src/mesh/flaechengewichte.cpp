/*
 * Weights the driven nodes of a constraint by the area, or along sheets the edge length, that each
 * stands for. flaechengewichte_bestimmen does the work: it collects shares from faces, falls back
 * on edges, and fills gaps with the mean. flaechengewichte_einsetzen writes the result into a
 * record and marks it at the reference node. The later functions look for that mark and compute
 * the same shares again from the nodes in the record, because the levers aren't stored there.
 */
#include "mesh/flaechengewichte.h"

#include <algorithm>
#include <cstdint>
#include <iterator>
#include <map>
#include <set>
#include <utility>
#include <vector>

#include "elements/formfunktionen.h"
#include "mesh/seiten.h"
#include "model/element.h"
#include "model/knoten.h"
#include "model/mpc.h"
#include "model/vektor.h"

namespace korvex {

namespace {

// By node. The lever is that of its share about the node itself.
struct Flaechenanteil {
  double gewicht = 0;
  // Sum of weight times offset from the node, not yet divided by any weight.
  Vektor hebel{};
  bool geschaetzt = false;  // it stands beside the others
};
using Gewichte = std::map<int, Flaechenanteil>;

std::vector<bool> marken(std::span<const int> knoten) {
  std::vector<bool> dabei(static_cast<std::size_t>(knoten_anzahl()) + 1);
  for (const int k : knoten) dabei[k] = true;
  return dabei;
}

// Faces where the nodes end, and where they lie between two bodies. Inside of a body that has all its nodes among them there are
// none, nor across an edge:
//
//   o---o---o      the nodes of two faces hold all of this corner
//   |  /
//   o /
//   |/
//   o
std::vector<Formpunkte> flaechen_auswaehlen(std::span<const int> seiten, std::span<const int> knoten,
                                            const Knotenelemente& netz) {
  const std::vector<bool> dabei = marken(knoten);
  // Only the corners are asked for: a body counts as whole even when its middle nodes aren't among
  // them.
  const auto ganz = [&](int e) {
    const std::span<const int> alle = zaehlinhalt(elementknoten_lesen(e));
    return std::ranges::all_of(alle.first(static_cast<std::size_t>(elementgestalt(elementtyp_lesen(e)).ecken)),
                               [&](int k) { return dabei[k]; });
  };
  std::vector<Formpunkte> flaechen;
  for (const int nummer : seiten) {
    const Formpunkte seite = seite_lesen(nummer);
    std::vector<int> koerper = gemeinsame_verwender(netz, std::span(seite.knoten + 1, static_cast<std::size_t>(seite.ecken)));
    std::erase_if(koerper, [](int e) { return elementgestalt(elementtyp_lesen(e)).dimension != 3; });
    const bool zweimal = koerper.size() > 1 && !ist_blech(nummer);
    // A face between bodies is taken from the first of them only, or its area would count twice,
    // and not at all when one of the bodies is whole. Sides of element 12 have numbers from 120,
    // so nummer / 10 is the element.
    if (!zweimal || (koerper[0] == nummer / 10 && std::ranges::none_of(koerper, ganz))) flaechen.push_back(seite);
  }
  return flaechen;
}

void anteil_dazu(Flaechenanteil& a, double gewicht, const Vektor& daneben) {
  a.gewicht += gewicht;
  a.hebel = a.hebel + gewicht * daneben;
}

void flaeche_dazu(Gewichte& gewichte, const Formpunkte& seite) {
  const int n = seite.anzahl();
  const Punkttabelle& t = schalen_punkttabelle(n, seite.ecken == 3 ? 7 : 9);
  for (int p = 0; p < t.punkte; ++p) {
    Vektor g1{}, g2{}, ort{};
    for (int k = 0; k < n; ++k) {
      g1 = g1 + t.dn[p][k][0] * seite.punkt(k + 1);
      g2 = g2 + t.dn[p][k][1] * seite.punkt(k + 1);
      ort = ort + t.n[p][k] * seite.punkt(k + 1);
    }
    // The piece of area at this point. The shape functions add up to 1, so dealing it out by them
    // loses nothing: a flat triangle of area 6 with three nodes gives 2 to each.
    const double flaeche = t.gewicht[p] * laenge(kreuzprodukt(g1, g2));
    for (int k = 0; k < n; ++k) anteil_dazu(gewichte[seite.knoten[k + 1]], t.n[p][k] * flaeche, ort - seite.punkt(k + 1));
  }
}

// An outer edge belongs to one sheet. Those between two count where there is no other: a row of nodes across a sheet.
Gewichte blechkanten_gewichten(std::span<const int> knoten, const Knotenelemente& netz) {
  struct Kante {
    int a, b, mitte, bleche;
  };
  std::map<std::uint64_t, Kante> kanten;
  const std::vector<bool> dabei = marken(knoten);
  for (const int k : knoten)
    for (const int e : netz.am_knoten(k)) {
      const int *ecken = elementknoten_lesen(e), typ = elementtyp_lesen(e);
      const Elementgestalt& gestalt = elementgestalt(typ);
      for (int i = 0; i < (gestalt.dimension == 2 ? gestalt.seiten : 0); ++i) {
        const int a = ecken[gestalt.seite[i].ecken[0]], b = ecken[gestalt.seite[i].ecken[1]];
        // Relies on kantenmitten listing the edges in the order of gestalt.seite.
        const int mitte = hat_kantenmitten(typ) ? ecken[kantenmitten(typ)[static_cast<std::size_t>(i)].knoten] : 0;
        // Taken only from the corner where the edge starts in this sheet, so each sheet counts it
        // once although both ends are visited.
        if (a == k && dabei[b]) ++kanten.try_emplace(kantenschluessel(a, b), Kante{a, b, mitte, 0}).first->second.bleche;
      }
    }
  const bool am_rand = std::ranges::any_of(kanten, [](const auto& k) { return k.second.bleche == 1; });
  Gewichte gewichte;
  for (const auto& [schluessel, k] : kanten) {
    if (am_rand && k.bleche > 1) continue;
    const Vektor zum_anderen = knotenort(k.b) - knotenort(k.a);
    // Length 6 without a middle node gives 3 to each end, with the centre of each share 2 away
    // from its node. With one it is 1, 4, 1, and each share is centred on its own node.
    const double weite = laenge(zum_anderen), ab_der_ecke = k.mitte ? 0 : 1. / 3;
    anteil_dazu(gewichte[k.a], weite / (k.mitte ? 6 : 2), ab_der_ecke * zum_anderen);
    anteil_dazu(gewichte[k.b], weite / (k.mitte ? 6 : 2), -ab_der_ecke * zum_anderen);
    if (k.mitte) anteil_dazu(gewichte[k.mitte], 2 * weite / 3, {});
  }
  return gewichte;
}

Gewichte flaechengewichte_bestimmen(std::span<const int> knoten, const Knotenelemente& netz) {
  constexpr double rundung = 1e-6;
  const std::vector<int> seiten = seiten_zwischen(knoten, netz);
  Gewichte gewichte;
  for (const Formpunkte& seite : flaechen_auswaehlen(seiten, knoten, netz)) flaeche_dazu(gewichte, seite);
  std::vector<int> andere;
  std::ranges::copy_if(knoten, std::back_inserter(andere), [&](int k) { return !gewichte.contains(k); });
  if (!andere.empty()) {
    std::set<int> in_seiten;
    for (const int nummer : seiten) {
      const Formpunkte seite = seite_lesen(nummer);
      in_seiten.insert(seite.knoten + 1, seite.knoten + 1 + seite.anzahl());
    }
    // The node belongs to a side that was left out above, so neither areas nor edges would
    // describe it.
    if (std::ranges::any_of(andere, [&](int k) { return in_seiten.contains(k); })) return {};  // inside of a body
    const std::vector<bool> dabei = marken(knoten);  // a ring of nodes cuts across triangles, whose third edge isn't of it
    if (std::ranges::any_of(gewichte, [&](const auto& g) { return !dabei[g.first]; })) gewichte.clear();
    // Edges replace the faces only when they reach more nodes.
    if (Gewichte kanten = blechkanten_gewichten(knoten, netz); kanten.size() > gewichte.size()) gewichte = std::move(kanten);
  }
  double summe = 0, groesstes = 0;
  for (const auto& [k, a] : gewichte) summe += a.gewicht, groesstes = std::max(groesstes, a.gewicht);
  // The corners of a straight triangle with six nodes get no area except for rounding. The
  // absolute value is needed because corners of faces with eight nodes can be truly negative.
  for (auto& [k, a] : gewichte)
    if (std::abs(a.gewicht) < rundung * groesstes) a.gewicht = 0;
  const double mittleres = gewichte.empty() ? 0 : summe / static_cast<double>(gewichte.size());
  // From here on a result that isn't empty has an entry for every given node. Filling in the mean
  // leaves the mean as it was.
  for (const int k : knoten)
    if (!gewichte.empty()) gewichte.try_emplace(k, Flaechenanteil{mittleres, {}, true});
  return gewichte;
}

// The weight of a reference node: it has no use for one.
constexpr float vom_netz = -2;

double summe_bestimmen(const Gewichte& gewichte) {
  double summe = 0;
  for (const auto& [k, a] : gewichte) summe += a.gewicht;
  return summe;
}

std::vector<int> gefuehrte_knoten(std::span<const int> paare) {
  std::vector<int> knoten;
  // Node and weight alternate, and the first pair is the reference node: {9, w, 4, w, 5, w} gives
  // 4 and 5.
  for (std::size_t i = 2; i < paare.size(); i += 2) knoten.push_back(paare[i]);
  return knoten;
}

}  // namespace

bool flaechengewichte_einsetzen(std::vector<int>& satz, const Knotenelemente& netz) {
  constexpr std::size_t anzahl = 4, paare = 5;
  const int referenz = satz[paare];
  const std::vector<int> knoten = gefuehrte_knoten(std::span(satz).subspan(paare));
  Gewichte gewichte = flaechengewichte_bestimmen(knoten, netz);
  // Nothing has been changed yet, so a refused record keeps its old weights.
  if (gewichte.empty()) return false;
  // Weights are written relative to the mean: 1, 4, 1 become 0.5, 2, 0.5.
  const double mittleres = summe_bestimmen(gewichte) / static_cast<double>(gewichte.size());
  const auto einsetzen = [&](int k, const Flaechenanteil& a) {
    satz.insert(satz.end(), {k, float2integer(static_cast<float>(a.gewicht / mittleres))});
  };
  satz.resize(paare);
  satz.insert(satz.end(), {referenz, float2integer(vom_netz)});
  // The given nodes keep their order. Each may stand there only once, since its entry is taken out
  // of the map.
  for (const int k : knoten) einsetzen(k, gewichte.extract(k).mapped());
  // The faces may also hold the reference node, which must not drive itself. What remains are
  // nodes that the faces or edges brought in, such as middle nodes.
  gewichte.erase(referenz);
  for (const auto& [k, a] : gewichte) einsetzen(k, a);
  satz[anzahl] = static_cast<int>(satz.size() - paare);
  return true;
}

// -2 is exact as a float, so the comparison needs no tolerance.
bool hat_flaechengewichte(int mpc) { return integer2float(mpcknoten_lesen(mpc)[2]) == vom_netz; }

bool flaechengewichte_wiederzufinden(int mpc, const Knotenelemente& netz) {
  if (!hat_flaechengewichte(mpc)) return false;
  const Gewichte gewichte = flaechengewichte_bestimmen(gefuehrte_knoten(zaehlinhalt(mpcknoten_lesen(mpc))), netz);
  // An estimated share means that the mesh no longer explains all the nodes.
  return !gewichte.empty() && std::ranges::none_of(gewichte, [](const auto& g) { return g.second.geschaetzt; });
}

std::vector<Vektor> flaechenhebel_bestimmen(int mpc, std::span<const int> knoten, const Knotenelemente* netz) {
  std::vector<Vektor> hebel(knoten.size());
  if (!hat_flaechengewichte(mpc)) return hebel;
  const Knotenelemente eigenes = netz ? Knotenelemente{} : knotenelemente_bestimmen();
  Gewichte gewichte = flaechengewichte_bestimmen(knoten, netz ? *netz : eigenes);
  // Another size means that there is no result or that it has nodes besides these; then the levers
  // stay zero.
  if (gewichte.size() != knoten.size()) return hebel;
  const double summe = summe_bestimmen(gewichte);
  // Divided by the weight of all, not of the node: the edge of length 6 with two nodes gives 3 * 2
  // / 6 = 1 towards the other end.
  for (std::size_t i = 0; i < knoten.size(); ++i) hebel[i] = 1 / summe * gewichte[knoten[i]].hebel;
  return hebel;
}

}  // namespace korvex
