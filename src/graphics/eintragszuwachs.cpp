/*
 * Keeps the pieces in a list beside the journal and matches the two by the stand of each entry,
 * which has to rise along the journal. Taking back an entry needs no call here: its piece finds no
 * equal stand and is dropped by the next journalzuwachs, which zuwachs_merken also runs before it
 * adds. stuecke and beiwerke share their indices, so they are moved, shortened and extended
 * together.
 */
#include "graphics/eintragszuwachs.h"

#include <algorithm>
#include <utility>
#include <vector>

#include "graphics/grundformen.h"
#include "model/geometrie.h"

namespace korvex {

namespace {

std::vector<Zuwachs> stuecke;

// Of each piece, in the same order, which is that of the journal.
struct Beiwerk {
  std::int64_t stand;            // of its entry
  std::vector<int> gezeichnete;  // where the elements begin that are drawn; determined for the first picture
};
std::vector<Beiwerk> beiwerke;

// Of many solids those that are seen from outside.
const std::vector<int>& gezeichnete_elemente(const Zuwachs& neu, std::vector<int>& anfaenge) {
  constexpr std::size_t viele = 100000;  // words
  if (!anfaenge.empty()) return anfaenge;
  if (neu.elemente.size() > viele) return anfaenge = aeussere_elemente(neu);
  neue_elemente_besuchen(neu, [&](const int* e) { anfaenge.push_back(static_cast<int>(e - neu.elemente.data())); });
  return anfaenge;
}

}  // namespace

void zuwachs_merken(int schluessel, Zuwachs neu) {
  journalzuwachs();
  prepost_eintragen(schluessel, {});
  stuecke.push_back(std::move(neu));
  beiwerke.push_back({prepost_stand(prepost_anzahl()), {}});
}

std::span<const Zuwachs> journalzuwachs() {
  std::size_t bleiben = 0;
  int eintrag = 1;
  // Both lists rise, so one pass is enough. With pieces of stand 4, 7, 9 and entries of stand 4,
  // 9, piece 7 is skipped and piece 9 moves to index 1; pieces behind the last entry fall to the
  // resize.
  for (std::size_t i = 0; i < stuecke.size(); ++i) {
    while (eintrag <= prepost_anzahl() && prepost_stand(eintrag) < beiwerke[i].stand) ++eintrag;
    if (eintrag > prepost_anzahl()) break;
    if (prepost_stand(eintrag) != beiwerke[i].stand) continue;
    if (bleiben < i) stuecke[bleiben] = std::move(stuecke[i]), beiwerke[bleiben] = std::move(beiwerke[i]);
    ++bleiben;
  }
  stuecke.resize(bleiben);
  beiwerke.resize(bleiben);
  return stuecke;
}

bool hat_zuwachs(int eintrag) { return std::ranges::binary_search(beiwerke, prepost_stand(eintrag), {}, &Beiwerk::stand); }

void zuwachs_zeichnen(int eintrag) {
  // The place found is not checked, so hat_zuwachs(eintrag) has to hold. Negative node numbers
  // belong to the piece itself, others to the model.
  const auto beiwerk = std::ranges::lower_bound(beiwerke, prepost_stand(eintrag), {}, &Beiwerk::stand);
  const Zuwachs& neu = stuecke[beiwerk - beiwerke.begin()];
  const auto ort_von = [&neu](int k) { return k < 0 ? zuwachsort(neu, k) : ort(k); };
  std::vector<Vektor> ecken;
  for (const int anfang : gezeichnete_elemente(neu, beiwerk->gezeichnete)) {
    const int* e = &neu.elemente[anfang];
    ecken.clear();
    for (int i = 3; i < 3 + e[2]; ++i) ecken.push_back(ort_von(e[i]));
    elementrahmen(e[0], ecken);
  }
  neue_kopplungen_besuchen(neu, [&](const int* m) {
    punkt(ort_von(m[5]));
    // Nodes stand in every second word: m[4] = 6 gives lines from m[5] to m[7] and m[9].
    for (int i = 7; i < 5 + m[4]; i += 2) linie(ort_von(m[5]), ort_von(m[i]));
  });
  if (neu.elemente.empty() && !hat_kopplungen(neu)) std::ranges::for_each(neu.knoten, punkt);
}

}  // namespace korvex
