// What a run is asked to put out, quantity by quantity, whatever requests the model has for it.
//
//   ausgabe_verlangen(B_KNOTENDATEI, KG_SPANNUNG, true);   // the request for all nodes has it from now on, or a new one
//   ausgabe_verlangen(B_KNOTENDATEI, KG_SPANNUNG, false);  // no request has it; those that ask for nothing else are gone
//
//   beobachtung_verlangen(17, 1 << BEOBACHTE_VERSCHIEBUNG | 1 << BEOBACHTE_MISES);   // these two at node 17, and no others
#pragma once

#include "model/anforderung.h"

namespace korvex {

bool ausgabe_verlangt(int typ, int groesse);
void ausgabe_verlangen(int typ, int groesse, bool ja);

// A model that asks for nothing gets displacements and stresses at the nodes.
bool ausgaben_fehlen();
void ausgaben_vorgeben();

// Time steps from one set of results to the next.
int ausgabefrequenz();
void ausgabefrequenz_setzen(int frequenz);

// One node whose results are noted at every time step.
enum Beobachtung { BEOBACHTE_VERSCHIEBUNG = 1, BEOBACHTE_SPANNUNG, BEOBACHTE_MISES, BEOBACHTE_HAUPTSPANNUNG };
int beobachteter_knoten();  // the first one, 0 = none
int beobachtete_groessen(int knoten);
void beobachtung_verlangen(int knoten, int groessen);

}  // namespace korvex
