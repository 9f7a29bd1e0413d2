/*
 * Ties a node to a circle about an axis by a coupling in which one component follows the other,
 * and supplies its factor, value, curvature and stiffness. The centres of the supports and the
 * couplings that may swap are gathered at the first need and kept in the run state, the latter by
 * coupling number, so the numbering has to hold from then on. The rest is worked out anew at each
 * call from the coupling record and the way of the node.
 */
#include "couplings/zylinderlager.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <utility>
#include <vector>

#include "couplings/mittelgruppe.h"
#include "model/kopplungssatz.h"
#include "model/protokoll.h"
#include "model/randbedingungsziele.h"

namespace korvex {

struct Zylinderlager {
  std::map<std::pair<int, int>, Vektor> mitte;  // by node and axis
  std::vector<char> wendbar;                    // by coupling
};

namespace {

constexpr double kuerzestes = 0.1;  // a / r, of an iteration that has gone too far, and of one that can't turn any more

// No other coupling gives either of the two, or stands behind this one and asks for them.
std::vector<char> wendbare_bestimmen() {
  // Both hold the highest number of a coupling that gives or names the degree of freedom, 0 for
  // none. So `genannt` equal to i means that no later coupling has it as a term.
  std::vector<int> gegeben(static_cast<std::size_t>(ersterknotenfreiheitsgrad(knoten_anzahl() + 1))), genannt = gegeben;
  for (int i = 1; i <= kopplungs_anzahl(); ++i) {
    const int* k = kopplungen_lesen(i);
    gegeben[termfreiheitsgrad(k[2])] = i;
    for (const Kopplungsterm& t : kopplungsterme(k)) genannt[t.freiheitsgrad()] = i;
  }
  std::vector<char> wendbar(static_cast<std::size_t>(kopplungs_anzahl()) + 1);
  for (int i = 1; i <= kopplungs_anzahl(); ++i)
    if (const int* k = kopplungen_lesen(i); zylinderlager_dreht_sich(k))
      wendbar[i] = !gegeben[termfreiheitsgrad(k[4])] && genannt[termfreiheitsgrad(k[4])] == i;
  return wendbar;
}

const Zylinderlager& alle_lesen() {
  std::shared_ptr<Zylinderlager>& alle = laufzustand.zylinderlager;
  if (alle) return *alle;
  alle = std::make_shared<Zylinderlager>();
  for (int i = 1; i <= randbedingungen_anzahl(); ++i) {
    const int* b = randbedingungen_lesen(i);
    // Where several supports hold one node about the same axis the first counts, as try_emplace
    // leaves an existing entry alone.
    if (b[RW_TYP] != R_ZYLINDERLAGERUNG) continue;
    for (const int k : zielknoten(b))
      alle->mitte.try_emplace({k, b[RW_STELLE] - 1},
                              Vektor{integer2float(b[RW_WERT]), integer2float(b[RW_WERT + 1]), integer2float(b[RW_WERT + 2])});
  }
  alle->wendbar = wendbare_bestimmen();
  return *alle;
}

struct Lagerort {
  int knoten, a, b;  // components, 0 to 2
  Vektor ruhe;       // as seen from the axis
  double radiusquadrat;

  double bei(int c, Knotenstand stand) const { return komponente(ruhe, c) + komponente(knotenweg(knoten, stand), c); }
  // Of the way that follows, by the one that leads.
  double a_bestimmen(Knotenstand stand) const {
    // The lower bound keeps the root real and a away from zero: with r = 10, b = 6 gives 8, and b
    // = 12 gives 1 where the rest would be -44.
    const double quer = bei(b, stand), rest = std::max(radiusquadrat - quer * quer, kuerzestes * kuerzestes * radiusquadrat);
    return std::copysign(std::sqrt(rest), bei(a, stand == SCHRITTBEGINN ? stand : JETZT));
  }
};

Lagerort lagerort_lesen(const int* k) {
  // 71 and 72 mean node 7 with a = 0 and b = 1, which leaves 3 - 0 - 1 = 2 as the axis.
  const int knoten = k[2] / 10, a = k[2] % 10 - 1, b = k[4] % 10 - 1;
  const Vektor ruhe = knotenort(knoten) - alle_lesen().mitte.at({knoten, 3 - a - b});
  const double ra = komponente(ruhe, a), rb = komponente(ruhe, b);
  return {knoten, a, b, ruhe, ra * ra + rb * rb};
}

}  // namespace

bool zylinderlager_dreht_sich(const int* k) {
  constexpr int mit_einem_term = 5;
  return k[1] == KOPPLUNG_ZYLINDERLAGER && k[0] == mit_einem_term && k[2] / 10 == k[4] / 10;  // else a joint has changed it
}

void zylinderlager_wenden(int kopplung) {
  int* k = kopplungen_lesen(kopplung);
  const Lagerort ort = lagerort_lesen(k);
  const double a = ort.bei(ort.a, JETZT), b = ort.bei(ort.b, JETZT);
  // Waiting until a is less than half of b keeps the two from changing back at once: after the
  // swap the one that follows is more than twice the other. A leader that is held can't follow, so
  // it stays.
  if (std::abs(a) >= std::abs(b) / 2 || *knotenfixierung(ort.knoten) >> ort.b & 1) return;
  // This leaves the factor in k[5] as it was; zylinderlager_anpassen has to renew it afterwards.
  if (alle_lesen().wendbar[kopplung])
    std::swap(k[2], k[4]);
  else if (a * a <= kuerzestes * kuerzestes * ort.radiusquadrat && !fehler_anzahl())
    berechnung_fehler(
        FEHLER, formatiert(" Am Knoten > %i < haengt eine Verbindung an einer zylindrischen Lagerung: so weit dreht sich\n"
                           " das Bauteil damit nicht. Mit *KINEMATIC an einem Knoten auf der Achse dreht es sich beliebig weit",
                           knotennummer_lesen(ort.knoten)));
}

void zylinderlager_anpassen(int* k) {
  const Lagerort ort = lagerort_lesen(k);
  k[5] = float2integer(static_cast<float>(ort.bei(ort.b, JETZT) / ort.a_bestimmen(JETZT)));
}

double zylinderlager_bestimmen(const int* k, Knotenstand stand) {
  const Lagerort ort = lagerort_lesen(k);
  // A node at rest at a = 10, b = 0 that has come to b = 6 gets 8 - 10 = -2.
  return ort.a_bestimmen(stand) - komponente(ort.ruhe, ort.a);
}

double zylinderlager_kruemmung(const int* k) {
  const Lagerort ort = lagerort_lesen(k);
  return -ort.radiusquadrat / std::pow(ort.a_bestimmen(JETZT), 3);
}

void zylinderlager_versteifen(double* matrix, const int* k, double kraft) {
  const int knoten = k[4] / 10, b = k[4] % 10 - 1;
  // In a triangle packed by rows the diagonal stands at 0, 2 and 5, which is b (b + 3) / 2 for b =
  // 0, 1 and 2.
  if (!diagonalknoten(knoten)) matrix[grafdiagonaladresse(knoten) + b * (b + 3) / 2] -= kraft * zylinderlager_kruemmung(k);
}

}  // namespace korvex
