/*
 * Recovers the forces of supports that are given as coupling equations. gleichungslager_merken
 * picks the couplings concerned and keeps their matrix rows and loads; mass rows, other loads and
 * a prescribed motion can follow. gleichungskraefte_bestimmen then rebuilds the full vector x,
 * forms K x less loads and contacts, and passes the remainder through the couplings. The state is
 * shared through laufzustand, and a new matrix replaces the kept rows together with mass and
 * motion.
 */
#include "results/gleichungslager.h"

#include <algorithm>
#include <cstdlib>
#include <utility>
#include <vector>

#include "couplings/abhaengige.h"
#include "model/arbeitsfelder.h"
#include "model/kopplungssatz.h"

namespace korvex {

using Matrixzeile = std::vector<std::pair<int, double>>;  // by degree of freedom

struct Gleichungslager {
  struct Zeile {
    // Index of the coupling, from 1. The coupling itself is read again at each use, so the
    // couplings must keep their order while these rows stand.
    int kopplung;
    bool ist_lager;
    double last;
    // Entries of 0 are left out. M stays empty until gleichungslager_masse_merken, and an empty
    // row gives 0 in produkt.
    Matrixzeile K, M;
  };
  std::vector<Zeile> zeilen;  // in the order of the couplings: whoever depends on others comes before those
  // By degree of freedom. Empty when no motion was handed over, which then counts as 0.
  std::vector<double> bewegung;
};

namespace {

// Where all else is held, the second term is any other one, with the factor 0.
bool ist_lager(const int* kopplung) {
  // Node and component are packed in decimal: 123 is component 3 of node 12.
  const int knoten = kopplung[2] / 10;
  if (!strukturknoten(knoten)) return false;
  return std::ranges::all_of(gleichungsterme(kopplung), [knoten](const Kopplungsterm& t) {
    return t.faktor() == 0 || (t.knoten() == knoten && t.komponente() <= bewegungsfreiheitsgrade(knoten));
  });
}

// A coupling counts that is a support, or hands on to one.
std::vector<Gleichungslager::Zeile> zeilen_waehlen() {
  std::vector<Gleichungslager::Zeile> zeilen;
  std::vector<char> gebraucht;
  // Going backwards settles it in one pass: if 5 is a support and 2 has the dependent degree of 5
  // among its terms, that degree is marked before 2 is tested. Until the first support is found,
  // gebraucht is empty and must not be indexed.
  for (int i = kopplungs_anzahl(); i > 0; --i) {
    const int* k = kopplungen_lesen(i);
    const bool lager = ist_lager(k);
    const auto wird_gebraucht = [&](const Kopplungsterm& t) { return gebraucht[t.freiheitsgrad()] != 0; };
    if (!lager && (gebraucht.empty() || std::ranges::none_of(kopplungsterme(k), wird_gebraucht))) continue;
    gebraucht.resize(vektorlaenge());
    gebraucht[termfreiheitsgrad(k[2])] = 1;
    zeilen.push_back({i, lager, 0, {}, {}});
  }
  std::ranges::reverse(zeilen);
  return zeilen;
}

Matrixzeile matrixzeile_lesen(const double* matrix, int term) {
  const int i = term / 10, r = term % 10 - 1, breite = knotenfreiheitsgradanzahl(i);
  Matrixzeile zeile;
  for (int e = grafzeiger_lesen()[i]; e < grafzeiger_lesen()[i + 1]; ++e) {
    const int k = graffeld_lesen()[e], spalten = knotenfreiheitsgradanzahl(k);
    const double* block = matrix + std::abs(grafadresse_lesen()[e]);
    for (int c = 0; c < spalten; ++c) {
      const int oben = std::min(r, c), unten = std::max(r, c);
      // The node's own block is a packed triangle: r = 1, c = 3 stands at 3 * 4 / 2 + 1 = 7. A
      // block of two nodes is stored by rows of the higher one, so for k > i it is read
      // transposed: with breite 6, r = 1, c = 2 stands at 13.
      const double wert = block[k == i ? unten * (unten + 1) / 2 + oben : k < i ? r * spalten + c : c * breite + r];
      if (wert != 0) zeile.emplace_back(ersterknotenfreiheitsgrad(k) + c, wert);
    }
  }
  return zeile;
}

double produkt(const Matrixzeile& zeile, const double* x) {
  double summe = 0;
  for (const auto& [d, wert] : zeile) summe += wert * x[d];
  return summe;
}

int freiheitsgrad(const Gleichungslager::Zeile& z) { return termfreiheitsgrad(kopplungen_lesen(z.kopplung)[2]); }

// What K x lacks beside the contacts, and beside the loads as well, goes from each dependent one to those that lead it.
std::vector<double> kraefte_bestimmen(const Gleichungslager& lager, const double* x, bool mit_lasten) {
  std::vector<double> rest(vektorlaenge()), kraefte = rest;
  for (const Gleichungslager::Zeile& z : lager.zeilen) rest[freiheitsgrad(z)] = produkt(z.K, x) - (mit_lasten ? z.last : 0);
  for (const Kontaktstelle& s : laufzustand.kontakt.stellen)
    for (const auto& [d, wert] : s.richtung) rest[d] -= s.kraft * wert;
  // The order of the rows matters: rest must hold what earlier couplings have passed on before it
  // is read here.
  for (const Gleichungslager::Zeile& z : lager.zeilen) {
    const double kraft = rest[freiheitsgrad(z)];
    for (const Kopplungsterm& t : gleichungsterme(kopplungen_lesen(z.kopplung))) {
      // With a force of 100 and a factor of -0.5, rest gains 50 at this term, and a support enters
      // -50 in kraefte.
      const double anteil = t.faktor() * kraft;
      rest[t.freiheitsgrad()] -= anteil;
      if (z.ist_lager) kraefte[t.freiheitsgrad()] += anteil;
    }
  }
  return kraefte;
}

}  // namespace

void gleichungslager_merken(const double* matrix, const double* b) {
  std::shared_ptr<Gleichungslager>& lager = laufzustand.gleichungslager;
  // Without a matrix the chosen rows stay with their K and M, and only the loads are renewed, so
  // the first call needs a matrix.
  if (matrix) {
    lager = std::make_shared<Gleichungslager>(Gleichungslager{zeilen_waehlen(), {}});
    for (Gleichungslager::Zeile& z : lager->zeilen) z.K = matrixzeile_lesen(matrix, kopplungen_lesen(z.kopplung)[2]);
  }
  lager->bewegung.clear();
  for (Gleichungslager::Zeile& z : lager->zeilen) z.last = b[freiheitsgrad(z)];
}

void gleichungslager_masse_merken(const double* matrix) {
  for (Gleichungslager::Zeile& z : laufzustand.gleichungslager->zeilen)
    z.M = matrixzeile_lesen(matrix, kopplungen_lesen(z.kopplung)[2]);
}

// Replaces the load by the force less M times the acceleration; a null pointer leaves its part
// out. The mass rows must have been kept before for the acceleration to count.
void gleichungslager_belasten(const double* kraefte, const double* beschleunigung) {
  for (Gleichungslager::Zeile& z : laufzustand.gleichungslager->zeilen)
    z.last = (kraefte ? kraefte[freiheitsgrad(z)] : 0) - (beschleunigung ? produkt(z.M, beschleunigung) : 0);
}

void gleichungslager_bewegen(const double* weg) {
  Gleichungslager* lager = laufzustand.gleichungslager.get();
  // Must come after gleichungslager_merken, which clears the motion.
  if (lager && !lager->zeilen.empty()) lager->bewegung.assign(weg, weg + vektorlaenge());
}

void gleichungskraefte_bestimmen(const double* loesung) {
  // Cleared before the early return, so that no forces of an earlier solution remain.
  laufzustand.reaktionen.an_gleichungen.clear();
  const Gleichungslager* lager = laufzustand.gleichungslager.get();
  if (!lager || lager->zeilen.empty()) return;
  std::vector<double> x = lager->bewegung;
  x.resize(vektorlaenge());
  // Entry 0 of grafzeiger holds the number of nodes. A set bit in knotenfixierung keeps the
  // prescribed motion: with the value 5, components 0 and 2 stay and component 1 comes from
  // loesung.
  for (int k = 1; k <= grafzeiger_lesen()[0]; ++k)
    for (int i = 0, d = ersterknotenfreiheitsgrad(k); i < knotenfreiheitsgradanzahl(k); ++i, ++d)
      if (!(*knotenfixierung(k) >> i & 1)) x[d] = loesung[d];
  // Comes last because the dependent values follow from those filled in above.
  abhaengige_werte_bestimmen(x.data(), true);
  laufzustand.reaktionen.an_gleichungen = kraefte_bestimmen(*lager, x.data(), true);
}

void gleichungskraefte_verringern(double anteil, const double* x) {
  std::vector<double>& kraefte = laufzustand.reaktionen.an_gleichungen;
  // Empty when gleichungskraefte_bestimmen found no rows. Otherwise the kept rows must still
  // stand, as they are used again below.
  if (kraefte.empty()) return;
  const std::vector<double> davon = kraefte_bestimmen(*laufzustand.gleichungslager, x, false);
  // Degrees of freedom count from 1. With anteil 0.1, a force of 200 and a share of 50 leave 195.
  for (std::size_t d = 1; d < kraefte.size(); ++d) kraefte[d] -= anteil * davon[d];
}

}  // namespace korvex
