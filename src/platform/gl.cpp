#include "platform/gl.h"

#include "platform/fenster_intern.h"

namespace korvex {

namespace {

bool bereit = false;
std::vector<Rechteck> decke;  // parts of schirm() that lie over the 3D view
bool decke_geaendert = false;

}  // namespace

bool gl_oeffnen(Rechteck lage) {
  if (!bereit && fenster_offen()) bereit = anschluss().gl_oeffnen(lage);
  return bereit;
}

bool gl_bereit() { return bereit; }

void gl_lage(Rechteck lage) {
  if (bereit) anschluss().gl_lage(lage);
}

void gl_tauschen() {
  if (bereit) anschluss().gl_tauschen();
}

void gl_aufdecken() {
  decke_geaendert |= !decke.empty();
  decke.clear();
}

void gl_bedecken(Rechteck r) {
  if (!bereit || leer(r)) return;
  // The rows of a popup are drawn again and again at the same place.
  std::erase_if(decke, [r](const Rechteck& a) {
    const Rechteck gemeinsam = schnittmenge(a, r);
    return gemeinsam.breite == a.breite && gemeinsam.hoehe == a.hoehe;
  });
  decke.push_back(r);
  decke_geaendert = true;
}

const std::vector<Rechteck>& gl_bedeckt() { return decke; }

bool gl_lesen(Bild& bild) { return bereit && anschluss().gl_lesen(bild); }

void gl_decke_senden() {
  if (decke_geaendert) anschluss().gl_decke(decke);
  decke_geaendert = false;
}

void gl_vergessen() {
  bereit = decke_geaendert = false;
  decke.clear();
}

}  // namespace korvex
