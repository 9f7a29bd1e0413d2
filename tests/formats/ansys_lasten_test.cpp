// Components, rigid regions, couplings, equations, supports and loads of ANSYS archives.
#include <gtest/gtest.h>

#include "formats/ansys_lasten.h"
#include "formats/ansysarchiv.h"
#include "model/knoten.h"
#include "model/mpc.h"
#include "model/property.h"
#include "model/randbedingung.h"
#include "model/sets.h"

using namespace korvex;

namespace {

// Numbers are ten times the index, so that one taken for the other shows up. The squares keep the
// nodes off a straight line: node 40 lies at (4, 16, 1).
std::string knoten(int anzahl) {
  std::string text;
  for (int i = 1; i <= anzahl; ++i) text += formatiert("N,%i,%i,%i,%i\n", 10 * i, i, i * i, i % 3);
  return text;
}

// Node 10 i has the index i; the bricks give the nodes 10 to 80 three degrees of freedom.
const std::string netz = knoten(12) + "ET,1,185\nTYPE,1\nEN,1,10,20,30,40,50,60,70,80\nEN,2,10,20,30,30,50,60,70,70\n";

// A set starts with the count of its members.
std::vector<int> mitglieder(const int* set) { return {set + 1, set + 1 + set[0]}; }

struct Koppelung {
  // The mask has one bit per direction, UX 1, UY 2, UZ 4 up to ROTZ 32; UXYZ is 7 and ALL is 63.
  int typ, maske;
  std::vector<int> knoten;
  // The first node is the reference node and has the weight -1.
  std::vector<float> gewichte;
  bool operator==(const Koppelung&) const = default;
};

std::vector<Koppelung> koppelungen() {
  std::vector<Koppelung> alle;
  for (int m = 1; m <= mpc_anzahl(); ++m) {
    Koppelung k{mpctyp_lesen(m), mpcfreiheitsgrad_lesen(m), {}, {}};
    const int* paare = mpcknoten_lesen(m);
    // paare[0] counts the ints after it, two per node: the index and the bits of the weight. Two
    // nodes give 4, and i runs over 1 and 3.
    for (int i = 1; i < paare[0]; i += 2) {
      k.knoten.push_back(paare[i]);
      k.gewichte.push_back(i2f(&paare[i + 1]));
    }
    alle.push_back(k);
  }
  return alle;
}

std::vector<std::vector<float>> bedingungen() {  // integers as floats too
  std::vector<std::vector<float>> alle;
  for (int i = 1; i <= randbedingungen_anzahl(); ++i) {
    const int* r = randbedingungen_lesen(i);
    std::vector<float>& b = alle.emplace_back();
    // The entries do not say what they are, so the size decides: node indices, directions and
    // types are below 10000, while the bits of a float such as 1.0 make 1065353216. 0 is the same
    // either way. A model with larger indices would need another test.
    for (int k = 1; k <= r[0]; ++k) b.push_back(std::abs(r[k]) < 10000 ? static_cast<float>(r[k]) : i2f(&r[k]));
  }
  return alle;
}

}  // namespace

TEST(Ansyslasten, Komponenten) {
  const Testansys archiv;
  // A negative number ends a range that starts at the number before it, also across a line break:
  // 10, -45 takes the nodes 10 to 40, and 80, -100 takes 80 to 100. Keypoint components give no
  // set.
  archiv.importieren(netz +
                     "CMBLOCK,NSET1   ,NODE,       3  ! users node component definition\n(8i10)\n"
                     "        10       -45       120\n"
                     "CMBLOCK,ESET,ELEMENT,2\n(8i10)\n         1        -2\nCMBLOCK,ANDERES,KP,1\n(8i10)\n         1\n"
                     "CMBLOCK,LANG,NODE,9\n(8i10)\n"
                     "        10        20        30        40        50        60        70        80\n      -100\n"
                     "CM,ALLE,ELEM\nESEL,NONE\nEN,3,10,20,30,40,50,60,70,80\nCM,TEIL,ELEM\n"
                     "ESEL,S,TYPE,,1\nCM,UNKLAR,ELEM\nESEL,ALL\nCM,WIEDER,ELEM\n");
  ASSERT_EQ(knotenset_anzahl(), 2);
  EXPECT_EQ(knotensetname(1), "NSET1");
  // Sets made by CM come before those of CMBLOCK, wherever they stand. TEIL holds just element 3,
  // as a new element joins the selection that ESEL,NONE has emptied. After ESEL,S the selection is
  // not known, so UNKLAR gives no set until ESEL,ALL settles it again.
  const struct {
    const char* name;
    std::vector<int> elemente;
  } elementsets[] = {{"ALLE", {1, 2}}, {"TEIL", {3}}, {"WIEDER", {1, 2, 3}}, {"ESET", {1, 2}}};
  // The second round looks at the model after it was written and read again, which must not change
  // the order of the sets either.
  for (int runde : {1, 2}) {
    SCOPED_TRACE(runde);
    EXPECT_EQ(mitglieder(knotensetknoten_lesen(1)), (std::vector<int>{1, 2, 3, 4, 12}));
    EXPECT_EQ(mitglieder(knotensetknoten_lesen(2)), (std::vector<int>{1, 2, 3, 4, 5, 6, 7, 8, 9, 10}));
    ASSERT_EQ(elementset_anzahl(), 4);
    for (int s = 1; s <= 4; ++s) {
      EXPECT_EQ(elementsetname(s), elementsets[s - 1].name);
      EXPECT_EQ(mitglieder(elementsetelement_lesen(s)), elementsets[s - 1].elemente);
    }
    archiv.neu_importieren(1);
  }
}

