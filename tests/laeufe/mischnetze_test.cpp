// Bricks, pyramids and tetrahedra in one mesh, linear beside quadratic: a stress that is the same everywhere has to come out so
// at each node, and a bend as the theory has it. Each mesh comes as bulk data, and goes on as deck, bulk data and archive.
#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <map>
#include <string>
#include <vector>

#include "laeufe/importlauf.h"

using namespace korvex;

namespace {

// What fills a cell of the bar: one brick, or parts around a node in the middle. Towards the next one the latter have a pyramid
// or two tetrahedra, elsewhere as their name says.
enum Fuellung { QUADER, PYRAMIDEN, TETRAEDER };
struct Zelle {
  Fuellung art;
  bool quadratisch;
  bool luecken = false;  // nodes in the middle of edges are left out at its beginning
};

constexpr double seite = 10;

// A bar along x of such cells, 10 x 10 x 10 each.
struct Stab {
  std::vector<Zelle> zellen;
  std::map<std::array<int, 3>, int> knoten = {};  // by place, in quarters of a cell
  std::string karten = {};
  int element = 0;

  using Ort = std::array<int, 3>;
  int nummer(const Ort& p) { return knoten.try_emplace(p, static_cast<int>(knoten.size()) + 1).first->second; }

  void schreiben(const char* karte, const Zelle& z, int anfang, const std::vector<Ort>& ecken,
                 const std::vector<std::array<std::size_t, 2>>& kanten) {
    std::vector<std::string> felder;
    for (const Ort& p : ecken) felder.push_back(std::to_string(nummer(p)));
    for (const auto& [a, b] : kanten) {
      if (!z.quadratisch) break;
      const Ort mitte = {(ecken[a][0] + ecken[b][0]) / 2, (ecken[a][1] + ecken[b][1]) / 2, (ecken[a][2] + ecken[b][2]) / 2};
      felder.push_back(z.luecken && mitte[0] == anfang ? "" : std::to_string(nummer(mitte)));
    }
    karten += std::string(karte) + "," + std::to_string(++element) + ",1";
    for (std::size_t i = 0; i < felder.size(); ++i) karten += (i > 5 && (i - 6) % 8 == 0 ? "\n," : ",") + felder[i];
    karten += "\n";
  }

  void quader(const Zelle& z, const std::array<Ort, 8>& e) {
    schreiben("CHEXA", z, e[0][0], {e.begin(), e.end()},
              {{0, 1}, {1, 2}, {2, 3}, {3, 0}, {0, 4}, {1, 5}, {2, 6}, {3, 7}, {4, 5}, {5, 6}, {6, 7}, {7, 4}});
  }

  void stern(std::size_t x, const std::array<Ort, 8>& e) {
    constexpr std::array<std::size_t, 4> flaechen[] = {{0, 3, 7, 4}, {1, 2, 6, 5}, {0, 1, 2, 3},
                                                       {4, 5, 6, 7}, {0, 1, 5, 4}, {3, 2, 6, 7}};
    const Zelle& z = zellen[x];
    const Ort mitte = {e[0][0] + 2, e[0][1] + 2, e[0][2] + 2};
    for (std::size_t f = 0; f < 6; ++f) {
      const auto& [a, b, c, d] = flaechen[f];
      const std::size_t nachbar = f == 0 ? x - 1 : f == 1 ? x + 1 : x;
      const Fuellung anderer = nachbar < zellen.size() ? zellen[nachbar].art : z.art;
      if (z.art == PYRAMIDEN && anderer != TETRAEDER) {
        schreiben("CPYRAM", z, e[0][0], {e[a], e[b], e[c], e[d], mitte},
                  {{0, 1}, {1, 2}, {2, 3}, {3, 0}, {0, 4}, {1, 4}, {2, 4}, {3, 4}});
        continue;
      }
      for (const auto& drei : {std::array{a, b, c}, std::array{a, c, d}})
        schreiben("CTETRA", z, e[0][0], {e[drei[0]], e[drei[1]], e[drei[2]], mitte},
                  {{0, 1}, {1, 2}, {2, 0}, {0, 3}, {1, 3}, {2, 3}});
    }
  }

