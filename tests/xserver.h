// An X server without a monitor, and a hand that plays the user on a connection of its own.
#pragma once

#include <X11/Xlib.h>
#include <X11/Xutil.h>
#include <X11/extensions/XTest.h>
#include <fcntl.h>
#include <signal.h>
#include <sys/prctl.h>
#include <unistd.h>

#include <chrono>
#include <cstdlib>
#include <functional>
#include <string>
#include <thread>

namespace korvex {

// Starts it on a free display and sets DISPLAY; it ends with this process.
inline bool xserver_starten(const char* bildschirm) {
  int rohr[2];
  if (pipe(rohr) != 0) return false;
  if (fork() == 0) {
    prctl(PR_SET_PDEATHSIG, SIGKILL);
    close(rohr[0]);
    dup2(open("/dev/null", O_WRONLY), STDERR_FILENO);  // its words would stand among those of the program
    const std::string nummer = std::to_string(rohr[1]);
    execlp("Xvfb", "Xvfb", "-displayfd", nummer.c_str(), "-screen", "0", bildschirm, "-nolisten", "tcp", nullptr);
    _exit(1);
  }
  close(rohr[1]);
  std::string nummer;
  for (char c; read(rohr[0], &c, 1) == 1 && c != '\n';) nummer += c;
  close(rohr[0]);
  return !nummer.empty() && setenv("DISPLAY", (":" + nummer).c_str(), 1) == 0;
}

// Waits until something has come true; a loaded machine may take its time.
inline bool bald(const std::function<bool()>& bedingung) {
  for (int i = 0; i < 1000; ++i) {
    if (bedingung()) return true;
    std::this_thread::sleep_for(std::chrono::milliseconds(10));
  }
  return false;
}

struct Hand {
  Display* d = XOpenDisplay(nullptr);
  Window wurzel = DefaultRootWindow(d);

  ~Hand() { XCloseDisplay(d); }

  // The top-level window with this title, once it is shown.
  Window fenster(const std::string& titel) {
    Window gefunden = 0;
    bald([&] {
      Window w, eltern, *kinder = nullptr;
      unsigned anzahl = 0;
      XQueryTree(d, wurzel, &w, &eltern, &kinder, &anzahl);
      for (unsigned i = 0; i < anzahl && !gefunden; ++i) {
        char* name = nullptr;
        XWindowAttributes a{};
        const bool heisst_so = XFetchName(d, kinder[i], &name) && titel == name;
        if (heisst_so && XGetWindowAttributes(d, kinder[i], &a) && a.map_state == IsViewable) gefunden = kinder[i];
        if (name) XFree(name);
      }
      if (kinder) XFree(kinder);
      return gefunden != 0;
    });
    return gefunden;
  }
  void zeigen(Window w, int x, int y) {
    int wx, wy;
    Window kind;
    XTranslateCoordinates(d, w, wurzel, x, y, &wx, &wy, &kind);
    XTestFakeMotionEvent(d, 0, wx, wy, 0);
    XSync(d, False);
  }
  void knopf(int nummer, bool unten) {
    XTestFakeButtonEvent(d, nummer, unten, 0);
    XSync(d, False);
  }
  void taste(KeySym k, bool unten) {
    XTestFakeKeyEvent(d, XKeysymToKeycode(d, k), unten, 0);
    XSync(d, False);
  }
  void tippen(KeySym k) {
    taste(k, true);
    taste(k, false);
  }
  std::vector<std::uint32_t> bild(Window w, int breite, int hoehe) {
    std::vector<std::uint32_t> rgb;
    XImage* i = XGetImage(d, w, 0, 0, breite, hoehe, AllPlanes, ZPixmap);
    for (int y = 0; i && y < hoehe; ++y)
      for (int x = 0; x < breite; ++x) rgb.push_back(XGetPixel(i, x, y) & 0xFFFFFF);
    if (i) XDestroyImage(i);
    return rgb;
  }
};

}  // namespace korvex
