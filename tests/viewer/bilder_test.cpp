// The program in a real window, as the user sees it: build/bilder/ holds a picture of every state worth looking at.
//
// Each screen has a process of its own, since the connection to it lasts as long as the program.
#include <filesystem>
#include <future>
#include <memory>
#include <set>

#include "dateiinhalt.h"
#include "graphics/ansichtsbild.h"
#include "orte.h"
#include "platform/prozess.h"
#include "viewer/bilder_x11.h"
#include "viewer/dateien.h"
#include "viewer/ergebniswahl.h"
#include "viewer/spieler.h"
#include "viewer/start.h"

namespace korvex {
namespace {

// One picture and the way to it. Each entry gets a fresh window, so no entry can build on what an
// earlier one did. The name becomes the stem of the picture file and must not occur twice, or the
// later picture would overwrite the earlier one.
struct Bilderfolge {
  const char* name;
  // When set, the results beside the deck are opened after the model, before the first action
  // runs.
  bool ergebnisse;
  bool doppelt;                      // also on a screen that shows everything at double size
  std::vector<Handlung> handlungen;  // a picture is taken behind the last
};

// An action is either a text that ausfuehren carries out, naming a widget and in some cases a
// value behind " = ", or a callable for what no text expresses, such as opening dialog 2600. The
// order matters: a menu item has to open its dialog before that dialog's fields can be filled. An
// empty list gives a picture of the window as it looks once the files are open.
const Bilderfolge folgen[] = {
    {"start", false, true, {}},
    {"menue", false, false, {[] { kwMenuItem_aufrufen("MI_Datei"); }}},
    {"neuer_knotenset", false, false, {"TI_Knotenset", "MI_Knotenset1Neu", "EY_Knotenauswahl = 1001:1015"}},
    {"knotenset",
     false,
     false,
     {"TI_Kset_LASTENDE", "MI_Knotenset2Bearbeiten", "CB_KnotensetAnzeige", "EY_Knotenauswahl = 3901:3905"}},
    {"neuer_elementset", false, false, {"TI_Elementset", "MI_Elementset1Neu", "EY_Elementauswahl = 100:140"}},
    {"knoteninfo",
     false,
     true,
     {"MI_KnotenInfoNummer", "CX_Knoteninfo = Oberflaechenkoordinaten", "EY_Knotenauswahl = 4001:4003"}},
    {"knotenanzahl", false, false, {"MI_KnotenInfoAnzahl", "EY_Knotenauswahl = 1001:1015"}},
    {"knotenabstand", false, false, {"MI_KnotenInfoAbstand", "CB_KnotenabstandAnzeige", "EY_KnotenabstandNummer = 1001 4015"}},
    {"elementinfo", false, false, {"MI_ElementInfoNummer", "CX_Elementinfo = Elementknoten", "EY_Elementauswahl = 1:4"}},
    {"rbe_info", false, false, {"MI_ElementInfoMPC"}},
    {"elementanzahl", false, false, {"MI_ElementInfoAnzahl", "EY_Elementauswahl = A"}},
    {"elementqualitaet",
     false,
     false,
     {"MI_ElementInfoQualitaet", "CX_ElementqualitaetKriterium = Kantenverhaeltnis>Grenzwert",
      "EY_ElementqualitaetGrenzwert = 0.5", "EY_Elementauswahl = 1:40"}},
    {"noshow", false, false, {"MI_ElementNoShow", "EY_Elementauswahl = 1:160"}},
    {"elementparameter", false, false, {"MI_Elementparameter"}},
    {"ebene_umrandung", false, false, {"MI_ElementErzeugenEbene"}},
    {"inkompatible_netze", false, false, {"MI_ElementErzeugenInkompatibel"}},
    {"elemente_loeschen", false, false, {"MI_ElementLoeschen", "EY_Elementauswahl = 100:140"}},
    {"degenerierte_elemente", false, false, {"MI_ElementDegeneriert"}},
    {"element_modifizieren",
     false,
     false,
     {"MI_ElementPropertyNummer", "CX_ElementmodifizierenProperty = neue Property", "EY_ElementmodifizierenProperty = MITTE",
      "EY_Elementauswahl = 100:140"}},
    {"elementnummern", false, false, {"MI_ElementPropertyNummer", "CX_ElementmodifizierenAuswahl = Elementnummer"}},
    {"elemente_halbieren", false, false, {"MI_ElementHalbieren", "EY_Elementauswahl = 100:140"}},
    {"elemente_zerlegen", false, false, {"MI_ElementZerlegung", "EY_Elementauswahl = 100:140"}},
    {"elementtyp", false, false, {"MI_ElementTyp", "EY_Elementauswahl = 100:140"}},
    {"elementtyp_rbe", false, false, {"MI_ElementTyp", "CX_ElementtypAuswahl = RBE2/RBE3"}},
    {"elementtyp_dreiecke",
     false,
     false,
     {"MI_ElementTyp", "CX_ElementtypAuswahl = Dreiecke zu Viereck", "RB_ElementtypManuell"}},
    {"knotenkoordinaten",
     false,
     false,
     {"MI_KnotenErzeugenKoordinaten", "EY_KnotenXYZKoordinaten = 30 0 30", "EY_KnotenXYZKoordinaten = 60 0 30"}},
    {"zwischenknoten",
     false,
     false,
     {"MI_KnotenErzeugenZwischenknoten", "EY_ZwischenknotenAnzahl = 3", "EY_ZwischenknotenKnoten = 1001 4001"}},
    {"flaechenorientierung", false, false, {"MI_ElementFlaechenorientierung"}},
    {"ausrichtung", false, false, {"MI_ElementVolumenausrichtung", "EY_ElementausrichtungKnoten = 1 2 4"}},
    {"knoten_verschieben",
     false,
     false,
     {"MI_KnotenErzeugenVerschieben", "CX_KnotenverschiebenAuswahl = Knoten drehen", "EY_KnotenverschiebenAchse = 0 0 1",
      "EY_KnotenverschiebenWinkel = 10", "EY_Knotenauswahl = S"}},
    {"knoten_modifizieren",
     false,
     false,
     {"MI_KnotenModifizieren", "EY_KnotenmodifizierenYWert = =$y+quad($x/20)", "EY_Knotenauswahl = A"}},
    {"knotenkinematik", false, false, {"MI_KnotenModifizieren", "CX_KnotenmodifizierenAuswahl = Knotenkinematik"}},
    {"elemente_aus_knoten",
     false,
     false,
     {"MI_ElementErzeugenKnoten", "CX_ElementknotenTyp = RBE3", "EY_Knotenauswahl = 1 4001:4015"}},
    {"elemente_verschieben",
     false,
     false,
     {"MI_ElementErzeugenVerschieben", "EY_ElementverschiebenVerschieben = 0 15 0", "EY_ElementverschiebenWiederholung = 2",
      "EY_Elementauswahl = 9:32"}},
    {"extrudieren",
     false,
     true,
     {"MI_ElementErzeugenOberflaechen", "CX_ElementoberflaechenProperty = neue Property", "EY_ElementoberflaechenProperty = HAUT",
      "EY_Elementauswahl = A", "BT_MenuSpeichern", "BT_MenuVerlassen", "MI_ElementErzeugenParallel",
      "EY_ElementparallelHoehe = 3", "EY_ElementparallelSchichten = 2", "EY_Elementauswahl = A"}},
    {"elementraender", false, false, {"MI_ElementErzeugenOberflaechen", "CX_ElementoberflaechenAuswahl = Flaechenumrandung"}},
    {"anbindungspyramiden", false, false, {"MI_ElementErzeugenPyramiden"}},
    {"knoten_loeschen", false, false, {"MI_KnotenLoeschen", "EY_Knotenauswahl = 1001:1015"}},
    {"knoten_verschmelzen", false, true, {"MI_KnotenVerschmelzen"}},
    {"sicherung", false, false, {"MI_Sicherung"}},
    {"material", false, false, {"MI_Material1Neu", "RB_MaterialIsotropIsotropePlastizitaet"}},
    {"lagerung", false, false, {"MI_LagerungBearbeiten", "EY_Knotenauswahl = 1001:1015"}},
    {"zylindrische_lagerung", false, false, {"MI_LagerungBearbeiten", "CX_LagerungTyp = zylindrische Lagerung"}},
    {"kraefte", false, false, {"MI_KraftBearbeiten", "EY_LagerungZVerschiebung = -100", "EY_Knotenauswahl = 1001:1015"}},
    {"flaechenlasten",
     false,
     false,
     {"BT_Flaechenkanten", "MI_FlaechenlastBearbeiten", "EY_FlaechenlastDruck = 5", "CX_Elementauswahl1 = Kantenwinkel",
      "Klick Element 160"}},
    {"schwerkraft", false, false, {"MI_SchwerkraftBearbeiten"}},
    {"lager_loeschen", false, false, {"MI_LagerungLoeschen", "EY_Knotenauswahl = 1"}},
    {"lagerinfo", false, false, {"MI_LagerungInfo", "CB_LagerinfoNummer", "EY_Knotenauswahl = 1:9"}},
    {"schwerkraft_loeschen", false, false, {"MI_SchwerkraftLoeschen"}},
    {"kontakt", false, false, {"MI_Kontakt1Neu"}},
    {"inertia_relief", false, false, {"MI_InertiaBearbeiten", "CB_InertiaReliefxTranslation"}},
    {"gleichungen", false, false, {"MI_MultipointBearbeiten", "TB_MultipointGleichungen = 1001  1  1.0;1002  1  -1.0"}},
    {"temperaturen", false, false, {"MI_TemperaturBearbeiten"}},
    {"stroemungsgroessen", false, false, {[] { dialog_oeffnen(2600); }}},
    {"property", false, false, {"TI_Prop_KRAGARM", "MI_Property2Bearbeiten", "RB_PropertySolidOrientiert"}},
    {"propertyfarben", false, false, {"MI_Property1RGB"}},
    {"funktion", false, false, {"MI_Funktion1Neu", "TB_FunktionTabelle = =[0:0.1:6]SIN($t)", "BT_FunktionDarstellen"}},
    {"berechnungsparameter", false, false, {"MI_BerechnungsparameterFEMDefinieren", "RB_BerechnungsartModaldynamik"}},
    {"berechnung", false, false, {"MI_FestigkeitsberechnungBerechnenStart"}},
    {"tetraeder", false, false, {"MI_ElementErzeugenTetraeder"}},
    {"stl_datei", false, false, {"MI_GeometrieErzeugenSTL"}},
    {"cad_datei", false, false, {"MI_GeometrieErzeugenVDA"}},
    {"schnittebene", false, false, {"BT_Schnittebene"}},
    {"ergebnisse", true, false, {}},
    {"spannungen", true, false, {"CB_Ergebnisart = Spannungen"}},
    {"alte_ergebnisse",
     true,
     false,
     {"MI_KraftBearbeiten", "EY_LagerungZVerschiebung = -100", "EY_Knotenauswahl = 4001:4015", "BT_MenuSpeichern",
      "BT_MenuVerlassen"}},
    {"spannungen_im_schnitt", true, false, {"CB_Ergebnisart = Spannungen", "BT_Schnittebene", "CX_Schnittebene = y"}},
    {"ergebniswerte", true, false, {"MI_Ergebniswerte", "EY_Knotenauswahl = 4001:4012"}},
    {"ergebnisparameter", true, false, {"MI_Ergebnisparameter"}},
    {"animation", true, false, {"MI_Ergebnisanimation"}},
    {"innere_kraefte", true, false, {"MI_InnereKraefte"}},
    {"verlauf", true, true, {"MI_Knotenergebnisverlauf", "EY_KnotenergebnisverlaufNummer = 4001"}},
    {"ergebnisse_verbinden", true, false, {"MI_ErgebnisVerbinden"}},
};

// The cantilever, let go at once: its end swings, and there is a history.
std::string schwinger() {
  const std::string pfad = testing::TempDir() + "kragarm.inp";
  // The deck must contain the line *STATIC, otherwise find returns npos and replace throws
  // std::out_of_range.
  std::string deck = dateiinhalt(std::string(KORVEX_QUELLE) + "/examples/kragarm.inp");
  constexpr Text statisch = "*STATIC\n";
  // The line break belongs to the text replaced, so the two numbers land on a data line of their
  // own right below the keyword: a time increment of 0.0005 in a step of 0.005, a tenth of it.
  deck.replace(deck.find(statisch), statisch.size(), "*DYNAMIC\n0.0005, 0.005\n");
  // The stream is a temporary and closes at the end of this statement, so the deck is completely
  // written before anyone gets its path.
  std::ofstream(pfad) << deck;
  return pfad;
}

// Plays a list of actions into the running window. The test fills handlungen and calls zeigen,
// whose event loop calls weiter at each tick of the clock until the list is used up. Everything is
// static because the callback gets nothing but an int and so has no object to work on.
struct Fensterbilder : Spieler {
  inline static std::vector<Handlung> handlungen;  // still to come

