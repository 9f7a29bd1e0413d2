#include "analysis/eigenwerte.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "analysis/aufbau.h"
#include "analysis/modalprotokoll.h"
#include "couplings/abhaengige.h"
#include "model/fensterwarnungen.h"
#include "model/protokoll.h"
#include "platform/faeden.h"
#include "solver/gesamtmatrix.h"
#include "solver/lanczos.h"
#include "solver/ldlt.h"

namespace korvex {

namespace {

constexpr int eigenwerte_maximal = 1000;

// As part of trace(K) / trace(M), about the highest eigenvalue of the mesh. A body that nothing holds has a singular K: the
// spectrum is seen from a little below 0, unless the deck wants it seen from further away.
constexpr double abstand_von_null = 1e-8, wie_null = 1e-10;
constexpr double starrer_eigenwert = 1e-12;  // of the first rigid motion, twice that of the second ...

int freie_freiheitsgrade_zaehlen() {
  int frei = 0;
  for (int k = 1; k <= grafzeiger_lesen()[0]; ++k)
    for (int i = 0; i < knotenfreiheitsgradanzahl(k); ++i) frei += !(*knotenfixierung(k) >> i & 1);
  return frei;
}

template <class F>
void freie_diagonale_besuchen(const double* matrix, F f) {
  for (int k = 1; k <= grafzeiger_lesen()[0]; ++k) {
    const double* block = matrix + grafdiagonaladresse(k);
    for (int i = 0; i < knotenfreiheitsgradanzahl(k); ++i)
      if (!(*knotenfixierung(k) >> i & 1)) f(ersterknotenfreiheitsgrad(k) + i, block[i * (i + 3) / 2]);
  }
}

double spur(const double* matrix) {
  double summe = 0;
  freie_diagonale_besuchen(matrix, [&](int, double wert) { summe += wert; });
  return summe;
}

// K := K - shift M
void spektrum_verschieben(double shift) {
  parallel_schleife(1, grafadresse_lesen()[0], 1 << 20, [&](long long von, long long bis) {
    for (long long i = von; i <= bis; ++i) Amat_lesen()[i] -= shift * Mmat_lesen()[i];
  });
}

// Y := M X, with 0 where a degree of freedom is fixed or depends on others.
void masse_mal(const Gesamtmatrix& masse, int spalten, const double* x, double* y) {
  const long long n = gesamtfreiheitsgrade_lesen();
  std::fill_n(y + 1, n * spalten, 0.);
  matrix_mal_vektoren(masse.matrix, spalten, x, y);
  for (int i = 0; i < spalten; ++i, y += n)
    for (long long g = 1; g <= n; ++g)
      if (masse.fest[g]) y[g] = 0;
}

Eigenpaare eigenpaare_bestimmen(const Gesamtmatrix& masse, double shift, int anzahl) {
  spektrum_verschieben(shift);
  ldlt_zerlegung(Amat_lesen());
  // A direction without both has no frequency, and the modes would be rounding.
  if (const Schwachstelle s = schwachstelle_suchen(Amat_lesen()); s.knoten)
    berechnung_fehler(FEHLER, formatiert(" Das Bauteil ist nicht ausreichend gelagert: Knoten %i, Freiheitsgrad %i\n"
                                         " hat weder Steifigkeit noch nennenswerte Masse",
                                         knotennummer_lesen(s.knoten), s.freiheitsgrad));
  ldlt_nichts_bereithalten();
  const Eigenpaare paare = lanczosverfahren(
      {gesamtfreiheitsgrade_lesen(), ldlt_einsetzen, [&](int n, const double* x, double* y) { masse_mal(masse, n, x, y); }},
      anzahl);
  spektrum_verschieben(-shift);
  return paare;
}

// Of K - shift M: one for each eigenvalue below the shift.
int negative_pivots_zaehlen(const Gesamtmatrix& masse) {
  int anzahl = 0;
  for (long long g = 1; g <= gesamtfreiheitsgrade_lesen(); ++g) anzahl += !masse.fest[g] && Dmat_lesen()[g - 1] < 0;
  return anzahl;
}

// The modes found are those next to the shift: what is missing below it is slower than all of them, and does most of the motion.
void fehlende_formen_melden(const Gesamtmatrix& masse, const Eigenpaare& paare) {
  if (berechnungsart() == BERECHNUNG_EIGENWERTE) return;  // who wants to see the modes about a frequency sees them
  const auto gefunden = std::ranges::count_if(paare.theta, [](double theta) { return theta < 0; });
  const int fehlend = negative_pivots_zaehlen(masse) - static_cast<int>(gefunden);
  if (fehlend > 0)
    berechnung_fehler(WARNUNG, std::string(langsame_eigenformen_fehlen) +
                                   formatiert("\n ihre Anzahl ist > %i <. Ohne Shiftparameter oder mit mehr Eigenwerten\n"
                                              " gehen sie in das Ergebnis ein",
                                              fehlend));
}

// The last frequency of a random response as an eigenvalue, 0 for all others. Far above the highest one K would drown in M.
double bereichsende_bestimmen(double skala) {
  constexpr double ueber_allen = 1e3;
  const double omega = 2 * std::numbers::pi * static_cast<double>(random_response_endfrequenz());
  return berechnungsart() == BERECHNUNG_RANDOM_RESPONSE ? std::min(omega * omega, ueber_allen * skala) : 0;
}

// Up to there each mode has a peak, or does more than at rest. Leaves a factor that nobody needs.
int formen_zaehlen(const Gesamtmatrix& masse, double bereichsende) {
  if (bereichsende == 0) return 0;
  spektrum_verschieben(bereichsende);
  ldlt_zerlegung(Amat_lesen());
  spektrum_verschieben(-bereichsende);
  return negative_pivots_zaehlen(masse);
}

// With a shift they come by their distance from it.
void nach_frequenz_ordnen(Eigenpaare& paare, double shift) {
  const auto n = gesamtfreiheitsgrade_lesen();
  const auto eigenwert = [=](double theta) { return shift + 1 / theta; };
  for (auto a = paare.theta.begin(); a != paare.theta.end(); ++a) {
    const auto b = std::ranges::min_element(a, paare.theta.end(), {}, eigenwert);
    if (a == b) continue;
    const auto form = [&](auto i) { return paare.vektoren.begin() + 1 + (i - paare.theta.begin()) * n; };
    std::iter_swap(a, b), std::swap_ranges(form(a), form(a) + n, form(b));
  }
}

void auf_eins_bringen(double* v) {
  double groesste = 0;
  for (int k = 1; k <= grafzeiger_lesen()[0]; ++k)
    for (int i = 0; i < std::min(3, knotenfreiheitsgradanzahl(k)); ++i)
      if (const double x = v[ersterknotenfreiheitsgrad(k) + i]; std::abs(x) > std::abs(groesste)) groesste = x;
  if (groesste != 0)
    for (long long g = 1; g <= gesamtfreiheitsgrade_lesen(); ++g) v[g] /= groesste;
}

// Forces of inertia s = M v of the shape, added up as forces and moments about the origin.
std::array<double, 6> traegheit_zusammenfassen(const double* s) {
  std::array<double, 6> t{};
  bool drehbar = false;
  for (int k = 1; k <= grafzeiger_lesen()[0]; ++k) {
    const int anzahl = knotenfreiheitsgradanzahl(k);
    if (!strukturknoten(k) || anzahl < 3) continue;
    const float* ort = knotenkoordinaten(k);
    const double x = ort[0], y = ort[1], z = ort[2], *f = s + ersterknotenfreiheitsgrad(k);
    for (std::size_t i = 0; i < 3; ++i) t[i] += f[i];
    t[3] += y * f[2] - z * f[1], t[4] += z * f[0] - x * f[2], t[5] += x * f[1] - y * f[0];
    if (anzahl < 6) continue;
    for (std::size_t i = 3; i < 6; ++i) t[i] += f[i];
    drehbar = true;
  }
  if (!drehbar) std::fill(t.begin() + 3, t.end(), 0.);  // solids alone are not asked for rotations
  return t;
}

void massen_bestimmen(const Gesamtmatrix& masse, const double* v, Eigenform& form) {
  const long long n = gesamtfreiheitsgrade_lesen();
  std::vector<double> s(static_cast<std::size_t>(n) + 1);
  masse_mal(masse, 1, v, s.data());
  form.masse = 0;
  for (long long g = 1; g <= n; ++g) form.masse += s[g] * v[g];
  if (form.masse == 0) return;
  const std::array<double, 6> t = traegheit_zusammenfassen(s.data());
  for (std::size_t i = 0; i < t.size(); ++i) {
    form.partizipation[i] = t[i] / form.masse;
    form.effektive_masse[i] = t[i] * form.partizipation[i];
  }
}

// What a motion strains, as part of the work of all forces that cancel each other out in it.
double dehnungsanteil(const double* v, const Eigenform& form) {
  double arbeit = 0;
  freie_diagonale_besuchen(Amat_lesen(), [&](int g, double steifigkeit) { arbeit += steifigkeit * v[g] * v[g]; });
  return arbeit > 0 ? std::abs(form.eigenwert) * form.masse / arbeit : 0;
}

bool ohne_lager() {
  const std::vector<int> abhaengige = abhaengige_freiheitsgrade();
  return !ersten_suchen(knoten_anzahl(), [&](int k) { return (*knotenfixierung(k) & ~abhaengige[k]) != 0; });
}

// A rigid motion strains no more than rounding does. Where surfaces are tied together that is a little more, since their nodes
// lie a float's last digit beside each other: a body without supports has its six ways to move all the same.
void starre_kennzeichnen(Eigenformen& formen) {
  constexpr double gerundet = 1e-15, gerundet_verbunden = 1e-12;
  const int frei = ohne_lager() ? 6 : 0;
  int starre = 0;
  for (int m = 0; m < static_cast<int>(formen.werte.size()); ++m) {
    Eigenform& form = formen.werte[m];
    if (dehnungsanteil(formen.form(m), form) <= (m < frei ? gerundet_verbunden : gerundet))
      form.eigenwert = ++starre * starrer_eigenwert;
  }
}

void fehlende_gipfel_melden(const Eigenformen& formen, double bereichsende, int vorhanden) {
  const auto berechnet = std::ranges::count_if(formen.werte, [=](const Eigenform& f) { return f.eigenwert <= bereichsende; });
  if (vorhanden > berechnet)
    berechnung_fehler(WARNUNG, std::string(formen_im_bereich_fehlen) +
                                   formatiert("\n bis zu seinem Ende hat das Bauteil > %i <, berechnet sind > %i <", vorhanden,
                                              static_cast<int>(berechnet)));
}

Eigenformen formen_berechnen() {
  const Zeitmessung zeit(ZEIT_LOESUNG);
  debug("  Beginn Eigenwerte und Eigenvektoren berechnen");
  const int moeglich = std::min(freie_freiheitsgrade_zaehlen(), eigenwerte_maximal), verlangt = eigenwertanzahl();
  const double skala = spur(Mmat_lesen()) > 0 ? spur(Amat_lesen()) / spur(Mmat_lesen()) : 0;
  const double verlangter_shift = static_cast<double>(shiftwert_lesen());
  const double shift = std::abs(verlangter_shift) > wie_null * skala ? verlangter_shift : -abstand_von_null * skala;
  const Gesamtmatrix masse = gesamtmatrix_beschreiben(Mmat_lesen());
  const double bereichsende = bereichsende_bestimmen(skala);
  const int im_bereich = formen_zaehlen(masse, bereichsende);
  Eigenpaare paare = eigenpaare_bestimmen(masse, shift, std::min(verlangt, moeglich));
  if (fehler_anzahl()) return {};
  const int anzahl = static_cast<int>(paare.theta.size());
  eigenwertanzahl_schreiben(anzahl);
  if (anzahl < verlangt)
    berechnung_fehler(WARNUNG, formatiert(" Verlangt sind %i Eigenwerte, das Modell hat nur %i", verlangt, anzahl));
  fehlende_formen_melden(masse, paare);
  if (!paare.genau) berechnung_fehler(WARNUNG, std::string(eigenwerte_ungenau));

  nach_frequenz_ordnen(paare, shift);
  Eigenformen formen{std::vector<Eigenform>(static_cast<std::size_t>(anzahl)), std::move(paare.vektoren)};
  double* v = formen.verschiebungen.data();
  for (int m = 0; m < anzahl; ++m, v += gesamtfreiheitsgrade_lesen()) {
    Eigenform& form = formen.werte[m];
    form.eigenwert = shift + 1 / paare.theta[m];
    abhaengige_werte_bestimmen(v);
    auf_eins_bringen(v);
    massen_bestimmen(masse, v, form);
  }
  starre_kennzeichnen(formen);
  fehlende_gipfel_melden(formen, bereichsende, im_bereich);
  debug(formatiert("    - Berechnungsdauer: %.2f sec -", zeit.sekunden()));
  debug("  Ende Eigenwerte und Eigenvektoren berechnen");
  return formen;
}

}  // namespace

double eigenfrequenz(const Eigenform& form) {
  constexpr double starr = eigenwerte_maximal * starrer_eigenwert;
  return form.eigenwert > starr ? std::sqrt(form.eigenwert) / (2 * std::numbers::pi) : 0;
}

Eigenformen eigenwerte_und_eigenvektoren_bestimmen() {
  debug("Beginn Modalraumberechnung");
  modalabschnitt_protokollieren("Start der Berechnung der Eigenwerte und Eigenvektoren");
  modalsystem_aufbauen();
  if (fehler_anzahl()) return {};
  const Eigenformen formen = formen_berechnen();
  if (!fehler_anzahl()) eigenwerte_protokollieren(formen);
  debug("Ende Modalraumberechnung");
  return formen;
}

}  // namespace korvex
