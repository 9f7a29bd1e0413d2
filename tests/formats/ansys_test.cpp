// Blocks and commands, nodes, elements and what their attributes stand for.
#include "formats/ansys.h"

#include <gtest/gtest.h>

#include <numeric>
#include <random>
#include <sstream>

#include "formats/ansysarchiv.h"
#include "formats/fremdnetz.h"
#include "mesh/elementmass.h"
#include "model/element.h"
#include "model/knoten.h"
#include "model/material.h"
#include "model/property.h"
#include "model/sets.h"

using namespace korvex;

namespace {

constexpr const char* drei_knoten = "N,1,0.,0.,0.\nN,2,4.,0.,0.\nN,3,0.,3.,0.\n";
// Type, material, real constants and section get the different numbers 1 to 4, so a reader that
// mixes up two of them is noticed. They stand in front of EN because an element takes the
// attributes in force at that point. The repeated 3 collapses a quadrilateral to a triangle.
const std::string dreieck = drei_knoten + std::string("TYPE,1\nMAT,2\nREAL,3\nSECNUM,4\nEN,7,1,2,3,3\n");

// The brick of ANSYS, with nodes 1 to 8 at the corners and 9 to 20 on the edges between them.
constexpr int ecken[8][3] = {{0, 0, 0}, {2, 0, 0}, {2, 2, 0}, {0, 2, 0}, {0, 0, 2}, {2, 0, 2}, {2, 2, 2}, {0, 2, 2}};
// Corner numbers counted from 1, in the order of the mid-side nodes: entry i belongs to node 9 +
// i. The lower face comes first, then the upper one, then the four upright edges.
constexpr int kanten[12][2] = {{1, 2}, {2, 3}, {3, 4}, {4, 1}, {5, 6}, {6, 7}, {7, 8}, {8, 5}, {1, 5}, {2, 6}, {3, 7}, {4, 8}};

// A counter hands out the numbers, so the corners must be written before the edges. Node 9 lies
// between 1 and 2 at (1, 0, 0), node 17 between 1 and 5 at (0, 0, 1). Number 21 is skipped, so
// from 22 on number and position differ.
std::string quader() {
  std::string text;
  int nummer = 0;
  const auto knoten = [&](float x, float y, float z) { text += formatiert("N,%i,%.1f,%.1f,%.1f\n", ++nummer, x, y, z); };
  for (const auto& e : ecken) knoten(static_cast<float>(e[0]), static_cast<float>(e[1]), static_cast<float>(e[2]));
  for (const auto& k : kanten) {
    const int *a = ecken[k[0] - 1], *b = ecken[k[1] - 1];
    knoten(static_cast<float>(a[0] + b[0]) / 2, static_cast<float>(a[1] + b[1]) / 2, static_cast<float>(a[2] + b[2]) / 2);
  }
  // Behind the brick: between corner 5 and the corners 2, 3 and 4, then the middle of the lower and the upper face.
  return text + "N,22,1.,0.,1.\nN,23,1.,1.,1.\nN,24,0.,1.,1.\nN,25,1.,1.,0.\nN,26,1.,1.,2.\n";
}

}  // namespace

// Six spellings of node 17 at (1.5, 0, -2.5). An exponent may lack its letter, which makes -25.-1
// the same as -2.5, an empty field counts as 0, and a block may end with a bare -1 or with
// N,R5.3,LOC,-1.
TEST(Ansys, EinKnotenInJederSchreibweise) {
  const Testansys archiv;
  for (const char* text :
       {"N,17,1.5,0.,-2.5", "n, 17, 1.5 ,, -25.-1 ! last one", "N,R5.3,LOC,      17,0,0.0, 1.5,0.0,-2.5",
        "NBLOCK,6,SOLID,      17,       1\n(3i8,6e20.13)\n      17       0       0 1.5000000000000E+00"
        " 0.0000000000000E+00-2.5000000000000E+00\nN,R5.3,LOC,       -1,",
        "nblock,3,,1\r\n(1i9,3e20.9e3)\r\n"
        "       17    1.500000000E+000    0.000000000E+000   -2.500000000E+000\r\n-1\r\n",
        "NBLOCK,6,SOLID\n(3i8,6e8.1)\n      17       0       0     1.5            -2.5\n      -1\n      18\n"}) {
    SCOPED_TRACE(text);
    ASSERT_EQ(archiv.importieren(text), FORMAT_ANSYS);
    // The last text has a line with 18 behind the closing -1. A reader that runs past the end of
    // the block would find a second node there.
    ASSERT_EQ(knoten_anzahl(), 1);
    EXPECT_EQ(knotennummer_lesen(1), 17);
    EXPECT_EQ(std::vector<float>(knotenkoordinaten(1), knotenkoordinaten(1) + 3), (std::vector<float>{1.5f, 0, -2.5f}));
  }
  archiv.importieren("N,1,1.,2.,3.\nN,2,5.\nNBLOCK,6,SOLID,2,2\n(3i8,6e20.13)\n       3");  // zeros at the end are left out
  EXPECT_EQ(std::vector<float>(knotenkoordinaten(2), knotenkoordinaten(2) + 3), (std::vector<float>{5, 0, 0}));
  EXPECT_EQ(knotenkoordinaten(3)[0], 0);
}

