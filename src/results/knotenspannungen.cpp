#include "results/knotenspannungen.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdlib>
#include <vector>

#include "elements/strukturelement.h"
#include "model/element.h"
#include "model/knoten.h"
#include "model/topologie.h"
#include "platform/faeden.h"
#include "results/elementergebnisse.h"

namespace korvex {

namespace {

enum Elementart { OHNE = 0, SCHALE = 1, SOLID = 2, STAB = 4, BALKEN = 8 };

struct Knotenspannung {
  std::array<float, 6> werte{};
  bool schale = false;
};
std::vector<Knotenspannung> knotenspannungen;  // by node, from 1
int flaechen = 1;

int elementart(int element) {
  const int typ = std::abs(elementtyp_lesen(element));
  if (strukturfreiheitsgrade(typ) == 0 || !strukturknoten(elementknoten_lesen(element)[1])) return OHNE;
  switch (elementgestalt(typ).dimension) {
    case 1: return typ == E_BALKEN ? BALKEN : STAB;
    case 2: return SCHALE;
    case 3: return SOLID;
    default: return OHNE;
  }
}

// Which of the kinds at a node gives its stresses.
int massgebende_art(int arten) {
  if (arten & SOLID) return SOLID;
  if (arten & SCHALE) return SCHALE;
  return arten == STAB || arten == BALKEN ? arten : OHNE;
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
    if (elementtyp_lesen(e) == E_HEXAEDER8_REDUZIERT && elementart(e) == SOLID) {
      ziegel.nummer[static_cast<std::size_t>(e)] = static_cast<int>(elemente.size());
      elemente.push_back(e);
    }
  ziegel.werte.resize(elemente.size());
  parallel_schleife(0, static_cast<long long>(elemente.size()) - 1, 256, [&](long long von, long long bis) {
    for (auto i = static_cast<std::size_t>(von); i <= static_cast<std::size_t>(bis); ++i) {
      float werte[8][elementergebnis_woerter];
      elementspannungen_zuweisen(AP_ELEMENTKNOTEN, 1, 1, elemente[i], werte[0], 8);
      for (std::size_t k = 0; k < 8; ++k) std::copy_n(werte[k], 6, &ziegel.werte[i][6 * k]);
    }
  });
  return ziegel;
}

void element_hinzufuegen(int art, int element, int stelle, const Ziegelspannungen* ziegel, Mittelwert& mittel) {
  const auto spannungen = ziegel ? elementspannungen_zuweisen : elementspannungen_bestimmen;
  if (ziegel)
    if (const int i = ziegel->nummer[static_cast<std::size_t>(element)]; i >= 0)
      return mittel.hinzufuegen(&ziegel->werte[static_cast<std::size_t>(i)][static_cast<std::size_t>(6 * (stelle - 1))]);
  float werte[elementergebnis_woerter];
  spannungen(AP_ELEMENTKNOTEN, 1, stelle, element, werte, 1);
  if (art == SCHALE) {
    float oben[elementergebnis_woerter];
    spannungen(AP_ELEMENTKNOTEN, elementschichten(element), stelle, element, oben, 1);
    const float ebenen[] = {werte[0], werte[1], werte[3], oben[0], oben[1], oben[3]};
    mittel.hinzufuegen(ebenen);
  } else if (art == STAB) {
    if (std::abs(werte[0]) > std::abs(mittel.summe[0])) mittel.summe[0] = werte[0];
    mittel.anzahl = 1;
  } else {
    mittel.hinzufuegen(werte);
  }
}

// The elements come in ascending order, so the sums do not depend on the number of threads.
Knotenspannung mittelwert_am_knoten(int knoten, const int* elemente, const Ziegelspannungen* ziegel = nullptr) {
  int arten = OHNE;
  for (int i = 1; i <= elemente[0]; ++i) arten |= elementart(elemente[i]);
  const int art = massgebende_art(arten);
  Mittelwert mittel;
  for (int i = 1; i <= elemente[0] && art != OHNE; ++i) {
    if (elementart(elemente[i]) != art) continue;
    const int* liste = elementknoten_lesen(elemente[i]);
    const int stelle = static_cast<int>(std::find(liste + 1, liste + liste[0], knoten) - liste);
    element_hinzufuegen(art, elemente[i], stelle, ziegel, mittel);
  }
  Knotenspannung spannung;
  spannung.schale = art == SCHALE;
  for (std::size_t i = 0; i < 6 && mittel.anzahl > 0; ++i)
    spannung.werte[i] = static_cast<float>(mittel.summe[i] / mittel.anzahl);
  return spannung;
}

}  // namespace

int knotenspannungen_bestimmen() {
  const Knotenelemente elemente = knotenelemente_bestimmen();
  const Ziegelspannungen ziegel = ziegelspannungen_bestimmen();
  knotenspannungen.assign(static_cast<std::size_t>(knoten_anzahl()) + 1, {});
  parallel_schleife(1, knoten_anzahl(), 256, [&](long long von, long long bis) {
    for (long long i = von; i <= bis; ++i) {
      const int knoten = static_cast<int>(i);
      knotenspannungen[static_cast<std::size_t>(i)] = mittelwert_am_knoten(knoten, elemente.am_knoten(knoten), &ziegel);
    }
  });
  flaechen = 1;
  for (int i = 1; i <= element_anzahl() && flaechen == 1; ++i)
    if (elementart(i) == SCHALE) flaechen = 2;
  return flaechen;
}

void knotenspannungen_bestimmen(std::span<const int> knoten) {
  const Knotenelemente elemente = knotenelemente_bestimmen();
  knotenspannungen.assign(static_cast<std::size_t>(knoten_anzahl()) + 1, {});
  for (const int k : knoten) knotenspannungen[static_cast<std::size_t>(k)] = mittelwert_am_knoten(k, elemente.am_knoten(k));
}

int knotenspannungen_flaechen() { return flaechen; }

void knotenspannungen_freigeben() {
  knotenspannungen = {};
  flaechen = 1;
}

const float* knotenspannungen_lesen(int knoten) { return knotenspannungen[static_cast<std::size_t>(knoten)].werte.data(); }

void knotenspannungen_zuweisen(int knoten, int flaeche, float* werte) {
  const Knotenspannung& spannung = knotenspannungen[static_cast<std::size_t>(knoten)];
  std::ranges::copy(spannung.werte, werte);
  if (!spannung.schale) return;
  const float* ebene = &spannung.werte[flaeche == 1 ? 0 : 3];
  const float tensor[] = {ebene[0], ebene[1], 0, ebene[2], 0, 0};
  std::ranges::copy(tensor, werte);
}

}  // namespace korvex
