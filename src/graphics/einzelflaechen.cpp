/*
 * Draws faces one at a time with the pen, coloured by settings and results that Fuellung reads
 * once per picture. A display face is split into pieces, each piece is cut by the plane in
 * gezeigtes, and what remains is filled by fuellen and then edged. Sections of the plane take the
 * same way through fuellen, without edges. Filling and edges change the one shared pen, so its
 * state has to be set again before each fill that follows edges.
 */
#include "graphics/einzelflaechen.h"

#include <algorithm>
#include <array>

#include "graphics/grobhaut.h"
#include "graphics/grundformen.h"
#include "graphics/schnittebene.h"
#include "mesh/oberflaechen.h"
#include "model/einstellungen.h"
#include "model/element.h"
#include "model/knoten.h"
#include "model/property.h"
#include "results/ergebnisanzeige.h"

namespace korvex {

namespace {

constexpr unsigned char durchscheinend = 102;

Farbe skalenfarbe(const Farbskala& skala, float wert) {
  Farbe farbe = bandfarbe(skala, farbband(skala, wert));
  farbe.a = durchscheinend;
  return farbe;
}

// How faces are filled in this picture; read once.
struct Fuellung {
  bool ergebnis = Ergebnis_lesen() != 0;
  bool elementweise = elementweises_ergebnis(Ergebniskey_lesen());
  int aufloesung = Knotenergebnisaufloesung_lesen();
  int art = Schattiert_lesen();
  bool ohne_normalen = Grafikkarte_lesen() != 0;
  Farbskala skala = farbskala_lesen();

