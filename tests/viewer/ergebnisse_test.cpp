/*
 * Writes small result files, opens them in the viewer and checks what is shown: load cases, kinds
 * of result, components, limits, titles, animation, curves over time and merged files. The
 * fixture's schreiben turns a list of blocks into a file, and its wert decides each number, so
 * that expected values can be worked out by hand. wert and name are read while the file is written
 * and therefore have to be set before schreiben. Actions are played in order on a fresh mesh, and
 * many of them write the file again in between, as a new run would. Other tests open text files or
 * files kept with the sources, or leave a file unfinished on purpose.
 */
#include <unistd.h>

#include <array>
#include <filesystem>
#include <fstream>

#include "dateiinhalt.h"
#include "formats/bof_datei.h"
#include "formats/ergebnisverzeichnis.h"
#include "formats/lastfaelle.h"
#include "graphics/eintragsbilder.h"
#include "graphics/legende.h"
#include "graphics/palettentitel.h"
#include "graphics/zeichenliste.h"
#include "model/material.h"
#include "model/property.h"
#include "model/pruefnetz.h"
#include "model/randbedingung.h"
#include "model/sets.h"
#include "results/infotexte.h"
#include "orte.h"
#include "toolkit/button.h"
#include "toolkit/textfeld.h"
#include "viewer/ergebniswahl.h"
#include "viewer/partner.h"
#include "viewer/spieler.h"

namespace korvex {
namespace {

// One block of a result file as the tests describe it. woerter counts a whole row with its number
// in front, so 7 means a number and six values. Blocks of the same time belong to one load case.
struct Block {
  int schluessel, woerter;
  const char* titel;
  float zeit;
  Bofschritt schritt = SCHRITT_UNBEKANNT;
};
constexpr Block verschiebungen(float zeit, Bofschritt schritt = SCHRITT_UNBEKANNT) {
  return {231, 7, "Verschiebungen", zeit, schritt};
}
constexpr Block reaktionen(float zeit) { return {251, 7, "Reaktionskraefte", zeit}; }
constexpr Block spannungen(float zeit) { return {619, 7, "Knotenspannungen", zeit}; }

// Two squares side by side have six nodes, as many as schreiben writes rows into each block.
void quadrate() { Pruefnetz().gitter(104, 2, 1); }

// The lines that a box offers, in their order. The entries are the daughters of the box, chained
// by their sisters until 0; daughters of another type are passed over.
std::vector<std::string> boxzeilen(Text box) {
  std::vector<std::string> zeilen;
  for (int t = kwElementtochter_lesen(kwElementnummer_bestimmen(KW_COMBOBOX, box)); t; t = kwElementschwester_lesen(t))
    if (kwElementtyp_lesen(t) == KW_COMBOBOXITEM) zeilen.push_back(element(t).text);
  return zeilen;
}

struct Ergebnisse : Spieler {
  // The process number keeps tests apart that run at the same time in the same directory.
  const std::string pfad = testing::TempDir() + "ergebnisse_" + std::to_string(getpid()) + ".bof";
  Ergebnisse() { quadrate(); }  // the writer asks for settings
  ~Ergebnisse() override { std::remove(pfad.c_str()); }

