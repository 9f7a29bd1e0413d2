/*
 * Condenses the layers of a shell into one section that relates eight strains to eight forces:
 * three of the membrane, three of bending, two of transverse shear. Each layer gets a 5 by 5
 * matrix in the axes of its fibre, which is turned into the frame and summed with the moments of
 * its thickness. For layered sections, a matrix found from the equilibrium of the shear stresses
 * then reduces the shear part. The elastic path keeps heat as forces to be subtracted later; the
 * plastic path computes stresses point by point and has heat in them already. Both return 0 if a
 * layer's elasticity can't be used.
 */
#include "elements/schale_schnitt.h"

#include <cmath>

#include "elements/aufbauart.h"
#include "elements/materialwerte.h"
#include "elements/schale_woelbung.h"
#include "elements/volumen_material.h"
#include "model/koordinatensystem.h"
#include "model/material.h"

namespace korvex {

namespace {

constexpr double schubkorrektur = 5. / 6;  // the transverse shear stress is a parabola across the thickness, not a constant

struct Richtung {
  double c, s;
};
Richtung faserrichtung(double winkel) {
  const double bogen = winkel * M_PI / 180;
  return {std::cos(bogen), std::sin(bogen)};
}

// Of the two axes in the sheet, and of the third one with them.
struct Konstanten {
  double E1, E2, nu12, nu13, nu23, G12, G13, G23;
};
// Returns false, with k untouched, for a kind of elasticity other than these three. With normale 1
// or 2 the constants are renamed so that this axis of the material becomes the third one.
bool konstanten_bestimmen(int material, double temperatur, int normale, Konstanten* k) {
  const int art = elastizitaet_bestimmen(material);
  if (art != ISOTROP && art != LAMINA && art != INGENIEURKONSTANTEN) return false;
  double w[9];
  materialzeile_bestimmen(materialwerte_lesen(material, MATERIAL_ELASTIZITAET), elastizitaetsbreite(art), temperatur, w);
  const double G = w[0] / (2 * (1 + w[1]));
  if (art == ISOTROP) *k = {w[0], w[0], w[1], w[1], w[1], G, G, G};
  if (art == LAMINA) *k = {w[0], w[1], w[2], w[2], w[2], w[3], w[4], w[5]};
  if (art == INGENIEURKONSTANTEN) *k = {w[0], w[1], w[3], w[4], w[5], w[6], w[7], w[8]};
  // A lamina has no modulus across its thickness, so that of axis 2 stands in, as nu12 does for
  // the other two ratios.
  const double E3 = art == INGENIEURKONSTANTEN ? w[2] : k->E2;
  const Konstanten a = *k;
  // The axes move on in turn: with 1 as the normal, 2 and 3 lie in the sheet; with 2, it is 3 and
  // 1. A ratio read the other way round follows from symmetry, nu21 = nu12 E2 / E1: for 0.3, 10
  // and 100 it is 0.03.
  if (normale == 1) *k = {a.E2, E3, a.nu23, a.nu12 * a.E2 / a.E1, a.nu13 * E3 / a.E1, a.G23, a.G12, a.G13};
  if (normale == 2) *k = {E3, a.E1, a.nu13 * E3 / a.E1, a.nu23 * E3 / a.E2, a.nu12, a.G13, a.G23, a.G12};
  return true;
}

// Between transverse shear strains or forces in the axes of the frame.
using Schubmatrix = std::array<std::array<double, 2>, 2>;

// From the axes of a fibre, for a symmetric matrix.
Schubmatrix in_den_rahmen_drehen(const Schubmatrix& m, double winkel) {
  const auto [c, s] = faserrichtung(winkel);
  const double laengs = m[0][0], quer = m[1][1], schraeg = 2 * c * s * m[0][1];
  // At 90 degrees c = 0 and s = 1, so that laengs and quer change places and the mixed term
  // changes its sign.
  const double gemischt = c * s * (laengs - quer) + (c * c - s * s) * m[0][1];
  return {{{c * c * laengs + s * s * quer - schraeg, gemischt}, {gemischt, s * s * laengs + c * c * quer + schraeg}}};
}

// The in-plane block of D := Q D Q', Q turning a stress from the fibre's axes to those of the frame.
void ebene_drehen(double winkel, double* D) {
  const auto [c, s] = faserrichtung(winkel);
  const double Q[3][3] = {{c * c, s * s, -2 * s * c}, {s * s, c * c, 2 * s * c}, {s * c, -s * c, c * c - s * s}};
  // Rows of D are 5 apart although the block is 3 by 3. The first product is finished before D is
  // overwritten, since D is input and output.
  double QD[3][3] = {};
  for (int i = 0; i < 3; ++i)
    for (int k = 0; k < 3; ++k)
      for (int j = 0; j < 3; ++j) QD[i][j] += Q[i][k] * D[5 * k + j];
  for (int i = 0; i < 3; ++i)
    for (int j = 0; j < 3; ++j) D[5 * i + j] = QD[i][0] * Q[j][0] + QD[i][1] * Q[j][1] + QD[i][2] * Q[j][2];
}

// Adds a layer's stiffness. m: integral of 1, z and z^2 across it. An in-plane strain of the layer is membrane + z curvature.
void steifigkeit_eintragen(const double* D, const std::array<double, 3>& m, Schalenschnitt* s) {
  // An in-plane component p goes to rows p and p + 3, a transverse shear to row 6 or 7 alone. The
  // sum i + j picks the moment: 0 for membrane, 1 for coupling, 2 for bending. A layer from z = 0
  // to 2 has the moments 2, 2 and 8/3, so that an entry of 3 in D adds 6, 6 and 8.
  const auto anteile = [](int p) { return p < 3 ? 2 : 1; };
  const auto erster = [](int p) { return p < 3 ? p : 3 + p; };
  for (int p = 0; p < 5; ++p)
    for (int q = 0; q < 5; ++q)
      for (int i = 0; i < anteile(p) && D[5 * p + q] != 0; ++i)
        for (int j = 0; j < anteile(q); ++j) s->steifigkeit[erster(p) + 3 * i][erster(q) + 3 * j] += m[i + j] * D[5 * p + q];
}

int elastische_schicht_eintragen(const Schnittort& ort, const Schicht& schicht, double temperatur, const std::array<double, 3>& m,
                                 Schalenschnitt* s) {
  double D[25], dehnung[5];
  if (!schale_materialmatrix(schicht.material, schicht.winkel, temperatur, D, schicht.normale)) return 0;
  steifigkeit_eintragen(D, m, s);
  // Without an expansion the stiffness just entered stands, and the layer still counts as usable.
  if (!schale_temperaturdehnung(schicht.material, schicht.winkel, temperatur, dehnung, schicht.normale)) return 1;
  const std::array<double, 3> kruemmung = waermekruemmung_bestimmen(ort, dehnung);
  for (int i = 0; i < 3; ++i)
    for (int j = 0; j < 3; ++j) {
      // The free strain is dehnung + z k, so its force takes the moments 0 and 1, its bending
      // moment 1 and 2. These are the forces that would hold the heated layer back.
      const double k = kruemmung[j];
      s->waerme[i] += D[5 * i + j] * (m[0] * dehnung[j] + m[1] * k);
      s->waerme[3 + i] += D[5 * i + j] * (m[1] * dehnung[j] + m[2] * k);
    }
  return 1;
}

// The weight includes the thickness of the layer. Two points in a layer from z = 1 to 3 lie at
// 1.42 and 2.58 and weigh 1 each.
struct Dickenpunkt {
  double z, gewicht, temperatur;
};
Dickenpunkt dickenpunkt_bestimmen(const Schnittort& ort, const Schicht& s, int i) {
  double zeta, w;
  schale_stuetzstelle_normale(i, s.punkte, &zeta, &w);
  const double dicke = s.oben - s.unten, z = s.unten + (0.5 + zeta) * dicke;
  return {z, w * dicke, ort.temperatur_bei(z)};
}

}  // namespace

// Angle in degrees from e1 to the axis of the property's coordinate system, seen in the sheet; 0
// without a system. e1 and e2 must be unit vectors at right angles, or the comparison with the
// length of x fails.
double schichtbezug(int property, const Vektor& e1, const Vektor& e2) {
  const int system = propertykoordinatensystem_lesen(property);
  if (!system) return 0;
  const float* a = koordinatensystemachsen_lesen(system);
  const Vektor ursprung = vektor(a + 6), x = vektor(a) - ursprung, y = vektor(a + 3) - ursprung;
  // Where axis 1 points out of the surface axis 3 takes its place, as z takes that of x without a system.
  const bool liegt_darin = std::abs(punktprodukt(x, kreuzprodukt(e1, e2))) < 0.99999 * laenge(x);
  const Vektor achse = liegt_darin ? x : kreuzprodukt(x, y);
  // Only the parts along e1 and e2 count, so the axis needs neither projection nor unit length:
  // parts 1 and 1 give 45 degrees.
  return std::atan2(punktprodukt(achse, e2), punktprodukt(achse, e1)) * 180 / M_PI;
}

Faserlage faserlage_bestimmen(int property, const Vektor& e1, const Vektor& e2) {
  const int art = elastizitaet_bestimmen(propertymaterial_lesen(property));
  const int system = art == LAMINA ? 0 : propertykoordinatensystem_lesen(property);  // which doesn't turn the solids of such one
  Achsenmatrix a = {{1, 0, 0}, {0, 1, 0}, {0, 0, 1}};
  if (system) achsen_bestimmen(system, a);
  const auto achse = [&](int i) { return Vektor{a[i][0], a[i][1], a[i][2]}; };
  const Vektor n = kreuzprodukt(e1, e2);
  int normale = 3;
  // The axis nearest to the normal of the sheet is taken as the material's normal. The small
  // margin keeps axis 3 when two are equally near, whatever the rounding. For n = (0.8, 0, 0.6) in
  // global axes it is axis 1.
  for (int i = 0; i < 2 && art != ISOTROP; ++i)
    if (std::abs(punktprodukt(achse(i), n)) > 1.00001 * std::abs(punktprodukt(achse(normale - 1), n))) normale = i + 1;
  if (normale == 3) return {system ? schichtbezug(property, e1, e2) : 0, normale};
  // The axis that follows the normal, 2 after 1 and 3 after 2. It has to be the one that
  // konstanten_bestimmen puts first, or stiffness and angle would belong to different axes.
  const Vektor erste = achse(normale % 3);
  return {std::atan2(punktprodukt(erste, e2), punktprodukt(erste, e1)) * 180 / M_PI, normale};
}

// Fills a 5 by 5 matrix by rows: in-plane stresses first, then the two transverse shears, with no
// coupling between the groups. It is zero when the material is refused.
int schale_materialmatrix(int material, double winkel, double temperatur, double* matrix, int normale) {
  std::fill_n(matrix, 25, 0.);
  Konstanten k;
  if (!konstanten_bestimmen(material, temperatur, normale, &k)) return 0;
  // One minus nu12 nu21, from the stress across the sheet being zero. For an isotropic material
  // with 0.3 it is 0.91.
  const double f = 1 - k.nu12 * k.nu12 * k.E2 / k.E1;
  matrix[0] = k.E1 / f;
  matrix[6] = k.E2 / f;
  matrix[1] = matrix[5] = k.nu12 * k.E2 / f;
  matrix[12] = k.G12;
  // An isotropic matrix is the same at every angle, which saves the turning.
  if (elastizitaet_bestimmen(material) != ISOTROP && winkel != 0) ebene_drehen(winkel, matrix);
  const Schubmatrix schub = in_den_rahmen_drehen({{{schubkorrektur * k.G13, 0}, {0, schubkorrektur * k.G23}}}, winkel);
  // Entries 18, 19, 23 and 24, which are rows and columns 3 and 4.
  for (std::size_t i = 0; i < 2; ++i) std::copy_n(schub[i].data(), 2, matrix + 18 + 5 * i);
  return std::isfinite(matrix[0]) && matrix[0] > 0;
}

int schale_temperaturdehnung(int material, double winkel, double temperatur, double* dehnung, int normale) {
  double a[3];
  // Zeroed first, so that a caller who ignores the result 0 goes on with no expansion, as the
  // plastic section does.
  std::fill_n(dehnung, 5, 0.);
  if (!ausdehnung_bestimmen(material, temperatur, a)) return 0;
  // Brings the two axes in the sheet to the front, in the same turn as the elastic constants:
  // normal 1 gives 2, 3, 1.
  std::rotate(a, a + normale % 3, a + 3);
  const auto [c, s] = faserrichtung(winkel);
  dehnung[0] = c * c * a[0] + s * s * a[1];
  dehnung[1] = s * s * a[0] + c * c * a[1];
  // Twice the product, as shear strains are the full change of angle. Expansions of 3 and 1 at 45
  // degrees give 2, 2 and a shear of 2.
  dehnung[2] = 2 * s * c * (a[0] - a[1]);
  return 1;
}

double schale_dickendehnung(const Schicht& schicht, double temperatur, const double* spannung) {
  Konstanten k;
  double waerme[3];
  if (!konstanten_bestimmen(schicht.material, temperatur, schicht.normale, &k)) return 0;
  ausdehnung_bestimmen(schicht.material, temperatur, waerme);
  const auto [c, s] = faserrichtung(schicht.winkel);
  // Stress along the fibre. The one across it is the rest of the sum of both normal stresses,
  // since turning doesn't change that sum.
  const double schub = 2 * s * c * spannung[2], laengs = c * c * spannung[0] + s * s * spannung[1] + schub;
  // The expansions were not rotated here, so the one across the sheet is picked by the number of
  // the normal.
  return waerme[schicht.normale - 1] - k.nu13 / k.E1 * laengs - k.nu23 / k.E2 * (spannung[0] + spannung[1] - laengs);
}

// Plastic materials under large displacements get logarithmic strains; for others the strains pass
// through as they are. The result also keeps what the way back for stress and tangent needs.
Schichtdehnung schichtdehnung_bestimmen(int material, double temperatur, bool endlich, const double* dehnung) {
  Schichtdehnung d;
  d.logarithmisch = endlich && plastisch(material);
  std::copy_n(dehnung, 5, d.dehnung);
  if (!d.logarithmisch) return d;
  double E[6] = {};
  for (int r = 0; r < 5; ++r) E[plastische_stelle<5>(r)] = dehnung[r];
  logdehnung_bestimmen(E, &d.log);
  for (int r = 0; r < 5; ++r) d.dehnung[r] = d.log.dehnung[plastische_stelle<5>(r)];
  double waerme[3];
  ausdehnung_bestimmen(material, temperatur, waerme);
  // A sum over the three axes, so it matters neither which one is the normal nor how the fibre
  // lies.
  d.log.waermedehnung = waerme[0] + waerme[1] + waerme[2];
  return d;
}

// Without a stress across the layer, the strain across it has no part in the work.
void schichtspannung_umrechnen(const Schichtdehnung& d, double* spannung, double* D) {
  if (!d.logarithmisch) return;
  double S[6] = {}, tangente[36] = {};
  const auto stelle = [](int r, int q) { return 6 * plastische_stelle<5>(r) + plastische_stelle<5>(q); };
  // The five components take their places among six, and the one left over stays zero. With D null
  // the stress alone is converted.
  for (int r = 0; r < 5; ++r) {
    S[plastische_stelle<5>(r)] = spannung[r];
    for (int q = 0; q < 5 && D; ++q) tangente[stelle(r, q)] = D[5 * r + q];
  }
  auf_green_lagrange_umrechnen(d.log, S, D ? tangente : nullptr);
  for (int r = 0; r < 5; ++r) {
    spannung[r] = S[plastische_stelle<5>(r)];
    for (int q = 0; q < 5 && D; ++q) D[5 * r + q] = tangente[stelle(r, q)];
  }
}

// Gauss points on a thickness from -0.5 to 0.5, the lowest first, with weights that add up to 1.
// It takes m from 1 to 5 and i from 0 to m - 1.
void schale_stuetzstelle_normale(int i, int m, double* zeta, double* gewicht) {
  struct {
    double x, w;
  } constexpr punkte[] = {
      {0, 1},
      {-0.28867513459481287, 0.5},
      {0.28867513459481287, 0.5},
      {-0.3872983346207417, 5. / 18},
      {0, 8. / 18},
      {0.3872983346207417, 5. / 18},
      {-0.43056815579702629, 0.17392742256872693},
      {-0.16999052179242813, 0.32607257743127307},
      {0.16999052179242813, 0.32607257743127307},
      {0.43056815579702629, 0.17392742256872693},
      {-0.45308992296933200, 0.11846344252809454},
      {-0.26923465505284155, 0.23931433524968324},
      {0, 0.28444444444444444},
      {0.26923465505284155, 0.23931433524968324},
      {0.45308992296933200, 0.11846344252809454},
  };
  // Before the rule with m points stand 1 + 2 + ... + (m - 1) others: m = 3 starts at index 3, and
  // i = 1 there is the point at 0 with 8 / 18.
  const auto& punkt = punkte[m * (m - 1) / 2 + i];  // the rules stand one behind the other
  *zeta = punkt.x;
  *gewicht = punkt.w;
}

namespace {

int schichten_summieren(const Schnittort& ort, Schalenschnitt* schnitt) {
  *schnitt = {};
  bool brauchbar = true;
  schichten_durchlaufen(ort, [&](const Schicht& s) {
    // With the same temperature at both faces the material is constant within a layer and one
    // evaluation with its moments does. Otherwise each point has its own temperature and the
    // moments become a weighted sum.
    const bool gleich_warm = ort.temperatur[0] == ort.temperatur[1];
    if (gleich_warm) brauchbar &= elastische_schicht_eintragen(ort, s, ort.temperatur[0], s.momente(), schnitt) != 0;
    for (int i = 0; i < s.punkte && !gleich_warm; ++i) {
      const auto [z, w, temperatur] = dickenpunkt_bestimmen(ort, s, i);
      brauchbar &= elastische_schicht_eintragen(ort, s, temperatur, {w, w * z, w * z * z}, schnitt) != 0;
    }
  });
  // Also refuses a section without layers, whose stiffness stays zero.
  return brauchbar && schnitt->steifigkeit[0][0] > 0;
}

Schubmatrix invertieren(const Schubmatrix& m) {
  const double det = m[0][0] * m[1][1] - m[0][1] * m[1][0];
  return {{{m[1][1] / det, -m[0][1] / det}, {-m[1][0] / det, m[0][0] / det}}};
}

// Layers do not all have the shear strain of the section: what each carries follows from equilibrium, from nothing at the
// bottom face to nothing at the top, and a soft core between stiff faces gives way for all of them. The work that this costs,
// for forces along e1 and e2: where the axes of a layer lie askew, one of them also shears it along the other.
Schubmatrix schubnachgiebigkeit_bestimmen(const Schnittort& ort, const Schalenschnitt& schnitt) {
  const auto& C = schnitt.steifigkeit;
  struct Biegung {
    double mitte, steifigkeit, fluss = 0;  // shear flow at the bottom of the layer, for a curvature that grows by 1
  };
  // Bending stiffness about the neutral plane of this direction. With 10 for the membrane, 5 for
  // the coupling and 4 for bending, the plane lies at 0.5 and 4 - 0.5 * 5 = 1.5 is left.
  const auto biegung = [&](int r) {
    const double mitte = C[r][3 + r] / C[r][r];
    return Biegung{mitte, C[3 + r][3 + r] - mitte * C[r][3 + r]};
  };
  Biegung biegungen[] = {biegung(0), biegung(1)};
  Schubmatrix arbeit = {};
  schichten_durchlaufen(ort, [&](const Schicht& s) {
    double D[25];
    schale_materialmatrix(s.material, s.winkel, ort.temperatur[0], D, s.normale);
    const Schubmatrix nachgiebigkeit = invertieren({{{D[18], D[19]}, {D[23], D[24]}}});
    const auto fluss_bei = [&](std::size_t r, double z) {
      const auto& [mitte, steifigkeit, fluss] = biegungen[r];
      const double a = s.unten - mitte;
      // The flow at the bottom plus the integral of D (z - mitte) up to z. For one layer from -1
      // to 1 with D = 2 it is -1 in the middle and 0 at the top again.
      return fluss + D[6 * r] / 2 * ((z - mitte) * (z - mitte) - a * a);
    };
    // Two parabolas multiplied are of degree 4, which three Gauss points integrate exactly.
    for (int i = 0; i < 3; ++i) {
      double zeta, w;
      schale_stuetzstelle_normale(i, 3, &zeta, &w);
      const double dicke = s.oben - s.unten, z = s.unten + (0.5 + zeta) * dicke;
      for (std::size_t r = 0; r < 2; ++r)
        for (std::size_t q = 0; q < 2; ++q)
          arbeit[r][q] += schubkorrektur * w * dicke * fluss_bei(r, z) * nachgiebigkeit[r][q] * fluss_bei(q, z) /
                          (biegungen[r].steifigkeit * biegungen[q].steifigkeit);
    }
    // Moved on after the integral, which needs the flow at the bottom of this layer. The next
    // layer starts from it, so the layers must come from the bottom up.
    for (std::size_t r = 0; r < 2; ++r) biegungen[r].fluss = fluss_bei(r, s.oben);
  });
  return arbeit;
}

// The symmetric m for which m inv(a) m = b.
Schubmatrix mittel_bestimmen(const Schubmatrix& a, const Schubmatrix& b) {
  const auto wurzel = [](const Schubmatrix& m) { return std::sqrt(m[0][0] * m[1][1] - m[0][1] * m[1][0]); };
  // Roots of the determinants. Scaled by them, the sum of a and b has the direction of the mean,
  // and the last factor sets its size. For 4 and 9 times the unit matrix the sum is 2, the factor
  // 3 and the mean 6, and 6 * 6 / 4 = 9.
  const double von_a = wurzel(a), von_b = wurzel(b);
  Schubmatrix m;
  for (std::size_t r = 0; r < 2; ++r)
    for (std::size_t q = 0; q < 2; ++q) m[r][q] = a[r][q] / von_a + b[r][q] / von_b;
  const double faktor = std::sqrt(von_a * von_b) / wurzel(m);
  for (auto& zeile : m)
    for (double& wert : zeile) wert *= faktor;
  return m;
}

// The section is computed as if its shear strains were smaller by this matrix. Single layers have the unit matrix: their five
// sixths are the same thing. The axes are those of the lowest layer, wherever the element has its own.
Schubmatrix schichtschub_bestimmen(const Schnittort& ort) {
  constexpr Schubmatrix eins = {{{1, 0}, {0, 1}}};
  if (ort.dicke > 0 || propertymaterial_lesen(ort.property) >= 1) return eins;
  double faser = 0;
  schichten_durchlaufen(ort, [&](const Schicht& s) { faser = s.nummer == 0 ? s.winkel : faser; });
  Schnittort laengs = ort;
  // Turns the whole stack so that the lowest fibre lies along axis 1; the result is turned back at
  // the end.
  laengs.winkel -= faser;
  Schalenschnitt elastisch;
  if (!schichten_summieren(laengs, &elastisch)) return eins;
  const auto& C = elastisch.steifigkeit;
  const Schubmatrix summe = {{{C[6][6], C[6][7]}, {C[7][6], C[7][7]}}};
  // The matrix m for which m summe m is the shear stiffness from equilibrium. If the layers add up
  // to 100 and equilibrium leaves 25, m is 0.5, since it acts once on the strain and once on the
  // force.
  const Schubmatrix m = mittel_bestimmen(invertieren(summe), invertieren(schubnachgiebigkeit_bestimmen(laengs, elastisch)));
  return in_den_rahmen_drehen(m, faser);
}

void schub_mindern(const Schubmatrix& m, Schalenschnitt* schnitt) {
  for (auto& zeile : schnitt->steifigkeit) {
    const double x = zeile[6], y = zeile[7];
    for (std::size_t r = 0; r < 2; ++r) zeile[6 + r] = x * m[0][r] + y * m[1][r];
  }
  // The rows start from columns already changed: the shear block gets the matrix on both sides,
  // its coupling with membrane and bending on one, and symmetry is kept. Heat forces need no
  // change, as none are entered for shear.
  auto& C = schnitt->steifigkeit;
  for (int i = 0; i < 8; ++i) {
    const double x = C[6][i], y = C[7][i];
    for (std::size_t r = 0; r < 2; ++r) C[6 + r][i] = m[r][0] * x + m[r][1] * y;
  }
}

}  // namespace

int schnitt_bestimmen(const Schnittort& ort, Schalenschnitt* schnitt) {
  if (!schichten_summieren(ort, schnitt)) return 0;
  schub_mindern(schichtschub_bestimmen(ort), schnitt);
  return 1;
}

void schnittkraefte_bestimmen(const Schalenschnitt& schnitt, const double* dehnung, double* kraft) {
  for (int r = 0; r < 8; ++r) {
    // Strains that equal a free expansion leave no force, because the heat forces take away what
    // the stiffness makes of them.
    kraft[r] = -schnitt.waerme[r];
    for (int q = 0; q < 8; ++q) kraft[r] += schnitt.steifigkeit[r][q] * dehnung[q];
  }
}

int plastischer_schnitt_bestimmen(const Schnittort& ort, const Plastizitaetsfeld& feld, int punkt, bool fliessen,
                                  const double* dehnung, Schalenschnitt* schnitt, double* kraft) {
  const Schubmatrix schub = schichtschub_bestimmen(ort);
  *schnitt = {};
  // The heat forces in schnitt stay zero on this path: the strain of heat is taken off at each
  // point, so kraft is complete as it is.
  std::fill_n(kraft, 8, 0.);
  bool brauchbar = true;
  schichten_durchlaufen(ort, [&](const Schicht& s) {
    for (int i = 0; i < s.punkte; ++i) {
      const auto [z, w, temperatur] = dickenpunkt_bestimmen(ort, s, i);
      double D[25], waerme[5], gesamt[5], mechanisch[5], spannung[5];
      brauchbar &= schale_materialmatrix(s.material, s.winkel, temperatur, D, s.normale) != 0;
      schale_temperaturdehnung(s.material, s.winkel, temperatur, waerme, s.normale);
      for (int r = 0; r < 3; ++r) gesamt[r] = dehnung[r] + z * dehnung[3 + r];
      // The layer feels the reduced shear strain. The same matrix acts on its shear forces below
      // and on the stiffness at the end, so that forces and tangent fit together.
      for (std::size_t r = 0; r < 2; ++r) gesamt[3 + r] = schub[r][0] * dehnung[6] + schub[r][1] * dehnung[7];
      const Schichtdehnung d = schichtdehnung_bestimmen(s.material, temperatur, aufbau_mit_grossen_wegen(), gesamt);
      const std::array<double, 3> kruemmung = waermekruemmung_bestimmen(ort, waerme);
      // The thermal curvature has in-plane components only, so the two shears are left out.
      for (std::size_t r = 0; r < 5; ++r) mechanisch[r] = d.dehnung[r] - waerme[r] - (r < 3 ? z * kruemmung[r] : 0);
      const Plastizitaetspunkt stand = feld.punkt(punkt, s.nummer, i);
      // Without yielding the plastic strain reached so far is frozen: it is taken off here, and
      // the material gets an empty state. With yielding the state itself is handed over, and
      // taking it off here too would count it twice.
      for (int r = 0; r < 5 && !fliessen; ++r) mechanisch[r] -= stand.jetzt[1 + plastische_stelle<5>(r)];
      plastische_spannung<5>(s.material, temperatur, mechanisch, fliessen ? stand : Plastizitaetspunkt{}, D, spannung);
      // Stress and tangent belong to the logarithmic strain up to here and must be converted
      // before they are summed, as the strains of the section are not logarithmic.
      schichtspannung_umrechnen(d, spannung, D);
      steifigkeit_eintragen(D, {w, w * z, w * z * z}, schnitt);
      for (int r = 0; r < 3; ++r) kraft[r] += w * spannung[r], kraft[3 + r] += w * z * spannung[r];
      for (std::size_t r = 0; r < 2; ++r) kraft[6 + r] += w * (schub[r][0] * spannung[3] + schub[r][1] * spannung[4]);
    }
  });
  // Once for the sum of the layers, as the matrix is the same for each of them; kraft has had it
  // point by point.
  schub_mindern(schub, schnitt);
  return brauchbar && schnitt->steifigkeit[0][0] > 0;
}

}  // namespace korvex
