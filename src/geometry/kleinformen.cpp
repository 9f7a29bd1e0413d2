#include "geometry/kleinformen.h"

#include <algorithm>
#include <array>
#include <map>
#include <set>

#include "geometry/kantenteilung.h"

namespace korvex {

namespace {

// Corners of the file that have become one.
struct Eckenvereine {
  std::map<int, int> vertreter;
  std::map<int, Vektor> orte;
  int vertreter_von(int ecke) const {
    for (auto v = vertreter.find(ecke); v != vertreter.end(); v = vertreter.find(ecke)) ecke = v->second;
    return ecke;
  }
  void vereinen(int a, int b) {
    a = vertreter_von(a), b = vertreter_von(b);
    if (a && b && a != b) vertreter[b] = a;
  }
};

// Arcs get several elements however small they are, a whole circle eight: those must not be tiny.
double kuerzeste_laenge(const Grundlinie& l, double grenze) {
  const double gerade = laenge(linienpunkt_bestimmen(l, 1) - linienpunkt_bestimmen(l, 0)) / linienlaenge(l, 8);
  return (gerade < 0.1 ? 8 : gerade < 0.7 ? 4 : 1) * grenze;
}

// A row of tiny edges doesn't shrink as a whole: what lies too far from the first corner keeps its place.
std::set<Kantenteilung::Kante> kurze_kanten_zusammenziehen(const std::vector<Freiformflaeche>& flaechen, double grenze,
                                                           Eckenvereine& ecken) {
  std::set<Kantenteilung::Kante> kurze;
  for (const Freiformflaeche& f : flaechen)
    for (const Grundlinie& l : f.linien) {
      const double kuerzeste = kuerzeste_laenge(l, grenze);
      if (linienlaenge(l, 8) >= kuerzeste) continue;
      const int a = ecken.vertreter_von(erste_ecke(l)), b = ecken.vertreter_von(letzte_ecke(l));
      const Vektor &p = ecken.orte.try_emplace(a, linienpunkt_bestimmen(l, 0)).first->second,
                   &q = ecken.orte.try_emplace(b, linienpunkt_bestimmen(l, 1)).first->second;
      if (a != b && laenge(p - q) >= kuerzeste) continue;
      ecken.vereinen(a, b);
      kurze.insert(kantenschluessel(l));
    }
  return kurze;
}

// A loop that has shrunk to a point may have bounded a small cap of a ball, or all the rest.
bool ist_rest_der_kugel(const Freiformflaeche& f) {
  constexpr int sehnen = 8;
  if (f.form.typ != KUGEL) return false;
  const Vektor anfang = linienpunkt_bestimmen(f.linien[0], 0);
  Vektor inhalt = {0, 0, 0};
  for (const Grundlinie& l : f.linien) {
    for (int i = 0; i < sehnen; ++i)
      inhalt = inhalt + kreuzprodukt(linienpunkt_bestimmen(l, static_cast<double>(i) / sehnen) - anfang,
                                     linienpunkt_bestimmen(l, (i + 1.) / sehnen) - anfang);
    if (letzte_ecke(l) == erste_ecke(f.linien[0])) break;
  }
  return f.sinn * punktprodukt(inhalt, anfang - f.form.achsen.ursprung) < 0;
}

// The face runs along one of them and back along the other.
bool liegen_aufeinander(const Grundlinie& a, const Grundlinie& b, double grenze) {
  return std::ranges::all_of(std::array{0.25, 0.5, 0.75}, [&](double t) {
    return laenge(linienpunkt_bestimmen(a, t) - linienpunkt_bestimmen(b, 1 - t)) < grenze;
  });
}

// A ball is bounded by both sides of its seam, and so is a bore that is too thin.
bool ist_breit(const Freiformflaeche& f, double grenze) {
  const Vektor p = linienpunkt_bestimmen(f.linien[0], 0.5);
  Flaechenort ort = flaechenort_bestimmen(f.form, p);
  for (int c = 0; c < 2; ++c) ort[c] += f.form.periode[c] / 2;
  return laenge(flaechenpunkt_bestimmen(f.form, ort) - p) >= grenze;
}

bool ist_schmal(const Freiformflaeche& f, bool verkleinert, double grenze) {
  if (verkleinert) grenze *= 4;  // as wide as the arcs that are gone
  if (f.linien.size() != 2 || !liegen_aufeinander(f.linien[0], f.linien[1], grenze)) return false;
  if (kantenschluessel(f.linien[0]) == kantenschluessel(f.linien[1])) return verkleinert && !ist_breit(f, grenze);
  return verkleinert || f.form.typ <= KEGEL;  // a step between two circles
}

}  // namespace

std::vector<Freiformflaeche> ohne_kleinformen(const std::vector<Freiformflaeche>& alle, double groesse) {
  constexpr double kleinste_kante = 0.002;
  const double grenze = kleinste_kante * groesse;
  Eckenvereine ecken;
  const std::set<Kantenteilung::Kante> kurze = kurze_kanten_zusammenziehen(alle, grenze, ecken);
  std::vector<Freiformflaeche> flaechen;
  std::set<int> verkleinerte;  // numbers of the faces
  for (const Freiformflaeche& f : alle) {
    flaechen.push_back(f);
    std::vector<Grundlinie>& linien = flaechen.back().linien;
    if (!std::erase_if(linien, [&](const Grundlinie& l) { return kurze.contains(kantenschluessel(l)); })) continue;
    verkleinerte.insert(f.form.nummer);
    if (linien.empty() && !ist_rest_der_kugel(f)) flaechen.pop_back();
  }
  const auto schmale = [&](const Freiformflaeche& f) { return ist_schmal(f, verkleinerte.contains(f.form.nummer), grenze); };
  for (auto f = std::ranges::find_if(flaechen, schmale); f != flaechen.end(); f = std::ranges::find_if(flaechen, schmale)) {
    const Grundlinie bleibt = f->linien[0], geht = f->linien[1];
    flaechen.erase(f);
    ecken.vereinen(erste_ecke(bleibt), letzte_ecke(geht));
    ecken.vereinen(letzte_ecke(bleibt), erste_ecke(geht));
    for (Freiformflaeche& andere : flaechen)
      for (Grundlinie& l : andere.linien)
        if (kantenschluessel(l) == kantenschluessel(geht)) {
          const bool wie_hier = l.rueckwaerts == geht.rueckwaerts;
          l = bleibt;
          l.rueckwaerts = wie_hier != bleibt.rueckwaerts;
        }
  }
  if (flaechen.empty()) return alle;  // a body that is as small itself
  for (Freiformflaeche& f : flaechen)
    for (Grundlinie& l : f.linien) l.anfang = ecken.vertreter_von(l.anfang), l.ende = ecken.vertreter_von(l.ende);
  return flaechen;
}

}  // namespace korvex
