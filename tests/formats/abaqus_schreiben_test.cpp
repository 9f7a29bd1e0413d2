/*
 * Writes models to neu.inp and checks the text, or reads the file back and checks the model that
 * comes of it. Models are built record by record or read from a deck, then pass through
 * modell_schreiben, and where needed through zuruecklesen, which depends on the file of the write
 * before it. Both work on the one model that the program holds, so reading back replaces what the
 * test had built. Several tests then write once more and demand the same text, which shows that a
 * deck doesn't change on its way through writer and reader. The last test gives the file to a
 * separate solver.
 */
#include "formats/abaqus_schreiben.h"

#include <gtest/gtest.h>

#include <cmath>
#include <random>

#include "formats/deck.h"
#include "model/anforderung.h"
#include "model/element.h"
#include "model/knoten.h"
#include "model/material.h"
#include "model/property.h"
#include "model/randbedingung.h"
#include "model/sets.h"
#include "model/topologie.h"
#include "platform/datei.h"
#include "platform/prozess.h"
#include "orte.h"

using namespace korvex;

namespace {

// The mode holds for this one write and goes back to 0 afterwards. The writer returns 1 for
// success, unlike the reader, which returns its count of errors.
std::string modell_schreiben(const Testdeck& deck, int modus = 1) {
  ausgabegroessen_markieren(modus);
  EXPECT_EQ(ausgabedatei_schreiben(deck.pfad("neu.inp")), 1);
  ausgabegroessen_markieren(0);
  return dateiinhalt(deck.pfad("neu.inp"));
}

// Reads the deck that was written last in place of the model; the error count.
int zuruecklesen(const Testdeck& deck) {
  // These two say how a deck is read, and parameter_initialisieren would reset them. They are
  // saved first and put back before the reading, so that the deck returns by the same way as the
  // model came in.
  const int prepost = parameter_lesen(P_PREPOST), stapellauf = parameter_lesen(P_STAPELLAUF);
  parameter_initialisieren();
  parameter_schreiben(P_PREPOST, prepost);
  parameter_schreiben(P_STAPELLAUF, stapellauf);
  daten_initialisieren();
  return eingabedatei_lesen(deck.pfad("neu.inp"));
}

// Cuts from the first match up to the next line of three stars. If none follows, the length is so
// large that substr stops at the end of the text. A missing start gives an empty string, which
// then fails the comparison.
std::string ausschnitt(const std::string& text, const std::string& anfang) {
  const std::size_t a = text.find(anfang);
  return a == std::string::npos ? "" : text.substr(a, text.find("***", a) - a);
}

}  // namespace

// The deck holds every element type, every kind of record and every setting, as the writer words them.
TEST(AbaqusSchreiben, GanzesModell) {
  const std::string ganz = dateiinhalt(std::string(KORVEX_QUELLE) + "/tests/formats/ganzes_modell.inp");
  // Without this stop, a reference deck that isn't found would give failures that say nothing
  // about the writer.
  ASSERT_FALSE(ganz.empty());
  // IMPORT must come first, because the loop ends within the batch run, which only shows that the
  // deck is read without error.
  for (const Leseart art : {IMPORT, STAPELLAUF}) {
    const Testdeck deck(art);
    deck.schreiben("neu.inp", ganz);
    EXPECT_EQ(eingabedatei_lesen(deck.pfad("neu.inp")), 0) << dateiinhalt(deck.pfad("neu.aof"));
    if (art == STAPELLAUF) break;  // it takes pyramids apart and numbers the contacts
    // The writer puts its result over the very file that was read, so the comparison is with the
    // text in memory.
    EXPECT_EQ(modell_schreiben(deck), ganz);
  }
}

