/*
 * Opens the test screen, tells whether the X server has come to rest and copies the window's area
 * into a picture, all but the first over the connection that the program itself draws with.
 */
#include "viewer/bilder_x11.h"

#include <X11/Xutil.h>

#include "platform/fenster_x11.h"
#include "xserver.h"

namespace korvex {

bool bildschirm_bereitstellen(const char* groesse) { return xserver_starten(groesse); }

bool fenster_in_ruhe() {
  Display* anzeige = x11_verbinden()->anzeige;
  // Waits until the server has worked off the requests sent so far, so that events they caused are
  // already there when XPending counts them.
  XSync(anzeige, False);
  return XPending(anzeige) == 0;
}

// Over the connection of the window itself: everything drawn before is in it.
Bild fenster_aufnehmen() {
  const X11& x = *x11_verbinden();
  const Window fenster = x.fenster[HAUPTFENSTER];
  XWindowAttributes a{};
  XGetWindowAttributes(x.anzeige, fenster, &a);
  int links = 0, oben = 0;
  Window kind;
  XTranslateCoordinates(x.anzeige, fenster, x.wurzel, 0, 0, &links, &oben, &kind);
  Bild bild;
  bild_groesse(bild, a.width, a.height, 1);
  // Read from the root window and not from the window itself, so that menus lying over it are in
  // the picture; hence the translated corner.
  XImage* inhalt = XGetImage(x.anzeige, x.wurzel, links, oben, a.width, a.height, AllPlanes, ZPixmap);
  for (int i = 0; inhalt && i < a.width * a.height; ++i) bild.rgb[i] = XGetPixel(inhalt, i % a.width, i / a.width) & 0xFFFFFF;
  if (inhalt) XDestroyImage(inhalt);
  return bild;
}

}  // namespace korvex
