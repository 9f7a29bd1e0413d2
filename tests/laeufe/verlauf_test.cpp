// What is observed while a run goes on, and runs that go on where another one has stopped.
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <sstream>

#include "laeufe/lauf.h"
#include "laeufe/quader.h"

namespace {

// A mass on a spring: omega = 1000 / s.
const std::string schwinger =
    "*NODE\n1, 0., 0., 0.\n2, 10., 0., 0.\n*ELEMENT, TYPE=T3D2, ELSET=S\n1, 1, 2\n*ELEMENT, TYPE=MASS, ELSET=P\n2, 2\n*MASS, ELSET=P\n0.021\n"
    "*MATERIAL, NAME=M\n*ELASTIC\n210000., 0.3\n*DENSITY\n1e-15\n*SOLID SECTION, ELSET=S, MATERIAL=M\n1.\n";
const std::string lasten = "*BOUNDARY\n1, 1, 3\n2, 2, 3\n*CLOAD\n2, 1, 2100.\n";

std::vector<double> letzte_zeile(const std::string& datei) {
  const std::size_t ende = datei.find_last_not_of('\n'), anfang = datei.rfind('\n', ende);
  std::string zeile = datei.substr(anfang + 1, ende - anfang);
  std::ranges::replace(zeile, ',', ' ');
  std::istringstream felder(zeile);
  std::vector<double> werte;
  for (double x; felder >> x;) werte.push_back(x);
  return werte;
}

}  // namespace

TEST(Verlauf, NeustartNachDerHalbenZeit) {
  const std::string ausgabe = "*NODE FILE, FREQUENCY=1000\nU, V, A\n*END STEP\n";
  Lauf ganz, erste, zweite;
  ASSERT_EQ(ganz.rechnen(schwinger + "*STEP\n*DYNAMIC, DIRECT\n1e-4, 0.01\n" + lasten + ausgabe), 0) << ganz.protokoll;
  ASSERT_EQ(erste.rechnen(schwinger + "*STEP\n*DYNAMIC, DIRECT\n1e-4, 0.005\n" + lasten + ausgabe), 0) << erste.protokoll;
  std::filesystem::copy(erste.ordner / "teil.bof", zweite.ordner / "vorher.bof");
  ASSERT_EQ(zweite.rechnen(schwinger + "*STEP\n*RESTART, FILE=vorher.bof\n*DYNAMIC, DIRECT\n1e-4, 0.005\n" + lasten + ausgabe), 0)
      << zweite.protokoll;
  for (const int schluessel : {231, 232, 233}) {
    const double erwartet = ganz.werte(schluessel)[2][0];
    EXPECT_NEAR(zweite.werte(schluessel)[2][0], erwartet, 1e-5 * std::abs(erwartet)) << schluessel;
  }
  EXPECT_EQ(zweite.rechnen(schwinger + "*STEP\n*RESTART, FILE=fehlt.bof\n*DYNAMIC, DIRECT\n1e-4, 0.005\n" + lasten + ausgabe), 1);
  EXPECT_EQ(zweite.anzahl("fehlt.bof < gibt es nicht"), 1) << zweite.protokoll;
}

// Two blocks are pressed together. A hot part that goes on has given way to its heat; one that has yet to feel it begins as if
// cold.
TEST(Verlauf, NeustartMitKontaktUndWaerme) {
  const std::string modell =
      "*NODE\n1, 0., 0., 0.\n2, 10., 0., 0.\n3, 10., 10., 0.\n4, 0., 10., 0.\n5, 0., 0., 10.\n6, 10., 0., 10.\n7, 10., 10., 10.\n"
      "8, 0., 10., 10.\n11, 2., 2., 10.\n12, 8., 2., 10.\n13, 8., 8., 10.\n14, 2., 8., 10.\n15, 2., 2., 20.\n16, 8., 2., 20.\n"
      "17, 8., 8., 20.\n18, 2., 8., 20.\n*ELEMENT, TYPE=C3D8, ELSET=V\n1, 1, 2, 3, 4, 5, 6, 7, 8\n2, 11, 12, 13, 14, 15, 16, 17, 18\n"
      "*MATERIAL, NAME=M\n*ELASTIC\n210000., 0.3\n*DENSITY\n7.85e-9\n*EXPANSION\n1.2e-5\n*CONDUCTIVITY\n50.\n*SPECIFIC HEAT\n4.6e8\n"
      "*SOLID SECTION, ELSET=V, MATERIAL=M\n*NSET, NSET=A\n5, 6, 7, 8\n*NSET, NSET=B\n11, 12, 13, 14\n*CONTACT, NAME=K\nB, A\n"
      "*NSET, NSET=UNTEN\n1, 2, 3, 4\n*NSET, NSET=OBEN\n15, 16, 17, 18\n";
  const std::string leitend = "*SECTION PHYSICS, TYPE=STRUCTURE AND TEMPERATURE\nV\n", ganz = "*DYNAMIC\n2e-7, 1e-5\n",
                    halb = "*DYNAMIC\n2e-7, 5e-6\n", wege = "*NODE FILE, FREQUENCY=1000\nU, V, A\n",
                    waerme = "*TEMPERATURE\nUNTEN, 100.\nA, 100.\nB, 100.\nOBEN, 100.\n";
  const struct {
    std::string physik, temperatur, erster, zweiter, ausgabe, ohne_neustart;
  } faelle[] = {{"", "", halb, halb, wege, ganz},
                {"", waerme, halb, halb, wege, ganz},
                {leitend, waerme, "*STATIC\n", halb, "*NODE FILE\nNT\n", halb}};  // only its temperatures are taken over
  for (const auto& f : faelle) {
    const auto deck = [&](const std::string& schritt, const std::string& ausgabe) {
      return modell + f.physik + "*STEP\n*PARAMETER, ITERATION=20\n" + schritt +
             "*BOUNDARY\nUNTEN, 1, 3\nOBEN, 1, 2\n*CLOAD\nOBEN, 3, -1000.\n" + f.temperatur + ausgabe + "*END STEP\n";
    };
    Lauf durchgehend, erster, zweiter;
    ASSERT_EQ(durchgehend.rechnen(deck(f.ohne_neustart, wege)), 0) << durchgehend.protokoll;
    ASSERT_EQ(erster.rechnen(deck(f.erster, f.ausgabe)), 0) << erster.protokoll;
    std::filesystem::copy(erster.ordner / "teil.bof", zweiter.ordner / "vorher.bof");
    ASSERT_EQ(zweiter.rechnen(deck("*RESTART, FILE=vorher.bof\n" + f.zweiter, wege)), 0) << zweiter.protokoll;
    for (const int knoten : {5, 11, 15}) {
      const double erwartet = durchgehend.werte(korvex::EB_VERSCHIEBUNG)[knoten][2];
      EXPECT_NEAR(zweiter.werte(korvex::EB_VERSCHIEBUNG)[knoten][2], erwartet, 1e-4 * std::abs(erwartet))
          << knoten << ", case " << &f - faelle;
    }
  }
}

