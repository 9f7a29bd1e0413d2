/*
 * Sums the normals of the faces around a node and scales the sum to length 1. Solids come first,
 * with faces that are held along their normal set apart; shells follow, because they are turned to
 * agree with the solids' sums. Then the nodes in the middle of edges take their direction from the
 * two corners, and only at the end are the sums normalised. halte_bestimmen collects what holds a
 * node, and ist_gehalten judges a normal against it.
 */
#include "results/oberflaechennormalen.h"

#include <algorithm>
#include <cmath>
#include <span>

#include "contact/naht.h"
#include "editing/nahtanpassung.h"
#include "formats/fremddatei.h"
#include "mesh/elementgebiet.h"
#include "mesh/netzrand.h"
#include "mesh/rbe3.h"
#include "model/einstellungen.h"
#include "model/element.h"
#include "model/knoten.h"
#include "model/mathe.h"
#include "model/mpc.h"
#include "model/nummernkarte.h"
#include "model/randbedingungsziele.h"
#include "model/sets.h"
#include "model/text.h"
#include "model/topologie.h"
#include "model/vektor.h"

namespace korvex {

namespace {

constexpr int nur_dieses_set = 941;  // slot

// Without a valid set every entry is true, even the unused entry 0, which the next test relies on.
// A valid set is used up: the slot goes back to 0, so a second call would take all nodes.
// summen_bestimmen therefore asks once and shares the answer between both passes.
std::vector<bool> beteiligte_knoten() {
  const int set = parameter_lesen(nur_dieses_set);
  std::vector<bool> beteiligt(static_cast<std::size_t>(knoten_anzahl()) + 1, set < 1 || set > knotenset_anzahl());
  if (beteiligt[0]) return beteiligt;
  parameter_schreiben(nur_dieses_set, 0);
  const int* knoten = knotensetknoten_lesen(set);
  for (int i = 1; i <= knoten[0]; ++i) beteiligt[knoten[i]] = true;
  return beteiligt;
}

// ecken: {n, nodes}. A plane element of a turned body has faces of no width: their normal lies in its plane.
Vektor seitennormale(const int* ecken, bool linie) {
  float x[4], y[4], z[4], normale[3];
  for (int i = 0; i < ecken[0]; ++i) {
    const float* ort = knotenkoordinaten(ecken[i + 1]);
    x[i] = ort[0], y[i] = ort[1], z[i] = ort[2];
  }
  // The line lies in the xz plane, so z takes the place of y for the calculation, and the two
  // components are swapped back afterwards.
  const bool xz_ebene = linie && rotationssymmetrisch_lesen() == 1;
  flaechennormale_bestimmen(1, linie ? 2 : ecken[0], x, xz_ebene ? z : y, z, normale);
  if (xz_ebene) std::swap(normale[1], normale[2]);
  return vektor(normale);
}

std::vector<bool> gegen_ihr_blech_gewendete() {
  std::vector<bool> schalen(static_cast<std::size_t>(element_anzahl()) + 1);
  for (int e = 1; e <= element_anzahl(); ++e) schalen[e] = ist_schale(elementtyp_lesen(e));
  // Without shells the list itself is returned: it is all false, so nothing is turned.
  return std::ranges::count(schalen, true) ? gewendete_schalen(schalennachbarn_bestimmen(schalen)) : schalen;
}

constexpr double kaum_eine = 0.025;  // what is left where faces cancel

// The corners of each side of a solid or shell, and its normal. Shells look where their sheet does.
template <class Funktion>
void seiten_besuchen(int dimension, const std::vector<bool>& beteiligt, Funktion besuchen) {
  const bool solid = dimension == 3;
  // Stays empty for solids; nach_innen below tests solid first and then does not index it.
  const std::vector<bool> gewendet = solid ? std::vector<bool>() : gegen_ihr_blech_gewendete();
  for (int e = 1; e <= element_anzahl(); ++e) {
    const Elementgestalt& gestalt = elementgestalt(elementtyp_lesen(e));
    if (gestalt.dimension != dimension) continue;
    for (int s = 1; s <= (solid ? gestalt.seiten : 1); ++s) {
      int ecken[9] = {};
      seitenknoten_ohne_physik_bestimmen(1, e, s, ecken);
      // A side whose first and fourth corner are the same node is an edge, and only its two
      // distinct nodes are passed on.
      const bool linie = ecken[0] == 4 && ecken[1] == ecken[4];
      // One node of the set is enough for the face to count, and it then adds to its other corners
      // too.
      if (std::none_of(ecken + 1, ecken + 1 + ecken[0], [&](int k) { return beteiligt[k]; })) continue;
      const bool nach_innen = solid || gewendet[e];  // sides of solids do
      besuchen(std::span<const int>(ecken + 1, linie ? 2 : static_cast<std::size_t>(ecken[0])),
               (nach_innen ? -1. : 1.) * seitennormale(ecken, linie));
    }
  }
}

// Faces that two solids share cancel. Shells must not: they look where the solids below them do, or else their sheet.
std::vector<Vektor> summen_bestimmen() {
  const std::vector<bool> beteiligt = beteiligte_knoten();
  const std::vector<Halt> halte = halte_bestimmen();
  std::vector<Vektor> summen(beteiligt.size()), weitere(beteiligt.size());
  // The corners share a normal equally, a quarter each for four of them. Two solids at a common
  // face add opposite shares, which leaves zero.
  const auto hinzufuegen = [](std::span<const int> ecken, const Vektor& normale, std::vector<Vektor>& ziel) {
    for (const int k : ecken) {
      Vektor& summe = ziel[k];
      summe = summe + 1. / static_cast<double>(ecken.size()) * normale;
    }
  };
  // A face is put aside only if all its corners are held along its normal; a single free corner
  // keeps it among the surfaces.
  seiten_besuchen(3, beteiligt, [&](std::span<const int> ecken, const Vektor& normale) {
    const auto gehalten = [&](int k) { return ist_gehalten(halte[k], normale); };
    hinzufuegen(ecken, normale, std::ranges::all_of(ecken, gehalten) ? weitere : summen);
  });
  // Held faces step in only where the free ones leave nothing. weitere is emptied here because the
  // shells use it next.
  for (std::size_t k = 0; k < summen.size(); ++k) {
    if (laenge(summen[k]) <= kaum_eine) summen[k] = summen[k] + weitere[k];  // inside of a held face there is no other
    weitere[k] = {};
  }
  // The shells read summen but write to weitere, so the result does not depend on their order.
  // Without solids nearby the sum is zero, the product is not negative, and the shell keeps the
  // direction of its sheet.
  seiten_besuchen(2, beteiligt, [&](std::span<const int> ecken, const Vektor& normale) {
    Vektor koerper{};
    for (const int k : ecken) koerper = koerper + summen[k];
    hinzufuegen(ecken, punktprodukt(koerper, normale) < 0 ? -1. * normale : normale, weitere);
  });
  for (std::size_t k = 0; k < summen.size(); ++k) summen[k] = summen[k] + weitere[k];
  return summen;
}

bool auf_der_oberflaeche(const Vektor& summe) {
  return std::max({std::abs(summe.x), std::abs(summe.y), std::abs(summe.z)}) > 1e-4;
}

// Has to run after the corner sums are complete. Corners with {0, 0, 1} and {0, 1, 0} give {0,
// 0.707, 0.707}, which replaces what the middle node had. If either corner is not on the surface,
// the node keeps its own sum.
void lstdatei_normale_der_zwischenknoten(std::vector<Vektor>& summen) {
  for (int e = 1; e <= element_anzahl(); ++e) {
    if (elementgestalt(elementtyp_lesen(e)).dimension < 2) continue;
    const int* knoten = elementknoten_lesen(e);
    const auto summe = [&](int stelle) -> Vektor& { return summen[knoten[stelle]]; };
    for (const auto& [mitte, ecke1, ecke2] : kantenmitten(elementtyp_lesen(e))) {
      if (!auf_der_oberflaeche(summe(ecke1)) || !auf_der_oberflaeche(summe(ecke2))) continue;
      const Vektor v = summe(ecke1) + summe(ecke2);
      summe(mitte) = normiert(v);
    }
  }
}

// Where the model has its contacts, these are only sets: who touches whom in them is told as in a run.
std::vector<Auflage> kontaktauflagen() {
  std::vector<Auflage> auflagen;
  Knotenelemente netz;
  for (int i = 1; i <= randbedingungen_anzahl(); ++i) {
    const int* r = randbedingungen_lesen(i);
    if (r[RW_TYP] != R_KONTAKT_FEST && r[RW_TYP] != R_KONTAKT_GESCHLOSSEN) continue;
    // The mesh relations are built at the first contact of these kinds and reused for the others.
    if (netz.start.empty()) netz = knotenelemente_bestimmen();
    const std::vector<Auflage> neue =
        auflagen_bestimmen(nahtpartner_bestimmen(r[KONTAKT_SLAVE], netz), nahtpartner_bestimmen(r[KONTAKT_MASTER], netz), netz);
    auflagen.insert(auflagen.end(), neue.begin(), neue.end());
  }
  return auflagen;
}

// Three digits for each of two numbers up to 1, and one for their signs.

}  // namespace

// The bits 1, 2 and 4 stand for x, y and z. Supports, ties and couplings add to them, so their
// order does not matter; of several equations at one node, however, the last one sets schraeg.
std::vector<Halt> halte_bestimmen() {
  constexpr int alle = 7;
  std::vector<Halt> halte(static_cast<std::size_t>(knoten_anzahl()) + 1);
  // The mask drops bits beyond the three displacements: 63 becomes 7.
  const auto halten = [&](int knoten, int achsen) { halte[knoten].achsen |= achsen & alle; };
  for (int i = 1; i <= randbedingungen_anzahl(); ++i) {
    const int* r = randbedingungen_lesen(i);
    if (r[RW_TYP] == R_VERSCHIEBUNG)
      for (const int k : zielknoten(r)) halten(k, r[RW_STELLE]);
    if (r[RW_TYP] != R_GLEICHUNG) continue;
    Vektor richtung{};  // node, degree of freedom and factor of each term
    // An equation counts only if its terms all belong to one node and to displacements. Its
    // factors then form the direction in which the node cannot move freely: 1 for x and -1 for y
    // give {0.707, -0.707, 0}.
    bool am_knoten = r[0] > 3;
    for (int j = 2; j + 2 <= r[0]; j += 3) {
      am_knoten = am_knoten && r[j] == r[2] && r[j + 1] <= 3;
      double* wege[] = {&richtung.x, &richtung.y, &richtung.z};
      if (am_knoten) *wege[r[j + 1] - 1] += i2f(r + j + 2);
    }
    if (am_knoten && laenge(richtung) > 0) halte[r[2]].schraeg = normiert(richtung);
  }
  for (const Auflage& a : kontaktauflagen())
    for (int i = 0; i <= a.form.anzahl(); ++i) halten(a.form.knoten[i], alle);
  // The nodes stand in pairs, of which the first is held. Couplings between parts hold it along
  // all three axes, an RBE2 only along those it names.
  for (int m = 1; m <= mpc_anzahl(); ++m) {
    const int* paare = mpcknoten_lesen(m);
    for (int i = 1; i < paare[0] && verbindet_teile(m); i += 2) halten(paare[i], alle);
    if (ist_netzrand(m)) halten(paare[1], alle);
    for (int i = 1; i < paare[0] && mpctyp_lesen(m) == MPC_RBE2; i += 2) halten(paare[i], mpcfreiheitsgrad_lesen(m));
  }
  return halte;
}

// Takes away from the normal whatever is held and looks at what is left. With x held and schraeg
// {0.6, 0, 0.8}, only {0, 0, 0.8} of schraeg remains; the normal {0.6, 0, 0.8} is then used up
// entirely, so it is held.
bool ist_gehalten(const Halt& h, const Vektor& normale) {
  // Without this exit a normal of length zero would count as held even at a free node.
  if (h.achsen == 0 && laenge(h.schraeg) == 0) return false;
  constexpr double kaum_geneigt = 0.052;  // three degrees
  const auto frei = [&](const Vektor& v) {
    return Vektor{h.achsen & 1 ? 0 : v.x, h.achsen & 2 ? 0 : v.y, h.achsen & 4 ? 0 : v.z};
  };
  Vektor rest = frei(normale);
  const Vektor schraeg = frei(h.schraeg);
  // An oblique direction that nearly vanishes once the held axes are removed adds nothing new, and
  // dividing by its square would only magnify rounding.
  if (const double l = laenge(schraeg); l > kaum_geneigt) rest = rest - punktprodukt(rest, schraeg) / (l * l) * schraeg;
  return laenge(rest) < kaum_geneigt;
}

Normalenfeld lstdatei_normale_bestimmen() {
  std::vector<Vektor> summen = summen_bestimmen();
  lstdatei_normale_der_zwischenknoten(summen);
  Normalenfeld normalen(summen.size());
  // Sums that are too short leave the entry at {0, 0, 0}, which also spares a division by nearly
  // zero.
  for (std::size_t k = 1; k < summen.size(); ++k)
    if (const double l = laenge(summen[k]); l > kaum_eine) ablegen(1 / l * summen[k], normalen[k].data());
  return normalen;
}

}  // namespace korvex
