#include "analysis/loesung.h"

#include <algorithm>
#include <cfloat>
#include <cmath>

#include "analysis/aufbau.h"
#include "model/arbeitsfelder.h"
#include "model/knoten.h"
#include "model/protokoll.h"
#include "solver/gradientenverfahren.h"
#include "solver/kopplungen.h"
#include "solver/ldlt.h"

namespace korvex {

namespace {

void fixierte_freiheitsgrade_entlasten() {
  for (int k = 1; k <= grafzeiger_lesen()[0]; ++k)
    for (int i = 0, bits = *knotenfixierung(k); bits >> i; ++i)
      if (bits >> i & 1) bvek_lesen()[ersterknotenfreiheitsgrad(k) + i] = 0;
}

void strukturknoten_aktualisieren(int knoten, const double* x, float relaxation, Iterationsbericht& bericht) {
  float* u = knotenberechnungsgroessen(knoten);
  const int anzahl = knotenfreiheitsgradanzahl(knoten);
  for (int i = 0; i < anzahl; ++i) {
    const float zuwachs = static_cast<float>(x[i]);
    u[i] += relaxation * zuwachs;
    if (i < 3) bericht.groesster_weg = std::max(bericht.groesster_weg, std::abs(u[i]));
    if (i < 3 && std::abs(zuwachs) > std::abs(bericht.aenderung[6 + i])) {
      bericht.aenderung[6 + i] = zuwachs;
      bericht.knoten[6 + i] = knotennummer_lesen(knoten);
    }
  }
  if (temperaturknoten(knoten)) *knotentemperatur(knoten) = u[anzahl - 1];
}

// A body without support runs off as far as rounding lets it. No part moves by a million times its own size.
bool bauteil_haelt(const Iterationsbericht& bericht) {
  constexpr float weit = 1e6f;
  float unten[] = {FLT_MAX, FLT_MAX, FLT_MAX}, oben[] = {-FLT_MAX, -FLT_MAX, -FLT_MAX}, groesse = 0;
  for (int k = 1; k <= grafzeiger_lesen()[0]; ++k)
    for (int i = 0; i < 3; ++i) {
      unten[i] = std::min(unten[i], knotenkoordinaten(k)[i]);
      oben[i] = std::max(oben[i], knotenkoordinaten(k)[i]);
    }
  for (int i = 0; i < 3; ++i) groesse = std::max(groesse, oben[i] - unten[i]);
  if (bericht.groesster_weg <= weit * groesse) return true;
  berechnung_fehler(FEHLER, formatiert(" Die Verschiebung von %e zeigt, dass das Bauteil nicht gehalten wird", bericht.groesster_weg));
  return false;
}

}  // namespace

void lineares_gleichungssystem_loesen() {
  if (vorkonditionierung() == 1)
    unvollstaendige_ldlt_zerlegung();
  else
    ldlt_zerlegung();
  fixierte_freiheitsgrade_entlasten();
  konjugiertes_gradientenverfahren();
}

bool berechnungsgroessen_zuweisen(Iterationsbericht& bericht) {
  debug("  Berechnungsgroessen aktualisieren");
  const double* x = bvek_lesen() + gesamtfreiheitsgrade_lesen() + 1;
  const float relaxation = relaxation_lesen(6);
  if (!std::all_of(x + 1, x + 1 + gesamtfreiheitsgrade_lesen(), [](double wert) { return std::abs(wert) < 1e30; })) {
    berechnung_fehler(FEHLER, " Die Loesung des Gleichungssystems enthaelt keine endlichen Werte");
    return false;
  }
  for (int k = 1; k <= grafzeiger_lesen()[0]; ++k)
    if (strukturknoten(k)) strukturknoten_aktualisieren(k, x + ersterknotenfreiheitsgrad(k), relaxation, bericht);
  abhaengige_freiheitsgrade_bestimmen(true);
  return bauteil_haelt(bericht);
}

void instationaere_berechnungsgroessen_zuweisen() {
  if (stationaer()) return;
  const Newmark nm = newmark_lesen();
  const float dt = static_cast<float>(nm.dt), gamma = static_cast<float>(nm.gamma), beta = static_cast<float>(nm.beta);
  for (int k = 1; k <= grafzeiger_lesen()[0]; ++k) {
    const int z = knotenfreiheitsgradanzahl(k);
    float *u = knotenberechnungsgroessen(k), *un = u + z, *v = un + z, *a = v + z;
    for (int i = 0; i < z; ++i) {
      const float neu = ((u[i] - un[i]) - dt * v[i]) / beta / dt / dt - a[i] * (0.5f / beta - 1.f);
      v[i] += (neu * gamma + a[i] * (1.f - gamma)) * dt;
      a[i] = neu;
      un[i] = u[i];
    }
  }
}

}  // namespace korvex
