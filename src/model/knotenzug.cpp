#include "model/knotenzug.h"

#include <cmath>
#include <limits>
#include <unordered_set>

#include "model/einstellungen.h"
#include "model/element.h"
#include "model/elementauswahl.h"
#include "model/knoten.h"
#include "model/knotenauswahl.h"
#include "model/oberflaechen.h"
#include "model/vektor.h"

namespace korvex {

namespace {

// ---- the shortest way, in rings of faces around its start

struct Wegknoten {
  int ring = 0, vorgaenger = 0;
  double laenge = std::numeric_limits<double>::infinity();
};
using Wege = std::vector<Wegknoten>;  // by node

std::span<const int> flaechen_am_knoten(const Knotenflaechen& tabelle, int knoten) {
  return zaehlfeld(tabelle.am_knoten(knoten)).subspan(1);
}

std::vector<int> naechster_ring(const Knotenflaechen& tabelle, const std::vector<int>& ring, Wege& wege) {
  std::vector<int> neuer;
  for (const int k : ring)
    for (const int f : flaechen_am_knoten(tabelle, k))
      for (const int ecke : oberflaechenecken(oberflaechen_lesen(f))) {
        if (wege[ecke].ring) continue;
        wege[ecke].ring = wege[k].ring + 1;
        neuer.push_back(ecke);
      }
  return neuer;
}

// Looks for a shorter way to the node over its neighbours, those in rings behind `letzter_ring` left out.
bool weg_verkuerzen(const Knotenflaechen& tabelle, int knoten, int letzter_ring, Wege& wege) {
  constexpr double vorsprung = 1.0001;  // of ways of about the same length the one found first stays
  bool verkuerzt = false;
  Wegknoten& weg = wege[knoten];
  for (const int f : flaechen_am_knoten(tabelle, knoten)) {
    const std::span<const int> ecken = oberflaechenecken(oberflaechen_lesen(f));
    for (std::size_t i = 0; i < ecken.size(); ++i) {
      const bool diagonal = ecken.size() == 4 && ecken[(i + 2) % 4] == knoten;
      const Wegknoten& nachbar = wege[ecken[i]];
      if (nachbar.ring > letzter_ring || (diagonal && !Diagonalknoten_am_Knotenzug())) continue;
      const double strecke = knotenabstand(knoten, ecken[i]);
      if (!(weg.laenge > vorsprung * strecke + nachbar.laenge)) continue;
      weg.laenge = strecke + nachbar.laenge;
      weg.vorgaenger = ecken[i];
      verkuerzt = true;
    }
  }
  return verkuerzt;
}

// The corner that leads around a face from one end of its diagonal to the other, 0 when the nodes are no such ends.
int ecke_an_der_diagonale(const Knotenflaechen& tabelle, int knoten1, int knoten2) {
  for (const int f : flaechen_am_knoten(tabelle, knoten1)) {
    const std::span<const int> ecken = oberflaechenecken(oberflaechen_lesen(f));
    for (std::size_t i = 0; i + 2 < ecken.size() && ecken.size() == 4; ++i)
      if (std::minmax(ecken[i], ecken[i + 2]) == std::minmax(knoten1, knoten2)) return ecken[i + 1];
  }
  return 0;
}

// The nodes behind `start` up to `ziel`; none when no face leads there.
std::vector<int> weg_bestimmen(int start, int ziel) {
  const Knotenflaechen tabelle = knotenflaechen_bestimmen();
  Wege wege(knoten_anzahl() + 1);
  wege[start] = {1, 0, 0};
  std::vector<int> ring = {start};
  for (int nummer = 2; !wege[ziel].ring && !ring.empty(); ++nummer) {
    ring = naechster_ring(tabelle, ring, wege);
    bool verkuerzt = true;
    for (int durchgang = 1; verkuerzt && durchgang <= 5; ++durchgang) {  // the first one only from the ring before
      verkuerzt = false;
      for (const int k : ring) verkuerzt |= weg_verkuerzen(tabelle, k, durchgang == 1 ? nummer - 1 : nummer, wege);
    }
  }
  std::vector<int> weg;
  for (int k = ziel; wege[k].vorgaenger; k = wege[k].vorgaenger) {
    weg.push_back(k);
    const int ecke = Diagonalknoten_am_Knotenzug() ? ecke_an_der_diagonale(tabelle, k, wege[k].vorgaenger) : 0;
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

std::span<const int> segment_lesen(int eintrag) { return zaehlfeld(prepost_lesen(eintrag) + 1).subspan(1); }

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

void rueckweg_abschneiden(Knotenkette& kette) {
  const std::size_t n = gemeinsame_enden(kette);
  if (n < 2) return;
  std::vector<int>& k = kette.knoten;
  k.resize(k.size() - (n - 1));
  k.erase(k.begin(), k.begin() + static_cast<std::ptrdiff_t>(n - 1));
  kette.segmentenden.back() = k.back();
}

struct Schleifenraender {
  Knotenflaechen tabelle;
  std::vector<unsigned char> gesperrt;  // by face: bits of the edges along which the loop runs
  std::vector<bool> besucht;
};

void kante_sperren(Schleifenraender& raender, int flaeche, int knoten1, int knoten2) {
  const std::span<const int> ecken = oberflaechenecken(oberflaechen_lesen(flaeche));
  for (std::size_t i = 0; i < ecken.size(); ++i)
    if (std::minmax(ecken[i], ecken[(i + 1) % ecken.size()]) == std::minmax(knoten1, knoten2))
      raender.gesperrt[flaeche] |= 1 << i;
}

// Closes the edges of the loop and returns the faces on its two sides. At the border of a surface there is one side only.
std::vector<int> schleife_sperren(Schleifenraender& raender, const std::vector<int>& schleife) {
  std::vector<int> kante(4);
  for (std::size_t i = 1; i < schleife.size(); ++i) {
    kante.resize(4);
    gemeinsame_besuchen(raender.tabelle, schleife[i - 1], schleife[i], [&](int flaeche) { kante.push_back(flaeche); });
    kante[3] = static_cast<int>(kante.size()) - 4;
    doppelte_oberflaechen_loeschen(kante.data());
    if (kante[3] == 1 || (kante[3] == 2 && i == 1)) {
      kante[0] = kante[3];
      std::copy_n(kante.begin() + 4, kante[3], kante.begin() + 1);
    }
    for (int k = 0; k < kante[3]; ++k) kante_sperren(raender, kante[4 + k], schleife[i - 1], schleife[i]);
  }
  return {kante.begin() + 1, kante.begin() + 1 + kante[0]};
}

// Spreads from a face across open edges behind which exactly one face goes on without a sharp bend.
std::vector<int> seite_fuellen(Schleifenraender& raender, int keim) {
  std::vector<int> gebiet = {keim};
  raender.besucht[keim] = true;
  for (std::size_t i = 0; i < gebiet.size(); ++i) {
    const int* flaeche = oberflaechen_lesen(gebiet[i]);
    const std::span<const int> ecken = oberflaechenecken(flaeche);
    float n[3];
    oberflaechennormale(flaeche, n);
    for (std::size_t k = 0; k < ecken.size(); ++k) {
      if (raender.gesperrt[gebiet[i]] & 1 << k) continue;
      int nachbarn = 0, nachbar = 0;
      gemeinsame_besuchen(raender.tabelle, ecken[k], ecken[(k + 1) % ecken.size()], [&](int andere) {
        if (raender.besucht[andere]) return;
        float m[3];
        oberflaechennormale(oberflaechen_lesen(andere), m);
        if (std::abs(n[0] * m[0] + n[1] * m[1] + n[2] * m[2]) >= Knotenschleifenwinkel_lesen()) ++nachbarn, nachbar = andere;
      });
      if (nachbarn != 1) continue;
      raender.besucht[nachbar] = true;
      gebiet.push_back(nachbar);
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

// Nothing, when the two sides of the loop hang together.
std::vector<int> eingeschlossene_flaechen(const Knotenkette& kette) {
  const std::size_t flaechen = oberflaechen_anzahl() + 1;
  Schleifenraender raender = {knotenflaechen_bestimmen(), std::vector<unsigned char>(flaechen), std::vector<bool>(flaechen)};
  std::vector<int> inneres;
  double beste = std::numeric_limits<double>::infinity();
  for (const int keim : schleife_sperren(raender, kette.knoten)) {
    if (raender.besucht[keim]) return {};
    std::vector<int> gebiet = seite_fuellen(raender, keim);
    const double summe = abstandssumme(gebiet, kette.segmentenden);
    if (summe > beste) continue;
    beste = summe;
    inneres = std::move(gebiet);
  }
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
  Knotenkette kette = kette_lesen();
  if (kette.knoten.size() < 2) return 0;
  if (zug_endet_das_journal() && segment_kreuzt(kette)) {
    letzter_preposteintrag_loeschen();
    return 0;
  }
  if (kette.knoten.front() != kette.knoten.back()) return 0;
  rueckweg_abschneiden(kette);
  zug_loeschen();
  const std::vector<int> flaechen = eingeschlossene_flaechen(kette);
  if (auswahl == SCHLEIFE_ELEMENTE || auswahl == SCHLEIFE_ELEMENTSEITEN) {
    for (const int f : flaechen) flaechenelement_markieren(oberflaechen_lesen(f), auswahl == SCHLEIFE_ELEMENTSEITEN);
    return static_cast<int>(flaechen.size());
  }
  int anzahl = 0;
  for (const int f : flaechen) anzahl += flaechenknoten_waehlen(oberflaechen_lesen(f));
  if (auswahl == SCHLEIFE_MIT_ZWISCHENKNOTEN) knotenzug_knotenschleife_zwsichenknoten_beruecksichtigen();
  return anzahl;
}

int knoten_ueber_knotenschleife_markieren(int zwischen, int knoten) {
  knotenzug_bestimmen(2, 0, knoten);
  return knotenschleife_auswerten(zwischen ? SCHLEIFE_MIT_ZWISCHENKNOTEN : SCHLEIFE_KNOTEN);
}

void doppelte_oberflaechen_loeschen(int* kante) {
  const auto keine_flaeche = [](int flaeche) { return oberflaechenecken(oberflaechen_lesen(flaeche)).empty(); };
  if (kante[3] > 2 || std::any_of(kante + 4, kante + 4 + kante[3], keine_flaeche)) kante[0] = kante[3] = 0;
}

}  // namespace korvex
