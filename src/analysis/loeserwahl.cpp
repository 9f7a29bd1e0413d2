#include "analysis/loeserwahl.h"

#include <algorithm>
#include <cmath>

#include "analysis/inertia_relief.h"
#include "contactforces/kontakt.h"
#include "couplings/koerperhalt.h"
#include "elements/materialwerte.h"
#include "model/einstellungen.h"
#include "model/kopplungssatz.h"
#include "model/laufzustand.h"
#include "model/material.h"
#include "model/property.h"
#include "model/protokoll.h"
#include "model/randbedingung.h"
#include "solver/gradientenverfahren.h"

namespace korvex {

namespace {

// What solves with the factor of the matrix itself, over and over. Flow has only an incomplete one.
bool faktor_noetig(int physik) {
  // Over time a free body needs it where loads turn with the body.
  const bool frei_drehend = !stationaer() && geometrisch_nichtlinear() && !(physik & PHYSIK_FLUID);
  const struct {
    bool verlangt;
    const char* was;
  } verfahren[] = {{berechnungsart() >= BERECHNUNG_EIGENWERTE, "Eigenwerte"},
                   {kontakt_vorhanden(), "Kontakte, die sich oeffnen koennen,"},
                   {inertia_relief_verlangt() && (stationaer() || frei_drehend), "Berechnungen mit Inertia Relief"}};
  bool noetig = false;
  for (const auto& [verlangt, was] : verfahren) {
    if (!verlangt) continue;
    noetig = true;
    if (physik & PHYSIK_FLUID)
      berechnung_fehler(FEHLER, formatiert(" %s brauchen den direkten Gleichungsloeser,\n Stroemungen den iterativen", was));
    else if (vorkonditionierung() == 1)
      berechnung_fehler(WARNUNG, formatiert(" %s brauchen den direkten Gleichungsloeser: er wird verwendet", was));
  }
  return noetig;
}

// No word of the deck has to do with solvers.
bool loeser_frei() {
  return parameter_lesen(P_GLEICHUNGSLOESER) == 0 && parameter_lesen(P_CG_ITERATIONEN) == 0 && !nach_norm_beenden();
}

// Where the mean of many nodes is held, one of them follows for all. What iterations leave undone there comes back in the
// reaction, times their number.
bool folgt_fuer_viele(int kopplung) {
  constexpr double viele = 10;
  const int* k = kopplungen_lesen(kopplung);
  return k[1] != KOPPLUNG_RBE2 &&
         std::ranges::any_of(kopplungsterme(k), [](const Kopplungsterm& t) { return std::abs(t.anteil()) > viele; });
}

}  // namespace

void loeser_vorbelegen(int physik) {
  const bool faktor = faktor_noetig(physik), direkt = !(physik & PHYSIK_FLUID);
  laufzustand.loeserwahl.frei = loeser_frei() && !faktor && stationaer() && direkt;
  if (faktor || parameter_lesen(P_GLEICHUNGSLOESER) == 0) parameter_schreiben(P_GLEICHUNGSLOESER, direkt || faktor ? 2 : 1);
  const int iterationen = vorkonditionierung() == 2 ? 1 : 2000;  // thin parts need many
  if (parameter_lesen(P_CG_ITERATIONEN) == 0) parameter_schreiben(P_CG_ITERATIONEN, iterationen);
}

bool matrix_aendert_sich() {
  return geometrisch_nichtlinear() || ersten_suchen(material_anzahl(), [](int m) { return !lineares_material(m); }) != 0;
}

int loesungen_je_faktor() {
  constexpr int bis_zur_ruhe = 3;  // heat, the strains that follow it, and nothing new
  if (!laufzustand.loeserwahl.frei || ersten_suchen(kopplungs_anzahl(), folgt_fuer_viele)) return 0;
  const bool struktur = ersten_suchen(knoten_anzahl(), strukturknoten), waerme = ersten_suchen(knoten_anzahl(), temperaturknoten);
  if (struktur && (!ist_ein_koerper() || std::ranges::count(knoten_ohne_halt(), 1) > 0)) return 0;
  if (matrix_aendert_sich()) return 1;
  const int schritte = std::max(1, static_cast<int>(std::lround(berechnungsdauer() / schrittweite())));
  return struktur && waerme ? bis_zur_ruhe * schritte : schritte;
}

}  // namespace korvex
