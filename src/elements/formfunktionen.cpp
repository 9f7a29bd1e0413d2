/*
 * Supplies shape functions with their local derivatives, integration points and node positions for
 * triangles, quadrilaterals, tetrahedra, wedges and hexahedra, in local coordinates from 0 to 1.
 * lokale_formfunktionen picks a formula by dimension and node count and evaluates it on Zahl; the
 * functions for integration points pick a rule by its number of points. punkttabelle_berechnen
 * joins both into tables, which solid_punkttabelle and schalen_punkttabelle build once and hand
 * out. The Jacobian and the local frame of a shell rest on the same shape functions, but on those
 * of the corners alone.
 */
#include "elements/formfunktionen.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <utility>

#include "model/knoten.h"
#include "model/topologie.h"

namespace korvex {

namespace {

struct Ort {
  double xi, eta, zeta;
};

// In these tables the corners come first, then the middles of the edges, so a linear element uses
// the front part of the table of its quadratic partner. The formulas in quader and keil read their
// signs from here: a changed order would change the shape functions, too.
constexpr Ort dreieckknoten[] = {{0, 0, 0}, {1, 0, 0}, {0, 1, 0}, {.5, 0, 0}, {.5, .5, 0}, {0, .5, 0}};
constexpr Ort viereckknoten[] = {{0, 0, 0}, {1, 0, 0}, {1, 1, 0}, {0, 1, 0}, {.5, 0, 0}, {1, .5, 0}, {.5, 1, 0}, {0, .5, 0}};
constexpr Ort tetraederknoten[] = {{0, 0, 0},   {1, 0, 0},  {0, 1, 0},  {0, 0, 1},   {.5, 0, 0},
                                   {.5, .5, 0}, {0, .5, 0}, {0, 0, .5}, {.5, 0, .5}, {0, .5, .5}};
constexpr Ort keilknoten[] = {{0, 0, 0},  {1, 0, 0},  {0, 1, 0},   {0, 0, 1},  {1, 0, 1},  {0, 1, 1},  {.5, 0, 0}, {.5, .5, 0},
                              {0, .5, 0}, {.5, 0, 1}, {.5, .5, 1}, {0, .5, 1}, {0, 0, .5}, {1, 0, .5}, {0, 1, .5}};
constexpr Ort hexaederknoten[] = {{0, 0, 0},  {1, 0, 0},  {1, 1, 0},  {0, 1, 0},  {0, 0, 1},  {1, 0, 1},  {1, 1, 1},
                                  {0, 1, 1},  {.5, 0, 0}, {1, .5, 0}, {.5, 1, 0}, {0, .5, 0}, {.5, 0, 1}, {1, .5, 1},
                                  {.5, 1, 1}, {0, .5, 1}, {0, 0, .5}, {1, 0, .5}, {1, 1, .5}, {0, 1, .5}};

struct Stuetzstelle {
  double xi, eta, gewicht;
};

// The weights of each triangle rule add up to 0.5, the area of the triangle: for seven points
// 0.1125 + 3 x 0.0661970764 + 3 x 0.0629695903.
constexpr Stuetzstelle dreieck1[] = {{0.3333333333, 0.3333333333, 0.5}};
constexpr Stuetzstelle dreieck3[] = {{0.5, 0, 0.16666666667}, {0, 0.5, 0.16666666667}, {0.5, 0.5, 0.16666666667}};
constexpr Stuetzstelle dreieck7[] = {{0.3333333333, 0.33333333333, 0.1125},      {0.4701420641, 0.4701420641, 0.0661970764},
                                     {0.0597158717, 0.4701420641, 0.0661970764}, {0.4701420641, 0.0597158717, 0.0661970764},
                                     {0.1012865073, 0.1012865073, 0.0629695903}, {0.7974269854, 0.1012865073, 0.0629695903},
                                     {0.1012865073, 0.7974269854, 0.0629695903}};

// Gauss points of two and three on [0, 1]; the surface and wedge rules carry fewer decimals than the hexahedron's.
constexpr double gauss2[] = {0.21132486540518708, 0.7886751345948129};
constexpr double gauss2_kurz[] = {0.2113248654, 0.7886751346};
constexpr double gauss3[] = {0.1127016653792583, 0.5, 0.8872983346207417};
constexpr double gauss3_kurz[] = {0.1127016654, 0.5, 0.8872983346};
constexpr double gauss3_gewicht[] = {0.2777777777, 0.4444444444, 0.2777777777};

bool dreieck_stuetzstelle(int punkt, int anzahl, Stuetzstelle* s) {
  const Stuetzstelle* regel = anzahl == 1 ? dreieck1 : anzahl == 3 ? dreieck3 : anzahl == 7 ? dreieck7 : nullptr;
  if (!regel || punkt < 0 || punkt >= anzahl) return false;
  *s = regel[punkt];
  return true;
}

bool viereck_stuetzstelle(int punkt, int anzahl, Stuetzstelle* s) {
  if (punkt < 0 || punkt >= anzahl) return false;
  if (anzahl == 1) {
    *s = {0.5, 0.5, 1};
  } else if (anzahl == 4) {
    const Ort& ecke = viereckknoten[punkt];
    *s = {gauss2_kurz[ecke.xi > 0], gauss2_kurz[ecke.eta > 0], 0.25};
  } else if (anzahl == 9) {
    const int i = punkt % 3, j = punkt / 3;
    constexpr double gewicht[] = {0.0771604938, 0.1234567901, 0.1975308642};  // by the number of middle coordinates
    *s = {gauss3[i], gauss3[j], gewicht[(i == 1) + (j == 1)]};
  } else {
    return false;
  }
  return true;
}

struct Raumpunkt {
  double xi, eta, zeta, gewicht;
};

// One of the nodes (a, a, a, 1 - 3a) or of the edges (a, a, 1/2 - a, 1/2 - a), in volume coordinates. Exact up to fifth powers.
Raumpunkt tetraeder14(int punkt) {
  // Points 0 to 3 use the first pair, 4 to 7 the second, and the remainder by 4 tells which volume
  // coordinate differs from the others. Point 5 has b = 0.0927 and L[1] = 1 - 3 b = 0.7218, which
  // is its xi. Together with the six edge points the weights add up to 1/6, the volume of the
  // tetrahedron.
  constexpr double ecken[][2] = {{0.3108859192633006, 0.01878132095300264}, {0.09273525031089123, 0.01224884051939366}};
  constexpr double a = 0.04550370412564965, kantengewicht = 0.007091003462846911;
  constexpr int kanten[][2] = {{0, 1}, {0, 2}, {0, 3}, {1, 2}, {1, 3}, {2, 3}};
  double L[4];
  if (punkt < 8) {
    const auto [b, gewicht] = ecken[punkt / 4];
    std::fill_n(L, 4, b);
    L[punkt % 4] = 1 - 3 * b;
    return {L[1], L[2], L[3], gewicht};
  }
  std::fill_n(L, 4, a);
  for (const int ecke : kanten[punkt - 8]) L[ecke] = 0.5 - a;
  return {L[1], L[2], L[3], kantengewicht};
}

bool tetraeder_stuetzstelle(int punkt, int anzahl, Raumpunkt* p) {
  // b = 1 - 3 a. Point 0 gets b in none of xi, eta and zeta: its large share is the fourth
  // coordinate, 1 - xi - eta - zeta, so each point lies nearest to the corner of its own number.
  constexpr double a = 0.1381966011250105, b = 0.5854101966249685;
  if (anzahl == 1 && punkt == 0)
    *p = {0.25, 0.25, 0.25, 0.16666666666666666};
  else if (anzahl == 4 && punkt >= 0 && punkt < 4)
    *p = {punkt == 1 ? b : a, punkt == 2 ? b : a, punkt == 3 ? b : a, 0.041666666666666664};
  else if (anzahl == 14 && punkt >= 0 && punkt < 14)
    *p = tetraeder14(punkt);
  else
    return false;
  return true;
}

// A wedge rule is a triangle rule times a line rule along zeta: point 4 of six is triangle point 1
// on the upper level, with the weight 1/6 x 1/2 = 1/12.
bool keil_stuetzstelle(int punkt, int anzahl, Raumpunkt* p) {
  Stuetzstelle s;
  if (anzahl == 1 && dreieck_stuetzstelle(punkt, 1, &s))
    *p = {s.xi, s.eta, 0.5, 0.5};
  else if (anzahl == 6 && punkt < 6 && dreieck_stuetzstelle(punkt % 3, 3, &s))
    *p = {s.xi, s.eta, gauss2[punkt / 3], 0.08333333333333333};
  else if (anzahl == 21 && punkt < 21 && dreieck_stuetzstelle(punkt % 7, 7, &s))
    *p = {s.xi, s.eta, gauss3_kurz[punkt / 7], s.gewicht * gauss3_gewicht[punkt / 7]};
  else
    return false;
  return true;
}

bool hexaeder_stuetzstelle(int punkt, int anzahl, Raumpunkt* p) {
  Stuetzstelle s;
  if (anzahl == 1 && punkt == 0) {
    *p = {0.5, 0.5, 0.5, 1};
  } else if (anzahl == 8 && punkt >= 0 && punkt < 8) {
    const Ort& ecke = hexaederknoten[punkt];
    *p = {gauss2[ecke.xi > 0], gauss2[ecke.eta > 0], gauss2[ecke.zeta > 0], 0.125};
  } else if (anzahl == 27 && punkt < 27 && viereck_stuetzstelle(punkt % 9, 9, &s)) {
    *p = {s.xi, s.eta, gauss3[punkt / 9], s.gewicht * gauss3_gewicht[punkt / 9]};
  } else {
    return false;
  }
  return true;
}

// A value with its three derivatives: each formula below is written once and brings its derivatives along.
struct Zahl {
  double w, d[3];
};
Zahl operator+(const Zahl& a, const Zahl& b) { return {a.w + b.w, {a.d[0] + b.d[0], a.d[1] + b.d[1], a.d[2] + b.d[2]}}; }
Zahl operator*(const Zahl& a, const Zahl& b) {
  return {a.w * b.w, {a.w * b.d[0] + a.d[0] * b.w, a.w * b.d[1] + a.d[1] * b.w, a.w * b.d[2] + a.d[2] * b.w}};
}
Zahl operator*(double s, const Zahl& a) { return {s * a.w, {s * a.d[0], s * a.d[1], s * a.d[2]}}; }
Zahl operator+(double s, const Zahl& a) { return {s + a.w, {a.d[0], a.d[1], a.d[2]}}; }

// Ends of the edge that holds a mid-side node, counted from the first mid-side node.
constexpr int kantenecken[][2] = {{0, 1}, {1, 2}, {2, 0}, {0, 3}, {1, 3}, {2, 3}};

// Triangle (dimension 2) and tetrahedron (3): functions of the area or volume coordinates.
Zahl simplex(int dimension, int anzahl, int knoten, const Zahl* xi) {
  const auto L = [&](int i) {
    if (i > 0) return xi[i - 1];
    const Zahl rest = 1 + (-1 * xi[0] + -1 * xi[1]);
    return dimension == 2 ? rest : rest + -1 * xi[2];
  };
  const int ecken = dimension + 1;
  // In the middle of its edge both coordinates are 0.5, and 4 x 0.5 x 0.5 = 1; at every other node
  // at least one of the two is 0.
  if (knoten >= ecken) return 4 * L(kantenecken[knoten - ecken][0]) * L(kantenecken[knoten - ecken][1]);
  // L (2 L - 1) is 1 at the corner itself and 0 where L is 0 or 0.5, so also in the middle of the
  // adjoining edges.
  return anzahl == ecken ? L(knoten) : L(knoten) * (-1 + 2 * L(knoten));
}

// Quadrilateral and hexahedron. At the node the coordinates s = 2 xi - 1 are -1, 0 or 1; 0 marks the middle of an edge.
Zahl quader(int dimension, int anzahl, int knoten, const Zahl* xi) {
  const Ort& ort = dimension == 2 ? viereckknoten[knoten] : hexaederknoten[knoten];
  const double am_knoten[] = {2 * ort.xi - 1, 2 * ort.eta - 1, 2 * ort.zeta - 1};
  const bool linear = anzahl == 1 << dimension, ecke = knoten < 1 << dimension;
  // At its own node each factor of a corner is 2, so the product needs 1 / 2^dimension to become
  // 1. A mid-side node has one factor that is just 1 there, and needs twice as much.
  Zahl produkt = {ecke ? 1. / (1 << dimension) : 2. / (1 << dimension), {}};
  // Makes the corner function of the quadratic element vanish at the mid-side nodes. At the corner
  // the sum is 1 - dimension + dimension = 1; in the middle of an adjoining edge one term drops
  // out and it is 0, where the product alone would still be 0.5.
  Zahl summe = {1. - dimension, {}};
  for (int a = 0; a < dimension; ++a) {
    const Zahl s = -1 + 2 * xi[a];
    produkt = produkt * (am_knoten[a] == 0 ? 1 + -1 * (s * s) : 1 + am_knoten[a] * s);
    summe = summe + am_knoten[a] * s;
  }
  return linear || !ecke ? produkt : produkt * summe;
}

Zahl keil(int anzahl, int knoten, const Zahl* xi) {
  // blase is 1 at half height and 0 on both triangles. For the nodes on a triangle hoehe is 1 on
  // their own and 0 on the other.
  const Zahl u = -1 + 2 * xi[2], blase = 1 + -1 * (u * u);
  const double am_knoten = 2 * keilknoten[knoten].zeta - 1;
  const Zahl hoehe = 0.5 * (1 + am_knoten * u);
  if (knoten >= 12) return simplex(2, 3, knoten - 12, xi) * blase;
  if (knoten >= 6) return simplex(2, 6, 3 + knoten % 3, xi) * hoehe;
  if (anzahl == 6) return simplex(2, 3, knoten % 3, xi) * hoehe;
  // Halfway up the edge above its corner the first part is still 1 x 0.5. Taking off half the
  // function of the node there brings it to 0.
  return simplex(2, 6, knoten % 3, xi) * hoehe + -0.5 * (simplex(2, 3, knoten % 3, xi) * blase);
}

bool formfunktion(int dimension, int anzahl, int knoten, double xi, double eta, double zeta, Zahl* n) {
  if (knoten < 0 || knoten >= anzahl) return false;
  // Each coordinate starts with the derivative 1 by itself and 0 by the others; the operators on
  // Zahl carry this through the formulas.
  const Zahl ort[] = {{xi, {1, 0, 0}}, {eta, {0, 1, 0}}, {zeta, {0, 0, 1}}};
  if (dimension == 2 && (anzahl == 3 || anzahl == 6))
    *n = simplex(2, anzahl, knoten, ort);
  else if (dimension == 3 && (anzahl == 4 || anzahl == 10))
    *n = simplex(3, anzahl, knoten, ort);
  else if (dimension == 3 && (anzahl == 6 || anzahl == 15))
    *n = keil(anzahl, knoten, ort);
  else if (dimension == 2 ? anzahl == 4 || anzahl == 8 : dimension == 3 && (anzahl == 8 || anzahl == 20))
    *n = quader(dimension, anzahl, knoten, ort);
  else
    return false;
  return true;
}

int eckenzahl(int knoten) {
  switch (knoten) {
    case 4:
    case 10: return 4;
    case 6:
    case 15: return 6;
    case 8:
    case 20: return 8;
    default: return 0;
  }
}

const Ort* knotenorte(int dimension, int knoten) {
  if (dimension == 2) return knoten % 3 == 0 ? dreieckknoten : viereckknoten;
  const int ecken = eckenzahl(knoten);
  return ecken == 4 ? tetraederknoten : ecken == 6 ? keilknoten : hexaederknoten;
}

Punkttabelle punkttabelle_berechnen(int dimension, int knoten, int punkte) {
  // The zeros matter: at the element's own nodes no rule sets a weight, and gewicht stays 0.
  Punkttabelle t = {};
  t.knoten = knoten;
  t.punkte = punkte == an_den_knoten ? knoten : punkte;
  for (int p = 0; p < t.punkte; ++p) {
    double(&x)[3] = t.xi[p];
    if (punkte == an_den_knoten) {
      const Ort& ort = knotenorte(dimension, knoten)[p];
      x[0] = ort.xi, x[1] = ort.eta, x[2] = ort.zeta;
    } else if (dimension == 2) {
      schalen_stuetzstellen(&knoten, p, punkte, &x[0], &x[1], &t.gewicht[p]);
    } else {
      solid_stuetzstellen(&knoten, p, punkte, &x[0], &x[1], &x[2], &t.gewicht[p]);
    }
    for (int k = 0; k < knoten; ++k)
      lokale_formfunktionen(dimension, knoten, k, x[0], x[1], x[2], &t.n[p][k], &t.dn[p][k][0], &t.dn[p][k][1], &t.dn[p][k][2]);
  }
  return t;
}

struct Punktregeln {
  int knoten, punkte[4];  // beside the element's own nodes
};

std::map<std::pair<int, int>, Punkttabelle> punkttabellen_berechnen(int dimension, std::initializer_list<Punktregeln> formen) {
  std::map<std::pair<int, int>, Punkttabelle> alle;
  // A list of fewer than four numbers is filled up with zeros. The key that {4, {1, 4}} thus
  // repeats enters the map just once.
  for (const Punktregeln& form : formen)
    for (const int punkte : form.punkte)
      alle.try_emplace({form.knoten, punkte}, punkttabelle_berechnen(dimension, form.knoten, punkte));
  return alle;
}

}  // namespace

void stab_stuetzstellen(int punkt, int anzahl, double* xi, double* gewicht) {
  if (anzahl != 2 || punkt < 0 || punkt > 1) return;
  *xi = gauss2_kurz[punkt];
  *gewicht = 0.5;
}

// knoten[0] is the number of nodes. For an unknown rule or point the three outputs keep what they
// held, and no return value tells of it.
void schalen_stuetzstellen(const int* knoten, int punkt, int anzahl, double* xi, double* eta, double* gewicht) {
  Stuetzstelle s;
  const bool dreieck = knoten[0] == 3 || knoten[0] == 6;
  if (!(dreieck ? dreieck_stuetzstelle(punkt, anzahl, &s) : viereck_stuetzstelle(punkt, anzahl, &s))) return;
  *xi = s.xi;
  *eta = s.eta;
  *gewicht = s.gewicht;
}

void solid_stuetzstellen(const int* knoten, int punkt, int anzahl, double* xi, double* eta, double* zeta, double* gewicht) {
  Raumpunkt p;
  const int ecken = eckenzahl(knoten[0]);
  const bool gefunden = ecken == 4   ? tetraeder_stuetzstelle(punkt, anzahl, &p)
                        : ecken == 6 ? keil_stuetzstelle(punkt, anzahl, &p)
                                     : ecken == 8 && hexaeder_stuetzstelle(punkt, anzahl, &p);
  if (!gefunden) return;
  *xi = p.xi;
  *eta = p.eta;
  *zeta = p.zeta;
  *gewicht = p.gewicht;
}

void knotenstuetzstellen_bestimmen(int dimension, int typ, int knoten, double* xi, double* eta, double* zeta) {
  if (dimension == 2) *zeta = 0;
  // The linear types list the mid-side nodes of their quadratic partner, too, so the middle of an
  // edge can be asked for with either type. An unknown type or node leaves xi and eta as they
  // were.
  struct {
    int dimension, typ, anzahl;
    const Ort* orte;
  } constexpr formen[] = {
      {2, E_DREIECK3, 6, dreieckknoten},     {2, E_DREIECK6, 6, dreieckknoten},      {2, E_VIERECK4, 8, viereckknoten},
      {2, E_VIERECK8, 8, viereckknoten},     {3, E_TETRAEDER4, 10, tetraederknoten}, {3, E_TETRAEDER10, 10, tetraederknoten},
      {3, E_KEIL6, 15, keilknoten},          {3, E_KEIL15, 15, keilknoten},          {3, E_HEXAEDER8, 20, hexaederknoten},
      {3, E_HEXAEDER20, 20, hexaederknoten},
  };
  for (const auto& form : formen) {
    if (form.typ != typ || (form.dimension == 2) != (dimension == 2) || knoten < 0 || knoten >= form.anzahl) continue;
    *xi = form.orte[knoten].xi;
    *eta = form.orte[knoten].eta;
    *zeta = form.orte[knoten].zeta;
  }
}

void lokale_formfunktionen(int dimension, int anzahl, int knoten, double xi, double eta, double zeta, double* n, double* dxi,
                           double* deta, double* dzeta) {
  if (dimension != 2 && dimension != 3) {
    if (anzahl != 2 || knoten < 0 || knoten > 1) return;
    *n = knoten ? xi : 1 - xi;
    *dxi = knoten ? 1 : -1;
    return;
  }
  if (dimension == 2) *dzeta = 0;
  Zahl wert;
  if (!formfunktion(dimension, anzahl, knoten, xi, eta, zeta, &wert)) return;
  *n = wert.w;
  *dxi = wert.d[0];
  *deta = wert.d[1];
  *dzeta = wert.d[2];
}

void elementjacobimatrix(int anzahl, double xi, double eta, double zeta, const double* x, const double* y, const double* z,
                         double* jacobi) {
  const int ecken = eckenzahl(anzahl);
  std::fill_n(jacobi, 10, 0.);
  if (!ecken) return;
  double j[3][3] = {};
  // Just the corners shape the Jacobian: a solid with 20 nodes counts as a hexahedron with
  // straight edges, wherever its mid-side nodes lie. Row a of j holds the derivatives of x, y and
  // z by the local coordinate a.
  for (int k = 0; k < ecken; ++k) {
    double n, dn[3];
    lokale_formfunktionen(3, ecken, k, xi, eta, zeta, &n, &dn[0], &dn[1], &dn[2]);
    for (int a = 0; a < 3; ++a) {
      j[a][0] += dn[a] * x[k];
      j[a][1] += dn[a] * y[k];
      j[a][2] += dn[a] * z[k];
    }
  }
  jacobi_umkehren(j, jacobi);
}

// Projects the global x axis onto the surface. Where the normal runs nearly along x, too little of
// that axis would be left to normalise, so z steps in: the normal (0, 0, 1) gives (1, 0, 0), the
// normal (1, 0, 0) gives (0, 0, 1).
Vektor flaechenachse(const Vektor& normale) {
  const bool x_achse = std::abs(normale.x) < 0.99999;
  const Vektor achse = x_achse ? Vektor{1, 0, 0} - normale.x * normale : Vektor{0, 0, 1} - normale.z * normale;
  return normiert(achse);
}

// With 6 or 8 nodes the frame is that of the 3 or 4 corners at the front. rahmen takes nine
// values, row by row: e1, normal x e1 and the normal, a right-handed set.
void schale_transformationsmatrix_bestimmen(const int* knoten, double xi, double eta, const double* x, const double* y,
                                            const double* z, double* x0, double* y0, double* z0, double* rahmen) {
  const int ecken = knoten[0] == 3 || knoten[0] == 6 ? 3 : 4;
  Vektor punkt{}, g1{}, g2{};
  for (int k = 0; k < ecken; ++k) {
    double n, dxi, deta, dzeta;
    lokale_formfunktionen(2, ecken, k, xi, eta, 0, &n, &dxi, &deta, &dzeta);
    const Vektor ort = {x[k], y[k], z[k]};
    punkt = punkt + n * ort;
    g1 = g1 + dxi * ort;
    g2 = g2 + deta * ort;
  }
  *x0 = punkt.x;
  *y0 = punkt.y;
  *z0 = punkt.z;

  const Vektor flaeche = kreuzprodukt(g1, g2), normale = normiert(flaeche), e1 = flaechenachse(normale);
  for (const Vektor& e : {e1, kreuzprodukt(normale, e1), normale}) {
    *rahmen++ = e.x;
    *rahmen++ = e.y;
    *rahmen++ = e.z;
  }
}

const Punkttabelle& solid_punkttabelle(int knoten, int punkte) {
  // Built in the first call, during which C++ makes other threads wait, and constant from then on,
  // so the returned references stay valid. For a pair that is not in the list at() throws
  // std::out_of_range.
  static const auto tabellen = punkttabellen_berechnen(
      3, {{4, {1, 4}}, {6, {1, 6, 21}}, {8, {1, 8, 27}}, {10, {1, 4, 14}}, {15, {1, 6, 21}}, {20, {1, 8, 27}}});
  return tabellen.at({knoten, punkte});
}

const Punkttabelle& schalen_punkttabelle(int knoten, int punkte) {
  static const auto tabellen = punkttabellen_berechnen(2, {{3, {1, 3, 7}}, {4, {1, 4, 9}}, {6, {1, 3, 7}}, {8, {1, 4, 9}}});
  return tabellen.at({knoten, punkte});
}

}  // namespace korvex