// What a run can't take over from the earlier one it says, and without a state for each node it doesn't begin.
TEST(Verlauf, NeustartAusDerFalschenDatei) {
  const std::string balken =
      "*NODE\n1, 0., 0., 0.\n2, 100., 0., 0.\n3, 200., 0., 0.\n*ELEMENT, TYPE=B31, ELSET=B\n1, 1, 2\n2, 2, 3\n"
      "*MATERIAL, NAME=M\n*ELASTIC\n210000., 0.3\n*DENSITY\n7.85e-9\n*EXPANSION\n1.2e-5\n"
      "*BEAM SECTION, ELSET=B, MATERIAL=M, SECTION=CIRC\n5.\n0., 0., 1.\n*NSET, NSET=TEIL\n1, 2\n*STEP\n";
  const std::string rand = "*BOUNDARY\n1, 1, 6\n3, 1, 3\n", last = "*CLOAD\n2, 2, 10.\n", weg = "*NODE FILE\nU\n",
                    waerme = "*NODE FILE\nU, NT\n", nichtlinear = "*PARAMETER, NONLINEAR STRAIN, ITERATION=20\n";
  const struct {
    std::string vorher, schritt;
    int status;
    const char* meldung;
  } faelle[] = {
      {balken + "*STATIC\n" + rand + last + "*NODE FILE, NSET=TEIL\nU\n", "*STATIC\n", 1,
       "fehlen Werte fuer 1 Knoten,\n zuerst fuer > 3 <"},
      {balken + "*STATIC\n" + rand + last + "*NODE FILE, NSET=TEIL\nU\n*NSET, NSET=REST\n3\n*NODE FILE, NSET=REST\nU\n",
       "*STATIC\n", 0, nullptr},
      {schwinger + "*STEP\n*STATIC\n" + lasten + weg, "*STATIC\n", 1, "fehlen Werte fuer 1 Knoten"},
      {balken + "*STATIC\n" + rand + last + weg, "*DYNAMIC\n1e-5, 1e-5\n", 0, "hat keine Geschwindigkeiten"},
      {balken + "*STATIC\n" + rand + last + weg, "*FREQUENCY\n1\n", 0,
       "vorgespannt ist das Bauteil nur\n mit *PARAMETER, NONLINEAR STRAIN"},
      {balken + "*STATIC\n" + rand + last + weg, nichtlinear + "*FREQUENCY\n1\n", 0, nullptr},
      {balken + "*STATIC\n" + rand + last + waerme, nichtlinear + "*FREQUENCY\n1\n", 0, nullptr},
      {balken + "*STATIC\n" + rand + "*TEMPERATURE\nTEIL, 5.\n3, 5.\n" + waerme, nichtlinear + "*FREQUENCY\n1\n", 0,
       "spannen das Bauteil nicht vor"},
      {balken + "*STATIC\n" + rand + "*TEMPERATURE\nTEIL, 5.\n3, 5.\n" + waerme, nichtlinear + "*STATIC\n", 0,
       "spannen das Bauteil nicht vor"},
      {balken + "*DYNAMIC\n1e-5, 1e-5\n" + rand + last + "*NODE FILE\nU, V\n", nichtlinear + "*MODAL DYNAMIC\n1e-5, 1e-5, 1\n", 0,
       "beginnt in Ruhe"},
      {balken + "*STATIC\n" + rand + last + weg, nichtlinear + "*MODAL DYNAMIC\n1e-5, 1e-5, 1\n", 0,
       "beginnt in Ruhe und zaehlt alle Ergebnisse ab dem Neustart"},
      {balken + "*FREQUENCY\n1\n" + rand + weg, nichtlinear + "*FREQUENCY\n2\n", 1,
       "enthaelt eine Eigenform, keinen Zustand unter Lasten"},
      {balken + "*FREQUENCY\n1\n" + rand + weg, "*DYNAMIC\n1e-5, 1e-5\n", 0, "Das ist eine Eigenform"},
      {balken + "*PARAMETER, MODAL DAMPING=0.02\n*RANDOM RESPONSE\n10., 100., 1\n" + rand + last + weg,
       nichtlinear + "*MODAL DYNAMIC\n1e-5, 1e-5, 1\n", 1, "enthaelt eine stochastische Anregung, keinen Zustand unter Lasten"},
  };
  for (const auto& fall : faelle) {
    Lauf erste, zweite;
    ASSERT_EQ(erste.rechnen(fall.vorher + "*END STEP\n"), 0) << erste.protokoll;
    std::filesystem::copy(erste.ordner / "teil.bof", zweite.ordner / "vorher.bof");
    EXPECT_EQ(zweite.rechnen(balken + "*RESTART, FILE=vorher.bof\n" + fall.schritt + rand + last + weg + "*END STEP\n"),
              fall.status)
        << zweite.protokoll;
    EXPECT_EQ(zweite.anzahl("WARNING") + zweite.anzahl("ERROR"), fall.meldung != nullptr) << zweite.protokoll;
    if (fall.meldung) {
      EXPECT_EQ(zweite.anzahl(fall.meldung), 1) << zweite.protokoll;
    }
  }
}

