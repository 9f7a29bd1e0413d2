/*
 * Computes the weights with which a reference node depends on other nodes, and checks them in two
 * ways. gewichte() sends points through a complete constraint record, for comparison with known
 * numbers or with the point that the weights must reproduce. The tests of curved faces skip the
 * record and fill a Formpunkte directly: place 0 holds the point sought, the nodes follow from 1,
 * while arrays of weights start at 0. Random shapes use fixed seeds, so a failure can be repeated.
 */
#include "mesh/mpcgewichte.h"

#include <gtest/gtest.h>

#include <array>
#include <cmath>
#include <random>
#include <vector>

#include "model/knoten.h"
#include "model/mathe.h"
#include "model/mpc.h"

using namespace korvex;

namespace {

struct Punkt {
  float x, y, z;
};

// The weights that a reference node (the first point) gives to the others.
std::vector<float> gewichte(int modus, const std::vector<Punkt>& punkte) {
  // Numbering restarts with each call, so the points become nodes 1, 2, 3 and so on.
  daten_initialisieren();
  std::vector<int> satz = {MPC_RBE3, 7, 0, 1, 2 * static_cast<int>(punkte.size())};
  // Coordinates are passed as one array that begins at x, so x, y and z must stay adjacent and in
  // this order. Weights travel as the bits of a float inside the integer record.
  for (const Punkt& p : punkte) satz.insert(satz.end(), {knoten_schreiben(knoten_anzahl() + 1, &p.x), float2integer(0)});
  mpc_gewichtung(modus, satz.data());
  std::vector<float> w;
  // Five header entries and the pair of the reference node come first, so entry 7 is the first
  // other node and entry 8 its weight.
  for (std::size_t i = 8; i < satz.size(); i += 2) w.push_back(integer2float(satz[i]));
  return w;
}

}  // namespace

TEST(Mpcgewichte, Faelle) {
  const Punkt a = {0, 0, 0}, b = {1, 0, 0}, c = {1, 1, 0}, d = {0, 1, 0};
  // In the square, the point (0.25, 0.5) gives a 0.75 * 0.5 = 0.375 and b 0.25 * 0.5 = 0.125.
  // Beyond the end of a line the far node keeps 1e-4, where plain extrapolation would give -4 and
  // 5. Weights by distance follow (1 - d / sum) / (n - 1): distances 0, 1 and 3 give 0.5, 0.375
  // and 0.125. An unknown mode leaves the zeros of the record.
  const struct {
    int modus;
    std::vector<Punkt> punkte;
    std::vector<float> gewichte;
  } faelle[] = {
      {GEWICHT_INTERPOLIERT, {{0.25f, 0.5f, 0}, a, b, c, d}, {0.375f, 0.125f, 0.125f, 0.375f}},
      {GEWICHT_INTERPOLIERT, {{0.25f, 0.5f, 0}, a, c, b, d}, {0.375f, 0.125f, 0.125f, 0.375f}},  // crossed order
      {GEWICHT_INTERPOLIERT, {{0.25f, 0.5f, 3}, a, b, d}, {0.25f, 0.25f, 0.5f}},                 // above a triangle
      {GEWICHT_INTERPOLIERT, {{5, 0, 0}, a, b}, {1e-4f, 1}},
      {GEWICHT_INTERPOLIERT, {{5, 0, 0}, a}, {1}},
      {GEWICHT_INTERPOLIERT, {{0, 0, 0}, a, b, {3, 0, 0}}, {0.5f, 0.375f, 0.125f}},  // on a line: by distance
      {GEWICHT_ABSTAND, {{0, 0, 0}, b, {3, 0, 0}}, {0.75f, 0.25f}},
      {GEWICHT_ABSTAND, {{2, 0, 0}, b}, {1}},
      {GEWICHT_ABSTAND, {a, a, a}, {0.5f, 0.5f}},
      {GEWICHT_EINS, {a, b, c, d}, {1, 1, 1}},
      {7, {a, b, c}, {0, 0}},
  };
  for (const auto& fall : faelle) {
    const std::vector<float> w = gewichte(fall.modus, fall.punkte);
    ASSERT_EQ(w.size(), fall.gewichte.size());
    const bool gekreuzt = fall.punkte.size() == 5 && fall.punkte[2].y == 1;
    for (std::size_t i = 0; i < w.size(); ++i) {
      // Expected weights of the crossed case are listed in the order a, b, c, d, so its second and
      // third entry trade places.
      const std::size_t ecke = gekreuzt && (i == 1 || i == 2) ? 3 - i : i;
      EXPECT_NEAR(w[i], fall.gewichte[ecke], 1e-6) << "Fall " << &fall - faelle << ", Gewicht " << i;
    }
  }
}

