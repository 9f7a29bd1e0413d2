// Temperatures of nodes.
//
//   journal   {2800, 3n, node, curve, temperature, ...}
#include "dialogs/bedingungseingabe.h"
#include "dialogs/eingabewert.h"
#include "dialogs/funktionswahl.h"
#include "model/knoten.h"
#include "model/randbedingung.h"
#include "toolkit/eingabe.h"
#include "viewer/dialog.h"

namespace korvex {

namespace {

constexpr int schluessel = 2800;
constexpr Text eingabe = "CO_TemperaturEingabe", funktion = "CX_TemperaturFunktion", temperatur = "EY_TemperaturWert";
constexpr Text hinweise = "CO_TemperaturHinweise";

constexpr Dialogmodus modi[] = {{.schluessel = schluessel,
                                 .menue = "MI_TemperaturBearbeiten",
                                 .titel = "Temperaturen",
                                 .speichern = "Temperaturen speichern",
                                 .knotenmodi = 255}};
constexpr Vorschau vorschauen[] = {{.key = schluessel, .liste = knoten_zeigen, .schritt = 3}};
constexpr Dialogteil teile[] = {
    {eingabe, "", 0, 0, 215, 100},
    {"LB_TemperaturFunktion", eingabe, 10, 0, 205, 20, "Funktionsverlauf:"},
    {funktion, eingabe, 90, 25, 125, 20},
    {"LB_TemperaturWert", eingabe, 10, 50, 205, 20, "Temperatur:"},
    {temperatur, eingabe, 90, 75, 125, 20, "",
     "der angegebene Wert wird den ausgewaehlten Knoten zugewiesen;Bei 0 dehnt sich nichts: ist das Bauteil bei 20 Grad spannungsfrei, zaehlt der Unterschied dazu",
     1},
    {hinweise, "", 0, 0, 215, 20},
    {"CO_Temperatur_OkAbbrechen", "", 0, 0, 215, 40},
    {"CO_Temperatur_Knotenauswahl", "", 0, 120, 215, 210},
};

// Turns groups {node, curve, temperature} into records whose first word counts the words after it:
// {17, 0, t} becomes {5, R_TEMPERATUR, 17, 1, 0, t}. The length of w has to be a multiple of 3,
// since a whole group is read without a further check.
std::vector<int> bedingungen(int, std::span<const int> w) {
  std::vector<int> neu;
  for (std::size_t i = 0; i < w.size(); i += 3) neu.insert(neu.end(), {5, R_TEMPERATUR, w[i], 1, w[i + 1], w[i + 2]});
  return neu;
}
// Places in a group count from 0: node, curve, temperature. Hence curve 1 and step 3, the same
// step as in vorschauen. The single entry is passed as a range of length one.
constexpr Bedingungstafel tafel = {.bedingungen = bedingungen,
                                   .eingaben = {&temperatur, 1},
                                   .funktion = funktion,
                                   .kurve = 1,
                                   .schritt = 3,
                                   .hinweise = hinweise};

bool oeffnen(Text) {
  funktionen_eintragen(funktion);
  kwEntry_Text_setzen(temperatur, "");
  abgleich_zeigen(tafel);
  return true;
}

// Collects the groups in a local list and hands them over only at the end, so a node at which the
// value cannot be worked out leaves no partial entry behind.
int aufnehmen() {
  const std::vector<int> knoten = knoten_uebernehmen();
  Eingabewert wert;
  if (!wert_lesen(temperatur, wert)) return 0;
  if (wert.leer) return ablehnen("es ist keine Temperatur angegeben");
  std::vector<int> eintrag;
  for (const int k : knoten) {
    float grad;
    // The value is worked out at the coordinates of the node, so an analytical course can give
    // different temperatures to the nodes of one selection.
    if (!wert_an(wert, knotenkoordinaten(k), &grad))
      return ablehnen("ein analytischer Funktionsverlauf kann nicht ausgewertet werden");
    // The curve goes in as 0. The temperature passes through float2integer because the journal
    // words are ints.
    eintrag.insert(eintrag.end(), {k, 0, float2integer(grad)});
  }
  return auswahl_eintragen(tafel, schluessel, std::move(eintrag));
}

// If speichern_erlaubt refuses, the conditions are not even gathered and the result is 0.
int speichern() { return speichern_erlaubt(tafel) ? bedingungen_speichern(offene_bedingungen(tafel)) : 0; }

// The shared routine decides which event leads to which step and gets the steps of this dialog as
// functions. The lambda needs no capture, since tafel is a constant of the file.
int auswerten(int ereignis) {
  return bedingungen_auswerten(tafel, ereignis, aufnehmen, speichern, [] { abgleich_zeigen(tafel); });
}

}  // namespace

extern const Dialog dialog_temperatur = {.name = "Temperatur",
                                         .auswerten = auswerten,
                                         .oeffnen = oeffnen,
                                         .modi = modi,
                                         .teile = teile,
                                         .merkmale = NUR_ANSICHT | MIT_ZWISCHENKNOTEN | EINGABEN_VERFOLGEN,
                                         .sprache = physik_sprache,
                                         .vorschauen = vorschauen,
                                         .hilfe = "physik/FestigkeitsberechnungTemperaturenErzeugen"};

}  // namespace korvex
