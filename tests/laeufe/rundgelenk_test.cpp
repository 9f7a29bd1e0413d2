// A shaft in a sleeve, or in half a bearing shell: it turns as if it were alone, and can't get out.
//
//            _____________
//     ▓|====|sleeve_______|=====|  ↻ torque
//     ▓|____|_____________|_____|
//           |_____________|
#include <gtest/gtest.h>

#include <cmath>
#include <sstream>
#include <string>

#include "laeufe/lauf.h"
#include "laeufe/quader.h"
#include "results/hauptspannungen.h"

namespace {

// The shaft is held at z = 0 and twisted at its free end, while the sleeve is held on its outside.
// Both could take up the torque; a joint that turns freely leaves all of it to the shaft's own
// support, and that is what the reactions are searched for.
struct Lager {
  std::string typ;
  int um_die_welle, um_die_huelse;  // faces in the whole circle
  bool halb = false;
  std::string ring_typ = {};  // of the sleeve, if it is another one
  // Radial play, taken off the shaft: 0.5 leaves it a radius of 9.5 in a hole of 10.
  double spalt = 0;

  static constexpr double innen = 4, lauf = 10, aussen = 16, laenge = 40, drehmoment = 24000;

  // One element through the wall, so the first direction runs from 0 at the inner radius over 1 in
  // the middle to 2 at the outer one. The second is the angle and the third the height, both in
  // half elements: with 24 parts on a full circle, place 2 is at 15 degrees. Middle nodes get
  // their places from the same formula, so they lie on the arc and quadratic edges are curved.
  static Quader rohr(const std::string& typ, int teile, double bogen, double von, double bis, double z, double hoehe, int lagen,
                     int erster) {
    Quader q{.typ = typ, .teile = {1, teile, lagen}, .erster = erster};
    // Only a full circle is closed, where the last places take the numbers of the first. Half a
    // shell and the saddle with 2.4 rad stay open.
    q.ring = bogen > 1.5 * M_PI;
    q.form = [=](const Stelle& s) {
      const double r = von + (bis - von) * s[0] / 2, w = bogen * s[1] / (2 * teile);
      return std::array{r * std::cos(w), r * std::sin(w), z + hoehe * s[2] / (2 * lagen)};
    };
    return q;
  }
  Quader welle() const { return rohr(typ, um_die_welle, 2 * M_PI, innen, lauf - spalt, 0, laenge, 4, 1); }
  Quader huelse() const {
    // Half the faces on half the circle, so that their size remains that of the whole sleeve.
    const int teile = halb ? um_die_huelse / 2 : um_die_huelse;
    // Covers the shaft from z = 10 to 30. Its numbers start far above those of the shaft, as both
    // meshes go into one deck.
    return rohr(ring_typ.empty() ? typ : ring_typ, teile, halb ? M_PI : 2 * M_PI, lauf, aussen, 10, 20, 2, 100001);
  }

  std::string deck(const std::string& kontakt) const {
    const Quader w = welle(), h = huelse();
    std::ostringstream last;
    for (int j = 0; j < 2 * um_die_welle; j += 2) {
      // Equal tangential forces on the corner nodes of the end, at the same angle that the mesh
      // gives them. Their moments add up to the torque for any number of faces and any play: 24
      // faces without play take 24000 / 24 / 10 = 100 each.
      const double f = drehmoment / um_die_welle / (lauf - spalt), b = M_PI * j / um_die_welle;
      last << w.nummer({2, j, 8}) << ", 1, " << -f * std::sin(b) << "\n"
           << w.nummer({2, j, 8}) << ", 2, " << f * std::cos(b) << "\n";
    }
    // The contact set of the shaft is its outer surface without the two ends, so neither held nor
    // loaded nodes belong to it.
    return w.netz("E") + h.netz("E") + "*NSET, NSET=WELLE\n" +
           w.knoten([](const Stelle& s) { return s[0] == 2 && s[2] > 0 && s[2] < 8; }) + "*NSET, NSET=HUELSE\n" + h.ebene(0, 0) +
           "*NSET, NSET=FEST\n" + w.ebene(2, 0) + h.ebene(0, 2) +
           "*MATERIAL, NAME=M\n*ELASTIC\n210000., 0.3\n*SOLID SECTION, ELSET=E, MATERIAL=M\n*CONTACT, NAME=K" + kontakt +
           "\n*STEP\n*PARAMETER, ITERATION=10\n*STATIC\n*BOUNDARY\nFEST, 1, 3\n*CLOAD\n" + last.str() +
           "*NODE FILE\nU, RF\n*END STEP\n";
  }
};

}  // namespace

