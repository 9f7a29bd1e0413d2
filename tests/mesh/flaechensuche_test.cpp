/*
 * Compares the tree search for the nearest face with a plain loop over all faces. Suchen adds
 * every face to both, in the same order, so that the indices can be compared directly. The tests
 * cover exact ties on a regular grid, random faces and solids with limits and excluded groups, and
 * searches that have nothing to find. The tree has to be built after the faces are added and
 * before it is asked.
 */
#include "mesh/flaechensuche.h"

#include <gtest/gtest.h>

#include <array>
#include <random>
#include <vector>

using namespace korvex;

namespace {

struct Form {
  int form;
  std::vector<std::array<float, 3>> ecken;
};

// What the search must agree with.
struct Einfach {
  struct Flaeche {
    int form, gruppe;
    // Entry 0 is for the point searched from, and the corners follow from 1; eight corners need
    // nine entries.
    float x[9], y[9], z[9];
  };
  std::vector<Flaeche> flaechen;

  // Writes the point into entry 0 of the stored face, which is why it cannot be const. Faces are
  // numbered from 1, leaving 0 for no hit.
  Flaechentreffer abstand(int i, const float* p) {
    Flaeche& f = flaechen[i];
    f.x[0] = p[0], f.y[0] = p[1], f.z[0] = p[2];
    Flaechentreffer t;
    mpcwerte_berechnen(f.form, f.x, f.y, f.z, t.lokal, &t.abstand);
    t.flaeche = i + 1;
    return t;
  }
  // The strict comparison lets the first of several equally near faces win and leaves out a face
  // exactly at the limit. ohne_gruppe skips the faces of one group, and 0 skips none.
  Flaechentreffer naechste(const float* p, float grenze, int ohne_gruppe) {
    Flaechentreffer beste;
    beste.abstand = grenze;
    for (int i = 0; i < static_cast<int>(flaechen.size()); ++i)
      if (!ohne_gruppe || flaechen[i].gruppe != ohne_gruppe)
        if (const auto t = abstand(i, p); t.abstand < beste.abstand) beste = t;
    return beste;
  }
};

struct Suchen {
  Flaechensuche baum;
  Einfach schleife;
  void anfuegen(const Form& form, const std::array<float, 3>& ort, int gruppe) {
    Einfach::Flaeche f{form.form, gruppe, {}, {}, {}};
    for (std::size_t i = 0; i < form.ecken.size(); ++i) {
      f.x[i + 1] = ort[0] + form.ecken[i][0];
      f.y[i + 1] = ort[1] + form.ecken[i][1];
      f.z[i + 1] = ort[2] + form.ecken[i][2];
    }
    schleife.flaechen.push_back(f);
    flaeche_anfuegen(baum, f.form, f.x, f.y, f.z, gruppe);
  }
};

}  // namespace

// Nodes exactly between faces, on their edges and corners: the same index as the plain loop, not only the same distance.
TEST(Flaechensuche, GleichstaendeWieDieEinfacheSchleife) {
  const int n = 10;
  const Form viereck = {4, {{0, 0, 0}, {1, 0, 0}, {1, 1, 0}, {0, 1, 0}}};
  const Form dreieck = {3, {{0, 0, 0}, {1, 0, 0}, {0, 1, 0}}};
  for (float versatz : {0.f, 1000.3f}) {
    Suchen s;
    for (int i = 0; i < 2 * n * n; ++i) {
      const int ebene = i % 2;  // two sheets, so that points half-way have two nearest faces
      // Faces 2m and 2m + 1 lie above each other, in the sheets at height 0 and 1.
      const std::array<float, 3> ort = {versatz + i / 2 % n, static_cast<float>(i / 2 / n), static_cast<float>(ebene)};
      s.anfuegen(i / 2 % 3 ? viereck : dreieck, ort, 1 + ebene);
    }
    flaechensuche_aufbauen(s.baum);
    for (int i = 0; i < 4 * n * n; ++i)
      for (float z : {0.f, 0.5f, 1.f, 3.f}) {
        // Steps of one half from 0 to 9.5 in both directions hit corners, edges and centres of the
        // cells. At z = 0.5 both sheets are equally far away.
        const float p[] = {versatz + i % (2 * n) * 0.5f, i / (2 * n) * 0.5f, z};
        // Leaving out group 1 removes the lower sheet, so the upper one must be found even from z
        // = 0.
        for (int ohne : {0, 1}) {
          const Flaechentreffer ist = naechste_flaeche(s.baum, p, kein_abstand, ohne);
          const Flaechentreffer soll = s.schleife.naechste(p, kein_abstand, ohne);
          ASSERT_EQ(ist.flaeche, soll.flaeche) << p[0] << " " << p[1] << " " << z;
          ASSERT_EQ(ist.abstand, soll.abstand);
          ASSERT_EQ(ist.lokal[0], soll.lokal[0]);
        }
      }
  }
}

