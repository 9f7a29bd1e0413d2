// In a partner's window: the viewer grows and shrinks with it, until the partner sets the viewer's size himself.
#include <algorithm>
#include <vector>

#include "platform/fenster_x11.h"

namespace korvex {

namespace {

struct Groesse {
  int breite = 0, hoehe = 0;
  bool operator==(const Groesse&) const = default;
};

constexpr int kleinste = 100;

Window partner = 0;             // 0: nobody is followed
Groesse rest;                   // what his window has beyond ours
Groesse jetzt;                  // ours, as the server has last reported it
std::vector<Groesse> verlangt;  // sizes that the server has not reported yet

void setzen(Groesse g) {
  const X11& x = *x11_verbinden();
  verlangt.push_back(g);
  XResizeWindow(x.anzeige, x.fenster[HAUPTFENSTER], static_cast<unsigned>(g.breite), static_cast<unsigned>(g.hoehe));
}

void folgen(Groesse fenster) {
  const Groesse g = {std::max(fenster.breite - rest.breite, kleinste), std::max(fenster.hoehe - rest.hoehe, kleinste)};
  if (g != (verlangt.empty() ? jetzt : verlangt.back())) setzen(g);
}

Groesse groesse_lesen(Window fenster) {
  XWindowAttributes a{};
  XGetWindowAttributes(x11_verbinden()->anzeige, fenster, &a);
  return {a.width, a.height};
}

// A partner who lays out his window sets our size at the same change that we follow. Whoever came last, his size holds.
void partner_bestimmt(Groesse g) {
  x11_partner_vergessen();
  if (!verlangt.empty() && groesse_lesen(x11_verbinden()->fenster[HAUPTFENSTER]) == verlangt.back()) setzen(g);
}

void eigene_groesse(Groesse g) {
  if (g == jetzt) return;  // it was only moved
  jetzt = g;
  const auto stelle = std::find(verlangt.begin(), verlangt.end(), g);
  if (stelle == verlangt.end()) return partner_bestimmt(g);
  verlangt.erase(verlangt.begin(), stelle + 1);
}

}  // namespace

// A window that is larger than the partner's fits into it from the first change on.
void x11_partner_folgen(Window fenster, int leiste) {
  const X11& x = *x11_verbinden();
  XSelectInput(x.anzeige, fenster, StructureNotifyMask);
  partner = fenster;
  verlangt.clear();
  jetzt = groesse_lesen(x.fenster[HAUPTFENSTER]);
  const Groesse seine = groesse_lesen(fenster);
  rest = {std::max(seine.breite - jetzt.breite, 0), std::max(seine.hoehe - jetzt.hoehe, leiste)};
}

void x11_partner_ereignis(const XEvent& e) {
  if (!partner || e.type != ConfigureNotify) return;
  const XConfigureEvent& c = e.xconfigure;
  if (c.window == partner) folgen({c.width, c.height});
  if (c.window == x11_verbinden()->fenster[HAUPTFENSTER]) eigene_groesse({c.width, c.height});
}

void x11_partner_vergessen() {
  if (partner) XSelectInput(x11_verbinden()->anzeige, partner, NoEventMask);
  partner = 0;
}

}  // namespace korvex
