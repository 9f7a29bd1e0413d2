/*
 * Computes two-node bars that carry force along their axis only: stiffness, mass, stress and inner
 * forces. stab_lesen gathers material, area, temperature and axis into a Stab, and stabspannung
 * turns its strain into force per area at rest and a modulus. Bars that take only pressure also
 * keep a share of their stiffness in the element's mark. zugstab_steifigkeit moves that share by a
 * step per call, and druckstaebe_ruhen tells whether another step would still change it.
 */
#include "elements/stab.h"

#include <algorithm>
#include <cmath>

#include "elements/aufbauart.h"
#include "elements/elementfehler.h"
#include "elements/materialwerte.h"
#include "elements/mitdrehung.h"
#include "elements/plastizitaet.h"
#include "elements/volumen_material.h"
#include "model/arbeitsfelder.h"
#include "model/einstellungen.h"
#include "model/element.h"
#include "model/knoten.h"
#include "model/material.h"
#include "model/property.h"
#include "model/text.h"
#include "model/topologie.h"
#include "model/vektor.h"

namespace korvex {

namespace {

struct Stab {
  int material;
  bool nur_druck;
  double flaeche, temperatur, waermedehnung;
  Stabachse achse;

  double mechanische_dehnung() const { return achse.dehnung - waermedehnung; }  // below 0: it is pressed
};

// verschiebungen: six values per node, of which the first three count.
Stab stab_lesen(int element, double temperatur, const double* verschiebungen) {
  const int property = elementproperty_lesen(element), material = propertymaterial_lesen(property);
  double waerme;
  zugstab_temperaturdehnung(material, temperatur, &waerme);
  return {material, (propertyphysik_lesen(property) & PHYSIK_NUR_DRUCK) != 0,         zugstabflaeche(property), temperatur,
          waerme,   stabachse_bestimmen(elementknoten_lesen(element), verschiebungen)};
}

Stab stab_lesen(int element) {
  const int* knoten = elementknoten_lesen(element);
  // The places for rotations stay unset, since just the first three values of a node count.
  double verschiebungen[12];
  for (int k = 0; k < 2; ++k)
    for (int i = 0; i < 3; ++i) verschiebungen[6 * k + i] = aufbau_weg(knoten[k + 1], i);
  return stab_lesen(element, stuetzstellentemperatur(1, knoten, 0.5, 0, 0), verschiebungen);
}

// Neo-Hooke bar, free sideways: W = C10 (J^(-2/3) I1 - 3) + (J - 1)^2 / D1 with I1 = l^2 + 2 m^2, J = l m^2 for the
// stretches l along and m across the bar. m follows from dW/dm = 0; the stress dW/dl is the force per undeformed area. Returns
// the cross-section as a share of that.
double neohooke_stab(double c10, double d1, double l, double* spannung, double* modul) {
  // Newton's iteration for m, from the undeformed width. The derivatives are taken before the test
  // for the end, so stress and modulus belong to the m that is returned. After 100 steps the last
  // m is used as it is.
  double m = 1, Wl, Wll, Wlm, Wmm;
  for (int i = 0;; ++i) {
    const double J = l * m * m, a = c10 * std::pow(J, -2. / 3), I1 = l * l + 2 * m * m, d = 2 / d1;
    const double Wm = a * 4 * (m - I1 / (3 * m)) + d * 2 * (J - 1) * l * m;
    Wl = a * 2 * (l - I1 / (3 * l)) + d * (J - 1) * m * m;
    // Because m follows l with dm/dl = -Wlm / Wmm, the modulus is Wll - Wlm^2 / Wmm and not Wll
    // alone. For l = 1, C10 = 1 and D1 = 2 that is 11/3 - (4/9) / (20/3) = 3.6.
    Wll = a * (10 * I1 / (9 * l * l) - 2. / 3) + d * m * m * m * m;
    Wlm = a * 8 * (I1 / (9 * l * m) - (l / m + m / l) / 3) + d * 2 * m * (2 * J - 1);
    Wmm = a * (28 * I1 / (9 * m * m) - 20. / 3) + d * 2 * l * (3 * J - 1);
    if (std::abs(Wm / Wmm) < 1e-12 || i == 100) break;
    m -= Wm / Wmm;
  }
  *spannung = Wl;
  *modul = Wll - Wlm * Wlm / Wmm;
  return m * m;
}

// Force per area at rest. Returns the share of that area which is left: only rubber has laws for large strains here.
double stabspannung(const Stab& s, const Plastizitaetspunkt& punkt, double* spannung, double* modul) {
  if (hyperelastisch(s.material)) {
    double c10, d1;
    neohooke_werte(s.material, s.temperatur, &c10, &d1);
    if (!kleine_bewegung()) {
      // What heat has stretched by b is longer and thicker, and free of stress.
      const double b = 1 + s.waermedehnung, anteil = neohooke_stab(c10, d1, (1 + s.achse.dehnung) / b, spannung, modul);
      *spannung *= b * b;
      *modul *= b;
      // Heat alone makes the area b * b, and the stretch leaves anteil of that: b = 1.01 and
      // anteil = 0.98 give 0.9997. The modulus gets b just once, because the strain enters
      // neohooke_stab divided by b.
      return b * b * anteil;
    }
    // At l = 1 the iteration ends at once with m = 1 and no stress, so this call is there for the
    // modulus.
    neohooke_stab(c10, d1, 1, spannung, modul);
    *spannung = *modul * s.achse.dehnung;
    return 1;
  }
  zugstab_materialmatrix(s.material, s.temperatur, modul);
  const double mechanisch = s.mechanische_dehnung();
  // Starts from the elastic modulus that the line before has put into modul.
  plastische_spannung<1>(s.material, s.temperatur, &mechanisch, punkt, modul, spannung);
  return 1;
}

// The share is kept as a whole number of thousandths, as the mark is an int.
constexpr int volle_steifigkeit = 1000;

// Computes the next share without storing it, so that druckstaebe_ruhen can ask too. Under
// pressure 500 becomes 700, 900 and then 1000, under tension 300, 100 and then 0. A strain of at
// most 1e-9 changes nothing.
int druckstab_naechste_steifigkeit(int element, double dehnung) {
  constexpr int schritt = 200;
  const int w = element_markieren(element, 0);
  return std::abs(dehnung) > 1e-9 ? std::clamp(w + (dehnung < 0 ? schritt : -schritt), 0, volle_steifigkeit) : w;
}

// Stores the new share, so a second call in the same iteration would move it twice. A bar not yet
// strained in the first iteration starts at half, from where it can go either way; 700 gives a
// factor of 0.7.
double druckstab_emodul_anpassen(int element, const Stab& s) {
  const double dehnung = s.mechanische_dehnung();
  if (berechnungsart() >= BERECHNUNG_EIGENWERTE) return dehnung > 0 ? 0 : 1;  // modes know no iterations
  const bool in_ruhe = iteration_lesen() == 1 && s.achse.dehnung == 0;
  const int w = in_ruhe ? volle_steifigkeit / 2 : druckstab_naechste_steifigkeit(element, dehnung);
  element_markieren(element, -1);
  element_markieren(element, w);
  return static_cast<double>(w) / volle_steifigkeit;
}

}  // namespace

// A property without values counts as area 1.
double zugstabflaeche(int property) {
  const int* werte = propertywerte_lesen(property);
  return werte && werte[0] > 0 ? i2f(werte + 1) : 1;
}

void zugstab_steifigkeit(int element, double* matrix, double* vektor) {
  // Cleared before the checks, so that an element with an error adds nothing.
  std::fill_n(matrix, 36, 0.);
  std::fill_n(vektor, 6, 0.);
  const Stab s = stab_lesen(element);
  // The rest length is a divisor below.
  if (!(s.achse.ruhelaenge > 0)) return elementfehler(element, "seine beiden Knoten liegen am selben Ort");
  // Has to come before stabspannung, which gets no modulus from zugstab_materialmatrix for other
  // materials.
  if (const int art = elastizitaet_bestimmen(s.material); art != ISOTROP && art != NEO_HOOKE)
    return elementfehler(element, "sein Material hat keine elastischen Werte fuer Staebe");

  double spannung, modul;
  stabspannung(s, plastizitaetsfeld_bestimmen(element).punkt(0), &spannung, &modul);
  const double anteil = s.nur_druck ? druckstab_emodul_anpassen(element, s) : 1;
  const double k = modul * anteil * s.flaeche / s.achse.ruhelaenge, kraft = spannung * anteil * s.flaeche;
  const double quer = aufbau_mit_grossen_wegen() ? kraft / s.achse.laenge : 0;  // the force turns with the axis
  const Vektor& e = s.achse.richtung;
  const double v[] = {e.x, e.y, e.z, -e.x, -e.y, -e.z};
  for (int i = 0; i < 6; ++i) {
    vektor[i] = kraft * v[i];
    // Together with the two lines below: k along the axis, quer across it. For a bar along x with
    // k = 1000 and quer = 10 the first diagonal value is 990 + 10 = 1000, the second 0 + 10 = 10.
    for (int j = 0; j < 6; ++j) matrix[6 * i + j] = (k - quer) * v[i] * v[j];
    matrix[7 * i] += quer;
    matrix[6 * i + (i + 3) % 6] -= quer;
  }
}

// Of two crossed bars one becomes as much softer as the other one stiffer: what they hold stands still before they have settled.
bool druckstaebe_ruhen() {
  const auto nur_druck = [](int p) { return (propertyphysik_lesen(p) & PHYSIK_NUR_DRUCK) != 0; };
  if (!ersten_suchen(property_anzahl(), nur_druck)) return true;
  // A bar at 1000 that is still pressed counts as settled, as the limit holds its share there; so
  // does one at 0 under tension.
  return !ersten_suchen(element_anzahl(), [&](int e) {
    return elementtyp_lesen(e) == E_STAB && nur_druck(elementproperty_lesen(e)) &&
           druckstab_naechste_steifigkeit(e, stab_lesen(e).mechanische_dehnung()) != element_markieren(e, 0);
  });
}

void zugstab_masse(int element, double* matrix) {
  const Stab s = stab_lesen(element);
  double dichte;
  strukturdichte(s.material, s.temperatur, &dichte);
  std::fill_n(matrix, 36, 0.);
  // Half of the mass goes to each node, alike in all three directions. Area and length are those
  // at rest, so strain doesn't change it: density 2, area 3 and length 10 give 30 per node.
  for (int i = 0; i < 6; ++i) matrix[7 * i] = dichte * s.flaeche * s.achse.ruhelaenge / 2;
}

void zugstab_elementergebnisse(int, int, int element, float* werte) {
  const Stab s = stab_lesen(element);
  const float* zustand = plastizitaetsfeld_bestimmen(element).punkt(0).jetzt;
  const double plastisch = zustand ? zustand[1] : 0;
  double spannung, modul;
  const double querschnitt = stabspannung(s, {}, &spannung, &modul);
  // stabspannung got no plastic state here, so the plastic strain comes off now: modulus 200000,
  // strain 0.003 and 0.001 of it plastic give 600 - 200 = 400. The division refers the stress to
  // the deformed area.
  spannung = (spannung - modul * plastisch) / querschnitt;
  if (s.nur_druck && !kleine_bewegung() && s.mechanische_dehnung() > 0) spannung = 0;
  std::fill_n(werte, 6, 0.f);
  if (std::abs(spannung) >= 1e-9) werte[0] = static_cast<float>(spannung);
}

void zugstab_innere_kraefte(int element, double temperatur, const double* verschiebungen, float* kraefte) {
  std::fill_n(kraefte, 12, 0.f);
  const Stab s = stab_lesen(element, temperatur, verschiebungen);
  // The zeros from above remain for a bar without length and for a pressure-only bar under
  // tension.
  if (!(s.achse.ruhelaenge > 0) || (s.nur_druck && !kleine_bewegung() && s.mechanische_dehnung() > 0)) return;
  double spannung = 0, modul = 0;
  stabspannung(s, {}, &spannung, &modul);
  // The stress is per area at rest, so the share that stabspannung returns isn't needed for the
  // force.
  kraefte[0] = kraefte[1] = static_cast<float>(s.flaeche * spannung);
}

// For NEO_HOOKE werte needs room for two values, otherwise for one. Other materials leave it
// untouched, so callers must set it beforehand or check the material.
void zugstab_materialmatrix(int material, double temperatur, double* werte) {
  double zeile[2];
  const int art = elastizitaet_bestimmen(material);
  if (art != ISOTROP && art != NEO_HOOKE) return;
  materialzeile_bestimmen(materialwerte_lesen(material, MATERIAL_ELASTIZITAET), 3, temperatur, zeile);
  std::copy_n(zeile, art == NEO_HOOKE ? 2 : 1, werte);
}

int zugstab_temperaturdehnung(int material, double temperatur, double* dehnung) {
  double achsen[3];
  const int vorhanden = ausdehnung_bestimmen(material, temperatur, achsen);
  *dehnung = achsen[0];
  // Of the three axes a bar uses the first; the result of ausdehnung_bestimmen is passed on.
  return vorhanden;
}

}  // namespace korvex
