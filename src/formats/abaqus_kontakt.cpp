#include "formats/abaqus_kontakt.h"

namespace korvex {

void abaqusinertiarelief_einlesen() {}
void abaquskontakt_einlesen() {}
void abaqusfluidstrukturkopplung_einlesen() {}
void abaqusoptimierung_einlesen() {}

}  // namespace korvex
