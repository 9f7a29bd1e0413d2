#include "geometry/kantenmass.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <numbers>

namespace korvex {

namespace {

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

// Elements of one length along an edge: those that follow its bend, and those that only keep it recognisable.
struct Teilung {
  double laenge, feine, grobe;
  double kuerzeste() const { return laenge / feine; }
};
Teilung gleich_teilen(const Grundlinie& linie, double groesse) {
  constexpr double feiner_knick = std::numbers::pi / 16, grober_knick = std::numbers::pi / 4;
  const double laenge = linienlaenge(linie, 100), teile = std::max(1., std::round(laenge / groesse));
  if (linie.typ == GERADE) return {laenge, teile, teile};
  const double wendung = richtungsaenderung(linie);
  return {laenge, std::max(teile, std::ceil(wendung / feiner_knick - 0.1)),
          std::max(teile, std::ceil(wendung / grober_knick - 0.1))};
}

// How short elements may become to follow an arc. A perforated plate would have hundreds of thousands around its holes: where
// there are many, only the largest arcs get them.
double kuerzeste_bestimmen(const std::map<Kantenteilung::Kante, Teilung>& kanten, double groesse) {
  constexpr double kleinster_teil = 1. / 20, hoechstens = 1500;  // more than without
  std::vector<Teilung> boegen;
  for (const auto& [schluessel, t] : kanten)
    if (t.feine > t.grobe && t.kuerzeste() >= kleinster_teil * groesse) boegen.push_back(t);
  std::ranges::sort(boegen, std::greater(), &Teilung::kuerzeste);
  double summe = 0;
  for (const Teilung& t : boegen)
    if ((summe += t.feine - t.grobe) > hoechstens) return 1.001 * t.kuerzeste();  // equal arcs are treated alike
  return kleinster_teil * groesse;
}

// Elements from a corner on, which grow from their length there to `bis`. The place s lies G(s) = integral ds / length of them
// away, and the s of a G is asked for, too.
struct Wuchs {
  static constexpr double steigung = 0.7;
  double von, bis;
  double ende() const { return (bis - von) / steigung; }
  double anzahl(double s) const {
    return s < ende() ? std::log(1 + steigung * s / von) / steigung : std::log(bis / von) / steigung + (s - ende()) / bis;
  }
  double ort(double anzahl) const {
    const double wachsende = std::log(bis / von) / steigung;
    return anzahl < wachsende ? von / steigung * std::expm1(steigung * anzahl) : ende() + (anzahl - wachsende) * bis;
  }
};

}  // namespace

Kantenmass kantenmass_bestimmen(const std::vector<const std::vector<Grundlinie>*>& linien, double groesse, bool wachsend) {
  std::map<Kantenteilung::Kante, Teilung> kanten;
  for (const std::vector<Grundlinie>* flaeche : linien)
    for (const Grundlinie& l : *flaeche)
      if (const auto schluessel = kantenschluessel(l); !kanten.contains(schluessel))
        kanten[schluessel] = gleich_teilen(l, groesse);
  const double kuerzeste = kuerzeste_bestimmen(kanten, groesse);
  Kantenmass mass = {groesse};
  for (const auto& [schluessel, t] : kanten) {
    const bool grob = t.feine > t.grobe && t.kuerzeste() < kuerzeste;
    mass.kanten[schluessel] = {t.laenge, t.laenge / (grob ? t.grobe : t.feine), !grob};
  }
  for (const std::vector<Grundlinie>* flaeche : linien)
    for (const Grundlinie& l : *flaeche)
      if (const Kantenmass::Kante& k = mass.kanten.at(kantenschluessel(l));
          wachsend && l.typ != GERADE && k.fein && k.element > 0)
        for (const int ecke : {l.anfang, l.ende}) {
          double& kleinste = mass.an_ecken.try_emplace(ecke, groesse).first->second;
          kleinste = std::min(kleinste, k.element);
        }
  mass.an_ecken.erase(0);  // an edge that closes without a corner
  return mass;
}

bool ist_fein(const Kantenmass& mass, const Grundlinie& linie) {
  if (linie.typ == GERADE) return mass.an_ecken.contains(linie.anfang) || mass.an_ecken.contains(linie.ende);
  return mass.kanten.at(kantenschluessel(linie)).fein;
}

std::vector<double> kante_aufteilen(const Kantenmass& mass, const Grundlinie& linie, int verfeinerungen) {
  const auto& [laenge, bis, fein] = mass.kanten.at(kantenschluessel(linie));
  const auto wuchs = [&, bis = bis](int ecke) {
    const auto ort = mass.an_ecken.find(ecke);
    return Wuchs{ort == mass.an_ecken.end() ? bis : std::min(bis, ort->second), bis};
  };
  const Wuchs anfang = wuchs(linie.anfang), ende = wuchs(linie.ende);
  const double treffpunkt = std::clamp((laenge + (ende.von - anfang.von) / Wuchs::steigung) / 2, 0., laenge);
  const double vorn = anfang.anzahl(treffpunkt), alle = vorn + ende.anzahl(laenge - treffpunkt);
  const int n = static_cast<int>(std::max(1., std::round(alle))) << verfeinerungen;
  std::vector<double> anteile;
  for (int i = 1; i < n; ++i) {
    const double g = i * alle / n;
    anteile.push_back(g < vorn ? anfang.ort(g) / laenge : 1 - ende.ort(alle - g) / laenge);
  }
  return anteile;
}

}  // namespace korvex
