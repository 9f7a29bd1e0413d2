// Layers of solids on picked shells, along their normals or about an axis; and copies of shells beside them.
//
//   journal   {30460, .., layers, height, property, shells}
//             {30465, .., layers, angle, point and direction of the axis, property, shells}
//             {30470, .., distance, shells}
#include <algorithm>

#include "model/einstellungen.h"
#include "model/element.h"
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
constexpr Dialogmodus modi[] = {modus(PARALLELVOLUMEN, "Parallelvolumen", volumen),
                                modus(ROTATIONSVOLUMEN, "Rotationsvolumen", "CO_ElementparallelVolumen CO_ElementparallelAchse"),
                                modus(PARALLELFLAECHE, "Parallelflaeche", flaeche)};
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
constexpr Steuerung steuerungen[] = {{box, LAYOUT}, {propertybox, PROPERTY_GEWAEHLT}};

bool anordnen(Text = {}) {
  const bool gedreht = key_lesen() == ROTATIONSVOLUMEN;
  kwLabel_Text_setzen(hoehenlabel, element_sprache(gedreht ? "Gesamtwinkel:" : "Gesamthoehe:"));
  kwContainer_Abmessungen_setzen(volumen, 0, 0, 215, gedreht ? 250 : 150);
  kwEntry_Text_setzen(hoeheneingabe, "");
  kwEntry_Text_setzen(schichteingabe, "1");
  viewer_elementproperty_in_combobox_eintragen(propertywahl);
  return true;
}

// What stands in a record before its shells; none after a refusal.
using Kopf = std::vector<int>;
Kopf abgelehnt(Text grund) { return ablehnen(grund), Kopf{}; }

// Zero is refused too.
float wert_lesen(Text eingabe) {
  float wert = 0;
  return zahlen_lesen(eingabe, {&wert, 1}) == 1 ? wert : 0;
}

Kopf achse_lesen() {
  float werte[6] = {};
  if (zahlen_lesen(stuetzeingabe, {werte, 3}) < 1) return abgelehnt("ein Stuetzpunkt der Drehachse muss angegeben werden");
  if (zahlen_lesen(achseneingabe, {werte + 3, 3}) < 1 || !(laenge(vektor(werte + 3)) > 0))
    return abgelehnt("der Richtungsvekter der Drehachse muss eine Komponente ungleich null besitzen");
  Kopf kopf;
  for (const float w : werte) kopf.push_back(float2integer(w));
  return kopf;
}

Kopf volumenkopf(bool gedreht) {
  const float hoehe = wert_lesen(hoeheneingabe);
  if (hoehe == 0)
    return abgelehnt(gedreht ? "es muss ein Gesamtwinkel ungleich null angegeben werden"
                             : "es muss eine Gesamthoehe ungleich null angegeben werden");
  const int schichten = anzahl_lesen(schichteingabe, "die Anzahl der Schichten muss groesser gleich eins sein");
  if (!schichten) return {};
  Kopf kopf = {schichten, float2integer(hoehe)};
  if (gedreht) {
    const Kopf drehachse = achse_lesen();
    if (drehachse.empty()) return {};
    kopf.insert(kopf.end(), drehachse.begin(), drehachse.end());
  }
  const std::vector<int> property = viewer_property_bestimmen(propertywahl);
  if (property.empty()) return {};
  kopf.insert(kopf.end(), property.begin(), property.end());
  return kopf;
}

Kopf flaechenkopf() {
  const float abstand = wert_lesen(abstandseingabe);
  return abstand != 0 ? Kopf{float2integer(abstand)} : abgelehnt("es muss ein Abstand ungleich null angegeben werden");
}

int aufnehmen() {
  const std::vector<int> gewaehlt = elemente_uebernehmen();
  if (std::ranges::any_of(gewaehlt, [](int e) { return hat_kantenmitten(elementtyp_lesen(e)); }))
    return ablehnen("nur Dreiecke und Vierecke mit drei oder vier Knoten sind zulaessig");
  Kopf eintrag = key_lesen() == PARALLELFLAECHE ? flaechenkopf() : volumenkopf(key_lesen() == ROTATIONSVOLUMEN);
  if (eintrag.empty()) return 0;
  eintrag.insert(eintrag.end(), gewaehlt.begin(), gewaehlt.end());
  return zuwachs_eintragen(key_lesen(), eintrag);
}

int auswerten(int ereignis) {
  switch (ereignis) {
    case LAYOUT: return anordnen() - 1;
    case PROPERTY_GEWAEHLT: return propertywahl_geaendert(propertywahl), dialog_anordnen(), 0;
    case AUSWAHL:
    case EINGABE: return aufnehmen();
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
                                              .merkmale = ERGEBNIS_AUS};

}  // namespace korvex
