/*
 * Turns the words of one journal record into lines of German text at fixed heights in the picture,
 * or into the line segments of a map preview. For the protocol the pen is set once, small
 * formatters build the head lines, and the word VERFAHREN then decides whether the class table
 * with its sums, the stochastic values or nothing more follows. The table is written before its
 * sums, because its height moves everything below it. A line that does not apply is built as an
 * empty string, so the other lines keep their heights.
 */
#include "graphics/lebensprotokoll.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <iterator>
#include <numbers>
#include <string>
#include <vector>

#include "graphics/beschriftung.h"
#include "graphics/eintrag.h"
#include "graphics/grundformen.h"
#include "model/einstellungen.h"

namespace korvex {

namespace {

// Words of the record; those behind the table of classes count from its end.
enum Protokollwort {
  // The values are word indices: VERFAHREN is word 2, ZEILEN 19, TABELLE 20. A name inserted in
  // between shifts all later ones, so the order must stay that of the record. For the method
  // STOCHASTISCH the words from 19 on are read as floats, and ZEILEN and TABELLE have no meaning
  // there.
  VERFAHREN = 2,
  KNOTEN_NUMMER,
  EBENENART,
  EBENE,
  EBENEN,
  STARTWINKEL,
  SCHICHT,
  SIGMA_D,
  ECKLASTSPIELZAHL,
  NEIGUNG,
  NEIGUNG_II,
  KLASSEN,
  TRANSFORMATION,
  PARAMETER_M,
  ZUGFESTIGKEIT,
  HYPOTHESE,
  AKKUMULATION,
  ZEILEN,
  TABELLE
};
constexpr int STOCHASTISCH = 3, RAEUMLICHE_EBENEN = 4, OHNE_WOEHLERLINIE = 9999;
constexpr int linker_rand = 30, zeilenhoehe = 20;
constexpr double grad = 180 / std::numbers::pi;

// Besides deciding whether the table is written, this changes the wording of the Woehler line and
// of hypothesis 7.
bool mit_klassen(const Eintrag& e) { return e[VERFAHREN] == 1 || e[VERFAHREN] == 2; }
bool nach_richtlinie(const Eintrag& e) { return e[HYPOTHESE] == 101 || e[HYPOTHESE] == 102; }

// The spatial cutting planes belong to the fatigue module, which has none yet.
int anzahl_der_raeumlichen_schnittebenen(int) { return 0; }
struct Winkelpaar {
  double erster, zweiter;
};
Winkelpaar winkel_der_raeumlichen_schnittebenen(int, int, float) { return {0, 0}; }

std::string knotenzeile(const Eintrag& e) {
  const int ebene = e[EBENE], ebenen = e[EBENEN];
  const float start = e.gleit(STARTWINKEL);
  if (e[EBENENART] == RAEUMLICHE_EBENEN) {
    const Winkelpaar w = winkel_der_raeumlichen_schnittebenen(ebene, ebenen, start);
    return formatiert("Knotennummer: %i Schnittebene: %i von %i(%i) (Schnittwinkel: %.2f %.2f)", e[KNOTEN_NUMMER], ebene,
                      anzahl_der_raeumlichen_schnittebenen(ebenen), ebenen, w.erster * grad, w.zweiter * grad);
  }
  // Radians, turned into degrees only for the text. Plane 1 lies at the start angle and the planes
  // share half a turn: plane 5 of 18 from 0 on gives 4 * 180 / 18 = 40.00. The lower bound of 1
  // keeps a record with 0 planes from dividing by zero.
  const double winkel = start + (ebene - 1) * std::numbers::pi / std::max(ebenen, 1);
  return formatiert("Knotennummer: %i Schicht: %i, Schnittebene: %i von %i (Schnittwinkel: %.2f)", e[KNOTEN_NUMMER], e[SCHICHT],
                    ebene, ebenen, winkel * grad);
}

std::string woehlerzeile(const Eintrag& e) {
  const float sigma = e.gleit(SIGMA_D);
  // The cycles are stored as a float; the fraction is dropped, so 2000000.75 is written as
  // 2000000.
  const long long nd = std::llround(std::trunc(e.gleit(ECKLASTSPIELZAHL)));
  if (!mit_klassen(e)) return formatiert("Woehlerlinie: sigma_d: %.1f, ND: %i, k: %i", sigma, nd, e[NEIGUNG]);
  // This value of the second slope says that there is no Woehler line to describe; the line at
  // this height then stays empty.
  if (e[NEIGUNG_II] == OHNE_WOEHLERLINIE) return {};
  // The sign of sigma_d is a switch: a negative value holds the Findley factor, so -0.3 is written
  // as f: 0.3. This holds only with classes; without them the value has been written above with
  // its sign.
  const char* muster = sigma < 0 ? "Woehlerlinie: Findley-Materialfaktor f: %.1f, ND: %i, k: %i, kII: %i"
                                 : "Woehlerlinie: sigma_d: %.1f, ND: %i, k: %i, kII: %i";
  return formatiert(muster, std::abs(sigma), nd, e[NEIGUNG], e[NEIGUNG_II]);
}

std::string klassenzeile(const Eintrag& e) {
  // One word with two meanings: the m of both transformations, and the k of Findley in the default
  // case.
  const float m = e.gleit(PARAMETER_M);
  switch (e[TRANSFORMATION]) {
    case 1:
      return formatiert("Klassenanzahl: %i, Woehlertransformation: m = %.2f Rm = %.1f", e[KLASSEN], m, e.gleit(ZUGFESTIGKEIT));
    case 2: return formatiert("Klassenanzahl: %i, Amplitudentransformation: m = %.2f", e[KLASSEN], m);
    default: return formatiert("Klassenanzahl: %i, Mittelspannungseinfluss durch Findley: k-Wert = %.2f", e[KLASSEN], m);
  }
}

struct Name {
  int code;
  std::string_view text;
};
// Linear search with a fallback for unknown codes. The result views a string literal, so it
// outlives the local tables of the callers.
template <std::size_t n>
std::string_view name_suchen(const Name (&namen)[n], int code, std::string_view sonst) {
  const Name* name = std::ranges::find(namen, code, &Name::code);
  return name == std::end(namen) ? sonst : name->text;
}

std::string hypothesenzeile(const Eintrag& e) {
  constexpr Name namen[] = {{1, "Hauptspannung"},
                            {2, "maximale Sachubspannung"},
                            {5, "Gaier/Dannbauer"},
                            {6, "Schubspannung"},
                            {7, "modifizierte Misesspannung"},
                            {8, "Findley"},
                            {99, "individuelle Hypothese"},
                            {101, "FKM allgemein"},
                            {102, "FKM nur raeumlich"}};
  const std::string_view name = name_suchen(namen, e[HYPOTHESE], "Normalsspannung");
  // Code 7 is called modified only where classes are used; without them the same code reads
  // "Misesspannung".
  return "Vergleichsspannung: " + std::string(e[HYPOTHESE] == 7 && !mit_klassen(e) ? "Misesspannung" : name);
}

std::string akkumulationszeile(const Eintrag& e) {
  // The same code has a different name under the guideline: 1 is "Konsequente Form, Typ I" there
  // and "Originale Form" elsewhere. Code 2 has no name under the guideline, which gives an empty
  // line.
  constexpr Name richtlinie[] = {{1, "Konsequente Form, Typ I"}, {3, "Elementare Form"}, {4, "Konsequente Form, Typ II"}},
                 sonst[] = {{1, "Originale Form"}, {2, "Modifizierte Form"}, {3, "Elementare Form"}, {4, "Konsequente Form"}};
  const int code = e[AKKUMULATION];
  const std::string_view name = nach_richtlinie(e) ? name_suchen(richtlinie, code, {}) : name_suchen(sonst, code, {});
  return name.empty() ? std::string() : "Schadensakkumulation: " + std::string(name);
}

void stochastische_werte_schreiben(const Eintrag& e) {
  // The same word as ZEILEN, here the first of six consecutive floats. They are written from y =
  // 200 to 300.
  constexpr int erster = 19;
  const float schaedigung = e.gleit(erster);
  const std::string zeilen[] = {
      formatiert(schaedigung > 0.001f ? "Erwartungswert der Schaedigung: %.4f" : "Erwartungswert der Schaedigung: %.4e",
                 schaedigung),
      formatiert("Moment m0: %.4e", e.gleit(erster + 1)),
      formatiert("Moment m1: %.4e", e.gleit(erster + 2)),
      formatiert("Moment m2: %.4e", e.gleit(erster + 3)),
      formatiert("Moment m4: %.4e", e.gleit(erster + 4)),
      formatiert("Unregelmaessigkeitsfaktor: %.4f", e.gleit(erster + 5))};
  for (int y = 200; const std::string& zeile : zeilen) bildtext(linker_rand, y, zeile), y += zeilenhoehe;
}

// Columns as far apart as the view allows.
struct Spalten {
  int abstand;
  int x(int spalte) const { return linker_rand + spalte * abstand; }
};
// The six gaps share what the left margin and the last column leave. A view 1000 wide gives (1000
// - 30 - 190) / 6 = 130, so the last column starts at 810. From a width of 1120 on the gap stays
// at 150; below 892 it stays at 112 and the table runs past the right edge.
Spalten spalten_bestimmen() {
  constexpr int engster = 112, weitester = 150, letzte = 190, zwischenraeume = 6;
  return {std::clamp((eW_lesen() - linker_rand - letzte) / zwischenraeume, engster, weitester)};
}

// Runs from the given column to 100 behind the start of the last one: from column 0 below the
// headings, from column 6 above the sum.
void trennlinie(const Spalten& spalten, int von, int y) {
  linie({1. * spalten.x(von), 1. * y, 0}, {spalten.x(6) + 100., 1. * y, 0});
}

using Klassenzeile = std::array<std::string, 7>;
std::vector<Klassenzeile> klassenzeilen(const Eintrag& e, int anzahl) {
  // Eight words make seven columns, because the two classes "von/nach" share one.
  constexpr int woerter = 8;
  std::vector<Klassenzeile> zeilen;
  for (int w = TABELLE; w < TABELLE + woerter * anzahl; w += woerter)
    zeilen.push_back({formatiert("%i", e[w]), formatiert("%i / %i", e[w + 1], e[w + 2]), formatiert("%i", e[w + 3]),
                      formatiert("%.2f", e.gleit(w + 4)), formatiert("%.2f", e.gleit(w + 5)), formatiert("%.2f", e.gleit(w + 6)),
                      formatiert("%.2e", e.gleit(w + 7))});
  return zeilen;
}

// One row for each class, ten at most; the numbers of a column end below one another. Returns by how many rows the sums stand
// lower.
int klassentabelle_schreiben(const Eintrag& e, const Spalten& spalten) {
  constexpr const char* koepfe[][2] = {
      {"Nummer", ""},     {"Klassen", "(von/nach)"},     {"Haeufigkeit", ""},       {"U-Spannung", ""},
      {"O-Spannung", ""}, {"modifizierte", "Amplitude"}, {"Schaedigungsanteil", ""}};
  constexpr int meiste_zeilen = 10, oben = 280;
  // A negative count becomes 0 here and in klassen_schreiben; both must agree, or the sums would
  // be read from the wrong words.
  const int klassen = std::max(e[ZEILEN], 0);
  const std::vector<Klassenzeile> zeilen = klassenzeilen(e, std::min(klassen, meiste_zeilen));
  trennlinie(spalten, 0, 255);
  for (std::size_t spalte = 0; spalte < std::size(koepfe); ++spalte) {
    const int x = spalten.x(static_cast<int>(spalte));
    bildtext(x, 220, koepfe[spalte][0]);
    bildtext(x, 240, koepfe[spalte][1]);
    int breiteste = 0;
    // Only the values are measured, not the headings: these stay at the left of the column, and
    // the values are aligned to the right end of the widest one.
    for (const Klassenzeile& zeile : zeilen) breiteste = std::max(breiteste, schriftbreite(zeile[spalte]));
    for (int y = oben; const Klassenzeile& zeile : zeilen) {
      bildtext(x + breiteste - schriftbreite(zeile[spalte]), y, zeile[spalte]);
      y += zeilenhoehe;
    }
  }
  // One row more than written, as a gap for the line above the sum. With 3 classes the last row
  // stands at 320; 4 rows make 80, so the line lies at 330 and the sum at 350. Beyond ten classes
  // the row of dots counts too.
  if (klassen <= meiste_zeilen) return klassen + 1;
  bildtext(linker_rand, oben + zeilenhoehe * meiste_zeilen, "    ..... ");
  return meiste_zeilen + 2;
}

// The order of the tests keeps the cast to int in range: it is reached only from 1e-8 to 0.1, thus
// for at most about 1e8 repetitions. A damage of 0.03 gives 33, one of 0.5 gives 2.0000, and NaN
// fails both comparisons and takes the branch with decimals.
std::string wiederholbarkeit(float schaedigung) {
  constexpr float unendlich_oft = 1e-8f, selten = 0.1f;  // a damage that is no number comes as it is
  if (schaedigung < unendlich_oft) return "Der Lastzyklus (c) kann unendlich oft wiederholt werden";
  if (!(schaedigung <= selten)) return formatiert("Wiederholbarkeit des Lastzyklus (c) = %.4f", 1. / schaedigung);
  return formatiert("Wiederholbarkeit des Lastzyklus (c) = %i", static_cast<int>(1. / schaedigung));
}

// The sums follow the table of classes: damage, equivalent amplitude for 1 cycle, -, for N_D cycles, safety, -, N_D.
void klassen_schreiben(const Eintrag& e) {
  // Skips all rows of the record, also those beyond the ten that are shown: 12 rows put the sums
  // at 20 + 96 = 116. The product is a long long, so a huge count cannot overflow an int.
  const long long summen = TABELLE + 8LL * std::max(e[ZEILEN], 0);
  bildtext(linker_rand, 180, akkumulationszeile(e));
  // Under the guideline the first word of the sums is the degree of utilisation, and no table is
  // written.
  if (nach_richtlinie(e)) return bildtext(linker_rand, 220, formatiert("Auslastungsgrad: %.4f", e.gleit(summen)));
  const Spalten spalten = spalten_bestimmen();
  const int tiefer = zeilenhoehe * klassentabelle_schreiben(e, spalten);
  trennlinie(spalten, 6, 250 + tiefer);
  bildtext(spalten.x(6), 270 + tiefer, formatiert("%.2e", e.gleit(summen)));
  const std::string zeilen[] = {
      wiederholbarkeit(e.gleit(summen)), formatiert("Aequivalente Amplitude fuer 1 Lastspiel = %.2f", e.gleit(summen + 1)),
      formatiert("Aequivalente Amplitude fuer ND Lastspiele (Dauerfestigkeit bei %i) = %.2f", e[summen + 6], e.gleit(summen + 3)),
      formatiert("Sicherheit gegen Dauerfestigkeit = %.2f", e.gleit(summen + 4))};
  for (int y = 300 + tiefer; const std::string& zeile : zeilen) bildtext(linker_rand, y, zeile), y += zeilenhoehe;
}

}  // namespace

void viewer_info_lebensdauer_protokoll(int eintrag) {
  const Eintrag e = eintrag_lesen(eintrag);
  stift({.farbe = schriftfarbe(), .tiefe = IMMER, .raum = BILD});
  bildtext(linker_rand, 50, "Protokoll der Lebensdauerberechnung");
  bildtext(linker_rand, 100, knotenzeile(e));
  bildtext(linker_rand, 120, woehlerzeile(e));
  if (mit_klassen(e)) bildtext(linker_rand, 140, klassenzeile(e));
  bildtext(linker_rand, 160, hypothesenzeile(e));
  if (mit_klassen(e)) klassen_schreiben(e);
  if (e[VERFAHREN] == STOCHASTISCH) stochastische_werte_schreiben(e);
}

void viewer_info_globusdatei(int eintrag) {
  const Eintrag e = eintrag_lesen(eintrag);
  const long long punkte = e[2];
  const auto punkt = [&](int nummer) {
    // Points count from 1 and point 1 has the words 4 and 5. A number outside the list gives
    // nirgends, so that no foreign words are taken for coordinates.
    return nummer < 1 || nummer > punkte ? nirgends : Vektor{e.gleit(2LL * nummer + 2), e.gleit(2LL * nummer + 3), 0};
  };
  stift({.tiefe = IMMER});
  info_farbe(1);
  // The pairs have no count of their own; they start behind the last point, at word 10 for 3
  // points, and go on to the end of the record. An odd word at the end is left out.
  for (long long i = 2 * std::max(punkte, 0LL) + 4; i + 1 < e.ende(); i += 2) linie(punkt(e[i]), punkt(e[i + 1]));
}

}  // namespace korvex
