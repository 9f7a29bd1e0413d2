/*
 * Passes the calls for the 3D view on to the current connection, but only once it has opened the
 * view; until then, and after gl_vergessen, they do nothing.
 */
#include "platform/gl.h"

#include "platform/fenster_intern.h"

namespace korvex {

namespace {

bool bereit = false;

}  // namespace

bool gl_oeffnen(Rechteck lage) {
  if (!bereit && fenster_offen()) bereit = anschluss().gl_oeffnen(lage);
  return bereit;
}

bool gl_bereit() { return bereit; }

void gl_lage(Rechteck lage) {
  if (bereit) anschluss().gl_lage(lage);
}

void gl_tauschen() {
  if (bereit) anschluss().gl_tauschen();
}

bool gl_lesen(Bild& bild) { return bereit && anschluss().gl_lesen(bild); }

void gl_vergessen() { bereit = false; }

}  // namespace korvex
