#include <algorithm>
#include <cmath>
#include <random>

#include "formats/ergebnisverzeichnis.h"
#include "model/anforderung.h"
#include "results/fremdlauf.h"
#include "results/hauptspannungen.h"
#include "results/innere_kraefte.h"

using namespace korvex;

TEST(FrdErgebnisse, PlatteInBiegung) {
  Fremdlauf lauf("platte.inp");
  lauf.kopieren("platte.frd");
  ASSERT_TRUE(lauf.umwandeln("platte.frd")) << umwandlungsmeldung();
  EXPECT_EQ(umwandlungsmeldung(), "");
  EXPECT_EQ(lauf.bof, lauf.ordner / "platte.bof");
  const auto bloecke = lauf.bloecke();
  ASSERT_EQ(bloecke.size(), 10u);  // two faces at nodes and elements, in two load cases
  EXPECT_EQ(bloecke.front().name, "1");
  EXPECT_EQ(bloecke.back().name, "2");
  for (const int fall : {1, 2}) {
    const float last = static_cast<float>(fall);
    std::vector<float> weg = lauf.zeilen(fall, EB_VERSCHIEBUNG)[2];
    EXPECT_TRUE(std::all_of(weg.begin() + 3, weg.end(), [](float w) { return std::isnan(w); })) << "the file has no rotations";
    weg.resize(3);
    nahe(weg, {0, 0, last * 7.89375e-2f}, 1e-6f);
    const std::vector<float> unten = {last * 1187.73f, last * 256.064f, 0, last * 10.4006f, 0, 0};
    std::vector<float> oben = unten;
    for (float& s : oben) s = -s;
    nahe(lauf.zeilen(fall, EB_KNOTENSPANNUNG, "Unterspannungen")[2], unten, 0.02f);
    nahe(lauf.zeilen(fall, EB_KNOTENSPANNUNG, "Spannungen")[2], oben, 0.02f);
    const std::vector<float> mitte = {last * (1827.85f + 1187.73f) / 2, last * (556.712f + 256.064f) / 2};
    nahe(lauf.zeilen(fall, EB_ELEMENTSPANNUNG, "Unterspannungen")[1], mitte, 0.02f);
  }
}

TEST(FrdErgebnisse, SchritteUndEigenformen) {
  Fremdlauf lauf("platte.inp");
  std::string inhalt = Fremdlauf::vorlage("platte.frd");
  constexpr std::string_view statisch = "0    2           1", modal = "2    2MODAL      1";
  for (std::size_t i = inhalt.find(statisch); i != inhalt.npos; i = inhalt.find(statisch, i))
    inhalt.replace(i, statisch.size(), modal);
  lauf.schreiben("platte.frd", inhalt);
  ASSERT_TRUE(lauf.umwandeln("platte.frd")) << umwandlungsmeldung();
  for (const Bofblock& b : lauf.bloecke()) EXPECT_EQ(b.schritt, b.fall == 1 ? SCHRITT_ZEIT : SCHRITT_EIGENFORM) << b.titel;
}

TEST(FrdErgebnisse, OhneDrehungenKeineInnerenKraefte) {
  Fremdlauf lauf("balken_frd.inp");
  lauf.kopieren("balken_frd.frd");
  ASSERT_TRUE(lauf.umwandeln("balken_frd.frd")) << umwandlungsmeldung();
  ASSERT_EQ(ergebniskopf_einlesen(lauf.bof), 1);
  ergebnis_markieren(1, 1);
  float kraefte[12];
  EXPECT_EQ(innere_kraefte_bestimmen(1, 1, kraefte), "es sind keine Knotenverschiebungen vorhanden");
}

