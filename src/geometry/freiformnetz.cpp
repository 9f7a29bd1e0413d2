#include "geometry/freiformnetz.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <map>
#include <numbers>
#include <set>
#include <unordered_map>
#include <utility>

#include "geometry/flaechenlage.h"
#include "geometry/geometriesatz.h"
#include "geometry/geonetz.h"
#include "geometry/kantenmass.h"
#include "geometry/kleinformen.h"
#include "geometry/region.h"
#include "geometry/rundung.h"
#include "geometry/stlnetz.h"
#include "model/geometrie.h"
#include "platform/uhr.h"

namespace korvex {

namespace {

// Corners above 0 are points of the edges, those below 0 the face's own nodes: -1 is the first.
struct Seitenmitte {
  int a, b;
  Vektor ort;
};
struct Netz {
  std::vector<Vektor> knoten;
  std::vector<Ecken> elemente;
  std::vector<Seitenmitte> mitten;  // where the surface bends away from the edges of its elements
  std::vector<std::pair<int, int>> neben_spitzen;
};
int eigener_knoten(Netz& netz, const Vektor& ort) {
  netz.knoten.push_back(ort);
  return -static_cast<int>(netz.knoten.size());
}

// Pairs of corners between which tetrahedra have an edge: a quadrilateral is two triangles for them. Edges between two
// elements come once, those of the body have their own curves.
template <class Funktion>
void kanten_besuchen(const Ecken& e, Funktion f) {
  for (int i = 0, n = eckenzahl(e); i < n; ++i)
    if (e[i] < e[(i + 1) % n]) f(i, (i + 1) % n);
  if (e[3]) f(0, 2);
}

Vektor auf_flaeche(const Grundflaeche& f, const Vektor& p) { return flaechenpunkt_bestimmen(f, flaechenort_bestimmen(f, p)); }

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

// What is left of an element whose corners have come together at a tip.
Ecken ohne_doppelte(const Ecken& e) {
  const Ecken einmal = ecke_ersetzt(e, e[0], e[0]);
  return einmal == e || !einmal[0] ? einmal : ohne_doppelte(einmal);
}

// Triangles around the first of the new nodes on the edges of an element, or around a tip that has its seam on both sides there.
void um_kantenmitte_teilen(const Ecken& e, const std::map<std::pair<int, int>, int>& mitten, const auto& knoten,
                           std::vector<Ecken>& ziel) {
  std::vector<int> umriss;
  std::size_t erste = 0;
  for (int i = 0, n = eckenzahl(e); i < n; ++i) {
    umriss.push_back(e[i]);
    const auto mitte = mitten.find(std::minmax({e[i], e[(i + 1) % n]}));
    if (mitte == mitten.end()) continue;
    if (!erste) erste = umriss.size();
    umriss.push_back(mitte->second);
  }
  if (!erste) return ziel.push_back(e);
  for (std::size_t i = 0, n = umriss.size(); i < n; ++i)
    if (knoten(umriss[(i + 1) % n]) == knoten(umriss[(i + n - 1) % n])) erste = i;
  std::ranges::rotate(umriss, umriss.begin() + static_cast<std::ptrdiff_t>(erste));
  for (std::size_t i = 2; i < umriss.size(); ++i) ziel.push_back({umriss[0], umriss[i - 1], umriss[i], 0});
}

// A coarse mesh may join two nodes on both ways around a thin bore or a tip. Nothing would be left between its sides: the second
// edge gets a node in its middle, and a quadrilateral the other diagonal. Only a node that the plane shows several times can end
// two such edges.
template <class Funktion>
void doppelte_kanten_teilen(std::vector<Ecken>& elemente, const std::vector<int>& knoten, Funktion mitte_anlegen) {
  std::vector<int> sortiert = knoten, wiederholte;
  std::ranges::sort(sortiert);
  for (std::size_t i = 1; i < sortiert.size(); ++i)
    if (sortiert[i] == sortiert[i - 1]) wiederholte.push_back(sortiert[i]);
  if (wiederholte.empty()) return;
  std::vector<char> mehrfach(knoten.size());
  for (std::size_t i = 1; i < knoten.size(); ++i) mehrfach[i] = std::ranges::binary_search(wiederholte, knoten[i]);
  std::map<std::pair<int, int>, int> kanten;  // with the number of their elements: one at the boundary
  for (const Ecken& e : elemente)
    for (int i = 0, n = eckenzahl(e); i < n; ++i)
      if (mehrfach[e[i]] || mehrfach[e[(i + 1) % n]]) ++kanten[std::minmax({e[i], e[(i + 1) % n]})];
  const auto knotenpaar = [&](int a, int b) { return std::pair(std::minmax({knoten[a], knoten[b]})); };
  std::set<std::pair<int, int>> vorhandene;
  for (const auto& [kante, anzahl] : kanten)
    if (anzahl == 1) vorhandene.insert(knotenpaar(kante.first, kante.second));
  std::map<std::pair<int, int>, int> mitten;
  for (const auto& [kante, anzahl] : kanten) {
    const auto [a, b] = kante;
    if (anzahl == 2 && knoten[a] != knoten[b] && !vorhandene.insert(knotenpaar(a, b)).second) mitten[kante] = mitte_anlegen(a, b);
  }
  if (!mitten.empty())
    for (const Ecken& e : std::exchange(elemente, {}))
      um_kantenmitte_teilen(
          e, mitten, [&](int k) { return knoten[k]; }, elemente);
  for (Ecken& e : elemente)
    if (e[3] && vorhandene.contains(knotenpaar(e[0], e[2]))) std::ranges::rotate(e, e.begin() + 1);
}

Netz region_uebernehmen(const std::vector<std::vector<Planrand>>& ringe, const Flaechenlage& lage, const Freiformflaeche& f,
                        int sinn) {
  Netz netz;
  std::unordered_map<int, int> schnittknoten;  // points of cuts belong to this face alone
  std::set<int> spitzen;                       // the plane shows them as a line
  for (const std::vector<Planrand>& ring : ringe) {
    std::vector<int> ecken;
    for (const Planrand& p : ring) {
      int nummer = p.punkt->nummer;
      if (nummer < 0 && !schnittknoten.contains(nummer)) schnittknoten[nummer] = eigener_knoten(netz, p.punkt->ort);
      if (nummer < 0) nummer = schnittknoten[nummer];
      if (unbestimmter_parameter(f.form, p.punkt->uv) >= 0) spitzen.insert(nummer);
      if (ecken.empty() || ecken.back() != nummer) ecken.push_back(nummer);
    }
    for (std::size_t i = 0, n = ecken.size(); i < n; ++i)
      if (spitzen.contains(ecken[i])) netz.neben_spitzen.push_back(std::minmax({ecken[(i + n - 1) % n], ecken[(i + 1) % n]}));
  }
  std::vector<int> knoten(geoknoten_anzahl() + 1);
  std::vector<Planpunkt> orte(knoten.size());
  for (int i = 1; i <= geoknoten_anzahl(); ++i) {
    float rs[2], xyz[3];
    geoknoten_lesen(i, &knoten[i], rs, xyz);
    orte[i] = {rs[0], rs[1]};
    if (knoten[i] < 0)
      knoten[i] = schnittknoten[knoten[i]];
    else if (!knoten[i])
      knoten[i] = eigener_knoten(netz, lage.zurueck(orte[i]));
  }
  std::vector<Ecken> elemente(geoelement_anzahl());
  for (int i = 1; i <= geoelement_anzahl(); ++i) {
    Ecken& e = elemente[i - 1];
    geoelement_lesen(i, &e[0], &e[1], &e[2], &e[3]);
    if (sinn < 0) std::reverse(e.begin(), e.begin() + eckenzahl(e));
  }
  doppelte_kanten_teilen(elemente, knoten, [&](int a, int b) {
    orte.push_back(0.5 * (orte[a] + orte[b]));
    knoten.push_back(eigener_knoten(netz, lage.zurueck(orte.back())));
    return static_cast<int>(knoten.size()) - 1;
  });
  for (const Ecken& ecken : elemente) {
    Ecken e;
    std::ranges::transform(ecken, e.begin(), [&](int k) { return knoten[k]; });
    if (f.form.typ != EBENE)
      kanten_besuchen(e, [&](int a, int b) {
        const Planpunkt &p = orte[ecken[a]], &q = orte[ecken[b]];
        const bool an_spitze = spitzen.contains(e[a]) || spitzen.contains(e[b]);
        netz.mitten.push_back(
            {e[a], e[b],
             an_spitze ? auf_flaeche(f.form, 0.5 * (lage.zurueck(p) + lage.zurueck(q))) : lage.zurueck(0.5 * (p + q))});
      });
    if (const Ecken rest = ohne_doppelte(e); rest[0]) netz.elemente.push_back(rest);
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
          kanten_besuchen(e, [&](int a, int b) {
            const Vektor sehne = netz.knoten[-e[a] - 1] + netz.knoten[-e[b] - 1] - 2. * f.achsen.ursprung;
            netz.mitten.push_back({e[a], e[b], f.achsen.ursprung + f.radius[0] * normiert(sehne)});
          });
        }
  return netz;
}

// Damaged numbers make edges that no mesh could follow, and faces that would fill the memory.
constexpr double laengster_umriss = 1e6, groesster_inhalt = 4e7;  // in elements

bool ist_endlos(const std::vector<Grundlinie>& linien, double groesse) {
  double umriss = 0;
  for (const Grundlinie& l : linien) umriss += linienlaenge(l, 100) / groesse;
  return !(umriss < laengster_umriss);
}

bool ist_vernetzbar(const std::vector<std::vector<Planrand>>& ringe) {
  double umriss = 0, inhalt = 0;
  for (const std::vector<Planrand>& ring : ringe)
    for (std::size_t i = 1; i < ring.size(); ++i) {
      umriss += laenge(ring[i].ort - ring[i - 1].ort);
      if (&ring == &ringe[0]) inhalt += doppelflaeche(ring[0].ort, ring[i - 1].ort, ring[i].ort) / 2;
    }
  return umriss < laengster_umriss && std::abs(inhalt) < groesster_inhalt;
}

std::set<int> feine_punkte(const Kantenteilung& teilung, const Kantenmass& mass, const std::vector<Grundlinie>& linien) {
  std::set<int> punkte;
  for (const Grundlinie& l : linien)
    if (ist_fein(mass, l)) {
      const std::vector<int>& kante = teilung.kanten.at(kantenschluessel(l));
      punkte.insert(kante.begin(), kante.end());
    }
  return punkte;
}

bool flaeche_vernetzen(Kantenteilung& teilung, const Kantenmass& mass, const Freiformflaeche& f, Netz& netz) {
  const double groesse = laenge_auf_flaeche(mass, f);
  if (ist_endlos(f.linien, groesse)) return false;
  std::vector<Randzug> ringe = ringe_bilden(teilung, f.linien);
  if (ringe.empty() && f.form.typ == KUGEL) return netz = ganze_kugel(f.form, f.sinn, groesse), true;
  // A loop around a tip tells where a face has its outside. When it isn't known, no face is what holes leave of a whole surface.
  const std::vector<Randzug> anfang = ringe;
  int sinn = 0;
  const auto abwickeln = [&](int versuch) {
    sinn = versuch, ringe = anfang;
    return ringe_abwickeln(f.form, sinn, ringe) && (f.sinn || ringe.size() <= anfang.size());
  };
  if (f.sinn ? !abwickeln(f.sinn) : !abwickeln(1) && !abwickeln(-1)) return false;
  const Flaechenlage lage = flaechenlage_bestimmen(f.form, sinn, ringe, groesse);
  schnitte_teilen(f.form, ringe, [&](const Flaechenort& a, const Flaechenort& b) {
    const Vektor p = flaechenpunkt_bestimmen(f.form, a), q = flaechenpunkt_bestimmen(f.form, b);
    const Planpunkt weg = lage.hin({0, q, b}) - lage.hin({0, p, a});
    return static_cast<int>(std::round(laenge(weg)));
  });
  std::vector<std::vector<Planrand>> rand;
  for (const Randzug& ring : ringe)
    if (std::vector<Planrand> r = ring_in_ebene(ring, lage); r.size() > 2) rand.push_back(std::move(r));
  if (rand.empty()) return f.form.typ == KUGEL && (netz = ganze_kugel(f.form, f.sinn, groesse), true);
  if (!ist_vernetzbar(rand)) return false;
  region_anlegen(rand);
  if (region_fuellen(feine_punkte(teilung, mass, f.linien)) != 0) return false;
  netz = region_uebernehmen(rand, lage, f, sinn);
  return true;
}

// Where two faces join the same two nodes, nothing would lie between them: at a sharp tip or corner, and in a pin of two halves
// that is as thin as its elements. On bent faces such an edge gets a node in its middle, or a quadrilateral the other diagonal.
// So does the only edge around a tip: it may cut off more than half a turn.
void gemeinsame_kanten_teilen(const std::vector<Freiformflaeche>& flaechen, const Kantenteilung& teilung,
                              std::vector<Netz>& netze) {
  using Knotenpaar = std::pair<int, int>;
  std::set<Knotenpaar> raender, verbindungen, gemeinsame;
  for (const auto& [kante, punkte] : teilung.kanten)
    for (std::size_t i = 1; i < punkte.size(); ++i) raender.insert(std::minmax({punkte[i - 1], punkte[i]}));
  for (const Netz& netz : netze) verbindungen.insert(netz.neben_spitzen.begin(), netz.neben_spitzen.end());
  for (const Netz& netz : netze)
    for (const Ecken& e : netz.elemente)
      kanten_besuchen(e, [&](int a, int b) {
        const Knotenpaar paar = std::minmax({e[a], e[b]});
        if (paar.first > 0 && !raender.contains(paar) && !verbindungen.insert(paar).second) gemeinsame.insert(paar);
      });
  for (std::size_t f = 0; f < netze.size() && !gemeinsame.empty(); ++f) {
    if (flaechen[f].form.typ == EBENE) continue;
    Netz& netz = netze[f];
    const int vorher = static_cast<int>(netz.knoten.size());
    std::map<Knotenpaar, int> mitten;
    for (const Ecken& e : netz.elemente)
      for (int i = 0, n = eckenzahl(e); i < n; ++i) {
        const Knotenpaar paar = std::minmax({e[i], e[(i + 1) % n]});
        if (!gemeinsame.contains(paar) || mitten.contains(paar)) continue;
        const auto mitte =
            std::ranges::find(netz.mitten, paar, [](const Seitenmitte& m) { return Knotenpaar(std::minmax(m.a, m.b)); });
        mitten[paar] = eigener_knoten(netz, mitte->ort);
      }
    const auto ort = [&](int k) { return k < 0 ? netz.knoten[-k - 1] : teilung.punkte[k]; };
    for (const Ecken& alt : std::exchange(netz.elemente, {})) um_kantenmitte_teilen(alt, mitten, std::identity(), netz.elemente);
    for (Ecken& e : netz.elemente) {
      const bool gedreht = e[3] && gemeinsame.contains(std::minmax({e[0], e[2]}));
      if (gedreht) std::ranges::rotate(e, e.begin() + 1);
      kanten_besuchen(e, [&](int a, int b) {
        if (std::min(e[a], e[b]) < -vorher || (gedreht && b - a == 2))
          netz.mitten.push_back({e[a], e[b], auf_flaeche(flaechen[f].form, 0.5 * (ort(e[a]) + ort(e[b])))});
      });
    }
  }
}

// The points halfway between those of the edges.
void kantenmitten_ablegen(const Kantenteilung& teilung, const Kantenmass& mass, const std::vector<Grundlinie>& linien,
                          std::map<Kantenteilung::Kante, bool>& erledigte, const auto& schreiben) {
  for (Grundlinie l : linien) {
    const Kantenteilung::Kante kante = kantenschluessel(l);
    if (l.typ == GERADE || std::exchange(erledigte[kante], true)) continue;
    l.rueckwaerts = false;
    const std::vector<int>& punkte = teilung.kanten.at(kante);
    std::vector<double> anteile = kante_aufteilen(mass, l, teilung.verfeinerungen.at(kante)), mitten;
    anteile.push_back(1);
    for (std::size_t i = 0; i < anteile.size(); ++i) mitten.push_back(((i ? anteile[i - 1] : 0) + anteile[i]) / 2);
    mitten = parameter_nach_laenge(l, mitten);
    for (std::size_t i = 1; i < punkte.size(); ++i) schreiben(punkte[i - 1], punkte[i], linienpunkt_bestimmen(l, mitten[i - 1]));
  }
}

// At a tip, or across a narrow fillet, a quadrilateral may bend so much along a diagonal that no shell element could bear it.
bool ist_geknickt(const Ecken& e) {
  constexpr double knick = 0.7;  // cosine between the triangles on both sides of a diagonal
  const auto normale = [&](int i) {
    const Vektor& p = stlknoten(e[i]);
    return normiert(kreuzprodukt(stlknoten(e[(i + 1) % 4]) - p, stlknoten(e[(i + 3) % 4]) - p));
  };
  return std::min(punktprodukt(normale(0), normale(2)), punktprodukt(normale(1), normale(3))) < knick;
}

void netze_ablegen(const std::vector<Freiformflaeche>& flaechen, const std::vector<Netz>& netze, const Kantenteilung& teilung,
                   const Kantenmass& mass, const Achsen& lage, double einheit) {
  const auto ort = [&](const Vektor& p) { return 1 / einheit * in_lage(lage, p); };
  std::vector<int> randknoten(teilung.punkte.size());
  for (std::size_t f = 0; f < netze.size(); ++f) {
    std::vector<int> eigene;
    for (const Vektor& p : netze[f].knoten) eigene.push_back(stlknoten_schreiben(ort(p)));
    const auto knoten = [&](int k) {
      if (k > 0 && !randknoten[k]) randknoten[k] = stlknoten_schreiben(ort(teilung.punkte[k]));
      return k < 0 ? eigene[-k - 1] : randknoten[k];
    };
    for (const Ecken& e : netze[f].elemente) {
      const Ecken ecken = {knoten(e[0]), knoten(e[1]), knoten(e[2]), e[3] ? knoten(e[3]) : 0};
      const bool geknickt = ecken[3] && ist_geknickt(ecken);
      stlelement_schreiben(geknickt ? Ecken{ecken[0], ecken[1], ecken[2], 0} : ecken, flaechen[f].gruppe);
      if (geknickt) stlelement_schreiben({ecken[0], ecken[2], ecken[3], 0}, flaechen[f].gruppe);
    }
    for (const Seitenmitte& m : netze[f].mitten) stlkantenmitte_schreiben(knoten(m.a), knoten(m.b), ort(m.ort));
  }
  std::map<Kantenteilung::Kante, bool> erledigte;
  for (std::size_t f = 0; f < netze.size(); ++f)
    if (!netze[f].elemente.empty())
      kantenmitten_ablegen(teilung, mass, flaechen[f].linien, erledigte, [&](int a, int b, const Vektor& p) {
        if (randknoten[a] && randknoten[b]) stlkantenmitte_schreiben(randknoten[a], randknoten[b], ort(p));
      });
}

// The triangles of a record tell which side of the surface is outside.
Freiformflaeche flaeche_aus_satz(int geometrie) {
  const int* satz = geometrie_lesen(geometrie);
  Freiformflaeche f = {grundflaeche_im_satz(satz), grundlinien_im_satz(satz), 1, satz[2]};
  Flaechenort von = {HUGE_VAL, HUGE_VAL}, bis = {-HUGE_VAL, -HUGE_VAL};
  double in_ebene = 0;
  for (int d = 1; d <= geometriedreieck_anzahl(geometrie); ++d) {
    Planpunkt uv[3];
    Vektor ort[3];
    for (int i = 0; i < 3; ++i) {
      const float* punkt = geometriepunkt(geometrie, geometriedreieck(geometrie, d)[i + 1]);
      uv[i] = {punkt[3], punkt[4]}, ort[i] = vektor(punkt);
      for (int c = 0; c < 2; ++c)
        von[c] = std::min<double>(von[c], punkt[3 + c]), bis[c] = std::max<double>(bis[c], punkt[3 + c]);
    }
    in_ebene += doppelflaeche(uv[0], uv[1], uv[2]);
    f.inhalt += laenge(kreuzprodukt(ort[1] - ort[0], ort[2] - ort[0])) / 2;
  }
  if (in_ebene < 0) f.sinn = -1;
  if (f.inhalt > 0) f.hohlradius = hohlradius_bestimmen(f.form, f.sinn, von, bis);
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

std::vector<int> freiformflaechen_vernetzen(const std::vector<Freiformflaeche>& alle, double groesse, const Achsen& lage,
                                            const Vernetzungsart& art) {
  const std::vector<Freiformflaeche> flaechen = ohne_kleinformen(alle, groesse);
  std::vector<const std::vector<Grundlinie>*> linien;
  for (const Freiformflaeche& f : flaechen) linien.push_back(&f.linien);
  const Kantenmass mass = kantenmass_bestimmen(flaechen, groesse, art);
  Kantenteilung teilung;
  teilung.teiler = [&](const Grundlinie& linie, int verfeinerungen) {
    return parameter_nach_laenge(linie, kante_aufteilen(mass, linie, verfeinerungen));
  };
  std::vector<Netz> netze(flaechen.size());
  geofelder_definieren(1);
  const double ende = uhr_sekunden() + art.sekunden;
  std::vector<int> gescheiterte = flaechen_bearbeiten(
      teilung, linien, [&](int i) { return uhr_sekunden() < ende && flaeche_vernetzen(teilung, mass, flaechen[i], netze[i]); });
  geofelder_definieren(0);
  for (int& f : gescheiterte) netze[f] = {}, f = flaechen[f].form.nummer;
  gemeinsame_kanten_teilen(flaechen, teilung, netze);
  netze_ablegen(flaechen, netze, teilung, mass, lage, art.einheit > 0 ? art.einheit : groesse);
  return gescheiterte;
}

}  // namespace korvex
