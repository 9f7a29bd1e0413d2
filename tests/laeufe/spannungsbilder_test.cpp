// Stresses and gradients that are derived from the results of a run, as the window shows them.
#include <gtest/gtest.h>

#include <cmath>
#include <utility>

#include "laeufe/ansicht.h"
#include "laeufe/gitter.h"
#include "laeufe/quader.h"
#include "mesh/knotenauswahl.h"
#include "model/element.h"
#include "model/knoten.h"
#include "results/infotexte.h"

using namespace korvex;

namespace {

// Solves small decks, opens the results and compares the stresses and gradients derived from them
// with beam formulas or fixed figures. The tests go one way: rechnen must succeed, oeffnen makes
// the run current, then zeigen selects records, component and smoothing and returns the value at a
// node. The opened model and the selection are global, so a later call replaces what an earlier
// one showed. zeigen takes the deck's node numbers, knotenprepostergebnis the internal ones.
enum Flaeche { ALLE, UNTEN, OBEN };
float zeigen(int knoten, int schluessel, int komponente, Flaeche flaeche = ALLE, bool an_knoten = false) {
  // UNTEN marks only the records of layer 1. OBEN marks every record of the last case with an
  // extra bit for the top layer, ALLE does so without that bit.
  for (const int satz : letzter_fall(schluessel))
    if (flaeche != UNTEN || ergebnisschicht(satz) == 1)
      ergebnis_markieren(satz, flaeche == OBEN ? GEZEIGT | OBERSTE_SCHICHT : GEZEIGT);
  // Component and continuity are global settings, not arguments of ergebnis_einlesen, so they must
  // be written before it. It fills the values of the whole mesh; after one call a test can read
  // many nodes.
  Ergebniskomponente_schreiben(komponente);
  stetige_Elementergebnisse_schreiben(an_knoten);
  ergebnis_einlesen(GEZEIGT);
  return *knotenprepostergebnis(interne_knotennummer_bestimmen(knoten));
}

constexpr int sigma_x = 1, sigma_y = 2, sigma_1 = 7, sigma_3 = 9, gradient = 10, sigma_x_oberflaeche = 11,
              sigma_1_oberflaeche = 14, anteil_hauptspannung = 16, schub_max = 17, gradient_sigma_x = 18, kantengradient = 23;

}  // namespace

TEST(Spannungsbilder, Knotenspannungen) {
  struct Wert {
    int komponente, knoten;
    double soll;
  };
  // The values of welle belong together: a normal and a shear stress of 100 each give 50 +-
  // sqrt(50^2 + 100^2), so 161.8 and -61.8, and half their difference is 111.8.
  const std::pair<const char*, std::vector<Wert>> faelle[] = {
      {"welle", {{sigma_1, 1, 161.8}, {sigma_3, 1, -61.8}, {schub_max, 1, 111.8}}},
      {"blech_gewendet",
       {{sigma_x_oberflaeche, 6, 155},
        {sigma_x_oberflaeche, 17, 155},
        {sigma_x_oberflaeche, 28, 155},
        {sigma_x_oberflaeche, 50, 155}}},
      {"haut_innen", {{sigma_x_oberflaeche, 95, 59.8}, {gradient, 95, 0.2}}},
      {"eine_lage", {{gradient, 27, 0.2}, {gradient, 101, 0.2}}},
      {"streifen_quer", {{kantengradient, 13, 0.2}, {kantengradient, 63, 0.2}}},
      {"nur_haut", {{gradient, 95, NAN}}},
      {"blech_druck", {{gradient_sigma_x, 28, 0.492}}},
      {"schub", {{anteil_hauptspannung, 113, 1}}},
      // Beside a clamp, a plane of symmetry or a joint the surface is the free one.
      {"kragarm", {{sigma_x_oberflaeche, 6, 30.2}}},
      {"viertel", {{sigma_1_oberflaeche, 35, 252}}},
      {"sektor", {{sigma_1_oberflaeche, 1, 135}, {sigma_1_oberflaeche, 21, 135}}},
      {"loch_viertel", {{kantengradient, 17, 0.201}}},
      {"falz", {{sigma_1_oberflaeche, 9, 343}, {sigma_1_oberflaeche, 10, 341}, {sigma_1_oberflaeche, 11, 356}}},
      {"geklebte_saeule", {{sigma_1_oberflaeche, 459, 48.3}}},
  };
  for (const auto& [deck, werte] : faelle) {
    Lauf lauf;
    ASSERT_EQ(lauf.rechnen(beispiel(deck)), 0) << lauf.protokoll;
    oeffnen(lauf);
    for (const Wert& w : werte) {
      const double ist = zeigen(w.knoten, EB_KNOTENSPANNUNG, w.komponente);
      // NAN stands for a gradient that can't be told. It equals nothing, not even itself, so
      // EXPECT_NEAR could never pass here.
      if (std::isnan(w.soll))
        EXPECT_TRUE(std::isnan(ist)) << deck << " " << ist;
      else
        EXPECT_NEAR(ist, w.soll, 0.01 * std::abs(w.soll)) << deck << " " << w.komponente << " " << w.knoten;
    }
  }
}