TEST(FrdErgebnisse, AlleKoerper) {
  Fremdlauf lauf("koerper.inp");
  lauf.kopieren("koerper.frd");
  ASSERT_TRUE(lauf.umwandeln("koerper.frd")) << umwandlungsmeldung();
  auto spannungen = lauf.zeilen(1, EB_KNOTENSPANNUNG), elemente = lauf.zeilen(1, EB_ELEMENTSPANNUNG);
  ASSERT_EQ(static_cast<int>(spannungen.size()), knoten_anzahl());
  // The solver itself extrapolates to five digits only.
  for (const auto& [knoten, werte] : spannungen) nahe(werte, pruefspannung, 0.06f, std::to_string(knoten));
  ASSERT_EQ(elemente.size(), 6u);
  for (const auto& [element, werte] : elemente) nahe(werte, pruefspannung, 0.06f, std::to_string(element));
  nahe(lauf.zeilen(1, EB_VERSCHIEBUNG)[13], {9e-3f, 2e-3f, 0}, 1e-7f);  // node 13 at (7, 1, 0)
}

// Shells and beams of every kind are computed as solids: their nodes are found again, the middles of edges too.
TEST(FrdErgebnisse, SchalenUndBalkenAllerArten) {
  Fremdlauf lauf("schalen.inp");
  lauf.kopieren("schalen.frd");
  ASSERT_TRUE(lauf.umwandeln("schalen.frd")) << umwandlungsmeldung();
  auto unten = lauf.zeilen(1, EB_KNOTENSPANNUNG, "Unterspannungen");
  nahe(unten[6], {219.745f, 58.7739f, 0, -179.92f}, 0.01f);    // S8, between corners 2 and 3
  nahe(unten[15], {277.441f, 35.5405f, 0, -211.929f}, 0.01f);  // S6
  nahe(unten[42], {-298.144f, -127.776f, 0, 0}, 0.01f);        // S3
  EXPECT_FALSE(unten.contains(22));
  nahe(lauf.zeilen(1, EB_VERSCHIEBUNG)[22], {0, 0, 5.36677e-2f}, 1e-6f);  // B31, the middle of four nodes
}

// Beams have no stresses here. Where they are all there is, none are offered.
TEST(FrdErgebnisse, BalkenAlleinHabenKeineSpannungen) {
  Fremdlauf lauf("frd_balken.inp");
  lauf.kopieren("frd_balken.frd");
  ASSERT_TRUE(lauf.umwandeln("frd_balken.frd")) << umwandlungsmeldung();
  for (const Bofblock& b : lauf.bloecke()) EXPECT_EQ(b.schluessel, EB_VERSCHIEBUNG);
}

// A sheet that ends on a cube has the larger stress there. The cube has the mean of what is its own.
TEST(FrdErgebnisse, BlechAmBlock) {
  Fremdlauf lauf("blech_und_block.inp");
  lauf.kopieren("blech_und_block.frd");
  ASSERT_TRUE(lauf.umwandeln("blech_und_block.frd")) << umwandlungsmeldung();
  auto knoten = lauf.zeilen(1, EB_KNOTENSPANNUNG);
  for (const int k : {6, 7}) {
    EXPECT_NEAR(lstdatei_misesspannung_bestimmen(knoten[k].data()), 89.6, 0.05) << k;
    EXPECT_NEAR(knoten[k][0], 100, 0.5) << k;
  }
  EXPECT_NEAR(lauf.zeilen(1, EB_ELEMENTSPANNUNG)[1][0], 13.19, 0.01);
}

// Each sheet has a stress of its own where it meets others: the largest one is shown, and an element has what is its own.
TEST(FrdErgebnisse, WoBlecheSichTreffen) {
  const struct {
    const char* datei;
    int schluessel;
    std::vector<int> nummern;
    float kleinste, groesste;
  } faelle[] = {
      {"steg", EB_KNOTENSPANNUNG, {13, 14, 33}, 173, 199},  // an upright web on a sheet, pushed sideways
      {"steg", EB_ELEMENTSPANNUNG, {55}, 183, 184},
      {"stufe", EB_KNOTENSPANNUNG, {7, 8, 18}, 172, 174},          // the thickness changes
      {"gewendet_halb", EB_KNOTENSPANNUNG, {14, 15, 17}, 46, 48},  // numbered the other way round beyond these nodes
      {"bogen", EB_ELEMENTSPANNUNG, {1, 2, 3, 4}, 100, 101},       // pulled along its axis; in its middle it faces the x axis
  };
  for (const auto& f : faelle) {
    Fremdlauf lauf(f.datei + std::string(".inp"));
    lauf.kopieren(f.datei + std::string(".frd"));
    ASSERT_TRUE(lauf.umwandeln(f.datei + std::string(".frd"))) << umwandlungsmeldung();
    auto unten = lauf.zeilen(1, f.schluessel, "Unterspannungen"), oben = lauf.zeilen(1, f.schluessel, "Spannungen");
    for (const int i : f.nummern) {
      const float groessere =
          std::max(lstdatei_misesspannung_bestimmen(unten[i].data()), lstdatei_misesspannung_bestimmen(oben[i].data()));
      EXPECT_GE(groessere, f.kleinste) << f.datei << i;
      EXPECT_LE(groessere, f.groesste) << f.datei << i;
    }
  }
}

