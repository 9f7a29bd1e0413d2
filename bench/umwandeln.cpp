// How fast results of other programs become the own result file, against copying as many bytes into memory:
//
//   bench_umwandeln [edge]      nodes (edge + 1)^3, default 60; displacements and stresses
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <filesystem>
#include <string>
#include <vector>

#include "formats/modellimport.h"
#include "messung.h"
#include "model/einstellungen.h"
#include "model/text.h"
#include "results/fremdformate.h"

using namespace korvex;

namespace {

// Node or element i gives the thousandths, which repeat after 1000, and component j the whole
// part: wert(1234, 2) is 2.234. So a value tells its component when the output is checked by eye.
float wert(int i, int j) { return 1e-3f * static_cast<float>(i % 1000) + static_cast<float>(j); }

// Builds the whole text in memory, one block of displacements and one of stresses, with a line for
// each node in ascending order.
std::string frd(const Wuerfel& w) {
  std::string text;
  // The names are padded to six characters so that the columns behind them stay in place.
  for (const auto& [name, werte] : {std::pair{"DISP  ", 3}, std::pair{"STRESS", 6}}) {
    text += "  100CL  101 1.000000000      226981                     0    1           1\n -4  " + std::string(name) +
            "      4    1\n";
    for (int k = 1; k <= w.knoten(); ++k) {
      char zeile[128];
      // Fixed columns without separators: 3 + 10 characters for the node, then 12 for each value.
      // Six stresses make 85, which fits in the buffer; n is both the length so far and the place
      // of the next value.
      int n = std::snprintf(zeile, sizeof zeile, " -1%10i", k);
      for (int j = 0; j < werte; ++j)
        n += std::snprintf(zeile + n, sizeof zeile - static_cast<std::size_t>(n), "%12.5E", static_cast<double>(wert(k, j)));
      text.append(zeile, static_cast<std::size_t>(n)) += '\n';
    }
    text += " -3\n";
  }
  return text + " 9999\n";
}

// Collects a binary file in memory, where the calls of tabelle append one table after the other.
struct Op2 {
  std::string inhalt;
  // A Fortran record: its length in bytes stands before and after the words. Seven words become
  // 28, the 28 bytes themselves and 28 again, 36 bytes in all.
  void block(const std::vector<int>& woerter) {
    const int laenge = static_cast<int>(4 * woerter.size());
    inhalt.append(reinterpret_cast<const char*>(&laenge), 4);
    inhalt.append(reinterpret_cast<const char*>(woerter.data()), 4 * woerter.size());
    inhalt.append(reinterpret_cast<const char*>(&laenge), 4);
  }
  // Announces the number of words in a record of its own, so a reader knows the size before the
  // data comes.
  void daten(const std::vector<int>& woerter) {
    block({static_cast<int>(woerter.size())});
    block(woerter);
  }
  // The name must have at least 8 characters, since that many are copied. breite is the number of
  // words per entry and must match how eintraege was filled.
  void tabelle(const char* name, int tabelle, int typ, const std::vector<int>& eintraege, int breite) {
    std::vector<int> text(2), ident(146);
    std::memcpy(text.data(), name, 8);
    ident[0] = 11, ident[1] = tabelle, ident[2] = typ, ident[3] = 1, ident[9] = breite;
    daten(text);
    // Each part opens with its negative number, and from the second on a zero word follows. The
    // identification has to come before the entries that it describes.
    for (int satz = 1; satz <= 5; ++satz) {
      block({-satz});
      if (satz > 1) daten({0});
      if (satz == 1 || satz == 2) daten({1, 2, 3, 4, 5, 6, 7});
      if (satz == 3) daten(ident);
      if (satz == 4) daten(eintraege);
    }
    block({0});
  }
};

// Entry widths must agree with the last argument of tabelle: 2 + 6 = 8 words for a node, 4 + 9 *
// (1 + 20) = 193 for an element.
std::string op2(const Wuerfel& w) {
  std::vector<int> wege, spannungen;
  for (int k = 1; k <= w.knoten(); ++k) {
    // The number sits in front of the last digit, which is a code: node 12 is written as 121.
    wege.insert(wege.end(), {10 * k + 1, 1});
    for (int j = 0; j < 6; ++j) wege.push_back(float2integer(wert(k, j)));
  }
  for (int e = 1; e <= w.elemente(); ++e) {
    const auto ecken = w.ecken(e);
    spannungen.insert(spannungen.end(), {10 * e + 1, 0, 0, 8});
    // Point 0 has no corner and gets the number 0; points 1 to 8 carry the node numbers of the
    // corners.
    for (int i = 0; i <= 8; ++i) {
      spannungen.push_back(i ? ecken[i - 1] : 0);
      for (int j = 0; j < 20; ++j) spannungen.push_back(float2integer(wert(e, j)));
    }
  }
  Op2 datei;
  datei.tabelle("OUGV1   ", 1, 0, wege, 8);
  datei.tabelle("OES1X1  ", 5, 67, spannungen, 193);
  return datei.inhalt;
}

}  // namespace

int main(int argc, char** argv) {
  const Wuerfel w{argc > 1 ? std::atoi(argv[1]) : 60};
  parameter_initialisieren();
  parameter_schreiben(P_PREPOST, 1);
  daten_initialisieren();
  // The model comes from the same w as the results, so their node and element numbers match.
  wuerfel_anlegen(w, 1, [](int) { return 0; });
  const std::filesystem::path ordner = std::filesystem::temp_directory_path() / "korvex_bench_umwandeln";
  std::filesystem::create_directories(ordner);
  std::printf("%i nodes\n%-10s %8s %8s %8s %16s\n", w.knoten(), "", "MB", "s", "MB/s", "plain read = 1");
  for (const auto& [name, schreiben] : {std::pair{"teil.frd", &frd}, std::pair{"teil.op2", &op2}}) {
    const std::string datei = ordner / name;
    Ausgabedatei ausgabe;
    datei_oeffnen(ausgabe, datei);
    datei_schreiben(ausgabe, schreiben(w));
    datei_schliessen(ausgabe);
    int geschrieben = 0;
    const double sekunden = dauer(
        [&] {
          // Each of the runs starts from the same name, whatever the calls do with their copy.
          std::string pfad = datei;
          geschrieben = fremdergebnis_umwandeln(ergebnisformat_bestimmen(pfad), UM_VERSCHIEBUNGEN | UM_KNOTENSPANNUNGEN, pfad);
        },
        3);
    // Reading the same file gives the unit of the last column: 0.4 s against 0.1 s prints 4.0.
    const Abschrift abschrift = datei_abschreiben(datei);
    if (!geschrieben) std::printf("%s\n", std::string(umwandlungsmeldung()).c_str());
    std::printf("%-10s %8.1f %8.3f %8.0f %16.1f\n", name, abschrift.mb, sekunden, abschrift.mb / sekunden,
                sekunden / abschrift.sekunden);
  }
  std::filesystem::remove_all(ordner);
}
