/*
 * Turns the current settings, the model and its results into drawing calls that share one pen,
 * stift(). A step sets the pen before it draws, and helpers change single properties of it, so the
 * order of the steps matters. FEM_zeichnen fetches the skin, draws the faces and then the beams,
 * points and couplings that the cutting plane leaves, and the nodes last. While Drehen_lesen()
 * holds, faces stay unfilled and result colours are left out.
 */
#include "graphics/modellbild.h"

#include <algorithm>
#include <array>

#include "graphics/einzelflaechen.h"
#include "graphics/grundformen.h"
#include "graphics/haut.h"
#include "graphics/schnittebene.h"
#include "mesh/oberflaechen.h"
#include "model/einstellungen.h"
#include "model/element.h"
#include "model/knoten.h"
#include "model/mpc.h"
#include "results/ergebnisanzeige.h"

namespace korvex {

namespace {

// True for element results, and for node results at a resolution above ECKFARBEN other than GRAU.
// flaechen_zeichnen needs this to decide whether the skin can show the result.
bool ergebnis_in_baendern() {
  const int aufloesung = Knotenergebnisaufloesung_lesen();
  return elementweises_ergebnis(Ergebniskey_lesen()) || (aufloesung > ECKFARBEN && aufloesung != GRAU);
}

// Seen through, a face shows what was drawn before it: then each one brings its edges along.
void flaechen_zeichnen() {
  const int art = Schattiert_lesen();
  const bool gefuellt = !Drehen_lesen() && (art == SCHATTIERT || art == WEISS);
  const bool duenne_kanten = Drehen_lesen() || art == SCHATTIERT || art == DUENNE_KANTEN;
  // Without thin edges, or with transparent filled faces, the single faces draw their edges
  // themselves, and the skin is not used at all.
  if (!duenne_kanten || (gefuellt && Transparenz_lesen())) return einzelflaechen_zeichnen(gefuellt, true);
  // The skin serves filled faces only while Grafikkarte_lesen() is off and there is either no
  // result or one in bands. Otherwise the single faces are drawn without edges, because those of
  // the skin follow below.
  if (gefuellt && !Grafikkarte_lesen() && (!Ergebnis_lesen() || ergebnis_in_baendern())) {
    stift({.beleuchtet = true});
    haut_zeichnen(HAUTFLAECHEN);
  } else if (gefuellt) {
    einzelflaechen_zeichnen(true, false);
  }
  stift({.breite = 1, .gemischt = gefuellt});
  haut_zeichnen(HAUTKANTEN);
}

// Along a beam the result runs from one end to the other in ten steps.
void balken_zeichnen(const int* balken) {
  constexpr int schritte = 10;
  const Vektor a = ort(balken[2]), b = ort(balken[3]);
  // Without a result to show, one line is enough. While Drehen_lesen() holds it keeps the colour
  // of the pen.
  if (Drehen_lesen() || !Ergebnis_lesen() || Balkenfarbe_lesen()) {
    if (!Drehen_lesen()) elementfarbe_setzen(balken[1]);
    return linie(a, b);
  }
  const Farbskala skala = farbskala_lesen();
  const bool elementweise = elementweises_ergebnis(Ergebniskey_lesen());
  // An element result belongs to the whole beam, so both ends get the same value and the ten steps
  // the same band.
  const float anfang = elementweise ? *elementprepostergebnis(balken[0]) : *knotenprepostergebnis(balken[2]);
  const float ende = elementweise ? anfang : *knotenprepostergebnis(balken[3]);
  for (int i = 1; i <= schritte; ++i) {
    // Each step takes the value at its far end: from 0 to 100 the first tenth is coloured as 10
    // and the last as 100.
    const float t = static_cast<float>(i) / schritte;
    stift().farbe = bandfarbe(skala, farbband(skala, t * ende + (1 - t) * anfang));
    linie(a + (i - 1.) / schritte * (b - a), a + static_cast<double>(i) / schritte * (b - a));
  }
}

// A dot in a larger one: the larger one shows only around it.
template <class Besuchen>
void doppelpunkte(Farbe innen, Farbe aussen, Besuchen besuchen) {
  const auto setzen = [](const Vektor& p) { punkt(p); };
  // The visitor runs twice, so it has to yield the same points both times; while Drehen_lesen()
  // holds, a single black pass is enough.
  if (!Drehen_lesen()) {
    stift({.farbe = innen, .punkt = 6});
    besuchen(setzen);
  }
  stift({.farbe = Drehen_lesen() ? schwarz : aussen});
  besuchen(setzen);
}

Farbe kopplungsfarbe(int typ) {
  switch (typ) {
    case MPC_RBE2: return farbton(0.9f, 0.5f, 0.5f);
    case MPC_RBE3: return farbton(0, 0.9f, 0.1f);
    case MPC_TRANSLATION: return farbton(0.2f, 0.5f, 0.8f);
    case MPC_ROTATION: return farbton(0.7f, 0.7f, 0.6f);
    default: return farbton(0.6f, 0.4f, 0.1f);
  }
}

void mpc_zeichnen(int mpc) {
  const int typ = mpctyp_lesen(mpc), *paare = mpcknoten_lesen(mpc);
  const bool ganz = !Drehen_lesen();
  stift({.farbe = ganz ? kopplungsfarbe(typ) : schwarz});
  if (ganz) punkt(ort(paare[1]));
  // From MPC_TRANSLATION on, the types also get a star from their centre. The list holds pairs of
  // node and weight behind its word count, and the first pair is the reference node, so the others
  // begin at word 3.
  if (typ >= MPC_TRANSLATION) {
    const Vektor mitte = kopplungsmitte(paare);
    stift().punkt = 5;
    if (ganz) punkt(mitte);
    for (int i = 3; i < paare[0]; i += 2) linie(mitte, ort(paare[i]));
  }
  kopplung_zeichnen(typ, mpcachse_lesen(mpc), paare);
}

// At their place in the model, whatever the result.
void knoten_zeichnen() {
  // If both settings are on, all nodes win over the free ones, which are those without an element.
  const bool alle = AlleKnoten_lesen();
  if (!alle && !FreieKnoten_lesen()) return;
  doppelpunkte(schwarz, alle ? farbton(0, 1, 1) : rot, [alle](auto f) {
    for (int k = 1; k <= knoten_anzahl(); ++k)
      if (alle || elementanzahl_am_knoten(k) == 0) f(knotenort(k));
  });
}

template <class Funktion>
void geometrie_besuchen(Geometrietyp typ, Funktion f) {
  for (int i = 1; i <= geometrie_anzahl(); ++i)
    if (geometrietyp_lesen(i) == typ && geometrieshow_lesen(i) == 1) f(i);
}

}  // namespace

bool flaechen_undurchsichtig() {
  const int art = Schattiert_lesen();
  return (art == SCHATTIERT || art == WEISS) && !Drehen_lesen() && !Transparenz_lesen();
}
bool flaechen_verdecken() { return flaechen_undurchsichtig() && !Schnittflaeche_lesen(); }

void zeichnenHintergrund(int verlauf) {
  const double b = eW_lesen(), h = eH_lesen();
  // The gradient lies in coordinates of the picture and ignores depth, so it has to be drawn
  // before the model or it would cover it.
  stift({.tiefe = IMMER, .raum = BILD});
  if (verlauf)
    vieleck(std::initializer_list<Vektor>{{0, h, 0}, {b, h, 0}, {b, 0, 0}, {0, 0, 0}},
            std::initializer_list<Farbe>{verlauf_unten, verlauf_unten, weiss, weiss});
}

void FEM_zeichnen() {
  const Haut& haut = haut_bestimmen();
  const Schnittebene ebene = schnittebene_lesen();
  // A node exactly on the plane stays, since only an overhang above 0 removes it.
  const auto bleibt = [&](int knoten) { return !(ueberstand(ebene, knotenkoordinaten(knoten)) > 0); };
  flaechen_zeichnen();
  if (Schnittflaeche_lesen() && !Drehen_lesen()) schnittflaechen_zeichnen();

  stift({.breite = static_cast<float>(std::max(Balkenbreite_lesen(), 1))});
  // A beam is not cut: it disappears as soon as one of its two ends lies beyond the plane.
  for (const int i : haut.staebe)
    if (const int* balken = oberflaechen_lesen(i); bleibt(balken[2]) && bleibt(balken[3])) balken_zeichnen(balken);
  doppelpunkte(farbton(0, 0.4f, 1), farbton(1, 0.2f, 0), [&](auto f) {
    for (const int i : haut.punkte)
      if (const int knoten = oberflaechen_lesen(i)[2]; bleibt(knoten)) f(ort(knoten));
  });
  // The reference node alone decides whether a coupling stays, even if coupled nodes lie beyond
  // the plane.
  for (int i = 1; RBE_lesen() && i <= mpc_anzahl(); ++i)
    if (mpcshow_lesen(i) == 1 && bleibt(mpcknoten_lesen(i)[1])) mpc_zeichnen(i);
  knoten_zeichnen();
}

// Surfaces are filled first, except while Drehen_lesen() holds; their own lines and the curves
// follow in any case.
void Geometrie_zeichnen() {
  constexpr Farbe ohne_bauteil = farbton(0.7f, 0.2f, 0.3f);
  stift({.beleuchtet = Schattiert_lesen() == SCHATTIERT});
  if (!Drehen_lesen())
    geometrie_besuchen(GEOMETRIE_FLAECHE, [](int i) {
      stift().farbe = elementfarbe(geometrie_lesen(i)[3], ohne_bauteil);
      const auto ecke = [i](int k) { return vektor(geometriepunkt(i, k)); };
      for (int d = 1; d <= geometriedreieck_anzahl(i); ++d) {
        const int* ecken = geometriedreieck(i, d);
        dreieck(ecke(ecken[1]), ecke(ecken[2]), ecke(ecken[3]));
      }
    });
  // Takes back the lighting and the last part's colour, which would otherwise carry over to the
  // lines.
  stift({});
  geometrie_besuchen(GEOMETRIE_FLAECHE, info_geometrie);
  stift({.farbe = gruen, .breite = 5});
  geometrie_besuchen(GEOMETRIE_KURVE, info_geometrie);
}

}  // namespace korvex
