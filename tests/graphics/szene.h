// Pictures of the 3D view, drawn without a monitor.
//
//   constexpr Szene szenen[] = {{"wuerfel", [] { Pruefnetz().wuerfel(112, 3); }, {{500, 400, 0x98FF98}}}};
//   for (const Szene& s : szenen) szene_pruefen(s);
//
// With KORVEX_BILDER=<folder> in the environment each of them is written there as <name>.png. Look at them.
#pragma once

#include <gtest/gtest.h>

#include <cmath>
#include <cstdlib>
#include <fstream>
#include <string>

#include "graphics/ansichtsbild.h"
#include "mesh/oberflaechen.h"
#include "platform/fenster.h"
#include "platform/gl.h"
#include "platform/png.h"
#include "xserver.h"

namespace korvex {

struct Bildprobe {
  int x, y;
  std::uint32_t farbe;
};
struct Szene {
  const char* name;
  void (*bauen)();  // the model, settings and journal, the view angles too; then the view is fitted
  std::vector<Bildprobe> proben = {};
  int breite = 1000, hoehe = 800;
};

// A context that lives as long as the test program. Without one every scene fails.
inline bool gl_bereitstellen() {
  static const bool bereit = [] {
    langsames_bild = INFINITY;  // every frame exact, however busy the machine is
    return xserver_starten("1280x1024x24") && fenster_oeffnen("Szene", 1000, 800, 0, "", {}) && gl_oeffnen({0, 0, 1000, 800});
  }();
  return bereit;
}

inline void szene_ablegen(const std::string& name, const Bild& bild) {
  if (const char* ordner = std::getenv("KORVEX_BILDER"))
    std::ofstream(std::string(ordner) + "/" + name + ".png", std::ios::binary) << png_inhalt(bild);
}

inline Bild ansicht_lesen() {
  Bild bild;
  viewer_zeichnen(1);
  EXPECT_TRUE(gl_lesen(bild));
  return bild;
}

inline Bild szene_aufnehmen(const Szene& szene) {
  EXPECT_TRUE(gl_bereitstellen());
  prepost_definieren();
  ausschnitt_definieren();
  szene.bauen();
  oberflaechen_bestimmen();
  gl_lage({0, 0, szene.breite, szene.hoehe});
  kwUserOpenGL_konfigurieren(1, szene.breite, szene.hoehe);
  const Bild bild = ansicht_lesen();
  szene_ablegen(szene.name, bild);
  return bild;
}

inline void szene_pruefen(const Szene& szene) {
  const Bild bild = szene_aufnehmen(szene);
  for (const Bildprobe& p : szene.proben)
    EXPECT_EQ(bild_farbe(bild, p.x, p.y), p.farbe) << szene.name << " at " << p.x << ", " << p.y;
}

}  // namespace korvex
