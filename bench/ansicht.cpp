// The 3D view with many faces: a wavy sheet of quadrilaterals in an area of 1000 x 800 points, without a monitor.
//
//   bench_ansicht [edge]     edge^2 quadrilaterals; default 1000. The eight-node sheet has half as many
//
// Seconds, the best of three. The ratios compare each kind of frame with the plain way: one face after the other, each with a
// normal, a colour, its corners and its edges handed over on their own. With bands on eight-node faces, which run over the
// mid-side nodes, an exact frame is to stay below 0.2, one in motion below 0.04. With KORVEX_BILDER=<folder> the pictures are
// written.
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <fstream>

#include "../tests/xserver.h"
#include "graphics/ansichtsbild.h"
#include "graphics/auswahl.h"
#include "graphics/blick.h"
#include "graphics/farbskala.h"
#include "graphics/grundformen.h"
#include "graphics/zeichen_gl.h"
#include "mesh/oberflaechen.h"
#include "messung.h"
#include "model/einstellungen.h"
#include "model/property.h"
#include "model/randbedingung.h"
#include "platform/fenster.h"
#include "platform/gl.h"
#include "platform/gl_befehle.h"
#include "platform/png.h"

using namespace korvex;

namespace {

// On a lattice of the corners, with eight nodes of the middles of the edges too.
void blech_anlegen(int n, int typ) {
  // Each call starts from an empty model, so the second sheet replaces the first one instead of
  // adding to it.
  parameter_initialisieren();
  daten_initialisieren();
  prepost_definieren();
  ausschnitt_definieren();
  // P1 to P4 get the colours 1 to 4; the element records below refer to them by these numbers.
  for (int i = 1; i <= 4; ++i) propertyfarbe_schreiben(property_schreiben("P" + std::to_string(i), PROPERTY_SCHALE, 0), i);
  // Lattice points per side: two steps per element with mid-side nodes, one without. 700 elements
  // along an edge thus give 1401 points with eight nodes, 701 with four.
  const int schritt = typ == E_VIERECK8 ? 2 : 1, m = schritt * n + 1;
  std::vector<int> gitter(static_cast<std::size_t>(m) * static_cast<std::size_t>(m));
  const auto knoten = [&](int x, int y) -> int& {
    return gitter[static_cast<std::size_t>(y) * static_cast<std::size_t>(m) + static_cast<std::size_t>(x)];
  };
  for (int i = 0; i < m * m; ++i) {
    // Both coordinates odd means the middle of a face, where an eight-node quadrilateral has no
    // node. Its entry in the lattice stays 0 and no element asks for it.
    if (schritt == 2 && i % m % 2 && i / m % 2) continue;
    const float x = static_cast<float>(i % m) / static_cast<float>(m - 1),
                y = static_cast<float>(i / m) / static_cast<float>(m - 1);
    const float ort[] = {x, y, 0.1f * std::sin(9 * x) * std::cos(7 * y)};
    const int k = knoten_schreiben(knoten_anzahl() + 1, ort);
    knoten(i % m, i / m) = k;
    std::copy_n(ort, 3, knotenprepostverformung(k));
    *knotenprepostergebnis(k) = ort[2] * 10;
  }
  for (int i = 0; i < n * n; ++i) {
    const int x = schritt * (i % n), y = schritt * (i / n), s = schritt;
    // The third word picks the section by quadrant, relying on integer division at each step. With
    // n = 1000, column 700 and row 600 give 1 + 1400 / 1000 + 1200 / 1000 * 2 = 4. With four nodes
    // the last four entries lie beyond the count 4 * s; they still stay inside the lattice.
    const int satz[] = {typ,
                        i + 1,
                        1 + i % n * 2 / n + i / n * 2 / n * 2,
                        4 * s,
                        knoten(x, y),
                        knoten(x + s, y),
                        knoten(x + s, y + s),
                        knoten(x, y + s),
                        knoten(x + 1, y),
                        knoten(x + s, y + 1),
                        knoten(x + 1, y + s),
                        knoten(x, y + 1)};
    elementshow_setzen(element_schreiben(satz), 1);
    for (int e = 4; e < 4 + 4 * s; ++e) element_am_knoten(satz[e]);
  }
  oberflaechen_bestimmen();
  // The results are ten times the height, and the height is at most 0.1 either way, so this range
  // holds all of them.
  Ergebnisminimum_schreiben(-1);
  Ergebnismaximum_schreiben(1);
}

void ecke(const Vektor& p) { glVertex3d(p.x, p.y, p.z); }
void farbe(Farbe f) { glColor3ub(f.r, f.g, f.b); }

// The plain way that the other frames are compared with. A face record has six words, the last
// four being its corners, so mid-side nodes play no part in the bands drawn here.
void flaeche_einzeln(const int* flaeche) {
  std::array<Wertpunkt, 4> p;
  for (std::size_t i = 0; i < 4; ++i) p[i] = {ort(flaeche[2 + i]), *knotenprepostergebnis(flaeche[2 + i])};
  const std::array<Vektor, 4> orte = {p[0].ort, p[1].ort, p[2].ort, p[3].ort};
  const Vektor n = flaechennormale(orte);
  glNormal3d(n.x, n.y, n.z);
  if (Ergebnis_lesen()) {
    const Farbskala skala = farbskala_lesen();
    // Only the first pieces, as many as the call below returns, are filled; the rest of the array
    // must not be read.
    Farbstueck stuecke[groesste_stueckzahl];
    const int anzahl = diskrete_farbstufen(skala, p, stuecke);
    for (int i = 0; i < anzahl; ++i) {
      farbe(bandfarbe(skala, stuecke[i].band));
      glBegin(GL_POLYGON);
      for (const Wertpunkt& w : stuecke[i].ecken()) ecke(w.ort);
      glEnd();
    }
  } else {
    farbe(elementfarbe(flaeche[1] % 100));
    glBegin(GL_QUADS);
    for (const Vektor& w : orte) ecke(w);
    glEnd();
  }
  farbe(schwarz);
  // The remainder closes the outline from corner 3 back to corner 0. An edge between two faces is
  // drawn twice, once by each.
  for (std::size_t i = 0; i < 4; ++i) {
    glBegin(GL_LINES);
    ecke(orte[i]);
    ecke(orte[(i + 1) % 4]);
    glEnd();
  }
}

// The list holds a single lit point, and it has to be drawn before the faces: these go straight to
// OpenGL and rely on the view and light that drawing the list leaves behind.
void einzeln_zeichnen() {
  zeichenliste_leeren();
  stift({.breite = 1, .beleuchtet = true});
  punkt({0, 0, 0});
  gl_bildanfang(weiss);
  gl_zeichnen(zeichenliste());  // the view and the light
  for (int i = 1; i <= oberflaechen_anzahl(); ++i) flaeche_einzeln(oberflaechen_lesen(i));
  // Waits until the picture is done; otherwise the clock would stop while commands are still
  // queued.
  glFinish();
}

void ganz_zeichnen() {
  viewer_zeichnen(1);
  glFinish();
}

// The picture is read back only if the folder is set. Calls belong outside the timed runs, as
// reading back and packing would count as drawing.
void ablegen(const std::string& name) {
  Bild bild;
  if (const char* ordner = std::getenv("KORVEX_BILDER"); ordner && gl_lesen(bild))
    std::ofstream(std::string(ordner) + "/" + name + ".png", std::ios::binary) << png_inhalt(bild);
}

void zeile(const char* was, double sekunden, double vergleich) {
  std::printf("%-44s %8.3f s   ratio %.3f\n", was, sekunden, sekunden / vergleich);
}

// The limit for every pick: all words of nodes and faces, read once.
int alles_lesen() {
  // Word 0 of the node field is its length, so the data begin at 1. The sum goes back to the
  // caller to keep the loops from being optimised away.
  int summe = 0;
  for (std::int64_t i = 1; i <= knotenfeld[0]; ++i) summe += knotenfeld[i];
  for (std::int64_t i = 1; i <= 6ll * oberflaechen_anzahl(); ++i) summe += oberflaechenfeld[i];
  return summe;
}

void auswahl_messen() {
  constexpr int versuche = 30;
  // Being volatile, it forces each result to be stored, so no pick can be dropped as unused.
  volatile int senke = 0;
  const double lesen = dauer([&] { senke = alles_lesen(); }, versuche);
  const double element = dauer([&] { senke = elementnummer_bestimmen(500, 400, 127).teil; }, versuche);
  const double knoten = dauer([&] { senke = knotennummer_bestimmen(500, 400); }, versuche);
  ausschnitt_schliessen();
  bildschirmausschnitt(1, 0, 0);
  // With the corner 0, 0 set before, the box spans the whole window of 1000 x 800. It is set up
  // once, outside the time measured.
  bildschirmausschnitt(11, 1000, 800);
  ausschnitt_lesen()[0] = AUSSCHNITT_FERTIG;
  const double box = dauer([&] { senke = elemente_ueber_box_markieren(0, 127); }, versuche);
  std::puts("picks");
  zeile("  all nodes and faces read once", lesen, lesen);
  zeile("  element under the pointer", element, lesen);
  zeile("  node under the pointer", knoten, lesen);
  zeile("  elements in a box around everything", box, lesen);
}

void bilder_messen(bool ergebnis, const std::string& name) {
  // Turning before each frame changes the view, so a repetition cannot pass for a frame in which
  // nothing changed.
  const auto drehen_und_zeichnen = [] {
    drehwinkel_berechnen(0, 5);
    ganz_zeichnen();
  };
  Ergebnis_schreiben(ergebnis ? 3 : 0);
  Ergebniskey_schreiben(619);
  std::printf("%i faces of %i nodes, %s\n", oberflaechen_anzahl(), elementknoten_lesen(1)[0],
              ergebnis ? "result bands" : "colours of sections");
  // Has to be the first drawing after the switch of colours; later frames could profit from what
  // this one prepared.
  const double erstes = dauer(ganz_zeichnen);
  ablegen(name);
  // The limit from which a frame counts as slow: with infinity none does and the turned sheet is
  // drawn exactly, with 0 further down the frames are those in motion.
  langsames_bild = INFINITY;
  // The order of the two counts: the second repeats the last exact frame without turning, which is
  // what its row reports.
  const double exakt = dauer(drehen_und_zeichnen, 3), nochmal = dauer(ganz_zeichnen, 3);
  langsames_bild = 0;
  const double bewegt = dauer(drehen_und_zeichnen, 5);
  ablegen(name + "_bewegt");
  const float zoom = zoom_lesen();
  zoom_schreiben(20 * zoom);
  const double nah = dauer(drehen_und_zeichnen, 5);
  // The zoom must be back before the face-by-face run, which is to show the same whole sheet as
  // the other frames.
  zoom_schreiben(zoom);
  const double einzeln = dauer(einzeln_zeichnen, ergebnis ? 1 : 3);
  ablegen(name + "_einzeln");
  // Measured last but printed first, since every ratio divides by it; its own is 1.
  zeile("  face by face", einzeln, einzeln);
  zeile("  first frame", erstes, einzeln);
  zeile("  exact frame, turned", exakt, einzeln);
  zeile("  frame in motion", bewegt, einzeln);
  zeile("  the same, a twentieth of the sheet", nah, einzeln);
  zeile("  asked for again, nothing changed", nochmal, einzeln);
}

// A support at every node: while the sheet turns, its symbols must not cost more than the sheet.
void symbole_messen() {
  // The first word of a record counts the words after it, here six.
  for (int k = 1; k <= knoten_anzahl(); ++k) {
    const int lager[] = {6, R_VERSCHIEBUNG, k, 7, 0, float2integer(0), 0};
    randbedingungen_schreiben(lager);
  }
  const auto drehen_und_zeichnen = [] {
    drehwinkel_berechnen(0, 5);
    ganz_zeichnen();
  };
  Ergebnis_schreiben(0);
  langsames_bild = 0;
  double ohne = 0;
  std::puts("symbols of a support at every node");
  // The round without symbols has to come first: it sets the time in motion that all four rows are
  // divided by, those with symbols included.
  for (const int anzeige : {0, ZEIGE_SYMBOLE | ZEIGE_LAGER}) {
    Randbedingungen_schreiben(anzeige);
    langsames_bild = INFINITY;
    const double exakt = dauer(ganz_zeichnen);
    if (anzeige) ablegen("fein_lager");
    langsames_bild = 0;
    const double bewegt = dauer(drehen_und_zeichnen, 5);
    if (anzeige) ablegen("fein_lager_bewegt");
    if (!anzeige) ohne = bewegt;
    zeile(anzeige ? "  exact frame, with symbols" : "  exact frame", exakt, ohne);
    zeile(anzeige ? "  frame in motion, with symbols" : "  frame in motion", bewegt, ohne);
  }
}

}  // namespace

int main(int argc, char** argv) {
  const int n = argc > 1 ? std::atoi(argv[1]) : 1000;
  // Each step needs the one before, and the chain stops at the first that fails. The comma prints
  // the message and returns 1.
  if (!xserver_starten("1280x1024x24") || !fenster_oeffnen("Ansicht", 1000, 800, 0, "", {}) || !gl_oeffnen({0, 0, 1000, 800}))
    return std::puts("no OpenGL"), 1;
  // With n = 1000 the eight-node sheet has 700 x 700 = 490000 faces, about half of the million
  // with four nodes. The four-node sheet comes last and stays in the model for the picks and
  // symbols after the loop.
  for (const int typ : {E_VIERECK8, E_VIERECK4}) {
    blech_anlegen(typ == E_VIERECK8 ? 7 * n / 10 : n, typ);
    gamma_schreiben(-40);
    kwUserOpenGL_konfigurieren(1, 1000, 800);
    const std::string name = typ == E_VIERECK8 ? "mitten" : "fein";
    bilder_messen(false, name);
    bilder_messen(true, name + "_baender");
  }
  auswahl_messen();
  symbole_messen();
}
