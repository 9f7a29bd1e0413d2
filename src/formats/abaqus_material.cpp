#include "formats/abaqus_material.h"

#include <algorithm>
#include <cmath>
#include <string>
#include <vector>

#include "elements/materialwerte.h"
#include "formats/abaqus_meldungen.h"
#include "formats/abaqus_namen.h"
#include "formats/abaqus_token.h"
#include "model/koordinatensystem.h"
#include "model/material.h"
#include "model/text.h"
#include "model/vektor.h"

namespace korvex {

namespace {

// ---- *ORIENTATION

void orientation_einlesen(int block) {
  Deckzeile zeile = keywordzeile(block);
  const auto [name] = parameter_einlesen(zeile, {"NAME"}, 70001, -70001);
  if (!name) abaqus_fehler(70001, zeile, zeile.felder.back());

  float achsen[9] = {};
  if (datenzeile_lesen(zeile)) {
    for (std::size_t i = 0; i < zeile.felder.size(); ++i) {
      if (i < std::size(achsen))
        deckzahl_lesen(zeile, zeile.felder[i], &achsen[i]);
      else
        abaqus_fehler(-70001, zeile, zeile.felder[i]);
    }
    if (zeile.felder.size() % 3) abaqus_fehler(ANGABEN_FEHLEN, zeile, zahlentext(achsen));
  }
  while (datenzeile_lesen(zeile)) {  // other programs turn the axes once more here: "3, 45."
    float winkel = 0;
    if (zeile.felder.size() > 1) deckzahl_lesen(zeile, zeile.felder[1], &winkel);
    abaqus_fehler(winkel == 0 ? -1 : 3, zeile, zeile.felder.back());
  }
  if (laenge(kreuzprodukt(vektor(achsen), vektor(achsen + 3))) == 0) {  // they span no plane
    char text[recordpuffer];
    floatfeld_ausgeben(1, 6, achsen, text);
    return abaqus_fehler(70001, zeile, text);
  }
  if (!name) return;
  int werte[10] = {9};
  for (int i = 0; i < 9; ++i) werte[i + 1] = float2integer(achsen[i]);
  koordinatensystem_schreiben(*name, werte);
}

// ---- Material tables

void querkontraktion(float nu, float e1, float e2, const Deckstelle& stelle) {
  if (!querkontraktion_moeglich(nu, e1, e2)) abaqus_fehler(60107, stelle, nu);
}

// Checks of a row; `vorige` is null in the first one. A failed check names the value.
void isotrop_pruefen(const float* w, const float*, const Deckstelle& stelle) {
  groesser_null(w[0], 60104, stelle);
  if (w[1] < -1 || w[1] > 0.5f) abaqus_fehler(60105, stelle, w[1]);
}

void lamina_pruefen(const float* w, const float*, const Deckstelle& stelle) {
  groesser_null(w[0], 60104, stelle);
  groesser_null(w[1], 60104, stelle);
  querkontraktion(w[2], w[0], w[1], stelle);
}

void orthotrop_pruefen(const float* w, const float*, const Deckstelle& stelle) {
  const float e1 = w[0], e2 = w[1], e3 = w[2], nu12 = w[3], nu13 = w[4], nu23 = w[5];
  for (int i = 0; i < 3; ++i) groesser_null(w[i], 60104, stelle);
  querkontraktion(nu12, e1, e2, stelle);
  querkontraktion(nu13, e1, e3, stelle);
  querkontraktion(nu23, e2, e3, stelle);
  if (orthotrope_reserve(w) < 0) abaqus_fehler(60109, stelle, nu23);
  for (int i = 6; i < 9; ++i) groesser_null(w[i], 60108, stelle);
}

void neohooke_pruefen(const float* w, const float*, const Deckstelle& stelle) {
  groesser_null(w[0], 60123, stelle);
  groesser_null(w[1], 60124, stelle);
}

void dichte_pruefen(const float* w, const float*, const Deckstelle& stelle) { groesser_null(w[0], 60202, stelle); }
void viskositaet_pruefen(const float* w, const float*, const Deckstelle& stelle) { groesser_null(w[0], 60402, stelle); }
void waermekapazitaet_pruefen(const float* w, const float*, const Deckstelle& stelle) { groesser_null(w[0], 60702, stelle); }
void permeabilitaet_pruefen(const float* w, const float*, const Deckstelle& stelle) { groesser_null(w[0], 60505, stelle); }
void permeabilitaeten_pruefen(const float* w, const float*, const Deckstelle& stelle) {
  for (int i = 0; i < 3; ++i) groesser_null(w[i], 60505, stelle);
}

// Rows of one temperature form a curve that starts at plastic strain 0.
void fliesskurve_pruefen(const float* w, const float* vorige, const Deckstelle& stelle) {
  const float spannung = w[0], dehnung = w[1], temperatur = w[2];
  groesser_null(spannung, 60802, stelle);
  if (dehnung < 0) abaqus_fehler(60803, stelle, dehnung);
  if (!vorige) {
    if (dehnung != 0) abaqus_fehler(60804, stelle, dehnung);
  } else if (std::abs(temperatur - vorige[2]) > 1e-4f) {
    if (dehnung != 0) abaqus_fehler(60806, stelle, temperatur);
  } else if (dehnung < vorige[1]) {
    abaqus_fehler(60805, stelle, dehnung);
  }
}

// One law or table: its name as a parameter value, the mark in the value block, the length of a row, whose last value
// is the temperature.
struct Gesetz {
  std::string_view name;
  int kennung, breite;
  void (*pruefen)(const float* werte, const float* vorige, const Deckstelle& stelle);
};

struct Materialkeyword {
  std::string_view keyword;
  std::size_t vergleich;       // so many characters make it a keyword of the material ...
  bool ganz;                   // ... which is read only when it is written in full
  int gruppe, wertblock;       // of each group a material has one
  std::string_view parameter;  // names the law
  Gesetz gesetze[3];           // the first one holds without the parameter