  // Only values of nodes vary within a face, so only they need its extra middle points.
  bool ueber_mitten() const { return ergebnis && !elementweise; }
  Stift pinsel() const {
    return {.farbe = art == WEISS ? weiss : schwarz, .beleuchtet = art == SCHATTIERT, .gemischt = Transparenz_lesen() != 0};
  }
};

// The colours of the corners are those of their values.
void ecken_faerben(const Farbskala& skala, std::span<const Wertpunkt> ecken, const Vektor& normale) {
  // Room for five corners, the most that a triangle keeps between two bounds of the scale; callers
  // must not pass more.
  std::array<Vektor, 5> orte;
  std::array<Farbe, 5> farben;
  std::ranges::transform(ecken, orte.begin(), &Wertpunkt::ort);
  std::ranges::transform(ecken, farben.begin(), [&](const Wertpunkt& p) { return skalenfarbe(skala, p.wert); });
  vieleck({orte.data(), ecken.size()}, {farben.data(), ecken.size()}, normale);
}

void einfarbig(std::span<const Wertpunkt> ecken, Farbe farbe, const Vektor& normale) {
  std::array<Vektor, 5> orte;
  std::ranges::transform(ecken, orte.begin(), &Wertpunkt::ort);
  stift().farbe = farbe;
  vieleck({orte.data(), ecken.size()}, {}, normale);
}

void fuellen(const Fuellung& f, std::span<const Wertpunkt> ecken, int element, Farbe eigene, Vektor normale) {
  // The order of the tests is the order of precedence: without results the face has its own
  // colour, a result per element gives one colour, and only then does the resolution for nodes
  // count. Values other than 999 that are not negative fall through to the flat bands.
  if (f.ohne_normalen) normale = {0, 0, 1};
  if (!f.ergebnis) return einfarbig(ecken, f.art == WEISS ? weiss : eigene, normale);
  if (f.elementweise) return einfarbig(ecken, skalenfarbe(f.skala, *elementprepostergebnis(element)), normale);
  if (f.aufloesung == GRAU) return einfarbig(ecken, farbton(0.5f, 0.5f, 0.5f), normale);
  if (f.aufloesung == ECKFARBEN) return ecken_faerben(f.skala, ecken, normale);
  // A resolution of -4 becomes n = 4: 16 cells for a quadrilateral, 10 for a triangle, each with
  // colours running between its corners.
  if (f.aufloesung < ECKFARBEN) {
    for (const Vieleck& zelle : feine_aufloesung(-f.aufloesung, ecken)) ecken_faerben(f.skala, zelle.ecken(), normale);
    return;
  }
  Farbstueck stuecke[groesste_stueckzahl];
  const int anzahl = diskrete_farbstufen(f.skala, ecken, stuecke);
  for (int i = 0; i < anzahl; ++i) {
    Farbe farbe = bandfarbe(f.skala, stuecke[i].band);
    farbe.a = durchscheinend;
    einfarbig(stuecke[i].ecken(), farbe, normale);
  }
}

// A display face, or a piece of one, as it is to be drawn: whole, cut into one or two, or gone.
struct Gezeigtes {
  Schnittstueck stuecke[groesste_restezahl];
  int anzahl = 0;
  Vektor normale{0, 0, 0};
};
// The cut is decided by knotenkoordinaten, while the corners that are drawn come from ort. The
// normal is taken from the whole face before its pieces are used, so both parts of a cut face are
// lit alike. Fewer than three corners give no piece. The hundreds of flaeche[1] go to the cut and
// the rest is the colour number: 1503 is 15 and 3.
template <class Wert>
Gezeigtes gezeigtes(const Schnittebene& ebene, const int* flaeche, Wert wert) {
  Gezeigtes g;
  std::array<Schnittecke, 4> ecken;
  std::size_t n = 0;
  for (const int k : oberflaechenecken(flaeche)) ecken[n++] = {{ort(k), wert(k)}, ueberstand(ebene, knotenkoordinaten(k))};
  if (n < 3) return g;
  g.anzahl = flaeche_schneiden({ecken.data(), n}, flaeche[1] / 100, g.stuecke);
  const std::array<Vektor, 4> orte = {ecken[0].ort, ecken[1].ort, ecken[2].ort, ecken[3].ort};
  g.normale = flaechennormale({orte.data(), n});
  return g;
}

void stueckkanten_zeichnen(const Schnittstueck& stueck, int farbe) {
  const bool duenn = Drehen_lesen() || Schattiert_lesen() == SCHATTIERT || Schattiert_lesen() == DUENNE_KANTEN;
  stift({.farbe = duenn ? schwarz : elementfarbe(farbe), .breite = duenn ? 1.f : 3.f, .gemischt = Transparenz_lesen() != 0});
  // Bit k stands for the edge from corner k to the next one, the last closing the ring: kanten = 5
  // on four corners draws 0-1 and 2-3.
  for (int k = 0; k < stueck.anzahl; ++k)
    if (stueck.kanten >> k & 1) linie(stueck.ecke[k].ort, stueck.ecke[(k + 1) % stueck.anzahl].ort);
}

}  // namespace

void einzelflaechen_zeichnen(bool mit_fuellung, bool kanten) {
  const Fuellung fuellung;
  const Schnittebene ebene = schnittebene_lesen();
  for (int i = 1; i <= oberflaechen_anzahl(); ++i) {
    const int* flaeche = oberflaechen_lesen(i);
    const std::span<const int> ecken = oberflaechenecken(flaeche);
    const Flaechenstuecke f = oberflaechenstuecke(flaeche, fuellung.ueber_mitten());
    // A number found at place m of f.mitten is the middle between corners m and m + 1, and its
    // value comes from these two. For an ordinary node the search ends at the size of f.mitten,
    // which must not be smaller than the number of corners.
    const auto wert = [&](int k) {
      const std::size_t m = static_cast<std::size_t>(std::ranges::find(f.mitten, k) - f.mitten.begin());
      return m < ecken.size() ? mittenwert(k, {ecken[m], ecken[(m + 1) % ecken.size()]}) : *knotenprepostergebnis(k);
    };
    const int farbe = flaeche[1] % 100;
    for (const auto& stueck : f.alle()) {
      const Gezeigtes g = gezeigtes(ebene, stueck.data(), wert);
      for (int s = 0; s < g.anzahl; ++s) {
        // Set for each piece, because the edges of the piece before have left their own pen
        // behind.
        stift(fuellung.pinsel());
        if (mit_fuellung) fuellen(fuellung, g.stuecke[s].ecken(), flaeche[0], elementfarbe(farbe), g.normale);
        if (kanten) stueckkanten_zeichnen(g.stuecke[s], farbe);
      }
    }
  }
}

// Every element is looked at: while only the view moves, the sections of the frame before serve again.
void schnittflaechen_zeichnen() {
  static std::vector<Schnittflaeche> flaechen;
  static int stand = 0;
  const Fuellung fuellung;
  // The kept sections serve only a coarse picture whose eckenstand is that of the last call; any
  // other picture determines them anew.
  if (!grobes_bild || stand != haut_lesen().eckenstand)
    flaechen = schnittflaechen_bestimmen(schnittebene_lesen(), fuellung.ueber_mitten());
  stand = haut_lesen().eckenstand;
  stift(fuellung.pinsel());
  for (const Schnittflaeche& f : flaechen) {
    const int property = elementproperty_lesen(f.element);
    // An element without a property takes colour number 0.
    fuellen(fuellung, f.ecken(), f.element, elementfarbe(property ? propertyfarbe_lesen(property) : 0), nirgends);
  }
}

}  // namespace korvex
