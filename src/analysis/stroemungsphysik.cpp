// Flow: velocities and a pressure that grow by increments until volume and momentum are in balance.
#include <algorithm>
#include <cmath>

#include "analysis/loesung.h"
#include "analysis/physik.h"
#include "analysis/rechenprotokoll.h"
#include "couplings/abhaengige.h"
#include "elements/stroemung.h"
#include "elements/stroemungsrand.h"
#include "elements/strukturelement.h"
#include "flow/knotensummen.h"
#include "flow/stroemungsloesung.h"
#include "model/arbeitsfelder.h"
#include "model/fensterwarnungen.h"
#include "model/knoten.h"
#include "model/protokoll.h"
#include "model/randbedingung.h"
#include "model/speicher.h"

namespace korvex {

namespace {

constexpr float kleinste_turbulenz = 1e-5f, schnellste_zunahme = 10;

// Turbulence is never negative, and grows by steps: it starts from a guess.
float turbulenz_begrenzen(float wert, float zuwachs) {
  return std::max(kleinste_turbulenz, wert + std::min(zuwachs, schnellste_zunahme + wert));
}

// A temperature comes last.
Anteil am_knoten(int knoten) { return {0, bewegungsfreiheitsgrade(knoten)}; }

void aktualisieren(int knoten, const double* x, Iterationsbericht& bericht) {
  float* u = knotenstroemungsgroessen(knoten);
  if (freie_oberflaeche())
    u[oberflaechengroesse()] += relaxation_lesen(stationaer() ? 6 : 7) * static_cast<float>(x[oberflaechengroesse()]);
  for (int i = 0; i < oberflaechengroesse(); ++i) {
    const float zuwachs = static_cast<float>(x[i]);
    if (turbulenz() && i >= WIRBELENERGIE)
      u[i] = turbulenz_begrenzen(u[i], relaxation_lesen(i) * zuwachs);
    else if (i == DRUCK)
      stroemungsdruck_erhoehen(knoten, static_cast<double>(relaxation_lesen(i)) * x[i]);
    else
      u[i] += relaxation_lesen(i) * zuwachs;
    bericht.groesste_stroemung[i] = std::max(bericht.groesste_stroemung[i], std::abs(u[i]));
    if (std::abs(zuwachs) > std::abs(bericht.aenderung[i])) {
      bericht.aenderung[i] = zuwachs;
      bericht.knoten[i] = knotennummer_lesen(knoten);
    }
  }
}

void verlauf(int knoten) {
  const int z = knotenfreiheitsgradanzahl(knoten), n = am_knoten(knoten).anzahl;
  float* u = knotenstroemungsgroessen(knoten);
  for (int satz = fluid_zeitdiskretisierung(); satz > 0; --satz) std::copy_n(u + (satz - 1) * z, n, u + satz * z);
}

// ---- The end: as much must leave as enters

// Of the whole flow.
struct Volumenbilanz {
  double entsteht = 0, fehlt = 0;  // volume that comes or goes: their difference, and the sum of both
  double bewegung = 0;             // how much the velocities change from place to place, or on the way through
  double volumen = 0;
};
Volumenbilanz bilanz_ziehen() {
  const auto teile = knotensummen<4>([](const Stroemungselement& e, std::array<double, 4>* beitrag) {
    auto& [entsteht, fehlt, bewegung, volumen] = beitrag[0];
    for (int i = 0; i < e.punktzahl; ++i) {
      const Stroemungspunkt& p = e.punkte[i];
      const Punktstroemung s = punktstroemung_bestimmen(e, p);
      const double gefaelle = std::hypot(laenge(s.gradient[0]), laenge(s.gradient[1]), laenge(s.gradient[2]));
      entsteht += p.dv * s.divergenz();
      fehlt += p.dv * std::abs(s.divergenz());
      bewegung += p.dv * (gefaelle + laenge(s.u) / laufzustand.stroemung.groesse);
      volumen += p.dv;
    }
  });
  Volumenbilanz b;
  for (const auto& [entsteht, fehlt, bewegung, volumen] : teile)
    b.entsteht += entsteht, b.fehlt += fehlt, b.bewegung += bewegung, b.volumen += volumen;
  return b;
}

// The share of its power that a steady flow still spends on changing its speed. Near its end that is nothing: what pressure,
// weight and the stream itself do, friction takes away. Of an even stream that is nothing, too: it has what it brings along.
double unruhe_bestimmen() {
  stroemung_vorbereiten();  // for the velocities of now
  const auto teile = knotensummen<6>([](const Stroemungselement& e, std::array<double, 6>* beitrag) {
    const int J = stroemungsfreiheitsgrade(e.typ);
    double K[elementmatrix_woerter], S[elementmatrix_woerter], f[elementvektor_woerter];
    fluid_matrix_und_vektor_erzeugen(e.element, K, S, f);
    for (int k = 0; k < e.anzahl; ++k) std::copy_n(f + k * J, 3, beitrag[k].data());
    auto& leistung = beitrag[0];
    for (int i = 0; i < e.punktzahl; ++i) {
      const Stroemungspunkt& p = e.punkte[i];
      const Punktstroemung s = punktstroemung_bestimmen(e, p);
      leistung[3] += p.dv * std::abs(punktprodukt(s.druck - e.schwere, s.u));
      leistung[4] += p.dv * std::abs(punktprodukt(s.konvektion(), s.u));
      for (const Vektor& g : s.gradient) leistung[5] += p.dv * e.viskositaet * punktprodukt(g, g);
    }
  });
  std::vector<double> rest(vektorlaenge());
  double leistung[3] = {}, ungenutzt = 0;
  for (int k = 1; k <= knoten_anzahl(); ++k) {
    if (!fluidknoten(k)) continue;
    const auto& t = teile[k];
    std::copy_n(t.data(), 3, &rest[ersterknotenfreiheitsgrad(k)]);
    for (std::size_t i = 0; i < 3; ++i) leistung[i] += t[3 + i];
  }
  abhaengige_entlasten(rest.data());
  feste_entlasten(rest.data());
  for (int k = 1; k <= knoten_anzahl(); ++k)
    for (int c = 0; fluidknoten(k) && c < 3; ++c)
      ungenutzt += std::abs(rest[ersterknotenfreiheitsgrad(k) + c] * static_cast<double>(knotenstroemungsgroessen(k)[c]));
  return ungenutzt / std::max(std::ranges::max(leistung), zustromleistung());
}

bool druck_vorgegeben() {
  return ersten_suchen(randbedingungen_anzahl(), [](int i) {
    const int* b = randbedingungen_lesen(i);
    return b[RW_TYP] == R_FLUID && b[RW_STELLE] >> DRUCK & 1;
  });
}

// Also of a flow that has come to rest: where a single node holds the pressure, what has no way out vanishes there.
bool volumen_im_gleichgewicht(const Volumenbilanz& b) {
  constexpr double ueberschuss = 0.01, luecken = 0.3;  // good flows: below 2e-4 and 0.2
  if (std::abs(b.entsteht) <= ueberschuss * b.bewegung && b.fehlt <= luecken * b.bewegung) return true;
  if (const double abfluss = erzwungener_abfluss(); abfluss != 0)
    berechnung_fehler(FEHLER, formatiert(" In die Stroemung fliesst %s hinein als hinaus: ihr fehlt ein Rand\n"
                                         " mit vorgegebenem Druck, durch den der Unterschied fliessen kann",
                                         abfluss < 0 ? "mehr" : "weniger"));
  else
    berechnung_fehler(
        FEHLER,
        formatiert(
            " Die Iterationen der Stroemung laufen auseinander oder sind zu wenige:\n"
            " ueberall entsteht und verschwindet Volumen.\n%s Mehr Iterationen%s oder kleinere Werte fuer RELAXATION helfen%s",
            druck_vorgegeben() ? "" : " Nirgends ist ein Druck vorgegeben, ein Auslass braucht ihn.\n",
            stationaer() ? "" : ", kleinere Zeitschritte",
            stationaer() && fsi_kopplung() ? ",\n und wo die Stroemung ein Bauteil bewegt, *DYNAMIC" : ""));
  return false;
}

// Before it comes to rest a steady flow is off by about the share that is left.
bool kraefte_im_gleichgewicht() {
  constexpr double zulaessig = 0.1;
  const double unruhe = unruhe_bestimmen();
  if (unruhe <= zulaessig) return true;
  berechnung_fehler(FEHLER, formatiert(" Die stationaere Stroemung ist nach %i Iterationen etwa %.0f Prozent von\n"
                                       " ihrem Endzustand entfernt. Mehr Iterationen helfen (*PARAMETER, ITERATION=500); wo\n"
                                       " sie schwankt, RELAXATION VELOCITY=0.5 und RELAXATION PRESSURE=0.5, oder *DYNAMIC",
                                       iteration_lesen(), 100 * unruhe) +
                                std::string(iterationen_im_fenster));
  return false;
}

// Water may rise where it has a free surface. Where none moves, only rounding does.
bool stroemung_am_ende(bool ruht) {
  constexpr double stillstand = 1e-5;
  if (!stroemung_vorhanden() || freie_oberflaeche()) return true;
  const auto& s = laufzustand.stroemung;
  const Volumenbilanz b = bilanz_ziehen();
  if (b.bewegung <= b.volumen * std::max(stillstand * s.geschwindigkeit, s.rauschen) / s.groesse) return true;
  return volumen_im_gleichgewicht(b) && (ruht || !stationaer() || kraefte_im_gleichgewicht());
}

}  // namespace

constinit const Physik stroemungsphysik = {
    .knotenbit = FLUIDKNOTEN,
    .am_knoten = am_knoten,
    .am_element = stroemungsfreiheitsgrade,
    .vorbereiten = stroemung_vorbereiten,
    .elementsystem = fluid_matrix_und_vektor_erzeugen,
    .stroemt = true,
    .vorgaben = [](double*) { return false; },  // what is prescribed stands in the values already
    .aktualisieren = aktualisieren,
    .pruefen = [](const Iterationsbericht&) { return true; },
    .verlauf = verlauf,
    .ende_pruefen = stroemung_am_ende,
    .protokoll = stroemungsprotokoll,
};

}  // namespace korvex
