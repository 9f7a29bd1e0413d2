#include "results/knotenspannungen.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdlib>
#include <vector>

#include "elements/strukturelement.h"
#include "model/einstellungen.h"
#include "model/element.h"
#include "model/knoten.h"
#include "model/mathe.h"
#include "model/topologie.h"
#include "platform/faeden.h"
#include "results/abschnitte.h"
#include "results/elementergebnisse.h"
#include "results/hauptspannungen.h"

namespace korvex {

namespace {

struct Knotenspannung {
  std::array<float, 6> werte{};
  bool schale = false;
};
std::vector<Knotenspannung> knotenspannungen;  // by node, from 1
int flaechen = 1;

int abschnittsart(int element) {
  const int typ = std::abs(elementtyp_lesen(element));
  if (strukturfreiheitsgrade(typ) == 0 || !strukturknoten(elementknoten_lesen(element)[1])) return ABSCHNITT_OHNE;
  return elementgestalt(typ).dimension;
}

struct Mittelwert {
  double summe[6] = {};
  int anzahl = 0;

  void hinzufuegen(const float* werte) {
    for (int i = 0; i < 6; ++i) summe[i] += werte[i];
    ++anzahl;
  }
};

// The reduced bricks find the stresses at all of their nodes together: asked node by node, each would compute them eight times.
struct Ziegelspannungen {
  std::vector<int> nummer;  // by element, from 1; -1: any other type
  std::vector<std::array<float, 8 * 6>> werte;
};

Ziegelspannungen ziegelspannungen_bestimmen() {
  Ziegelspannungen ziegel{std::vector<int>(static_cast<std::size_t>(element_anzahl()) + 1, -1), {}};
  std::vector<int> elemente;
  for (int e = 1; e <= element_anzahl(); ++e)
    if (elementtyp_lesen(e) == E_HEXAEDER8_REDUZIERT && abschnittsart(e) == ABSCHNITT_SOLID) {
      ziegel.nummer[static_cast<std::size_t>(e)] = static_cast<int>(elemente.size());
      elemente.push_back(e);
    }
  ziegel.werte.resize(elemente.size());
  parallel_schleife(0, static_cast<long long>(elemente.size()) - 1, 256, [&](long long von, long long bis) {
    for (auto i = static_cast<std::size_t>(von); i <= static_cast<std::size_t>(bis); ++i) {
      float werte[8][elementergebnis_woerter];
      elementspannungen_bestimmen(AP_ELEMENTKNOTEN, 1, 1, elemente[i], werte[0], 8);
      for (std::size_t k = 0; k < 8; ++k) std::copy_n(werte[k], 6, &ziegel.werte[i][6 * k]);
    }
  });
  return ziegel;
}

// The layers of a sheet have two faces each, numbered through it. Those that lie as far from its middle make a pair: 1 and n,
// 2 and n - 1 ... Other elements have one, and a beam at a node of shells has the same on both faces.
void anteil_hinzufuegen(const Abschnittsanteil& a, int knoten, bool an_schalen, const Ziegelspannungen* ziegel,
                        Mittelwert* paare) {
  const int stelle = stelle_suchen(a.element, knoten);
  if (const int i = ziegel ? ziegel->nummer[static_cast<std::size_t>(a.element)] : -1; i >= 0)
    return paare->hinzufuegen(&ziegel->werte[static_cast<std::size_t>(i)][static_cast<std::size_t>(6 * (stelle - 1))]);
  float werte[elementergebnis_woerter], oben[elementergebnis_woerter];
  if (a.art != ABSCHNITT_SCHALE) {
    elementspannungen_bestimmen(AP_ELEMENTKNOTEN, 1, stelle, a.element, werte);
    const float ebenen[] = {werte[0], 0, werte[3], werte[0], 0, werte[3]};
    return paare->hinzufuegen(an_schalen ? ebenen : werte);
  }
  for (int unten = 1, letzte = elementschichten(a.element); unten <= letzte / 2; ++unten, ++paare) {
    elementspannungen_bestimmen(AP_ELEMENTKNOTEN, unten, stelle, a.element, werte);
    elementspannungen_bestimmen(AP_ELEMENTKNOTEN, letzte + 1 - unten, stelle, a.element, oben);
    float ebenen[] = {werte[0], werte[1], werte[3], oben[0], oben[1], oben[3]};
    in_den_abschnitt_drehen(a, stelle, ebenen);
    paare->hinzufuegen(ebenen);
  }
}

// The elements come in ascending order, so the sums do not depend on the number of threads.
Knotenspannung groesster_abschnitt(const Abschnitte& abschnitte, int knoten, const Ziegelspannungen* ziegel = nullptr) {
  const std::vector<Abschnittsanteil> anteile = anteile_am_knoten(abschnitte, knoten);
  int arten = 0, paare = 1;
  for (const Abschnittsanteil& a : anteile) arten |= 1 << a.art, paare = std::max(paare, elementschichten(a.element) / 2);
  const bool solid = arten >> ABSCHNITT_SOLID & 1;
  Knotenspannung spannung;
  spannung.schale = !solid && arten >> ABSCHNITT_SCHALE & 1;
  std::vector<Mittelwert> mittel(anteile.size() * static_cast<std::size_t>(paare));  // by section and pair of layers
  for (const Abschnittsanteil& a : anteile)
    anteil_hinzufuegen(a, knoten, spannung.schale, ziegel, &mittel[static_cast<std::size_t>(a.abschnitt * paare)]);
  float groesste = -1;
  for (std::size_t i = 0; i < mittel.size(); ++i) {
    const Mittelwert& m = mittel[i];
    if (m.anzahl == 0) continue;
    std::array<float, 6> werte;
    std::ranges::transform(m.summe, werte.begin(), [&m](double summe) { return static_cast<float>(summe / m.anzahl); });
    if (solid && anteile[i / static_cast<std::size_t>(paare)].art == ABSCHNITT_SCHALE) werte = groessere_flaeche(werte.data());
    const float vergleich = groesste_vergleichsspannung(spannung.schale, werte.data());
    if (!ist_groesser(vergleich, groesste)) continue;
    groesste = vergleich;
    spannung.werte = werte;
  }
  return spannung;
}

}  // namespace

int knotenspannungen_bestimmen() {
  const Abschnitte abschnitte = abschnitte_bestimmen(abschnittsart);
  const Ziegelspannungen ziegel = ziegelspannungen_bestimmen();
  knotenspannungen.assign(static_cast<std::size_t>(knoten_anzahl()) + 1, {});
  parallel_schleife(1, knoten_anzahl(), 256, [&](long long von, long long bis) {
    for (long long i = von; i <= bis; ++i) {
      const int knoten = static_cast<int>(i);
      knotenspannungen[static_cast<std::size_t>(i)] = groesster_abschnitt(abschnitte, knoten, &ziegel);
    }
  });
  flaechen = abschnitte.nachbarn.empty() ? 1 : 2;
  return flaechen;
}

void knotenspannungen_bestimmen(std::span<const int> knoten) {
  const Abschnitte abschnitte = abschnitte_bestimmen(abschnittsart);
  knotenspannungen.assign(static_cast<std::size_t>(knoten_anzahl()) + 1, {});
  for (const int k : knoten) knotenspannungen[static_cast<std::size_t>(k)] = groesster_abschnitt(abschnitte, k);
}

int knotenspannungen_flaechen() { return flaechen; }

void knotenspannungen_freigeben() {
  knotenspannungen = {};
  flaechen = 1;
}

const float* knotenspannungen_lesen(int knoten) { return knotenspannungen[static_cast<std::size_t>(knoten)].werte.data(); }

void knotenspannungen_zuweisen(int knoten, int flaeche, float* werte) {
  const Knotenspannung& spannung = knotenspannungen[static_cast<std::size_t>(knoten)];
  std::ranges::copy(spannung.schale ? ebener_tensor(&spannung.werte[flaeche == 1 ? 0 : 3]) : spannung.werte, werte);
  if (berechnungsart() == BERECHNUNG_RANDOM_RESPONSE) std::transform(werte, werte + 6, werte, quadrat);
}

}  // namespace korvex
