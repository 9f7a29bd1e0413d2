/*
 * Copies the node values into laufzustand when a new time step begins, and derives the rubber's
 * material matrix from the displacements in that copy. The final check exchanges the copy with the
 * present values for a while to compare the forces, so no assembly may run beside it.
 */
#include "elements/volumen_gummi.h"

#include <cmath>
#include <cstdlib>
#include <utility>
#include <vector>

#include "elements/materialwerte.h"
#include "elements/volumen.h"
#include "elements/volumen_material.h"
#include "model/arbeitsfelder.h"
#include "model/einstellungen.h"
#include "model/element.h"
#include "model/fensterwarnungen.h"
#include "model/material.h"
#include "model/property.h"
#include "model/protokoll.h"
#include "model/text.h"
#include "model/topologie.h"

namespace korvex {

namespace {

std::vector<float> knotenwerte_kopieren() {
  const auto& [werte, anzahl] = laufzustand.felder.berechnungsgroessen;
  // One more than anzahl, so that the entry with that index is copied too.
  return {werte, werte + anzahl + 1};
}

bool ist_reduzierter_gummi(int element) {
  return std::abs(elementtyp_lesen(element)) == E_HEXAEDER8_REDUZIERT && !ist_solid_als_schale(element) &&
         hyperelastisch(propertymaterial_lesen(elementproperty_lesen(element)));
}

}  // namespace

void gummi_vorbereiten() {
  auto& [knotenwerte, schritt] = laufzustand.gummi_schrittbeginn;
  // Later iterations of a step keep the copy. Without rubber none is made, and the check below
  // returns at once.
  if (schritt == zeitschritt_lesen() || !ersten_suchen(material_anzahl(), hyperelastisch)) return;
  knotenwerte = knotenwerte_kopieren();
  schritt = zeitschritt_lesen();
}

void gummimatrix_bestimmen(const Volumenelement& e, const double (*dn)[3], double* materialmatrix) {
  Volumenelement damals = e;
  double F[9], spannung[6];
  // With no copy yet, damals keeps the present displacements of e.
  for (int k = 0; k < 8 && !laufzustand.gummi_schrittbeginn.knotenwerte.empty(); ++k) {
    // The copy is laid out like the field, so a node's offset there holds here too.
    const auto stelle = knotenberechnungsgroessen(e.knoten[k + 1]) - laufzustand.felder.berechnungsgroessen.werte;
    for (int d = 0; d < 3; ++d) damals.u[k][d] = laufzustand.gummi_schrittbeginn.knotenwerte[stelle + d];
  }
  verschiebungsgradient(damals, dn, F);
  for (int i = 0; i < 3; ++i) F[4 * i] += 1;
  // Only the displacements are those of the step's beginning; the temperature is the present one.
  const double temperatur = punkttemperatur(e, solid_punkttabelle(8, 1), 0);
  neohooke_spannung(e.material, e.koordinatensystem, temperatur, F, spannung, materialmatrix);
}

void gummischritt_melden() {
  constexpr double merklich = 0.03;
  std::vector<float>& schrittbeginn = laufzustand.gummi_schrittbeginn.knotenwerte;
  if (schrittbeginn.empty()) return;
  std::vector<float> jetzt = knotenwerte_kopieren();
  double K[24 * 24], f[24], arbeit[2] = {};
  for (int e = 1; e <= element_anzahl(); ++e)
    for (int i = 0; i < 2 && ist_reduzierter_gummi(e); ++i) {
      solid_steifigkeit(e, K, f);
      for (int k = 0; k < 8; ++k)
        for (int d = 0; d < 3; ++d)
          arbeit[i] += f[3 * k + d] * static_cast<double>(knotenverschiebungen(elementknoten_lesen(e)[k + 1])[d]);
      // Round 0 uses the values of the step's beginning, round 1 the present ones. The second
      // exchange restores the copy for the next element.
      std::swap(jetzt, schrittbeginn);
    }
  // Work of 95 against 100 gives 0.05 and a warning of 5 percent. Without such elements 0 / 0 is
  // no number, the comparison fails and no warning appears.
  const double fehler = std::abs(1 - arbeit[0] / arbeit[1]);
  if (fehler > merklich)
    berechnung_fehler(WARNUNG, std::string(gummi_ungenau) +
                                   formatiert("\n um bis zu > %.0f < Prozent. Kuerzere Zeitschritte sind genauer", 100 * fehler));
}

}  // namespace korvex
