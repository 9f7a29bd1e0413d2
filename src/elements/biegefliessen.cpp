/*
 * Finds elements that stay elastic although bending has carried their corners past the yield
 * stress. After each time step biegefliessen_pruefen judges the elements in parallel:
 * element_pruefen hands a solid or shell to its own test, and biegung_bestimmen turns the corner
 * stresses into a share of the yield stress. Whatever stands out gathers in
 * laufzustand.biegung_ohne_fliessen with its worst state so far. biegefliessen_melden empties that
 * map, leaves out what has yielded since, and warns of the worst element that remains.
 */
#include "elements/biegefliessen.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <mutex>
#include <string>
#include <utility>
#include <vector>

#include "elements/materialwerte.h"
#include "elements/plastizitaet.h"
#include "elements/schale.h"
#include "elements/schale_schnitt.h"
#include "elements/schale_solid.h"
#include "elements/volumen.h"
#include "elements/volumen_stabilisierung.h"
#include "model/arbeitsfelder.h"
#include "model/element.h"
#include "model/fensterwarnungen.h"
#include "model/property.h"
#include "model/protokoll.h"
#include "model/text.h"
#include "model/topologie.h"
#include "platform/faeden.h"

namespace korvex {

namespace {

// Stresses at the corners of an element, or of one of its faces.
struct Ecken {
  int anzahl;
  float werte[8][12];
};

Ungeflossenes biegung_bestimmen(int material, double temperatur, const Ecken& ecken, double mitten_im_bogen = 2) {
  double mittel[6] = {}, quadrate = 0;
  for (int k = 0; k < ecken.anzahl; ++k) {
    double s[6];
    std::copy_n(ecken.werte[k], 6, s);
    for (int i = 0; i < 6; ++i) mittel[i] += s[i] / ecken.anzahl;
    const double anteil = fliessanteil(material, temperatur, s);
    quadrate += anteil * anteil / ecken.anzahl;
  }
  // Where all corners agree, rounding can push the difference a little below zero, and the root
  // would be no number.
  const double m = fliessanteil(material, temperatur, mittel), v = std::sqrt(std::max(quadrate - m * m, 0.));
  return {m + v, v > mitten_im_bogen * m};
}

Ungeflossenes volumen_pruefen(int element, const Plastizitaetsfeld& feld, double temperatur) {
  const int material = propertymaterial_lesen(elementproperty_lesen(element));
  Ecken ecken;
  if (!ist_solid_als_schale(element)) {
    if (*feld.punkt(0).jetzt > 0) return {};
    ecken.anzahl = 8;
    solid_elementergebnisse(2, 1, element, ecken.werte[0], ecken.anzahl);
    constexpr double fast_ohne_zug = 4;  // then its hourglass motions yield as they should
    const Ungeflossenes biegung = biegung_bestimmen(material, temperatur, ecken, fast_ohne_zug);
    // With m = 0.3 and v = 1.3, v exceeds 4 m = 1.2, so the hourglass motions are left to yield
    // and nothing is returned. With m = 0.4 the limit is 1.6, and the share 1.7 goes on.
    return biegung.in_der_mitte ? Ungeflossenes{} : biegung;
  }
  Ungeflossenes schlimmstes;
  ecken.anzahl = 4;
  for (const int seite : {0, 1}) {
    // Each face is judged by itself: the first point through the thickness goes with nodes 1 to 4,
    // the last with nodes 5 to 8.
    if (*feld.punkt(0, 0, seite ? feld.dickenpunkte - 1 : 0).jetzt > 0) continue;
    for (int k = 0; k < 4; ++k) solid_als_schale_elementergebnisse(2, 4 * seite + k + 1, element, ecken.werte[k]);
    schlimmstes = std::max(schlimmstes, biegung_bestimmen(material, temperatur, ecken));
  }
  return schlimmstes;
}

Ungeflossenes schale_pruefen(int element, const Plastizitaetsfeld& feld, double temperatur) {
  Ungeflossenes schlimmstes;
  schichten_durchlaufen(elementproperty_lesen(element), [&](const Schicht& s) {
    for (const int seite : {0, 1}) {
      if (!plastisch(s.material) || *feld.punkt(0, s.nummer, seite ? s.punkte - 1 : 0).jetzt > 0) continue;
      Ecken ecken = {.anzahl = 4, .werte = {}};
      for (int k = 0; k < 4; ++k) schale_elementergebnisse(2, 2 * s.nummer + seite + 1, k + 1, element, ecken.werte[k]);
      schlimmstes = std::max(schlimmstes, biegung_bestimmen(s.material, temperatur, ecken));
    }
  });
  return schlimmstes;
}

Ungeflossenes element_pruefen(int element) {
  const int typ = elementtyp_lesen(element);
  if (typ != E_HEXAEDER8_REDUZIERT && typ != E_VIERECK4_REDUZIERT) return {};
  const Plastizitaetsfeld feld = plastizitaetsfeld_bestimmen(element);
  if (!feld.erster) return {};
  const bool volumen = typ == E_HEXAEDER8_REDUZIERT;
  const double temperatur = stuetzstellentemperatur(volumen ? 3 : 2, elementknoten_lesen(element), 0.5, 0.5, volumen ? 0.5 : 0);
  return (volumen ? volumen_pruefen : schale_pruefen)(element, feld, temperatur);
}

bool ist_geflossen(int element) {
  const Plastizitaetsfeld feld = plastizitaetsfeld_bestimmen(element);
  for (int s = 0; feld.erster && s < feld.schichten; ++s)
    for (int p = 0; p < feld.punkte; ++p)
      for (int d = 0; d < feld.dickenpunkte; ++d)
        if (*feld.punkt(p, s, d).jetzt > 0) return true;
  return false;
}

// Beside such a neighbour the material yields as it should: this element has only not come to it yet.
bool nachbar_ist_geflossen(int element, const Knotenelemente& netz) {
  for (const int k : zaehlinhalt(elementknoten_lesen(element)))
    if (std::ranges::any_of(netz.am_knoten(k), ist_geflossen)) return true;
  return false;
}

}  // namespace

// Up to here what stays elastic bends by no more than a twelfth too little.
void biegefliessen_pruefen() {
  constexpr int stueck = 200;
  constexpr double merklich = 1.2;
  if (plastizitaet_anzahl() == 0) return;
  std::mutex sperre;
  parallel_schleife(1, element_anzahl(), stueck, [&](long long von, long long bis) {
    for (int e = static_cast<int>(von); e <= bis; ++e)
      if (const Ungeflossenes hier = element_pruefen(e); hier.anteil > merklich) {
        // Just the elements past the limit take the lock. It has to cover the lookup as well,
        // since operator[] may insert into the shared map.
        const std::lock_guard halten(sperre);
        Ungeflossenes& bisher = laufzustand.biegung_ohne_fliessen[e];
        bisher = std::max(bisher, hier);
      }
  });
}

// What has yielded by now is as it should be.
void biegefliessen_melden() {
  // Taking the map out leaves an empty one for the next run or load case.
  const std::map<int, Ungeflossenes> verdaechtige = std::exchange(laufzustand.biegung_ohne_fliessen, {});
  if (verdaechtige.empty()) return;
  const Knotenelemente netz = knotenelemente_bestimmen();
  // Elements count from 1, so an element still 0 after the loop means that nothing is left to warn
  // of.
  std::pair<int, Ungeflossenes> schlimmstes;
  // One bent about its middle is reported even beside yielded neighbours: its mean stress stays
  // small however far the load grows.
  for (const auto& [element, stand] : verdaechtige)
    if (schlimmstes.second < stand && !ist_geflossen(element) && (stand.in_der_mitte || !nachbar_ist_geflossen(element, netz)))
      schlimmstes = {element, stand};
  const auto& [element, stand] = schlimmstes;
  if (element == 0) return;
  berechnung_fehler(WARNUNG, std::string(biegung_fliesst_nicht) +
                                 formatiert("\n am Element > %i < erreicht die Spannung das %.1f-fache der Fliessgrenze."
                                            "\n Es fliesst mit einer geraden Zahl von Elementen ueber die Hoehe, sechs oder mehr,"
                                            "\n mit C3D20 oder S8R, eine Lage aus Volumenelementen auch mit INTERNAL SHELL",
                                            elementnummer_lesen(element), stand.anteil));
}

}  // namespace korvex
