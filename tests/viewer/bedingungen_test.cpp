// Dialogs that put conditions on a model: what was typed and picked, and the records that OK leaves.
#include "model/randbedingung.h"

#include <map>
#include <random>
#include <set>

#include "model/pruefnetz.h"
#include "model/randbedingungsziele.h"
#include "toolkit/textfeld.h"
#include "viewer/spieler.h"

namespace korvex {
namespace {

// A line for each condition: type, target, place, curve, values.
std::string bedingungen() {
  std::string text;
  for (int i = 1; i <= randbedingungen_anzahl(); ++i) {
    const int* b = randbedingungen_lesen(i);
    // Curves are records of the same list but get no line here. So randbedingungen_anzahl() can be
    // larger than the number of lines, and the tests that count records must include the curves.
    if (b[RW_TYP] == R_AMPLITUDE) continue;
    // For supports the place is a sum of bits: 1, 2 and 4 for moving along x, y and z, then 8, 16
    // and 32 for turning about them. So 7 holds a node in place and 5 holds x and z. For forces it
    // is a plain number, 3 for z and 6 for the moment about z.
    text += formatiert("%i %i %i %i", b[RW_TYP], b[RW_ZIEL], b[RW_STELLE], b[RW_AMPLITUDE]);
    // b[0] is the index of the last value. So records with one value and those with three, such as
    // gravity or the point of a cylinder axis, are both printed whole.
    for (int w = RW_WERT; w <= b[0]; ++w) text += formatiert(" %.4f", integer2float(b[w]));
    text += '\n';
  }
  return text;
}

// Compares the whole list, its order included. Only the pointer is kept, so the text must live
// until the steps have run: literals do, and so do the strings in the tables of the tests.
Handlung erwartet(const char* soll) {
  return [=] { EXPECT_EQ(bedingungen(), soll); };
}

// Lines come and go with what there is to tell.
std::string zeile_lesen(const std::string& name) {
  // The label is looked up first, so a missing line and an empty one give the same result.
  return kwElementnummer_bestimmen(KW_LABEL, name) ? text_lesen(name) : std::string();
}

// Those of supports and forces: "8 Knoten, zusammen x: 3|z: -600|"
std::string lagerhinweise() {
  std::string text;
  // Each line gets its own bar at the end. That way an expectation also tells how the text is
  // split into lines, and an empty one means that nothing shows.
  for (const char* zeile : {"LB_LagerungSumme1", "LB_LagerungSumme2", "LB_LagerungSumme3"})
    if (!zeile_lesen(zeile).empty()) text += zeile_lesen(zeile) + "|";
  return text;
}

struct Bedingungen : Spieler {
  // Builds the record that a play keeps of its messages, one line for each text and in the order
  // in which they came. Expecting "" means that the play must run without any message.
  static std::string meldungen(std::initializer_list<Text> texte) {
    std::string alle;
    for (const Text t : texte) alle += "Nachricht: " + std::string(t) + '\n';
    return alle;
  }
};

// Eight nodes, 1 to 4 and 5 to 8 in rows along x, one apart; and a curve.
void schalen() {
  Pruefnetz netz;
  // The corners come before the squares and row by row, so nodes 1 to 4 have x = 0 to 3 and 5 to 8
  // have the same again. Formulas in the tests count on it: =10*$x gives 20 at node 3.
  for (int y = 0; y < 2; ++y)
    for (int x = 0; x < 4; ++x) netz.ecke(x, y);
  netz.gitter(E_VIERECK4, 3, 1);
  // Pairs of place and value, from 0 at 0 to 1 at 1. As the first curve of the model it has the
  // number 1, which stands in the curve column of the expected lines.
  const float rampe[] = {0, 0, 1, 1};
  amplitude_schreiben(AMPLITUDE_TABELLE, rampe, "Rampe");
}
// A single solid with eight nodes. They can take neither a moment nor a turn, which several
// refusals rest on.
void wuerfel() { Pruefnetz().wuerfel(E_HEXAEDER8, 1); }

TEST_F(Bedingungen, Lager) {
  // An empty entry leaves its direction alone: with only y filled in, the record of node 1 shrinks
  // from 7 to 5, and y gets a record of its own with place 2. At node 3 x is 2, so =$x-1 gives 1,
  // the same as the turn about x, and both share a record with place 1 + 8 = 9. The values 1.0e-6
  // and 1.5e-6 print alike and still stay apart.
  const Spiel spiel = spielen(
      schalen,
      {"MI_LagerungBearbeiten", "EY_Knotenauswahl = 1 2", "BT_MenuSpeichern", erwartet("1 1 7 0 0.0000\n1 2 7 0 0.0000\n"),
       // one direction is moved, the others stay held
       "EY_LagerungXVerschiebung = ", "EY_LagerungZVerschiebung = ", "EY_LagerungYVerschiebung = 1,5", "EY_Knotenauswahl = 1",
       "BT_MenuSpeichern", erwartet("1 1 5 0 0.0000\n1 2 7 0 0.0000\n1 1 2 0 1.5000\n"),
       // equal values of a node stand together, close ones do not
       "EY_LagerungXVerschiebung = =$x-1", "EY_LagerungYVerschiebung = 1.0e-6", "EY_LagerungZVerschiebung = 1.5e-6",
       "EY_LagerungXDrehung = =1", "CX_LagerungFunktion = Rampe", "EY_Knotenauswahl = 3", "BT_MenuSpeichern",
       erwartet("1 1 5 0 0.0000\n1 2 7 0 0.0000\n1 1 2 0 1.5000\n1 3 9 1 1.0000\n1 3 2 1 0.0000\n1 3 4 1 0.0000\n"),
       // refused: the model stays
       "EY_LagerungXVerschiebung = abc", "EY_Knotenauswahl = 4", "EY_LagerungXVerschiebung = 1,5,2", "EY_Knotenauswahl = 4",
       "EY_LagerungXVerschiebung = =$q", "EY_Knotenauswahl = 4", "EY_LagerungXVerschiebung = =1/($x-3)", "EY_Knotenauswahl = 2:4",
       "BT_MenuSpeichern", "EY_LagerungXVerschiebung =  ", "EY_LagerungYVerschiebung = ", "EY_LagerungZVerschiebung = ",
       "EY_LagerungXDrehung = ", "EY_Knotenauswahl = 4", [] { EXPECT_EQ(randbedingungen_anzahl(), 7); }, "BT_MenuVerlassen"});
  // Two inputs end in this message: the unknown name $q, and a division by zero at node 4, where x
  // is 3. One such node refuses the whole pick 2:4. The 7 records that stay are the six supports
  // and the curve.
  constexpr Text formel = "ein analytischer Funktionsverlauf kann nicht ausgewertet werden";
  EXPECT_EQ(spiel.meldungen, meldungen({"eine Eingabe ist keine Zahl", "eine Eingabe ist keine Zahl", formel, formel,
                                        "es sind keine Knoten ausgewaehlt",
                                        "mindestens ein Eingabefeld muss einen Verschiebungs- oder Drehungswert beinhalten"}));
}

// What the solver does not hold by itself comes as an ordinary support: along the axis, on it in all directions.
TEST_F(Bedingungen, ZylindrischeLager) {
  // The axis runs along z through x = 1, y = 0, and node 2 lies on it. Nodes 1 and 3 get 28 = 4 +
  // 8 + 16, that is z and the turns about x and y, while node 2 gets 31 with x and y as well. The
  // later plain support takes z over from node 1, so 24 is left of its 28.
  spielen(schalen,
          {"MI_LagerungBearbeiten", "EY_Knotenauswahl = 2", "CX_LagerungTyp = zylindrische Lagerung",
           "EY_LagerungAchsenstuetzpunkt = 1 0 0", "RB_LagerungZAchse", "EY_Knotenauswahl = 1:3", "BT_MenuSpeichern",
           erwartet("6 1 3 0 1.0000 0.0000 0.0000\n6 2 3 0 1.0000 0.0000 0.0000\n6 3 3 0 1.0000 0.0000 0.0000\n"
                    "1 1 28 0 0.0000\n1 2 31 0 0.0000\n1 3 28 0 0.0000\n"),
           // newer input in single directions comes without the cylinder below it
           "EY_Knotenauswahl = 5", "CX_LagerungTyp = translatorische Lagerung", "EY_Knotenauswahl = 1 5", "Bild zylinder",
           [] {
             // The play may run in another language than German, so the expected text goes through
             // the same translation as the label.
             EXPECT_EQ(lagerhinweise(), std::string(physik_sprache("dazu bleibt ")) + "alpha beta|" +
                                            std::string(physik_sprache("zylindrische Lagerung")) + "|");
           },
           "BT_MenuSpeichern",
           erwartet("6 1 3 0 1.0000 0.0000 0.0000\n6 2 3 0 1.0000 0.0000 0.0000\n6 3 3 0 1.0000 0.0000 0.0000\n"
                    "1 1 24 0 0.0000\n1 2 31 0 0.0000\n1 3 28 0 0.0000\n1 1 7 0 0.0000\n1 5 7 0 0.0000\n")});
  // Without a point nothing turns about the origin by mistake. What is entered for the next hole is none of the foot's business.
  const Spiel spiel =
      spielen(wuerfel, {"MI_LagerungBearbeiten", "EY_Knotenauswahl = 1", "CX_LagerungTyp = zylindrische Lagerung",
                        "EY_LagerungAchsenstuetzpunkt = ", "RB_LagerungXAchse", "EY_Knotenauswahl = 3",
                        "EY_LagerungAchsenstuetzpunkt = 0 0", "EY_Knotenauswahl = 3", "EY_LagerungAchsenstuetzpunkt = 0 0 0",
                        "BT_MenuSpeichern", erwartet("1 1 7 0 0.0000\n"), "EY_Knotenauswahl = 3", "BT_MenuSpeichern",
                        erwartet("1 1 7 0 0.0000\n6 3 1 0 0.0000 0.0000 0.0000\n1 3 1 0 0.0000\n")});
  // One message is for the empty point and one for "0 0", which lacks a number. The record "1 3 1"
  // holds x alone, because the nodes of a solid don't turn and need no more than the direction of
  // the axis.
  EXPECT_EQ(spiel.meldungen, meldungen({"es ist kein Stuetzpunkt angegeben", "es ist kein Stuetzpunkt angegeben"}));
}

TEST_F(Bedingungen, KraefteUndMomente) {
  const auto mit_set = [] {
    schalen();
    knotenset_schreiben("RAND");
    for (const int k : {4, 8}) knotensetknoten_schreiben(k);
    // A negative target is a set: -1 is the first one, RAND, so this single record loads the nodes
    // 4 and 8.
    const int last[] = {5, R_PUNKTLAST, -1, 1, 0, float2integer(1000)};
    randbedingungen_schreiben(last);
  };
  // A force at node 4 breaks up the record of the set: node 8 keeps its 1000 under its own number,
  // and node 4 has the new values. The entries also differ between the two dialogs that share
  // them: for forces they start empty, for supports with 0.0.
  Spiel spiel =
      spielen(mit_set,
              {[] {
                 journal_eintragen(901, std::array{1, 2, 0});
               },  // the value of a node, still shown
               "MI_KraftBearbeiten", "BT_MenuSpeichern", [] { EXPECT_EQ(text_lesen("EY_LagerungXVerschiebung"), ""); },
               "EY_LagerungXVerschiebung = 500", "EY_LagerungZDrehung = 2", "EY_Knotenauswahl = 4", "BT_MenuSpeichern",
               erwartet("51 8 1 0 1000.0000\n51 4 1 0 500.0000\n51 4 6 0 2.0000\n"), "EY_LagerungZDrehung = ", "BT_MenuVerlassen",
               "MI_LagerungBearbeiten", [] { EXPECT_EQ(text_lesen("EY_LagerungXVerschiebung"), "0.0"); }});
  // It comes from the first save, when nothing is picked yet.
  EXPECT_EQ(spiel.meldungen, meldungen({"es sind keine Knoten ausgewaehlt"}));
  spiel = spielen(wuerfel, {"MI_KraftBearbeiten", "EY_LagerungXDrehung = 1", "EY_Knotenauswahl = A",
                            "EY_LagerungXDrehung = ", "EY_LagerungZVerschiebung = -1", "EY_Knotenauswahl = 8", "BT_MenuSpeichern",
                            erwartet("51 8 3 0 -1.0000\n")});
  // A moment alone is refused even for all eight nodes. The force that follows goes through, and
  // nothing of the refused pick is left in the model.
  EXPECT_EQ(spiel.meldungen, meldungen({"keiner der ausgewaehlten Knoten kann ein Moment aufnehmen"}));
}

// A corrected entry holds for the pick before it once the user says so, and for those before that which had the same entries.
// Earlier ones keep their values, and who doesn't say so finds everything as it was.
TEST_F(Bedingungen, KorrigierteEingaben) {
  constexpr Text frage = "eine Eingabe wurde nach der letzten Auswahl geaendert. Soll sie auch fuer diese Auswahl gelten?",
                 fuer_zwei =
                     "eine Eingabe wurde nach der letzten Auswahl geaendert. Soll sie auch fuer die letzten 2 Auswahlen gelten?",
                 keine_zahl = "eine Eingabe ist keine Zahl";
  const auto kraft = [](const char* wert) { return std::string("EY_LagerungXVerschiebung = ") + wert; };
  const auto nichts = erwartet("");
  // In the first case the picks of node 2 and of nodes 3 and 4 were both made with 110, so Ja
  // gives 10 to all three, while node 1 was picked with 7 and keeps it. In the second Undo drops 3
  // and 4 before, so the question speaks of one pick. Without Ja save only asks and writes
  // nothing. A formula is worked out anew for each node: =10*$x gives 0 at node 1 and 20 at node
  // 3.
  const struct {
    std::vector<Handlung> handlungen;
    std::string meldungen, bedingungen;
  } faelle[] = {
      {{"MI_KraftBearbeiten", kraft("7"), "EY_Knotenauswahl = 1", kraft("110"), "EY_Knotenauswahl = 2", "EY_Knotenauswahl = 3 4",
        kraft("10"), "Ja", "BT_MenuSpeichern"},
       "",
       "51 1 1 0 7.0000\n51 2 1 0 10.0000\n51 3 1 0 10.0000\n51 4 1 0 10.0000\n"},
      {{"MI_KraftBearbeiten", kraft("7"), "EY_Knotenauswahl = 1", kraft("110"), "EY_Knotenauswahl = 2", "EY_Knotenauswahl = 3 4",
        "BT_KnotenauswahlUndo", kraft("10"), "BT_MenuSpeichern", nichts, "Ja", "BT_MenuSpeichern"},
       meldungen({frage}),
       "51 1 1 0 7.0000\n51 2 1 0 10.0000\n"},
      {{"MI_KraftBearbeiten", kraft("7"), "EY_Knotenauswahl = 1", kraft("110"), "EY_Knotenauswahl = 2", "EY_Knotenauswahl = 3 4",
        kraft("10"), "BT_MenuSpeichern"},
       meldungen({fuer_zwei}),
       ""},
      {{"MI_KraftBearbeiten", kraft("110"), "EY_Knotenauswahl = 1", kraft("1x"), "Ja", "BT_MenuSpeichern", nichts, kraft("10"),
        "Ja", "BT_MenuSpeichern"},
       meldungen({keine_zahl}),
       "51 1 1 0 10.0000\n"},
      {{"MI_LagerungBearbeiten", "EY_Knotenauswahl = 2", "EY_LagerungYVerschiebung = 5", "Ja", "BT_MenuSpeichern"},
       "",
       "1 2 5 0 0.0000\n1 2 2 0 5.0000\n"},
      {{"MI_TemperaturBearbeiten", "EY_TemperaturWert = 20", "EY_Knotenauswahl = 1 3", "EY_TemperaturWert = =10*$x", "Ja",
        "BT_MenuSpeichern"},
       "",
       "401 1 1 0 0.0000\n401 3 1 0 20.0000\n"},
      {{"MI_SchwerkraftBearbeiten", "EY_SchwerkraftZWert = -9810", "EY_Elementauswahl = 2 3", "EY_SchwerkraftZWert = -9.81", "Ja",
        "BT_MenuSpeichern"},
       "",
       "62 2 1 0 0.0000 0.0000 -9.8100\n62 3 1 0 0.0000 0.0000 -9.8100\n"},
  };
  // Each case starts from a new model and gets one more step at its end, which compares the
  // conditions. The message is checked behind the play, so a question that is asked once too often
  // fails as well.
  for (const auto& fall : faelle) {
    std::vector<Handlung> handlungen = fall.handlungen;
    handlungen.push_back(erwartet(fall.bedingungen.c_str()));
    EXPECT_EQ(spielen(schalen, handlungen).meldungen, fall.meldungen);
  }
  // Sides stay with their pick, whatever way of picking is chosen behind it.
  const Spiel seiten = spielen(
      wuerfel, {"MI_FlaechenlastBearbeiten", "EY_FlaechenlastSeite = 3", "EY_FlaechenlastDruck = 1", "EY_Elementauswahl = 1",
                "CX_Elementauswahl1 = Kantenwinkel", "BT_MenuSpeichern", erwartet("61 1 3 0 1.0000\n"), "Klick Element 1",
                "CX_Elementauswahl1 = Elementnummer", "EY_FlaechenlastDruck = 5", "Ja", "BT_MenuSpeichern",
                [] { EXPECT_EQ(randbedingungen_lesen(randbedingungen_anzahl())[RW_WERT], float2integer(5)); },
                "EY_FlaechenlastSeite = 4", "EY_Elementauswahl = 1", "EY_FlaechenlastSeite = 6", "Ja", "BT_MenuSpeichern",
                [] { EXPECT_EQ(randbedingungen_lesen(randbedingungen_anzahl())[RW_STELLE], 6); }});
  // No question may be left over. Ja carries a corrected side to the pick before just as it does a
  // value: the last record has side 6, although its element was picked with side 4.
  EXPECT_EQ(seiten.meldungen, "");
}

TEST_F(Bedingungen, Temperaturen) {
  // The first pick comes before any temperature is typed and is refused. Node 3 is in two picks of
  // the same OK, and the later one counts: 10 * 2 = 20 with the curve, and no second record of the
  // value without it.
  const Spiel spiel = spielen(
      schalen, {"MI_TemperaturBearbeiten", "EY_Knotenauswahl = 1", "EY_TemperaturWert = 20", "EY_Knotenauswahl = 1:3",
                "EY_TemperaturWert = =10*$x", "CX_TemperaturFunktion = Rampe", "EY_Knotenauswahl = 3 4", "BT_MenuSpeichern",
                erwartet("401 1 1 0 20.0000\n401 2 1 0 20.0000\n401 3 1 1 20.0000\n401 4 1 1 30.0000\n")});
  EXPECT_EQ(spiel.meldungen, meldungen({"es ist keine Temperatur angegeben"}));
}

TEST_F(Bedingungen, JedeSchreibweiseIstDieselbeZahl) {
  std::vector<Handlung> handlungen = {"MI_TemperaturBearbeiten"};
  // Each spelling goes to a node of its own, 1 to 6, so no later one can cover an earlier one that
  // was read wrongly.
  for (int k = 1; const char* zahl : {"1,5", "1.5", "15e-1", "=3/2", "  1.5 ", "= 1,5"}) {
    handlungen.push_back(std::string("EY_TemperaturWert = ") + zahl);
    handlungen.push_back("EY_Knotenauswahl = " + std::to_string(k++));
  }
  handlungen.push_back("BT_MenuSpeichern");
  EXPECT_EQ(spielen(schalen, handlungen).meldungen, "");
  // Six temperatures and the curve of schalen(), which is record 1. Therefore the loop starts with
  // 2.
  ASSERT_EQ(randbedingungen_anzahl(), 7);
  // Compares the stored bits, so the spellings must give the very same float and not only a close
  // one.
  for (int i = 2; i <= 7; ++i) EXPECT_EQ(randbedingungen_lesen(i)[RW_WERT], float2integer(1.5f));
}

// Two load cases: LF1 (record 1) and LF2.
void lastfaelle() {
  parameter_schreiben(P_LASTFAELLE, 1);
  for (const Text name : {"LF1", "LF2"}) {
    // Pairs of load case and factor: LF1 is 1 in the first case and 0 in the second, LF2 the other
    // way round.
    const float verlauf[] = {1, name == "LF1" ? 1.f : 0.f, 2, name == "LF1" ? 0.f : 1.f};
    // The numbers go on behind the curves that the model has. After wuerfel() these two are 1 and
    // 2, after schalen() with its Rampe they are 2 and 3. The tests name them by these numbers.
    amplitude_schreiben(AMPLITUDE_TABELLE, verlauf, name);
  }
}

// Supports by a user who changes his mind, beside a plain map from node, direction and curve to the value that was saved last.
TEST_F(Bedingungen, ZufaelligeLagerungen) {
  // The fixed seed gives the same 60 steps in each run, so a failure can be repeated.
  std::mt19937 zufall(7);
  const auto wurf = [&](int n) { return static_cast<int>(zufall() % static_cast<unsigned>(n)); };
  constexpr int knoten = 20;
  using Karte = std::map<std::array<int, 3>, float>;
  // The nodes with the entries and the curve of that moment. What is typed later must not change
  // an open pick, so it has its own copies.
  struct Auswahl {
    std::vector<int> knoten;
    std::array<std::string, 3> werte;  // empty: this direction stays as it is
    int kurve;
  };
  Karte soll;
  const auto eintragen = [](Karte& karte, const Auswahl& a) {
    for (const int k : a.knoten)
      for (int i = 0; i < 3; ++i)
        if (!a.werte[i].empty()) {
          // A value without a curve (0) sweeps away all that was given for this node and
          // direction. One with a curve takes away only the value without a curve and its own
          // older one: LF2 leaves LF1 standing.
          for (const int alte : {0, 1, 2})
            if (!alte || !a.kurve || alte == a.kurve) karte.erase({k, i, alte});
          karte[{k, i, a.kurve}] = std::stof(a.werte[i]);
        }
  };
  // The entries tell what the open picks hold, or a line does.
  const auto zeile_pruefen = [&](const std::vector<Auswahl>& offen, const std::array<std::string, 3>& eingaben, int kurve) {
    // gehalten is what the open picks give, gezeigt what the same nodes would get from the entries
    // as they stand now. A line must show exactly when the two differ. Both are worked out while
    // the steps are being collected, so the check keeps copies of them.
    Karte gehalten, gezeigt;
    for (const Auswahl& a : offen) eintragen(gehalten, a), eintragen(gezeigt, {a.knoten, eingaben, kurve});
    return Handlung([=] { EXPECT_EQ(lagerhinweise().find(" Knoten: ") == std::string::npos, gehalten == gezeigt); });
  };
  // Must agree with the record in modell below: place 5 is x and z, with the value 9 at the odd
  // nodes.
  for (int k = 1; k <= knoten; k += 2) soll[{k, 0, 0}] = soll[{k, 2, 0}] = 9;  // on a set

  constexpr Text felder[] = {"EY_LagerungXVerschiebung", "EY_LagerungYVerschiebung", "EY_LagerungZVerschiebung"};
  std::vector<Handlung> handlungen = {"MI_LagerungBearbeiten"};
  std::array<std::string, 3> eingaben = {"0.0", "0.0", "0.0"};
  std::vector<Auswahl> offen;
  int kurve = 0;
  for (int schritt = 0; schritt < 60; ++schritt) {
    // Six of ten draws make a new pick, two take one back, one leaves the dialog and one saves.
    // Taking back and saving do nothing while no pick is open.
    const int was = wurf(10);
    if (was < 6) {
      const std::size_t feld = static_cast<std::size_t>(wurf(3));
      // An entry is emptied only while the next one, counted in a circle, is filled. So at least
      // one of the three always has a value. The dialog refuses a pick with nothing but empty
      // entries, and this test expects no message.
      eingaben[feld] = wurf(3) || eingaben[(feld + 1) % 3].empty() ? std::to_string(wurf(9)) : "";
      kurve = wurf(3);
      Auswahl a = {{}, eingaben, kurve};
      std::string nummern;
      // The same node can be drawn twice in one pick. The map takes that without harm, and the
      // dialog has to as well.
      for (int n = 1 + wurf(4); n > 0; --n)
        a.knoten.push_back(1 + wurf(knoten)), nummern += std::to_string(a.knoten.back()) + " ";
      handlungen.push_back(std::string(felder[feld]) + " = " + eingaben[feld]);
      handlungen.push_back(
          std::array{"CX_LagerungFunktion = keine Funktion", "CX_LagerungFunktion = LF1", "CX_LagerungFunktion = LF2"}[a.kurve]);
      handlungen.push_back("EY_Knotenauswahl = " + nummern);
      offen.push_back(a);
    } else if (was < 8 && !offen.empty()) {
      handlungen.push_back("BT_KnotenauswahlUndo");
      offen.pop_back();
    } else if (was == 8) {
      // Leaving drops the open picks without saving, and the dialog opens again with zeros and no
      // curve. The lines below do the same on the side of the plain map.
      for (const char* h : {"BT_MenuVerlassen", "MI_LagerungBearbeiten"}) handlungen.push_back(h);
      eingaben = {"0.0", "0.0", "0.0"};
      kurve = 0;
      offen.clear();
    } else if (!offen.empty()) {
      handlungen.push_back("BT_MenuSpeichern");
      // The picks go in as they were made, so the later one wins where two share a node. The
      // entries stay as they are, because OK does not reset them.
      for (const Auswahl& a : offen) eintragen(soll, a);
      offen.clear();
    }
    // Follows each step, also one that had nothing to do.
    handlungen.push_back(zeile_pruefen(offen, eingaben, kurve));
  }
  const auto modell = [] {
    // 20 / 2 - 1 = 9 squares in a row have exactly 20 nodes.
    Pruefnetz().gitter(E_VIERECK4, knoten / 2 - 1, 1);
    lastfaelle();
    knotenset_schreiben("HALBE");
    for (int k = 1; k <= knoten; k += 2) knotensetknoten_schreiben(k);
    const int lager[] = {5, R_VERSCHIEBUNG, -1, 5, 0, float2integer(9)};
    randbedingungen_schreiben(lager);
  };
  // Played in German only, because zeile_pruefen looks for the German word in the lines.
  EXPECT_EQ(einmal_spielen(DEUTSCH, modell, handlungen).meldungen, "");
  Karte ist;
  int anzahl = 0;
  for (int i = 1; i <= randbedingungen_anzahl(); ++i) {
    const int* b = randbedingungen_lesen(i);
    if (b[RW_TYP] != R_VERSCHIEBUNG) continue;
    // Sets are resolved into their nodes and places into single directions: a record with place 5
    // gives f = 0 and f = 2. How the dialog groups its records therefore doesn't matter for the
    // comparison.
    for (const int k : zielknoten(b))
      for (int f = 0; f < 3; ++f)
        if (b[RW_STELLE] >> f & 1) ist[{k, f, b[RW_AMPLITUDE]}] = integer2float(b[RW_WERT]), ++anzahl;
  }
  EXPECT_EQ(ist, soll);
  // The map keeps one value for each node, direction and curve, while anzahl counts each time one
  // is given. If two records give the same, the count is larger than the map.
  EXPECT_EQ(anzahl, std::ssize(ist)) << "a direction is given twice";
}

TEST_F(Bedingungen, Flaechenlasten) {
  const auto netz = [] {
    Pruefnetz n;
    n.wuerfel(E_HEXAEDER8, 2);
    n.element(E_VIERECK4, zelle(5, 5, 0));
  };
  // $z is taken in the middle of the side: side 6 of element 1 reaches from z = 0 to 1 and gets
  // 0.5, that of element 5 in the upper layer gets 1.5. The first pick has no side and the second
  // no pressure, so both are refused.
  const Spiel spiel =
      spielen(netz, {"MI_FlaechenlastBearbeiten", "EY_Elementauswahl = 1", "EY_FlaechenlastSeite = 6", "EY_Elementauswahl = 1",
                     "EY_FlaechenlastDruck = =$z", "EY_Elementauswahl = 1 5", "EY_FlaechenlastSeite = 1",
                     "EY_FlaechenlastDruck = 3", "EY_Elementauswahl = 1 9", "BT_MenuSpeichern",
                     erwartet("61 1 6 0 0.5000\n61 5 6 0 1.5000\n61 1 1 0 3.0000\n61 9 1 0 3.0000\n"),
                     // a shell has one side, a side has a number, and sides are numbered from 1 to 6
                     "EY_FlaechenlastSeite = 2", "EY_Elementauswahl = 1 9", "EY_FlaechenlastSeite = 7", "EY_Elementauswahl = 1",
                     // sides that are picked with their elements: all of the upper face
                     "BT_Flaechenkanten", "CX_Elementauswahl1 = Kantenwinkel",
                     [] { EXPECT_EQ(text_lesen("EY_FlaechenlastSeite"), physik_sprache("wird automatisch bestimmt")); },
                     "Klick Element 8", "BT_MenuSpeichern", "Bild flaechenlast", "CX_Elementauswahl1 = Elementnummer",
                     [] { EXPECT_EQ(text_lesen("EY_FlaechenlastSeite"), ""); }});
  // Side 2 for the elements 1 and 9 is refused as a whole, because the shell 9 has only one side.
  // Element 1 doesn't get it either.
  EXPECT_EQ(spiel.meldungen, meldungen({"es muss eine Elementseite angegeben werden", "es ist keine Flaechenlast angegeben",
                                        "ein ausgewaehltes Element besitzt die angegebene Elementseite nicht",
                                        "es muss eine Elementseite zwischen eins und sechs angegeben werden"}));
  // The click on element 8 brings the whole upper face, the elements 5 to 8 with their side 2. The
  // pressure is the 3 that was still in its entry.
  EXPECT_EQ(bedingungen(),
            "61 1 6 0 0.5000\n61 5 6 0 1.5000\n61 1 1 0 3.0000\n61 9 1 0 3.0000\n"
            "61 5 2 0 3.0000\n61 6 2 0 3.0000\n61 7 2 0 3.0000\n61 8 2 0 3.0000\n");
}

TEST_F(Bedingungen, Schwerkraft) {
  // Gravity is one record with three parts, so here an empty entry counts as 0 and the new record
  // replaces the old one as a whole. Only with the tick does a second one come beside it. The
  // message belongs to the first pick, which had no value yet.
  const Spiel spiel =
      spielen(wuerfel, {"MI_SchwerkraftBearbeiten", "EY_Elementauswahl = 1", "EY_SchwerkraftZWert = -9.81",
                        "EY_Elementauswahl = A", "BT_MenuSpeichern", erwartet("62 1 1 0 0.0000 0.0000 -9.8100\n"),
                        "EY_SchwerkraftXWert = 1", "EY_SchwerkraftZWert = ", "EY_Elementauswahl = A", "BT_MenuSpeichern",
                        erwartet("62 1 1 0 1.0000 0.0000 0.0000\n"), "CB_SchwerkraftDoppelt", "EY_Elementauswahl = A",
                        "BT_MenuSpeichern", erwartet("62 1 1 0 1.0000 0.0000 0.0000\n62 1 1 0 1.0000 0.0000 0.0000\n")});
  EXPECT_EQ(spiel.meldungen,
            meldungen({"mindestens in eine Richtung muss eine Erdbeschleunigung ungleich null angegeben werden"}));
}

TEST_F(Bedingungen, Stroemungsgroessen) {
  // This dialog is opened by its key and not by a menu entry. The equal velocities in x and y
  // share a record with place 1 + 2 = 3, and the pressure has one of its own.
  spielen(schalen, {[] { dialog_oeffnen(2600); }, "EY_StroemungsgroessenXGeschwindigkeit = 1",
                    "EY_StroemungsgroessenYGeschwindigkeit = 1", "EY_StroemungsgroessenDruck = 0", "EY_Knotenauswahl = 1",
                    "BT_MenuSpeichern", erwartet("101 1 3 0 1.0000\n101 1 8 0 0.0000\n")});
}

// A model with every kind, some of them on sets.
void alles() {
  Pruefnetz netz;
  netz.wuerfel(E_HEXAEDER8, 2);
  const float rampe[] = {0, 0, 1, 1};
  // eins and zwei hold the bits of 1.5 and -0.000002, not 1 and 2. The small value has a reason:
  // bedingungen() prints it as -0.0000, but the info table must show it as -2.0e-006.
  const int k1 = amplitude_schreiben(AMPLITUDE_TABELLE, rampe, "k1"), eins = float2integer(1.5f), zwei = float2integer(-2e-6f);
  knotenset_schreiben("RAND");
  for (const int k : {1, 2, 3}) knotensetknoten_schreiben(k);
  elementset_schreiben("OBEN");
  for (const int e : {5, 6}) elementsetelement_schreiben(e);
  // Nine records, and with the curve the model counts 10. The numbers in the test Loeschen start
  // from there. A target of -1 means RAND for nodes and OBEN for elements.
  const std::vector<int> saetze[] = {
      {5, R_VERSCHIEBUNG, 12, 7, k1, 0},  {5, R_VERSCHIEBUNG, -1, 1, 0, eins},     {7, R_ZYLINDERLAGERUNG, 2, 2, 0, 0, eins, 0},
      {5, R_PUNKTLAST, -1, 1, 0, eins},   {5, R_PUNKTLAST, 2, 1, 0, zwei},         {5, R_FLAECHENLAST, -1, 2, k1, eins},
      {5, R_FLAECHENLAST, 5, 1, 0, zwei}, {7, R_SCHWERKRAFT, 1, 1, 0, 0, 0, eins}, {5, R_TEMPERATUR, 4, 1, k1, eins}};
  for (const std::vector<int>& satz : saetze) randbedingungen_schreiben(satz.data());
}

std::string liste() {
  std::string text;
  for (int i = 1; i <= kwTextbox_Zeilenanzahl("TB_LagerinfoTabelle"); ++i) {
    // Starts empty for each line, so nothing of the line before can be taken for the next.
    char zeile[kwtextpuffer] = "";
    kwTextbox_Zeile_lesen("TB_LagerinfoTabelle", i, zeile);
    text += zeile + std::string("\n");
  }
  return text;
}
Handlung gelistet(const char* soll) {
  return [=] {
    // The expected table is German. In another language the steps are still played, only the
    // comparison is left out.
    if (sprache() != DEUTSCH) return;
    EXPECT_EQ(liste(), soll);
  };
}

TEST_F(Bedingungen, Listen) {
  // The picks add up: behind node 12 come the lines of node 2, while node 4 has no support and
  // gives no line. Undo takes them back one by one until the table is empty. Records on sets
  // appear under the number of each node, so node 2 shows the force of RAND and its own one.
  spielen(alles, {"MI_LagerungInfo",
                  "EY_Knotenauswahl = 12",
                  gelistet("12, ux: 0.0, Funktion: k1\n12, uy: 0.0, Funktion: k1\n12, uz: 0.0, Funktion: k1\n"),
                  "EY_Knotenauswahl = 2 4",
                  gelistet("12, ux: 0.0, Funktion: k1\n12, uy: 0.0, Funktion: k1\n12, uz: 0.0, Funktion: k1\n"
                           "2, ux: 1.5\n2, Drehung um y-Achse, Stuetzpunkt: 0.0 1.5 0.0\n"),
                  "BT_KnotenauswahlUndo",
                  "BT_KnotenauswahlUndo",
                  gelistet(""),
                  "MI_KraftInfo",
                  "EY_Knotenauswahl = A",
                  gelistet("1, Fx: 1.5\n2, Fx: 1.5\n2, Fx: -2.0e-006\n3, Fx: 1.5\n"),
                  "MI_FlaechenlastInfo",
                  "CB_LagerinfoNummer",
                  "EY_Elementauswahl = 5",
                  gelistet("5, Seite: 2 dru: 1.5, Funktion: k1\n5, Seite: 1 dru: -2.0e-006\n"),
                  "MI_SchwerkraftInfo",
                  "EY_Elementauswahl = A",
                  gelistet("1, gz: 1.5\n"),
                  "MI_TemperaturInfo",
                  "EY_Knotenauswahl = 4",
                  gelistet("4, temp: 1.5, Funktion: k1\n"),
                  "BT_KnotenauswahlUndo",
                  gelistet("")});
}

// Each node has its own sequence of supports in x, with LF1, LF2 or no curve. A run takes the last one in its order. In the third
// load case both curves rest.
TEST_F(Bedingungen, ListenNennenWasHaelt) {
  const auto modell = [](bool getrennt) {
    // 26 squares have 54 nodes, more than the 39 that get a sequence.
    Pruefnetz().gitter(E_VIERECK4, 26, 1);
    const float lf1[] = {1, 1, 2, 0}, lf2[] = {1, 0, 2, 1, 3, 0};
    amplitude_schreiben(AMPLITUDE_TABELLE, lf1, "LF1");
    amplitude_schreiben(AMPLITUDE_TABELLE, lf2, "LF2");
    parameter_schreiben(P_LASTFAELLE, getrennt);
    // Counts through all sequences of one, two or three curves out of three: 3 + 9 + 27 = 39. Node
    // 5 gets (5 - 1) % 3 = 1, which is LF1, and then with rest = 4 / 3 = 1 a support without a
    // curve. wert numbers the supports of a node, so the value in a line tells which of them it
    // is.
    for (int k = 1; k <= 39; ++k)
      for (int rest = k, wert = 1; rest > 0; rest = (rest - 1) / 3, ++wert) {
        const int lager[] = {5, R_VERSCHIEBUNG, k, 1, (rest - 1) % 3, float2integer(static_cast<float>(wert))};
        randbedingungen_schreiben(lager);
      }
  };
  for (const bool getrennt : {false, true}) {
    const auto pruefen = [] {
      // For each node the records that hold it in at least one load case. The set keeps a record
      // once, even if it holds in all three, and sorts by number, which is the order that the
      // table must have.
      std::map<int, std::set<int>> haltende;
      for (const float lastfall : {1.f, 2.f, 3.f}) {
        // A later record of the same node overwrites the earlier one, so the last in the order of
        // the run is left.
        std::map<int, int> letzte;
        for (const int i : bedingungsfolge(lastfall))
          if (const int* b = randbedingungen_lesen(i); b[RW_TYP] == R_VERSCHIEBUNG) letzte[b[RW_ZIEL]] = i;
        for (const auto& [k, i] : letzte) haltende[k].insert(i);
      }
      std::string soll;
      for (const auto& [k, saetze] : haltende)
        for (const int i : saetze) {
          const int* b = randbedingungen_lesen(i);
          // The values are the whole numbers 1 to 3, so the digit and ".0" are what the table
          // shows.
          soll += formatiert("%i, ux: %i.0", k, static_cast<int>(integer2float(b[RW_WERT])));
          soll += (b[RW_AMPLITUDE] ? ", Funktion: " + std::string(amplitudenname(b[RW_AMPLITUDE])) : "") + '\n';
        }
      EXPECT_EQ(liste(), soll);
    };
    einmal_spielen(DEUTSCH, [&] { modell(getrennt); }, {"MI_LagerungInfo", "EY_Knotenauswahl = A", pruefen});
  }
}

TEST_F(Bedingungen, Loeschen) {
  // A failure prints all conditions, as the bare number would not tell which one is too many.
  const auto anzahl = [](int soll) { return [=] { EXPECT_EQ(randbedingungen_anzahl(), soll) << bedingungen(); }; };
  // First the translations are switched off, so node 2 loses only its cylinder and 10 becomes 9.
  // With them on again it leaves the set RAND, whose one record turns into two for the nodes 1 and
  // 3, which makes 10. Node 12 has no force, so nothing changes there. The surface load on OBEN
  // shrinks to element 5 and stays one record. Records that come from a set stand at the end of
  // the list.
  const Spiel spiel = spielen(
      alles,
      {"MI_LagerungLoeschen",
       "CB_LagerloeschenTranslation",
       "EY_Knotenauswahl = 2",
       "EY_Knotenauswahl = 2",
       "BT_MenuSpeichern",
       anzahl(9),
       "CB_LagerloeschenTranslation",
       "EY_Knotenauswahl = 2",
       "BT_MenuSpeichern",
       anzahl(10),
       "MI_KraftLoeschen",
       "EY_Knotenauswahl = 12",
       "BT_MenuSpeichern",
       anzahl(10),
       "MI_FlaechenlastLoeschen",
       "EY_Elementauswahl = 6",
       "BT_MenuSpeichern",
       anzahl(10),
       "MI_SchwerkraftLoeschen",
       "EY_Elementauswahl = A",
       "BT_MenuSpeichern",
       anzahl(9),
       "MI_TemperaturLoeschen",
       "EY_Knotenauswahl = A",
       "BT_MenuSpeichern",
       erwartet(
           "1 12 7 1 0.0000\n51 -1 1 0 1.5000\n51 2 1 0 -0.0000\n61 5 1 0 -0.0000\n1 1 1 0 1.5000\n1 3 1 0 1.5000\n61 5 2 1 1.5000\n")});
  // It is the answer to deleting a force at node 12, which has only a support.
  EXPECT_EQ(spiel.meldungen, meldungen({"es ist nichts zum Loeschen ausgewaehlt"}));
}

// The sum tells what a face really gets. Solids can be held in all directions, but not turned.
TEST_F(Bedingungen, SummeUndDrehungen) {
  // The words of these lines are German, so other languages play the steps without comparing.
  const auto zeilen = [](const char* soll) {
    return [=] {
      if (sprache() != DEUTSCH) return;
      EXPECT_EQ(lagerhinweise(), soll);
    };
  };
  const auto beides = [] {
    Pruefnetz netz;
    netz.wuerfel(E_HEXAEDER8, 1);
    netz.element(E_VIERECK4, zelle(5, 5, 0));
  };
  // 8 * -100 is -800. Then nodes 1 and 2 get a z of 0 instead, which leaves 6 * -100 = -600, and 2
  // * 1.5 = 3 in x and 2 * 2 = 4 as moment come along. While an entry has changed but nothing is
  // picked with it the sum is gone, and Undo brings the older sums back.
  Spiel spiel = spielen(schalen, {"MI_KraftBearbeiten",
                                  zeilen(""),
                                  "EY_LagerungZVerschiebung = -100",
                                  "EY_Knotenauswahl = A",
                                  "Bild kraefte",
                                  zeilen("8 Knoten, zusammen z: -800|"),
                                  "EY_LagerungXVerschiebung = 1.5",
                                  zeilen(""),
                                  "EY_LagerungYDrehung = 2",
                                  "EY_LagerungZVerschiebung = 0",
                                  "EY_Knotenauswahl = 1 2",
                                  zeilen("8 Knoten, zusammen x: 3|z: -600|My: 4|"),
                                  "Bild kraefte_moment",
                                  "BT_KnotenauswahlUndo",
                                  zeilen("8 Knoten, zusammen z: -800|"),
                                  "BT_KnotenauswahlUndo",
                                  zeilen(""),
                                  "EY_Knotenauswahl = 1",
                                  "BT_MenuSpeichern",
                                  zeilen("")});
  EXPECT_EQ(spiel.meldungen, "");
  // The curve stands before the sum, since 2 * -25 = -50 holds only together with its factor.
  spielen(schalen, {"MI_KraftBearbeiten", "CX_LagerungFunktion = Rampe", "EY_LagerungYVerschiebung = -25",
                    "EY_Knotenauswahl = 1 2", zeilen("2 Knoten, zusammen Rampe |y: -50|")});
  // The nodes 1 to 8 belong to the solid alone, so a turn of 0.1 for them is refused. With node 9
  // of the shell in the same pick it goes through, for node 1 as well. A turn of 0 is accepted
  // even at node 2 alone.
  spiel = spielen(beides, {"MI_LagerungBearbeiten", "EY_LagerungXVerschiebung = ", "EY_LagerungYVerschiebung = ",
                           "EY_LagerungZVerschiebung = ", "EY_LagerungZDrehung = 0.1", "EY_Knotenauswahl = 1:8",
                           "EY_Knotenauswahl = 1 9", "EY_LagerungZDrehung = 0", "EY_Knotenauswahl = 2", "BT_MenuSpeichern",
                           erwartet("1 1 32 0 0.1000\n1 9 32 0 0.1000\n1 2 32 0 0.0000\n")});
  EXPECT_EQ(spiel.meldungen, meldungen({"keiner der ausgewaehlten Knoten kann sich drehen"}));
}

// An empty entry leaves what is there, and few think of it: who makes a hinge of a clamp hears what stays clamped.
TEST_F(Bedingungen, LeereFelderLassenWasDaIst) {
  const auto modell = [] {
    schalen();
    // Node 1 is held in all six directions (63) and has a force, node 2 is moved in x, and node 4
    // has x and y with the curve Rampe. Node 3 has nothing.
    const int eingespannt[] = {5, R_VERSCHIEBUNG, 1, 63, 0, 0}, gefuehrt[] = {5, R_VERSCHIEBUNG, 2, 1, 0, float2integer(5)},
              rampe[] = {5, R_VERSCHIEBUNG, 4, 3, 1, float2integer(5)}, kraft[] = {5, R_PUNKTLAST, 1, 1, 0, float2integer(1000)};
    for (const int* b : {eingespannt, gefuehrt, rampe, kraft}) randbedingungen_schreiben(b);
  };
  const struct {
    // Node 1 has 63, so filling in x, y and z replaces 7 and leaves the three turns, while z alone
    // leaves x and y too. At node 2 the new x covers the old one, so there is nothing to tell. At
    // node 4 the curve is named, because its x and y go on with it. A force tells the old value:
    // it stays beside a z, but an x replaces it.
    const char *menue, *felder, *knoten, *hinweise;  // which entries are filled in
  } faelle[] = {
      {"MI_LagerungBearbeiten", "XYZ", "1", "dazu bleibt alpha beta gamma|"},
      {"MI_LagerungBearbeiten", "Z", "1", "dazu bleibt |ux uy alpha beta gamma|"},
      {"MI_LagerungBearbeiten", "XYZ", "2", ""},
      {"MI_LagerungBearbeiten", "XYZ", "3", ""},
      {"MI_LagerungBearbeiten", "Z", "1:3", "dazu bleibt |ux uy alpha beta gamma|"},
      {"MI_LagerungBearbeiten", "Z", "4", "dazu bleibt Rampe|"},
      {"MI_KraftBearbeiten", "Z", "1", "1 Knoten, zusammen z: -500|dazu bleibt x: 1000|"},
      {"MI_KraftBearbeiten", "XZ", "1", "1 Knoten, zusammen x: -500|z: -500|ersetzt x: 1000|"},
  };
  for (const auto& f : faelle) {
    std::vector<Handlung> handlungen = {f.menue};
    for (const char* feld : {"X", "Y", "Z"}) {
      const char* wert = Text(f.menue) == "MI_KraftBearbeiten" ? "-500" : "0.0";
      // Directions that aren't named in felder are emptied on purpose, as the dialog for supports
      // starts with 0.0 in them and would fill them in.
      handlungen.push_back(
          formatiert("EY_Lagerung%sVerschiebung = %s", feld, Text(f.felder).find(*feld) != Text::npos ? wert : ""));
    }
    handlungen.push_back(std::string("EY_Knotenauswahl = ") + f.knoten);
    handlungen.push_back([f] { EXPECT_EQ(lagerhinweise(), f.hinweise) << f.menue << " " << f.felder << " " << f.knoten; });
    EXPECT_EQ(einmal_spielen(DEUTSCH, modell, handlungen).meldungen, "");
  }
}

// How each of the five dialogs gives a value to a place.
struct Eingabeweg {
  // funktion and wert are only the names of the box and the entry, to which the tests add " = "
  // and a value. auswahl is already a whole step and picks node or element 1.
  const char *menue, *funktion, *wert, *auswahl;
};
// The order counts: LastfaelleAnEinerStelle takes the first way for supports and the last one for
// temperatures.
constexpr Eingabeweg wege[] = {
    {"MI_LagerungBearbeiten", "CX_LagerungFunktion", "EY_LagerungXVerschiebung", "EY_Knotenauswahl = 1"},
    {"MI_KraftBearbeiten", "CX_LagerungFunktion", "EY_LagerungXVerschiebung", "EY_Knotenauswahl = 1"},
    {"MI_FlaechenlastBearbeiten", "CX_FlaechenlastFunktion", "EY_FlaechenlastDruck", "EY_Elementauswahl = 1"},
    {"MI_SchwerkraftBearbeiten", "CX_SchwerkraftFunktion", "EY_SchwerkraftXWert", "EY_Elementauswahl = 1"},
    {"MI_TemperaturBearbeiten", "CX_TemperaturFunktion", "EY_TemperaturWert", "EY_Knotenauswahl = 1"}};

// The lines above the save button: "2 Knoten: ux uy uz|1 Knoten: ux uz|"
Handlung hinweise(std::string soll) {
  return [=] {
    // Supports and forces share the dialog Lagerung, whose lines have other names than those of
    // the other dialogs. The open dialog is asked when the step runs, since one play may open
    // several.
    const std::string name = std::string(offener_dialog()->name);
    std::string ist;
    // Lines that don't exist are skipped.
    for (int i = 1; i <= 9; ++i)
      if (const std::string zeile = zeile_lesen("LB_" + name + (name == "Lagerung" ? "Summe" : "Hinweise") + std::to_string(i));
          !zeile.empty())
        ist += zeile + "|";
    // English is let through without a comparison, but the steps before it have run there as well.
    EXPECT_TRUE(sprache() == ENGLISCH || ist == soll) << ist;
  };
}

// A pick keeps the entries of its moment. Where those of the dialog don't tell what the open picks hold, the lines do, and OK
// asks nothing.
TEST_F(Bedingungen, ZeilenSagenWasDieEingabenNichtSagen) {
  const auto verschiebung = [](const char* richtung, const char* wert) {
    return Handlung(formatiert("EY_Lagerung%sVerschiebung = %s", richtung, wert));
  };
  // Four solids in a row along x. Kantenwinkel at element 1 or a pick of A can reach more than one
  // of them.
  const auto vier_wuerfel = [] {
    Pruefnetz netz;
    for (int x = 0; x < 4; ++x) netz.element(E_HEXAEDER8, zelle(x, 0, 0));
  };
  // In the first case node 3 is picked without y, so two lines are needed. After Undo the y entry
  // is still empty and the line stays. Picking 1 and 2 again without y takes nothing away: y comes
  // from the first pick (place 2), x and z from the second (place 5). Sides count one by one: side
  // 3 of one element and side 2 of four make "5 Seiten" as soon as all have the same pressure.
  const struct {
    void (*modell)();
    std::vector<Handlung> handlungen;
    std::string bedingungen;
  } faelle[] = {
      {schalen,
       {"MI_LagerungBearbeiten", "EY_Knotenauswahl = 1 2", hinweise(""), verschiebung("Y", ""), "EY_Knotenauswahl = 3",
        "Bild lager_zeilen", hinweise("2 Knoten: ux uy uz|1 Knoten: ux uz|"), "BT_KnotenauswahlUndo",
        hinweise("2 Knoten: ux uy uz|"), "EY_Knotenauswahl = 1 2", hinweise("2 Knoten: ux uy uz|")},
       "1 1 2 0 0.0000\n1 2 2 0 0.0000\n1 1 5 0 0.0000\n1 2 5 0 0.0000\n"},
      // what is typed and taken back changes nothing, also when it stands beside an older pick
      {schalen,
       {"MI_LagerungBearbeiten", verschiebung("X", "5"), "EY_Knotenauswahl = 1", verschiebung("X", "7"), "EY_Knotenauswahl = 2",
        "BT_KnotenauswahlUndo", hinweise("1 Knoten: ux=5 uy uz|"), verschiebung("X", "8"), hinweise(""), verschiebung("X", "7"),
        hinweise("1 Knoten: ux=5 uy uz|")},
       "1 1 1 0 5.0000\n1 1 6 0 0.0000\n"},
      // who takes back what he typed isn't asked; and a formula that was corrected holds everywhere
      {schalen,
       {"MI_LagerungBearbeiten", verschiebung("X", "5"), "EY_Knotenauswahl = 1", verschiebung("X", "10"), "EY_Knotenauswahl = 2",
        "BT_KnotenauswahlUndo", verschiebung("X", "5")},
       "1 1 1 0 5.0000\n1 1 6 0 0.0000\n"},
      {schalen,
       {"MI_LagerungBearbeiten", verschiebung("X", "=$x"), "EY_Knotenauswahl = 5:8", verschiebung("X", "=2*$x"),
        "EY_Knotenauswahl = 5:8", "EY_Knotenauswahl = 1:4", hinweise("")},
       ""},
      // a formula hides no direction
      {schalen,
       {"MI_LagerungBearbeiten", "EY_Knotenauswahl = 1 2", verschiebung("X", "=1+$x"), verschiebung("Y", ""),
        "EY_Knotenauswahl = 5:8", "Bild lager_formel", hinweise("2 Knoten: ux uy uz|4 Knoten: ux uz|verschiedene Werte|")},
       ""},
      // each curve has its line, and the entries of another use tell nothing
      {schalen,
       {"MI_LagerungBearbeiten", "CX_LagerungFunktion = Rampe", verschiebung("Z", "2"), "EY_Knotenauswahl = 1 2", hinweise(""),
        "CX_LagerungTyp = zylindrische Lagerung", hinweise("2 Knoten: ux uy uz=2 Rampe|"), "EY_LagerungAchsenstuetzpunkt = 1 0 0",
        hinweise("2 Knoten: ux uy uz=2 Rampe|"), "CX_LagerungTyp = translatorische Lagerung", hinweise("")},
       "1 1 3 1 0.0000\n1 1 4 1 2.0000\n1 2 3 1 0.0000\n1 2 4 1 2.0000\n"},
      {vier_wuerfel,
       {"MI_FlaechenlastBearbeiten", "EY_FlaechenlastSeite = 2", "EY_FlaechenlastDruck = 5", "EY_Elementauswahl = A",
        "EY_FlaechenlastSeite = 3", "EY_FlaechenlastDruck = 10", "EY_Elementauswahl = 1", "Bild druck_zeilen",
        hinweise("1 x Seite 3: 10|4 x Seite 2: 5|"), "EY_FlaechenlastSeite = 2", "EY_Elementauswahl = A",
        hinweise("5 Seiten: 10|")},
       "61 1 3 0 10.0000\n61 1 2 0 10.0000\n61 2 2 0 10.0000\n61 3 2 0 10.0000\n61 4 2 0 10.0000\n"},
      // who corrects the side and picks once more loads both; other elements may well have another side
      {vier_wuerfel,
       {"MI_FlaechenlastBearbeiten", "EY_FlaechenlastSeite = 2", "EY_FlaechenlastDruck = 5", "EY_Elementauswahl = 1",
        "EY_FlaechenlastSeite = 3", "EY_Elementauswahl = 2", hinweise(""), "EY_Elementauswahl = 1", hinweise("3 Seiten: 5|"),
        "CX_Elementauswahl1 = Box", hinweise("3 Seiten: 5|")},
       "61 1 2 0 5.0000\n61 2 3 0 5.0000\n61 1 3 0 5.0000\n"},
      {vier_wuerfel,
       {"MI_FlaechenlastBearbeiten", "EY_FlaechenlastSeite = 2", "EY_FlaechenlastDruck = 5", "EY_Elementauswahl = A",
        "CX_Elementauswahl1 = Kantenwinkel", "Klick Element 1", [] { EXPECT_EQ(prepost_anzahl(), 2); }, hinweise(""),
        "CX_Elementauswahl1 = Elementnummer", hinweise("")},
       ""},
      // Undo leaves the side of the pick that is gone
      {vier_wuerfel,
       {"MI_FlaechenlastBearbeiten", "EY_FlaechenlastSeite = 1", "EY_FlaechenlastDruck = 5", "EY_Elementauswahl = 1:3",
        "EY_FlaechenlastSeite = 2", "EY_Elementauswahl = 1:3", "BT_ElementauswahlUndo", "Bild druck_undo",
        hinweise("3 x Seite 1: 5|")},
       "61 1 1 0 5.0000\n61 2 1 0 5.0000\n61 3 1 0 5.0000\n"},
      {schalen,
       {"MI_TemperaturBearbeiten", "EY_TemperaturWert = =10*$x", "EY_Knotenauswahl = A", hinweise(""), "EY_TemperaturWert = 200",
        "EY_Knotenauswahl = 1", "Bild temperatur_zeilen", hinweise("8 Knoten: verschiedene Werte|"), "EY_Knotenauswahl = A",
        hinweise("")},
       "401 1 1 0 200.0000\n401 2 1 0 200.0000\n401 3 1 0 200.0000\n401 4 1 0 200.0000\n"
       "401 5 1 0 200.0000\n401 6 1 0 200.0000\n401 7 1 0 200.0000\n401 8 1 0 200.0000\n"},
      // twice the weight, as the tick allows
      {wuerfel,
       {"MI_SchwerkraftBearbeiten", "CB_SchwerkraftDoppelt", "EY_SchwerkraftZWert = -9.81", "EY_Elementauswahl = 1",
        hinweise("1 von 1 Elementen|"), "EY_Elementauswahl = 1", "Bild schwerkraft_zeilen",
        hinweise("1 Elemente: gz=-9.81 + gz=-9.81|"), "CB_SchwerkraftDoppelt", hinweise("1 von 1 Elementen|")},
       "62 1 1 0 0.0000 0.0000 -9.8100\n"},
  };
  for (const auto& fall : faelle) {
    std::vector<Handlung> handlungen = fall.handlungen;
    handlungen.push_back("BT_MenuSpeichern");
    // An empty expectation means that the conditions aren't compared, and not that there are none.
    // Those cases are only about the lines.
    if (!fall.bedingungen.empty()) handlungen.push_back(erwartet(fall.bedingungen.c_str()));
    // After OK no pick is open, so no line may be left.
    handlungen.push_back(hinweise(""));
    EXPECT_EQ(spielen(fall.modell, handlungen).meldungen, "");
  }
}

// Whoever takes back the last pick finds its entry, while the model gets that of the one before.
TEST_F(Bedingungen, NachUndoGiltDieAuswahlDavor) {
  for (const Eingabeweg& weg : wege) {
    SCOPED_TRACE(weg.menue);
    // The five ways differ in what they pick and in what they tell: forces show a sum behind "x:
    // ", the others the value itself.
    const bool elemente = Text(weg.auswahl).starts_with("EY_Element"), kraft = Text(weg.menue) == "MI_KraftBearbeiten";
    std::vector<Handlung> handlungen = {weg.menue};
    if (Text(weg.funktion).starts_with("CX_Flaechen")) handlungen.push_back("EY_FlaechenlastSeite = 1");
    const std::string wert = std::string(weg.wert) + " = ", ziel = elemente ? "EY_Elementauswahl = 2" : "EY_Knotenauswahl = 2";
    // 5 goes to the first place and 10 to the second, which Undo takes back. The entry still shows
    // 10 then, so the line has to say that 5 is what OK will write.
    for (const Handlung& h : {Handlung(wert + "5"), Handlung(weg.auswahl), Handlung(wert + "10"), Handlung(ziel),
                              Handlung(elemente ? "BT_ElementauswahlUndo" : "BT_KnotenauswahlUndo"), Handlung([=] {
                                const std::string name(offener_dialog()->name);
                                const std::string zeile =
                                    zeile_lesen("LB_" + name + (name == "Lagerung" ? "Summe1" : "Hinweise1"));
                                EXPECT_NE(zeile.find(kraft ? "x: 5" : "5"), zeile.npos) << zeile;
                              }),
                              Handlung("BT_MenuSpeichern"), Handlung([] {
                                // Record 1 is the curve of schalen(), so the first condition is
                                // record 2. The assertion ends the step before a record is read
                                // that doesn't exist.
                                ASSERT_GE(randbedingungen_anzahl(), 2);
                                EXPECT_EQ(randbedingungen_lesen(2)[RW_WERT], float2integer(5));
                                EXPECT_EQ(randbedingungen_lesen(2)[RW_ZIEL], 1);
                              })})
      handlungen.push_back(h);
    EXPECT_EQ(spielen(schalen, handlungen).meldungen, "");
  }
}

// Loads of two load cases don't meet, a corrected one stays in its own, and the line says what OK will do. Who chooses load cases
// only later finds his loads as well. Of supports and temperatures a run without load cases has only the newest.
TEST_F(Bedingungen, LastfaelleAnEinerStelle) {
  for (const Eingabeweg& weg : wege)
    for (const bool gewaehlt : {true, false}) {
      SCOPED_TRACE(formatiert("%s, load cases %i", weg.menue, gewaehlt));
      // Tells whether values with different curves stand side by side at one place. With load
      // cases they do. Without them they do for loads, which add up, but not for supports and
      // temperatures.
      const bool getrennt = gewaehlt || (&weg != &wege[0] && &weg != &wege[4]);
      const auto funktion = [&](const char* name) { return Handlung(std::string(weg.funktion) + " = " + name); };
      const auto wert = [&](const char* zahl) { return Handlung(std::string(weg.wert) + " = " + zahl); };
      const auto kurven = [](std::vector<std::pair<int, float>> soll) {
        return [=] {
          std::vector<std::pair<int, float>> ist;
          // b[RW_WERT] holds the bits of a float, and those of 0.0 are zero. That leaves out the
          // supports in y and z, which come with each pick in that dialog, so the five ways can be
          // compared with the same list.
          for (int i = 1; i <= randbedingungen_anzahl(); ++i)
            if (const int* b = randbedingungen_lesen(i); b[RW_TYP] != R_AMPLITUDE && b[RW_WERT])
              ist.push_back({b[RW_AMPLITUDE], integer2float(b[RW_WERT])});
          EXPECT_EQ(ist, soll);
        };
      };
      const auto hinweis = [&](Text soll) {
        return [=, &weg] {
          // Cuts "CX_" and "Funktion" away, 3 and 8 characters, so CX_LagerungFunktion gives
          // Lagerung.
          const std::string name = std::string(weg.funktion).substr(3, std::string(weg.funktion).size() - 11);
          const std::string label = name == "Lagerung" ? "LB_LagerungSumme" : "LB_" + name + "Hinweise";
          if (Text(weg.menue) == "MI_KraftBearbeiten") return;                // it tells sums
          const bool anteil = Text(weg.menue) == "MI_SchwerkraftBearbeiten";  // it stands in the first line
          EXPECT_EQ(zeile_lesen(label + (anteil ? "2" : "1")), soll);
        };
      };
      const auto modell = [=] {
        wuerfel();
        lastfaelle();
        // Must come behind lastfaelle(), which switches the load cases on. So the curves exist in
        // both runs, but only one has them as load cases.
        parameter_schreiben(P_LASTFAELLE, gewaehlt);
      };
      std::vector<Handlung> handlungen = {weg.menue};
      if (Text(weg.menue) == "MI_FlaechenlastBearbeiten") handlungen.push_back("EY_FlaechenlastSeite = 2");
      // The pairs are curve and value. Within one OK, LF2 with 3 and LF1 with 4 both stay where
      // load cases are kept apart, otherwise only the last one, {1, 4}. A value without a curve,
      // chosen on purpose, then replaces all of them. The picture gets the name of the menu entry
      // without "MI_".
      const std::vector<Handlung> rest = {
          wert("1"), weg.auswahl, "BT_MenuSpeichern", kurven({{0, 1}}),
          // a curve for what had none
          funktion("LF1"), weg.auswahl, hinweis("ersetzt die ohne Funktion"), "BT_MenuSpeichern", kurven({{1, 1}}), hinweis(""),
          // another load case
          funktion("LF2"), wert("2"), weg.auswahl, hinweis(getrennt ? "dazu bleibt LF1" : "ersetzt LF1"),
          getrennt ? std::string("Bild ") + (weg.menue + 3) : "Bild ersetzt", "BT_MenuSpeichern",
          getrennt ? kurven({{1, 1}, {2, 2}}) : kurven({{2, 2}}),
          // both within one OK
          wert("3"), weg.auswahl, funktion("LF1"), wert("4"), weg.auswahl, "BT_MenuSpeichern",
          getrennt ? kurven({{2, 3}, {1, 4}}) : kurven({{1, 4}}),
          // without a curve, on purpose
          funktion("keine Funktion"), weg.auswahl, hinweis("ersetzt LF1"), "BT_MenuSpeichern", kurven({{0, 4}}), funktion("LF2"),
          weg.auswahl, "BT_MenuSpeichern", "BT_MenuVerlassen",
          // a new value of somebody who doesn't think of curves
          weg.menue};
      handlungen.insert(handlungen.end(), rest.begin(), rest.end());
      // The dialog was left and opened again, so the side must be typed once more.
      if (Text(weg.menue) == "MI_FlaechenlastBearbeiten") handlungen.push_back("EY_FlaechenlastSeite = 2");
      // Nobody chooses a curve here, yet the 5 must go to LF2, because that is what stands at this
      // place.
      for (const Handlung& h :
           {wert("5"), Handlung(weg.auswahl), Handlung(hinweis("")), Handlung("BT_MenuSpeichern"), Handlung(kurven({{2, 5}}))})
        handlungen.push_back(h);
      EXPECT_EQ(einmal_spielen(DEUTSCH, modell, handlungen).meldungen, "");
    }
}

// The value 0 takes one load case away, and who thinks of no curve then goes on with the other.
TEST_F(Bedingungen, NullNimmtEinenLastfallWeg) {
  const auto modell = [] {
    wuerfel();
    lastfaelle();
    // Two forces of 5 in x at node 1, one for each load case. Without a Rampe in this model the
    // curves have the numbers 1 and 2.
    for (const int kurve : {1, 2}) {
      const int kraft[] = {5, R_PUNKTLAST, 1, 1, kurve, float2integer(5)};
      randbedingungen_schreiben(kraft);
    }
  };
  // The 0 removes the force of LF2 and leaves no record with the value 0. After that only one
  // curve stands at the node, so the 7 without a choice goes to LF1 and does not lose its load
  // case.
  const Spiel spiel = spielen(
      modell, {"MI_KraftBearbeiten", "CX_LagerungFunktion = LF2", "EY_LagerungXVerschiebung = 0", "EY_Knotenauswahl = 1",
               "BT_MenuSpeichern", erwartet("51 1 1 1 5.0000\n"), "BT_MenuVerlassen", "MI_KraftBearbeiten",
               "EY_LagerungXVerschiebung = 7", "EY_Knotenauswahl = 1", "BT_MenuSpeichern", erwartet("51 1 1 1 7.0000\n")});
  EXPECT_EQ(spiel.meldungen, "");
}

// One value for nodes with different curves: each keeps its own. Picked together it isn't clear which one is meant.
TEST_F(Bedingungen, JedeAuswahlBehaeltIhrenVerlauf) {
  const auto modell = [] {
    schalen();
    lastfaelle();
    for (const int k : {1, 2}) {
      // Rampe is curve 1 here, so node 1 gets LF1 as number 2 and node 2 gets LF2 as number 3.
      const int grad[] = {5, R_TEMPERATUR, k, 1, k + 1, float2integer(20)};
      randbedingungen_schreiben(grad);
    }
  };
  // Node 3 has no temperature yet and takes curve 3 from the pick before it. Ja changes the values
  // to 70 and leaves each curve where it is. Nodes 1 and 2 in one pick are refused at first;
  // picked once more it counts as meant, and node 2 ends without a curve. Node 1 is picked alone
  // after that and keeps its curve 2.
  const Spiel spiel =
      spielen(modell, {"MI_TemperaturBearbeiten", "EY_TemperaturWert = 60", "EY_Knotenauswahl = 1", "EY_Knotenauswahl = 2",
                       "EY_Knotenauswahl = 3", "EY_TemperaturWert = 70", "Ja", "BT_MenuSpeichern",
                       erwartet("401 1 1 2 70.0000\n401 2 1 3 70.0000\n401 3 1 3 70.0000\n"), "EY_TemperaturWert = 80",
                       "EY_Knotenauswahl = 1 2", "BT_MenuSpeichern", "EY_Knotenauswahl = 1 2", "EY_Knotenauswahl = 1",
                       "BT_MenuSpeichern", erwartet("401 3 1 3 70.0000\n401 2 1 0 80.0000\n401 1 1 2 80.0000\n")});
  // The second message shows that the refused pick really is gone: the save behind it finds no
  // nodes.
  EXPECT_EQ(spiel.meldungen,
            meldungen({"hier gelten mehrere Funktionsverlaeufe, die eine Eingabe ohne Funktion alle ersetzt. Entweder einen "
                       "Funktionsverlauf waehlen oder die Auswahl wiederholen",
                       "es sind keine Knoten ausgewaehlt"}));
}

// What stands nowhere yet has the curve that the box shows, as it came with the pick before. After OK that is forgotten, and Undo
// goes back to the pick before.
TEST_F(Bedingungen, DieBoxSagtWelcherVerlaufGilt) {
  for (const Eingabeweg& weg : wege) {
    SCOPED_TRACE(weg.menue);
    const bool elemente = Text(weg.auswahl).starts_with("EY_Element"), druck = Text(weg.funktion).starts_with("CX_Flaechen");
    const auto waehlen = [&](int ziel) {
      return Handlung((elemente ? "EY_Elementauswahl = " : "EY_Knotenauswahl = ") + std::to_string(ziel));
    };
    // text_lesen gives the shown text, so this checks what the user sees and not only what is
    // saved.
    const auto box = [&](Text soll) { return Handlung([=, &weg] { EXPECT_EQ(text_lesen(weg.funktion), soll); }); };
    const auto kurven = [](std::map<int, int> soll) {
      return Handlung([=] {
        // Supports give several records for a node with the same curve; in the map they fall
        // together, so one expectation fits all five ways.
        std::map<int, int> ist;  // by node or element
        for (int i = 1; i <= randbedingungen_anzahl(); ++i)
          if (const int* b = randbedingungen_lesen(i); b[RW_TYP] != R_AMPLITUDE) ist[b[RW_ZIEL]] = b[RW_AMPLITUDE];
        EXPECT_EQ(ist, soll);
      });
    };
    const auto modell = [] {
      schalen();
      lastfaelle();
    };
    std::vector<Handlung> handlungen = {weg.menue};
    if (druck) handlungen.push_back("EY_FlaechenlastSeite = 1");
    const std::string funktion = std::string(weg.funktion) + " = LF2", wert = std::string(weg.wert) + " = 2";
    // Prepares the first place with LF2, which is curve 3 behind Rampe and LF1. Leaving and
    // opening again makes sure that the box doesn't simply keep the choice.
    for (const Handlung& h : {Handlung(funktion), Handlung(wert), waehlen(1), Handlung("BT_MenuSpeichern"), kurven({{1, 3}}),
                              Handlung("BT_MenuVerlassen"), Handlung(weg.menue)})
      handlungen.push_back(h);
    if (druck) handlungen.push_back("EY_FlaechenlastSeite = 1");
    // Place 1 brings LF2 into the box, and place 2, where nothing stands yet, takes it over. After
    // OK the box is back at no curve, so place 3 gets none. Then place 1 shows LF2 again, and Undo
    // returns to what place 3 had. The corrected 5 reaches both picks, and place 3 still keeps 0.
    for (const Handlung& h :
         {Handlung(wert), waehlen(1), box("LF2"), waehlen(2), box("LF2"), Handlung("BT_MenuSpeichern"), kurven({{1, 3}, {2, 3}}),
          box("keine Funktion"), waehlen(3), waehlen(1), box("LF2"),
          Handlung(elemente ? "BT_ElementauswahlUndo" : "BT_KnotenauswahlUndo"), box("keine Funktion"), waehlen(1),
          // corrected, each pick stays where it was
          Handlung(std::string(weg.wert) + " = 5"), Handlung("Ja"), Handlung("BT_MenuSpeichern"),
          kurven({{1, 3}, {2, 3}, {3, 0}})})
      handlungen.push_back(h);
    EXPECT_EQ(einmal_spielen(DEUTSCH, modell, handlungen).meldungen, "");
  }
}

// The nodes of a cube's faces: 0 and 1 at the ends of x, 2 and 3 of y, 4 and 5 of z.
std::vector<int> wuerfelseite(int seite, float laenge) {
  // seite / 2 is the axis and seite % 2 the end: 5 gives index 2, which is z, at laenge, and 4
  // gives z at 0. seite has to be 0 to 5. The nodes are searched in the present model, so it must
  // be built before.
  std::vector<int> knoten;
  for (int k = 1; k <= knoten_anzahl(); ++k)
    if (knotenkoordinaten(k)[seite / 2] == (seite % 2 ? laenge : 0)) knoten.push_back(k);
  return knoten;
}
// Marks the nodes directly and tells the open dialog, as a click on the face would have to. The
// nodes are looked up when the step runs, because the cube doesn't exist yet while the steps are
// being collected.
Handlung seite_waehlen(int seite, float laenge) {
  return [=] {
    for (const int k : wuerfelseite(seite, laenge)) knoten_markieren(k, GEWAEHLT);
    dialog_melden(AUSWAHL);
  };
}

// The lines tell what OK does: the sum before, less what is replaced, and what comes.
TEST_F(Bedingungen, KraefteAnKanten) {
  // Adds the values of all records without asking for their type, which works because this model
  // has neither curves nor supports.
  const auto gesamt = [] {
    double summe = 0;
    for (int i = 1; i <= randbedingungen_anzahl(); ++i)
      summe += static_cast<double>(integer2float(randbedingungen_lesen(i)[RW_WERT]));
    return summe;
  };
  // Finds the line with this word and reads the number behind its "z: ". No such line counts as 0,
  // as nothing is replaced or added then.
  const auto zahl_hinter = [](Text wort) {
    for (int i = 1; i <= 3; ++i)
      if (const std::string zeile = zeile_lesen("LB_LagerungSumme" + std::to_string(i)); zeile.find(wort) != zeile.npos)
        return std::stod(zeile.substr(zeile.find("z: ") + 3));
    return 0.;
  };
  std::vector<Handlung> handlungen = {"MI_KraftBearbeiten"};
  // A face has 25 nodes, so 100 on the top gives 2500 and 40 on a side adds 1000, also at the edge
  // that both share. 60 on the same side replaces only the 1000: 2500 + 1500 = 4000. At the end
  // the top goes from 2500 to 250, and 6500 becomes 4250. If an edge node lost what the other face
  // gave it, these sums would be too small.
  const struct {
    int seite, kraft;
    double summe;  // of a cube with 25 nodes on each face
  } schritte[] = {{5, 100, 2500}, {0, 40, 3500}, {0, 60, 4000}, {2, 60, 5500}, {0, 100, 6500}, {5, 10, 4250}};
  for (const auto& schritt : schritte)
    for (const Handlung& h :
         {Handlung("EY_LagerungZVerschiebung = " + std::to_string(schritt.kraft)), seite_waehlen(schritt.seite, 4), Handlung([=] {
            // In the third step this is 3500 - 1000 + 1500 = 4000 before OK, and the model must
            // have the same sum after it.
            EXPECT_EQ(gesamt() - zahl_hinter("ersetzt") + zahl_hinter("zusammen"), schritt.summe);
            dialog_melden(OK);
            EXPECT_EQ(gesamt(), schritt.summe);
          })})
      handlungen.push_back(h);
  EXPECT_EQ(einmal_spielen(
                DEUTSCH, [] { Pruefnetz().wuerfel(E_HEXAEDER8, 4); }, handlungen)
                .meldungen,
            "");
}

// Foot and side are held. Who lets go of one leaves the other as if it had been alone, whether both came with one OK or not. Half
// of the foot goes with its last row, and both together leave nothing.
TEST_F(Bedingungen, LagerAnKantenBleiben) {
  constexpr int seite = 0, fuss = 4, laenge = 2;
  // The cube is 2 long, so this takes the rows at y = 0 and 1 and leaves the last one.
  const auto vordere_haelfte = [](int k) { return knotenkoordinaten(k)[1] <= 1; };
  // The nodes held in x, y and z must be those of both lists together. The number of records must
  // match as well, so that a shared node is not held twice and no other record is left.
  const auto gehalten = [](const std::vector<int>& eine, const std::vector<int>& andere = {}) {
    std::set<int> soll(eine.begin(), eine.end()), ist;
    soll.insert(andere.begin(), andere.end());
    for (int i = 1; i <= randbedingungen_anzahl(); ++i)
      if (randbedingungen_lesen(i)[RW_STELLE] == 7) ist.insert(randbedingungen_lesen(i)[RW_ZIEL]);
    EXPECT_EQ(ist, soll);
    EXPECT_EQ(randbedingungen_anzahl(), std::ssize(soll));
  };
  // With 20 nodes an element also has nodes in the middle of its edges, so the shared edge has
  // more of them.
  for (const int typ : {E_HEXAEDER8, E_HEXAEDER20})
    for (const bool einzeln : {false, true}) {
      // Holds the side and the foot, with an OK between them or one for both, and then opens the
      // dialog for deleting. The given steps are played from there.
      const auto nach_dem_halten = [&](std::vector<Handlung> handlungen) {
        std::vector<Handlung> alle = {"MI_LagerungBearbeiten", seite_waehlen(seite, laenge)};
        if (einzeln) alle.push_back("BT_MenuSpeichern");
        for (const Handlung& h : {seite_waehlen(fuss, laenge), Handlung("BT_MenuSpeichern"), Handlung("MI_LagerungLoeschen")})
          alle.push_back(h);
        alle.insert(alle.end(), handlungen.begin(), handlungen.end());
        einmal_spielen(
            DEUTSCH, [=] { Pruefnetz().wuerfel(typ, laenge); }, alle);
      };
      // The nodes of the edge between foot and side belong to both. Deleting one face must leave
      // them with the other, so the whole other face is expected and not only the rest of it.
      nach_dem_halten({seite_waehlen(seite, laenge), "BT_MenuSpeichern", [=] { gehalten(wuerfelseite(fuss, laenge)); }});
      nach_dem_halten({seite_waehlen(fuss, laenge), "BT_MenuSpeichern", [=] { gehalten(wuerfelseite(seite, laenge)); }});
      nach_dem_halten({seite_waehlen(seite, laenge), seite_waehlen(fuss, laenge), "BT_MenuSpeichern", [=] { gehalten({}); }});
      nach_dem_halten({[=] {
                         for (const int k : wuerfelseite(fuss, laenge))
                           if (vordere_haelfte(k)) knoten_markieren(k, GEWAEHLT);
                         dialog_melden(AUSWAHL);
                       },
                       "BT_MenuSpeichern",
                       [=] {
                         // What is left of the foot are its nodes with y > 1. The side keeps all
                         // of its nodes, also those in the deleted half of the foot.
                         std::vector<int> rest = wuerfelseite(fuss, laenge);
                         std::erase_if(rest, vordere_haelfte);
                         gehalten(wuerfelseite(seite, laenge), rest);
                       }});
    }
}

// Load cases that stand at one place go together, and the user hears it once. What a face beside bears is none of them.
TEST_F(Bedingungen, LoeschenNenntMehrereVerlaeufe) {
  constexpr int oben = 5, seite = 0, unten = 4, laenge = 2;
  const auto modell = [] {
    Pruefnetz().wuerfel(E_HEXAEDER8, laenge);
    lastfaelle();
  };
  // The two curves of lastfaelle() are records too and are taken off, so soll counts forces alone.
  const auto anzahl = [](int soll) { return Handlung([=] { EXPECT_EQ(randbedingungen_anzahl() - 2, soll) << bedingungen(); }); };
  const std::string mehrere = meldungen(
      {"hier gelten mehrere Funktionsverlaeufe, OK loescht alle. Eine einzelne Kraft oder Flaechenlast nimmt der Wert 0 mit "
       "ihrem Funktionsverlauf weg"});
  // Loads the top with LF1 and then chooses LF2, so the first step of each case decides which face
  // gets the second curve.
  const std::vector<Handlung> laden = {"MI_KraftBearbeiten",        "EY_LagerungZVerschiebung = 5",
                                       "CX_LagerungFunktion = LF1", seite_waehlen(oben, laenge),
                                       "BT_MenuSpeichern",          "CX_LagerungFunktion = LF2"};
  // A face has 3 * 3 = 9 nodes, so two loads make 18 forces. If both are on the top, deleting it
  // takes all 18 and tells so once, although the face is picked twice. If the second is on the
  // bottom or on the side, 9 stay and there is no message, even at the three nodes that top and
  // side share.
  const struct {
    std::vector<Handlung> handlungen;
    std::string meldungen;
  } faelle[] = {{{seite_waehlen(oben, laenge), "BT_MenuSpeichern", anzahl(18), "MI_KraftLoeschen", seite_waehlen(oben, laenge),
                  seite_waehlen(oben, laenge), "BT_MenuSpeichern", anzahl(0)},
                 mehrere},
                {{seite_waehlen(unten, laenge), "BT_MenuSpeichern", anzahl(18), "MI_KraftLoeschen", seite_waehlen(oben, laenge),
                  "BT_MenuSpeichern", anzahl(9)},
                 ""},
                {{seite_waehlen(seite, laenge), "BT_MenuSpeichern", anzahl(18), "MI_KraftLoeschen", seite_waehlen(oben, laenge),
                  "BT_MenuSpeichern", anzahl(9)},
                 ""}};
  for (const auto& f : faelle) {
    std::vector<Handlung> handlungen = laden;
    handlungen.insert(handlungen.end(), f.handlungen.begin(), f.handlungen.end());
    EXPECT_EQ(einmal_spielen(DEUTSCH, modell, handlungen).meldungen, f.meldungen);
  }
}

// Where every node stands at an edge, faces are picked one after the other until their common supports go.
TEST_F(Bedingungen, GemeinsameLagerGehenMitDerLetztenFlaeche) {
  const Spiel spiel = einmal_spielen(DEUTSCH, wuerfel,
                                     {"MI_LagerungBearbeiten", "EY_Knotenauswahl = A", "BT_MenuSpeichern", "MI_LagerungLoeschen",
                                      seite_waehlen(0, 1), "BT_MenuSpeichern", [] { EXPECT_EQ(randbedingungen_anzahl(), 8); },
                                      seite_waehlen(1, 1), "BT_MenuSpeichern", erwartet("")});
  // Both messages belong to the first face, whose four nodes all lie on edges to other faces, so
  // nothing goes and all 8 supports stay. The opposite face has the other four nodes, and with it
  // the model gets empty.
  EXPECT_EQ(spiel.meldungen, meldungen({"was hier steht, tragen auch Nachbarflaechen. Es bleibt, bis auch sie ausgewaehlt sind",
                                        "es ist nichts zum Loeschen ausgewaehlt"}));
}

// Parts of a face have no neighbours there: the newest value holds at each picked node, and the old one elsewhere.
TEST_F(Bedingungen, KraefteAufTeilenEinerFlaeche) {
  // The force of 7 stands on a set, so the first pick of a single node already has to break that
  // record up.
  const auto modell = [] {
    Pruefnetz().wuerfel(E_HEXAEDER8, 4);
    knotenset_schreiben("OBEN");
    for (const int k : wuerfelseite(5, 4)) knotensetknoten_schreiben(k);
    const int last[] = {5, R_PUNKTLAST, -1, 3, 0, float2integer(7)};
    randbedingungen_schreiben(last);
  };
  std::map<int, float> soll;
  // Picks the nodes for which gemeint is true, and notes the expected value in soll in the same
  // pass. Then it saves and compares the whole model, so each pick is checked and not only the
  // last one.
  const auto waehlen = [&soll](std::function<bool(const float*)> gemeint, float wert) {
    return [=, &soll] {
      for (int k = 1; k <= knoten_anzahl(); ++k)
        if (gemeint(knotenkoordinaten(k))) knoten_markieren(k, GEWAEHLT), soll[k] = wert;
      dialog_melden(AUSWAHL);
      dialog_melden(OK);
      // Adds up all forces at a node. An older force that was not replaced would make the sum too
      // large instead of being hidden by the newer one.
      std::map<int, float> ist;
      for (int i = 1; i <= randbedingungen_anzahl(); ++i)
        for (const int k : zielknoten(randbedingungen_lesen(i))) ist[k] += integer2float(randbedingungen_lesen(i)[RW_WERT]);
      EXPECT_EQ(ist, soll);
    };
  };
  einmal_spielen(DEUTSCH, modell,
                 {[&] {
                    // Stands in a step and not before the play, because wuerfelseite needs the
                    // nodes that modell creates.
                    for (const int k : wuerfelseite(5, 4)) soll[k] = 7;
                  },
                  "MI_KraftBearbeiten", "EY_LagerungZVerschiebung = 5",
                  waehlen([](const float* p) { return p[0] == 0 && p[1] == 0 && p[2] == 4; }, 5), "EY_LagerungZVerschiebung = 6",
                  waehlen([](const float* p) { return p[0] <= 2 && p[2] == 4; }, 6), "EY_LagerungZVerschiebung = 9",
                  waehlen([](const float*) { return true; }, 9), "EY_LagerungZVerschiebung = 2",
                  waehlen([](const float* p) { return p[1] == 0; }, 2)});
}

// A click shows which side is meant.
TEST_F(Bedingungen, NurGezeigteSeitenVerlierenIhreLast) {
  // The click on element 8 shows the upper face, so the elements 5 to 8 lose side 2, while 5 and 6
  // keep their load on side 3. A typed number shows no side, and so element 5 then loses what it
  // has left.
  spielen([] { Pruefnetz().wuerfel(E_HEXAEDER8, 2); },
          {"MI_FlaechenlastBearbeiten", "EY_FlaechenlastDruck = 3", "EY_FlaechenlastSeite = 2", "EY_Elementauswahl = 5:8",
           "EY_FlaechenlastSeite = 3", "EY_Elementauswahl = 1 2 5 6", "BT_MenuSpeichern", "BT_Flaechenkanten",
           "MI_FlaechenlastLoeschen", "CX_Elementauswahl1 = Kantenwinkel", "Klick Element 8", "BT_MenuSpeichern",
           erwartet("61 1 3 0 3.0000\n61 2 3 0 3.0000\n61 5 3 0 3.0000\n61 6 3 0 3.0000\n"), "CX_Elementauswahl1 = Elementnummer",
           "EY_Elementauswahl = 5", "BT_MenuSpeichern", erwartet("61 1 3 0 3.0000\n61 2 3 0 3.0000\n61 6 3 0 3.0000\n")});
}

TEST_F(Bedingungen, EinAusblenden) {
  // Compares the whole number and not a single bit, so switching one kind must leave the others
  // alone: 207 goes to 205 and back. Starting from 0, gravity switches on two bits at once, 0x40
  // and 0x01.
  const auto gezeigt = [](int soll) { return [=] { EXPECT_EQ(Randbedingungen_lesen(), soll); }; };
  spielen(alles, {[] { Randbedingungen_schreiben(207); }, "MI_LagerungEinAusblenden", gezeigt(205), "MI_LagerungEinAusblenden",
                  gezeigt(207), [] { Randbedingungen_schreiben(0); }, "MI_SchwerkraftEinAusblenden", gezeigt(0x41)});
}

}  // namespace
}  // namespace korvex
