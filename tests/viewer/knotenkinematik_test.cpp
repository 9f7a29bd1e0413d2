/*
 * Solves plane linkages and moves node sets by the result. kinematik_berechnen fills a list from
 * start values, constraints and frame lines, and kinematik_anwenden then moves the nodes by that
 * list. An empty return text means success; a refusal gives its reason as text and leaves the list
 * empty. The old places have to be saved before the move, as the checks compare against them.
 */
#include "dialogs/knotenkinematik.h"

#include <gtest/gtest.h>

#include "model/netzmass.h"
#include "model/sets.h"

using namespace korvex;

namespace {

// A set of three nodes at a place of its own for each frame line.
void hebelsets_anlegen(const Kinematikeingabe& k) {
  for (const std::string& zeile : k.systeme) {
    knotenset_schreiben(zeile.substr(0, zeile.find(' ')));
    for (int i = 0; i < 3; ++i) {
      // n is the count before the write, so the first places are 0, 0, 7, then 11, 3, 8, then 22,
      // 12, 9. The square in y keeps the three nodes of a set off one line.
      const auto n = static_cast<float>(knoten_anzahl());
      const float xyz[] = {11 * n, 3 * n * n, 7 + n};
      knotensetknoten_schreiben(knoten_schreiben(knoten_anzahl() + 1, xyz));
    }
  }
}

}  // namespace

TEST(Knotenkinematik, Hebelwerk) {
  Pruefnetz netz;
  const Kinematikeingabe beispiel = kinematikbeispiel();
  hebelsets_anlegen(beispiel);
  std::vector<Vektor> vorher;
  for (int k = 1; k <= knoten_anzahl(); ++k) vorher.push_back(ort(k));
  std::vector<int> eintrag;
  ASSERT_EQ(kinematik_berechnen(beispiel, eintrag), "");
  // Each point has two entries, u before v: 20 is u10, 21 is v10, 7 is v03. substr(4) cuts off the
  // name and its equals sign.
  const std::vector<std::string> endwerte = kinematik_endwerte(eintrag);
  EXPECT_NEAR(std::stof(endwerte[20].substr(4)), 622.69, 0.01);  // u10
  EXPECT_NEAR(std::stof(endwerte[21].substr(4)), -96.84, 0.01);
  EXPECT_EQ(endwerte[7].substr(0, 4), "v03=");
  kinematik_anwenden(eintrag);
  // Nodes were made in threes, so k is the first of a set. It has to move while the three
  // distances within the set stay.
  for (int k = 1; k <= knoten_anzahl(); k += 3) {
    EXPECT_GT(laenge(ort(k) - vorher[k - 1]), 1e-3) << k;
    for (const auto& [a, b] : {std::pair{k, k + 1}, {k, k + 2}, {k + 1, k + 2}})
      EXPECT_NEAR(laenge(ort(a) - ort(b)), laenge(vorher[a - 1] - vorher[b - 1]), 1e-3);
    EXPECT_EQ(ort(k).z, vorher[k - 1].z);
  }
}

// A quarter turn about the origin, in each plane. The longest name that the line begins with is meant.
TEST(Knotenkinematik, Viertelkreis) {
  // The frame's direction goes from 1, 0 to 0, 1. In ZX the pair z, x = 5, 2 becomes -2, 5, hence
  // x 5 and z -2. The order is that of the plane numbers, from 1.
  const Vektor erwartet[] = {{0, 2, 5}, {2, -5, 0}, {5, 0, -2}};
  for (const int ebene : {EBENE_XY, EBENE_YZ, EBENE_ZX}) {
    Pruefnetz netz;
    const float xyz[] = {2, 0, 5};
    knotenset_schreiben("S"), knotenset_schreiben("SATZ");
    knotensetknoten_schreiben(knoten_schreiben(1, xyz));
    std::vector<int> eintrag;
    ASSERT_EQ(kinematik_berechnen({{"v00=0", "u00=1"}, {"$u00", "$v00-1"}, {" SATZ 0 0 $u00 $v00"}, ebene}, eintrag), "");
    kinematik_anwenden(eintrag);
    EXPECT_LT(laenge(ort(1) - erwartet[ebene - 1]), 1e-3) << ebene;
  }
}

TEST(Knotenkinematik, WasNichtGeht) {
  Pruefnetz netz;
  const float xyz[] = {0, 0, 0};
  const int k = knoten_schreiben(1, xyz);
  for (const char* name : {"A", "B"}) knotenset_schreiben(name), knotensetknoten_schreiben(k);
  const std::vector<std::string> werte = {"u00=1", "v00=0"}, bedingungen = {"$u00-1", "$v00"};
  // Each reason is the beginning of the message. In the case with two computed points the start is
  // sound, but the solution u00 = 0 lets both points of the frame fall together.
  const struct {
    Kinematikeingabe eingabe;
    const char* grund;
  } faelle[] = {
      {{{"u00=1"}, {}, {}}, "die Anzahl der"},
      {{{"u00=1", "u01=0"}, bedingungen, {}}, "die Bezugskoordinaten"},
      {{{"u00=1", "v00=x"}, bedingungen, {}}, "die Bezugskoordinaten"},
      {{werte, {"$u00-1", "$v01"}, {}}, "eine oder mehr Zwangsbedingungen"},
      {{werte, {"$u00-1", "quad($v00)+1"}, {}}, "die Zwangsbedingungen koennen nicht"},
      {{werte, {"$u00-1", "$u00-1"}, {}}, "die Zwangsbedingungen koennen nicht"},
      {{werte, bedingungen, {"C 0 0 1 0"}}, "ein oder mehr angegebene Knotensets"},
      {{werte, bedingungen, {"A 0 0 1 0", "B 0 0 1 0"}}, "ein oder mehr Knoten"},
      {{werte, bedingungen, {"A 0 0 0 0"}}, "mit zwei angegebenen Punkten"},
      {{werte, bedingungen, {"A 0 0"}}, "mit zwei angegebenen Punkten"},
      {{werte, {"$u00", "$v00"}, {"A 0 0 $u00 0"}}, "mit zwei berechneten Punkten"},
      {{std::vector<std::string>(201, "u00=1"), {}, {}}, "es duerfen maximal 200"},
      {{{}, {}, std::vector<std::string>(101, "A 0 0 1 0")}, "es duerfen maximal 100"},
  };
  for (const auto& [eingabe, grund] : faelle) {
    std::vector<int> eintrag;
    EXPECT_TRUE(kinematik_berechnen(eingabe, eintrag).starts_with(grund)) << grund;
    EXPECT_TRUE(eintrag.empty());
  }
}
