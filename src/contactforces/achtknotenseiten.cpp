#include "contactforces/achtknotenseiten.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <utility>

#include "couplings/abhaengige.h"
#include "elements/formfunktionen.h"
#include "mesh/seiten.h"
#include "model/arbeitsfelder.h"
#include "model/knoten.h"
#include "model/vektor.h"

namespace korvex {

namespace {

// An even pressure pulls at the corners, which a contact can't. So their places are put together from those of all nodes, and an
// even pressure gives even forces:
//
//   place c = sum over i of W[c][i] place i / sum of W[c][i]       W[c][i] = integral of N_i L_c over the face
//
// N being the eight functions of the face, L the linear ones of its corners.

using Anteile = std::map<int, double>;  // by place

// L_c is N_c and half of both middles beside it.
void achtknotenseite_anfuegen(const Achtknotenseiten& acht, const Achtknotenseite& seite, std::map<int, Anteile>& ecken) {
  const Punkttabelle& t = schalen_punkttabelle(8, 9);
  for (int p = 0; p < t.punkte; ++p) {
    Vektor g1{}, g2{};
    for (int i = 0; i < 8; ++i) {
      const Vektor x = knotenort(slave_lesen(acht.stellen[seite[i]]));
      g1 = g1 + t.dn[p][i][0] * x, g2 = g2 + t.dn[p][i][1] * x;
    }
    const double flaeche = t.gewicht[p] * laenge(kreuzprodukt(g1, g2));
    for (int c = 0; c < 4; ++c) {
      const double linear = t.n[p][c] + 0.5 * (t.n[p][4 + c] + t.n[p][4 + (c + 3) % 4]);
      for (int i = 0; i < 8; ++i) ecken[seite[c]][seite[i]] += flaeche * linear * t.n[p][i];
    }
  }
}

Kontaktstelle stelle_zusammenlegen(const Achtknotenseiten& acht, int ecke, const Anteile& anteile) {
  Kontaktstelle neu = acht.stellen[ecke];
  std::map<int, double> richtung;
  double summe = 0, luft = 0, kleinste = 1e300;
  for (const auto& [i, anteil] : anteile) {
    const Kontaktstelle& s = acht.stellen[i];
    summe += anteil, luft += anteil * s.abstand, kleinste = std::min(kleinste, s.abstand);
    for (const auto& [d, wert] : s.richtung) richtung[d] += anteil * wert;
  }
  neu.abstand = std::max(luft / summe, kleinste);  // far corners count against near ones, and would lift what stands over an edge
  neu.richtung.clear();
  for (const auto& [d, wert] : richtung) neu.richtung.push_back({d, wert / summe});
  return neu;
}

// By place: how far a node may get through. An even pressure leaves faces a little uneven, the more so the more it strains them,
// and to even them out as well would take more places than there are ways to move.
std::vector<double> unebenheiten_bestimmen(const Achtknotenseiten& acht, const std::vector<double>& weg) {
  constexpr double uneben = 1e-4;  // of a face
  std::map<std::pair<int, int>, double> kraft;
  for (const Kontaktstelle& s : laufzustand.kontakt.stellen) kraft.emplace(std::pair(s.satz, s.paar), s.kraft);
  std::vector<double> unebenheit(acht.stellen.size());
  for (const Achtknotenseite& seite : acht.seiten) {
    const auto drueckt = [&](int i) {
      const auto k = kraft.find({acht.stellen[i].satz, acht.stellen[i].paar});
      return k != kraft.end() && k->second > 0;
    };
    if (!std::ranges::all_of(std::span(seite).first(4), drueckt)) continue;
    double weite = 0;
    for (const int i : {0, 1}) {
      const int a = slave_lesen(acht.stellen[seite[i]]), b = slave_lesen(acht.stellen[seite[i + 2]]);
      const auto jetzt = [&](int k) { return knotenort(k, true) + vektor(&weg[ersterknotenfreiheitsgrad(k)]); };
      const double lang = laenge(knotenort(b) - knotenort(a));
      weite = std::max(weite, uneben * lang + std::abs(laenge(jetzt(b) - jetzt(a)) - lang));
    }
    double hoechste = -weite;  // what all its nodes have sunk in isn't uneven
    for (const int i : seite) hoechste = std::max(hoechste, acht.stellen[i].abstand + oeffnung_bestimmen(acht.stellen[i], weg));
    for (const int i : seite) unebenheit[i] = std::max(unebenheit[i], weite + std::min(hoechste, 0.));
  }
  return unebenheit;
}

}  // namespace

// Only faces all of whose nodes have a place over them: at an edge they may touch something else.
void achtknotenseiten_suchen(const Beruehrung& b, int erste, std::span<const int> slaveseiten,
                             std::vector<Achtknotenseite>& seiten) {
  constexpr double schraeg = 0.85;
  for (const int flaeche : slaveseiten) {
    const Formpunkte seite = seite_lesen(flaeche);
    if (seite.anzahl() != 8) continue;
    Achtknotenseite stellen;
    const Vektor normale = seitennormale(seite, true);
    std::transform(seite.knoten + 1, seite.knoten + 9, stellen.begin(), [&](int k) { return b.stelle(k, normale); });
    const auto liegt_auf = [&](int s) { return s >= 0 && std::abs(punktprodukt(normale, schub(b.stellen[s]))) > schraeg; };
    if (!std::ranges::all_of(stellen, liegt_auf)) continue;
    for (int& s : stellen) s += erste;
    seiten.push_back(stellen);
  }
}

std::vector<Kontaktstelle> achtknotenseiten_zusammenlegen(Achtknotenseiten& acht) {
  std::map<int, Anteile> ecken;
  acht.eigene.assign(acht.stellen.size(), 1);
  for (const Achtknotenseite& seite : acht.seiten) {
    achtknotenseite_anfuegen(acht, seite, ecken);
    for (const int i : seite) acht.eigene[i] = 0;
  }
  std::vector<Kontaktstelle> ergebnis;
  for (int i = 0; i < static_cast<int>(acht.stellen.size()); ++i)
    if (const auto ecke = ecken.find(i); ecke != ecken.end())
      ergebnis.push_back(stelle_zusammenlegen(acht, i, ecke->second));
    else if (acht.eigene[i])
      ergebnis.push_back(acht.stellen[i]);
  return ergebnis;
}

bool eingesunkene_anfuegen(Achtknotenseiten& acht, const double* weg) {
  if (acht.seiten.empty()) return false;
  std::vector<double> ganzer_weg(weg, weg + vektorlaenge());
  abhaengige_werte_bestimmen(ganzer_weg.data());
  auto& stellen = laufzustand.kontakt.stellen;
  const std::size_t bisher = stellen.size();
  const std::vector<double> unebenheit = unebenheiten_bestimmen(acht, ganzer_weg);
  for (std::size_t i = 0; i < acht.stellen.size(); ++i) {
    const Kontaktstelle& s = acht.stellen[i];
    if (acht.eigene[i] || !ueberschneidet(s, s.abstand + oeffnung_bestimmen(s, ganzer_weg) + unebenheit[i])) continue;
    acht.eigene[i] = 1;
    stellen.push_back(s);
  }
  return stellen.size() > bisher;
}

}  // namespace korvex
