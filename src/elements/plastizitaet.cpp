#include "elements/plastizitaet.h"

#include <algorithm>
#include <atomic>
#include <cmath>
#include <limits>

#include "elements/materialwerte.h"
#include "model/einstellungen.h"
#include "model/material.h"
#include "model/text.h"

namespace korvex {

namespace {

// ---- Yield curve

struct Fliessgerade {
  double c, H;  // yield stress c + H * accumulated plastic strain
};

// Rows (stress, plastic strain, temperature). Those of one temperature form a group.
struct Zeilengruppe {
  const int* zeile;
  int anzahl;
  double T;
  double wert(int i, int j) const { return i2f(zeile + 3 * i + j); }

  // Through the rows around the strain. Behind the last row the last line goes on, unless it falls: it would end below zero,
  // where nothing yields any more. A single row is perfect plasticity.
  Fliessgerade gerade(double dehnung) const {
    if (anzahl == 1) return {wert(0, 0), 0};
    int i = 0;
    while (i + 2 < anzahl && wert(i + 1, 1) <= dehnung) ++i;
    const double weite = wert(i + 1, 1) - wert(i, 1), H = weite > 0 ? (wert(i + 1, 0) - wert(i, 0)) / weite : 0;
    if (H < 0 && dehnung >= wert(i + 1, 1)) return {wert(i + 1, 0), 0};
    return {wert(i + 1, 0) - H * wert(i + 1, 1), H};
  }
};

struct Fliesskurve {
  bool kinematisch;          // then the first line always holds
  Zeilengruppe unten, oben;  // the groups around the temperature
  double gewicht;            // of the upper one

  Fliessgerade gerade(double dehnung) const {
    if (kinematisch) dehnung = 0;
    const Fliessgerade a = unten.gerade(dehnung), b = gewicht > 0 ? oben.gerade(dehnung) : a;
    return {(1 - gewicht) * a.c + gewicht * b.c, (1 - gewicht) * a.H + gewicht * b.H};
  }
  double fliessspannung(double dehnung) const {
    const Fliessgerade g = gerade(dehnung);
    return kinematisch ? g.c : g.c + g.H * dehnung;
  }
};

// The nearest curves below and above the temperature, in whatever order they stand.
Fliesskurve fliesskurve_bestimmen(const int* tabelle, double temperatur) {
  const Zeilengruppe alle = {tabelle + 2, materialzeilen(tabelle, 3), 0};
  Fliesskurve kurve{tabelle[1] == KINEMATISCHE_VERFESTIGUNG, {}, {}, 0};
  auto& [kinematisch, unten, oben, gewicht] = kurve;
  for (int i = 0; i < alle.anzahl;) {
    Zeilengruppe gruppe = {alle.zeile + 3 * i, 1, zeilentemperatur(tabelle, 3, i)};
    const double T = gruppe.T;
    while (++i < alle.anzahl && alle.wert(i, 2) == gruppe.wert(0, 2)) ++gruppe.anzahl;
    if (T <= temperatur && (!unten.zeile || T > unten.T)) unten = gruppe;
    if (T >= temperatur && (!oben.zeile || T < oben.T)) oben = gruppe;
  }
  if (!unten.zeile) unten = oben;
  if (!oben.zeile) oben = unten;
  if (const double spanne = oben.T - unten.T; spanne > 0) gewicht = (temperatur - unten.T) / spanne;
  return kurve;
}

// ---- Stresses

constexpr int normalspannungen(int n) { return n == 1 ? 1 : n == 5 ? 2 : 3; }

// The equivalent stress is sqrt(s' P s).
template <int N>
constexpr double P(int i, int j) {
  constexpr int normal = normalspannungen(N);
  return i == j ? (i < normal ? 1 : 3) : i < normal && j < normal ? -0.5 : 0;
}

template <int N>
struct Groesse {
  double w[N];
  double& operator[](int i) { return w[i]; }
  double operator[](int i) const { return w[i]; }
};

template <int N>
double produkt(const Groesse<N>& a, const Groesse<N>& b) {
  double summe = 0;
  for (int i = 0; i < N; ++i) summe += a[i] * b[i];
  return summe;
}

template <int N>
Groesse<N> produkt(const double (&A)[N][N], const Groesse<N>& x) {
  Groesse<N> y;
  for (int i = 0; i < N; ++i) {
    y[i] = 0;
    for (int j = 0; j < N; ++j) y[i] += A[i][j] * x[j];
  }
  return y;
}

// Returns the equivalent stress. Its gradient is the direction of plastic flow.
template <int N>
double misesspannung(const Groesse<N>& s, Groesse<N>* gradient) {
  for (int i = 0; i < N; ++i) {
    (*gradient)[i] = 0;
    for (int j = 0; j < N; ++j) (*gradient)[i] += P<N>(i, j) * s[j];
  }
  const double mises = std::sqrt(produkt(s, *gradient));
  for (int i = 0; i < N; ++i) (*gradient)[i] /= mises;
  return mises;
}

// In place; false unless the symmetric matrix is positive definite.
template <int N>
bool umkehren(double (&A)[N][N]) {
  for (int k = 0; k < N; ++k) {
    const double pivot = A[k][k];
    if (!(pivot > 0)) return false;
    A[k][k] = 1;
    for (int j = 0; j < N; ++j) A[k][j] /= pivot;
    for (int i = 0; i < N; ++i) {
      const double faktor = A[i][k];
      if (i == k || faktor == 0) continue;  // normal and shear stresses rarely meet
      A[i][k] = 0;
      for (int j = 0; j < N; ++j) A[i][j] -= faktor * A[k][j];
    }
  }
  return true;
}

// ---- Return to the yield surface

// For a plastic increment x the flow rule, with the back stress moving along s = stress - back stress, is linear in s:
//
//   (q C + x / Y P) s = C s0      C compliance, s0 trial value, q = 1 + x H / c with kinematic hardening, else 1
//
// Y is the yield stress after the increment. What remains is one equation, Y(x) = mises(s(x)). Written as Y / mises = 1 it
// is a straight line for an isotropic solid, and almost one for all others.
template <int N>
struct Rueckkehr {
  Fliesskurve kurve;
  double C[N][N];
  Groesse<N> dehnung;  // C s0
  double e;            // accumulated plastic strain before

