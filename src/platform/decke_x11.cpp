// Menus, lists and tooltips on an X server: a child window over everything, cut to their shape. The mouse goes through to the
// main window.
#include <X11/extensions/shape.h>

#include "platform/fenster_x11.h"

namespace korvex {

namespace {

// Created on first use and then kept: hiding only unmaps it.
Window decke = 0;
bool sichtbar = false;

Window erzeugen(const X11& x) {
  // Colormap and border are given explicitly, since a visual or depth other than the parent's
  // would otherwise make the X server refuse the window.
  XSetWindowAttributes a{};
  a.colormap = x.farben;
  a.border_pixel = 0;
  a.event_mask = ExposureMask;
  return XCreateWindow(x.anzeige, x.fenster[HAUPTFENSTER], 0, 0, 1, 1, 0, x.tiefe, InputOutput, x.visual,
                       CWColormap | CWBorderPixel | CWEventMask, &a);
}

void verbergen(const X11& x) {
  if (sichtbar) XUnmapWindow(x.anzeige, decke);
  sichtbar = false;
}

}  // namespace

// Sizes the window to the box around all parts and cuts it to them. Parts at x = 200 and 320 stand
// at 0 and 120 inside it.
void x11_decke(const Bild& bild, const std::vector<Rechteck>& teile) {
  const X11& x = *x11_verbinden();
  if (teile.empty()) return verbergen(x);
  if (!decke) decke = erzeugen(x);
  Rechteck platz;
  for (const Rechteck& r : teile) platz = umschliessend(platz, r);
  std::vector<XRectangle> form;
  for (const Rechteck& r : teile) {
    const Rechteck p = in_pixeln({r.x - platz.x, r.y - platz.y, r.breite, r.hoehe}, x.massstab);
    form.push_back({static_cast<short>(p.x), static_cast<short>(p.y), static_cast<unsigned short>(p.breite),
                    static_cast<unsigned short>(p.hoehe)});
  }
  const Rechteck p = in_pixeln(platz, x.massstab);
  XMoveResizeWindow(x.anzeige, decke, p.x, p.y, p.breite, p.hoehe);
  // Shaped before it is mapped, so the full box never flashes up.
  XShapeCombineRectangles(x.anzeige, decke, ShapeBounding, 0, 0, form.data(), static_cast<int>(form.size()), ShapeSet, Unsorted);
  if (!sichtbar) XMapRaised(x.anzeige, decke);
  sichtbar = true;
  for (const Rechteck& r : teile) x11_senden(decke, bild, r, r.x - platz.x, r.y - platz.y);
}

// True when the event was for this window; its picture is then marked to be sent again.
bool x11_decke_erneuern(const XExposeEvent& e) {
  if (!decke || e.window != decke) return false;
  decke_erneuern();
  return true;
}

// Makes no X call; the next x11_decke creates a new window.
void x11_decke_vergessen() {
  decke = 0;
  sichtbar = false;
}

}  // namespace korvex
