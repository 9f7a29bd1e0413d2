#include "platform/fenster_x11.h"

#include <X11/XKBlib.h>
#include <X11/Xatom.h>
#include <X11/Xutil.h>
#include <poll.h>
#include <sys/eventfd.h>

#include <algorithm>
#include <atomic>
#include <cmath>
#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <utility>

#include "platform/ikone.h"
#include "platform/prozess.h"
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

// Nobody sees the window any more: the application is asked to save what it has, and can show nothing.
[[noreturn]] void ohne_anzeige_enden() {
  static bool begonnen = false;
  if (std::exchange(begonnen, true)) std::_Exit(1);
  anschluss_setzen(anschluss_ohne_anzeige());
  fenster_verloren();
  std::fflush(nullptr);
  std::_Exit(1);
}

// The server has gone. Xlib ends the program behind this.
int anzeige_verloren(Display*) {
  std::fputs("die Anzeige ist nicht mehr erreichbar\n", stderr);
  ohne_anzeige_enden();
}

// The user logs out, or somebody ends the program: it does so between two events, when the model is whole. Where it has no time
// for that, a second signal ends it at once. A terminal or a session that closes sends several together, which count as one.
std::atomic<double> endsignal = 0;  // when the first one came
int wecker = -1;                    // ends the waiting for events
constexpr double zugleich = 1;      // seconds

void ende_verlangen(int) {
  const double jetzt = uhr_sekunden();
  if (endsignal > 0 && jetzt - endsignal > zugleich) std::_Exit(1);
  if (endsignal == 0) endsignal = jetzt;
  eventfd_write(wecker, 1);
}

// Ctrl+C in the terminal that started the program is often meant for something else. So the application may ask; as long as it
// has no answer, the next one ends the program like any other signal.
std::atomic<double> unterbrechung = 0;  // when it came
bool angekommen = false;                // the application knows

void unterbrechen(int signal) {
  if (unterbrechung > 0) {
    if (uhr_sekunden() - unterbrechung > zugleich) ende_verlangen(signal);
    return;
  }
  unterbrechung = uhr_sekunden();
  eventfd_write(wecker, 1);
}

bool unterbrechung_melden() {
  if (unterbrechung == 0 || std::exchange(angekommen, true)) return false;
  ereignis_melden({.art = EREIGNIS_AUFRUF, .aufruf = [] {
                     fenster_unterbrochen();
                     angekommen = false;
                     unterbrechung = 0;
                   }});
  return true;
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
  const Ikone ikone = fensterikone(datei);
  if (ikone.argb.empty()) return;
  std::vector<unsigned long> worte{static_cast<unsigned long>(ikone.breite), static_cast<unsigned long>(ikone.hoehe)};
  worte.insert(worte.end(), ikone.argb.begin(), ikone.argb.end());
  eigenschaft(fenster, "_NET_WM_ICON", XA_CARDINAL, 32, worte.data(), worte.size());
}

// The window that has the input: the last dialog or, without one, the main window. The screen where there is none.
Window vorderstes() {
  int nummer = FENSTERANZAHL - 1;
  while (nummer > HAUPTFENSTER && !x.fenster[nummer]) --nummer;
  return x.fenster[nummer] ? x.fenster[nummer] : x.wurzel;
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
  a.background_pixel = x11_farbwert(hintergrund);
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
  if (eltern) x11_partner_folgen(static_cast<Window>(eltern), partnerleiste);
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
    x11_ablage_uebergeben();
    x11_gl_vergessen();
    x11_decke_vergessen();
    x11_partner_vergessen();
  }
  const Window fenster = std::exchange(x.fenster[nummer], 0);
  if (nummer != HAUPTFENSTER && vorderstes() != x.wurzel) tastatur_nehmen(vorderstes(), CurrentTime);
  XDestroyWindow(x.anzeige, fenster);
  XSync(x.anzeige, False);
}

void groesse_melden(const XConfigureEvent& e, int nummer) {
  if (nummer == HAUPTFENSTER) ereignis_melden({.art = EREIGNIS_GROESSE, .x = e.width / x.massstab, .y = e.height / x.massstab});
}

Umschaltung umschaltung(unsigned zustand) {
  return zustand & ControlMask ? STRG_GEHALTEN : zustand & ShiftMask ? SHIFT_GEHALTEN : OHNE_UMSCHALTUNG;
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
                   .zeit = e.time / 1000.,
                   .umschaltung = umschaltung(e.state)});
}

void uebersetzen(XEvent& e) {
  if (x11_ablage_ereignis(e)) return;
  x11_partner_ereignis(e);
  if (e.type == Expose && (x11_gl_erneuern(e.xexpose) || x11_decke_erneuern(e.xexpose))) return;
  if (e.type == MappingNotify) XRefreshKeyboardMapping(&e.xmapping);
  const auto stelle = std::find(std::begin(x.fenster), std::end(x.fenster), e.xany.window);
  // The key that has closed a dialog is still let go there.
  if (stelle == std::end(x.fenster) && e.type == KeyRelease) return x11_taste(e.xkey, HAUPTFENSTER);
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
                       .zeit = e.xmotion.time / 1000.,
                       .umschaltung = umschaltung(e.xmotion.state)});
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
  if (endsignal > 0) ohne_anzeige_enden();
  if (unterbrechung_melden()) return true;  // there is something to do: no time to wait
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
  wecker = eventfd(0, EFD_CLOEXEC | EFD_NONBLOCK);
  for (const int signal : {SIGTERM, SIGHUP}) signal_abfangen(signal, ende_verlangen);
  signal_abfangen(SIGINT, unterbrechen);
  x.wurzel = DefaultRootWindow(x.anzeige);
  x.massstab = massstab_bestimmen(x.anzeige);
  x11_visual_waehlen(x);
  XkbSetDetectableAutoRepeat(x.anzeige, True, nullptr);  // a key that is held down is let go once
  return &x;
}

Atom x11_atom(const char* name) { return XInternAtom(x.anzeige, name, False); }

bool x11_fehlerfrei() {
  XSync(x.anzeige, False);
  return !std::exchange(fehler, false);
}

// Whoever has just looked for events has sent all that is written. XFlush here would read events, too, and poll sleep on them.
bool x11_warten(double sekunden) {
  pollfd leitungen[] = {{ConnectionNumber(x.anzeige), POLLIN, 0}, {wecker, POLLIN, 0}};
  poll(leitungen, 2, sekunden < 0 ? -1 : static_cast<int>(std::ceil(sekunden * 1000)));
  eventfd_t geweckt;
  if (leitungen[1].revents) eventfd_read(wecker, &geweckt);
  return leitungen[0].revents != 0;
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
