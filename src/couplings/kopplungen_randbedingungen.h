// Supports, equations and contacts that never open: the records of one condition each. Where a node lacks a degree of freedom,
// there is nothing to couple.
#pragma once

namespace korvex {

void zylinderlagerung_zu_kopplung_umwandeln(int randbedingung);
void equation_zu_kopplung_umwandeln(int randbedingung);
bool smallkontakt_zu_kopplung_umwandeln(int randbedingung);  // true: nothing else stops one of its parts

void solid_als_schalen_verwenden();  // solids computed as shells keep their thickness

}  // namespace korvex
