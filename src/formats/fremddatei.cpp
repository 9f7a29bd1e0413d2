/*
 * Reads whole text files into memory and cuts them into lines, lines into fields, and fields into
 * numbers. Lines and fields are views into the stored texts, not copies, so they end with
 * fremddatei_loeschen. Appended files share one run of line numbers, and a list of first lines
 * leads a number back to its own file.
 */
#include "formats/fremddatei.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <deque>
#include <limits>

#include "model/text.h"
#include "platform/buchstaben.h"
#include "platform/datei.h"

namespace korvex {

namespace {

// A vector would move its strings as it grows, and a short string carries its characters inside
// itself, so the views in zeilen would dangle.
std::deque<std::string> inhalte;  // one for each file; they keep their place
std::vector<std::string_view> zeilen;

// The first line in the joint numbering. Files are only appended, so these numbers never fall,
// which the binary search in fremdzeilenort needs.
struct Dateianfang {
  int zeile;
  std::string name;
};
std::vector<Dateianfang> anfaenge;

std::string_view ohne_plus(std::string_view feld) {
  if (feld.starts_with('+')) feld.remove_prefix(1);
  return feld;
}

}  // namespace

bool fremddatei_lesen(const std::string& pfad) {
  fremddatei_loeschen();
  return fremddatei_anhaengen(pfad) > 0;
}

int fremddatei_anhaengen(const std::string& pfad) {
  // Thirty files of which each includes the next one twice are a billion.
  constexpr std::size_t meiste_dateien = 10'000, groesster_inhalt = std::size_t{8} << 30;
  // Both limits are checked before the new file is read, so the total may pass the size limit by
  // that one file.
  std::size_t inhalt_bisher = 0;
  for (const std::string& i : inhalte) inhalt_bisher += i.size();
  if (inhalte.size() >= meiste_dateien || inhalt_bisher > groesster_inhalt) return 0;
  std::string& inhalt = inhalte.emplace_back();
  if (!datei_einlesen(pfad, inhalt)) {
    inhalte.pop_back();
    return 0;
  }
  const int erste = fremdzeilen_anzahl() + 1;
  // Without a slash rfind gives npos, and npos + 1 is 0: the whole path is the name.
  anfaenge.push_back({erste, pfad.substr(pfad.rfind('/') + 1)});
  constexpr std::size_t kurze_zeile = 20;  // memory that is not used costs nothing
  zeilen.reserve(zeilen.size() + inhalt.size() / kurze_zeile);
  std::string_view rest = inhalt;
  if (rest.starts_with("\xEF\xBB\xBF")) rest.remove_prefix(3);
  while (!rest.empty()) {
    // A last line without a line end reaches to the end of the text. "a\nb\n" and "a\nb" both give
    // two lines.
    const std::size_t ende = std::min(rest.find('\n'), rest.size());
    std::string_view zeile = rest.substr(0, ende);
    if (zeile.ends_with('\r')) zeile.remove_suffix(1);
    zeilen.push_back(zeile);
    rest.remove_prefix(std::min(ende + 1, rest.size()));
  }
  return erste;
}

void fremddatei_loeschen() {
  std::vector<std::string_view>().swap(zeilen);  // an assignment would keep the memory
  inhalte.clear();
  anfaenge.clear();
}

int fremdzeilen_anzahl() { return static_cast<int>(zeilen.size()); }
std::string_view fremdzeile(int zeile) { return zeilen[zeile - 1]; }

Fremdzeilenort fremdzeilenort(int zeile) {
  const auto datei = std::ranges::upper_bound(anfaenge, zeile, {}, &Dateianfang::zeile);
  if (datei == anfaenge.begin()) return {};
  const Dateianfang& anfang = datei[-1];
  return {zeile - anfang.zeile + 1, datei - anfaenge.begin() == 1 ? "" : anfang.name};
}

void kommafelder_lesen(std::string_view zeile, std::vector<std::string_view>& felder) {
  felder.clear();
  for (std::size_t komma; (komma = zeile.find(',')) != std::string_view::npos; zeile.remove_prefix(komma + 1))
    felder.push_back(gekuerzt(zeile.substr(0, komma)));
  felder.push_back(gekuerzt(zeile));
}

void wortfelder_lesen(std::string_view zeile, std::vector<std::string_view>& felder) {
  felder.clear();
  const char* ort = zeile.data();
  const char* const ende = ort + zeile.size();
  for (;;) {
    ort = std::find_if_not(ort, ende, ist_leerzeichen);
    if (ort == ende) break;
    const char* const anfang = ort;
    ort = std::find_if(ort, ende, ist_leerzeichen);
    felder.push_back({anfang, static_cast<std::size_t>(ort - anfang)});
  }
  if (felder.empty()) felder.push_back({});
}

std::string_view spaltenfeld(std::string_view zeile, std::size_t anfang, std::size_t breite) {
  return anfang < zeile.size() ? gekuerzt(zeile.substr(anfang, breite)) : std::string_view();
}

bool beginnt_mit(std::string_view text, std::string_view wort) {
  return text.size() >= wort.size() && gleiches_wort(text.substr(0, wort.size()), wort);
}

// Only the text is raised to capitals, so the word must already be in them.
bool gleiches_wort(std::string_view text, std::string_view wort) { return std::ranges::equal(text, wort, {}, grossbuchstabe); }

int fremdganzzahl(std::string_view feld) {
  if (feld.empty()) return 0;
  int wert;
  const char* const schluss = feld.data() + feld.size();
  // Plain whole numbers end here. "12.7" stops at the point, is no full match and goes on to the
  // slower readers.
  const auto [ende, fehler] = std::from_chars(feld.data(), schluss, wert);
  if (ende == schluss && fehler == std::errc{}) return wert;
  if (integerwert_lesen(ohne_plus(feld), &wert) == 0) return wert;
  double zahl;
  return doublewert_lesen(ohne_plus(feld), &zahl) == 0 ? abgeschnitten(zahl) : 0;
}
// Casting a number that no int can hold is undefined, so the range is checked first; NaN fails the
// comparison too and gives 0.
int abgeschnitten(double zahl) { return std::abs(zahl) <= std::numeric_limits<int>::max() ? static_cast<int>(zahl) : 0; }

float fremdzahl(std::string_view feld) {
  float wert;
  floatwert_lesen(ohne_plus(feld), &wert);
  return wert;
}

bool ist_fremdwort(std::string_view feld) {
  float wert;
  return !feld.empty() && floatwert_lesen(ohne_plus(feld), &wert) != 0;
}

}  // namespace korvex
