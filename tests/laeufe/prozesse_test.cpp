// Runs whose equation solver is divided among several processes.
#include <gtest/gtest.h>
#include <signal.h>

#include <algorithm>
#include <fstream>

#include "laeufe/gitter.h"
#include "laeufe/lauf.h"
#include "platform/uhr.h"

namespace {

// Cells are unit cubes: grid indices become coordinates unchanged.
Ort wuerfelort(int i, int j, int k) { return {1. * i, 1. * j, 1. * k}; }
// The two directions are unit vectors at right angles, (0.6, -0.8, 0) and (0.48, 0.36, 0.8), so
// the cells stay unit squares in a plane that is parallel to no coordinate plane. The third index
// is ignored, as a sheet has none.
Ort schraeger_ort(int i, int j, int) { return {0.6 * i + 0.48 * j, 0.36 * j - 0.8 * i, 0.8 * j}; }

// Large enough for the processes to share the work; the direct solver has enough of it with the cube.
const Gitter stab{{60, 23, 23}, wuerfelort}, blatt{{130, 133, 0}, schraeger_ort}, kanal{{30, 30, 30}, wuerfelort},
    wuerfel{{20, 20, 20}, wuerfelort}, gross{{32, 32, 32}, wuerfelort};

constexpr const char* ilu = "*PARAMETER, PRECONDITIONING=ILU\n";

// A transient run that would take hours, on four processes.
struct Dauerlauf {
  Lauf lauf;
  int prozess = 0;
  std::vector<int> helfer;

  // Returns once the log shows an iteration, so that a test strikes in the middle of solving. If
  // the program ends early instead, no failure is recorded here and the list of helpers has to
  // tell: check its size before using it.
  Dauerlauf(const Gitter& gitter, const std::string& parameter) {
    // The stream is a temporary, closed at the end of this statement, so the deck is complete on
    // disk before the program starts.
    std::ofstream(lauf.ordner / "teil.inp")
        << koerper(gitter) << "*STEP\n"
        << parameter
        << "*DYNAMIC\n1e-7, 1.\n*BOUNDARY\nFEST, 1, 3\n*CLOAD\nLAST, 3, 1.\n*NODE FILE, FREQUENCY=1000000\nU\n*END STEP\n";
    const std::string deck = "INPUT=" + (lauf.ordner / "teil.inp").string();
    prozess = korvex::kindprozess_starten({KORVEX_PROGRAMM, deck, "PROCESSES=4"}, {});
    const double ende = korvex::uhr_sekunden() + 120;  // usually three
    while (protokoll().find("Iteration") == std::string::npos &&
           korvex::kindprozess_abwarten(prozess, 0.02) == korvex::laeuft_noch && korvex::uhr_sekunden() < ende)
      continue;
    // Linux lists here the children that a thread has started; the main thread has the number of
    // its process, hence the same number twice. Reading only makes sense after the wait, when the
    // helpers exist.
    const std::string nummer = std::to_string(prozess);
    std::ifstream kinder("/proc/" + nummer + "/task/" + nummer + "/children");
    for (int kind; kinder >> kind;) helfer.push_back(kind);
    if (korvex::uhr_sekunden() < ende) return;
    // The waiting places are collected before the kill, since the entries in /proc vanish with the
    // processes. Clearing the list then makes the size check of the calling test fail, as a
    // constructor can't end the test itself.
    ADD_FAILURE() << "no iteration, and the threads wait in" << wartestellen();
    korvex::kindprozess_toeten(prozess);
    helfer.clear();
  }
  std::string protokoll() const { return dateiinhalt(lauf.ordner / "teil.aof"); }

  // Of process 1 and its helpers: the functions of the system in which their threads stand still.
  std::string wartestellen() const {
    std::string text;
    // With an error code, opening the folder of a process that is gone gives an empty loop instead
    // of an exception.
    std::error_code beendet;
    std::vector<int> alle = helfer;
    alle.push_back(prozess);
    for (const int p : alle)
      for (const auto& faden : std::filesystem::directory_iterator("/proc/" + std::to_string(p) + "/task", beendet))
        text += "\n" + faden.path().string() + ": " + dateiinhalt(faden.path() / "wchan");
    return text;
  }

