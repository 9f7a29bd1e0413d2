/*
 * Plays the dialogs that make, change and delete node and element sets, and checks what they leave
 * in the stores, the tree and the messages. A case builds a small grid, then hands over a list of
 * widget actions; lambdas between them look at the model at that point of the run. Most cases go
 * through spielen, which plays the list in German and in English and returns the German messages
 * for the last comparison. The file case queues a path before each direct call of export or
 * import. Sets are numbered from 1 in the order they were written, and conditions refer to them by
 * that number.
 */
#include <unistd.h>

#include <filesystem>

#include "dateiinhalt.h"
#include "model/anforderung.h"
#include "model/knoten.h"
#include "model/pruefnetz.h"
#include "model/randbedingung.h"
#include "model/sets.h"
#include "viewer/dateien.h"
#include "viewer/setdateien.h"
#include "viewer/spieler.h"

namespace korvex {
namespace {

struct Setbearbeitung : Spieler {};

// Copies the members in stored order without sorting, so the expected lists below also check the
// order: 9, 1, 2 is not the same as 1, 2, 9.
std::vector<int> mitglieder(Speicherart art, int set) {
  const std::span<const int> m = zaehlinhalt(setmitglieder(speicher[art], set));
  return {m.begin(), m.end()};
}

// Refused names keep the picks; what was picked twice is in the set once.
TEST_F(Setbearbeitung, NeuerKnotenset) {
  const auto netz = [] {
    Pruefnetz().gitter(104, 3, 1);
    knotenset_schreiben("FEST");
    knotensetknoten_schreiben(1);
  };
  // The first three OKs are refused, for want of nodes, of a name and of a new name, and the
  // dialog stays open with its picks. 5:3 counts as 3, 4, 5; with 2 and the repeated 4 the set
  // becomes 2, 3, 4, 5.
  const Spiel spiel =
      spielen(netz, {"TI_Knotenset", "MI_Knotenset1Neu", "BT_MenuSpeichern", "EY_Knotenauswahl = 5:3", "EY_Knotenauswahl = 2 4",
                     "CB_KnotensetAnzeige", "EY_KnotensetName = ", "BT_MenuSpeichern", "EY_KnotensetName = FEST",
                     "BT_MenuSpeichern", "EY_KnotensetName = RAND", "BT_MenuSpeichern", "BT_MenuVerlassen", [] {
                       ASSERT_EQ(knotenset_anzahl(), 2);
                       EXPECT_EQ(knotensetname(2), "RAND");
                       EXPECT_EQ(mitglieder(KNOTENSETS, 2), (std::vector{2, 3, 4, 5}));
                       EXPECT_FALSE(baumeintrag_angekreuzt(BAUM_KNOTENSET, "RAND"));
                     }});
  EXPECT_EQ(spiel.meldungen,
            "Nachricht: es ist kein Knoten ausgewaehlt\nNachricht: es ist kein Knotensetname angegeben\n"
            "Nachricht: der Knotenset besteht bereits\n");
}

// A contact or a support on the set has to have the whole face.
TEST_F(Setbearbeitung, EineSeiteHatIhreZwischenknoten) {
  // Two elements along each edge give a face of 2 by 2 quadrilaterals: 9 corners and 12 midside
  // nodes make 21. Corners alone would be 9.
  spielen([] { Pruefnetz().wuerfel(E_HEXAEDER20, 2); },
          {"TI_Knotenset", "MI_Knotenset1Neu", "BT_Flaechenkanten", "CX_Knotenauswahl1 = Kantenwinkel", "Klick Element 8",
           "EY_KnotensetName = SEITE", "BT_MenuSpeichern", [] { EXPECT_EQ(mitglieder(KNOTENSETS, 1).size(), 21u); }});
}

// A set that a support and a contact name, with a reference node that no element uses: 9. Free nodes are hidden.
void netz_mit_benutztem_set() {
  Pruefnetz netz;
  netz.gitter(104, 3, 1);
  netz.ecke(7, 7);
  for (const char* name : {"ANDERE", "FEST", "DRITTE"}) {
    knotenset_schreiben(name);
    // Deliberately unsorted, so that a set written anew can be told from one left alone.
    for (const int k : {9, 1, 2}) knotensetknoten_schreiben(k);
  }
  knotensetdarstellung_schreiben(2, SET_SICHTBAR | SET_OHNE_UNTERSPANNUNGEN);
  // The first word counts those that follow. In the first record -2 stands for node set 2 in place
  // of a single node; the contact names its sets 3 and 2 as positive numbers. FEST is thus used by
  // both, ANDERE by neither.
  const int lager[] = {5, R_PUNKTLAST, -2, 3, 0, float2integer(1)}, kontakt[] = {8, R_KONTAKT, 3, 2, 0, 0, 1, 0, 0};
  FreieKnoten_schreiben(0);
  randbedingungen_schreiben(lager);
  randbedingungen_schreiben(kontakt);
}

TEST_F(Setbearbeitung, BenutzterKnotenset) {
  const Spiel spiel =
      spielen(netz_mit_benutztem_set,
              {"TI_Kset_FEST", "MI_Knotenset2Bearbeiten",
               [] {
                 // Node 9 is missing from what is shown, yet it has to survive the OK that
                 // follows.
                 EXPECT_EQ(journal_lesen(19110), (std::vector{0, 1, 2})) << "free nodes are not shown";
               },
               "BT_MenuSpeichern",
               [] {
                 EXPECT_EQ(mitglieder(KNOTENSETS, 2), (std::vector{9, 1, 2})) << "nothing was changed";
               },
               "EY_Knotenauswahl = 2:4",
               [] {
                 // Node 2 is already a member, so only 3 and 4 are recorded as new.
                 EXPECT_EQ(journal_lesen(19111), (std::vector{0, 3, 4}));
               },
               "RB_KnotensetEntfernen", "EY_Knotenauswahl = 1 4 5",
               [] {
                 // Node 5 was never in the set; 4 counts, since it was added just before.
                 EXPECT_EQ(journal_lesen(19112), (std::vector{0, 1, 4}));
               },
               "CX_Knotenauswahl1 = Knotenzug", "Rechtsklick", "MI_Rueckgaengig", "BT_MenuSpeichern", "BT_MenuVerlassen",
               [] {
                 ASSERT_EQ(knotenset_anzahl(), 3);
                 EXPECT_EQ(knotensetname(2), "FEST");
                 // 9, 1, 2 with 3 and 4 added and 1 and 4 removed leaves 2, 3, 9, now sorted. The
                 // undo during the Knotenzug must not bring 1 and 4 back.
                 EXPECT_EQ(mitglieder(KNOTENSETS, 2), (std::vector{2, 3, 9}));
                 EXPECT_EQ(knotensetdarstellung_lesen(2), SET_SICHTBAR | SET_OHNE_UNTERSPANNUNGEN);
                 EXPECT_EQ(randbedingungen_lesen(1)[RW_ZIEL], -2);
                 EXPECT_EQ(randbedingungen_lesen(2)[RW_ZIEL + 1], 2);
               }});
  // One message for two OKs: the first had no new nodes to warn about.
  EXPECT_EQ(spiel.meldungen, "Nachricht: Lasten und Lagerungen dieses Sets gelten jetzt auch fuer die neuen Knoten\n");
}

// It isn't ticked in the tree, and has no conditions.
TEST_F(Setbearbeitung, AuchEinVerborgenesSetIstUngesichert) {
  const auto netz = [] {
    netz_mit_benutztem_set();
    knotensetdarstellung_schreiben(1, 0);
  };
  // A pick alone is not yet work to be saved; only OK makes it so.
  const Spiel spiel =
      spielen(netz, {"TI_Kset_ANDERE", "MI_Knotenset2Bearbeiten", "EY_Knotenauswahl = 3", [] { EXPECT_FALSE(ungesichert()); },
                     "BT_MenuSpeichern", [] { EXPECT_TRUE(ungesichert()); }});
  EXPECT_EQ(spiel.meldungen, "");
}

TEST_F(Setbearbeitung, Loeschen) {
  const auto netz = [] {
    netz_mit_benutztem_set();
    elementset_schreiben("BLECH");
    elementsetelement_schreiben(1);
    // Three output requests, for element set 1, for all elements (0) and again for set 1. Deleting
    // the set has to take the two that name it and leave the one between them.
    for (const int ausgabe[6] = {5, B_ELEMENTPROTOKOLL, 0, 1, 1, 2}; const int set : {1, 0, 1}) {
      berechnungen_schreiben(ausgabe);
      berechnungen_lesen(berechnungen_anzahl())[2] = set;
    }
  };
  const Spiel spiel = spielen(netz, {"TI_Kset_FEST", "MI_Knotenset2Loeschen", "TI_Kset_ANDERE", "MI_Knotenset2Loeschen",
                                     "TI_Eset_BLECH", "MI_Elementset2Loeschen", [] {
                                       EXPECT_EQ(knotenset_anzahl(), 2);
                                       EXPECT_EQ(elementset_anzahl(), 0);
                                       EXPECT_EQ(berechnungen_anzahl(), 1) << "that of all elements stays";
                                       // FEST stays because of the contact. Once ANDERE, set 1, is
                                       // gone, FEST moves up from 2 to 1, and the condition has to
                                       // follow from -2 to -1.
                                       EXPECT_EQ(randbedingungen_lesen(1)[RW_ZIEL], -1);
                                       for (const char* item : {"TI_Kset_ANDERE", "TI_Eset_BLECH"})
                                         EXPECT_FALSE(kwElementnummer_bestimmen(KW_ALLE, item)) << item;
                                       EXPECT_TRUE(kwElementnummer_bestimmen(KW_ALLE, "TI_Kset_FEST"));
                                     }});
  EXPECT_EQ(spiel.meldungen,
            "Nachricht: der Knotenset ist Teil einer Kontaktdefinition und kann nicht geloescht werden\n"
            "Nachricht: 2 Ausgabeanforderungen des Sets wurden mit geloescht\n");
}

// The twin, with what is its own: a load on the set keeps it.
TEST_F(Setbearbeitung, Elementsets) {
  const auto netz = [] {
    Pruefnetz().gitter(104, 5, 1);
    elementset_schreiben("BLECH");
    for (const int e : {3, 1}) elementsetelement_schreiben(e);
    // Here -1 stands for element set 1, BLECH, which is why the deletion at the end is refused.
    const int druck[] = {5, R_FLAECHENLAST, -1, 1, 0, 0};
    randbedingungen_schreiben(druck);
  };
  const Spiel spiel = spielen(netz, {"TI_Elementset", "MI_Elementset1Neu", "EY_ElementsetName = RAND", "BT_MenuSpeichern",
                                     "EY_Elementauswahl = 4 5", "BT_MenuSpeichern", "BT_MenuVerlassen",
                                     [] {
                                       EXPECT_EQ(mitglieder(ELEMENTSETS, 2), (std::vector{4, 5}));
                                     },
                                     "TI_Eset_BLECH", "MI_Elementset2Bearbeiten", "Klick Element 2", "RB_ElementsetEntfernen",
                                     "EY_Elementauswahl = 3 4", "BT_MenuSpeichern", "BT_MenuVerlassen",
                                     [] {
                                       // From 3 and 1 the click adds 2 and the removal takes 3;
                                       // element 4 was not a member and changes nothing.
                                       EXPECT_EQ(mitglieder(ELEMENTSETS, 1), (std::vector{1, 2}));
                                     },
                                     "TI_Eset_BLECH", "MI_Elementset2Loeschen", [] { EXPECT_EQ(elementset_anzahl(), 2); }});
  EXPECT_EQ(spiel.meldungen,
            "Nachricht: es ist kein Element ausgewaehlt\n"
            "Nachricht: Lasten dieses Sets gelten jetzt auch fuer die neuen Elemente\n"
            "Nachricht: der Set wird noch verwendet und kann nicht geloescht werden\n");
}

// Out and in again, twice; then a file with repeats, words, octal numbers and nodes that are not there.
TEST_F(Setbearbeitung, Setdateien) {
  // The process number keeps test runs side by side out of each other's file. The file name
  // without its ending becomes the name of the imported set.
  const std::string pfad = testing::TempDir() + "Halter_" + std::to_string(getpid()) + ".kno", datei = "Datei = " + pfad;
  const std::string name = std::filesystem::path(pfad).stem();
  const auto netz = [] {
    Pruefnetz().gitter(104, 5, 1);
    knotenset_schreiben("FEST");
    for (const int k : {9, 1, 12}) knotensetknoten_schreiben(k);
  };
  einmal_spielen(DEUTSCH, netz,
                 {datei, [] { viewer_knotenset_exportieren("FEST"); },
                  [&] { EXPECT_EQ(dateiinhalt(pfad), "       9\n       1\n      12\n"); }, datei, viewer_knotenset_importieren,
                  datei, viewer_knotenset_importieren, [&] { std::ofstream(pfad) << "5 5 abc 7x 99\n010\t5 -3 0x9"; }, datei,
                  viewer_knotenset_importieren,
                  [&] {
                    ASSERT_EQ(knotenset_anzahl(), 4);
                    EXPECT_EQ(knotensetname(2), name);
                    EXPECT_EQ(mitglieder(KNOTENSETS, 2), (std::vector{1, 9, 12}));
                    EXPECT_EQ(knotensetname(3), name + "_Kopie(1)");
                    EXPECT_EQ(knotensetname(4), name + "_Kopie(2)");
                    // Of the last file 5 counts once, 010 is octal for 8 and 0x9 is 9. The words
                    // abc and 7x, the negative number and 99, beyond the 12 nodes of the grid, are
                    // passed over without ending the import.
                    EXPECT_EQ(mitglieder(KNOTENSETS, 4), (std::vector{5, 8, 9}));
                  }});
  std::filesystem::remove(pfad);
}

}  // namespace
}  // namespace korvex
