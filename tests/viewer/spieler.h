// Plays a user: the whole interface stands in a window without a screen, and a case is a list of actions by widget name.
//
//   #include "model/pruefnetz.h"
//
//   struct Dialoge : Spieler {};
//   TEST_F(Dialoge, LoeschtElemente) {
//     const Spiel spiel = spielen([] { Pruefnetz().wuerfel(112, 2); },
//                                 {"MI_ElementLoeschen", "EY_Elementauswahl = 1:3", "BT_MenuSpeichern",
//                                  [] { EXPECT_EQ(element_anzahl(), 5); }, "BT_MenuVerlassen"});
//     EXPECT_EQ(spiel.meldungen, "");
//   }
//
//   "MI_..." "BT_..." "CB_..." "RB_..."   pressed. A menu item's menus open on the way
//   "CX_... = Text", "EY_... = Text"      chosen from the list, typed and followed by Return. Texts are German ones
//   "TB_... = Zeile;Zeile"                typed into an empty text box
//   "TI_..."                              a right click on an item of the tree; "TI_... = 1" ticks it, 0 takes the tick away
//   "Klick Knoten 5", "Klick Element 3"   a click into the 3D area, on the node or the middle of the element
//   "Klick Punkt 20 300"                  at this place
//   "Rahmen Knoten 1 7"                   a box drawn from a bit beyond the one node to a bit beyond the other
//   "Rechtsklick"                         into the 3D area
//   "irgendwas"                           whatever the window offers, with a fixed seed
//   "Ja"                                  the next question is answered with OK
//   "Datei = pfad"                        the answer to the next file dialog
//   "Bild name"                           a picture of the window into the folder KORVEX_BILDER, if that is set
//
// Every case runs in German and in English and must leave the same model. After every action the rules hold that no dialog
// may break, see `regeln_pruefen`.
#pragma once

#include <gtest/gtest.h>

#include <cmath>
#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <fstream>
#include <functional>
#include <random>
#include <sstream>
#include <string>
#include <vector>

#include "graphics/blick.h"
#include "graphics/uebrige_eintraege.h"
#include "mesh/oberflaechen.h"
#include "model/einstellungen.h"
#include "model/element.h"
#include "model/geometrie.h"
#include "model/knoten.h"
#include "model/modellpruefung.h"
#include "platform/fenster.h"
#include "platform/png.h"
#include "platform/tasten.h"
#include "toolkit/ansicht.h"
#include "toolkit/baum.h"
#include "toolkit/bedienung.h"
#include "toolkit/buehne.h"
#include "toolkit/container.h"
#include "toolkit/menue.h"
#include "toolkit/routing.h"
#include "toolkit/tastatur.h"
#include "toolkit/textfeld.h"
#include "toolkit/zeichnen.h"
#include "viewer/auswahl.h"
#include "viewer/auswahltafel.h"
#include "viewer/befehle.h"
#include "viewer/dateien.h"
#include "viewer/dialog.h"
#include "viewer/hauptfenster.h"
#include "viewer/strukturbaum.h"
#include "viewer/teile.h"

namespace korvex {

// Everything that a model file would hold, without the marks.
inline std::vector<int> modellabbild() {
  std::vector<int> woerter;
  for (int art = 0; art < gespeicherte_arten; ++art)
    for (const Wortfeld* feld : {&speicher[art].zeiger, &speicher[art].feld})
      woerter.insert(woerter.end(), feld->woerter, feld->woerter + feld->woerter[0] + 1);
  return woerter;
}
inline std::vector<int> journalabbild() { return {prepostfeld, prepostfeld + prepostfeld[0] + 1}; }

struct Handlung {
  std::string text;
  std::function<void()> aufruf;
  Handlung(const char* text) : text(text) {}
  Handlung(std::string text) : text(std::move(text)) {}
  template <class F>
  requires std::is_invocable_v<F> Handlung(F aufruf) : aufruf(aufruf) {}
};

struct Spiel {
  std::vector<int> modell;
  std::string meldungen;  // German, each "Nachricht: ..." and a line feed
};

// Lines of text as the messages of the window.
inline std::string nachrichten(const std::string& zeilen) {
  std::string text;
  std::istringstream strom(zeilen);
  for (std::string zeile; std::getline(strom, zeile);) text += "Nachricht: " + zeile + "\n";
  return text;
}

struct Spieler : testing::Test {
  static Spiel spielen(const std::function<void()>& modell_bauen, const std::vector<Handlung>& handlungen) {
    const Spiel deutsch = einmal_spielen(DEUTSCH, modell_bauen, handlungen);
    const Spiel englisch = einmal_spielen(ENGLISCH, modell_bauen, handlungen);
    EXPECT_EQ(deutsch.modell, englisch.modell) << "the model depends on the language";
    EXPECT_EQ(std::ranges::count(deutsch.meldungen, '\n'), std::ranges::count(englisch.meldungen, '\n')) << englisch.meldungen;
    return deutsch;
  }

