// What the frame does with a dialog, seen on one that only keeps a diary.
#include "model/pruefnetz.h"
#include "toolkit/button.h"
#include "toolkit/container.h"
#include "viewer/spieler.h"

namespace korvex {
namespace {

// Kept outside the tests because the callbacks of probe capture nothing.
std::string tagebuch;
bool darf_oeffnen = true;

constexpr Dialogmodus modi[] = {
    {.schluessel = 990001, .auswahl = "RB_ProbeSchmal", .titel = "schmal", .zeigen = "CO_ProbeSchmal"},
    {.schluessel = 990002, .auswahl = "RB_ProbeBreit", .titel = "breit", .zeigen = "CO_ProbeBreit"},
};
constexpr Dialogteil teile[] = {
    {"CO_ProbeWahl", "", 0, 0, 215, 60},
    {"RB_ProbeSchmal", "CO_ProbeWahl", 10, 0, 100, 20, "schmal", "", 0, ANGEKREUZT},
    {"RB_ProbeBreit", "CO_ProbeWahl", 10, 25, 100, 20, "breit"},
    {"CO_ProbeSchmal", "", 0, 0, 215, 30},
    {"CO_ProbeBreit", "", 0, 0, 550, 30},
    {"BT_ProbeKnopf", "CO_ProbeSchmal", 10, 0, 100, 20, "Knopf"},
};
// A control or timer reaches auswerten only if it is listed here, under its number. TAKT is the 3
// in the diary; the animation timer has no entry and leaves no trace.
constexpr Steuerung steuerungen[] = {{"BT_ProbeKnopf", 11}, {"RB_ProbeBreit", 12}, {"KW_UEBERWACHUNG", TAKT}};
// auswerten notes the event number, oeffnen the object in angle brackets. What oeffnen returns
// decides whether the dialog comes up.
const Dialog probe = {.name = "Probe",
                      .auswerten =
                          [](int ereignis) {
                            tagebuch += std::to_string(ereignis) + " ";
                            return -1;
                          },
                      .oeffnen =
                          [](Text objekt) {
                            tagebuch += "<" + std::string(objekt) + "> ";
                            return darf_oeffnen;
                          },
                      .modi = modi,
                      .teile = teile,
                      .steuerungen = steuerungen};

int breite_des_baums() { return kwElement_suchen(KW_CONTAINER, "CO_Splitter")->wort[SPLITTER_LAGE]; }

struct Rahmen : Spieler {
  // Empties the diary as it hands it over, so each check sees only what came since the last.
  static std::string tagebuch_abholen() { return std::exchange(tagebuch, ""); }
};

TEST_F(Rahmen, WegDerEreignisse) {
  const auto sichtbar = [](const char* name) { return kwElement_angezeigt(kwElementnummer_bestimmen(KW_CONTAINER, name)); };
  spielen([] { Pruefnetz(); },
          {[] {
             dialog_anlegen(probe);
             EXPECT_TRUE(dialog_oeffnen(990001, "EINSPANNUNG"));
             kwRueckrufe.kwUserTimer(KW_UEBERWACHUNG);
             kwRueckrufe.kwUserTimer(KW_ANIMATION);
             EXPECT_EQ(tagebuch_abholen(), "<EINSPANNUNG> 3 ");
           },
           "BT_ProbeKnopf", "RB_ProbeBreit",
           [=] {
             EXPECT_EQ(tagebuch_abholen(), "11 12 ");
             EXPECT_EQ(key_lesen(), 990002);
             EXPECT_TRUE(sichtbar("CO_ProbeBreit") && !sichtbar("CO_ProbeSchmal") && !sichtbar("CO_Strukturbaum"));
             // The wide container measures 550, and the splitter has to make room for it.
             EXPECT_GE(breite_des_baums(), 560);
             prepost_eintrag(990001, 7);  // the other use's entry is the dialog's own
             prepost_eintrag(5, 7);
             // The last entry, with key 5, is not the dialog's, so undo removes nothing. Once it
             // is gone, the entry under 990001 goes too, although the dialog is now at 990002.
             dialog_melden(RUECKGAENGIG);
             EXPECT_EQ(prepost_anzahl(), 2);  // somebody else's
             letzter_preposteintrag_loeschen();
             dialog_melden(RUECKGAENGIG);
             EXPECT_EQ(prepost_anzahl(), 0);
           },
           "BT_MenuVerlassen",
           [=] {
             // Both undos are reported as 103, also the one that removed nothing; leaving is 102.
             EXPECT_EQ(tagebuch_abholen(), "103 103 102 ");
             EXPECT_EQ(breite_des_baums(), 240);
             EXPECT_TRUE(sichtbar("CO_Strukturbaum") && !sichtbar("CO_Probe"));
             // A closed dialog gets no more events from its controls.
             steuerung_melden("BT_ProbeKnopf");
             EXPECT_EQ(tagebuch_abholen(), "");
             darf_oeffnen = false;
             EXPECT_FALSE(dialog_oeffnen(990002));
             EXPECT_TRUE(sichtbar("CO_Strukturbaum") && key_lesen() == 0);
             // Both globals are put back: the refused opening wrote to the diary too, and whatever
             // plays next starts from them.
             darf_oeffnen = true;
             tagebuch_abholen();
           }});
}

// Two uses behind one text of the box, with one key: their radio buttons tell them apart.
constexpr Dialogmodus stufen[] = {
    {.schluessel = 990003, .menue = "MI_Stufe", .auswahl = "ganz", .titel = "ganz", .zeigen = "CO_StufeGanz"},
    {.schluessel = 990004, .menue = "MI_Stufe", .auswahl = "teils", .knopf = "RB_StufeEng", .zeigen = "CO_StufeEng"},
    {.schluessel = 990004, .menue = "MI_Stufe", .auswahl = "teils", .knopf = "RB_StufeWeit", .zeigen = "CO_StufeWeit"},
};
// RB_StufeWeit starts ticked, so reaching eng in the test shows that the earlier click on it
// counted.
constexpr Dialogteil stufenteile[] = {
    {"CO_StufeWahl", "", 0, 0, 215, 90},
    {"CX_StufeWahl", "CO_StufeWahl", 10, 0, 200, 20, "ganz"},
    {"CI_StufeGanz", "CX_StufeWahl", 0, 0, 0, 0, "ganz"},
    {"CI_StufeTeils", "CX_StufeWahl", 0, 0, 0, 0, "teils"},
    {"RB_StufeEng", "CO_StufeWahl", 10, 25, 100, 20, "eng"},
    {"RB_StufeWeit", "CO_StufeWahl", 10, 50, 100, 20, "weit", "", 0, ANGEKREUZT},
    {"CO_StufeGanz", "", 0, 0, 215, 30},
    {"CO_StufeEng", "", 0, 0, 215, 30},
    {"CO_StufeWeit", "", 0, 0, 215, 30},
};
// With a modusbox, auswahl is a text of that box and not the name of a radio button as in modi.
const Dialog stufe = {
    .name = "Stufe", .auswerten = [](int) { return -1; }, .modi = stufen, .teile = stufenteile, .modusbox = "CX_StufeWahl"};

TEST_F(Rahmen, BoxUndRadiobutton) {
  // Exactly the named one of the three containers may be visible.
  const auto ist = [](int schluessel, const char* gezeigt) {
    return [=] {
      EXPECT_EQ(key_lesen(), schluessel);
      for (const char* name : {"CO_StufeGanz", "CO_StufeEng", "CO_StufeWeit"})
        EXPECT_EQ(kwElement_angezeigt(kwElementnummer_bestimmen(KW_CONTAINER, name)), Text(name) == gezeigt) << name;
    };
  };
  const auto oeffnen = [] { dialog_oeffnen(990003); };
  // A click on eng while the box says ganz changes nothing yet but is remembered for teils. The
  // second opening asks for 990003 and still comes back at 990004 with weit, the use the dialog
  // was left in.
  spielen([] { Pruefnetz(); }, {[] { dialog_anlegen(stufe); }, oeffnen, ist(990003, "CO_StufeGanz"), "RB_StufeEng",
                                ist(990003, "CO_StufeGanz"), "CX_StufeWahl = teils", ist(990004, "CO_StufeEng"), "RB_StufeWeit",
                                ist(990004, "CO_StufeWeit"), "BT_MenuVerlassen", oeffnen, ist(990004, "CO_StufeWeit")});
}

// A comma is a point; what is no number refuses the whole entry.
TEST_F(Rahmen, ZahlenEinerEingabe) {
  // anzahl is the count of numbers read, or -1 for a refusal; erste matters only if there is at
  // least one.
  struct {
    const char* text;
    int anzahl;
    float erste;
  } faelle[] = {{"0,01", 1, 0.01f}, {" 3.25  -1 ", 2, 3.25f}, {"", 0, 0},     {"1e-3", 1, 1e-3f},
                {"1.2.3", -1, 0},   {"1 2 3", -1, 0},         {"1e99", -1, 0}};
  spielen([] { Pruefnetz(); }, {[&] {
            for (const auto& f : faelle) {
              kwElement_Text_setzen(KW_ENTRY, "EY_Ansichtswinkel", f.text);
              // Room for two: 1 2 3 is refused as one too many, and 1e99 because it does not fit a
              // float.
              float werte[2] = {};
              EXPECT_EQ(zahlen_lesen("EY_Ansichtswinkel", werte), f.anzahl) << f.text;
              EXPECT_TRUE(f.anzahl < 1 || werte[0] == f.erste) << f.text;
            }
            // The shown text has to carry enough digits to give back the very same float.
            const float wert = 0.110437f;
            float gelesen = 0;
            zahl_zeigen("EY_Ansichtswinkel", wert);
            zahlen_lesen("EY_Ansichtswinkel", {&gelesen, 1});
            EXPECT_EQ(gelesen, wert);
          }});
}

}  // namespace
}  // namespace korvex
