#include "graphics/eintragszuwachs.h"

#include <algorithm>
#include <array>
#include <utility>
#include <vector>

#include "graphics/grundformen.h"
#include "model/element.h"
#include "model/knoten.h"
#include "model/mpc.h"
#include "model/topologie.h"

namespace korvex {

namespace {

bool gibt_knoten(int k) { return k >= 1 && k <= knoten_anzahl(); }
bool gibt_schale(int e) { return e >= 1 && e <= element_anzahl() && ist_schale(elementtyp_lesen(e)); }

void element_anfuegen(Zuwachs& neu, int typ, std::span<const int> knoten, int property = 0) {
  neu.elemente.insert(neu.elemente.end(), {typ, property, static_cast<int>(knoten.size())});
  neu.elemente.insert(neu.elemente.end(), knoten.begin(), knoten.end());
}

// Returns the word behind it.
int property_lesen(Zuwachs& neu, const Eintrag& e, int wort, int vorlage) {
  const int ende = std::min(hinter_property(e, wort), e.ende());
  if (wort < ende) neu.property.assign(e.woerter.begin() + wort, e.woerter.begin() + ende);
  neu.vorlage = vorlage;
  return ende;
}

void punkte_lesen(Zuwachs& neu, const Eintrag& e) {
  for (int i = 2; e.hat(i + 2); i += 3) neu.knoten.push_back(e.punkt(i));
}

// {n, n nodes, property}
struct Handelement {
  int vorlage, knoten, typ;
};
constexpr Handelement handelemente[] = {
    {NEUE_SCHALE, 3, E_DREIECK3},  {NEUE_SCHALE, 4, E_VIERECK4}, {NEUER_SOLID, 4, E_TETRAEDER4},
    {NEUER_SOLID, 5, E_PYRAMIDE5}, {NEUER_SOLID, 6, E_KEIL6},    {NEUER_SOLID, 8, E_HEXAEDER8},
    {NEUER_STAB, 2, E_STAB},       {NEUER_BALKEN, 2, E_BALKEN},  {NEUE_MASSE, 1, E_PUNKTMASSE}};
void handelement_lesen(Zuwachs& neu, const Eintrag& e) {
  const int vorlage = e[0] - 30100, anzahl = e[2];
  const auto art = std::ranges::find_if(
      handelemente, [=](const Handelement& h) { return h.vorlage == vorlage && h.knoten == anzahl && e.hat(2 + anzahl); });
  if (art == std::end(handelemente)) return;
  const std::span<const int> knoten = e.woerter.subspan(3, static_cast<std::size_t>(anzahl));
  if (!std::ranges::all_of(knoten, gibt_knoten)) return;
  property_lesen(neu, e, 3 + anzahl, vorlage);
  element_anfuegen(neu, art->typ, knoten);
  volumen_ausrichten(neu);
}

// As mpc_schreiben takes it.
void kopplung_lesen(Zuwachs& neu, const Eintrag& e) {
  constexpr int kopf = 5;
  const long long ende = 2ll + kopf + e[6];
  if (e[6] < 2 || e[6] % 2 || ende > e.ende()) return;
  for (int i = 2 + kopf; i < ende; i += 2)
    if (!gibt_knoten(e[i])) return;
  neu.kopplungen.assign(e.woerter.begin() + 2, e.woerter.begin() + ende);
}

// {property, four corners each, the fourth 0 in a triangle}
void flaechen_lesen(Zuwachs& neu, const Eintrag& e) {
  for (int i = property_lesen(neu, e, 2, NEUE_SCHALE); e.hat(i + 3); i += 4) {
    const std::span<const int> ecken = e.woerter.subspan(static_cast<std::size_t>(i), e[i + 3] ? 4 : 3);
    if (std::ranges::all_of(ecken, gibt_knoten)) element_anfuegen(neu, e[i + 3] ? E_VIERECK4 : E_DREIECK3, ecken);
  }
}

// {property, two nodes each}
void kanten_lesen(Zuwachs& neu, const Eintrag& e) {
  for (int i = property_lesen(neu, e, 2, NEUER_STAB); e.hat(i + 1); i += 2) {
    const std::span<const int> ecken = e.woerter.subspan(static_cast<std::size_t>(i), 2);
    if (std::ranges::all_of(ecken, gibt_knoten)) element_anfuegen(neu, E_STAB, ecken);
  }
}

// {property, shell and apex each}
void pyramiden_lesen(Zuwachs& neu, const Eintrag& e) {
  for (int i = property_lesen(neu, e, 2, NEUER_SOLID); e.hat(i + 3); i += 4) {
    if (!gibt_schale(e[i]) || elementgestalt(elementtyp_lesen(e[i])).ecken != 4) continue;
    neu.knoten.push_back(e.punkt(i + 1));
    const int* ecken = elementknoten_lesen(e[i]);
    element_anfuegen(neu, E_PYRAMIDE5, std::array{ecken[1], ecken[2], ecken[3], ecken[4], -static_cast<int>(neu.knoten.size())});
  }
  volumen_ausrichten(neu);
}

// {0, constraints as mpc_schreiben takes them}
void naehte_lesen(Zuwachs& neu, const Eintrag& e) {
  neu.naht = true;
  for (long long i = 3; e[i + 4] > 1 && e.hat(i + 4 + e[i + 4]); i += 5 + e[i + 4])
    neu.kopplungen.insert(neu.kopplungen.end(), e.woerter.begin() + i, e.woerter.begin() + i + 5 + e[i + 4]);
}

// {property, nodes, {-node of the model or a positive number, x, y, z} each, elements, {-, four corners} each}
void flaechennetz_lesen(Zuwachs& neu, const Eintrag& e) {
  long long w = property_lesen(neu, e, 2, NEUE_SCHALE);
  std::vector<int> knoten;
  for (const long long ende = w + 4LL * e[w]; w < ende && e.hat(w + 4); w += 4) {
    if (e[w + 1] > 0) neu.knoten.push_back(e.punkt(w + 2));
    knoten.push_back(e[w + 1] > 0 ? -static_cast<int>(neu.knoten.size()) : -e[w + 1]);
  }
  for (w += 2; e.hat(w + 4); w += 5) {
    std::vector<int> ecken;
    for (int i = 1; i <= (e[w + 4] ? 4 : 3); ++i)
      if (e[w + i] >= 1 && e[w + i] <= std::ssize(knoten)) ecken.push_back(knoten[static_cast<std::size_t>(e[w + i]) - 1]);
    if (ecken.size() >= 3) element_anfuegen(neu, ecken.size() == 4 ? E_VIERECK4 : E_DREIECK3, ecken);
  }
}

struct Zeile {
  int key;
  void (*lesen)(Zuwachs& neu, const Eintrag& e);
};
constexpr Zeile zeilen[] = {{10100, punkte_lesen},      {10110, punkte_lesen},      {10120, punkte_lesen},
                            {30110, handelement_lesen}, {30120, handelement_lesen}, {30130, handelement_lesen},
                            {30140, handelement_lesen}, {30190, handelement_lesen}, {30210, kopplung_lesen},
                            {30220, kopplung_lesen},    {30230, kopplung_lesen},    {30240, kopplung_lesen},
                            {30490, flaechen_lesen},    {30500, kanten_lesen},      {30510, pyramiden_lesen},
                            {10480, naehte_lesen},      {30480, naehte_lesen},      {30520, flaechennetz_lesen}};

// Beside the journal, by its order.
std::vector<Zuwachs> gebildete;
std::vector<std::int64_t> staende;
std::vector<std::vector<int>> gezeichnete;  // where the elements of each begin that are drawn; determined for the first picture

// Of many solids those that are seen from outside.
const std::vector<int>& gezeichnete_elemente(std::size_t stelle) {
  constexpr std::size_t viele = 100000;  // words
  const Zuwachs& neu = gebildete[stelle];
  std::vector<int>& anfaenge = gezeichnete[stelle];
  if (!anfaenge.empty()) return anfaenge;
  if (neu.elemente.size() > viele) return anfaenge = aeussere_elemente(neu);
  neue_elemente_besuchen(neu, [&](const int* e) { anfaenge.push_back(static_cast<int>(e - neu.elemente.data())); });
  return anfaenge;
}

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
  gezeichnete.resize(anzahl);
  for (int i = 1; i <= prepost_anzahl(); ++i) {
    const std::size_t stelle = static_cast<std::size_t>(i - 1);
    if (staende[stelle] == prepost_stand(i)) continue;
    gebildete[stelle] = zuwachs_lesen(eintrag_lesen(i));
    staende[stelle] = prepost_stand(i);
    gezeichnete[stelle].clear();
  }
  return gebildete;
}

void zuwachs_merken(int schluessel, Zuwachs neu) {
  prepost_eintragen(schluessel, {});
  journalzuwachs();
  gebildete.back() = std::move(neu);
}

bool hat_netzstueck(int eintrag) { return !ist_leer(journalzuwachs()[static_cast<std::size_t>(eintrag - 1)]); }

void zuwachs_vergessen() {
  gebildete = {};
  staende = {};
  gezeichnete = {};
}

void zuwachs_zeichnen(int eintrag) {
  const std::size_t stelle = static_cast<std::size_t>(eintrag - 1);
  const Zuwachs& neu = journalzuwachs()[stelle];
  const auto ort_von = [&neu](int k) { return k < 0 && -k <= std::ssize(neu.knoten) ? zuwachsort(neu, k) : ort(k); };
  std::vector<Vektor> ecken;
  for (const int anfang : gezeichnete_elemente(stelle)) {
    const int* e = &neu.elemente[static_cast<std::size_t>(anfang)];
    ecken.clear();
    for (int i = 3; i < 3 + e[2]; ++i) ecken.push_back(ort_von(e[i]));
    elementrahmen(e[0], ecken);
  }
  neue_kopplungen_besuchen(neu, [&](const int* m) {
    punkt(ort_von(m[5]));
    for (int i = 7; i < 5 + m[4]; i += 2) linie(ort_von(m[5]), ort_von(m[i]));
  });
  if (neu.elemente.empty() && neu.kopplungen.empty()) std::ranges::for_each(neu.knoten, punkt);
}

}  // namespace korvex