  static Spiel einmal_spielen(int wahl, const std::function<void()>& modell_bauen, const std::vector<Handlung>& handlungen) {
    parameter_initialisieren();
    daten_initialisieren();
    modell_bauen();
    parameter_schreiben(P_PREPOST, 1);
    ausschnitt_definieren();
    prepost_definieren();
    oberflaechen_bestimmen();
    kwView_zuruecksetzen();
    fenster_ohne_anzeige();
    sprache_setzen(wahl);
    hauptfenster_erzeugen(1000, 800);
    strukturbaum_anpasssen(1, {});
    Spielstand stand;
    eingabe_warten(1000);  // or the first click would be the second half of a double click in the run before
    eingabe_aufruf([&] {
      for (const Handlung& h : handlungen) handeln(h, stand);
    });
    testing::internal::CaptureStderr();
    std::signal(SIGABRT, [](int) { std::puts(testing::internal::GetCapturedStderr().c_str()), std::fflush(stdout); });
    EXPECT_EQ(kwView_starten(0), 0);
    Spiel ergebnis = {modellabbild(), testing::internal::GetCapturedStderr()};
    sprache_setzen(DEUTSCH);
    return ergebnis;
  }

  // Where a point of the model is in the 3D area.
  struct Bildort {
    double x, y;
  };
  static Bildort bildort(const float* p) {
    Transformationsmatrix m;
    transformationsmatrix_berechnen(m);
    const Vektor ort = bildpunkt(m, augpunkt(m, vektor(p)));
    return {ort.x, ort.y};
  }

  // An action that the user could do now.
  static std::string beliebige_handlung() {
    static std::mt19937 zufall(16);
    const auto eines = [](const auto& liste) { return liste[zufall() % std::size(liste)]; };
    std::vector<int> widgets;
    for (int n = 1; n <= kwElementanzahl_lesen(); ++n) {
      const int typ = kwElementtyp_lesen(n);
      const bool item = typ == KW_MENUITEM && befehl_vorhanden(element(n).name) && waehlbar(n);
      const bool bedienbar =
          typ == KW_BUTTON || typ == KW_CHECKBUTTON || typ == KW_RADIOBUTTON || typ == KW_ENTRY || typ == KW_COMBOBOX;
      if (element(n).name.starts_with("MI_Sprache")) continue;                   // it would write a file beside the tests
      if (kwElementtyp_lesen(kwElementmutter_lesen(n)) == KW_TEXTBOX) continue;  // its rows are entries
      if (item || (bedienbar && !kwElement_intern(n) && kwElement_angezeigt(n))) widgets.push_back(n);
    }
    const int n = eines(widgets);
    const std::string& name = element(n).name;
    constexpr const char* eingaben[] = {"1", "2:5", "A", "S", "3 4", "0.5", "-1", "0", "", "1 2 3", "99999"};
    if (kwElementtyp_lesen(n) == KW_ENTRY) return name + " = " + eines(eingaben);
    std::vector<std::string> texte;
    for (int t = kwElementtochter_lesen(n); t; t = kwElementschwester_lesen(t))
      if (kwElementtyp_lesen(t) == KW_COMBOBOXITEM && element(t).wort[0]) texte.push_back(element(t).text);
    if (kwElementtyp_lesen(n) == KW_COMBOBOX) return texte.empty() ? "BT_Zentrieren" : name + " = " + eines(texte);
    return name;
  }

 protected:
  struct Spielstand {
    std::vector<int> beim_oeffnen;  // the model when the dialog was opened; empty after an OK
  };

