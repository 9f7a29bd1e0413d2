/*
 * Reads amplitudes, supports, loads, wall conditions and temperatures from the deck and writes
 * them as condition records. The public functions each give a table of keywords to bloecke_lesen,
 * which walks through the deck once and calls the matching reader for each block. Such a reader
 * takes the parameters of the keyword line, then fills one Satz line by line and stores it
 * whenever target and place are known. Because the Satz lives as long as the block, a short line
 * inherits what earlier ones have set. Face loads take a detour through seitenlast_speichern,
 * since the stored elements may have other faces than those in the deck.
 */
#include "formats/abaqus_lasten.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <string>
#include <vector>

#include "formats/abaqus_elemente.h"
#include "formats/abaqus_fremdwoerter.h"
#include "formats/abaqus_meldungen.h"
#include "formats/abaqus_namen.h"
#include "formats/abaqus_pyramiden.h"
#include "formats/abaqus_token.h"
#include "formats/abaqus_woerter.h"
#include "model/einstellungen.h"
#include "model/element.h"
#include "model/nummernkarte.h"
#include "model/randbedingungsziele.h"
#include "model/topologie.h"

namespace korvex {

namespace {

// A condition record while it is filled: {n, type, target, ...}. What a data line does not set stays from the line before.
using Satz = std::array<int, 8>;

// The first word tells how many follow, so a record may be shorter than the array: a 5 means that
// the last two words don't count.
void satz_speichern(const Satz& satz) { randbedingungen_schreiben(satz.data()); }

// What differs between node and element targets, so that ziel_bestimmen can serve both. nummern is
// a reference to the global map and therefore shows its current state.
struct Zielart {
  Decknamen sets;
  const Nummernkarte& nummern;
  int nummer_fehlt, set_fehlt;
};

const Zielart knoten_oder_set = {DECK_KNOTENSET, interne_knotennummer, KNOTEN_FEHLT, KNOTENSET_FEHLT};
const Zielart element_oder_set = {DECK_ELEMENTSET, interne_elementnummer, ELEMENT_FEHLT, ELEMENTSET_FEHLT};

// Digits name a node or element, anything else a set. 0 = not there.
int ziel_bestimmen(const Zielart& art, const Deckzeile& zeile) {
  // The sign tells the two apart in the record: a positive target is an internal number, a
  // negative one a set. Callers test for 0 before they store.
  const std::string_view feld = zeile.felder[0];
  // A sign or a decimal point is no digit either, so "-5" and "5.0" are looked up as names of
  // sets.
  if (std::any_of(feld.begin(), feld.end(), [](char c) { return c < '0' || c > '9'; })) {
    const int set = abaqusnummer_bestimmen(art.sets, feld, zeile);
    if (!set) abaqus_fehler(art.set_fehlt, zeile, feld);
    return -set;
  }
  int nummer = 0;
  deckganzzahl_lesen(zeile, feld, &nummer);
  if (!art.nummern[nummer]) abaqus_fehler(art.nummer_fehlt, zeile, feld);
  return art.nummern[nummer];
}

// A missing name and an unknown one both give 0, the second after a report. The caller goes on,
// and its records then carry no amplitude.
int amplitude_bestimmen(const std::optional<std::string_view>& name, const Deckstelle& stelle, int fehler = AMPLITUDE_FEHLT) {
  if (!name) return 0;
  const int amplitude = abaqusnummer_bestimmen(DECK_AMPLITUDE, *name, stelle);
  if (!amplitude) abaqus_fehler(fehler, stelle, *name);
  return amplitude;
}

// Stores the bits of a float in an int word. The word is overwritten even if the field can't be
// read, so a caller that cares has to look at the result.
bool zahl_lesen(const Deckzeile& zeile, std::size_t feld, int* wort) {
  float wert = 0;
  const bool gelesen = deckzahl_lesen(zeile, zeile.felder[feld], &wert);
  *wort = float2integer(wert);
  return gelesen;
}

// Expects the index of the first field that has no meaning; a shorter line reports nothing.
void ueberzaehlige_melden(const Deckzeile& zeile, std::size_t ab) {
  for (std::size_t i = ab; i < zeile.felder.size(); ++i) abaqus_fehler(ANGABE_UEBERZAEHLIG, zeile, zeile.felder[i]);
}

// The value at the end of a line. Without one that of the line before counts.
void letzten_wert_lesen(const Deckzeile& zeile, std::size_t feld, int* wort) {
  if (zeile.felder.size() > feld)
    zahl_lesen(zeile, feld, wort);
  else
    abaqus_fehler(ANGABEN_FEHLEN, zeile, integer2float(*wort));
  ueberzaehlige_melden(zeile, feld + 1);
}

// Blocks of several keywords in the order in which they stand in the deck.
struct Leser {
  std::string_view keyword;
  void (*lesen)(Deckzeile& zeile);
};
template <std::size_t n>
void bloecke_lesen(const Leser (&leser)[n]) {
  for (int block = 1; block <= abaqusblock_anzahl(); ++block) {
    // The whole keyword has to match, unlike the entries of a keyword line, for which the
    // beginning is enough.
    const auto passend = std::ranges::find(leser, abaquskeyword(block), &Leser::keyword);
    if (passend == std::end(leser)) continue;
    Deckzeile zeile = keywordzeile(block);
    passend->lesen(zeile);
    abaqusblock_erledigt(block);
  }
}

// ---- *AMPLITUDE

int amplitudentyp_bestimmen(const std::optional<std::string_view>& definition, const Deckstelle& stelle) {
  // A table is both the default and the fallback after an unknown word, so the data lines are read
  // in any case.
  if (!definition) return AMPLITUDE_TABELLE;
  const std::string wort = grossbuchstaben(*definition);
  if (wort.starts_with("PERIODIC")) return AMPLITUDE_FOURIER;
  if (!wort.starts_with("TABULAR")) abaqus_fehler(80602, stelle, *definition);
  return AMPLITUDE_TABELLE;
}

// Collects times and values in one flat row, so a pair may be split over two lines. A field that
// can't be read keeps its place too; otherwise times and values would change roles behind it.
void tabelle_einlesen(Deckzeile& zeile, std::vector<float>& werte) {
  while (datenzeile_lesen(zeile))
    for (const std::string_view feld : zeile.felder) {
      deckzahl_lesen(zeile, feld, &werte.emplace_back());
      const std::size_t n = werte.size();
      // An odd count means that the newest number is a time, and the one before it lies two places
      // back. With 0, 0, 1, 5, 1 the fifth number is compared with the third: 1 is not above 1 and
      // is reported.
      if (n >= 3 && n % 2 == 1 && !(werte[n - 3] < werte[n - 1])) abaqus_fehler(80604, zeile, feld);
    }
  if (werte.size() < 2)
    abaqus_fehler(80605, zeile);
  else if (werte.size() % 2)
    abaqus_fehler(80607, zeile, zahltext(werte.back()));
}

// First the number of terms, then frequency, start time, constant and the pairs of coefficients; three words stay spare.
void fourierreihe_einlesen(Deckzeile& zeile, std::vector<float>& werte) {
  // The very first number fixes the size of the row, and the rest fill it from the front. Lines
  // have no meaning of their own here, so the series may be broken anywhere.
  constexpr int groesste_anzahl = 1000000;
  std::size_t naechster = 0;
  bool anzahl_gelesen = false;
  while (datenzeile_lesen(zeile))
    for (const std::string_view feld : zeile.felder) {
      float wert = 0;
      deckzahl_lesen(zeile, feld, &wert);
      if (!anzahl_gelesen) {
        // Negative, huge and NaN counts become 0 before the cast, which bounds the memory that a
        // deck can ask for.
        const float terme = wert >= 0 && wert <= groesste_anzahl ? wert : 0;
        // Two terms give 10 words: three for frequency, start and constant, four coefficients and
        // the three spare ones. Coefficients that the deck leaves out stay 0.
        werte.assign(static_cast<std::size_t>(2 * terme + 6), 0.f);
        anzahl_gelesen = true;
      } else if (naechster < werte.size()) {
        werte[naechster++] = wert;
      } else {
        abaqus_fehler(-80602, zeile, feld);
      }
    }
  if (!anzahl_gelesen) werte.assign(6, 0.f);
  // Six words mean that there is no term, and with a constant of 0 as well the amplitude would be
  // zero throughout.
  if (werte.size() == 6 && werte[2] == 0) abaqus_fehler(80606, zeile);
}

// Keeps the place of the keyword line in kopf, because reading the data lines moves zeile on. The
// amplitude is written even after errors, without a name if the deck gives none.
void amplitude_einlesen(Deckzeile& zeile) {
  const Deckstelle kopf = zeile;
  std::optional<std::string_view> name, definition;
  for (const std::string_view feld : parameterfelder(zeile)) {
    const bool ist_name = feld.starts_with("NAME");
    if (!ist_name && !feld.starts_with("DEFINITION")) {
      const bool absolut = grossbuchstaben(feld) == "VALUE=ABSOLUTE";
      abaqus_fehler(fremde_angabe_aendert_das_modell("*AMPLITUDE", feld) ? 3 : absolut ? -80603 : EINTRAG_UNBEKANNT, kopf, feld);
      continue;
    }
    // Both entries share the code below. The first one counts; a second is reported and its value
    // is not used.
    std::optional<std::string_view>& ziel = ist_name ? name : definition;
    if (ziel)
      abaqus_fehler(ist_name ? EINTRAG_DOPPELT : 80602, kopf, feld);
    else
      ziel = parameterwert(feld);
  }
  const int typ = amplitudentyp_bestimmen(definition, kopf);
  if (!name) abaqus_fehler(80603, kopf);

  std::vector<float> werte;
  (typ == AMPLITUDE_TABELLE ? tabelle_einlesen : fourierreihe_einlesen)(zeile, werte);
  amplitude_schreiben(typ, werte, name.value_or(""));
}

// ---- *BOUNDARY

int randtyp_bestimmen(const std::optional<std::string_view>& wort, const Deckstelle& stelle) {
  constexpr std::pair<std::string_view, int> typen[] = {
      {"DISPLACEMENT", R_VERSCHIEBUNG}, {"ROTATION", R_ZYLINDERLAGERUNG}, {"FLUID", R_FLUID}, {"TEMPERATURE", R_TEMPERATUR}};
  // Displacement is the default and also the fallback after an unknown word.
  if (!wort) return R_VERSCHIEBUNG;
  const std::string gross = grossbuchstaben(*wort);
  for (const auto& [name, typ] : typen)
    if (gross.starts_with(name)) return typ;
  abaqus_fehler(80001, stelle, *wort);
  return R_VERSCHIEBUNG;
}

// The upper limit for the degrees of freedom in a data line. A flow has 6, with turbulence 8, with
// a free surface alone 7 and with both 9.
int groesster_freiheitsgrad(int typ) {
  if (typ == R_TEMPERATUR) return 1;
  return typ == R_FLUID ? 6 + (turbulenz() ? 2 : 0) + (freie_oberflaeche() ? 1 : 0) : 6;
}

// {7, type, target, axis, 0, x, y, z}
void drehlager_einlesen(Deckzeile& zeile, Satz& satz) {
  if (zeile.felder.size() > 1) {
    float achse = 0;
    // A line that gives an axis starts with a new point at the origin, so coordinates left out
    // count as 0. A line with nothing but its target keeps axis and point of the line before.
    if (deckzahl_lesen(zeile, zeile.felder[1], &achse)) satz[RW_WERT] = satz[RW_WERT + 1] = satz[RW_WERT + 2] = 0;
    // The axis is read as a float, so "2.0" is as good as "2"; the cast cuts off decimals, and
    // below 4 that leaves 3 at most.
    if (achse >= 1 && achse < 4)
      satz[RW_STELLE] = static_cast<int>(achse);
    else
      abaqus_fehler(80009, zeile, zeile.felder[1]);
  }
  // Fields 2 to 4 are x, y and z and go to the words 5 to 7.
  for (std::size_t i = 2; i < std::min<std::size_t>(zeile.felder.size(), 5); ++i) zahl_lesen(zeile, i, &satz[i + 3]);
  ueberzaehlige_melden(zeile, 5);
  if (satz[RW_ZIEL]) satz_speichern(satz);
}

// First and last degree of freedom of a line; 0 = not given or out of range.
int freiheitsgrad_lesen(const Deckzeile& zeile, std::size_t feld, int grenze, int fehler) {
  int grad = 0;
  // A field that isn't there gives 0 without a report; the caller decides whether that is an
  // error.
  if (zeile.felder.size() <= feld) return 0;
  deckganzzahl_lesen(zeile, zeile.felder[feld], &grad);
  if (grad >= 1 && grad <= grenze) return grad;
  abaqus_fehler(fehler, zeile, zeile.felder[feld], std::to_string(grenze));
  return 0;
}

// {5, type, target, mask, amplitude, value}
void freiheitsgrade_einlesen(const Deckzeile& zeile, Satz& satz) {
  const std::vector<std::string_view>& f = zeile.felder;
  satz[RW_WERT] = 0;  // whoever gives none holds the node, also below a line that moves one
  // ENCASTRE replaces the range of degrees: 63 has the bits of all six. It is known in capitals or
  // in small letters throughout, and only for displacements.
  if (satz[RW_TYP] == R_VERSCHIEBUNG && f.size() > 1 && (f[1].starts_with("ENCASTRE") || f[1].starts_with("encastre"))) {
    satz[RW_STELLE] = 63;
    ueberzaehlige_melden(zeile, 2);
  } else {
    const int grenze = groesster_freiheitsgrad(satz[RW_TYP]);
    const int erster = freiheitsgrad_lesen(zeile, 1, grenze, 80005), letzter = freiheitsgrad_lesen(zeile, 2, grenze, 80006);
    if (f.size() > 3) zahl_lesen(zeile, 3, &satz[RW_WERT]);
    ueberzaehlige_melden(zeile, 4);
    // For "5, 1, 3" the mask is 8 - 1 = 7. If both ends are left out, both are 0, nothing is
    // reported and the mask of the line before holds on. A first degree without a last one is
    // reported.
    if (letzter < erster)
      abaqus_fehler(80007, zeile);
    else if (erster)
      satz[RW_STELLE] = (1 << letzter) - (1 << (erster - 1));
  }
  // Without a target or a mask there is nothing to hold. The flag for temperatures is set below
  // this test, so it needs a record that was really written.
  if (!satz[RW_ZIEL] || !satz[RW_STELLE]) return;
  satz_speichern(satz);
  if (satz[RW_TYP] == R_TEMPERATUR) parameter_schreiben(P_TEMPERATUR_DEFINIERT, 1);
}

// The Satz is made once per block, so mask and axis pass from line to line while the target is
// read anew for each.
void boundary_einlesen(Deckzeile& zeile) {
  const auto [typ, amplitude] = parameter_einlesen(zeile, {"TYPE", "AMPLITUDE"});
  Satz satz = {5, randtyp_bestimmen(typ, zeile)};
  const bool drehlager = satz[RW_TYP] == R_ZYLINDERLAGERUNG;
  // A rotation bearing has a longer record, with an axis and a point instead of mask and value.
  // Its axis is 1 until a line names another.
  if (drehlager) satz[0] = 7, satz[RW_STELLE] = 1;
  // The addresses of the two values tell which comes first in the keyword line. Behind
  // TYPE=ROTATION an amplitude is reported and not used; in front of it, it counts. typ can be
  // dereferenced here because the rotation type comes only from a given TYPE.
  if (drehlager && amplitude && typ->data() < amplitude->data())
    abaqus_fehler(-80003, zeile, *amplitude);
  else
    satz[RW_AMPLITUDE] = amplitude_bestimmen(amplitude, zeile);
  while (datenzeile_lesen(zeile)) {
    satz[RW_ZIEL] = ziel_bestimmen(knoten_oder_set, zeile);
    drehlager ? drehlager_einlesen(zeile, satz) : freiheitsgrade_einlesen(zeile, satz);
  }
}

// ---- *FSI NODE, *MOVING INTERFACE

void fsinode_einlesen(Deckzeile& zeile) {
  const auto [nset] = parameter_einlesen(zeile, {"NSET"}, 80502, EINTRAG_UEBERZAEHLIG);
  if (!nset) return;
  const int set = abaqusnummer_bestimmen(DECK_KNOTENSET, *nset, zeile);
  // Needs no data lines. The set goes in with a minus, as ziel_bestimmen does it for the other
  // targets.
  if (set)
    satz_speichern({2, R_FSI_KNOTENSET, -set});
  else
    abaqus_fehler(KNOTENSET_FEHLT, zeile, *nset);
}

// {7, type, target, quantity, element set, direction, length or partition count, single donor element: none}
void movinginterface_parameter(const Deckzeile& zeile, Satz& satz) {
  bool typ = false, richtung = false, teilung = false;
  // True the first time and false after that, when the entry is also reported. The first value
  // thus stays in the record.
  const auto einmalig = [&](bool& gegeben, std::string_view feld) {
    if (gegeben) abaqus_fehler(80552, zeile, feld);
    return !std::exchange(gegeben, true);
  };
  for (const std::string_view feld : parameterfelder(zeile)) {
    const std::string_view wert = parameterwert(feld);
    if (feld.starts_with("TYPE")) {
      if (!einmalig(typ, feld)) continue;
      const std::string wort = grossbuchstaben(wert);
      if (wort.starts_with("ROTATION"))
        satz[1] = R_GLEITFLAECHE_ROTATION;
      else if (!wort.starts_with("TRANSLATION"))
        abaqus_fehler(80551, zeile, wert);
    } else if (feld.starts_with("DIRECTION")) {
      if (!einmalig(richtung, feld)) continue;
      deckganzzahl_lesen(zeile, wert, &satz[5]);
      if (satz[5] < 1 || satz[5] > 3) abaqus_fehler(80553, zeile, wert);
    } else if (feld.starts_with("PARTITION")) {
      // PARTITION and LENGTH share one flag because they share word 6, as a whole number here and
      // as the bits of a float for a length. Whichever comes first wins.
      if (!einmalig(teilung, feld)) continue;
      deckganzzahl_lesen(zeile, wert, &satz[6]);
      if (satz[6] < 1) abaqus_fehler(80554, zeile, wert);
    } else if (feld.starts_with("LENGTH")) {
      float laenge = 0;
      if (!einmalig(teilung, feld)) continue;
      deckzahl_lesen(zeile, wert, &laenge);
      satz[6] = float2integer(laenge);
    } else {
      abaqus_fehler(EINTRAG_UEBERZAEHLIG, zeile, feld);
    }
  }
}

// The quantity of the line before is handed in and comes back when the line gives none or an
// unknown one.
int gleitgroesse_bestimmen(const Deckzeile& zeile, int bisher) {
  if (zeile.felder.size() < 2) return bisher;
  for (const Deckwort& g : gleitgroessen)
    if (zeile.felder[1].starts_with(g.wort)) return g.zahl;
  abaqus_fehler(80558, zeile, zeile.felder[1]);
  return bisher;
}

void movinginterface_einlesen(Deckzeile& zeile) {
  // Translation in direction 1 unless the parameters say otherwise. The 0 in word 6 means that
  // neither length nor partition count has been given.
  Satz satz = {7, R_GLEITFLAECHE_TRANSLATION, 0, 0, 0, 1};
  movinginterface_parameter(zeile, satz);
  // A translation needs its length: the partition count that stands in otherwise would be a length of nothing.
  if (satz[1] == R_GLEITFLAECHE_TRANSLATION && satz[6] == 0) abaqus_fehler(80555, zeile);
  while (datenzeile_lesen(zeile)) {
    satz[2] = ziel_bestimmen(knoten_oder_set, zeile);
    satz[3] = gleitgroesse_bestimmen(zeile, satz[3]);
    if (zeile.felder.size() > 2) {
      // An unknown set leaves a 0 here, so this line is not stored, nor are later ones until one
      // names a set that exists.
      satz[4] = abaqusnummer_bestimmen(DECK_ELEMENTSET, zeile.felder[2], zeile);
      if (!satz[4]) abaqus_fehler(ELEMENTSET_FEHLT, zeile, zeile.felder[2]);
    }
    // The two defaults go in only after the line has been read, and as they stay in the Satz the
    // following lines inherit them as well.
    if (satz[6] == 0) satz[6] = 1;
    if (satz[3] == 0) satz[3] = 3;
    if (satz[2] && satz[4]) satz_speichern(satz);
  }
}

// ---- *CLOAD, *DLOAD, *DWALL

void cload_einlesen(Deckzeile& zeile) {
  const auto [amplitude] = parameter_einlesen(zeile, {"AMPLITUDE"});
  Satz satz = {5, R_PUNKTLAST, 0, 0, amplitude_bestimmen(amplitude, zeile)};
  while (datenzeile_lesen(zeile)) {
    // Each line needs its own target, but the degree of freedom passes on from the line before, as
    // does the value after a report.
    satz[RW_ZIEL] = ziel_bestimmen(knoten_oder_set, zeile);
    if (zeile.felder.size() > 1) {
      deckganzzahl_lesen(zeile, zeile.felder[1], &satz[RW_STELLE]);
      if (satz[RW_STELLE] < 1 || satz[RW_STELLE] > 6) abaqus_fehler(80103, zeile, zeile.felder[1]);
    }
    letzten_wert_lesen(zeile, 2, &satz[RW_WERT]);
    if (satz[RW_ZIEL] && satz[RW_STELLE]) satz_speichern(satz);
  }
}

// "P3" is face 3, "P12" edge 2 of a shell, a bare "P" face 1. Other words, as the P2NU of other programs, are no face: 0.
int seite_bestimmen(std::string_view name) {
  if (name == "P") return 1;
  // Two digits at most, which also keeps the sum below from overflowing. "P0" passes this test and
  // still gives 0, no face.
  if (!name.starts_with("P") || name.size() > 3) return 0;
  int seite = 0;
  for (const char c : name.substr(1)) {
    if (c < '0' || c > '9') return 0;
    seite = 10 * seite + c - '0';
  }
  return seite;
}

// Of a pyramid its first part answers.
bool seite_fehlt(int typ, int element, int seite) {
  // The parts of a pyramid are stored elements, but the deck knows just the whole. Only the first
  // part can therefore give true, and a wrong face is reported once per pyramid and not once per
  // part.
  const int erster = erster_pyramidenteil(element);
  if (!erster) return elementseite_kontrollieren(typ, element, seite) != 0;
  return element == erster && (seite < 1 || seite > seitenzahl_im_deck(element));
}

// One record, or one per element where the store has other faces than the deck.
void seitenlast_speichern(const Satz& satz) {
  // A target whose faces are all stored as the deck names them keeps its single record, even if it
  // is a set. As soon as one element differs, the set is broken up, since one face number no
  // longer fits all of it.
  const std::span<const int> elemente = zielelemente(satz.data());
  const int seite = satz[RW_STELLE];
  const auto unveraendert = [=](int e) { return gespeicherte_seiten(e, seite) == std::vector<Elementflaeche>{{e, seite}}; };
  if (std::ranges::all_of(elemente, unveraendert)) return satz_speichern(satz);
  // An element gets as many records as gespeicherte_seiten gives faces for it, and none if there
  // are none.
  for (const int e : elemente)
    for (const Elementflaeche& f : gespeicherte_seiten(e, seite)) {
      Satz einzeln = satz;
      einzeln[RW_ZIEL] = f.element, einzeln[RW_STELLE] = f.seite;
      satz_speichern(einzeln);
    }
}

// Type, target and face have to be in the Satz already. It reports each element of a set that
// lacks the face but doesn't hold back the record.
void seite_pruefen(const Satz& satz, std::string_view name, const Deckstelle& stelle) {
  for (const int e : zielelemente(satz.data()))
    if (seite_fehlt(satz[RW_TYP], e, satz[RW_STELLE])) abaqus_fehler(ELEMENTSEITE_FEHLT, stelle, name);
}

// {7, 62, target, 1, amplitude, gx, gy, gz}. Four numbers are a magnitude and its direction.
void schwerkraft_einlesen(const Deckzeile& zeile, Satz& satz) {
  // Count and type are set again for each line, because pressure and gravity may alternate within
  // one block. The place is a 1 so that the test in dload_einlesen lets the record through.
  satz[0] = 7, satz[RW_TYP] = R_SCHWERKRAFT, satz[RW_STELLE] = 1;
  const bool mit_betrag = zeile.felder.size() > 5;
  // Field 2 is the magnitude if there is one, and the direction then starts one field later.
  const std::size_t erstes = mit_betrag ? 3 : 2;
  for (std::size_t i = 0; i < 3 && erstes + i < zeile.felder.size(); ++i) zahl_lesen(zeile, erstes + i, &satz[RW_WERT + i]);
  const float zahlen[] = {i2f(&satz[RW_WERT]), i2f(&satz[RW_WERT + 1]), i2f(&satz[RW_WERT + 2])};
  if (zeile.felder.size() < 5) abaqus_fehler(ANGABEN_FEHLEN, zeile, zahlentext(zahlen));
  ueberzaehlige_melden(zeile, 6);
  if (!mit_betrag) return;
  float betrag = 0;
  deckzahl_lesen(zeile, zeile.felder[2], &betrag);
  const double laenge = std::hypot(zahlen[0], zahlen[1], zahlen[2]);
  // The magnitude is divided by this length, so a direction of zero has to end here.
  if (!(laenge > 0)) return abaqus_fehler(80213, zeile);
  if (betrag == 0) return abaqus_fehler(80214, zeile);
  // The direction needs no unit length: 9.81 along 0, 3, 4 has the length 5 and gives 0, 5.886 and
  // 7.848.
  for (int i = 0; i < 3; ++i) satz[RW_WERT + i] = float2integer(static_cast<float>(betrag / laenge * zahlen[i]));
}

// {5, 61, target, face, amplitude, pressure}
void druck_einlesen(const Deckzeile& zeile, Satz& satz) {
  // Sets count and type back in case the line before was gravity.
  satz[0] = 5, satz[RW_TYP] = R_FLAECHENLAST;
  const std::string_view name = zeile.felder[1];
  satz[RW_STELLE] = seite_bestimmen(name);
  if (satz[RW_STELLE])
    seite_pruefen(satz, name, zeile);
  else
    abaqus_fehler(80203, zeile, name);
  letzten_wert_lesen(zeile, 2, &satz[RW_WERT]);
  // Concerns a zero written in this line: it is reported and stored as 0.000001. A value taken
  // over from the line before isn't tested again.
  if (zeile.felder.size() > 2 && integer2float(satz[RW_WERT]) == 0) {
    abaqus_fehler(80208, zeile, zeile.felder[2]);
    satz[RW_WERT] = float2integer(0.000001f);
  }
}

void dload_einlesen(Deckzeile& zeile) {
  const auto [amplitude] = parameter_einlesen(zeile, {"AMPLITUDE"});
  Satz satz = {5, R_FLAECHENLAST, 0, 0, amplitude_bestimmen(amplitude, zeile)};
  while (datenzeile_lesen(zeile)) {
    satz[RW_ZIEL] = ziel_bestimmen(element_oder_set, zeile);
    // A line with a target alone repeats the load of the line before, kind and face included,
    // after a report. In the first line there is no face yet, so nothing is stored.
    if (zeile.felder.size() > 1)
      (zeile.felder[1].starts_with("GRAV") ? schwerkraft_einlesen : druck_einlesen)(zeile, satz);
    else
      abaqus_fehler(ANGABEN_FEHLEN, zeile, integer2float(satz[RW_WERT]));
    if (!satz[RW_ZIEL] || !satz[RW_STELLE]) continue;
    if (satz[RW_TYP] == R_FLAECHENLAST) {
      seitenlast_speichern(satz);
      continue;
    }
    satz_speichern(satz);
    // Gravity on a single pyramid has to reach its other parts too. The first record has the
    // target itself, and the loop adds one for each further part until there is none. A set is
    // negative and never enters the loop.
    for (int e = satz[RW_ZIEL]; e > 0 && (e = naechster_pyramidenteil(e));) {
      Satz weiterer = satz;
      weiterer[RW_ZIEL] = e;
      satz_speichern(weiterer);
    }
  }
}

// {5, 151, element, face, flags, wall distance}
void dwall_einlesen(Deckzeile& zeile) {
  const auto [beobachtung, drehung] = parameter_einlesen(zeile, {"PRESSURE FORCE OBSERVATION", "ROTATION"});
  // The flags stand in the word that is the amplitude elsewhere: 1 for the observation, 2 for the
  // rotation, 3 for both.
  Satz satz = {5, R_WAND, 0, 0, (beobachtung ? 1 : 0) + (drehung ? 2 : 0)};
  if (beobachtung) parameter_schreiben(P_WANDDRUCKKRAFT, 1);
  bool abstand_fehlt = turbulenz() != 0;  // in a laminar flow it says nothing
  while (datenzeile_lesen(zeile)) {
    const std::vector<std::string_view>& f = zeile.felder;
    int nummer = 0;
    // A number in the deck without an element behind it is reported here. Unlike the other loads
    // this one takes no sets.
    if (deckganzzahl_lesen(zeile, f[0], &nummer) && !interne_elementnummer[nummer]) abaqus_fehler(ELEMENT_FEHLT, zeile, f[0]);
    satz[RW_ZIEL] = interne_elementnummer[nummer];
    // The assignment is meant: the face is stored and tested at once. An unknown one leaves 0,
    // which blocks this line and later ones until a line names a proper face. Without a second
    // field the former face stays.
    if (f.size() > 1 && (satz[RW_STELLE] = seite_bestimmen(f[1])))
      seite_pruefen(satz, f[1], zeile);
    else if (f.size() > 1)
      abaqus_fehler(80206, zeile, f[1]);
    if (f.size() > 2 && f[2].starts_with("NO FRICTION"))
      satz[RW_WERT] = 0;
    else if (f.size() > 2 && zahl_lesen(zeile, 2, &satz[RW_WERT]) && !(integer2float(satz[RW_WERT]) > 0))
      abaqus_fehler(80207, zeile, f[2]);
    // Either branch clears the flag, so the first data line of a block decides and the message
    // comes once at most.
    if (f.size() > 2)
      abstand_fehlt = false;
    else if (std::exchange(abstand_fehlt, false))
      abaqus_fehler(80215, zeile);
    ueberzaehlige_melden(zeile, 3);
    if (satz[RW_ZIEL] && satz[RW_STELLE]) seitenlast_speichern(satz);
  }
}

void temperature_einlesen(Deckzeile& zeile) {
  const auto [amplitude] = parameter_einlesen(zeile, {"AMPLITUDE"});
  // Place 1 is the mask of degree of freedom 1, the same word that a *BOUNDARY of type TEMPERATURE
  // gets for "5, 1, 1".
  Satz satz = {5, R_TEMPERATUR, 0, 1, amplitude_bestimmen(amplitude, zeile, 80401)};
  while (datenzeile_lesen(zeile)) {
    satz[RW_ZIEL] = ziel_bestimmen(knoten_oder_set, zeile);
    letzten_wert_lesen(zeile, 1, &satz[RW_WERT]);
    // An unknown target skips the record and the flag, but the value has been read and still
    // serves the next line.
    if (!satz[RW_ZIEL]) continue;
    satz_speichern(satz);
    parameter_schreiben(P_TEMPERATUR_DEFINIERT, 1);
  }
}

}  // namespace

void abaqusamplitude_einlesen() {
  static constexpr Leser leser[] = {{"*AMPLITUDE", amplitude_einlesen}};
  bloecke_lesen(leser);
}

// One table for the three keywords leaves their records in the order of the deck. With one walk
// per keyword they would be sorted by kind.
void abaqusboundary_einlesen() {
  static constexpr Leser leser[] = {
      {"*BOUNDARY", boundary_einlesen}, {"*FSI NODE", fsinode_einlesen}, {"*MOVING INTERFACE", movinginterface_einlesen}};
  bloecke_lesen(leser);
}

// The three load keywords share one walk for the same reason, though each block starts with a
// fresh Satz and takes nothing over from another.
void abaqusload_einlesen() {
  static constexpr Leser leser[] = {{"*CLOAD", cload_einlesen}, {"*DLOAD", dload_einlesen}, {"*DWALL", dwall_einlesen}};
  bloecke_lesen(leser);
}

void abaqustemperature_einlesen() {
  static constexpr Leser leser[] = {{"*TEMPERATURE", temperature_einlesen}};
  bloecke_lesen(leser);
}

// Gives 0 if the element has the face and 1 if not, so the result reads as an error. Elements
// below two dimensions have none, and neither do condition types other than wall and pressure.
int elementseite_kontrollieren(int randbedingungstyp, int element, int seite) {
  const int typ = elementtyp_lesen(element);
  const Elementgestalt& gestalt = elementgestalt(typ);
  if (gestalt.dimension < 2) return 1;
  const auto bis = [=](int letzte) { return seite >= 1 && seite <= letzte; };
  // For a wall the sides count from 1 in both dimensions, so for flat elements they are the edges
  // themselves, without the 10 that a pressure adds.
  if (randbedingungstyp == R_WAND) return !bis(gestalt.seiten);
  if (randbedingungstyp != R_FLAECHENLAST) return 1;
  if (gestalt.dimension == 3) return !bis(gestalt.seiten);
  // Under pressure a flat element has face 1 and its edges from 11 on. With four sides 12 is the
  // second edge and 15 is none. Types for which hat_kantenmitten is true take no edge load, just
  // face 1.
  const bool kante = seite > 10 && seite <= 10 + gestalt.seiten;
  return !(seite == 1 || (kante && !hat_kantenmitten(typ)));
}

}  // namespace korvex
