#include "graphics/bildspeicher_gl.h"

#include "model/einstellungen.h"
#include "platform/fenster.h"
#include "platform/gl_befehle.h"

namespace korvex {

namespace {

GLuint speicher_nummer = 0, farben = 0;
int breite = 0, hoehe = 0;

// The storage as large as the window, bound as the frame to be drawn into.
bool speicher_binden() {
  const int b = eW_lesen() * anzeige_massstab(), h = eH_lesen() * anzeige_massstab();
  if (!speicher_nummer) {
    glGenFramebuffers(1, &speicher_nummer);
    glGenRenderbuffers(1, &farben);
  }
  glBindFramebuffer(GL_DRAW_FRAMEBUFFER, speicher_nummer);
  if (b != breite || h != hoehe) {
    glBindRenderbuffer(GL_RENDERBUFFER, farben);
    glRenderbufferStorage(GL_RENDERBUFFER, GL_RGBA8, b, h);
    glFramebufferRenderbuffer(GL_DRAW_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_RENDERBUFFER, farben);
    breite = b;
    hoehe = h;
  }
  return glCheckFramebufferStatus(GL_DRAW_FRAMEBUFFER) == GL_FRAMEBUFFER_COMPLETE;
}

void kopieren() { glBlitFramebuffer(0, 0, breite, hoehe, 0, 0, breite, hoehe, GL_COLOR_BUFFER_BIT, GL_NEAREST); }

}  // namespace

bool bild_merken() {
  const bool bereit = speicher_binden();
  if (bereit) kopieren();
  glBindFramebuffer(GL_DRAW_FRAMEBUFFER, 0);
  return bereit;
}

void bild_zuruecklegen() {
  glBindFramebuffer(GL_READ_FRAMEBUFFER, speicher_nummer);
  kopieren();
  glBindFramebuffer(GL_READ_FRAMEBUFFER, 0);
}

void bildspeicher_vergessen() { speicher_nummer = farben = 0, breite = hoehe = 0; }

}  // namespace korvex
