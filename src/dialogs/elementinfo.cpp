// What is known about picked elements, a line for each.
//
//   journal   {35500 + kind, n, labels, elements}    labels: 1 their numbers, 2 those of their nodes, 128 their axes
#include <algorithm>
#include <string>

#include "analysis/elementlasten.h"
#include "editing/elementbau.h"
#include "graphics/eintragsformen.h"
#include "mesh/oberflaechen.h"
#include "model/element.h"
#include "model/geometrie.h"
#include "model/knoten.h"
#include "model/property.h"
#include "model/topologie.h"
#include "results/infotexte.h"
#include "toolkit/button.h"
#include "toolkit/textfeld.h"
#include "viewer/dialog.h"
#include "viewer/partner.h"
#include "viewer/teile.h"

namespace korvex {

namespace {

// Entries get schluessel plus the position in infoarten plus 1, at present 35501 to 35508. The
// preview and the undo accept keys up to letzte_art, so there is room for ten kinds before that
// bound has to move.
constexpr int schluessel = 35500, letzte_art = 35510;
// mit_achsen shares one number with the two label bits 1 and 2 and must not overlap them.
constexpr int alle_arten = 511, elemente_ohne_mpc = 0x607F, mit_achsen = 0x80;

constexpr Text art = "CX_Elementinfo", zeilenbox = "TB_ElementinfoTextbox", nummern = "CB_ElementinfoNummer",
               knotennummern = "CB_ElementinfoKnoten";

constexpr Dialogmodus modi[] = {{.schluessel = schluessel,
                                 .menue = "MI_ElementInfoNummer",
                                 .titel = "Elementinfo",
                                 .elementmodi = alle_arten,
                                 .elementfilter = elemente_ohne_mpc}};

void auswahl_zeigen(const Eintrag& e, const Vorschau& v) {
  if (e[2] & mit_achsen) elementachsen_zeichnen(e);
  info_farbe(v.farbe);
  elemente_zeigen(e, v);
}

constexpr Vorschau vorschauen[] = {{.key = schluessel,
                                    .bis = letzte_art,
                                    .farbe = INFO_GEWAEHLT,
                                    .liste = auswahl_zeigen,
                                    .erstes = 3,
                                    .beschriftung = zwei_bits}};
// The texts under the box have to occur in infoarten, which is checked at compile time below;
// their order may differ.
constexpr Dialogteil teile[] = {
    {"CO_ElementinfoInfotyp", "", 0, 0, 215, 45},
    {"LB_ElementinfoInfotyp", "CO_ElementinfoInfotyp", 10, 0, 204, 20, "Infotyp:"},
    {art, "CO_ElementinfoInfotyp", 10, 25, 204, 20, "Elementnummer"},
    {"CI_ElementinfoNummer", art, 0, 0, 0, 0, "Elementnummer"},
    {"CI_ElementinfoKnoten", art, 0, 0, 0, 0, "Elementknoten"},
    {"CI_ElementinfoErgebnisse", art, 0, 0, 0, 0, "Ergebnisse"},
    {"CI_ElementinfoProperty", art, 0, 0, 0, 0, "Property"},
    {"CI_ElementinfoElementtyp", art, 0, 0, 0, 0, "Elementtyp"},
    {"CI_ElementinfoFlaechenorientierung", art, 0, 0, 0, 0, "Flaechenorientierung"},
    {"CI_ElementinfoVolumen", art, 0, 0, 0, 0, "Volumen"},
    {"CI_ElementinfoSpannungstensor", art, 0, 0, 0, 0, "Spannungstensor"},
    {"CO_ElementinfoTextbox", "", 0, 0, 551, 120},
    {zeilenbox, "CO_ElementinfoTextbox", 10, 0, 540, 120},
    {"CO_ElementinfoAnzeige", "", 0, 0, 215, 45},
    {nummern, "CO_ElementinfoAnzeige", 10, 0, 204, 20, "Nummern anzeigen",
     "die Nummern der ausgewaehlten Elemente werden in der Darstellungsflaeche angezeigt"},
    {knotennummern, "CO_ElementinfoAnzeige", 10, 25, 204, 20, "Elementknoten anzeigen",
     "die Knotennummern der ausgewaehlten Elemente werden in der Darstellungsflaeche angezeigt"},
    {"CO_Elementinfo_Elementauswahl", "", 0, 0, 215, 210},
};

// ---- The lines

std::string nichts(int) { return {}; }

// Turns internal nodes into the numbers the user knows. The leading blank separates the text from
// the element number that zeilen_bilden() puts in front: "12 Knoten: 4, 5, 9".
std::string knotenliste(int element) {
  std::string text;
  for (const int k : zaehlinhalt(elementknoten_lesen(element)))
    text += (text.empty() ? "" : ", ") + std::to_string(knotennummer_lesen(k));
  return " " + std::string(element_sprache("Knoten:")) + " " + text;
}

std::string ergebnis(int element) {
  const std::string wert = elementwerttext(element);
  return " " + (wert.empty() ? std::string(element_sprache("keine Elementergebnisse")) : wert);
}

// An element without a property has 0 here and gets the label with nothing behind it, since there
// is no name to look up.
std::string property(int element) {
  const int p = elementproperty_lesen(element);
  return " Prop.: " + (p ? std::string(propertyname(p)) : "");
}

std::string typname(int element) {
  return " typ: " + std::string(element_sprache(elementgestalt(elementtyp_lesen(element)).kurzname));
}

// The call delivers volume and mass together; the mass is not shown.
std::string volumen(int element) {
  float v = 0, masse = 0;
  elementvolumen_und_elementmasse(element, elementknoten_lesen(element), &v, &masse);
  return " " + std::string(element_sprache("Volumen:")) + " " + zahltext(v);
}

// Other elements get a text instead of being left out, because the undo counts on one line for
// each element.
std::string normale(int element) {
  if (!ist_schale(elementtyp_lesen(element))) return " no surface element";
  float n[3];
  elementnormale(element, n);
  return formatiert(" normal: %.2f %.2f %.2f", n[0], n[1], n[2]);
}

// One kind of information: the name in the box, the way to its line, and what is drawn besides.
struct Infoart {
  Text name;
  std::string (*zeile)(int element);  // what stands behind the number; null: the stresses, which are read for all at once
  // Bits that go into the labels of the entry, where auswahl_zeigen() finds them again.
  int merkmale = 0;
};
// The position is part of the journal key: "Volumen" at index 5 is stored as 35506. Append new
// kinds at the end, otherwise the keys of the existing ones shift.
constexpr Infoart infoarten[] = {{"Elementnummer", nichts},    {"Elementknoten", knotenliste},
                                 {"Ergebnisse", ergebnis},     {"Property", property},
                                 {"Elementtyp", typname},      {"Volumen", volumen},
                                 {"Spannungstensor", nullptr}, {"Flaechenorientierung", normale, mit_achsen}};
// aufnehmen() dereferences its search result unchecked, so each choice in the box needs a row
// here. A misspelt or forgotten name stops the build instead.
static_assert(std::ranges::all_of(teile, [](const Dialogteil& t) {
  return t.mutter != art || std::ranges::find(infoarten, t.text, &Infoart::name) != std::end(infoarten);
}));

// Returns one line for each element in the same order, with the element number in front.
std::vector<std::string> zeilen_bilden(const Infoart& infoart, const std::vector<int>& elemente) {
  std::vector<std::string> zeilen(elemente.size());
  // Replaces the prepared empty lines, so the texts have to come in the order of the elements; the
  // loop below uses one index for both.
  if (!infoart.zeile) zeilen = elementspannungstexte(elemente);
  for (std::size_t i = 0; i < zeilen.size(); ++i) {
    if (infoart.zeile)
      zeilen[i] = infoart.zeile(elemente[i]);
    else
      zeilen[i] = " " + (zeilen[i].empty() ? "no element stress" : zeilen[i]);
    zeilen[i] = std::to_string(elementnummer_lesen(elemente[i])) + zeilen[i];
  }
  return zeilen;
}

// ---- Events

int aufnehmen() {
  // The box shows the translated word, so the names are translated as well before they are
  // compared.
  const auto infoart =
      std::ranges::find_if(infoarten, [](const Infoart& a) { return text_lesen(art) == element_sprache(a.name); });
  std::vector<int> elemente = elemente_uebernehmen();
  // Without elements neither lines nor an entry may arise, so that the two stay in step.
  if (elemente.empty()) return 0;
  // Has to come before the labels are put at the front of the list, or they would be read as an
  // element.
  kwTextbox_Zeilen_anfuegen(zeilenbox, zeilen_bilden(*infoart, elemente));
  kwTextbox_Update(zeilenbox);
  // 1 for element numbers, 2 for node numbers, 3 for both. With "Flaechenorientierung" 128 is
  // added, so both boxes ticked give 131.
  const int beschriftung = kwCheckbutton_Checkbox_lesen(nummern) + 2 * kwCheckbutton_Checkbox_lesen(knotennummern);
  elemente.insert(elemente.begin(), beschriftung | infoart->merkmale);
  // The labels count as the first value, so for three elements the count in the entry is 4.
  journal_eintragen(schluessel + 1 + static_cast<int>(infoart - std::begin(infoarten)), elemente);
  return 0;
}

int zuruecknehmen() {
  const int letzter = prepost_anzahl();
  // The count includes the labels, so one less is the number of lines: 4 removes three. For an
  // entry of another kind nothing is touched. The base key is left out because aufnehmen() never
  // writes it.
  if (letzter && prepostkey(letzter) > schluessel && prepostkey(letzter) <= letzte_art)
    eintrag_mit_zeilen_loeschen(zeilenbox, prepost_lesen(letzter)[1] - 1);
  return 0;
}

int auswerten(int ereignis) {
  switch (ereignis) {
    case AUSWAHL:
    case EINGABE: return aufnehmen();
    case RUECKGAENGIG: return zuruecknehmen();
    // The lines do not belong to the journal, so they are cleared here; -1 still hands the event
    // on like any other that is not dealt with.
    case ABBRUCH: kwTextbox_Zeilen_loeschen(zeilenbox, 1, textende); return -1;
    default: return -1;
  }
}

}  // namespace

// No further controls are registered: the kind and the two check boxes are read only when elements
// are picked, so a change affects later picks and not the lines already there.
extern const Dialog dialog_elementinfo = {.name = "Elementinfo",
                                          .auswerten = auswerten,
                                          .oeffnen = ohne_sets_oeffnen,
                                          .modi = modi,
                                          .teile = teile,
                                          .vorschauen = vorschauen,
                                          .hilfe = "elemente/ElementeInfoNummer"};

}  // namespace korvex
