/*
 * Lays out, stores and reads back the plastic states of the elements, as floats in one field for
 * the whole run. An element keeps only the offset of its block; the layout is worked out anew from
 * its type, property and materials on each request, so these must not change once the blocks
 * exist. When a time step begins the field is copied: iterations read the copy and write to the
 * field. plastizitaet_vorbereiten therefore has to run before states are asked for.
 */
#include <algorithm>
#include <cstdlib>
#include <vector>

#include "elements/aufbauart.h"
#include "elements/materialwerte.h"
#include "elements/plastizitaet.h"
#include "elements/schale_schnitt.h"
#include "elements/volumen_stabilisierung.h"
#include "model/arbeitsfelder.h"
#include "model/einstellungen.h"
#include "model/element.h"
#include "model/fensterwarnungen.h"
#include "model/material.h"
#include "model/protokoll.h"
#include "model/topologie.h"

namespace korvex {

namespace {

constexpr int schalenbewegungen = schalenstabilisierung / 2;  // at most: a force and a motion of each

// Floats behind the states of the points: none unless the element is reduced, 48 for a true solid,
// 24 for shells and solids treated as shells.
int stabilisierungswerte(int element) {
  const int typ = std::abs(elementtyp_lesen(element));
  if (!ist_reduziert(typ)) return 0;
  return elementgestalt(typ).dimension == 3 && !ist_solid_als_schale(element) ? solidstabilisierung : schalenstabilisierung;
}

// The states that an element needs, without their place; breite 0: it cannot yield.
Plastizitaetsfeld anordnung_bestimmen(int element) {
  const int typ = std::abs(elementtyp_lesen(element)), property = elementproperty_lesen(element);
  const Elementgestalt& gestalt = elementgestalt(typ);
  int verfestigung = plastisch(propertymaterial_lesen(property));
  Plastizitaetsfeld f{nullptr, nullptr, 0, 1, 1, 1};
  if (gestalt.dimension == 2) {
    if (propertytyp_lesen(property) != PROPERTY_SCHALE) return f;  // the other section is always elastic
    f.punkte = ist_reduziert(typ) ? 1 : gestalt.ecken;
    // One stride serves all layers, so the layer with the most points and the material with the
    // widest state set the size for the others too.
    schichten_durchlaufen(property, [&](const Schicht& s) {
      f.schichten = s.nummer + 1;
      f.dickenpunkte = std::max(f.dickenpunkte, s.punkte);
      verfestigung = std::max(verfestigung, plastisch(s.material));
    });
  } else if (gestalt.dimension == 3) {
    const bool flaeche = ist_solid_als_schale(element);  // with states like a shell's
    f.punkte = ist_reduziert(typ) ? 1 : flaeche ? gestalt.ecken / 2 : gestalt.punkte;
    if (flaeche) f.dickenpunkte = 5;
  } else if (typ != E_STAB) {
    return f;
  }
  // With verfestigung 1 a state has 1 + 6 = 7 floats, with 2 it has 13, as back stresses follow
  // from index 7. A bar needs 2 or 3.
  if (verfestigung) f.breite = 1 + verfestigung * (typ == E_STAB ? 1 : 6);
  return f;
}

// Quadrilaterals with four points have enhanced modes. Where a yield curve rises by less than twice the stress, these have next
// to no stiffness against large strains, and the iterations would run away with them: one point and a stabilisation hold.
void viereck_reduzieren(int element) {
  // A reference into the element record: the new type stays for the rest of the run.
  int& typ = elementsatz(element)[1];
  if (typ == E_VIERECK4) typ = E_VIERECK4_REDUZIERT;
  if (typ == E_HEXAEDER8 && ist_solid_als_schale(element)) typ = E_HEXAEDER8_REDUZIERT;
}

void zustaende_anlegen() {
  bool fliessfaehig = false;
  for (int m = 1; m <= material_anzahl(); ++m) fliessfaehig |= plastisch(m) != 0;
  for (int e = 1; fliessfaehig && e <= element_anzahl(); ++e) {
    if (!anordnung_bestimmen(e).breite) continue;
    if (geometrisch_nichtlinear()) viereck_reduzieren(e);
    // Asked again, as the reduction changes the size. A shell with four corners, one layer, five
    // points through it and 7 floats each goes from 140 floats to 35 + 24 = 59.
    const Plastizitaetsfeld f = anordnung_bestimmen(e);
    *element_plastizitaet(e) =
        plastizitaetsblock_anhaengen(f.breite * f.schichten * f.punkte * f.dickenpunkte + stabilisierungswerte(e));
  }
}

// The largest accumulated plastic strain of each material.
std::vector<double> plastische_dehnungen() {
  std::vector<double> dehnung(static_cast<std::size_t>(material_anzahl()) + 1);
  if (plastizitaet_anzahl() == 0) return dehnung;
  for (int e = 1; e <= element_anzahl(); ++e) {
    const Plastizitaetsfeld f = plastizitaetsfeld_bestimmen(e);
    if (!f.erster) continue;  // a beam stays elastic, whatever its material does
    const auto schicht_pruefen = [&](int schicht, int material) {
      // One yielding layer gives states to the whole section, so layers of elastic materials turn
      // up here as well.
      if (!plastisch(material)) return;
      double& groesste = dehnung[material];
      for (int p = 0; p < f.punkte; ++p)
        for (int t = 0; t < f.dickenpunkte; ++t) groesste = std::max<double>(groesste, *f.punkt(p, schicht, t).jetzt);
    };
    const int property = elementproperty_lesen(e);
    if (elementgestalt(std::abs(elementtyp_lesen(e))).dimension == 2)
      schichten_durchlaufen(property, [&](const Schicht& s) { schicht_pruefen(s.nummer, s.material); });
    else
      schicht_pruefen(0, propertymaterial_lesen(property));
  }
  return dehnung;
}

}  // namespace

void plastizitaet_vorbereiten() {
  auto& [zustand, schritt] = laufzustand.plastischer_schrittbeginn;
  const bool neu = plastizitaet_anzahl() == 0;
  if (neu && !topologie_optimierung()) zustaende_anlegen();  // which starts every iteration from the unloaded body
  if (!neu && zeitschritt_lesen() == schritt) return;
  // At a new step number the field still holds the last iteration of the step before, which
  // becomes the new start. Within a step the copy must stay as it is.
  zustand = laufzustand.felder.plastizitaet;
  schritt = zeitschritt_lesen();
}

Plastizitaetsfeld plastizitaetsfeld_bestimmen(int element) {
  const std::vector<float>& vorher = laufzustand.plastischer_schrittbeginn.zustand;
  Plastizitaetsfeld f = anordnung_bestimmen(element);
  // Without states the layout is returned with null pointers, so callers test erster, not breite.
  if (!f.breite || vorher.size() < 2 || kleine_bewegung()) return f;
  f.vorher = vorher.data() + *element_plastizitaet(element);
  f.erster = plastizitaetsfeld_lesen() + *element_plastizitaet(element);
  return f;
}

bool plastisch_verformt() {
  if (std::ranges::any_of(plastische_dehnungen(), [](double dehnung) { return dehnung > 0; })) return true;
  // The stabilisation of a solid with one point can have flowed while the point itself is still
  // elastic.
  for (int e = 1; plastizitaet_anzahl() && e <= element_anzahl(); ++e) {
    if (stabilisierungswerte(e) != solidstabilisierung) continue;
    const Plastizitaetsfeld f = plastizitaetsfeld_bestimmen(e);
    if (f.erster && sanduhr_geflossen(f.stabilisierung().jetzt)) return true;
  }
  return false;
}

void ueberdehnung_melden() {
  const std::vector<double> dehnung = plastische_dehnungen();
  for (int m = 1; m <= material_anzahl(); ++m) {
    // Zero strain skips the curve lookup and gives no warning, and neither does an infinite end. A
    // curve ending at 0.2 warns above 0.2002.
    const double groesste = dehnung[m], ende = groesste > 0 ? fliesskurvenende(m) : 0;
    if (groesste > 1.001 * ende)
      berechnung_fehler(
          WARNUNG, std::string(fliesskurve_zu_ende) +
                       formatiert("\n > %s < fliesst bis zur plastischen Dehnung > %s <, seine Fliesskurve endet bei > %s <",
                                  materialname(m), zahltext(static_cast<float>(groesste)), zahltext(static_cast<float>(ende))));
  }
}

void stabilisierungskraft_eintragen(const Plastizitaetsfeld& feld, int n, const double* K, const double* u, double* f) {
  const auto [vorher, jetzt] = feld.stabilisierung();
  for (int i = 0; i < n; ++i) {
    // From a stored force 10 at motion 0.2, K = 20 and u = 0.3 give 10 + 20 * 0.1 = 12. Without
    // states this is plain K u, here 6. Forces fill the first 12 places and motions the next, so n
    // may be 12 at most.
    double kraft = vorher ? vorher[i] : 0;
    for (int j = 0; j < n; ++j) kraft += K[n * i + j] * (u[j] - (vorher ? vorher[schalenbewegungen + j] : 0));
    f[i] -= kraft;
    if (!jetzt) continue;
    jetzt[i] = static_cast<float>(kraft);
    jetzt[schalenbewegungen + i] = static_cast<float>(u[i]);
  }
}

}  // namespace korvex
