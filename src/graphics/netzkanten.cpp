/*
 * Collects the edges of all faces, decides how far each lies from its neighbours and sorts them by
 * that. The faces are measured first, then every face files its edges as half edges under their
 * lower node, and from these each node builds its edges independently of the others, which lets
 * threads share the work. netzkanten_bestimmen finally groups the edges by class, from the widest
 * distance down.
 */
#include "graphics/netzkanten.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "mesh/elementmass.h"
#include "mesh/oberflaechen.h"
#include "model/einstellungen.h"
#include "model/element.h"
#include "model/knoten.h"
#include "model/vektor.h"
#include "platform/faeden.h"

namespace korvex {

namespace {

struct Flaechenmass {
  float normale[3], inhalt;
  bool koerper;  // a crease between solids and shells always shows
};
// A face without corners keeps a zero normal and no area, so its entry is still defined.
Flaechenmass flaeche_messen(const int* flaeche) {
  const std::span<const int> ecken = oberflaechenecken(flaeche);
  Flaechenmass mass{{}, 0, elementtyp_lesen(flaeche[0]) % 100 > 4};
  if (ecken.empty()) return mass;
  const auto ort = [&](std::size_t i) { return knotenort(ecken[i]); };
  // Either product has twice the area as its length. A square of side 2 gives 8, hence 4; a right
  // triangle with two sides of 2 gives 4, hence 2.
  const Vektor doppelt = kreuzprodukt(ort(2) - ort(0), ort(ecken.size() - 1) - ort(1));  // the diagonals, or two sides
  const double l = laenge(doppelt);
  // The lower bound avoids a division by zero: a face without area gets a zero normal.
  ablegen(1 / std::max(l, 1e-300) * doppelt, mass.normale);
  mass.inhalt = static_cast<float>(l / 2);
  return mass;
}

// An edge as one face has it, filed under the lower of its nodes.
struct Halbkante {
  int anderer, flaeche;
  bool gezeichnet;
};

// Visits every side of every face, the last one leading back to corner 0. Bit k of the second word
// divided by 100 tells whether side k is drawn: 500 gives 5, so sides 0 and 2 are.
template <class Funktion>
void halbkanten_besuchen(Funktion f) {
  for (int i = 1; i <= oberflaechen_anzahl(); ++i) {
    const int* flaeche = oberflaechen_lesen(i);
    const std::span<const int> ecken = oberflaechenecken(flaeche);
    for (std::size_t k = 0; k < ecken.size(); ++k) {
      const auto [unten, oben] = std::minmax(ecken[k], ecken[k + 1 < ecken.size() ? k + 1 : 0]);
      f(unten, Halbkante{oben, i, (flaeche[1] / 100 >> k & 1) != 0});
    }
  }
}

// Four classes for each doubling of the distance; the highest is that of the edges that always show.
constexpr int klassenzahl = 1024, immer = klassenzahl - 1;
// A distance of 1 gives class 512, and 2 gives 516. The inner clamp keeps the logarithm finite at
// 0, the outer one keeps measured distances out of the class `immer`.
int abstandsklasse(float abstand) {
  const float klasse = std::floor(4 * std::log2(std::clamp(abstand, 1e-30f, 1e30f))) + klassenzahl / 2;
  return static_cast<int>(std::clamp(klasse, 0.f, static_cast<float>(immer - 1)));
}
float klassenabstand(int klasse) {
  return klasse == immer ? std::numeric_limits<float>::infinity()
                         : static_cast<float>(std::exp2((klasse + 0.5 - klassenzahl / 2) / 4));
}

struct Kante {
  std::array<int, 3> knoten;
  int klasse;
};

int kantenmitte(int flaeche, int a, int b) {
  int kante[20] = {2, a, b};  // a collapsed element may have several middles there
  return seitenmitten_anfuegen(oberflaechen_lesen(flaeche)[0], kante) > 0 ? kante[3] : 0;
}

// Of all faces at one edge. `grenze` is the cosine from which on two faces count as one surface.
int kantenklasse(const std::vector<Flaechenmass>& masse, int knoten, std::span<const Halbkante> kante, float grenze) {
  // One face means a border, three or more a junction; both always show.
  if (kante.size() != 2) return immer;
  const Flaechenmass &a = masse[kante[0].flaeche], &b = masse[kante[1].flaeche];
  const float kosinus = a.normale[0] * b.normale[0] + a.normale[1] * b.normale[1] + a.normale[2] * b.normale[2];
  // The sign of the cosine is ignored, so two faces in one plane count as flat even if their
  // normals point opposite ways.
  if (a.koerper != b.koerper || std::abs(kosinus) <= grenze) return immer;
  const double l = laenge(knotenort(kante[0].anderer) - knotenort(knoten));
  // Area over length is the distance to the opposite side in a parallelogram: a face of 3 by 2
  // gives 2 at its side of 3. The smaller neighbour decides.
  return abstandsklasse(std::min(a.inhalt, b.inhalt) / static_cast<float>(l));
}

// The half edges of each node, one node behind the other; those of node k begin at start[k].
struct Halbkanten {
  std::vector<int> start;
  std::vector<Halbkante> alle;

