#include "formats/abaqus_schreiben_schritt.h"

#include <algorithm>

#include "formats/abaqus_anforderungen.h"
#include "model/anforderung.h"
#include "model/einstellungen.h"
#include "model/element.h"
#include "model/knoten.h"
#include "model/randbedingung.h"

namespace korvex {

namespace {

constexpr int werte_je_zeile = 7, properties_je_zeile = 5;

// ---- *PARAMETER

enum Wertart { OHNE_WERT, GANZZAHL, GLEITZAHL };

bool ungleich(int wort, int vorgabe) { return wort != vorgabe; }
bool gleich(int wort, int stellung) { return wort == stellung; }
bool enthaelt(int wort, int bits) { return wort & bits; }
constexpr int w(float x) { return std::bit_cast<int>(x); }

// A setting is written when its slot fulfils the condition. A new line begins where the number changes.
struct Einstellung {
  int zeile;
  std::string_view name;
  int slot;
  bool (*bedingung)(int wort, int vergleich);
  int vergleich;
  Wertart art = OHNE_WERT;
};
constexpr Einstellung einstellungen[] = {
    {1, "TURBULENCE=K-EPS", 301, ungleich, 0},
    {2, "ITERATION", 306, ungleich, 1, GANZZAHL},
    {3, "PRECONDITIONING=ILU", 91, gleich, 1},
    {3, "PRECONDITIONING=DIRECT", 91, gleich, 2},
    {4, "CG-ITERATION", 307, ungleich, 0, GANZZAHL},
    {4, "CONTACT ITERATION", 406, ungleich, 0, GANZZAHL},
    {4, "CG-TOLERANCE", 308, ungleich, w(0.0001f), GLEITZAHL},
    {4, "CG-DYNAMIC-TOLERANCE", 309, ungleich, 0, GLEITZAHL},
    {5, "RELAXATION VELOCITY", 311, ungleich, w(1), GLEITZAHL},
    {5, "RELAXATION PRESSURE", 312, ungleich, w(1), GLEITZAHL},
    {5, "RELAXATION TURBULENCE", 313, ungleich, w(1), GLEITZAHL},
    {6, "RELAXATION DISPLACEMENT", 314, ungleich, w(1), GLEITZAHL},
    {7, "RELAXATION SURFACE", 315, ungleich, w(1), GLEITZAHL},
    {8, "CHARACTERISTIC VELOCITY", 316, ungleich, w(1), GLEITZAHL},
    {8, "CHARACTERISTIC LENGTH", 317, ungleich, w(1), GLEITZAHL},
    {8, "CHARACTERISTIC DENSITY", 318, ungleich, w(1000), GLEITZAHL},
    {9, "CONTINUITY REINFORCEMENT", 326, ungleich, 0, GLEITZAHL},
    {10, "ARTIFICAL COMPRESSIBILITY", 329, ungleich, 0, GLEITZAHL},
    {11, "NUMERICAL DAMPING", 327, ungleich, w(0.5f), GLEITZAHL},
    {12, "MASS RAYLEIGH DAMPING", 411, ungleich, 0, GLEITZAHL},
    {13, "STIFFNESS RAYLEIGH DAMPING", 412, ungleich, 0, GLEITZAHL},
    {14, "FREE SURFACE", 302, ungleich, 0},
    {15, "REINITIALISATION ITERATION", 303, ungleich, 10, GANZZAHL},
    {16, "FSI MESH", 323, ungleich, 0},
    {17, "NONLINEAR STRAIN", 106, ungleich, 0},
    {18, "BDF2", 107, gleich, 2},
    {18, "BDF3", 107, gleich, 3},
    {19, "NO FSI FORCE", 324, enthaelt, 1},
    {20, "NO FSI DISPLACEMENT", 324, enthaelt, 2},
    {21, "LOADCASES", 410, ungleich, 0},
    {22, "PYRAMID NO CONDENSATION", 129, ungleich, 0},
};

}  // namespace

}  // namespace korvex