// A strip that is pulled and bent, and upright pipes with inner pressure: at each node the same.
TEST(Spannungsbilder, UeberallGleich) {
  const struct {
    const char* deck;
    int komponente;
    double soll;
  } faelle[] = {{"blech8", sigma_x, 250},     {"blech8", sigma_x_oberflaeche, 250}, {"rohr_stehend", sigma_x, 100},
                {"rohr_stehend", sigma_y, 0}, {"rohr_s8r", sigma_x, 100},           {"rohr_s8r", sigma_y, 0}};
  for (const auto& f : faelle) {
    Lauf lauf;
    ASSERT_EQ(lauf.rechnen(beispiel(f.deck)), 0) << lauf.protokoll;
    oeffnen(lauf);
    // Runs over internal numbers and converts each, because zeigen converts back. The tolerance is
    // fixed, as a share of an expected 0 would leave no room.
    for (int k = 1; k <= knoten_anzahl(); ++k)
      EXPECT_NEAR(zeigen(knotennummer_lesen(k), EB_KNOTENSPANNUNG, f.komponente), f.soll, 2.5)
          << f.deck << " " << f.komponente << " " << knotennummer_lesen(k);
  }
}

// Both faces of a plate that is bent have the same stress but for its sign. The coordinates of this oblique one have six digits.
TEST(Spannungsbilder, BeideSeitenEinerGebogenenPlatte) {
  Lauf lauf;
  ASSERT_EQ(lauf.rechnen(beispiel("platte_schief")), 0) << lauf.protokoll;
  oeffnen(lauf);
  zeigen(1, EB_KNOTENSPANNUNG, sigma_x);
  for (int e = 1; e <= element_anzahl(); ++e) {
    float kleinste = 0, groesste = 0;
    for (const int k : zaehlinhalt(elementknoten_lesen(e))) {
      kleinste = std::min(kleinste, *knotenprepostergebnis(k));
      groesste = std::max(groesste, *knotenprepostergebnis(k));
    }
    // With equally strong faces, rounding could pick the upper one at one node and the lower one
    // at the next. An element with 43.8 and -43.8 gives 43.8 and fails; 43.8 beside -3 gives 3 and
    // stays below 7.3.
    EXPECT_LT(std::min(-kleinste, groesste), 43.8f / 6) << elementnummer_lesen(e);
  }
}

