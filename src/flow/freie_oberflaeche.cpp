#include "flow/freie_oberflaeche.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <deque>
#include <limits>
#include <span>
#include <vector>

#include "elements/fluidwerte.h"
#include "elements/stroemung.h"
#include "elements/stroemungsrand.h"
#include "flow/knotensummen.h"
#include "flow/stroemungswaende.h"
#include "model/arbeitsfelder.h"
#include "model/mathe.h"
#include "model/protokoll.h"
#include "model/randbedingungsziele.h"
#include "model/sets.h"
#include "model/topologie.h"

namespace korvex {

namespace {

float& abstand(int knoten) { return knotenstroemungsgroessen(knoten)[oberflaechengroesse()]; }
float abstand_zuvor(int knoten) { return knotenaltwerte(knoten)[oberflaechengroesse()]; }  // when the time step began

// When it ends, as far as the last two tell. With that of the beginning alone, waves of a method of higher order would grow.
double abstand_demnaechst(int knoten) {
  const double zuvor = abstand_zuvor(knoten);
  if (fluid_zeitdiskretisierung() < 2) return zuvor;
  return 2 * zuvor - knotenaltwerte(knoten)[knotenfreiheitsgradanzahl(knoten) + oberflaechengroesse()];
}

// ---- The surface: one or two triangles in each simplex that it cuts, lines in a plane mesh

struct Flaechenstueck {
  Vektor a, b, c;  // a line has c = b
};

Vektor naechster_punkt(const Flaechenstueck& s, const Vektor& p) {
  const Vektor ab = s.b - s.a, ac = s.c - s.a, ap = p - s.a, bp = p - s.b, cp = p - s.c;
  const double d1 = punktprodukt(ab, ap), d2 = punktprodukt(ac, ap), d3 = punktprodukt(ab, bp), d4 = punktprodukt(ac, bp);
  const double d5 = punktprodukt(ab, cp), d6 = punktprodukt(ac, cp);
  if (d1 <= 0 && d2 <= 0) return s.a;
  if (d3 >= 0 && d4 <= d3) return s.b;
  if (d6 >= 0 && d5 <= d6) return s.c;
  const double vc = d1 * d4 - d3 * d2, vb = d5 * d2 - d1 * d6, va = d3 * d6 - d5 * d4;
  if (vc <= 0 && d1 >= 0 && d3 <= 0) return s.a + d1 / (d1 - d3) * ab;
  if (vb <= 0 && d2 >= 0 && d6 <= 0) return s.a + d2 / (d2 - d6) * ac;
  if (va <= 0 && d4 >= d3 && d5 >= d6) return s.b + (d4 - d3) / (d4 - d3 + d5 - d6) * (s.c - s.b);
  return s.a + 1 / (va + vb + vc) * (vb * ab + vc * ac);
}

using Simplex = std::array<int, 4>;  // places in the element's node list; a triangle has only three
constexpr Simplex dreieckteile[] = {{0, 1, 2, -1}}, viereckteile[] = {{0, 1, 2, -1}, {0, 2, 3, -1}};
constexpr Simplex tetraederteile[] = {{0, 1, 2, 3}}, keilteile[] = {{0, 1, 2, 5}, {0, 1, 5, 4}, {0, 4, 5, 3}};
constexpr Simplex hexaederteile[] = {{0, 1, 2, 6}, {0, 2, 3, 6}, {0, 3, 7, 6}, {0, 7, 4, 6}, {0, 4, 5, 6}, {0, 5, 1, 6}};

std::span<const Simplex> simplexe(int typ) {
  switch (elementgestalt(typ).grundtyp) {
    case E_DREIECK3: return dreieckteile;
    case E_VIERECK4: return viereckteile;
    case E_KEIL6: return keilteile;
    case E_HEXAEDER8: return hexaederteile;
    case E_TETRAEDER10: return teiltetraeder;
    default: return tetraederteile;
  }
}

void simplex_schneiden(const int* knoten, const Simplex& s, std::vector<Flaechenstueck>& flaeche) {
  std::vector<int> nass, trocken;
  for (const int i : s)
    if (i >= 0) (abstand(knoten[i + 1]) >= 0 ? nass : trocken).push_back(knoten[i + 1]);
  if (nass.empty() || trocken.empty()) return;
  std::vector<Vektor> ecken;
  for (std::size_t i = 0; i < nass.size(); ++i)
    for (std::size_t j = 0; j < trocken.size(); ++j) {
      const int n = nass[i], t = trocken[i % 2 ? trocken.size() - 1 - j : j];  // round the cut, not across
      const double hoehe = abstand(n), tiefe = -abstand(t);
      ecken.push_back(knotenort(n) + hoehe / (hoehe + tiefe) * (knotenort(t) - knotenort(n)));
    }
  flaeche.push_back({ecken[0], ecken[1], ecken[ecken.size() == 2 ? 1 : 2]});
  if (ecken.size() == 4) flaeche.push_back({ecken[0], ecken[2], ecken[3]});
}

std::array<int, 4> eckknoten(const int* knoten, const Simplex& t) {
  return {knoten[t[0] + 1], knoten[t[1] + 1], knoten[t[2] + 1], knoten[t[3] + 1]};
}

// What is fluid or not as a whole: an element, or one of its small tetrahedra. f(element, nodes, whether it is dry).
template <class F>
void zellen_durchgehen(F f) {
  for (int e = 1; e <= element_anzahl(); ++e) {
    if (!stroemungselement(e)) continue;
    const int* knoten = elementknoten_lesen(e);
    if (elementtyp_lesen(e) != E_TETRAEDER10) {
      f(e, zaehlinhalt(knoten), stroemungselement_leer(e));
      continue;
    }
    for (const Simplex& t : teiltetraeder) {
      const std::array ecken = eckknoten(knoten, t);
      f(e, std::span<const int>(ecken), stroemungsteil_leer(knoten, t));
    }
  }
}

// ---- Distances: those next to the surface first, then whoever has a nearer piece tells its neighbours

struct Vermessung {
  std::vector<Flaechenstueck> flaeche;
  std::vector<int> stueck;     // by node, -1 = none so far
  std::vector<double> laenge;  // to it
  std::vector<char> wartet;
  std::deque<int> schlange;