  // Signal 0 delivers nothing and only asks whether the process exists. Polls for up to 60 s; an
  // empty list counts as ended at once, which is why the tests first insist on three helpers.
  bool helfer_beendet() const {
    for (const double ende = korvex::uhr_sekunden() + 60; korvex::uhr_sekunden() < ende; korvex::warten(0.01))
      if (std::ranges::none_of(helfer, [](int h) { return kill(h, 0) == 0; })) return true;
    return false;
  }
};

}  // namespace

// The same bits for any number of processes, with the matrix of one step after the other, and nothing left in the folder.
TEST(Prozesse, ErgebnisseWieMitEinem) {
  const std::string last = "*CLOAD\nLAST, 3, 1.\n*NODE FILE\nU, RF\n*EL FILE\nS\n*END STEP\n";
  const std::string warm = material() + "*CONDUCTIVITY\n50.\n*EXPANSION\n1.2e-5\n" + wuerfel.netz() +
                           "*SOLID SECTION, ELSET=ALLE, MATERIAL=M\n*SECTION PHYSICS, TYPE=STRUCTURE AND TEMPERATURE\nALLE\n";
  // The reference node lies 2 beyond the loaded end at 60 and half a unit off the middle of the
  // section, 11.5.
  const std::string verteilt = "*NODE\n90000, 62., 11., 11.\n*SURFACE, NAME=F, TYPE=NODE\n" + stab.seite(60, "1.") +
                               "*COUPLING, CONSTRAINT NAME=C, REF NODE=90000, SURFACE=F\n*DISTRIBUTING\n1, 6\n";
  // The set covers the whole channel: 30 cells in each direction make 31 * 31 * 31 = 29791 nodes.
  const std::string stroemung = "*MATERIAL, NAME=M\n*VISCOSITY\n0.1\n*DENSITY\n1000.\n" + kanal.netz() +
                                "*SOLID SECTION, ELSET=ALLE, MATERIAL=M\n*SECTION PHYSICS, TYPE=FLUID\nALLE\n"
                                "*NSET, NSET=UEBERALL, GENERATE\n1, 29791\n";
  const std::string durchfluss =
      "*BOUNDARY, TYPE=FLUID\nUEBERALL, 2, 3, 0.\nFEST, 1, 1, 1.\nLAST, 4, 4, 0.\n*NODE FILE\nFL\n*END STEP\n";
  // Nodes of the sheet also have rotations, 4 to 6, which have to be clamped with it.
  const std::string lager = "*BOUNDARY\nFEST, 1, 3\n", einspannung = "*BOUNDARY\nFEST, 1, 6\n";
  struct {
    std::string deck;
    const char* prozesse;
  } faelle[] = {
      {koerper(stab) + verteilt + "*STEP\n" + ilu + "*STATIC\n" + lager + last, "8"},
      {koerper(gross) + "*STEP\n*STATIC\n" + lager + last, "2"},  // iterated, without being told to
      {blech(blatt, "0.5") + "*STEP\n" + ilu + "*DYNAMIC\n1e-4, 2e-4\n" + einspannung + last, "2"},
      {stroemung + "*STEP\n" + ilu + "*PARAMETER, ITERATION=1\n*DYNAMIC\n5., 10.\n" + durchfluss, "4"},
      {warm + "*STEP\n*PARAMETER, ITERATION=2\n*STATIC\n*TEMPERATURE\nFEST, 0.\nLAST, 100.\n" + lager + last, "4"},
  };
  for (const auto& [deck, prozesse] : faelle) {
    Lauf allein, lauf;
    ASSERT_EQ(allein.rechnen(deck), 0) << allein.protokoll;
    ASSERT_EQ(lauf.rechnen(deck, {std::string("PROCESSES=") + prozesse}), 0) << lauf.protokoll;
    // Without this line a run that silently fell back to one process would pass the comparison.
    EXPECT_EQ(lauf.anzahl(std::string("mit ") + prozesse + " Prozessoren"), 1);
    // Compared outside of EXPECT_EQ, which would print both result files in full on a difference.
    EXPECT_TRUE(lauf.ergebnis_ohne_datum() == allein.ergebnis_ohne_datum()) << prozesse << " processes";
    EXPECT_EQ(std::distance(std::filesystem::directory_iterator(lauf.ordner), {}), 3) << "deck, log, results";
  }
}

