// A result file of another program, whose lengths and counts are not to be trusted: no step leads past its end.
//
//   Datenleser datei;
//   if (!daten_oeffnen(datei, "teil.op2")) return;
//   int laenge;
//   while (wert_lesen(datei, laenge))                       // false = there is no more
//     if (const char* satz = daten_lesen(datei, laenge)) ...
//
// What is handed out stays valid until the next call.
#pragma once

#include <cstdio>
#include <cstring>
#include <string>
#include <string_view>
#include <vector>

namespace korvex {

struct Datenleser {
  long long ort = 0, laenge = 0;  // in bytes from the start of the file

  std::FILE* datei = nullptr;
  std::vector<char> fenster;  // the part of the file that stands in memory
  long long fensteranfang = 0;

  Datenleser() = default;
  Datenleser(const Datenleser&) = delete;
  Datenleser& operator=(const Datenleser&) = delete;
  ~Datenleser();
};

bool daten_oeffnen(Datenleser& leser, const std::string& pfad);

// The next bytes, and the place moves behind them. Null when there are not so many; the place stays then.
const char* daten_lesen(Datenleser& leser, long long anzahl);
bool daten_ueberspringen(Datenleser& leser, long long anzahl);
bool ort_setzen(Datenleser& leser, long long ort);
bool zeile_lesen(Datenleser& leser, std::string_view& zeile);  // without its line end; the last one may lack it

template <class T>
T wert_im_speicher(const char* ort) {
  T wert;
  std::memcpy(&wert, ort, sizeof wert);
  return wert;
}

template <class T>
bool wert_lesen(Datenleser& leser, T& wert) {
  const char* bytes = daten_lesen(leser, sizeof wert);
  if (bytes) wert = wert_im_speicher<T>(bytes);
  return bytes;
}

}  // namespace korvex