TEST(Rundgelenk, DasDrehmomentKommtAn) {
  for (const Lager& l : {Lager{"C3D8R", 24, 24},
                         {"C3D8R", 24, 36},
                         {"C3D8R", 28, 28},
                         {"C3D8R", 8, 8},
                         {"C3D8R", 7, 9},
                         {"C3D8R", 8, 12},
                         {"C3D8R", 24, 36, true},
                         {"C3D20", 16, 24, true},
                         {"C3D10", 16, 16},
                         {"C3D20", 16, 12, false, "C3D8R"},
                         {"C3D8R", 24, 36, false, "", 0.5}})
    for (const std::string art : {", CLOSED", ", SMALL SLIDING", ""})
      for (const std::string sets : {"\nWELLE, HUELSE", "\nHUELSE, WELLE"}) {
        // Play is only tried with CLOSED, and contact without an option only with the half shell.
        if ((l.spalt != 0 && art != ", CLOSED") || (art.empty() && !l.halb)) continue;
        SCOPED_TRACE(testing::Message() << l.typ << l.ring_typ << l.um_die_welle << l.um_die_huelse << l.halb << art << sets);
        Lauf lauf;
        ASSERT_EQ(lauf.rechnen(l.deck(art + sets)), 0) << lauf.protokoll;
        // Neither of these two notices may appear, even for the coarse meshes with 7 or 8 faces.
        EXPECT_EQ(lauf.anzahl("wo ein Spalt ist") + lauf.anzahl("eckig vernetzt"), 0) << lauf.protokoll;
        double moment = 0;
        const Quader w = l.welle();
        const auto r = lauf.werte(korvex::EB_REAKTIONSKRAFT);
        // Goes over the places at the held end, middles included. Linear elements have no nodes at
        // the middles, hence the search instead of direct access.
        for (int i = 0; i <= 2; ++i)
          for (int j = 0; j < 2 * l.um_die_welle; ++j)
            if (const auto kraft = r.find(w.nummer({i, j, 0})); kraft != r.end()) {
              const auto ort = w.form({i, j, 0});
              moment += ort[0] * kraft->second[1] - ort[1] * kraft->second[0];
            }
        // The support turns against the load, so the sign is negative. Anything that the sleeve
        // took over would be missing here; a thousandth of it, 24, is allowed.
        EXPECT_NEAR(moment, -Lager::drehmoment, 1e-3 * Lager::drehmoment);
      }
}

// As much play as the circle stands out over the mesh is play all the same.
TEST(Rundgelenk, SpielIstKeinGezeichneterKreis) {
  constexpr int teile = 24;
  // The play is the distance between the circle and the middle of a chord: 10 * (1 - cos 7.5°) =
  // 0.086. The shaft's radius of 9.914 is thus just what fits between the flat faces of the hole.
  const Lager lager{
      .typ = "C3D8R", .um_die_welle = teile, .um_die_huelse = teile, .spalt = Lager::lauf * (1 - std::cos(M_PI / teile))};
  Lauf lauf;
  ASSERT_EQ(lauf.rechnen(lager.deck("\nWELLE, HUELSE")), 0) << lauf.protokoll;
  EXPECT_EQ(lauf.anzahl("beruehren sich mit ihrem Kreis"), 0) << lauf.protokoll;
}

