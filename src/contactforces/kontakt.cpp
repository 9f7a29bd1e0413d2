/*
 * Carries contact through an iteration. kontakt_vorbereiten() takes the old contact forces off the
 * right side, finds the places and attaches springs; kontakt_verschiebungen_hinzufuegen() then
 * solves for new forces, corrects the displacements and tells how much the forces have changed.
 * Both work on laufzustand.kontakt, whose vectors count degrees of freedom from 1. Places where
 * supports hold both sides are dropped before gaps are closed. For a given way, kontakt_trifft()
 * tells whether it runs into a face, and vor_beruehrung_bremsen() holds it back there.
 */
#include "contactforces/kontakt.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <utility>
#include <vector>

#include "contactforces/achtknotenseiten.h"
#include "contactforces/iterationslenkung.h"
#include "contactforces/kontaktdrehung.h"
#include "contactforces/kontaktdruck.h"
#include "contactforces/kontaktfedern.h"
#include "contactforces/kontaktmeldungen.h"
#include "contactforces/kontaktstellen.h"
#include "couplings/abhaengige.h"
#include "couplings/kontakthalt.h"
#include "elements/schale_drehung.h"
#include "mesh/elementmass.h"
#include "model/arbeitsfelder.h"
#include "model/knoten.h"
#include "model/kopplungssatz.h"
#include "model/protokoll.h"
#include "model/randbedingung.h"
#include "model/vektor.h"

