/*
 * Turns nodes, elements, sides, couplings and CAD geometry, given by number, into points, lines,
 * triangles and labels. Node places go through ort(), which chooses between model and displaced
 * coordinates, so elements and couplings follow a shown deformation together; CAD geometry uses
 * its own points and does not. Numbers out of range end as `nirgends`, an empty list or no
 * drawing. The pen is shared state: helpers that change it for one part put it back, while the
 * colour setters leave their change in place.
 */
#include "graphics/grundformen.h"

#include <algorithm>
#include <cstdlib>
#include <numbers>

#include "formats/bof_datei.h"
#include "graphics/blick.h"
#include "model/einstellungen.h"
#include "model/element.h"
#include "model/geometrie.h"
#include "model/knoten.h"
#include "model/mpc.h"
#include "model/topologie.h"

namespace korvex {

namespace {

constexpr double pi = std::numbers::pi;
constexpr int kegelflaechen = 16;
constexpr float kleiner_punkt = 6;

bool knoten_vorhanden(int knoten) { return knoten >= 1 && knoten <= knoten_anzahl(); }
bool element_vorhanden(int element) { return element >= 1 && element <= element_anzahl(); }
bool mpc_vorhanden(int mpc) { return mpc >= 1 && mpc <= mpc_anzahl(); }

// The pen as it is now comes back at the end of the block.
struct Stifthalter {
  // This is a copy taken when the holder is made, so the holder has to be declared before the pen
  // is changed.
  Stift vorher = stift();
  ~Stifthalter() { stift(vorher); }
};

// Any other code leaves the colour alone, so the head then looks like the shaft.
void kopffarbe_setzen(int code) {
  constexpr Farbe farben[] = {gruen, rot, blau, farbwort(0x00FFFF)};
  if (code >= 1 && code <= 4) stift().farbe = farben[code - 1];
}

// `ring` maps an angle to a point of the base circle. Neighbouring triangles ask for the same
// angle and so share an edge; the base itself stays open.
template <class Ring>
void kegel(const Vektor& spitze, Ring ring) {
  for (int i = 0; i < kegelflaechen; ++i)
    dreieck(spitze, ring(2 * pi * i / kegelflaechen), ring(2 * pi * (i + 1) / kegelflaechen));
}

struct Kante {
  int a, b;
};
constexpr Kante linie_kanten[] = {{0, 1}};
constexpr Kante dreieck_kanten[] = {{0, 1}, {1, 2}, {2, 0}};
constexpr Kante viereck_kanten[] = {{0, 1}, {1, 2}, {2, 3}, {3, 0}};
constexpr Kante tetraeder_kanten[] = {{0, 1}, {1, 2}, {2, 0}, {0, 3}, {1, 3}, {2, 3}};
constexpr Kante pyramide_kanten[] = {{0, 1}, {1, 2}, {2, 3}, {3, 0}, {0, 4}, {1, 4}, {2, 4}, {3, 4}};
constexpr Kante prisma_kanten[] = {{0, 1}, {1, 2}, {2, 0}, {3, 4}, {4, 5}, {5, 3}, {0, 3}, {1, 4}, {2, 5}};
constexpr Kante hexaeder_kanten[] = {{0, 1}, {1, 2}, {2, 3}, {3, 0}, {4, 5}, {5, 6},
                                     {6, 7}, {7, 4}, {0, 4}, {1, 5}, {2, 6}, {3, 7}};

struct Rahmen {
  int dimension, ecken;
  std::span<const Kante> kanten;
};
// Both dimension and corner count are needed as the key: four corners are a quadrilateral in two
// dimensions and a tetrahedron in three.
constexpr Rahmen rahmen[] = {{1, 2, linie_kanten},    {2, 3, dreieck_kanten}, {2, 4, viereck_kanten}, {3, 4, tetraeder_kanten},
                             {3, 5, pyramide_kanten}, {3, 6, prisma_kanten},  {3, 8, hexaeder_kanten}};

// knoten[0] is the count and the node numbers follow from index 1. A node that does not exist
// still takes its place in the list, as `nirgends`, so positions keep matching the corners.
std::vector<Vektor> orte(const int* knoten) {
  std::vector<Vektor> punkte;
  for (int i = 1; i <= knoten[0]; ++i) punkte.push_back(ort(knoten[i]));
  return punkte;
}

Vektor mittelpunkt(const int* knoten) { return mittelpunkt(orte(knoten)); }

void kleinen_punkt_zeichnen(const Vektor& p) {
  const Stifthalter halter;
  stift().punkt = kleiner_punkt;
  punkt(p);
}

void knotennummer_anschreiben(int knoten) { schrift(ort(knoten), std::to_string(knotennummer_lesen(knoten))); }

// The plane across an axis in which a rotation coupling turns.
struct Querebene {
  double Vektor::*i, Vektor::*j;
};
// The pairs run cyclically, which is why axis 2 gives z before x: a positive angle then turns
// right-handed about each axis. Any number but 1 and 2 means the z axis.
Querebene querebene(int achse) {
  if (achse == 1) return {&Vektor::y, &Vektor::z};
  if (achse == 2) return {&Vektor::z, &Vektor::x};
  return {&Vektor::x, &Vektor::y};
}
Vektor gedreht(Vektor p, const Querebene& e, double winkel) {
  // Both components are read before either is written, as the second line needs the old value of
  // the first. About axis 3, a quarter turn takes (1, 0, 0) to (0, 1, 0).
  const double i = p.*e.i, j = p.*e.j;
  p.*e.i = std::cos(winkel) * i - std::sin(winkel) * j;
  p.*e.j = std::sin(winkel) * i + std::cos(winkel) * j;
  return p;
}

}  // namespace

// The four kinds of result named here are drawn on the undeformed model even while a result is
// shown.
bool verformt_gezeichnet() {
  const int key = Ergebniskey_lesen();
  return Ergebnis_lesen() && key != EB_SCHWEISSNAHT && key != EB_SCHWEISSAMPLITUDE && key != EB_FKM &&
         key != EB_SCHWEISSNAHT_ERWEITERT;
}

const float* zeichnen_knotenkoordinaten(int knoten) {
  return verformt_gezeichnet() ? knotenprepostverformung(knoten) : knotenkoordinaten(knoten);
}

Vektor ort(int knoten) { return knoten_vorhanden(knoten) ? vektor(zeichnen_knotenkoordinaten(knoten)) : nirgends; }

// Needs at least one point: for an empty list infinity is multiplied by zero, which is not a
// number. That is why viewer_info_elementseite tests its corners before placing a label.
Vektor mittelpunkt(std::span<const Vektor> orte) {
  Vektor summe{0, 0, 0};
  for (const Vektor& p : orte) summe = summe + p;
  return 1.0 / static_cast<double>(orte.size()) * summe;
}

Farbe hintergrundfarbe() { return farbwort(Hintergrundfarbe_lesen()); }
Farbe femfarbe(int farbe) { return farbwort(FEMfarbe_lesen(farbe)); }

// The fixed indices 0, 101 and 102 have to be tested before the range check, which would send them
// to `sonst`. Indices 1 to 15 take the configured colour with an alpha of 102 out of 255, that is
// 0.4.
Farbe elementfarbe(int farbe, Farbe sonst) {
  constexpr unsigned char durchscheinend = 102;
  if (farbe == 0) return farbton(0.3f, 0.4f, 0.5f);
  if (farbe == 101) return farbton(0, 0.3f, 1);
  if (farbe == 102) return farbton(1, 0, 0.5f);
  if (farbe < 1 || farbe > 15) return sonst;
  const Farbe f = femfarbe(farbe);
  return {f.r, f.g, f.b, durchscheinend};
}
void elementfarbe_setzen(int farbe) { stift().farbe = elementfarbe(farbe, stift().farbe); }

void info_farbe(int code) {
  constexpr Farbe farben[] = {farbton(0.8f, 0, 0), rot, blau, farbton(0, 0.5f, 0.5f), farbton(1, 0, 1)};
  if (code >= 0 && code <= 4) stift().farbe = farben[code];
}

// The auxiliary vector is d with its components moved on. Along a space diagonal that is d itself: there it is the axis from
// which d is farthest.
Pfeilrahmen pfeil_matrix(const Vektor& fuss, const Vektor& spitze) {
  const double l = laenge(spitze - fuss);
  const Vektor d = normiert(spitze - fuss);
  // For d = (1, 0, 0) the moved vector is (0, 0, 1), which gives w = (0, -1, 0) and then u = (0,
  // 0, 1).
  Vektor w = kreuzprodukt(d, {d.y, d.z, d.x});
  if (laenge(w) < 1e-3) {
    const double x = std::abs(d.x), y = std::abs(d.y), z = std::abs(d.z);
    w = kreuzprodukt(d, x <= y && x <= z ? Vektor{1, 0, 0} : y <= z ? Vektor{0, 1, 0} : Vektor{0, 0, 1});
  }
  w = normiert(w);
  // The order w, d in the product matters: it makes u cross w equal to d, and with that fixes the
  // sense in which the circular arrow turns.
  return {d, normiert(kreuzprodukt(w, d)), w, l};
}

void pfeil_zeichnen(const Vektor& fuss, const Vektor& spitze, int farbcode) {
  const Stifthalter halter;
  const Pfeilrahmen r = pfeil_matrix(fuss, spitze);
  // The cone fills the last fifth. An arrow of length 10 has a shaft of 8 and a head 2 long with a
  // base radius of 1.
  const Vektor ansatz = fuss + 0.8 * (spitze - fuss);
  linie(fuss, ansatz);
  kopffarbe_setzen(farbcode);
  kegel(spitze, [&](double w) { return ansatz + 0.1 * r.laenge * (std::cos(w) * r.u + std::sin(w) * r.w); });
}

void kreispfeil_zeichnen(const Vektor& fuss, const Vektor& spitze, int farbcode) {
  constexpr int schritte = 16;  // of half a turn; the head takes the place of the last one
  const Stifthalter halter;
  const Pfeilrahmen r = pfeil_matrix(fuss, spitze);
  // Step 0 lies at +u and step 16 at -u, passing +w half way; the shaft stops at step 15.
  const auto kreis = [&](int i) {
    return fuss + r.laenge * (std::cos(pi * i / schritte) * r.u + std::sin(pi * i / schritte) * r.w);
  };
  for (int i = 0; i < schritte - 1; ++i) linie(kreis(i), kreis(i + 1));
  kopffarbe_setzen(farbcode);
  // The tip sits at the end of the half turn. The centre of the base, -0.85 u + 0.5 w, is about
  // 0.99 radii from the axis, so it lies almost on the circle and the cone points along the arc.
  // The base is an ellipse in d and a direction nearly across that arc.
  kegel(kreis(schritte), [&](double w) {
    return fuss + r.laenge * (0.2 * std::cos(w) * r.d + (0.2 * std::sin(w) - 0.85) * r.u + (0.5 - 0.1 * std::sin(w)) * r.w);
  });
}

double symbolgroesse() { return blickwinkel_beruecksichtigen() / zoom_lesen(); }

void elementrahmen(int typ, std::span<const Vektor> ecken) {
  // A negative type has the same shape as its positive one, so the sign is dropped before the
  // lookup.
  const Elementgestalt& gestalt = elementgestalt(std::abs(typ));
  // Too few corners would make the edge tables read past the end. Further nodes do no harm, as the
  // tables index the corners only; these must therefore come first in the list.
  if (static_cast<int>(ecken.size()) < gestalt.ecken) return;
  if (gestalt.ecken == 1) punkt(ecken[0]);
  for (const Rahmen& r : rahmen)
    if (r.dimension == gestalt.dimension && r.ecken == gestalt.ecken)
      for (const Kante& k : r.kanten) linie(ecken[k.a], ecken[k.b]);
}

void info_element(int typ, const int* knoten) { elementrahmen(typ, orte(knoten)); }

void info_knoten(int knoten) { info_knoten(knoten, Infodarstellung_verschieben_lesen()); }
void info_knoten(int knoten, float vorgezogen) {
  // Only this one field is changed, so it is put back by hand rather than through a copy of the
  // whole pen.
  const float vorher = std::exchange(stift().vorgezogen, vorgezogen);
  punkt(ort(knoten));
  stift().vorgezogen = vorher;
}

void viewer_info_knoten(int knoten, int beschriftung) {
  if (!knoten_vorhanden(knoten)) return;
  punkt(ort(knoten));
  if (beschriftung) knotennummer_anschreiben(knoten);
}

void viewer_info_element(int element, int beschriftung) {
  if (!element_vorhanden(element)) return;
  const int* knoten = elementknoten_lesen(element);
  const std::string nummer = std::to_string(elementnummer_lesen(element));
  info_element(elementtyp_lesen(element), knoten);
  if (beschriftung & 2) kleinen_punkt_zeichnen(ort(knoten[1]));
  // An element with a single node would get both labels on top of each other, so they are joined
  // into one text and the separate labels below are skipped.
  if (beschriftung == 3 && knoten[0] == 1) {  // both at one place
    schrift(ort(knoten[1]), nummer + " " + std::to_string(knotennummer_lesen(knoten[1])));
    return;
  }
  if (beschriftung & 2) std::for_each_n(knoten + 1, knoten[0], knotennummer_anschreiben);
  if (beschriftung & 1) schrift(mittelpunkt(knoten), nummer);
}

void viewer_info_elementseite(int element, int seite, int beschriftung) {
  const std::vector<Vektor> ecken = info_elementseite(1, element, seite);
  // The label shows the side number as it was passed in: edge 12 of shell element 17 reads
  // "17(12)".
  if (beschriftung && !ecken.empty())
    schrift(mittelpunkt(ecken), std::to_string(elementnummer_lesen(element)) + "(" + std::to_string(seite) + ")");
}

std::array<int, 5> seitenecken(int modus, int element, int seite) {
  constexpr int druckkanten = 10;  // edges of shells have higher numbers under a pressure
  // Side 12 of a shell is looked up as side 2 in mode 0. For other elements a number above 10 goes
  // on unchanged, with the mode of the caller.
  const bool kante = seite > druckkanten && ist_schale(elementtyp_lesen(element));
  std::array<int, 5> knoten{};
  seitenknoten_ohne_physik_bestimmen(kante ? 0 : modus, element, kante ? seite - druckkanten : seite, knoten.data());
  return knoten;
}

std::vector<Vektor> info_elementseite(int modus, int element, int seite) {
  // The number of corners picks the type whose frame is drawn: two make a line, three a triangle,
  // four a quadrilateral. The count can index this table because a side has at most four corners,
  // the room that the array of five leaves beside it.
  constexpr int typ_nach_ecken[] = {0, 0, E_STAB, E_DREIECK3, E_VIERECK4};
  // Has to come first, since seitenecken reads the element's type without checking the number.
  if (!element_vorhanden(element)) return {};
  const std::array<int, 5> knoten = seitenecken(modus, element, seite);
  const std::vector<Vektor> ecken = orte(knoten.data());
  elementrahmen(typ_nach_ecken[knoten[0]], ecken);
  return ecken;
}

std::vector<Vektor> geometriekanten(int geometrie) {
  std::vector<Vektor> kanten;
  if (geometrie < 1 || geometrie > geometrie_anzahl()) return kanten;
  const auto ecke = [geometrie](int k) { return vektor(geometriepunkt(geometrie, k)); };
  // A curve of n points gives n - 1 pairs, so its inner points appear twice.
  if (geometrietyp_lesen(geometrie) == GEOMETRIE_KURVE)
    for (int k = 1; k < geometriepunkt_anzahl(geometrie); ++k) kanten.insert(kanten.end(), {ecke(k), ecke(k + 1)});
  // Bit k of entry 0 tells whether the edge from corner k + 1 to the next belongs to the border. A
  // value of 5 has bits 0 and 2 set and gives the edges 1-2 and 3-1; edges between triangles
  // inside the face carry no bit and stay out.
  if (geometrietyp_lesen(geometrie) == GEOMETRIE_FLAECHE)
    for (int d = 1; d <= geometriedreieck_anzahl(geometrie); ++d)
      for (int k = 0; k < 3; ++k)
        if (const int* dreieck = geometriedreieck(geometrie, d); dreieck[0] >> k & 1)
          kanten.insert(kanten.end(), {ecke(dreieck[1 + k]), ecke(dreieck[1 + (k + 1) % 3])});
  return kanten;
}
void info_geometrie(int geometrie) {
  const std::vector<Vektor> kanten = geometriekanten(geometrie);
  for (std::size_t i = 0; i < kanten.size(); i += 2) linie(kanten[i], kanten[i + 1]);
}

void info_mpc(int mpc) {
  if (mpc_vorhanden(mpc)) kopplung_zeichnen(mpctyp_lesen(mpc), mpcachse_lesen(mpc), mpcknoten_lesen(mpc));
}

Vektor info_elementmittelpunkt(int teil) {
  if (teil > 0) return element_vorhanden(teil) ? mittelpunkt(elementknoten_lesen(teil)) : nirgends;
  // Zero also ends here and gives `nirgends`, as constraints count from 1.
  return mpc_vorhanden(-teil) ? ort(mpcknoten_lesen(-teil)[1]) : nirgends;
}

void info_erster_knoten_markieren(int teil) {
  if (element_vorhanden(teil)) kleinen_punkt_zeichnen(ort(elementknoten_lesen(teil)[1]));
  if (mpc_vorhanden(-teil)) kleinen_punkt_zeichnen(ort(mpcknoten_lesen(-teil)[1]));
}

// Starts at index 3 to pass over the count, the reference node and its weight. The weights are
// floats kept in integers. The sum is not divided by them, so it is a centre only if they add up
// to 1. With paare[0] = 6 the nodes at 3 and 5 are used.
Vektor kopplungsmitte(const int* paare) {
  Vektor mitte{0, 0, 0};
  for (int i = 3; i < paare[0]; i += 2) mitte = mitte + integer2float(paare[i + 1]) * ort(paare[i]);
  return mitte;
}

std::vector<Vektor> kopplungslinie(int typ, int achse, const int* paare) {
  constexpr int schritte = 20;
  const Vektor referenz = ort(paare[1]), mitte = kopplungsmitte(paare);
  const Querebene e = querebene(achse);
  const double r = std::hypot(referenz.*e.i, referenz.*e.j), m = std::hypot(mitte.*e.i, mitte.*e.j);
  // A point on the axis has no angle, so a straight line takes the place of the arc. Written as a
  // negation, the test also catches a radius that is not a number.
  if (typ == MPC_TRANSLATION || !(r * m > 0)) return {referenz, mitte};
  // Rounding can push the quotient just past 1 or -1, where acos has no value; hence the clamp.
  const double winkel = std::acos(std::clamp((referenz.*e.i * mitte.*e.i + referenz.*e.j * mitte.*e.j) / (r * m), -1.0, 1.0));
  // acos gives an angle without a direction, so both turns are tried and the one ending nearer to
  // the centre wins. About axis 3, from (1, 0, 0) to (0, -1, 0), the positive quarter turn misses
  // by 2 and the negative one by 0.
  const bool zurueck = laenge(gedreht(referenz, e, winkel) - mitte) > laenge(gedreht(referenz, e, -winkel) - mitte);
  std::vector<Vektor> bogen;
  // The arc keeps the reference node's radius and its position along the axis. It therefore ends
  // in the direction of the centre, but meets it only if those two agree.
  for (int i = 0; i <= schritte; ++i) bogen.push_back(gedreht(referenz, e, (zurueck ? -winkel : winkel) * i / schritte));
  return bogen;
}

void kopplung_zeichnen(int typ, int achse, const int* paare) {
  // Types below MPC_TRANSLATION are drawn as a star, one line from the reference node to each
  // other node, and the weights play no part. The rest follow the corners of kopplungslinie, which
  // are just two for a translation.
  if (typ < MPC_TRANSLATION) {
    for (int i = 3; i < paare[0]; i += 2) linie(ort(paare[1]), ort(paare[i]));
    return;
  }
  const std::vector<Vektor> bogen = kopplungslinie(typ, achse, paare);
  for (std::size_t i = 1; i < bogen.size(); ++i) linie(bogen[i - 1], bogen[i]);
}

}  // namespace korvex
