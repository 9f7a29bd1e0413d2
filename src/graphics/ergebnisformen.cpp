/*
 * Reads the stored result pictures word by word and draws them by kind, each kind with a pen of
 * its own. formen_besuchen picks the records of one kind, and Form answers 0 for words behind the
 * end, so short records need no check before each read. Lines share strecken_besuchen between the
 * full display, which chooses the colours, and ergebnislinie_zeichnen, which leaves the pen to its
 * caller.
 */
#include "graphics/ergebnisformen.h"

#include <algorithm>
#include <vector>

#include "graphics/einzelflaechen.h"
#include "graphics/grundformen.h"
#include "model/anforderung.h"
#include "model/einstellungen.h"
#include "model/knoten.h"

namespace korvex {

namespace {

Farbe farbe_aus(int wort) {
  return {static_cast<unsigned char>(wort), static_cast<unsigned char>(wort >> 8), static_cast<unsigned char>(wort >> 16)};
}

// A record, read only as far as it reaches.
struct Form {
  const int* woerter;
  // Word 0 holds the index of the last word, not the number of words: a 7 there allows f[7].
  int operator[](int i) const { return i <= woerter[0] ? woerter[i] : 0; }
  Vektor punkt(int i) const { return {integer2float((*this)[i]), integer2float((*this)[i + 1]), integer2float((*this)[i + 2])}; }
};

template <class Funktion>
void formen_besuchen(Ergebnisformtyp typ, Funktion f) {
  for (int i = 1; i <= ergebnisdarstellung_anzahl(); ++i)
    if (ergebnisdarstellungstyp_lesen(i) == typ) f(Form{ergebnisdarstellung_lesen(i)});
}

// At the place of the node in the model; a negative scale is drawn in red.
void pfeile_zeichnen() {
  // The longest vector has to be known before the first arrow is drawn. With a longest length of
  // 8, a zoom of 1 and a scale of 2, a vector of length 4 becomes an arrow of 0.25. Vectors
  // without length are skipped, so laengster is above zero wherever it divides.
  double laengster = 0;
  formen_besuchen(FORM_PFEIL, [&](const Form& f) { laengster = std::max(laengster, laenge(f.punkt(4))); });
  stift({.breite = 3});
  formen_besuchen(FORM_PFEIL, [&](const Form& f) {
    const double faktor = integer2float(f[2]);
    if (!(laenge(f.punkt(4)) > 0) || f[3] < 1 || f[3] > knoten_anzahl()) return;
    stift().farbe = faktor > 0 ? farbe_aus(f[7]) : rot;
    const Vektor fuss = knotenort(f[3]);
    pfeil_zeichnen(fuss, fuss + std::abs(faktor) * 0.25 / zoom_lesen() / laengster * f.punkt(4));
  });
}

template <class Funktion>
void strecken_besuchen(const Form& f, Funktion strecke) {  // start, end, colour
  Vektor anfang = f.punkt(4);
  // From word 7 on, each group is a colour and the point it leads to. Colour 0 draws nothing but
  // still moves the start, which begins another line; an incomplete last group is ignored.
  for (int i = 7; i + 3 <= f.woerter[0]; i += 4) {
    if (f[i]) strecke(anfang, f.punkt(i + 1), f[i]);
    anfang = f.punkt(i + 1);
  }
}

void linien_zeichnen() {
  formen_besuchen(FORM_LINIE, [](const Form& f) {
    // 33 means width 3 with both flags. Without LINIE_FARBIG the lines are red, yet a colour word
    // of 0 still interrupts them.
    stift({.breite = static_cast<float>(f[2] / 10)});
    if (f[2] % 10 & LINIE_MIT_PUNKT) punkt(ort(f[3]));
    strecken_besuchen(f, [&](const Vektor& a, const Vektor& b, int farbe) {
      stift().farbe = f[2] % 10 & LINIE_FARBIG ? farbe_aus(farbe) : rot;
      linie(a, b);
    });
  });
}

void flaechen_zeichnen() {
  stift({.farbe = farbton(0.5f, 0.5f, 0), .beleuchtet = Schattiert_lesen() == SCHATTIERT});
  formen_besuchen(FORM_FLAECHEN, [](const Form& f) {
    for (int i = 3; i <= f.woerter[0];) {
      const int anzahl = f[i];
      // A count that does not fit ends the record, as the place of the next face would be unknown.
      // Dividing the remaining words avoids the overflow that 3 * anzahl could cause.
      if (anzahl < 3 || anzahl > (f.woerter[0] - i) / 3) return;
      std::vector<Vektor> ecken;
      for (int k = 0; k < anzahl; ++k) ecken.push_back(f.punkt(i + 1 + 3 * k));
      vieleck(ecken);
      i += 1 + 3 * anzahl;
    }
  });
}

}  // namespace

void ergebnislinie_zeichnen(int darstellung) {
  // Numbers count from 1; anything that is not a stored line is silently ignored.
  if (darstellung < 1 || darstellung > ergebnisdarstellung_anzahl() || ergebnisdarstellungstyp_lesen(darstellung) != FORM_LINIE)
    return;
  strecken_besuchen(Form{ergebnisdarstellung_lesen(darstellung)}, [](const Vektor& a, const Vektor& b, int) { linie(a, b); });
}

void Ergebnisdarstellung_zeichnen() {
  if (Ergebnisdarstellung_lesen() & ZEIGE_PFEILE) pfeile_zeichnen();
  if (Ergebnisdarstellung_lesen() & ZEIGE_LINIEN) linien_zeichnen();
  if (Ergebnisdarstellung_lesen() & ZEIGE_FLAECHEN) flaechen_zeichnen();
}

}  // namespace korvex
