// The connection to an X server, shared by the window, the 3D view and the clipboard.
#pragma once

#include <X11/Xlib.h>

#include "platform/fenster_intern.h"

namespace korvex {

struct X11 {
  Display* anzeige = nullptr;
  Window wurzel = 0;
  Visual* visual = nullptr;
  Colormap farben = 0;
  int tiefe = 24;
  bool umrechnen = false;  // the screen has its own way to hold a colour
  int massstab = 1;
  GC stift = nullptr;
  Window fenster[FENSTERANZAHL] = {};
};

X11* x11_verbinden();  // the open connection; nullptr without a server
Atom x11_atom(const char* name);
bool x11_fehlerfrei();             // no request since the last call failed
bool x11_warten(double sekunden);  // after a look for events, until the server sends something; false: time is up

// bild_x11.cpp
void x11_visual_waehlen(X11& x);
unsigned long x11_farbwert(std::uint32_t farbe);                           // 0xRRGGBB as this screen has it
void x11_senden(Window ziel, const Bild& bild, Rechteck r, int x, int y);  // r of the picture to (x, y) of the window

// fenster_tasten.cpp
void x11_taste(XKeyEvent& e, int fenster);
void x11_tasten_loslassen(double zeit);  // keys held down while another window takes over

// gl_x11.cpp
bool x11_gl_oeffnen(Rechteck lage);
void x11_gl_lage(Rechteck lage);
void x11_gl_tauschen();
bool x11_gl_lesen(Bild& bild);
void x11_gl_vergessen();  // its window went with the main window
bool x11_gl_erneuern(const XExposeEvent& e);

// decke_x11.cpp
void x11_decke(const Bild& bild, const std::vector<Rechteck>& teile);
bool x11_decke_erneuern(const XExposeEvent& e);
void x11_decke_vergessen();

// partner_x11.cpp
void x11_partner_folgen(Window fenster, int leiste);  // leiste: what he keeps free at the top
void x11_partner_ereignis(const XEvent& e);
void x11_partner_vergessen();

// ablage_x11.cpp
bool x11_text_setzen(const std::string& text);
bool x11_text_lesen(std::string& text);
bool x11_bild_setzen(const std::string& png);
bool x11_ablage_ereignis(const XEvent& e);  // another program asks for what was copied here
void x11_ablage_uebergeben();               // before the window goes: what was copied outlives the program

}  // namespace korvex
