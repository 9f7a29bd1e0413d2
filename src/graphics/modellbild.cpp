#include "graphics/modellbild.h"

#include <array>

#include "graphics/grundformen.h"
#include "model/einstellungen.h"
#include "model/knoten.h"
#include "model/mpc.h"
#include "model/oberflaechen.h"

namespace korvex {

namespace {

enum Flaechenart { SCHATTIERT = 1, WEISS = 2, DUENNE_KANTEN = 3 };  // slot 613; any other value: coloured edges

bool gefuellt() { return !Drehen_lesen() && (Schattiert_lesen() == SCHATTIERT || Schattiert_lesen() == WEISS); }

int farbindex(const int* flaeche) { return flaeche[1] % 100; }
int kantenbits(const int* flaeche) { return flaeche[1] / 100; }

struct Eckorte {
  std::array<Vektor, 4> ort;
  std::size_t anzahl;
  std::span<const Vektor> ecken() const { return {ort.data(), anzahl}; }
};
Eckorte eckorte(const int* flaeche) {
  Eckorte e{{}, 0};
  for (const int knoten : oberflaechenecken(flaeche)) e.ort[e.anzahl++] = ort(knoten);
  return e;
}

void flaeche_fuellen(const int* flaeche) {
  stift({.farbe = weiss, .beleuchtet = Schattiert_lesen() == SCHATTIERT, .gemischt = Transparenz_lesen() != 0});
  if (stift().beleuchtet) elementfarbe_setzen(farbindex(flaeche));
  vieleck(eckorte(flaeche).ecken());
}

void kanten_zeichnen(const int* flaeche) {
  const bool duenn = Drehen_lesen() || Schattiert_lesen() == SCHATTIERT || Schattiert_lesen() == DUENNE_KANTEN;
  stift({.breite = duenn ? 1.f : 3.f, .gemischt = Transparenz_lesen() != 0});
  if (!duenn) elementfarbe_setzen(farbindex(flaeche));
  const Eckorte e = eckorte(flaeche);
  for (std::size_t k = 0; k < e.anzahl; ++k)
    if (kantenbits(flaeche) >> k & 1) linie(e.ort[k], e.ort[(k + 1) % e.anzahl]);
}

template <class Funktion>
void oberflaechen_besuchen(std::size_t ecken, Funktion f) {  // 1 point masses, 2 beams, 3 faces
  for (int i = 1; i <= oberflaechen_anzahl(); ++i) {
    const int* flaeche = oberflaechen_lesen(i);
    if ((flaeche[4] ? 3u : flaeche[3] ? 2u : 1u) == ecken) f(flaeche);
  }
}

// Seen through, a face shows what was drawn before it: then each one brings its edges along.
void flaechen_zeichnen() {
  const bool fuellen = gefuellt();
  if (fuellen && Transparenz_lesen()) {
    oberflaechen_besuchen(3, [](const int* flaeche) {
      flaeche_fuellen(flaeche);
      kanten_zeichnen(flaeche);
    });
    return;
  }
  if (fuellen) oberflaechen_besuchen(3, flaeche_fuellen);
  oberflaechen_besuchen(3, kanten_zeichnen);
}

void balken_zeichnen() {
  stift({.breite = static_cast<float>(std::max(Balkenbreite_lesen(), 1))});
  oberflaechen_besuchen(2, [](const int* balken) {
    if (!Drehen_lesen()) elementfarbe_setzen(balken[1]);
    linie(ort(balken[2]), ort(balken[3]));
  });
}

// A dot in a larger one: the larger one shows only around it.
template <class Besuchen>
void doppelpunkte(Farbe innen, Farbe aussen, Besuchen besuchen) {
  const auto setzen = [](const Vektor& p) { punkt(p); };
  if (!Drehen_lesen()) {
    stift({.farbe = innen, .punkt = 6});
    besuchen(setzen);
  }
  stift({.farbe = Drehen_lesen() ? schwarz : aussen});
  besuchen(setzen);
}

void punktmassen_zeichnen() {
  doppelpunkte(farbton(0, 0.4f, 1), farbton(1, 0.2f, 0),
               [](auto f) { oberflaechen_besuchen(1, [&](const int* masse) { f(ort(masse[2])); }); });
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
  const bool alle = AlleKnoten_lesen();
  if (!alle && !FreieKnoten_lesen()) return;
  doppelpunkte(schwarz, alle ? farbton(0, 1, 1) : rot, [alle](auto f) {
    for (int k = 1; k <= knoten_anzahl(); ++k)
      if (alle || elementanzahl_am_knoten(k) == 0) f(vektor(knotenkoordinaten(k)));
  });
}

}  // namespace

void zeichnenHintergrund(int verlauf) {
  constexpr Farbe unten = farbton(0.5f, 0.7f, 0.7f);
  const double b = eW_lesen(), h = eH_lesen();
  stift({.tiefe = IMMER, .raum = BILD});
  if (verlauf)
    vieleck(std::initializer_list<Vektor>{{0, h, 0}, {b, h, 0}, {b, 0, 0}, {0, 0, 0}},
            std::initializer_list<Farbe>{unten, unten, weiss, weiss});
}

void FEM_zeichnen() {
  flaechen_zeichnen();
  balken_zeichnen();
  punktmassen_zeichnen();
  for (int i = 1; RBE_lesen() && i <= mpc_anzahl(); ++i)
    if (mpcshow_lesen(i) == 1) mpc_zeichnen(i);
  knoten_zeichnen();
}

}  // namespace korvex
