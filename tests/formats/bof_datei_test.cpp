/*
 * Exercises a binary result file of four-byte words: writing, reading, indexing, joining, and
 * recovery from damage and failed writes. Initialising writes a head of 59 words, blocks are
 * appended one by one, and closing adds 7 words, so a file without them counts as broken off. What
 * the writer produces is read both by the readers under test and by rahmen_lesen, which shares no
 * code with them. Functions that take a block's start from ergebnisanfang need
 * ergebniskopf_einlesen first, because it fills the index. The fixture resets parameters and data
 * and gives the test a folder of its own.
 */
#include "formats/bof_datei.h"

#include <gtest/gtest.h>
#include <sys/resource.h>

#include <csignal>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <random>

#include "dateiinhalt.h"
#include "formats/ergebnisverbindung.h"
#include "formats/ergebnisverzeichnis.h"
#include "model/anforderung.h"
#include "model/einstellungen.h"

using namespace korvex;

namespace {

using Woerter = std::vector<int>;

// Bytes behind the last full word are dropped, and a file that can't be opened gives an empty
// vector.
Woerter datei_lesen(const std::string& pfad) {
  std::ifstream datei(pfad, std::ios::binary);
  std::string bytes{std::istreambuf_iterator<char>(datei), {}};
  Woerter woerter(bytes.size() / 4);
  std::memcpy(woerter.data(), bytes.data(), 4 * woerter.size());
  return woerter;
}

// The length counts bytes, and a file that exists is replaced as a whole.
void datei_anlegen(const std::string& pfad, const void* daten, std::size_t laenge) {
  std::ofstream(pfad, std::ios::binary).write(static_cast<const char*>(daten), static_cast<std::streamsize>(laenge));
}

// The explicit length keeps zero bytes, at which a plain C string would end.
std::string text(const int* woerter, std::size_t laenge) { return {reinterpret_cast<const char*>(woerter), laenge}; }

// A second reader, which knows nothing but the rule of the framing: length, payload, the same length.
struct Gelesen {
  Woerter kopf;  // 30 words
  Woerter zeilen;
};
// A block is made of three records of one word, namely 0, the number of data records and their
// length in words, followed by the data records. Joined together, the data start with 30 words of
// head, whose word 1 tells where the used words end, the head included. The search starts at word
// 59, behind the head of the file.
std::vector<Gelesen> rahmen_lesen(const Woerter& datei) {
  std::vector<Gelesen> bloecke;
  std::size_t c = 59;
  // The length in front counts bytes, hence the division by 4. A record of one word thus takes
  // three: 4, the word, 4. Access by at throws if a length leads out of the file.
  const auto satz = [&] {
    const std::size_t n = static_cast<std::size_t>(datei.at(c)) / 4;
    Woerter inhalt(datei.begin() + static_cast<std::ptrdiff_t>(c) + 1, datei.begin() + static_cast<std::ptrdiff_t>(c + 1 + n));
    EXPECT_EQ(datei.at(c + n + 1), datei.at(c));
    c += n + 2;
    return inhalt;
  };
  // Stops when just the 7 closing words are left, so the file must have been closed.
  while (c + 7 < datei.size()) {
    EXPECT_EQ(satz(), Woerter{0});
    const int saetze = satz().at(0), laenge = satz().at(0);
    Woerter daten;
    for (int i = 0; i < saetze; ++i) {
      const Woerter teil = satz();
      EXPECT_EQ(teil.size(), static_cast<std::size_t>(laenge));
      daten.insert(daten.end(), teil.begin(), teil.end());
    }
    // The last record is filled up with zeros. The filler must be shorter than one record,
    // otherwise the writer has put out a record too many.
    const auto ende = daten.begin() + daten.at(1);
    EXPECT_TRUE(std::all_of(ende, daten.end(), [](int w) { return w == 0; }));
    EXPECT_LT(daten.end() - ende, laenge);
    bloecke.push_back({{daten.begin(), daten.begin() + 30}, {daten.begin() + 30, ende}});
  }
  EXPECT_EQ(Woerter(datei.end() - 7, datei.end()), (Woerter{4, 0, 4, 4, -1, 4, 4}));
  return bloecke;
}

// Turns a flat vector into the source of rows that the writer calls for: row erste starts at word
// erste * woerter. The vector is held by reference and has to live until the block is written.
Bofzeilen aus(const Woerter& zeilen, int woerter) {
  return [&zeilen, woerter](long long erste, int anzahl, int* ziel) {
    std::copy_n(zeilen.begin() + erste * woerter, static_cast<std::ptrdiff_t>(anzahl) * woerter, ziel);
  };
}

// The process number in the folder's name keeps test runs that overlap in time apart. ordner must
// be declared before pfad, which is built from it.
struct Bofdatei : testing::Test {
  std::string ordner = std::filesystem::temp_directory_path() / ("bof" + std::to_string(getpid()));
  std::string pfad = ordner + "/teil.bof";

