#include "results/elementmittel.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <limits>
#include <set>
#include <span>
#include <string>

#include "formats/bof_datei.h"
#include "formats/ergebnisgroessen.h"
#include "formats/ergebnisverzeichnis.h"
#include "formats/lastfaelle.h"
#include "model/element.h"
#include "model/knoten.h"
#include "model/nummernkarte.h"
#include "model/text.h"
#include "platform/faeden.h"
#include "results/abschnitte.h"
#include "results/elementergebnisse.h"
#include "results/hauptspannungen.h"

namespace korvex {

namespace {

constexpr float ohne_wert = std::numeric_limits<float>::quiet_NaN();

// What the elements say about one layer: in their middle, or at their nodes. Shells say {xx, yy, xy}, which still have to be laid
// into the axes of their section, others what is shown.
struct Schichtwerte {
  std::vector<std::size_t> start;  // by element; its places follow each other, the middle first
  std::vector<float> werte;

  float* stelle(const Abschnitte& a, int element, int stelle) {
    return &werte[start[element] + static_cast<std::size_t>(stelle * (a.art[element] == ABSCHNITT_SCHALE ? 3 : 1))];
  }
};

using Spannungswert = std::function<float(const float*)>;

float ebenenwert(const float* ebene, const Spannungswert& wert) { return wert(ebener_tensor(ebene).data()); }

int gezeigte_art(int element) {
  if (std::isnan(*elementprepostergebnis(element))) return ABSCHNITT_OHNE;
  return elementgestalt(std::abs(elementtyp_lesen(element))).dimension;
}

Schichtwerte schichtwerte_anlegen(const Abschnitte& a) {
  Schichtwerte w{std::vector<std::size_t>(a.art.size()), {}};
  std::size_t anzahl = 0;
  for (int e = 1; e <= element_anzahl(); ++e) {
    w.start[e] = anzahl;
    if (a.art[e] != ABSCHNITT_OHNE)
      anzahl += static_cast<std::size_t>(elementknoten_lesen(e)[0] + 1) * (a.art[e] == ABSCHNITT_SCHALE ? 3 : 1);
  }
  w.werte.resize(anzahl);
  return w;
}

// Of several points in an element the largest counts.
void zeile_aufnehmen(const Abschnitte& a, int element, int knotennummer, const float* s, const Spannungswert& wert,
                     Schichtwerte& w) {
  const int stelle = knotennummer ? stelle_suchen(element, interne_knotennummer[knotennummer]) : 0;
  if (stelle > elementknoten_lesen(element)[0]) return;
  float* ziel = w.stelle(a, element, stelle);
  const float neu = wert(s);
  if (a.art[element] != ABSCHNITT_SCHALE) {
    if (std::isnan(*ziel) || std::abs(neu) > std::abs(*ziel)) *ziel = neu;
  } else if (std::isnan(*ziel) || std::abs(neu) > std::abs(ebenenwert(ziel, wert))) {
    ziel[0] = s[0], ziel[1] = s[1], ziel[2] = s[3];
  }
}

constexpr int oberste_schicht = 0;  // of each element, whose neighbours may have more or fewer

// Results of another program may belong to shells without a property.
int letzte_schicht(int element, int hoechste) {
  const int schichten = elementschichten(element);
  return schichten > 0 ? std::min(schichten, hoechste) : hoechste;
}

// Shells that lie against their sheet have its layers the other way round.
void schicht_lesen(const Abschnitte& a, const std::vector<int>& saetze, int schicht, const Spannungswert& wert, Schichtwerte& w) {
  const int hoechste = ergebnisschicht(saetze.back());
  const std::string pfad = ergebnispfad();
  const bool gewendete = std::ranges::find(a.gewendet, true) != a.gewendet.end();
  std::ranges::fill(w.werte, ohne_wert);
  for (const int satz : saetze) {
    Bofleser leser;
    if (!gewendete && schicht != oberste_schicht && ergebnisschicht(satz) != schicht) continue;
    if (!bof_block_oeffnen(leser, pfad, ergebnisanfang(satz)) || leser.block.woerter < BOF_ELEMENT + 6) continue;
    const bool quadriert = ergebnis_quadriert(leser.block);
    while (const int* zeile = bof_zeile_lesen(leser)) {
      const int e = interne_elementnummer[zeile[0]];
      if (e == 0 || a.art[e] == ABSCHNITT_OHNE) continue;
      const int letzte = letzte_schicht(e, hoechste), gesucht = schicht == oberste_schicht ? letzte : schicht;
      const int eigene = a.gewendet[e] ? letzte + 1 - gesucht : gesucht;
      if (ergebnisschicht(satz) != eigene) continue;
      float s[6];
      for (int i = 0; i < 6; ++i) s[i] = ergebniswert(zeile[BOF_ELEMENT + i], quadriert);
      zeile_aufnehmen(a, e, zeile[1], s, wert, w);
    }
  }
}

// The mean of the section that has the largest; no number where no element says anything.
float knotenwert_bestimmen(const Abschnitte& a, int knoten, const Spannungswert& wert, Schichtwerte& w) {
  const std::vector<Abschnittsanteil> anteile = anteile_am_knoten(a, knoten);
  std::vector<float> summen(anteile.size()), anzahl(anteile.size());  // by section
  for (const Abschnittsanteil& t : anteile) {
    int stelle = stelle_suchen(t.element, knoten);
    if (std::isnan(*w.stelle(a, t.element, stelle))) stelle = 0;
    const float* s = w.stelle(a, t.element, stelle);
    if (std::isnan(*s)) continue;
    float ebenen[6] = {};
    if (t.art == ABSCHNITT_SCHALE) {
      std::copy_n(s, 3, ebenen), std::copy_n(s, 3, ebenen + 3);
      in_den_abschnitt_drehen(t, stelle, ebenen);
    }
    summen[t.abschnitt] += t.art == ABSCHNITT_SCHALE ? ebenenwert(ebenen, wert) : *s;
    ++anzahl[t.abschnitt];
  }
  float groesster = ohne_wert;
  for (std::size_t i = 0; i < summen.size(); ++i)
    if (anzahl[i] > 0 && !(std::abs(summen[i] / anzahl[i]) <= std::abs(groesster))) groesster = summen[i] / anzahl[i];
  return groesster;
}

}  // namespace

void elementspannungen_mitteln(const std::vector<int>& saetze, bool oberste, const Spannungswert& wert) {
  const Abschnitte a = abschnitte_bestimmen(gezeigte_art);
  Schichtwerte w = schichtwerte_anlegen(a);
  std::vector<int> alle;  // of the case, also those that aren't shown
  for (int i = 1; i < ergebnis_anzahl(); ++i)
    if (ergebnis_lesen(i)[2] == EB_ELEMENTSPANNUNG && ergebnis_lesen(i)[3] == ergebnis_lesen(saetze.front())[3])
      alle.push_back(i);
  std::ranges::stable_sort(alle, {}, ergebnisschicht);
  std::set<int, std::greater<>> schichten;
  for (const int satz : saetze) schichten.insert(oberste ? oberste_schicht : ergebnisschicht(satz));

  knotennummern_anlegen();
  elementnummern_anlegen();
  for (const int schicht : schichten) {
    schicht_lesen(a, alle, schicht, wert, w);
    parallel_schleife(1, knoten_anzahl(), 256, [&](long long von, long long bis) {
      for (int k = static_cast<int>(von); k <= bis; ++k) {
        groesseren_betrag_zeigen(knotenprepostergebnis(k), knotenwert_bestimmen(a, k, wert, w));
      }
    });
  }
  nummernkarten_loeschen();
}

}  // namespace korvex
