// Words of the keyword deck that stand for a number in the model. Reader and writer look into the same tables:
//
//   wort_der_zahl(physiknamen, PHYSIK_FLUID) == "FLUID";
//   zahl_des_wortes(physiknamen, "FLUID") == PHYSIK_FLUID;   // 0 = no such word
#pragma once

#include <algorithm>
#include <span>
#include <string_view>

#include "model/anforderung.h"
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
