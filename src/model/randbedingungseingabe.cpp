#include "model/randbedingungseingabe.h"

#include <cstdint>

#include "model/randbedingungsziele.h"
#include "model/verweise.h"

namespace korvex {

namespace {

// Places at one target: a bit for each degree of freedom or side, and one more for what has no parts.
using Stellen = std::uint8_t;
constexpr Stellen einzelne = 0x3F, ganz = 0x7F;

Stellen stellen(const int* bedingung) {
  switch (randbedingungsart(bedingung[RW_TYP]).stelle) {
    case STELLENMASKE: return static_cast<Stellen>(bedingung[RW_STELLE] & einzelne);
    case STELLENNUMMER: return static_cast<Stellen>(1 << (std::clamp(bedingung[RW_STELLE], 1, 6) - 1));
    default: return ganz;
  }
}

// The word RW_STELLE of a condition at a target where these places are taken.
constexpr int nichts = -1;
int rest(const int* bedingung, Stellen vergeben) {
  const Stellen eigene = stellen(bedingung);
  if (!(eigene & vergeben)) return bedingung[RW_STELLE];
  if (!(eigene & ~vergeben)) return nichts;
  const bool maske = randbedingungsart(bedingung[RW_TYP]).stelle == STELLENMASKE;
  return maske ? bedingung[RW_STELLE] & ~(vergeben & einzelne) : bedingung[RW_STELLE];
}

using Vergeben = std::vector<Stellen>;  // by node or element

Stellen& an(Vergeben& vergeben, int ziel) { return vergeben[static_cast<std::size_t>(ziel)]; }

std::span<const int> ziele(const int* bedingung) {
  return randbedingungsart(bedingung[RW_TYP]).ziel == ZIEL_ELEMENT ? zielelemente(bedingung) : zielknoten(bedingung);
}

// A copy for one target, with what is left there.
void einzeln_schreiben(std::vector<int> bedingung, int ziel, int stelle) {
  if (stelle == nichts) return;
  bedingung[RW_ZIEL] = ziel;
  bedingung[RW_STELLE] = stelle;
  randbedingungen_schreiben(bedingung.data());
}

void alte_zuruecknehmen(int i, Vergeben& vergeben) {
  int* alt = randbedingungen_lesen(i);
  const auto betroffen = [&](int ziel) { return rest(alt, an(vergeben, ziel)) != alt[RW_STELLE]; };
  if (std::ranges::none_of(ziele(alt), betroffen)) return;
  if (alt[RW_ZIEL] > 0) {
    const int stelle = rest(alt, an(vergeben, alt[RW_ZIEL]));
    if (stelle == nichts)
      randbedingungen_markieren(i, GEWAEHLT);
    else
      alt[RW_STELLE] = stelle;
    return;
  }
  const std::span<const int> woerter = zaehlfeld(alt), mitglieder = ziele(alt);
  const std::vector<int> bedingung(woerter.begin(), woerter.end());
  for (const int ziel : mitglieder) einzeln_schreiben(bedingung, ziel, rest(bedingung.data(), an(vergeben, ziel)));
  randbedingungen_markieren(i, GEWAEHLT);
}

}  // namespace

void randbedingungen_anwenden(std::span<const int> neu) {
  if (neu.empty()) return;
  const Randbedingungsart& art = randbedingungsart(neu[RW_TYP]);
  Vergeben vergeben(static_cast<std::size_t>(satz_anzahl(speicher[art.ziel == ZIEL_ELEMENT ? ELEMENTE : KNOTEN])) + 1);

  struct Satz {
    const int* woerter;
    int stelle;
  };
  std::vector<Satz> saetze;
  for (const int* b = neu.data(); b < neu.data() + neu.size(); b += b[0] + 1) saetze.push_back({b, nichts});
  for (auto s = saetze.rbegin(); s != saetze.rend(); ++s) {
    Stellen& belegt = an(vergeben, s->woerter[RW_ZIEL]);
    const bool passt = stellen(s->woerter) != ganz || !belegt;  // what has no parts comes whole or not at all
    if (passt) s->stelle = rest(s->woerter, belegt);
    if (passt) belegt |= stellen(s->woerter);
  }

  const int vorher = randbedingungen_anzahl();
  for (int i = 1; i <= vorher; ++i)
    if (randbedingungsart(randbedingungstyp_lesen(i)).anzeige == art.anzeige) alte_zuruecknehmen(i, vergeben);
  saetze_erwarten(speicher[RANDBEDINGUNGEN], std::ssize(saetze), neu[0] + 2);
  for (const Satz& s : saetze) {
    if (s.stelle == nichts) continue;
    const int i = randbedingungen_schreiben(s.woerter);
    randbedingungen_lesen(i)[RW_STELLE] = s.stelle;
  }
  markierte_randbedingungen_loeschen();
}

}  // namespace korvex