// The same in a face with curved edges, and a node on top of another one has all its weight there.
TEST(Mpcgewichte, GekruemmteSeiten) {
  std::mt19937 zufall(2);
  std::uniform_real_distribution<float> wert(-0.06f, 0.06f), innen(0.1f, 0.9f);
  for (const int ecken : {3, 4})
    for (int versuch = 0; versuch < 100; ++versuch) {
      const float punkte[8][2] = {{0, 0}, {1, 0}, {ecken == 4 ? 1.f : 0.f, 1}, {0, 1}};
      daten_initialisieren();
      Formpunkte form;
      form.ecken = form.mitten = ecken;
      for (int i = 0; i < 2 * ecken; ++i) {
        // For a corner both ends are the same point; for a middle node they are the ends of its
        // edge.
        const float *a = punkte[i % ecken], *b = i < ecken ? a : punkte[(i + 1) % ecken];
        const float xyz[] = {(a[0] + b[0]) / 2 + wert(zufall), (a[1] + b[1]) / 2 + wert(zufall), wert(zufall)};
        formpunkt_setzen(form, i + 1, knoten_schreiben(i + 1, xyz));
      }
      const auto treffer = [&](const float* w, const float(&achse)[groesste_seite + 1]) {
        float summe = 0;
        for (int i = 1; i <= form.anzahl(); ++i) summe += w[i - 1] * achse[i];
        return summe;
      };
      // A place of the face, given by weights, is found again.
      float lokal[] = {innen(zufall), innen(zufall)}, soll[groesste_seite], w[groesste_seite];
      // Halving keeps the sum of both coordinates below 0.9, thus inside the triangle.
      if (ecken == 3) lokal[0] *= 0.5f, lokal[1] *= 0.5f;
      formgewichte_berechnen(form, lokal, soll);
      // Place 0 can be overwritten axis by axis, since the sums read only from place 1 on.
      form.x[0] = treffer(soll, form.x), form.y[0] = treffer(soll, form.y), form.z[0] = treffer(soll, form.z);
      ASSERT_TRUE(formgewichte_bestimmen(form, w));
      EXPECT_NEAR(treffer(w, form.x), form.x[0], 1e-3);
      EXPECT_NEAR(treffer(w, form.y), form.y[0], 1e-3);
      // A hundred attempts go round the 6 or 8 nodes many times, so corners and middle nodes both
      // get their turn.
      const int knoten = 1 + versuch % form.anzahl();
      formpunkt_setzen(form, 0, form.knoten[knoten]);
      ASSERT_TRUE(formgewichte_bestimmen(form, w));
      for (int i = 1; i <= form.anzahl(); ++i) EXPECT_NEAR(w[i - 1], i == knoten, 1e-4) << ecken << versuch;
    }
}

// Beside a face whose nodes lie on a cylinder, too: round parts turn in each other. Any of its edges may be the bent one.
TEST(Mpcgewichte, NebenDerSeiteGehtDieRundungWeiter) {
  constexpr double radius = 9, hoehe = 3, winkel = 2 * M_PI / 16;
  constexpr float weiter = 1.01f;  // than the edge, from the middle of the face
  for (const int ecken : {3, 4})
    for (int erste = 0; erste < ecken; ++erste) {
      const std::array<float, 2> orte[] = {{0, 0}, {1, 0}, {ecken == 4 ? 1.f : 0.f, 1}, {0, 1}};
      Formpunkte form;
      form.ecken = form.mitten = ecken;
      for (int i = 0; i < 2 * ecken; ++i) {
        // Shifting the first corner turns the face on the cylinder while its local coordinates
        // stay, so the bend falls on different edges.
        const auto &a = orte[(erste + i) % ecken], &b = i < ecken ? a : orte[(erste + i + 1) % ecken];
        const double w = winkel * (a[0] + b[0]) / 2;
        form.x[i + 1] = static_cast<float>(radius * std::cos(w));
        form.y[i + 1] = static_cast<float>(radius * std::sin(w));
        form.z[i + 1] = static_cast<float>(hoehe * (a[1] + b[1]) / 2);
      }
      const float mitte = ecken == 4 ? 1.f / 2 : 1.f / 3;
      for (int kante = 0; kante < ecken; ++kante)
        for (const float laengs : {0.f, 0.5f, 1.f}) {
          const auto &a = orte[kante], &b = orte[(kante + 1) % ecken];
          float lokal[2], w[groesste_seite];
          // On the lower edge of the square, halfway along, this gives (0.5, 0.5 - 1.01 * 0.5) =
          // (0.5, -0.005), just outside the face.
          for (int d = 0; d < 2; ++d) lokal[d] = mitte + weiter * (a[d] + laengs * (b[d] - a[d]) - mitte);
          formgewichte_berechnen(form, lokal, w);
          double x = 0, y = 0;
          for (int i = 1; i <= form.anzahl(); ++i) x += w[i - 1] * form.x[i], y += w[i - 1] * form.y[i];
          // A chord over this angle would miss the circle by about 0.17 in its middle; the
          // tolerance is 0.00009.
          EXPECT_NEAR(std::hypot(x, y), radius, 1e-5 * radius) << ecken << " " << erste << " " << kante << " " << laengs;
        }
    }
}

// In faces that are no parallelograms too, the weighted corners meet the point.
TEST(Mpcgewichte, GewichteFuehrenZumPunkt) {
  std::mt19937 zufall(1);
  std::uniform_real_distribution<float> wert(-0.2f, 0.2f), innen(0.25f, 0.75f);
  for (int versuch = 0; versuch < 200; ++versuch) {
    std::vector<Punkt> punkte = {{innen(zufall), innen(zufall), 0}, {0, 0, 0}, {1, 0, 0}, {1, 1, 0}, {0, 1, 0}};
    // A corner moves by at most 0.2 and the point stays 0.25 away from the sides of the unit
    // square, so it remains inside the distorted face and its weights are not cut off.
    for (std::size_t i = 1; i < 5; ++i) punkte[i].x += wert(zufall), punkte[i].y += wert(zufall);
    const std::vector<float> w = gewichte(GEWICHT_INTERPOLIERT, punkte);
    float x = 0, y = 0;
    for (std::size_t i = 0; i < 4; ++i) x += w[i] * punkte[i + 1].x, y += w[i] * punkte[i + 1].y;
    EXPECT_NEAR(x, punkte[0].x, 1e-5);
    EXPECT_NEAR(y, punkte[0].y, 1e-5);
  }
}