// With NLGEOM a strap has turned by 45 degrees and is pulled. Where a run was linear, the stresses lie in the sheet as it was.
// The second file has OUTPUT=2D.
TEST(FrdErgebnisse, GedrehtesBlech) {
  for (const char* datei : {"gedreht.frd", "gedreht_eben.frd"})
    for (const int anforderung : {UM_VERSCHIEBUNGEN | UM_SPANNUNGEN, UM_SPANNUNGEN}) {
      Fremdlauf lauf("gedreht.inp");
      lauf.kopieren(datei);
      ASSERT_TRUE(lauf.umwandeln(datei, anforderung)) << umwandlungsmeldung();
      EXPECT_EQ(lauf.zeilen(1, EB_VERSCHIEBUNG).empty(), !(anforderung & UM_VERSCHIEBUNGEN));
      float groesste = 0;
      for (const auto& [knoten, werte] : lauf.zeilen(1, EB_KNOTENSPANNUNG, "Spannungen"))
        groesste = std::max(groesste, lstdatei_misesspannung_bestimmen(werte.data()));
      EXPECT_NEAR(groesste, 215, 1) << datei << ' ' << anforderung;
    }
}

// A forced vibration: at a resonance nearly all of it is a quarter of a swing behind the load.
TEST(FrdErgebnisse, RealUndImaginaerteil) {
  Fremdlauf lauf("platte.inp");
  std::string inhalt = Fremdlauf::vorlage("platte.frd");
  const std::size_t zweiter = inhalt.find("  100CL  102");
  for (const auto& [alt, neu] : {std::pair<std::string_view, std::string_view>{"102 2.000000000", "101 1.000000000"},
                                 {"DISP ", "DISPI"},
                                 {"STRESS ", "STRESSI"}})
    for (std::size_t i = zweiter; (i = inhalt.find(alt, i)) != inhalt.npos;) inhalt.replace(i, alt.size(), neu);
  lauf.schreiben("platte.frd", inhalt);
  ASSERT_TRUE(lauf.umwandeln("platte.frd"));
  EXPECT_TRUE(umwandlungsmeldung().starts_with("jede Frequenz hat zwei Lastfaelle")) << umwandlungsmeldung();
  for (const int fall : {1, 2}) {
    EXPECT_NEAR(lauf.zeilen(fall, EB_VERSCHIEBUNG)[2][2], fall * 7.89375e-2, 1e-6);
    EXPECT_NEAR(lauf.zeilen(fall, EB_KNOTENSPANNUNG, "Unterspannungen")[2][0], fall * 1187.73, 0.02);
  }
}

// Plane output has a mean of both faces, at the model's own nodes.
TEST(FrdErgebnisse, SchalenOhneBiegung) {
  Fremdlauf lauf("platte.inp");
  std::string inhalt = Fremdlauf::vorlage("platte.frd");
  const std::size_t elemente = inhalt.find("    3C");
  inhalt.erase(elemente, inhalt.find(" -3", elemente) + 4 - elemente);
  for (const auto& [datei, modell] : {std::pair<std::string_view, std::string_view>{"\n -1         7", "\n -1         1"},
                                      {"\n -1        10", "\n -1         2"}})
    for (std::size_t i = 0; (i = inhalt.find(datei, i)) != inhalt.npos;) inhalt.replace(i, datei.size(), modell);
  lauf.schreiben("platte.frd", inhalt);
  ASSERT_TRUE(lauf.umwandeln("platte.frd"));
  EXPECT_TRUE(umwandlungsmeldung().starts_with("den Schalen fehlt die Biegespannung")) << umwandlungsmeldung();
  EXPECT_EQ(lauf.zeilen(1, EB_KNOTENSPANNUNG, "Unterspannungen")[2], lauf.zeilen(1, EB_KNOTENSPANNUNG, "Spannungen")[2]);
}