  double x;         // first an estimate
  double B[N][N];   // inverse of the matrix above
  Groesse<N> s, a;  // a: flow direction
  double Y, q, H, h;

  // Value of Y / mises - 1 and its derivative by x.
  bool auswerten(double* wert, double* ableitung) {
    const Fliessgerade g = kurve.gerade(e + x);
    H = g.H;
    h = kurve.kinematisch ? H / g.c : 0;
    q = 1 + h * x;
    Y = kurve.kinematisch ? g.c : g.c + H * (e + x);
    for (int i = 0; i < N; ++i)
      for (int j = 0; j < N; ++j) B[i][j] = q * C[i][j] + x / Y * P<N>(i, j);
    if (!umkehren(B)) return false;
    s = produkt(B, dehnung);
    const double mises = misesspannung(s, &a), steigung = kurve.kinematisch ? 0 : H;
    const Groesse<N> Ba = produkt(B, a), Cs = produkt(C, s);
    const double aenderung = -h * produkt(Ba, Cs) - (Y - x * steigung) / (Y * Y) * mises * produkt(Ba, a);
    *wert = Y / mises - 1;
    *ableitung = (steigung - Y / mises * aenderung) / mises;
    return std::isfinite(*wert);
  }

  // Newton, kept between the bounds that the values have shown: a curve of several lines has kinks.
  bool loesen() {
    constexpr int hoechstens = 60;
    constexpr double genauigkeit = 1e-9;
    double unten = 0, oben = std::numeric_limits<double>::infinity();
    for (int i = 0; i < hoechstens && x > 0; ++i) {
      double wert, ableitung;
      if (!auswerten(&wert, &ableitung)) return false;
      if (std::abs(wert) < genauigkeit || oben - unten <= genauigkeit * unten) return true;
      (wert < 0 ? unten : oben) = x;
      const double neu = x - wert / ableitung;
      x = neu > unten && neu < oben ? neu : std::isinf(oben) ? 2 * x : (unten + oben) / 2;
    }
    return false;
  }

