// Moves material within a region to where it bears the load, at a given share of the full volume.
//
//   ▒▒▒▒▒▒▒▒▒▒▒▒        █▀▀▀▀▀▀▀▀▀▀█      Every node has a density from 0 to 1. Where the strain energy is above the average
//   ▒▒▒▒▒▒▒▒▒▒▒▒  ───►  █ ▀▄    ▄▀ █      it grows, elsewhere it falls, by 0.2 at most after each solution. Nodes outside of
//   ▒▒▒▒▒▒▒▒▒▒▒▒        █   ▀▄▄▀   █      all regions are full.
//
//   topologie_optimierung_anpassen();   // after the displacements of an iteration; does nothing where none is asked for
#pragma once

namespace korvex {

void topologie_optimierung_anpassen();
void weichere_topologie_melden();  // after the last step: a direction to cast in may cost more than the new shape gains

}  // namespace korvex