TEST(Ansyslasten, StarreBereicheUndKopplungen) {
  const Testansys archiv;
  // Commands with the same reference node and directions make one coupling, and so do CP sets with
  // the same nodes, whose UX and UY add up to mask 3. Node 99 does not exist, and a set that has
  // one node left without it is dropped. A repeated set number continues the set. K1 must not pick
  // up the values of K10, and without weights each node gets 1.
  const struct {
    std::string befehle;
    std::vector<Koppelung> erwartet;
  } faelle[] = {
      {"CERIG,10,20,UXYZ\nCERIG,10,30,UXYZ\nCERIG,10,30,ALL\nCERIG,20,99,ALL\nCERIG,20,40,UX\n",
       {{MPC_RBE2, 7, {1, 2, 3}, {-1, 1, 1}}, {MPC_RBE2, 63, {1, 3}, {-1, 1}}, {MPC_RBE2, 1, {2, 4}, {-1, 1}}}},
      {"CP,R5.0,       3,       1,UX  ,      70,      80,      90\nCP,R5.0,3,2,UY,70,80,90\n"
       "CP,R5.0,2,3,UX,70,80\nCP,R5.0,2,4,UX,70,99\n",
       {{MPC_RBE2, 3, {7, 8, 9}, {-1, 1, 1}}, {MPC_RBE2, 1, {7, 8}, {-1, 1}}}},
      {"CP,R5.0,9,1,ALL,10,20,30,40,50,60,70\nCP,R5.0,9,1,ALL,80,90\nCP,R5.0,9,2,UX,10,20\nCP,4,UZ,10,20\nCP,4,UZ,30\n",
       {{MPC_RBE2, 63, {1, 2, 3, 4, 5, 6, 7, 8, 9}, {-1, 1, 1, 1, 1, 1, 1, 1, 1}}, {MPC_RBE2, 4, {1, 2, 3}, {-1, 1, 1}}}},
      {"*DIM,K1,,3\nK1(1)=10,20\nK1(3)=30\n*DIM,K10,,1\nK10(1)=90\n*DIM,G,,3\nG(1)=1.0,2.0,0.5\n"
       "RBE3,120,UXYZ,K1,G\nRBE3,110,ALL,K1\n",
       {{MPC_RBE3, 7, {12, 1, 2, 3}, {-1, 1, 2, 0.5f}}, {MPC_RBE3, 63, {11, 1, 2, 3}, {-1, 1, 1, 1}}}},
  };
  for (const auto& f : faelle) {
    SCOPED_TRACE(f.befehle);
    archiv.importieren(netz + f.befehle);
    EXPECT_EQ(koppelungen(), f.erwartet);
    archiv.neu_importieren(0);
    EXPECT_EQ(koppelungen(), f.erwartet);
  }
}

// Coupled sets move alike. A reference node that can turn takes the others around with it, which takes a rigid region.
TEST(Ansyslasten, StarrkoerperImBlockformat) {
  const Testansys archiv;
  // Nodes 10 to 80 belong to bricks and cannot turn, so three directions become three CP sets.
  // Node 110 belongs to no brick: there a CERIG is written for each of the two dependent nodes.
  // With rotations alone, three CP sets do again.
  const struct {
    const char *befehle, *befehl;
    int anzahl;
  } faelle[] = {{"CERIG,10,20,UXYZ\nCERIG,10,30,UXYZ\n", "CP,", 3},
                {"CERIG,110,20,UXYZ\nCERIG,110,30,UXYZ\n", "CERIG,", 2},
                {"CERIG,110,20,RXYZ\n", "CP,", 3}};
  for (const auto& f : faelle) {
    archiv.importieren(netz + f.befehle);
    const std::vector<Koppelung> vorher = koppelungen();
    const std::string text = archiv.geschrieben(1);
    int anzahl = 0;
    for (std::size_t i = text.find(f.befehl); i != std::string::npos; i = text.find(f.befehl, i + 1)) ++anzahl;
    EXPECT_EQ(anzahl, f.anzahl) << f.befehle;
    archiv.neu_importieren(1);
    // Reading must join the separate commands to the one coupling they came from.
    EXPECT_EQ(koppelungen(), vorher);
  }
}

