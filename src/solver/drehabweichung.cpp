#include "solver/drehabweichung.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <span>
#include <string>
#include <vector>

#include "mesh/netzrand.h"
#include "mesh/rbe3.h"
#include "model/einstellungen.h"
#include "model/fensterwarnungen.h"
#include "model/kopplungssatz.h"
#include "model/mpc.h"
#include "model/protokoll.h"
#include "solver/hebelarme.h"
#include "solver/mittelbewegung.h"
#include "solver/mittelgruppe.h"

namespace korvex {

namespace {

// Where the reference node is, seen from where its nodes lead it, in parts of their size.
struct Abweichung {
  int knoten = 0;
  Vektor weg{};
  double drehung = 0;
  double gedreht = 0;  // how far its nodes have turned, as an angle
};

// By reference node, as bits: a coupling that turns with its part leads it, or is led by it.
std::vector<int> mitgedrehte_freiheitsgrade() {
  std::vector<int> masken(static_cast<std::size_t>(knoten_anzahl()) + 1);
  std::vector<char> verteilt(masken.size());
  for (int m = 1; m <= mpc_anzahl(); ++m)
    if (mpctyp_lesen(m) == MPC_RBE3 && !ist_naht(m)) verteilt[mpcknoten_lesen(m)[1]] = 1;
  const auto aufnehmen = [&](int stelle) { masken[stelle / 10] |= 1 << (stelle % 10 - 1); };
  for (int i = 1; i <= kopplungs_anzahl(); ++i) {
    const int* k = kopplungen_lesen(i);
    if (k[1] == KOPPLUNG_RBE2 || !hebelarm_dreht_sich(k)) continue;
    aufnehmen(k[2]);
    for (int j = 4; j < k[0] && k[1] == KOPPLUNG_GEHALTENES_MITTEL; j += 2)
      if (verteilt[k[j] / 10]) aufnehmen(k[j]);
  }
  return masken;
}

Abweichung abweichung_bestimmen(int mpc, int mitgedrehte) {
  constexpr int wege = 7, drehungen = 0x38;  // their bits in a mask
  const int *liste = mpcknoten_lesen(mpc), s = liste[1], maske = mpcfreiheitsgrad_lesen(mpc);
  const bool dreht_selbst = bewegungsfreiheitsgrade(s) == 6, fragt_wege = (maske & wege) == wege && (mitgedrehte & wege) != wege,
             fragt_drehungen = dreht_selbst && (maske & drehungen) == drehungen && (mitgedrehte & drehungen) != drehungen &&
                               !(ist_naht(mpc) && ist_auf_blech(mpc));
  if (!fragt_wege && !fragt_drehungen) return {};
  Mittelgruppe g = mittelgruppe_bilden(mpc);
  if (g.knoten.size() < 3 || g.traegheit.auf_einer_linie()) return {};
  if (dreht_selbst) g.drehung = knotendrehung(s, JETZT);
  const auto [weg, drehung] = mittelstand_bestimmen(g, mittelwege_lesen(g, JETZT));
  Abweichung a{s, {}, 0, laenge(drehung)};
  if (fragt_wege) a.weg = 1 / std::sqrt(g.groesse) * (knotenweg(s, JETZT) - weg);
  if (fragt_drehungen) a.drehung = laenge(knotendrehung(s, JETZT) - drehung);
  if (fragt_drehungen && !ist_naht(mpc)) a.drehung = std::max(a.drehung, a.gedreht - std::sin(a.gedreht));
  return a;
}

}  // namespace

void drehabweichung_melden() {
  constexpr double spuerbar = 5e-4;  // as a strain. Where a face bends, a node that others lead is off by 1e-4
  if (!geometrisch_nichtlinear()) return;
  const std::vector<int> mitgedrehte = mitgedrehte_freiheitsgrade();
  std::map<std::string, std::vector<Abweichung>> verbindungen;
  for (int m = 1; m <= mpc_anzahl(); ++m)
    if (mpctyp_lesen(m) == MPC_RBE3 && !ist_netzrand(m))
      if (const Abweichung a = abweichung_bestimmen(m, mitgedrehte[mpcknoten_lesen(m)[1]]); a.knoten)
        verbindungen[ist_naht(m) ? nahtname_lesen(m) : "*DISTRIBUTING " + std::to_string(m)].push_back(a);
  int schlimmster = 0;
  double groesste = spuerbar;
  for (const auto& [name, alle] : verbindungen) {
    Vektor gemeinsam{};  // a joint that is off by the same way everywhere stresses nothing
    for (const Abweichung& a : alle) gemeinsam = gemeinsam + 1. / static_cast<double>(alle.size()) * a.weg;
    for (const Abweichung& a : alle) {
      const double wert = std::min(std::max(laenge(a.weg - gemeinsam), a.drehung), a.gedreht * a.gedreht / 2);
      if (wert > groesste) groesste = wert, schlimmster = a.knoten;
    }
  }
  if (schlimmster)
    berechnung_fehler(WARNUNG, std::string(naht_neigt_sich_nicht) +
                                   formatiert("\n am Knoten > %i <. *KINEMATIC dreht sich mit", knotennummer_lesen(schlimmster)));
}

}  // namespace korvex