  // Node k has the values k, 2k, 3k, ... times the number of the block, unless `wert` says otherwise; numbers from `erster` on.
  std::function<float(int block, int i, int k)> wert = [](int block, int i, int k) { return static_cast<float>(block * i * k); };
  // The number of the block is put behind it. A load case goes by the name of its first block: if
  // case 2 begins with block 3, it is "Fall 3".
  std::string name = "Fall ";
  // Writes the blocks between initialising and closing; a file that was not closed counts as the
  // rest of an interrupted run. It returns the path, and whatever stood there before is replaced.
  std::string schreiben(const std::vector<Block>& bloecke, int erster = 1) const {
    ergebnisdatei_initialisieren(1, pfad);
    int nummer = 0;
    for (const Block& b : bloecke) {
      ++nummer;
      Bofkopf kopf{.schluessel = b.schluessel, .zeilen = 6, .woerter = b.woerter, .titel = b.titel, .zeit = b.zeit};
      kopf.schritt = b.schritt;
      kopf.name = bof_name(name + std::to_string(nummer));
      // Rows are asked for in portions: erste counts from 0 and says where the portion begins, and
      // woerter moves on by one row at a time.
      bof_block_schreiben(pfad, kopf, [&](long long erste, int anzahl, int* woerter) {
        for (int z = 0; z < anzahl; ++z, woerter += b.woerter) {
          // k is the row, counted from 1, and not the node number. With erster = 4 the third row
          // belongs to node 6 but has the values of k = 3.
          const int k = static_cast<int>(erste) + z + 1;
          woerter[0] = k + erster - 1;
          for (int i = 1; i < b.woerter; ++i) woerter[i] = float2integer(wert(nummer, i, k));
        }
      });
    }
    ergebnisdatei_schliessen(pfad);
    return pfad;
  }
};

// Whatever a file holds is shown when its case is chosen, and each of its components has its value and its names.
TEST_F(Ergebnisse, JedeGroesse) {
  const std::span<const Ergebnisgroesse> groessen = ergebnisgroessen();
  std::vector<Block> bloecke;
  // Each kind gets a time of its own, its place in the table, and thereby a load case of its own.
  // The row is as wide as the words in front and the values together.
  for (const Ergebnisgroesse& g : groessen)
    bloecke.push_back({g.schluessel, g.ort + g.werte, g.titel.data(), static_cast<float>(bloecke.size())});
  // Column and row can both be read off the number: column 3 in row 2 is 32, so a value from a
  // neighbouring place is noticed.
  const auto spalte = [](int i, int k) { return i == 0 ? 0.f : static_cast<float>(10 * i + k); };
  // Shifts the word in the row to the number of the value. With two words in front, word 2 is
  // value 1, and word 1 becomes 0.
  wert = [&](int block, int i, int k) { return spalte(i + 1 - groessen[block - 1].ort, k); };
  schreiben(bloecke);
  std::vector<Handlung> handlungen = {[&] { EXPECT_TRUE(ergebnisse_oeffnen(pfad)); }};
  int fall = 0;
  for (const Ergebnisgroesse& g : groessen) {
    const std::string nummer = std::to_string(++fall);
    handlungen.push_back("TI_Erg_LF" + nummer + "_Fall " + nummer + " = 1");
    // Element stresses are listed under the same name as nodal ones; the other kinds have their
    // own entry.
    const std::string_view art = g.schluessel == EB_ELEMENTSPANNUNG ? "Spannungen" : g.auswahl;
    handlungen.push_back([=] { EXPECT_EQ(text_lesen("CB_Ergebnisart"), art); });
    for (const Ergebniskomponente& k : g.komponenten) {
      handlungen.push_back("CB_Ergebniskomponente = " + std::string(k.auswahl));
      handlungen.push_back([=] {
        constexpr int zeile = 2;
        const bool element = g.ort == BOF_ELEMENT;
        const float gezeigt = *(element ? elementprepostergebnis : knotenprepostergebnis)(zeile);
        const float betrag = std::hypot(spalte(1, zeile), spalte(2, zeile), spalte(3, zeile));
        // Two ways of counting: with single values and columns component 0 is column 1, otherwise
        // components 1 to 6 are the columns of that number. What lies outside, such as 0 or 7, is
        // computed from several columns and is not compared with one.
        const bool ab_null = g.form == EINZELWERT || g.form == SPALTEN;  // component 0 is the first value
        const bool berechnet = !ab_null && (k.nummer < 1 || k.nummer > 6);
        EXPECT_TRUE(berechnet || gezeigt == spalte(k.nummer + ab_null, zeile)) << g.titel << " " << k.auswahl << " " << gezeigt;
        // Component 0 of a vector is its length, from the first three columns: 12, 22 and 32 in
        // row 2.
        EXPECT_TRUE(g.form != VEKTORWERT || k.nummer > 0 || std::abs(gezeigt - betrag) < 1e-4f) << g.titel;
        EXPECT_TRUE(std::isfinite(gezeigt)) << k.auswahl;
        EXPECT_EQ(palettentitel(Ergebniskey_lesen(), Ergebniskomponente_lesen()), k.deutsch);
        EXPECT_TRUE((element ? elementwerttext : knotenwerttext)(zeile).starts_with(std::string(k.kurz) + ": ")) << k.auswahl;
      });
    }
  }
  einmal_spielen(DEUTSCH, quadrate, handlungen);  // without a section: a mesh alone is enough to look at results
}

// Files that earlier versions have written.
TEST_F(Ergebnisse, GespeicherteDateien) {
  const auto oeffnen = [](const char* name) {
    return [name] { EXPECT_TRUE(ergebnisse_oeffnen(std::string(KORVEX_QUELLE) + "/tests/viewer/ergebnisse/" + name)); };
  };
  const auto balken = [] {
    Pruefnetz().gitter(104, 20, 1);
    parameter_schreiben(P_BERECHNUNGSART, BERECHNUNG_EIGENWERTE);
  };
  einmal_spielen(DEUTSCH, balken, {oeffnen("moden.bof"), [] {  // each frequency twice
                                     ASSERT_EQ(lastfaelle().size(), 6u);
                                     // The name in the file remains a point in time. The tree says
                                     // frequency instead, because the model is set to an analysis
                                     // of eigenvalues.
                                     EXPECT_EQ(lastfaelle()[1].name, "Zeitpunkt_72.34067");
                                     EXPECT_TRUE(kwElementnummer_bestimmen(KW_ALLE, "TI_Erg_LF2_Frequenz_72.34067"));
                                   }});
  einmal_spielen(DEUTSCH, [] { Pruefnetz().wuerfel(112, 1); },
                 {oeffnen("zwei_sets.bof"), [] {  // one request for the lower nodes, one for the upper ones
                    EXPECT_EQ(lastfaelle().size(), 1u);
                    EXPECT_EQ(boxzeilen("CB_Ergebnisart"), (std::vector<std::string>{"Verschiebungen", "Spannungen"}));
                    // The values are 1 and 2 according to the request, so both blocks must have
                    // been put together into one result. The node number decides which half is
                    // meant, not the place in the list.
                    for (int k = 1; k <= 8; ++k) EXPECT_EQ(*knotenprepostergebnis(k), knotennummer_lesen(k) > 4 ? 2 : 1) << k;
                  }});
  // Reads element 1 when played; lower and upper side have the same stress with opposite signs.
  const auto sigma_x = [](float erwartet) { return [=] { EXPECT_NEAR(*elementprepostergebnis(1), erwartet, 1e-3); }; };
  einmal_spielen(DEUTSCH, quadrate,
                 {oeffnen("laminat.bof"), "CB_Ergebnisart = Unterspannungen", "CB_Ergebniskomponente = sigma_x", sigma_x(2.25f),
                  "CB_Ergebnisart = Oberspannungen", "CB_Ergebniskomponente = sigma_x", sigma_x(-2.25f)});
}

// Modes may have stresses, and a random response stores squares. Neither file says so.
TEST_F(Ergebnisse, Frequenzen) {
  // Squares cannot be negative. So the sign of the values tells a random response, which the
  // second case is, from time steps under the same model setting, as in the third.
  const struct {
    int berechnungsart;
    float vorzeichen;
    std::string fall, titel, titel_englisch;
    // From squares the length is the root of 1 + 2 + 3, from plain values the root of 1 + 4 + 9.
    float betrag;          // of node 1, with 1, 2 and 3
    std::string dahinter;  // of a stress that is computed from others
  } faelle[] = {
      {BERECHNUNG_EIGENWERTE, -1, "LF1_Frequenz_72.5", "Verschiebungsbetrag (Eigenform)", "Total displacement (mode shape)",
       std::sqrt(14.f), " (Eigenform)"},
      {BERECHNUNG_RANDOM_RESPONSE, 1, "LF1_Frequenz_72.5", "Verschiebungsbetrag (Amplitude)", "Total displacement (amplitude)",
       std::sqrt(6.f), " (Amplitude) (ungenau)"},
      {BERECHNUNG_RANDOM_RESPONSE, -1, "LF1_Zeitpunkt_72.5", "Verschiebungsbetrag", "Total displacement", std::sqrt(14.f), ""}};
  name = "Zeitpunkt_";
  for (const auto& f : faelle) {
    // The same value at all nodes: the number of the component with the sign of the case.
    wert = [&](int, int i, int) { return f.vorzeichen * static_cast<float>(i); };
    schreiben({verschiebungen(72.5f), spannungen(72.5f)});
    const auto modell = [&] { quadrate(), parameter_schreiben(P_BERECHNUNGSART, f.berechnungsart); };
    einmal_spielen(DEUTSCH, modell,
                   {[&] {
                      EXPECT_TRUE(ergebnisse_oeffnen(pfad));
                      EXPECT_TRUE(kwElementnummer_bestimmen(KW_ALLE, "TI_Erg_" + f.fall)) << f.fall;
                      EXPECT_FLOAT_EQ(*knotenprepostergebnis(1), f.betrag);
                      EXPECT_EQ(anzeigetitel(), f.titel);
                      // The title follows the language at once. It has to be set back, since the
                      // checks that come after expect German.
                      Sprache_schreiben(1);
                      EXPECT_EQ(anzeigetitel(), f.titel_englisch);
                      Sprache_schreiben(0);
                    },
                    "CB_Ergebnisart = Spannungen", "CB_Ergebniskomponente = Misesspannung",
                    [&] { EXPECT_EQ(anzeigetitel(), "Mises-Vergleichsspannung" + f.dahinter); },
                    "CB_Ergebniskomponente = sigma_x", [&] { EXPECT_FALSE(anzeigetitel().ends_with("(ungenau)")); }});
  }
}

// Modes have reactions as static results do: what tells them apart is how a run scales them.
TEST_F(Ergebnisse, ModenMitReaktionen) {
  name = "Zeitpunkt_";
  for (const auto& [groesste, fall, titel] : {std::tuple(-0.9f, "LF2_Zeitpunkt_72.5", "Verschiebungsbetrag"),
                                              std::tuple(-1.f, "LF2_Frequenz_72.5", "Verschiebungsbetrag (Eigenform)"),
                                              std::tuple(1.5f, "LF2_Zeitpunkt_72.5", "Verschiebungsbetrag")}) {
    // Component 2 at node 3 is the largest displacement. Block 1 has 1 there in each round, and
    // block 3, the displacements of the second case, has the value under test; the other
    // displacements are 0.5 in size. The 7 in components 4 to 6 must not count, or no case could
    // pass for a mode.
    wert = [&](int block, int i, int k) { return k == 3 && i == 2 ? (block == 3 ? groesste : 1.f) : i > 3 ? 7.f : -0.5f; };
    // A mode is recognised by a largest displacement of size 1, with either sign: -0.9 and 1.5 are
    // steps, -1 is a mode. Both cases have reactions, so these cannot decide it.
    schreiben({verschiebungen(60), reaktionen(60), verschiebungen(72.5f), reaktionen(72.5f)});
    einmal_spielen(DEUTSCH, [] { quadrate(), parameter_schreiben(P_BERECHNUNGSART, BERECHNUNG_EIGENWERTE); }, {[&] {
                     EXPECT_TRUE(ergebnisse_oeffnen(pfad));
                     EXPECT_TRUE(kwElementnummer_bestimmen(KW_ALLE, std::string("TI_Erg_") + fall)) << fall;
                     EXPECT_EQ(anzeigetitel(), titel);
                   }});
  }
}

// Where a file tells what a case is, the model has no say.
TEST_F(Ergebnisse, SchritteUndModenInEinerDatei) {
  name = "Zeitpunkt_";
  wert = [](int, int i, int) { return static_cast<float>(i); };
  // The kind of step is written into each block. Only the third holds squares, and so only there
  // the length is the root of 1 + 2 + 3.
  schreiben({verschiebungen(1, SCHRITT_ZEIT), verschiebungen(72.5f, SCHRITT_EIGENFORM), verschiebungen(80, SCHRITT_SPEKTRUM)});
  const auto gezeigt = [](Text titel, float betrag) {
    return [=] {
      EXPECT_EQ(anzeigetitel(), titel);
      EXPECT_FLOAT_EQ(*knotenprepostergebnis(1), betrag);  // of 1, 2 and 3
    };
  };
  // The same file under three settings of the model must give the same names, titles and values.
  // The last choice goes back to the first case, whose title must not keep anything of the
  // spectrum.
  for (const int art : {BERECHNUNG_STATISCH, BERECHNUNG_EIGENWERTE, BERECHNUNG_RANDOM_RESPONSE})
    einmal_spielen(DEUTSCH, [=] { quadrate(), parameter_schreiben(P_BERECHNUNGSART, art); },
                   {[&] { EXPECT_TRUE(ergebnisse_oeffnen(pfad)); }, gezeigt("Verschiebungsbetrag", std::sqrt(14.f)),
                    "TI_Erg_LF2_Frequenz_72.5 = 1", gezeigt("Verschiebungsbetrag (Eigenform)", std::sqrt(14.f)),
                    "TI_Erg_LF3_Frequenz_80 = 1", gezeigt("Verschiebungsbetrag (Amplitude)", std::sqrt(6.f)),
                    "TI_Erg_LF1_Zeitpunkt_1 = 1", gezeigt("Verschiebungsbetrag", std::sqrt(14.f))});
}

// Kind, component and typed limits stay from case to case, where the case has them.
TEST_F(Ergebnisse, AuswahlBleibtImNaechstenLastfall) {
  // The order of the kinds changes from case to case: case 2 begins with its stresses, case 3 has
  // displacements only and case 4 stresses only. What stays cannot stay by its position in the
  // file.
  schreiben({verschiebungen(1), spannungen(1), spannungen(2), verschiebungen(2), verschiebungen(3), spannungen(4)});
  const auto boxen = [](const char* art, const char* komponente, int schluessel, int nummer) {
    return [=] {
      EXPECT_EQ(text_lesen("CB_Ergebnisart"), art);
      EXPECT_EQ(text_lesen("CB_Ergebniskomponente"), komponente);
      EXPECT_EQ(Ergebniskey_lesen(), schluessel);
      EXPECT_EQ(Ergebniskomponente_lesen(), nummer);
    };
  };
  // The limits come from block times node for sigma_x: block 2 runs from 2 to 12, block 3 from 3
  // to 18.
  const auto grenzen = [](float minimum, float maximum) {
    return [=] {
      EXPECT_NEAR(Ergebnisminimum_lesen(), minimum, 1e-3);
      EXPECT_NEAR(Ergebnismaximum_lesen(), maximum, 1e-3);
    };
  };
  // The minimum typed in case 2 holds in case 1 too, while the maximum there follows the values
  // again: -100 to 12. Case 3 has no stresses, so kind and component fall back and the typed limit
  // is gone, as it was meant for stresses. Case 4 has stresses again but starts with their first
  // component.
  einmal_spielen(DEUTSCH, quadrate,
                 {[&] { ergebnisse_oeffnen(pfad); }, "CB_Ergebnisart = Spannungen", "CB_Ergebniskomponente = sigma_x",
                  grenzen(2, 12), "TI_Erg_LF2_Fall 3 = 1", boxen("Spannungen", "sigma_x", EB_KNOTENSPANNUNG, 1), grenzen(3, 18),
                  "MI_Ergebnisparameter", "EY_ErgebnisMin = -100", "BT_MenuVerlassen", "TI_Erg_LF1_Fall 1 = 1",
                  boxen("Spannungen", "sigma_x", EB_KNOTENSPANNUNG, 1), grenzen(-100, 12), "TI_Erg_LF3_Fall 5 = 1",
                  boxen("Verschiebungen", "Betrag", EB_VERSCHIEBUNG, 0), [] { EXPECT_GT(Ergebnisminimum_lesen(), 0); },
                  "TI_Erg_LF4_Fall 6 = 1", boxen("Spannungen", "Misesspannung", EB_KNOTENSPANNUNG, 0)});
}

// The scale ends where the shown values do: those of the elements, or their means at the nodes.
TEST_F(Ergebnisse, GrenzenFolgenDenKnotenspannungen) {
  wert = [](int, int i, int k) { return i == 2 && k == 2 ? 630.f : 0.f; };  // sigma x of the one in the middle
  // Nine words in a row of element stresses: two in front, then the values, so that word 2 is
  // sigma x.
  schreiben({{EB_ELEMENTSPANNUNG, 9, "Spannungstensor", 1}});
  const auto maximum = [](float soll) { return [=] { EXPECT_NEAR(Ergebnismaximum_lesen(), soll, 1e-3) << soll; }; };
  // The nodes between the middle element and a neighbour get the mean of 630 and 0, which is 315.
  // With sigma x alone the equivalent stress has the same size, so both components have the same
  // maximum. A typed 500 is not replaced when the box is clicked again.
  einmal_spielen(DEUTSCH, [] { Pruefnetz().gitter(104, 3, 1); },
                 {[&] { ergebnisse_oeffnen(pfad); }, "MI_Ergebnisparameter", maximum(630), "CB_ErgebnisKnotenspannungen",
                  maximum(315), "CB_Ergebniskomponente = sigma_x", maximum(315), "CB_ErgebnisKnotenspannungen", maximum(630),
                  "EY_ErgebnisMax = 500", "CB_ErgebnisKnotenspannungen", maximum(500)});
}

// A run writes its file anew: load case and quantity stay, unless it has them no longer.
TEST_F(Ergebnisse, AuswahlBleibtNachDerNaechstenBerechnung) {
  const auto gezeigt = [](int lastfall, int schluessel, int komponente) {
    return [=] {
      EXPECT_EQ(aktiver_lastfall_lesen(), lastfall);
      EXPECT_EQ(Ergebniskey_lesen(), schluessel);
      EXPECT_EQ(Ergebniskomponente_lesen(), komponente);
    };
  };
  // Plays a new run: the same path is written again and opened. The blocks are copied, because the
  // list is played when the argument is long gone.
  const auto rechnen = [&](const std::vector<Block>& bloecke) {
    return [this, bloecke] {
      schreiben(bloecke);
      ergebnisse_oeffnen(pfad);
    };
  };
  const std::vector<Block> zwei_faelle = {verschiebungen(1), spannungen(1), verschiebungen(2), spannungen(2)};
  // With two cases again, case 2 and sigma_x stay. The last run has one case with displacements
  // only, so case, kind and component all go back to the beginning.
  einmal_spielen(
      DEUTSCH, quadrate,
      {rechnen(zwei_faelle), "TI_Erg_LF2_Fall 3 = 1", "CB_Ergebnisart = Spannungen", "CB_Ergebniskomponente = sigma_x",
       rechnen(zwei_faelle), gezeigt(2, EB_KNOTENSPANNUNG, 1), rechnen({verschiebungen(1)}), gezeigt(1, EB_VERSCHIEBUNG, 0)});
}

// So they do when the next run of this window has another name, but not for a file that is opened.
TEST_F(Ergebnisse, AuswahlBleibtUnterNeuemNamen) {
  const std::string andere = pfad + "2.bof";
  // Both rounds do the same up to the second file, which is a copy. Only the second argument
  // differs, and with it whether case 2 and the stresses stay or case 1 and the displacements are
  // shown.
  for (const bool naechster_lauf : {true, false})
    einmal_spielen(DEUTSCH, quadrate,
                   {[&] {
                      schreiben({verschiebungen(1), spannungen(1), verschiebungen(2), spannungen(2)});
                      std::filesystem::copy_file(pfad, andere, std::filesystem::copy_options::overwrite_existing);
                      ergebnisse_oeffnen(pfad);
                    },
                    "TI_Erg_LF2_Fall 3 = 1", "CB_Ergebnisart = Spannungen",
                    [&] {
                      ergebnisse_oeffnen(andere, naechster_lauf);
                      EXPECT_EQ(aktiver_lastfall_lesen(), naechster_lauf ? 2 : 1);
                      EXPECT_EQ(Ergebniskey_lesen(), naechster_lauf ? EB_KNOTENSPANNUNG : EB_VERSCHIEBUNG);
                    }});
  // The fixture removes only its own path.
  std::remove(andere.c_str());
}

// Whoever looks at the full load still does when it comes in shorter steps, and also when the first of them were shown meanwhile.
// The same time counts, then the end. Modes keep their number, whatever their frequency is now, and have none in common with
// steps.
TEST_F(Ergebnisse, ZeitpunktBleibtBeiAnderenSchritten) {
  // One block of displacements for each time, so that the number of a load case is the place of
  // its time in the list.
  const auto schritte = [](std::initializer_list<float> zeiten, Bofschritt art = SCHRITT_ZEIT) {
    std::vector<Block> bloecke;
    for (const float t : zeiten) bloecke.push_back(verschiebungen(t, art));
    return bloecke;
  };
  // The files before, the chosen case, the files that come after and the case that must be shown
  // at the end. From 0.5 and 1 with 1 chosen, the steps 0.2 to 1 lead to case 5, the same time.
  // With 0.3, 0.6 and 0.9 they lead to case 3, the end. If 0.5 and 2 stand around it, time 1 goes
  // before the end.
  const struct {
    std::vector<Block> vorher;
    int gewaehlt;
    // More than one file means that the first ones are shown only in passing. After 0.25 and 0.5
    // the wish for time 1 must still be known, so that it is found as case 4 in the longer file.
    std::vector<std::vector<Block>> danach;
    int gezeigt;
  } faelle[] = {
      {schritte({0.5f, 1}), 2, {schritte({0.2f, 0.4f, 0.6f, 0.8f, 1})}, 5},
      {schritte({0.5f, 1}), 1, {schritte({0.1f, 0.3f, 0.5f, 1})}, 3},
      {schritte({0.5f, 1}), 2, {schritte({0.5f, 1, 2})}, 2},
      {schritte({0.5f, 1}), 2, {schritte({0.3f, 0.6f, 0.9f})}, 3},
      {schritte({0.5f, 1}), 1, {schritte({0.3f, 0.6f, 0.9f})}, 1},
      {schritte({0.5f, 1}), 2, {schritte({0.25f, 0.5f}), schritte({0.25f, 0.5f, 0.75f, 1, 2})}, 4},
      {schritte({10, 20, 30}, SCHRITT_EIGENFORM), 2, {schritte({5, 10, 20}, SCHRITT_EIGENFORM)}, 2},
      {schritte({0.5f, 1}), 2, {schritte({5, 10, 20}, SCHRITT_EIGENFORM)}, 1},
      {schritte({10, 20}, SCHRITT_EIGENFORM), 2, {schritte({0.5f, 1, 1.5f})}, 1},
  };
  name = "Zeitpunkt_";
  for (const auto& fall : faelle) {
    std::vector<Handlung> handlungen = {[&] { schreiben(fall.vorher), ergebnisse_oeffnen(pfad); }};
    const std::string zeit = zeitziffern(fall.vorher[fall.gewaehlt - 1].zeit);
    const char* wort = fall.vorher[0].schritt == SCHRITT_EIGENFORM ? "Frequenz_" : "Zeitpunkt_";
    // The first case is shown after opening and needs no click.
    if (fall.gewaehlt > 1) handlungen.push_back("TI_Erg_LF" + std::to_string(fall.gewaehlt) + "_" + wort + zeit + " = 1");
    // The list is played within the same round, while the table that neu refers to still exists.
    for (const std::vector<Block>& neu : fall.danach) handlungen.push_back([&] { schreiben(neu), ergebnisse_oeffnen(pfad); });
    handlungen.push_back([&] { EXPECT_EQ(aktiver_lastfall_lesen(), fall.gezeigt) << zeit << " " << fall.danach.back().size(); });
    einmal_spielen(DEUTSCH, quadrate, handlungen);
  }
}

// Opened from the menu, another case, stresses, every component: what stands in the boxes is what is shown.
TEST_F(Ergebnisse, Auswahl) {
  schreiben({verschiebungen(0.1f), verschiebungen(0.2f), spannungen(0.2f)});
  const auto komponente = [](const char* text, int nummer) -> std::vector<Handlung> {
    return {std::string("CB_Ergebniskomponente = ") + text,
            [text, nummer] { EXPECT_EQ(Ergebniskomponente_lesen(), nummer) << text; }};
  };
  std::vector<Handlung> handlungen = {"Datei = " + pfad,
                                      "MI_Ergebnisdatei",
                                      [] {
                                        EXPECT_EQ(Ergebniskey_lesen(), 231);
                                        // Node 2 moves in y by 1 * 2 * 2 = 4: block 1, component
                                        // 2, node 2.
                                        EXPECT_FLOAT_EQ(knotenprepostverformung(2)[1], knotenkoordinaten(2)[1] + 4);
                                      },
                                      "TI_Erg_LF2_Fall 2 = 1",
                                      [] { EXPECT_EQ(aktiver_lastfall_lesen(), 2); },
                                      "CB_Ergebnisart = Spannungen",
                                      [] { EXPECT_EQ(Ergebniskey_lesen(), 619); }};
  // The numbers have gaps because not every component is tried: 1 to 6 are stored, and the others
  // are computed. The last one, 0, leads back to the beginning.
  for (const auto& [text, nummer] : {std::pair{"sigma_x", 1},
                                     {"sigma_z", 3},
                                     {"tau_xy", 4},
                                     {"tau_yz", 6},
                                     {"erste Hauptspannung", 7},
                                     {"dritte Hauptspannung", 9},
                                     {"Misesspannung", 0}})
    for (const Handlung& h : komponente(text, nummer)) handlungen.push_back(h);
  // While results are switched off a node is added. When they are switched on again, the deformed
  // shape must cover it as well; it has no result and stays at its own place.
  handlungen.insert(handlungen.end(), {"BT_Ergebnisse",
                                       [] {
                                         EXPECT_EQ(Ergebnis_lesen(), 0);
                                         const float ort[] = {7, 8, 9};
                                         knoten_schreiben(4711, ort);
                                       },
                                       "BT_Ergebnisse",
                                       [] {
                                         EXPECT_EQ(Ergebnis_lesen(), 3);
                                         EXPECT_EQ(knotenprepostverformung(knoten_anzahl())[0], 7);  // made since
                                       }});
  spielen(quadrate, handlungen);
}

// While a deformed shape is shown, a saved picture has the same distance as the dialog.
TEST_F(Ergebnisse, AbstaendeSindDieDesTeils) {
  schreiben({verschiebungen(1)});
  const auto vergleichen = [] {
    const float* verformt = knotenprepostverformung(3);
    // Without this the test would say nothing: in an undeformed shape both distances are equal.
    EXPECT_NE(verformt[0], knotenkoordinaten(3)[0]);
    // The list is emptied first, so the one text in it must come from info_zeichnen. The check has
    // to run before the dialog is left, since it reads the dialog's field.
    zeichenliste_leeren();
    info_zeichnen(0);
    ASSERT_EQ(zeichenliste().texte.size(), 1u);
    EXPECT_EQ(zeichenliste().texte[0].text, text_lesen("EY_KnotenabstandAbstand"));
  };
  einmal_spielen(DEUTSCH, quadrate,
                 {[&] { ergebnisse_oeffnen(pfad); }, "MI_KnotenInfoAbstand", "EY_KnotenabstandNummer = 1 3", vergleichen,
                  "BT_MenuVerlassen"});
}

// In a window of the usual size, alone and in a partner's, the bar has one row, and its boxes have room for what one mostly
// reads.
TEST_F(Ergebnisse, DieLeisteBleibtEineReihe) {
  schreiben({verschiebungen(1), spannungen(1)});
  const auto pruefen = [] {
    const Element& leiste = *kwElement_suchen(KW_MENUBAR, "MB_Menubar");
    const Element& foto = *kwElement_suchen(KW_MENUITEM, "MI_Foto");
    // Two rows would be at least twice as high as one entry.
    EXPECT_LT(leiste.hoehe, 2 * foto.hoehe);
    for (const Text box : {"CB_Ergebnisart", "CB_Ergebniskomponente"}) {
      const Element& e = *kwElement_suchen(KW_COMBOBOX, box);
      // Pixels beside the text that the frame and the arrow of the box take up.
      constexpr int rand_und_pfeil = 21;
      EXPECT_EQ(e.zustand, KW_SICHTBAR);
      EXPECT_LE(kwTextbreite(e.text) + rand_und_pfeil, e.breite) << e.text;
    }
  };
  // 0 stands for a window alone, 7 for one with a partner. Both kinds are checked because their
  // texts differ in length.
  for (const int partner : {0, 7}) {
    partner_setzen(partner);
    spielen(quadrate, {[&] { ergebnisse_oeffnen(pfad); }, "CB_Ergebnisart = Verschiebungen", pruefen,
                       "CB_Ergebnisart = Spannungen", pruefen});
  }
  // The setting outlives the test, and the next one expects a window that is alone.
  partner_setzen(0);
}

// Life results of a file: each component of its row has one name in the box, under the legend and at the node.
TEST_F(Ergebnisse, Lebensdauer) {
  // The first line of the file says which columns follow, and the row belongs to node 5. In the
  // DATA6 file 0.3 is the damage, 110 the first amplitude, 130 the one at the corner and 0.8 the
  // utilisation. The amplitude 120 is not tried.
  struct {
    const char *inhalt, *art;
    std::vector<std::array<const char*, 3>> komponenten;  // choice, legend, line
  } faelle[] = {{"DATA6\n5 0.3 110 120 130 0.8\n",
                 "Lebensdauer",
                 {{"Schadenssumme", "Schadenssumme", "damage: 0.3"},
                  {"Aequiv. Ampl. 1", "Aequivalente Ampl. 1", "ampl1: 110.0"},
                  {"Aequiv. Ampl. Ecklastspielzahl", "Aequivalente Ampl. Ecklastspielzahl", "amplcorner: 130.0"},
                  {"Auslastungsgrad", "Auslastungsgrad", "utility grad: 0.8"}}},
                {"DATA\n5 0.3\n", "Lebensdauer", {{"Schadenssumme", "Schadenssumme", "damage: 0.3"}}},
                {"DATA_FKM\n5 0.6 0.4\n",
                 "Lebensdauer FKM",
                 {{"Auslastungsgr. Statik", "Auslastungsgrad (statisch)", "utility grad (stat): 0.6"},
                  {"Auslastungsgr. Ermuedig.", "Auslastungsgrad (Ermuedung)", "utility grad (fat): 0.4"}}},
                {"DATA_W9\n5 0.3 7 90 1 2 3 0.8 55\n",
                 "Schweisslebensdauer",
                 {{"Schweissnahtnummer", "Schweissnahtnummer", "weld number: 7.0"},
                  {"FAT-Klasse", "FAT-Klasse", "FAT: 90.0"},
                  {"Verw.Strukturspg", "Verw.Strukturspg", "used equi. stress: 55.0"}}}};
  // Cuts off the four characters of ".bof" to name a text file beside it.
  const std::string stamm = pfad.substr(0, pfad.size() - 4), datei = stamm + ".exp";
  for (const auto& f : faelle) {
    // The stream is a temporary and closes at the end of the statement, so the file is complete
    // before it is opened in the viewer.
    std::ofstream(datei) << f.inhalt;
    std::vector<Handlung> handlungen = {[&] { EXPECT_TRUE(ergebnisse_oeffnen(datei)) << f.inhalt; },
                                        [&] { EXPECT_EQ(text_lesen("CB_Ergebnisart"), f.art); }};
    for (const auto& [auswahl, legende, zeile] : f.komponenten)
      handlungen.insert(handlungen.end(), {std::string("CB_Ergebniskomponente = ") + auswahl, [=] {
                                             EXPECT_EQ(palettentitel(Ergebniskey_lesen(), Ergebniskomponente_lesen()), legende);
                                             EXPECT_EQ(knotenwerttext(5), zeile);
                                           }});
    einmal_spielen(DEUTSCH, quadrate, handlungen);
  }
  // Columns that the file does not have are not offered.
  std::ofstream(datei) << "DATA\n5 0.3\n";
  einmal_spielen(DEUTSCH, quadrate, {[&] {
                   EXPECT_TRUE(ergebnisse_oeffnen(datei));
                   EXPECT_EQ(boxzeilen("CB_Ergebniskomponente"), std::vector<std::string>{"Schadenssumme"});
                 }});
  // The second name is a result file beside the text file, which the fixture does not know of.
  for (const char* endung : {".exp", "_exp.bof"}) std::remove((stamm + endung).c_str());
}

// Attributes of a stress file stay in the model and are shown like results; who has none is no extreme.
TEST_F(Ergebnisse, Attribute) {
  const std::string stamm = pfad.substr(0, pfad.size() - 4), datei = stamm + ".lst";
  // Three lines of heading, then a row for each of nodes 1 to 3 in the order of the names: number,
  // tc, stress, temperature and fat. Nodes 4 to 6 are left without attributes.
  std::ofstream(datei) << "Number_of_headlines 3\nNumber_of_columns 5\nMeaning_of_parameters_begin num tc sx temp fat\n"
                          "1 4 100 20 90\n2 4 100 30 80.5\n3 4 100 40 71\n";
  einmal_spielen(
      DEUTSCH, quadrate,
      {[&] { EXPECT_TRUE(ergebnisse_oeffnen(datei)); }, "CB_Ergebnisart = Knotenattribute",
       [] {
         // Only the two attributes are listed here, and the stress of the same row is found under
         // its own kind. Node 5 has an empty text, and if it counted as 0 the minimum would not be
         // 20. The FAT value 80.5 is shown as 80.
         EXPECT_EQ(boxzeilen("CB_Ergebniskomponente"), (std::vector<std::string>{"Temperatur", "Schweissnahtklasse(FAT)"}));
         EXPECT_EQ(knotenwerttext(2), "temp: 30.0");
         EXPECT_NEAR(Ergebnisminimum_lesen(), 20, 1e-3);
         EXPECT_NEAR(Ergebnismaximum_lesen(), 40, 1e-3);
         EXPECT_EQ(knotenwerttext(5), "");
       },
       "CB_Ergebniskomponente = Schweissnahtklasse(FAT)", [] { EXPECT_EQ(knotenwerttext(2), "FAT: 80"); },
       "CB_Ergebnisart = Spannungen", [] { EXPECT_EQ(Ergebniskey_lesen(), EB_KNOTENSPANNUNG); }});
  for (const char* endung : {".lst", ".bof"}) std::remove((stamm + endung).c_str());
}

// The limits keep their bits when a box is ticked; a limit that is no number changes nothing.
TEST_F(Ergebnisse, Parameter) {
  schreiben({verschiebungen(0.1f)});
  float maximum = 0;
  const Spiel spiel =
      spielen(quadrate, {[&] { ergebnisse_oeffnen(pfad); }, "MI_Ergebnisparameter", "Bild ergebnisparameter",
                         [&] { Ergebnismaximum_schreiben(maximum = 0.110437f); }, "BT_MenuVerlassen", "MI_Ergebnisparameter",
                         "CB_ErgebnisExtremwert",
                         [&] {
                           EXPECT_EQ(Ergebnismaximum_lesen(), maximum);
                           EXPECT_EQ(Extremstellen_kennzeichnen_lesen(), 1);
                         },
                         "EY_ErgebnisIntervalle = 40", [] { EXPECT_EQ(Ergebnisintervalle_lesen(), 25); },
                         "EY_ErgebnisMax = ", [&] { EXPECT_EQ(Ergebnismaximum_lesen(), maximum); }, "CB_ErgebnisLogarithmus",
                         [] { EXPECT_EQ(Ergebnisminimum_lesen(), 0); }, "CB_ErgebnisExtremwert", "BT_MenuVerlassen"});
  // Each message ends with a line break, so this counts messages without fixing their words.
  EXPECT_EQ(std::ranges::count(spiel.meldungen, '\n'), 1) << spiel.meldungen;
}

// Square 2 is hidden, and with it nodes 5 and 6, which have the largest values.
TEST_F(Ergebnisse, NachDemLogarithmusZaehltWasManSieht) {
  schreiben({verschiebungen(0.1f)});
  // Ticking the logarithm and clearing it again makes the limits anew. Node 4 has the largest
  // value still in sight, since nodes 5 and 6 belong to square 2 alone.
  spielen(quadrate, {[&] { ergebnisse_oeffnen(pfad); }, [] { elementshow_setzen(2, -1); }, "MI_Ergebnisparameter",
                     "CB_ErgebnisLogarithmus", "CB_ErgebnisLogarithmus",
                     [] {
                       EXPECT_EQ(Ergebnisminimum_lesen(), *knotenprepostergebnis(1));
                       EXPECT_EQ(Ergebnismaximum_lesen(), *knotenprepostergebnis(4));
                     },
                     "BT_MenuVerlassen"});
}

// The load case was chosen while square 2 was hidden, and with it the largest stresses. What was typed stays.
TEST_F(Ergebnisse, WasWiederEingeblendetIstHatFarben) {
  schreiben({spannungen(1), spannungen(2)});
  const auto maximum = [](float soll) { return [=] { EXPECT_NEAR(Ergebnismaximum_lesen(), soll, 1e-3); }; };
  // Sigma x is case times node. Hiding square 2 leaves the limit at 6, but case 2 is chosen with
  // only nodes 1 to 4 in sight: 2 * 4 = 8. Showing everything again widens it to 2 * 6 = 12. The
  // typed 7 is kept through the same steps.
  einmal_spielen(
      DEUTSCH, quadrate,
      {[&] { ergebnisse_oeffnen(pfad); }, "CB_Ergebniskomponente = sigma_x", "MI_ElementNoShow", "EY_Elementauswahl = 2",
       "BT_MenuVerlassen", maximum(6), "TI_Erg_LF2_Fall 2 = 1", maximum(8), "BT_AllesEinblenden", maximum(12),
       "MI_Ergebnisparameter", "EY_ErgebnisMax = 7", "BT_MenuVerlassen", "BT_ShowNoshow", "BT_AllesEinblenden", maximum(7)});
}

// Three cases: 2, 3, 1, 2, ... Cancel brings back what was shown, to the bit.
TEST_F(Ergebnisse, Animation) {
  schreiben({verschiebungen(0.1f), verschiebungen(0.2f), verschiebungen(0.3f)});
  const auto takt = [](const char* erwartet) {
    return [erwartet] {
      // Calls the timer's callback directly, so the test neither waits nor depends on how fast the
      // machine is.
      kwRueckrufe.kwUserTimer(KW_ANIMATION);
      EXPECT_EQ(text_lesen("EY_AnimationLastfall"), erwartet);
    };
  };
  float maximum = 0, verformt = 0;
  // The tick before the start changes nothing. Afterwards the cases follow one another and begin
  // again after the third. The limit and the shape are remembered before the dialog opens and
  // compared exactly after leaving it, while case 2 is on display.
  spielen(quadrate, {[&] {
                       ergebnisse_oeffnen(pfad);
                       maximum = Ergebnismaximum_lesen();
                       verformt = knotenprepostverformung(3)[0];
                     },
                     "MI_Ergebnisanimation", "Bild ergebnisanimation", takt("1"), "BT_AnimationStart", takt("2"), takt("3"),
                     takt("1"), takt("2"), [&] { EXPECT_NE(knotenprepostverformung(3)[0], verformt); }, "BT_MenuVerlassen",
                     [&] {
                       EXPECT_EQ(Ergebnismaximum_lesen(), maximum);
                       EXPECT_EQ(knotenprepostverformung(3)[0], verformt);
                     }});
  // The limits widen until all cases have been seen: the third has the largest values. A typed one holds.
  const auto grenzen = [&](float kleinste, float groesste) {
    // Each call moves on by one case and then compares the limits.
    return [=] {
      kwRueckrufe.kwUserTimer(KW_ANIMATION);
      EXPECT_NEAR(Ergebnisminimum_lesen(), kleinste, 1e-3);
      EXPECT_NEAR(Ergebnismaximum_lesen(), groesste, 1e-3);
    };
  };
  const float eins = std::sqrt(14.f);  // of the first node in the first case
  // A length is case times node times the root of 14, and the first tick shows case 2: from 2 to
  // 12 times that root. Case 3 raises the upper limit to 18, case 1 lowers the lower one to 1, and
  // the next tick changes nothing more. With 5 typed as the maximum, only the minimum follows the
  // values.
  einmal_spielen(DEUTSCH, quadrate,
                 {[&] { ergebnisse_oeffnen(pfad); }, "MI_Ergebnisanimation", "BT_AnimationStart", grenzen(2 * eins, 12 * eins),
                  grenzen(2 * eins, 18 * eins), grenzen(eins, 18 * eins), grenzen(eins, 18 * eins), "BT_MenuVerlassen",
                  "MI_Ergebnisanimation", "EY_AnimationMax = 5", "BT_AnimationStart", grenzen(2 * eins, 5), grenzen(2 * eins, 5),
                  "BT_MenuVerlassen"});
}

// A truss may be asked for, a shell not.
TEST_F(Ergebnisse, InnereKraefte) {
  schreiben({verschiebungen(0.1f)});
  const auto netz = [] {
    Pruefnetz n;
    n.gitter(104, 2, 1);
    // The first word counts those behind it, here two elastic constants and the mark for no
    // temperature. The values are written right after the name of the material, and the property
    // then refers to it as number 1.
    const int stahl[] = {3, float2integer(210000), float2integer(0.3f), float2integer(keine_temperatur)};
    material_schreiben("STAHL");
    materialwerte_schreiben(MATERIAL_ELASTIZITAET, stahl);
    const int flaeche[] = {1, float2integer(10)};
    property_schreiben("STAB", PROPERTY_STAB, 1);
    propertywerte_schreiben(flaeche);
    // The truss becomes element 3, behind the two shells.
    n.element(101, zelle(0, 0, 0), 1);
  };
  const Spiel spiel =
      spielen(netz, {[&] { ergebnisse_oeffnen(pfad); }, "MI_InnereKraefte", "EY_InnereKraefteNummer = 1",
                     [] { EXPECT_EQ(prepost_anzahl(), 0); }, "EY_InnereKraefteNummer = 3", "EY_InnereKraefteNummer = 3",
                     [] {
                       ASSERT_EQ(prepost_anzahl(), 1);
                       EXPECT_EQ(prepost_lesen(1)[1], 15);
                     },
                     "BT_NurUndo", [] { EXPECT_EQ(prepost_anzahl(), 0); }});
  EXPECT_EQ(std::ranges::count(spiel.meldungen, '\n'), 1) << spiel.meldungen;
  // The displacements stay when a cross-section changes: then these are the forces of no part at all.
  const Spiel geaendert = spielen(netz, {[&] { ergebnisse_oeffnen(pfad), ++modellaenderungen; }, "MI_InnereKraefte"});
  EXPECT_NE(geaendert.meldungen.find("wie es jetzt ist"), std::string::npos) << geaendert.meldungen;
}

// The curves of the last record: values of the last point.
std::vector<float> kurvenende() {
  // Takes the newest record and returns an empty list if it is of another kind. Its second word
  // counts the words behind the first two, the third the curves. The last point stands at the end,
  // one value for each curve: with 20 words behind and two curves, words 20 and 21 are read.
  const int* eintrag = prepost_lesen(prepost_anzahl());
  if (eintrag[0] != 70105) return {};
  const int anzahl = eintrag[2], ende = eintrag[1] + 2;
  std::vector<float> werte;
  for (int i = ende - anzahl; i < ende; ++i) werte.push_back(i2f(eintrag + i));
  return werte;
}

// Uniaxial, pure shear, and a plane state on the second face of a shell; a case without stresses leaves no gap behind it.
TEST_F(Ergebnisse, SpannungsverlaufEinesKnotens) {
  // One state of stress for each block, in the order of the six components. The second belongs to
  // displacements in the first file and is empty. The last one is used for the second face of the
  // shell.
  constexpr float zustaende[][6] = {{100, 0, 0, 0, 0, 0}, {}, {0, 0, 0, 50, 0, 0}, {0, 0, 0, 50, 0, 0}, {80, 20, 0, 40, 0, 0}};
  // The block number picks the state, the same for all nodes, so it does not matter which node is
  // asked for.
  wert = [&](int block, int i, int) { return zustaende[block - 1][i - 1]; };
  const auto punkte = [](std::vector<float> erwartet) {
    return [erwartet] {
      const std::vector<float> kurven = kurvenende();
      ASSERT_EQ(kurven.size(), erwartet.size());
      for (std::size_t i = 0; i < kurven.size(); ++i) EXPECT_NEAR(kurven[i], erwartet[i], 1e-3);
    };
  };
  const auto wuerfel = [] { Pruefnetz().wuerfel(112, 1); };
  // The second row of the table: its text must fit with 8 pixels to spare, and the row must be as
  // wide as the table itself.
  const auto zeilen_passen = [] {
    const int reihe = kwElementnummer_bestimmen(KW_ALLE, "TB_ErgebnisverlaufTabelle_Entry_2");
    EXPECT_LE(kwTextbreite(element(reihe).text), element(reihe).breite - 8) << element(reihe).text;
    EXPECT_EQ(element(reihe).breite, element(kwElementmutter_lesen(reihe)).breite);
  };
  schreiben({spannungen(0.1f), verschiebungen(0.2f), spannungen(0.3f)});
  // The last point is pure shear of 50, whose equivalent stress is 50 times the root of 3, or
  // 86.6025. With the shear curve ticked its value comes first. Three cases give only two rows,
  // because the middle one has no stresses.
  spielen(wuerfel, {[&] { ergebnisse_oeffnen(pfad); }, "MI_Knotenergebnisverlauf", "RB_Spannungsverlauf",
                    "EY_KnotenergebnisverlaufNummer = 3", "Bild verlauf", punkte({86.6025f}), "CB_TauXYVerlauf",
                    punkte({50, 86.6025f}), [] { EXPECT_EQ(kwTextbox_Zeilenanzahl("TB_ErgebnisverlaufTabelle"), 2); },
                    zeilen_passen, "BT_NurUndo", [] { EXPECT_EQ(prepost_anzahl(), 0); }});

  wert = [&](int block, int i, int) { return zustaende[block == 1 ? 0 : 4][i - 1]; };
  // Two blocks of the same kind and time are the two faces in one case.
  schreiben({spannungen(0.1f), spannungen(0.1f)});
  // The second face has 80, 20 and a shear of 40. Its equivalent stress is the root of 6400 + 400
  // - 1600 + 4800, which is 100, as on the first face. Its principal stresses are 50 plus and
  // minus the root of 30 * 30 + 40 * 40, so 100 and 0. Curves are ordered by quantity and then by
  // face, hence 100, 100, 0, 0.
  spielen(quadrate, {[&] { ergebnisse_oeffnen(pfad); }, "MI_Knotenergebnisverlauf", "RB_Spannungsverlauf",
                     "EY_KnotenergebnisverlaufNummer = 3", punkte({100, 100}), "CB_Sigma1Verlauf", "CB_Sigma2Verlauf",
                     "CB_MisesVerlauf", punkte({100, 100, 0, 0})});

  // The rows are copied into spreadsheets: times that lie close together stay apart.
  schreiben({verschiebungen(1.005f), verschiebungen(1268.5f)});
  spielen(wuerfel, {[&] { ergebnisse_oeffnen(pfad); }, "MI_Knotenergebnisverlauf", "EY_KnotenergebnisverlaufNummer = 3",
                    [] {
                      const auto& zeilen = element(kwElementnummer_bestimmen(KW_TEXTBOX, "TB_ErgebnisverlaufTabelle")).zeilen;
                      ASSERT_EQ(zeilen.size(), 2u);
                      EXPECT_TRUE(zeilen[0].starts_with("1.005 ")) << zeilen[0];
                      EXPECT_TRUE(zeilen[1].starts_with("1268.5 ")) << zeilen[1];
                    },
                    zeilen_passen});
}

// Displacements and all layers of stresses are taken over, temperatures are not.
TEST_F(Ergebnisse, DateienVereinen) {
  const std::string ziel = pfad + ".neu.bof", andere = pfad + ".andere.bof";
  // The actions for merging pfad with a second file: each source is named before the button that
  // adds it, and the target before Save.
  const auto vereinen = [&](const std::string& zweite, const std::string& neue) -> std::vector<Handlung> {
    std::vector<Handlung> handlungen = {"MI_ErgebnisVerbinden"};
    for (const std::string& quelle : {pfad, zweite})
      handlungen.insert(handlungen.end(), {"Datei = " + quelle, "BT_ErgebnisVerbindenHinzufuegen"});
    handlungen.insert(handlungen.end(), {"Bild vereinen", "Datei = " + neue, "BT_MenuSpeichern", "BT_MenuVerlassen"});
    return handlungen;
  };
  schreiben({verschiebungen(0.1f),
             spannungen(0.1f),
             spannungen(0.1f),
             {232, 7, "Geschwindigkeit.", 0.1f},
             {204, 2, "Temperaturen", 0.1f},
             verschiebungen(0.2f)});
  // The copy has to be made while pfad holds the six blocks, so that both sources are equal.
  std::filesystem::copy_file(pfad, andere, std::filesystem::copy_options::overwrite_existing);
  EXPECT_EQ(spielen(quadrate, vereinen(andere, pfad + ".neu")).meldungen, "");  // a point, but none of an extension
  std::vector<Bofblock> bloecke;
  ASSERT_TRUE(bof_bloecke_lesen(ziel, bloecke));
  std::string inhalt;
  for (const Bofblock& b : bloecke)
    inhalt += std::to_string(b.schluessel) + " " + std::to_string(b.lastfall) + " " + std::string(gekuerzt(b.name)) + "\n";
  // The second file goes on where the first one ends, at 0.2: its times become 0.3 and 0.4, and
  // its cases 3 and 4. Both layers of stresses keep their order within a case.
  EXPECT_EQ(inhalt,
            "231 1 Zeit=1.0000e-001\n619 1 Zeit=1.0000e-001\n619 1 Zeit=1.0000e-001\n231 2 Zeit=2.0000e-001\n"
            "231 3 Zeit=3.0000e-001\n619 3 Zeit=3.0000e-001\n619 3 Zeit=3.0000e-001\n231 4 Zeit=4.0000e-001\n");
  EXPECT_FLOAT_EQ(bloecke.back().zeit, 0.4f);
  float werte[3];
  EXPECT_TRUE(knotenergebnisse_lesen(2, bloecke.back().anfang, ziel, werte));
  // Node 2, component 3, from block 6 of the source: the values are taken over unchanged, although
  // the block is now the last of eight.
  EXPECT_EQ(werte[2], 6 * 3 * 2);

  // Removed so that the check below can tell whether a refused merge has written a target after
  // all.
  std::remove(ziel.c_str());
  std::ofstream(andere) << "*NODE\n";
  for (const auto& [zweite, neue] : {std::pair{andere, ziel}, {pfad, pfad}}) {  // no results; a source as the target
    std::vector<Handlung> handlungen = vereinen(zweite, neue);
    // pfad exists already, so there is a question about replacing it. The answer goes in front of
    // Save, which is the last action but one.
    if (neue == pfad) handlungen.insert(handlungen.end() - 2, "Ja");
    const Spiel spiel = spielen(quadrate, handlungen);
    EXPECT_EQ(std::ranges::count(spiel.meldungen, '\n'), 1) << spiel.meldungen;
    EXPECT_FALSE(std::filesystem::exists(ziel));
  }
  bloecke.clear();
  EXPECT_TRUE(bof_bloecke_lesen(pfad, bloecke));
  // The source that was also named as the target still has all its blocks, even after "Ja".
  EXPECT_EQ(bloecke.size(), 6u);
  std::remove(andere.c_str());
}

TEST_F(Ergebnisse, FremdeUndLeereDateien) {
  // Numbers from 5000 on belong to no node of the model, and the other file has no block at all.
  // Either way nothing is shown and there is one message.
  for (const bool fremd : {true, false}) {
    fremd ? schreiben({verschiebungen(1)}, 5000) : schreiben({});
    const Spiel spiel = spielen(quadrate, {"Datei = " + pfad, "MI_Ergebnisdatei", [] { EXPECT_EQ(Ergebnis_lesen(), 0); }});
    EXPECT_EQ(std::ranges::count(spiel.meldungen, '\n'), 1) << spiel.meldungen;
  }
}

// Nodes 4 to 9, of which the model has three.
TEST_F(Ergebnisse, EinesAnderenNetzes) {
  // The nodes in common are 4, 5 and 6. That is enough for the results to be shown, together with
  // the message.
  schreiben({verschiebungen(1)}, 4);
  const Spiel spiel = spielen(quadrate, {"Datei = " + pfad, "MI_Ergebnisdatei", [] { EXPECT_EQ(Ergebnis_lesen(), 3); }});
  EXPECT_EQ(spiel.meldungen, "Nachricht: die Ergebnisse gehoeren zu einem anderen Netz: 6 Werte, von denen das Modell 3 hat\n");
}

// Of a smaller mesh: the rest of this one would seem to be at rest.
TEST_F(Ergebnisse, EinesKleinerenNetzes) {
  schreiben({verschiebungen(1)});
  // Three squares have eight nodes, but the file ends at node 6.
  const Spiel spiel = spielen([] { Pruefnetz().gitter(104, 3, 1); }, {"Datei = " + pfad, "MI_Ergebnisdatei"});
  EXPECT_EQ(spiel.meldungen, "Nachricht: Ergebnisse gibt es nur fuer die Knoten 1 bis 6\n");
}

// A run makes tetrahedra of a pyramid, with a node more.
TEST_F(Ergebnisse, EinerPyramide) {
  schreiben({verschiebungen(1)});
  // Five nodes, while the file has values for six. The extra one must not be taken for a sign of
  // another mesh, so no message is expected.
  const auto pyramide = [] { Pruefnetz().element(E_PYRAMIDE5, {{0, 0, 0}, {4, 0, 0}, {4, 4, 0}, {0, 4, 0}, {2, 2, 4}}); };
  const Spiel spiel = spielen(pyramide, {"Datei = " + pfad, "MI_Ergebnisdatei", [] { EXPECT_EQ(Ergebnis_lesen(), 3); }});
  EXPECT_EQ(spiel.meldungen, "");
}

// It divides a beam that passes through the sheet to which it is glued.
TEST_F(Ergebnisse, EinesGeteiltenBalkens) {
  schreiben({verschiebungen(1)});
  // The beam passes through the triangle at (1, 1, 0), where no node stands. With three nodes of
  // the triangle and two of the beam there are five, and the sixth row of the file is the node
  // that a run puts there.
  const auto balken = [] {
    Pruefnetz netz;
    netz.element(E_DREIECK3, {{0, 0, 0}, {8, 0, 0}, {0, 8, 0}});
    netz.element(E_BALKEN, {{1, 1, -4}, {1, 1, 4}});
    std::vector<int> kontakt = {0, R_KONTAKT_FEST, knotenset_schreiben("BLECH"), knotenset_schreiben("BALKEN"), 0, 0};
    const std::vector<int> name = packname("K1");
    kontakt.insert(kontakt.end(), name.begin(), name.end());
    // The first word counts those behind it and can be set only when the packed name is attached:
    // six words and a name of n words give 5 + n.
    kontakt[0] = static_cast<int>(kontakt.size()) - 1;
    randbedingungen_schreiben(kontakt.data());
  };
  const Spiel spiel = spielen(balken, {"Datei = " + pfad, "MI_Ergebnisdatei", [] { EXPECT_EQ(Ergebnis_lesen(), 3); }});
  EXPECT_EQ(spiel.meldungen, "");
}

// What a run has left that was interrupted is shown, but not as if it were whole. Five steps of 0.002 are 0.01.
TEST_F(Ergebnisse, EinerAbgebrochenenBerechnung) {
  const auto abbrechen = [&] {
    // The same steps as in schreiben, but without closing the file at the end, which is what marks
    // it as unfinished.
    ergebnisdatei_initialisieren(1, pfad);
    // The product need not be the number nearest to 0.01, but the name of the case must still say
    // 0.01.
    const Bofkopf kopf{.schluessel = EB_VERSCHIEBUNG, .zeilen = 1, .woerter = 7, .titel = "Verschiebungen", .zeit = 5 * 0.002f};
    bof_block_schreiben(pfad, kopf, [](long long, int, int* woerter) { std::fill_n(woerter, 7, 0), woerter[0] = 2; });
  };
  const auto gezeigt = [] { EXPECT_EQ(lastfaelle().at(0).name, "Zeitpunkt_0.01"); };
  const auto ganz = [&] {
    schreiben({verschiebungen(1)});
    // Makes sure that the second sequence really starts from a complete file.
    EXPECT_TRUE(bof_vollstaendig(pfad));
  };
  // In the first sequence the unfinished file is opened. In the second a complete one is on
  // display when the unfinished one takes its place on the disk; the next click, whatever it does
  // itself, must bring the new content and the message. Both times there is one message only.
  const std::vector<Handlung> faelle[] = {{abbrechen, "Datei = " + pfad, "MI_Ergebnisdatei", gezeigt},
                                          {ganz, "Datei = " + pfad, "MI_Ergebnisdatei", abbrechen, "BT_Zentrieren", gezeigt}};
  for (const std::vector<Handlung>& handlungen : faelle) {
    const std::string meldungen = spielen(quadrate, handlungen).meldungen;
    EXPECT_TRUE(meldungen.starts_with("Nachricht: diese Berechnung ist nicht zu Ende")) << meldungen;
    EXPECT_EQ(std::ranges::count(meldungen, '\n'), 1) << meldungen;
  }
}

}  // namespace
}  // namespace korvex
