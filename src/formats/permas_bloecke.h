// A PERMAS file as blocks: a header with options, and lines of data.
//
//   $ELEMENT TYPE = TET10          for (const Permasblock& block : permasbloecke_bestimmen()) {
//   &  ESET = Deckel                 if (block.art != P_ELEMENT) continue;
//     17  1 2 3 4 5 6  ! first       permas_option(permaskopf(block), "ESET");              // "Deckel"
//   &     7 8 9 10                   datenzeilen_besuchen(block, [](std::string_view zeile, int nummer) {
//     18  ...                          int anzahl, werte[permas_zahlen];
//                                      permas_integerzeile_einlesen(zeile, &anzahl, werte);  // 17, 1 to 10
//                                    });
//                                  }
//
// The file is the one in formats/fremddatei. A line that begins with "&" belongs to the one before.
#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace korvex {

// clang-format off
enum Permasblockart {
  P_COOR, P_ELEMENT, P_NSET, P_ESET,                              // of the structure
  P_MATERIAL, P_ELASTIC, P_DENSITY, P_THERMEXP, P_ENDE_MATERIAL,  // of the materials
  P_GEODAT_SHELL, P_GEODAT_SOLID, P_ELPROP                        // of a system
};
// clang-format on

struct Permasblock {
  Permasblockart art;
  int kopf, ende;  // lines: its header, and the one behind its data
};

std::vector<Permasblock> permasbloecke_bestimmen();
std::string permaskopf(const Permasblock& block);

// "$NSET NAME = Rand oben DESCRIPTION = x" has the NAME "Rand oben". Empty when there is no such option.
std::string_view permas_option(std::string_view kopf, std::string_view name);

// Reads a line with those that continue it; returns the next one that is not empty.
int permassatz_lesen(int zeile, std::string& satz);

// Calls lesen(text, number of its first line).
template <class Lesen>
void datenzeilen_besuchen(const Permasblock& block, Lesen lesen) {
  std::string satz;
  for (int zeile = permassatz_lesen(block.kopf, satz), naechste; zeile < block.ende; zeile = naechste) {
    naechste = permassatz_lesen(zeile, satz);
    lesen(std::string_view(satz), zeile);
  }
}

// The first numbers of a line, at most 20. Returns what stands behind them. Results come in such lines too.
constexpr int permas_zahlen = 20;
std::string_view permas_integerzeile_einlesen(std::string_view text, int* anzahl, int* werte);
std::string_view permas_floatzeile_einlesen(std::string_view text, int* anzahl, float* werte);

// The first word, which is taken off the text.
std::string_view wort_abtrennen(std::string_view& text);

}  // namespace korvex