// Every shape, right side out and inside out, and back through both kinds of file.
TEST(Ansys, KantenknotenLiegenZwischenIhrenEcken) {
  // Volumes follow from the 2 x 2 x 2 brick: its half has 4, the pyramid 4 * 2 / 3 = 8/3, the
  // tetrahedron 2 * 2 / 3 = 4/3. Flat elements give their area, 4 or 2. Rows that are inside out
  // expect the same positive value, so the reader has to turn them over. Repeated nodes mark
  // collapsed edges.
  struct {
    int ansystyp, typ;
    std::vector<int> knoten;
    float volumen;
  } const faelle[] = {
      {186, 113, {1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13, 14, 15, 16, 17, 18, 19, 20}, 8},
      {186, 113, {5, 6, 7, 8, 1, 2, 3, 4, 13, 14, 15, 16, 9, 10, 11, 12, 17, 18, 19, 20}, 8},
      {95, 110, {1, 2, 3, 3, 5, 6, 7, 7, 9, 10, 3, 25, 13, 14, 7, 26, 17, 18, 19, 19}, 4},
      {186, 110, {5, 6, 7, 7, 1, 2, 3, 3, 13, 14, 7, 26, 9, 10, 3, 25, 17, 18, 19, 19}, 4},
      {186, 193, {1, 2, 3, 4, 5, 5, 5, 5, 9, 10, 11, 12, 5, 5, 5, 5, 17, 22, 23, 24}, 8 / 3.f},
      {186, 193, {1, 4, 3, 2, 5, 5, 5, 5, 12, 11, 10, 9, 5, 5, 5, 5, 17, 24, 23, 22}, 8 / 3.f},
      {186, 107, {1, 2, 3, 3, 5, 5, 5, 5, 9, 10, 3, 25, 5, 5, 5, 5, 17, 22, 23, 23}, 4 / 3.f},
      {187, 107, {1, 2, 3, 5, 9, 10, 25, 17, 22, 23}, 4 / 3.f},
      {92, 107, {1, 3, 2, 5, 25, 10, 9, 17, 23, 22}, 4 / 3.f},
      {281, 105, {1, 2, 3, 4, 9, 10, 11, 12}, 4},
      {93, 191, {1, 2, 3, 3, 9, 10, 3, 25}, 2},
      {183, 191, {1, 2, 3, 9, 10, 25}, 2},
      {185, 212, {1, 2, 3, 4, 5, 6, 7, 8}, 8},
      {45, 109, {5, 6, 7, 7, 1, 2, 3, 3}, 4},
      {185, 192, {1, 2, 3, 4, 5, 5, 5, 5}, 8 / 3.f},
      {185, 106, {1, 2, 3, 3, 5, 5, 5, 5}, 4 / 3.f},
      {63, 103, {1, 2, 3, 3}, 2},
      {186, 212, {1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13, 14, 15, 16, 17, 18, 19, 0}, 8},  // one mid-side node is missing
      {187, 106, {1, 2, 3, 5}, 4 / 3.f},
  };
  const Testansys archiv;
  for (const auto& f : faelle) {
    SCOPED_TRACE(testing::Message() << f.ansystyp << " " << f.typ);
    archiv.importieren(quader() + formatiert("ET,3,%i\n", f.ansystyp) + elementblock(3, {{7, f.knoten}}));
    ASSERT_EQ(element_anzahl(), 1);
    EXPECT_EQ(elementtyp_lesen(1), f.typ);
    EXPECT_FLOAT_EQ(elementvolumen_bestimmen(f.typ, elementknoten_lesen(1)), f.volumen);
    // The first word of knotenfeld counts those behind it, hence + 1. The nodes of quader already
    // lie halfway between their corners, so taking out the curvature must change nothing if each
    // one was assigned to its own edge.
    const std::vector<int> vorher(knotenfeld, knotenfeld + knotenfeld[0] + 1), nummern = elementnummern(1);
    kruemmung_der_zwischenknoten_entfernen();
    EXPECT_EQ(vorher, std::vector<int>(knotenfeld, knotenfeld + knotenfeld[0] + 1));
    // The rounds build on one another: mode 0 writes the model that was just read back from the
    // file of mode 1.
    for (int modus : {1, 0}) {
      archiv.neu_importieren(modus);
      ASSERT_EQ(element_anzahl(), 1);
      EXPECT_EQ(elementtyp_lesen(1), f.typ);
      EXPECT_EQ(elementnummern(1), nummern);
      EXPECT_EQ(elementnummer_lesen(1), 7);
    }
  }
}