  static void handeln(const Handlung& h, Spielstand& stand) {
    SCOPED_TRACE(h.text + (sprache() == ENGLISCH ? " (English)" : ""));
    kwElementfeld_aufraeumen();
    if (h.aufruf) return h.aufruf();
    if (h.text == "irgendwas") return handeln(beliebige_handlung(), stand);
    const int vorher = key_lesen();
    const std::vector<int> journal = journalabbild(), modell = modellabbild();
    const bool gewaehlt = journal[0] != 0 || auswahl_begonnen();
    ausfuehren(h.text);
    alles_gezeichnet();
    const Dialog* dialog = offener_dialog();
    const bool nur_ansicht = dialog && dialog->merkmale & NUR_ANSICHT;  // what it changes is to be seen at once, and stays
    if (key_lesen() && key_lesen() != vorher) stand.beim_oeffnen = nur_ansicht ? std::vector<int>{} : modell;
    // Buttons of the bar and menus hide and show elements while a dialog is open.
    if (!stand.beim_oeffnen.empty() && (in_leiste(h.text) || h.text.starts_with("MI_"))) stand.beim_oeffnen = modellabbild();
    if (h.text == "BT_MenuSpeichern") {
      EXPECT_TRUE(ungesichert() || modellabbild() == modell) << "nobody would ask before this work is lost";
      EXPECT_TRUE(gewaehlt || !waehlt_aus() || modellabbild() == modell) << "OK without a pick changed the model";
      stand.beim_oeffnen.clear();
    }
    if (h.text == "BT_MenuVerlassen") {
      EXPECT_EQ(key_lesen(), 0);
      EXPECT_TRUE(stand.beim_oeffnen.empty() || modellabbild() == stand.beim_oeffnen) << "Cancel left something in the model";
    }
    if (ist_auswahl(h.text) && journalabbild() != journal) {
      druecken(kwElement_angezeigt(knopf("BT_NurUndo"))             ? "BT_NurUndo"
               : kwElement_angezeigt(knopf("BT_KnotenauswahlUndo")) ? "BT_KnotenauswahlUndo"
                                                                    : "BT_ElementauswahlUndo");
      EXPECT_EQ(journalabbild(), journal) << "Undo did not take back the pick";
      ausfuehren(h.text);
    }
    regeln_pruefen();
  }

  // What a dialog has recorded is to be seen until OK. Where there is no OK, the journal only serves Undo.
  static void alles_gezeichnet() {
    if (!kwElement_angezeigt(knopf("BT_MenuSpeichern"))) return;
    for (int i = 1; i <= prepost_anzahl(); ++i) {
      const Vorschau* v = vorschau_zu(i);
      const bool fremd = std::ranges::any_of(uebrige_vorschauen, [v](const Vorschau& u) { return &u == v; });
      EXPECT_TRUE(prepostkey(i) < 0 || (v && !fremd)) << "no row in .vorschauen for " << prepostkey(i);
    }
  }

  // Others take what they need from their fields and files.
  static bool waehlt_aus() { return knotenauswahltyp || elementauswahltyp; }

  static void regeln_pruefen() {
    for (const Speicherart art : {KNOTEN, ELEMENTE, MPCS})
      EXPECT_EQ(ersten_suchen(satz_anzahl(speicher[art]), [&](int i) { return satz_lesen(speicher[art], i)[0] != 0; }), 0)
          << "a mark stays in store " << art;
    EXPECT_EQ(modellfehler_bestimmen(), "");
    EXPECT_TRUE(wie_neu_gezeichnet());
    texte_pruefen(kwElement_angezeigt);
  }

  // Every caption fits into its widget. The boxes of the bar show names of results, of which some are longer than any bar.
  static void texte_pruefen(bool (*gefragt)(int)) {
    for (int n = 1; n <= kwElementanzahl_lesen(); ++n) {
      const Element& e = element(n);
      const int typ = kwElementtyp_lesen(n);
      if (e.text.empty() || e.breite <= 1 || !gefragt(n)) continue;
      const int rand = typ == KW_COMBOBOX ? 24 : typ == KW_CHECKBUTTON || typ == KW_RADIOBUTTON ? 18 : typ == KW_BUTTON ? 6 : 0;
      if ((typ != KW_LABEL && !rand) || (typ == KW_COMBOBOX && in_leiste(e.name))) continue;
      EXPECT_LE(kwTextbreite(e.text) + rand, e.breite) << e.name << ": " << e.text;
    }
  }

  // ---- The 3D area

