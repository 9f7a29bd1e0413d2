#include "graphics/beschriftung.h"

#include <algorithm>
#include <cmath>
#include <functional>

#include "graphics/ansichtsbild.h"
#include "graphics/blick.h"
#include "graphics/grundformen.h"
#include "graphics/modellbild.h"
#include "model/einstellungen.h"
#include "model/text.h"

namespace korvex {

namespace {

// All with the same number of digits, counted from the first one of the largest value. Zeros that all of them end in go.
std::vector<std::string> gleich_genau(const std::vector<double>& werte, int ziffern) {
  constexpr int kleinste = -3, groesste = 8;  // places before the point that need no exponent
  double betrag = 0;
  for (const double w : werte) betrag = std::max(betrag, std::abs(w));
  const int vorkomma = betrag > 0 ? static_cast<int>(std::floor(std::log10(betrag))) + 1 : 1;
  const bool exponent = vorkomma < kleinste || vorkomma > groesste;
  std::vector<std::string> texte;
  for (const double w : werte) {
    char text[recordpuffer];
    if (exponent)
      exponentzahl_ausgeben(w, ziffern - 1, text);
    else
      festkomma_ausgeben(w, std::max(ziffern - vorkomma, 0), text);
    const bool null = std::string_view(text).find_first_not_of("-0.") == std::string_view::npos;
    texte.push_back(exponent_kuerzen(text + (null && text[0] == '-')));
  }
  const auto endet_auf_null = [](const std::string& t) { return t.ends_with("0") && t.find('.') < t.size() - 2; };
  while (!exponent && std::ranges::all_of(texte, endet_auf_null))
    for (std::string& text : texte) text.pop_back();
  return texte;
}

// Pictures for files have no gradient.
Farbe hintergrund_bei(double hoehe) {
  if (!Hintergrund_lesen() || bildkopie) return hintergrundfarbe();
  const double t = std::clamp(hoehe / std::max(eH_lesen(), 1), 0., 1.);
  const auto anteil = [t](unsigned char unten) { return static_cast<unsigned char>(255 + t * (unten - 255)); };
  return {anteil(verlauf_unten.r), anteil(verlauf_unten.g), anteil(verlauf_unten.b)};
}

bool unterscheidbar(const std::vector<std::string>& texte) { return std::ranges::adjacent_find(texte) == texte.end(); }

}  // namespace

std::string exponent_kuerzen(std::string text) {
  const std::size_t e = text.find('e');
  if (e != std::string::npos && text.size() == e + 5 && text[e + 2] == '0') text.erase(e + 2, 1);
  return text;
}

std::vector<std::string> wertbeschriftung(const std::vector<double>& werte, std::string (*kurz)(float)) {
  constexpr int wenigste_ziffern = 4, meiste_ziffern = 12;
  std::vector<std::string> texte;
  if (werte.empty()) return texte;
  for (const double w : werte)
    if (kurz) texte.push_back(kurz(static_cast<float>(w)));
  const bool alle_gleich = std::ranges::adjacent_find(werte, std::not_equal_to()) == werte.end();
  if (kurz && (alle_gleich || unterscheidbar(texte))) return texte;
  for (int ziffern = wenigste_ziffern; ziffern <= meiste_ziffern; ++ziffern) {
    texte = gleich_genau(werte, ziffern);
    if (alle_gleich || unterscheidbar(texte)) break;
  }
  return texte;
}

// By the contrast of their luminances (WCAG 2): black wins above 0.179.
Farbe lesbar_auf(Farbe grund) {
  const auto linear = [](unsigned char anteil) {
    const double x = anteil / 255.;
    return x <= 0.04045 ? x / 12.92 : std::pow((x + 0.055) / 1.055, 2.4);
  };
  const double helligkeit = 0.2126 * linear(grund.r) + 0.7152 * linear(grund.g) + 0.0722 * linear(grund.b);
  return helligkeit > 0.179 ? schwarz : weiss;
}

Farbe schriftfarbe() { return lesbar_auf(hintergrund_bei(eH_lesen())); }

void bild_verschleiern(bool ganz) {
  const unsigned char schleier = ganz ? 255 : 230;
  const double b = eW_lesen(), h = eH_lesen();
  Farbe oben = hintergrund_bei(0), unten = hintergrund_bei(h);
  oben.a = unten.a = schleier;
  stift({.tiefe = IMMER, .raum = BILD, .gemischt = true});
  vieleck(std::initializer_list<Vektor>{{0, h, 0}, {b, h, 0}, {b, 0, 0}, {0, 0, 0}},
          std::initializer_list<Farbe>{unten, unten, oben, oben});
}

void bildtext(double x, double y, std::string_view text) {
  constexpr int hoechste_zeile = 18;  // with ink
  constexpr unsigned char schleier = 190;
  const Stift vorher = stift();
  const double rechts = x + schriftbreite(text), oben = y - hoechste_zeile - 1;
  Farbe grund = hintergrund_bei(y);
  grund.a = schleier;
  stift({.farbe = grund, .tiefe = IMMER, .raum = BILD, .gemischt = true});
  if (!text.empty()) viereck({x, y, 0}, {rechts, y, 0}, {rechts, oben, 0}, {x, oben, 0});
  stift({.tiefe = IMMER, .raum = BILD});
  schrift({x, y, 0}, text, schriftfarbe());
  stift(vorher);
}

void bildtext(const Vektor& ort, std::string_view text) {
  Transformationsmatrix blick;
  transformationsmatrix_berechnen(blick);
  const Vektor auge = augpunkt(blick, ort), bild = bildpunkt(blick, auge);
  if (ist_irgendwo(ort) && auge.z < -blick.nah) bildtext(bild.x, bild.y, text);
}

}  // namespace korvex
