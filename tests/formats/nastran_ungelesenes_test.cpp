// What a bulk-data deck holds and the model does not: each piece is named with its consequence, and nothing else is.
#include "formats/nastran_ungelesenes.h"

#include <gtest/gtest.h>

#include "formats/genannte.h"
#include "formats/nastrandeck.h"
#include "model/material.h"

using namespace korvex;

namespace {

// The first call empties the list, so the second returns just what this import has named. The
// leading :: is needed because this overload hides the one without arguments inside the namespace.
std::vector<std::string> genannte(const Testnastran& deck, const std::string& karten) {
  ::genannte();  // of other readers
  deck.importieren(karten);
  return ::genannte();
}

// Nodes 1 to 4 and 5 to 8 are the lower and upper side of a cube with edges of 1, and material 1
// is the one material. The last line break lets a case append its cards directly.
const std::string netz =
    "GRID,1,,0.,0.,0.\nGRID,2,,1.,0.,0.\nGRID,3,,1.,1.,0.\nGRID,4,,0.,1.,0.\nGRID,5,,0.,0.,1.\nGRID,6,,1.,0.,1.\n"
    "GRID,7,,1.,1.,1.\nGRID,8,,0.,1.,1.\nMAT1,1,210000.,,0.3\n";

}  // namespace

