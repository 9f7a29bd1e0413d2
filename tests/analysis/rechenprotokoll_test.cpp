// Matrix and vector of the whole system in the run log, for those who look for an error.
#include <gtest/gtest.h>

#include <filesystem>
#include <iterator>
#include <map>
#include <set>
#include <sstream>

#include "analysis/berechnung.h"
#include "dateiinhalt.h"
#include "model/einstellungen.h"
#include "model/speicher.h"

namespace korvex {
namespace {

namespace fs = std::filesystem;

// Runs the deck in this process and returns the log, which has the name of the deck with the
// ending aof. Each call overwrites the files of the one before.
std::string protokoll(const std::string& deck) {
  const fs::path pfad = fs::path(testing::TempDir()) / "teil.inp";
  std::ofstream(pfad) << deck;
  parameter_initialisieren();
  daten_initialisieren();
  record_setzen(korvex_geometriedatei(), pfad.string());
  // A fatal assertion can't be used in a function that returns a value. After a failed run the log
  // is still read, and the checks of the caller go on.
  EXPECT_EQ(standard_berechnung(), 0);
  return dateiinhalt(fs::path(pfad).replace_extension("aof"));
}

// The blocks of a matrix by the numbers of their nodes, each with its rows; and the titles of the nodes.
struct Gesamtausgabe {
  // The first number of the key comes from the line that opens a node, the second from the line of
  // the block below it.
  std::map<std::pair<int, int>, std::vector<std::vector<double>>> bloecke;
  std::set<std::string> titel;
};

// Reads one section of the log line by line, from its heading to the next line that starts with "
// ***" or to the end. The node numbers last read stay valid for the rows of values that follow.
Gesamtausgabe gesamtausgabe(const std::string& log, const std::string& ueberschrift) {
  Gesamtausgabe a;
  // If the heading is missing, find returns npos, which substr would answer with an exception. Cut
  // to the size of the log it leaves an empty text, and the result is empty.
  std::istringstream text(log.substr(std::min(log.find(ueberschrift), log.size())));
  std::pair<int, int> knoten;
  std::string zeile;
  std::getline(text, zeile);
  while (std::getline(text, zeile) && !zeile.starts_with(" ***")) {
    const std::size_t klammer = zeile.find('(');
    if (zeile.starts_with("   G")) {
      knoten.second = std::stoi(zeile.substr(klammer + 1));
      // Creates the block even if no values follow, so that it is counted and its missing rows are
      // noticed.
      a.bloecke[knoten];
    } else if (klammer != std::string::npos) {
      knoten.first = std::stoi(zeile.substr(klammer + 1));
      a.titel.insert(zeile.substr(0, zeile.find(':')));
    } else if (std::istringstream werte(zeile); !zeile.empty() && !a.bloecke.empty()) {
      // Lines before the first block are skipped, as there is nothing yet to which their values
      // could belong.
      a.bloecke[knoten].emplace_back(std::istream_iterator<double>(werte), std::istream_iterator<double>());
    }
  }
  return a;
}

// It closes the step, so it must be the last part of a deck.
const std::string verlangt =
    "*ELEMENT MATRIX OUTPUT, GLOBAL, STIFFNESS, MATRIX\n*ELEMENT MATRIX OUTPUT, GLOBAL, VECTOR\n*END STEP\n";

// Two rods of length 1, conductivity 50 and area 0.5.
TEST(Rechenprotokoll, WaermeleitungEinerStange) {
  const std::string log = protokoll(
      "*NODE\n11, 0, 0, 0\n12, 1, 0, 0\n13, 2, 0, 0\n*ELEMENT, TYPE=T3D2, ELSET=V\n1, 11, 12\n2, 12, 13\n"
      "*SOLID SECTION, ELSET=V, MATERIAL=M\n0.5\n*SECTION PHYSICS, TYPE=TEMPERATURE\nV\n*MATERIAL, NAME=M\n*CONDUCTIVITY\n50.\n"
      "*STEP\n*STATIC\n*TEMPERATURE\n11, 10.\n*NODE FILE\nNT\n" +
      verlangt);
  const Gesamtausgabe matrix = gesamtausgabe(log, " Gesamtsteifigkeitsmatrix:");
  EXPECT_EQ(matrix.titel, std::set<std::string>{" TEMPERATUR-KNOTENNUMMER"}) << log;
  // Three nodes and two rods give three blocks on the diagonal and two beside it. Each pair
  // appears once, as the full matrix would have seven, and 11 and 13 share no rod.
  EXPECT_EQ(matrix.bloecke.size(), 5u);
  for (const auto& [knoten, zeilen] : matrix.bloecke) {
    // A rod conducts 50 * 0.5 / 1 = 25. Node 12 gets this from both rods, hence 50; node 11 keeps
    // its 25 although its temperature is prescribed.
    const double erwartet = knoten.first != knoten.second ? -25 : knoten.first == 12 ? 50 : 25;
    EXPECT_EQ(zeilen, std::vector<std::vector<double>>{{erwartet}}) << knoten.first << " " << knoten.second;
  }
  EXPECT_EQ(gesamtausgabe(log, " Gesamtvektor:").titel, std::set<std::string>{" TEMPERATUR-KNOTENNUMMER"}) << log;
}

// Between nodes of a flow there is one value for each degree of freedom: u, v, w and p of a solid cell.
TEST(Rechenprotokoll, StroemungEinerZelle) {
  const std::string log = protokoll(
      "*NODE\n1, 0, 0, 0\n2, 1, 0, 0\n3, 1, 1, 0\n4, 0, 1, 0\n5, 0, 0, 1\n6, 1, 0, 1\n7, 1, 1, 1\n8, 0, 1, 1\n"
      "*ELEMENT, TYPE=C3D8, ELSET=V\n1, 1, 2, 3, 4, 5, 6, 7, 8\n*SOLID SECTION, ELSET=V, MATERIAL=M\n"
      "*SECTION PHYSICS, TYPE=FLUID\nV\n*MATERIAL, NAME=M\n*VISCOSITY\n0.1\n*DENSITY\n1.\n*STEP\n*STATIC\n"
      "*BOUNDARY, TYPE=FLUID\n1, 1, 4, 0.\n2, 1, 3, 0.\n*NODE FILE\nFL\n" +
      verlangt);
  const Gesamtausgabe matrix = gesamtausgabe(log, " Gesamtsteifigkeitsmatrix:");
  EXPECT_EQ(matrix.titel, std::set<std::string>{" Fluid-Knotennummer"}) << log;
  // All eight nodes share the one cell, which makes 8 * 9 / 2 = 36 pairs when each is written
  // once.
  EXPECT_EQ(matrix.bloecke.size(), 36u);
  for (const auto& [knoten, zeilen] : matrix.bloecke) {
    // Fatal, because the lines below read the first row.
    ASSERT_EQ(zeilen.size(), 1u) << knoten.first << " " << knoten.second;
    EXPECT_EQ(zeilen[0].size(), 4u) << knoten.first << " " << knoten.second;
    if (knoten.first == knoten.second) {
      EXPECT_GT(zeilen[0][0], 0);
    }
  }
  EXPECT_EQ(gesamtausgabe(log, " Gesamtvektor:").titel, std::set<std::string>{" FLUID-KNOTENNUMMER"}) << log;
}

}  // namespace
}  // namespace korvex
