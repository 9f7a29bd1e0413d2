/*
 * Drives the plastic material law first at single points, then through whole elements. A point is
 * strained step by step, its accepted state being the start of the next step, and bars, shells and
 * solids are compared with hand calculations, with difference quotients and with each other. The
 * element tests write plastic strains into the state field directly or produce them by loading a
 * block, and then read the stresses at the output points. They need the plastic fields defined
 * after the model is begun, and the elements written before the state is asked for.
 */
#include "elements/plastizitaet.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <cmath>

#include "elements/formfunktionen.h"
#include "elements/materialwerte.h"
#include "elements/schale.h"
#include "elements/volumen.h"
#include "elements/volumen_material.h"
#include "model/topologie.h"
#include "platform/faeden.h"
#include "rechnung.h"
#include "schalennetz.h"

namespace korvex {
namespace {

// Yield stress, plastic strain and temperature in each row: from 200 the stress rises by 2000 per
// unit of plastic strain.
const std::vector<float> zwei_zeilen = {200, 0, -275, 400, 0.1f, -275};

// `einheit` 1e6: the same in Pa.
int metall(int verfestigung, std::vector<float> kurve = zwei_zeilen, float einheit = 1, float nu = 0.3f) {
  // Scales the stresses alone, every third value. This has to happen before the kind is put in
  // front and shifts the places.
  for (std::size_t i = 0; i < kurve.size(); i += 3) kurve[i] *= einheit;
  kurve.insert(kurve.begin(), static_cast<float>(verfestigung));
  return material({{MATERIAL_ELASTIZITAET, {ISOTROP, 210000 * einheit, nu, -275}}, {MATERIAL_PLASTIZITAET, kurve}});
}

// A point that carries stress only where its strain is prescribed; the others are free.
template <int N>
struct Punkt {
  int material;
  double temperatur = 0;
  std::array<double, 36> elastisch{};
  // The state a step starts from and the one it leads to. Only dehnen, or a test itself, makes the
  // second the new first, so a strain can be tried repeatedly from the same start.
  std::array<float, 13> zustand{}, danach{};
  std::array<double, N> dehnung{}, spannung{};
  std::array<double, N * N> D{};

  explicit Punkt(int m) : material(m) {
    solid_materialmatrix(m, 0, 0, elastisch.data());
    if (N == 6) return;
    // plane or axial stress: what remains of the inverse of the solid's matrix
    std::array<double, 36> C = elastisch;
    blas_double_matrix_invertieren(6, C.data());
    std::array<double, 25> klein{};
    // Picking rows and columns of the compliance leaves the other stresses at zero; picking them
    // from the stiffness would hold the other strains at zero instead. For a bar 1 / C[0] is the
    // modulus, 210000.
    for (int i = 0; i < N; ++i)
      for (int j = 0; j < N; ++j) klein[N * i + j] = C[6 * plastische_stelle<N>(i) + plastische_stelle<N>(j)];
    blas_double_matrix_invertieren(N, klein.data());
    std::copy_n(klein.begin(), N * N, elastisch.begin());
  }

  void auswerten() {
    // D goes in as the elastic matrix and comes back as the tangent, so it is filled anew for each
    // evaluation.
    std::copy_n(elastisch.begin(), N * N, D.begin());
    plastische_spannung<N>(material, temperatur, dehnung.data(), {zustand.data(), danach.data()}, D.data(), spannung.data());
  }

