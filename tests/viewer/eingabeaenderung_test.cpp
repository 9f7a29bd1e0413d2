// Whoever corrects an entry behind a pick: OK saves what the dialog shows, or asks. All dialogs that save picks are played.
#include <algorithm>

#include "formats/modellimport.h"
#include "orte.h"
#include "toolkit/button.h"
#include "viewer/spieler.h"

namespace korvex {
namespace {

// One use of a dialog in dialoge.inp: how it is opened and filled, and a pick.
struct Nutzung {
  // Shown when a test fails, but also a key: aenderungen looks for RBE2, RBE3 and RBE2/RBE3 by
  // name, so renaming those rows silently drops their extra change.
  const char* name;
  // Everything up to the pick. The values filled in here are also the ones aenderungen starts
  // from.
  std::vector<Handlung> oeffnen;
  // A single action. For the meshing dialogs it can be the button that makes the elements, and
  // then the elements themselves are already picked in oeffnen.
  const char* auswahl;
};
// googletest finds this by the type of its argument, so it has to stay in the namespace of
// Nutzung. Otherwise a failing row would be printed as raw bytes.
void PrintTo(const Nutzung& n, std::ostream* strom) { *strom << n.name; }

// Node and element numbers and the names of properties and sets are those of dialoge.inp. A new
// row must pick something that changes the model when saved, since the test checks this first. The
// row that deletes supports saves one of its own before it opens the dialog under test.
const Nutzung nutzungen[] = {
    {"Elemente verschieben",
     {"MI_ElementErzeugenVerschieben", "EY_ElementverschiebenVerschieben = 0 0 50", "EY_ElementverschiebenWiederholung = 1"},
     "EY_Elementauswahl = 1"},
    {"Elemente drehen",
     {"MI_ElementErzeugenVerschieben", "CX_ElementverschiebenAuswahl = Elemente drehen", "EY_ElementverschiebenStuetz = 100 0 0",
      "EY_ElementverschiebenAchse = 0 0 1", "EY_ElementverschiebenWinkel = 90", "EY_ElementverschiebenWiederholung = 1"},
     "EY_Elementauswahl = 1"},
    {"Elemente spiegeln",
     {"MI_ElementErzeugenVerschieben", "CX_ElementverschiebenAuswahl = Elemente spiegeln",
      "EY_ElementverschiebenSpiegeln = 1 0 0 100"},
     "EY_Elementauswahl = 1"},
    {"Parallelvolumen",
     {"MI_ElementErzeugenParallel", "CX_ElementparallelAuswahl = Parallelvolumen", "CX_ElementparallelProperty = QUADER",
      "EY_ElementparallelSchichten = 1", "EY_ElementparallelHoehe = 5"},
     "EY_Elementauswahl = 4 5"},
    {"Parallelflaeche",
     {"MI_ElementErzeugenParallel", "CX_ElementparallelAuswahl = Parallelflaeche", "EY_ElementparallelAbstand = 5"},
     "EY_Elementauswahl = 4 5"},
    {"Rotationsvolumen",
     {"MI_ElementErzeugenParallel", "CX_ElementparallelAuswahl = Rotationsvolumen", "CX_ElementparallelProperty = QUADER",
      "EY_ElementparallelSchichten = 2", "EY_ElementparallelHoehe = 30", "EY_ElementparallelStuetz = 0 0 0",
      "EY_ElementparallelAchse = 0 1 0"},
     "EY_Elementauswahl = 4 5"},
    {"Oberflaechen", {"MI_ElementErzeugenOberflaechen", "CX_ElementoberflaechenProperty = BLECH"}, "EY_Elementauswahl = 1"},
    {"Pyramiden",
     {"MI_ElementErzeugenPyramiden", "CX_ElementpyramidenProperty = QUADER", "EY_ElementpyramidenHoehe = 5"},
     "EY_Elementauswahl = 4 5"},
    {"Elementkante zerlegen",
     {"MI_ElementZerlegung", "EY_ElementzerlegungTeiler = 3", "EY_ElementzerlegungVerzerrung = 1.5"},
     "EY_Elementauswahl = 30"},
    {"Elementkanten halbieren", {"MI_ElementHalbieren"}, "EY_Elementauswahl = 4"},
    {"Knoten verschieben", {"MI_KnotenErzeugenVerschieben", "EY_KnotenverschiebenVektor = 0 0 50"}, "EY_Knotenauswahl = 1 2"},
    {"Knoten drehen",
     {"MI_KnotenErzeugenVerschieben", "CX_KnotenverschiebenAuswahl = Knoten drehen", "EY_KnotenverschiebenStuetz = 100 0 0",
      "EY_KnotenverschiebenAchse = 0 0 1", "EY_KnotenverschiebenWinkel = 90"},
     "EY_Knotenauswahl = 1 2"},
    {"Zwischenknoten", {"MI_KnotenErzeugenZwischenknoten", "EY_ZwischenknotenAnzahl = 3"}, "EY_ZwischenknotenKnoten = 1 4"},
    {"Knotenkoordinaten aendern", {"MI_KnotenModifizieren", "EY_KnotenmodifizierenZWert = 1"}, "EY_Knotenauswahl = 31"},
    {"Knotennummer",
     {"MI_KnotenModifizieren", "CX_KnotenmodifizierenAuswahl = Knotennummer", "EY_KnotenmodifizierenNummer = 500"},
     "EY_Knotenauswahl = 31"},
    {"Elementproperty",
     {"MI_ElementPropertyNummer", "CX_ElementmodifizierenAuswahl = Property", "CX_ElementmodifizierenProperty = BLECH2"},
     "EY_Elementauswahl = 4 5"},
    {"Elementnummer",
     {"MI_ElementPropertyNummer", "CX_ElementmodifizierenAuswahl = Elementnummer", "EY_ElementmodifizierenNummer = 500"},
     "EY_Elementauswahl = 4 5"},
    {"Flaechenelement",
     {"MI_ElementErzeugenKnoten", "CX_ElementknotenTyp = Flaechenelement", "CX_ElementknotenProperty = BLECH"},
     "EY_ElementknotenKnoten = 1 2 6 5"},
    {"Volumenelement",
     {"MI_ElementErzeugenKnoten", "CX_ElementknotenTyp = Volumenelement", "CX_ElementknotenProperty = QUADER"},
     "EY_ElementknotenKnoten = 1 2 5 11"},
    {"Balken",
     {"MI_ElementErzeugenKnoten", "CX_ElementknotenTyp = Balken", "CX_ElementknotenProperty = BALKEN"},
     "EY_ElementknotenKnoten = 1 34"},
    {"Zugstab",
     {"MI_ElementErzeugenKnoten", "CX_ElementknotenTyp = Zugstab", "CX_ElementknotenProperty = STAB"},
     "EY_ElementknotenKnoten = 1 34"},
    {"RBE2", {"MI_ElementErzeugenKnoten", "CX_ElementknotenTyp = RBE2"}, "EY_Knotenauswahl = 31 4 8 14 18"},
    {"RBE3", {"MI_ElementErzeugenKnoten", "CX_ElementknotenTyp = RBE3"}, "EY_Knotenauswahl = 31 4 8 14 18"},
    {"Tetraeder",
     {"MI_ElementErzeugenTetraeder", "CX_ElementtetraederProperty = QUADER", "EY_Elementauswahl = 11:16"},
     "BT_ElementtetraederErzeugen"},
    {"Tetraeder ohne Knopf",
     {"MI_ElementErzeugenTetraeder", "CX_ElementtetraederProperty = QUADER"},
     "EY_Elementauswahl = 11:16"},
    {"Ebene",
     {"MI_ElementErzeugenEbene", "CX_ElementebenenvernetzungProperty = BLECH", "EY_Elementauswahl = 6:9"},
     "BT_ElementebenenvernetzungErzeugen"},
    {"Ebene ohne Knopf", {"MI_ElementErzeugenEbene", "CX_ElementebenenvernetzungProperty = BLECH"}, "EY_Elementauswahl = 6:9"},
    {"Elementtyp quadratisch", {"MI_ElementTyp", "CX_ElementtypAuswahl = linear zu serendipity"}, "EY_Elementauswahl = 4 5"},
    {"Vierecke zu Dreiecken", {"MI_ElementTyp", "CX_ElementtypAuswahl = Viereck zu Dreiecke"}, "EY_Elementauswahl = 4 5"},
    {"Orientierung drehen",
     {"MI_ElementFlaechenorientierung", "CX_ElementorientierungAuswahl = Orientierung drehen"},
     "EY_Elementauswahl = 4 5"},
    {"Elemente loeschen", {"MI_ElementLoeschen"}, "EY_Elementauswahl = 4 5"},
    {"Lagerungen", {"MI_LagerungBearbeiten", "EY_LagerungZVerschiebung = 3"}, "EY_Knotenauswahl = 21 24"},
    {"zylindrische Lagerung",
     {"MI_LagerungBearbeiten", "CX_LagerungTyp = zylindrische Lagerung", "EY_LagerungAchsenstuetzpunkt = 0 0 0",
      "RB_LagerungZAchse"},
     "EY_Knotenauswahl = 2 6"},
    {"Kraefte", {"MI_KraftBearbeiten", "EY_LagerungZVerschiebung = 3"}, "EY_Knotenauswahl = 2 6"},
    {"Flaechenlasten",
     {"MI_FlaechenlastBearbeiten", "EY_FlaechenlastSeite = 1", "EY_FlaechenlastDruck = 5"},
     "EY_Elementauswahl = 1:3"},
    {"Schwerkraft", {"MI_SchwerkraftBearbeiten", "EY_SchwerkraftZWert = 9810"}, "EY_Elementauswahl = 1:3"},
    {"Temperaturen", {"MI_TemperaturBearbeiten", "EY_TemperaturWert = 50"}, "EY_Knotenauswahl = 2 6"},
    {"Lagerungen loeschen",
     {"MI_LagerungBearbeiten", "CX_LagerungTyp = zylindrische Lagerung", "EY_LagerungAchsenstuetzpunkt = 0 0 0",
      "EY_Knotenauswahl = 4", "BT_MenuSpeichern", "MI_LagerungLoeschen"},
     "EY_Knotenauswahl = 1 4 5"},
    {"Kraefte loeschen", {"MI_KraftLoeschen"}, "EY_Knotenauswahl = 4"},
    {"Knotenset", {"MI_Knotenset1Neu"}, "EY_Knotenauswahl = 1 2"},
    {"Elementset", {"MI_Elementset1Neu"}, "EY_Elementauswahl = 1"},
    {"Knotenset bearbeiten", {"TI_Kset_LINKS", "MI_Knotenset2Bearbeiten"}, "EY_Knotenauswahl = 1 21"},
    {"Verschmelzen", {"MI_KnotenVerschmelzen", "BT_KnotenverschmelzenSuchradius"}, "EY_Knotenauswahl = A"},
    {"Verschmelzen Paar",
     {"MI_KnotenVerschmelzen", "CX_KnotenverschmelzenAuswahl = Knotenpaar"},
     "EY_KnotenverschmelzenKnotenpaar = 71 62"},
    {"Knoten anbinden",
     {"MI_ElementErzeugenInkompatibel", "CX_ElementinkompatibelAuswahl = Knoten anbinden",
      "CX_ElementinkompatibelProperty = QUADER"},
     "EY_Knotenauswahl = 21 24"},
    {"RBE2/RBE3", {"MI_ElementTyp", "CX_ElementtypAuswahl = RBE2/RBE3", "RB_ElementtypRBE3"}, "EY_Elementauswahl = 37"},
    {"Koordinatentransformation",
     {"MI_ElementErzeugenVerschieben", "CX_ElementverschiebenAuswahl = Koordinatentransformation",
      "EY_ElementverschiebenXKoordinate = $x+100", "EY_ElementverschiebenYKoordinate = $y",
      "EY_ElementverschiebenZKoordinate = $z"},
     "EY_Elementauswahl = 1"},
    {"Knoten spiegeln",
     {"MI_KnotenErzeugenVerschieben", "CX_KnotenverschiebenAuswahl = Knoten spiegeln",
      "EY_KnotenverschiebenSpiegeln = 1 0 0 100"},
     "EY_Knotenauswahl = 1 2"},
    {"Flaechenumrandung",
     {"MI_ElementErzeugenOberflaechen", "CX_ElementoberflaechenAuswahl = Flaechenumrandung",
      "CX_ElementoberflaechenProperty = STAB"},
     "EY_Elementauswahl = 4 5"},
    {"Elementset bearbeiten", {"TI_Eset_TEIL", "MI_Elementset2Bearbeiten"}, "EY_Elementauswahl = 1 31"},
};

// Runs once for each row of nutzungen. The helpers are static and reach the row through GetParam,
// so they work only while a test is running.
struct Eingabeaenderung : Spieler, testing::WithParamInterface<Nutzung> {
  // One complete play: load the model, open and fill the dialog, then the given actions. Starting
  // over each time is what makes the models of two plays comparable.
  static Spiel gespielt(const std::vector<Handlung>& handlungen) {
    const auto modell = [] { modell_importieren(std::string(KORVEX_QUELLE) + "/tests/viewer/dialoge.inp"); };
    std::vector<Handlung> alle = GetParam().oeffnen;
    alle.insert(alle.end(), handlungen.begin(), handlungen.end());
    return einmal_spielen(DEUTSCH, modell, alle);
  }

