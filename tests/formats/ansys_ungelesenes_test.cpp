// What an ANSYS archive holds and the model does not: each piece is named with its consequence, and nothing else is.
#include <gtest/gtest.h>

#include "formats/ansysarchiv.h"
#include "formats/genannte.h"
#include "model/element.h"

using namespace korvex;

namespace {

using Namen = std::vector<std::string>;

// Returns the names that this one import has produced. The result of the first call is thrown
// away, since names left over from earlier readers would otherwise appear in the list. The global
// function of the same name is hidden here, hence the :: in front.
Namen genannte(const Testansys& archiv, const std::string& befehle) {
  ::genannte();  // of other readers
  archiv.importieren(befehle);
  return ::genannte();
}

// A cube with edges of 10 and the types, material and real constants on which the cases build. It
// has no elements: definitions that nothing uses must not be named, or the harmless half of each
// case would fail.
const std::string netz =
    "N,1,0,0,0\nN,2,10,0,0\nN,3,10,10,0\nN,4,0,10,0\nN,5,0,0,10\nN,6,10,0,10\nN,7,10,10,10\nN,8,0,10,10\n"
    "ET,1,185\nET,2,181\nET,3,188\nET,4,180\nET,5,182\nET,6,21\nMP,EX,1,210000\nMP,NUXY,1,0.3\nR,7,0.5\nMAT,1\n";

}  // namespace

