#include "graphics/eintragszuwachs.h"

#include <algorithm>
#include <vector>

#include "graphics/grundformen.h"

namespace korvex {

namespace {

void punkte_lesen(Zuwachs& neu, const Eintrag& e) {
  for (int i = 2; e.hat(i + 2); i += 3) neu.knoten.push_back(e.punkt(i));
}

struct Zeile {
  int key;
  void (*lesen)(Zuwachs& neu, const Eintrag& e);
};
constexpr Zeile zeilen[] = {{10100, punkte_lesen}, {10110, punkte_lesen}, {10120, punkte_lesen}};

// Beside the journal, by its order.
std::vector<Zuwachs> gebildete;
std::vector<std::int64_t> staende;

}  // namespace

Zuwachs zuwachs_lesen(const Eintrag& e) {
  Zuwachs neu;
  const auto zeile = std::ranges::find(zeilen, e[0], &Zeile::key);
  if (zeile != std::end(zeilen)) zeile->lesen(neu, e);
  return neu;
}

std::span<const Zuwachs> journalzuwachs() {
  const std::size_t anzahl = static_cast<std::size_t>(prepost_anzahl());
  gebildete.resize(anzahl);
  staende.resize(anzahl);
  for (int i = 1; i <= prepost_anzahl(); ++i) {
    const std::size_t stelle = static_cast<std::size_t>(i - 1);
    if (staende[stelle] == prepost_stand(i)) continue;
    gebildete[stelle] = zuwachs_lesen(eintrag_lesen(i));
    staende[stelle] = prepost_stand(i);
  }
  return gebildete;
}

void zuwachs_vergessen() {
  gebildete = {};
  staende = {};
}

void zuwachs_zeichnen(int eintrag) {
  const Zuwachs& neu = journalzuwachs()[static_cast<std::size_t>(eintrag - 1)];
  const auto ort_von = [&neu](int k) { return k < 0 ? zuwachsort(neu, k) : ort(k); };
  std::vector<Vektor> ecken;
  neue_elemente_besuchen(neu, [&](const int* e) {
    ecken.clear();
    for (int i = 3; i < 3 + e[2]; ++i) ecken.push_back(ort_von(e[i]));
    elementrahmen(e[0], ecken);
  });
  neue_kopplungen_besuchen(neu, [&](const int* m) {
    punkt(ort_von(m[5]));
    for (int i = 7; i < 5 + m[4]; i += 2) linie(ort_von(m[5]), ort_von(m[i]));
  });
  if (neu.elemente.empty() && neu.kopplungen.empty()) std::ranges::for_each(neu.knoten, punkt);
}

}  // namespace korvex
