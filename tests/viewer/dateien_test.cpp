/*
 * Plays clicks and entries through the viewer to check how models are opened, exported, saved and
 * backed up, and when the user is asked or told something. Many tests give the player a function
 * that builds the model and a list of steps: strings drive the window, lambdas look at the state
 * in between, and the messages in Spiel are compared afterwards. An answer "Ja" has to stand
 * before the step that asks; a question without one counts as refused. Files lie in the fixture's
 * folder, so later rounds of a loop meet what earlier ones wrote.
 */
#include "viewer/dateien.h"

#include <unistd.h>

#include <filesystem>

#include "dateiinhalt.h"
#include "model/anforderung.h"
#include "model/material.h"
#include "model/modelldatei.h"
#include "model/property.h"
#include "model/pruefnetz.h"
#include "model/randbedingung.h"
#include "model/sets.h"
#include "orte.h"
#include "platform/datei.h"
#include "platform/uhr.h"
#include "toolkit/button.h"
#include "viewer/sicherung.h"
#include "viewer/spieler.h"

namespace korvex {
namespace {

struct Dateien : Spieler {
  // The process number keeps test processes that run at the same time out of each other's folder,
  // which the destructor removes with everything in it.
  const std::string ordner = testing::TempDir() + "dateien_" + std::to_string(getpid()) + "/";
  Dateien() { std::filesystem::create_directories(ordner); }
  ~Dateien() override { std::filesystem::remove_all(ordner); }
  std::string schreiben(const char* name, const std::string& inhalt) const {
    // The stream is a temporary and closes at the end of the statement, so the file is complete
    // before its path is returned.
    std::ofstream(ordner + name) << inhalt;
    return ordner + name;
  }
};

// A cube of steel with a set, a support on it and a load.
void modell() {
  Pruefnetz n;
  // The first entry counts those that follow, here three. Floats go through float2integer because
  // the record is an array of int. The load further down is built the same way, with five.
  const int stahl[] = {3, float2integer(210000), float2integer(0.3f), float2integer(keine_temperatur)};
  material_schreiben("STAHL");
  materialwerte_schreiben(MATERIAL_ELASTIZITAET, stahl);
  property_schreiben("KERN", PROPERTY_SOLID, 1);
  // Counts through a grid of 2 x 2 x 2 cells: i = 5 gives the cell (1, 0, 1). Neighbours share
  // their nodes, so the eight elements have 3 x 3 x 3 = 27 nodes, the numbers that the tests below
  // expect.
  for (int i = 0; i < 8; ++i) n.element(112, zelle(i % 2, i / 2 % 2, i / 4), 1);
  knotenset_schreiben("FEST");
  for (const int k : {1, 2, 3}) knotensetknoten_schreiben(k);
  const int last[] = {5, R_PUNKTLAST, 27, 3, 0, float2integer(-5)};
  randbedingungen_schreiben(last);
  // A name outside the test folder, by which UnlesbareDateien recognises that a failed opening has
  // not renamed the model.
  record_setzen(korvex_geometriedatei(), "/tmp/alt.inp");
}

// A file that gives no model leaves everything as it is.
TEST_F(Dateien, UnlesbareDateien) {
  modell();
  // A whole file is written first, because the second case is made from it by cutting off the last
  // 100 bytes.
  korvexdaten_schreiben(ordner + "ganz.kvx");
  const std::string ganz = dateiinhalt(ordner + "ganz.kvx");
  struct {
    std::string pfad, meldung;
  } faelle[] = {{schreiben("fremd.xyz", "irgendwas"), "Format"},
                {schreiben("halb.kvx", ganz.substr(0, ganz.size() - 100)), "gelesen"},
                {schreiben("leer.inp", "*HEADING\nnichts\n"), "gelesen"}};
  for (const auto& f : faelle) {
    const Spiel spiel = spielen(modell, {"Datei = " + f.pfad, "MI_GeometrieEinlesen", [] {
                                           EXPECT_EQ(element_anzahl(), 8);
                                           EXPECT_STREQ(korvex_geometriedatei(), "/tmp/alt.inp");
                                           // The tree entry of the node set must still be there,
                                           // so the window has kept the old model as well as the
                                           // data.
                                           EXPECT_NE(kwElementnummer_bestimmen(KW_ALLE, "TI_Kset_FEST"), 0);
                                         }});
    EXPECT_NE(spiel.meldungen.find(f.meldung), std::string::npos) << f.pfad << ": " << spiel.meldungen;
    // Exactly one line for each file: a second one would mean that the same failure is reported
    // twice.
    EXPECT_EQ(std::ranges::count(spiel.meldungen, '\n'), 1) << spiel.meldungen;
  }
}

// Who reads no more than the name would search in the wrong file.
TEST_F(Dateien, WarumEineDateiKeinModellGibt) {
  // The INCLUDE stands in the fourth line of the deck and names a file that does not exist in the
  // folder. The message has to lead there.
  const std::string pfad = schreiben("teil.bdf", "SOL 101\nCEND\nBEGIN BULK\nINCLUDE 'netz.bdf'\nENDDATA\n");
  const Spiel spiel =
      einmal_spielen(DEUTSCH, modell, {"Datei = " + pfad, "MI_GeometrieEinlesen", [] { EXPECT_EQ(element_anzahl(), 8); }});
  const std::size_t grund = spiel.meldungen.find("netz.bdf (ohne diese Datei): in Zeile 4");
  // The general sentence comes before the reason. npos is the largest value: if the general
  // sentence is missing, this check fails, but if the reason is missing it would pass, so the next
  // line looks for that.
  EXPECT_LT(spiel.meldungen.find("die Datei kann nicht gelesen werden: " + pfad), grund) << spiel.meldungen;
  EXPECT_NE(grund, std::string::npos) << spiel.meldungen;
}

// A deck from the window can be run. What it is asked to put out stands in the file alone.
TEST_F(Dateien, EinExportiertesDeckVerlangtErgebnisse) {
  const std::string pfad = ordner + "deck.inp";
  for (const char* menue : {"MI_GeometrieSchreiben", "MI_GeometrieShowSchreiben"}) {
    // Without this the second menu entry could pass with the deck of the first, or run into the
    // question about overwriting.
    std::filesystem::remove(pfad);
    // The request for results is added while writing. The model in memory must not get a
    // computation from it.
    einmal_spielen(DEUTSCH, modell, {"Datei = " + pfad, menue, [] { EXPECT_EQ(berechnungen_anzahl(), 0); }});
    EXPECT_NE(dateiinhalt(pfad).find("*NODE FILE\n U, NS"), std::string::npos) << menue;
  }
}

// Of the block with node 27 only the others are shown.
TEST_F(Dateien, VerborgeneKraefteFehlenImDeck) {
  const auto verborgen = [] {
    modell();
    // Hides the eighth element, the cell (1, 1, 1) made for i = 7. Node 27, which carries the
    // load, belongs to no other element, so it is hidden too and the one load is reported as left
    // out.
    elementshow_setzen(8, -1);
  };
  const Spiel spiel = einmal_spielen(DEUTSCH, verborgen, {"Datei = " + ordner + "show.inp", "MI_GeometrieShowSchreiben"});
  EXPECT_EQ(spiel.meldungen, "Nachricht: 1 Kraefte und Momente an ausgeblendeten Knoten fehlen in der Datei\n");
}

// What was exported comes back with the same mesh, support and load. An ending in capitals is none.
TEST_F(Dateien, ExportierenUndOeffnen) {
  // Each ending goes through the same circle: write, close, see that nothing is left, open again.
  // The "Ja" is for the question that closing asks even when nothing is unsaved.
  for (const char* endung : {".inp", ".dat", ".cdb", ".kvx"}) {
    const std::string pfad = ordner + "teil" + endung;
    std::filesystem::remove(pfad);
    modell();
    einmal_spielen(DEUTSCH, modell,
                   {"Datei = " + pfad, "MI_GeometrieSchreiben", "Ja", "MI_Schliessen",
                    [] { EXPECT_EQ(element_anzahl() + knoten_anzahl(), 0); }, "Datei = " + pfad, "MI_GeometrieEinlesen",
                    [&] {
                      EXPECT_EQ(element_anzahl(), 8) << endung;
                      EXPECT_EQ(knoten_anzahl(), 27) << endung;
                      EXPECT_EQ(randbedingungen_anzahl(), 1) << endung;
                      // Opening gives the model the name of the file it came from, which replaces
                      // the one set in modell().
                      EXPECT_EQ(korvex_geometriedatei(), pfad);
                    }});
  }
  const std::string gross = ordner + "teil.INP";
  const Spiel spiel = spielen(modell, {"Datei = " + gross, "MI_GeometrieSchreiben"});
  // The refusal has to name the path, and no file may appear under it.
  EXPECT_NE(spiel.meldungen.find(gross), std::string::npos);
  EXPECT_FALSE(std::filesystem::exists(gross));
}

// Checks first how the name for saving is derived, then the saving itself. Just the last ending is
// replaced: "part.final.dat" becomes "part.final.kvx", and "model." with its bare point becomes
// "model.kvx". A name without an ending, or with nothing before the point, gives no name.
TEST_F(Dateien, Speichern) {
  struct {
    const char *name, *gespeichert;
  } faelle[] = {
      {"bracket.inp", "bracket.kvx"}, {"part.final.dat", "part.final.kvx"}, {"model.", "model.kvx"}, {".x", ""}, {"x", ""}};
  for (const auto& f : faelle) {
    // An empty entry in the table stands for an empty result, so the folder must not be put before
    // it.
    const std::string erwartet = *f.gespeichert ? ordner + f.gespeichert : "";
    EXPECT_EQ(korvexdateiname(ordner + f.name), erwartet);
  }
  const Spiel spiel = spielen(
      modell, {[&] {
                 // Removed at the start of the play, so that the file found afterwards was written
                 // by the save in this play.
                 std::filesystem::remove(ordner + "bracket.kvx");
                 record_setzen(korvex_geometriedatei(), ordner + "bracket.inp");
               },
               "BT_Speichern", [&] { record_setzen(korvex_geometriedatei(), "/gibt/es/nicht/bracket.inp"); }, "BT_Speichern"});
  EXPECT_TRUE(std::filesystem::exists(ordner + "bracket.kvx"));
  // The second save goes to a folder that does not exist. It has to fail with a message that names
  // the place.
  EXPECT_NE(spiel.meldungen.find("/gibt/es/nicht"), std::string::npos);
}

// Deletes an element: work that is in no file.
void aendern(std::vector<Handlung>& handlungen) {
  // Opens the dialog, chooses element 1, carries the deletion out and closes the dialog. Of the
  // eight elements seven are left, by which the cases below tell a changed model from a new one.
  for (const char* h : {"MI_ElementLoeschen", "EY_Elementauswahl = 1", "BT_MenuSpeichern", "BT_MenuVerlassen"})
    handlungen.emplace_back(h);
}

// Whoever closes, opens or quits is told once when something would be lost, and only then.
TEST_F(Dateien, UngesicherteArbeit) {
  // Pieces of the messages: the first is the warning about unsaved work, the other two are the
  // questions before deleting the data and before quitting.
  constexpr const char *verloren = "die letzten Aenderungen", *loeschen = "alle Daten", *beenden = "KORVEX beenden?";
  const std::string deck = std::string(KORVEX_QUELLE) + "/examples/kragarm.inp", cad = schreiben("teil.step", "");
  const auto elemente = [](int anzahl) { return Handlung([anzahl] { EXPECT_EQ(element_anzahl(), anzahl); }); };
  // Reading CAD geometry opens a dialog instead of replacing the model at once. The key is the one
  // that the import tests expect after a .step file.
  const Handlung dialog_offen([] { EXPECT_EQ(key_lesen(), 38010); });
  // Where no "Ja" is given, the question is refused and the old number of elements must remain: 8
  // untouched, 7 after the deletion. A deck replaces an unchanged model without a question, CAD
  // geometry asks even then. After an export to .inp the work counts as saved, after one to .stl
  // it doesn't. An OK in the dialog for element parameters that alters nothing is no change.
  const struct {
    bool geaendert;
    std::vector<Handlung> handlungen;
    // nullptr where neither a question nor a warning may come.
    const char* frage;
    bool gewarnt;
  } faelle[] = {
      {false, {"MI_Ende"}, beenden, false},
      {true, {"MI_Ende"}, beenden, true},
      {false, {"MI_Schliessen", elemente(8)}, loeschen, false},
      {true, {"MI_Schliessen", elemente(7)}, loeschen, true},
      {false, {"Datei = " + deck, "MI_GeometrieEinlesen", elemente(320)}, nullptr, false},
      {true, {"Datei = " + deck, "MI_GeometrieEinlesen", elemente(7)}, loeschen, true},
      {true, {"Datei = " + cad, "MI_GeometrieEinlesen", elemente(7)}, loeschen, true},
      {false, {"Datei = " + cad, "MI_GeometrieEinlesen", elemente(8)}, loeschen, false},
      {true, {"Datei = " + cad, "Ja", "MI_GeometrieEinlesen", elemente(0), "BT_MenuVerlassen", "MI_Ende"}, beenden, false},
      {true, {"Datei = " + cad, "MI_GeometrieEinfuegen", elemente(7), dialog_offen}, nullptr, false},
      {true, {"Datei = " + deck, "Ja", "MI_GeometrieEinlesen", elemente(320), "MI_Ende"}, beenden, false},
      {true, {"Datei = " + ordner + "neu.inp", "MI_GeometrieSchreiben", "MI_Ende"}, beenden, false},
      {true, {"Datei = " + ordner + "neu.stl", "MI_GeometrieSchreiben", "MI_Ende"}, beenden, true},
      {false, {"MI_Elementparameter", "BT_MenuSpeichern", "BT_MenuVerlassen", "MI_Ende"}, beenden, false},
  };
  for (const auto& f : faelle) {
    std::vector<Handlung> handlungen;
    // The deletion is played after modell() has built the model. Done before the play it would be
    // lost with the rebuilding.
    if (f.geaendert) aendern(handlungen);
    handlungen.insert(handlungen.end(), f.handlungen.begin(), f.handlungen.end());
    const std::string meldungen = einmal_spielen(DEUTSCH, modell, handlungen).meldungen;
    SCOPED_TRACE(f.handlungen.front().text + ": " + meldungen);
    // Without an expected question the warning is searched for instead, and the right side is
    // false: then the warning must be absent.
    EXPECT_EQ(meldungen.find(f.frage ? f.frage : verloren) != std::string::npos, f.frage != nullptr);
    EXPECT_EQ(meldungen.find(verloren) != std::string::npos, f.gewarnt);
  }
}

// An older file of the same name stays until the user gives it away, and so does what a colleague has made of this one.
TEST_F(Dateien, FremdeArbeitBleibt) {
  const std::string alt = "die Arbeit eines anderen", datei = ordner + "teil.kvx";
  // The comparison runs when the step is played, not when the list is built, so the same helper
  // can look at the file several times.
  const auto inhalt = [&](bool fremd) { return Handlung([=] { EXPECT_EQ(dateiinhalt(datei) == alt, fremd); }); };
  // The model is named after a deck, so saving goes to teil.kvx beside it, where the text of
  // somebody else already lies.
  const auto benennen = [&] {
    modell();
    record_setzen(korvex_geometriedatei(), ordner + "teil.inp");
    schreiben("teil.kvx", alt);
  };
  // Six saves: the first and the fourth find foreign text and are refused, the second and the
  // fifth are answered with "Ja" and write. The third and the sixth meet the program's own file
  // and ask nothing.
  const std::string meldungen = einmal_spielen(DEUTSCH, benennen,
                                               {"BT_Speichern", inhalt(true), "Ja", "BT_Speichern", inhalt(false), "BT_Speichern",
                                                [&] { schreiben("teil.kvx", alt); }, "BT_Speichern", inhalt(true), "Ja",
                                                "BT_Speichern", inhalt(false), "BT_Speichern"})
                                    .meldungen;
  const std::string fremd = "Nachricht: diese Datei gehoert zu einem anderen Modell, soll sie ueberschrieben werden?\n",
                    geaendert =
                        "Nachricht: diese Datei wurde inzwischen von jemand anderem geaendert, soll sie ueberschrieben werden?\n";
  // A question takes two lines, its text and the path. The two refused ones are in the log, with
  // different reasons: never ours, and changed since our last save.
  EXPECT_EQ(meldungen, fremd + datei + "\n" + geaendert + datei + "\n");  // an answered question leaves no text
}

// An export as another model file looks like "save as". The first file would be gone with the next click; where nobody can be
// asked, the work must get out.
TEST_F(Dateien, EinExportBenenntDasModellNichtUm) {
  const std::string datei = ordner + "netz.kvx", variante = ordner + "variante.kvx";
  std::string vorher;
  const Handlung merken = [&] { vorher = dateiinhalt(datei); };
  const auto bleibt = [&](bool gleich) {
    // vorher is captured by reference because merken fills it during the play. A copy would hold
    // the empty text from the time when the list was built.
    return Handlung([=, this, &vorher] { EXPECT_EQ(dateiinhalt(datei) == vorher, gleich); });
  };
  // Both exports and the first save must find no file from before, or their questions would mix
  // with the one that is tested.
  const auto benennen = [&] {
    modell();
    record_setzen(korvex_geometriedatei(), datei);
    std::filesystem::remove(datei);
    std::filesystem::remove(variante);
    std::filesystem::remove(ordner + "erste.kvx");
  };
  // The export to erste.kvx comes before the first save and must not lead to a question. The two
  // saves then go to netz.kvx, the name that the model has kept.
  std::vector<Handlung> handlungen = {"Datei = " + ordner + "erste.kvx", "MI_GeometrieSchreiben", "BT_Speichern", "BT_Speichern"};
  handlungen.insert(handlungen.end(), {merken, "Datei = " + variante, "MI_GeometrieSchreiben"});  // until here nothing is lost
  aendern(handlungen);
  // The save after the export and the deletion asks and, refused, leaves netz.kvx alone. The last
  // backup then writes there without an answer, and that is what bleibt(false) sees. At the end
  // saving works again, and the log holds the question just once.
  handlungen.insert(handlungen.end(),
                    {"BT_Speichern", bleibt(true), "MI_Sicherung", "RB_SicherungAktivieren", "EY_SicherungZeit = 1000",
                     "BT_MenuVerlassen", viewer_letzte_sicherung, bleibt(false), "MI_Sicherung", "RB_SicherungDeaktivieren",
                     "BT_MenuVerlassen", "Ja", "BT_Speichern", "BT_Speichern"});
  const std::string meldungen = einmal_spielen(DEUTSCH, benennen, handlungen).meldungen;
  const std::string frage =
      "Nachricht: der Export hat den Namen des Modells nicht geaendert. Soll diese Datei ueberschrieben werden?\n" + datei + "\n";
  EXPECT_EQ(meldungen, frage);
}

// The same holds for the backup. It writes when the time has come and there is something to save, and a last time when the
// program is ended: then nobody can be asked.
TEST_F(Dateien, DieSicherungFragtAuch) {
  // The starting point is the one of the test before: the name of the model leads to teil.kvx,
  // which holds foreign text.
  const std::string alt = "die Arbeit von gestern", datei = ordner + "teil.kvx";
  const auto inhalt = [&](bool fremd) { return Handlung([=] { EXPECT_EQ(dateiinhalt(datei) == alt, fremd); }); };
  const auto markiert = [](Text knopf) { return Handlung([=] { EXPECT_TRUE(kwRadiobutton_Markierung_lesen(knopf)) << knopf; }); };
  const auto fremdes = [&] { schreiben("teil.kvx", alt); };
  // Switching on is refused at first, so the button for "off" must be marked when the dialog is
  // opened again. With "Ja" it is switched on. After 2.1 seconds the interval of 1 second is over,
  // but an OK without a change still writes nothing.
  std::vector<Handlung> handlungen = {
      "MI_Sicherung", "RB_SicherungAktivieren", "EY_SicherungZeit = 1", "BT_MenuVerlassen", inhalt(true), "MI_Sicherung",
      markiert("RB_SicherungDeaktivieren"), "RB_SicherungAktivieren", "EY_SicherungZeit = 1", "Ja", "BT_MenuVerlassen",
      // two seconds later
      [] { warten(2.1); }, "MI_Elementparameter", "BT_MenuSpeichern", "BT_MenuVerlassen", inhalt(true)};
  aendern(handlungen);
  // The OK that deletes the element does not save yet, the next one does. The last backup then
  // leaves the foreign text alone, since nothing has changed after that save.
  handlungen.insert(handlungen.end(), {inhalt(true), "MI_Elementparameter", "BT_MenuSpeichern", "BT_MenuVerlassen", inhalt(false),
                                       fremdes, viewer_letzte_sicherung, inhalt(true), "Ja", "BT_Speichern"});
  aendern(handlungen);
  handlungen.insert(handlungen.end(), {[&] {
                                         // The content alone need not show that a file was
                                         // written, so its state before and after is compared. It
                                         // must differ, because an element was deleted since the
                                         // last save.
                                         const Dateistand vorher = datei_stand(datei);
                                         viewer_letzte_sicherung();
                                         EXPECT_FALSE(datei_stand(datei) == vorher);
                                       },
                                       fremdes, aenderung_merken, viewer_letzte_sicherung, inhalt(true), "MI_Sicherung",
                                       "RB_SicherungDeaktivieren", "BT_MenuVerlassen"});
  const auto benennen = [&] {
    modell();
    record_setzen(korvex_geometriedatei(), ordner + "teil.inp");
    fremdes();
  };
  const std::string meldungen = einmal_spielen(DEUTSCH, benennen, handlungen).meldungen;
  EXPECT_TRUE(meldungen.ends_with("Nachricht: Die Sicherung bleibt ausgeschaltet\n")) << meldungen;
  // Two lines of the refused question, its text and the path, and one that the backup stays off.
  // The backups themselves add nothing.
  EXPECT_EQ(std::ranges::count(meldungen, '\n'), 3) << meldungen;
}

// What its own format could not give back gets out in another one.
TEST_F(Dateien, EinBeschaedigtesModellErsetztKeinGutes) {
  const std::string datei = ordner + "teil.kvx", deck = ordner + "teil.inp";
  for (const auto& [wahl, grund] :
       {std::pair(DEUTSCH, "Element 4711 ist unvollstaendig\n"), {ENGLISCH, "element 4711 is incomplete\n"}}) {
    // Runs as one step inside the play, so that the messages of the failed export land in its log.
    const auto schaden = [&] {
      ASSERT_TRUE(modell_exportieren(datei));
      const std::string gut = dateiinhalt(datei);
      elementsatz(3)[2] = 4711;  // its number
      // The first entry lowered by one makes the element incomplete. It is raised again at the
      // end, because the model is used on after this step.
      --elementknoten_lesen(3)[0];
      EXPECT_FALSE(modell_exportieren(datei));
      // The failed export must leave the good file from before byte for byte, not cut short or
      // empty.
      EXPECT_TRUE(dateiinhalt(datei) == gut);
      EXPECT_TRUE(modell_exportieren(deck));
      ++elementknoten_lesen(3)[0];
    };
    const std::string meldungen = einmal_spielen(wahl, modell, {schaden}).meldungen;
    EXPECT_TRUE(meldungen.ends_with(grund)) << meldungen;
    EXPECT_EQ(std::ranges::count(meldungen, '\n'), 1) << meldungen;
  }
}

// Who saves the file with a dialog open hears of what the file doesn't have, and only then.
TEST_F(Dateien, WasImOffenenDialogSteht) {
  const std::vector<Handlung> knoten = {"MI_KnotenErzeugenKoordinaten", "EY_KnotenXYZKoordinaten = 1 2 3"},
                              material = {"TI_Mat_STAHL", "MI_Material2Bearbeiten"};
  // Takes the steps by value, so that knoten and material stay as they are and can begin several
  // cases.
  const auto dann = [](std::vector<Handlung> h, std::initializer_list<Handlung> weitere) {
    h.insert(h.end(), weitere);
    return h;
  };
  const struct {
    std::vector<Handlung> handlungen;
    // True where an entry in the open dialog has not been taken over yet. An opened dialog alone,
    // or one that was saved or left, must not be reported.
    bool offen;
  } faelle[] = {{{}, false},
                {{"MI_KnotenErzeugenKoordinaten"}, false},
                {knoten, true},
                {dann(knoten, {"BT_MenuSpeichern"}), false},
                {dann(knoten, {"BT_MenuVerlassen"}), false},
                {material, false},
                {dann(material, {"EY_MaterialDichte = 2"}), true},
                {dann(material, {"EY_MaterialDichte = 2", "BT_MenuSpeichern"}), false},
                {{"MI_KnotenLoeschen", "EY_Knotenauswahl = 1"}, false},  // it stays in the file, and is only marked
                {{"MI_Elementparameter", "EY_ElementKantenwinkel = 5"}, false}};
  for (const auto& f : faelle) {
    // The name is set after the steps of the case. "Ja" is ready because teil.kvx can exist from
    // an earlier case. Even with an open entry the model counts as saved afterwards: the message
    // is a hint and does not stop the saving.
    const Spiel spiel = spielen(modell, dann(f.handlungen, {[&] { record_setzen(korvex_geometriedatei(), ordner + "teil.inp"); },
                                                            "Ja", "BT_Speichern", [] { EXPECT_FALSE(ungesichert()); }}));
    EXPECT_EQ(spiel.meldungen.find("erst dort speichern") != std::string::npos, f.offen)
        << f.handlungen.size() << spiel.meldungen;
  }
}

// The point of a version is none of an extension: the file that is meant is asked about.
TEST_F(Dateien, EinNameMitPunktUeberschreibtNichts) {
  // The name typed below is "bild.v2", and the picture goes to "bild.v2.png". Without an answer
  // the old picture stays, and one "Ja" is not enough either. Only with two of them it is
  // replaced.
  const std::string alt = "das alte Bild", bild = schreiben("bild.v2.png", alt);
  const auto inhalt = [&](bool da) { return Handlung([=] { EXPECT_EQ(dateiinhalt(bild) == alt, da); }); };
  einmal_spielen(DEUTSCH, modell,
                 {"Datei = " + ordner + "bild.v2", "MI_PNG", inhalt(true), "Datei = " + ordner + "bild.v2", "Ja", "MI_PNG",
                  inhalt(true), "Datei = " + ordner + "bild.v2", "Ja", "Ja", "MI_PNG", inhalt(false)});
  EXPECT_FALSE(std::filesystem::exists(ordner + "bild.v2"));
}

// If ".v1" and ".v2" were taken for endings, both names would become halter.kvx and the second
// version would replace the first. The first name is given when saving, the second in the dialog
// of the backup.
TEST_F(Dateien, JedeVersionIstEineEigeneDatei) {
  const std::string version = ordner + "halter.v";
  const auto ohne_namen = [] {
    modell();
    record_setzen(korvex_geometriedatei(), "");
  };
  einmal_spielen(DEUTSCH, ohne_namen,
                 {"Datei = " + version + "1", "BT_Speichern", "MI_Sicherung", "RB_SicherungAktivieren",
                  "Datei = " + version + "2", "BT_SicherungDateiname", "BT_MenuVerlassen", "BT_Speichern", "MI_Sicherung",
                  "RB_SicherungDeaktivieren", "BT_MenuVerlassen"});
  for (const char* nummer : {"1", "2"}) EXPECT_TRUE(std::filesystem::exists(version + nummer + ".kvx")) << nummer;
}

// A computation writes a deck of its own, never over the one that somebody has written by hand.
TEST_F(Dateien, DasDeckZumRechnen) {
  modell();
  const std::string deck = ordner + "teil.inp", modelldatei = ordner + "modell.kvx";
  ASSERT_TRUE(modell_exportieren(deck) && modell_exportieren(modelldatei));
  // The checks build on each other. With a part remembered the deck is proposed beside it under
  // its name, halter.step giving halter.inp. A deck that was opened or added is not proposed, a
  // model file gives modell.inp, and a deck remembered as that of a computation is proposed
  // itself.
  einmal_spielen(DEUTSCH, modell, {[&] {
                   modell_schliessen();
                   EXPECT_EQ(deck_vorschlagen(), "");
                   bauteil_merken(ordner + "halter.step");
                   EXPECT_EQ(deck_vorschlagen(), ordner + "halter.inp");
                   ASSERT_TRUE(modell_oeffnen(deck));
                   EXPECT_EQ(deck_vorschlagen(), "");
                   modell_schliessen();
                   ASSERT_TRUE(modell_hinzufuegen(deck));
                   EXPECT_EQ(deck_vorschlagen(), "");
                   ASSERT_TRUE(modell_oeffnen(modelldatei));
                   EXPECT_EQ(deck_vorschlagen(), ordner + "modell.inp");
                   berechnungsdatei_merken(deck);
                   EXPECT_EQ(deck_vorschlagen(), deck);
                   EXPECT_TRUE(ueberschreiben_erlaubt(deck, true));
                   // The stream closes at once, so the added line is on the disk when the next
                   // check compares the file with what was remembered.
                   std::ofstream(deck, std::ios::app) << "** von Hand\n";
                   EXPECT_FALSE(ueberschreiben_erlaubt(deck, true));  // nobody answers the question
                   EXPECT_TRUE(ueberschreiben_erlaubt(schreiben("fremd.inp", "** von Hand\n"), true));
                 }});
}

// What is added belongs to the model, not the other way round.
TEST_F(Dateien, HinzugefuegtesKommtInDieDateiDesModells) {
  modell();
  // zusatz.kvx is the file that saving would hit if the added deck had given the model its name.
  const std::string zusatz = ordner + "zusatz.inp", eigene = schreiben("zusatz.kvx", "ein anderes Modell");
  ASSERT_TRUE(modell_exportieren(zusatz));
  const auto benennen = [&] {
    modell();
    record_setzen(korvex_geometriedatei(), ordner + "teil.inp");
  };
  // Adding counts as unsaved work. The save goes to teil.kvx, and reading that back gives 8 + 8 =
  // 16 elements.
  einmal_spielen(
      DEUTSCH, benennen,
      {"Datei = " + zusatz, "MI_GeometrieEinfuegen", [] { EXPECT_TRUE(ungesichert()); }, "BT_Speichern", "Ja", "MI_Schliessen",
       "Datei = " + ordner + "teil.kvx", "MI_GeometrieEinlesen", [] { EXPECT_EQ(element_anzahl(), 16); }});
  EXPECT_EQ(dateiinhalt(eigene), "ein anderes Modell");
}

// The load that the reader does not know must not vanish without a word.
TEST_F(Dateien, MeldungenDesDecks) {
  // The unknown keyword stands behind a complete triangle. The element must still be read, and the
  // message must name the keyword.
  const std::string deck = schreiben("last.inp",
                                     "*HEADING\n*NODE\n1, 0., 0., 0.\n2, 1., 0., 0.\n3, 0., 1., 0.\n*ELEMENT, TYPE=S3, ELSET=E\n"
                                     "1, 1, 2, 3\n*GIBTESNICHT\n1, 2\n");
  const Spiel spiel =
      spielen([] { Pruefnetz(); }, {"Datei = " + deck, "MI_GeometrieEinlesen", [] { EXPECT_EQ(element_anzahl(), 1); }});
  EXPECT_NE(spiel.meldungen.find("GIBTESNICHT"), std::string::npos) << spiel.meldungen;
}

// Every 60 seconds, and an OK at these times: saved at 61 and at 122.
TEST_F(Dateien, Sicherung) {
  std::vector<int> gesichert;
  int letzte = 0;
  // The interval has to be exceeded, not just reached: 60 - 0 and 121 - 61 are exactly 60 and not
  // yet due, 61 and 122 are. Each save becomes the new starting point.
  for (const int jetzt : {30, 60, 61, 121, 122})
    if (sicherung_faellig(jetzt, letzte, 60)) gesichert.push_back(letzte = jetzt);
  EXPECT_EQ(gesichert, (std::vector{61, 122}));
  // An interval of 0 is never due, however long ago the last save was.
  EXPECT_FALSE(sicherung_faellig(1000, 0, 0));

  const auto benennen = [&] {
    modell();
    record_setzen(korvex_geometriedatei(), ordner + "teil.inp");
  };
  // A time of 0 is not kept: the dialog shows 600 when it is opened again, and the message names
  // the same value. Switching on also gives the model its own file, teil.kvx in place of the deck.
  const Spiel spiel = spielen(
      benennen, {"MI_Sicherung", "RB_SicherungAktivieren", "Bild sicherung", "EY_SicherungZeit = 0", "BT_MenuVerlassen",
                 [&] { EXPECT_EQ(korvex_geometriedatei(), ordner + "teil.kvx"); }, "MI_Sicherung",
                 [] { EXPECT_EQ(text_lesen("EY_SicherungZeit"), "600"); }, "RB_SicherungDeaktivieren", "BT_MenuVerlassen"});
  EXPECT_NE(spiel.meldungen.find("600s"), std::string::npos);
}

}  // namespace
}  // namespace korvex
