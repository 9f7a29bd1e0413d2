/*
 * Finds the places of a contact that supports already hold, so that the contact can leave them
 * out. Supports are first gathered by node and by connected part. The nodes of a place, added one
 * by one, then tell how much of the normal is left free and whether the part is held along that
 * rest. Only with all places of a condition filled can they be judged, as a place may depend on
 * its neighbours.
 */
#include "couplings/kontakthalt.h"

#include <algorithm>
#include <numeric>
#include <utility>

#include "model/element.h"
#include "model/knoten.h"
#include "model/kopplungssatz.h"
#include "model/randbedingung.h"
#include "model/randbedingungsziele.h"
#include "model/speicher.h"
#include "model/topologie.h"

namespace korvex {

// Bars and beams between solids are no support: they may be springs. A support that moves pushes its part.
Kontaktlager kontaktlager_bestimmen(std::vector<Halteachsen> gehalten) {
  // Indexed by node number from 1, so `gehalten` needs knoten_anzahl() + 1 entries.
  std::vector<int> vorgaenger(gehalten.size()), gefuehrt(gehalten.size());
  std::iota(vorgaenger.begin(), vorgaenger.end(), 0);
  const auto verbinden = [&](int a, int b) { vorgaenger[wurzel(vorgaenger, a)] = wurzel(vorgaenger, b); };
  for (int e = 1; e <= element_anzahl(); ++e)
    if (const std::span<const int> knoten = zaehlinhalt(elementknoten_lesen(e)); knoten.size() > 2)
      for (const int k : knoten) verbinden(knoten[0], k);

  // Bits 1, 2, 4 for the three translations: term 123 is node 12, direction 3, and sets 4. They
  // may come from separate couplings, so all are collected before any node is joined. A node led
  // in fewer ways can still slide and joins nothing.
  constexpr int alle_wege = 7;
  for (int i = 1; i <= kopplungs_anzahl(); ++i)
    if (const int folgender = kopplungen_lesen(i)[2]; folgender % 10 <= 3) gefuehrt[folgender / 10] |= 1 << (folgender % 10 - 1);
  for (int i = 1; i <= kopplungs_anzahl(); ++i)
    if (const int* k = kopplungen_lesen(i); gefuehrt[k[2] / 10] == alle_wege)
      for (const Kopplungsterm& t : kopplungsterme(k)) verbinden(k[2] / 10, t.knoten());

  std::vector<Halteachsen> teil(gehalten.size()), bewegt(gehalten.size());
  for (int i = 1; i <= randbedingungen_anzahl(); ++i)
    if (const int* b = randbedingungen_lesen(i); b[RW_TYP] == R_VERSCHIEBUNG && integer2float(b[RW_WERT]) != 0)
      for (const int k : zielknoten(b))
        for (int j = 0; j < 3; ++j)
          if (b[RW_STELLE] >> j & 1) achse_hinzufuegen(bewegt[k], modellachsen[j]);
  // Axes gather at the root of a part; `knoten` keeps the moved ones, too.
  for (int k = 1; k <= knoten_anzahl(); ++k)
    for (const Vektor& achse : gehalten[k])
      if (!ist_schon_gehalten(bewegt[k], achse)) achse_hinzufuegen(teil[wurzel(vorgaenger, k)], achse);
  for (int k = 1; k <= knoten_anzahl(); ++k) teil[k] = teil[wurzel(vorgaenger, k)];
  return {std::move(gehalten), std::move(teil)};
}

void Haltestelle::knoten_anfuegen(const Kontaktlager& lager, int knoten, const Vektor& anteil) {
  constexpr double kleiner_anteil = 0.05;
  if (laenge(anteil) <= kleiner_anteil) return;
  // With a normal of weight 0.5 and a rest of 0.0005, `frei` becomes 0.001. A rest of zero leaves
  // `stoppt` as it is.
  const Vektor rest = rest_bestimmen(lager.knoten[knoten], anteil);
  frei = std::max(frei, laenge(rest) / laenge(anteil));
  stoppt |= laenge(rest_bestimmen(lager.teil[knoten], rest)) > meist_gehalten * laenge(rest);
}

std::vector<char> gehaltene_stellen(std::span<const Haltestelle> kontakt) {
  constexpr double gerundet = 1e-5;  // no force could push anything there
  std::vector<char> gehalten(kontakt.size());
  if (std::ranges::none_of(kontakt, [](const Haltestelle& s) { return s.frei <= meist_gehalten; })) return gehalten;

  std::vector<char> traegt(static_cast<std::size_t>(knoten_anzahl()) + 1);
  // A slave node may occur at several places: one that is free enough makes it carry.
  for (const Haltestelle& s : kontakt) traegt[s.slave] |= s.frei > meist_gehalten;
  const Knotenelemente netz = knotenelemente_bestimmen();
  const auto nachbar_traegt = [&](int slave) {
    return std::ranges::any_of(netz.am_knoten(slave), [&](int e) {
      return std::ranges::any_of(zaehlinhalt(elementknoten_lesen(e)), [&](int k) { return traegt[k]; });
    });
  };
  // Up to `gerundet` neither neighbours nor `stoppt` matter.
  std::ranges::transform(kontakt, gehalten.begin(), [&](const Haltestelle& s) {
    return s.frei <= gerundet || (s.frei <= meist_gehalten && !s.stoppt && nachbar_traegt(s.slave));
  });
  return gehalten;
}

}  // namespace korvex
