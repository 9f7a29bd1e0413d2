#include "results/knotenspannungen.h"

#include <algorithm>
#include <array>
#include <cstdlib>
#include <utility>
#include <vector>

#include "elements/strukturelement.h"
#include "model/element.h"
#include "model/knoten.h"
#include "model/topologie.h"
#include "platform/faeden.h"
#include "results/abschnitte.h"
#include "results/antwortfelder.h"
#include "results/elementergebnisse.h"
#include "results/hauptspannungen.h"

namespace korvex {

namespace {

using Spannung = std::array<float, 6>;
struct Knotenspannung {
  Spannung werte{};
  bool schale = false;
};
std::vector<Knotenspannung> knotenspannungen;  // by node, from 1
std::vector<Spannung> spaete;                  // the second field of a random response
int flaechen = 1;

int abschnittsart(int element) {
  const int typ = std::abs(elementtyp_lesen(element));
  if (strukturfreiheitsgrade(typ) == 0 || !strukturknoten(elementknoten_lesen(element)[1])) return ABSCHNITT_OHNE;
  return elementgestalt(typ).dimension;
}

struct Mittelwert {
  double summe[6] = {};
  int anzahl = 0;
  bool ebenen = false;  // of both faces of a sheet, else a tensor

  void hinzufuegen(const float* werte, bool sind_ebenen) {
    for (int i = 0; i < 6; ++i) summe[i] += werte[i];
    ++anzahl;
    ebenen = sind_ebenen;
  }
  Spannung werte() const {
    Spannung s;
    std::ranges::transform(summe, s.begin(), [this](double x) { return static_cast<float>(x / anzahl); });
    return s;
  }
};
using Mittelwerte = std::vector<Mittelwert>;  // by section and pair of layers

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
    return paare->hinzufuegen(&ziegel->werte[static_cast<std::size_t>(i)][static_cast<std::size_t>(6 * (stelle - 1))], false);
  float werte[elementergebnis_woerter], oben[elementergebnis_woerter];
  if (a.art != ABSCHNITT_SCHALE) {
    elementspannungen_bestimmen(AP_ELEMENTKNOTEN, 1, stelle, a.element, werte);
    const float ebenen[] = {werte[0], 0, werte[3], werte[0], 0, werte[3]};
    return paare->hinzufuegen(an_schalen ? ebenen : werte, an_schalen);
  }
  for (int unten = 1, letzte = elementschichten(a.element); unten <= letzte / 2; ++unten, ++paare) {
    elementspannungen_bestimmen(AP_ELEMENTKNOTEN, unten, stelle, a.element, werte);
    elementspannungen_bestimmen(AP_ELEMENTKNOTEN, letzte + 1 - unten, stelle, a.element, oben);
    float ebenen[] = {werte[0], werte[1], werte[3], oben[0], oben[1], oben[3]};
    in_den_abschnitt_drehen(a, stelle, ebenen);
    paare->hinzufuegen(ebenen, true);
  }
}

// The elements come in ascending order, so the sums do not depend on the number of threads.
Mittelwerte abschnitte_mitteln(const Abschnitte& abschnitte, int knoten, const Ziegelspannungen* ziegel) {
  const std::vector<Abschnittsanteil> anteile = anteile_am_knoten(abschnitte, knoten);
  int arten = 0, paare = 1;
  for (const Abschnittsanteil& a : anteile) arten |= 1 << a.art, paare = std::max(paare, elementschichten(a.element) / 2);
  const bool an_schalen = !(arten >> ABSCHNITT_SOLID & 1) && arten >> ABSCHNITT_SCHALE & 1;
  Mittelwerte mittel(anteile.size() * static_cast<std::size_t>(paare));
  for (const Abschnittsanteil& a : anteile)
    anteil_hinzufuegen(a, knoten, an_schalen, ziegel, &mittel[static_cast<std::size_t>(a.abschnitt * paare)]);
  return mittel;
}

// Of a random response both fields show the same section.
void groessten_abschnitt_zeigen(int knoten, const Mittelwerte& mittel, const Mittelwerte* spaetere) {
  Knotenspannung& gezeigt = knotenspannungen[static_cast<std::size_t>(knoten)];
  gezeigt.schale = std::ranges::none_of(mittel, [](const Mittelwert& m) { return m.anzahl > 0 && !m.ebenen; });
  float groesste = -1;
  for (std::size_t i = 0; i < mittel.size(); ++i) {
    if (mittel[i].anzahl == 0) continue;
    Spannung s = mittel[i].werte(), spaet = spaetere ? (*spaetere)[i].werte() : Spannung{};
    const float vergleich =
        vergleichsspannung_bestimmen(mittel[i].ebenen, !gezeigt.schale, s.data(), spaetere ? spaet.data() : nullptr);
    if (!ist_groesser(vergleich, groesste)) continue;
    groesste = vergleich;
    gezeigt.werte = s;
    if (spaetere) spaete[static_cast<std::size_t>(knoten)] = spaet;
  }
}

// Of all nodes, or of a few: these don't need all bricks.
void spannungen_bestimmen(const Abschnitte& abschnitte, const int* auswahl, int anzahl) {
  const std::size_t knotenzahl = static_cast<std::size_t>(knoten_anzahl()) + 1;
  knotenspannungen.assign(knotenzahl, {});
  spaete.assign(zwei_felder() ? knotenzahl : 0, {});
  std::vector<Mittelwerte> erste(zwei_felder() ? static_cast<std::size_t>(anzahl) : 0);
  jedes_feld([&](int feld) {
    const Ziegelspannungen ziegel = auswahl ? Ziegelspannungen{} : ziegelspannungen_bestimmen();
    parallel_schleife(0, anzahl - 1, 256, [&](long long von, long long bis) {
      for (long long i = von; i <= bis; ++i) {
        const int knoten = auswahl ? auswahl[i] : static_cast<int>(i) + 1;
        Mittelwerte mittel = abschnitte_mitteln(abschnitte, knoten, auswahl ? nullptr : &ziegel);
        if (!zwei_felder())
          groessten_abschnitt_zeigen(knoten, mittel, nullptr);
        else if (feld == 0)
          erste[static_cast<std::size_t>(i)] = std::move(mittel);
        else
          groessten_abschnitt_zeigen(knoten, erste[static_cast<std::size_t>(i)], &mittel);
      }
    });
  });
}

}  // namespace

