// Ties meshes that meet without common nodes: nodes of the one hang on the nearest face of the other.
#include <algorithm>
#include <string>

#include "dialogs/propertywahl.h"
#include "editing/netzkopplung.h"
#include "graphics/eintragszuwachs.h"
#include "mesh/elementauswahl.h"
#include "mesh/knotenauswahl.h"
#include "model/einstellungen.h"
#include "model/mpc.h"
#include "model/property.h"
#include "viewer/dialog.h"
#include "viewer/teile.h"

namespace korvex {

namespace {

constexpr int aus_elementen = 30480, aus_knoten = 10480, alle_elementarten = 511, alle_knotenarten = 255;
constexpr int flaechentypen = FILTER_DREIECKE | FILTER_VIERECKE | FILTER_TETRAEDER | FILTER_KEILE | FILTER_HEXAEDER;

constexpr Text art = "CX_ElementinkompatibelAuswahl", propertybox = "CX_ElementinkompatibelProperty",
               abstand = "EY_ElementinkompatibelAbstand";
constexpr int propertytypen[] = {PROPERTY_SCHALE, PROPERTY_SOLID};
constexpr Propertywahl propertywahl = {propertybox, {}, propertytypen};  // no new one: it has to have elements already

// Both modes share menu, title and button text and differ in what is picked. The distance field is
// shown for elements only, as aufnehmen reads it in that mode alone.
constexpr Dialogmodus modi[] = {{.schluessel = aus_elementen,
                                 .menue = "MI_ElementErzeugenInkompatibel",
                                 .auswahl = "Elemente anbinden",
                                 .titel = "Inkompatible Netze",
                                 .speichern = "RBE speichern",
                                 .zeigen = "CO_ElementinkompatibelAbstand CO_Elementinkompatibel_Elementauswahl",
                                 .elementmodi = alle_elementarten,
                                 .elementfilter = flaechentypen},
                                {.schluessel = aus_knoten,
                                 .menue = "MI_ElementErzeugenInkompatibel",
                                 .auswahl = "Knoten anbinden",
                                 .titel = "Inkompatible Netze",
                                 .speichern = "RBE speichern",
                                 .zeigen = "CO_Elementinkompatibel_Knotenauswahl",
                                 .knotenmodi = alle_knotenarten}};
constexpr Dialogteil teile[] = {
    {"CO_ElementinkompatibelAuswahl", "", 0, 0, 215, 30},
    {art, "CO_ElementinkompatibelAuswahl", 10, 5, 204, 20, "Elemente anbinden"},
    {"CI_ElementinkompatibelElement", art, 0, 0, 0, 0, "Elemente anbinden"},
    {"CI_ElementinkompatibelKnoten", art, 0, 0, 0, 0, "Knoten anbinden"},
    {"CO_ElementinkompatibelProperty", "", 0, 0, 215, 50},
    {"LB_ElementinkompatibelProperty", "CO_ElementinkompatibelProperty", 10, 0, 204, 20, "Anbindungsproperty:"},
    {propertybox, "CO_ElementinkompatibelProperty", 90, 25, 124, 20, "Property waehlen"},
    {"CO_ElementinkompatibelAbstand", "", 0, 0, 215, 50},
    {"LB_ElementinkompatibelAbstand", "CO_ElementinkompatibelAbstand", 10, 0, 204, 20, "maximaler Abstand:"},
    {abstand, "CO_ElementinkompatibelAbstand", 90, 25, 124, 20, "1.0",
     "nur Elemente, deren Knoten einen kleineren Abstand von den Elementen mit der Anbindungsproperty haben werden durch "
     "RBE3-Elemente angebunden"},
    {"CO_Elementinkompatibel_OkAbbrechen", "", 0, 0, 215, 40},
    {"CO_Elementinkompatibel_Elementauswahl", "", 0, 0, 215, 210},
    {"CO_Elementinkompatibel_Knotenauswahl", "", 0, 0, 215, 210},
};

// Nodes that hang on a face already, in the journal or in the model: a second tie would contradict the first one.
Angebundene angebundene_knoten() {
  // Word 4 of a tie is a count and its nodes follow, so zaehlinhalt gets the address of the count,
  // not that of the first node. Ties still in the journal are collected as well as those of the
  // model.
  Angebundene angebundene;
  for (const Zuwachs& neu : journalzuwachs())
    neue_kopplungen_besuchen(neu, [&](const int* kopplung) { anbinden(angebundene, zaehlinhalt(kopplung + 4)); });
  // Model records count from 1. Constraints of a type other than RBE3 are passed over, so a node
  // that hangs on one of those is not held back by this set.
  for (int m = 1; m <= mpc_anzahl(); ++m)
    if (mpctyp_lesen(m) == MPC_RBE3) anbinden(angebundene, zaehlinhalt(mpcknoten_lesen(m)));
  return angebundene;
}

// 0 = refused with a message
float abstand_lesen() {
  // Both refusals below only give their message; the value returned at the end tells the caller.
  // The test is written as !(grenze > 0) so that it also catches a NaN, which grenze <= 0 would
  // let through.
  float grenze = 0;
  if (zahlen_lesen(abstand, {&grenze, 1}) != 1)
    ablehnen("es muss ein maximaler Abstand groesser null angegeben werden");
  else if (!(grenze > 0))
    ablehnen("der maximale Abstand muss groesser null sein");
  // A negative entry becomes 0, the caller's sign for refused: -2 gives the message and then 0,
  // while 1.5 comes back unchanged.
  return std::max(grenze, 0.f);
}

constexpr Text nichts_nahe = "es wurde kein Knoten angebunden. Anbinden laesst sich nur an ein nahes Netz mit anderer Property";

// Runs the whole way from the pick to one journal entry: read selection, property and distance,
// search for ties, drop those of nodes tied before, enter the rest. Each early return lies before
// zuwachs_eintragen, so a refused attempt adds no ties.
int aufnehmen() {
  const bool einzeln = key_lesen() == aus_knoten;
  const std::vector<int> gewaehlt = einzeln ? knoten_uebernehmen() : elemente_uebernehmen();
  const int property = propertynummer_bestimmen(text_lesen(propertybox));
  if (!property) return ablehnen("es muss eine Property ausgewaehlt werden");
  // In node mode the distance field is hidden and its text is not read. The constant used instead
  // has to be greater than zero, or the next check would end each attempt in that mode.
  const float grenze = einzeln ? kein_abstand : abstand_lesen();
  // No message here, since abstand_lesen has already given one.
  if (!(grenze > 0)) return 0;
  // Gathered before the search because netze_verbinden takes the set too. The node search does not
  // get it, so there the filter below is what keeps out nodes that are tied already.
  const Angebundene angebundene = angebundene_knoten();
  const std::vector<int> gefundene =
      einzeln ? knoten_anbinden(gewaehlt, property) : netze_verbinden(gewaehlt, property, grenze, angebundene);
  // A record is five leading words, the last of them a count, and then that many nodes. With
  // satz[4] = 4 the copy takes 5 + 4 = 9 words. Whether it is kept depends on its first node,
  // satz[5], alone; the other nodes of the record may be in use elsewhere.
  std::vector<int> kopplungen;
  kopplungssaetze_besuchen(gefundene, [&](const int* satz) {
    if (!angebundene.knoten.contains(satz[5])) kopplungen.insert(kopplungen.end(), satz, satz + 5 + satz[4]);
  });
  // The message also comes when ties were found but each was dropped by the filter. An empty pick
  // is not refused here and goes on with an empty list.
  if (kopplungen.empty() && !gewaehlt.empty()) return ablehnen(nichts_nahe);
  return zuwachs_eintragen(key_lesen(), {.naehte = kopplungen});
}

// A pick and an input both run the full search with the current fields. OK searches nothing anew:
// it saves what earlier events have put into the journal.
int auswerten(int ereignis) {
  switch (ereignis) {
    case AUSWAHL:
    case EINGABE: return aufnehmen();
    case OK: return zuwachs_uebernehmen();
    default: return -1;
  }
}

// Both calls get the same propertywahl, so the list and the question keep to shell and solid
// properties.
bool oeffnen(Text) {
  viewer_elementproperty_in_combobox_eintragen(propertywahl);
  property_erfragen(propertywahl);
  return true;
}

}  // namespace

// The box named as modusbox holds two entries whose texts equal .auswahl of the two modes. Whoever
// rewords one should reword the other with it.
extern const Dialog dialog_inkompatiblenetze = {.name = "Elementinkompatibel",
                                                .auswerten = auswerten,
                                                .oeffnen = oeffnen,
                                                .modi = modi,
                                                .teile = teile,
                                                .modusbox = art,
                                                .merkmale = ERGEBNIS_AUS | AUSWAHL_HAT_WERTE | MIT_ZWISCHENKNOTEN,
                                                .hilfe = "elemente/ElementeErzeugenInkompatibel"};

}  // namespace korvex