// What dialogs accept and the reader would refuse.
TEST(AbaqusSchreiben, WinkelUndDrueckeDieEinDeckNichtKennt) {
  const Testdeck deck(IMPORT);
  // All four nodes lie in one point, since only the layers and the load are looked at here.
  const float xyz[] = {0, 0, 0};
  for (int k = 1; k <= 4; ++k) knoten_schreiben(k, xyz);
  const int material = material_schreiben("M"),
            schale[] = {E_VIERECK4, 1, property_schreiben("P", PROPERTY_SCHALE, -1), 4, 1, 2, 3, 4};
  // The first place is kept for the count, and each layer adds four values: thickness 1, 3 points,
  // the material and the angle. Floats travel in the int array by float2integer and must be taken
  // out with integer2float.
  std::vector<int> lagen = {0};
  for (const float winkel : {45.f, -45.f, 315.f, 135.f, 90.f, -180.f})
    lagen.insert(lagen.end(), {float2integer(1), 3, material, float2integer(winkel)});
  // 24 for six layers; the count leaves itself out, so it can be set only after the last layer.
  lagen[0] = static_cast<int>(lagen.size()) - 1;
  propertywerte_schreiben(lagen.data());
  element_schreiben(schale);
  for (const float druck : {0.f, 3.f}) {
    const int last[] = {5, R_FLAECHENLAST, 1, 1, 0, float2integer(druck)};
    randbedingungen_schreiben(last);
  }
  modell_schreiben(deck);
  ASSERT_EQ(zuruecklesen(deck), 0) << dateiinhalt(deck.pfad("neu.aof"));
  // Of the two loads the one with pressure 0 is left out by the writer, and the 3 remains.
  ASSERT_EQ(randbedingungen_anzahl(), 1);
  EXPECT_EQ(integer2float(randbedingungen_lesen(1)[RW_WERT]), 3);
  // Turning a layer by 180 degrees changes nothing, so angles are brought into the range above -90
  // up to 90: 315 - 360 = -45, 135 - 180 = -45, -180 + 180 = 0, and 90 stays.
  constexpr float soll[] = {45, -45, -45, -45, 90, 0};
  // The angle is the last of the four values of a layer: index 4 for the first, 8 for the second.
  for (int i = 0; i < 6; ++i) EXPECT_EQ(integer2float(propertywerte_lesen(1)[4 * i + 4]), soll[i]);
}

TEST(AbaqusSchreiben, Koordinaten) {
  const Testdeck deck(IMPORT);
  // Values next to 1 and 100000, where the allowed deviation changes below, and some far out. The
  // fixed seed gives the same numbers on each run.
  std::vector<float> werte = {0.f,      1.f,       -1.f,      0.9999999f, 1.0000001f, 0.99999946f,
                              100000.f, 100000.3f, 100000.5f, 100001.f,   1e-30f,     1e30f};
  std::mt19937 zufall(1);
  std::uniform_real_distribution<float> exponent(-9, 9);
  while (werte.size() < 9999) werte.push_back((zufall() % 2 ? 1.f : -1.f) * std::pow(10.f, exponent(zufall)));
  // Takes three values for each node, which works out because 9999 is divisible by 3. The nodes
  // are numbered 1, 4, 7 and so on, so numbers and internal indices differ.
  for (std::size_t i = 0; i < werte.size(); i += 3) knoten_schreiben(static_cast<int>(i) + 1, &werte[i]);

  const std::string text = modell_schreiben(deck);
  zuruecklesen(deck);
  ASSERT_EQ(knoten_anzahl(), 3333);
  for (std::size_t i = 0; i < werte.size(); ++i) {
    const float x = werte[i], betrag = std::abs(x);
    // From 1 to 100000 half a unit of the fifth decimal is allowed, plus the rounding of float:
    // about 0.003 at 50000. Outside it is a share of the value, as for six significant digits. For
    // 0 the limit is 0, so it must come back exactly.
    const float grenze = betrag >= 1 && betrag <= 100000 ? 5.1e-6f + betrag * 6e-8f : 5.1e-6f * betrag;
    EXPECT_NEAR(knotenkoordinaten(static_cast<int>(i) / 3 + 1)[i % 3], x, grenze);
  }
  // Rounding may happen once. Values that have been through a deck must give the same text again.
  EXPECT_EQ(modell_schreiben(deck), text);
}

