/*
 * Plays the dialog and the tree entries for time curves: new, edited, deleted and plotted ones.
 * modell() builds the same start for the tests, two curves and a force, and paare() reads a stored
 * curve back as a flat list of time and value. Curves and loads share one numbered list, so a
 * curve that is rewritten or deleted shifts numbers, and the references to them have to follow.
 */
#include "model/pruefnetz.h"
#include "model/randbedingung.h"
#include "viewer/spieler.h"

namespace korvex {
namespace {

struct Funktionsverlaeufe : Spieler {};

// In the record, entry 3 is the count of numbers and entry 4 the first of them; floats lie there
// as the bits of integers. The name has to belong to a stored curve.
std::vector<float> paare(Text funktion) {
  const int* satz = randbedingungen_lesen(funktionsnummer_bestimmen(funktion));
  return {reinterpret_cast<const float*>(satz + 4), reinterpret_cast<const float*>(satz + 4 + satz[3])};
}

// Curve A scales a force and damps the modes, the curve before it nothing.
void modell() {
  // FREI becomes record 1, A record 2 and the force record 3. The damping parameter 2 is thus the
  // number of A.
  Pruefnetz().gitter(104, 2, 1);
  const float werte[] = {0.10001f, 1, 0.10002f, 2.5e-7f};
  for (const char* name : {"FREI", "A"}) amplitude_schreiben(AMPLITUDE_TABELLE, werte, name);
  const int last[] = {5, R_PUNKTLAST, 2, 3, 2, float2integer(1)};
  randbedingungen_schreiben(last);
  parameter_schreiben(P_MODALE_DAEMPFUNG, 2);
}

TEST_F(Funktionsverlaeufe, Neue) {
  constexpr char zwei[] = "die Funktion muss aus mindestens zwei Wertepaare bestehen",
                 formel[] = "die analytische Funktion kann nicht dargestellt werden, da sie fehlerhaft eingegeben ist";
  // A semicolon ends a row, and an empty row is skipped. A comma is a decimal point, so "1,5 10"
  // is the pair 1.5 and 10, while "0,0" is one number and lacks its partner. A formula is sampled
  // from start over step to end: [0:0.5:1] gives the times 0, 0.5 and 1, [1:1:1] one time, which
  // is too few. Equal times are refused as well.
  const struct {
    const char* tabelle;
    std::vector<float> soll;
    std::string meldungen = {};
  } faelle[] = {
      {"0 0;;1,5 10;2 -1e-3", {0, 0, 1.5f, 10, 2, -1e-3f}},
      {"=[0:0.5:1]2*$t", {0, 0, 0.5f, 1, 1, 2}},
      {"0 0;1 10;1 20", {}, "die Zeitwerte muessen aufsteigend sein"},
      {"0 0;1 abc", {}, "eine Eingabe ist keine Zahl"},
      {"0,0;1,1;2,1", {}, "jede Zeile braucht zwei Zahlen mit einem Leerzeichen dazwischen"},
      {"5 5", {}, zwei},
      {"=[1:1:1]$t", {}, zwei},
      {"=[2:1:1]$t", {}, std::string(formel) + "\n" + zwei},
      {"=[0:1:2]$x", {}, formel},
  };
  for (const auto& f : faelle) {
    SCOPED_TRACE(f.tabelle);
    const Spiel spiel =
        spielen(modell, {"MI_Funktion1Neu", "EY_FunktionName = Neu ", "TB_FunktionTabelle = " + std::string(f.tabelle),
                         "BT_MenuSpeichern", "BT_MenuVerlassen"});
    EXPECT_EQ(spiel.meldungen, nachrichten(f.meldungen));
    // Three records come from modell(), a curve that was accepted is the fourth. For a refused one
    // soll is compared with itself, as paare() has nothing to read.
    EXPECT_EQ(randbedingungen_anzahl(), f.soll.empty() ? 3 : 4);
    EXPECT_EQ(f.soll.empty() ? f.soll : paare("Neu"), f.soll);
  }
}

TEST_F(Funktionsverlaeufe, GeaenderteBehaeltIhreBenutzer) {
  spielen(modell, {"TI_Amp_A", "MI_Funktion2Bearbeiten", "TB_FunktionTabelle = 0 1;1 2", "BT_MenuSpeichern", [] {
                     // The force is read as record 2 though it was written third: the edited curve
                     // has left its place before it. Damping and force have to name the new
                     // number.
                     const int a = funktionsnummer_bestimmen("A");
                     EXPECT_EQ(paare("A"), (std::vector<float>{0, 1, 1, 2}));
                     EXPECT_EQ(parameter_lesen(P_MODALE_DAEMPFUNG), a);
                     EXPECT_EQ(randbedingungen_lesen(2)[RW_AMPLITUDE], a);
                   }});
}

TEST_F(Funktionsverlaeufe, Loeschen) {
  // A is refused because the damping uses it. FREI goes, which moves A from 2 to 1, and the
  // parameter has to move along.
  const Spiel spiel = spielen(modell, {"TI_Amp_A", "MI_Funktion2Loeschen", "TI_Funktion", "MI_Funktion1FreieLoeschen", [] {
                                         EXPECT_EQ(funktionsnummer_bestimmen("FREI"), 0);
                                         EXPECT_EQ(parameter_lesen(P_MODALE_DAEMPFUNG), funktionsnummer_bestimmen("A"));
                                       }});
  EXPECT_EQ(spiel.meldungen,
            nachrichten("die Funktion kann nicht geloescht werden, da sie zur Defintion der modalen Daempfung verwendet wird"));
}

// The tree shows no periodic curve, and those of the fatigue evaluation are not its business.
TEST_F(Funktionsverlaeufe, FreiePeriodische) {
  const auto mit_wellen = [] {
    modell();
    const float werte[] = {1, 0, 0, 1, 1, 0, 0, 0};
    amplitude_schreiben(AMPLITUDE_FOURIER, werte, "WELLE");
    amplitude_schreiben(AMPLITUDE_LEBENSDAUER + 1, werte, "KURVE");
  };
  spielen(mit_wellen, {"TI_Funktion", "MI_Funktion1FreieLoeschen", [] {
                         std::vector<std::string> kurven;
                         for (int i = 1; i <= randbedingungen_anzahl(); ++i)
                           if (randbedingungstyp_lesen(i) == R_AMPLITUDE) kurven.emplace_back(amplitudenname(i));
                         EXPECT_EQ(kurven, (std::vector<std::string>{"A", "KURVE"}));
                       }});
}

TEST_F(Funktionsverlaeufe, Schaubild) {
  // Times that fall cannot be drawn; the plot of the earlier table then has to vanish too, so that
  // it does not stand beside the wrong numbers.
  spielen(modell, {"MI_Funktion1Neu", "TB_FunktionTabelle = 0 -3;1 -3", "BT_FunktionDarstellen", "BT_FunktionDarstellen",
                   [] {
                     ASSERT_EQ(prepost_anzahl(), 1) << "a new plot takes the place of the old one";
                     const int* eintrag = prepost_lesen(1);
                     EXPECT_EQ(eintrag[0], 70105);
                     EXPECT_EQ(integer2float(eintrag[8]), -3);
                     EXPECT_EQ(integer2float(eintrag[9]), 0) << "a level curve stands over the zero line";
                   },
                   "TB_FunktionTabelle = 1 1;0 1", "BT_FunktionDarstellen", [] { EXPECT_EQ(prepost_anzahl(), 0); }});
}

}  // namespace
}  // namespace korvex
