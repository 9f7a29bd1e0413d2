// The tree beside the 3D area: groups for each kind of model content, below them the single sets, materials, properties,
// curves and contacts. A right click opens what can be done with an item; a dialog takes the tree's place while it is open.
//
//   Knoten                      TI_Knoten      menu MI_Knoten
//   Knotenset                   TI_Knotenset   menu MI_Knotenset1
//     [x] EINSPANNUNG           TI_Kset_...    menu MI_Knotenset2, menueobjekt() == "EINSPANNUNG"
#pragma once

#include <string>
#include <vector>

#include "formats/modellimport.h"
#include "viewer/sprache.h"

namespace korvex {

void strukturbaum_erzeugen();

// Members of the groups. Flag 0 removes them all; any other adds those of the records behind `anzahlen`.
void strukturbaum_anpasssen(int flag, const Datenanzahlen& anzahlen);
void strukturbaum_erneuern();              // after a change of many records; load cases stay
void strukturbaum_property(int property);  // for whoever makes a property

// The branch that this menu opens on, or on whose members, behind those that it grows from, as the tree shows them; empty for
// other menus.
std::vector<std::string> baumweg(Text menue);

// One member: a new set, material, curve, contact or load case, and its end.
enum Baumgruppe { BAUM_KNOTENSET, BAUM_ELEMENTSET, BAUM_MATERIAL, BAUM_PROPERTY, BAUM_FUNKTION, BAUM_KONTAKT, BAUM_LASTFALL };
void baumeintrag_hinzufuegen(Baumgruppe gruppe, Text name);
void baumeintrag_loeschen(Baumgruppe gruppe, Text name);

// Sets and load cases have a check box. A click on it runs the command TI_Kset_, TI_Eset_ or TI_Erg_ (viewer/befehle.h), with
// the member's name as menueobjekt().
void baumeintrag_ankreuzen(Baumgruppe gruppe, Text name, bool an);
bool baumeintrag_angekreuzt(Baumgruppe gruppe, Text name);

}  // namespace korvex
