/*
 * Checks that a model survives being written to its file and read back, and that a damaged file or
 * failed write harms neither the model in memory nor the file on disk. The model is global state,
 * so each test starts by resetting it. Most tests fill it, write it, change the memory or the
 * bytes of the file, and read again. One helper builds a model with many kinds of records, another
 * takes the file apart without the program's own reader, and a third walks through and edits a
 * loaded model.
 */
#include "model/modelldatei.h"

#include <gtest/gtest.h>
#include <sys/resource.h>

#include <csignal>
#include <filesystem>
#include <fstream>
#include <random>

#include "model/anforderung.h"
#include "model/einstellungen.h"
#include "model/element.h"
#include "model/knoten.h"
#include "model/koordinatensystem.h"
#include "model/material.h"
#include "model/mpc.h"
#include "model/property.h"
#include "model/randbedingung.h"
#include "model/sets.h"
#include "model/topologie.h"
#include "model/verweise.h"
#include "platform/datei.h"

using namespace korvex;

namespace {

using Liste = std::vector<int>;

std::string pfad(const char* name) { return testing::TempDir() + name; }

std::string inhalt(const std::string& datei) {
  std::string text;
  datei_einlesen(datei, text);
  return text;
}

// Copies the four bytes in the machine's own byte order. The caller must make sure that stelle + 4
// lies within the text.
int wort(const std::string& bild, std::size_t stelle) {
  int w = 0;
  std::memcpy(&w, bild.data() + stelle, 4);
  return w;
}

// The arrays of a file, read as its description says and not as the program does.
std::vector<Liste> felder(const std::string& bild) {
  std::vector<Liste> liste;
  // The arrays follow 4256 bytes of header, each as a count and then that many words. An empty
  // array still takes its count word, so every round moves on.
  for (std::size_t stelle = 4256; stelle < bild.size(); stelle += 4 * liste.back().size()) {
    liste.emplace_back(static_cast<std::size_t>(wort(bild, stelle)) + 1);
    std::memcpy(liste.back().data(), bild.data() + stelle, 4 * liste.back().size());
  }
  return liste;
}

// One record of every kind and of every type that names others.
void beispielmodell() {
  // Records name others by index, so the order of the calls fixes what an index means: the
  // element's 1 to 4 are the nodes created first, with the numbers 10 to 40.
  const int achsen[10] = {9};
  koordinatensystem_schreiben("FASER", achsen);
  const int dichte[] = {2, 0, 0};
  material_schreiben("STAHL");
  materialwerte_schreiben(MATERIAL_DICHTE, dichte);
  property_schreiben("GELEGT", PROPERTY_SCHALE, -1);
  const int lagen[] = {4, 0, 5, 1, 0};
  propertywerte_schreiben(lagen);
  const float xyz[] = {1, 2, 3};
  for (int i = 1; i <= 5; ++i) knoten_schreiben(10 * i, xyz);
  const int schale[] = {104, 7, 1, 4, 1, 2, 3, 4};
  element_schreiben(schale);
  knotenset_schreiben("ALLE KNOTEN");
  for (int i = 1; i <= 5; ++i) knotensetknoten_schreiben(i);
  elementset_schreiben("E");
  elementsetelement_schreiben(1);
  const int rbe[] = {MPC_RBE2, 63, 1, 9, 4, 5, 0, 1, 0};
  mpc_schreiben(rbe);
  mpcnamen_schreiben("DECKEL", "FLANSCH");
  // Word 0 of a record counts the words behind it, 9 for the ten of the amplitude, so a record
  // that gets longer needs a higher count.
  for (const Liste& r : {Liste{9, R_AMPLITUDE, 1, 4, 0, 0, 1, 0, 1, 0}, Liste{5, R_VERSCHIEBUNG, -1, 7, 1, 0},
                         Liste{7, R_ZYLINDERLAGERUNG, 2, 3, 0, 0, 0, 0}, Liste{5, R_FLAECHENLAST, -1, 1, 1, 0},
                         Liste{9, R_FSI_KNOTEN, 5, 0, 0, 0, 1, 0, 2, 0}, Liste{8, R_KONTAKT, 1, 1, 0, 0, 1, 0, 0},
                         Liste{11, R_KONTAKT, 1, 1, 0, 9, 1, 0, 0, 11, 11, 11}, Liste{7, R_GLEICHUNG, 1, 1, 0, 2, 1, 0},
                         Liste{8, R_TOPOLOGIEOPTIMIERUNG, 10, 0, 1, 0, 0, 0, 1}, Liste{2, R_LEBENSDAUERERGEBNIS, 11},
                         Liste{5, R_KNOTENATTRIBUT + 1, 1, 0, 2, 0}})
    randbedingungen_schreiben(r.data());
  for (const Liste& b : {Liste{5, B_KNOTENDATEI, 1, 0, 1, 0}, Liste{3, B_KNOTENBEOBACHTUNG, 4, 1}})
    berechnungen_schreiben(b.data());
  const int gleich[] = {5, 105, 13, 0, 23, 0};
  kopplungen_schreiben(gleich);
  parameter_schreiben(P_ROTATION, 13);
}

// Goes wherever the program goes with a model: reads past the end or a lost index end the test build.
long long alles_lesen() {
  long long summe = 0;
  for (int e = 1; e <= element_anzahl(); ++e)
    for (int i = 1; i <= elementknoten_lesen(e)[0]; ++i) summe += knotennummer_lesen(elementknoten_lesen(e)[i]);
  for (int i = 1; i <= mpc_anzahl(); ++i) {
    char name[recordpuffer], flaeche[recordpuffer];
    mpcnamen_lesen(i, name, flaeche);
    summe += name[0] + flaeche[0];
  }
  for (int i = 1; i <= knotenset_anzahl(); ++i) summe += static_cast<long long>(knotensetname(i).size());
  for (int i = 1; i <= elementset_anzahl(); ++i) summe += static_cast<long long>(elementsetname(i).size());
  for (int i = 1; i <= koordinatensystem_anzahl(); ++i) summe += static_cast<long long>(koordinatensystemname(i).size());
  for (int i = 1; i <= material_anzahl(); ++i) {
    summe += static_cast<long long>(materialname(i).size());
    for (int block = 1; block <= 7; ++block)
      if (const int* werte = materialwerte_lesen(i, block))
        for (int k = 1; k <= werte[0]; ++k) summe += werte[k];
  }
  for (int i = 1; i <= property_anzahl(); ++i) summe += static_cast<long long>(propertyname(i).size());
  for (int i = 1; i <= randbedingungen_anzahl(); ++i) {
    const int* r = randbedingungen_lesen(i);
    for (int k = 0; k <= r[0]; ++k) summe += r[k];
    if (r[1] == R_AMPLITUDE) summe += static_cast<long long>(amplitudenname(i).size());
    // Only some kinds carry an amplitude, and index 0 means none, so both are asked before the
    // name is looked up.
    if (randbedingungsart(r[1]).amplitude && r[RW_AMPLITUDE])
      summe += static_cast<long long>(amplitudenname(r[RW_AMPLITUDE]).size());
  }
  // From here on the model is changed: all elements are marked and then deleted. Whoever calls
  // this function has to load or build a model again before relying on it.
  for (int e = 1; e <= element_anzahl(); ++e) {
    int seite[5];
    seitenknoten_ohne_physik_bestimmen(1, e, 1, seite);
    elementshow_setzen(e, 1);
    element_markieren(e, GEWAEHLT);
  }
  ausgabegroessen_markieren(3);
  markierte_elemente_und_mpc_loeschen();
  // Deletes every second record, so the remaining ones move up and the indexes that name them must
  // follow.
  for (int i = 1; i <= randbedingungen_anzahl(); i += 2) randbedingungen_markieren(i, GEWAEHLT);
  markierte_randbedingungen_loeschen();
  loeschbare_knoten_markieren(1);
  return summe;
}

class Modelldatei : public testing::Test {
 protected:
  void SetUp() override {
    parameter_initialisieren();
    daten_initialisieren();
  }
};

}  // namespace

