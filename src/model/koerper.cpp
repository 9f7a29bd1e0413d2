/*
 * Groups nodes into bodies by union-find: each node starts as its own root, elements join their
 * nodes to their first one, couplings join theirs on request, and at the end each entry is
 * replaced by its root.
 */
#include "model/koerper.h"

#include <numeric>

#include "model/element.h"
#include "model/knoten.h"
#include "model/kopplungssatz.h"
#include "model/speicher.h"

namespace korvex {

namespace {

std::vector<int> koerper_bestimmen(bool mit_verbindungen) {
  std::vector<int> koerper(static_cast<std::size_t>(knoten_anzahl()) + 1);
  std::iota(koerper.begin(), koerper.end(), 0);
  const auto verbinden = [&](int a, int b) { koerper[wurzel(koerper, a)] = wurzel(koerper, b); };
  for (int e = 1; e <= element_anzahl(); ++e)
    for (const int k : zaehlinhalt(elementknoten_lesen(e))) verbinden(k, elementknoten_lesen(e)[1]);
  for (int i = 1; mit_verbindungen && i <= verbindungs_anzahl(); ++i) {
    const int* v = verbindungen_lesen(i);
    // A term with factor 0 passes nothing on and so joins nothing; v[2] / 10 is the dependent
    // node.
    for (const Kopplungsterm& t : kopplungsterme(v))
      if (t.anteil() != 0) verbinden(t.knoten(), v[2] / 10);
  }
  for (int k = 1; k <= knoten_anzahl(); ++k) koerper[k] = wurzel(koerper, k);
  return koerper;
}

}  // namespace

std::vector<int> elementkoerper_bestimmen() { return koerper_bestimmen(false); }
std::vector<int> verbundene_koerper_bestimmen() { return koerper_bestimmen(true); }

}  // namespace korvex