// The third key option with the value 1 means axisymmetry. It arrives by KEYOPT, as the third
// option behind the type in ET, or in the fifth column of an ETBLOCK, and has to act alike in all
// three.
TEST(Ansys, EbeneElementeEinesRotationssymmetrischenModells) {
  const Testansys archiv;
  for (const char* typ : {"ET,2,PLANE183\nKEYOPT,2,3,1\n", "ET,2,183,,,1\n",
                          "ETBLOCK,1,1\n(2i9,19a9)\n        2      183        0        0        1\n"}) {
    archiv.importieren(quader() + typ + "TYPE,2\nEN,1,1,2,3,4,9,10,11,12\nEN,2,1,2,3,3,9,10,3,25");
    ASSERT_EQ(element_anzahl(), 2);
    EXPECT_EQ(elementtyp_lesen(1), 113);
    // The flat quadrilateral becomes a brick whose lower and upper face share their nodes: corners
    // twice, mid-side nodes twice, then the corners again for the upright edges, which have no
    // length.
    EXPECT_EQ(elementnummern(1), (std::vector<int>{1, 2, 3, 4, 1, 2, 3, 4, 9, 10, 11, 12, 9, 10, 11, 12, 1, 2, 3, 4}));
    EXPECT_EQ(elementtyp_lesen(2), 110);
    EXPECT_EQ(propertyname(1), "PSOLID_2");
    EXPECT_EQ(propertyphysik_lesen(1), 0x801);
  }
  archiv.importieren(quader() + "ET,2,PLANE183\nKEYOPT,2,3,0\nTYPE,2\nEN,1,1,2,3,4,9,10,11,12");
  EXPECT_EQ(propertyname(1), "PSHELL_2");
  EXPECT_EQ(propertyphysik_lesen(1), 0x801);
}

