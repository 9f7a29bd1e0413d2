#include "toolkit/textfeld.h"

#include <algorithm>
#include <utility>

#include "platform/buchstaben.h"
#include "platform/fenster.h"
#include "toolkit/ansicht.h"
#include "toolkit/dienste.h"
#include "toolkit/eingabe.h"
#include "toolkit/farben.h"
#include "toolkit/routing.h"
#include "toolkit/tastenfilter.h"
#include "toolkit/zeichnen.h"

namespace korvex {

namespace {

// The lines stand in `zeilen`. What is to be seen of them stands in rows: entries that always hold the text of their line.
enum Textboxwort {
  ERSTE,                 // index of the line in the top row
  AKTUELL,               // index of the row that was used last
  VERSATZ,               // index of the character at the left edge: all rows move together
  TYP = int{ENTRY_TYP},  // it holds for the rows
  GELEERT,               // 1: the only line is one that the user emptied
  ALLES,                 // 1: all lines are selected, and give way to what is typed next
};

std::vector<int> reihen(int n) {
  std::vector<int> nummern;
  for (int t = kwElementtochter_lesen(n); t; t = kwElementschwester_lesen(t)) nummern.push_back(t);
  return nummern;
}

void reihen_erzeugen(int n) {
  const Element& t = element(n);
  for (int i = 0; i < t.hoehe / reihenhoehe; ++i) {
    const int reihe = kwEntry_erzeugen(t.name + "_Entry_" + std::to_string(i + 1), t.name);
    kwElementposition_schreiben(reihe, 0, i * reihenhoehe, t.breite, reihenhoehe);
  }
}

void reihen_fuellen(int n) {
  Element& t = element(n);
  const std::vector<int> r = reihen(n);
  const int anzahl = static_cast<int>(r.size()), uebrig = static_cast<int>(t.zeilen.size()) - t.wort[ERSTE];
  for (int i = 0; i < anzahl; ++i) {
    if (i < uebrig)
      element(r[i]).text = t.zeilen[t.wort[ERSTE] + i];
    else
      element(r[i]).text.clear();
    element(r[i]).wort[ENTRY_WEITERE] = i == 0 && t.wort[ERSTE] > 0          ? WEITERE_DARUEBER
                                        : i + 1 == anzahl && uebrig > anzahl ? WEITERE_DARUNTER
                                                                             : 0;
  }
  t.wort[AKTUELL] = std::clamp(t.wort[AKTUELL], 0, std::max(std::min(anzahl, uebrig) - 1, 0));
  // The cursor does not stay below the last line.
  for (int i = std::max(uebrig, 1); i < anzahl; ++i)
    if (kw.fokus == r[i]) kw.fokus = r[t.wort[AKTUELL]];
}

void ohne_cursor(Element& reihe, int versatz) {
  reihe.wort[ENTRY_ANFANG] = reihe.wort[ENTRY_CURSOR] = versatz;
  reihe.wort[ENTRY_AUSWAHL] = -1;
}

void eingabe_abschliessen(int n) {
  reihen_fuellen(n);
  element(n).wort[VERSATZ] = element(n).wort[ALLES] = 0;
  for (const int reihe : reihen(n)) ohne_cursor(element(reihe), 0);
}

void neu_zeichnen(int n) {
  if (kwElement_angezeigt(n)) kwElement_zeichnen(n);
}

void alles_auswaehlen(int n) {
  element(n).wort[ALLES] = !element(n).zeilen.empty();
  for (const int reihe : reihen(n)) element(reihe).art->auswaehlen(reihe);
}

void auswahl_aufheben(int n) {
  if (!std::exchange(element(n).wort[ALLES], 0)) return;
  for (const int reihe : reihen(n)) ohne_cursor(element(reihe), element(n).wort[VERSATZ]);
  neu_zeichnen(n);
}

// Which character the rows begin with is decided by the one with the cursor, when it is drawn.
void reihen_ausrichten(int n, int mit_cursor) {
  kwElement_zeichnen(mit_cursor);
  const int versatz = element(n).wort[VERSATZ] = element(mit_cursor).wort[ENTRY_ANFANG];
  for (const int reihe : reihen(n))
    if (reihe != mit_cursor) ohne_cursor(element(reihe), versatz);
  kwElement_zeichnen(n);
}

void hoch(Element& t) { --t.wort[t.wort[AKTUELL] > 0 ? AKTUELL : ERSTE]; }
void runter(Element& t, int anzahl) { ++t.wort[t.wort[AKTUELL] + 1 < anzahl ? AKTUELL : ERSTE]; }

void zerlegen(Element& t, int zeile, int& cursor) {
  std::string rest = t.zeilen[zeile].substr(cursor);
  t.zeilen[zeile].resize(cursor);
  t.zeilen.insert(t.zeilen.begin() + zeile + 1, std::move(rest));
  cursor = 0;
}

// Appends a line to the one before it. Nothing happens when that cannot hold both.
bool zusammenfuegen(Element& t, int zeile, int& cursor) {
  if (zeile == 0 || t.zeilen[zeile - 1].size() + t.zeilen[zeile].size() > kwtextlaenge) return false;
  cursor = static_cast<int>(t.zeilen[zeile - 1].size());
  t.zeilen[zeile - 1] += t.zeilen[zeile];
  t.zeilen.erase(t.zeilen.begin() + zeile);
  return true;
}

// What a key does beyond its row; false when it is the row's own business. `cursor`: the character it stands before.
bool taste_ausfuehren(Element& t, int anzahl, int code, int& cursor) {
  int& erste = t.wort[ERSTE];
  const int zeile = erste + t.wort[AKTUELL], ende = static_cast<int>(t.zeilen.size());
  switch (code) {
    case CODE_RUECK:
      if (zusammenfuegen(t, zeile, cursor)) hoch(t);
      return true;
    case CODE_ENTF:
      if (zeile + 1 < ende) zusammenfuegen(t, zeile + 1, cursor);
      return true;
    case CODE_RETURN:
      zerlegen(t, zeile, cursor);
      runter(t, anzahl);
      return true;
    case CODE_HOCH:
      if (zeile > 0) hoch(t);
      return true;
    case CODE_RUNTER:
      if (zeile + 1 < ende) runter(t, anzahl);
      return true;
    case CODE_SEITE_HOCH:  // not from within the first page
      if (zeile + 2 >= anzahl) erste = std::max(erste - anzahl, 0);
      return true;
    case CODE_SEITE_RUNTER:
      if (erste < ende - anzahl) erste = std::min(erste + anzahl, ende - anzahl);
      return true;
    default: return false;
  }
}

// An empty box stays empty until something is typed.
void text_uebernehmen(Element& t, const std::string& text, int code) {
  const std::size_t zeile = t.wort[ERSTE] + t.wort[AKTUELL];
  if (zeile < t.zeilen.size())
    t.zeilen[zeile] = text;
  else if (!text.empty() || code == CODE_RETURN)
    t.zeilen.push_back(text);
  t.wort[GELEERT] = t.zeilen.size() == 1 && t.zeilen[0].empty();
}

// Whether a key has typed or deleted something, and not only moved the cursor. `text`: what the row has now.
bool hat_geaendert(const Element& t, const std::string& text, int code) {
  constexpr int bewegungen[] = {CODE_NICHTS, CODE_HOCH, CODE_RUNTER, CODE_SEITE_HOCH, CODE_SEITE_RUNTER};
  return std::ranges::find(bewegungen, code) == std::end(bewegungen) || text != t.zeilen[t.wort[ERSTE] + t.wort[AKTUELL]];
}

void kwTextbox_Key_auswerten(int reihe, int code) {
  const int n = element(reihe).mutter;
  Element& t = element(n);
  const std::vector<int> r = reihen(n);
  t.wort[AKTUELL] = static_cast<int>(std::find(r.begin(), r.end(), reihe) - r.begin());
  std::string text = element(reihe).text;
  int cursor = element(reihe).wort[ENTRY_CURSOR];
  const bool ersetzt = std::exchange(t.wort[ALLES], 0) && hat_geaendert(t, text, code);
  if (ersetzt) {
    t.zeilen.clear();
    t.wort[ERSTE] = t.wort[AKTUELL] = 0;
    if (code == CODE_RETURN) text.clear(), cursor = 0;
  }
  text_uebernehmen(t, text, code);
  if (taste_ausfuehren(t, static_cast<int>(r.size()), code, cursor) || ersetzt) {
    reihen_fuellen(n);
    kw.fokus = r[t.wort[AKTUELL]];
    Element& e = element(kw.fokus);
    e.wort[ENTRY_ANFANG] = element(reihe).wort[ENTRY_ANFANG];
    e.wort[ENTRY_CURSOR] = static_cast<int>(buchstabe_bei(e.text, cursor));
    e.wort[ENTRY_AUSWAHL] = -1;
  }
  reihen_ausrichten(n, kw.fokus);
}

void reihe_verlassen(int reihe) {
  auswahl_aufheben(element(reihe).mutter);
  ohne_cursor(element(reihe), element(element(reihe).mutter).wort[VERSATZ]);
  neu_zeichnen(reihe);
}

// The wheel moves the lines and leaves the cursor behind. Where all are to be seen, it is meant for what the box stands in.
int rollen(int n, int zeilen) {
  Element& t = element(n);
  const int letzte = static_cast<int>(t.zeilen.size()) - static_cast<int>(reihen(n).size());
  if (letzte <= 0 && t.wort[ERSTE] == 0) return 0;
  if (kw.fokus && element(kw.fokus).mutter == n) fokus_aendern(0);
  t.wort[ERSTE] = std::clamp(t.wort[ERSTE] + zeilen, 0, std::max(letzte, 0));
  reihen_fuellen(n);
  neu_zeichnen(n);
  return n;
}

// The box decides which row a press is meant for: below the last line it is that line's.
int kwTextboxMausevent_ausfuehren(int n, Mausevent e) {
  const bool doppelt = e.ereignis == MAUS_DOPPELKLICK && e.taste == MAUS_LINKS;
  const std::vector<int> r = reihen(n);
  if (const int weg = radweg(e)) return rollen(n, weg);
  if ((e.ereignis != MAUS_DRUECKEN && !doppelt) || r.empty()) return 0;
  Element& t = element(n);
  Rechteck ort = kwElementposition_bestimmen(n);
  const int letzte = std::min<int>(r.size(), t.zeilen.size() - t.wort[ERSTE]) - 1;
  const int aktuell = std::clamp((e.y - ort.y - 1) / reihenhoehe, 0, std::max(letzte, 0)), reihe = r[aktuell];
  ort = kwElementposition_bestimmen(reihe);
  if (kwElement_ausserhalb_Scrollcontainer(reihe, ort) & (KANTE_OBEN | KANTE_UNTEN)) return n;  // it is not to be seen
  t.wort[AKTUELL] = aktuell;
  auswahl_aufheben(n);
  if (kw.fokus != reihe) e.ereignis = MAUS_DRUECKEN;  // the first click was on another row
  return kwEntryMausevent_ausfuehren(reihe, e);
}

void kwTextbox_zeichnen(int n) {
  const Zeichnung z(n);
  if (!z.sichtbar) return;
  kwFlaeche(element(n).farbe, z.x, z.y, z.breite, z.hoehe);
  kwZeichnen(n);
  kwVordergrund(FARBE_RAND);
  kwLinieneigenschaften(1);
  kwViereck(0, z.x, z.y, z.breite, z.hoehe);
}

void kwTextbox_in_Zwischenablage(int n) {
  std::string text;
  for (const std::string& zeile : element(n).zeilen) text.append(zeile) += '\n';
  kwRecord_in_Zwischenablage(text);
}

std::vector<std::string> zeilen_trennen(int n, std::string_view text) {
  std::vector<std::string> zeilen;
  while (!text.empty()) {
    std::string_view zeile = text.substr(0, text.find('\n'));
    text.remove_prefix(std::min(zeile.size() + 1, text.size()));
    if (zeile.ends_with('\r')) zeile.remove_suffix(1);
    zeilen.push_back(eingabe_bereinigen(n, zeile));
  }
  return zeilen;
}

void kwTextbox_aus_Zwischenablage(int n) {
  Element& t = element(n);
  const std::string text = kwRecord_aus_Zwischenablage();
  if (t.wort[TYP] == EINGABE_GESPERRT || text.empty()) return;
  std::vector<std::string> zeilen = zeilen_trennen(n, text);
  if (std::ranges::any_of(zeilen, [](const std::string& z) { return z.size() > kwtextlaenge; }))
    return kwRueckruf(n, kwRueckrufe.kwUserEntry_abgelehnt, 0);
  t.zeilen = std::move(zeilen);
  t.wort[ERSTE] = t.wort[AKTUELL] = t.wort[GELEERT] = 0;
  eingabe_abschliessen(n);
  kw.fokus = kwElementtochter_lesen(n);
  neu_zeichnen(n);
}

constexpr Elementart textboxart = {.typ = KW_TEXTBOX,
                                   .zeichnen = kwTextbox_zeichnen,
                                   .maus = kwTextboxMausevent_ausfuehren,
                                   .taste = kwTextbox_Key_auswerten,
                                   .auswaehlen = alles_auswaehlen,
                                   .kopieren = kwTextbox_in_Zwischenablage,
                                   .einfuegen = kwTextbox_aus_Zwischenablage,
                                   .fokus_verloren = reihe_verlassen,
                                   .toechter_treffen = true,
                                   .doppelklick = true};

}  // namespace

int kwTextbox_erzeugen(std::string_view name, std::string_view mutter) {
  const int n = kwElement_erzeugen(textboxart, name, mutter);
  element(n).farbe = FARBE_WEISS;
  element(n).wort[TYP] = EINGABE_FREI;
  return n;
}

void kwTextbox_Abmessungen_setzen(std::string_view name, int x, int y, int breite, int hoehe) {
  const int n = kwElementnummer_suchen(KW_TEXTBOX, name);
  if (!n) return;
  kwElementposition_schreiben(n, x, y, breite, hoehe);
  element(n).wort[AKTUELL] = 0;
  for (const int reihe : reihen(n)) element(reihe).breite = breite;
  if (breite <= 0 || kwElementtochter_lesen(n)) return;
  reihen_erzeugen(n);
  reihen_fuellen(n);
}

void kwTextbox_Typ_setzen(std::string_view name, int typ) {
  if (Element* t = kwElement_suchen(KW_TEXTBOX, name)) t->wort[TYP] = typ;
}
void kwTextbox_Sichtbarkeit_setzen(std::string_view name, int flag) { kwElement_Sichtbarkeit_setzen(KW_TEXTBOX, name, flag); }

int kwTextbox_Zeile_einfuegen(std::string_view name, int nummer, std::string_view text) {
  const int n = kwElementnummer_suchen(KW_TEXTBOX, name);
  if (!n) return 0;
  Element& t = element(n);
  if (t.wort[GELEERT]) t.zeilen.clear();
  t.wort[GELEERT] = 0;
  const int anzahl = static_cast<int>(t.zeilen.size()) + 1;
  nummer = std::clamp(nummer, 1, anzahl);
  t.zeilen.emplace(t.zeilen.begin() + nummer - 1, text.substr(0, kwtextlaenge));
  // The new line comes into the bottom row, unless the first page shows it.
  const std::vector<int> r = reihen(n);
  t.wort[ERSTE] = r.empty() ? 0 : std::max(nummer - static_cast<int>(r.size()), 0);
  t.wort[AKTUELL] = anzahl - 1 - t.wort[ERSTE];
  reihen_fuellen(n);
  return r.empty() ? 0 : r[t.wort[AKTUELL]];
}

void kwTextbox_Zeilen_anfuegen(std::string_view name, std::span<const std::string> zeilen) {
  Element* t = kwElement_suchen(KW_TEXTBOX, name);
  if (!t || zeilen.empty()) return;
  kwTextbox_Zeile_einfuegen(name, textende, zeilen.front());
  for (const std::string& zeile : zeilen.subspan(1)) t->zeilen.push_back(zeile.substr(0, kwtextlaenge));
  t->wort[ERSTE] = std::max(static_cast<int>(t->zeilen.size() - reihen(kwElementnummer_suchen(KW_TEXTBOX, name)).size()), 0);
  kwTextbox_Eingabe_abschliessen(name);
}

void kwTextbox_Zeilen_loeschen(std::string_view name, int von, int bis) {
  const int n = kwElementnummer_suchen(KW_TEXTBOX, name);
  if (!n) return;
  Element& t = element(n);
  von = std::max(von, 1);
  bis = std::min(bis, static_cast<int>(t.zeilen.size()));
  if (von > bis) return;
  t.zeilen.erase(t.zeilen.begin() + von - 1, t.zeilen.begin() + bis);
  const int anzahl = static_cast<int>(reihen(n).size()), uebrig = static_cast<int>(t.zeilen.size());
  t.wort[ERSTE] = anzahl < std::min(uebrig, von) ? std::max(von - anzahl - 1, 0) : 0;
  t.wort[GELEERT] = 0;
  eingabe_abschliessen(n);
  neu_zeichnen(n);
}

int kwTextbox_Zeilenanzahl(std::string_view name) {
  const Element* t = kwElement_suchen(KW_TEXTBOX, name);
  return t ? static_cast<int>(t->zeilen.size()) : 0;
}

int kwTextbox_Zeilennummer(std::string_view name) {
  const Element* t = kwElement_suchen(KW_TEXTBOX, name);
  return t ? t->wort[ERSTE] + t->wort[AKTUELL] + 1 : 0;
}

void kwTextbox_Zeile_lesen(std::string_view name, int nummer, char* text) {
  const Element* t = kwElement_suchen(KW_TEXTBOX, name);
  if (!t) return;
  const bool vorhanden = nummer >= 1 && nummer <= static_cast<int>(t->zeilen.size());
  kwText_ausgeben(vorhanden ? t->zeilen[nummer - 1] : "", text);
}

void kwTextbox_Eingabe_abschliessen(std::string_view name) {
  if (const int n = kwElementnummer_suchen(KW_TEXTBOX, name)) eingabe_abschliessen(n);
}

void kwTextbox_Update(std::string_view name) {
  kwTextbox_Eingabe_abschliessen(name);
  kwElement_Update(KW_TEXTBOX, name);
}

void kwText_mit_Tabulator_zusammensetzen(char* text, std::string_view zweiter) {
  std::string zeile = text;
  const int ziel = (kwTextbreite(zeile) / tabulatorbreite + 1) * tabulatorbreite;
  while (kwTextbreite(zeile) < ziel) zeile += ' ';
  zeile.append(" ").append(zweiter);
  text[zeile.copy(text, entrylaenge)] = '\0';
}

}  // namespace korvex
