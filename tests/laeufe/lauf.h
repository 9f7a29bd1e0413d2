// A whole run of the program on a deck of its own.
//
//   Lauf lauf;
//   ASSERT_EQ(lauf.rechnen(deck), 0) << lauf.protokoll;
//   lauf.werte(231)[4711][0];     // x displacement of node 4711 in the first such block
#pragma once

#include <unistd.h>

#include <filesystem>
#include <fstream>
#include <map>
#include <sstream>
#include <string>
#include <vector>

#include "formats/bof_datei.h"
#include "model/text.h"
#include "platform/prozess.h"

struct Lauf {
  std::filesystem::path ordner;
  std::string protokoll;
  std::vector<korvex::Bofblock> bloecke;

  Lauf() {
    static int nummer = 0;
    ordner = std::filesystem::temp_directory_path() / ("korvex_lauf_" + std::to_string(getpid()) + "_" + std::to_string(++nummer));
    std::filesystem::create_directories(ordner);
  }
  ~Lauf() { std::filesystem::remove_all(ordner); }
  Lauf(const Lauf&) = delete;
  Lauf& operator=(const Lauf&) = delete;

  int rechnen(const std::string& deck, const std::vector<std::string>& schluessel = {}) {
    std::ofstream(ordner / "teil.inp") << deck;
    std::vector<std::string> argumente = {KORVEX_PROGRAMM, "INPUT=" + (ordner / "teil.inp").string()};
    argumente.insert(argumente.end(), schluessel.begin(), schluessel.end());
    const int status = korvex::prozess_ausfuehren(argumente);
    std::ostringstream text;
    text << std::ifstream(ordner / "teil.aof").rdbuf();
    protokoll = text.str();
    bloecke.clear();
    korvex::bof_bloecke_lesen((ordner / "teil.bof").string(), bloecke);
    return status;
  }

  // Rows of the n-th block with this key, by the external number in front.
  std::map<int, std::vector<double>> werte(int schluessel, int n = 0) const {
    std::map<int, std::vector<double>> zeilen;
    korvex::Bofleser leser;
    for (const korvex::Bofblock& b : bloecke) {
      if (b.schluessel != schluessel || n-- != 0) continue;
      if (!korvex::bof_block_oeffnen(leser, (ordner / "teil.bof").string(), b.anfang)) continue;
      while (const int* zeile = korvex::bof_zeile_lesen(leser))
        for (int i = korvex::bof_schluesselart(schluessel); i < b.woerter; ++i)
          zeilen[zeile[0]].push_back(static_cast<double>(korvex::integer2float(zeile[i])));
    }
    return zeilen;
  }

  double summe(int schluessel, std::size_t komponente, int n = 0) const {
    double s = 0;
    for (const auto& [nummer, zeile] : werte(schluessel, n)) s += zeile[komponente];
    return s;
  }

  int anzahl(const std::string& text) const {
    int n = 0;
    for (std::size_t i = protokoll.find(text); i != std::string::npos; i = protokoll.find(text, i + 1)) ++n;
    return n;
  }
};
