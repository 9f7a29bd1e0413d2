// Bodies that press on each other, and may part. A node of the one meets a face of the other:
//
//        o  slave           gap = n (o - foot) >= 0      it does not get through
//        |  n               force     F       >= 0      it pushes, and never pulls
//   --*--+-----*--  face    gap x F           = 0       only where it touches
//
//   system_aufbauen();
//   kontakt_vorbereiten();                // finds the faces, and holds bodies that nothing but their contact holds
//   ...                                   // solve for x
//   kontakt_verschiebungen_hinzufuegen(x, linear, ursache);    // x with the forces that keep the bodies apart: their change
//
// The forces of the last iteration are part of the right-hand side that system_aufbauen() makes.
#pragma once

#include <string>
#include <vector>

namespace korvex {

void kontaktkraefte_einbauen(double* b);
void kontakt_vorbereiten();
// As a part of all; negative: there is no contact. `ursache`: what may lie behind a part that nothing holds, or nothing.
float kontakt_verschiebungen_hinzufuegen(double* x, bool linear, std::string (*ursache)());

// In a transient run, see analysis/augenblick.h. The way is that of all degrees of freedom.
bool kontakt_trifft(const double* weg);                   // somebody gets through a face on it. Finds the places
std::vector<double> vor_beruehrung_bremsen(double* weg);  // at these places nobody does any more. The forces for that

}  // namespace korvex
