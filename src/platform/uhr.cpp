/*
 * Offers a steady clock, a sleep and the local calendar time as plain numbers.
 */
#include "platform/uhr.h"

#include <chrono>
#include <ctime>
#include <thread>

namespace korvex {

double uhr_sekunden() { return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count(); }

void warten(double sekunden) { std::this_thread::sleep_for(std::chrono::duration<double>(sekunden)); }

Datum datum_und_uhrzeit() {
  const std::time_t jetzt = std::time(nullptr);
  std::tm t{};
  localtime_r(&jetzt, &t);
  // tm counts years from 1900 and months from 0: 124 and 0 become 2024 and 1.
  return {t.tm_year + 1900, t.tm_mon + 1, t.tm_mday, t.tm_hour, t.tm_min, t.tm_sec};
}

}  // namespace korvex
