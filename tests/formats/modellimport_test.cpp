/*
 * Checks what happens around the readers when a file is opened: its format is found from name or
 * text, a deck is appended to the model with new numbers, and converted models and results are
 * reused from a file beside the source. The fixture writes small files into a temporary folder,
 * and the tests import them and read the model back. Model and parameters are global, so they are
 * initialised before each test. Where file times decide, a test makes the source older after
 * writing it.
 */
#include "formats/modellimport.h"

#include <gtest/gtest.h>
#include <unistd.h>

#include <filesystem>
#include <fstream>

#include "formats/bof_datei.h"
#include "formats/ergebnisverzeichnis.h"
#include "formats/lesemeldungen.h"
#include "model/einstellungen.h"
#include "model/anforderung.h"
#include "model/element.h"
#include "model/fensternummern.h"
#include "model/knoten.h"
#include "model/modelldatei.h"
#include "model/mpc.h"
#include "model/property.h"
#include "platform/datei.h"

using namespace korvex;
namespace fs = std::filesystem;

namespace {

class Modellimport : public testing::Test {
 protected:
  void SetUp() override {
    parameter_initialisieren();
    daten_initialisieren();
    parameter_schreiben(P_PREPOST, 1);
    // A search for the last point in the whole path would give the file "d" the ending "v1/d".
    ordner = fs::path(testing::TempDir()) / "import.v1";  // a point in the folder's name
    // An aborted run may have left files behind, and one test counts what is in the folder.
    fs::remove_all(ordner);
    fs::create_directory(ordner);
  }
  void TearDown() override { fs::remove_all(ordner); }

  // Binary keeps "\r\n" and "\n" as they are given. The stream is a temporary, so the file is
  // closed before its path is returned.
  std::string datei(const std::string& name, const std::string& inhalt) {
    std::ofstream(ordner / name, std::ios::binary) << inhalt;
    return ordner / name;
  }
  // Files written shortly after one another may carry the same time; setting one back by hours
  // makes the order certain.
  void altern(const std::string& pfad, int stunden) {
    fs::last_write_time(pfad, fs::file_time_type::clock::now() - std::chrono::hours(stunden));
  }
  fs::path ordner;
};

// Appends nodes at the origin and elements that all join the first two of them, so elements need
// at least two new nodes. Both kinds are numbered from erste_nummer.
void netz(int knoten, int elemente, int erste_nummer) {
  const float xyz[3] = {};
  const int vorher = knoten_anzahl();
  for (int i = 0; i < knoten; ++i) knoten_schreiben(erste_nummer + i, xyz);
  for (int i = 0; i < elemente; ++i) {
    // Type, number, 0, count of nodes, then the nodes by index and not by number: after 200 nodes
    // these are 201 and 202.
    const int satz[] = {101, erste_nummer + i, 0, 2, vorher + 1, vorher + 2};
    element_schreiben(satz);
  }
}

}  // namespace

// Endings such as .op2 and .fil decide whatever the text says. For .inp and .dat the text does:
// "$STRUCTURE" alone means PERMAS, but with BEGIN BULK further down it is a mere comment of a
// Nastran deck.
TEST_F(Modellimport, DasFormatStehtInDerEndungOderImText) {
  struct {
    const char *name, *inhalt;
    int format;
  } faelle[] = {
      {"a.kvx", "", FORMAT_KORVEX},
      {"a.op2", "*HEADING\n", FORMAT_NASTRAN},
      {"a.fil", "", FORMAT_ABAQUS},
      {"a.KVX", "", FORMAT_KORVEX},
      {"a.inp", "** Kopf\r\n  *heading\r\n", FORMAT_ABAQUS},
      {"b.inp", "** no heading\n*PART, NAME=X\n", FORMAT_ABAQUS},
      {"c.inp", "SOL 101\nbegin bulk\n*HEADING\n", FORMAT_NASTRAN},
      {"d", "/PREP7", FORMAT_ANSYS},
      {"e.dat", "title\nconnectivity\n", FORMAT_MARC},
      {"f.dat", "$STRUCTURE\n", FORMAT_PERMAS},
      {"g.dat", "$ENTER COMPONENT NAME=X\n", FORMAT_PERMAS},
      {"h.dat", "", FORMAT_UNBEKANNT},
      {"i.dat", "$STRUCTURE of the bridge\nSOL 101\nBEGIN   BULK\n", FORMAT_NASTRAN},
      {"j.bdf", "$STRUCTURE\nGRID,1\n", FORMAT_NASTRAN},
      {"k.cdb", "/COM\nNBLOCK,6,SOLID\n", FORMAT_ANSYS},
  };
  for (const auto& f : faelle) EXPECT_EQ(datenformat_bestimmen(datei(f.name, f.inhalt)), f.format) << f.name;
  EXPECT_EQ(datenformat_bestimmen(ordner / "fehlt.inp"), FORMAT_UNBEKANNT);
  // A folder exists but cannot be read as a file.
  EXPECT_EQ(datenformat_bestimmen(ordner), FORMAT_UNBEKANNT);
}