// The same clamp and the same joint in other words. Of a joint only the nodes hold that lie on the other part.
TEST(Spannungsbilder, WasDenRandHaeltIstGleich) {
  // Works on a copy and replaces the first match only. The check names a missing text before
  // replace throws for npos.
  const auto ersetzt = [](std::string text, const std::string& alt, const std::string& neu) {
    EXPECT_NE(text.find(alt), std::string::npos) << alt;
    return text.replace(text.find(alt), alt.size(), neu);
  };
  // Nodes 1 to 21 follow reference node 9000 in all six degrees of freedom, and the first case
  // moves the support from FEST to that node. The text ends with *STEP because it takes the place
  // of that line, which keeps the new node and surface before the step.
  const std::string spinne = "*NODE\n9000, 0., 5., 5.\n*SURFACE, NAME=S, TYPE=NODE\n" + [] {
    std::string knoten;
    for (int k = 1; k <= 21; ++k) knoten += std::to_string(k) + ", 1.\n";
    return knoten;
  }() + "*COUPLING, CONSTRAINT NAME=C, REF NODE=9000, SURFACE=S\n*KINEMATIC\n1, 6\n*STEP\n";
  const auto geklebt = [&](const std::string& wie) {
    return ersetzt(beispiel("geklebte_saeule"), "*CONTACT, NAME=K, FIXED\nSOHLE, OBEN\n", wie);
  };
  // The nodes in F depend on the faces in G, so the two calls bind one joint from either side.
  // GENERATE reads first, last and increment: 4, 256, 4 takes 64 elements, and 257, 448, 12 takes
  // 16, up to 437.
  const auto tie = [&](const std::string& knoten, const std::string& elemente, const std::string& seite) {
    return geklebt("*SURFACE, NAME=F, TYPE=NODE\n" + knoten + "\n*ELSET, ELSET=P, GENERATE\n" + elemente +
                   "\n*SURFACE, NAME=G, TYPE=ELEMENT\nP, " + seite + "\n*TIE, NAME=K\nF, G\n");
  };
  // Names each part with all its nodes. Those that lie on the other part have to be singled out,
  // or node 459 would count as held wherever it lies.
  const std::string ganze = "*NSET, NSET=PLATTE, GENERATE\n1, 405\n*NSET, NSET=SAEULE, GENERATE\n406, 730\n*CONTACT, NAME=K, ";
  const struct {
    std::string deck;
    int komponente, knoten;
    double soll;
  } faelle[] = {
      {ersetzt(ersetzt(beispiel("kragarm"), "FEST, 1, 3", "9000, 1, 6"), "*STEP\n", spinne), sigma_x_oberflaeche, 6, 30.2},
      {tie("SOHLE", "4, 256, 4", "S2"), sigma_1_oberflaeche, 459, 48.3},
      {tie("OBEN", "257, 448, 12", "S1"), sigma_1_oberflaeche, 459, 48.3},
      {geklebt(ganze + "FIXED\nPLATTE, SAEULE\n"), sigma_1_oberflaeche, 459, 48.3},
      {geklebt(ganze + "FIXED\nSAEULE, PLATTE\n"), gradient, 459, 0.151},
      {ersetzt(geklebt(ganze + "CLOSED\nSAEULE, PLATTE\n"), "A, 1, 3\n", "A, 1, 3\nSOHLE, 1, 2\n"), sigma_1_oberflaeche, 459,
       48.3},
  };
  for (const auto& fall : faelle) {
    Lauf lauf;
    ASSERT_EQ(lauf.rechnen(fall.deck), 0) << lauf.protokoll;
    oeffnen(lauf);
    EXPECT_NEAR(zeigen(fall.knoten, EB_KNOTENSPANNUNG, fall.komponente), fall.soll, 0.02 * fall.soll) << fall.knoten;
  }
}