// Where the first node of a set belongs to a shell, no rigid region will do.
TEST(Ansyslasten, KopplungssaetzeDrehenNichts) {
  const Testansys archiv;
  archiv.importieren(netz + "ET,2,181\nR,1,2.\nREAL,1\nTYPE,2\nEN,3,90,100,110,120\nCP,1,UY,90,100,10\nCP,2,UY,10,20\n");
  // Node 90 belongs to the shell, so the first set becomes equations: nodes 100 and 10 each move
  // in UY as node 90 does. The second set starts at a brick and stays a coupling with mask 2.
  EXPECT_EQ(koppelungen(), (std::vector<Koppelung>{{MPC_RBE2, 2, {1, 2}, {-1, 1}}}));
  EXPECT_EQ(bedingungen(), (std::vector<std::vector<float>>{{1101, 10, 2, 1, 9, 2, -1}, {1101, 1, 2, 1, 9, 2, -1}}));
}

TEST(Ansyslasten, Gleichungen) {
  const Testansys archiv;
  archiv.importieren(netz +
                     "CE,R5.0,DEFI,       3,       1,  0.00000000    \n"
                     "CE,R5.0,NODE,      70,UX  ,  1.00000000    ,      80,ROTZ, -1.0\nCE,R5.0,NODE,90,UZ,1.e-8\n"
                     "CE,R5.0,DEFI,2,2,0.\nCE,R5.0,NODE,70,UX,1.0,99,UX,-1.0\n"
                     "CE,R5.0,DEFI,2,3,0.\nCE,R5.0,NODE,70,TEMP,1.0,80,UX,-1.0\n"
                     "*DIM,K,,3\nK(1)=10,20,40\nRBE3,120,UXYZ,K\n");
  // After the type come three entries per term: node, direction and coefficient. The direction is
  // a number from 1 to 6 here, not a mask, so ROTZ is 6. The tiny 1e-8 must survive. An equation
  // with a missing node or with TEMP is left out as a whole, not just the term.
  const std::vector<float> gleichung = {R_GLEICHUNG, 7, 1, 1, 8, 6, -1, 9, 3, 1e-8f};
  ASSERT_EQ(bedingungen(), (std::vector<std::vector<float>>{gleichung}));
  // Written straight into the model, since reading drops such an equation; 7 is the direction
  // without a label.
  const int eins = float2integer(1), temperaturen[] = {7, R_GLEICHUNG, 7, 7, eins, 8, 7, eins};  // has no label, and is left out
  randbedingungen_schreiben(temperaturen);
  // The distributing coupling becomes three equations; no number stands for two of them.
  const std::string text = archiv.geschrieben(1);
  // The first and the last place agree if a number stands there at most once.
  for (const char* nummer : {"       1, 0.0", "       2, 0.0", "       3, 0.0", "       4, 0.0"})
    EXPECT_EQ(text.find(nummer), text.rfind(nummer)) << nummer;
  archiv.neu_importieren(1);
  // Three equations from the coupling and the one from the deck.
  ASSERT_EQ(randbedingungen_anzahl(), 4);
  EXPECT_EQ(bedingungen()[3], gleichung);
  EXPECT_EQ(bedingungen()[0][1], 12);
  // This import leaves the equations as they are; they turn into a coupling again when
  // RBE3_AUS_GLEICHUNGEN is passed.
  EXPECT_EQ(kopplungs_anzahl(), 0);
}

