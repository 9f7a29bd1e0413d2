#include "formats/abaqus_surface.h"

#include <algorithm>

#include "formats/abaqus_token.h"

namespace korvex {

Surfaces surfaces_auflisten() {
  Surfaces surfaces;
  for (const int block : abaqusbloecke("*SURFACE")) {
    const Deckzeile zeile = keywordzeile(block);
    const auto felder = parameterfelder(zeile);
    const auto name = std::find_if(felder.begin(), felder.end(), [](std::string_view f) { return f.starts_with("NAME"); });
    if (name != felder.end()) surfaces.push_back({parameterwert(*name), block});
  }
  std::sort(surfaces.begin(), surfaces.end());
  return surfaces;
}

int surface_suchen(const Surfaces& surfaces, std::string_view name, int ab) {
  for (const int block : {ab, 0}) {
    const auto s = std::lower_bound(surfaces.begin(), surfaces.end(), Surface{name, block});
    if (s != surfaces.end() && s->name == name) return s->block;
  }
  return 0;
}

int surface_mit_anfang_suchen(const Surfaces& surfaces, std::string_view anfang, int ab) {
  if (anfang.empty()) return 0;
  int danach = 0, erste = 0;
  for (auto s = std::lower_bound(surfaces.begin(), surfaces.end(), Surface{anfang, 0});
       s != surfaces.end() && s->name.starts_with(anfang); ++s) {
    if (s->block >= ab && (!danach || s->block < danach)) danach = s->block;
    if (!erste || s->block < erste) erste = s->block;
  }
  return danach ? danach : erste;
}

}  // namespace korvex
