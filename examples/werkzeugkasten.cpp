// Every widget of the toolkit in one window.
//
//   werkzeugkasten              shows it
//   werkzeugkasten bild.png     writes a picture of it and ends
#include <cmath>
#include <fstream>

#include "platform/decke.h"
#include "platform/fenster.h"
#include "platform/gl_befehle.h"
#include "platform/png.h"
#include "toolkit/ansicht.h"
#include "toolkit/container.h"
#include "toolkit/opengl.h"
#include "toolkit/zeichnen.h"
#include "werkzeugkasten.h"

using namespace korvex;

namespace {

// Builds a window with two scrolling columns of controls beside a 3D view and runs it until it is
// closed. The mouse and the timer both change the shared angle drehung and redraw through
// ansicht_zeichnen. If a file name is given, the timer calls bild_schreiben instead, which writes
// a picture of the window and ends the program.
constexpr char hauptfenster[] = "Werkzeugkasten";
constexpr int bildzeit = 300;  // milliseconds until everything is on the screen

// Stays null without an argument; main sets it before it installs bild_schreiben, the only
// function that reads it.
const char* bilddatei = nullptr;
float drehung = 30;

void ansicht_einrichten(int, int breite, int hoehe) {
  // The visible height is fixed at 3.2 units and the width follows the window: 800 by 400 gives b
  // = 3.2, so a unit is equally long in both directions and the plate is not distorted.
  const double b = 1.6 * breite / hoehe;
  // OpenGL counts device pixels here, so the window sizes are multiplied by the display scale: at
  // a scale of 2, a width of 400 becomes 800.
  glViewport(0, 0, breite * anzeige_massstab(), hoehe * anzeige_massstab());
  glMatrixMode(GL_PROJECTION);
  glLoadIdentity();
  glOrtho(-b, b, -1.6, 1.6, -10, 10);
  glMatrixMode(GL_MODELVIEW);
  glEnable(GL_DEPTH_TEST);
}

// A plate with a hole in the colour bands of a stress plot.
void ansicht_zeichnen(int) {
  constexpr int teile = 480, ringe = 120;
  constexpr GLubyte baender[][3] = {{59, 111, 182},  {74, 156, 201},  {98, 191, 192}, {127, 207, 160}, {178, 221, 139},
                                    {227, 226, 127}, {243, 207, 106}, {241, 173, 90}, {229, 129, 80},  {207, 82, 70}};
  glClearColor(1, 1, 1, 1);
  glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT);
  // Each quad gets a single colour; smooth shading would blend the bands into each other.
  glShadeModel(GL_FLAT);
  glLoadIdentity();
  glRotatef(20, 1, 0, 0);
  glRotatef(drehung, 0, 1, 0);
  for (int r = 0; r < ringe; ++r) {
    glBegin(GL_QUAD_STRIP);
    // Runs up to and including teile, so the last pair of points meets the first and closes the
    // ring.
    for (int i = 0; i <= teile; ++i) {
      // rand is the distance from the centre to the edge of a square with half side 1.2: 1.2 at 0
      // degrees, about 1.70 at 45. The larger of cosine and sine never falls below 0.7, so the
      // divisor cannot be zero.
      const double w = 2 * M_PI * i / teile, rand = 1.2 / std::max(std::abs(std::cos(w)), std::abs(std::sin(w)));
      for (const int k : {r, r + 1}) {
        // t goes from 0 at the hole of radius 0.35 to 1 at the outer edge, so the rings change
        // gradually from circle to square.
        const double t = static_cast<double>(k) / ringe, radius = 0.35 + t * (rand - 0.35);
        const double wert = std::exp(-1.7 * t) * std::abs(std::sin(w));
        // The value lies between 0 and 1. The factor 9.99 instead of 10 keeps a value of 1 in the
        // last band, index 9; 0.5 gives index 4.
        glColor3ubv(baender[static_cast<int>(9.99 * wert)]);
        glVertex3d(radius * std::cos(w), radius * std::sin(w), 0);
      }
    }
    glEnd();
  }
  kwOpenGL_SwapBuffer();
}

