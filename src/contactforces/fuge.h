// A joint: places where bodies may touch. Each of them has a gap or a force, and none pulls. It knows no model, but how forces
// at the places open them.
//
//   guess who touches ──► press these until they have no gap ──► does one of them pull, or an open one get through?
//           ▲                                                             │ yes                     │ no
//           └────────────────────── they change sides ◄───────────────────┘                         └──► that's it
//
//   const Werte kraft = fuge_schliessen({.luft = luft, .kraft = bisher, .zu = vermutlich, .eigene = eigene}, genau,
//                                       {.oeffnung = ..., .zerlegen = ..., .schaetzen = ...});
#pragma once

#include <functional>
#include <vector>

#include "contactforces/wertevektor.h"

namespace korvex {

// All of it by place.
struct Fuge {
  Werte luft, kraft;     // the gaps that these forces leave
  std::vector<char> zu;  // who touches: a guess will do
  Werte eigene;          // how far a force of 1 opens a place where nothing else gives way
};

// How the bodies give way.
struct Nachgeben {
  std::function<Werte(const Werte& kraft)> oeffnung;          // how far forces open all places
  std::function<bool(const std::vector<char>& zu)> zerlegen;  // asked before each step: these are closed now. true: it estimates
                                                              // otherwise than before
  std::function<Werte(const Werte& luft)> schaetzen;          // forces that open the closed ones by about such gaps
};

// The forces: what touches has no more gap than `genau`, and nothing gets through by more. An error where it can't be told.
Werte fuge_schliessen(Fuge f, double genau, const Nachgeben& koerper);

}  // namespace korvex
