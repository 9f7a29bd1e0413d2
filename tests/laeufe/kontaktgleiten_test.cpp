// Open contact in linear runs: parts that turn keep the places of the model, and parts that travel find new ones.
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <map>
#include <ranges>
#include <sstream>
#include <string>
#include <vector>

#include "laeufe/lauf.h"

namespace {

constexpr int weg = 231, reaktion = 251, spannung = 599;

double mises(const double* s) {
  return std::sqrt(0.5 * (std::pow(s[0] - s[1], 2) + std::pow(s[1] - s[2], 2) + std::pow(s[2] - s[0], 2)) +
                   3 * (s[3] * s[3] + s[4] * s[4] + s[5] * s[5]));
}

int letzter_block(const Lauf& lauf, int schluessel) {
  return static_cast<int>(std::ranges::count(lauf.bloecke, schluessel, &korvex::Bofblock::schluessel)) - 1;
}

// At the last point of each of these elements.
double groesste_spannung(const Lauf& lauf, int erstes, int letztes) {
  std::map<int, double> am_element;
  for (const Lauf::Zeile& z : lauf.zeilen(spannung, letzter_block(lauf, spannung)))
    if (z.nummer >= erstes && z.nummer <= letztes) am_element[z.nummer] = mises(z.werte.data());
  return std::ranges::max(am_element | std::views::values);
}

int kontaktmeldungen(const Lauf& lauf) {
  return lauf.anzahl("ohne Konvergenz") + lauf.anzahl("Bauteil wird") + lauf.anzahl("eckig vernetzt");
}

// The nodes of a deck within a box.
struct Gebiet {
  double von[3] = {-1e9, -1e9, -1e9}, bis[3] = {1e9, 1e9, 1e9};

  std::vector<int> knoten(const std::string& deck) const {
    constexpr double rand = 1e-3;
    std::vector<int> ergebnis;
    std::istringstream zeilen(deck.substr(deck.find("*NODE\n") + 6));
    for (std::string zeile; std::getline(zeilen, zeile) && zeile[0] != '*';) {
      std::ranges::replace(zeile, ',', ' ');
      std::istringstream felder(zeile);
      int nummer = 0;
      double x[3] = {};
      felder >> nummer >> x[0] >> x[1] >> x[2];
      bool drin = true;
      for (int i = 0; i < 3; ++i) drin = drin && x[i] > von[i] - rand && x[i] < bis[i] + rand;
      if (drin) ergebnis.push_back(nummer);
    }
    return ergebnis;
  }
};

std::string beispiel(const std::string& name) {
  return dateiinhalt(std::string(KORVEX_QUELLE) + "/tests/laeufe/gleiten/" + name + ".inp");
}

}  // namespace

// Moments about the axis, statics and geometry tell what is right.
TEST(Kontaktgleiten, KraefteUndWege) {
  constexpr double offen = 1e9;
  const struct {
    const char* deck;
    int schluessel;
    std::size_t achse;
    double soll;
    Gebiet wo;
  } faelle[] = {
      {"stepped_shaft", reaktion, 1, 20, {{-50, 50, -offen}, {-50, 50, offen}}},
      {"split_housing", reaktion, 1, 20, {{-50, 50, -offen}, {-50, 50, offen}}},
      {"chamfered_shaft", reaktion, 1, 100, {{79, -17, -offen}, {81, -15, offen}}},
      {"block_along_bar", reaktion, 2, 80, {{100, -offen, -10}, {100, offen, -10}}},
      {"pin_in_slot", weg, 0, 3.1, {{-2.1, -2.1, -offen}, {2.1, 2.1, offen}}},
      {"follower_on_bump", weg, 2, 1.809, {{-offen, -offen, 10}, {offen, offen, 10}}},
      {"roller_on_plate", reaktion, 0, 0, {{-4.1, -offen, 5.9}, {4.1, offen, 14.1}}},
      {"roller_on_plate", weg, 2, 0, {{-4.1, -offen, 5.9}, {4.1, offen, 14.1}}},
      {"drawn_beside", reaktion, 2, 60, {{-offen, -offen, -60}, {offen, offen, -60}}},
      {"arm_on_plate", reaktion, 2, 66.7, {{0, 0, -5}, {offen, offen, -5}}},
  };
  for (const auto& f : faelle) {
    SCOPED_TRACE(f.deck);
    const std::string deck = beispiel(f.deck);
    Lauf lauf;
    ASSERT_EQ(lauf.rechnen(deck), 0) << lauf.protokoll;
    const auto werte = lauf.werte(f.schluessel, letzter_block(lauf, f.schluessel));
    double summe = 0, anzahl = 0;
    for (const int k : f.wo.knoten(deck))
      if (werte.contains(k)) summe += werte.at(k)[f.achse], ++anzahl;
    ASSERT_GT(anzahl, 0);
    EXPECT_NEAR(f.schluessel == weg ? summe / anzahl : summe, f.soll, 0.03 * std::max(f.soll, 1.));
    EXPECT_EQ(kontaktmeldungen(lauf), 0) << lauf.protokoll;
  }
}

// Machines that bend, turn and grow warm: what nothing holds doesn't squeeze them.
TEST(Kontaktgleiten, Spannungen) {
  constexpr int alle = 1 << 30;
  const struct {
    const char* deck;
    double soll;
    int erstes = 1, letztes = alle;
  } faelle[] = {
      {"press_fit_soft_springs", 161.6, 17, 32},  // Lame
      {"bracket_with_pin", 338},
      {"rod_on_slider", 2.87},
      {"four_bar", 100},
      {"lever_one_contact", 85.7},
      {"warm_strap", 267},
      {"beam_with_pin", 2289},
      {"scissor_lift", 18.7},
      {"frame_on_wheels", 12.2},
  };
  for (const auto& f : faelle) {
    SCOPED_TRACE(f.deck);
    Lauf lauf;
    ASSERT_EQ(lauf.rechnen(beispiel(f.deck)), 0) << lauf.protokoll;
    EXPECT_NEAR(groesste_spannung(lauf, f.erstes, f.letztes), f.soll, 0.03 * f.soll);
    EXPECT_EQ(kontaktmeldungen(lauf), 0) << lauf.protokoll;
  }
}

// A step in one piece with the floor below it catches a block that is moved over it by a part of a face, and lowered. A finger
// that is drawn back by a part of the coarse plate that it held lets go: the plate sinks into its springs.
TEST(Kontaktgleiten, KurzeWegeZaehlen) {
  for (const char* deck : {"ledge", "latch"}) {
    SCOPED_TRACE(deck);
    Lauf lauf;
    ASSERT_EQ(lauf.rechnen(beispiel(deck)), 0) << lauf.protokoll;
    double tiefster = 0;
    for (const auto& [knoten, u] : lauf.werte(weg, letzter_block(lauf, weg))) tiefster = std::min(tiefster, u[2]);
    EXPECT_NEAR(tiefster, -5, 0.05);
  }
}
