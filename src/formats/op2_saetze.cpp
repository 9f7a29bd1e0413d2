#include "formats/op2_saetze.h"

#include <algorithm>
#include <bit>
#include <cstdint>
#include <limits>

#include "model/text.h"

namespace korvex {

namespace {

constexpr int kurz = 4, lang = 8;  // bytes of a word

int wort_kuerzen(std::int64_t wort) {
  constexpr std::int64_t vier_leerzeichen = 0x20202020;
  const bool ganz = wort >= std::numeric_limits<int>::min() && wort <= std::numeric_limits<int>::max();
  if (ganz || wort >> 32 == vier_leerzeichen) return static_cast<int>(wort);
  return float2integer(static_cast<float>(std::bit_cast<double>(wort)));
}

// The content of the next block, `laenge` bytes.
const char* block_lesen(Op2saetze& s, int& laenge) {
  if (!wert_lesen(s.datei, laenge) || laenge < 0 || laenge % s.wortbreite != 0) return nullptr;
  const char* inhalt = daten_lesen(s.datei, laenge + 4LL);
  return inhalt && wert_im_speicher<int>(inhalt + laenge) == laenge ? inhalt : nullptr;
}

bool block_ueberspringen(Op2saetze& s) {
  int laenge, ende;
  return wert_lesen(s.datei, laenge) && daten_ueberspringen(s.datei, laenge) && wert_lesen(s.datei, ende) && ende == laenge;
}

bool worte_anhaengen(Op2saetze& s, std::vector<int>& worte) {
  int laenge;
  const char* inhalt = block_lesen(s, laenge);
  if (!inhalt) return false;
  const std::size_t alt = worte.size();
  worte.resize(alt + static_cast<std::size_t>(laenge / s.wortbreite));
  if (s.wortbreite == kurz)
    std::copy_n(inhalt, laenge, reinterpret_cast<char*>(worte.data() + alt));
  else
    for (std::size_t i = alt; i < worte.size(); ++i, inhalt += lang)
      worte[i] = wort_kuerzen(wert_im_speicher<std::int64_t>(inhalt));
  return true;
}

// A block of one word: words that follow, or the end of a record.
bool ankuendigung_lesen(Op2saetze& s, int& wort) {
  if (s.datei.ort == 0) {
    int erste_laenge;
    if (!wert_lesen(s.datei, erste_laenge) || !ort_setzen(s.datei, 0)) return false;
    s.wortbreite = erste_laenge == lang ? lang : kurz;
  }
  int laenge;
  const char* inhalt = block_lesen(s, laenge);
  if (!inhalt || laenge != s.wortbreite) return false;
  wort = wert_im_speicher<int>(inhalt);  // the low half of a long one
  return true;
}

}  // namespace

bool tabellenname_lesen(Op2saetze& s, std::string& name) {
  int woerter = 0, laenge;
  while (woerter <= 0)  // behind the label of the file, and behind the last table
    if (!ankuendigung_lesen(s, woerter)) return false;
  const char* inhalt = block_lesen(s, laenge);
  if (!inhalt) return false;
  name.assign(inhalt, static_cast<std::size_t>(laenge));
  std::erase(name, ' ');  // long words: "GEOM    1       " or "GEOM1           "
  return true;
}

bool op2satz_lesen(Op2saetze& s, std::vector<int>* worte, int& schluss) {
  for (bool erster = true; ankuendigung_lesen(s, schluss); erster = false) {
    if (schluss <= 0) return true;
    const bool satzart = erster && schluss == 1;  // a single word in front
    if (!worte || satzart ? !block_ueberspringen(s) : !worte_anhaengen(s, *worte)) return false;
  }
  return false;
}

}  // namespace korvex
