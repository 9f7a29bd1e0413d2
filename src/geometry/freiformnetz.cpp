#include "geometry/freiformnetz.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <tuple>
#include <unordered_map>

#include "geometry/flaechenlage.h"
#include "geometry/geometriesatz.h"
#include "geometry/geonetz.h"
#include "geometry/region.h"
#include "geometry/stlnetz.h"
#include "model/geometrie.h"

namespace korvex {

namespace {

// Corners above 0 are points of the edges, those below 0 the face's own nodes: -1 is the first.
struct Netz {
  std::vector<Vektor> knoten;
  std::vector<Ecken> elemente;
};
int eigener_knoten(Netz& netz, const Vektor& ort) {
  netz.knoten.push_back(ort);
  return -static_cast<int>(netz.knoten.size());
}

double richtungsaenderung(const Grundlinie& linie) {
  constexpr int sehnen = 48;
  double summe = 0;
  Vektor p = linienpunkt_bestimmen(linie, 0), vorige = {0, 0, 0};
  for (int i = 1; i <= sehnen; ++i) {
    const Vektor q = linienpunkt_bestimmen(linie, static_cast<double>(i) / sehnen), richtung = normiert(q - p);
    if (i > 1) summe += std::acos(std::clamp(punktprodukt(richtung, vorige), -1., 1.));
    p = q, vorige = richtung;
  }
  return summe * sehnen / (sehnen - 1);
}

// Parts of one length, near the element size. A hole stays recognisable however coarse the mesh is.
std::vector<double> nach_laenge_teilen(const Grundlinie& linie, int verfeinerungen, double groesse) {
  constexpr double groesster_knick = std::numbers::pi / 4;
  double teile = std::round(linienlaenge(linie, 100) / groesse);
  if (linie.typ != GERADE) teile = std::max(teile, std::ceil(richtungsaenderung(linie) / groesster_knick - 0.1));
  const int n = static_cast<int>(std::max(1., teile)) << verfeinerungen;
  std::vector<double> anteile;
  for (int i = 1; i < n; ++i) anteile.push_back(static_cast<double>(i) / n);
  return parameter_nach_laenge(linie, anteile);
}

struct Planrand {
  const Randpunkt* punkt;
  Planpunkt ort;
};
bool selber_ort(const Planrand& a, const Planrand& b) {
  constexpr double gleich = 1e-5;
  return a.punkt->nummer == b.punkt->nummer && laenge(a.ort - b.ort) < gleich;
}

// What a loop runs along and straight back is no boundary: a seam whose two sides have come together in the plane.
//
//     o---o              o---o
//     |   o---o---o      |   |
//     o---o              o---o
std::vector<Planrand> ring_in_ebene(const Randzug& ring, const Flaechenlage& lage) {
  std::vector<Planrand> rand;
  for (const Randpunkt& p : ring) {
    const Planrand neu = {&p, lage.hin(p)};
    if (!rand.empty() && selber_ort(rand.back(), neu)) continue;
    if (rand.size() > 1 && selber_ort(rand[rand.size() - 2], neu))
      rand.pop_back();
    else
      rand.push_back(neu);
  }
  while (rand.size() > 1 && selber_ort(rand.front(), rand.back())) rand.pop_back();
  while (rand.size() > 2 && selber_ort(rand[1], rand.back())) rand.pop_back(), rand.erase(rand.begin());
  return rand;
}

// A node that loops run through several times, at one place of the plane, is there once.
void region_anlegen(const std::vector<std::vector<Planrand>>& ringe) {
  geofelder_auf_null_setzen();
  std::unordered_multimap<int, std::pair<Planrand, int>> vorhandene;
  for (const std::vector<Planrand>& ring : ringe) {
    std::vector<int> knoten;
    for (const Planrand& p : ring) {
      const auto [von, bis] = vorhandene.equal_range(p.punkt->nummer);
      const auto gleicher = std::find_if(von, bis, [&](const auto& v) { return selber_ort(v.second.first, p); });
      if (gleicher != bis) {
        knoten.push_back(gleicher->second.second);
        continue;
      }
      const float rs[] = {static_cast<float>(p.ort.r), static_cast<float>(p.ort.s)}, xyz[3] = {};
      knoten.push_back(geoknoten_schreiben(p.punkt->nummer, rs, xyz));
      vorhandene.emplace(p.punkt->nummer, std::pair(p, knoten.back()));
    }
    const int vor = geofront_anzahl(), n = static_cast<int>(knoten.size());
    for (int i = 0; i < n; ++i)
      geofront_schreiben(knoten[i], knoten[(i + 1) % n], vor + 1 + (i + n - 1) % n, vor + 1 + (i + 1) % n);
  }
}

Netz region_uebernehmen(const std::vector<std::vector<Planrand>>& ringe, const Flaechenlage& lage, int sinn) {
  Netz netz;
  std::unordered_map<int, int> schnittknoten;  // points of cuts belong to this face alone
  for (const std::vector<Planrand>& ring : ringe)
    for (const Planrand& p : ring)
      if (p.punkt->nummer < 0 && !schnittknoten.contains(p.punkt->nummer))
        schnittknoten[p.punkt->nummer] = eigener_knoten(netz, p.punkt->ort);
  std::vector<int> knoten(geoknoten_anzahl() + 1);
  for (int i = 1; i <= geoknoten_anzahl(); ++i) {
    float rs[2], xyz[3];
    geoknoten_lesen(i, &knoten[i], rs, xyz);
    if (knoten[i] < 0)
      knoten[i] = schnittknoten[knoten[i]];
    else if (!knoten[i])
      knoten[i] = eigener_knoten(netz, lage.zurueck({rs[0], rs[1]}));
  }
  for (int i = 1; i <= geoelement_anzahl(); ++i) {
    Ecken e;
    geoelement_lesen(i, &e[0], &e[1], &e[2], &e[3]);
    for (int& k : e) k = knoten[k];
    if (sinn < 0) std::reverse(e.begin(), e.begin() + eckenzahl(e));
    netz.elemente.push_back(e);
  }
  return netz;
}

// A cube around the centre, blown up: no pole, and all angles between 60 and 120 degrees.
Netz ganze_kugel(const Grundflaeche& f, int sinn, double groesse) {
  const int n = std::max(2, static_cast<int>(std::round(f.radius[0] * std::numbers::pi / 2 / groesse)));
  Netz netz;
  std::map<std::array<int, 3>, int> ecken;
  const auto knoten = [&](const std::array<int, 3>& stelle) {
    int& k = ecken[stelle];
    const auto gleich_breit = [=](int i) { return std::tan((2. * i / n - 1) * std::numbers::pi / 4); };
    const Vektor richtung = normiert({gleich_breit(stelle[0]), gleich_breit(stelle[1]), gleich_breit(stelle[2])});
    if (!k) k = eigener_knoten(netz, f.achsen.ursprung + f.radius[0] * richtung);
    return k;
  };
  for (int achse = 0; achse < 3; ++achse)
    for (const int ebene : {0, n})
      for (int i = 0; i < n; ++i)
        for (int j = 0; j < n; ++j) {
          Ecken e;
          for (int k = 0; k < 4; ++k) {
            std::array<int, 3> stelle;
            stelle[achse] = ebene, stelle[(achse + 1) % 3] = i + (k == 1 || k == 2), stelle[(achse + 2) % 3] = j + (k >= 2);
            e[k] = knoten(stelle);
          }
          if ((ebene == n) != (sinn > 0)) std::ranges::reverse(e);
          netz.elemente.push_back(e);
        }
  return netz;
}

bool flaeche_vernetzen(Kantenteilung& teilung, double groesse, const Freiformflaeche& f, Netz& netz) {
  std::vector<Randzug> ringe = ringe_bilden(teilung, f.linien);
  if (ringe.empty() && f.form.typ == KUGEL) return netz = ganze_kugel(f.form, f.sinn, groesse), true;
  if (!ringe_abwickeln(f.form, f.sinn, ringe)) return false;
  const Flaechenlage lage = flaechenlage_bestimmen(f.form, ringe, f.mitte, groesse);
  schnitte_teilen(f.form, ringe, [&](const Flaechenort& a, const Flaechenort& b) {
    const Vektor p = flaechenpunkt_bestimmen(f.form, a), q = flaechenpunkt_bestimmen(f.form, b);
    const Planpunkt weg = lage.hin({0, q, b}) - lage.hin({0, p, a});
    return static_cast<int>(std::round(laenge(weg)));
  });
  std::vector<std::vector<Planrand>> rand;
  for (const Randzug& ring : ringe)
    if (std::vector<Planrand> r = ring_in_ebene(ring, lage); r.size() > 2) rand.push_back(std::move(r));
  if (rand.empty()) return f.form.typ == KUGEL && (netz = ganze_kugel(f.form, f.sinn, groesse), true);
  region_anlegen(rand);
  if (region_fuellen() != 0) return false;
  netz = region_uebernehmen(rand, lage, f.sinn);
  return true;
}

void netze_ablegen(const std::vector<Freiformflaeche>& flaechen, const std::vector<Netz>& netze, const Kantenteilung& teilung,
                   double groesse, const Achsen& lage) {
  const auto schreiben = [&](const Vektor& p) { return stlknoten_schreiben(1 / groesse * in_lage(lage, p)); };
  std::vector<int> randknoten(teilung.punkte.size());
  for (std::size_t f = 0; f < netze.size(); ++f) {
    std::vector<int> eigene;
    for (const Vektor& p : netze[f].knoten) eigene.push_back(schreiben(p));
    for (Ecken e : netze[f].elemente) {
      for (int& k : e) {
        if (k > 0 && !randknoten[k]) randknoten[k] = schreiben(teilung.punkte[k]);
        k = k < 0 ? eigene[-k - 1] : randknoten[k];
      }
      stlelement_schreiben(e, flaechen[f].gruppe);
    }
  }
}

// The triangles of a record tell which side of the surface is outside.
Freiformflaeche flaeche_aus_satz(int geometrie) {
  const int* satz = geometrie_lesen(geometrie);
  Freiformflaeche f = {grundflaeche_im_satz(satz), grundlinien_im_satz(satz), 1, satz[2], {0, 0, 0}};
  double inhalt = 0;
  for (int d = 1; d <= geometriedreieck_anzahl(geometrie); ++d) {
    Planpunkt uv[3];
    Vektor p[3];
    for (int i = 0; i < 3; ++i) {
      const float* punkt = geometriepunkt(geometrie, geometriedreieck(geometrie, d)[i + 1]);
      uv[i] = {punkt[3], punkt[4]}, p[i] = flaechenpunkt_bestimmen(f.form, {punkt[3], punkt[4]});
    }
    inhalt += doppelflaeche(uv[0], uv[1], uv[2]);
    f.mitte = f.mitte + kreuzprodukt(p[1] - p[0], p[2] - p[0]);
  }
  if (inhalt < 0) f.sinn = -1, f.mitte = -1. * f.mitte;
  return f;
}

}  // namespace

std::vector<Freiformflaeche> bauteilflaechen(int bauteil) {
  std::vector<Freiformflaeche> flaechen;
  for (int g = 1; g <= geometrie_anzahl(); ++g)
    if (geometrietyp_lesen(g) == GEOMETRIE_FLAECHE && geometrie_bauteilnummer_lesen(g) == bauteil)
      flaechen.push_back(flaeche_aus_satz(g));
  return flaechen;
}

Achsen bauteillage(int bauteil) {
  float lage[lagewerte];
  const int flaeche[] = {0, GEOMETRIE_FLAECHE, bauteil};
  if (!randknoten_koordinatensystem_wechsel(flaeche, lage)) return am_ursprung;
  return {vektor(lage + 9), vektor(lage), vektor(lage + 3), vektor(lage + 6)};
}

std::vector<int> freiformflaechen_vernetzen(const std::vector<Freiformflaeche>& flaechen, double groesse, const Achsen& lage) {
  std::vector<const std::vector<Grundlinie>*> linien;
  for (const Freiformflaeche& f : flaechen) linien.push_back(&f.linien);
  Kantenteilung teilung;
  teilung.teiler = [=](const Grundlinie& linie, int verfeinerungen) {
    return nach_laenge_teilen(linie, verfeinerungen, groesse);
  };
  std::vector<Netz> netze(flaechen.size());
  geofelder_definieren(1);
  std::vector<int> gescheiterte =
      flaechen_bearbeiten(teilung, linien, [&](int i) { return flaeche_vernetzen(teilung, groesse, flaechen[i], netze[i]); });
  geofelder_definieren(0);
  for (int& f : gescheiterte) netze[f] = {}, f = flaechen[f].form.nummer;
  netze_ablegen(flaechen, netze, teilung, groesse, lage);
  return gescheiterte;
}

}  // namespace korvex
