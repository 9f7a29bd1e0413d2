/*
 * Draws and operates the widgets that hold others: it stacks their daughters, scrolls them under
 * one or two bars and lets a splitter be dragged. The state lies in the words of the element,
 * except for the place where the mouse took hold, which all containers share. The offsets
 * VERSATZ_X and VERSATZ_Y lead: kwContainer_zeichnen runs scrollen, which limits them and derives
 * the thumbs from them. A mouse event therefore sets words and leaves the rest to the redraw that
 * follows. A dragged splitter changes ZIEHLAGE, and SPLITTER_LAGE takes that value when the button
 * is let go.
 */
#include "toolkit/container.h"

#include <algorithm>
#include <cstdlib>
#include <utility>

#include "platform/decke.h"
#include "platform/fenster.h"
#include "toolkit/ansicht.h"
#include "toolkit/opengl.h"
#include "toolkit/routing.h"
#include "toolkit/zeichnen.h"

namespace korvex {

namespace {

// What is being done with the horizontal bar; with the vertical one 100 more.
enum Bedienung {
  // The vertical bar's codes run from 201 to 213, so a pressed vertical thumb is 204. Drawing and
  // dragging subtract 100 * richtung again and compare with the horizontal codes.
  DAUMEN_GEZOGEN = 101,
  PFEIL_ZURUECK = 102,
  PFEIL_VOR = 103,
  DAUMEN_GEDRUECKT = 104,
  BAHN_ZURUECK = 112,
  BAHN_VOR = 113,
  // The splitter's codes must stay above those of both bars, because the tests with < and >=
  // SPLITTER_GEDRUECKT tell the two apart.
  SPLITTER_GEDRUECKT = 301,
  SPLITTER_GEZOGEN = 302,
};

// Both arrow squares together, 34 points that the thumb can't use.
constexpr int pfeile = 2 * balkenbreite;
// The splitter moves once the pointer is at least this many points away from the anchor.
constexpr int splitterschritt = 5;
constexpr int kleinster_daumen = 14;

// What fills a window or two moves with the thumb, by these steps. A longer content moves by a row or a page, and its thumb
// follows the pointer.
constexpr int lang_ab = 2;       // windows
constexpr int schritt = 20;      // of the thumb, for a press on an arrow or the track
constexpr int ziehschritt = 26;  // the thumb follows the pointer in steps of at least this

constexpr int rot = 0xFF0000, orange = 0xFF6400, auswahl = 0x3399FF;
constexpr Pfad pfeilformen[2][2] = {
    // by direction of the bar, backward and forward, in the square at its end
    {{0x545F7E, 0, "M6.5 9 L11 4.5 L11 13.5"}, {0x545F7E, 0, "M10.5 9 L6 4.5 L6 13.5"}},
    {{0x545F7E, 0, "M9 6.5 L4.5 11 L13.5 11"}, {0x545F7E, 0, "M9 10.5 L4.5 6 L13.5 6"}},
};

int anker_x = 0, anker_y = 0;  // where the mouse took hold
int anker_versatz = 0;         // and how far the content was scrolled there

// One scroll bar. It is described along its length from the container's edge and across from the bar's own, so that
// both directions share everything.
//
//    |<| ....(===thumb===)....... |>|     across 0 to 17
//    0  17   17 + lage                    along
struct Balken {
  // It is also the index into pfeilformen and into the arrays of width and height.
  int richtung;  // 0 horizontal, 1 vertical
  Rechteck r;    // the container in the window
  int laenge;    // less the corner when both bars show
  int lage, daumen;
  int verdeckt;  // how much longer the content is

  // The free way of the thumb, that is the largest value lage can take.
  int bahn() const { return std::max(laenge - pfeile - daumen, 0); }
  bool langer_inhalt() const { return verdeckt + laenge > lang_ab * laenge; }
  // Turns a thumb position into a content offset. With 83 points of way and 200 hidden, position
  // 42 gives 42 * 200 / 83 = 101. The product is formed in long long, as it may exceed an int for
  // long content.
  int versatz(int bei) const { return bahn() > 0 ? static_cast<int>(static_cast<long long>(bei) * verdeckt / bahn()) : 0; }