void ansicht_drehen(const char*, const Mausevent& e) {
  static int vorher = 0;
  if (e.ereignis == MAUS_ZIEHEN && e.gehalten == MAUS_LINKS) {
    drehung += 0.4f * (e.x - vorher);
    ansicht_zeichnen(1);
  }
  // Stored on every event, not just while dragging, so a drag continues from the last known
  // position without a jump.
  vorher = e.x;
}

void weiterdrehen(int) {
  drehung += 2;
  ansicht_zeichnen(1);
}

// The window and, in its place, the 3D view with the menu that lies over it.
void bild_schreiben(int) {
  // The menu must be open and the window drawn before schirm() is read, or the picture would lack
  // it.
  menue_aufklappen();
  kwView_anzeigen();
  Bild bild = schirm(), ansicht;
  if (!kwOpenGL_in_bild(ansicht)) {
    const Rechteck r = kwElementposition_bestimmen(kw.openglfenster);
    ansicht.massstab = bild.massstab;
    ansicht.breite = r.breite;
    ansicht.hoehe = r.hoehe;
    bild_kopieren(bild, r.x, r.y, ansicht, {0, 0, r.breite, r.hoehe});
  }
  decke_auflegen(bild);
  // Binary mode keeps bytes of the PNG that look like line ends unchanged. The temporary stream
  // closes at the end of the statement, so the file is written out before the window ends.
  std::ofstream(bilddatei, std::ios::binary) << png_inhalt(bild);
  kwView_beenden();
}

void spalte(const char* name, int x, int breite) {
  kwContainer_erzeugen(name, "CO_Splitter");
  kwContainer_Abmessungen_setzen(name, x, 0, breite, 2000);
  kwContainer_Hintergrundfarbe_setzen(name, 255, 255, 255);
  kwContainer_Yscroll_setzen(name);
  kwContainer_Toechteranordnung_setzen(name, 2, 10);
}

// Left two columns of controls that scroll, right the 3D view.
void aufteilung() {
  kwContainer_erzeugen("CO_Splitter", hauptfenster);
  kwContainer_Abmessungen_setzen("CO_Splitter", 0, 5, 3000, 2000);
  kwContainer_Splitter_setzen("CO_Splitter", 1, 590, 10);
  spalte("CO_Werte", 10, 290);
  spalte("CO_Listen", 300, 3000);
  kwContainer_erzeugen("CO_Zeichenflaeche", "CO_Splitter");
  kwContainer_Abmessungen_setzen("CO_Zeichenflaeche", 0, 0, 3000, 2000);
  // Places this container in the second field of the splitter; the two columns get no such call.
  kwContainer_Splitterfeld_zwei_setzen("CO_Zeichenflaeche");
  kwOpenGL_erzeugen("OpenGL", "CO_Zeichenflaeche");
}

}  // namespace

int main(int anzahl, char** argumente) {
  kwRueckrufe.kwUserOpenGL_konfigurieren = ansicht_einrichten;
  kwRueckrufe.kwUserOpenGL_zeichnen = ansicht_zeichnen;
  kwRueckrufe.kwUserOpenGL_Mausevent = ansicht_drehen;
  kwView_initialisieren(hauptfenster, 1120, 770);
  kwView_Hintergrundfarbe_setzen(hauptfenster, 191, 205, 219);
  kwView_Randabstand_setzen(hauptfenster, 10);
  // Creates CO_Werte and CO_Listen, which the sections added by the next two calls need as
  // parents.
  aufteilung();
  werte_zeigen();
  listen_zeigen();
  kwRueckrufe.kwUserTimer = weiterdrehen;
  if (anzahl > 1) {
    bilddatei = argumente[1];
    // There is one timer callback, so this replaces weiterdrehen for the whole run.
    kwRueckrufe.kwUserTimer = bild_schreiben;
    kwTimer(bildzeit);
  }
  return kwView_starten(0);
}