// No file is needed, the name alone counts. Case matters: LST is known beside lst, but Lst and FIL
// are not. In "lauf.fil/a" the point belongs to the folder.
TEST_F(Modellimport, ErgebnisformateStehenInDerEndung) {
  constexpr struct {
    const char* name;
    int format;
  } faelle[] = {{"a.fil", 1},  {"a.op2", 2},   {"a.rst", 3},   {"a.post", 5},    {"a.srd", 11},  {"a.asc", 12},
                {"a.frd", 21}, {"a.bof", 101}, {"a.exp", 201}, {"a.lst", 202},   {"a.LST", 202}, {"a.Lst", 0},
                {"a.FIL", 0},  {"fil", 0},     {"", 0},        {"lauf.fil/a", 0}};
  for (const auto& f : faelle) EXPECT_EQ(ergebnisformat_bestimmen(f.name), f.format) << f.name;
}

TEST_F(Modellimport, NeueNummernWeichenDenAltenAus) {
  netz(200, 3, 301);
  property_schreiben("A", PROPERTY_SCHALE, 0);
  propertyfarbe_schreiben(1, 14);
  property_schreiben("STAB", PROPERTY_STAB, 0);
  // Taken between the old part and the new one: these counts tell einlesen_daten_anpassen where
  // the imported records begin.
  const Datenanzahlen vorher = datenanzahlen_bestimmen();
  netz(10, 2, 1);
  // The 4 counts the words behind it, two pairs of a node index and a factor.
  const int rbe[] = {MPC_RBE2, 63, 0, 77, 4, 201, 0, 202, 0};
  mpc_schreiben(rbe);
  mpcnamen_schreiben("", "");
  for (const int typ : {PROPERTY_SOLID, PROPERTY_MASSE, PROPERTY_SCHALE}) property_schreiben("NEU", typ, 0);
  property_schreiben("STAB", PROPERTY_STAB, 0);
  // 500 and 303 are the highest node and element number of the old part.
  einlesen_daten_anpassen(500, 303, vorher);

  EXPECT_EQ(knotennummer_lesen(200), 500);
  // The shift is the highest old number plus the count of old records: 500 + 200 + 1 = 701 here,
  // and 303 + 3 + 1 = 307 for the element below.
  EXPECT_EQ(knotennummer_lesen(201), 701);
  EXPECT_EQ(knotennummer_lesen(210), 710);
  EXPECT_EQ(elementnummer_lesen(4), 307);
  EXPECT_EQ(mpcnummer_lesen(1), 77);
  // Two elements and the rigid element.
  EXPECT_EQ(elementanzahl_am_knoten(201), 3);
  EXPECT_EQ(elementanzahl_am_knoten(1), 0);  // what was there has been counted before
  EXPECT_EQ(elementshow_lesen(5) + mpcshow_lesen(1), 2);
  // Colours go on after the 14 of property 1 and start again at 0 after 15.
  for (const auto& [property, farbe] : {std::pair{3, 15}, {4, 0}, {5, 1}}) EXPECT_EQ(propertyfarbe_lesen(property), farbe);

  // The name and type were taken by property 2, so the newcomer gets a suffix.
  EXPECT_EQ(propertyname(6), "STAB(1)");

  const Datenanzahlen nachher = datenanzahlen_bestimmen();
  netz(2, 0, 1000);
  einlesen_daten_anpassen(710, 308, nachher);
  EXPECT_EQ(knotennummer_lesen(211), 1000);  // above all others already
}

TEST_F(Modellimport, EinDeckKommtHinterDasModell) {
  const std::string deck = datei("a.inp", "*HEADING\n*NODE\n1, 0., 0., 0.\n2, 1., 0., 0.\n");
  EXPECT_EQ(modell_importieren(deck), FORMAT_ABAQUS);
  EXPECT_EQ(modell_importieren(deck), FORMAT_ABAQUS);
  ASSERT_EQ(knoten_anzahl(), 4);
  // Highest number 2, plus 2 nodes that were there, plus its own number 2.
  EXPECT_EQ(knotennummer_lesen(4), 6);
  EXPECT_EQ(modell_importieren(datei("b.dat", "Brief\n")), FORMAT_UNBEKANNT);
  // The ending promises the program's own format, the content does not keep to it. The model must
  // survive the attempt.
  EXPECT_EQ(modell_importieren(datei("c.kvx", "kaputt")), FORMAT_UNBEKANNT);
  EXPECT_EQ(knoten_anzahl(), 4);
}