TEST_F(Modelldatei, DasByteBildIstFestgelegt) {
  ASSERT_EQ(korvexdaten_schreiben(pfad("leer.kvx")), 1);
  // 4256 bytes of header and 22 empty arrays with one count word each make 4256 + 88 = 4344.
  EXPECT_EQ(inhalt(pfad("leer.kvx")).size(), 4344u);

  const float xyz[] = {0, 1, 2};
  for (int i = 1; i <= 3; ++i) knoten_schreiben(i, xyz);
  aktuelle_version_speichern();
  record_setzen(korvex_sicherungsdatei(), "Sicherung");
  ASSERT_EQ(korvexdaten_schreiben(pfad("drei.kvx")), 1);
  const std::string bild = inhalt(pfad("drei.kvx"));
  EXPECT_EQ(wort(bild, 36), 6);
  // The length 12 is given because the string would otherwise end at the first zero; the nine
  // letters must be followed by zeros.
  EXPECT_EQ(bild.substr(4000, 12), std::string("Sicherung\0\0\0", 12));
  const std::vector<Liste> arrays = felder(bild);
  ASSERT_EQ(arrays.size(), 22u);
  // Array 6 holds the start of each node record in array 7. With ten words per node the third
  // starts at 21, and the word after that, 22, is its number 3.
  EXPECT_EQ(arrays[6], (Liste{3, 1, 11, 21}));
  ASSERT_EQ(arrays[7].size(), 31u);
  EXPECT_EQ(arrays[7][0], 30);
  EXPECT_EQ(arrays[7][22], 3);
}

