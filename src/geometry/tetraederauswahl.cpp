#include "geometry/tetraederauswahl.h"

#include <algorithm>
#include <cmath>
#include <utility>
#include <vector>

#include "geometry/hexvernetzung.h"
#include "geometry/stlflaechen.h"
#include "geometry/stlnetz.h"
#include "geometry/stltetraeder.h"
#include "model/element.h"
#include "model/elementbau.h"
#include "model/geometrie.h"
#include "model/knoten.h"
#include "model/oberflaechen.h"
#include "model/topologie.h"

namespace korvex {

namespace {

// The picked elements in the work store of the imports, record by record.
struct Auswahl {
  std::vector<int> elemente{0}, knoten{0};  // of the model
  double kantenlaenge = 0;                  // on average, each edge once for every element
};

std::vector<int> auswahl_entnehmen() {
  std::vector<int> elemente;
  while (prepost_anzahl() && (prepostkey(prepost_anzahl()) == FLAECHENAUSWAHL || prepostkey(prepost_anzahl()) == FEHLERSTELLEN)) {
    const int* eintrag = prepost_lesen(prepost_anzahl());
    if (eintrag[0] == FLAECHENAUSWAHL) elemente.insert(elemente.end(), eintrag + 2, eintrag + 2 + eintrag[1]);
    letzter_preposteintrag_loeschen();
  }
  std::ranges::sort(elemente);
  elemente.erase(std::ranges::unique(elemente).begin(), elemente.end());
  return elemente;
}

Auswahl auswahl_uebernehmen() {
  Auswahl auswahl;
  std::vector<int> stlnummer(knoten_anzahl() + 1);
  int kanten = 0;
  for (const int element : auswahl_entnehmen()) {
    const Elementgestalt& gestalt = elementgestalt(elementtyp_lesen(element));
    if (gestalt.dimension != 2) continue;
    const int* knoten = elementknoten_lesen(element) + 1;
    Ecken ecken = {};
    for (int i = 0; i < gestalt.ecken; ++i) {
      int& nummer = stlnummer[knoten[i]];
      if (!nummer) nummer = stlknoten_schreiben(knotenort(knoten[i])), auswahl.knoten.push_back(knoten[i]);
      ecken[i] = nummer;
      auswahl.kantenlaenge += knotenabstand(knoten[i], knoten[(i + 1) % gestalt.ecken]);
      ++kanten;
    }
    stlelement_schreiben(ecken, 0);
    auswahl.elemente.push_back(element);
  }
  if (kanten) auswahl.kantenlaenge /= kanten;
  return auswahl;
}

struct Fehlerstelle {
  int grund, erste, zweite;  // the second one is 0 where the reason has one element
};

bool hat_einspringende_ecke(int element) {
  const Ecken& e = stlelement(element).ecken;
  for (int i = 0; i < 4 && e[3]; ++i) {
    const Vektor &p = stlknoten(e[i]), &vor = stlknoten(e[(i + 1) % 4]), &zurueck = stlknoten(e[(i + 3) % 4]);
    if (punktprodukt(kreuzprodukt(vor - p, zurueck - p), stlnormale(element)) < 0) return true;
  }
  return false;
}

// Neighbours that form a wedge of less than five degrees, or have the same corners.
bool ist_gefaltet(int a, int b) {
  const double kleinster = std::cos(5 * M_PI / 180);
  Ecken ecken_a = stlelement(a).ecken, ecken_b = stlelement(b).ecken;
  std::ranges::sort(ecken_a);
  std::ranges::sort(ecken_b);
  const Vektor na = stlnormale(a), nb = stlnormale(b);
  return ecken_a == ecken_b || punktprodukt(na, nb) < -kleinster * laenge(na) * laenge(nb);
}

std::vector<Fehlerstelle> huelle_pruefen(const Auswahl& auswahl) {
  std::vector<Fehlerstelle> stellen;
  for (int i = 1; i <= stlelement_anzahl(); ++i) {
    const auto& [ecken, nachbarn, gruppe, volumen] = stlelement(i);
    for (int k = 0, n = eckenzahl(ecken); k < n; ++k) {
      const int a = ecken[k], b = ecken[(k + 1) % n];
      if (!nachbarn[k] || a == b) stellen.push_back({HUELLE_OFFEN, auswahl.knoten[a], auswahl.knoten[b]});
      if (nachbarn[k] > i && ist_gefaltet(i, nachbarn[k]))
        stellen.push_back({HUELLE_GEFALTET, auswahl.elemente[i], auswahl.elemente[nachbarn[k]]});
    }
    if (hat_einspringende_ecke(i)) stellen.push_back({WINKEL_ZU_GROSS, auswahl.elemente[i], 0});
  }
  return stellen;
}

int fehlerstellen_eintragen(const std::vector<Fehlerstelle>& stellen) {
  int gruende = 0;
  prepost_eintrag(FEHLERSTELLEN, 0);
  for (const auto& [grund, erste, zweite] : stellen) {
    gruende |= grund;
    prepost_eintrag(0, grund);
    prepost_eintrag(0, erste);
    if (zweite) prepost_eintrag(0, zweite);
  }
  return gruende;
}

template <class Funktion>
void ergebnisse_besuchen(Funktion f) {
  for (int i = 1; i <= prepost_anzahl(); ++i)
    if (prepostkey(i) == TETRAEDERERGEBNIS || prepostkey(i) == HEXAEDERERGEBNIS) f(prepost_lesen(i));
}

struct Fuellung {
  std::vector<Vektor> neue_knoten;  // they follow those of the surface
  std::vector<Zelle> zellen;
};

void ergebnis_eintragen(Volumenjournal art, const Auswahl& auswahl, const Fuellung& fuellung, std::span<const int> property) {
  const int alte = static_cast<int>(auswahl.knoten.size()) - 1, worte = art == HEXAEDERERGEBNIS ? 8 : 4;
  int neuer = knoten_anzahl() - alte;
  ergebnisse_besuchen([&](const int* eintrag) { neuer += eintrag[2]; });
  prepost_eintrag(art, 0);
  prepost_eintrag(0, static_cast<int>(fuellung.neue_knoten.size()));
  prepost_eintrag(0, static_cast<int>(fuellung.zellen.size()));
  for (const int wort : property) prepost_eintrag(0, wort);
  for (const Vektor& p : fuellung.neue_knoten) {
    float xyz[3];
    ablegen(p, xyz);
    for (const float wert : xyz) prepost_eintrag(0, float2integer(wert));
  }
  for (const Zelle& zelle : fuellung.zellen)
    for (const int k : std::span(zelle).first(worte)) prepost_eintrag(0, k <= alte ? auswahl.knoten[k] : neuer + k);
}

bool mit_tetraedern_fuellen(const Auswahl& auswahl, Fuellung* fuellung) {
  viewer_stldatei_elemente_ebene_flaechen(TEILE);
  if (!viewer_stldatei_tetraedervernetzung({auswahl.kantenlaenge}).empty()) return false;
  for (int k = static_cast<int>(auswahl.knoten.size()); k <= stlknoten_anzahl(); ++k)
    fuellung->neue_knoten.push_back(stlknoten(k));
  for (int i = static_cast<int>(auswahl.elemente.size()); i <= stlelement_anzahl(); ++i) {
    const auto& [a, b, c, d] = stlelement(i).ecken;
    fuellung->zellen.push_back({a, b, c, d});
  }
  return true;
}

bool mit_hexaedern_fuellen(const Auswahl& auswahl, Fuellung* fuellung) {
  Hexnetz netz;
  if (!viewer_hexaeder_erzeugen(auswahl.kantenlaenge, netz)) return false;
  *fuellung = {{netz.knoten.begin() + netz.feste + 1, netz.knoten.end()}, std::move(netz.zellen)};
  return true;
}

int auswahl_fuellen(std::span<const int> property, Volumenjournal art) {
  const Auswahl auswahl = auswahl_uebernehmen();
  if (!stlelement_anzahl()) return NICHTS_GEWAEHLT;
  viewer_stldatei_elemente_nachbarelement_bestimmen();
  stlelemente_ausrichten();
  if (const std::vector<Fehlerstelle> stellen = huelle_pruefen(auswahl); !stellen.empty())
    return fehlerstellen_eintragen(stellen);
  Fuellung fuellung;
  if (!(art == HEXAEDERERGEBNIS ? mit_hexaedern_fuellen : mit_tetraedern_fuellen)(auswahl, &fuellung)) return NICHT_FUELLBAR;
  ergebnis_eintragen(art, auswahl, fuellung, property);
  return 0;
}

// The element type of a cell by the number of its nodes.
constexpr int zellentypen[] = {0, 0, 0, 0, E_TETRAEDER4, E_PYRAMIDE5, E_KEIL6, 0, E_HEXAEDER8};

void ergebnis_uebernehmen(int* eintrag, int* knotennummer, int* elementnummer) {
  const int knoten = eintrag[2], zellen = eintrag[3], worte = eintrag[0] == HEXAEDERERGEBNIS ? 8 : 4;
  int* wort = eintrag + 4;
  const int namensworte = *wort < 0 ? -*wort : 0, property = *wort > 0 ? *wort : property_anlegen(NEUER_SOLID, wort);
  wort += 1 + namensworte;
  for (int i = 0; i < knoten; ++i, wort += 3) {
    const float xyz[] = {i2f(wort), i2f(wort + 1), i2f(wort + 2)};
    knoten_schreiben(++*knotennummer, xyz);
  }
  for (int i = 0; i < zellen; ++i, wort += worte) {
    const std::size_t ecken = std::find(wort, wort + worte, 0) - wort;
    element_anlegen(zellentypen[ecken], ++*elementnummer, property, {wort, ecken});
  }
}

}  // namespace

int tetraeder_erzeugen(std::span<const int> property, Volumenjournal art) {
  stlfelder_definieren(1);
  const int gruende = auswahl_fuellen(property, art);
  stlfelder_definieren(0);
  return gruende;
}

void volumenelemente_uebernehmen() {
  int knotennummer = maximale_knotennummer_bestimmen(), elementnummer = maximale_elementnummer_bestimmen();
  ergebnisse_besuchen([&](int* eintrag) { ergebnis_uebernehmen(eintrag, &knotennummer, &elementnummer); });
  prepost_schliessen();
  oberflaechen_bestimmen();
}

}  // namespace korvex
