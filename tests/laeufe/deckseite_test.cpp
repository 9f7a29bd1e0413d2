// The decks on the page for users, as a reader copies them: they run, and give what theory says.
#include <gtest/gtest.h>

#include <cmath>

#include "laeufe/lauf.h"

namespace {

// The blocks between ``` lines, by the heading above them.
std::map<std::string, std::string> decks_der_seite() {
  std::ifstream seite(std::filesystem::path(KORVEX_QUELLE) / "docs/deck.md");
  std::map<std::string, std::string> decks;
  std::string titel;
  bool im_deck = false;
  for (std::string zeile; std::getline(seite, zeile);) {
    if (zeile.starts_with("```"))
      im_deck = !im_deck;
    else if (im_deck)
      decks[titel] += zeile + "\n";
    else if (zeile.starts_with("## "))
      titel = zeile.substr(3);
  }
  return decks;
}

TEST(Deckseite, JedesDeckRechnetWieDieTheorie) {
  constexpr double E = 210000, pi = 3.14159265358979;
  const struct {
    const char* titel;
    int schluessel, knoten;
    std::size_t komponente;
    double theorie, genau;
  } faelle[] = {
      {"Static", korvex::EB_VERSCHIEBUNG, 2, 2, -60 * 1e6 / (3 * E * pi * 625 / 4), 1e-3},  // F L^3 / (3 E I)
      {"Plastic", korvex::EB_VERSCHIEBUNG, 7, 0, 10 * (300 / E + 60. / 1000), 1e-3},
      {"Contact", korvex::EB_KONTAKTKRAFT, 11, 2, E * 100 * 0.02 / 20 / 4, 1e-3},             // a quarter of E A u / L
      {"Heat", korvex::EB_TEMPERATUR, 5, 0, 20 - 30 * 0.3 / (0.3 + 2.5), 1e-3},               // by thickness over conductivity
      {"Heat and stress", korvex::EB_REAKTIONSKRAFT, 1, 0, E * 100 * 1.2e-5 * 50 / 4, 1e-3},  // a quarter of E A alpha T
      {"Flow", korvex::EB_STROEMUNG, 8, 0, 14.4 / 0.02 * 1e-4 / (8 * 0.09), 1e-3},            // dp / L h^2 / (8 mu)
  };
  std::map<std::string, std::string> decks = decks_der_seite();
  for (const auto& f : faelle) {
    Lauf lauf;
    ASSERT_EQ(lauf.rechnen(decks[f.titel]), 0) << f.titel << lauf.protokoll;
    const std::vector<double> werte = lauf.werte(f.schluessel)[f.knoten];
    ASSERT_GT(werte.size(), f.komponente) << f.titel;
    EXPECT_NEAR(werte[f.komponente], f.theorie, f.genau * std::abs(f.theorie)) << f.titel;
    decks.erase(f.titel);
  }

  Lauf moden;
  ASSERT_EQ(moden.rechnen(decks["Modes"]), 0) << moden.protokoll;
  ASSERT_EQ(moden.bloecke.size(), 4u);
  const double grundton = 1.875104 * 1.875104 / (2 * pi) * std::sqrt(E / 7.85e-9 * 25) / 1e6;  // I / A = 25, L = 1000
  for (const int i : {0, 1}) EXPECT_NEAR(static_cast<double>(moden.bloecke[i].zeit), grundton, 0.002 * grundton);
  decks.erase("Modes");
  EXPECT_TRUE(decks.empty()) << "not checked: " << decks.begin()->first;
}

}  // namespace
