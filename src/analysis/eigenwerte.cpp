#include "analysis/eigenwerte.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "analysis/aufbau.h"
#include "analysis/modalprotokoll.h"
#include "model/fensterwarnungen.h"
#include "model/protokoll.h"
#include "platform/faeden.h"
#include "solver/gesamtmatrix.h"
#include "solver/kopplungen.h"
#include "solver/lanczos.h"
#include "solver/ldlt.h"

namespace korvex {

namespace {

constexpr int eigenwerte_maximal = 1000;

// As part of trace(K) / trace(M), about the highest eigenvalue of the mesh. A body that nothing holds has a singular K: the
// spectrum is seen from a little below 0, unless the deck wants it seen from further away. What lies closer to 0 than rounding
// reaches is a rigid motion.
constexpr double abstand_von_null = 1e-8, wie_null = 1e-10, starr_bis = 1e-13;
constexpr double starrer_eigenwert = 1e-12;  // of the first rigid motion, twice that of the second ...

int freie_freiheitsgrade_zaehlen() {
  int frei = 0;
  for (int k = 1; k <= grafzeiger_lesen()[0]; ++k)
    for (int i = 0; i < knotenfreiheitsgradanzahl(k); ++i) frei += !(*knotenfixierung(k) >> i & 1);
  return frei;
}

double spur(const double* matrix) {
  double summe = 0;
  for (int k = 1; k <= grafzeiger_lesen()[0]; ++k) {
    const double* block = matrix + grafadresse_lesen()[grafeintrag_bestimmen(k, k)];
    for (int i = 0; i < knotenfreiheitsgradanzahl(k); ++i)
      if (!(*knotenfixierung(k) >> i & 1)) summe += block[i * (i + 3) / 2];
  }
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
      if (masse.fest[static_cast<std::size_t>(g)]) y[g] = 0;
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

// K - shift M has a negative pivot for each eigenvalue below the shift. The modes found are those next to it: what is missing
// there is slower than all of them, and does most of the motion.
void fehlende_formen_melden(const Gesamtmatrix& masse, const Eigenpaare& paare) {
  if (berechnungsart() == BERECHNUNG_EIGENWERTE) return;  // who wants to see the modes about a frequency sees them
  auto fehlend = -std::ranges::count_if(paare.theta, [](double theta) { return theta < 0; });
  for (long long g = 1; g <= gesamtfreiheitsgrade_lesen(); ++g)
    fehlend += !masse.fest[static_cast<std::size_t>(g)] && Dmat_lesen()[g - 1] < 0;
  if (fehlend > 0)
    berechnung_fehler(WARNUNG, std::string(langsame_eigenformen_fehlen) +
                                   formatiert("\n ihre Anzahl ist > %i <. Ohne Shiftparameter oder mit mehr Eigenwerten\n"
                                              " gehen sie in das Ergebnis ein",
                                              static_cast<int>(fehlend)));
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
  for (long long g = 1; g <= n; ++g) form.masse += s[static_cast<std::size_t>(g)] * v[g];
  if (form.masse == 0) return;
  const std::array<double, 6> t = traegheit_zusammenfassen(s.data());
  for (std::size_t i = 0; i < t.size(); ++i) {
    form.partizipation[i] = t[i] / form.masse;
    form.effektive_masse[i] = t[i] * form.partizipation[i];
  }
}

Eigenformen formen_berechnen() {
  const Zeitmessung zeit(ZEIT_LOESUNG);
  debug("  Beginn Eigenwerte und Eigenvektoren berechnen");
  const int moeglich = std::min(freie_freiheitsgrade_zaehlen(), eigenwerte_maximal), verlangt = eigenwertanzahl();
  const double skala = spur(Mmat_lesen()) > 0 ? spur(Amat_lesen()) / spur(Mmat_lesen()) : 0;
  const double verlangter_shift = static_cast<double>(shiftwert_lesen());
  const double shift = std::abs(verlangter_shift) > wie_null * skala ? verlangter_shift : -abstand_von_null * skala;
  const Gesamtmatrix masse = gesamtmatrix_beschreiben(Mmat_lesen());
  Eigenpaare paare = eigenpaare_bestimmen(masse, shift, std::min(verlangt, moeglich));
  if (fehler_anzahl()) return {};
  const int anzahl = static_cast<int>(paare.theta.size());
  eigenwertanzahl_schreiben(anzahl);
  if (anzahl < verlangt)
    berechnung_fehler(WARNUNG, formatiert(" Verlangt sind %i Eigenwerte, das Modell hat nur %i", verlangt, anzahl));
  fehlende_formen_melden(masse, paare);
  if (!paare.genau) berechnung_fehler(WARNUNG, std::string(eigenwerte_ungenau));

  Eigenformen formen{std::vector<Eigenform>(static_cast<std::size_t>(anzahl)), std::move(paare.vektoren)};
  int starre = 0;
  double* v = formen.verschiebungen.data();
  for (int m = 0; m < anzahl; ++m, v += gesamtfreiheitsgrade_lesen()) {
    Eigenform& form = formen.werte[static_cast<std::size_t>(m)];
    form.eigenwert = shift + 1 / paare.theta[static_cast<std::size_t>(m)];
    if (std::abs(form.eigenwert) <= starr_bis * skala) form.eigenwert = ++starre * starrer_eigenwert;
    abhaengige_werte_bestimmen(v);
    auf_eins_bringen(v);
    massen_bestimmen(masse, v, form);
  }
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
