/*
 * Plays dialogs the way a user works them and checks what comes out. A test hands spielen or
 * einmal_spielen a function that builds a small model and a list of actions: a widget name with a
 * value fills an entry or a box, a bare name presses a button, and a lambda in the list looks at
 * the state at just that moment. The returned Spiel has the messages as one string and an image of
 * the model. The model itself is global, so tests also read it through free functions after a
 * play. Most expectations rest on node and element numbers, which follow from the order in which
 * the mesh is built.
 */
#include "viewer/dialog.h"

#include "mesh/knotenauswahl.h"
#include "model/element.h"
#include "model/knoten.h"
#include "model/mpc.h"
#include "model/property.h"
#include "model/pruefnetz.h"
#include "model/randbedingung.h"
#include "model/sets.h"
#include "toolkit/button.h"
#include "viewer/spieler.h"

namespace korvex {
namespace {

// Adds nothing to Spieler; it gives the tests here a suite name of their own.
struct Dialoge : Spieler {};

// Compared with the whole message string of a play, so it also says that the refusal comes exactly
// once.
constexpr char in_gebrauch[] =
    "Nachricht: Elemente koennen nicht geloescht werden, da sie in einem Elementset oder in einer Randbedingung verwendet "
    "werden\n";

// Eight hexahedra, 2 x 2 x 2, the last of them in a set. The call that adds element 8 names no
// set, so it has to follow the one that makes DECKEL.
void wuerfel_mit_set() {
  Pruefnetz().wuerfel(112, 2);
  elementset_schreiben("DECKEL");
  elementsetelement_schreiben(8);
}

TEST_F(Dialoge, ElementeLoeschen) {
  // The pick 7 8 is refused as a whole because 8 is in DECKEL: 7 stays too, although nothing uses
  // it. Picking 3 a second time neither brings it back nor gives a message.
  const Spiel spiel =
      spielen(wuerfel_mit_set, {"MI_ElementLoeschen", "EY_Elementauswahl = 1:3", "Bild elemente_loeschen",
                                "EY_Elementauswahl = 7 8", "EY_Elementauswahl = 3", "BT_MenuSpeichern",
                                [] {
                                  // 8 elements less 1, 2 and 3. The numbers of the others stay as
                                  // they were, so the first element left is number 4.
                                  EXPECT_EQ(element_anzahl(), 5);
                                  EXPECT_EQ(elementnummer_lesen(1), 4);
                                },
                                "EY_Elementauswahl = 5", "BT_MenuVerlassen", [] { EXPECT_EQ(element_anzahl(), 5); }});
  // The last pick, 5, was left with BT_MenuVerlassen and not saved, which costs no element and
  // gives no message.
  EXPECT_EQ(spiel.meldungen, in_gebrauch);
}

// Three squares: the second one has lost a corner and becomes a triangle, the third one is but a line.
TEST_F(Dialoge, DegenerierteElemente) {
  // Corners are counted from 1, and the writes go straight into the node list of the model.
  // Element 2 gets corner 3 = corner 4 and keeps three different nodes; element 3 gets corners 1 =
  // 2 and 3 = 4 and keeps two.
  const auto netz = [] {
    Pruefnetz n;
    n.gitter(104, 3, 1);
    elementknoten_lesen(2)[3] = elementknoten_lesen(2)[4];
    for (const int ecke : {1, 3}) elementknoten_lesen(3)[ecke] = elementknoten_lesen(3)[ecke + 1];
  };
  // Element 1 is sound and 2 is picked once more after A. Neither may add a message or spoil the
  // result.
  const Spiel spiel = spielen(netz, {"MI_ElementDegeneriert", "EY_Elementauswahl = 1", "EY_Elementauswahl = A",
                                     "EY_Elementauswahl = 2", "BT_MenuSpeichern", [] {
                                       // Asserted, because the two lines below read element 2. Of
                                       // the three elements the line is gone; the square and the
                                       // new triangle are left.
                                       ASSERT_EQ(element_anzahl(), 2);
                                       EXPECT_EQ(elementtyp_lesen(2), 103);
                                       // The triangle is the old element in another type, so it
                                       // keeps its number.
                                       EXPECT_EQ(elementnummer_lesen(2), 2);
                                     }});
  // One message for the one element that was deleted. Turning element 2 into a triangle is not
  // reported.
  EXPECT_EQ(spiel.meldungen, "Nachricht: ein Element passt in keinen Keil und kein Dreieck: es ist jetzt geloescht\n");
}

// An entry that is changed behind a pick doesn't change it: OK asks. Undo and a new pick have the new value.
TEST_F(Dialoge, AuswahlenHabenIhreWerte) {
  // The question OK puts when a pick and the dialog differ. It ends up in the messages of a play
  // where no answer was laid ready for it.
  constexpr char frage[] =
      "Nachricht: eine Eingabe wurde nach der letzten Auswahl geaendert und gilt fuer sie nicht. Trotzdem speichern?\n";
  using Handlungen = std::vector<Handlung>;
  const Handlung element = "EY_Elementauswahl = 1", knoten = "EY_Knotenauswahl = 1";
  // One entry of one dialog for each row. With alt and neu the dialog must give different models,
  // or the comparisons in the loop would show nothing.
  const struct {
    // Opens the dialog and fills what the pick needs besides the entry under test.
    Handlungen oeffnen;
    std::string eingabe, alt, neu;
    Handlung auswahl;
    // The button that takes back the latest pick; its name differs between the dialogs.
    const char* zurueck;
  } faelle[] = {
      {{"MI_ElementErzeugenVerschieben"},
       "EY_ElementverschiebenVerschieben",
       "0 0 50",
       "0 0 80",
       element,
       "BT_ElementauswahlUndo"},
      {{"MI_ElementErzeugenVerschieben"}, "EY_ElementverschiebenWiederholung", "1", "2", element, "BT_ElementauswahlUndo"},
      {{"MI_ElementErzeugenParallel", "CX_ElementparallelProperty = neue Property", "EY_ElementparallelProperty = P"},
       "EY_ElementparallelHoehe",
       "1",
       "2",
       element,
       "BT_ElementauswahlUndo"},
      {{"MI_ElementErzeugenPyramiden", "CX_ElementpyramidenProperty = neue Property", "EY_ElementpyramidenProperty = P"},
       "EY_ElementpyramidenHoehe",
       "1",
       "2",
       element,
       "BT_ElementauswahlUndo"},
      {{"MI_ElementZerlegung"}, "EY_ElementzerlegungTeiler", "2", "3", element, "BT_ElementauswahlUndo"},
      {{"MI_KnotenErzeugenVerschieben"}, "EY_KnotenverschiebenVektor", "0 0 5", "0 0 8", knoten, "BT_KnotenauswahlUndo"},
      {{"MI_KnotenErzeugenZwischenknoten"}, "EY_ZwischenknotenAnzahl", "1", "2", "EY_ZwischenknotenKnoten = 1 2", "BT_NurUndo"},
      {{"MI_KnotenModifizieren"}, "EY_KnotenmodifizierenZWert", "1", "2", knoten, "BT_KnotenauswahlUndo"},
  };
  for (const auto& f : faelle) {
    SCOPED_TRACE(f.eingabe);
    // Two squares with six nodes: enough for element 1 and for nodes 1 and 2.
    const auto netz = [] { Pruefnetz().gitter(104, 2, 1); };
    const Handlung alt = f.eingabe + " = " + f.alt, neu = f.eingabe + " = " + f.neu, ok = "BT_MenuSpeichern";
    // Plays a whole session from a new mesh: open the dialog, then the given actions. The results
    // can be compared because no play sees what an earlier one did.
    const auto nach = [&](Handlungen weitere) {
      Handlungen alle = f.oeffnen;
      // The row for the repetitions has the count as its entry and doesn't open with a
      // displacement, so the displacement is filled in here.
      if (f.eingabe.ends_with("Wiederholung")) alle.push_back("EY_ElementverschiebenVerschieben = 0 0 50");
      alle.insert(alle.end(), weitere.begin(), weitere.end());
      return einmal_spielen(DEUTSCH, netz, alle);
    };
    // The two honest plays, value first and pick second. They are the measure for what follows:
    // altes is what the old value saves, neues what the new one saves.
    const Spiel altes = nach({alt, f.auswahl, ok}), neues = nach({neu, f.auswahl, ok});
    EXPECT_NE(altes.modell, neues.modell);
    EXPECT_EQ(altes.meldungen + neues.meldungen, "");
    // The answer Ja is put in before the OK that asks, and a question answered this way leaves no
    // message. An entry that was emptied behind the pick has no other value to offer, so OK saves
    // the old one without asking.
    const Spiel trotzdem = nach({alt, f.auswahl, neu, "Ja", ok}), geleert = nach({alt, f.auswahl, f.eingabe + " = ", ok});
    EXPECT_EQ(trotzdem.modell, altes.modell);
    EXPECT_EQ(geleert.modell, altes.modell);
    EXPECT_EQ(trotzdem.meldungen + geleert.meldungen, "");
    // Without an answer the first OK saves nothing. Undo removes the old pick, the same pick then
    // takes the new value, and the second OK saves without another question: that is why the text
    // is expected once.
    const Spiel nein = nach({alt, f.auswahl, neu, ok, f.zurueck, f.auswahl, ok});
    EXPECT_EQ(nein.modell, neues.modell);
    EXPECT_EQ(nein.meldungen, frage);
    // The second pick was made with the new value and would agree with the dialog. Undo takes away
    // just that one, and OK has to look at the first pick again.
    const Spiel zwei = nach({alt, f.auswahl, neu, f.auswahl, f.zurueck, ok});
    EXPECT_EQ(zwei.meldungen, frage) << "the pick that is left has the old value";
  }
}

// What is chosen, not typed, belongs to a pick just as well. What only says how one picks doesn't, nor what is read at OK.
TEST_F(Dialoge, AuswahlenHabenIhreHaken) {
  // Elements 1 and 2 are squares on nodes 1 to 6, 3 and 4 are triangles that form a square further
  // out, and the coupling is the element that is picked as 9.
  const auto netz = [] {
    Pruefnetz n;
    n.gitter(104, 2, 1);
    n.element(E_DREIECK3, {{50, 0, 0}, {60, 0, 0}, {60, 10, 0}});
    n.element(E_DREIECK3, {{50, 0, 0}, {60, 10, 0}, {50, 10, 0}});
    for (const char* name : {"HOLM", "STREBE"}) property_schreiben(name, PROPERTY_BALKEN, 0);
    // The 6 counts the numbers behind it, which are three pairs of a node and a value: node 1 with
    // -1, nodes 2 and 3 with 0. Floats go through float2integer because the list holds integers.
    const int rbe2[] = {MPC_RBE2, 63, 0, 9, 6, 1, float2integer(-1), 2, 0, 3, 0};
    mpc_schreiben(rbe2);
    mpcnamen_schreiben("", "");
    for (int k = 1; k <= 3; ++k) element_am_knoten(k);
    mpcshow_setzen(1, 1);
    RBE_schreiben(1);
  };
  // Four beginnings, each with a pick already made. The last one also checks that the two
  // triangles gave one proposal, since a beginning that picked nothing would make its row pass for
  // no reason.
  const std::vector<Handlung> balken = {"MI_ElementErzeugenKnoten", "CX_ElementknotenTyp = Balken",
                                        "CX_ElementknotenProperty = HOLM", "EY_ElementknotenKnoten = 1 5"},
                              rbe2 = {"MI_ElementErzeugenKnoten", "CX_ElementknotenTyp = RBE2", "EY_Knotenauswahl = 4 5 6"},
                              typ = {"MI_ElementTyp", "CX_ElementtypAuswahl = RBE2/RBE3", "EY_Elementauswahl = 9"},
                              dreiecke = {"MI_ElementTyp", "CX_ElementtypAuswahl = Dreiecke zu Viereck",
                                          "RB_ElementtypAutomatisch", "EY_Elementauswahl = 3 4",
                                          [] { EXPECT_EQ(prepost_anzahl(), 1); }};
  // What counts is the value at OK, not that something was touched: switching there and back
  // doesn't ask. Nor does a row where a later pick already has the value shown, or where the
  // dialog was switched to another use.
  const struct {
    // A reference to one of the lists above, which live as long as the table.
    const std::vector<Handlung>& anfang;
    std::vector<Handlung> danach;
    bool fragt;
  } faelle[] = {
      {balken, {"CX_ElementknotenProperty = STREBE"}, true},
      {balken, {"Klick Knoten 2", "CX_ElementknotenProperty = STREBE"}, true},  // OK leaves the second beam out
      {balken, {"CX_ElementknotenProperty = STREBE", "EY_ElementknotenKnoten = 2 6"}, false},
      {balken, {"CX_ElementknotenTyp = RBE2", "CX_ElementknotenTyp = Balken"}, false},
      {balken,
       {"CX_ElementknotenTyp = RBE2", "EY_Knotenauswahl = 4 5 6", "CB_ElementknotenDrehung", "EY_Knotenauswahl = 3 1 2"},
       false},
      {rbe2, {"CB_ElementknotenDrehung"}, true},
      {rbe2, {"CB_ElementknotenDrehung", "CB_ElementknotenDrehung"}, false},
      {rbe2, {"CX_ElementknotenTyp = RBE3"}, true},
      {rbe2, {"CX_ElementknotenTyp = RBE3", "CX_ElementknotenTyp = RBE2"}, false},
      {typ, {"CB_ElementtypDrehung"}, true},
      {typ, {"RB_ElementtypRBE2"}, true},
      {typ, {"RB_ElementtypRBE2", "RB_ElementtypRBE3"}, false},
      {typ, {"CX_ElementtypAuswahl = linear zu serendipity"}, false},
      {dreiecke, {"RB_ElementtypManuell"}, false},
  };
  for (const auto& f : faelle) {
    // Names the row by its first later action, so that action has to be a text and not a lambda.
    SCOPED_TRACE(f.danach.front().text);
    std::vector<Handlung> handlungen = f.anfang;
    handlungen.insert(handlungen.end(), f.danach.begin(), f.danach.end());
    handlungen.push_back("BT_MenuSpeichern");
    // No answer is given, so a question shows up as a message. The model isn't compared here, only
    // whether OK asks.
    EXPECT_EQ(einmal_spielen(DEUTSCH, netz, handlungen).meldungen,
              f.fragt ? "Nachricht: eine Eingabe wurde nach der letzten Auswahl geaendert und gilt fuer sie nicht. Trotzdem "
                        "speichern?\n"
                      : "");
  }
}

// What a use was given is for its own picks.
TEST_F(Dialoge, EineAndereBenutzungFragtNicht) {
  // The pick of node 1 was made for a displacement. Turning has entries of its own, and filling in
  // its angle says nothing about that pick.
  const Spiel spiel =
      einmal_spielen(DEUTSCH, [] { Pruefnetz().gitter(104, 2, 1); },
                     {"MI_KnotenErzeugenVerschieben", "EY_KnotenverschiebenVektor = 0 0 5", "EY_Knotenauswahl = 1",
                      "CX_KnotenverschiebenAuswahl = Knoten drehen", "EY_KnotenverschiebenWinkel = 90", "BT_MenuSpeichern"});
  EXPECT_EQ(spiel.meldungen, "");
  // Six nodes of the grid and the displaced copy of node 1: the pick from the other use was saved,
  // not dropped.
  EXPECT_EQ(knoten_anzahl(), 7);
}

// What an entry can't take is told, and so is a number that was never finished.
TEST_F(Dialoge, WasKeineZahlIst) {
  constexpr char keine_zahl[] = "eine Eingabe ist keine Zahl\n";
  // The bare texts; nachrichten gives them the form that a play records. The last two rows are
  // complete numbers in a short form, 5 and -5, and must pass without a word.
  const std::pair<const char*, std::string> faelle[] = {
      {"EY_ElementverschiebenWinkel = 2*50", "das Zeichen > * < gehoert nicht in diese Eingabe\n"},
      {"EY_ElementverschiebenWinkel = 90 5", "die Ziffer > 5 < passt nicht an diese Stelle\n"},
      {"EY_ElementverschiebenWinkel = -", keine_zahl},
      {"EY_ElementverschiebenWinkel = 1e", keine_zahl},
      {"EY_ElementverschiebenWinkel = 5.", ""},
      {"EY_ElementverschiebenWinkel = -.5e1", ""}};
  // No row presses OK: the message has to come by the time the element is picked.
  for (const auto& [eingabe, meldung] : faelle)
    EXPECT_EQ(
        spielen([] { Pruefnetz().gitter(104, 1, 1); },
                {"MI_ElementErzeugenVerschieben", "CX_ElementverschiebenAuswahl = Elemente drehen",
                 "EY_ElementverschiebenStuetz = 5 0 0", "EY_ElementverschiebenAchse = 0 0 1", eingabe, "EY_Elementauswahl = 1"})
            .meldungen,
        nachrichten(meldung))
        << eingabe;
}

// Two blocks of 4 x 4 x 4 hexahedra that touch at a face. Node 126 begins the second one.
void zwei_bloecke() {
  // Nodes at the same place are shared as long as orte knows them. Clearing it between the blocks
  // gives the second one nodes of its own, so the 5 x 5 nodes of the common face exist twice: 2 x
  // 125 nodes in all.
  Pruefnetz netz;
  for (const int block : {0, 1}) {
    netz.orte.clear();
    // The index runs along x first, then y, then z. Number 37 is 1, 1, 2 in the first block and 5,
    // 1, 2 in the second.
    for (int i = 0; i < 64; ++i) netz.element(112, zelle(i % 4 + 4 * block, i / 4 % 4, i / 16));
  }
}

TEST_F(Dialoge, KnotenVerschmelzenMitSuchradius) {
  // The radius can be written with a point or a comma, and both must find the same pairs.
  for (const char* radius : {"0.01", "0,01"}) {
    const std::string eingabe = std::string("EY_KnotenverschmelzenSuchradius = ") + radius;
    spielen(zwei_bloecke, {"MI_KnotenVerschmelzen", eingabe, "BT_KnotenverschmelzenSuchradius", "Bild knoten_verschmelzen",
                           "EY_Knotenauswahl = A", "BT_MenuSpeichern", "BT_MenuVerlassen", [] {
                             // 250 nodes less the 25 pairs of the common face. No element is lost,
                             // because the two nodes of a pair belong to different blocks.
                             EXPECT_EQ(knoten_anzahl(), 225);
                             EXPECT_EQ(element_anzahl(), 128);
                           }});
  }
}

// Proposals alone merge nothing. Nodes of a set stay where they are, and whoever sees no pair is told of them.
TEST_F(Dialoge, KnotenDieGetrenntBleiben) {
  // The set takes both nodes of a pair: x = 4 with y = 0 or 1 and five values of z are 10 places,
  // so 20 nodes. The other 15 pairs of the face are free.
  const auto netz = [] {
    zwei_bloecke();
    knotenset_schreiben("NAHT");
    for (int k = 1; k <= knoten_anzahl(); ++k)
      if (knotenkoordinaten(k)[0] == 4 && knotenkoordinaten(k)[1] < 2) knotensetknoten_schreiben(k);
  };
  const Spiel spiel = spielen(netz, {"MI_KnotenVerschmelzen", "BT_KnotenverschmelzenSuchradius", "BT_MenuSpeichern",
                                     [] {
                                       // The first OK comes before a pick. It merges nothing and
                                       // gives the second of the two messages expected below.
                                       EXPECT_EQ(knoten_anzahl(), 250);
                                       // Two entries for each proposal, and 25 - 10 proposals.
                                       EXPECT_EQ(journal_lesen(12111).size(), 2u * 15) << "the proposals are still there";
                                     },
                                     "EY_Knotenauswahl = A", "BT_MenuSpeichern", [] { EXPECT_EQ(knoten_anzahl(), 235); }});
  EXPECT_EQ(
      spiel.meldungen,
      "Nachricht: 10 Knotenpaare bleiben getrennt, da beide Knoten in Sets oder Randbedingungen stehen. Diese vorher loeschen oder die Teile mit einem fixierten Kontakt verbinden\n"
      "Nachricht: es ist kein Knotenpaar ausgewaehlt\n");
}

// Two parts in open contact, and their mirrored halves: merged in the plane between them, each half keeps to its own part. Blocks
// lie one above the other, sheets in one place.
TEST_F(Dialoge, KontakteBleibenOffen) {
  // The sets name the two sides of the contact by node numbers. With eight nodes to a block, 5 to
  // 8 are the top of the first and 9 to 12 the bottom of the second; of the sheets each takes all
  // four nodes.
  const struct {
    int typ, hoehe, gemeinsame;
    std::vector<int> unten, oben;
    const char* auswahl;
  } faelle[] = {{E_HEXAEDER8, 1, 4, {5, 6, 7, 8}, {9, 10, 11, 12}, "EY_Knotenauswahl = 1 4 5 8 9 12 13 16"},
                {E_VIERECK4, 0, 2, {1, 2, 3, 4}, {5, 6, 7, 8}, "EY_Knotenauswahl = 1 4 5 8"}};
  for (const auto& f : faelle) {
    SCOPED_TRACE(f.typ);
    const auto netz = [&] {
      Pruefnetz teile;
      // The order matters below: elements 1 and 2 are the two parts, 3 and 4 their mirrored
      // halves, so the half of e is e + 2. Clearing orte for each keeps all four apart at first.
      for (const auto& [x, z] : {std::pair{0, 0}, {0, f.hoehe}, {-1, 0}, {-1, f.hoehe}}) {
        teile.orte.clear();
        teile.element(f.typ, zelle(x, 0, z));
      }
      for (const auto& [name, knoten] : {std::pair{"UNTEN", f.unten}, {"OBEN", f.oben}}) {
        knotenset_schreiben(name);
        for (const int k : knoten) knotensetknoten_schreiben(k);
      }
    };
    // How many nodes two elements have in common. The node lists carry their length in front, and
    // zaehlinhalt leaves it out, or equal lengths would count as a common node.
    const auto gemeinsame = [](int e, int anderes) {
      const std::span<const int> eine = zaehlinhalt(elementknoten_lesen(e)), andere = zaehlinhalt(elementknoten_lesen(anderes));
      return std::ranges::count_if(eine, [&](int k) { return std::ranges::count(andere, k) > 0; });
    };
    // On the edge where contact and mirror plane meet, four nodes lie at one place. Elements 1 and
    // 3 must share a face or an edge, and so must 2 and 4, but nothing may join 1 with 2 or 4.
    spielen(netz, {"MI_KnotenVerschmelzen", "BT_KnotenverschmelzenSuchradius", f.auswahl, "BT_MenuSpeichern", [&] {
                     for (int e = 1; e <= 4; ++e)
                       for (int anderes = e + 1; anderes <= 4; ++anderes)
                         EXPECT_EQ(gemeinsame(e, anderes), anderes == e + 2 ? f.gemeinsame : 0) << e << " and " << anderes;
                   }});
  }
}

// Two beams end at one place, and so do their copies. What a coupling joins with some freedom stays two nodes; what it makes
// rigid, or what only hangs at its place, becomes one.
TEST_F(Dialoge, GelenkeBleibenGelenke) {
  // The last two rows have the same type and mask and differ in the name alone: the one called
  // RBE3_TIE_1 doesn't hold its nodes apart.
  const struct {
    int typ, maske;
    const char* name;
    int knoten;  // that are left of eight at four places
  } faelle[] = {{0, 0, "", 4}, {MPC_RBE2, 7, "GELENK", 5}, {MPC_RBE3, 63, "LAST", 5}, {MPC_RBE3, 63, "RBE3_TIE_1", 4}};
  for (const auto& f : faelle) {
    const auto netz = [&] {
      Pruefnetz balken;
      // Each beam has its own two nodes, so the ends at the origin are 1, 3, 5 and 7. Beams 1 and
      // 3 also share their far end, which makes four places for eight nodes.
      for (const Ort& ende : {Ort{-8, 0, 0}, {8, 0, 0}, {-8, 0, 0}, {0, 8, 0}}) {
        balken.orte.clear();
        balken.element(E_BALKEN, {{0, 0, 0}, ende});
      }
      // The first row is the plain case without a coupling: everything at one place becomes one
      // node.
      if (!f.typ) return;
      // The 4 counts the numbers behind it: node 1 with -1 and node 3 with 1, the origin ends of
      // the first two beams.
      const int kopplung[] = {f.typ, f.maske, 0, 9, 4, 1, float2integer(-1), 3, float2integer(1)};
      mpc_schreiben(kopplung);
      mpcnamen_schreiben(f.name, f.name);
      for (const int k : {1, 3}) element_am_knoten(k);
    };
    const Spiel spiel = spielen(netz, {"MI_KnotenVerschmelzen", "BT_KnotenverschmelzenSuchradius", "EY_Knotenauswahl = A",
                                       "BT_MenuSpeichern", [&] { EXPECT_EQ(knoten_anzahl(), f.knoten) << f.name; }});
    // Five nodes left means that the origin kept two, and the message reports them as one pair.
    // With four left nothing was held back, so nothing is said.
    EXPECT_EQ(spiel.meldungen, f.knoten == 4
                                   ? ""
                                   : "Nachricht: 1 Knotenpaare bleiben getrennt, da ein RBE2 oder RBE3 sie verbindet, wie "
                                     "ein Gelenk. Einzeln angegeben verschmelzen sie\n");
  }
}

// A force or a contact goes to all nodes of a face: so do counting, merging and tying.
TEST_F(Dialoge, SeitenHabenIhreZwischenknoten) {
  // The face consists of 2 x 2 squares: 9 corners and 12 edges with a middle node each make 21.
  // Counting corners alone would show 9.
  einmal_spielen(DEUTSCH, [] { Pruefnetz().wuerfel(E_HEXAEDER20, 2); },
                 {"MI_KnotenInfoAnzahl", "BT_Flaechenkanten", "CX_Knotenauswahl1 = Kantenwinkel", "Klick Element 8",
                  [] { EXPECT_EQ(text_lesen("EY_KnotenanzahlAnzahl"), "21"); }});
  // Here it is enough that the box is already ticked when the dialog opens.
  for (const char* menue : {"MI_KnotenVerschmelzen", "MI_ElementErzeugenInkompatibel"})
    einmal_spielen(DEUTSCH, [] { Pruefnetz().wuerfel(E_HEXAEDER20, 2); },
                   {menue, [] { EXPECT_TRUE(kwCheckbutton_Checkbox_lesen("CB_Knotenauswahl2")); }});
}

// Accepted proposals and single pairs are merged together, whatever the box shows at OK.
TEST_F(Dialoge, KnotenVerschmelzenNimmtAllePaare) {
  // The first row takes the 25 proposals and one pair, which is 26. The second leaves the
  // proposals unpicked, so only the pair 1 2 counts, although the box shows the search again.
  const struct {
    std::vector<Handlung> handlungen;
    int verschmolzene;
  } faelle[] = {{{"BT_KnotenverschmelzenSuchradius", "EY_Knotenauswahl = A", "CX_KnotenverschmelzenAuswahl = Knotenpaar",
                  "EY_KnotenverschmelzenKnotenpaar = 1 2"},
                 26},
                {{"CX_KnotenverschmelzenAuswahl = Knotenpaar", "EY_KnotenverschmelzenKnotenpaar = 1 2",
                  "CX_KnotenverschmelzenAuswahl = Suchradius", "BT_KnotenverschmelzenSuchradius"},
                 1}};
  for (const auto& f : faelle) {
    std::vector<Handlung> handlungen = {"MI_KnotenVerschmelzen"};
    handlungen.insert(handlungen.end(), f.handlungen.begin(), f.handlungen.end());
    handlungen.push_back("BT_MenuSpeichern");
    EXPECT_EQ(spielen(zwei_bloecke, handlungen).meldungen, "");
    EXPECT_EQ(knoten_anzahl(), 250 - f.verschmolzene);
  }
  // One click is half a pair. OK refuses it but keeps the node marked, so a second click can still
  // complete the pair.
  const Spiel halbes = spielen([] { Pruefnetz().gitter(104, 2, 1); },
                               {"MI_KnotenVerschmelzen", "CX_KnotenverschmelzenAuswahl = Knotenpaar", "Klick Knoten 1",
                                "BT_MenuSpeichern", [] { EXPECT_EQ(prepost_anzahl(), 1); }});
  EXPECT_EQ(halbes.meldungen, "Nachricht: es ist kein Knotenpaar ausgewaehlt\n");
}

// Whatever used node 5 or 6 uses node 7. Refused: a node with itself, a way back, a second target, a node of a set, one with
// a load, one that does not exist.
TEST_F(Dialoge, KnotenVerschmelzenPaarweise) {
  // Ten nodes, with node 1 in a set and node 2 under a load. The 5 at the head of the load counts
  // the numbers behind it.
  const auto netz = [] {
    Pruefnetz().gitter(104, 4, 1);
    knotenset_schreiben("FEST");
    knotensetknoten_schreiben(1);
    const int last[] = {5, R_PUNKTLAST, 2, 3, 0, float2integer(1)};
    randbedingungen_schreiben(last);
  };
  // The first two pairs form a chain, 5 to 6 to 7, and both are taken. The other six are refused
  // one after the other, and the messages below come in that order.
  const Spiel spiel =
      spielen(netz, {"MI_KnotenVerschmelzen", "CX_KnotenverschmelzenAuswahl = Knotenpaar", "Bild knotenpaar",
                     "EY_KnotenverschmelzenKnotenpaar = 5 6", "EY_KnotenverschmelzenKnotenpaar = 6 7",
                     "EY_KnotenverschmelzenKnotenpaar = 5 5", "EY_KnotenverschmelzenKnotenpaar = 7 5",
                     "EY_KnotenverschmelzenKnotenpaar = 5 9", "EY_KnotenverschmelzenKnotenpaar = 1 7",
                     "EY_KnotenverschmelzenKnotenpaar = 2 7", "EY_KnotenverschmelzenKnotenpaar = 4 77", "BT_MenuSpeichern", [] {
                       EXPECT_EQ(knoten_anzahl(), 8);
                       // Number 0 stands for no such node, so a sum of 0 says that both are gone.
                       EXPECT_EQ(interne_knotennummer_bestimmen(5) + interne_knotennummer_bestimmen(6), 0);
                       // The node lists of the elements and the count kept at the node are
                       // separate records, and merging has to bring both up to date.
                       int am_ziel = 0;
                       for (int e = 1; e <= element_anzahl(); ++e)
                         for (int i = 1; i <= 4; ++i) am_ziel += knotennummer_lesen(elementknoten_lesen(e)[i]) == 7;
                       EXPECT_EQ(am_ziel, elementanzahl_am_knoten(interne_knotennummer_bestimmen(7)));
                     }});
  EXPECT_EQ(spiel.meldungen,
            "Nachricht: ein Knoten wurde doppelt ausgewaehlt\nNachricht: ein Knoten wurde doppelt ausgewaehlt\n"
            "Nachricht: ein Knoten wurde doppelt ausgewaehlt\n"
            "Nachricht: der Knoten ist Teil eines Knotensets oder einer Randbedingung und kann nicht verschmolzen werden\n"
            "Nachricht: der Knoten ist Teil eines Knotensets oder einer Randbedingung und kann nicht verschmolzen werden\n"
            "Nachricht: ein oder zwei Knoten existieren nicht\n");
}

// The top of a flat triangle is near the middle of its base.
TEST_F(Dialoge, KnotenEinesElementsBleibenGetrennt) {
  // The middle node of the base is at 16, 0 and the top at 16, 4. They are 4 apart and so within
  // the radius of 5, but merging them would ruin the element.
  const auto dreieck = [] { Pruefnetz().element(E_DREIECK6, {{0, 0, 0}, {32, 0, 0}, {16, 4, 0}}); };
  const Spiel spiel =
      spielen(dreieck, {"MI_KnotenVerschmelzen", "EY_KnotenverschmelzenSuchradius = 5", "BT_KnotenverschmelzenSuchradius"});
  EXPECT_EQ(spiel.meldungen, "Nachricht: kein Knotenpaar gefunden\n");
}

TEST_F(Dialoge, UnlesbarerSuchradius) {
  // Empty, zero, negative and unreadable all end in the same single message, and no search
  // follows, which would have given a message of its own or proposals.
  for (const char* radius : {"", "0", "-1", "1.2.3"}) {
    const std::string eingabe = std::string("EY_KnotenverschmelzenSuchradius = ") + radius;
    const Spiel spiel = spielen(zwei_bloecke, {"MI_KnotenVerschmelzen", eingabe, "BT_KnotenverschmelzenSuchradius"});
    EXPECT_EQ(spiel.meldungen, "Nachricht: der Suchradius muss groesser null sein\n") << radius;
  }
}

// Node 10 is free, 11 is free and in a set, 1 to 9 belong to elements.
TEST_F(Dialoge, FreieKnotenLoeschen) {
  // The grid has nodes 1 to 9, and the two extra corners become 10 and 11.
  const auto netz = [] {
    Pruefnetz n;
    n.gitter(104, 2, 2);
    for (const int x : {5, 6}) n.ecke(x, 0);
    knotenset_schreiben("FEST");
    knotensetknoten_schreiben(11);
  };
  const Spiel spiel = spielen(
      netz, {"MI_KnotenLoeschen", "EY_Knotenauswahl = 1:10", "EY_Knotenauswahl = A", "BT_MenuSpeichern", "BT_MenuVerlassen"});
  // Of 11 nodes just number 10 goes, though both picks together name all of them.
  EXPECT_EQ(knoten_anzahl(), 10);
  // With node 10 gone the node of the set moves up from place 11 to 10, and the set has to follow.
  // Entry 0 is the length, so the first node is at 1.
  EXPECT_EQ(knotensetknoten_lesen(1)[1], 10);
  EXPECT_NE(spiel.meldungen.find("Knotenset"), std::string::npos);
}

// Every widget in any order, also without a model.
TEST_F(Dialoge, BeliebigeBedienung) {
  // There is nothing to compare: the test passes when the plays reach their end.
  einmal_spielen(DEUTSCH, wuerfel_mit_set, std::vector<Handlung>(150, "irgendwas"));
  einmal_spielen(
      ENGLISCH, [] { Pruefnetz(); }, std::vector<Handlung>(50, "irgendwas"));
}

}  // namespace
}  // namespace korvex