  // Ticks only while no input waits: the next action follows when the window has answered all that the last one has caused.
  static void weiter(int) {
    // A tick that comes too early leaves the list as it is, and a later one takes the same action.
    if (!fenster_in_ruhe()) return;
    // The end comes one quiet tick after the last action, so whatever that action set off is still
    // dealt with before the window closes.
    if (handlungen.empty()) return kwView_beenden();
    const auto naechste = [] {
      const Handlung h = handlungen.front();
      handlungen.erase(handlungen.begin());
      return h;
    };
    // The action is copied and taken off the list before it runs, so a tick during it cannot start
    // it a second time. The list must not be empty here: the check above covers the first call,
    // and for the calls in the loop below each "Datei = " or "mit Meldung" needs another action
    // behind it.
    Handlung h = naechste();
    bool mit_meldung = false;
    // These preparations share one tick with the action they belong to. From "Datei = x.cdb", "mit
    // Meldung", "MI_GeometrieSchreiben" the file answer is given first, then the flag is set, and
    // the loop leaves with the menu item in h.
    for (; h.text.starts_with("Datei = ") || h.text == "mit Meldung"; h = naechste())
      if (h.text == "mit Meldung")
        mit_meldung = true;  // which tells what gets lost
      else
        ausfuehren(h.text);  // the answer to what the next one asks
    SCOPED_TRACE(h.text);
    // Shared with the queued call below, which normally runs after this function has returned,
    // when a local bool would no longer exist.
    const auto fertig = std::make_shared<bool>(false);
    // If the action opens a message, its loop runs this call while *fertig is still false: Return
    // closes the message, so the run cannot hang on it, and without "mit Meldung" the test fails.
    // That mark permits a message but does not demand one.
    eingabe_aufruf([fertig, mit_meldung] {  // comes before the end of the action only in the loop of a message
      if (*fertig) return;
      if (!mit_meldung) ADD_FAILURE() << "an unexpected message";
      eingabe_dialog_taste(TASTE_RETURN);
    });
    // A callable takes precedence; the text counts only where there is none.
    h.aufruf ? h.aufruf() : ausfuehren(h.text);
    *fertig = true;
  }

