#include "results/knotenspannungen.h"

#include <algorithm>
#include <array>
#include <cstdlib>
#include <limits>
#include <utility>
#include <vector>

#include "contact/durchgang.h"
#include "elements/punktanteile.h"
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

// Where integration points tell the stress (elements/punktanteile.h), an element finds it at all of its nodes together: asked
// node by node, it would evaluate all points each time.
struct Elementknotenspannungen {
  std::vector<std::size_t> anfang;  // by element, from 1: its place in the values; `ohne` for those that are asked at the node
  std::vector<Spannung> werte;      // face by face, node by node

  static constexpr std::size_t ohne = std::numeric_limits<std::size_t>::max();
};

Elementknotenspannungen elementknotenspannungen_bestimmen() {
  constexpr std::size_t ohne = Elementknotenspannungen::ohne;
  Elementknotenspannungen s{std::vector<std::size_t>(static_cast<std::size_t>(element_anzahl()) + 1, ohne), {}};
  std::size_t anzahl = 0;
  for (int e = 1; e <= element_anzahl(); ++e) {
    const int art = abschnittsart(e);
    if ((art != ABSCHNITT_SCHALE && art != ABSCHNITT_SOLID) || punktanteile(e, AP_ELEMENTKNOTEN, 1, 0).empty()) continue;
    s.anfang[e] = anzahl;
    anzahl += static_cast<std::size_t>(elementschichten(e) * elementknoten_lesen(e)[0]);
  }
  s.werte.resize(anzahl);
  parallel_schleife(1, element_anzahl(), 256, [&](long long von, long long bis) {
    for (int e = static_cast<int>(von); e <= bis; ++e) {
      std::size_t stelle = s.anfang[e];
      const int knoten = elementknoten_lesen(e)[0];
      for (int flaeche = 1; stelle != ohne && flaeche <= elementschichten(e); ++flaeche) {
        float werte[20][elementergebnis_woerter];
        elementspannungen_bestimmen(AP_ELEMENTKNOTEN, flaeche, 1, e, werte[0], knoten);
        for (int k = 0; k < knoten; ++k) std::copy_n(werte[k], 6, s.werte[stelle++].begin());
      }
    }
  });
  return s;
}

void spannung_am_knoten(const Elementknotenspannungen* alle, int element, int stelle, int flaeche, float* werte) {
  const std::size_t anfang = alle ? alle->anfang[element] : Elementknotenspannungen::ohne;
  if (anfang == Elementknotenspannungen::ohne)
    return elementspannungen_bestimmen(AP_ELEMENTKNOTEN, flaeche, stelle, element, werte);
  const int platz = (flaeche - 1) * elementknoten_lesen(element)[0] + stelle - 1;
  std::ranges::copy(alle->werte[anfang + static_cast<std::size_t>(platz)], werte);
}

// The layers of a sheet have two faces each, numbered through it. Those that lie as far from its middle make a pair: 1 and n,
// 2 and n - 1 ... Other elements have one, and a beam at a node of shells has the same on both faces.
void anteil_hinzufuegen(const Abschnittsanteil& a, int knoten, bool an_schalen, const Elementknotenspannungen* alle,
                        Mittelwert* paare) {
  const int stelle = stelle_suchen(a.element, knoten);
  float werte[elementergebnis_woerter], oben[elementergebnis_woerter];
  if (a.art != ABSCHNITT_SCHALE) {
    spannung_am_knoten(alle, a.element, stelle, 1, werte);
    const float ebenen[] = {werte[0], 0, werte[3], werte[0], 0, werte[3]};
    return paare->hinzufuegen(an_schalen ? ebenen : werte, an_schalen);
  }
  for (int unten = 1, letzte = elementschichten(a.element); unten <= letzte / 2; ++unten, ++paare) {
    spannung_am_knoten(alle, a.element, stelle, unten, werte);
    spannung_am_knoten(alle, a.element, stelle, letzte + 1 - unten, oben);
    float ebenen[] = {werte[0], werte[1], werte[3], oben[0], oben[1], oben[3]};
    in_den_abschnitt_drehen(a, stelle, ebenen);
    paare->hinzufuegen(ebenen, true);
  }
}

