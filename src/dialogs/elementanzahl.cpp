// How many elements the last pick holds, and what they add up to.
//
//   journal   {35520, n, numbers shown, elements, then constraints as negative numbers}
#include <algorithm>
#include <string>

#include "analysis/elementsummen.h"
#include "model/text.h"
#include "toolkit/button.h"
#include "toolkit/eingabe.h"
#include "viewer/dialog.h"

namespace korvex {

namespace {

constexpr int schluessel = 35520, alle_arten = 511, elemente_und_rbe = 0x61FF;
constexpr Text anzahl = "EY_ElementanzahlAnzahl", flaeche = "EY_ElementanzahlFlaeche", volumen = "EY_ElementanzahlVolumen",
               masse = "EY_ElementanzahlMasse", schwerpunkt = "EY_ElementanzahlSchwerpunkt", nummern = "CB_ElementanzahlNummer";
// summe_zeigen clears and redraws by this list. A field missing here would keep the numbers of an
// earlier pick.
constexpr Text felder[] = {anzahl, flaeche, volumen, masse, schwerpunkt};

constexpr Dialogmodus modi[] = {{.schluessel = schluessel,
                                 .menue = "MI_ElementInfoAnzahl",
                                 .titel = "Elementanzahl/-volumen",
                                 .elementmodi = alle_arten,
                                 .elementfilter = elemente_und_rbe}};
// In the layout above, counted from 0, position 3 is the first element: key, count and the flag
// for the numbers are passed over.
constexpr Vorschau vorschauen[] = {
    {.key = schluessel, .farbe = INFO_GEWAEHLT, .liste = elemente_zeigen, .erstes = 3, .beschriftung = zwei_bits}};
constexpr Dialogteil teile[] = {
    {"CO_ElementanzahlAnzahl", "", 0, 0, 215, 245},
    {"LB_ElementanzahlAnzahl", "CO_ElementanzahlAnzahl", 10, 0, 204, 20, "Elementanzahl:"},
    {anzahl, "CO_ElementanzahlAnzahl", 90, 25, 124, 20, "", "", 0, NUR_LESEN},
    {"LB_ElementanzahlFlaeche", "CO_ElementanzahlAnzahl", 10, 50, 204, 20, "Flaecheninhalt:"},
    {flaeche, "CO_ElementanzahlAnzahl", 90, 75, 124, 20, "", "", 0, NUR_LESEN},
    {"LB_ElementanzahlVolumen", "CO_ElementanzahlAnzahl", 10, 100, 204, 20, "Volumen:"},
    {volumen, "CO_ElementanzahlAnzahl", 90, 125, 124, 20, "", "", 0, NUR_LESEN},
    {"LB_ElementanzahlMasse", "CO_ElementanzahlAnzahl", 10, 150, 204, 20, "Masse:"},
    {masse, "CO_ElementanzahlAnzahl", 90, 175, 124, 20, "", "", 0, NUR_LESEN},
    {"LB_ElementanzahlSchwerpunkt", "CO_ElementanzahlAnzahl", 10, 200, 204, 20, "Schwerpunkt:"},
    {schwerpunkt, "CO_ElementanzahlAnzahl", 10, 225, 204, 20, "", "", 0, NUR_LESEN},
    {"CO_ElementanzahlAnzeige", "", 0, 0, 215, 20},
    {nummern, "CO_ElementanzahlAnzeige", 10, 0, 204, 20, "Nummern anzeigen",
     "die Nummern der ausgewaehlten Elemente werden in der Darstellungsflaeche angezeigt"},
    {"CO_Elementanzahl_Elementauswahl", "", 0, 0, 215, 210},
};

// Takes up to three numbers, as werte has no room for more. The text gets as many as were given:
// one for the mass, three for the centre.
void zahlen_zeigen(Text entry, std::initializer_list<double> zahlen) {
  float werte[3] = {};
  std::ranges::transform(zahlen, werte, [](double x) { return static_cast<float>(x); });
  kwEntry_Text_setzen(entry, zahlentext({werte, zahlen.size()}, " "));
}

// Constraints are counted, but have neither size nor mass.
std::span<const int> elemente_des_eintrags(std::span<const int> eintrag) {
  const std::span<const int> alle = eintrag.subspan(1);
  // Cuts at the first negative number, which relies on elements standing before constraints: {1,
  // 12, 15, -3} gives {12, 15}. Without constraints everything behind the flag remains, with
  // nothing else the result is empty.
  return alle.first(static_cast<std::size_t>(std::ranges::find_if(alle, [](int e) { return e < 0; }) - alle.begin()));
}

// The fields tell of the pick that the journal ends with. Returns what they show.
Elementsumme summe_zeigen() {
  const std::span<const int> eintrag = gezeigter_eintrag(schluessel);
  Elementsumme s;
  // Cleared before the test, so that the fields are blank when Undo has left no entry.
  for (const Text entry : felder) kwEntry_Text_setzen(entry, "");
  if (!eintrag.empty()) {
    const std::span<const int> elemente = elemente_des_eintrags(eintrag);
    s = elemente_summieren(elemente);
    // Only the flag is taken off, so constraints count: {1, 12, 15, -3} shows 3, while the sums
    // cover two elements.
    kwEntry_Text_setzen(anzahl, std::to_string(eintrag.size() - 1));
    zahlen_zeigen(flaeche, {s.flaeche});
    zahlen_zeigen(volumen, {s.volumen});
    zahlen_zeigen(masse, {s.masse});
    // The centre is weighted by mass. With a mass missing it would be misplaced, so the field
    // stays empty, while the other sums are shown even if incomplete.
    if (!elemente.empty() && !s.ohne_masse) zahlen_zeigen(schwerpunkt, {s.schwerpunkt.x, s.schwerpunkt.y, s.schwerpunkt.z});
  }
  for (const Text entry : felder) kwEntry_Update(entry);
  return s;
}

// They warn; the sums are shown all the same.
void fehlendes_melden(const Elementsumme& s) {
  // The case of both comes first, so that the user gets one message instead of two.
  if (s.ohne_volumen && s.ohne_masse)
    ablehnen("fuer ein oder mehr Elemente kann kein Volumen, keine Masse und kein Schwerpunkt angegeben werden");
  else if (s.ohne_volumen)
    ablehnen("fuer ein oder mehr Elemente kann kein Volumen angegeben werden");
  else if (s.ohne_masse)
    ablehnen("fuer ein oder mehr Elemente kann keine Masse und kein Schwerpunkt angegeben werden, eventuell fehlt die Dichte");
}

int aufnehmen() {
  std::vector<int> gewaehlt = elemente_uebernehmen();
  // Needs at least one picked number. Elements come first, so a negative number in front means
  // that there are only constraints. Read before the flag is inserted, which then takes the front.
  const bool nur_kopplungen = gewaehlt.front() < 0;
  // The state of the check button is stored with the pick. For constraints alone it is 0, whatever
  // is ticked.
  gewaehlt.insert(gewaehlt.begin(), nur_kopplungen ? 0 : kwCheckbutton_Checkbox_lesen(nummern));
  // Must come before summe_zeigen, which takes the pick from the journal and not from here.
  journal_ersetzen(schluessel, gewaehlt);
  fehlendes_melden(summe_zeigen());
  return 0;
}

// There is nothing to store, so OK has no branch and gets -1 like any other event not named here.
int auswerten(int ereignis) {
  if (ereignis == AUSWAHL || ereignis == EINGABE) return aufnehmen();
  if (ereignis != RUECKGAENGIG) return -1;
  // The earlier pick has to be back in the journal before the fields are filled from it. No
  // warning is repeated for it.
  ersetzten_eintrag_zurueckholen();
  summe_zeigen();
  return 0;
}

}  // namespace

// Opening fills the fields from the journal too, so they match the entry shown or are blank.
extern const Dialog dialog_elementanzahl = {.name = "Elementanzahl",
                                            .auswerten = auswerten,
                                            .oeffnen = [](Text) { return summe_zeigen(), true; },
                                            .modi = modi,
                                            .teile = teile,
                                            .vorschauen = vorschauen,
                                            .hilfe = "elemente/ElementeInfoAnzahl"};

}  // namespace korvex