TEST(AnsysUngelesenes, NurWasEtwasAendert) {
  const Testansys archiv;
  const std::string quader = "TYPE,1\nEN,1,1,2,3,4,5,6,7,8\n";
  const std::string schale = "TYPE,2\nEN,1,1,2,3,4\n", balken = "TYPE,3\nEN,1,1,2\n", stab = "TYPE,4\nEN,1,1,2\n";
  // Each pair differs in as little as possible, so the name can only come from that difference. A
  // second EX table of 5, 5, 5 is constant and passes, while 5, 5, 4 is named, although the last
  // value stands in a command of its own. Node 99 does not exist, yet a load of 0 on it passes
  // too.
  const struct {
    std::string harmlos, mit_wirkung, name;
  } faelle[] = {
      {"MP,EY,1,210000\nMP,EZ,1,210000", "MP,EY,1,210000\nMP,EZ,1,9000", "EY, EZ (mit anderer Steifigkeit)"},
      {"MP,EX,2,5.", "MP,EX,2,5.,-0.1", "EX ueber der Temperatur (mit anderer Steifigkeit)"},
      {"MPDATA,R5.0,2,EX,2,1,5.,5.,\nMPDATA,R5.0,1,EX,2,3,5.", "MPDATA,R5.0,2,EX,2,1,5.,5.,\nMPDATA,R5.0,1,EX,2,3,4.",
       "EX ueber der Temperatur (mit anderer Steifigkeit)"},
      {"TREF,22.\nMP,REFT,1,22.", "TREF,22.\nMP,REFT,1,20.", "REFT"},
      {"ET,7,182\nKEYOPT,7,3,2\nKEYOPT,7,3,3\nTYPE,7\nEN,1,1,2,3,4", "ET,7,182\nKEYOPT,7,3,2\nTYPE,7\nEN,1,1,2,3,4",
       "ebener Dehnungszustand (mit anderer Steifigkeit)"},
      {"ET,7,183,,,2", "ET,7,183,,,2\nTYPE,7\nEN,1,1,2,3,4", "ebener Dehnungszustand (mit anderer Steifigkeit)"},
      {"", "ETBLOCK,1,1\n(2i9,19a9)\n        7      182        0        0        2\nTYPE,7\nEN,1,1,2,3,4",
       "ebener Dehnungszustand (mit anderer Steifigkeit)"},
      {"MPDATA,PRXY,2,1,0.3,0.3", "MPDATA,PRXY,2,1,0.3,0.4", "PRXY ueber der Temperatur (mit anderer Steifigkeit)"},
      {"MPDATA,ALPX,2,1,1.e-5", "MPDATA,ALPX,2,1,1.e-5,2.e-5", "ALPX ueber der Temperatur"},
      {"SECTYPE,1,SHELL\nSECOFFSET,MID\nSECTYPE,2,BEAM,RECT\nSECOFFSET,CENT", "SECTYPE,1,SHELL\nSECOFFSET,BOT",
       "SECOFFSET (mit anderer Steifigkeit)"},
      {"SECTYPE,1,LINK\nSECDATA,5.\nSECCONTROL,0,0", "SECTYPE,1,LINK\nSECDATA,5.\nSECCONTROL,0,1",
       "SECCONTROL (mit anderer Steifigkeit)"},
      {"ENDRELEASE,,-1", "ENDRELEASE,,-1,BALL", "ENDRELEASE (mit anderer Steifigkeit)"},
      {"R,8,2.,2.,0.,2.\nREAL,8\n" + schale, "R,8,2.,2.,3.,2.\nREAL,8\n" + schale,
       "Schale mit ungleicher Dicke (mit anderer Steifigkeit)"},
      {quader + "SFE,1,1,PRES,1,5.,,5.,5.", quader + "SFE,1,1,PRES,1,0.,0.,5.,5.", "SFE mit ungleichem Druck (ohne diese Last)"},
      {"REAL,7\n" + schale + "SFE,1,1,PRES,0,R5.0\n 5. 5. 5. 5.", "REAL,7\n" + schale + "SFE,1,1,PRES,0,R5.0\n 0. 0. 5. 5.",
       "SFE mit ungleichem Druck (ohne diese Last)"},
      {"REAL,7\n" + schale, schale, "Schale ohne Dicke (mit anderer Steifigkeit)"},
      {"TYPE,5\nEN,1,1,2,3,4", "SECTYPE,1,BEAM,HATS\nSECDATA,1.,1.,1.,1.,1.,1.,1.,1.,1.\nSECNUM,1\n" + balken,
       "SECTYPE HATS (mit anderer Steifigkeit)"},  // a plane element without a thickness has 1 there too
      {"REAL,7\n" + stab, stab, "Stab ohne Querschnitt (mit anderer Steifigkeit)"},
      {"SECTYPE,1,BEAM,T\nSECDATA,9.,9.,1.,1.\nSECNUM,1\n" + balken, balken, "Balken ohne Querschnitt (mit anderer Steifigkeit)"},
      {"TYPE,6\nEN,1,8", "TYPE,6\nREAL,7\nEN,1,8", "MASS21 (ohne diese Masse)"},
      {"TYPE,1\nEN,1,1,2,3,3,5,5,5,5", "TYPE,1\nEN,1,1,2,3,4,5,6,7,1", "EN mit doppelten Knoten (ohne dieses Element)"},
      {"F,5,FX,0.\nF,99,FX,0.", "F,5,HEAT,3.", "F HEAT (ohne diese Last)"},
      {"F,5,FZ,1.5e2", "F,5,FZ,LAST", "F LAST (ohne diese Last)"},
      {"D,5,UY", "D,5,UY,%WEG%", "D %WEG% (ohne dieses Lager)"},
      {quader + "SFE,1,1,PRES,1,5.", quader + "SFE,1,1,PRES,1,%P%", "SFE %P% (ohne diese Last)"},
      {"TYPE,5\nEN,1,1,2,3,4\nSFE,1,1,PRES,1,5.", "ET,7,183\nTYPE,7\nEN,1,1,2,3,4,5,6,7,8\nSFE,1,1,PRES,1,5.",
       "SFE PRES (ohne diese Last)"},  // an edge
      {"D,5,ALL,0.\nD,1,UX,0.,,99", "D,ALL,UX,0.", "D ALL (ohne dieses Lager)"},
      {quader + "SFEBLOCK,1,PRES,1\n(i9,i4,i4,6(pg20.9))\n        1   1   2                  0.\n-1",
       quader + "SFEBLOCK,1,PRES,1\n(i9,i4,i4,6(pg20.9))\n        1   1   2                  5.\n-1",
       "SFE PRES (ohne diese Last)"},  // an imaginary part
      {"", "GESTERNBLOCK,1\n(i9)\n        1\n", "GESTERNBLOCK"},
      {"", "EN,R5.5,ATTR,2,1,1,1,1,0,0,0,0,1\nEN,R5.5,NODE,1,2\n", "EN R5.5 (ohne dieses Element)"},
      {"CP,1,UX,5,6", "CP,1,TEMP,5,6", "CP TEMP (ohne dieses Element)"},
      {"CE,1,0.,5,UX,1.,6,UX,-1.", "CE,1,0.5,5,UX,1.,6,UX,-1.", "CE mit einer Konstanten (ohne diese Last)"},
  };
  for (const auto& f : faelle) {
    SCOPED_TRACE(f.mit_wirkung);
    // The comparison is with the whole list: the harmless text must yield nothing at all, and the
    // other one exactly one name, without further names in its wake.
    EXPECT_EQ(genannte(archiv, netz + f.harmlos), Namen());
    EXPECT_EQ(genannte(archiv, netz + f.mit_wirkung), Namen{f.name});
  }
}

