/*
 * Runs small windows that wait for an answer, and builds messages on top of them. dialog_fuehren
 * puts an Offen on the stack offene and turns fenster_runde until dialog_ereignis has marked it as
 * finished. Dialogs may nest: only the last one gets input, the ones below are merely redrawn.
 * Releases meant for the main window wait in aufgehoben until the last dialog has closed. meldung
 * falls back to stderr when no window gave an answer.
 */
#include "platform/dialoge.h"

#include <algorithm>
#include <cstdio>
#include <cstring>

#include "platform/dialog_intern.h"
#include "platform/schrift.h"
#include "platform/tasten.h"

namespace korvex {

namespace {

constexpr int zeile = 18, rand = 20, knopfbreite = 90, knopfhoehe = 26, symbol = 40;
constexpr int groesste_textbreite = 440;

bool englisch = false;
constexpr const char* uebersetzungen[][2] = {
    {"Abbrechen", "Cancel"},
    {"Oeffnen", "Open"},
    {"Speichern", "Save"},
    {"Ueberschreiben", "Overwrite"},
    {"Name", "Name"},
    {"Nachricht", "Message"},
    {"Der Dateiname mit Pfad ist laenger als 255 Zeichen", "The file name with its path is longer than 255 characters"},
    {"Die Datei ist nicht vorhanden", "The file does not exist"},
    {"Die Datei ist schon vorhanden", "The file already exists"},
    {"Das Verzeichnis ist nicht vorhanden", "The folder does not exist"},
};

struct Offen {
  const Dialogfenster& dialog;
  int fenster;
  Bild bild;
  bool fertig = false;
};
std::vector<Offen*> offene;               // each over the one before it: the last one has the input
std::vector<Fensterereignis> aufgehoben;  // for the main window, once it has the input again

void zeigen(Offen& o) {
  o.dialog.zeichnen(o.bild);
  anschluss().senden(o.fenster, o.bild, {0, 0, o.bild.breite, o.bild.hoehe});
}

// Breaks at spaces and keeps the text's own line ends. A single word wider than the limit gets a
// line of its own and is not cut.
std::vector<std::string> umbrechen(const std::string& text) {
  std::vector<std::string> zeilen(1);
  std::size_t i = 0;
  while (i < text.size()) {
    const std::size_t ende = std::min(text.find_first_of(" \n", i), text.size());
    const std::string wort = text.substr(i, ende - i);
    // Fetched anew for each word, since adding a line may move the vector's contents.
    std::string& letzte = zeilen.back();
    if (!letzte.empty() && textbreite(letzte + ' ' + wort) > groesste_textbreite)
      zeilen.push_back(wort);
    else
      letzte += (letzte.empty() ? "" : " ") + wort;
    if (ende < text.size() && text[ende] == '\n') zeilen.emplace_back();
    i = ende + 1;
  }
  return zeilen;
}

void symbol_zeichnen(Bild& bild, int art) {
  bild_pfad(bild, rand, rand, {art == MELDUNG_FRAGE ? 0x1F6FB5u : 0xC8372Du, 0, "O14 14 14"});
  if (art == MELDUNG_FRAGE)
    bild_pfad(bild, rand, rand, {0xFFFFFF, 2.6f, "M10 11 C10 5 18.5 5.5 18 11 C17.6 13.5 14 13.6 14 17"});
  else
    bild_pfad(bild, rand, rand, {0xFFFFFF, 2.8f, "M14 7 L14 15.5"});
  bild_pfad(bild, rand, rand, {0xFFFFFF, 0, "O14 20.8 1.7"});
}

// What a click on a button or a key answers; 0 for everything else.
int antwort_lesen(const Fensterereignis& e, const std::vector<Rechteck>& knoepfe, int& gewaehlt) {
  const int anzahl = static_cast<int>(knoepfe.size());
  // Closing the window and Esc answer with the last button: Cancel in a question, OK where it is
  // the only one.
  if (e.art == EREIGNIS_SCHLIESSEN) return anzahl;
  if (e.art == EREIGNIS_MAUS) {
    for (int i = 0; i < anzahl; ++i) {
      if (!enthaelt(knoepfe[i], e.x, e.y)) continue;
      // Touching a button also selects it, so Return then answers with the one under the mouse.
      // The click itself counts on release.
      gewaehlt = i;
      if (e.code == MAUS_LINKS && !e.unten) return i + 1;
    }
  }
  if (e.art != EREIGNIS_TASTE || !e.unten) return 0;
  if (e.code == TASTE_ESC) return anzahl;
  if (e.code == TASTE_RETURN || e.zeichen == ' ') return gewaehlt + 1;
  // Swaps 0 and 1 when there are two buttons and stays at 0 when there is one.
  if (e.code == TASTE_TAB || e.code == TASTE_LINKS || e.code == TASTE_RECHTS) gewaehlt = anzahl - 1 - gewaehlt;
  return 0;
}

// 0: nobody has seen it.
int meldung_zeigen(int art, const std::string& titel, const std::string& text, bool allein) {
  const std::vector<std::string> zeilen = umbrechen(text);
  int breite = 0;
  for (const std::string& z : zeilen) breite = std::max(breite, textbreite(z));
  Dialogfenster dialog{titel, std::max(breite + symbol + 2 * rand, 300), 0, {}, {}, allein};
  // The text area is at least as high as the symbol, 28. Three lines take 54, which puts the
  // buttons at 20 + 54 + 20 = 94 and makes the window 140 high.
  const int texthoehe = std::max(static_cast<int>(zeilen.size()) * zeile, 28), oben = rand + texthoehe + rand;
  dialog.hoehe = oben + knopfhoehe + rand;

  std::vector<Rechteck> knoepfe{{dialog.breite - rand - knopfbreite, oben, knopfbreite, knopfhoehe}};
  // OK goes in front, to the left, so index 0 is OK and the last one is Cancel; antwort_lesen and
  // the labels below rely on that.
  if (art == MELDUNG_FRAGE) knoepfe.insert(knoepfe.begin(), {knoepfe[0].x - knopfbreite - 10, oben, knopfbreite, knopfhoehe});
  int gewaehlt = 0, antwort = 0;
  dialog.zeichnen = [&](Bild& bild) {
    bild_fuellen(bild, {0, 0, bild.breite, bild.hoehe}, dialogfarbe::grund);
    symbol_zeichnen(bild, art);
    const int versatz = zeilen.size() == 1 ? 6 : 0;  // one line stands beside the middle of the symbol
    for (std::size_t i = 0; i < zeilen.size(); ++i)
      bild_text(bild, rand + symbol, rand + versatz + static_cast<int>(i) * zeile, zeilen[i], dialogfarbe::text);
    for (int i = 0; i < static_cast<int>(knoepfe.size()); ++i)
      knopf_zeichnen(bild, knoepfe[i], i == 0 ? "OK" : dialogtext("Abbrechen"), i == gewaehlt, false);
  };
  // Stores the answer and ends the dialog with it; 0 keeps it open.
  dialog.ereignis = [&](const Fensterereignis& e) { return (antwort = antwort_lesen(e, knoepfe, gewaehlt)) != 0; };
  return dialog_fuehren(dialog) ? antwort : 0;
}

}  // namespace

void dialogsprache(int neue) { englisch = neue != 0; }

// A text that isn't in the table comes back as the same pointer, so it lives only as long as the
// caller's string.
const char* dialogtext(const char* deutsch) {
  for (const auto& u : uebersetzungen)
    if (englisch && std::strcmp(u[0], deutsch) == 0) return u[1];
  return deutsch;
}

void rahmen_zeichnen(Bild& bild, Rechteck r, std::uint32_t flaeche, std::uint32_t farbe) {
  bild_fuellen(bild, r, farbe);
  bild_fuellen(bild, {r.x + 1, r.y + 1, r.breite - 2, r.hoehe - 2}, flaeche);
}

void knopf_zeichnen(Bild& bild, Rechteck r, const std::string& text, bool vorgabe, bool beruehrt) {
  const std::uint32_t rand = vorgabe || beruehrt ? dialogfarbe::auswahl : dialogfarbe::rand;
  rahmen_zeichnen(bild, r, beruehrt ? dialogfarbe::beruehrt : dialogfarbe::feld, rand);
  bild_text(bild, r.x + (r.breite - textbreite(text)) / 2, r.y + (r.hoehe - zeilenhoehe) / 2, text, dialogfarbe::text);
}

int offene_dialoge() { return static_cast<int>(offene.size()); }

void dialog_ereignis(const Fensterereignis& e) {
  // Window n belongs to offene[n - 1], as dialog_fuehren numbers them from 1.
  const int vorn = offene_dialoge(), nummer = e.fenster == VORDERSTER_DIALOG ? vorn : e.fenster;
  if (nummer < ERSTER_DIALOG || nummer > vorn) return;  // late input of one that is closed
  Offen& o = *offene[nummer - 1];
  if (nummer == vorn && o.dialog.ereignis(e)) {
    // Only marked here: the Offen lives in dialog_fuehren, which takes it off the stack once its
    // loop sees this.
    o.fertig = true;
    if (e.art == EREIGNIS_TASTE) taste_verschlucken(e);
  } else if (nummer == vorn || e.art == EREIGNIS_NEUZEICHNEN) {
    zeigen(o);
  }
}

// Only what was let go: a button that stays pressed for the main window would turn the 3D view afterwards.
void dialog_aufheben(const Fensterereignis& e) {
  if (e.art != EREIGNIS_SCHLIESSEN && !e.unten && e.code != MAUS_BEWEGT) aufgehoben.push_back(e);
}

bool dialog_fuehren(const Dialogfenster& dialog) {
  Offen o{dialog, offene_dialoge() + 1, {}};
  // Refused without a main window, unless the dialog can stand alone, and when the window numbers
  // are used up.
  if (!(fenster_offen() || dialog.allein) || o.fenster >= FENSTERANZAHL) return false;
  if (!anschluss().oeffnen(o.fenster, dialog.titel, dialog.breite, dialog.hoehe, 0, "")) return false;
  bild_groesse(o.bild, dialog.breite, dialog.hoehe, anzeige_massstab());
  // The pointer leads to a local variable. It stays valid because every way out from here on
  // removes it first, and a nested dialog has removed its own by then.
  offene.push_back(&o);
  // Drawn before the window is shown, so that it doesn't appear empty.
  zeigen(o);
  anschluss().anzeigen(o.fenster);
  // Also ends when fenster_runde gives false; fertig is then still unset and the caller learns
  // that nobody answered.
  while (!o.fertig && fenster_runde()) {
  }
  offene.pop_back();
  anschluss().schliessen(o.fenster);
  if (offene.empty()) {
    // Put back from the last to the first, so the earliest event is the last one returned.
    for (auto e = aufgehoben.rbegin(); e != aufgehoben.rend(); ++e) ereignis_zuruecklegen(*e);
    aufgehoben.clear();
  }
  return o.fertig;
}

int meldung(int art, const std::string& titel, const std::string& text) {
  const std::string kopf = dialogtext(titel.c_str()), inhalt = dialogtext(text.c_str());
  // 0 means that nobody saw it: the text then goes to stderr, and a question counts as cancelled.
  if (const int antwort = meldung_zeigen(art, kopf, inhalt, false)) return antwort;
  std::fprintf(stderr, "%s: %s\n", kopf.c_str(), inhalt.c_str());
  return art == MELDUNG_FRAGE ? ANTWORT_ABBRUCH : ANTWORT_OK;
}

void meldung_ohne_fenster(const std::string& titel, const std::string& text) {
  meldung_zeigen(MELDUNG_HINWEIS, titel, text, true);
}

}  // namespace korvex
