/*
 * Recognises load cases in the amplitude curves and tells how strongly a curve acts in a case.
 * Static runs take their cases from time steps and evaluate curves at the end of a step; other
 * runs number the suitable curves in the order of their index. Both ways start from the same
 * three-point curve, which is written and recognised here.
 */
#include "formats/fremdlastfaelle.h"

#include <algorithm>
#include <climits>
#include <cmath>
#include <vector>

#include "model/einstellungen.h"
#include "model/namen.h"
#include "model/randbedingung.h"
#include "model/zeitschritte.h"

namespace korvex {

namespace {

// The fatigue evaluation has others.
bool ist_lastkurve(int i) {
  return randbedingungstyp_lesen(i) == R_AMPLITUDE && randbedingungen_lesen(i)[2] < AMPLITUDE_LEBENSDAUER;
}

bool ist_statisch() { return berechnungsart() == BERECHNUNG_STATISCH; }

// What lies behind the end of the run.
bool wirkt_nie(int amplitude) {
  // With a static duration of 2, the curve of case 3 never acts. Other runs count as lasting at
  // least 1, so a shorter one doesn't lose its first case. Curves without a place of their own
  // give 0 and are never dropped.
  const float ende = ist_statisch() ? berechnungsdauer() : std::max(berechnungsdauer(), 1.f);
  return static_cast<float>(lastfall_der_amplitude(amplitude)) > ende;
}

template <class Gilt>
std::vector<int> kurven(Gilt gilt) {
  std::vector<int> alle;
  for (int i = 1; i <= randbedingungen_anzahl(); ++i)
    if (ist_lastkurve(i) && gilt(i)) alle.push_back(i);
  return alle;
}

// Those that are load cases by themselves, where steps are none. A wave over time is not.
std::vector<int> fallkurven() {
  return kurven(
      [](int i) { return ist_funktion(i) && (parameter_lesen(P_LASTFAELLE) || lastfall_der_amplitude(i)) && !wirkt_nie(i); });
}

// The load cases of a static run: its steps with LOADCASES, else the times 1, 2, ... where curves are made for these. Without
// such curves there is its end.
Zeitschritte fallschritte() {
  if (lastfaelle_getrennt()) return {};
  const float dauer = berechnungsdauer();
  // Without case curves a single step spans the whole run, so its end is the one time that counts.
  return {.weite = fallkurven().empty() ? dauer : 1, .dauer = dauer};
}

}  // namespace

int lastfallamplitude_schreiben(int k, std::string name) {
  std::ranges::replace_if(name, ist_leerzeichen, '_');
  name = freier_name(name, [](const std::string& n) { return funktionsnummer_bestimmen(n) != 0; });
  // For k = 2 these are the points (1, 0), (2, 1) and (3, 0). lastfall_der_amplitude looks for
  // exactly this shape, so the two must change together.
  const float zeit = static_cast<float>(k), werte[] = {zeit - 1, 0, zeit, 1, zeit + 1, 0};
  return amplitude_schreiben(AMPLITUDE_TABELLE, werte, name);
}

void lastfaelle_einstellen(int anzahl) {
  // A single case leaves the settings of the run as they are.
  if (anzahl < 2) return;
  lastfall_schreiben(1);
  gleitparameter_schreiben(P_DAUER, static_cast<float>(anzahl));
  gleitparameter_schreiben(P_SCHRITTWEITE, 1);
}

bool schritte_sind_lastfaelle() { return ist_statisch() && lastfaelle_getrennt(); }

int lastfallanzahl() {
  const int kurvenfaelle = static_cast<int>(fallkurven().size());
  if (!ist_statisch()) return kurvenfaelle;
  // Steps that are load cases count as soon as there is a load curve at all; without LOADCASES it
  // takes curves made for cases.
  const bool verschieden = lastfaelle_getrennt() ? ersten_suchen(randbedingungen_anzahl(), ist_lastkurve) > 0 : kurvenfaelle > 0;
  return verschieden ? static_cast<int>(std::clamp(fallschritte().anzahl, 1LL, static_cast<long long>(INT_MAX))) : 0;
}

std::string lastfallname(int k) {
  // Outside static runs k must lie between 1 and lastfallanzahl(), as it goes straight into the
  // list.
  const std::vector<int> wirkende =
      ist_statisch() ? kurven([k](int i) { return lastanteil(i, k) != 0; }) : std::vector{fallkurven()[k - 1]};
  return wirkende.size() == 1 ? std::string(amplitudenname(wirkende[0])) : "Lastfall" + std::to_string(k);
}

float lastanteil(int amplitude, int k) {
  if (amplitude == 0) return 1;
  if (ist_statisch()) return amplitudenwert_bestimmen(fallschritte().ende(k), amplitude);
  const std::vector<int> faelle = fallkurven();
  const auto fall = std::ranges::find(faelle, amplitude);
  // A curve that is no case acts fully in all cases unless it lies behind the end. With the cases
  // {3, 5}, curve 5 gives 0 for k = 1 and 1 for k = 2.
  return fall == faelle.end() ? !wirkt_nie(amplitude) : fall - faelle.begin() == k - 1;
}

std::vector<float> lageranteile() {
  // Entry 0 stands for loads without a curve and stays 1.
  std::vector<float> anteile(static_cast<std::size_t>(randbedingungen_anzahl()) + 1, 1.f);
  const int faelle = lastfallanzahl();
  for (const int i : kurven([](int) { return true; })) {
    const float anteil = lastanteil(i, 1);
    // Case 1 is the measure: one case that deviates from it leaves the 1. Without cases nothing
    // deviates, and the value for k = 1 is taken.
    if (!ersten_suchen(faelle, [=](int k) { return lastanteil(i, k) != anteil; })) anteile[i] = anteil;
  }
  return anteile;
}

int lastfall_der_amplitude(int amplitude) {
  const int* r = randbedingungen_lesen(amplitude);
  if (r[2] != AMPLITUDE_TABELLE || r[3] != 6) return 0;
  float werte[6];
  std::transform(r + 4, r + 10, werte, integer2float);
  // The middle time proposes k, and the other values must then match exactly: 1, 0, 2, 1, 3, 0
  // gives 2. A peak at 1.5 or 0 is an ordinary curve.
  const float k = werte[2], erwartet[] = {k - 1, 0, k, 1, k + 1, 0};
  return k >= 1 && k == std::floor(k) && std::equal(werte, werte + 6, erwartet) ? static_cast<int>(k) : 0;
}

}  // namespace korvex
