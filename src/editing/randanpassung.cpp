#include "editing/randanpassung.h"

#include <algorithm>
#include <span>
#include <vector>

#include "editing/elementbau.h"
#include "mesh/oberflaechen.h"
#include "model/element.h"
#include "model/topologie.h"
#include "model/verweise.h"

namespace korvex {

namespace {

// Places in an element: its corners, the new nodes on its edges in the order of kantenmitten, and in its middle.
enum Stelle { N1 = 1, N2, N3, N4, E1, E2, E3, E4, E5, E6, MITTE, stellen };

struct Teil {
  int stellen[6];  // 0 where there are fewer nodes
};
struct Teilung {
  int kanten;  // bit i - 1 = edge i is divided
  Teil teile[5];
  int ordnung[4] = {};  // the first corner has a lower index than the second, the third than the fourth
};

constexpr Teilung dreieckteilungen[] = {
    {0b001, {{E1, N2, N3}, {N1, E1, N3}}},
    {0b011, {{E1, N2, E2}, {N1, E1, E2, N3}}},
    {0b111, {{E1, N2, E2}, {E3, E2, N3}, {N1, E1, E3}, {E1, E2, E3}}},
};
constexpr Teilung viereckteilungen[] = {
    {0b0001, {{E1, N2, N3, N4}, {N1, E1, N4}}},
    {0b0011, {{E1, N2, E2}, {E1, E2, N3, N4}, {N1, E1, N4}}},
    {0b0101, {{E1, N2, N3, E3}, {N1, E1, E3, N4}}},
    {0b0111, {{E1, N2, E2}, {E1, E2, N3, E3}, {N1, E1, E3, N4}}},
    {0b1111, {{N1, E1, MITTE, E4}, {E1, N2, E2, MITTE}, {E4, MITTE, E3, N4}, {MITTE, E2, N3, E3}}},
};

// A face with two divided edges is cut from the lower one of the two corners that these edges don't share:
//
//        N2
//       /  \        N1 lower than N3
//     E1    E2
//     /   .'  \     Three divided edges form a face, a corner, or a path N1-N2-N3-N4 with such cuts in two faces. A corner
//   N1--'------N3   leaves a wedge.
constexpr Teilung tetraederteilungen[] = {
    {0b000001, {{E1, N3, N1, N4}, {E1, N2, N3, N4}}},
    {0b000011, {{E1, N2, E2, N4}, {E1, E2, N1, N4}, {N1, E2, N3, N4}}, {N1, N3}},
    {0b100001, {{N1, E1, N3, E6}, {E1, N2, N3, E6}, {N1, E1, E6, N4}, {E1, N2, E6, N4}}},
    {0b000111, {{N1, E1, E3, N4}, {E1, N2, E2, N4}, {E3, E2, N3, N4}, {E1, E2, E3, N4}}},
    {0b010011, {{E1, N2, E2, E5}, {N1, N3, N4, E1, E2, E5}}},
    {0b100011, {{N1, E1, E2, N4}, {E1, N2, E2, N4}, {N1, E2, N3, E6}, {N1, E2, E6, N4}}, {N1, N3, N4, N2}},
    {0b100011, {{E1, N2, E2, N4}, {E1, E2, N3, E6}, {E1, E2, E6, N4}, {N1, E1, N3, E6}, {N1, E1, E6, N4}}, {N3, N1, N4, N2}},
    {0b100011, {{N1, E1, N3, E6}, {N1, E1, E6, N4}, {E1, N2, E6, N4}, {E1, N2, E2, E6}, {E1, E2, N3, E6}}, {N3, N1, N2, N4}},
};

int kantenknoten_eintragen(std::span<const Kantenmitte> kanten, int* knoten) {
  int geteilte = 0;
  for (std::size_t i = 0; i < kanten.size(); ++i) {
    const int k = kantenknoten_bestimmen(knoten[kanten[i].ecke1], knoten[kanten[i].ecke2]);
    knoten[E1 + i] = k;
    geteilte |= (k != 0) << i;
  }
  return geteilte;
}

const Teilung* teilung_suchen(std::span<const Teilung> teilungen, int kanten, const int* knoten) {
  const auto teilung = std::ranges::find_if(teilungen, [=](const Teilung& t) {
    return t.kanten == kanten && knoten[t.ordnung[0]] <= knoten[t.ordnung[1]] && knoten[t.ordnung[2]] <= knoten[t.ordnung[3]];
  });
  return teilung == teilungen.end() ? nullptr : &*teilung;
}

int teiltyp(int elterntyp, int ecken) {
  if (ist_schale(elterntyp) && ist_reduziert(elterntyp)) return ecken == 3 ? E_DREIECK3_REDUZIERT : E_VIERECK4_REDUZIERT;
  if (ist_schale(elterntyp)) return ecken == 3 ? E_DREIECK3 : E_VIERECK4;
  return ecken == 6 ? E_KEIL6 : elterntyp;
}

void ersetzen(int element, const Teilung& teilung, const int* knoten, bool gespiegelt, Zerlegung& zerlegung) {
  for (const Teil& teil : teilung.teile) {
    int satz[4 + std::size(teil.stellen)] = {elementtyp_lesen(element), 0, elementproperty_lesen(element), 0}, &n = satz[3];
    for (const int stelle : teil.stellen)
      if (stelle) satz[4 + n++] = knoten[stelle];
    if (!n) break;
    satz[0] = teiltyp(satz[0], n);
    if (gespiegelt) gespiegelte_knoten_anpassen(satz);
    element_anlegen(satz[0], ++zerlegung.elementnummer, satz[2], {satz + 4, std::size_t(n)});
  }
  element_markieren(element, GEWAEHLT);
}

// Turns the shell until its divided edges are those of a division.
void schale_anpassen(int element, Zerlegung& zerlegung) {
  const int ecken = elementgestalt(elementtyp_lesen(element)).ecken;
  const std::span<const Teilung> teilungen = ecken == 3 ? std::span<const Teilung>(dreieckteilungen) : viereckteilungen;
  const std::span<const Kantenmitte> kanten = kantenmitten(ecken == 3 ? E_DREIECK6 : E_VIERECK8);
  int knoten[stellen] = {};
  std::copy_n(elementknoten_lesen(element) + 1, ecken, knoten + N1);
  int geteilte = kantenknoten_eintragen(kanten, knoten);
  if (!geteilte) return;
  const Teilung* teilung = teilung_suchen(teilungen, geteilte, knoten);
  while (!teilung) {
    std::rotate(knoten + N1, knoten + N2, knoten + N1 + ecken);
    geteilte = kantenknoten_eintragen(kanten, knoten);
    teilung = teilung_suchen(teilungen, geteilte, knoten);
  }
  if (geteilte == 0b1111) knoten[MITTE] = mittelknoten_bestimmen(zerlegung, ecken, knoten + N1);
  ersetzen(element, *teilung, knoten, false, zerlegung);
}

bool ungerade(const int* folge) {
  int vertauschte = 0;
  for (int i = 0; i < 4; ++i)
    for (int k = i + 1; k < 4; ++k) vertauschte += folge[i] > folge[k];
  return vertauschte % 2;
}

// Turns and mirrors the tetrahedron until its divided edges, at most three, are those of a division.
void tetraeder_anpassen(int element, Zerlegung& zerlegung) {
  const std::span<const Kantenmitte> kanten = kantenmitten(E_TETRAEDER10);
  const int* ecken = elementknoten_lesen(element);
  int folge[] = {1, 2, 3, 4}, knoten[stellen] = {};
  do {
    for (int i = 0; i < 4; ++i) knoten[N1 + i] = ecken[folge[i]];
    const int geteilte = kantenknoten_eintragen(kanten, knoten);
    if (!geteilte) return;
    if (const Teilung* teilung = teilung_suchen(tetraederteilungen, geteilte, knoten))
      return ersetzen(element, *teilung, knoten, ungerade(folge), zerlegung);
  } while (std::next_permutation(folge, folge + 4));
}

// Calls f(a, b) for the corners at both ends of each edge; f may not append elements.
template <class Funktion>
void kanten_besuchen(int element, Funktion f) {
  elementkanten_besuchen(elementtyp_lesen(element), elementknoten_lesen(element), [f](int a, int b, int) { f(a, b); });
}

int geteilte_kanten(int element) {
  int anzahl = 0;
  kanten_besuchen(element, [&](int a, int b) { anzahl += kantenknoten_bestimmen(a, b) != 0; });
  return anzahl;
}

bool anpassbar(int element) {
  const int typ = elementtyp_lesen(element), show = elementshow_lesen(element);
  const bool schale = ist_schale(typ) && !hat_kantenmitten(typ);
  return element_markieren(element, 0) == 0 && ((schale && show) || (typ == E_TETRAEDER4 && show == 1));
}

// Whoever is halved divides edges of others, which then have to follow.
void tetraeder_halbieren(Zerlegung& zerlegung, int elemente) {
  constexpr int hoechstens = 3;
  std::vector<int> offene;
  const auto pruefen = [&](int e) {
    if (e <= elemente && elementtyp_lesen(e) == E_TETRAEDER4 && anpassbar(e) && geteilte_kanten(e) > hoechstens)
      offene.push_back(e);
  };
  for (int e = 1; e <= elemente; ++e) pruefen(e);
  if (offene.empty()) return;
  const Knotenelemente tabelle = knotenelemente_bestimmen();
  while (!offene.empty()) {
    const int e = offene.back();
    offene.pop_back();
    if (element_markieren(e, 0)) continue;
    element_zerlegen(zerlegung, e, 2, 1.f, ALLE_KANTEN);
    if (!element_markieren(e, 0)) continue;  // it has lost its shape
    kanten_besuchen(e, [&](int a, int b) { gemeinsame_besuchen(tabelle, a, b, pruefen); });
  }
}

}  // namespace

void rand_anpassen(Zerlegung& zerlegung, int elemente) {
  if (elemente < 1) return;
  loeschbare_elemente_markieren(1);
  tetraeder_halbieren(zerlegung, elemente);
  for (int e = 1; e <= elemente; ++e) {
    if (!anpassbar(e)) continue;
    if (elementtyp_lesen(e) == E_TETRAEDER4)
      tetraeder_anpassen(e, zerlegung);
    else
      schale_anpassen(e, zerlegung);
  }
}

}  // namespace korvex
