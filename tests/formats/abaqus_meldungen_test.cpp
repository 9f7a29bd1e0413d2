/*
 * Feeds short decks to the reader and compares what it writes to the log, word for word or by a
 * telling part. Each case makes its own Testdeck, puts one deck through lesen and then asks three
 * things: the number of errors that lesen returns, the warnings counted in P_WARNUNGEN, and the
 * text of protokoll. The counts matter as much as the text, since a single fault must not draw
 * further messages after it. The cases stand in tables of deck and expected text, so a new message
 * needs one more row and no new code.
 */
#include "formats/abaqus_meldungen.h"

#include <gtest/gtest.h>

#include "formats/deck.h"

using namespace korvex;

// One deck draws both kinds of message: the set on the keyword line is only ignored, while the
// node number -5 is refused. lesen returns 1 and not 2, because warnings go to their own counter.
TEST(AbaqusMeldungen, StehenImProtokoll) {
  const Testdeck deck;
  EXPECT_EQ(deck.lesen("*NODE, NSET=ECKE\n-5, 0., 0., 0.\n"), 1);
  EXPECT_EQ(parameter_lesen(P_WARNUNGEN), 1);
  const std::string datei = " der ABAQUS Eingabedatei " + deck.pfad("teil.inp") + ")\n";
  // The whole log is compared, so blank lines, spaces and the order of the messages count as well.
  // They stand in the order of the deck's lines.
  EXPECT_EQ(deck.protokoll(),
            "\n  >>> WARNING <<<\n Die Zuweisung des Knotensets > ECKE < wird in der NODE-Definition ignoriert\n (Zeile 1" +
                datei + "\n  >>> ERROR <<<\n Die Knotennummer > -5 < in der NODE-Definition muss groesser null sein\n (Zeile 2" +
                datei);
}

// A deck that can't be opened is an error with a log entry in a batch run. There is no line to
// name, so the message ends after the path.
TEST(AbaqusMeldungen, FehlendesDeck) {
  const Testdeck deck;
  EXPECT_EQ(eingabedatei_lesen(deck.pfad("teil.inp")), 1);
  EXPECT_EQ(deck.protokoll(),
            "\n  >>> ERROR <<<\n Die ABAQUS Eingabedatei > " + deck.pfad("teil.inp") + " < kann nicht eingelesen werden\n");

  // On import the same missing file returns 0 and leaves no log file behind. A caller can't tell
  // from the return value that nothing was read.
  const Testdeck import(IMPORT);
  EXPECT_EQ(eingabedatei_lesen(import.pfad("teil.inp")), 0);
  EXPECT_FALSE(std::filesystem::exists(import.pfad("teil.aof")));
}

