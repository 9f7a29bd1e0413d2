// Single elements from picked nodes, and rigid or distributing couplings between them.
//
//   journal   {30110}                              a finished element; its last node was picked twice where more could follow
//             {30111, .., nodes}                   one that waits for more nodes
//             {30210}                              a finished coupling
//             {30211, 1, node} {-30211, .., nodes} one that waits: its reference node first, then what was picked since
#include <algorithm>
#include <array>
#include <charconv>
#include <cstdlib>
#include <utility>

#include "dialogs/propertywahl.h"
#include "graphics/eintragsformen.h"
#include "mesh/elementauswahl.h"
#include "mesh/knotenauswahl.h"
#include "mesh/mpcgewichte.h"
#include "model/einstellungen.h"
#include "model/element.h"
#include "model/knoten.h"
#include "model/mpc.h"
#include "model/property.h"
#include "model/topologie.h"
#include "toolkit/button.h"
#include "toolkit/container.h"
#include "toolkit/eingabe.h"
#include "toolkit/label.h"
#include "toolkit/tastenfilter.h"
#include "viewer/auswahltafel.h"
#include "viewer/dialog.h"
#include "viewer/teile.h"

namespace korvex {

namespace {

// The order and the last digit of these numbers carry meaning. A finished entry has the key
// itself, a waiting one key + 1, and later picks of a waiting coupling -(key + 1). Elements lie
// below RBE2 and couplings from there on, which modus(), macht_kopplungen() and zuruecknehmen()
// test by comparison, so a new element key has to stay below 30210 and be divisible by 10.
enum {
  FLAECHENELEMENT = 30110,
  VOLUMENELEMENT = 30120,
  STABELEMENT = 30130,
  BALKENELEMENT = 30140,
  MASSENELEMENT = 30190,
  RBE2 = 30210,
  RBE3 = 30220
};
enum { LAYOUT = 11, PROPERTY_GEWAEHLT = 12, NUMMERN_GETIPPT = 13 };

constexpr Text typbox = "CX_ElementknotenTyp", elementbereich = "CO_ElementknotenElement",
               propertybox = "CX_ElementknotenProperty", propertyeingabe = "EY_ElementknotenProperty",
               knotenlabel = "LB_ElementknotenKnoten", knoteneingabe = "EY_ElementknotenKnoten",
               mpcbereich = "CO_ElementknotenMPC", gewichtsbereich = "CO_ElementknotenGewicht",
               verschiebungen = "CB_ElementknotenVerschiebung", drehungen = "CB_ElementknotenDrehung",
               konstant = "RB_ElementknotenKonstant", interpoliert = "RB_ElementknotenInterpolation",
               aus_abstand = "RB_ElementknotenAbstand", tafeleingabe = "EY_Knotenauswahl";

constexpr Text zeigt_element = "CO_ElementknotenElement CO_Elementknoten_NurUndo",
               zeigt_mpc = "CO_ElementknotenMPC CO_Elementknoten_Knotenauswahl";
// What is shown follows from the key alone: 30190 is below RBE2 and gets the element containers,
// 30220 gets the coupling ones. RBE2 and RBE3 carry the same word in gemeinsam, the elements an
// empty one.
constexpr Dialogmodus modus(int schluessel, Text auswahl) {
  return {.schluessel = schluessel,
          .menue = "MI_ElementErzeugenKnoten",
          .auswahl = auswahl,
          .titel = "Elemente aus Knoten",
          .speichern = "Elemente speichern",
          .zeigen = schluessel < RBE2 ? zeigt_element : zeigt_mpc,
          .knotenmodi = 1,
          .gemeinsam = schluessel == RBE2 || schluessel == RBE3 ? "Kopplung" : ""};
}
constexpr Dialogmodus modi[] = {modus(FLAECHENELEMENT, "Flaechenelement"),
                                modus(VOLUMENELEMENT, "Volumenelement"),
                                modus(STABELEMENT, "Zugstab"),
                                modus(BALKENELEMENT, "Balken"),
                                modus(RBE2, "RBE2"),
                                modus(RBE3, "RBE3"),
                                modus(MASSENELEMENT, "Masse")};
// Waiting entries are listed under key + 1. The mass has none, because its first node already
// finishes it.
constexpr Vorschau vorschauen[] = {
    {.key = FLAECHENELEMENT + 1, .liste = knoten_zeigen}, {.key = VOLUMENELEMENT + 1, .liste = knoten_zeigen},
    {.key = STABELEMENT + 1, .liste = knoten_zeigen},     {.key = BALKENELEMENT + 1, .liste = knoten_zeigen},
    {.key = RBE2 + 1, .nummer = kopplungswahl_zeichnen},  {.key = RBE3 + 1, .nummer = kopplungswahl_zeichnen}};
// gewichtsbereich starts at 75, which is the full height of mpcbereich here, so it lies outside
// until anordnen() makes room for it.
constexpr Dialogteil teile[] = {
    {"CO_ElementknotenTyp", "", 0, 0, 215, 30},
    {typbox, "CO_ElementknotenTyp", 10, 0, 204, 20, "Flaechenelement"},
    {"CI_ElementknotenFlaechen", typbox, 0, 0, 0, 0, "Flaechenelement"},
    {"CI_ElementknotenVolumen", typbox, 0, 0, 0, 0, "Volumenelement"},
    {"CI_ElementknotenZugstab", typbox, 0, 0, 0, 0, "Zugstab"},
    {"CI_ElementknotenBalken", typbox, 0, 0, 0, 0, "Balken"},
    {"CI_ElementknotenRBE2", typbox, 0, 0, 0, 0, "RBE2"},
    {"CI_ElementknotenRBE3", typbox, 0, 0, 0, 0, "RBE3"},
    {"CI_ElementknotenMassen", typbox, 0, 0, 0, 0, "Masse"},
    {elementbereich, "", 0, 0, 215, 100},
    {"LB_ElementknotenProperty", elementbereich, 10, 0, 204, 20, "Property:"},
    {propertybox, elementbereich, 90, 25, 124, 20},
    {propertyeingabe, elementbereich, 90, 25, 124, 20, "", "", 0, VERBORGEN},
    {knotenlabel, elementbereich, 10, 50, 204, 20, "3 oder 4 Knoten:"},
    {knoteneingabe, elementbereich, 90, 75, 124, 20, "",
     "die angegebene Knotenzahl muss in richtiger Reihenfolge ausgewaehlt werden", EINGABE_NUMMERN},
    {mpcbereich, "", 0, 0, 215, 75, "", "", 0, VERBORGEN},
    {"LB_ElementknotenFreiheitsgrad", mpcbereich, 10, 0, 204, 20, "Freiheitsgrade:"},
    {verschiebungen, mpcbereich, 30, 25, 184, 20, "Verschiebungen",
     "die erzeugten RBE2/RBE3-Elemente koppeln die Knotenverschiebungen", 0, ANGEKREUZT},
    {drehungen, mpcbereich, 30, 50, 184, 20, "Drehungen", "die erzeugten RBE2/RBE3-Elemente koppeln die Knotenrotationen", 0,
     ANGEKREUZT},
    {gewichtsbereich, mpcbereich, 0, 75, 215, 100},
    {"LB_ElementknotenInterpolation", gewichtsbereich, 10, 0, 204, 20, "Gewichtsfaktoren:"},
    {konstant, gewichtsbereich, 30, 25, 184, 20, "konstant", "alle Anbindungsknoten werden gleich stark gewichtet", 0,
     ANGEKREUZT},
    {interpoliert, gewichtsbereich, 30, 50, 184, 20, "interpoliert",
     "die Gewichtung der Anbindungsknoten wird durch Interpolation bestimmt"},
    {aus_abstand, gewichtsbereich, 30, 75, 184, 20, "aus Knotenabstand",
     "die Gewichtung der Anbindungsknoten wird aus dem Abstand vom Zentralknoten bestimmt, je kleiner der Abstand ist, umso "
     "groesser die Gewichtung"},
    {"CO_Elementknoten_OkAbbrechen", "", 0, 0, 215, 40},
    {"CO_Elementknoten_Knotenauswahl", "", 0, 0, 215, 210},
    {"CO_Elementknoten_NurUndo", "", 0, 0, 215, 50},
};
constexpr Steuerung steuerungen[] = {{typbox, LAYOUT}, {propertybox, PROPERTY_GEWAEHLT}, {knoteneingabe, NUMMERN_GETIPPT, true}};

// Elementart holds spans on these arrays and owns nothing, so they have to live as long as the
// table does.
constexpr int schalen[] = {PROPERTY_SCHALE, PROPERTY_ALLGEMEINE_SCHALE}, solids[] = {PROPERTY_SOLID}, staebe[] = {PROPERTY_STAB},
              balken[] = {PROPERTY_BALKEN}, massen[] = {PROPERTY_MASSE};

// What the elements of a key are made of. `typen` tells which element so many nodes make; 0 = none.
struct Elementart {
  int schluessel;
  Propertyvorlage vorlage;
  // The index is the number of nodes, 0 to 8. With four nodes a surface gives E_VIERECK4 and a
  // volume E_TETRAEDER4.
  std::array<int, 9> typen;
  std::span<const int> properties;
  Text label;
};
// Each row needs at least one entry that is not 0, otherwise hoechstens() would count down past
// the start. The couplings have no row, since they take any number of nodes from two on.
constexpr Elementart arten[] = {
    {FLAECHENELEMENT, NEUE_SCHALE, {0, 0, 0, E_DREIECK3, E_VIERECK4}, schalen, "3 oder 4 Knoten:"},
    {VOLUMENELEMENT,
     NEUER_SOLID,
     {0, 0, 0, 0, E_TETRAEDER4, E_PYRAMIDE5, E_KEIL6, 0, E_HEXAEDER8_REDUZIERT},
     solids,
     "4, 6 oder 8 Knoten:"},
    {STABELEMENT, NEUER_STAB, {0, 0, E_STAB}, staebe, "2 Knoten:"},
    {BALKENELEMENT, NEUER_BALKEN, {0, 0, E_BALKEN}, balken, "2 Knoten:"},
    {MASSENELEMENT, NEUE_MASSE, {0, E_PUNKTMASSE}, massen, "1 Knoten:"},
};
// The result of the search is dereferenced unchecked, so the current key must be one of the five
// in the table. Ask macht_kopplungen() first where a coupling may be active.
const Elementart& art() { return *std::ranges::find(arten, key_lesen(), &Elementart::schluessel); }
bool macht_kopplungen() { return key_lesen() >= RBE2; }
bool fertig(std::size_t knoten) { return art().typen[knoten] != 0; }
// Counts down from 8 to the largest node count that makes an element: 4 for surfaces, 8 for
// volumes, 2 for bars and beams, 1 for masses.
std::size_t hoechstens() {
  std::size_t n = art().typen.size() - 1;
  while (!fertig(n)) --n;
  return n;
}

// Built anew for each use, because the accepted property kinds change with the chosen element
// type.
Propertywahl propertywahl() { return {propertybox, propertyeingabe, art().properties}; }

// ---- Couplings

// RBE2 or RBE3 where the entry belongs to one that waits, otherwise 0.
int wartende_art(int eintrag) {
  // The sign is dropped and 1 taken off: 30211 and -30211 both give 30210, which waits, while a
  // finished 30210 gives 30209 and therefore 0. Entry 0 stands for an empty journal and is not
  // read.
  const int schluessel = eintrag > 0 ? std::abs(prepostkey(eintrag)) - 1 : 0;
  return schluessel == RBE2 || schluessel == RBE3 ? schluessel : 0;
}
bool wartet(int eintrag) { return wartende_art(eintrag) != 0; }

// By number again after each pick. Once the reference node is there, the others can be chosen in any way: a whole bore at once.
void tafel_einrichten() {
  constexpr int nummer = 1 << (AUSWAHL_NUMMER - 1), alle = 255;
  // Set in both cases, so that a finished or withdrawn coupling falls back to picking by number.
  // The wider choice is laid over it only while a coupling waits.
  auswahltafeln_einrichten(nummer, 0, 0);
  if (wartet(prepost_anzahl())) auswahltafeln_einrichten(alle, 0, 0);
  dialog_anordnen();
}

// The reference node first, the others ascending, each once.
std::vector<int> gewaehlte_knoten() {
  // Walks back from the last entry over the unbroken run of waiting ones. The last entry itself
  // has to be waiting, which the callers check beforehand.
  int erster = prepost_anzahl();
  while (wartet(erster - 1)) --erster;
  std::vector<int> knoten;
  // Read from the oldest pick to the newest, so that the reference node comes out in front.
  for (int i = erster; i <= prepost_anzahl(); ++i) {
    const std::span<const int> weitere = zaehlinhalt(prepost_lesen(i) + 1);
    knoten.insert(knoten.end(), weitere.begin(), weitere.end());
  }
  // Has to be remembered before sorting, which loses the order of the picks. Picks {7}, {9, 3} and
  // {3, 7} give 7 9 3 3 7, sorted and made unique 3 7 9, and with the reference node moved to the
  // front 7 3 9.
  const int referenz = knoten.front();
  std::ranges::sort(knoten);
  knoten.erase(std::unique(knoten.begin(), knoten.end()), knoten.end());
  std::erase(knoten, referenz);
  knoten.insert(knoten.begin(), referenz);
  return knoten;
}

// A bit mask: 7 is the three lowest bits for the displacements, 56 the next three for the
// rotations, 63 both. 0 means that nothing would be coupled, and the callers refuse it.
int freiheitsgrade() {
  return (kwCheckbutton_Checkbox_lesen(verschiebungen) ? 7 : 0) | (kwCheckbutton_Checkbox_lesen(drehungen) ? 56 : 0);
}

// An RBE2 gets GEWICHT_EINS whatever the radio buttons say. The count includes the reference node,
// so interpolation holds up to nine attached nodes; from eleven nodes in all the distance decides,
// even with "interpoliert" marked.
int gewichtung(int art, std::size_t knoten) {
  constexpr std::size_t hoechstens_interpoliert = 10;
  if (art == RBE2 || kwRadiobutton_Markierung_lesen(konstant)) return GEWICHT_EINS;
  return kwRadiobutton_Markierung_lesen(aus_abstand) || knoten > hoechstens_interpoliert ? GEWICHT_ABSTAND : GEWICHT_INTERPOLIERT;
}

// Expects the reference node in front and each node once, as gewaehlte_knoten() and
// kopplung_aus_nummern() deliver them.
int kopplung_eintragen(int art, const std::vector<int>& knoten) {
  const int typ = art == RBE2 ? MPC_RBE2 : MPC_RBE3;
  if (knoten.size() < 2)
    return ablehnen(typ == MPC_RBE2 ? "es sind zu wenige Knoten fuer ein RBE2 ausgewahlt"
                                    : "es sind zu wenige Knoten fuer ein RBE3 ausgewahlt");
  // Five leading values, then a pair of node and weight for each node; the fifth value is the
  // length of these pairs. Nodes 7 3 9 with both kinds of freedom give typ 63 0 0 6, then 7 0 3 0
  // 9 0.
  std::vector<int> satz = {typ, freiheitsgrade(), 0, 0, 2 * static_cast<int>(knoten.size())};
  for (const int k : knoten) satz.insert(satz.end(), {k, 0});
  // Index 5 is the reference node and 6 its weight, which becomes -1. The slots are integers, so
  // the float goes through float2integer.
  satz[6] = float2integer(-1);
  const int gewichte = gewichtung(art, knoten.size());
  // Needs the complete record, so it comes after the pairs are in place and before the record is
  // moved away below.
  mpc_gewichtung(gewichte, satz.data());
  // An RBE2 also has GEWICHT_EINS, so the kind is asked as well: gleichmaessig is set for an RBE3
  // alone.
  return zuwachs_eintragen(art, {.kopplungen = std::move(satz), .gleichmaessig = art == RBE3 && gewichte == GEWICHT_EINS});
}

// Looks at the last pick only. A node from an earlier pick does not finish the coupling; it is
// entered again and gewaehlte_knoten() drops the duplicate. There has to be a last entry.
bool zuletzt_gewaehlt(int knoten) {
  const std::span<const int> letzte = zaehlinhalt(prepost_lesen(prepost_anzahl()) + 1);
  return std::ranges::find(letzte, knoten) != letzte.end();
}

// With its reference node alone it stays as it is.
int kopplung_abschliessen() {
  // Kind and nodes are read before the waiting entries are deleted, since they stand nowhere else.
  // The kind comes from the entry and not from key_lesen(), because the dialog may have been
  // switched to an element type meanwhile.
  const int art = wartende_art(prepost_anzahl());
  const std::vector<int> knoten = gewaehlte_knoten();
  while (knoten.size() > 1 && wartet(prepost_anzahl())) letzter_preposteintrag_loeschen();
  return kopplung_eintragen(art, knoten);
}

constexpr Text ohne_freiheitsgrade = "mindestens Verschiebungen oder Drehungen muessen ausgewaehlt sein";

// Before something else follows. A reference node alone is no coupling yet. False: refused.
bool gezeichnetes_abschliessen() {
  // Counts different nodes, so a reference node that was picked repeatedly still counts as one.
  if (!wartet(prepost_anzahl()) || gewaehlte_knoten().size() < 2) return true;
  // The waiting entries are still untouched here, so after a refusal the user can tick a box and
  // go on.
  if (!freiheitsgrade()) return ablehnen(ohne_freiheitsgrade);
  kopplung_abschliessen();
  return true;
}

// A node picked once more finishes the coupling.
int kopplungsknoten_waehlen() {
  const std::vector<int> gewaehlt = knoten_uebernehmen();
  if (!freiheitsgrade()) return ablehnen(ohne_freiheitsgrade);
  // Tells the first pick from the later ones: for an RBE2 the first is entered as 30211, each
  // later one as -30211.
  const bool weitere = wartet(prepost_anzahl());
  // Only a single picked node can end the coupling. A group that contains a known node is taken as
  // a further pick.
  if (weitere && gewaehlt.size() == 1 && zuletzt_gewaehlt(gewaehlt[0]))
    kopplung_abschliessen();
  else
    journal_eintragen(weitere ? -key_lesen() - 1 : key_lesen() + 1, gewaehlt);
  tafel_einrichten();
  return 0;
}

// The first number is that of the reference node.
int kopplung_aus_nummern() {
  std::vector<int> knoten = knoten_uebernehmen();
  // The node list does not tell which number was typed first, so the text is read again, and this
  // has to happen before the field is emptied.
  const std::string text = text_lesen(tafeleingabe);
  kwEntry_Text_setzen(tafeleingabe, "");
  kwEntry_Update(tafeleingabe);
  const Text anfang = gekuerzt(text);
  int nummer = 0;
  // from_chars skips no leading blanks and stops at the first character that is no digit: "12,
  // 5-9" gives 12. Without a digit in front nummer stays 0.
  std::from_chars(anfang.data(), anfang.data() + anfang.size(), nummer);
  const int referenz = interne_knotennummer_bestimmen(nummer);
  if (!referenz) return ablehnen("der erste angegebene Knoten existiert nicht");
  if (!freiheitsgrade()) return ablehnen(ohne_freiheitsgrade);
  // Taken out and put in front, so that the reference node is there exactly once, wherever it
  // stood in the list.
  std::erase(knoten, referenz);
  knoten.insert(knoten.begin(), referenz);
  // A drawn coupling has to be closed before the typed one is entered, or its entries would no
  // longer be the last. The result needs no check, as the one ground for refusal, no degrees of
  // freedom, was ruled out above.
  gezeichnetes_abschliessen();
  return kopplung_eintragen(key_lesen(), knoten);
}

// ---- Elements

int element_eintragen(const std::vector<int>& knoten, const std::vector<int>& property) {
  // The number of nodes selects the type, so callers make sure that fertig() holds for it;
  // otherwise the type would be 0.
  Zuwachs neu;
  element_anfuegen(neu, art().typen[knoten.size()], knoten);
  volumen_ausrichten(neu);
  neu.property = property;
  neu.vorlage = art().vorlage;
  return zuwachs_eintragen(key_lesen(), std::move(neu));
}

// Takes the unfinished element out of the journal: after this call the returned list is the only
// copy of its nodes. An entry of another element type is left alone and gives an empty list.
std::vector<int> wartende_knoten() {
  const int letzter = prepost_anzahl();
  if (!letzter || prepostkey(letzter) != key_lesen() + 1) return {};
  const std::span<const int> knoten = zaehlinhalt(prepost_lesen(letzter) + 1);
  // Copied before the entry goes, since the span only looks into the journal.
  const std::vector<int> wartende(knoten.begin(), knoten.end());
  letzter_preposteintrag_loeschen();
  return wartende;
}

// The last node, picked once more, says that no further one follows.
int knoten_waehlen(int knoten) {
  std::vector<int> bisher = wartende_knoten();
  // With surface nodes 5 6 7, another 7 finishes a triangle. With only 5 6, another 6 finishes
  // nothing and is refused below as a duplicate.
  const bool abgeschlossen = !bisher.empty() && bisher.back() == knoten && fertig(bisher.size());
  if (!abgeschlossen && std::ranges::find(bisher, knoten) != bisher.end()) return ablehnen("ein Knoten ist zweimal ausgewaehlt");
  const std::vector<int> property = viewer_property_bestimmen(propertywahl());
  if (property.empty() || !gezeichnetes_abschliessen()) return 0;
  if (!abgeschlossen) bisher.push_back(knoten);
  // At the largest count nothing can follow, so the fourth node of a surface finishes it without a
  // second pick.
  if (abgeschlossen || bisher.size() == hoechstens()) return element_eintragen(bisher, property);
  // An unfinished element is one entry that is rewritten with each node, whereas a coupling gets a
  // new entry for each pick.
  journal_eintragen(key_lesen() + 1, bisher);
  return 0;
}

int nummern_auswerten() {
  // Eight places match the largest value of hoechstens(), that of a hexahedron.
  int nummern[8] = {};
  const int anzahl = nummern_lesen(knoteneingabe, {nummern, hoechstens()});
  // An empty field is no mistake and passes without a message.
  if (anzahl == 0) return 0;
  std::vector<int> knoten;
  for (int i = 0; i < anzahl; ++i) knoten.push_back(interne_knotennummer_bestimmen(nummern[i]));
  // A node of 0 stands for a number that does not exist. For a negative count the list stays
  // empty.
  if (anzahl < 0 || !fertig(knoten.size()) || std::ranges::find(knoten, 0) != knoten.end())
    return ablehnen("es sind nicht genuegend Knoten angegeben, oder Knotennummern die nicht existieren");
  // Duplicates are looked for in a sorted copy, because the order typed is the order of the nodes
  // in the element.
  std::vector<int> sortiert = knoten;
  std::ranges::sort(sortiert);
  if (std::ranges::adjacent_find(sortiert) != sortiert.end()) return ablehnen("es sind doppelte Knotennummern angegeben");
  const std::vector<int> property = viewer_property_bestimmen(propertywahl());
  if (property.empty() || !gezeichnetes_abschliessen()) return 0;
  // Read after gezeichnetes_abschliessen(), which changes the number of entries itself. From here
  // on an unchanged number means that the element was refused.
  const int vorher = prepost_anzahl();
  element_eintragen(knoten, property);
  if (prepost_anzahl() == vorher) return 0;  // refused: the numbers stay to be mended
  kwEntry_Text_setzen(knoteneingabe, "");
  kwEntry_Update(knoteneingabe);
  return 0;
}

// What is drawn is saved, also when no node was picked once more.
int speichern() {
  // A coupling may still be waiting from before the switch to an element type, so it is finished
  // here too. Only elements need a property to be saved.
  if (!macht_kopplungen()) return gezeichnetes_abschliessen() ? zuwachs_uebernehmen(propertywahl()) : 0;
  // With a reference node alone this call just reports that there are too few nodes; nothing is
  // saved and the node stays.
  if (wartet(prepost_anzahl()) && gewaehlte_knoten().size() < 2) return kopplung_abschliessen();
  if (!gezeichnetes_abschliessen()) return 0;
  tafel_einrichten();
  return zuwachs_uebernehmen();
}

// ---- Events

// A coupling that waits becomes what the box says now.
bool anordnen(Text = {}) {
  // Asked first, because everything in this branch goes through art(), which knows no couplings.
  if (!macht_kopplungen()) {
    kwLabel_Text_setzen(knotenlabel, element_sprache(art().label));
    viewer_elementproperty_in_combobox_eintragen(propertywahl());
    property_erfragen(propertywahl());
    return true;
  }
  const bool gewichtet = key_lesen() == RBE3;
  kwContainer_Sichtbarkeit_setzen(gewichtsbereich, gewichtet);
  // 175 is the 75 of the two check boxes plus the 100 of the weights.
  kwContainer_Abmessungen_setzen(mpcbereich, 0, 0, 215, gewichtet ? 175 : 75);
  for (int i = prepost_anzahl(); wartet(i); --i) {
    // A reference into the journal: the key is changed in place and its sign kept, so from RBE2 to
    // RBE3 30211 becomes 30221 and -30211 becomes -30221. The nodes stay as picked.
    int& schluessel = prepost_lesen(i)[0];
    schluessel = schluessel < 0 ? -key_lesen() - 1 : key_lesen() + 1;
  }
  if (wartet(prepost_anzahl())) tafel_einrichten();
  return true;
}

// An unfinished element loses its last node, a coupling its last pick.
int zuruecknehmen() {
  const int letzter = prepost_anzahl(), schluessel = letzter ? std::abs(prepostkey(letzter)) : 0;
  // Gives -1, as for an event not handled here, when the journal is empty, the key is a lower one
  // or the element is finished. Finished couplings go on, so that the selection is set up again
  // after them.
  if (schluessel < FLAECHENELEMENT || (schluessel < RBE2 && schluessel % 10 == 0)) return -1;
  const std::span<const int> eintrag = zaehlinhalt(prepost_lesen(letzter) + 1);
  std::vector<int> knoten(eintrag.begin(), eintrag.end());
  letzter_preposteintrag_loeschen();
  // A waiting element is written back one node shorter: 5 6 7 becomes 5 6. Of a coupling the whole
  // last entry goes.
  if (schluessel < RBE2) knoten.pop_back(), journal_eintragen(schluessel, knoten);
  if (macht_kopplungen()) tafel_einrichten();
  return 0;
}

int auswerten(int ereignis) {
  switch (ereignis) {
    // An element grows node by node, so only the last node of a selection counts; a coupling takes
    // the whole selection.
    case AUSWAHL: return macht_kopplungen() ? kopplungsknoten_waehlen() : knoten_waehlen(knoten_uebernehmen().back());
    case EINGABE: return kopplung_aus_nummern();
    case NUMMERN_GETIPPT: return nummern_auswerten();
    // anordnen() returns true, so this gives 0, the event is done.
    case LAYOUT: return anordnen() - 1;
    case PROPERTY_GEWAEHLT: return propertywahl_geaendert(propertywahl()), dialog_anordnen(), 0;
    case RUECKGAENGIG: return zuruecknehmen();
    case OK: return speichern();
    default: return -1;
  }
}

}  // namespace

// Opening the dialog and changing the type both run through anordnen(), so the two lead to the
// same layout. extern is needed because a const object at namespace scope is otherwise visible in
// its own source file only.
extern const Dialog dialog_elementausknoten = {
    .name = "Elementknoten",
    .auswerten = auswerten,
    .oeffnen = anordnen,
    .modi = modi,
    .teile = teile,
    .steuerungen = steuerungen,
    .modusbox = typbox,
    .merkmale = ERGEBNIS_AUS | AUSWAHL_HAT_WERTE | NUMMERN_BEHALTEN | MIT_ZWISCHENKNOTEN,
    .vorschauen = vorschauen,
    .hilfe = "elemente/ElementeErzeugenMitKnoten"};

}  // namespace korvex