  void SetUp() override {
    std::filesystem::create_directories(ordner);
    parameter_initialisieren();
    daten_initialisieren();
  }
  void TearDown() override { std::filesystem::remove_all(ordner); }

  // Appends one block at the fixed time 0.5. The number of rows is the size divided by the width,
  // so the width must not be 0, even where there are no rows. The ASSERT leaves only this
  // function; the test that called it goes on.
  void block_anhaengen(int schluessel, const Woerter& zeilen, int woerter, std::string_view titel = "Titel",
                       std::string_view name = "") {
    const Bofkopf kopf{.schluessel = schluessel,
                       .zeilen = static_cast<long long>(zeilen.size()) / woerter,
                       .woerter = woerter,
                       .titel = titel,
                       .zeit = 0.5f,
                       .name = bof_name(name)};
    ASSERT_TRUE(bof_block_schreiben(pfad, kopf, aus(zeilen, woerter)));
  }
};

}  // namespace

TEST_F(Bofdatei, KopfUndEndeStehenWortFuerWortFest) {
  gleitparameter_schreiben(817, 2.5f);
  ASSERT_EQ(ergebnisdatei_initialisieren(1, pfad), 1);
  ASSERT_EQ(ergebnisdatei_schliessen(pfad), 1);
  // 59 words of head and 7 at the end, as no block lies between them.
  EXPECT_EQ(datei_lesen(pfad).size(), 66u);

  const auto kopf = bof_dateikopf(1, 4, {2026, 12, 5, 9, 5, 3});
  EXPECT_EQ(text(&kopf[7], 24), "KorVex   5/12/20 9: 5: 3");
  EXPECT_EQ(text(&kopf[24], 28), "KorVex Fluid-Struktur       ");
  Woerter zahlen(kopf.begin(), kopf.end());
  // The two texts were compared above. Their words, 24 and 28 bytes long, are set to zero so that
  // the rest can be compared as plain numbers.
  std::fill_n(zahlen.begin() + 7, 6, 0);
  std::fill_n(zahlen.begin() + 24, 7, 0);
  Woerter erwartet = {4, 0, 4, float2integer(2.5f), 6, 4, 24, 0, 0, 0, 0, 0, 0, 24, 4, 0, 4, 4, 1, 4, 4, 20, 4, 80};
  erwartet.resize(44);
  for (int w : {80, 4, 0, 4, 4, 1, 4, 4, 3, 4, 12, 1, 0, -999, 12}) erwartet.push_back(w);
  EXPECT_EQ(zahlen, erwartet);
  EXPECT_EQ(bof_dateikopf(0, 4, {})[0], 0);
}

// With parameter 804 set, initialising must take over word 2, counted from 0, from a file that is
// already there. The 77 survives for that reason, and once the file is removed the word is 0.
TEST_F(Bofdatei, PartnerBehaeltSeinWort) {
  parameter_schreiben(804, 1);
  const int alt[] = {4, 0, 77};
  datei_anlegen(pfad, alt, sizeof alt);
  ergebnisdatei_initialisieren(1, pfad);
  EXPECT_EQ(datei_lesen(pfad)[2], 77);
  std::filesystem::remove(pfad);
  ergebnisdatei_initialisieren(1, pfad);
  EXPECT_EQ(datei_lesen(pfad)[2], 0);
}