// The last load case is carried, the one before is not: each of them has to end in balance.
TEST(Verlauf, JederLastfallEndetImGleichgewicht) {
  const std::string modell =
      "*NODE\n1, 0., 0., 0.\n2, 10., 0., 0.\n*ELEMENT, TYPE=T3D2, ELSET=S\n1, 1, 2\n*MATERIAL, NAME=M\n*ELASTIC\n210000., 0.3\n"
      "*PLASTIC\n240., 0.\n340., 0.1\n*SOLID SECTION, ELSET=S, MATERIAL=M\n1.\n*AMPLITUDE, NAME=A\n1., 300., 2., 100.\n*STEP\n";
  const std::string rest =
      ", LOADCASES\n*STATIC\n1., 2.\n*BOUNDARY\n1, 1, 3\n2, 2, 3\n*CLOAD, AMPLITUDE=A\n2, 1, 1.\n*NODE FILE\nU\n";
  Lauf lauf;
  EXPECT_EQ(lauf.rechnen(modell + "*PARAMETER, ITERATION=20" + rest + "*END STEP\n"), 0) << lauf.protokoll;
  EXPECT_NEAR(lauf.werte(korvex::EB_VERSCHIEBUNG, 0)[2][0], 0.06 * 10 + 300. / 21000, 1e-4);
  EXPECT_EQ(lauf.rechnen(modell + "*PARAMETER, ITERATION=1" + rest + "*END STEP\n"), 1);
  EXPECT_EQ(lauf.anzahl("Der 1. Zeitschritt endet nicht im Gleichgewicht"), 1) << lauf.protokoll;
}

// File, log and result block: three ways, one number.
TEST(Verlauf, BeobachteterKnoten) {
  Lauf lauf;
  ASSERT_EQ(
      lauf.rechnen(schwinger + "*STEP\n*DYNAMIC, DIRECT\n1e-5, 0.001\n" + lasten +
                   "*OBSERVATION, NODE=2, TYPE=DISP\n*NODE FILE, FREQUENCY=1000\nU\n*NODE PRINT, FREQUENCY=1000\nU\n*END STEP\n"),
      0)
      << lauf.protokoll;
  const std::string datei = dateiinhalt(lauf.ordner / "OBSERVATION_NODE2_Verschiebung.dat");
  EXPECT_EQ(std::ranges::count(datei, '\n'), 6 + 100) << datei;
  const std::vector<double> zeile = letzte_zeile(datei);
  ASSERT_EQ(zeile.size(), 4u);
  EXPECT_NEAR(zeile[0], 0.001, 1e-9);
  const double u = lauf.werte(231)[2][0];
  EXPECT_NEAR(zeile[1], u, 1e-4 * std::abs(u));
  EXPECT_EQ(lauf.anzahl(korvex::formatiert("        2  %.2e", u)), 1) << lauf.protokoll;
}

TEST(Verlauf, BeobachteteSpannungen) {
  const std::string netz =
      "*NODE\n1, 0., 0., 0.\n2, 1., 0., 0.\n3, 1., 1., 0.\n4, 0., 1., 0.\n5, 0., 0., 1.\n6, 1., 0., 1.\n7, 1., 1., 1.\n8, 0., 1., 1.\n"
      "*ELEMENT, TYPE=C3D8, ELSET=V\n1, 1, 2, 3, 4, 5, 6, 7, 8\n*MATERIAL, NAME=M\n*ELASTIC\n210000., 0.3\n*SOLID SECTION, ELSET=V, MATERIAL=M\n";
  for (const std::string ausgabe : {"U", "NS"}) {  // with and without stresses in the result file
    Lauf lauf;
    ASSERT_EQ(
        lauf.rechnen(
            netz +
            "*STEP\n*STATIC\n*BOUNDARY\n1, 1, 3\n2, 2, 3\n3, 3, 3\n4, 3, 3\n4, 1, 1\n5, 1, 1\n8, 1, 1\n*CLOAD\n2, 1, 25.\n3, 1, 25.\n6, 1, 25.\n7, 1, 25.\n"
            "*OBSERVATION, NODE=7, TYPE=PRINCIPAL\n*OBSERVATION, NODE=7, TYPE=MISES\n*NODE FILE\n" +
            ausgabe + "\n*END STEP\n"),
        0)
        << lauf.protokoll;
    const auto haupt = letzte_zeile(dateiinhalt(lauf.ordner / "OBSERVATION_NODE7_Hauptspannung.dat"));
    const auto mises = letzte_zeile(dateiinhalt(lauf.ordner / "OBSERVATION_NODE7_Misesspannung.dat"));
    ASSERT_EQ(haupt.size(), 4u);
    ASSERT_EQ(mises.size(), 2u);
    EXPECT_NEAR(haupt[1], 100, 0.01);
    EXPECT_NEAR(haupt[3], 0, 0.01);
    EXPECT_NEAR(mises[1], 100, 0.01);
  }
}

