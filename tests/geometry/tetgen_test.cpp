/*
 * Hands sound and broken surfaces to tetgen_ausfuehren and judges the result by the volume its
 * tetrahedra add up to. The surfaces are built in the global STL store and either copied into a
 * Tetraederhuelle or filled in place by viewer_stldatei_tetraedervernetzung, which returns the
 * groups it left empty. A shell script put first in PATH can take the place of TetGen to crash or
 * give bad answers on demand. The store and the environment are shared by the tests, so each sets
 * the store up anew, and Ersatzprogramm puts PATH back and clears TMPDIR at its end.
 */
#include "geometry/tetgen.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cstdlib>
#include <filesystem>
#include <fstream>

#include "formats/deck.h"
#include "geometry/stlflaechen.h"
#include "geometry/stlkoerper.h"
#include "geometry/stltetraeder.h"

using namespace korvex;

namespace {

// Corners count from 1, through the points of the surface first and then the new ones: with 8
// surface points, corner 9 is neue_punkte[0]. The volumes are signed, so a tetrahedron turned
// inside out lowers the sum.
double volumen(const Tetraederhuelle& huelle, const Tetraedernetz& netz) {
  std::vector<Vektor> punkte = huelle.punkte;
  punkte.insert(punkte.end(), netz.neue_punkte.begin(), netz.neue_punkte.end());
  double summe = 0;
  for (const auto& [a, b, c, d] : netz.tetraeder)
    summe += spatprodukt(punkte[b - 1] - punkte[a - 1], punkte[c - 1] - punkte[a - 1], punkte[d - 1] - punkte[a - 1]) / 6;
  return summe;
}

Tetraederhuelle huelle_aus_speicher() {
  Tetraederhuelle huelle;
  for (int k = 1; k <= stlknoten_anzahl(); ++k) huelle.punkte.push_back(stlknoten(k));
  for (int i = 1; i <= stlelement_anzahl(); ++i) {
    const Ecken& e = stlelement(i).ecken;
    // Three corners are taken over, so the store must hold triangles here: a quadrilateral would
    // lose its fourth.
    huelle.dreiecke.push_back({e[0], e[1], e[2]});
  }
  return huelle;
}

Tetraederhuelle wuerfel(double kante, int teile = 1) {
  stlfelder_definieren(1);
  stlquader({0, 0, 0}, {kante, kante, kante}, false, teile);
  return huelle_aus_speicher();
}

// Another program under the name of TetGen, in a folder of its own that is searched first; scratch files go there too.
struct Ersatzprogramm {
  const Testdeck ordner;
  const std::string suchpfad = std::getenv("PATH");

  explicit Ersatzprogramm(const std::string& befehle) {
    // Blanks, quotes and a shell substitution in the name: a command line that doesn't quote the
    // path properly would miss its files.
    std::filesystem::create_directory(ordner.pfad("voll mit \"Zeichen\" $(touch x)"));
    setenv("TMPDIR", ordner.pfad("voll mit \"Zeichen\" $(touch x)").c_str(), 1);
    // Without commands PATH stays as it is and the real program runs, with just the scratch folder
    // replaced.
    if (befehle.empty()) return;
    ordner.schreiben("tetgen", "#!/bin/sh\n" + befehle + "\n");
    std::filesystem::permissions(ordner.pfad("tetgen"), std::filesystem::perms::owner_all);
    setenv("PATH", (ordner.ordner.string() + ":" + suchpfad).c_str(), 1);
  }
  ~Ersatzprogramm() {
    setenv("PATH", suchpfad.c_str(), 1);
    unsetenv("TMPDIR");
  }
  bool nichts_uebrig() const { return std::filesystem::is_empty(std::getenv("TMPDIR")); }
};

}  // namespace

