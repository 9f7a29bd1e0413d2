// Changes the kind of picked elements: with or without mid-side nodes, triangles to quadrilaterals and back, rigid to
// distributing constraints and back.
//
//   journal   {32210, n, elements}  to quadratic      {32215, n, elements}  to linear
//             {32220, 2m, two triangles each}         {32221, 1, triangle}  waits for its partner
//             {32230, n, quadrilaterals}
//             {32240, 3m, constraint, degrees of freedom, weighting, ...}   to RBE2, {32241, ...} to RBE3
#include <algorithm>
#include <array>

#include "dialogs/versteifungsmeldung.h"
#include "editing/elementbau.h"
#include "editing/elementumbau.h"
#include "editing/versteifung.h"
#include "graphics/eintragsformen.h"
#include "mesh/elementauswahl.h"
#include "mesh/mpcgewichte.h"
#include "model/einstellungen.h"
#include "model/element.h"
#include "model/geometrie.h"
#include "model/mpc.h"
#include "model/topologie.h"
#include "model/verweise.h"
#include "toolkit/button.h"
#include "toolkit/eingabe.h"
#include "toolkit/tastenfilter.h"
#include "viewer/dialog.h"
#include "viewer/rueckfragen.h"
#include "viewer/teile.h"

namespace korvex {

namespace {

// Apart from EINGABE, which goes to waehlen() and there depends on the mode. This one leads
// straight to paar_lesen().
enum { PAAR_EINGEGEBEN = 21 };
// ERSTES_DREIECK belongs to no mode. It marks a journal entry that holds a single triangle until
// its partner comes, and umwandeln() doesn't read it.
enum Schluessel { ZU_VIERECK = 32220, ERSTES_DREIECK = 32221, ZU_DREIECKEN = 32230, ZU_RBE2 = 32240, ZU_RBE3 = 32241 };

constexpr Text modusbox = "CX_ElementtypAuswahl", dreieckbereich = "CO_ElementtypDreieck", mpcbereich = "CO_ElementtypMPC",
               gewichtbereich = "CO_ElementtypGewicht", nummernbereich = "CO_ElementtypNummer", manuell = "RB_ElementtypManuell",
               automatisch = "RB_ElementtypAutomatisch", rbe2 = "RB_ElementtypRBE2", rbe3 = "RB_ElementtypRBE3",
               verschiebungen = "CB_ElementtypVerschiebung", drehungen = "CB_ElementtypDrehung",
               interpoliert = "RB_ElementtypInterpolation", aus_abstand = "RB_ElementtypAbstand",
               zwei_dreiecke = "EY_ElementtypNummer";

constexpr Dialogmodus modus(int schluessel, Text auswahl, Text knopf, Text zeigen, int elementmodi, int elementfilter) {
  return {.schluessel = schluessel,
          .menue = "MI_ElementTyp",
          .auswahl = auswahl,
          .knopf = knopf,
          .titel = "Elementtyp aendern",
          .speichern = "Aenderung speichern",
          .zeigen = zeigen,
          .elementmodi = elementmodi,
          .elementfilter = elementfilter,
          .gemeinsam = schluessel == ZU_RBE2 || schluessel == ZU_RBE3 ? "Kopplung" : ""};
}
// Both conversions let in both kinds of constraint, so an RBE3 can be entered as RBE3 again to get
// other degrees of freedom or weights.
constexpr int alle_arten = 511, nur_nummer = 1, flaechen_und_volumen = 0x1F, starre_kopplungen = FILTER_RBE2 | FILTER_RBE3;
// ZU_VIERECK stands here twice with one key, told apart by its button only. That is why
// dreiecke_waehlen() asks the button and not key_lesen(). The two constraint modes share a caption
// but have keys of their own. The number field appears in the manual mode alone, the weights for
// RBE3 alone.
constexpr Dialogmodus modi[] = {
    modus(ZU_QUADRATISCH, "linear zu serendipity", "", "CO_Elementtyp_Elementauswahl", alle_arten, flaechen_und_volumen),
    modus(ZU_LINEAR, "serendipity zu linear", "", "CO_Elementtyp_Elementauswahl", alle_arten, flaechen_und_volumen),
    modus(ZU_VIERECK, "Dreiecke zu Viereck", automatisch, "CO_ElementtypDreieck CO_Elementtyp_Elementauswahl", nur_nummer,
          FILTER_DREIECKE),
    modus(ZU_VIERECK, "Dreiecke zu Viereck", manuell, "CO_ElementtypDreieck CO_ElementtypNummer CO_Elementtyp_NurUndo",
          nur_nummer, FILTER_DREIECKE),
    modus(ZU_DREIECKEN, "Viereck zu Dreiecke", "", "CO_Elementtyp_Elementauswahl", alle_arten, FILTER_VIERECKE),
    modus(ZU_RBE2, "RBE2/RBE3", rbe2, "CO_ElementtypMPC CO_Elementtyp_Elementauswahl", nur_nummer, starre_kopplungen),
    modus(ZU_RBE3, "RBE2/RBE3", rbe3, "CO_ElementtypMPC CO_ElementtypGewicht CO_Elementtyp_Elementauswahl", nur_nummer,
          starre_kopplungen),
};
// One row covers both constraint keys. Their values are triples with the constraint in front,
// hence the step of 3.
constexpr Vorschau vorschauen[] = {{.key = ZU_QUADRATISCH, .farbe = INFO_GEWAEHLT, .liste = elemente_zeigen},
                                   {.key = ZU_LINEAR, .farbe = INFO_GEWAEHLT, .liste = elemente_zeigen},
                                   {.key = ZU_VIERECK, .form = dreieckspaare_zeichnen},
                                   {.key = ERSTES_DREIECK, .farbe = INFO_GEWAEHLT, .liste = elemente_zeigen},
                                   {.key = ZU_DREIECKEN, .liste = elemente_zeigen},
                                   {.key = ZU_RBE2, .bis = ZU_RBE3, .liste = kopplungen_zeigen, .schritt = 3}};
// The ticked parts give the starting state: automatic pairing, RBE3, displacements and rotations,
// constant weights. The dialog has no opening function that would set them.
constexpr Dialogteil teile[] = {
    {"CO_ElementtypAuswahl", "", 0, 0, 215, 30},
    {modusbox, "CO_ElementtypAuswahl", 10, 5, 204, 20, "linear zu serendipity"},
    {"CI_ElementtypSerendipity", modusbox, 0, 0, 0, 0, "linear zu serendipity"},
    {"CI_ElementtypLinear", modusbox, 0, 0, 0, 0, "serendipity zu linear"},
    {"CI_ElementtypViereck", modusbox, 0, 0, 0, 0, "Dreiecke zu Viereck"},
    {"CI_ElementtypDreieck", modusbox, 0, 0, 0, 0, "Viereck zu Dreiecke"},
    {"CI_ElementtypRBE3", modusbox, 0, 0, 0, 0, "RBE2/RBE3"},
    {dreieckbereich, "", 0, 0, 215, 50},
    {manuell, dreieckbereich, 10, 0, 200, 20, "manuell auswaehlen",
     "immer zwei nebeneinander liegende Dreiecke muessen einzeln ausgewaehlt werden"},
    {automatisch, dreieckbereich, 10, 25, 200, 20, "automatisch auswaehlen",
     "bei den ausgewaehlten Dreiecken werden automatisch aneinandergrenzende umgewandelt", 0, ANGEKREUZT},
    {mpcbereich, "", 0, 0, 215, 125},
    {rbe2, mpcbereich, 10, 0, 200, 20, "in RBE2 umwandeln", "die ausgewaehlten Elemente werden zu RBE2-Elementen umgewandelt"},
    {rbe3, mpcbereich, 10, 25, 200, 20, "in RBE3 umwandeln", "die ausgewaehlten Elemente werden zu RBE3-Elementen umgewandelt", 0,
     ANGEKREUZT},
    {"LB_ElementtypFreiheitsgrad", mpcbereich, 10, 50, 204, 20, "Freiheitsgrade:"},
    {verschiebungen, mpcbereich, 30, 75, 184, 20, "Verschiebungen",
     "die erzeugten RBE2/RBE3-Elemente koppeln die Knotenverschiebungen", 0, ANGEKREUZT},
    {drehungen, mpcbereich, 30, 100, 184, 20, "Drehungen", "die erzeugten RBE2/RBE3-Elemente koppeln die Knotenrotationen", 0,
     ANGEKREUZT},
    {gewichtbereich, "", 0, 0, 215, 100},
    {"LB_ElementtypInterpolation", gewichtbereich, 10, 0, 204, 20, "Gewichtsfaktoren:"},
    {"RB_ElementtypKonstant", gewichtbereich, 30, 25, 184, 20, "konstant", "alle Anbindungsknoten werden gleich stark gewichtet",
     0, ANGEKREUZT},
    {interpoliert, gewichtbereich, 30, 50, 184, 20, "interpoliert",
     "die Gewichtung der Anbindungsknoten wird durch Interpolation bestimmt"},
    {aus_abstand, gewichtbereich, 30, 75, 184, 20, "aus Knotenabstand",
     "die Gewichtung der Anbindungsknoten wird aus dem Abstand vom Zentralknoten bestimmt, je kleiner der Abstand ist, umso "
     "groesser die Gewichtung"},
    {"CO_Elementtyp_OkAbbrechen", "", 0, 0, 215, 40},
    {"CO_Elementtyp_Elementauswahl", "", 0, 0, 215, 210},
    {nummernbereich, "", 0, 0, 215, 50},
    {"LB_ElementtypNummer", nummernbereich, 10, 0, 204, 20, "zwei Dreiecke:"},
    {zwei_dreiecke, nummernbereich, 90, 25, 124, 20, "", "", EINGABE_ZWEI_NUMMERN},
    {"CO_Elementtyp_NurUndo", "", 0, 0, 215, 50},
};
constexpr Steuerung steuerungen[] = {{zwei_dreiecke, PAAR_EINGEGEBEN, true}};

// Used wherever elements are replaced by others: for a single pair, for automatic pairing and for
// splitting.
constexpr Text in_gebrauch =
    "Elemente koennen nicht geloescht werden, da sie in einem Elementset oder in einer Randbedingung verwendet werden";
// Matters for two conversions, to linear and from quadrilateral to triangles, since both give up
// mid-side nodes.
constexpr Text lasten_verloren = "an Zwischenknoten der Elemente greifen Lasten an";
constexpr Text druck_auf_kanten =
    "auf Kanten der Elemente wirkt Druck, und Kanten mit Zwischenknoten tragen keinen. Dort helfen Kraefte an den Knoten";

// ---- mid-side nodes, quadrilaterals

int knotenzahl_aendern(int schluessel) {
  std::vector<int> elemente = elemente_uebernehmen();
  // Drops what already is of the wanted kind. Going to linear, an element without mid-side nodes
  // gives false != true and goes, one with them stays; going to quadratic it is the other way
  // round. This comes before the checks, so an element that won't change can't cause a refusal.
  std::erase_if(elemente, [=](int e) { return hat_kantenmitten(elementtyp_lesen(e)) != (schluessel == ZU_LINEAR); });
  if (schluessel == ZU_LINEAR && kantenmitten_belastet(elemente)) return ablehnen(lasten_verloren);
  if (schluessel == ZU_QUADRATISCH && kanten_unter_druck(elemente)) return ablehnen(druck_auf_kanten);
  // Only noted here. The conversion itself happens in umwandeln().
  journal_eintragen(schluessel, elemente);
  return 0;
}

int vierecke_waehlen() {
  const std::vector<int> vierecke = elemente_uebernehmen();
  // Splitting replaces the quadrilateral, so nothing may refer to it. A refusal concerns the whole
  // selection, and nothing is entered.
  if (elemente_in_gebrauch(vierecke)) return ablehnen(in_gebrauch);
  if (kantenmitten_belastet(vierecke)) return ablehnen(lasten_verloren);
  journal_eintragen(ZU_DREIECKEN, vierecke);
  return 0;
}

// ---- triangles

// The triangle that waits for its partner; it doesn't any more. 0 = none.
int erstes_dreieck_abholen() {
  const std::span<const int> wartendes = gezeigter_eintrag(ERSTES_DREIECK);
  if (wartendes.empty()) return 0;
  // Copied out before the entry it lies in is deleted.
  const int dreieck = wartendes[0];
  letzter_preposteintrag_loeschen();
  return dreieck;
}

bool ist_quadratisch(int dreieck) { return hat_kantenmitten(elementtyp_lesen(dreieck)); }

// Returns whether they are accepted.
bool paar_eintragen(int erstes, int zweites) {
  // The pair sits in places 1 and 2, where benachbarte_dreiecke expects it. The rest starts as 0.
  int satz[8] = {0, erstes, zweites};
  // The first hindrance found is the one reported. Whether they are neighbours is asked only for
  // two different triangles without mid-side nodes, so the message names the real cause. An empty
  // text means there is none.
  const Text hindernis = ist_quadratisch(erstes) || ist_quadratisch(zweites)
                             ? "ein oder zwei Dreiecke sind vom Typ serendipity und koennen nicht vereinigt werden"
                         : erstes == zweites ? "es wurde zweimal das gleiche Dreieck ausgewaehlt"
                         : !benachbarte_dreiecke(1, satz)
                             ? "die beiden Dreiecke sind nicht benachbart und koennen nicht zu einem Viereck vereinigt werden"
                         : elemente_in_gebrauch({satz + 1, 2}) ? in_gebrauch
                                                               : Text{};
  // ablehnen() gives 0, which is false here.
  if (!hindernis.empty()) return ablehnen(hindernis);
  if (!gezeigter_eintrag(ZU_VIERECK).empty()) letzter_preposteintrag_loeschen();
  journal_eintragen(ZU_VIERECK, {satz + 1, 2});
  return true;
}

int dreieck_anklicken(int dreieck) {
  // The waiting triangle is taken out before the pair is checked. If the pair is refused, both are
  // forgotten and the next click is a first one again. The comma drops the answer, because a
  // refusal has already been reported.
  if (const int erstes = erstes_dreieck_abholen()) return paar_eintragen(erstes, dreieck), 0;
  // Refused at the first click already, not only once a partner has been found for it.
  if (ist_quadratisch(dreieck))
    return ablehnen("ein oder zwei Dreiecke sind vom Typ serendipity und koennen nicht vereinigt werden");
  journal_eintragen(ERSTES_DREIECK, {&dreieck, 1});
  return 0;
}

int dreieck_mit_nummer(int nummer) {
  const int element = interne_elementnummer_bestimmen(nummer);
  if (element <= 0) return 0;
  const Elementgestalt& gestalt = elementgestalt(elementtyp_lesen(element));
  // Judged by shape and not by type, so a triangle with mid-side nodes passes too.
  // paar_eintragen() then refuses it with a message that fits better than "doesn't exist".
  return gestalt.dimension == 2 && gestalt.ecken == 3 ? element : 0;
}

int paar_lesen() {
  if (text_lesen(zwei_dreiecke).empty()) return ablehnen("es muessen zwei Dreiecke angegeben werden");
  int nummern[2] = {};
  // The waiting triangle is used up from here on, even if the input fails below.
  const int anzahl = nummern_lesen(zwei_dreiecke, nummern), wartendes = erstes_dreieck_abholen();
  const int erstes = wartendes ? wartendes : dreieck_mit_nummer(nummern[0]);
  // If a clicked triangle waits, the first typed number is its partner: 12 waiting and 40 typed
  // gives 12 and 40. If none waits, both numbers are needed: 40 and 41 typed gives 40 and 41. A
  // number left out keeps the 0 that nummern began with.
  const int zweites = dreieck_mit_nummer(nummern[wartendes ? 0 : 1]);
  if (anzahl < 1 || !erstes || !zweites) return ablehnen("ein oder zwei angegebene Dreiecke existieren nicht");
  // The text stays in the field after a refusal, so that it can be corrected.
  if (!paar_eintragen(erstes, zweites)) return 0;
  kwEntry_Text_setzen(zwei_dreiecke, "");
  kwEntry_Update(zwei_dreiecke);
  return 0;
}

int dreiecke_paaren() {
  const std::vector<int> dreiecke = elemente_uebernehmen();
  if (elemente_in_gebrauch(dreiecke)) return ablehnen(in_gebrauch);
  // The triangles are handed over by their marks, not as a list. The call below gets the key under
  // which the pairs belong in the journal.
  for (const int e : dreiecke) element_markieren(e, GEWAEHLT);
  ausgewaehle_dreiecke_zu_vierecken_vereinen(ZU_VIERECK);
  // The marks must not outlast the pairing: vierecke_bilden() takes a marked triangle for one
  // already used up.
  marken_loeschen(speicher[ELEMENTE]);
  return 0;
}

int dreiecke_waehlen(int ereignis) {
  if (!kwRadiobutton_Markierung_lesen(manuell)) return dreiecke_paaren();
  // Fetched even if it then isn't used. A click counts with the last triangle picked, and an input
  // is ignored, since typed pairs come in through paar_lesen().
  const std::vector<int> dreiecke = elemente_uebernehmen();
  return ereignis == AUSWAHL && !dreiecke.empty() ? dreieck_anklicken(dreiecke.back()) : 0;
}

// ---- constraints

int gewichtung_lesen() {
  // The weights aren't on display for RBE2, so what is ticked there has no say.
  if (key_lesen() == ZU_RBE2 || kwRadiobutton_Markierung_lesen("RB_ElementtypKonstant")) return GEWICHT_EINS;
  return kwRadiobutton_Markierung_lesen(aus_abstand) ? GEWICHT_ABSTAND : GEWICHT_INTERPOLIERT;
}

int kopplungen_waehlen() {
  // One bit for each degree of freedom, displacements in the lower three. Both boxes together give
  // 0b111111, which is 63.
  constexpr int translationen = 0b000111, rotationen = 0b111000;
  const std::vector<int> gewaehlt = elemente_uebernehmen();
  const int maske = (kwCheckbutton_Checkbox_lesen(verschiebungen) ? translationen : 0) |
                    (kwCheckbutton_Checkbox_lesen(drehungen) ? rotationen : 0);
  // A constraint that couples nothing is refused before anything is entered.
  if (!maske) return ablehnen("mindestens Verschiebungen oder Drehungen muessen ausgewaehlt sein");
  std::vector<int> eintrag;
  // Constraints come as negative numbers, anything else is passed over. -7 with both boxes and
  // constant weights becomes 7, 63, GEWICHT_EINS. Freedoms and weighting are fixed with the pick,
  // so later ticks apply to later picks only.
  for (const int e : gewaehlt)
    if (e < 0) eintrag.insert(eintrag.end(), {-e, maske, gewichtung_lesen()});
  journal_eintragen(key_lesen(), eintrag);
  return 0;
}

void kopplungen_umwandeln(int schluessel, int typ) {
  constexpr int hoechstens = 5;  // pairs of node and weight between which can be interpolated
  const std::vector<int> werte = journal_lesen(schluessel);
  for (std::size_t i = 0; i < werte.size(); i += 3) {
    // The count in word 0 covers nodes and weights together: 6 values are 3 pairs.
    const int mpc = werte[i], paare = mpcknoten_lesen(mpc)[0] / 2;
    mpctyp_aendern(mpc, typ);
    mpcfreiheitsgrad_schreiben(mpc, werte[i + 1]);
    // Five pairs are still interpolated, six fall back to weights by distance.
    const bool zu_viele = werte[i + 2] == GEWICHT_INTERPOLIERT && paare > hoechstens;
    // The node list is asked for again, now that type and freedoms have been written.
    mpc_gewichtung(zu_viele ? GEWICHT_ABSTAND : werte[i + 2], mpcknoten_lesen(mpc) - 4);
  }
}

// ---- OK

// Two entries may name the same element: the first one has it.
void vierecke_bilden() {
  const std::vector<int> paare = journal_lesen(ZU_VIERECK);
  for (std::size_t i = 0; i < paare.size(); i += 2) {
    int satz[8] = {0, paare[i], paare[i + 1]};
    // With the entries 4, 5 and 5, 6 the first pair is joined. 5 is then marked, the second entry
    // is skipped and 6 stays a triangle.
    if (!element_markieren(paare[i], 0) && !element_markieren(paare[i + 1], 0)) benachbarte_dreiecke(2, satz);
  }
}

void vierecke_teilen(Zerlegung& zerlegung) {
  std::vector<int> vierecke = journal_lesen(ZU_DREIECKEN);
  // Whatever an earlier step has marked is used up and must not lose its mid-side nodes or be
  // split.
  std::erase_if(vierecke, [](int e) { return element_markieren(e, 0) != 0; });
  // For all of them together, before the corners are read below.
  kantenmitten_aufgeben(zerlegung, vierecke);
  for (const int e : vierecke) {
    if (element_markieren(e, 0)) continue;  // named twice
    // Word 0 is the number of nodes. Corners and property are copied before the first new element
    // is made, and k isn't used after that.
    const int* k = elementknoten_lesen(e);
    const int a = k[1], b = k[2], c = k[3], d = k[4], property = elementproperty_lesen(e);
    // Cut along the diagonal from the first to the third corner. 1, 2, 3, 4 becomes 1, 2, 3 and 3,
    // 4, 1. Both go round the same way as the quadrilateral, so they face the same side.
    for (const std::array<int, 3>& ecken : {std::array{a, b, c}, {c, d, a}})
      element_anlegen(E_DREIECK3, ++zerlegung.elementnummer, property, ecken);
    // The mark is what the test at the top of the loop finds if the same element is named again.
    element_markieren(e, GEWAEHLT);
  }
}

bool darf_eckig_werden() {
  // Both conversions that give up mid-side nodes are put into one list, so the user is asked once.
  std::vector<int> elemente = journal_lesen(ZU_LINEAR);
  const std::vector<int> vierecke = journal_lesen(ZU_DREIECKEN);
  elemente.insert(elemente.end(), vierecke.begin(), vierecke.end());
  // The question appears only if a mid-side node is off the straight line; otherwise the right
  // side isn't evaluated.
  return !kantenmitten_gebogen(elemente) ||
         bestaetigen(
             "Rundungen werden eckig. Wer sie danach verfeinert, sieht in Kerben immer hoehere Spannungen: besser das Bauteil mit "
             "kleineren Elementen einlesen. Trotzdem speichern?");
}

// Converted elements keep their place, so they come before those that take others away.
int umwandeln() {
  // The only place to turn back, and nothing has been changed up to here.
  if (!darf_eckig_werden()) return 0;
  // Has to be taken before the first change, as versteifung_melden() gets it at the end for
  // comparison.
  const int versteifte = versteifte_seiten();
  // The key is passed on only if something was entered under it.
  for (const int schluessel : {ZU_QUADRATISCH, ZU_LINEAR})
    if (!journal_lesen(schluessel).empty()) element_typ_modifizieren_speichern(schluessel);
  kopplungen_umwandeln(ZU_RBE2, MPC_RBE2);
  kopplungen_umwandeln(ZU_RBE3, MPC_RBE3);
  // Joining and splitting lie between beginning and end of one Zerlegung. The joining comes first,
  // so that its marks already stand when vierecke_teilen() looks at them.
  Zerlegung zerlegung = zerlegung_beginnen();
  vierecke_bilden();
  vierecke_teilen(zerlegung);
  zerlegung_abschliessen(zerlegung);
  versteifung_melden(versteifte);
  return 1;
}

// The answer depends on the mode. Both changes of mid-side nodes end up in default, with their key
// passed on.
int waehlen(int ereignis) {
  switch (const int schluessel = key_lesen()) {
    case ZU_VIERECK: return dreiecke_waehlen(ereignis);
    case ZU_DREIECKEN: return vierecke_waehlen();
    case ZU_RBE2:
    case ZU_RBE3: return kopplungen_waehlen();
    default: return knotenzahl_aendern(schluessel);
  }
}

int auswerten(int ereignis) {
  switch (ereignis) {
    case AUSWAHL:
    case EINGABE: return waehlen(ereignis);
    case PAAR_EINGEGEBEN: return paar_lesen();
    case OK: return umwandeln();
    // Undo first lets go of a waiting triangle. If there is none, -1 leaves the step to the
    // general handling.
    case RUECKGAENGIG: return erstes_dreieck_abholen() ? 0 : -1;  // it has a key of its own
    default: return -1;
  }
}

}  // namespace

extern const Dialog dialog_elementtyp = {.name = "Elementtyp",
                                         .auswerten = auswerten,
                                         .modi = modi,
                                         .teile = teile,
                                         .steuerungen = steuerungen,
                                         .modusbox = modusbox,
                                         .merkmale = ERGEBNIS_AUS | AUSWAHL_HAT_WERTE,
                                         .vorschauen = vorschauen,
                                         .hilfe = "elemente/ElementeModifizierenTyp"};

}  // namespace korvex
