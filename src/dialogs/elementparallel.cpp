// Layers of solids on picked shells, along their normals or about an axis; and copies of shells beside them.
#include <algorithm>
#include <array>
#include <cstdint>
#include <utility>

#include "dialogs/fuellungen.h"
#include "dialogs/propertywahl.h"
#include "editing/bewegung.h"
#include "editing/elementbau.h"
#include "editing/parallelflaeche.h"
#include "graphics/eintragszuwachs.h"
#include "model/einstellungen.h"
#include "model/element.h"
#include "model/geometrie.h"
#include "model/knoten.h"
#include "model/property.h"
#include "model/topologie.h"
#include "toolkit/container.h"
#include "toolkit/eingabe.h"
#include "toolkit/label.h"
#include "toolkit/tastenfilter.h"
#include "viewer/dialog.h"
#include "viewer/rueckfragen.h"

namespace korvex {

namespace {

// These are the modes' keys; the first two make solids and the third makes shells.
// zuwachs_eintragen gets them as the key of the new elements.
enum { PARALLELVOLUMEN = 30460, ROTATIONSVOLUMEN = 30465, PARALLELFLAECHE = 30470 };
enum { LAYOUT = 11, PROPERTY_GEWAEHLT = 12 };

constexpr Text box = "CX_ElementparallelAuswahl", volumen = "CO_ElementparallelVolumen", achse = "CO_ElementparallelAchse",
               flaeche = "CO_ElementparallelFlaechen", hoehenlabel = "LB_ElementparallelHoehe",
               hoeheneingabe = "EY_ElementparallelHoehe", schichteingabe = "EY_ElementparallelSchichten",
               propertybox = "CX_ElementparallelProperty", propertyeingabe = "EY_ElementparallelProperty",
               stuetzeingabe = "EY_ElementparallelStuetz", achseneingabe = "EY_ElementparallelAchse",
               abstandseingabe = "EY_ElementparallelAbstand";

constexpr int propertytypen[] = {PROPERTY_SOLID};
// Restricted to solid properties, unlike a choice with an empty list of types.
constexpr Propertywahl propertywahl = {propertybox, propertyeingabe, propertytypen};

// The modes differ only in key, label and visible containers; whatever is common to them is
// changed here once.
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
// The rotation shows two containers, their names separated by a space.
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

// Called on opening and on each change of mode. The height is emptied because the same entry holds
// a length in one mode and an angle in the other.
bool anordnen(Text = {}) {
  const bool gedreht = key_lesen() == ROTATIONSVOLUMEN;
  kwLabel_Text_setzen(hoehenlabel, element_sprache(gedreht ? "Gesamtwinkel:" : "Gesamthoehe:"));
  // The axis container lies inside this one at 150 and is 100 high, so the rotation needs 250.
  kwContainer_Abmessungen_setzen(volumen, 0, 0, 215, gedreht ? 250 : 150);
  kwEntry_Text_setzen(hoeheneingabe, "");
  kwEntry_Text_setzen(schichteingabe, "1");
  viewer_elementproperty_in_combobox_eintragen(propertywahl);
  return true;
}

// Zero is refused too.
float wert_lesen(Text eingabe) {
  float wert = 0;
  return zahlen_lesen(eingabe, {&wert, 1}) == 1 ? wert : 0;
}

// Point and direction. False after a refusal.
bool achse_lesen(float* werte) {
  if (zahlen_lesen(stuetzeingabe, {werte, 3}) < 1) return ablehnen("ein Stuetzpunkt der Drehachse muss angegeben werden");
  return (zahlen_lesen(achseneingabe, {werte + 3, 3}) >= 1 && laenge(vektor(werte + 3)) > 0) ||
         ablehnen("der Richtungsvekter der Drehachse muss eine Komponente ungleich null besitzen");
}

// More than half a turn would fill the same place twice.
bool auf_beiden_seiten(const std::vector<int>& schalen, const float* achse) {
  constexpr double deutlich = 1e-3;
  const Vektor punkt = vektor(achse), richtung = vektor(achse + 3);
  std::vector<Vektor> hebel;
  Vektor weitester{0, 0, 0};
  for (const int e : schalen)
    for (const int k : zaehlinhalt(elementknoten_lesen(e))) {
      // The arm's length is the distance from the axis times the length of the direction. That
      // factor needs no normalizing, since it enters both sides of the later comparison squared.
      hebel.push_back(kreuzprodukt(richtung, knotenort(k) - punkt));
      if (laenge(hebel.back()) > laenge(weitester)) weitester = hebel.back();
    }
  // Nodes on the axis have arms of about zero, and rounding may give them either sign; the margin
  // keeps them from counting as the other side.
  const double grenze = -deutlich * punktprodukt(weitester, weitester);
  return std::ranges::any_of(hebel, [&](const Vektor& h) { return punktprodukt(h, weitester) < grenze; });
}

// What a pick asks for.
struct Auftrag {
  int schluessel = 0;
  // Index 0 is the amount, 1 to 3 the point and 4 to 6 the direction, the order in which the
  // rotation in ausfuehren gets them.
  std::array<float, 7> weite = {};  // height, angle or distance, then the axis
  int schichten = 1;
  std::vector<int> property = {};

