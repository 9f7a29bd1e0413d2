#include "platform/fenster_x11.h"

#include <X11/XKBlib.h>
#include <X11/Xatom.h>
#include <X11/Xutil.h>
#include <poll.h>

#include <algorithm>
#include <bit>
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <utility>

#include "platform/ikone.h"
#include "platform/uhr.h"

namespace korvex {

namespace {

constexpr std::uint32_t hintergrund = 0xBFCDDB;
constexpr long eingaben = KeyPressMask | KeyReleaseMask | ButtonPressMask | ButtonReleaseMask | PointerMotionMask | ExposureMask |
                          StructureNotifyMask | FocusChangeMask;
constexpr int partnerleiste = 25;  // pixels that the partner's window keeps free at its top

X11 x;
bool fehler = false;

// A partner's window or the other side of the clipboard may be gone at any time: that must not end the program.
int fehler_merken(Display*, XErrorEvent*) {
  fehler = true;
  return 0;
}

// The desktop says how large things should be; where it does not, a screen as high as a 4K one gets double size.
int massstab_bestimmen(Display* anzeige) {
  const int hoehe = DisplayHeight(anzeige, DefaultScreen(anzeige));
  int massstab = hoehe >= 2000 ? 2 : 1;
  const char* dpi = XGetDefault(anzeige, "Xft", "dpi");
  if (dpi && std::atof(dpi) > 0) massstab = static_cast<int>(std::lround(std::atof(dpi) / 96));
  while (massstab > 1 && hoehe / massstab < 720) --massstab;
  return std::clamp(massstab, 1, 4);
}

// The picture is sent as it is where the screen has 8 bits for each colour. Depth 24 comes before 32, whose alpha is full.
void visual_waehlen() {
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
  const auto guete = [&](const Visual& v, int tiefe) { return !wie_das_bild(v) ? 0 : tiefe == 24 ? 2 : tiefe == 32 ? 1 : 0; };
  for (int i = 0; i < anzahl; ++i) {
    if (guete(*alle[i].visual, alle[i].depth) <= guete(*x.visual, x.tiefe)) continue;
    x.visual = alle[i].visual;
    x.tiefe = alle[i].depth;
  }
  if (alle) XFree(alle);
  x.umrechnen = guete(*x.visual, x.tiefe) < 2;
  x.farben = XCreateColormap(x.anzeige, x.wurzel, x.visual, AllocNone);
}

// 8 bits of a colour, in its place on this screen.
unsigned long kanal(std::uint32_t farbe, int verschiebung, unsigned long maske) {
  if (maske == 0) return 0;
  const int von = std::countr_zero(maske), bits = std::popcount(maske);
  const unsigned long wert = (farbe >> verschiebung & 0xFF) * 0x101;  // 16 bits
  return wert >> (16 - bits) << von;
}

unsigned long farbwert(std::uint32_t farbe) {
  if (!x.umrechnen) return farbe;
  const Visual& v = *x.visual;
  return kanal(farbe, 16, v.red_mask) | kanal(farbe, 8, v.green_mask) | kanal(farbe, 0, v.blue_mask) |
         (x.tiefe == 32 ? 0xFF000000ul : 0);
}

// The server has gone. Xlib ends the program behind this, so the application is asked here to save what it has; it can show
// nothing any more.
int anzeige_verloren(Display*) {
  static bool gemeldet = false;
  if (std::exchange(gemeldet, true)) std::_Exit(1);
  std::fputs("die Anzeige ist nicht mehr erreichbar\n", stderr);
  anschluss_setzen(anschluss_ohne_anzeige());
  fenster_verloren();
  std::fflush(nullptr);
  std::_Exit(1);
}

void eigenschaft(Window fenster, const char* name, Atom typ, int format, const void* daten, std::size_t anzahl) {
  XChangeProperty(x.anzeige, fenster, x11_atom(name), typ, format, PropModeReplace, static_cast<const unsigned char*>(daten),
                  static_cast<int>(anzahl));
}

void titel_setzen(Window fenster, const std::string& titel) {
  XStoreName(x.anzeige, fenster, titel.c_str());
  eigenschaft(fenster, "_NET_WM_NAME", x11_atom("UTF8_STRING"), 8, titel.data(), titel.size());
}

void ikone_setzen(Window fenster, const std::string& datei) {
  const Ikone ikone = ikone_lesen(datei);
  if (ikone.argb.empty()) return;
  std::vector<unsigned long> worte{static_cast<unsigned long>(ikone.breite), static_cast<unsigned long>(ikone.hoehe)};
  worte.insert(worte.end(), ikone.argb.begin(), ikone.argb.end());
  eigenschaft(fenster, "_NET_WM_ICON", XA_CARDINAL, 32, worte.data(), worte.size());
}

// The window that has the input: the last dialog or, without one, the main window.
Window vorderstes() {
  int nummer = FENSTERANZAHL - 1;
  while (nummer > HAUPTFENSTER && !x.fenster[nummer]) --nummer;
  return x.fenster[nummer];
}

// A dialog belongs to the window that asks, keeps its size and opens over the middle of it.
void dialog_einrichten(Window dialog, Window haupt, int breite, int hoehe) {
  XWindowAttributes a;
  int links = 0, oben = 0;
  Window kind;
  XGetWindowAttributes(x.anzeige, haupt, &a);
  XTranslateCoordinates(x.anzeige, haupt, x.wurzel, 0, 0, &links, &oben, &kind);
  XSizeHints groesse{};
  groesse.flags = USPosition | PPosition | PMinSize | PMaxSize;
  groesse.min_width = groesse.max_width = breite;
  groesse.min_height = groesse.max_height = hoehe;
  groesse.x = std::max(links + (a.width - breite) / 2, 0);
  groesse.y = std::max(oben + (a.height - hoehe) / 2, 0);
  XSetWMNormalHints(x.anzeige, dialog, &groesse);
  XMoveWindow(x.anzeige, dialog, groesse.x, groesse.y);
  XSetTransientForHint(x.anzeige, dialog, haupt);
  const Atom art = x11_atom("_NET_WM_WINDOW_TYPE_DIALOG"), zustand = x11_atom("_NET_WM_STATE_MODAL");
  eigenschaft(dialog, "_NET_WM_WINDOW_TYPE", XA_ATOM, 32, &art, 1);
  eigenschaft(dialog, "_NET_WM_STATE", XA_ATOM, 32, &zustand, 1);
}

bool gescheitert(const std::string& grund) {
  fensterfehler_merken(grund);
  return false;
}

bool keine_verbindung() {
  const char* anzeige = std::getenv("DISPLAY");
  if (!anzeige || !*anzeige) return gescheitert("es gibt keine Anzeige, DISPLAY ist nicht gesetzt");
  return gescheitert("die Anzeige DISPLAY=" + std::string(anzeige) + " ist nicht erreichbar");
}

bool oeffnen(int nummer, const std::string& titel, int breite, int hoehe, long long eltern, const std::string& ikone) {
  if (!x11_verbinden()) return keine_verbindung();
  XWindowAttributes partner;
  x11_fehlerfrei();
  if (eltern && (!XGetWindowAttributes(x.anzeige, static_cast<Window>(eltern), &partner) || !x11_fehlerfrei()))
    return gescheitert("das Parentfenster gibt es nicht");

  XSetWindowAttributes a{};
  a.background_pixel = farbwert(hintergrund);
  a.border_pixel = 0;
  a.colormap = x.farben;
  a.bit_gravity = NorthWestGravity;
  a.event_mask = eingaben;
  breite *= x.massstab;
  hoehe *= x.massstab;
  const Window fenster =
      XCreateWindow(x.anzeige, eltern ? static_cast<Window>(eltern) : x.wurzel, 0, eltern ? partnerleiste : 0, breite, hoehe, 0,
                    x.tiefe, InputOutput, x.visual, CWBackPixel | CWBorderPixel | CWColormap | CWBitGravity | CWEventMask, &a);
  if (!x11_fehlerfrei()) return gescheitert("die Anzeige lehnt das Fenster ab");
  if (!x.stift) x.stift = XCreateGC(x.anzeige, fenster, 0, nullptr);
  if (nummer != HAUPTFENSTER) dialog_einrichten(fenster, vorderstes(), breite, hoehe);
  x.fenster[nummer] = fenster;
  titel_setzen(fenster, titel);
  ikone_setzen(fenster, ikone);
  XClassHint klasse{const_cast<char*>("korvex"), const_cast<char*>("KORVEX")};
  XSetClassHint(x.anzeige, fenster, &klasse);
  Atom schliessen = x11_atom("WM_DELETE_WINDOW");
  XSetWMProtocols(x.anzeige, fenster, &schliessen, 1);
  return true;
}

void anzeigen(int nummer) {
  XMapRaised(x.anzeige, x.fenster[nummer]);
  XFlush(x.anzeige);
}

void tastatur_nehmen(Window fenster, Time zeit) { XSetInputFocus(x.anzeige, fenster, RevertToParent, zeit); }

void schliessen(int nummer) {
  if (nummer == HAUPTFENSTER) {
    x11_gl_vergessen();
    x11_decke_vergessen();
  }
  const Window fenster = std::exchange(x.fenster[nummer], 0);
  if (nummer != HAUPTFENSTER) tastatur_nehmen(vorderstes(), CurrentTime);
  XDestroyWindow(x.anzeige, fenster);
  XSync(x.anzeige, False);
}

void groesse_melden(const XConfigureEvent& e, int nummer) {
  if (nummer == HAUPTFENSTER) ereignis_melden({.art = EREIGNIS_GROESSE, .x = e.width / x.massstab, .y = e.height / x.massstab});
}

// The wheel comes as a press and a release of the buttons 4 and 5: one of them is enough.
void maus_melden(const XButtonEvent& e, int nummer) {
  const bool rad = e.button == Button4 || e.button == Button5;
  if (e.button > Button5 || (rad && e.type == ButtonRelease)) return;
  if (e.type == ButtonPress && !rad) {
    // Nobody else gives the keyboard to a window that lives in another program's. It stays with an open dialog.
    XRaiseWindow(x.anzeige, vorderstes());
    tastatur_nehmen(vorderstes(), e.time);
  }
  ereignis_melden({.art = EREIGNIS_MAUS,
                   .fenster = nummer,
                   .x = e.x / x.massstab,
                   .y = e.y / x.massstab,
                   .code = static_cast<int>(e.button),
                   .unten = !rad && e.type == ButtonPress,
                   .zeit = e.time / 1000.});
}

void uebersetzen(XEvent& e) {
  if (x11_ablage_ereignis(e)) return;
  if (e.type == Expose && (x11_gl_erneuern(e.xexpose) || x11_decke_erneuern(e.xexpose))) return;
  if (e.type == MappingNotify) XRefreshKeyboardMapping(&e.xmapping);
  const auto stelle = std::find(std::begin(x.fenster), std::end(x.fenster), e.xany.window);
  if (stelle == std::end(x.fenster)) return;
  const int nummer = static_cast<int>(stelle - std::begin(x.fenster));
  switch (e.type) {
    case KeyPress:
    case KeyRelease: x11_taste(e.xkey, nummer); break;
    case ButtonPress:
    case ButtonRelease: maus_melden(e.xbutton, nummer); break;
    case MotionNotify:
      ereignis_melden({.art = EREIGNIS_MAUS,
                       .fenster = nummer,
                       .x = e.xmotion.x / x.massstab,
                       .y = e.xmotion.y / x.massstab,
                       .code = MAUS_BEWEGT,
                       .zeit = e.xmotion.time / 1000.});
      break;
    case MapNotify:
      if (nummer != HAUPTFENSTER) tastatur_nehmen(e.xmap.window, CurrentTime);
      break;
    case FocusIn:  // some window managers give it to whatever is clicked
      if (e.xfocus.window != vorderstes() && e.xfocus.mode == NotifyNormal) tastatur_nehmen(vorderstes(), CurrentTime);
      break;
    case FocusOut:  // also told of focus that was only the pointer's
      if (e.xfocus.detail != NotifyPointer && e.xfocus.detail != NotifyInferior) x11_tasten_loslassen(uhr_sekunden());
      break;
    case ConfigureNotify: groesse_melden(e.xconfigure, nummer); break;
    case Expose: {
      const XExposeEvent& r = e.xexpose;
      const int s = x.massstab;
      if (nummer == HAUPTFENSTER)
        schirm_zeigen({r.x / s, r.y / s, r.width / s + 2, r.height / s + 2});
      else
        ereignis_melden({.art = EREIGNIS_NEUZEICHNEN, .fenster = nummer});
      break;
    }
    case DestroyNotify:  // the partner took it along
      if (e.xdestroywindow.window == x.fenster[HAUPTFENSTER]) fenster_beenden(0);
      break;
    case ClientMessage:
      if (static_cast<Atom>(e.xclient.data.l[0]) == x11_atom("WM_DELETE_WINDOW"))
        ereignis_melden({.art = EREIGNIS_SCHLIESSEN, .fenster = nummer});
      break;
  }
}

void freigelegtes() {
  XSync(x.anzeige, False);
  for (XEvent e; XCheckTypedEvent(x.anzeige, Expose, &e);) uebersetzen(e);
}

bool abholen(double sekunden) {
  if (XPending(x.anzeige) == 0 && sekunden != 0) x11_warten(sekunden);
  while (XPending(x.anzeige) > 0) {
    XEvent e;
    XNextEvent(x.anzeige, &e);
    uebersetzen(e);
  }
  return true;
}

}  // namespace

X11* x11_verbinden() {
  if (x.anzeige) return &x;
  x.anzeige = XOpenDisplay(nullptr);
  if (!x.anzeige) return nullptr;
  XSetErrorHandler(fehler_merken);
  XSetIOErrorHandler(anzeige_verloren);
  x.wurzel = DefaultRootWindow(x.anzeige);
  x.massstab = massstab_bestimmen(x.anzeige);
  visual_waehlen();
  XkbSetDetectableAutoRepeat(x.anzeige, True, nullptr);  // a key that is held down is let go once
  return &x;
}

Atom x11_atom(const char* name) { return XInternAtom(x.anzeige, name, False); }

bool x11_fehlerfrei() {
  XSync(x.anzeige, False);
  return !std::exchange(fehler, false);
}

bool x11_warten(double sekunden) {
  XFlush(x.anzeige);
  pollfd leitung{ConnectionNumber(x.anzeige), POLLIN, 0};
  return poll(&leitung, 1, sekunden < 0 ? -1 : static_cast<int>(std::ceil(sekunden * 1000))) > 0;
}

void x11_senden(Window ziel, const Bild& bild, Rechteck r, int zx, int zy) {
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
      for (int i = 0; i < p.breite; ++i) XPutPixel(ausschnitt, i, y, farbwert(punkte[static_cast<std::size_t>(y) * zeile + i]));
  } else {
    ausschnitt->data = reinterpret_cast<char*>(punkte);
    ausschnitt->bytes_per_line = zeile * 4;
    ausschnitt->byte_order = std::endian::native == std::endian::little ? LSBFirst : MSBFirst;
  }
  XPutImage(x.anzeige, ziel, x.stift, ausschnitt, 0, 0, zx * s, zy * s, p.breite, p.hoehe);
  ausschnitt->data = nullptr;  // it is not the image's own
  XDestroyImage(ausschnitt);
}

const Anschluss& x11_anschluss() {
  static const Anschluss mit_anzeige = {
      .massstab = [] { return x11_verbinden() ? x.massstab : 1; },
      .oeffnen = oeffnen,
      .anzeigen = anzeigen,
      .schliessen = schliessen,
      .titel = [](const std::string& titel) { titel_setzen(x.fenster[HAUPTFENSTER], titel); },
      .senden = [](int fenster, const Bild& bild, Rechteck r) { x11_senden(x.fenster[fenster], bild, r, r.x, r.y); },
      .decke = x11_decke,
      .freigelegtes = freigelegtes,
      .abholen = abholen,
      .zeit = uhr_sekunden,
      .gl_oeffnen = x11_gl_oeffnen,
      .gl_lage = x11_gl_lage,
      .gl_tauschen = x11_gl_tauschen,
      .gl_lesen = x11_gl_lesen,
      .text_setzen = x11_text_setzen,
      .text_lesen = x11_text_lesen,
      .bild_setzen = x11_bild_setzen,
  };
  return mit_anzeige;
}

}  // namespace korvex
