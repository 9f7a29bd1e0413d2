#include "graphics/eintragsformen.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdlib>
#include <iterator>
#include <numbers>
#include <vector>

#include "editing/elementumbau.h"
#include "elements/formfunktionen.h"
#include "elements/schale_schnitt.h"
#include "graphics/beschriftung.h"
#include "graphics/grundformen.h"
#include "model/einstellungen.h"
#include "model/element.h"
#include "model/knoten.h"
#include "model/mpc.h"
#include "model/property.h"
#include "model/topologie.h"
#include "results/hauptspannungen.h"
#include "results/nahtrahmen.h"

namespace korvex {

namespace {

constexpr float kleiner_punkt = 6, dicke_linie = 8;

Vektor modellort(int knoten) { return knoten >= 1 && knoten <= knoten_anzahl() ? knotenort(knoten) : nirgends; }

bool ist_schalenelement(int i) { return i >= 1 && i <= element_anzahl() && ist_schale(std::abs(elementtyp_lesen(i))); }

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

// The frame that a result file has brought for the node, where its normals are to be shown.
void knotenrahmen_zeichnen(int knoten) {
  if (!Normalenausgabe_lesen() || knoten < 1 || knoten > knoten_anzahl()) return;
  float rahmen[9];
  normale_komprimieren(0, rahmen, knotenprepostverformung(knoten));
  const double achsen[] = {rahmen[0], rahmen[1], rahmen[2], rahmen[3], rahmen[4], rahmen[5], rahmen[6], rahmen[7], rahmen[8]};
  const Vektor e1 = vektor(achsen);
  if (punktprodukt(e1, e1) > 0.5) achsen_zeichnen(ort(knoten), achsen);
}

// The frame of a surface with this normal.
void normalenrahmen_zeichnen(const Vektor& p, const Vektor& normale) {
  if (!(laenge(normale) > 0)) return;
  float n[3];
  double achsen[9];
  ablegen(normale, n);
  oberflaechenkoordinatensystem_bestimmen(n, achsen);
  achsen_zeichnen(p, achsen);
}

struct Flaechenachsen {
  Vektor mitte;
  double achsen[9];
};
Flaechenachsen flaechenachsen(int element) {
  const int* knoten = elementknoten_lesen(element);
  const bool dreieck = elementgestalt(std::abs(elementtyp_lesen(element))).ecken == 3;
  double x[20], y[20], z[20];
  for (int i = 0; i < std::min(knoten[0], 20); ++i) {
    const Vektor p = ort(knoten[i + 1]);
    x[i] = p.x, y[i] = p.y, z[i] = p.z;
  }
  Flaechenachsen a;
  const double lage = dreieck ? 1 / 3. : 0.5;
  schale_transformationsmatrix_bestimmen(knoten, lage, lage, x, y, z, &a.mitte.x, &a.mitte.y, &a.mitte.z, a.achsen);
  return a;
}

// Of a layer, counted from 1, in the section of the element.
double faserwinkel(int element, const Flaechenachsen& a, int schicht) {
  const int property = elementproperty_lesen(element);
  if (!property) return 0;
  const std::span<const Laminatlage> lagen = lagen_lesen(property);
  const double winkel = schicht >= 1 && schicht <= std::ssize(lagen) ? lagen[schicht - 1].winkel : 0;
  return (winkel + schichtbezug(property, vektor(a.achsen), vektor(a.achsen + 3))) * std::numbers::pi / 180;
}

// To both sides of the middle.
void faser_zeichnen(int element, const Flaechenachsen& a, int schicht, double halbe_laenge) {
  const double w = faserwinkel(element, a, schicht);
  const Vektor faser = halbe_laenge * (std::cos(w) * vektor(a.achsen) + std::sin(w) * vektor(a.achsen + 3));
  stift().farbe = rot;
  pfeil_zeichnen(a.mitte - faser, a.mitte + faser);
}

}  // namespace

void wertanzeige_zeichnen(const Eintrag& e) {
  constexpr int ohne_ergebnis = -1;
  const bool knoten = e[2] == 1;
  const int i = e[3];
  if (key_lesen() || prepost_anzahl() > 1) return;
  if (!knoten && i < 0 && i >= -mpc_anzahl()) {
    info_mpc(-i);
    return schrift(info_elementmittelpunkt(i), std::to_string(mpcnummer_lesen(-i)));
  }
  if (i < 1 || i > (knoten ? knoten_anzahl() : element_anzahl())) return;
  const int beschriftung = e[4] == ohne_ergebnis;
  knoten ? viewer_info_knoten(i, beschriftung) : viewer_info_element(i, beschriftung);
  if (beschriftung) return;
  const int key = Ergebniskey_lesen();
  if (knoten && (key == 711 || key == 721 || key == 751)) knotenrahmen_zeichnen(i);
  bildtext(knoten ? ort(i) : info_elementmittelpunkt(i),
           " " + std::to_string(knoten ? knotennummer_lesen(i) : elementnummer_lesen(i)) + ", v: " + zahltext(e.gleit(4)));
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
    for (int i = 3; i < e.ende(); i += 4) punkt(e.punkt(i + 1));
}

void knotenverschiebung_zeichnen(const Eintrag& e) {
  for (int i = 3; i < e.ende(); i += 4) {
    const Vektor alt = ort(e[i]), wert = e.punkt(i + 1);
    const Vektor neu = {e[2] & 1 ? wert.x : alt.x, e[2] & 2 ? wert.y : alt.y, e[2] & 4 ? wert.z : alt.z};
    info_farbe(INFO_WEG);
    punkt(alt);
    linie(alt, neu);
    farbiger_punkt(rot, neu);
  }
}

// Two of the coordinates of each listed node are replaced; its elements are drawn with them.
void knotenkinematik_zeichnen(const Eintrag& e) {
  constexpr double Vektor::*ebenen[][2] = {{&Vektor::z, &Vektor::x}, {&Vektor::x, &Vektor::y}, {&Vektor::y, &Vektor::z}};
  const auto& ebene = ebenen[e[2] == 1 || e[2] == 2 ? e[2] : 0];
  std::vector<int> stelle(static_cast<std::size_t>(knoten_anzahl()) + 1);  // of each node in the record
  for (long long i = 4ll + std::max(e[3], 0); i + 2 < e.ende(); i += 3)
    if (e[i] >= 1 && e[i] <= knoten_anzahl()) stelle[e[i]] = static_cast<int>(i);
  std::vector<Vektor> ecken;
  for (int element = 1; element <= element_anzahl(); ++element) {
    const std::span<const int> knoten = zaehlinhalt(elementknoten_lesen(element));
    if (std::ranges::none_of(knoten, [&](int k) { return stelle[k]; })) continue;
    ecken.clear();
    for (const int k : knoten) {
      Vektor p = ort(k);
      for (int c = 0; c < 2; ++c)
        if (const int s = stelle[k]) p.*ebene[c] += static_cast<double>(e.gleit(s + 1 + c)) - knotenort(k).*ebene[c];
      ecken.push_back(p);
    }
    elementrahmen(elementtyp_lesen(element), ecken);
  }
}

// With surface coordinates each node brings its normal, from which its frame follows; with those of weld seams it has one.
void knoteninfo_zeichnen(const Eintrag& e) {
  constexpr int flaechenkoordinaten = 15104, schweisskoordinaten = 15107;
  const bool rahmen = e[0] == flaechenkoordinaten;
  const Farbe farbe = stift().farbe;
  for (int i = 3; i < e.ende(); i += rahmen ? 4 : 1) {
    stift().farbe = farbe;
    viewer_info_knoten(e[i], e[2]);
    if (e[0] == schweisskoordinaten) knotenrahmen_zeichnen(e[i]);
    if (rahmen) normalenrahmen_zeichnen(ort(e[i]), e.punkt(i + 1));
  }
}

// The length is that of the part, as the dialog tells it, however much a shown deformation is exaggerated.
void knotenabstand_zeichnen(const Eintrag& e) {
  const auto vorhanden = [](int k) { return k >= 1 && k <= knoten_anzahl(); };
  if (!vorhanden(e[3]) || !vorhanden(e[4])) return;
  const Vektor a = ort(e[3]), b = ort(e[4]);
  linie(a, b);
  schrift(0.5 * (a + b), zahltext(static_cast<float>(laenge(knotenort(e[4]) - knotenort(e[3])))));
}

void knotenanzahl_zeichnen(const Eintrag& e) {
  std::vector<Vektor> orte;
  for (int i = 2; i < e.ende(); ++i)
    if (e[i] >= 1 && e[i] <= knoten_anzahl()) orte.push_back(ort(e[i]));
  if (!orte.empty()) schrift(mittelpunkt(orte), "Knotenanzahl: " + std::to_string(orte.size()));
}

void knotenachsen_zeichnen(const Eintrag& e) {
  for (int i = 2; i < e.ende(); i += 4) normalenrahmen_zeichnen(ort(e[i]), e.punkt(i + 1));
}

void knotenabstaende_zeichnen(const Eintrag& e) {
  const auto knoten = [&e](int i) { return std::abs(std::max(e[i], -knoten_anzahl() - 1)); };
  const Farbe farbe = stift().farbe;
  for (int i = 2; i < e.ende(); i += 2) {
    stift().farbe = farbe;
    info_knoten(knoten(i));
    info_knoten(knoten(i + 1));
    farbige_linie(rot, ort(knoten(i)), ort(knoten(i + 1)));
  }
}

// The first of a run holds the reference node; the others follow in records of their own, those of the dialog with negated keys.
void kopplungswahl_zeichnen(int eintrag) {
  constexpr int keys[] = {30211, -30211, 30221, -30221, 30231, 30241};
  const auto gehoert_dazu = [&keys](int i) { return std::ranges::find(keys, prepostkey(i)) != std::end(keys); };
  if (eintrag > 1 && gehoert_dazu(eintrag - 1)) return;
  const Vektor referenz = ort(eintrag_lesen(eintrag)[2]);
  const Farbe farbe = stift().farbe, gewaehlt = farbton(1, 0, 1);
  for (int i = eintrag + 1; i <= prepost_anzahl() && gehoert_dazu(i); ++i) {
    const Eintrag e = eintrag_lesen(i);
    for (int k = 2; k < e.ende(); ++k) {
      farbige_linie(farbe, referenz, ort(e[k]));
      farbiger_punkt(gewaehlt, ort(e[k]), kleiner_punkt);
    }
  }
  farbiger_punkt(farbe, referenz);
  farbiger_punkt(gewaehlt, referenz, kleiner_punkt);
}

void neue_kopplung_zeichnen(const Eintrag& e) {
  const int woerter = e[6];
  if (woerter < 2 || woerter % 2 || !e.hat(6ll + woerter)) return;
  punkt(ort(e[7]));
  for (int i = 9; i < 7 + woerter; i += 2) linie(ort(e[7]), ort(e[i]));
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

// Groups of nodes that are coupled: to a point of their own when word 2 is not 0, otherwise to the first of them.
void netzverbindung_zeichnen(const Eintrag& e) {
  const bool eigener_punkt = e[2] != 0;
  for (long long gruppe = hinter_property(e, 2); gruppe + 4 < e.ende();) {
    const long long woerter = e[gruppe + 4], ende = gruppe + 5 + woerter;
    if (woerter < 0) return;
    const Vektor mitte = eigener_punkt ? e.punkt(ende) : ort(e[gruppe + 5]);
    punkt(mitte);
    for (long long i = gruppe + (eigener_punkt ? 5 : 7); i < std::min<long long>(ende, e.ende()); i += 2) linie(mitte, ort(e[i]));
    gruppe = ende + (eigener_punkt ? 3 : 0);
  }
}

// {parts, ratio of the last to the first, direction, elements}: the parts along each edge grow evenly.
void teilung_zeichnen(const Eintrag& e) {
  struct Kante {
    int von, bis;
  };
  struct Schnitt {
    int dimension, ecken, richtung;
    std::array<Kante, 4> kanten;
    int anzahl;
  };
  constexpr Schnitt schnitte[] = {{2, 4, 1, {{{1, 2}, {4, 3}}}, 2},
                                  {2, 4, 2, {{{2, 3}, {1, 4}}}, 2},
                                  {3, 6, 1, {{{1, 4}, {2, 5}, {3, 6}}}, 3},
                                  {3, 8, 1, {{{1, 2}, {4, 3}, {8, 7}, {5, 6}}}, 4},
                                  {3, 8, 2, {{{2, 3}, {1, 4}, {5, 8}, {6, 7}}}, 4},
                                  {3, 8, 3, {{{1, 5}, {2, 6}, {3, 7}, {4, 8}}}, 4}};
  const int teile = std::min(e[2], 1000);
  const double wachstum = teile > 1 && e.gleit(3) > 0 ? std::pow(e.gleit(3), 1. / (teile - 1)) : 1;
  double summe = 0;
  for (int i = 0; i < teile; ++i) summe += std::pow(wachstum, i);
  for (int i = 5; i < e.ende(); ++i) {
    viewer_info_element(e[i], 0);
    if (e[i] < 1 || e[i] > element_anzahl()) continue;
    const Elementgestalt& g = elementgestalt(std::abs(elementtyp_lesen(e[i])));
    const int* knoten = elementknoten_lesen(e[i]);
    const Schnitt* s = std::ranges::find_if(schnitte, [&](const Schnitt& r) {
      return r.dimension == g.dimension && r.ecken == g.ecken &&
             (g.ecken == 6 || r.richtung == std::clamp(e[4], 1, g.ecken == 4 ? 2 : 3));
    });
    if (s == std::end(schnitte) || g.knoten != g.ecken) continue;
    double stelle = 0;
    for (int k = 0; k + 1 < teile; ++k) {
      stelle += std::pow(wachstum, k) / summe;
      std::vector<Vektor> ecken;
      for (int j = 0; j < s->anzahl; ++j) {
        const Vektor a = modellort(knoten[s->kanten[j].von]);
        ecken.push_back(a + stelle * (modellort(knoten[s->kanten[j].bis]) - a));
      }
      elementrahmen(s->anzahl == 2 ? E_STAB : s->anzahl == 3 ? E_DREIECK3 : E_VIERECK4, ecken);
    }
  }
}

void dreieckspaare_zeichnen(const Eintrag& e) {
  const auto dreieck = [](int i) { return i >= 1 && i <= element_anzahl() && elementgestalt(elementtyp_lesen(i)).ecken == 3; };
  for (int i = 2; i + 1 < e.ende(); i += 2) {
    int satz[8] = {0, e[i], e[i + 1]};
    if (!dreieck(e[i]) || !dreieck(e[i + 1])) continue;
    benachbarte_dreiecke(3, satz);  // 0 where they do not touch
    flaechenrahmen({modellort(satz[4]), modellort(satz[5]), modellort(satz[6]), modellort(satz[7])}, true);
  }
}

// Without a layer the three axes; with one its fibres, which a layered section turns in the surface.
void elementachsen_zeichnen(const Eintrag& e) {
  const int schicht = e[0] == 32115 ? e[2] : 0;
  for (int i = 3; i < e.ende(); ++i) {
    if (!ist_schalenelement(e[i])) continue;
    const Flaechenachsen a = flaechenachsen(e[i]);
    schicht == 0 ? achsen_zeichnen(a.mitte, a.achsen) : faser_zeichnen(e[i], a, schicht, 0.125 * symbolgroesse());
  }
}

void faserrichtungen_zeichnen(const Eintrag& e) {
  for (int i = 3; i < e.ende(); ++i)
    if (ist_schalenelement(e[i])) faser_zeichnen(e[i], flaechenachsen(e[i]), e[2], 0.25 * symbolgroesse());
}

// With results of weld seams, which are shown on the undeformed shape.
void schweissachsen_zeichnen(const Eintrag& e) {
  if (!Ergebnis_lesen() || verformt_gezeichnet() || (e[2] != 1 && e[2] != -1)) return;
  stift().tiefe = IMMER;
  for (int i = 3; i < e.ende(); ++i) {
    farbiger_punkt(rot, ort(e[i]));
    if (e[2] > 0) knotenrahmen_zeichnen(e[i]);
  }
}

void hoehen_zeichnen(const Eintrag& e) {
  for (int i = 2; i + 1 < e.ende(); i += 2) {
    const Vektor p = modellort(e[i]);
    punkt({p.x, p.y, e.gleit(i + 1)});
  }
}

// Two pairs x, y begin a band in the plane z = 0; each further two lengthen it.
void gelaendeband_zeichnen(const Eintrag& e) {
  const auto ecke = [&](int i) { return Vektor{e.gleit(i), e.gleit(i + 1), 0}; };
  for (int i = hinter_property(e, 2); i + 7 < e.ende(); i += 4)
    flaechenrahmen({ecke(i), ecke(i + 2), ecke(i + 6), ecke(i + 4)}, true);
}

// {1, -, node, x, y, z} a line; {2, -, node, two points} and {3, -, node, node, point} triangles.
void gelaendeformen_zeichnen(const Eintrag& e) {
  constexpr int laengen[] = {1, 6, 9, 7};
  for (int i = 2; i < e.ende();) {
    const int art = e[i] >= 1 && e[i] <= 3 ? e[i] : 0;
    const Vektor a = modellort(e[i + 2]);
    if (art == 1) linie(a, e.punkt(i + 3));
    if (art == 2) flaechenrahmen({a, e.punkt(i + 3), e.punkt(i + 6)}, false);
    if (art == 3) flaechenrahmen({a, modellort(e[i + 3]), e.punkt(i + 4)}, false);
    i += laengen[art];
  }
}

}  // namespace korvex
