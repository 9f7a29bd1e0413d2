/*
 * Checks that a beam which passes through walls is divided at each of them, and that the rest of
 * the model follows. The test builds mesh, sets, loads and a contact first, since the division has
 * to carry these along. It then divides the beam wall by wall and compares the element lists kept
 * on the way, the set, the loads and the constraints with what three pieces need. All of it lives
 * in the global model, so the order of the calls matters.
 */
#include "contact/durchgang.h"

#include <gtest/gtest.h>

#include <algorithm>

#include "model/einstellungen.h"
#include "model/mpc.h"
#include "model/pruefnetz.h"
#include "model/randbedingung.h"
#include "model/sets.h"

using namespace korvex;

namespace {

// The elements at the nodes are determined anew with each call, so partners formed after a
// division see its pieces.
Nahtpartner alle_knoten(int set) { return nahtpartner_bestimmen(set, knotenelemente_bestimmen()); }

// Nodes are written without naming a set, so they go to the one opened last: finish one before
// opening the next.
int knotenset_bilden(std::string_view name, const std::vector<int>& knoten) {
  const int set = knotenset_schreiben(name);
  for (const int k : knoten) knotensetknoten_schreiben(k);
  return set;
}

int schwerkraft(int ziel) {
  // The first number counts those that follow, here seven. A positive target is an element, a
  // negative one an element set.
  const int satz[] = {7, R_SCHWERKRAFT, ziel, 1, 0, 0, 0, float2integer(-9810)};
  return randbedingungen_schreiben(satz);
}

}  // namespace

// One beam from x = -1 to 3, two walls at 0 and 2, each a joint of its own: whoever names the beam names its three pieces.
TEST(Durchgang, StueckeSindDerBalken) {
  Pruefnetz netz;
  std::vector<int> waende[2];
  for (const int x : {0, 8})
    for (const int k :
         zaehlinhalt(elementknoten_lesen(netz.element(E_VIERECK4, {{x, -4, -4}, {x, 4, -4}, {x, 4, 4}, {x, -4, 4}}))))
      waende[x / 8].push_back(k);
  // Four lattice steps are one unit of length, so -4 to 12 is -1 to 3. The other beam starts at
  // the end of the first, beyond both walls, and must stay whole.
  const int balken = netz.element(E_BALKEN, {{-4, 1, 0}, {12, 1, 0}}), anderer = netz.element(E_BALKEN, {{12, 1, 0}, {12, 1, 9}});
  const int enden[] = {elementknoten_lesen(balken)[1], elementknoten_lesen(balken)[2]};
  const int reihe = knotenset_bilden("REIHE", {enden[0], enden[1], elementknoten_lesen(anderer)[2]});
  const int waende_sets[] = {knotenset_bilden("LINKS", waende[0]), knotenset_bilden("RECHTS", waende[1])};
  const int elementset = elementset_schreiben("BALKEN");
  for (const int e : {anderer, balken}) elementsetelement_schreiben(e);
  for (const int ziel : {balken, anderer, -elementset}) schwerkraft(ziel);
  const int kontakt[] = {4, R_KONTAKT_FEST, reihe, waende_sets[0], 0};
  randbedingungen_schreiben(kontakt);
  parameter_schreiben(P_TEMPERATUR_DEFINIERT, 1);
  EXPECT_EQ(balkenzuwachs(), 2);
  EXPECT_TRUE(kann_geteilt_werden(balken));
  EXPECT_FALSE(kann_geteilt_werden(anderer));

  // These are carried from one division to the next; the lists of elements must still match
  // freshly determined ones afterwards.
  Knotenelemente elemente = knotenelemente_bestimmen();
  Nahtteile teile;
  std::optional<Koerperhaut> haut;
  const int knoten = knoten_anzahl();
  for (const int wand : {1, 0}) {  // the second one first
    Nahtpartner r = alle_knoten(reihe), w = alle_knoten(waende_sets[wand]);
    EXPECT_TRUE(balken_teilen(r, w, elemente, teile, haut));
    EXPECT_EQ(std::ssize(r.knoten), wand ? 4 : 5) << "the node of the other wall, too";
    EXPECT_TRUE(std::ranges::is_sorted(r.knoten));
    EXPECT_EQ(knotenkoordinaten(knoten_anzahl())[0], wand ? 2 : 0);
  }
  EXPECT_EQ(knoten_anzahl(), knoten + 2);

  const Knotenelemente neu = knotenelemente_bestimmen();
  for (int k = 1; k <= knoten_anzahl(); ++k) EXPECT_TRUE(std::ranges::equal(elemente.am_knoten(k), neu.am_knoten(k))) << k;
  std::vector<int> stuecke;
  for (int e = 1; e <= element_anzahl(); ++e)
    if (elementnummer_lesen(e) == elementnummer_lesen(balken)) stuecke.push_back(e);
  EXPECT_EQ(stuecke.size(), 3u);
  // Entry 0 is the count, the members follow: the other beam and three pieces make four.
  std::vector<int> mitglieder(elementsetelement_lesen(elementset) + 1, elementsetelement_lesen(elementset) + 5), belastete;
  std::ranges::sort(mitglieder);
  EXPECT_EQ(elementsetelement_lesen(elementset)[0], 4);
  // The load on the set has a negative target and is left out. The others must name each member
  // once: three pieces and the other beam.
  for (int i = 1; i <= randbedingungen_anzahl(); ++i)
    if (randbedingungstyp_lesen(i) == R_SCHWERKRAFT && randbedingungen_lesen(i)[RW_ZIEL] > 0)
      belastete.push_back(randbedingungen_lesen(i)[RW_ZIEL]);
  std::ranges::sort(belastete);
  EXPECT_EQ(belastete, mitglieder);
  EXPECT_EQ(mpc_anzahl(), 2) << "temperatures";
}
