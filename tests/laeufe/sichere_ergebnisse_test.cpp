// What stays on the disk when runs fail, are killed or meet each other. All decks are made from the example.
#include <gtest/gtest.h>
#include <unistd.h>

#include <csignal>

#include "laeufe/lauf.h"
#include "platform/uhr.h"

namespace {

// Replaces the first occurrence only. If `alt` is missing, the expectation fails and the text
// comes back unchanged, so a changed example shows up here and not as a puzzling result of some
// run.
std::string ersetzt(std::string text, const std::string& alt, const std::string& neu) {
  const std::size_t stelle = text.find(alt);
  EXPECT_NE(stelle, std::string::npos) << alt;
  return stelle == std::string::npos ? text : text.replace(stelle, alt.size(), neu);
}

// The order matters: the other decks are made from `gut`, which must be initialised before them.
// `ohne_lager` holds direction 1 alone, so the beam is free in 2 and 3 and a static run has to
// fail. `lang` takes 1 / 0.002 = 500 steps, enough to be met while it is still running.
const std::string gut = dateiinhalt(std::string(KORVEX_QUELLE) + "/examples/kragarm.inp"),
                  ohne_lager = ersetzt(gut, "EINSPANNUNG, 1, 3, 0.", "EINSPANNUNG, 1, 1, 0."),
                  lang = ersetzt(gut, "*STATIC\n", "*DYNAMIC\n0.002, 1.\n");

// Fails in step 91 of 100.
const std::string spaet = ersetzt(ersetzt(ersetzt(gut, "*STATIC\n", "*DYNAMIC\n0.01, 1.\n"), "*CLOAD\n", "*CLOAD, AMPLITUDE=A\n"),
                                  "*STEP\n", "*AMPLITUDE, NAME=A\n0., 1., 0.9, 1., 0.91, 1e14, 1., 1e14\n*STEP\n");

// Both paths are built from `ordner` of the base, which is initialised before these members.
// `neue` is where a run writes; `alte` is where the last complete results are kept when a later
// run does not succeed.
struct Ergebnislauf : Lauf {
  const std::filesystem::path neue = ordner / "teil.bof", alte = ordner / "teil.letzter_erfolg.bof";

  // `datei` is appended to the keyword as it stands, so it brings its own leading comma: ",
  // FILE=erster.bof". With an empty one the run restarts from its own teil.bof.
  int neustarten(const std::string& deck, const std::string& datei) {
    return rechnen(ersetzt(deck, "*STEP\n", "*STEP\n*RESTART" + datei + "\n"));
  }
  // The whole path is compared, and the sentence has to stand there exactly once. After a process
  // that was not started by `rechnen`, the log must first be read into `protokoll`.
  bool nennt_alte() const { return anzahl(" Die letzten vollstaendigen Ergebnisse stehen in > " + alte.string() + " <\n") == 1; }

  // Returns when the first steps are in the file, and the run goes on.
  int beginnen(const std::string& deck) {
    // The temporary stream is closed at the end of this statement, so the deck is complete on the
    // disk before the process starts.
    std::ofstream(ordner / "teil.inp") << deck;
    const int prozess = korvex::kindprozess_starten({KORVEX_PROGRAMM, "INPUT=" + (ordner / "teil.inp").string()}, {});
    // These decks write two blocks a step, so four blocks are two whole steps. The loop also ends
    // when the process does, otherwise a run that fails early would hang the test.
    do {
      korvex::bof_bloecke_lesen(neue.string(), bloecke);
    } while (bloecke.size() < 4 && korvex::kindprozess_abwarten(prozess, 0.005) == korvex::laeuft_noch);
    // The caller has to wait for this process or kill it.
    return prozess;
  }
};

}  // namespace

