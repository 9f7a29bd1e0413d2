// Constraints between groups of nodes, and the couplings into which the solver turns them.
//
//   int rbe2[] = {MPC_RBE2, 63, 0, nummer, 6, k1, g, k2, g, k3, g};   // type, mask, system or axis, number, count, pairs
//   int i = mpc_schreiben(rbe2);                    // pairs of node and weight (a float word); k1 is the reference node
//   mpcnamen_schreiben("DECKEL", "FLANSCH");        // every constraint gets both names at once
//   mpcknoten_lesen(i);                             // {6, k1, g, k2, g, k3, g}
//
//   word 0 mark · 1 type · 2 mask, bit k - 1 = degree of freedom k · 3 coordinate system or axis · 4 show word ·
//   5, 6 offsets of the two names · 7 number, from the range of the elements · 8 count of the pair words, which follow
#pragma once

#include "model/speicher.h"

namespace korvex {

enum Mpctyp { MPC_RBE2 = 1, MPC_RBE3 = 2, MPC_TRANSLATION = 101, MPC_ROTATION = 102 };

int mpc_schreiben(const int* werte);
void mpcnamen_schreiben(std::string_view name, std::string_view flaeche);
void mpcknoten_ersetzen(int mpc, std::span<const int> paare);  // they are counted at their nodes
void mpcnamen_lesen(int mpc, char* name, char* flaeche);       // "CONSTRAINT_4711" for a record without names
inline int mpc_anzahl() { return mpczeiger[0]; }
inline int* mpcsatz(int mpc) { return satz_lesen(speicher[MPCS], mpc); }
inline int mpc_markieren(int mpc, int flag) { return satz_markieren(speicher[MPCS], mpc, flag); }

inline int mpctyp_lesen(int mpc) { return mpcsatz(mpc)[1]; }
inline void mpctyp_aendern(int mpc, int typ) { mpcsatz(mpc)[1] = typ; }
inline int mpcfreiheitsgrad_lesen(int mpc) { return mpcsatz(mpc)[2]; }
inline void mpcfreiheitsgrad_schreiben(int mpc, int maske) { mpcsatz(mpc)[2] = maske; }
inline int mpckoordinatensystem_lesen(int mpc) { return mpcsatz(mpc)[3]; }
inline int mpcachse_lesen(int mpc) { return mpcsatz(mpc)[3]; }
inline int mpcshow_lesen(int mpc) { return mpcsatz(mpc)[4]; }
inline void mpcshow_setzen(int mpc, int wert) { mpcsatz(mpc)[4] = wert; }
inline int mpcnummer_lesen(int mpc) { return mpcsatz(mpc)[7]; }
inline int* mpcknoten_lesen(int mpc) { return mpcsatz(mpc) + 8; }  // {c, pairs}

// Couplings: {count, type, pairs of node x 10 + component and coefficient}; the sum of coefficient x value is 0.
//
//   int gleich[] = {5, 105, 10 * k1 + 3, float2integer(1), 10 * k2 + 3, float2integer(-1)};   // z of k1 follows z of k2
//   kopplungen_schreiben(gleich);
inline int kopplungen_schreiben(const int* werte) { return zaehlsatz_schreiben(speicher[KOPPLUNGEN], werte); }
inline int* kopplungen_lesen(int kopplung) { return satz_lesen(speicher[KOPPLUNGEN], kopplung) + 1; }
inline int kopplungstyp_lesen(int kopplung) { return kopplungen_lesen(kopplung)[1]; }
inline int kopplungs_anzahl() { return kopplungszeiger[0]; }
inline int kopplungen_markieren(int kopplung, int flag) { return satz_markieren(speicher[KOPPLUNGEN], kopplung, flag); }
void alle_kopplungen_loeschen();
void kopplungen_kuerzen(int anzahl);  // to the first ones

// Puts at each position the coupling that the mark there names; contacts keep naming theirs.
void kopplungen_sortieren();

}  // namespace korvex