// u = 0.1 (1 - cos(omega t)), also where the steps don't divide the time: the last one is as short as what is left. A step
// longer than the run is as long as the run.
TEST(Verlauf, LetzterSchrittEndetMitDerDauer) {
  for (const char* art : {"*DYNAMIC\n", "*MODAL DYNAMIC\n"}) {
    Lauf lauf, lang;
    const std::string ausgabe = lasten + "*NODE FILE\nU\n*END STEP\n";
    ASSERT_EQ(lauf.rechnen(schwinger + "*STEP\n" + art + "1e-4, 0.00102\n" + ausgabe), 0) << lauf.protokoll;
    ASSERT_EQ(lang.rechnen(schwinger + "*STEP\n" + art + "0.01, 1e-4\n" + ausgabe), 0) << lang.protokoll;
    ASSERT_EQ(lauf.bloecke.size(), 11) << art;
    EXPECT_EQ(lang.bloecke.size(), 1) << art;
    const double zuletzt = lauf.werte(korvex::EB_VERSCHIEBUNG, 10).at(2)[0],
                 davor = lauf.werte(korvex::EB_VERSCHIEBUNG, 9).at(2)[0];
    const double weg = 0.1 * (std::cos(1.) - std::cos(1.02));
    EXPECT_NEAR(zuletzt - davor, weg, 0.1 * weg) << art;
  }
}

// A linear swing needs two iterations in every step, also where it passes its place at rest and has next to no displacement.
TEST(Verlauf, NulldurchgaengeKommenZurRuhe) {
  Lauf lauf;
  ASSERT_EQ(lauf.rechnen(schwinger + "*STEP\n*PARAMETER, ITERATION=9\n*DYNAMIC\n1e-4, 0.3\n" + lasten +
                         "*NODE FILE, FREQUENCY=1000\nU\n*END STEP\n"),
            0)
      << lauf.protokoll;
  EXPECT_EQ(lauf.anzahl(" Iteration: "), 2 * 3000);
  EXPECT_EQ(lauf.anzahl("WARNING"), 0);
}

// A load that is there at once: a quarter of the error with half the step, with and without modes.
TEST(Verlauf, PloetzlicheLast) {
  const auto fehler = [](const std::string& art, int schritte) {
    Lauf lauf;
    EXPECT_EQ(lauf.rechnen(schwinger + "*STEP\n" + art + std::to_string(0.005 / schritte) + ", 0.005\n" + lasten +
                           "*NODE FILE\nU\n*END STEP\n"),
              0)
        << lauf.protokoll;
    double groesster = 0;
    for (int i = 1; i <= schritte; ++i)
      groesster = std::max(groesster, std::abs(lauf.werte(korvex::EB_VERSCHIEBUNG, i - 1)[2][0] -
                                               0.1 * (1 - std::cos(1000 * 0.005 * i / schritte))));
    return groesster;
  };
  for (const char* art : {"*DYNAMIC\n", "*MODAL DYNAMIC\n"}) {
    const double grob = fehler(art, 50), fein = fehler(art, 100);
    EXPECT_LT(grob, 0.0005) << art;
    EXPECT_GT(grob, 3.8 * fein) << art;
  }
}

// A mass on a spring whose foot runs off at one speed, has its place prescribed for each moment and nothing else: that speed is
// its own, and the force on it is that of the spring, however many steps it takes.
TEST(Verlauf, GezogenerFuss) {
  constexpr double tempo = 100, steifigkeit = 21000, stabmasse = 0.002, masse = 0.021 + stabmasse / 2;
  const double omega = std::sqrt(steifigkeit / masse);
  std::string deck = schwinger;
  deck.replace(deck.find("1e-15"), 5, "2e-4");
  for (const char* art : {"*DYNAMIC\n", "*MODAL DYNAMIC\n"}) {
    Lauf lauf;
    ASSERT_EQ(
        lauf.rechnen(
            deck + "*AMPLITUDE, NAME=R\n0., 0., 1., 1.\n*STEP\n" + art +
            "5e-5, 0.01002\n*BOUNDARY\n1, 2, 3\n2, 2, 3\n*BOUNDARY, AMPLITUDE=R\n1, 1, 1, 100.\n*NODE FILE\nV, RF\n*END STEP\n"),
        0)
        << lauf.protokoll;
    for (int i = 0; i <= 200; i += 20) {  // the last one is shorter
      const double kraft = steifigkeit * tempo / omega, zeit = std::min(5e-5 * (i + 1), 0.01002);
      EXPECT_NEAR(lauf.werte(korvex::EB_GESCHWINDIGKEIT, i).at(1)[0] / tempo, 1, 1e-4) << art << i;
      EXPECT_NEAR(lauf.werte(korvex::EB_REAKTIONSKRAFT, i).at(1)[0] / kraft, std::sin(omega * zeit), 0.01) << art << i;
    }
  }
}