TEST(Ansys, MaterialienUndIhreElemente) {
  const Testansys archiv;
  archiv.importieren(std::string(drei_knoten) +
                     "ET,1,181\nMP,EX,1,70000 $ mp,nuxy,1,.33\nMPDATA,R5.0, 1,EX  ,       2, 1, 72000.0,71000.0,70000.0\n"
                     "MPDATA,R5.0, 1,EX  ,       2, 4, 60000.0\nMPDATA,PRXY,2,1,0.25,0.3\nDENS,2,2.7e-9\n"
                     "TYPE,1\nMAT,1\nEN,1,1,2,3,3\nMAT,2\nEN,2,1,2,3,3\nREAL,5\nEN,3,1,2,3,3\n"
                     "MAT,1\nREAL,0\nEN,4,1,2,3,3\nEN,5,1,2,9,9\n");
  ASSERT_EQ(material_anzahl(), 2);
  const float keine = keine_temperatur;
  EXPECT_EQ(materialname(2), "MP_2");
  EXPECT_EQ(gleitwerte(materialwerte_lesen(1, MATERIAL_ELASTIZITAET), 2), (std::vector<float>{70000, 0.33f, keine}));
  EXPECT_EQ(materialwerte_lesen(1, MATERIAL_DICHTE), nullptr);  // what the file does not say is not known
  EXPECT_EQ(materialwerte_lesen(1, MATERIAL_AUSDEHNUNG), nullptr);
  // The table 72000, 71000, 70000, 60000 comes in two MPDATA commands, the second starting at
  // place 4. Only the first value is kept, as with 0.25 for PRXY.
  EXPECT_EQ(gleitwerte(materialwerte_lesen(2, MATERIAL_ELASTIZITAET), 2), (std::vector<float>{72000, 0.25f, keine}));
  EXPECT_EQ(gleitwerte(materialwerte_lesen(2, MATERIAL_DICHTE), 2), (std::vector<float>{2.7e-9f, keine}));
  ASSERT_EQ(element_anzahl(), 4);
  // Elements 2 and 3 differ only in their real constants and still get separate properties; a name
  // that is taken grows by _2. Element 4 with REAL,0 shares the property of element 1, for which
  // no REAL was given. Element 5 is left out, as node 9 does not exist.
  const struct {
    const char* name;
    int material;
  } erwartet[] = {{"PSHELL_1", 1}, {"PSHELL_1_2", 2}, {"PSHELL_1_2_2", 2}, {"PSHELL_1", 1}};
  for (int e = 1; e <= 4; ++e) {
    EXPECT_EQ(propertyname(elementproperty_lesen(e)), erwartet[e - 1].name);
    EXPECT_EQ(propertymaterial_lesen(elementproperty_lesen(e)), erwartet[e - 1].material);
  }
}

TEST(Ansys, DickenDerSchalen) {
  const Testansys archiv;
  // gleitwerte returns each word as a float, so the whole number 5 is expected as the float with
  // the same bits.
  const float punkte = integer2float(5);
  // Set 1 has 12 values, 6 in its first line and 6 in the next. The triangle uses set 3, which is
  // found only if exactly that one continuation line is skipped.
  const std::string block =
      "RLBLOCK,       2,       3,      12,       7\n(2i8,6g16.9)\n(7g16.9)\n"
      "       1      12             0.5             0.0             0.0             0.0             0.0\n"
      "             3.0             3.0             3.0             3.0             3.0             3.0\n"
      "       3       6            0.25\n";
  // Type 63 takes its thickness from the real constants, 181 from section 4, and with nothing
  // given it is 1. One layer of the element's own material shrinks to a plain thickness. Two
  // layers have four words each: thickness, 5, material, angle. The material is a position in the
  // model: number 9 was defined second and becomes 2.
  const struct {
    std::string befehle;
    std::vector<float> werte;
  } faelle[] = {
      {"ET,1,181\n", {1, punkte}},
      {"ET,1,SHELL63\nR,3,0.25,0.5\n", {0.25f, punkte}},
      {"ET,1,63\nR,R5.0,      3,LOC,  1, 0.25,0.0\n", {0.25f, punkte}},
      {"ET,1,63\n" + block, {0.25f, punkte}},
      {"ET,1,181\n" + block + "SECTYPE,4,SHELL,,NAME\nSECDATA,0.75,2,0.0,3\nSECTYPE,5,SHELL\nSECDATA,9.\n", {0.75f, punkte}},
      {"ET,1,63\n" + block + "SECTYPE,4,SHELL\nSECDATA,0.75\n", {0.25f, punkte}},  // takes nothing from a section
      {"ET,1,181\nSECTYPE,4,SHELL\nSECBLOCK,  1\n  0.75, 2, 0.0, 3\n", {0.75f, punkte}},
      {"ET,1,181\nMP,EX,2,1.\nMP,EX,9,2.\nSECTYPE,4,SHELL\nSECBLOCK,2\n 0.75, 9, 45., 3\n 0.5, 2\n",
       {0.75f, punkte, integer2float(2), 45, 0.5f, punkte, integer2float(1), 0}},
  };
  for (const auto& f : faelle) {
    SCOPED_TRACE(f.befehle);
    archiv.importieren(f.befehle + dreieck);
    ASSERT_EQ(property_anzahl(), 1);
    EXPECT_EQ(gleitwerte(propertywerte_lesen(1), 1), f.werte);
    archiv.neu_importieren(1);
    EXPECT_EQ(gleitwerte(propertywerte_lesen(1), 1), f.werte);
  }
}