// A bush that is 0.01 too thick in its hub. Both have the same mesh, so each node lies where four faces of the other part meet.
TEST(Rundgelenk, PresssitzKommtZurRuhe) {
  constexpr int teile = 44;
  const Quader buchse = Lager::rohr("C3D8R", teile, 2 * M_PI, 12, 20.01, 0, 15, 3, 1),
               nabe = Lager::rohr("C3D8R", teile, 2 * M_PI, 20, 30, 0, 15, 3, 100001);
  // Nodes at two opposite places: around the circle there are 88 half elements, so the remainder
  // by 44 finds j and j + 44.
  const auto am_umfang = [&](int j) {
    return buchse.knoten([=](const Stelle& s) { return s[1] % teile == j; }) +
           nabe.knoten([=](const Stelle& s) { return s[1] % teile == j; });
  };
  Lauf lauf;
  // The nodes at 90 and 270 degrees are held only along x, those at 0 and 180 degrees only along
  // y. So both parts can neither shift nor turn, while each of these nodes still moves freely
  // along its radius, as the press fit demands.
  ASSERT_EQ(lauf.rechnen(buchse.netz("E") + nabe.netz("E") + "*NSET, NSET=B\n" + buchse.alle() + "*NSET, NSET=N\n" + nabe.alle() +
                         "*NSET, NSET=UNTEN\n" + buchse.ebene(2, 0) + nabe.ebene(2, 0) + "*NSET, NSET=X\n" +
                         am_umfang(teile / 2) + "*NSET, NSET=Y\n" + am_umfang(0) +
                         "*MATERIAL, NAME=M\n*ELASTIC\n210000., 0.3\n*SOLID SECTION, ELSET=E, MATERIAL=M\n*CONTACT, NAME=K\n"
                         "B, N\n*STEP\n*PARAMETER, ITERATION=10\n*STATIC\n*BOUNDARY\nUNTEN, 3, 3\nX, 1, 1\nY, 2, 2\n"
                         "*NODE FILE\nU\n*END STEP\n"),
            0)
      << lauf.protokoll;
  // Checked in addition to the exit code, so that a run that goes on after this notice doesn't
  // pass.
  EXPECT_EQ(lauf.anzahl("ohne Konvergenz"), 0) << lauf.protokoll;
}

// A roller is pressed into a saddle that is hardly wider, both with straight edges. Its lowest nodes stand over the edge of two
// faces:
//
//     \\   __o__   //       and neither may push them aside
//       `'--._.--'`
//
TEST(Rundgelenk, WalzeRuhtInIhremSattel) {
  // Inner radius and angle of the saddle; the roller has a radius of 10.
  constexpr double weite = 10.05, bogen = 2.4;
  // Straightens the edges around the circle: a middle node, at an odd place, moves halfway between
  // its two corners, such as 5 between 4 and 6. At an even place both are the node itself. The old
  // form is copied into the new one, so replacing it afterwards doesn't make it call itself.
  const auto gerade = [](const Quader& q) {
    return [ort = q.form](const Stelle& s) {
      const auto a = ort({s[0], s[1] - s[1] % 2, s[2]}), b = ort({s[0], s[1] + s[1] % 2, s[2]});
      return std::array{0.5 * (a[0] + b[0]), 0.5 * (a[1] + b[1]), a[2]};
    };
  };
  Quader walze = Lager::rohr("C3D20", 18, 2 * M_PI, 4, 10, 0, 10, 2, 1);
  Quader sattel = Lager::rohr("C3D20", 6, bogen, weite, 16, -2, 14, 1, 100001);
  walze.form = gerade(walze);
  sattel.form = [ort = gerade(sattel)](const Stelle& s) {
    const auto p = ort(s);
    // Turns the middle of the arc, 1.2, to -pi / 2, straight down. The shift by 0.05 then lifts
    // its lowest line from -10.05 to -10. That line is a border between faces 3 and 4 of six, and
    // the roller's node at place 27 of 36, at 270 degrees, stands right above it.
    const double w = -0.5 * (M_PI + bogen);
    return std::array{p[0] * std::cos(w) - p[1] * std::sin(w), p[0] * std::sin(w) + p[1] * std::cos(w) + weite - 10, p[2]};
  };
  Lauf lauf;
  // The bore of the roller can only move up and down, so nothing but the contact carries the load.
  ASSERT_EQ(lauf.rechnen(walze.netz("E") + sattel.netz("E") + "*NSET, NSET=W\n" + walze.alle() + "*NSET, NSET=S\n" +
                         sattel.alle() + "*NSET, NSET=NABE\n" + walze.ebene(0, 0) + "*NSET, NSET=FEST\n" + sattel.ebene(0, 2) +
                         "*MATERIAL, NAME=M\n*ELASTIC\n210000., 0.3\n*SOLID SECTION, ELSET=E, MATERIAL=M\n*CONTACT, NAME=K\n"
                         "W, S\n*STEP\n*PARAMETER, ITERATION=10\n*STATIC\n*BOUNDARY\nFEST, 1, 3\nNABE, 1, 1\nNABE, 3, 3\n"
                         "*CLOAD\nNABE, 2, -50.\n*NODE FILE\nU\n*END STEP\n"),
            0)
      << lauf.protokoll;
  EXPECT_EQ(lauf.anzahl("ohne Konvergenz"), 0) << lauf.protokoll;
}