// PZ: who has solved for a node.
TEST(Prozesse, JederHatSeineKnoten) {
  Lauf lauf;
  const std::string schritt = "*STATIC\n*BOUNDARY\nFEST, 1, 3\n*CLOAD\nLAST, 3, 1.\n*NODE FILE\nPZ\n*END STEP\n";
  ASSERT_EQ(lauf.rechnen(koerper(stab) + "*STEP\n" + ilu + schritt, {"PROCESSES=4"}), 0) << lauf.protokoll;
  std::map<double, int> knoten;
  for (const auto& [nummer, werte] : lauf.werte(korvex::EB_PROZESSOR)) ++knoten[werte[0]];
  // The bar has 61 * 24 * 24 = 35136 nodes, a quarter of them for each of the four processes.
  EXPECT_EQ(knoten, (std::map<double, int>{{1, 8784}, {2, 8784}, {3, 8784}, {4, 8784}}));
}

TEST(Prozesse, WasNichtBeginnenKannEndetMitEinerMeldung) {
  Lauf lauf;
  std::ofstream(lauf.ordner / "teil.inp") << koerper(wuerfel);
  // The shell lowers its limit of open files to 40 and then replaces itself by the program, which
  // inherits the limit: the first argument after the script becomes $0, the others $@.
  const std::string deck = "INPUT=" + (lauf.ordner / "teil.inp").string(), wenige = "ulimit -n 40; exec \"$0\" \"$@\"";
  EXPECT_EQ(korvex::prozess_ausfuehren({"/bin/sh", "-c", wenige, KORVEX_PROGRAMM, deck, "PROCESSES=8"}), 1);
  EXPECT_NE(dateiinhalt(lauf.ordner / "teil.aof").find(" Die 8 Prozesse der Berechnung koennen nicht gestartet werden"),
            std::string::npos);
  // The cube has 21 * 21 * 21 = 9261 nodes, so the load names one that doesn't exist: an error in
  // the deck has to end the run with 1 in spite of the eight processes requested.
  EXPECT_EQ(lauf.rechnen(koerper(wuerfel) + "*STEP\n*STATIC\n*CLOAD\n99999, 1, 1.\n*END STEP\n", {"PROCESSES=8"}), 1);
  EXPECT_EQ(korvex::prozess_ausfuehren({KORVEX_PROGRAMM, "CHILD=4002", "0#1#2#"}), 1) << "nobody has started it";
}

TEST(Prozesse, OhneEinenHelferEndetDerLauf) {
  for (const bool direkt : {true, false}) {
    // The cube goes to the direct solver, the bar to the iterative one: the loss has to be noticed
    // in both.
    Dauerlauf d(direkt ? wuerfel : stab, direkt ? "" : ilu);
    ASSERT_EQ(d.helfer.size(), 3u) << d.protokoll();
    // Process 1 is the one started by the test, so helper 0 is process 2 and helper 1 is process
    // 3, the number expected in the message. SIGKILL can't be caught, so the helper can't report
    // its own end.
    kill(d.helfer[1], SIGKILL);
    EXPECT_EQ(korvex::kindprozess_abwarten(d.prozess, 60), 1);
    EXPECT_NE(d.protokoll().find(" Prozess 3 der Berechnung wurde unerwartet beendet (Signal 9)"), std::string::npos)
        << d.protokoll();
    EXPECT_NE(d.protokoll().find("KORVEX mit Fehlern vorzeitig beendet"), std::string::npos);
    EXPECT_TRUE(d.helfer_beendet());
  }
}

TEST(Prozesse, OhneDenErstenEndenAlle) {
  Dauerlauf d(wuerfel, "");
  ASSERT_EQ(d.helfer.size(), 3u) << d.protokoll();
  // Nobody is left to tell the helpers to stop; they have to notice it themselves.
  korvex::kindprozess_toeten(d.prozess);
  EXPECT_TRUE(d.helfer_beendet());
}