TEST(Tetgen, WuerfelJederGroesse) {
  for (const double kante : {1., 1e-3, 1e4}) {
    const Ersatzprogramm keines("");
    const Tetraederhuelle huelle = wuerfel(kante, 6);
    Tetraedernetz netz;
    ASSERT_TRUE(tetgen_ausfuehren(huelle, {kante / 6}, &netz));
    EXPECT_GT(netz.neue_punkte.size(), 0);
    // Divided by the cube of the edge, the tolerance is the same share of 1e-9 as of 1e12.
    EXPECT_NEAR(volumen(huelle, netz) / std::pow(kante, 3), 1, 1e-6);
    EXPECT_TRUE(keines.nichts_uebrig());
  }
}

TEST(Tetgen, WasEsNichtFuelltScheitert) {
  // The copy is made before the triangle is removed, so each surface has one defect: the first
  // lacks a triangle, the second is closed but has a corner moved to z = 3, far above the top at
  // 1.
  Tetraederhuelle offen = wuerfel(1), gekreuzt = offen;
  offen.dreiecke.pop_back();
  gekreuzt.punkte[0] = {0.5, 0.5, 3};
  for (const Tetraederhuelle& huelle : {offen, gekreuzt}) {
    const Ersatzprogramm keines("");
    Tetraedernetz netz;
    EXPECT_FALSE(tetgen_ausfuehren(huelle, {1}, &netz)) << volumen(huelle, netz);
    EXPECT_TRUE(keines.nichts_uebrig());
  }
}

// It breaks off at some sound surfaces. With the axes in another order it doesn't.
TEST(Tetgen, NachEinemAbbruchNocheinmal) {
  stlfelder_definieren(1);
  stlquader({0, 0, 0}, {3, 4, 5}, false, 5);
  stlquader({0.5, 1, 3}, {1, 2, 4}, true);
  Tetraederhuelle huelle = huelle_aus_speicher();
  huelle.loecher = {{0.7, 1.6, 3.6}};
  // Each call adds a line to a file beside the script. Calls 1 and 2 count fewer than 3 lines and
  // end by signal 6; call 3 cuts the first folder off PATH and so reaches the real program.
  // Without that cut the script would start itself again.
  const Ersatzprogramm ersatz(
      "n=$(dirname \"$0\")/abbrueche; echo x >> \"$n\"\n[ $(wc -l < \"$n\") -lt 3 ] && kill -6 $$\n"
      "PATH=${PATH#*:} exec tetgen \"$@\"");
  Tetraedernetz netz;
  ASSERT_TRUE(tetgen_ausfuehren(huelle, {0.7}, &netz));
  EXPECT_FALSE(netz.neue_punkte.empty());
  // The box holds 3 * 4 * 5 = 60, less the cavity of 0.5 * 1 * 1.
  EXPECT_NEAR(volumen(huelle, netz), 59.5, 1e-9);
  // The three edges differ in length, so points whose axes were not put back in order can show up
  // here: a y of 3.5 taken for an x lies outside.
  for (const Vektor& p : netz.neue_punkte) EXPECT_TRUE(p.x > 0 && p.x < 3 && p.y > 0 && p.y < 4 && p.z > 0 && p.z < 5);
}

// Where it breaks off at them, the body is filled without.
TEST(Tetgen, GewuenschtePunkteKommenInsNetz) {
  for (const bool bricht_ab : {false, true}) {
    Tetraederhuelle huelle = wuerfel(1);
    huelle.innere = {{0.4, 0.5, 0.6}};
    // The point file starts with its number of points: 8 corners and the wanted point make 9, at
    // which the script aborts. A further try without that point starts with 8 and goes through to
    // the real program.
    const Ersatzprogramm ersatz(std::string(bricht_ab ? "head -1 \"$2\" | grep -q ^9 && kill -6 $$\n" : "") +
                                "PATH=${PATH#*:} exec tetgen \"$@\"");
    Tetraedernetz netz;
    ASSERT_TRUE(tetgen_ausfuehren(huelle, {1}, &netz));
    EXPECT_EQ(std::ranges::count(netz.neue_punkte, huelle.innere[0]), !bricht_ab);
    EXPECT_NEAR(volumen(huelle, netz), 1, 1e-9);
  }
}