// Whatever is cut off or changed: what was complete is kept, and a good file is never replaced by less than that.
TEST(FrdErgebnisse, BeschaedigteDateien) {
  Fremdlauf lauf("platte.inp");
  const std::string inhalt = Fremdlauf::vorlage("platte.frd");
  const std::size_t erste_tabelle = inhalt.find(" -3", inhalt.find("DISP"));
  lauf.schreiben("platte.bof", "gut");
  std::mt19937 zufall(1);
  for (std::size_t i = 0; i < 50; ++i) {
    std::string kaputt = inhalt;
    kaputt[zufall() % kaputt.size()] = static_cast<char>(zufall());
    lauf.schreiben("zufall.frd", kaputt);
    lauf.umwandeln("zufall.frd");
    lauf.schreiben("platte.frd", inhalt.substr(0, i * inhalt.size() / 50));
    const bool geschrieben = lauf.umwandeln("platte.frd");
    EXPECT_EQ(geschrieben, i * inhalt.size() / 50 > erste_tabelle) << i;
    EXPECT_NE(umwandlungsmeldung(), "") << i;
    EXPECT_EQ(dateiinhalt(lauf.ordner / "platte.bof") == "gut", !geschrieben) << i;
  }
  EXPECT_EQ(lauf.zeilen(2, EB_VERSCHIEBUNG).size(), 6u);
}

TEST(FrdErgebnisse, ZeitenOderNummernFuerDenPartner) {
  Fremdlauf lauf("wuerfel.inp");
  lauf.kopieren("zeiten.frd");
  for (const bool partner : {false, true}) {
    viewer4tolvare_schreiben(partner);
    const int geschrieben = lauf.umwandeln("zeiten.frd", UM_VERSCHIEBUNGEN);
    viewer4tolvare_schreiben(0);
    ASSERT_TRUE(geschrieben) << umwandlungsmeldung();
    std::vector<float> zeiten;
    for (const Bofblock& b : lauf.bloecke()) zeiten.push_back(b.zeit);
    EXPECT_EQ(zeiten, (partner ? std::vector<float>{1, 2, 3, 4} : std::vector<float>{0.5f, 1, 1.5f, 2}));
    EXPECT_EQ(lauf.bloecke()[1].lastfall, 2);
  }
}

TEST(FrdErgebnisse, OhneErgebnisse) {
  Fremdlauf lauf("wuerfel.inp");
  lauf.kopieren("leer.frd");
  EXPECT_FALSE(lauf.umwandeln("leer.frd"));
  EXPECT_EQ(umwandlungsmeldung(), "die Datei enthaelt keine Ergebnisse: ");
  std::string waerme = Fremdlauf::vorlage("zeiten.frd");
  for (std::size_t i; (i = waerme.find("DISP  ")) != std::string::npos;) waerme.replace(i, 6, "NDTEMP");
  lauf.schreiben("waerme.frd", waerme);
  EXPECT_FALSE(lauf.umwandeln("waerme.frd"));
  EXPECT_EQ(umwandlungsmeldung(), "die Datei enthaelt nur Temperaturen: ");
}

TEST(FrdErgebnisse, FremdesModell) {
  Fremdlauf lauf("platte.inp");
  for (int k = 1; k <= knoten_anzahl(); ++k) knotennummer_modifizieren(k, 1000 + k);
  lauf.kopieren("koerper.frd");
  EXPECT_FALSE(lauf.umwandeln("koerper.frd"));
  EXPECT_NE(umwandlungsmeldung().find("gehoeren nicht zu diesem Modell"), std::string::npos) << umwandlungsmeldung();
  EXPECT_FALSE(std::filesystem::exists(lauf.ordner / "koerper.bof"));
  EXPECT_FALSE(std::filesystem::exists(lauf.ordner / ".koerper.bof.korvex1"));
}