// It gets its section here, and the run that follows asks for results by itself.
TEST_F(Modellimport, EinBaresNetzOeffnetOhneFehler) {
  lesemeldungen_abholen();  // of other readers
  for (const char* section : {", ELSET=K", ""}) {
    const std::string netz = "*NODE\n1, 0., 0., 0.\n2, 1., 0., 0.\n3, 0., 1., 0.\n4, 0., 0., 1.\n*ELEMENT, TYPE=C3D4";
    modell_importieren(datei("netz.inp", netz + section + "\n1, 1, 2, 3, 4\n"));
    EXPECT_EQ(lesemeldungen_abholen().fehler, 0);
    // The second round is appended to the first, so the element just read is the last one.
    EXPECT_EQ(propertytyp_lesen(elementproperty_lesen(element_anzahl())), PROPERTY_SOLID);
  }
}

TEST_F(Modellimport, DieSchreibprobeLaesstFremdeDateienStehen) {
  const std::string fremd = datei("teil.tvx", "wichtig");
  EXPECT_EQ(verzeichnis_schreibgeschuetzt(ordner / "teil.inp"), 0);
  EXPECT_EQ(dateigroesse(fremd), 7);
  // The write test must not leave a file of its own behind either.
  EXPECT_EQ(std::distance(fs::directory_iterator(ordner), {}), 1);
  // A folder that does not exist counts as write-protected.
  EXPECT_EQ(verzeichnis_schreibgeschuetzt(ordner / "fehlt" / "teil.inp"), 1);
  // The point in import.v1 does not count.
  EXPECT_EQ(dateiname_enthaelt_keinen_punkt(ordner / "teil"), 1);
  EXPECT_EQ(dateiname_enthaelt_keinen_punkt(ordner / "teil.inp"), 0);
}

TEST_F(Modellimport, NamenDerErgebnisdateien) {
  // Only the last ending is exchanged; the points in the folder and within the name stay.
  EXPECT_EQ(korvexdateiname_mit_ergebnisdatei_erzeugen(ERGEBNIS_FIL, "v1.2/lauf.alt.fil"), "v1.2/lauf.alt.bof");
  // Window 0 adds nothing, others add their number with three digits.
  for (const auto& [fenster, name] : {std::pair{0, "lauf_exp.bof"}, {3, "lauf_exp003.bof"}, {10, "lauf_exp010.bof"}}) {
    aktives_fenster_schreiben(fenster);
    EXPECT_EQ(korvexdateiname_mit_ergebnisdatei_erzeugen(ERGEBNIS_EXP, "lauf.exp"), name);
  }
  aktives_fenster_schreiben(0);
}

TEST_F(Modellimport, DieAblageGiltSolangeSieNeuerIst) {
  const std::string quelle = datei("teil.geo", "x");
  netz(3, 0, 1);
  // This call stores the three nodes, which are read back further down.
  EXPECT_EQ(korvexdatei_format_einlesen(2, quelle), 0);
  // Emptied, so that nodes found later can only come from the stored file.
  daten_initialisieren();
  EXPECT_EQ(korvexdatei_format_einlesen(1, quelle), 0);  // not newer
  altern(quelle, 1);
  EXPECT_EQ(korvexdatei_format_einlesen(5, quelle), 0);  // made with another scaling
  EXPECT_EQ(korvexdatei_format_einlesen(1, quelle), 1);
  EXPECT_EQ(knoten_anzahl(), 3);
  daten_initialisieren();
  // The scaling may be given as a whole number or as the bits of a float; 1 and 1.f mean the same.
  EXPECT_EQ(korvexdatei_format_einlesen(float2integer(1.f), quelle), 1);
  EXPECT_EQ(korvexdatei_format_einlesen(1, ordner / "teil.kvx"), 0);
}