TEST_F(Bofdatei, SaetzeHaben300Woerter) {
  struct {
    int datenwoerter;
    std::size_t blockwoerter;
  } faelle[] = {{30, 41}, {299, 310}, {300, 311}, {301, 613}, {600, 613}, {601, 915}};
  for (const auto& f : faelle) {
    ergebnisdatei_initialisieren(1, pfad);
    const Woerter zeile(static_cast<std::size_t>(f.datenwoerter - 30), 7);
    // With 30 data words there is nothing behind the head. The width is then 2 instead of 0, which
    // gives a block without rows.
    block_anhaengen(231, zeile, std::max(2, f.datenwoerter - 30));
    EXPECT_EQ(datei_lesen(pfad).size(), 59 + f.blockwoerter) << f.datenwoerter;
  }
}

TEST_F(Bofdatei, WasGeschriebenWurdeLesenBeideLeser) {
  std::mt19937 zufall(3);
  ergebnisdatei_initialisieren(1, pfad);
  std::vector<Woerter> alle;
  int schluessel[] = {204, 231, 232, 233, 239, 251, 252, 281, 282, 599, 619,  631, 701, 702,
                      711, 712, 721, 722, 731, 732, 741, 742, 751, 752, 1001, 231, 599};
  for (int s : schluessel) {
    // The first block is large, the second has no rows, and the others have a random number below
    // 5000. Rows are 2 to 12 words wide, so they often lie across two records.
    const std::size_t woerter = 2 + zufall() % 11, zeilen = alle.empty() ? 100000 : alle.size() == 1 ? 0 : zufall() % 5000;
    Woerter& w = alle.emplace_back(woerter * zeilen);
    // Random words can look like lengths or marks of the framing. Both readers therefore have to
    // go by the counts and can't search for marks.
    for (int& x : w) x = static_cast<int>(zufall());
    block_anhaengen(s, w, static_cast<int>(woerter), "Sechzehn Zeichen und mehr", "Zeitpunkt_0.500000");
  }
  ergebnisdatei_schliessen(pfad);

  const std::vector<Gelesen> gelesen = rahmen_lesen(datei_lesen(pfad));
  std::vector<Bofblock> bloecke;
  ASSERT_TRUE(bof_bloecke_lesen(pfad, bloecke));
  ASSERT_EQ(gelesen.size(), alle.size());
  ASSERT_EQ(bloecke.size(), alle.size());
  for (std::size_t i = 0; i < alle.size(); ++i) {
    EXPECT_EQ(gelesen[i].zeilen, alle[i]);
    EXPECT_EQ(gelesen[i].kopf[0], schluessel[i]);
    EXPECT_EQ(text(&gelesen[i].kopf[7], 20), std::string("KorVex  \0\0\0\0\0\0\0\0****", 20));
    // The title is cut after 16 characters and the name follows at once, filled with zeros to 40
    // bytes: 18 characters and 22 zeros.
    EXPECT_EQ(text(&gelesen[i].kopf[15], 56), "Sechzehn ZeichenZeitpunkt_0.500000" + std::string(22, '\0'));
    EXPECT_EQ(gelesen[i].kopf[29], float2integer(0.5f));
    EXPECT_EQ(bloecke[i].name, "Zeitpunkt_0.500000");

    Bofleser leser;
    ASSERT_TRUE(bof_block_oeffnen(leser, pfad, bloecke[i].anfang));
    Woerter zeilen;
    while (const int* zeile = bof_zeile_lesen(leser)) zeilen.insert(zeilen.end(), zeile, zeile + leser.block.woerter);
    EXPECT_EQ(zeilen, alle[i]);
  }
}

// The file is shortened word by word from its full length down to nothing. A block counts only
// once its last word is there, and a rest behind it must not make reading fail.
TEST_F(Bofdatei, AbgeschnitteneDateiZeigtGanzeBloecke) {
  ergebnisdatei_initialisieren(1, pfad);
  const Woerter zeilen(700, 5);
  block_anhaengen(231, zeilen, 7);
  const std::size_t ein_block = datei_lesen(pfad).size();
  block_anhaengen(599, zeilen, 7);
  const std::size_t zwei_bloecke = datei_lesen(pfad).size();
  std::vector<Bofblock> bloecke;
  for (std::size_t laenge = zwei_bloecke + 1; laenge-- > 0;) {
    std::filesystem::resize_file(pfad, 4 * laenge);
    ASSERT_TRUE(bof_bloecke_lesen(pfad, bloecke));
    ASSERT_EQ(bloecke.size(), laenge == zwei_bloecke ? 2u : laenge >= ein_block ? 1u : 0u) << laenge;
  }
}

