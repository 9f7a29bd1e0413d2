// The mouse over the 3D area.
//
//                        no dialog open                       a dialog open
//   left                 turns                                picks: a node when it is let go, an element when pressed
//   middle, right, wheel moves, zooms, zooms                  nothing
//   with Ctrl            the same, drawn as an outline        the same
//   right click          the menu of the area                 while an outline, chain or loop is drawn: how to end it
//
// Before that come the gestures that a button of the menu bar has asked for (slot 603), each for one time.
#pragma once

namespace korvex {

struct Mausevent;

enum Mausgeste {
  GESTE_KEINE = 0,
  GESTE_LUPE = 1,         // zooms to a box
  GESTE_DREHPUNKT = 2,    // the point that is clicked comes into the middle
  GESTE_PROPERTY = 3,     // hides what has the property of the clicked element
  GESTE_AUSBLENDEN = 4,   // hides what lies in a box
  GESTE_AUSWAHLBOX = 11,  // the selection panel has these two, and keeps them
  GESTE_AUSWAHLPOLYGON = 12
};

void kwUserOpenGL_Mausevent(const char* name, const Mausevent& e);

}  // namespace korvex
