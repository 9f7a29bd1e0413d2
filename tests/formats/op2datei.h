// A binary result file (.op2) built table by table.
//
//   Op2 datei;
//   datei.tabelle("GEOM1   ", {{{4501, 45, 1, ...}}, ...});   // records, each in one or more pieces
//   datei.inhalt
#pragma once

#include <cstring>
#include <string>
#include <vector>

#include "model/text.h"

using Woerter = std::vector<int>;

struct Op2 {
  std::string inhalt;

  void block(const Woerter& woerter) {
    const int laenge = static_cast<int>(4 * woerter.size());
    for (int rand : {0, 1}) {
      inhalt.append(reinterpret_cast<const char*>(&laenge), 4);
      if (!rand) inhalt.append(reinterpret_cast<const char*>(woerter.data()), 4 * woerter.size());
    }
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
    daten(text(name));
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
