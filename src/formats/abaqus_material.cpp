#include "formats/abaqus_material.h"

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
  if (!name) abaqus_fehler(70001, zeile.code, zeile.felder.back());

  float achsen[9] = {};
  if (datenzeile_lesen(zeile)) {
    for (std::size_t i = 0; i < zeile.felder.size(); ++i) {
      if (i < std::size(achsen))
        deckzahl_lesen(zeile.code, zeile.felder[i], &achsen[i]);
      else
        abaqus_fehler(-70001, zeile.code, zeile.felder[i]);
    }
  }
  while (datenzeile_lesen(zeile)) {  // other programs turn the axes once more here: "3, 45."
    float winkel = 0;
    if (zeile.felder.size() > 1) deckzahl_lesen(zeile.code, zeile.felder[1], &winkel);
    abaqus_fehler(winkel == 0 ? -1 : 3, zeile.code, zeile.felder.back());
  }
  if (laenge(kreuzprodukt(vektor(achsen), vektor(achsen + 3))) == 0) {  // they span no plane
    char text[recordpuffer];
    floatfeld_ausgeben(1, 6, achsen, text);
    return abaqus_fehler(70001, zeile.code, text);
  }
  if (!name) return;
  int werte[10] = {9};
  for (int i = 0; i < 9; ++i) werte[i + 1] = float2integer(achsen[i]);
  koordinatensystem_schreiben(*name, werte);
}

// ---- Material tables

// Poisson's ratio nu12 has to stay below sqrt(E1 / E2).
void querkontraktion(float nu, float e1, float e2, int code) {
  const double verhaeltnis = std::abs(static_cast<double>(e1)) / std::abs(static_cast<double>(e2));
  if (nu > std::sqrt(verhaeltnis)) abaqus_fehler(60107, code, nu);
}

// Checks of a row; `vorige` is null in the first one. A failed check names the value.
void isotrop_pruefen(const float* w, const float*, int code) {
  groesser_null(w[0], 60104, code);
  if (w[1] < -1 || w[1] > 0.5f) abaqus_fehler(60105, code, w[1]);
}

void lamina_pruefen(const float* w, const float*, int code) {
  groesser_null(w[0], 60104, code);
  groesser_null(w[1], 60104, code);
  querkontraktion(w[2], w[0], w[1], code);
}

void orthotrop_pruefen(const float* w, const float*, int code) {
  const float e1 = w[0], e2 = w[1], e3 = w[2], nu12 = w[3], nu13 = w[4], nu23 = w[5];
  for (int i = 0; i < 3; ++i) groesser_null(w[i], 60104, code);
  querkontraktion(nu12, e1, e2, code);
  querkontraktion(nu13, e1, e3, code);
  querkontraktion(nu23, e2, e3, code);
  const float stabil =
      1 - nu12 * nu12 * e2 / e1 - nu13 * nu13 * e3 / e1 - nu23 * nu23 * e3 / e2 - 2 * nu12 * nu13 * nu23 * e3 / e1;
  if (stabil < 0) abaqus_fehler(60109, code, nu23);
  for (int i = 6; i < 9; ++i) groesser_null(w[i], 60108, code);
}

void neohooke_pruefen(const float* w, const float*, int code) {
  groesser_null(w[0], 60123, code);
  groesser_null(w[1], 60124, code);
}

void dichte_pruefen(const float* w, const float*, int code) { groesser_null(w[0], 60202, code); }
void viskositaet_pruefen(const float* w, const float*, int code) { groesser_null(w[0], 60402, code); }
void waermekapazitaet_pruefen(const float* w, const float*, int code) { groesser_null(w[0], 60702, code); }
void permeabilitaet_pruefen(const float* w, const float*, int code) { groesser_null(w[0], 60505, code); }
void permeabilitaeten_pruefen(const float* w, const float*, int code) {
  for (int i = 0; i < 3; ++i) groesser_null(w[i], 60505, code);
}

