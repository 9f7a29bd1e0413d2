// What in a deck will not do to a flow what its author expects.
#pragma once

namespace korvex {

void stroemungseinstellungen_pruefen();
void zustrom_pruefen();  // of the flow that has been computed, or refused
bool zuflussturbulenz_fehlt();

}  // namespace korvex
