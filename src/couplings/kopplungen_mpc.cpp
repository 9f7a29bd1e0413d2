/*
 * Writes linear couplings for one constraint between a reference node and a list of weighted
 * nodes. A record names its dependent degree of freedom, and its terms bring the equation to zero,
 * so what it follows with a positive share enters negatively. Rigid constraints let the listed
 * nodes follow the reference node through lever arms; periodic flow lets the reference node follow
 * the list, turned around an axis where asked. Temperatures are tied by a call of their own.
 * Nothing is kept between calls: list, mask and places are read anew.
 */
#include "couplings/kopplungen_mpc.h"

#include <algorithm>
#include <cmath>
#include <string>
#include <utility>
#include <vector>

#include "elements/direktor.h"
#include "mesh/fuehrungsknoten.h"
#include "mesh/seiten.h"
#include "model/einstellungen.h"
#include "model/element.h"
#include "model/fensterwarnungen.h"
#include "model/knoten.h"
#include "model/kopplungssatz.h"
#include "model/protokoll.h"
#include "model/topologie.h"
#include "model/vektor.h"

namespace korvex {

namespace {

// Components count from 1, bits from 0: a mask of 5 demands components 1 and 3.
bool verlangt(int mpc, int komponente) { return mpcfreiheitsgrad_lesen(mpc) >> (komponente - 1) & 1; }

// u(s) = u(r) + theta(r) x d: the rotations of r that move s in one direction. Of an arm that will turn all three do.
void hebelarme_anfuegen(std::vector<int>& satz, int referenz, int richtung, const Vektor& d) {
  constexpr double kleinster = 0.000001;
  double arme[3][3];
  // With no rotation yet this gives the matrix of theta x d, one row for each direction. For d =
  // (0, 0, 2) row 1 is (0, 2, 0): direction 1 gets the term of degree of freedom 5 with -2.
  direktorweg(d, {}, false, arme);
  const bool dreht_sich = geometrisch_nichtlinear() && laenge(d) > kleinster;
  for (int i = 0; i < 3; ++i)
    if (const double arm = arme[richtung - 1][i]; dreht_sich || std::abs(arm) > kleinster)
      kopplungsterm_anfuegen(satz, referenz, 4 + i, -arm);
}

// Velocities, pressure, turbulence and free surface.
int stroemungsgroessen() { return 4 + turbulenz() + (freie_oberflaeche() ? 1 : 0); }

struct Gewichtsknoten {
  int knoten;
  double gewicht;
};
// Word 0 is the index of the last word, word 1 the reference node, and pairs of node and weight
// start at word 3: with 6 in word 0 they are words 3, 4 and 5, 6. A weight is a float kept in the
// bits of an int.
std::vector<Gewichtsknoten> listenknoten(int mpc) {
  const int* liste = mpcknoten_lesen(mpc);
  std::vector<Gewichtsknoten> knoten;
  for (int i = 3; i < liste[0]; i += 2) knoten.push_back({liste[i], static_cast<double>(integer2float(liste[i + 1]))});
  return knoten;
}

// Rows that turn the axis into x.
constexpr double achsensystem[3][3][3] = {
    {{1, 0, 0}, {0, 1, 0}, {0, 0, 1}}, {{0, 1, 0}, {1, 0, 0}, {0, 0, -1}}, {{0, 0, 1}, {0, 1, 0}, {-1, 0, 0}}};

// Around the axis; 0 on the axis itself.
double drehwinkel(const double P[3][3], const Vektor& p) {
  return std::atan2(punktprodukt(vektor(P[2]), p), punktprodukt(vektor(P[1]), p));
}

// T = P' R P: a turn by phi around the axis.
void drehmatrix_bestimmen(const double P[3][3], double phi, double T[3][3]) {
  // The rows of P are right-handed, so a positive phi turns the second row towards the third. A
  // quarter turn around x has T[2][1] = 1 and T[1][2] = -1: y becomes z.
  const double c = std::cos(phi), s = std::sin(phi);
  for (int i = 0; i < 3; ++i)
    for (int j = 0; j < 3; ++j)
      T[i][j] = P[0][i] * P[0][j] + c * (P[1][i] * P[1][j] + P[2][i] * P[2][j]) + s * (P[2][i] * P[1][j] - P[1][i] * P[2][j]);
}

// To the mean of those others that have a temperature, by weight.
void temperatur_koppeln(int knoten, std::vector<Gewichtsknoten> andere) {
  // Nodes without a temperature go before the sum is taken, so that the shares of the rest add up
  // to 1: if the last of the weights 0.5, 0.3 and 0.2 goes, 0.625 and 0.375 remain.
  std::erase_if(andere, [](const Gewichtsknoten& g) { return !temperaturknoten(g.knoten) || g.gewicht == 0; });
  double summe = 0;
  for (const Gewichtsknoten& g : andere) summe += g.gewicht;
  if (!temperaturknoten(knoten) || summe == 0) return;
  std::vector<int> satz = kopplung_beginnen(KOPPLUNG_GLEICHUNG, knoten, knotenfreiheitsgradanzahl(knoten));
  for (const auto& [k, gewicht] : andere) kopplungsterm_anfuegen(satz, k, knotenfreiheitsgradanzahl(k), -gewicht / summe);
  kopplung_speichern(satz);
}

// Places by weight: of a line its length, of a triangle its area.
struct Schwerpunkt {
  Vektor summe{0, 0, 0};
  double gewicht = 0;
  void dazu(double g, const Vektor& ort) { summe = summe + g * ort, gewicht += g; }
};

// Splits the face into two triangles for each edge, around its middle. The length of the cross
// product is twice the area, a factor that cancels: a unit square gives eight times 0.25.
void flaeche_dazu(Schwerpunkt& s, const Formpunkte& seite) {
  const Vektor mitte = seitenmitte(seite);
  for (int i = 1; i <= seite.ecken; ++i) {
    const Vektor a = seite.punkt(i), b = seite.punkt(naechste_ecke(seite, i)),
                 rand = seite.mitten ? seite.punkt(seite.ecken + i) : 0.5 * (a + b);
    for (const auto& [p, q] : {std::pair(a, rand), std::pair(rand, b)})
      s.dazu(laenge(kreuzprodukt(p - mitte, q - mitte)), 1. / 3 * (p + q + mitte));
  }
}

void blechkanten_dazu(Schwerpunkt& s, const std::vector<int>& knoten, const Knotenelemente& netz) {
  const auto dabei = [&](int k) { return std::ranges::count(knoten, k) != 0; };
  // An edge counts if both its ends are in the list. Asking for a == k takes it from its first
  // corner only, not again when the loop reaches the other end.
  for (const int k : knoten)
    for (const int e : netz.am_knoten(k)) {
      const Elementgestalt& gestalt = elementgestalt(elementtyp_lesen(e));
      for (int i = 0; i < (gestalt.dimension == 2 ? gestalt.seiten : 0); ++i) {
        const int* kante = gestalt.seite[i].ecken;
        const int a = elementknoten_lesen(e)[kante[0]], b = elementknoten_lesen(e)[kante[1]];
        if (a == k && dabei(b)) s.dazu(laenge(knotenort(a) - knotenort(b)), 0.5 * (knotenort(a) + knotenort(b)));
      }
    }
}

// The middle of the faces between these nodes, else of the edges of sheets, else of the nodes: however a mesh has spread them.
Vektor flaechenmitte(const std::vector<int>& knoten) {
  // A fallback starts only while the weight is still 0. The list needs at least one node, or the
  // last division is by 0.
  const Knotenelemente netz = knotenelemente_bestimmen();
  Schwerpunkt s;
  for (const int seite : aussenseiten(seiten_zwischen(knoten, netz))) flaeche_dazu(s, seite_lesen(seite));
  if (s.gewicht == 0) blechkanten_dazu(s, knoten, netz);
  if (s.gewicht == 0)
    for (const int k : knoten) s.dazu(1, knotenort(k));
  return 1 / s.gewicht * s.summe;
}

}  // namespace

void temperaturen_der_mpc_koppeln(int mpc) {
  constexpr int verschiebungen = 7;
  if ((mpcfreiheitsgrad_lesen(mpc) & verschiebungen) != verschiebungen) return;  // they slide on each other
  const int referenz = mpcknoten_lesen(mpc)[1];
  const std::vector<Gewichtsknoten> knoten = listenknoten(mpc);
  if (mpctyp_lesen(mpc) == MPC_RBE3) return temperatur_koppeln(referenz, knoten);
  for (const Gewichtsknoten& g : knoten) temperatur_koppeln(g.knoten, {{referenz, 1}});
}

// Nodes that share only some of their ways stay parallel, whatever moment that takes: its reference node has no rotation. Beside
// the middle of a face, by a hundredth of the way to its edge, a force would add 4 percent to the stress.
void verlorenen_hebel_melden(int mpc, int referenz) {
  constexpr int verschiebungen = 7;
  constexpr double merklich = 0.01, rundung = 1e-4;
  const int maske = mpcfreiheitsgrad_lesen(mpc);
  // Masks from 7 on hold all three displacements or a rotation, so only smaller ones such as 3 or
  // 5 are looked at. At least 4 in word 0 means one listed node or more.
  if (maske >= verschiebungen || mpcknoten_lesen(mpc)[0] < 4) return;
  const std::vector<Knotenlast> lasten = knotenlasten_bestimmen(referenz);
  if (lasten.empty()) return;
  std::vector<int> knoten;
  for (const Gewichtsknoten& g : listenknoten(mpc)) knoten.push_back(g.knoten);
  const Vektor mitte = flaechenmitte(knoten), hebel = knotenort(referenz) - mitte;
  double weite = 0;
  for (const int k : knoten) weite = std::max(weite, laenge(knotenort(k) - mitte));
  const auto mit_hebel = [&](const Knotenlast& last) {
    const Vektor F{maske & 1 ? last.kraft.x : 0, maske & 2 ? last.kraft.y : 0, maske & 4 ? last.kraft.z : 0};
    if (laenge(F) == 0) return false;
    // The part of the lever across the force: for a lever (3, 4, 0) and a force along y it is (3,
    // 0, 0).
    const Vektor arm = hebel - punktprodukt(hebel, F) / punktprodukt(F, F) * F;
    // Keeps rounding from counting, and an arm of length 0 from the division below.
    if (laenge(arm) <= rundung * weite) return false;
    double breite = 0;  // of the face, along the arm
    for (const int k : knoten) breite = std::max(breite, std::abs(punktprodukt(knotenort(k) - mitte, arm)) / laenge(arm));
    return laenge(arm) > merklich * breite;
  };
  if (std::ranges::none_of(lasten, mit_hebel)) return;
  if (elementfreiheitsgrade_bestimmen()[referenz]) return;
  char name[recordpuffer] = {0}, flaeche[recordpuffer] = {0};
  mpcnamen_lesen(mpc, name, flaeche);
  berechnung_fehler(WARNUNG, std::string(hebel_verloren) +
                                 formatiert("\n Kopplung > %s <, Knoten > %i <: mit den Freiheitsgraden > 1, 3 < dreht er sich",
                                            name, knotennummer_lesen(referenz)));
}

// Swapped bits suit a list of one node only: with more, the same degree of freedom of the
// reference node would depend several times.
void rbe2_zu_kopplungen_umwandeln(int mpc, int getauschte) {
  const int referenz = mpcknoten_lesen(mpc)[1], grade = bewegungsfreiheitsgrade(referenz);
  verlorenen_hebel_melden(mpc, referenz);
  for (const auto& [knoten, gewicht] : listenknoten(mpc)) {
    const Vektor d = knotenort(knoten) - knotenort(referenz);
    for (int j = 1; j <= std::min(grade, bewegungsfreiheitsgrade(knoten)); ++j) {
      if (!verlangt(mpc, j)) continue;
      const bool getauscht = getauschte >> (j - 1) & 1;
      std::vector<int> satz = kopplung_beginnen(KOPPLUNG_RBE2, getauscht ? referenz : knoten, j);
      kopplungsterm_anfuegen(satz, getauscht ? knoten : referenz, j, -1);
      // From u(s) = u(r) + theta x d follows u(r) = u(s) + theta x (-d), hence the turned sign.
      // Rotations are equal at both nodes and need no arm.
      if (grade == 6 && j <= 3) hebelarme_anfuegen(satz, referenz, j, getauscht ? -1 * d : d);
      kopplung_speichern(satz);
    }
  }
}

void rbef_translation_zu_kopplungen_umwandeln(int mpc) {
  const int referenz = mpcknoten_lesen(mpc)[1];
  const std::vector<Gewichtsknoten> knoten = listenknoten(mpc);
  for (int j = 1; j <= std::min(stroemungsgroessen(), knotenfreiheitsgradanzahl(referenz)); ++j) {
    if (!verlangt(mpc, j)) continue;
    std::vector<int> satz = kopplung_beginnen(KOPPLUNG_FLUIDTRANSLATION, referenz, j);
    for (const auto& [k, gewicht] : knoten)
      if (j <= knotenfreiheitsgradanzahl(k)) kopplungsterm_anfuegen(satz, k, j, -gewicht);
    kopplung_speichern(satz);
  }
}

void rbef_rotation_zu_kopplungen_umwandeln(int mpc) {
  const auto& P = achsensystem[std::clamp(mpcachse_lesen(mpc), 1, 3) - 1];
  const int referenz = mpcknoten_lesen(mpc)[1];
  const std::vector<Gewichtsknoten> knoten = listenknoten(mpc);
  Vektor mitte{0, 0, 0};  // its angle does not depend on the sum of the weights
  for (const auto& [k, gewicht] : knoten) mitte = mitte + gewicht * knotenort(k);
  double T[3][3];
  drehmatrix_bestimmen(P, drehwinkel(P, knotenort(referenz)) - drehwinkel(P, mitte), T);

  for (int j = 1; j <= std::min(stroemungsgroessen(), knotenfreiheitsgradanzahl(referenz)); ++j) {
    if (!verlangt(mpc, j)) continue;
    std::vector<int> satz = kopplung_beginnen(KOPPLUNG_FLUIDROTATION, referenz, j);
    for (const auto& [k, gewicht] : knoten) {
      if (j > knotenfreiheitsgradanzahl(k)) continue;
      // Pressure and the quantities after it have no direction, so they are not turned.
      if (j > 3) kopplungsterm_anfuegen(satz, k, j, -gewicht);
      // A velocity mixes all three components: after a quarter turn around x, direction 3 of the
      // reference node follows direction 2 of the list.
      for (int i = 1; i <= 3 && j <= 3; ++i) kopplungsterm_anfuegen(satz, k, i, -gewicht * T[j - 1][i - 1]);
    }
    kopplung_speichern(satz);
  }
}

}  // namespace korvex
