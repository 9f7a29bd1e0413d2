#include "analysis/loesung.h"

#include <algorithm>
#include <cfloat>
#include <cmath>
#include <vector>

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
  std::vector<Bewegung>& bewegungen = laufzustand.bewegungen;
  Bewegung* bewegung = bewegungen.empty() ? nullptr : &bewegungen[static_cast<std::size_t>(ersterknotenfreiheitsgrad(knoten))];
  for (int i = 0; i < anzahl; ++i) {
    const float zuwachs = static_cast<float>(x[i]);
    if (bewegung) {
      const double zuvor = u[anzahl + i];
      bewegung[i].schritt = u[i] - zuvor + relaxation * x[i];
      u[i] = static_cast<float>(zuvor + bewegung[i].rest + bewegung[i].schritt);
    } else {
      u[i] += relaxation * zuwachs;
    }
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
  berechnung_fehler(FEHLER,
                    formatiert(" Die Verschiebung von %e zeigt, dass das Bauteil nicht gehalten wird", bericht.groesster_weg));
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
  if (!stationaer()) laufzustand.bewegungen.resize(static_cast<std::size_t>(gesamtfreiheitsgrade_lesen()) + 1);
  for (int k = 1; k <= grafzeiger_lesen()[0]; ++k)
    if (strukturknoten(k)) strukturknoten_aktualisieren(k, x + ersterknotenfreiheitsgrad(k), relaxation, bericht);
  abhaengige_freiheitsgrade_bestimmen(true);
  return bauteil_haelt(bericht);
}

void instationaere_berechnungsgroessen_zuweisen() {
  if (stationaer()) return;
  const auto [dt, gamma, beta] = newmark_lesen();
  for (int k = 1; k <= grafzeiger_lesen()[0]; ++k) {
    const int z = knotenfreiheitsgradanzahl(k);
    float *u = knotenberechnungsgroessen(k), *un = u + z, *v = un + z, *a = v + z;
    for (int i = 0; i < z; ++i) {
      auto& [schritt, rest] = laufzustand.bewegungen[static_cast<std::size_t>(ersterknotenfreiheitsgrad(k) + i)];
      const double jetzt = u[i], zuvor = un[i], beschleunigung = a[i];
      if (*knotenfixierung(k) >> i & 1) schritt = jetzt - zuvor, rest = 0;  // prescribed, or given by others
      const double neu = (schritt - dt * v[i]) / (beta * dt * dt) - beschleunigung * (0.5 / beta - 1);
      v[i] = static_cast<float>(v[i] + (neu * gamma + beschleunigung * (1 - gamma)) * dt);
      a[i] = static_cast<float>(neu);
      rest += zuvor + schritt - jetzt;
      un[i] = u[i];
    }
  }
}

}  // namespace korvex
