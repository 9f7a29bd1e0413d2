// Clock and calendar.
#pragma once

namespace korvex {

double uhr_sekunden();  // monotonic, from an arbitrary start
void warten(double sekunden);

struct Datum {
  int jahr, monat, tag, stunde, minute, sekunde;
};
Datum datum_und_uhrzeit();  // local time

}  // namespace korvex