// Beams along x. The node 3 shows their axis z, which is y here: Iyy resists bending in the plane of x and y.
TEST(Ansys, QuerschnitteUndLageDerBalken) {
  const Testansys archiv;
  // The eight values are area, second moment, product, second moment, torsion constant and a
  // direction. RECT with 2 by 12 gives 24, 12 * 2^3 / 12 = 8, 0, 2 * 12^3 / 12 = 288 and 28.6402.
  // CTUBE turns the radii 2 and 2.5 into radius 2.5 and wall 0.5. Too few data count like no
  // section.
  const struct {
    const char* querschnitt;
    std::vector<float> werte;  // behind the kind
  } faelle[] = {
      {"", {1, 1, 0, 1, 2, 1, 2, 3}},
      {"SECTYPE,4,BEAM,ASEC\nSECDATA,10.,2.,0.5,3.,,4.", {10, 3, -0.5f, 2, 4, 0, 1, 0}},
      {"SECTYPE,4,BEAM,RECT\nSECDATA,2.,12.", {24, 8, 0, 288, 28.6402f, 0, 1, 0}},
      {"SECTYPE,4,BEAM,CSOLID\nSECDATA,2.5,8", {2.5f, 1, 2, 3}},
      {"SECTYPE,4,BEAM,CTUBE\nSECDATA,2.,2.5,8", {2.5f, 0.5f, 1, 2, 3}},
      {"SECTYPE,4,BEAM,I\nSECDATA,2.,2.,3.", {1, 1, 0, 1, 2, 1, 2, 3}},
      {"SECTYPE,4,BEAM,ASEC", {1, 1, 0, 1, 2, 1, 2, 3}},
  };
  for (const auto& f : faelle) {
    SCOPED_TRACE(f.querschnitt);
    // Seen from its first node, beam 1 has node 3 at (0, 3, 0) and beam 2 has it at (-4, 3, 0).
    // Without the part along x both point to y, so one property serves both. R,4,7. must have no
    // effect on the section.
    archiv.importieren(drei_knoten + std::string("N,4,8.,0.,0.\nET,4,BEAM188\nR,4,7.\n") + f.querschnitt + "\n" +
                       elementblock(4, {{1, {1, 2, 3}}, {2, {2, 4, 3}}}));
    for (int runde : {1, 2}) {
      SCOPED_TRACE(runde);
      ASSERT_EQ(element_anzahl(), 2);
      ASSERT_EQ(property_anzahl(), 1);
      EXPECT_EQ(knoten_anzahl(), 3);  // the orientation node is done with
      EXPECT_EQ(elementtyp_lesen(2), 102);
      EXPECT_EQ(elementnummern(2), (std::vector<int>{2, 4}));
      const std::vector<float> werte = gleitwerte(propertywerte_lesen(1), 2);
      ASSERT_EQ(werte.size(), f.werte.size());
      for (std::size_t i = 0; i < werte.size(); ++i) EXPECT_NEAR(werte[i], f.werte[i], 1e-4) << i;
      archiv.neu_importieren(1);
    }
  }
  // Turned differently: another property.
  archiv.importieren(drei_knoten + std::string("N,4,2.,0.,5.\nET,1,188\nSECTYPE,4,BEAM,RECT\nSECDATA,2.,12.\nTYPE,1\nSECNUM,4\n"
                                               "EN,1,1,2,3\nEN,2,1,2,4\nEN,3,1,2\nEN,4,1,2,3"));
  // Node 4 at (2, 0, 5) turns element 2 to z. Element 3 has no third node and adds no third
  // property, and element 4 finds that of element 1 again.
  ASSERT_EQ(property_anzahl(), 2);
  EXPECT_EQ(elementproperty_lesen(2), 2);
  EXPECT_EQ(elementproperty_lesen(4), 1);
  EXPECT_EQ(gleitwerte(propertywerte_lesen(2), 7), (std::vector<float>{0, 0, 1}));
}

