/*
 * Plays the viewer as a partner program uses it: the user picks node sets and leaves the window,
 * and the partner takes the result from a status and the model file. The fixture switches the
 * partner mode on, writes a small model and runs lists of user actions on it; the checks read the
 * set words in memory or back from the file. The partner setting and the geometry file record
 * outlive a test, so both are put back.
 */
#include "viewer/partner.h"

#include <gtest/gtest.h>
#include <unistd.h>

#include <filesystem>
#include <fstream>

#include "dateiinhalt.h"
#include "model/material.h"
#include "model/modelldatei.h"
#include "model/property.h"
#include "model/pruefnetz.h"
#include "model/sets.h"
#include "orte.h"
#include "viewer/dateien.h"
#include "viewer/ergebniswahl.h"
#include "viewer/spieler.h"
#include "viewer/start.h"

namespace korvex {
namespace {

// A value is found by element and attribute together, across repeated elements: Hoehe stands only
// in the first Viewer, Breite only in the second. The 1 in Viewer2 and the 7 outside an element
// must not win over 900. Quotes are optional, and a missing element reads like an empty attribute.
TEST(Partner, Steuerungsdatei) {
  partner_setzen(7,
                 "<Viewer Hoehe=\"600\"/>\n  <Sprache Art=x Sprache=englisch />\r\n<Viewer2 Breite=\"1\"/>\n"
                 "<Viewer Breite=\"900\" Farbe=\"\"/>\nBreite=\"7\"");
  EXPECT_EQ(steuerwert("Viewer", "Breite"), "900");
  EXPECT_EQ(steuerwert("Viewer", "Hoehe"), "600");
  EXPECT_EQ(steuerwert("Viewer", "Farbe"), "");
  EXPECT_EQ(steuerwert("Sprache", "Sprache"), "englisch");
  EXPECT_EQ(steuerwert("Projekt", "Name"), "");
  partner_setzen(0);
}

struct Partnerfenster : Spieler {
  // The process number keeps test processes that run side by side out of each other's files.
  // modell is built from ordner and has to stay declared after it.
  const std::filesystem::path ordner = testing::TempDir() + "partner_" + std::to_string(getpid());
  const std::string modell = ordner / "teil.kvx";

  Partnerfenster() {
    std::filesystem::create_directories(ordner);
    partner_setzen(7);
  }
  ~Partnerfenster() override {
    partner_setzen(0);
    record_setzen(korvex_geometriedatei(), "");
    std::filesystem::remove_all(ordner);
  }