  // a and la run along the bar, q and lq across it. Across, 0 lies 17 points before the lower or
  // the right edge of the container.
  void viereck(int gefuellt, int farbe, int a, int q, int la, int lq) const {
    kwVordergrund(farbe);
    if (richtung == 0)
      kwViereck(gefuellt, r.x + a, r.y + r.hoehe - balkenbreite + q, la, lq);
    else
      kwViereck(gefuellt, r.x + r.breite - balkenbreite + q, r.y + a, lq, la);
  }
};

// A word of -1 means that there is no such bar. A bar that exists but is hidden, because the
// content fits, still counts here.
bool scrollt(int n) { return element(n).wort[SCROLL_X] != -1 || element(n).wort[SCROLL_Y] != -1; }
bool geteilt(int n) { return element(n).wort[SPLITTER] == 1; }

// These three return references, so that callers can read and set either direction with the same
// code.
int& scrollwort(Element& e, int richtung) { return e.wort[richtung == 0 ? SCROLL_X : SCROLL_Y]; }
int& daumenwort(Element& e, int richtung) { return e.wort[richtung == 0 ? DAUMEN_X : DAUMEN_Y]; }
int& versatzwort(Element& e, int richtung) { return e.wort[richtung == 0 ? VERSATZ_X : VERSATZ_Y]; }

// Width and height of what the container holds.
std::array<int, 2> inhalt_messen(int n) {
  // Starting at 0 keeps the container's own corner in the measure: one daughter at x = 10 with a
  // width of 50 gives 60, not 50.
  int links = 0, oben = 0, rechts = 0, unten = 0;
  for (int t = kwElementtochter_lesen(n); t; t = kwElementschwester_lesen(t)) {
    if (element(t).zustand == KW_VERBORGEN || element(t).art->schwebend) continue;
    int x, y, breite, hoehe;
    kwElementposition_lesen(t, &x, &y, &breite, &hoehe);
    links = std::min(links, x), rechts = std::max(rechts, x + breite);
    oben = std::min(oben, y), unten = std::max(unten, y + hoehe);
  }
  const Element& e = element(n);
  // Stacked content gets two more gaps at its end. Daughters of height 20 and 20 with gap 10 reach
  // down to 60 and are measured as 80.
  return {rechts - links, unten - oben + (e.wort[ANORDNUNG] == 2 ? 2 * e.wort[ABSTAND] : 0)};
}

// Describes a bar from the words that scrollen set last, and measures the content anew.
Balken balken(int n, int richtung) {
  Element& e = element(n);
  const Rechteck r = kwElementposition_bestimmen(n);
  // The other bar shows when its thumb has a length. It then takes the corner, and this one is 17
  // points shorter, as in scrollen.
  const int ecke = daumenwort(e, 1 - richtung) > 0 ? balkenbreite : 0;
  const int laenge = (richtung == 0 ? r.breite : r.hoehe) - ecke;
  return {richtung, r, laenge, scrollwort(e, richtung), daumenwort(e, richtung), inhalt_messen(n)[richtung] - laenge};
}

void pfeil_zeichnen(const Balken& b, bool vor, bool gedrueckt) {
  const int kasten = vor ? b.laenge - 16 : 1;
  if (gedrueckt) {
    b.viereck(0, 0x737E8C, kasten, 1, 15, 15);
    b.viereck(1, 0xAECDF7, kasten + 1, 2, 13, 13);
  }
  const int anfang = vor ? b.laenge - balkenbreite : 0;
  const int x = b.r.x + (b.richtung == 0 ? anfang : b.r.breite - balkenbreite);
  const int y = b.r.y + (b.richtung == 0 ? b.r.hoehe - balkenbreite : anfang);
  bild_pfad(schirm(), x, y, pfeilformen[b.richtung][vor]);
}

void balken_zeichnen(const Balken& b, int bedienung) {
  if (b.daumen <= 0) return;
  // For the vertical bar 204 becomes 104. Codes of the other bar or of the splitter match none of
  // the cases below, so the bar is drawn at rest.
  const int zustand = bedienung - 100 * b.richtung;
  b.viereck(1, 0xEBEDEF, 0, 0, b.laenge, balkenbreite);
  b.viereck(1, b.richtung == 0 ? 0xF9F9F9 : 0xF7F7F7, 1, 1, b.laenge - 2, balkenbreite - 2);
  // lage counts from the end of the first arrow, hence the 17 points added here.
  const int von = b.lage + balkenbreite, bis = von + b.daumen;
  constexpr int rand = 0x5F6E93;
  b.viereck(1, zustand == DAUMEN_GEZOGEN ? rot : zustand == DAUMEN_GEDRUECKT ? orange : 0xC4C4C4, von + 1, 2, bis - von - 1, 14);
  for (const int q : {1, 16}) b.viereck(1, rand, von + 1, q, bis - von - 1, 1);
  for (const int a : {von, bis}) b.viereck(1, rand, a, 2, 1, 14);
  pfeil_zeichnen(b, false, zustand == PFEIL_ZURUECK);
  pfeil_zeichnen(b, true, zustand == PFEIL_VOR);
}

void balken_zeichnen(int n) {
  const Element& e = element(n);
  const Rechteck r = kwElementposition_bestimmen(n), vorher = schirm().ausschnitt;
  schirm().ausschnitt = schnittmenge(vorher, r);  // it may be smaller than its bars
  kwLinieneigenschaften(1);
  for (const int richtung : {0, 1}) balken_zeichnen(balken(n, richtung), e.wort[BEDIENUNG]);
  kwVordergrund(255, 255, 255);
  // With both bars shown, neither covers the corner between them, so it is painted here.
  if (e.wort[DAUMEN_X] > 0 && e.wort[DAUMEN_Y] > 0)
    kwViereck(1, r.x + r.breite - balkenbreite, r.y + r.hoehe - balkenbreite, balkenbreite, balkenbreite);
  // Without this, what is drawn next would still be cut off at this container.
  schirm().ausschnitt = vorher;
}

// As much of its track as there is to be seen of the content, 0 when that fits.
int daumenlaenge(int platz, int inhalt) {
  const int bahn = platz - pfeile;
  if (platz >= inhalt || bahn <= 0) return 0;
  // In a window of 200 with a content of 400, the track is 166 and the thumb 166 * 200.5 / 400 =
  // 83. A very long content still gets 14 points to take hold of, or the whole track if that is
  // shorter.
  return std::max(static_cast<int>(bahn * ((platz + 0.5f) / inhalt)), std::min(kleinster_daumen, bahn));
}

// Decides which bars show, how long their thumbs are and how far the daughters are moved.
void scrollen(int n) {
  Element& e = element(n);
  if (!scrollt(n)) return;
  kwContainer_Toechter_anordnen(n);
  const std::array<int, 2> inhalt = inhalt_messen(n);
  const Rechteck r = kwElementposition_bestimmen(n);
  std::array<int, 2> platz = {r.breite, r.hoehe};
  // One bar's appearance may make the other necessary.
  for (int durchlauf = 0; durchlauf < 3; ++durchlauf) {
    // For a window of 100 by 100 and a content of 90 by 150, the first pass shows the vertical bar
    // with a thumb of 44. That leaves a width of 83, so the second pass shows the horizontal one
    // too. The third shortens the vertical thumb to 27, as the height is now 83 as well.
    for (const int k : {0, 1}) daumenwort(e, k) = scrollwort(e, k) == -1 ? 0 : daumenlaenge(platz[k], inhalt[k]);
    platz = {r.breite - (e.wort[DAUMEN_Y] > 0 ? balkenbreite : 0), r.hoehe - (e.wort[DAUMEN_X] > 0 ? balkenbreite : 0)};
  }
  // How far the content is moved decides where the thumb is, so it stays where it is when it gets longer.
  for (const int k : {0, 1}) {
    const int bahn = platz[k] - pfeile - daumenwort(e, k), verdeckt = inhalt[k] - platz[k];
    const bool zeigt = daumenwort(e, k) > 0 && bahn > 0;
    int& versatz = versatzwort(e, k);
    // Without a visible bar the offset returns to 0, or content that fits again would stay
    // scrolled away with no means to bring it back.
    versatz = zeigt ? std::clamp(versatz, 0, verdeckt) : 0;
    // Rounded up, so that the thumb stands where it was put.
    const long long lage = zeigt ? (static_cast<long long>(versatz) * bahn + verdeckt - 1) / verdeckt : 0;
    // The -1 must survive, since it marks a bar that does not exist.
    if (scrollwort(e, k) != -1) scrollwort(e, k) = static_cast<int>(lage);
  }
}

void splitter_zeichnen(const Zeichnung& z, const Element& e) {
  if (e.wort[SPLITTER] == 1) kwFlaeche(e.farbe, z.x + e.wort[SPLITTER_LAGE], z.y, e.wort[SPLITTER_BREITE], z.hoehe);
}

// While it is moved, a bar shows where it would stand.
void gezogenen_splitter_zeichnen(int n) {
  const Element& e = element(n);
  // Any smaller code belongs to a scroll bar or means that nothing is being done.
  if (e.wort[BEDIENUNG] < SPLITTER_GEDRUECKT) return;
  const Rechteck c = kwElementposition_bestimmen(n), r{c.x + e.wort[ZIEHLAGE], c.y, e.wort[SPLITTER_BREITE], c.hoehe};
  decke_belegen(r);
  kwFlaeche(e.wort[BEDIENUNG] == SPLITTER_GEDRUECKT ? orange : rot, r.x, r.y, r.breite, r.hoehe);
  kwVordergrund(auswahl);
  kwLinieneigenschaften(1);
  kwViereck(0, r.x, r.y, r.breite - 1, r.hoehe - 1);
}

// A thin line with the corners left open.
void rahmen_zeichnen(const Zeichnung& z, int abstand) {
  if (abstand <= 0) return;
  const int x0 = z.x + abstand, y0 = z.y + abstand, x1 = z.x + z.breite - abstand, y1 = z.y + z.hoehe - abstand;
  kwVordergrund(213, 223, 229);
  for (const int y : {y0, y1}) kwLinie(x0 + 2, y, x1, y);
  for (const int x : {x0, x1 + 1}) kwLinie(x, y0 + 2, x, y1 - 1);
  // One point set inwards at each corner joins the shortened lines, which makes the corner look
  // round.
  for (const int x : {x0 + 1, x1})
    for (const int y : {y0 + 1, y1 - 1}) kwPunkt(x, y);
}

// Long content moves by a row for an arrow, and for the track by a page less one row, so that one
// row stays in view. Otherwise the thumb moves 20 points for both: from the top, with 83 points of
// way and 200 hidden, that is an offset of 20 * 200 / 83 = 48.
void rollen(Element& e, const Balken& b, bool vor, bool pfeil) {
  const int weg = pfeil ? reihenhoehe : b.laenge - reihenhoehe, daumenweg = vor ? schritt : -schritt;
  int& versatz = versatzwort(e, b.richtung);
  versatz = b.langer_inhalt() ? std::clamp(versatz + (vor ? weg : -weg), 0, b.verdeckt)
                              : b.versatz(std::clamp(b.lage + daumenweg, 0, b.bahn()));
}

// laengs and quer are measured from the container's corner. A hit returns true even if the content
// is already at its end, so that the press is used up and the pressed part is shown.
bool balken_druecken(int n, const Balken& b, int laengs, int quer) {
  const int seite = b.richtung == 0 ? b.r.hoehe : b.r.breite;
  if (b.daumen <= 0 || laengs < 0 || laengs > b.laenge || quer < seite - balkenbreite || quer > seite) return false;
  Element& e = element(n);
  const int zuschlag = 100 * b.richtung;
  // With length 200, lage 42 and a thumb of 83, up to 58 is before the thumb, 59 to 142 is the
  // thumb, and from 143 on is behind it. Up to 17 and from 183 on it is an arrow.
  if (laengs <= b.lage + balkenbreite - 1) {
    const bool pfeil = laengs <= balkenbreite;
    rollen(e, b, false, pfeil);
    e.wort[BEDIENUNG] = (pfeil ? PFEIL_ZURUECK : BAHN_ZURUECK) + zuschlag;
  } else if (laengs > b.lage + b.daumen + balkenbreite) {
    const bool pfeil = laengs >= b.laenge - balkenbreite;
    rollen(e, b, true, pfeil);
    e.wort[BEDIENUNG] = (pfeil ? PFEIL_VOR : BAHN_VOR) + zuschlag;
  } else {
    e.wort[BEDIENUNG] = DAUMEN_GEDRUECKT + zuschlag;
    // Long content is dragged relative to this offset.
    anker_versatz = versatzwort(e, b.richtung);
  }
  return true;
}

// weg: from where the mouse took hold, or last moved the thumb by a step.
bool daumen_ziehen(int n, const Balken& b, int weg) {
  Element& e = element(n);
  const int zustand = e.wort[BEDIENUNG] - 100 * b.richtung;
  // Just the bar whose thumb was pressed goes on, and only while mouse button 1 is down.
  if ((zustand != DAUMEN_GEDRUECKT && zustand != DAUMEN_GEZOGEN) || kw.maustaste != 1) return false;
  int& versatz = versatzwort(e, b.richtung);
  if (b.langer_inhalt()) {
    // Counted from the offset at the press and not from the last move, so that rounding errors
    // don't add up.
    versatz = std::clamp(anker_versatz + b.versatz(weg), 0, b.verdeckt);
  } else {
    // Too short a way changes nothing and leaves the anchor, so slow movements add up until they
    // reach 26 points.
    if (std::abs(weg) < ziehschritt) return false;
    versatz = b.versatz(std::clamp(b.lage + weg, 0, b.bahn()));
  }
  e.wort[BEDIENUNG] = DAUMEN_GEZOGEN + 100 * b.richtung;
  return true;
}

bool scrollbalken_bedienen(int n, const Mausevent& e) {
  for (const int richtung : {0, 1}) {
    const Balken b = balken(n, richtung);
    const int px = e.x - b.r.x, py = e.y - b.r.y;
    const bool geaendert = e.ereignis == MAUS_DRUECKEN ? balken_druecken(n, b, richtung == 0 ? px : py, richtung == 0 ? py : px)
                                                       : daumen_ziehen(n, b, richtung == 0 ? e.x - anker_x : e.y - anker_y);
    if (!geaendert) continue;
    // For short content weg is added to the present thumb position, so the anchor has to follow
    // each step. For long content it stays where the press was, as anker_versatz does.
    if (e.ereignis == MAUS_DRUECKEN || !b.langer_inhalt()) {
      anker_x = e.x;
      anker_y = e.y;
    }
    return true;
  }
  return false;
}

bool splitter_druecken(Element& c, const Rechteck& r, const Mausevent& e) {
  const int von = r.x + c.wort[SPLITTER_LAGE];
  if (e.x < von || e.x > von + c.wort[SPLITTER_BREITE] || e.y < r.y || e.y > r.y + r.hoehe) return false;
  c.wort[BEDIENUNG] = SPLITTER_GEDRUECKT;
  // Dragging starts from the present place, so that a press without a move leaves the splitter
  // where it is.
  c.wort[ZIEHLAGE] = c.wort[SPLITTER_LAGE];
  anker_x = e.x;
  return true;
}

void splitter_ziehen(Element& c, const Rechteck& r, const Mausevent& e) {
  if (std::abs(e.x - anker_x) < splitterschritt) return;
  c.wort[BEDIENUNG] = SPLITTER_GEZOGEN;
  // The bar stays wholly inside the container; one wider than the container is held at 0.
  c.wort[ZIEHLAGE] = std::clamp(c.wort[ZIEHLAGE] + e.x - anker_x, 0, std::max(r.breite - c.wort[SPLITTER_BREITE], 0));
  anker_x = e.x;
}

// A press or a move on a bar or the splitter; true when it changed something.
bool bedienen(int n, const Mausevent& e) {
  // The scroll bars come first where a bar and the splitter lie on the same point.
  if (scrollt(n) && scrollbalken_bedienen(n, e)) return true;
  if (!geteilt(n)) return false;
  const Rechteck r = kwElementposition_bestimmen(n);
  if (e.ereignis == MAUS_DRUECKEN) return splitter_druecken(element(n), r, e);
  if (element(n).wort[BEDIENUNG] < SPLITTER_GEDRUECKT) return false;
  splitter_ziehen(element(n), r, e);
  return true;
}

// The 3D view is drawn from its last frame: what it shows does not change.
void neu_zeichnen(int n) {
  // Dragging the splitter leaves the widgets as they are, so just the cover with the dragged bar
  // has to change.
  if (element(n).wort[BEDIENUNG] >= SPLITTER_GEDRUECKT) return kwDecke_aendern();
  kwElementflag_setzen(2);
  kwElement_zeichnen(n);
  kwElementflag_setzen(-2);
}

int loslassen(int n) {
  Element& c = element(n);
  // Cleared before the redraw, so that the thumb or arrow appears at rest again.
  const int bedienung = std::exchange(c.wort[BEDIENUNG], 0);
  if (bedienung < SPLITTER_GEDRUECKT) {
    if (bedienung) neu_zeichnen(n);
    return 0;
  }
  kwDecke_aendern();
  // The exchange stores the new place and yields the old one. If both are equal, nothing has moved
  // and the costly update of the view is left out.
  if (std::exchange(c.wort[SPLITTER_LAGE], c.wort[ZIEHLAGE]) == c.wort[ZIEHLAGE]) return n;
  kwOpenGL_anpassen();
  kwView_Update();
  return n;
}

// A container or a text box within this one comes first.
int rad_drehen(int n, const Mausevent& e) {
  const int innen = kwMausevent_ausfuehren(n, e), typ = kwElementtyp_lesen(innen);
  if (typ == KW_CONTAINER || typ == KW_TEXTBOX) return innen;
  // Not limited here: the redraw runs scrollen, which brings the offset back into its range.
  element(n).wort[VERSATZ_Y] += radweg(e) * reihenhoehe;
  neu_zeichnen(n);
  return n;
}

Element* suchen(std::string_view name) { return kwElement_suchen(KW_CONTAINER, name); }

// Takes an element out of its mother's list of daughters without deleting it. Its own daughters
// stay with it, and an element without a mother is left alone.
void aus_kette_nehmen(int n) {
  const int m = std::exchange(element(n).mutter, 0), schwester = std::exchange(element(n).schwester, 0);
  if (m == 0) return;
  Element& mutter = element(m);
  int vorige = 0;
  // The list is linked one way, so the sister before n has to be searched for; 0 means that n was
  // the first.
  for (int t = mutter.tochter; t && t != n; t = element(t).schwester) vorige = t;
  (vorige ? element(vorige).schwester : mutter.tochter) = schwester;
  if (mutter.letzte_tochter == n) mutter.letzte_tochter = vorige;
}

constexpr Elementart containerart = {.typ = KW_CONTAINER,
                                     .zeichnen = kwContainer_zeichnen,
                                     .maus = kwContainerMausevent_ausfuehren,
                                     .anordnen = kwContainer_Toechter_anordnen,
                                     .decke_zeichnen = gezogenen_splitter_zeichnen,
                                     .toechter_treffen = true};

}  // namespace

int kwContainer_erzeugen(std::string_view name, std::string_view mutter) {
  const int n = kwElement_erzeugen(containerart, name, mutter);
  Element& e = element(n);
  e.breite = e.hoehe = 100;
  // The colour is copied once, so a later change of the mother's colour does not reach this
  // container.
  if (e.mutter) e.farbe = element(e.mutter).farbe;
  e.wort[SCROLL_X] = e.wort[SCROLL_Y] = e.wort[SPLITTER] = -1;
  return n;
}

void kwContainer_Abmessungen_setzen(std::string_view name, int x, int y, int breite, int hoehe) {
  kwElement_Abmessungen_setzen(KW_CONTAINER, name, x, y, breite, hoehe);
}

void kwContainer_Abmessungen_lesen(std::string_view name, int* x, int* y, int* breite, int* hoehe) {
  if (const int n = kwElementnummer_suchen(KW_CONTAINER, name)) kwElementposition_lesen(n, x, y, breite, hoehe);
}
void kwContainer_Position_lesen(std::string_view name, int* x, int* y, int* breite, int* hoehe) {
  kwContainer_Abmessungen_lesen(name, x, y, breite, hoehe);
}

void kwContainer_Xscroll_setzen(std::string_view name) {
  // Turns -1 into 0, which creates the bar. A bar that is already there keeps its position.
  if (Element* e = suchen(name)) e->wort[SCROLL_X] = std::max(e->wort[SCROLL_X], 0);
}
void kwContainer_Yscroll_setzen(std::string_view name) {
  if (Element* e = suchen(name)) e->wort[SCROLL_Y] = std::max(e->wort[SCROLL_Y], 0);
}

void kwContainer_Splitter_setzen(std::string_view name, int richtung, int lage, int breite) {
  Element* e = suchen(name);
  if (!e) return;
  e->wort[SPLITTER] = richtung;
  e->wort[SPLITTER_LAGE] = lage;
  e->wort[SPLITTER_BREITE] = breite;
}

void kwContainer_Splitterfeld_zwei_setzen(std::string_view name) {
  if (Element* e = suchen(name)) e->wort[ZWEITES_FELD] = 2;
}

void kwContainer_Hintergrundfarbe_setzen(std::string_view name, int rot, int gruen, int blau) {
  kwElement_Farbe_setzen(KW_CONTAINER, name, rot, gruen, blau);
}

void kwContainer_Rahmen_setzen(std::string_view name, int abstand) {
  if (Element* e = suchen(name)) e->wort[RAHMEN] = abstand;
}

void kwContainer_Sichtbarkeit_setzen(std::string_view name, int flag) { kwElement_Sichtbarkeit_setzen(KW_CONTAINER, name, flag); }

int kwContainer_Sichtbarkeit_lesen(std::string_view name) {
  const Element* e = suchen(name);
  return e ? e->zustand : 0;
}

// Makes container the one daughter of platz. The daughters that stood there are unlinked, not
// deleted, and can be put back by another call. If either name is unknown, nothing changes.
void kwContainer_Tochtercontainer_einbinden(std::string_view platz, std::string_view container) {
  const int a = kwElementnummer_suchen(KW_CONTAINER, platz), b = kwElementnummer_suchen(KW_CONTAINER, container);
  if (!a || !b) return;
  for (int m = a; m; m = element(m).mutter)
    if (m == b) return;  // a container cannot stand in itself
  aus_kette_nehmen(b);
  while (element(a).tochter) aus_kette_nehmen(element(a).tochter);
  element(b).mutter = a;
  element(a).tochter = element(a).letzte_tochter = b;
}

void kwContainer_Toechteranordnung_setzen(std::string_view name, int anordnung, int abstand) {
  Element* e = suchen(name);
  // Values out of range leave the former arrangement as it was.
  if (!e || anordnung < 0 || anordnung > 2 || abstand <= 0) return;
  e->wort[ANORDNUNG] = anordnung;
  e->wort[ABSTAND] = abstand;
}

void kwContainer_Toechterposition_anpassen(std::string_view name) {
  if (const int n = kwElementnummer_suchen(KW_CONTAINER, name)) kwContainer_Toechter_anordnen(n);
}

void kwContainer_Update(std::string_view name) { kwElement_Update(KW_CONTAINER, name); }

// Hidden and floating daughters take no room. With gap 10, heights 25 and 40 are placed at y = 10
// and y = 45. Daughters are moved to x = 0, and their width is kept.
void kwContainer_Toechter_anordnen(int n) {
  const Element& e = element(n);
  if (e.wort[ANORDNUNG] != 2) return;
  int y = e.wort[ABSTAND];
  for (int t = kwElementtochter_lesen(n); t; t = kwElementschwester_lesen(t)) {
    Element& tochter = element(t);
    if (tochter.zustand == KW_VERBORGEN || tochter.art->schwebend) continue;
    tochter.x = 0;
    tochter.y = y;
    y += tochter.hoehe + e.wort[ABSTAND];
  }
}

void kwContainer_zeichnen(int n) {
  const Zeichnung z(n);
  if (!z.sichtbar || z.unten - z.oben <= 2) return;
  Element& e = element(n);
  kwVordergrund(e.farbe);
  kwViereck(1, z.links, z.oben, z.rechts - z.links, z.unten - z.oben);
  // After the background and before the daughters, which need the limited offsets. Bars, splitter
  // and frame follow, so that they lie on top of the daughters.
  scrollen(n);
  kwZeichnen(n);
  balken_zeichnen(n);
  splitter_zeichnen(z, e);
  rahmen_zeichnen(z, e.wort[RAHMEN]);
}

int kwContainerMausevent_ausfuehren(int n, Mausevent e) {
  if (radweg(e) && element(n).wort[DAUMEN_Y] > 0) return rad_drehen(n, e);
  if ((!scrollt(n) && !geteilt(n)) || e.ereignis > MAUS_ZIEHEN) return 0;
  if (e.ereignis == MAUS_LOSLASSEN) return loslassen(n);
  // A move too small for a step still belongs to the container that is being dragged, so it
  // returns n without a redraw.
  if (!bedienen(n, e)) return kw.ziehend == n ? n : 0;
  fokus_aendern(n);
  if (e.ereignis == MAUS_DRUECKEN) kw.ziehend = n;
  neu_zeichnen(n);
  return n;
}

}  // namespace korvex
