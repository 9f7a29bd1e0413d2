#include "couplings/drehabweichung.h"

#include <algorithm>
#include <cmath>
#include <string>
#include <vector>

#include "couplings/hebelarme.h"
#include "couplings/mittelgruppe.h"
#include "mesh/rbe3.h"
#include "model/einstellungen.h"
#include "model/fensterwarnungen.h"
#include "model/kopplungssatz.h"
#include "model/mpc.h"
#include "model/protokoll.h"
#include "model/randbedingungsziele.h"

namespace korvex {

namespace {

// By node: a distributing coupling leads it in single directions alone. That it leaves the others is meant.
std::vector<char> einzeln_gefuehrte() {
  constexpr int wege = 7;
  std::vector<char> gefuehrt(static_cast<std::size_t>(knoten_anzahl()) + 1);
  for (int m = 1; m <= mpc_anzahl(); ++m)
    if (mpctyp_lesen(m) == MPC_RBE3 && !ist_naht(m) && (mpcfreiheitsgrad_lesen(m) & wege) != wege)
      gefuehrt[mpcknoten_lesen(m)[1]] = 1;
  return gefuehrt;
}

// Ties and distributing couplings by small ways.
bool soll_mitdrehen(const int* k, const std::vector<char>& einzeln) {
  return (k[1] == KOPPLUNG_RBE3 || k[1] == KOPPLUNG_GEHALTENES_MITTEL) && !hebelarm_dreht_sich(k) &&
         std::ranges::none_of(gleichungsterme(k), [&](const Kopplungsterm& t) { return einzeln[t.knoten()] != 0; });
}

// How far the nodes of an equation have turned, on the average: their ways tell it, or their rotations where they lie on a line.
Vektor drehung_bestimmen(const int* kopplung) {
  std::vector<int> knoten;
  Vektor summe{};
  int anzahl = 0;
  for (const Kopplungsterm& t : gleichungsterme(kopplung)) {
    knoten.push_back(t.knoten());
    if (bewegungsfreiheitsgrade(knoten.back()) == 6) summe = summe + knotendrehung(knoten.back(), JETZT), ++anzahl;
  }
  std::ranges::sort(knoten);
  knoten.erase(std::ranges::unique(knoten).begin(), knoten.end());
  Mittelgruppe g = mittelgruppe_bilden(kopplung[2] / 10, knoten);
  if (anzahl) g.drehung = 1. / anzahl * summe;
  return g.knoten.size() < 3 || g.traegheit.auf_einer_linie() ? g.drehung
                                                              : mittelstand_bestimmen(g, mittelwege_lesen(g, JETZT)).drehung;
}

// What an equation lacks when all its nodes turn as one body: a way in parts of their size, or an angle.
double fehlbetrag_bestimmen(const int* kopplung) {
  const Vektor drehung = drehung_bestimmen(kopplung), ort = knotenort(kopplung[2] / 10);
  double groesse = 0, rest = 0, groesster = 0;
  for (const Kopplungsterm& t : kopplungsterme(kopplung)) groesse = std::max(groesse, laenge(knotenort(t.knoten()) - ort));
  if (groesse == 0) return 0;
  for (const Kopplungsterm& t : gleichungsterme(kopplung)) {
    const Vektor arm = knotenort(t.knoten()) - ort;
    const int c = t.komponente() - 1;
    rest += t.faktor() * (c < 3 ? komponente(gedreht(arm, drehung) - arm, c) : komponente(drehung, c - 3));
    groesster = std::max(groesster, std::abs(t.faktor()) * (c < 3 ? groesse : 1));
  }
  return std::abs(rest) / groesster;
}

// A rigid piece that is led beside the axis of its cylindrical support doesn't quite go round it.
void lagerabweichung_melden(double spuerbar) {
  int schlimmster = 0;
  double groesster = 0, radius = 0;
  for (int i = 1; i <= randbedingungen_anzahl(); ++i) {
    const int* b = randbedingungen_lesen(i);
    if (b[RW_TYP] != R_ZYLINDERLAGERUNG) continue;
    const Vektor mitte = {integer2float(b[RW_WERT]), integer2float(b[RW_WERT + 1]), integer2float(b[RW_WERT + 2])},
                 achse = modellachsen[b[RW_STELLE] - 1];
    for (const int k : zielknoten(b)) {
      if (!strukturknoten(k)) continue;
      const Vektor ruhe = knotenort(k) - mitte;
      const double abstand = laenge(kreuzprodukt(achse, ruhe));
      const double betrag = abstand > 0 ? std::abs(laenge(kreuzprodukt(achse, ruhe + knotenweg(k, JETZT))) - abstand) : 0;
      radius = std::max(radius, abstand);
      if (betrag > groesster) groesster = betrag, schlimmster = k;
    }
  }
  if (groesster > spuerbar * radius)
    berechnung_fehler(
        WARNUNG, std::string(naht_neigt_sich_nicht) +
                     formatiert("\n an der zylindrischen Lagerung von Knoten > %i <. *KINEMATIC an einem Knoten auf der Achse"
                                " dreht sich mit",
                                knotennummer_lesen(schlimmster)));
}

}  // namespace

void drehabweichung_melden() {
  constexpr double spuerbar = 5e-4;  // where parts bend, a sound joint lacks up to 3e-4
  if (!geometrisch_nichtlinear()) return;
  lagerabweichung_melden(spuerbar);
  const std::vector<char> einzeln = einzeln_gefuehrte();
  int schlimmster = 0;
  double groesster = spuerbar;
  for (int i = 1; i <= kopplungs_anzahl(); ++i) {
    const int* k = kopplungen_lesen(i);
    if (!soll_mitdrehen(k, einzeln)) continue;
    if (const double betrag = fehlbetrag_bestimmen(k); betrag > groesster) groesster = betrag, schlimmster = k[2] / 10;
  }
  if (schlimmster)
    berechnung_fehler(WARNUNG, std::string(naht_neigt_sich_nicht) +
                                   formatiert("\n am Knoten > %i <. *KINEMATIC dreht sich mit", knotennummer_lesen(schlimmster)));
}

}  // namespace korvex