// A mass that only a coupling ties to its spring swings like one that sits on it: from the first step on, and with steps in which
// it moves by less than the last digits of its displacement.
TEST(Verlauf, GekoppelteMasse) {
  const std::string
      angehaengt = std::string(schwinger).replace(schwinger.find("\n2, 2\n*MASS"), 5, "\n2, 3") + "*NODE\n3, 15., 0., 0.\n",
      starr = "*COUPLING, CONSTRAINT NAME=C, REF NODE=3, SURFACE=F\n*KINEMATIC\n1, 6\n*SURFACE, NAME=F, TYPE=NODE\n2, 1.\n";
  const struct {
    const char* was;
    std::string modell, parameter, lager;
  } faelle[] = {{"equation", angehaengt + "*EQUATION\n2\n3, 1, 1., 2, 1, -1.\n", "", "1, 1, 3\n2, 2, 3\n3, 2, 3\n"},
                {"arm", angehaengt + starr, "", "1, 1, 3\n3, 2, 6\n"},
                {"arm that may turn", angehaengt + starr, "*PARAMETER, NONLINEAR STRAIN, ITERATION=9\n", "1, 1, 3\n3, 2, 6\n"}};
  for (const auto& f : faelle)
    for (const double schritt : {1e-4, 4e-6}) {
      SCOPED_TRACE(testing::Message() << f.was << " " << schritt);
      std::ostringstream deck;
      deck << f.modell << "*STEP\n"
           << f.parameter << "*DYNAMIC\n"
           << schritt << ", 0.002\n*BOUNDARY\n"
           << f.lager << "*CLOAD\n3, 1, 2100.\n*NODE FILE, FREQUENCY=" << std::lround(5e-4 / schritt) << "\nU, A\n*END STEP\n";
      Lauf lauf;
      ASSERT_EQ(lauf.rechnen(deck.str()), 0) << lauf.protokoll;
      for (int i = 0; i < 4; ++i) {
        const double phase = 0.5 * (i + 1);
        for (const int knoten : {2, 3}) {
          EXPECT_NEAR(lauf.werte(korvex::EB_VERSCHIEBUNG, i).at(knoten)[0], 0.1 * (1 - std::cos(phase)), 2e-4) << i;
          EXPECT_NEAR(lauf.werte(korvex::EB_BESCHLEUNIGUNG, i).at(knoten)[0], 1e5 * std::cos(phase), 2e2) << i;
        }
      }
    }
}

// Let go when level, a mass at the end of a rigid arm, or in a cylindrical bearing, is back after three swings.
TEST(Verlauf, SchwingtAmStarrenArm) {
  constexpr double laenge = 500, dauer = 3 * 7.41629871 * 0.22576;  // sqrt(500 / 9810)
  const char* const faelle[] = {
      "*COUPLING, CONSTRAINT NAME=K, REF NODE=1, SURFACE=ARM\n*KINEMATIC\n1, 6\n"
      "*SURFACE, NAME=ARM, TYPE=NODE\n2, 1.\n*BOUNDARY\n1, 1, 4\n1, 6, 6\n",
      "*BOUNDARY, TYPE=ROTATION\n2, 2, 0., 0., 0.\n*BOUNDARY\n2, 2, 2\n"};
  for (const std::string lager : faelle) {
    Lauf lauf;
    ASSERT_EQ(lauf.rechnen("*NODE\n1, 0., 0., 0.\n2, 500., 0., 0.\n*ELEMENT, TYPE=MASS, ELSET=M\n1, 2\n*MASS, ELSET=M\n0.003\n" +
                           lager + "*PARAMETER, NONLINEAR STRAIN, ITERATION=30\n*DYNAMIC\n" +
                           korvex::formatiert("%.9f, %.9f\n", dauer / 300, dauer) +
                           "*ELSET, ELSET=ALLES\n1\n*DLOAD\nALLES, GRAV, 0., 0., -9810.\n*NODE FILE, FREQUENCY=300\nU\n"),
              0)
        << lauf.protokoll;
    EXPECT_NEAR(lauf.werte(korvex::EB_VERSCHIEBUNG).at(2)[2], 0, 0.02 * laenge) << lager;
  }
}

// The seventh step of 2e-5 is at 0.00014, and so it is called in the window.
TEST(Verlauf, ZeitenWieImDeck) {
  for (const std::string art : {"*DYNAMIC\n", "*MODAL DYNAMIC\n"}) {
    Lauf lauf;
    ASSERT_EQ(lauf.rechnen(schwinger + "*STEP\n" + art + "2e-5, 3e-4\n" + lasten + "*NODE FILE\nU\n*END STEP\n"), 0)
        << lauf.protokoll;
    std::vector<float> zeiten;
    for (const korvex::Bofblock& b : lauf.bloecke) zeiten.push_back(b.zeit);
    EXPECT_EQ(zeiten, (std::vector<float>{2e-5f, 4e-5f, 6e-5f, 8e-5f, 1e-4f, 0.00012f, 0.00014f, 0.00016f, 0.00018f, 2e-4f,
                                          0.00022f, 0.00024f, 0.00026f, 0.00028f, 3e-4f}));
  }
}

