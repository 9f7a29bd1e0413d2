#include "toolkit/eingabe.h"

#include <algorithm>
#include <cstdlib>
#include <utility>

#include "platform/buchstaben.h"
#include "platform/fenster.h"
#include "platform/tasten.h"
#include "toolkit/ansicht.h"
#include "toolkit/bedienung.h"
#include "toolkit/dienste.h"
#include "toolkit/farben.h"
#include "toolkit/pfeil.h"
#include "toolkit/routing.h"
#include "toolkit/tastatur.h"
#include "toolkit/tastenfilter.h"
#include "toolkit/tooltip.h"

namespace korvex {

namespace {

constexpr int rand = 4;         // on both sides of the text
constexpr int pfeilplatz = 12;  // for the sign that there are more lines
constexpr int losgelassen = 256;
constexpr int shift = 1, alt = 4;  // kw.shifttaste
constexpr int blinkzeit = 150;     // milliseconds

// An entry's text while a key changes it.
struct Eingabe {
  std::string text;
  int cursor, auswahl;      // what is selected lies between the two; auswahl -1: nothing
  bool verschoben = false;  // only the cursor moved: the text stays where it is as long as it can

  int laenge() const { return static_cast<int>(text.size()); }
};

Eingabe eingabe(int n) {
  const Element& e = element(n);
  const int laenge = static_cast<int>(e.text.size());
  return {e.text, std::clamp(e.wort[ENTRY_CURSOR], 0, laenge), std::clamp(e.wort[ENTRY_AUSWAHL], -1, laenge)};
}

void auswaehlen(Eingabe& e, int bis) { e.auswahl = bis == e.cursor ? -1 : bis; }

void auswahl_entfernen(Eingabe& e) {
  if (e.auswahl < 0) return;
  const int von = std::min(e.cursor, e.auswahl);
  e.text.erase(von, std::abs(e.auswahl - e.cursor));
  e.cursor = von;
  e.auswahl = -1;
}

void gehen(Eingabe& e, std::size_t (*schritt)(std::string_view, std::size_t)) {
  const int von = e.auswahl >= 0 ? e.auswahl : e.cursor, nach = static_cast<int>(schritt(e.text, von));
  if (kw.shifttaste == shift) return auswaehlen(e, nach);
  if (kw.shifttaste != 0) return;
  e.cursor = nach;
  e.auswahl = -1;
  e.verschoben = true;
}

void springen(Eingabe& e, int nach) {
  if (kw.shifttaste != 0) return auswaehlen(e, nach);
  e.cursor = nach;
  e.auswahl = -1;
}

void zuruecknehmen(Eingabe& e) {
  if (e.auswahl >= 0) return auswahl_entfernen(e);
  const int ende = std::exchange(e.cursor, static_cast<int>(buchstabe_davor(e.text, e.cursor)));
  e.text.erase(e.cursor, ende - e.cursor);
}

void loeschen(Eingabe& e) {
  if (e.auswahl >= 0)
    auswahl_entfernen(e);
  else
    e.text.erase(e.cursor, buchstabe_dahinter(e.text, e.cursor) - e.cursor);
}

void buchstabe_einfuegen(Eingabe& e, unsigned buchstabe) {
  const std::string neu = buchstabe_schreiben(buchstabe);
  auswahl_entfernen(e);
  e.text.insert(e.cursor, neu);
  e.cursor += static_cast<int>(neu.size());
}

// Blanks up to the next tab stop.
void tabulator(Eingabe& e) {
  auswahl_entfernen(e);
  const auto breite = [&e] { return kwTextbreite(std::string_view(e.text).substr(0, e.cursor)); };
  const int ziel = (breite() / tabulatorbreite + 1) * tabulatorbreite;
  while (breite() < ziel && e.laenge() < entrylaenge) buchstabe_einfuegen(e, ' ');
}

struct Tastenwirkung {
  int taste, code;
  bool filtern;  // the key filter may refuse it
  void (*ausfuehren)(Eingabe&);
};
constexpr Tastenwirkung tastenwirkungen[] = {
    {TASTE_LINKS, CODE_NICHTS, false, [](Eingabe& e) { gehen(e, buchstabe_davor); }},
    {TASTE_RECHTS, CODE_NICHTS, false, [](Eingabe& e) { gehen(e, buchstabe_dahinter); }},
    {TASTE_POS1, CODE_NICHTS, false, [](Eingabe& e) { springen(e, 0); }},
    {TASTE_ENDE, CODE_NICHTS, false, [](Eingabe& e) { springen(e, e.laenge()); }},
    {TASTE_RUECK, CODE_RUECK, true, zuruecknehmen},
    {TASTE_ENTF, CODE_ENTF, true, loeschen},
    {TASTE_TAB, CODE_TAB, true, tabulator},
    {TASTE_RETURN, CODE_RETURN, true, [](Eingabe&) {}},
    {TASTE_HOCH, CODE_HOCH, false, [](Eingabe&) {}},
    {TASTE_RUNTER, CODE_RUNTER, false, [](Eingabe&) {}},
    {TASTE_SEITE_HOCH, CODE_SEITE_HOCH, false, [](Eingabe&) {}},
    {TASTE_SEITE_RUNTER, CODE_SEITE_RUNTER, false, [](Eingabe&) {}},
};

void speichern(int n, const Eingabe& neu) {
  Element& e = element(n);
  e.text = neu.text;
  e.wort[ENTRY_CURSOR] = neu.cursor;
  e.wort[ENTRY_AUSWAHL] = neu.auswahl;
  if (!neu.verschoben) e.wort[ENTRY_ANFANG] = 0;
}

const Elementart* textbox(int n) {
  const int m = element(n).mutter;
  return kwElementtyp_lesen(m) == KW_TEXTBOX ? element(m).art : nullptr;
}

// What a key has made of the text. A text box hears of it.
void uebernehmen(int n, const Eingabe& neu, int code) {
  const std::string vorher = element(n).text;
  speichern(n, neu);
  kwElement_zeichnen(n);
  const Elementart* t = textbox(n);
  if (!t && neu.text != vorher) kwRueckruf(n, kwRueckrufe.kwUserEntry_Text_geaendert);
  if (!t || !t->taste) return;
  // Only a Backspace at the start of a row and a Delete at its end join lines, and only a Return by itself parts them.
  const bool loescht = code == CODE_RUECK || code == CODE_ENTF;
  const bool erledigt = (loescht && neu.text != vorher) || (code == CODE_RETURN && kw.shifttaste != 0);
  t->taste(n, erledigt ? CODE_NICHTS : code);
}

// What would be left without it may be another number: "2*50". Locked entries change nothing, and everybody sees that.
void ablehnen(int n, unsigned zeichen) {
  const int feld = textbox(n) ? element(n).mutter : n;
  kwEntry_blinken(n);
  if (element(feld).wort[ENTRY_TYP] != EINGABE_GESPERRT) kwRueckruf(feld, kwRueckrufe.kwUserEntry_abgelehnt, zeichen);
}

void taste_ausfuehren(int n, const Tastenwirkung& w) {
  Eingabe neu = eingabe(n);
  w.ausfuehren(neu);
  if (!w.filtern || taste_zulaessig(n, w.code, neu.cursor, neu.text))
    uebernehmen(n, neu, w.code);
  else if (neu.text != element(n).text)
    kwEntry_blinken(n);
}

void taste_loslassen(int n, int taste) {
  if (taste == TASTE_SHIFT || taste == TASTE_ALT) kw.shifttaste = 0;
  if (taste == TASTE_RETURN) kwRueckruf(n, kwRueckrufe.kwUserEntry_Returnevent);
}

// The character nearest to a place in the window.
int zeichen_bei(int n, int x) {
  const Element& e = element(n);
  int beste = static_cast<int>(buchstabe_bei(e.text, e.wort[ENTRY_ANFANG]));
  int lage = kwElementposition_bestimmen(n).x + rand, abstand = std::abs(lage - x);
  while (beste < static_cast<int>(e.text.size())) {
    const int dahinter = static_cast<int>(buchstabe_dahinter(e.text, beste));
    lage += kwTextbreite(std::string_view(e.text).substr(beste, dahinter - beste));
    if (std::abs(lage - x) >= abstand) break;
    abstand = std::abs(lage - x);
    beste = dahinter;
  }
  return beste;
}

void cursor_setzen(int n, int cursor, int auswahl) {
  element(n).wort[ENTRY_CURSOR] = cursor;
  element(n).wort[ENTRY_AUSWAHL] = auswahl;
  zustand_zeigen(n, KW_SICHTBAR);
}

void ganz_auswaehlen(int n) { cursor_setzen(n, static_cast<int>(element(n).text.size()), 0); }

void druecken(int n, const Mausevent& e) {
  fokus_aendern(n);
  kwTooltip_Timer(0);
  kw.ziehend = n;
  cursor_setzen(n, zeichen_bei(n, e.x), -1);
}

void ueberfahren(int n, const Mausevent& e) {
  besuch_aendern(n);
  const int cursor = element(n).wort[ENTRY_CURSOR], bis = zeichen_bei(n, e.x);
  if (kw.ziehend == n)
    cursor_setzen(n, cursor, bis == cursor ? -1 : bis);
  else if (kw.fokus != n)
    kwTooltip_anfordern(n);
}

void fokus_verloren(int n) {
  cursor_setzen(n, -1, -1);
  if (const Elementart* t = textbox(n); t && t->fokus_verloren) t->fokus_verloren(n);
}

void hintergrund_zeichnen(int n, const Zeichnung& z) {
  kwVordergrund(kw.abgelehnt == n ? int{FARBE_ABGELEHNT} : element(n).farbe);
  if (textbox(n)) return kwViereck(1, z.x + 1, z.y + 1, z.breite - 2, z.hoehe - 2);  // the box has the border
  kwViereck(1, z.x, z.y, z.breite, z.hoehe);
  kwVordergrund(FARBE_RAND);
  kwLinieneigenschaften(1);
  kwViereck(0, z.x, z.y, z.breite, z.hoehe);
}

// What is to be seen of the text, and where each character stands in the window.
struct Ausschnitt {
  std::string text;
  int anfang, links, grundlinie;

