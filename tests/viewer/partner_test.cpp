#include "viewer/partner.h"

#include <gtest/gtest.h>
#include <unistd.h>

#include <filesystem>
#include <fstream>

#include "dateiinhalt.h"
#include "model/modelldatei.h"
#include "model/pruefnetz.h"
#include "model/sets.h"
#include "viewer/dateien.h"
#include "viewer/spieler.h"
#include "viewer/start.h"

namespace korvex {
namespace {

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

  void bauen() const {
    Pruefnetz().gitter(104, 2, 1);
    for (const char* name : {"LINKS", "RECHTS"}) {
      set_schreiben(speicher[KNOTENSETS], name);
      setmitglied_schreiben(speicher[KNOTENSETS], 1);
    }
    ASSERT_EQ(korvexdaten_schreiben(modell), 1);
  }
  void spielen_mit(const std::vector<Handlung>& handlungen) {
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
  EXPECT_EQ(partnerstatus(), 1);
  ASSERT_EQ(korvexdaten_einlesen(modell), 1);
  EXPECT_EQ(woerter(), (std::array{0, static_cast<int>(SET_GEWAEHLT)}));

  const std::string vorher = dateiinhalt(modell);
  einmal_spielen(DEUTSCH, [] {},
                 {[&] { EXPECT_TRUE(modell_oeffnen(modell)); },
                  [] {
                    EXPECT_FALSE(baumeintrag_angekreuzt(BAUM_KNOTENSET, "LINKS"));
                    EXPECT_TRUE(baumeintrag_angekreuzt(BAUM_KNOTENSET, "RECHTS"));
                  },
                  "TI_Kset_LINKS = 1", "BT_VerlassenCancel"});
  EXPECT_EQ(partnerstatus(), 2);
  EXPECT_EQ(dateiinhalt(modell), vorher);
}

// The old sets must not pass for the new ones.
TEST_F(Partnerfenster, BleibtOffenWennNichtsGespeichertIst) {
  bool offen = false;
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

TEST(Partner, WasDerStartBraucht) {
  const std::string datei = testing::TempDir() + "steuer_" + std::to_string(getpid()) + ".xml";
  std::ofstream(datei) << "<Viewer/>\n";
  const auto starten = [](std::vector<std::string> argumente) {
    argumente.insert(argumente.begin(), "KORVEX");
    std::vector<char*> zeiger;
    for (std::string& a : argumente) zeiger.push_back(a.data());
    testing::internal::CaptureStderr();
    const int status = programm_starten(static_cast<int>(zeiger.size()), zeiger.data());
    const std::string zeilen = testing::internal::GetCapturedStderr();
    return std::pair(status, std::ranges::count(zeilen, '\n'));
  };
  EXPECT_EQ(starten({"TOLVARE_DATEI=" + datei}), std::pair(1, 1l));
  EXPECT_EQ(starten({"TOLVARE_DATEI=" + datei, "TOLVARE_VIEWER=4711"}), std::pair(1, 1l));
  EXPECT_EQ(starten({"TOLVARE_VIEWER=4711"}), std::pair(0, 0l));
  std::remove(datei.c_str());
}

}  // namespace
}  // namespace korvex
