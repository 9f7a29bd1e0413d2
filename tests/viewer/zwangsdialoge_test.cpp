// Contacts, inertia relief and equations: what holds in the whole model.
#include "model/pruefnetz.h"
#include "model/randbedingung.h"
#include "model/sets.h"
#include "viewer/spieler.h"

namespace korvex {
namespace {

using Woerter = std::vector<int>;

// A copy of the record i with its leading word, which counts the words behind it, so that whole
// records can be compared.
Woerter satz(int i) {
  const std::span<const int> woerter = zaehlfeld(randbedingungen_lesen(i));
  return {woerter.begin(), woerter.end()};
}

// Builds a contact as the model stores it: count, kind, slave set, master set, option, a zero,
// then the packed name. For R_KONTAKT the option carries the friction, passed through
// float2integer; the other kinds have 0 here.
Woerter kontakt(int typ, int slave, int master, int option, Text name) {
  Woerter k = {0, typ, slave, master, option, 0};
  const Woerter worte = packname(name);
  k.insert(k.end(), worte.begin(), worte.end());
  // Set last, since the length of the name decides it; the count leaves itself out.
  k[0] = static_cast<int>(k.size()) - 1;
  return k;
}

Woerter gleichung(const std::vector<std::tuple<int, int, float>>& terme) {
  // One word for the kind and three for each term: two terms give 1 + 3 * 2 = 7.
  Woerter g = {1 + 3 * static_cast<int>(terme.size()), R_GLEICHUNG};
  for (const auto& [knoten, grad, gewicht] : terme) g.insert(g.end(), {knoten, grad, float2integer(gewicht)});
  return g;
}

std::string meldungen(std::initializer_list<Text> texte) {
  std::string alle;
  for (const Text t : texte) alle += "Nachricht: " + std::string(t) + '\n';
  return alle;
}

// Node n has the number 100 n.
void modell() {
  Pruefnetz().gitter(E_VIERECK4, 3, 1);
  for (int k = 1; k <= knoten_anzahl(); ++k) knotennummer_modifizieren(k, 100 * k);
  // The sets get the numbers 1, 2 and 3. The name M comes twice on purpose: choosing M in a box
  // means set 2, while a contact in the model may refer to set 3.
  for (const Text name : {"S", "M", "M"}) {
    knotenset_schreiben(name);
    knotensetknoten_schreiben(1);
  }
}

struct Zwangsbedingungen : Spieler {};

TEST_F(Zwangsbedingungen, Kontakte) {
  const float reibung = 0.1f;
  const auto netz = [=] {
    modell();
    // The contact that is there already uses the second M and has friction 0.1; both have to
    // survive a change of the slave.
    randbedingungen_schreiben(kontakt(R_KONTAKT, 1, 3, float2integer(reibung), "STOSS").data());
  };
  // Three saves are refused, for a missing master, a name in use and a blank name. An edited
  // contact moves to the end: STOSS starts as record 1 and is record 2 after the change, where K1
  // was before.
  const Spiel spiel =
      spielen(netz, {"TI_Kontakt", "MI_Kontakt1Neu", "EY_KontaktName = K1", "RB_SmallSliding", "CX_KontaktSlave = S",
                     "BT_MenuSpeichern", "CX_KontaktMaster = M", "BT_MenuSpeichern",
                     [] {
                       // ASSERT leaves the lambda before satz(2) could ask for a record that isn't
                       // there.
                       ASSERT_EQ(randbedingungen_anzahl(), 2);
                       EXPECT_EQ(satz(2), kontakt(R_KONTAKT_KLEINES_GLEITEN, 1, 2, 0, "K1"));
                       EXPECT_NE(kwElementnummer_bestimmen(KW_TREEVIEWITEM, "TI_Kon_K1"), 0);
                       EXPECT_EQ(text_lesen("EY_KontaktName"), physik_sprache("neuer_Kontakt"));
                     },
                     "EY_KontaktName = STOSS", "BT_MenuSpeichern", "EY_KontaktName =  ", "BT_MenuSpeichern", "BT_MenuVerlassen",
                     // another slave: friction and the second set of the same name stay
                     "TI_Kon_STOSS", "MI_Kontakt2Bearbeiten", "BT_MenuSpeichern", "CX_KontaktSlave = M", "BT_MenuSpeichern",
                     [=] { EXPECT_EQ(satz(2), kontakt(R_KONTAKT, 2, 3, float2integer(reibung), "STOSS")); },
                     // another kind has no friction
                     "RB_FixedKontakt", "BT_MenuSpeichern", [] { EXPECT_EQ(satz(2), kontakt(R_KONTAKT_FEST, 2, 3, 0, "STOSS")); },
                     "BT_MenuVerlassen", "TI_Kon_K1", "MI_Kontakt2Loeschen",
                     [] {
                       EXPECT_EQ(randbedingungen_anzahl(), 1);
                       EXPECT_EQ(kwElementnummer_bestimmen(KW_TREEVIEWITEM, "TI_Kon_K1"), 0);
                     }});
  EXPECT_EQ(spiel.meldungen,
            meldungen({"es muss ein Slave und ein Master Knotenset gewaehlt werden",
                       "der gewaehlte Kontaktname existiert bereits", "es muss eine Kontaktname angegeben werden"}));
}

// Both would hold: the glue, and what is to slide. Who changes a contact has but the one.
TEST_F(Zwangsbedingungen, EinZweiterKontaktDerselbenSets) {
  const auto netz = [] {
    modell();
    // Slave 1 and master 2, that is S and M. The script takes them the other way round, and the
    // question has to come all the same.
    randbedingungen_schreiben(kontakt(R_KONTAKT_FEST, 1, 2, 0, "K1").data());
  };
  const auto kontakte = [](int anzahl) { return Handlung([=] { EXPECT_EQ(randbedingungen_anzahl(), anzahl); }); };
  // The question holds the save back: there is one contact until "Ja" and another save. Once K2 is
  // deleted, K1 changes its kind without a question, since a contact doesn't compete with itself.
  const Spiel spiel = spielen(netz, {"TI_Kontakt",
                                     "MI_Kontakt1Neu",
                                     "EY_KontaktName = K2",
                                     "RB_AllgemeinerKontakt",
                                     "CX_KontaktSlave = M",
                                     "CX_KontaktMaster = S",
                                     "BT_MenuSpeichern",
                                     kontakte(1),
                                     "Ja",
                                     "BT_MenuSpeichern",
                                     kontakte(2),
                                     "BT_MenuVerlassen",
                                     "TI_Kon_K2",
                                     "MI_Kontakt2Bearbeiten",
                                     "RB_FixedKontakt",
                                     "BT_MenuSpeichern",
                                     [] { EXPECT_EQ(satz(2)[RW_TYP], R_KONTAKT_FEST); },  // between them there were two already
                                     "BT_MenuVerlassen",
                                     "TI_Kon_K2",
                                     "MI_Kontakt2Loeschen",
                                     "TI_Kon_K1",
                                     "MI_Kontakt2Bearbeiten",
                                     "RB_AllgemeinerKontakt",
                                     "BT_MenuSpeichern",
                                     [] { EXPECT_EQ(satz(1), kontakt(R_KONTAKT, 1, 2, 0, "K1")); },
                                     kontakte(1),
                                     "BT_MenuVerlassen"});
  const std::string frage =
      "diese Knotensets verbindet schon ein Kontakt. Wo beide anliegen, gilt der festere. Trotzdem speichern?";
  EXPECT_EQ(spiel.meldungen, "Nachricht: " + frage + "\n");
}

TEST_F(Zwangsbedingungen, KontaktOhneKnotensets) {
  const Spiel spiel = spielen([] {}, {"TI_Kontakt", "MI_Kontakt1Neu", [] { EXPECT_EQ(key_lesen(), 0); }});
  EXPECT_EQ(spiel.meldungen,
            meldungen({"ein Kontakt verbindet zwei Knotensets. Sie entstehen im Baum unter \"Knotenset\", \"neu\""}));
}

TEST_F(Zwangsbedingungen, InertiaRelief) {
  spielen(modell, {"MI_InertiaBearbeiten", "BT_MenuSpeichern", [] { EXPECT_EQ(randbedingungen_anzahl(), 0); },
                   "CB_InertiaReliefxTranslation", "CB_InertiaReliefyTranslation", "CB_InertiaReliefzDrehung", "BT_MenuSpeichern",
                   [] {
                     // The parameter holds the number of the record. Word 2 has a bit for each
                     // ticked box: x translation 1, y translation 2, z rotation 32, together 35.
                     EXPECT_EQ(satz(parameter_lesen(P_INERTIARELIEF)),
                               (Woerter{17, R_INERTIARELIEF, 35, -1, -1, -1, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0}));
                     randbedingungen_lesen(1)[3] = 7;  // a reference point, as files have it
                   },
                   "BT_MenuVerlassen", "MI_InertiaBearbeiten", "CB_InertiaReliefyTranslation", "BT_MenuSpeichern",
                   [] {
                     // 35 without the 2 of the y translation; the reference point beside it stays.
                     EXPECT_EQ(randbedingungen_lesen(1)[2], 33);
                     EXPECT_EQ(randbedingungen_lesen(1)[3], 7);
                   },
                   "CB_InertiaReliefxTranslation", "CB_InertiaReliefzDrehung", "BT_MenuSpeichern",
                   [] {
                     // With no box ticked the record goes, and the parameter has to return to 0 so
                     // that it doesn't name a record that no longer exists.
                     EXPECT_EQ(randbedingungen_anzahl(), 0);
                     EXPECT_EQ(parameter_lesen(P_INERTIARELIEF), 0);
                   }});
}

TEST_F(Zwangsbedingungen, Gleichungen) {
  // Values that a typed line couldn't give: the degree of freedom 9, a weight below 1e-4, and a
  // third, which no decimal text holds exactly. As long as the user leaves this equation alone,
  // saving has to keep it bit for bit.
  const Woerter alt = gleichung({{1, 1, 1 / 3.f}, {2, 9, 1e-5f}});
  const auto netz = [&] {
    modell();
    randbedingungen_schreiben(alt.data());
  };
  const auto dazu = [](Text zeile) {
    return [=] {
      kwTextbox_Zeile_einfuegen("TB_MultipointGleichungen", textende, zeile);
      kwTextbox_Update("TB_MultipointGleichungen");
    };
  };
  const auto anzahl = [](int soll) { return [=] { EXPECT_EQ(randbedingungen_anzahl(), soll); }; };
  // Blank lines part the equations; two in a row or one at the end make no empty equation. The
  // decimal comma in "-0,5" counts as a point, and several blanks between the numbers do no harm.
  Spiel spiel = spielen(netz, {"MI_MultipointBearbeiten", "BT_MenuSpeichern", dazu(""), dazu(""), dazu("100  1  1.0"),
                               dazu("200 2 -0,5"), dazu("300  1  -0.5"), dazu(" "), "BT_MenuSpeichern",
                               [&] {
                                 ASSERT_EQ(randbedingungen_anzahl(), 2);
                                 EXPECT_EQ(satz(1), alt);
                                 // The text names nodes by their number, the record by their
                                 // index: 100 becomes 1.
                                 EXPECT_EQ(satz(2), gleichung({{1, 1, 1}, {2, 2, -0.5f}, {3, 1, -0.5f}}));
                               },
                               // one line too few, and all equations stay
                               dazu(""), dazu("100 1 1"), "BT_MenuSpeichern", anzahl(2), "BT_MenuVerlassen"});
  EXPECT_EQ(spiel.meldungen, meldungen({"eine Multipoint Constraint muss mindestens zwei Knoten beinhalten"}));

  // Each line is tried behind a good "200 1 1", so it is the one at fault. "200 1 2" is wrong just
  // because of that neighbour: node 200 and degree 1 come twice.
  const struct {
    Text zeile, meldung;
  } faelle[] = {{"999 1 1", "der Knoten 999 existiert nicht"},
                {"100 7 1", "es muessen die Freiheitsgrade eins bis sechs gewaehlt werden"},
                {"100 1 0.00005", "der Gewichtsfaktor muss einen Betrag groesser 1.0e-4 besitzen"},
                {"200 1 2", "der Eintrag (Knotennummer Freiheitsgrad) 200 1 ist doppelt"},
                {"100 1 x", "eine Eingabe ist keine Zahl"},
                {"100 1 1 1", "eine Eingabe ist keine Zahl"}};
  std::vector<Handlung> handlungen = {"MI_MultipointBearbeiten"};
  std::vector<Text> erwartet;
  for (const auto& f : faelle) {
    handlungen.push_back("TB_MultipointGleichungen = 200 1 1;" + std::string(f.zeile));
    handlungen.push_back("BT_MenuSpeichern");
    erwartet.push_back(f.meldung);
  }
  // After six refused saves the old equation is still as it was.
  handlungen.push_back([&] { EXPECT_EQ(satz(1), alt); });
  // An emptied box is valid input: saving it deletes the equations without a message.
  handlungen.push_back("TB_MultipointGleichungen = ");
  handlungen.push_back("BT_MenuSpeichern");
  handlungen.push_back(anzahl(0));
  spiel = spielen(netz, handlungen);
  std::string alle;
  for (const Text t : erwartet) alle += meldungen({t});
  EXPECT_EQ(spiel.meldungen, alle);
}

}  // namespace
}  // namespace korvex
