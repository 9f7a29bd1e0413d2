#include "geometry/stlvernetzung.h"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <unordered_map>
#include <utility>

#include "geometry/geonetz.h"
#include "geometry/region.h"
#include "geometry/stlnetz.h"
#include "mesh/flaechensuche.h"
#include "model/topologie.h"

namespace korvex {

namespace {

// New nodes on the long edges between faces, from the lower node to the higher one.
struct Teilung {
  int erster, anzahl;
};
using Kantenteilungen = std::unordered_map<std::uint64_t, Teilung>;

int teile(double laenge) {
  constexpr double zu_lang = 1.5;
  return laenge > zu_lang ? static_cast<int>(laenge + 0.5) : 1;
}

// Appends a and what divides the way from there to b.
void zug_anfuegen(const Teilung& teilung, int a, int b, std::vector<int>& zug) {
  zug.push_back(a);
  for (int i = 0; i < teilung.anzahl; ++i) zug.push_back(teilung.erster + (a < b ? i : teilung.anzahl - 1 - i));
}

const Teilung& kante_teilen(Kantenteilungen& teilungen, int a, int b) {
  const auto [ort, neu] = teilungen.try_emplace(kantenschluessel(a, b));
  Teilung& teilung = ort->second;
  if (neu) {
    const int unten = std::min(a, b), oben = std::max(a, b);
    const Vektor p = stlknoten(unten), strecke = stlknoten(oben) - p;
    const int n = teile(laenge(strecke));
    teilung = {stlknoten_anzahl() + 1, n - 1};
    for (int i = 1; i < n; ++i) stlknoten_schreiben(p + static_cast<double>(i) / n * strecke);
  }
  return teilung;
}

bool gehoert_dazu(int element, int gruppe) { return element && stlelement(element).gruppe == gruppe; }

// The edge of an element that starts at a node, -1 when there is none.
int kante_ab(int element, int knoten) {
  const Ecken& e = stlelement(element).ecken;
  const auto ort = std::find(e.begin(), e.begin() + 3, knoten);
  return ort == e.begin() + 3 ? -1 : static_cast<int>(ort - e.begin());
}

struct Randkante {
  int element, kante;
};

// The next edge around the face, on the left of which it lies: through the elements at the node where this one ends.
//
//        \  |  /
//     ----- o ...>      Several parts of a face may touch at a node. Each goes on within its own elements.
//      ->
Randkante naechste_randkante(Randkante r) {
  const int gruppe = stlelement(r.element).gruppe, knoten = stlelement(r.element).ecken[(r.kante + 1) % 3];
  r.kante = (r.kante + 1) % 3;
  for (int schritte = 0; gehoert_dazu(stlelement(r.element).nachbarn[r.kante], gruppe); ++schritte) {
    r.element = stlelement(r.element).nachbarn[r.kante];
    r.kante = kante_ab(r.element, knoten);
    if (r.kante < 0 || schritte > stlelement_anzahl()) return {0, 0};
  }
  return r;
}

// Empty when a loop doesn't close.
std::vector<std::vector<int>> schleifen_verfolgen(const std::vector<int>& elemente, Kantenteilungen& teilungen) {
  std::vector<std::vector<int>> schleifen;
  std::unordered_map<int, int> verfolgte;  // bits of the edges of each element
  for (const int element : elemente)
    for (int k = 0; k < 3; ++k) {
      const Randkante erste = {element, k};
      if (gehoert_dazu(stlelement(element).nachbarn[k], stlelement(element).gruppe) || verfolgte[element] >> k & 1) continue;
      std::vector<int> schleife;
      for (Randkante r = erste; !(verfolgte[r.element] >> r.kante & 1);) {
        verfolgte[r.element] |= 1 << r.kante;
        const Ecken& e = stlelement(r.element).ecken;
        const int a = e[r.kante], b = e[(r.kante + 1) % 3];
        zug_anfuegen(kante_teilen(teilungen, a, b), a, b, schleife);
        r = naechste_randkante(r);
        if (!r.element) return {};
      }
      schleifen.push_back(std::move(schleife));
    }
  return schleifen;
}

struct Ebene {
  Vektor ursprung, achse1, achse2;
  void ablegen_in(const Vektor& p, float* rs) const {
    rs[0] = static_cast<float>(punktprodukt(p - ursprung, achse1));
    rs[1] = static_cast<float>(punktprodukt(p - ursprung, achse2));
  }
};

Ebene mittlere_ebene(const std::vector<int>& elemente, const std::vector<int>& schleife) {
  Vektor n = {0, 0, 0};
  for (const int e : elemente) n = n + stlnormale(e);
  n = normiert(n);
  const Vektor p = stlknoten(schleife[0]), rand = stlknoten(schleife[1]) - p, a = rand - punktprodukt(rand, n) * n;
  const Vektor achse = normiert(a);
  return {p, achse, kreuzprodukt(n, achse)};
}

// Nodes of the loops in the plane; a node that several loops or parts of a loop run through is there once.
void region_anlegen(const std::vector<std::vector<int>>& schleifen, const Ebene& ebene) {
  geofelder_auf_null_setzen();
  std::unordered_map<int, int> geoknoten;
  for (const std::vector<int>& schleife : schleifen) {
    const int vor = geofront_anzahl(), n = static_cast<int>(schleife.size());
    for (const int k : schleife) {
      const auto [ort, neu] = geoknoten.try_emplace(k, geoknoten_anzahl() + 1);
      if (!neu) continue;
      float rs[2], xyz[3] = {};
      ebene.ablegen_in(stlknoten(k), rs);
      geoknoten_schreiben(k, rs, xyz);
    }
    for (int i = 0; i < n; ++i)
      geofront_schreiben(geoknoten[schleife[i]], geoknoten[schleife[(i + 1) % n]], vor + 1 + (i + n - 1) % n,
                         vor + 1 + (i + 1) % n);
  }
}

// The facets of a face, laid into the plane: from there new nodes go back to the place that they have on them.
struct Facettenlage {
  Flaechensuche suche;
  const std::vector<int>& elemente;

