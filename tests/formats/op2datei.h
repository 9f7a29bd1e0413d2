// A binary result file (.op2) built table by table.
//
//   Op2 datei;
//   datei.tabelle("GEOM1   ", {{{4501, 45, 1, ...}}, ...});   // records, each in one or more pieces
//   datei.inhalt
#pragma once

#include <algorithm>
#include <cstdint>
#include <cstdlib>
#include <cstring>
#include <string>
#include <vector>

#include "model/text.h"

using Woerter = std::vector<int>;

struct Op2 {
  std::string inhalt = {};
  int wortbreite = 4;        // 8: a float becomes a double, and four letters have four blanks behind them
  bool ganze_namen = false;  // of tables, all the same: "GEOM1           "

  void wort(int w) {
    if (wortbreite == 4) return void(inhalt.append(reinterpret_cast<const char*>(&w), 4));
    char lang[8] = {' ', ' ', ' ', ' ', ' ', ' ', ' ', ' '};
    const char* zeichen = reinterpret_cast<const char*>(&w);
    const std::int64_t ganz = w;
    const double reell = korvex::integer2float(w);
    if (std::all_of(zeichen, zeichen + 4, [](char c) { return c >= ' '; }))
      std::memcpy(lang, &w, 4);
    else if (std::abs(w) > 100'000'000)
      std::memcpy(lang, &reell, 8);
    else
      std::memcpy(lang, &ganz, 8);
    inhalt.append(lang, 8);
  }
  void block(const Woerter& woerter) {
    const int laenge = wortbreite * static_cast<int>(woerter.size());
    inhalt.append(reinterpret_cast<const char*>(&laenge), 4);
    for (const int w : woerter) wort(w);
    inhalt.append(reinterpret_cast<const char*>(&laenge), 4);
  }
  void daten(const Woerter& woerter) {
    block({static_cast<int>(woerter.size())});
    block(woerter);
  }
  static Woerter text(const char* acht) {
    Woerter woerter(2);
    std::memcpy(woerter.data(), acht, 8);
    return woerter;
  }
  // Each record may come in several pieces.
  void tabelle(const char* name, const std::vector<std::vector<Woerter>>& saetze) {
    if (ganze_namen) {
      block({2});
      inhalt.append("\x10\0\0\0", 4).append(name).append(8, ' ').append("\x10\0\0\0", 4);
    } else {
      daten(text(name));
    }
    block({-1});
    daten({101, 0, 0, 8, 0, 0, 0});
    block({-2});
    daten({0});
    daten(text(name));
    int nummer = -3;
    for (const std::vector<Woerter>& satz : saetze) {
      block({nummer--});
      daten({0});
      for (const Woerter& stueck : satz) daten(stueck);
    }
    block({nummer});
    block({0});
  }
};

inline Woerter zusammen(std::initializer_list<Woerter> teile) {
  Woerter alles;
  for (const Woerter& teil : teile) alles.insert(alles.end(), teil.begin(), teil.end());
  return alles;
}
