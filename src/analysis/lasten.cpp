/*
 * Turns the condition records of the model into fixation bits and given values at the nodes, and
 * into loads in the right-hand side bvek. randbedingungen_einbauen clears the fixations, then
 * hands the records one after another to the function that a table names for their type.
 * Temperatures of hanging nodes, flow walls and the flow region follow, as they build on what the
 * records left. aeussere_lasten uses some of the same functions for vectors of its own by swapping
 * these with bvek for a while.
 */
#include "analysis/lasten.h"

#include <algorithm>
#include <functional>
#include <span>
#include <utility>
#include <vector>

#include "analysis/elementlasten.h"
#include "analysis/gleichgewicht.h"
#include "analysis/physik.h"
#include "elements/aufbauart.h"
#include "elements/direktor.h"
#include "elements/stroemung.h"
#include "flow/bewegte_raender.h"
#include "flow/freie_oberflaeche.h"
#include "flow/stroemungswaende.h"
#include "mesh/netzrand.h"
#include "model/arbeitsfelder.h"
#include "model/einstellungen.h"
#include "model/element.h"
#include "model/knoten.h"
#include "model/mathe.h"
#include "model/mpc.h"
#include "model/protokoll.h"
#include "model/randbedingungsziele.h"

namespace korvex {

namespace {

float gleitwert(const int* satz, int wort) { return integer2float(satz[wort]); }

void verschiebung_fixieren(const int* b, float) {
  // RW_STELLE is a set of bits here, cut to what the node has: 63 on a node with three degrees of
  // freedom leaves 63 & 7 = 7.
  for (int k : zielknoten(b))
    if (strukturknoten(k)) *knotenfixierung(k) |= b[RW_STELLE] & (zwei_hoch(strukturphysik.am_knoten(k).anzahl) - 1);
}

// About an axis that stays as it is while the node turns. Its derivative is left out of the matrix: half of it is skew, and with
// the rest alone the iterations find a rod that is twisted far less well than without.
void moment_einbauen(int knoten, const Vektor& moment) {
  // The three rotations follow the three translations, so the node must have all six.
  double* f = bvek_lesen() + ersterknotenfreiheitsgrad(knoten) + 3;
  const Vektor m = moment_am_drehvektor(moment, aufbau_drehung(knoten));
  f[0] += m.x, f[1] += m.y, f[2] += m.z;
}

void punktlast_einbauen(const int* b, float faktor) {
  // Here RW_STELLE is a number that counts from 1: 5 becomes 4, the moment about y. A 0 becomes -1
  // and is skipped below.
  const int stelle = b[RW_STELLE] - 1;
  const double last = gleitwert(b, RW_WERT) * faktor;
  // The nodes get the full load each; it isn't shared out among them.
  for (int k : zielknoten(b)) {
    if (!strukturknoten(k) || stelle < 0 || stelle >= strukturphysik.am_knoten(k).anzahl) continue;
    double* f = bvek_lesen() + ersterknotenfreiheitsgrad(k);
    if (stelle >= 3 && momente_an_gedrehten())
      moment_einbauen(k, {stelle == 3 ? last : 0, stelle == 4 ? last : 0, stelle == 5 ? last : 0});
    else
      f[stelle] += last;
  }
}

void kraefte_einbauen(const std::vector<Knotenkraft>& kraefte, double faktor) {
  for (const auto& [knoten, kraft, moment] : kraefte) {
    if (!strukturknoten(knoten)) continue;
    // This b is the node's piece of the right-hand side, not a record as elsewhere.
    double* b = bvek_lesen() + ersterknotenfreiheitsgrad(knoten);
    b[0] += faktor * kraft.x, b[1] += faktor * kraft.y, b[2] += faktor * kraft.z;
    // A node without rotations has no entries for a moment; writing them would go past its own.
    if (strukturphysik.am_knoten(knoten).anzahl < 6) continue;
    b[3] += faktor * moment.x, b[4] += faktor * moment.y, b[5] += faktor * moment.z;
  }
}

void flaechenlast_einbauen(const int* b, float faktor) {
  for (int e : zielelemente(b))
    kraefte_einbauen(flaechenlast_auf_knoten_projizieren(e, b[RW_STELLE], gleitwert(b, RW_WERT)), faktor);
}

Vektor beschleunigung_lesen(const int* b) {
  return {gleitwert(b, RW_WERT), gleitwert(b, RW_WERT + 1), gleitwert(b, RW_WERT + 2)};
}

void gewicht_einbauen(const int* b, float faktor) {
  // The first node decides for the whole element, as word 0 of the list is the count.
  for (int e : zielelemente(b))
    if (strukturknoten(elementknoten_lesen(e)[1]))
      kraefte_einbauen(schwerkraft_auf_knoten_projizieren(e, beschleunigung_lesen(b)), faktor);
}

void schwerkraft_einbauen(const int* b, float faktor) {
  gewicht_einbauen(b, faktor);
  const Vektor beschleunigung = beschleunigung_lesen(b);
  // Makes an acceleration dimensionless for the flow: length 2 and velocity 4 give 2 / 16 = 0.125,
  // so 10 becomes 1.25.
  const double einheit = charakteristische_laenge() / quadrat(charakteristische_geschwindigkeit());
  // Grows the list when the first element needs it, with one entry more because elements count
  // from 1. Several records add up, which is why randbedingungen_einbauen has to empty both lists
  // first.
  const auto merken = [](std::vector<Vektor>& je_element, int e, const Vektor& a) {
    je_element.resize(static_cast<std::size_t>(element_anzahl()) + 1);
    je_element[e] = je_element[e] + a;
  };
  for (int e : zielelemente(b)) {
    if (elementtyp_lesen(e) == E_BALKEN) merken(laufzustand.balkenschwerkraft, e, faktor * beschleunigung);
    if (stroemungselement(e)) merken(laufzustand.stroemung.schwerkraft, e, faktor * einheit * beschleunigung);
  }
}

void temperatur_einbauen(const int* b, float faktor) {
  for (int k : zielknoten(b)) {
    *knotentemperatur(k) = gleitwert(b, RW_WERT) * faktor;
    // The node keeps its temperature even without a thermal degree of freedom; there is just
    // nothing to solve for and fix.
    if (!temperaturknoten(k)) continue;
    const int stelle = waermephysik.am_knoten(k).erster;
    knotenberechnungsgroessen(k)[stelle] = *knotentemperatur(k);
    *knotenfixierung(k) |= zwei_hoch(stelle);
  }
}

void stroemung_vorgeben(const int* b, float faktor) {
  float skala[6];
  stroemungsskalierung(skala);
  for (int k : zielknoten(b)) {
    if (!fluidknoten(k)) continue;
    for (int i = 0; i < std::min(stroemungsphysik.am_knoten(k).anzahl, 6); ++i) {
      // One record gives the same value to each quantity whose bit is set. It is stored divided by
      // its scale: 10 at a scale of 5 becomes 2.
      if (!(b[RW_STELLE] >> i & 1)) continue;
      knotenstroemungsgroessen(k)[i] = gleitwert(b, RW_WERT) * faktor / skala[i];
      *knotenfixierung(k) |= zwei_hoch(i);
    }
  }
}

// The fluid presses against the face that its record gives to the node: {.., node, face x, y, z, fluid node, weight, ...}.
void druckkraft_einbauen(const int* b, float) {
  if (keine_fsi_kraftkopplung() || !strukturknoten(b[RW_ZIEL])) return;
  float skala[6];
  stroemungsskalierung(skala);
  double druck = 0;
  // Pairs of fluid node and weight start at word 6, and b[0] is the last word. Weights of 0.5 on
  // pressures 2 and 4 at a scale of 10 give 30; a face x of 0.1 then takes 3 from the force.
  for (int i = 6; i + 1 <= b[0]; i += 2)
    druck += static_cast<double>(gleitwert(b, i + 1) * knotenstroemungsgroessen(b[i])[DRUCK] * skala[DRUCK]);
  for (int c = 0; c < 3; ++c)
    bvek_lesen()[ersterknotenfreiheitsgrad(b[RW_ZIEL]) + c] -= druck * static_cast<double>(gleitwert(b, 3 + c));
}

void bewegten_rand_einbauen(const int* b, float) { bewegten_rand_fixieren(b); }

struct Bedingungsart {
  int typ;
  void (*einbauen)(const int* bedingung, float amplitude);
};
// A type that has no row here is passed over by randbedingungen_einbauen.
constexpr Bedingungsart bedingungsarten[] = {
    {R_VERSCHIEBUNG, verschiebung_fixieren},
    {R_PUNKTLAST, punktlast_einbauen},
    {R_FLAECHENLAST, flaechenlast_einbauen},
    {R_SCHWERKRAFT, schwerkraft_einbauen},
    {R_TEMPERATUR, temperatur_einbauen},
    {R_FLUID, stroemung_vorgeben},
    {R_FSI_DRUCKKRAFT, druckkraft_einbauen},
    {R_GLEITFLAECHE_TRANSLATION, bewegten_rand_einbauen},
    {R_GLEITFLAECHE_ROTATION, bewegten_rand_einbauen},
};

}  // namespace

void haengende_temperaturen_bestimmen() {
  if (!temperatur_definiert() || !ersten_suchen(mpc_anzahl(), ist_netzrand)) return;
  std::vector<int> rand(static_cast<std::size_t>(knoten_anzahl()) + 1);  // the tie that tells the temperature of a node
  const auto am_rand = [&rand](int k) -> int& { return rand[k]; };
  for (int m = 1; m <= mpc_anzahl(); ++m)
    if (ist_netzrand(m)) am_rand(mpcknoten_lesen(m)[1]) = m;
  // A temperature given to the node itself beats its tie, so the tie is struck out.
  for (int i = 1; i <= randbedingungen_anzahl(); ++i)
    if (randbedingungstyp_lesen(i) == R_TEMPERATUR)
      for (const int k : zielknoten(randbedingungen_lesen(i))) am_rand(k) = 0;
  const std::function<float(int)> temperatur = [&](int k) {
    // The tie is taken out before its carriers are asked. So it is worked out once, and ties that
    // lead back to their own node end the recursion with the value found there.
    const int m = std::exchange(am_rand(k), 0);
    if (!m || temperaturknoten(k)) return *knotentemperatur(k);
    // Skips the hanging node and one more word; then come pairs of carrier and weight.
    const std::span<const int> traeger = zaehlinhalt(mpcknoten_lesen(m)).subspan(2);
    double summe = 0, gewichte = 0;
    for (std::size_t i = 0; i < traeger.size(); i += 2) {
      const double gewicht = static_cast<double>(integer2float(traeger[i + 1]));
      summe += gewicht * static_cast<double>(temperatur(traeger[i]));
      gewichte += gewicht;
    }
    // Dividing by the sum means that weights needn't add up to 1: 20 and 40 with weights 1 and 3
    // give 140 / 4 = 35.
    return *knotentemperatur(k) = static_cast<float>(summe / gewichte);
  };
  for (int k = 1; k <= knoten_anzahl(); ++k) temperatur(k);
}

void randbedingungen_einbauen(int amplitude) {
  debug("  Randbedingungen einbauen");
  // The functions below just add bits, so those of an earlier call would stay. bvek isn't zeroed
  // here: loads come on top of what it holds.
  for (int k = 1; k <= knoten_anzahl(); ++k) *knotenfixierung(k) = 0;
  laufzustand.stroemung.schwerkraft.clear();
  laufzustand.balkenschwerkraft.clear();
  for (const int i : bedingungsfolge(zeit_lesen())) {
    const int *b = randbedingungen_lesen(i), eigene = randbedingungsart(b[RW_TYP]).amplitude ? b[RW_AMPLITUDE] : 0;
    // The choice concerns loads alone. With amplitude 3, loads of amplitude 3 count with factor 1
    // and other loads drop out, while fixations and temperatures still follow the time.
    const bool auswaehlen = randbedingungsart(b[RW_TYP]).last && amplitude != ALLE_LASTEN;
    for (const Bedingungsart& art : bedingungsarten) {
      if (art.typ == b[RW_TYP] && (!auswaehlen || eigene == amplitude))
        art.einbauen(b, auswaehlen ? 1 : amplitudenwert_bestimmen(zeit_lesen(), eigene));
    }
  }
  // Has to come after the loop, which writes the temperatures that the carriers hand on.
  haengende_temperaturen_bestimmen();
  waende_einbauen();
  stroemungsgebiet_markieren();
}

Aussenlasten aeussere_lasten() {
  Aussenlasten lasten{std::vector<double>(vektorlaenge()), std::vector<double>(vektorlaenge())};
  const auto einbauen = [](std::vector<double>& f, std::span<const Bedingungsart> arten) {
    // The functions write to bvek_lesen(), so the zeros of f take its place. The second swap
    // brings the loads into f and gives bvek its old content back.
    const auto tauschen = [&] { std::ranges::swap_ranges(f, std::span(bvek_lesen(), f.size())); };
    tauschen();
    for (const int i : bedingungsfolge(zeit_lesen()))
      for (const int* b = randbedingungen_lesen(i); const Bedingungsart& art : arten)
        if (art.typ == b[RW_TYP]) art.einbauen(b, amplitudenwert_bestimmen(zeit_lesen(), b[RW_AMPLITUDE]));
    tauschen();
  };
  // Weight comes from gewicht_einbauen, as schwerkraft_einbauen would add to the accelerations
  // kept by element a second time.
  constexpr Bedingungsart kraefte[] = {{R_PUNKTLAST, punktlast_einbauen}, {R_SCHWERKRAFT, gewicht_einbauen}},
                          druck[] = {{R_FLAECHENLAST, flaechenlast_einbauen}};
  einbauen(lasten.kraefte, kraefte);
  einbauen(lasten.druck, druck);
  return lasten;
}

std::set<int> lastamplituden() {
  std::set<int> amplituden;
  // Amplitudes 2, 0 and 2 give {0, 2}: the values to pass to randbedingungen_einbauen one by one,
  // with 0 for loads without an amplitude.
  for (int i = 1; i <= randbedingungen_anzahl(); ++i)
    if (const int typ = randbedingungstyp_lesen(i); typ > 0 && randbedingungsart(typ).last)
      amplituden.insert(randbedingungen_lesen(i)[RW_AMPLITUDE]);
  return amplituden;
}

}  // namespace korvex
