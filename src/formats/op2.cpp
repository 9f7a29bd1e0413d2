#include "formats/op2.h"

#include <algorithm>
#include <bit>
#include <cstdint>
#include <cstdio>
#include <cstring>
#include <limits>
#include <memory>
#include <span>
#include <utility>
#include <vector>

#include "formats/lesemeldungen.h"
#include "formats/nastran_elemente.h"
#include "formats/nastran_knoten.h"
#include "model/element.h"
#include "model/elementbau.h"
#include "model/knoten.h"
#include "model/nummernkarte.h"
#include "model/protokoll.h"
#include "model/topologie.h"
#include "platform/datei.h"

namespace korvex {

namespace {

// The file is a row of blocks, each between two copies of its length in bytes. A block of one word announces so many words
// of data in the next one; up to the next number below 1 they belong together, and 0 ends a table:
//
//   2  "GEOM1   "  -1  7  header  -2 ...  -3  1  0  291  {4501, 45, 1, entries}  -4 ...  0
struct Op2datei {
  std::unique_ptr<std::FILE, int (*)(std::FILE*)> datei;
  long long rest;      // bytes behind the current place
  int wortbreite = 0;  // 4, or 8 in files of long words; the first block, of one word, tells it
};

// A long word as a short one: an integer, a double as a float, or four letters and four blanks.
int wort_kuerzen(std::int64_t lang) {
  if (lang >= std::numeric_limits<int>::min() && lang <= std::numeric_limits<int>::max()) return static_cast<int>(lang);
  if (lang >> 32 == 0x20202020) return static_cast<int>(lang);
  return float2integer(static_cast<float>(std::bit_cast<double>(lang)));
}

bool wort_lesen(Op2datei& d, int* wort) {
  d.rest -= 4;
  return std::fread(wort, 4, 1, d.datei.get()) == 1;
}

// Appends the words of the next block, or passes over them.
bool block_lesen(Op2datei& d, std::vector<int>* woerter) {
  int laenge, ende;
  if (!wort_lesen(d, &laenge)) return false;
  if (d.wortbreite == 0) d.wortbreite = laenge == 8 ? 8 : 4;
  if (laenge < 0 || laenge % d.wortbreite != 0 || laenge > d.rest) return false;
  d.rest -= laenge;
  if (woerter) {
    const std::size_t alt = woerter->size(), neu = static_cast<std::size_t>(laenge / d.wortbreite);
    woerter->resize(alt + neu);
    if (d.wortbreite == 4) {
      if (std::fread(woerter->data() + alt, 4, neu, d.datei.get()) != neu) return false;
    } else {
      std::vector<std::int64_t> lange(neu);
      if (std::fread(lange.data(), 8, neu, d.datei.get()) != neu) return false;
      std::ranges::transform(lange, woerter->begin() + static_cast<std::ptrdiff_t>(alt), wort_kuerzen);
    }
  } else if (std::fseek(d.datei.get(), laenge, SEEK_CUR) != 0) {
    return false;
  }
  return wort_lesen(d, &ende) && ende == laenge;
}

enum Tabelle { KEINE, ANDERE, GEOM1, GEOM2 };

// "GEOM1   ", and also "GEOM1S  " as some programs call it.
Tabelle tabelle_bestimmen(const std::vector<int>& name) {
  if (name.size() != 2 || std::memcmp(name.data(), "GEOM", 4) != 0) return ANDERE;
  const char ziffer = reinterpret_cast<const char*>(&name[1])[0];
  return ziffer == '1' ? GEOM1 : ziffer == '2' ? GEOM2 : ANDERE;
}

using Datensaetze = std::vector<std::vector<int>>;
struct Geometrietabellen {
  Datensaetze knoten, elemente;
};

// The records of both tables. Of several tables of a kind the first one counts: the others repeat it.
void tabellen_lesen(Op2datei& d, int modus, Geometrietabellen& t) {
  Tabelle tabelle = KEINE;
  Datensaetze* ziel = nullptr;
  std::vector<int> anzahl, name;
  bool neuer_satz = true;
  while (t.elemente.empty() || t.knoten.empty() || tabelle != KEINE) {
    anzahl.clear();
    if (!block_lesen(d, &anzahl) || anzahl.size() != 1) return;
    if (anzahl[0] <= 0) {
      neuer_satz = true;
      if (anzahl[0] == 0) tabelle = KEINE;
    } else if (tabelle == KEINE) {
      name.clear();
      if (!block_lesen(d, &name)) return;
      tabelle = tabelle_bestimmen(name);
      ziel = tabelle == GEOM1 && t.knoten.empty() ? &t.knoten : tabelle == GEOM2 && t.elemente.empty() ? &t.elemente : nullptr;
      if (modus == 0 && tabelle == GEOM2) return t.elemente.resize(1);
    } else if (!ziel || (neuer_satz && anzahl[0] == 1)) {  // a single word in front tells the kind of record
      if (!block_lesen(d, nullptr)) return;
    } else {
      if (neuer_satz) ziel->emplace_back();
      neuer_satz = false;
      if (!block_lesen(d, &ziel->back())) return;
    }
  }
}

struct Netzknoten {
  Systemangaben systeme = {};
  std::vector<int> systemnummern = {};  // of the nodes
};

// Entries of grids: number, system, three coordinates as floats or doubles, and three words more.
void gridsatz_einlesen(std::span<const int> satz, bool floats, Netzknoten& netz) {
  const std::size_t breite = floats ? 8 : 11;
  for (; satz.size() >= breite; satz = satz.subspan(breite)) {
    float xyz[3];
    for (int i = 0; i < 3; ++i) xyz[i] = floats ? i2f(&satz[2 + i]) : static_cast<float>(integer2double(&satz[2 + 2 * i]));
    knoten_schreiben(satz[0], xyz);
    netz.systemnummern.push_back(satz[1]);
  }
}

// Entries of systems: number, two words, the system they are given in, and nine coordinates; or three grids at once.
void systemsatz_einlesen(std::span<const int> satz, int art, bool knoten, Netzknoten& netz) {
  constexpr std::size_t mit_knoten = 6, mit_floats = 13, mit_doubles = 22;
  const std::size_t breite = knoten ? mit_knoten : satz.size() % mit_floats == 0 ? mit_floats : mit_doubles;
  for (; satz.size() >= breite; satz = satz.subspan(breite)) {
    Systemangabe angabe{art, knoten ? 0 : satz[3], {}, {}};
    const auto wert = [&](std::size_t i) {
      return breite == mit_floats ? double{i2f(&satz[4 + i])} : integer2double(&satz[4 + 2 * i]);
    };
    for (std::size_t i = 0; i < 3; ++i)
      if (knoten)
        angabe.knoten[i] = satz[3 + i];
      else
        angabe.punkte[i] = {wert(3 * i), wert(3 * i + 1), wert(3 * i + 2)};
    netz.systeme.emplace(satz[0], angabe);
  }
}

struct Systemschluessel {
  int schluessel[2], art;
  bool knoten;
} constexpr systemschluessel[] = {
    {{2101, 21}, SYSTEM_RECHTWINKLIG, false}, {{2001, 20}, SYSTEM_ZYLINDRISCH, false}, {{2201, 22}, SYSTEM_SPHAERISCH, false},
    {{1801, 18}, SYSTEM_RECHTWINKLIG, true},  {{1701, 17}, SYSTEM_ZYLINDRISCH, true},  {{1901, 19}, SYSTEM_SPHAERISCH, true},
};

void knotensatz_einlesen(std::span<const int> satz, Netzknoten& netz) {
  if (satz.size() < 3) return;
  if (satz[0] == 4501 && satz[1] == 45) gridsatz_einlesen(satz.subspan(3), satz[2] == 1, netz);
  for (const Systemschluessel& s : systemschluessel)
    if (std::equal(s.schluessel, s.schluessel + 2, satz.begin())) systemsatz_einlesen(satz.subspan(3), s.art, s.knoten, netz);
}

// Entries of elements: number, property, grids, and values that differ in number between programs and versions.
struct Elementschluessel {
  int schluessel[3];
  int typ, grids;
  std::size_t breiten[3];
} constexpr elementschluessel[] = {
    {{5959, 59, 282}, E_DREIECK3, 3, {13, 10}}, {{2958, 51, 177}, E_VIERECK4, 4, {14, 11}},
    {{4801, 48, 327}, E_DREIECK6, 6, {14, 13}}, {{4701, 47, 326}, E_VIERECK8, 8, {17, 16, 15}},
    {{5508, 55, 217}, E_TETRAEDER10, 10, {12}}, {{4108, 41, 280}, E_KEIL15, 15, {17}},
    {{7308, 73, 253}, E_HEXAEDER20, 20, {22}},  {{3001, 30, 48}, E_STAB, 2, {4}},
    {{2408, 24, 180}, E_BALKEN, 2, {16}},       {{5408, 54, 261}, E_BALKEN, 2, {18}},
};

// The width at which every entry has a number and corners where they belong; 0 = none.
std::size_t eintragsbreite(const Elementschluessel& art, std::span<const int> eintraege) {
  const auto ecken = static_cast<std::size_t>(std::min(art.grids, 3));
  const auto passt = [&](std::size_t breite) {
    if (!breite || eintraege.size() % breite) return false;
    constexpr int groesste_nummer = 100'000'000;  // a float is larger
    const auto nummer = [](int wort) { return wort > 0 && wort <= groesste_nummer; };
    for (std::size_t i = 0; i < eintraege.size(); i += breite)
      if (!nummer(eintraege[i]) || !std::ranges::all_of(eintraege.subspan(i + 2, ecken), nummer)) return false;
    return true;
  };
  const auto* breite = std::ranges::find_if(art.breiten, passt);
  return breite == std::end(art.breiten) ? 0 : *breite;
}

// A hexahedron with two edges of no length is a wedge.
void keil_erkennen(std::vector<int>& element) {
  const int* k = element.data() + 3;  // k[1] to k[8]
  if (element[0] == E_HEXAEDER8 && k[1] == k[4] && k[5] == k[8])
    element = {E_KEIL6, element[1], 0, 6, k[1], k[2], k[3], k[5], k[6], k[7]};
}

void elementsatz_einlesen(std::span<const int> satz) {
  const auto* art = std::ranges::find_if(elementschluessel, [&](const Elementschluessel& e) {
    return satz.size() > 3 && std::equal(e.schluessel, e.schluessel + 3, satz.begin());
  });
  if (art == std::end(elementschluessel)) {
    constexpr std::size_t tabellenkopf = 7;
    if (satz.size() > tabellenkopf) auslassung(AUSGELASSENES_ELEMENT, "Elementart " + std::to_string(satz[0]), 0);
    return;
  }
  satz = satz.subspan(3);
  const std::size_t breite = eintragsbreite(*art, satz);
  const int property = breite ? zusatzproperty_bestimmen(art->typ, 0) : 0;
  std::vector<int> element;
  for (; breite && !satz.empty(); satz = satz.subspan(breite)) {
    const std::span<const int> grids = satz.subspan(2, static_cast<std::size_t>(art->grids));
    if (!nastranelement_zusammenstellen(art->typ, satz[0], grids, element)) continue;
    keil_erkennen(element);
    element[2] = property;
    element_schreiben(element.data());
  }
}

}  // namespace

int geometrie_aus_op2_datei(int modus, const std::string& pfad) {
  Op2datei d{{std::fopen(pfad.c_str(), "rbe"), std::fclose}, dateigroesse(pfad)};
  if (!d.datei) return 0;
  Geometrietabellen tabellen;
  tabellen_lesen(d, modus, tabellen);
  if (modus == 0) return !tabellen.elemente.empty();

  const int erster = knoten_anzahl() + 1, erstes = element_anzahl() + 1;
  Netzknoten netz;
  for (const std::vector<int>& satz : tabellen.knoten) knotensatz_einlesen(satz, netz);
  knotennummern_anlegen(erster);
  knoten_ins_basissystem(std::move(netz.systeme), erster, std::move(netz.systemnummern));
  for (const std::vector<int>& satz : tabellen.elemente) elementsatz_einlesen(satz);
  nummernkarten_loeschen();
  debug("    " + std::to_string(knoten_anzahl() - erster + 1) + " Knoten eingelesen");
  debug("    " + std::to_string(element_anzahl() - erstes + 1) + " Elemente eingelesen");
  return 0;
}

}  // namespace korvex
