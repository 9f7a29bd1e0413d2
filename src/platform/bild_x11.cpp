// Pictures on an X server, whose screen may hold colours in a way of its own.
#include <X11/Xutil.h>

#include <algorithm>
#include <bit>

#include "platform/fenster_x11.h"

namespace korvex {

namespace {

// 8 bits of a colour, in its place on this screen.
unsigned long kanal(std::uint32_t farbe, int verschiebung, unsigned long maske) {
  if (maske == 0) return 0;
  const int von = std::countr_zero(maske), bits = std::popcount(maske);
  const unsigned long wert = (farbe >> verschiebung & 0xFF) * 0x101;  // 16 bits
  return wert >> (16 - bits) << von;
}

}  // namespace

// The picture is sent as it is where the screen has 8 bits for each colour. Depth 24 comes before 32, whose alpha is full.
void x11_visual_waehlen(X11& x) {
  XVisualInfo muster{};
  muster.screen = DefaultScreen(x.anzeige);
  muster.c_class = TrueColor;
  int anzahl = 0;
  XVisualInfo* alle = XGetVisualInfo(x.anzeige, VisualScreenMask | VisualClassMask, &muster, &anzahl);
  x.visual = DefaultVisual(x.anzeige, muster.screen);
  x.tiefe = DefaultDepth(x.anzeige, muster.screen);
  const auto wie_das_bild = [](const Visual& v) {
    return v.red_mask == 0xFF0000 && v.green_mask == 0xFF00 && v.blue_mask == 0xFF;
  };
  const auto guete = [&](const Visual& v, int tiefe) { return !wie_das_bild(v) ? 0 : tiefe == 24 ? 2 : 1; };
  for (int i = 0; i < anzahl; ++i) {
    if (guete(*alle[i].visual, alle[i].depth) <= guete(*x.visual, x.tiefe)) continue;
    x.visual = alle[i].visual;
    x.tiefe = alle[i].depth;
  }
  if (alle) XFree(alle);
  x.umrechnen = guete(*x.visual, x.tiefe) < 2;
  x.farben = XCreateColormap(x.anzeige, x.wurzel, x.visual, AllocNone);
}

unsigned long x11_farbwert(std::uint32_t farbe) {
  const X11& x = *x11_verbinden();
  if (!x.umrechnen) return farbe;
  const Visual& v = *x.visual;
  return kanal(farbe, 16, v.red_mask) | kanal(farbe, 8, v.green_mask) | kanal(farbe, 0, v.blue_mask) |
         (x.tiefe == 32 ? 0xFF000000ul : 0);
}

void x11_senden(Window ziel, const Bild& bild, Rechteck r, int zx, int zy) {
  const X11& x = *x11_verbinden();
  const int s = bild.massstab, zeile = bild.breite * s;
  const Rechteck p = in_pixeln(schnittmenge(r, {0, 0, bild.breite, bild.hoehe}), s);
  if (leer(p)) return;
  auto* punkte = const_cast<std::uint32_t*>(bild.rgb.data()) + static_cast<std::size_t>(p.y) * zeile + p.x;
  XImage* ausschnitt = XCreateImage(x.anzeige, x.visual, x.tiefe, ZPixmap, 0, nullptr, p.breite, p.hoehe, 32, 0);
  std::vector<char> umgerechnet;
  if (x.umrechnen) {
    umgerechnet.resize(static_cast<std::size_t>(ausschnitt->bytes_per_line) * p.hoehe);
    ausschnitt->data = umgerechnet.data();
    for (int y = 0; y < p.hoehe; ++y)
      for (int i = 0; i < p.breite; ++i)
        XPutPixel(ausschnitt, i, y, x11_farbwert(punkte[static_cast<std::size_t>(y) * zeile + i]));
  } else {
    ausschnitt->data = reinterpret_cast<char*>(punkte);
    ausschnitt->bytes_per_line = zeile * 4;
    ausschnitt->byte_order = std::endian::native == std::endian::little ? LSBFirst : MSBFirst;
  }
  XPutImage(x.anzeige, ziel, x.stift, ausschnitt, 0, 0, zx * s, zy * s, p.breite, p.hoehe);
  ausschnitt->data = nullptr;  // it is not the image's own
  XDestroyImage(ausschnitt);
}

}  // namespace korvex