  void anbieten(int knoten, int i) {
    const auto k = static_cast<std::size_t>(knoten);
    const Vektor p = knotenort(knoten);
    const double l = korvex::laenge(naechster_punkt(flaeche[i], p) - p);
    if (!(l < laenge[k])) return;
    laenge[k] = l, stueck[k] = i;
    if (!std::exchange(wartet[k], 1)) schlange.push_back(knoten);
  }
};

void abstaende_messen() {
  const auto n = static_cast<std::size_t>(knoten_anzahl()) + 1;
  Vermessung v{
      {}, std::vector<int>(n, -1), std::vector<double>(n, std::numeric_limits<double>::infinity()), std::vector<char>(n), {}};
  for (int e = 1; e <= element_anzahl(); ++e) {
    if (!stroemungselement(e)) continue;
    const int *knoten = elementknoten_lesen(e), erstes = static_cast<int>(v.flaeche.size());
    for (const Simplex& s : simplexe(elementtyp_lesen(e))) simplex_schneiden(knoten, s, v.flaeche);
    for (int i = erstes; i < static_cast<int>(v.flaeche.size()); ++i)
      for (int k = 1; k <= knoten[0]; ++k) v.anbieten(knoten[k], i);
  }
  const int *zeiger = grafzeiger_lesen(), *feld = graffeld_lesen();
  for (; !v.schlange.empty(); v.schlange.pop_front()) {
    const int k = v.schlange.front();
    v.wartet[k] = 0;
    for (int e = zeiger[k]; e < zeiger[k + 1]; ++e)
      if (fluidknoten(feld[e])) v.anbieten(feld[e], v.stueck[k]);
  }
  auto& richtung = laufzustand.stroemung.zur_oberflaeche;
  richtung.assign(n, {});
  for (int k = 1; k <= knoten_anzahl(); ++k) {
    const auto i = static_cast<std::size_t>(k);
    if (!fluidknoten(k) || v.stueck[i] < 0) continue;
    abstand(k) = static_cast<float>(abstand(k) < 0 ? -v.laenge[i] : v.laenge[i]);
    const Vektor weg = naechster_punkt(v.flaeche[v.stueck[i]], knotenort(k)) - knotenort(k);
    if (v.laenge[i] > 0) richtung[i] = 1 / v.laenge[i] * weg;
  }
}

// ---- The volume below the surface: what has crossed the edges since the start, and nothing else, changes it

struct Zelle {
  double volumen;
  int ecken;
  std::array<double, 4> abstand;  // a triangle has its last one twice
};

// How much of it is wet when the surface moves out by `weg`.
double nasser_anteil(const Zelle& z, double weg) {
  double nass[4], trocken[4];
  int nasse = 0, trockene = 0;
  for (int i = 0; i < z.ecken; ++i) {
    const double a = z.abstand[i] + weg;
    (a >= 0 ? nass[nasse++] : trocken[trockene++]) = a;
  }
  if (nasse == 0 || trockene == 0) return nasse ? 1 : 0;
  const auto stelle = [](double von, double bis) { return von / (von - bis); };  // of the surface on an edge
  if (nasse == 2 && trockene == 2) {
    const double a = stelle(nass[0], trocken[0]), b = stelle(nass[0], trocken[1]);
    return a * b + a * (1 - b) * stelle(nass[1], trocken[1]) +
           (1 - a) * stelle(nass[1], trocken[0]) * stelle(nass[1], trocken[1]);
  }
  double spitze = 1;  // one corner is cut off from the others
  for (int i = 0; i < z.ecken - 1; ++i) spitze *= nasse == 1 ? stelle(nass[0], trocken[i]) : stelle(trocken[0], nass[i]);
  return nasse == 1 ? spitze : 1 - spitze;
}

std::vector<Zelle> zellen_bestimmen() {
  std::vector<Zelle> zellen;
  const double L = charakteristische_laenge();
  for (int e = 1; e <= element_anzahl(); ++e) {
    if (!stroemungselement(e)) continue;
    const int* knoten = elementknoten_lesen(e);
    for (const Simplex& s : simplexe(elementtyp_lesen(e))) {
      Zelle z = {0, s[3] < 0 ? 3 : 4, {}};
      Vektor x[4];
      for (int i = 0; i < 4; ++i) {
        const int k = knoten[s[std::min(i, z.ecken - 1)] + 1];
        z.abstand[i] = abstand(k);
        x[i] = 1 / L * knotenort(k);
      }
      const Vektor a = x[1] - x[0], b = x[2] - x[0];
      z.volumen = z.ecken == 3 ? laenge(kreuzprodukt(a, b)) / 2 : std::abs(spatprodukt(a, b, x[3] - x[0])) / 6;
      zellen.push_back(z);
    }
  }
  return zellen;
}

double fuellung_messen(const std::vector<Zelle>& zellen, double weg) {
  double volumen = 0;
  for (const Zelle& z : zellen) volumen += z.volumen * nasser_anteil(z, weg);
  return volumen;
}

// How far the surface has to move out for this volume.
double weg_suchen(std::vector<Zelle> zellen, double volumen) {
  double oben = 0;
  for (const Zelle& z : zellen)
    for (const double a : z.abstand) oben = std::max(oben, std::abs(a));
  double unten = -oben;
  for (int i = 0; i < 40; ++i) {
    std::erase_if(zellen, [&](const Zelle& z) {  // those that it can't reach any more
      const auto [tief, hoch] = std::ranges::minmax(z.abstand);
      if (tief + unten >= 0) volumen -= z.volumen;
      return tief + unten >= 0 || hoch + oben < 0;
    });
    const double mitte = (unten + oben) / 2;
    (fuellung_messen(zellen, mitte) < volumen ? unten : oben) = mitte;
  }
  return (unten + oben) / 2;
}

// What leaves through the wet part of the edges in a unit of time.
double abfluss_messen() {
  const bool eben =
      ersten_suchen(element_anzahl(), [](int e) { return stroemungselement(e) && ist_schale(elementtyp_lesen(e)); });
  const auto& rand = laufzustand.stroemung.rand;
  double abfluss = 0;
  for (int k = 1; k <= knoten_anzahl(); ++k) {
    const Vektor& r = rand[k];
    const double flaeche = laenge(r), breite = (eben ? flaeche : std::sqrt(flaeche)) * charakteristische_laenge();
    if (!fluidknoten(k) || flaeche == 0) continue;
    const double nass = std::clamp(0.5 + abstand(k) / breite, 0., 1.);
    abfluss += nass * punktprodukt(vektor(knotenstroemungsgroessen(k)), r);
  }
  return abfluss;
}

// Carried along and measured anew the surface loses a little in each step, always to the same side.
void fuellung_halten() {
  auto& s = laufzustand.stroemung;
  s.fuellung -= abfluss_messen() * schrittweite() * charakteristische_geschwindigkeit() / charakteristische_laenge();
  const double weg = weg_suchen(zellen_bestimmen(), s.fuellung);
  for (int k = 1; k <= knoten_anzahl(); ++k)
    if (fluidknoten(k)) abstand(k) += static_cast<float>(weg);
}

void in_alle_zeitebenen(int knoten) {
  const int z = knotenfreiheitsgradanzahl(knoten);
  for (int satz = 1; satz <= (stationaer() ? 0 : fluid_zeitdiskretisierung()); ++satz)
    (&abstand(knoten))[satz * z] = abstand(knoten);
}

// ---- Walls that hold the fluid: the surface climbs and falls along them as it does beside them

struct Wandnachbarn {
  double summe = 0;
  Vektor weg{};
  int anzahl = 0;
};

template <class F>
void wandseiten(F f) {
  for (int i = 1; i <= randbedingungen_anzahl(); ++i) {
    const int* b = randbedingungen_lesen(i);
    if (b[RW_TYP] != R_WAND) continue;
    for (const int e : zielelemente(b)) {
      int seite[9] = {};
      seitenknoten_bestimmen(e, b[RW_STELLE], seite);
      if (seite[0] > 0 && fluidknoten(seite[1])) f(e, zaehlinhalt(seite));
    }
  }
}

void wand_benetzen() {
  constexpr float naechste = 0.9f;  // of the way to the level beside the wall
  const auto n = static_cast<std::size_t>(knoten_anzahl()) + 1;
  std::vector<char> an_der_wand(n);
  std::vector<Wandnachbarn> nachbarn(n);
  wandseiten([&](int, std::span<const int> seite) {
    for (const int k : seite) an_der_wand[k] = 1;
  });
  wandseiten([&](int e, std::span<const int> seite) {
    for (const int j : zaehlinhalt(elementknoten_lesen(e))) {
      if (an_der_wand[j]) continue;
      for (const int k : seite) {
        Wandnachbarn& w = nachbarn[k];
        w.summe += static_cast<double>(abstand(j));
        w.weg = w.weg + knotenort(j) - knotenort(k);
        ++w.anzahl;
      }
    }
  });
  for (int k = 1; k <= knoten_anzahl(); ++k) {
    const Wandnachbarn& w = nachbarn[k];
    if (w.anzahl == 0) continue;
    const float daneben = static_cast<float>(w.summe / w.anzahl);
    const Vektor zur_flaeche = laufzustand.stroemung.zur_oberflaeche[k];
    const bool aufrecht = std::abs(punktprodukt(w.weg, zur_flaeche)) < 0.7 * laenge(w.weg);  // the surface meets the wall
    if (aufrecht || (abstand(k) < 0 && daneben > 0)) abstand(k) += naechste * (daneben - abstand(k));
  }
}

}  // namespace

void oberflaeche_anlegen() {
  if (!freie_oberflaeche()) return;
  const int set = ersten_suchen(knotenset_anzahl(), [](int s) { return knotensetname(s).starts_with("LIQUID"); });
  if (set == 0)
    return berechnung_fehler(FEHLER, " Bei der Berechnung mit freien Oberflaechen\n muss ein Knotenset LIQUID definiert sein");
  for (int k = 1; k <= knoten_anzahl(); ++k)
    if (fluidknoten(k)) abstand(k) = -1;
  for (const int k : zaehlinhalt(knotensetknoten_lesen(set)))
    if (fluidknoten(k)) abstand(k) = 1;
  // The surface goes through the outermost nodes of the set.
  std::vector<int> rand;
  const auto eintragen = [&](std::span<const int> knoten) {
    if (std::ranges::all_of(knoten, [](int k) { return abstand(k) > 0; })) return;
    std::ranges::copy_if(knoten, std::back_inserter(rand), [](int k) { return abstand(k) > 0; });
  };
  // Small tetrahedra at the corners have all edges but the one through the middle, which may reach across the surface.
  constexpr std::size_t an_den_ecken = 4;
  for (int e = 1; e <= element_anzahl(); ++e) {
    if (!stroemungselement(e)) continue;
    const int* knoten = elementknoten_lesen(e);
    if (elementtyp_lesen(e) != E_TETRAEDER10)
      eintragen(zaehlinhalt(knoten));
    else
      for (const Simplex& t : std::span(teiltetraeder).first(an_den_ecken)) eintragen(eckknoten(knoten, t));
  }
  for (const int k : rand) abstand(k) = 0;
  abstaende_messen();
  laufzustand.stroemung.zur_oberflaeche.clear();  // the nodes will get another order
  for (int k = 1; k <= knoten_anzahl(); ++k)
    if (fluidknoten(k)) in_alle_zeitebenen(k);
}

void stroemungsgebiet_markieren() {
  auto& s = laufzustand.stroemung;
  if (!freie_oberflaeche()) return;
  if (s.zur_oberflaeche.empty()) {
    abstaende_messen();
    s.rand = randflaechen_bestimmen();
    s.fuellung = fuellung_messen(zellen_bestimmen(), 0);
  }
  const auto n = static_cast<std::size_t>(knoten_anzahl()) + 1;
  std::vector<char> nass(n);
  std::vector<Vektor> schwere(n), mitgenommen(n);
  std::vector<int> nachbarn(n);
  zellen_durchgehen([&](int e, std::span<const int> knoten, bool leer) {
    if (leer) return;
    for (const int k : knoten) {
      nass[k] = 1;
      if (!s.schwerkraft.empty()) schwere[k] = s.schwerkraft[e];
    }
  });
  // Next to the fluid the speed goes on, so that a surface that rises meets nodes that move with it.
  zellen_durchgehen([&](int, std::span<const int> knoten, bool leer) {
    if (!leer) return;
    for (const int k : knoten)
      for (const int j : knoten)
        if (!nass[k] && nass[j]) {
          mitgenommen[k] = mitgenommen[k] + vektor(knotenstroemungsgroessen(j));
          ++nachbarn[k];
        }
  });
  const double druck_je_tiefe = 1 / (groesster_druckfaktor() * charakteristische_laenge());
  for (int k = 1; k <= knoten_anzahl(); ++k) {
    const auto i = static_cast<std::size_t>(k);
    if (!fluidknoten(k) || abstand_zuvor(k) >= 0) continue;
    const double tiefe = abstand_demnaechst(k) * punktprodukt(schwere[i], s.zur_oberflaeche[i]);
    freien_wert_setzen(k, DRUCK, nass[i] ? tiefe * druck_je_tiefe : 0);
    if (nass[i]) continue;
    const Vektor u = nachbarn[i] ? 1. / nachbarn[i] * mitgenommen[i] : Vektor{};
    freien_wert_setzen(k, 0, u.x);
    freien_wert_setzen(k, 1, u.y);
    freien_wert_setzen(k, 2, u.z);
    for (int g = WIRBELENERGIE; g < oberflaechengroesse(); ++g) freien_wert_setzen(k, g, knotenstroemungsgroessen(k)[g]);
  }
}

void nulllevel_reinitialisieren() {
  if (!freie_oberflaeche()) return;
  debug("  Beginn Levelset-Reinitialisierung");
  wand_benetzen();
  if (freie_oberflaeche_reinitialisierungsiterationen() > 0) {
    abstaende_messen();
    fuellung_halten();
  }
  for (int k = 1; k <= knoten_anzahl(); ++k)
    if (fluidknoten(k) && !stationaer()) knotenaltwerte(k)[oberflaechengroesse()] = abstand(k);
  debug("  Ende Levelset-Reinitialisierung");
}

}  // namespace korvex