// Rows of one temperature form a curve that starts at plastic strain 0.
void fliesskurve_pruefen(const float* w, const float* vorige, int code) {
  const float spannung = w[0], dehnung = w[1], temperatur = w[2];
  groesser_null(spannung, 60802, code);
  if (dehnung < 0) abaqus_fehler(60803, code, dehnung);
  if (!vorige) {
    if (dehnung != 0) abaqus_fehler(60804, code, dehnung);
  } else if (std::abs(temperatur - vorige[2]) > 1e-4f) {
    if (dehnung != 0) abaqus_fehler(60806, code, temperatur);
  } else if (dehnung < vorige[1]) {
    abaqus_fehler(60805, code, dehnung);
  }
}

// One law or table: its name as a parameter value, the mark in the value block, the length of a row, whose last value
// is the temperature.
struct Gesetz {
  std::string_view name;
  int kennung, breite;
  void (*pruefen)(const float* werte, const float* vorige, int code);
};

struct Materialkeyword {
  std::string_view keyword;
  std::size_t vergleich;       // so many characters make it a keyword of the material ...
  bool ganz;                   // ... which is read only when it is written in full
  int gruppe, wertblock;       // of each group a material has one
  std::string_view parameter;  // names the law
  Gesetz gesetze[3];           // the first one holds without the parameter
  // messages: unknown parameter, repeated, law unknown, no data, temperature falls, second block of the group
  int unbekannt, doppelt, kein_gesetz, keine_daten, temperatur, mehrfach;
};

// clang-format off
constexpr Materialkeyword materialkeywords[] = {
    {"*ELASTIC", 8, true, 1, MATERIAL_ELASTIZITAET, "TYPE",
     {{"ISOTROPIC", ISOTROP, 3, isotrop_pruefen},
      {"LAMINA", LAMINA, 7, lamina_pruefen},
      {"ENGINEERING CONSTANTS", INGENIEURKONSTANTEN, 10, orthotrop_pruefen}},
     -60102, 60102, 60101, 60103, 60106, -60101},
    {"*HYPERELASTIC", 8, true, 1, MATERIAL_ELASTIZITAET, "NEO HOOKE", {{"NEO HOOKE", NEO_HOOKE, 3, neohooke_pruefen}},
     -60121, 60121, 0, 60122, 60125, -60101},
    {"*DENSITY", 8, true, 2, MATERIAL_DICHTE, "", {{"", 1, 2, dichte_pruefen}}, -60202, 0, 0, 60201, 60203, -60201},
    {"*EXPANSION", 10, false, 3, MATERIAL_AUSDEHNUNG, "TYPE", {{"ISO", 1, 2, nullptr}, {"ORTHO", 2, 4, nullptr}},
     -60302, 60302, 60301, 60303, 60304, -60301},
    {"*VISCOSITY", 9, false, 4, MATERIAL_PLASTIZITAET, "", {{"", VISKOSITAET, 2, viskositaet_pruefen}},
     -60402, 0, 0, 60401, 60403, -60401},
    {"*PERMEABILITY", 12, false, 5, MATERIAL_PERMEABILITAET, "TYPE",
     {{"ISO", 1, 2, permeabilitaet_pruefen}, {"ORTHO", 2, 4, permeabilitaeten_pruefen}},
     -60502, 60502, 60501, 60503, 60504, -60501},
    {"*CONDUCTIVITY", 13, false, 6, MATERIAL_WAERMELEITUNG, "TYPE", {{"ISO", 1, 2, nullptr}, {"ORTHO", 2, 4, nullptr}},
     -60602, 60602, 60601, 60603, 60604, -60601},
    {"*SPECIFIC HEAT", 14, false, 7, MATERIAL_WAERMEKAPAZITAET, "", {{"", 1, 2, waermekapazitaet_pruefen}},
     -60702, 0, 0, 60701, 60703, -60701},
    {"*PLASTIC", 8, false, 8, MATERIAL_PLASTIZITAET, "HARDENING",
     {{"ISOTROPIC", ISOTROPE_VERFESTIGUNG, 3, fliesskurve_pruefen}, {"KINEMATIC", KINEMATISCHE_VERFESTIGUNG, 3, nullptr}},
     -60801, 60812, 60811, 60801, 0, -60802},
};
// clang-format on
constexpr int gruppenanzahl = 8;