  // Another number: "0 0 50" becomes "0 0 53". Some dialogs count on by one behind a pick.
  static std::string andere_eingabe(std::string text) {
    // A step of one could turn the entry into just the number that the dialog has moved on to by
    // itself, and the change would be none.
    constexpr int schritt = 3;
    // What doesn't end in a digit gets one: an empty entry becomes 1, and $y becomes $y1. An
    // expression such as $x+100 ends in a digit and goes on below.
    if (text.empty() || text.back() < '0' || text.back() > '9') return text + "1";
    // Only the last digit changes, and it wraps within 0 to 9 without a carry: 9810 becomes 9813,
    // 1.5 becomes 1.8, and 8 becomes 1.
    text.back() = static_cast<char>('0' + (text.back() - '0' + schritt) % 10);
    return text;
  }

  // The row below the one that a box shows, or the first when the last is shown. With a single row
  // that is the same text again, so the change has no effect.
  static std::string naechste_zeile(int box) {
    std::vector<std::string> zeilen;
    // Children hang in a chain of sisters that ends with 0. Those that aren't rows of the box are
    // passed over.
    for (int t = kwElementtochter_lesen(box); t; t = kwElementschwester_lesen(t))
      if (kwElementtyp_lesen(t) == KW_COMBOBOXITEM) zeilen.push_back(element(t).text);
    const auto gezeigte = std::ranges::find(zeilen, element(box).text);
    // The shown text can also be missing from the rows; then the first one is a change as well.
    return gezeigte == zeilen.end() || gezeigte + 1 == zeilen.end() ? zeilen.front() : gezeigte[1];
  }

