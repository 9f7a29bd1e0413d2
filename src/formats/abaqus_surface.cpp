/*
 * Finds the *SURFACE block that a name, or the start of one, stands for. The keyword lines are
 * gathered into a list sorted by name and then by block, and the searches are binary ones that
 * rely on this order. The names are views into the text of the deck, so a list is of no use once
 * that is cleared. Block 0 is the answer when nothing fits.
 */
#include "formats/abaqus_surface.h"

#include <algorithm>

#include "formats/abaqus_token.h"

namespace korvex {

namespace {

// {name, block} of all blocks with this keyword.
Surfaces nennungen_auflisten(std::string_view keyword, std::string_view parameter) {
  Surfaces nennungen;
  for (const int block : abaqusbloecke(keyword)) {
    const Deckzeile zeile = keywordzeile(block);
    const auto felder = parameterfelder(zeile);
    const auto name = std::ranges::find_if(felder, [=](std::string_view f) { return f.starts_with(parameter); });
    if (name != felder.end()) nennungen.push_back({parameterwert(*name), block});
  }
  std::ranges::sort(nennungen);
  return nennungen;
}

}  // namespace

Surfaces surfaces_auflisten() {
  Surfaces surfaces = nennungen_auflisten("*SURFACE", "NAME");
  const Surfaces kopplungen = nennungen_auflisten("*COUPLING", "SURFACE");
  for (Surface& s : surfaces) {
    const auto gleiche = std::ranges::equal_range(surfaces, s.name, {}, &Surface::name);
    const auto wollen_sie = std::ranges::equal_range(kopplungen, s.name, {}, &Surface::name);
    // Surfaces in blocks 3 and 7 with couplings in 5 and 9 give true, and a search with `ab` 9
    // then finds 7.
    s.davor =
        !wollen_sie.empty() && gleiche.front().block < wollen_sie.front().block && gleiche.back().block < wollen_sie.back().block;
  }
  return surfaces;
}

int surface_suchen(const Surfaces& surfaces, std::string_view name, int ab) {
  const auto [erste, ende] = std::ranges::equal_range(surfaces, name, {}, &Surface::name);
  if (erste == ende) return 0;
  const auto danach = std::ranges::lower_bound(erste, ende, ab, {}, &Surface::block);
  if (erste->davor && danach != erste) return std::prev(danach)->block;
  return danach != ende ? danach->block : erste->block;
}

int surface_mit_anfang_suchen(const Surfaces& surfaces, std::string_view anfang, int ab) {
  if (anfang.empty()) return 0;
  int danach = 0, erste = 0;
  for (auto s = std::lower_bound(surfaces.begin(), surfaces.end(), Surface{anfang, 0});
       s != surfaces.end() && s->name.starts_with(anfang); ++s) {
    // The names are in order here, not the blocks, so the smallest block must be kept along the
    // way.
    if (s->block >= ab && (!danach || s->block < danach)) danach = s->block;
    if (!erste || s->block < erste) erste = s->block;
  }
  return danach ? danach : erste;
}

}  // namespace korvex
