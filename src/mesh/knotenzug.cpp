#include "mesh/knotenzug.h"

#include <cmath>
#include <limits>
#include <queue>
#include <set>
#include <unordered_set>

#include "mesh/elementauswahl.h"
#include "mesh/knotenauswahl.h"
#include "mesh/oberflaechen.h"
#include "model/einstellungen.h"
#include "model/element.h"
#include "model/knoten.h"
#include "model/vektor.h"

namespace korvex {

namespace {

// ---- the shortest way along the edges of faces

// The corner that leads around a face from one end of its diagonal to the other, 0 when the nodes are no such ends.
int ecke_an_der_diagonale(const Knotenflaechen& tabelle, int knoten1, int knoten2) {
  for (const int f : tabelle.am_knoten(knoten1)) {
    const std::span<const int> ecken = oberflaechenecken(oberflaechen_lesen(f));
    for (std::size_t i = 0; i + 2 < ecken.size() && ecken.size() == 4; ++i)
      if (std::minmax(ecken[i], ecken[i + 2]) == std::minmax(knoten1, knoten2)) return ecken[i + 1];
  }
  return 0;
}

// The nodes behind `start` up to `ziel`; none when no face leads there.
std::vector<int> weg_bestimmen(int start, int ziel) {
  using Ziel = std::pair<double, int>;  // length of the way, node
  const Knotenflaechen tabelle = knotenflaechen_bestimmen();
  std::vector<double> laenge(knoten_anzahl() + 1, std::numeric_limits<double>::infinity());
  std::vector<int> vorgaenger(knoten_anzahl() + 1), weg;
  std::priority_queue<Ziel, std::vector<Ziel>, std::greater<>> offen;
  laenge[start] = 0;
  for (offen.push({0, start}); !offen.empty() && offen.top().second != ziel;) {
    const auto [bisher, knoten] = offen.top();
    offen.pop();
    if (bisher > laenge[knoten]) continue;
    for (const int f : tabelle.am_knoten(knoten)) {
      const std::span<const int> ecken = oberflaechenecken(oberflaechen_lesen(f));
      for (std::size_t i = 0; i < ecken.size(); ++i) {
        const bool diagonal = ecken.size() == 4 && ecken[(i + 2) % 4] == knoten;
        if (diagonal && !Diagonalknoten_am_Knotenzug()) continue;
        const double neu = bisher + knotenabstand(knoten, ecken[i]);
        if (neu >= laenge[ecken[i]]) continue;
        laenge[ecken[i]] = neu;
        vorgaenger[ecken[i]] = knoten;
        offen.push({neu, ecken[i]});
      }
    }
  }
  for (int k = ziel; vorgaenger[k]; k = vorgaenger[k]) {
    weg.push_back(k);
    const int ecke = Diagonalknoten_am_Knotenzug() ? ecke_an_der_diagonale(tabelle, k, vorgaenger[k]) : 0;
    if (ecke) weg.push_back(ecke);
  }
  std::ranges::reverse(weg);
  return weg;
}

// ---- the chain in the journal

void segment_schreiben(const std::vector<int>& knoten) {
  prepost_eintrag(KNOTENZUG, 0);
  for (const int k : knoten) prepost_eintrag(0, k);
}

std::span<const int> segment_lesen(int eintrag) { return zaehlinhalt(prepost_lesen(eintrag) + 1); }

bool zug_endet_das_journal() { return prepost_anzahl() && prepostkey(prepost_anzahl()) == KNOTENZUG; }

void zug_loeschen() {
  while (zug_endet_das_journal()) letzter_preposteintrag_loeschen();
}

struct Knotenkette {
  std::vector<int> knoten;
  std::vector<int> segmentenden;  // last node of each segment
  std::size_t letztes = 0;        // where the last segment begins
};

Knotenkette kette_lesen() {
  Knotenkette kette;
  for (int i = 1; i <= prepost_anzahl(); ++i) {
    if (prepostkey(i) != KNOTENZUG || segment_lesen(i).empty()) continue;
    const std::span<const int> segment = segment_lesen(i);
    kette.letztes = kette.knoten.size();
    kette.knoten.insert(kette.knoten.end(), segment.begin(), segment.end());
    kette.segmentenden.push_back(segment.back());
  }
  return kette;
}

// ---- loops

// How many nodes at the end of the chain are those of its beginning, backwards. One closes the loop; more have run back
// along the chain first, and the loop proper lies between them:
//
//   s a b c ... d b a s     3: the loop is b c ... d b
std::size_t gemeinsame_enden(const Knotenkette& kette) {
  const std::vector<int>& k = kette.knoten;
  const std::size_t grenze = std::min(kette.letztes, k.size() - kette.letztes);
  std::size_t n = 0;
  while (n < grenze && k[n] == k[k.size() - 1 - n]) ++n;
  return n;
}

// The last segment may begin by going back over one or two nodes, and end at the beginning of the chain. Any other node
// that the chain already holds is a crossing.
bool segment_kreuzt(const Knotenkette& kette) {
  const std::vector<int>& k = kette.knoten;
  const std::size_t anfang = kette.letztes, ende = k.size() - gemeinsame_enden(kette);
  std::unordered_set<int> benutzt(k.begin(), k.begin() + static_cast<std::ptrdiff_t>(anfang));
  for (std::size_t i = anfang; i < ende; ++i) {
    const std::size_t schritte = i - anfang + 1;
    const bool geht_zurueck = schritte <= 2 && schritte < anfang && k[i] == k[anfang - 1 - schritte];
    if (!benutzt.insert(k[i]).second && !geht_zurueck) return true;
  }
  return false;
}

using Kante = std::pair<int, int>;  // two nodes, the smaller one first

// Edges that the chain walks there and back are none of the loop.
std::set<Kante> schleifenkanten(const std::vector<int>& schleife) {
  std::set<Kante> kanten;
  for (std::size_t i = 1; i < schleife.size(); ++i) {
    const auto [kante, neu] = kanten.insert(std::minmax(schleife[i - 1], schleife[i]));
    if (!neu) kanten.erase(kante);
  }
  return kanten;
}

struct Gebiet {
  std::vector<int> flaechen;
  std::vector<Kante> rand;  // where the loop has stopped it
};

// Spreads from a face up to the loop, across edges behind which exactly one face goes on without a sharp bend.
Gebiet gebiet_fuellen(const Knotenflaechen& tabelle, const std::set<Kante>& schleife, std::vector<bool>& besucht, int keim) {
  Gebiet gebiet = {{keim}, {}};
  besucht[keim] = true;
  for (std::size_t i = 0; i < gebiet.flaechen.size(); ++i) {
    const int flaeche = gebiet.flaechen[i];
    const std::span<const int> ecken = oberflaechenecken(oberflaechen_lesen(flaeche));
    float n[3];
    oberflaechennormale(oberflaechen_lesen(flaeche), n);
    for (std::size_t k = 0; k < ecken.size(); ++k) {
      const Kante kante = std::minmax(ecken[k], ecken[(k + 1) % ecken.size()]);
      if (schleife.contains(kante)) {
        gebiet.rand.push_back(kante);
        continue;
      }
      int nachbarn = 0, nachbar = 0;
      gemeinsame_besuchen(tabelle, kante.first, kante.second, [&](int andere) {
        float m[3];
        oberflaechennormale(oberflaechen_lesen(andere), m);
        const bool glatt = std::abs(n[0] * m[0] + n[1] * m[1] + n[2] * m[2]) >= Knotenschleifenwinkel_lesen();
        if (andere != flaeche && glatt) ++nachbarn, nachbar = andere;
      });
      if (nachbarn != 1 || besucht[nachbar]) continue;
      besucht[nachbar] = true;
      gebiet.flaechen.push_back(nachbar);
    }
  }
  return gebiet;
}

// The smaller it is, the closer a region lies to the picked nodes: that is the inside of the loop.
double abstandssumme(const std::vector<int>& gebiet, const std::vector<int>& knoten) {
  double summe = 0;
  for (const int f : gebiet) {
    const std::span<const int> ecken = oberflaechenecken(oberflaechen_lesen(f));
    Vektor mitte = {0, 0, 0};
    for (const int k : ecken) mitte = mitte + 1. / static_cast<double>(ecken.size()) * knotenort(k);
    for (const int k : knoten) summe += laenge(mitte - knotenort(k));
  }
  return summe;
}

// Both sides of an edge: the region has run around the end of the loop.
bool umlaeuft_die_schleife(Gebiet& gebiet) {
  std::ranges::sort(gebiet.rand);
  return std::ranges::adjacent_find(gebiet.rand) != gebiet.rand.end();
}

// Of the regions around the loop the one that lies at most of its edges. On a flat sheet these are the inside and the outside.
Gebiet inneres_bestimmen(const std::set<Kante>& schleife, const std::vector<int>& segmentenden) {
  const Knotenflaechen tabelle = knotenflaechen_bestimmen();
  std::vector<bool> besucht(oberflaechen_anzahl() + 1);
  Gebiet inneres;
  double abstand = 0;
  for (const Kante& kante : schleife)
    gemeinsame_besuchen(tabelle, kante.first, kante.second, [&](int keim) {
      if (besucht[keim]) return;
      Gebiet gebiet = gebiet_fuellen(tabelle, schleife, besucht, keim);
      if (umlaeuft_die_schleife(gebiet) || gebiet.rand.size() < inneres.rand.size()) return;
      const double summe = abstandssumme(gebiet.flaechen, segmentenden);
      if (gebiet.rand.size() == inneres.rand.size() && summe >= abstand) return;
      inneres = std::move(gebiet);
      abstand = summe;
    });
  return inneres;
}

int flaechenknoten_waehlen(const int* flaeche) {
  int neue = 0;
  for (const int k : oberflaechenecken(flaeche)) neue += knoten_neu_markieren(k);
  return neue;
}

}  // namespace

void knotenzug_bestimmen(int modus, int zwischen, int knoten) {
  marken_loeschen(speicher[KNOTEN]);
  const Knotenkette kette = kette_lesen();
  if (modus == 1 && zug_endet_das_journal()) letzter_preposteintrag_loeschen();
  if (kette.knoten.empty()) return segment_schreiben({knoten});
  const int ende = kette.knoten.back();
  const std::vector<int> weg = weg_bestimmen(ende, knoten);
  if (weg.empty()) return;
  if (modus == 1) {
    knoten_markieren(ende, GEWAEHLT);
    for (const int k : weg) knoten_markieren(k, GEWAEHLT);
  } else {
    segment_schreiben(weg);
  }
  if (zwischen) knotenzug_knotenschleife_zwsichenknoten_beruecksichtigen();
}

int knoten_ueber_knotenzug_markieren(int knoten) {
  knotenzug_bestimmen(1, 1, knoten);
  int markierte = 0;
  for (int k = 1; k <= knoten_anzahl(); ++k) markierte += knoten_markieren(k, 0) != 0;
  return markierte;
}

int tolvare_knoten_ueber_knotenzug_markieren(int aktion, int zwischen, int knoten) {
  if (aktion == 1) {
    knotenzug_bestimmen(2, 0, knoten);
    return 0;
  }
  int anzahl = 0;
  for (; zug_endet_das_journal(); letzter_preposteintrag_loeschen())
    for (const int k : segment_lesen(prepost_anzahl())) {
      knoten_neu_markieren(k);
      ++anzahl;
    }
  if (zwischen) knotenzug_knotenschleife_zwsichenknoten_beruecksichtigen();
  return anzahl;
}

int knotenzug_knotenschleife_zwsichenknoten_beruecksichtigen() {
  for (int i = 1; i <= oberflaechen_anzahl(); ++i) {
    const int* flaeche = oberflaechen_lesen(i);
    const std::span<const int> ecken = oberflaechenecken(flaeche);
    for (std::size_t k = 0; k < ecken.size(); ++k) {
      const int a = ecken[k], b = ecken[(k + 1) % ecken.size()];
      if (knoten_markieren(a, 0) && knoten_markieren(b, 0))
        knoten_neu_markieren(polynom_zwischenknoten_bestimmen(flaeche[0], a, b));
    }
  }
  return oberflaechen_anzahl();
}

int knotenschleife_auswerten(int auswahl) {
  marken_loeschen(speicher[KNOTEN]);
  const Knotenkette kette = kette_lesen();
  if (kette.knoten.size() < 2) return 0;
  if (zug_endet_das_journal() && segment_kreuzt(kette)) {
    letzter_preposteintrag_loeschen();
    return 0;
  }
  if (kette.knoten.front() != kette.knoten.back()) return 0;
  const std::set<Kante> schleife = schleifenkanten(kette.knoten);
  const Gebiet inneres = inneres_bestimmen(schleife, kette.segmentenden);
  zug_loeschen();
  int anzahl = 0;
  for (const int f : inneres.flaechen) {
    if (auswahl == SCHLEIFE_ELEMENTE || auswahl == SCHLEIFE_ELEMENTSEITEN)
      flaechenelement_markieren(oberflaechen_lesen(f), auswahl == SCHLEIFE_ELEMENTSEITEN), ++anzahl;
    else
      anzahl += flaechenknoten_waehlen(oberflaechen_lesen(f));
  }
  if (auswahl == SCHLEIFE_MIT_ZWISCHENKNOTEN) knotenzug_knotenschleife_zwsichenknoten_beruecksichtigen();
  return inneres.rand.size() < schleife.size() ? -anzahl : anzahl;
}

int knoten_ueber_knotenschleife_markieren(int zwischen, int knoten) {
  knotenzug_bestimmen(2, 0, knoten);
  return knotenschleife_auswerten(zwischen ? SCHLEIFE_MIT_ZWISCHENKNOTEN : SCHLEIFE_KNOTEN);
}

}  // namespace korvex