TEST_F(Modellimport, UmgewandelteErgebnisseWerdenWiederverwendet) {
  parameter_schreiben(P_DATEIVERSION, 101);
  const std::string quelle = datei("lauf.frd", "x"), ablage = ordner / "lauf.bof";
  altern(quelle, 1);
  std::string pfad = quelle;
  EXPECT_EQ(korvexergebnis_format_einlesen(ERGEBNIS_FRD, 0, pfad), 0);

  ASSERT_EQ(ergebnisdatei_initialisieren(1, ablage.c_str()), 1);
  // Supplies the rows of a block. The 7 must agree with .woerter in the header below.
  const auto null = [](long long, int anzahl, int* woerter) { std::fill_n(woerter, 7 * anzahl, 0); };
  for (const auto& [zeit, name] : {std::pair{1.f, "Zug"}, {1.5f, " Druck "}}) {
    Bofkopf kopf{.schluessel = 231, .zeilen = 1, .woerter = 7, .titel = "Verschiebungen"};
    kopf.zeit = zeit;
    kopf.name = bof_name(name);
    ASSERT_TRUE(bof_block_schreiben(ablage, kopf, null));
  }
  ergebnisdatei_schliessen(ablage.c_str());
  // Same name but for the ending, so it shares lauf.bof with the .frd file.
  const std::string spannungen = datei("lauf.rst", "x");
  altern(spannungen, 1);
  struct {
    std::string quelle;
    // A scaling other than that of the stored file rules it out, unless the format is given as
    // negative. For RST the wanted value matters as well, for FRD even 7 is accepted.
    int format, gewuenscht, skalierung, ergebnis;
  } faelle[] = {
      {quelle, ERGEBNIS_FRD, 7, 1, 1}, {spannungen, ERGEBNIS_RST, 1, 1, 1}, {spannungen, ERGEBNIS_RST, 2, 1, 0},
      {quelle, ERGEBNIS_FRD, 0, 2, 0}, {quelle, -ERGEBNIS_FRD, 0, 2, 1},    {ablage, ERGEBNIS_BOF, 0, 1, 0},
  };
  for (const auto& f : faelle) {
    pfad = f.quelle;
    // The scaling is not an argument but a global parameter, so it has to be set before the call.
    gleitparameter_schreiben(817, static_cast<float>(f.skalierung));
    EXPECT_EQ(korvexergebnis_format_einlesen(f.format, f.gewuenscht, pfad), f.ergebnis) << f.quelle << f.gewuenscht;
    // The path goes in and out: it is turned to the stored file on success and left alone
    // otherwise.
    EXPECT_EQ(pfad, f.ergebnis ? ablage : f.quelle);
  }

  ASSERT_EQ(ergebniskopf_einlesen(ablage.c_str()), 1);
  EXPECT_EQ(lastfallname_lesen(231, 1), "Zug");
  // Blanks around the name are gone. A third load case or an unknown key gives an empty name.
  EXPECT_EQ(lastfallname_lesen(231, 2), "Druck");
  EXPECT_EQ(lastfallname_lesen(231, 3), "");
  EXPECT_EQ(lastfallname_lesen(619, 1), "");
}

// What is added is more mesh, not another analysis. A model without a step takes that of the deck.
TEST_F(Modellimport, HinzugefuegtesAendertDieBerechnungNicht) {
  const std::string punkt = "*NODE\n1, 0., 0., 0.\n", wunsch = "*NODE FILE\nU\n*END STEP\n",
                    statisch = datei("statisch.inp", punkt + "*STEP\n*STATIC\n" + wunsch),
                    schwingung = datei("modell.inp", punkt + "*STEP\n*FREQUENCY\n20\n" + wunsch),
                    dynamik = datei("dynamik.inp", punkt + "*STEP\n*DYNAMIC\n0.1, 0.5\n" + wunsch);
  const struct {
    std::string modell, zusatz;
    // The analysis expected after both imports, and the number of warnings: one where the two
    // decks ask for different kinds, none where they agree or the model had no step.
    int art, meldungen;
  } faelle[] = {{schwingung, statisch, BERECHNUNG_EIGENWERTE, 1},
                {dynamik, statisch, BERECHNUNG_DYNAMISCH, 1},
                {statisch, schwingung, BERECHNUNG_STATISCH, 1},
                {dynamik, dynamik, BERECHNUNG_DYNAMISCH, 0},
                {datei("netz.inp", punkt), schwingung, BERECHNUNG_EIGENWERTE, 0}};
  for (const auto& f : faelle) {
    // The analysis lives in parameters that outlast an import; without a reset a case would start
    // with the step of the one before.
    daten_auf_null_setzen();
    lesemeldungen_abholen();
    modell_importieren(f.modell);
    modell_importieren(f.zusatz);
    EXPECT_EQ(parameter_lesen(P_BERECHNUNGSART), f.art) << f.modell << f.zusatz;
    // 20 comes from the *FREQUENCY step and may only show up where that step holds. Likewise the
    // duration 0.5 below is the second number of *DYNAMIC.
    EXPECT_EQ(parameter_lesen(P_EIGENWERTE), f.art == BERECHNUNG_EIGENWERTE ? 20 : 10);
    EXPECT_EQ(gleitparameter(P_DAUER), f.art == BERECHNUNG_DYNAMISCH ? 0.5f : 1.f);
    EXPECT_EQ(berechnungen_anzahl(), 1);
    EXPECT_EQ(lesemeldungen_abholen().warnungen, f.meldungen) << f.modell << f.zusatz;
  }
}
