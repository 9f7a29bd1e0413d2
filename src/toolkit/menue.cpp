/*
 * Lays out menu bars, opens menus and submenus over the window and reports the chosen item. Items
 * form a tree: those in a bar are placed by the bar like other widgets, while deeper ones are rows
 * that stay hidden until menue_oeffnen gives them a place in window coordinates. A press leads
 * either to menue_oeffnen or to auswaehlen, which closes the menus before the callback.
 * kw.menuitem holds the item whose menu was opened last, and the test for open menus climbs from
 * it through the mothers.
 */
#include "toolkit/menue.h"

#include <algorithm>
#include <utility>

#include "platform/decke.h"
#include "platform/fenster.h"
#include "platform/pfad.h"
#include "toolkit/ansicht.h"
#include "toolkit/bedienung.h"
#include "toolkit/farben.h"
#include "toolkit/pfeil.h"
#include "toolkit/pixmap.h"
#include "toolkit/routing.h"
#include "toolkit/tooltip.h"

namespace korvex {

// The type is tested first, so art is read for menu items only. Loops that climb through the
// mothers end at the first one that fails here, such as the bar.
bool ist_item(int n) { return kwElementtyp_lesen(n) == KW_MENUITEM && !element(n).art->schwebend; }

namespace {

enum { ORIENTIERUNG };          // of a menu bar
enum { AKTIV = BESCHRIFTUNG };  // of an item

constexpr int luft = 5;  // around the widgets in a bar

// A row of a menu: |picture| text     >|
constexpr int eintragshoehe = texthoehe + 12;
constexpr int bildspalte = 24, textabstand = 10, pfeilspalte = 8;

bool in_leiste(int n) { return kwElementtyp_lesen(element(n).mutter) == KW_MENUBAR; }

// Disabled rows count as well: an item with nothing but disabled rows keeps its arrow, and
// menue_oeffnen then opens nothing.
bool hat_menue(int n) {
  int t = kwElementtochter_lesen(n);
  while (t && !ist_item(t)) t = kwElementschwester_lesen(t);
  return t != 0;
}

// What is disabled is left out.
std::vector<int> menuezeilen(int n) {
  std::vector<int> zeilen;
  for (int t = kwElementtochter_lesen(n); t; t = kwElementschwester_lesen(t))
    if (ist_item(t) && element(t).wort[AKTIV]) zeilen.push_back(t);
  return zeilen;
}

// Only the items of a bar have their place in their mother.
Rechteck ort(int n) {
  // Rows already hold window coordinates, written by menue_oeffnen, and a context menu's item
  // those of the pointer; adding the mother's place would shift them.
  const Element& e = element(n);
  return in_leiste(n) ? kwElementposition_bestimmen(n) : Rechteck{e.x, e.y, e.breite, e.hoehe};
}

// To the right of its row. Where the window ends there, or the menus already run to the left, to the left of them all.
int untermenue_links(int n, int breite) {
  const Rechteck r = ort(n);
  int erstes_links = r.x;
  // In a window 800 wide, a row at 100 with width 120 puts a submenu of 150 at 219. A row at 680
  // has no room, as 680 + 119 + 150 is 949, so the submenu goes to 680 - 150 + 1 = 531 if no
  // ancestor lies further left.
  bool nach_links = r.x + r.breite - 1 + breite > element(kw.startelement).breite;
  for (int m = element(n).mutter; ist_item(m); m = element(m).mutter) {
    // An ancestor further right than this row means that the menus have turned left; opening to
    // the right again could cover it.
    nach_links |= ort(m).x > r.x;
    erstes_links = std::min(erstes_links, ort(m).x);
  }
  return nach_links ? erstes_links - breite + 1 : r.x + r.breite - 1;  // neighbours share their edge
}

// Where the menu of n opens: below an item of the bar, beside any other.
Rechteck menueplatz(int n, const std::vector<int>& zeilen) {
  int text = 0, pfeil = 0;
  for (const int t : zeilen) {
    text = std::max(text, kwTextbreite(element(t).text));
    if (hat_menue(t)) pfeil = pfeilspalte;
  }
  // The arrow column is added only if some row has a menu: a widest text of 60 gives 24 + 60 + 20
  // = 104, or 112 with arrows.
  const int breite = bildspalte + text + 2 * textabstand + pfeil, hoehe = eintragshoehe * static_cast<int>(zeilen.size());
  const Element& fenster = element(kw.startelement);
  const Rechteck r = ort(n);
  // A submenu picks its side itself; the menu of a bar or context item is pushed left until it
  // ends within the window.
  const int x = ist_item(element(n).mutter) ? untermenue_links(n, breite)
                                            : std::min(in_leiste(n) ? r.x : r.x + r.breite, fenster.breite - breite);
  const int y = std::min(in_leiste(n) ? r.y + r.hoehe : r.y, fenster.hoehe - hoehe);
  // Applied last, so a menu larger than the window loses its right or lower end and not its
  // beginning.
  return {std::max(x, 0), std::max(y, 0), breite, hoehe};
}

void hervorheben(int x, int y, int breite, int hoehe) {
  kwFlaeche(FARBE_BESUCHT, x, y, breite, hoehe);
  // Leaves one point of the darker colour around as a frame.
  kwFlaeche(FARBE_BESUCHT_HELL, x + 1, y + 1, breite - 2, hoehe - 2);
}

void menuezeile_zeichnen(int n) {
  constexpr int bildgrund = 0xF3F3F3, textgrund = 0xFDFDFD, rand = 0x808080;
  const Element& e = element(n);
  const std::vector<int> zeilen = menuezeilen(e.mutter);
  const int rechts = e.x + e.breite, mitte = e.y + e.hoehe / 2;
  decke_belegen({e.x, e.y, e.breite, e.hoehe});
  kwFlaeche(bildgrund, e.x, e.y, bildspalte, e.hoehe);
  kwFlaeche(textgrund, e.x + bildspalte, e.y, e.breite - bildspalte, e.hoehe);
  if (e.zustand == KW_BESUCHT) hervorheben(e.x + 2, e.y + 1, e.breite - 4, e.hoehe - 2);
  for (const int x : {e.x, rechts - 1}) kwFlaeche(rand, x, e.y, 1, e.hoehe);
  // The rows draw the frame of the menu together: each its sides, the first the top and the last
  // the bottom. The list holds at least n itself, since only rows from menuezeilen are drawn.
  if (n == zeilen.front()) kwFlaeche(rand, e.x, e.y, e.breite, 1);
  if (n == zeilen.back()) kwFlaeche(rand, e.x, e.y + e.hoehe - 1, e.breite, 1);
  kwPixmap_zeichnen(kwElementverweis_lesen(n, BILDVERWEIS), e.x + e.wort[BILD_X], e.y + e.wort[BILD_Y]);
  kwVordergrund(FARBE_SCHWARZ);
  kwString(e.x + bildspalte + textabstand, mitte + texthoehe / 2, e.text);
  if (hat_menue(n)) pfeil_zeichnen(PFEIL_RECHTS, rechts - 9, mitte, FARBE_SCHWARZ);
}

// The menu of n, over those that lead to it.
void menue_zeichnen(int n) {
  if (!ist_item(n)) return;
  // The recursion goes up first, so outer menus are painted before the inner ones that overlap
  // them.
  menue_zeichnen(element(n).mutter);
  for (const int t : menuezeilen(n))
    if (element(t).zustand != KW_VERBORGEN) menuezeile_zeichnen(t);
}

// What cannot be used now fades into the bar.
void verblassen(Rechteck r, std::uint32_t grund) {
  Bild& bild = schirm();
  // Cut to the clipping area while still in points, then turned into pixels, so the loops touch
  // nothing outside it.
  const Rechteck p = in_pixeln(schnittmenge(r, bild.ausschnitt), bild.massstab);
  for (int y = p.y; y < p.y + p.hoehe; ++y)
    for (int x = p.x; x < p.x + p.breite; ++x) {
      // bild.breite counts points, a row of rgb pixels: with 800 points and massstab 2 a row has
      // 1600 entries, and pixel (10, 3) is entry 4810.
      std::uint32_t& punkt = bild.rgb[static_cast<std::size_t>(y) * bild.breite * bild.massstab + x];
      punkt = gemischt(punkt, grund, 170);
    }
}

void leistenitem_zeichnen(int n) {
  const Zeichnung z(n);
  if (!z.sichtbar) return;
  const Element& e = element(n);
  if (e.zustand == KW_BESUCHT)
    hervorheben(z.x, z.y, z.breite, z.hoehe);
  else
    kwFlaeche(e.farbe < 0 ? element(e.mutter).farbe : e.farbe, z.x, z.y, z.breite, z.hoehe);
  beschriftung_zeichnen(n, z);
  if (e.text.empty()) pfeil_zeichnen(PFEIL_RUNTER, z.x + z.breite - 8, z.y + z.hoehe / 2, FARBE_SCHWARZ);
  // Has to come last, because it blends what is already painted, picture, text and arrow alike.
  if (!e.wort[AKTIV]) verblassen({z.x, z.y, z.breite, z.hoehe}, static_cast<std::uint32_t>(element(e.mutter).farbe));
}

void menue_oeffnen(int n) {
  const std::vector<int> zeilen = menuezeilen(n);
  // With no enabled row nothing changes, and a menu that is open stays open.
  if (zeilen.empty()) return;
  kwTooltip_Timer(0);
  fokus_aendern(n);
  // A submenu beside n may still be open.
  const int mutter = element(n).mutter;
  // If the menu opened last is the mother's own, n is one of its rows and no submenu stands beside
  // it. Otherwise the rows below each enabled sister are hidden first.
  if (kw.menuitem && kw.menuitem != mutter)
    for (const int t : menuezeilen(mutter)) kwElement_Toechter_ausblenden(t);
  const Rechteck r = menueplatz(n, zeilen);
  // Stacks the rows downwards from r.y. Their places are written anew at each opening, as window
  // size or pointer may have changed.
  for (int y = r.y; const int t : zeilen) {
    kwElementposition_schreiben(t, r.x, y, r.breite, eintragshoehe);
    element(t).zustand = KW_SICHTBAR;
    y += eintragshoehe;
  }
  kw.menuitem = n;
  kwDecke_aendern();
}

void auswaehlen(int n) {
  // Closing after the callback would also close a menu that the application opens in it.
  kwPopup_schliessen();
  fokus_aendern(0);
  kwRueckruf(n, kwRueckrufe.kwUserMenuItem_ausgewaehlt);
}

bool ist_offen(int n) {
  // Climbs from the menu opened last, so n also counts as open when only a submenu further down
  // was opened last.
  int m = kw.menuitem;
  while (m && m != n) m = ist_item(element(m).mutter) ? element(m).mutter : 0;
  return m != 0;
}

void zustand_aendern(int n, int zustand) {
  if (in_leiste(n)) return zustand_zeigen(n, zustand);
  // A late event must not give a row of a closed menu a visible state again.
  if (element(n).zustand == KW_VERBORGEN) return;
  element(n).zustand = zustand;
  kwDecke_aendern();
}

// A context menu's own item is not to be seen: its place is only where the menu begins.
int kwMenuItemMausevent_ausfuehren(int n, Mausevent e) {
  const bool sichtbar = in_leiste(n) || ist_item(element(n).mutter);
  // A disabled item in view swallows the press, so it does not act on anything; other events get
  // 0.
  if (!sichtbar || !element(n).wort[AKTIV]) return sichtbar && e.ereignis == MAUS_DRUECKEN ? n : 0;
  if (e.ereignis == MAUS_DRUECKEN) {
    // An item without a menu is chosen at once. A press on a bar item whose menu is open closes
    // it, and the callback reports that item too.
    if (!hat_menue(n) || (in_leiste(n) && ist_offen(n)))
      auswaehlen(n);
    else
      menue_oeffnen(n);
    return n;
  }
  // While a button is held the highlight stays.
  if (e.ereignis == MAUS_VERLASSEN && e.taste == 0) zustand_aendern(n, KW_SICHTBAR);
  if (e.ereignis != MAUS_ZIEHEN) return 0;
  besuch_aendern(n);
  if (element(n).zustand == KW_SICHTBAR) zustand_aendern(n, KW_BESUCHT);
  return n;
}

void kwMenubar_zeichnen(int n) {
  const Zeichnung z(n);
  if (!z.sichtbar) return;
  kwFlaeche(element(n).farbe, z.x, z.y, z.breite, z.hoehe);
  kwZeichnen(n);
}

bool zu_sehen(int n) { return element(n).zustand != KW_VERBORGEN && !element(n).art->schwebend; }

// The widgets side by side, in as many rows as they need. What stands below the bar moves with its lower edge.
void kwMenubar_anordnen(int n) {
  Element& leiste = element(n);
  const int platz = kwElementposition_bestimmen(n).breite;
  const bool umbruch = leiste.wort[ORIENTIERUNG] & MENUBAR_UMBRUCH;
  if (!(leiste.wort[ORIENTIERUNG] & MENUBAR_REIHE)) return;
  int x = luft, y = luft, hoechste = 0;
  for (int t = kwElementtochter_lesen(n); t; t = kwElementschwester_lesen(t)) {
    if (!zu_sehen(t)) continue;
    // Widgets whose kind computes its width, such as check buttons with their text, take only that
    // much room.
    const int breite = element(t).art->breite ? element(t).art->breite(t) : element(t).breite;
    // The test x > luft keeps a widget wider than the bar from wrapping forever into empty rows.
    // With platz 200, widths of 90, 80 and 60 stand at 5, 100 and, since 185 + 60 exceeds 200, at
    // 5 in the next row; if all are 34 high, that row begins at 44 and the bar becomes 83 high.
    if (umbruch && x > luft && x + breite > platz) {
      x = luft;
      y += std::exchange(hoechste, 0) + luft;
    }
    element(t).x = x;
    element(t).y = y;
    x += breite + luft;
    hoechste = std::max(hoechste, element(t).hoehe);
  }
  if (!umbruch || !leiste.mutter) return;
  leiste.hoehe = y + hoechste + luft;
  // Every other visible sister gets this same y, wherever it stood before.
  for (int t = kwElementtochter_lesen(leiste.mutter); t; t = kwElementschwester_lesen(t))
    if (t != n && zu_sehen(t)) element(t).y = leiste.y + leiste.hoehe;
}

constexpr Elementart menubarart = {
    .typ = KW_MENUBAR, .zeichnen = kwMenubar_zeichnen, .anordnen = kwMenubar_anordnen, .toechter_treffen = true};
constexpr Elementart menuitemart = {.typ = KW_MENUITEM,
                                    .zeichnen = leistenitem_zeichnen,
                                    .maus = kwMenuItemMausevent_ausfuehren,
                                    .decke_zeichnen = menue_zeichnen,
                                    .verweise = beschriftungsverweise};

}  // namespace

int kwMenubar_erzeugen(std::string_view name, std::string_view mutter) {
  const int n = kwElement_erzeugen(menubarart, name, mutter);
  Element& e = element(n);
  e.breite = e.hoehe = 100;
  e.wort[ORIENTIERUNG] = MENUBAR_REIHE;
  return n;
}

void kwMenubar_Abmessungen_setzen(std::string_view name, int x, int y, int breite, int hoehe) {
  kwElement_Abmessungen_setzen(KW_MENUBAR, name, x, y, breite, hoehe);
}
void kwMenubar_Hintergrundfarbe_setzen(std::string_view name, int rot, int gruen, int blau) {
  kwElement_Farbe_setzen(KW_MENUBAR, name, rot, gruen, blau);
}
void kwMenubar_Orientierung_setzen(std::string_view name, int orientierung) {
  if (Element* e = kwElement_suchen(KW_MENUBAR, name)) e->wort[ORIENTIERUNG] = orientierung;
}

void kwMenubar_Update(std::string_view name) {
  if (!kwElement_suchen(KW_MENUBAR, name)) return;
  kwFenstergroesse_anpassen();
  kwView_Update();
}

int kwMenuItem_erzeugen(std::string_view name, std::string_view mutter) {
  const int n = kwElement_erzeugen(menuitemart, name, mutter);
  Element& e = element(n);
  // The mother must be known by now: items of a bar show at once, rows wait for menue_oeffnen.
  e.zustand = in_leiste(n) ? KW_SICHTBAR : KW_VERBORGEN;
  e.breite = e.hoehe = 1;
  e.farbe = -1;  // that of the bar
  e.wort[AKTIV] = 1;
  return n;
}

// Lasts only for items in a bar; for rows menue_oeffnen overwrites it.
void kwMenuItem_Abmessungen_setzen(std::string_view name, int x, int y, int breite, int hoehe) {
  kwElement_Abmessungen_setzen(KW_MENUITEM, name, x, y, breite, hoehe);
}
void kwMenuItem_Hintergrundfarbe_setzen(std::string_view name, int rot, int gruen, int blau) {
  kwElement_Farbe_setzen(KW_MENUITEM, name, rot, gruen, blau);
}
void kwMenuItem_Text_setzen(std::string_view name, std::string_view text) { kwElement_Text_setzen(KW_MENUITEM, name, text); }
void kwMenuItem_Text_lesen(std::string_view name, char* text) { kwElement_Text_lesen(KW_MENUITEM, name, text); }
void kwMenuItem_Textposition_setzen(std::string_view name, int x, int y) {
  kwElement_Textposition_setzen(KW_MENUITEM, name, x, y);
}
void kwMenuItem_Pixmap_setzen(std::string_view name, std::string_view pixmap, int x, int y) {
  kwElement_Pixmap_setzen(KW_MENUITEM, name, pixmap, x, y);
}
void kwMenuItem_aktivieren(std::string_view name, int flag) {
  Element* e = kwElement_suchen(KW_MENUITEM, name);
  if (!e) return;
  e->wort[AKTIV] = flag != 0;
  // Takes back KW_BESUCHT but leaves a hidden row hidden, which needs the states to rise from
  // hidden over visible to visited.
  if (!flag) e->zustand = std::min<int>(e->zustand, KW_SICHTBAR);  // it would not hear of the pointer leaving
}

void kwMenuItem_aufrufen(std::string_view name) {
  const int n = kwElementnummer_suchen(KW_MENUITEM, name);
  if (!n) return;
  kwPopup_schliessen();
  // Has to precede menue_oeffnen, which reads this place: the menu begins one point right of the
  // pointer. Items with a mother open where they stand.
  if (element(n).mutter == 0) kwElementposition_schreiben(n, kw.mausx, kw.mausy, 1, 1);
  menue_oeffnen(n);
}

}  // namespace korvex
