// Lines, names and numbers as text.
//
// A `record` holds one line or one token. It is always declared as `char text[recordpuffer]`:
// 256 characters and a tail that stays zero, so that even a full record ends.
//
//   char text[recordpuffer] = "  1.5-3 mm";
//   float x;
//   floatwert_einlesen(text, &x);   // 0 = read; x == 0.0015f, text == "1.5e-3 mm"
//
// Blanks are the codes 0x00 to 0x20; everything above is part of a name.
#pragma once

#include <bit>
#include <cstdint>
#include <cstring>
#include <initializer_list>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace korvex {

constexpr int recordlaenge = 256;
constexpr int recordpuffer = 264;

void record_loeschen(char* text);
void record_grossbuchstaben(char* text);                  // up to the first "="
void record_setzen(char* text, std::string_view inhalt);  // cut at 256 characters

inline bool ist_leerzeichen(char c) { return static_cast<unsigned char>(c) <= 0x20; }
std::string_view gekuerzt(std::string_view text);

// The texts that belong to the model and the run at hand.
char* korvex_geometriedatei();   // model or deck; during a batch run the run log
char* korvex_protokolldatei();   // the same buffer
char* korvex_ergebnisdatei();    // result file
char* korvex_sicherungsdatei();  // stored in the model file
char* korvex_kommentar();        // a path handed between routines

// Packed text: a word count from 1 to 64, then four characters a word.
//   "abcde" -> {2, "abcd", "e\0.."}
std::string_view packtext(const int* woerter);  // the text where it stands, without a copy
inline int packtext_woerter(std::string_view text) { return text.empty() ? 1 : (static_cast<int>(text.size()) + 3) / 4; }

// Float words: the bits of a float in an int, unconverted.
inline int float2integer(float x) { return std::bit_cast<int>(x); }
inline float integer2float(int w) { return std::bit_cast<float>(w); }
inline int f2i(const float* x) { return std::bit_cast<int>(*x); }
inline float i2f(const int* w) { return std::bit_cast<float>(*w); }
inline double integer2double(const int* w) {
  double x;
  std::memcpy(&x, w, sizeof x);
  return x;
}
inline void double2integer(double x, int* w) { std::memcpy(w, &x, sizeof x); }

// Numbers from text: 0 = read, 1 = a character that belongs to no number.
// Read: 12  -3.5  .5  5.  1.5E+02  1.5d2  1.5-3     Refused: +5  15-3  1.2.3
int integerwert_lesen(std::string_view text, int* wert);
int floatwert_lesen(std::string_view text, float* wert);
int doublewert_lesen(std::string_view text, double* wert);
int floatfeld_einlesen(int n, const char* text, float* werte);
double wie_geschrieben(float x);  // 2e-5 as a float is a little less: seven times that would read 0.000139999

// Numbers to text; all return the length.
int floatwert_ausgeben(float x, char* text);                // 0.012 -> 1.2e-002, 1.5 -> 1.5, 123456 -> 1.235e+005
int floatwert_genau_ausgeben(float x, char* text);          // the same where it reads back as x, else the shortest text that does
int festkomma_ausgeben(double x, int stellen, char* text);  // as "%.<stellen>f", only faster
int exponentzahl_ausgeben(double x, int stellen, char* text);                     // as "%.<stellen>e" with three exponent digits
int floatfeld_ausgeben(int trennzeichen, int n, const float* werte, char* text);  // joined by ", " or, for 0, by " "
std::string zahltext(float x);                                                    // as floatwert_ausgeben
std::string zahlentext(std::span<const float> werte, std::string_view dazwischen = ", ");  // likewise

// Text from a pattern with %i, %s, %f and %e, widths and decimals as in "%-8s %10.2e". Exponents have three digits.
//   formatiert(" Aenderung: %10.2e %8i", 1.5e-7, 4711) == " Aenderung:  1.50e-007     4711"
struct Formatwert {
  long long ganz = 0;
  double gleit = 0;
  std::string_view text;
  Formatwert(int x) : ganz(x), gleit(x) {}
  Formatwert(long long x) : ganz(x), gleit(static_cast<double>(x)) {}
  Formatwert(double x) : gleit(x) {}
  Formatwert(std::string_view x) : text(x) {}
  Formatwert(const std::string& x) : text(x) {}
  Formatwert(const char* x) : text(x) {}
};
std::string formatiert(std::string_view muster, std::initializer_list<Formatwert> werte);
template <class... T>
std::string formatiert(std::string_view muster, const T&... werte) {
  return formatiert(muster, std::initializer_list<Formatwert>{Formatwert(werte)...});
}

// The lines of a text file, whole and of any length, without CR, LF and byte order mark.
//
//   Zeilenleser leser;
//   std::string_view zeile;
//   if (zeilen_oeffnen(leser, pfad))
//     while (zeile_lesen(leser, zeile)) ...   // the view holds until the next call; leser.nummer counts from 1
struct Zeilenleser {
  int datei = -1;
  long long nummer = 0;
  std::vector<char> puffer;
  std::size_t anfang = 0, ende = 0;
  bool zu_ende = false;

  Zeilenleser() = default;
  Zeilenleser(const Zeilenleser&) = delete;
  Zeilenleser& operator=(const Zeilenleser&) = delete;
  ~Zeilenleser();
};
bool zeilen_oeffnen(Zeilenleser& leser, const std::string& pfad);
bool zeile_lesen(Zeilenleser& leser, std::string_view& zeile);

// Offered, and not called yet.
int record_kuerzen(char* text);        // trims both ends, returns the length
void record_modifizieren(char* text);  // "KEY= value" -> "value"
char* korvex_ausgabedatei();           // the buffer of korvex_ergebnisdatei: before a batch run, an output deck to write
void character2integer(const char* text, int* woerter);  // to packed text, and back
void integer2character(const int* woerter, char* text);
int integerwert_einlesen(char* text, int* wert);  // as integerwert_lesen; strips the record's leading blanks
int floatwert_einlesen(char* text, float* wert);  // likewise, and writes 1.5-3 out as 1.5e-3
int integerfeld_einlesen(int n, const char* text, int* werte);
int integerfeld_ausgeben(int trennzeichen, int n, const int* werte, char* text);

}  // namespace korvex