  void vernetzen() {
    constexpr int ecken[8][3] = {{0, 0, 0}, {1, 0, 0}, {1, 1, 0}, {0, 1, 0}, {0, 0, 1}, {1, 0, 1}, {1, 1, 1}, {0, 1, 1}};
    for (std::size_t x = 0; x < zellen.size(); ++x) {
      std::array<Ort, 8> e;
      for (std::size_t i = 0; i < 8; ++i) e[i] = {4 * (static_cast<int>(x) + ecken[i][0]), 4 * ecken[i][1], 4 * ecken[i][2]};
      zellen[x].art == QUADER ? quader(zellen[x], e) : stern(x, e);
    }
  }

  double ort(const Ort& p, std::size_t achse) const { return seite * p[achse] / 4; }

  int ende() const { return 4 * static_cast<int>(zellen.size()); }

  // `halten` tells how a node is held, in cards.
  template <class Halten>
  std::string deck(Halten halten) {
    vernetzen();
    std::string text = "SOL 101\nCEND\nSPC=1\nBEGIN BULK\n";
    for (const auto& [p, k] : knoten) text += formatiert("GRID,%i,,%.4f,%.4f,%.4f\n", k, ort(p, 0), ort(p, 1), ort(p, 2));
    text += karten + "PSOLID,1,1\nMAT1,1,210000.,,0.3,,1.2-5\n";
    for (const auto& [p, k] : knoten) text += halten(p, k);
    return text + "ENDDATA\n";
  }
};

std::string lager(int knoten, int richtung, double weg = 0) { return formatiert("SPC,1,%i,%i,%.8f\n", knoten, richtung, weg); }

// Just enough that nothing moves or turns by itself.
std::string frei_halten(const Stab::Ort& p, int k) {
  std::string text;
  if (p == Stab::Ort{0, 0, 0}) text += lager(k, 123);
  if (p == Stab::Ort{0, 4, 0}) text += lager(k, 13);
  if (p == Stab::Ort{0, 0, 4}) text += lager(k, 1);
  return text;
}

struct Fall {
  const char* name;
  std::vector<Zelle> zellen;
};
const Fall faelle[] = {
    {"linear", {{QUADER, false}, {PYRAMIDEN, false}, {TETRAEDER, false}}},
    {"quadratic", {{QUADER, true}, {PYRAMIDEN, true}, {TETRAEDER, true}}},
    {"pyramids alone", {{PYRAMIDEN, true}, {PYRAMIDEN, true}}},
    {"a quadratic brick on linear pyramids", {{QUADER, true}, {PYRAMIDEN, false}, {TETRAEDER, true}}},
    {"a linear brick on quadratic pyramids", {{QUADER, false}, {PYRAMIDEN, true}, {TETRAEDER, false}}},
    {"bricks", {{QUADER, false}, {QUADER, true}, {QUADER, false}}},
    {"tetrahedra directly on quadratic bricks", {{QUADER, true}, {TETRAEDER, true}, {QUADER, true}}},
    {"tetrahedra directly on linear bricks", {{QUADER, false}, {TETRAEDER, true}}},
    {"tetrahedra", {{TETRAEDER, true}, {TETRAEDER, false}}},
    {"bricks that leave out nodes at the border", {{QUADER, false}, {QUADER, true, true}, {QUADER, true}}},
    {"tetrahedra that leave out nodes at the border", {{TETRAEDER, false}, {TETRAEDER, true, true}, {TETRAEDER, true}}},
};

using Spannung = std::array<double, 6>;

// As deck, and as the other files have it: `soll` gives the stress at a place.
template <class Soll>
void durch_alle_formate(const Stab& stab, const std::string& deck, const std::string& schritt, Soll soll) {
  Importlauf lauf;
  lauf.schritt = schritt + "*NODE FILE\nNS\n";
  const auto pruefen = [&] {
    const auto spannungen = lauf.werte(EB_KNOTENSPANNUNG);
    for (const auto& [p, k] : stab.knoten) {
      const auto ist = spannungen.find(k);
      if (ist == spannungen.end()) continue;  // it stands in no element: there were gaps
      const Spannung s = soll(p);
      for (std::size_t i = 0; i < 6; ++i) ASSERT_NEAR(ist->second[i], s[i], 0.02) << "node " << k << ", component " << i;
    }
    EXPECT_GE(spannungen.size(), 12u);
  };
  ASSERT_EQ(lauf.importieren_und_rechnen("teil.bdf", deck), 0) << lauf.protokoll;
  const bool luecken = std::ranges::any_of(stab.zellen, &Zelle::luecken);
  EXPECT_EQ(lauf.meldung.find("mit fehlenden Zwischenknoten (mit anderer Steifigkeit)") != std::string::npos, luecken);
  EXPECT_EQ(lauf.meldung.empty(), !luecken);
  pruefen();
  for (const char* datei : {"neu.dat", "neu.cdb"}) {
    SCOPED_TRACE(datei);
    ASSERT_EQ(lauf.exportieren_und_rechnen(datei), 0) << lauf.protokoll;
    pruefen();
  }
}

}  // namespace