TEST(NastranUngelesenes, FelderNurWennSieEtwasAendern) {
  const Testnastran deck;
  // The harmless card gives the default, a zero or a value that agrees with the others, so nothing
  // may be named. The other card differs in one point and must yield exactly one name. Two PCOMP
  // layers of 0.5 are 1 thick, so Z0 = -0.5 is the default, and with SYM they are 2 thick and -1
  // is. For E = 210000 and NU = 0.3 the shear modulus is 210000 / 2.6 = 80769, which 40000
  // contradicts. The RBE3 components 13 and 2 add up to 123 for nodes 4 and 5, while 1 alone does
  // not.
  const struct {
    const char *harmlos, *mit_wirkung, *name;
  } faelle[] = {
      {"PSHELL,1,1,2.", "PSHELL,1,1,2.,7", "PSHELL MID2 (mit anderer Steifigkeit)"},
      {"PSHELL,1,1,2.,1,1.,1", "PSHELL,1,1,2.,1,1.5,1", "PSHELL 12I/T**3 (mit anderer Steifigkeit)"},
      {"PSHELL,1,1,2.,1,,1,,0.", "PSHELL,1,1,2.,1,,1,,1.-6", "PSHELL NSM (ohne diese Masse)"},
      {"CQUAD4,1,1,1,2,3,4,0.,0.", "CQUAD4,1,1,1,2,3,4,0.,.5", "CQUAD4 ZOFFS (mit anderer Steifigkeit)"},
      {"CTRIA3,1,1,1,2,3,30.", "CTRIA3,1,1,1,2,3,,.5", "CTRIA3 ZOFFS (mit anderer Steifigkeit)"},
      {"CQUAD8,1,1,1,2,3,4,5,6\n,7,8", "CQUAD8,1,1,1,2,3,4,5,6\n,7,8,,,,,,.5", "CQUAD8 ZOFFS (mit anderer Steifigkeit)"},
      {"CTRIA6,1,1,1,2,3,4,5,6", "CTRIA6,1,1,1,2,3,4,5,6\n,,.5", "CTRIA6 ZOFFS (mit anderer Steifigkeit)"},
      {"CQUAD4,1,1,1,2,3,4\n,,,2.,2.,2.,2.", "CQUAD4,1,1,1,2,3,4\n,,,2.,2.,3.,3.",
       "CQUAD4 mit ungleicher Dicke (mit anderer Steifigkeit)"},
      // One layer of 0.5 and one that has the same thickness: the lower side lies 0.5 below the nodes.
      {"PCOMP,1,-0.5\n,1,0.5,0.,,1,,90.", "PCOMP,1,0.\n,1,0.5,0.,,1,,90.", "PCOMP Z0 (mit anderer Steifigkeit)"},
      {"PCOMP,1,-1.,,,,,,SYM\n,1,0.5,0.,,1,,90.", "PCOMP,1,,,,,,,MEM\n,1,0.5,0.,,1,,90.", "PCOMP LAM (mit anderer Steifigkeit)"},
      {"PCOMP,1\n,1,0.5", "PCOMP,1,,1.-6\n,1,0.5", "PCOMP NSM (ohne diese Masse)"},
      {"PBAR,1,1,1.,1.,1.,1.\n,\n,0.,,", "PBAR,1,1,1.,1.,1.,1.\n,\n,0.8", "PBAR K1 (mit anderer Steifigkeit)"},
      {"PBAR,1,1,1.,1.,1.,1.", "PBAR,1,1,1.,1.,1.,1.\n,\n,,0.8", "PBAR K2 (mit anderer Steifigkeit)"},
      {"PBAR,1,1,1.,1.,1.,1.", "PBAR,1,1,1.,1.,1.,1.,1.-6", "PBAR NSM (ohne diese Masse)"},
      {"PBEAM,1,1,4.,1.,2.,0.,3.\n,1.,1.\n,YES,1.,4.,,2.", "PBEAM,1,1,4.,1.,2.,0.,3.\n,1.,1.\n,YES,1.,4.,,1.",
       "PBEAM X/XB (mit anderer Steifigkeit)"},
      {"PBEAM,1,1,4.,1.,2.,0.,3.", "PBEAM,1,1,4.,1.,2.,0.,3.,1.-6", "PBEAM NSM (ohne diese Masse)"},
      {"PBEAM,1,1,4.,1.,2.,0.,3.\n,\n,0.,0.", "PBEAM,1,1,4.,1.,2.,0.,3.\n,\n,0.8,0.", "PBEAM K1 (mit anderer Steifigkeit)"},
      {"PBEAM,1,1,4.,1.,2.,0.,3.\n,1.,1.\n,YES,1.\n,1.,1.\n,0.,0.", "PBEAM,1,1,4.,1.,2.,0.,3.\n,1.,1.\n,YES,1.\n,1.,1.\n,0.,0.8",
       "PBEAM K2 (mit anderer Steifigkeit)"},
      {"PBEAML,1,1,,BAR\n,1.,2.,0.,NO,0.5,,2.,0.\n,YES,1.,1.,2.", "PBEAML,1,1,,BAR\n,1.,2.,0.,NO,0.5,,2.,0.\n,YES,1.,1.,3.",
       "PBEAML X/XB (mit anderer Steifigkeit)"},
      {"PBEAML,1,1,,I\n,9.,4.,4.,1.,1.,1.", "PBEAML,1,1,,I\n,9.,4.,5.,1.,1.,1.", "PBEAML I (mit anderer Steifigkeit)"},
      {"PBARL,1,1,,T\n,9.,9.,1.,1.", "PBEAML,1,1,,T\n,9.,9.,1.,1.", "PBEAML T (mit anderer Steifigkeit)"},
      {"PBEAM,1,1,4.,1.,2.,0.,3.\n,\n,\n,,,,,0.,0.", "PBEAM,1,1,4.,1.,2.,0.,3.\n,\n,\n,,,,,0.,2.5",
       "PBEAM N1/N2 (mit anderer Steifigkeit)"},
      {"PBEAML,1,1,,ROD\n,1.,0.", "PBEAML,1,1,,ROD\n,1.,1.-6", "PBEAML NSM (ohne diese Masse)"},
      {"PBARL,1,1,,BOX\n,9.,9.,1.,1.,0.", "PBARL,1,1,,BOX\n,9.,9.,1.,1.,1.-6", "PBARL NSM (ohne diese Masse)"},
      {"PSHELL,1,1,2.,1", "MAT8,2,9.,9.", "MAT8 (mit anderer Steifigkeit)"},
      {"PSOLID,1,1", "PSOLID,1,2", "PSOLID mit fehlendem Material (mit anderer Steifigkeit)"},
      {"PCOMP,1\n,1,0.5", "PCOMP,1\n,2,0.5", "PCOMP mit fehlendem Material (mit anderer Steifigkeit)"},
      {"PROD,1,1,4.", "PROD,1,1,4.,,,1.-6", "PROD NSM (ohne diese Masse)"},
      {"MAT1,2,210000.,80769.,0.3", "MAT1,2,210000.,40000.,0.3", "MAT1 G (mit anderer Steifigkeit)"},
      {"MAT1,2,210000.,80000.", "MAT1,2,210000.,60000.", "MAT1 G (mit anderer Steifigkeit)"},
      {"RBE3,5,,1,123,1.,123,2,3\n,1.,13,4,5\n,1.,2,4,5", "RBE3,5,,1,123,1.,123,2,3\n,1.,1,4,5",
       "RBE3 mit einzelnen Richtungen (mit anderer Steifigkeit)"},
      {"PARAM,WTMASS,0.00259", "CONM2,9,1,,1.-3", "CONM2 (ohne diese Masse)"},
  };
  for (const auto& f : faelle) {
    SCOPED_TRACE(f.mit_wirkung);
    // The harmless deck runs first, with the same nodes and material. A name in the second import
    // can therefore come only from the card that differs.
    EXPECT_EQ(genannte(deck, netz + f.harmlos), std::vector<std::string>());
    EXPECT_EQ(genannte(deck, netz + f.mit_wirkung), std::vector<std::string>{f.name});
  }
}