  std::size_t stelle(int zeichen) const { return std::clamp<int>(zeichen - anfang, 0, text.size()); }
  int lage(int zeichen) const { return links + kwTextbreite(std::string_view(text).substr(0, stelle(zeichen))); }
};

// A text that goes on beyond its entry ends with dots, unless the cursor or the end of the selection stands there.
void fortsetzung_andeuten(Ausschnitt& a, const Element& e, int breite) {
  constexpr std::string_view punkte = "…";
  if (a.anfang + a.text.size() >= e.text.size()) return;
  std::string kurz = a.text;
  int x = 0;
  kwTextlaenge_anpassen(kurz, x, x, breite - kwTextbreite(punkte));
  const int ende = a.anfang + static_cast<int>(kurz.size());
  if (std::max(e.wort[ENTRY_CURSOR], e.wort[ENTRY_AUSWAHL]) <= ende) a.text = kurz.append(punkte);
}

// The text stays where it is, unless the cursor or the end of the selection would not be seen.
Ausschnitt ausschnitt_bestimmen(const Element& e, const Zeichnung& z) {
  const int breite = z.breite - 2 * rand - (e.wort[ENTRY_WEITERE] ? pfeilplatz : 0), auswahl = e.wort[ENTRY_AUSWAHL];
  const int ziel = std::clamp<int>(auswahl >= 0 ? auswahl : e.wort[ENTRY_CURSOR], 0, e.text.size());
  int anfang = static_cast<int>(buchstabe_bei(e.text, std::min(e.wort[ENTRY_ANFANG], ziel)));
  while (anfang < ziel && kwTextbreite(std::string_view(e.text).substr(anfang, ziel - anfang)) > breite)
    anfang = static_cast<int>(buchstabe_dahinter(e.text, anfang));
  Ausschnitt a{e.text.substr(anfang), anfang, z.x + rand, z.y + z.hoehe / 2 + texthoehe / 2};
  int x = a.links;
  kwTextlaenge_anpassen(a.text, x, x, x + breite);
  fortsetzung_andeuten(a, e, breite);
  return a;
}

void auswahl_zeichnen(const Ausschnitt& a, const Zeichnung& z, int von, int bis) {
  kwVordergrund(FARBE_AUSWAHL);
  kwViereck(1, a.lage(von), z.y + 2, a.lage(bis) - a.lage(von), z.hoehe - 4);
  kwVordergrund(FARBE_WEISS);
  kwString(a.lage(von), a.grundlinie, std::string_view(a.text).substr(a.stelle(von), a.stelle(bis) - a.stelle(von)));
}

void kwEntry_zeichnen(int n) {
  const Zeichnung z(n);
  if (!z.sichtbar) return;
  hintergrund_zeichnen(n, z);
  Element& e = element(n);
  const Ausschnitt a = ausschnitt_bestimmen(e, z);
  e.wort[ENTRY_ANFANG] = a.anfang;
  kwVordergrund(FARBE_SCHWARZ);
  kwString(a.links, a.grundlinie, a.text);
  const auto [von, bis] = std::minmax({e.wort[ENTRY_CURSOR], e.wort[ENTRY_AUSWAHL]});
  if (von >= 0) auswahl_zeichnen(a, z, von, bis);
  if (const int weitere = e.wort[ENTRY_WEITERE])
    pfeil_zeichnen(weitere == WEITERE_DARUEBER ? PFEIL_HOCH : PFEIL_RUNTER, z.x + z.breite - 2 * rand, z.y + z.hoehe / 2,
                   FARBE_RAND);
  if (kw.fokus != n || z.hoehe <= 6 || z.breite < 2 * rand) return;
  kwVordergrund(FARBE_CURSOR);
  kwViereck(1, a.lage(von >= 0 ? von : bis) - 1, z.y + 4, 2, z.hoehe - 6);
}

constexpr Elementart entryart = {.typ = KW_ENTRY,
                                 .zeichnen = kwEntry_zeichnen,
                                 .maus = kwEntryMausevent_ausfuehren,
                                 .taste = kwEntry_Key_einfuegen,
                                 .auswaehlen = ganz_auswaehlen,
                                 .kopieren = kwEntry_in_Zwischenablage,
                                 .einfuegen = kwEntry_aus_Zwischenablage,
                                 .fokus_verloren = fokus_verloren,
                                 .doppelklick = true,
                                 .nur_ganz = true};

void text_setzen(Element& e, std::string_view text) {
  kwText_speichern(e.text, text);
  e.wort[ENTRY_CURSOR] = 0;
  e.wort[ENTRY_AUSWAHL] = -1;
}

}  // namespace

int kwEntry_erzeugen(std::string_view name, std::string_view mutter) {
  const int n = kwElement_erzeugen(entryart, name, mutter);
  Element& e = element(n);
  e.farbe = FARBE_WEISS;
  e.wort[ENTRY_CURSOR] = e.wort[ENTRY_AUSWAHL] = -1;
  e.wort[ENTRY_TYP] = EINGABE_FREI;
  return n;
}

void kwEntry_Abmessungen_setzen(std::string_view name, int x, int y, int breite, int hoehe) {
  kwElement_Abmessungen_setzen(KW_ENTRY, name, x, y, breite, hoehe);
}
void kwEntry_Text_setzen(std::string_view name, std::string_view text) {
  if (Element* e = kwElement_suchen(KW_ENTRY, name)) text_setzen(*e, text);
}
void kwEntry_Text_lesen(std::string_view name, char* text) { kwElement_Text_lesen(KW_ENTRY, name, text); }
void kwEntry_Sichtbarkeit_setzen(std::string_view name, int flag) { kwElement_Sichtbarkeit_setzen(KW_ENTRY, name, flag); }
void kwEntry_Typ_setzen(std::string_view name, int typ) {
  if (Element* e = kwElement_suchen(KW_ENTRY, name)) e->wort[ENTRY_TYP] = typ;
}
void kwEntry_Update(std::string_view name) { kwElement_Update(KW_ENTRY, name); }

int kwEntryMausevent_ausfuehren(int n, Mausevent e) {
  if (e.ereignis == MAUS_DRUECKEN) druecken(n, e);
  if (e.ereignis == MAUS_DOPPELKLICK && e.taste == MAUS_LINKS) ganz_auswaehlen(n);
  if (e.ereignis == MAUS_ZIEHEN) ueberfahren(n, e);
  return n;
}

void kwEntry_Key_einfuegen(int n, int taste) {
  if (taste >= losgelassen) return taste_loslassen(n, taste - losgelassen);
  if (taste == TASTE_SHIFT || taste == TASTE_ALT) {
    kw.shifttaste = taste == TASTE_SHIFT ? shift : alt;
    return;
  }
  if (!kwElement_angezeigt(n)) return;  // its dialog was closed
  const auto* w = std::ranges::find(tastenwirkungen, taste, &Tastenwirkung::taste);
  if (w != std::end(tastenwirkungen))
    taste_ausfuehren(n, *w);
  else if (const int zeichen = ziffer_zuordnen(taste))
    kwEntry_Buchstabe_einfuegen(n, static_cast<unsigned>(zeichen));
}

void kwEntry_Buchstabe_einfuegen(int n, unsigned buchstabe) {
  if (!kwElement_angezeigt(n)) return;
  Eingabe davor = eingabe(n);
  auswahl_entfernen(davor);
  const auto einfuegen = [&](unsigned zeichen) {
    Eingabe neu = davor;
    buchstabe_einfuegen(neu, zeichen);
    const int code = static_cast<int>(zeichen);
    const bool zulaessig = taste_zulaessig(n, code, neu.cursor, neu.text);
    if (zulaessig) uebernehmen(n, neu, code);
    return zulaessig;
  };
  if (davor.text.size() + buchstabe_schreiben(buchstabe).size() > entrylaenge) return ablehnen(n, 0);
  if (einfuegen(buchstabe)) return;
  if (zeichen_trennt(n, buchstabe, std::string_view(davor.text).substr(0, davor.cursor)) && einfuegen(' ')) return;
  buchstabe == ' ' ? kwEntry_blinken(n) : ablehnen(n, buchstabe);
}

void kwEntry_blinken(int n) {
  const int vorher = std::exchange(kw.abgelehnt, n);
  n ? zeitgeber_starten(blinkuhr, blinkzeit) : zeitgeber_stoppen(blinkuhr);
  for (const int e : {vorher, n})
    if (e && kwElement_angezeigt(e)) kwElement_zeichnen(e);
}

void kwEntry_in_Zwischenablage(int n) { kwRecord_in_Zwischenablage(element(n).text); }

void kwEntry_aus_Zwischenablage(int n) {
  Element& e = element(n);
  const std::string text = eingabe_bereinigen(n, kwRecord_aus_Zwischenablage());
  if (e.wort[ENTRY_TYP] == EINGABE_GESPERRT || text.empty()) return;
  if (text.size() > kwtextlaenge) return ablehnen(n, 0);
  text_setzen(e, text);
  kwElement_zeichnen(n);
  if (!textbox(n)) kwRueckruf(n, kwRueckrufe.kwUserEntry_Text_geaendert);
}

}  // namespace korvex
