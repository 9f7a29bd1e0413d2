/*
 * Builds the list of faces that the display draws and decides which of their edges show. The sides
 * of each element become a byte of bits, where a solid normally keeps just those that no other
 * shown solid covers; the bits are counted, the list is sized and then filled. The edge bits need
 * the finished list: they are packed above the colour in word 1 of a record, and the walk across
 * smooth edges reads them back from there.
 */
#include "model/oberflaechen.h"

#include <array>
#include <bit>
#include <cmath>
#include <span>

#include "model/einstellungen.h"
#include "model/element.h"
#include "model/knoten.h"
#include "model/mathe.h"
#include "model/property.h"
#include "model/protokoll.h"

namespace korvex {

namespace {

// For every set of corners (bit 0 = corner 1) the sides that lie wholly in it (bit 0 = side 1).
using Seitentafel = std::array<unsigned char, 256>;
// A side with corners 1, 2 and 3 needs the bits 1 + 2 + 4 = 7, so its bit is set in the entries 7,
// 15, 23 and so on. Entry 0 stays 0.
constexpr Seitentafel seitentafel(std::span<const Elementseite> seiten) {
  Seitentafel tafel{};
  for (unsigned ecken = 0; ecken < tafel.size(); ++ecken)
    for (std::size_t s = 0; s < seiten.size(); ++s) {
      unsigned noetig = 0;
      for (int i = 0; i < seiten[s].anzahl; ++i) noetig |= 1u << (seiten[s].ecken[i] - 1);
      if ((ecken & noetig) == noetig) tafel[ecken] = static_cast<unsigned char>(tafel[ecken] | 1u << s);
    }
  return tafel;
}
constexpr Seitentafel tetraedertafel = seitentafel(tetraederseiten), pyramidentafel = seitentafel(pyramidenseiten),
                      keiltafel = seitentafel(keilseiten), hexaedertafel = seitentafel(hexaederseiten);

// Anything but 4, 5 or 6 corners takes the table of the hexahedron, so only solids may be passed.
const Seitentafel& seitentafel(const Elementgestalt& koerper) {
  switch (koerper.ecken) {
    case 4: return tetraedertafel;
    case 5: return pyramidentafel;
    case 6: return keiltafel;
    default: return hexaedertafel;
  }
}

// A side of a solid is free when no other shown solid holds all of its corners.
struct Seitensuche {
  Knotenelemente tabelle;
  std::vector<unsigned char> verdeckend;  // by element: all bits for a shown solid, none for others
  std::vector<unsigned char> gemeinsam;   // by element: which corners of the solid in question it holds; 0 in between
};

Seitensuche seitensuche_anlegen() {
  const int anzahl = element_anzahl();
  Seitensuche suche = {knotenelemente_bestimmen(), std::vector<unsigned char>(anzahl + 1), std::vector<unsigned char>(anzahl + 1)};
  // Shells and hidden solids keep 0 and thus never cover a side.
  for (int e = 1; e <= anzahl; ++e)
    if (elementshow_lesen(e) == 1 && elementgestalt(elementtyp_lesen(e)).dimension == 3) suche.verdeckend[e] = 0xff;
  return suche;
}

// The elements at the corners are gone through once for all sides together.
int freie_seiten(Seitensuche& suche, int element, const Elementgestalt& koerper) {
  const int* knoten = elementknoten_lesen(element) + 1;
  const auto nachbarn = [&](int ecke) { return zaehlfeld(suche.tabelle.am_knoten(knoten[ecke])).subspan(1); };
  // Sets bit i in every shown solid that has corner i of this one; a neighbour sharing corners 1
  // to 4 ends up with 15.
  for (int i = 0; i < koerper.ecken; ++i)
    for (const int e : nachbarn(i)) suche.gemeinsam[e] |= suche.verdeckend[e] & 1 << i;
  // The element shares all corners with itself and would otherwise cover its own sides.
  suche.gemeinsam[element] = 0;
  const Seitentafel& tafel = seitentafel(koerper);
  int innen = 0;
  // An element met again at another corner is already cleared and looks up entry 0, which adds
  // nothing. The clearing also leaves the field ready for the next solid.
  for (int i = 0; i < koerper.ecken; ++i)
    for (const int e : nachbarn(i)) {
      innen |= tafel[suche.gemeinsam[e]];
      suche.gemeinsam[e] = 0;
    }
  // With 6 sides the mask is 63; if sides 1 and 3 are covered, innen is 5 and 58 remains, the
  // sides 2, 4, 5 and 6.
  return ((1 << koerper.seiten) - 1) & ~innen;
}

// Solids whose top lies on their bottom are drawn as that one face.
bool zusammengefallen(const Elementgestalt& koerper, const int* knoten) {
  if (koerper.typ == 212 || (koerper.ecken != 6 && koerper.ecken != 8)) return false;
  const int haelfte = koerper.ecken / 2;
  return std::equal(knoten + 1, knoten + 1 + haelfte, knoten + 1 + haelfte);
}

// The sides that each element shows, as bits; whatever is no solid has the one side 1.
std::vector<unsigned char> gezeigte_seiten_bestimmen() {
  Seitensuche suche = seitensuche_anlegen();
  std::vector<unsigned char> seiten(element_anzahl() + 1);
  for (int e = 1; e <= element_anzahl(); ++e) {
    const Elementgestalt& gestalt = elementgestalt(elementtyp_lesen(e));
    if (elementshow_lesen(e) != 1 || !gestalt.typ) continue;
    const bool koerper = gestalt.dimension == 3 && !zusammengefallen(gestalt, elementknoten_lesen(e));
    seiten[e] = static_cast<unsigned char>(koerper ? freie_seiten(suche, e, gestalt) : 1);
  }
  return seiten;
}

int elementfarbe(int element, const Elementgestalt& gestalt) {
  const int property = elementproperty_lesen(element);
  if (gestalt.dimension == 1) return Balkenfarbe_lesen() ? property % 16 : gestalt.typ;
  return property ? propertyfarbe_lesen(property) : 0;
}

Oberflaeche elementoberflaeche(int element, int seite) {
  const Elementgestalt& gestalt = elementgestalt(elementtyp_lesen(element));
  const int* knoten = elementknoten_lesen(element);
  // Nodes not filled below stay 0, which is how oberflaechenecken tells triangles, quadrangles and
  // lines apart.
  Oberflaeche flaeche = {element, elementfarbe(element, gestalt), {}};
  if (gestalt.dimension < 3) {
    std::copy_n(knoten + 1, gestalt.ecken, flaeche.knoten);
  } else {
    const Elementseite& ecken = gestalt.seite[seite - 1];
    for (int i = 0; i < ecken.anzahl; ++i) flaeche.knoten[i] = knoten[ecken.ecken[i]];
  }
  return flaeche;
}

// Solids and eight-node and six-node shells are one kind, the other shells the other; a crease between them always shows.
bool koerperart(const int* flaeche) { return elementtyp_lesen(flaeche[0]) % 100 > 4; }

}  // namespace

void oberflaechen_bestimmen() {
  debug("Beginn Darstellungsoberflaechen erzeugen");
  oberflaechen_ermitteln();
  darstellung_flaechenkanten();
  debug("Ende Darstellungsoberflaechen erzeugen");
}

void oberflaechen_ermitteln() {
  debug("  Freie Oberflaechen bestimmen");
  const std::vector<unsigned char> seiten = gezeigte_seiten_bestimmen();
  int anzahl = 0;
  for (const unsigned char s : seiten) anzahl += std::popcount(s);
  oberflaechenfeld_definieren(anzahl);
  int naechste = 0;
  // Taking away the lowest set bit each time turns 58 into the sides 2, 4, 5 and 6, so records
  // ascend by element and side.
  for (int e = 1; e <= element_anzahl(); ++e)
    for (unsigned rest = seiten[e]; rest; rest &= rest - 1)
      oberflaechen_schreiben(++naechste, elementoberflaeche(e, std::countr_zero(rest) + 1));
}

void darstellung_flaechenkanten() {
  debug("  Kanten der Oberflaechen");
  const int anzahl = oberflaechen_anzahl();
  // Degrees become radians. The small addition makes the limit 1.00001 at an angle of 0, so that
  // rounding cannot hide an edge between flat neighbours.
  const float grenze = static_cast<float>(std::cos(Flaechenwinkel_lesen() * 0.017453292) + 1e-5);
  const Knotenflaechen tabelle = knotenflaechen_bestimmen();
  std::vector<std::array<float, 3>> normalen(anzahl + 1);
  for (int i = 1; i <= anzahl; ++i) oberflaechennormale(oberflaechen_lesen(i), normalen[i].data());

  const auto glatt = [&](int flaeche, int a, int b) {
    int nachbarn = 0, nachbar = 0;
    const bool art = koerperart(oberflaechen_lesen(flaeche));
    kantenflaechen_besuchen(tabelle, a, b, [&](int andere) {
      if (andere != flaeche && koerperart(oberflaechen_lesen(andere)) == art) ++nachbarn, nachbar = andere;
    });
    // No neighbour means a border, two or more a branching; both are drawn.
    if (nachbarn != 1) return false;
    // The sign is dropped, so neighbours whose corners run in opposite senses still count as flat.
    const auto &n = normalen[flaeche], &m = normalen[nachbar];
    return std::abs(n[0] * m[0] + n[1] * m[1] + n[2] * m[2]) > grenze;
  };
  for (int i = 1; i <= anzahl; ++i) {
    int* flaeche = oberflaechen_lesen(i);
    const int ecken = oberflaechenecken(flaeche), *knoten = flaeche + 2;
    if (!ecken) continue;
    // A quadrangle starts with 15, all edges drawn. If the second and fourth are smooth, 15 - 2 -
    // 8 = 5 is left, and colour 7 becomes 507. The % 100 removes older edge bits, so this can run
    // again.
    int kanten = (1 << ecken) - 1;
    for (int k = 0; k < ecken; ++k)
      if (glatt(i, knoten[k], knoten[(k + 1) % ecken])) kanten -= 1 << k;
    flaeche[1] = flaeche[1] % 100 + 100 * kanten;
  }
}

void oberflaechennormale(const int* flaeche, float* normale) {
  const int ecken = oberflaechenecken(flaeche);
  float x[4], y[4], z[4];
  for (int i = 0; i < ecken; ++i) {
    const float* ort = knotenkoordinaten(flaeche[2 + i]);
    x[i] = ort[0], y[i] = ort[1], z[i] = ort[2];
  }
  if (ecken) flaechennormale_bestimmen(1, ecken, x, y, z, normale);
}

// Pass 1 turns counts into offsets, pass 2 fills the lists; start must stay unchanged in between
// and liste must come in zeroed. With node 1 in two faces and node 2 in one, the blocks take 3 and
// 2 words, start reads 1, 4, 6 from node 1 on, and 5 is returned.
int oberflaechenanzahl_pro_knoten(int durchgang, int* start, int* liste) {
  const int n = knoten_anzahl(), anzahl = oberflaechen_anzahl();
  const auto ecken_besuchen = [anzahl](auto f) {
    for (int i = 1; i <= anzahl; ++i) {
      const int* flaeche = oberflaechen_lesen(i);
      for (int k = 0; k < oberflaechenecken(flaeche); ++k) f(flaeche[2 + k], i);
    }
  };
  if (durchgang == 1) {
    std::fill_n(start, n + 2, 1);  // one word for the count
    ecken_besuchen([start](int knoten, int) { ++start[knoten]; });
    int naechster = 1;
    for (int k = 1; k <= n; ++k) naechster += std::exchange(start[k], naechster);
    start[n + 1] = naechster;
  } else {
    // Word 0 of a block counts its faces. They arrive in ascending order, which the merge in
    // kantenflaechen_besuchen needs.
    ecken_besuchen([=](int knoten, int flaeche) {
      int* flaechen = liste + start[knoten];
      flaechen[++flaechen[0]] = flaeche;
    });
  }
  return start[n + 1] - 1;
}

Knotenflaechen knotenflaechen_bestimmen() {
  Knotenflaechen tabelle;
  tabelle.start.resize(knoten_anzahl() + 2);
  // One word more, because offsets start at 1; resize also supplies the zeros for the second pass.
  tabelle.liste.resize(oberflaechenanzahl_pro_knoten(1, tabelle.start.data(), nullptr) + 1);
  oberflaechenanzahl_pro_knoten(2, tabelle.start.data(), tabelle.liste.data());
  return tabelle;
}

// A breadth-first walk in which the result doubles as the queue. It relies on the edge bits, so
// darstellung_flaechenkanten must have run on the current list.
std::vector<int> flaechen_ueber_flaechenwinkel(int flaeche) {
  const Knotenflaechen tabelle = knotenflaechen_bestimmen();
  std::vector<bool> besucht(oberflaechen_anzahl() + 1);
  std::vector<int> erreicht = {flaeche};
  besucht[flaeche] = true;
  for (std::size_t i = 0; i < erreicht.size(); ++i) {
    const int* woerter = oberflaechen_lesen(erreicht[i]);
    const int ecken = oberflaechenecken(woerter), kanten = woerter[1] / 100;
    for (int k = 0; k < ecken; ++k) {
      if (kanten & 1 << k) continue;
      kantenflaechen_besuchen(tabelle, woerter[2 + k], woerter[2 + (k + 1) % ecken], [&](int nachbar) {
        if (!besucht[nachbar]) erreicht.push_back(nachbar);
        besucht[nachbar] = true;
      });
    }
  }
  return erreicht;
}

}  // namespace korvex
