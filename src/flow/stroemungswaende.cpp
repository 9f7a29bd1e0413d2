/*
 * Turns wall conditions into prescribed nodal velocities and, with turbulence, a prescribed
 * WIRBELFREQUENZ. Each wall face takes the mean state of its element, reduces the velocity along
 * the wall to what is left at the layer thickness, and adds it to its nodes. Only when all walls
 * are gathered are the sums averaged and written, so no wall reads values another has just set.
 * Degrees of freedom that are already fixed keep their value, so other prescriptions must be in
 * place before.
 */
#include "flow/stroemungswaende.h"

#include <algorithm>
#include <cmath>
#include <vector>

#include "elements/fluidwerte.h"
#include "elements/stroemung.h"
#include "model/arbeitsfelder.h"
#include "model/element.h"
#include "model/mathe.h"
#include "model/property.h"
#include "model/randbedingungsziele.h"
#include "model/topologie.h"

namespace korvex {

namespace {

constexpr int dreht = 2;  // of a wall's flags
// 0.5477226 is the fourth root of 0.09, the usual C_mu of two-equation turbulence models.
constexpr double c_mu_wurzel = 0.5477226, karman = 0.4;

// Speed at a distance from the wall, both in units of the friction there: a line, from 1.5 on a logarithm.
double wandgesetz(double abstand) {
  // Both branches give ln 13.5 = 2.60 at 1.5, so there is no jump; 0.75 gives 1.30. The usual
  // factor 1/karman is left out because only ratios are used.
  constexpr double uebergang = 1.5, rauheit = 9;
  return abstand < uebergang ? abstand / uebergang * std::log(rauheit * uebergang) : std::log(rauheit * abstand);
}

struct Wandelement {
  Vektor mitte{}, geschwindigkeit{};
  double energie = 0;
};

Wandelement wandelement_mitteln(int element) {
  Wandelement w;
  const int* knoten = elementknoten_lesen(element);
  for (int k = 1; k <= knoten[0]; ++k) {
    const float* werte = knotenstroemungsgroessen(knoten[k]);
    w.mitte = w.mitte + 1. / knoten[0] * knotenort(knoten[k]);
    w.geschwindigkeit = w.geschwindigkeit + 1. / knoten[0] * vektor(werte);
    // Clamped, since a negative energy would spoil the square root taken later.
    if (turbulenz()) w.energie += std::max<double>(werte[WIRBELENERGIE], 0) / knoten[0];
  }
  return w;
}

// Unit normal of a face, or of an edge in the plane of its element.
Vektor wandnormale(const int* seite, const Vektor& mitte) {
  const Vektor a = knotenort(seite[1]), t = knotenort(seite[2]) - a;
  // An edge has no second direction of its own: the first product gives the normal of the
  // element's plane, the second turns back into it. The sign of the result is open, which the
  // callers' use does not notice.
  const Vektor quer = seite[0] > 2 ? knotenort(seite[seite[0]]) - a : kreuzprodukt(t, mitte - a);
  const Vektor n = kreuzprodukt(t, quer);
  return normiert(n);
}

// Both in the frame of the wall.
Vektor wandgeschwindigkeit(int element, const int* seite, double schicht, const Vektor& rahmen) {
  // Without layer and turbulence the fluid sticks to the wall.
  if (schicht == 0 && !turbulenz()) return {};
  const Wandelement w = wandelement_mitteln(element);
  const Vektor n = wandnormale(seite, w.mitte), relativ = w.geschwindigkeit - rahmen;
  const Vektor laengs = relativ - punktprodukt(relativ, n) * n;
  if (schicht == 0) return laengs;  // no friction
  const double abstand = std::abs(punktprodukt(w.mitte - knotenort(seite[1]), n)) + schicht;
  const double nu = fluid_viskositaet(fluidmaterial(elementproperty_lesen(element)));
  const double reibung = c_mu_wurzel * std::sqrt(w.energie) * static_cast<double>(charakteristische_geschwindigkeit()) / nu;
  // No turbulent energy leaves a linear profile, and the law would give 0/0. With a layer of 0.1
  // and the element's centre 0.9 from the face, a tenth of the velocity remains; at reibung = 100
  // it is ln 90 / ln 900 = 0.66.
  if (reibung == 0) return schicht / abstand * laengs;
  return wandgesetz(schicht * reibung) / wandgesetz(abstand * reibung) * laengs;
}

// What the walls at a node say together.
struct Wandknoten {
  Vektor geschwindigkeit{};
  // Counted apart from waende, as walls without a layer give a velocity but no frequency.
  double frequenz = 0;
  int waende = 0, frequenzen = 0;
};

void wand_sammeln(const int* b, std::vector<Wandknoten>& knoten) {
  const double schicht = static_cast<double>(integer2float(b[RW_WERT])), L = charakteristische_laenge();
  for (const int e : zielelemente(b)) {
    const bool im_drehenden_gebiet = propertyphysik_lesen(elementproperty_lesen(e)) & PHYSIK_ROTIERT;
    const Vektor omega = im_drehenden_gebiet && b[RW_AMPLITUDE] & dreht ? omega_bestimmen() : Vektor{};
    int seite[9] = {};
    seitenknoten_bestimmen(e, b[RW_STELLE], seite);
    if (seite[0] < 2 || !fluidknoten(seite[1])) continue;
    const Vektor mitte = wandelement_mitteln(e).mitte;
    // omega is already scaled by L, hence 1/L. The wall's motion is taken off at the element's
    // centre and added again at each node's own place.
    const Vektor u = wandgeschwindigkeit(e, seite, schicht, 1 / L * kreuzprodukt(omega, mitte));
    for (int k = 1; k <= seite[0]; ++k) {
      Wandknoten& w = knoten[seite[k]];
      w.geschwindigkeit = w.geschwindigkeit + u + 1 / L * kreuzprodukt(omega, knotenort(seite[k]));
      ++w.waende;
      if (!turbulenz() || schicht == 0) continue;
      const double energie = std::max<double>(knotenstroemungsgroessen(seite[k])[WIRBELENERGIE], 0);
      w.frequenz += std::sqrt(energie) / (c_mu_wurzel * karman) * L / schicht;
      ++w.frequenzen;
    }
  }
}

}  // namespace

void freien_wert_setzen(int knoten, int groesse, double wert) {
  if (*knotenfixierung(knoten) >> groesse & 1) return;
  knotenstroemungsgroessen(knoten)[groesse] = static_cast<float>(wert);
  *knotenfixierung(knoten) |= zwei_hoch(groesse);
}

void waende_einbauen() {
  std::vector<Wandknoten> knoten;
  for (int i = 1; i <= randbedingungen_anzahl(); ++i) {
    if (randbedingungstyp_lesen(i) != R_WAND) continue;
    if (knoten.empty()) knoten.resize(static_cast<std::size_t>(knoten_anzahl()) + 1);
    wand_sammeln(randbedingungen_lesen(i), knoten);
  }
  for (int k = 1; k < static_cast<int>(knoten.size()); ++k) {
    const Wandknoten& w = knoten[k];
    if (w.waende == 0) continue;
    // A corner between walls giving (0.2, 0, 0) and (0, 0.4, 0) gets (0.1, 0.2, 0). The mesh
    // velocity is added after averaging, so it counts once.
    Vektor u = 1. / w.waende * w.geschwindigkeit;
    if (const auto& netz = laufzustand.stroemung.netzgeschwindigkeit; !netz.empty())
      u = u + 1 / static_cast<double>(charakteristische_geschwindigkeit()) * netz[k];
    freien_wert_setzen(k, 0, u.x);
    freien_wert_setzen(k, 1, u.y);
    freien_wert_setzen(k, 2, u.z);
    if (w.frequenzen > 0) freien_wert_setzen(k, WIRBELFREQUENZ, w.frequenz / w.frequenzen);
  }
}

Vektor omega_bestimmen() {
  // 23 means axis 3 with amplitude 2; a last digit other than 1 to 3 gives no rotation.
  const int achse = parameter_lesen(P_ROTATION) % 10, amplitude = parameter_lesen(P_ROTATION) / 10;
  const double omega = gleitparameter(P_ROTATIONSGESCHWINDIGKEIT) * amplitudenwert_bestimmen(zeit_lesen(), amplitude) *
                       charakteristische_laenge() / charakteristische_geschwindigkeit();
  return {achse == 1 ? omega : 0, achse == 2 ? omega : 0, achse == 3 ? omega : 0};
}

}  // namespace korvex
