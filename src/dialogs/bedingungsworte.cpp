/*
 * Turns arrays of conditions into lines of text and compares two such arrays by their effect. The
 * records are gathered by place, which is the target and, for a face load, its side; the sorted
 * parts of a place then serve as the key under which equal places are counted. Wording first tries
 * exact values and falls back to a count by directions and curves when there are too many kinds.
 * Nothing is kept between calls.
 */
#include "dialogs/bedingungsworte.h"

#include <algorithm>
#include <array>
#include <map>
#include <utility>

#include "model/element.h"
#include "model/randbedingung.h"
#include "viewer/dialog.h"

namespace korvex {

namespace {

constexpr std::size_t meiste_zeilen = 4;
constexpr Text verschiedene = "verschiedene Werte";

// What one node, side or element gets, ascending. Curves come first: each has its own line.
struct Teilwirkung {
  // The comparison follows the order of declaration. Sorting thus puts the parts of a curve side
  // by side, which in_worten needs, and the values last, which ohne_werte needs.
  int kurve, typ, richtung;
  std::array<float, 3> werte;
  auto operator<=>(const Teilwirkung&) const = default;
};
using Wirkung = std::vector<Teilwirkung>;

void anfuegen(Wirkung& wirkung, const int* b) {
  const int typ = b[RW_TYP];
  Teilwirkung teil = {b[RW_AMPLITUDE], typ, 0, {}};
  // b[0] counts the numbers behind it, so it is also the index of the last one. There is room for
  // three values; those that are missing stay 0.
  for (int i = RW_WERT; i <= b[0]; ++i) teil.werte[static_cast<std::size_t>(i - RW_WERT)] = integer2float(b[i]);
  if (typ == R_ZYLINDERLAGERUNG) teil.richtung = b[RW_STELLE];
  if (typ != R_VERSCHIEBUNG) return wirkung.push_back(teil);
  // The place of a support is a mask of directions: 5 has bits 0 and 2 and gives one part for ux
  // and one for uz, both with the same value.
  for (teil.richtung = 0; teil.richtung < 6; ++teil.richtung)
    if (b[RW_STELLE] >> teil.richtung & 1) wirkung.push_back(teil);
}

// The list stays sorted, since values are compared last.
Wirkung ohne_werte(Wirkung wirkung) {
  for (Teilwirkung& teil : wirkung) teil.werte = {};
  return wirkung;
}

// Places that get the same.
struct Wirkungsart {
  int orte = 0, seite = 0;   // the number that all of them have as sides of their elements, else 0
  Wirkung wirkung = {};      // of the first one
  bool verschieden = false;  // others have other values
};
using Wirkungsarten = std::map<Wirkung, Wirkungsart>;

// By their exact values no more than it takes to know that they are too many; otherwise all, by directions and curves.
Wirkungsarten zaehlen(std::span<const int> bedingungen, bool genau) {
  struct Stelle {
    int ziel, seite;
    const int* bedingung;
  };
  std::vector<Stelle> stellen;
  // A record with the count 5 takes 6 numbers. Only a face load keeps its place as a side; the
  // mask of a support would tear the conditions of one node apart.
  for (const int* b = bedingungen.data(); b < bedingungen.data() + bedingungen.size(); b += b[0] + 1)
    stellen.push_back({b[RW_ZIEL], b[RW_TYP] == R_FLAECHENLAST ? b[RW_STELLE] : 0, b});
  const auto ort = [](const Stelle& s) { return std::pair(s.ziel, s.seite); };
  std::ranges::stable_sort(stellen, {}, ort);
  Wirkungsarten arten;
  Wirkung wirkung, vorige;
  Wirkungsart* art = nullptr;
  // The inner loop moves s on. An exact count stops at the fifth kind, so its numbers are
  // incomplete then and must not be shown.
  for (auto s = stellen.begin(); s != stellen.end() && !(genau && arten.size() > meiste_zeilen);) {
    const int seite = s->seite;
    wirkung.clear();
    for (const auto hier = ort(*s); s != stellen.end() && ort(*s) == hier; ++s) anfuegen(wirkung, s->bedingung);
    // The order in which conditions were given must not make two kinds of the same effect.
    std::ranges::sort(wirkung);
    if (wirkung != vorige) {
      // A map doesn't move its entries, so art stays valid while others are added.
      art = &arten[genau ? wirkung : ohne_werte(wirkung)];
      if (!art->orte) art->wirkung = wirkung;
      art->verschieden |= wirkung != art->wirkung;
      vorige = wirkung;
    }
    if (!art->orte++) art->seite = seite;
    // Sides 2, 2, 3 end with 0, and 0 stays.
    if (art->seite != seite) art->seite = 0;
  }
  return arten;
}

std::string zahl(float wert) { return kurze_zahl(wert, 6); }

std::string in_worten(const Teilwirkung& t) {
  constexpr Text achsen[] = {"Drehung um x-Achse", "Drehung um y-Achse", "Drehung um z-Achse"};
  constexpr Text beschleunigungen[] = {"gx", "gy", "gz"};
  std::string text;
  switch (t.typ) {
    // A fixed direction is told by its name alone: 0 gives "ux", 5 gives "ux=5".
    case R_VERSCHIEBUNG: text = lagerrichtungen[t.richtung]; return t.werte[0] == 0 ? text : text + "=" + zahl(t.werte[0]);
    case R_ZYLINDERLAGERUNG:
      text = physik_sprache(achsen[t.richtung - 1]);
      for (const float wert : t.werte) text += " " + zahl(wert);
      return text;
    case R_SCHWERKRAFT:
      for (std::size_t i = 0; i < 3; ++i)
        if (t.werte[i] != 0) text += (text.empty() ? "" : " ") + std::string(beschleunigungen[i]) + "=" + zahl(t.werte[i]);
      return text;
    default: return zahl(t.werte[0]);
  }
}

// A line for each curve, whose name stands behind the values: it may be too long to be seen whole.
std::vector<std::string> in_worten(const Wirkung& wirkung) {
  std::vector<std::string> zeilen;
  for (auto t = wirkung.begin(); t != wirkung.end(); ++t) {
    // Face loads of 5 and 10 with the curve Wind become "5 + 10 Wind": the name follows the last
    // part of its curve.
    if (t == wirkung.begin() || t->kurve != std::prev(t)->kurve)
      zeilen.emplace_back();
    else
      zeilen.back() += t->typ == R_VERSCHIEBUNG ? " " : " + ";
    zeilen.back() += in_worten(*t);
    if (t->kurve && (std::next(t) == wirkung.end() || std::next(t)->kurve != t->kurve))
      zeilen.back() += " " + std::string(amplitudenname(t->kurve));
  }
  return zeilen;
}

}  // namespace

std::vector<Hinweis> bedingungen_in_worten(std::span<const int> bedingungen) {
  std::vector<Hinweis> zeilen;
  if (bedingungen.empty()) return zeilen;
  // The first record speaks for all, so the array must hold one kind only.
  const int typ = bedingungen[RW_TYP];
  const Text text = typ == R_FLAECHENLAST ? "%i Seiten: " : typ == R_SCHWERKRAFT ? "%i Elemente: " : "%i Knoten: ";
  const auto schreiben = [&](int orte, std::vector<std::string> werte, int seite = 0) {
    zeilen.push_back({formatiert(physik_sprache(seite ? "%i x Seite %i: " : text), orte, seite), std::move(werte), true});
  };
  Wirkungsarten arten = zaehlen(bedingungen, true);
  if (arten.size() > meiste_zeilen) arten = zaehlen(bedingungen, false);
  int alle = 0;
  for (const auto& [richtungen, art] : arten) {
    alle += art.orte;
    std::vector<std::string> werte;
    if (!art.verschieden)
      werte = in_worten(art.wirkung);
    else if (typ == R_VERSCHIEBUNG || typ == R_ZYLINDERLAGERUNG)
      werte = in_worten(richtungen);
    if (art.verschieden) werte.emplace_back(physik_sprache(verschiedene));
    schreiben(art.orte, werte, art.seite);
  }
  // Even without values there can be more than four kinds; a single line then stands for all
  // places.
  if (zeilen.size() > meiste_zeilen) zeilen.clear(), schreiben(alle, {std::string(physik_sprache(verschiedene))});
  std::ranges::stable_sort(zeilen, {}, &Hinweis::werte);
  return zeilen;
}

Hinweis gewichtsanteil_in_worten(std::span<const int> bedingungen) {
  int elemente = 0;
  // An element with several weights counts once. The exact count would stop early and lose
  // elements.
  for (const auto& [wirkung, art] : zaehlen(bedingungen, false)) elemente += art.orte;
  return {formatiert(physik_sprache("%i von "), elemente), {formatiert(physik_sprache("%i Elementen"), element_anzahl())}, true};
}

// Compares what the places get, not which or how many they are. False as soon as one array is
// empty or has several kinds.
bool wirken_gleich(std::span<const int> bedingungen, std::span<const int> andere) {
  const Wirkungsarten a = zaehlen(bedingungen, true), b = zaehlen(andere, true);
  return a.size() == 1 && b.size() == 1 && a.begin()->first == b.begin()->first;
}

}  // namespace korvex