// A bar with six flats, one element on each, is turned by 0.001. It carries in a socket with as many, and only there: it may as
// well be a coarse pin, in a rounder hole or in one whose mesh begins elsewhere, and another part of it a key.
TEST(Rundgelenk, SechskantDrehtSichNichtInSeinerFassung) {
  constexpr double drehung = 0.001;
  struct Fall {
    int flaechen;
    double versatz;  // of the hole's faces, in parts of one
    bool daneben;    // a held key in its socket belongs to the same sets
    bool traegt;
  };
  // The first case has to carry. The others differ from it in one thing each or have the key
  // added: twice as many faces, the same with the key, and faces displaced by half of one.
  for (const Fall& f : {Fall{6, 0, false, true}, {12, 0, false, false}, {12, 0, true, false}, {6, 0.5, false, false}}) {
    SCOPED_TRACE(testing::Message() << f.flaechen << " " << f.versatz << " " << f.daneben);
    const Quader stab = Lager::rohr("C3D8R", 6, 2 * M_PI, 3, 10, 0, 20, 2, 1);
    Quader fassung = Lager::rohr("C3D8R", f.flaechen, 2 * M_PI, 10, 18, 5, 10, 2, 100001);
    // The old form is copied before it is replaced. Half a face of six is 30 degrees, which puts
    // the corners of the hole over the middles of the flats.
    fassung.form = [ort = fassung.form, w = f.versatz * 2 * M_PI / f.flaechen](const Stelle& s) {
      const auto p = ort(s);
      return std::array{p[0] * std::cos(w) - p[1] * std::sin(w), p[0] * std::sin(w) + p[1] * std::cos(w), p[2]};
    };
    // The key and its socket lie further along the axis, from z = 40, with 0.1 of play. They join
    // the contact sets S and F but are held and don't turn, so their six matching flats must not
    // make the round joint beside them lock.
    const Quader schluessel = Lager::rohr("C3D8R", 6, 2 * M_PI, 3, 9.9, 40, 20, 2, 200001),
                 seine = Lager::rohr("C3D8R", 6, 2 * M_PI, 10, 18, 45, 10, 2, 300001);
    const auto wenn_daneben = [&](const std::string& text) { return f.daneben ? text : ""; };
    std::ostringstream lager;
    // The whole bore of the bar is turned by prescribed displacements, (-0.001 y, 0.001 x), and
    // held along the axis: the node at (3, 0) moves by 0.003 in y.
    for (int i = 0; i <= 4; i += 2)
      for (int j = 0; j < 12; j += 2) {
        const auto ort = stab.form({0, j, i});
        lager << stab.nummer({0, j, i}) << ", 1, 1, " << -drehung * ort[1] << "\n"
              << stab.nummer({0, j, i}) << ", 2, 2, " << drehung * ort[0] << "\n"
              << stab.nummer({0, j, i}) << ", 3, 3\n";
      }
    Lauf lauf;
    ASSERT_EQ(lauf.rechnen(stab.netz("E") + fassung.netz("E") + wenn_daneben(schluessel.netz("E") + seine.netz("E")) +
                           "*NSET, NSET=S\n" + stab.alle() + wenn_daneben(schluessel.alle()) + "*NSET, NSET=F\n" +
                           fassung.alle() + wenn_daneben(seine.alle()) + "*NSET, NSET=FEST\n" + fassung.ebene(0, 2) +
                           wenn_daneben(schluessel.ebene(0, 0) + seine.ebene(0, 2)) +
                           "*MATERIAL, NAME=M\n*ELASTIC\n210000., 0.3\n*SOLID SECTION, ELSET=E, MATERIAL=M\n*CONTACT, NAME=K\n"
                           "S, F\n*STEP\n*PARAMETER, ITERATION=20\n*STATIC\n*BOUNDARY\nFEST, 1, 3\n" +
                           lager.str() + "*NODE FILE\nRF\n*END STEP\n"),
              0)
        << lauf.protokoll;
    // The moment that the bore needs for its turn. It is the resistance of the socket alone, as
    // the bar is held nowhere else.
    double moment = 0;
    const auto r = lauf.werte(korvex::EB_REAKTIONSKRAFT);
    for (int i = 0; i <= 4; i += 2)
      for (int j = 0; j < 12; j += 2) {
        const auto ort = stab.form({0, j, i});
        const auto& kraft = r.at(stab.nummer({0, j, i}));
        moment += ort[0] * kraft[1] - ort[1] * kraft[0];
      }
    // The two bounds lie a factor of 100 apart, so a joint that carries only partly fails in
    // either case.
    if (f.traegt)
      EXPECT_GT(moment, 1e5);
    else
      EXPECT_NEAR(moment, 0, 1e3);
  }
}

