// A small window with everything that the toolkit has, and a user without a plan.
#include <random>

#include "platform/tasten.h"
#include "toolkit/auswahlliste.h"
#include "toolkit/baum.h"
#include "toolkit/buehne.h"
#include "toolkit/button.h"
#include "toolkit/container.h"
#include "toolkit/dienste.h"
#include "toolkit/eingabe.h"
#include "toolkit/label.h"
#include "toolkit/menue.h"
#include "toolkit/opengl.h"
#include "toolkit/slider.h"
#include "toolkit/textfeld.h"
#include "toolkit/tooltip.h"

namespace korvex {
namespace {

// Sends random mouse, key and text input, waits and new window sizes to a window full of toolkit
// elements and checks that its picture matches a fresh redraw. The test seeds the generator,
// builds the menu bar with leiste() and the panels with dialog(), and then plays 1500 rounds of
// ereignis. The timer and the choice of a menu item call anwendung, which changes and deletes
// elements in between. All draws come from this one generator, so a seed repeats its run only
// while the number and order of draws stay the same.
std::mt19937 zufall;
// Gives 0 to bis - 1, so wuerfeln(30) is at most 29. A bis of 0 would be a division by zero.
int wuerfeln(int bis) { return static_cast<int>(zufall() % bis); }

void leiste() {
  kwMenubar_erzeugen("MB", "Fenster");
  kwMenubar_Abmessungen_setzen("MB", 5, 5, 3000, 50);
  kwMenubar_Orientierung_setzen("MB", MENUBAR_REIHE | MENUBAR_UMBRUCH);
  for (const std::string name : {"MI1", "MI2"}) {
    kwMenuItem_erzeugen(name, "MB");
    kwMenuItem_Abmessungen_setzen(name, 0, 0, 50, 34);
    for (const char* zeile : {"a", "b", "c"}) {
      kwMenuItem_erzeugen(name + zeile, name);
      kwMenuItem_Text_setzen(name + zeile, name + zeile);
      // The names grow with the level: MI1, then MI1a, then MI1ax and MI1ay. anwendung switches
      // MI1b by this name.
      kwMenuItem_erzeugen(name + zeile + "x", name + zeile);
      kwMenuItem_erzeugen(name + zeile + "y", name + zeile);
    }
  }
  kwCombobox_erzeugen("CXLeiste", "MB");
  kwCombobox_Abmessungen_setzen("CXLeiste", 0, 0, 80, 32);
  kwButton_erzeugen("BTLeiste", "MB");
  kwButton_Abmessungen_setzen("BTLeiste", 0, 0, 32, 32);
  kwTooltip_erzeugen("TP", "BTLeiste");
  kwTooltip_Text_setzen("TP", "was dieser Knopf tut");
}

// Needs leiste() before it, because the loop over the lists also fills CXLeiste, which is created
// there.
void dialog() {
  kwContainer_erzeugen("CO_Splitter", "Fenster");
  kwContainer_Abmessungen_setzen("CO_Splitter", 0, 0, 3000, 2000);
  kwContainer_Splitter_setzen("CO_Splitter", 1, 220, 10);
  kwContainer_erzeugen("CO", "CO_Splitter");
  kwContainer_Abmessungen_setzen("CO", 10, 0, 3000, 2000);
  kwContainer_Yscroll_setzen("CO");
  kwContainer_Xscroll_setzen("CO");
  kwContainer_Toechteranordnung_setzen("CO", 2, 8);
  kwCombobox_erzeugen("CX", "CO");
  kwCombobox_Abmessungen_setzen("CX", 0, 0, 120, 22);
  for (const std::string liste : {"CX", "CXLeiste"})
    for (int i = 0; i < 30; ++i) {
      kwComboboxItem_erzeugen(liste + std::to_string(i), liste);
      kwComboboxItem_Text_setzen(liste + std::to_string(i), std::to_string(i));
    }
  kwTextbox_erzeugen("TB", "CO");
  kwTextbox_Abmessungen_setzen("TB", 0, 0, 150, 80);
  for (int i = 0; i < 10; ++i) kwTextbox_Zeile_einfuegen("TB", textende, "Zeile " + std::to_string(i));
  kwTextbox_Eingabe_abschliessen("TB");
  kwContainer_erzeugen("CO_Paar", "CO");  // a combo box with an entry
  kwContainer_Abmessungen_setzen("CO_Paar", 0, 0, 150, 30);
  kwCombobox_erzeugen("CXPaar", "CO_Paar");
  kwCombobox_Abmessungen_setzen("CXPaar", 5, 2, 130, 22);
  kwComboboxItem_erzeugen("CIPaar", "CXPaar");
  kwEntry_erzeugen("EYPaar", "CO_Paar");
  kwCombobox_Entry_zuweisen("CXPaar", "EYPaar");
  kwSlider_erzeugen("SL", "CO");
  kwSlider_Abmessungen_setzen("SL", 0, 0, 150, 22);
  kwCheckbutton_erzeugen("CB", "CO");
  kwCheckbutton_Abmessungen_setzen("CB", 0, 0, 150, 20);
  kwCheckbutton_Text_setzen("CB", "ja oder nein");
  kwTreeview_erzeugen("TV", "CO");
  for (int i = 0; i < 12; ++i) {
    // Every third item is a mother: 7 % 3 is 1, so TI7 hangs below TI6, while TI6 itself hangs in
    // TV. The mother has the smaller number and therefore exists before its children.
    const std::string name = "TI" + std::to_string(i), mutter = i % 3 ? "TI" + std::to_string(i - i % 3) : "TV";
    kwTreeviewItem_erzeugen(name, mutter);
    kwTreeviewItem_Text_setzen(name, name);
    kwTreeviewItem_Checkbox_setzen(name, i % 4);
  }
  kwContainer_erzeugen("CO_Zeichenflaeche", "CO_Splitter");
  kwContainer_Abmessungen_setzen("CO_Zeichenflaeche", 0, 0, 3000, 2000);
  kwContainer_Splitterfeld_zwei_setzen("CO_Zeichenflaeche");
  kwOpenGL_erzeugen("OpenGL", "CO_Zeichenflaeche");
}

// The number 0 means that there is no such element. anwendung asks first, since an earlier round
// may have deleted it.
bool vorhanden(const std::string& name) { return kwElementnummer_bestimmen(KW_ALLE, name) != 0; }

// What an application does meanwhile.
void anwendung(int) {
  const std::string nummer = std::to_string(wuerfeln(30));
  const auto loeschen = [](const std::string& name) {
    if (vorhanden(name)) kwElement_loeschen(name);
  };
  switch (wuerfeln(10)) {
    case 0: kwMenuItem_aktivieren("MI1b", wuerfeln(2)); break;
    case 1:
      if (vorhanden("CX" + nummer)) kwComboboxItem_aktivieren("CX" + nummer, wuerfeln(2));
      break;
    case 2: loeschen("TI" + nummer); break;
    case 3:
      // dialog() makes only TI0 to TI11, but numbers up to 29 are drawn here. An item that comes
      // back hangs directly in TV, also when it was a child before.
      if (!vorhanden("TI" + nummer)) kwTreeviewItem_erzeugen("TI" + nummer, "TV");
      break;
    case 4: kwTextbox_Zeile_einfuegen("TB", wuerfeln(20), nummer); break;
    // The two line numbers are drawn apart from each other, so the first can be larger than the
    // second, and 0 or 19 can lie outside of the text.
    case 5: kwTextbox_Zeilen_loeschen("TB", wuerfeln(20), wuerfeln(20)); break;
    case 6: loeschen("CX" + nummer); break;
    case 7: loeschen("EYPaar"); break;
    case 8: kwCombobox_Sichtbarkeit_setzen("CXLeiste", wuerfeln(2)); break;
    case 9: kwNachricht(2, "Weiter?"); break;  // clocks and sizes come while it waits for the answer
  }
  kwTextbox_Update("TB");
  kwTreeview_Update("TV");
  kwMenubar_Update("MB");
}

// Of thirteen equal draws three move the mouse and three click; the other kinds have one each.
// Case 11 can make the window as small as 200 by 150, so a point from 400 by 300 may lie outside
// of it.
void ereignis(int x, int y) {
  constexpr int tasten[] = {TASTE_LINKS, TASTE_RUECK, TASTE_RETURN,     TASTE_ENTF,         TASTE_TAB,  TASTE_HOCH, TASTE_RUNTER,
                            TASTE_SHIFT, TASTE_STRG,  TASTE_SEITE_HOCH, TASTE_SEITE_RUNTER, TASTE_ENDE, TASTE_V,    TASTE_C};
  switch (wuerfeln(13)) {
    case 0:
    case 1:
    case 2: return eingabe_maus(x, y, MAUS_BEWEGT, 0);
    case 3:
    case 4:
    case 5: return eingabe_mausklick(x, y);
    case 6: return eingabe_maus(x, y, MAUS_LINKS + wuerfeln(5), wuerfeln(2));
    case 7: return eingabe_maus(x, y, MAUS_LINKS, 0);
    // One to nine times the same character, from the space to the tilde: 32 + 94 is 126.
    case 8: return eingabe_text(std::string(1 + wuerfeln(9), static_cast<char>(' ' + wuerfeln(95))));
    case 9: return eingabe_taste(tasten[wuerfeln(std::size(tasten))], wuerfeln(2));
    case 10: return eingabe_warten(wuerfeln(800));
    // Nine of ten draws click with y at most 299 / 4 = 74, where the menu bar lies. The tenth
    // changes the size of the window.
    case 11: return wuerfeln(10) ? eingabe_mausklick(x, y / 4) : eingabe_groesse(200 + wuerfeln(400), 150 + wuerfeln(300));
    case 12: return eingabe_dialog_taste(TASTE_RETURN);
  }
}

struct Zufall : Buehne, testing::WithParamInterface<int> {};

// Each event leaves the window as a full redraw would: also the one that closes a menu, a list or a tooltip.
TEST_P(Zufall, JedesEreignisHinterlaesstDasRichtigeBild) {
  // Comes before the first draw, so the run depends on the parameter alone and not on tests that
  // drew before.
  zufall.seed(GetParam());
  kwView_Randabstand_setzen("Fenster", 10);
  leiste();
  dialog();
  kwMenuItem_erzeugen("MI", "");
  for (const char* zeile : {"Bearbeiten", "Loeschen"}) kwMenuItem_erzeugen(zeile, "MI");
  kwRueckrufe.kwUserTreeviewItem_Mausevent = [](const char*, const Mausevent& e) {
    if (e.taste != MAUS_LINKS) kwMenuItem_aufrufen("MI");
  };
  // Here an element can vanish while the event that led to it is still being handled.
  kwRueckrufe.kwUserMenuItem_ausgewaehlt = [](const char*) { anwendung(0); };
  kwRueckrufe.kwUserTimer = anwendung;
  kwTimer(2000);
  for (int i = 0; i < 1500; ++i) {
    ereignis(wuerfeln(400), wuerfeln(300));
    eingabe_aufruf([i] {
      // The picture is not compared during a drag or while a tooltip, a menu or a list is open.
      // ASSERT_TRUE leaves only the lambda, so HasFailure() keeps the later rounds from reporting
      // the same damage again.
      if (HasFailure() || kw.ziehend || kw.tooltip || kw.menuitem || kw.comboitem) return;
      ASSERT_TRUE(wie_neu_gezeichnet()) << i;
    });
  }
  ablaufen();
}
// The end of the range is left out: the seeds are 1, 2 and 3.
INSTANTIATE_TEST_SUITE_P(Anfaenge, Zufall, testing::Range(1, 4));

}  // namespace
}  // namespace korvex