  static Bildort elementort(int e) {
    float mitte[3] = {};
    const int* knoten = elementknoten_lesen(e);
    for (int i = 1; i <= knoten[0]; ++i)
      for (int k = 0; k < 3; ++k) mitte[k] += knotenkoordinaten(knoten[i])[k] / static_cast<float>(knoten[0]);
    return bildort(mitte);
  }
  static void maustaste(int taste, const std::vector<Bildort>& weg) {
    const auto melden = [](int ereignis, int taste, int gehalten, const Bildort& ort) {
      const int x = static_cast<int>(std::lround(ort.x)), y = static_cast<int>(std::lround(ort.y));
      kwRueckrufe.kwUserOpenGL_Mausevent("OpenGL", {ereignis, taste, gehalten, x, y});
    };
    melden(MAUS_DRUECKEN, taste, taste, weg.front());
    for (const Bildort& ort : std::span(weg).subspan(1)) melden(MAUS_ZIEHEN, MAUS_BEWEGT, taste, ort);
    melden(MAUS_LOSLASSEN, taste, taste, weg.back());
  }
  static void zeigen(Text text) {
    char art[20] = "", was[20] = "";
    int nummern[2] = {};
    const int gelesen = std::sscanf(std::string(text).c_str(), "%19s %19s %d %d", art, was, &nummern[0], &nummern[1]);
    if (text == "Rechtsklick") return maustaste(MAUS_RECHTS, {{20, 20}});
    ASSERT_GE(gelesen, 3) << text;
    if (Text(art) == "Klick") {
      const int n = nummern[0];
      return maustaste(MAUS_LINKS, {Text(was) == "Knoten"    ? bildort(knotenkoordinaten(n))
                                    : Text(was) == "Element" ? elementort(n)
                                                             : Bildort{static_cast<double>(n), static_cast<double>(nummern[1])}});
    }
    Bildort a = bildort(knotenkoordinaten(nummern[0])), b = bildort(knotenkoordinaten(nummern[1]));
    constexpr double rand = 5;
    const double x = a.x < b.x ? rand : -rand, y = a.y < b.y ? rand : -rand;
    a = {a.x - x, a.y - y}, b = {b.x + x, b.y + y};
    maustaste(MAUS_LINKS, {a, {(a.x + b.x) / 2, (a.y + b.y) / 2}, b});
  }

  // The item and all menus that lead to it.
  static bool waehlbar(int item) {
    for (; kwElementtyp_lesen(item) == KW_MENUITEM; item = kwElementmutter_lesen(item))
      if (!element(item).wort[BESCHRIFTUNG]) return false;
    return true;
  }

  static bool in_leiste(Text text) {
    const int n = kwElementnummer_bestimmen(KW_ALLE, text.substr(0, text.find(" = ")));
    return n && kwElementtyp_lesen(kwElementmutter_lesen(n)) == KW_MENUBAR;
  }
  static int knopf(Text name) { return kwElementnummer_bestimmen(KW_BUTTON, name); }
  static bool ist_auswahl(Text text) { return text.starts_with("EY_Knotenauswahl") || text.starts_with("EY_Elementauswahl"); }

  static void ausfuehren(Text text) {
    const std::size_t gleich = text.find(" = ");
    const Text name = text.substr(0, gleich), wert = gleich == text.npos ? Text{} : text.substr(gleich + 3);
    if (text == "Ja")
      eingabe_dialog_taste(TASTE_RETURN);
    else if (name == "Datei") {
      eingabe_dialog_text(wert);
      eingabe_dialog_taste(TASTE_RETURN);
    } else if (text.starts_with("Klick ") || text.starts_with("Rahmen ") || text == "Rechtsklick")
      zeigen(text);
    else if (text.starts_with("Bild "))
      bild_schreiben(text.substr(5));
    else if (name.starts_with("TI_") && gleich != text.npos)
      ankreuzen(std::string(name), wert == "1");
    else if (name.starts_with("TI_"))
      kwRueckrufe.kwUserTreeviewItem_Mausevent(std::string(name).c_str(), {MAUS_DRUECKEN, MAUS_RECHTS, 0, kw.mausx, kw.mausy});
    else if (name.starts_with("MI_"))
      menue_waehlen(kwElementnummer_bestimmen(KW_MENUITEM, name));
    else if (name.starts_with("EY_"))
      eintippen(name, wert);
    else if (name.starts_with("TB_"))
      tabelle_eintippen(name, wert);
    else if (gleich != text.npos)
      aus_liste_waehlen(name, wert);
    else
      druecken(name);
  }

  static void klicken(int x, int y) {
    kwWindowsMausevent(x, y, MAUS_BEWEGT, 0);
    for (const int unten : {1, 0}) kwWindowsMausevent(x, y, MAUS_LINKS, unten);
  }

  // Where a container hides a part of the widget, the arrows of its scroll bar bring it into view.
  static void heranrollen(int n) {
    int m = n;
    while (m && !(kwElementtyp_lesen(m) == KW_CONTAINER && element(m).wort[DAUMEN_Y] > 0)) m = kwElementmutter_lesen(m);
    if (!m || m == n) return;
    const Rechteck flaeche = kwElementposition_bestimmen(m);
    const int laenge = flaeche.hoehe - (element(m).wort[DAUMEN_X] > 0 ? balkenbreite : 0);
    for (int schritte = 0; schritte < 500; ++schritte) {
      const int oben = kwElementposition_bestimmen(n).y - flaeche.y, unten = oben + element(n).hoehe;
      if (oben >= 0 && unten < laenge) return;
      klicken(flaeche.x + flaeche.breite - balkenbreite / 2, flaeche.y + (oben < 0 ? 8 : laenge - 8));
    }
    ADD_FAILURE() << element(n).name << " can't be reached";
  }