// What the deck can't hold as a name must not move a load to another set or a section to another material.
TEST(AbaqusSchreiben, Namen) {
  const Testdeck deck;
  // Each name is hard on the deck in its own way: TOP occurs twice, a comma would split the row,
  // and replacing it by _ would clash with the A_B behind it. A set named 2 could be taken for
  // node 2, which exists but is not in any of the sets.
  const char* namen[] = {"TOP", "TOP", "A,B", "A_B", "2", "", "*X", " TOP", "ZWEI\nZEILEN", "TOP(1)"};
  const float punkt[] = {0, 0, 0}, daneben[] = {1, 0, 0};
  knoten_schreiben(1, punkt);
  knoten_schreiben(2, daneben);
  int nummer = 0;
  for (const char* name : namen) {
    // Sets, materials and properties are written once in each round, so set is the index of all
    // three. A load refers to a set by the negative index, to a node by a positive one.
    const int set = knotenset_schreiben(name), eins = float2integer(1), flaeche[] = {1, eins};
    knotensetknoten_schreiben(1);
    const int last[] = {5, R_PUNKTLAST, -set, 1, 0, eins}, elastisch[] = {4, 1, eins, 0, float2integer(keine_temperatur)};
    randbedingungen_schreiben(last);
    material_schreiben(name);
    materialwerte_schreiben(MATERIAL_ELASTIZITAET, elastisch);
    property_schreiben(name, PROPERTY_STAB, set);
    propertywerte_schreiben(flaeche);
    const int stab[] = {101, ++nummer, set, 2, 1, 2};
    element_schreiben(stab);
  }
  const int ausgabe[] = {5, B_KNOTENDATEI, 0, 0, 1, 0};
  berechnungen_schreiben(ausgabe);

  const std::string text = modell_schreiben(deck);
  EXPECT_EQ(zuruecklesen(deck), 0) << dateiinhalt(deck.pfad("neu.aof"));
  ASSERT_EQ(randbedingungen_anzahl(), 10);
  for (int i = 1; i <= 10; ++i) {
    // The names may change, but load i must still act on set i and bar i still have material i.
    EXPECT_EQ(randbedingungen_lesen(i)[2], -i) << namen[i - 1];
    EXPECT_EQ(propertymaterial_lesen(elementproperty_lesen(i)), i) << namen[i - 1];
  }
  // A name that the deck can hold, and that is the first of its kind, stays as it is.
  EXPECT_EQ(knotensetname(1), "TOP");
  EXPECT_EQ(modell_schreiben(deck), text);
}

// Values that are left out or stand in the wrong place come back as the default.
TEST(AbaqusSchreiben, Schritt) {
  // Defines the curve that MODAL DAMPING=D refers to.
  const std::string kurve = "*AMPLITUDE, NAME=D\n0., 1.\n";
  const struct {
    // Even an empty deck gives a *STATIC step. A lone 0.1 is completed to 0.1, 1.0, and entries
    // that shared a *PARAMETER line come back on lines of their own, in the writer's order.
    std::string deck, schritt;
  } faelle[] = {
      {"", "*STEP\n*STATIC\n"},
      {"*STATIC\n0.1\n", "*STEP\n*STATIC\n 0.1, 1.0\n"},
      {"*FREQUENCY\n", "*STEP\n*FREQUENCY\n"},
      {"*FREQUENCY\n20\n", "*STEP\n*FREQUENCY\n 20\n"},
      {"*FREQUENCY\n10, 100.\n", "*STEP\n*FREQUENCY\n 10, 100.0\n"},
      {"*MODAL DYNAMIC\n0.1\n", "*STEP\n*MODAL DYNAMIC\n 0.1, 1.0, 10\n"},
      {"*RANDOM RESPONSE\n0., 1., 10, 1, 1.\n", "*STEP\n*RANDOM RESPONSE\n 0.0, 1.0, 10, 1, 1.0\n"},
      {"*RANDOM RESPONSE\n5., 50., 20, 3, 0.5, 7.\n", "*STEP\n*RANDOM RESPONSE\n 5.0, 50.0, 20, 3, 0.5, 7.0\n"},
      {"*PARAMETER, CONTACT ITERATION=1\n", "*PARAMETER, CONTACT ITERATION=1\n"},
      {kurve + "*PARAMETER, MODAL DAMPING=D\n", "*PARAMETER, MODAL DAMPING=D\n"},
      {"*PARAMETER, NONLINEAR STRAIN, ITERATION=20\n", "*PARAMETER, ITERATION=20\n*PARAMETER, NONLINEAR STRAIN\n"},
      {"*PARAMETER, BDF3, NO FSI DISPLACEMENT\n", "*PARAMETER, BDF3\n*PARAMETER, NO FSI DISPLACEMENT\n"},
  };
  for (const auto& f : faelle) {
    const Testdeck deck(IMPORT);
    deck.lesen(f.deck);
    // Twelve characters are enough to find the step together with its kind, or the first
    // *PARAMETER line. The comparison then covers all that follows up to the next three stars.
    EXPECT_EQ(ausschnitt(modell_schreiben(deck), f.schritt.substr(0, 12)), f.schritt);
  }
}

