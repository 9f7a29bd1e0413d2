// The distance of two nodes, picked one after the other or typed.
//
//   journal   {15111, 2, numbers shown, a}       a waits for the second one
//             {15110, 3, numbers shown, a, b}    measured
#include <algorithm>
#include <array>
#include <cmath>

#include "graphics/eintragsformen.h"
#include "mesh/knotenauswahl.h"
#include "model/knoten.h"
#include "toolkit/button.h"
#include "toolkit/eingabe.h"
#include "viewer/dialog.h"

namespace korvex {

namespace {

// The two keys have to stay neighbours, as the preview covers the range from paar to erster with
// one entry.
constexpr int paar = 15110, erster = 15111, zwei_zahlen = 12;
constexpr Text abstand = "EY_KnotenabstandAbstand", vektor_text = "EY_KnotenabstandVektor", richtung = "EY_KnotenabstandRichtung",
               nummern = "CB_KnotenabstandAnzeige", eingabe = "EY_KnotenabstandNummer";

constexpr Dialogmodus modi[] = {
    {.schluessel = paar, .menue = "MI_KnotenInfoAbstand", .titel = "Knotenabstand bestimmen", .knotenmodi = 1}};
// Nodes begin at word 3 of an entry, after key, count and the flag for the numbers. That fits both
// forms: one node behind erster, two behind paar.
constexpr Vorschau vorschauen[] = {{.key = paar,
                                    .bis = erster,
                                    .farbe = INFO_GEWAEHLT,
                                    .liste = knoten_zeigen,
                                    .erstes = 3,
                                    .beschriftung = jedes_bit,
                                    .bildzusatz = knotenabstand_zeichnen}};
constexpr Dialogteil teile[] = {
    {"CO_KnotenabstandAbstand", "", 0, 0, 215, 150},
    {"LB_KnotenabstandAbstand", "CO_KnotenabstandAbstand", 10, 0, 204, 20, "Knotenabstand:"},
    {abstand, "CO_KnotenabstandAbstand", 90, 25, 124, 20, "", "", 0, NUR_LESEN},
    {"LB_KnotenabstandVektor", "CO_KnotenabstandAbstand", 10, 50, 204, 20, "Abstandsvektor:"},
    {vektor_text, "CO_KnotenabstandAbstand", 10, 75, 204, 20, "", "", 0, NUR_LESEN},
    {"LB_KnotenabstandRichtung", "CO_KnotenabstandAbstand", 10, 100, 204, 20, "Richtungsvektor:"},
    {richtung, "CO_KnotenabstandAbstand", 10, 125, 204, 20, "", "", 0, NUR_LESEN},
    {"CO_KnotenabstandAnzeige", "", 0, 0, 215, 20},
    {nummern, "CO_KnotenabstandAnzeige", 10, 0, 204, 20, "Nummern anzeigen",
     "die Nummern der ausgewaehlten Knoten werden in der Darstellungsflaeche angezeigt"},
    {"CO_KnotenabstandNummer", "", 0, 0, 215, 50},
    {"LB_KnotenabstandNummer", "CO_KnotenabstandNummer", 10, 0, 204, 20, "zwei Knoten:"},
    {eingabe, "CO_KnotenabstandNummer", 90, 25, 124, 20, "", "von den beiden ausgewaehlten Knoten wird der Abstand bestimmt",
     zwei_zahlen},
    {"CO_Knotenabstand_NurUndo", "", 0, 0, 215, 50},
};
constexpr Steuerung steuerungen[] = {{eingabe, EINGABE, true}};

// What is left by rounding between nodes that lie apart in another direction. Small models are small in all of them.
Vektor ohne_rundung(const Vektor& v) {
  // The limit is 1e-4, or less for short vectors. With (3, 0.00001, 0) it is 1e-4 and the 0.00001
  // becomes 0; at a length of 0.01 it is 1e-6 and the same component stays. A zero vector gives
  // the limit 0 and passes unchanged.
  const double grenze = std::min(1e-4, 1e-4 * laenge(v));
  const auto wert = [grenze](double x) { return std::abs(x) < grenze ? 0 : x; };
  return {wert(v.x), wert(v.y), wert(v.z)};
}

void feld_zeigen(Text entry, const Vektor& v) {
  float werte[3];
  ablegen(v, werte);
  kwEntry_Text_setzen(entry, zahlentext(werte, " "));
}

// The vector runs from a to b, so the order of picking decides its sign. Rounding comes before the
// length, so that all three fields agree: from (1, 0, 0) to (4, 4, 0) they show 5, then 3 4 0,
// then 0.6 0.8 0.
void abstand_zeigen(int a, int b) {
  const Vektor v = ohne_rundung(knotenort(b) - knotenort(a));
  const double l = laenge(v);
  kwEntry_Text_setzen(abstand, zahltext(static_cast<float>(l)));
  feld_zeigen(vektor_text, v);
  // Two nodes in one place have no direction. The zero vector is shown then, instead of a division
  // by zero.
  feld_zeigen(richtung, l > 0 ? 1 / l * v : v);
}

// The fields tell of the pair that the journal ends with.
bool anzeigen(Text = {}) {
  // Emptied first, because without a measured pair nothing below writes to them: while one node
  // waits, no old distance may remain. The typed numbers go too, as they have been taken over by
  // then.
  for (const Text entry : {abstand, vektor_text, richtung, eingabe}) kwEntry_Text_setzen(entry, "");
  if (const std::span<const int> gemessen = gezeigter_eintrag(paar); !gemessen.empty()) abstand_zeigen(gemessen[1], gemessen[2]);
  for (const Text entry : {abstand, vektor_text, richtung, eingabe}) kwEntry_Update(entry);
  return true;
}

// Word 0 of the content is the flag for the numbers, word 1 the node. The result 0 means that none
// waits, which works because 0 is no node number here.
int wartender_knoten() {
  const std::span<const int> eintrag = gezeigter_eintrag(erster);
  return eintrag.empty() ? 0 : eintrag[1];
}

// A node that waits and one more are a pair; two at once are one too.
int aufnehmen(int a, int b) {
  // The state of the checkbox is stored with the entry, so this code takes in a later click only
  // with the next node.
  const int zahlen = kwCheckbutton_Checkbox_lesen(nummern);
  // The order matters: b has to take the new node before a is overwritten. If 7 waits and 9 is
  // picked, b becomes 9 and a becomes 7, so the vector runs from the earlier node to the later
  // one.
  if (const int wartend = wartender_knoten()) b = a, a = wartend;
  if (b)
    journal_ersetzen(paar, std::array{zahlen, a, b});
  else
    journal_ersetzen(erster, std::array{zahlen, a});
  // anzeigen returns true, so this gives 0, the value for an event that was dealt with; -1 is left
  // to those that auswerten does not know.
  return anzeigen() - 1;
}

int eingabe_lesen() {
  int zahlen[2] = {};
  const int anzahl = nummern_lesen(eingabe, zahlen);
  if (anzahl == 0) return 0;
  // The second number is looked up only if two were read. Otherwise b stays 0, which aufnehmen
  // takes as a single node that waits or completes a pair.
  const int a = interne_knotennummer_bestimmen(zahlen[0]), b = anzahl == 2 ? interne_knotennummer_bestimmen(zahlen[1]) : 0;
  if (!a) return ablehnen("ein oder zwei angegebene Knoten existieren nicht");
  return aufnehmen(a, b);
}

int auswerten(int ereignis) {
  switch (ereignis) {
    // Of several nodes picked at once the last one counts; the 0 says that there is no second.
    case AUSWAHL: return aufnehmen(knoten_uebernehmen().back(), 0);
    case EINGABE: return eingabe_lesen();
    // The entry is brought back before the fields are written, since anzeigen reads them from the
    // journal. In the other order they would still tell of the pair just undone.
    case RUECKGAENGIG: ersetzten_eintrag_zurueckholen(); return anzeigen() - 1;
    default: return -1;
  }
}

}  // namespace

// anzeigen also serves as the opening function, so the fields match the journal from the start.
extern const Dialog dialog_knotenabstand = {.name = "Knotenabstand",
                                            .auswerten = auswerten,
                                            .oeffnen = anzeigen,
                                            .modi = modi,
                                            .teile = teile,
                                            .steuerungen = steuerungen,
                                            .sprache = knoten_sprache,
                                            .vorschauen = vorschauen,
                                            .hilfe = "knoten/KnotenInfoAbstand"};

}  // namespace korvex
