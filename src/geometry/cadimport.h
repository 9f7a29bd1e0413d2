// A CAD file becomes a mesh: what the import dialog asks for, from the file to the model.
//
//   const Importergebnis e = caddatei_importieren({"halter.stp", 0, VOLUMEN, 1});    // in elements of a size that fits it
//
// STEP files also leave their geometry in the model. With neither surfaces nor volume, only beams along free curves join it.
#pragma once

#include "geometry/stlimport.h"

namespace korvex {

struct Cadauftrag {
  std::string datei;
  double groesse;  // of the elements; 0 = from the part
  int arten;
  double faktor;  // all lengths are multiplied by it
};
std::string dateiart(const std::string& datei);  // ".step" for "Halter.STEP"
bool ist_stepdatei(const std::string& datei);    // .stp or .step

// The geometry of the file, and the kinds that are asked for. Free curves become beams of this size when there are none, or no
// faces: beside faces they are sketches and axes.
Importergebnis viewer_stepdatei_einlesen(const std::string& pfad, double groesse, int arten, double faktor = 1);

Importergebnis caddatei_importieren(const Cadauftrag& auftrag);

}  // namespace korvex