namespace {

// A pin, cone or ball held in its middle, in a seat without play whose outside turns about the common axis. Bent edges all round.
struct Sitz {
  std::string form, typ;
  double winkel, schub = 0;  // the seat is pushed aside as well
  bool gross = false;        // NONLINEAR STRAIN

  // Pin and seat are made by the same rule, so they share the surface at radius 9 without a gap.
  // Any form other than the two named below stays a cylinder.
  Quader teil(double von, double bis, int erster) const {
    Quader q = Lager::rohr(typ, 16, 2 * M_PI, von, bis, -3, 6, 2, erster);
    q.form = [ort = q.form, art = form](const Stelle& s) {
      const auto [x, y, z] = ort(s);
      // For the ball, the height becomes an angle of latitude and r the distance from the centre:
      // at r = 9, z = 3 the angle is 1/3 and the height 2.94. The cone's radius becomes r + 0.3 z,
      // so there it runs from 8.1 to 9.9.
      const double r = std::hypot(x, y), breite = z / 9;
      if (art == "Kugel") return std::array{x * std::cos(breite), y * std::cos(breite), r * std::sin(breite)};
      const double mal = art == "Kegel" ? 1 + 0.3 * z / r : 1;
      return std::array{mal * x, mal * y, z};
    };
    return q;
  }