// Bricks and tetrahedra of both orders share a property: two types, and each element is what it was.
TEST(Ansys, GemischteOrdnungen) {
  const Testansys archiv;
  const std::string netz = quader() +
                           "ET,1,186\nTYPE,1\nEN,1,1,2,3,4,5,6,7,8\nEMORE,9,10,11,12,13,14,15,16,17,18,19,20\n"
                           "EN,2,1,2,3,3,5,5,5,5\nEMORE,9,10,3,25,5,5,5,5,17,22,23,23\nEN,3,1,2,3,3,5,5,5,5\n";
  // The smaller meshes are cut out of netz: without element 1, then element 3 alone. The quadratic
  // type depends on the rest, 186 with a brick and 187 with tetrahedra only. A linear tetrahedron
  // on its own goes out as 187 and must still come back as 106.
  struct {
    std::string netz;
    std::vector<const char*> typen;
    std::vector<int> elementtypen;  // by their numbers
  } const faelle[] = {
      {netz, {"ET,1,185\n", "ET,2,186\n"}, {113, 107, 106}},
      {netz.substr(0, netz.find("EN,1")) + netz.substr(netz.find("EN,2")), {"ET,1,185\n", "ET,2,187\n"}, {107, 106}},
      {netz.substr(0, netz.find("EN,1")) + "EN,3,1,2,3,3,5,5,5,5", {"ET,1,187\n"}, {106}},
  };
  for (const auto& f : faelle) {
    archiv.importieren(f.netz);
    const std::string text = archiv.geschrieben(1);
    for (const char* typ : f.typen) EXPECT_NE(text.find(typ), std::string::npos) << typ;
    std::vector<std::vector<int>> vorher, nachher;
    for (int e = 1; e <= element_anzahl(); ++e) vorher.push_back(elementnummern(e));
    archiv.neu_importieren(1);
    ASSERT_EQ(element_anzahl(), static_cast<int>(vorher.size()));
    const int erste_nummer = 4 - static_cast<int>(vorher.size());
    nachher.resize(vorher.size());
    for (int e = 1; e <= element_anzahl(); ++e) {
      // The file need not keep the order of the elements, so they are matched by number. The
      // numbers end at 3: with two elements the first is 4 - 2 = 2, and element 3 goes to place 1.
      const std::size_t platz = static_cast<std::size_t>(elementnummer_lesen(e) - erste_nummer);
      nachher[platz] = elementnummern(e);
      EXPECT_EQ(elementtyp_lesen(e), f.elementtypen[platz]);
    }
    EXPECT_EQ(vorher, nachher);
  }
}

// Left to its defaults, ANSYS takes other formulations for the same names of elements.
TEST(Ansys, ElementeSindDortWasSieHierSind) {
  const Testansys archiv;
  const std::string knoten =
      "*NODE\n1, 0., 0., 0.\n2, 1., 0., 0.\n3, 1., 1., 0.\n4, 0., 1., 0.\n5, 0., 0., 1.\n6, 1., 0., 1.\n7, 1., 1., 1.\n"
      "8, 0., 1., 1.\n*MATERIAL, NAME=M\n*ELASTIC\n210000., 0.3\n";
  const struct {
    std::string section, element, typen;
  } faelle[] = {
      {"*SOLID SECTION, MATERIAL=M", "C3D8, ELSET=A\n1, 1, 2, 3, 4, 5, 6, 7, 8", "ET,1,185\n"},  // hardly bends there, either
      {"*SOLID SECTION, MATERIAL=M", "C3D8R, ELSET=A\n1, 1, 2, 3, 4, 5, 6, 7, 8", "ET,1,185\nKEYOPT, 1, 2, 2\n"},
      {"*BEAM SECTION, MATERIAL=M, SECTION=CIRC", "B31, ELSET=A\n1, 1, 2", "ET,1,188\nKEYOPT, 1, 2, 1\nKEYOPT, 1, 3, 3\n"},
      {"*SHELL SECTION, COMPOSITE", "S4, ELSET=A\n1, 1, 2, 3, 4", "ET,1,181\nKEYOPT, 1, 3, 2\n"},
  };
  for (const auto& f : faelle) {
    daten_initialisieren();
    archiv.lesen(knoten + f.section + ", ELSET=A\n1., 3, M\n*ELEMENT, TYPE=" + f.element);
    std::istringstream text(archiv.geschrieben(1));
    std::string typen;
    // Collecting these lines in their order makes a superfluous option fail just like a missing
    // one.
    for (std::string zeile; std::getline(text, zeile);)
      if (zeile.starts_with("ET,") || zeile.starts_with("KEYOPT")) typen += zeile + "\n";
    EXPECT_EQ(typen, f.typen);
  }
}

