/*
 * Solves the flow in steps: first velocities and temperatures are carried along with the pressure
 * left aside, then a second system yields a potential phi from the error in continuity, and at
 * last phi corrects the velocities and gives the pressure increment. Structural unknowns are
 * solved together with phi. The preparation must come first, since it fills the nodal means, the
 * rotation and the normals in the shared run state that the later steps read. Sums over elements
 * are collected by node and divided by the node's volume where a mean is needed.
 */
#include "analysis/stroemungsloesung.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "analysis/knotensummen.h"
#include "analysis/loesung.h"
#include "analysis/physik.h"
#include "analysis/stroemungswaende.h"
#include "elements/fluidwerte.h"
#include "model/arbeitsfelder.h"
#include "model/property.h"
#include "solver/gradientenverfahren.h"

namespace korvex {

namespace {

Vektor druckgradient(const Stroemungselement& e, const Stroemungspunkt& p) {
  Vektor g{};
  for (int k = 0; k < e.anzahl; ++k) g = g + e.druckfaktor * e.p[k] * p.dn[k];
  return g;
}

// The fastest that moves, or that the pressures can bring about; and the size of the whole.
void groessenordnung_bestimmen() {
  auto& s = laufzustand.stroemung;
  Vektor unten{1e30, 1e30, 1e30}, oben = -1 * unten;
  double hoechste = 0, tief = 1e30, hoch = -1e30;
  s.druckfaktor = 0;
  for (int p = 1; p <= property_anzahl(); ++p)
    if (propertyphysik_lesen(p) & PHYSIK_FLUID)
      s.druckfaktor = std::max(s.druckfaktor, charakteristische_dichte() / fluid_dichte(propertymaterial_lesen(p)));
  for (int k = 1; k <= knoten_anzahl(); ++k) {
    if (!fluidknoten(k)) continue;
    const Vektor x = knotenort(k);
    const float* u = knotenstroemungsgroessen(k);
    unten = {std::min(unten.x, x.x), std::min(unten.y, x.y), std::min(unten.z, x.z)};
    oben = {std::max(oben.x, x.x), std::max(oben.y, x.y), std::max(oben.z, x.z)};
    hoechste = std::max(hoechste, laenge(vektor(u)));
    tief = std::min<double>(tief, u[DRUCK]);
    hoch = std::max<double>(hoch, u[DRUCK]);
  }
  s.groesse = laenge(oben - unten) / static_cast<double>(charakteristische_laenge());
  // Bernoulli's speed for the whole pressure difference: with factor 1 and pressures from 0 to 8
  // it is sqrt(2 * 8) = 4, which counts if no node is faster. This lets a flow that starts from
  // rest have a scale too.
  s.geschwindigkeit = std::max(hoechste, std::sqrt(std::max(0., 2 * s.druckfaktor * (hoch - tief))));
}

void flaechennormalen_bestimmen() {
  auto& normalen = laufzustand.stroemung.normalen;
  normalen.assign(static_cast<std::size_t>(knoten_anzahl()) + 1, {});
  for (int e = 1; e <= element_anzahl(); ++e) {
    if (!stroemungselement(e)) continue;
    const int *k = elementknoten_lesen(e), letzter = k[0];
    // The cross product grows with the element's size, so large elements weigh more in the normal
    // of a node. It becomes a unit vector below; nodes without flow elements keep zero.
    const Vektor n = kreuzprodukt(knotenort(k[2]) - knotenort(k[1]), knotenort(k[letzter]) - knotenort(k[1]));
    for (int i = 1; i <= letzter; ++i) normalen[static_cast<std::size_t>(k[i])] = normalen[static_cast<std::size_t>(k[i])] + n;
  }
  for (Vektor& n : normalen)
    if (const double l = laenge(n); l > 0) n = 1 / l * n;
}

// Volume, and what a node sees of a grad u and cp grad p around it.
void mittel_bestimmen() {
  const auto summen = knotensummen<8>([](const Stroemungselement& e, std::array<double, 8>* beitrag) {
    double volumen = 0;
    Vektor konvektion{}, druck{};
    for (int i = 0; i < e.punktzahl; ++i) {
      const Stroemungspunkt& p = e.punkte[i];
      Vektor u{}, strom{};
      for (int k = 0; k < e.anzahl; ++k) u = u + p.n[k] * e.a[k];
      for (int k = 0; k < e.anzahl; ++k) strom = strom + punktprodukt(u, p.dn[k]) * e.u[k];
      volumen += p.dv;
      konvektion = konvektion + p.dv * strom;
      druck = druck + p.dv * druckgradient(e, p);
    }
    // Each node of the element gets the full sums, not a share. Dividing by the summed volume
    // later gives a mean weighted by volume: elements of volume 1 and 3 with steps 2 and 4 give (2
    // + 12) / 4 = 3.5.
    std::fill_n(
        beitrag, e.anzahl,
        std::array<double, 8>{volumen, konvektion.x, konvektion.y, konvektion.z, druck.x, druck.y, druck.z, volumen * e.schritt});
  });
  auto& mittel = laufzustand.stroemung.mittel;
  mittel.assign(summen.size(), {});
  for (std::size_t k = 1; k < summen.size(); ++k)
    if (const auto& s = summen[k]; s[0] > 0) mittel[k] = {1 / s[0] * vektor(&s[1]), 1 / s[0] * vektor(&s[4]), s[7] / s[0]};
}

// In a region that turns, the force on a velocity is across it, and goes round with it: (1 + dt W x) du' = du. Else each
// iteration would drive it further out.
void drehung_einrechnen(std::vector<double>& du) {
  if (laufzustand.stroemung.drehung == Vektor{}) return;
  for (int k = 1; k <= grafzeiger_lesen()[0]; ++k) {
    // A node with a prescribed velocity component is left alone, as turning would mix the others
    // into it.
    if (!rotierenderknoten(k) || *knotenfixierung(k) & 7) continue;
    double* x = &du[static_cast<std::size_t>(ersterknotenfreiheitsgrad(k))];
    const Vektor u = vektor(x),
                 t = laufzustand.stroemung.mittel[static_cast<std::size_t>(k)].schritt * laufzustand.stroemung.drehung;
    // The inverse of 1 + t x, written out. With t = (0, 0, 1) and u = (1, 0, 0) it gives (0.5,
    // -0.5, 0), and adding t x of that leads back to u.
    const Vektor neu = 1 / (1 + punktprodukt(t, t)) * (u - kreuzprodukt(t, u) + punktprodukt(t, u) * t);
    x[0] = neu.x, x[1] = neu.y, x[2] = neu.z;
  }
}

// What is missing from continuity at the velocities u + du, by node.
std::vector<std::array<double, 1>> volumenfehler_bestimmen(const std::vector<double>& du) {
  return knotensummen<1>([&](const Stroemungselement& e, std::array<double, 1>* beitrag) {
    for (int i = 0; i < e.punktzahl; ++i) {
      const Stroemungspunkt& p = e.punkte[i];
      double divergenz = 0;
      Vektor rau = druckgradient(e, p);
      for (int k = 0; k < e.anzahl; ++k) {
        const int knoten = e.knoten[k + 1];
        divergenz += punktprodukt(e.u[k] + vektor(&du[static_cast<std::size_t>(ersterknotenfreiheitsgrad(knoten))]), p.dn[k]);
        // What remains is the part of the pressure gradient that the smoothed nodal means don't
        // follow. Weighted with tau it damps pressures that jump from node to node, and it
        // vanishes where gradient and mean agree.
        rau = rau - p.n[k] * laufzustand.stroemung.mittel[static_cast<std::size_t>(knoten)].druck;
      }
      for (int k = 0; k < e.anzahl; ++k) beitrag[k][0] += p.dv * (p.n[k] * divergenz + e.tau * punktprodukt(p.dn[k], rau));
    }
  });
}

// du loses what phi takes away, and gets the pressure's increment.
void korrigieren(std::vector<double>& du, const double* phi, const std::vector<std::array<double, 1>>& volumenfehler) {
  const auto summen = knotensummen<5>([&](const Stroemungselement& e, std::array<double, 5>* beitrag) {
    for (int i = 0; i < e.punktzahl; ++i) {
      const Stroemungspunkt& p = e.punkte[i];
      Vektor g{};
      for (int k = 0; k < e.anzahl; ++k) g = g + phi[ersterknotenfreiheitsgrad(e.knoten[k + 1]) + DRUCK] * p.dn[k];
      g = e.anschub * e.druckfaktor * g;
      for (int k = 0; k < e.anzahl; ++k) {
        const double dv = p.dv * p.n[k];
        // By node: volume, volume times viscosity over the pressure factor, and the three
        // components of the gradient of phi. Divided by the first they are means, so no further
        // system has to be solved.
        const double teile[] = {dv, dv * e.viskositaet / e.druckfaktor, dv * g.x, dv * g.y, dv * g.z};
        for (std::size_t j = 0; j < 5; ++j) beitrag[k][j] += teile[j];
      }
    }
  });
  for (int k = 1; k <= grafzeiger_lesen()[0]; ++k) {
    const auto& s = summen[static_cast<std::size_t>(k)];
    if (!fluidknoten(k) || !(s[0] > 0)) continue;
    const int erster = ersterknotenfreiheitsgrad(k), fest = *knotenfixierung(k);
    double* x = &du[static_cast<std::size_t>(erster)];
    for (int c = 0; c < 3; ++c)
      if (!(fest >> c & 1)) x[c] -= s[static_cast<std::size_t>(c) + 2] / s[0];
    // For a flow on surfaces in space the part along the normal is removed, which keeps the
    // velocity in the surface. Nodes with a fixed component keep what they have.
    if (fluid_3d_flaechen() && !(fest & 7)) {
      const Vektor n = laufzustand.stroemung.normalen[static_cast<std::size_t>(k)], u = vektor(x);
      const Vektor laengs = u - punktprodukt(u, n) * n;
      x[0] = laengs.x, x[1] = laengs.y, x[2] = laengs.z;
    }
    // The mean viscosity times the mean divergence is taken off phi: 5 - 0.1 * 2 = 4.8. A fixed
    // pressure isn't touched.
    if (!(fest >> DRUCK & 1)) x[DRUCK] = phi[erster + DRUCK] - s[1] / s[0] * volumenfehler[static_cast<std::size_t>(k)][0] / s[0];
  }
}

}  // namespace

bool stroemung_vorhanden() { return Smat_lesen() != nullptr; }

void stroemung_vorbereiten() {
  if (!stroemung_vorhanden()) return;
  // Cleared for each preparation, so no element keeps values from an earlier one; the normals are
  // computed once, while they are empty.
  laufzustand.stroemung.elemente.assign(static_cast<std::size_t>(element_anzahl()) + 1, {});
  if (fluid_3d_flaechen() && laufzustand.stroemung.normalen.empty()) flaechennormalen_bestimmen();
  laufzustand.stroemung.drehung = omega_bestimmen();
  groessenordnung_bestimmen();
  mittel_bestimmen();
}

void stroemungsgleichungen_loesen() {
  // The solution lies in the same array, behind the right-hand side.
  double *b = bvek_lesen(), *x = b + gesamtfreiheitsgrade_lesen() + 1;
  // Structures wait for the second solve. A temperature is carried along, also where the solid next to the flow has it.
  std::vector<double> uebrige(vektorlaenge());
  std::vector<char> mitgefuehrt(vektorlaenge());
  for (int k = 1; k <= grafzeiger_lesen()[0]; ++k) {
    const int von = ersterknotenfreiheitsgrad(k), bis = von + knotenfreiheitsgradanzahl(k);
    for (int g = von; g < bis; ++g) {
      const auto i = static_cast<std::size_t>(g);
      // Of a node with u v w p T all but p are carried along; of a warm structural node just T,
      // its last degree of freedom. The right-hand sides of the rest are put aside and zeroed for
      // the first solve.
      mitgefuehrt[i] = (fluidknoten(k) && g != von + DRUCK) || (temperaturknoten(k) && g == bis - 1);
      if (!mitgefuehrt[i]) uebrige[i] = std::exchange(b[g], 0.);
    }
  }
  transportgleichungen_loesen(Amat_lesen(), Smat_lesen());
  // A copy, because the second solve writes its own result to x.
  std::vector<double> du(x, x + vektorlaenge());

  drehung_einrechnen(du);
  const auto volumenfehler = volumenfehler_bestimmen(du);
  // Puts back what was set aside and leaves 0 for the unknowns already carried along; the rows of
  // the pressure then get the continuity error.
  std::copy(uebrige.begin(), uebrige.end(), b);
  for (int k = 1; k <= grafzeiger_lesen()[0]; ++k)
    if (fluidknoten(k)) b[ersterknotenfreiheitsgrad(k) + DRUCK] = -volumenfehler[static_cast<std::size_t>(k)][0];
  feste_entlasten(b);
  konjugiertes_gradientenverfahren(Amat_lesen());

  // Here x still holds phi, so the results may be copied over it only afterwards.
  korrigieren(du, x, volumenfehler);
  for (std::size_t g = 1; g < mitgefuehrt.size(); ++g)
    if (mitgefuehrt[g]) x[g] = du[g];
  for (int k = 1; k <= grafzeiger_lesen()[0]; ++k)
    if (fluidknoten(k))
      x[ersterknotenfreiheitsgrad(k) + DRUCK] = du[static_cast<std::size_t>(ersterknotenfreiheitsgrad(k) + DRUCK)];
}

}  // namespace korvex