TEST_F(Modelldatei, SchreibenLesenSchreibenErgibtDieselbeDatei) {
  beispielmodell();
  ASSERT_EQ(korvexdaten_schreiben(pfad("a.kvx")), 1);
  // Without emptying the memory first, the second file could come from the old model and not from
  // what was read.
  daten_auf_null_setzen();
  ASSERT_EQ(korvexdaten_einlesen(pfad("a.kvx")), 1);
  EXPECT_EQ(elementsetname(1), "E");
  ASSERT_EQ(korvexdaten_schreiben(pfad("b.kvx")), 1);
  EXPECT_EQ(inhalt(pfad("a.kvx")), inhalt(pfad("b.kvx")));
  const float xyz[3] = {};
  EXPECT_EQ(knoten_schreiben(60, xyz), 6);  // the stores go on growing
}

TEST_F(Modelldatei, MarkenBleibenImSpeicherUndFehlenInDerDatei) {
  constexpr int n = 60000;  // more than one block of the writer
  wortfeld_anlegen(speicher[KNOTEN].zeiger, n);
  wortfeld_anlegen(speicher[KNOTEN].feld, knotenwoerter * n);
  for (int i = 1; i <= n; ++i) {
    knotenzeiger[i] = knotenwoerter * (i - 1) + 1;
    // Sets every word of the record to i, word 0 with the marks included, so that a word in the
    // wrong place shows.
    std::fill_n(knotensatz(i), knotenwoerter, i);
  }
  ASSERT_EQ(korvexdaten_schreiben(pfad("marken.kvx")), 1);
  const Liste feld = felder(inhalt(pfad("marken.kvx")))[7];
  for (int i = 1; i <= n; ++i) {
    const int* satz = &feld[knotenzeiger[i]];
    ASSERT_EQ(satz[0], 0);
    ASSERT_TRUE(std::equal(satz + 1, satz + knotenwoerter, knotensatz(i) + 1));
    // Marking with 0 returns i, so word 0 was cleared in the file only and not in memory.
    ASSERT_EQ(knoten_markieren(i, 0), i);
  }
}

// A parent hands its children the numbered nodes with the sentinel counted; without the count it stands behind the last one.
TEST_F(Modelldatei, DerZusatzknotenGehtMit) {
  for (const int gezaehlt : {0, 1}) {
    daten_initialisieren();
    const float xyz[3] = {};
    *knotenfreiheitsgrad(knoten_schreiben(1, xyz)) = 1;
    zusatzknoten_schreiben(-1, 4);
    knotenzeiger[0] += gezaehlt;
    ASSERT_EQ(korvexdaten_schreiben(pfad("kind.kvx")), 1);
    ASSERT_EQ(korvexdaten_einlesen(pfad("kind.kvx")), 1);
    // Two records of ten words must come back even when the node count says 1. Node 1 needs the
    // second one, because its number of degrees of freedom is the difference 4 - 1 = 3.
    EXPECT_EQ(knotenfeld[0], 20);
    EXPECT_EQ(knoten_anzahl(), 1 + gezaehlt);
  }
  EXPECT_EQ(knotenfreiheitsgradanzahl(1), 3);
}

