/*
 * Runs the combo box: a box with a text, and a list of items that opens over the window. A press
 * on the box goes to druecken, which enters the box in kw.comboitem and has liste_zeigen hand out
 * the rows. From then on the list exists only in the states and positions of the items and in the
 * box's ANFANG; drawing and mouse handling both read it from there. A press on a row either turns
 * the page or ends in auswaehlen, which copies the text, closes the list and tells the
 * application.
 */
#include "toolkit/auswahlliste.h"

#include <algorithm>

#include "platform/decke.h"
#include "toolkit/ansicht.h"
#include "toolkit/bedienung.h"
#include "toolkit/button.h"
#include "toolkit/farben.h"
#include "toolkit/pfeil.h"
#include "toolkit/routing.h"
#include "toolkit/tooltip.h"

namespace korvex {

namespace {

// Indices into the wort array of a box. Items have an array of their own, so AKTIV begins at 0
// again.
enum {
  TYP,
  EINGABE,  // the attached entry
  ANFANG,   // index of the item in the first row of the open list, among those that are offered
};
enum { AKTIV };  // of an item

constexpr int pfeilbreite = 20;  // beside an entry only this much is left of the box
constexpr int textabstand = 6, textrand = 15;
constexpr int blaetterbreite = 14;

// A tooltip is a daughter as well.
std::vector<int> items_lesen(int n) {
  std::vector<int> items;
  for (int t = kwElementtochter_lesen(n); t; t = kwElementschwester_lesen(t))
    if (!element(t).art->schwebend) items.push_back(t);
  return items;
}

// What is disabled is left out.
std::vector<int> angebot(int n) {
  std::vector<int> items = items_lesen(n);
  std::erase_if(items, [](int t) { return !element(t).wort[AKTIV]; });
  return items;
}

// Moves the left edge and leaves the right one where it is: a box at 100 that is 120 wide keeps
// 200 to 220. Without an entry the rectangle stays whole. It also serves as the hit area of the
// box, so that the rest belongs to the entry.
void neben_eingabe(int n, Rechteck& r) {
  if (!kwElementverweis_lesen(n, EINGABE)) return;
  const int links = r.x + std::max(element(n).breite - pfeilbreite, 0);
  r = {links, r.y, r.x + r.breite - links, r.hoehe};
}

// At least 1, because listenplatz and liste_zeigen divide by it.
int eintragshoehe(int n) { return std::clamp(element(n).hoehe, 1, texthoehe + 6); }

// The list opens below its box, or above it where more of it has room. It is as wide as its longest text.
Rechteck listenplatz(int n, const std::vector<int>& items) {
  const Rechteck r = kwElementposition_bestimmen(n);
  const Element& fenster = element(kw.startelement);
  const int anzahl = static_cast<int>(items.size()), hoehe = eintragshoehe(n);
  const int unten = r.y + r.hoehe + 1;  // the box is drawn one point wider and higher
  // In a window 600 high, a box at y = 520 with height 20 ends at 541. With rows of 20, two fit
  // below and 26 above, so ten items open upwards, from 320 to 520.
  const int darunter = (fenster.hoehe - unten) / hoehe, darueber = r.y / hoehe;
  const bool hoch = darunter < anzahl && darueber > darunter;
  // One row is shown even where there is room for none; the arrows then lead through the items.
  const int reihen = std::min(anzahl, std::max(hoch ? darueber : darunter, 1));
  // Only a list that doesn't fit needs arrows. Space for two is added to every text, since a
  // single row carries both.
  const int pfeile = reihen < anzahl ? 2 * blaetterbreite : 0;
  int breite = r.breite + 1;
  for (const int t : items) breite = std::max(breite, kwTextbreite(element(t).text) + 2 * textabstand + pfeile);
  // A list wider than the space to its right moves left, but not past the window's left edge.
  const int x = std::max(std::min(r.x, fenster.breite - breite), 0);
  return {x, hoch ? r.y - reihen * hoehe : unten, breite, reihen * hoehe};
}

// Where a row of a long list has arrows to the items before and after the rows; 0: it has none.
struct Blaettern {
  bool erste, letzte;
  int hoch_x = 0, runter_x = 0;
};

// Reads from the open list where the row stands: it is the first if its index is ANFANG, and the
// last if the next item offered is hidden. This holds only after liste_zeigen has given out the
// rows.
Blaettern blaettern(int item) {
  const Element& e = element(item);
  const std::vector<int> items = angebot(e.mutter);
  const int i = static_cast<int>(std::find(items.begin(), items.end(), item) - items.begin());
  const bool ende = i + 1 >= static_cast<int>(items.size());
  const int rechts = e.x + e.breite - 2;
  Blaettern b{i == element(e.mutter).wort[ANFANG], ende || element(items[i + 1]).zustand == KW_VERBORGEN};
  if (b.letzte && !ende) b.runter_x = rechts - blaetterbreite;
  // Both arrows stand on the same row when the list has just one. With x = 100 and a width of 150
  // the lower arrow starts at 234 and the upper one at 220; alone, the upper one would take 234.
  if (b.erste && i > 0) b.hoch_x = (b.runter_x ? b.runter_x : rechts) - blaetterbreite;
  return b;
}

void blaetterpfeil_zeichnen(Pfeilrichtung richtung, int x, const Element& e) {
  if (!x) return;
  kwFlaeche(FARBE_HELLBLAU, x, e.y + 1, blaetterbreite, e.hoehe - 2);
  pfeil_zeichnen(richtung, x + blaetterbreite / 2, e.y + e.hoehe / 2, FARBE_SCHWARZ);
}

void listenzeile_zeichnen(int n) {
  const Element& e = element(n);
  const Blaettern b = blaettern(n);
  decke_belegen({e.x, e.y, e.breite, e.hoehe});
  const bool besucht = e.zustand == KW_BESUCHT;
  kwFlaeche(besucht ? FARBE_AUSWAHL : e.farbe, e.x, e.y, e.breite, e.hoehe);
  // Each row draws its own sides, but only the first and the last close the frame at top and
  // bottom, so that the rows look like one box.
  for (const int x : {e.x, e.x + e.breite - 1}) kwFlaeche(FARBE_RAND, x, e.y, 1, e.hoehe);
  if (b.erste) kwFlaeche(FARBE_RAND, e.x, e.y, e.breite, 1);
  if (b.letzte) kwFlaeche(FARBE_RAND, e.x, e.y + e.hoehe - 1, e.breite, 1);
  kwVordergrund(besucht ? FARBE_WEISS : FARBE_SCHWARZ);
  kwText_zeichnen(e.x + textabstand, e.y + e.hoehe / 2 + texthoehe / 2, e.text, e.x, e.x + e.breite - 4);
  blaetterpfeil_zeichnen(PFEIL_HOCH, b.hoch_x, e);
  blaetterpfeil_zeichnen(PFEIL_RUNTER, b.runter_x, e);
}

void liste_zeichnen(int n) {
  for (const int t : angebot(n))
    if (element(t).zustand != KW_VERBORGEN) listenzeile_zeichnen(t);
}

// The items from `anfang` on get the rows, the others have no place.
void liste_zeigen(int n, int anfang) {
  const std::vector<int> items = angebot(n);
  const int anzahl = static_cast<int>(items.size()), hoehe = eintragshoehe(n);
  const Rechteck liste = listenplatz(n, items);
  const int reihen = liste.hoehe / hoehe;
  // Disabled items are reset as well. Without this the rows of the previous page would keep their
  // places beneath the new ones.
  for (const int t : items_lesen(n)) {
    element(t).zustand = KW_VERBORGEN;
    kwElementposition_schreiben(t, 0, 0, 0, 0);
  }
  // The last page is always a full one: with 25 items and 10 rows, paging down goes from 0 to 10
  // and then to 15, not 20. As there are never more rows than items, the upper limit cannot fall
  // below 0.
  element(n).wort[ANFANG] = anfang = std::clamp(anfang, 0, anzahl - reihen);
  for (int i = 0; i < reihen; ++i) {
    element(items[anfang + i]).zustand = KW_SICHTBAR;
    kwElementposition_schreiben(items[anfang + i], liste.x, liste.y + i * hoehe, liste.breite, hoehe);
  }
  kwDecke_aendern();
}

// The text is taken over and the list closed before the callback, because kwRueckruf brings the
// picture to the screen and the answer may take its time. The application may delete the box in
// its answer, so n must not be used after that.
void auswaehlen(int item) {
  const int n = element(item).mutter;
  element(n).text = element(item).text;
  kwPopup_schliessen();
  kwRueckruf(n, kwRueckrufe.kwUserCombobox_Text_geaendert);
  // What the application has changed shows without its doing. Only the 3D view it draws itself.
  kwElementflag_setzen(2);
  kwView_Update();
  kwElementflag_setzen(-2);
}

void zeile_druecken(int item, int x) {
  const Blaettern b = blaettern(item);
  // Two points wider than the arrow, so that it reaches the right edge of the row. Where two
  // arrows stand side by side the areas overlap by these two points, and the lower arrow, asked
  // first, gets them.
  const auto getroffen = [x](int links) { return links && x >= links && x < links + blaetterbreite + 2; };
  const int n = element(item).mutter, anfang = element(n).wort[ANFANG];
  // A page is as many rows as the list shows. Overshooting at either end is left to liste_zeigen,
  // which limits the start.
  const int reihen = listenplatz(n, angebot(n)).hoehe / eintragshoehe(n);
  if (getroffen(b.runter_x))
    liste_zeigen(n, anfang + reihen);
  else if (getroffen(b.hoch_x))
    liste_zeigen(n, anfang - reihen);
  else
    auswaehlen(item);
}

void zeile_hervorheben(int item, int zustand) {
  // A hidden item stays hidden: the mouse may leave a row after a press has closed the list or
  // turned the page, and KW_SICHTBAR would bring it back without a place.
  if (element(item).zustand == KW_VERBORGEN || element(item).zustand == zustand) return;
  element(item).zustand = zustand;
  kwDecke_aendern();
}

int kwComboboxItemMausevent_ausfuehren(int n, Mausevent e) {
  if (e.ereignis == MAUS_DRUECKEN) zeile_druecken(n, e.x);
  if (e.ereignis == MAUS_VERLASSEN && e.taste == 0) zeile_hervorheben(n, KW_SICHTBAR);
  if (e.ereignis == MAUS_ZIEHEN) {
    besuch_aendern(n);
    zeile_hervorheben(n, KW_BESUCHT);
  }
  return n;
}

// While the list is open, a press on the entry comes here, too.
void druecken(int n, int x) {
  Rechteck r = kwElementposition_bestimmen(n);
  neben_eingabe(n, r);
  // To the left of the arrow part the press is meant for the entry. A box whose items are all
  // disabled, or that has none, doesn't open.
  if (x < r.x || angebot(n).empty()) return;
  // A second press on the box closes its list.
  if (kw.comboitem == n) return kwPopup_schliessen();
  kwTooltip_Timer(0);
  fokus_aendern(n);
  // Must be set before the box is drawn, since kwCombobox_zeichnen takes the pressed look from it
  // and not from the state of the element.
  kw.comboitem = n;
  liste_zeigen(n, 0);
  kwElement_zeichnen(n);  // pressed as long as the list is open
}

int kwComboboxMausevent_ausfuehren(int n, Mausevent e) {
  if (e.ereignis == MAUS_DRUECKEN) druecken(n, e.x);
  if (e.ereignis == MAUS_VERLASSEN && e.taste == 0) zustand_zeigen(n, KW_SICHTBAR);
  if (e.ereignis == MAUS_ZIEHEN) {
    besuch_aendern(n);
    // Only a box at rest is highlighted; any other state is kept.
    if (element(n).zustand == KW_SICHTBAR) zustand_zeigen(n, KW_BESUCHT);
    // No tooltip is asked for while the list is open.
    if (kw.comboitem != n) kwTooltip_anfordern(n);
  }
  return n;
}

void weisses_feld(int zustand, int x, int y, int breite, int hoehe) {
  const bool ruhig = zustand == KW_SICHTBAR;
  // The edge is what remains of a larger area after the white one has been painted over it, one
  // point on each side.
  kwFlaeche(ruhig ? FARBE_RAND : FARBE_BESUCHT, x, y, breite + 1, hoehe + 1);
  kwFlaeche(FARBE_WEISS, x + 1, y + 1, breite - 1, hoehe - 1);
  if (!ruhig) kwFlaeche(FARBE_BESUCHT_HELL, x + breite - textrand, y + 1, textrand, hoehe - 1);
}

void kwCombobox_zeichnen(int n) {
  const Zeichnung z(n);
  if (!z.sichtbar) return;
  const Element& e = element(n);
  const bool eingabe = kwElementverweis_lesen(n, EINGABE) != 0;
  const int zustand = kw.comboitem == n ? KW_GEDRUECKT : e.zustand;  // however the list is closed, the box comes up again
  // The entry's edge is one point wider than the entry.
  const int links = eingabe ? z.x + e.breite - pfeilbreite + 1 : z.links, breite = z.rechts - links;
  if (breite <= 2) return;
  if (e.wort[TYP] == COMBOBOX_ERHABEN)
    kwButton_Grundflaeche_zeichnen(zustand, links, z.y, breite, z.hoehe);
  else
    weisses_feld(zustand, links, z.y, breite, z.hoehe);
  const int mitte = z.y + z.hoehe / 2;
  // A box that is cut off gets no arrow, as it would not stand at the visible edge. Disabled items
  // count here, too.
  if (!items_lesen(n).empty() && z.breite == e.breite) pfeil_zeichnen(PFEIL_RUNTER, z.x + z.breite - 9, mitte, FARBE_SCHWARZ);
  // With an entry attached the text is the entry's business; the box is only the arrow beside it.
  if (eingabe) return;
  kwVordergrund(FARBE_SCHWARZ);
  const std::string text = text_gekuerzt(e.text, e.breite - textabstand - textrand);
  kwText_zeichnen(z.x + textabstand, mitte + texthoehe / 2, text, z.links, z.rechts - textrand);
}

// The list is drawn through decke_zeichnen, apart from the box itself. The bit in verweise marks
// the slot EINGABE, which holds the number of another element.
constexpr Elementart comboboxart = {.typ = KW_COMBOBOX,
                                    .zeichnen = kwCombobox_zeichnen,
                                    .maus = kwComboboxMausevent_ausfuehren,
                                    .decke_zeichnen = liste_zeichnen,
                                    .trefferflaeche = neben_eingabe,
                                    .nur_ganz = true,
                                    .verweise = 1u << EINGABE};
// Has no drawing function: the box draws its items, as only it knows which are offered.
constexpr Elementart comboboxitemart = {.typ = KW_COMBOBOXITEM, .maus = kwComboboxItemMausevent_ausfuehren};

}  // namespace

int kwCombobox_erzeugen(std::string_view name, std::string_view mutter) {
  const int n = kwElement_erzeugen(comboboxart, name, mutter);
  Element& e = element(n);
  e.farbe = FARBE_WEISS;
  // The default look depends on the parent: white in a menu bar, raised elsewhere.
  // kwCombobox_Typ_setzen can change it later.
  e.wort[TYP] = kwElementtyp_lesen(e.mutter) == KW_MENUBAR ? COMBOBOX_WEISS : COMBOBOX_ERHABEN;
  return n;
}

void kwCombobox_Abmessungen_setzen(std::string_view name, int x, int y, int breite, int hoehe) {
  kwElement_Abmessungen_setzen(KW_COMBOBOX, name, x, y, breite, hoehe);
}
void kwCombobox_Text_setzen(std::string_view name, std::string_view text) { kwElement_Text_setzen(KW_COMBOBOX, name, text); }
void kwCombobox_Text_lesen(std::string_view name, char* text) { kwElement_Text_lesen(KW_COMBOBOX, name, text); }
void kwCombobox_Hintergrundfarbe_setzen(std::string_view name, int rot, int gruen, int blau) {
  kwElement_Farbe_setzen(KW_COMBOBOX, name, rot, gruen, blau);
}
void kwCombobox_Sichtbarkeit_setzen(std::string_view name, int flag) { kwElement_Sichtbarkeit_setzen(KW_COMBOBOX, name, flag); }

int kwCombobox_Sichtbarkeit_lesen(std::string_view name) {
  const Element* e = kwElement_suchen(KW_COMBOBOX, name);
  // The state as it stands, so a box under the mouse yields KW_BESUCHT and not KW_SICHTBAR. An
  // unknown name yields 0.
  return e ? e->zustand : 0;
}

void kwCombobox_Typ_setzen(std::string_view name, int typ) {
  if (Element* e = kwElement_suchen(KW_COMBOBOX, name)) e->wort[TYP] = typ == COMBOBOX_WEISS ? COMBOBOX_WEISS : COMBOBOX_ERHABEN;
}

void kwCombobox_Entry_zuweisen(std::string_view name, std::string_view entry) {
  const int n = kwElementnummer_suchen(KW_COMBOBOX, name);
  if (!n) return;
  Element& e = element(n);
  // The previous entry is hidden first, even if the new name turns out to be unknown. In that case
  // the box is left without an entry and shows its own text again.
  if (const int alt = kwElementverweis_lesen(n, EINGABE)) element(alt).zustand = KW_VERBORGEN;
  e.wort[EINGABE] = kwElementnummer_suchen(KW_ENTRY, entry);
  if (!e.wort[EINGABE]) return;
  // The entry takes its place from the box as it stands at this call: beside a box 120 wide it
  // gets 100, and the arrow keeps 20.
  kwElementposition_schreiben(e.wort[EINGABE], e.x, e.y, e.breite - pfeilbreite, e.hoehe);
  element(e.wort[EINGABE]).zustand = KW_SICHTBAR;
}

int kwCombobox_Entry_aktiv(std::string_view name) {
  const int n = kwElementnummer_suchen(KW_COMBOBOX, name);
  return n && kwElementverweis_lesen(n, EINGABE);
}

int kwCombobox_Itemanzahl_lesen(std::string_view name) {
  const int n = kwElementnummer_suchen(KW_COMBOBOX, name);
  return n ? static_cast<int>(items_lesen(n).size()) : 0;
}

void kwCombobox_Itemname_lesen(std::string_view name, int nummer, char* text) {
  const int n = kwElementnummer_suchen(KW_COMBOBOX, name);
  if (!n) return;
  const std::vector<int> items = items_lesen(n);
  // Numbers count from 1 and include disabled items, as in kwCombobox_Itemanzahl_lesen. A number
  // out of range gives an empty text; an unknown box leaves the buffer untouched.
  const bool vorhanden = nummer > 0 && nummer <= static_cast<int>(items.size());
  kwText_ausgeben(vorhanden ? element(items[nummer - 1]).name : "", text);
}

void kwCombobox_Update(std::string_view name) { kwElement_Update(KW_COMBOBOX, name); }

int kwComboboxItem_erzeugen(std::string_view name, std::string_view combobox) {
  const int n = kwElement_erzeugen(comboboxitemart, name, combobox);
  Element& e = element(n);
  // Hidden until liste_zeigen gives it a row.
  e.zustand = KW_VERBORGEN;
  e.farbe = FARBE_WEISS;
  e.wort[AKTIV] = 1;
  return n;
}

void kwComboboxItem_Text_setzen(std::string_view name, std::string_view text) {
  kwElement_Text_setzen(KW_COMBOBOXITEM, name, text);
}
void kwComboboxItem_Text_lesen(std::string_view name, char* text) { kwElement_Text_lesen(KW_COMBOBOXITEM, name, text); }
void kwComboboxItem_Hintergrundfarbe_setzen(std::string_view name, int rot, int gruen, int blau) {
  kwElement_Farbe_setzen(KW_COMBOBOXITEM, name, rot, gruen, blau);
}
void kwComboboxItem_aktivieren(std::string_view name, int flag) {
  // A disabled item drops out of the open list but remains a daughter of its box and keeps its
  // number.
  if (Element* e = kwElement_suchen(KW_COMBOBOXITEM, name)) e->wort[AKTIV] = flag != 0;
}

}  // namespace korvex
