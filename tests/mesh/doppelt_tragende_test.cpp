/*
 * Runs doppelt_tragende() over a table of small meshes and compares the element numbers it returns
 * with the expected ones. For each case a fresh mesh gets three beam properties and then the
 * elements in table order, so the positions in the table, counted from 1, are the numbers in the
 * result. Many cases differ from a neighbour in one detail only, such as one missing half or
 * another radius, and so mark the border between elements that count as double and elements that
 * merely touch or overlap.
 */
#include "mesh/doppelt_tragende.h"

#include <gtest/gtest.h>

#include <vector>

#include "model/pruefnetz.h"
#include "model/property.h"

using namespace korvex;

namespace {

struct Teil {
  int typ;
  std::vector<Ort> ecken;
  // One of the three beam properties written for each case: 1 and 3 have radius 5, 2 has radius 9.
  int property = 1;
};

// Cells on a common floor, in layers of any height.
std::vector<Ort> kasten(int x, int von, int bis) {
  std::vector<Ort> ecken = zelle(x, 0, 0);
  // The first four corners form the bottom and the last four the top, so kasten(0, -8, 0) hangs
  // below the floor and shares only the face at height 0 with kasten(0, 0, 4).
  for (int i = 0; i < 8; ++i) ecken[i][2] = i < 4 ? von : bis;
  return ecken;
}

// Only the two corners at x + breite are lifted to z, so the sheet tilts about its left edge:
// viereck(0, 0, 400, 8, 4) rises by 4 over a length of 400.
std::vector<Ort> viereck(int x, int y, int breite, int hoehe, int z = 0) {
  return {{x, y, 0}, {x + breite, y, z}, {x + breite, y + hoehe, z}, {x, y + hoehe, 0}};
}

}  // namespace

TEST(DoppeltTragende, WerAufWemLiegt) {
  const Ort a{0, 0, 0}, b{4, 0, 0}, c{8, 0, 0}, d{16, 0, 0}, seite{8, 4, 0};
  const struct {
    const char* was;
    std::vector<Teil> teile;
    std::vector<int> doppelte;
  } faelle[] = {
      {"neighbours", {{E_HEXAEDER8, kasten(0, 0, 4)}, {E_HEXAEDER20, kasten(1, 0, 4)}, {E_HEXAEDER8, kasten(0, 4, 8)}}, {}},
      {"extruded anew, higher", {{E_HEXAEDER8, kasten(0, 0, 4)}, {E_HEXAEDER8, kasten(0, 0, 8), 2}}, {2}},
      {"extruded to the other side", {{E_HEXAEDER8, kasten(0, 0, 4)}, {E_HEXAEDER8, kasten(0, -8, 0)}}, {}},
      {"a tetrahedron in a hexahedron", {{E_HEXAEDER8, kasten(0, 0, 4)}, {E_TETRAEDER4, {a, b, {4, 4, 0}, {0, 0, 8}}}}, {2}},
      {"a tetrahedron on a hexahedron", {{E_HEXAEDER8, kasten(0, 0, 4)}, {E_TETRAEDER4, {a, {4, 4, 0}, b, {0, 0, -8}}}}, {}},
      {"a flat tetrahedron between two, turned by rounding",
       {{E_TETRAEDER4, {{0, 0, 0}, {400, 0, 0}, {0, 400, 0}, {0, 0, 400}}},
        {E_TETRAEDER4, {{0, 0, 0}, {400, 0, 0}, {0, 400, 0}, {100, 100, 40}}}},
       {}},
      {"a beam and its halves", {{E_BALKEN, {a, c}}, {E_BALKEN, {a, b}}, {E_BALKEN, {c, b}}}, {1}},
      {"a beam and one half", {{E_BALKEN, {a, c}}, {E_BALKEN, {a, b}}}, {}},
      {"a beam and pieces at its ends", {{E_BALKEN, {a, b}}, {E_BALKEN, {c, d}}, {E_BALKEN, {d, a}}}, {3}},
      {"beams from one node to two rings", {{E_BALKEN, {a, b}}, {E_BALKEN, {a, c}}, {E_BALKEN, {b, seite}}}, {}},
      {"a triangle of trusses", {{E_STAB, {a, c}}, {E_STAB, {a, seite}}, {E_STAB, {seite, c}}}, {}},
      {"a rod in a pipe", {{E_BALKEN, {a, c}, 2}, {E_BALKEN, {a, b}}, {E_BALKEN, {b, c}}}, {}},
      {"the same section under another name", {{E_BALKEN, {a, c}, 3}, {E_BALKEN, {a, b}}, {E_BALKEN, {b, c}}}, {1}},
      {"a rod on the nodes of another", {{E_STAB, {a, c}, 2}, {E_BALKEN, {c, a}}}, {2}},
      {"sheets side by side", {{E_VIERECK4, viereck(0, 0, 4, 4)}, {E_VIERECK4, viereck(4, 0, 4, 4)}}, {}},
      {"a sheet and its quarters",
       {{E_VIERECK4, viereck(0, 0, 4, 4)},
        {E_VIERECK4, viereck(4, 0, 4, 4)},
        {E_VIERECK8, viereck(0, 0, 8, 8)},
        {E_VIERECK4, viereck(0, 4, 4, 4)},
        {E_VIERECK4, viereck(4, 4, 4, 4)}},
       {3}},
      {"a sheet and its triangles",
       {{E_VIERECK4, viereck(0, 0, 8, 8)}, {E_DREIECK3, {a, c, {8, 8, 0}}}, {E_DREIECK3, {a, {8, 8, 0}, {0, 8, 0}}}},
       {1}},
      {"a hem", {{E_VIERECK4, viereck(0, 0, 8, 8)}, {E_VIERECK4, viereck(0, 0, 4, 8)}}, {}},
      {"a sheet that leaves another one", {{E_VIERECK4, viereck(0, 0, 400, 8)}, {E_VIERECK4, viereck(0, 0, 400, 8, 4)}}, {}},
      {"a sheet on a solid", {{E_HEXAEDER8, kasten(0, 0, 4)}, {E_VIERECK4, viereck(0, 0, 4, 4)}}, {}},
  };
  for (const auto& f : faelle) {
    SCOPED_TRACE(f.was);
    Pruefnetz netz;
    for (const float radius : {5.f, 9.f, 5.f}) {
      const int werte[] = {2, QUERSCHNITT_KREIS, float2integer(radius)};
      const int p = property_schreiben("P" + std::to_string(property_anzahl()), PROPERTY_BALKEN, 1);
      // The first word counts the values behind it. The call names no property, so it has to
      // follow the property_schreiben it belongs to.
      propertywerte_schreiben(werte);
      propertyphysik_schreiben(p, PHYSIK_STRUKTUR);
    }
    for (const Teil& t : f.teile) netz.element(t.typ, t.ecken, t.property);
    EXPECT_EQ(doppelt_tragende(), f.doppelte);
  }
}