  // Counts first, then places. With three half edges at node 1 and two at node 2, start becomes
  // {0, 0, 3, 5}. Two extra entries leave room for the unused node 0 and for the end of the last
  // node.
  Halbkanten() : start(static_cast<std::size_t>(knoten_anzahl()) + 2) {
    const auto stelle = [](int knoten) { return static_cast<std::size_t>(knoten); };
    halbkanten_besuchen([&](int knoten, const Halbkante&) { ++start[stelle(knoten) + 1]; });
    for (std::size_t k = 1; k < start.size(); ++k) start[k] += start[k - 1];
    alle.resize(stelle(start.back()));
    // Placing moves these positions on, so it works on a copy and start stays valid for an().
    std::vector<int> platz = start;
    halbkanten_besuchen([&](int knoten, const Halbkante& h) { alle[stelle(platz[stelle(knoten)]++)] = h; });
  }
  std::span<Halbkante> an(int knoten) {
    const std::size_t k = static_cast<std::size_t>(knoten);
    return {alle.begin() + start[k], alle.begin() + start[k + 1]};
  }
};

// The edges from a node to higher ones, each once.
void kanten_am_knoten(int knoten, std::span<Halbkante> halbe, const std::vector<Flaechenmass>& masse, float grenze,
                      std::vector<Kante>& kanten) {
  // Sorting brings the half edges of the same edge together. It changes only the range of this
  // node, so several threads may work on different nodes.
  std::ranges::sort(halbe, {}, &Halbkante::anderer);
  for (auto von = halbe.begin(); von != halbe.end();) {
    const auto bis = std::find_if(von, halbe.end(), [von](const Halbkante& h) { return h.anderer != von->anderer; });
    // One face that draws the edge is enough, but the class is found from all faces there, drawn
    // or not; otherwise an inner edge could pass for a border.
    if (std::any_of(von, bis, [](const Halbkante& h) { return h.gezeichnet; }))
      kanten.push_back({{knoten, von->anderer, kantenmitte(von->flaeche, knoten, von->anderer)},
                        kantenklasse(masse, knoten, {von, bis}, grenze)});
    von = bis;
  }
}

std::vector<Kante> kanten_sammeln() {
  constexpr int je_stueck = 20000;
  // The angle is in degrees. The small addition counts faces at exactly this angle as a crease; at
  // 0 the limit exceeds 1, so every edge shows.
  const float grenze = static_cast<float>(std::cos(Absolutwert_Flaechenwinkel_lesen() * 0.017453292) + 1e-5);
  std::vector<Flaechenmass> masse(static_cast<std::size_t>(oberflaechen_anzahl()) + 1);
  parallel_schleife(1, oberflaechen_anzahl(), je_stueck, [&](long long von, long long bis) {
    for (long long i = von; i <= bis; ++i) masse[i] = flaeche_messen(oberflaechen_lesen(static_cast<int>(i)));
  });
  Halbkanten halbe;
  // Each piece of nodes fills its own list, so no lock is needed: node 1 begins list 0, node 20001
  // list 1. Joined in this order, the result does not depend on which thread finishes first.
  std::vector<std::vector<Kante>> stuecke(static_cast<std::size_t>(knoten_anzahl() / je_stueck + 1));
  parallel_schleife(1, knoten_anzahl(), je_stueck, [&](long long von, long long bis) {
    std::vector<Kante>& stueck = stuecke[(von - 1) / je_stueck];
    for (int k = static_cast<int>(von); k <= bis; ++k) kanten_am_knoten(k, halbe.an(k), masse, grenze, stueck);
  });
  std::vector<Kante> kanten;
  for (const std::vector<Kante>& stueck : stuecke) kanten.insert(kanten.end(), stueck.begin(), stueck.end());
  return kanten;
}

}  // namespace

Netzkanten netzkanten_bestimmen() {
  const std::vector<Kante> kanten = kanten_sammeln();
  std::array<int, klassenzahl> anzahl{};
  for (const Kante& k : kanten) ++anzahl[k.klasse];
  Netzkanten netz;
  std::array<int, klassenzahl> platz{};
  int naechste = 0;
  for (int klasse = immer; klasse >= 0; --klasse) {
    const std::size_t k = static_cast<std::size_t>(klasse);
    platz[k] = naechste;
    // The class `immer` is entered even when empty, so that klassen[0] can be relied on to be the
    // borders and creases; other empty classes are left out.
    if (anzahl[k] || klasse == immer) netz.klassen.push_back({naechste, anzahl[k], klassenabstand(klasse)});
    naechste += anzahl[k];
  }
  netz.kanten.resize(kanten.size());
  // platz now serves as the next free position in each class, while the beginnings are already
  // stored in klassen.
  for (const Kante& k : kanten) netz.kanten[platz[k.klasse]++] = k.knoten;
  return netz;
}

}  // namespace korvex