TEST_F(Bofdatei, BeschaedigteDateiBringtDenLeserNichtAusDemTritt) {
  std::mt19937 zufall(5);
  ergebnisdatei_initialisieren(1, pfad);
  const Woerter zeilen(700, 5);
  for (int i = 0; i < 3; ++i) block_anhaengen(231, zeilen, 7);
  const Woerter datei = datei_lesen(pfad);
  constexpr int werte[] = {0, -1, 1, 4, 300, 1 << 30, -(1 << 30), 0x7FFFFFFF, 231};
  for (int i = 0; i < 300; ++i) {
    Woerter kopie = datei;
    // The 40 words behind the head of the file are the 9 in front of the first block's data, the
    // length of its record and the 30 words of its head. Damage thus hits the counts and lengths
    // the reader relies on.
    for (int k = 0; k < 2; ++k) kopie[59 + zufall() % 40] = werte[zufall() % std::size(werte)];
    datei_anlegen(pfad, kopie.data(), 4 * kopie.size());
    std::vector<Bofblock> bloecke;
    bof_bloecke_lesen(pfad, bloecke);
    // Three blocks were written. The limit catches a reader that goes round in circles after a
    // damaged length.
    ASSERT_LE(bloecke.size(), 100u);
    for (const Bofblock& block : bloecke) {
      Bofleser leser;
      ASSERT_TRUE(bof_block_oeffnen(leser, pfad, block.anfang));
      long long n = 0;
      while (bof_zeile_lesen(leser)) ++n;
      // What the list of blocks promises must be what the reader delivers: as many rows as
      // announced, even if the numbers in the head are nonsense.
      ASSERT_EQ(n, block.zeilen);
    }
  }
}

TEST_F(Bofdatei, EinNichtGeschriebenerBlockIstEinFehlerUndVerschwindet) {
  const Woerter zeilen(700000, 5);
  const Bofkopf kopf{.schluessel = 231, .zeilen = 100000, .woerter = 7, .titel = "Verschiebungen"};
  EXPECT_EQ(ergebnisdatei_initialisieren(1, ordner + "/fehlt/teil.bof"), 0);
  EXPECT_EQ(fehler_anzahl(), 1);
  EXPECT_FALSE(bof_block_schreiben(ordner + "/fehlt/teil.bof", kopf, aus(zeilen, 7)));
  // The second failure on the same path adds no message. The other path further down brings the
  // count to 2.
  EXPECT_EQ(fehler_anzahl(), 1) << "one message for each file";

  ASSERT_EQ(ergebnisdatei_initialisieren(1, pfad), 1);
  block_anhaengen(231, zeilen, 7);
  const auto groesse = std::filesystem::file_size(pfad);
  // Exceeding the size limit sends SIGXFSZ, which ends the process by default. Ignored, it lets
  // the write return an error that the writer can handle.
  std::signal(SIGXFSZ, SIG_IGN);
  rlimit grenze;
  getrlimit(RLIMIT_FSIZE, &grenze);
  // The limit lies half a file above the present size. The next block is as large as the one
  // before, so it breaks off in the middle.
  const rlimit voll{groesse + groesse / 2, grenze.rlim_max};
  setrlimit(RLIMIT_FSIZE, &voll);
  const bool geschrieben = bof_block_schreiben(pfad, kopf, aus(zeilen, 7));
  // The limit holds for the whole process and is put back before the checks.
  setrlimit(RLIMIT_FSIZE, &grenze);
  EXPECT_FALSE(geschrieben);
  EXPECT_EQ(fehler_anzahl(), 2);
  // The half-written block has been cut off again. Without that, the block appended next would
  // stand behind a torn one, and the reader would not get to it.
  EXPECT_EQ(std::filesystem::file_size(pfad), groesse);
  block_anhaengen(231, zeilen, 7);
  std::vector<Bofblock> bloecke;
  bof_bloecke_lesen(pfad, bloecke);
  EXPECT_EQ(bloecke.size(), 2u);
}

