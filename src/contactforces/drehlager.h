// Parts that turn about each other in a linear run: a strap on its pin, a ball in its socket.
//
//        ____
//       /  _ \_____▼       A linear run knows levers as they were drawn. Were the nodes that carry the strap sought where it has
//      |  (o)  ____|       turned to, the pin's force would pass beside the axis, and turn it on.
//       \____/
//
// Nothing but the corners of its mesh holds a pin that is free to turn. So forces pass through the axis, and it stays where it
// is: a turn that nothing drives is none, and one that a moment drives has to be held by something else.
//
//   drehlager_finden();                                  // once, from the first places, which are those of the parts as drawn
//   ungedreht_suchen(satz, [&] { ... });                 // the nodes about the axis lie as if neither part had turned about it
#pragma once

#include <functional>

#include "model/vektor.h"

namespace korvex {

void drehlager_finden();
void ungedreht_suchen(int satz, const std::function<void()>& suchen);

// What is left of a way of the node over the face without turns about the axes that both bodies have there.
Vektor ohne_drehung(int satz, int slave, int flaeche, const Vektor& weg);

}  // namespace korvex
