// The elements push back as they do under NONLINEAR STRAIN when their nodes are moved a little. What that is beyond the load has
// a part q that goes with the square of the load t. The part evades it by v, K v = q, and what is left then goes with the cube:
//
//   ways = t u - t² v - t³ z        K u = load,  K v = q,  K z = what t u - t² v leaves over
//
// Where the part moves farthest these three tell a and b. As a work of the load on those ways they tell early where nothing is to
// be found: a = v load / u load, b - a² = z load / u load. There z isn't needed yet, as  z load = u (third part at t u) - 2 v q.
#include "analysis/linearfehler.h"
#include "couplings/abhaengige.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <span>
#include <string>
#include <utility>
#include <vector>

#include "analysis/gleichgewicht.h"
#include "analysis/inertia_relief.h"
#include "analysis/lasten.h"
#include "checks/lastpruefung.h"
#include "contactforces/wertevektor.h"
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
#include "solver/revier.h"

namespace korvex {

namespace {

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
  constexpr int portion = 1024;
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

Werte lasten() {
  const Aussenlasten l = aeussere_lasten();
  return kombinieren(1, l.kraefte, 1, l.druck);
}

// What elements or loads do when the nodes have moved by these ways.
Werte bei(const Werte& wege, Werte (*kraefte)(), bool nur_drehungen = true) {
  laufzustand.aufbauart.wege = wege.data();
  laufzustand.aufbauart.nur_drehungen = nur_drehungen;
  Werte f = kraefte();
  laufzustand.aufbauart.wege = nullptr;
  laufzustand.aufbauart.nur_drehungen = false;
  laufzustand.elementfehler = {};  // it was only a trial
  return f;
}

bool iterativ() { return vorkonditionierung() == 1; }

// Iterations take as long as those of the run, so they end when the solution is right to some percent: its energy misses the
// square of that. Empty where they don't get there.
constexpr double ungefaehr = 0.02;
Werte noch_einmal_loesen(Werte f) {
  constexpr float beliebig = 1e30F;  // a length of the residual
  const auto bericht = laufzustand.gleichungsloesung;
  const int toleranz = parameter_lesen(P_CG_TOLERANZ);
  if (iterativ() && laufzustand.revier->prozesse == 1) parameter_schreiben(P_CG_TOLERANZ, float2integer(beliebig));
  const Werte zuvor(bvek_lesen(), bvek_lesen() + 2 * vektorlaenge());
  abhaengige_entlasten(f.data());
  feste_entlasten(f.data());
  std::ranges::copy(f, bvek_lesen());
  konjugiertes_gradientenverfahren(Amat_lesen());
  Werte x(bvek_lesen() + vektorlaenge(), bvek_lesen() + 2 * vektorlaenge());
  parameter_schreiben(P_CG_TOLERANZ, toleranz);
  if (iterativ() && !(laufzustand.gleichungsloesung.letzte <= ungefaehr)) x.clear();
  if (!x.empty()) abhaengige_werte_bestimmen(x.data(), true);
  std::ranges::copy(zuvor, bvek_lesen());
  laufzustand.gleichungsloesung = bericht;
  return x;
}

bool koppelt_drehungen(int kopplung) {
  const int* k = kopplungen_lesen(kopplung);
  return std::ranges::any_of(kopplungsterme(k),
                             [k](const Kopplungsterm& t) { return t.anteil() != 0 && (t.stelle % 10 > 3) != (k[2] % 10 > 3); });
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

// In doubles: nodes only keep floats, and slender parts hardly bend by what is left of those.
Werte wege_bestimmen(const Werte& last) {
  constexpr double gerundet = 1e-6;
  const Werte& loesung = laufzustand.reaktionen.loesung;  // of this load case, beside what the one before had moved
  double groesster = 0, unterschied = loesung.size() == last.size() ? 0 : 1;
  jeder_freiheitsgrad([&](double wert, int d) {
    groesster = std::max(groesster, std::abs(wert));
    if (unterschied < 1) unterschied = std::max(unterschied, std::abs(wert - loesung[d]));
  });
  if (unterschied <= gerundet * groesster) return loesung;
  if (!iterativ()) return noch_einmal_loesen(last);
  Werte u(last.size());
  jeder_freiheitsgrad([&](double wert, int d) { u[d] = wert; });
  return u;
}

// What elements bear beyond the load, with t of that on the nodes when they have moved by t u - t² v: t² gerade + t³ ungerade.
struct Rest {
  Werte gerade, ungerade;
};

struct Probe {
  const Werte &u, &last;
  double t;
  bool geht_mit;  // a pressure stays on its face, and a moment on its axis

  Werte rest(const Werte& wege, double s, bool nur_drehungen) const {
    return kombinieren(1, bei(wege, elementkraefte, nur_drehungen), -s, geht_mit ? bei(wege, lasten) : last);
  }
  Rest messen(const Werte& v, bool nur_drehungen = true) const {
    const double t2 = t * t, t3 = t2 * t;
    const Werte vor = rest(kombinieren(t, u, -t2, v), t, nur_drehungen),
                zurueck = rest(kombinieren(-t, u, -t2, v), -t, nur_drehungen);
    return {kombinieren(0.5 / t2, vor, 0.5 / t2, zurueck), kombinieren(0.5 / t3, vor, -0.5 / t3, zurueck)};
  }
  // What rounding has left of the load itself in `ungerade`. Where the nodes hardly move there is nothing else.
  Werte gerundet() const {
    const double s = std::ldexp(t, -20);
    return kombinieren(1 / (s * t * t), rest(kombinieren(s, u, 0, u), s, true), 0, u);
  }
};

bool last_geht_mit(const Werte& last) {
  bool moment = false;
  for (int k = 1; k <= grafzeiger_lesen()[0]; ++k)
    for (int i = 3; strukturknoten(k) && i < bewegungsfreiheitsgrade(k); ++i)
      moment |= last[ersterknotenfreiheitsgrad(k) + i] != 0;
  return moment || std::ranges::any_of(aeussere_lasten().druck, [](double f) { return f != 0; });
}

// The first degree of freedom of the node that moves farthest.
int weitesten_suchen(const Werte& u) {
  int weitester = 0;
  const auto weg = [&](int d) { return d ? laenge(vektor(&u[d])) : 0; };
  for (int k = 1; k <= grafzeiger_lesen()[0]; ++k)
    if (const int d = ersterknotenfreiheitsgrad(k); strukturknoten(k) && weg(d) > weg(weitester)) weitester = d;
  return weitester;
}

// w with  (1 + a) w + b w³ = 1. With b < 0 that would soon have no solution, but nothing gets softer for ever.
double reihe_loesen(double a, double b) {
  constexpr double schritt = 0.001;
  if (b < 0) return a <= -1 || b < -1 - std::abs(a) ? hoechstens : std::min(hoechstens, (1 - b / (1 - b)) / (1 + a));
  double w = schritt;
  while (w < hoechstens && (1 + a) * w + b * w * w * w < 1) w += schritt;
  return w;
}

// How far the part really moves, as a part of the linear result. `hoechstens` where the series knows no way that bears the load.
double wirklicher_weg() {
  constexpr double kaum = 0.003, nichts = 0.01;
  constexpr double schlank = 10;                    // of the stretch that is evaded so much that its rounding counts
  constexpr double gefaltet = 1e-4, ungenau = 0.1;  // parts of that stretch: what is left is a fold, or an error of iterations
  const double drehung = drehung_messen(), gebogen = drehung * drehung / 2;
  if (drehung < kaum) return 1;
  const Werte last = lasten(), ruhe(last.size()), u = wege_bestimmen(last);
  const double arbeit = produkt(u, last);
  if (!(arbeit > 0)) return 1;
  const auto anteil = [&](const Werte& wege, const Werte& kraft) { return produkt(wege, kraft) / arbeit; };
  const Probe probe = {u, last, std::min(0.01, 2e-4 / drehung), last_geht_mit(last)};
  const auto [q, dritte] = probe.messen(ruhe);
  const double grob = anteil(u, q), streckung = anteil(u, dritte);
  if (std::abs(grob) + streckung < (iterativ() ? merklich / 3 : nichts)) return 1;

  const Werte v = noch_einmal_loesen(q), rundung = streckung > schlank ? probe.gerundet() : ruhe;
  if (v.empty() || !std::isfinite(anteil(v, last))) return 1;
  const int d = weitesten_suchen(u);
  const auto dort = [&](const Werte& wege) { return 1 / laenge(vektor(&u[d])) * vektor(&wege[d]); };
  double a = anteil(v, last), b = streckung - anteil(u, rundung) - 2 * anteil(v, q);
  const double a_dort = punktprodukt(dort(u), dort(v));
  if (std::max(std::abs(a), std::abs(a_dort)) + std::abs(b) < merklich / 2) return 1;
  const bool faltet_sich = b < (iterativ() ? ungenau : gefaltet) * streckung;
  b += a * a;
  a = a_dort;
  if (!iterativ()) {
    const Werte z = noch_einmal_loesen(kombinieren(1, probe.messen(v).ungerade, -1, rundung));
    // The length of t u - t² v - t³ z there, in the form of the series.
    b = (3 * a * a - punktprodukt(dort(v), dort(v))) / 2 + punktprodukt(dort(u), dort(z));
  }
  // A sheet folds rather than stretch: then b doesn't go on as the series tells.
  const double w = reihe_loesen(a, faltet_sich ? std::min(b, gebogen) : b), fehler = std::abs(1 / w - 1);
  if (fehler <= merklich) return 1;
  // The run that the warning speaks for has a law of its own for large strains. Where these count, too, it would be no better.
  return fehler > 2 * std::abs(anteil(u, probe.messen(ruhe, false).gerade) - grob) ? w : 1;
}

}  // namespace

void grosse_wege_melden() {
  if (!stationaer() || nichtlinear() || topologie_optimierung() || radius_optimierung() ||
      laufzustand.gleichungsloesung.lagerung_gemeldet || haelt_anderes())
    return;
  const double weg = wirklicher_weg(), zuviel = 1 / weg - 1;
  if (std::abs(zuviel) <= merklich) return;
  const std::string wie_weit =
      weg < hoechstens ? formatiert(" um etwa %i Prozent oder mehr zu %s",
                                    10 * static_cast<int>(std::lround(10 * std::abs(zuviel))), zuviel > 0 ? "gross" : "klein")
                       : " ganz falsch";
  berechnung_fehler(WARNUNG, std::string(verformt_sich_weit) + im_lastfall() + "\n seine Wege sind" + wie_weit +
                                 ", und auch die Spannungen stimmen nicht:\n"
                                 " richtig werden sie mit der Zeile\n"
                                 " *PARAMETER, NONLINEAR STRAIN, ITERATION=20\n"
                                 " in der Berechnungsdatei. Das Fenster behaelt sie, wenn es die Datei oeffnet");
}

}  // namespace korvex