TEST_F(Bofdatei, VerzeichnisNenntBloeckeUndPfad) {
  ergebnisdatei_initialisieren(1, pfad);
  block_anhaengen(231, {1, 2, 3, 4}, 4, "Verschiebungen", std::string(40, 'n'));
  block_anhaengen(599, {}, 9, "Spannungstensor");
  block_anhaengen(1001, {5, 6}, 2);
  ergebnisdatei_schliessen(pfad);
  // Reading the index twice must not double it. Three blocks give four entries, since the last one
  // holds the path.
  for (int durchgang = 0; durchgang < 2; ++durchgang) {
    ASSERT_EQ(ergebniskopf_einlesen(pfad), 1);
    ASSERT_EQ(ergebnis_anzahl(), 4);
  }
  EXPECT_EQ(ergebnis_lesen(1)[2], 231);
  EXPECT_EQ(integer2float(ergebnis_lesen(1)[5]), 0.5f);
  // From word 6 on there are packed texts, each with its number of words in front. titel[0] + 1
  // therefore leads from the title to the name.
  const int* titel = ergebnis_lesen(1) + 6;
  EXPECT_EQ(packtext(titel), "Verschiebungen  ");
  EXPECT_EQ(packtext(titel + titel[0] + 1), std::string(40, 'n'));
  EXPECT_EQ(ergebnisanfang(1), 59);
  // The first block holds 30 + 4 data words, with 2 of framing and 9 in front: 45 in all.
  EXPECT_EQ(ergebnisanfang(2), 59 + 45);
  EXPECT_EQ(packtext(ergebnis_lesen(4) + 1), pfad);
  EXPECT_EQ(ergebniskopf_einlesen(pfad + "x"), 0);
  EXPECT_EQ(ergebnis_anzahl(), 4) << "an unreadable file leaves the index";
}

// A run that is computed again within one second has the same head, and may have the same file number.
TEST_F(Bofdatei, EinAndererLaufIstNichtGewachsen) {
  const auto lauf = [&](int wert, int bloecke) {
    ergebnisdatei_initialisieren(1, pfad);
    for (int i = 0; i < bloecke; ++i) block_anhaengen(1001, {5, wert}, 2);
    return dateiinhalt(pfad);
  };
  // The run with the value 7 comes first, because each run starts the file anew and the index has
  // to be read from the one with 6.
  const std::string anderer = lauf(7, 2), erster = lauf(6, 1);
  ASSERT_EQ(ergebniskopf_einlesen(pfad), 1);
  block_anhaengen(1001, {5, 6}, 2);
  EXPECT_EQ(ergebniszustand_bestimmen(pfad), ERGEBNISSE_GEWACHSEN);
  constexpr std::size_t kopf = 4 * bof_kopfwoerter;
  // The head comes from the run in the index, the blocks from the other one, and the length equals
  // that of the grown file. Only the contents of the first block tell the two apart.
  std::ofstream(pfad, std::ios::binary) << erster.substr(0, kopf) << anderer.substr(kopf);
  EXPECT_EQ(ergebniszustand_bestimmen(pfad), ERGEBNISSE_ANDERE);
}

// Rows of 7 words lie across frames of 300. A node that is asked for again stands in the row of before, or elsewhere.
TEST_F(Bofdatei, JedeZeileIstGleichZuFinden) {
  constexpr int anzahl = 500;
  ergebnisdatei_initialisieren(1, pfad);
  for (const int erster : {1, 1, 11}) {
    Woerter zeilen;
    for (int i = 0; i < anzahl; ++i) {
      zeilen.push_back(erster + i);
      for (int k = 1; k < 7; ++k) zeilen.push_back(float2integer(static_cast<float>(10 * (erster + i) + k)));
    }
    block_anhaengen(231, zeilen, 7);
  }
  ASSERT_EQ(ergebniskopf_einlesen(pfad), 1);
  Bofleser leser;
  ASSERT_TRUE(bof_block_oeffnen(leser, pfad, ergebnisanfang(1)));
  // The order jumps forwards and back. The first record has 300 - 30 = 270 words for rows, and 38
  // rows take 266 of them, so row 38 lies across the boundary.
  for (const int zeile : {499, 0, 42, 38, 250}) {
    ASSERT_TRUE(bof_zeile_aufsuchen(leser, zeile));
    for (int i = zeile; i < anzahl; ++i) ASSERT_EQ(bof_zeile_lesen(leser)[0], i + 1) << zeile;
    EXPECT_EQ(bof_zeile_lesen(leser), nullptr);
  }
  EXPECT_FALSE(bof_zeile_aufsuchen(leser, anzahl));
  // Node 300 is in row 299 of the first two blocks but in row 289 of the third, which starts with
  // node 11. A row remembered from the block before is therefore only a guess, and its number has
  // to be compared.
  for (const int nummer : {42, 300, 11, 500})
    for (int block = 1; block <= 3; ++block) {
      float werte[3];
      ASSERT_TRUE(knotenergebnisse_lesen(nummer, ergebnisanfang(block), pfad, werte)) << nummer << " " << block;
      EXPECT_EQ(werte[1], static_cast<float>(10 * nummer + 2));
    }
}

