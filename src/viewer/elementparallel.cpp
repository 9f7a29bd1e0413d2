// Layers of solids on picked shells, along their normals or about an axis; and copies of shells beside them.
#include <algorithm>
#include <utility>

#include "model/bewegung.h"
#include "model/einstellungen.h"
#include "model/element.h"
#include "model/elementbau.h"
#include "model/knoten.h"
#include "model/parallelflaeche.h"
#include "model/property.h"
#include "model/topologie.h"
#include "toolkit/container.h"
#include "toolkit/eingabe.h"
#include "toolkit/label.h"
#include "toolkit/tastenfilter.h"
#include "viewer/dialog.h"
#include "viewer/propertywahl.h"

namespace korvex {

namespace {

enum { PARALLELVOLUMEN = 30460, ROTATIONSVOLUMEN = 30465, PARALLELFLAECHE = 30470 };
enum { LAYOUT = 11, PROPERTY_GEWAEHLT = 12 };

constexpr Text box = "CX_ElementparallelAuswahl", volumen = "CO_ElementparallelVolumen", achse = "CO_ElementparallelAchse",
               flaeche = "CO_ElementparallelFlaechen", hoehenlabel = "LB_ElementparallelHoehe",
               hoeheneingabe = "EY_ElementparallelHoehe", schichteingabe = "EY_ElementparallelSchichten",
               propertybox = "CX_ElementparallelProperty", propertyeingabe = "EY_ElementparallelProperty",
               stuetzeingabe = "EY_ElementparallelStuetz", achseneingabe = "EY_ElementparallelAchse",
               abstandseingabe = "EY_ElementparallelAbstand";

constexpr int propertytypen[] = {PROPERTY_SOLID};
constexpr Propertywahl propertywahl = {propertybox, propertyeingabe, propertytypen};

// The uses differ only in key, text of the mode box and visible containers; what may be picked is
// the same for all.
constexpr Dialogmodus modus(int schluessel, Text auswahl, Text zeigen) {
  return {.schluessel = schluessel,
          .menue = "MI_ElementErzeugenParallel",
          .auswahl = auswahl,
          .titel = "Extrudieren",
          .speichern = "Elemente speichern",
          .zeigen = zeigen,
          .elementmodi = 511,
          .elementfilter = 3};
}
// The axis container lies inside the volume container, so the rotation has to name both, while the
// parallel volume names only the outer one and leaves the axis hidden.
constexpr Dialogmodus modi[] = {modus(PARALLELVOLUMEN, "Parallelvolumen", volumen),
                                modus(ROTATIONSVOLUMEN, "Rotationsvolumen", "CO_ElementparallelVolumen CO_ElementparallelAchse"),
                                modus(PARALLELFLAECHE, "Parallelflaeche", flaeche)};
// The axis part begins at 150, just where the volume container ends without rotation; anordnen
// makes that container 250 high when the axis is needed.
constexpr Dialogteil teile[] = {
    {"CO_ElementparallelAuswahl", "", 0, 0, 215, 30},
    {box, "CO_ElementparallelAuswahl", 10, 5, 204, 20, "Parallelvolumen"},
    {"CI_ElementparallelVolumen", box, 0, 0, 0, 0, "Parallelvolumen"},
    {"CI_ElementparallelRotation", box, 0, 0, 0, 0, "Rotationsvolumen"},
    {"CI_ElementparallelFlaechen", box, 0, 0, 0, 0, "Parallelflaeche"},
    {volumen, "", 0, 0, 215, 150},
    {hoehenlabel, volumen, 10, 0, 200, 20, "Gesamthoehe:"},
    {hoeheneingabe, volumen, 90, 25, 124, 20, "", "Gesamthoehe/Gesamtwinkel aller erzeugten Elementschichten", EINGABE_ZAHL},
    {"LB_ElementparallelSchichten", volumen, 10, 50, 200, 20, "Anzahl der Schichten:"},
    {schichteingabe, volumen, 90, 75, 124, 20, "1", "Anzahl der erzeugten Elementschichten", EINGABE_NUMMER},
    {"LB_ElementparallelProperty", volumen, 10, 100, 200, 20, "Volumenproperty:"},
    {propertybox, volumen, 90, 125, 124, 20},
    {propertyeingabe, volumen, 90, 125, 124, 20, "", "", 0, VERBORGEN},
    {achse, volumen, 0, 150, 215, 100},
    {"LB_ElementparallelStuetz", achse, 10, 0, 200, 20, "Drehachsenstuetzpunkt:"},
    {stuetzeingabe, achse, 90, 25, 124, 20, "", "drei Koordinaten des Fusspunktes der Drehachse", EINGABE_DREI_ZAHLEN},
    {"LB_ElementparallelAchse", achse, 10, 50, 200, 20, "Drehachsenrichtung:"},
    {achseneingabe, achse, 90, 75, 124, 20, "", "drei Komponeten des Richtungsvektors der Drehachse", EINGABE_DREI_ZAHLEN},
    {flaeche, "", 0, 0, 215, 50},
    {"LB_ElementparallelAbstand", flaeche, 10, 0, 200, 20, "Abstand:"},
    {abstandseingabe, flaeche, 90, 25, 124, 20, "", "Abstand der erzeugten Parallelflaeche von der Ausgangsflaeche",
     EINGABE_ZAHL},
    {"CO_Elementparallel_OkAbbrechen", "", 0, 0, 215, 40},
    {"CO_Elementparallel_Elementauswahl", "", 0, 0, 215, 210},
};
// The mode box is listed because anordnen has to run after each change of use.
constexpr Steuerung steuerungen[] = {{box, LAYOUT}, {propertybox, PROPERTY_GEWAEHLT}};

// Runs at opening and after a change of the mode box, and relies on the key of the new use being
// set by then. The typed value is cleared because a height makes no sense as an angle. It returns
// true in each case, so the dialog opens.
bool anordnen(Text = {}) {
  const bool gedreht = key_lesen() == ROTATIONSVOLUMEN;
  kwLabel_Text_setzen(hoehenlabel, element_sprache(gedreht ? "Gesamtwinkel:" : "Gesamthoehe:"));
  kwContainer_Abmessungen_setzen(volumen, 0, 0, 215, gedreht ? 250 : 150);
  kwEntry_Text_setzen(hoeheneingabe, "");
  kwEntry_Text_setzen(schichteingabe, "1");
  viewer_elementproperty_in_combobox_eintragen(propertywahl);
  return true;
}

// Zero is refused too.
float wert_lesen(Text eingabe) {
  float wert = 0;
  // Empty, unreadable and surplus input all become 0, so the callers need only one test and one
  // message. The count decides: "3 4" has already written 3 into wert but is still rejected.
  return zahlen_lesen(eingabe, {&wert, 1}) == 1 ? wert : 0;
}

// Point and direction. False after a refusal.
bool achse_lesen(float* werte) {
  // One number is enough; missing ones keep what werte held, so the caller must pass six zeros.
  // "5" is then the point 5, 0, 0. The direction need not have length one.
  if (zahlen_lesen(stuetzeingabe, {werte, 3}) < 1) return ablehnen("ein Stuetzpunkt der Drehachse muss angegeben werden");
  return (zahlen_lesen(achseneingabe, {werte + 3, 3}) >= 1 && laenge(vektor(werte + 3)) > 0) ||
         ablehnen("der Richtungsvekter der Drehachse muss eine Komponente ungleich null besitzen");
}

// Nothing after a refusal.
Abbildung entlang_der_normalen(const std::vector<int>& schalen, double weite) {
  std::vector<Vektor> versatz = parallelversatz(schalen);
  // After the message an empty Abbildung goes back, which both callers test before they use it.
  if (versatz.empty())
    return ablehnen("Normalen benachbarter Schalen heben sich auf: \"Orientierung angleichen\" wendet die verkehrten"), nullptr;
  // The offsets are moved into the function object, since it is called after this function has
  // ended. They are indexed by node number.
  return [versatz = std::move(versatz), weite](const Vektor& p, int knoten) {
    return p + weite * versatz[static_cast<std::size_t>(knoten)];
  };
}

// More than half a turn would fill the same place twice.
bool auf_beiden_seiten(const std::vector<int>& schalen, const float* achse) {
  constexpr double deutlich = 1e-3;
  const Vektor punkt = vektor(achse), richtung = vektor(achse + 3);
  std::vector<Vektor> hebel;
  Vektor weitester{0, 0, 0};
  for (const int e : schalen)
    for (const int k : zaehlfeld(elementknoten_lesen(e)).subspan(1)) {
      // The lever is perpendicular to the axis and grows with the distance from it. Nodes on
      // opposite sides have levers whose scalar product is negative.
      hebel.push_back(kreuzprodukt(richtung, knotenort(k) - punkt));
      if (laenge(hebel.back()) > laenge(weitester)) weitester = hebel.back();
    }
  // The limit is relative to the farthest node, so neither the size of the model nor the length of
  // the direction matters, and nodes nearly on the axis don't count. For the z axis and a farthest
  // node at x = 4 it is -0.016: a node at x = -1 gives -4 and lies on the other side, one at x =
  // -0.002 gives -0.008 and does not.
  const double grenze = -deutlich * punktprodukt(weitester, weitester);
  return std::ranges::any_of(hebel, [&](const Vektor& h) { return punktprodukt(h, weitester) < grenze; });
}

Zuwachs schichten(const std::vector<int>& schalen, bool gedreht) {
  Zuwachs neu;
  // The other six values start as 0, which achse_lesen needs: the point goes to 1 to 3, the
  // direction to 4 to 6.
  float drehung[7] = {wert_lesen(hoeheneingabe)};  // angle or height, axis
  const float gesamt = drehung[0];
  // neu goes back still empty, and zuwachs_eintragen drops an empty piece silently, so the user
  // sees just this one message.
  if (gesamt == 0)
    return ablehnen(gedreht ? "es muss ein Gesamtwinkel ungleich null angegeben werden"
                            : "es muss eine Gesamthoehe ungleich null angegeben werden"),
           neu;
  const int anzahl = anzahl_lesen(schichteingabe, "die Anzahl der Schichten muss groesser gleich eins sein");
  if (!anzahl || (gedreht && !achse_lesen(drehung + 1))) return neu;
  if (gedreht && std::abs(gesamt) > 360) return ablehnen("der Gesamtwinkel darf hoechstens 360 Grad betragen"), neu;
  // Each layer must turn by less than 180 degrees. 360 degrees in two layers are refused, in three
  // layers they make 120 each.
  if (gedreht && std::abs(gesamt) >= 180.f * static_cast<float>(anzahl))
    return ablehnen("es wuerden verdrehte Elemente entstehen"), neu;
  if (gedreht && std::abs(gesamt) > 180 && auf_beiden_seiten(schalen, drehung + 1))
    return ablehnen("Elemente liegen auf beiden Seiten der Achse: hoechstens 180 Grad"), neu;
  neu.property = viewer_property_bestimmen(propertywahl);
  neu.vorlage = NEUER_SOLID;
  if (neu.property.empty()) return neu;
  // Each step turns by one part of the whole angle: 90 degrees in three layers are 30 per step.
  // The captured references are good only within this function, so the mapping must not be kept.
  const Abbildung drehen = [&](const Vektor& p, int) {
    return knoten_verschieben_drehen_spiegeln(DREHEN, drehung, p, 1. / anzahl);
  };
  // A height of 6 in four layers gives steps of 1.5. The normals are computed only without
  // rotation, so shells whose normals cancel out can still be turned about an axis.
  const Abbildung schritt = gedreht ? drehen : entlang_der_normalen(schalen, static_cast<double>(gesamt) / anzahl);
  if (!schritt) return neu;
  schichten_bilden(neu, schalen, anzahl, schritt, gesamt < 0);
  volumen_ausrichten(neu);
  return neu;
}

Zuwachs parallele_schalen(const std::vector<int>& schalen) {
  Zuwachs neu;
  const float abstand = wert_lesen(abstandseingabe);
  if (abstand == 0) return ablehnen("es muss ein Abstand ungleich null angegeben werden"), neu;
  // The sign of the distance chooses the side of the shells on which the copies lie.
  const Abbildung daneben = entlang_der_normalen(schalen, static_cast<double>(abstand));
  if (!daneben) return neu;
  kopie_bilden(neu, schalen, daneben, DREHSINN_BLEIBT);
  // The first number of an element is its type. The copies get the basic type of their shape in
  // place of the type of the shell they come from.
  neue_elemente_besuchen(neu, [](int* element) { element[0] = elementgestalt(element[0]).grundtyp; });
  return neu;
}

int aufnehmen() {
  // This clears the marks, so a pick that is refused below has to be made again.
  const std::vector<int> gewaehlt = elemente_uebernehmen();
  // One element with nodes in the middle of its edges refuses the whole pick.
  if (std::ranges::any_of(gewaehlt, [](int e) { return hat_kantenmitten(elementtyp_lesen(e)); }))
    return ablehnen("nur Dreiecke und Vierecke mit drei oder vier Knoten sind zulaessig");
  const int schluessel = key_lesen();
  return zuwachs_eintragen(schluessel, schluessel == PARALLELFLAECHE ? parallele_schalen(gewaehlt)
                                                                     : schichten(gewaehlt, schluessel == ROTATIONSVOLUMEN));
}

int auswerten(int ereignis) {
  switch (ereignis) {
    // anordnen gives true, so this is 0: the model has not changed.
    case LAYOUT: return anordnen() - 1;
    case PROPERTY_GEWAEHLT: return propertywahl_geaendert(propertywahl), dialog_anordnen(), 0;
    case AUSWAHL:
    case EINGABE: return aufnehmen();
    // parallele_schalen sets no property, so only the two volume uses hand over the property
    // choice.
    case OK: return key_lesen() == PARALLELFLAECHE ? zuwachs_uebernehmen() : zuwachs_uebernehmen(propertywahl);
    default: return -1;
  }
}

}  // namespace

extern const Dialog dialog_elementparallel = {.name = "Elementparallel",
                                              .auswerten = auswerten,
                                              .oeffnen = anordnen,
                                              .modi = modi,
                                              .teile = teile,
                                              .steuerungen = steuerungen,
                                              .modusbox = box,
                                              .merkmale = ERGEBNIS_AUS,
                                              .hilfe = "elemente/ElementeErzeugenExtrudieren"};

}  // namespace korvex
