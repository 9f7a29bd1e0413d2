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

TEST(Deckseite, JedesMaschinenteilRechnetWieDieTheorie) {
  constexpr double E = 210000, G = E / 2.6, pi = 3.14159265358979;
  constexpr double I = pi * 1e4 / 4, J = 2 * I;  // of a shaft 20 thick
  const double bett = std::pow(5 / (4 * E * pi * 50625 / 4), 0.25);
  const double seile = 2 * E * 50 / std::hypot(1500, 3000) / 5, mast = 3 * E * pi / 4 * (810000 - 531441) / 27e9;
  const struct {
    const char* name;
    int knoten;
    std::size_t komponente;
    double theorie;
  } wege[] = {
      {"weld", 203, 2, -(64e9 / (3 * E * 495333) + 4e5 / (G * 4 * 65))},     // F L^3 / (3 E I) + F L / (G A), A of the web
      {"wheel", 15, 1, -(8e9 / (192 * E * I) + 1600. * 2e5 / (4 * G * J))},  // F L^3 / (192 E I) + F R^2 L / (4 G J)
      {"bearing", 324, 2, -(4.096e9 / (48 * E * I) + 4e4 / (0.886 * G * pi * 100))},
      {"torque", 143, 2, 10. * 1e5 * 100 / (G * J)},   // r M L / (G J)
      {"hinge", 3, 2, -1e8 / (6 * E * pi * 625 / 4)},  // F L^3 / (6 E I): no moment in the middle
      {"remote_load", 141, 2, -(1e8 / (3 * E) + 8e7 / (2 * E)) * 12e-4 - 1.2e4 / (G * 100)},
      {"shrink_fit", 34, 0, 2 * 63. * 100 * 20 / (E * 300) - 0.02},    // 63 MPa in the seat
      {"bush", 329, 2, 100 * std::log(2) / (2 * pi * 3 / 2.98 * 40)},  // F ln (R / r) / (2 pi G L)
      {"stiffener", 63, 2, -64e8 / (3 * E * (2560. / 12 + 4e4 / 12 + 144 * 160. * 100 / 260))},
      {"elastic_bed", 11, 2, -1000 * bett / (2 * 5)},
      {"rope", 5, 0, 1000 / (seile + mast)},
      {"sandwich", 42, 2, -(64e8 / (3 * (E * 40 * (2 * 90.25 + 2. / 12) + 70 * 40 * 5832. / 12)) + 4e4 / (35 * 40 * 361. / 18))},
  };
  const std::filesystem::path quelle(KORVEX_QUELLE);
  std::set<std::string> gerechnet;
  const auto rechnen = [&](Lauf& lauf, const std::string& name) {
    gerechnet.insert(name);
    ASSERT_EQ(lauf.rechnen(dateiinhalt(quelle / ("examples/parts/" + name + ".inp"))), 0) << name << lauf.protokoll;
  };
  for (const auto& f : wege) {
    Lauf lauf;
    rechnen(lauf, f.name);
    const std::vector<double> weg = lauf.werte(korvex::EB_VERSCHIEBUNG)[f.knoten];
    ASSERT_GT(weg.size(), f.komponente) << f.name;
    EXPECT_NEAR(weg[f.komponente], f.theorie, 0.02 * std::abs(f.theorie)) << f.name;
  }

  Lauf schraube;
  rechnen(schraube, "bolt");
  double klemmkraft = 0;
  for (const Lauf::Zeile& z : schraube.zeilen(korvex::EB_KONTAKTKRAFT)) klemmkraft += std::abs(z.werte.at(2)) / 2;
  const double ringe = 8 * std::sin(pi / 8) * (144 - 25);  // the flanges are rings of 16 flat sides
  EXPECT_NEAR(klemmkraft, 1.2e-3 * E / (1 / (16 * pi) + 1 / ringe), 0.02 * klemmkraft);

  // A motor of 2 kg, 50 beyond an arm of 200: Rayleigh's quotient with the shape under a force at its centre.
  Lauf motor;
  rechnen(motor, "remote_mass");
  ASSERT_FALSE(motor.bloecke.empty());
  constexpr double L = 200, c = 250, sechs_ei = 6 * E * 160000 / 12,
                   weg = (3 * c * L * L - L * L * L + 50 * 3 * L * (2 * c - L)) / sechs_ei;
  const double arm = 400 * 7.85e-9 * std::pow(L, 5) * (9 * c * c / 5 - c * L + L * L / 7) / (sechs_ei * sechs_ei);
  const double grundton = std::sqrt(weg / (0.002 * weg * weg + arm)) / (2 * pi);
  EXPECT_NEAR(static_cast<double>(motor.bloecke[0].zeit), grundton, 0.02 * grundton);

  const std::string seite = dateiinhalt(quelle / "docs/deck.md"), ort = "(../examples/parts/";
  for (std::size_t i = seite.find(ort); i != std::string::npos; i = seite.find(ort, i + 1)) {
    const std::size_t name = i + ort.size();
    const std::string teil = seite.substr(name, seite.find(".inp)", name) - name);
    EXPECT_TRUE(gerechnet.contains(teil)) << "not checked: " << teil;
  }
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