// Bending and torsion of 100 each, along x and askew. A sheet at the clamped end has nothing to bear.
TEST(Spannungsbilder, WelleInBiegungUndTorsion) {
  for (const double winkel : {0., 0.7})
    for (const bool am_blech : {false, true}) {
      // With a radius of 5 the section modulus is pi * 125 / 4 = 98.17 in bending and twice that
      // in torsion, so both moments give 100. Turning about y keeps the section's direction 0, 1,
      // 0 at right angles to the axis.
      const Ort ende = um_y_drehen({100, 0, 0}, winkel), moment = um_y_drehen({19634.954, 9817.477, 0}, winkel);
      std::ostringstream deck;
      deck.precision(12);
      deck << material() << "*NODE\n1, 0., 0., 0.\n2, " << ende[0] << ", " << ende[1] << ", " << ende[2]
           << "\n3, 0., 9., 0.\n4, 0., 9., 9.\n5, 0., 0., 9.\n*ELEMENT, TYPE=B31, ELSET=B\n1, 1, 2\n"
           << "*BEAM SECTION, ELSET=B, MATERIAL=M, SECTION=CIRC\n5.\n0., 1., 0.\n";
      // All four nodes of the sheet are held, so its stress is 0. It shares node 1 with the beam,
      // and averaging it in would lower the 161.8.
      if (am_blech) deck << "*ELEMENT, TYPE=S4, ELSET=S\n2, 1, 3, 4, 5\n*SHELL SECTION, ELSET=S, MATERIAL=M\n1.\n";
      deck << "*STEP\n*STATIC\n*BOUNDARY\n1, 1, 6\n" << (am_blech ? "3, 1, 6\n4, 1, 6\n5, 1, 6\n" : "") << "*CLOAD\n";
      for (std::size_t i = 0; i < 3; ++i) deck << "2, " << i + 4 << ", " << moment[i] << "\n";
      Lauf lauf;
      ASSERT_EQ(lauf.rechnen(deck.str() + "*NODE FILE\nNS\n*END STEP\n"), 0) << lauf.protokoll;
      oeffnen(lauf);
      EXPECT_NEAR(zeigen(1, EB_KNOTENSPANNUNG, sigma_1), 161.8, 0.1) << winkel << am_blech;
    }
}

// A bar 10 high is bent to a circle: the stress falls by a fifth per millimetre, whatever the number of layers and the side.
TEST(Spannungsbilder, GradientHaengtNichtVonDenLagenAb) {
  constexpr int laenge = 3;
  for (const int lagen : {1, 2, 4})
    for (const double kruemmung : {1e-5, -1e-5}) {
      const auto nummer = [](int i, int j, int k) { return 1 + i + (2 * laenge + 1) * (j + 5 * k); };  // steps of half an element
      std::ostringstream knoten, weg, elemente;
      for (int k = 0; k <= 2 * lagen; ++k)
        for (int j = 0; j <= 4; ++j)
          for (int i = 0; i <= 2 * laenge; ++i) {
            // A 20-node brick has nodes at corners and edge middles only. Two or three odd indices
            // mean the centre of a face or body, a node that no element would use.
            if (i % 2 + j % 2 + k % 2 > 1) continue;
            const double x = 5. * i, z = 10. * k / (2 * lagen) - 5;
            knoten << nummer(i, j, k) << ", " << x << ", " << 5 * j << ", " << z << "\n";
            // The strain along x is curvature * z, and the slopes curvature * x and -curvature * x
            // cancel, so there is no shear. At z = 5 the stress is 210000 * 1e-5 * 5 = 10.5 and
            // changes by 2.1 per mm: 2.1 / 10.5 = 0.2.
            weg << nummer(i, j, k) << ", 1, 1, " << kruemmung * x * z << "\n"
                << nummer(i, j, k) << ", 2, 2, 0.\n"
                << nummer(i, j, k) << ", 3, 3, " << -kruemmung * x * x / 2 << "\n";
          }
      // Offsets in the node order of C3D20: eight corners, the edges below, those above, then the
      // upright ones.
      constexpr int orte[20][3] = {{0, 0, 0}, {2, 0, 0}, {2, 2, 0}, {0, 2, 0}, {0, 0, 2}, {2, 0, 2}, {2, 2, 2},
                                   {0, 2, 2}, {1, 0, 0}, {2, 1, 0}, {1, 2, 0}, {0, 1, 0}, {1, 0, 2}, {2, 1, 2},
                                   {1, 2, 2}, {0, 1, 2}, {0, 0, 1}, {2, 0, 1}, {2, 2, 1}, {0, 2, 1}};
      for (int e = 0; e < 2 * laenge * lagen; ++e) {
        elemente << e + 1;
        for (int n = 0; n < 20; ++n)
          elemente << (n == 10 ? ",\n" : ", ")
                   << nummer(2 * (e % laenge) + orte[n][0], 2 * (e / laenge % 2) + orte[n][1], 2 * (e / laenge / 2) + orte[n][2]);
        elemente << "\n";
      }
      Lauf lauf;
      ASSERT_EQ(lauf.rechnen("*NODE\n" + knoten.str() + "*ELEMENT, TYPE=C3D20, ELSET=V\n" + elemente.str() +
                             "*SOLID SECTION, ELSET=V, MATERIAL=M\n*MATERIAL, NAME=M\n*ELASTIC\n210000., 0.\n*STEP\n*STATIC\n"
                             "*BOUNDARY\n" +
                             weg.str() + "*NODE FILE\nNS\n*END STEP\n"),
                0)
          << lauf.protokoll;
      oeffnen(lauf);
      for (const int k : {0, 2 * lagen})
        EXPECT_NEAR(zeigen(nummer(2, 2, k), EB_KNOTENSPANNUNG, gradient), 0.2, 0.002) << lagen << " " << kruemmung;
    }
}