TEST(SichereErgebnisse, DieLetztenGutenBleibenBisEsNeueGibt) {
  Ergebnislauf lauf;
  ASSERT_EQ(lauf.rechnen(gut), 0) << lauf.protokoll;
  const std::string gute = dateiinhalt(lauf.neue);

  // The failing run moves the good results aside, byte for byte.
  EXPECT_EQ(lauf.rechnen(ohne_lager), 1);
  EXPECT_TRUE(dateiinhalt(lauf.alte) == gute);
  EXPECT_TRUE(lauf.nennt_alte()) << lauf.protokoll;

  // A second failure in a row: the partial results of this run must not take the place of the good
  // ones in `alte`.
  EXPECT_EQ(lauf.rechnen(spaet), 1);
  EXPECT_TRUE(dateiinhalt(lauf.alte) == gute);
  // 90 steps with two blocks each; step 91 has left nothing behind.
  ASSERT_EQ(lauf.bloecke.size(), 180u);
  EXPECT_FLOAT_EQ(lauf.bloecke.back().zeit, 0.9f);
  // Counted from zero, 89 is the displacement block of step 90, the last one written.
  const double senkung = lauf.werte(korvex::EB_VERSCHIEBUNG, 89)[4001][2];

  const std::string teilweise = dateiinhalt(lauf.neue);
  // A successful run deletes `alte`, so a restart that reads from it would lose its own source. It
  // is refused before either file changes.
  EXPECT_EQ(lauf.neustarten(spaet, ", FILE=teil.letzter_erfolg.bof"), 1);
  EXPECT_EQ(lauf.anzahl(" < geht mit dieser Berechnung verloren:"), 1) << lauf.protokoll;
  EXPECT_TRUE(dateiinhalt(lauf.alte) == gute && dateiinhalt(lauf.neue) == teilweise);

  // Partial results are good enough to restart from. The single step of 1e-7 is so short that the
  // beam hardly moves, and the deflection must still be the one at 0.9.
  Ergebnislauf weiter;
  std::filesystem::copy(lauf.neue, weiter.ordner / "erster.bof");
  ASSERT_EQ(weiter.neustarten(ersetzt(lang, "0.002, 1.", "1e-7, 1e-7"), ", FILE=erster.bof"), 0) << weiter.protokoll;
  EXPECT_EQ(weiter.anzahl("erster.bof <, Zeitpunkt 0.9\n"), 1) << weiter.protokoll;
  EXPECT_NEAR(weiter.werte(korvex::EB_VERSCHIEBUNG)[4001][2], senkung, 1e-3 * std::abs(senkung));

  EXPECT_EQ(lauf.rechnen(gut), 0);
  EXPECT_TRUE(std::filesystem::exists(lauf.neue) && !std::filesystem::exists(lauf.alte));
  EXPECT_FALSE(lauf.nennt_alte());
}

TEST(SichereErgebnisse, EinGescheiterterLaufIstEsNichtWert) {
  Ergebnislauf lauf;
  // The second round finds what the first failure left behind, and must not keep that as a last
  // success.
  for (int i = 0; i < 2; ++i) {
    EXPECT_EQ(lauf.rechnen(ohne_lager), 1);
    EXPECT_FALSE(std::filesystem::exists(lauf.alte) || lauf.nennt_alte());
  }
}

TEST(SichereErgebnisse, HinterEinemLink) {
  Ergebnislauf lauf;
  const auto ablage = lauf.ordner / "ablage";
  std::filesystem::create_directory(ablage);
  // The target is relative to the folder of the link and does not exist yet; the first run creates
  // it through the link.
  std::filesystem::create_symlink("ablage/teil.bof", lauf.neue);
  EXPECT_EQ(lauf.rechnen(gut), 0);
  EXPECT_EQ(lauf.rechnen(ohne_lager), 1);
  // The old results are kept beside the real file, not beside the link, and the link itself is not
  // replaced by a file.
  EXPECT_TRUE(std::filesystem::is_symlink(lauf.neue) && !std::filesystem::exists(lauf.alte));
  EXPECT_TRUE(std::filesystem::exists(ablage / "teil.bof") && std::filesystem::exists(ablage / "teil.letzter_erfolg.bof"));
  EXPECT_EQ(lauf.anzahl("ablage/teil.letzter_erfolg.bof <\n"), 1) << lauf.protokoll;
}

// A copy under whatever name is the user's own, and so are results that he has frozen.
TEST(SichereErgebnisse, EigeneKopienUndGeschuetzteErgebnisseBleiben) {
  Ergebnislauf lauf;
  ASSERT_EQ(lauf.rechnen(gut), 0);
  std::filesystem::copy(lauf.neue, lauf.ordner / "teil.bof.alt");
  ASSERT_EQ(lauf.rechnen(gut), 0);
  EXPECT_TRUE(std::filesystem::exists(lauf.ordner / "teil.bof.alt"));

  const std::string gute = dateiinhalt(lauf.neue);
  // This replaces all permissions, leaving the owner the right to read and nobody the right to
  // write.
  std::filesystem::permissions(lauf.neue, std::filesystem::perms::owner_read);
  std::vector<std::string> aufruf = {KORVEX_PROGRAMM, "INPUT=" + (lauf.ordner / "teil.inp").string()};
  // Without this capability in the bounding set, root does not regain it on exec, and the file
  // permissions count for him too.
  if (geteuid() == 0) aufruf.insert(aufruf.begin(), {"setpriv", "--bounding-set=-dac_override"});  // else he may write everything
  EXPECT_EQ(korvex::prozess_ausfuehren(aufruf), 1);
  lauf.protokoll = dateiinhalt(lauf.ordner / "teil.aof");
  EXPECT_EQ(lauf.anzahl(" > " + lauf.neue.string() + " < ist schreibgeschuetzt\n"), 1) << lauf.protokoll;
  // Refused before the calculation, not after it when the work would be lost.
  EXPECT_EQ(lauf.anzahl("Iteration"), 0);
  EXPECT_TRUE(dateiinhalt(lauf.neue) == gute && !std::filesystem::exists(lauf.alte));
}

