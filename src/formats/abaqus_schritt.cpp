#include "formats/abaqus_schritt.h"

#include <algorithm>
#include <limits>
#include <span>
#include <string>
#include <vector>

#include "formats/abaqus_meldungen.h"
#include "formats/abaqus_namen.h"
#include "formats/abaqus_token.h"
#include "formats/lesemeldungen.h"
#include "model/anforderung.h"
#include "model/einstellungen.h"
#include "model/knoten.h"

namespace korvex {

namespace {

// Analysis kinds: what holds without data, and the slots that the data values fill in turn.
constexpr int startfrequenz = P_DAUER, endfrequenz = P_SCHRITTWEITE, iterationen = 119, bias = 120;
struct Vorgabe {
  int slot;
  float wert;
};
struct Verfahren {
  std::string_view keyword;
  int berechnungsart;
  Vorgabe vorgaben[3];
  int slots[6];
};
constexpr Verfahren verfahren[] = {
    {"*STATIC", BERECHNUNG_STATISCH, {{P_DAUER, 1}, {P_SCHRITTWEITE, 1}}, {P_SCHRITTWEITE, P_DAUER}},
    {"*DYNAMIC", BERECHNUNG_DYNAMISCH, {{P_DAUER, 1}, {P_SCHRITTWEITE, 1}}, {P_SCHRITTWEITE, P_DAUER}},
    {"*FREQUENCY", BERECHNUNG_EIGENWERTE, {{P_EIGENWERTE, 10}}, {P_EIGENWERTE, P_SHIFT}},
    {"*MODAL DYNAMIC",
     BERECHNUNG_MODAL_DYNAMISCH,
     {{P_DAUER, 1}, {P_SCHRITTWEITE, 1}, {P_EIGENWERTE, 10}},
     {P_SCHRITTWEITE, P_DAUER, P_EIGENWERTE, P_SHIFT}},
    {"*RANDOM RESPONSE",
     BERECHNUNG_RANDOM_RESPONSE,
     {{startfrequenz, 0}, {endfrequenz, 1}, {P_EIGENWERTE, 10}},
     {startfrequenz, endfrequenz, P_EIGENWERTE, iterationen, bias, P_SHIFT}},
};

// Fields of *PARAMETER that hold a number.
constexpr float unendlich = std::numeric_limits<float>::infinity();
constexpr float positiv = std::numeric_limits<float>::denorm_min();
struct Zahlparameter {
  std::string_view name;
  int slot;
  bool ganzzahl;
  float von, bis;
  int fehler;
};
constexpr Zahlparameter zahlparameter[] = {
    {"ITERATION", P_ITERATIONEN, true, 1, unendlich, 90102},
    {"CG-ITERATION", P_CG_ITERATIONEN, true, 1, unendlich, 90103},
    {"CG-TOLERANCE", P_CG_TOLERANZ, false, positiv, unendlich, 90104},
    {"CG-DYNAMIC-TOLERANCE", P_CG_TOLERANZ_DYNAMIK, false, 0, unendlich, 90105},
    {"RELAXATION VELOCITY", 311, false, positiv, unendlich, 90118},
    {"RELAXATION PRESSURE", 312, false, positiv, unendlich, 90107},
    {"RELAXATION TURBULE", 313, false, positiv, unendlich, 90108},
    {"RELAXATION DISPLACEMENT", P_VERSCHIEBUNGSRELAXATION, false, positiv, unendlich, 90109},
    {"RELAXATION SURFACE", 315, false, 0, unendlich, 90110},
    {"CONTACT ITERATION", P_KONTAKTITERATIONEN, true, 1, unendlich, 90119},
    {"CHARACTERISTIC VELOCITY", 316, false, positiv, unendlich, 90120},
    {"CHARACTERISTIC LENGTH", 317, false, positiv, unendlich, 90111},
    {"CHARACTERISTIC DENSITY", 318, false, positiv, unendlich, 90115},
    {"CONTINUITY REINFORCEMENT", 326, false, positiv, unendlich, 90112},
    {"REINITIALISATION ITERATION", 303, true, 0, unendlich, 90114},
    {"NUMERICAL DAMPING", P_NUMERISCHE_DAEMPFUNG, false, 0.5f, 1, 90113},
    {"MASS RAYLEIGH DAMPING", P_RAYLEIGH_MASSE, false, -unendlich, unendlich, 0},
    {"STIFFNESS RAYLEIGH DAMPING", P_RAYLEIGH_STEIFIGKEIT, false, -unendlich, unendlich, 0},
};

// Fields that name a choice, by the first characters of the value.
struct Wahlparameter {
  std::string_view name, wert;
  int slot, zahl, fehler;
};
constexpr Wahlparameter wahlparameter[] = {
    {"TURBULENCE", "NO", 301, 0, 90101},
    {"TURBULENCE", "K-EP", 301, 2, 90101},
    {"TURBULENCE", "SST", 301, 2, 90101},
    {"PRECONDITIONING", "ILU", P_GLEICHUNGSLOESER, 1, 90106},
    {"PRECONDITIONING", "DIRECT", P_GLEICHUNGSLOESER, 2, 90106},
};

// Fields that only switch something on. The bits of slot 324 add up.
struct Schalter {
  std::string_view name;
  int slot, wert;
};
// clang-format off
constexpr Schalter schalter[] = {
    {"NONLINEAR STRAIN", P_GEOMETRISCH_NICHTLINEAR, 1}, {"BDF2", 107, 2},         {"BDF3", 107, 3},
    {"FSI MESH", P_FSI_NETZ_AUSGEBEN, 1},         {"NO FSI FORCE", 324, 1}, {"NO FSI DISPLACEMENT", 324, 2},
    {"FREE SURFACE", 302, 1},     {"LOADCASES", P_LASTFAELLE, 1},    {"PYRAMID NO CONDENSATION", 129, 1},
};
// clang-format on

template <class Tabelle>
auto* eintrag_suchen(const Tabelle& tabelle, std::string_view feld) {
  const auto* e = std::find_if(std::begin(tabelle), std::end(tabelle), [&](const auto& x) { return feld.starts_with(x.name); });
  return e == std::end(tabelle) ? nullptr : e;
}

void zahl_einlesen(const Zahlparameter& p, const Deckstelle& stelle, std::string_view text) {
  float wert;
  int ganz = 0;
  if (p.ganzzahl) {
    deckganzzahl_lesen(stelle, text, &ganz);
    wert = static_cast<float>(ganz);
  } else {
    deckzahl_lesen(stelle, text, &wert);
  }
  if (wert < p.von || wert > p.bis)
    abaqus_fehler(p.fehler, stelle, text);
  else if (p.ganzzahl)
    parameter_schreiben(p.slot, ganz);
  else
    gleitparameter_schreiben(p.slot, wert);
}

void wahl_einlesen(std::string_view name, int fehler, const Deckstelle& stelle, std::string_view text) {
  for (const Wahlparameter& p : wahlparameter)
    if (p.name == name && text.starts_with(p.wert)) return parameter_schreiben(p.slot, p.zahl);
  abaqus_fehler(fehler, stelle, text);
}

void schalter_setzen(const Schalter& s) { parameter_schreiben(s.slot, s.slot == 324 ? parameter_lesen(324) | s.wert : s.wert); }

void modale_daempfung_einlesen(const Deckstelle& stelle, std::string_view text) {
  if (const int amplitude = abaqusnummer_bestimmen(DECK_AMPLITUDE, text, stelle))
    return parameter_schreiben(P_MODALE_DAEMPFUNG, amplitude);
  float wert;
  deckzahl_lesen(stelle, text, &wert);
  if (wert > 0)
    parameter_schreiben(P_MODALE_DAEMPFUNG, -float2integer(wert));
  else
    abaqus_fehler(90117, stelle, text);
}

void parameter_einlesen(int block) {
  const Deckzeile zeile = keywordzeile(block);
  for (std::string_view feld : parameterfelder(zeile)) {
    const std::string_view wert = parameterwert(feld);
    if (const auto* zahl = eintrag_suchen(zahlparameter, feld)) {
      zahl_einlesen(*zahl, zeile, wert);
    } else if (const auto* wahl = eintrag_suchen(wahlparameter, feld)) {
      wahl_einlesen(wahl->name, wahl->fehler, zeile, wert);
    } else if (const auto* s = eintrag_suchen(schalter, feld)) {
      schalter_setzen(*s);
    } else if (feld.starts_with("MODAL DAMPIN")) {
      modale_daempfung_einlesen(zeile, wert);
    } else if (feld.starts_with("ARTIFICAL COMPRESSIBILITY")) {
      float zahlwert;
      if (deckzahl_lesen(zeile, wert, &zahlwert)) gleitparameter_schreiben(329, zahlwert);
    } else {
      abaqus_fehler(-1, zeile, feld);
    }
  }
}

void verfahren_einlesen(int block, const Verfahren& v) {
  parameter_schreiben(P_BERECHNUNGSART, v.berechnungsart);
  const auto setzen = [](int slot, float wert) {
    if (slot == P_EIGENWERTE || slot == iterationen)
      parameter_schreiben(slot, static_cast<int>(std::clamp(wert, -1e9f, 1e9f)));
    else
      gleitparameter_schreiben(slot, wert);
  };
  for (const Vorgabe& vorgabe : v.vorgaben)
    if (vorgabe.slot) setzen(vorgabe.slot, vorgabe.wert);

  std::size_t i = 0;
  Deckzeile zeile = keywordzeile(block);
  for (const std::string_view feld : parameterfelder(zeile)) abaqus_fehler(-1, zeile, feld);
  while (datenzeile_lesen(zeile)) {
    for (std::string_view feld : zeile.felder) {
      const int slot = i < std::size(v.slots) ? v.slots[i] : 0;
      ++i;
      if (feld.empty()) continue;
      if (slot == 0) {
        abaqus_fehler(-1, zeile, feld);
        continue;
      }
      float wert;
      deckzahl_lesen(zeile, feld, &wert);
      setzen(slot, wert);
    }
  }
}

// Other programs write NLGEOM here, and compute another model with it.
void schrittparameter_melden(const Deckzeile& zeile) {
  for (const std::string_view feld : parameterfelder(zeile))
    if (!feld.starts_with("NLGEOM"))
      abaqus_fehler(-1, zeile, feld);
    else if (grossbuchstaben(parameterwert(feld)) != "NO")
      abaqus_fehler(-90001, zeile, feld);
}

// What a run does is set from here on; in front of it stand counts and the state of the program.
constexpr int erste_einstellung = P_KNOTENSORTIERUNG;

// The model at hand has requests for output, or is computed otherwise than a new one.
bool modell_hat_schritt() {
  if (knoten_anzahl() == 0) return false;  // an empty one
  return berechnungen_anzahl() > 0 || parameter_lesen(P_BERECHNUNGSART) != BERECHNUNG_STATISCH || gleitparameter(P_DAUER) != 1 ||
         gleitparameter(P_SCHRITTWEITE) != 1 || parameter_lesen(P_GEOMETRISCH_NICHTLINEAR);
}

void eigenen_schritt_melden(const std::vector<std::string>& verworfen) {
  if (verworfen.empty()) return;
  lesemeldung_merken(false, [verworfen](Wortwahl wort) {
    std::string text(wort("das Modell behaelt seine Berechnungsparameter, nicht uebernommen: "));
    for (const std::string& keyword : verworfen) text += (&keyword == &verworfen.front() ? "" : ", ") + keyword;
    return text;
  });
}

// Only one of each is allowed.
void schrittgrenze_einlesen(int block, bool& gelesen, int fehler) {
  const Deckzeile zeile = keywordzeile(block);
  schrittparameter_melden(zeile);
  if (gelesen) abaqus_fehler(fehler, zeile);
  gelesen = true;
  abaqusblock_erledigt(block);
}

}  // namespace

// A deck that is added to a model brings its step only where there is none.
void abaqusstep2korvexberechnung() {
  bool step = false, end_step = false;
  const bool behalten = modell_hat_schritt();
  const std::vector<int> einstellungen(parameterfeld + erste_einstellung, std::end(parameterfeld));
  std::vector<std::string> verworfen;
  for (int block = 1; block <= abaqusblock_anzahl(); ++block) {
    const std::string_view keyword = abaquskeyword(block);
    if (keyword == "*STEP") schrittgrenze_einlesen(block, step, 90001);
    if (keyword == "*END STEP") schrittgrenze_einlesen(block, end_step, 90002);
    if (keyword == "*PARAMETER") parameter_einlesen(block);
    for (const Verfahren& v : verfahren)
      if (keyword == v.keyword) verfahren_einlesen(block, v);
    if (!behalten || std::ranges::equal(einstellungen, std::span(parameterfeld).subspan(erste_einstellung))) continue;
    std::ranges::copy(einstellungen, parameterfeld + erste_einstellung);
    verworfen.emplace_back(keyword);
  }
  eigenen_schritt_melden(verworfen);
}

}  // namespace korvex