// Elements stand by type and section, in the order of the first of each. A deck that is read in a batch run names no
// element that is not in it, and none that is switched off.
TEST(AbaqusSchreiben, TeilDesModells) {
  const Testdeck deck;
  deck.lesen(
      "*AMPLITUDE, NAME=DREHZAHL\n0., 1., 1., 2.\n*MATERIAL, NAME=M\n*ELASTIC\n1., 0.\n"
      "*SOLID SECTION, ELSET=A, MATERIAL=M\n2.\n*SOLID SECTION, ELSET=B, MATERIAL=M\n3.\n*SOLID SECTION, ELSET=C, MATERIAL=M\n"
      "*SECTION ROTATION, AXIS=1, OMEGA=2., AMPLITUDE=DREHZAHL\nC\n"
      "*NODE\n1, 0.\n2, 1.\n3, 2.\n4, 3.\n"
      "*ELEMENT, TYPE=T3D2, ELSET=A\n1, 1, 2\n*ELEMENT, TYPE=T3D2, ELSET=B\n2, 2, 3\n*ELEMENT, TYPE=T3D2, ELSET=A\n3, 1, 3\n"
      "*ELEMENT, TYPE=T3D2, ELSET=B\n4, 3, 4\n*ELSET, ELSET=ALLE\n1, 2, 3, 4\n*ELSET, ELSET=LETZTES\n4\n"
      "*DLOAD\n1, GRAV, 0., 0., 1.\n3, GRAV, 0., 0., 1.\n*EL FILE, ELSET=LETZTES\nS\n*ELEMENT MATRIX OUTPUT, ELSET=LETZTES\n");
  ASSERT_EQ(fehler_anzahl(), 0) << deck.protokoll();
  // Element 4 is hidden and element 3 switched off below, so each way of leaving one out is tried.
  for (int e = 1; e <= 4; ++e) elementshow_setzen(e, e < 4 ? 1 : -1);
  elementtyp_aendern(3, -1);

  const std::string text = modell_schreiben(deck, 3);
  // The set held only element 4. Its two output requests must go with it, or the deck would name a
  // set that it doesn't define.
  EXPECT_EQ(text.find("LETZTES"), std::string::npos);
  EXPECT_EQ(zuruecklesen(deck), 0) << dateiinhalt(deck.pfad("neu.aof"));
  EXPECT_EQ(element_anzahl(), 2);
  // Node 4 belonged to element 4 alone; nodes 1 to 3 are still used by the elements 1 and 2.
  EXPECT_EQ(knoten_anzahl(), 3);
  EXPECT_EQ(randbedingungen_anzahl(), 2);  // the curve of the rotation, and the load on element 1
  EXPECT_EQ(parameter_lesen(P_ROTATION), 11);
  EXPECT_EQ(modell_schreiben(deck), text);
}

TEST(AbaqusSchreiben, Elementgruppen) {
  const Testdeck deck(IMPORT);
  deck.lesen(
      "*SHELL SECTION, ELSET=A\n1.\n*SHELL SECTION, ELSET=B\n1.\n*NODE\n1, 0.\n2, 1.\n3, 1., 1.\n4, 0., 1.\n"
      "*ELEMENT, TYPE=S4, ELSET=B\n1, 1, 2, 3, 4\n*ELEMENT, TYPE=S3, ELSET=B\n2, 1, 2, 3\n"
      "*ELEMENT, TYPE=S4, ELSET=A\n3, 1, 2, 3, 4\n"
      "*ELEMENT, TYPE=S4, ELSET=B\n4, 1, 2, 3, 4\n");
  // Element 4 moves up to element 1, as both are S4 in B, and the S3 comes after them. B stands
  // before A because its element is the first, though the section of A is defined earlier.
  EXPECT_EQ(ausschnitt(modell_schreiben(deck), "*ELEMENT"),
            "*ELEMENT, ELSET=B, TYPE=S4\n        1,        1,        2,        3,        4\n"
            "        4,        1,        2,        3,        4\n"
            "*ELEMENT, ELSET=B, TYPE=S3\n        2,        1,        2,        3\n"
            "*ELEMENT, ELSET=A, TYPE=S4\n        3,        1,        2,        3,        4\n");
}