TEST(SichereErgebnisse, NachEinemAbbruchGanzeSchritte) {
  Ergebnislauf lauf;
  ASSERT_EQ(lauf.rechnen(gut), 0);
  const std::string gute = dateiinhalt(lauf.neue);
  korvex::kindprozess_toeten(lauf.beginnen(lang));
  // Read again, since the run may have written further steps between the return of `beginnen` and
  // its end.
  korvex::bof_bloecke_lesen(lauf.neue.string(), lauf.bloecke);
  EXPECT_GE(lauf.bloecke.size(), 4u);
  const std::string zeitpunkt = korvex::zahltext(lauf.bloecke.back().zeit);
  EXPECT_TRUE(dateiinhalt(lauf.alte) == gute);
  EXPECT_EQ(lauf.neustarten(gut, ""), 0) << "the lock has ended with its process";
  EXPECT_EQ(lauf.anzahl(" Neustart aus > " + lauf.neue.string() + " <, Zeitpunkt " + zeitpunkt + "\n"), 1) << lauf.protokoll;
  EXPECT_FALSE(std::filesystem::exists(lauf.alte));
}

TEST(SichereErgebnisse, EinDeckWirdNurEinmalZugleichGerechnet) {
  Ergebnislauf allein, lauf;
  ASSERT_EQ(allein.rechnen(lang), 0);
  const int erster = lauf.beginnen(lang);
  // `rechnen` overwrites teil.inp as well, while the first run goes on with the deck it has
  // already read.
  EXPECT_EQ(lauf.rechnen(gut), 1);
  ASSERT_EQ(korvex::kindprozess_abwarten(erster, 300), 0);
  EXPECT_TRUE(lauf.ergebnis_ohne_datum() == allein.ergebnis_ohne_datum());
  lauf.protokoll = dateiinhalt(lauf.ordner / "teil.aof");
  // Equal counts mean that the refused run has added nothing to the log of the running one.
  for (const char* text : {"Start KORVEX", "Iteration", "KORVEX erfolgreich"}) EXPECT_EQ(lauf.anzahl(text), allein.anzahl(text));
}

// Who deletes the log alone stops nothing, and starts nothing either.
TEST(SichereErgebnisse, EinGeloeschtesProtokollBeginntNeu) {
  Ergebnislauf allein, lauf;
  ASSERT_EQ(allein.rechnen(lang), 0);
  const int erster = lauf.beginnen(lang);
  std::filesystem::remove(lauf.ordner / "teil.aof");
  // The second run is refused though the log is gone, so the log alone does not decide whether a
  // deck is being calculated.
  EXPECT_EQ(lauf.rechnen(gut), 1);
  ASSERT_EQ(korvex::kindprozess_abwarten(erster, 300), 0);
  EXPECT_TRUE(lauf.ergebnis_ohne_datum() == allein.ergebnis_ohne_datum());
  lauf.protokoll = dateiinhalt(lauf.ordner / "teil.aof");
  // The line of the start went into the deleted file; the new one only has what came after.
  EXPECT_EQ(lauf.anzahl("Start KORVEX"), 0);
  EXPECT_EQ(lauf.anzahl("KORVEX erfolgreich"), 1);
}

// Log and results are those of the next run by then: the old one leaves them alone.
TEST(SichereErgebnisse, WerAllesLoeschtUndNeuRechnetHatNurDasNeue) {
  Ergebnislauf allein, lauf;
  ASSERT_EQ(allein.rechnen(gut), 0);
  const int erster = lauf.beginnen(lang);
  // Stopped, the first run is alive but can neither write nor notice anything until the new run is
  // through.
  kill(erster, SIGSTOP);
  for (const char* datei : {"teil.aof", "teil.bof"}) std::filesystem::remove(lauf.ordner / datei);
  EXPECT_EQ(lauf.rechnen(gut), 0);
  kill(erster, SIGCONT);
  EXPECT_EQ(korvex::kindprozess_abwarten(erster, 300), 1);
  EXPECT_TRUE(lauf.ergebnis_ohne_datum() == allein.ergebnis_ohne_datum());
  // `protokoll` was read before the old run went on, so a single line added by it would show here.
  EXPECT_EQ(dateiinhalt(lauf.ordner / "teil.aof"), lauf.protokoll);
}

