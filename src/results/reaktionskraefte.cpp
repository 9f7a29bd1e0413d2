#include "results/reaktionskraefte.h"

#include <algorithm>
#include <cmath>
#include <initializer_list>
#include <utility>
#include <vector>

#include "elements/direktor.h"
#include "elements/schale_spin.h"
#include "model/arbeitsfelder.h"
#include "model/knoten.h"
#include "model/kopplungssatz.h"
#include "model/mpc.h"
#include "results/antwortfelder.h"
#include "results/gleichungslager.h"
#include "solver/gradientenverfahren.h"

namespace korvex {

namespace {

template <class F>
void jeder_freiheitsgrad(F f) {
  const int knoten = grafzeiger_lesen()[0];
  for (int i = 1; i <= knoten; ++i) {
    const int erster = ersterknotenfreiheitsgrad(i), anzahl = knotenfreiheitsgradanzahl(i), fixierung = *knotenfixierung(i);
    for (int k = 0; k < anzahl; ++k) f(i, k, static_cast<std::size_t>(erster + k), (fixierung >> k & 1) != 0);
  }
}

// A dependent degree of freedom was eliminated: its row of the matrix no longer stands for a balance of forces.
void gekoppelte_freiheitsgrade_loeschen(std::vector<double>& vektor) {
  for (int i = 1; i <= kopplungs_anzahl(); ++i) vektor[termfreiheitsgrad(kopplungen_lesen(i)[2])] = 0;
}

// What holds a turned node acts on the components of its rotation vector. A support's moment is that about the axes in space.
void momente_umrechnen(std::vector<double>& reaktionen) {
  for (int k = 1; k <= grafzeiger_lesen()[0]; ++k) {
    const int fixierung = *knotenfixierung(k) >> 3 & 7;
    if (!fixierung || bewegungsfreiheitsgrade(k) != 6) continue;
    double* r = &reaktionen[static_cast<std::size_t>(ersterknotenfreiheitsgrad(k)) + 3];
    for (int i = 0; i < 3; ++i)
      if (!(fixierung >> i & 1)) r[i] = 0;
    const Vektor m = moment_im_raum(vektor(r), vektor(knotenberechnungsgroessen(k) + 3));
    r[0] = m.x, r[1] = m.y, r[2] = m.z;
  }
}

// The matrix of a loaded part stands for changes of its rotation vectors, the node values say how nodes turn.
void drehvektoren_bestimmen(std::vector<double>& x) {
  for (std::size_t k = 1; k < laufzustand.ausgangsdrehungen.size(); ++k) {
    const int knoten = static_cast<int>(k);
    if (bewegungsfreiheitsgrade(knoten) != 6) continue;
    double* t = &x[static_cast<std::size_t>(ersterknotenfreiheitsgrad(knoten)) + 3];
    const Vektor zuwachs = drehvektorzuwachs(vektor(t), laufzustand.ausgangsdrehungen[k]);
    t[0] = zuwachs.x, t[1] = zuwachs.y, t[2] = zuwachs.z;
  }
}

// Supports that lean against the normal of a sheet hold more than the axes that they name, and bear what acts there.
void haltemomente_uebernehmen(std::vector<double>& reaktionen) {
  for (const auto& [k, moment] : schalenhaltemomente()) {
    double* r = &reaktionen[static_cast<std::size_t>(ersterknotenfreiheitsgrad(k)) + 3];
    const Vektor m = momente_an_gedrehten() ? moment_im_raum(moment, vektor(knotenberechnungsgroessen(k) + 3)) : moment;
    r[0] -= m.x, r[1] -= m.y, r[2] -= m.z;
  }
}

// Beside the largest, whatever the units.
void rundung_loeschen(std::initializer_list<std::vector<double>*> reaktionen) {
  constexpr double gerundet = 1e-10;
  double groesste = 0;
  for (const std::vector<double>* kraefte : reaktionen)
    for (const double f : *kraefte) groesste = std::max(groesste, std::abs(f));
  for (std::vector<double>* kraefte : reaktionen)
    for (double& f : *kraefte)
      if (std::abs(f) < gerundet * groesste) f = 0;
}

void reaktionen_des_feldes() {
  auto& r = laufzustand.reaktionen;
  std::vector<double> x(vektorlaenge());
  r.kraefte.assign(x.size(), 0.);
  if (berechnungsart() >= BERECHNUNG_EIGENWERTE) {
    jeder_freiheitsgrad([&](int knoten, int k, std::size_t d, bool) { x[d] = knotenberechnungsgroessen(knoten)[k]; });
    drehvektoren_bestimmen(x);
    if (r.rechte_seite.size() == x.size()) r.kraefte = r.rechte_seite;  // modes by themselves have no loads
    gleichungslager_bewegen(x.data());
    gleichungskraefte_bestimmen(x.data());
  } else if (r.rechte_seite.size() == x.size() && r.loesung.size() == x.size()) {
    // What a support was moved by is already part of the right-hand side.
    jeder_freiheitsgrad([&](int, int, std::size_t d, bool fixiert) { x[d] = fixiert ? 0. : r.loesung[d]; });
    r.kraefte = r.rechte_seite;
  }
  gekoppelte_freiheitsgrade_loeschen(x);
  bvek_minus_Amat_mal_xvek(Amat_lesen(), r.kraefte.data(), x.data());
  if (momente_an_gedrehten()) momente_umrechnen(r.kraefte);
  jeder_freiheitsgrad([&](int, int, std::size_t d, bool fixiert) { r.kraefte[d] = fixiert ? -r.kraefte[d] : 0.; });
  gekoppelte_freiheitsgrade_loeschen(r.kraefte);
  haltemomente_uebernehmen(r.kraefte);
  rundung_loeschen({&r.kraefte, &r.an_gleichungen});
}

}  // namespace

void reaktion_rechte_seite_merken(const double* werte) {
  laufzustand.reaktionen.rechte_seite.assign(werte, werte + vektorlaenge());
}
void reaktion_loesung_merken(const double* werte) {
  laufzustand.reaktionen.loesung.assign(werte, werte + vektorlaenge());
  gleichungskraefte_bestimmen(werte);
}

// The loads belong to the first field of a random response. They come anew with each frequency.
void reaktionskraefte_berechnen() {
  auto& r = laufzustand.reaktionen;
  std::vector<double> felder[2];
  jedes_feld([&](int feld) {
    if (feld == 1) r.rechte_seite.clear(), gleichungslager_belasten(nullptr, nullptr);
    reaktionen_des_feldes();
    for (std::size_t d = 0; zwei_felder() && d < r.kraefte.size(); ++d)
      felder[feld].push_back(reaktionskraft(static_cast<int>(d), 0));
  });
  if (!zwei_felder()) return;
  r.kraefte = std::move(felder[0]), laufzustand.spaete_reaktionen = std::move(felder[1]);
  r.an_gleichungen.clear();
}

double reaktionskraft(int freiheitsgrad, int feld) {
  const std::size_t d = static_cast<std::size_t>(freiheitsgrad);
  const auto wert = [d](const std::vector<double>& kraefte) { return d < kraefte.size() ? kraefte[d] : 0.; };
  const auto& r = laufzustand.reaktionen;
  return feld ? wert(laufzustand.spaete_reaktionen) : wert(r.kraefte) + wert(r.an_gleichungen);
}

double reaktionskraft(int freiheitsgrad) {
  const double kraft = reaktionskraft(freiheitsgrad, 0);
  return zwei_felder() ? std::hypot(kraft, reaktionskraft(freiheitsgrad, 1)) : kraft;
}

}  // namespace korvex
