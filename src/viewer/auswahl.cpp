/*
 * Turns clicks, typed text and list choices into marks on nodes, elements and constraints, and
 * tells the dialog when something was picked. The current selection type is the index into one of
 * two tables of ways, and auswerten runs the way found there. Outlines and chains of nodes take
 * several events: until AUSWAHL_FERTIG their state lies in the array of ausschnitt_lesen() or in
 * KNOTENZUG entries at the end of the journal. auswahl_abschliessen first picks what still stands
 * in the entries, then finishes an outline or chain, and puts both back when nothing was picked or
 * something was refused.
 */
#include "viewer/auswahl.h"

#include <algorithm>
#include <cstdlib>
#include <string>

#include "formats/ergebnisgroessen.h"
#include "graphics/ansichtsbild.h"
#include "graphics/auswahl.h"
#include "graphics/legende.h"
#include "mesh/elementauswahl.h"
#include "mesh/elementgebiet.h"
#include "mesh/knotenauswahl.h"
#include "mesh/knotenzug.h"
#include "mesh/oberflaechen.h"
#include "model/einstellungen.h"
#include "model/element.h"
#include "model/geometrie.h"
#include "model/knoten.h"
#include "model/mpc.h"
#include "model/property.h"
#include "model/sets.h"
#include "results/ergebnisanzeige.h"
#include "toolkit/auswahlliste.h"
#include "toolkit/button.h"
#include "toolkit/eingabe.h"
#include "viewer/auswahltafel.h"
#include "viewer/befehle.h"
#include "viewer/dialog.h"
#include "viewer/ergebniswahl.h"
#include "viewer/maus.h"
#include "viewer/rueckfragen.h"
#include "viewer/teile.h"