TEST_F(Bofdatei, SuchtDieZeileEinesKnotensOderElements) {
  const auto f = [](float x) { return float2integer(x); };
  const Woerter knoten = {3, f(1), f(2), f(3), f(4), f(5), f(6), 8, f(-1), f(-2), f(-3), f(-4), f(-5), f(-6)};
  const Woerter mitte = {3, 0, f(1), f(2), f(3), f(4), f(5), f(6), f(7)};
  // Like mitte, but with 12 instead of 0 in the second word. Element 3 is then found, yet the
  // values come out as zeros.
  const Woerter punkte = {3, 12, f(1), f(2), f(3), f(4), f(5), f(6), f(7)};
  ergebnisdatei_initialisieren(1, pfad);
  block_anhaengen(231, knoten, 7);
  block_anhaengen(619, knoten, 7);
  block_anhaengen(251, knoten, 7);
  block_anhaengen(599, mitte, 9);
  block_anhaengen(599, punkte, 9);
  block_anhaengen(204, {8, f(20)}, 2);
  ASSERT_EQ(ergebniskopf_einlesen(pfad), 1);
  struct {
    int block, nummer, gefunden;
    std::array<float, 6> werte;
  } faelle[] = {
      {1, 8, 1, {-1, -2, -3, -4, -5, -6}}, {2, 8, 1, {-1, -2, -3, -4, -5, -6}}, {1, 4, 0, {9, 9, 9, 9, 9, 9}},
      {3, 8, 1, {-1, -2, -3, -4, -5, -6}}, {6, 8, 1, {20, 9, 9, 9, 9, 9}},      {4, -3, 1, {1, 2, 3, 4, 5, 6}},
      {5, -3, 1, {0, 0, 0, 0, 0, 0}},      {4, 3, 0, {9, 9, 9, 9, 9, 9}},       {1, -3, 0, {9, 9, 9, 9, 9, 9}},
  };
  // A negative number asks for an element, a positive one for a node, and neither finds anything
  // in a block of the other kind. The 9 filled in beforehand shows which values were left alone:
  // all of them if nothing is found, and five if a row has only one value.
  for (const auto& fall : faelle) {
    std::array<float, 6> werte;
    werte.fill(9);
    EXPECT_EQ(knotenergebnisse_lesen(fall.nummer, ergebnisanfang(fall.block), pfad, werte), fall.gefunden);
    EXPECT_EQ(werte, fall.werte) << fall.block << " " << fall.nummer;
  }
}