  // Newton with the tangent. Returns its steps.
  int dehnen(const std::vector<std::pair<int, double>>& vorgabe) {
    std::array<bool, N> fest{};
    // Free strains keep their values from the last call as the first guess.
    for (const auto& [i, wert] : vorgabe) dehnung[i] = wert, fest[i] = true;
    for (int schritt = 0;; ++schritt) {
      auswerten();
      double rest = 0, groesste = 0;
      std::vector<double> K(N * N), x(N);
      for (int i = 0; i < N; ++i) {
        groesste = std::max(groesste, std::abs(spannung[i]));
        if (!fest[i]) rest = std::max(rest, std::abs(spannung[i])), x[i] = -spannung[i];
        // Rows and columns of prescribed strains become those of the identity, and their right
        // side is 0, so the solution leaves these strains alone.
        for (int j = 0; j < N; ++j) K[N * i + j] = fest[i] || fest[j] ? i == j : D[N * i + j];
      }
      // The state is taken over only when the iteration ends. Free stresses are measured against
      // the largest one, which makes the limit independent of the unit; after 30 steps it stops in
      // any case.
      if (rest < 1e-10 * groesste || schritt == 30) {
        zustand = danach;
        return schritt;
      }
      const int n = N, eins = 1;
      int info, tausch[N];
      dgesv_(&n, &eins, K.data(), &n, tausch, x.data(), &n, &info);
      for (int i = 0; i < N; ++i) dehnung[i] += x[i];
    }
  }
};

// Pulled to 0.5 % and pushed back to its first length, a bar, a shell and a solid with free sides give the same stresses.
template <int N>
void zug_und_druck(float einheit) {
  // The same two curves in both orders must give the same results. At 70, halfway between 20 and
  // 120, yielding starts at 150 and the slope is 750.
  const std::vector<float> bei_zwei_temperaturen = {200, 0, 20, 300, 0.1f, 20, 100, 0, 120, 150, 0.1f, 120},
                           heiss_zuerst = {100, 0, 120, 150, 0.1f, 120, 200, 0, 20, 300, 0.1f, 20};
  // Worked for the first case: stress = 200 + 2000 p and p = 0.005 - stress / 210000 give 210 / (1
  // + 2000 / 210000) = 208.0189. Pushed back, hardening 1 yields at -208.0189 and reaches -214.00;
  // hardening 2 keeps the range of 400, yields at 208.0189 - 400 = -191.98 and reaches -198.11.
  // The last curve goes on beyond its end with its last slope: 206 + 1000 * 0.0020095 = 208.0095.
  struct {
    int verfestigung;
    std::vector<float> kurve;
    double temperatur, zug, plastisch, zurueck;
  } const faelle[] = {{1, zwei_zeilen, 0, 208.0189, 0.0040094, -214.00},
                      {2, zwei_zeilen, 0, 208.0189, 0.0040094, -198.11},
                      {1, bei_zwei_temperaturen, 70, 153.203, 0.0042705, -155.849},
                      {2, bei_zwei_temperaturen, 70, 153.203, 0.0042705, -149.466},
                      {1, heiss_zuerst, 70, 153.203, 0.0042705, -155.849},
                      {2, heiss_zuerst, 70, 153.203, 0.0042705, -149.466},
                      {1, heiss_zuerst, 150, 102.2565, 0.00451306, std::nan("")},
                      {1, {200, 0, -275}, 0, 200, 0.0040476, -200},
                      {2, {200, 0, -275}, 0, 200, 0.0040476, -200},
                      {1, {200, 0, -275, 205, 0.001f, -275, 206, 0.002f, -275}, 0, 208.0095, 0.0040095, std::nan("")}};
  for (const auto& f : faelle) {
    modell_beginnen();
    Punkt<N> p(metall(f.verfestigung, f.kurve, einheit));
    p.temperatur = f.temperatur;
    EXPECT_LT(p.dehnen({{0, 0.005}}), 10);
    EXPECT_NEAR(p.spannung[0] / einheit, f.zug, 2e-3) << N << " " << f.temperatur;
    EXPECT_NEAR(p.zustand[0], f.plastisch, 1e-7);
    EXPECT_NEAR(p.zustand[1], f.plastisch, 1e-7);
    // Plastic flow keeps the volume, so each side shrinks by half the plastic elongation; a bar
    // does not record this.
    EXPECT_NEAR(p.zustand[3], N == 1 ? 0 : -f.plastisch / 2, 1e-7);
    p.dehnen({{0, 0}});
    // Written as a negated comparison because the expected value may be NaN: then the comparison
    // is false and the case passes unchecked.
    EXPECT_FALSE(std::abs(p.spannung[0] / einheit - f.zurueck) > 0.006) << N << " " << p.spannung[0] / einheit;
  }
}
TEST(Plastizitaet, StabSchaleUndSolidStimmenUeberein) {
  for (const float einheit : {1.f, 1e6f}) {
    zug_und_druck<1>(einheit);
    zug_und_druck<5>(einheit);
    zug_und_druck<6>(einheit);
  }
}

// Strained far in all directions, then turned and strained again: the tangent is the derivative of the stress.
template <int N>
void tangente_pruefen(int verfestigung) {
  modell_beginnen();
  Punkt<N> p(metall(verfestigung));
  const double hin[] = {0.01, -0.004, 0.002, 0.006, -0.003, 0.005}, her[] = {0.004, 0.002, 0.003, -0.007, 0.006, 0.001};
  std::copy_n(hin, N, p.dehnung.begin());
  p.auswerten();
  // Accepts the first strain, so that the second one starts with plastic strains already present.
  p.zustand = p.danach;
  std::copy_n(her, N, p.dehnung.begin());
  p.auswerten();
  // Makes sure the second strain flows as well; otherwise only the elastic matrix would be tested.
  EXPECT_GT(p.danach[0], p.zustand[0] + 0.001f);
  // A copy, since the evaluations below overwrite p.D.
  const std::array<double, N* N> D = p.D;
  for (int j = 0; j < N; ++j) {
    std::array<double, N> differenz{};
    for (const double h : {1e-7, -1e-7}) {
      p.dehnung[j] = her[j] + h;
      p.auswerten();
      // h carries its sign into the division, so the two passes add up to a central difference.
      for (int i = 0; i < N; ++i) differenz[i] += p.spannung[i] / (2 * h);
    }
    p.dehnung[j] = her[j];
    for (int i = 0; i < N; ++i) EXPECT_NEAR(D[N * i + j], differenz[i], 0.5) << N << " " << verfestigung << " " << i << j;
  }
}
TEST(Plastizitaet, TangenteIstAbleitungDerSpannung) {
  for (const int verfestigung : {1, 2}) {
    tangente_pruefen<1>(verfestigung);
    tangente_pruefen<5>(verfestigung);
    tangente_pruefen<6>(verfestigung);
  }
}

// A shell is a solid that is free to change its thickness, also when it is bent and sheared back and forth.
TEST(Plastizitaet, SchaleIstSolidMitFreierDicke) {
  for (const int verfestigung : {1, 2}) {
    modell_beginnen();
    const int m = metall(verfestigung);
    Punkt<5> schale(m);
    Punkt<6> solid(m);
    for (const double f : {1., -0.5, 0.8}) {
      // The third strain goes with f * f and keeps its sign while others reverse, so the path is
      // no mere scaling of one strain.
      const double e[] = {0.006 * f, 0.003, 0.004 * f * f, -0.002 * f, 0.003 * f};
      schale.dehnen({{0, e[0]}, {1, e[1]}, {2, e[2]}, {3, e[3]}, {4, e[4]}});
      // Component 2, the strain across the thickness, is not prescribed and adjusts until its
      // stress vanishes. The last three shell strains move up by one place.
      solid.dehnen({{0, e[0]}, {1, e[1]}, {3, e[2]}, {4, e[3]}, {5, e[4]}});
      for (int i = 0; i < 5; ++i)
        EXPECT_NEAR(schale.spannung[i], solid.spannung[plastische_stelle<5>(i)], 0.01) << verfestigung << i;
      for (int i = 0; i < 7; ++i) EXPECT_NEAR(schale.zustand[i], solid.zustand[i], 1e-7) << verfestigung << i;
    }
  }
}

// Held at rest, a body that has yielded bears what its plastic strains leave. Where these are linear in space the stress is right
// at every output point, but an element with one point has one value.
TEST(Plastizitaet, SpannungenAnDenAusgabepunkten) {
  // The shear modulus E / (2 (1 + 0.3)). With no displacement a plastic shear g leaves the stress
  // -G * g.
  constexpr double G = 210000 / 2.6;
  for (const int typ : {106, 107, 109, 110, 112, 113, 212}) {
    SCOPED_TRACE(typ);
    modell_beginnen();
    plastizitaet_definieren();
    const int haupttyp = typ == 212 ? 112 : typ, anzahl = elementgestalt(typ).knoten;
    std::vector<int> liste;
    std::vector<std::array<double, 3>> orte(anzahl);
    for (int k = 0; k < anzahl; ++k) {
      // The nodes lie at their own local coordinates, so local and global places agree and the
      // field can be evaluated at either.
      knotenstuetzstellen_bestimmen(3, haupttyp, k, &orte[k][0], &orte[k][1], &orte[k][2]);
      liste.push_back(knoten(orte[k][0], orte[k][1], orte[k][2]));
    }
    const int e = element(typ, section(PROPERTY_SOLID, metall(1)), liste);
    knotenwerte_anlegen(3);
    plastizitaet_vorbereiten();
    const auto feld = [](const double* x) { return 0.001 + 0.002 * x[0] - 0.003 * x[1] + 0.001 * x[2]; };
    const auto xy = [e](int art, int nummer) {
      float werte[12];
      solid_elementergebnisse(art, nummer, e, werte);
      EXPECT_NEAR(werte[0], 0, 1e-4);
      return werte[3];
    };
    const Plastizitaetsfeld f = plastizitaetsfeld_bestimmen(e);
    ASSERT_EQ(f.punkte, typ == 212 ? 1 : elementgestalt(typ).punkte);
    double mittel = 0;
    for (int p = 0; p < f.punkte; ++p) {
      double x[3], gewicht;
      solid_stuetzstellen(&anzahl, p, f.punkte, &x[0], &x[1], &x[2], &gewicht);
      // Marks the point as having yielded; the plastic shear itself stands in place 4.
      f.punkt(p).jetzt[0] = 0.001f;
      f.punkt(p).jetzt[4] = static_cast<float>(feld(x));
      mittel += feld(x) / f.punkte;
      EXPECT_NEAR(xy(3, p + 1), -G * feld(x), 1e-3);
    }
    // With one point there is nothing to extrapolate from, so each node of type 212 shows that
    // point's value.
    for (int k = 0; k < anzahl; ++k) EXPECT_NEAR(xy(2, k + 1), -G * (typ == 212 ? mittel : feld(orte[k].data())), 1e-2) << k;
    EXPECT_NEAR(xy(1, 1), -G * mittel, 1e-3);
  }
}

// The face of a layer takes the line through the two points beside it if both have yielded, else what the outer one bears. Where
// that is elastic, so is the face.
TEST(Plastizitaet, SpannungenAnDenSchalenflaechen) {
  constexpr double G = 210000 / 2.6, gauss[] = {0.0469100770, 0.2307653449, 0.5, 0.7692346551, 0.9530899230};
  for (const int typ : {103, 104, 105, 191, 203, 204}) {
    modell_beginnen();
    plastizitaet_definieren();
    const int p = section(PROPERTY_SCHALE, -1), m = metall(1);
    // Sixteen words, four for each layer: thickness, points, material and a 0. The third layer has
    // a single point.
    const int schichten[] = {16, float2integer(1), 5, m, 0, float2integer(1), 5, m, 0, float2integer(1), 1, m,
                             0,  float2integer(1), 5, m, 0};
    propertywerte_schreiben(schichten);
    const Schalennetz netz(typ, 1, 1, p, [](double x, double y) { return Ort{x, y, 0}; });
    const Plastizitaetsfeld f = plastizitaetsfeld_bestimmen(1);
    const auto fliessen = [&f](int punkt, int schicht, int t, double dehnung) {
      float* zustand = f.punkt(punkt, schicht, t).jetzt;
      zustand[0] = 0.001f, zustand[4] = static_cast<float>(dehnung);
    };
    for (int punkt = 0; punkt < f.punkte; ++punkt) {
      // Layer by layer: the first is linear and reaches 0 and 0.001 at its faces. In the second,
      // points 0 and 3 have yielded: its lower face takes 0.002 from the outer point alone, its
      // upper one is 0 because point 4 is elastic. The single point of the third serves both
      // faces, and the fourth stays elastic.
      for (int t = 0; t < 5; ++t) fliessen(punkt, 0, t, 0.001 * gauss[t]);
      for (const int t : {0, 3}) fliessen(punkt, 1, t, 0.002);
      fliessen(punkt, 2, 0, 0.003);
    }
    const double soll[] = {0, 0.001, 0.002, 0, 0.003, 0.003, 0, 0};
    for (int flaeche = 1; flaeche <= 8; ++flaeche)
      for (int art = 1; art <= 3; ++art) {
        float werte[12];
        schale_elementergebnisse(art, flaeche, art == 1 ? 1 : 3, 1, werte);
        EXPECT_NEAR(werte[3], -G * soll[flaeche - 1], 1e-3) << typ << " " << flaeche << " " << art;
      }
  }
}

// All threads count into the same two slots.
TEST(Plastizitaet, ZaehlerMitMehrerenFaeden) {
  modell_beginnen();
  const int m = metall(1);
  faeden_setzen(4);
  parallel_schleife(1, 4000, 10, [&](long long von, long long bis) {
    for (long long i = von; i <= bis; ++i) {
      const float vorher[3] = {};
      float jetzt[3];
      // The modulus is replaced by the tangent during the call, so it is set anew in each pass. A
      // strain of 0.005 would give 1050 elastically, far above 200, so each pass yields and is
      // counted.
      double E = 210000, spannung, dehnung = 0.005;
      plastische_spannung<1>(m, 0, &dehnung, {vorher, jetzt}, &E, &spannung);
    }
  });
  faeden_setzen(0);
  EXPECT_EQ(parameter_lesen(P_PLASTISCH_KONVERGIERT), 4000);
  EXPECT_EQ(parameter_lesen(P_PLASTISCH_NICHT_KONVERGIERT), 0);
}

// A block on rollers under a force: loaded until it yields, unloaded, and loaded again no further. The first iteration of a
// step goes by the elastic matrix, and what it strains too far is forgotten.
TEST(Plastizitaet, BlockBehaeltNachDemEntlastenSeineDehnung) {
  for (const int typ : {112, 212, 113}) {
    SCOPED_TRACE(typ);
    modell_beginnen();
    plastizitaet_definieren();
    std::vector<int> liste;
    for (int k = 0; k < elementgestalt(typ).knoten; ++k) {
      double x[3];
      knotenstuetzstellen_bestimmen(3, typ == 212 ? 112 : typ, k, &x[0], &x[1], &x[2]);
      liste.push_back(knoten(x[0], x[1], x[2]));
    }
    const int e = element(typ, section(PROPERTY_SOLID, metall(1)), liste);
    knotenwerte_anlegen(3);
    Rechnung r(3);
    // Nodes on the three coordinate planes cannot leave them but slide within them, so the block
    // contracts freely and its stress stays uniaxial.
    for (int k = 1; k <= knoten_anzahl(); ++k)
      for (int d = 0; d < 3; ++d)
        if (knotenkoordinaten(k)[d] == 0) r.vorgeben(k, d, 0);
    parameter_schreiben(306, 8);
    // 220 exceeds the yield stress by 20, which takes 20 / 2000 = 0.01 of plastic strain plus 220
    // / 210000 of elastic strain. Unloading leaves the 0.01, and loading to 220 again adds no
    // more.
    for (const auto& [schritt, spannung, dehnung] :
         {std::tuple{1, 220., 0.01 + 220. / 210000}, {2, 0., 0.01}, {3, 220., 0.01 + 220. / 210000}}) {
      parameter_schreiben(401, schritt);
      strukturelemente_vorbereiten();
      // Loads are totals and not increments, so those of the last step are cleared first.
      std::fill(r.lasten.begin(), r.lasten.end(), 0);
      for (int k = 1; k <= knoten_anzahl(); ++k)
        if (const float* x = knotenkoordinaten(k); x[0] == 1) {
          const bool ecke = x[1] != 0.5f && x[2] != 0.5f;
          // Shares of a uniform stress on a face of area 1: four corners with 1 / 4 each, or with
          // edge nodes 4 * (-1 / 12) + 4 * (1 / 3) = 1.
          r.last(k, 0, spannung * (typ != 113 ? 1. / 4 : ecke ? -1. / 12 : 1. / 3));
        }
      for (int i = 1; i <= 4; ++i) {
        parameter_schreiben(403, i);
        r.iterieren(1);
      }
      // The block has unit length, so the displacement of its loaded face equals the strain.
      EXPECT_NEAR(knotenberechnungsgroessen(2)[0], dehnung, 2e-7) << schritt;
      float werte[12];
      solid_elementergebnisse(2, 3, e, werte);
      EXPECT_NEAR(werte[0], spannung, 0.02);
      EXPECT_NEAR(werte[1], 0, 0.02);
    }
  }
}

}  // namespace
}  // namespace korvex
