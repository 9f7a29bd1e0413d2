/*
 * Decides which keys an entry accepts according to its type, and tidies whole lines for the same
 * types. taste_zulaessig looks at the text with the new character already in it, at stelle - 1, so
 * stelle - 2 and stelle are its neighbours. It accepts whatever can still grow into valid input,
 * not only finished numbers. The rules for number types come from one table, found through
 * zahlentyp; a type that is in none of its cases has no number rules.
 */
#include "toolkit/tastenfilter.h"

#include <algorithm>

#include "toolkit/eingabe.h"
#include "toolkit/element.h"

namespace korvex {

namespace {

constexpr int beliebig = kwtextlaenge;

// The number types 11 to 34. werte: how many numbers the text may hold; 0: one, without a blank behind it.
struct Zahlentyp {
  int werte;
  // punkt allows a decimal separator and an exponent, minus a sign in front, null_vorn a zero as
  // the first character of the text.
  bool punkt, minus, null_vorn;
};
constexpr int erster_zahlentyp = 11;
// The row is the type minus 11, so the order must stay. Type 17 is row 6: two numbers, a minus
// allowed, no point.
constexpr Zahlentyp zahlentypen[] = {
    {1, false, false, false}, {2, false, false, false}, {3, false, false, false}, {beliebig, false, false, false},  // 11
    {0, false, true, true},                                                                                         // 15
    {1, false, true, true},   {2, false, true, true},   {3, false, true, true},   {beliebig, false, true, true},    // 16
    {0, false, true, true},                                                                                         // 20
    {1, true, false, true},   {2, true, false, true},   {3, true, false, true},   {beliebig, true, false, true},    // 21
    {0, true, true, true},                                                                                          // 25
    {1, true, true, true},    {2, true, true, true},    {3, true, true, true},    {beliebig, true, true, true},     // 26
    {0, true, true, true},                                                                                          // 30
    {1, true, false, true},   {2, true, false, true},   {3, true, false, true},   {beliebig, true, false, true},    // 31
};
constexpr Zahlentyp auswahltyp = {beliebig, false, false, false}, werttyp = {0, true, true, true};

const Zahlentyp* zahlentyp(int typ) {
  if (typ == EINGABE_AUSWAHL) return &auswahltyp;
  if (typ == EINGABE_WERT) return &werttyp;
  const int i = typ - erster_zahlentyp;
  return i >= 0 && i < static_cast<int>(std::size(zahlentypen)) ? &zahlentypen[i] : nullptr;
}

bool ziffer(char c) { return c >= '0' && c <= '9'; }
bool trenner(char c) { return c == '.' || c == ','; }
bool erwartet_ziffern(char c) { return c == '-' || c == '+' || c == 'e' || c == 'E'; }

// The text, read beyond either end: there is nothing.
struct Text {
  std::string_view text;
  // An index below 0 wraps round to a huge one and gives '\0' as well, so t[stelle - 2] needs no
  // check at the start.
  char operator[](std::size_t i) const { return i < text.size() ? text[i] : '\0'; }
};

bool luecke(char c) { return c == ' ' || c == '\0'; }

int zahlen(const Text& t) {
  int anzahl = 0;
  // Counts beginnings, so several blanks in a row do no harm: "12  3" holds 2 numbers.
  for (std::size_t i = 0; i < t.text.size(); ++i) anzahl += !luecke(t[i]) && luecke(t[i - 1]);
  return anzahl;
}

// The blank behind the last number is accepted and another number refused: "1 2 3" in an entry for two must not become 1 and 23.
bool leerzeichen_zulaessig(const Zahlentyp& z, const Text& t, std::size_t stelle) {
  const std::size_t davor = t.text.substr(0, stelle).find_last_not_of(' ');
  // No blank at the start, after an unfinished "1e" or "-", or in front of another blank.
  if (davor == std::string_view::npos || erwartet_ziffern(t[davor]) || t[stelle] == ' ') return false;
  return zahlen(t) <= z.werte;
}

bool eine_zahl_zuviel(const Zahlentyp& z, const Text& t, std::size_t stelle) {
  // True only when the new character stands alone and so begins a number. The maximum lets types
  // with werte 0 have their one number.
  return luecke(t[stelle - 2]) && luecke(t[stelle]) && zahlen(t) > std::max(z.werte, 1);
}

bool null_zulaessig(const Zahlentyp& z, const Text& t, std::size_t stelle) {
  if (stelle == 1 && !z.null_vorn) return false;
  return t[stelle - 2] != '/' && t[stelle] != '-';
}

// Whether the number around a place is one, or can still become one: "-12.5e-3" and whatever it begins with.
bool zahl_zulaessig(const Zahlentyp& z, const Text& t, std::size_t stelle) {
  std::size_t i = t.text.substr(0, stelle).rfind(' ') + 1;  // from the start where there is no blank
  const auto ziffern = [&] {
    const std::size_t von = i;
    while (ziffer(t[i])) ++i;
    return i > von;
  };
  // Reads as far as the pattern goes and then demands a blank or the end. "-" and "12e" pass as
  // beginnings, "1-2" stops at the second sign and is refused, and "e" fails for want of a digit
  // before it.
  if (z.minus && t[i] == '-') ++i;
  bool mantisse = ziffern();
  if (z.punkt && trenner(t[i])) {
    ++i;
    mantisse |= ziffern();
  }
  if (z.punkt && mantisse && (t[i] == 'e' || t[i] == 'E')) {
    ++i;
    if (t[i] == '-' || t[i] == '+') ++i;
    ziffern();
  }
  return i >= t.text.size() || t[i] == ' ';
}

// Ranges such as "1:10", or a single letter for all or what is shown.
bool auswahlzeichen_zulaessig(char c, const Text& t, std::size_t stelle) {
  if (c == ':') return stelle > 1 && (ziffer(t[stelle - 2]) || t[stelle - 2] == ' ') && !trenner(t[stelle]);
  return t.text.size() == 1 && std::string_view("aAsS").find(t[0]) != std::string_view::npos;
}

// Entries inside a text box follow the type of the box.
int eingabetyp(int n) {
  const int m = element(n).mutter;
  return element(kwElementtyp_lesen(m) == KW_TEXTBOX ? m : n).wort[ENTRY_TYP];
}

}  // namespace

int taste_zulaessig(int n, int code, int stelle, std::string_view text) {
  const int typ = eingabetyp(n);
  // Comes before the editing keys, so a locked entry refuses Backspace and Delete too.
  if (typ == EINGABE_GESPERRT) return 0;
  if (typ == EINGABE_FREI || code == CODE_RUECK || code == CODE_RETURN || code == CODE_ENTF) return 1;
  const Zahlentyp* z = zahlentyp(typ);
  if (!z || (code > '~' && code != CODE_TAB)) return 0;
  const Text t{text};
  if (code == ' ' || code == CODE_TAB) return leerzeichen_zulaessig(*z, t, stelle);
  if (eine_zahl_zuviel(*z, t, stelle)) return 0;
  if (code == '0') return null_zulaessig(*z, t, stelle);
  if (code > '0' && code <= '9') return 1;
  const char c = static_cast<char>(code);
  if (trenner(c) || erwartet_ziffern(c)) return zahl_zulaessig(*z, t, stelle);
  return typ == EINGABE_AUSWAHL && auswahlzeichen_zulaessig(c, t, stelle);
}

bool zeichen_trennt(int n, unsigned zeichen, std::string_view davor) {
  const Zahlentyp* z = zahlentyp(eingabetyp(n));
  if (!z || (zeichen != ';' && zeichen != ',')) return false;
  // A comma separates where the type has no decimal point, or where the current number already has
  // one: in "1.5,2" it separates, in "1,5" it does not.
  return zeichen == ';' || !z->punkt || davor.substr(davor.rfind(' ') + 1).find('.') != davor.npos;
}

std::string eingabe_bereinigen(int n, std::string_view zeile) {
  std::string text;
  std::size_t zahl = 0;  // where the number around this place begins
  for (std::size_t i = 0; i < zeile.size(); ++i) {
    const char c = zeile[i];
    // The test for c >= 0 keeps bytes above 127 from becoming blanks where char is signed. With a
    // point allowed, "1.5,2;3" becomes "1.5 2 3" and "1,5" becomes "1.5".
    const bool trennt = (c >= 0 && c <= ' ') || zeichen_trennt(n, static_cast<unsigned char>(c), zeile.substr(zahl, i - zahl));
    if (trennt) zahl = i + 1;
    text += trennt ? ' ' : c == ',' && i > 0 && ziffer(zeile[i - 1]) ? '.' : c;
  }
  while (text.size() > 1 && text.back() == ' ') text.pop_back();
  return text;
}

}  // namespace korvex
