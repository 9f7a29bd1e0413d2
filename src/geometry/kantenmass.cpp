/*
 * Decides how long the elements along edges and on hollow faces are, and where the nodes of an
 * edge lie. Both kleinster_radius_bestimmen and kantenmass_bestimmen build on kanten_teilen, which
 * measures an edge shared by two faces once. The first finds the radius below which bends stay
 * coarse; the second takes such a radius from `art` and fills a Kantenmass, which the remaining
 * functions only read. ist_fein and kante_aufteilen look edges up with at(), so these must belong
 * to the faces it was made from.
 */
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
    // Rounding can push the product of two unit vectors just past 1, where acos would give NaN.
    if (i > 1) summe += std::acos(std::clamp(punktprodukt(richtung, vorige), -1., 1.));
    p = q, vorige = richtung;
  }
  // 48 chords have only 47 angles between them: a full circle sums up to 352.5 degrees, and this
  // makes it 360.
  return summe * sehnen / (sehnen - 1);
}

// How much an element turns along an arc and on a hollow face, and along an arc that only has to stay recognisable.
constexpr double bogenknick = std::numbers::pi / 16, flaechenknick = std::numbers::pi / 8, grober_knick = std::numbers::pi / 8;
constexpr double scharf = 1. / 16;  // a radius of so little of an element is a sharp edge

struct Teilung {
  bool gerade;
  double laenge, radius;
  double feine, grobe;  // elements of one length: those that follow its bend, and those that only keep it recognisable
};
Teilung gleich_teilen(const Grundlinie& linie, double groesse) {
  const double laenge = linienlaenge(linie, 100), teile = std::max(1., std::round(laenge / groesse));
  if (linie.typ == GERADE) return {true, laenge, HUGE_VAL, teile, teile};
  const double wendung = richtungsaenderung(linie);
  // The 0.1 keeps rounding errors from costing an element: a quarter circle gets ceil(90 / 11.25 -
  // 0.1) = 8 fine ones, not 9, and 4 coarse ones.
  return {false, laenge, laenge / wendung, std::max(teile, std::ceil(wendung / bogenknick - 0.1)),
          std::max(teile, std::ceil(wendung / grober_knick - 0.1))};
}
std::map<Kantenteilung::Kante, Teilung> kanten_teilen(const std::vector<Freiformflaeche>& flaechen, double groesse) {
  std::map<Kantenteilung::Kante, Teilung> kanten;
  for (const Freiformflaeche& f : flaechen)
    for (const Grundlinie& l : f.linien)
      if (const auto schluessel = kantenschluessel(l); !kanten.contains(schluessel))
        kanten[schluessel] = gleich_teilen(l, groesse);
  return kanten;
}

// Whether elements of this size are too long for the face.
bool ist_hohl(const Freiformflaeche& f, double groesse) {
  // For elements of 2.5 these are radii from 0.156 to about 6.37; on larger ones 2.5 turns by less
  // than 22.5 degrees anyway.
  return f.hohlradius >= scharf * groesse && flaechenknick * f.hohlradius < groesse;
}

// Elements from a corner on, which grow from their length there to `bis`. The place s lies G(s) = integral ds / length of them
// away, and the s of a G is asked for, too.
struct Wuchs {
  static constexpr double steigung = 0.7;
  double von, bis;
  // Where `bis` is reached: from 1 to 2.4 that takes (2.4 - 1) / 0.7 = 2.
  double ende() const { return (bis - von) / steigung; }
  // The length at s is von + 0.7 s up to ende(), hence the logarithm, and `bis` behind it. `von`
  // must be above 0; if it equals `bis`, only s / bis remains.
  double anzahl(double s) const {
    return s < ende() ? std::log(1 + steigung * s / von) / steigung : std::log(bis / von) / steigung + (s - ende()) / bis;
  }
  // Inverse of anzahl(), with the same two pieces.
  double ort(double anzahl) const {
    const double wachsende = std::log(bis / von) / steigung;
    return anzahl < wachsende ? von / steigung * std::expm1(steigung * anzahl) : ende() + (anzahl - wachsende) * bis;
  }
};

}  // namespace

double kleinster_radius_bestimmen(const std::vector<Koerperflaechen>& koerper) {
  constexpr double an_boegen = 1500, auf_flaechen = 3000, teil_der_flaechen = 0.5;  // so many elements more than without
  constexpr double gleich = 1.01;                                                   // equal radii are treated alike
  struct Rundung {
    double radius, an_boegen, auf_flaechen;
  };
  std::vector<Rundung> rundungen;
  double elemente = 0;
  for (const auto& [flaechen, groesse] : koerper) {
    for (const auto& [schluessel, t] : kanten_teilen(*flaechen, groesse))
      if (t.feine > t.grobe && t.radius >= scharf * groesse) rundungen.push_back({t.radius, t.feine - t.grobe, 0});
    for (const Freiformflaeche& f : *flaechen) {
      const double grobe = f.inhalt / (groesse * groesse), laenge = flaechenknick * f.hohlradius;
      elemente += grobe;
      if (ist_hohl(f, groesse)) rundungen.push_back({f.hohlradius, 0, f.inhalt / (laenge * laenge) - grobe});
    }
  }
  // The largest radii come first, so that they use up the allowance before the small ones do.
  std::ranges::sort(rundungen, std::greater(), &Rundung::radius);
  // Up to 6000 elements the limits stay as they are; a file of 12000 may have twice as many extra
  // ones.
  const double vielfaches = std::max(1., teil_der_flaechen * elemente / auf_flaechen);
  Rundung summe = {};
  for (const Rundung& r : rundungen) {
    summe.an_boegen += r.an_boegen, summe.auf_flaechen += r.auf_flaechen;
    // The radius that exceeds a limit is itself left out. The factor puts the result just above
    // it, so that bends of the same radius which were already counted become coarse as well.
    if (summe.an_boegen > vielfaches * an_boegen || summe.auf_flaechen > vielfaches * auf_flaechen) return gleich * r.radius;
  }
  return 0;
}

