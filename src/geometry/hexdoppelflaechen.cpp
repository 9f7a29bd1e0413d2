#include "geometry/hexdoppelflaechen.h"

#include <algorithm>
#include <cstdio>

namespace korvex {

namespace {

int gemeinsame_ecken(const Ecken& a, const Ecken& b) {
  return static_cast<int>(std::count_if(a.begin(), a.begin() + eckenzahl(a),
                                        [&](int ecke) { return std::find(b.begin(), b.end(), ecke) != b.end(); }));
}

// Two faces become neighbours across the edge that runs from one corner to the other in the first of them.
void verbinden(Hexfront& front, int a, int b, int von, int nach) {
  viewer_hexaeder_flaechenwinkel(front, a, frontkante(front.flaechen[a].ecken, von, nach), b,
                                 frontkante(front.flaechen[b].ecken, nach, von));
}

int nachbar_an(const Hexfront& front, int flaeche, int von, int nach) {
  const Frontflaeche& f = front.flaechen[flaeche];
  return f.nachbarn[frontkante(f.ecken, von, nach)];
}

bool sind_zwillinge(const Ecken& a, const Ecken& b) {
  const int n = eckenzahl(a);
  for (int k = 0; k < n; ++k)
    if (frontkante(b, a[(k + 1) % n], a[k]) < 0) return false;
  return n == eckenzahl(b);
}

// What lies around them closes over them.
void zwillinge_loeschen(Hexfront& front, int a, int b) {
  const Ecken ecken = front.flaechen[a].ecken;
  for (int k = 0, n = eckenzahl(ecken); k < n; ++k) {
    const int von = ecken[k], nach = ecken[(k + 1) % n];
    const int aussen_a = nachbar_an(front, a, von, nach), aussen_b = nachbar_an(front, b, nach, von);
    if (aussen_a != b) verbinden(front, aussen_a, aussen_b, nach, von);
  }
  frontflaeche_loeschen(front, a);
  frontflaeche_loeschen(front, b);
}

// The cell with this side, and which side it is there.
struct Zellplatz {
  int zelle = -1, seite = 0;
};
Zellplatz zelle_suchen(const Hexnetz& netz, const Ecken& flaeche) {
  for (int z = 0; z < static_cast<int>(netz.zellen.size()); ++z) {
    const Elementgestalt& gestalt = elementgestalt(zellentypen[eckenzahl(netz.zellen[z])]);
    for (int s = 0; s < gestalt.seiten; ++s) {
      const auto gehoert_dazu = [&](int ecke) { return std::ranges::find(flaeche, netz.zellen[z][ecke - 1]) != flaeche.end(); };
      const auto& [anzahl, ecken] = gestalt.seite[s];
      if (anzahl == 4 && std::all_of(ecken, ecken + anzahl, gehoert_dazu)) return {z, s};
    }
  }
  return {};
}

// The cell becomes pyramids and tetrahedra around a node inside it; a pyramid has such a node. The side that the face lies on
// is cut between the corners beside `ecke`.
void viewer_hexaeder_doppelflaechen_elemente_anpassen(Hexnetz& netz, const Zellplatz& platz, int ecke) {
  const Zelle alt = netz.zellen[platz.zelle];
  const int n = eckenzahl(alt);
  const Elementgestalt& gestalt = elementgestalt(zellentypen[n]);
  int innen = alt[4];
  if (n != 5) {
    Vektor summe{};
    for (int i = 0; i < n; ++i) summe = summe + netz.knoten[alt[i]];
    netz.knoten.push_back(1. / n * summe);
    innen = static_cast<int>(netz.knoten.size()) - 1;
  }
  std::vector<Zelle> neue;
  for (int s = 0; s < gestalt.seiten; ++s) {
    Ecken e{};
    for (int i = 0; i < gestalt.seite[s].anzahl; ++i) e[i] = alt[gestalt.seite[s].ecken[i] - 1];
    if (std::ranges::find(e, innen) != e.end()) continue;
    if (s == platz.seite) {
      e = gedreht(e, ecke);
      neue.push_back({e[0], e[1], e[3], innen});
      neue.push_back({e[1], e[2], e[3], innen});
    } else {
      neue.push_back(e[3] ? Zelle{e[0], e[1], e[2], e[3], innen} : Zelle{e[0], e[1], e[2], innen});
    }
  }
  netz.zellen[platz.zelle] = neue[0];
  netz.zellen.insert(netz.zellen.end(), neue.begin() + 1, neue.end());
}

// Cuts a quadrilateral between the corners beside `ecke`, and returns the part without it.
int frontflaeche_teilen(Hexfront& front, int flaeche, int ecke) {
  const Ecken e = gedreht(front.flaechen[flaeche].ecken, ecke);
  const int rest = frontflaeche_schreiben(front, {e[0], e[1], e[3], 0}),
            teil = frontflaeche_schreiben(front, {e[1], e[2], e[3], 0});
  for (int k = 0; k < 4; ++k) {
    const int von = e[k], nach = e[(k + 1) % 4];
    verbinden(front, k == 0 || k == 3 ? rest : teil, nachbar_an(front, flaeche, von, nach), von, nach);
  }
  verbinden(front, rest, teil, e[1], e[3]);
  frontflaeche_loeschen(front, flaeche);
  return teil;
}

// The corner that the other face doesn't have.
int eigene_ecke(const Ecken& a, const Ecken& b) {
  int eigene = 0;
  for (const int ecke : a)
    if (std::ranges::find(b, ecke) == b.end()) eigene = ecke;
  return eigene;
}

// False where no cell stands behind one of them: the surface of the body is never cut.
bool gefaltete_teilen(Hexfront& front, int a, int b) {
  const Ecken ecken_a = front.flaechen[a].ecken, ecken_b = front.flaechen[b].ecken;
  const Zellplatz platz_a = zelle_suchen(front.netz, ecken_a), platz_b = zelle_suchen(front.netz, ecken_b);
  if (platz_a.zelle < 0 || platz_b.zelle < 0 || platz_a.zelle == platz_b.zelle) return false;
  const int eigene_a = eigene_ecke(ecken_a, ecken_b), eigene_b = eigene_ecke(ecken_b, ecken_a);
  viewer_hexaeder_doppelflaechen_elemente_anpassen(front.netz, platz_a, eigene_a);
  viewer_hexaeder_doppelflaechen_elemente_anpassen(front.netz, platz_b, eigene_b);
  const int teil_a = frontflaeche_teilen(front, a, eigene_a);
  zwillinge_loeschen(front, teil_a, frontflaeche_teilen(front, b, eigene_b));
  return true;
}

bool doppelflaeche_beseitigen(Hexfront& front, int flaeche) {
  const Ecken ecken = front.flaechen[flaeche].ecken, nachbarn = front.flaechen[flaeche].nachbarn;
  for (const int nachbar : nachbarn) {
    if (!nachbar || eckenzahl(front.flaechen[nachbar].ecken) != eckenzahl(ecken)) continue;
    const Ecken& andere = front.flaechen[nachbar].ecken;
    if (sind_zwillinge(ecken, andere)) return zwillinge_loeschen(front, flaeche, nachbar), true;
    if (ecken[3] && gemeinsame_ecken(ecken, andere) == 3 && gefaltete_teilen(front, flaeche, nachbar)) return true;
  }
  return false;
}

}  // namespace

int viewer_hexaeder_doppelflaechen(Hexfront& front) {
  int alle = 0;
  for (int anzahl = 1; anzahl; alle += anzahl) {
    anzahl = 0;
    for (int f = 1; f < static_cast<int>(front.flaechen.size()); ++f)
      anzahl += !front.flaechen[f].weg && doppelflaeche_beseitigen(front, f);
    std::printf(" ANZAHL DER DOPPELFLAECHEN: %i\n", anzahl);
  }
  return alle;
}

}  // namespace korvex