TEST(SichereErgebnisse, WerBeendetWirdSagtEs) {
  Ergebnislauf lauf;
  ASSERT_EQ(lauf.rechnen(gut), 0);
  const int prozess = lauf.beginnen(lang);
  kill(prozess, SIGTERM);
  // The negative number of the signal: the process still ends by SIGTERM, but only after it has
  // completed its log.
  EXPECT_EQ(korvex::kindprozess_abwarten(prozess, 60), -SIGTERM);
  lauf.protokoll = dateiinhalt(lauf.ordner / "teil.aof");
  EXPECT_EQ(lauf.anzahl("\n  >>> ERROR <<<\n Die Berechnung wurde von aussen beendet\n\n"), 1) << lauf.protokoll;
  EXPECT_EQ(lauf.anzahl("KORVEX mit Fehlern vorzeitig beendet"), 1);
  EXPECT_TRUE(lauf.nennt_alte());
}

// The file of an observed node has no name of its deck: two variants in one folder would mix their rows.
TEST(SichereErgebnisse, BeobachtungenZweierLaeufeMischenSichNicht) {
  const std::string beobachtung = "*OBSERVATION, NODE=4015, TYPE=DISP\n*NODE FILE\n";
  Ergebnislauf lauf;
  const std::filesystem::path zweites = lauf.ordner / "zweites.inp";
  std::ofstream(zweites) << ersetzt(gut, "*NODE FILE\n", beobachtung);
  const auto zweites_rechnen = [&] { return korvex::prozess_ausfuehren({KORVEX_PROGRAMM, "INPUT=" + zweites.string()}); };
  const int erster = lauf.beginnen(ersetzt(lang, "*NODE FILE\n", beobachtung));
  EXPECT_EQ(zweites_rechnen(), 1);
  EXPECT_NE(dateiinhalt(lauf.ordner / "zweites.aof").find("schreibt eine andere Berechnung"), std::string::npos);
  // The observation file is free again once its process is gone, and the same deck then runs.
  korvex::kindprozess_toeten(erster);
  EXPECT_EQ(zweites_rechnen(), 0);
}

TEST(SichereErgebnisse, EinUnvollstaendigesProtokollIstEinFehler) {
  Ergebnislauf lauf;
  const std::size_t ausgaben = gut.find("*NODE FILE\n");
  std::ofstream(lauf.ordner / "teil.inp") << gut.substr(0, ausgaben) << "*NODE PRINT\nU\n*END STEP\n";
  // An ignored signal stays ignored across exec, so writing beyond the limit returns an error
  // instead of killing the program. The displacements printed to the log make it reach the limit.
  // The shell takes the argument after the script as `$0`, here the program.
  const std::string voll = "trap '' XFSZ; ulimit -f 16; exec \"$0\" \"$@\" 2>/dev/null";
  EXPECT_EQ(korvex::prozess_ausfuehren({"/bin/sh", "-c", voll, KORVEX_PROGRAMM, "INPUT=" + (lauf.ordner / "teil.inp").string()}),
            1);
}

// Megabytes of addresses. The beam needs few of them; where there are too few, the log says so.
TEST(SichereErgebnisse, BeiWenigSpeicherEndetJederLauf) {
  const struct {
    int megabytes;
    const char* prozesse;
    int status;
  } faelle[] = {{400, "1", 1}, {800, "1", 0}, {1500, "1", 0}, {800, "4", 0}, {3000, "4", 0}};
  for (const auto& fall : faelle) {
    Ergebnislauf lauf;
    std::ofstream(lauf.ordner / "teil.inp") << gut;
    // Stands in for earlier results, so that a failing run has something to name and a successful
    // one has something to remove.
    std::ofstream(lauf.alte) << "of an earlier run";
    // `ulimit -v` counts in units of 1024 bytes: 400 becomes 400000. The variable is unset so that
    // the environment of the tests does not settle the number of threads.
    const std::string grenze =
        "unset OPENBLAS_NUM_THREADS; ulimit -v " + std::to_string(fall.megabytes) + "000; exec \"$0\" \"$@\"";
    const int prozess =
        korvex::kindprozess_starten({"/bin/sh", "-c", grenze, KORVEX_PROGRAMM, "INPUT=" + (lauf.ordner / "teil.inp").string(),
                                     std::string("PROCESSES=") + fall.prozesse},
                                    {});
    const int status = korvex::kindprozess_abwarten(prozess, 120);
    // A run that hangs must not outlive the test.
    if (status == korvex::laeuft_noch) korvex::kindprozess_toeten(prozess);
    lauf.protokoll = dateiinhalt(lauf.ordner / "teil.aof");
    EXPECT_EQ(status, fall.status) << fall.megabytes << lauf.protokoll;
    // The expected status serves as the expected count too: 1 for the run that fails, 0 for those
    // that succeed.
    EXPECT_EQ(lauf.anzahl(" Der Arbeitsspeicher reicht nicht aus\n"), fall.status);
    EXPECT_EQ(lauf.anzahl("KORVEX mit Fehlern vorzeitig beendet"), fall.status);
    EXPECT_EQ(lauf.nennt_alte(), fall.status == 1);
  }
}
