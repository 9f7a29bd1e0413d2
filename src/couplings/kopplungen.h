// Turns everything that ties degrees of freedom together into couplings, in an order in which they can be eliminated.
//
//   kopplungen_erzeugen();                       // once per run; the records: model/kopplungssatz.h
//   schurgraf_durch_kopplungen_ergaenzen();      // couplings/schurkomplement.h
//
// Whoever depends on others comes before those:   u1 = u2 + 3 u6,   then   u2 = 0.5 u7 + 0.5 u8
//
// A degree of freedom can depend once only, and not on itself through others. Equations and contacts then let another of theirs
// follow (couplings/naehte.h), and so where a displacement is prescribed. Ties are glued on (couplings/klebschicht.h). Of
// *COUPLING both are errors, and it counts before what is prescribed: unless a rigid one leads a single node, which then leads
// it.
#pragma once

#include <string>
#include <vector>

namespace korvex {

void kopplungen_erzeugen();

// The dependent values from the others, the last coupling first. After a solve only those that were eliminated.
void abhaengige_freiheitsgrade_bestimmen(bool nur_fixierte);
void abhaengige_werte_bestimmen(double* x, bool nur_fixierte = false);  // in a vector by degree of freedom from 1
void abhaengige_schritte_bestimmen();                                   // of a transient run, see Bewegung

// In such a vector: what pushes dependent ones goes to those that lead them, and so does an amount that they hold, like a volume.
void abhaengige_entlasten(double* f);
void feste_entlasten(double* f);  // what pushes fixed ones goes
void abhaengige_verteilen(double* menge);

// By node, as bits: where the deck prescribes a displacement, and where a coupling gives it.
std::vector<int> vorgegebene_freiheitsgrade();
std::vector<int> abhaengige_freiheitsgrade();
std::string komponenten(int maske);  // "1, 3" for the bits 0 and 2

// One constraint or condition each. Where a node lacks a degree of freedom, there is nothing to couple.
void rbe2_zu_kopplungen_umwandeln(int mpc, int getauschte = 0);  // bits in which the reference node follows its only one
void rbef_translation_zu_kopplungen_umwandeln(int mpc);
void rbef_rotation_zu_kopplungen_umwandeln(int mpc);
void zylinderlagerung_zu_kopplung_umwandeln(int randbedingung);
void equation_zu_kopplung_umwandeln(int randbedingung);
bool smallkontakt_zu_kopplung_umwandeln(int randbedingung);  // true: nothing else stops one of its parts

// Parts that are joined firmly conduct heat to each other: the dependent nodes of a constraint take the mean temperature of the
// others by weight, where they have one.
void temperaturen_der_mpc_koppeln(int mpc);

void solid_als_schalen_verwenden();  // solids computed as shells keep their thickness

}  // namespace korvex
