#include "elements/schale_normalen.h"

#include <cmath>
#include <vector>

#include "elements/schale_punkt.h"
#include "elements/strukturelement.h"
#include "model/einstellungen.h"
#include "model/element.h"
#include "model/knoten.h"
#include "model/mpc.h"
#include "model/topologie.h"

namespace korvex {

namespace {

constexpr double glatt = 0.9063;  // cosine of 25 degrees: more between two elements is a fold

// Normals that belong together at a node; the groups of a node are linked.
struct Normalengruppe {
  Vektor summe;
  int naechste;  // 0 = none
};
std::vector<int> erste_gruppe;        // by node
std::vector<Normalengruppe> gruppen;  // from 1
std::vector<char> drehung_gehalten;   // by node: a beam, a support or a coupling takes part in its rotations

// The group of the node that fits a unit normal, whichever way either of them points.
int gruppe_suchen(int knoten, const Vektor& n) {
  int g = knoten < static_cast<int>(erste_gruppe.size()) ? erste_gruppe[knoten] : 0;
  while (g && std::abs(punktprodukt(gruppen[g].summe, n)) < glatt * laenge(gruppen[g].summe)) g = gruppen[g].naechste;
  return g;
}

void normale_hinzufuegen(int knoten, const Vektor& n) {
  int g = gruppe_suchen(knoten, n);
  if (!g) {
    g = static_cast<int>(gruppen.size());
    gruppen.push_back({{}, erste_gruppe[knoten]});
    erste_gruppe[knoten] = g;
  }
  Vektor& summe = gruppen[g].summe;
  summe = summe + (punktprodukt(summe, n) < 0 ? -1 : 1) * n;
}

void gehaltene_drehungen_bestimmen() {
  drehung_gehalten.assign(static_cast<std::size_t>(knoten_anzahl()) + 1, 0);
  for (int k = 1; k <= knoten_anzahl(); ++k) drehung_gehalten[k] = (*knotenfixierung(k) >> 3 & 7) != 0;
  for (int e = 1; e <= element_anzahl(); ++e)
    if (elementtyp_lesen(e) == 102)
      for (int i = 1; i <= 2; ++i) drehung_gehalten[elementknoten_lesen(e)[i]] = 1;
  for (int i = 1; i <= kopplungs_anzahl(); ++i) {
    const int* kopplung = kopplungen_lesen(i);
    for (int j = 2; j < kopplung[0]; j += 2)
      if (kopplung[j] % 10 > 3) drehung_gehalten[kopplung[j] / 10] = 1;
  }
}

}  // namespace

void schalennormalen_bestimmen() {
  erste_gruppe.clear();
  gruppen.assign(1, {});
  for (int element = 1; element <= element_anzahl(); ++element) {
    if (!ist_schale(elementtyp_lesen(element))) continue;
    if (erste_gruppe.empty()) erste_gruppe.resize(knoten_anzahl() + 1);
    Schalenelement e;
    Vektor normalen[8];
    schalenknoten_lesen(element, &e);
    eigene_normalen_bestimmen(e, normalen);
    for (int k = 0; k < e.anzahl; ++k) normale_hinzufuegen(e.knoten[k + 1], normalen[k]);
  }
  if (geometrisch_nichtlinear()) gehaltene_drehungen_bestimmen();
}

Vektor schalennormale(int knoten, const Vektor& eigene) {
  const int g = gruppe_suchen(knoten, eigene);
  if (!g) return eigene;
  const Vektor& summe = gruppen[g].summe;
  return (punktprodukt(summe, eigene) < 0 ? -1 : 1) / laenge(summe) * summe;
}

bool schalenspin_ist_frei(int knoten) {
  const int g = knoten < static_cast<int>(erste_gruppe.size()) ? erste_gruppe[knoten] : 0;
  return !drehung_gehalten[knoten] && (!g || !gruppen[g].naechste);
}

}  // namespace korvex