TEST(Tetgen, FalscheAntwortenZaehlenNicht) {
  // The second argument names a file in the scratch folder, so the answers are put beside it. The
  // point file lists 8 points, as many as the cube has corners, all of them at the origin.
  const std::string ordner = "d=$(dirname \"$2\"); ",
                    knoten = "printf '8 3 0 0\\n%s' \"$(seq -f '%g 0 0 0' 8)\" > \"$d/huelle.1.node\"; ";
  const auto elemente = [](const std::string& text) { return "printf '" + text + "' > \"$d/huelle.1.ele\""; };
  const std::string gute = ordner + knoten + elemente("1 4 0\\n1 1 2 3 4\\n");
  // In turn: good files but exit code 3, no files, no tetrahedra file, zero tetrahedra, two
  // announced but one given, a corner 9 among 8 points, fewer points than were handed over, and
  // good files from a killed program.
  for (const std::string& befehle :
       {gute + "; exit 3", std::string("exit 0"), ordner + knoten, ordner + knoten + elemente("0 4 0\\n"),
        ordner + knoten + elemente("2 4 0\\n1 1 2 3 4\\n"), ordner + knoten + elemente("1 4 0\\n1 1 2 3 9\\n"),
        ordner + "echo '7 3 0 0' > \"$d/huelle.1.node\"; " + elemente("1 4 0\\n1 1 2 3 4\\n"), gute + "; kill -9 $$"}) {
    const Ersatzprogramm ersatz(befehle);
    Tetraedernetz netz;
    EXPECT_FALSE(tetgen_ausfuehren(wuerfel(1), {1}, &netz)) << befehle;
    EXPECT_TRUE(netz.tetraeder.empty());
    EXPECT_TRUE(ersatz.nichts_uebrig());
  }
  // The same good files with exit code 0 are accepted, so the failures above come from what was
  // changed in each case.
  const Ersatzprogramm ersatz(gute);
  Tetraedernetz netz;
  EXPECT_TRUE(tetgen_ausfuehren(wuerfel(1), {1}, &netz));
}

// A hollow box with a body in its cavity, beside it an open box and another closed one.
TEST(Stltetraeder, HohlraeumeBleibenLeer) {
  stlfelder_definieren(1);
  stlquader({0, 0, 0}, {10, 10, 10});
  stlquader({2, 2, 2}, {8, 8, 8});
  stlquader({4, 4, 4}, {6, 6, 6});
  stlquader({20, 0, 0}, {21, 1, 1});
  stlquader({30, 0, 0}, {33, 1, 1});
  // Each box has 12 triangles, so this one is the last of the fourth box. It becomes a double of
  // another, which leaves a gap in its own place.
  stlelement(4 * 12).ecken = stlelement(4 * 12 - 2).ecken;
  viewer_stldatei_elemente_nachbarelement_bestimmen();
  viewer_stldatei_elemente_ebene_flaechen(TEILE);
  // The count has to be taken before meshing, because the tetrahedra are appended behind the
  // triangles.
  const int offene = stlelement(4 * 12 - 3).gruppe, letzte = stlelement(60).gruppe, huelle = stlelement_anzahl();
  const std::vector<int> leere = viewer_stldatei_tetraedervernetzung({3});
  EXPECT_TRUE(std::ranges::find(leere, offene) != leere.end());
  std::map<int, double> inhalte;
  for (int i = huelle + 1; i <= stlelement_anzahl(); ++i) {
    const Ecken& e = stlelement(i).ecken;
    EXPECT_TRUE(stlelement(i).volumen);
    inhalte[stlelement(i).gruppe] +=
        spatprodukt(stlknoten(e[1]) - stlknoten(e[0]), stlknoten(e[2]) - stlknoten(e[0]), stlknoten(e[3]) - stlknoten(e[0])) / 6;
  }
  ASSERT_EQ(inhalte.size(), 3);
  // The outer box less its cavity: 10 cubed less 6 cubed is 784. The body inside has 2 cubed, the
  // last box 3 * 1 * 1.
  EXPECT_NEAR(inhalte[1], 1000 - 216, 1e-6);
  EXPECT_NEAR(inhalte[3], 8, 1e-6);
  EXPECT_NEAR(inhalte[letzte], 3, 1e-6);
}

