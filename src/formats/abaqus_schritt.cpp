/*
 * Reads the settings of the run from a deck into the parameter slots. abaqusstep2korvexberechnung
 * goes over the blocks once in deck order and hands them to the reader for their keyword:
 * *PARAMETER fields are looked up in deckparameter, procedure keywords in verfahren. When the
 * model at hand already has a step, the blocks are still read, so their faults are reported, but
 * the settings saved before the loop are put back. The keywords undone that way end up in one
 * message.
 */
#include "formats/abaqus_schritt.h"

#include <algorithm>
#include <span>
#include <string>
#include <vector>

#include "formats/abaqus_meldungen.h"
#include "formats/abaqus_namen.h"
#include "formats/abaqus_token.h"
#include "formats/abaqus_woerter.h"
#include "formats/lesemeldungen.h"
#include "model/anforderung.h"
#include "model/einstellungen.h"
#include "model/knoten.h"

namespace korvex {

namespace {

// Analysis kinds: what holds without data, and the slots that the data values fill in turn.
constexpr int startfrequenz = P_DAUER, endfrequenz = P_SCHRITTWEITE, iterationen = 119, bias = 120;
constexpr int kompressibilitaet = 329;  // keeps its value where none can be read
struct Vorgabe {
  int slot;
  float wert;
};
// The defaults are set first, then the data values fill the slots from the left. Unused entries
// are 0 in both arrays, so slot 0 cannot be named here.
struct Verfahren {
  std::string_view keyword;
  int berechnungsart;
  Vorgabe vorgaben[3];
  int slots[6];
};
// *RANDOM RESPONSE uses the slots of duration and step size for its start and end frequency. Slots
// without a default, such as P_SHIFT, keep what they held when the data leave them out.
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

void zahl_einlesen(const Deckparameter& p, const Deckstelle& stelle, std::string_view text) {
  float wert;
  int ganz = 0;
  if (p.art == PW_GANZZAHL) {
    deckganzzahl_lesen(stelle, text, &ganz);
    wert = static_cast<float>(ganz);
  } else if (!deckzahl_lesen(stelle, text, &wert) && p.slot == kompressibilitaet) {
    return;
  }
  // Both limits are allowed values; outside them the slot keeps its old value. An integer is
  // checked as a float but stored from ganz, so a large one loses no digits.
  if (wert < p.von || wert > p.bis)
    abaqus_fehler(p.fehler, stelle, text);
  else if (p.art == PW_GANZZAHL)
    parameter_schreiben(p.slot, ganz);
  else
    gleitparameter_schreiben(p.slot, wert);
}

void modale_daempfung_einlesen(const Deckparameter& p, const Deckstelle& stelle, std::string_view text) {
  // An amplitude of that name comes first; only otherwise is the text read as a number. The number
  // is stored as a negated float word, so that the sign tells the writer which of the two it has.
  if (const int amplitude = abaqusnummer_bestimmen(DECK_AMPLITUDE, text, stelle)) return parameter_schreiben(p.slot, amplitude);
  float wert;
  deckzahl_lesen(stelle, text, &wert);
  if (wert >= p.von)
    parameter_schreiben(p.slot, -float2integer(wert));
  else
    abaqus_fehler(p.fehler, stelle, text);
}

// A choice has a row for each of its values.
void auswahl_einlesen(const Deckparameter& erste, const Deckstelle& stelle, std::string_view text) {
  // A row fits when the text begins with the row's value, so where one value begins another, the
  // earlier row wins.
  for (const Deckparameter& p : deckparameter)
    if (p.slot == erste.slot && text.starts_with(parameterwert(p.name))) return parameter_schreiben(p.slot, p.wert);
  abaqus_fehler(erste.fehler, stelle, text);
}

void parameter_einlesen(int block) {
  const Deckzeile zeile = keywordzeile(block);
  for (std::string_view feld : parameterfelder(zeile)) {
    const std::string_view wert = parameterwert(feld);
    // A row's name is compared up to its equals sign and only as a beginning of the field, and the
    // first fitting row wins. A short name in front of a longer one that starts with it would take
    // its fields.
    const auto* p = std::ranges::find_if(
        deckparameter, [&](std::string_view name) { return feld.starts_with(name.substr(0, name.find('='))); },
        &Deckparameter::name);
    if (p == std::end(deckparameter))
      abaqus_fehler(-1, zeile, feld);
    else if (p->art == PW_SCHALTER)
      parameter_schreiben(p->slot, p->wert);
    else if (p->art == PW_BIT)
      parameter_schreiben(p->slot, parameter_lesen(p->slot) | p->wert);
    else if (p->art == PW_AUSWAHL)
      auswahl_einlesen(*p, zeile, wert);
    else if (p->art == PW_MODALE_DAEMPFUNG)
      modale_daempfung_einlesen(*p, zeile, wert);
    else
      zahl_einlesen(*p, zeile, wert);
  }
}

void verfahren_einlesen(int block, const Verfahren& v) {
  parameter_schreiben(P_BERECHNUNGSART, v.berechnungsart);
  const auto setzen = [](int slot, float wert) {
    // Counts are stored as integers, with the fraction cut: 10.7 becomes 10. Casting a float
    // beyond the int range is undefined in C++, hence the limits.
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
      // The position runs on across data lines and counts empty fields too, which keep their
      // default: an empty field and then 5 under *STATIC leave the step size at 1 and set the
      // duration to 5.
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
  // Static with duration 1 and step size 1 is also what a bare *STATIC sets, so these values alone
  // do not count as a step.
  return berechnungen_anzahl() > 0 || parameter_lesen(P_BERECHNUNGSART) != BERECHNUNG_STATISCH || gleitparameter(P_DAUER) != 1 ||
         gleitparameter(P_SCHRITTWEITE) != 1 || parameter_lesen(P_GEOMETRISCH_NICHTLINEAR);
}

void eigenen_schritt_melden(const std::vector<std::string>& verworfen) {
  if (verworfen.empty()) return;
  // The lambda holds its own copy of the list, so it does not depend on the caller's vector.
  lesemeldung_merken(false, [verworfen](Wortwahl wort) {
    std::string text(wort("das Modell behaelt seine Berechnungsparameter, nicht uebernommen: "));
    // The first entry is known by its address, not its text, so a keyword that occurs twice still
    // gets its comma.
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
  // This and the copy below must be taken before the loop, which changes the slots they look at.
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
    // Compared after each block, so that a change can be laid to its keyword. A block that sets
    // only what already holds is not listed.
    if (!behalten || std::ranges::equal(einstellungen, std::span(parameterfeld).subspan(erste_einstellung))) continue;
    std::ranges::copy(einstellungen, parameterfeld + erste_einstellung);
    verworfen.emplace_back(keyword);
  }
  eigenen_schritt_melden(verworfen);
}

}  // namespace korvex
