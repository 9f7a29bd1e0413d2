/*
 * Turns the output requests and textures of a deck into flat integer records for the model store.
 * The two entry points walk the blocks in deck order and hand each keyword line to its reader,
 * which moves the same Deckzeile on through the data lines. Names and node or element numbers
 * become internal indices here, so sets, elements and properties must have been read before. Word
 * 0 of a record counts the words behind it, and a record that lacks its essential part is not
 * stored.
 */
#include "formats/abaqus_anforderungen.h"

#include <algorithm>
#include <array>
#include <string>
#include <vector>

#include "formats/abaqus_meldungen.h"
#include "formats/abaqus_namen.h"
#include "formats/abaqus_token.h"
#include "formats/abaqus_woerter.h"
#include "model/anforderung.h"
#include "model/einstellungen.h"
#include "model/element.h"
#include "model/nummernkarte.h"
#include "model/property.h"
#include "model/topologie.h"

namespace korvex {

namespace {

using Parameterwert = std::optional<std::string_view>;

// ---- *NODE FILE, *NODE PRINT, *EL FILE, *EL PRINT

bool fuer_knoten(int ausgabe) { return ausgabe == B_KNOTENDATEI || ausgabe == B_KNOTENPROTOKOLL; }

// Gives one field as a bit mask, where 0 means that this output does not have the quantity. Node
// files refuse rotations, node prints the quantities in ohne_tabelle. A plain stress in a node
// file gets the shell stress bit too once the model has a shell.
int groesse_bestimmen(int ausgabe, std::string_view feld) {
  const std::string name = grossbuchstaben(feld);
  if (!fuer_knoten(ausgabe)) return zahl_des_wortes(elementgroessen, name);
  const int groesse = zahl_des_wortes(knotengroessen, name);
  constexpr int ohne_tabelle = 1 << KG_SPANNUNG | 1 << KG_OPTIMIERUNGSDICHTE | 1 << KG_FLUIDANTEIL;  // in the log
  if (groesse & (ausgabe == B_KNOTENDATEI ? 1 << KG_ROTATION : ohne_tabelle)) return 0;
  return groesse == 1 << KG_SPANNUNG && schalen_ergebnis_existieren() ? groesse | 1 << KG_SCHALENSPANNUNG : groesse;
}

// Without POSITION nodes get 0 and elements 1. An unknown word is reported and replaced by 1, so
// that the rest of the request is still checked.
int position_bestimmen(const Parameterwert& position, int ausgabe, const Deckstelle& stelle) {
  if (!position) return fuer_knoten(ausgabe) ? 0 : 1;
  if (const int zahl = zahl_des_wortes(ausgabepositionen, grossbuchstaben(*position))) return zahl;
  abaqus_fehler(POSITION_UNBEKANNT, stelle, *position);
  return 1;
}

int frequenz_bestimmen(const Parameterwert& frequenz, const Deckstelle& stelle) {
  int wert = 0;
  if (!frequenz) return 0;
  deckganzzahl_lesen(stelle, *frequenz, &wert);
  if (wert < 0) abaqus_fehler(FREQUENZ_NEGATIV, stelle, *frequenz);
  return wert;
}

// Returns 1 when the request was stored: {5, type, set, position, quantities, frequency}.
int ausgabe_einlesen(int ausgabe, Deckzeile& zeile) {
  const bool knoten = fuer_knoten(ausgabe);
  const std::string_view namen[] = {knoten ? "NSET" : "ELSET", "FREQUENCY", "POSITION"};
  std::array<Parameterwert, 3> werte;
  // Node requests pass just the first two names, so POSITION is unknown to them and its value
  // stays empty. The order of the names is the order in which the next line unpacks the values.
  parameter_einlesen(zeile, std::span(namen).first(knoten ? 2 : 3), werte.data(), EINTRAG_DOPPELT, ANGABE_UNBEKANNT);
  const auto& [setname, frequenz, position] = werte;

  int satz[] = {5, ausgabe, 0, position_bestimmen(position, ausgabe, zeile), 0, frequenz_bestimmen(frequenz, zeile)};
  if (setname) {
    satz[2] = abaqusnummer_bestimmen(knoten ? DECK_KNOTENSET : DECK_ELEMENTSET, *setname, zeile);
    if (!satz[2]) abaqus_fehler(knoten ? KNOTENSET_FEHLT : ELEMENTSET_FEHLT, zeile, *setname);
  }
  // The masks of all fields on all data lines are joined by OR: 1 and 4 give 5, a repeated
  // quantity changes nothing, and an unknown one adds 0.
  while (datenzeile_lesen(zeile))
    for (const std::string_view feld : zeile.felder) {
      const int maske = groesse_bestimmen(ausgabe, feld);
      if (!maske) abaqus_fehler(GROESSE_UNBEKANNT, zeile, feld);
      satz[4] |= maske;
    }
  // Without a single valid quantity nothing is stored, and the 0 keeps the caller from counting
  // the block as a request.
  if (!satz[4]) return 0;
  berechnungen_schreiben(satz);
  return 1;
}

// ---- *OBSERVATION: {3, 101, node, quantity}

// Stresses exist at nodes of solids (2 to 4) or of shells (12 to 14), not where both meet. Beams and bars at a shell have its
// faces.
bool beobachtung_anpassen(int* satz, std::string_view typ) {
  // There is no break, so the last entry that fits wins. A longer word must therefore stand in the
  // table behind an entry that is its beginning.
  for (const Deckwort& g : beobachtungsgroessen)
    if (typ.starts_with(g.wort)) satz[3] = g.zahl;
  // Only quantities above 1 depend on the kind of elements at the node; the others pass without
  // the search through the mesh.
  if (satz[3] <= 1) return true;
  bool arten[4] = {};  // by dimension
  for (int e = 1; e <= element_anzahl(); ++e)
    if (const auto knoten = zaehlinhalt(elementknoten_lesen(e)); std::ranges::find(knoten, satz[2]) != knoten.end())
      arten[elementgestalt(elementtyp_lesen(e)).dimension] = true;
  // The order is that of the dimensions 0 to 3. A node with nothing but point masses, or with no
  // element, is refused like one where shells and solids meet.
  const auto [massen, linien, schalen, solids] = arten;
  if ((!linien && !schalen && !solids) || (schalen && solids)) return false;
  // At a shell 3 becomes 13, while 13 given outright stays 13.
  if (schalen && satz[3] < 10) satz[3] += 10;
  return true;
}

void beobachtung_einlesen(const Deckzeile& zeile) {
  const auto [knoten, typ] = parameter_einlesen(zeile, {"NODE", "TYPE"}, EINTRAG_DOPPELT, ANGABE_UNBEKANNT);
  int nummer = 0;
  if (knoten) deckganzzahl_lesen(zeile, *knoten, &nummer);
  // Without TYPE the quantity is 1. The record is complete before beobachtung_anpassen, which
  // changes its last word in place and whose refusal keeps it from being stored.
  int satz[] = {3, B_KNOTENBEOBACHTUNG, interne_knotennummer[nummer], 1};
  if (knoten && !satz[2]) return abaqus_fehler(KNOTEN_FEHLT, zeile, *knoten);
  if (typ && !beobachtung_anpassen(satz, *typ))
    abaqus_fehler(-90302, zeile, *typ);
  else if (satz[2])
    berechnungen_schreiben(satz);
}

// ---- *RESTART: {n, 201, time, packed file name or 0}

// Other programs write "*RESTART, WRITE" into every deck and mean the files of this run, not a start from earlier results.
void restart_einlesen(const Deckzeile& zeile) {
  const auto [time, file] = parameter_einlesen(zeile, {"TIME", "FILE"}, EINTRAG_DOPPELT, ANGABE_UNBEKANNT);
  // A WRITE anywhere in the line ends the reading, even when TIME or FILE stand beside it.
  if (std::ranges::any_of(parameterfelder(zeile), [](std::string_view feld) { return feld.starts_with("WRITE"); })) return;
  float zeit = 0;
  if (time) deckzahl_lesen(zeile, *time, &zeit);
  std::vector<int> satz = {0, B_RESTART, float2integer(zeit)};
  const std::vector<int> name = file ? packname(*file) : std::vector<int>{0};
  satz.insert(satz.end(), name.begin(), name.end());
  // The length is known only after the packed name. Without FILE the record has 4 words, so word 0
  // becomes 3.
  satz[0] = static_cast<int>(satz.size()) - 1;
  berechnungen_schreiben(satz.data());
}

// ---- *ELEMENT MATRIX OUTPUT: {4, 279, matrix, form, element set or -1}

void matrixausgabe_einlesen(const Deckzeile& zeile) {
  // Three choices of one word each; the bits go into the slot that the analysis looks at first.
  struct Wahl {
    std::string_view name;
    // Index into satz, bits and gewaehlt alike: 2 for the matrix, 3 for the form, 4 for the
    // elements.
    std::size_t wort;
    int wert, bit;
  };
  // ELSET and GLOBAL share word 4 and so exclude each other, as do STIFFNESS with MASS and MATRIX
  // with VECTOR.
  constexpr Wahl wahlen[] = {{"ELSET", 4, 0, 1}, {"GLOBAL", 4, -1, 2}, {"STIFFNESS", 2, 1, 4},
                             {"MASS", 2, 2, 8},  {"MATRIX", 3, 1, 16}, {"VECTOR", 3, 2, 32}};
  // Stiffness and matrix form are preset together with their bits 4 and 16. Word 4 has no default
  // and must be chosen. "ELSET=A, MASS" gives {4, 279, 2, 1, set} and the bits 8, 16 and 1.
  std::array<int, 5> satz = {4, B_ELEMENTMATRIZEN, 1, 1, 0}, bits = {0, 0, 4, 16, 0}, gewaehlt = {};
  for (const std::string_view feld : parameterfelder(zeile)) {
    const auto w = std::find_if(std::begin(wahlen), std::end(wahlen), [&](const Wahl& x) { return feld.starts_with(x.name); });
    if (w == std::end(wahlen)) {
      abaqus_fehler(ANGABE_UNBEKANNT, zeile, feld);
      continue;
    }
    // The first word of a choice holds; a second one is reported and changes neither satz nor
    // bits.
    if (std::exchange(gewaehlt[w->wort], 1)) {
      abaqus_fehler(EINTRAG_DOPPELT, zeile, feld);
      continue;
    }
    satz[w->wort] = w->wert;
    bits[w->wort] = w->bit;
    if (w->name != "ELSET") continue;
    satz[4] = abaqusnummer_bestimmen(DECK_ELEMENTSET, parameterwert(feld), zeile);
    if (!satz[4]) abaqus_fehler(ELEMENTSET_FEHLT, zeile, parameterwert(feld));
  }
  // Still 0 when neither ELSET nor GLOBAL was given or the set does not exist. Then the parameter
  // below stays untouched as well.
  if (!satz[4]) return;
  berechnungen_schreiben(satz.data());
  // Several blocks add up: 25 from "ELSET=A, MASS" and 38 from "GLOBAL, VECTOR" make 63.
  parameter_schreiben(P_MATRIXAUSGABE, parameter_lesen(P_MATRIXAUSGABE) | bits[2] | bits[3] | bits[4]);
}

// Keywords with a reader of their own. They do not count as output requests, and the table of
// those is asked first, so a keyword must not stand in both.
struct Einzelleser {
  std::string_view keyword;
  void (*lesen)(const Deckzeile& zeile);
};
constexpr Einzelleser einzelleser[] = {
    {"*OBSERVATION", beobachtung_einlesen}, {"*RESTART", restart_einlesen}, {"*ELEMENT MATRIX OUTPUT", matrixausgabe_einlesen}};

// ---- *TEXTURE: {n, 1, place of the image, 1, name, 2, file, 3, count, properties, image}

void texture_einlesen(Deckzeile& zeile) {
  // Properties are gathered apart because their count has to stand before them and behind both
  // texts, whatever their number of data lines.
  std::vector<int> satz = {0, TEXTURE_BILD, 0}, properties;
  bool gegeben[TEXTUR_ENDE] = {};
  for (const std::string_view feld : parameterfelder(zeile)) {
    const int marke = feld.starts_with("NAME") ? TEXTUR_NAME : feld.starts_with("FILE") ? TEXTUR_DATEI : 0;
    // The test for 0 comes first, so an unknown word never sets a flag. A second NAME or FILE is
    // reported and the first one kept.
    if (marke == 0 || std::exchange(gegeben[marke], true)) {
      abaqus_fehler(90601, zeile, feld);
      continue;
    }
    const std::vector<int> text = packname(parameterwert(feld));
    // NAME and FILE keep the order of the deck, so the marker has to tell which text follows.
    satz.push_back(marke);
    satz.insert(satz.end(), text.begin(), text.end());
  }
  while (datenzeile_lesen(zeile))
    for (const std::string_view feld : zeile.felder) {
      const int property = abaqusnummer_bestimmen(DECK_PROPERTY, feld);
      // Index 0, an unknown name, is sorted out before its type is asked. The comparison relies on
      // the order of the property types.
      if (property && propertytyp_lesen(property) >= PROPERTY_SCHALE)
        properties.push_back(property);
      else
        abaqus_fehler(90601, zeile, feld);
    }
  if (!gegeben[TEXTUR_NAME] || !gegeben[TEXTUR_DATEI] || properties.empty()) return;
  satz.push_back(TEXTUR_ENDE);
  satz.push_back(static_cast<int>(properties.size()));
  satz.insert(satz.end(), properties.begin(), properties.end());
  // Taken before the two zero words are appended, so it is the index of the first of them. With
  // name and file of 2 words each and 2 properties it is 13, and word 0 becomes 14.
  satz[2] = static_cast<int>(satz.size());
  satz.insert(satz.end(), 2, 0);
  satz[0] = static_cast<int>(satz.size()) - 1;
  texture_schreiben(satz.data());
}

// {6, 11, element or minus set, four values}
void texel_einlesen(Deckzeile& zeile) {
  // A short or absent data line leaves these defaults: 0 for the first two values, 1 for the last
  // two.
  int satz[] = {6, TEXTURE_AUSSCHNITT, 0, 0, 0, float2integer(1), float2integer(1)};
  bool gegeben = false;
  for (const std::string_view feld : parameterfelder(zeile)) {
    const bool element = feld.starts_with("ELEMENT");
    if (!element && !feld.starts_with("ELSET")) continue;
    int nummer = 0;
    if (element) deckganzzahl_lesen(zeile, parameterwert(feld), &nummer);
    // One word holds both kinds of target: positive is an element, negative a set, 0 neither.
    const int ziel =
        element ? interne_elementnummer[nummer] : -abaqusnummer_bestimmen(DECK_ELEMENTSET, parameterwert(feld), zeile);
    // The flag is set even if the target does not exist, so any second target is reported.
    if (std::exchange(gegeben, true) || !ziel)
      abaqus_fehler(90601, zeile, feld);
    else
      satz[2] = ziel;
  }
  // Fields beyond the fourth are ignored, and a further data line overwrites the values from the
  // first one on.
  while (datenzeile_lesen(zeile))
    for (std::size_t i = 0; i < std::min<std::size_t>(zeile.felder.size(), 4); ++i) {
      float wert = 0;
      deckzahl_lesen(zeile, zeile.felder[i], &wert);
      satz[3 + i] = float2integer(wert);
    }
  // Needs a target, and neither of the last two values may be 0.
  if (satz[2] && integer2float(satz[5]) != 0 && integer2float(satz[6]) != 0) texture_schreiben(satz);
}

}  // namespace

void abaqusergebnis_einlesen() {
  int ausgaben = 0;
  for (int block = 1; block <= abaqusblock_anzahl(); ++block) {
    const std::string_view keyword = abaquskeyword(block);
    const int ausgabe = zahl_des_wortes(ausgabekeywords, keyword);
    const auto einzeln = std::ranges::find(einzelleser, keyword, &Einzelleser::keyword);
    if (!ausgabe && einzeln == std::end(einzelleser)) continue;
    Deckzeile zeile = keywordzeile(block);
    if (ausgabe)
      ausgaben += ausgabe_einlesen(ausgabe, zeile);
    else
      einzeln->lesen(zeile);
    // Blocks not marked as done are reported later as standing in the wrong place.
    abaqusblock_erledigt(block);
  }
  // *OBSERVATION, *RESTART and *ELEMENT MATRIX OUTPUT alone do not prevent this message.
  if (!ausgaben && !prepost()) abaqus_fehler(90215, {});  // the interface asks for them when it computes
}

// One pass for both keywords keeps their records in the order of the deck. Without any *TEXTURE
// the *TEXEL blocks are left untaken.
void abaqustexture_einlesen() {
  if (abaqusbloecke("*TEXTURE").empty()) return;
  for (int block = 1; block <= abaqusblock_anzahl(); ++block) {
    const std::string_view keyword = abaquskeyword(block);
    if (keyword != "*TEXTURE" && keyword != "*TEXEL") continue;
    Deckzeile zeile = keywordzeile(block);
    (keyword == "*TEXTURE" ? texture_einlesen : texel_einlesen)(zeile);
    abaqusblock_erledigt(block);
  }
}

int schalen_ergebnis_existieren() {
  return ersten_suchen(element_anzahl(), [](int e) { return ist_schale(elementtyp_lesen(e)); }) != 0;
}

}  // namespace korvex
