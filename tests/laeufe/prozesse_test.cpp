// Runs whose equation solver is divided among several processes.
#include <gtest/gtest.h>
#include <signal.h>

#include <algorithm>
#include <fstream>

#include "laeufe/gitter.h"
#include "laeufe/lauf.h"
#include "platform/uhr.h"

namespace {

const Gitter stab{{12, 3, 3}, [](int i, int j, int k) { return Ort{1. * i, 1. * j, 1. * k}; }};
const Gitter blatt{{20, 10, 0}, [](int i, int j, int) { return Ort{0.6 * i + 0.48 * j, 0.36 * j - 0.8 * i, 0.8 * j}; }};

constexpr const char* verfahren[] = {"", "*PARAMETER, PRECONDITIONING=ILU\n"};

// The result file without date and time of its head.
std::string ergebnis(const Lauf& lauf) {
  std::string inhalt = dateiinhalt(lauf.ordner / "teil.bof");
  constexpr std::size_t datum = 36, laenge = 16;
  if (inhalt.size() > datum + laenge) inhalt.erase(datum, laenge);
  return inhalt;
}

// A transient run that would take hours, on four processes.
struct Dauerlauf {
  Lauf lauf;
  int prozess = 0;
  std::vector<int> helfer;

  explicit Dauerlauf(const std::string& parameter) {
    std::ofstream(lauf.ordner / "teil.inp")
        << koerper(stab) << "*STEP\n"
        << parameter
        << "*DYNAMIC\n1e-7, 1.\n*BOUNDARY\nFEST, 1, 3\n*CLOAD\nLAST, 3, 1.\n*NODE FILE, FREQUENCY=1000000\nU\n*END STEP\n";
    const std::string deck = "INPUT=" + (lauf.ordner / "teil.inp").string();
    prozess = korvex::kindprozess_starten({KORVEX_PROGRAMM, deck, "PROCESSES=4"}, {});
    while (protokoll().find("Iteration") == std::string::npos &&
           korvex::kindprozess_abwarten(prozess, 0.02) == korvex::laeuft_noch)
      continue;
    const std::string nummer = std::to_string(prozess);
    std::ifstream kinder("/proc/" + nummer + "/task/" + nummer + "/children");
    for (int kind; kinder >> kind;) helfer.push_back(kind);
  }
  std::string protokoll() const { return dateiinhalt(lauf.ordner / "teil.aof"); }

  bool helfer_beendet() const {
    for (const double ende = korvex::uhr_sekunden() + 60; korvex::uhr_sekunden() < ende; korvex::warten(0.01))
      if (std::ranges::none_of(helfer, [](int h) { return kill(h, 0) == 0; })) return true;
    return false;
  }
};

}  // namespace

// The same bits for any number of processes, with the matrix of one step after the other, and nothing left in the folder.
TEST(Prozesse, ErgebnisseWieMitEinem) {
  const std::string last = "*CLOAD\nLAST, 3, 1.\n*NODE FILE\nU, RF\n*EL FILE\nS\n*END STEP\n", lager = "*BOUNDARY\nFEST, 1, 3\n";
  const std::string verteilt = "*NODE\n9000, 14., 1.5, 1.5\n*SURFACE, NAME=F, TYPE=NODE\n" + stab.seite(12, "1.") +
                               "*COUPLING, CONSTRAINT NAME=C, REF NODE=9000, SURFACE=F\n*DISTRIBUTING\n1, 6\n";
  const std::string warm = material() + "*CONDUCTIVITY\n50.\n*EXPANSION\n1.2e-5\n" + stab.netz() +
                           "*SOLID SECTION, ELSET=ALLE, MATERIAL=M\n*SECTION PHYSICS, TYPE=STRUCTURE AND TEMPERATURE\nALLE\n";
  const std::array<std::string, 2> decks[] = {
      {koerper(stab) + verteilt, "*STATIC\n*CLOAD\n9000, 4, 20.\n" + lager + last},
      {koerper(stab), "*DYNAMIC\n1e-6, 5e-6\n" + lager + last},
      {warm, "*PARAMETER, ITERATION=3\n*STATIC\n*TEMPERATURE\nFEST, 0.\nLAST, 100.\n" + lager + last},
      {blech(blatt, "0.5"), "*PARAMETER, ITERATION=5, NONLINEAR STRAIN\n*STATIC\n*BOUNDARY\nFEST, 1, 6\n" + last},
  };
  for (const auto& [modell, schritt] : decks)
    for (const std::string loeser : verfahren) {
      Lauf allein;
      ASSERT_EQ(allein.rechnen(modell + "*STEP\n" + loeser + schritt), 0) << allein.protokoll;
      for (const char* prozesse : {"2", "8"}) {
        Lauf lauf;
        ASSERT_EQ(lauf.rechnen(modell + "*STEP\n" + loeser + schritt, {std::string("PROCESSES=") + prozesse}), 0)
            << lauf.protokoll;
        EXPECT_EQ(lauf.anzahl(std::string("mit ") + prozesse + " Prozessoren"), 1);
        EXPECT_TRUE(ergebnis(lauf) == ergebnis(allein)) << prozesse << " processes, " << loeser << schritt;
        EXPECT_EQ(std::distance(std::filesystem::directory_iterator(lauf.ordner), {}), 3) << "deck, log, results";
      }
    }
}

