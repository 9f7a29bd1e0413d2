/*
 * Draws trees of items and answers the mouse in them. No row's position is stored: durchgehen
 * walks the open branches and counts out a place for each item, and zeile_bestimmen derives the
 * parts of a row from it. Measuring, drawing and finding the row under the mouse share these two,
 * so they agree on where things are. The state lies in the words of the elements, the items' own
 * and the tree's AKTIV. The setters for items only write it; kwTreeview_Update then measures the
 * tree, arranges its container and draws.
 */
#include "toolkit/baum.h"

#include <algorithm>
#include <optional>

#include "toolkit/ansicht.h"
#include "toolkit/container.h"
#include "toolkit/farben.h"
#include "toolkit/pixmap.h"
#include "toolkit/routing.h"
#include "toolkit/zeichnen.h"

namespace korvex {

namespace {

enum { AKTIV };  // of a tree: the item that was chosen last
// Indices into the words of an item. AUFGEKLAPPT has the same index as AKTIV, which does no harm
// since that one belongs to the tree's element.
enum Itemwort { AUFGEKLAPPT, CHECKBOX, BILD, GRAU };

constexpr int einzug = 40;
constexpr int mitte = 8;     // of a row, where the lines meet
constexpr int textrand = 2;  // the active item's colour reaches this far around its text
constexpr int linienfarbe = 0x9AA2AE;

// A row and where its parts begin. Only an item with daughters has an expander, only one without them a picture.
//
//   [+]-[x] Text          x: the expander      [x] <picture> Text
struct Zeile {
  int n, x, y;
  bool aeste, kasten;
  int kasten_x, bild_x, text_x;

