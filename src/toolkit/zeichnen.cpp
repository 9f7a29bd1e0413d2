#include "toolkit/zeichnen.h"

#include <algorithm>
#include <cstdlib>
#include <utility>

#include "platform/buchstaben.h"
#include "platform/decke.h"
#include "platform/fenster.h"
#include "toolkit/container.h"
#include "toolkit/debugausgabe.h"

namespace korvex {

namespace {

constexpr std::uint32_t grau = 0x808080;

std::uint32_t vordergrund = 0;
int linienbreite = 1;
int texthintergrund = 0;
bool decke_veraltet = false;
int decke_stand = 0;  // kwElementaenderungen_lesen() when it was drawn: a widget may go while its menu is open

// A brush wider than one point reaches beyond the line on both sides.
void zeigen(int x0, int y0, int x1, int y1) {
  schirm_zeigen({std::min(x0, x1) - linienbreite, std::min(y0, y1) - linienbreite, std::abs(x1 - x0) + 2 * linienbreite + 1,
                 std::abs(y1 - y0) + 2 * linienbreite + 1});
}

// All containers around n that scroll, less their bars.
Rechteck sichtbereich(int n) {
  Rechteck r{0, 0, schirm().breite, schirm().hoehe};
  for (int m = element(n).mutter; m; m = element(m).mutter) {
    const Element& e = element(m);
    if (e.typ != KW_CONTAINER || (e.wort[DAUMEN_X] <= 0 && e.wort[DAUMEN_Y] <= 0)) continue;
    Rechteck innen = kwElementposition_bestimmen(m);
    if (e.wort[DAUMEN_Y] > 0) innen.breite -= balkenbreite;
    if (e.wort[DAUMEN_X] > 0) innen.hoehe -= balkenbreite;
    r = schnittmenge(r, innen);
  }
  return r;
}

bool scrollt(int n) {
  const Element& e = element(n);
  return e.typ == KW_CONTAINER && (e.wort[SCROLL_X] != -1 || e.wort[SCROLL_Y] != -1);
}

// A container that scrolls is painted after, and so over, the widgets beside it.
void toechter_zeichnen(int n) {
  for (const bool scrollende : {false, true})
    for (int t = kwElementtochter_lesen(n); t; t = kwElementschwester_lesen(t))
      if (scrollt(t) == scrollende && !element(t).art->schwebend) kwElement_zeichnen(t);
}

}  // namespace

void kwVordergrund(int rot, int gruen, int blau) { kwVordergrund(kwElementfarbe_setzen(rot, gruen, blau)); }
void kwVordergrund(int farbe) { vordergrund = static_cast<std::uint32_t>(farbe) & 0xFFFFFF; }
void kwLinieneigenschaften(int dicke) { linienbreite = std::max(dicke, 1); }

void kwPunkt(int x, int y) { kwViereck(1, x, y, 1, 1); }

void kwLinie(int x0, int y0, int x1, int y1) {
  bild_linie(schirm(), x0, y0, x1, y1, linienbreite, vordergrund);
  zeigen(x0, y0, x1, y1);
}

void kwViereck(int gefuellt, int x, int y, int breite, int hoehe) {
  if (breite < 0 || hoehe < 0) return;
  if (gefuellt) {
    bild_fuellen(schirm(), {x, y, breite, hoehe}, vordergrund);
    schirm_zeigen({x, y, breite, hoehe});
    return;
  }
  kwLinie(x, y, x, y + hoehe);
  kwLinie(x, y + hoehe, x + breite, y + hoehe);
  kwLinie(x + breite, y + hoehe, x + breite, y);
  kwLinie(x + breite, y, x, y);
}

void kwFlaeche(int farbe, int x, int y, int breite, int hoehe) {
  kwVordergrund(farbe);
  kwViereck(1, x, y, breite, hoehe);
}

void kwVieleck(std::span<const int> punkte) {
  bild_vieleck(schirm(), punkte, vordergrund);
  for (std::size_t i = 0; i + 3 < punkte.size(); i += 2) zeigen(punkte[i], punkte[i + 1], punkte[i + 2], punkte[i + 3]);
}

void kwKreisbogen(int gefuellt, int x, int y, int radius, float von, float bis) {
  bild_bogen(schirm(), x + radius, y + radius, radius, von, bis, gefuellt ? 0 : linienbreite, vordergrund);
  zeigen(x, y, x + 2 * radius, y + 2 * radius);
}

void kwTexthintergrund(int art) { texthintergrund = art; }

void kwString(int x, int y, std::string_view text) {
  bild_text(schirm(), x, y - texthoehe, text, texthintergrund == textgrau ? grau : vordergrund);
  // A letter may lean a little over its own width.
  schirm_zeigen({x - 2, y - texthoehe, textbreite(text) + 4, zeilenhoehe + 2});
  texthintergrund = 0;
}

int kwTextbreite(std::string_view text) { return textbreite(text); }

int kwTextlaenge_anpassen(std::string& text, int& x, int links, int rechts) {
  std::string_view rest = text;
  while (!rest.empty() && x < links) {
    const std::size_t bytes = buchstabe_dahinter(rest, 0);
    x += kwTextbreite(rest.substr(0, bytes));
    rest.remove_prefix(bytes);
  }
  int ende = x + kwTextbreite(rest);
  while (!rest.empty() && ende > rechts) {
    const std::size_t letzter = buchstabe_davor(rest, rest.size());
    ende -= kwTextbreite(rest.substr(letzter));
    rest = rest.substr(0, letzter);
  }
  text = std::string(rest);
  return ende;
}

void kwText_zeichnen(int x, int y, std::string text, int links, int rechts) {
  kwTextlaenge_anpassen(text, x, links, rechts);
  kwString(x, y, text);
}

Zeichnung::Zeichnung(int n) : vorher(schirm().ausschnitt) {
  Rechteck r = kwElementposition_bestimmen(n);
  x = r.x, y = r.y, breite = r.breite, hoehe = r.hoehe;
  kanten = kwElement_ausserhalb_Scrollcontainer(n, r);
  links = r.x, oben = r.y, rechts = r.x + r.breite, unten = r.y + r.hoehe;
  sichtbar = breite > 0 && hoehe > 0 && rechts - links > 2 && !(element(n).art->nur_ganz && kanten & (KANTE_OBEN | KANTE_UNTEN));
  schirm().ausschnitt = schnittmenge(vorher, sichtbereich(n));
}

Zeichnung::~Zeichnung() { schirm().ausschnitt = vorher; }

void kwDecke_aendern() { decke_veraltet = true; }

void kwDecke_zeichnen() {
  const bool anders = std::exchange(decke_stand, kwElementaenderungen_lesen()) != decke_stand;
  if (!std::exchange(decke_veraltet, false) && !anders) return;
  decke_beginnen();
  for (const int n : {kw.ziehend, kw.menuitem, kw.comboitem, kw.tooltip})
    if (n && element(n).art->decke_zeichnen) element(n).art->decke_zeichnen(n);
  decke_beenden();
}

void kwElement_zeichnen(int n) {
  const Element& e = element(n);
  if (e.zustand == KW_VERBORGEN || !e.art->zeichnen) return;
  if (kwdebug) kwDebug(n, "* BEGINN * zeichnen:");
  e.art->zeichnen(n);
  if (kwdebug) kwDebug(n, "*  ENDE  * zeichnen:");
}

void kwZeichnen(int n) {
  if (kw.elementflag & 1) return;
  if (n && n != kw.startelement) return toechter_zeichnen(n);
  if (kw.startelement == 0) return;
  const Element& wurzel = element(kw.startelement);
  kwVordergrund(wurzel.farbe);
  kwViereck(1, wurzel.x, wurzel.y, wurzel.breite, wurzel.hoehe);
  toechter_zeichnen(kw.startelement);
  kwDecke_aendern();
}

void kwElement_Update(int typ, std::string_view name) {
  const int n = kwElementnummer_suchen(typ, name);
  if (n && kwElement_angezeigt(n)) kwElement_zeichnen(n);
}

void kwView_Update() { kwZeichnen(0); }
void kwElementflag_setzen(int aenderung) { kw.elementflag += aenderung; }

}  // namespace korvex
