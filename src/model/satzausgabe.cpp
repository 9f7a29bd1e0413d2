/*
 * Turns one record of the model store into readable lines of text. satz_in_worten() checks kind
 * and index, writes the head line and hands the text to the function that the table zeigen holds
 * for the kind, which appends its lines through zeile(). Kinds with no function get their words
 * listed as they are. Indices that lead to other records pass vorhanden() before they are
 * followed, so a broken one shows up as a number, a question mark or a remark, and the rest of the
 * record can still be read.
 */
#include "model/satzausgabe.h"

#include <cstdio>
#include <cstdlib>

#include "model/element.h"
#include "model/knoten.h"
#include "model/koordinatensystem.h"
#include "model/material.h"
#include "model/mpc.h"
#include "model/property.h"
#include "model/randbedingung.h"
#include "model/sets.h"
#include "model/topologie.h"

namespace korvex {

namespace {

// Indexed by Speicherart, so the order must be that of the enum, as in zeigen below.
constexpr const char* artnamen[speicherarten] = {
    "Koordinatensystem", "Material",   "Property", "Knoten",   "Knotenset",           "Element",   "Elementset", "MPC",
    "Randbedingung",     "Berechnung", "Kopplung", "Ergebnis", "Ergebnisdarstellung", "Geometrie", "Textur"};

// Values begin in one column: "Ziel" gets 13 blanks, "Funktionsverlauf" with its 16 letters just
// one. A name of 17 letters or more still gets one blank, since the subtraction would wrap around
// below zero.
void zeile(std::string& text, std::string_view name, std::string_view wert) {
  constexpr std::size_t breite = 17;
  text += "  " + std::string(name) + std::string(name.size() < breite ? breite - name.size() : 1, ' ') + std::string(wert) + "\n";
}

std::string zahl_in_worten(float wert) {
  char text[recordpuffer];
  return {text, static_cast<std::size_t>(floatwert_genau_ausgeben(wert, text))};
}

// 5 becomes "13": the first and the third place.
std::string maske_in_worten(int maske) {
  // Only the lowest nine bits count, and a mask of 0 gives an empty text.
  std::string stellen;
  for (int i = 0; i < 9; ++i)
    if (maske >> i & 1) stellen += std::to_string(i + 1);
  return stellen;
}

// The bits of a float make an integer larger than any number or index here.
std::string wort_in_worten(int wort) {
  // A store word doesn't tell whether it is an integer or a float, so its size decides. 1.0f has
  // the bits of 1065353216, lies above the limit and is written as a float; 100000000 is still an
  // integer. The absolute value is taken in long long because -0.0f has the bits of the smallest
  // int, whose positive counterpart doesn't fit into an int.
  constexpr int groesste_nummer = 100'000'000;
  return std::abs(static_cast<long long>(wort)) <= groesste_nummer ? std::to_string(wort) : zahl_in_worten(i2f(&wort));
}

template <class Wort>
std::string liste(std::span<const int> werte, Wort wort) {
  std::string text;
  for (const int w : werte) text += (text.empty() ? "" : ", ") + wort(w);
  return text;
}
std::string liste(std::span<const int> werte) { return liste(werte, wort_in_worten); }

std::string gleitwerte(const float* werte, int anzahl) {
  std::string text;
  for (int i = 0; i < anzahl; ++i) text += (i ? ", " : "") + zahl_in_worten(werte[i]);
  return text;
}

// Records count from 1, so 0 and negative indices are never there.
bool vorhanden(Speicherart art, int i) { return i >= 1 && i <= satz_anzahl(speicher[art]); }

std::string knoten_in_worten(int k) { return vorhanden(KNOTEN, k) ? std::to_string(knotennummer_lesen(k)) : "?"; }
std::string element_in_worten(int e) { return vorhanden(ELEMENTE, e) ? std::to_string(elementnummer_lesen(e)) : "?"; }

// Shows at most 20 members, then the full count: a set of 25 ends with ", ... 25". Any kind but
// KNOTENSETS is read as a set of elements.
std::string mitglieder_in_worten(Speicherart sets, int set) {
  const std::span<const int> mitglieder = zaehlinhalt(setmitglieder(speicher[sets], set));
  constexpr std::size_t gezeigte = 20;
  const auto wort = sets == KNOTENSETS ? knoten_in_worten : element_in_worten;
  const std::string text = liste(mitglieder.first(std::min(mitglieder.size(), gezeigte)), wort);
  return "{" + text + (mitglieder.size() > gezeigte ? ", ... " + std::to_string(mitglieder.size()) : "") + "}";
}

// A missing set is named by its index alone, since its name and members can't be read.
std::string set_in_worten(Speicherart sets, int set) {
  if (!vorhanden(sets, set)) return satzbezeichnung(sets, set) + ", das es nicht gibt";
  return std::string(artnamen[sets]) + " " + std::string(setname(speicher[sets], set)) + " " + mitglieder_in_worten(sets, set);
}

// `name` is called only for a record that exists. Otherwise the bare index stands there, such as
// 0.
std::string name_oder_index(Speicherart art, int i, std::string_view (*name)(int)) {
  return vorhanden(art, i) ? std::string(name(i)) : std::to_string(i);
}

// ---- One function a kind: what stands behind the head line

void system_zeigen(std::string& text, int i) {
  constexpr const char* zeilen[] = {"Achse 1", "Ebene 1-2", "Ursprung"};
  zeile(text, "Name", koordinatensystemname(i));
  for (int k = 0; k < 3; ++k) zeile(text, zeilen[k], gleitwerte(koordinatensystemachsen_lesen(i) + 3 * k, 3));
}

void material_zeigen(std::string& text, int i) {
  constexpr const char* bloecke[] = {"Elastizitaet",   "Dichte",        "Ausdehnung",      "Plastizitaet",
                                     "Permeabilitaet", "Waermeleitung", "Waermekapazitaet"};
  // Blocks count from 1 and the labels from 0. A block added to the enum without a label stops the
  // build here, before the loop could read past the labels.
  static_assert(std::size(bloecke) == MATERIAL_ENDE - 1);
  zeile(text, "Name", materialname(i));
  // A block without values comes as null and gets no line.
  for (int block = 1; block < MATERIAL_ENDE; ++block)
    if (const int* werte = materialwerte_lesen(i, block)) zeile(text, bloecke[block - 1], liste(zaehlinhalt(werte)));
}

void property_zeigen(std::string& text, int i) {
  zeile(text, "Name", propertyname(i));
  zeile(text, "Typ", std::to_string(propertytyp_lesen(i)));
  zeile(text, "Material", name_oder_index(MATERIALIEN, propertymaterial_lesen(i), materialname));
  zeile(text, "Physik", std::to_string(propertyphysik_lesen(i)));
  zeile(text, "System", name_oder_index(KOORDINATENSYSTEME, propertykoordinatensystem_lesen(i), koordinatensystemname));
  if (const int* werte = propertywerte_lesen(i)) zeile(text, "Werte", liste(zaehlinhalt(werte)));
}

void knoten_zeigen(std::string& text, int i) {
  zeile(text, "Nummer", std::to_string(knotennummer_lesen(i)));
  zeile(text, "Ort", gleitwerte(knotenkoordinaten(i), 3));
  zeile(text, "Woerter 5 bis 9", liste({knotensatz(i) + 5, 5}));
}

void element_zeigen(std::string& text, int i) {
  const int typ = elementtyp_lesen(i);
  zeile(text, "Nummer", std::to_string(elementnummer_lesen(i)));
  // The sign of the type only says that the element is switched off. The shape is looked up
  // without it.
  zeile(text, "Typ", std::string(elementgestalt(std::abs(typ)).name) + (typ < 0 ? ", abgeschaltet" : ""));
  zeile(text, "Property", name_oder_index(PROPERTIES, elementproperty_lesen(i), propertyname));
  zeile(text, "Woerter 4 und 5", liste({elementsatz(i) + 4, 2}));
  zeile(text, "Knoten", liste(zaehlinhalt(elementknoten_lesen(i)), knoten_in_worten));
}

void mpc_zeigen(std::string& text, int i) {
  char name[recordpuffer], flaeche[recordpuffer];
  mpcnamen_lesen(i, name, flaeche);
  zeile(text, "Name", name);
  zeile(text, "Typ", mpctyp_lesen(i) == MPC_RBE2 ? "RBE2" : mpctyp_lesen(i) == MPC_RBE3 ? "RBE3" : "Kopplung");
  zeile(text, "Freiheitsgrade", maske_in_worten(mpcfreiheitsgrad_lesen(i)));
  const int* paare = mpcknoten_lesen(i);
  std::string knoten;
  // The nodes stand at the odd places, each followed by a second word that is not shown. With 4 in
  // paare[0], paare[1] and paare[3] are written.
  for (int k = 1; k < paare[0]; k += 2) knoten += (k > 1 ? ", " : "") + knoten_in_worten(paare[k]);
  zeile(text, "Knoten", knoten);
}

// A negative target is a set: -3 means set 3. For ZIEL_KNOTENSETS the word names a set whatever
// its sign.
std::string ziel_in_worten(Bedingungsziel art, int ziel) {
  const bool knoten = art != ZIEL_ELEMENT;
  if (ziel < 0 || art == ZIEL_KNOTENSETS) return set_in_worten(knoten ? KNOTENSETS : ELEMENTSETS, std::abs(ziel));
  return knoten ? "Knoten " + knoten_in_worten(ziel) : "Element " + element_in_worten(ziel);
}

void randbedingung_zeigen(std::string& text, int i) {
  const std::span<const int> r = zaehlfeld(randbedingungen_lesen(i));
  const Randbedingungsart& art = randbedingungsart(r[RW_TYP]);
  // `gezeigt` is the first word that has no line yet. Each target moves it on by one, and whatever
  // remains from there is listed as plain values.
  std::size_t gezeigt = RW_ZIEL;
  if (art.ziel != OHNE_ZIEL) zeile(text, "Ziel", ziel_in_worten(art.ziel, r[gezeigt++]));
  if (art.ziel == ZIEL_KNOTENSETS) zeile(text, "und", ziel_in_worten(art.ziel, r[gezeigt++]));
  // With an amplitude, place and amplitude have fixed positions, so the values start at RW_WERT
  // however many targets came before. The amplitude is the index of another condition, and 0 means
  // none.
  if (art.amplitude) {
    zeile(text, "Stelle", art.stelle == STELLENMASKE ? maske_in_worten(r[RW_STELLE]) : std::to_string(r[RW_STELLE]));
    if (r[RW_AMPLITUDE]) zeile(text, "Funktionsverlauf", name_oder_index(RANDBEDINGUNGEN, r[RW_AMPLITUDE], amplitudenname));
    gezeigt = RW_WERT;
  }
  // Must stay ahead of subspan(), which may not start beyond the end. It also spares an empty
  // line.
  if (gezeigt < r.size()) zeile(text, "Werte", liste(r.subspan(gezeigt)));
}

void knotenset_zeigen(std::string& text, int i) { zeile(text, "Inhalt", set_in_worten(KNOTENSETS, i)); }
void elementset_zeigen(std::string& text, int i) { zeile(text, "Inhalt", set_in_worten(ELEMENTSETS, i)); }

// Kinds after Randbedingung have no entry and are therefore null, which satz_in_worten() tests
// before the call.
constexpr void (*zeigen[speicherarten])(std::string&, int) = {system_zeigen,     material_zeigen,  property_zeigen,
                                                              knoten_zeigen,     knotenset_zeigen, element_zeigen,
                                                              elementset_zeigen, mpc_zeigen,       randbedingung_zeigen};

}  // namespace

// Doesn't look into the store, so it can also name a record that doesn't exist. `art` must be
// valid.
std::string satzbezeichnung(Speicherart art, int i) { return std::string(artnamen[art]) + " " + std::to_string(i); }

std::string satz_in_worten(Speicherart art, int i) {
  // The range of `art` is checked first, because vorhanden() already uses it as an index.
  if (art < 0 || art >= speicherarten || !vorhanden(art, i)) return "Diesen Satz gibt es nicht\n";
  std::string text = satzbezeichnung(art, i);
  if (art == RANDBEDINGUNGEN) text += ": " + std::string(randbedingungsart(randbedingungstyp_lesen(i)).name);
  text += ", Marke " + std::to_string(satz_markieren(speicher[art], i, 0)) + "\n";
  if (zeigen[art])
    zeigen[art](text, i);
  else
    zeile(text, "Woerter", liste(satzwoerter(speicher[art], i).subspan(1)));
  return text;
}

// stderr isn't held back in a buffer, so the text appears even while a debugger has stopped the
// program.
void satz_ausgeben(Speicherart art, int i) { std::fputs(satz_in_worten(art, i).c_str(), stderr); }

}  // namespace korvex
