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
#include <string>
#include <vector>

#include "dateiinhalt.h"
#include "formats/bof_datei.h"
#include "model/text.h"
#include "platform/prozess.h"
#include "orte.h"

struct Lauf {
  std::filesystem::path ordner;
  std::string protokoll;
  std::vector<korvex::Bofblock> bloecke;

  Lauf() {
    static int nummer = 0;
    ordner =
        std::filesystem::temp_directory_path() / ("korvex_lauf_" + std::to_string(getpid()) + "_" + std::to_string(++nummer));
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
    protokoll = dateiinhalt(ordner / "teil.aof");
    bloecke.clear();
    korvex::bof_bloecke_lesen((ordner / "teil.bof").string(), bloecke);
    return status;
  }

  // Rows of the n-th block with this key: the external number in front, and the values.
  struct Zeile {
    int nummer;
    std::vector<double> werte;
  };
  std::vector<Zeile> zeilen(int schluessel, int n = 0) const {
    std::vector<Zeile> alle;
    korvex::Bofleser leser;
    for (const korvex::Bofblock& b : bloecke) {
      if (b.schluessel != schluessel || n-- != 0) continue;
      if (!korvex::bof_block_oeffnen(leser, (ordner / "teil.bof").string(), b.anfang)) continue;
      while (const int* woerter = korvex::bof_zeile_lesen(leser)) {
        Zeile& zeile = alle.emplace_back(woerter[0]);
        for (int i = korvex::bof_schluesselart(schluessel); i < b.woerter; ++i)
          zeile.werte.push_back(static_cast<double>(korvex::integer2float(woerter[i])));
      }
    }
    return alle;
  }

  // The same by number; an element has the values of all its points one behind the other.
  std::map<int, std::vector<double>> werte(int schluessel, int n = 0) const {
    std::map<int, std::vector<double>> nach_nummer;
    for (const Zeile& zeile : zeilen(schluessel, n)) {
      std::vector<double>& ziel = nach_nummer[zeile.nummer];
      ziel.insert(ziel.end(), zeile.werte.begin(), zeile.werte.end());
    }
    return nach_nummer;
  }

  double summe(int schluessel, std::size_t komponente, int n = 0) const {
    double s = 0;
    for (const Zeile& zeile : zeilen(schluessel, n)) s += zeile.werte[komponente];
    return s;
  }

  // The result file as it is the same for every run of a deck.
  std::string ergebnis_ohne_datum() const {
    constexpr std::size_t datum = 36, laenge = 16;
    std::string inhalt = dateiinhalt(ordner / "teil.bof");
    if (inhalt.size() > datum + laenge) inhalt.erase(datum, laenge);
    return inhalt;
  }

  int anzahl(const std::string& text) const {
    int n = 0;
    for (std::size_t i = protokoll.find(text); i != std::string::npos; i = protokoll.find(text, i + 1)) ++n;
    return n;
  }
};