  Facettenlage(const std::vector<int>& elemente, const Ebene& ebene) : elemente(elemente) {
    for (const int i : elemente) {
      float x[4] = {}, y[4] = {}, z[4] = {};
      for (int k = 0; k < 3; ++k) {
        float rs[2];
        ebene.ablegen_in(stlknoten(stlelement(i).ecken[k]), rs);
        x[k + 1] = rs[0], y[k + 1] = rs[1];
      }
      flaeche_anfuegen(suche, 3, x, y, z);
    }
    flaechensuche_aufbauen(suche);
  }
  Vektor ort(const float* rs) const {
    const float p[] = {rs[0], rs[1], 0};
    Flaechentreffer treffer = naechste_flaeche(suche, p);
    if (!treffer.flaeche) return stlknoten(stlelement(elemente[0]).ecken[0]);
    mpcwerte_begrenzen(3, treffer.lokal);
    const Ecken& e = stlelement(elemente[treffer.flaeche - 1]).ecken;
    const Vektor a = stlknoten(e[0]);
    return a + treffer.lokal[0] * (stlknoten(e[1]) - a) + treffer.lokal[1] * (stlknoten(e[2]) - a);
  }
};

void region_uebernehmen(int gruppe, const std::vector<int>& elemente, const Ebene& ebene) {
  const Facettenlage lage(elemente, ebene);
  std::vector<int> knoten(geoknoten_anzahl() + 1);
  for (int i = 1; i <= geoknoten_anzahl(); ++i) {
    float rs[2], xyz[3];
    geoknoten_lesen(i, &knoten[i], rs, xyz);
    if (!knoten[i]) knoten[i] = stlknoten_schreiben(lage.ort(rs));
  }
  for (int i = 1; i <= geoelement_anzahl(); ++i) {
    Ecken e;
    geoelement_lesen(i, &e[0], &e[1], &e[2], &e[3]);
    stlelement_schreiben({knoten[e[0]], knoten[e[1]], knoten[e[2]], knoten[e[3]]}, gruppe);
  }
}

bool flaeche_vernetzen(const std::vector<int>& elemente, const std::vector<std::vector<int>>& schleifen) {
  if (schleifen.empty()) return false;
  const Ebene ebene = mittlere_ebene(elemente, schleifen[0]);
  if (!(laenge(ebene.achse2) > 0)) return false;  // facets that face no way
  region_anlegen(schleifen, ebene);
  if (region_fuellen() != 0) return false;
  region_uebernehmen(stlelement(elemente[0]).gruppe, elemente, ebene);
  return true;
}

// A facet in triangles that use the nodes which its edges have got from other faces.
//
//       c
//     / | \      A node o on a-b: the triangles a-o-c and o-b-c, which may have nodes on their other edges.
//   a---o---b
void facette_zerlegen(const Kantenteilungen& teilungen, const Ecken& ecken, int gruppe) {
  for (int k = 0; k < 3; ++k) {
    const int a = ecken[k], b = ecken[(k + 1) % 3], c = ecken[(k + 2) % 3];
    const auto teilung = teilungen.find(kantenschluessel(a, b));
    if (teilung == teilungen.end() || !teilung->second.anzahl) continue;
    std::vector<int> zug;
    zug_anfuegen(teilung->second, a, b, zug);
    zug.push_back(b);
    for (std::size_t i = 1; i < zug.size(); ++i) facette_zerlegen(teilungen, {zug[i - 1], zug[i], c, 0}, gruppe);
    return;
  }
  stlelement_schreiben(ecken, gruppe);
}

}  // namespace

void viewer_stldatei_grosse_elementekanten_zerlegen() {
  const int alte = stlelement_anzahl();
  Kantenteilungen teilungen;
  for (int i = 1; i <= alte; ++i)
    for (int k = 0; k < 3; ++k) {
      const Stlelement& e = stlelement(i);
      if (!gehoert_dazu(e.nachbarn[k], e.gruppe)) kante_teilen(teilungen, e.ecken[k], e.ecken[(k + 1) % 3]);
    }
  for (int i = 1; i <= alte; ++i) facette_zerlegen(teilungen, Ecken(stlelement(i).ecken), stlelement(i).gruppe);
  stlelemente_bis_loeschen(alte);
}

int viewer_stldatei_flaechen_vernetzen() {
  const int alte = stlelement_anzahl();
  std::vector<std::vector<int>> flaechen(groesste_stlgruppe() + 1);
  for (int i = 1; i <= alte; ++i) flaechen[stlelement(i).gruppe].push_back(i);
  Kantenteilungen teilungen;
  std::vector<int> zerlegen;
  int mit_facetten = 0;
  geofelder_definieren(1);
  for (const std::vector<int>& elemente : flaechen) {
    if (elemente.empty() || flaeche_vernetzen(elemente, schleifen_verfolgen(elemente, teilungen))) continue;
    ++mit_facetten;
    zerlegen.insert(zerlegen.end(), elemente.begin(), elemente.end());
  }
  geofelder_definieren(0);
  for (const int e : zerlegen) facette_zerlegen(teilungen, Ecken(stlelement(e).ecken), stlelement(e).gruppe);
  stlelemente_bis_loeschen(alte);
  stlknoten_aufraeumen();
  return mit_facetten;
}

}  // namespace korvex
