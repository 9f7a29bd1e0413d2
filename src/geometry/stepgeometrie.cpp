/*
 * Turns records into curves and faces, with lengths in units of the model and angles in radians.
 * einheiten_bestimmen works out the units of the file, einheiten_waehlen picks those of one item,
 * and stepflaeche_lesen or steplinie_lesen then reads it; the order matters, because points, radii
 * and angles are multiplied by the shared einheiten as they are read. Kinds of curves and surfaces
 * are looked up by name in two tables, whose functions fill a Grundlinie or a Grundflaeche. For a
 * face, turned surfaces are then recognized as simpler ones, and cones and balls get a circle or
 * an axis that suits their edges.
 */
#include "geometry/stepgeometrie.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <iterator>
#include <numbers>
#include <unordered_map>
#include <utility>

#include "geometry/stepdatei.h"
#include "model/protokoll.h"
#include "model/text.h"
#include "platform/buchstaben.h"

namespace korvex {

namespace {

struct Einheiten {
  double laenge = 1;  // in units of the model
  double winkel = 1;  // in radians
};
Einheiten einheiten;                             // of what is being read
Einheiten uebliche_einheiten;                    // of the file
std::unordered_map<int, Einheiten> abweichende;  // of single faces, curves and representations

// Directions stay without a unit; punkt_lesen scales the same three numbers. Field 0 of such a
// record is its name, so the numbers are in field 1, and one that is missing reads as 0.
Vektor richtung_lesen(int nummer) {
  const Stepsatz s = stepsatz_lesen(nummer);
  const Stepwert& werte = s.teile.empty() ? Stepwert()[0] : s.teile[0][1];
  return {werte[0].zahl, werte[1].zahl, werte[2].zahl};
}
Vektor punkt_lesen(int nummer) {
  // Takes a vertex, which refers to its point, as well as the point itself.
  const int punkt = stepsatz_lesen(nummer).feld("VERTEX_POINT", 1).verweis;
  return einheiten.laenge * richtung_lesen(punkt ? punkt : nummer);
}
struct Strecke {
  Vektor richtung;
  double laenge;
};
Strecke strecke_lesen(int nummer) {
  const Stepsatz s = stepsatz_lesen(nummer);
  return {normiert(richtung_lesen(s.feld("VECTOR", 1).verweis)), einheiten.laenge * s.feld("VECTOR", 2).zahl};
}

// The fields of a spline from its name on, whichever way the file writes it: with weights it comes in several parts.
Stepwert splinefelder(const Stepsatz& s, const std::string& form) {
  const std::string art = "B_SPLINE_" + form, mit_knoten = art + "_WITH_KNOTS";
  if (!s.hat(art)) return s.teile[0];
  Stepwert felder;
  // Split into parts, the record has no name in front of the degree. The empty first entry makes
  // up for it, so that in both forms of a curve degree, points, multiplicities and knots are
  // fields 1, 2, 6 and 7; for a surface they begin at 1, 3, 8 and 10.
  felder.liste = {{}};
  for (const Stepwert* teil : {&s.teil(art), &s.teil(mit_knoten)})
    felder.liste.insert(felder.liste.end(), teil->liste.begin(), teil->liste.end());
  return felder;
}

// Each knot as often as its multiplicity says. Some kinds of splines leave them out, and count from 0 on:
//
//   QUASI_UNIFORM   0 0 0 1 2 3 3 3        UNIFORM   -2 -1 0 1 2 3 4 5        BEZIER   0 0 0 1 1 2 2 2
std::vector<double> knoten_lesen(const Stepsatz& s, const std::string& form, int grad, int punkte, const Stepwert& vielfachheiten,
                                 const Stepwert& werte) {
  std::vector<double> knoten;
  // The multiplicity is kept between 0 and the highest order: a negative one would become a huge
  // count for insert.
  for (std::size_t i = 0; i < werte.liste.size(); ++i)
    knoten.insert(knoten.end(), std::clamp(static_cast<int>(vielfachheiten[i].zahl), 0, groesste_splineordnung), werte[i].zahl);
  if (!knoten.empty() || grad < 1 || grad >= groesste_splineordnung) return knoten;
  // The rows above have degree 2 and five points, so 8 knots. For BEZIER i = 3 gives (3 - 1) / 2 =
  // 1, and i = 7 gives 3, held at (5 - 1) / 2 = 2.
  for (int i = 0; i <= punkte + grad; ++i)
    if (s.hat("BEZIER_" + form))
      knoten.push_back(std::clamp((i - 1) / grad, 0, (punkte - 1) / grad));
    else
      knoten.push_back(s.hat("UNIFORM_" + form) ? i - grad : std::clamp(i - grad, 0, punkte - grad));
  return knoten;
}

std::vector<double> linienknoten_lesen(const Stepsatz& s, const Stepwert& felder) {
  return knoten_lesen(s, "CURVE", static_cast<int>(felder[1].zahl), static_cast<int>(felder[2].liste.size()), felder[6],
                      felder[7]);
}

// Scales the knots to 0..1, as the rest counts on: 2 in a row from 0 to 4 becomes 0.5. Without
// knots the spline is empty, and the callers leave it to spline_gueltig to judge.
Spline spline_anlegen(int grad, std::vector<double> knoten) {
  if (knoten.empty()) return {};
  const double von = knoten.front(), weite = knoten.back() - von;
  for (double& t : knoten) t = (t - von) / weite;
  return {grad + 1, std::move(knoten)};
}

// Knots may run on beyond the ends of what they describe, above all where that closes. Between these two it lies.
std::array<double, 2> splinebereich(const Spline& s) { return {s.traeger[s.ordnung - 1], s.traeger[s.punktanzahl()]}; }

// Points go in multiplied by their weight: (2, 0, 0) with weight 0.5 is stored as (1, 0, 0, 0.5).
// Without weights it is 1.
Splinepunkt gewichtet(int punkt, const Stepwert* gewicht) {
  const Vektor p = punkt_lesen(punkt);
  const double w = gewicht ? gewicht->zahl : 1;
  return {w * p.x, w * p.y, w * p.z, w};
}

// What an edge or a trimmed curve says about its ends; without them a curve is taken whole.
struct Enden {
  bool vorhanden = false;
  Vektor anfang = {}, ende = {};
};

bool gerade_einlesen(const Stepsatz& s, const Enden& enden, Grundlinie& l) {
  const Vektor p = punkt_lesen(s.feld("LINE", 1).verweis);
  const Strecke strecke = strecke_lesen(s.feld("LINE", 2).verweis);
  l.typ = GERADE;
  l.anfangspunkt = enden.vorhanden ? enden.anfang : p;
  // With no ends the line is one length of its vector, so its parameter from 0 to 1 matches that
  // of the file.
  l.endpunkt = enden.vorhanden ? enden.ende : p + strecke.laenge * strecke.richtung;
  return true;
}

bool bogen_einlesen(const Stepsatz& s, const Enden& enden, Grundlinie& l) {
  l.typ = s.hat("CIRCLE") ? KREIS : ELLIPSE;
  const Stepwert& felder = s.teile[0];
  l.achsen = achsen_lesen(felder[1].verweis);
  l.radius[0] = einheiten.laenge * felder[2].zahl, l.radius[1] = l.typ == KREIS ? l.radius[0] : einheiten.laenge * felder[3].zahl;
  // Equal ends stand for the whole turn, which begins on the x axis.
  l.anfangspunkt = l.endpunkt = l.achsen.ursprung + l.radius[0] * l.achsen.x;
  if (enden.vorhanden) l.anfangspunkt = enden.anfang, l.endpunkt = enden.ende;
  return l.radius[0] > 0 && l.radius[1] > 0;
}

// Hyperbolas lie where a flat cuts a cone, as on every hexagon nut. Along y both know their parameter.
struct Kegelschnitt {
  bool hyperbel;
  Achsen achsen;
  double a, b;
  explicit Kegelschnitt(const Stepsatz& s) : hyperbel(s.hat("HYPERBOLA")), achsen(achsen_lesen(s.teile[0][1].verweis)) {
    // A parabola is (a t t, 2 a t), so with b = 2 a both kinds get their parameter back from y /
    // b.
    a = einheiten.laenge * s.teile[0][2].zahl, b = hyperbel ? einheiten.laenge * s.teile[0][3].zahl : 2 * a;
  }
  double parameter(const Vektor& punkt) const {
    const double y = punktprodukt(punkt - achsen.ursprung, achsen.y) / b;
    return hyperbel ? std::asinh(y) : y;
  }
  Vektor punkt(double t) const {
    return in_lage(achsen, hyperbel ? Vektor{a * std::cosh(t), b * std::sinh(t), 0} : Vektor{a * t * t, b * t, 0});
  }
  // Where the tangents at von and bis meet. For a parabola with a = 1 from t = 0 to 2 that is (0,
  // 2), between the points (0, 0) and (4, 4). With the weight w the three points give the curve
  // exactly, not just nearly.
  Splinepunkt tangentenschnitt(double von, double bis) const {  // with its weight: the middle one of three points
    const double m = (von + bis) / 2, w = hyperbel ? std::cosh((bis - von) / 2) : 1;
    const Vektor p =
        in_lage(achsen, hyperbel ? Vektor{a * std::cosh(m) / w, b * std::sinh(m) / w, 0} : Vektor{a * von * bis, b * m, 0});
    return {w * p.x, w * p.y, w * p.z, w};
  }
};

// Becomes a spline, in several pieces where the arms of a hyperbola are long: its points would crowd at the bend.
bool kegelschnitt_einlesen(const Stepsatz& s, const Enden& enden, Grundlinie& l) {
  const Kegelschnitt k(s);
  double von = 0, bis = 1;
  if (enden.vorhanden) von = k.parameter(enden.anfang), bis = k.parameter(enden.ende);
  // When the edge runs against the curve, the spline is still built the way the curve goes;
  // gegensinnig stays set and tells the direction.
  if (l.gegensinnig) std::swap(von, bis);
  if (!(k.a > 0 && k.b > 0 && std::abs(bis - von) > 0)) return false;
  // A piece spans 2 of the parameter at most, unless that took more than a hundred pieces: from -3
  // to 2 it takes ceil(2.5) = 3.
  const int teile = k.hyperbel ? static_cast<int>(std::clamp(std::ceil(std::abs(bis - von) / 2), 1., 100.)) : 1;
  const auto parameter = [=](int i) { return von + (bis - von) * i / teile; };
  l.typ = RATIONALE_SPLINELINIE;
  l.spline = {3, {0}};
  for (int i = 0; i <= teile; ++i) {
    const Vektor p = k.punkt(parameter(i));
    l.punkte.push_back({p.x, p.y, p.z, 1});
    if (i < teile) l.punkte.push_back(k.tangentenschnitt(parameter(i), parameter(i + 1)));
    // The inner knots come twice, so neighbouring pieces share one point. Two pieces have the
    // knots 0 0 0 0.5 0.5 1 1 1: eight less the order 3 makes the five points.
    l.spline.traeger.insert(l.spline.traeger.end(), 2, static_cast<double>(i) / teile);
  }
  l.spline.traeger.push_back(1);
  return true;
}

// Two pieces of a closed spline, joined where it begins: the edge runs across that place.
void ueber_den_anfang_zuschneiden(Grundlinie& l, double von, double bis) {
  Grundlinie erste = l, zweite = l;
  spline_zuschneiden(erste, von, 1);
  spline_zuschneiden(zweite, 0, bis);
  // The join gets the parameter that matches the lengths: from 0.8 across the beginning to 0.3 the
  // pieces are 0.2 and 0.3 long, so teil is 0.4.
  const double teil = (1 - von) / (1 - von + bis);
  l.spline.traeger.clear();
  // The last knot of the first piece and as many as the order from the second one are left out.
  // teil then stands order - 1 times, and the common point is kept once: knots less order still
  // gives the number of points.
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
  // The joint of a closed curve is parameter 0 as well as 1, and the search may return either one:
  // as a beginning it has to be 0, as an end 1.
  if (geschlossen && von > 1 - gleich) von = 0;
  if (geschlossen && bis < gleich) bis = 1;
  if (von < gleich && bis > 1 - gleich) return;
  if (von < bis)
    spline_zuschneiden(l, von, bis);
  else if (geschlossen && von > bis)
    ueber_den_anfang_zuschneiden(l, von, bis);
}

bool splinelinie_einlesen(const Stepsatz& s, const Enden& enden, Grundlinie& l) {
  const Stepwert felder = splinefelder(s, "CURVE");
  const Stepwert& gewichte = s.feld("RATIONAL_B_SPLINE_CURVE", 0);
  l.typ = gewichte.liste.empty() ? SPLINELINIE : RATIONALE_SPLINELINIE;
  l.spline = spline_anlegen(static_cast<int>(felder[1].zahl), linienknoten_lesen(s, felder));
  for (std::size_t i = 0; i < felder[2].liste.size(); ++i)
    l.punkte.push_back(gewichtet(felder[2][i].verweis, gewichte.liste.empty() ? nullptr : &gewichte[i]));
  if (!spline_gueltig(l.spline) || static_cast<int>(l.punkte.size()) != l.spline.punktanzahl()) return false;
  // For the UNIFORM row above, scaled to 0..1, this is 2/7 to 5/7. Cutting first makes 0 and 1 the
  // ends of the curve itself, which the search for the ends of the edge refers to.
  const auto [von, bis] = splinebereich(l.spline);
  if (von > 0 || bis < 1) spline_zuschneiden(l, von, bis);
  if (!enden.vorhanden) return true;
  // Cut as the curve itself runs, whichever way edge and face go along it.
  const bool gegensinnig = std::exchange(l.gegensinnig, false), rueckwaerts = std::exchange(l.rueckwaerts, false);
  // With both flags off, parameters count along the bare curve. The ends are swapped to match, and
  // the flags come back after the cut.
  auf_enden_zuschneiden(gegensinnig ? Enden{true, enden.ende, enden.anfang} : enden, l);
  l.gegensinnig = gegensinnig, l.rueckwaerts = rueckwaerts;
  return true;
}

// One of these names among the parts is enough, so splines with weights are found by
// B_SPLINE_CURVE_WITH_KNOTS or the like. The first row that fits decides.
constexpr struct {
  const char* name;
  bool (*einlesen)(const Stepsatz&, const Enden&, Grundlinie&);
} linienarten[] = {
    {"LINE", gerade_einlesen},
    {"CIRCLE", bogen_einlesen},
    {"ELLIPSE", bogen_einlesen},
    {"HYPERBOLA", kegelschnitt_einlesen},
    {"PARABOLA", kegelschnitt_einlesen},
    {"B_SPLINE_CURVE_WITH_KNOTS", splinelinie_einlesen},
    {"QUASI_UNIFORM_CURVE", splinelinie_einlesen},
    {"UNIFORM_CURVE", splinelinie_einlesen},
    {"BEZIER_CURVE", splinelinie_einlesen},
};

// A curve that is given on surfaces, too, names the one in space first.
Stepsatz raumkurve_lesen(int nummer) {
  // Ends the search where records refer to each other in a circle.
  constexpr int groesste_tiefe = 10;
  Stepsatz s = stepsatz_lesen(nummer);
  for (int i = 0; i < groesste_tiefe; ++i) {
    const std::string& art = s.art();
    if (art != "SURFACE_CURVE" && art != "SEAM_CURVE" && art != "INTERSECTION_CURVE") break;
    s = stepsatz_lesen(s.teile[0][1].verweis);
  }
  return s;
}

// rueckwaerts and gegensinnig have to be set before, because functions of the table read them.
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
  // Two reversals cancel out: an edge marked F in a loop that is itself turned over runs forwards.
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
  // A reversed loop is run from its last edge to its first; kante_einlesen turns over the single
  // edges.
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
  f.radius[0] = einheiten.laenge * felder[2].zahl;
  if (f.typ == KEGEL) {
    f.radius[1] = einheiten.winkel * felder[3].zahl;
    return f.radius[0] >= 0 && f.radius[1] > 0 && f.radius[1] < std::numbers::pi / 2;
  }
  if (f.typ == TORUS) f.radius[1] = einheiten.laenge * felder[3].zahl;
  return f.typ == EBENE || (f.radius[0] > 0 && (f.typ != TORUS || f.radius[1] > 0));
}

void splineflaeche_zuschneiden(Grundflaeche& f, int c) {
  const Spline alt = f.spline[c];
  const auto [von, bis] = splinebereich(alt);
  if (von <= 0 && bis >= 1) return;
  const int n = alt.punktanzahl(), reihen = f.spline[1 - c].punktanzahl();
  std::vector<std::vector<Splinepunkt>> neue;
  // Each row of points along c is cut like a curve of its own, beginning with the old knots; the
  // new knots are the same for each row.
  for (int r = 0; r < reihen; ++r) {
    Grundlinie reihe;
    reihe.spline = alt;
    // The second direction runs fastest: point (i, j) is at i * nv + j. Rows along the first
    // direction thus step by reihen.
    for (int i = 0; i < n; ++i) reihe.punkte.push_back(f.punkte[c == 0 ? i * reihen + r : r * n + i]);
    spline_zuschneiden(reihe, von, bis);
    f.spline[c] = reihe.spline;
    neue.push_back(std::move(reihe.punkte));
  }
  f.punkte.clear();
  const int nu = f.spline[0].punktanzahl(), nv = f.spline[1].punktanzahl();
  for (int i = 0; i < nu; ++i)
    for (int j = 0; j < nv; ++j) f.punkte.push_back(c == 0 ? neue[j][i] : neue[i][j]);
}

bool splineflaeche_einlesen(const Stepsatz& s, Grundflaeche& f) {
  const Stepwert felder = splinefelder(s, "SURFACE");
  const Stepwert& gewichte = s.feld("RATIONAL_B_SPLINE_SURFACE", 0);
  if (!gewichte.liste.empty()) f.typ = RATIONALE_SPLINEFLAECHE;
  const std::size_t anzahl[] = {felder[3].liste.size(), felder[3][0].liste.size()};
  for (int c = 0; c < 2; ++c) {
    const int grad = static_cast<int>(felder[1 + c].zahl);
    f.spline[c] =
        spline_anlegen(grad, knoten_lesen(s, "SURFACE", grad, static_cast<int>(anzahl[c]), felder[8 + c], felder[10 + c]));
  }
  for (std::size_t i = 0; i < felder[3].liste.size(); ++i)
    for (std::size_t j = 0; j < felder[3][i].liste.size(); ++j)
      f.punkte.push_back(gewichtet(felder[3][i][j].verweis, gewichte.liste.empty() ? nullptr : &gewichte[i][j]));
  if (!spline_gueltig(f.spline[0]) || !spline_gueltig(f.spline[1]) ||
      f.punkte.size() != static_cast<std::size_t>(f.spline[0].punktanzahl()) * f.spline[1].punktanzahl())
    return false;
  for (const int c : {0, 1}) splineflaeche_zuschneiden(f, c);
  return true;
}

bool kurvenflaeche_einlesen(const Stepsatz& s, Grundflaeche& f) {
  const Stepwert& felder = s.teile[0];
  if (!steplinie_lesen(felder[1].verweis, &f.linie)) return false;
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
    {"DEGENERATE_TOROIDAL_SURFACE", TORUS, achsenflaeche_einlesen},
    {"B_SPLINE_SURFACE_WITH_KNOTS", SPLINEFLAECHE, splineflaeche_einlesen},
    {"QUASI_UNIFORM_SURFACE", SPLINEFLAECHE, splineflaeche_einlesen},
    {"UNIFORM_SURFACE", SPLINEFLAECHE, splineflaeche_einlesen},
    {"BEZIER_SURFACE", SPLINEFLAECHE, splineflaeche_einlesen},
    {"SURFACE_OF_LINEAR_EXTRUSION", ZUGFLAECHE, kurvenflaeche_einlesen},
    {"SURFACE_OF_REVOLUTION", DREHFLAECHE, kurvenflaeche_einlesen},
};

bool grundflaeche_einlesen(int nummer, Grundflaeche& f) {
  const Stepsatz s = stepsatz_lesen(nummer);
  for (const auto& [name, typ, einlesen] : flaechenarten) {
    if (!s.hat(name)) continue;
    f.typ = typ;
    return einlesen(s, f);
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
  // linienpunkt_bestimmen counts a whole turn as 1, so 90 in degrees gives 0.25. The comparison
  // relies on the spline kinds standing behind ELLIPSE in the enum.
  if (ganze.typ <= ELLIPSE) return linienpunkt_bestimmen(ganze, parameter * einheiten.winkel / (2 * std::numbers::pi));
  if (basis.hat("HYPERBOLA") || basis.hat("PARABOLA")) return Kegelschnitt(basis).punkt(parameter);
  // The parameter refers to the knots of the file, but ganze is scaled to 0..1 and cut to its
  // range. For the QUASI_UNIFORM row above that range is 0 to 3, so 1.5 becomes 0.5.
  const std::vector<double> knoten = linienknoten_lesen(basis, splinefelder(basis, "CURVE"));
  const std::size_t grad = ganze.spline.ordnung - 1;
  const double von = knoten[grad], bis = knoten[knoten.size() - 1 - grad];
  return linienpunkt_bestimmen(ganze, (parameter - von) / (bis - von));
}

Vektor weitester_randpunkt(const Achsen& achsen, const std::vector<Grundlinie>& linien) {
  Vektor weitester = achsen.ursprung;
  double abstand = 0;
  for (const Grundlinie& l : linien)
    for (const double t : {0., 0.5, 1.}) {
      const Vektor p = linienpunkt_bestimmen(l, t);
      if (const double d = laenge(kreuzprodukt(p - achsen.ursprung, achsen.z)); d > abstand) abstand = d, weitester = p;
    }
  return weitester;
}

// A cone is given by any of its circles: by its tip, too, by one on its other half, or by one a metre wide for a face of a
// millimetre. The face needs one on its own side, and about as wide as it is: records hold floats.
//
//      \   face  /           .
//       \_     _/            .
//          \ /               .
//        __/ \__   circle in the file
bool kegelkreis_waehlen(const std::vector<Grundlinie>& linien, Grundflaeche& f) {
  constexpr double spitz = 1e-3, weit = 10;  // of the widest radius
  const double steigung = std::tan(f.radius[1]);
  const Vektor spitze = f.achsen.ursprung - f.radius[0] / steigung * f.achsen.z;
  // hoehe is the signed distance along the axis from the tip to where the face is widest, and
  // below 0 on the other half. There breite is negative as well, so the circle of the file is
  // refused.
  const double hoehe = punktprodukt(weitester_randpunkt(f.achsen, linien) - spitze, f.achsen.z);
  if (const double breite = hoehe * steigung; f.radius[0] > spitz * breite && f.radius[0] < weit * breite) return true;
  // With a half angle of 45 degrees, radius 1000 and a face 2 above the tip, breite is 2 and 1000
  // exceeds 20: the circle moves to height 2 and gets radius 2. The axis is turned where needed,
  // so that the cone still widens along z.
  f.radius[0] = std::abs(hoehe) * steigung;
  f.achsen = achsen_bestimmen(spitze + hoehe * f.achsen.z, hoehe < 0 ? -1. * f.achsen.z : f.achsen.z, f.achsen.x);
  return f.radius[0] > 0;
}

std::vector<Vektor> randpunkte(const std::vector<Grundlinie>& linien) {
  constexpr int teile = 32;
  std::vector<Vektor> punkte;
  for (const Grundlinie& l : linien)
    for (int i = 0; i < teile; ++i) punkte.push_back(linienpunkt_bestimmen(l, static_cast<double>(i) / teile));
  return punkte;
}

// An edge may end at a pole of a ball. Where it runs through, its longitude jumps, and nobody could follow it.
bool kante_laeuft_durch_pol(const std::vector<Grundlinie>& linien, const Grundflaeche& f) {
  constexpr double nah = 1e-3;
  for (const Grundlinie& l : linien)
    for (const double r : {f.radius[0], -f.radius[0]}) {
      // The nearest point of the edge has to lie at the pole while both its ends are away from it;
      // an edge that merely ends there doesn't count.
      const Vektor pol = f.achsen.ursprung + r * f.achsen.z, p = linienpunkt_bestimmen(l, naechster_linienparameter(l, pol));
      const auto fern = [&](const Vektor& q) { return laenge(p - q) > nah * f.radius[0]; };
      if (!fern(pol) && fern(linienpunkt_bestimmen(l, 0)) && fern(linienpunkt_bestimmen(l, 1))) return true;
    }
  return false;
}

// A ball may have any axis: the one whose poles lie farthest from all edges.
void kugelachse_waehlen(const std::vector<Grundlinie>& linien, Grundflaeche& f) {
  constexpr int richtungen = 64;
  const double goldener_winkel = std::numbers::pi * (3 - std::sqrt(5.));
  const std::vector<Vektor> punkte = randpunkte(linien);
  double groesster_abstand = 0;
  Vektor achse = f.achsen.z;
  // Directions on a spiral over half a ball, spread evenly by the golden angle. Half is enough, as
  // an axis and its opposite have the same poles.
  for (int i = 0; i < richtungen; ++i) {
    const double z = (i + 0.5) / richtungen, quer = std::sqrt(1 - z * z);
    const Vektor a = {quer * std::cos(i * goldener_winkel), quer * std::sin(i * goldener_winkel), z};
    double abstand = HUGE_VAL;
    // The distance from the axis covers both poles at once; the nearest border point decides, and
    // the axis with the largest such distance wins.
    for (const Vektor& p : punkte) abstand = std::min(abstand, laenge(kreuzprodukt(p - f.achsen.ursprung, a)));
    if (abstand > groesster_abstand) groesster_abstand = abstand, achse = a;
  }
  f.achsen = achsen_bestimmen(f.achsen.ursprung, achse, {0, 0, 0});
}

bool gedrehte_gerade_erkennen(Grundflaeche& f) {
  constexpr double gleich = 1e-9;
  const Vektor &o = f.achsen.ursprung, &a = f.achsen.z;
  const auto abstand = [&](const Vektor& p) { return laenge(kreuzprodukt(p - o, a)); };
  const Vektor enden[] = {linienpunkt_bestimmen(f.linie, 0), linienpunkt_bestimmen(f.linie, 1)};
  const Vektor p = enden[abstand(enden[0]) < abstand(enden[1])], richtung = normiert(enden[1] - enden[0]);  // not the tip
  const Vektor fuss = o + punktprodukt(p - o, a) * a;
  const double radius = laenge(p - fuss), hoehe = punktprodukt(richtung, a);
  // A line askew to the axis turns into a hyperboloid, and one on the axis into no surface at all:
  // both stay turned curves.
  if (!(radius > 0) || std::abs(spatprodukt(p - fuss, richtung, a)) > gleich * radius) return false;
  // How fast the line leaves the axis, against hoehe along it. Parts of 0.6 outwards and 0.8 along
  // give a half angle of atan(0.75), about 36.9 degrees.
  const double steigung = punktprodukt(richtung, 1 / radius * (p - fuss));
  if (std::abs(hoehe) < gleich) {
    f.typ = EBENE;
  } else if (std::abs(steigung) < gleich) {
    f.typ = ZYLINDER, f.radius[0] = radius;
  } else {
    f.typ = KEGEL, f.radius[0] = radius, f.radius[1] = std::atan(std::abs(steigung / hoehe));
  }
  // z has to point where the cone widens, and the origin lies at the height of p, where radius is
  // measured.
  f.achsen = achsen_bestimmen(fuss, f.typ == KEGEL && steigung * hoehe < 0 ? -1. * a : a, p - fuss);
  return true;
}

bool gedrehten_kreis_erkennen(Grundflaeche& f) {
  constexpr double gleich = 1e-9;
  const Achsen& kreis = f.linie.achsen;
  const Vektor &o = f.achsen.ursprung, &a = f.achsen.z;
  const Vektor fuss = o + punktprodukt(kreis.ursprung - o, a) * a, weg = kreis.ursprung - fuss;
  const double dicke = f.linie.radius[0], radius = laenge(weg);
  // The axis must lie in the plane of the circle, or the surface is neither ball nor ring. A
  // centre on the axis then gives a ball.
  if (std::abs(punktprodukt(kreis.z, a)) > gleich || std::abs(punktprodukt(weg, kreis.z)) > gleich * dicke) return false;
  const bool kugel = radius <= gleich * dicke;
  if (!kugel && radius <= dicke) return false;  // it runs through itself
  f.typ = kugel ? KUGEL : TORUS;
  f.radius[0] = kugel ? dicke : radius, f.radius[1] = kugel ? 0 : dicke;
  f.achsen = achsen_bestimmen(fuss, a, weg);
  return true;
}

// Some systems write every part of a turned body as a turned curve. Of cylinders, cones, balls and rings more is known: where
// their tips and poles are. Returns -1 when the outside of the surface is now where the file has its inside.
int drehflaeche_erkennen(Grundflaeche& f) {
  // A place away from the ends, where a curve may touch the axis and the direction of turning
  // would vanish.
  constexpr double stelle = 0.1, schritt = 1e-4;
  const Vektor a = f.achsen.z, p = linienpunkt_bestimmen(f.linie, stelle);
  const Vektor quer = kreuzprodukt(a, p - f.achsen.ursprung);
  // The normal by the file: the direction of turning crossed with that along the curve. It is
  // taken before the recognition, which puts new axes into f.
  const Vektor aussen = kreuzprodukt(quer, linienpunkt_bestimmen(f.linie, stelle + schritt) - p);
  const bool erkannt = f.linie.typ == GERADE  ? gedrehte_gerade_erkennen(f)
                       : f.linie.typ == KREIS ? gedrehten_kreis_erkennen(f)
                                              : false;
  if (!erkannt) return -1;  // a turned curve has the angle as its second parameter
  const Flaechenort ort = flaechenort_bestimmen(f, p);
  const Vektor entlang = flaechenpunkt_bestimmen(f, {ort[0], ort[1] + schritt}) - flaechenpunkt_bestimmen(f, ort);
  // The same product for the new surface, with a step of its second parameter as the direction
  // along; a plane has its normal in z.
  const Vektor neues_aussen = f.typ == EBENE ? f.achsen.z : kreuzprodukt(quer, entlang);
  return punktprodukt(aussen, neues_aussen) < 0 ? -1 : 1;
}

constexpr struct {
  double mm;
  const char* name;
} laengeneinheiten[] = {
    {1, "Millimeter"},    {1000, "Meter"},     {10, "Zentimeter"}, {100, "Dezimeter"}, {1e6, "Kilometer"},
    {1e-3, "Mikrometer"}, {1e-6, "Nanometer"}, {25.4, "Zoll"},     {304.8, "Fuss"},    {0.0254, "Tausendstelzoll"}};
// Relative, so that rounded factors still find their name: 25.4001 is 0.0001 off, and 0.000254 is
// allowed.
constexpr double gleiche_laenge = 1e-5;

std::string einheitenname(double mm) {
  for (const auto& [laenge, name] : laengeneinheiten)
    if (std::abs(mm - laenge) < gleiche_laenge * laenge) return name;
  return "Einheiten von " + zahltext(static_cast<float>(mm)) + " mm";
}

constexpr struct {
  const char* name;
  double faktor;
} vorsaetze[] = {{"EXA", 1e18},  {"PETA", 1e15},  {"TERA", 1e12},   {"GIGA", 1e9},   {"MEGA", 1e6},   {"KILO", 1e3},
                 {"HECTO", 1e2}, {"DECA", 1e1},   {"DECI", 1e-1},   {"CENTI", 1e-2}, {"MILLI", 1e-3}, {"MICRO", 1e-6},
                 {"NANO", 1e-9}, {"PICO", 1e-12}, {"FEMTO", 1e-15}, {"ATTO", 1e-18}};

constexpr double winkelgrad = std::numbers::pi / 180;
bool heisst_grad(const Stepsatz& einheit) {  // however few digits its factor has
  return grossbuchstaben(einheit.feld("CONVERSION_BASED_UNIT", 0).text).find("DEGREE") != std::string::npos;
}

// 0 = the file doesn't tell. What is converted has its value in another unit, which may be converted itself.
double einheit_lesen(int nummer, double si_einheit, int tiefe = 0) {
  constexpr int groesste_tiefe = 5;
  const Stepsatz s = stepsatz_lesen(nummer);
  if (heisst_grad(s)) return winkelgrad;
  const Stepsatz wert = stepsatz_lesen(s.feld("CONVERSION_BASED_UNIT", 1).verweis);
  for (const Stepwert& teil : wert.teile) {
    // The number may be wrapped with its kind, as in LENGTH_MEASURE(25.4), or stand alone.
    const double zahl = teil[0].liste.empty() ? teil[0].zahl : teil[0][0].zahl;
    // An inch given as 25.4 MILLI metres, with si_einheit 1000, makes 25.4 * 0.001 * 1000 = 25.4.
    // The depth stops units that refer to each other in a circle.
    if (teil[1].verweis && zahl > 0 && tiefe < groesste_tiefe)
      return zahl * einheit_lesen(teil[1].verweis, si_einheit, tiefe + 1);
  }
  if (!s.hat("SI_UNIT")) return 0;
  const auto vorsatz =
      std::ranges::find(vorsaetze, grossbuchstaben(s.feld("SI_UNIT", 0).text), [](const auto& v) { return v.name; });
  return vorsatz == std::end(vorsaetze) ? si_einheit : vorsatz->faktor * si_einheit;
}

double einheit_im_kontext(int kontext, const char* art, double si_einheit) {
  const Stepsatz s = stepsatz_lesen(kontext);
  // This part has no name in front, so the list of units is field 0. A result of 0 means that the
  // context names no such unit.
  for (const Stepwert& w : s.feld("GLOBAL_UNIT_ASSIGNED_CONTEXT", 0).liste)
    if (stepsatz_lesen(w.verweis).hat(art)) return einheit_lesen(w.verweis, si_einheit);
  return 0;
}

// Where no context tells in what it counts angles.
double winkel_ohne_kontext() {
  // One degree unit anywhere in the file decides for degrees; otherwise angles count as radians.
  const std::vector<int> umgerechnete = stepsaetze_suchen("CONVERSION_BASED_UNIT");
  return std::ranges::any_of(umgerechnete, [](int nummer) { return heisst_grad(stepsatz_lesen(nummer)); }) ? winkelgrad : 1;
}

}  // namespace

Achsen achsen_lesen(int nummer) {
  const Stepsatz s = stepsatz_lesen(nummer);
  if (const Stepwert& w = s.teil("CARTESIAN_TRANSFORMATION_OPERATOR_3D"); !w.liste.empty()) {
    const Vektor x = richtung_lesen(w[3].verweis), y = richtung_lesen(w[4].verweis);
    return achsen_bestimmen(punkt_lesen(w[5].verweis), w[7].verweis ? richtung_lesen(w[7].verweis) : kreuzprodukt(x, y), x);
  }
  const Stepwert& w = s.teil(s.hat("AXIS1_PLACEMENT") ? "AXIS1_PLACEMENT" : "AXIS2_PLACEMENT_3D");
  return achsen_bestimmen(punkt_lesen(w[1].verweis), richtung_lesen(w[2].verweis), richtung_lesen(w[3].verweis));
}

std::string einheiten_bestimmen(const std::unordered_map<int, int>& kontexte, double faktor) {
  constexpr double meter = 1000, radiant = 1;
  const auto hauptkontext = kontexte.find(0);
  std::vector<int> nummern = stepsaetze_suchen("GLOBAL_UNIT_ASSIGNED_CONTEXT");
  // The main context, under key 0, comes first: the first units found become the usual ones, and
  // its name leads the list. The rest keeps the order of the file.
  std::ranges::stable_partition(nummern, [&](int k) { return hauptkontext != kontexte.end() && k == hauptkontext->second; });
  std::unordered_map<int, Einheiten> im_kontext;
  std::vector<std::string> namen;
  Einheiten& ueblich = uebliche_einheiten = {0, 0};
  for (const int k : nummern) {
    const double mm = einheit_im_kontext(k, "LENGTH_UNIT", meter), winkel = einheit_im_kontext(k, "PLANE_ANGLE_UNIT", radiant);
    im_kontext[k] = {mm * faktor, winkel};
    if (!ueblich.laenge) ueblich.laenge = mm * faktor;
    if (!ueblich.winkel) ueblich.winkel = winkel;
    if (std::string name = einheitenname(mm); mm > 0 && std::ranges::find(namen, name) == namen.end())
      namen.push_back(std::move(name));
  }
  if (!ueblich.laenge) ueblich.laenge = faktor;
  if (!ueblich.winkel) ueblich.winkel = winkel_ohne_kontext();
  abweichende.clear();
  for (const auto& [nummer, kontext] : kontexte) {
    // A context that lacks a unit takes the usual one. Only what differs is kept, as
    // einheiten_waehlen falls back on the usual units for the rest.
    auto [laenge, winkel] = im_kontext.try_emplace(kontext, Einheiten{0, 0}).first->second;  // some tell no units
    if (!laenge) laenge = ueblich.laenge;
    if (!winkel) winkel = ueblich.winkel;
    if (laenge != ueblich.laenge || winkel != ueblich.winkel) abweichende[nummer] = {laenge, winkel};
  }
  std::string text;
  for (const std::string& name : namen) text += (text.empty() ? "" : ", ") + name;
  // Millimetres alone give an empty text, as does a file without units of length; with inches
  // beside them both names are returned.
  return text == einheitenname(1) ? "" : text;
}

void einheiten_waehlen(int nummer) {
  const auto ort = abweichende.find(nummer);
  einheiten = ort == abweichende.end() ? uebliche_einheiten : ort->second;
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
  // Recognition comes before the tests for KEGEL and KUGEL, because a turned curve may have become
  // one of them. A -1 from the file and one from here cancel out.
  if (flaeche->flaeche.typ == DREHFLAECHE) flaeche->sinn *= drehflaeche_erkennen(flaeche->flaeche);
  if (!std::ranges::all_of(felder[1].liste,
                           [&](const Stepwert& rand) { return schleife_einlesen(rand.verweis, flaeche->linien); }))
    return false;
  if (flaeche->flaeche.typ == KEGEL && !kegelkreis_waehlen(flaeche->linien, flaeche->flaeche)) return false;
  if (flaeche->flaeche.typ == KUGEL && kante_laeuft_durch_pol(flaeche->linien, flaeche->flaeche))
    kugelachse_waehlen(flaeche->linien, flaeche->flaeche);
  // Comes last, since axes and radii may change up to here.
  flaeche_vorbereiten(flaeche->flaeche);
  return true;
}

bool steplinie_lesen(int nummer, Grundlinie* linie) {
  *linie = {};
  const Stepsatz s = raumkurve_lesen(nummer);
  if (!s.hat("TRIMMED_CURVE")) return linie_einlesen(s, {}, *linie);
  const Stepwert& felder = s.teile[0];
  const Stepsatz basis = raumkurve_lesen(felder[1].verweis);
  debug(formatiert("  TRIMMED CURVE #%i vom Typ %s einlesen", nummer, basis.art()));
  Grundlinie ganze;
  // The whole curve is read first, because parameters of the ends refer to it; the final read then
  // gets both ends as points.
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
