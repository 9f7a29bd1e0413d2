/*
 * Decides for each place of a contact whether it carries along its normal, gives way or lies fast,
 * from the largest part of the normal that supports leave free at its nodes and, in doubtful
 * cases, from its neighbours.
 */
#include "solver/kontakthalt.h"

#include <algorithm>

#include "model/element.h"
#include "model/knoten.h"
#include "model/speicher.h"
#include "model/topologie.h"

namespace korvex {

void Haltestelle::knoten_anfuegen(const Halteachsen& gehalten, const Vektor& anteil) {
  constexpr double kleiner_anteil = 0.05;
  // A node with a share of 5 % or less doesn't count, so one that hardly takes part can't make a
  // held place look free.
  if (laenge(anteil) > kleiner_anteil) frei = std::max(frei, freier_anteil(gehalten, anteil));
}

std::vector<Kontakthalt> kontakthalt_bestimmen(std::span<const Haltestelle> kontakt) {
  constexpr double gerundet = 1e-5;  // no force could push anything there
  constexpr double gerade = 0.005;   // a ramp is steeper, and rounded coordinates are not
  std::vector<Kontakthalt> halt(kontakt.size(), KONTAKT_HAELT);
  if (std::ranges::none_of(kontakt, [](const Haltestelle& s) { return s.frei <= meist_gehalten; })) return halt;

  std::vector<char> traegt(static_cast<std::size_t>(knoten_anzahl()) + 1);
  for (const Haltestelle& s : kontakt) traegt[s.slave] |= s.frei > meist_gehalten;
  const Knotenelemente netz = knotenelemente_bestimmen();
  const auto nachbar_traegt = [&](int slave) {
    return std::ranges::any_of(netz.am_knoten(slave), [&](int e) {
      return std::ranges::any_of(zaehlinhalt(elementknoten_lesen(e)), [&](int k) { return traegt[k]; });
    });
  };
  for (std::size_t i = 0; i < kontakt.size(); ++i) {
    const auto& [slave, frei] = kontakt[i];
    // Up to 0.005 it gives way in any case; from there to meist_gehalten only if an element at the
    // slave has a node that carries.
    if (frei <= gerundet)
      halt[i] = KONTAKT_LIEGT_FEST;
    else if (frei <= gerade || (frei <= meist_gehalten && nachbar_traegt(slave)))
      halt[i] = KONTAKT_GIBT_NACH;
  }
  return halt;
}

}  // namespace korvex
