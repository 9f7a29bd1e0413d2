/*
 * Tells from two constant tables whether a keyword, or one parameter field of a keyword, changes
 * the model. A keyword must match its entry exactly, while a field is put in capitals and compared
 * by its beginning. Some answers also depend on other blocks of the deck: damping on *STATIC,
 * expansion on temperatures. The blocks must therefore be known before either function is asked.
 * Both only return the answer and leave the message to the caller.
 */
#include "formats/abaqus_fremdwoerter.h"

#include <algorithm>

#include "formats/abaqus_token.h"
#include "model/text.h"

namespace korvex {

namespace {

// clang-format off
constexpr std::string_view fremde_modellkeywords[] = {
    // nodes, elements and where they stand
    "*NGEN", "*NFILL", "*NCOPY", "*NMAP", "*ELGEN", "*ELCOPY", "*INSTANCE", "*IMPERFECTION", "*TRANSFORM", "*TRANSFORMF",
    "*NODAL THICKNESS", "*NORMAL", "*MODEL CHANGE", "*SUBMODEL", "*CYCLIC SYMMETRY MODEL", "*SUPER ELEMENT", "*USER ELEMENT",
    // sections and elements with values of their own
    "*MEMBRANE SECTION", "*BEAM GENERAL SECTION", "*FRAME SECTION", "*COHESIVE SECTION", "*GASKET SECTION", "*SURFACE SECTION",
    "*CONNECTOR SECTION", "*FLUID SECTION", "*SPRING", "*DASHPOT", "*GAP", "*ROTARY INERTIA", "*NONSTRUCTURAL MASS",
    "*REBAR", "*REBAR LAYER",
    // constraints
    "*MPC", "*RIGID BODY", "*PRE-TENSION SECTION", "*EMBEDDED ELEMENT", "*SHELL TO SOLID COUPLING", "*DISTRIBUTING COUPLING",
    "*CONTACT PAIR", "*CONTACT INCLUSIONS", "*CLEARANCE", "*CONNECTOR MOTION", "*CONNECTOR LOAD", "*RELEASE",
    // material laws
    "*HYPERFOAM", "*CREEP", "*VISCOELASTIC", "*VISCOUS", "*CYCLIC HARDENING", "*DEFORMATION PLASTICITY", "*DRUCKER PRAGER",
    "*MOHR COULOMB", "*CAP PLASTICITY", "*CRUSHABLE FOAM", "*CAST IRON PLASTICITY", "*CONCRETE", "*CONCRETE DAMAGED PLASTICITY",
    "*NO TENSION", "*NO COMPRESSION", "*USER MATERIAL", "*RATE DEPENDENT", "*POTENTIAL",
    // loads and the state at the start
    "*INITIAL CONDITIONS", "*DSLOAD", "*CFLUX", "*DFLUX", "*DSFLUX", "*FILM", "*SFILM", "*RADIATE", "*SRADIATE", "*FIELD",
    "*BASE MOTION", "*PRE-TENSION", "*CHANGE FRICTION", "*CHANGE PLASTIC", "*CHANGE SOLID SECTION",
    // other computations
    "*BUCKLE", "*VISCO", "*HEAT TRANSFER", "*COUPLED TEMPERATURE-DISPLACEMENT", "*UNCOUPLED TEMPERATURE-DISPLACEMENT",
    "*STEADY STATE DYNAMICS", "*COMPLEX FREQUENCY", "*RESPONSE SPECTRUM", "*SUBSTRUCTURE GENERATE", "*GREEN", "*SENSITIVITY"};
// clang-format on

struct Angabe {
  // `anfang` must be in capitals, since the field is capitalised before the comparison. It covers
  // every longer word with that beginning, so a very short one takes in much.
  std::string_view keyword, anfang;
};
// One row for each pair, so a keyword with several such parameters stands here several times. The
// order of the rows is free, because a single match settles the answer.
constexpr Angabe fremde_modellangaben[] = {{"*EXPANSION", "ZERO="},
                                           {"*SHELL SECTION", "OFFSET="},
                                           {"*SHELL GENERAL SECTION", "OFFSET="},
                                           {"*BEAM SECTION", "OFFSET"},
                                           {"*SHELL SECTION", "NODAL THICK"},
                                           {"*SHELL SECTION", "SHELL THICK"},
                                           {"*SHELL SECTION", "SYMMETRIC"},  // half of the layers
                                           {"*AMPLITUDE", "SHIFTX="},
                                           {"*AMPLITUDE", "SHIFTY="},
                                           {"*ORIENTATION", "SYSTEM=C"},
                                           {"*ORIENTATION", "SYSTEM=S"},
                                           {"*ORIENTATION", "SYSTEM=Z"},
                                           {"*COUPLING", "ORIENTATION"},
                                           {"*TIE", "CYCLIC SYMMETRY"},
                                           {"*TIE", "MULTI HARMONIC"},
                                           {"*NSET", "ELSET="},
                                           {"*BOUNDARY", "SUBMODEL"},
                                           {"*CLOAD", "SUBMODEL"},
                                           {"*TEMPERATURE", "FILE="},
                                           {"*CLOAD", "CYCLIC SYMMETRY"},
                                           {"*CLOAD", "SECTOR"},
                                           {"*DLOAD", "GRAV"},  // ", GRAV, 9810., ..." means the whole model there
                                           {"*DLOAD", "CENTRIF"},
                                           {"*DLOAD", "B"},  // BX, BY, BZ
                                           {"*BOUNDARY", "FIXED"}};

bool deck_hat_temperaturen() {
  // A *BOUNDARY block gives temperatures by its TYPE parameter. The value is capitalised first, so
  // "TYPE=Temperature" counts as well; a block without TYPE does not.
  const auto gibt_temperaturen = [](int block) {
    return std::ranges::any_of(parameterfelder(keywordzeile(block)), [](std::string_view feld) {
      return feld.starts_with("TYPE") && grossbuchstaben(parameterwert(feld)).starts_with("TEMPERATURE");
    });
  };
  return !abaqusbloecke("*TEMPERATURE").empty() || std::ranges::any_of(abaqusbloecke("*BOUNDARY"), gibt_temperaturen);
}

}  // namespace

// Damping says nothing to a body at rest.
bool fremdes_keyword_aendert_das_modell(std::string_view keyword) {
  // One *STATIC block anywhere in the deck is enough to make damping harmless. Both words are kept
  // out of the table because their answer is not fixed.
  if (keyword == "*DAMPING" || keyword == "*MODAL DAMPING") return abaqusbloecke("*STATIC").empty();
  return std::ranges::find(fremde_modellkeywords, keyword) != std::end(fremde_modellkeywords);
}

bool fremde_angabe_aendert_das_modell(std::string_view keyword, std::string_view feld) {
  // This has to come before the table, where the row for ZERO= would match whatever the
  // temperatures are.
  if (keyword == "*EXPANSION" && !deck_hat_temperaturen()) return false;  // nothing stretches
  float wert;
  // A value that reads as the number zero means no change: "SHIFTX=0." ends here, "SHIFTX=2." goes
  // on to the table. `wert` has no value of its own before, so it is looked at only after a
  // successful read.
  if (floatwert_lesen(parameterwert(feld), &wert) == 0 && wert == 0) return false;
  // Keyword and beginning must fit in the same row: "OFFSET=0.5" is found for *SHELL SECTION but
  // not for *TIE.
  return std::ranges::any_of(
      fremde_modellangaben, [&](const Angabe& a) { return a.keyword == keyword && grossbuchstaben(feld).starts_with(a.anfang); });
}

}  // namespace korvex