namespace korvex {

namespace {

// Every filter bit except those of the constraints, for the ways that can judge only elements.
constexpr int ohne_mpc = ~(FILTER_RBE2 | FILTER_RBE3 | FILTER_KOPPLUNGEN);

// False as well when no dialog is open.
bool dialogmerkmal(unsigned merkmal) { return offener_dialog() && offener_dialog()->merkmale & merkmal; }

// ---- What is typed

// "12:10 3" -> {3, 3}, {10, 12}
struct Bereich {
  int von, bis;
};
// In "12:10 3" the 12 gives {12, 12}, the colon keeps it open, and 10 widens it to {10, 12}; 3
// then starts a range of its own. A chain such as "1:5:9" goes on widening the same range, to {1,
// 9}.
std::vector<Bereich> bereiche_lesen(Text text) {
  std::vector<Bereich> bereiche;
  bool offen = false;  // a ":" waits for the other end
  while (!(text = gekuerzt(text)).empty()) {
    if (text.front() == ':') {
      // A colon before the first number has no range to widen and is ignored; otherwise back()
      // would be called on an empty list.
      offen = !bereiche.empty();
      text.remove_prefix(1);
      continue;
    }
    const auto ende = std::ranges::find_if(text, [](char c) { return ist_leerzeichen(c) || c == ':'; });
    const auto laenge = static_cast<std::size_t>(ende - text.begin());
    int zahl = 0;
    const bool lesbar = integerwert_lesen(text.substr(0, laenge), &zahl) == 0;
    text.remove_prefix(laenge);
    if (lesbar && offen)
      bereiche.back() = {std::min(bereiche.back().von, zahl), std::max(bereiche.back().von, zahl)};
    else if (lesbar)
      bereiche.push_back({zahl, zahl});
    // An unreadable word closes a waiting colon too: "5: x 8" gives {5, 5} and {8, 8}, not 5 to 8.
    offen = false;
  }
  return bereiche;
}

// Typing stops where the entry is full, be it within a number, and who types on closes the message of it unread. So the last
// number waits for a second list.
std::vector<Bereich> vollstaendige_bereiche(Text text) {
  constexpr std::size_t voll = entrylaenge - 1;  // without the blank behind the last number
  std::vector<Bereich> bereiche = bereiche_lesen(text);
  // A single range is kept even in a full entry, since the message needs one that remains in front
  // of the dropped one.
  if (text.size() < voll || bereiche.size() < 2) return bereiche;
  // The whole last range goes, not just its second number. Of 1, 7:9 and 12 the 12 is dropped, and
  // the message names 9, the end of the range before it.
  bereiche.pop_back();
  melden("hoechstens 255 Zeichen, es fehlt noch die Liste hinter Nummer ", std::to_string(bereiche.back().bis));
  return bereiche;
}

// Both ends belong to the range.
bool enthalten(const std::vector<Bereich>& bereiche, int nummer) {
  return std::ranges::any_of(bereiche, [&](const Bereich& b) { return b.von <= nummer && nummer <= b.bis; });
}

// Returns the text without outer blanks and empties the entry, unless the open dialog wants to
// keep its numbers. Whoever needs the entry's contents in another form must read them before this
// call.
std::string eingabe_abholen(Text entry) {
  const std::string text(gekuerzt(text_lesen(entry)));
  if (dialogmerkmal(NUMMERN_BEHALTEN)) return text;
  kwEntry_Text_setzen(entry, "");
  kwEntry_Update(entry);
  return text;
}

// The legend has room for few digits. A limit that was read there reaches as far as the bound that it stands for: else whoever
// types the outermost numbers misses the largest and the smallest value.
void bis_zur_legendengrenze(float* grenzen) {
  const Farbskala skala = farbskala_lesen();
  float band = 0, gelesen;
  for (const std::string& text : palettenbeschriftung(skala)) {
    // The band is counted before the label is tried, so an unreadable label does not shift the
    // bounds of those behind it.
    const float grenze = skalenwert(skala, band++);
    if (floatwert_lesen(text, &gelesen) != 0) continue;
    // Limits are only ever widened. If the label 1.23 stands for the bound 1.234, an upper limit
    // of 1.23 becomes 1.234, while a lower one stays; with a bound of 1.226 it is the other way
    // round.
    if (gelesen == grenzen[0]) grenzen[0] = std::min(gelesen, grenze);
    if (gelesen == grenzen[1]) grenzen[1] = std::max(gelesen, grenze);
  }
}

// Two limits of results, in either order.
bool grenzen_lesen(Text entry, float* grenzen) {
  // Read before eingabe_abholen, which may empty the entry. That happens even when fewer than two
  // numbers were found.
  const int anzahl = zahlen_lesen(entry, {grenzen, 2});
  eingabe_abholen(entry);
  if (anzahl != 2) return false;
  // Must come before the legend is consulted, which moves the first limit down and the second one
  // up.
  if (grenzen[0] > grenzen[1]) std::swap(grenzen[0], grenzen[1]);
  bis_zur_legendengrenze(grenzen);
  return true;
}

// ---- Marks

template <class Bedingung>
int knoten_waehlen(Bedingung passt) {
  // Counts what fits, not what is new: a node that was marked already is counted again.
  int anzahl = 0;
  for (int k = 1; k <= knoten_anzahl(); ++k)
    if (passt(k)) knoten_markieren(k, GEWAEHLT), ++anzahl;
  return anzahl;
}

// The condition is asked only for elements that pass the filter, so it need not cope with other
// types.
template <class Bedingung>
int elemente_waehlen(int filter, Bedingung passt) {
  int anzahl = 0;
  for (int e = 1; e <= element_anzahl(); ++e)
    if (elementtypfiltervergleich(e, filter) && passt(e)) element_markieren(e, GEWAEHLT), ++anzahl;
  return anzahl;
}

template <class Bedingung>
int mpcs_waehlen(int filter, Bedingung passt) {
  int anzahl = 0;
  for (int m = 1; m <= mpc_anzahl(); ++m)
    if (mpctypfiltervergleich(m, filter) && passt(m)) mpc_markieren(m, GEWAEHLT), ++anzahl;
  return anzahl;
}

// Turns marks of whatever kind into picks and counts them; with 0 the mark is just read.
int markierte_knoten() {
  return knoten_waehlen([](int k) { return knoten_markieren(k, 0) != 0; });
}

// ---- The outline, and the chain of nodes that is being drawn

void umriss_zuruecknehmen(int ereignis) {
  // The array holds a state, the number of coordinates, and then the coordinates as x, y, x, y.
  // One corner is two numbers, so a step back takes the count from 6 to 4, and never below 0.
  if (ereignis == AUSWAHL_ZURUECK)
    ausschnitt_lesen()[1] = std::max(ausschnitt_lesen()[1] - 2, 0);
  else
    ausschnitt_schliessen();
}

// The chain is the run of KNOTENZUG entries at the very end of the journal. Entries are numbered
// from 1, so the count is tested before the last one is looked at.
bool zug_offen() { return prepost_anzahl() > 0 && prepostkey(prepost_anzahl()) == KNOTENZUG; }

// One step back removes the last segment, discarding removes all of them.
void zug_zuruecknehmen(int ereignis) {
  if (zug_offen()) letzter_preposteintrag_loeschen();
  while (ereignis == AUSWAHL_VERWERFEN && zug_offen()) letzter_preposteintrag_loeschen();
}

// Needs an open chain. It walks back to the first segment of the run; there the number of nodes is
// at [1], so [2] is the node where the chain began.
int anfang_des_zugs() {
  int i = prepost_anzahl();
  while (i > 1 && prepostkey(i - 1) == KNOTENZUG) --i;
  return prepost_lesen(i)[2];
}

int eckknoten_am_punkt(int x, int y) {
  const int knoten = knotennummer_bestimmen(x, y);
  return knoten && knoten_ist_eckknoten(knoten) ? knoten : 0;
}

// The node that continues a loop: the one under the pointer, or the first one when the user closes it.
int schleifenknoten(int ereignis, int x, int y) {
  if (ereignis == AUSWAHL) return eckknoten_am_punkt(x, y);
  return ereignis == AUSWAHL_FERTIG && zug_offen() ? anfang_des_zugs() : 0;
}

// The count of a loop without its sign, which the user is told.
int schleife_melden(int anzahl) {
  // A negative count means that the picking stopped early, but its picks stand: -7 is reported and
  // goes on as 7.
  if (anzahl < 0) melden("die Auswahl endet an einer scharfen Kante und reicht nicht an alle Kanten der Umrandung");
  return std::abs(anzahl);
}

// ---- Nodes. Each returns the number of picked nodes.

int knoten_ueber_nummer(int ereignis, int x, int y) {
  if (ereignis == AUSWAHL) {
    const int knoten = knotennummer_bestimmen(x, y);
    if (knoten) knoten_markieren(knoten, GEWAEHLT);
    return knoten != 0;
  }
  const std::string text = eingabe_abholen("EY_Knotenauswahl");
  if (text.empty() || ereignis != EINGABE) return 0;
  // The first letter decides, whatever follows it.
  if (text[0] == 'A' || text[0] == 'a') return knoten_waehlen([](int) { return true; });
  if (text[0] == 'S' || text[0] == 's') {
    showknoten_markieren();
    return markierte_knoten();
  }
  const std::vector<Bereich> bereiche = vollstaendige_bereiche(text);
  // What is typed are the numbers of the model, not the running index, so each node's number is
  // looked up. A number that no node has picks nothing and gives no message.
  return knoten_waehlen([&](int k) { return enthalten(bereiche, knotennummer_lesen(k)); });
}

// Of the nodes in the outline those on the surface, if that is wanted, and without mid-side nodes unless they are.
int knoten_ueber_umriss(int ereignis, int, int) {
  if (ereignis != AUSWAHL_FERTIG) return 0;
  const bool oberflaeche = kwCheckbutton_Checkbox_lesen("CB_Knotenauswahl1");
  const bool zwischenknoten = kwCheckbutton_Checkbox_lesen("CB_Knotenauswahl2");
  ausschnitt_lesen()[0] = 2;
  knoten_ueber_box_markieren(0);
  ausschnitt_schliessen();
  // The nodes in the outline are taken into a list because the marks are needed next for sorting
  // them out.
  std::vector<int> gewaehlt = knoten_uebernehmen();
  if (oberflaeche) {
    oberflaechenknoten_markieren();
    for (int i = 1; zwischenknoten && i <= oberflaechen_anzahl(); ++i)
      zwischenknoten_auf_oberflaeche_markieren(oberflaechen_lesen(i));
  } else if (!zwischenknoten) {
    zwischenknoten_markieren();
  }
  // With the surface wanted, the marks show what may stay; without it, they show the mid-side
  // nodes that must go. If neither applies, nothing is marked here and the whole list stays.
  std::erase_if(gewaehlt, [&](int k) { return (knoten_markieren(k, 0) != 0) != oberflaeche; });
  // The marks used for sorting must go before the picks are set, or they would be taken for picks.
  marken_loeschen(speicher[KNOTEN]);
  for (const int k : gewaehlt) knoten_markieren(k, GEWAEHLT);
  return static_cast<int>(gewaehlt.size());
}

// Needs no event or position, as the name in the combobox says it all. The set's list starts with
// its length, which is the number returned.
int knoten_ueber_set(int, int, int) {
  const int set = knotensetnummer_bestimmen(text_lesen("CX_Knotenauswahl2"));
  if (!set) return 0;
  for (const int k : zaehlinhalt(knotensetknoten_lesen(set))) knoten_markieren(k, GEWAEHLT);
  return knotensetknoten_lesen(set)[0];
}

// Each click adds to the chain and returns 0, which makes auswerten redraw without telling the
// dialog. Picks come only with AUSWAHL_FERTIG.
int knoten_ueber_zug(int ereignis, int x, int y) {
  if (ereignis == AUSWAHL)
    if (const int knoten = eckknoten_am_punkt(x, y)) knotenzug_bestimmen(2, 0, knoten);
  if (ereignis != AUSWAHL_FERTIG) return 0;
  return tolvare_knoten_ueber_knotenzug_markieren(2, kwCheckbutton_Checkbox_lesen("CB_Knotenauswahl2"), 0);
}

int knoten_ueber_schleife(int ereignis, int x, int y) {
  const int knoten = schleifenknoten(ereignis, x, y);
  if (!knoten) return 0;
  return schleife_melden(knoten_ueber_knotenschleife_markieren(kwCheckbutton_Checkbox_lesen("CB_Knotenauswahl2"), knoten));
}

int knoten_ueber_ergebnis(int, int, int) {
  float grenzen[2];
  // The limits are read last, so the entry is not emptied when there is no result with values at
  // the nodes.
  if (!Ergebnis_lesen() || elementweises_ergebnis(Ergebniskey_lesen()) || !grenzen_lesen("EY_Knotenauswahl", grenzen)) return 0;
  return knoten_waehlen(
      [&](int k) { return *knotenprepostergebnis(k) >= grenzen[0] && *knotenprepostergebnis(k) <= grenzen[1]; });
}

int knoten_ueber_kantenwinkel(int, int x, int y) {
  const auto [element, seite, schnitt] = elementnummer_bestimmen(x, y, FILTER_MIT_FLAECHEN);
  // A negative number is a constraint and 0 is nothing; neither has a side to start from.
  if (element <= 0 || schnitt) return 0;
  return knoten_ueber_flaechenwinkel_markieren(element, seite, kwCheckbutton_Checkbox_lesen("CB_Knotenauswahl2"));
}

// ---- Elements and constraints, likewise

int elemente_ueber_nummer(int ereignis, int x, int y) {
  const int filter = elementfilter_lesen();
  if (ereignis == AUSWAHL) {
    // One number stands for both kinds: 7 is element 7, -7 is constraint 7, and 0 means that
    // nothing was hit.
    const int element = elementnummer_bestimmen(x, y, filter).teil;
    if (element > 0) element_markieren(element, GEWAEHLT);
    if (element < 0) mpc_markieren(-element, GEWAEHLT);
    return element != 0;
  }
  const std::string text = eingabe_abholen("EY_Elementauswahl");
  if (text.empty() || ereignis != EINGABE) return 0;
  // "All" and "shown" take constraints along only for dialogs that ask for it.
  const int mpcfilter = dialogmerkmal(ALLES_MIT_MPC) ? filter : 0;
  if (text[0] == 'A' || text[0] == 'a') {
    const auto alle = [](int) { return true; };
    return elemente_waehlen(filter, alle) + mpcs_waehlen(mpcfilter, alle);
  }
  if (text[0] == 'S' || text[0] == 's')
    return elemente_waehlen(filter, [](int e) { return elementshow_lesen(e) > 0; }) +
           mpcs_waehlen(mpcfilter, [](int m) { return mpcshow_lesen(m) > 0; });
  const std::vector<Bereich> bereiche = vollstaendige_bereiche(text);
  // Elements and constraints may bear the same number. Constraints are searched only when the
  // dialog's filter has no bits besides theirs, so 5 does not pick an element and a constraint
  // together.
  const bool nur_kopplungen = !(menutypfilter(0) & ohne_mpc);  // elsewhere a number means an element
  return elemente_waehlen(filter, [&](int e) { return enthalten(bereiche, elementnummer_lesen(e)); }) +
         mpcs_waehlen(nur_kopplungen ? filter : 0, [&](int m) { return enthalten(bereiche, mpcnummer_lesen(m)); });
}

int elemente_ueber_umriss(int ereignis, int, int) {
  if (ereignis != AUSWAHL_FERTIG) return 0;
  ausschnitt_lesen()[0] = 2;
  const int anzahl = elemente_ueber_box_markieren(0, elementfilter_lesen());
  // Closed only after the marking, which works from the outline.
  ausschnitt_schliessen();
  return anzahl;
}

// Whatever the boxes say, but only types that the dialog can use.
int elemente_ueber_set(int, int, int) {
  const int set = elementsetnummer_bestimmen(text_lesen("CX_Elementauswahl2"));
  int anzahl = 0;
  if (!set) return 0;
  for (const int e : zaehlinhalt(elementsetelement_lesen(set)))
    if (elementtypfiltervergleich(e, menutypfilter(0))) element_markieren(e, GEWAEHLT), ++anzahl;
  return anzahl;
}

// Goes over all marks, including those from before, and takes away the ones that do not pass the
// filter. The result is the number of picks left, not of those just added.
int gefilterte_elemente(int filter) {
  int anzahl = 0;
  for (int e = 1; e <= element_anzahl(); ++e) {
    if (!element_markieren(e, 0)) continue;
    if (elementtypfiltervergleich(e, filter))
      ++anzahl;
    else
      element_markieren(e, -1);
  }
  return anzahl;
}

int elemente_ueber_schleife(int ereignis, int x, int y) {
  const int knoten = schleifenknoten(ereignis, x, y);
  if (!knoten || !schleife_melden(elemente_ueber_knotenschleife_markieren(knoten, dialogmerkmal(SEITEN_WAEHLEN)))) return 0;
  return gefilterte_elemente(elementfilter_lesen() & FILTER_MIT_FLAECHEN);
}

int elemente_ueber_ergebnis(int, int, int) {
  float grenzen[2];
  if (!Ergebnis_lesen() || !grenzen_lesen("EY_Elementauswahl", grenzen)) return 0;
  const auto passt = [&](float wert) { return wert >= grenzen[0] && wert <= grenzen[1]; };
  const bool elementwerte = elementweises_ergebnis(Ergebniskey_lesen()), dichte = Ergebniskey_lesen() == EB_OPTIMIERUNGSDICHTE;
  // Three cases: a value of the element itself, the mean of its nodes for the density, or else
  // every node within the limits. With nodes at 0.2, 0.4, 0.6 and 0.8 and limits of 0.4 and 0.6,
  // the density picks the element by its mean of 0.5, while another nodal result does not.
  return elemente_waehlen(elementfilter_lesen() & ohne_mpc, [&](int e) {
    const std::span<const int> knoten = zaehlinhalt(elementknoten_lesen(e));
    if (elementwerte) return passt(*elementprepostergebnis(e));
    if (!dichte) return std::ranges::all_of(knoten, [&](int k) { return passt(*knotenprepostergebnis(k)); });
    float summe = 0;  // an element is as dense as its nodes are on the average, also in the run
    for (const int k : knoten) summe += *knotenprepostergebnis(k);
    return passt(summe / static_cast<float>(knoten.size()));
  });
}

// A click takes the property from the element under the pointer and shows its name in the
// combobox; a choice in the combobox is looked up by name. Either way all elements with that
// property are picked, as far as the filter lets them through. 0 means no property and picks
// nothing.
int elemente_ueber_property(int ereignis, int x, int y) {
  const int filter = elementfilter_lesen() & ohne_mpc;
  int property = 0;
  if (ereignis == AUSWAHL) {
    const int element = elementnummer_bestimmen(x, y, filter).teil;
    if (element <= 0) return 0;
    property = elementproperty_lesen(element);
    if (property) kwCombobox_Text_setzen("CX_Elementauswahl2", propertyname(property));
    kwCombobox_Update("CX_Elementauswahl2");
  } else if (ereignis == EINGABE) {
    property = propertynummer_bestimmen(text_lesen("CX_Elementauswahl2"));
  }
  return property ? elemente_waehlen(filter, [&](int e) { return elementproperty_lesen(e) == property; }) : 0;
}

int elemente_ueber_kantenwinkel(int, int x, int y) {
  const int filter = elementfilter_lesen() & FILTER_MIT_FLAECHEN;
  const auto [element, seite, schnitt] = elementnummer_bestimmen(x, y, filter);
  if (element <= 0 || schnitt || !elemente_ueber_flaechenwinkel_markieren(element, seite, dialogmerkmal(SEITEN_WAEHLEN)))
    return 0;
  // The marking by angle may reach types that the filter excludes, so these are taken out again
  // before counting.
  return gefilterte_elemente(filter);
}

// ---- The way from event to dialog

struct Weg {
  // Returns the number of picks; 0 also while a way of several steps is still under way.
  int (*waehlen)(int ereignis, int x, int y) = nullptr;
  void (*zuruecknehmen)(int ereignis) = nullptr;  // of ways with several steps
};
// The index is knotenauswahltyp, where 0 means that no nodes are being selected. The order must
// follow the selection types.
constexpr Weg knotenwege[] = {{},
                              {knoten_ueber_nummer},
                              {knoten_ueber_umriss, umriss_zuruecknehmen},
                              {knoten_ueber_umriss, umriss_zuruecknehmen},
                              {knoten_ueber_set},
                              {knoten_ueber_zug, zug_zuruecknehmen},
                              {knoten_ueber_schleife, zug_zuruecknehmen},
                              {knoten_ueber_ergebnis},
                              {knoten_ueber_kantenwinkel}};
// Indexed by elementauswahltyp in the same order. The chain of nodes has no counterpart for
// elements; its empty place keeps the later ways at their index, and auswerten returns 0 for it.
constexpr Weg elementwege[] = {{},
                               {elemente_ueber_nummer},
                               {elemente_ueber_umriss, umriss_zuruecknehmen},
                               {elemente_ueber_umriss, umriss_zuruecknehmen},
                               {elemente_ueber_set},
                               {},
                               {elemente_ueber_schleife, zug_zuruecknehmen},
                               {elemente_ueber_ergebnis},
                               {elemente_ueber_property},
                               {elemente_ueber_kantenwinkel}};

// Returns the number of picked nodes, elements and constraints.
int auswerten(const Weg& weg, int ereignis, int x, int y) {
  if (!weg.waehlen) return 0;
  // Steps back never reach the picking function. A way without steps ignores them, and the dialog
  // is not told.
  if (ereignis == AUSWAHL_ZURUECK || ereignis == AUSWAHL_VERWERFEN) {
    if (weg.zuruecknehmen) weg.zuruecknehmen(ereignis);
    viewer_zeichnen(0);
    return 0;
  }
  ergebnisstand_pruefen();
  const int anzahl = weg.waehlen(ereignis, x, y);
  // The dialog hears only of input or selection, so a finished outline reaches it as AUSWAHL.
  if (anzahl)
    dialog_melden(ereignis == EINGABE ? EINGABE : AUSWAHL);
  else if (weg.zuruecknehmen)
    viewer_zeichnen(0);  // the outline or the chain has grown
  return anzahl;
}

bool mehrschrittig(int art) { return art == AUSWAHL_POLYGON || art == AUSWAHL_KNOTENZUG || art == AUSWAHL_SCHLEIFE; }

// Nodes come first if both selections have several steps. The position is 0, 0 because these
// events do not come from a point in the picture.
int fortsetzen(int ereignis) {
  const bool knoten = mehrschrittig(knotenauswahltyp);
  if (!knoten && !mehrschrittig(elementauswahltyp)) return 0;
  return auswerten(knoten ? knotenwege[knotenauswahltyp] : elementwege[elementauswahltyp], ereignis, 0, 0);
}

bool polygon_begonnen() { return Ausschnitt_lesen() == GESTE_AUSWAHLPOLYGON && ausschnitt_lesen()[1] > 0; }

// Takes the chain out of the journal, or puts it back.
std::vector<std::vector<int>> zug_abholen() {
  // The nodes are copied because the span points into the journal entry that is deleted next.
  // Segments come off the end, last one first, so the list is reversed: put back in that order,
  // they form the same chain.
  std::vector<std::vector<int>> segmente;
  for (; zug_offen(); letzter_preposteintrag_loeschen()) {
    const std::span<const int> knoten = zaehlinhalt(prepost_lesen(prepost_anzahl()) + 1);
    segmente.emplace_back(knoten.begin(), knoten.end());
  }
  std::ranges::reverse(segmente);
  return segmente;
}
void zug_zuruecklegen(const std::vector<std::vector<int>>& segmente) {
  for (const std::vector<int>& knoten : segmente) journal_eintragen(KNOTENZUG, knoten);
}

Text nichts_gewaehlt() { return knotenauswahltyp ? "es sind keine Knoten ausgewaehlt" : "es sind keine Elemente ausgewaehlt"; }

// Why a selection of several steps has picked nothing.
Text grund_der_leeren_auswahl(int ecken) {
  constexpr int dreieck = 3;
  return ecken < dreieck ? "die Umrandung ist nicht geschlossen" : nichts_gewaehlt();
}

// What stands in the entry of a panel waits for Return, which takes it out: it is a pick too.
bool getipptes_waehlen(Text entry, const Weg& weg) {
  // True means that nothing stands in the way, also when the entry is blank or not displayed. The
  // text is kept because the picking may empty the entry.
  const std::string text = text_lesen(entry);
  if (gekuerzt(text).empty() || !kwElement_angezeigt(kwElementnummer_bestimmen(KW_ENTRY, entry))) return true;
  // The refusals are counted before the picking, so a difference afterwards shows that the dialog
  // has turned something down.
  const int vorher = ablehnungen(), anzahl = auswerten(weg, EINGABE, 0, 0);
  if (anzahl && ablehnungen() == vorher) return true;
  kwEntry_Text_setzen(entry, text);  // to be mended
  kwEntry_Update(entry);
  // Only if no refusal came from the picking itself, so that the user does not get two messages.
  if (ablehnungen() == vorher) ablehnen(element_sprache(nichts_gewaehlt()));
  return false;
}

// The combobox for elements sends EINGABE because the way by property reads the name only then;
// with AUSWAHL it would look for an element at point 0, 0. The ways by set do not look at the
// event.
constexpr Befehl tabelle[] = {
    {"EY_Knotenauswahl", [](int) { viewer_knotenevent_auswerten(EINGABE, 0, 0); }},
    {"CX_Knotenauswahl2", [](int) { viewer_knotenevent_auswerten(AUSWAHL, 0, 0); }},
    {"EY_Elementauswahl", [](int) { viewer_elementevent_auswerten(EINGABE, 0, 0); }},
    {"CX_Elementauswahl2", [](int) { viewer_elementevent_auswerten(EINGABE, 0, 0); }},
    {"MI_OK", [](int) { auswahl_abschliessen(); }},
    {"MI_Rueckgaengig", auswahl_fortsetzen, AUSWAHL_ZURUECK},
    {"MI_Abbrechen", auswahl_fortsetzen, AUSWAHL_VERWERFEN},
};

}  // namespace

extern const std::span<const Befehl> befehle_auswahl = tabelle;

void viewer_knotenevent_auswerten(int ereignis, int x, int y) { auswerten(knotenwege[knotenauswahltyp], ereignis, x, y); }

void viewer_elementevent_auswerten(int ereignis, int x, int y) { auswerten(elementwege[elementauswahltyp], ereignis, x, y); }

// True as soon as such a way is chosen, even before the first click; auswahl_begonnen asks whether
// something has been drawn.
bool auswahl_offen() { return mehrschrittig(knotenauswahltyp) || mehrschrittig(elementauswahltyp); }

bool auswahl_begonnen() { return zug_offen() || polygon_begonnen(); }

void auswahl_fortsetzen(int ereignis) { fortsetzen(ereignis); }

// Returns true when the selection is settled, also when there was nothing to finish. False means
// that something was refused, and what was typed or drawn is there again to be mended.
bool auswahl_abschliessen() {
  if (!getipptes_waehlen("EY_Knotenauswahl", knotenwege[knotenauswahltyp]) ||
      !getipptes_waehlen("EY_Elementauswahl", elementwege[elementauswahltyp]))
    return false;
  if (!auswahl_begonnen()) return true;
  // The two leading numbers and all coordinates. The copy is taken now because finishing closes
  // the outline.
  const std::vector<int> umriss(ausschnitt_lesen(), ausschnitt_lesen() + 2 + ausschnitt_lesen()[1]);
  const std::vector<std::vector<int>> zug = zug_abholen();
  // Finishing needs the chain in the journal, so it goes straight back; only the copy was wanted.
  zug_zuruecklegen(zug);
  const int vorher = ablehnungen(), anzahl = fortsetzen(AUSWAHL_FERTIG);
  if (anzahl && ablehnungen() == vorher) return true;
  zug_abholen();  // what is left of it
  zug_zuruecklegen(zug);
  std::ranges::copy(umriss, ausschnitt_lesen());
  // Two coordinates make a corner: a count of 4 is 2 corners, too few for an outline, while 6 or
  // more leads to the message that nothing was picked. After a refusal with picks no further
  // message is given.
  if (!anzahl) ablehnen(element_sprache(grund_der_leeren_auswahl(umriss[1] / 2)));  // physics does not know all of them
  viewer_zeichnen(0);
  return false;
}

}  // namespace korvex
