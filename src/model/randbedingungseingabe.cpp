/*
 * Replaces conditions place by place, with one byte of taken places for each node or element.
 * randbedingungen_anwenden first has these bytes filled from the new input, then
 * alte_zuruecknehmen cuts the stored conditions of the same kind down to what is left, and the new
 * records are appended last. randbedingungen_wegnehmen uses the same cut, but sets the bytes
 * itself. Old records are only marked on the way, so that their numbers hold until the deletion at
 * the end.
 */
#include "model/randbedingungseingabe.h"

#include <cstdint>
#include <map>
#include <vector>

#include "model/randbedingungsziele.h"
#include "model/verweise.h"

namespace korvex {

namespace {

// Places at one target: a bit for each degree of freedom or side, and one more for what has no parts.
using Stellen = std::uint8_t;
// The seventh bit is what single places can't cover: when all six are taken, 0x3F, a whole
// condition still has a bit left, while it covers each single one itself.
constexpr Stellen einzelne = 0x3F, ganz = 0x7F;

Stellen stellen(const int* bedingung, Stellenart art) {
  switch (art) {
    case STELLENMASKE: return static_cast<Stellen>(bedingung[RW_STELLE] & einzelne);
    // Number 3 becomes bit 2; numbers outside 1 to 6 count as the nearest of them.
    case STELLENNUMMER: return static_cast<Stellen>(1 << (std::clamp(bedingung[RW_STELLE], 1, 6) - 1));
    default: return ganz;
  }
}

// The word RW_STELLE of a condition at a target where these places are taken.
constexpr int nichts = -1;
int rest(const int* bedingung, Stellenart art, Stellen vergeben) {
  const Stellen eigene = stellen(bedingung, art);
  // This test comes first because a mask of 0 has no places, and would otherwise count as wholly
  // taken.
  if (!(eigene & vergeben)) return bedingung[RW_STELLE];
  if (!(eigene & ~vergeben)) return nichts;
  // Mask 7 with bit 0 taken leaves 6. The other kinds can't be divided and keep their word.
  return art == STELLENMASKE ? bedingung[RW_STELLE] & ~(vergeben & einzelne) : bedingung[RW_STELLE];
}

using Vergeben = std::vector<Stellen>;  // by node or element

Stellen& an(Vergeben& vergeben, int ziel) { return vergeben[static_cast<std::size_t>(ziel)]; }

// A copy for one target, with what is left there.
void einzeln_schreiben(std::vector<int> bedingung, int ziel, int stelle) {
  if (stelle == nichts) return;
  bedingung[RW_ZIEL] = ziel;
  bedingung[RW_STELLE] = stelle;
  randbedingungen_schreiben(bedingung.data());
}

void alte_zuruecknehmen(int i, const Randbedingungsart& art, Vergeben& vergeben) {
  int* alt = randbedingungen_lesen(i);
  const std::span<const int> ziele = art.ziel == ZIEL_ELEMENT ? zielelemente(alt) : zielknoten(alt);
  const auto bleibt = [&](int ziel) { return rest(alt, art.stelle, an(vergeben, ziel)) == alt[RW_STELLE]; };
  if (std::ranges::all_of(ziele, bleibt)) return;
  if (alt[RW_ZIEL] > 0) {
    const int stelle = rest(alt, art.stelle, an(vergeben, alt[RW_ZIEL]));
    if (stelle == nichts)
      randbedingungen_markieren(i, GEWAEHLT);
    else
      alt[RW_STELLE] = stelle;
    return;
  }
  // Copied out before writing, since the new records go into the same store that alt points into.
  const std::span<const int> woerter = zaehlfeld(alt);
  const std::vector<int> bedingung(woerter.begin(), woerter.end());
  for (const int ziel : ziele) einzeln_schreiben(bedingung, ziel, rest(bedingung.data(), art.stelle, an(vergeben, ziel)));
  randbedingungen_markieren(i, GEWAEHLT);
}

// The places that the newest input leaves to each condition, in the order of the input.
std::vector<int> verbleibende_stellen(std::span<const int> neu, Vergeben& vergeben) {
  std::vector<int> stellen_je_satz, anfaenge;
  anfaenge.reserve(neu.size() / 6);
  for (std::size_t i = 0; i < neu.size(); i += static_cast<std::size_t>(neu[i]) + 1) anfaenge.push_back(static_cast<int>(i));
  stellen_je_satz.resize(anfaenge.size(), nichts);
  // Newest first: after mask 7 and then mask 1 at one node, the later keeps 1 and the earlier gets
  // 6.
  for (std::size_t i = anfaenge.size(); i-- > 0;) {
    const int* b = &neu[static_cast<std::size_t>(anfaenge[i])];
    const Stellenart art = randbedingungsart(b[RW_TYP]).stelle;
    Stellen& belegt = an(vergeben, b[RW_ZIEL]);
    const Stellen eigene = stellen(b, art);
    if (eigene == ganz && belegt) continue;  // what has no parts comes whole or not at all
    stellen_je_satz[i] = rest(b, art, belegt);
    belegt |= eigene;
  }
  return stellen_je_satz;
}

}  // namespace

void randbedingungen_anwenden(std::span<const int> neu) {
  if (neu.empty()) return;
  const Randbedingungsart& art = randbedingungsart(neu[RW_TYP]);
  Vergeben vergeben(static_cast<std::size_t>(satz_anzahl(speicher[art.ziel == ZIEL_ELEMENT ? ELEMENTE : KNOTEN])) + 1);
  const std::vector<int> verbleibend = verbleibende_stellen(neu, vergeben);

  const int vorher = randbedingungen_anzahl();
  // The count is taken before the loop, because the single records split off from sets are
  // appended behind it and are already cut down.
  for (int i = 1; i <= vorher; ++i)
    if (const Randbedingungsart& alt = randbedingungsart(randbedingungstyp_lesen(i)); alt.anzeige == art.anzeige)
      alte_zuruecknehmen(i, alt, vergeben);
  saetze_erwarten(speicher[RANDBEDINGUNGEN], std::ssize(verbleibend), neu[0] + 2);
  const int* b = neu.data();
  for (const int stelle : verbleibend) {
    if (stelle != nichts) randbedingungen_lesen(randbedingungen_schreiben(b))[RW_STELLE] = stelle;
    b += b[0] + 1;
  }
  markierte_randbedingungen_loeschen();
}

void randbedingungen_wegnehmen(std::span<const int> paare) {
  std::map<int, std::vector<int>> ziele;  // by condition
  for (std::size_t i = 0; i < paare.size(); i += 2) ziele[paare[i]].push_back(paare[i + 1]);
  Vergeben vergeben(static_cast<std::size_t>(std::max(satz_anzahl(speicher[KNOTEN]), satz_anzahl(speicher[ELEMENTE]))) + 1);
  for (const auto& [i, weg] : ziele) {
    // With condition 4 on a set of nodes 8, 9 and 10 and the pair {4, 9}, nodes 8 and 10 get
    // records of their own and 4 is marked.
    for (const int ziel : weg) an(vergeben, ziel) = ganz;
    alte_zuruecknehmen(i, randbedingungsart(randbedingungstyp_lesen(i)), vergeben);
    // Cleared again, since the next condition has other targets.
    for (const int ziel : weg) an(vergeben, ziel) = 0;
  }
  markierte_randbedingungen_loeschen();
}

}  // namespace korvex
