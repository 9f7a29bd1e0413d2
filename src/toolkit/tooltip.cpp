#include "toolkit/tooltip.h"

#include <algorithm>
#include <utility>

#include "platform/decke.h"
#include "platform/fenster.h"
#include "toolkit/farben.h"
#include "toolkit/routing.h"
#include "toolkit/zeichnen.h"

namespace korvex {

namespace {

enum { VERZOEGERUNG, ZEILENBREITE };  // milliseconds, points

bool gezeigt = false;

constexpr int abstand = 20;  // between the widget and its tooltip, beside the text of a button or label too
constexpr int zeilenabstand = 20, luft = 5;

// Lines end at ";" and, where they would get wider than allowed, at the last blank that still fits.
std::vector<std::string> umbrechen(std::string_view text, int breite) {
  std::vector<std::string> zeilen;
  while (!text.empty() || zeilen.empty()) {
    const std::string_view absatz = text.substr(0, text.find(';'));
    std::size_t ende = absatz.find(' ');
    for (std::size_t wort = ende; wort != std::string_view::npos;) {
      wort = absatz.find(' ', wort + 1);
      if (kwTextbreite(absatz.substr(0, wort)) > breite) break;
      ende = wort;
    }
    ende = std::min(ende, absatz.size());
    zeilen.emplace_back(absatz.substr(0, ende));
    text.remove_prefix(std::min(ende + 1, text.size()));
  }
  return zeilen;
}

// To the right of the widget; where the window ends there, to its left.
Rechteck platz(int n, int breite, int hoehe) {
  const int m = element(n).mutter, typ = element(m).typ;
  const Element& fenster = element(kw.startelement);
  const bool beschriftet = typ == KW_CHECKBUTTON || typ == KW_RADIOBUTTON || typ == KW_LABEL;
  const Rechteck r = kwElementposition_bestimmen(m);
  const int daneben = (beschriftet ? kwTextbreite(element(m).text) + abstand : r.breite) + abstand;
  int x = r.x + daneben, y = r.y;
  if (x + breite > fenster.breite) x = std::max(0, r.x - breite - abstand);
  if (y + hoehe > fenster.hoehe) y = std::max(0, fenster.hoehe - hoehe);
  return {x, y, breite, hoehe};
}

void kwTooltip_zeichnen(int n) {
  if (!gezeigt) return;
  const Element& e = element(n);
  const std::vector<std::string> zeilen = umbrechen(e.text, e.wort[ZEILENBREITE]);
  int breite = 0;
  for (const std::string& zeile : zeilen) breite = std::max(breite, kwTextbreite(zeile));
  const Rechteck r = platz(n, breite + 2 * luft, zeilenabstand * static_cast<int>(zeilen.size()) + 2 * luft);
  decke_belegen(r);
  kwVordergrund(FARBE_SCHWARZ);
  kwViereck(1, r.x, r.y, r.breite, r.hoehe);
  kwVordergrund(e.farbe);
  kwViereck(1, r.x + 1, r.y + 1, r.breite - 2, r.hoehe - 2);
  kwVordergrund(FARBE_SCHWARZ);
  for (int y = r.y; const std::string& zeile : zeilen) kwString(r.x + luft, y += zeilenabstand, zeile);
}

constexpr Elementart tooltipart = {.typ = KW_TOOLTIP, .decke_zeichnen = kwTooltip_zeichnen, .schwebend = true};

std::string zeilenname(std::string_view name, int zeile) { return "!" + std::string(name) + "_" + std::to_string(zeile); }

// A menu item has the same type number.
Element* suchen(std::string_view name) {
  Element* e = kwElement_suchen(KW_TOOLTIP, name);
  return e && e->art == &tooltipart ? e : nullptr;
}

// The tooltip of that name, or those of the rows of a text box.
template <class Aenderung>
void aendern(std::string_view name, Aenderung aenderung) {
  const auto zeile = [name](int i) { return kwElementnummer_bestimmen(KW_TOOLTIP, zeilenname(name, i)); };
  if (!zeile(1)) {
    if (Element* e = suchen(name)) aenderung(*e);
    return;
  }
  for (int i = 1; const int n = zeile(i); ++i) aenderung(element(n));
}

void erzeugen(std::string_view name, int mutter) {
  Element& e = element(kwElement_einfuegen(tooltipart, name, mutter));
  e.farbe = FARBE_TOOLTIP;
  e.wort[VERZOEGERUNG] = 500;
  e.wort[ZEILENBREITE] = 300;
}

}  // namespace

void kwTooltip_erzeugen(std::string_view name, std::string_view erklaert) {
  const int m = kwElementnummer_suchen(KW_ALLE, erklaert);
  if (kwElementtyp_lesen(m) != KW_TEXTBOX) return erzeugen(name, m);
  int i = 0;
  for (int zeile = kwElementtochter_lesen(m); zeile; zeile = kwElementschwester_lesen(zeile))
    erzeugen(zeilenname(name, ++i), zeile);
}

void kwTooltip_Text_setzen(std::string_view name, std::string_view text) {
  aendern(name, [text](Element& e) { kwText_speichern(e.text, text); });
}
void kwTooltip_Zeit_setzen(std::string_view name, int millisekunden) {
  aendern(name, [millisekunden](Element& e) { e.wort[VERZOEGERUNG] = millisekunden; });
}
void kwTooltip_Zeilenbreite(std::string_view name, int breite) {
  aendern(name, [breite](Element& e) { e.wort[ZEILENBREITE] = breite; });
}
void kwTooltip_Hintergrundfarbe_setzen(std::string_view name, int rot, int gruen, int blau) {
  if (Element* e = suchen(name)) e->farbe = kwElementfarbe_setzen(rot, gruen, blau);
}

void kwTooltip_Timer(int tooltip) {
  if (!kw.tooltipaktiv) return;
  if (tooltip == 0) {
    kw.tooltip = 0;
    zeitgeber_stoppen(tooltipuhr);
    if (std::exchange(gezeigt, false)) kwDecke_aendern();
  } else if (kw.tooltip == 0) {
    kw.tooltip = tooltip;
    gezeigt = false;  // the last one may have gone with its widget
    zeitgeber_starten(tooltipuhr, element(tooltip).wort[VERZOEGERUNG]);
  }
}

void kwTooltip_anfordern(int n) {
  int t = kwElementtochter_lesen(n);
  while (t && !element(t).art->schwebend) t = kwElementschwester_lesen(t);
  if (t) kwTooltip_Timer(t);
}

void kwTooltip_anzeigen() {
  zeitgeber_stoppen(tooltipuhr);
  if (!kw.tooltipaktiv || !kw.tooltip) return;
  if (!kwElement_angezeigt(element(kw.tooltip).mutter)) {
    kw.tooltip = 0;
    return;
  }
  gezeigt = true;
  kwDecke_aendern();
}

void kwTooltips_aktivieren() {
  kwTooltip_Timer(0);
  kw.tooltipaktiv = !kw.tooltipaktiv;
}

}  // namespace korvex