TEST_F(Modelldatei, JederSlotKommtVonDortWoErHingehoert) {
  // Two different fill values show the origin of a slot after reading: 7 was in the file, 5 was in
  // memory.
  constexpr int datei = 7, programm = 5;
  for (const int im_fenster : {0, 1}) {
    for (int slot = 0; slot < parameteranzahl; ++slot) parameter_schreiben(slot, datei);
    for (const int slot : {122, 341, 413, 531}) parameter_schreiben(slot, 0);
    ASSERT_EQ(korvexdaten_schreiben(pfad("slots.kvx")), 1);
    for (int slot = 0; slot < parameteranzahl; ++slot) parameter_schreiben(slot, programm);
    parameter_schreiben(P_DEBUG, 0);
    parameter_schreiben(P_PREPOST, im_fenster);
    ASSERT_EQ(korvexdaten_einlesen(pfad("slots.kvx")), 1);

    for (const int slot : {521, 526, 803, 804, 813}) EXPECT_EQ(parameter_lesen(slot), programm) << slot;
    for (const int slot : {9, 101, 532, 817, 818, 905}) EXPECT_EQ(parameter_lesen(slot), datei) << slot;
    // The origin of these slots depends on P_PREPOST: when it is set they keep the program's
    // value, otherwise the file wins.
    for (const int slot : {3, 10, 13, 100, 700, 701}) EXPECT_EQ(parameter_lesen(slot), im_fenster ? programm : datei) << slot;
    for (const int slot : {601, 603, 618}) EXPECT_EQ(parameter_lesen(slot), 0) << slot;
    EXPECT_EQ(parameter_lesen(P_DEBUG), 0);
    // Neither 7 nor 5: reading sets slot 542 to 2, and gives slot 531, stored as 0, the number 20.
    EXPECT_EQ(parameter_lesen(542), 2);
    EXPECT_EQ(gleitparameter(531), 20.f);
  }
}

TEST_F(Modelldatei, LeerenBehaeltWasDemProgrammGehoert) {
  beispielmodell();
  parameter_schreiben(813, 1);
  parameter_schreiben(101, 201);
  gleitparameter_schreiben(532, 3.f);
  record_setzen(korvex_geometriedatei(), "teil.inp");
  daten_auf_null_setzen();
  dateinamen_auf_null_setzen();
  EXPECT_EQ(knoten_anzahl() + randbedingungen_anzahl(), 0);
  EXPECT_EQ(parameter_lesen(813), 1);
  // Slot 101 does not keep its 201 but comes out as 1, unlike slot 813, which emptying leaves
  // alone.
  EXPECT_EQ(parameter_lesen(101), 1);
  EXPECT_EQ(gleitparameter(532), 3.f);
  EXPECT_STREQ(korvex_geometriedatei(), "");
}

TEST_F(Modelldatei, EinMisslungenesSchreibenLaesstDieAlteDatei) {
  korvexdaten_schreiben(pfad("alt.kvx"));
  const std::string alt = inhalt(pfad("alt.kvx"));
  beispielmodell();
  // By default this signal ends the process when a file outgrows the limit; ignored, it turns the
  // write into an ordinary error.
  std::signal(SIGXFSZ, SIG_IGN);
  rlimit grenze;  // as if the disk were full
  getrlimit(RLIMIT_FSIZE, &grenze);
  // 4400 bytes hold the empty model of 4344 but not the sample. Only the soft limit is lowered,
  // since an ordinary process could not raise the hard one again.
  const rlimit voll{4400, grenze.rlim_max};
  setrlimit(RLIMIT_FSIZE, &voll);
  const int geschrieben = korvexdaten_schreiben(pfad("alt.kvx"));
  // Comes before the checks, so that nothing else the test program writes runs into the limit.
  setrlimit(RLIMIT_FSIZE, &grenze);
  EXPECT_EQ(geschrieben, 0);
  EXPECT_EQ(inhalt(pfad("alt.kvx")), alt);

  beispielmodell();
  // The node count no longer fits the length of the element record, so the writer has to check the
  // model before it replaces the file.
  elementknoten_lesen(1)[0] -= 1;
  EXPECT_EQ(korvexdaten_schreiben(pfad("alt.kvx")), 0) << "nobody could read it again";
  EXPECT_EQ(inhalt(pfad("alt.kvx")), alt);

  beispielmodell();
  // On Linux every write to this device fails for lack of space.
  EXPECT_EQ(korvexdaten_schreiben("/dev/full"), 0);
  EXPECT_EQ(korvexdaten_schreiben(pfad("kein/ordner.kvx")), 0);
  EXPECT_EQ(korvexdaten_einlesen(pfad("gibt_es_nicht.kvx")), 0);
}

