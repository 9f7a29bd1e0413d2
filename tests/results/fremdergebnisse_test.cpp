/*
 * Feeds arrays that count 1, 2, 3 and so on to the writers of node and element results and reads
 * the blocks back, so that an expected number tells which slot of the array it came from. The
 * fixture builds the model, the marks and the scale factors in SetUp, before a test calls
 * schreiben. Successive writes go to one output, and the checks look at its last block.
 */
#include "results/fremdergebnisse.h"

#include <gtest/gtest.h>

#include <numeric>

#include "ausgabe.h"

using namespace korvex;

namespace {

// The value at index i is i + 1: with six slots a node, the second node has 7 to 12.
std::vector<float> zaehlwerte(int anzahl) {
  std::vector<float> werte(static_cast<std::size_t>(anzahl));
  std::iota(werte.begin(), werte.end(), 1.f);
  return werte;
}

// Three nodes and elements: a shell (mark 1), a solid (mark 2), one that is not marked.
struct Fremdergebnisse : testing::Test {
  Ausgabe a;
  void SetUp() override {
    for (int i = 0; i < 3; ++i) knotennummer_modifizieren(knoten(i, 0, 0), 50 - i);
    element(103, 0, {1, 2, 3});
    element(106, 0, {1, 2, 3, 1});
    element(101, 0, {1, 2});
    for (int i = 1; i <= 2; ++i) knoten_markieren(i, i), element_markieren(i, i);
    gleitparameter_schreiben(817, 10);
    gleitparameter_schreiben(818, 2);
  }
  int schreiben(int schluessel, int lastfall, const std::vector<float>& werte, const char* name) const {
    // The sign of a key tells the faces of a shell apart, so its kind is looked up without it.
    const bool element = bof_schluesselart(std::abs(schluessel)) == BOF_ELEMENT;
    const auto schreiber = element ? elementergebnisse2korvex_schreiben : knotenergebnisse2korvex_schreiben;
    return schreiber(schluessel, lastfall, werte.data(), a.datei, name, static_cast<float>(lastfall), {});
  }
};

}  // namespace

TEST_F(Fremdergebnisse, ZeilenJeSchluessel) {
  parameter_schreiben(814, 1);
  // 231 at the second node gives 7 to 12 times the 2 in slot 818. 721 takes 8 to 12 at a stride of
  // 7, then 25 to 27 at a stride of 3, behind the 21 values of the three nodes.
  const std::vector<float> werte = zaehlwerte(3 * 11);
  struct {
    int schluessel, nummer;
    std::vector<float> zeile;
    std::string titel;
  } faelle[] = {
      {231, 49, {14, 16, 18, 20, 22, 24}, "Verschiebungen  "},
      {619, 50, {40, 50, 0, 60, 0, 0}, "Unterspannungen "},
      {-619, 50, {10, 20, 0, 30, 0, 0}, "Spannungen"},
      {-619, 49, {70, 80, 90, 100, 110, 120}, "Spannungen"},
      {701, 49, {8, 9, 10, 11, 12}, "Lebensdauer     "},
      {721, 49, {8, 9, 10, 11, 12, 25, 26, 27}, "SchweissLebensd."},
      {751, 48, {17, 18, 19, 20, 21, 22, 23, 24, 31, 32, 33}, "SchweissLebensd."},
      {599, 1, {40, 50, 0, 60, 0, 0, 0}, "Unterspannungen "},
      {599, 2, {70, 80, 90, 100, 110, 120, 0}, "Unterspannungen "},
      {-599, 1, {10, 20, 0, 30, 0, 0, 0}, "Spannungen      "},
      {742, 3, {15, 16}, "Lebensdauer FKM "},
  };
  for (const auto& f : faelle) {
    ASSERT_EQ(schreiben(f.schluessel, 4, werte, ""), 1);
    EXPECT_EQ(a.block(std::abs(f.schluessel)).at(f.nummer), f.zeile) << f.schluessel;
    const Bofblock block = a.bloecke().back();
    EXPECT_EQ(block.titel, f.titel);
    EXPECT_EQ(block.name, "4");
    EXPECT_EQ(block.lastfall, 4);
    EXPECT_EQ(block.zeit, 4.f);
  }
}

TEST_F(Fremdergebnisse, SpannungenNurFuerMarkierteUndNamenOhneRand) {
  const std::vector<float> werte = zaehlwerte(24);
  struct {
    int schluessel;
    long long zeilen;
  } faelle[] = {{619, 2}, {-599, 1}, {599, 2}};
  for (const auto& f : faelle) {
    schreiben(f.schluessel, 1, werte, "  Volllast ");
    EXPECT_EQ(a.bloecke().back().zeilen, f.zeilen) << f.schluessel;
    // 619 drops the blanks around its name, the two element keys keep them.
    EXPECT_EQ(a.bloecke().back().name, f.schluessel == 619 ? "Volllast" : "  Volllast ");
  }
}
