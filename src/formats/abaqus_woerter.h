// Words of the keyword deck that stand for a number in the model. Reader and writer look into the same tables:
//
//   wort_der_zahl(physiknamen, PHYSIK_FLUID) == "FLUID";
//   zahl_des_wortes(physiknamen, "FLUID") == PHYSIK_FLUID;   // 0 = no such word
#pragma once

#include <algorithm>
#include <bit>
#include <limits>
#include <span>
#include <string_view>

#include "model/anforderung.h"
#include "model/parameter.h"
#include "model/property.h"

namespace korvex {

struct Deckwort {
  std::string_view wort;
  int zahl;
};
constexpr int zahl_des_wortes(std::span<const Deckwort> tabelle, std::string_view wort) {
  const auto zeile = std::ranges::find(tabelle, wort, &Deckwort::wort);
  return zeile == tabelle.end() ? 0 : zeile->zahl;
}
constexpr std::string_view wort_der_zahl(std::span<const Deckwort> tabelle, int zahl) {
  const auto zeile = std::ranges::find(tabelle, zahl, &Deckwort::zahl);
  return zeile == tabelle.end() ? std::string_view() : zeile->wort;
}

// Every keyword of the deck, each explained in docs/deck.md. K_GELESEN: its reader marks the block as done; K_ANFANG: likewise,
// and it may be longer; K_BLEIBT: its blocks stay when they have been read.
enum Keywordart { K_GELESEN, K_ANFANG, K_BLEIBT };
struct Deckkeyword {
  std::string_view name;
  Keywordart art = K_GELESEN;
};
// clang-format off
inline constexpr Deckkeyword deckkeywords[] = {
    {"*HEADING", K_BLEIBT}, {"*STEP"}, {"*END STEP"}, {"*PARAMETER", K_BLEIBT},
    {"*STATIC", K_BLEIBT}, {"*DYNAMIC", K_BLEIBT}, {"*FREQUENCY", K_BLEIBT}, {"*MODAL DYNAMIC", K_BLEIBT}, {"*RANDOM RESPONSE", K_BLEIBT},
    {"*ORIENTATION", K_BLEIBT}, {"*MATERIAL"}, {"*ELASTIC"}, {"*HYPERELASTIC"}, {"*DENSITY"}, {"*EXPANSIO", K_ANFANG},
    {"*VISCOSIT", K_ANFANG}, {"*PERMEABILIT", K_ANFANG}, {"*CONDUCTIVITY", K_ANFANG}, {"*SPECIFIC HEAT", K_ANFANG}, {"*PLASTIC", K_ANFANG},
    {"*BEAM SECTION"}, {"*SHELL SECTION"}, {"*SHELL GENERAL SECTION"}, {"*SOLID SECTION"}, {"*MASS"},
    {"*SECTION PHYSICS", K_BLEIBT}, {"*SECTION ROTATION", K_BLEIBT}, {"*SECTION REFINEMENT"},
    {"*SYSTEM", K_BLEIBT}, {"*NODE"}, {"*NSET"}, {"*ELEMENT"}, {"*ELSET"},
    {"*COUPLING"}, {"*KINEMATIC", K_ANFANG}, {"*DISTRIBUTING", K_ANFANG}, {"*TRANSLATIO", K_ANFANG}, {"*ROTATION", K_ANFANG},
    {"*SURFACE", K_BLEIBT}, {"*TIE"}, {"*EQUATION", K_BLEIBT}, {"*CONTACT"}, {"*CFSI"}, {"*INERTIA RELIEF"},
    {"*AMPLITUDE"}, {"*BOUNDARY"}, {"*FSI NODE"}, {"*MOVING INTERFACE"}, {"*CLOAD"}, {"*DLOAD"}, {"*DWALL"}, {"*TEMPERATURE"},
    {"*TOPOLOGY OPTIMIZATION"}, {"*RADIUS OPTIMIZATION"}, {"*NODE FILE"}, {"*NODE PRINT"}, {"*EL FILE"}, {"*EL PRINT"},
    {"*OBSERVATION"}, {"*RESTART"}, {"*ELEMENT MATRIX OUTPUT"}, {"*TEXTURE"}, {"*TEXEL"}};
// clang-format on

constexpr float positiv = std::numeric_limits<float>::denorm_min(), unendlich = std::numeric_limits<float>::infinity();

// The words of *PARAMETER, in the order in which they are written; those of one line share a keyword, and 0 are only read.
enum Parameterart { PW_SCHALTER, PW_BIT, PW_AUSWAHL, PW_GANZZAHL, PW_GLEITZAHL, PW_MODALE_DAEMPFUNG };
struct Deckparameter {
  int zeile;
  Parameterart art;
  std::string_view name;
  int slot;
  int wert;  // that the word sets. Of numbers what holds without the word; of floats their bits
  int fehler = 0;
  float von = -unendlich, bis = unendlich;
  std::string_view ende = {};  // of the word, which the reader does without
};
constexpr int parameterbits(float wert) { return std::bit_cast<int>(wert); }
// clang-format off
inline constexpr Deckparameter deckparameter[] = {
    {0, PW_AUSWAHL, "TURBULENCE=NO", 301, 0, 90101},
    {0, PW_AUSWAHL, "TURBULENCE=SST", 301, 2, 90101},
    {1, PW_AUSWAHL, "TURBULENCE=K-EP", 301, 2, 90101, 0, 0, "S"},
    {2, PW_GANZZAHL, "ITERATION", P_ITERATIONEN, 1, 90102, 1},
    {3, PW_AUSWAHL, "PRECONDITIONING=ILU", P_GLEICHUNGSLOESER, 1, 90106},
    {3, PW_AUSWAHL, "PRECONDITIONING=DIRECT", P_GLEICHUNGSLOESER, 2, 90106},
    {4, PW_GANZZAHL, "CG-ITERATION", P_CG_ITERATIONEN, 0, 90103, 1},
    {4, PW_GANZZAHL, "CONTACT ITERATION", P_KONTAKTITERATIONEN, 0, 90119, 1},
    {4, PW_GLEITZAHL, "CG-TOLERANCE", P_CG_TOLERANZ, parameterbits(0.0001f), 90104, positiv},
    {4, PW_GLEITZAHL, "CG-DYNAMIC-TOLERANCE", P_CG_TOLERANZ_DYNAMIK, 0, 90105, 0},
    {5, PW_GLEITZAHL, "RELAXATION VELOCITY", 311, parameterbits(1), 90118, positiv},
    {5, PW_GLEITZAHL, "RELAXATION PRESSURE", 312, parameterbits(1), 90107, positiv},
    {5, PW_GLEITZAHL, "RELAXATION TURBULE", 313, parameterbits(1), 90108, positiv, unendlich, "NCE"},
    {6, PW_GLEITZAHL, "RELAXATION DISPLACEMENT", P_VERSCHIEBUNGSRELAXATION, parameterbits(1), 90109, positiv},
    {7, PW_GLEITZAHL, "RELAXATION SURFACE", 315, parameterbits(1), 90110, 0},
    {8, PW_GLEITZAHL, "CHARACTERISTIC VELOCITY", 316, parameterbits(1), 90120, positiv},
    {8, PW_GLEITZAHL, "CHARACTERISTIC LENGTH", 317, parameterbits(1), 90111, positiv},
    {8, PW_GLEITZAHL, "CHARACTERISTIC DENSITY", 318, parameterbits(1000), 90115, positiv},
    {9, PW_GLEITZAHL, "CONTINUITY REINFORCEMENT", 326, 0, 90112, positiv},
    {10, PW_GLEITZAHL, "ARTIFICAL COMPRESSIBILITY", 329, 0},
    {11, PW_GLEITZAHL, "NUMERICAL DAMPING", P_NUMERISCHE_DAEMPFUNG, parameterbits(0.5f), 90113, 0.5f, 1},
    {12, PW_GLEITZAHL, "MASS RAYLEIGH DAMPING", P_RAYLEIGH_MASSE, 0},
    {13, PW_GLEITZAHL, "STIFFNESS RAYLEIGH DAMPING", P_RAYLEIGH_STEIFIGKEIT, 0},
    {14, PW_MODALE_DAEMPFUNG, "MODAL DAMPIN", P_MODALE_DAEMPFUNG, 0, 90117, positiv, unendlich, "G"},
    {15, PW_SCHALTER, "FREE SURFACE", 302, 1},
    {16, PW_GANZZAHL, "REINITIALISATION ITERATION", 303, 10, 90114, 0},
    {17, PW_SCHALTER, "FSI MESH", P_FSI_NETZ_AUSGEBEN, 1},
    {18, PW_SCHALTER, "NONLINEAR STRAIN", P_GEOMETRISCH_NICHTLINEAR, 1},
    {19, PW_SCHALTER, "BDF2", 107, 2},
    {19, PW_SCHALTER, "BDF3", 107, 3},
    {20, PW_BIT, "NO FSI FORCE", 324, 1},
    {21, PW_BIT, "NO FSI DISPLACEMENT", 324, 2},
    {22, PW_SCHALTER, "LOADCASES", P_LASTFAELLE, 1},
    {23, PW_SCHALTER, "PYRAMID NO CONDENSATION", 129, 1}};
// clang-format on

// *BEAM SECTION, SECTION=
inline constexpr Deckwort querschnittsnamen[] = {
    {"GENERAL", QUERSCHNITT_ALLGEMEIN}, {"CIRC", QUERSCHNITT_KREIS}, {"PIPE", QUERSCHNITT_ROHR}};

// *SECTION PHYSICS, TYPE=. What covers two kinds stands before them.
inline constexpr Deckwort physiknamen[] = {{"STRUCTURE AND TEMPERATURE", PHYSIK_STRUKTUR | PHYSIK_TEMPERATUR},
                                           {"FLUID AND TEMPERATURE", PHYSIK_FLUID | PHYSIK_TEMPERATUR},
                                           {"STRUCTURE", PHYSIK_STRUKTUR},
                                           {"FLUID", PHYSIK_FLUID},
                                           {"TEMPERATURE", PHYSIK_TEMPERATUR}};
constexpr int alle_physiken = PHYSIK_STRUKTUR | PHYSIK_FLUID | PHYSIK_TEMPERATUR;

// *MOVING INTERFACE: what is handed over
inline constexpr Deckwort gleitgroessen[] = {{"VELOCITY", 1}, {"PRESSURE", 2}, {"ALL", 3}};

// Output requests, and the bits of their quantities
inline constexpr Deckwort ausgabekeywords[] = {{"*NODE FILE", B_KNOTENDATEI},
                                               {"*NODE PRINT", B_KNOTENPROTOKOLL},
                                               {"*EL FILE", B_ELEMENTDATEI},
                                               {"*EL PRINT", B_ELEMENTPROTOKOLL}};
inline constexpr Deckwort knotengroessen[] = {
    {"U", 1 << KG_VERSCHIEBUNG},   {"NT", 1 << KG_TEMPERATUR},  {"FL", 1 << KG_STROEMUNG},
    {"PZ", 1 << KG_PROZESS},       {"RF", 1 << KG_REAKTION},    {"V", 1 << KG_GESCHWINDIGKEIT},
    {"A", 1 << KG_BESCHLEUNIGUNG}, {"SF", 1 << KG_FLUIDANTEIL}, {"OP", 1 << KG_OPTIMIERUNGSDICHTE},
    {"ROT", 1 << KG_ROTATION},     {"NS", 1 << KG_SPANNUNG},    {"CF", 1 << KG_KONTAKT}};
inline constexpr Deckwort elementgroessen[] = {{"S", 1 << EG_SPANNUNG}, {"RA", 1 << EG_BALKENRADIUS}};
inline constexpr Deckwort ausgabepositionen[] = {{"CENTROIDAL", 1}, {"NODES", 2}, {"INTEGRATION POINTS", 3}};

// *OBSERVATION, TYPE=. Nodes of shells count from 11.
inline constexpr Deckwort beobachtungsgroessen[] = {{"DISP", 1}, {"STRESS", 2}, {"MISES", 3}, {"PRINCIPAL", 4}};

}  // namespace korvex
