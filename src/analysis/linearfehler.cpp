// The load L moves the part by u. The elements push back with t L + t² q + t³ ... when their nodes are moved by t u. One more
// solve, K v = q, tells how the part evades that: with a part t of its load it moves by t u - t² v - t³ ..., and the load does
// the work t - a t² - b t³ on that way, where u L = 1:
//
//   a = u q        b = u (third) - 2 v q        read the other way round:  load(w) = w + a w² + (b + 2 a²) w³
//
// A pressure stays on its face. What it gains by that is no force of the elements, and comes off q.
#include "analysis/linearfehler.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numeric>
#include <span>
#include <string>
#include <utility>
#include <vector>

#include "analysis/gleichgewicht.h"
#include "analysis/inertia_relief.h"
#include "analysis/lasten.h"
#include "checks/lastpruefung.h"
#include "couplings/kopplungen.h"
#include "elements/schale_solid.h"
#include "elements/strukturelement.h"
#include "model/arbeitsfelder.h"
#include "model/element.h"
#include "model/fensterwarnungen.h"
#include "model/kopplungssatz.h"
#include "model/property.h"
#include "model/protokoll.h"
#include "model/randbedingung.h"
#include "model/topologie.h"
#include "platform/faeden.h"
#include "solver/gradientenverfahren.h"

