/*
 * Plays the strength calculation as a user would: each test builds a list of actions, hands it to
 * einmal_spielen and compares messages, log lines, written decks or results with what is expected.
 * When the window launches this executable again with an INPUT= argument, the static object
 * ersatzrechnung takes over before main, writes the log that the name of the deck asks for and
 * ends the process. Only for kragarm does it let main go on, so that Rechenlauf can call the real
 * program. The run is a second process, so abwarten has to stand between a start and the checks of
 * its outcome. Actions run long after the list was written, and what they capture by reference
 * must live until einmal_spielen returns.
 */
#include <unistd.h>

#include <filesystem>

#include "dateiinhalt.h"
#include "graphics/legende.h"
#include "model/fensterwarnungen.h"
#include "model/material.h"
#include "model/pruefnetz.h"
#include "model/property.h"
#include "orte.h"
#include "platform/uhr.h"
#include "toolkit/textfeld.h"
#include "viewer/spieler.h"
#include "viewer/dateien.h"
#include "viewer/start.h"

namespace korvex {
namespace {

// The window starts its own program with a deck. Here that is this test, which then stands in for the solver: the name of the
// deck says how the run goes. "kragarm" is computed.
struct Rechenlauf : testing::Environment {
  std::string eingabe;
  explicit Rechenlauf(std::string eingabe) : eingabe(std::move(eingabe)) {}
  // googletest calls this before the first test. It leaves with _exit, so the child runs no tests
  // of its own and starts no further runs.
  void SetUp() override {
    std::string programm = "KORVEX";
    char* argumente[] = {programm.data(), eingabe.data()};
    const int status = programm_starten(2, argumente);
    // _exit neither flushes the C streams nor runs destructors, so buffered output has to go out
    // first.
    std::fflush(nullptr);
    _exit(status);
  }
};

// The work is done in the constructor of a static object, thus before main. In the process of the
// tests there is no INPUT= and the constructor returns at once; in a child it decides by the name
// of the deck and, except for kragarm, never lets main begin.
struct Ersatzrechnung {
  Ersatzrechnung() {
    // A constructor gets no argc and argv, so the arguments are read from /proc, which ties this
    // to Linux. They are separated there by zero bytes.
    std::string aufruf = dateiinhalt("/proc/self/cmdline");
    const std::size_t anfang = aufruf.find("INPUT=");
    if (anfang == std::string::npos) return;
    // c_str() makes the deck end at the zero byte behind its argument, and 6 is the length of
    // INPUT=. From INPUT=/tmp/spaet.inp come the deck /tmp/spaet.inp and the name spaet.
    const std::string deck = aufruf.c_str() + anfang + 6, name = std::filesystem::path(deck).stem();
    if (name == "kragarm") {  // as soon as all statics stand, and without the words of the test program
      if (!std::freopen("/dev/null", "w", stdout)) _exit(1);
      // googletest takes ownership of the environment and deletes it itself, so it has to come
      // from new.
      testing::AddGlobalTestEnvironment(new Rechenlauf("INPUT=" + deck));
      return;
    }
    // Ends before the log is opened, so a log left by an earlier run stays as it was.
    if (name == "ohne_log") _exit(1);
    // Long enough for the window to look for the log before this run has begun one.
    if (name == "spaet") warten(0.3);
    // Cutting three characters keeps the dot: /tmp/spaet.inp becomes /tmp/spaet.aof.
    std::ofstream log(deck.substr(0, deck.size() - 3) + "aof");
    // Flushed at once, so the window can read the first iteration while the run is still going.
    log << "\n Iteration 1\n" << std::flush;
    if (name == "gestorben") {
      // Half of the closing line, without a line break. Flushing is needed because _exit does not
      // run the destructor of log. The test expects this fragment not to appear and not to count
      // as success.
      log << " **** KORVEX erfolg" << std::flush;
      _exit(1);
    }
    warten(0.1);
    // One warning and two errors, after which the run still goes on to iteration 2 and a closing
    // line. This shows which of the blocks reach the message and that the box keeps them all.
    if (name == "fehler")
      log << "\n  >>> WARNING <<<\n"
          << getrennte_teile
          << "\n es sind 2\n\n  >>> ERROR <<<\n Die Section fehlt\n (Zeile 6)\n\n  >>> ERROR <<<\n noch einer\n\n";
    // Each warning of the table comes once per step, with 100 nodes below it: 1001 to 1100 in the
    // first step, 2001 to 2100 in the second. The message has to drop the repetition and shorten
    // the list of nodes.
    if (name == "warnungen")
      for (int schritt = 1; schritt <= 2; ++schritt) {
        for (const Text warnung : fensterwarnungen) {
          log << "\n  >>> WARNING <<<\n" << warnung << "\n";
          for (int knoten = 1; knoten <= 100; ++knoten) log << " Knoten " << 1000 * schritt + knoten << "\n";
        }
        log << "\n  >>> WARNING <<<\n Davon haengt nichts ab\n\n";
      }
    log << " Iteration 2\n"
        << (name == "fehler" ? " **** KORVEX mit Fehlern vorzeitig beendet ****\n" : " **** KORVEX erfolgreich beendet ****\n")
        << std::flush;
    // Leaving inside the constructor keeps main, and with it googletest, from starting in the
    // child.
    _exit(0);
  }
} ersatzrechnung;

// Joins the lines of a text box, which count from 1, into one string. Each line is closed by a
// bar, so an empty line shows as two bars in a row and a whole box can be compared at once.
std::string textbox_lesen(Text box) {
  std::string text;
  for (int i = 1; i <= kwTextbox_Zeilenanzahl(box); ++i) {
    char zeile[kwtextpuffer] = "";
    kwTextbox_Zeile_lesen(box, i, zeile);
    text += std::string(zeile) + "|";
  }
  return text;
}

// Waits until the run has ended, which shows in the input button no longer being hidden. The timer
// callback is called by hand here, since it is what lets the window look at the run. After 5000
// rounds of 0.02 s, about 100 s, it gives up and the test fails instead of hanging.
void abwarten() {
  const int fertig = kwElementnummer_bestimmen(KW_BUTTON, "BT_FestigkeitsberechnungInput");
  for (int i = 0; i < 5000 && element(fertig).zustand == KW_VERBORGEN; ++i) {
    warten(0.02);
    kwRueckrufe.kwUserTimer(KW_UEBERWACHUNG);
  }
  EXPECT_NE(element(fertig).zustand, KW_VERBORGEN) << "the run has no end";
}

struct Festigkeitsberechnung : Spieler {};

TEST_F(Festigkeitsberechnung, JederAusgangEndetInRuhe) {
  // The process number keeps test processes that run at the same time out of each other's folder.
  const std::string ordner = testing::TempDir() + "lauf_" + std::to_string(getpid()) + "/";
  std::filesystem::create_directories(ordner);
  struct {
    const char *name, *log;
  } faelle[] = {
      {"erfolg", "|Iteration 1|Iteration 2|**** KORVEX erfolgreich beendet ****|"},
      {"spaet", "|Iteration 1|Iteration 2|**** KORVEX erfolgreich beendet ****|"},
      {"fehler",
       "|Iteration 1|| >>> WARNING <<<|Das Modell besteht aus Teilen, die nichts verbindet:|es sind 2|| >>> ERROR <<<|Die Section fehlt|(Zeile 6)|| >>> ERROR <<<|noch einer||Iteration 2|**** KORVEX mit Fehlern vorzeitig beendet ****|"},
      {"gestorben", "|Iteration 1|die Berechnung wurde abgebrochen|"},
      {"ohne_log", "die Berechnung wurde abgebrochen|"}};
  std::vector<Handlung> handlungen = {"MI_FestigkeitsberechnungBerechnenStart"};
  for (const auto& f : faelle) {
    const std::string deck = ordner + f.name + ".inp";
    // A log from before, with words of success in it. It must not be taken for the new run, which
    // is hardest for spaet, whose own log comes late, and for ohne_log, which never writes one.
    std::ofstream(ordner + f.name + ".aof") << " **** KORVEX erfolgreich beendet: ein alter Lauf\n";
    // deck is captured by value because it ends with each pass of the loop; f may be a reference,
    // since faelle outlives the play.
    handlungen.insert(handlungen.end(), {"Datei = " + deck, "BT_FestigkeitsberechnungStart", abwarten, [&f, deck] {
                                           EXPECT_EQ(textbox_lesen("TB_FestigkeitsberechnungBerechnung"), f.log) << f.name;
                                           EXPECT_NE(dateiinhalt(deck).find("*NODE FILE\n U, NS"), std::string::npos)
                                               << "a run without results";
                                         }});
  }
  const std::string letztes = ordner + faelle[std::size(faelle) - 1].name + ".inp";  // is proposed for the next run
  // No file is named this time. The deck was removed just before, so finding it filled again
  // proves that the start wrote to the proposed path.
  handlungen.insert(handlungen.end(), {[&] { std::filesystem::remove(letztes); }, "Ja", "BT_FestigkeitsberechnungStart", abwarten,
                                       [&] { EXPECT_NE(dateiinhalt(letztes), ""); }});
  handlungen.insert(handlungen.end(), {"Bild festigkeitsberechnung", "BT_FestigkeitsberechnungInput",
                                       [] { EXPECT_GT(kwTextbox_Zeilenanzahl("TB_FestigkeitsberechnungInput"), 5); },
                                       "BT_FestigkeitsberechnungBerechnung", "BT_MenuVerlassen"});
  const Spiel spiel = einmal_spielen(
      DEUTSCH, [] { Pruefnetz().wuerfel(112, 1); }, handlungen);
  // The first error comes before the warning although the log has them the other way round, and
  // the second error, noch einer, is left out. The closing Nachricht: makes sure that the message
  // ends there.
  EXPECT_NE(spiel.meldungen.find(
                "Nachricht: Die Section fehlt\n(Zeile 6)\n\nDas Modell besteht aus Teilen, die nichts verbindet:\nes sind 2\n"
                "Nachricht: "),
            std::string::npos)
      << spiel.meldungen;
  std::filesystem::remove_all(ordner);
}

// Neither the results nor the failure of a run belong to what has been opened meanwhile.
TEST_F(Festigkeitsberechnung, EinAnderesModellWaehrendDerBerechnung) {
  // One run that succeeds and one that fails: both must lead to the same neutral message, without
  // the text of the error.
  for (const std::string name : {"spaet", "fehler"}) {
    const std::string deck = testing::TempDir() + name + ".inp", log = testing::TempDir() + name + ".aof";
    // The second press of the start button comes while the run is going and must only be answered
    // with a message. dateien_vergessen then takes the model away before abwarten lets the window
    // notice the end. Comparing the messages as a whole also rules out further ones.
    const Spiel spiel =
        einmal_spielen(DEUTSCH, [] { Pruefnetz().wuerfel(112, 1); },
                       {"MI_FestigkeitsberechnungBerechnenStart", "Datei = " + deck, "BT_FestigkeitsberechnungStart",
                        "BT_FestigkeitsberechnungStart", dateien_vergessen, abwarten});
    EXPECT_EQ(spiel.meldungen,
              "Nachricht: diese Berechnung laeuft noch: " + deck +
                  "\nNachricht: das berechnete Modell ist nicht mehr geoeffnet. Wie die Berechnung ausging, steht in " + log +
                  "\n");
    std::filesystem::remove(deck);
  }
}

// Each warning of the table once, in the language of the window, and no longer than a message can be.
TEST_F(Festigkeitsberechnung, WasDasErgebnisAendertStehtInEinerMeldung) {
  sprache_setzen(ENGLISCH);
  // The line breaks off in the middle of a sentence, as lines of the log do, and the numbers in it
  // have to survive the translation.
  EXPECT_EQ(logmeldung_uebersetzen("Lagerungen halten 1, 5, 6, zuerst am Knoten > 96 <. Fuer einen frei"),
            "Supports hold 1, 5, 6, first at node > 96 <. A body that");
  const std::string deck = testing::TempDir() + "warnungen.inp";
  for (const int wahl : {DEUTSCH, ENGLISCH}) {
    // Starting with the colon pins the first warning to the very beginning of a message, whatever
    // word stands before it.
    std::string erwartet = ": ";
    sprache_setzen(wahl);
    for (const Text warnung : fensterwarnungen) {
      // The first character of each entry is dropped, as the message shows the lines without their
      // indentation.
      const std::string zeile = logmeldung_uebersetzen(warnung.substr(1));
      // In German the line must stay as it is, in English it must change. A new warning in the
      // table without a translation therefore fails here.
      EXPECT_EQ(zeile == warnung.substr(1), wahl == DEUTSCH) << warnung;
      // Of the 200 nodes written for a warning the first six remain, then three dots. Nodes from
      // 2001 on belong to the repetition in the second step.
      erwartet += zeile + "\nKnoten 1001\nKnoten 1002\nKnoten 1003\nKnoten 1004\nKnoten 1005\nKnoten 1006\n...\n\n";
    }
    erwartet.pop_back();
    const Spiel spiel =
        einmal_spielen(wahl, [] { Pruefnetz().wuerfel(112, 1); },
                       {"MI_FestigkeitsberechnungBerechnenStart", "Datei = " + deck, "BT_FestigkeitsberechnungStart", abwarten});
    EXPECT_NE(spiel.meldungen.find(erwartet), std::string::npos) << spiel.meldungen << erwartet;
    std::filesystem::remove(deck);
  }
}

// The right ends of the last words of these lines of the log.
std::vector<int> spaltenenden(Text anfang, int anzahl) {
  std::vector<int> enden;
  for (int i = 1; i <= kwTextbox_Zeilenanzahl("TB_FestigkeitsberechnungBerechnung"); ++i) {
    char zeile[kwtextpuffer] = "";
    kwTextbox_Zeile_lesen("TB_FestigkeitsberechnungBerechnung", i, zeile);
    if (!gekuerzt(zeile).starts_with(anfang)) continue;
    Text text = gekuerzt(zeile);
    // Trailing blanks go, but leading ones stay, because they shift the columns on the screen.
    // This relies on gekuerzt returning a view into zeile and not a copy.
    text = Text(zeile, static_cast<std::size_t>(text.end() - Text(zeile).begin()));
    // Each round cuts off the last word and the blanks before it. With two blanks, then 4 10 20,
    // the widths measured are those up to 20, up to 10 and up to 4.
    for (int k = 0; k < anzahl; ++k, text = text.substr(0, text.find_last_not_of(' ', text.rfind(' ')) + 1))
      enden.push_back(kwTextbreite(text));
    break;
  }
  return enden;
}

// The way that the program is made for, from a deck to its picture.
TEST_F(Festigkeitsberechnung, OeffnenRechnenAnsehen) {
  const std::string deck = testing::TempDir() + "kragarm.inp";
  // Filled while the play runs and compared by a later action, hence captured by reference.
  float maximum = 0;
  const Spiel spiel =
      einmal_spielen(DEUTSCH, [] {},
                     {std::string("Datei = ") + KORVEX_QUELLE + "/examples/kragarm.inp", "MI_GeometrieEinlesen",
                      "MI_FestigkeitsberechnungBerechnenStart", "Datei = " + deck, "BT_FestigkeitsberechnungStart", abwarten,
                      [] {
                        // The heading and the row of values are compared in pixels, column by
                        // column, since equal numbers of characters need not be equally wide.
                        const std::vector<int> kopf = spaltenenden("Elementnummer", 6), werte = spaltenenden("4 ", 6);
                        // Six ends from each line. If either line was not found, the test stops
                        // here before the loop reads past the end of a vector.
                        ASSERT_EQ(kopf.size() + werte.size(), 12u);
                        for (std::size_t i = 0; i < 6; ++i) EXPECT_NEAR(kopf[i], werte[i], 25) << "a stress under another name";
                      },
                      [] { befehl_ausfuehren("BT_MenuVerlassen"); },  // the model now holds results
                      [&] {
                        EXPECT_EQ(Ergebnis_lesen(), 3) << textbox_lesen("TB_FestigkeitsberechnungBerechnung");
                        maximum = Ergebnismaximum_lesen();
                        EXPECT_NEAR(maximum, 0.110, 0.001);
                      },
                      "MI_Ergebnisparameter", "CB_ErgebnisExtremwert", [&] { EXPECT_EQ(Ergebnismaximum_lesen(), maximum); },
                      "BT_MenuVerlassen"});
  EXPECT_EQ(spiel.meldungen, "");
}

// The legend tells when the colours are older than the model, also when that was changed during the run.
TEST_F(Festigkeitsberechnung, AlteFarbenAufNeuemModell) {
  std::vector<Handlung> handlungen = {std::string("Datei = ") + KORVEX_QUELLE + "/examples/kragarm.inp", "MI_GeometrieEinlesen"};
  const auto weiter = [&](const std::vector<Handlung>& h) { handlungen.insert(handlungen.end(), h.begin(), h.end()); };
  const auto schliessen = [] { befehl_ausfuehren("BT_MenuVerlassen"); };  // the model may hold results by now
  // Gives back an action, so the two counters are compared when the play reaches it and not while
  // the list is being built.
  const auto aktuell = [](bool soll) { return [=] { EXPECT_EQ(modellaenderungen == aenderungen_im_ergebnis, soll); }; };
  // The deck must be called kragarm to be really computed, so the runs differ by folder instead.
  // The length of the list serves as number, as it grows with each start.
  const auto starten = [&] {
    const std::string ordner = testing::TempDir() + "alt_" + std::to_string(handlungen.size());
    std::filesystem::create_directories(ordner);
    weiter({"MI_FestigkeitsberechnungBerechnenStart", "Datei = " + ordner + "/kragarm.inp", "BT_FestigkeitsberechnungStart"});
  };
  const std::vector<Handlung> aendern = {"MI_LagerungBearbeiten", "EY_Knotenauswahl = 1", "BT_MenuSpeichern", "BT_MenuVerlassen"};
  starten();
  weiter({abwarten, schliessen, "MI_Ergebnisparameter", "CB_ErgebnisExtremwert", "BT_MenuVerlassen", aktuell(true)});
  weiter(aendern);
  weiter({aktuell(false), "Bild alte_farben"});
  // Here the model is changed while the run is under way. Its results then describe the state
  // before the change and must count as old although they have just arrived.
  starten();
  weiter({schliessen});
  weiter(aendern);
  weiter({"MI_FestigkeitsberechnungBerechnenStart", abwarten, schliessen, aktuell(false)});
  // A run without a change in between brings colours and model together again.
  starten();
  weiter({abwarten, schliessen, aktuell(true)});
  const Spiel spiel = einmal_spielen(
      DEUTSCH, [] {}, handlungen);
  EXPECT_EQ(spiel.meldungen, "");
}

// Ten elements in the middle are gone. One is made by hand, nine are its copies, and their nodes become one with those around:
// the beam sinks as before. In finer layers at its clamped end it is clamped as well. With new numbers the results go.
TEST_F(Festigkeitsberechnung, EinLochFlicken) {
  std::vector<Handlung> handlungen;
  const auto weiter = [&](const std::vector<Handlung>& h) { handlungen.insert(handlungen.end(), h.begin(), h.end()); };
  // Appends a complete run and a check of the largest result. senkung is copied into the check,
  // because the parameter is gone when the play begins. Without results the value counts as 0 and
  // misses the expected one.
  const auto rechnen = [&](float senkung) {
    const std::string ordner = testing::TempDir() + "loch_" + std::to_string(handlungen.size());
    std::filesystem::create_directories(ordner);
    weiter({"MI_FestigkeitsberechnungBerechnenStart", "Datei = " + ordner + "/kragarm.inp", "BT_FestigkeitsberechnungStart",
            abwarten, [] { befehl_ausfuehren("BT_MenuVerlassen"); },
            [=] { EXPECT_NEAR(Ergebnis_lesen() ? Ergebnismaximum_lesen() : 0, senkung, 2e-4); }});
  };
  weiter({std::string("Datei = ") + KORVEX_QUELLE + "/examples/kragarm.inp", "MI_GeometrieEinlesen", "MI_ElementLoeschen",
          "EY_Elementauswahl = 1501 1601 1701 1801 1901 2001 2101 2201 2301 2401", "BT_MenuSpeichern", "BT_MenuVerlassen"});
  // With the hole the beam sinks further than the 0.1100 of the patched one.
  rechnen(0.1192f);
  // The new element gets number 3909 and is the last one. Nine repetitions at a distance of 2.5
  // fill the rest, so 310 + 1 + 9 gives 320 elements. Only merging the nodes joins the patch to
  // its surroundings.
  weiter({"MI_ElementErzeugenKnoten", "CX_ElementknotenTyp = Volumenelement", "CX_ElementknotenProperty = KRAGARM",
          "EY_ElementknotenKnoten = 1501 1601 1602 1502 1504 1604 1605 1505", "BT_MenuSpeichern",
          [] { EXPECT_EQ(elementnummer_lesen(element_anzahl()), 3909); }, "MI_ElementErzeugenVerschieben",
          "EY_ElementverschiebenVerschieben = 2.5 0 0", "EY_ElementverschiebenWiederholung = 9", "EY_Elementauswahl = 3909",
          "BT_MenuSpeichern", "MI_KnotenVerschmelzen", "BT_KnotenverschmelzenSuchradius", "EY_Knotenauswahl = A",
          "BT_MenuSpeichern", "BT_MenuVerlassen", [] { EXPECT_EQ(element_anzahl(), 320); }});
  rechnen(0.1100f);
  // Splitting elements 1 to 8 adds eight, from 320 to 328, and the sinking may change only
  // slightly, to 0.1103.
  weiter({"TI_Eset_WURZEL", "MI_Elementset2Bearbeiten", "RB_ElementsetEntfernen", "EY_Elementauswahl = 1:8", "BT_MenuSpeichern",
          "MI_ElementZerlegung", "EY_Elementauswahl = 1:8", "BT_MenuSpeichern", "BT_MenuVerlassen",
          [] { EXPECT_EQ(element_anzahl(), 328); }});
  rechnen(0.1103f);
  // New numbers no longer fit the stored results, so these have to be closed, with the one message
  // expected below.
  weiter({"MI_ElementPropertyNummer", "CX_ElementmodifizierenAuswahl = Elementnummer", "EY_ElementmodifizierenNummer = 9000",
          "EY_Elementauswahl = 101:108", "BT_MenuSpeichern", "BT_MenuVerlassen", [] { EXPECT_EQ(Ergebnis_lesen(), 0); }});
  const Spiel spiel = einmal_spielen(
      DEUTSCH, [] {}, handlungen);
  EXPECT_EQ(spiel.meldungen, "Nachricht: die Ergebnisse gehoeren zu den alten Nummern und werden geschlossen\n");
}

// The run would name a line of a deck that the user never wrote. Nobody is asked where to put it.
TEST_F(Festigkeitsberechnung, EinePropertyOhneMaterialWirdVorherGenannt) {
  const int lagen[] = {8, 0, 5, 1, 0, 0, 5, 0, 0};
  // Once as a plain shell with material 0 and once as a layered one with -1 and values of its own.
  // Both have to be refused with the same words.
  for (const bool geschichtet : {false, true}) {
    const auto modell = [&] {
      Pruefnetz netz;
      netz.element(112, zelle(0, 0, 0), 1);
      netz.element(104, zelle(2, 0, 0), 2);
      material_schreiben("STAHL");
      property_schreiben("KERN", PROPERTY_SOLID, 1);
      property_schreiben("PSHELL_1", PROPERTY_SCHALE, geschichtet ? -1 : 0);
      if (geschichtet) propertywerte_schreiben(lagen);
    };
    const Spiel spiel =
        einmal_spielen(DEUTSCH, modell, {"MI_FestigkeitsberechnungBerechnenStart", "BT_FestigkeitsberechnungStart"});
    // No action names a file, and the exact comparison shows that the refusal is all that happens
    // after the start.
    EXPECT_EQ(spiel.meldungen,
              "Nachricht: der Property PSHELL_1 fehlt das Material. Sie liegt auf Flaechen. "
              "Ein Volumen entsteht beim Einlesen mit 'Volumen'\n");
  }
}

// A new one has none: any other value would weigh something that nobody has said.
TEST_F(Festigkeitsberechnung, EineNeueMasseWiegtErstWennSieEinenWertHat) {
  const std::string deck = testing::TempDir() + "erfolg.inp";
  const auto modell = [] {
    Pruefnetz().element(112, zelle(0, 0, 0), 1);
    material_schreiben("STAHL");
    property_schreiben("KERN", PROPERTY_SOLID, 1);
  };
  const auto geschrieben = [&] { EXPECT_NE(dateiinhalt(deck).find("*MASS"), std::string::npos); };
  // The first start is refused because M1 has no mass yet, so it needs no file name. After 0,15
  // was entered, with a decimal comma, the second one goes through and the deck must contain
  // *MASS.
  const Spiel spiel = einmal_spielen(
      DEUTSCH, modell,
      {"MI_ElementErzeugenKnoten", "CX_ElementknotenTyp = Masse", "CX_ElementknotenProperty = neue Property",
       "EY_ElementknotenProperty = M1", "EY_ElementknotenKnoten = 1", "BT_MenuSpeichern",
       "MI_FestigkeitsberechnungBerechnenStart", "BT_FestigkeitsberechnungStart", "BT_MenuVerlassen", "TI_Prop_M1",
       "MI_Property2Bearbeiten", "EY_PropertyMasse = 0,15", "BT_MenuSpeichern", "MI_FestigkeitsberechnungBerechnenStart",
       "Datei = " + deck, "BT_FestigkeitsberechnungStart", abwarten, geschrieben});
  EXPECT_TRUE(
      spiel.meldungen.starts_with("Nachricht: der Property M1 fehlt die Masse\nNachricht: die Datei enthaelt keine Ergebn"))
      << spiel.meldungen;  // of the run that stands in for one
  std::filesystem::remove(deck);
}

// That of a skin whose elements were deleted: it needs none, and the run gets no section to refuse.
TEST_F(Festigkeitsberechnung, EinePropertyOhneElementeBrauchtKeinMaterial) {
  const std::string deck = testing::TempDir() + "erfolg.inp";
  const auto modell = [] {
    Pruefnetz().element(112, zelle(0, 0, 0), 1);
    material_schreiben("STAHL");
    property_schreiben("KERN", PROPERTY_SOLID, 1);
    property_schreiben("HAUT", PROPERTY_SCHALE, 0);
  };
  // KERN is looked for as well, since an empty or missing deck would also be without HAUT.
  einmal_spielen(DEUTSCH, modell,
                 {"MI_FestigkeitsberechnungBerechnenStart", "Datei = " + deck, "BT_FestigkeitsberechnungStart", abwarten, [&] {
                    EXPECT_NE(dateiinhalt(deck).find("KERN"), std::string::npos);
                    EXPECT_EQ(dateiinhalt(deck).find("HAUT"), std::string::npos);
                  }});
  std::filesystem::remove(deck);
}

// The surface from which a body was meshed, and a sheet of its own.
TEST_F(Festigkeitsberechnung, DieHautEinesVolumensBrauchtKeinMaterial) {
  for (const bool haut : {true, false}) {
    const auto modell = [&] {
      Pruefnetz netz;
      netz.element(112, zelle(0, 0, 0), 1);
      // In cell 0 the shell shares its place with the solid and is its skin; in cell 1 it stands
      // beside it as a sheet of its own. Only the first may be reported as lying on a volume.
      netz.element(104, zelle(haut ? 0 : 1, 0, 0), 2);
      material_schreiben("STAHL");
      property_schreiben("KERN", PROPERTY_SOLID, 1);
      property_schreiben("HAUT", PROPERTY_SCHALE, 0);
    };
    const Spiel spiel =
        einmal_spielen(DEUTSCH, modell, {"MI_FestigkeitsberechnungBerechnenStart", "BT_FestigkeitsberechnungStart"});
    EXPECT_EQ(spiel.meldungen.find("Sie liegt auf Volumen") != std::string::npos, haut) << spiel.meldungen;
  }
}

}  // namespace
}  // namespace korvex
