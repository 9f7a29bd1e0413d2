#include "geometry/abwicklung.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <optional>
#include <utility>

namespace korvex {

namespace {

// The place among those that are whole turns apart which is nearest to another one.
double naechste_lage(double wert, double ziel, double periode) {
  return periode > 0 ? wert - periode * std::round((wert - ziel) / periode) : wert;
}
Flaechenort naechste_lage(const Grundflaeche& f, const Flaechenort& ort, const Flaechenort& ziel) {
  return {naechste_lage(ort[0], ziel[0], f.periode[0]), naechste_lage(ort[1], ziel[1], f.periode[1])};
}

// Around a tip the loop goes on as the boundary of the face does, which lies on its left:
//
//      <--------- tip         at the upper end of v towards smaller u, at the lower one towards larger u
//      |        |
double weg_um_spitze(double rest, double periode, bool oben, int parameter, int sinn) {
  constexpr double ganze_runde = 1e-6;
  if (periode <= 0) return rest;
  const int richtung = oben == (parameter == 1) ? sinn : -sinn;
  const double weg = rest - periode * std::floor(rest / periode);
  if (weg < ganze_runde * periode || weg > (1 - ganze_runde) * periode) return richtung * periode;
  return richtung > 0 ? weg : weg - periode;
}

double ausdehnung(const std::vector<Randzug>& ringe) {
  double weiteste = 0;
  for (const Randzug& ring : ringe)
    for (const Randpunkt& p : ring) weiteste = std::max(weiteste, laenge(p.ort - ringe[0][0].ort));
  return weiteste;
}

// Where a surface may have tips: values of the parameter that leads to them.
std::vector<double> spitzenlagen(const Grundflaeche& f) {
  if (const double t = achsenort_des_torus(f); t > 0) return {t - 4, -t, t, 4 - t, 4 + t};
  return {-1, 0, 1};
}

// In files with few decimals the vertex at a tip lies beside it, or beyond it on the other half of the cone. Its neighbours lie
// elsewhere; those on a tiny circle around the tip don't. Where a cut just misses the tip, its corner lies beside it, too: only
// the nearest vertex is the tip.
void auf_spitzen_legen(const Grundflaeche& f, Randzug& ring) {
  constexpr double daneben = 0.002;
  struct Naehe {
    Flaechenort spitze;
    int c;  // the parameter that leads there
    double abstand;
  };
  const std::size_t n = ring.size();
  std::vector<std::optional<Naehe>> spitzen(n);
  for (const double lage : spitzenlagen(f))
    for (std::size_t i = 0; i < n; ++i)
      for (int c = 0; c < 2; ++c) {
        Flaechenort spitze = ring[i].uv;
        spitze[1 - c] = lage;
        const double abstand = std::abs(ring[i].uv[1 - c] - lage);
        if (abstand < daneben && unbestimmter_parameter(f, spitze) == c) spitzen[i] = {spitze, 1 - c, abstand};
      }
  const auto ist_naechster = [&](std::size_t i) {
    const auto& [spitze, c, abstand] = *spitzen[i];
    for (std::size_t j = 0; j < n; ++j)
      if (spitzen[j] && ring[j].nummer != ring[i].nummer && spitzen[j]->c == c && spitzen[j]->abstand < abstand &&
          std::abs(naechste_lage(spitzen[j]->spitze[c], spitze[c], f.periode[c]) - spitze[c]) < daneben)
        return false;
    return true;
  };
  for (std::size_t i = 0; i < n; ++i)
    if (spitzen[i] && !spitzen[(i + 1) % n] && !spitzen[(i + n - 1) % n] && ist_naechster(i)) ring[i].uv = spitzen[i]->spitze;
}

// Gives the points of a loop their places, each as near as possible to the one before. Returns how far the loop has got when
// it is back: 0, or a whole turn. False when that can't be said, or when the loop leaves the surface by more than `abstand`.
bool ring_verfolgen(const Grundflaeche& f, int sinn, double abstand, Randzug& ring, Flaechenort* umlauf) {
  const std::size_t n = ring.size();
  std::vector<int> unbestimmt(n);
  for (std::size_t i = 0; i < n; ++i) {
    ring[i].uv = flaechenort_bestimmen(f, ring[i].ort, i ? &ring[i - 1].uv : nullptr);
    if (!(laenge(flaechenpunkt_bestimmen(f, ring[i].uv) - ring[i].ort) <= abstand)) return false;
  }
  auf_spitzen_legen(f, ring);
  std::ranges::transform(ring, unbestimmt.begin(), [&](const Randpunkt& p) { return unbestimmter_parameter(f, p.uv); });
  const auto erster = std::ranges::find(unbestimmt, -1);
  if (erster == unbestimmt.end()) return false;
  std::rotate(ring.begin(), ring.begin() + (erster - unbestimmt.begin()), ring.end());
  std::rotate(unbestimmt.begin(), erster, unbestimmt.end());

  Randzug neu = {ring[0]};
  for (std::size_t i = 1; i < n; ++i) {
    Randpunkt p = ring[i];
    const Flaechenort vorher = neu.back().uv;
    p.uv = naechste_lage(f, p.uv, vorher);
    if (const int c = unbestimmt[i]; c >= 0) {
      const std::size_t naechster = (i + 1) % n;
      if (unbestimmt[naechster] >= 0) continue;  // a tiny circle around the tip
      p.uv[c] = vorher[c];
      p.schnitt = true;
      neu.push_back(p);
      p.uv[c] += weg_um_spitze(ring[naechster].uv[c] - vorher[c], f.periode[c], p.uv[1 - c] > vorher[1 - c], c, sinn);
      p.schnitt = false;
    }
    neu.push_back(p);
  }
  const Flaechenort ende = naechste_lage(f, neu[0].uv, neu.back().uv);
  for (int c = 0; c < 2; ++c) {
    (*umlauf)[c] = f.periode[c] > 0 ? ende[c] - neu[0].uv[c] : 0;
    if (std::abs((*umlauf)[c]) > 1.5 * f.periode[c]) return false;  // twice around, when `sinn` is wrong at a tip
  }
  ring = std::move(neu);
  return true;
}

double mitte(const Randzug& ring, int c) {
  const auto [kleinster, groesster] = std::ranges::minmax_element(ring, {}, [=](const Randpunkt& p) { return p.uv[c]; });
  return (kleinster->uv[c] + groesster->uv[c]) / 2;
}

struct Offener {  // a loop that runs a whole turn, or the tip where such a face ends: a single point that is there at every angle
  Randzug ring;
  double umlauf;
  // 1: the face is at larger values of the other parameter, -1: at smaller ones.
  int seite(int sinn, int c) const { return (umlauf > 0) == (c == 0) ? sinn : -sinn; }
};

double kreuz(const Flaechenort& a, const Flaechenort& b, const Flaechenort& c) {
  return (b[0] - a[0]) * (c[1] - a[1]) - (b[1] - a[1]) * (c[0] - a[0]);
}
bool kreuzen_sich(const Flaechenort& a, const Flaechenort& b, const Flaechenort& c, const Flaechenort& d) {
  return kreuz(a, b, c) * kreuz(a, b, d) <= 0 && kreuz(c, d, a) * kreuz(c, d, b) <= 0;
}

bool schnitt_trifft(const Grundflaeche& f, const Flaechenort& a, const Flaechenort& b, const std::vector<Randzug>& ringe) {
  const Flaechenort mitte = {(a[0] + b[0]) / 2, (a[1] + b[1]) / 2};
  for (const Randzug& ring : ringe)
    for (std::size_t i = 0; i < ring.size(); ++i) {
      const Flaechenort c = naechste_lage(f, ring[i].uv, mitte);
      if (kreuzen_sich(a, b, c, naechste_lage(f, ring[(i + 1) % ring.size()].uv, c))) return true;
    }
  return false;
}

// A cut that runs along the side of a gap, beside it by a rounding error, would leave nothing in between: there has to be some
// room on both sides. The ends of the cut lie on loops themselves.
bool schnitt_ist_frei(const Grundflaeche& f, int c, const Flaechenort& a, const Flaechenort& b,
                      const std::vector<Randzug>& ringe) {
  constexpr struct { double daneben, ende; } linien[] = {{0, 1e-9}, {-0.001, 0.01}, {0.001, 0.01}};
  return std::ranges::none_of(linien, [&](const auto& l) {
    Flaechenort von, bis;
    for (int k = 0; k < 2; ++k) von[k] = a[k] + l.ende * (b[k] - a[k]), bis[k] = b[k] - l.ende * (b[k] - a[k]);
    von[c] += l.daneben, bis[c] += l.daneben;
    return schnitt_trifft(f, von, bis, ringe);
  });
}

// A way across a face, from loop to loop. It leaves each at one point and reaches the next at another.
struct Sprung {
  std::size_t ring = 0, von = 0, bis = 0;  // `ring` is the one that is reached
};
using Schnittweg = std::vector<Sprung>;

bool ist_spitze(const Randzug& ring) { return ring.size() == 1; }
double abstand_im_umlauf(const Grundflaeche& f, int c, const Randzug& a, std::size_t i, const Randzug& b, std::size_t k) {
  if (ist_spitze(a) || ist_spitze(b)) return 0;
  return naechste_lage(b[k].uv[c], a[i].uv[c], f.periode[c]) - a[i].uv[c];
}

// Straight across, from one of the points to the one opposite. Empty when something is in the way everywhere.
Schnittweg gerader_schnitt(const Grundflaeche& f, int c, const std::vector<Randzug>& ringe) {
  const Randzug &a = ringe[0], &b = ringe[1];
  std::vector<std::pair<double, Sprung>> schnitte;
  for (std::size_t i = 0; i < a.size(); ++i) {
    const auto umweg = [&](std::size_t k) { return std::abs(abstand_im_umlauf(f, c, a, i, b, k)); };
    std::size_t gegenueber = 0;
    for (std::size_t k = 1; k < b.size(); ++k)
      if (umweg(k) < umweg(gegenueber) - 1e-9) gegenueber = k;
    schnitte.push_back({umweg(gegenueber), {1, i, gegenueber}});
  }
  std::ranges::stable_sort(schnitte, {}, [](const auto& s) { return std::round(1e9 * s.first); });
  for (const auto& [umweg, s] : schnitte) {
    const Flaechenort anfang = a[s.von].uv;
    Flaechenort ende = b[s.bis].uv;
    ende[c] = anfang[c] + abstand_im_umlauf(f, c, a, s.von, b, s.bis);
    if (schnitt_ist_frei(f, c, anfang, ende, ringe)) return {s};
  }
  return {};
}

// From hole to hole. Since a step costs the square of its length, the way takes in whatever lies near it, and crosses neither a
// loop nor itself.
Schnittweg schnitt_ueber_loecher(const Grundflaeche& f, int c, const std::vector<Randzug>& ringe) {
  constexpr double unendlich = std::numeric_limits<double>::infinity();
  std::vector<double> kosten(ringe.size(), unendlich);
  std::vector<char> fertig(ringe.size());
  std::vector<std::pair<std::size_t, Sprung>> herkunft(ringe.size());
  kosten[0] = 0;
  for (std::size_t hier = 0; hier != 1;) {
    fertig[hier] = 1;
    for (std::size_t dort = 1; dort < ringe.size(); ++dort) {
      if (fertig[dort]) continue;
      const Randzug &a = ringe[hier], &b = ringe[dort];
      for (std::size_t i = 0; i < a.size(); ++i)
        for (std::size_t k = 0; k < b.size(); ++k) {
          const double laengs = abstand_im_umlauf(f, c, a, i, b, k), quer = b[k].uv[1 - c] - a[i].uv[1 - c];
          const double weg = kosten[hier] + laengs * laengs + quer * quer;
          if (weg < kosten[dort]) kosten[dort] = weg, herkunft[dort] = {hier, {dort, i, k}};
        }
    }
    hier = 1;
    for (std::size_t i = 1; i < ringe.size(); ++i)
      if (!fertig[i] && kosten[i] < kosten[hier]) hier = i;
  }
  Schnittweg weg;
  for (std::size_t r = 1; r != 0; r = herkunft[r].first) weg.insert(weg.begin(), herkunft[r].second);
  return weg;
}

// Appends a loop from one of its points on. A cut leads on from where it ends.
void teil_anfuegen(const Grundflaeche& f, int c, const Randzug& ring, double umlauf, std::size_t anfang, std::size_t schritte,
                   Randzug& ziel) {
  const std::size_t n = ring.size();
  double weg = 0;
  if (!ziel.empty()) {
    const double vorher = ziel.back().uv[c], hier = ring[anfang].uv[c];
    weg = (ist_spitze(ring) ? vorher : naechste_lage(hier, vorher, f.periode[c])) - hier;
  }
  for (std::size_t i = anfang; i <= anfang + schritte; ++i) {
    Randpunkt p = ring[i % n];
    p.uv[c] += weg + (i >= n ? umlauf : 0);
    if (i == anfang + schritte) p.schnitt = true;
    ziel.push_back(p);
  }
}

// Moves a loop by whole turns to the side of another one where the face is.
void neben_rand_legen(const Grundflaeche& f, int sinn, int c, const Offener& rand, Randzug& ring) {
  const double periode = f.periode[1 - c];
  if (periode <= 0) return;
  const double weg = mitte(ring, 1 - c) - mitte(rand.ring, 1 - c), rest = weg - periode * std::floor(weg / periode);
  for (Randpunkt& p : ring) p.uv[1 - c] += (rand.seite(sinn, c) > 0 ? rest : rest - periode) - weg;
}

// Cuts the face open from one end to the other. Holes that the cut runs through become a part of the outline:
//
//    a  ------+------        out:  a, all around - part of hole 1 - part of hole 2 - b, all around
//         ____|____          back: the rest of hole 2 - the rest of hole 1
//        |____ ____|
//    ______   |              They are taken out of `loecher`.
//          |--+
//    b  ------+------
Randzug ringe_verbinden(const Grundflaeche& f, int sinn, int c, const Offener& a, const Offener& b,
                        std::vector<Randzug>& loecher) {
  std::vector<Randzug> ringe = {a.ring, b.ring};
  std::ranges::move(loecher, std::back_inserter(ringe));
  for (std::size_t i = 1; i < ringe.size(); ++i) neben_rand_legen(f, sinn, c, a, ringe[i]);
  Schnittweg weg = gerader_schnitt(f, c, ringe);
  if (weg.empty()) weg = schnitt_ueber_loecher(f, c, ringe);

  Randzug umriss;
  const auto schritte = [&](std::size_t i) {  // along the hole that the cut reaches there, until it goes on
    const std::size_t n = ringe[weg[i].ring].size();
    return (weg[i + 1].von + n - weg[i].bis) % n;
  };
  teil_anfuegen(f, c, a.ring, a.umlauf, weg[0].von, a.ring.size(), umriss);
  for (std::size_t i = 0; i + 1 < weg.size(); ++i) teil_anfuegen(f, c, ringe[weg[i].ring], 0, weg[i].bis, schritte(i), umriss);
  teil_anfuegen(f, c, ringe[1], b.umlauf, weg.back().bis, b.ring.size(), umriss);
  for (std::size_t i = weg.size() - 1; i-- > 0;) {
    Randzug& loch = ringe[weg[i].ring];
    teil_anfuegen(f, c, loch, 0, weg[i + 1].von, loch.size() - schritte(i), umriss);
    loch.clear();
  }
  loecher.clear();
  for (std::size_t i = 2; i < ringe.size(); ++i)
    if (!ringe[i].empty()) loecher.push_back(std::move(ringe[i]));
  return umriss;
}

// The tip that the face has on the inner side of a single loop around the axis: the nearest one there.
bool spitze_suchen(const Grundflaeche& f, int sinn, int c, const Offener& offener, int nummer, Offener* spitze) {
  const int seite = offener.seite(sinn, c);
  const Flaechenort rand = offener.ring[0].uv;
  std::vector<double> lagen = spitzenlagen(f);
  if (seite < 0) std::ranges::reverse(lagen);
  for (const double lage : lagen) {
    Flaechenort ort = rand;
    ort[1 - c] = lage;
    if (seite * (lage - rand[1 - c]) <= 0 || unbestimmter_parameter(f, ort) != c) continue;
    *spitze = {{{nummer, flaechenpunkt_bestimmen(f, ort), ort, true}}, -offener.umlauf};
    return true;
  }
  return false;
}

// Where a line across the whole surface meets no hole, in the middle of the widest gap. False, and 0, when there is none.
bool freie_linie_suchen(const Grundflaeche& f, int c, double von, double bis, const std::vector<Randzug>& loecher, double* lage) {
  constexpr int linien = 32;
  *lage = 0;
  int frei = 0, weiteste = 0;
  for (int i = 0; i < 2 * linien && !loecher.empty(); ++i) {  // the gap may lie where the surface closes
    Flaechenort a = {von, von}, b = {bis, bis};
    a[c] = b[c] = i * f.periode[c] / linien;
    frei = schnitt_ist_frei(f, c, a, b, loecher) ? frei + 1 : 0;
    if (frei > weiteste) weiteste = frei, *lage = (i - (frei - 1) / 2) * f.periode[c] / linien;
  }
  return weiteste > 0 || loecher.empty();
}

// All of a closed surface, whatever its edges bound: cut open from tip to tip, or both ways around. Empty when it isn't closed.
Randzug ganze_flaeche(const Grundflaeche& f, int sinn, std::vector<Randzug>& loecher) {
  const int c = f.periode[0] > 0 ? 0 : 1;
  const double runde = f.periode[c], quer = f.periode[1 - c], unten = f.typ == KUGEL ? -1 : 0;
  if (runde <= 0 || achsenort_des_torus(f) > 0) return {};  // the torus would run through itself
  Flaechenort o;
  const bool frei = freie_linie_suchen(f, c, unten, quer > 0 ? quer : 1, loecher, &o[c]);
  if (quer > 0) {
    // Neighbours have different numbers, and the same two of them only the same cut.
    constexpr int weg[][3] = {{0, 0, -1}, {1, 0, -2}, {2, 0, -3}, {3, 0, -1}, {3, 1, -4}, {3, 2, -5},
                              {3, 3, -1}, {2, 3, -3}, {1, 3, -2}, {0, 3, -1}, {0, 2, -5}, {0, 1, -4}};
    if (!frei || !freie_linie_suchen(f, 1 - c, 0, runde, loecher, &o[1 - c])) return {};
    Randzug ring;
    const auto ort = [&](int i, int k) { return Flaechenort{o[0] + i * f.periode[0] / 3, o[1] + k * f.periode[1] / 3}; };
    for (const auto& [i, k, nummer] : weg)
      ring.push_back({nummer, flaechenpunkt_bestimmen(f, ort(i % 3, k % 3)), ort(i, k), true});
    if (sinn < 0) std::ranges::reverse(ring);
    return ring;
  }
  const auto spitze = [&](int nummer, double lage, double umlauf) {
    o[1 - c] = lage;
    return Offener{{{nummer, flaechenpunkt_bestimmen(f, o), o, true}}, c == 0 ? sinn * umlauf : -sinn * umlauf};
  };
  const Offener a = spitze(-1, unten, runde), b = spitze(-2, 1, -runde);
  for (const Offener& ende : {a, b})
    if (unbestimmter_parameter(f, ende.ring[0].uv) != c) return {};
  return ringe_verbinden(f, sinn, c, a, b, loecher);
}

bool liegt_innen(const Randzug& ring, const Flaechenort& p) {
  bool innen = false;
  for (std::size_t i = 0, j = ring.size() - 1; i < ring.size(); j = i++) {
    const Flaechenort &a = ring[i].uv, &b = ring[j].uv;
    if ((a[1] > p[1]) != (b[1] > p[1]) && p[0] < a[0] + (p[1] - a[1]) / (b[1] - a[1]) * (b[0] - a[0])) innen = !innen;
  }
  return innen;
}

// Moves a hole to where the face is, whole turns away. False when it lies outside: then it belongs to something else.
bool loch_einpassen(const Grundflaeche& f, const Randzug& aussen, Randzug& loch) {
  Flaechenort weg;
  for (int c = 0; c < 2; ++c) {
    const double hier = mitte(loch, c);
    weg[c] = naechste_lage(hier, mitte(aussen, c), f.periode[c]) - hier;
  }
  for (const double u : {0., -f.periode[0], f.periode[0]})
    for (const double v : {0., -f.periode[1], f.periode[1]}) {
      const Flaechenort versuch = {weg[0] + u, weg[1] + v};
      const auto passt = [&](const Randpunkt& p) { return liegt_innen(aussen, {p.uv[0] + versuch[0], p.uv[1] + versuch[1]}); };
      if (!std::ranges::any_of(loch, passt)) continue;  // some may lie on the outer loop
      for (Randpunkt& p : loch) p.uv = {p.uv[0] + versuch[0], p.uv[1] + versuch[1]};
      return true;
    }
  return false;
}

}  // namespace

double ringinhalt(const Randzug& ring) {
  double summe = 0;
  for (std::size_t i = 1; i + 1 < ring.size(); ++i) summe += kreuz(ring[0].uv, ring[i].uv, ring[i + 1].uv) / 2;
  return summe;
}

bool ringe_abwickeln(const Grundflaeche& f, int sinn, std::vector<Randzug>& ringe) {
  constexpr double groesster_abstand = 0.1;  // of the face's size: edges that lie farther off belong to something else
  constexpr double fast_ganz = 0.999;
  std::vector<Randzug> geschlossene;
  std::vector<Offener> offene[2];
  double abstand = groesster_abstand * ausdehnung(ringe);
  if (f.typ >= ZYLINDER && f.typ <= TORUS) abstand = std::min(abstand, f.groesse);
  for (Randzug& ring : ringe) {
    Flaechenort umlauf;
    if (!ring_verfolgen(f, sinn, abstand, ring, &umlauf)) return false;
    const int c = std::abs(umlauf[0]) > f.periode[0] / 2 ? 0 : 1;
    if (std::abs(umlauf[c]) > f.periode[c] / 2)
      offene[c].push_back({std::move(ring), umlauf[c]});
    else
      geschlossene.push_back(std::move(ring));
  }
  for (int c = 0; c < 2; ++c) {
    std::vector<Offener>& o = offene[c];
    if (o.empty()) continue;
    if (Offener spitze; o.size() == 1 && spitze_suchen(f, sinn, c, o[0], -1 - c, &spitze)) o.push_back(std::move(spitze));
    if (o.size() != 2 || o[0].umlauf * o[1].umlauf >= 0) return false;
    geschlossene.push_back(ringe_verbinden(f, sinn, c, o[0], o[1], geschlossene));
  }
  ringe = std::move(geschlossene);
  std::ranges::stable_sort(ringe, std::greater(), [](const Randzug& r) { return std::abs(ringinhalt(r)); });
  // What runs the wrong way round is a hole in all of the surface, or its seams: these run along both sides.
  if (const double inhalt = ringe.empty() ? 0 : sinn * ringinhalt(ringe[0]), ganz = f.periode[0] * f.periode[1];
      ganz > 0 && inhalt < -fast_ganz * ganz)
    std::ranges::reverse(ringe[0]);
  else if (ringe.empty() || inhalt < 0)
    if (Randzug alles = ganze_flaeche(f, sinn, ringe); !alles.empty()) ringe.insert(ringe.begin(), std::move(alles));
  return !ringe.empty() &&
         std::all_of(ringe.begin() + 1, ringe.end(), [&](Randzug& loch) { return loch_einpassen(f, ringe[0], loch); });
}

void schnitte_teilen(const Grundflaeche& f, std::vector<Randzug>& ringe,
                     const std::function<int(const Flaechenort& von, const Flaechenort& bis)>& teile) {
  std::map<std::pair<int, int>, std::vector<Randpunkt>> geteilte;  // from the smaller number to the larger one
  int nummer = -10;
  for (Randzug& ring : ringe) {
    Randzug neu;
    for (std::size_t i = 0; i < ring.size(); ++i) {
      const Randpunkt &a = ring[i], &b = ring[(i + 1) % ring.size()];
      neu.push_back(a);
      if (!a.schnitt) continue;
      const int n = std::max(1, teile(a.uv, b.uv));
      const bool spitze = a.nummer == b.nummer, vorwaerts = a.nummer < b.nummer;
      std::vector<Randpunkt>& punkte = geteilte[std::minmax(a.nummer, b.nummer)];
      const bool erste = punkte.empty() && !spitze;
      for (int k = 1; k < n; ++k) {
        const double t = static_cast<double>(k) / n;
        Randpunkt p = a;
        p.uv = {(1 - t) * a.uv[0] + t * b.uv[0], (1 - t) * a.uv[1] + t * b.uv[1]};
        if (erste) {
          p.nummer = --nummer, p.ort = flaechenpunkt_bestimmen(f, p.uv);
          punkte.insert(vorwaerts ? punkte.end() : punkte.begin(), p);
        } else if (!spitze && punkte.size() + 1 == static_cast<std::size_t>(n)) {
          const Randpunkt& gleicher = punkte[vorwaerts ? k - 1 : n - 1 - k];
          p.nummer = gleicher.nummer, p.ort = gleicher.ort;
        }
        neu.push_back(p);
      }
    }
    ring = std::move(neu);
  }
}

}  // namespace korvex