TEST(Flaechensuche, ZufaelligeFlaechenUndKoerper) {
  std::mt19937 zufall(4);
  std::uniform_real_distribution<float> wert(0, 1);
  const struct { int form, ecken; } arten[] = {{2, 2}, {3, 3}, {4, 4}, {106, 4}, {109, 6}, {112, 8}};
  Suchen s;
  for (int i = 0; i < 600; ++i) {
    Form form{arten[i % 6].form, {}};
    for (int k = 0; k < arten[i % 6].ecken; ++k) form.ecken.push_back({wert(zufall), wert(zufall), wert(zufall)});
    // Shapes about 1 in size are scattered over a cube of 20. The groups 1 to 3 take turns.
    s.anfuegen(form, {20 * wert(zufall), 20 * wert(zufall), 20 * wert(zufall)}, 1 + i % 3);
  }
  for (const bool nach_gruppen : {false, true}) {
    // Builds the same faces anew, and grouping must not change a single answer.
    flaechensuche_aufbauen(s.baum, nach_gruppen);
    int treffer = 0, gemischte = 0;
    for (int i = 0; i < 2000; ++i) {
      const float p[] = {24 * wert(zufall) - 2, 24 * wert(zufall) - 2, 24 * wert(zufall) - 2};
      const float grenze = i % 2 ? kein_abstand : 0.5f;
      // Runs through no exclusion and each of the three groups. The limit of 0.5 applies at even
      // i, so it meets only the values 0 and 2.
      const int ohne = i % 4, ist = naechste_flaeche(s.baum, p, grenze, ohne).flaeche;
      ASSERT_EQ(ist, s.schleife.naechste(p, grenze, ohne).flaeche) << i;
      treffer += ist > 0;
    }
    EXPECT_GT(treffer, 1000);  // without a limit, and
    EXPECT_LT(treffer, 2000);  // some within 0.5
    for (const Flaechensuche::Baumkasten& k : s.baum.baum) gemischte += k.gruppe == Flaechensuche::gemischt;
    // Without grouping the number of mixed boxes must differ from two, which shows that the flag
    // has an effect.
    EXPECT_EQ(gemischte == 2, nach_gruppen) << gemischte;  // three groups: the box of all, and that of two
  }
}

TEST(Flaechensuche, OhneFlaechenUndMitEntarteten) {
  const float p[] = {0, 0, 0}, x[] = {0, 1, 2, 3}, y[] = {0, 0, 0, 0};
  Flaechensuche suche;
  flaechensuche_aufbauen(suche);
  EXPECT_EQ(naechste_flaeche(suche, p).flaeche, 0);
  // The arrays have the point's entry in front, so the corners are at x = 1, 2 and 3. Such a
  // triangle is never a hit, though a corner lies only 1 away.
  for (int i = 0; i < 10; ++i) flaeche_anfuegen(suche, 3, x, y, y);  // corners in one line
  flaechensuche_aufbauen(suche);
  const Flaechentreffer treffer = naechste_flaeche(suche, p);
  EXPECT_EQ(treffer.flaeche, 0);
  EXPECT_EQ(treffer.abstand, kein_abstand);
}
