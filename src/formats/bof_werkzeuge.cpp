/*
 * Writes a load case list and dumps binary files; both functions open and close their file within
 * the call and return silently when it can't be opened.
 */
#include "formats/bof_werkzeuge.h"

#include <algorithm>
#include <cstdio>

#include "model/text.h"

namespace korvex {

void lastfallnamen_schreiben(int kennung, const std::string& pfad, int nummer, std::string name) {
  std::FILE* datei = std::fopen(pfad.c_str(), kennung == 0 ? "we" : "ae");
  if (!datei) return;
  std::ranges::replace_if(name, ist_leerzeichen, '_');
  // kennung 0 just empties the file; its nummer and name are dropped.
  if (kennung != 0) std::fprintf(datei, "%i %s\n", nummer, name.c_str());
  std::fclose(datei);
}

void doublefeld2integer(const double* wert, int* woerter) { double2integer(*wert, woerter); }

void binaere_datei_editieren(const std::string& pfad) {
  std::FILE* datei = std::fopen(pfad.c_str(), "rbe");
  if (!datei) return;
  int woerter[2] = {};
  // woerter[0] carries the word before, 0 at the first, as the other half of the double.
  for (long long nummer = 1; std::fread(&woerter[1], 4, 1, datei) == 1; ++nummer, woerter[0] = woerter[1]) {
    const std::string text(reinterpret_cast<const char*>(&woerter[1]), 4);
    std::printf(" II: %12lli INT: %14i -- FW: %14.4f -- DW: %14.4f -- RECORD: %s\n", nummer, woerter[1],
                static_cast<double>(integer2float(woerter[1])), integer2double(woerter), text.c_str());
  }
  std::fclose(datei);
}

}  // namespace korvex
