#include "editing/elementumbau.h"

#include <algorithm>
#include <array>
#include <span>
#include <unordered_map>
#include <utility>
#include <vector>

#include "editing/elementbau.h"
#include "editing/elementzerlegung.h"
#include "editing/lagerung.h"
#include "mesh/elementmass.h"
#include "mesh/oberflaechen.h"
#include "model/element.h"
#include "model/geometrie.h"
#include "model/knoten.h"
#include "model/mpc.h"
#include "model/randbedingungsziele.h"
#include "model/topologie.h"

namespace korvex {

namespace {

// ---- with and without mid-side nodes

// 0 when this is no element to be converted. A flat solid gets the full type, which is drawn as the one face that it is.
int umgewandelter_typ(int key, int element) {
  const int typ = elementtyp_lesen(element), linear = elementgestalt(typ).linear;
  if (key == ZU_QUADRATISCH && !hat_kantenmitten(typ)) return elementgestalt(typ).quadratisch;
  if (key != ZU_LINEAR || !hat_kantenmitten(typ)) return 0;
  return solid_ist_flach(typ, elementknoten_lesen(element)) ? elementgestalt(linear).grundtyp : linear;
}

// By element: the type that it is to get, 0 = it stays.
std::vector<int> neue_typen_lesen(int key) {
  std::vector<int> typen(element_anzahl() + 1);
  for (int i = 1; i <= prepost_anzahl(); ++i) {
    if (prepostkey(i) != key) continue;
    for (const int e : zaehlinhalt(prepost_lesen(i) + 1)) typen[e] = umgewandelter_typ(key, e);
  }
  return typen;
}

// Without the mid-side nodes of its neighbours the mesh would gape where converted elements meet quadratic ones.
void vorhandene_kantenmitten_speichern(const std::vector<int>& neue_typen) {
  std::vector<bool> betroffen(knoten_anzahl() + 1);
  for (int e = 1; e <= element_anzahl(); ++e)
    for (int i = 1; neue_typen[e] && i <= elementknoten_lesen(e)[0]; ++i) betroffen[elementknoten_lesen(e)[i]] = true;
  for (int e = 1; e <= element_anzahl(); ++e) {
    const int* knoten = elementknoten_lesen(e);
    for (const Kantenmitte& kante : kantenmitten(elementtyp_lesen(e))) {
      const auto [a, b] = std::minmax({knoten[kante.ecke1], knoten[kante.ecke2]});
      if (betroffen[a] && betroffen[b] && !zwischenknoten_bestimmen(a, b)) zwischenknoten_speichern(a, b, knoten[kante.knoten]);
    }
  }
}

std::vector<int> umgewandelte_knoten(int element, int typ, Zerlegung& zerlegung) {
  const std::span<const int> alte = zaehlinhalt(elementknoten_lesen(element));
  std::vector<int> knoten(alte.begin(), alte.begin() + elementgestalt(typ).ecken);
  for (const Kantenmitte& kante : kantenmitten(typ)) {
    const int ecken[] = {knoten[kante.ecke1 - 1], knoten[kante.ecke2 - 1]};
    knoten.push_back(mittelknoten_bestimmen(zerlegung, 2, ecken));
  }
  for (const int k : alte) element_weg_vom_knoten(k);
  for (const int k : knoten) element_am_knoten(k);
  return knoten;
}

// The elements from `erstes` to the one before `ende`, in one piece.
void saetze_uebernehmen(Speicherpaar& neu, int erstes, int ende) {
  if (erstes == ende) return;
  const int von = elementzeiger[erstes], bis = ende > element_anzahl() ? elementfeld[0] + 1 : elementzeiger[ende];
  const int verschiebung = neu.feld.woerter[0] + 1 - von;
  woerter_schreiben(neu.feld, {elementfeld + von, elementfeld + bis});
  for (int e = erstes; e < ende; ++e) wort_schreiben(neu.zeiger, elementzeiger[e] + verschiebung);
}

// Calls f(mid-side node, one end of its edge, the other).
template <class Funktion>
void kantenmitten_besuchen(std::span<const int> elemente, Funktion f) {
  for (const int e : elemente) {
    const int* knoten = elementknoten_lesen(e);
    for (const Kantenmitte& k : kantenmitten(elementtyp_lesen(e))) f(knoten[k.knoten], knoten[k.ecke1], knoten[k.ecke2]);
  }
}

// ---- two triangles

bool ist_dreieck(int element) { return elementgestalt(elementtyp_lesen(element)).grundtyp == E_DREIECK3; }

// {a1, b, a2, a3}: the tip of the second triangle inserted into the first one. False when they have no edge in common, or
// all three.
bool viereck_bilden(int dreieck1, int dreieck2, int* viereck) {
  if (!ist_dreieck(dreieck1) || !ist_dreieck(dreieck2)) return false;
  const int *a = elementknoten_lesen(dreieck1) + 1, *b = elementknoten_lesen(dreieck2) + 1;
  for (int i = 0; i < 3; ++i)
    for (int k = 0; k < 3; ++k) {
      const int a1 = a[i], a2 = a[(i + 1) % 3], a3 = a[(i + 2) % 3], spitze = b[(k + 2) % 3];
      if (std::minmax({a1, a2}) != std::minmax({b[k], b[(k + 1) % 3]}) || spitze == a3) continue;
      const int ecken[] = {a1, spitze, a2, a3};
      std::ranges::copy(ecken, viereck);
      return true;
    }
  return false;
}

// How far the corners are from right angles, in degrees; `unbrauchbar` when the triangles make no good quadrilateral.
constexpr float unbrauchbar = 90;
float vierecksguete(int dreieck1, int dreieck2) {
  constexpr float kleinster_winkel = 45, groesster_winkel = 135, kleinster_kosinus = 0.9f;
  int liste[5] = {4};
  if (!viereck_bilden(dreieck1, dreieck2, liste + 1)) return unbrauchbar;
  float masse[4], n[3], m[3];
  extreme_elementwinkel_bestimmen(E_VIERECK4, liste, masse);
  elementnormale(dreieck1, n);
  elementnormale(dreieck2, m);
  const bool eben = n[0] * m[0] + n[1] * m[1] + n[2] * m[2] > kleinster_kosinus;
  if (!eben || !(masse[0] > kleinster_winkel) || !(masse[1] < groesster_winkel)) return unbrauchbar;
  return std::abs(90 - masse[0]) + std::abs(90 - masse[1]);
}

// The marked triangle behind an edge that exactly two triangles share.
int markierter_nachbar(const Knotenelemente& tabelle, int dreieck, int a, int b) {
  int anzahl = 0, nachbar = 0;
  gemeinsame_besuchen(tabelle, a, b, [&](int e) {
    if (e != dreieck && ist_dreieck(e)) ++anzahl, nachbar = e;
  });
  return anzahl == 1 && element_markieren(nachbar, 0) ? nachbar : 0;
}

int besten_partner_bestimmen(const Knotenelemente& tabelle, int dreieck) {
  const int* knoten = elementknoten_lesen(dreieck);
  int partner = 0;
  float beste = unbrauchbar;
  for (const Elementseite& kante : dreieckkanten) {
    const int nachbar = markierter_nachbar(tabelle, dreieck, knoten[kante.ecken[0]], knoten[kante.ecken[1]]);
    const float guete = nachbar ? vierecksguete(dreieck, nachbar) : unbrauchbar;
    if (guete < beste) beste = guete, partner = nachbar;
  }
  return partner;
}

// ---- collapsed elements

// Pairs of corners that have fallen together, and the corners of what is left: each of the six sides falls onto an edge in two
// ways. Whatever isn't listed has lost its volume or would need another shape.
struct Zusammenfall {
  int ecken;
  std::array<int, 4> paare;
  std::array<int, 6> rest;
};
constexpr Zusammenfall zusammenfaelle[] = {
    {4, {1, 2}, {1, 3, 4}},
    {4, {2, 3}, {1, 2, 4}},
    {4, {3, 4}, {1, 2, 3}},
    {4, {1, 4}, {1, 2, 3}},
    {8, {1, 2, 5, 6}, {1, 3, 4, 5, 7, 8}},
    {8, {2, 3, 6, 7}, {1, 2, 4, 5, 6, 8}},
    {8, {3, 4, 7, 8}, {1, 2, 3, 5, 6, 7}},
    {8, {1, 4, 5, 8}, {1, 2, 3, 5, 6, 7}},
    {8, {1, 4, 2, 3}, {1, 8, 5, 2, 7, 6}},
    {8, {1, 2, 3, 4}, {1, 5, 6, 4, 8, 7}},
    {8, {5, 8, 6, 7}, {1, 4, 5, 2, 3, 6}},
    {8, {5, 6, 7, 8}, {1, 5, 2, 4, 8, 3}},
    {8, {1, 5, 2, 6}, {1, 4, 8, 2, 3, 7}},
    {8, {2, 6, 3, 7}, {2, 1, 5, 3, 4, 8}},
    {8, {3, 7, 4, 8}, {1, 4, 5, 2, 3, 6}},
    {8, {1, 5, 4, 8}, {2, 1, 6, 3, 4, 7}},
};

// Null when there is nothing left that an element could fill.
const Zusammenfall* zusammenfall_bestimmen(int element) {
  const int* knoten = elementknoten_lesen(element);
  std::array<int, 4> paare{};
  std::size_t n = 0;
  for (int i = 1; i <= knoten[0]; ++i)
    for (int k = i + 1; k <= knoten[0]; ++k) {
      if (knoten[i] != knoten[k]) continue;
      if (n == paare.size()) return nullptr;
      paare[n++] = i;
      paare[n++] = k;
    }
  const auto fall =
      std::ranges::find_if(zusammenfaelle, [&](const Zusammenfall& z) { return z.ecken == knoten[0] && z.paare == paare; });
  return fall == std::end(zusammenfaelle) ? nullptr : fall;
}

// False when nothing is left.
bool rest_anlegen(int element) {
  const int typ = elementtyp_lesen(element), grundtyp = elementgestalt(typ).grundtyp;
  const bool viereck = grundtyp == E_VIERECK4;
  if (!viereck && grundtyp != E_HEXAEDER8) return false;
  const Zusammenfall* fall = zusammenfall_bestimmen(element);
  if (!fall) return false;
  int knoten[6];
  const std::size_t anzahl = viereck ? 3 : 6;
  for (std::size_t i = 0; i < anzahl; ++i) knoten[i] = elementknoten_lesen(element)[fall->rest[i]];
  element_anlegen(!viereck             ? E_KEIL6
                  : ist_reduziert(typ) ? E_DREIECK3_REDUZIERT
                                       : E_DREIECK3,
                  elementnummer_lesen(element), elementproperty_lesen(element), {knoten, anzahl});
  return true;
}

// Each node keeps one pair, with all of its weight; the reference node does not lead itself. The words behind the pairs that are
// left stay unused. Returns whether anything is still coupled.
bool wiederholte_paare_vereinen(int mpc) {
  constexpr double nichts = 1e-3;
  int *paare = mpcknoten_lesen(mpc), woerter = 0;
  const bool gewichtet = mpctyp_lesen(mpc) != MPC_RBE2;
  std::unordered_map<int, int> stellen;  // of its weight
  double eigenes = 0, uebriges = 0;
  for (int i = 1; i < paare[0]; i += 2) {
    const int knoten = paare[i];
    const float gewicht = integer2float(paare[i + 1]);
    const auto [stelle, erstes] = stellen.try_emplace(knoten, woerter + 2);
    if (i > 1) (stelle->second == 2 ? eigenes : uebriges) += static_cast<double>(gewicht);
    if (erstes) {
      paare[++woerter] = knoten;
      paare[++woerter] = float2integer(gewicht);
      continue;
    }
    element_weg_vom_knoten(knoten);
    if (int& summe = paare[stelle->second]; gewichtet && stelle->second > 2)
      summe = float2integer(integer2float(summe) + gewicht);
  }
  paare[0] = woerter;
  return woerter > 2 && (!gewichtet || uebriges > nichts * eigenes);
}

}  // namespace

void element_typ_modifizieren_speichern(int key) {
  const std::vector<int> neue_typen = neue_typen_lesen(key);
  Zerlegung zerlegung = zerlegung_beginnen();
  if (key == ZU_QUADRATISCH) vorhandene_kantenmitten_speichern(neue_typen);
  if (key == ZU_LINEAR) {
    std::vector<int> elemente;
    for (int e = 1; e <= element_anzahl(); ++e)
      if (neue_typen[e]) elemente.push_back(e);
    kantenmitten_aufgeben(zerlegung, elemente);
  }

  // Every element keeps its place in a new store, so that nothing that names it has to change.
  Speicherpaar neu;
  wortfeld_anlegen(neu.zeiger);
  wortfeld_anlegen(neu.feld);
  saetze_erwarten(neu, element_anzahl(), elementfeld[0] / std::max(element_anzahl(), 1) + 1);
  for (int e = 1; e <= element_anzahl(); ++e) {
    const int erstes = e;
    while (e <= element_anzahl() && !neue_typen[e]) ++e;
    saetze_uebernehmen(neu, erstes, e);
    if (e > element_anzahl()) break;
    const std::span<const int> satz = satzwoerter(speicher[ELEMENTE], e);
    const std::vector<int> knoten = umgewandelte_knoten(e, neue_typen[e], zerlegung);
    const int kopf[] = {satz[0], neue_typen[e], satz[2], satz[3], 1, satz[5], static_cast<int>(knoten.size())};
    satz_schreiben(neu, kopf, knoten);
  }
  speicher[ELEMENTE].zeiger = std::move(neu.zeiger);
  speicher[ELEMENTE].feld = std::move(neu.feld);
  zerlegung_abschliessen(zerlegung);
}

void kantenmitten_aufgeben(Zerlegung& zerlegung, std::span<const int> elemente) {
  std::vector<bool> mitten(knoten_anzahl() + 1);
  kantenmitten_besuchen(elemente, [&](int mitte, int ecke1, int ecke2) {
    if (mitten[mitte]) return;
    zerlegung.zwischen.insert(zerlegung.zwischen.end(), {mitte, 2, ecke1, ecke2});
    zerlegung.aufgegebene.push_back(mitte);
    mitten[mitte] = true;
  });
  lagerung_aufheben(mitten);
}

bool kantenmitten_belastet(std::span<const int> elemente) {
  std::vector<bool> mitten(knoten_anzahl() + 1);
  kantenmitten_besuchen(elemente, [&](int mitte, int, int) { mitten[mitte] = true; });
  for (int i = 1; i <= randbedingungen_anzahl(); ++i) {
    const int* b = randbedingungen_lesen(i);
    if (b[RW_TYP] == R_PUNKTLAST && std::ranges::any_of(zielknoten(b), [&](int k) { return mitten[k]; })) return true;
  }
  return false;
}

bool kanten_unter_druck(std::span<const int> elemente) {
  constexpr int erste_kante = 11;
  std::vector<bool> gefragt(element_anzahl() + 1);
  for (const int e : elemente) gefragt[e] = ist_schale(elementtyp_lesen(e));
  return ersten_suchen(randbedingungen_anzahl(), [&](int i) {
    const int* b = randbedingungen_lesen(i);
    return b[RW_TYP] == R_FLAECHENLAST && b[RW_STELLE] >= erste_kante &&
           std::ranges::any_of(zielelemente(b), [&](int e) { return gefragt[e]; });
  });
}

bool kantenmitten_gebogen(std::span<const int> elemente) {
  constexpr double gerade = 0.01;  // of the edge: a circle of 80 edges. The corners of a finer one add 2 % to its stress
  bool gebogen = false;
  kantenmitten_besuchen(elemente, [&](int mitte, int ecke1, int ecke2) {
    const Vektor kante = knotenort(ecke2) - knotenort(ecke1);
    gebogen |= laenge(kreuzprodukt(kante, knotenort(mitte) - knotenort(ecke1))) > gerade * punktprodukt(kante, kante);
  });
  return gebogen;
}

int benachbarte_dreiecke(int modus, int* satz) {
  const int dreieck1 = satz[1], dreieck2 = satz[2];
  int viereck[4];
  if (!viereck_bilden(dreieck1, dreieck2, viereck)) return 0;
  if (modus == 1) return 1;
  if (modus == 3) {
    std::ranges::copy(viereck, satz + 4);
    return 0;
  }
  element_anlegen(elementtyp_lesen(dreieck1) + 1, elementnummer_lesen(dreieck1), elementproperty_lesen(dreieck1), viereck);
  element_markieren(dreieck1, GEWAEHLT);
  element_markieren(dreieck2, GEWAEHLT);
  return 0;
}

int ausgewaehle_dreiecke_zu_vierecken_vereinen(int key) {
  const Knotenelemente tabelle = knotenelemente_bestimmen();
  bool eroeffnet = false;
  for (int e = 1; e <= element_anzahl(); ++e) {
    if (!element_markieren(e, 0) || !ist_dreieck(e)) continue;
    const int partner = besten_partner_bestimmen(tabelle, e);
    if (!partner) continue;
    if (!std::exchange(eroeffnet, true)) prepost_eintrag(key, 0);
    for (const int dreieck : {e, partner}) {
      prepost_eintrag(0, dreieck);
      element_markieren(dreieck, -1);
    }
  }
  return 0;
}

int element_ist_degeneriert(int element) {
  std::vector<int> knoten;
  const int *liste = element > 0 ? elementknoten_lesen(element) : mpcknoten_lesen(-element), schritt = element > 0 ? 1 : 2;
  for (int i = 1; i <= liste[0]; i += schritt) knoten.push_back(liste[i]);
  std::ranges::sort(knoten);
  return std::ranges::adjacent_find(knoten) != knoten.end();
}

bool degenerierte_elmente_bearbeiten(int element) {
  if (element > 0) {
    const bool rest = rest_anlegen(element);
    element_markieren(element, GEWAEHLT);
    return rest;
  }
  const bool rest = wiederholte_paare_vereinen(-element);
  if (!rest) mpc_markieren(-element, GEWAEHLT);
  return rest;
}

}  // namespace korvex