// Which blocks belong together, and which of them lie on one another.
TEST_F(Bofdatei, ZaehltFaelleUndSchichten) {
  struct Block {
    int schluessel;
    float zeit;
    int fall, schicht;  // as expected
    int erster = 1, letzter = 9;
    int lastfall = 1;
    std::string_view titel = "Titel";
    int sprung = 0;  // from the last row but one to the last
  };
  const std::vector<Block> dateien[] = {
      // two times that differ in their last digits
      {{231, 0.1f, 1, 1}, {619, 0.1f, 1, 1}, {231, 0.1000001f, 2, 1}, {619, 0.1000001f, 2, 1}},
      // converters count the cases
      {{231, 0, 1, 1},
       {231, 0, 2, 1, 1, 9, 2},
       {619, 0, 2, 1, 1, 9, 2, "Unterspannungen"},
       {619, 0, 2, 2, 4, 9, 2, "Spannungen"}},
      // one frequency three times, with stresses in front and behind
      {{599, 72, 1, 1},
       {231, 72, 1, 1},
       {619, 72, 1, 1},
       {599, 72, 2, 1},
       {231, 72, 2, 1},
       {619, 72, 2, 1},
       {599, 72, 3, 1},
       {231, 72, 3, 1},
       {619, 72, 3, 1}},
      // two requests for two sets, twice
      {{231, 1, 1, 1}, {231, 1, 1, 1, 5}, {231, 1, 2, 1}, {231, 1, 2, 1, 5}},
      // two sets of shell nodes with the same first node and as many others
      {{231, 1, 1, 1},
       {619, 1, 1, 1},
       {619, 1, 1, 2},
       {231, 1, 1, 1, 1, 9, 1, "Titel", 5},
       {619, 1, 1, 1, 1, 9, 1, "Titel", 5},
       {619, 1, 1, 2, 1, 9, 1, "Titel", 5}},
      // a node set asked for twice is no case without its first block
      {{619, 1, 1, 1}, {231, 1, 1, 1}, {231, 1, 2, 1}},
      // four layers of which the last two are in some elements only, then a request for others
      {{599, 1, 1, 1}, {599, 1, 1, 2}, {599, 1, 1, 3, 5}, {599, 1, 1, 4, 5}, {599, 1, 1, 1, 11, 20}, {599, 1, 1, 2, 11, 20}},
  };
  for (const std::vector<Block>& datei : dateien) {
    ergebnisdatei_initialisieren(1, pfad);
    for (const Block& b : datei) {
      const bool element = bof_schluesselart(b.schluessel) == BOF_ELEMENT;
      const Bofkopf kopf{.schluessel = b.schluessel,
                         .zeilen = b.letzter - b.erster + 1,
                         .woerter = 3,
                         .titel = b.titel,
                         .lastfall = b.lastfall,
                         .zeit = b.zeit,
                         // Elements may stand in the deck in any order.
                         .name = element ? bof_elementliste(30 - b.erster, 30 - b.erster) : bof_name("Zeitpunkt")};
      // The callback makes up the numbers of the rows, starting at erster. sprung moves only the
      // last one of the portion, which gives two sets with the same first number and the same
      // count that still differ.
      ASSERT_TRUE(bof_block_schreiben(pfad, kopf, [&](long long erste, int anzahl, int* woerter) {
        for (int i = 0; i < anzahl; ++i) woerter[3 * i] = b.erster + static_cast<int>(erste) + i;
        woerter[3 * (anzahl - 1)] += b.sprung;
      }));
    }
    std::vector<Bofblock> bloecke;
    ASSERT_TRUE(bof_bloecke_lesen(pfad, bloecke));
    ASSERT_EQ(bloecke.size(), datei.size());
    for (std::size_t i = 0; i < datei.size(); ++i)
      EXPECT_EQ(std::pair(bloecke[i].fall, bloecke[i].schicht), std::pair(datei[i].fall, datei[i].schicht))
          << &datei - dateien << ", block " << i;
  }
}