// As a file has them that names a body twice: neither is a cavity of the other.
TEST(Stltetraeder, GleicheKoerperAnEinemOrt) {
  stlfelder_definieren(1);
  stlquader({0, 0, 0}, {3, 3, 3});
  for (int k = 1; k <= 8; ++k) stlknoten_schreiben(Vektor(stlknoten(k)));
  for (int i = 1; i <= 12; ++i) {
    const Ecken& e = stlelement(i).ecken;
    // The copy uses nodes 9 to 16, so the two surfaces share no node and stay two groups, although
    // they coincide.
    stlelement_schreiben({e[0] + 8, e[1] + 8, e[2] + 8, 0}, 0);
  }
  viewer_stldatei_elemente_nachbarelement_bestimmen();
  stlelemente_ausrichten();
  EXPECT_TRUE(viewer_stldatei_tetraedervernetzung({3}).empty());
  EXPECT_EQ(groesste_stlgruppe(), 2);
  stlfelder_definieren(0);
}

TEST(Stltetraeder, EinLeererKoerperBehaeltSeinenHohlraum) {
  stlfelder_definieren(1);
  stlquader({0, 0, 0}, {9, 9, 9});
  stlquader({7, 7, 6}, {8, 8, 7}, true);
  stlknoten_anpassen(1, {0.5, 0.5, 12});  // through the opposite side
  viewer_stldatei_elemente_nachbarelement_bestimmen();
  viewer_stldatei_elemente_ebene_flaechen(TEILE);
  // The cavity is reported with its body. Taken for a body of its own it would be filled, and only
  // group 1 would be left empty.
  EXPECT_EQ(viewer_stldatei_tetraedervernetzung({3}), (std::vector<int>{1, 2}));
  stlfelder_definieren(0);
}

// A smaller element size doesn't help there: it wants more room still.
TEST(Stltetraeder, OhnePlatzWirdDerOrdnerGenannt) {
  const Ersatzprogramm keines("");
  const std::string fehlender = keines.ordner.pfad("fehlt");
  // This must follow the constructor above, which sets TMPDIR to a folder that exists.
  setenv("TMPDIR", fehlender.c_str(), 1);
  stlfelder_definieren(1);
  stlquader({0, 0, 0}, {1, 1, 1});
  viewer_stldatei_elemente_nachbarelement_bestimmen();
  viewer_stldatei_elemente_ebene_flaechen(TEILE);
  Leere leere;
  leere_aufnehmen(leere, viewer_stldatei_tetraedervernetzung({1}, &leere.voller_ordner), stl_propertyname);
  const Importergebnis e = leere_melden(leere);
  EXPECT_STREQ(e.meldung, MELDUNG_VOLLER_ORDNER);
  EXPECT_EQ(e.betroffene, fehlender);
  stlfelder_definieren(0);
}

// A closed surface that crosses itself, as thin walls do in a coarse mesh, may be filled with smaller elements.
TEST(Stltetraeder, LeereWerdenGemeldet) {
  for (const bool offen : {true, false}) {
    stlfelder_definieren(1);
    stlquader({0, 0, 0}, {1, 1, 1});
    if (offen)
      stlelement_anzahl_anpassen(11);
    else
      stlknoten_anpassen(1, {0.5, 0.5, 3});
    viewer_stldatei_elemente_nachbarelement_bestimmen();
    viewer_stldatei_elemente_ebene_flaechen(TEILE);
    Leere leere;
    leere_aufnehmen(leere, viewer_stldatei_tetraedervernetzung({1}), stl_propertyname);
    const Importergebnis e = leere_melden(leere);
    EXPECT_STREQ(e.meldung, offen ? MELDUNG_NICHT_GESCHLOSSEN : MELDUNG_ZU_GROB);
    EXPECT_EQ(e.betroffene, "STL-Flaechen1");
    stlfelder_definieren(0);
  }
}