// A command holds three terms. More of the same number, or without one, add to it, also when others stand between them.
TEST(Ansyslasten, GleichungenInBefehlen) {
  const Testansys archiv;
  archiv.importieren(
      netz +
      "CE,1,0,50,UX,1,60,UX,-1\nCE,3,0,50,UZ,1,60,UZ,-1,70,UZ,1\nCE,R5.0,DEFI,2,2,0.0\nCE,R5.0,NODE,70,UY,1.0,80,UY,-1.0\n"
      "CE,3,0,80,UZ,-1\nCE,NEXT,0,10,UX,1\nCE,,,20,UX,2\n");
  // The second CE,3 adds a fourth term to the equation, which keeps its place. NEXT opens a new
  // one, and the command without a number goes on with that.
  EXPECT_EQ(bedingungen(), (std::vector<std::vector<float>>{{R_GLEICHUNG, 5, 1, 1, 6, 1, -1},
                                                            {R_GLEICHUNG, 5, 3, 1, 6, 3, -1, 7, 3, 1, 8, 3, -1},
                                                            {R_GLEICHUNG, 7, 2, 1, 8, 2, -1},
                                                            {R_GLEICHUNG, 1, 1, 1, 2, 1, 2}}));
}

// A distributing coupling is written as equations. They become one again, unless some of its directions are missing.
TEST(Ansyslasten, GleichungenWerdenWiederKopplungen) {
  const Testansys archiv;
  const struct {
    const char* richtungen;
    // Mask 0 means that no coupling comes back and the equations stay: three for RXYZ, one for UY.
    int maske, gleichungen;
  } faelle[] = {{"UXYZ", 7, 0}, {"ALL", 63, 0}, {"RXYZ", 0, 3}, {"UY", 0, 1}};
  for (const auto& f : faelle) {
    archiv.importieren(netz + "N,130,2.,5.,1.\nET,9,21\nTYPE,9\nEN,9,130\n*DIM,K,,4\nK(1)=10,20,40,60\nRBE3,130," + f.richtungen +
                       ",K\nCE,R5.0,DEFI,2,9,0.\nCE,R5.0,NODE,70,UX,1.0,80,UX,-1.0\n");
    archiv.geschrieben(1);
    // The model must be empty, or the couplings found below could be those from before the
    // writing. The steps of the import are called one by one here to pass the flag, and the
    // archive has to stay loaded until the couplings are read.
    daten_initialisieren();
    ASSERT_TRUE(ansysdaten_lesen(archiv.pfad("neu.cdb")));
    ansysrbe_einlesen(ansysknoten_einlesen(), RBE3_AUS_GLEICHUNGEN);
    ansysdaten_loeschen();
    std::vector<Koppelung> erwartet;
    if (f.maske) erwartet.push_back({MPC_RBE3, f.maske, {13, 1, 2, 4, 6}, {-1, 1, 1, 1, 1}});
    EXPECT_EQ(koppelungen(), erwartet) << f.richtungen;
    // The one more is the CE between nodes 70 and 80, which is no part of a coupling and must
    // remain.
    EXPECT_EQ(randbedingungen_anzahl(), f.gleichungen + 1) << f.richtungen;
  }
}

TEST(Ansyslasten, LagerUndLasten) {
  const Testansys archiv;
  const struct {
    const char* befehle;
    // Supports hold a mask, point loads a direction number: MZ is 6, while uy and rotz after ux
    // add up to 1 + 2 + 32 = 35. Supports of a node join if their values are equal, but two loads
    // in the same direction both stay. The last TREF counts, even after the load: 122 - 22 = 100
    // for BF, while D,TEMP keeps its 30.
    std::vector<std::vector<float>> erwartet;
  } faelle[] = {
      {"D,50,UX,0\nD,50,UY,0", {{R_VERSCHIEBUNG, 5, 3, 0, 0}}},
      {"D,50,UX,0\nD,50,UY,1.e-5", {{R_VERSCHIEBUNG, 5, 1, 0, 0}, {R_VERSCHIEBUNG, 5, 2, 0, 1e-5f}}},
      {"d,      50,ux  ,  0.25    ,  0.00000000,,,uy,rotz", {{R_VERSCHIEBUNG, 5, 35, 0, 0.25f}}},
      {"D,50,ALL,0.0\nD,60,PRES,1.\nD,99,UX", {{R_VERSCHIEBUNG, 5, 63, 0, 0}}},
      {"D,10,UZ,0.0,,50,20", {{R_VERSCHIEBUNG, 1, 4, 0, 0}, {R_VERSCHIEBUNG, 3, 4, 0, 0}, {R_VERSCHIEBUNG, 5, 4, 0, 0}}},
      {"D,50,TEMP,20.0", {{R_TEMPERATUR, 5, 1, 0, 20}}},
      {"BF,50,TEMP,20.0,,30", {{R_TEMPERATUR, 5, 1, 0, 20}}},
      {"TREF,20\nBF,50,TEMP,122\nTREF,22\nD,40,TEMP,30", {{R_TEMPERATUR, 5, 1, 0, 100}, {R_TEMPERATUR, 4, 1, 0, 30}}},
      {"F,50,MZ,10.5\nF,50,FX,1.5\nF,50,FX,2.5",
       {{R_PUNKTLAST, 5, 6, 0, 10.5f}, {R_PUNKTLAST, 5, 1, 0, 1.5f}, {R_PUNKTLAST, 5, 1, 0, 2.5f}}},
  };
  for (const auto& f : faelle) {
    SCOPED_TRACE(f.befehle);
    archiv.importieren(netz + f.befehle);
    EXPECT_EQ(bedingungen(), f.erwartet);
    archiv.neu_importieren(1);
    EXPECT_EQ(bedingungen(), f.erwartet);
  }
  archiv.importieren(netz + "BF,50,TEMP,20.0");  // solids expand by this alone: a degree of freedom TEMP they have not
  EXPECT_NE(archiv.geschrieben(1).find("BF,       50, TEMP, 20"), std::string::npos);
  // Once the section computes temperatures as well, the same load has to be written as a support.
  propertyphysik_schreiben(1, PHYSIK_STRUKTUR | PHYSIK_TEMPERATUR);
  EXPECT_NE(archiv.geschrieben(1).find("\nD,       50, TEMP, 20"), std::string::npos);
}

