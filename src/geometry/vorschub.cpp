#include "geometry/vorschub.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <optional>
#include <utility>

#include "geometry/zellgitter.h"

namespace korvex {

namespace {

// The region lies on the left of every edge. Where loops touch, several edges start and end at one node.
struct Kante {
  int anfang, ende;        // 0, 0: no longer part of the front
  int davor_ab, davor_an;  // the edge before it in the lists of its start and of its end
};

struct Front {
  Plannetz& netz;
  Zellgitter gitter;
  std::vector<Kante> kanten;  // from 1. The queue: the oldest edge that is left comes next
  std::vector<int> ab, an;    // by node, the newest edge that starts there, that ends there
  int anzahl = 0;
  double inhalt = 0;           // within the front
  double spiel = reichlich;    // what comes as near as this touches
  mutable double aufwand = 0;  // edges that were looked at

  static constexpr double reichlich = 1e-4, knapp = 1e-7;
};

struct Ecke {
  int knoten;  // 0 = not made yet
  Planpunkt ort;
};

//     X           Y      The edge that a step builds on, and the next nodes of the front. The new element is (A, B, p, q),
//      \         /       a triangle (A, B, p).
//       A ----- B
struct Basis {
  int kante;
  Ecke a, b, x, y;
  double winkel_a, winkel_b;  // between the edges, on the side of the region
};
struct Wahl {
  int ecken;
  Ecke p, q;
};
Wahl dreieck(const Ecke& p) { return {3, p, p}; }
Wahl viereck(const Ecke& p, const Ecke& q) { return {4, p, q}; }

Ecke ecke(const Front& f, int knoten) { return {knoten, f.netz.knoten[knoten]}; }

void kante_anfuegen(Front& f, int anfang, int ende) {
  const int nummer = static_cast<int>(f.kanten.size());
  f.kanten.push_back({anfang, ende, std::exchange(f.ab[anfang], nummer), std::exchange(f.an[ende], nummer)});
  zellen_eintragen(f.gitter, nummer, f.netz.knoten[anfang], f.netz.knoten[ende]);
  f.inhalt += kreuzprodukt(f.netz.knoten[anfang], f.netz.knoten[ende]) / 2;
  ++f.anzahl;
}

void kante_entfernen(Front& f, int nummer) {
  Kante& kante = f.kanten[nummer];
  f.inhalt -= kreuzprodukt(f.netz.knoten[kante.anfang], f.netz.knoten[kante.ende]) / 2;
  int* ab = &f.ab[kante.anfang];
  while (*ab != nummer) ab = &f.kanten[*ab].davor_ab;
  *ab = kante.davor_ab;
  int* an = &f.an[kante.ende];
  while (*an != nummer) an = &f.kanten[*an].davor_an;
  *an = kante.davor_an;
  zellen_austragen(f.gitter, nummer, f.netz.knoten[kante.anfang], f.netz.knoten[kante.ende]);
  kante = {};
  --f.anzahl;
}

// Edges of the front near the way from u to v. True ends the search, and is its result.
template <class Funktion>
bool fronten_besuchen(const Front& f, const Planpunkt& u, const Planpunkt& v, Funktion funktion) {
  return zellen_besuchen(f.gitter, u, v, [&](int nummer) {
    ++f.aufwand;
    return f.kanten[nummer].anfang && funktion(nummer);
  });
}

int front_suchen(const Front& f, int anfang, int ende) {
  int k = f.ab[anfang];
  while (k && f.kanten[k].ende != ende) k = f.kanten[k].davor_ab;
  return k;
}

// The neighbours of an edge: where loops touch, those that are met first on the way through the region.
Basis basis_bestimmen(const Front& f, int kante) {
  Basis basis = {kante, ecke(f, f.kanten[kante].anfang), ecke(f, f.kanten[kante].ende), {}, {}, 361, 361};
  for (int k = f.an[basis.a.knoten]; k; k = f.kanten[k].davor_an) {
    const Ecke x = ecke(f, f.kanten[k].anfang);
    const double w = winkel(basis.a.ort, basis.b.ort, x.ort);
    if (w < basis.winkel_a) basis.winkel_a = w, basis.x = x;
  }
  for (int k = f.ab[basis.b.knoten]; k; k = f.kanten[k].davor_ab) {
    const Ecke y = ecke(f, f.kanten[k].ende);
    const double w = winkel(basis.b.ort, y.ort, basis.a.ort);
    if (w < basis.winkel_b) basis.winkel_b = w, basis.y = y;
  }
  return basis;
}

// Where u-v and q1-q2 meet, as fractions of both. Parallel lines don't.
bool schnitt(const Planpunkt& u, const Planpunkt& v, const Planpunkt& q1, const Planpunkt& q2, double* auf_uv, double* auf_q) {
  const double nenner = kreuzprodukt(v - u, q2 - q1);
  if (nenner == 0) return false;
  *auf_uv = kreuzprodukt(q1 - u, q2 - q1) / nenner;
  *auf_q = kreuzprodukt(q1 - u, v - u) / nenner;
  return true;
}

// An edge of a new element may touch the front at its ends only.
bool kante_schneidet_front(const Front& f, const Ecke& u, const Ecke& v) {
  const double unten = -f.spiel, oben = 1 + f.spiel;
  return fronten_besuchen(f, u.ort, v.ort, [&](int nummer) {
    const Kante& k = f.kanten[nummer];
    if (k.anfang == u.knoten || k.ende == u.knoten || k.anfang == v.knoten || k.ende == v.knoten) return false;
    double t, w;
    return schnitt(u.ort, v.ort, f.netz.knoten[k.anfang], f.netz.knoten[k.ende], &t, &w) && t > unten && t < oben && w > unten &&
           w < oben;
  });
}

bool frontknoten_im_element(const Front& f, const Ecke* ecken, int n) {
  Planpunkt unten = ecken[0].ort, oben = unten;
  for (int i = 1; i < n; ++i) {
    unten = {std::min(unten.r, ecken[i].ort.r), std::min(unten.s, ecken[i].ort.s)};
    oben = {std::max(oben.r, ecken[i].ort.r), std::max(oben.s, ecken[i].ort.s)};
  }
  return fronten_besuchen(f, unten, oben, [&](int nummer) {
    const int w = f.kanten[nummer].anfang;
    if (std::any_of(ecken, ecken + n, [=](const Ecke& e) { return e.knoten == w; })) return false;
    for (int i = 0; i < n; ++i) {
      const Planpunkt &u = ecken[i].ort, &v = ecken[(i + 1) % n].ort;
      if (doppelflaeche(u, v, f.netz.knoten[w]) <= -f.spiel * laenge(v - u)) return false;
    }
    return true;
  });
}

// The element is convex, starts into the region, and takes no edge and no node of the front with it.
bool element_passt(const Front& f, const Basis& basis, const Wahl& w) {
  const Ecke ecken[] = {basis.a, basis.b, w.p, w.q};
  for (int i = 0; i < w.ecken; ++i)
    if (doppelflaeche(ecken[i].ort, ecken[(i + 1) % w.ecken].ort, ecken[(i + 2) % w.ecken].ort) <= f.spiel) return false;
  if (w.q.knoten != basis.x.knoten && winkel(basis.a.ort, basis.b.ort, w.q.ort) >= basis.winkel_a) return false;
  if (w.p.knoten != basis.y.knoten && winkel(basis.b.ort, w.p.ort, basis.a.ort) >= basis.winkel_b) return false;
  return !kante_schneidet_front(f, basis.b, w.p) && !kante_schneidet_front(f, w.q, basis.a) &&
         (w.ecken == 3 || !kante_schneidet_front(f, w.p, w.q)) && !frontknoten_im_element(f, ecken, w.ecken);
}

struct Sperre {
  int kante, naeher, ferner;  // the front that lies in the way, and its node nearer to the crossing
};
struct Vorschlaege {
  Ecke ueber_a, ueber_b;  // where new nodes would go
  Sperre vor_a, vor_b;
};

// One length away from V: between the two edges that meet there, or straight up from the base where they bend away.
Ecke neuer_geoknoten(const Front& f, const Planpunkt& v, const Planpunkt& basis, const Planpunkt& kante, double winkel_v) {
  const Planpunkt summe = winkel_v < 190 ? basis + kante : basis;
  const double l = laenge(summe);
  return {0, l > 0 ? v + (f.netz.elementlaenge(v) / l) * Planpunkt{-summe.s, summe.r} : v};
}

// Pulls a new node back from the first front that it would come too near to.
Sperre abschneiden(const Front& f, int basis, const Ecke& fuss, Planpunkt* ziel) {
  constexpr double vorsprung = 1.3;
  const Planpunkt ende = fuss.ort + vorsprung * (*ziel - fuss.ort);
  double bis = 1;
  Sperre sperre = {};
  fronten_besuchen(f, fuss.ort, ende, [&](int nummer) {
    const Kante& k = f.kanten[nummer];
    if (nummer == basis || k.anfang == fuss.knoten || k.ende == fuss.knoten) return false;
    double t, w;
    if (schnitt(fuss.ort, ende, f.netz.knoten[k.anfang], f.netz.knoten[k.ende], &t, &w) && t > 0 && t < bis && w > -f.spiel &&
        w < 1 + f.spiel) {
      bis = t;
      sperre = w < 0.5 ? Sperre{nummer, k.anfang, k.ende} : Sperre{nummer, k.ende, k.anfang};
    }
    return false;
  });
  *ziel = fuss.ort + bis * (*ziel - fuss.ort);
  return sperre;
}

Vorschlaege neue_knoten_vorschlagen(const Front& f, const Basis& basis) {
  const Planpunkt ab = basis.b.ort - basis.a.ort;
  Vorschlaege v = {neuer_geoknoten(f, basis.a.ort, ab, basis.a.ort - basis.x.ort, basis.winkel_a),
                   neuer_geoknoten(f, basis.b.ort, ab, basis.y.ort - basis.b.ort, basis.winkel_b),
                   {},
                   {}};
  v.vor_a = abschneiden(f, basis.kante, basis.a, &v.ueber_a.ort);
  v.vor_b = abschneiden(f, basis.kante, basis.b, &v.ueber_b.ort);
  return v;
}

using Wahlen = std::vector<Wahl>;  // in the order of preference

// One neighbour bends in and gives a corner: Y, or X when `links`.
Wahlen einseitige_wahlen(const Front& f, const Basis& basis, const Vorschlaege& v, bool links) {
  constexpr double spitz = 60;
  const Ecke& nah = links ? basis.x : basis.y;
  const Sperre& sperre = links ? v.vor_b : v.vor_a;
  const auto gegenueber = [&](const Ecke& w) { return links ? viereck(w, nah) : viereck(nah, w); };
  Wahlen wahlen;
  if ((links ? basis.winkel_a : basis.winkel_b) < spitz) wahlen.push_back(dreieck(nah));
  if (sperre.kante) {
    wahlen.push_back(gegenueber(ecke(f, sperre.naeher)));
    wahlen.push_back(gegenueber(ecke(f, sperre.ferner)));
  } else {
    wahlen.push_back(gegenueber(links ? v.ueber_b : v.ueber_a));
  }
  wahlen.push_back(dreieck(nah));
  return wahlen;
}

// Both corners are new, as far as no front lies in the way. The front opposite runs from B's side to A's.
Wahlen freie_wahlen(const Front& f, const Vorschlaege& v) {
  const Sperre &a = v.vor_a, &b = v.vor_b;
  if (!a.kante && !b.kante) return {viereck(v.ueber_b, v.ueber_a)};
  if (!b.kante) return {viereck(v.ueber_b, ecke(f, a.naeher)), viereck(v.ueber_b, ecke(f, a.ferner))};
  if (!a.kante) return {viereck(ecke(f, b.naeher), v.ueber_a), viereck(ecke(f, b.ferner), v.ueber_a)};
  const Kante &ka = f.kanten[a.kante], &kb = f.kanten[b.kante];
  if (a.kante == b.kante) return {viereck(ecke(f, ka.anfang), ecke(f, ka.ende))};
  if (kb.ende == ka.anfang && b.naeher == kb.anfang) return {viereck(ecke(f, kb.anfang), ecke(f, kb.ende))};
  if (kb.ende == ka.anfang) return {viereck(ecke(f, ka.anfang), ecke(f, ka.ende))};
  if (front_suchen(f, kb.ende, ka.anfang)) return {viereck(ecke(f, kb.ende), ecke(f, ka.anfang))};
  return {dreieck(ecke(f, kb.ende))};
}

Wahlen wahlen_bestimmen(const Front& f, const Basis& basis, const Vorschlaege& v) {
  constexpr double eng = 120;
  const bool p_da = basis.winkel_b < eng, q_da = basis.winkel_a < eng;
  if (basis.x.knoten == basis.y.knoten) return {dreieck(basis.x)};
  if (p_da && q_da) return {viereck(basis.y, basis.x)};
  Wahlen wahlen = p_da || q_da ? einseitige_wahlen(f, basis, v, q_da) : freie_wahlen(f, v);
  if (front_suchen(f, basis.y.knoten, basis.x.knoten)) wahlen.insert(wahlen.begin(), viereck(basis.y, basis.x));
  return wahlen;
}

// A triangle with the nearest node of the front, within one size of where the element would have ended.
std::optional<Wahl> dreieck_in_der_naehe(const Front& f, const Basis& basis, const Vorschlaege& v) {
  const Planpunkt mitte = 0.25 * (basis.a.ort + basis.b.ort + v.ueber_a.ort + v.ueber_b.ort);
  struct Nachbar {
    double abstand;
    int knoten;
  };
  std::vector<Nachbar> nachbarn;
  fronten_besuchen(f, mitte - Planpunkt{1, 1}, mitte + Planpunkt{1, 1}, [&](int nummer) {
    const int w = f.kanten[nummer].anfang;
    const double abstand = laenge(f.netz.knoten[w] - mitte);
    if (abstand < 1) nachbarn.push_back({abstand, w});
    return false;
  });
  std::ranges::stable_sort(nachbarn, {}, &Nachbar::abstand);
  for (const Nachbar& n : nachbarn)
    if (const Wahl w = dreieck(ecke(f, n.knoten)); element_passt(f, basis, w)) return w;
  return {};
}

// Where nothing near fits: the triangle with the largest angle opposite to the base. Every region has one.
std::optional<Wahl> dreieck_irgendwo(const Front& f, const Basis& basis) {
  struct Gegenueber {
    double winkel;
    int knoten;
  };
  std::vector<Gegenueber> ecken;
  f.aufwand += static_cast<double>(f.kanten.size());
  for (const Kante& k : f.kanten)
    if (k.anfang && doppelflaeche(basis.a.ort, basis.b.ort, f.netz.knoten[k.anfang]) > 0)
      ecken.push_back({winkel(f.netz.knoten[k.anfang], basis.a.ort, basis.b.ort), k.anfang});
  std::ranges::stable_sort(ecken, std::greater(), &Gegenueber::winkel);
  for (const Gegenueber& g : ecken)
    if (const Wahl w = dreieck(ecke(f, g.knoten)); element_passt(f, basis, w)) return w;
  return {};
}

// Two corners close together become one.
Wahl verschmolzen(const Front& f, const Basis& basis, const Wahl& w) {
  constexpr double zu_nah = 0.5;
  const Planpunkt mitte = 0.5 * (w.p.ort + w.q.ort);
  if (w.ecken == 3 || (w.p.knoten && w.q.knoten) || laenge(w.p.ort - w.q.ort) >= zu_nah * f.netz.elementlaenge(mitte)) return w;
  const Wahl eine = dreieck(w.p.knoten ? w.p : w.q.knoten ? w.q : Ecke{0, mitte});
  return element_passt(f, basis, eine) ? eine : w;
}

std::optional<Wahl> elementknoten_festlegen(const Front& f, const Basis& basis, bool ueberall) {
  if (ueberall) return dreieck_irgendwo(f, basis);
  const Vorschlaege v = neue_knoten_vorschlagen(f, basis);
  for (const Wahl& w : wahlen_bestimmen(f, basis, v))
    if (element_passt(f, basis, w)) return verschmolzen(f, basis, w);
  return dreieck_in_der_naehe(f, basis, v);
}

int knoten_anlegen(Front& f, const Ecke& e) {
  if (e.knoten) return e.knoten;
  // Rounded as the work store keeps it, so that the caller gets what was tested.
  f.netz.knoten.push_back({static_cast<float>(e.ort.r), static_cast<float>(e.ort.s)});
  f.ab.push_back(0);
  f.an.push_back(0);
  return static_cast<int>(f.netz.knoten.size()) - 1;
}

// Edges that the element shares with the front are done, the others join it in the opposite direction.
void element_anlegen(Front& f, const Ecken& ecken) {
  const int n = ecken[3] ? 4 : 3;
  netzelement_anfuegen(f.netz, ecken);
  for (int i = 0; i < n; ++i) {
    const int anfang = ecken[i], ende = ecken[(i + 1) % n];
    if (const int vorhandene = front_suchen(f, anfang, ende))
      kante_entfernen(f, vorhandene);
    else
      kante_anfuegen(f, ende, anfang);
  }
}

bool ein_flaechenelement_bestimmen(Front& f, int kante, bool ueberall) {
  constexpr double zu_lang = 1.5;
  const Basis basis = basis_bestimmen(f, kante);
  const std::optional<Wahl> w = elementknoten_festlegen(f, basis, ueberall);
  if (!w) return false;
  const int a = basis.a.knoten, b = basis.b.knoten, p = knoten_anlegen(f, w->p);
  if (w->ecken == 3) {
    element_anlegen(f, {a, b, p, 0});
    return true;
  }
  const int q = knoten_anlegen(f, w->q);
  const Planpunkt dazwischen = 0.5 * (w->p.ort + w->q.ort);
  if (laenge(w->p.ort - w->q.ort) > zu_lang * f.netz.elementlaenge(dazwischen) && !front_suchen(f, p, q)) {
    const int mitte = knoten_anlegen(f, {0, dazwischen});
    element_anlegen(f, {a, b, mitte, q});
    element_anlegen(f, {b, p, mitte, 0});
  } else {
    element_anlegen(f, {a, b, p, q});
  }
  return true;
}

Front front_anlegen(Plannetz& netz, const std::vector<Schleife>& schleifen) {
  constexpr double zellbreite = 2;
  Planpunkt unten = {HUGE_VAL, HUGE_VAL}, oben = {-HUGE_VAL, -HUGE_VAL};
  for (const Schleife& schleife : schleifen)
    for (const int k : schleife) {
      unten = {std::min(unten.r, netz.knoten[k].r), std::min(unten.s, netz.knoten[k].s)};
      oben = {std::max(oben.r, netz.knoten[k].r), std::max(oben.s, netz.knoten[k].s)};
    }
  Front f = {netz, zellgitter_anlegen(unten, oben, zellbreite), {{}}, {}, {}};
  f.ab.resize(netz.knoten.size());
  f.an.resize(netz.knoten.size());
  for (const Schleife& schleife : schleifen)
    for (std::size_t i = 0; i < schleife.size(); ++i) kante_anfuegen(f, schleife[i], schleife[(i + 1) % schleife.size()]);
  return f;
}

bool front_schneidet_sich(const Front& f) {
  return std::ranges::any_of(
      f.kanten, [&](const Kante& k) { return k.anfang && kante_schneidet_front(f, ecke(f, k.anfang), ecke(f, k.ende)); });
}

std::vector<std::array<int, 2>> uebrige_fronten(const Front& f) {
  std::vector<std::array<int, 2>> rest;
  for (const Kante& k : f.kanten)
    if (k.anfang) rest.push_back({k.anfang, k.ende});
  return rest;
}

}  // namespace

std::vector<std::array<int, 2>> region_vorschieben(Plannetz& netz, const std::vector<Schleife>& schleifen) {
  Front f = front_anlegen(netz, schleifen);
  if (front_schneidet_sich(f)) return uebrige_fronten(f);
  // Sound regions look at a hundred edges for each element. Damaged ones would go on for ever, or grow out of their outline.
  constexpr double hoechster_aufwand = 5e7, je_element = 1e3, ueberstand = 1e-3;
  const double ganzer_inhalt = f.inhalt;
  int vergeblich = 0;
  bool ueberall = false;  // once nothing fits any more, triangles may reach across the whole region
  for (std::size_t i = 1; f.anzahl > 0 && i < f.kanten.size(); ++i) {
    if (f.aufwand > hoechster_aufwand + je_element * static_cast<double>(f.netz.elemente.size())) break;
    if (f.inhalt < -ueberstand * (1 + std::abs(ganzer_inhalt))) break;
    if (!f.kanten[i].anfang) continue;
    f.spiel = ueberall ? Front::knapp : Front::reichlich;
    if (ein_flaechenelement_bestimmen(f, static_cast<int>(i), ueberall)) {
      vergeblich = 0;
      ueberall = false;
      continue;
    }
    const Kante kante = f.kanten[i];
    kante_entfernen(f, static_cast<int>(i));
    kante_anfuegen(f, kante.anfang, kante.ende);
    if (++vergeblich < f.anzahl) continue;
    if (ueberall) break;
    vergeblich = 0;
    ueberall = true;
  }
  return uebrige_fronten(f);
}

}  // namespace korvex