  // Decides in vereinte_auswahlen which picks are merged, so whatever changes the outcome of a
  // pick has to be a member here. Floats are compared exactly.
  bool operator==(const Auftrag&) const = default;
};

// False after a refusal.
bool volumen_lesen(Auftrag& auftrag, const std::vector<int>& schalen) {
  const bool gedreht = auftrag.schluessel == ROTATIONSVOLUMEN;
  const float gesamt = auftrag.weite[0] = wert_lesen(hoeheneingabe);
  if (gesamt == 0)
    return ablehnen(gedreht ? "es muss ein Gesamtwinkel ungleich null angegeben werden"
                            : "es muss eine Gesamthoehe ungleich null angegeben werden");
  auftrag.schichten = anzahl_lesen(schichteingabe, "die Anzahl der Schichten muss groesser gleich eins sein");
  // The axis is read only for a rotation; otherwise its six values stay zero and don't keep equal
  // picks apart.
  if (!auftrag.schichten || (gedreht && !achse_lesen(&auftrag.weite[1]))) return false;
  if (gedreht && std::abs(gesamt) > 360) return ablehnen("der Gesamtwinkel darf hoechstens 360 Grad betragen");
  // Each layer must turn by less than 180 degrees: one layer refuses 180, two layers refuse 360
  // but take 359, and three layers take the full 360 at 120 each.
  if (gedreht && std::abs(gesamt) >= 180.f * static_cast<float>(auftrag.schichten))
    return ablehnen("es wuerden verdrehte Elemente entstehen");
  if (gedreht && std::abs(gesamt) > 180 && auf_beiden_seiten(schalen, &auftrag.weite[1]))
    return ablehnen("Elemente liegen auf beiden Seiten der Achse: hoechstens 180 Grad");
  auftrag.property = viewer_property_bestimmen(propertywahl);
  return !auftrag.property.empty();
}

// Passes with no shells at all; aufnehmen tests for that afterwards, so wrong entries are reported
// first. For a parallel surface the layers stay at 1 and the property stays empty.
bool auftrag_lesen(Auftrag& auftrag, const std::vector<int>& schalen) {
  if (std::ranges::any_of(schalen, [](int e) { return hat_kantenmitten(elementtyp_lesen(e)); }))
    return ablehnen("nur Dreiecke und Vierecke mit drei oder vier Knoten sind zulaessig");
  auftrag.schluessel = key_lesen();
  if (auftrag.schluessel != PARALLELFLAECHE) return volumen_lesen(auftrag, schalen);
  auftrag.weite[0] = wert_lesen(abstandseingabe);
  return auftrag.weite[0] != 0 || ablehnen("es muss ein Abstand ungleich null angegeben werden");
}

// Empty where normals cancel out.
Zuwachs ausfuehren(const Auftrag& auftrag, const std::vector<int>& schalen) {
  Zuwachs neu;
  // The amount of a single layer: a height of 10 in 4 layers gives 2.5. A parallel surface has one
  // layer and so moves by the whole distance.
  const double weite = static_cast<double>(auftrag.weite[0]) / auftrag.schichten;
  const bool gedreht = auftrag.schluessel == ROTATIONSVOLUMEN;
  // A rotation needs no normals, so an empty offset is a failure only in the other modes.
  const std::vector<Vektor> versatz = gedreht ? std::vector<Vektor>() : parallelversatz(schalen);
  if (!gedreht && versatz.empty()) return neu;
  // Maps a node by one layer: a rotation by that fraction of the whole angle, otherwise along the
  // node's own offset. It refers to local variables and must not outlive this call.
  const Abbildung schritt = [&](const Vektor& p, int knoten) {
    return gedreht ? knoten_verschieben_drehen_spiegeln(DREHEN, auftrag.weite.data(), p, 1. / auftrag.schichten)
                   : p + weite * versatz[knoten];
  };
  if (auftrag.schluessel == PARALLELFLAECHE) {
    kopie_bilden(neu, schalen, schritt, DREHSINN_BLEIBT);
    // The copies get the basic type of their shape, whatever variant the picked shell was.
    neue_elemente_besuchen(neu, [](int* element) { element[0] = elementgestalt(element[0]).grundtyp; });
    return neu;
  }
  neu.property = auftrag.property;
  neu.vorlage = NEUER_SOLID;
  // The sign is passed on because a negative amount builds the layers in the opposite direction;
  // volumen_ausrichten works on the finished solids.
  schichten_bilden(neu, schalen, auftrag.schichten, schritt, weite < 0);
  volumen_ausrichten(neu);
  return neu;
}

// Each pick, with its entry in the journal.
struct Auswahl {
  // Identifies the entry by its stand rather than by its position, so that vereinte_auswahlen can
  // tell whether this very entry is still in the journal.
  std::int64_t eintrag;
  Auftrag auftrag;
  std::vector<int> schalen;
};
// Lives on between events. Undo isn't handled in this dialog, so picks whose entry is gone remain
// here until vereinte_auswahlen drops them.
std::vector<Auswahl> auswahlen;
bool genannt = false;  // that the shells bear, too: once while the dialog is open

int aufnehmen() {
  const std::vector<int> gewaehlt = elemente_uebernehmen();
  Auftrag auftrag;
  if (!auftrag_lesen(auftrag, gewaehlt) || gewaehlt.empty()) return 0;
  Zuwachs neu = ausfuehren(auftrag, gewaehlt);
  // Only without a rotation does an empty result mean that the normals cancel, so only then does
  // this message fit.
  if (ist_leer(neu) && auftrag.schluessel != ROTATIONSVOLUMEN)
    return ablehnen("Normalen benachbarter Schalen heben sich auf: \"Orientierung angleichen\" wendet die verkehrten");
  const int eintraege = prepost_anzahl();
  zuwachs_eintragen(auftrag.schluessel, std::move(neu));
  // Remembered only if the count of entries has grown; otherwise there would be a pick with no
  // entry behind it.
  if (prepost_anzahl() > eintraege) auswahlen.push_back({prepost_stand(prepost_anzahl()), auftrag, gewaehlt});
  return 0;
}

// Picks that ask for the same are carried out as one: on a bent surface each of them alone would go its own way at the common
// edge. Empty where they can't be one, or are: then they stay as they were picked.
std::vector<Zuwachs> vereinte_auswahlen() {
  std::vector<std::int64_t> eintraege;
  for (int i = 1; i <= prepost_anzahl(); ++i) eintraege.push_back(prepost_stand(i));
  // Picks that were taken back must go first, or their shells would be extruded after all.
  std::erase_if(auswahlen, [&](const Auswahl& a) { return std::ranges::find(eintraege, a.eintrag) == eintraege.end(); });
  std::vector<Auswahl> vereinte;
  for (const Auswahl& a : auswahlen) {
    const auto gleiche = std::ranges::find(vereinte, a.auftrag, &Auswahl::auftrag);
    if (gleiche == vereinte.end())
      vereinte.push_back(a);
    else
      gleiche->schalen.insert(gleiche->schalen.end(), a.schalen.begin(), a.schalen.end());
  }
  // As many groups as entries means that nothing was merged, and the journal can be used as it is.
  // Three picks of which two ask for the same give 2 against 3 and go on.
  if (vereinte.size() == eintraege.size()) return {};
  std::vector<Zuwachs> neue;
  for (Auswahl& a : vereinte) {
    // A shell may belong to several of the merged picks but must be extruded only once; unique
    // needs equal numbers side by side, hence the sorting.
    std::ranges::sort(a.schalen);
    a.schalen.erase(std::ranges::unique(a.schalen).begin(), a.schalen.end());
    neue.push_back(ausfuehren(a.auftrag, a.schalen));
    // If even one group comes out empty or twisted, all merging is given up and the single picks
    // from the journal are used.
    if (ist_leer(neue.back()) || neue.back().verdrehte) return {};
  }
  return neue;
}

// Whether solids were made of shells that a run computes.
bool schalen_tragen_mit() {
  // Parallel surfaces are left out, as they make no solids. Shells without a property don't count
  // either.
  return std::ranges::any_of(auswahlen, [](const Auswahl& a) {
    return a.auftrag.schluessel != PARALLELFLAECHE && std::ranges::any_of(a.schalen, [](int e) {
             const int property = elementproperty_lesen(e);
             return property && !property_ohne_material(property);
           });
  });
}

// Who declines finds the picks as they were.
int uebernehmen() {
  // Space is checked before the journal is touched, which is why a refusal costs nothing. Only
  // then do the merged results replace the single entries.
  std::vector<Zuwachs> vereinte = vereinte_auswahlen();
  if (!haben_platz(vereinte.empty() ? journalzuwachs() : vereinte)) return 0;
  if (!vereinte.empty()) prepost_schliessen();
  for (Zuwachs& neu : vereinte) zuwachs_merken(key_lesen(), std::move(neu));
  // Has to be asked before the list of picks is cleared in the next step.
  const bool tragen_mit = schalen_tragen_mit();
  auswahlen.clear();
  key_lesen() == PARALLELFLAECHE ? zuwachs_uebernehmen() : zuwachs_uebernehmen(propertywahl);
  // The exchange runs only if shells do bear, so a harmless OK does not use up the one message.
  if (tragen_mit && !std::exchange(genannt, true))
    melden(
        "die extrudierten Flaechenelemente haben ein Material und tragen mit. Wo sie kein Blech sind, loescht sie \"Elemente "
        "loeschen\"");
  return 1;
}

// Apart from anordnen, because a change of mode calls that too and must not bring the message
// back.
bool oeffnen(Text) {
  genannt = false;
  return anordnen();
}

int auswerten(int ereignis) {
  switch (ereignis) {
    case LAYOUT: return anordnen() - 1;
    case PROPERTY_GEWAEHLT: return propertywahl_geaendert(propertywahl), dialog_anordnen(), 0;
    case AUSWAHL:
    case EINGABE: return aufnehmen();
    case OK: return uebernehmen();
    default: return -1;
  }
}

}  // namespace

extern const Dialog dialog_elementparallel = {.name = "Elementparallel",
                                              .auswerten = auswerten,
                                              .oeffnen = oeffnen,
                                              .modi = modi,
                                              .teile = teile,
                                              .steuerungen = steuerungen,
                                              .modusbox = box,
                                              .merkmale = ERGEBNIS_AUS | AUSWAHL_HAT_WERTE,
                                              .hilfe = "elemente/ElementeErzeugenExtrudieren"};

}  // namespace korvex