  std::string deck(const std::string& sets) const {
    const Quader bolzen = teil(4, 9, 1), buchse = teil(9, 12, 100001);
    // With NONLINEAR STRAIN the outside follows the true rotation, whose cosine part is needed. In
    // a linear run that part would itself count as strain, so it is left out.
    const double s = gross ? std::sin(winkel) : winkel, c = gross ? std::cos(winkel) - 1 : 0;
    std::ostringstream lager;
    // More than the default six digits, as the cosine part is only 5e-7 of the radius at 0.001
    // rad.
    lager.precision(9);
    // Choosing the nodes also writes their prescribed displacements, so this has to run before the
    // text of lager is used below.
    const std::string rand = buchse.knoten([&](const Stelle& stelle) {
      if (stelle[0] != 2) return false;
      const auto [x, y, z] = buchse.form(stelle);
      lager << buchse.nummer(stelle) << ", 1, 1, " << c * x - s * y + schub << "\n"
            << buchse.nummer(stelle) << ", 2, 2, " << s * x + c * y << "\n";
      return true;
    });
    return bolzen.netz("E") + buchse.netz("E") + "*NSET, NSET=BOLZEN\n" + bolzen.ebene(0, 2) + "*NSET, NSET=BUCHSE\n" +
           buchse.ebene(0, 0) + "*NSET, NSET=FEST\n" + bolzen.ebene(0, 0) + "*NSET, NSET=RAND\n" + rand +
           "*MATERIAL, NAME=M\n*ELASTIC\n210000., 0.3\n*SOLID SECTION, ELSET=E, MATERIAL=M\n*CONTACT, NAME=K\n" + sets +
           "\n*STEP\n*PARAMETER, ITERATION=30" + (gross ? ", NONLINEAR STRAIN" : "") +
           "\n*STATIC\n*BOUNDARY\nFEST, 1, 3\nRAND, 3, 3\n" + lager.str() + "*NODE FILE\nRF\n*EL FILE\nS\n*END STEP\n";
  }
};

}  // namespace

// After the turn each node stands a hair beside the face that it stood on.
TEST(Rundgelenk, RundesDrehtSichOhneSpannung) {
  // At radius 9 the surfaces slide by 0.009 on each other. If the bent faces caught, this would
  // show as stress, hence the low bounds for the largest Mises stress in any element.
  for (const auto& [sitz, hoechstens] : {std::pair{Sitz{"Bolzen", "C3D10", 0.001}, 0.1},
                                         {{"Bolzen", "C3D20", -0.001}, 0.1},
                                         {{"Bolzen", "C3D10", 0.001, 0, true}, 0.1},
                                         {{"Kegel", "C3D20", 0.001}, 0.1},
                                         {{"Kugel", "C3D10", 0.001}, 3.}}) {  // so few elements aren't quite round
    SCOPED_TRACE(testing::Message() << sitz.form << " " << sitz.typ << " " << sitz.gross);
    Lauf lauf;
    ASSERT_EQ(lauf.rechnen(sitz.deck("BUCHSE, BOLZEN")), 0) << lauf.protokoll;
    EXPECT_EQ(lauf.anzahl("ohne Konvergenz"), 0) << lauf.protokoll;
    double groesste = 0;
    for (const auto& [element, s] : lauf.werte(korvex::EB_ELEMENTSPANNUNG)) {
      const std::vector<float> spannung(s.begin(), s.end());
      groesste = std::max(groesste, static_cast<double>(korvex::lstdatei_misesspannung_bestimmen(spannung.data())));
    }
    EXPECT_LT(groesste, hoechstens);
  }
}

TEST(Rundgelenk, GedrehteBuchseTraegtWieZuvor) {
  // The seat is pushed aside by 0.005 and turned by the given angle; returned is the force along x
  // that this takes. Numbers above 100000 belong to the bush, which leaves out the opposite
  // reaction of the pin.
  const auto kraft = [](double winkel) {
    const Sitz sitz{"Bolzen", "C3D10", winkel, 0.005};
    Lauf lauf;
    EXPECT_EQ(lauf.rechnen(sitz.deck("BOLZEN, BUCHSE")), 0) << lauf.protokoll;
    double summe = 0;
    for (const auto& [knoten, r] : lauf.werte(korvex::EB_REAKTIONSKRAFT))
      if (knoten > 100000) summe += r[0];
    return summe;
  };
  // The unturned bush is the yardstick, and the lower bound makes sure that it presses at all;
  // otherwise two zeros would agree.
  const double zuvor = kraft(0);
  EXPECT_GT(zuvor, 10000);
  EXPECT_NEAR(kraft(-0.001), zuvor, 0.01 * zuvor);
}