TEST(AbaqusSchreiben, MeldetWasNichtGeschriebenIst) {
  const Testdeck deck;
  // This device can be opened but takes no data, so the failure shows only when the text is really
  // written out.
  EXPECT_EQ(ausgabedatei_schreiben("/dev/full"), 0);
  EXPECT_EQ(ausgabedatei_schreiben(deck.pfad("kein/ordner.inp")), 0);
  // Must come last: once an error is counted the writer refuses any path, and the two checks above
  // would pass for the wrong reason.
  fehler_hinzufuegen();
  EXPECT_EQ(ausgabedatei_schreiben(deck.pfad("neu.inp")), 0);
  EXPECT_FALSE(datei_vorhanden(deck.pfad("neu.inp")));
}

// Another solver reads the deck as it stands: a cube of side 1 under 1000 N has u = F / (E A).
TEST(AbaqusSchreiben, ZweiterLeser) {
  const Testdeck deck;
  // The base is held in z, node 1 also in x and y, and node 4 in x against turning, so the cube
  // can still shrink sideways. Four nodes with 250 N each make the 1000 N.
  deck.lesen(
      "*MATERIAL, NAME=STAHL\n*ELASTIC\n210000., 0.3\n*SOLID SECTION, ELSET=K, MATERIAL=STAHL\n"
      "*NODE\n1, 0., 0., 0.\n2, 1., 0., 0.\n3, 1., 1., 0.\n4, 0., 1., 0.\n"
      "5, 0., 0., 1.\n6, 1., 0., 1.\n7, 1., 1., 1.\n8, 0., 1., 1.\n"
      "*NSET, NSET=UNTEN\n1, 2, 3, 4\n*NSET, NSET=OBEN\n5, 6, 7, 8\n*ELEMENT, TYPE=C3D8, ELSET=K\n1, 1, 2, 3, 4, 5, 6, 7, 8\n"
      "*BOUNDARY\nUNTEN, 3, 3, 0.\n1, 1, 2, 0.\n4, 1, 1, 0.\n*CLOAD\nOBEN, 3, 250.\n*STATIC\n");
  modell_schreiben(deck);
  const auto vorher = std::filesystem::current_path();
  // The solver is given the bare name of the job and looks for it in the current folder, so the
  // folder has to be changed before the call.
  std::filesystem::current_path(deck.ordner);  // it leaves files where it runs
  // An expectation and not an assertion, so that the old folder is restored even if the solver
  // fails.
  EXPECT_EQ(prozess_ausfuehren({"ccx", "neu"}), 0);
  std::filesystem::current_path(vorher);

  const std::string ergebnis = dateiinhalt(deck.pfad("neu.frd"));
  // Searches for the row of node 7 only behind the heading of the displacements, as its number may
  // stand in other blocks too. If the heading is missing, the second search fails as well and the
  // check below stops the test.
  const std::size_t zeile = ergebnis.find(" -1         7", ergebnis.find("DISP"));
  ASSERT_NE(zeile, std::string::npos);
  // Along z 1000 / 210000 = 4.76190e-3. Across, this times -0.3 is -1.42857e-3, in full at node 7,
  // which lies opposite the held corner.
  const double erwartet[] = {-1.42857e-3, -1.42857e-3, 4.76190e-3};
  // The mark and the node number fill the first 13 characters, then come three values of 12
  // characters each. They may touch, so they are cut out by position and not by blanks.
  for (std::size_t i = 0; i < 3; ++i) EXPECT_NEAR(std::stod(ergebnis.substr(zeile + 13 + 12 * i, 12)), erwartet[i], 1e-8);
}
