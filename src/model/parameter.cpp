/*
 * Holds the parameter block and gives it its starting state. parameter_initialisieren clears all
 * slots first, then writes defaults and colours over the zeros and sets the flag last, since
 * clearing resets it. The way out when memory runs short stands here too: it logs, prints and ends
 * the process.
 */
#include "model/parameter.h"

#include <algorithm>
#include <atomic>
#include <cstdio>
#include <cstdlib>

#include "model/einstellungen.h"
#include "model/protokoll.h"
#include "platform/uhr.h"

namespace korvex {

int parameterfeld[parameteranzahl];

namespace {

bool initialisiert = false;

struct Vorgabe {
  int slot, wert;
};
// Slots are ints, so a float goes in as its bit pattern: g(1.f) is 0x3F800000, and gleitparameter
// turns it back.
constexpr int g(float x) { return std::bit_cast<int>(x); }

// Slots not listed here start at 0, apart from what the colour and text calls set.
constexpr Vorgabe vorgaben[] = {
    {10, 1},        {11, 1},         {90, 2},         {101, 1},        {102, g(1.f)},     {103, g(1.f)},     {104, 10},
    {107, 1},       {119, 10},       {120, g(1.f)},   {303, 10},       {306, 1},          {308, g(0.0001f)}, {311, g(1.f)},
    {312, g(1.f)},  {313, g(1.f)},   {314, g(1.f)},   {315, g(1.f)},   {316, g(1.f)},     {317, g(1.f)},     {318, g(1000.f)},
    {327, g(0.5f)}, {509, g(1.f)},   {531, g(20.f)},  {532, g(1.f)},   {533, g(0.1f)},    {534, g(200.f)},   {542, 2},
    {543, 1},       {550, 0xFFFFFF}, {591, 10000800}, {600, 1},        {606, g(0.7071f)}, {607, 1},          {610, 1},
    {611, 3},       {613, 1},        {614, 2},        {615, g(-10.f)}, {634, g(1.f)},     {635, 15},         {637, 7},
    {638, 2},       {641, 1},        {643, 1},        {650, 1},        {651, g(0.001f)},  {664, g(1.f)},     {815, g(0.999f)},
    {817, g(1.f)},  {818, g(1.f)},   {819, g(0.1f)},
};

constexpr int femfarben[] = {0x7FFF7F, 0xE5FF00, 0xE5CCCC, 0xB299CC, 0xFF6633, 0xB233E5, 0xB2E5E5, 0x6633E5,
                             0x99E54C, 0xB29999, 0x007F00, 0xB2B2B2, 0x00B2FF, 0xE5E57F, 0xB2B219};
constexpr int partnerfarben[] = {0x000000, 0xFF0000, 0x0000FF, 0x00FF00, 0xFFFFFF,
                                 0x808000, 0x818080, 0xFFFF00, 0xFF00FF, 0x00FFFF};

}  // namespace

void parameter_initialisieren() {
  parameter_loeschen();
  for (const Vorgabe& v : vorgaben) parameterfeld[v.slot] = v.wert;
  FEMfarben_initialisieren();
  korvex_kommentar()[0] = 0;
  korvex_sicherungsdatei()[0] = 0;
  initialisiert = true;
}

void parameter_loeschen() {
  std::fill(std::begin(parameterfeld), std::end(parameterfeld), 0);
  initialisiert = false;
}

int parameter_initialisiert() { return initialisiert; }

void FEMfarben_initialisieren() {
  for (int i = 0; i < 15; ++i) FEMfarbe_schreiben(i + 1, femfarben[i]);
}

void Tolvarefarben_initialisieren() {
  for (int i = 0; i < 10; ++i) Tolvarefarbe_schreiben(i + 1, partnerfarben[i]);
}

// Nothing that belongs to an orderly end is safe now: it may take memory, or wait for threads that wait for memory.
void fehlender_arbeitsspeicher(int code) {
  // The first thread finds the flag clear and goes on; it is never cleared again, so later ones
  // wait until the process ends.
  static std::atomic_flag schon_gemeldet;
  while (schon_gemeldet.test_and_set()) warten(1);  // another thread is about to end the process
  abbruch_protokollieren(" Der Arbeitsspeicher reicht nicht aus");
  std::printf(" Abruchfehler: %i\n", code);
  // _Exit runs no destructors and need not flush streams, so the message is pushed out by hand.
  std::fflush(stdout);
  std::_Exit(1);
}

}  // namespace korvex
