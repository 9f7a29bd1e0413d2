// Copies of elements and constraints: moved, turned, mirrored, or by a formula for each coordinate.
//
//   journal   {30420, .., repetitions, vector, elements and negative constraints}     30430 turned, 30440 mirrored
//             {30450, .., three packed formulas, elements and negative constraints}
#include <algorithm>

#include "graphics/formelwerte.h"
#include "model/einstellungen.h"
#include "model/element.h"
#include "model/knoten.h"
#include "model/mpc.h"
#include "toolkit/eingabe.h"
#include "toolkit/tastenfilter.h"
#include "viewer/dialog.h"
#include "viewer/teile.h"

namespace korvex {

namespace {

// key_lesen is compared with these values in aufnehmen, and the same value goes into the record as
// its key.
enum { VERSCHOBEN = 30420, GEDREHT = 30430, GESPIEGELT = 30440, DURCH_FORMELN = 30450 };
enum { LAYOUT = 11 };

constexpr Text box = "CX_ElementverschiebenAuswahl", verschieben = "CO_ElementverschiebenVerschieben",
               drehen = "CO_ElementverschiebenDrehen", spiegeln = "CO_ElementverschiebenSpiegeln",
               transformieren = "CO_ElementverschiebenKoordinatentransformation",
               wiederholen = "CO_ElementverschiebenWiederholung", vektoreingabe = "EY_ElementverschiebenVerschieben",
               stuetzeingabe = "EY_ElementverschiebenStuetz", achseneingabe = "EY_ElementverschiebenAchse",
               winkeleingabe = "EY_ElementverschiebenWinkel", ebeneneingabe = "EY_ElementverschiebenSpiegeln",
               wiederholungseingabe = "EY_ElementverschiebenWiederholung";
constexpr Text formeleingaben[] = {"EY_ElementverschiebenXKoordinate", "EY_ElementverschiebenYKoordinate",
                                   "EY_ElementverschiebenZKoordinate"};

// The four modes accept the same selection. What differs is the key, the item text and zeigen, a
// list of container names separated by blanks.
constexpr Dialogmodus modus(int schluessel, Text auswahl, Text zeigen) {
  return {.schluessel = schluessel,
          .menue = "MI_ElementErzeugenVerschieben",
          .auswahl = auswahl,
          .titel = "Elemente verschieben/drehen/..",
          .speichern = "Elemente speichern",
          .zeigen = zeigen,
          .elementmodi = 511,
          .elementfilter = 0x61FF};
}
// Only moving and turning show the container for repetitions. spiegelung_lesen uses a fixed count
// of 1, and formeln_lesen writes no count at all.
constexpr Dialogmodus modi[] = {
    modus(VERSCHOBEN, "Elemente verschieben", "CO_ElementverschiebenVerschieben CO_ElementverschiebenWiederholung"),
    modus(GEDREHT, "Elemente drehen", "CO_ElementverschiebenDrehen CO_ElementverschiebenWiederholung"),
    modus(GESPIEGELT, "Elemente spiegeln", spiegeln), modus(DURCH_FORMELN, "Koordinatentransformation", transformieren)};
// The container names used here are repeated as plain text in the zeigen lists of the first two
// modes, so a renamed container has to be changed in both places.
constexpr Dialogteil teile[] = {
    {"CO_ElementverschiebenAuswahl", "", 0, 0, 215, 30},
    {box, "CO_ElementverschiebenAuswahl", 10, 5, 204, 20, "Elemente verschieben"},
    {"CI_ElementverschiebenVerschieben", box, 0, 0, 0, 0, "Elemente verschieben"},
    {"CI_ElementverschiebenDrehen", box, 0, 0, 0, 0, "Elemente drehen"},
    {"CI_ElementverschiebenSpiegeln", box, 0, 0, 0, 0, "Elemente spiegeln"},
    {"CI_ElementverschiebenTransformation", box, 0, 0, 0, 0, "Koordinatentransformation"},
    {verschieben, "", 0, 0, 215, 50},
    {"LB_ElementverschiebenVerschieben", verschieben, 10, 0, 200, 20, "Verschiebungsvektor:"},
    {vektoreingabe, verschieben, 90, 25, 124, 20, "", "drei Koordinaten des Verschiebungsvektors", EINGABE_DREI_ZAHLEN},
    {drehen, "", 0, 0, 215, 150},
    {"LB_ElementverschiebenStuetz", drehen, 10, 0, 200, 20, "Drehachsenstuetzpunkt:"},
    {stuetzeingabe, drehen, 90, 25, 124, 20, "", "drei Koordinaten des Fusspunktes der Drehachse", EINGABE_DREI_ZAHLEN},
    {"LB_ElementverschiebenAchse", drehen, 10, 50, 200, 20, "Drehachsenrichtung:"},
    {achseneingabe, drehen, 90, 75, 124, 20, "", "drei Komponeten des Richtungsvektors der Drehachse", EINGABE_DREI_ZAHLEN},
    {"LB_ElementverschiebenWinkel", drehen, 10, 100, 200, 20, "Drehwinkel:"},
    {winkeleingabe, drehen, 90, 125, 124, 20, "", "positiver oder negativer Drehwinkel in Grad", EINGABE_ZAHL},
    {spiegeln, "", 0, 0, 215, 50},
    {"LB_ElementverschiebenSpiegeln", spiegeln, 10, 0, 200, 20, "Normalformparameter:"},
    {ebeneneingabe, spiegeln, 90, 25, 124, 20, "", "Normale (a b c) der Spiegelebene und ihr Abstand d vom Nullpunkt",
     EINGABE_ZAHLEN},
    {transformieren, "", 0, 0, 215, 150},
    {"LB_ElementverschiebenXKoordinate", transformieren, 10, 0, 200, 20, "x-Koordinate:"},
    {formeleingaben[0], transformieren, 90, 25, 124, 20, "",
     "die x-Koordinaten der neuen Elementknoten werden mit einer anzugebenden Formel aus den existierenden Knotenkoordinaten "
     "berechnet z.B.: =cos(pi/4)*$x-sin(pi/4)*$y"},
    {"LB_ElementverschiebenYKoordinate", transformieren, 10, 50, 200, 20, "y-Koordinate:"},
    {formeleingaben[1], transformieren, 90, 75, 124, 20, "",
     "die y-Koordinaten der neuen Elementknoten werden mit einer anzugebenden Formel aus den existierenden Knotenkoordinaten "
     "berechnet z.B.: =sin(pi/4)*$x+cos(pi/4)*$y"},
    {"LB_ElementverschiebenZKoordinate", transformieren, 10, 100, 200, 20, "z-Koordinate:"},
    {formeleingaben[2], transformieren, 90, 125, 124, 20, "",
     "die z-Koordinaten der neuen Elementknoten werden mit einer anzugebenden Formel aus den existierenden Knotenkoordinaten "
     "berechnet z.B.: =$z+2"},
    {wiederholen, "", 0, 0, 215, 50},
    {"LB_ElementverschiebenWiederholung", wiederholen, 10, 0, 200, 20, "Wiederholung:"},
    {wiederholungseingabe, wiederholen, 90, 25, 124, 20, "1", "die Elementerzeugung kann mehrmals (>1) wiederholt werden",
     EINGABE_NUMMER},
    {"CO_Elementverschieben_OkAbbrechen", "", 0, 0, 215, 40},
    {"CO_Elementverschieben_Elementauswahl", "", 0, 0, 215, 210},
};
constexpr Steuerung steuerungen[] = {{box, LAYOUT}};

// Empties the entries of all modes at opening and at each change of mode, so no value of a former
// mode is left over. The repetition is not in the list and keeps its value.
bool felder_leeren(Text = {}) {
  for (const Text eingabe : {vektoreingabe, stuetzeingabe, achseneingabe, winkeleingabe, ebeneneingabe, formeleingaben[0],
                             formeleingaben[1], formeleingaben[2]})
    kwEntry_Text_setzen(eingabe, "");
  return true;
}

// The first words of a record; none after a refusal.
using Kopf = std::vector<int>;
// Passes the reason to ablehnen, drops its result and returns the empty header that aufnehmen
// takes as a refusal.
Kopf abgelehnt(Text grund) { return ablehnen(grund), Kopf{}; }
// Puts the count first and then the numbers, each turned into an integer word by float2integer,
// since a record holds only int. Count 2 with the vector (1, 0, 0) gives four words. A count of 0
// gives an empty header, which ends the entry like any other refusal.
Kopf kopf(int wiederholung, std::span<const float> werte) {
  if (!wiederholung) return {};
  Kopf k = {wiederholung};
  for (const float w : werte) k.push_back(float2integer(w));
  return k;
}
// The result 0 stands for a refused count; kopf relies on it.
int wiederholung() { return anzahl_lesen(wiederholungseingabe, "die Wiederholung muss groesser gleich eins sein"); }

// One number is enough, because the array starts at zero: typing just 5 gives the vector (5, 0,
// 0). The repetition is read only once the vector is accepted. The local array hides the function
// vektor, which the other readers call.
Kopf verschiebung_lesen() {
  float vektor[3] = {};
  if (zahlen_lesen(vektoreingabe, vektor) < 1) return abgelehnt("ein Verschiebungsvektor muss angegeben werden");
  return kopf(wiederholung(), vektor);
}

// The order in the record is not the order of reading: werte[0] is the angle, werte[1] to [3] the
// point and werte[4] to [6] the direction. With the count in front the header has eight words. The
// angle is passed on as typed, without conversion.
Kopf drehung_lesen() {
  float werte[7] = {};  // angle, point, direction
  // An axis through the origin still needs a typed zero, since an empty entry is refused.
  if (zahlen_lesen(stuetzeingabe, {werte + 1, 3}) < 1) return abgelehnt("ein Stuetzpunkt der Drehachse muss angegeben werden");
  // A direction of length zero defines no axis. The negated comparison also refuses a length that
  // is not a number.
  if (zahlen_lesen(achseneingabe, {werte + 4, 3}) < 1 || !(laenge(vektor(werte + 4)) > 0))
    return abgelehnt("der Richtungsvekter der Drehachse muss eine Komponente ungleich null besitzen");
  // No reason is given here when the angle cannot be read; the empty header alone stops the entry.
  if (!werte_lesen(winkeleingabe, {werte, 1})) return {};
  return kopf(wiederholung(), werte);
}

// Reads the normal (a b c) and the distance d. A missing d stays 0, so typing 0 0 1 mirrors at the
// plane through the origin normal to z.
Kopf spiegelung_lesen() {
  float ebene[4] = {};
  if (zahlen_lesen(ebeneneingabe, ebene) < 1)
    return abgelehnt("mindestens einer der ersten drei Werte (Normale der Spiegelebene) der Normalform muss ungleich null sein");
  // Only the normal is tested, not d: 0 0 0 5 has four numbers but describes no plane.
  if (!(laenge(vektor(ebene)) > 0))
    return abgelehnt("die Normale der Spiegelebene (erste drei Werte der Normalform) muss einen Wert ungleich null besitzen");
  // Mirroring twice at one plane leads back to the start, so a repetition would have no use. The
  // count is still written, giving five words with the count in front as for moved and turned
  // copies.
  return kopf(1, ebene);
}

// The header consists of the packed x, y and z formulas one after the other, in the order of
// formeleingaben. Changing that array would swap coordinates in the journal. There is no count in
// front.
Kopf formeln_lesen() {
  Kopf k;
  for (const Text eingabe : formeleingaben) {
    const std::string text = text_lesen(eingabe);
    // An entry of blanks counts as empty. Returning here also drops the formulas already packed,
    // so no record with fewer than three can arise.
    if (gekuerzt(text).empty()) return abgelehnt("fuer alle drei Koordinaten muss ein Wert vorgegeben werden");
    const std::vector<int> formel = packname(gekuerzt(text));
    k.insert(k.end(), formel.begin(), formel.end());
  }
  return k;
}

// Chooses the reader by mode, then appends the picked elements and constraints to its header.
// Moving elements 7 and 9 twice gives the words 2, three for the vector, 7 and 9.
int aufnehmen() {
  const std::vector<int> gewaehlt = elemente_uebernehmen();
  const int schluessel = key_lesen();
  // The last branch takes every other key, so a new mode needs its own case before it.
  Kopf eintrag = schluessel == VERSCHOBEN   ? verschiebung_lesen()
                 : schluessel == GEDREHT    ? drehung_lesen()
                 : schluessel == GESPIEGELT ? spiegelung_lesen()
                                            : formeln_lesen();
  // The reader has already dealt with the refusal, so nothing more is reported.
  if (eintrag.empty()) return 0;
  eintrag.insert(eintrag.end(), gewaehlt.begin(), gewaehlt.end());
  return zuwachs_eintragen(schluessel, eintrag);
}

// Selection and entries lead to the same full rebuild in aufnehmen; events unknown here give -1.
int auswerten(int ereignis) {
  switch (ereignis) {
    // felder_leeren returns true, so the result is 1 - 1 = 0, the value for a handled event.
    case LAYOUT: return felder_leeren() - 1;
    case AUSWAHL:
    case EINGABE: return aufnehmen();
    // No property is chosen in this dialog, so there is no Propertywahl to hand over.
    case OK: return zuwachs_uebernehmen();
    default: return -1;
  }
}

}  // namespace

// felder_leeren serves as opening function here and as answer to a change of mode through LAYOUT.
// extern is needed because a const object at namespace scope would otherwise be local to this
// file.
extern const Dialog dialog_elementverschieben = {.name = "Elementverschieben",
                                                 .auswerten = auswerten,
                                                 .oeffnen = felder_leeren,
                                                 .modi = modi,
                                                 .teile = teile,
                                                 .steuerungen = steuerungen,
                                                 .modusbox = box,
                                                 .merkmale = ERGEBNIS_AUS | ALLES_MIT_MPC};

}  // namespace korvex