namespace korvex {

namespace {

// ---- Places that are left to supports

Werte beweglichkeit_bestimmen() {
  // 1 is free and 0 is held. A dependent degree of freedom is as free as the freest that leads it,
  // and held if it has none. If a follows b in the first coupling, and b follows a held c in the
  // second, going backwards sets b to 0 and then a; forwards, a would stay free.
  Werte beweglich(vektorlaenge(), 1.);
  feste_entlasten(beweglich.data());
  for (int i = kopplungs_anzahl(); i > 0; --i) {  // whoever leads comes later
    const int* k = kopplungen_lesen(i);
    double groesste = 0;
    for (const Kopplungsterm& t : kopplungsterme(k)) groesste = std::max(groesste, beweglich[t.freiheitsgrad()]);
    beweglich[termfreiheitsgrad(k[2])] = groesste;
  }
  return beweglich;
}

// By degree of freedom of a node's displacement: its node.
std::vector<int> knoten_der_wege() {
  // 0 stays where a degree of freedom isn't a displacement of a structural node.
  std::vector<int> knoten(vektorlaenge());
  for (int k = 1; k <= grafzeiger_lesen()[0]; ++k)
    for (int i = 0; strukturknoten(k) && i < 3; ++i) knoten[ersterknotenfreiheitsgrad(k) + i] = k;
  return knoten;
}

// What supports hold by themselves, or through couplings.
Kontaktlager lager_bestimmen(const std::vector<int>& knoten) {
  const Werte beweglich = beweglichkeit_bestimmen();
  std::vector<Halteachsen> gehalten = gehaltene_achsen(HAELT_WEGE);
  for (std::size_t d = 1; d < knoten.size(); ++d)
    if (const int k = knoten[d]; k && beweglich[d] == 0)
      achse_hinzufuegen(gehalten[k], modellachsen[static_cast<int>(d) - ersterknotenfreiheitsgrad(k)]);
  return kontaktlager_bestimmen(std::move(gehalten));
}

// By place: supports hold both sides there.
std::vector<char> gehaltene_suchen(const std::vector<Kontaktstelle>& stellen) {
  // The places of one contact have to stand together, since a run ends where the set changes. The
  // marks come out in the order of the places, and both callers rely on that. In a direction,
  // three entries in a row are x, y and z of one node.
  const std::vector<int> knoten = knoten_der_wege();
  const Kontaktlager lager = lager_bestimmen(knoten);
  std::vector<char> gehalten;
  for (auto erste = stellen.begin(), ende = erste; erste != stellen.end(); erste = ende) {
    std::vector<Haltestelle> kontakt;
    for (; ende != stellen.end() && ende->satz == erste->satz; ++ende) {
      Haltestelle& h = kontakt.emplace_back(Haltestelle{.slave = kontaktpaare(ende->satz)[ende->paar].knoten});
      const auto& r = ende->richtung;
      for (std::size_t i = 0; i < r.size(); i += 3)
        h.knoten_anfuegen(lager, knoten[r[i].freiheitsgrad], {r[i].wert, r[i + 1].wert, r[i + 2].wert});
    }
    std::ranges::copy(gehaltene_stellen(kontakt), std::back_inserter(gehalten));
  }
  return gehalten;
}

void gehaltene_weglassen() {
  auto& stellen = laufzustand.kontakt.stellen;
  // All marks are found before the first place goes, since they count by the old order.
  const std::vector<char> gehalten = gehaltene_suchen(stellen);
  std::size_t i = 0;
  std::erase_if(stellen, [&](const Kontaktstelle&) { return gehalten[i++]; });
}

void gehaltene_auslassen(Achtknotenseiten& acht) {
  const std::vector<char> gehalten = gehaltene_suchen(acht.stellen);
  for (std::size_t i = 0; i < gehalten.size(); ++i) acht.eigene[i] |= gehalten[i];
}

// ---- A solve with contact

// What the faces take from the way that the load would have without them: the work of half their forces.
double widerstand_bestimmen(const Werte& weg) {
  constexpr double genau = 1e-10;
  auto& stellen = laufzustand.kontakt.stellen;
  std::vector<Kontaktstelle> gemerkt = stellen;
  // The swap leaves the original elements at their addresses, in `gemerkt`, while the copy loses
  // places and gets trial forces. The second swap brings them back untouched.
  std::swap(gemerkt, stellen);  // whoever asks holds on to the places themselves
  gehaltene_weglassen();
  const Werte luft = spalte_bestimmen(weg);
  Fugenwissen wissen;
  stellen_schliessen(luft, genau * groesster_betrag(weg), wissen);
  // A gap of -2 that takes a force of 3 to close gives 0.5 * 3 * 2 = 3.
  const double arbeit = -0.5 * produkt(kraefte_lesen(), luft);
  std::swap(gemerkt, stellen);
  return arbeit;
}

// When a step begins, supports have moved their nodes already, maybe through the other part, and nothing has followed them. So
// the places are those that the parts had before.
void stellen_vor_dem_sprung_suchen() {
  auto& [schritt, weg] = laufzustand.kontakt.lagersprung;
  const double* sprung = bvek_lesen() + gesamtfreiheitsgrade_lesen() + 1;
  // Copied only when the step is a new one; if the same step begins again, the way that was kept
  // from the first time counts.
  if (std::exchange(schritt, zeitschritt_lesen()) != zeitschritt_lesen()) weg.assign(sprung, sprung + vektorlaenge());
  std::vector<std::pair<float*, float>> gefuehrte;
  for (int k = 1; k <= knoten_anzahl(); ++k)
    for (int i = 0; i < 3 && strukturknoten(k); ++i)
      if (const double w = weg[ersterknotenfreiheitsgrad(k) + i]; w != 0) {
        float& u = knotenverschiebungen(k)[i];
        gefuehrte.emplace_back(&u, u);
        u = static_cast<float>(static_cast<double>(u) - w);
      }
  kontaktstellen_suchen();
  // The saved values are put back, not w added again: in float, that could round to something
  // else.
  for (const auto& [u, wert] : gefuehrte) *u = wert;
  for (Kontaktstelle& s : laufzustand.kontakt.stellen) {
    // A place found with a gap of 0.5, whose support moves 0.2 towards the other side, gets
    // `gefuehrt` = -0.2 and a gap of 0.3.
    for (const auto& [d, wert] : s.richtung) s.gefuehrt += wert * weg[d];
    s.abstand += s.gefuehrt;
  }
}

// Held places go only after the places are complete. The resistance is worked out only if asked
// for, from x as it is at that moment.
Werte mit_kontakt_loesen(double* x) {
  gegen_umfallen_halten(x);
  Achtknotenseiten acht = kontaktstellen_vollenden(x, [x] { return widerstand_bestimmen({x, x + vektorlaenge()}); });
  gehaltene_weglassen();
  gehaltene_auslassen(acht);
  return ohne_federn_loesen(acht, x);
}

}  // namespace

void kontaktkraefte_einbauen(double* b) {
  for (const Werte* f : {&laufzustand.kontakt.kraefte, &laufzustand.kontakt.halt})
    for (std::size_t d = 1; d < f->size(); ++d) b[d] += (*f)[d];
}

void kontakt_vorbereiten() {
  if (!kontakt_vorhanden()) return;
  Kontaktzustand& k = laufzustand.kontakt;
  for (std::size_t d = 1; d < k.kraefte.size(); ++d) bvek_lesen()[d] -= k.kraefte[d];  // they are found anew
  // The holding forces are taken off only when a step begins; in later iterations they stay on the
  // right side.
  if (iteration_lesen() == 1) {
    for (std::size_t d = 1; d < k.halt.size(); ++d) bvek_lesen()[d] -= k.halt[d];
    k.halt.assign(vektorlaenge(), 0.);
    stellen_vor_dem_sprung_suchen();
  } else {
    kontaktstellen_suchen();
  }
  if (zeitschritt_lesen() == 1 && iteration_lesen() == 1) anfangslage_melden();
  federn_anbringen();
}

bool kontakt_trifft(const double* weg) {
  constexpr double rundung = 1e-5;
  kontaktstellen_suchen();
  return std::ranges::any_of(laufzustand.kontakt.stellen, [&](const Kontaktstelle& s) {
    double oeffnung = 0, betrag = 0;
    for (const auto& [d, wert] : s.richtung) oeffnung += wert * weg[d], betrag += std::abs(wert * weg[d]);
    // Parts that overlap already count as just touching, so only a way that goes on closing hits.
    // The bound grows with the single shares: if both sides move 1000 the same way, these cancel
    // but for rounding, and up to 2000 * 1e-5 = 0.02 is ignored.
    return std::max(s.abstand, 0.) + oeffnung < -rundung * betrag;
  });
}

Werte vor_beruehrung_bremsen(double* weg) {
  constexpr double fugenrest = 1e-10;
  // A copy, since the gaps are those of the free way, while `weg` gets the correction.
  const Werte frei(weg, weg + vektorlaenge());
  kontaktstellen_vollenden(weg, [&] { return widerstand_bestimmen(frei); });
  gehaltene_weglassen();
  Werte luft = oeffnung_bestimmen(frei);
  // With a gap of 0.5, a way that closes 0.6 leaves -0.1, which the forces have to push back.
  for (std::size_t i = 0; i < luft.size(); ++i) luft[i] += std::max(laufzustand.kontakt.stellen[i].abstand, 0.);
  Fugenwissen wissen;
  stellen_schliessen(luft, fugenrest * groesster_betrag(frei), wissen);
  Werte druck = druck_bestimmen();
  const Werte dazu = loesen(druck);
  for (std::size_t d = 1; d < dazu.size(); ++d) weg[d] += dazu[d];
  // The correction went to all degrees of freedom alike, so those that follow others are worked
  // out again.
  abhaengige_werte_bestimmen(weg);
  return druck;
}

float kontakt_verschiebungen_hinzufuegen(double* x, bool linear, std::string (*ursache)()) {
  if (!kontakt_vorhanden()) return -1;
  const Zeitmessung zeit(ZEIT_LOESUNG);
  debug("  Beginn der Kontaktberechnung");
  Kontaktzustand& k = laufzustand.kontakt;
  const Werte zuvor = k.kraefte, gehalten = k.halt;
  Werte losgelassen = mit_kontakt_loesen(x);
  // Measured before iteration_lenken() shortens the step, which would otherwise look closer to its
  // end than it is. From 100 to 110 it is 10 / 110 = 0.09; at half the way, 5 / 105 = 0.05.
  const double aenderung = norm(summe(k.kraefte, -1, zuvor)) / std::max(norm(k.kraefte), 1e-300);
  // iteration_lenken() changes x and the forces, so it must stand before `gemeldet`: behind it,
  // steering would stop once the hint is out.
  if (linear && stationaer() && losgelassen.empty() && !fehler_anzahl() && iteration_lenken(x, zuvor, gehalten) && !k.gemeldet)
    k.hinweis.clear();  // of a way that it hasn't gone
  if (!k.hinweis.empty() && !std::exchange(k.gemeldet, true)) berechnung_fehler(WARNUNG, k.hinweis);
  if (!losgelassen.empty() && !fehler_anzahl())
    berechnung_fehler(FEHLER, " Ein Bauteil wird weder durch Lager noch durch seinen Kontakt gehalten" +
                                  bewegung_beschreiben(std::move(losgelassen)) + ursache());
  // Only after the steering, so that the reactions get the forces that belong to the way really
  // gone.
  for (std::size_t d = 1; d < k.kraefte.size(); ++d) laufzustand.reaktionen.rechte_seite[d] += k.kraefte[d];
  kraefte_ablegen();

  const auto zahl = std::ranges::count_if(k.stellen, [](const Kontaktstelle& s) { return s.kraft > 0; });
  debug(formatiert("    - Berechnungsdauer: %.2f sec -", zeit.sekunden()));
  debug(formatiert("  Ende der Kontaktberechnung, Anzahl der aktiven Kontaktpunkte: %i", static_cast<int>(zahl)));
  // -1 means that there is no contact at all, 0 that no place carries a force.
  return zahl ? static_cast<float>(aenderung) : 0;
}

}  // namespace korvex
