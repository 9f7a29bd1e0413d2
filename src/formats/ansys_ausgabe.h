// An ANSYS archive while it is written.
//
//   schreiben(a, "D, ", Ganz{17}, ",   UX, ", 0.5f, "\n");     D,       17,   UX, 0.5
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "platform/datei.h"

namespace korvex {

enum Ansysmodus { ANSYS_BEFEHLE = 0, ANSYS_BLOECKE = 1 };

struct Ansysausgabe {
  Ausgabedatei datei;
  int modus;
  std::string zeile;
};

// Numbers: as short as they can be, or to the right in so many columns. Real ones read back as they were.
struct Ganz {
  int wert, breite = 8;
};
struct Reell {
  float wert;
  int breite = 16;
};
struct Ort {  // a coordinate in its 20 columns
  double wert;
};
void anfuegen(std::string& zeile, std::string_view text);
void anfuegen(std::string& zeile, int wert);
void anfuegen(std::string& zeile, float wert);
void anfuegen(std::string& zeile, Ganz wert);
void anfuegen(std::string& zeile, Reell wert);
void anfuegen(std::string& zeile, Ort wert);

template <class... T>
void schreiben(Ansysausgabe& a, const T&... teile) {
  a.zeile.clear();
  (anfuegen(a.zeile, teile), ...);
  datei_schreiben(a.datei, a.zeile);
}

// So many fields, some to a line. Each line begins with kopf(first field) and is ended.
template <class Kopf, class Feld>
void zeilenweise(Ansysausgabe& a, int anzahl, int je_zeile, Kopf kopf, Feld feld) {
  for (int i = 0; i < anzahl; ++i) {
    if (i % je_zeile == 0) kopf(i);
    feld(i);
    if ((i + 1) % je_zeile == 0 || i + 1 == anzahl) schreiben(a, "\n");
  }
}

}  // namespace korvex