int knotenspannungen_bestimmen() {
  const Abschnitte abschnitte = abschnitte_bestimmen(abschnittsart);
  spannungen_bestimmen(abschnitte, nullptr, knoten_anzahl());
  flaechen = abschnitte.nachbarn.empty() ? 1 : 2;
  return flaechen;
}

void knotenspannungen_bestimmen(std::span<const int> knoten) {
  spannungen_bestimmen(abschnitte_bestimmen(abschnittsart), knoten.data(), static_cast<int>(knoten.size()));
}

int knotenspannungen_flaechen() { return flaechen; }

void knotenspannungen_freigeben() {
  knotenspannungen = {};
  spaete = {};
  flaechen = 1;
}

const float* knotenspannungen_lesen(int knoten, int feld) {
  const std::size_t k = static_cast<std::size_t>(knoten);
  return (feld ? spaete[k] : knotenspannungen[k].werte).data();
}

void knotenspannungen_zuweisen(int knoten, int flaeche, float* werte) {
  const bool schale = knotenspannungen[static_cast<std::size_t>(knoten)].schale;
  for (int feld = 0; feld <= (zwei_felder() ? 1 : 0); ++feld) {
    const float* s = knotenspannungen_lesen(knoten, feld);
    const Spannung ebene = ebener_tensor(s + (flaeche == 1 ? 0 : 3));
    for (std::size_t i = 0; i < 6; ++i) werte[i] = feldwert(feld, werte[i], schale ? ebene[i] : s[i]);
  }
}

}  // namespace korvex
