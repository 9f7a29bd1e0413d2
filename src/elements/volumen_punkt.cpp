/*
 * Copies a solid element's nodes, coordinates and displacements into a Volumenelement and derives
 * from it the temperature, gradients and strains at a point. volumenelement_lesen comes first,
 * since the other functions read what it fills; kanten_begradigen changes the copied coordinates
 * and so must precede any gradients. Shape function gradients then give H in
 * verschiebungsgradient, and solid_dehnungen turns H and a temperature into strains. Displacements
 * are a snapshot, while node temperatures are read afresh on each call.
 */
#include "elements/volumen_punkt.h"

#include <algorithm>
#include <cstdlib>

#include "elements/aufbauart.h"
#include "elements/materialwerte.h"
#include "elements/volumen_material.h"
#include "model/arbeitsfelder.h"
#include "model/einstellungen.h"
#include "model/element.h"
#include "model/knoten.h"
#include "model/property.h"
#include "model/topologie.h"

namespace korvex {

void volumenelement_lesen(int element, Volumenelement* e) {
  const int property = elementproperty_lesen(element);
  e->element = element;
  e->typ = std::abs(elementtyp_lesen(element));
  e->knoten = elementknoten_lesen(element);
  e->anzahl = e->knoten[0];
  e->material = propertymaterial_lesen(property);
  e->koordinatensystem = propertykoordinatensystem_lesen(property);
  for (int k = 0; k < e->anzahl; ++k) {
    double_knotenkoordinaten(e->knoten[k + 1], e->x[k]);
    const bool bewegt = knotenfreiheitsgradanzahl(e->knoten[k + 1]) >= 3;  // else it only conducts heat
    for (int d = 0; d < 3; ++d) e->u[k][d] = bewegt ? aufbau_weg(e->knoten[k + 1], d) : 0;
  }
}

void kanten_begradigen(Volumenelement* e) {
  // Node numbers in the triples count from 1, hence the - 1. Only the element's copy moves, not
  // the model's nodes.
  for (const auto& [mitte, ecke1, ecke2] : kantenmitten(e->typ))
    for (int d = 0; d < 3; ++d) e->x[mitte - 1][d] = (e->x[ecke1 - 1][d] + e->x[ecke2 - 1][d]) / 2;
}

double punkttemperatur(const Volumenelement& e, const Punkttabelle& t, int punkt) {
  if (!aufbau_mit_temperatur()) return 0;
  const bool ueberall_gleich = e.typ == E_TETRAEDER4;  // as its strain is: what heat stretches otherwise would count as stress
  double summe = 0;
  for (int k = 0; k < e.anzahl; ++k) summe += (ueberall_gleich ? 0.25 : t.n[punkt][k]) * *knotentemperatur(e.knoten[k + 1]);
  return summe;
}

bool waermeunterschiede_bestimmen(const Volumenelement& e, double (*dehnung)[6]) {
  if (!temperatur_definiert()) return false;
  const auto wie_am_ersten = [&](int knoten) { return *knotentemperatur(knoten) == *knotentemperatur(e.knoten[1]); };
  // Entry 0 of the list is the node count, so the eight nodes are entries 1 to 8. On this exit
  // dehnung stays unwritten.
  if (std::all_of(e.knoten + 1, e.knoten + 9, wie_am_ersten)) return false;
  const Punkttabelle& t = solid_punkttabelle(8, 8);
  bool dehnt_sich = false;
  // |= does not short-circuit, so the strains of all eight points are filled even after the first
  // is found to expand.
  for (int p = 0; p < 8; ++p)
    dehnt_sich |= solid_temperaturdehnung(e.material, e.koordinatensystem, punkttemperatur(e, t, p), dehnung[p]) != 0;
  return dehnt_sich;
}

void verschiebungsgradient(const Volumenelement& e, const double (*dn)[3], double* H) {
  for (int i = 0; i < 3; ++i)
    for (int j = 0; j < 3; ++j) {
      H[3 * i + j] = 0;
      for (int k = 0; k < e.anzahl; ++k) H[3 * i + j] += e.u[k][i] * dn[k][j];
    }
}

double mittlere_ableitungen(const Volumenelement& e, double (*dn)[3]) {
  const Punkttabelle& t = solid_punkttabelle(8, 8);
  double summe[8][3] = {}, volumen = 0;
  for (int p = 0; p < 8; ++p) {
    const double v = globale_ableitungen<8>(e, t, p, dn);
    // Written this way it also catches NaN. dn then holds the gradients of this one point, not
    // means, so a caller must check for 0 first.
    if (!(v > 0)) return 0;
    volumen += v;
    for (int k = 0; k < 8; ++k)
      for (int b = 0; b < 3; ++b) summe[k][b] += v * dn[k][b];
  }
  for (int k = 0; k < 8; ++k)
    for (int b = 0; b < 3; ++b) dn[k][b] = summe[k][b] / volumen;
  return volumen;
}

void solid_dehnungen(const Volumenelement& e, double temperatur, const double* H, Soliddehnung* d) {
  double waerme[6];
  solid_temperaturdehnung(e.material, e.koordinatensystem, temperatur, waerme);
  for (int r = 0; r < 6; ++r) {
    const auto [i, j] = voigt[r];
    d->dehnung[r] = i == j ? H[4 * i] : H[3 * i + j] + H[3 * j + i];
    // Adds H'H / 2; a shear holds two equal halves, hence factor 1. With H[0] = 0.1 alone, xx
    // becomes 0.1 + 0.5 * 0.01 = 0.105, which is (1.1² - 1) / 2.
    if (aufbau_mit_grossen_wegen())
      for (int k = 0; k < 3; ++k) d->dehnung[r] += (i == j ? 0.5 : 1) * H[3 * k + i] * H[3 * k + j];
  }
  d->logarithmisch = aufbau_mit_grossen_wegen() && plastisch(e.material);
  if (d->logarithmisch) logdehnung_bestimmen(d->dehnung, &d->log);
  // Set in both cases, and after logdehnung_bestimmen has had d->log; without logarithmic strains
  // it is the only part of log written here.
  d->log.waermedehnung = waerme[0] + waerme[1] + waerme[2];
  const double* dehnung = d->logarithmisch ? d->log.dehnung : d->dehnung;
  for (int r = 0; r < 6; ++r) d->mechanisch[r] = dehnung[r] - waerme[r];
}

}  // namespace korvex