namespace korvex {

namespace {

using Werte = std::vector<double>;  // by degree of freedom from 1

double produkt(const Werte& a, const Werte& b) { return std::inner_product(a.begin(), a.end(), b.begin(), 0.); }

Werte kombinieren(double fa, const Werte& a, double fb, const Werte& b) {
  Werte summe(a.size());
  for (std::size_t d = 1; d < a.size(); ++d) summe[d] = fa * a[d] + fb * b[d];
  return summe;
}

template <class F>
void jeder_freiheitsgrad(F f) {
  for (int k = 1; k <= grafzeiger_lesen()[0]; ++k)
    for (int i = 0; strukturknoten(k) && i < bewegungsfreiheitsgrade(k); ++i)
      f(knotenberechnungsgroessen(k)[i], ersterknotenfreiheitsgrad(k) + i);
}

bool traegt(int element) {
  return strukturfreiheitsgrade(elementtyp_lesen(element)) > 0 &&
         propertyphysik_lesen(elementproperty_lesen(element)) & STRUKTURKNOTEN;
}

// How far an edge of a sheet or solid has turned, at most. Beams that are held at both ends are known to stretch.
double drehung_messen() {
  double groesste = 0;
  for (int e = 1; e <= element_anzahl(); ++e) {
    const std::span<const int> knoten = zaehlinhalt(elementknoten_lesen(e));
    const auto weg = [](int k) { return vektor(knotenberechnungsgroessen(k)); };
    const bool biegt_sich = traegt(e) && elementgestalt(elementtyp_lesen(e)).dimension > 1;
    for (std::size_t i = 1; biegt_sich && i < knoten.size(); ++i)
      if (const double kante = laenge(knotenort(knoten[i]) - knotenort(knoten[0])); kante > 0)
        groesste = std::max(groesste, laenge(weg(knoten[i]) - weg(knoten[0])) / kante);
  }
  return groesste;
}

Werte elementkraefte() {
  constexpr int portion = 4096;
  Werte f(vektorlaenge());
  std::vector<std::array<double, elementvektor_woerter>> kraefte(portion);
  for (int von = 1; von <= element_anzahl(); von += portion) {
    const int bis = std::min(von + portion - 1, element_anzahl());
    parallel_schleife(von, bis, 16, [&](long long a, long long b) {
      std::array<double, elementmatrix_woerter> K;
      for (int e = static_cast<int>(a); e <= b; ++e)
        if (traegt(e)) struktur_steifigkeitsmatrix_und_vektor_erzeugen(e, K.data(), kraefte[e - von].data());
    });
    for (int e = von; e <= bis; ++e) {
      const double* kraft = kraefte[e - von].data();
      for (const int k : zaehlinhalt(elementknoten_lesen(e)))
        for (int i = 0; traegt(e) && i < strukturfreiheitsgrade(elementtyp_lesen(e)); ++i)
          f[ersterknotenfreiheitsgrad(k) + i] -= *kraft++;
    }
  }
  return f;
}

Werte druckkraefte() { return aeussere_lasten().druck; }

// Forces as under NONLINEAR STRAIN when the nodes have moved by these ways.
Werte kraefte_bei(const Werte& wege, double faktor, Werte (*kraefte)()) {
  Werte zuvor(wege.size());
  jeder_freiheitsgrad([&](float& wert, int d) { zuvor[d] = std::exchange(wert, static_cast<float>(faktor * wege[d])); });
  laufzustand.aufbauart.grosse_wege = true;
  Werte f = kraefte();
  laufzustand.aufbauart.grosse_wege = false;
  laufzustand.elementfehler = {};  // it was only a trial
  jeder_freiheitsgrad([&](float& wert, int d) { wert = static_cast<float>(zuvor[d]); });
  return f;
}

// Empty where iterations have ended without a solution.
Werte noch_einmal_loesen(Werte f) {
  const auto bericht = laufzustand.gleichungsloesung;
  const Werte zuvor(bvek_lesen(), bvek_lesen() + 2 * vektorlaenge());
  abhaengige_entlasten(f.data());
  feste_entlasten(f.data());
  std::ranges::copy(f, bvek_lesen());
  konjugiertes_gradientenverfahren(Amat_lesen());
  Werte x(bvek_lesen() + vektorlaenge(), bvek_lesen() + 2 * vektorlaenge());
  if (vorkonditionierung() == 1 && (iterieren_aufgegeben() || laufzustand.gleichungsloesung.letzte > 0)) x.clear();
  if (!x.empty()) abhaengige_werte_bestimmen(x.data(), true);
  std::ranges::copy(zuvor, bvek_lesen());
  laufzustand.gleichungsloesung = bericht;
  return x;
}

bool koppelt_drehungen(int kopplung) {
  const int* k = kopplungen_lesen(kopplung);
  for (int j = 4; k[1] > 0 && j < k[0]; j += 2)
    if ((k[j] % 10 > 3) != (k[2] % 10 > 3)) return true;
  return false;
}

bool haelt_anderes() {
  constexpr int arten[] = {R_ZYLINDERLAGERUNG, R_KONTAKT_KLEINES_GLEITEN, R_KONTAKT_GESCHLOSSEN};
  return kontakt_vorhanden() || temperatur_definiert() || stroemung_vorhanden() || inertia_relief_verlangt() || bewegte_lager() ||
         !laufzustand.klebschicht.saetze.empty() || ersten_suchen(element_anzahl(), ist_solid_als_schale) ||
         ersten_suchen(kopplungs_anzahl(), koppelt_drehungen) || ersten_suchen(randbedingungen_anzahl(), [&](int i) {
           return std::ranges::count(arten, randbedingungstyp_lesen(i)) > 0;
         });
}

constexpr double merklich = 0.12, hoechstens = 5;

// How far the part really moves, as a part of the linear result. `hoechstens` where the series knows no way that bears the load.
double wirklicher_weg() {
  constexpr double kaum = 0.003, klein = 0.00125, gehalten = 0.1, ziffern = 1e6;
  const double drehung = drehung_messen(), gebogen = drehung * drehung / 2;
  if (drehung < kaum) return 1;
  Werte u(vektorlaenge());
  jeder_freiheitsgrad([&](float wert, int d) { u[d] = wert; });
  const Aussenlasten lasten = aeussere_lasten();
  const double arbeit = produkt(u, lasten.kraefte) + produkt(u, lasten.druck);
  if (!(arbeit > 0)) return 1;
  const double t = std::min(1., std::exp2(std::floor(std::log2(klein / drehung))));  // u keeps all its digits
  const Werte vor = kraefte_bei(u, t, elementkraefte), zurueck = kraefte_bei(u, -t, elementkraefte);
  const Werte q = kombinieren(0.5 / (t * t), vor, 0.5 / (t * t), zurueck);
  // The part t³ of u f(t u), without the linear one: what holds the spin of sheets is missing here, but not in the run.
  const double voran = produkt(u, vor), rueckwaerts = produkt(u, zurueck),
               doppelt = produkt(u, kraefte_bei(u, 2 * t, elementkraefte));
  const double streckung = (doppelt - 3 * voran - rueckwaerts) / (6 * t * t * t * arbeit);

  const bool gedrueckt = std::ranges::any_of(lasten.druck, [](double f) { return f != 0; });
  const auto druckzuwachs = [&](const Werte& weg) {
    if (!gedrueckt) return Werte(weg.size());
    return kombinieren(0.5 / t, kraefte_bei(weg, t, druckkraefte), -0.5 / t, kraefte_bei(weg, -t, druckkraefte));
  };
  const Werte rest = kombinieren(1, q, -1, druckzuwachs(u));
  const double grob = produkt(u, rest) / arbeit;
  // Iterations would take as long as those of the run: only what has bent far is worth them.
  if (std::abs(grob) + (vorkonditionierung() == 1 ? gebogen : streckung) < merklich || streckung > ziffern * gebogen) return 1;
  const Werte v = noch_einmal_loesen(rest);
  if (v.empty() || !std::isfinite(produkt(v, rest))) return 1;
  // The load's work on v is u K v = u q, too, and knows nothing of the digits that u has lost as a float. They count three times.
  const double a = 3 * (produkt(v, lasten.kraefte) + produkt(v, lasten.druck)) / arbeit - 2 * grob;
  double b = streckung - (2 * produkt(v, q) - produkt(u, druckzuwachs(v))) / arbeit;
  // A sheet folds rather than stretch, unless it is held all round: then b doesn't grow as the series tells.
  if (b < gehalten * streckung) b = std::min(b, gebogen);

  constexpr double schritt = 0.001;
  double w = schritt;
  while (w < hoechstens && w + a * w * w + (b + 2 * a * a) * w * w * w < 1) w += schritt;
  return w;
}

}  // namespace

void grosse_wege_melden() {
  if (!stationaer() || nichtlinear() || topologie_optimierung() || radius_optimierung() ||
      laufzustand.gleichungsloesung.lagerung_gemeldet || haelt_anderes())
    return;
  const double weg = wirklicher_weg(), zuviel = 1 / weg - 1;
  if (std::abs(zuviel) <= merklich) return;
  const std::string wie_weit =
      weg < hoechstens ? formatiert(" um etwa %i Prozent oder mehr zu %s", 10 * static_cast<int>(std::lround(10 * std::abs(zuviel))),
                                    zuviel > 0 ? "gross" : "klein")
                       : " ganz falsch";
  berechnung_fehler(WARNUNG, std::string(verformt_sich_weit) + "\n seine Wege sind" + wie_weit +
                                 ", und auch die Spannungen stimmen nicht:\n"
                                 " richtig werden sie mit der Zeile\n"
                                 " *PARAMETER, NONLINEAR STRAIN, ITERATION=20\n"
                                 " in der Berechnungsdatei. Das Fenster behaelt sie, wenn es die Datei oeffnet");
}

}  // namespace korvex