  int doppelt = TYP_DOPPELT, unbekannt = TYP_UNBEKANNT;  // what is said of the parameter
};

// In the order in which a deck is written. It is read by groups.
// clang-format off
constexpr Materialkeyword materialkeywords[] = {
    {"*ELASTIC", 8, true, 1, MATERIAL_ELASTIZITAET, "TYPE",
     {{"ISOTROPIC", ISOTROP, 3, isotrop_pruefen},
      {"LAMINA", LAMINA, 7, lamina_pruefen},
      {"ENGINEERING CONSTANTS", INGENIEURKONSTANTEN, 10, orthotrop_pruefen}}},
    {"*HYPERELASTIC", 8, true, 1, MATERIAL_ELASTIZITAET, "NEO HOOKE", {{"NEO HOOKE", NEO_HOOKE, 3, neohooke_pruefen}}},
    {"*PLASTIC", 8, false, 8, MATERIAL_PLASTIZITAET, "HARDENING",
     {{"ISOTROPIC", ISOTROPE_VERFESTIGUNG, 3, fliesskurve_pruefen}, {"KINEMATIC", KINEMATISCHE_VERFESTIGUNG, 3, nullptr}},
     60812, 60811},
    {"*DENSITY", 8, true, 2, MATERIAL_DICHTE, "", {{"", 1, 2, dichte_pruefen}}},
    {"*EXPANSION", 10, false, 3, MATERIAL_AUSDEHNUNG, "TYPE", {{"ISO", 1, 2, nullptr}, {"ORTHO", 2, 4, nullptr}}},
    {"*VISCOSITY", 9, false, 4, MATERIAL_PLASTIZITAET, "", {{"", VISKOSITAET, 2, viskositaet_pruefen}}},
    {"*PERMEABILITY", 12, false, 5, MATERIAL_PERMEABILITAET, "TYPE",
     {{"ISO", 1, 2, permeabilitaet_pruefen}, {"ORTHO", 2, 4, permeabilitaeten_pruefen}}},
    {"*CONDUCTIVITY", 13, false, 6, MATERIAL_WAERMELEITUNG, "TYPE", {{"ISO", 1, 2, nullptr}, {"ORTHO", 2, 4, nullptr}}},
    {"*SPECIFIC HEAT", 14, false, 7, MATERIAL_WAERMEKAPAZITAET, "", {{"", 1, 2, waermekapazitaet_pruefen}}},
};
// clang-format on
constexpr int gruppenanzahl = std::ranges::max(materialkeywords, {}, &Materialkeyword::gruppe).gruppe;

const Materialkeyword* materialkeyword_bestimmen(std::string_view keyword) {
  for (const Materialkeyword& m : materialkeywords)
    if (keyword.starts_with(m.keyword.substr(0, m.vergleich))) return &m;
  return nullptr;
}

// The law that the keyword line names; null when its name is unknown.
const Gesetz* gesetz_bestimmen(const Materialkeyword& m, const Deckzeile& zeile) {
  if (m.parameter == m.gesetze[0].name)  // the law stands there without a name of its own: another one, or more terms of it
    for (const std::string_view feld : parameterfelder(zeile))
      if (!feld.starts_with(m.parameter) && (feld.find('=') == std::string_view::npos || feld.starts_with("N="))) {
        abaqus_fehler(m.unbekannt, zeile, feld);
        return nullptr;
      }
  std::optional<std::string_view> wert;
  const std::span<const std::string_view> namen(&m.parameter, m.parameter.empty() ? 0 : 1);
  parameter_einlesen(zeile, namen, &wert, m.doppelt);
  if (!wert || !m.gesetze[1].breite) return &m.gesetze[0];
  const std::string name = grossbuchstaben(*wert);
  for (const Gesetz& g : m.gesetze)
    if (g.breite && g.name == name) return &g;
  abaqus_fehler(m.unbekannt, zeile, *wert);
  return nullptr;
}

// Puts the fields of a line behind the first `anfang` values of a row; what stands beyond the row is not needed. The answer is
// how many constants were given: without those that are left out, and without the temperature.
int werte_einlesen(const Deckzeile& zeile, int anfang, int breite, float* werte) {
  int konstanten = 0;
  for (std::string_view feld : zeile.felder) {
    float wert;
    if (anfang >= breite)
      abaqus_fehler(-1, zeile, feld);
    else if (!feld.empty() && deckzahl_lesen(zeile, feld, &wert))
      werte[anfang] = wert;
    konstanten += !feld.empty() && anfang < breite - 1;
    ++anfang;
  }
  return konstanten;
}

// What was left out counts as 0.
void konstanten_melden(const Gesetz& gesetz, const Deckstelle& stelle, const float* werte, int gegeben) {
  if (gesetz.pruefen == isotrop_pruefen && gegeben == 1) return abaqus_fehler(-60106, stelle);  // a truss needs no more
  abaqus_fehler(ANGABEN_FEHLEN, stelle, zahlentext(std::span(werte, gesetz.breite - 1)));
}

// {n, kind of law, row by row}
void materialtabelle_einlesen(int block, const Materialkeyword& m) {
  Deckzeile zeile = keywordzeile(block);
  const Gesetz* gesetz = gesetz_bestimmen(m, zeile);
  if (!gesetz) return;
  const int breite = gesetz->breite;
  const bool fliesskurven = m.keyword == "*PLASTIC";  // one for each temperature
  const Deckstelle kopf = zeile;

  std::vector<float> tabelle;
  while (datenzeile_lesen(zeile)) {
    const std::size_t reihe = tabelle.size();
    tabelle.resize(reihe + static_cast<std::size_t>(breite));
    float* werte = &tabelle[reihe];
    const float* vorige = reihe ? werte - breite : nullptr;
    werte[breite - 1] = keine_temperatur;

    const Deckstelle stelle = zeile;
    int gelesen = static_cast<int>(zeile.felder.size()), konstanten = werte_einlesen(zeile, 0, breite, werte);
    // Nine constants and a temperature need two lines in most decks.
    if (breite == 10 && gelesen < 9 && datenzeile_lesen(zeile)) {
      konstanten += werte_einlesen(zeile, gelesen, breite, werte);
      gelesen += static_cast<int>(zeile.felder.size());
    }
    if (konstanten < breite - 1 && !(fliesskurven && !vorige))  // a curve begins without plastic strain
      konstanten_melden(*gesetz, stelle, werte, konstanten);
    // Behind a single row, or behind a curve without a temperature, nobody gives one: it is what stands behind a decimal comma.
    const bool ohne_temperatur = vorige ? fliesskurven && tabelle[breite - 1] == keine_temperatur : zeile.folgend.empty();
    if (const std::size_t n = zeile.felder.size(); gelesen == breite && ohne_temperatur && n > 1 && dezimalkomma(zeile, n - 2))
      abaqus_fehler(DEZIMALKOMMA, stelle, zeile.felder[n - 2], zeile.felder[n - 1]);

    if (gesetz->pruefen) gesetz->pruefen(werte, vorige, stelle);
    if (fliesskurven || !vorige) continue;
    // Behind the first row, none counts as 0. Of two rows for one temperature that nobody has given neither holds, unless they
    // are the same.
    float& temperatur = werte[breite - 1];
    const float davor = vorige[breite - 1];
    const bool ohne = temperatur == keine_temperatur, wiederholt = std::equal(vorige, vorige + breite - 1, werte);
    if (ohne) temperatur = 0;
    if (temperatur < davor || (ohne && !wiederholt && (davor == keine_temperatur || davor == 0)))
      abaqus_fehler(TEMPERATUR_FAELLT, stelle, temperatur);
  }
  if (tabelle.empty()) return abaqus_fehler(DATEN_FEHLEN, kopf);

  std::vector<int> block_werte = {static_cast<int>(tabelle.size()) + 1, gesetz->kennung};
  for (float wert : tabelle) block_werte.push_back(float2integer(wert));
  materialwerte_schreiben(m.wertblock, block_werte.data());
}

// ---- *MATERIAL

// The blocks behind *MATERIAL up to the first that is no keyword of a material; blocks already read do not count.
int materialende_bestimmen(int block) {
  int ende = block + 1;
  while (ende <= abaqusblock_anzahl() && (abaquskeyword(ende).empty() || materialkeyword_bestimmen(abaquskeyword(ende)))) ++ende;
  return ende;
}

void material_einlesen(int block) {
  Deckzeile zeile = keywordzeile(block);
  const Deckstelle stelle = zeile;
  const auto [wert] = parameter_einlesen(zeile, {"NAME"});
  if (!wert) abaqus_fehler(60001, stelle);
  const std::string name(wert.value_or(""));
  if (wert && abaqusname_vergeben(DECK_MATERIAL, name)) abaqus_fehler(60002, stelle, name);
  if (datenzeile_lesen(zeile)) abaqus_fehler(-1, zeile, zeile.felder[0]);
  abaqusblock_erledigt(block);
  material_schreiben(name);

  const int ende = materialende_bestimmen(block);
  for (int gruppe = 1; gruppe <= gruppenanzahl; ++gruppe) {
    bool gelesen = false;
    for (int i = block + 1; i < ende; ++i) {
      const std::string_view keyword = abaquskeyword(i);
      const Materialkeyword* m = materialkeyword_bestimmen(keyword);
      if (!m || m->gruppe != gruppe || (m->ganz && keyword != m->keyword)) continue;
      if (gelesen)
        abaqus_fehler(gruppe == 1 ? -60101 : TABELLE_DOPPELT, {stelle.code, keyword.substr(1)}, name);
      else
        materialtabelle_einlesen(i, *m);
      gelesen = true;
      abaqusblock_erledigt(i);
    }
  }
}

}  // namespace

void abaqusorientation_einlesen() {
  for (int block : abaqusbloecke("*ORIENTATION")) orientation_einlesen(block);
}

void abaqusmaterial_einlesen() {
  for (int block : abaqusbloecke("*MATERIAL")) material_einlesen(block);
}

std::vector<Materialtabelle> materialtabellen(int material) {
  std::vector<Materialtabelle> tabellen;
  for (const Materialkeyword& m : materialkeywords) {
    const int* werte = materialwerte_lesen(material, m.wertblock);
    const bool geschrieben = std::ranges::count(tabellen, werte, &Materialtabelle::werte) > 0;  // under another keyword
    const bool einzige =
        m.parameter.empty() && std::ranges::count(materialkeywords, m.wertblock, &Materialkeyword::wertblock) == 1;
    for (const Gesetz& g : m.gesetze)
      if (werte && !geschrieben && g.breite && (einzige || g.kennung == werte[1]))  // a single one whatever its mark says
        tabellen.push_back({m.keyword, m.parameter, g.name, g.breite, werte});
  }
  return tabellen;
}

}  // namespace korvex
