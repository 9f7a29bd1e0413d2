/*
 * Keeps a canvas as a list of drawing commands. A call such as kwPaint_Linie paints nothing:
 * hinzufuegen appends an item as a daughter of the canvas, with the colour and line width set at
 * that moment. A redraw then runs through the daughters and paints them, turning canvas
 * coordinates, whose y grows upwards from the lower left corner, into window coordinates. So the
 * application sets colour and width first, adds items, and calls kwPaint_Update to have them
 * shown. The functions at the end cut lines and rectangles to a given size and solve two
 * equations; they touch no canvas.
 */
#include "toolkit/leinwand.h"

#include <algorithm>
#include <utility>

#include "platform/fenster.h"
#include "toolkit/farben.h"
#include "toolkit/pixmap.h"
#include "toolkit/zeichnen.h"

namespace korvex {

namespace {

enum { ZAEHLER, FARBE, DICKE };                  // words of a canvas
enum { FORM, ITEMDICKE, GEFUELLT, ITEMPIXMAP };  // words of an item; its places, sizes and angles are its `daten`
enum Form { LINIE = 2, RECHTECK = 3, DREIECK = 4, VIERECK = 5, BOGEN = 6, TEXT = 11, PIXMAP = 21 };

// Where the canvas stands in the window.
struct Ort {
  // `unten` is the window's y of the canvas's y = 0. With the canvas at y = 100 and 50 high it is
  // 150, and y(50) gives 100, the upper edge.
  int links, unten;
  Rechteck r;

