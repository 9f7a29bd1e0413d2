#include "graphics/szene.h"

#include "model/einstellungen.h"
#include "model/mpc.h"
#include "model/pruefnetz.h"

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

TEST(Szenen, Modell) {
  const Szene szenen[] = {
      {"wuerfel", wuerfel, {{10, 10, 0xFDFEFE}}},
      {"wuerfel_hoch", wuerfel, {}, 800, 1001},
  };
  for (const Szene& s : szenen) szene_pruefen(s);
}

}  // namespace
}  // namespace korvex
