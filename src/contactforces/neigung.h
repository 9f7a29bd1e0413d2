// Faces that lean a little, in a linear run.
//
//       p  p  p  p  p
//    ┌─────────────────┐     A plate tilts by a hair, and its forces on the mat lean with it. They push the mat to the open side,
//    │  steel     _.-' │     the load presses beside its middle, and the plate tilts more: each iteration adds to it. But a
//    └───────.--''─────┘     linear run has no more than half of this effect, since its levers stay as they were drawn.
//     ░░░░░░░░ mat ░░░░  →
//
// Between stiff parts that ends by itself, and what leans pushes aside. Where it doesn't, laufzustand.kontakt.neigung_ruht: the
// flat faces of these bodies push as they were drawn, and what they lean counts only where it is much. So no more than a
// hundredth of a force is lost aside, which friction would hold as well. Round ones push as they lie: a pin that turns in its
// hole would feel friction.
#pragma once

#include "contact/rundflaeche.h"
#include "model/vektor.h"

namespace korvex {

// A face at a place of a contact, with the normals of its surface in the model.
struct Kontaktseite {
  int flaeche;
  const Knotennormalen& anfangs;
};
// The normal that counts in place of `jetzt`, which the first of both faces has there. The contact is `weite` from end to end.
Vektor ohne_neigung(const Vektor& jetzt, const Kontaktseite& seite, const Kontaktseite& andere, double weite);

}  // namespace korvex
