/*
 * Checks how new conditions displace stored ones, and how conditions are taken away from single
 * nodes or elements. A condition is a row of int words in one global model, so a test builds a
 * mesh first, then writes sets and stored conditions, hands over new rows or names the pieces to
 * remove, and reads the model back. The tests with fixed cases compare with tables; the two random
 * ones keep a plain account beside the model and compare after each step.
 */
#include "editing/randbedingungseingabe.h"

#include <gtest/gtest.h>

#include <array>
#include <map>
#include <random>

#include "editing/bedingungsrand.h"
#include "mesh/oberflaechen.h"
#include "model/modellpruefung.h"
#include "model/pruefnetz.h"
#include "model/randbedingungsziele.h"
#include "model/verweise.h"

using namespace korvex;

namespace {

using Woerter = std::vector<int>;

std::vector<Woerter> saetze() {
  std::vector<Woerter> alle;
  for (int i = 1; i <= randbedingungen_anzahl(); ++i) {
    const std::span<const int> satz = zaehlfeld(randbedingungen_lesen(i));
    alle.emplace_back(satz.begin(), satz.end());
  }
  return alle;
}

// The member writers are given no set, so they go to the one begun just before. The number comes
// back negative because a condition names a set by a negative target and a single node or element
// by a positive one.
int set_aus(const Woerter& mitglieder, bool knoten) {
  const int set = knoten ? knotenset_schreiben("S") : elementset_schreiben("S");
  for (const int m : mitglieder) knoten ? knotensetknoten_schreiben(m) : elementsetelement_schreiben(m);
  return -set;
}

// The first word counts those that follow, 5 in a row of six and 7 in a row of eight, so rows can
// stand one behind the other in a single vector. A mask has one bit per degree of freedom: 7 is
// the first three, 63 all six.
Woerter lager(int ziel, int maske, int wert) { return {5, R_VERSCHIEBUNG, ziel, maske, 0, wert}; }
Woerter zylinder(int ziel, int achse) { return {7, R_ZYLINDERLAGERUNG, ziel, achse, 0, 0, 0, 0}; }
Woerter kraft(int ziel, int nummer, int wert) { return {5, R_PUNKTLAST, ziel, nummer, 0, wert}; }
Woerter druck(int ziel, int seite, int wert) { return {5, R_FLAECHENLAST, ziel, seite, 0, wert}; }
Woerter schwere(int ziel, int wert) { return {7, R_SCHWERKRAFT, ziel, 1, 0, wert, 0, 0}; }
Woerter grad(int ziel, int wert) { return {5, R_TEMPERATUR, ziel, 1, 0, wert}; }

TEST(Randbedingungseingabe, NeueErsetzenAlteNurWoSieDasselbeMeinen) {
  // In the first case the stored mask 7 loses the 2 that the input names, and 5 remains. With a
  // set this happens at one member: mask 7 on nodes 1 to 3 and input 2 at node 2 leave single rows
  // with 7, 5 and 7.
  const struct {
    const char* name;
    // The order in nachher counts too: what is left of the stored conditions stands before the
    // input.
    std::vector<Woerter> vorher, neu, nachher;
  } faelle[] = {
      {"a support in y takes it from the stored one", {lager(1, 7, 1)}, {lager(1, 2, 9)}, {lager(1, 5, 1), lager(1, 2, 9)}},
      {"older input of the same OK gives way too", {}, {lager(1, 3, 1), lager(1, 1, 9)}, {lager(1, 2, 1), lager(1, 1, 9)}},
      {"a cylinder takes the whole node",
       {lager(1, 63, 1), zylinder(1, 1), lager(2, 7, 1)},
       {lager(1, 7, 3), zylinder(1, 2)},
       {lager(2, 7, 1), zylinder(1, 2)}},
      {"single directions leave a stored cylinder", {zylinder(1, 1)}, {lager(1, 7, 1)}, {zylinder(1, 1), lager(1, 7, 1)}},
      {"but not an older one that was never stored", {}, {zylinder(1, 1), lager(1, 4, 1)}, {lager(1, 4, 1)}},
      {"forces leave supports alone",
       {lager(1, 7, 1), kraft(1, 1, 1), kraft(1, 2, 1)},
       {kraft(1, 2, 9)},
       {lager(1, 7, 1), kraft(1, 1, 1), kraft(1, 2, 9)}},
      {"sides of an element are places of their own",
       {druck(1, 2, 1), druck(1, 3, 1)},
       {druck(1, 2, 8), druck(1, 4, 9)},
       {druck(1, 3, 1), druck(1, 2, 8), druck(1, 4, 9)}},
      {"gravity and temperature have but one place",
       {schwere(1, 1), grad(1, 1), grad(2, 1)},
       {grad(1, 8), grad(1, 9)},
       {schwere(1, 1), grad(2, 1), grad(1, 9)}},
      {"a set keeps what the input does not name",
       {lager(-1, 7, 1)},
       {lager(2, 2, 9)},
       {lager(1, 7, 1), lager(2, 5, 1), lager(3, 7, 1), lager(2, 2, 9)}},
      {"a set that is not touched stays one record", {lager(-1, 1, 1)}, {lager(2, 2, 9)}, {lager(-1, 1, 1), lager(2, 2, 9)}},
      {"all members named: nothing is left",
       {kraft(-1, 3, 1)},
       {kraft(1, 3, 7), kraft(2, 3, 8), kraft(3, 3, 9)},
       {kraft(1, 3, 7), kraft(2, 3, 8), kraft(3, 3, 9)}},
      {"sets of elements", {druck(-1, 4, 1)}, {druck(2, 4, 9)}, {druck(1, 4, 1), druck(3, 4, 1), druck(2, 4, 9)}},
      {"a force of 0 leaves nothing", {kraft(1, 1, 1), kraft(1, 2, 1)}, {kraft(1, 2, 0), kraft(2, 2, 0)}, {kraft(1, 1, 1)}},
      {"a support of 0 holds", {lager(1, 7, 1)}, {lager(1, 7, 0)}, {lager(1, 7, 0)}},
      {"no input", {lager(1, 7, 1)}, {}, {lager(1, 7, 1)}},
  };
  for (const auto& f : faelle) {
    SCOPED_TRACE(f.name);
    Pruefnetz().gitter(104, 3, 1);
    // Nodes and elements number their sets apart, so each of these is set 1 of its kind, and the
    // -1 in the table reaches the one that suits the type of the condition.
    set_aus({1, 2, 3}, true);
    set_aus({1, 2, 3}, false);
    for (const Woerter& satz : f.vorher) randbedingungen_schreiben(satz.data());
    Woerter neu;
    // All input goes in with one call, since newer rows must also displace older ones that were
    // never stored.
    for (const Woerter& satz : f.neu) neu.insert(neu.end(), satz.begin(), satz.end());
    randbedingungen_anwenden(neu);
    EXPECT_EQ(saetze(), f.nachher);
    EXPECT_EQ(modellfehler_bestimmen(), "");
  }
}

// Loads of curves that are never both at work stand beside each other also before load cases are chosen. Supports and
// temperatures don't: a run would take the newest alone.
TEST(Randbedingungseingabe, LastfaelleVorIhrerWahl) {
  using Verlauf = std::vector<float>;
  // Curves are pairs of time and value. In the first case one has 1 where the other has 0, at time
  // 1 and at time 2. In the fourth the older curve ends with 1 at time 1 and counts as holding it,
  // so at time 2 both are at work.
  const struct {
    const char* name;
    Verlauf alter, neuer;
    bool beide;
  } faelle[] = {
      {"load cases", {1, 1, 2, 0}, {1, 0, 2, 1}, true},
      {"three of them, each with its neighbours alone", {0, 0, 1, 1, 2, 0}, {2, 0, 3, 1, 4, 0}, true},
      {"two ramps", {0, 0, 1, 1}, {0, 0, 1, 2}, false},
      {"one goes on while the other rises", {0, 0, 1, 1}, {1, 0, 2, 1}, false},
      {"one swings while the other rests", {0, 1, 3, 1}, {1, 0, 2, 1, 4, 0}, false},
  };
  // Both rows of a pair mean the same place and differ only in value, so the curves alone decide
  // whether they can stand together.
  const std::vector<Woerter> arten[] = {{kraft(1, 1, 1), kraft(1, 1, 2)},
                                        {druck(1, 1, 1), druck(1, 1, 2)},
                                        {schwere(1, 1), schwere(1, 2)},
                                        {lager(1, 1, 1), lager(1, 1, 2)},
                                        {grad(1, 1), grad(1, 2)}};
  for (const auto& f : faelle)
    for (std::vector<Woerter> art : arten) {
      // The loop copies art, so the curve numbers set below don't reach arten.
      SCOPED_TRACE(formatiert("%s, type %i", f.name, art[0][RW_TYP]));
      Pruefnetz().gitter(104, 1, 1);
      art[0][RW_AMPLITUDE] = amplitude_schreiben(AMPLITUDE_TABELLE, f.alter, "alter");
      art[1][RW_AMPLITUDE] = amplitude_schreiben(AMPLITUDE_TABELLE, f.neuer, "neuer");
      randbedingungen_schreiben(art[0].data());
      randbedingungen_anwenden(art[1]);
      const bool last = art[0][RW_TYP] != R_VERSCHIEBUNG && art[0][RW_TYP] != R_TEMPERATUR;
      EXPECT_EQ(randbedingungen_anzahl(), f.beide && last ? 4 : 3);
    }
}

// Who takes a load from one member of a set leaves it to the others.
TEST(Randbedingungseingabe, WegnehmenAnEinzelnenZielen) {
  // Pieces name conditions by their numbers before the removal, in any order and even twice. In
  // the second case condition 2 loses its only node and the set loses nodes 1 and 3, so its share
  // at node 2 is left as a row of its own, behind the rows that stayed whole.
  const struct {
    std::vector<Woerter> vorher;
    std::vector<std::pair<int, int>> teile;  // condition, node or element
    std::vector<Woerter> nachher;
  } faelle[] = {
      {{kraft(-1, 3, 1), kraft(2, 3, 1)}, {{1, 2}}, {kraft(2, 3, 1), kraft(1, 3, 1), kraft(3, 3, 1)}},
      {{kraft(-1, 3, 1), kraft(2, 3, 1)}, {{2, 2}, {1, 1}, {1, 3}, {1, 1}}, {kraft(2, 3, 1)}},
      {{lager(-1, 7, 1), zylinder(2, 1)}, {{1, 1}, {1, 2}, {1, 3}, {2, 2}}, {}},
      {{druck(-1, 4, 1), schwere(-1, 1), grad(-1, 1)},
       {{1, 1}, {1, 2}, {2, 3}, {2, 2}, {3, 1}, {3, 3}},
       {druck(3, 4, 1), schwere(1, 1), grad(2, 1)}},
      {{lager(1, 7, 1)}, {}, {lager(1, 7, 1)}},
  };
  for (const auto& f : faelle) {
    Pruefnetz().gitter(104, 3, 1);
    set_aus({1, 2, 3}, true);
    set_aus({1, 2, 3}, false);
    for (const Woerter& satz : f.vorher) randbedingungen_schreiben(satz.data());
    std::vector<Bedingungsteil> teile;
    for (const auto& [bedingung, ziel] : f.teile) teile.push_back({bedingung, ziel, alle_stellen});
    randbedingungen_wegnehmen(teile);
    EXPECT_EQ(saetze(), f.nachher);
    EXPECT_EQ(modellfehler_bestimmen(), "");
  }
}

// Against a plain map from node and degree of freedom to the value that was given last.
TEST(Randbedingungseingabe, DerLetzteWertGilt) {
  // A fixed seed and a plain modulo give the same rounds with every standard library; the
  // distributions of the library would not promise that.
  std::mt19937 zufall(24);
  const auto wurf = [&](int n) { return static_cast<int>(zufall() % static_cast<unsigned>(n)); };
  Pruefnetz().gitter(104, 9, 1);
  std::map<std::pair<int, int>, int> soll;
  int wert = 0;
  // Takes wert by reference, so wert must be raised before the call. Mask 5 enters it for degrees
  // of freedom 0 and 2.
  const auto geben = [&](int knoten, int maske) {
    for (int f = 0; f < 6; ++f)
      if (maske >> f & 1) soll[{knoten, f}] = wert;
  };
  for (int runde = 0; runde < 500; ++runde) {
    if (runde % 7 == 0) {  // a deck brings a condition on a set, where nothing else stands
      Woerter freie;
      // Only nodes without any entry in soll may join, as this condition is written directly and
      // not through randbedingungen_anwenden; an overlap would show up as doppelt below. The set
      // may turn out empty.
      for (int k = 1; k <= knoten_anzahl(); ++k)
        if (wurf(2) && std::ranges::none_of(soll, [k](const auto& s) { return s.first.first == k; })) freie.push_back(k);
      const Woerter satz = lager(set_aus(freie, true), 1 + wurf(63), ++wert);
      randbedingungen_schreiben(satz.data());
      for (const int k : freie) geben(k, satz[RW_STELLE]);
    }
    Woerter neu;
    // The same node may come up twice in one input; soll is filled in the same order, so there too
    // the later row wins.
    for (int n = wurf(6); n > 0; --n) {
      const Woerter satz = lager(1 + wurf(knoten_anzahl()), 1 + wurf(63), ++wert);
      neu.insert(neu.end(), satz.begin(), satz.end());
      geben(satz[RW_ZIEL], satz[RW_STELLE]);
    }
    randbedingungen_anwenden(neu);
    // Without this, soon every node would carry something and the sets above would find no free
    // members.
    if (runde % 50 == 0) {  // the whole model is free again
      for (int i = 1; i <= randbedingungen_anzahl(); ++i) randbedingungen_markieren(i, GEWAEHLT);
      markierte_randbedingungen_loeschen();
      soll.clear();
    }
    // Sets are resolved into their nodes here. emplace refuses a key that is already there, so a
    // second condition on the same node and degree of freedom is noticed even if its value is
    // equal.
    std::map<std::pair<int, int>, int> ist;
    bool doppelt = false;
    for (const Woerter& b : saetze())
      for (const int k : zielknoten(b.data()))
        for (int f = 0; f < 6; ++f)
          if (b[RW_STELLE] >> f & 1) doppelt |= !ist.emplace(std::pair{k, f}, b[RW_WERT]).second;
    ASSERT_FALSE(doppelt) << "round " << runde;
    ASSERT_EQ(ist, soll) << "round " << runde;
  }
}

// Forces on the faces of a cube, many of them equal, corrected and deleted in any order: each face has what it was given last,
// also at the edges that it shares.
TEST(Randbedingungseingabe, JedeFlaecheBehaeltIhreKraft) {
  const struct { int typ, n; } netze[] = {{E_HEXAEDER8, 4}, {E_HEXAEDER20, 2}};
  for (const auto& netz : netze) {
    std::mt19937 zufall(5);
    Pruefnetz().wuerfel(netz.typ, netz.n);
    oberflaechen_bestimmen();
    std::array<Woerter, 6> flaechen;
    // f / 2 is the axis and f % 2 the lower or upper side: face 3 has y = n. A node on an edge
    // belongs to two faces, one at a corner to three.
    for (int k = 1; k <= knoten_anzahl(); ++k)
      for (std::size_t f = 0; f < 6; ++f)
        if (knotenkoordinaten(k)[f / 2] == static_cast<float>(f % 2 ? netz.n : 0)) flaechen[f].push_back(k);
    std::array<int, 6> kraefte{};
    for (int schritt = 0; schritt < 300; ++schritt) {
      const std::size_t f = zufall() % 6;
      // One value in four is 0, which stands for deleting the force of this face.
      const int wert = kraefte[f] = static_cast<int>(zufall() % 4);
      Woerter neu;
      std::vector<Stellen> gewaehlt(static_cast<std::size_t>(knoten_anzahl()) + 1);
      for (const int k : flaechen[f]) {
        neu.insert(neu.end(), {5, R_PUNKTLAST, k, 3, 0, wert});
        gewaehlt[k] = alle_stellen;
      }
      if (wert) {
        randbedingungen_anwenden(neu);
      } else {
        std::vector<Bedingungsteil> teile;
        // The target serves directly as an index into gewaehlt, which works because all conditions
        // of this test sit on single nodes; a set would give a negative one.
        for (int i = 1; i <= randbedingungen_anzahl(); ++i)
          if (const int k = randbedingungen_lesen(i)[RW_ZIEL]; gewaehlt[k]) teile.push_back({i, k, alle_stellen});
        // So far teile has every force at the nodes of this face, those of adjoining faces among
        // them. Their shares must be out of the list before the removal, or the shared edges would
        // lose them.
        nachbarteile_abtrennen(teile, gewaehlt, false);
        randbedingungen_wegnehmen(teile);
      }
      // Forces add up at shared nodes: faces with 1 and 3 give 4 along their common edge. Faces
      // without force make no entry in soll, so a force of 0 left in the model would fail the
      // comparison.
      std::map<int, int> ist, soll;
      for (const Woerter& b : saetze()) ist[b[RW_ZIEL]] += b[RW_WERT];
      for (std::size_t g = 0; g < 6; ++g)
        for (const int k : flaechen[g])
          if (kraefte[g]) soll[k] += kraefte[g];
      ASSERT_EQ(ist, soll) << "step " << schritt << ", face " << f << ", value " << wert;
    }
  }
}

}  // namespace
