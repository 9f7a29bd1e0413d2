#include "checks/solidschalen.h"

#include <limits>
#include <string>
#include <vector>

#include "model/element.h"
#include "model/fensterwarnungen.h"
#include "model/knoten.h"
#include "model/protokoll.h"
#include "model/text.h"
#include "model/topologie.h"
#include "model/vektor.h"

namespace korvex {

namespace {

constexpr int gegenseiten[] = {0, 2, 1, 5, 6, 3, 4};

bool ist_hexaeder(int element) { return elementgestalt(elementtyp_lesen(element)).ecken == 8; }

// From a face to the one opposite.
double dicke(int element, int seite) { return laenge(seitenmitte(element, gegenseiten[seite]) - seitenmitte(element, seite)); }

struct Nachbar {
  int element = 0, seite = 0;  // the face in common, as the neighbour counts it
};
Nachbar nachbar_bestimmen(const Knotenelemente& netz, int element, int seite) {
  int ecken[5] = {0};
  seitenknoten_ohne_physik_bestimmen(1, element, seite, ecken);
  for (const int e : gemeinsame_verwender(netz, zaehlinhalt(ecken)))
    if (e != element && ist_hexaeder(e)) return {e, seitennummer_bestimmen(e, ecken)};
  return {};
}

// How far hexahedra go on across two opposite faces, in both directions; beyond `genug` nobody counts.
double ausdehnung(const Knotenelemente& netz, int element, int seite, double genug = std::numeric_limits<double>::infinity()) {
  double summe = dicke(element, seite);
  for (const int anfang : {seite, gegenseiten[seite]})
    for (Nachbar n = nachbar_bestimmen(netz, element, anfang); n.seite && n.element != element && summe <= genug;
         n = nachbar_bestimmen(netz, n.element, gegenseiten[n.seite]))
      summe += dicke(n.element, n.seite);
  return summe;
}

// Narrow strips of several layers end at their sides as well: but they are longer than their layers are high.
bool steht_quer(const Knotenelemente& netz, int element) {
  if (!ist_hexaeder(element) || !ist_solid_als_schale(element)) return false;
  if (!nachbar_bestimmen(netz, element, 1).seite == !nachbar_bestimmen(netz, element, 2).seite)
    return false;  // one end is enough
  for (const int frei : {3, 4}) {
    if (nachbar_bestimmen(netz, element, frei).seite || nachbar_bestimmen(netz, element, gegenseiten[frei]).seite) continue;
    if (dicke(element, frei) >= dicke(element, 1)) continue;
    const double hoehe = ausdehnung(netz, element, 1);
    if (ausdehnung(netz, element, 7 - frei, hoehe) < hoehe) return true;
  }
  return false;
}

}  // namespace

void querliegende_solidschalen_melden() {
  if (!ersten_suchen(element_anzahl(), ist_solid_als_schale)) return;
  const Knotenelemente netz = knotenelemente_bestimmen();
  if (const int e = ersten_suchen(element_anzahl(), [&](int i) { return steht_quer(netz, i); }))
    berechnung_fehler(WARNUNG,
                      std::string(solidschalen_quer) +
                          formatiert("\n zuerst > %i <. Ihre Knoten 1 bis 4 und 5 bis 8 sind die Seiten des Blechs, quer\n"
                                     " dazu biegt es sich kaum. Ohne INTERNAL SHELL biegen sie sich richtig",
                                     elementnummer_lesen(e)));
}

}  // namespace korvex