double groesster_grober_radius(const std::vector<Freiformflaeche>& flaechen, double groesse, double feine,
                               const Vernetzungsart& art) {
  // Without growth no bend on a face is followed, so each radius counts as coarse here. The last
  // condition below asks whether an element turns by more than 45 degrees, for a size of 2.5 at
  // radii under 3.18.
  const double grob = art.wachsend ? std::max(art.kleinster_radius, scharf * groesse) : HUGE_VAL;
  double groesster = 0;
  for (const Freiformflaeche& f : flaechen)
    if (f.hohlradius >= scharf * feine && f.hohlradius < grob && 2 * flaechenknick * f.hohlradius < groesse)
      groesster = std::max(groesster, f.hohlradius);
  return groesster;
}

Kantenmass kantenmass_bestimmen(const std::vector<Freiformflaeche>& flaechen, double groesse, const Vernetzungsart& art) {
  Kantenmass mass = {groesse, std::max(art.kleinster_radius, scharf * groesse)};
  for (const auto& [schluessel, t] : kanten_teilen(flaechen, groesse)) {
    const bool grob = t.feine > t.grobe && t.radius < mass.kleinster_radius;
    mass.kanten[schluessel] = {t.laenge, t.laenge / (grob ? t.grobe : t.feine), !grob && !t.gerade};
  }
  // With this radius laenge_auf_flaeche gives the full size everywhere, and without entries in
  // an_ecken the edges are divided evenly.
  if (!art.wachsend) return mass.kleinster_radius = HUGE_VAL, mass;
  // An edge takes the shortest length that a face beside it asks for, and straight ones become
  // fine this way, too.
  for (const Freiformflaeche& f : flaechen)
    for (const Grundlinie& l : f.linien)
      if (Kantenmass::Kante& k = mass.kanten.at(kantenschluessel(l)); laenge_auf_flaeche(mass, f) < k.element)
        k.element = laenge_auf_flaeche(mass, f), k.fein = true;
  // Needs the final lengths, so it can't be joined with the loop above. Edges of length 0 are left
  // out, since Wuchs divides by the length at a corner.
  for (const Freiformflaeche& f : flaechen)
    for (const Grundlinie& l : f.linien)
      if (const Kantenmass::Kante& k = mass.kanten.at(kantenschluessel(l)); k.fein && k.element > 0)
        for (const int ecke : {l.anfang, l.ende}) {
          double& kleinste = mass.an_ecken.try_emplace(ecke, groesse).first->second;
          kleinste = std::min(kleinste, k.element);
        }
  mass.an_ecken.erase(0);  // an edge that closes without a corner
  return mass;
}

double laenge_auf_flaeche(const Kantenmass& mass, const Freiformflaeche& f) {
  return f.hohlradius >= mass.kleinster_radius ? std::min(mass.groesse, flaechenknick * f.hohlradius) : mass.groesse;
}

bool ist_fein(const Kantenmass& mass, const Grundlinie& linie) {
  if (mass.kanten.at(kantenschluessel(linie)).fein) return true;
  return linie.typ == GERADE && (mass.an_ecken.contains(linie.anfang) || mass.an_ecken.contains(linie.ende));
}

std::vector<double> kante_aufteilen(const Kantenmass& mass, const Grundlinie& linie, int verfeinerungen) {
  const auto& [laenge, bis, fein] = mass.kanten.at(kantenschluessel(linie));
  const auto wuchs = [&, bis = bis](int ecke) {
    const auto ort = mass.an_ecken.find(ecke);
    // Never above `bis`, or ende() would be negative. A corner without an entry gives elements of
    // equal length.
    return Wuchs{ort == mass.an_ecken.end() ? bis : std::min(bis, ort->second), bis};
  };
  const Wuchs anfang = wuchs(linie.anfang), ende = wuchs(linie.ende);
  // Where the lengths growing from both ends are equal. With length 10, 1 at the start and 2.4 at
  // the end and as `bis`, that is (10 + 1.4 / 0.7) / 2 = 6.
  const double treffpunkt = std::clamp((laenge + (ende.von - anfang.von) / Wuchs::steigung) / 2, 0., laenge);
  const double vorn = anfang.anzahl(treffpunkt), alle = vorn + ende.anzahl(laenge - treffpunkt);
  const int n = static_cast<int>(std::max(1., std::round(alle))) << verfeinerungen;
  std::vector<double> anteile;
  for (int i = 1; i < n; ++i) {
    // The count is rarely whole, so all elements are stretched or squeezed alike: 4.58 becomes 5
    // steps of 0.917, and the first node lies at about 1.29 of 10.
    const double g = i * alle / n;
    // Behind the meeting point the place is measured from the end, and turned round.
    anteile.push_back(g < vorn ? anfang.ort(g) / laenge : 1 - ende.ort(alle - g) / laenge);
  }
  return anteile;
}

}  // namespace korvex
