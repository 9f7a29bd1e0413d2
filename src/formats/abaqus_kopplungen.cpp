#include "formats/abaqus_kopplungen.h"

namespace korvex {

void abaquscoupling_einlesen() {}
void abaqustie_einlesen() {}
void abaqusequation_einlesen() {}

}  // namespace korvex
