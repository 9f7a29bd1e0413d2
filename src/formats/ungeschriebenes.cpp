/*
 * Compares the model with what a writer has put into its file and reports what got lost.
 * Conditions are held against the list of kinds that the writer passes in, the analysis against a
 * small table, and elements, couplings, materials and properties against a table of tests. The
 * findings are collected through auslassung and shown together at the end, so auslassungen_melden
 * has to be the last call. The model itself is only read.
 */
#include "formats/ungeschriebenes.h"

#include <algorithm>
#include <string>

#include "elements/materialwerte.h"
#include "formats/fremdlastfaelle.h"
#include "formats/lesemeldungen.h"
#include "model/einstellungen.h"
#include "model/element.h"
#include "model/material.h"
#include "model/mpc.h"
#include "model/property.h"
#include "model/randbedingung.h"
#include "model/topologie.h"
#include "model/verweise.h"

namespace korvex {

namespace {

bool hat_physik(int property, int bits) { return propertyphysik_lesen(property) & bits; }

// The first row is written. Does another one say something else?
bool haengt_an_temperatur(int material, int block, int breite) {
  // Rows of `breite` values begin at tabelle[2]. The last value of a row, its temperature, isn't
  // compared: with a width of 2, tabelle[4] is held against tabelle[2] and tabelle[3] is left out.
  // No table, or a single row, gives false.
  const int* tabelle = materialwerte_lesen(material, block);
  for (int i = 1; tabelle && i < materialzeilen(tabelle, breite); ++i)
    if (!std::equal(tabelle + 2, tabelle + 1 + breite, tabelle + 2 + i * breite)) return true;
  return false;
}

// The kind of elasticity decides how wide a row is; with a wrong width, values from different
// columns would be compared.
bool elastizitaet_aendert_sich(int material) {
  return haengt_an_temperatur(material, MATERIAL_ELASTIZITAET, elastizitaetsbreite(elastizitaet_bestimmen(material)));
}

constexpr int ausdehnung_je_achse = 2;  // kind of the table

bool dichte_oder_ausdehnung_aendert_sich(int material) {
  // A row is 4 wide with three axes and a temperature, otherwise 2. Without a table the width
  // doesn't matter, as the answer is false anyway.
  const int* ausdehnung = materialwerte_lesen(material, MATERIAL_AUSDEHNUNG);
  return haengt_an_temperatur(material, MATERIAL_DICHTE, 2) ||
         haengt_an_temperatur(material, MATERIAL_AUSDEHNUNG, ausdehnung && ausdehnung[1] == ausdehnung_je_achse ? 4 : 2);
}

// Three equal values say no more than a single one, so they aren't reported. Only the first row is
// looked at; later rows that differ from it are found by dichte_oder_ausdehnung_aendert_sich.
bool dehnt_sich_je_achse(int material) {
  const int* t = materialwerte_lesen(material, MATERIAL_AUSDEHNUNG);
  return t && t[1] == ausdehnung_je_achse && (t[2] != t[3] || t[2] != t[4]);
}

// The list shows the name with that of the record.
struct Ungeschrieben {
  Speicherart speicher;
  bool (*betrifft)(int satz);
  Auslassungsart art;
  std::string_view name;
};
// The tests get record numbers, counted from 1. A record may fit several rows and is then reported
// for each of them, such as a material with both a yield curve and a temperature table.
constexpr Ungeschrieben ungeschriebenes[] = {
    {ELEMENTE, [](int e) { return elementtyp_lesen(e) == E_PUNKTMASSE; }, AUSGELASSENE_MASSE, "Punktmasse"},
    {ELEMENTE, [](int e) { return elementtyp_lesen(e) == E_HEXAEDER8 && hat_physik(elementproperty_lesen(e), PHYSIK_STRUKTUR); },
     ANDERE_STEIFIGKEIT, "C3D8"},  // is read again as the brick that bends, C3D8R
    {MPCS, [](int m) { return mpctyp_lesen(m) == MPC_TRANSLATION || mpctyp_lesen(m) == MPC_ROTATION; }, AUSGELASSENES_ELEMENT,
     "Kopplung"},
    {MATERIALIEN, [](int m) { return !isotroper_ersatz(m).genau; }, ANDERE_STEIFIGKEIT, "Materialgesetz"},
    {MATERIALIEN, [](int m) { return plastisch(m) != 0; }, ANDERE_STEIFIGKEIT, "Fliesskurve"},
    {MATERIALIEN, elastizitaet_aendert_sich, ANDERE_STEIFIGKEIT, "Elastizitaetstabelle"},
    {MATERIALIEN, dichte_oder_ausdehnung_aendert_sich, AUSGELASSENE_ANGABE, "Temperaturtabelle"},
    {MATERIALIEN, dehnt_sich_je_achse, AUSGELASSENE_ANGABE, "Achsenausdehnung"},
    {PROPERTIES, [](int p) { return propertytyp_lesen(p) == PROPERTY_STAB && hat_physik(p, PHYSIK_NUR_DRUCK); },
     ANDERE_STEIFIGKEIT, "Druckstab"},
    {PROPERTIES, [](int p) { return hat_physik(p, PHYSIK_ALS_SCHALE); }, ANDERE_STEIFIGKEIT, "Solidschale"},
    {PROPERTIES, [](int p) { return hat_physik(p, PHYSIK_FLUID); }, AUSGELASSENE_ANGABE, "Stroemung"},
    {PROPERTIES, [](int p) { return hat_physik(p, PHYSIK_TEMPERATUR); }, AUSGELASSENE_ANGABE, "Waermeleitung"},
};

std::string mit_satznamen(const Ungeschrieben& u, int satz) {
  const std::string name(u.name);
  if (u.speicher == MATERIALIEN) return name + " " + std::string(materialname(satz));
  if (u.speicher == PROPERTIES) return name + " " + std::string(propertyname(satz));
  // Elements get the bare name of the row, so all point masses share one text.
  if (u.speicher != MPCS) return name;
  char eigener[recordpuffer], flaeche[recordpuffer];
  mpcnamen_lesen(satz, eigener, flaeche);
  return name + " " + eigener;
}

Auslassungsart fehlt_als(const Randbedingungsart& art) {
  constexpr int lasten = ZEIGE_PUNKTLASTEN | ZEIGE_FLAECHENLASTEN | ZEIGE_SCHWERKRAFT | ZEIGE_TEMPERATUREN;
  if (art.ziel == ZIEL_KNOTENSETS) return AUSGELASSENES_ELEMENT;  // contacts
  if (art.anzeige == ZEIGE_LAGER) return AUSGELASSENES_LAGER;
  return art.anzeige & lasten ? AUSGELASSENE_LAST : AUSGELASSENE_ANGABE;
}

// A written condition has one value, and keeps it all the time. Only loads may belong to load cases.
bool verliert_verlauf(const int* r) {
  const Randbedingungsart& art = randbedingungsart(r[RW_TYP]);
  // Nothing is lost without a curve, or with a value of 0, which stays 0 under a curve. Point and
  // surface loads keep theirs when the steps are load cases or the amplitude belongs to one; other
  // kinds with a curve lose it.
  if (!art.amplitude || r[RW_AMPLITUDE] == 0 || i2f(&r[RW_WERT]) == 0) return false;
  const bool last = art.typ == R_PUNKTLAST || art.typ == R_FLAECHENLAST;
  return !last || !(schritte_sind_lastfaelle() || lastfall_der_amplitude(r[RW_AMPLITUDE]));
}

void bedingungen_nennen(std::initializer_list<int> geschriebene) {
  for (int i = 1; i <= randbedingungen_anzahl(); ++i) {
    const int* r = randbedingungen_lesen(i);
    const Randbedingungsart& art = randbedingungsart(r[RW_TYP]);
    if (r[RW_TYP] < 0 || art.typ == R_AMPLITUDE) continue;  // switched off, or a curve that others name
    // A condition gets one message at most: its kind isn't written, or it is written and loses its
    // curve.
    if (!std::ranges::count(geschriebene, art.typ))
      auslassung(fehlt_als(art), art.name);
    else if (verliert_verlauf(r))
      auslassung(AUSGELASSENE_ANGABE, "Funktionsverlauf " + std::string(amplitudenname(r[RW_AMPLITUDE])));
  }
}

// By the names that they have in the window.
struct Analyse {
  int art;
  std::string_view name;
} constexpr ungeschriebene_analysen[] = {{BERECHNUNG_DYNAMISCH, "dynamische Berechnung"},
                                         {BERECHNUNG_EIGENWERTE, "Eigenwertberechnung"},
                                         {BERECHNUNG_MODAL_DYNAMISCH, "Modaldynamik"},
                                         {BERECHNUNG_RANDOM_RESPONSE, "Spektraldichte"}};

// The model that is read again is at rest, and small displacements are computed.
void analyse_nennen() {
  // An analysis that has no row in the table passes without a message.
  for (const Analyse& a : ungeschriebene_analysen)
    if (a.art == berechnungsart()) auslassung(AUSGELASSENE_ANGABE, a.name);
  if (parameter_lesen(P_GEOMETRISCH_NICHTLINEAR)) auslassung(AUSGELASSENE_ANGABE, "grosse Verschiebungen");
}

}  // namespace

void ungeschriebenes_melden(std::initializer_list<int> bedingungen) {
  bedingungen_nennen(bedingungen);
  analyse_nennen();
  // Materials that nothing names are left out of the report. The list is indexed by material
  // number, so the store has to be checked before it is used: numbers of elements may lie beyond
  // its end.
  const std::vector<bool> benutzte_materialien = benannte_saetze(MATERIALIEN);
  for (const Ungeschrieben& u : ungeschriebenes)
    for (int satz = 1; satz <= satz_anzahl(speicher[u.speicher]); ++satz)
      if ((u.speicher != MATERIALIEN || benutzte_materialien[satz]) && u.betrifft(satz))
        auslassung(u.art, mit_satznamen(u, satz));
  auslassungen_melden("Nicht geschrieben");
}

}  // namespace korvex