TEST(Mischnetze, EinZugIstUeberallGleich) {
  for (const Fall& f : faelle) {
    SCOPED_TRACE(f.name);
    Stab stab{f.zellen};
    const std::string deck = stab.deck([&](const Stab::Ort& p, int k) {
      std::string text;
      if (p[0] == 0 || p[0] == stab.ende()) text += lager(k, 1, 1e-3 * stab.ort(p, 0));
      if (p[1] == 0) text += lager(k, 2);
      if (p[2] == 0) text += lager(k, 3);
      return text;
    });
    durch_alle_formate(stab, deck, "", [](const Stab::Ort&) { return Spannung{210}; });
  }
}

TEST(Mischnetze, WarmUndFreiHatKeineSpannung) {
  for (const Fall& f : faelle) {
    SCOPED_TRACE(f.name);
    Stab stab{f.zellen};
    const std::string deck = stab.deck(frei_halten);
    std::string warm = "*TEMPERATURE\n";
    for (const auto& [p, k] : stab.knoten) warm += formatiert("%i, 100.\n", k);
    durch_alle_formate(stab, deck, warm, [](const Stab::Ort&) { return Spannung{}; });
  }
}

// Quadratic elements hold the whole solution, whatever their shapes are.
TEST(Mischnetze, EineBiegungIstGenau) {
  for (const std::vector<Zelle>& zellen : {std::vector<Zelle>{{QUADER, true}, {PYRAMIDEN, true}, {TETRAEDER, true}},
                                           std::vector<Zelle>{{PYRAMIDEN, true}, {QUADER, true}, {PYRAMIDEN, true}}}) {
    Stab stab{zellen};
    const std::string deck = stab.deck([&](const Stab::Ort& p, int k) {
      const double kruemmung = 1e-4;
      std::string text = frei_halten(p, k);
      if (p[0] == 0 || p[0] == stab.ende()) text = lager(k, 1, kruemmung * stab.ort(p, 0) * (stab.ort(p, 2) - seite / 2));
      if (p == Stab::Ort{0, 0, 0}) text += lager(k, 23);
      if (p == Stab::Ort{0, 4, 0}) text += lager(k, 3);
      return text;
    });
    durch_alle_formate(stab, deck, "", [&](const Stab::Ort& p) { return Spannung{21 * (stab.ort(p, 2) - seite / 2)}; });
  }
}