// The same deck computed here and there: both results stay.
TEST(FrdErgebnisse, EigeneErgebnisseBleiben) {
  Fremdlauf lauf("platte.inp");
  lauf.kopieren("platte.frd");
  const std::string eigene = lauf.ordner / "platte.bof";
  ergebnisdatei_initialisieren(1, eigene);
  const Bofkopf kopf{.schluessel = EB_VERSCHIEBUNG,
                     .zeilen = 1,
                     .woerter = 7,
                     .titel = "Verschiebungen",
                     .name = bof_name("Zeitpunkt_1.000000")};
  bof_block_schreiben(eigene, kopf, [](long long, int, int* zeile) { std::fill_n(zeile, 7, 1); });
  ergebnisdatei_schliessen(eigene);
  const std::string vorher = dateiinhalt(eigene);
  for (int i = 0; i < 2; ++i) {
    ASSERT_TRUE(lauf.umwandeln("platte.frd")) << umwandlungsmeldung();
    EXPECT_EQ(lauf.bof, lauf.ordner / "platte_frd.bof");
    EXPECT_TRUE(dateiinhalt(eigene) == vorher);
  }
}

// A run that has no results yet would end with an error, because somebody has looked at another file.
TEST(FrdErgebnisse, AuchDieDesLaufsDerGeradeBeginnt) {
  Fremdlauf lauf("platte.inp");
  lauf.kopieren("platte.frd");
  {
    Ausgabedatei laufend;
    ASSERT_TRUE(datei_an_ort_oeffnen(laufend, lauf.ordner / "platte.bof"));
    ASSERT_TRUE(lauf.umwandeln("platte.frd")) << umwandlungsmeldung();
    EXPECT_EQ(lauf.bof, lauf.ordner / "platte_frd.bof");
    EXPECT_TRUE(datei_noch_da(laufend));
  }
  ASSERT_TRUE(lauf.umwandeln("platte.frd")) << umwandlungsmeldung();
  EXPECT_EQ(lauf.bof, lauf.ordner / "platte.bof");
  std::ofstream(lauf.ordner / "platte.letzter_erfolg.bof") << "of a run that has failed since";
  ASSERT_TRUE(lauf.umwandeln("platte.frd")) << umwandlungsmeldung();
  EXPECT_EQ(lauf.bof, lauf.ordner / "platte_frd.bof");
}

// Output for some nodes only: nobody knows that the others rest without a stress.
TEST(FrdErgebnisse, OhneWertStattNull) {
  Fremdlauf lauf("koerper.inp");
  std::string inhalt = Fremdlauf::vorlage("koerper.frd");
  for (const char* tabelle : {" -4  DISP", " -4  STRESS"}) {
    const std::size_t zeile = inhalt.find("\n -1        13", inhalt.find(tabelle)) + 1;
    inhalt.erase(zeile, inhalt.find('\n', zeile) + 1 - zeile);
  }
  lauf.schreiben("koerper.frd", inhalt);
  for (const bool partner : {false, true}) {
    viewer4tolvare_schreiben(partner);
    const int geschrieben = lauf.umwandeln("koerper.frd");
    viewer4tolvare_schreiben(0);
    ASSERT_TRUE(geschrieben) << umwandlungsmeldung();
    for (const int schluessel : {EB_VERSCHIEBUNG, EB_KNOTENSPANNUNG}) {
      const auto zeilen = lauf.zeilen(1, schluessel);
      EXPECT_EQ(zeilen.contains(13), partner) << schluessel;
      EXPECT_EQ(static_cast<int>(zeilen.size()), knoten_anzahl() - !partner) << schluessel;
    }
    const auto elemente = lauf.zeilen(1, EB_ELEMENTSPANNUNG);
    for (int e = 1; e <= element_anzahl(); ++e) {
      const auto knoten = zaehlinhalt(elementknoten_lesen(e));
      const bool ganz = std::ranges::none_of(knoten, [](int k) { return knotennummer_lesen(k) == 13; });
      EXPECT_EQ(elemente.contains(elementnummer_lesen(e)), ganz || partner) << e;
    }
  }
}