  // Plays one complete session: state set up anew, window built, files opened, actions run.
  // Several sessions follow one another in the same process, so nothing of the last model or view
  // may remain. The caller must have filled handlungen before.
  static void zeigen(int wahl, const std::function<void()>& dateien_oeffnen) {
    parameter_initialisieren();
    daten_initialisieren();
    ausschnitt_definieren();
    prepost_definieren();
    parameter_schreiben(P_PREPOST, 1);
    kwView_zuruecksetzen();
    sprache_setzen(wahl);
    Sprache_schreiben(wahl);
    hauptfenster_erzeugen(1000, 800);
    dateien_oeffnen();
    kwRueckrufe.kwUserTimer = weiter;  // no other clock changes a picture
    // Started last, so the first action meets a window whose files are already open.
    kwTimer_starten(startuhr, 10);
    // Blocks until weiter finds the list empty and ends the view.
    EXPECT_EQ(kwView_starten(0), 0);
  }
};

// Started by a test below, with the screen and the ending of the names in the environment.
TEST_F(Fensterbilder, DISABLED_Aufnehmen) {
  // Both variables must be set, as a std::string cannot be built from a null pointer.
  const std::string ordner = std::getenv("KORVEX_BILDER"), endung = std::getenv("KORVEX_ENDUNG");
  ASSERT_TRUE(bildschirm_bereitstellen(std::getenv("KORVEX_BILDSCHIRM")));
  langsames_bild = INFINITY;
  const std::string deck = schwinger(), eingabe = "INPUT=" + deck;
  // Strings of its own, because the start takes writable char pointers as main does. The first one
  // stands for the program name.
  std::string argumente[] = {"KORVEX", eingabe};
  char* zeiger[] = {argumente[0].data(), argumente[1].data()};
  programm_starten(2, zeiger);
  // The program is started once for the whole table; only the session in zeigen is repeated for
  // each entry.
  for (const Bilderfolge& f : folgen) {
    if (endung == "_doppelt" && !f.doppelt) continue;
    SCOPED_TRACE(f.name);
    handlungen = f.handlungen;
    // As an action of its own the picture waits for another quiet tick, so it shows the finished
    // effect of the last entry in the list. Capturing by reference is fine, since zeigen returns
    // only after the list has been played.
    handlungen.push_back([&] {
      const Bild bild = fenster_aufnehmen();
      // Flat widget colours give only a few different values, whereas a gradient brings in many. A
      // window whose 3D view stayed blank is thus noticed although a picture was taken.
      EXPECT_GT(std::set(bild.rgb.begin(), bild.rgb.end()).size(), 100) << "the 3D view lacks its gradient";
      std::ofstream(ordner + "/" + f.name + endung + ".png", std::ios::binary) << png_inhalt(bild);
    });
    const auto dateien = [&] {
      EXPECT_TRUE(modell_oeffnen(deck));
      // Three characters are exchanged, so kragarm.inp leads to kragarm.bof. For entries without
      // results the left side is already true and nothing is opened.
      EXPECT_TRUE(!f.ergebnisse || ergebnisse_oeffnen(deck.substr(0, deck.size() - 3) + "bof"));
    };
    // Only "_en" switches the language; the pictures at double size are in German.
    zeigen(endung == "_en" ? ENGLISCH : DEUTSCH, dateien);
  }
}

// Through the whole program, judged by the files that it leaves.
TEST_F(Fensterbilder, DISABLED_Wege) {
  ASSERT_TRUE(bildschirm_bereitstellen("1280x1024x24"));
  langsames_bild = INFINITY;
  const std::string deck = schwinger(), stamm = deck.substr(0, deck.size() - 4);
  // Makes an action that opens a written file again and counts what it holds. The arguments are
  // copied into it, because it runs long after this call. The opened file replaces the model, so
  // it belongs at the end of a way.
  const auto haelt = [](const std::string& pfad, int elemente, int knoten) {
    return [=] {
      EXPECT_TRUE(modell_oeffnen(pfad)) << pfad;
      EXPECT_EQ(element_anzahl(), elemente) << pfad;
      EXPECT_EQ(knoten_anzahl(), knoten) << pfad;
    };
  };
  const std::string oeffnen = "Datei = " + deck, ganz = stamm + "_ganz.png", schnitt = stamm + "_schnitt.png",
                    fremd = stamm + "_fremd.cdb";
  // Each way starts without a model and opens the deck through the menu, with the file name given
  // beforehand. The deck has 320 elements and 615 nodes: deleting one element must leave 319 and
  // all nodes, while the export must keep both numbers.
  const struct {
    const char* name;
    std::vector<Handlung> handlungen;
  } wege[] = {
      {"an element picked in the view is deleted, the rest is saved",
       {oeffnen, "MI_GeometrieEinlesen", "MI_ElementLoeschen", "Klick Element 160", "BT_MenuSpeichern", "BT_MenuVerlassen",
        "BT_Speichern", haelt(stamm + ".kvx", 319, 615)}},
      {"exported for another program and opened again",
       {oeffnen, "MI_GeometrieEinlesen", "Datei = " + fremd, "mit Meldung", "MI_GeometrieSchreiben", haelt(fremd, 320, 615)}},
      {"pictures of the whole and of the cut model",
       {oeffnen, "MI_GeometrieEinlesen", "Datei = " + ganz, "MI_PNG", "BT_Schnittebene", "Datei = " + schnitt, "MI_PNG",
        [&] {
          // The signature of a PNG file begins with the byte 0x89, so the letters start at
          // position 1.
          for (const std::string& pfad : {ganz, schnitt}) EXPECT_EQ(dateiinhalt(pfad).substr(1, 3), "PNG") << pfad;
          // Equal files would mean that the cut had no effect on the view.
          EXPECT_NE(dateiinhalt(ganz), dateiinhalt(schnitt));
        }}},
  };
  for (const auto& w : wege) {
    SCOPED_TRACE(w.name);
    handlungen = w.handlungen;
    zeigen(DEUTSCH, [] {});
    // The checks are themselves actions at the end of the list. If the window closed early they
    // would never run, and the way would seem to have passed.
    EXPECT_TRUE(handlungen.empty());
  }
}

// One of the tests above, in a process of its own and whole, also when the others are dealt out to several.
int eigener_lauf(const std::string& test, const std::vector<std::string>& umgebung = {}) {
  // With the shard variables inherited, the child could assign its only test to another shard, run
  // nothing and still report success. env removes them, sets the NAME=VALUE pairs that follow and
  // then becomes the test program.
  std::vector<std::string> argumente = {"/usr/bin/env", "-u", "GTEST_TOTAL_SHARDS", "-u", "GTEST_SHARD_INDEX"};
  argumente.insert(argumente.end(), umgebung.begin(), umgebung.end());
  // The link is resolved here, in the parent, because within env /proc/self/exe would point to env
  // itself.
  argumente.insert(argumente.end(), {std::filesystem::read_symlink("/proc/self/exe"), "--gtest_also_run_disabled_tests",
                                     "--gtest_filter=Fensterbilder.DISABLED_" + test});
  return prozess_ausfuehren(argumente);
}

// Failures inside the child reach this test only as a result other than 0; the details are in the
// child's own output.
TEST(Bilder, WegeDurchDasProgramm) { EXPECT_EQ(eigener_lauf("Wege"), 0); }

TEST(Bilder, JedesBildEntsteht) {
  const char* gewuenscht = std::getenv("KORVEX_BILDER");
  const std::string ordner = gewuenscht ? gewuenscht : std::string(KORVEX_QUELLE) + "/build/bilder";
  // An ofstream creates no directories, so the folder must exist before the children write. One
  // that is already there does no harm.
  std::filesystem::create_directories(ordner);
  const auto aufnehmen = [&](const std::string& endung, const std::string& bildschirm) {
    // A thread each, since eigener_lauf waits for its child. The inner lambda copies all it uses,
    // because the arguments of aufnehmen are gone while the thread still runs.
    return std::async(std::launch::async, [=] {
      return eigener_lauf("Aufnehmen", {"KORVEX_BILDER=" + ordner, "KORVEX_ENDUNG=" + endung, "KORVEX_BILDSCHIRM=" + bildschirm});
    });
  };
  // The futures need names: one from std::async waits in its destructor, so unnamed ones would run
  // the three children one after another. The last screen has twice the width and height of the
  // others, 2560 for 1280 and 2048 for 1024.
  auto deutsch = aufnehmen("", "1280x1024x24"), englisch = aufnehmen("_en", "1280x1024x24"),
       doppelt = aufnehmen("_doppelt", "2560x2048x24");
  // get waits for the child. EXPECT rather than ASSERT lets the other two runs be judged even if
  // this one failed.
  EXPECT_EQ(deutsch.get(), 0);
  EXPECT_EQ(englisch.get(), 0);
  EXPECT_EQ(doppelt.get(), 0);
}

}  // namespace
}  // namespace korvex