TEST_F(Modelldatei, VersionenBisDreiSindVeraltet) {
  parameter_schreiben(P_DATEIVERSION, 3);
  korvexdaten_schreiben(pfad("version.kvx"));
  EXPECT_EQ(veraltete_korvexdateiversion(pfad("version.kvx")), 1);
  aktuelle_version_speichern();
  korvexdaten_schreiben(pfad("version.kvx"));
  EXPECT_EQ(veraltete_korvexdateiversion(pfad("version.kvx")), 0);
  // A missing file also gives 0, so 0 does not tell that there is a file of a newer version.
  EXPECT_EQ(veraltete_korvexdateiversion(pfad("gibt_es_nicht.kvx")), 0);
}

// At every length a file is read as far as its last whole array, or refused with the old model still there.
TEST_F(Modelldatei, AbgeschnitteneDateien) {
  const std::string datei = pfad("kurz.kvx");
  beispielmodell();
  parameter_schreiben(P_ROTATION, 0);
  korvexdaten_schreiben(datei);
  int gelesen = 0;
  bool altes_modell = false;
  for (long long laenge = dateigroesse(datei) - 1; laenge >= 0; --laenge) {
    // The old model is only built again after a successful read has replaced it. After a refusal
    // it stays, so the next round also shows that several refusals in a row leave it untouched.
    if (!altes_modell) {
      daten_initialisieren();
      material_schreiben("ALTES MODELL");
    }
    // The file only ever gets shorter, so cutting it in place saves writing it anew for each
    // length.
    std::filesystem::resize_file(datei, static_cast<std::uintmax_t>(laenge));
    altes_modell = !korvexdaten_einlesen(datei);
    if (altes_modell) {
      ASSERT_EQ(materialname(1), "ALTES MODELL");
    } else {
      ++gelesen;
      alles_lesen();
    }
  }
  EXPECT_EQ(gelesen, 11);  // nothing, and each store but the last: nobody names a later one
}

// A power failure can leave a file at its length, with nothing in its last blocks.
TEST_F(Modelldatei, NullenAmEnde) {
  const std::string datei = pfad("nullen.kvx");
  constexpr std::size_t stellen = 95;
  beispielmodell();
  korvexdaten_schreiben(datei);
  const std::string ganz = inhalt(datei);
  daten_initialisieren();
  material_schreiben("ALTES MODELL");
  for (std::size_t i = 0; i < stellen; ++i) {
    std::string kaputt = ganz;
    // The starting points are spread evenly: round 0 wipes the whole file, the last one roughly
    // its final hundredth.
    const std::size_t ab = i * ganz.size() / stellen;
    std::fill(kaputt.begin() + static_cast<std::ptrdiff_t>(ab), kaputt.end(), '\0');
    // The unnamed stream is closed at the end of this statement, so all bytes are in the file
    // before it is read.
    std::ofstream(datei, std::ios::binary) << kaputt;
    ASSERT_FALSE(korvexdaten_einlesen(datei)) << ab << " of " << ganz.size();
    ASSERT_EQ(materialname(1), "ALTES MODELL");
  }
}

TEST_F(Modelldatei, ZufaelligVeraenderteDateien) {
  const std::string datei = pfad("anders.kvx");
  beispielmodell();
  korvexdaten_schreiben(datei);
  const std::string ganz = inhalt(datei);
  // Opening for reading and writing keeps the content; for writing alone the file would be
  // emptied.
  std::fstream strom(datei, std::ios::in | std::ios::out | std::ios::binary);
  const auto byte_schreiben = [&](std::size_t stelle, char wert) {
    // The reader opens the file on its own and sees only what has left this stream's buffer, hence
    // the flush.
    strom.seekp(static_cast<std::streamoff>(stelle)).put(wert).flush();
  };
  std::mt19937 zufall(3);
  int gelesen = 0;
  for (int lauf = 0; lauf < 10000; ++lauf) {
    // One run in ten may hit any byte including the header, the others only the arrays.
    const std::size_t erstes = lauf % 10 ? 4256 : 0;  // mostly the stores
    const std::size_t stelle = erstes + zufall() % (ganz.size() - erstes);
    byte_schreiben(stelle, static_cast<char>(zufall()));
    if (korvexdaten_einlesen(datei)) {
      ++gelesen;
      alles_lesen();
    }
    // Puts the byte back, so each run meets exactly one changed byte and damage does not add up.
    byte_schreiben(stelle, ganz[stelle]);
  }
  EXPECT_GT(gelesen, 1000);  // a changed value is no damage
  // The upper bound makes sure that the reader does refuse a fair share of the files; without it a
  // reader that accepts everything would pass.
  EXPECT_LT(gelesen, 9000);
}
