/*
 * Splits conditions at picked nodes into those that stay with the pick and those that belong to
 * adjoining faces of the part. nachbarteile_abtrennen first builds a Rand, with node tables of
 * display faces and of conditions of one kind, and then works on single places of a node. Within a
 * node and place it groups equal conditions, lets fremde_zaehlen say how many of a group go to
 * neighbours, and finally joins the places again. The Rand holds indices of conditions and a view
 * of `gewaehlt`, so both have to stay unchanged while it is in use.
 */
#include "editing/bedingungsrand.h"

#include <set>
#include <tuple>

#include "mesh/knotenauswahl.h"
#include "mesh/oberflaechen.h"
#include "model/randbedingungsziele.h"

namespace korvex {

namespace {

// A display face at one of the nodes.
struct Randflaeche {
  int bauteilflaeche;
  std::vector<int> knoten;  // mid-side nodes too
  Stellen gewaehlt;         // the places for which all of them were picked
};

struct Rand {
  std::span<const Stellen> gewaehlt;
  std::vector<Randflaeche> flaechen;
  Knotenelemente am_knoten, bedingungen;  // the faces from 0, the conditions of the kind
};

std::vector<Randflaeche> randflaechen_bestimmen(std::span<const Bedingungsteil> teile, std::span<const Stellen> gewaehlt) {
  std::vector<bool> beteiligt(gewaehlt.size());
  for (const Bedingungsteil& t : teile) beteiligt[t.ziel] = true;
  const std::vector<int> bauteilflaechen = bauteilflaechen_bestimmen();
  std::vector<Randflaeche> flaechen;
  for (int i = 1; i <= oberflaechen_anzahl(); ++i) {
    const std::span<const int> ecken = oberflaechenecken(oberflaechen_lesen(i));
    std::vector<int> knoten(ecken.begin(), ecken.end());
    int mitten[4] = {};
    if (!knoten.empty()) zwischenknoten_auf_oberflaeche_bestimmen(oberflaechen_lesen(i), mitten);
    // Slots without a mid-side node stay 0 and drop out here, or node 0 would be looked up below.
    std::ranges::copy_if(mitten, std::back_inserter(knoten), [](int k) { return k != 0; });
    // A face without nodes ends here too, since none_of holds for an empty list.
    if (std::ranges::none_of(knoten, [&](int k) { return beteiligt[k]; })) continue;
    Stellen alle = alle_stellen;
    // One node that lacks a place clears it for the face: 0b011 and 0b110 leave 0b010.
    for (const int k : knoten) alle &= gewaehlt[k];
    flaechen.push_back({bauteilflaechen[i], std::move(knoten), alle});
  }
  return flaechen;
}

Rand rand_bestimmen(std::span<const Bedingungsteil> teile, std::span<const Stellen> gewaehlt) {
  Rand rand = {gewaehlt, randflaechen_bestimmen(teile, gewaehlt), {}, {}};
  rand.am_knoten = knotentabelle(knoten_anzahl(), [&](auto f) {
    for (std::size_t i = 0; i < rand.flaechen.size(); ++i)
      for (const int k : rand.flaechen[i].knoten) f(k, static_cast<int>(i));
  });
  // The first part stands for all of them, so `teile` may neither be empty nor mix kinds with a
  // different `anzeige`.
  const int anzeige = randbedingungsart(randbedingungstyp_lesen(teile[0].bedingung)).anzeige;
  rand.bedingungen = knotentabelle(knoten_anzahl(), [&](auto f) {
    for (int i = 1; i <= randbedingungen_anzahl(); ++i)
      if (randbedingungsart(randbedingungstyp_lesen(i)).anzeige == anzeige)
        for (const int k : zielknoten(randbedingungen_lesen(i))) f(k, i);
  });
  return rand;
}

// Whether both give the same at a place, whatever else they give.
bool geben_dasselbe(int bedingung, int andere, Stellen stelle) {
  const int *a = randbedingungen_lesen(bedingung), *b = randbedingungen_lesen(andere);
  // Targets are not compared, and places only need to overlap unless all are asked for. Equal word
  // counts come first, which keeps the comparison of the tail inside both records.
  return a[0] == b[0] && a[RW_TYP] == b[RW_TYP] && bedingungsstellen(b) & stelle &&
         (stelle != alle_stellen || a[RW_STELLE] == b[RW_STELLE]) && std::equal(a + RW_AMPLITUDE, a + a[0] + 1, b + RW_AMPLITUDE);
}

// Whether all of these nodes bear what the part gives to its own.
bool alle_tragen(const Rand& rand, std::span<const int> knoten, const Bedingungsteil& t) {
  return std::ranges::all_of(knoten, [&](int k) {
    return std::ranges::any_of(rand.bedingungen.am_knoten(k), [&](int b) { return geben_dasselbe(t.bedingung, b, t.stellen); });
  });
}

// How many of `anzahl` parts at one node that are like this one belong to neighbours.
int fremde_zaehlen(const Rand& rand, const Bedingungsteil& t, int anzahl, bool eigene_zuerst) {
  std::set<int> gewaehlte, eigene, fremde;  // faces of the part
  const auto gewaehlt = [&t](Stellen s) { return (s & t.stellen) == t.stellen; };
  const std::span<const int> flaechen = rand.am_knoten.am_knoten(t.ziel);
  for (const int i : flaechen) {
    const Randflaeche& f = rand.flaechen[i];
    if (!gewaehlt(f.gewaehlt)) continue;
    // Counted by part face: several display faces of one part face at the node make a single
    // claim.
    gewaehlte.insert(f.bauteilflaeche);
    if (eigene_zuerst && alle_tragen(rand, f.knoten, t)) eigene.insert(f.bauteilflaeche);
  }
  for (const int i : flaechen) {
    const Randflaeche& f = rand.flaechen[i];
    // Without a fully picked face at the node nothing is handed over. A display face that gets
    // past this line has at least one unpicked node, so alle_tragen is not satisfied by an empty
    // list below.
    if (gewaehlte.empty() || gewaehlte.contains(f.bauteilflaeche)) continue;
    std::vector<int> andere = f.knoten;
    std::erase_if(andere, [&](int k) { return gewaehlt(rand.gewaehlt[k]); });
    if (alle_tragen(rand, andere, t)) fremde.insert(f.bauteilflaeche);
  }
  // With 3 equal parts, 1 own face and 1 neighbour this is clamp(2, 0, 1) = 1. A lone part stays
  // if an own face claims it, as 1 - 1 = 0.
  return std::clamp(anzahl - static_cast<int>(eigene.size()), 0, static_cast<int>(fremde.size()));
}

// One part for each place.
std::vector<Bedingungsteil> einzelne_stellen(std::span<const Bedingungsteil> teile) {
  std::vector<Bedingungsteil> einzelne;
  // Places are peeled off from the lowest bit: 0b101 gives parts for 0b001 and 0b100. A part for
  // all places stays whole, since geben_dasselbe compares it more strictly.
  for (const Bedingungsteil& t : teile)
    if (t.stellen == alle_stellen)
      einzelne.push_back(t);
    else
      for (unsigned rest = t.stellen; rest; rest &= rest - 1)
        einzelne.push_back({t.bedingung, t.ziel, static_cast<Stellen>(rest & -rest)});
  return einzelne;
}

// One part for each condition and node again.
void zusammenfassen(std::vector<Bedingungsteil>& teile) {
  std::ranges::sort(teile, {}, [](const Bedingungsteil& t) { return std::pair{t.bedingung, t.ziel}; });
  // The write position n never overtakes the reading one, so the list can be packed in place.
  std::size_t n = 0;
  for (const Bedingungsteil& t : teile)
    if (n && teile[n - 1].bedingung == t.bedingung && teile[n - 1].ziel == t.ziel)
      teile[n - 1].stellen |= t.stellen;
    else
      teile[n++] = t;
  teile.resize(n);
}

}  // namespace

std::vector<Bedingungsteil> nachbarteile_abtrennen(std::vector<Bedingungsteil>& teile, std::span<const Stellen> gewaehlt,
                                                   bool eigene_zuerst) {
  if (teile.empty()) return {};
  const Rand rand = rand_bestimmen(teile, gewaehlt);
  std::vector<Bedingungsteil> offen = einzelne_stellen(teile), fremde;
  // Brings equal nodes and places together for the search of `bis`. Within them the lower
  // condition index comes first and is thus the last to be handed over.
  std::ranges::sort(offen, {}, [](const Bedingungsteil& t) { return std::tuple{t.ziel, t.stellen, t.bedingung}; });
  teile.clear();
  for (auto von = offen.begin(); von != offen.end();) {
    const auto bis = std::find_if(von, offen.end(),
                                  [von](const Bedingungsteil& t) { return t.ziel != von->ziel || t.stellen != von->stellen; });
    while (von != bis) {
      // Compares with a copy of the first part, because the partition moves elements. A part's
      // place must be among those of its condition: the part then matches itself, `ende` lies
      // behind `von`, and the loop advances.
      const auto ende = std::stable_partition(
          von, bis, [t = *von](const Bedingungsteil& u) { return geben_dasselbe(t.bedingung, u.bedingung, t.stellen); });
      // The last ones stay: who picks one face after the other finds the same ones left, only fewer of them.
      const auto erstes_fremdes = ende - fremde_zaehlen(rand, *von, static_cast<int>(ende - von), eigene_zuerst);
      teile.insert(teile.end(), von, erstes_fremdes);
      fremde.insert(fremde.end(), erstes_fremdes, ende);
      von = ende;
    }
  }
  zusammenfassen(teile);
  zusammenfassen(fremde);
  return fremde;
}

}  // namespace korvex
