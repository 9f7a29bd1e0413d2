/*
 * Turns the records of the store of boundary conditions into amplitude, support, load, temperature
 * and coupling blocks. Most kinds go through tables of Bedingungsart: bedingungen_schreiben walks
 * the marked records, finds the row for the type of each, and lets its two functions form the
 * keyword line and the data lines. Amplitudes, FSI node sets and the fluid coupling have loops of
 * their own. A record is an array of int with its length in word 0, and floats lie in it as bits,
 * so they must be read through integer2float or gleitwoerter.
 */
#include "formats/abaqus_schreiben_lasten.h"

#include <algorithm>

#include "formats/abaqus_woerter.h"
#include "model/einstellungen.h"
#include "model/element.h"
#include "model/knoten.h"
#include "model/randbedingung.h"

namespace korvex {

namespace {

constexpr int werte_je_zeile = 7;

// One kind of condition: its keyword line and what each record adds below it.
struct Bedingungsart {
  int typ;
  // The store in which a target above 0 is looked up, so that a condition on a node or element
  // that isn't written stays out as well.
  Speicherart ziele;
  std::string_view keyword;
  // Gives the tail of the keyword line. It is appended as it is, so each parameter must bring its
  // own leading comma, and none gives an empty text.
  std::string (*parameter)(const Deckausgabe& d, const int* r);
  void (*daten)(Deckausgabe& d, const int* r);
};

// Decks know no pressure of 0, and a formula may give one at some face.
bool ohne_wirkung(const int* r) { return r[RW_TYP] == R_FLAECHENLAST && integer2float(r[RW_WERT]) == 0; }

// Records in a row stand under one keyword line when theirs would be the same.
void bedingungen_schreiben(Deckausgabe& d, std::span<const Bedingungsart> arten) {
  int typ = 0;
  std::string kopf;
  for (const int i : im_deck(RANDBEDINGUNGEN)) {
    const int* r = randbedingungen_lesen(i);
    const auto art = std::ranges::find(arten, r[RW_TYP], &Bedingungsart::typ);
    // Only targets above 0 are tested here; one of 0 or below passes. A record that is skipped
    // leaves typ and kopf alone, so those before and behind it can still share a keyword line.
    if (art == arten.end() || ohne_wirkung(r) || (r[RW_ZIEL] > 0 && !im_deck(art->ziele, r[RW_ZIEL]))) continue;
    std::string neuer_kopf = std::string(art->keyword) + art->parameter(d, r);
    // The type is compared besides the text, since two kinds may have the same line: a face load
    // followed by gravity gives "*DLOAD" twice, while two face loads with one amplitude stand
    // under a single one.
    if (typ != r[RW_TYP] || kopf != neuer_kopf) keyword(d, neuer_kopf);
    typ = r[RW_TYP];
    kopf = std::move(neuer_kopf);
    art->daten(d, r);
  }
}

std::string amplitude(const Deckausgabe& d, const int* r) {
  return r[RW_AMPLITUDE] ? ", AMPLITUDE=" + deckname(d, DECK_AMPLITUDE, r[RW_AMPLITUDE]) : "";
}
std::string ohne_parameter(const Deckausgabe&, const int*) { return ""; }

// ---- *AMPLITUDE: {m, 1001, kind, n, n values, name}

// Curves that belong to a setting of the run have no mark when only a part of the model is written.
bool amplitude_gebraucht(int i) {
  // The division drops the last digit of P_ROTATION, so that 123 means record 12, while
  // P_MODALE_DAEMPFUNG holds the index as it is. Records count from 1, so a setting of 0 matches
  // none.
  return im_deck(RANDBEDINGUNGEN, i) || i == parameter_lesen(P_ROTATION) / 10 || i == parameter_lesen(P_MODALE_DAEMPFUNG);
}

void amplitude_schreiben(Deckausgabe& d, int i) {
  const int* r = randbedingungen_lesen(i);
  std::span<const float> werte = gleitwoerter(r + 4, r[3]);
  keyword(d, "*AMPLITUDE");
  parameter(d, "NAME", deckname(d, DECK_AMPLITUDE, i));
  parameter(d, "DEFINITION", r[2] == AMPLITUDE_FOURIER ? "PERIODIC" : "TABULAR");
  // With ten values the first line gets (10 - 6) / 2 = 2 terms and the first three values, and the
  // list below gets the next four, two for each term. With fewer than six, the count would be
  // negative and size() - 6 would wrap, so such a curve is written as a plain list.
  if (r[2] == AMPLITUDE_FOURIER && r[3] >= 6) {  // the last three words are spare
    datenzeile(d, (r[3] - 6) / 2, werte[0], werte[1], werte[2]);
    werte = werte.subspan(3, werte.size() - 6);
  }
  zeile_beginnen(d);
  for (const float wert : werte) listenfeld(d, werte_je_zeile, wert);
}

// ---- *BOUNDARY, *MOVING INTERFACE

// {5, type, target, mask, amplitude, value}
void freiheitsgrade_schreiben(Deckausgabe& d, const int* r) {
  // Degree 7 is let through only for a fluid condition while freie_oberflaeche() holds.
  const int hoechster = r[RW_TYP] == R_FLUID && freie_oberflaeche() ? 7 : 6;
  // Each range gets a full data line with the same target and value, so one record may give
  // several lines.
  for (const auto& [erster, letzter] : gradbereiche(r[RW_STELLE], hoechster)) {
    zeile_beginnen(d);
    knotenziel(d, r[RW_ZIEL]);
    feld(d, Nummer{erster});
    feld(d, Nummer{letzter});
    feld(d, integer2float(r[RW_WERT]));
  }
}

// {7, 6, target, axis, 0, x, y, z}
void drehlager_schreiben(Deckausgabe& d, const int* r) {
  const std::span<const float> punkt = gleitwoerter(r + 5, 3);
  zeile_beginnen(d);
  knotenziel(d, r[RW_ZIEL]);
  feld(d, Nummer{r[RW_STELLE]});
  // All three coordinates or none: a point at 0, 0, 5 is written whole, and one at the origin is
  // left out.
  if (std::ranges::any_of(punkt, [](float x) { return x != 0; }))
    for (const float x : punkt) feld(d, x);
}

// {7, type, target, quantity, element set, direction, length or partition count, 0}
std::string gleitrichtung(const Deckausgabe&, const int* r) {
  const bool translation = r[1] == R_GLEITFLAECHE_TRANSLATION;
  std::string text;
  // A translation names its direction in any case, a rotation only when it isn't 1.
  if (translation || r[5] != 1) text += ", DIRECTION=" + std::to_string(r[5]);
  text += translation ? ", LENGTH=" : ", PARTITION=";
  // Word 6 holds the bits of a float for a translation but a plain integer for a rotation, so the
  // type must decide how it is read.
  if (translation)
    text_anfuegen(text, integer2float(r[6]));
  else
    text_anfuegen(text, r[6]);
  return text;
}

void gleitflaeche_schreiben(Deckausgabe& d, const int* r) {
  zeile_beginnen(d);
  knotenziel(d, r[2]);
  // The clamp keeps the lookup within the three words: 0 is taken as 1, and 9 as 3.
  feld(d, wort_der_zahl(gleitgroessen, std::clamp(r[3], 1, 3)));
  feld(d, deckname(d, DECK_ELEMENTSET, r[4]));
}

// ---- *CLOAD, *DLOAD, *DWALL, *TEMPERATURE

void punktlast_schreiben(Deckausgabe& d, const int* r) {
  zeile_beginnen(d);
  knotenziel(d, r[RW_ZIEL]);
  feld(d, Nummer{r[RW_STELLE]});
  feld(d, integer2float(r[RW_WERT]));
}

// Begins the line for face loads and walls alike. The caller adds its value behind the side, which
// stands as "P3" for side 3.
void elementseite_schreiben(Deckausgabe& d, const int* r) {
  zeile_beginnen(d);
  elementziel(d, r[RW_ZIEL]);
  feld(d, "P" + std::to_string(r[RW_STELLE]));
}

void flaechenlast_schreiben(Deckausgabe& d, const int* r) {
  elementseite_schreiben(d, r);
  feld(d, integer2float(r[RW_WERT]));
}

void schwerkraft_schreiben(Deckausgabe& d, const int* r) {
  zeile_beginnen(d);
  elementziel(d, r[RW_ZIEL]);
  feld(d, "GRAV");
  // The vector isn't split into size and direction; its three components follow GRAV as they are
  // stored.
  for (const float x : gleitwoerter(r + 5, 3)) feld(d, x);
}

// Word 4 holds two flags here, where other kinds have their amplitude. So walls can't use
// amplitude() for their keyword line. A value of 3 gives both parameters.
std::string wandparameter(const Deckausgabe&, const int* r) {
  return std::string(r[4] & 1 ? ", PRESSURE FORCE OBSERVATION" : "") + (r[4] & 2 ? ", ROTATION" : "");
}

void wand_schreiben(Deckausgabe& d, const int* r) {
  elementseite_schreiben(d, r);
  // A stored 0 goes out as words, not as a number.
  if (integer2float(r[RW_WERT]) != 0)
    feld(d, integer2float(r[RW_WERT]));
  else
    feld(d, "NO FRICTION");
}

void temperatur_schreiben(Deckausgabe& d, const int* r) {
  zeile_beginnen(d);
  knotenziel(d, r[RW_ZIEL]);
  feld(d, integer2float(r[RW_WERT]));
}

constexpr Bedingungsart lager[] = {{R_VERSCHIEBUNG, KNOTEN, "*BOUNDARY", amplitude, freiheitsgrade_schreiben},
                                   {R_ZYLINDERLAGERUNG, KNOTEN, "*BOUNDARY, TYPE=ROTATION", ohne_parameter, drehlager_schreiben},
                                   {R_FLUID, KNOTEN, "*BOUNDARY, TYPE=FLUID", amplitude, freiheitsgrade_schreiben}};
// Kept apart from the supports because abaqusboundary_schreiben puts the FSI node sets between the
// two.
constexpr Bedingungsart gleitflaechen[] = {
    {R_GLEITFLAECHE_TRANSLATION, KNOTEN, "*MOVING INTERFACE, TYPE=TRANSLATION", gleitrichtung, gleitflaeche_schreiben},
    {R_GLEITFLAECHE_ROTATION, KNOTEN, "*MOVING INTERFACE, TYPE=ROTATION", gleitrichtung, gleitflaeche_schreiben}};
// The order of these rows has no effect on the deck: the records set it, and a row is only looked
// up by type.
constexpr Bedingungsart lasten[] = {{R_PUNKTLAST, KNOTEN, "*CLOAD", amplitude, punktlast_schreiben},
                                    {R_FLAECHENLAST, ELEMENTE, "*DLOAD", amplitude, flaechenlast_schreiben},
                                    {R_SCHWERKRAFT, ELEMENTE, "*DLOAD", amplitude, schwerkraft_schreiben},
                                    {R_WAND, ELEMENTE, "*DWALL", wandparameter, wand_schreiben}};
constexpr Bedingungsart temperaturen[] = {{R_TEMPERATUR, KNOTEN, "*TEMPERATURE", amplitude, temperatur_schreiben}};

// "    0.5000", or more digits where they count: small areas of a model in metres would vanish.
std::string flaechenkomponente(float x) {
  char text[64];
  float gelesen;
  const int laenge = festkomma_ausgeben(x, 4, text);
  // Pads to ten characters, so "0.5000" gets four blanks. Without the max, a longer text would
  // give a negative count, and the cast would make a huge one of it.
  std::string feld(static_cast<std::size_t>(std::max(0, 10 - laenge)), ' ');
  feld.append(text, static_cast<std::size_t>(laenge));
  // The short form stays only if it reads back as the very same float. 0.00001 becomes "0.0000",
  // reads back as 0 and so takes the exact form, without padding.
  if (floatwert_lesen(text, &gelesen) == 0 && gelesen == x) return feld;
  return {text, static_cast<std::size_t>(floatwert_genau_ausgeben(x, text))};
}

}  // namespace

void abaqusamplituden_schreiben(Deckausgabe& d) {
  if (randbedingungen_anzahl()) trennlinien(d);
  // Goes through all records and not just the marked ones, since amplitude_gebraucht also accepts
  // unmarked curves that a setting of the run refers to.
  for (int i = 1; i <= randbedingungen_anzahl(); ++i) {
    const int* r = randbedingungen_lesen(i);
    if (r[1] == R_AMPLITUDE && r[2] < AMPLITUDE_LEBENSDAUER && amplitude_gebraucht(i)) amplitude_schreiben(d, i);
  }
}

void abaqusboundary_schreiben(Deckausgabe& d) {
  bedingungen_schreiben(d, lager);
  for (const int i : bedingungen_im_deck({R_FSI_KNOTENSET})) {
    keyword(d, "*FSI NODE");
    // The record holds the set as a negative number; the sign is turned to get its index.
    parameter(d, "NSET", deckname(d, DECK_KNOTENSET, -randbedingungen_lesen(i)[2]));
  }
  bedingungen_schreiben(d, gleitflaechen);
}

void abaqusload_schreiben(Deckausgabe& d) { bedingungen_schreiben(d, lasten); }
void abaqustemperature_schreiben(Deckausgabe& d) { bedingungen_schreiben(d, temperaturen); }

// {n, type, node, area vector, pairs of partner and weight}. The reader finds the weights anew.
void abaqusfluidstrukturkopplung_schreiben(Deckausgabe& d) {
  const std::vector<int> kopplungen = bedingungen_im_deck({R_FSI_KNOTEN, R_FSI_DRUCKKRAFT});
  if (!kopplungen.empty()) keyword(d, "*CFSI");
  for (const int i : kopplungen) {
    const int* r = randbedingungen_lesen(i);
    datenzeile(d, Nummer{knotennummer_lesen(r[2])});
    for (const float x : gleitwoerter(r + 3, 3)) feld(d, flaechenkomponente(x));
    // Partners stand at words 6, 8 and so on, each with its weight behind it, which is passed
    // over. With r[0] = 9 the nodes at 6 and 8 are written.
    for (int partner = 6; partner < r[0]; partner += 2) feld(d, Nummer{knotennummer_lesen(r[partner])});
  }
}

}  // namespace korvex
