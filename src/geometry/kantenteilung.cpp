#include "geometry/kantenteilung.h"

#include <algorithm>
#include <cmath>
#include <cstddef>
#include <numeric>
#include <utility>

namespace korvex {

namespace {

int punkt_anlegen(Kantenteilung& teilung, const Vektor& ort) {
  teilung.punkte.push_back(ort);
  return static_cast<int>(teilung.punkte.size()) - 1;
}

int ecke_anlegen(Kantenteilung& teilung, int nummer, const Vektor& ort) {
  if (!nummer) return punkt_anlegen(teilung, ort);
  int& ecke = teilung.ecken[nummer];
  if (!ecke) ecke = punkt_anlegen(teilung, ort);
  return ecke;
}

// Points of the edge from its start to its end, both included.
const std::vector<int>& kante_teilen(Kantenteilung& teilung, Grundlinie linie) {
  std::vector<int>& punkte = teilung.kanten[kantenschluessel(linie)];
  if (!punkte.empty()) return punkte;
  linie.rueckwaerts = false;
  punkte.push_back(ecke_anlegen(teilung, linie.anfang, linienpunkt_bestimmen(linie, 0)));
  for (const double t : teilung.teiler(linie, teilung.verfeinerungen[kantenschluessel(linie)]))
    punkte.push_back(punkt_anlegen(teilung, linienpunkt_bestimmen(linie, t)));
  punkte.push_back(linie.ende ? ecke_anlegen(teilung, linie.ende, linienpunkt_bestimmen(linie, 1)) : punkte.front());
  return punkte;
}

// Halves what bends by more than the angle between its halves.
void sehne_teilen(const Grundlinie& linie, double von, double bis, double cosinus, std::vector<double>& teilung) {
  constexpr double kuerzeste = 1. / 4096;
  const double mitte = (von + bis) / 2;
  const Vektor m = linienpunkt_bestimmen(linie, mitte);
  const Vektor a = m - linienpunkt_bestimmen(linie, von), b = linienpunkt_bestimmen(linie, bis) - m;
  if (bis - von < kuerzeste || punktprodukt(a, b) >= cosinus * laenge(a) * laenge(b)) return;
  sehne_teilen(linie, von, mitte, cosinus, teilung);
  teilung.push_back(mitte);
  sehne_teilen(linie, mitte, bis, cosinus, teilung);
}

// Whether all edges have points, and none has lost them since it is to be finer.
bool kanten_geteilt(const Kantenteilung& teilung, const std::vector<Grundlinie>& linien) {
  return std::ranges::all_of(linien, [&](const Grundlinie& l) { return teilung.kanten.contains(kantenschluessel(l)); });
}

std::vector<int> ungeteilte_flaechen(const Kantenteilung& teilung, const std::vector<const std::vector<Grundlinie>*>& flaechen,
                                     const std::vector<char>& aufgegeben) {
  std::vector<int> ungeteilte;
  for (int f = 0; f < static_cast<int>(flaechen.size()); ++f)
    if (!aufgegeben[f] && !kanten_geteilt(teilung, *flaechen[f])) ungeteilte.push_back(f);
  return ungeteilte;
}

double laengste_sehne(const Kantenteilung& teilung, const Grundlinie& linie) {
  const auto kante = teilung.kanten.find(kantenschluessel(linie));
  double laengste = 0;
  for (std::size_t i = 1; kante != teilung.kanten.end() && i < kante->second.size(); ++i)
    laengste = std::max(laengste, laenge(teilung.punkte[kante->second[i]] - teilung.punkte[kante->second[i - 1]]));
  return laengste;
}

// Whoever fails with so many points is damaged, and would take minutes with more.
bool ist_fein_genug(const Kantenteilung& teilung, const std::vector<Grundlinie>& linien) {
  constexpr std::size_t viele = 10000;
  std::size_t punkte = 0;
  for (const Grundlinie& l : linien)
    if (const auto kante = teilung.kanten.find(kantenschluessel(l)); kante != teilung.kanten.end())
      punkte += kante->second.size();
  return punkte > viele;
}

// Straight edges stay as they are, and at first those with short chords, too: where a small circle touches a large one, their
// chords would lie on each other for ever if both were halved.
void kanten_verfeinern(Kantenteilung& teilung, const std::vector<Grundlinie>& linien, bool alle) {
  double laengste = 0;
  for (const Grundlinie& l : linien)
    if (l.typ != GERADE) laengste = std::max(laengste, laengste_sehne(teilung, l));
  for (const Grundlinie& l : linien) {
    if (l.typ == GERADE || (!alle && laengste_sehne(teilung, l) <= laengste / 2)) continue;
    if (teilung.kanten.erase(kantenschluessel(l))) ++teilung.verfeinerungen[kantenschluessel(l)];  // a seam stands there twice
  }
}

void kanten_zuruecksetzen(Kantenteilung& teilung, const std::vector<Grundlinie>& linien) {
  for (const Grundlinie& l : linien)
    if (const auto v = teilung.verfeinerungen.find(kantenschluessel(l)); v != teilung.verfeinerungen.end() && v->second) {
      v->second = 0;
      teilung.kanten.erase(v->first);
    }
}

// Does the open faces, and again those whose edges become finer since others fail.
std::vector<int> mit_feineren_kanten_bearbeiten(Kantenteilung& teilung,
                                                const std::vector<const std::vector<Grundlinie>*>& flaechen,
                                                const std::vector<char>& aufgegeben, std::vector<int> offene,
                                                const std::function<bool(int)>& bearbeiten) {
  constexpr int wiederholungen = 5, mit_allen = 2;
  std::vector<int> gescheiterte;
  for (int i = 0; !offene.empty(); ++i) {
    std::erase_if(gescheiterte, [&](int f) { return std::ranges::binary_search(offene, f); });
    for (const int f : offene)
      if (!bearbeiten(f)) gescheiterte.push_back(f);
    if (i == wiederholungen || gescheiterte.empty()) break;
    for (const int f : gescheiterte)
      if (!ist_fein_genug(teilung, *flaechen[f])) kanten_verfeinern(teilung, *flaechen[f], i >= wiederholungen - mit_allen);
    offene = ungeteilte_flaechen(teilung, flaechen, aufgegeben);
  }
  return gescheiterte;
}

}  // namespace

Kantenteilung::Kante kantenschluessel(const Grundlinie& linie) {
  return {linie.nummer, linie.anfang, linie.ende, linie.gegensinnig};
}

std::vector<double> sehnen_bestimmen(const Grundlinie& linie, int verfeinerungen) {
  constexpr double halber_sehnenwinkel = 0.045;  // in radians: an edge turns by at most 5 degrees from chord to chord
  std::vector<double> teilung;
  if (linie.typ == GERADE) return teilung;
  const int anfangsteile = linie.typ <= ELLIPSE ? 3 : 2 * linie.spline.punktanzahl();
  const double cosinus = std::cos(halber_sehnenwinkel / (1 << verfeinerungen));
  for (int i = 0; i < anfangsteile; ++i) {
    if (i) teilung.push_back(static_cast<double>(i) / anfangsteile);
    sehne_teilen(linie, static_cast<double>(i) / anfangsteile, (i + 1.) / anfangsteile, cosinus, teilung);
  }
  return teilung;
}

// A loop ends when it is back at its first corner, and the next curve doesn't start there: a cylinder is bounded by a circle,
// its seam, the other circle, and the seam once more.
std::vector<Randzug> ringe_bilden(Kantenteilung& teilung, const std::vector<Grundlinie>& linien) {
  std::vector<Randzug> ringe;
  int ringanfang = 0;
  bool offen = false;
  for (std::size_t i = 0; i < linien.size(); ++i) {
    const int ende = letzte_ecke(linien[i]);
    if (!offen) ringe.emplace_back(), ringanfang = erste_ecke(linien[i]);
    std::vector<int> punkte = kante_teilen(teilung, linien[i]);
    if (linien[i].rueckwaerts) std::ranges::reverse(punkte);
    for (std::size_t k = 0; k + 1 < punkte.size(); ++k) ringe.back().push_back({punkte[k], teilung.punkte[punkte[k]]});
    const bool weiter = i + 1 < linien.size() && ende && erste_ecke(linien[i + 1]) == ende;
    offen = ende != ringanfang || weiter;
  }
  return ringe;
}

std::vector<int> flaechen_bearbeiten(Kantenteilung& teilung, const std::vector<const std::vector<Grundlinie>*>& flaechen,
                                     const std::function<bool(int)>& bearbeiten) {
  std::vector<char> aufgegeben(flaechen.size());
  std::vector<int> offene(flaechen.size()), gescheiterte;
  std::iota(offene.begin(), offene.end(), 0);
  for (bool alle_gelungen = false; !alle_gelungen && !offene.empty();) {
    const std::vector<int> neue = mit_feineren_kanten_bearbeiten(teilung, flaechen, aufgegeben, std::move(offene), bearbeiten);
    // Finer edges were of no use to them, and would spoil the faces around.
    for (const int f : neue) aufgegeben[f] = 1, kanten_zuruecksetzen(teilung, *flaechen[f]);
    gescheiterte.insert(gescheiterte.end(), neue.begin(), neue.end());
    alle_gelungen = neue.empty();
    offene = ungeteilte_flaechen(teilung, flaechen, aufgegeben);
  }
  std::ranges::sort(gescheiterte);
  return gescheiterte;
}

}  // namespace korvex
