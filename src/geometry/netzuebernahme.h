// Meshes the components of a CAD file, fills them, and takes them into the model once they are sound.
//
//      components that are open still <------------+
//                    |                             |
//       mesh all of them, fill them                |  element size x 0.7
//                    |                             |
//        maengel_bestimmen --- something wrong     |  at most three passes
//                    |                |            |
//                    |     the same once more with |
//                    |     a cleaned surface ------+
//                    |                |
//                  sound <------------+
//                    |
//           into the model, at once
//
// What stays unsound goes in as its best pass leaves it, and is named.
#pragma once

#include <functional>
#include <map>
#include <set>
#include <string>

#include "geometry/freiformnetz.h"
#include "geometry/stlimport.h"
#include "geometry/stlmodell.h"

namespace korvex {

inline constexpr char FLAECHENNAME[] = "VDA-Flaechen_";  // before the name of a component: its skin, where it is filled, too

struct Durchgang {
  std::set<int> bauteile;
  double groesse;
  Vernetzungsart art;
};

struct Netzauftrag {
  int arten;
  double groesse;
  bool vorgegeben;  // by the user: then there is one pass
  double anfang;    // of the import, uhr_sekunden()
  double flaeche;   // of all components
  std::set<int> bauteile = {};
  std::set<int> offene = {};                // of them: their faces enclose nothing, however fine they are
  std::map<int, std::string> namen = {};    // of the groups that `vernetzen` makes, for the properties
  std::map<int, double> volumen = {};       // of the components, where it is known
  Gruppenname namenlos = vda_propertyname;  // for connected parts without one of these names

  // Puts the surface elements into the empty work store. Returns how many faces are missing of which components.
  std::function<std::map<int, int>(const Durchgang&)> vernetzen = {};
};

Importergebnis netz_uebernehmen(const Netzauftrag& auftrag);

}  // namespace korvex
