#include "elements/balken.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>
#include <numeric>
#include <utility>

#include "elements/aufbauart.h"
#include "elements/direktor.h"
#include "elements/elementfehler.h"
#include "elements/materialwerte.h"
#include "elements/mitdrehung.h"
#include "elements/stab.h"
#include "model/arbeitsfelder.h"
#include "model/einstellungen.h"
#include "model/element.h"
#include "model/knoten.h"
#include "model/material.h"
#include "model/property.h"
#include "model/text.h"
#include "model/vektor.h"

namespace korvex {

namespace {

struct Balken {
  int material;
  Querschnitt q;
  double laenge;
  double R[3][3];  // e1, e2, e3
};

// A radius of its own is what the optimisation proposes for the element.
double vorgeschlagener_radius(int element) {
  return radius_optimierung() && radius_wird_optimiert(elementproperty_lesen(element)) ? *element_optimierungsradius(element) : 0;
}

bool balken_lesen(int element, Balken* b) {
  const int *knoten = elementknoten_lesen(element), property = elementproperty_lesen(element);
  b->material = propertymaterial_lesen(property);
  b->q = querschnitt_lesen(property, vorgeschlagener_radius(element));
  const Vektor balken = knotenort(knoten[2]) - knotenort(knoten[1]);
  const Vektor senkrecht = kreuzprodukt(balken, b->q.orientierung);
  b->laenge = laenge(balken);
  if (!(b->laenge > 0 && laenge(senkrecht) > 0 && b->q.A > 0)) return false;
  const Vektor e1 = 1 / b->laenge * balken, e3 = normiert(senkrecht);
  double* R = b->R[0];
  for (const Vektor& e : {e1, kreuzprodukt(e3, e1), e3}) *R++ = e.x, *R++ = e.y, *R++ = e.z;
  return elastizitaet_bestimmen(b->material) == ISOTROP;
}

// Adds what a cubic between the ends makes of (v, slope v') and (w, slope w') of both: a block for ends that are 1 apart, times
// the factor of each plane. A rotation about e2 is the slope -w'.
void biegung_eintragen(const Balken& b, const double (&block)[4][4], double faktor, const Biegeebenen& ebenen,
                       double (&matrix)[12][12]) {
  constexpr int stelle[2][4] = {{1, 5, 7, 11}, {2, 4, 8, 10}};
  const double hebel[2][2] = {{1, b.laenge}, {1, -b.laenge}};
  for (int ebene = 0; ebene < 2; ++ebene)
    for (int andere = 0; andere < 2; ++andere)
      for (int i = 0; i < 4; ++i)
        for (int j = 0; j < 4; ++j)
          matrix[stelle[ebene][i]][stelle[andere][j]] +=
              faktor * ebenen[ebene][andere] * block[i][j] * hebel[ebene][i % 2] * hebel[andere][j % 2];
}

// K in local axes.
void lokale_steifigkeit(const Balken& b, double temperatur, double (&K)[12][12]) {
  constexpr double biegung[4][4] = {{12, 6, -12, 6}, {6, 4, -6, 2}, {-12, -6, 12, -6}, {6, 2, -6, 4}};
  double elastisch[2];  // E, nu
  const int* tabelle = materialwerte_lesen(b.material, MATERIAL_ELASTIZITAET);
  materialzeile_bestimmen(tabelle, elastizitaetsbreite(ISOTROP), temperatur, elastisch);
  const double E = elastisch[0], G = E / (2 * (1 + elastisch[1])), L = b.laenge;
  std::fill_n(K[0], 144, 0.);
  for (int i = 0; i < 2; ++i)
    for (int j = 0; j < 2; ++j) {
      K[6 * i][6 * j] = (i == j ? 1 : -1) * E * b.q.A / L;
      K[6 * i + 3][6 * j + 3] = (i == j ? 1 : -1) * G * b.q.J / L;
    }
  biegung_eintragen(b, biegung, E / (L * L * L), b.q.traegheit(), K);
}

// M in local axes. The mass moves along the curve that bends the beam, and its cross-sections turn with the slope.
void lokale_masse(const Balken& b, double temperatur, double (&M)[12][12]) {
  constexpr double weg[4][4] = {{156, 22, 54, -13}, {22, 4, 13, -3}, {54, 13, 156, -22}, {-13, -3, -22, 4}},
                   neigung[4][4] = {{36, 3, -36, 3}, {3, 4, -3, -1}, {-36, -3, 36, -3}, {3, -1, -3, 4}};
  double dichte;
  strukturdichte(b.material, temperatur, &dichte);
  const double L = b.laenge, drehend = b.q.I11 + b.q.I22;
  std::fill_n(M[0], 144, 0.);
  if (lumped_massenmatrix()) {
    const double traegheit[] = {b.q.A, b.q.A, b.q.A, drehend, b.q.I11 - 2. / 3 * b.q.I12, b.q.I22 - 2. / 3 * b.q.I12};
    for (int i = 0; i < 12; ++i) M[i][i] = dichte * L / 2 * traegheit[i % 6];
    return;
  }
  for (int i = 0; i < 2; ++i)
    for (int j = 0; j < 2; ++j) {
      M[6 * i][6 * j] = dichte * b.q.A * L / (i == j ? 3 : 6);
      M[6 * i + 3][6 * j + 3] = dichte * drehend * L / (i == j ? 3 : 6);
    }
  biegung_eintragen(b, weg, dichte * b.q.A * L / 420, {{{1, 0}, {0, 1}}}, M);
  biegung_eintragen(b, neigung, dichte / (30 * L), b.q.traegheit(), M);
}

// The displacements of both ends in the axes of the beam.
struct Endverschiebungen {
  double werte[12] = {};
  Balkenverformung verformung;  // of a beam that turns: all that is not 0 in its own axes, and how it comes about
};

constexpr int verformungsstelle[] = {6, 5, 11, 4, 10, 9};  // of each Balkenverformungswert

// Six values of both ends, seen from the axes of the beam.
void in_lokale_achsen_drehen(const Balken& b, const double* global, double* lokal) {
  for (int i = 0; i < 12; ++i) lokal[i] = punktprodukt(vektor(b.R[i % 3]), vektor(global + i / 3 * 3));
}

Endverschiebungen endverschiebungen_bestimmen(int element, const Balken& b, const double* verschiebungen, bool gebogen = true) {
  Endverschiebungen u;
  if (aufbau_mit_grossen_wegen()) {
    const Vektor achsen[] = {vektor(b.R[0]), vektor(b.R[1]), vektor(b.R[2])};
    const Stabachse jetzt = stabachse_bestimmen(elementknoten_lesen(element), verschiebungen);
    u.verformung = balkenverformung_bestimmen(achsen, jetzt, verschiebungen, gebogen);
    for (int i = 0; i < BALKENVERFORMUNGEN; ++i) u.werte[verformungsstelle[i]] = u.verformung[i].wert;
  } else {
    in_lokale_achsen_drehen(b, verschiebungen, u.werte);
  }
  return u;
}

// The beam with its mass, in the axes of now: along it and across it that works differently.
bool schweren_balken_lesen(int element, const double* verschiebungen, Balken* b) {
  if (!balken_lesen(element, b)) return false;
  if (!aufbau_mit_grossen_wegen()) return true;
  const Vektor ruhe[] = {vektor(b->R[0]), vektor(b->R[1]), vektor(b->R[2])};
  const auto jetzt = mitgedrehte_achsen(ruhe, stabachse_bestimmen(elementknoten_lesen(element), verschiebungen), verschiebungen);
  for (int i = 0; i < 3; ++i) b->R[i][0] = jetzt[i].x, b->R[i][1] = jetzt[i].y, b->R[i][2] = jetzt[i].z;
  return true;
}

// Forces of the ends on the beam, in local axes; a restrained beam that is warm presses outwards.
void endkraefte_bestimmen(const Balken& b, const double (&K)[12][12], double temperatur, const Endverschiebungen& u, double* F) {
  for (int i = 0; i < 12; ++i) F[i] = std::inner_product(K[i], K[i] + 12, u.werte, 0.);
  double waerme;
  zugstab_temperaturdehnung(b.material, temperatur, &waerme);
  const double kraft = K[0][0] * b.laenge * waerme;
  F[0] += kraft;
  F[6] -= kraft;
}

// An axial force also works on the bend between the ends: moments that the stiffness doesn't know, and the shear that holds them.
void bogenkraefte_hinzufuegen(double ruhelaenge, const Balkenverformung& v, double* F) {
  constexpr struct {
    int anfang, querkraft;
    double richtung;
  } ebenen[] = {{NEIGUNG3_ANFANG, 1, 1}, {NEIGUNG2_ANFANG, 2, -1}};
  for (const auto& [anfang, querkraft, richtung] : ebenen) {
    double summe = 0;
    for (int k = 0; k < 2; ++k) {
      const double moment = F[6] * bogenzuwachs(ruhelaenge, v[anfang + k].wert, v[anfang + 1 - k].wert);
      F[verformungsstelle[anfang + k]] += moment;
      summe += moment;
    }
    F[querkraft] += richtung * summe / ruhelaenge;
    F[querkraft + 6] -= richtung * summe / ruhelaenge;
  }
}

// Each 3 x 3 block becomes R' K R.
void in_globale_achsen_drehen(const Balken& b, const double (&K)[12][12], double* global) {
  double KR[12][12] = {};
  for (int i = 0; i < 12; ++i)
    for (int j = 0; j < 12; ++j)
      for (int k = 0; k < 3; ++k) KR[i][j] += K[i][j / 3 * 3 + k] * b.R[k][j % 3];
  for (int i = 0; i < 12; ++i)
    for (int j = 0; j < 12; ++j) {
      global[12 * i + j] = 0;
      for (int k = 0; k < 3; ++k) global[12 * i + j] += b.R[k][i % 3] * KR[i / 3 * 3 + k][j];
    }
}

constexpr int balkenvariable[] = {0, 1, 2, 3, 4, 5, 0, 1, 2, 6, 7, 8};  // of each displacement of both ends
// The way of the second end counts relative to the first.
constexpr int vorzeichen(int verschiebung) { return verschiebung < 3 ? -1 : 1; }

// The same for a beam that turns: its forces go with the derivatives of what they work on, which change as well.
void mit_achsen_drehen(const Balkenverformung& v, const double (&K)[12][12], const double* F, double* matrix, double* vektor) {
  constexpr int n = Balkenwert::variablen;
  double k[n][n] = {}, f[n] = {};
  for (int a = 0; a < BALKENVERFORMUNGEN; ++a) {
    const double kraft = F[verformungsstelle[a]];
    double zuwachs[n] = {};  // of the force
    for (int b = 0; b < BALKENVERFORMUNGEN; ++b)
      for (int i = 0; i < n; ++i) zuwachs[i] += K[verformungsstelle[a]][verformungsstelle[b]] * v[b].erste[i];
    for (int i = 0; i < n; ++i) {
      f[i] += kraft * v[a].erste[i];
      for (int j = 0; j < n; ++j)
        k[i][j] += v[a].erste[i] * zuwachs[j] + kraft * v[a].zweite[Balkenwert::stelle(std::max(i, j), std::min(i, j))];
    }
  }
  for (int i = 0; i < 12; ++i) {
    vektor[i] -= vorzeichen(i) * f[balkenvariable[i]];
    for (int j = 0; j < 12; ++j) matrix[12 * i + j] = vorzeichen(i) * vorzeichen(j) * k[balkenvariable[i]][balkenvariable[j]];
  }
}

// Moments of inertia in space become those that the rotation vectors of both ends feel: in the rows, and by symmetry in the
// columns.
void an_drehvektoren_anpassen(const double* verschiebungen, double* matrix) {
  for (const int a : {3, 9})
    for (const auto& [schritt, quer] : {std::pair{12, 1}, {1, 12}})
      for (int j = 0; j < 12; ++j) {
        double* m = matrix + a * schritt + j * quer;
        const Vektor neu = moment_am_drehvektor({m[0], m[schritt], m[2 * schritt]}, vektor(verschiebungen + a));
        m[0] = neu.x, m[schritt] = neu.y, m[2 * schritt] = neu.z;
      }
}

void knotenwerte_lesen(int element, double* verschiebungen, int satz = 0) {
  for (const int k : {1, 2}) {
    const int knoten = elementknoten_lesen(element)[k];
    if (satz == 0)
      for (int i = 0; i < 6; ++i) *verschiebungen++ = aufbau_weg(knoten, i);
    else
      verschiebungen =
          std::copy_n(knotenberechnungsgroessen(knoten) + satz * knotenfreiheitsgradanzahl(knoten), 6, verschiebungen);
  }
}

// In the last iteration. The bend between the ends is not yet that of any load then.
bool eben_weit_gedreht(int element, double laenge_in_ruhe) {
  constexpr double weit = 0.3;
  const std::vector<double>& zuwachs = laufzustand.reaktionen.loesung;
  if (iteration_lesen() < 2 || zuwachs.empty()) return false;
  const auto weg = [&](int ende) { return vektor(&zuwachs[ersterknotenfreiheitsgrad(elementknoten_lesen(element)[ende])]); };
  return laenge(weg(2) - weg(1)) >= weit * laenge_in_ruhe;
}

double mittentemperatur(int element) { return stuetzstellentemperatur(1, elementknoten_lesen(element), 0.5, 0, 0); }

struct Balkenspannung {
  double zug, biegung[2], torsion;  // what bending about each axis and torsion add at the edge; a general section has none
};

// d: from 0 at the first end to 1 at the second.
Balkenspannung balkenspannung_bestimmen(int element, const Balken& b, double d, const double* verschiebungen) {
  double beschleunigung[12];
  float kraefte[12];
  balkenbeschleunigung_lesen(element, beschleunigung);
  balken_innere_kraefte(element, mittentemperatur(element), verschiebungen, beschleunigung, kraefte);
  const auto dazwischen = [&](const float* enden) { return (1 - d) * enden[0] + d * enden[1]; };
  // Shear forces tell how steeply the moments begin and end: under its weight a beam has a parabola of them.
  const auto moment = [&](const float* enden, const float* querkraft, double richtung) {
    const double im_mittel = enden[1] - enden[0], weg = richtung * b.laenge;
    return dazwischen(enden) + d * (1 - d) * ((1 - d) * (weg * querkraft[0] - im_mittel) - d * (weg * querkraft[1] - im_mittel));
  };
  const double zug = dazwischen(kraefte) / b.q.A, r = b.q.radius;
  if (!(r > 0)) return {zug, {}, 0};
  return {zug,
          {moment(kraefte + 8, kraefte + 4, 1) * r / b.q.I11, moment(kraefte + 10, kraefte + 2, -1) * r / b.q.I11},
          dazwischen(kraefte + 6) * r / b.q.J};
}

double groesste_randspannung(const Balkenspannung& s) {
  const double biegung = std::hypot(s.biegung[0], s.biegung[1]);
  return s.zug + (s.zug < -1e-6 * biegung ? -biegung : biegung);  // rounding must not choose the side
}

// The two fields of a random response may bend a beam to different sides. Then the worst side goes round, and no side has the
// largest stress of both: the amplitude is the largest stress in half a swing.
double umlaufende_randspannung(const Balkenspannung& a, const Balkenspannung& b) {
  constexpr int zeitpunkte = 90;
  double amplitude = 0;
  for (int i = 0; i < zeitpunkte; ++i) {
    const double wt = i * std::numbers::pi / zeitpunkte, frueh = std::cos(wt), spaet = std::sin(wt);
    const Balkenspannung jetzt = {frueh * a.zug + spaet * b.zug,
                                  {frueh * a.biegung[0] + spaet * b.biegung[0], frueh * a.biegung[1] + spaet * b.biegung[1]},
                                  0};
    amplitude = std::max(amplitude, std::abs(groesste_randspannung(jetzt)));
  }
  return amplitude;
}

}  // namespace

double balkenflaeche(int property) { return querschnitt_lesen(property, 0).A; }

void balken_steifigkeit(int element, double* matrix, double* vektor) {
  std::fill_n(matrix, 144, 0.);
  std::fill_n(vektor, 12, 0.);
  Balken b;
  if (!balken_lesen(element, &b)) {
    constexpr std::string_view ohne_form = "seine Laenge oder sein Querschnitt ist null, oder er liegt in Orientierungsrichtung";
    return elementfehler(element, elastizitaet_bestimmen(b.material) == ISOTROP ? ohne_form : ohne_elastizitaet);
  }
  const double temperatur = mittentemperatur(element);
  double K[12][12], verschiebungen[12], F[12];
  lokale_steifigkeit(b, temperatur, K);
  knotenwerte_lesen(element, verschiebungen);
  const Endverschiebungen u = endverschiebungen_bestimmen(element, b, verschiebungen, !eben_weit_gedreht(element, b.laenge));
  endkraefte_bestimmen(b, K, temperatur, u, F);
  if (aufbau_mit_grossen_wegen()) return mit_achsen_drehen(u.verformung, K, F, matrix, vektor);
  in_globale_achsen_drehen(b, K, matrix);
  for (int i = 0; i < 12; ++i)
    for (int k = 0; k < 3; ++k) vektor[i] -= b.R[k][i % 3] * F[i / 3 * 3 + k];
}

double balken_knicklastanteil(int element) {
  Balken b;
  if (!balken_lesen(element, &b)) return 0;
  double K[12][12], verschiebungen[12], F[12];
  lokale_steifigkeit(b, mittentemperatur(element), K);
  knotenwerte_lesen(element, verschiebungen);
  endkraefte_bestimmen(b, K, mittentemperatur(element), endverschiebungen_bestimmen(element, b, verschiebungen), F);
  const double E = K[0][0] * b.laenge / b.q.A,
               I = (b.q.I11 + b.q.I22) / 2 - std::hypot((b.q.I11 - b.q.I22) / 2, b.q.I12);  // about its weakest axis
  return -F[6] * std::pow(b.laenge / std::numbers::pi, 2) / (E * I);
}

double balken_drehsteifigkeit(int element) {
  Balken b;
  if (!balken_lesen(element, &b)) return 0;
  double K[12][12];
  lokale_steifigkeit(b, mittentemperatur(element), K);
  return K[3][3];
}

double balken_arbeit(int element) {
  Balken b;
  if (!balken_lesen(element, &b)) return 0;
  const double temperatur = mittentemperatur(element);
  double K[12][12], verschiebungen[12], F[12], waerme;
  lokale_steifigkeit(b, temperatur, K);
  knotenwerte_lesen(element, verschiebungen);
  Endverschiebungen u = endverschiebungen_bestimmen(element, b, verschiebungen);
  endkraefte_bestimmen(b, K, temperatur, u, F);
  zugstab_temperaturdehnung(b.material, temperatur, &waerme);
  u.werte[6] -= waerme * b.laenge;
  return std::inner_product(F, F + 12, u.werte, 0.);
}

void balken_masse(int element, double* matrix) {
  std::fill_n(matrix, 144, 0.);
  double verschiebungen[12], M[12][12];
  knotenwerte_lesen(element, verschiebungen);
  Balken b;
  if (!schweren_balken_lesen(element, verschiebungen, &b)) return;
  lokale_masse(b, mittentemperatur(element), M);
  in_globale_achsen_drehen(b, M, matrix);
  if (aufbau_mit_grossen_wegen()) an_drehvektoren_anpassen(verschiebungen, matrix);
}

void balken_rundungsfehler(int element, double temperatur, const double* verschiebungen, double rundung, float* fehler) {
  std::fill_n(fehler, 2, 0.f);
  Balken b;
  if (!balken_lesen(element, &b)) return;
  double K[12][12];
  lokale_steifigkeit(b, temperatur, K);
  for (int achse = 0; achse < 3; ++achse) {
    double weg = 0;
    for (int i = 0; i < 3; ++i) weg += std::abs(b.R[achse][i]) * (std::abs(verschiebungen[i]) + std::abs(verschiebungen[6 + i]));
    float& f = fehler[achse > 0];
    f = std::max(f, static_cast<float>(K[achse][achse] * rundung * weg));
  }
}

void balkenbeschleunigung_lesen(int element, double* beschleunigung) {
  std::fill_n(beschleunigung, 12, 0.);
  const bool bewegt = !stationaer() || berechnungsart() == BERECHNUNG_MODAL_DYNAMISCH;
  if (berechnungsart() >= BERECHNUNG_EIGENWERTE && !bewegt) return;
  const std::vector<Vektor>& schwerkraft = laufzustand.balkenschwerkraft;
  const std::vector<double>& koerper = laufzustand.inertia_relief.beschleunigung;
  for (int k = 0; k < 2; ++k, beschleunigung += 6) {
    const int knoten = elementknoten_lesen(element)[k + 1], erster = ersterknotenfreiheitsgrad(knoten);
    if (!schwerkraft.empty()) {
      const Vektor& g = schwerkraft[element];
      beschleunigung[0] = g.x, beschleunigung[1] = g.y, beschleunigung[2] = g.z;
    }
    for (int i = 0; i < 6; ++i) {
      if (!koerper.empty()) beschleunigung[i] -= koerper[erster + i];
      if (bewegt)
        beschleunigung[i] -= static_cast<double>(knotenberechnungsgroessen(knoten)[3 * knotenfreiheitsgradanzahl(knoten) + i]);
    }
  }
}

// The stiffness answers to the forces of the nodes, among them what the mass between them pulls with. Without that they are
// those of the ends.
void balken_innere_kraefte(int element, double temperatur, const double* verschiebungen, const double* beschleunigung,
                           float* kraefte) {
  std::fill_n(kraefte, 12, 0.f);
  Balken b, schwer;
  if (!balken_lesen(element, &b) || !schweren_balken_lesen(element, verschiebungen, &schwer)) return;
  double K[12][12], M[12][12], F[12], a[12];
  lokale_steifigkeit(b, temperatur, K);
  const Endverschiebungen u = endverschiebungen_bestimmen(element, b, verschiebungen);
  endkraefte_bestimmen(b, K, temperatur, u, F);
  bogenkraefte_hinzufuegen(b.laenge, u.verformung, F);
  lokale_masse(schwer, temperatur, M);
  in_lokale_achsen_drehen(schwer, beschleunigung, a);
  for (int i = 0; i < 12; ++i) F[i] -= std::inner_product(M[i], M[i] + 12, a, 0.);
  for (int i = 0; i < 6; ++i) {
    kraefte[2 * i] = static_cast<float>(-F[i]);
    kraefte[2 * i + 1] = static_cast<float>(F[6 + i]);
  }
}

void balken_elementergebnisse(int art, int nummer, int element, float* werte) {
  constexpr double gauss = 0.2113248654;
  std::fill_n(werte, 6, 0.f);
  Balken b;
  if (!balken_lesen(element, &b)) return;
  const double d = art == 1 ? 0.5 : art == 2 ? nummer - 1 : nummer == 1 ? gauss : 1 - gauss;
  double verschiebungen[12];
  knotenwerte_lesen(element, verschiebungen);
  const Balkenspannung s = balkenspannung_bestimmen(element, b, d, verschiebungen);
  double rand = groesste_randspannung(s), torsion = s.torsion;
  if (berechnungsart() == BERECHNUNG_RANDOM_RESPONSE && b.q.radius > 0) {
    knotenwerte_lesen(element, verschiebungen, 1);
    const Balkenspannung spaet = balkenspannung_bestimmen(element, b, d, verschiebungen);
    rand = umlaufende_randspannung(s, spaet) / std::numbers::sqrt2;  // each field gets the same share of an amplitude
    torsion = std::hypot(torsion, spaet.torsion) / std::numbers::sqrt2;
  }
  werte[0] = static_cast<float>(rand);
  werte[3] = static_cast<float>(torsion);
}

}  // namespace korvex
