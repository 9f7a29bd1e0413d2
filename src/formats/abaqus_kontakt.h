// *CONTACT, *INERTIA RELIEF, *CFSI and the optimisation keywords.
#pragma once

namespace korvex {

void abaqusinertiarelief_einlesen();
void abaquskontakt_einlesen();
void abaqusfluidstrukturkopplung_einlesen();
void abaqusoptimierung_einlesen();

}  // namespace korvex
