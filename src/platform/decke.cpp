/*
 * Keeps the picture of the layer above the window, its covered parts, and the parts last sent.
 * Drawing runs from decke_beginnen through decke_belegen to decke_beenden; decke_senden later
 * passes it on, but only if geaendert is set.
 */
#include "platform/decke.h"

#include <utility>

#include "platform/fenster_intern.h"

namespace korvex {

namespace {

Bild decke;
std::vector<Rechteck> teile, gezeigt;  // now, and on the screen
bool wird_gezeichnet = false, geaendert = false;

}  // namespace

void decke_beginnen() {
  bild_groesse(decke, schirm().breite, schirm().hoehe, schirm().massstab);
  // Going from some parts to none is a change too: it must be sent, or the old layer would stay.
  geaendert |= !teile.empty();
  teile.clear();
  wird_gezeichnet = true;
}

void decke_belegen(Rechteck r) {
  r = schnittmenge(r, {0, 0, decke.breite, decke.hoehe});
  if (leer(r)) return;
  teile.push_back(r);
  geaendert = true;
}

void decke_beenden() { wird_gezeichnet = false; }

void decke_auflegen(Bild& bild) {
  for (const Rechteck& r : teile) bild_kopieren(bild, r.x, r.y, decke, r);
}

Bild* offene_decke() { return wird_gezeichnet ? &decke : nullptr; }

bool decke_senden() {
  if (!std::exchange(geaendert, false)) return false;
  anschluss().decke(decke, teile);
  if (gezeigt == teile) return false;
  // What the old shape covered is shown again; true tells the caller that this happened.
  for (const Rechteck& r : gezeigt) schirm_zeigen(r);
  return !std::exchange(gezeigt, teile).empty();
}

void decke_erneuern() { geaendert = true; }

void decke_vergessen() {
  decke = {};
  teile.clear();
  gezeigt.clear();
  wird_gezeichnet = geaendert = false;
}

}  // namespace korvex
