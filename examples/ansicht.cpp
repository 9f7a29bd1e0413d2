// The 3D view alone: a model, and what was computed for it.
//
//   ansicht kragarm.inp kragarm.bof
//
// Drag with the left button to turn, with the middle one to move, with the right one or the wheel to zoom.
#include <algorithm>
#include <cstdio>
#include <cstdlib>

#include "formats/ergebnisverzeichnis.h"
#include "formats/modellimport.h"
#include "graphics/ansichtsbild.h"
#include "graphics/blick.h"
#include "mesh/oberflaechen.h"
#include "model/anforderung.h"
#include "model/einstellungen.h"
#include "model/knoten.h"
#include "model/randbedingung.h"
#include "platform/fenster.h"
#include "results/ergebnisanzeige.h"
#include "toolkit/ansicht.h"
#include "toolkit/opengl.h"

using namespace korvex;

namespace {

// Loads a model and, if a second file is given, the results computed for it, then sets the viewing
// angles and leaves control to the toolkit, which calls back for set-up, drawing and mouse events.
// The model must be there first, because the scale of the displacements is found by comparing
// deformed and undeformed node positions. After that, maus changes the view and redraws it.
constexpr const char* hauptfenster = "Ansicht";

void modell_anlegen(const char* datei) {
  parameter_initialisieren();
  daten_initialisieren();
  prepost_definieren();
  ausschnitt_definieren();
  parameter_schreiben(P_PREPOST, 1);
  // The comma expression prints the message and then yields 1, which becomes the exit code.
  if (!modell_importieren(datei)) std::exit((std::fprintf(stderr, "%s: no model\n", datei), 1));
  oberflaechen_bestimmen();
  Randbedingungen_schreiben(ZEIGE_SYMBOLE | ZEIGE_LAGER | ZEIGE_PUNKTLASTEN | ZEIGE_FLAECHENLASTEN);
}

void letztes_ergebnis_waehlen(int schluessel) {
  // Searched from the back, so that the last entry with this key is marked. Entry 0 is not looked
  // at, and without a match nothing is marked.
  for (int i = ergebnis_anzahl() - 1; i > 0; --i)
    if (ergebnis_lesen(i)[2] == schluessel) {
      ergebnis_markieren(i, 1);
      return;
    }
}

// So that the largest displacement is a twentieth of the model.
float passende_ueberhoehung() {
  double weg = 0, groesse = 0;
  for (int k = 1; k <= knoten_anzahl(); ++k) {
    weg = std::max(weg, laenge(vektor(knotenprepostverformung(k)) - vektor(knotenkoordinaten(k))));
    // The size is the largest distance from node 1, not the extent of the model.
    groesse = std::max(groesse, laenge(vektor(knotenkoordinaten(k)) - vektor(knotenkoordinaten(1))));
  }
  // With a size of 200 and a displacement of 0.5 the factor is 200 / 0.5 / 20 = 20, which draws
  // the displacement as 10. Without any displacement it stays 1, which avoids a division by zero.
  return weg > 0 ? static_cast<float>(groesse / weg / 20) : 1;
}

// Shape and stresses at the end of the run.
void ergebnis_zeigen(const char* datei) {
  if (!ergebniskopf_einlesen(datei)) std::exit((std::fprintf(stderr, "%s: no results\n", datei), 1));
  constexpr int verschiebungen = 231, knotenspannungen = 619, elementspannungen = 599;
  for (const int schluessel : {verschiebungen, knotenspannungen, elementspannungen}) letztes_ergebnis_waehlen(schluessel);
  stetige_Elementergebnisse_schreiben(1);
  Ergebniskomponente_schreiben(0);
  // The results are read twice. The first pass with factor 1 gives the true displacements that
  // passende_ueberhoehung measures; the second applies the factor found from them.
  Ueberhoehung_schreiben(1);
  ergebnis_einlesen(1);
  Ueberhoehung_schreiben(passende_ueberhoehung());
  ergebnis_einlesen(1);
  ergebnis_defaultminmax_bestimmen();
}

void maus(const char*, const Mausevent& e) {
  static Mausevent vorher{};
  const int x = e.x - vorher.x, y = e.y - vorher.y;
  // The wheel returns before vorher is stored, so the position of the last other event remains the
  // reference.
  if (e.taste == MAUS_RAD_VOR || e.taste == MAUS_RAD_ZURUECK) {
    zoom_berechnen(1.5, e.taste == MAUS_RAD_VOR ? 1 : -1);
    return viewer_zeichnen(1);
  }
  if (e.ereignis == MAUS_ZIEHEN) {
    // Returns without storing vorher, so small steps add up: a move of one pixel is skipped, and a
    // second one in the same direction makes 2 and takes effect.
    if (std::abs(x) < 2 && std::abs(y) < 2) return;
    if (e.gehalten == MAUS_LINKS) drehwinkel_berechnen(y, x);
    if (e.gehalten == MAUS_MITTE) mittelpunktsverschiebung_berechnen(x, y);
    // The larger of the two movements decides; y is negated so that a falling y acts like a
    // growing x.
    if (e.gehalten == MAUS_RECHTS) zoom_berechnen(1, std::abs(x) > std::abs(y) ? x : -y);
    viewer_zeichnen(1);
  }
  vorher = e;
}

}  // namespace

int main(int anzahl, char** argumente) {
  if (anzahl < 2) return std::puts("ansicht deck.inp [ergebnis.bof]"), 1;
  modell_anlegen(argumente[1]);
  if (anzahl > 2) ergebnis_zeigen(argumente[2]);
  alpha_schreiben(-20);
  beta_schreiben(30);
  gamma_schreiben(-60);
  // Set before the window and the OpenGL widget exist, so the callbacks are in place whenever the
  // toolkit first needs them.
  kwRueckrufe.kwUserOpenGL_konfigurieren = kwUserOpenGL_konfigurieren;
  kwRueckrufe.kwUserOpenGL_zeichnen = kwUserOpenGL_zeichnen;
  kwRueckrufe.kwUserOpenGL_Mausevent = maus;
  kwView_initialisieren(hauptfenster, 1000, 800);
  kwOpenGL_erzeugen("OpenGL", hauptfenster);
  return kwView_starten(0);
}
