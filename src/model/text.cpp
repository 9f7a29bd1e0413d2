/*
 * Converts numbers to text and back, trims and changes records in place, packs text into int words
 * and reads files line by line. Reading a number takes the first word of the text, stores a value
 * even if the word is faulty and returns a flag that the caller has to look at. Floating-point
 * output goes through to_chars and then gets exponents of at least three digits, closing zeros
 * and, for display, fewer trailing zeros. The functions that write to a char pointer rely on the
 * caller for enough room. A Zeilenleser has to be opened with zeilen_oeffnen before zeile_lesen is
 * called.
 */
#include "model/text.h"

#include <fcntl.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <charconv>
#include <cmath>
#include <limits>

#include "platform/buchstaben.h"

namespace korvex {

namespace {

char korvex_geometrie[recordpuffer];
char korvex_ergebnis[recordpuffer];
char korvex_sicherung[recordpuffer];
char korvex_text[recordpuffer];

// Stops one byte before the end of the buffer, so that there is a place for the closing zero even
// if none is found.
std::size_t recordende(const char* text) { return strnlen(text, recordpuffer - 1); }

bool ist_ziffer(char c) { return c >= '0' && c <= '9'; }

std::string_view erstes_wort(std::string_view text) {
  std::size_t a = 0;
  while (a < text.size() && ist_leerzeichen(text[a])) ++a;
  std::size_t e = a;
  while (e < text.size() && !ist_leerzeichen(text[e])) ++e;
  return text.substr(a, e - a);
}

// A number in its parts. Nineteen digits fit into 64 bits; what follows moves only the exponent.
struct Dezimalzahl {
  bool negativ = false;
  std::uint64_t ziffern = 0;
  int gelesen = 0;
  int exponent = 0;
  int fehler = 0;
  std::size_t exponent_einfuegen = 0;  // place of the sign in 1.5-3
};

void ziffer_anhaengen(Dezimalzahl& z, char c, bool nachkomma) {
  // Leading zeros do not count as digits read. 0.0012 gives ziffern 12, gelesen 2 and exponent -4.
  // From the twentieth digit on, one before the point raises the exponent and one behind it is
  // dropped.
  if (z.gelesen < 19) {
    z.ziffern = 10 * z.ziffern + static_cast<std::uint64_t>(c - '0');
    if (z.ziffern) ++z.gelesen;
    if (nachkomma) --z.exponent;
  } else if (!nachkomma) {
    ++z.exponent;
  }
}

Dezimalzahl zerlegen(std::string_view t) {
  Dezimalzahl z;
  std::size_t i = 0;
  const std::size_t n = t.size();
  if (i < n && t[i] == '-') {
    z.negativ = true;
    ++i;
  }
  for (; i < n && ist_ziffer(t[i]); ++i) ziffer_anhaengen(z, t[i], false);
  bool punkt = false;
  if (i < n && t[i] == '.') {
    punkt = true;
    for (++i; i < n && ist_ziffer(t[i]); ++i) ziffer_anhaengen(z, t[i], true);
  }
  // An empty word or a lone minus ends here too and counts as zero without a fault.
  if (i == n) return z;

  const bool buchstabe = t[i] == 'e' || t[i] == 'E' || t[i] == 'd' || t[i] == 'D';
  const bool vorzeichen = t[i] == '+' || t[i] == '-';
  // A sign without a letter starts an exponent only behind a point: 1.5-3 is 1.5e-3, while 15-3 is
  // a fault that leaves the value 15.
  if (!buchstabe && !(vorzeichen && punkt)) {
    z.fehler = 1;
    return z;
  }
  if (buchstabe)
    ++i;
  else
    z.exponent_einfuegen = i;
  bool klein = false;
  if (i < n && (t[i] == '+' || t[i] == '-')) klein = t[i++] == '-';
  int e = 0;
  // The cap keeps a long row of digits from overflowing the int; wert_bestimmen cuts the exponent
  // further anyway.
  for (; i < n && ist_ziffer(t[i]); ++i) e = std::min(10 * e + (t[i] - '0'), 100000);
  if (i < n) z.fehler = 1;
  // Added to what the decimals have already taken off: 1.5-3 has ziffern 15 and exponent -1, which
  // becomes -4.
  z.exponent += klein ? -e : e;
  return z;
}

// Powers of ten up to 1e22 are exact in a double, so a single step with one of them rounds only
// once.
constexpr double zehnerpotenzen[] = {1e0,  1e1,  1e2,  1e3,  1e4,  1e5,  1e6,  1e7,  1e8,  1e9,  1e10, 1e11,
                                     1e12, 1e13, 1e14, 1e15, 1e16, 1e17, 1e18, 1e19, 1e20, 1e21, 1e22};

double wert_bestimmen(const Dezimalzahl& z) {
  double x = static_cast<double>(z.ziffern);
  // With at most nineteen digits, 400 is far enough on both sides for the result to be infinite or
  // zero already, so the limit changes no value and bounds the loops.
  int e = std::clamp(z.exponent, -400, 400);
  for (; e > 22; e -= 22) x *= 1e22;
  for (; e < -22; e += 22) x /= 1e22;
  // Negative exponents divide, because 1e-4 is not exact in a double and 1e4 is: 15 with exponent
  // -4 is 15 / 1e4. The loops have brought e into the range of the table.
  x = e < 0 ? x / zehnerpotenzen[-e] : x * zehnerpotenzen[e];
  return z.negativ ? -x : x;
}

// Leading blanks go, the text behind the token stays.
std::string_view record_ausrichten(char* text) {
  const std::size_t laenge = recordende(text);
  std::size_t a = 0;
  while (a < laenge && ist_leerzeichen(text[a])) ++a;
  // One byte more than the text, so that the closing zero moves along.
  if (a > 0) std::memmove(text, text + a, laenge - a + 1);
  return erstes_wort(std::string_view(text, laenge - a));
}

template <class Lesen, class Wert>
int feld_einlesen(int n, const char* text, Wert* werte, Lesen lesen) {
  // Where the text has fewer than n words, the rest are read as empty and give 0: "1 2" with n = 3
  // stores 1, 2, 0. The faults of single words are not passed on, as the result is 0 in any case.
  std::string_view rest(text);
  for (int i = 0; i < n; ++i) {
    const std::string_view wort = erstes_wort(rest);
    rest.remove_prefix(wort.empty() ? rest.size() : static_cast<std::size_t>(wort.data() + wort.size() - rest.data()));
    lesen(wort, &werte[i]);
  }
  return 0;
}

int text_beenden(char* text, char* ende) {
  *ende = 0;
  return static_cast<int>(ende - text);
}

// One digit behind the point stays: 2.5000 becomes 2.5 and 2.0000 becomes 2.0. The text must
// contain a point, as 100 would shrink to 1. The closing zero is left to the caller.
int nullen_kuerzen(char* text, char* ende) {
  while (ende - text >= 2 && ende[-1] == '0' && ende[-2] != '.') --ende;
  return static_cast<int>(ende - text);
}

// Exponents have a sign and three digits everywhere: 1e-05 -> 1e-005.
char* exponent_strecken(char* text, char* ende) {
  char* e = std::find(text, ende, 'e');
  // Texts without an exponent, inf among them, stay as they are.
  if (e == ende) return ende;
  // Skips the e and the sign, which to_chars writes for positive exponents too.
  char* ziffern = e + 2;
  while (ende - ziffern < 3) {
    std::memmove(ziffern + 1, ziffern, static_cast<std::size_t>(ende - ziffern));
    *ziffern = '0';
    ++ende;
  }
  return ende;
}

char* exponentzahl(double x, int stellen, char* text) {
  return exponent_strecken(text, std::to_chars(text, text + 64, x, std::chars_format::scientific, stellen).ptr);
}

}  // namespace

void record_loeschen(char* text) { std::memset(text, 0, recordpuffer); }

void record_setzen(char* text, std::string_view inhalt) {
  // The record is cleared before the copy, so inhalt must not point into it.
  record_loeschen(text);
  std::copy_n(inhalt.data(), std::min<std::size_t>(inhalt.size(), recordlaenge), text);
}

std::string_view gekuerzt(std::string_view text) {
  while (!text.empty() && ist_leerzeichen(text.back())) text.remove_suffix(1);
  while (!text.empty() && ist_leerzeichen(text.front())) text.remove_prefix(1);
  return text;
}

int record_kuerzen(char* text) {
  const std::size_t alt = recordende(text);
  const std::string_view rest = gekuerzt(std::string_view(text, alt));
  if (!rest.empty()) std::memmove(text, rest.data(), rest.size());
  // The bytes freed at the end become 0, so nothing of the longer text stays behind the shorter
  // one.
  std::memset(text + rest.size(), 0, alt - rest.size());
  return static_cast<int>(rest.size());
}

void record_modifizieren(char* text) {
  const std::size_t alt = recordende(text);
  std::string_view rest(text, alt);
  // Only the part behind the first equals sign remains; without one the whole text does. "a = b =
  // c" becomes "b = c", and blanks at the end stay.
  if (const std::size_t gleich = rest.find('='); gleich != std::string_view::npos) rest.remove_prefix(gleich + 1);
  while (!rest.empty() && ist_leerzeichen(rest.front())) rest.remove_prefix(1);
  const std::size_t neu = rest.size();
  if (neu > 0) std::memmove(text, rest.data(), neu);
  std::memset(text + neu, 0, alt - neu);
}

void record_grossbuchstaben(char* text) {
  // Stops at the equals sign, so a value behind it keeps its case.
  for (; *text && *text != '='; ++text) *text = grossbuchstabe(*text);
}

// Two pairs of these functions share a buffer: a name written through korvex_geometriedatei is
// also what korvex_protokolldatei returns, and the same holds for korvex_ergebnisdatei and
// korvex_ausgabedatei.
char* korvex_geometriedatei() { return korvex_geometrie; }
char* korvex_protokolldatei() { return korvex_geometrie; }
char* korvex_ergebnisdatei() { return korvex_ergebnis; }
char* korvex_ausgabedatei() { return korvex_ergebnis; }
char* korvex_sicherungsdatei() { return korvex_sicherung; }
char* korvex_kommentar() { return korvex_text; }

void character2integer(const char* text, int* woerter) {
  const std::size_t laenge = std::strlen(text);
  // A text that is too long leaves the words as they were.
  if (laenge > recordlaenge) return;
  const int n = packtext_woerter({text, laenge});
  // The last word is cleared before the text is copied, so that the bytes it does not fill are 0
  // and packtext finds the end.
  woerter[n] = 0;
  woerter[0] = n;
  std::memcpy(woerter + 1, text, laenge);
}

void integer2character(const int* woerter, char* text) {
  const std::string_view inhalt = packtext(woerter);
  // With a count outside 1 to 64 the target keeps its old content; it is not emptied. 64 words
  // need 257 bytes with the closing zero.
  if (woerter[0] < 1 || woerter[0] > 64) return;
  std::memcpy(text, inhalt.data(), inhalt.size());
  text[inhalt.size()] = 0;
}

std::string_view packtext(const int* woerter) {
  // A negative count gives an empty view here, unlike satzname, which goes by its absolute value.
  if (woerter[0] < 1 || woerter[0] > 64) return {};
  const char* text = reinterpret_cast<const char*>(woerter + 1);
  return {text, strnlen(text, 4 * static_cast<std::size_t>(woerter[0]))};
}

int integerwert_lesen(std::string_view text, int* wert) {
  std::string_view wort = erstes_wort(text);
  const bool negativ = !wort.empty() && wort.front() == '-';
  if (negativ) wort.remove_prefix(1);
  // From the end, so that behind a bad character the digits to its right remain.
  long long summe = 0, stelle = 1;
  int fehler = 0;
  // For 12a34 the loop adds 4 and 30, meets the letter and stops: the value is 34 and the fault is
  // set.
  for (std::size_t i = wort.size(); i-- > 0 && !fehler;) {
    if (!ist_ziffer(wort[i])) {
      fehler = 1;
    } else if (wort[i] != '0') {
      // Eleven places are enough to pass the range of an int and still far from overflowing the
      // sum. Zeros further left are no fault, whatever their number.
      if (stelle > 10000000000LL)
        fehler = 1;
      else
        summe += stelle * (wort[i] - '0');
    }
    if (stelle <= 10000000000LL) stelle *= 10;
  }
  // The sign comes before the range check, so that -2147483648 is accepted although its amount is
  // no int.
  if (negativ) summe = -summe;
  if (summe < std::numeric_limits<int>::min() || summe > std::numeric_limits<int>::max()) {
    summe = 0;
    fehler = 1;
  }
  *wert = static_cast<int>(summe);
  return fehler;
}

int doublewert_lesen(std::string_view text, double* wert) {
  const Dezimalzahl z = zerlegen(erstes_wort(text));
  *wert = wert_bestimmen(z);
  return z.fehler;
}

// The shortest text of the largest float, 3.4028235e+38, lies just above that float. The margin of
// 1e-8 takes it back to the largest float, and only larger amounts become infinite, with their
// sign.
int floatwert_lesen(std::string_view text, float* wert) {
  double x;
  const int fehler = doublewert_lesen(text, &x);
  // Beyond the range of a float the conversion itself would be undefined.
  constexpr double grenze = std::numeric_limits<float>::max();
  *wert = std::abs(x) > grenze * (1 + 1e-8)
              ? std::copysign(std::numeric_limits<float>::infinity(), static_cast<float>(x > 0 ? 1 : -1))
              : static_cast<float>(std::clamp(x, -grenze, grenze));
  return fehler;
}

int integerwert_einlesen(char* text, int* wert) { return integerwert_lesen(record_ausrichten(text), wert); }

int floatwert_einlesen(char* text, float* wert) {
  const std::string_view wort = record_ausrichten(text);
  const Dezimalzahl z = zerlegen(wort);
  // The value has to be read first, since wort is a view into the text that changes below.
  const int fehler = floatwert_lesen(wort, wert);
  const std::size_t laenge = recordende(text);
  // Rewrites 1.5-3 as 1.5e-3. The place counted within the word is also the place in the text,
  // because record_ausrichten has moved the word to the front. If the record is full, the text
  // stays as it is.
  if (z.exponent_einfuegen > 0 && laenge < recordlaenge) {
    std::memmove(text + z.exponent_einfuegen + 1, text + z.exponent_einfuegen, laenge - z.exponent_einfuegen + 1);
    text[z.exponent_einfuegen] = 'e';
  }
  return fehler;
}

int integerfeld_einlesen(int n, const char* text, int* werte) { return feld_einlesen(n, text, werte, integerwert_lesen); }
int floatfeld_einlesen(int n, const char* text, float* werte) { return feld_einlesen(n, text, werte, floatwert_lesen); }

int exponentzahl_ausgeben(double x, int stellen, char* text) { return text_beenden(text, exponentzahl(x, stellen, text)); }

int festkomma_ausgeben(double x, int stellen, char* text) {
  // A double can have 309 digits before the point, hence the wider limit here.
  return text_beenden(text, std::to_chars(text, text + 400, x, std::chars_format::fixed, stellen).ptr);
}

// Three ranges: amounts below 0.1 get an exponent and up to four decimals, those above 100000 an
// exponent and three, and the others up to four fixed decimals. So 0.012 gives 1.2e-002, 250000
// gives 2.500e+005, and 0 gives 0.0.
int floatwert_ausgeben(float x, char* text) {
  const double d = x;
  if (x != 0 && std::abs(d) < 0.1) {
    // Shown is 1.2e-002 and not 1.2000e-002: zeros before the exponent go.
    char* ende = exponentzahl(d + d / 1e9, 4, text);
    char* e = std::find(text, ende, 'e');
    char* neu = text + nullen_kuerzen(text, e);
    return text_beenden(text, std::copy(e, ende, neu));
  }
  // The small addition lifts a value that lies exactly between two roundings: 100050 gives
  // 1.001e+005, where to_chars alone would round to the even digit, 1.000.
  if (std::abs(x) > 100000.f) return exponentzahl_ausgeben(d + 0.01, 3, text);
  char* ende = std::to_chars(text, text + 64, d, std::chars_format::fixed, 4).ptr;
  return text_beenden(text, text + nullen_kuerzen(text, ende));
}

// Goes through the shortest decimal text of the float, so that 0.1f becomes the double 0.1 and not
// 0.10000000149.
double wie_geschrieben(float x) {
  char text[64];
  double d = x;
  std::from_chars(text, std::to_chars(text, std::end(text), x).ptr, d);
  return d;
}

int floatwert_genau_ausgeben(float x, char* text) {
  float zurueck;
  int n = floatwert_ausgeben(x, text);
  // The display form is good enough if it reads back as the same float. Infinity and NaN leave at
  // once, without that comparison.
  if (!std::isfinite(x) || (floatwert_lesen({text, static_cast<std::size_t>(n)}, &zurueck) == 0 && zurueck == x)) return n;
  // The second attempt is the shortest text that identifies the float: 0.123456789f is displayed
  // as 0.1235, fails the test above and becomes 0.12345679.
  n = text_beenden(text, exponent_strecken(text, std::to_chars(text, text + 64, x).ptr));
  if (floatwert_lesen({text, static_cast<std::size_t>(n)}, &zurueck) == 0 && zurueck == x) return n;
  // Eight decimals make nine significant digits, which tell any two floats apart.
  return exponentzahl_ausgeben(x, 8, text);
}

// Any trennzeichen other than 0 means a comma and a blank, 0 a blank alone: 1 and 2.5 give "1.0,
// 2.5" and the length 8. With n = 0 nothing is written, not even a closing zero, so the caller
// must go by the length.
int floatfeld_ausgeben(int trennzeichen, int n, const float* werte, char* text) {
  char* ende = text;
  for (int i = 0; i < n; ++i) {
    if (i > 0) ende += trennzeichen ? (std::memcpy(ende, ", ", 3), 2) : (std::memcpy(ende, " ", 2), 1);
    ende += floatwert_ausgeben(werte[i], ende);
  }
  return static_cast<int>(ende - text);
}

std::string zahltext(float x) {
  char text[recordpuffer];
  return std::string(text, static_cast<std::size_t>(floatwert_ausgeben(x, text)));
}

std::string zahlentext(std::span<const float> werte, std::string_view dazwischen) {
  std::string text;
  for (const float wert : werte) (text += text.empty() ? "" : dazwischen) += zahltext(wert);
  return text;
}

int integerfeld_ausgeben(int trennzeichen, int n, const int* werte, char* text) {
  char* ende = text;
  for (int i = 0; i < n; ++i) {
    if (i > 0) ende += trennzeichen ? (std::memcpy(ende, ", ", 3), 2) : (std::memcpy(ende, " ", 2), 1);
    // The longest int, -2147483648, takes eleven characters.
    ende = std::to_chars(ende, ende + 12, werte[i]).ptr;
    *ende = 0;
  }
  return static_cast<int>(ende - text);
}

// Knows a small part of the printf patterns: an optional minus, a width, decimals, and i, f or e.
// Another letter inserts the text of the value. "%8i" with 4711 gives four blanks and the number,
// "%-6.2f" with 1.5 gives 1.50 and two blanks.
std::string formatiert(std::string_view muster, std::initializer_list<Formatwert> werte) {
  std::string ergebnis;
  const Formatwert* wert = werte.begin();
  const auto zahl = [&](std::size_t& i) {
    int n = 0;
    for (; i < muster.size() && ist_ziffer(muster[i]); ++i) n = 10 * n + (muster[i] - '0');
    return n;
  };
  for (std::size_t i = 0; i < muster.size(); ++i) {
    // The increment steps over the percent sign: a doubled one leaves one in the result, and a
    // single one at the very end vanishes.
    if (muster[i] != '%' || ++i == muster.size() || muster[i] == '%') {
      if (i < muster.size()) ergebnis += muster[i];
      continue;
    }
    const bool links = muster[i] == '-';
    if (links) ++i;
    const int breite = zahl(i);
    const int stellen = i < muster.size() && muster[i] == '.' ? zahl(++i) : 6;
    // If the values run out, the result ends before this field; surplus values are ignored.
    if (i == muster.size() || wert == werte.end()) return ergebnis;
    char puffer[420];
    std::string_view feld = wert->text;
    if (muster[i] == 'i') feld = {puffer, std::to_chars(puffer, puffer + sizeof puffer, wert->ganz).ptr};
    if (muster[i] == 'f') feld = {puffer, static_cast<std::size_t>(festkomma_ausgeben(wert->gleit, stellen, puffer))};
    if (muster[i] == 'e') feld = {puffer, static_cast<std::size_t>(exponentzahl_ausgeben(wert->gleit, stellen, puffer))};
    // A field wider than its width is not cut; it just gets no blanks.
    const std::string rand(static_cast<std::size_t>(std::max(0, breite - static_cast<int>(feld.size()))), ' ');
    ergebnis.append(links ? "" : rand).append(feld).append(links ? rand : "");
    ++wert;
  }
  return ergebnis;
}

Zeilenleser::~Zeilenleser() {
  if (datei >= 0) close(datei);
}

// Can be called again for another file, which closes the earlier one and makes views of its lines
// void. If opening fails, the first read fails as well, and zeile_lesen reports the end at once.
bool zeilen_oeffnen(Zeilenleser& leser, const std::string& pfad) {
  if (leser.datei >= 0) close(leser.datei);
  leser.datei = open(pfad.c_str(), O_RDONLY | O_CLOEXEC);
  leser.nummer = 0;
  leser.anfang = leser.ende = 0;
  leser.zu_ende = false;
  leser.puffer.resize(1 << 18);
  return leser.datei >= 0;
}

bool zeile_lesen(Zeilenleser& leser, std::string_view& zeile) {
  // zeile is a view into the buffer and holds until the next call, which may move or enlarge it.
  // gesucht marks what has been searched already, so that a long line is not scanned again after
  // each read.
  std::size_t gesucht = leser.anfang;
  for (;;) {
    char* puffer = leser.puffer.data();
    char* lf = static_cast<char*>(std::memchr(puffer + gesucht, '\n', leser.ende - gesucht));
    if (lf || leser.zu_ende) {
      // A last line without a line feed still counts: "a\nb" gives two lines, and "a\n" gives one.
      if (!lf && leser.anfang == leser.ende) return false;
      const std::size_t ende = lf ? static_cast<std::size_t>(lf - puffer) : leser.ende;
      zeile = std::string_view(puffer + leser.anfang, ende - leser.anfang);
      leser.anfang = lf ? ende + 1 : ende;
      if (!zeile.empty() && zeile.back() == '\r') zeile.remove_suffix(1);
      // Drops the UTF-8 byte order mark from the first line. The count stands first in the
      // condition so that it goes up for each line.
      if (leser.nummer++ == 0 && zeile.starts_with("\xEF\xBB\xBF")) zeile.remove_prefix(3);
      return true;
    }
    // The rest moves to the front; a line that fills the buffer doubles it.
    std::memmove(puffer, puffer + leser.anfang, leser.ende - leser.anfang);
    leser.ende -= leser.anfang;
    leser.anfang = 0;
    gesucht = leser.ende;
    if (leser.ende == leser.puffer.size()) leser.puffer.resize(2 * leser.puffer.size());
    // Asks the vector for its address again, because the resize may have moved the buffer.
    const ssize_t n = read(leser.datei, leser.puffer.data() + leser.ende, leser.puffer.size() - leser.ende);
    if (n > 0) leser.ende += static_cast<std::size_t>(n);
    // An interrupted read is tried again. Another error counts as the end of the file, and what
    // has been read until then is still delivered.
    if (n == 0 || (n < 0 && errno != EINTR)) leser.zu_ende = true;
  }
}

}  // namespace korvex
