// The parameter block: 1000 numbered int slots that hold every setting and the state of the run.
// It is the first 4000 bytes of the model file, so the numbers never change.
//
//   parameter_schreiben(P_FEHLER, 0);
//   schrittweite() == gleitparameter(103);   // most slots have a named accessor: model/einstellungen.h
#pragma once

#include <cassert>

#include "model/text.h"

namespace korvex {

constexpr int parameteranzahl = 1000;

// Slots that code addresses by number; the others are known by their accessor.
enum Parameternummer {
  P_DEBUG = 2,  // 0 off, 2 into the run log, 99 into <base>.bug, 999 into the partner's file
  P_FEHLER = 3,
  P_WARNUNGEN = 4,
  P_DATEIVERSION = 9,
  P_PROZESSE = 10,
  P_PROZESSNUMMER = 11,
  P_PREPOST = 20,      // 1 while the interface runs
  P_SPEICHER_GB = 23,  // budget of the direct solver, 0 = chosen from the free memory
  P_KNOTENSORTIERUNG = 90,
  P_GLEICHUNGSLOESER = 91,
  P_STAPELLAUF = 100,  // 2 in a run started with INPUT=
  P_BERECHNUNGSART = 101,
  P_DAUER = 102,
  P_SCHRITTWEITE = 103,
  P_EIGENWERTE = 104,
  P_GEOMETRISCH_NICHTLINEAR = 106,
  P_STUETZSTELLEN = 119,  // of a random response, between two natural frequencies
  P_STUETZSTELLENBIAS = 120,
  P_SHIFT = 121,
  P_INERTIARELIEF = 122,
  P_PLASTISCH_KONVERGIERT = 123,
  P_PLASTISCH_NICHT_KONVERGIERT = 124,
  P_RECHENDAUER = 130,  // to 136, see Rechendauer
  P_ITERATIONEN = 306,
  P_CG_ITERATIONEN = 307,
  P_CG_TOLERANZ = 308,
  P_CG_TOLERANZ_DYNAMIK = 309,
  P_VERSCHIEBUNGSRELAXATION = 314,
  P_TEMPERATUR_DEFINIERT = 321,
  P_FSI_KOPPLUNG = 322,
  P_FSI_NETZ_AUSGEBEN = 323,
  P_WANDDRUCKKRAFT = 325,
  P_NUMERISCHE_DAEMPFUNG = 327,  // 0.5 = none
  P_VERFEINERUNGEN = 328,
  P_TOPOLOGIEOPTIMIERUNG = 331,
  P_RADIUSOPTIMIERUNG = 332,
  P_ROTATION = 341,  // axis + 10 x amplitude record
  P_ROTATIONSGESCHWINDIGKEIT = 342,
  P_VORGEGEBENE_VERSCHIEBUNGEN = 343,
  P_KONTAKTITERATIONEN = 406,
  P_LASTFAELLE = 410,  // 1: each step is a load case and starts from rest
  P_RAYLEIGH_MASSE = 411,
  P_RAYLEIGH_STEIFIGKEIT = 412,
  P_MODALE_DAEMPFUNG = 413,  // > 0: amplitude record, < 0: minus the bits of a constant
  P_MATRIXAUSGABE = 421,
  P_DIALOG = 700,
  P_UNGESPEICHERT = 701,
};

// Kinds of analysis, in slot 101. From the eigenvalues on the run solves for mode shapes.
enum Berechnungsart {
  BERECHNUNG_STATISCH = 1,
  BERECHNUNG_DYNAMISCH = 101,
  BERECHNUNG_EIGENWERTE = 201,
  BERECHNUNG_MODAL_DYNAMISCH = 301,
  BERECHNUNG_RANDOM_RESPONSE = 302,
};

// Seconds of the run, added up where they are spent.
enum Rechendauer { ZEIT_GESAMT, ZEIT_DATEIEN, ZEIT_VORBEREITUNG, ZEIT_AUFBAU, ZEIT_SCHUR, ZEIT_ZERLEGUNG, ZEIT_LOESUNG };

extern int parameterfeld[parameteranzahl];

inline int parameter_lesen(int slot) {
  assert(slot >= 0 && slot < parameteranzahl);
  return parameterfeld[slot];
}
inline void parameter_schreiben(int slot, int wert) {
  assert(slot >= 0 && slot < parameteranzahl);
  parameterfeld[slot] = wert;
}
inline float gleitparameter(int slot) { return integer2float(parameter_lesen(slot)); }
inline void gleitparameter_schreiben(int slot, float wert) { parameter_schreiben(slot, float2integer(wert)); }
inline float* rechendauer_lesen(int i) { return reinterpret_cast<float*>(&parameterfeld[P_RECHENDAUER + i]); }

void parameter_initialisieren();
void parameter_loeschen();
void FEMfarben_initialisieren();

[[noreturn]] void fehlender_arbeitsspeicher(int code);

// Offered, and not called yet.
int parameter_initialisiert();
void Tolvarefarben_initialisieren();

}  // namespace korvex