TEST(Spannungsbilder, ElementspannungenWoBiegungDieSeiteWechselt) {
  Lauf lauf;
  ASSERT_EQ(lauf.rechnen(beispiel("blech_beides")), 0) << lauf.protokoll;
  oeffnen(lauf);
  EXPECT_NEAR(zeigen(28, EB_ELEMENTSPANNUNG, sigma_x, ALLE, true), 150, 0.5);
}

// Of the middles of elements, of their nodes and of the points in them; one half of the strip may be numbered the other way
// round.
TEST(Spannungsbilder, ElementspannungenAnKnoten) {
  // The turned strip comes with a pull. Its loads are exchanged for moments, so that both meshes
  // are bent and must show the same 150.
  const std::string gerade = beispiel("blech_knoten"), zug = "MITTE, 1, 3100\nECKEN, 1, 1550",
                    biegung = "MITTE, 5, 1000.\nECKEN, 5, 500.";
  std::string gewendet = beispiel("blech_gewendet");
  ASSERT_NE(gewendet.find(zug), std::string::npos);
  gewendet.replace(gewendet.find(zug), zug.size(), biegung);
  for (const std::string& netz : {gerade, gewendet})
    for (const std::string position : {"", ", POSITION=NODES", ", POSITION=INTEGRATION POINTS"}) {
      std::string deck = netz;
      const std::size_t anforderung = deck.find("*EL FILE");
      deck.replace(anforderung, deck.find('\n', anforderung) - anforderung, "*EL FILE" + position);
      Lauf lauf;
      ASSERT_EQ(lauf.rechnen(deck), 0) << lauf.protokoll;
      oeffnen(lauf);
      // With ALLE the face shown depends on the component: sigma_x gives 150 here and sigma_3
      // below gives -150, from the same marked records.
      for (const auto& [flaeche, soll] : {std::pair{ALLE, 150.}, {OBEN, 150.}, {UNTEN, -150.}})
        EXPECT_NEAR(zeigen(28, EB_ELEMENTSPANNUNG, sigma_x, flaeche, true), soll, 0.5) << position << " " << flaeche;
      EXPECT_NEAR(zeigen(28, EB_ELEMENTSPANNUNG, sigma_3, ALLE, true), -150, 0.5) << position;
      EXPECT_EQ(elementspannungstexte(std::array{1})[0].empty(), !position.empty()) << "no point stands for all of them";
    }
}

