// Shells beside each other that don't lie the same way, though a pressure or their section counts on it:
//
//    ┌──►──┬──►──┐
//    │     ▲▼    │      Two that face the same way run against each other along their edge. Where three meet, two of them
//    └──◄──┴──◄──┘      always run the same way.
#pragma once

namespace korvex {

void gegenlaeufigen_druck_melden();  // one pressure that pushes neighbours to opposite sides
void schichten_pruefen();            // layers that are stacked the other way round, and fibres that go on across themselves

}  // namespace korvex