// What the deck asks of an element is its stiffness, once in each iteration, without the mass that a time step adds.
TEST(Verlauf, ElementmatrixOhneMasse) {
  const std::string modell =
      "*NODE\n1, 0., 0., 0.\n2, 10., 0., 0.\n*ELEMENT, TYPE=T3D2, ELSET=S\n1, 1, 2\n*ELSET, ELSET=E\n1\n"
      "*MATERIAL, NAME=M\n*ELASTIC\n70., 0.3\n*DENSITY\n1.\n*SOLID SECTION, ELSET=S, MATERIAL=M\n1.\n*STEP\n";
  for (const auto& [schritt, iterationen] : {std::pair("*STATIC\n", 1), {"*DYNAMIC\n0.1, 0.3\n", 3}}) {
    Lauf lauf;
    const std::string rest = "*BOUNDARY\n1, 1, 3\n2, 2, 3\n*CLOAD\n2, 1, 1.\n*ELEMENT MATRIX OUTPUT, ELSET=E, STIFFNESS\n";
    ASSERT_EQ(lauf.rechnen(modell + schritt + rest + "*NODE FILE\nU\n*END STEP\n"), 0) << lauf.protokoll;
    EXPECT_EQ(lauf.anzahl("Steifigkeitsmatrix:"), iterationen) << schritt;
    EXPECT_EQ(lauf.anzahl("Steifigkeitsmatrix:\n    7.000000e+000\n"), iterationen) << lauf.protokoll;
  }
}

namespace {

// A bar of steel that conducts heat, a quarter of it so that it may get thicker.
const Quader stab = {.typ = "C3D8R", .teile = {5, 1, 1}, .laenge = {100, 10, 10}};
const std::string warmer_stahl =
    "*MATERIAL, NAME=M\n*ELASTIC\n210000., 0.3\n*DENSITY\n7.85e-9\n*EXPANSION\n1.2e-5\n*CONDUCTIVITY\n50.\n*SPECIFIC HEAT\n4.6e8\n"
    "*SOLID SECTION, ELSET=V, MATERIAL=M\n";
std::string warmer_stab(const std::string& schritt) {
  return warmer_stahl + stab.netz("V") + "*SECTION PHYSICS, TYPE=STRUCTURE AND TEMPERATURE\nV\n*NSET, NSET=ALLE\n" + stab.alle() +
         "*NSET, NSET=FUSS\n" + stab.ebene(0, 0) + "*NSET, NSET=Y\n" + stab.ebene(1, 0) + "*NSET, NSET=Z\n" + stab.ebene(2, 0) +
         "*STEP\n*PARAMETER, ITERATION=5\n*BOUNDARY\nFUSS, 1, 1\nY, 2, 2\nZ, 3, 3\n" + schritt + "*END STEP\n";
}

// Two cubes, one on the other.
const Quader unten = {.typ = "C3D8R", .teile = {1, 1, 1}, .laenge = {10, 10, 10}},
             oben = {.typ = "C3D8R", .teile = {1, 1, 1}, .laenge = {10, 10, 10}, .ecke = {0, 0, 10}, .erster = 101};
std::string wuerfel(const std::string& rest) {
  const auto beide = [&](int achse) { return unten.ebene(achse, 0) + oben.ebene(achse, 0); };
  return warmer_stahl + unten.netz("V") + oben.netz("V") + "*NSET, NSET=BODEN\n" + unten.ebene(2, 0) + "*NSET, NSET=A\n" +
         unten.ebene(2, 2) + "*NSET, NSET=B\n" + oben.ebene(2, 0) + "*NSET, NSET=DECKEL\n" + oben.ebene(2, 2) +
         "*NSET, NSET=X\n" + beide(0) + "*NSET, NSET=Y\n" + beide(1) +
         "*SECTION PHYSICS, TYPE=STRUCTURE AND TEMPERATURE\nV\n*CONTACT, NAME=K\nA, B\n*STEP\n*BOUNDARY\nBODEN, 3, 3\nX, 1, 1\nY, 2, 2\n" +
         rest + "*END STEP\n";
}

}  // namespace

// It warms up under a pressure, for hours or in an instant that lasts a thousand swings.
TEST(Verlauf, WarmUnterDruck) {
  for (const char* schritt : {"0.1, 0.6", "10., 60.", "3600., 21600."}) {
    Lauf lauf;
    ASSERT_EQ(lauf.rechnen(warmer_stab("*TEMPERATURE\nFUSS, 100.\n*DLOAD\n5, P4, 100.\n*DYNAMIC\n" + std::string(schritt) +
                                       "\n*EL FILE\nS\n")),
              0)
        << lauf.protokoll;
    EXPECT_EQ(lauf.anzahl("WARNING"), 0) << lauf.protokoll;
    for (int i = 0; i < 6; ++i)
      for (const auto& [k, s] : lauf.werte(korvex::EB_ELEMENTSPANNUNG, i))
        EXPECT_NEAR(s[0], -100, 0.5) << schritt << i << " " << k;
  }
}

// Free to shrink it has no stress, whether it has been warmed up over time or all at once, and whether the file tells how fast.
TEST(Verlauf, KuehltFreiAb) {
  for (const std::string warm : {"*DYNAMIC\n5., 50.\n*TEMPERATURE\nFUSS, 300.\n*NODE FILE\nU, NT\n",
                                 "*DYNAMIC\n5., 50.\n*TEMPERATURE\nFUSS, 300.\n*NODE FILE\nU, V, A, NT\n",
                                 "*STATIC\n*TEMPERATURE\nALLE, 300.\n*NODE FILE\nU, NT\n"}) {
    Lauf vorher, lauf;
    ASSERT_EQ(vorher.rechnen(warmer_stab(warm)), 0) << vorher.protokoll;
    std::filesystem::copy(vorher.ordner / "teil.bof", lauf.ordner / "vorher.bof");
    ASSERT_EQ(lauf.rechnen(warmer_stab("*RESTART, FILE=vorher.bof\n*DYNAMIC\n5., 50.\n*TEMPERATURE\nFUSS, 0.\n*EL FILE\nS\n")), 0)
        << lauf.protokoll;
    for (int i = 0; i < 10; ++i)
      for (const auto& [k, s] : lauf.werte(korvex::EB_ELEMENTSPANNUNG, i)) EXPECT_NEAR(s[0], 0, 0.5) << warm << i << " " << k;
  }
}

