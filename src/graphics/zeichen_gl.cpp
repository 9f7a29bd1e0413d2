/*
 * Draws a Zeichenliste with the fixed functions of OpenGL. gl_einrichten prepares a context,
 * gl_bildanfang clears the picture, and gl_zeichnen then goes through the pieces in their order.
 * For each of them stift_laden sets matrices, depth test, light, blending and widths anew from the
 * piece's pen, so no piece relies on the one before. A pen draws in one of three spaces: the
 * model, the plane of the window, or the axes in the corner.
 */
#include "graphics/zeichen_gl.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstddef>

#include "graphics/bildspeicher_gl.h"
#include "graphics/blick.h"
#include "graphics/haut.h"
#include "graphics/haut_gl.h"
#include "graphics/schrift_gl.h"
#include "model/einstellungen.h"
#include "model/geometrie.h"
#include "platform/fenster.h"
#include "platform/gl_befehle.h"

namespace korvex {

namespace {

constexpr double achsenkreuz_rand = 80, achsenkreuz_abstand = 100;

using Matrix = std::array<double, 16>;  // column by column, as OpenGL wants it

// The factor scales turning and shift alike, which moves everything along its line to the eye:
// with 0.99 a thing keeps its place on the screen but is 1 % nearer, and so wins against a face at
// the same spot.
Matrix matrix_mit(const double (&zeile)[3][4], double faktor) {
  Matrix m{};
  for (std::size_t i = 0; i < 3; ++i)
    for (std::size_t k = 0; k < 4; ++k) m[4 * k + i] = faktor * zeile[i][k];
  m[15] = 1;
  return m;
}

// Where depths begin to count: half the way to the nearest face. The nearer to the eye, the thicker a plate must be for its rear
// side not to shine through.
double tiefenanfang(const Transformationsmatrix& blick) {
  const Haut& haut = haut_lesen();
  if (haut.ecken.empty() || (Geometriedarstellung_lesen() && geometrie_anzahl() > 0)) return blick.nah;
  double naechste = INFINITY;
  for (int i = 0; i < 8; ++i) {
    // The bits of i choose a corner of the box: 5 is binary 101, so upper x, lower y, upper z. The
    // nearest place of a box is always one of its corners.
    const auto seite = [&](int achse) { return (i >> achse & 1 ? haut.oben : haut.unten)[achse]; };
    naechste = std::min(naechste, -augpunkt(blick, {seite(0), seite(1), seite(2)}).z);
  }
  // A box that reaches to the eye or behind it gives a small or negative distance, and then the
  // near plane of the view holds.
  return std::max(blick.nah, naechste / 2);
}

// What fits into the square viewport at distance 1 reaches to 1 in both axes.
Matrix perspektive(const Transformationsmatrix& blick) {
  const double nah = tiefenanfang(blick), fern = Ansichtsperspektive_lesen(4);
  const double f = blick.masstab / (0.5 * vW_lesen());
  return {f, 0, 0, 0, 0, f, 0, 0, 0, 0, (fern + nah) / (nah - fern), -1, 0, 0, 2 * fern * nah / (nah - fern), 0};
}

// Points of the window, just behind the near plane.
Matrix bildebene(const Transformationsmatrix& blick) {
  const double f = 2.0 / vW_lesen();
  // y is turned over because rows of the window count downwards. The third column is 0, so the z
  // of a corner has no effect, and all get the depth -0.9998.
  return {f, 0, 0, 0, 0, -f, 0, 0, 0, 0, 0, 0, -f * blick.mitte_x, f * blick.mitte_y, -0.9998, 1};
}

Matrix achsenkreuz(Transformationsmatrix blick) {
  const double zoom = zoom_lesen(), f = achsenkreuz_abstand / blick.masstab;
  // Undoes the projection for a place at distance 100, so that the origin lands 80 points from the
  // left edge and 80 above eH_lesen().
  const double ort[] = {(achsenkreuz_rand - blick.mitte_x) * f, (blick.mitte_y - eH_lesen() + achsenkreuz_rand) * f,
                        -achsenkreuz_abstand};
  for (int i = 0; i < 3; ++i) {
    // Without the zoom in its rows the cross keeps its size.
    for (int k = 0; k < 3; ++k) blick.zeile[i][k] /= zoom;
    blick.zeile[i][3] = ort[i];
  }
  return matrix_mit(blick.zeile, 1);
}

void schalten(GLenum was, bool an) { (an ? glEnable : glDisable)(was); }

void raum_laden(const Stift& stift) {
  constexpr Matrix einheit = {1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1};
  Transformationsmatrix blick;
  transformationsmatrix_berechnen(blick);
  schalten(GL_DEPTH_CLAMP, tiefenanfang(blick) > blick.nah);  // symbols and previews may stand before that
  glMatrixMode(GL_PROJECTION);
  glLoadMatrixd((stift.raum == BILD ? bildebene(blick) : perspektive(blick)).data());
  glMatrixMode(GL_MODELVIEW);
  const Matrix m = stift.raum == BILD     ? einheit
                   : stift.raum == MODELL ? matrix_mit(blick.zeile, stift.vorgezogen)
                                          : achsenkreuz(blick);
  glLoadMatrixd(m.data());
}

// Of the window nothing is nearer than what is drawn in its own plane, so there the order alone decides.
void stift_laden(const Stift& stift) {
  // stift.tiefe is the index, so this order has to be that of its values.
  constexpr GLenum vergleich[] = {GL_LESS, GL_LEQUAL, GL_ALWAYS};
  const float s = static_cast<float>(anzeige_massstab());
  raum_laden(stift);
  schalten(GL_DEPTH_TEST, stift.tiefe != IMMER);
  // In the window's plane the test stays on although it lets everything pass: with it switched off
  // OpenGL would not write depths either.
  glDepthFunc(stift.raum == BILD ? GL_ALWAYS : vergleich[stift.tiefe]);
  schalten(GL_LIGHTING, stift.beleuchtet);
  schalten(GL_BLEND, stift.gemischt);
  // Widths are in points: 0.5 is raised to 1, which makes 2 pixels at a scale of 2.
  glLineWidth(std::max(stift.breite, 1.f) * s);
  glPointSize(std::max(stift.punkt, 1.f) * s);
}

// The light comes from the eye; faces that turn away keep a fifth of their colour.
void licht_einrichten() {
  constexpr float richtung[] = {0, 0, 1, 0}, weisses_licht[] = {1, 1, 1, 1}, keines[] = {0, 0, 0, 1},
                  umgebung[] = {0.2f, 0.2f, 0.2f, 1};
  glMatrixMode(GL_MODELVIEW);
  // OpenGL turns the direction of a light by the matrix loaded at that moment; with the unit
  // matrix it stays fixed to the eye.
  glLoadIdentity();
  glLightfv(GL_LIGHT0, GL_POSITION, richtung);
  glLightfv(GL_LIGHT0, GL_DIFFUSE, weisses_licht);
  glLightfv(GL_LIGHT0, GL_SPECULAR, keines);
  glLightfv(GL_LIGHT0, GL_AMBIENT, keines);
  glLightModelfv(GL_LIGHT_MODEL_AMBIENT, umgebung);
  glLightModeli(GL_LIGHT_MODEL_TWO_SIDE, 1);
  glColorMaterial(GL_FRONT_AND_BACK, GL_AMBIENT_AND_DIFFUSE);
  glEnable(GL_COLOR_MATERIAL);
  glEnable(GL_LIGHT0);
  glEnable(GL_RESCALE_NORMAL);  // unit normals, whatever the zoom
}

void ecken_zeichnen(const Zeichenliste& liste, const Stueck& stueck, GLenum form) {
  ecken_anlegen(liste.ecken.data());
  glDrawArrays(form, stueck.anfang, stueck.anzahl);
}

}  // namespace

void gl_einrichten() {
  // Stored buffers belong to the context they were made in, so they are forgotten before anything
  // is loaded into this one.
  hautpuffer_vergessen();
  bildspeicher_vergessen();
  licht_einrichten();
  schriftbild_laden();
  glPolygonOffset(1, 1);
  glEnable(GL_POLYGON_OFFSET_FILL);  // edges lie before their faces
  glDisable(GL_DITHER);
  glBlendFunc(GL_SRC_ALPHA, GL_ONE_MINUS_SRC_ALPHA);
}

void ecken_anlegen(const Ecke* ecken) {
  // These are addresses in memory as long as no GL_ARRAY_BUFFER is bound; with one bound OpenGL
  // reads them as offsets into it.
  const char* anfang = reinterpret_cast<const char*>(ecken);
  glVertexPointer(3, GL_FLOAT, sizeof(Ecke), anfang + offsetof(Ecke, ort));
  glColorPointer(4, GL_UNSIGNED_BYTE, sizeof(Ecke), anfang + offsetof(Ecke, farbe));
  glNormalPointer(GL_FLOAT, sizeof(Ecke), anfang + offsetof(Ecke, normale));
}

void gl_beenden() { glFinish(); }

void gl_bildanfang(Farbe hintergrund) {
  const int s = anzeige_massstab();
  // The viewport counts in pixels, the window's values in points.
  glViewport(vX_lesen() * s, vY_lesen() * s, vW_lesen() * s, vH_lesen() * s);
  glClearColor(hintergrund.r / 255.f, hintergrund.g / 255.f, hintergrund.b / 255.f, 1);
  glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT);
}

void gl_zeichnen(const Zeichenliste& liste) {
  for (const GLenum feld : {GL_VERTEX_ARRAY, GL_COLOR_ARRAY, GL_NORMAL_ARRAY}) glEnableClientState(feld);
  for (const Stueck& stueck : liste.stuecke) {
    stift_laden(stueck.stift);
    switch (stueck.art) {
      case PUNKTE: ecken_zeichnen(liste, stueck, GL_POINTS); break;
      case LINIEN: ecken_zeichnen(liste, stueck, GL_LINES); break;
      case DREIECKE: ecken_zeichnen(liste, stueck, GL_TRIANGLES); break;
      // For texts, anfang and anzahl count in liste.texte, not in the corners.
      case SCHRIFTEN: schriften_zeichnen({&liste.texte[stueck.anfang], static_cast<std::size_t>(stueck.anzahl)}); break;
      case HAUTFLAECHEN: hautflaechen_zeichnen(); break;
      case HAUTKANTEN: hautkanten_zeichnen(stueck.stift.gemischt); break;
    }
  }
  for (const GLenum feld : {GL_VERTEX_ARRAY, GL_COLOR_ARRAY, GL_NORMAL_ARRAY}) glDisableClientState(feld);
}

}  // namespace korvex
