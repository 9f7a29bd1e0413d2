// Open contact in linear runs: parts that turn keep the places of the model, and parts that travel find new ones.
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <map>
#include <ranges>
#include <regex>
#include <sstream>
#include <string>
#include <vector>

#include "laeufe/lauf.h"
#include "laeufe/quader.h"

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
      {"roller_out_of_groove", weg, 1, 4.094, {{-0.1, -0.1, -offen}, {0.1, 0.1, offen}}},  // over its rim: on its tangent 7.79
      {"drawn_beside", reaktion, 2, 60, {{-offen, -offen, -60}, {offen, offen, -60}}},
      {"arm_on_plate", reaktion, 2, 66.7, {{0, 0, -5}, {offen, offen, -5}}},
      {"arm_on_plate", weg, 0, 1.28, {{50, -8, -offen}, {50, -8, offen}}},  // it turns about its pin, and goes nowhere else
      {"lever_beside_slider", weg, 2, 0, {{-offen, -offen, -offen}, {60, offen, offen}}},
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
      {"press_fit_soft_springs", 161.6, 17, 32},   // Lame
      {"press_fit_beside_slider", 161.6, 17, 32},  // elsewhere a block is moved along a plate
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

// The hub of that ring has to do with the block, too: it holds the plate below it, or rides on it as on a sled. Then the plate is
// drawn along below both.
TEST(Kontaktgleiten, PresssitzAmSelbenGestell) {
  constexpr int nabe = 1;
  const std::string an_der_nabe = "\n(\\d\\d?), 1, 3(?=\n)", an_der_platte = "\n(11\\d\\d), 1, 3, 0\\.",
                    am_block = "\n(16\\d\\d), 1, 1, 5\\.0";
  const auto anhaengen = [&](std::string& deck, const std::string& lager, const std::string& bleibt, int richtungen) {
    const std::regex muster(lager);
    std::string gleichungen;
    for (std::sregex_iterator m(deck.begin(), deck.end(), muster), ende; m != ende; ++m)
      for (int d = 1; d <= richtungen && std::stoi((*m)[1]) != nabe; ++d)
        gleichungen += korvex::formatiert("*EQUATION\n2\n%s, %i, 1., %i, %i, -1.\n", (*m)[1].str().c_str(), d, nabe, d);
    ASSERT_FALSE(gleichungen.empty());
    deck = std::regex_replace(deck, muster, bleibt) + "\n" + gleichungen;
  };
  std::string gestell = beispiel("press_fit_beside_slider"), schlitten = gestell;
  anhaengen(gestell, an_der_platte, "", 3);
  anhaengen(schlitten, an_der_nabe, "\n$1, 2, 3", 1);
  anhaengen(schlitten, am_block, "", 1);
  schlitten = std::regex_replace(schlitten, std::regex(an_der_platte), "\n$1, 1, 1, 5.\n$1, 2, 3") +
              "*NODE\n9001, 62., 0., 0.\n*ELEMENT, TYPE=T3D2, ELSET=F32\n9001, 1, 9001\n*BOUNDARY\n9001, 1, 3\n";
  for (const std::string& deck : {gestell, schlitten}) {
    Lauf lauf;
    ASSERT_EQ(lauf.rechnen(deck), 0) << lauf.protokoll;
    EXPECT_NEAR(groesste_spannung(lauf, 17, 32), 161.6, 0.03 * 161.6);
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

// Two tables are drawn along until what stood on the upper one is over the lower one, and lands there. Each of them has a contact
// of its own, which has found nothing before.
//
//       ▼                        ▼
//     ┌───┐                    ┌╌╌╌┐
//   ──┴───┴──┐        ──┐      ├───┤
//            │  ____    │  ____│___│___
//
TEST(Kontaktgleiten, VomOberenTischAufDenUnteren) {
  constexpr double stufe = 2;
  const Quader oben{.typ = "C3D8R", .teile = {4, 1, 2}, .laenge = {32, 10, 10}, .ecke = {-20, 0, -10}},
      unten{.typ = "C3D8R", .teile = {4, 1, 2}, .laenge = {40, 10, 10}, .ecke = {13, 0, -10 - stufe}, .erster = 1001},
      klotz{.typ = "C3D8R", .teile = {2, 1, 2}, .laenge = {10, 4, 8}, .ecke = {1, 1, 0}, .erster = 2001},
      nachbar{.typ = "C3D8R", .teile = {2, 1, 2}, .laenge = {10, 4, 8}, .ecke = {1, 5, 0}, .erster = 3001},
      blattfeder{.typ = "C3D8R", .teile = {2, 12, 2}, .laenge = {10, 50, 1}, .ecke = {1, 2, 0}, .erster = 2001};
  const std::string feder =
      "*NODE\n9001, 1., 1., 58.\n*ELEMENT, TYPE=T3D2, ELSET=F\n9001, " + std::to_string(klotz.nummer({0, 0, 4})) +
      ", 9001\n*MATERIAL, NAME=F\n*ELASTIC\n250., 0.\n*SOLID SECTION, ELSET=F, MATERIAL=F\n1.\n*BOUNDARY\n9001, 1, 3\n";
  std::string haengt_am_klotz = nachbar.netz("V");
  for (const Stelle& s : nachbar.stellen())
    for (const char* d : {"1", "2", "3"})
      haengt_am_klotz += korvex::formatiert("*EQUATION\n2\n%i, %s, 1., %i, %s, -1.\n", nachbar.nummer(s), d, klotz.nummer(s), d);
  const std::string fliesst = "*PLASTIC\n5000., 0.\n7000., 1.\n";  // far above all stresses
  const struct {
    const char* name;
    const Quader &teil, &landet;
    std::string ende, halt, werkstoff;
  } faelle[] = {
      {"block", klotz, klotz, klotz.ebene(2, 4), "TEIL, 1, 2\n" + feder, ""},
      {"block that may yield", klotz, klotz, klotz.ebene(2, 4), "TEIL, 1, 2\n" + feder, fliesst},
      {"another one hangs on it, and lands", klotz, nachbar, klotz.ebene(2, 4), "TEIL, 1, 2\n" + feder + haengt_am_klotz, ""},
      {"clamped leaf spring", blattfeder, blattfeder, blattfeder.ebene(1, 0), "FERN, 1, 3\n", ""},
  };
  for (const auto& f : faelle) {
    SCOPED_TRACE(f.name);
    const auto last = std::to_string(-100. / static_cast<double>(std::ranges::count(f.ende, '\n')));
    Lauf lauf;
    ASSERT_EQ(
        lauf.rechnen("*MATERIAL, NAME=M\n*ELASTIC\n210000., 0.3\n" + f.werkstoff + oben.netz("V") + unten.netz("V") +
                     f.teil.netz("V") + "*SOLID SECTION, ELSET=V, MATERIAL=M\n*NSET, NSET=OBEN\n" + oben.alle() +
                     "*NSET, NSET=UNTEN\n" + unten.alle() + "*NSET, NSET=TEIL\n" + f.teil.alle() + "*NSET, NSET=LANDET\n" +
                     f.landet.alle() + "*NSET, NSET=ENDE\n" + f.ende + "*NSET, NSET=FERN\n" +
                     f.teil.ebene(1, 2 * f.teil.teile[1]) + "*NSET, NSET=SOHLE\n" + oben.ebene(2, 0) + unten.ebene(2, 0) +
                     "*CONTACT, NAME=A\nOBEN, TEIL\n*CONTACT, NAME=B\nLANDET, UNTEN\n*STATIC\n*BOUNDARY\nSOHLE, 1, 1, -13.\n"
                     "SOHLE, 2, 3\n" +
                     f.halt + "*CLOAD\nENDE, 3, " + last + "\n*NODE FILE\nU\n*PARAMETER, ITERATION=30\n"),
        0)
        << lauf.protokoll;
    const auto wege = lauf.werte(weg, letzter_block(lauf, weg));
    EXPECT_NEAR(wege.at(f.teil.nummer({2, 0, 0}))[2], -stufe, 0.03 * stufe);
    EXPECT_EQ(kontaktmeldungen(lauf), 0) << lauf.protokoll;
  }
}
