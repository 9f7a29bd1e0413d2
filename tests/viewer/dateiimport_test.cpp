/*
 * Plays the import of STL and CAD parts through the dialogs and checks the mesh, the entries and
 * the messages that come out of it. A test begins with an empty model, sets the options, names a
 * part with a "Datei = " step and starts the import with "BT_MenuSpeichern". A part whose mesh is
 * already in the model leads to a question, whose text zweimal() builds for the comparison. "Ja"
 * before the import replaces the old mesh; without it both stay, and the question appears in the
 * messages.
 */
#include <unistd.h>

#include <filesystem>

#include "geometry/stlimport.h"
#include "model/element.h"
#include "model/knoten.h"
#include "model/material.h"
#include "model/property.h"
#include "model/topologie.h"
#include "orte.h"
#include "viewer/spieler.h"

namespace korvex {
namespace {

struct Dateiimport : Spieler {};

void leer() {}
std::string datei(const char* name) { return std::string("Datei = ") + KORVEX_TEILE + "/" + name; }

// namen holds the properties of the old mesh, separated by commas when there are several.
std::string zweimal(const std::string& namen) {
  return "Nachricht: Zweimal im Modell, beide Netze tragen zusammen: " + namen +
         ". Das alte Netz loeschen, mit seinen Lagern, Lasten, Verbindungen und Sets? Das Material bleibt\n";
}

TEST_F(Dateiimport, Facetten) {
  // A plain import comes first, then three that are refused: size 0, no element type, scaling 0.
  // The tick box switches over, so the click on "CB_ElementSTLFlaechen" takes away the surfaces
  // that were on at the start. The messages must come in this order.
  const Spiel spiel =
      spielen(leer, {"MI_GeometrieErzeugenSTL", "Bild stl_uebernehmen", datei("flansch.stl"), "BT_MenuSpeichern",
                     "Bild stl_flansch", [] { EXPECT_EQ(propertyname(1), "STL-Flaechen1"); }, "RB_ElementSTLOptimiert",
                     "EY_ElementSTLVorgeben = 0", "BT_MenuSpeichern", "EY_ElementSTLVorgeben = 3", "CB_ElementSTLFlaechen",
                     "Bild stl_optimieren", "BT_MenuSpeichern", "RB_ElementSTLVorgeben", "Bild stl_vorgeben",
                     "EY_ElementSTLSkalierung = 0", "BT_MenuSpeichern", "BT_MenuVerlassen"});
  EXPECT_EQ(spiel.meldungen,
            "Nachricht: die Elementgroesse muss groesser null sein\n"
            "Nachricht: es muss ein oder beide Elementtypen ausgewaehlt werden\n"
            "Nachricht: der Skalierungsfaktor muss groesser gleich null sein\n");
}

TEST_F(Dateiimport, Cadkoerper) {
  // Surfaces are on at the start, and the click switches them off. With no volumes either the
  // geometry is read but not meshed, which gives no elements and a hint.
  const Spiel spiel =
      spielen(leer, {"MI_GeometrieErzeugenVDA", "EY_ElementVDAGroesse = 4", "CB_ElementVDAFlaechen", datei("winkel.step"),
                     "BT_MenuSpeichern", "Bild step_geometrie", [] { EXPECT_EQ(element_anzahl(), 0); }, "BT_MenuVerlassen"});
  EXPECT_EQ(spiel.meldungen,
            "Nachricht: es sind keine Elemente entstanden. \"Flaechen\" oder \"Volumen\" vernetzt das Bauteil\n");
  const Spiel netz = spielen(leer, {"MI_GeometrieErzeugenVDA", "EY_ElementVDAGroesse = 4", "CB_ElementVDAVolumen",
                                    datei("winkel.step"), "BT_MenuSpeichern", "Bild step_netz",
                                    [] {
                                      EXPECT_GT(element_anzahl(), 1000);
                                      // One property: ticking the volumes has taken the surfaces
                                      // away, so the solid stands alone.
                                      EXPECT_EQ(property_anzahl(), 1);
                                    },
                                    datei("werte.tsv"), "BT_MenuSpeichern", "BT_MenuVerlassen"});
  // The table of values that is read last is no geometry. It adds one message and nothing else.
  EXPECT_EQ(netz.meldungen, "Nachricht: die Datei enthaelt keine lesbare Geometrie\n");
}

// Ticking "Volumen" takes the skin away, which can be ticked again. Nothing else does.
TEST_F(Dateiimport, HautNurAufWunsch) {
  struct Dialogfall {
    std::string menue, eingabe, flaechen, volumen, datei;
  };
  // The same steps for both dialogs, which differ in the names of their fields and in the part.
  for (const auto& [menue, eingabe, flaechen, volumen, name] :
       {Dialogfall{"MI_GeometrieErzeugenVDA", "EY_ElementVDAGroesse = 3", "CB_ElementVDAFlaechen", "CB_ElementVDAVolumen",
                   "quader.step"},
        {"MI_GeometrieErzeugenSTL", "EY_ElementSTLSkalierung = 1", "CB_ElementSTLFlaechen", "CB_ElementSTLVolumen",
         "quader.stl"}}) {
    const auto dimensionen = [](bool schalen, bool koerper) {
      return Handlung([=] {
        // Indexed by the dimension of the element, so 2 stands for shells and 3 for solids. Going
        // through all elements also finds a few shells among many solids.
        bool gefunden[4] = {};
        for (int e = 1; e <= element_anzahl(); ++e) gefunden[elementgestalt(elementtyp_lesen(e)).dimension] = true;
        EXPECT_EQ(gefunden[2], schalen);
        EXPECT_EQ(gefunden[3], koerper);
      });
    };
    const std::string teil = datei(name.c_str());
    std::string koerper;
    // The first import has the volumes alone, the second has the surfaces ticked again. The name
    // of the solid is read in between, while it is the one property in the model.
    const Spiel spiel = spielen(
        leer, {menue, eingabe, volumen, teil, "BT_MenuSpeichern", dimensionen(false, true), [&] { koerper = propertyname(1); },
               flaechen, teil, "BT_MenuSpeichern", dimensionen(true, true), "BT_MenuVerlassen"});
    const std::string lange_facetten = "Nachricht: " + std::string(MELDUNG_FACETTEN_ZU_LANG) + "\n";
    // The message about long facets comes with both STL imports. The question comes once, with the
    // second import, and names the solid of the first.
    EXPECT_EQ(spiel.meldungen, (name.ends_with(".stl") ? lange_facetten + lange_facetten : "") + zweimal(koerper));
  }
}

// The entry shows the size that was taken from the part. What is typed holds for the next files too.
TEST_F(Dateiimport, GroesseAusDemBauteil) {
  // The comparison is made when the step is played, so the same entry can be looked at after each
  // import.
  const auto zeigt = [](Text text) { return Handlung([=] { EXPECT_EQ(text_lesen("EY_ElementVDAGroesse"), text); }); };
  std::string winkel;
  const auto anders = [](Text text) { return Handlung([=] { EXPECT_NE(text_lesen("EY_ElementVDAGroesse"), text); }); };
  // The size 2.77 taken from the first part gives way to 2.54 for the next one, because nobody has
  // typed it. The typed 0.001 stays in the entry although it is refused, and the typed 4 holds for
  // the two parts after it.
  const Spiel spiel = spielen(leer, {"MI_GeometrieErzeugenVDA",
                                     zeigt(""),
                                     datei("proben/winkel.step"),
                                     "BT_MenuSpeichern",
                                     zeigt("2.77"),
                                     [&] { winkel = propertyname(1); },
                                     datei("proben/quader_zoll.step"),
                                     "BT_MenuSpeichern",
                                     zeigt("2.54"),
                                     "EY_ElementVDAGroesse = 0.001",
                                     datei("proben/winkel.step"),
                                     "BT_MenuSpeichern",
                                     zeigt("0.001"),
                                     "EY_ElementVDAGroesse = 4",
                                     datei("proben/quader_meter.step"),
                                     "BT_MenuSpeichern",
                                     datei("proben/winkel.step"),
                                     "BT_MenuSpeichern",
                                     zeigt("4"),
                                     "EY_ElementVDAGroesse = ",
                                     datei("proben/winkel.step"),
                                     "BT_MenuSpeichern",
                                     anders("4"),
                                     "BT_MenuVerlassen",
                                     datei("proben/winkel.step"),
                                     "MI_GeometrieEinfuegen",
                                     zeigt(""),
                                     "BT_MenuVerlassen"});
  // No question is answered, so the old meshes stay. The bracket is meshed with size 4 beside its
  // first mesh, and the new property gets "(1)" behind its name. The next import of it therefore
  // asks about both.
  EXPECT_EQ(spiel.meldungen,
            "Nachricht: Die Datei ist in Zoll. Alle Laengen sind in mm umgerechnet\n"
            "Nachricht: die Elementgroesse ist zu klein: moeglich ist 5.4e-002\n"
            "Nachricht: Die Datei ist in Meter. Alle Laengen sind in mm umgerechnet\n" +
                zweimal(winkel) + zweimal(winkel + ", " + winkel + "(1)"));
}

// A part that is read again with other elements takes the place of its old mesh, when the user wants that. Nobody is asked where
// the old one was moved away before.
TEST_F(Dateiimport, NochEinmalEingelesen) {
  // Gives each property a material of its own, M1, M2 and so on, by which the checks after the
  // second import see that it was kept.
  const auto material_geben = [] {
    for (int p = 1; p <= property_anzahl(); ++p) propertymaterial_aendern(p, material_schreiben("M" + std::to_string(p)));
  };
  const auto verschieben = [] {
    // Moved by 100 the old mesh no longer lies where the part is read again, so there is nothing
    // to ask about.
    for (int k = 1; k <= knoten_anzahl(); ++k) knotenkoordinaten(k)[2] += 100;
  };
  const struct {
    bool verschoben, mit_haut, ja;
    // The number after the second import. The solid replaced gives 1, the solid kept beside the
    // new one 2, whether refused or moved away. Skin and solid replaced together give 2 as well.
    int properties;
  } faelle[] = {{false, false, true, 1}, {false, false, false, 2}, {true, false, false, 2}, {false, true, true, 2}};
  for (const auto& [verschoben, mit_haut, ja, properties] : faelle) {
    SCOPED_TRACE(testing::Message() << verschoben << mit_haut << ja);
    std::vector<std::string> namen;
    int alte = 0;
    std::vector<Handlung> handlungen = {"MI_GeometrieErzeugenVDA", "EY_ElementVDAGroesse = 5", "CB_ElementVDAVolumen"};
    if (mit_haut) handlungen.emplace_back("CB_ElementVDAFlaechen");
    handlungen.insert(handlungen.end(), {datei("quader.step"), "BT_MenuSpeichern", material_geben, [&] {
                                           // The list is emptied first, so that the step can be
                                           // played again without collecting the names twice.
                                           alte = element_anzahl(), namen.clear();
                                           for (int p = 1; p <= property_anzahl(); ++p) namen.emplace_back(propertyname(p));
                                         }});
    if (verschoben) handlungen.emplace_back(verschieben);
    // The finer size 3 after 5 gives more elements, so the count must rise even where the old mesh
    // is replaced.
    handlungen.insert(handlungen.end(), {"EY_ElementVDAGroesse = 3", datei("quader.step")});
    if (ja) handlungen.emplace_back("Ja");
    handlungen.insert(handlungen.end(), {"BT_MenuSpeichern",
                                         [&] {
                                           EXPECT_EQ(property_anzahl(), properties);
                                           EXPECT_GT(element_anzahl(), alte);
                                           // Old names keep their numbers in each case, and with
                                           // them their materials. Where the mesh is replaced, the
                                           // new one has to take over both.
                                           for (int p = 1; p <= std::ssize(namen); ++p) {
                                             EXPECT_EQ(propertyname(p), namen[p - 1]);
                                             EXPECT_EQ(materialname(propertymaterial_lesen(p)), "M" + std::to_string(p));
                                           }
                                         },
                                         "BT_MenuVerlassen"});
    const Spiel spiel = spielen(leer, handlungen);
    EXPECT_EQ(spiel.meldungen, verschoben || ja ? "" : zweimal(namen[0]));  // the player logs no question that it answers
  }
}

// "Einlesen" opens the dialog with the file, and asks for one only afterwards.
TEST_F(Dateiimport, GeometrieStattEinesModells) {
  // An ending in capitals is accepted for geometry. The second file has the right ending but no
  // geometry in it, so the dialog opens and the import fails.
  const std::string gross = testing::TempDir() + "WINKEL.STEP", vda = testing::TempDir() + "leer.vda";
  std::filesystem::copy_file(std::string(KORVEX_TEILE) + "/proben/winkel.step", gross,
                             std::filesystem::copy_options::overwrite_existing);
  std::ofstream(vda) << "nichts\n";
  struct Fall {
    std::string pfad;
    int schluessel;
    bool lesbar;
  };
  for (const Fall& f :
       {Fall{gross, 38010, true}, {std::string(KORVEX_TEILE) + "/flansch.stl", 38000, true}, {vda, 38010, false}}) {
    SCOPED_TRACE(f.pfad);
    int gelesen = 0;
    // Opening the file alone must not mesh anything: the count is 0 until the dialog is confirmed.
    // The second confirmation has no file any more and must not read the same part again, so the
    // count stays.
    const Spiel spiel = spielen(leer, {"Datei = " + f.pfad, "MI_GeometrieEinlesen",
                                       [&] {
                                         EXPECT_EQ(key_lesen(), f.schluessel);
                                         EXPECT_EQ(element_anzahl(), 0);
                                       },
                                       "BT_MenuSpeichern",
                                       [&] {
                                         gelesen = element_anzahl();
                                         EXPECT_EQ(gelesen > 0, f.lesbar);
                                       },
                                       "BT_MenuSpeichern", [&] { EXPECT_EQ(element_anzahl(), gelesen); }, "BT_MenuVerlassen"});
    EXPECT_EQ(spiel.meldungen, f.lesbar ? "" : "Nachricht: die Datei enthaelt keine lesbare Geometrie\n");
  }
}

// The first save proposes the name of the part, in its folder.
TEST_F(Dateiimport, ErstesSpeichernUnterDemNamenDesBauteils) {
  const std::filesystem::path ordner = testing::TempDir() + "bauteil_" + std::to_string(getpid());
  std::filesystem::create_directories(ordner);
  // The part is copied because the model is saved beside it, and the folder with the test parts
  // must stay as it is.
  std::filesystem::copy_file(std::string(KORVEX_TEILE) + "/quader.step", ordner / "quader.step");
  // Closing at the start clears the model. Two parts are read, and the first one gives the name.
  // The last "Ja" accepts the proposal, so no "Datei = " step is needed for saving.
  einmal_spielen(DEUTSCH, leer,
                 {"Ja", "MI_Schliessen", "MI_GeometrieErzeugenVDA", "Datei = " + (ordner / "quader.step").string(),
                  "BT_MenuSpeichern", datei("winkel.step"), "BT_MenuSpeichern", "BT_MenuVerlassen", "Ja", "BT_Speichern"});
  EXPECT_TRUE(std::filesystem::exists(ordner / "quader.kvx"));
  std::filesystem::remove_all(ordner);
}

}  // namespace
}  // namespace korvex