// Each deck has one fault, which the log names with its value and its line.
TEST(AbaqusMeldungen, NennenWertUndZeile) {
  const std::string netz =
      "*MATERIAL, NAME=Stahl\n*ELASTIC\n210000., 0.3\n"
      "*SOLID SECTION, ELSET=K, MATERIAL=Stahl\n*SHELL SECTION, ELSET=S, MATERIAL=Stahl\n1.\n"
      "*NODE\n1, 0., 0., 0.\n2, 1., 0., 0.\n3, 0., 1., 0.\n4, 0., 0., 1.\n5, 1., 1., 0.\n6, 2., 0., 0.\n";  // 13 lines
  const struct {
    std::string deck;
    int zeile;
    // Names of entries appear in capitals even if the deck has small letters, so zero=20. is
    // looked for as ZERO=20., but values keep their case, as in SYSTEM=c. Some numbers are quoted
    // as typed (0.51), others printed anew: 20. becomes 20.0 and 0.02 becomes 2.0e-002, with three
    // digits in the exponent. In the GRAV case the decimal comma of -9810,5 adds a field, so the
    // first 0. is the magnitude and the message says that it is null.
    const char* text;
  } faelle[] = {
      {"*NODE\n1, 0.\n2, 1.\n2, 2.\n", 4, "mehr als ein Knoten mit der Nummer > 2 <"},
      {"*NODE\n1, 0., 1.x\n", 2, "Der Zahlenwert > 1.x < kann nicht"},
      {"*NODE\n1, 0. 1., 2.\n", 2, "Der Zahlenwert > 0. 1. < kann nicht"},  // a comma is missing
      {"*NODE, SYSTEM=c\n1, 0.\n", 1, "SYSTEM-Eintrag  > c <"},
      {"*NODE, SYSTEM=R, system=C\n1, 0.\n", 1, "Der Eintrag > SYSTEM=C < in der NODE-Definition ist doppelt"},
      {"*NODE\n1, 0.\n*NSET, NSET=A\n1, 7\n", 4, "angegebene Knoten > 7 < existiert nicht"},
      {"*NODE\n1, 0.\n2, 1.\n*NSET, NSET=A\n1\n*NSET, NSET=A\n2\n*CLOAD\nA, 1, 5.\n", 9, "Der Name > A < ist mehrfach vergeben"},
      {"*NODE\n1, 0.\n*NSET\n1\n", 3, "NSET-Definition ohne Knotensetnamen"},
      {"*NODE\n1, 0.\n2, 0.\n*NSET, NSET=A, GENERATE\n1, 2, 0\n", 5, "Das Increment > 0 <"},
      {"*MATERIAL\n", 1, "ein Material ohne Namen"},
      {"*MATERIAL, NAME=A\n*MATERIAL, NAME=A\n", 2, "bereits eine Material mit dem Namen > A <"},
      {"*MATERIAL, NAME=A\n*ELASTIC\n200000., 0.3, 100.\n210000., 0.3, 20.\n", 4, "muss die Temperatur > 20.0 <"},
      {"*MATERIAL, NAME=A\n*ELASTIC\n210000., 0.51\n", 3, "Querkontraktionszahl > 0.51 <"},
      {"*MATERIAL, NAME=A\n*ELASTIC\n", 2, "In der ELASTIC-Definition sind keine Daten definiert"},
      {"*MATERIAL, NAME=A\n*DENSITY\n1., 100.\n1., 20.\n", 4, "In der DENSITY-Definition muss die Temperatur > 20.0 <"},
      {"*MATERIAL, NAME=A\n*VISCOSITY\n", 2, "In der VISCOSITY-Definition sind keine Daten definiert"},
      {"*MATERIAL, NAME=A\n*PLASTIC, HARDENING=X\n250., 0.\n", 2,
       "In der PLASTIC-Definition ist die Verfestigung > X < unbekannt"},
      {"*MATERIAL, NAME=A\n*HYPERELASTIC, Mooney-Rivlin\n1., 1., 1.\n", 2, "Typ > MOONEY-RIVLIN < unbekannt"},
      {"*MATERIAL, NAME=A\n*HYPERELASTIC, N=1, POLYNOMIAL\n1., 1., 1.\n", 2, "Typ > N=1 < unbekannt"},
      {"*MATERIAL, NAME=A\n*EXPANSION, TYPE=ORTHOTROPIC\n1e-5\n", 2, "Typ > ORTHOTROPIC < unbekannt"},
      {"*MATERIAL, NAME=A\n*PLASTIC\n250., 0.\n300., 0.05\n310., 0.02\n", 5, "muss die Dehnung > 2.0e-002 < innerhalb"},
      {"*MATERIAL, NAME=A\n*PLASTIC\n250., 0.01\n", 3, "muss die erste Dehnuung > 1.0e-002 < gleich"},
      {"*MATERIAL, NAME=A\n*PLASTIC\n250., 0., 20.\n200., 0.01, 100.\n", 4, "muss die Temperatur > 100.0 < innerhalb"},
      {"*MATERIAL, NAME=A\n*EXPANSION, zero=20.\n1e-5\n*NODE\n1, 0.\n*TEMPERATURE\n1, 50.\n", 2,
       "> ZERO=20. < aendert das Modell"},
      {"*SYSTEM\n0., 0., 0., 1., 1., 0.\n", 1, "spannen die Richtungen der ersten beiden Achsen keine Ebene auf"},
      {"*SYSTEM\n0., 0., 0., 1., 1., 0., 2., 2., 0.\n", 1, "spannen die Richtungen der ersten beiden Achsen keine Ebene auf"},
      {"*AMPLITUDE, NAME=A, SHIFTX=2.\n0., 0., 1., 1.\n", 1, "> SHIFTX=2. < aendert das Modell"},
      {netz + "*ELEMENT, TYPE=C3D4, ELSET=K\n1, 1, 2, 3, 4\n*ELSET, ELSET=A\n1\n*DLOAD\nA, GRAV, 0., 0., -9810,5\n", 19,
       "Der Betrag ist null"},
      {"*PARAMETER, TURBULENCE=SST\n" + netz + "*ELEMENT, TYPE=C3D4, ELSET=K\n1, 1, 2, 3, 4\n*DWALL\n1, P1\n1, P2\n", 18,
       "fehlt der Wandabstand"},
      {"*SHELL SECTION, ELSET=S, COMPOSITE, SYMMETRIC\n1., 3, M, 0.\n*MATERIAL, NAME=M\n*ELASTIC\n1., 0.\n", 1,
       "> SYMMETRIC < aendert das Modell"},
      {"*ORIENTATION, NAME=A\n1., 0., 0., 0., 1., 0.\n3, 45.\n", 3, "> 45. < aendert das Modell"},
      {"*RELEASE\n5, S2, ALLM\n", 1, "> *RELEASE < aendert das Modell"},
      {"*SOLID SECTION, ELSET=A, MATERIAL=B\n", 1, "Material > B < existiert nicht"},
      {"*STEP\n*STATIC\n*END STEP\n*STEP\n", 4, "Mehrere STEP-Definitionen"},
      {"*NODE\n1, 0.\n*Cload, amplitude=A\n1, 1, 5.\n", 3, "Die Amplitude > A < in der CLOAD-Definition existiert nicht"},
      {"*NODE\n1, 0.\n*TEMPERATURE\n7, 20.\n", 4, "Der Knoten > 7 < in der TEMPERATURE-Definition existiert nicht"},
      {"*RADIUS OPTIMIZATION, ITERATION=5\n", 1, "In der RADIUS OPTIMIZATION-Definition muss eine Property angegeben werden"},
      {"*ELEMENT MATRIX OUTPUT, ELSET=Q\n", 1, "Der Elementset > Q < in der ELEMENT MATRIX OUTPUT-Definition existiert nicht"},
      {"*PARAMETER, TURBULENCE=sst\n", 1, "Die Eingabe > sst <"},
      {"*PARAMETER, NUMERICAL DAMPING=0.49\n", 1, "numerischen Daempfung > 0.49 <"},
      {"*PARAMETER, RELAXATION VELOCITY=0\n", 1, "> 0 < muss groesser null sein"},
      {netz + "*ELEMENT, TYPE=C3D4, ELSET=K\n1, 1, 2\n", 15, "Im Element > 1 < sind zu wenig Knoten definiert"},
      {netz + "*ELEMENT, TYPE=C3D4, ELSET=K\n1, 1, 2, 3, 9\n", 15, "Der Knoten > 9 < im Element > 1 < existiert nicht"},
      {netz + "*ELEMENT, TYPE=C3D4, ELSET=K\n1, 1, 2, 3, 4, 5\n", 15, "Der Knoten > 5 < ist im Element > 1 < zu viel"},
      {netz + "*ELEMENT, TYPE=C3D4, ELSET=K\n7, 1, 2, 3, 2\n", 15, "Im Element > 7 < ist der Knoten > 2 < doppelt"},
      {netz + "*ELEMENT, TYPE=C3D8R, ELSET=K\n7, 1, 2, 3, 4, 1, 2, 3, 4\n8, 2, 3, 4, 5, 2, 3, 4, 5\n", 0,
       "Rotationssymmetrische Elemente werden nicht berechnet"},  // once for all of them
      {netz + "*ELEMENT, TYPE=C3D4, ELSET=K\n1, 1, 2, 3, 4\n1, 1, 2, 3, 4\n", 16, "mehr als ein Element mit der Nummer > 1 <"},
      {netz + "*ELEMENT, TYPE=C3D8I, ELSET=K\n1, 1, 2, 3, 4\n", 14, "Elementtyp > C3D8I < ist unbekannt"},
      {netz + "*ELEMENT, TYPE=S3R, ELSET=K\n1, 1, 2, 3\n", 14, "> S3R < nicht zur \n definierten Section > SOLID SECTION <"},
      {netz + "*ELEMENT, TYPE=C3D4\n1, 1, 2, 3, 4\n", 14, "ELEMENT-Definition ohne Elset"},
      {netz + "*ELEMENT, TYPE=S4, ELSET=S\n1, 1, 2, 6, 3\n", 15, "der groesste Winkel > 180.0 < zu gross"},
  };
  for (const auto& fall : faelle) {
    const Testdeck deck;
    // Exactly one error, even where two rows share the fault: both *DWALL rows lack the wall
    // distance, and only the first is reported.
    EXPECT_EQ(deck.lesen(fall.deck), 1) << deck.protokoll();
    EXPECT_NE(deck.protokoll().find(fall.text), std::string::npos) << fall.text << "\n" << deck.protokoll();
    const std::string zeile = fall.zeile ? "(Zeile " + std::to_string(fall.zeile) + " der" : "";
    EXPECT_NE(deck.protokoll().find(zeile), std::string::npos) << deck.protokoll();
  }
}