// The file tells of a rod that is still cold at its end. A static run has the heat that is there after a long time.
TEST(Verlauf, StatikNachDemHeizen) {
  Lauf vorher, lauf;
  ASSERT_EQ(vorher.rechnen(warmer_stab("*DYNAMIC\n5., 50.\n*TEMPERATURE\nFUSS, 300.\n*NODE FILE\nU, NT\n")), 0)
      << vorher.protokoll;
  std::filesystem::copy(vorher.ordner / "teil.bof", lauf.ordner / "vorher.bof");
  ASSERT_EQ(lauf.rechnen(warmer_stab("*RESTART, FILE=vorher.bof\n*STATIC\n*TEMPERATURE\nFUSS, 300.\n*NODE FILE\nNT\n")), 0);
  EXPECT_EQ(lauf.anzahl("*STATIC berechnet die Temperaturen neu"), 1) << lauf.protokoll;
}

// Its heat isn't in the file: who reads the stresses has to know that it begins cold.
TEST(Verlauf, NeustartOhneTemperaturen) {
  Lauf vorher, lauf;
  ASSERT_EQ(vorher.rechnen(warmer_stab("*DYNAMIC\n5., 50.\n*TEMPERATURE\nFUSS, 300.\n*NODE FILE\nU, V, A\n")), 0)
      << vorher.protokoll;
  std::filesystem::copy(vorher.ordner / "teil.bof", lauf.ordner / "vorher.bof");
  ASSERT_EQ(lauf.rechnen(warmer_stab("*RESTART, FILE=vorher.bof\n*DYNAMIC\n5., 50.\n*TEMPERATURE\nFUSS, 300.\n*NODE FILE\nNT\n")),
            0);
  EXPECT_EQ(lauf.anzahl("hat keine Temperaturen (NT)"), 1) << lauf.protokoll;
}

// Between a wall and another cube it gets 100 degrees warmer: no swing is as slow as that.
TEST(Verlauf, WarmImKontakt) {
  for (const char* schritt : {"10., 50.", "3600., 18000."}) {
    Lauf lauf;
    ASSERT_EQ(lauf.rechnen(wuerfel("DECKEL, 3, 3\n*TEMPERATURE\nBODEN, 100.\nA, 100.\n*PARAMETER, ITERATION=20\n*DYNAMIC\n" +
                                   std::string(schritt) + "\n*NODE FILE\nRF\n")),
              0)
        << lauf.protokoll;
    for (int i = 1; i < 5; ++i)
      EXPECT_NEAR(lauf.werte(korvex::EB_REAKTIONSKRAFT, i).at(oben.nummer({2, 2, 2}))[2], -3150, 16) << schritt << i;
  }
}

// A loose cube under a sudden load is pressed at once as hard as it stays.
TEST(Verlauf, PloetzlichImKontakt) {
  for (const auto& [parameter, amplitude] : {std::pair("", ""), {"", ", AMPLITUDE=A"}, {", NUMERICAL DAMPING=1.", ""}}) {
    Lauf lauf;
    ASSERT_EQ(lauf.rechnen("*AMPLITUDE, NAME=A\n0., 0., 0.3, 1., 9., 1.\n" +
                           wuerfel("*PARAMETER, ITERATION=20" + std::string(parameter) + "\n*CLOAD" + amplitude +
                                   "\nDECKEL, 3, -2500.\n*DYNAMIC\n0.1, 1.\n*NODE FILE\nU\n")),
              0)
        << lauf.protokoll;
    EXPECT_EQ(lauf.anzahl("pendelt von Zeitschritt zu Zeitschritt"), 0) << lauf.protokoll;
    EXPECT_NEAR(lauf.werte(korvex::EB_VERSCHIEBUNG, 9).at(oben.nummer({2, 2, 2}))[2], -0.00952, 5e-5) << parameter << amplitude;
  }
}

// When the load is gone, nothing but rounding moves it, and no step iterates for that.
TEST(Verlauf, EntlastetRuhtImKontakt) {
  const Quader platte{.typ = "C3D8R", .teile = {3, 3, 1}, .laenge = {20, 20, 5}, .ecke = {0, 0, -5}},
      block{.typ = "C3D8R", .teile = {2, 2, 2}, .laenge = {10, 10, 10}, .ecke = {5, 5, 0}, .erster = 201};
  Lauf lauf;
  ASSERT_EQ(lauf.rechnen(warmer_stahl + platte.netz("V") + block.netz("V") + "*NSET, NSET=FEST\n" + platte.ebene(2, 0) +
                         "*NSET, NSET=A\n" + block.ebene(2, 0) + "*NSET, NSET=B\n" + platte.ebene(2, 2) + "*NSET, NSET=OBEN\n" +
                         block.ebene(2, 4) + "*NSET, NSET=X\n" + block.ebene(0, 0) + "*NSET, NSET=Y\n" + block.ebene(1, 0) +
                         "*CONTACT, NAME=K\nA, B\n*AMPLITUDE, NAME=L\n0., 1., 0.5, 1., 0.51, 0., 9., 0.\n*BOUNDARY\nFEST, 1, 3\n"
                         "X, 1, 1\nY, 2, 2\n*CLOAD, AMPLITUDE=L\nOBEN, 3, -55.5555556\n*DYNAMIC\n0.1, 1.\n"
                         "*PARAMETER, ITERATION=30\n*NODE FILE\nU\n"),
            0)
      << lauf.protokoll;
  EXPECT_LE(lauf.anzahl(" Iteration: "), 30) << lauf.protokoll;
}

