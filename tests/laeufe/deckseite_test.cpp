// The decks on the page for users, as a reader copies them: they run, and give what theory says.
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <set>

#include "formats/abaqus_woerter.h"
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
      {"Static", korvex::EB_KNOTENSPANNUNG, 1, 0, 60 * 100 / (pi * 125 / 4), 1e-3},         // M / W
      {"Plastic", korvex::EB_VERSCHIEBUNG, 7, 0, 10 * (300 / E + 60. / 1000), 1e-3},
      {"Contact", korvex::EB_KONTAKTKRAFT, 11, 2, E * 100 * 0.02 / 20 / 4, 1e-3},             // a quarter of E A u / L
      {"Heat", korvex::EB_TEMPERATUR, 5, 0, 20 - 30 * 0.3 / (0.3 + 2.5), 1e-3},               // by thickness over conductivity
      {"Heat and stress", korvex::EB_REAKTIONSKRAFT, 1, 0, E * 100 * 1.2e-5 * 50 / 4, 1e-3},  // a quarter of E A alpha T
      {"Flow", korvex::EB_STROEMUNG, 8, 0, 14.4 / 0.02 * 1e-4 / (8 * 0.09), 1e-3},            // dp / L h^2 / (8 mu)
  };
  std::map<std::string, std::string> decks = decks_der_seite();
  std::set<std::string> gerechnet;
  for (const auto& f : faelle) {
    gerechnet.insert(f.titel);
    Lauf lauf;
    ASSERT_EQ(lauf.rechnen(decks[f.titel]), 0) << f.titel << lauf.protokoll;
    const std::vector<double> werte = lauf.werte(f.schluessel)[f.knoten];
    ASSERT_GT(werte.size(), f.komponente) << f.titel;
    EXPECT_NEAR(werte[f.komponente], f.theorie, f.genau * std::abs(f.theorie)) << f.titel;
  }

  Lauf moden;
  ASSERT_EQ(moden.rechnen(decks["Modes"]), 0) << moden.protokoll;
  ASSERT_EQ(moden.bloecke.size(), 4u);
  const double grundton = 1.875104 * 1.875104 / (2 * pi) * std::sqrt(E / 7.85e-9 * 25) / 1e6;  // I / A = 25, L = 1000
  for (const int i : {0, 1}) EXPECT_NEAR(static_cast<double>(moden.bloecke[i].zeit), grundton, 0.002 * grundton);

  Lauf zufall;
  ASSERT_EQ(zufall.rechnen(decks["Shaken base"]), 0) << zufall.protokoll;
  double gipfel = 0;
  for (std::size_t i = 0; i < zufall.bloecke.size(); ++i)
    gipfel = std::max(gipfel, zufall.werte(korvex::EB_VERSCHIEBUNG, static_cast<int>(i))[11].at(2));
  const double ausschlag = 1.5660 * 1000 / (2 * 0.02 * std::pow(2 * pi * grundton, 2));  // share of the first mode, a / (2 D w^2)
  EXPECT_NEAR(gipfel, ausschlag * ausschlag, 0.01 * gipfel);

  gerechnet.insert({"Modes", "Shaken base"});
  for (const auto& [titel, deck] : decks) EXPECT_TRUE(gerechnet.contains(titel)) << "not checked: " << titel;
}

TEST(Deckseite, JedesKeywordSteht) {
  const std::string seite = dateiinhalt(std::filesystem::path(KORVEX_QUELLE) / "docs/deck.md");
  for (const korvex::Deckkeyword& k : korvex::deckkeywords) {
    const std::string anfang = "`" + std::string(k.name);
    const auto steht = [&](const char* ende) { return seite.find(anfang + ende) != std::string::npos; };
    EXPECT_TRUE(k.art == korvex::K_ANFANG ? steht("") : steht("`") || steht(",")) << k.name;
  }
  for (const korvex::Deckparameter& p : korvex::deckparameter) {
    const std::string wort = std::string(p.name.substr(0, p.name.find('='))).append(p.art == korvex::PW_AUSWAHL ? "" : p.ende);
    EXPECT_TRUE(seite.find("`" + wort) != std::string::npos || seite.find(", " + wort) != std::string::npos) << wort;
  }
}

}  // namespace