// What was held or preferred at the import goes out as a whole: it is named once, not at each import.
TEST(NastranUngelesenes, ExportierteMaterialienSindEindeutig) {
  const Testnastran deck;
  // E / (2 G) - 1 gives 0.3125 for the first card, which is kept silently. The second gives 0.75,
  // which is held at 0.49 and named. The third has a G that doesn't fit its NU; NU is kept and the
  // card is named.
  const struct {
    const char* karte;
    float nu;
    std::size_t genannt;
  } faelle[] = {
      {"MAT1,1,210000.,80000.", 0.3125f, 0}, {"MAT1,1,210000.,60000.", 0.49f, 1}, {"MAT1,1,210000.,40000.,0.3", 0.3f, 1}};
  for (const auto& f : faelle) {
    SCOPED_TRACE(f.karte);
    EXPECT_EQ(genannte(deck, f.karte).size(), f.genannt);
    // The first pass checks the model as imported, the second writes it out and reads it back. The
    // order matters, since the second import replaces the model that the export needs.
    for (const bool exportiert : {false, true}) {
      if (exportiert) {
        ASSERT_EQ(nastrandaten_schreiben(deck.pfad("neu.dat")), 1);
        // The exported card has to agree with itself. If it still carried the old G, the same
        // message would come back with each round of export and import.
        EXPECT_EQ(genannte(deck, dateiinhalt(deck.pfad("neu.dat"))), std::vector<std::string>());
      }
      EXPECT_EQ(gleitwerte(materialwerte_lesen(1, MATERIAL_ELASTIZITAET), 2),
                (std::vector<float>{210000, f.nu, keine_temperatur}));
    }
  }
}

// The numbers from 71 on are those of nothing, until they are defined.
TEST(NastranUngelesenes, NummernDieNichtsHat) {
  const Testnastran deck;
  // The text stops in the middle of the last PLOAD4, and the digit appended below decides which
  // side it means. Corners 5 and 6 are neighbours and mark no side of the CHEXA, while 5 and 7 lie
  // across the upper one. The number 70 is used twice, as a system by CORD2R 2 and as a node by
  // CORD1R 3.
  const std::string karten =
      netz +
      "GRID,9,,5.,5.,20.\nGRID,10,71,0.,0.,50.\nCHEXA,1,1,1,2,3,4,5,6\n,7,8\nCBAR,2,2,9,10,72\nPSOLID,1,1\nPBAR,2,1,1.,1.,1.,1.\n"
      "CORD2R,2,70,0.,0.,0.,0.,0.,1.\n,1.,0.,0.\nCORD1R,3,1,2,70\n"
      "SPC1,1,123,1,2,3,4\nSPC1,1,123,1,THRU,4\nSPC1,1,123,1,73\nSPC,1,74,123,0.\nRBE2,11,9,123456,5,6,75\n"
      "RBE3,12,,9,123,1.,123,7,8\n,76\nRBAR,13,9,77,123456\nMPC,1,5,1,1.,78,1,-1.\nFORCE,1,79,,1.,0.,0.,1.\n"
      "FORCE,1,9,80,1.,0.,0.,1.\nMOMENT,1,81,,1.,0.,0.,1.\nPLOAD4,1,82,5.,,,,5,7\nPLOAD4,1,1,5.,,,,5,";
  // The names are compared in order: lost elements first, then supports, loads and changed
  // stiffness, not the order of the cards. FORCE and PLOAD4 appear twice because two different
  // things are missing, a node and a system, or an element and a side.
  EXPECT_EQ(genannte(deck, karten + "6"),
            (std::vector<std::string>{
                "RBE2 mit fehlenden Knoten (ohne dieses Element)", "RBE3 mit fehlenden Knoten (ohne dieses Element)",
                "RBAR mit fehlenden Knoten (ohne dieses Element)", "MPC mit fehlenden Knoten (ohne dieses Element)",
                "SPC1 mit fehlenden Knoten (ohne dieses Lager)", "SPC mit fehlenden Knoten (ohne dieses Lager)",
                "FORCE mit fehlenden Knoten (ohne diese Last)", "FORCE mit fehlendem System (ohne diese Last)",
                "MOMENT mit fehlenden Knoten (ohne diese Last)", "PLOAD4 mit fehlendem Element (ohne diese Last)",
                "PLOAD4 mit fehlender Seite (ohne diese Last)", "GRID mit fehlendem System (mit anderer Steifigkeit)",
                "CORD2R mit fehlendem System (mit anderer Steifigkeit)", "CORD1R mit fehlenden Knoten (mit anderer Steifigkeit)",
                "CBAR mit fehlenden Knoten (mit anderer Steifigkeit)"}));
  // The 7 completes the last PLOAD4, and element 82 is the one that the PLOAD4 before it asks for.
  std::string fehlende = "7\nCHEXA,82,1,1,2,3,4,5,6\n,7,8\n";
  // Nodes 70 to 81 cover the missing nodes, and systems 70, 71 and 80 the missing systems. The
  // cards stay the same and nothing may be named any more, which shows that the names above came
  // from the missing numbers alone.
  for (int k = 70; k <= 81; ++k) fehlende += formatiert("GRID,%i,,%i.,1.,2.\n", k, k);
  for (const int s : {70, 71, 80}) fehlende += formatiert("CORD2R,%i,,0.,0.,0.,0.,0.,1.\n,1.,0.,0.\n", s);
  EXPECT_EQ(genannte(deck, karten + fehlende), std::vector<std::string>());
}
