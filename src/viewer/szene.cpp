// Pictures of the 3D view, for files and the clipboard.
#include <string>

#include "graphics/ansichtsbild.h"
#include "toolkit/dienste.h"
#include "viewer/befehle.h"
#include "viewer/rueckfragen.h"

namespace korvex {

namespace {

// The writers have the application draw the frame that they read.
template <class Schreiben>
auto kopieren(Schreiben schreiben) {
  bildkopie = true;
  const int fehler = schreiben();
  bildkopie = false;
  viewer_zeichnen(0);
  return fehler == 0;
}

void in_datei(int) {
  const std::string pfad = ausgabedatei_erfragen(".png", {".png", ".tif"}, "Bilddatei schreiben");
  if (pfad.empty()) return;
  const bool geschrieben = kopieren([&] { return pfad.ends_with(".tif") ? kwOpenGL_in_tif(pfad) : kwOpenGL_in_png(pfad); });
  if (!geschrieben) melden("das Bild kann nicht geschrieben werden: ", pfad);
}

void in_zwischenablage(int) {
  kopieren([] {
    kwPixmap_in_Zwischenablage();
    return 0;
  });
}

constexpr Befehl tabelle[] = {{"MI_PNG", in_datei}, {"MI_Zwischenspeicher", in_zwischenablage}};

}  // namespace

extern const std::span<const Befehl> befehle_szene = tabelle;

}  // namespace korvex
