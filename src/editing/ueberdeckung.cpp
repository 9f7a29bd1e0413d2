#include "editing/ueberdeckung.h"

#include <algorithm>
#include <array>
#include <numeric>
#include <vector>

#include "mesh/flaechensuche.h"
#include "model/element.h"
#include "model/knoten.h"
#include "model/topologie.h"

namespace korvex {

namespace {

struct Volumen {
  int typ;
  std::span<const int> ecken;
  std::array<Vektor, 8> orte;  // of the corners, the last one again up to the end

  Kasten kasten() const {
    Kasten k;
    for (const Vektor& ort : orte) k.aufnehmen(ort);
    return k;
  }
};

bool beruehren_sich(const Kasten& a, const Kasten& b) {
  const Vektor u = a.unten - b.oben, v = b.unten - a.oben;
  return std::max({u.x, u.y, u.z, v.x, v.y, v.z}) <= 0;
}

void volumen_besuchen(const Zuwachs& netz, int typ, const int* knoten, auto f) {
  const Elementgestalt& gestalt = elementgestalt(typ);
  if (gestalt.dimension != 3) return;
  Volumen v = {typ, {knoten, static_cast<std::size_t>(gestalt.ecken)}, {}};
  for (int i = 0; i < std::ssize(v.orte); ++i) v.orte[i] = zuwachsort(netz, knoten[std::min(i, gestalt.ecken - 1)]);
  f(v);
}

// Without a piece those of the model.
void volumina_besuchen(const Zuwachs* stueck, auto f) {
  if (stueck) return neue_elemente_besuchen(*stueck, [&](const int* e) { volumen_besuchen(*stueck, e[0], e + 3, f); });
  const Zuwachs modell;
  for (int e = 1; e <= element_anzahl(); ++e) volumen_besuchen(modell, elementtyp_lesen(e), elementknoten_lesen(e) + 1, f);
}

void volumen_anfuegen(const Volumen& v, int gruppe, Flaechensuche& suche) {
  const bool pyramide = v.ecken.size() == 5;  // a hexahedron whose upper corners are one
  float x[9], y[9], z[9];
  for (int i = 0; i < 8; ++i) {
    const Vektor& p = v.orte[i];
    x[i + 1] = static_cast<float>(p.x), y[i + 1] = static_cast<float>(p.y), z[i + 1] = static_cast<float>(p.z);
  }
  flaeche_anfuegen(suche, pyramide ? E_HEXAEDER8 : elementgestalt(v.typ).linear, x, y, z, gruppe);
}

// Of an element, and its body by one of the nodes there.
struct Mitte {
  int koerper;
  Vektor ort;
};

// Adds what may touch the box to the search. Returns the middles of these elements, body by body.
std::vector<Mitte> gruppe_anfuegen(const Zuwachs* stueck, int gruppe, const Kasten& kasten, Flaechensuche& suche) {
  const int neue = stueck ? static_cast<int>(stueck->knoten.size()) : 0;
  std::vector<int> koerper(neue + knoten_anzahl() + 1);  // by node, the new ones with negative numbers first
  std::iota(koerper.begin(), koerper.end(), 0);
  std::vector<Mitte> mitten;
  volumina_besuchen(stueck, [&](const Volumen& v) {
    if (!beruehren_sich(v.kasten(), kasten)) return;
    Vektor summe = {};
    for (std::size_t i = 0; i < v.ecken.size(); ++i) {
      summe = summe + v.orte[i];
      koerper[wurzel(koerper, neue + v.ecken[i])] = wurzel(koerper, neue + v.ecken[0]);
    }
    mitten.push_back({neue + v.ecken[0], 1. / static_cast<double>(v.ecken.size()) * summe});
    volumen_anfuegen(v, gruppe, suche);
  });
  for (Mitte& m : mitten) m.koerper = wurzel(koerper, m.koerper);
  std::ranges::stable_sort(mitten, {}, &Mitte::koerper);
  return mitten;
}

// Some of its elements tell for all.
bool liegt_in_anderen(std::span<const Mitte> koerper, int gruppe, const Flaechensuche& suche, float gleich) {
  constexpr std::size_t proben = 500;
  constexpr double teil = 0.2;  // pins whose bore has eight flat faces lie in them with a tenth
  const std::size_t schritt = koerper.size() / proben + 1;
  int alle = 0, innere = 0;
  for (std::size_t i = 0; i < koerper.size(); i += schritt, ++alle) {
    const Vektor& p = koerper[i].ort;
    const float ort[] = {static_cast<float>(p.x), static_cast<float>(p.y), static_cast<float>(p.z)};
    innere += naechste_flaeche(suche, ort, gleich, gruppe).flaeche != 0;
  }
  return innere > teil * alle;
}

}  // namespace

bool koerper_stehen_ineinander(std::span<const Zuwachs> neue) {
  Kasten kasten;
  for (const Zuwachs& stueck : neue)
    volumina_besuchen(&stueck, [&](const Volumen& v) {
      for (const Vektor& ort : v.orte) kasten.aufnehmen(ort);
    });
  if (kasten.leer()) return false;
  Flaechensuche suche;
  std::vector<std::vector<Mitte>> gruppen = {gruppe_anfuegen(nullptr, 1, kasten, suche)};  // then the pieces
  for (const Zuwachs& stueck : neue)
    gruppen.push_back(gruppe_anfuegen(&stueck, static_cast<int>(gruppen.size()) + 1, kasten, suche));
  if (std::ranges::count_if(gruppen, [](const auto& g) { return !g.empty(); }) < 2) return false;
  flaechensuche_aufbauen(suche);
  const auto gleich = static_cast<float>(1e-5 * kasten.diagonale());
  for (std::size_t g = 0; g < gruppen.size(); ++g) {
    const auto verschieden = [](const Mitte& a, const Mitte& b) { return a.koerper != b.koerper; };
    for (auto von = gruppen[g].begin(), bis = von; von != gruppen[g].end(); von = bis) {
      bis = std::adjacent_find(von, gruppen[g].end(), verschieden);
      if (bis != gruppen[g].end()) ++bis;
      if (liegt_in_anderen({von, bis}, static_cast<int>(g) + 1, suche, gleich)) return true;
    }
  }
  return false;
}

}  // namespace korvex