const Materialkeyword* materialkeyword_bestimmen(std::string_view keyword) {
  for (const Materialkeyword& m : materialkeywords)
    if (keyword.starts_with(m.keyword.substr(0, m.vergleich))) return &m;
  return nullptr;
}

// The law that the keyword line names; null when its name is unknown.
const Gesetz* gesetz_bestimmen(const Materialkeyword& m, const Deckzeile& zeile) {
  std::optional<std::string_view> wert;
  const std::span<const std::string_view> namen(&m.parameter, m.parameter.empty() ? 0 : 1);
  parameter_einlesen(zeile, namen, m.doppelt, m.unbekannt, &wert);
  if (!wert || !m.kein_gesetz) return &m.gesetze[0];
  const std::string name = grossbuchstaben(*wert);
  for (const Gesetz& g : m.gesetze)
    if (g.kennung && g.name == name) return &g;
  abaqus_fehler(m.kein_gesetz, zeile.code, *wert);
  return nullptr;
}

// Puts the fields of a line behind the first `anfang` values of a row; what stands beyond the row is not needed.
void werte_einlesen(const Deckzeile& zeile, int anfang, int breite, float* werte) {
  for (std::string_view feld : zeile.felder) {
    float wert;
    if (anfang >= breite)
      abaqus_fehler(-1, zeile.code, feld);
    else if (!feld.empty() && deckzahl_lesen(zeile.code, feld, &wert))
      werte[anfang] = wert;
    ++anfang;
  }
}

// {n, kind of law, row by row}
void materialtabelle_einlesen(int block, const Materialkeyword& m) {
  Deckzeile zeile = keywordzeile(block);
  const Gesetz* gesetz = gesetz_bestimmen(m, zeile);
  if (!gesetz) return;
  const int breite = gesetz->breite;
  const int keywordcode = zeile.code;

  std::vector<float> tabelle;
  while (datenzeile_lesen(zeile)) {
    const std::size_t reihe = tabelle.size();
    tabelle.resize(reihe + static_cast<std::size_t>(breite));
    float* werte = &tabelle[reihe];
    const float* vorige = reihe ? werte - breite : nullptr;
    if (!vorige || m.keyword == "*PLASTIC") werte[breite - 1] = keine_temperatur;

    const int code = zeile.code;
    const int gelesen = static_cast<int>(zeile.felder.size());
    werte_einlesen(zeile, 0, breite, werte);
    // Nine constants and a temperature need two lines in most decks.
    if (breite == 10 && gelesen < 9 && datenzeile_lesen(zeile)) werte_einlesen(zeile, gelesen, breite, werte);

    if (gesetz->pruefen) gesetz->pruefen(werte, vorige, code);
    const float temperatur = werte[breite - 1], davor = vorige ? vorige[breite - 1] : keine_temperatur;
    if (m.temperatur && temperatur < davor) abaqus_fehler(m.temperatur, code, temperatur);
  }
  if (tabelle.empty()) return abaqus_fehler(m.keine_daten, keywordcode);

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
  const int code = zeile.code;
  const auto [wert] = parameter_einlesen(zeile, {"NAME"}, 60003, -60001);
  if (!wert) abaqus_fehler(60001, code);
  const std::string name = abaqus_doppelname(DECK_MATERIAL, wert.value_or(""));
  if (wert && abaqusnummer_bestimmen(DECK_MATERIAL, name)) abaqus_fehler(60002, code, name);
  if (datenzeile_lesen(zeile)) abaqus_fehler(-1, zeile.code, zeile.felder[0]);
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
        abaqus_fehler(m->mehrfach, code, name);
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

}  // namespace korvex