// PZ: who has solved for a node.
TEST(Prozesse, JederHatSeineKnoten) {
  for (const std::string loeser : verfahren) {
    Lauf lauf;
    const std::string schritt = "*STATIC\n*BOUNDARY\nFEST, 1, 3\n*CLOAD\nLAST, 3, 1.\n*NODE FILE\nPZ\n*END STEP\n";
    ASSERT_EQ(lauf.rechnen(koerper(stab) + "*STEP\n" + loeser + schritt, {"PROCESSES=4"}), 0) << lauf.protokoll;
    std::map<double, int> knoten;
    for (const auto& [nummer, werte] : lauf.werte(korvex::EB_PROZESSOR)) ++knoten[werte[0]];
    using Anzahl = std::map<double, int>;
    EXPECT_EQ(knoten, loeser.empty() ? Anzahl({{1, 208}}) : Anzahl({{1, 52}, {2, 52}, {3, 52}, {4, 52}})) << loeser;
  }
}

TEST(Prozesse, WasNichtBeginnenKannEndetMitEinerMeldung) {
  Lauf lauf;
  std::ofstream(lauf.ordner / "teil.inp") << koerper(stab);
  const std::string deck = "INPUT=" + (lauf.ordner / "teil.inp").string(), wenige = "ulimit -n 40; exec \"$0\" \"$@\"";
  EXPECT_EQ(korvex::prozess_ausfuehren({"/bin/sh", "-c", wenige, KORVEX_PROGRAMM, deck, "PROCESSES=8"}), 1);
  EXPECT_NE(dateiinhalt(lauf.ordner / "teil.aof").find(" Die 8 Prozesse der Berechnung koennen nicht gestartet werden"),
            std::string::npos);
  EXPECT_EQ(lauf.rechnen(koerper(stab) + "*STEP\n*STATIC\n*CLOAD\n99999, 1, 1.\n*END STEP\n", {"PROCESSES=8"}), 1);
  EXPECT_EQ(korvex::prozess_ausfuehren({KORVEX_PROGRAMM, "CHILD=4002", "0#1#2#"}), 1) << "nobody has started it";
}

TEST(Prozesse, OhneEinenHelferEndetDerLauf) {
  for (const std::string loeser : verfahren) {
    Dauerlauf d(loeser);
    ASSERT_EQ(d.helfer.size(), 3u) << d.protokoll();
    kill(d.helfer[1], SIGKILL);
    EXPECT_EQ(korvex::kindprozess_abwarten(d.prozess, 60), 1);
    EXPECT_NE(d.protokoll().find(" Prozess 3 der Berechnung wurde unerwartet beendet (Signal 9)"), std::string::npos)
        << d.protokoll();
    EXPECT_NE(d.protokoll().find("KORVEX mit Fehlern vorzeitig beendet"), std::string::npos);
    EXPECT_TRUE(d.helfer_beendet());
  }
}

TEST(Prozesse, OhneDenErstenEndenAlle) {
  Dauerlauf d(verfahren[1]);
  ASSERT_EQ(d.helfer.size(), 3u) << d.protokoll();
  korvex::kindprozess_toeten(d.prozess);
  EXPECT_TRUE(d.helfer_beendet());
}