// An arm that lies on its stop and is pressed beyond it goes to and fro with the steps, and whoever reads its way has to know.
// What the warning advises does away with it.
TEST(Verlauf, ArmPendeltAufDemAnschlag) {
  const Quader arm{.typ = "C3D8R", .teile = {5, 1, 1}, .laenge = {100, 10, 10}},
      anschlag{.typ = "C3D8R", .teile = {1, 1, 1}, .laenge = {10, 10, 10}, .ecke = {40, 0, -10}, .erster = 101};
  for (const auto& [parameter, warnungen] : {std::pair("", 1), {", NUMERICAL DAMPING=1.", 0}}) {
    Lauf lauf;
    ASSERT_EQ(lauf.rechnen(warmer_stahl + arm.netz("V") + anschlag.netz("V") + "*NSET, NSET=FEST\n" + arm.ebene(0, 0) +
                           anschlag.ebene(2, 0) + "*NSET, NSET=ENDE\n" + arm.ebene(0, 2) + "*NSET, NSET=A\n" +
                           anschlag.ebene(2, 2) + "*NSET, NSET=B\n" + arm.ebene(2, 0) +
                           "*CONTACT, NAME=K\nA, B\n*BOUNDARY\nFEST, 1, 3\n*CLOAD\nENDE, 3, -125.\n*DYNAMIC\n0.01, 0.1\n"
                           "*PARAMETER, ITERATION=20" +
                           parameter + "\n*NODE FILE\nU\n"),
              0)
        << lauf.protokoll;
    EXPECT_EQ(lauf.anzahl("pendelt von Zeitschritt zu Zeitschritt"), warnungen) << lauf.protokoll;
  }
}

// In steps of minutes no inertia holds the upper cube. It rests on the lower one, which gets warm, and carries its load at each
// step. Lifted, it has nothing that holds it.
TEST(Verlauf, LangeSchritteAufDemKontakt) {
  const auto deck = [](const std::string& kraft, const std::string& schritt) {
    return wuerfel("*TEMPERATURE\nBODEN, 100.\n*CLOAD\nDECKEL, 3, " + kraft + "\n*PARAMETER, ITERATION=20\n*DYNAMIC\n" + schritt +
                   "\n*NODE FILE\nRF\n");
  };
  for (const char* schritt : {"1., 6.", "20., 120.", "3600., 21600."}) {
    Lauf lauf;
    ASSERT_EQ(lauf.rechnen(deck("-25.", schritt)), 0) << lauf.protokoll;
    for (int i = 0; i < 6; ++i) {
      double summe = 0;
      for (const Stelle& ecke : {Stelle{0, 0, 0}, {2, 0, 0}, {0, 2, 0}, {2, 2, 0}})
        summe += lauf.werte(korvex::EB_REAKTIONSKRAFT, i).at(unten.nummer(ecke))[2];
      EXPECT_NEAR(summe, 100, 1) << schritt << " " << i;
    }
  }
  Lauf gehoben;
  EXPECT_EQ(gehoben.rechnen(deck("0.25", "20., 120.")), 1);
  EXPECT_EQ(gehoben.anzahl("weder durch Lager noch durch seinen Kontakt gehalten"), 1) << gehoben.protokoll;
}

// With large displacements a pressed block that may tilt wants to fall over, and in long steps no inertia keeps it from that.
TEST(Verlauf, LangeSchritteWerfenNichtsUm) {
  const Quader platte{.typ = "C3D8R", .teile = {3, 3, 1}, .laenge = {20, 20, 5}, .ecke = {0, 0, -5}},
      block{.typ = "C3D8R", .teile = {2, 2, 2}, .laenge = {10, 10, 10}, .ecke = {5, 5, 0}, .erster = 201};
  const std::string ecke = std::to_string(block.nummer({0, 0, 0})), andere = std::to_string(block.nummer({4, 0, 0}));
  for (const char* schritt : {"20., 60.", "3600., 10800."}) {
    Lauf lauf;
    ASSERT_EQ(lauf.rechnen(warmer_stahl + platte.netz("V") + block.netz("V") + "*NSET, NSET=FEST\n" + platte.ebene(2, 0) +
                           "*NSET, NSET=A\n" + block.ebene(2, 0) + "*NSET, NSET=B\n" + platte.ebene(2, 2) + "*NSET, NSET=OBEN\n" +
                           block.ebene(2, 4) + "*CONTACT, NAME=K\nA, B\n*BOUNDARY\nFEST, 1, 3\n" + ecke + ", 1, 2\n" + andere +
                           ", 2, 2\n*CLOAD\nOBEN, 3, -1000.\n*DYNAMIC\n" + schritt +
                           "\n*PARAMETER, NONLINEAR STRAIN, ITERATION=30\n*NODE FILE\nU\n"),
              0)
        << lauf.protokoll;
    for (int i = 0; i < 3; ++i)
      EXPECT_NEAR(lauf.werte(korvex::EB_VERSCHIEBUNG, i).at(block.nummer({2, 2, 4}))[2], -0.005, 0.002) << schritt << " " << i;
  }
}
