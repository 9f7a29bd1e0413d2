#include "checks/innerer_druck.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <set>
#include <span>
#include <string>
#include <utility>
#include <vector>

#include "checks/lastpruefung.h"
#include "mesh/netzrand.h"
#include "mesh/seiten.h"
#include "model/element.h"
#include "model/fensterwarnungen.h"
#include "model/knoten.h"
#include "model/property.h"
#include "model/protokoll.h"
#include "model/randbedingungsziele.h"
#include "model/topologie.h"

namespace korvex {

namespace {

using Kurvendruecke = std::map<int, double>;  // by curve: two of them cancel only where they always act together

// What flows there presses on the structure from outside.
bool ist_strukturvolumen(int element) {
  return elementgestalt(elementtyp_lesen(element)).dimension == 3 &&
         propertyphysik_lesen(elementproperty_lesen(element)) & PHYSIK_STRUKTUR;
}

std::map<int, Kurvendruecke> druecke_sammeln() {  // by side
  std::map<int, Kurvendruecke> druecke;
  for (int i = 1; i <= randbedingungen_anzahl(); ++i) {
    const int* b = randbedingungen_lesen(i);
    if (b[RW_TYP] != R_FLAECHENLAST || !ist_last(b)) continue;
    for (const int e : zielelemente(b))
      if (ist_strukturvolumen(e) && b[RW_STELLE] >= 1 && b[RW_STELLE] <= seitenanzahl(e))
        druecke[10 * e + b[RW_STELLE]][b[RW_AMPLITUDE]] += static_cast<double>(integer2float(b[RW_WERT]));
  }
  std::erase_if(druecke,
                [](const auto& d) { return std::ranges::all_of(d.second, [](const auto& k) { return k.second == 0; }); });
  return druecke;
}

double groesster_unterschied(Kurvendruecke hier, const Kurvendruecke& dort) {
  double groesster = 0;
  for (const auto& [kurve, druck] : dort) hier[kurve] -= druck;
  for (const auto& [kurve, druck] : hier) groesster = std::max(groesster, std::abs(druck));
  return groesster;
}

// An element that is there twice doesn't lie behind its own sides.
bool liegt_dahinter(int anderes, int element) {
  const std::span<const int> seine = zaehlinhalt(elementknoten_lesen(element));
  const int* ecken = elementknoten_lesen(anderes) + 1;
  return std::any_of(ecken, ecken + elementgestalt(elementtyp_lesen(anderes)).ecken,
                     [=](int k) { return std::ranges::find(seine, k) == seine.end(); });
}

// The side of this element that looks at the other one.
int gegenseite(int seite, int element) {
  const Vektor normale = seitennormale(seite_lesen(seite), false);
  std::pair<double, int> gegenueber = {2, 0};
  for (int s = 10 * element + 1; s <= 10 * element + seitenanzahl(element); ++s)
    gegenueber = std::min(gegenueber, {punktprodukt(normale, seitennormale(seite_lesen(s), false)), s});
  return gegenueber.second;
}

// Sides with a pressure that the solid behind them doesn't have as well. Where one mesh is finer, its nodes hang on the sides of
// the other one, and where triangles meet a quadrilateral, only these have all of their corners there: so whoever is the larger
// one is found from the smaller one.
std::set<int> innere_seiten(const std::map<int, Kurvendruecke>& druecke) {
  const Knotenelemente netz = knotenelemente_mit_raendern();
  std::vector<bool> belastet(static_cast<std::size_t>(element_anzahl()) + 1), nahe(static_cast<std::size_t>(knoten_anzahl()) + 1);
  double gerundet = 0;
  for (const auto& [seite, druck] : druecke) {
    constexpr double formel = 1e-5;  // it gives each side its own value
    belastet[seite / 10] = true;
    gerundet = std::max(gerundet, formel * groesster_unterschied(druck, {}));
  }
  for (int k = 1; k <= knoten_anzahl(); ++k) nahe[k] = std::ranges::any_of(netz.am_knoten(k), [&](int e) { return belastet[e]; });
  const Kurvendruecke keiner;
  const auto druck_an = [&](int seite) -> const Kurvendruecke& {
    const auto d = druecke.find(seite);
    return d == druecke.end() ? keiner : d->second;
  };
  std::set<int> innere;
  const auto vergleichen = [&](int a, int b) {
    if (groesster_unterschied(druck_an(a), druck_an(b)) <= gerundet) return;
    for (const int seite : {a, b})
      if (druecke.contains(seite)) innere.insert(seite);
  };
  for (int e = 1; e <= element_anzahl(); ++e)
    for (int s = 1; ist_strukturvolumen(e) && s <= seitenanzahl(e); ++s) {
      int ecken[5] = {0};
      seitenknoten_bestimmen(e, s, ecken);
      if (!std::ranges::all_of(zaehlinhalt(ecken), [&](int k) { return nahe[k]; })) continue;
      for (const int anderes : gemeinsame_verwender(netz, zaehlinhalt(ecken)))
        if ((belastet[e] || belastet[anderes]) && ist_strukturvolumen(anderes) && liegt_dahinter(anderes, e))
          vergleichen(10 * e + s, gegenseite(10 * e + s, anderes));
    }
  return innere;
}

}  // namespace

// A mesher numbers the sides of its elements by chance: the same number for all of them lies inside as often as not. And a loaded
// face is no surface any more once a body was meshed on it, or another one merged with it.
void inneren_druck_melden() {
  const std::map<int, Kurvendruecke> druecke = druecke_sammeln();
  if (druecke.empty()) return;
  if (const std::set<int> innere = innere_seiten(druecke); !innere.empty())
    berechnung_fehler(
        WARNUNG, std::string(druck_im_bauteil) + formatiert("\n zuerst am Element > %i <, insgesamt an %i von %i Seiten.\n"
                                                            " Loeschen und neu setzen: 'Kantenwinkel' waehlt die Oberflaeche",
                                                            elementnummer_lesen(*innere.begin() / 10),
                                                            static_cast<int>(innere.size()), static_cast<int>(druecke.size())));
}

}  // namespace korvex
