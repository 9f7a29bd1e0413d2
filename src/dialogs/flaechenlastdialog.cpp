// Pressures on sides of elements.
//
//   journal   {2500, 4n, element, side, curve, pressure, ...}
//
// The side is typed, or picked with the element: by a loop of nodes or an edge angle.
#include <utility>

#include "dialogs/bedingungseingabe.h"
#include "dialogs/eingabewert.h"
#include "dialogs/funktionswahl.h"
#include "mesh/elementauswahl.h"
#include "mesh/seiten.h"
#include "model/element.h"
#include "model/knoten.h"
#include "model/randbedingung.h"
#include "model/topologie.h"
#include "toolkit/eingabe.h"
#include "toolkit/tastenfilter.h"
#include "viewer/auswahltafel.h"
#include "viewer/dialog.h"
#include "viewer/teile.h"

namespace korvex {

namespace {

// Turns picked elements and a pressure into surface loads. aufnehmen gathers the sides in
// seiten_uebernehmen, evaluates the pressure at them and hands the finished numbers to
// auswahl_eintragen. Whether the side is typed or comes from the marks depends on seiten_gewaehlt,
// which the side entry has to follow whenever the way of picking changes. Changing and saving
// loads runs through the shared functions for conditions, which tafel tells where the values
// stand.
constexpr int schluessel = 2500, auswahlart_gewechselt = 11;
constexpr Text bereich = "CO_FlaechenlastEingabe", funktion = "CX_FlaechenlastFunktion", seitenteil = "CO_FlaechenlastSeite",
               seiteneingabe = "EY_FlaechenlastSeite", druckteil = "CO_FlaechenlastDruck", druckeingabe = "EY_FlaechenlastDruck";
// Used instead of the pressure alone when a typed side is to count as well; see tafel_lesen.
constexpr Text eingaben[] = {druckeingabe, seiteneingabe};
constexpr Text hinweise = "CO_FlaechenlastHinweise";

constexpr Dialogmodus modi[] = {{.schluessel = schluessel,
                                 .menue = "MI_FlaechenlastBearbeiten",
                                 .titel = "Flaechenlasten",
                                 .speichern = "Flaechenlast speichern",
                                 .elementmodi = 511,
                                 .elementfilter = FILTER_MIT_FLAECHEN}};
constexpr Vorschau vorschauen[] = {{.key = schluessel, .liste = seiten_zeigen, .schritt = 4}};
constexpr Dialogteil teile[] = {
    {bereich, "", 0, 0, 215, 150},
    {"LB_FlaechenlastFunktion", bereich, 10, 0, 205, 20, "Funktionsverlauf:"},
    {funktion, bereich, 90, 25, 125, 20},
    {seitenteil, bereich, 0, 50, 215, 45},
    {"LB_FlaechenlastSeite", seitenteil, 10, 0, 205, 20, "Elementseite:"},
    {seiteneingabe, seitenteil, 90, 25, 125, 20, "",
     "die Nummer der Elementseite, an der die Flaechenlast wirkt, ein Flaechenelement hat nur die Seite 1, ein Hexaeder zum "
     "Beispiel die Seiten 1 bis 6",
     EINGABE_NUMMER},
    {druckteil, bereich, 0, 100, 215, 45},
    {"LB_FlaechenlastDruck", druckteil, 10, 0, 205, 20, "Flaechenlast:"},
    {druckeingabe, druckteil, 90, 25, 125, 20, "",
     "den ausgewaehlten Elementen wird die Flaechenlast zugewiesen, eine positive wirkt gegen die Oberflaechennormale", 1},
    {hinweise, "", 0, 0, 215, 20},
    {"CO_Flaechenlast_OkAbbrechen", "", 0, 0, 215, 40},
    {"CO_Flaechenlast_Elementauswahl", "", 0, 120, 215, 210},
};
constexpr Steuerung steuerungen[] = {{"CX_Elementauswahl1", auswahlart_gewechselt}};

// Describes one load of four numbers: kurve is the index from 0, so 2 is the third number, where
// aufnehmen puts a 0.
constexpr Bedingungstafel tafel = {
    .bedingungen = [](int, std::span<const int> w) { return bedingungen_bilden(R_FLAECHENLAST, w); },
    .eingaben = {&druckeingabe, 1},
    .funktion = funktion,
    .kurve = 2,
    .schritt = 4,
    .hinweise = hinweise,
    .seite = seiteneingabe};

// Runs at opening and after a change of the way of picking. Picked sides lock the entry and widen
// it from 125 to 205 for the notice; otherwise it is emptied, so a number typed before is gone.
void seiteneingabe_einrichten() {
  const bool von_selbst = seiten_gewaehlt();
  kwEntry_Typ_setzen(seiteneingabe, von_selbst ? EINGABE_GESPERRT : EINGABE_NUMMER);
  kwEntry_Text_setzen(seiteneingabe, von_selbst ? physik_sprache("wird automatisch bestimmt") : Text{});
  von_selbst ? kwEntry_Abmessungen_setzen(seiteneingabe, 10, 25, 205, 20)
             : kwEntry_Abmessungen_setzen(seiteneingabe, 90, 25, 125, 20);
}

bool oeffnen(Text) {
  funktionen_eintragen(funktion);
  seiteneingabe_einrichten();
  abgleich_zeigen(tafel);
  return true;
}

// The typed side as the bit that a picked one would have; 0: there is none, and the user was told.
int seitenbit_lesen() {
  int seite = 0;
  // The count tells the cases apart: 0 is an empty entry, a negative one an input that is no
  // number.
  const int anzahl = nummern_lesen(seiteneingabe, {&seite, 1});
  if (anzahl == 0) return ablehnen("es muss eine Elementseite angegeben werden");
  if (anzahl < 0) return ablehnen("eine Eingabe ist keine Zahl");
  if (seite < 1 || seite > 6) return ablehnen("es muss eine Elementseite zwischen eins und sechs angegeben werden");
  // Side 1 gives 1, side 3 gives 1 << 2 = 4, side 6 gives 32. The range check above keeps the
  // shift from going negative.
  return 1 << (seite - 1);
}

using Seitenwahl = std::vector<std::pair<int, int>>;  // element and side

// The marks hold the bits of picked sides until the elements are taken over.
Seitenwahl seiten_uebernehmen(int getippt) {
  Seitenwahl seiten;
  for (int e = 1; e <= element_anzahl(); ++e) {
    // A typed side replaces the mark, but only on marked elements; an unmarked one keeps 0 and
    // yields no side. Without a typed side, a mark of 5 (binary 101) yields sides 1 and 3.
    const int marke = element_markieren(e, 0), bits = marke && getippt ? getippt : marke;
    for (int s = 1; s <= 6; ++s)
      if (bits >> (s - 1) & 1) seiten.push_back({e, s});
  }
  // Comes after the loop, which still needs the side bits in the marks.
  elemente_uebernehmen();
  return seiten;
}

int aufnehmen() {
  const int getippt = seiten_gewaehlt() ? 0 : seitenbit_lesen();
  // Runs even if no valid side was typed, so that the marks are used up and the elements taken
  // over in that case too. The check for the missing side therefore follows below.
  const Seitenwahl seiten = seiten_uebernehmen(getippt);
  if (!seiten_gewaehlt() && !getippt) return 0;
  Eingabewert druck;
  if (!wert_lesen(druckeingabe, druck)) return 0;
  if (druck.leer) return ablehnen("es ist keine Flaechenlast angegeben");

  // Filled completely before anything is entered: if one side is refused in the loop, none of the
  // loads is made.
  std::vector<int> eintrag;
  for (const auto& [element, seite] : seiten) {
    // A typed side was checked against 1 to 6 alone; an element may have fewer, such as a surface
    // element with its single side.
    if (seite > seitenanzahl(element)) return ablehnen("ein ausgewaehltes Element besitzt die angegebene Elementseite nicht");
    float xyz[3], wert;
    // A pressure given as a function is evaluated at the middle of the side, so one side gets one
    // constant value.
    ablegen(seitenmitte(element, seite), xyz);
    if (!wert_an(druck, xyz, &wert)) return ablehnen("der analytische Funktionsverlauf kann nicht ausgewertet werden");
    // The pressure passes through float2integer because the entry is a row of int. Two sides give
    // eight numbers.
    eintrag.insert(eintrag.end(), {element, seite, 0, float2integer(wert)});
  }
  return auswahl_eintragen(tafel, schluessel, std::move(eintrag));
}

// The sides of the last pick stay, also when another way of picking was chosen behind it, unless a side is typed.
bool andere_seite() { return !seiten_gewaehlt() && !text_lesen(seiteneingabe).empty() && beruehrt({seiteneingabe}); }

// Works on a copy, as tafel is constant. With a changed side number the side becomes an input too,
// next to the pressure.
Bedingungstafel tafel_lesen() {
  Bedingungstafel t = tafel;
  if (andere_seite()) t.eingaben = eingaben;
  return t;
}

int speichern() {
  // The check runs with the edge angle as the way of picking unless a new side is typed, so sides
  // picked earlier can stay. The old way is kept for putting back.
  const int auswahlart = std::exchange(elementauswahltyp, andere_seite() ? elementauswahltyp : +ELEMENT_KANTENWINKEL);
  const bool erlaubt = speichern_erlaubt(tafel_lesen());
  // Put back before the result is looked at, so a refusal does not leave the other way of picking
  // behind.
  elementauswahltyp = auswahlart;
  return erlaubt ? bedingungen_speichern(offene_bedingungen(tafel)) : 0;
}

int auswerten(int ereignis) {
  if (ereignis == auswahlart_gewechselt) return seiteneingabe_einrichten(), 0;
  // The shared handling gets this dialog's steps as functions, and a table formed anew for the
  // event, since whether the side counts can change between two events.
  return bedingungen_auswerten(tafel_lesen(), ereignis, aufnehmen, speichern, [] { abgleich_zeigen(tafel); });
}

}  // namespace

extern const Dialog dialog_flaechenlast = {.name = "Flaechenlast",
                                           .auswerten = auswerten,
                                           .oeffnen = oeffnen,
                                           .modi = modi,
                                           .teile = teile,
                                           .steuerungen = steuerungen,
                                           .merkmale = SEITEN_WAEHLEN | NUR_ANSICHT | EINGABEN_VERFOLGEN,
                                           .sprache = physik_sprache,
                                           .vorschauen = vorschauen,
                                           .hilfe = "physik/FestigkeitsberechnungFlaechenlastenErzeugen"};

}  // namespace korvex
