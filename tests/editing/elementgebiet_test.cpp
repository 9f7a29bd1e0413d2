/*
 * Checks how marks spread from element to element: over shells to make their orientation uniform,
 * over the outside of solids up to an angle, and inside a loop of picked nodes. The orientation
 * tests turn some shells over on purpose, select elements, let the search mark what should be
 * turned, and compare the marks. The marks live in the model, so the helper that reads them also
 * clears them, and a new selection can follow at once.
 */
#include "mesh/elementgebiet.h"

#include <gtest/gtest.h>

#include "editing/elementbau.h"
#include "editing/elementzerlegung.h"
#include "mesh/knotenzug.h"
#include "mesh/oberflaechen.h"
#include "model/einstellungen.h"
#include "model/netzmass.h"

using namespace korvex;

namespace {

// Rebuilds the record that gespiegelte_knoten_anpassen expects, with type, two unused entries,
// count and nodes, and copies only the nodes back. Element number, property and marks stay as they
// are.
void umdrehen(int element) {
  std::vector<int> satz = {elementtyp_lesen(element), 0, 0, elementknoten_lesen(element)[0]};
  satz.insert(satz.end(), elementknoten_lesen(element) + 1, elementknoten_lesen(element) + 1 + satz[3]);
  gespiegelte_knoten_anpassen(satz.data());
  std::copy(satz.begin() + 4, satz.end(), elementknoten_lesen(element) + 1);
}

std::vector<int> marken() {
  std::vector<int> liste;
  // Adding the mark 0 changes nothing and returns the marks the element has. Entry e - 1 of the
  // list belongs to element e.
  for (int e = 1; e <= element_anzahl(); ++e) liste.push_back(element_markieren(e, 0));
  marken_loeschen(speicher[ELEMENTE]);
  return liste;
}

std::vector<int> orientieren() {
  for (int e = 1; e <= element_anzahl(); ++e) element_markieren(e, GEWAEHLT);
  flaechenorientierung_anpassen_elemente_markieren();
  return marken();
}

// Selects only the given elements, but looks for UMDREHEN in the whole mesh, so a mark outside the
// selection would show up too.
std::vector<int> umgedrehte(const std::vector<int>& gewaehlte) {
  for (const int e : gewaehlte) element_markieren(e, GEWAEHLT);
  flaechenorientierung_anpassen_elemente_markieren();
  const std::vector<int> ergebnis = marken();
  std::vector<int> liste;
  for (int e = 1; e <= element_anzahl(); ++e)
    if (ergebnis[e - 1] & UMDREHEN) liste.push_back(e);
  return liste;
}

}  // namespace

TEST(Elementgebiet, GeschlosseneHuelleWirdEinheitlich) {
  constexpr int n = 4;
  std::mt19937 zufall(2);
  for (int lauf = 0; lauf < 4; ++lauf) {
    Pruefnetz netz;
    for (int i = 0; i < n * n; ++i) {
      const int u = i % n, v = i / n;
      for (const auto& [z, seite] : {std::pair{zelle(u, v, 0), 1},
                                     {zelle(u, v, n - 1), 2},
                                     {zelle(u, 0, v), 3},
                                     {zelle(n - 1, u, v), 4},
                                     {zelle(u, n - 1, v), 5},
                                     {zelle(0, u, v), 6}}) {
        // The corner numbers of a side count from 1, those of a cell from 0.
        const int* e = hexaederseiten[seite - 1].ecken;
        const std::vector<Ort> ecken = {z[e[0] - 1], z[e[1] - 1], z[e[2] - 1], z[e[3] - 1]};
        if (lauf % 2) netz.element(lauf == 1 ? 105 : 204, ecken);
        // Both triangles run along the diagonal from corner 0 to corner 2 in opposite directions
        // and so are oriented alike.
        if (lauf % 2 == 0) netz.element(103, {ecken[0], ecken[1], ecken[2]}), netz.element(103, {ecken[0], ecken[2], ecken[3]});
      }
    }
    for (int e = 1; e <= element_anzahl(); ++e)
      if (zufall() % 2) umdrehen(e);
    const std::vector<int> ergebnis = orientieren();
    // The larger area keeps its orientation, and within a run the shells are equally large, so no
    // more than half may be marked.
    EXPECT_LE(std::ranges::count_if(ergebnis, [](int marke) { return marke & UMDREHEN; }), element_anzahl() / 2);
    for (int e = 1; e <= element_anzahl(); ++e)
      if (ergebnis[e - 1] & UMDREHEN) umdrehen(e);
    // Uniform orientation may point outwards or inwards, which only changes the sign of the
    // enclosed volume of 64.
    EXPECT_NEAR(std::abs(gesamtvolumen()), n * n * n, 1e-4);
  }
}

