/*
 * Writes and compacts the node records and keeps two side tables indexed by node: display classes
 * and mirror partners. The tables are not part of the records, so whoever renumbers or removes
 * nodes must carry them along through knotenbeiwerte_umnummerieren. Readers get 0 for a node
 * beyond the end of a table.
 */
#include "model/knoten.h"

#include <algorithm>

namespace korvex {

namespace {

std::vector<int> darstellungsklassen;  // by node; empty until the first one is set

struct Spiegel {
  std::vector<int> partner;  // by node, as many as there were when the table was made
  float ebene[4];
} spiegel;

}  // namespace

int knoten_schreiben(int nummer, const float* xyz) {
  // The remaining five words become zero, so the use count of a new node starts at 0.
  const int satz[knotenwoerter] = {0, nummer, f2i(xyz), f2i(xyz + 1), f2i(xyz + 2)};
  return satz_schreiben(speicher[KNOTEN], satz);
}

int maximale_knotennummer_bestimmen() {
  int groesste = 0;
  for (int i = 1; i <= knoten_anzahl(); ++i) groesste = std::max(groesste, knotennummer_lesen(i));
  return groesste;
}

void zusatzknoten_schreiben(int nummer, int wert) {
  const int satz[knotenwoerter] = {0, nummer, 0, 0, 0, wert};
  satz_schreiben(speicher[KNOTEN], satz);
  // Uncounted, the record stays reachable at knoten_anzahl() + 1, where the last node finds the
  // end of its degrees of freedom: with its first at 10 and `wert` 13 it has 3.
  --knotenzeiger[0];
}

int verfeinerungsknoten_schreiben(const int* werte) {
  const int marke = 0;
  return satz_schreiben(speicher[KNOTEN], {&marke, 1}, zaehlinhalt(werte));
}

void interne_knoten_konfigurieren() {
  for (int i = 1; i <= knoten_anzahl(); ++i) {
    // Packs in place from the front: node 2 goes to word 11. This needs records in ascending order
    // of at least ten words, so that no target overwrites a record still to be read.
    const int ziel = 1 + (i - 1) * knotenwoerter;
    std::copy_n(knotensatz(i), knotenwoerter, knotenfeld + ziel);
    knotenzeiger[i] = ziel;
  }
  knotenfeld[0] = knoten_anzahl() * knotenwoerter;
}

void knoten_tolvaredarstellung_einausblenden(int knoten, int klasse) {
  assert(knoten >= 1 && knoten <= knoten_anzahl());
  darstellungsklassen.resize(static_cast<std::size_t>(knoten_anzahl()) + 1);
  darstellungsklassen[knoten] = klasse >= 1 && klasse <= 10 ? klasse : 0;
}

int knoten_tolvaredarstellen(int knoten) {
  const auto i = static_cast<std::size_t>(knoten);
  return i < darstellungsklassen.size() ? darstellungsklassen[i] : 0;
}

void spiegelknotenfeld_definieren(int flag, const float* ebene) {
  spiegel.partner.assign(flag ? static_cast<std::size_t>(knoten_anzahl()) + 1 : 0, 0);
  if (flag) std::copy_n(ebene, 4, spiegel.ebene);
}

void spiegelknoten_zuweisen(int knoten, int partner) {
  assert(static_cast<std::size_t>(knoten) < spiegel.partner.size());
  spiegel.partner[knoten] = partner;
}

int spiegelknoten_lesen(int knoten) {
  const auto i = static_cast<std::size_t>(knoten);
  return i < spiegel.partner.size() ? spiegel.partner[i] : 0;
}

float* spiegelwerte_lesen() { return spiegel.ebene; }

void knotenbeiwerte_umnummerieren(std::span<const int> neu) {
  beiwerte_umordnen(darstellungsklassen, neu);
  beiwerte_umordnen(spiegel.partner, neu);
  // The entries are node indices themselves and need translating as well: with neu[3] = 2 and
  // neu[8] = 7, the pair 3, 8 becomes 2, 7. neu[0] must be 0, since nodes without a partner look
  // it up.
  for (int& partner : spiegel.partner) partner = neu[partner];
}

void knotenbeiwerte_loeschen() {
  darstellungsklassen.clear();
  spiegel.partner.clear();
}

}  // namespace korvex
