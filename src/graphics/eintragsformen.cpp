#include "graphics/eintragsformen.h"

#include <algorithm>
#include <array>
#include <cstdlib>
#include <vector>

#include "graphics/grundformen.h"
#include "model/einstellungen.h"
#include "model/element.h"
#include "model/knoten.h"
#include "model/topologie.h"
#include "results/hauptspannungen.h"

namespace korvex {

namespace {

enum { KOPPLUNG_GEWAEHLT_RBE2 = 30211, KOPPLUNG_GEWAEHLT_RBE3 = 30221, NETZ_AUS_TETRAEDERN = 30410, NETZ_GEMISCHT = 30419 };

constexpr float kleiner_punkt = 6, dicke_linie = 8;

Vektor punkt_ab(const Eintrag& e, long long wort) { return {e.gleit(wort), e.gleit(wort + 1), e.gleit(wort + 2)}; }

Vektor modellort(int knoten) { return knoten >= 1 && knoten <= knoten_anzahl() ? vektor(knotenkoordinaten(knoten)) : nirgends; }

void farbige_linie(Farbe farbe, const Vektor& a, const Vektor& b) {
  stift().farbe = farbe;
  linie(a, b);
}
void farbiger_punkt(Farbe farbe, const Vektor& p, float groesse = 10) {
  stift().farbe = farbe;
  stift().punkt = groesse;
  punkt(p);
}

// A face frame through three or four points; the fourth may be missing.
void flaechenrahmen(const std::array<Vektor, 4>& ecken, bool viereck) { elementrahmen(viereck ? E_VIERECK4 : E_DREIECK3, ecken); }

void achsen_zeichnen(const Vektor& p, const double* achsen) {
  constexpr Farbe farben[] = {gruen, rot, blau};
  for (int i = 0; i < 3; ++i) {
    stift().farbe = farben[i];
    pfeil_zeichnen(p, p + 0.25 * symbolgroesse() * vektor(achsen + 3 * i));
  }
}

}  // namespace

void wertanzeige_zeichnen(const Eintrag& e) {
  constexpr int ohne_ergebnis = -1;
  const bool knoten = e[2] == 1;
  const int i = e[3];
  if (key_lesen() || prepost_anzahl() > 1 || i < 1 || i > (knoten ? knoten_anzahl() : element_anzahl())) return;
  const int beschriftung = e[4] == ohne_ergebnis;
  knoten ? viewer_info_knoten(i, beschriftung) : viewer_info_element(i, beschriftung);
  if (beschriftung) return;
  char wert[recordpuffer] = "";
  floatwert_ausgeben(e.gleit(4), wert);
  schrift(knoten ? ort(i) : info_elementmittelpunkt(i),
          " " + std::to_string(knoten ? knotennummer_lesen(i) : elementnummer_lesen(i)) + ", v: " + wert);
}

// Pairs of a node and the one it is merged into; of a first pick the second is 0.
void verschmelzung_zeichnen(const Eintrag& e) {
  constexpr int vorschlag = 12111;
  const Farbe weg = e[0] == vorschlag ? farbton(1, 0, 1) : farbton(0, 0.5f, 0.5f), bleibt = e[0] == vorschlag ? weg : rot;
  for (int i = 2; i < e.ende(); i += 2) {
    farbiger_punkt(weg, ort(e[i]));
    linie(ort(e[i]), ort(e[i + 1]));
    farbiger_punkt(bleibt, ort(e[i + 1]));
  }
}

void knotenverlegung_zeichnen(const Eintrag& e) {
  if (e[2] == 1)
    for (int i = 3; i < e.ende(); i += 2) punkt(ort(e[i]));
  if (e[2] == 2)
    for (int i = 3; i + 3 < e.ende(); i += 4) punkt(punkt_ab(e, i + 1));
}

// Two of the coordinates of each listed node are replaced; its elements are drawn with them.
void knotenkinematik_zeichnen(const Eintrag& e) {
  constexpr double Vektor::*ebenen[][2] = {{&Vektor::z, &Vektor::x}, {&Vektor::x, &Vektor::y}, {&Vektor::y, &Vektor::z}};
  const auto& ebene = ebenen[e[2] == 1 || e[2] == 2 ? e[2] : 0];
  std::vector<int> stelle(static_cast<std::size_t>(knoten_anzahl()) + 1);  // of each node in the record
  for (long long i = 4ll + std::max(e[3], 0); i + 2 < e.ende(); i += 3)
    if (e[i] >= 1 && e[i] <= knoten_anzahl()) stelle[static_cast<std::size_t>(e[i])] = static_cast<int>(i);
  std::vector<Vektor> ecken;
  for (int element = 1; element <= element_anzahl(); ++element) {
    const std::span<const int> knoten = zaehlfeld(elementknoten_lesen(element)).subspan(1);
    if (std::ranges::none_of(knoten, [&](int k) { return stelle[static_cast<std::size_t>(k)]; })) continue;
    ecken.clear();
    for (const int k : knoten) {
      Vektor p = ort(k);
      for (int c = 0; c < 2; ++c)
        if (const int s = stelle[static_cast<std::size_t>(k)])
          p.*ebene[c] += static_cast<double>(e.gleit(s + 1 + c)) - vektor(knotenkoordinaten(k)).*ebene[c];
      ecken.push_back(p);
    }
    elementrahmen(elementtyp_lesen(element), ecken);
  }
}

// With surface coordinates each node brings its normal, from which its frame follows.
void knoteninfo_zeichnen(const Eintrag& e) {
  constexpr int flaechenkoordinaten = 15104;
  const bool rahmen = e[0] == flaechenkoordinaten;
  const Farbe farbe = stift().farbe;
  for (int i = 3; i < e.ende(); i += rahmen ? 4 : 1) {
    stift().farbe = farbe;
    viewer_info_knoten(e[i], e[2]);
    const float normale[] = {e.gleit(i + 1), e.gleit(i + 2), e.gleit(i + 3)};
    if (!rahmen || !(laenge(vektor(normale)) > 0)) continue;
    double achsen[9];
    oberflaechenkoordinatensystem_bestimmen(normale, achsen);
    achsen_zeichnen(ort(e[i]), achsen);
  }
}

// Odd last digits are picks. Four nodes are a quadrilateral in the dialog for surfaces, elsewhere a tetrahedron.
void neues_element_zeichnen(const Eintrag& e) {
  constexpr int flaechenelement = 30110;
  if (e[0] % 10 == 1) {
    for (int i = 2; i < e.ende(); ++i) punkt(ort(e[i]));
    return;
  }
  constexpr int typ_nach_knoten[] = {0,
                                     E_PUNKTMASSE,
                                     E_STAB,
                                     E_DREIECK3,
                                     E_TETRAEDER4,
                                     E_PYRAMIDE5,
                                     E_KEIL6,
                                     0,
                                     E_HEXAEDER8,
                                     0,
                                     E_TETRAEDER4,
                                     0,
                                     0,
                                     E_PYRAMIDE5,
                                     0,
                                     E_KEIL6,
                                     0,
                                     0,
                                     0,
                                     0,
                                     E_HEXAEDER8};
  const int anzahl = std::max(0, std::min({e[2], e.ende() - 3, static_cast<int>(std::size(typ_nach_knoten)) - 1}));
  std::vector<Vektor> ecken;
  for (int i = 0; i < anzahl; ++i) ecken.push_back(ort(e[3 + i]));
  elementrahmen(anzahl == 4 && e[0] == flaechenelement ? E_VIERECK4 : typ_nach_knoten[anzahl], ecken);
}

void neue_kopplung_zeichnen(const Eintrag& e) {
  punkt(ort(e[7]));
  for (long long i = 9; i < std::min<long long>(e[6] + 6ll, e.ende()); i += 2) linie(ort(e[7]), ort(e[i]));
}

// The record holds the reference node; the others follow in records of their own, with negated keys.
void kopplungswahl_zeichnen(int eintrag) {
  const Vektor referenz = ort(eintrag_lesen(eintrag)[2]);
  const Farbe farbe = stift().farbe, gewaehlt = farbton(1, 0, 1);
  for (int i = eintrag + 1; i <= prepost_anzahl(); ++i) {
    const Eintrag e = eintrag_lesen(i);
    const int key = std::abs(e[0]);
    if (key != KOPPLUNG_GEWAEHLT_RBE2 && key != KOPPLUNG_GEWAEHLT_RBE3) continue;
    for (int k = 2; k < e.ende(); ++k) {
      farbige_linie(farbe, referenz, ort(e[k]));
      farbiger_punkt(gewaehlt, ort(e[k]), kleiner_punkt);
    }
  }
  farbiger_punkt(farbe, referenz);
  farbiger_punkt(gewaehlt, referenz, kleiner_punkt);
}

void neue_flaechen_zeichnen(const Eintrag& e) {
  constexpr int linien = 30500;
  const int erstes = hinter_property(e, 2);
  if (e[0] == linien)
    for (int i = erstes; i + 1 < e.ende(); i += 2) linie(modellort(e[i]), modellort(e[i + 1]));
  else
    for (int i = erstes; i + 2 < e.ende(); i += 4)
      flaechenrahmen({modellort(e[i]), modellort(e[i + 1]), modellort(e[i + 2]), modellort(e[i + 3])}, e[i + 3] != 0);
}

void neue_pyramiden_zeichnen(const Eintrag& e) {
  for (int i = hinter_property(e, 2); i + 3 < e.ende(); i += 4) {
    if (e[i] < 1 || e[i] > element_anzahl() || elementknoten_lesen(e[i])[0] < 4) continue;
    std::vector<Vektor> ecken;
    for (int k = 1; k <= 4; ++k) ecken.push_back(modellort(elementknoten_lesen(e[i])[k]));
    ecken.push_back(punkt_ab(e, i + 1));
    elementrahmen(E_PYRAMIDE5, ecken);
  }
}

// Blocks {points, {-, x, y, z} each, faces, {-, four points} each}.
void neues_flaechennetz_zeichnen(const Eintrag& e) {
  for (long long block = hinter_property(e, 2); block < e.ende();) {
    const long long punkte = e[block], flaechen = block + 1 + 4 * punkte, anzahl = e[flaechen];
    if (punkte < 0 || anzahl < 0 || !e.hat(flaechen)) return;
    const auto ecke = [&](int nummer) {
      return nummer >= 1 && nummer <= punkte ? punkt_ab(e, block + 4ll * nummer - 2) : nirgends;
    };
    const long long ende = flaechen + 1 + 5 * anzahl;
    for (long long f = flaechen + 1; f < std::min<long long>(ende, e.ende()); f += 5)
      if (e[f + 3]) flaechenrahmen({ecke(e[f + 1]), ecke(e[f + 2]), ecke(e[f + 3]), ecke(e[f + 4])}, e[f + 4] != 0);
    block = ende;
  }
}

// {new nodes, elements, property, coordinates, references}. References count the nodes of the model first, then the new ones of
// all such records, since they are made in this order.
void neues_volumennetz_zeichnen(int eintrag) {
  constexpr int typ_nach_ecken[] = {0, 0, 0, 0, E_TETRAEDER4, E_PYRAMIDE5, E_KEIL6, 0, E_HEXAEDER8};
  const Eintrag e = eintrag_lesen(eintrag);
  long long vorher = knoten_anzahl();
  for (int i = 1; i < eintrag; ++i)
    if (prepostkey(i) == NETZ_AUS_TETRAEDERN || prepostkey(i) == NETZ_GEMISCHT) vorher += std::max(eintrag_lesen(i)[2], 0);
  const long long neue = std::max(e[2], 0), erstes = hinter_property(e, 4);
  const int ecken_je_element = e[0] == NETZ_GEMISCHT ? 8 : 4;
  const auto ecke = [&](long long r) {
    if (r <= vorher) return modellort(static_cast<int>(r));
    return r - vorher <= neue ? punkt_ab(e, erstes + 3 * (r - vorher - 1)) : nirgends;
  };
  for (long long i = erstes + 3 * neue; i + ecken_je_element <= e.ende(); i += ecken_je_element) {
    std::vector<Vektor> ecken;
    while (std::ssize(ecken) < ecken_je_element && e[i + std::ssize(ecken)] > 0) ecken.push_back(ecke(e[i + std::ssize(ecken)]));
    elementrahmen(typ_nach_ecken[ecken.size()], ecken);
  }
}

// {1, node, node}: an edge that is not closed; {2, element, element}: they cut each other; {4, element}: it has no area.
void netzfehler_zeichnen(const Eintrag& e) {
  stift().breite = dicke_linie;
  for (int i = 2; i < e.ende();) {
    const int art = e[i];
    if (art == 1) farbige_linie(farbton(1, 0, 1), modellort(e[i + 1]), modellort(e[i + 2]));
    if (art == 2) stift().farbe = farbton(0.4f, 0.4f, 0.4f);
    if (art == 4) stift().farbe = farbton(0.4f, 0.4f, 0);
    if (art == 2 || art == 4) viewer_info_element(e[i + 1], 0);
    if (art == 2) viewer_info_element(e[i + 2], 0);
    if (art != 1 && art != 2 && art != 4) return;
    i += art == 4 ? 2 : 3;
  }
}

}  // namespace korvex
