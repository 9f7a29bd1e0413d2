/*
 * Switches output quantities on and off by searching and editing the calculation request records
 * of the model. Switching on extends a request or appends one; switching off clears bits, marks
 * requests left empty and deletes them after the loop, since the indices must hold while it runs.
 * Observed nodes have one record for each quantity instead of a bit mask, and are updated by
 * comparing the wanted set with the present one.
 */
#include "model/ausgabewahl.h"

#include "model/verweise.h"

namespace korvex {

namespace {

enum Ausgabewort { SET = 2, POSITION, GROESSEN, FREQUENZ };
constexpr int elementmitten = 1;

bool ist_ausgabe(int i) { return berechnungstyp_lesen(i) >= B_KNOTENDATEI && berechnungstyp_lesen(i) <= B_ELEMENTPROTOKOLL; }
bool in_datei(int i) { return berechnungstyp_lesen(i) == B_KNOTENDATEI || berechnungstyp_lesen(i) == B_ELEMENTDATEI; }

// What goes together: stresses of shells come only with the others.
int bits(int typ, int groesse) {
  const bool knoten = typ == B_KNOTENDATEI || typ == B_KNOTENPROTOKOLL;
  return 1 << groesse | (knoten && groesse == KG_SPANNUNG ? 1 << KG_SCHALENSPANNUNG : 0);
}

void hinzufuegen(int typ, int groesse) {
  for (int i = 1; i <= berechnungen_anzahl(); ++i) {
    int* b = berechnungen_lesen(i);
    // A request limited to a set is passed over, as extending it would not reach all nodes or
    // elements.
    if (b[1] != typ || b[SET]) continue;
    b[GROESSEN] |= 1 << groesse;
    return;
  }
  const int position = typ == B_ELEMENTDATEI || typ == B_ELEMENTPROTOKOLL ? elementmitten : 0;
  // The leading 5 counts the words after it; the frequency in force is taken over so that file
  // requests stay in step.
  const int satz[] = {5, typ, 0, position, 1 << groesse, ausgabefrequenz()};
  berechnungen_schreiben(satz);
}

// Kinds at nodes of shells are larger by 10.
int groesse_der_beobachtung(int i) { return berechnungen_lesen(i)[3] % 10; }
bool beobachtet(int i, int knoten) {
  return berechnungstyp_lesen(i) == B_KNOTENBEOBACHTUNG && berechnungen_lesen(i)[2] == knoten;
}

}  // namespace

bool ausgabe_verlangt(int typ, int groesse) {
  return ersten_suchen(berechnungen_anzahl(),
                       [&](int i) { return berechnungstyp_lesen(i) == typ && berechnungen_lesen(i)[GROESSEN] & 1 << groesse; });
}

void ausgabe_verlangen(int typ, int groesse, bool ja) {
  if (ja) return hinzufuegen(typ, groesse);
  for (int i = 1; i <= berechnungen_anzahl(); ++i) {
    int* b = berechnungen_lesen(i);
    if (b[1] != typ || !(b[GROESSEN] & 1 << groesse)) continue;
    b[GROESSEN] &= ~bits(typ, groesse);
    if (!b[GROESSEN]) berechnungen_markieren(i, GEWAEHLT);
  }
  markierte_berechnungen_loeschen();
}

bool ausgaben_fehlen() { return !ersten_suchen(berechnungen_anzahl(), ist_ausgabe); }

void ausgaben_vorgeben() {
  if (!ausgaben_fehlen()) return;
  // The first pass creates the request, the second finds it and adds its bit, so one record
  // carries both.
  for (const int groesse : {KG_VERSCHIEBUNG, KG_SPANNUNG}) ausgabe_verlangen(B_KNOTENDATEI, groesse, true);
}

int ausgabefrequenz() {
  int frequenz = 1;
  // The last file request with a nonzero frequency wins; without one the result is 1.
  for (int i = 1; i <= berechnungen_anzahl(); ++i)
    if (in_datei(i) && berechnungen_lesen(i)[FREQUENZ]) frequenz = berechnungen_lesen(i)[FREQUENZ];
  return frequenz;
}

void ausgabefrequenz_setzen(int frequenz) {
  for (int i = 1; i <= berechnungen_anzahl(); ++i)
    if (in_datei(i)) berechnungen_lesen(i)[FREQUENZ] = frequenz;
}

int beobachteter_knoten() {
  const int i = ersten_suchen(berechnungen_anzahl(), [](int i) { return berechnungstyp_lesen(i) == B_KNOTENBEOBACHTUNG; });
  return i ? berechnungen_lesen(i)[2] : 0;
}

int beobachtete_groessen(int knoten) {
  int groessen = 0;
  for (int i = 1; i <= berechnungen_anzahl(); ++i)
    if (beobachtet(i, knoten)) groessen |= 1 << groesse_der_beobachtung(i);
  return groessen;
}

void beobachtung_verlangen(int knoten, int groessen) {
  // Read before anything is deleted: with kinds 1 and 2 present (6) and 1 and 3 wanted (10), kind
  // 2 goes and 10 & ~6 = 8 adds kind 3 alone.
  const int vorhandene = beobachtete_groessen(knoten);
  for (int i = 1; i <= berechnungen_anzahl(); ++i)
    if (beobachtet(i, knoten) && !(groessen & 1 << groesse_der_beobachtung(i))) berechnungen_markieren(i, GEWAEHLT);
  markierte_berechnungen_loeschen();
  for (int groesse = BEOBACHTE_VERSCHIEBUNG; groesse <= BEOBACHTE_HAUPTSPANNUNG; ++groesse) {
    const int satz[] = {3, B_KNOTENBEOBACHTUNG, knoten, groesse};
    if (groessen & ~vorhandene & 1 << groesse) berechnungen_schreiben(satz);
  }
}

}  // namespace korvex
