// Flow quantities of nodes: velocities, pressure and turbulence.
//
//   journal   {2600, 4n, node, quantities, curve, value, ...}
#include <algorithm>
#include <array>

#include "dialogs/bedingungseingabe.h"
#include "dialogs/funktionswahl.h"
#include "model/randbedingung.h"
#include "toolkit/eingabe.h"
#include "viewer/dialog.h"

namespace korvex {

namespace {

constexpr int schluessel = 2600;
constexpr Text bereich = "CO_StroemungsgroessenGeschwindigkeit", funktion = "CX_StroemungsgroessenFunktion";

struct Groesse {
  Text eingabe, beschriftung, text;
};
constexpr Groesse groessen[] = {
    {"EY_StroemungsgroessenXGeschwindigkeit", "LB_StroemungsgroessenXGeschwindigkeit", "Geschwindigkeit in x-Richtung:"},
    {"EY_StroemungsgroessenYGeschwindigkeit", "LB_StroemungsgroessenYGeschwindigkeit", "Geschwindigkeit in y-Richtung:"},
    {"EY_StroemungsgroessenZGeschwindigkeit", "LB_StroemungsgroessenZGeschwindigkeit", "Geschwindigkeit in z-Richtung:"},
    {"EY_StroemungsgroessenDruck", "LB_StroemungsgroessenDruck", "Druck:"},
    {"EY_StroemungsgroessenEnergie", "LB_StroemungsgroessenEnergie", "Turbulenzenergie:"},
    {"EY_StroemungsgroessenDissipation", "LB_StroemungsgroessenDissipation", "Dissipation:"},
};
// The entry names are drawn from groessen at compile time and keep its order. The clearing in
// oeffnen and both tables below use this list, and the form is built from groessen too, so a
// quantity added there reaches them all.
constexpr auto werteingaben = [] {
  std::array<Text, std::size(groessen)> namen;
  std::ranges::transform(groessen, namen.begin(), &Groesse::eingabe);
  return namen;
}();

constexpr Dialogmodus modi[] = {{.schluessel = schluessel,
                                 .menue = "MI_StroemungsgroessenBearbeiten",
                                 .titel = "Stroemungsgroessen",
                                 .speichern = "Stroemungsgroessen speichern",
                                 .knotenmodi = 255}};
// The step of 4 is the width of one group in the journal, {node, quantities, curve, value}. tafel
// names the same width, and the two have to change together.
constexpr Vorschau vorschauen[] = {{.key = schluessel, .liste = knoten_zeigen, .schritt = 4, .nur_im_bild = true}};
constexpr auto teile = [] {
  // 17 parts for six quantities: three before the loop, a label and an entry per quantity, two
  // after it. The size has to follow a change in these lines. Writing past the end stops the
  // build, because the array is filled at compile time.
  std::array<Dialogteil, 5 + 2 * std::size(groessen)> alle;
  auto t = alle.begin();
  *t++ = {bereich, "", 0, 0, 215, 350};
  *t++ = {"LB_StroemungsgroessenFunktion", bereich, 10, 0, 205, 20, "Funktionsverlauf:"};
  *t++ = {funktion, bereich, 90, 25, 125, 20};
  // A quantity takes 50 in height, its label above its entry. The first label is at 50, the sixth
  // at 300 with its entry from 325 to 345, which just fits the 350 of the surrounding container.
  int y = 50;
  for (const Groesse& g : groessen) {
    *t++ = {g.beschriftung, bereich, 10, y, 205, 20, g.text};
    *t++ = {g.eingabe, bereich, 90, y + 25, 125, 20, "", "", 1};
    y += 50;
  }
  *t++ = {"CO_Stroemungsgroessen_OkAbbrechen", "", 0, 0, 215, 40};
  *t++ = {"CO_Stroemungsgroessen_Knotenauswahl", "", 0, 120, 215, 180};
  return alle;
}();

constexpr Knotengroessen stroemung = {schluessel, R_FLUID, werteingaben, "mindestens ein Eingabefeld muss einen Wert beinhalten"};
// The curve is at place 2 of a group, counted from 0, after the node and the quantities.
constexpr Bedingungstafel tafel = {.bedingungen = [](int, std::span<const int> w) { return bedingungen_bilden(R_FLUID, w); },
                                   .eingaben = werteingaben,
                                   .funktion = funktion,
                                   .kurve = 2,
                                   .schritt = 4};

bool oeffnen(Text) {
  funktionen_eintragen(funktion);
  for (const Text eingabe : werteingaben) kwEntry_Text_setzen(eingabe, "");
  return true;
}

int speichern() { return speichern_erlaubt(tafel) ? bedingungen_speichern(offene_bedingungen(tafel)) : 0; }

// Both selection and input pass the nodes from knoten_uebernehmen on together with the entries. OK
// saves, and an event not dealt with here gives -1.
int auswerten(int ereignis) {
  if (ereignis == AUSWAHL || ereignis == EINGABE) return knotengroessen_aufnehmen(tafel, stroemung, knoten_uebernehmen());
  return ereignis == OK ? speichern() : -1;
}

}  // namespace

extern const Dialog dialog_stroemungsgroessen = {.name = "Stroemungsgroessen",
                                                 .auswerten = auswerten,
                                                 .oeffnen = oeffnen,
                                                 .modi = modi,
                                                 .teile = teile,
                                                 .merkmale = NUR_ANSICHT | MIT_ZWISCHENKNOTEN,
                                                 .sprache = physik_sprache,
                                                 .vorschauen = vorschauen};

}  // namespace korvex
