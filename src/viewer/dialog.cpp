#include "viewer/dialog.h"

#include <algorithm>
#include <cstdint>
#include <string>
#include <utility>

#include "graphics/ansichtsbild.h"
#include "mesh/oberflaechen.h"
#include "model/einstellungen.h"
#include "model/geometrie.h"
#include "toolkit/ansicht.h"
#include "toolkit/button.h"
#include "toolkit/container.h"
#include "toolkit/label.h"
#include "toolkit/menue.h"
#include "toolkit/opengl.h"
#include "toolkit/zeichnen.h"
#include "viewer/auswahl.h"
#include "viewer/auswahltafel.h"
#include "viewer/befehle.h"
#include "viewer/dateien.h"
#include "viewer/ergebniswahl.h"
#include "viewer/hauptfenster.h"
#include "viewer/partner.h"
#include "viewer/rueckfragen.h"
#include "viewer/sicherung.h"
#include "viewer/teile.h"

namespace korvex {

namespace {

// The panels that dialogs share, and the ending of the slot that takes each of them.
struct Tafel {
  Text platz, container;
};
constexpr Tafel tafeln[] = {{"Titel", "CO_Menutitel"},
                            {"_OkAbbrechen", "CO_OkAbbrechen"},
                            {"_Knotenauswahl", "CO_Knotenauswahl"},
                            {"_Elementauswahl", "CO_Elementauswahl"},
                            {"_NurUndo", "CO_NurUndo"}};
constexpr int dialogbreite = 215, titelhoehe = 50;

std::vector<const Dialog*> dialoge;

std::string container(const Dialog& d, Text ende = {}) { return "CO_" + std::string(d.name) + std::string(ende); }

bool hat_platz(const Dialog& d, const Tafel& t) { return kwElementnummer_bestimmen(KW_CONTAINER, container(d, t.platz)); }

const Dialogmodus* modus_suchen(const Dialog& d, int schluessel) {
  const auto m = std::ranges::find(d.modi, schluessel, &Dialogmodus::schluessel);
  return m == d.modi.end() ? nullptr : &*m;
}

const Dialog* dialog_suchen(int schluessel) {
  const auto d = std::ranges::find_if(dialoge, [&](const Dialog* d) { return modus_suchen(*d, schluessel); });
  return schluessel == 0 || d == dialoge.end() ? nullptr : *d;
}

Text radiobutton(const Dialogmodus& m) { return m.auswahl.starts_with("RB_") ? m.auswahl : m.knopf; }

bool ist_gewaehlt(const Dialog& d, const Dialogmodus& m) {
  const Text knopf = radiobutton(m);
  if (!knopf.empty() && !kwRadiobutton_Markierung_lesen(knopf)) return false;
  return m.auswahl == knopf ? !knopf.empty() : !d.modusbox.empty() && text_lesen(d.modusbox) == d.sprache(m.auswahl);
}

// Of the uses behind one menu item the one that was chosen last.
const Dialogmodus& letzter_modus(const Dialog& d, const Dialogmodus& m) {
  const auto gewaehlt =
      std::ranges::find_if(d.modi, [&](const Dialogmodus& n) { return n.menue == m.menue && ist_gewaehlt(d, n); });
  return m.menue.empty() || gewaehlt == d.modi.end() ? m : *gewaehlt;
}

void wahl_zeigen(const Dialog& d, const Dialogmodus& m) {
  const Text knopf = radiobutton(m);
  if (!knopf.empty()) kwRadiobutton_Markierung_setzen(knopf);
  if (!d.modusbox.empty() && m.auswahl != knopf) kwElement_Text_setzen(KW_COMBOBOX, d.modusbox, d.sprache(m.auswahl));
}

void namen_zeigen(Text namen, int sichtbar) {
  while (!namen.empty()) {
    const std::size_t ende = std::min(namen.find(' '), namen.size());
    kwElement_Sichtbarkeit_setzen(KW_ALLE, namen.substr(0, ende), sichtbar);
    namen.remove_prefix(std::min(ende + 1, namen.size()));
  }
}

// The longest title begins a little further left, or it would run under the closing button.
void titel_zeigen(Text text) {
  constexpr int rand = 10, knopf = 190, abstand = 2;
  const int x = std::clamp(knopf - abstand - kwTextbreite(text), 0, rand);
  kwLabel_Abmessungen_setzen("LB_Menutitel", x, 5, knopf - x, 20);
  kwLabel_Text_setzen("LB_Menutitel", text);
}

const Dialogmodus* gezeigt = nullptr;  // uses may share a key

void modus_einrichten(const Dialog& d, const Dialogmodus& m) {
  gezeigt = &m;
  key_schreiben(m.schluessel);
  titel_zeigen(d.sprache(m.titel));
  speicherknopf_beschriften(m.speichern.empty() ? Text{} : d.sprache(m.speichern));
  for (const Dialogmodus& n : d.modi) namen_zeigen(n.zeigen, 0);
  namen_zeigen(m.zeigen, 1);
  auswahltafeln_einrichten(m.knotenmodi, m.elementmodi, m.elementfilter);
}

const Steuerung* steuerung_suchen(const Dialog& d, Text name) {
  const auto s = std::ranges::find(d.steuerungen, name, &Steuerung::name);
  return s == d.steuerungen.end() ? nullptr : &*s;
}

// The user chose another use in the open dialog: by its box or by a radio button.
void modus_wechseln(int) {
  const Dialog* d = offener_dialog();
  if (!d) return;
  const auto m = std::ranges::find_if(d->modi, [&](const Dialogmodus& m) { return ist_gewaehlt(*d, m); });
  if (m == d->modi.end() || &*m == gezeigt) return;
  modus_einrichten(*d, *m);
  const Steuerung* s = steuerung_suchen(*d, d->modusbox.empty() ? radiobutton(*m) : d->modusbox);
  if (s) d->auswerten(s->ereignis);
  dialog_anordnen();
  viewer_zeichnen(0);
}

// By the state of the journal: 0 when nothing waits for OK.
std::int64_t letzte_auswahl() { return prepost_anzahl() ? prepost_stand(prepost_anzahl()) : 0; }

void ausfuehren(const Dialog& d, const Steuerung& s) {
  const std::int64_t vorher = letzte_auswahl();
  const int antwort = d.auswerten(s.ereignis);
  if (d.merkmale & AUSWAHL_HAT_WERTE && letzte_auswahl() != vorher) teile_merken();
  if (antwort > 0 || s.vorschau) viewer_zeichnen(antwort > 0);
}

// The dialog after a Return. What it has left in its entry was refused and waits to be mended.
std::vector<std::string> nach_return;

// Return in an entry that the overlays follow is a pick, and so is what still waits for it. False: refused.
bool getipptes_melden(const Dialog& d) {
  if (teilestand() == nach_return) return true;
  const int vorher = ablehnungen();
  for (const Steuerung& s : d.steuerungen) {
    const int entry = s.vorschau ? kwElementnummer_bestimmen(KW_ENTRY, s.name) : 0;
    if (entry && kwElement_angezeigt(entry) && !gekuerzt(text_lesen(s.name)).empty()) ausfuehren(d, s);
  }
  return ablehnungen() == vorher;
}

// A box that shows none of its lines asks for one: "Property waehlen".
bool fragt(int box) {
  for (int t = kwElementtochter_lesen(box); t; t = kwElementschwester_lesen(t))
    if (kwElementtyp_lesen(t) == KW_COMBOBOXITEM && element(t).text == element(box).text) return false;
  return true;
}

// What was chosen or typed for picks. Some entries are picks themselves, texts may be the dialog's own answer, and radio buttons
// that choose a use say how one picks.
bool ist_wert(const Dialog& d, const Dialogteil& teil) {
  constexpr int arten[] = {KW_ENTRY, KW_COMBOBOX, KW_RADIOBUTTON, KW_CHECKBUTTON};
  const int n = kwElementnummer_bestimmen(KW_ALLE, teil.name);
  const Steuerung* s = steuerung_suchen(d, teil.name);
  return n && !(s && s->vorschau) && !(teil.merkmale & GILT_BEI_OK) && std::ranges::count(arten, kwElementtyp_lesen(n)) &&
         !std::ranges::count(d.modi, teil.name, radiobutton) && kwElement_angezeigt(n) && !gekuerzt(element(n).text).empty() &&
         !(kwElementtyp_lesen(n) == KW_COMBOBOX && fragt(n));
}

// An entry of this key was picked for another use, which makes something else of the same picks.
bool wird_etwas_anderes(const Dialog& d, int schluessel) {
  const Dialogmodus* m = modus_suchen(d, schluessel);
  return m && schluessel != key_lesen() && !m->gemeinsam.empty() && m->gemeinsam == gezeigt->gemeinsam;
}

// The first nodes of something that OK leaves out, since the others are missing. They wait with the next key.
bool nur_begonnen(int eintrag) {
  return eintrag && prepostkey(eintrag) == key_lesen() + 1 && vorschau_zu(eintrag)->liste == knoten_zeigen;
}

std::vector<Text> steuerungsnamen;

void befehl_eintragen(Text name, void (*ausfuehren)(int), int wert) {
  const Befehl befehl[] = {{name, ausfuehren, wert}};
  if (!name.empty()) befehle_eintragen(befehl);
}

void modusbefehle_eintragen(const Dialog& d) {
  befehl_eintragen(d.modusbox, modus_wechseln, 0);
  for (const Dialogmodus& m : d.modi) {
    befehl_eintragen(radiobutton(m), modus_wechseln, 0);
    befehl_eintragen(
        m.menue, [](int schluessel) { dialog_oeffnen(schluessel, menueobjekt()); }, m.schluessel);
  }
}

void container_anlegen(const Dialog& d) {
  const std::string name = container(d);
  if (kwElementnummer_bestimmen(KW_CONTAINER, name)) return;  // two dialogs may share one
  kwContainer_erzeugen(name, "CO_Splitter");
  kwContainer_Abmessungen_setzen(name, 10, 0, 3000, 2000);
  kwContainer_Hintergrundfarbe_setzen(name, 255, 255, 255);
  kwContainer_Xscroll_setzen(name);
  kwContainer_Yscroll_setzen(name);
  kwContainer_Toechteranordnung_setzen(name, 2, 10);
  kwContainer_Sichtbarkeit_setzen(name, 0);
  const std::string titel = container(d, "Titel");
  kwContainer_erzeugen(titel, name);
  kwContainer_Abmessungen_setzen(titel, 0, 0, dialogbreite, titelhoehe);
  teile_erzeugen(d.teile, name, d.sprache);
}

void einblenden(const Dialog& d, int sichtbar) {
  kwContainer_Sichtbarkeit_setzen("CO_Strukturbaum", !sichtbar);
  kwContainer_Sichtbarkeit_setzen(container(d), sichtbar);
  if (!tolvare()) kwMenuItem_aktivieren("MI_Datei", !sichtbar);
}

// A dialog that is wider than the tree takes what it needs from the 3D area, and gives it back.
int splitterlage = 0;  // before that; 0: as the user has left it
void splitter_setzen(int lage) {
  int& wort = kwElement_suchen(KW_CONTAINER, "CO_Splitter")->wort[SPLITTER_LAGE];
  if (wort == lage) return;
  wort = lage;
  kwOpenGL_anpassen();
}
void platz_schaffen(const Dialog& d) {
  const int inhalt = kwElementnummer_bestimmen(KW_CONTAINER, container(d));
  int breite = 0, hoehe = element(inhalt).wort[ABSTAND];
  for (int t = kwElementtochter_lesen(inhalt); t; t = kwElementschwester_lesen(t)) {
    if (element(t).zustand == KW_VERBORGEN) continue;
    breite = std::max(breite, element(t).breite);
    hoehe += element(t).hoehe + element(inhalt).wort[ABSTAND];
  }
  const bool scrollt = hoehe > kwElementposition_bestimmen(inhalt).hoehe;
  const int noetig = breite + (scrollt ? 15 + balkenbreite : 25);  // the frames at the right end stay free of the scroll bar
  const int lage = kwElement_suchen(KW_CONTAINER, "CO_Splitter")->wort[SPLITTER_LAGE];
  if (noetig <= lage) return;
  if (!splitterlage) splitterlage = lage;
  splitter_setzen(noetig);
}

// What a dialog has collected and not applied.
void auswahl_verwerfen() {
  prepost_schliessen();
  ausschnitt_schliessen();
  Ausschnitt_schreiben(0);
  for (const Speicherart art : {KNOTEN, ELEMENTE, MPCS}) marken_loeschen(speicher[art]);
}

void letzten_eintrag_zuruecknehmen(const Dialog& d) {
  if (prepost_anzahl() > 0 && modus_suchen(d, prepostkey(prepost_anzahl()))) letzter_preposteintrag_loeschen();
}

}  // namespace

void modell_geaendert() {
  prepost_schliessen();
  oberflaechen_bestimmen();
  typfilter_erneuern();
}

void dialog_anlegen(const Dialog& d) {
  dialoge.push_back(&d);
  container_anlegen(d);
  modusbefehle_eintragen(d);
  for (const Steuerung& s : d.steuerungen) {
    befehl_eintragen(
        s.name, [](int i) { steuerung_melden(steuerungsnamen[i]); }, static_cast<int>(steuerungsnamen.size()));
    steuerungsnamen.push_back(s.name);
  }
}

void dialoge_leeren() {
  dialoge.clear();
  steuerungsnamen.clear();
  splitterlage = 0;
}

bool auswahl_gilt() {
  const Dialog& d = *offener_dialog();
  if (!(d.merkmale & AUSWAHL_HAT_WERTE)) return true;
  const int begonnene = nur_begonnen(prepost_anzahl()), letzte = prepost_anzahl() - begonnene;
  if (!letzte) return true;
  const bool umgeschaltet = wird_etwas_anderes(d, prepostkey(letzte));
  if (!umgeschaltet && (prepostkey(letzte) != key_lesen() || beruehrt({d.modusbox}))) return true;  // it belongs to another use
  const auto geaendert = [&](const Dialogteil& t) { return ist_wert(d, t) && beruehrt({t.name}, begonnene); };
  return (!umgeschaltet && std::ranges::none_of(d.teile, geaendert)) ||
         bestaetigen("eine Eingabe wurde nach der letzten Auswahl geaendert und gilt fuer sie nicht. Trotzdem speichern?");
}

const Dialog* offener_dialog() { return dialog_suchen(key_lesen()); }

bool dialog_oeffnen(int schluessel, Text objekt) {
  const std::string name(objekt);  // the command that is running may end with the menu that it came from
  const Dialog* d = dialog_suchen(schluessel);
  if (!d) return false;
  dialog_melden(ABBRUCH);
  prepost_schliessen();  // a value may still be shown where the pointer was
  dialogvorschauen = d->vorschauen;
  const Dialogmodus& m = letzter_modus(*d, *modus_suchen(*d, schluessel));
  wahl_zeigen(*d, m);
  modus_einrichten(*d, m);
  kwCheckbutton_Checkbox_setzen("CB_Knotenauswahl2", (d->merkmale & MIT_ZWISCHENKNOTEN) != 0);
  for (const Tafel& t : tafeln)
    if (hat_platz(*d, t)) kwContainer_Tochtercontainer_einbinden(container(*d, t.platz), t.container);
  if (d->oeffnen && !d->oeffnen(name)) {
    dialog_schliessen();
    return false;
  }
  if (d->merkmale & ERGEBNIS_AUS) viewer_ergebnis_ausblenden();
  einblenden(*d, 1);
  dialog_anordnen();
  teile_merken();
  nach_return.clear();
  kwView_Update();
  return true;
}

void dialog_schliessen() {
  const Dialog* d = offener_dialog();
  key_schreiben(0);
  auswahl_verwerfen();
  dialogvorschauen = {};
  auswahltafeln_einrichten(0, 0, 0);
  if (!d) return;
  einblenden(*d, 0);
  if (splitterlage) splitter_setzen(std::exchange(splitterlage, 0));
  speicherknopf_beschriften({});
  kwView_Update();
}

void dialog_anordnen() {
  const Dialog* d = offener_dialog();
  if (!d) return;
  for (const Tafel& t : tafeln) {
    if (!hat_platz(*d, t)) continue;
    int x = 0, y = 0, breite = 0, hoehe = 0;
    kwContainer_Abmessungen_lesen(t.container, &x, &y, &breite, &hoehe);
    kwContainer_Abmessungen_setzen(container(*d, t.platz), 0, 0, x + breite, hoehe);
  }
  kwContainer_Toechterposition_anpassen(container(*d));
  platz_schaffen(*d);
  kwContainer_Update(container(*d));
}

bool dialog_hat_offenes() {
  const Dialog* d = offener_dialog();
  if (!d || !gezeigt->speichern.ends_with("speichern")) return false;
  if (std::ranges::count(d->steuerungen, OK, &Steuerung::ereignis)) return false;  // every change holds at once
  const bool mit_wartenden = d->merkmale & AUSWAHL_HAT_WERTE;                      // under the next key
  for (int i = 1; i <= prepost_anzahl(); ++i)
    if (modus_suchen(*d, prepostkey(i)) || (mit_wartenden && modus_suchen(*d, prepostkey(i) - 1))) return true;
  return std::ranges::any_of(d->teile, [](const Dialogteil& t) { return beruehrt({t.name}); });
}

// Dialogs that share a container share its controls: the open one says what a control means.
void steuerung_melden(Text name) {
  const Dialog* d = offener_dialog();
  const Steuerung* s = d ? steuerung_suchen(*d, name) : nullptr;
  if (!s) return;
  ausfuehren(*d, *s);
  if (s->name.starts_with("EY_")) nach_return = teilestand();
}

void teil_geaendert(Text name) {
  const Dialog* d = offener_dialog();
  if (d && d->merkmale & EINGABEN_VERFOLGEN && std::ranges::count(d->teile, name, &Dialogteil::name)) d->auswerten(GEAENDERT);
}

// What is begun is finished before OK, and Undo takes back its last step: no dialog finds half a chain in the journal, and
// nothing that was typed is left behind.
void dialog_melden(int ereignis) {
  const Dialog* d = offener_dialog();
  if (!d) return;
  if (ereignis == OK && !(getipptes_melden(*d) && auswahl_abschliessen() && auswahl_gilt())) return;
  if (ereignis == RUECKGAENGIG && auswahl_begonnen()) return auswahl_fortsetzen(AUSWAHL_ZURUECK);
  if (ereignis == OK) viewer_sicherung_speichern();
  const std::int64_t vorher = letzte_auswahl();
  const int antwort = d->auswerten(ereignis);
  if (ereignis == RUECKGAENGIG && antwort < 0) letzten_eintrag_zuruecknehmen(*d);
  if (ereignis == RUECKGAENGIG && d->merkmale & AUSWAHL_HAT_WERTE) teile_zuruecknehmen();
  if (ereignis == OK && antwort > 0) aenderung_merken();
  if (ereignis == OK && antwort > 0 && !(d->merkmale & NUR_ANSICHT)) modell_geaendert();
  const bool gewaehlt = ereignis != RUECKGAENGIG && letzte_auswahl() && letzte_auswahl() != vorher;
  if (ereignis == OK ? antwort > 0 : gewaehlt) teile_merken();
  if (ereignis == ABBRUCH) dialog_schliessen();
  viewer_zeichnen(antwort > 0);
}

}  // namespace korvex