// A mesher names the faces of its groups by the hundred, and none of them is an element that is read.
TEST(AbaqusMeldungen, EinSetNenntNurSeinErstesFehlendesMitglied) {
  const Testdeck deck;
  // Only node 1 exists. A lacks 7, 8 and 9, B lacks 11 and 12, and the range of C lacks its start,
  // which makes three errors for three sets and not one for each missing node.
  EXPECT_EQ(deck.lesen("*NODE\n1, 0.\n*NSET, NSET=A\n7, 8\n1, 9\n*NSET, NSET=B\n11, 12\n*NSET, NSET=C, GENERATE\n21, 22\n"), 3)
      << deck.protokoll();
  // The number given includes the member that is named: 7 stands for three missing nodes in A. The
  // range gives no number, so its text ends right after "nicht", without the comma.
  for (const char* text : {"Knoten > 7 < existiert nicht,\n dem Set fehlen 3 Knoten",
                           "Knoten > 11 < existiert nicht,\n dem Set fehlen 2 ", "Knoten > 21 < existiert nicht\n"})
    EXPECT_NE(deck.protokoll().find(text), std::string::npos) << deck.protokoll();
}

TEST(AbaqusMeldungen, WarnungenNennenIhreDefinition) {
  const struct {
    std::string deck;
    const char* text;
  } faelle[] = {
      {"*NODE, NSTE=A\n1, 0.\n", "Der Eintrag > NSTE=A < in der NODE-Definition ist unbekannt"},
      {"*BOUNDARY, TYPE=ROTATION, AMPLITUDE=A\n", "Amplitude > A < unzulaessig"},
      {"*RESTART, TIEM=1.\n", "In der RESTART-Definition ist der Eintrag > TIEM=1. < unbekannt"},
      {"*MATERIAL, NAME=A\n*DENSITY\n1.\n*DENSITY\n2.\n",
       "> A < ist bereits\n eine DENSITY-Definition vorhanden, die erste gilt\n (Zeile 1 "},
      {"*MATERIAL, NAME=A\n*HYPERELASTIC, NEO HOOKE\n1., 1.\n*ELASTIC\n1., 0.\n", "\n eine ELASTIC-Definition oder eine HYPER"},
  };
  for (const auto& fall : faelle) {
    const Testdeck deck;
    EXPECT_EQ(deck.lesen(fall.deck), 0) << deck.protokoll();
    EXPECT_EQ(parameter_lesen(P_WARNUNGEN), 1) << deck.protokoll();
    EXPECT_NE(deck.protokoll().find(fall.text), std::string::npos) << fall.text << "\n" << deck.protokoll();
  }
}

