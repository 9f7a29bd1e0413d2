/*
 * Opens the dialogs one after another in a window that is not shown and turns each chapter of the
 * help texts into an Abschnitt. For a chapter, abschnitt_lesen finds the dialog and its uses,
 * preselects and opens each use, cuts its picture out of the screen, walks its element tree for
 * captions and tooltips, and closes it again. All of this reads the live interface, so model,
 * results and main window have to stand before the first dialog opens.
 */
#include "handbuch/dialogseiten.h"

#include <algorithm>
#include <cstdio>

#include "graphics/ansichtsbild.h"
#include "model/einstellungen.h"
#include "model/geometrie.h"
#include "platform/fenster.h"
#include "toolkit/ansicht.h"
#include "toolkit/bedienung.h"
#include "toolkit/button.h"
#include "toolkit/container.h"
#include "viewer/bausteine.h"
#include "viewer/befehle.h"
#include "viewer/dateien.h"
#include "viewer/dialog.h"
#include "viewer/ergebniswahl.h"
#include "viewer/hauptfenster.h"
#include "viewer/hilfe.h"
#include "viewer/start.h"
#include "viewer/strukturbaum.h"

namespace korvex {

namespace {

struct Hilfetext {
  Text kapitel, deutsch, englisch;
};
// Each entry is chapter, German, English. The order of the entries becomes the order of the
// sections, and so that of the manual.
constexpr Hilfetext texte[] = {
#include "viewer/texte/hilfe.inc"
};

// Dialogs that change one thing of the model, and which one of the example they are shown with.
struct Gegenstand {
  int schluessel;
  Text name;
};
// A use whose key is not listed here is opened with an empty name.
constexpr Gegenstand gegenstaende[] = {{2210, "KRAGARM"}, {2221, "KRAGARM"}, {19110, "LASTENDE"}, {39110, "WURZEL"}};

Text gegenstand(int schluessel) {
  const auto g = std::ranges::find(gegenstaende, schluessel, &Gegenstand::schluessel);
  return g == std::end(gegenstaende) ? Text{} : g->name;
}

// The uses of the dialog that the chapter is about.
std::vector<const Dialogmodus*> modi_des_kapitels(const Dialog& d, Text kapitel) {
  std::vector<const Dialogmodus*> modi;
  for (const Dialogmodus& m : d.modi)
    if (hilfekapitel(d, m) == kapitel) modi.push_back(&m);
  return modi;
}

const Dialog* dialog_finden(Text kapitel) {
  // The first dialog with a use in the chapter wins. Its list of uses is then not empty, which is
  // why abschnitt_lesen may take modi[0] unchecked.
  const auto d = std::ranges::find_if(alle_dialoge(), [&](const Dialog* d) { return !modi_des_kapitels(*d, kapitel).empty(); });
  return d == alle_dialoge().end() ? nullptr : *d;
}

bool enthaelt(Text namen, Text name) {
  // The blanks at both ends let only whole names match: "CO_A" is not found in "CO_AB CO_C".
  return (" " + std::string(namen) + " ").find(" " + std::string(name) + " ") != std::string::npos;
}

// A container that only other uses show.
bool gehoert_anderen(const Dialog& d, const Dialogmodus& m, Text container) {
  return !enthaelt(m.zeigen, container) &&
         std::ranges::any_of(d.modi, [&](const Dialogmodus& n) { return enthaelt(n.zeigen, container); });
}

std::string tooltip(int n) {
  // Searches depth first, so the tooltip may hang on a nested element; the first one with a text
  // below a child ends the search.
  for (int t = kwElementtochter_lesen(n); t; t = kwElementschwester_lesen(t))
    if (kwElementtyp_lesen(t) == KW_TOOLTIP || !tooltip(t).empty())
      return kwElementtyp_lesen(t) == KW_TOOLTIP ? element(t).text : tooltip(t);
  return {};
}

// What the box always offers. Names of the model at hand come later and stand in no table.
std::string auswahltexte(const Dialog& d, Text box) {
  std::string texte;
  for (const Dialogteil& t : d.teile)
    if (t.mutter == box) texte += (texte.empty() ? "" : ", ") + std::string(d.sprache(t.text));
  return texte;
}

// What a button without a text shows, also while it is hidden.
Bild knopfbild(const Dialog& d, Text button) {
  const auto t = std::ranges::find(d.teile, button, &Dialogteil::name);
  // Without a picture of its own in the table, the button's name less its first three characters
  // names the pixmap: "BT_Undo" would look for "Undo".
  const Text name = t == d.teile.end() || t->bild.empty() ? button.substr(3) : t->bild;
  const int pixmap = kwElementnummer_bestimmen(KW_PIXMAP, name);
  Bild bild;
  if (!pixmap) return bild;
  bild_groesse(bild, element(pixmap).breite, element(pixmap).hoehe, schirm().massstab);
  bild_fuellen(bild, {0, 0, bild.breite, bild.hoehe}, 0xFFFFFF);
  for (const Pfad& pfad : element(pixmap).pfade) bild_pfad(bild, 0, 0, pfad);
  return bild;
}

bool schon_beschrieben(const std::vector<Abschnitt::Teil>& teile, const Abschnitt::Teil& neu) {
  return std::ranges::any_of(teile, [&](const Abschnitt::Teil& t) {
    // An entry without explanation counts as known once its caption has appeared. The same caption
    // with another explanation is kept, and the button's picture is not compared.
    return t.beschriftung == neu.beschriftung && (neu.erklaerung.empty() || t.erklaerung == neu.erklaerung);
  });
}

constexpr Text gemeinsame[] = {"CO_Menutitel", "CO_OkAbbrechen", "CO_Knotenauswahl", "CO_Elementauswahl", "CO_NurUndo"};

void teile_lesen(int mutter, const Dialog& d, const Dialogmodus& m, std::vector<Abschnitt::Teil>& teile) {
  // It stays in force until the next label or captioned control, so two fields behind one label
  // both get its text. A button without text clears it. Each nested container starts with an empty
  // one.
  std::string beschriftung;  // a label speaks for the control behind it
  for (int t = kwElementtochter_lesen(mutter); t; t = kwElementschwester_lesen(t)) {
    const int typ = kwElementtyp_lesen(t);
    const std::string& name = element(t).name;
    if (typ == KW_CONTAINER && std::ranges::find(gemeinsame, Text(name)) == std::end(gemeinsame) && !gehoert_anderen(d, m, name))
      teile_lesen(t, d, m, teile);
    const bool beschriftet = typ == KW_BUTTON || typ == KW_RADIOBUTTON || typ == KW_CHECKBUTTON;
    if (typ == KW_LABEL || beschriftet) beschriftung = element(t).text;
    // Leans on the order of the KW_ constants: what lies outside the span from KW_BUTTON to
    // KW_PAINT yields no entry.
    if (typ < KW_BUTTON || typ > KW_PAINT || typ == KW_LABEL) continue;
    Abschnitt::Teil teil = {beschriftung, tooltip(t), {}};
    if (teil.erklaerung.empty() && typ == KW_COMBOBOX) teil.erklaerung = auswahltexte(d, name);
    if (typ == KW_BUTTON && beschriftung.empty()) teil.knopf = knopfbild(d, name);
    if (teil.beschriftung.empty() && typ == KW_COMBOBOX) teil.beschriftung = element_sprache("Auswahl:");
    // A picture button without a tooltip has neither caption nor explanation and is dropped here.
    if (!schon_beschrieben(teile, teil) && !(teil.beschriftung.empty() && teil.erklaerung.empty())) teile.push_back(teil);
  }
}

Bild ausschneiden(Rechteck r) {
  const Bild& alles = schirm();
  Bild bild;
  bild_groesse(bild, r.breite, r.hoehe, alles.massstab);
  // A copy, since the next dialog is drawn on the same screen.
  bild_kopieren(bild, 0, 0, alles, r);
  return bild;
}

// The open dialog down to its last control.
Bild dialogbild(const Dialog& d) {
  const int inhalt = kwElementnummer_bestimmen(KW_CONTAINER, "CO_" + std::string(d.name));
  kwView_Update();
  Rechteck r;
  for (int t = kwElementtochter_lesen(inhalt); t; t = kwElementschwester_lesen(t))
    if (kwElement_angezeigt(t)) r = umschliessend(r, kwElementposition_bestimmen(t));
  constexpr int rand = 8;
  // The margin is added left, right and below, not above: controls from x = 20, 100 wide, give x =
  // 12 and a width of 116. The intersection keeps the cut inside the dialog's own container.
  return ausschneiden(schnittmenge({r.x - rand, r.y, r.breite + 2 * rand, r.hoehe + rand}, kwElementposition_bestimmen(inhalt)));
}

std::vector<std::string> menueweg(Text menue) {
  std::vector<std::string> weg;
  int n = kwElementnummer_bestimmen(KW_MENUITEM, menue);
  // Climbs from the item to the outermost menu item, gathering texts from the inside out; hence
  // the reversed insert below. The outermost item adds no text itself: its name leads to the way
  // through the tree. An unknown menu gives n = 0 and an empty way.
  for (; n && kwElementtyp_lesen(kwElementmutter_lesen(n)) == KW_MENUITEM; n = kwElementmutter_lesen(n))
    weg.push_back(element(n).text);
  if (!n) return weg;
  std::vector<std::string> anfang = baumweg(element(n).name);
  if (anfang.empty()) anfang.emplace_back(sprache() == ENGLISCH ? "File" : "Datei");  // the menu bar shows a folder
  anfang.insert(anfang.end(), weg.rbegin(), weg.rend());
  return anfang;
}

// Dialogs that change elements put the results away.
void ergebnisse_einblenden() {
  if (!Ergebnis_lesen()) befehl_ausfuehren("BT_Ergebnisse");
}

// Uses behind one menu item open as the user has left them.
void vorwaehlen(const Dialog& d, const Dialogmodus& m) {
  // A choice that begins with RB_ is itself the radio button to press. Any other choice is a text
  // for the combo box, and m.knopf names the button, if there is one.
  const Text knopf = m.auswahl.starts_with("RB_") ? m.auswahl : m.knopf;
  if (!knopf.empty()) kwRadiobutton_Markierung_setzen(knopf);
  if (!d.modusbox.empty() && m.auswahl != knopf) kwElement_Text_setzen(KW_COMBOBOX, d.modusbox, d.sprache(m.auswahl));
}

bool abschnitt_lesen(const Hilfetext& text, Abschnitt& a) {
  const Dialog* d = dialog_finden(text.kapitel);
  if (!d) return false;
  const std::vector<const Dialogmodus*> modi = modi_des_kapitels(*d, text.kapitel);
  a.datei = hilfeseite(modi[0]->schluessel);
  a.text = sprache() == ENGLISCH ? text.englisch : text.deutsch;
  std::vector<Text> gezeigt;
  for (const Dialogmodus* m : modi) {
    if (a.menue.empty() && !m->menue.empty()) a.menue = menueweg(m->menue);
    if (m->titel.empty() || (m != modi[0] && m->auswahl.empty())) continue;  // the same on an object at hand
    ergebnisse_einblenden();
    vorwaehlen(*d, *m);
    if (!dialog_oeffnen(m->schluessel, gegenstand(m->schluessel))) return false;
    if (a.titel.empty()) a.titel = d->sprache(m->titel);
    a.auswahl |= m->knotenmodi || m->elementmodi;
    const Bild bild = dialogbild(*d);
    teile_lesen(kwElementnummer_bestimmen(KW_CONTAINER, "CO_" + std::string(d->name)), *d, *m, a.teile);
    // Uses that show the same containers look alike, so one picture serves them; their controls
    // have been read all the same.
    if (std::ranges::find(gezeigt, m->zeigen) == gezeigt.end()) {
      gezeigt.push_back(m->zeigen);
      a.bilder.push_back(bild);
    }
    dialog_schliessen();
  }
  // Without a title no use of the chapter was opened, which counts as a failure too.
  return !a.titel.empty();
}

}  // namespace

bool abschnitte_lesen(int wahl, const std::string& deck, std::vector<Abschnitt>& abschnitte) {
  constexpr int hoehe = 1500;  // no dialog has to scroll
  // Runs once for each language in the same process, hence the reset in front of a new main
  // window.
  kwView_zuruecksetzen();
  fenster_ohne_anzeige(2);
  sprache_setzen(wahl);
  leeres_modell_anlegen();
  hauptfenster_erzeugen(1000, hoehe);
  bool vollstaendig = false;
  eingabe_aufruf([&] {
    // "kragarm.inp" leads to "kragarm.bof" in the same folder.
    vollstaendig = modell_oeffnen(deck) && ergebnisse_oeffnen(deck.substr(0, deck.rfind('.')) + ".bof");
    for (const Hilfetext& t : texte) {
      // The entry is appended before it is read, so a failed chapter leaves an incomplete one
      // behind. The loop goes on, and one run names all the dialogs that fail.
      if (abschnitt_lesen(t, abschnitte.emplace_back())) continue;
      std::fprintf(stderr, "the dialog of %s does not open\n", std::string(t.kapitel).c_str());
      vollstaendig = false;
    }
  });
  // kwView_starten stands on the left so that vollstaendig is read only after it has returned.
  return kwView_starten(0) == 0 && vollstaendig;
}

}  // namespace korvex
