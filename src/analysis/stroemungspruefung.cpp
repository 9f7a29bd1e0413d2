/*
 * Goes through conditions, materials, nodes and settings for combinations that have no effect or
 * don't fit together, and reports them as warnings, a hint, or an error where flow and structure
 * share a node. The checks run in a fixed order from one entry point; those that matter without a
 * flow come before its early return. They only read the model and build their own lists by node
 * number on each call. The test for missing inflow turbulence can also be called alone; it
 * combines the prescribed velocities with the free sides of the flow elements.
 */
#include "analysis/stroemungspruefung.h"

#include <algorithm>
#include <cmath>
#include <set>
#include <span>
#include <string>
#include <utility>
#include <vector>

#include "elements/fluidwerte.h"
#include "elements/materialwerte.h"
#include "elements/stroemung.h"
#include "model/einstellungen.h"
#include "model/element.h"
#include "model/fensterwarnungen.h"
#include "model/knoten.h"
#include "model/material.h"
#include "model/oberflaechen.h"
#include "model/property.h"
#include "model/protokoll.h"
#include "model/randbedingungsziele.h"
#include "model/text.h"
#include "model/topologie.h"
#include "model/vektor.h"

namespace korvex {

namespace {

// ---- Conditions and the physics of their nodes

// A condition does something at nodes of one kind, and nothing at others. Sets may hold both: one that fits is enough.
struct Wirkungsort {
  int typ;
  bool (*wirkt)(int knoten);
  // Nodes at which the condition is in vain. A condition whose nodes match neither test stays
  // without a warning.
  bool (*vergeblich)(int knoten);
  std::string_view warnung;
};
bool in_struktur(int k) { return strukturknoten(k) != 0; }
bool in_stroemung(int k) { return fluidknoten(k) != 0; }
bool in_stroemung_ohne_waerme(int k) { return fluidknoten(k) && !temperaturknoten(k); }
constexpr Wirkungsort wirkungsorte[] = {
    {R_VERSCHIEBUNG, in_struktur, in_stroemung, lager_ohne_fluid},
    {R_FLUID, in_stroemung, in_struktur, stroemungsgroesse_an_struktur},
    {R_TEMPERATUR, in_struktur, in_stroemung_ohne_waerme, temperatur_ohne_waerme},  // a warm wall may share nodes with the flow
};

// Ends at the first condition found, so each row of the table warns at most once. A displacement
// on a set with one structural and one flow node passes; on the flow node alone it is reported.
void wirkungslose_bedingung_melden(const Wirkungsort& ort) {
  for (int i = 1; i <= randbedingungen_anzahl(); ++i) {
    const int* b = randbedingungen_lesen(i);
    if (b[RW_TYP] != ort.typ || std::ranges::any_of(zielknoten(b), ort.wirkt)) continue;
    const auto erster = std::ranges::find_if(zielknoten(b), ort.vergeblich);
    if (erster == zielknoten(b).end()) continue;
    return berechnung_fehler(WARNUNG,
                             std::string(ort.warnung) + formatiert("\n zuerst am Knoten > %i <", knotennummer_lesen(*erster)));
  }
}

// Indexed by node number, which starts at 1, so entry 0 stays unused. Where conditions overlap,
// the later one wins for each component. A component without a condition stays 0 and looks the
// same as one prescribed as 0.
std::vector<Vektor> vorgegebene_geschwindigkeiten() {
  std::vector<Vektor> u(static_cast<std::size_t>(knoten_anzahl()) + 1);
  for (int i = 1; i <= randbedingungen_anzahl(); ++i) {
    const int* b = randbedingungen_lesen(i);
    if (b[RW_TYP] != R_FLUID) continue;
    const double wert = static_cast<double>(integer2float(b[RW_WERT]));
    for (const int k : zielknoten(b)) {
      Vektor& v = u[k];
      // One condition can set several components: a mask of 3 sets x and y and leaves z as it was.
      if (b[RW_STELLE] & 1) v.x = wert;
      if (b[RW_STELLE] & 2) v.y = wert;
      if (b[RW_STELLE] & 4) v.z = wert;
    }
  }
  return u;
}

// A wall may move as well, but along itself. Where a lid meets a resting one, only one end of an edge has a velocity.
bool fluss_vorgegeben() {
  // Limit for the sine of the angle between velocity and side, about 0.6 degrees. A velocity of
  // (1, 0.02, 0) on an edge along x gives 0.02 and counts as flow through it.
  constexpr double laengs = 0.01;
  std::vector<int> elemente;
  for (int e = 1; e <= element_anzahl(); ++e)
    if (stroemungselement(e)) elemente.push_back(e);
  // The first flow element decides for all how many entries of the side list belong to one side.
  const std::size_t ecken = !elemente.empty() && elementgestalt(elementtyp_lesen(elemente[0])).dimension == 3 ? 4 : 2;
  const std::vector<int> seiten = freie_seiten_der_auswahl(elemente);
  const std::vector<Vektor> u = vorgegebene_geschwindigkeiten();
  for (std::size_t i = 0; i + ecken <= seiten.size(); i += ecken) {
    // A triangle fills its fourth entry with 0, which must not be used as a node: the span then
    // has 3 nodes.
    const std::span<const int> seite(&seiten[i], ecken - (seiten[i + ecken - 1] == 0));
    Vektor summe{};
    bool ueberall = true;
    for (const int k : seite) {
      summe = summe + u[k];
      ueberall &= u[k] != Vektor{};
    }
    if (!ueberall) continue;
    const auto kante = [&](std::size_t a, std::size_t b) {
      return vektor(knotenkoordinaten(seite[b])) - vektor(knotenkoordinaten(seite[a]));
    };
    // Only the direction matters, as the length of this vector stands on both sides of the
    // comparison below. Three corners are therefore enough for a quadrilateral, too. The same
    // holds for the sum of the velocities, which needs no division by the number of nodes.
    const Vektor flaeche = ecken == 4 ? kreuzprodukt(kante(0, 1), kante(0, 2)) : kante(0, 1);
    const double hindurch = ecken == 4 ? std::abs(punktprodukt(summe, flaeche)) : laenge(kreuzprodukt(summe, flaeche));
    if (hindurch > laengs * laenge(summe) * laenge(flaeche)) return true;
  }
  return false;
}

// The law of the wall gives its nodes the velocity that the flow has a little off it. Where they rest, it falls to 0 within one
// element, and that brakes far more.
void gehaltene_waende_melden() {
  std::vector<int> ruhend(static_cast<std::size_t>(knoten_anzahl()) + 1);  // bits of the velocities that are 0
  for (int i = 1; i <= randbedingungen_anzahl(); ++i) {
    const int* b = randbedingungen_lesen(i);
    // The later condition wins here as well, bit by bit: 0 on mask 7 sets all three, and a later
    // nonzero value on mask 1 leaves 6.
    for (const int k : b[RW_TYP] == R_FLUID ? zielknoten(b) : std::span<const int>())
      (integer2float(b[RW_WERT]) == 0 ? ruhend[k] |= b[RW_STELLE] : ruhend[k] &= ~b[RW_STELLE]);
  }
  for (int i = 1; i <= randbedingungen_anzahl(); ++i) {
    const int* b = randbedingungen_lesen(i);
    if (b[RW_TYP] != R_WAND || integer2float(b[RW_WERT]) == 0) continue;
    for (const int e : zielelemente(b)) {
      // In a plane flow x and y are enough for a node to be at rest, otherwise z must be held too.
      const int richtungen = elementgestalt(elementtyp_lesen(e)).dimension == 3 || fluid_3d_flaechen() ? 7 : 3;
      int seite[5] = {};
      seitenknoten_bestimmen(e, b[RW_STELLE], seite);
      // Entry 0 holds the number of nodes that follow; without any, all_of would be true for an
      // empty side. A node with bits 3 where 7 is needed leaves 4 over, and one such node is
      // enough to pass the side.
      if (seite[0] > 0 && std::all_of(seite + 1, seite + 1 + seite[0], [&](int k) { return (~ruhend[k] & richtungen) == 0; }))
        return berechnung_fehler(
            WARNUNG, std::string(wand_gehalten) + formatiert("\n zuerst am Element > %i <. *DWALL allein genuegt, ohne *BOUNDARY",
                                                             elementnummer_lesen(e)));
    }
  }
}

// ---- What a flow takes no notice of

void tabellen_pruefen() {
  constexpr std::pair<int, std::string_view> tabellen[] = {
      {MATERIAL_DICHTE, "*DENSITY"}, {MATERIAL_PLASTIZITAET, "*VISCOSITY"}, {MATERIAL_PERMEABILITAET, "*PERMEABILITY"}};
  constexpr int ORTHO = 2;
  // A set, so that a material used by several properties is listed once.
  std::set<int> materialien;
  for (int p = 1; p <= property_anzahl(); ++p)
    if (propertyphysik_lesen(p) & PHYSIK_FLUID) materialien.insert(fluidmaterial(p));
  std::string erste;
  for (const int m : materialien)
    for (const auto& [block, keyword] : tabellen) {
      const int* tabelle = m > 0 ? materialwerte_lesen(m, block) : nullptr;
      // Values per row plus one more column: 3 + 1 for ORTHO, 1 + 1 otherwise. The values begin at
      // index 2, and the message quotes those of the first row without the last column. Tables
      // with a single row lose nothing and are skipped.
      const int breite = tabelle && tabelle[1] == ORTHO ? 4 : 2;
      if (!tabelle || materialzeilen(tabelle, breite) < 2) continue;
      float werte[3];
      std::transform(tabelle + 2, tabelle + 1 + breite, werte, integer2float);
      erste += formatiert("\n > %s <, %s > %s <", materialname(m), keyword, zahlentext(std::span(werte).first(breite - 1)));
    }
  if (!erste.empty()) berechnung_fehler(WARNUNG, std::string(nur_erste_zeile) + erste);
}

// ---- Flow and structure side by side

constexpr std::string_view wand_leitet =
    "\n Eine Wand auf den Knoten der Stroemung leitet, mit TYPE=TEMPERATURE.\n"
    " Ihre Temperaturen stehen dann als *TEMPERATURE in der Berechnung der Spannungen";

// What moves there, the fluid or the part? Between the two stands a coupling, and each has nodes of its own.
void fluid_und_struktur_trennen() {
  // The search yields 0 when nothing fits, so the result serves both as node and as condition.
  const auto beides = [](int k) { return fluidknoten(k) && strukturknoten(k); };
  const int k = ersten_suchen(knoten_anzahl(), beides);
  if (k)
    berechnung_fehler(FEHLER, formatiert(" Der Knoten > %i < gehoert zu einer Stroemung und zu einer Struktur. Beide\n"
                                         " brauchen eigene Knoten: *CFSI verbindet sie",
                                         knotennummer_lesen(k)) +
                                  (temperaturknoten(k) ? ", leitet aber keine Waerme." + std::string(wand_leitet) : ""));
}

void kopplung_ohne_waerme_melden() {
  const auto beide_warm = [](int i) {
    const int* b = randbedingungen_lesen(i);
    if ((b[RW_TYP] != R_FSI_KNOTEN && b[RW_TYP] != R_FSI_DRUCKKRAFT) || !temperaturknoten(b[RW_ZIEL])) return false;
    // The partner nodes stand at every second place from 6 on, and b[0] is the last index: with 9,
    // places 6 and 8 are read. One partner with a temperature is enough, provided the target node
    // has one too.
    for (int n = 6; n <= b[0]; n += 2)
      if (temperaturknoten(b[n])) return true;
    return false;
  };
  if (const int i = ersten_suchen(randbedingungen_anzahl(), beide_warm))
    berechnung_fehler(WARNUNG,
                      std::string(kopplung_ohne_waerme) +
                          formatiert("\n zuerst am Knoten > %i <.", knotennummer_lesen(randbedingungen_lesen(i)[RW_ZIEL])) +
                          std::string(wand_leitet));
}

}  // namespace

// Held nowhere, k and omega run away from where the flow comes in.
bool zuflussturbulenz_fehlt() {
  // The bits of all flow conditions are gathered, wherever they apply: k and omega may come from
  // different conditions, and need not be held at the inflow itself.
  constexpr int beide = 1 << WIRBELENERGIE | 1 << WIRBELFREQUENZ;
  int vorgegeben = 0;
  for (int i = 1; i <= randbedingungen_anzahl(); ++i)
    if (const int* b = randbedingungen_lesen(i); b[RW_TYP] == R_FLUID) vorgegeben |= b[RW_STELLE];
  // The search over the free sides comes last, as it is the costly part and is needed only if the
  // first two tests hold.
  return turbulenz() && (vorgegeben & beide) != beide && fluss_vorgegeben();
}

// Conditions and the two settings below are checked even without a flow, since that is one of the
// cases in which they do nothing. What follows the return assumes at least one property with flow.
void stroemungseinstellungen_pruefen() {
  for (const Wirkungsort& ort : wirkungsorte) wirkungslose_bedingung_melden(ort);
  const bool stroemt = ersten_suchen(property_anzahl(), [](int p) { return (propertyphysik_lesen(p) & PHYSIK_FLUID) != 0; });
  if (kontifehler_gewichtung() > 0 && !stroemt) berechnung_fehler(WARNUNG, " CONTINUITY REINFORCEMENT wirkt nur in Stroemungen");
  if (kuenstliche_kompressibilitaet() > 0 && !fsi_kopplung())
    berechnung_fehler(WARNUNG, " ARTIFICAL COMPRESSIBILITY wirkt nur, wo Stroemung und Struktur gekoppelt sind");
  if (!stroemt) return;
  // True only if both bits are set in the same property; a flow without heat beside a separate
  // heated part gives no warning.
  const auto warm = [](int p) { return (~propertyphysik_lesen(p) & (PHYSIK_FLUID | PHYSIK_TEMPERATUR)) == 0; };
  if (turbulenz() && ersten_suchen(property_anzahl(), warm))
    berechnung_fehler(WARNUNG,
                      " Die Wirbel einer turbulenten Stroemung verteilen keine Waerme, nur ihr Material\n"
                      " leitet sie: Temperaturen gleichen sich viel zu langsam aus");
  if (!stationaer() && fluid_zeitdiskretisierung() == 1)
    berechnung_fehler(TEXT, " Die Zeitschritte der Stroemung daempfen Wirbel: mit *PARAMETER, BDF2 bleiben sie");
  fluid_und_struktur_trennen();
  kopplung_ohne_waerme_melden();
  tabellen_pruefen();
  if (turbulenz()) gehaltene_waende_melden();
  if (zuflussturbulenz_fehlt())
    berechnung_fehler(WARNUNG, std::string(zufluss_ohne_turbulenz) +
                                   "\n *BOUNDARY, TYPE=FLUID gibt sie dort mit den Groessen 5 (k) und 6 (omega) vor:\n"
                                   " meist passen k = (0.06 u)^2 und omega = 25 k^0.5 / Breite");
}

}  // namespace korvex
