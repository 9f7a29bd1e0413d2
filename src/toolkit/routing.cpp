/*
 * Carries mouse and key input from the window to the widgets. A mouse code becomes one Mausevent,
 * which an open menu or list sees before the widgets of the window do, except for the release that
 * ends a drag. The search stops at the first handler that returns nonzero, the consumer. Keys go
 * to a focused entry; otherwise they set kw.shifttaste or, with Esc, close a popup. Drag, popup,
 * focus and visit are shared through kw, and several steps depend on changing them before a
 * handler runs.
 */
#include "toolkit/routing.h"

#include <utility>

#include "platform/fenster.h"
#include "platform/tasten.h"
#include "toolkit/tooltip.h"
#include "toolkit/zeichnen.h"

namespace korvex {

namespace {

constexpr double doppelklickzeit = 0.5;  // seconds

struct Klick {
  int element = 0;
  double zeit = 0;
};
Klick letzter_klick;  // on a widget that knows double clicks

// Both borders count as inside: x 5 with width 10 is hit from 5 to 15. An empty rectangle is never
// hit, which is how trefferflaeche takes a widget out of the search.
bool trifft(const Rechteck& r, const Mausevent& e) {
  return !leer(r) && e.x >= r.x && e.x <= r.x + r.breite && e.y >= r.y && e.y <= r.y + r.hoehe;
}

// Rows of popups and lists keep their place in the window itself.
Rechteck eigenes_rechteck(int n) {
  const Element& e = element(n);
  return {e.x, e.y, e.breite, e.hoehe};
}

Rechteck trefferflaeche(int n) {
  const Elementart& art = *element(n).art;
  Rechteck r = kwElementposition_bestimmen(n);
  if (art.trefferflaeche) art.trefferflaeche(n, r);
  // The visibility test gets a copy, so the area returned is the one before any cut.
  Rechteck sichtbar = r;
  if (art.nur_ganz && kwElement_ausserhalb_Scrollcontainer(n, sichtbar) & (KANTE_OBEN | KANTE_UNTEN)) return {};
  return r;
}

int uebergeben(int n, const Mausevent& e) { return element(n).art->maus ? element(n).art->maus(n, e) : 0; }

void doppelklick_erkennen(int n, Mausevent& e) {
  if (e.ereignis != MAUS_DRUECKEN || e.taste != MAUS_LINKS) return;
  // An interval of 0 does not count, so a press routed twice cannot pair with itself. Each press
  // is remembered, even one that made a double click: a third within the time is a double click
  // again.
  const double abstand = eingabezeit() - letzter_klick.zeit;
  if (n == letzter_klick.element && abstand > 0 && abstand < doppelklickzeit) e.ereignis = MAUS_DOPPELKLICK;
  letzter_klick = {n, eingabezeit()};
}

// The widgets of a chain in order of creation, until one consumes the event.
int kette_treffen(int t, Mausevent e) {
  // A miss skips the daughters too. The event is a copy: a press turned into a double click stays
  // one for the rest of this chain, but not for the caller.
  for (; t; t = kwElementschwester_lesen(t)) {
    if (element(t).zustand == KW_VERBORGEN || element(t).art->schwebend || !trifft(trefferflaeche(t), e)) continue;
    if (element(t).art->doppelklick) doppelklick_erkennen(t, e);
    int verbraucher = uebergeben(t, e);
    if (!verbraucher && element(t).art->toechter_treffen) verbraucher = kette_treffen(kwElementtochter_lesen(t), e);
    if (verbraucher) return verbraucher;
  }
  return 0;
}

int fenster_treffen(const Mausevent& e) {
  if (kw.ziehend && e.ereignis == MAUS_DRUECKEN) return 0;  // a second button does not take over
  // A dragged widget gets moves and the release wherever the pointer is. On release kw.ziehend is
  // cleared first, so a handler may set it anew.
  if (kw.ziehend && (e.ereignis == MAUS_ZIEHEN || e.ereignis == MAUS_LOSLASSEN)) {
    const int ziehend = e.ereignis == MAUS_ZIEHEN ? kw.ziehend : std::exchange(kw.ziehend, 0);
    return uebergeben(ziehend, e);
  }
  const int verbraucher = kette_treffen(kwElementtochter_lesen(kw.startelement), e);
  if (e.ereignis == MAUS_ZIEHEN) besuch_aendern(verbraucher);
  return verbraucher;
}

// Needs an open menu. Climbs to the item whose mother is no menu item: from C inside B inside A it
// returns A.
int popupwurzel() {
  int n = kw.menuitem;
  while (kwElementtyp_lesen(element(n).mutter) == KW_MENUITEM) n = element(n).mutter;
  return n;
}

// A submenu may lie over the popup it belongs to, so its rows come first.
int zeilen_treffen(int t, const Mausevent& e) {
  for (; t; t = kwElementschwester_lesen(t)) {
    if (const int verbraucher = zeilen_treffen(kwElementtochter_lesen(t), e)) return verbraucher;
    if (element(t).zustand == KW_VERBORGEN || !trifft(eigenes_rechteck(t), e)) continue;
    if (const int verbraucher = uebergeben(t, e)) return verbraucher;
  }
  return 0;
}

// The press that closes a popup or list also acts on what lies under the pointer.
int schliessen_und_treffen(const Mausevent& e) {
  // Closing and dropping the focus come first; afterwards they would take the focus from the
  // widget that this press has just given it to.
  kwPopup_schliessen();
  fokus_aendern(0);
  return fenster_treffen(e);
}

int popup_treffen(const Mausevent& e) {
  const int wurzel = popupwurzel();
  if (const int verbraucher = zeilen_treffen(kwElementtochter_lesen(wurzel), e)) return verbraucher;
  if (trifft(kwElementposition_bestimmen(wurzel), e))
    if (const int verbraucher = uebergeben(wurzel, e)) return verbraucher;
  if (e.ereignis == MAUS_DRUECKEN) return schliessen_und_treffen(e);
  const int leiste = element(wurzel).mutter;
  if (e.ereignis != MAUS_ZIEHEN || !leiste || !trifft(kwElementposition_bestimmen(leiste), e)) return 0;
  // The bar's other items light up while the popup stays.
  const int offen = std::exchange(kw.menuitem, 0);
  const int verbraucher = kette_treffen(kwElementtochter_lesen(leiste), e);
  // An item that opened its own menu keeps it; otherwise the old one is put back, as kw.menuitem
  // was 0 only for this search.
  if (kw.menuitem == 0) kw.menuitem = offen;
  return verbraucher;
}

int liste_treffen(const Mausevent& e) {
  const int liste = kw.comboitem;
  if (trifft(kwElementposition_bestimmen(liste), e))
    if (const int verbraucher = uebergeben(liste, e)) return verbraucher;
  for (int t = kwElementtochter_lesen(liste); t; t = kwElementschwester_lesen(t))
    if (trifft(eigenes_rechteck(t), e))
      if (const int verbraucher = uebergeben(t, e)) return verbraucher;
  if (e.ereignis == MAUS_DRUECKEN) return schliessen_und_treffen(e);
  if (e.ereignis != MAUS_ZIEHEN) return 0;
  // Taken away for this search only, so that the move reaches the widgets around the list; put
  // back unless a handler has opened another.
  kw.comboitem = 0;
  const int verbraucher = fenster_treffen(e);
  if (kw.comboitem == 0) kw.comboitem = liste;
  return verbraucher;
}

// A tooltip stays as long as the pointer is on the widget it explains, and goes when a button is used.
void tooltip_pruefen(int verbraucher, const Mausevent& e) {
  if (!kw.tooltip || !verbraucher) return;
  const int erklaert = element(kw.tooltip).mutter;
  const bool geklickt = element(erklaert).typ == KW_BUTTON && e.ereignis == MAUS_LOSLASSEN;
  if (verbraucher != erklaert || geklickt) kwTooltip_Timer(0);
}

// With an entry in focus: Ctrl+A, Ctrl+C and Ctrl+V, for a text box the whole of it.
bool ablage_taste(int taste, int unten) {
  // While Ctrl is held, true for each letter, even one without a function and on release, so that
  // it is not typed.
  if (!kw.strgtaste || taste < TASTE_A || taste > TASTE_A + 25) return false;
  const int mutter = element(kw.fokus).mutter;
  const int n = kwElementtyp_lesen(mutter) == KW_TEXTBOX ? mutter : kw.fokus;
  const Elementart& art = *element(n).art;
  if (unten && taste == TASTE_A && art.auswaehlen) art.auswaehlen(n);
  if (unten && taste == TASTE_C && art.kopieren) art.kopieren(n);
  if (unten && taste == TASTE_V && art.einfuegen) art.einfuegen(n);
  return true;
}

void entry_taste(int taste, int unten) {
  if (taste == TASTE_STRG) {
    kw.strgtaste = unten;
    if (!unten) kw.shifttaste = 0;
  } else if (!ablage_taste(taste, unten)) {
    // AltGr can arrive as Ctrl and then Alt; without this, its letters would be swallowed as
    // shortcuts.
    if (taste == TASTE_ALT) kw.strgtaste = 0;
    const Elementart& art = *element(kw.fokus).art;
    if (art.taste) art.taste(kw.fokus, unten ? taste : taste + 256);
    if (!unten && taste == TASTE_SHIFT) kw.shifttaste = 0;
  }
}

}  // namespace

void kwWindowsMausevent(int x, int y, int code, int unten) {
  Mausevent e{code, code, 0, x, y};
  const bool taste = code >= MAUS_LINKS && code <= MAUS_RECHTS;
  if (code == MAUS_BEWEGT) e.ereignis = MAUS_ZIEHEN;
  if (taste) {
    e.ereignis = unten ? MAUS_DRUECKEN : MAUS_LOSLASSEN;
    // A code above the buttons, such as one kept from an event without a button, would make the
    // test for 0 fail and this press would not count as the first.
    if (kw.maustaste > MAUS_RECHTS) kw.maustaste = 0;
    // Of several buttons the first one counts, until it is let go.
    if (unten && kw.maustaste == 0) {
      kw.maustaste = code;
      // What was held before has missed its release.
      if (const int n = std::exchange(kw.ziehend, 0)) uebergeben(n, {MAUS_LOSLASSEN, code, 0, x, y});
    } else if (!unten && kw.maustaste == code) {
      kw.maustaste = 0;
    }
  } else if (code != MAUS_BEWEGT) {
    kw.maustaste = code;
  }
  e.gehalten = kw.maustaste;
  kwMausevent_ausfuehren(kw.startelement, e);
}

// For an n other than the start element only the widgets below n are asked, past any drag or
// popup. The position is stored first because kwWindowsKeyevent tests it later.
int kwMausevent_ausfuehren(int n, Mausevent e) {
  kw.mausx = e.x;
  kw.mausy = e.y;
  int verbraucher;
  if (n != kw.startelement)
    verbraucher = kette_treffen(kwElementtochter_lesen(n), e);
  else if (kw.ziehend && e.ereignis == MAUS_LOSLASSEN)
    verbraucher = fenster_treffen(e);  // also when a popup came meanwhile
  else if (kw.menuitem)
    verbraucher = popup_treffen(e);
  else if (kw.comboitem)
    verbraucher = liste_treffen(e);
  else
    verbraucher = fenster_treffen(e);
  tooltip_pruefen(verbraucher, e);
  return verbraucher;
}

int radweg(const Mausevent& e) {
  constexpr int reihen_je_raste = 3;
  return e.taste == MAUS_RAD_VOR ? -reihen_je_raste : e.taste == MAUS_RAD_ZURUECK ? reihen_je_raste : 0;
}

void kwPopup_schliessen() {
  // popupwurzel reads kw.menuitem, so hiding comes before clearing. The list is the other way
  // round: it must be cleared before it is redrawn as closed.
  if (kw.menuitem) kwElement_Toechter_ausblenden(popupwurzel());
  kw.menuitem = 0;
  const int liste = std::exchange(kw.comboitem, 0);
  if (liste) kwElement_Toechter_ausblenden(liste);
  if (liste && kwElement_angezeigt(liste)) kwElement_zeichnen(liste);  // no longer pressed
  kwDecke_aendern();
}

void fokus_aendern(int n) {
  const int vorher = std::exchange(kw.fokus, n);
  if (vorher == 0 || vorher == n) return;
  // Once the focus has left the entry, the release of Ctrl may no longer reach entry_taste; a
  // state left set would turn letters in the next entry into shortcuts.
  kw.strgtaste = 0;
  if (element(vorher).art->fokus_verloren) element(vorher).art->fokus_verloren(vorher);
}

void besuch_aendern(int n) {
  const int vorher = std::exchange(kw.besuch, n);
  if (vorher && vorher != n && element(vorher).zustand == KW_BESUCHT) uebergeben(vorher, {MAUS_VERLASSEN, 0, 0, 0, 0});
}

void kwWindowsKeyevent(int taste, int unten) {
  if (taste >= TASTE_NUM0 && taste <= TASTE_NUM0 + 9) taste += TASTE_0 - TASTE_NUM0;
  if (taste == TASTE_NUM_PUNKT) taste = TASTE_PUNKT;
  if (taste == TASTE_ESC && unten && (kw.menuitem || kw.comboitem)) {
    kwPopup_schliessen();
    return fokus_aendern(0);
  }
  if (kwElementtyp_lesen(kw.fokus) == KW_ENTRY) return entry_taste(taste, unten);
  const bool ueber_ansicht =
      kw.openglfenster && trifft(kwElementposition_bestimmen(kw.openglfenster), {0, 0, 0, kw.mausx, kw.mausy});
  if (ueber_ansicht) {
    // Over the view Ctrl counts as 2, and any release sets 0, whichever key it was.
    kw.shifttaste = !unten ? 0 : taste == TASTE_SHIFT ? 1 : taste == TASTE_STRG ? 2 : 0;
  } else if (!unten || (kw.fokus && kw.fokus != kw.openglfenster)) {
    kw.shifttaste = 0;
  }
}

}  // namespace korvex
