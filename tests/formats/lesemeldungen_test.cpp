#include "formats/lesemeldungen.h"

#include <gtest/gtest.h>

#include "formats/nastrandeck.h"
#include "model/element.h"

using namespace korvex;

namespace {

// Empty when the last import has read everything.
std::string liste() {
  const Lesemeldungen m = lesemeldungen_abholen();
  return m.erste.empty() ? "" : m.erste.back();
}

}  // namespace

// One list after an import: what is missing in the model first, each with its place, what does not matter on one line.
TEST(Lesemeldungen, AnImportTellsWhatItHasNotRead) {
  const Testnastran deck;
  lesemeldungen_abholen();  // of other readers
  deck.schreiben("lasten.inc", "GRID,3,,2.,0.,0.\nGRAV,7,,9810.,0.,0.,-1.\n");
  deck.importieren(
      "PARAM,POST,-1\nGRID,1,,0.,0.,0.\nGRID,2,,1.,0.,0.\nMAT8,4,1.,1.\nCELAS2,1,100.,1,1\nCELAS2,2,100.,2,1\n"
      "INCLUDE 'lasten.inc'\nINCLUDE 'fehlt.inc'\nCROD,3,1,1,2\nCROD,4,1,1,99");
  EXPECT_EQ(element_anzahl(), 1);
  const std::string text = liste();
  for (const char* zeile :
       {"\nCELAS2 (ohne dieses Element): 2 mal, zuerst in Zeile 6\n", "fehlt.inc (ohne diese Datei): in Zeile 9\n",
        "\nGRAV (ohne diese Last): in Zeile 2 von lasten.inc\n", "\nMAT8 (mit anderer Steifigkeit): in Zeile 5\n",
        "\nCROD mit fehlenden Knoten (ohne dieses Element): in Zeile 11\n", "\nohne Einfluss auf das Ergebnis: PARAM"})
    EXPECT_NE(text.find(zeile), std::string::npos) << zeile << text;

  deck.importieren("PARAM,POST,-1\nGRID,1,,0.,0.,0.");
  EXPECT_EQ(liste(), "");
}

TEST(Lesemeldungen, ArchivesTellLoadsThatAreOnesAndElementsOfUnknownTypes) {
  const Testnastran deck;
  lesemeldungen_abholen();  // of other readers
  deck.importieren("GRID,1,,0.,0.,0.");
  deck.schreiben("teil.cdb",
                 "/PREP7\nET,1,14\nN,1\nN,2,1.\nACEL,0.0,0.0,0.0\nBFUNIF,TEMP,_TINY\nTYPE,1\nEN,1,1,2\nOMEGA,0.,0.,3.\n");
  modell_importieren(deck.pfad("teil.cdb"));
  EXPECT_EQ(liste(), "Nicht gelesen:\nElementtyp 14 (ohne dieses Element): in Zeile 8\nOMEGA (ohne diese Last): in Zeile 9");
}
