/*
 * Carries the results of an earlier run into the nodes of this one. The table bloecke ties a key
 * of the file to a test whether a node has the quantity here and to a function that stores it.
 * neustart_lesen picks the blocks by time, block_uebernehmen hands their rows to that function,
 * and fehlt records which nodes are still waiting. The numbers in the file are external ones, so
 * interne_knotennummer has to be filled beforehand.
 */
#include "results/neustart.h"

#include <algorithm>
#include <cmath>
#include <vector>

#include "model/arbeitsfelder.h"
#include "model/knoten.h"
#include "model/mathe.h"
#include "model/nummernkarte.h"
#include "model/text.h"

namespace korvex {

namespace {

// A row's values, and where they go: set `satz` of the node's values, from position `stelle` on.
void werte_setzen(int knoten, int satz, int stelle, const float* werte, int anzahl) {
  // A node's sets lie one behind the other, each as long as its number of degrees of freedom: with
  // 5 of them, set 2 and position 1 start at offset 11.
  float* ziel = knotenberechnungsgroessen(knoten) + satz * knotenfreiheitsgradanzahl(knoten) + stelle;
  std::copy_n(werte, anzahl, ziel);
}

// In a transient run sets 0 and 1 both get the displacements, while ableitung_setzen puts
// velocities into set 2 and accelerations into set 3.
void verschiebung_setzen(int knoten, const float* werte) {
  for (int satz = 0; satz <= (stationaer() ? 0 : 1); ++satz)
    werte_setzen(knoten, satz, 0, werte, bewegungsfreiheitsgrade(knoten));
}

template <int satz>
void ableitung_setzen(int knoten, const float* werte) {
  werte_setzen(knoten, satz, 0, werte, bewegungsfreiheitsgrade(knoten));
}

void dichte_setzen(int knoten, const float* werte) { *knotenoptimierung(knoten) = werte[0]; }

// For flow and temperature the sets are time levels. Equal values in them mean that a difference
// between levels starts at zero.
void in_alle_zeitebenen(int knoten, int stelle, const float* werte, int anzahl) {
  for (int satz = 0; satz <= (stationaer() ? 0 : fluid_zeitdiskretisierung()); ++satz)
    werte_setzen(knoten, satz, stelle, werte, anzahl);
}

void stroemung_setzen(int knoten, const float* werte) {
  constexpr float kleinste_turbulenz = 1e-5f;
  float skala[6], eigene[6];
  stroemungsskalierung(skala);
  // Four flow values and those of the turbulence, capped at the six that the arrays here and the
  // row in block_uebernehmen can hold.
  const int anzahl = std::min(4 + turbulenz(), 6);
  for (int i = 0; i < anzahl; ++i) {
    eigene[i] = werte[i] / skala[i];
    // The lower bound applies after the division, so it is meant in the scaled units of this run.
    if (i >= 4) eigene[i] = std::max(eigene[i], kleinste_turbulenz);
  }
  in_alle_zeitebenen(knoten, 0, eigene, anzahl);
}

// The fluid fraction sits right behind flow and turbulence: with two turbulence values at position
// 6.
void fluidanteil_setzen(int knoten, const float* werte) { in_alle_zeitebenen(knoten, 4 + turbulenz(), werte, 1); }

void temperatur_setzen(int knoten, const float* werte) { temperatur_in_alle_zeitebenen(knoten, werte[0]); }

// A result of 0 means that this run does not have the quantity at the node; its rows are then
// skipped and it is not counted as lacking.
int bewegter_knoten(int knoten) { return stationaer() ? 0 : strukturknoten(knoten); }
int optimierter_knoten(int knoten) { return topologie_optimierung() ? strukturknoten(knoten) : 0; }
int oberflaechenknoten(int knoten) { return freie_oberflaeche() ? fluidknoten(knoten) : 0; }

struct Neustartblock {
  int schluessel;
  int (*hat)(int knoten);  // in this run
  void (*setzen)(int knoten, const float* werte);
};
// The order matters for the reported time: it comes from the first quantity here that reaches a
// node.
constexpr Neustartblock bloecke[] = {
    {EB_VERSCHIEBUNG, strukturknoten, verschiebung_setzen},    {EB_STROEMUNG, fluidknoten, stroemung_setzen},
    {EB_FLUIDANTEIL, oberflaechenknoten, fluidanteil_setzen},  {EB_GESCHWINDIGKEIT, bewegter_knoten, ableitung_setzen<2>},
    {EB_BESCHLEUNIGUNG, bewegter_knoten, ableitung_setzen<3>}, {EB_OPTIMIERUNGSDICHTE, optimierter_knoten, dichte_setzen},
    {EB_TEMPERATUR, temperaturknoten, temperatur_setzen},
};

void block_uebernehmen(const std::string& pfad, const Bofblock& block, const Neustartblock& art, std::vector<char>& fehlt,
                       Neustart& stand) {
  Bofleser leser;
  if (!bof_block_oeffnen(leser, pfad, block.anfang)) return;
  while (const int* zeile = bof_zeile_lesen(leser)) {
    const int knoten = interne_knotennummer[zeile[0]];
    float werte[6] = {};
    // Word 0 is the node number. Values that a shorter row lacks stay 0, and words after the
    // seventh are ignored.
    for (int i = 1; i < std::min(leser.block.woerter, 7); ++i) werte[i - 1] = integer2float(zeile[i]);
    if (!knoten && !stand.fremde_nummer) stand.fremde_nummer = zeile[0];
    // Both flags are set before the row is filtered, so they describe the file, even where this
    // run cannot use the value.
    stand.optimiert |= art.schluessel == EB_OPTIMIERUNGSDICHTE && werte[0] > 0;
    stand.warm |= art.schluessel == EB_TEMPERATUR && werte[0] != 0;
    if (!knoten || !art.hat(knoten)) continue;
    art.setzen(knoten, werte);
    fehlt[knoten] = 0;
  }
}

}  // namespace

void temperatur_in_alle_zeitebenen(int knoten, float temperatur) {
  // The temperature is the node's last degree of freedom, and it is also kept in a field of its
  // own.
  in_alle_zeitebenen(knoten, knotenfreiheitsgradanzahl(knoten) - 1, &temperatur, 1);
  *knotentemperatur(knoten) = temperatur;
}

Neustart neustart_lesen(const std::string& pfad, float zeit) {
  constexpr int nur_neue_oberflaeche = 2;  // of slot 302: the free surface has its values already
  std::vector<Bofblock> datei;
  Neustart stand;
  if (!bof_bloecke_lesen(pfad, datei) || datei.empty()) return stand;
  if (zeit == 0) zeit = std::ranges::max(datei, {}, &Bofblock::zeit).zeit;
  // The time is chosen for each quantity alone, so displacements and temperatures may come from
  // different times.
  for (const Neustartblock& art : bloecke) {
    const Bofblock* naechster = nullptr;
    for (const Bofblock& b : datei)  // of two at the same distance the later one
      if (b.schluessel == art.schluessel && (!naechster || std::abs(b.zeit - zeit) <= std::abs(naechster->zeit - zeit)))
        naechster = &b;
    if (!naechster) continue;
    stand.groessen.push_back(art.schluessel);
    if (art.schluessel == EB_VERSCHIEBUNG) stand.schritt = naechster->schritt;
    std::vector<char> fehlt(static_cast<std::size_t>(knoten_anzahl()) + 1);
    // Entry 0 stays 0, as nodes count from 1.
    for (int k = 1; k <= knoten_anzahl(); ++k) fehlt[k] = art.hat(k) != 0;
    const auto verlangt = std::ranges::count(fehlt, 1);
    for (const Bofblock& b : datei)  // each request of a step has its own; the later one holds
      if (b.schluessel == art.schluessel && b.zeit == naechster->zeit) block_uebernehmen(pfad, b, art, fehlt, stand);
    const auto offen = std::ranges::count(fehlt, 1);
    // No node took a value, or none wanted one: such a quantity gives neither a time nor a count
    // of lacking nodes.
    if (offen == verlangt) continue;
    // This asks whether a time is present, so a state at time 0 is kept as well.
    if (!stand.zeit) stand.zeit = naechster->zeit;
    // The largest gap counts, not the sum: 3 nodes without velocities and 5 without temperatures
    // give 5, and the first node belongs to those 5.
    if (offen > stand.ohne_werte) {
      stand.ohne_werte = static_cast<int>(offen);
      stand.erster_ohne_werte = static_cast<int>(std::ranges::find(fehlt, 1) - fehlt.begin());
    }
    if (art.schluessel == EB_FLUIDANTEIL) parameter_schreiben(302, nur_neue_oberflaeche);
  }
  return stand;
}

}  // namespace korvex