  int x(int wert) const { return links + wert; }
  int y(int wert) const { return unten - wert; }
};

// Items have no `zeichnen` of their own: their canvas paints them. The bit marks the one word that
// holds a widget number.
constexpr Elementart itemart = {.typ = KW_PAINTITEM, .verweise = 1u << ITEMPIXMAP};

void vieleck_zeichnen(const Element& i, const Ort& o) {
  std::vector<int> punkte;
  for (std::size_t k = 0; k < i.daten.size(); k += 2) punkte.insert(punkte.end(), {o.x(i.daten[k]), o.y(i.daten[k + 1])});
  if (i.wort[GEFUELLT]) kwVieleck(punkte);
  const std::size_t n = punkte.size();
  // The remainder closes the outline: for a triangle n is 6, and the side from k = 4 ends at
  // points 0 and 1. It is drawn around a filled shape too.
  for (std::size_t k = 0; k < n; k += 2) kwLinie(punkte[k], punkte[k + 1], punkte[(k + 2) % n], punkte[(k + 3) % n]);
}

// On white, and only where it fits between the upper and the lower edge.
void text_zeichnen(const Element& i, const Ort& o) {
  const int y = o.y(i.daten[1] + texthoehe), rechts = o.r.x + o.r.breite;
  int x = o.x(i.daten[0]);
  // The given y is the bottom line of the text, so a negative one is refused here, and so is one
  // less than 14 points below the upper edge.
  if (x < o.r.x || y < o.r.y || y + texthoehe > o.unten) return;
  std::string text = i.text;
  const int breite = kwTextlaenge_anpassen(text, x, x, rechts) - x;
  kwVordergrund(FARBE_WEISS);
  kwViereck(1, x, y, breite, texthoehe);
  kwVordergrund(i.farbe);
  kwString(x, y + texthoehe - 2, text);
}

// Reads `daten` by fixed places without looking at its size: each form needs exactly the order and
// number of values that its kwPaint function passes to hinzufuegen.
void item_zeichnen(int n, const Ort& o) {
  const Element& i = element(n);
  const std::vector<int>& d = i.daten;
  const int gefuellt = i.wort[GEFUELLT], pixmap = kwElementverweis_lesen(n, ITEMPIXMAP);
  kwVordergrund(i.farbe);
  kwLinieneigenschaften(i.wort[ITEMDICKE]);
  switch (i.wort[FORM]) {
    case LINIE: return kwLinie(o.x(d[0]), o.y(d[1]), o.x(d[2]), o.y(d[3]));
    // The item's y is the lower edge, but window y grows downwards: the height is taken off to get
    // the upper one. The picture below does the same.
    case RECHTECK: return kwViereck(gefuellt, o.x(d[0]), o.y(d[1]) - d[3], d[2], d[3]);
    case DREIECK:
    case VIERECK: return vieleck_zeichnen(i, o);
    case BOGEN:
      // Stored is the centre; taking off the radius gives the upper left corner of the circle's
      // square.
      return kwKreisbogen(gefuellt, o.x(d[0]) - d[2], o.y(d[1]) - d[2], d[2], static_cast<float>(d[3]), static_cast<float>(d[4]));
    case TEXT: return text_zeichnen(i, o);
    case PIXMAP: return kwPixmap_zeichnen(pixmap, o.x(d[0]), o.y(d[1]) - kwPixmaphoehe_lesen(pixmap));
  }
}

void kwPaint_zeichnen(int n) {
  const Zeichnung z(n);
  if (!z.sichtbar) return;
  // Like an outline, the canvas reaches one point beyond its size: there lies y = 0. What is drawn further out is cut off,
  // because nothing would ever wipe it away.
  const Rechteck flaeche{z.x, z.y, z.breite + 1, z.hoehe + 1};
  schirm().ausschnitt = schnittmenge(schirm().ausschnitt, flaeche);
  kwVordergrund(FARBE_WEISS);
  kwViereck(1, flaeche.x, flaeche.y, flaeche.breite, flaeche.hoehe);
  const Ort o{z.x, z.y + element(n).hoehe, {z.x, z.y, z.breite, z.hoehe}};
  // New items stand last, so later ones cover earlier ones.
  for (int t = kwElementtochter_lesen(n); t; t = kwElementschwester_lesen(t)) item_zeichnen(t, o);
  // The items leave their own line width behind; whatever is drawn next expects 1.
  kwLinieneigenschaften(1);
}

constexpr Elementart paintart = {.typ = KW_PAINT, .zeichnen = kwPaint_zeichnen};

// Adds something in the present colour and line width. The canvas counts what was ever drawn on it.
Element* hinzufuegen(std::string_view name, Form form, const char* itemname, int gefuellt, std::vector<int> daten) {
  const int n = kwElementnummer_suchen(KW_PAINT, name);
  if (n == 0) return nullptr;
  Element& leinwand = element(n);
  // All forms share one counter, which keeps names apart even where two forms use the same prefix.
  // `leinwand` is still used after the creation, which relies on the store keeping references
  // valid.
  Element& item = element(kwElement_einfuegen(itemart, itemname + std::to_string(++leinwand.wort[ZAEHLER]), n));
  item.farbe = leinwand.wort[FARBE];
  item.wort[FORM] = form;
  item.wort[ITEMDICKE] = leinwand.wort[DICKE];
  item.wort[GEFUELLT] = gefuellt;
  item.daten = std::move(daten);
  return &item;
}

struct Punkt {
  int x, y;
};

// Leaves of the line what is on the near side of x = grenze, or of y = grenze. Both ends beyond it: false.
bool linie_schneiden(Punkt& a, Punkt& b, int Punkt::*laengs, int Punkt::*quer, int grenze, bool kleiner) {
  const auto jenseits = [=](const Punkt& p) { return kleiner ? p.*laengs > grenze : p.*laengs < grenze; };
  if (jenseits(a) && jenseits(b)) return false;
  // At most one end is moved, since not both lie beyond; that also keeps the divisor from being 0.
  // From (-10,0) to (30,40) with the limit x = 0 the share is 10/40, so the first end becomes
  // (0,10). Fractions are dropped.
  for (auto [ende, anderes] : {std::pair(&a, &b), {&b, &a}}) {
    if (!jenseits(*ende)) continue;
    const double anteil = (1. * grenze - ende->*laengs) / (1. * anderes->*laengs - ende->*laengs);
    ende->*quer = static_cast<int>(ende->*quer + anteil * (1. * anderes->*quer - ende->*quer));
    ende->*laengs = grenze;
  }
  return true;
}

bool strecke_anpassen(int grenze, int* anfang, int* laenge) {
  // The end is fixed before the start moves. With limit 100, start -20 and length 50 it is 30,
  // which leaves start 0 and length 30. A stretch wholly outside gets a length of 0 or less.
  const int ende = std::min(*anfang + *laenge, grenze);
  *anfang = std::max(*anfang, 0);
  *laenge = ende - *anfang;
  return *laenge > 0;
}

}  // namespace

int kwPaint_erzeugen(std::string_view name, std::string_view mutter) {
  const int n = kwElement_erzeugen(paintart, name, mutter);
  // Replaces the default size of 10 x 10: a canvas has no extent until kwPaint_Abmessungen_setzen.
  kwElementposition_schreiben(n, 0, 0, 0, 0);
  return n;
}

void kwPaint_Abmessungen_setzen(std::string_view name, int x, int y, int breite, int hoehe) {
  kwElement_Abmessungen_setzen(KW_PAINT, name, x, y, breite, hoehe);
}
void kwPaint_Hintergrundfarbe_setzen(std::string_view name, int rot, int gruen, int blau) {
  kwElement_Farbe_setzen(KW_PAINT, name, rot, gruen, blau);
}
void kwPaint_Farbe_setzen(std::string_view name, int rot, int gruen, int blau) {
  // Kept in a word of the canvas and copied into items added from now on; those already there keep
  // their colour.
  if (Element* e = kwElement_suchen(KW_PAINT, name)) e->wort[FARBE] = kwElementfarbe_setzen(rot, gruen, blau);
}
void kwPaint_Linienstaerke_setzen(std::string_view name, int dicke) {
  if (Element* e = kwElement_suchen(KW_PAINT, name)) e->wort[DICKE] = dicke;
}

void kwPaint_Linie(std::string_view name, int x1, int y1, int x2, int y2) {
  hinzufuegen(name, LINIE, "Linie_", 0, {x1, y1, x2, y2});
}
void kwPaint_Rechteck(std::string_view name, int gefuellt, int x, int y, int breite, int hoehe) {
  hinzufuegen(name, RECHTECK, "Rechteck_", gefuellt, {x, y, breite, hoehe});
}
void kwPaint_Dreieck(std::string_view name, int gefuellt, int x1, int y1, int x2, int y2, int x3, int y3) {
  hinzufuegen(name, DREIECK, "Dreieck_", gefuellt, {x1, y1, x2, y2, x3, y3});
}
void kwPaint_Viereck(std::string_view name, int gefuellt, int x1, int y1, int x2, int y2, int x3, int y3, int x4, int y4) {
  hinzufuegen(name, VIERECK, "Viereck_", gefuellt, {x1, y1, x2, y2, x3, y3, x4, y4});
}
void kwPaint_Kreisbogen(std::string_view name, int gefuellt, int x, int y, int radius, int von, int bis) {
  hinzufuegen(name, BOGEN, "Viereck_", gefuellt, {x, y, radius, von, bis});
}
void kwPaint_Kreis(std::string_view name, int gefuellt, int x, int y, int radius) {
  kwPaint_Kreisbogen(name, gefuellt, x, y, radius, 0, 360);
}
void kwPaint_Text(std::string_view name, std::string_view text, int x, int y) {
  if (Element* item = hinzufuegen(name, TEXT, "Pixmap_", 0, {x, y})) kwText_speichern(item->text, text);
}
void kwPaint_Pixmap(std::string_view name, std::string_view pixmap, int x, int y) {
  // Looked up first, so that an unknown pixmap adds no item.
  const int p = kwElementnummer_suchen(KW_PIXMAP, pixmap);
  Element* item = p ? hinzufuegen(name, PIXMAP, "Pixmap_", 0, {x, y}) : nullptr;
  if (item) item->wort[ITEMPIXMAP] = p;
}

void kwPaint_Update(std::string_view name) {
  const int n = kwElementnummer_suchen(KW_PAINT, name);
  // The redraw starts at the mother, not at the canvas itself; a hidden canvas causes none.
  if (n && kwElement_angezeigt(n)) kwZeichnen(element(n).mutter);
}

void kwPaint_Loeschen(std::string_view name) {
  // Only the items go; the canvas stays, with its counter, colour and line width.
  if (const int n = kwElementnummer_suchen(KW_PAINT, name)) kwElementnummer_loeschen(n, 1);
  kwPaint_Update(name);
}

int kwPaint_Linie_anpassen(int breite, int hoehe, int* x1, int* y1, int* x2, int* y2) {
  Punkt a{*x1, *y1}, b{*x2, *y2};
  // Each cut works on what the one before left, and the first that leaves nothing ends the chain.
  // The ends are written back even then, partly cut, so they mean something only when the result
  // is 1. Points on the limits themselves count as inside.
  const bool bleibt =
      linie_schneiden(a, b, &Punkt::x, &Punkt::y, 0, false) && linie_schneiden(a, b, &Punkt::x, &Punkt::y, breite, true) &&
      linie_schneiden(a, b, &Punkt::y, &Punkt::x, 0, false) && linie_schneiden(a, b, &Punkt::y, &Punkt::x, hoehe, true);
  *x1 = a.x, *y1 = a.y, *x2 = b.x, *y2 = b.y;
  return bleibt;
}

int kwPaint_Rechteck_anpassen(int breite, int hoehe, int* x, int* y, int* rechteckbreite, int* rechteckhoehe) {
  // When nothing is left in x, the values for y stay as they were.
  return strecke_anpassen(breite, x, rechteckbreite) && strecke_anpassen(hoehe, y, rechteckhoehe);
}

// Cramer's rule for k[0]*x + k[1]*y = k[2] and k[3]*x + k[4]*y = k[5]; the equations must be
// independent, because their determinant is the divisor. For 2x + y = 5 and x - y = 1 it is -3,
// giving x = 2 and y = 1. Any other order leaves `loesung` untouched.
void kwGleichungssystem(int ordnung, const float* k, float* loesung) {
  if (ordnung != 2) return;
  const float determinante = k[0] * k[4] - k[1] * k[3];
  loesung[0] = (k[2] * k[4] - k[1] * k[5]) / determinante;
  loesung[1] = (k[0] * k[5] - k[2] * k[3]) / determinante;
}

}  // namespace korvex
