// Copies of elements and constraints: moved, turned, mirrored, or by a formula for each coordinate.
#include <algorithm>
#include <string>
#include <utility>

#include "dialogs/eingabewert.h"
#include "dialogs/fuellungen.h"
#include "editing/bewegung.h"
#include "elements/materialwerte.h"
#include "graphics/eintragszuwachs.h"
#include "graphics/formelwerte.h"
#include "model/einstellungen.h"
#include "model/element.h"
#include "model/geometrie.h"
#include "model/knoten.h"
#include "model/property.h"
#include "model/randbedingungsziele.h"
#include "model/topologie.h"
#include "toolkit/dienste.h"
#include "toolkit/eingabe.h"
#include "toolkit/tastenfilter.h"
#include "viewer/dialog.h"
#include "viewer/teile.h"

namespace korvex {

namespace {

// Each value is both the key of a mode in the dialog and the key under which the copies enter the
// journal. aufnehmen reads it back with key_lesen to tell the four kinds apart.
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

// The four modes differ only in key, name and the containers to show. Several containers are
// listed in one text, separated by spaces.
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
// Stands in the same order and with the same texts as the CI_ items of the box below, so a new
// mode needs a change in both tables. Mirroring and formulas don't show the repetition field, and
// neither of them reads it.
constexpr Dialogmodus modi[] = {
    modus(VERSCHOBEN, "Elemente verschieben", "CO_ElementverschiebenVerschieben CO_ElementverschiebenWiederholung"),
    modus(GEDREHT, "Elemente drehen", "CO_ElementverschiebenDrehen CO_ElementverschiebenWiederholung"),
    modus(GESPIEGELT, "Elemente spiegeln", spiegeln), modus(DURCH_FORMELN, "Koordinatentransformation", transformieren)};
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
// Ties the mode box to the event LAYOUT, on which auswerten empties the fields.
constexpr Steuerung steuerungen[] = {{box, LAYOUT}};

// What the copies lack. Each is said once while the dialog is open.
enum Verlust { BEDINGUNGEN, RICHTUNGEN };
// Indexed by Verlust, so the texts have to keep the order of that enum.
constexpr Text verlusttexte[] = {"die Kopien haben weder Lasten noch Lagerungen noch Kontakte",
                                 "die Materialrichtungen drehen sich nicht mit: die Kopien brauchen eine eigene Property"};
// Lives as long as the program, not just the dialog, which is why oeffnen has to reset it.
bool genannt[std::size(verlusttexte)] = {};

// The repetition field is left out and keeps its number. The result is a constant true: oeffnen
// passes it on, and auswerten subtracts 1 from it to get 0.
bool felder_leeren(Text = {}) {
  for (const Text eingabe : {vektoreingabe, stuetzeingabe, achseneingabe, winkeleingabe, ebeneneingabe, formeleingaben[0],
                             formeleingaben[1], formeleingaben[2]})
    kwEntry_Text_setzen(eingabe, "");
  return true;
}

// What is typed for a motion, as editing/bewegung takes it. False after a refusal.
bool bewegung_lesen(Bewegungsart art, float* werte) {
  // A shift fills werte[0] to werte[2]. One number is enough: the caller zeroed the array, so the
  // components that aren't typed count as 0.
  if (art == VERSCHIEBEN)
    return zahlen_lesen(vektoreingabe, {werte, 3}) >= 1 || ablehnen("ein Verschiebungsvektor muss angegeben werden");
  // A turn fills all seven places: the angle in werte[0], the point on the axis in 1 to 3, the
  // direction in 4 to 6. The fields are read in another order than they are stored.
  if (art == DREHEN) {
    if (zahlen_lesen(stuetzeingabe, {werte + 1, 3}) < 1) return ablehnen("ein Stuetzpunkt der Drehachse muss angegeben werden");
    // Written as a negated comparison, so a length that is NaN is refused as well as a zero one.
    if (zahlen_lesen(achseneingabe, {werte + 4, 3}) < 1 || !(laenge(vektor(werte + 4)) > 0))
      return ablehnen("der Richtungsvekter der Drehachse muss eine Komponente ungleich null besitzen");
    return werte_lesen(winkeleingabe, {werte, 1});
  }
  // A mirror plane takes the normal in werte[0] to werte[2] and the distance in werte[3]. Input of
  // 0 0 0 5 has enough numbers but is refused below, since its normal has no length.
  if (zahlen_lesen(ebeneneingabe, {werte, 4}) < 1)
    return ablehnen("mindestens einer der ersten drei Werte (Normale der Spiegelebene) der Normalform muss ungleich null sein");
  return laenge(vektor(werte)) > 0 ||
         ablehnen("die Normale der Spiegelebene (erste drei Werte der Normalform) muss einen Wert ungleich null besitzen");
}

// ---- directions: copies share the section, whose axes point where they did

// A beam's second moments of area belong to the axis that its section names, as far as it stands across the beam.
bool balken_verliert_richtung(int element, const Abbildung& wohin) {
  // Bounds the sine of the angle between two directions, about 0.06 degrees.
  constexpr double parallel = 1e-3;
  const Querschnitt q = querschnitt_lesen(elementproperty_lesen(element));
  // With equal second moments and no product of inertia, as for a round section, bending is the
  // same about every axis across the beam, so there is no direction to lose.
  if (q.I11 == q.I22 && q.I12 == 0) return false;
  const int* knoten = elementknoten_lesen(element);
  const Vektor a = knotenort(knoten[1]), laengs = knotenort(knoten[2]) - a, achse = q.orientierung;
  const double groesse = laenge(laengs);
  // Carries a direction along by moving two points and taking their difference, so that a shift
  // drops out. The direction is first stretched to the beam's length; for laengs itself the second
  // point is then the beam's other node.
  const auto bewegt = [&](const Vektor& v) { return wohin(a + groesse / laenge(v) * v, 0) - wohin(a, 0); };
  // Compares the section axis left in place with the one turned along, each by its normal to the
  // new beam. Beam along x, axis z: a quarter turn about z gives x for both, and nothing is lost.
  // A quarter turn about x gives -y against -z, and the direction is lost.
  const Vektor neu = bewegt(laengs), quer = kreuzprodukt(neu, achse), mitgedreht = kreuzprodukt(neu, bewegt(achse));
  // Opposite normals pass too, as second moments don't change when an axis is reversed. The second
  // test catches an axis that now lies along the beam and so no longer fixes a direction across
  // it. The negated comparisons count NaN as lost.
  if (!(laenge(kreuzprodukt(quer, mitgedreht)) <= parallel * laenge(quer) * laenge(mitgedreht)) || !(laenge(quer) > 0))
    return true;
  // Before the motion this triple product is the square of a length and thus positive. It turns
  // negative only if the motion mirrors, and mirroring flips the sign of I12, which the shared
  // section can't follow.
  return q.I12 != 0 && spatprodukt(neu, bewegt(achse), bewegt(kreuzprodukt(laengs, achse))) < 0;  // mirrored
}

bool verliert_richtung(int element, Bewegungsart art, const Abbildung& wohin) {
  const int property = element > 0 ? elementproperty_lesen(element) : 0;  // a coupling has none
  if (!property || art == VERSCHIEBEN) return false;
  if (elementtyp_lesen(element) == E_BALKEN) return balken_verliert_richtung(element, wohin);
  // The elasticity is asked for positive material numbers only. A negative number on a sheet
  // counts as layered, and layers have directions of their own.
  const int material = propertymaterial_lesen(property), elastizitaet = material > 0 ? elastizitaet_bestimmen(material) : 0;
  const bool geschichtet = ist_schale(elementtyp_lesen(element)) && material < 0;
  return geschichtet || elastizitaet == LAMINA || elastizitaet == INGENIEURKONSTANTEN;
}

// ---- copies

struct Kopien {
  Zuwachs neu;
  bool richtungen_bleiben = false;  // those of the material, though its copy was turned
};

// Returns whether the copy stands somewhere else.
bool kopieren(Kopien& kopien, const std::vector<int>& gewaehlt, Bewegungsart art, const Abbildung& wohin, Drehsinn sinn) {
  constexpr double gerundet = 1e-6;
  // With nothing picked there is no node to watch. Starting from true keeps the caller from
  // reporting a copy on its original.
  bool bewegt = gewaehlt.empty();
  const auto begleitet = [&](const Vektor& p, int knoten) {
    const Vektor ziel = wohin(p, knoten);
    // Points passed with node number 0 don't count as movement. The tolerance grows with the
    // distance from the origin: for a node at 1000 it is about 0.002. A NaN difference counts as
    // moved.
    bewegt |= knoten && !(laenge(ziel - p) <= gerundet * (laenge(ziel) + laenge(p)));
    return ziel;
  };
  // begleitet sets bewegt while the copies are being made, so the flag has its final value only
  // after this call.
  kopie_bilden(kopien.neu, gewaehlt, begleitet, sinn);
  // Gathers over all repetitions: once one copy has lost its directions, later steps can't take
  // that back.
  kopien.richtungen_bleiben |= std::ranges::any_of(gewaehlt, [&](int e) { return verliert_richtung(e, art, wohin); });
  return bewegt;
}

constexpr Text auf_dem_original = "die Kopie wuerde auf dem Original liegen";

Kopien bewegte(const std::vector<int>& gewaehlt, Bewegungsart art) {
  Kopien kopien;
  // Seven places suit the longest case, the turn. The zeros stand in for numbers that aren't
  // typed.
  float werte[7] = {};
  if (!bewegung_lesen(art, werte)) return kopien;
  // A mirror image is made once, as repeating it would lead back to the original. If the count
  // comes back below 1, the loop doesn't run and the result stays empty.
  const int anzahl = art == SPIEGELN ? 1 : anzahl_lesen(wiederholungseingabe, "die Wiederholung muss groesser gleich eins sein");
  // Every copy starts from the picked elements and gets the step number n, so rounding doesn't
  // build up from copy to copy. A turn of 360 degrees is refused at n = 1, while 90 degrees with
  // four repetitions is accepted although the fourth copy lands on the original.
  for (int n = 1; n <= anzahl; ++n) {
    const auto wohin = [&](const Vektor& p, int) { return knoten_verschieben_drehen_spiegeln(art, werte, p, n); };
    const bool bewegt = kopieren(kopien, gewaehlt, art, wohin, art == SPIEGELN ? DREHSINN_WECHSELT : DREHSINN_BLEIBT);
    if (n == 1 && !bewegt) return ablehnen(auf_dem_original), Kopien{};  // the last step of a full turn may get there
  }
  return kopien;
}

// Nodes for which a formula has no value are nowhere.
Kopien verformte(const std::vector<int>& gewaehlt) {
  Kopien kopien;
  std::string formeln[3];
  for (std::size_t i = 0; i < 3; ++i) {
    const std::string text = text_lesen(formeleingaben[i]);
    formeln[i] = gekuerzt(text);
    if (formeln[i].empty()) return ablehnen("fuer alle drei Koordinaten muss ein Wert vorgegeben werden"), kopien;
    // The equals sign is optional: "=$z+2" and "$z+2" lead to the same formula.
    if (formeln[i][0] == '=') formeln[i].erase(0, 1);
    if (!formel_zulassen(formeln[i])) return kopien;
  }
  const auto wohin = [&formeln](const Vektor& p, int) {
    // The coordinates stand at 1 to 3, and place 0 is only filled up.
    const float ort[] = {0, static_cast<float>(p.x), static_cast<float>(p.y), static_cast<float>(p.z)};
    float ziel[3] = {};
    // A nonzero result means that there is no value. One failing formula is enough to give up the
    // whole point, even if the other two could be worked out.
    for (std::size_t i = 0; i < 3; ++i)
      if (viewer_analytische_funktion_auswerten(FORMEL_ORT, ort, formeln[i], ziel + i)) return nirgends;
    return vektor(ziel);
  };
  // Formulas may turn or mirror, so the sense is passed as unknown. SPIEGELN serves here only to
  // have the material directions checked, which verliert_richtung skips for a shift. The formulas
  // $x, $y and $z together change nothing and are refused.
  if (!kopieren(kopien, gewaehlt, SPIEGELN, wohin, DREHSINN_UNBEKANNT)) return ablehnen(auf_dem_original), Kopien{};
  return kopien;
}

bool haben_bedingungen(const std::vector<int>& gewaehlt) {
  // One place more than there are elements or nodes, because the numbers start at 1 and index the
  // vectors directly.
  std::vector<bool> elemente(static_cast<std::size_t>(element_anzahl()) + 1),
      knoten(static_cast<std::size_t>(knoten_anzahl()) + 1);
  for (const int e : gewaehlt) {
    if (e > 0) elemente[e] = true;
    // Couplings have numbers that aren't positive. They are kept out of both vectors, as such a
    // number can't serve as an index here.
    for (const int k : e > 0 ? zaehlinhalt(elementknoten_lesen(e)) : std::span<const int>()) knoten[k] = true;
  }
  return ersten_suchen(randbedingungen_anzahl(), [&](int i) {
    const int* r = randbedingungen_lesen(i);
    const auto betrifft = [](std::span<const int> ziele, const std::vector<bool>& dabei) {
      return std::ranges::any_of(ziele, [&](int z) { return dabei[z]; });
    };
    // The kind of target decides which numbers are compared: nodes, elements, or the nodes of two
    // sets. For a contact one touched side is enough, slave or master. Other kinds of target don't
    // count.
    const Bedingungsziel ziel = randbedingungsart(r[RW_TYP]).ziel;
    return (ziel == ZIEL_KNOTEN && betrifft(zielknoten(r), knoten)) ||
           (ziel == ZIEL_ELEMENT && betrifft(zielelemente(r), elemente)) ||
           (ziel == ZIEL_KNOTENSETS && (betrifft(zaehlinhalt(knotensetknoten_lesen(r[KONTAKT_SLAVE])), knoten) ||
                                        betrifft(zaehlinhalt(knotensetknoten_lesen(r[KONTAKT_MASTER])), knoten)));
  });
}

void verluste_melden(bool bedingungen, bool richtungen) {
  std::string text;
  // The exchange runs only for a loss that occurs, so one that hasn't happened yet isn't used up.
  // If both occur at once, they share one message on two lines.
  for (const auto& [verlust, tritt_ein] : {std::pair{BEDINGUNGEN, bedingungen}, {RICHTUNGEN, richtungen}})
    if (tritt_ein && !std::exchange(genannt[verlust], true))
      text += (text.empty() ? "" : "\n") + std::string(element_sprache(verlusttexte[verlust]));
  if (!text.empty()) kwNachricht(1, text);
}

int aufnehmen() {
  const std::vector<int> gewaehlt = elemente_uebernehmen();
  // The entry count is taken before anything is written. Comparing it afterwards shows whether
  // copies really entered the journal, so a refused input brings no warning about what its copies
  // would lack.
  const int schluessel = key_lesen(), eintraege = prepost_anzahl();
  const Bewegungsart art = schluessel == VERSCHOBEN ? VERSCHIEBEN : schluessel == GEDREHT ? DREHEN : SPIEGELN;
  Kopien kopien = schluessel == DURCH_FORMELN ? verformte(gewaehlt) : bewegte(gewaehlt, art);
  zuwachs_eintragen(schluessel, std::move(kopien.neu));
  if (prepost_anzahl() > eintraege) verluste_melden(haben_bedingungen(gewaehlt), kopien.richtungen_bleiben);
  return 0;
}

bool oeffnen(Text) {
  // Opening the dialog starts a new round, in which each loss may be named once more.
  std::ranges::fill(genannt, false);
  return felder_leeren();
}

int auswerten(int ereignis) {
  switch (ereignis) {
    // felder_leeren gives true, which counts as 1, so this case returns 0.
    case LAYOUT: return felder_leeren() - 1;
    case AUSWAHL:
    case EINGABE: return aufnehmen();
    // The copies become part of the model only here; until then they stand in the journal. If
    // haben_platz says no, 0 is returned and nothing is taken over.
    case OK: return haben_platz(journalzuwachs()) ? zuwachs_uebernehmen() : 0;
    default: return -1;
  }
}

}  // namespace

extern const Dialog dialog_elementverschieben = {.name = "Elementverschieben",
                                                 .auswerten = auswerten,
                                                 .oeffnen = oeffnen,
                                                 .modi = modi,
                                                 .teile = teile,
                                                 .steuerungen = steuerungen,
                                                 .modusbox = box,
                                                 .merkmale = ERGEBNIS_AUS | AUSWAHL_HAT_WERTE | ALLES_MIT_MPC,
                                                 .hilfe = "elemente/ElementeErzeugenVerschieben"};

}  // namespace korvex