  static void druecken(Text name) {
    const int n = kwElementnummer_bestimmen(KW_ALLE, name);
    if (kwElement_angezeigt(n)) heranrollen(n);
    const Rechteck r = kwElement_angezeigt(n) ? kwElementposition_bestimmen(n) : Rechteck{};
    ASSERT_FALSE(leer(r)) << name << " is not to be seen";
    klicken(r.x + std::min(r.breite / 2, 12), r.y + r.hoehe / 2);
  }

  static void ankreuzen(const std::string& item, bool an) {
    kwTreeviewItem_Checkbox_setzen(item, an ? CHECKBOX_MIT : CHECKBOX_OHNE);
    kwRueckrufe.kwUserTreeviewItem_Checkevent(item.c_str(), kwTreeviewItem_Checkbox_lesen(item));
  }

  // Rows of menus and lists have their places in the window.
  static void zeile_druecken(int n) {
    const Element& e = element(n);
    ASSERT_TRUE(e.zustand != KW_VERBORGEN && e.breite > 1) << e.name << " is not offered";
    klicken(e.x + 30, e.y + e.hoehe / 2);
  }

  static void menue_waehlen(int n) {
    ASSERT_NE(n, 0);
    const int mutter = kwElementmutter_lesen(n);
    if (kwElementtyp_lesen(mutter) == KW_MENUITEM) {
      if (kw.menuitem != mutter) menue_oeffnen(mutter);
      zeile_druecken(n);
    } else {
      menue_oeffnen(n);
    }
  }
  static void menue_oeffnen(int n) {
    const int mutter = kwElementmutter_lesen(n);
    if (kwElementtyp_lesen(mutter) == KW_MENUITEM)
      menue_waehlen(n);
    else if (mutter)
      druecken(element(n).name);
    else
      kwMenuItem_aufrufen(element(n).name);
  }

  static void taste(int code, int umschaltung = 0) {
    kw.shifttaste = umschaltung;
    for (const int unten : {1, 0}) kwWindowsKeyevent(code, unten);
    kw.shifttaste = 0;
  }
  static void tippen(Text text) {
    for (const char c : text) {
      int code = 0, umschaltung = 0;
      ASSERT_TRUE(taste_zuordnen(c, &code, &umschaltung)) << c;
      taste(code, umschaltung);
    }
  }
  static void eintippen(Text name, Text text) {
    druecken(name);
    taste(TASTE_ENDE);
    for (std::size_t i = text_lesen(name).size(); i > 0; --i) taste(TASTE_RUECK);
    tippen(text);
    taste(TASTE_RETURN);
  }
  static void tabelle_eintippen(Text name, Text text) {
    kwTextbox_Zeilen_loeschen(name, 1, textende);
    druecken(std::string(name) + "_Entry_1");
    for (; !text.empty(); text.remove_prefix(std::min(text.find(';') + 1, text.size()))) {
      tippen(text.substr(0, text.find(';')));
      if (text.find(';') == text.npos) return;
      taste(TASTE_RETURN);
    }
  }

  static bool gleicher_text(Text gezeigt, Text deutsch) {
    for (Text (*sprache)(Text) : {viewer_sprache, einaus_sprache, knoten_sprache, element_sprache, physik_sprache})
      if (gezeigt == sprache(deutsch)) return true;
    return gezeigt == deutsch;
  }
  static void aus_liste_waehlen(Text name, Text text) {
    const int box = kwElementnummer_bestimmen(KW_COMBOBOX, name);
    ASSERT_NE(box, 0) << name << " is no combo box";
    druecken(name);
    for (int t = kwElementtochter_lesen(box); t; t = kwElementschwester_lesen(t))
      if (gleicher_text(element(t).text, text)) return zeile_druecken(t);
    ADD_FAILURE() << name << " does not offer " << text;
  }

  static void bild_schreiben(Text name) {
    const char* ordner = std::getenv("KORVEX_BILDER");
    if (!ordner) return;
    const std::string pfad = std::string(ordner) + "/" + std::string(name) + (sprache() == ENGLISCH ? "_en.png" : ".png");
    std::ofstream(pfad, std::ios::binary) << png_inhalt(fensterbild());
  }
};

}  // namespace korvex