TEST(Ansys, UnbekannteElementeStoerenNicht) {
  const Testansys archiv;
  std::string kontakt = "EBLOCK,10,,,3\n(15i9)\n";  // other columns
  for (int i = 5; i < 8; ++i)
    kontakt += formatiert("%9i        1        1        1       12        1        2        3        3\n", i);
  const std::vector<int> dreieck = {1, 2, 3, 3};
  // Elements 5 to 7 of the block with other columns, another 7 of type 174, 8 of the undefined
  // type 9 and 10 with only two nodes must all drop out without taking element 9 along.
  archiv.importieren(std::string(drei_knoten) + "ET,1,63\nET,2,174\n" + kontakt + "       -1\n" +
                     elementblock(2, {{7, dreieck}}) + elementblock(9, {{8, dreieck}}) + "!!HMNAME COMP 4711\n" +
                     elementblock(1, {{9, dreieck}, {10, {1, 2}}}));
  ASSERT_EQ(element_anzahl(), 1);
  EXPECT_EQ(elementnummer_lesen(1), 9);
}

// Damaged files must not bring the program down; the test build watches every access.
TEST(Ansys, BeschaedigteArchive) {
  const Testansys archiv;
  std::vector<int> alle(20);
  std::iota(alle.begin(), alle.end(), 1);
  const std::string heil =
      quader() +
      "ET,1,186\nETBLOCK,1,1\n(2i9,19a9)\n        2      188        0\nKEYOPT,1,3,1\nMPDATA,R5.0,1,EX,1,1,7.+4\nR,R5.0,3,1,0.5\n"
      "RLBLOCK,1,1,12,7\n(2i8,6g16.9)\n(7g16.9)\n       1      12             0.5\n             3.0\n"
      "SECTYPE,1,BEAM,RECT\nSECDATA,2.,3.\nSECTYPE,2,SHELL\nSECBLOCK,2\n1.,1,45.,3\n2.\n"
      "NBLOCK,6,SOLID,32,2\n(3i8,6e20.13)\n      31       0       0 1.5000000000000E+00\n      32\nN,R5.3,LOC,-1,\n" +
      elementblock(1, {{7, alle}}) + elementblock(2, {{8, {1, 2, 5}}}) +
      "CM,ALLE,ELEM\nESEL,NONE\nCMBLOCK,TEIL,NODE,3\n(8i10)\n         1        -5        10\n"
      "CERIG,1,2,UXYZ\n*DIM,KNOTEN,,2\nKNOTEN(1)=3,4\nRBE3,1,ALL,KNOTEN,GEWICHTE\nCP,R5.0,3,1,UX,7,8,9\n"
      "CE,R5.0,DEFI,2,1,0.0\nCE,R5.0,NODE,7,UX,1.0,8,UX,-1.0\nD,1,UZ,0.0,,10,3\nF,2,FX,5.\n";
  std::mt19937 zufall(1);
  for (int i = 0; i < 400; ++i) {
    std::string text = heil;
    // Five characters change in each round. The 24 candidates are mostly characters the format
    // itself uses: digits, signs, separators and line ends.
    for (int k = 0; k < 5; ++k) text[zufall() % text.size()] = "0123456789-+*.,$!()= \n\t\xff"[zufall() % 24];
    // A remainder by 1 is 0, so the first 200 rounds keep the full length. The later ones also
    // lose up to size - 1 characters at the end, which leaves at least one.
    archiv.importieren(text.substr(0, text.size() - zufall() % (i < 200 ? 1 : text.size())));
    for (int modus : {0, 1}) EXPECT_EQ(ansysdaten_schreiben(archiv.pfad("neu.cdb"), modus), 1);
  }
  EXPECT_EQ(ansysdaten_einlesen(archiv.pfad("fehlt.cdb")), 0);
  EXPECT_EQ(ansysdaten_schreiben(archiv.pfad("fehlt/neu.cdb"), 1), 0);
}
