// A small window with buttons that waits for its answer: what messages and the choice of a file share.
#pragma once

#include <functional>
#include <string>

#include "platform/fenster_intern.h"

namespace korvex {

struct Dialogfenster {
  std::string titel;
  int breite, hoehe;
  std::function<void(Bild&)> zeichnen;
  std::function<bool(const Fensterereignis&)> ereignis;  // true: the dialog is over
  bool allein = false;                                   // it needs no main window behind it
};
bool dialog_fuehren(const Dialogfenster& dialog);  // false: there is no window for it, or nobody who answers

namespace dialogfarbe {
constexpr std::uint32_t grund = 0xF3F6F9, feld = 0xFFFFFF, rand = 0x9AA7B4, text = 0x000000;
constexpr std::uint32_t auswahl = 0x3399FF, beruehrt = 0xC2E0FF, hinweis = 0xB03020;
}  // namespace dialogfarbe

inline bool enthaelt(Rechteck r, int x, int y) { return x >= r.x && x < r.x + r.breite && y >= r.y && y < r.y + r.hoehe; }
void rahmen_zeichnen(Bild& bild, Rechteck r, std::uint32_t flaeche, std::uint32_t rand);
void knopf_zeichnen(Bild& bild, Rechteck r, const std::string& text, bool vorgabe, bool beruehrt);
const char* dialogtext(const char* deutsch);  // in the language of the interface

}  // namespace korvex
