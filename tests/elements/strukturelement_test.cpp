/*
 * Checks what the common entry points for structural elements do beyond the formulas of a single
 * type: a mass at one node, elements that cannot be computed, a type that contributes nothing, and
 * many elements formed in parallel. A failing element does not report at once. Forming it only
 * leaves a note, and elementfehler_melden later turns the notes into one message. Each test starts
 * from an empty model.
 */
#include "elements/strukturelement.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <sstream>

#include "elements/materialwerte.h"
#include "platform/faeden.h"
#include "rechnung.h"

namespace korvex {
namespace {

int stahl() { return material({{MATERIAL_ELASTIZITAET, {ISOTROP, 210000, 0.3f, -275}}, {MATERIAL_DICHTE, {1, 7.85e-9f, -275}}}); }

TEST(Strukturelement, Punktmasse) {
  modell_beginnen();
  const int e = element(199, section(PROPERTY_MASSE, 0, {2.5f}), {knoten(1, 2, 3)});
  const Elementsystem s = elementsystem(e);
  double M[9];
  struktur_massenmatrix_erzeugen(e, M);
  // One node with three directions: every fourth entry of the three by three matrix is on the
  // diagonal.
  for (int i = 0; i < 9; ++i) {
    EXPECT_EQ(s.K[i], 0);
    EXPECT_EQ(M[i], i % 4 == 0 ? 2.5 : 0);
  }
}

// What cannot be computed stops the run with one message; it names the first such element, in whatever order they came.
TEST(Strukturelement, FehlerNennenDasElement) {
  const std::string log = testing::TempDir() + "elementfehler";
  // Each case spoils one thing: a section without values, a material the element cannot use, or a
  // height that makes the solid flat (0) or turns it inside out (-1).
  struct {
    int typ, physik;
    std::vector<float> elastisch;
    double hoehe;
    const char* grund;
  } const faelle[] = {
      {103, 1, {ISOTROP, 210000, 0.3f, -275}, 1, "keine Dicke"},
      {102, 1, {ISOTROP, 210000, 0.3f, -275}, 1, "Querschnitt"},
      {112, 0x201, {NEO_HOOKE, 0.5f, 0.1f, -275}, 1, "elastischen Werte"},
      {112, 1, {ISOTROP, 210000, 0.5f, -275}, 1, "elastischen Werte"},
      {112, 1, {ISOTROP, 210000, 0.3f, -275}, 0, "entartet"},
      {212, 1, {ISOTROP, 210000, 0.3f, -275}, -1, "entartet"},
      {101, 1, {INGENIEURKONSTANTEN, 1, 1, 1, 0, 0, 0, 1, 1, 1, -275}, 1, "elastischen Werte"},
  };
  for (const auto& f : faelle) {
    modell_beginnen();
    record_setzen(korvex_geometriedatei(), log + ".inp");
    // A file left by the case before could otherwise satisfy the search for the text.
    std::filesystem::remove(log + ".aof");
    const int p = section(PROPERTY_SOLID, material({{MATERIAL_ELASTIZITAET, f.elastisch}}), {}, f.physik);
    std::vector<int> liste;
    for (const double z : {0., f.hoehe})
      for (const auto& [x, y] : {std::pair{0, 0}, {1, 0}, {1, 1}, {0, 1}}) liste.push_back(knoten(x, y, z));
    // The box has eight corners; bars keep the first two, the triangle the first three.
    liste.resize(f.typ == 101 || f.typ == 102 ? 2 : f.typ == 103 ? 3 : 8);
    for (const int nummer : {40, 50, 60}) elementnummer_modifizieren(element(f.typ, p, liste), nummer);
    knotenwerte_anlegen(6);
    // Elements 1, 2 and 3 bear the numbers 40, 50 and 60. Element 3 fails first, yet the message
    // must name 50, the lowest that failed; 40 is never formed.
    for (const int e : {3, 2}) elementsystem(e);
    EXPECT_EQ(elementfehler_melden(), 1);
    // The first report used up the note, so a second one finds nothing.
    EXPECT_EQ(elementfehler_melden(), 0);
    EXPECT_EQ(parameter_lesen(3), 1);
    std::stringstream text;
    text << std::ifstream(log + ".aof").rdbuf();
    EXPECT_NE(text.str().find("> 50 <"), std::string::npos) << text.str();
    EXPECT_NE(text.str().find(f.grund), std::string::npos) << text.str();
  }
}

TEST(Strukturelement, PyramidenTragenNichtsBei) {
  modell_beginnen();
  const int e = element(192, section(PROPERTY_SOLID, stahl()), {1, 2, 3, 4, 5});
  // One entry each is room enough, as nothing may be written; the 7 must survive. The five nodes
  // do not even exist.
  double K[] = {7}, f[] = {7};
  struktur_steifigkeitsmatrix_und_vektor_erzeugen(e, K, f);
  struktur_massenmatrix_erzeugen(e, K);
  EXPECT_EQ(K[0], 7);
  EXPECT_EQ(f[0], 7);
  EXPECT_EQ(strukturfreiheitsgrade(192), 0);
  EXPECT_EQ(elementfehler_melden(), 0);
}

// Many threads at once get what one gets.
TEST(Strukturelement, FaedenStoerenEinanderNicht) {
  modell_beginnen();
  constexpr int anzahl = 200;
  const int p = section(PROPERTY_SOLID, stahl());
  for (int e = 0; e < anzahl; ++e) {
    std::vector<int> liste;
    for (int z = 0; z < 2; ++z)
      for (const auto& [x, y] : {std::pair{0, 0}, {1, 0}, {1, 1}, {0, 1}})
        liste.push_back(knoten(x, y + 0.001 * e * x, z * (1 + 0.01 * e)));
    element(e % 2 ? 212 : 112, p, liste);
  }
  knotenwerte_anlegen(3);
  std::vector<std::vector<double>> einzeln(anzahl + 1), zusammen(anzahl + 1);
  for (int e = 1; e <= anzahl; ++e) einzeln[e] = elementsystem(e).K;
  // Steps of 1, so the start of the range is the only element in it. Each call writes just its own
  // entry of a vector sized beforehand, which needs no lock.
  parallel_schleife(1, anzahl, 1, [&](long long von, long long) { zusammen[von] = elementsystem(static_cast<int>(von)).K; });
  // Compared exactly, without a tolerance.
  EXPECT_EQ(einzeln, zusammen);
}

}  // namespace
}  // namespace korvex
