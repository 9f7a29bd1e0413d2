// Flow: velocities and a pressure that grow by increments until volume and momentum are in balance.
#include <algorithm>
#include <cmath>

#include "analysis/knotensummen.h"
#include "analysis/physik.h"
#include "analysis/rechenprotokoll.h"
#include "analysis/stroemungsloesung.h"
#include "analysis/stroemungsrand.h"
#include "elements/stroemung.h"
#include "model/arbeitsfelder.h"
#include "model/protokoll.h"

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
      Vektor u{}, dx{}, dy{}, dz{};
      for (int k = 0; k < e.anzahl; ++k) {
        u = u + p.n[k] * e.u[k];
        dx = dx + p.dn[k].x * e.u[k];
        dy = dy + p.dn[k].y * e.u[k];
        dz = dz + p.dn[k].z * e.u[k];
      }
      const double divergenz = dx.x + dy.y + dz.z;
      entsteht += p.dv * divergenz;
      fehlt += p.dv * std::abs(divergenz);
      bewegung += p.dv * (std::hypot(laenge(dx), laenge(dy), laenge(dz)) + laenge(u) / laufzustand.stroemung.groesse);
      volumen += p.dv;
    }
  });
  Volumenbilanz b;
  for (const auto& [entsteht, fehlt, bewegung, volumen] : teile)
    b.entsteht += entsteht, b.fehlt += fehlt, b.bewegung += bewegung, b.volumen += volumen;
  return b;
}

// Also one that has come to rest: where a single node holds the pressure, what has no way out vanishes there. Water may rise
// where it has a free surface. Where none moves, only rounding does.
bool volumen_im_gleichgewicht(bool) {
  constexpr double ueberschuss = 0.01, luecken = 0.3, stillstand = 1e-5;  // good flows: below 2e-4 and 0.2
  const auto& s = laufzustand.stroemung;
  if (!stroemung_vorhanden() || freie_oberflaeche()) return true;
  const Volumenbilanz b = bilanz_ziehen();
  if (b.bewegung <= b.volumen * std::max(stillstand * s.geschwindigkeit, s.rauschen) / s.groesse) return true;
  if (std::abs(b.entsteht) <= ueberschuss * b.bewegung && b.fehlt <= luecken * b.bewegung) return true;
  if (const double abfluss = erzwungener_abfluss(); abfluss != 0)
    berechnung_fehler(FEHLER, formatiert(" In die Stroemung fliesst %s hinein als hinaus: ihr fehlt ein Rand\n"
                                         " mit vorgegebenem Druck, durch den der Unterschied fliessen kann",
                                         abfluss < 0 ? "mehr" : "weniger"));
  else
    berechnung_fehler(FEHLER,
                      " Die Iterationen der Stroemung laufen auseinander: ueberall entsteht und verschwindet\n"
                      " Volumen. Kleinere Zeitschritte oder kleinere Werte fuer RELAXATION helfen");
  return false;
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
    .ende_pruefen = volumen_im_gleichgewicht,
    .protokoll = stroemungsprotokoll,
};

}  // namespace korvex
