// A deck in which every keyword stands once, and all dialogs of the physics: who only looks changes nothing, and who changes
// one value finds the deck changed in that value alone.
#include <algorithm>
#include <fstream>

#include "dateiinhalt.h"
#include "formats/abaqus_schreiben.h"
#include "model/material.h"
#include "model/property.h"
#include "model/randbedingung.h"
#include "model/topologie.h"
#include "orte.h"
#include "viewer/spieler.h"

namespace korvex {
namespace {

// Both tests start from a freshly read copy of the same deck, so neither sees what the other did.
struct ReichesModell : Spieler {
  // With an orientation that two sections share and that has an origin, and with small and periodic weights.
  static std::string deck() {
    std::string text = dateiinhalt(std::string(KORVEX_QUELLE) + "/tests/formats/alle_keywords.inp");
    // Replaces the first match only. If the file no longer holds `alt`, find gives npos and
    // replace throws std::out_of_range, so a changed file stops the test instead of weakening it.
    const auto ersetzen = [&](std::string_view alt, std::string_view neu) { text.replace(text.find(alt), alt.size(), neu); };
    // Nine numbers are three points, the last of them the origin: (2,1,1) and (1,2,1) seen from
    // (1,1,1) are again (1,0,0) and (0,1,0), so the axes stay as they were.
    ersetzen("1., 0., 0., 0., 1., 0.", "2., 1., 1., 1., 2., 1., 1., 1., 1.");
    ersetzen("MATERIAL=STAHL, COMPRESSION", "MATERIAL=STAHL, ORIENTATION=FASER, COMPRESSION");
    ersetzen("2, 1, -1.", "2, 1, -0.33333334\n2\n3, 1, 1., 4, 1, 1.e-5");
    const std::string pfad = testing::TempDir() + "reich.inp";
    std::ofstream(pfad) << text;
    return pfad;
  }

  // The answer to the file dialog has to be queued before the menu opens that dialog. The model
  // builder is empty since the deck brings the model.
  static void spielen_im_deck(std::vector<Handlung> handlungen) {
    handlungen.insert(handlungen.begin(), {"Datei = " + deck(), "MI_GeometrieEinlesen"});
    einmal_spielen(
        DEUTSCH, [] {}, handlungen);
  }