  int ende() const { return text_x + kwTextbreite(element(n).text); }
};

// Each part starts where the one before it ends. With daughters and a check box, the box is at x +
// texthoehe + 6 and the text at x + 2 * texthoehe + 10; with neither, box and picture both start
// at x and the text follows the picture's width.
Zeile zeile_bestimmen(int n, int x, int y) {
  constexpr int hinter_expander = texthoehe + 4, kasten_hinter_expander = texthoehe + 6, hinter_kasten = texthoehe + 4;
  const bool aeste = kwElementtochter_lesen(n) != 0, kasten = element(n).wort[CHECKBOX] != CHECKBOX_KEINE;
  const int kasten_x = aeste ? x + kasten_hinter_expander : x;
  const int bild_x = kasten ? kasten_x + hinter_kasten : aeste ? x + hinter_expander : x;
  // An item with daughters never shows its picture, so a picture set for it must not push the text
  // aside.
  const int bild = aeste ? 0 : kwPixmapbreite_lesen(kwElementverweis_lesen(n, BILD));
  return {n, x, y, aeste, kasten, kasten_x, bild_x, bild_x + bild};
}

// Visits the rows below `ast` from the top down, until aufgabe(item, x, y, top of its branch) returns false.
template <class Aufgabe>
bool durchgehen(int ast, int x, int& y, const Aufgabe& aufgabe) {
  // The first daughter's y, handed to all her sisters: their connecting lines start there.
  const int beginn = y;
  for (int t = kwElementtochter_lesen(ast); t; t = kwElementschwester_lesen(t)) {
    if (!aufgabe(t, x, y, beginn)) return false;
    y += reihenhoehe;
    // y is shared by all levels. An open A with one daughter B, followed by a sister C, gives rows
    // 0, 1 and 2, and y ends three rows down. A false from any depth ends the whole walk.
    if (element(t).wort[AUFGEKLAPPT] && !durchgehen(t, x + einzug, y, aufgabe)) return false;
  }
  return true;
}

// Starts at 0, 0, so the final y is the height and the furthest row end the width. Daughters of
// closed items do not count, and a tree without items becomes 0 by 0.
void kwTreeview_Groesse_bestimmen(int n) {
  int breite = 0, hoehe = 0;
  durchgehen(n, 0, hoehe, [&breite](int t, int x, int y, int) {
    breite = std::max(breite, zeile_bestimmen(t, x, y).ende() + textrand);
    return true;
  });
  element(n).breite = breite;
  element(n).hoehe = hoehe;
}

void pixmap_zeichnen(const char* name, int x, int y) { kwPixmap_zeichnen(kwElementnummer_suchen(KW_PIXMAP, name), x, y); }

void linien_zeichnen(const Zeile& z, int wurzel_x, int ast_y) {
  // Measured from the mother's x, which is z.x - einzug, so that all her daughters share one
  // upright line.
  const int y = z.y + mitte, stamm = z.x - einzug + 2 * texthoehe - 2;
  kwVordergrund(linienfarbe);
  kwLinieneigenschaften(1);
  // Items directly below the tree have no mother item to be joined to. Each other row draws the
  // upright line from the top of its branch down to its own middle, so the line also passes the
  // open branches of sisters in between.
  if (z.x > wurzel_x) {
    kwLinie(stamm, ast_y, stamm, y);
    kwLinie(stamm, y, z.x - 3, y);
  }
  if (z.aeste && z.kasten) kwLinie(z.x + 12, y, z.x + 17, y);
}

void zeile_zeichnen(const Zeile& z, const Zeichnung& flaeche, bool aktiv) {
  constexpr const char* kaesten[][2] = {{"Checkbox_ohne", "Checkbox_mit"},
                                        {"Checkbutton_ohne_inaktiv", "Checkbutton_mit_inaktiv"}};
  const Element& e = element(z.n);
  if (z.aeste) pixmap_zeichnen(e.wort[AUFGEKLAPPT] ? "Minus" : "Plus", z.x, z.y + 4);
  // First index: greyed or not; second: ticked or not.
  if (z.kasten) pixmap_zeichnen(kaesten[e.wort[GRAU] != 0][e.wort[CHECKBOX] == CHECKBOX_MIT], z.kasten_x, z.y + 2);
  if (!z.aeste) kwPixmap_zeichnen(kwElementverweis_lesen(z.n, BILD), z.bild_x, z.y);
  const int links = std::max(z.text_x - textrand, flaeche.links);  // what is outside the tree is not drawn anew with it
  // The width is counted from the clipped left side, so the right end stays put: a text from 10 to
  // 60 with the visible part starting at 20 gives 62 - 20 = 42.
  if (aktiv) kwFlaeche(FARBE_AUSWAHL, links, z.y, z.ende() + textrand - links, reihenhoehe - 1);
  if (e.wort[GRAU]) kwTexthintergrund(textgrau);
  kwVordergrund(aktiv ? FARBE_WEISS : FARBE_SCHWARZ);
  kwText_zeichnen(z.text_x, z.y + texthoehe + 1, e.text, flaeche.links, flaeche.rechts);
}

// Rows that do not fit as a whole are left out, here and for the mouse.
void kwTreeview_zeichnen(int n) {
  const Zeichnung flaeche(n);
  if (!flaeche.sichtbar) return;
  const int aktiv = kwElementverweis_lesen(n, AKTIV);
  // The visible part is cleared in the mother's colour first, otherwise rows that have moved or
  // closed would remain.
  kwFlaeche(element(element(n).mutter).farbe, flaeche.links, flaeche.oben, flaeche.rechts - flaeche.links,
            flaeche.unten - flaeche.oben);
  int zeile_y = flaeche.y;
  durchgehen(n, flaeche.x, zeile_y, [&](int t, int x, int y, int ast_y) {
    // Rows only go downwards, so the first one that does not fit ends the walk. One above the
    // visible part is merely skipped, as later ones may still be seen.
    if (y + texthoehe > flaeche.unten) return false;
    if (y < flaeche.oben) return true;
    const Zeile z = zeile_bestimmen(t, x, y);
    linien_zeichnen(z, flaeche.x, ast_y);
    zeile_zeichnen(z, flaeche, t == aktiv);
    return true;
  });
}

// Gives the row in the mouse's coordinates, or nothing above the first row, below the last one or
// on a row that is not drawn. The limits have to match those in kwTreeview_zeichnen.
std::optional<Zeile> zeile_bei(int n, int maus_y) {
  const Zeichnung flaeche(n);
  std::optional<Zeile> gefunden;
  int zeile_y = flaeche.y;
  durchgehen(n, flaeche.x, zeile_y, [&](int t, int x, int y, int) {
    if (y > maus_y || y + texthoehe > flaeche.unten) return false;
    if (maus_y < y + reihenhoehe && y >= flaeche.oben) gefunden = zeile_bestimmen(t, x, y);
    return true;
  });
  return gefunden;
}

// The container whose bars follow the tree's size.
int umgebung(int n) {
  // One direction is enough: a container counts as scrolling unless both words are -1.
  const auto scrollt = [](const Element& e) {
    return e.typ == KW_CONTAINER && (e.wort[SCROLL_X] != -1 || e.wort[SCROLL_Y] != -1);
  };
  int m = element(n).mutter;
  while (m && !scrollt(element(m))) m = element(m).mutter;
  // Without a scrolling container further up, the direct mother serves; this is 0 if there is
  // none.
  return m ? m : element(n).mutter;
}

// Draws the surroundings instead of the tree alone, because a tree that has shrunk leaves ground
// uncovered and the bars change with it.
void container_zeichnen(int n) {
  const int m = umgebung(n);
  if (m && kwElement_angezeigt(n)) kwElement_zeichnen(m);
}

// The order matters: the container can only be arranged by the new size once it is measured, and
// drawn once it is arranged.
void neu_anordnen(int n) {
  kwTreeview_Groesse_bestimmen(n);
  if (const int m = element(n).mutter; kwElementtyp_lesen(m) == KW_CONTAINER) kwContainer_Toechter_anordnen(m);
  container_zeichnen(n);
}

void ankreuzen(int n, int item) {
  Element& e = element(item);
  // A greyed box keeps its state, yet the application is still called, with the unchanged value.
  // Otherwise a box without a tick gets one and the callback receives CHECKBOX_MIT.
  if (!e.wort[GRAU]) e.wort[CHECKBOX] = e.wort[CHECKBOX] == CHECKBOX_OHNE ? CHECKBOX_MIT : CHECKBOX_OHNE;
  kwElement_zeichnen(n);
  kwRueckruf(item, kwRueckrufe.kwUserTreeviewItem_Checkevent, e.wort[CHECKBOX]);
}

// A menu that the application opens now stands beside the item.
void auswaehlen(int n, const Zeile& z, const Mausevent& e) {
  kw.mausx = z.ende() + 5;
  kw.mausy = z.y + texthoehe / 2;
  // The choice is stored and drawn before the callback, so the colour has already moved while the
  // application answers. The event passed on still holds the pointer's real position.
  element(n).wort[AKTIV] = z.n;
  kwElement_zeichnen(n);
  kwRueckruf(z.n, kwRueckrufe.kwUserTreeviewItem_Mausevent, e);
}

// Tests the parts from left to right. With daughters, the first 12 pixels open or close the item;
// 15 pixels from kasten_x tick the box. The gaps, the picture and the text choose the item, while
// presses in the indentation or behind the text do nothing.
void druecken(int n, const Mausevent& e) {
  constexpr int expander = 12, kasten = 15;  // a little more than what is to be seen
  const std::optional<Zeile> z = zeile_bei(n, e.y);
  if (!z || e.x < z->x) return;
  if (z->aeste && e.x < z->x + expander) {
    // Relies on the word being 0 or 1, which kwTreeviewItem_Expandieren_setzen ensures.
    element(z->n).wort[AUFGEKLAPPT] ^= 1;
    neu_anordnen(n);
  } else if (z->kasten && e.x >= z->kasten_x && e.x < z->kasten_x + kasten) {
    ankreuzen(n, z->n);
  } else if (e.x <= z->ende() + textrand) {
    auswaehlen(n, *z, e);
  }
}

int kwTreeViewMausevent_ausfuehren(int n, Mausevent e) {
  if (e.ereignis == MAUS_ZIEHEN) besuch_aendern(n);
  if (e.ereignis == MAUS_DRUECKEN) {
    fokus_aendern(n);
    druecken(n, e);
  }
  return n;
}

constexpr Elementart treeviewart = {.typ = KW_TREEVIEW,
                                    .zeichnen = kwTreeview_zeichnen,
                                    .maus = kwTreeViewMausevent_ausfuehren,
                                    .anordnen = kwTreeview_Groesse_bestimmen,
                                    .verweise = 1u << AKTIV};
// A bit for each word that holds an element's number: BILD is word 2, so the mask is 4.
constexpr Elementart treeviewitemart = {.typ = KW_TREEVIEWITEM, .verweise = 1u << BILD};

Element* item(std::string_view name) { return kwElement_suchen(KW_TREEVIEWITEM, name); }
// An unknown name reads as 0, which for the check box is the same as CHECKBOX_KEINE.
int itemwort(std::string_view name, Itemwort wort) {
  const Element* e = item(name);
  return e ? e->wort[wort] : 0;
}
void itemwort_setzen(std::string_view name, Itemwort wort, int wert) {
  if (Element* e = item(name)) e->wort[wort] = wert;
}

// The application asks for one daughter after the other, of which there may be thousands.
const std::vector<int>& toechter(int n) {
  // Remembers the daughters of the item asked for last. While the item and the change counter are
  // the same, a thousand questions walk the chain of sisters once instead of a thousand times. The
  // reference is to this one list, so a call for another item overwrites it.
  static std::vector<int> liste;
  static int item = 0, stand = -1;
  if (n == item && stand == kwElementaenderungen_lesen()) return liste;
  item = n;
  stand = kwElementaenderungen_lesen();
  liste.clear();
  for (int t = kwElementtochter_lesen(n); t; t = kwElementschwester_lesen(t)) liste.push_back(t);
  return liste;
}

// `was` picks the member to hand out, name or text. An unknown item leaves the caller's text
// untouched; a number below 1 or above the count gives an empty one.
void tochter_ausgeben(std::string_view name, int nummer, char* text, std::string Element::*was) {
  const int n = kwElementnummer_suchen(KW_TREEVIEWITEM, name);
  if (!n) return;
  const bool vorhanden = nummer >= 1 && nummer <= static_cast<int>(toechter(n).size());
  kwText_ausgeben(vorhanden ? element(toechter(n)[nummer - 1]).*was : "", text);
}

}  // namespace

int kwTreeview_erzeugen(std::string_view name, std::string_view mutter) {
  const int n = kwElement_erzeugen(treeviewart, name, mutter);
  if (const int m = element(n).mutter) {
    const Rechteck r = kwElementposition_bestimmen(m);
    // Fills the mother for now; the first measuring replaces width and height by those of the
    // rows.
    kwElementposition_schreiben(n, 0, 0, r.breite, r.hoehe);
  }
  return n;
}

void kwTreeview_Update(std::string_view name) {
  if (const int n = kwElementnummer_suchen(KW_TREEVIEW, name)) neu_anordnen(n);
}

int kwTreeviewItem_erzeugen(std::string_view name, std::string_view mutter) {
  return kwElement_erzeugen(treeviewitemart, name, mutter);
}

void kwTreeviewItem_Text_setzen(std::string_view name, std::string_view text) {
  kwElement_Text_setzen(KW_TREEVIEWITEM, name, text);
}
void kwTreeviewItem_Text_lesen(std::string_view name, char* text) { kwElement_Text_lesen(KW_TREEVIEWITEM, name, text); }
void kwTreeviewItem_Schriftfarbe_setzen(std::string_view name, int grau) { itemwort_setzen(name, GRAU, grau); }
int kwTreeviewItem_Schriftfarbe_lesen(std::string_view name) { return itemwort(name, GRAU); }
void kwTreeviewItem_Expandieren_setzen(std::string_view name, int flag) { itemwort_setzen(name, AUFGEKLAPPT, flag != 0); }
void kwTreeviewItem_Checkbox_setzen(std::string_view name, int zustand) { itemwort_setzen(name, CHECKBOX, zustand); }
int kwTreeviewItem_Checkbox_lesen(std::string_view name) { return itemwort(name, CHECKBOX); }
void kwTreeviewItem_Pixmap_setzen(std::string_view name, std::string_view pixmap) {
  // The name is looked up here and only the number kept, so the pixmap has to exist before this
  // call.
  itemwort_setzen(name, BILD, kwElementnummer_suchen(KW_PIXMAP, pixmap));
}

// Counts direct daughters only, whether the item is open or not; 0 also stands for an unknown
// name.
int kwTreeviewItem_Toechteranzahl(std::string_view name) {
  const int n = kwElementnummer_suchen(KW_TREEVIEWITEM, name);
  return n ? static_cast<int>(toechter(n).size()) : 0;
}

void kwTreeviewItem_Tochtername(std::string_view name, int nummer, char* text) {
  tochter_ausgeben(name, nummer, text, &Element::name);
}
void kwTreeviewItem_Tochtertext(std::string_view name, int nummer, char* text) {
  tochter_ausgeben(name, nummer, text, &Element::text);
}

// Climbs from the item to its tree and draws without measuring. A longer text or an opened branch
// therefore needs kwTreeview_Update.
void kwTreeviewItem_Update(std::string_view name) {
  int n = kwElementnummer_suchen(KW_TREEVIEWITEM, name);
  while (kwElementtyp_lesen(n) == KW_TREEVIEWITEM) n = element(n).mutter;
  if (kwElementtyp_lesen(n) == KW_TREEVIEW) container_zeichnen(n);
}

}  // namespace korvex