// Times run on, frequencies don't, whatever stands between them; also where a joined file is joined again.
TEST_F(Bofdatei, VereinteZeitenUndFrequenzen) {
  // The static run ends at time 1, so when it is joined a second time its 0.5 and 1 become 1.5 and
  // 2. The values of the other two kinds of step keep their numbers.
  const struct {
    std::string datei;
    std::vector<float> zeiten;
    Bofschritt schritt;
  } quellen[] = {{ordner + "/statik.bof", {0.5f, 1}, SCHRITT_ZEIT},
                 {ordner + "/moden.bof", {838, 840}, SCHRITT_EIGENFORM},
                 {ordner + "/antwort.bof", {20}, SCHRITT_SPEKTRUM}};
  const auto eine_zeile = [](long long, int, int* woerter) { std::fill_n(woerter, 7, 1); };
  for (const auto& q : quellen) {
    ergebnisdatei_initialisieren(1, q.datei);
    for (const float zeit : q.zeiten)
      ASSERT_TRUE(bof_block_schreiben(
          q.datei, {.schluessel = EB_VERSCHIEBUNG, .zeilen = 1, .woerter = 7, .zeit = zeit, .schritt = q.schritt}, eine_zeile));
    ergebnisdatei_schliessen(q.datei);
  }
  const auto& [statik, moden, antwort] = quellen;
  const std::string neu = ordner + "/neu.bof", nochmal = ordner + "/nochmal.bof";
  // Puts the names of the blocks into one line, with a letter for the kind of step, so that order,
  // time and kind are compared at once.
  const auto inhalt = [](const std::string& datei) {
    std::vector<Bofblock> bloecke;
    std::string text;
    EXPECT_TRUE(bof_bloecke_lesen(datei, bloecke));
    for (const Bofblock& b : bloecke)
      text += b.name + (b.schritt == SCHRITT_ZEIT ? " " : b.schritt == SCHRITT_EIGENFORM ? "m " : "a ");
    return text;
  };
  const std::string erste = "Zeit=5.0000e-001 Zeit=1.0000e+000 ", zweite = "Zeit=1.5000e+000 Zeit=2.0000e+000 ",
                    formen = "Zeitpunkt_838.000000m Zeitpunkt_840.000000m ", spektrum = "Zeitpunkt_20.000000a ";
  const struct {
    std::vector<std::string> quellen;
    std::string inhalt;
  } faelle[] = {{{statik.datei, moden.datei, statik.datei, antwort.datei}, erste + formen + zweite + spektrum},
                {{antwort.datei, moden.datei, statik.datei}, spektrum + formen + erste},
                {{moden.datei, statik.datei, antwort.datei, statik.datei}, formen + erste + spektrum + zweite}};
  for (const auto& f : faelle) {
    ASSERT_EQ(ergebnisdateien_verbinden(f.quellen, neu), "");
    EXPECT_EQ(inhalt(neu), f.inhalt);
    // The joined file serves as a source itself. Its times must not be shifted again, and the
    // kinds of step have to have survived the first joining.
    ASSERT_EQ(ergebnisdateien_verbinden({neu, moden.datei}, nochmal), "");
    EXPECT_EQ(inhalt(nochmal), f.inhalt + formen);
  }
}

// Layers stay what they are, and the end of a run that has broken off is missing in the new file too.
TEST_F(Bofdatei, VereinteDateien) {
  const std::string ganz = ordner + "/ganz.bof", halb = ordner + "/halb.bof", neu = ordner + "/neu.bof";
  for (const std::string& datei : {ganz, halb}) {
    ergebnisdatei_initialisieren(1, datei);
    // 9 - 2 * 1 = 7 rows for the elements 1 to 7, then 9 - 2 * 4 = 1 row for element 4 alone. As
    // element 4 was in the first block already, the second one is layer 2.
    for (const int erster : {1, 4}) {  // solids, then the other side of the sheet between them
      const Bofkopf kopf{
          .schluessel = EB_ELEMENTSPANNUNG, .zeilen = 9 - 2 * erster, .woerter = 9, .name = bof_elementliste(7, 8)};
      ASSERT_TRUE(bof_block_schreiben(datei, kopf, [&](long long erste, int anzahl, int* woerter) {
        std::fill_n(woerter, 9 * anzahl, 0);
        for (int i = 0; i < anzahl; ++i) woerter[9 * i] = erster + static_cast<int>(erste) + i;
      }));
    }
    // The other file stays without its closing words, like that of a run that was interrupted.
    if (datei == ganz) ergebnisdatei_schliessen(datei);
  }
  const struct {
    std::vector<std::string> quellen;
    // One source that was broken off is enough to make the result incomplete, whether it comes
    // first or last.
    bool vollstaendig;
  } faelle[] = {{{ganz, ganz}, true}, {{ganz, halb}, false}, {{halb, ganz}, false}};
  for (const auto& f : faelle) {
    ASSERT_EQ(ergebnisdateien_verbinden(f.quellen, neu), "");
    EXPECT_EQ(bof_vollstaendig(neu), f.vollstaendig);
    std::vector<Bofblock> bloecke;
    ASSERT_TRUE(bof_bloecke_lesen(neu, bloecke));
    std::vector<int> schichten;
    for (const Bofblock& b : bloecke) schichten.push_back(b.schicht);
    EXPECT_EQ(schichten, (std::vector{1, 2, 1, 2}));
  }
}