  // Consistent with the return: the derivative of the final stress by the strain.
  void tangente_schreiben(double* D) const {
    constexpr double kleinste_verfestigung = 1e-6;  // of the elastic modulus: perfect plasticity has no stiffness of its own
    const Groesse<N> b = produkt(B, a);
    const double verfestigung = std::max(H * Y / (q * Y - H * x), kleinste_verfestigung / C[0][0]);
    const double nenner = verfestigung + produkt(a, b);
    for (int i = 0; i < N; ++i)
      for (int j = 0; j < N; ++j) D[N * i + j] = q * (B[i][j] - b[i] * b[j] / nenner);
  }
};

void ergebnis_zaehlen(bool konvergiert) {
  const int slot = konvergiert ? P_PLASTISCH_KONVERGIERT : P_PLASTISCH_NICHT_KONVERGIERT;
  std::atomic_ref(parameterfeld[slot]).fetch_add(1, std::memory_order_relaxed);
}

// A body that is unloaded is elastic again, and the first iteration of a step cannot know whether it is: with the tangent of
// the step before it would be thrown far beyond. What swings is unloaded in each swing: of solids only the matrix is elastic
// then, as the stress that bends them beside their one point needs the tangent.
template <int N>
bool tangente_gilt() {
  if (berechnungsart() >= BERECHNUNG_EIGENWERTE) return N == 6;
  return iteration_lesen() != 1 || gesamtiterationen() <= 1;
}

template <int N>
constexpr int rueckspannungen = N == 1 ? 2 : 7;  // where they begin in a state

template <int N>
void zustand_schreiben(const Rueckkehr<N>& r, const Plastizitaetspunkt& punkt) {
  punkt.jetzt[0] = static_cast<float>(r.e + r.x);
  for (int i = 0; i < N; ++i) {
    const int k = plastische_stelle<N>(i), rueck = rueckspannungen<N> + k;
    punkt.jetzt[1 + k] = static_cast<float>(punkt.vorher[1 + k] + r.x * r.a[i]);
    if (r.kurve.kinematisch) punkt.jetzt[rueck] = static_cast<float>(punkt.vorher[rueck] + r.h * r.x * r.s[i]);
  }
  if (N == 5) punkt.jetzt[3] = -punkt.jetzt[1] - punkt.jetzt[2];  // plastic flow keeps the volume
}

}  // namespace

Fliessgrenze fliessgrenze_bestimmen(int material, double temperatur, double plastische_dehnung) {
  const Fliesskurve kurve = fliesskurve_bestimmen(materialwerte_lesen(material, MATERIAL_PLASTIZITAET), temperatur);
  return {kurve.fliessspannung(plastische_dehnung), kurve.gerade(plastische_dehnung).H};
}

double fliessanteil(int material, double temperatur, const double* spannung) {
  Groesse<6> s, richtung;
  std::copy_n(spannung, 6, s.w);
  return misesspannung(s, &richtung) / fliessgrenze_bestimmen(material, temperatur, 0).spannung;
}

double fliesskurvenende(int material) {
  const int* tabelle = materialwerte_lesen(material, MATERIAL_PLASTIZITAET);
  const int anzahl = materialzeilen(tabelle, 3);
  double ende = 0;
  bool steigt = false;
  for (int i = 0; i < anzahl; ++i) {
    const Zeilengruppe kurve = fliesskurve_bestimmen(tabelle, zeilentemperatur(tabelle, 3, i)).unten;
    ende = std::max(ende, kurve.wert(kurve.anzahl - 1, 1));
    steigt |= kurve.gerade(kurve.wert(kurve.anzahl - 1, 1)).H > 0;
  }
  return steigt && tabelle[1] != KINEMATISCHE_VERFESTIGUNG ? ende : std::numeric_limits<double>::infinity();
}

template <int N>
double plastische_spannung(int material, double temperatur, const double* dehnung, const Plastizitaetspunkt& punkt,
                           double* materialmatrix, double* spannung) {
  constexpr double rundung = 1e-6;  // states are floats
  const int verfestigung = punkt.vorher ? plastisch(material) : 0;
  Rueckkehr<N> r;
  std::copy_n(materialmatrix, N * N, r.C[0]);
  for (int i = 0; i < N; ++i) r.dehnung[i] = dehnung[i] - (verfestigung ? punkt.vorher[1 + plastische_stelle<N>(i)] : 0);
  Groesse<N> s = produkt(r.C, r.dehnung), rueckspannung{};
  std::copy_n(s.w, N, spannung);
  if (!verfestigung) return 0;

  r.kurve = fliesskurve_bestimmen(materialwerte_lesen(material, MATERIAL_PLASTIZITAET), temperatur);
  r.e = punkt.vorher[0];
  if (r.kurve.kinematisch)
    for (int i = 0; i < N; ++i) rueckspannung[i] = punkt.vorher[rueckspannungen<N> + plastische_stelle<N>(i)];
  for (int i = 0; i < N; ++i) s[i] -= rueckspannung[i];
  std::copy_n(punkt.vorher, 1 + verfestigung * (rueckspannungen<N> - 1), punkt.jetzt);
  const double mises = misesspannung(s, &r.a), Y = r.kurve.fliessspannung(r.e);
  if (!(mises > (1 + rundung) * Y)) return 0;

  r.x = (mises - Y) / (produkt(r.a, produkt(r.C, r.a)) + r.kurve.gerade(r.e).H);  // exact on a straight way back
  bool konvergiert = umkehren(r.C);
  r.dehnung = produkt(r.C, s);
  konvergiert = konvergiert && r.loesen();
  ergebnis_zaehlen(konvergiert);
  if (!konvergiert) return 0;
  for (int i = 0; i < N; ++i) spannung[i] = rueckspannung[i] + r.q * r.s[i];
  zustand_schreiben(r, punkt);
  if (tangente_gilt<N>()) r.tangente_schreiben(materialmatrix);
  return mises - Y;
}

template double plastische_spannung<1>(int, double, const double*, const Plastizitaetspunkt&, double*, double*);
template double plastische_spannung<5>(int, double, const double*, const Plastizitaetspunkt&, double*, double*);
template double plastische_spannung<6>(int, double, const double*, const Plastizitaetspunkt&, double*, double*);

}  // namespace korvex