// Where three shells meet nothing is passed on, however the third is reached.
TEST(Elementgebiet, VerzweigungGibtNichtsWeiter) {
  Pruefnetz netz;
  const std::vector<Ort> a = zelle(0, 0, 0), b = zelle(1, 0, 0);
  netz.element(104, {a[0], a[1], a[2], a[3]});
  netz.element(104, {b[0], b[1], b[2], b[3]});
  // It runs along the common edge in the same direction as the second shell and against the first.
  // If anything were passed on here, one of them would get UMDREHEN.
  netz.element(104, {b[0], b[4], b[7], b[3]});
  EXPECT_EQ(orientieren(), (std::vector<int>{5, 5, 5}));
  elementtyp_aendern(3, -1);  // now two are left
  umdrehen(2);
  // With two equal shells left the first one rules, so the second gets UMDREHEN, which makes 7 out
  // of 5.
  EXPECT_EQ(orientieren(), (std::vector<int>{5, 7, 5}));
}

// Of 5 x 4 equal shells some lie upside down.
TEST(Elementgebiet, GroessereFlaecheBleibt) {
  const auto bis = [](int erste, int letzte) {
    std::vector<int> liste(static_cast<std::size_t>(letzte - erste) + 1);
    std::iota(liste.begin(), liste.end(), erste);
    return liste;
  };
  // If 1 to 13 are turned over, they are the majority, and 14 to 20 have to follow them. In the
  // last row the picked shells already agree with the majority, and the wrong ones weren't picked,
  // so nothing is marked.
  const struct {
    std::vector<int> verkehrte, gewaehlte, umgedrehte;
  } faelle[] = {{{1}, bis(1, 20), {1}},
                {{1, 2, 6, 7}, bis(1, 20), {1, 2, 6, 7}},
                {bis(2, 10), bis(1, 20), bis(2, 10)},
                {bis(11, 20), bis(1, 20), bis(11, 20)},  // as many as others: the first one rules
                {bis(1, 10), bis(1, 20), bis(11, 20)},
                {bis(1, 13), bis(1, 20), bis(14, 20)},
                {{1, 2}, {1, 2}, {1, 2}},  // who wasn't picked counts, too
                {bis(1, 3), bis(1, 4), bis(1, 3)},
                {bis(1, 3), {4, 20}, {}}};
  for (const auto& f : faelle) {
    SCOPED_TRACE(&f - faelle);
    Pruefnetz netz;
    netz.gitter(104, 5, 4);
    for (const int e : f.verkehrte) umdrehen(e);
    EXPECT_EQ(umgedrehte(f.gewaehlte), f.umgedrehte);
  }
  Pruefnetz netz;  // it is the area, not the number
  // The shells are 1, 1 and 4 units wide in x. The third alone outweighs the other two, so these
  // are turned although they are more.
  for (const int x : {0, 1, 2}) netz.element(104, {{x, 0, 0}, {x == 2 ? 6 : x + 1, 0, 0}, {x == 2 ? 6 : x + 1, 1, 0}, {x, 1, 0}});
  umdrehen(3);
  EXPECT_EQ(umgedrehte(bis(1, 3)), bis(1, 2));
}