// The numbers from 71 on are those of nothing, until they are defined.
TEST(AnsysUngelesenes, NummernDieNichtsHat) {
  const Testansys archiv;
  // One number for each kind of reference: node 71 for EN, 72 for EBLOCK, 73 for the direction of
  // a beam, 74 to 79 for couplings, equations, loads and supports, and element 80 for the
  // pressure. The nodes 1 to 8 exist, so the missing number alone decides.
  const std::string befehle =
      netz + "SECTYPE,1,BEAM,RECT\nSECDATA,1.,2.\nSECNUM,1\nTYPE,1\nEN,1,1,2,3,4,5,6,7,8\nEN,2,1,2,3,4,5,6,7,71\n" +
      elementblock(1, {{3, {1, 2, 3, 4, 5, 6, 7, 72}}}) +
      "TYPE,3\nEN,4,1,2,73\nCERIG,5,74,ALL\n*DIM,K,,2\nK(1)=6,75\nRBE3,5,ALL,K\nCP,1,UX,6,76\n"
      "CE,R5.0,DEFI,2,2,0.0\nCE,R5.0,NODE,7,UY,1.0,77,UY,-1.0\nCE,3,0,7,UX,1.0,77,UX,-1.0\n"
      "F,78,FZ,100\nD,79,ALL,0\nSFE,80,1,PRES,1,2.0\n";
  // Two equations lack node 77, but their name appears once. The order belongs to the check and is
  // not that of the commands: D comes before F, and the beam without its direction comes last.
  // That beam itself stays, so its consequence is another stiffness and not a missing element.
  EXPECT_EQ(genannte(archiv, befehle),
            (Namen{"EN mit fehlenden Knoten (ohne dieses Element)", "EBLOCK mit fehlenden Knoten (ohne dieses Element)",
                   "CERIG mit fehlenden Knoten (ohne dieses Element)", "RBE3 mit fehlenden Knoten (ohne dieses Element)",
                   "CP mit fehlenden Knoten (ohne dieses Element)", "CE mit fehlenden Knoten (ohne dieses Element)",
                   "D mit fehlenden Knoten (ohne dieses Lager)", "F mit fehlenden Knoten (ohne diese Last)",
                   "SFE mit fehlendem Element (ohne diese Last)", "EN mit fehlenden Knoten (mit anderer Steifigkeit)"}));
  // The definitions are put behind the commands that use them, and now nothing may be named. A
  // reader therefore can't judge a reference when it meets it, only once the whole archive is
  // known. TYPE,1 is needed again because the beam has left TYPE,3 in force.
  std::string fehlende = "TYPE,1\nEN,80,1,2,3,4,5,6,7,8\n";
  for (int k = 71; k <= 79; ++k) fehlende += formatiert("N,%i,%i.,1.,22.\n", k, k);
  EXPECT_EQ(genannte(archiv, befehle + fehlende), Namen());
}
