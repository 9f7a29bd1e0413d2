/*
 * Fills a combo box with the names of the fitting properties and turns what is chosen or typed
 * there into a reference to a property. Nothing is stored here: the state is the text of the box
 * and whether its entry is active, which marks a new property. propertywahl_geaendert switches
 * that entry on or off, and the reading functions depend on it. After new elements have joined the
 * model, the box is filled again.
 */
#include "dialogs/propertywahl.h"

#include <algorithm>
#include <string>

#include "model/element.h"
#include "model/property.h"
#include "model/text.h"
#include "toolkit/auswahlliste.h"
#include "toolkit/eingabe.h"
#include "viewer/dialog.h"
#include "viewer/teile.h"

namespace korvex {

namespace {

constexpr Text neue_property = "neue Property", aufforderung = "Property waehlen";

bool passt(const Propertywahl& wahl, int property) {
  return wahl.typen.empty() || std::ranges::find(wahl.typen, propertytyp_lesen(property)) != wahl.typen.end();
}

}  // namespace

void viewer_elementproperty_in_combobox_eintragen(const Propertywahl& wahl, int gezeigte) {
  kwElementtoechter_loeschen(wahl.box);
  property_erfragen(wahl);
  for (int p = 1; p <= property_anzahl(); ++p) {
    if (!passt(wahl, p)) continue;
    boxzeile_anlegen(wahl.box, propertyname(p));
    // Without a given property, the first one that fits is shown.
    if (!gezeigte) gezeigte = p;
  }
  if (!wahl.eingabe.empty()) boxzeile_anlegen(wahl.box, element_sprache(neue_property));
  if (gezeigte && passt(wahl, gezeigte)) kwCombobox_Text_setzen(wahl.box, propertyname(gezeigte));
}

void property_erfragen(const Propertywahl& wahl) {
  kwCombobox_Entry_zuweisen(wahl.box, "");
  kwCombobox_Text_setzen(wahl.box, element_sprache(aufforderung));
}

void propertywahl_geaendert(const Propertywahl& wahl) {
  // The line is known by its translated text, so it must be compared in the same language as it
  // was entered.
  const bool neu = text_lesen(wahl.box) == element_sprache(neue_property);
  if (neu) kwEntry_Text_setzen(wahl.eingabe, "");
  kwCombobox_Entry_zuweisen(wahl.box, neu ? wahl.eingabe : Text{});
}

std::vector<int> gezeigte_property(const Propertywahl& wahl) {
  const bool neue = kwCombobox_Entry_aktiv(wahl.box);
  const std::string name(neue ? gekuerzt(text_lesen(wahl.eingabe)) : text_lesen(wahl.box));
  // A typed name that already exists gives the existing property, not a second one.
  if (const int property = propertynummer_bestimmen(name)) return {property};
  if (!neue || name.empty()) return {};
  std::vector<int> verweis = packname(name);
  // The sign tells the two forms apart: viewer_property_bestimmen checks the type only if the
  // first number is positive.
  verweis[0] = -verweis[0];
  return verweis;
}

std::vector<int> viewer_property_bestimmen(const Propertywahl& wahl) {
  std::vector<int> verweis = gezeigte_property(wahl);
  if (verweis.empty())
    ablehnen(kwCombobox_Entry_aktiv(wahl.box) ? "es ist keine Property angegeben" : "es muss eine Property angegeben werden");
  else if (verweis[0] > 0 && !passt(wahl, verweis[0]))
    return ablehnen("die angegebene Property existiert bereits und passt nicht zum Elementtyp"), std::vector<int>{};
  return verweis;
}

int zuwachs_uebernehmen(const Propertywahl& wahl) {
  const int vorhandene = element_anzahl();
  zuwachs_uebernehmen();
  // The overload without arguments. If it adds no element, the box stays as it is.
  if (element_anzahl() == vorhandene) return 1;
  viewer_elementproperty_in_combobox_eintragen(wahl, elementproperty_lesen(element_anzahl()));
  dialog_anordnen();
  return 1;
}

}  // namespace korvex