// An edge that only one side has divided is shared as before, and so is one where a rib stands that was refined alone.
TEST(Elementgebiet, VerfeinertesHaengtZusammen) {
  const auto teilen = [](const std::vector<int>& elemente, int kante) {
    Zerlegung zerlegung = zerlegung_beginnen();
    for (const int e : elemente) element_zerlegen(zerlegung, e, 3, 1, kante);
    zerlegung_abschliessen(zerlegung);
  };
  std::mt19937 zufall(5);
  for (const int kante : {ALLE_KANTEN, 1, 2}) {
    Pruefnetz netz;
    netz.gitter(104, 5, 4);
    teilen({1, 7, 8, 13}, kante);
    // Without constraints on the divided edges the search would have no such edge to cross.
    ASSERT_GT(mpc_anzahl(), 0);
    std::vector<int> verkehrte;
    // Element 1 is left alone, and about a quarter of the others are turned. They stay the
    // minority, so exactly they are expected. Rising numbers keep the list sorted for the binary
    // search below.
    for (int e = 2; e <= element_anzahl(); ++e)
      if (zufall() % 4 == 0) umdrehen(e), verkehrte.push_back(e);
    const std::vector<int> ergebnis = orientieren();
    for (int e = 1; e <= element_anzahl(); ++e)
      EXPECT_EQ((ergebnis[e - 1] & UMDREHEN) != 0, std::ranges::binary_search(verkehrte, e)) << kante << " " << e;
  }
  Pruefnetz netz;
  const std::vector<Ort> a = zelle(0, 0, 0), b = zelle(1, 0, 0);
  netz.element(104, {a[0], a[1], a[2], a[3]});
  netz.element(104, {b[0], b[1], b[2], b[3]});
  netz.element(104, {b[0], b[4], b[7], b[3]});
  // Only the upright shell is divided. The edge is whole for the two flat ones, yet it still has
  // to count as a branch, so the turned second shell stays unmarked.
  teilen({3}, ALLE_KANTEN);
  umdrehen(2);
  EXPECT_EQ(orientieren(), std::vector<int>(static_cast<std::size_t>(element_anzahl()), GEWAEHLT | BESUCHT));
}

TEST(Elementgebiet, MoebiusbandEndet) {
  Pruefnetz netz;
  constexpr int n = 9;
  for (int i = 0; i <= n; ++i) netz.ecke(i, 0), netz.ecke(i, 1);
  for (int i = 0; i < n; ++i) netz.element(104, zelle(i, 0, 0));
  int* letztes = elementknoten_lesen(n);
  const int* erstes = elementknoten_lesen(1);
  // Joins the end to the start crosswise: the corner (9, 0) becomes (0, 1), and (9, 1) becomes (0,
  // 0). Such a band has no uniform orientation, so only the end of the search and a visit to each
  // shell are checked.
  letztes[2] = erstes[4];
  letztes[3] = erstes[1];
  for (const int marke : orientieren()) EXPECT_TRUE(marke & BESUCHT);
}

TEST(Elementgebiet, ElementeUeberFlaechenwinkel) {
  Pruefnetz netz;
  Flaechenwinkel_aktivieren(1);
  netz.wuerfel(112, 3);
  oberflaechen_bestimmen();
  EXPECT_EQ(elemente_ueber_flaechenwinkel_markieren(14, 1), 0);  // inside
  // The second argument is a set of bits, one for each side, so 1 stands for side 1. The flat
  // bottom of 3 x 3 elements is found, and the angle at its rim stops the search.
  EXPECT_EQ(elemente_ueber_flaechenwinkel_markieren(1, 1), 9);   // its side 1, the bottom
  const std::vector<int> unten = marken();
  EXPECT_EQ(std::ranges::count(unten, GEWAEHLT), 9);

  constexpr int seite6 = 1 << 5;  // at x = 0
  // With the third argument set, the elements are marked with the bits of their sides instead of
  // GEWAEHLT.
  EXPECT_EQ(elemente_ueber_flaechenwinkel_markieren(1, seite6, true), 9);
  const std::vector<int> links = marken();
  // Numbers run along x first, so 1, 4, 7 and so on lie at x = 0.
  for (int e = 1; e <= 27; ++e) EXPECT_EQ(links[e - 1], e % 3 == 1 ? seite6 : 0);
  EXPECT_EQ(elemente_ueber_flaechenwinkel_markieren(2, seite6), 0);  // shows no such side
}

TEST(Elementgebiet, ElementeInEinerSchleife) {
  Pruefnetz netz;
  prepost_definieren();
  for (int i = 0; i < 36; ++i) netz.ecke(i % 6, i / 6);
  netz.gitter(104, 5, 5);
  oberflaechen_bestimmen();
  // Nodes are numbered in rows of six, so these are the corners (1, 1), (3, 1), (3, 3) and (1, 3).
  // Picking node 8 again closes the loop around 2 x 2 shells.
  for (const int k : {8, 10, 22, 20}) EXPECT_EQ(elemente_ueber_knotenschleife_markieren(k), 0);
  EXPECT_EQ(elemente_ueber_knotenschleife_markieren(8), 4);
  const std::vector<int> gewaehlt = marken();
  for (const int e : {7, 8, 12, 13}) EXPECT_EQ(gewaehlt[e - 1], GEWAEHLT);
}
