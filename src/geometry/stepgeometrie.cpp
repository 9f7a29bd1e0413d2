#include "geometry/stepgeometrie.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <utility>

#include "geometry/stepdatei.h"
#include "model/protokoll.h"
#include "model/text.h"

namespace korvex {

namespace {

double winkelmass = 1;  // of the file, in radians

Vektor richtung_lesen(int nummer) {
  const Stepsatz s = stepsatz_lesen(nummer);
  const Stepwert& werte = s.teile.empty() ? Stepwert()[0] : s.teile[0][1];
  return {werte[0].zahl, werte[1].zahl, werte[2].zahl};
}
Vektor punkt_lesen(int nummer) {
  const int punkt = stepsatz_lesen(nummer).feld("VERTEX_POINT", 1).verweis;
  return richtung_lesen(punkt ? punkt : nummer);
}
struct Strecke {
  Vektor richtung;
  double laenge;
};
Strecke strecke_lesen(int nummer) {
  const Stepsatz s = stepsatz_lesen(nummer);
  return {normiert(richtung_lesen(s.feld("VECTOR", 1).verweis)), s.feld("VECTOR", 2).zahl};
}

// The knots, each as often as its multiplicity says, from 0 to 1.
Spline spline_lesen(int grad, const Stepwert& vielfachheiten, const Stepwert& werte) {
  Spline s;
  s.ordnung = grad + 1;
  for (std::size_t i = 0; i < werte.liste.size(); ++i)
    s.traeger.insert(s.traeger.end(), std::clamp(static_cast<int>(vielfachheiten[i].zahl), 0, groesste_splineordnung),
                     werte[i].zahl);
  if (s.traeger.empty()) return s;
  const double von = s.traeger.front(), weite = s.traeger.back() - von;
  for (double& t : s.traeger) t = (t - von) / weite;
  return s;
}

// A spline with weights comes in several parts. One behind the other, behind a name, they have the fields of the simple kind.
std::vector<Stepwert> splinefelder(const Stepsatz& s, const std::string& art) {
  const Stepwert& ganz = s.teil(art + "_WITH_KNOTS");
  if (!s.hat(art)) return ganz.liste;
  std::vector<Stepwert> felder = {{}};
  for (const Stepwert* teil : {&s.teil(art), &ganz}) felder.insert(felder.end(), teil->liste.begin(), teil->liste.end());
  return felder;
}

Splinepunkt gewichtet(int punkt, const Stepwert* gewicht) {
  const Vektor p = richtung_lesen(punkt);
  const double w = gewicht ? gewicht->zahl : 1;
  return {w * p.x, w * p.y, w * p.z, w};
}

// What an edge or a trimmed curve says about its ends; without them a curve is taken whole.
struct Enden {
  bool vorhanden = false;
  Vektor anfang = {}, ende = {};
};

bool gerade_einlesen(const Stepsatz& s, const Enden& enden, Grundlinie& l) {
  const Vektor p = richtung_lesen(s.feld("LINE", 1).verweis);
  const Strecke strecke = strecke_lesen(s.feld("LINE", 2).verweis);
  l.typ = GERADE;
  l.anfangspunkt = enden.vorhanden ? enden.anfang : p;
  l.endpunkt = enden.vorhanden ? enden.ende : p + strecke.laenge * strecke.richtung;
  return true;
}

bool bogen_einlesen(const Stepsatz& s, const Enden& enden, Grundlinie& l) {
  l.typ = s.hat("CIRCLE") ? KREIS : ELLIPSE;
  const Stepwert& felder = s.teile[0];
  l.achsen = achsen_lesen(felder[1].verweis);
  l.radius[0] = felder[2].zahl, l.radius[1] = l.typ == KREIS ? l.radius[0] : felder[3].zahl;
  l.anfangspunkt = l.endpunkt = l.achsen.ursprung + l.radius[0] * l.achsen.x;
  if (enden.vorhanden) l.anfangspunkt = enden.anfang, l.endpunkt = enden.ende;
  return l.radius[0] > 0 && l.radius[1] > 0;
}

// Two pieces of a closed spline, joined where it begins: the edge runs across that place.
void ueber_den_anfang_zuschneiden(Grundlinie& l, double von, double bis) {
  Grundlinie erste = l, zweite = l;
  spline_zuschneiden(erste, von, 1);
  spline_zuschneiden(zweite, 0, bis);
  const double teil = (1 - von) / (1 - von + bis);
  l.spline.traeger.clear();
  for (std::size_t i = 0; i + 1 < erste.spline.traeger.size(); ++i) l.spline.traeger.push_back(teil * erste.spline.traeger[i]);
  for (std::size_t i = l.spline.ordnung; i < zweite.spline.traeger.size(); ++i)
    l.spline.traeger.push_back(teil + (1 - teil) * zweite.spline.traeger[i]);
  l.punkte = std::move(erste.punkte);
  l.punkte.insert(l.punkte.end(), zweite.punkte.begin() + 1, zweite.punkte.end());
}

// After a cut a curve is often longer than its edge.
void auf_enden_zuschneiden(const Enden& enden, Grundlinie& l) {
  constexpr double gleich = 1e-7;
  const bool geschlossen = laenge(ort(l.punkte.front()) - ort(l.punkte.back())) <= gleich * linienlaenge(l, 10);
  if (geschlossen && enden.anfang == enden.ende) return;
  double von = naechster_linienparameter(l, enden.anfang), bis = naechster_linienparameter(l, enden.ende);
  if (geschlossen && von > 1 - gleich) von = 0;
  if (geschlossen && bis < gleich) bis = 1;
  if (von < gleich && bis > 1 - gleich) return;
  if (von < bis)
    spline_zuschneiden(l, von, bis);
  else if (geschlossen && von > bis)
    ueber_den_anfang_zuschneiden(l, von, bis);
}

bool splinelinie_einlesen(const Stepsatz& s, const Enden& enden, Grundlinie& l) {
  const std::vector<Stepwert> felder = splinefelder(s, "B_SPLINE_CURVE");
  if (felder.size() < 8) return false;
  const Stepwert& gewichte = s.feld("RATIONAL_B_SPLINE_CURVE", 0);
  l.typ = gewichte.liste.empty() ? SPLINELINIE : RATIONALE_SPLINELINIE;
  l.spline = spline_lesen(static_cast<int>(felder[1].zahl), felder[6], felder[7]);
  for (std::size_t i = 0; i < felder[2].liste.size(); ++i)
    l.punkte.push_back(gewichtet(felder[2][i].verweis, gewichte.liste.empty() ? nullptr : &gewichte[i]));
  if (!spline_gueltig(l.spline) || static_cast<int>(l.punkte.size()) != l.spline.punktanzahl()) return false;
  const double von = l.spline.traeger[l.spline.ordnung - 1], bis = l.spline.traeger[l.spline.punktanzahl()];
  if (von > 0 || bis < 1) spline_zuschneiden(l, von, bis);
  if (!enden.vorhanden) return true;
  // Cut as the curve itself runs, whichever way edge and face go along it.
  const bool gegensinnig = std::exchange(l.gegensinnig, false), rueckwaerts = std::exchange(l.rueckwaerts, false);
  auf_enden_zuschneiden(gegensinnig ? Enden{true, enden.ende, enden.anfang} : enden, l);
  l.gegensinnig = gegensinnig, l.rueckwaerts = rueckwaerts;
  return true;
}

constexpr struct {
  const char* name;
  bool (*einlesen)(const Stepsatz&, const Enden&, Grundlinie&);
} linienarten[] = {
    {"LINE", gerade_einlesen},
    {"CIRCLE", bogen_einlesen},
    {"ELLIPSE", bogen_einlesen},
    {"B_SPLINE_CURVE_WITH_KNOTS", splinelinie_einlesen},
};

// A curve that is given on surfaces, too, names the one in space first.
Stepsatz raumkurve_lesen(int nummer) {
  constexpr int groesste_tiefe = 10;
  Stepsatz s = stepsatz_lesen(nummer);
  for (int i = 0; i < groesste_tiefe; ++i) {
    const std::string& art = s.art();
    if (art != "SURFACE_CURVE" && art != "SEAM_CURVE" && art != "INTERSECTION_CURVE") break;
    s = stepsatz_lesen(s.teile[0][1].verweis);
  }
  return s;
}

bool linie_einlesen(const Stepsatz& s, const Enden& enden, Grundlinie& l) {
  l.nummer = s.nummer;
  for (const auto& [name, einlesen] : linienarten)
    if (s.hat(name)) return einlesen(s, enden, l);
  return false;
}

bool kante_einlesen(int nummer, bool umgekehrt, Grundlinie& l) {
  const Stepsatz orientiert = stepsatz_lesen(nummer);
  const Stepsatz s = stepsatz_lesen(orientiert.feld("ORIENTED_EDGE", 3).verweis);
  const Stepwert& kante = s.teil("EDGE_CURVE");
  l.rueckwaerts = (orientiert.feld("ORIENTED_EDGE", 4).text == "F") != umgekehrt;
  l.gegensinnig = kante[4].text == "F";
  l.anfang = kante[1].verweis, l.ende = kante[2].verweis;
  if (!l.anfang || !l.ende) return false;
  const Vektor anfang = punkt_lesen(l.anfang), ende = l.anfang == l.ende ? anfang : punkt_lesen(l.ende);
  return linie_einlesen(raumkurve_lesen(kante[3].verweis), {true, anfang, ende}, l);
}

bool schleife_einlesen(int nummer, std::vector<Grundlinie>& linien) {
  const Stepsatz rand = stepsatz_lesen(nummer);
  if (rand.teile.empty()) return false;
  const Stepsatz schleife = stepsatz_lesen(rand.teile[0][1].verweis);
  if (schleife.hat("VERTEX_LOOP")) return true;  // a point, where there is no edge
  std::vector<Stepwert> kanten = schleife.feld("EDGE_LOOP", 1).liste;
  const bool umgekehrt = rand.teile[0][2].text == "F";
  if (umgekehrt) std::ranges::reverse(kanten);
  for (const Stepwert& kante : kanten) {
    linien.emplace_back();
    if (!kante_einlesen(kante.verweis, umgekehrt, linien.back())) return false;
  }
  return !kanten.empty();
}

bool achsenflaeche_einlesen(const Stepsatz& s, Grundflaeche& f) {
  const Stepwert& felder = s.teile[0];
  f.achsen = achsen_lesen(felder[1].verweis);
  f.radius[0] = felder[2].zahl, f.radius[1] = f.typ == KEGEL || f.typ == TORUS ? felder[3].zahl : 0;
  if (f.typ == EBENE) return true;
  if (f.typ != KEGEL) return f.radius[0] > 0 && (f.typ != TORUS || f.radius[1] > 0);
  f.radius[1] *= winkelmass;
  if (!(f.radius[1] > 0 && f.radius[1] < std::numbers::pi / 2)) return false;
  if (f.radius[0] == 0) {  // measured at its tip: go on to where it has one
    f.radius[0] = 1;
    f.achsen.ursprung = f.achsen.ursprung + 1 / std::tan(f.radius[1]) * f.achsen.z;
  }
  return true;
}

bool splineflaeche_einlesen(const Stepsatz& s, Grundflaeche& f) {
  const std::vector<Stepwert> felder = splinefelder(s, "B_SPLINE_SURFACE");
  if (felder.size() < 12) return false;
  const Stepwert& gewichte = s.feld("RATIONAL_B_SPLINE_SURFACE", 0);
  if (!gewichte.liste.empty()) f.typ = RATIONALE_SPLINEFLAECHE;
  for (int c = 0; c < 2; ++c) f.spline[c] = spline_lesen(static_cast<int>(felder[1 + c].zahl), felder[8 + c], felder[10 + c]);
  for (std::size_t i = 0; i < felder[3].liste.size(); ++i)
    for (std::size_t j = 0; j < felder[3][i].liste.size(); ++j)
      f.punkte.push_back(gewichtet(felder[3][i][j].verweis, gewichte.liste.empty() ? nullptr : &gewichte[i][j]));
  return spline_gueltig(f.spline[0]) && spline_gueltig(f.spline[1]) &&
         f.punkte.size() == static_cast<std::size_t>(f.spline[0].punktanzahl()) * f.spline[1].punktanzahl();
}

bool kurvenflaeche_einlesen(const Stepsatz& s, Grundflaeche& f) {
  const Stepwert& felder = s.teile[0];
  if (!linie_einlesen(raumkurve_lesen(felder[1].verweis), {}, f.linie)) return false;
  if (f.typ == DREHFLAECHE) {
    f.achsen = achsen_lesen(felder[2].verweis);
    return true;
  }
  const Strecke strecke = strecke_lesen(felder[2].verweis);
  f.achsen = achsen_bestimmen({0, 0, 0}, strecke.richtung, {0, 0, 0});
  f.weg = strecke.laenge;
  return f.weg > 0;
}

constexpr struct {
  const char* name;
  Flaechentyp typ;
  bool (*einlesen)(const Stepsatz&, Grundflaeche&);
} flaechenarten[] = {
    {"PLANE", EBENE, achsenflaeche_einlesen},
    {"CYLINDRICAL_SURFACE", ZYLINDER, achsenflaeche_einlesen},
    {"CONICAL_SURFACE", KEGEL, achsenflaeche_einlesen},
    {"SPHERICAL_SURFACE", KUGEL, achsenflaeche_einlesen},
    {"TOROIDAL_SURFACE", TORUS, achsenflaeche_einlesen},
    {"B_SPLINE_SURFACE_WITH_KNOTS", SPLINEFLAECHE, splineflaeche_einlesen},
    {"SURFACE_OF_LINEAR_EXTRUSION", ZUGFLAECHE, kurvenflaeche_einlesen},
    {"SURFACE_OF_REVOLUTION", DREHFLAECHE, kurvenflaeche_einlesen},
};

bool grundflaeche_einlesen(int nummer, Grundflaeche& f) {
  const Stepsatz s = stepsatz_lesen(nummer);
  for (const auto& [name, typ, einlesen] : flaechenarten) {
    if (!s.hat(name)) continue;
    f.typ = typ;
    if (!einlesen(s, f)) return false;
    flaeche_vorbereiten(f);
    return true;
  }
  return false;
}

// The end of a trimmed curve: a point, or a parameter of the basis curve.
Vektor schnittpunkt_lesen(const Stepwert& angaben, const Stepsatz& basis, const Grundlinie& ganze, int* nummer) {
  double parameter = 0;
  for (const Stepwert& w : angaben.liste) {
    if (w.verweis) return *nummer = w.verweis, punkt_lesen(w.verweis);
    if (w.text == "PARAMETER_VALUE") parameter = w[0].zahl;
  }
  if (ganze.typ == GERADE) return linienpunkt_bestimmen(ganze, parameter);
  if (ganze.typ <= ELLIPSE) return linienpunkt_bestimmen(ganze, parameter * winkelmass / (2 * std::numbers::pi));
  const std::vector<Stepwert> felder = splinefelder(basis, "B_SPLINE_CURVE");
  const double von = felder[7].liste.front().zahl, bis = felder[7].liste.back().zahl;
  return linienpunkt_bestimmen(ganze, (parameter - von) / (bis - von));
}

}  // namespace

Achsen achsen_lesen(int nummer) {
  const Stepsatz s = stepsatz_lesen(nummer);
  const Stepwert& w = s.teil(s.hat("AXIS1_PLACEMENT") ? "AXIS1_PLACEMENT" : "AXIS2_PLACEMENT_3D");
  return achsen_bestimmen(richtung_lesen(w[1].verweis), richtung_lesen(w[2].verweis), richtung_lesen(w[3].verweis));
}

void winkelmass_bestimmen() {
  winkelmass = 1;
  for (const int nummer : stepsaetze_suchen("CONVERSION_BASED_UNIT")) {
    std::string name = stepsatz_lesen(nummer).feld("CONVERSION_BASED_UNIT", 0).text;
    for (char& c : name)
      if (c >= 'a' && c <= 'z') c = static_cast<char>(c - 'a' + 'A');
    if (name.find("DEGREE") != std::string::npos) winkelmass = std::numbers::pi / 180;
  }
}

bool stepflaeche_lesen(int nummer, Stepflaeche* flaeche) {
  *flaeche = {};
  const Stepsatz s = stepsatz_lesen(nummer);
  if (s.teile.empty()) return false;
  const Stepwert& felder = s.teile[0];
  flaeche->flaeche.nummer = nummer;
  debug(formatiert("  ADVANCED FACE #%i vom Typ %s einlesen", nummer, stepsatz_lesen(felder[2].verweis).art()));
  if (!grundflaeche_einlesen(felder[2].verweis, flaeche->flaeche)) return false;
  flaeche->sinn = felder[3].text == "F" ? -1 : 1;
  // A turned curve has the angle as its second parameter: that turns the surface over.
  if (flaeche->flaeche.typ == DREHFLAECHE) flaeche->sinn *= -1;
  return std::ranges::all_of(felder[1].liste,
                             [&](const Stepwert& rand) { return schleife_einlesen(rand.verweis, flaeche->linien); });
}

bool steplinie_lesen(int nummer, Grundlinie* linie) {
  *linie = {};
  const Stepsatz s = raumkurve_lesen(nummer);
  if (!s.hat("TRIMMED_CURVE")) return linie_einlesen(s, {}, *linie);
  const Stepwert& felder = s.teile[0];
  const Stepsatz basis = raumkurve_lesen(felder[1].verweis);
  debug(formatiert("  TRIMMED CURVE #%i vom Typ %s einlesen", nummer, basis.art()));
  Grundlinie ganze;
  if (!linie_einlesen(basis, {}, ganze)) return false;
  Enden enden = {true};
  enden.anfang = schnittpunkt_lesen(felder[2], basis, ganze, &linie->anfang);
  enden.ende = schnittpunkt_lesen(felder[3], basis, ganze, &linie->ende);
  if (felder[4].text == "F") {  // the same as a curve from the second end to the first one, run backwards
    std::swap(enden.anfang, enden.ende);
    std::swap(linie->anfang, linie->ende);
    linie->rueckwaerts = true;
  }
  return linie_einlesen(basis, enden, *linie);
}

}  // namespace korvex
