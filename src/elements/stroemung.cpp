/*
 * Turns the node values of one element into the dense matrices and the vector of one flow
 * iteration. Positions and velocities are scaled first, then come the integration points with
 * their gradients, then the time scales built on them, and last the pressure's mobility at each
 * point. The points add to sums over pairs of nodes, which are written out mirrored at the end,
 * while the surface distance and the two turbulence quantities share one transport routine that
 * writes straight into the matrices. Old time levels, fixations, mesh motion and nodal means come
 * from the run's state, and each flow element leaves its volume error, tau and gamma there. Dry
 * parts may go only after the surface equation has used all points.
 */
#include "elements/stroemung.h"

#include <algorithm>
#include <cmath>

#include "elements/aufbauart.h"
#include "elements/elementfehler.h"
#include "elements/fluidwerte.h"
#include "elements/formfunktionen.h"
#include "elements/volumen_punkt.h"
#include "model/arbeitsfelder.h"
#include "model/element.h"
#include "model/material.h"
#include "model/mpc.h"
#include "model/property.h"
#include "model/topologie.h"

namespace korvex {

namespace {

// Gradients of linear functions on the corners g[0] to g[2] away from a first one.
struct Kehrwerte {
  double det;
  Vektor gradient[3];

  // gradient[a] times g[b] is 1 for a = b and 0 otherwise: edges (2,0,0), (0,1,0), (0,0,1) have
  // det 2 and gradient[0] = (0.5,0,0). The division comes before anyone has looked at det, so a
  // caller must test det before it uses a gradient.
  explicit Kehrwerte(const Vektor* g) : det(spatprodukt(g[0], g[1], g[2])) {
    for (int a = 0; a < 3; ++a) gradient[a] = 1 / det * kreuzprodukt(g[(a + 1) % 3], g[(a + 2) % 3]);
  }
};

// Shape functions at four points of each small tetrahedron, stored over the ten nodes of the whole
// one. The six nodes that are not its corners keep 0. At a point the rest add up to 1: 0.5854 + 3
// x 0.1382.
struct Teilfunktionen {
  double n[8][4][stroemungsknoten] = {};