  // What only says how one picks, or what is picked next, belongs to no pick that is there.
  static bool gehoert_zur_naechsten_auswahl(const Dialog& d, Text name) {
    // These buttons say whether the next pick adds to the set or removes from it. They carry no
    // mark in the dialog's description that the checks below could use, so they are listed by
    // name.
    constexpr Text seiten_eines_sets[] = {"RB_KnotensetHinzufuegen", "RB_KnotensetEntfernen", "RB_ElementsetHinzufuegen",
                                          "RB_ElementsetEntfernen"};
    // A control with a preview is where picking itself happens.
    const auto ist_auswahl = [&](const Steuerung& s) { return s.name == name && s.vorschau; };
    // A use of the dialog can be chosen by a row of a box or by a button of its own.
    const auto waehlt_nutzung = [&](const Dialogmodus& m) { return name == m.auswahl || name == m.knopf; };
    // One of the four reasons is enough. A name that gets through is taken for a value that
    // belongs to the pick, and the test then demands that OK respects it or asks.
    return std::ranges::any_of(d.steuerungen, ist_auswahl) || std::ranges::count(seiten_eines_sets, name) || name == d.modusbox ||
           std::ranges::any_of(d.modi, waehlt_nutzung);
  }

  // Each row that the open dialog shows, changed.
  static std::vector<std::string> aenderungen() {
    // Collects actions as texts in the form that a play understands. It reads the widgets as they
    // are now, so it has to be called while the dialog is open and filled.
    std::vector<std::string> alle;
    const Dialog& d = *offener_dialog();
    for (const Dialogteil& t : d.teile) {
      // The description of the dialog knows names; the state and the type of a widget are found
      // through its number.
      const int n = kwElementnummer_bestimmen(KW_ALLE, t.name), typ = kwElementtyp_lesen(n);
      const std::string name(t.name);
      // Hidden widgets belong to other uses of the same dialog, and a user couldn't change them
      // here.
      if (!kwElement_angezeigt(n) || gehoert_zur_naechsten_auswahl(d, name)) continue;
      // An entry whose shown text is 0 0 50 gives an action that fills in 0 0 53.
      if (typ == KW_ENTRY) alle.push_back(name + " = " + andere_eingabe(text_lesen(name)));
      if (typ == KW_COMBOBOX) alle.push_back(name + " = " + naechste_zeile(n));
      // Pressing a check button always switches it. Pressing the radio button that is already
      // marked would change nothing, so only the others count.
      if (typ == KW_CHECKBUTTON || (typ == KW_RADIOBUTTON && !kwRadiobutton_Markierung_lesen(name))) alle.push_back(name);
    }
    // RBE2 and RBE3 are made of the same nodes: here the use says what a pick becomes
    for (const auto& [nutzung, andere] : {std::pair{"RBE2", "CX_ElementknotenTyp = RBE3"},
                                          {"RBE3", "CX_ElementknotenTyp = RBE2"},
                                          {"RBE2/RBE3", "RB_ElementtypRBE2"}})
      if (GetParam().name == Text(nutzung)) alle.emplace_back(andere);
    // Each text is one change by itself; the test plays them one at a time and not together.
    return alle;
  }
};

TEST_P(Eingabeaenderung, GiltOderWirdErfragt) {
  const Handlung auswahl = GetParam().auswahl, ok = "BT_MenuSpeichern";
  // Filled by the lambda in the first play, since the widgets can be read only while that play has
  // its dialog open.
  std::vector<std::string> alle;
  std::vector<int> vorher;
  // The play without a change. The lambda stands before the pick, so it sees the dialog just
  // filled and the model untouched by the OK that follows.
  const Spiel ohne = gespielt({[&] { alle = aenderungen(), vorher = modellabbild(); }, auswahl, ok});
  // If pick and OK left the model as it was, all plays below would agree, and the test would pass
  // without testing anything.
  EXPECT_NE(ohne.modell, vorher) << "the pick does nothing";
  for (const std::string& aenderung : alle) {
    SCOPED_TRACE(aenderung);
    // The case in question: the value is changed when the pick is already there.
    const Spiel danach = gespielt({auswahl, aenderung, ok});
    // The question is recognised by its question mark. No answer was laid ready, so the model of
    // this play has nothing to say.
    if (danach.meldungen.find('?') != std::string::npos) continue;  // asked
    // The same change made before the pick, which gives the model that belongs to what the dialog
    // shows at OK.
    const Spiel davor = gespielt({aenderung, auswahl, ok});
    // Without a question the order of pick and change must not matter. The exception is a value
    // that brings other messages even when it is filled in first: it can't serve as a measure.
    EXPECT_TRUE(danach.modell == davor.modell || davor.meldungen != ohne.meldungen)  // what is refused doesn't count
        << "saved with the old value, and nobody was asked";
  }
}
// A dialog is covered by adding a row to nutzungen; nothing has to be changed here.
INSTANTIATE_TEST_SUITE_P(Dialoge, Eingabeaenderung, testing::ValuesIn(nutzungen));

}  // namespace
}  // namespace korvex