  static void bearbeiten(const std::string& item, const std::string& menue) {
    SCOPED_TRACE(item + " " + menue);
    // An empty item is left out, for menus that need no pick in the tree. ausfuehren goes past the
    // checks that handeln makes around an action, so regeln_pruefen has to follow here.
    for (const std::string& schritt : {item, menue, std::string("BT_MenuSpeichern"), std::string("BT_MenuVerlassen")})
      if (!schritt.empty()) kwElementfeld_aufraeumen(), ausfuehren(schritt);
    regeln_pruefen();
  }
};

// All stores, and the settings of a run.
std::vector<int> alles() {
  std::vector<int> woerter = modellabbild();
  for (int slot = 0; slot < 500; ++slot) woerter.push_back(parameter_lesen(slot));
  return woerter;
}

TEST_F(ReichesModell, AnsehenAendertNichts) {
  const auto ansehen = [] {
    // Taken once and not renewed: after a first change each later comparison can fail too, and the
    // first message names the culprit.
    const std::vector<int> vorher = alles();
    const auto unveraendert = [&](const std::string& was) { EXPECT_TRUE(alles() == vorher) << was; };
    const auto jedes = [&](Speicherart art, const std::string& item, const std::string& menue, auto name) {
      for (int i = 1; i <= satz_anzahl(speicher[art]); ++i) {
        const std::string wie(name(i));
        // The lambda for RANDBEDINGUNGEN gives an empty name for a record that is no function,
        // which is then passed over.
        if (wie.empty()) continue;
        bearbeiten(item + wie, menue);
        unveraendert(wie);
      }
    };
    // A deck that was not read would leave the loops over the stores with nothing to compare.
    EXPECT_GE(material_anzahl(), 4);
    jedes(MATERIALIEN, "TI_Mat_", "MI_Material2Bearbeiten", materialname);
    jedes(PROPERTIES, "TI_Prop_", "MI_Property2Bearbeiten", propertyname);
    jedes(RANDBEDINGUNGEN, "TI_Amp_", "MI_Funktion2Bearbeiten",
          [](int i) { return ist_funktion(i) ? amplitudenname(i) : Text{}; });
    bearbeiten("TI_Kon_STOSS", "MI_Kontakt2Bearbeiten");
    unveraendert("the contact");
    for (const char* menue : {"MI_InertiaBearbeiten", "MI_MultipointBearbeiten", "MI_BerechnungsparameterFEMDefinieren",
                              "MI_LagerungBearbeiten", "MI_KraftBearbeiten", "MI_FlaechenlastBearbeiten",
                              "MI_SchwerkraftBearbeiten", "MI_TemperaturBearbeiten", "MI_LagerungLoeschen", "MI_KraftLoeschen",
                              "MI_FlaechenlastLoeschen", "MI_SchwerkraftLoeschen", "MI_TemperaturLoeschen", "MI_Property1RGB"}) {
      bearbeiten("", menue);
      unveraendert(menue);
    }
  };
  spielen_im_deck({ansehen});
}

std::vector<std::string> deckzeilen() {
  const std::string pfad = testing::TempDir() + "geschrieben.inp";
  fehleranzahl_auf_null_setzen();
  ausgabegroessen_markieren(1);
  EXPECT_TRUE(ausgabedatei_schreiben(pfad));
  ausgabegroessen_markieren(0);
  std::vector<std::string> zeilen;
  std::ifstream datei(pfad);
  for (std::string zeile; std::getline(datei, zeile);) zeilen.push_back(zeile);
  // set_difference needs sorted input. The price is that a line which only moves goes unnoticed; a
  // line that stands twice still counts twice.
  std::ranges::sort(zeilen);
  return zeilen;
}

TEST_F(ReichesModell, EinWertAendertEineZeile) {
  const struct {
    std::vector<Handlung> eingaben;
    // Compared with sorted differences, so several lines must stand here in sorted order: a
    // leading space comes before an asterisk.
    std::vector<std::string> vorher, nachher;
  } faelle[] = {
      {{"TI_Mat_HOLZ", "MI_Material2Bearbeiten", "EY_MaterialOrthotropGmodul = 700 700 71"}, {" 70.0, 20.0"}, {" 71.0, 20.0"}},
      {{"TI_Prop_BLECH", "MI_Property2Bearbeiten", "EY_PropertySchaleEinlagig = 1.75"}, {" 1.5, 5"}, {" 1.75, 5"}},
      {{"TI_Prop_LAGEN", "MI_Property2Bearbeiten", "TB_PropertySchaleMehrlagig = 1 45;1 -30"},
       {" 1.0, 3, HOLZ, -45.0", "*SHELL GENERAL SECTION, ELSET=LAGEN, COMPOSITE"},  // a general section would never yield
       {" 1.0, 3, HOLZ, -30.0", "*SHELL SECTION, ELSET=LAGEN, COMPOSITE"}},
      {{"TI_Amp_KURVE", "MI_Funktion2Bearbeiten", "TB_FunktionTabelle = 0 0;1 2"},
       {" 0.0, 0.0, 1.0, 1.0"},
       {" 0.0, 0.0, 1.0, 2.0"}},
      {{"MI_BerechnungsparameterFEMDefinieren", "EY_BerechnungsartStatikZeitschritt = 0.25"}, {" 0.5, 1.0"}, {" 0.25, 1.0"}},
  };
  for (const auto& f : faelle) {
    SCOPED_TRACE(f.eingaben[0].text);
    std::vector<std::string> vorher, nachher;
    // Runs after the deck is read, since spielen_im_deck puts the reading in front of this list.
    std::vector<Handlung> handlungen = {[&] { vorher = deckzeilen(); }};
    handlungen.insert(handlungen.end(), f.eingaben.begin(), f.eingaben.end());
    handlungen.insert(handlungen.end(), {"BT_MenuSpeichern", "BT_MenuVerlassen", [&] { nachher = deckzeilen(); }});
    spielen_im_deck(handlungen);
    std::vector<std::string> weg, neu;
    std::ranges::set_difference(vorher, nachher, std::back_inserter(weg));
    // For HOLZ `weg` is " 70.0, 20.0" and `neu` is " 71.0, 20.0"; any further line that the dialog
    // touched would make one of them longer.
    std::ranges::set_difference(nachher, vorher, std::back_inserter(neu));
    EXPECT_EQ(weg, f.vorher);
    EXPECT_EQ(neu, f.nachher);
  }
}

}  // namespace
}  // namespace korvex
