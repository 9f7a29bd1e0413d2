// A whole run of the program on a deck of its own.
//
//   Lauf lauf;
//   ASSERT_EQ(lauf.rechnen(deck), 0) << lauf.protokoll;
//   lauf.werte(231)[4711][0];     // x displacement of node 4711 in the first such block
#pragma once

#include <gtest/gtest.h>
#include <unistd.h>

#include <algorithm>
#include <cmath>
#include <filesystem>
#include <fstream>
#include <map>
#include <sstream>
#include <string>
#include <vector>

#include "dateiinhalt.h"
#include "formats/bof_datei.h"
#include "model/text.h"
#include "platform/prozess.h"
#include "orte.h"
#include "viewer/sprache.h"

// The window repeats the first error of a run, in English too. These lines of it have none: of those with words, which are more
// than names and keywords.
inline std::string ohne_englisch(const std::string& protokoll) {
  constexpr std::string_view kopf = ">>> ERROR <<<\n";
  const std::size_t fehler = protokoll.find(kopf);
  if (fehler == std::string::npos) return {};
  std::string meldung, zeile, deutsch;
  for (std::istringstream zeilen(protokoll.substr(fehler + kopf.size())); std::getline(zeilen, zeile) && !zeile.empty();)
    meldung += (meldung.empty() ? "" : "\n") + zeile.substr(zeile.starts_with(' '));
  korvex::sprache_setzen(korvex::ENGLISCH);
  const std::string englisch = "\n" + korvex::logmeldung_uebersetzen(meldung) + "\n";
  korvex::sprache_setzen(korvex::DEUTSCH);
  for (std::istringstream zeilen(meldung); std::getline(zeilen, zeile);) {
    const bool worte =
        zeile.find(' ') != std::string::npos && std::ranges::any_of(zeile, [](char c) { return c >= 'a' && c <= 'z'; });
    if (worte && !zeile.starts_with("*PARAMETER") && englisch.find("\n" + zeile + "\n") != std::string::npos)
      deutsch += zeile + "\n";
  }
  return deutsch;
}

// Of the six components of a stress.
inline double mises(const std::vector<double>& s) {
  return std::sqrt(s[0] * s[0] + s[1] * s[1] + s[2] * s[2] - s[0] * s[1] - s[1] * s[2] - s[2] * s[0] +
                   3 * (s[3] * s[3] + s[4] * s[4] + s[5] * s[5]));
}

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
    EXPECT_EQ(ohne_englisch(protokoll), "");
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
