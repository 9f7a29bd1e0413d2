/*
 * Takes whole turns of 2 pi off rotation vectors, which leaves the attitude of the node unchanged.
 * In a static run this follows an iteration, with the turns counted from the last increment; at
 * the end of a step one turn comes off vectors longer than pi. Both ways need geometric
 * nonlinearity and pass over nodes where a support, a coupling or a moment depends on the vector
 * as it is.
 */
#include "analysis/umdrehung.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <vector>

#include "analysis/physik.h"
#include "model/arbeitsfelder.h"
#include "model/einstellungen.h"
#include "model/knoten.h"
#include "model/kopplungssatz.h"
#include "model/randbedingungsziele.h"

namespace korvex {

namespace {

constexpr double umdrehung = 2 * std::numbers::pi;

// Where supports hold other rotations at 0, a shorter vector keeps these.
bool achse_bleibt(int knoten) {
  const float* u = knotenberechnungsgroessen(knoten) + 3;
  // Bits 3 to 5 of the fixing stand for the rotations. A held component of 0 stays 0 when the
  // vector is scaled; any other held value would change.
  for (int i = 0; i < 3; ++i)
    if (*knotenfixierung(knoten) >> (3 + i) & 1 && u[i] != 0) return false;
  return true;
}

bool weit_gedreht(int knoten) {
  return strukturphysik.am_knoten(knoten).anzahl == 6 && achse_bleibt(knoten) &&
         laenge(vektor(knotenberechnungsgroessen(knoten) + 3)) > umdrehung / 2;
}

// Who turns a node by a moment about the same axis would find its matrix without stiffness the other way round.
bool vom_moment_gedreht(int knoten) {
  const Vektor t = vektor(knotenberechnungsgroessen(knoten) + 3);
  const double komponenten[] = {t.x, t.y, t.z};
  double laengs = 0, quadrat = 0;
  for (int i = 1; i <= randbedingungen_anzahl(); ++i) {
    const int* b = randbedingungen_lesen(i);
    if (b[RW_TYP] != R_PUNKTLAST || b[RW_STELLE] < 4 || b[RW_STELLE] > 6 || !std::ranges::count(zielknoten(b), knoten)) continue;
    const double moment = integer2float(b[RW_WERT]) * amplitudenwert_bestimmen(zeit_lesen(), b[RW_AMPLITUDE]);
    laengs += moment * komponenten[b[RW_STELLE] - 4];
    quadrat += moment * moment;
  }
  // With one load per component this asks for less than 60 degrees between moment and vector.
  // Moment (0, 0, 10) and t = (0, 0, 4) give 40 > 20; without a moment 0 > 0 is false.
  return laengs > 0.5 * std::sqrt(quadrat) * laenge(t);
}

std::vector<char> gekoppelte_drehungen() {
  std::vector<char> gekoppelt(static_cast<std::size_t>(knoten_anzahl()) + 1);
  for (int i = 1; i <= verbindungs_anzahl(); ++i)
    for (const Kopplungsterm& t : gleichungsterme(verbindungen_lesen(i)))
      if (t.komponente() > 3) gekoppelt[t.knoten()] = true;
  return gekoppelt;
}

// The new vector is t f with f = 1 - 2 pi / w, w = |t|; its rates are those of this product.
void umdrehung_abziehen(int knoten) {
  const int z = knotenfreiheitsgradanzahl(knoten);
  float* u = knotenberechnungsgroessen(knoten) + 3;
  if (stationaer()) return ablegen((1 - umdrehung / laenge(vektor(u))) * vektor(u), u);
  float *un = u + z, *v = un + z, *a = v + z;
  Bewegung* b = &laufzustand.bewegungen[static_cast<std::size_t>(ersterknotenfreiheitsgrad(knoten)) + 3];
  // rest holds what the float values have rounded off, so t is rebuilt in full before it is
  // scaled.
  const Vektor t = vektor(u) + Vektor{b[0].rest, b[1].rest, b[2].rest}, t1 = vektor(v), t2 = vektor(a);
  const double w = laenge(t), w1 = punktprodukt(t, t1) / w, w2 = (punktprodukt(t1, t1) + punktprodukt(t, t2) - w1 * w1) / w;
  // For a length of 4 that grows at a rate of 1, f is -0.571 and f1 is 0.393: the length becomes
  // 2.283 the other way round, and the rate f1 * 4 + f stays 1.
  const double f = 1 - umdrehung / w, f1 = umdrehung * w1 / (w * w), f2 = umdrehung * (w2 - 2 * w1 * w1 / w) / (w * w);
  const Vektor neu = f * t;
  ablegen(neu, u);
  ablegen(neu, un);
  ablegen(f1 * t + f * t1, v);
  ablegen(f2 * t + 2 * f1 * t1 + f * t2, a);
  b[0].rest = neu.x - u[0], b[1].rest = neu.y - u[1], b[2].rest = neu.z - u[2];
}

// Whole turns that the last iteration has added.
double ueberdrehungen_zaehlen(int knoten) {
  const double anteil = relaxation_lesen(6);
  const Vektor zuwachs =
      anteil * vektor(&laufzustand.reaktionen.loesung[static_cast<std::size_t>(ersterknotenfreiheitsgrad(knoten)) + 3]);
  if (laenge(zuwachs) < umdrehung / 2) return 0;
  const Vektor jetzt = vektor(knotenberechnungsgroessen(knoten) + 3);
  // From 0.4 to 13 along one axis gives 12.6 / 6.283, so 2 turns. The count is negative where the
  // vector became shorter by a turn, and the caller then lengthens it again.
  return std::round((laenge(jetzt) - laenge(jetzt - zuwachs)) / umdrehung);
}

}  // namespace

void ueberdrehungen_abziehen() {
  if (!stationaer() || !geometrisch_nichtlinear()) return;
  std::vector<char> gekoppelt;
  for (int k = 1; k <= grafzeiger_lesen()[0]; ++k) {
    const double runden = strukturphysik.am_knoten(k).anzahl == 6 ? ueberdrehungen_zaehlen(k) : 0;
    if (runden == 0 || !achse_bleibt(k) || vom_moment_gedreht(k)) continue;
    // Built only once a node needs it, as it goes through all couplings. It is not empty
    // afterwards, because it has an entry 0.
    if (gekoppelt.empty()) gekoppelt = gekoppelte_drehungen();
    float* u = knotenberechnungsgroessen(k) + 3;
    if (!gekoppelt[k]) ablegen((1 - runden * umdrehung / laenge(vektor(u))) * vektor(u), u);
  }
}

void umdrehungen_abziehen() {
  if (!geometrisch_nichtlinear()) return;
  std::vector<int> knoten;
  for (int k = 1; k <= grafzeiger_lesen()[0]; ++k)
    if (weit_gedreht(k)) knoten.push_back(k);
  if (knoten.empty()) return;
  const std::vector<char> gekoppelt = gekoppelte_drehungen();
  for (const int k : knoten)
    if (!gekoppelt[k] && !vom_moment_gedreht(k)) umdrehung_abziehen(k);
}

}  // namespace korvex