// What a program writes has its fields in other places than what a person types, and since 2022 it writes loads in blocks.
TEST(Ansyslasten, GetippteBefehleUndArchive) {
  const Testansys archiv;
  const std::string mitte = netz + "ET,2,181\nTYPE,2\nREAL,3\nEN,3,90,100,110,120\n";
  const std::string folge =
      "CP,R5.0,9,1,UX,10,20,30,40,50,60,70\nCP,R5.0,9,1,UX,80,90\nCE,R5.0,DEFI,2,1,0.\nCE,R5.0,NODE,10,UY,1.,20,UY,-1.\n";
  // Columns are found by their width, as in "UZ-0.123456789E-01" no blank parts them. The second
  // value of a row is not used: node 60 has 1 there, and the plain D command for it gives the same
  // archive.
  const std::string neu =
      mitte +
      "MPDATA,UNBL,1,EX,1,1,70000.\nR,UNBL,3,LOC,1,0.5\nCP,UNBL,9,1,UX,10,20,30,40,50,60,70\nCP,UNBL,9,1,UX,80,90\n"
      "CE,UNBL,DEFI,2,1,0.\nCE,UNBL,NODE,10,UY,1.,20,UY,-1.\n"
      "DBLOCK,       3\n(i9,a6,2(pg16.9))\n       50    UX               0               0\n"
      "       50  ROTY               0               0\n       60    UZ-0.123456789E-01 0.100000000E+01\n       -1\n"
      "FBLOCK,       1\n(i9,a6,2(pg16.9))\n       70    FX-0.250000000E+02               0\n       -1\n"
      "SFEBLOCK,       1,PRES,       2,       2,       0\n(i9,i4,i4,6(pg20.9))\n"
      "        1   3   1         1.500000000         1.500000000         1.500000000         1.500000000\n"
      "        1   3   2         0.000000000         0.000000000         0.000000000         0.000000000\nSFE,END,LOC,-1,\n";
  const std::string lasten = "D,50,UX,0\nD,50,ROTY,0\nD,60,UZ,-0.0123456789\nF,70,FX,-25\n";
  // First as typed, with a whole CP set in one command, then as an archive with R5.0 fields and
  // the set split over two.
  const std::string faelle[] = {
      mitte + "MP,EX,1,70000.\nR,3,0.5\nCP,1,UX,10,20,30,40,50,60,70,80,90\nCE,1,0.,10,UY,1.,20,UY,-1.\n" + lasten +
          "SFE,1,3,PRES,1,1.5\n",
      mitte + "MPDATA,R5.0,1,EX,1,1,70000.\nR,R5.0,3,LOC,1,0.5\n" + folge + lasten + "SFE,1,3,PRES,0,R5.0\n 1.5 1.5 1.5 1.5\n",
  };
  archiv.importieren(neu);
  // The zero supports UX and ROTY of node 50 count as one; with node 60, the force, the pressure
  // and the equation that makes five.
  EXPECT_EQ(bedingungen().size(), 5U);
  // The written text stands for the model, so materials, thickness and couplings are compared
  // along with the loads.
  const std::string erwartet = archiv.geschrieben(1);
  for (const std::string& fall : faelle) {
    archiv.importieren(fall);
    EXPECT_EQ(archiv.geschrieben(1), erwartet);
  }
}
