#include "graphics/szene.h"

#include "model/einstellungen.h"
#include "model/mpc.h"
#include "model/pruefnetz.h"
#include "model/sets.h"

namespace korvex {
namespace {

void ansicht_drehen() {
  alpha_schreiben(-20);
  beta_schreiben(30);
  gamma_schreiben(-60);
}

void wuerfel() {
  Pruefnetz().wuerfel(E_HEXAEDER8, 3);
  ansicht_drehen();
}

// A face of two triangles with its border, and a curve across it.
void geometrie() {
  const auto w = [](float x) { return float2integer(x); };
  Pruefnetz netz;
  Geometriedarstellung_schreiben(1);
  std::vector<int> flaeche = {0, GEOMETRIE_FLAECHE, 1, 3, 8, 0, 10, 31, 2, 1, 4};
  for (const auto& [x, y] : {std::pair{0.f, 0.f}, {4.f, 0.f}, {4.f, 3.f}, {0.f, 3.f}})
    flaeche.insert(flaeche.end(), {w(x), w(y), 0, w(x), w(y)});
  flaeche.insert(flaeche.end(), {2, 3, 1, 2, 3, 3, 3, 4, 1});
  flaeche[0] = static_cast<int>(flaeche.size()) - 1;
  const int kurve[] = {15, GEOMETRIE_KURVE, 0, 0, 0, 6, 3, 0, w(3), w(.5f), w(2), w(1), w(.5f), w(4), w(0), w(.5f)};
  geometrieshow_setzen(geometrie_schreiben(flaeche.data()), 1);
  geometrieshow_setzen(geometrie_schreiben(kurve), 1);
}

// Shown sets: a dot on each node, a frame around each element.
void sets() {
  Pruefnetz().wuerfel(E_HEXAEDER8, 3);
  knotenset_schreiben("K");
  for (const int k : {16, 32, 48, 64, 999}) knotensetknoten_schreiben(k);
  knotensetdarstellung_schreiben(1, SET_SICHTBAR);
  elementset_schreiben("E");
  for (const int e : {27, 24, 999}) elementsetelement_schreiben(e);
  elementsetdarstellung_schreiben(1, SET_SICHTBAR);
  knotenset_schreiben("UNSICHTBAR");
  knotensetknoten_schreiben(1);
}

TEST(Szenen, Modell) {
  const Szene szenen[] = {
      {"wuerfel", wuerfel, {{10, 10, 0xFDFEFE}}},
      {"sets", sets},
      {"geometrie", geometrie, {{500, 250, 0xFFF5F5}}},
      {"wuerfel_hoch", wuerfel, {}, 800, 1001},
  };
  for (const Szene& s : szenen) szene_pruefen(s);
}

}  // namespace
}  // namespace korvex
