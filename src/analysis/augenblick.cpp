#include "analysis/augenblick.h"

#include <algorithm>
#include <tuple>
#include <vector>

#include "analysis/aufbau.h"
#include "analysis/kontakt.h"
#include "analysis/lasten.h"
#include "analysis/loesung.h"
#include "analysis/newmark.h"
#include "analysis/physik.h"
#include "model/arbeitsfelder.h"
#include "model/protokoll.h"
#include "model/randbedingungsziele.h"
#include "solver/gradientenverfahren.h"
#include "solver/kopplungen.h"
#include "solver/ldlt.h"

namespace korvex {

namespace {

using Werte = std::vector<double>;  // by degree of freedom from 1

enum Ableitung { GESCHWINDIGKEIT = 2, BESCHLEUNIGUNG };  // sets of the node values

template <class F>
void bewegungen_besuchen(Ableitung ableitung, F f) {
  for (int k = 1; k <= grafzeiger_lesen()[0]; ++k)
    for (int i = 0; strukturknoten(k) && i < strukturphysik.am_knoten(k).anzahl; ++i)
      f(ersterknotenfreiheitsgrad(k) + i, knotenberechnungsgroessen(k)[ableitung * knotenfreiheitsgradanzahl(k) + i]);
}

Werte bewegungen_lesen(Ableitung ableitung, double faktor = 1) {
  Werte werte(vektorlaenge());
  bewegungen_besuchen(ableitung, [&](int g, float w) { werte[g] = faktor * static_cast<double>(w); });
  return werte;
}

// A support keeps its own motion. Whoever depends on others goes with them.
void bewegungen_setzen(Ableitung ableitung, const double* werte, double faktor) {
  const std::vector<int> abhaengige = abhaengige_freiheitsgrade();
  for (int k = 1; k <= grafzeiger_lesen()[0]; ++k) {
    const int erster = ersterknotenfreiheitsgrad(k), z = knotenfreiheitsgradanzahl(k);
    for (int i = 0; strukturknoten(k) && i < strukturphysik.am_knoten(k).anzahl; ++i)
      if (!((*knotenfixierung(k) & ~abhaengige[k]) >> i & 1))
        knotenberechnungsgroessen(k)[ableitung * z + i] = static_cast<float>(faktor * werte[erster + i]);
  }
}

// The forces, without what the velocities alone would do in this step. False after an error.
bool kraefte_aufbauen(const Newmark& nm) {
  if (!ohne_abhaengige_aufbauen({.schrittweite = static_cast<float>(nm.dt)})) return false;
  bvek_minus_Amat_mal_xvek(Amat_lesen(), bvek_lesen(), bewegungen_lesen(GESCHWINDIGKEIT, nm.dt).data());
  return true;
}

// Whoever has met the other body goes on with it. Afterwards the factor of the matrix is there.
void stossen(const Newmark& nm) {
  ldlt_zerlegung(Amat_lesen());
  Werte weg = bewegungen_lesen(GESCHWINDIGKEIT, nm.dt);
  beruehrungen_halten(weg.data());
  bewegungen_setzen(GESCHWINDIGKEIT, weg.data(), 1 / nm.dt);
}

// In a step so short that neither springs nor dampers have time to answer, what is left of the system is M a = f.
void bewegung_bestimmen(bool stoss) {
  constexpr float augenblick = 1e-5f;
  Newmark nm = newmark_lesen();
  nm.dt = augenblick * schrittweite();
  double *b = bvek_lesen(), *x = b + gesamtfreiheitsgrade_lesen() + 1;
  if (!kraefte_aufbauen(nm)) return;
  if (stoss) {
    stossen(nm);
    if (!kraefte_aufbauen(nm)) return;
    std::copy_n(b, vektorlaenge(), x);
    feste_entlasten(x);
    ldlt_einsetzen(1, x);
  } else {
    if (std::all_of(b + 1, x, [](double f) { return f == 0; })) return;
    std::fill_n(x, vektorlaenge(), 0.);
    lineares_gleichungssystem_loesen();
  }
  abhaengige_werte_bestimmen(x);
  if (kontakt_vorhanden()) beruehrungen_halten(x);
  bewegungen_setzen(BESCHLEUNIGUNG, x, 1 / (nm.beta * nm.dt * nm.dt));
}

}  // namespace

void augenblick_rechnen(int schritt) {
  if (stationaer() || !ersten_suchen(knoten_anzahl(), strukturknoten)) return;
  const Werte zuvor = bewegungen_lesen(BESCHLEUNIGUNG);
  const bool in_ruhe = std::ranges::all_of(zuvor, [](double a) { return a == 0; }), stoss = kontakt_neu_geschlossen();
  if (!stoss && !(schritt == 1 && in_ruhe)) return;

  debug("  Beginn Beschleunigungen neu bestimmen");
  if (schritt == 1) zeit_setzen(0, 0), iteration_setzen(1);
  bewegungen_besuchen(BESCHLEUNIGUNG, [](int, float& a) { a = 0; });
  bewegung_bestimmen(stoss);
  bewegungen_besuchen(BESCHLEUNIGUNG, [&](int g, float& a) {
    if (a == 0) a = static_cast<float>(zuvor[g]);
  });
  debug("  Ende Beschleunigungen neu bestimmen");
}

Lagerziel lagerziel_bestimmen(double dt, int amplitude) {
  const double zeit = zeit_lesen(), danach = zeit + dt;
  const auto faktor = [=](double t) { return static_cast<double>(amplitudenwert_bestimmen(static_cast<float>(t), amplitude)); };
  const bool letzter_schritt = zeit + dt / 10 > static_cast<double>(berechnungsdauer());
  return {faktor(zeit), letzter_schritt ? std::nullopt : std::optional(faktor(danach))};
}

Lagerbewegung lager_bewegen(double dt, double von, double a, const Lagerziel& ziel) {
  const double im_mittel = (ziel.nach - von) / dt;
  if (ziel.danach) a = ((*ziel.danach - ziel.nach) / dt - im_mittel) / dt;
  return {im_mittel + dt / 2 * a, a};
}

void lager_fuehren() {
  if (stationaer()) return;
  const double dt = newmark_lesen().dt;
  const Werte v = bewegungen_lesen(GESCHWINDIGKEIT), a = bewegungen_lesen(BESCHLEUNIGUNG);
  Werte dv(v.size()), da(a.size());
  bool bewegt = false;
  for (int i = 1; i <= randbedingungen_anzahl(); ++i) {
    const int* b = randbedingungen_lesen(i);
    if (b[RW_TYP] != R_VERSCHIEBUNG) continue;
    const double wert = integer2float(b[RW_WERT]);
    Lagerziel ziel = lagerziel_bestimmen(dt, b[RW_AMPLITUDE]);
    ziel.nach *= wert;
    if (ziel.danach) *ziel.danach *= wert;
    for (const int k : zielknoten(b))
      for (int j = 0; strukturknoten(k) && j < strukturphysik.am_knoten(k).anzahl; ++j) {
        if (!(b[RW_STELLE] >> j & 1)) continue;
        const int g = ersterknotenfreiheitsgrad(k) + j;
        const Lagerbewegung neu = lager_bewegen(dt, static_cast<double>(knotenaltwerte(k)[j]), a[g], ziel);
        dv[g] = neu.v - dt * neu.a - v[g], da[g] = neu.a - a[g];  // the last condition holds
        bewegt |= dv[g] != 0 || da[g] != 0;
      }
  }
  if (!bewegt) return;
  for (const auto& [ableitung, alt, neu] : {std::tuple(GESCHWINDIGKEIT, &v, &dv), {BESCHLEUNIGUNG, &a, &da}}) {
    abhaengige_werte_bestimmen(neu->data());
    bewegungen_besuchen(ableitung, [&](int g, float& w) {
      if ((*neu)[g] != 0) w = static_cast<float>((*alt)[g] + (*neu)[g]);
    });
  }
}

}  // namespace korvex
