/*
 * Runs file selection and message boxes through a window that has no screen. Each test first
 * queues calls, keys, mouse events and waits, and then opens the window and enters its loop, which
 * works them off in that order. A dialog is itself queued as a call, so the input behind it finds
 * it open. The answers land in locals captured by reference or, for the callbacks of the main
 * window, in a static string, and are compared once the loop has returned.
 */
#include "platform/dialoge.h"

#include <gtest/gtest.h>

#include <filesystem>

#include "platform/ablage.h"
#include "platform/datei.h"
#include "platform/fenster_intern.h"
#include "platform/tasten.h"

namespace korvex {
namespace {

namespace fs = std::filesystem;

// A window without a screen over a folder with a few files.
struct Dialoge : testing::Test {
  fs::path ordner = fs::path(testing::TempDir()) / "korvex_dialoge";
  // Taken before the constructor changes the working directory, so that the destructor can go back
  // there before it deletes the folder.
  fs::path vorher = fs::current_path();

  Dialoge() {
    fs::remove_all(ordner);
    fs::create_directories(ordner / "b_unten" / "tiefer");
    // The directories have to exist by now, since one of the files lies in b_unten. The names
    // differ in the case of the ending, in a leading dot and in an ending outside the first
    // filter.
    for (const char* name : {"eins.inp", "zwei.INP", "drei.kvx", "vier.txt", ".versteckt.inp", "b_unten/fuenf.inp"})
      schreiben(name, "alt");
    fs::current_path(ordner);
    fenster_ohne_anzeige();
  }
  ~Dialoge() override {
    fs::current_path(vorher);
    fs::remove_all(ordner);
  }
  void schreiben(const char* name, const char* text) {
    Ausgabedatei datei;
    datei_oeffnen(datei, (ordner / name).string());
    datei_schreiben(datei, text);
    ASSERT_TRUE(datei_schliessen(datei));
  }
  // A failed ASSERT leaves only this function, not the test that called it.
  void ablaufen(const Fensterrufe& rufe = {}) {
    ASSERT_TRUE(fenster_oeffnen("Test", 400, 300, 0, "", rufe));
    fenster_schleife();
  }
  // Three presses without a release in between are what a held key repeats. The release comes
  // last.
  static void return_halten() {
    for (const int unten : {1, 1, 1, 0})
      ereignis_melden({.art = EREIGNIS_TASTE, .fenster = VORDERSTER_DIALOG, .code = TASTE_RETURN, .unten = unten});
  }
  // Gives back the chosen path relative to the test folder, or an empty string if nothing was
  // chosen. The parameter goes in as the suggested name and comes out as the result.
  std::string waehlen(int art, const std::vector<std::string>& eingaben, std::string pfad = "") {
    bool gewaehlt = false;
    // The call is only queued here and runs in ablaufen, while the captured locals are still
    // alive.
    eingabe_aufruf([&] {
      gewaehlt = dateiauswahl(art, "Titel", {{"*.inp *.kvx Files", "*.inp;*.kvx"}, {"All Files (*.*)", "*.*"}}, pfad);
    });
    for (const std::string& e : eingaben) {
      if (e == "<cr>")
        eingabe_dialog_taste(TASTE_RETURN);
      else if (e == "<cr...>")
        return_halten();
      else if (e == "<down>")
        eingabe_dialog_taste(TASTE_RUNTER);
      else if (e == "<esc>")
        eingabe_dialog_taste(TASTE_ESC);
      else if (e == "<paste>")
        eingabe_dialog_taste(TASTE_V);
      else if (e == "<ctrl a>")
        eingabe_dialog_taste(TASTE_A);
      else if (e == "<right>")
        eingabe_dialog_taste(TASTE_RECHTS);
      else if (e == "<end>")
        eingabe_dialog_taste(TASTE_ENDE);
      else if (e == "<back>")
        eingabe_dialog_taste(TASTE_RUECK);
      else
        eingabe_dialog_text(e);
    }
    ablaufen();
    // Holds after a cancelled dialog as well: a suggestion such as LAGER.kno must then have been
    // emptied.
    EXPECT_EQ(gewaehlt, !pfad.empty());
    return pfad.empty() ? "" : fs::path(pfad).lexically_relative(ordner).string();
  }
};

// The cases build on each other, because the dialog keeps its folder. The one that picks fuenf
// ends in b_unten, so the next reaches eins.inp through "../". Choosing a name for saving creates
// no file, which is why "neu" can come up several times without a question about replacing it.
TEST_F(Dialoge, DateienAuswaehlen) {
  struct {
    int art;
    // A text in angle brackets that waehlen knows is a key, anything else is typed. Backspace
    // takes a whole character: two of them turn "Trägör" into "Träg", though ö has two bytes in
    // UTF-8. A suggested name starts out selected: typing replaces it and one backspace clears it,
    // while the End key first drops the selection, so that backspace then takes just the last
    // letter.
    std::vector<std::string> eingaben;
    const char* pfad;
    const char* vorschlag = "";
  } faelle[] = {
      {DATEI_OEFFNEN, {"eins.inp", "<cr>"}, "eins.inp"},
      {DATEI_OEFFNEN, {"eins", "<cr>"}, "eins.inp"},
      {DATEI_OEFFNEN, {"<down>", "<down>", "<cr>"}, "drei.kvx"},  // after the folder, by name and whatever their case
      {DATEI_OEFFNEN, {"fehlt.inp", "<cr>", "<esc>"}, ""},
      {DATEI_OEFFNEN, {"vier.txt", "<cr>"}, "vier.txt"},
      {DATEI_OEFFNEN, {"<down>", "<cr>", "fuenf", "<cr>"}, "b_unten/fuenf.inp"},
      {DATEI_OEFFNEN, {"../einsx", "<back>", "<cr>"}, "eins.inp"},  // it opens where the last one ended
      {DATEI_SPEICHERN, {"neu", "<cr>"}, "neu.inp"},
      {DATEI_SPEICHERN, {"<paste>", "2", "<cr>"}, "kopiert2.inp"},
      {DATEI_SPEICHERN, {"Trägör", "<back>", "<back>", "er", "<cr>"}, "Träger.inp"},
      {DATEI_SPEICHERN, {"neu.kvx", "<cr>"}, "neu.kvx"},
      {DATEI_SPEICHERN, {"eins", "<cr>", "<esc>"}, ""},         // it exists
      {DATEI_SPEICHERN, {"eins", "<cr>", "<cr>"}, "eins.inp"},  // and is to be replaced
      {DATEI_SPEICHERN, {"eins", "<cr...>", "<esc>"}, ""},      // a key held too long replaces nothing
      {DATEI_SPEICHERN, {"eins", "<cr>", "2", "<cr>"}, "eins2.inp"},
      {DATEI_SPEICHERN, {"gibtsnicht/neu", "<cr>", "<esc>"}, ""},
      {DATEI_SPEICHERN, {"<cr>"}, "LAGER.kno", "LAGER.kno"},
      {DATEI_SPEICHERN, {"neu", "<cr>"}, "neu.inp", "LAGER.kno"},  // typed over it
      {DATEI_SPEICHERN, {"<back>", "<cr>", "<esc>"}, "", "LAGER.kno"},
      {DATEI_SPEICHERN, {"<end>", "<back>", "<cr>"}, "LAGER.kn", "LAGER.kno"},
      {DATEI_SPEICHERN, {"<down>", "<down>", "neu.inp", "<cr>"}, "neu.inp"},  // picked in the list, and typed over
      {DATEI_SPEICHERN, {"<down>", "<down>", "<right>", "b", "<cr>"}, "drei.kvxb"},
      {DATEI_SPEICHERN, {"falsch", "<ctrl a>", "neu", "<cr>"}, "neu.inp"},
      {DATEI_SPEICHERN, {"b_unten", "<cr>", "<cr>"}, "b_unten/LAGER.kno", "LAGER.kno"},
  };
  // Only the first line may reach the name field: pasting and then typing "2" gives kopiert2.inp.
  ablage_text_setzen("kopiert\nzweite Zeile");
  for (const auto& f : faelle) EXPECT_EQ(waehlen(f.art, f.eingaben, f.vorschlag), f.pfad) << f.eingaben[0];
  // A suggestion may bring its folder along. No file has this name, so a single Return is enough.
  EXPECT_EQ(waehlen(DATEI_SPEICHERN, {"<cr>"}, (ordner / "b_unten/vor.inp").string()), "b_unten/vor.inp");
}

TEST_F(Dialoge, MeldungenBeantworten) {
  int antwort = 0;
  // Queues a message without showing it. The kind is copied into the inner lambda, which runs
  // after this call has returned; antwort belongs to the test and can be a reference.
  const auto frage = [&](int art) {
    eingabe_aufruf([&antwort, art] { antwort = meldung(art, "Nachricht", "Text\nmit zwei Zeilen"); });
  };
  struct {
    // A zweite of 0 means that no second key follows. A hint has one answer, so Escape gives OK
    // too; in a question Tab moves on to the other button, and Return then cancels.
    int art, taste, zweite, soll;
  } faelle[] = {
      {MELDUNG_HINWEIS, TASTE_RETURN, 0, ANTWORT_OK},
      {MELDUNG_HINWEIS, TASTE_ESC, 0, ANTWORT_OK},
      {MELDUNG_FRAGE, TASTE_RETURN, 0, ANTWORT_OK},
      {MELDUNG_FRAGE, TASTE_ESC, 0, ANTWORT_ABBRUCH},
      {MELDUNG_FRAGE, TASTE_TAB, TASTE_RETURN, ANTWORT_ABBRUCH},
  };
  for (const auto& f : faelle) {
    frage(f.art);
    eingabe_dialog_taste(f.taste);
    if (f.zweite) eingabe_dialog_taste(f.zweite);
    ablaufen();
    EXPECT_EQ(antwort, f.soll) << f.art << ", " << f.taste;
  }
  // Nobody answers.
  for (const int art : {MELDUNG_HINWEIS, MELDUNG_FRAGE}) {
    // With no key queued the message goes to stderr and the call still returns, here with the
    // number of its own kind.
    frage(art);
    testing::internal::CaptureStderr();
    ablaufen();
    EXPECT_EQ(testing::internal::GetCapturedStderr(), "Nachricht: Text\nmit zwei Zeilen\n");
    EXPECT_EQ(antwort, art);
  }
  // The language changes the standard title, "Nachricht" to "Message", but not the text. It is set
  // back at the end so that it does not reach into later tests.
  dialogsprache(1);
  frage(MELDUNG_HINWEIS);
  testing::internal::CaptureStderr();
  ablaufen();
  EXPECT_EQ(testing::internal::GetCapturedStderr(), "Message: Text\nmit zwei Zeilen\n");
  dialogsprache(0);
}

// Input for the main window while a dialog is open: what was let go still arrives, what was pressed does not, and of the
// key that closed the dialog neither does.
TEST_F(Dialoge, HauptfensterHoertNurDasLoslassen) {
  // Static, since the callbacks capture nothing. It outlives the test and is therefore cleared for
  // a repeated run.
  static std::string gehoert;
  gehoert.clear();
  Fensterrufe rufe;
  rufe.maus = [](int, int, int code, int unten) {
    gehoert += "m" + std::to_string(code) + (unten ? "+ " : "- ");
    // Blocks inside the mouse callback until it is answered, so all input queued after the first
    // press meets an open dialog.
    if (unten) meldung(MELDUNG_HINWEIS, "", "Text");
  };
  rufe.taste = [](int taste, int unten) { gehoert += "t" + std::to_string(taste) + (unten ? "+ " : "- "); };
  eingabe_maus(1, 1, MAUS_LINKS, 1);
  eingabe_maus(2, 2, MAUS_RECHTS, 1);
  eingabe_maus(3, 3, MAUS_BEWEGT, 0);
  eingabe_maus(3, 3, MAUS_LINKS, 0);
  eingabe_taste(TASTE_LINKS, 1);
  // A request to close that arrives during the dialog must not end the loop, or the last Return
  // would not be heard.
  eingabe_schliessen();
  // Only the press goes to the dialog. The repeat and the release of this same key then reach the
  // main window and have to be swallowed; the press after them is a new one and counts.
  ereignis_melden({.art = EREIGNIS_TASTE, .fenster = VORDERSTER_DIALOG, .code = TASTE_RETURN, .unten = 1});
  eingabe_taste(TASTE_RETURN, 1);  // still held down
  eingabe_taste(TASTE_RETURN, 0);
  eingabe_taste(TASTE_RETURN, 1);
  eingabe_taste(TASTE_RETURN, 0);
  ablaufen(rufe);
  EXPECT_EQ(gehoert, "m1+ m1- t13+ t13- ");
}

// Behind an open dialog the clocks tick, the window follows its size, and a clock may have a message of its own. That one
// is answered first, and its clock does not tick meanwhile: the same message would come again and again.
TEST_F(Dialoge, HinterEinemDialogGehtAllesWeiter) {
  static std::string gehoert;
  gehoert.clear();
  Fensterrufe rufe;
  rufe.taste = [](int, int unten) {
    if (!unten) return;
    zeitgeber_starten(1, 100);
    zeitgeber_starten(2, 250);
    gehoert += "frage ";
    // The word is added only when meldung returns, so it stands behind everything heard while the
    // outer dialog was open.
    gehoert += meldung(MELDUNG_FRAGE, "", "aussen") == ANTWORT_ABBRUCH ? "abbruch" : "ok";
  };
  rufe.uhr = [](int id) {
    gehoert += std::to_string(id) + " ";
    if (id == 2) gehoert += meldung(MELDUNG_FRAGE, "", "innen") == ANTWORT_OK ? "ok " : "abbruch ";
    // Stopped only after the inner answer, so nothing but the open message keeps clock 2 quiet
    // until then.
    if (id == 2) zeitgeber_stoppen(2);
  };
  rufe.groesse = [](int breite, int) { gehoert += "g" + std::to_string(breite) + " "; };
  eingabe_taste(TASTE_LEER, 1);
  eingabe_groesse(500, 400);
  // Clock 1 ticks at 100 and 200, clock 2 at 250, which opens the inner question.
  eingabe_warten(260);
  // From 260 to 560 clock 1 ticks at 300, 400 and 500. Clock 2 would be due at 500 again, but its
  // message is still open.
  eingabe_warten(300);
  // Goes to the inner dialog, the foremost one. The wait after it, up to 660, brings one more tick
  // of clock 1, and Escape then answers the outer one.
  eingabe_dialog_taste(TASTE_RETURN);
  eingabe_warten(100);
  eingabe_dialog_taste(TASTE_ESC);
  ablaufen(rufe);
  EXPECT_EQ(gehoert, "g400 frage g500 1 1 2 1 1 1 ok 1 abbruch");
}

}  // namespace
}  // namespace korvex