  // setmitglied_schreiben names no set, so it has to follow the set it fills. LINKS becomes node
  // set 1 and RECHTS node set 2, as woerter expects. A failing ASSERT leaves only this function.
  void bauen() const {
    Pruefnetz().gitter(104, 2, 1);
    for (const char* name : {"LINKS", "RECHTS"}) {
      set_schreiben(speicher[KNOTENSETS], name);
      setmitglied_schreiben(speicher[KNOTENSETS], 1);
    }
    material_schreiben("STAHL");
    property_schreiben("BLECH", PROPERTY_SCHALE, 0);
    set_schreiben(speicher[ELEMENTSETS], "BLECH");
    setmitglied_schreiben(speicher[ELEMENTSETS], 1);
    ASSERT_EQ(korvexdaten_schreiben(modell), 1);
  }
  void spielen_mit(const std::vector<Handlung>& handlungen) {
    // The model is opened from its file first, so the given actions work on what was stored.
    std::vector<Handlung> alle = {[this] { EXPECT_TRUE(modell_oeffnen(modell)); }};
    alle.insert(alle.end(), handlungen.begin(), handlungen.end());
    einmal_spielen(
        DEUTSCH, [this] { bauen(); }, alle);
  }
  static std::array<int, 2> woerter() { return {knotensetdarstellung_lesen(1), knotensetdarstellung_lesen(2)}; }
};

// What the user ticks is what the partner finds in the model, and what is ticked the next time.
TEST_F(Partnerfenster, GewaehlteSetsGehenMit) {
  spielen_mit({[] {
                 for (const char* fehlt : {"MI_Datei", "BT_Speichern", "BT_Hilfe", "MI_ElementErzeugen", "TI_Lagerung"})
                   EXPECT_EQ(kwElementnummer_bestimmen(KW_ALLE, fehlt), 0) << fehlt;
                 EXPECT_EQ(woerter(), (std::array{0, 0}));
               },
               "TI_Kset_RECHTS = 1", "BT_VerlassenOk"});
  // 1 means the choice was handed over; leaving by Cancel gives 2.
  EXPECT_EQ(partnerstatus(), 1);
  ASSERT_EQ(korvexdaten_einlesen(modell), 1);
  EXPECT_EQ(woerter(), (std::array{0, static_cast<int>(SET_GEWAEHLT)}));

  // Inverting the marks and then cancelling must not change a byte of the file.
  const std::string vorher = dateiinhalt(modell);
  einmal_spielen(DEUTSCH, [] {},
                 {[&] { EXPECT_TRUE(modell_oeffnen(modell)); },
                  [] {
                    EXPECT_FALSE(baumeintrag_angekreuzt(BAUM_KNOTENSET, "LINKS"));
                    EXPECT_TRUE(baumeintrag_angekreuzt(BAUM_KNOTENSET, "RECHTS"));
                  },
                  "TI_Knotenset", "MI_Knotenset1MarkierungUmkehren",
                  [] {
                    EXPECT_TRUE(baumeintrag_angekreuzt(BAUM_KNOTENSET, "LINKS"));
                    EXPECT_FALSE(baumeintrag_angekreuzt(BAUM_KNOTENSET, "RECHTS"));
                  },
                  "BT_VerlassenCancel"});
  EXPECT_EQ(partnerstatus(), 2);
  EXPECT_EQ(dateiinhalt(modell), vorher);
}

// The old sets must not pass for the new ones.
TEST_F(Partnerfenster, BleibtOffenWennNichtsGespeichertIst) {
  bool offen = false;
  // spielen_mit opens the model first, so the record is turned afterwards to a directory that was
  // never created. Saving then fails on OK, and the action behind it runs only because the window
  // stayed open.
  spielen_mit({[&] { record_setzen(korvex_geometriedatei(), (ordner / "fehlt" / "teil.kvx").string()); }, "BT_VerlassenOk",
               [&] { offen = true; }});
  EXPECT_TRUE(offen);
  EXPECT_EQ(partnerstatus(), 2);
}

// A click shows one set and hides the others; a tick shows none.
TEST_F(Partnerfenster, EinKlickZeigtEinenSet) {
  const auto klick = [](const char* item) {
    return [item] { kwRueckrufe.kwUserTreeviewItem_Mausevent(item, {MAUS_DRUECKEN, MAUS_LINKS, 0, 0, 0}); };
  };
  spielen_mit({"TI_Kset_LINKS = 1",
               [] {
                 // The tick is not in the set's word yet; the first test finds it there after OK.
                 EXPECT_EQ(woerter(), (std::array{0, 0}));
               },
               klick("TI_Kset_LINKS"),
               [] {
                 EXPECT_EQ(woerter(), (std::array{1, 0}));
               },
               klick("TI_Kset_RECHTS"),
               [] {
                 EXPECT_EQ(woerter(), (std::array{0, 1}));
               },
               klick("TI_Kset_RECHTS"),
               [] {
                 EXPECT_EQ(woerter(), (std::array{0, 0}));
               }});
}

// Whatever the menus offer can be used, with a shown set and results, and every dialog closes again. Those that mark what is
// picked show no set.
TEST_F(Partnerfenster, AllesWasDieMenuesAnbieten) {
  constexpr Text ohne_sets[] = {"Knoteninfo", "Elementinfo", "Knotenset", "Elementset"};
  const auto kinder = [](int mutter) {
    std::vector<int> alle;
    for (int t = kwElementtochter_lesen(mutter); t; t = kwElementschwester_lesen(t))
      if (kwElementtyp_lesen(t) == kwElementtyp_lesen(mutter)) alle.push_back(t);
    return alle;
  };
  // Goes through the submenus first, then takes the entry itself if a command bears its name and
  // it can be chosen. It is a std::function because the lambda calls itself.
  const std::function<void(int, std::vector<std::string>&)> items_sammeln = [&](int menue, std::vector<std::string>& items) {
    for (const int t : kinder(menue)) items_sammeln(t, items);
    if (befehl_vorhanden(element(menue).name) && waehlbar(menue)) items.push_back(element(menue).name);
  };
  const auto oeffnen = [this] {
    ASSERT_TRUE(modell_oeffnen(modell));
    ASSERT_TRUE(ergebnisse_oeffnen(std::string(KORVEX_QUELLE) + "/tests/viewer/ergebnisse/laminat.bof"));
    kwRueckrufe.kwUserTreeviewItem_Mausevent("TI_Kset_LINKS", {MAUS_DRUECKEN, MAUS_LINKS, 0, 0, 0});
    ASSERT_EQ(woerter()[0], SET_SICHTBAR);
  };
  int dialoge = 0;
  // Each pair starts from a freshly opened model with results and LINKS shown, so that one command
  // cannot spoil the next. A command without a dialog is done once it has run.
  const auto benutzen = [&](const std::string& anfang, const std::string& item) {
    SCOPED_TRACE(anfang + " " + item);
    Spielstand stand;
    oeffnen();
    handeln(anfang, stand);
    handeln(item, stand);
    const Dialog* dialog = offener_dialog();
    if (!dialog) return;
    ++dialoge;
    EXPECT_TRUE(woerter()[0] == 0 || std::ranges::find(ohne_sets, dialog->name) == std::end(ohne_sets));
    handeln("BT_MenuVerlassen", stand);
    EXPECT_TRUE(kwElement_angezeigt(kwElementnummer_bestimmen(KW_TREEVIEW, "TV_Strukturbaum")));
  };
  const auto alles_benutzen = [&] {
    oeffnen();
    std::vector<std::string> anfaenge = {"Rechtsklick"};
    for (int n = 1; n <= kwElementanzahl_lesen(); ++n) {
      const bool in_der_leiste = kwElementtyp_lesen(n) == KW_MENUITEM && in_leiste(element(n).name);
      if (in_der_leiste || kwElementtyp_lesen(n) == KW_TREEVIEWITEM) anfaenge.push_back(element(n).name);
    }
    for (const std::string& anfang : anfaenge) {
      Spielstand stand;
      std::vector<std::string> items;
      // Cleared so that a start that brings up no menu is not credited with the one before.
      kw.menuitem = 0;
      handeln(anfang, stand);
      if (kw.menuitem) items_sammeln(kw.menuitem, items);
      for (const std::string& item : items) benutzen(anfang, item);
    }
  };
  const Spiel spiel = einmal_spielen(DEUTSCH, [this] { bauen(); }, {alles_benutzen});
  EXPECT_GT(dialoge, 20);
  EXPECT_EQ(spiel.meldungen, "");
}

TEST_F(Partnerfenster, EinImportierterSetGehtMit) {
  const std::string datei = ordner / "OBEN.kno";
  // The temporary stream closes at the end of this statement, so the file is complete before the
  // import reads it.
  std::ofstream(datei) << "4\n5\n";
  spielen_mit({"TI_Knotenset", "Datei = " + datei, "MI_Knotenset1Importieren", "BT_VerlassenOk"});
  ASSERT_EQ(korvexdaten_einlesen(modell), 1);
  // The set is named after the file and follows LINKS and RECHTS as number 3. No action ticks it;
  // the import does.
  EXPECT_EQ(setname(speicher[KNOTENSETS], 3), "OBEN");
  EXPECT_EQ(knotensetdarstellung_lesen(3), SET_GEWAEHLT);
}

TEST(Partner, WasDerStartBraucht) {
  const std::string datei = testing::TempDir() + "steuer_" + std::to_string(getpid()) + ".xml";
  std::ofstream(datei) << "<Viewer/>\n";
  // Gives the exit status and the number of lines on stderr. The pointers are taken after the
  // insertion, which may move the strings.
  const auto starten = [](std::vector<std::string> argumente) {
    argumente.insert(argumente.begin(), "KORVEX");
    std::vector<char*> zeiger;
    for (std::string& a : argumente) zeiger.push_back(a.data());
    testing::internal::CaptureStderr();
    const int status = programm_starten(static_cast<int>(zeiger.size()), zeiger.data());
    const std::string zeilen = testing::internal::GetCapturedStderr();
    return std::pair(status, std::ranges::count(zeilen, '\n'));
  };
  // The file holds only an empty Viewer element and does not suffice, with or without the number;
  // each refusal is one line. The number alone returns 0 silently.
  EXPECT_EQ(starten({"TOLVARE_DATEI=" + datei}), std::pair(1, 1l));
  EXPECT_EQ(starten({"TOLVARE_DATEI=" + datei, "TOLVARE_VIEWER=4711"}), std::pair(1, 1l));
  EXPECT_EQ(starten({"TOLVARE_VIEWER=4711"}), std::pair(0, 0l));
  std::remove(datei.c_str());
}

}  // namespace
}  // namespace korvex
