/*
 * Puts an OpenGL window inside the main window and draws through GLX. x11_gl_oeffnen chooses a
 * format, creates the child window with that format's visual and makes the context current; the
 * other calls work on the window, context and place kept here. Places come in points and become
 * pixels on the way to the server. x11_gl_vergessen has to run while the display is still open,
 * before the main window takes the child with it.
 */
#include <GL/glx.h>

#include <algorithm>

#include "platform/fenster_x11.h"
#include "platform/gl.h"

namespace korvex {

namespace {

Window ansicht = 0;
GLXContext kontext = nullptr;
Rechteck ort;

// Of the colours the most bits that there are; a screen of 16 bits has 5 of each.
// clang-format off
constexpr int eigenschaften[] = {
    GLX_RENDER_TYPE, GLX_RGBA_BIT, GLX_DRAWABLE_TYPE, GLX_WINDOW_BIT, GLX_X_VISUAL_TYPE, GLX_TRUE_COLOR, GLX_DOUBLEBUFFER, True,
    GLX_RED_SIZE,    5,            GLX_GREEN_SIZE,    5,              GLX_BLUE_SIZE,     5,              GLX_DEPTH_SIZE,   24,
    None};
// clang-format on

XRectangle pixel(Rechteck r, int s) {
  // At scale 2 a view of {250, 49, 980, 761} becomes 500, 98, 1960, 1522. The server refuses a
  // window without width or height, so each is at least 1.
  return {static_cast<short>(r.x * s), static_cast<short>(r.y * s), static_cast<unsigned short>(std::max(r.breite * s, 1)),
          static_cast<unsigned short>(std::max(r.hoehe * s, 1))};
}

Window kindfenster(X11& x, Visual* visual, int tiefe) {
  XSetWindowAttributes a{};
  // The visual may differ from that of the main window. Then the server accepts the child only
  // with a colormap of its own visual and an explicit border pixel.
  a.colormap = XCreateColormap(x.anzeige, x.wurzel, visual, AllocNone);
  a.border_pixel = 0;
  a.event_mask = ExposureMask;  // the mouse and the keys go on to the main window
  const XRectangle r = pixel(ort, x.massstab);
  return XCreateWindow(x.anzeige, x.fenster[HAUPTFENSTER], r.x, r.y, r.width, r.height, 0, tiefe, InputOutput, visual,
                       CWColormap | CWBorderPixel | CWEventMask, &a);
}

void anordnen(X11& x, Window fenster) {
  const XRectangle r = pixel(ort, x.massstab);
  XMoveResizeWindow(x.anzeige, fenster, r.x, r.y, r.width, r.height);
}

}  // namespace

bool x11_gl_oeffnen(Rechteck lage) {
  X11& x = *x11_verbinden();
  int fehler, ereignis, anzahl = 0;
  if (!glXQueryExtension(x.anzeige, &fehler, &ereignis)) return false;
  GLXFBConfig* formate = glXChooseFBConfig(x.anzeige, DefaultScreen(x.anzeige), eigenschaften, &anzahl);
  if (!formate || anzahl == 0) return false;
  // With 32 bits the step by which faces lie behind their edges is too small to have an effect.
  const GLXFBConfig* mit_24_bit = std::find_if(formate, formate + anzahl, [&x](GLXFBConfig f) {
    int tiefe = 0;
    return glXGetFBConfigAttrib(x.anzeige, f, GLX_DEPTH_SIZE, &tiefe) == 0 && tiefe == 24;
  });
  // Without a format of exactly 24 bits the first one has to do, which GLX has sorted to the
  // front. It is copied before the list is freed.
  const GLXFBConfig format = mit_24_bit < formate + anzahl ? *mit_24_bit : formate[0];
  XFree(formate);
  XVisualInfo* info = glXGetVisualFromFBConfig(x.anzeige, format);
  if (!info) return false;
  ort = lage;
  // Clears errors of earlier requests, so that the check below speaks only of the window and the
  // context.
  x11_fehlerfrei();
  ansicht = kindfenster(x, info->visual, info->depth);
  kontext = glXCreateNewContext(x.anzeige, format, GLX_RGBA_TYPE, nullptr, True);
  XFree(info);
  if (!x11_fehlerfrei() || !kontext || !glXMakeCurrent(x.anzeige, ansicht, kontext)) return false;
  XMapWindow(x.anzeige, ansicht);
  return true;
}

void x11_gl_tauschen() { glXSwapBuffers(x11_verbinden()->anzeige, ansicht); }

void x11_gl_lage(Rechteck lage) {
  X11& x = *x11_verbinden();
  const bool neue_groesse = lage.breite != ort.breite || lage.hoehe != ort.hoehe;
  ort = lage;
  anordnen(x, ansicht);
  if (neue_groesse) x11_gl_tauschen();  // the frame being drawn keeps its old size until it has been shown
}

bool x11_gl_erneuern(const XExposeEvent& e) {
  // True tells uebersetzen that the event is dealt with, as this window is not in its table.
  if (!ansicht || e.window != ansicht) return false;
  ereignis_melden({.art = EREIGNIS_NEUZEICHNEN});
  return true;
}

// Reads the back buffer, so it has to come before the swap, after which its content is undefined.
bool x11_gl_lesen(Bild& bild) {
  const int s = x11_verbinden()->massstab;
  bild = {};
  bild_groesse(bild, ort.breite * s, ort.hoehe * s, 1);
  glReadBuffer(GL_BACK);
  glPixelStorei(GL_PACK_ALIGNMENT, 4);
  // This pair of format and type gives words of 0xAARRGGBB; the mask below takes off the alpha.
  glReadPixels(0, 0, bild.breite, bild.hoehe, GL_BGRA, GL_UNSIGNED_INT_8_8_8_8_REV, bild.rgb.data());
  for (std::uint32_t& p : bild.rgb) p &= 0xFFFFFF;
  for (int y = 0; y < bild.hoehe / 2; ++y) {  // the bottom row comes first
    const auto oben = bild.rgb.begin() + static_cast<std::ptrdiff_t>(y) * bild.breite;
    // With 5 rows, 0 changes places with 4 and 1 with 3, while the middle one stays.
    std::swap_ranges(oben, oben + bild.breite, bild.rgb.end() - static_cast<std::ptrdiff_t>(y + 1) * bild.breite);
  }
  return glGetError() == GL_NO_ERROR;
}

void x11_gl_vergessen() {
  X11& x = *x11_verbinden();
  if (kontext) {
    // A context that is still current would not be destroyed until it is released.
    glXMakeCurrent(x.anzeige, None, nullptr);
    glXDestroyContext(x.anzeige, kontext);
  }
  kontext = nullptr;
  ansicht = 0;
}

}  // namespace korvex
