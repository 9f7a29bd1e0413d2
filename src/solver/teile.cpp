/*
 * Divides the nodes of a graph into parts of limited size, grouped in areas, and finds out which
 * parts touch. in_teile_ordnen halves the nodes by position into areas, then into lumps, and
 * breitensuche splits each lump into connected parts. The pieces are spans into the one vector
 * t.folge, so rearranging them sets the final order in place, and that vector must not be resized
 * meanwhile. teile_verbinden makes a weighted graph of the parts, and teile_des_laufs returns the
 * stored parts or equal ones.
 */
#include "solver/teile.h"

#include <algorithm>
#include <array>
#include <numeric>
#include <span>
#include <tuple>

#include "model/laufzustand.h"
#include "platform/faeden.h"

namespace korvex {

namespace {

constexpr int gleiche_teile = 64;

using Stueck = std::span<int>;
using Achsen = double Vektor::*;
constexpr Achsen achsen[] = {&Vektor::x, &Vektor::y, &Vektor::z};

// Needs at least one node, which halbieren sees to. Between equal lengths x goes before y and y
// before z.
int laengste_achse(Stueck knoten, const std::vector<Vektor>& ort) {
  std::array<double, 3> seite;
  for (int a = 0; a < 3; ++a) {
    const auto [unten, oben] = std::ranges::minmax(knoten, {}, [&](int k) { return ort[k].*achsen[a]; });
    seite[a] = ort[oben].*achsen[a] - ort[unten].*achsen[a];
  }
  return static_cast<int>(std::ranges::max_element(seite) - seite.begin());
}

// Nodes of one plane are cut across the other axes: a regular mesh gives regular parts.
std::array<Stueck, 2> halbieren(Stueck knoten, const std::vector<Vektor>& ort) {
  // Five nodes become 2 and 3, a single one 0 and 1.
  const std::size_t mitte = knoten.size() / 2;
  if (mitte > 0) {
    const int a = laengste_achse(knoten, ort);
    // The node number comes last, so that nodes at the same place still have a definite order and
    // the cut is unique.
    const auto rang = [&](int k) {
      return std::tuple(ort[k].*achsen[a], ort[k].*achsen[(a + 1) % 3], ort[k].*achsen[(a + 2) % 3], k);
    };
    std::ranges::nth_element(knoten, knoten.begin() + static_cast<std::ptrdiff_t>(mitte), {}, rang);
  }
  return {knoten.first(mitte), knoten.subspan(mitte)};
}

// `hoechstens` must be at least 1, since a single node would otherwise be halved into 0 and 1
// without end. 1000 nodes with a limit of 300 give 500 and 500, then four lumps of 250.
void zerteilen(Stueck knoten, const std::vector<Vektor>& ort, int hoechstens, std::vector<Stueck>& klumpen) {
  if (static_cast<int>(knoten.size()) <= hoechstens) {
    if (!knoten.empty()) klumpen.push_back(knoten);
    return;
  }
  for (const Stueck& haelfte : halbieren(knoten, ort)) zerteilen(haelfte, ort, hoechstens, klumpen);
}

// Puts the nodes of a lump in order and returns the lengths of its parts: whatever does not hang together becomes parts of its
// own, since a common motion would tie what is free.
std::vector<int> breitensuche(const Knotengraf& graf, Stueck knoten, const std::vector<int>& klumpen,
                              std::vector<char>& erreicht) {
  std::vector<int> laengen, folge;
  for (const int start : knoten) {
    if (erreicht[start]) continue;
    const std::size_t anfang = folge.size();
    folge.push_back(start);
    erreicht[start] = 1;
    // `folge` is queue and result at once and grows during the loop, so it is walked by index; an
    // iterator could become invalid.
    for (std::size_t i = anfang; i < folge.size(); ++i)
      for (int e = graf.zeiger[folge[i]]; e < graf.zeiger[folge[i] + 1]; ++e)
        if (const int k = graf.feld[e]; klumpen[k] == klumpen[start] && !erreicht[k]) {
          erreicht[k] = 1;
          folge.push_back(k);
        }
    laengen.push_back(static_cast<int>(folge.size() - anfang));
  }
  std::ranges::copy(folge, knoten.begin());
  return laengen;
}

}  // namespace

Teilefolge in_teile_ordnen(const Knotengraf& graf, const std::vector<Vektor>& ort, int hoechstens) {
  Teilefolge t{std::vector<int>(graf.knoten), {{1}, {0}}};
  std::iota(t.folge.begin(), t.folge.end(), 1);
  std::vector<Stueck> stuecke = {t.folge};
  // Doubling reaches `gebiete` exactly when that is a power of two; the tasks below take just the
  // first `gebiete` pieces.
  while (stuecke.size() < gebiete) {
    std::vector<Stueck> haelften;
    for (const Stueck& s : stuecke)
      for (const Stueck& haelfte : halbieren(s, ort)) haelften.push_back(haelfte);
    stuecke = std::move(haelften);
  }
  std::vector<std::vector<Stueck>> klumpen(gebiete);
  parallel_aufgaben(gebiete, [&](int g, int) { zerteilen(stuecke[g], ort, hoechstens, klumpen[g]); });

  std::vector<int> klumpen_von(graf.knoten + 1);
  // A byte per node, because the tasks below set marks at the same time and the packed bits of a
  // vector<bool> would collide. breitensuche compares the lump before it reads a mark, and so
  // stays off the marks of other tasks.
  std::vector<char> erreicht(graf.knoten + 1);
  int nummer = 0;
  for (const auto& gebiet : klumpen)
    for (const Stueck& s : gebiet) {
      ++nummer;
      for (const int k : s) klumpen_von[k] = nummer;
    }
  std::vector<std::vector<int>> laengen(gebiete);
  parallel_aufgaben(gebiete, [&](int g, int) {
    for (const Stueck& s : klumpen[g])
      for (const int l : breitensuche(graf, s, klumpen_von, erreicht)) laengen[g].push_back(l);
  });
  // Tasks finish in no fixed order, so the lengths are joined afterwards, area by area. Lengths 3
  // and 2 in the first area give `anfang` 1, 4, 6 and `gebiet` 0, 2.
  for (const std::vector<int>& gebiet : laengen) {
    for (const int l : gebiet) t.teile.anfang.push_back(t.teile.anfang.back() + l);
    t.teile.gebiet.push_back(t.teile.anzahl());
  }
  return t;
}

Nachbarn teile_verbinden(const Knotengraf& graf, const Teilefolge& f) {
  const Teile& teile = f.teile;
  std::vector<int> teil(graf.knoten + 1), stelle(teile.anzahl(), -1);  // of the link to this part
  const auto fuer_knoten = [&](int t, auto tun) {
    for (int i = teile.anfang[t]; i < teile.anfang[t + 1]; ++i) tun(f.folge[i - 1]);
  };
  for (int t = 0; t < teile.anzahl(); ++t) fuer_knoten(t, [&](int k) { teil[k] = t; });
  Nachbarn n;
  for (int t = 0; t < teile.anzahl(); ++t) {
    fuer_knoten(t, [&](int k) {
      for (int e = graf.zeiger[k]; e < graf.zeiger[k + 1]; ++e) {
        const int anderer = graf.feld[e] <= graf.knoten ? teil[graf.feld[e]] : t;
        if (anderer == t) continue;
        // A place before the start of this row is -1 or left from an earlier part, so the link is
        // new. This saves clearing `stelle` for each part.
        if (stelle[anderer] < n.zeiger[t]) {
          stelle[anderer] = static_cast<int>(n.feld.size());
          n.feld.push_back(anderer);
          n.gewicht.push_back(0);
        }
        ++n.gewicht[stelle[anderer]];
      }
    });
    n.zeiger.push_back(static_cast<int>(n.feld.size()));
  }
  return n;
}

Teile teile_des_laufs(int knoten) {
  // Stored parts count only if they cover exactly this number of nodes.
  if (laufzustand.teile && laufzustand.teile->anfang.back() == knoten + 1) return *laufzustand.teile;
  Teile t;
  // 100 nodes give the starts 1, 2, 4, 5 and so on up to 101; below 64 nodes some parts are empty.
  // The product needs long long, as it leaves the range of a 32-bit int above some 33 million
  // nodes.
  for (long long i = 0; i <= gleiche_teile; ++i) t.anfang.push_back(static_cast<int>(1 + i * knoten / gleiche_teile));
  for (int g = 0; g <= gebiete; ++g) t.gebiet.push_back(g * gleiche_teile / gebiete);
  return t;
}

}  // namespace korvex
