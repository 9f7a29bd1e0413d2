/*
 * Section forces of a truss or beam come from one of two sources: the load case shown from the
 * result file, or the values the solver holds. For the file, the shown block is found first, and
 * its case number and time lead to displacements, temperatures and accelerations; what the file
 * lacks is rebuilt from the boundary conditions where that is possible. Both ways fill the same
 * arrays of twelve, six per end, and hand them to the element routines. Where the case tells too
 * little, a reason is returned and the forces stay zero.
 */
#include "results/innere_kraefte.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <limits>
#include <optional>
#include <string>
#include <vector>

#include "contact/durchgang.h"
#include "elements/balken.h"
#include "elements/materialwerte.h"
#include "elements/stab.h"
#include "formats/bof_datei.h"
#include "formats/ergebnisgroessen.h"
#include "formats/ergebnisverzeichnis.h"
#include "model/anforderung.h"
#include "model/arbeitsfelder.h"
#include "model/einstellungen.h"
#include "model/element.h"
#include "model/knoten.h"
#include "model/material.h"
#include "model/property.h"
#include "model/randbedingungsziele.h"
#include "model/topologie.h"
#include "results/ergebnisanzeige.h"

namespace korvex {

namespace {

// Reasons leave as string_view, so each must be a literal or constant that outlives the call.
constexpr std::string_view ohne_verschiebungen = "es sind keine Knotenverschiebungen vorhanden";

int gezeigten_satz_bestimmen() {
  return ersten_suchen(ergebnis_anzahl() - 1, [](int i) { return ergebnis_markieren(i, 0) & GEZEIGT; });  // then the path
}
// Null when no block is shown. Of its entries, [2] is the quantity, [3] ties together the blocks
// of one case, and [5] holds the time as the bits of a float.
const int* gezeigten_block_bestimmen() {
  const int i = gezeigten_satz_bestimmen();
  return i ? ergebnis_lesen(i) : nullptr;
}

// Start positions in the file, not indices. One quantity may have several blocks in a case;
// without a shown block the list is empty.
std::vector<long long> bloecke_des_falls(int schluessel) {
  std::vector<long long> bloecke;
  const int* gezeigter = gezeigten_block_bestimmen();
  for (int i = 1; i < ergebnis_anzahl() && gezeigter; ++i)
    if (ergebnis_lesen(i)[2] == schluessel && ergebnis_lesen(i)[3] == gezeigter[3]) bloecke.push_back(ergebnisanfang(i));
  return bloecke;
}

// Six values per node from a block of the shown case; false unless it has both nodes.
bool fallwerte_lesen(int schluessel, const int* knoten, double* ziel) {
  // The two ends may stand in different blocks, so each is ticked off by itself and the first
  // block that has it wins. When only one is found, its half of ziel is filled although the result
  // is false.
  bool gefunden[2] = {};
  for (const long long block : bloecke_des_falls(schluessel))
    for (int k = 0; k < 2; ++k) {
      float werte[6] = {};
      if (gefunden[k] || !knotenergebnisse_lesen(knotennummer_lesen(knoten[k + 1]), block, ergebnispfad(), werte)) continue;
      std::copy_n(werte, 6, ziel + 6 * k);
      gefunden[k] = true;
    }
  return gefunden[0] && gefunden[1];
}

// The stress of a bar is the same at each of its points.
std::optional<float> stabspannung_lesen(int stab) {
  for (const long long block : bloecke_des_falls(EB_ELEMENTSPANNUNG)) {
    Bofleser leser;
    if (!bof_block_oeffnen(leser, ergebnispfad(), block)) continue;
    // The first row of the element is enough. Its first value after the leading words is taken,
    // and without a row the caller falls back on displacements.
    while (const int* zeile = bof_zeile_lesen(leser))
      if (zeile[0] == elementnummer_lesen(stab)) return integer2float(zeile[BOF_ELEMENT]);
  }
  return std::nullopt;
}

// Elements whose type is not positive don't count here.
bool leitet_waerme(int knoten) {
  return ersten_suchen(element_anzahl(), [knoten](int e) {
    return elementtyp_lesen(e) > 0 && propertyphysik_lesen(elementproperty_lesen(e)) & PHYSIK_TEMPERATUR &&
           std::ranges::count(zaehlinhalt(elementknoten_lesen(e)), knoten);
  });
}

// Of the middle: as the case has it, else as the last condition that names a node tells. Nothing where only the run knew it.
std::optional<double> falltemperatur_bestimmen(const int* knoten) {
  const int* gezeigter = gezeigten_block_bestimmen();
  double T[12] = {};
  if (!temperatur_definiert() || !gezeigter) return 0;
  if (fallwerte_lesen(EB_TEMPERATUR, knoten, T)) return (T[0] + T[6]) / 2;
  const float zeit = integer2float(gezeigter[5]);
  const std::vector<int> folge = bedingungsfolge(zeit);
  for (int k = 0; k < 2; ++k) {
    std::optional<double> vorgegeben;
    // Later conditions overwrite earlier ones, so the order of folge decides.
    for (const int i : folge) {
      const int* b = randbedingungen_lesen(i);
      if (b[RW_TYP] == R_TEMPERATUR && std::ranges::count(zielknoten(b), knoten[k + 1]))
        vorgegeben = integer2float(b[RW_WERT]) * amplitudenwert_bestimmen(zeit, b[RW_AMPLITUDE]);
    }
    // A node that conducts heat without a prescribed value had its temperature computed, so
    // guessing 0 would be wrong. A node that doesn't conduct counts as 0: ends with 40 and nothing
    // give 20.
    if (!vorgegeben && leitet_waerme(knoten[k + 1])) return std::nullopt;
    T[k] = vorgegeben.value_or(0);
  }
  return (T[0] + T[1]) / 2;
}

// As balkenbeschleunigung_lesen, from the conditions at the time of the shown case. False when only the run knew it.
bool fallbeschleunigung_bestimmen(int element, const int* knoten, double* beschleunigung) {
  // The accelerations stay as the caller set them, which is zero.
  if (berechnungsart() == BERECHNUNG_EIGENWERTE || berechnungsart() == BERECHNUNG_RANDOM_RESPONSE) return true;
  double bewegung[12] = {};
  const bool bekannt = fallwerte_lesen(EB_BESCHLEUNIGUNG, knoten, bewegung);
  const int* gezeigter = gezeigten_block_bestimmen();
  // Inertia acts against the motion, gravity along its own direction. A beam in free fall has
  // -9.81 from both, so 9.81 - 9.81 leaves no load.
  for (int i = 0; i < 12; ++i) beschleunigung[i] = -bewegung[i];
  for (int i = 1; i <= randbedingungen_anzahl() && gezeigter; ++i) {
    const int* b = randbedingungen_lesen(i);
    if (b[RW_TYP] != R_SCHWERKRAFT || !std::ranges::count(zielelemente(b), element)) continue;
    const float faktor = amplitudenwert_bestimmen(integer2float(gezeigter[5]), b[RW_AMPLITUDE]);
    // Only the three translations of each end get gravity: k = 7 is y of the second end and takes
    // the second component.
    for (int k = 0; k < 12; ++k)
      if (k % 6 < 3) beschleunigung[k] += static_cast<double>(faktor * integer2float(b[RW_WERT + k % 6]));
  }
  // Missing accelerations are an obstacle only in a stationary run with inertia relief; elsewhere
  // they count as zero.
  return bekannt || !(stationaer() && inertiarelief_lesen() != 0);
}

// A run that has divided beams has some behind those of the model.
bool hat_weitere_knoten() {
  // Compares the last row of the displacements with the highest node number of the model, which
  // relies on ascending rows. If that row can't be read, the answer is yes, so that a beam that
  // may be divided gets no forces.
  const std::vector<long long> bloecke = bloecke_des_falls(EB_VERSCHIEBUNG);
  Bofleser leser;
  const bool offen = !bloecke.empty() && bof_block_oeffnen(leser, ergebnispfad(), bloecke[0]);
  const int* letzte = offen && bof_zeile_aufsuchen(leser, leser.zeilen - 1) ? bof_zeile_lesen(leser) : nullptr;
  return !letzte || letzte[0] != maximale_knotennummer_bestimmen();
}

// What the elements need to know of the shown case. Returns why it doesn't tell them enough, or nothing.
std::string_view fall_lesen(int element, double* verschiebungen, double* beschleunigung, double* temperatur) {
  const int* knoten = elementknoten_lesen(element);
  const bool balken = std::abs(elementtyp_lesen(element)) == E_BALKEN;
  const auto unbekannt = [](double u) { return std::isnan(u); };  // other programs have no rotations in some formats
  // A truss passes without rotations, since only a beam is tested for them.
  if (!fallwerte_lesen(EB_VERSCHIEBUNG, knoten, verschiebungen) ||
      (balken && std::any_of(verschiebungen, verschiebungen + 12, unbekannt)))
    return ohne_verschiebungen;
  if (balken && hat_weitere_knoten() && kann_geteilt_werden(element))
    return "die Berechnung hat den Balken geteilt, wo er durch eine Flaeche geht: mit einem Knoten dort haben beide Teile ihre "
           "Kraefte";
  const std::optional<double> T = falltemperatur_bestimmen(knoten);
  if (!T) return "die Temperaturen wurden berechnet: dann muessen die Ergebnisse sie auch haben (*NODE FILE, NT)";
  *temperatur = *T;
  if (balken && !fallbeschleunigung_bestimmen(element, knoten, beschleunigung))
    return "bei Inertia Relief muessen die Ergebnisse auch Beschleunigungen haben (*NODE FILE, A)";
  // A truss gets here only if the case has no stress for it. Once it can yield, its elongation no
  // longer determines the force.
  if (!balken && materialwerte_lesen(propertymaterial_lesen(elementproperty_lesen(element)), MATERIAL_PLASTIZITAET))
    return "der Zugstab kann fliessen: dann muessen die Ergebnisse auch Spannungen haben (*EL FILE, S)";
  return "";
}

}  // namespace

std::string_view innere_kraefte_bestimmen(int modus, int element, float* kraefte, float* rundungsfehler) {
  // Cleared before the first return, so every way out without an answer leaves zeros.
  std::fill_n(kraefte, 12, 0.f);
  if (rundungsfehler) std::fill_n(rundungsfehler, 2, 0.f);
  const int typ = std::abs(elementtyp_lesen(element)), *knoten = elementknoten_lesen(element);
  if (typ != E_STAB && typ != E_BALKEN) return "";
  double verschiebungen[12] = {}, beschleunigung[12] = {}, temperatur = 0;
  if (modus == 1) {
    const int gezeigter = gezeigten_satz_bestimmen();
    if (gezeigter && ergebnisschritt(gezeigter) == SCHRITT_SPEKTRUM) return ohne_verschiebungen;  // amplitudes have no sign
    if (const std::optional<float> spannung = typ == E_STAB ? stabspannung_lesen(element) : std::nullopt) {
      // The axial force is the same at both ends: a stress of 200 on an area of 10 gives 2000 in
      // each.
      kraefte[0] = kraefte[1] = *spannung * static_cast<float>(zugstabflaeche(elementproperty_lesen(element)));
      return "";
    }
    if (const std::string_view grund = fall_lesen(element, verschiebungen, beschleunigung, &temperatur); !grund.empty())
      return grund;
    // Half an epsilon is the largest relative error from rounding a value to float, here about
    // 6e-8.
    if (rundungsfehler && typ == E_BALKEN)
      balken_rundungsfehler(element, temperatur, verschiebungen, std::numeric_limits<float>::epsilon() / 2, rundungsfehler);
  } else {
    if (typ == E_BALKEN) balkenbeschleunigung_lesen(element, beschleunigung);
    temperatur = stuetzstellentemperatur(1, knoten, 0.5, 0, 0);
    // The second end starts at 6 for a truss too, although it fills only three values per end.
    for (int k = 0; k < 2; ++k)
      std::copy_n(knotenberechnungsgroessen(knoten[k + 1]), typ == E_STAB ? 3 : 6, verschiebungen + 6 * k);
  }
  if (typ == E_STAB)
    zugstab_innere_kraefte(element, temperatur, verschiebungen, kraefte);
  else
    balken_innere_kraefte(element, temperatur, verschiebungen, beschleunigung, kraefte);
  return "";
}

}  // namespace korvex