  Teilfunktionen() {
    constexpr double nah = 0.58541020, fern = 0.13819660;
    for (int t = 0; t < 8; ++t)
      for (int i = 0; i < 4; ++i)
        for (int k = 0; k < 4; ++k) n[t][i][teiltetraeder[t][k]] = i == k ? nah : fern;
  }
};

bool teilpunkte_bestimmen(Stroemungselement& e, const Vektor* x) {
  // Static because the points keep bare pointers into this table (p.n) long after the call.
  static const Teilfunktionen funktionen;
  e.punktzahl = 0;
  for (int t = 0; t < 8; ++t) {
    const std::array<int, 4>& ecken = teiltetraeder[t];
    const Vektor g[] = {x[ecken[1]] - x[ecken[0]], x[ecken[2]] - x[ecken[0]], x[ecken[3]] - x[ecken[0]]};
    const Kehrwerte w(g);
    // Put this way round, a NaN fails as well. On failure e holds only part of its points and must
    // not be used.
    if (!(w.det > 0)) return false;
    for (int i = 0; i < 4; ++i) {
      Stroemungspunkt& p = e.punkte[e.punktzahl++];
      // The assignment also clears dn: nodes outside this small tetrahedron have gradient 0, by
      // which paare_einrechnen knows to skip them. The volume is det / 6 and each point takes a
      // quarter, so three edges of length 1 at right angles give 1 / 24.
      p = {funktionen.n[t][i], {}, w.det / 24, {}};
      for (int k = 0; k < 3; ++k) {
        p.dn[ecken[k + 1]] = w.gradient[k];
        // The first corner gets minus the sum of the other three. So the gradients add up to 0 and
        // a constant field has none.
        p.dn[ecken[0]] = p.dn[ecken[0]] - w.gradient[k];
      }
    }
  }
  return true;
}

// False where the element has no size. The third direction of a surface is its normal: it adds to no gradient.
bool punkte_bestimmen(Stroemungselement& e, const Vektor* x) {
  if (e.typ == E_TETRAEDER10) return teilpunkte_bestimmen(e, x);
  const bool eben = ist_schale(e.typ);
  const Punkttabelle& t =
      eben ? schalen_punkttabelle(e.anzahl, e.anzahl) : solid_punkttabelle(e.anzahl, elementgestalt(e.typ).punkte);
  e.punktzahl = t.punkte;
  for (int i = 0; i < t.punkte; ++i) {
    Vektor g[3] = {};
    for (int k = 0; k < e.anzahl; ++k)
      for (int a = 0; a < 3; ++a) g[a] = g[a] + t.dn[i][k][a] * x[k];
    if (eben) {
      // With the unit normal as third direction det is the length of g[0] x g[1], so dv is an area
      // and the sense of rotation of the nodes does not matter: (2,0,0) and (0,3,0) give 6. In a
      // solid, nodes in reversed order make det negative and the element fails.
      const Vektor normale = kreuzprodukt(g[0], g[1]);
      g[2] = normiert(normale);
    }
    const Kehrwerte w(g);
    if (!(w.det > 0)) return false;
    Stroemungspunkt& p = e.punkte[i];
    p.n = t.n[i];
    p.dv = t.gewicht[i] * w.det;
    for (int k = 0; k < e.anzahl; ++k) {
      p.dn[k] = t.dn[i][k][0] * w.gradient[0] + t.dn[i][k][1] * w.gradient[1];
      if (!eben) p.dn[k] = p.dn[k] + t.dn[i][k][2] * w.gradient[2];
    }
  }
  return true;
}

// The part of v along a face; all of it where there is none.
Vektor laengs(const Vektor& v, const Vektor& normale) { return v - punktprodukt(v, normale) * normale; }

// How often per unit of time the stream and diffusion cross the element.
struct Raten {
  double strom = 0, diffusion = 0;
};
// Means over the volume, with a taken as constant. Absolute values are needed, as the gradients
// add up to 0 and the plain sum would vanish. In a cube of edge 0.5 and a stream of 1 along an
// edge, strom is 2 x 1 / 0.5 = 4.
Raten raten_bestimmen(const Stroemungselement& e, const Vektor& a, double viskositaet) {
  Raten r;
  double volumen = 0;
  for (int i = 0; i < e.punktzahl; ++i) {
    const Stroemungspunkt& p = e.punkte[i];
    volumen += p.dv;
    for (int k = 0; k < e.anzahl; ++k) {
      r.strom += p.dv * std::abs(punktprodukt(a, p.dn[k]));
      r.diffusion += p.dv * viskositaet * punktprodukt(p.dn[k], p.dn[k]);
    }
  }
  return {r.strom / volumen, r.diffusion / volumen};
}

// Below a free surface waves come and go where the water hardly moves: what holds its volume follows their speed, sqrt(g h), in
// an element of length h.
double wellendaempfung(const Stroemungselement& e) {
  double volumen = 0;
  for (int i = 0; i < e.punktzahl; ++i) volumen += e.punkte[i].dv;
  // The points of a surface sum to an area, those of a solid to a volume, hence the two roots.
  // With gravity 1 and h = 0.25 the result is 0.25 x 0.5 = 0.125; without gravity it is 0.
  const double h = ist_schale(e.typ) ? std::sqrt(volumen) : std::cbrt(volumen);
  return h * std::sqrt(laenge(e.schwere) * h);
}

// What the time step starts from, by its order: du/dt = (u - sum of weight x u of the step so many back) / (part x step).
struct Zeitformel {
  double anteil, gewicht[3];
};
// Backward differences of order one to three, for steps of equal length. The weights of each row
// add up to 1, so a constant has no rate. Second order on the values 0, 1, 2: 2 - 4/3 x 1 + 1/3 x
// 0 = 2/3, divided by 2/3 gives 1 per step.
constexpr Zeitformel zeitformeln[] = {{1, {1, 0, 0}}, {2. / 3, {4. / 3, -1. / 3, 0}}, {6. / 11, {18. / 11, -9. / 11, 2. / 11}}};

// The first steps have no more than one or two behind them.
const Zeitformel& zeitformel() {
  // Order 3 asked for in step 2 gives min 2, so the second row. The clamp keeps the index valid
  // for a step number of 0 as well.
  return zeitformeln[std::clamp(std::min(fluid_zeitdiskretisierung(), zeitschritt_lesen()), 1, 3) - 1];
}

// A quantity of the node as the time step starts from it; in a static run that of now.
double wert_zuvor(int knoten, int groesse) {
  const float* werte = knotenstroemungsgroessen(knoten) + groesse;
  if (stationaer()) return *werte;
  // Behind the node's present values lie those of one, two and three steps back, z apart. A weight
  // of 0 is skipped, so levels that the order does not need are not read.
  const int z = knotenfreiheitsgradanzahl(knoten);
  double summe = 0;
  for (int schritt = 1; schritt <= 3; ++schritt)
    if (const double g = zeitformel().gewicht[schritt - 1]; g != 0) summe += g * static_cast<double>(werte[schritt * z]);
  return summe;
}

// Reads the values of the step's start, not the present ones. A distance of exactly 0 counts as
// wet.
bool trocken(int knoten) { return knotenaltwerte(knoten)[oberflaechengroesse()] < 0; }

// Sums over the points of an element, by two of its nodes.
using Paarsumme = double[stroemungsknoten][stroemungsknoten];

// impuls and strom serve all three velocity components alike; richtung holds what differs between
// x, y and z. Only places with b <= a are filled, and summen_eintragen mirrors them.
struct Elementsummen {
  Paarsumme impuls = {}, strom = {}, druck = {}, richtung[3] = {};
};

void paare_einrechnen(const Stroemungselement& e, const Stroemungspunkt& p, const double* A, Elementsummen& s) {
  const double rate = 1 / e.schritt, nachgiebigkeit = fsi_kopplung() ? static_cast<double>(kuenstliche_kompressibilitaet()) : 0;
  const auto beteiligt = [&](int k) { return p.n[k] != 0 || !(p.dn[k] == Vektor{}); };  // else in another part of the element
  // For a node that takes no part b starts at a + 1, so the inner loop is empty. In the
  // tetrahedron with ten nodes this leaves 10 pairs of 55 at each point.
  for (int a = 0; a < e.anzahl; ++a)
    for (int b = beteiligt(a) ? 0 : a + 1; b <= a; ++b) {
      if (!beteiligt(b)) continue;
      const Vektor &da = p.dn[a], &db = p.dn[b];
      const double diffusion = punktprodukt(da, db), links = p.n[a] * A[b], rechts = A[a] * p.n[b];
      // links is the stream's true term. It is split into a symmetric half here and a skew one in
      // strom: links 3 and rechts 1 give 2 + 1 = 3 at (a, b) and 2 - 1 = 1 at (b, a).
      s.impuls[a][b] += p.dv * (rate * p.n[a] * p.n[b] + (links + rechts) / 2 + e.tau * A[a] * A[b] + e.viskositaet * diffusion);
      s.strom[a][b] += p.dv * (links - rechts) / 2;
      const double gleiche = p.n[a] * p.n[b], schub = p.schub.x * da.x * db.x + p.schub.y * da.y * db.y + p.schub.z * da.z * db.z;
      s.druck[a][b] += p.dv * e.druckfaktor * (schub + nachgiebigkeit * gleiche);
      // Only the part that couples a component with itself. The full divergence and the mixed
      // terms of R stand in f alone, so the matrix keeps u, v and w apart and the solution, where
      // f vanishes, still obeys the full terms.
      s.richtung[0][a][b] += p.dv * (e.gamma * da.x * db.x + e.widerstand[0] * gleiche);
      s.richtung[1][a][b] += p.dv * (e.gamma * da.y * db.y + e.widerstand[1] * gleiche);
      s.richtung[2][a][b] += p.dv * (e.gamma * da.z * db.z + e.widerstand[2] * gleiche);
    }
}

}  // namespace

Punktstroemung punktstroemung_bestimmen(const Stroemungselement& e, const Stroemungspunkt& p) {
  Punktstroemung s;
  for (int k = 0; k < e.anzahl; ++k) {
    s.u = s.u + p.n[k] * e.u[k];
    s.strom = s.strom + p.n[k] * e.a[k];
    s.druck = s.druck + e.druckfaktor * e.p[k] * p.dn[k];
    s.gradient[0] = s.gradient[0] + e.u[k].x * p.dn[k];
    s.gradient[1] = s.gradient[1] + e.u[k].y * p.dn[k];
    s.gradient[2] = s.gradient[2] + e.u[k].z * p.dn[k];
  }
  return s;
}

namespace {

// Adds one point: minus the residual of momentum to f, pair products to summen. The pressure's row
// of f stays untouched.
void punkt_einrechnen(const Stroemungselement& e, const Stroemungspunkt& p, const Vektor* zuvor, int J, double* f,
                      Elementsummen& summen) {
  const Punktstroemung s = punktstroemung_bestimmen(e, p);
  const Vektor &u = s.u, *gradient = s.gradient, konvektion = s.konvektion();
  Vektor zuwachs{}, mittel{};
  for (int k = 0; k < e.anzahl; ++k) {
    zuwachs = zuwachs + p.n[k] * (e.u[k] - zuvor[k]);
    // The nodal means must stand in the run's state before the elements are built; elements are
    // read here, means are not renewed.
    mittel = mittel + p.n[k] * laufzustand.stroemung.mittel[e.knoten[k + 1]].konvektion;
  }
  // rau is what the mesh cannot hold of the convection. Only this part is weighted with tau in f,
  // while the matrix carries the whole stream term.
  const Vektor kraft = kreuzprodukt(e.drehung, u) + porenwiderstand(e, u) - e.schwere, rau = konvektion - mittel;
  const Vektor glatt = konvektion + e.traegheit * zuwachs + s.druck + kraft;
  const double divergenz = s.divergenz();

  // Adds up over the points, so the element's entry must have been reset before the first one.
  laufzustand.stroemung.elemente[e.element].volumenfehler += static_cast<float>(std::abs(divergenz) * p.dv);

  double A[stroemungsknoten];
  for (int k = 0; k < e.anzahl; ++k) {
    A[k] = punktprodukt(s.strom, p.dn[k]);
    // The projection keeps a face's residual within its plane; with a normal of 0 it changes
    // nothing. The viscous part below needs none, as the velocities of a face were projected on
    // reading.
    const Vektor r = laengs(p.n[k] * glatt + e.tau * A[k] * rau + e.gamma * divergenz * p.dn[k], e.normale);
    f[k * J] -= p.dv * (r.x + e.viskositaet * punktprodukt(p.dn[k], gradient[0]));
    f[k * J + 1] -= p.dv * (r.y + e.viskositaet * punktprodukt(p.dn[k], gradient[1]));
    f[k * J + 2] -= p.dv * (r.z + e.viskositaet * punktprodukt(p.dn[k], gradient[2]));
  }
  paare_einrechnen(e, p, A, summen);
}

// A closed vessel has no pressure of its own: it keeps the one that it has.
constexpr double druckhalt = 1e-9;

void summen_eintragen(const Stroemungselement& e, const Elementsummen& s, int J, double* K, double* S) {
  const int n = e.anzahl * J;
  // Overwrites instead of adding, but only at places that couple one of the first four quantities
  // with itself; what the surface equation has already added stays. With 4 nodes and J = 4, a = 2,
  // b = 1, c = 3 go to row 11, column 7, and mirrored to row 7, column 11.
  const auto eintragen = [&](int a, int b, int c, double symmetrisch, double schief) {
    K[(a * J + c) * n + b * J + c] = K[(b * J + c) * n + a * J + c] = symmetrisch;
    S[(a * J + c) * n + b * J + c] = schief;
    S[(b * J + c) * n + a * J + c] = -schief;
  };
  for (int a = 0; a < e.anzahl; ++a)
    for (int b = 0; b <= a; ++b) {
      for (int c = 0; c < 3; ++c) eintragen(a, b, c, s.impuls[a][b] + s.richtung[c][a][b], s.strom[a][b]);
      eintragen(a, b, DRUCK, s.druck[a][b] * (a == b ? 1 + druckhalt : 1), 0);
    }
}

// ---- Quantities that the flow carries along

Wirbelfeld wirbelfeld_bestimmen(const Stroemungselement& e, const Stroemungspunkt& p) {
  Wirbelfeld f{};
  for (int k = 0; k < e.anzahl; ++k) {
    const float* werte = knotenstroemungsgroessen(e.knoten[k + 1]);
    const double energie = werte[WIRBELENERGIE], frequenz = werte[WIRBELFREQUENZ];
    f.geschwindigkeit[0] = f.geschwindigkeit[0] + e.u[k].x * p.dn[k];
    f.geschwindigkeit[1] = f.geschwindigkeit[1] + e.u[k].y * p.dn[k];
    f.geschwindigkeit[2] = f.geschwindigkeit[2] + e.u[k].z * p.dn[k];
    f.k += p.n[k] * energie, f.omega += p.n[k] * frequenz;
    f.k_gradient = f.k_gradient + energie * p.dn[k];
    f.omega_gradient = f.omega_gradient + frequenz * p.dn[k];
  }
  return f;
}

// The mean over the element's points.
Wirbelfeld mittleres_wirbelfeld(const Stroemungselement& e) {
  // Weighted by volume, so large parts count more. The eddy viscosity is determined once per
  // element from this mean, while sources are taken at each point.
  Wirbelfeld m{};
  double volumen = 0;
  for (int i = 0; i < e.punktzahl; ++i) volumen += e.punkte[i].dv;
  for (int i = 0; i < e.punktzahl; ++i) {
    const Wirbelfeld f = wirbelfeld_bestimmen(e, e.punkte[i]);
    const double teil = e.punkte[i].dv / volumen;
    for (int c = 0; c < 3; ++c) m.geschwindigkeit[c] = m.geschwindigkeit[c] + teil * f.geschwindigkeit[c];
    m.k += teil * f.k, m.omega += teil * f.omega;
    m.k_gradient = m.k_gradient + teil * f.k_gradient;
    m.omega_gradient = m.omega_gradient + teil * f.omega_gradient;
  }
  return m;
}

// dc/dt + a grad c - div (spread grad c) + decay c = source, for the increments of c.
void mitgefuehrt_einrechnen(const Stroemungselement& e, const Stroemungspunkt& p, int groesse, const Turbulenzgleichung& t, int J,
                            double* K, double* S, double* f) {
  const int n = e.anzahl * J;
  double wert = 0, zuwachs = 0, A[stroemungsknoten];
  Vektor strom{}, gradient{};
  for (int k = 0; k < e.anzahl; ++k) {
    const int knoten = e.knoten[k + 1];
    const double c = knotenstroemungsgroessen(knoten)[groesse];
    strom = strom + p.n[k] * e.a[k];
    wert += p.n[k] * c;
    zuwachs += p.n[k] * (c - wert_zuvor(knoten, groesse));
    gradient = gradient + c * p.dn[k];
  }
  for (int k = 0; k < e.anzahl; ++k) A[k] = punktprodukt(strom, p.dn[k]);
  const Raten r = raten_bestimmen(e, strom, t.ausbreitung);
  // Like tau of the momentum, with decay as a third rate: 3, 0 and 4 give 1 / 5. Where all three
  // are 0 the floor avoids a division by zero; the huge tau then only meets A = 0.
  const double tau = 1 / std::max(std::hypot(r.strom, 6 * r.diffusion, t.zerfall), 1e-30),
               konvektion = punktprodukt(strom, gradient);
  // Decay counts once in the balance but twice in the matrix. That shortens the increments and
  // leaves the solution, where f vanishes, as it is: with 1 / schritt = 2 and a decay of 3 the
  // rate is 8.
  const double bilanz = e.traegheit * zuwachs + konvektion + t.zerfall * wert - t.entstehung,
               rate = 1 / e.schritt + 2 * t.zerfall;
  for (int a = 0; a < e.anzahl; ++a) {
    f[a * J + groesse] -= p.dv * (p.n[a] * bilanz + tau * A[a] * konvektion + t.ausbreitung * punktprodukt(p.dn[a], gradient));
    // Runs over the full square, unlike paare_einrechnen, and adds, since the points come one
    // after another into the same places.
    for (int b = 0; b < e.anzahl; ++b) {
      const int stelle = (a * J + groesse) * n + b * J + groesse;
      const double links = p.n[a] * A[b], rechts = A[a] * p.n[b];
      K[stelle] += p.dv * (rate * p.n[a] * p.n[b] + (links + rechts) / 2 + tau * A[a] * A[b] +
                           t.ausbreitung * punktprodukt(p.dn[a], p.dn[b]));
      S[stelle] += p.dv * (links - rechts) / 2;
    }
  }
}

// The mesh follows the structure, so an element that was sound has been crushed by it.
void entartung_melden(Stroemungselement& e) {
  Vektor x[stroemungsknoten];
  // The places before the mesh moved. The scale 1 / L may be missing, as only the sign of det
  // counts. The test overwrites the points of e, which the caller gives up anyway.
  for (int k = 0; k < e.anzahl; ++k) x[k] = knotenort(e.knoten[k + 1]);
  const bool zerdrueckt = !laufzustand.stroemung.netzweg.empty() && punkte_bestimmen(e, x);
  elementfehler(e.element, zerdrueckt ? kopplung_laeuft_auseinander : element_entartet);
}

// A velocity that is held does not answer to a pressure. If the pressure's equation counted on it, the pressure in corners would
// creep to its end for hundreds of iterations. What smooths the pressure acts there, too.
void schub_bestimmen(Stroemungselement& e) {
  // Needs anschub and glaettung, so it comes last in stroemungselement_lesen. A set bit c holds
  // component c: fixation 5 holds x and z, and y stays free. frei is the share of free nodes at
  // the point: next to a held corner of a small tetrahedron, with the others free, 3 x 0.1382 =
  // 0.41.
  const bool gekoppelt = kopplungs_anzahl() > 0;  // a node that follows another one is held as well, and moves
  for (int i = 0; i < e.punktzahl; ++i) {
    Stroemungspunkt& p = e.punkte[i];
    double frei[3] = {};
    for (int k = 0; k < e.anzahl; ++k)
      for (int c = 0; c < 3; ++c)
        if (gekoppelt || !(*knotenfixierung(e.knoten[k + 1]) >> c & 1)) frei[c] += p.n[k];
    const auto schub = [&](int c) { return std::max(frei[c] * e.anschub, e.glaettung); };
    p.schub = {schub(0), schub(1), schub(2)};
  }
}

}  // namespace

int stroemungsfreiheitsgrade(int typ) {
  const Elementgestalt& g = elementgestalt(typ);
  // Types with nodes on their edges are refused, except the tetrahedron that is split into eight.
  // With turbulence and a free surface a node has 4 + 2 + 1 = 7.
  const bool geeignet = g.dimension >= 2 && g.freiheitsgrade > 0 && (g.knoten == g.ecken || g.typ == E_TETRAEDER10);
  return geeignet ? 4 + (turbulenz() ? 2 : 0) + (freie_oberflaeche() ? 1 : 0) : 0;
}

bool stroemungselement(int element) {
  return elementknoten_lesen(element)[0] > 0 && propertyphysik_lesen(elementproperty_lesen(element)) & PHYSIK_FLUID &&
         stroemungsfreiheitsgrade(elementtyp_lesen(element)) > 0;
}

double stroemungsdruck(int knoten) {
  const std::vector<double>& rest = laufzustand.stroemung.druckrest;
  return static_cast<double>(knotenstroemungsgroessen(knoten)[DRUCK]) + (rest.empty() ? 0 : rest[knoten]);
}

// The sum is formed from float and remainder before either is overwritten. Near 100000 floats lie
// 0.0078 apart: 100000.003 is stored as 100000 with a remainder of 0.003. druckrest must already
// have its size here, and whoever writes the float alone leaves an old remainder behind.
void stroemungsdruck_erhoehen(int knoten, double zuwachs) {
  const double neu = stroemungsdruck(knoten) + zuwachs;
  const float gerundet = static_cast<float>(neu);
  knotenstroemungsgroessen(knoten)[DRUCK] = gerundet;
  laufzustand.stroemung.druckrest[knoten] = neu - static_cast<double>(gerundet);
}

// R is symmetric and stored as six numbers, the diagonal first; each mixed one serves two rows.
Vektor porenwiderstand(const Stroemungselement& e, const Vektor& u) {
  const double* R = e.widerstand;
  return {R[0] * u.x + R[3] * u.y + R[4] * u.z, R[3] * u.x + R[1] * u.y + R[5] * u.z, R[4] * u.x + R[5] * u.y + R[2] * u.z};
}

// Takes the direction of least resistance. With schritt 0.5 and a smallest R of 6 this is 1 / (1 +
// 3) = 0.25; times schritt it equals anschub, 1 / (2 + 6) = 0.125.
double porendurchlass(const Stroemungselement& e) {
  return 1 / (1 + e.schritt * std::min({e.widerstand[0], e.widerstand[1], e.widerstand[2]}));
}

bool stroemungselement_leer(int element) {
  const int* knoten = elementknoten_lesen(element);
  return freie_oberflaeche() && std::all_of(knoten + 1, knoten + 1 + knoten[0], trocken);
}

// The corners count from 0, but the node list has its length in front, hence i + 1.
bool stroemungsteil_leer(const int* elementknoten, const std::array<int, 4>& ecken) {
  return freie_oberflaeche() && std::ranges::all_of(ecken, [&](int i) { return trocken(elementknoten[i + 1]); });
}

void trockene_teile_weglassen(Stroemungselement& e) {
  if (!freie_oberflaeche() || e.typ != E_TETRAEDER10) return;
  // Expects the complete set, 32 / 8 = 4 points per part, so it may be called only once after
  // reading; a shortened set would give a wrong stride. Points move forward only, so none is
  // overwritten before it has been copied.
  const int punkte = e.punktzahl / static_cast<int>(std::size(teiltetraeder));
  e.punktzahl = 0;
  for (int t = 0; t < static_cast<int>(std::size(teiltetraeder)); ++t)
    if (!stroemungsteil_leer(e.knoten, teiltetraeder[t]))
      for (int i = 0; i < punkte; ++i) e.punkte[e.punktzahl++] = e.punkte[t * punkte + i];
}

bool stroemungselement_lesen(int element, Stroemungselement* e) {
  const auto& lauf = laufzustand.stroemung;
  e->element = element;
  e->typ = elementtyp_lesen(element);
  e->knoten = elementknoten_lesen(element);
  e->anzahl = e->knoten[0];
  const double U = charakteristische_geschwindigkeit(), L = charakteristische_laenge();
  const int property = elementproperty_lesen(element), material = fluidmaterial(property);
  const double viskositaet = fluid_viskositaet(material) / (U * L);
  e->druckfaktor = charakteristische_dichte() / fluid_dichte(material);
  e->drehung = propertyphysik_lesen(property) & PHYSIK_ROTIERT ? lauf.drehung : Vektor{};
  e->schwere = lauf.schwerkraft.empty() ? Vektor{} : lauf.schwerkraft[element];
  Vektor x[stroemungsknoten], mitte{};
  double wandabstand = 0;
  for (int k = 0; k < e->anzahl; ++k) {
    const int knoten = e->knoten[k + 1];
    const float* werte = knotenstroemungsgroessen(knoten);
    // Everything from here on is in units of the run. The mesh's displacement must be added before
    // the points are made, so that gradients and volumes belong to the moved element.
    x[k] = 1 / L * knotenort(knoten);
    if (!lauf.netzweg.empty()) x[k] = x[k] + 1 / L * lauf.netzweg[knoten];
    e->u[k] = vektor(werte);
    e->a[k] = e->u[k] - kreuzprodukt(e->drehung, x[k]);
    if (!lauf.netzweg.empty()) e->a[k] = e->a[k] - 1 / U * lauf.netzgeschwindigkeit[knoten];
    e->p[k] = stroemungsdruck(knoten);
    mitte = mitte + 1. / e->anzahl * e->a[k];
    wandabstand += static_cast<double>(*knoten_wandabstand(knoten)) / (L * e->anzahl);
  }
  if (!punkte_bestimmen(*e, x)) {
    entartung_melden(*e);
    return false;
  }
  e->normale = {};
  if (fluid_3d_flaechen()) {
    // One normal for the whole face, from the two edges at its first node. Velocities lose their
    // part across it before turbulence and residuals use them.
    const Vektor n = kreuzprodukt(x[1] - x[0], x[e->anzahl - 1] - x[0]);
    e->normale = normiert(n);
    for (int k = 0; k < e->anzahl; ++k) e->u[k] = laengs(e->u[k], e->normale), e->a[k] = laengs(e->a[k], e->normale);
  }
  e->turbulenz = turbulenz() ? turbulenz_bestimmen(mittleres_wirbelfeld(*e), viskositaet, wandabstand) : Turbulenz{};
  e->viskositaet = viskositaet + e->turbulenz.viskositaet;
  fluid_permeabilitaet(material, property, e->widerstand);
  // Makes the resistance dimensionless, with the fluid's own viscosity and not that of turbulence.
  for (double& r : e->widerstand) r *= viskositaet * L * L;
  const double kleinster = std::min({e->widerstand[0], e->widerstand[1], e->widerstand[2]});

  constexpr double diffusionsweg = 6, schritte = 4;  // what linear functions need; crossings of an element per static iteration
  const Raten r = raten_bestimmen(*e, mitte, e->viskositaet);
  // A rate from the size and speed of the whole flow, so that tau and schritt stay finite in an
  // element where the fluid rests.
  const double grundrate = lauf.geschwindigkeit / lauf.groesse + e->viskositaet / (lauf.groesse * lauf.groesse);
  // A step of 0.01 with U = 2, L = 1 and second order gives 1 / (2 x 0.01 x 2/3) = 75.
  e->traegheit = stationaer() ? 0 : L / (U * static_cast<double>(aufbau_schrittweite()) * zeitformel().anteil);
  const double rate = stationaer() ? grundrate : e->traegheit;  // where neither stream nor diffusion gets anywhere
  e->tau = 1 / std::hypot(std::hypot(r.strom, diffusionsweg * r.diffusion, kleinster), rate);
  e->gamma = std::max(punktprodukt(mitte, mitte) * e->tau, freie_oberflaeche() ? wellendaempfung(*e) : 0);
  // The rotation's term keeps schritt times W at 1 or below, as its force stands only in f and
  // answers one iteration late. With a stream rate of 8 alone the static step is 4 / 8 = 0.5.
  e->schritt = stationaer() ? schritte / std::hypot(r.strom, grundrate, schritte * laenge(e->drehung)) : 1 / e->traegheit;
  e->anschub = 1 / (1 / e->schritt + kleinster);
  e->glaettung = std::max(e->tau, static_cast<double>(kontifehler_gewichtung()) * (stationaer() ? e->tau : e->schritt));
  schub_bestimmen(*e);
  return true;
}

void fluid_matrix_und_vektor_erzeugen(int element, double* matrix, double* schief, double* vektor) {
  const int J = stroemungsfreiheitsgrade(elementtyp_lesen(element)), n = elementknoten_lesen(element)[0] * J;
  // Cleared before anything can return: a degenerate element then contributes zeros.
  std::fill_n(matrix, n * n, 0.);
  std::fill_n(schief, n * n, 0.);
  std::fill_n(vektor, n, 0.);
  Stroemungselement e;
  if (!stroemungselement_lesen(element, &e)) return;
  // The surface moves through dry elements too, so its equation comes before the test for
  // emptiness and takes all points.
  if (freie_oberflaeche())
    for (int i = 0; i < e.punktzahl; ++i)
      mitgefuehrt_einrechnen(e, e.punkte[i], oberflaechengroesse(), {}, J, matrix, schief, vektor);
  if (stroemungselement_leer(element)) return;
  trockene_teile_weglassen(e);
  // Resets the volume error that punkt_einrechnen adds to. Dry elements return above and keep
  // their old entry.
  laufzustand.stroemung.elemente[element] = {0, static_cast<float>(e.tau), static_cast<float>(e.gamma)};
  Vektor zuvor[stroemungsknoten];
  for (int k = 0; k < e.anzahl; ++k) {
    const int knoten = e.knoten[k + 1];
    zuvor[k] = {wert_zuvor(knoten, 0), wert_zuvor(knoten, 1), wert_zuvor(knoten, 2)};
  }
  Elementsummen s;
  for (int i = 0; i < e.punktzahl; ++i) punkt_einrechnen(e, e.punkte[i], zuvor, J, vektor, s);
  summen_eintragen(e, s, J, matrix, schief);
  if (!turbulenz()) return;
  // The fluid's own viscosity again, without the share of turbulence that reading added.
  const double viskositaet = e.viskositaet - e.turbulenz.viskositaet;
  for (int i = 0; i < e.punktzahl; ++i) {
    const Stroemungspunkt& p = e.punkte[i];
    const Wirbelfeld f = wirbelfeld_bestimmen(e, p);
    mitgefuehrt_einrechnen(e, p, WIRBELENERGIE, energiegleichung(f, e.turbulenz, viskositaet), J, matrix, schief, vektor);
    mitgefuehrt_einrechnen(e, p, WIRBELFREQUENZ, frequenzgleichung(f, e.turbulenz, viskositaet), J, matrix, schief, vektor);
  }
}

}  // namespace korvex
