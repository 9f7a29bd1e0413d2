#include "toolkit/element.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <memory>
#include <unordered_map>
#include <utility>

#include "platform/buchstaben.h"
#include "toolkit/container.h"

namespace korvex {

Kwstand kw;

namespace {

constexpr Elementart geloescht;

std::vector<std::unique_ptr<Element>> elemente;  // widget n stands at n - 1 and never moves while it has that number
std::unordered_map<std::string_view, std::vector<int>> namen;  // the numbers of a name, rising
bool luecken = false;
int aenderungen = 0;
std::string wiederholter_name;

constexpr int Kwstand::*nummern_im_stand[] = {
    &Kwstand::startelement, &Kwstand::openglfenster, &Kwstand::fokus,   &Kwstand::besuch,    &Kwstand::menuitem,
    &Kwstand::comboitem,    &Kwstand::ziehend,       &Kwstand::tooltip, &Kwstand::abgelehnt,
};

std::string_view gekuerzter_name(std::string_view name) { return name.substr(0, kwtextlaenge); }

int lebendes(int n) {
  while (n && element(n).typ == 0) n = element(n).schwester;
  return n;
}

bool hat_scrollbalken(const Element& e) { return e.typ == KW_CONTAINER && (e.wort[SCROLL_X] != -1 || e.wort[SCROLL_Y] != -1); }
bool zeigt_scrollbalken(const Element& e) { return e.typ == KW_CONTAINER && (e.wort[DAUMEN_X] > 0 || e.wort[DAUMEN_Y] > 0); }

void begrenzen(Rechteck& r, int rechts, int unten) {
  r.breite = std::min(r.breite, rechts - r.x);
  r.hoehe = std::min(r.hoehe, unten - r.y);
}

// One step up: from the coordinates of the mother's inside to those that the mother itself stands in.
void in_mutter_verschieben(const Element& e, const Element& m, Rechteck& r) {
  int rechts = m.x + m.breite, unten = m.y + m.hoehe;
  r.x += m.x;
  r.y += m.y;
  if (m.typ == KW_CONTAINER) {
    r.x -= m.wort[VERSATZ_X];
    r.y -= m.wort[VERSATZ_Y];
    const int bis = m.wort[SPLITTER_LAGE] + m.wort[SPLITTER_BREITE];
    const bool feld = e.typ == KW_CONTAINER && m.wort[SPLITTER] > 0, zweites = e.typ == KW_CONTAINER && e.wort[ZWEITES_FELD] == 2;
    if (zweites) (m.wort[SPLITTER] == 1 ? r.x : r.y) += bis;
    if (feld && !zweites && m.wort[SPLITTER] == 1) rechts = m.x + m.wort[SPLITTER_LAGE];
    if (feld && !zweites && m.wort[SPLITTER] == 2) unten = m.y + m.wort[SPLITTER_LAGE];
  }
  begrenzen(r, rechts, unten);
}

Rechteck ohne_balken(int n) {
  const Element& e = element(n);
  Rechteck r = kwElementposition_bestimmen(n);
  if (e.wort[DAUMEN_Y] > 0) r.breite -= balkenbreite;
  if (e.wort[DAUMEN_X] > 0) r.hoehe -= balkenbreite;
  return r;
}

void als_geloescht_markieren(int n) {
  element(n).typ = 0;
  element(n).art = &geloescht;
  luecken = true;
  ++aenderungen;
}

void einordnen(int n) {
  const int m = element(n).mutter;
  if (m == 0) return;
  Element& mutter = element(m);
  (mutter.tochter == 0 ? mutter.tochter : element(mutter.letzte_tochter).schwester) = n;
  mutter.letzte_tochter = n;
}

void namen_sammeln() {
  namen.clear();
  for (int n = 1; n <= kwElementanzahl_lesen(); ++n) namen[element(n).name].push_back(n);
}

// A fault of the caller's code, not of its input.
void name_beanstanden([[maybe_unused]] const char* was, [[maybe_unused]] std::string_view name) {
#ifdef KORVEX_PRUEFBAU
  std::fprintf(stderr, "%s: %.*s\n", was, static_cast<int>(name.size()), name.data());
  std::abort();
#endif
}

// Pixmaps are named apart from the widgets that show them.
bool schon_vergeben(const Elementart& art, std::string_view name) {
  const auto stelle = namen.find(gekuerzter_name(name));
  return !name.empty() && stelle != namen.end() && std::any_of(stelle->second.begin(), stelle->second.end(), [&art](int n) {
    return element(n).typ != 0 && (element(n).typ == KW_PIXMAP) == (art.typ == KW_PIXMAP);
  });
}

struct Verwandte {
  int mutter, schwester, tochter;
};

}  // namespace

std::string_view kwWiederholt(std::string_view name) {
  wiederholter_name = name;
  return name;
}

int kwElement_einfuegen(const Elementart& art, std::string_view name, int mutter) {
  if (std::exchange(wiederholter_name, "") != name && schon_vergeben(art, name))
    name_beanstanden("two widgets of one name", name);
  elemente.push_back(std::make_unique<Element>());
  const int n = kwElementanzahl_lesen();
  Element& e = element(n);
  e.art = &art;
  e.typ = art.typ;
  e.name = gekuerzter_name(name);
  e.mutter = mutter;
  namen[e.name].push_back(n);
  einordnen(n);
  ++aenderungen;
  return n;
}

int kwElement_erzeugen(const Elementart& art, std::string_view name, std::string_view mutter) {
  return kwElement_einfuegen(art, name, kwElementnummer_suchen(KW_ALLE, mutter));
}

Element& element(int n) { return *elemente[n - 1]; }
int kwElementanzahl_lesen() { return static_cast<int>(elemente.size()); }

int kwElementnummer_bestimmen(int typ, std::string_view name) {
  if (name.empty()) return 0;
  const auto stelle = namen.find(gekuerzter_name(name));
  if (stelle == namen.end()) return 0;
  for (const int n : stelle->second)
    if (element(n).typ != 0 && (typ == KW_ALLE || element(n).typ == typ)) return n;
  return 0;
}

int kwElementnummer_suchen(int typ, std::string_view name) {
  const int n = kwElementnummer_bestimmen(typ, name);
  if (n == 0 && !name.empty()) name_beanstanden("no widget of that name and type", name);
  return n;
}

Element* kwElement_suchen(int typ, std::string_view name) {
  const int n = kwElementnummer_suchen(typ, name);
  return n ? &element(n) : nullptr;
}

int kwElementtyp_lesen(int n) { return n ? element(n).typ : 0; }
int kwElementmutter_lesen(int n) { return element(n).mutter; }
int kwElementschwester_lesen(int n) { return lebendes(element(n).schwester); }
int kwElementtochter_lesen(int n) { return lebendes(element(n).tochter); }

int kwElementverweis_lesen(int n, int wort) {
  const int ziel = element(n).wort[wort];
  return ziel > 0 && element(ziel).typ != 0 ? ziel : 0;
}

bool kwElement_angezeigt(int n) {
  while (n && n != kw.startelement && element(n).zustand != KW_VERBORGEN) n = element(n).mutter;
  return n != 0 && n == kw.startelement;
}

int kwElementaenderungen_lesen() { return aenderungen; }

bool kwElement_intern(int n) { return !element(n).name.empty() && element(n).name[0] == '!'; }

int kwElementnummer_loeschen(int n, int behalten) {
  int anzahl = 0;
  for (int t = kwElementtochter_lesen(n); t; t = kwElementschwester_lesen(t)) anzahl += kwElementnummer_loeschen(t, 0);
  if (!behalten) {
    als_geloescht_markieren(n);
    ++anzahl;
  }
  for (int Kwstand::*wort : nummern_im_stand)
    if (kw.*wort && element(kw.*wort).typ == 0) kw.*wort = 0;
  return anzahl;
}

int kwElement_loeschen(std::string_view name) {
  const int n = kwElementnummer_suchen(KW_ALLE, name);
  return n ? kwElementnummer_loeschen(n, 0) : 0;
}

int kwElementtoechter_loeschen(std::string_view name) {
  const int n = kwElementnummer_suchen(KW_ALLE, name);
  return n ? kwElementnummer_loeschen(n, 1) : 0;
}

void kwElement_Toechter_ausblenden(int n) {
  for (int t = kwElementtochter_lesen(n); t; t = kwElementschwester_lesen(t)) {
    if (element(t).art->schwebend) continue;  // a tooltip shows itself
    element(t).zustand = KW_VERBORGEN;
    kwElement_Toechter_ausblenden(t);
  }
}

void kwElementfeld_aufraeumen() {
  if (!luecken) return;
  const int anzahl = kwElementanzahl_lesen();
  std::vector<int> neu(anzahl + 1);
  for (int n = 1, nummer = 0; n <= anzahl; ++n)
    if (element(n).typ != 0) neu[n] = ++nummer;

  // A docked panel is older than its mother, so all links are read before the first one is written.
  std::vector<Verwandte> links(anzahl + 1);
  for (int n = 1; n <= anzahl; ++n)
    if (neu[n]) links[n] = {neu[element(n).mutter], neu[kwElementschwester_lesen(n)], neu[kwElementtochter_lesen(n)]};
  for (int n = 1; n <= anzahl; ++n) {
    Element& e = element(n);
    e.mutter = links[n].mutter;
    e.schwester = links[n].schwester;
    e.tochter = links[n].tochter;
    for (int i = 0; i < wortanzahl; ++i)
      if (e.art->verweise >> i & 1 && e.wort[i] > 0) e.wort[i] = neu[e.wort[i]];
  }
  for (int Kwstand::*wort : nummern_im_stand) kw.*wort = neu[kw.*wort];

  std::erase_if(elemente, [](const std::unique_ptr<Element>& e) { return e->typ == 0; });
  for (int n = 1; n <= kwElementanzahl_lesen(); ++n)
    if (element(n).mutter && element(n).schwester == 0) element(element(n).mutter).letzte_tochter = n;
  namen_sammeln();
  luecken = false;
  ++aenderungen;
}

void kwElemente_zuruecksetzen() {
  namen.clear();
  elemente.clear();
  luecken = false;
  ++aenderungen;
  kw = {};
}

void kwElementposition_lesen(int n, int* x, int* y, int* breite, int* hoehe) {
  const Element& e = element(n);
  *x = e.x;
  *y = e.y;
  *breite = e.art->breite ? e.art->breite(n) : e.breite;
  *hoehe = e.hoehe;
}

void kwElementposition_schreiben(int n, int x, int y, int breite, int hoehe) {
  Element& e = element(n);
  e.x = x;
  e.y = y;
  e.breite = breite;
  e.hoehe = hoehe;
}

Rechteck kwElementposition_bestimmen(int n) {
  Rechteck r;
  kwElementposition_lesen(n, &r.x, &r.y, &r.breite, &r.hoehe);
  int scrollend = 0, oberstes = n;
  for (int e = n, m = element(n).mutter; m; e = m, m = element(m).mutter) {
    in_mutter_verschieben(element(e), element(m), r);
    if (hat_scrollbalken(element(m))) scrollend = m;
    oberstes = m;
  }
  const Element& ansicht = element(oberstes);
  if (oberstes != n && ansicht.typ == KW_VIEW && ansicht.wort[RANDABSTAND])
    begrenzen(r, ansicht.breite - ansicht.wort[RANDABSTAND], ansicht.hoehe - ansicht.wort[RANDABSTAND]);
  if (scrollend && zeigt_scrollbalken(element(scrollend))) {
    const Rechteck s = ohne_balken(scrollend);
    if (element(scrollend).wort[DAUMEN_Y] > 0) r.breite = std::min(r.breite, s.x + s.breite - r.x);
    if (element(scrollend).wort[DAUMEN_X] > 0) r.hoehe = std::min(r.hoehe, s.y + s.hoehe - r.y);
  }
  return r;
}

int kwElement_ausserhalb_Scrollcontainer(int n, Rechteck& r) {
  int m = element(n).mutter;
  while (m && !zeigt_scrollbalken(element(m))) m = element(m).mutter;
  if (m == 0) return 0;
  const Rechteck s = ohne_balken(m);
  int links = r.x, oben = r.y, rechts = r.x + r.breite, unten = r.y + r.hoehe, kanten = 0;
  if (oben < s.y) oben = s.y, kanten |= KANTE_OBEN;
  if (links < s.x) links = s.x, kanten |= KANTE_LINKS;
  if (unten >= s.y + s.hoehe) unten = s.y + s.hoehe, kanten |= KANTE_UNTEN;
  if (rechts >= s.x + s.breite) rechts = s.x + s.breite, kanten |= KANTE_RECHTS;
  r = {links, oben, rechts - links, unten - oben};
  return kanten;
}

void kwElement_Abmessungen_setzen(int typ, std::string_view name, int x, int y, int breite, int hoehe) {
  if (const int n = kwElementnummer_suchen(typ, name)) kwElementposition_schreiben(n, x, y, breite, hoehe);
}
void kwElement_Farbe_setzen(int typ, std::string_view name, int rot, int gruen, int blau) {
  if (Element* e = kwElement_suchen(typ, name)) e->farbe = kwElementfarbe_setzen(rot, gruen, blau);
}
void kwElement_Sichtbarkeit_setzen(int typ, std::string_view name, int flag) {
  if (Element* e = kwElement_suchen(typ, name)) e->zustand = flag ? KW_SICHTBAR : KW_VERBORGEN;
}
void kwElement_Text_setzen(int typ, std::string_view name, std::string_view text) {
  if (Element* e = kwElement_suchen(typ, name)) kwText_speichern(e->text, text);
}
void kwElement_Text_lesen(int typ, std::string_view name, char* text) {
  if (const Element* e = kwElement_suchen(typ, name)) kwText_ausgeben(e->text, text);
}

void kwText_speichern(std::string& ziel, std::string_view text) { ziel = text.substr(0, buchstabe_bei(text, kwtextlaenge)); }

void kwText_ausgeben(std::string_view text, char* puffer) {
  std::fill_n(puffer, kwtextpuffer, '\0');
  std::copy_n(text.data(), std::min<std::size_t>(text.size(), kwtextlaenge), puffer);
}

}  // namespace korvex
