/*
 * Walks through the words of one journal record and turns them into marks, lines, arrows and
 * labels. Records with parts of varying length are read by a running index that each part moves to
 * the start of the next, so a wrong step would misread all that follows. Numbers are shortened by
 * ergebnisinfo_ausgeben for the labels at nodes and elements, while flows and forces use zahltext
 * as it is.
 */
#include "graphics/ergebniseintraege.h"

#include <cmath>
#include <cstdlib>
#include <vector>

#include "graphics/beschriftung.h"
#include "graphics/ergebnisformen.h"
#include "graphics/grundformen.h"
#include "model/element.h"
#include "model/knoten.h"
#include "model/topologie.h"

namespace korvex {

namespace {

// Points {x, y, z, whether another one follows}; returns the word behind the last.
long long linienzug_zeichnen(const Eintrag& e, long long wort) {
  // The fourth word of a point decides whether a line leads on. Points at words 6 and 10 with
  // flags 1 and 0 give one line, and 14 is returned.
  for (; e[wort + 3]; wort += 4) linie(e.punkt(wort), e.punkt(wort + 4));
  return wort + 4;
}

}  // namespace

std::string ergebnisinfo_ausgeben(float wert) {
  constexpr float einstellig_ab = 1e-9f, einstellig_bis = 1e10f;
  std::string text = zahltext(wert);
  std::size_t e = text.find('e');
  if (e == std::string::npos) return text;
  // Trailing zeros of the mantissa go until one is left, then leading zeros of the exponent:
  // 1.500e+005 becomes 1.50e+005 and then 1.50e+5. Zero lies below einstellig_ab and so keeps two
  // digits in its exponent.
  for (; e > 2 && text[e - 1] == '0' && text[e - 2] == '0'; --e) text.erase(e - 1, 1);
  const std::size_t ziffern = std::abs(wert) >= einstellig_ab && std::abs(wert) < einstellig_bis ? 1 : 2;
  while (text.size() > e + 2 + ziffern && text[e + 2] == '0') text.erase(e + 2, 1);
  return text;
}

void ergebniswerte_zeichnen(const Eintrag& e) {
  enum { AN_KNOTEN = 1, AN_ELEMENTEN = 2 };
  const int art = e[2] == AN_KNOTEN || e[2] == -AN_KNOTEN         ? AN_KNOTEN
                  : e[2] == AN_ELEMENTEN || e[2] == -AN_ELEMENTEN ? AN_ELEMENTEN
                                                                  : 0;
  for (int i = 3; i < e.ende(); ++i) {
    // Indices outside the model are passed over, and an unknown kind draws nothing. A negative
    // kind marks without writing values: -2 marks elements only.
    if (!art || e[i] < 1 || e[i] > (art == AN_KNOTEN ? knoten_anzahl() : element_anzahl())) continue;
    art == AN_KNOTEN ? viewer_info_knoten(e[i], 0) : viewer_info_element(e[i], 0);
    if (e[2] < 0) continue;
    if (art == AN_KNOTEN) schrift(ort(e[i]), ergebnisinfo_ausgeben(*knotenprepostergebnis(e[i])));
    if (art == AN_ELEMENTEN) schrift(info_elementmittelpunkt(e[i]), ergebnisinfo_ausgeben(*elementprepostergebnis(e[i])));
  }
}

// What flows through a shell passes its edges; a force acts on its face.
void durchfluss_zeichnen(const Eintrag& e) {
  // Three forces fill words 2 to 4, so the pairs of element and side begin at 5 instead of 3; a
  // last element without its side is left out. The corners of all sides are collected, since the
  // record gets a single label.
  const bool kraefte = e[0] >= 70140, an_flaechen = e[0] == 70130 || e[0] == 70150;
  std::vector<Vektor> alle;
  for (int i = kraefte ? 5 : 3; i + 1 < e.ende(); i += 2) {
    const bool schale = e[i] >= 1 && e[i] <= element_anzahl() && ist_schale(std::abs(elementtyp_lesen(e[i])));
    const std::vector<Vektor> ecken = info_elementseite(an_flaechen && schale, e[i], e[i + 1]);
    alle.insert(alle.end(), ecken.begin(), ecken.end());
  }
  const auto wert = [&e](int wort) { return zahltext(e.gleit(wort)); };
  schrift(mittelpunkt(alle), kraefte ? "Fx=" + wert(2) + ", Fy=" + wert(3) + ", Fz=" + wert(4) : "Q=" + wert(2));
}

// From each seed one line runs upstream and one downstream; -1 stands for the second where there is none.
void stromlinien_zeichnen(const Eintrag& e) {
  // The word -1 cannot be mistaken for the x of a second line, since these bits read as a float
  // are not a number. With a seed at 2, the first line begins at 6; if it has two points, word 14
  // holds -1 or the second line.
  constexpr int kopf = 4, nur_eine = -1;
  for (long long i = 2; i < e.ende();) {
    i = linienzug_zeichnen(e, i + kopf);
    i = e[i] == nur_eine ? i + 1 : linienzug_zeichnen(e, i);
  }
}

void gespeicherte_stromlinien_zeichnen(const Eintrag& e) {
  for (int i = 2; i < e.ende(); i += 2) {
    info_knoten(e[i]);
    ergebnislinie_zeichnen(e[i + 1]);
  }
}

void isoflaechen_zeichnen(const Eintrag& e) {
  // A triangle takes 10 words and a quadrilateral 13; the first count that is neither 3 nor 4 ends
  // the record.
  for (int i = 5; e[i] == 3 || e[i] == 4; i += 1 + 3 * e[i]) {
    std::vector<Vektor> ecken;
    for (int k = 0; k < e[i]; ++k) ecken.push_back(e.punkt(i + 1 + 3 * k));
    elementrahmen(e[i] == 3 ? E_DREIECK3 : E_VIERECK4, ecken);
  }
}

// {node, groups, -, groups of 13 words}: of each the stress across the seam and the one along it. A node without any is marked.
void schweissspannungen_zeichnen(const Eintrag& e) {
  constexpr int woerter = 13, quer = 7, laengs = 10;
  const double pfeil = 0.25 * symbolgroesse();
  for (long long i = 2; i < e.ende();) {
    const Vektor p = ort(e[i]);
    // Two groups at a node in word 2 begin at 5 and 18, and the next node is at 31. The sum is
    // formed in long long so that a large count cannot overflow an int.
    const long long gruppen = e[i + 1], ende = i + 3 + woerter * gruppen;
    if (gruppen <= 0) {
      info_farbe(INFO_NEU);
      info_knoten(e[i]);
      i += 2;
      continue;
    }
    for (i += 3; i < std::min<long long>(ende, e.ende()); i += woerter) {
      // The stress along the seam is drawn centred on the node and at half the scale of the one
      // across, which starts there.
      const Vektor w = pfeil / 4 * e.punkt(i + laengs);
      stift().farbe = gruen;
      pfeil_zeichnen(p, p + pfeil * e.punkt(i + quer));
      stift().farbe = rot;
      pfeil_zeichnen(p - w, p + w);
    }
    i = ende;
  }
}

}  // namespace korvex
