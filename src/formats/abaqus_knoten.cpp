/*
 * Reads the *SYSTEM and *NODE blocks in the order of the deck and stores each node in global
 * coordinates. A frame of twelve floats is carried from block to block, so a *SYSTEM acts on the
 * nodes behind it until the next one. Once all nodes are stored the map of their numbers is built,
 * and only with it can numbers used twice be found. Node sets look their members up in this map
 * and must be read afterwards.
 */
#include "formats/abaqus_knoten.h"

#include <algorithm>
#include <cmath>
#include <string>

#include "formats/abaqus_meldungen.h"
#include "formats/abaqus_sets.h"
#include "formats/abaqus_token.h"
#include "model/knoten.h"
#include "model/nummernkarte.h"
#include "model/protokoll.h"
#include "model/vektor.h"

namespace korvex {

namespace {

// The values are the codes 1 to 3 of koordinatensystem_beruecksichtgen, and their order is that of
// the letters in punktangabe_bestimmen, which adds the position of the letter to the first one.
enum Punktangabe { RECHTWINKLIG = 1, ZYLINDRISCH, SPHAERISCH };

// Three axes, made right-handed and orthonormal; parallel a and b count as not given.
void achsen_ergaenzen(float* a, float* b, float* c) {
  const Vektor normale = kreuzprodukt(vektor(a), vektor(b));
  if (laenge(normale) == 0) {
    // Only the diagonal is written, which makes the global axes out of a frame filled with zeros.
    a[0] = b[1] = c[2] = 1;
    return;
  }
  // `b` only fixes the plane and is computed anew: a = (2, 0, 0) and b = (1, 1, 0) give the normal
  // (0, 0, 2), hence the axes (1, 0, 0), (0, 1, 0) and (0, 0, 1).
  const Vektor erste = normiert(vektor(a)), dritte = normiert(normale);
  ablegen(erste, a);
  ablegen(kreuzprodukt(dritte, erste), b);
  ablegen(dritte, c);
}

// The point along the local axes.
Vektor rechtwinklig(int art, const Vektor& p) {
  constexpr double grad = 0.017453292;
  if (art == RECHTWINKLIG) return p;
  if (art == ZYLINDRISCH) return {p.x * std::cos(p.y * grad), p.x * std::sin(p.y * grad), p.z};
  // The third value is the angle above the plane of the first two axes, not the one from the third
  // axis: (2, 0, 90) lies at 2 on the third axis.
  const double in_der_ebene = p.x * std::cos(p.z * grad);
  return {in_der_ebene * std::cos(p.y * grad), in_der_ebene * std::sin(p.y * grad), p.x * std::sin(p.z * grad)};
}

// The origin and two directions. Without these the axes stay as they were, and a block without any value ends the system.
void system_einlesen(int block, float* system) {
  // Counts the values over all lines of the block, so the nine may be spread over them freely.
  int i = 0;
  Deckzeile zeile = keywordzeile(block);
  const Deckstelle kopf = zeile;
  while (datenzeile_lesen(zeile))
    for (const std::string_view feld : zeile.felder) {
      float wert;
      deckzahl_lesen(zeile, feld, &wert);
      if (i < 9)
        system[i++] = wert;
      else
        abaqus_fehler(ANGABE_UEBERZAEHLIG, zeile, feld);
    }
  if (i == 1 || i == 2) abaqus_fehler(ANGABEN_FEHLEN, kopf, zahlentext(std::span(system, 3)));
  if (i > 3 && (i < 9 || laenge(kreuzprodukt(vektor(system + 3), vektor(system + 6))) == 0)) abaqus_fehler(10005, kopf);
  // After three values, -2 works on the old axes and leaves their directions; after none, -1
  // brings back the global frame.
  koordinatensystem_beruecksichtgen(i ? -2 : -1, system, nullptr);
}

// R, C or S
int punktangabe_bestimmen(std::string_view wert, const Deckstelle& stelle) {
  constexpr std::string_view kennbuchstaben = "RCS";
  // Only the first letter counts: "CYLINDRICAL" is found at 1 and gives 2. An empty value has no
  // front and must not be asked for it.
  const std::size_t i = wert.empty() ? std::string_view::npos : kennbuchstaben.find(wert.front());
  if (i != std::string_view::npos) return RECHTWINKLIG + static_cast<int>(i);
  abaqus_fehler(10004, stelle, wert);
  return RECHTWINKLIG;
}

// "17, 0., 1.5": a node; its mark keeps the line for the message about numbers used twice.
void knoten_einlesen(const Deckzeile& zeile, int art, float* system) {
  const auto& felder = zeile.felder;
  int nummer;
  decknummer_lesen(zeile, felder[0], &nummer);
  if (nummer <= 0) abaqus_fehler(10002, zeile, felder[0]);
  // Coordinates left out stay zero.
  float xyz[3] = {};
  for (std::size_t i = 1; i < felder.size(); ++i) {
    if (i <= 3)
      deckzahl_lesen(zeile, felder[i], &xyz[i - 1]);
    else
      abaqus_fehler(-1, zeile, felder[i]);
  }
  koordinatensystem_beruecksichtgen(art, system, xyz);
  knoten_markieren(knoten_schreiben(std::max(nummer, 0), xyz), zeile.code);
}

void knotenblock_einlesen(int block, float* system) {
  Deckzeile zeile = keywordzeile(block);
  const auto [nset, angabe] = parameter_einlesen(zeile, {"NSET", "SYSTEM"});
  if (nset && *nset != "ALL") abaqus_fehler(-10002, zeile, *nset);  // our own decks say this: every node
  const int art = angabe ? punktangabe_bestimmen(*angabe, zeile) : RECHTWINKLIG;
  saetze_erwarten(speicher[KNOTEN], datenzeilen_anzahl(block), knotenwoerter);
  while (datenzeile_lesen(zeile)) knoten_einlesen(zeile, art, system);
}

void doppelte_nummern_melden(int erster) {
  for (int k = erster; k <= knoten_anzahl(); ++k) {
    const int nummer = knotennummer_lesen(k);
    // The map holds one place for a number. If two nodes share one, that of the two to which the
    // map does not point is reported, with the line kept in its mark.
    if (nummer > 0 && interne_knotennummer[nummer] != k) abaqus_fehler(10003, {knoten_markieren(k, 0)}, nummer);
  }
}

}  // namespace

void koordinatensystem_beruecksichtgen(int art, float* system, float* punkt) {
  float *ursprung = system, *a = system + 3, *b = system + 6, *c = system + 9;
  if (art == -1) std::fill(system, system + 12, 0.f);
  if (art == -1 || art == -2) achsen_ergaenzen(a, b, c);
  // The codes -1 and -2 end here, before `punkt` is used, so their callers may pass nullptr.
  if (art < RECHTWINKLIG) return;
  const Vektor p = rechtwinklig(art, vektor(punkt));
  ablegen(vektor(ursprung) + p.x * vektor(a) + p.y * vektor(b) + p.z * vektor(c), punkt);
}

void abaqusknoten_einlesen() {
  const int erster = knoten_anzahl() + 1;
  float system[12];
  koordinatensystem_beruecksichtgen(-1, system, nullptr);
  for (int block = 1; block <= abaqusblock_anzahl(); ++block) {
    if (abaquskeyword(block) == "*SYSTEM") system_einlesen(block, system);
    if (abaquskeyword(block) != "*NODE") continue;
    knotenblock_einlesen(block, system);
    abaqusblock_erledigt(block);
  }
  knotennummern_anlegen(erster);
  doppelte_nummern_melden(erster);
  // The marks still hold lines of the deck. The contact reader takes any mark other than zero as a
  // sign, so none may be left.
  marken_loeschen(speicher[KNOTEN]);
  debug("    " + std::to_string(knoten_anzahl() - erster + 1) + " Knoten eingelesen");
}

void abaqusknotenset_einlesen() {
  abaqussets_einlesen({"*NSET", "NSET", DECK_KNOTENSET, speicher[KNOTENSETS], speicher[KNOTEN], interne_knotennummer, 20002});
}

}  // namespace korvex
