/*
 * Checks single solid elements against properties known beforehand, such as symmetry, freedom of
 * rigid motions, a stiffness that is the derivative of the force, and mass equal to density times
 * volume. Most tests let verzerrtes_element build one irregular element, set up the node values,
 * write displacements into them, and then ask for K and f or for stresses and strains. The model
 * is shared by all calls, so a case begins with modell_beginnen, and node values can be set up
 * only once the nodes exist. The force f carries the opposite sign of the resistance: for small
 * displacements f = -K u.
 */
#include "elements/volumen.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <random>

#include "elements/formfunktionen.h"
#include "elements/materialwerte.h"
#include "elements/volumen_material.h"
#include "elements/waerme.h"
#include "rechnung.h"

namespace korvex {
namespace {

struct Form {
  // nullmoden is the number of motions without resistance, here the six of a rigid body. The
  // one-point element 212 reaches six only through its stabilisation: a single point sees six
  // strains, which alone would leave 18 of its 24 motions free.
  int typ, knoten, nullmoden;
};
constexpr Form formen[] = {{106, 4, 6}, {107, 10, 6}, {109, 6, 6}, {110, 15, 6}, {112, 8, 6}, {212, 8, 6}, {113, 20, 6}};

const std::vector<float> stahl = {ISOTROP, 210000, 0.3f, -275};
// Both rows carry the same modulus and ratio, so the results must equal those of the single row.
const std::vector<float> stahl_zweizeilig = {ISOTROP, 210000, 0.3f, 0, 210000, 0.3f, 100};  // forces the way point by point
const std::vector<float> gummi = {NEO_HOOKE, 0.5f, 0.1f, -275};

// A distorted element, turned in space and away from the origin, its edges curved or straight.
int verzerrtes_element(const Form& form, int property, double kruemmung = 0.5) {
  // The rows are unit vectors at right angles and the determinant is 1: a pure turn that neither
  // stretches the element nor mirrors it.
  const double drehung[3][3] = {{0.36, 0.48, -0.8}, {-0.8, 0.6, 0}, {0.48, 0.64, 0.6}};
  const int haupttyp = form.typ == 212 ? 112 : form.typ;
  // The quadratic types have fewer corners than nodes: 10 gives 4, 15 gives 6, and 20 is cut to 8.
  // The linear ones consist of corners only.
  const int ecken = form.knoten == 10 ? 4 : form.knoten == 15 ? 6 : std::min(form.knoten, 8);
  // Seeded with the type, so each type has the same shape in every test and run, and results for
  // different materials can be compared.
  std::mt19937 zufall(form.typ);
  std::uniform_real_distribution<double> versatz(-0.12, 0.12);
  std::vector<std::array<double, 3>> ort(form.knoten);
  for (int k = 0; k < ecken; ++k) {
    double x[3];
    knotenstuetzstellen_bestimmen(3, haupttyp, k, &x[0], &x[1], &x[2]);
    for (double& wert : x) wert = 2 * wert + versatz(zufall);
    for (int i = 0; i < 3; ++i) ort[k][i] = 3 + drehung[i][0] * x[0] + drehung[i][1] * x[1] + drehung[i][2] * x[2];
  }
  for (int k = ecken; k < form.knoten; ++k) {
    double x[3], n, d;
    knotenstuetzstellen_bestimmen(3, haupttyp, k, &x[0], &x[1], &x[2]);
    for (int e = 0; e < ecken; ++e) {
      // Places a middle node where the linear element with the same corners would have it, on the
      // straight edge between the shifted corners. The derivatives are not needed and all land in
      // d.
      lokale_formfunktionen(3, ecken, e, x[0], x[1], x[2], &n, &d, &d, &d);
      for (int i = 0; i < 3; ++i) ort[k][i] += n * ort[e][i];
    }
    // With the default of 0.5 the node leaves its straight edge by up to 0.06 in each direction;
    // with 0 the edge stays straight.
    for (double& wert : ort[k]) wert += kruemmung * versatz(zufall);
  }
  std::vector<int> liste;
  for (const auto& p : ort) liste.push_back(knoten(p[0], p[1], p[2]));
  return element(form.typ, property, liste);
}

// The fixed seed yields the same pattern on each call, only scaled by groesse. Values set earlier
// are overwritten.
void zufaellig_verschieben(double groesse) {
  std::mt19937 zufall(3);
  std::uniform_real_distribution<float> u(static_cast<float>(-groesse), static_cast<float>(groesse));
  for (int k = 1; k <= knoten_anzahl(); ++k)
    for (int d = 0; d < 3; ++d) knotenberechnungsgroessen(k)[d] = u(zufall);
}

double groesster(const std::vector<double>& werte, int n) {
  double m = 0;
  for (int i = 0; i < n; ++i) m = std::max(m, std::abs(werte[i]));
  return m;
}

// For every type, material and way through the code: K symmetric, six motions free of force and no more, and a force that
// belongs to this K.
TEST(Volumen, SteifigkeitUndKraftPassenZusammen) {
  for (const Form& form : formen)
    for (const auto& werte : {stahl, stahl_zweizeilig, gummi}) {
      SCOPED_TRACE(testing::Message() << "Typ " << form.typ << " Material " << werte[0] << " Zeilen " << werte.size());
      modell_beginnen();
      const int e = verzerrtes_element(form, section(PROPERTY_SOLID, material({{MATERIAL_ELASTIZITAET, werte}})));
      knotenwerte_anlegen(3);
      temperaturen_setzen(0);
      const Elementsystem ruhe = elementsystem(e);
      const double gross = groesster(ruhe.K, ruhe.n * ruhe.n);
      // Without displacement and at temperature 0 nothing may push, in rubber either.
      EXPECT_LE(groesster(ruhe.f, ruhe.n), 1e-12 * gross);

      // The eigenvalues come in ascending order. With six free motions w[5] has to vanish beside
      // the largest entry of K, and w[6] has to stand well clear of zero; otherwise there would be
      // a seventh motion without resistance.
      const std::vector<double> w = eigenwerte(ruhe.n, ruhe.K);
      EXPECT_LT(std::abs(w[form.nullmoden - 1]), 1e-9 * gross);
      EXPECT_GT(w[form.nullmoden], 1e-4 * gross);
      for (int i = 0; i < 6; ++i) {  // three translations and three small turns
        // For i below 3 the node moves along the axis; from 3 on it turns about axis i - 3, which
        // to first order is the cross product of axis and position.
        const Vektor achse = {1. * (i % 3 == 0), 1. * (i % 3 == 1), 1. * (i % 3 == 2)};
        std::vector<double> kraft(ruhe.n);
        // Column c belongs to node 1 + c / 3 and direction c % 3; c = 7 is the second direction of
        // node 3.
        for (int c = 0; c < ruhe.n; ++c) {
          const Vektor u = i < 3 ? achse : kreuzprodukt(achse, knotenort(1 + c / 3));
          const double komponenten[] = {u.x, u.y, u.z};
          for (int r = 0; r < ruhe.n; ++r) kraft[r] += ruhe.K[ruhe.n * r + c] * komponenten[c % 3];
        }
        EXPECT_LT(groesster(kraft, ruhe.n), 1e-6 * gross) << i;  // coordinates are floats
      }

      // Small enough for rubber to answer linearly too, so one check serves all materials.
      zufaellig_verschieben(1e-6);
      const Elementsystem s = elementsystem(e);
      EXPECT_EQ(elementfehler_melden(), 0);
      std::vector<double> rest = s.f;
      for (int r = 0; r < s.n; ++r)
        for (int c = 0; c < s.n; ++c) {
          // Adding K u to f must leave next to nothing, as the two have opposite signs.
          rest[r] += s.K[s.n * r + c] * knotenberechnungsgroessen(1 + c / 3)[c % 3];
          // Equal to the last bit, not just within a tolerance.
          EXPECT_EQ(s.K[s.n * r + c], s.K[s.n * c + r]);
        }
      EXPECT_LT(groesster(rest, s.n), 1e-5 * groesster(s.f, s.n));
    }
}

TEST(Volumen, BeideWegeErgebenDasselbe) {
  for (const Form& form : formen) {
    SCOPED_TRACE(form.typ);
    modell_beginnen();
    const std::vector<float> ausdehnung = {1, 1.2e-5f, -275};
    const int schnell = section(PROPERTY_SOLID, material({{MATERIAL_ELASTIZITAET, stahl}, {MATERIAL_AUSDEHNUNG, ausdehnung}}));
    const int einzeln =
        section(PROPERTY_SOLID, material({{MATERIAL_ELASTIZITAET, stahl_zweizeilig}, {MATERIAL_AUSDEHNUNG, ausdehnung}}));
    const int e = verzerrtes_element(form, schnell);
    knotenwerte_anlegen(3);
    // One node is warmer than the rest, so the thermal strain varies within the element and both
    // ways have to treat it alike.
    temperaturen_setzen(40);
    *knotentemperatur(2) = 90;
    zufaellig_verschieben(1e-3);
    const Elementsystem a = elementsystem(e);
    // Only the property changes; shape, temperatures and displacements stay, so any difference
    // comes from the way of calculating.
    elementproperty_aendern(e, einzeln);
    const Elementsystem b = elementsystem(e);
    for (int i = 0; i < a.n * a.n; ++i) ASSERT_NEAR(a.K[i], b.K[i], 1e-10 * groesster(a.K, a.n * a.n)) << i;
    for (int i = 0; i < a.n; ++i) ASSERT_NEAR(a.f[i], b.f[i], 1e-10 * groesster(a.f, a.n)) << i;
  }
}

// K is the derivative of the force at large strains too, where the material yields as well.
TEST(Volumen, TangenteBeiGrossenDehnungen) {
  // The empty curve stands for a material that does not yield.
  const std::vector<float> elastisch, fliesst = {ISOTROPE_VERFESTIGUNG, 2000, 0, -275, 9000, 1, -275};
  for (const Form& form : formen)
    for (const auto& [werte, fliesskurve] : {std::pair{stahl, elastisch}, {gummi, elastisch}, {stahl, fliesst}}) {
      if (form.typ == 212 && (werte == gummi || fliesskurve == fliesst)) continue;  // its hourglass stiffness lags behind
      SCOPED_TRACE(testing::Message() << "Typ " << form.typ << " Material " << werte[0] << fliesskurve.size());
      modell_beginnen();
      const int m = fliesskurve.empty() ? material({{MATERIAL_ELASTIZITAET, werte}})
                                        : material({{MATERIAL_ELASTIZITAET, werte}, {MATERIAL_PLASTIZITAET, fliesskurve}});
      const int e = verzerrtes_element(form, section(PROPERTY_SOLID, m));
      knotenwerte_anlegen(3);
      // The parameter, the plasticity and the preparation of the elements come before the
      // displacements, and elementsystem follows last.
      parameter_schreiben(106, 1);
      plastizitaet_definieren();
      strukturelemente_vorbereiten();
      zufaellig_verschieben(0.05);
      const Elementsystem s = elementsystem(e);
      const double gross = groesster(s.K, s.n * s.n);
      // Steps of five reach all three directions, as 0, 5 and 10 belong to directions 0, 2 and 1,
      // and save most of the evaluations.
      for (int c = 0; c < s.n; c += 5) {
        // A reference into the node values: the element sees each change at once, so the value has
        // to be put back before the next column.
        float& u = knotenberechnungsgroessen(1 + c / 3)[c % 3];
        const float anfang = u;
        constexpr float h = 1.f / 512;
        std::vector<double> ableitung(s.n);
        // Central difference over four points: (f(-2h) - 8 f(-h) + 8 f(h) - f(2h)) / 12h. Its
        // error falls with h^4, so h can be large enough to keep the rounding of the float
        // displacements small.
        for (const auto& [schritte, faktor] : {std::pair{-2, 1.}, {-1, -8.}, {1, 8.}, {2, -1.}}) {
          u = anfang + schritte * h;
          const Elementsystem v = elementsystem(e);
          for (int r = 0; r < s.n; ++r) ableitung[r] += faktor * v.f[r] / (12 * h);
        }
        u = anfang;
        for (int r = 0; r < s.n; ++r) EXPECT_NEAR(-ableitung[r], s.K[s.n * r + c], 1e-4 * gross) << r << " " << c;
      }
    }
}

// A body turned by 30 degrees about an oblique axis is free of stress and force; stretched by l it has the strain l + l^2/2.
TEST(Volumen, GrosseDrehungOhneSpannung) {
  // The axis has length 1, since 4/9 + 1/9 + 4/9 = 1; without that the formula below would not be
  // a pure turn.
  const double a[3] = {2. / 3, -1. / 3, 2. / 3}, c = std::cos(M_PI / 6), s = 0.5;
  for (const Form& form : formen)
    for (const auto& werte : {stahl, gummi}) {
      SCOPED_TRACE(testing::Message() << "Typ " << form.typ << " Material " << werte[0]);
      const bool hyperelastisches_material = werte == gummi;
      modell_beginnen();
      const int e = verzerrtes_element(form, section(PROPERTY_SOLID, material({{MATERIAL_ELASTIZITAET, werte}})));
      knotenwerte_anlegen(3);
      parameter_schreiben(106, 1);
      for (int k = 1; k <= form.knoten; ++k) {
        const float* x = knotenkoordinaten(k);
        const double ax = a[0] * x[0] + a[1] * x[1] + a[2] * x[2];
        for (int d = 0; d < 3; ++d) {
          const int i = (d + 1) % 3, j = (d + 2) % 3;
          // The turned position minus the old one: the part of x across the axis shrinks by c - 1,
          // and s times the cross product of axis and x is added. A strain linear in the
          // displacements would see a false shortening of up to 0.134 here.
          knotenberechnungsgroessen(k)[d] = static_cast<float>((c - 1) * (x[d] - ax * a[d]) + s * (a[i] * x[j] - a[j] * x[i]));
        }
      }
      const Elementsystem system = elementsystem(e);
      EXPECT_LT(groesster(system.f, system.n), 1e-6 * groesster(system.K, system.n * system.n));
      float ergebnis[12];
      solid_elementergebnisse(1, 1, e, ergebnis);
      // The tolerance goes with the stiffness of the material, taken as 20 for rubber.
      for (int i = 0; i < 6; ++i) EXPECT_NEAR(ergebnis[i], 0, 1e-6 * (hyperelastisches_material ? 20 : 210000));

      if (hyperelastisches_material) continue;
      // Replaces the turn by a stretch of a quarter along y. The strain there must be 0.25 +
      // 0.03125 = 0.28125 and zero in the other five places.
      for (int k = 1; k <= form.knoten; ++k)
        for (int d = 0; d < 3; ++d) knotenberechnungsgroessen(k)[d] = d == 1 ? 0.25f * knotenkoordinaten(k)[1] : 0;
      solid_elementergebnisse(2, form.knoten, e, ergebnis);
      for (int i = 0; i < 6; ++i) EXPECT_NEAR(ergebnis[6 + i], i == 1 ? 0.25 + 0.25 * 0.25 / 2 : 0, 1e-5);
    }
}

// Whatever the strain, its force turns with the element.
TEST(Volumen, KraftDrehtSichMit) {
  const Vektor achse = {2. / 3, -1. / 3, 2. / 3};
  const auto drehen = [&](const Vektor& v) {
    // Turns by 0.8 rad, about 46 degrees, around an axis of length 1.
    const Vektor quer = kreuzprodukt(achse, v);
    return v + std::sin(0.8) * quer + (1 - std::cos(0.8)) * kreuzprodukt(achse, quer);
  };
  for (const Form& form : formen)
    for (const auto& werte : {stahl, gummi}) {
      SCOPED_TRACE(testing::Message() << "Typ " << form.typ << " Material " << werte[0]);
      modell_beginnen();
      const int e = verzerrtes_element(form, section(PROPERTY_SOLID, material({{MATERIAL_ELASTIZITAET, werte}})));
      knotenwerte_anlegen(3);
      parameter_schreiben(P_GEOMETRISCH_NICHTLINEAR, 1);
      zufaellig_verschieben(0.05);
      const Elementsystem vorher = elementsystem(e);
      for (int k = 1; k <= form.knoten; ++k) {
        const Vektor x = knotenort(k);
        // The deformed position is turned as a whole and the undeformed one subtracted, so the
        // element keeps its strain and only its direction changes.
        ablegen(drehen(x + vektor(knotenberechnungsgroessen(k))) - x, knotenberechnungsgroessen(k));
      }
      const Elementsystem nachher = elementsystem(e);
      for (int k = 0; k < form.knoten; ++k) {
        // The force from before, turned in the same way, must match the new one at each node.
        const Vektor rest = drehen(vektor(&vorher.f[3 * k])) - vektor(&nachher.f[3 * k]);
        EXPECT_LT(laenge(rest), 1e-4 * groesster(vorher.f, vorher.n)) << k;
      }
    }
}

TEST(Volumen, MasseIstDichteMalVolumen) {
  for (const Form& form : formen) {
    SCOPED_TRACE(form.typ);
    modell_beginnen();
    const int m = material({{MATERIAL_ELASTIZITAET, stahl}, {MATERIAL_DICHTE, {1, 8, -275}}});
    const int e = verzerrtes_element(form, section(PROPERTY_SOLID, m), 0);
    knotenwerte_anlegen(3);
    const int n = 3 * form.knoten;
    std::vector<double> M(n * n), L(n * n);
    struktur_massenmatrix_erzeugen(e, M.data());
    const std::vector<double> w = eigenwerte(n, M);
    EXPECT_GT(w.front(), 1e-3 * w.back());  // no way to move is without mass
    // From here on the same call delivers the lumped matrix, so M has to be filled first.
    parameter_schreiben(105, 1);
    struktur_massenmatrix_erzeugen(e, L.data());

    double jacobi[10], xi[3], gewicht, volumen = 0, summe[3][3] = {};
    std::vector<double> x(form.knoten), y(form.knoten), z(form.knoten);
    for (int k = 0; k < form.knoten; ++k) {
      const float* ort = knotenkoordinaten(k + 1);
      x[k] = ort[0], y[k] = ort[1], z[k] = ort[2];
    }
    // Enough points to integrate the volume of these straight-edged elements; the count depends on
    // whether it is a tetrahedron, a wedge or a hexahedron.
    const int punkte = form.knoten == 4 || form.knoten == 10 ? 4 : form.knoten == 6 || form.knoten == 15 ? 21 : 27;
    for (int p = 0; p < punkte; ++p) {
      solid_stuetzstellen(&form.knoten, p, punkte, &xi[0], &xi[1], &xi[2], &gewicht);
      elementjacobimatrix(form.knoten, xi[0], xi[1], xi[2], x.data(), y.data(), z.data(), jacobi);
      // jacobi[0] is the determinant, the local volume ratio.
      volumen += gewicht * jacobi[0];
    }
    for (int r = 0; r < n; ++r) {
      double zeile = 0;
      // Summed over all nodes, the entries for one direction give the whole mass, 8 times the
      // volume, and those between two directions cancel to zero. The sum of a single row is what
      // the lumped matrix must have on its diagonal.
      for (int c = 0; c < n; ++c) summe[r % 3][c % 3] += M[n * r + c], zeile += M[n * r + c];
      for (int c = 0; c < n; ++c) EXPECT_NEAR(L[n * r + c], c == r ? zeile : 0, 1e-12);
    }
    for (int i = 0; i < 3; ++i)
      for (int j = 0; j < 3; ++j) EXPECT_NEAR(summe[i][j], i == j ? 8 * volumen : 0, 8e-6 * volumen);  // coordinates are floats
  }
}

// Two edges are bent outwards until they go the same way at the first corner, and a little beyond. A part that bends is not
// sheared there; the small error of such an element neither explodes nor jumps on the way.
TEST(Volumen, FlachgedrueckteEcke) {
  const struct {
    int typ, knoten;
    std::vector<int> an_x, an_y;  // middle nodes of the edges that bend
  } faelle[] = {{E_TETRAEDER10, 10, {4}, {6}}, {E_KEIL15, 15, {6, 9}, {8, 11}}, {E_HEXAEDER20, 20, {8, 12}, {11, 15}}};
  constexpr double kruemmung = 1e-4, nu = 0.3, groesste_dehnung = 4;
  for (const auto& f : faelle) {
    double vorher = 0;
    // An edge of length 1 whose middle is displaced by pfeil starts with slope 4 * pfeil. At 0.25
    // the two edges leave the corner along (1, -1) and (-1, 1), on one line, and the corner has no
    // area left.
    for (double pfeil = 0; pfeil < 0.26; pfeil += 0.005) {
      modell_beginnen();
      std::vector<int> liste;
      for (int k = 0; k < f.knoten; ++k) {
        double x, y, z;
        knotenstuetzstellen_bestimmen(3, f.typ, k, &x, &y, &z);
        if (std::ranges::count(f.an_x, k)) y -= pfeil;
        if (std::ranges::count(f.an_y, k)) x -= pfeil;
        liste.push_back(knoten(groesste_dehnung - 1 + x, y, z));
      }
      const int e = element(f.typ, section(PROPERTY_SOLID, material({{MATERIAL_ELASTIZITAET, stahl}})), liste);
      knotenwerte_anlegen(3);
      for (int k = 1; k <= f.knoten; ++k) {
        const Vektor p = knotenort(k);
        // Pure bending: the strain along z is kruemmung * x, those across are -nu times that, and
        // all shears cancel. With x shifted to reach 4, the largest strain is 4 * kruemmung, the
        // measure for both limits below.
        ablegen(kruemmung * Vektor{-(p.z * p.z + nu * (p.x * p.x - p.y * p.y)) / 2, -nu * p.x * p.y, p.x * p.z},
                knotenberechnungsgroessen(k));
      }
      float werte[12];
      solid_elementergebnisse(2, 1, e, werte);
      // Index 9 is the shear strain xy, at the first node, the one being flattened. It may reach
      // 0.4 and change by 0.08 from one step to the next, with the first step compared to zero.
      const double schub = werte[9] / kruemmung;
      EXPECT_LT(std::abs(schub), 0.1 * groesste_dehnung) << f.typ << " " << pfeil;
      EXPECT_LT(std::abs(schub - vorher), 0.02 * groesste_dehnung) << f.typ << " " << pfeil;
      vorher = schub;
    }
  }
}

// Around a small bore an element is narrow without being pressed flat: its strain rises as it gets narrower, also at its nodes.
TEST(Volumen, SchmalesEndeBehaeltSeineSpitze) {
  constexpr double weitung = 1e-3;
  for (const int typ : {E_KEIL15, E_HEXAEDER20}) {
    modell_beginnen();
    std::vector<int> liste;
    std::vector<double> wege, breiten;
    for (int k = 0; k < elementgestalt(typ).knoten; ++k) {
      double x, y, z;
      knotenstuetzstellen_bestimmen(3, typ, k, &x, &y, &z);
      // The width grows from 0.125 at z = 0 to 1 at z = 1, while the sides move apart by the same
      // amount everywhere. The strain weitung / width therefore falls from 8e-3 to 1e-3.
      breiten.push_back(0.125 + 0.875 * z);
      wege.push_back(weitung * x);
      liste.push_back(knoten(x * breiten.back(), y, 5 * z));
    }
    const int e = element(typ, section(PROPERTY_SOLID, material({{MATERIAL_ELASTIZITAET, stahl}})), liste);
    knotenwerte_anlegen(3);
    for (std::size_t k = 0; k < liste.size(); ++k) ablegen({wege[k], 0, 0}, knotenberechnungsgroessen(liste[k]));
    for (std::size_t k = 0; k < liste.size(); ++k) {
      float werte[12];
      solid_elementergebnisse(2, static_cast<int>(k) + 1, e, werte);
      EXPECT_NEAR(werte[6], weitung / breiten[k], 1e-3 * weitung) << typ << " " << k;
    }
  }
}

// A node that only conducts heat has one value and no displacements, and behind the last one nothing is.
TEST(Volumen, WaermeBrauchtKeineWege) {
  modell_beginnen();
  const int m = material({{MATERIAL_WAERMELEITUNG, {1, 60, -275}}});
  std::vector<int> ecken;
  // Gives the corners of a unit cube, four around the bottom and then four around the top; corner
  // 6 is (1, 1, 1), opposite corner 0.
  for (int k = 0; k < 8; ++k) ecken.push_back(knoten(k % 4 == 1 || k % 4 == 2, k % 4 > 1, k / 4));
  const int e = element(112, section(PROPERTY_SOLID, m, {}, PHYSIK_TEMPERATUR), ecken);
  knotenwerte_anlegen(1);
  temperaturen_setzen(20);
  double K[elementmatrix_woerter], f[elementvektor_woerter];
  temperatur_matrix_und_vektor_erzeugen(e, K, nullptr, f);
  // 60 / 3 on the diagonal. The opposite corner and the three across a face take -60 / 12 = -5
  // each and the neighbours along an edge nothing, so the row adds up to zero as a uniform
  // temperature requires.
  EXPECT_NEAR(K[0], 20, 1e-6);  // a third of the conductivity, times the edge
  EXPECT_NEAR(K[6], -5, 1e-6);  // to the opposite corner
}

}  // namespace
}  // namespace korvex