// The elements come in ascending order, so the sums do not depend on the number of threads. A beam that was divided shows the
// stress in the wall at its nearer end, too.
Mittelwerte abschnitte_mitteln(const Abschnitte& abschnitte, int knoten, std::span<const Zwischenknoten> geteilte,
                               const Elementknotenspannungen* alle) {
  const std::vector<Abschnittsanteil> anteile = anteile_am_knoten(abschnitte, knoten);
  int arten = 0, paare = 1;
  for (const Abschnittsanteil& a : anteile) arten |= 1 << a.art, paare = std::max(paare, elementschichten(a.element) / 2);
  const bool an_schalen = !(arten >> ABSCHNITT_SOLID & 1) && arten >> ABSCHNITT_SCHALE & 1;
  Mittelwerte mittel(anteile.size() * static_cast<std::size_t>(paare));
  for (const Abschnittsanteil& a : anteile) anteil_hinzufuegen(a, knoten, an_schalen, alle, &mittel[a.abschnitt * paare]);
  for (const Zwischenknoten& z : std::ranges::equal_range(geteilte, knoten, {}, &Zwischenknoten::ende))
    for (const Abschnittsanteil& a : anteile_am_knoten(abschnitte, z.knoten))
      anteil_hinzufuegen(a, z.knoten, an_schalen, alle, &mittel.emplace_back());
  return mittel;
}

// Of a random response both fields show the same section.
void groessten_abschnitt_zeigen(int knoten, const Mittelwerte& mittel, const Mittelwerte* spaetere) {
  Knotenspannung& gezeigt = knotenspannungen[knoten];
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
    if (spaetere) spaete[knoten] = spaet;
  }
}

// Of all nodes, or of a few: these don't need all elements.
void spannungen_bestimmen(const Abschnitte& abschnitte, const int* auswahl, int anzahl) {
  const std::size_t knotenzahl = static_cast<std::size_t>(knoten_anzahl()) + 1;
  knotenspannungen.assign(knotenzahl, {});
  spaete.assign(zwei_felder() ? knotenzahl : 0, {});
  const std::vector<Zwischenknoten> geteilte = zwischenknoten_auflisten(abschnitte.am_knoten);
  std::vector<Mittelwerte> erste(zwei_felder() ? static_cast<std::size_t>(anzahl) : 0);
  jedes_feld([&](int feld) {
    const Elementknotenspannungen alle = auswahl ? Elementknotenspannungen{} : elementknotenspannungen_bestimmen();
    parallel_schleife(0, anzahl - 1, 256, [&](long long von, long long bis) {
      for (long long i = von; i <= bis; ++i) {
        const int knoten = auswahl ? auswahl[i] : static_cast<int>(i) + 1;
        Mittelwerte mittel = abschnitte_mitteln(abschnitte, knoten, geteilte, auswahl ? nullptr : &alle);
        if (!zwei_felder())
          groessten_abschnitt_zeigen(knoten, mittel, nullptr);
        else if (feld == 0)
          erste[i] = std::move(mittel);
        else
          groessten_abschnitt_zeigen(knoten, erste[i], &mittel);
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
  const bool schale = knotenspannungen[knoten].schale;
  for (int feld = 0; feld <= (zwei_felder() ? 1 : 0); ++feld) {
    const float* s = knotenspannungen_lesen(knoten, feld);
    const Spannung ebene = ebener_tensor(s + (flaeche == 1 ? 0 : 3));
    for (std::size_t i = 0; i < 6; ++i) werte[i] = feldwert(feld, werte[i], schale ? ebene[i] : s[i]);
  }
}

}  // namespace korvex