// What a row leaves out, or splits at a decimal comma, counts as something else: the log says as what. Sound rows say nothing.
TEST(AbaqusMeldungen, ZeilenDieWenigerSagen) {
  // Initialised from left to right, so material must stand before elastisch, which is built from
  // it. last gives two nodes to put loads and temperatures on.
  const std::string material = "*MATERIAL, NAME=M\n", elastisch = material + "*ELASTIC\n210000., 0.3\n",
                    last = "*NODE\n1, 0.\n2, 1.\n";
  // Pairs of rows mark where doubt ends. 210000,0,3 alone looks like a split 0,3 and warns, but
  // two rows at 20 and 100 degrees pass. For a shell the blank decides: 1,5 warns and 1, 5
  // doesn't. Values left out mostly count as 0, but a *CLOAD row without one takes the -60 of the
  // row before.
  const struct {
    std::string deck;
    const char* text;  // null: no warning
  } faelle[] = {
      {material + "*ELASTIC\n210000.\n", "fehlt die Querkontraktion, es zaehlt 0"},
      {material + "*ELASTIC\n210000,0,3\n", "zaehlen der Wert > 0 < und die Temperatur > 3 <"},
      {material + "*ELASTIC\n210000,0,20\n200000,0,100\n", nullptr},
      {elastisch + "*DENSITY\n7,85e-9\n", "zaehlen der Wert > 7 < und die Temperatur > 85e-9 <"},
      {elastisch + "*CONDUCTIVITY\n50,20\n45,100\n", nullptr},
      {elastisch + "*EXPANSION, TYPE=ORTHO\n1e-5, 2e-5\n", "fehlen Angaben, es zaehlt > 1.0e-005, 2.0e-005, 0.0 <"},
      {elastisch + "*PLASTIC\n235.\n300\n", "In der PLASTIC-Definition fehlen Angaben, es zaehlt > 300.0, 0.0 <"},
      {elastisch + "*PLASTIC\n235,0\n300,0,15\n", "zaehlen der Wert > 0 < und die Temperatur > 15 <"},
      {elastisch + "*PLASTIC\n235,0\n300,1\n", nullptr},
      {elastisch + "*PLASTIC\n235,0,20\n300,1,20\n", nullptr},
      {elastisch + "*SHELL SECTION, ELSET=S, MATERIAL=M\n1,5\n", "zaehlen die Dicke > 1 < und > 5 < Punkte"},
      {elastisch + "*SHELL SECTION, ELSET=S, MATERIAL=M\n1, 5\n", nullptr},
      {elastisch + "*SHELL SECTION, ELSET=S, COMPOSITE\n1,3,M,45\n", nullptr},
      {elastisch + "*BEAM SECTION, ELSET=S, MATERIAL=M, SECTION=PIPE\n20,2\n", nullptr},
      {"*ORIENTATION, NAME=A\n1., 0., 0., 0., 1.\n", "fehlen Angaben, es zaehlt > 1.0, 0.0, 0.0, 0.0, 1.0, 0.0, 0.0, 0.0, 0.0 <"},
      {"*SYSTEM\n10., 0., 0.\n", nullptr},
      {last + "*CLOAD\n1, 3, -60.\n2, 3\n", "In der CLOAD-Definition fehlen Angaben, es zaehlt > -60.0 <"},
      {last + "*CLOAD\n1, 3, -60.\n2\n", "In der CLOAD-Definition fehlen Angaben, es zaehlt > -60.0 <"},
      {last + "*TEMPERATURE\n1\n", "In der TEMPERATURE-Definition fehlen Angaben, es zaehlt > 0.0 <"},
      {"*AMPLITUDE, NAME=A, VALUE=ABSOLUTE\n0., 0., 1., 5.\n", "multipliziert die Last"},
      {material + "*EXPANSION, ZERO=20.\n1e-5\n", "> ZERO=20. < in der EXPANSION-Definition ist unbekannt"},  // nothing is warm
  };
  for (const auto& fall : faelle) {
    const Testdeck deck;
    // The deck is part of the failure message because the silent cases have no text by which to
    // tell them apart.
    EXPECT_EQ(deck.lesen(fall.deck), 0) << fall.deck << deck.protokoll();
    EXPECT_EQ(parameter_lesen(P_WARNUNGEN), fall.text ? 1 : 0) << fall.deck << deck.protokoll();
    // A null pointer must not reach find or the stream, so the silent cases end with the count of
    // 0.
    if (fall.text) {
      EXPECT_NE(deck.protokoll().find(fall.text), std::string::npos) << fall.text << "\n" << deck.protokoll();
    }
  }
}