// A sheet that goes on from the side of a block, in its middle or from its edge. Its last row lies inside and clamps it.
TEST(Spannungsbilder, WurzelEinesBlechsAnEinemBlock) {
  constexpr int mises = 0, wurzel = 8, ende = 40, tiefe = 8;  // in halves of elements, which are 5 long
  for (const bool quadratisch : {false, true})
    for (const int hoehe : {4, 8})
      for (const bool gewendet : {false, true}) {
        const Quader block{.typ = quadratisch ? "C3D20" : "C3D8R", .teile = {4, 4, 4}, .laenge = {20, 20, 20}};
        std::map<int, Ort> knoten;
        const auto nummer = [&](int i, int j) {
          // Up to the root the sheet uses the block's own nodes, which joins the two. Beyond it
          // each call also enters the node in the map: (10, 4) becomes 11004 at x = 25, y = 10. So
          // the node lines can be written only after the element loop.
          if (i <= wurzel) return block.nummer({i, j, hoehe});
          const int k = 10000 + i * 100 + j;
          knoten[k] = {2.5 * i, 2.5 * j, 2.5 * hoehe};
          return k;
        };
        std::ostringstream elemente, neue;
        std::vector<std::array<int, 2>> stellen = {{0, 0}, {2, 0}, {2, 2}, {0, 2}, {1, 0}, {2, 1}, {1, 2}, {0, 1}};
        if (!quadratisch) stellen.resize(4);
        int element = 1000;
        // Starts one element before the root, so the first row shares its nodes at x = 15 and 20
        // with the block. Solid nodes have no rotations; joined along a single line, the sheet
        // would turn like a hinge.
        for (int i = wurzel - 2; i < ende; i += 2)
          for (int j = 0; j < tiefe; j += 2) {
            elemente << ++element;
            // Swapping the offsets goes round the element the other way, which turns its normal
            // and exchanges its faces while shape and load remain.
            for (const auto& [a, b] : stellen) elemente << ", " << (gewendet ? nummer(i + b, j + a) : nummer(i + a, j + b));
            elemente << "\n";
          }
        for (const auto& [k, p] : knoten) neue << k << ", " << p[0] << ", " << p[1] << ", " << p[2] << "\n";
        Lauf lauf;
        ASSERT_EQ(lauf.rechnen(block.netz("BLOCK") + "*NODE\n" + neue.str() +
                               "*ELEMENT, ELSET=BLECH, TYPE=" + (quadratisch ? "S8R\n" : "S4\n") + elemente.str() +
                               "*MATERIAL, NAME=M\n*ELASTIC\n210000., 0.\n*SOLID SECTION, ELSET=BLOCK, MATERIAL=M\n" +
                               "*SHELL SECTION, ELSET=BLECH, MATERIAL=M\n2.\n*NSET, NSET=FEST\n" + block.ebene(0, 0) +
                               "*STEP\n*STATIC\n*BOUNDARY\nFEST, 1, 3\n*CLOAD\n" + std::to_string(nummer(ende, 0)) + ", 3, 5.\n" +
                               std::to_string(nummer(ende, tiefe)) + ", 3, 5.\n*NODE FILE\nNS\n*EL FILE\nS\n*END STEP\n"),
                  0)
            << lauf.protokoll;
        oeffnen(lauf);
        // A load of 10 acts 80 from the root on a section 20 wide and 2 thick: 800 / 13.33 = 60.
        // Mises has no sign, so both faces expect the same.
        constexpr double soll = 10 * 80 / (20 * 2 * 2 / 6.);
        const int mitte = nummer(wurzel, tiefe / 2);
        const std::string fall = std::to_string(quadratisch) + std::to_string(hoehe) + std::to_string(gewendet);
        EXPECT_NEAR(zeigen(mitte, EB_KNOTENSPANNUNG, mises), soll, 0.1 * soll) << fall;
        for (const Flaeche flaeche : {ALLE, OBEN, UNTEN})
          EXPECT_NEAR(zeigen(mitte, EB_ELEMENTSPANNUNG, mises, flaeche, true), soll, 0.1 * soll) << fall << flaeche;
      }
}
