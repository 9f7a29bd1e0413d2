/*
 * Draws curve plots and the force diagrams of a beam element over the view, and packs curves into
 * the words such a plot is read from. kurveneintrag writes a head, the names and a table of
 * values; viewer_info_funktionsverlaeufe reads them back through kurven_lesen, makes an Achse for
 * each direction and turns values into places with anteil. info_innere_kraefte takes its numbers
 * from an entry of another layout and scales each row of three diagrams together. Drawing goes
 * through a shared pen, so each step sets stift first, and what is drawn later lies on top.
 */
#include "graphics/kurven.h"

#include <algorithm>
#include <cmath>
#include <string>
#include <vector>

#include "graphics/ansichtsbild.h"
#include "graphics/beschriftung.h"
#include "graphics/eintrag.h"
#include "graphics/grundformen.h"
#include "model/einstellungen.h"
#include "model/element.h"
#include "model/topologie.h"

namespace korvex {

namespace {

// Points from the edges of the view to the plot.
constexpr int seitenrand = 150, hoehenrand = 100;
constexpr int strichlaenge = 10, pfeillaenge = 10, pfeilbreite = 5, textabstand = 6;
constexpr int zeilenhoehe = 20, halbe_zeile = 11;  // the latter from the middle of a number to the place of its text

// Both sizes shrink with the view and can reach 0 or less in a small one.
int plotbreite() { return eW_lesen() - 2 * seitenrand; }
int plothoehe() { return eH_lesen() - 2 * hoehenrand; }

// Places in the view count downwards from the top, so larger values need a smaller y.
Vektor bildort(double x, double y) { return {x, y, 0}; }

// One direction of the plot. A logarithmic axis counts in exponents and ends at the power of ten that reaches the largest value.
struct Achse {
  // With `dekaden` both ends are exponents: -2 and 3 stand for 0.01 to 1000.
  double anfang, ende;
  int intervalle;
  bool dekaden;
};
Achse achse_bestimmen(float kleinster, float groesster, int intervalle, bool dekaden) {
  constexpr int uebliche = 5, meiste = 100, kleinster_exponent = -12;
  constexpr double knapp_darueber = 1.001;
  // An entry of 0 asks for the usual five intervals; more than 100 are cut down to 100.
  const int n = intervalle ? std::min(intervalle, meiste) : uebliche;
  if (dekaden) {
    // The divisor keeps a value just above a power of ten from opening another decade: 1000.5
    // still ends at exponent 3, while 1002 goes on to 4. Without a positive value the smallest
    // exponent is taken.
    const double exponent = groesster > 0 ? std::ceil(std::log10(groesster / knapp_darueber)) : kleinster_exponent;
    const double ende = std::max<double>(exponent, kleinster_exponent);
    return {ende - n, ende, n, true};
  }
  const double breite = kleinster < groesster ? 0 : 1;  // a constant curve runs through the middle
  // A constant 4 gets an axis from 3.5 to 4.5. So the two ends differ, and anteil can divide by
  // their distance.
  return {kleinster - breite / 2, groesster + breite / 2, n, false};
}

double anteil(const Achse& achse, double wert) {  // 0 at the beginning, 1 at the end
  // On a logarithmic axis, values of 0 or less and those below the first decade are put at the
  // beginning. On a linear one nothing is held back, and the result may lie outside 0 to 1. From
  // exponent -2 to 3, a value of 10 gives 3/5.
  const double w = !achse.dekaden ? wert : wert > 0 ? std::max(std::log10(wert), achse.anfang) : achse.anfang;
  return (w - achse.anfang) / (achse.ende - achse.anfang);
}

std::vector<std::string> achsenbeschriftung(const Achse& achse) {  // from the beginning to the end
  std::vector<double> werte;
  // Both ends are included, so there is one number more than there are intervals.
  for (int k = 0; k <= achse.intervalle; ++k) werte.push_back(achse.anfang + k * (achse.ende - achse.anfang) / achse.intervalle);
  if (!achse.dekaden) return wertbeschriftung(werte);
  std::vector<std::string> texte;
  // Rounded, because the division may leave 2.9999 for 3, which a plain cast would turn into 2.
  for (const double exponent : werte) texte.push_back(formatiert("1.0e%i", static_cast<int>(std::lround(exponent))));
  return texte;
}

void pfeilspitze(double x, double y, double nach_rechts, double hinunter) {  // its tip; the direction has unit length
  const double fuss_x = x - pfeillaenge * nach_rechts, fuss_y = y - pfeillaenge * hinunter;
  // Swapping the two parts gives a direction across the arrow only when it points along an axis,
  // as both callers have it. For (1, 0) the base lies 10 to the left of the tip and reaches 5 up
  // and 5 down.
  const double quer_x = pfeilbreite * hinunter, quer_y = pfeilbreite * nach_rechts;
  dreieck(bildort(x, y), bildort(fuss_x - quer_x, fuss_y - quer_y), bildort(fuss_x + quer_x, fuss_y + quer_y));
}

// The plot fills the view but for its margins. Numbers stand left of the y axis and below the x axis, each beside its mark.
void y_achse_zeichnen(const Achse& y) {
  const std::vector<std::string> texte = achsenbeschriftung(y);
  linie(bildort(seitenrand, hoehenrand - 20), bildort(seitenrand, eH_lesen() - hoehenrand + 10));
  // The tip lies one arrow length above the end of the line at hoehenrand - 20, so the two meet
  // without a gap.
  pfeilspitze(seitenrand, hoehenrand - 30, 0, -1);
  for (int k = 0; k <= y.intervalle; ++k) {
    // Multiplied before it is divided, so rounding does not add up from mark to mark.
    const int hoehe = hoehenrand + k * plothoehe() / y.intervalle;
    // Marks are drawn from the top down, but the texts start at the lower end of the axis.
    const std::string& text = texte[y.intervalle - k];
    linie(bildort(seitenrand - strichlaenge, hoehe), bildort(seitenrand + strichlaenge, hoehe));
    bildtext(seitenrand - strichlaenge - textabstand - schriftbreite(text), hoehe + halbe_zeile, text);
  }
}

// Where numbers would touch, only every second, third ... one is written.
void x_achse_zeichnen(const Achse& x, int hoehe) {
  const std::vector<std::string> texte = achsenbeschriftung(x);
  const int ende = eW_lesen() - seitenrand + 20;
  linie(bildort(seitenrand - strichlaenge, hoehe), bildort(ende, hoehe));
  pfeilspitze(ende + pfeillaenge, hoehe, 1, 0);
  int breiteste = 0;
  for (const std::string& text : texte) breiteste = std::max(breiteste, schriftbreite(text) + textabstand);
  // Five intervals on 500 points with numbers 120 wide, gap included, give 1 + 600 / 500 = 2, so
  // every second number is written. The lower limit of 1 avoids a division by zero in a narrow
  // view.
  const int schritt = 1 + breiteste * x.intervalle / std::max(plotbreite(), 1);
  // Begins at 1, because the y axis stands at the first place.
  for (int k = 1; k <= x.intervalle; ++k) {
    const int ort = seitenrand + k * plotbreite() / x.intervalle;
    const std::string& text = texte[k];
    linie(bildort(ort, hoehe - strichlaenge), bildort(ort, hoehe + strichlaenge));
    if (k % schritt == 0) bildtext(ort - schriftbreite(text) / 2, hoehe + 40, text);
  }
}

struct Kurve {
  // Only a view of the name, so the text behind it must outlive the curve.
  std::string_view name;
  long long punkte, anfang, schritt, y;  // words: of the first x, from one point to the next, from x to y
};
std::vector<Kurve> kurven_lesen(const Eintrag& e) {
  constexpr int kopf = 10, TABELLE = 1;
  std::vector<Kurve> kurven;
  long long wort = kopf;
  // Each curve has a head of its number of points, the length of its name and the name itself. The
  // step skips all three, and the loop ends early if the entry does.
  for (int i = 0; i < e[2] && e.hat(wort + 1); ++i, wort += e[wort + 1] + 2) {
    // A negative length would lead backwards through the entry.
    if (e[wort + 1] < 0) break;
    // The places set here are those of x and y in turn; the second loop puts in the real
    // beginning.
    kurven.push_back({e.text(wort + 1), e[wort], 0, 2, 1});
  }
  for (std::size_t c = 0; c < kurven.size(); ++c) {
    Kurve& k = kurven[c];
    // After the heads `wort` stands at the first value. In a table all curves begin there, as each
    // row holds one x and then a y for each curve: with three curves the step is 4 and the third y
    // lies 3 words after x. Otherwise the curves follow one another, two words to a point.
    k.anfang = wort;
    if (e[3] == TABELLE)
      k.schritt = e[2] + 1, k.y = static_cast<long long>(c) + 1;
    else
      wort += 2 * k.punkte;
  }
  return kurven;
}

Farbe kurvenfarbe(std::size_t nummer) {  // from 1
  constexpr Farbe farben[] = {farbton(0.5f, 0.5f, 1), rot, blau, gruen, farbton(1, 0, 1), farbton(0, 1, 1)};
  // The first curve is red, the sixth takes the first colour of the list, and the seventh is red
  // again.
  return farben[nummer % std::size(farben)];
}

void kurve_zeichnen(const Eintrag& e, const Kurve& kurve, const Achse& x, const Achse& y) {
  Vektor letzter = nirgends;
  // Stops where the entry ends, even if the head promises more points. y lies behind x, so one
  // test covers both.
  for (long long p = 0, wort = kurve.anfang; p < kurve.punkte && e.hat(wort + kurve.y); ++p, wort += kurve.schritt) {
    const Vektor punkt = bildort(std::trunc(anteil(x, e.gleit(wort)) * plotbreite()) + seitenrand,
                                 std::trunc((1 - anteil(y, e.gleit(wort + kurve.y))) * plothoehe()) + hoehenrand);
    linie(letzter, punkt);
    letzter = punkt;
  }
}

// Above the plot, line after line; from the fourth one on they leave room for the tip of the y axis.
void namen_zeichnen(const std::vector<Kurve>& kurven) {
  constexpr int strich = 20, abstand = 10, zeilen_ueber_der_achse = 3;
  int x = strich, zeile = 1;
  for (std::size_t c = 0; c < kurven.size(); ++c) {
    const int breite = strich + abstand + schriftbreite(kurven[c].name);
    // Lines two and three start at the left edge; from line four on they start to the right of the
    // axis. The first name is not moved down, however wide it is.
    if (c > 0 && x + breite > eW_lesen() - abstand) x = zeile++ < zeilen_ueber_der_achse ? strich : seitenrand + strich;
    const int hoehe = zeile * zeilenhoehe + abstand;
    stift().farbe = kurvenfarbe(c + 1);
    linie(bildort(x, hoehe - halbe_zeile), bildort(x + strich, hoehe - halbe_zeile));
    bildtext(x + strich + abstand, hoehe, kurven[c].name);
    x += breite + 2 * abstand;
  }
}

// One of the six diagrams: a quantity along the element, from its first node to its second.
//
//     N ^                    upwards positive, at most a twelfth of the plot's height
//       |--10---------
//     --+------------- -> x
void kraftachsen_zeichnen(int links, int oben, const char* name) {
  constexpr int spitze = 12, halbe_breite = 6;
  // With W = 600 and H = 480 the zero line lies 120 below `oben`, the force axis 20 right of
  // `links`, and the x axis is 180 long. Three such diagrams fit side by side, as each has a third
  // of the width.
  const int W = plotbreite(), H = plothoehe(), null = oben + H / 4, rechts = links + 3 * W / 10, achse = links + W / 30;
  const int gipfel = oben + H / 8;
  stift({.farbe = schriftfarbe(), .tiefe = IMMER, .raum = BILD});
  linie(bildort(links, null), bildort(rechts, null));
  dreieck(bildort(rechts, null), bildort(rechts - spitze, null - halbe_breite), bildort(rechts - spitze, null + halbe_breite));
  bildtext(rechts + 3, null + 9, "x");
  linie(bildort(achse, oben + 3 * H / 8), bildort(achse, gipfel));
  dreieck(bildort(achse, gipfel), bildort(achse - halbe_breite, gipfel + spitze), bildort(achse + halbe_breite, gipfel + spitze));
  bildtext(achse - textabstand - schriftbreite(name), gipfel + 32, name);
}

struct Kraftverlauf {
  float anfang, ende;
  float bauch = 0;  // in the middle, over the straight line between them

  float mitte() const { return (anfang + ende) / 2 + bauch; }
  // The last term is 0 at both ends and equals `bauch` in the middle. From 2 to 4 with a belly of
  // 1, the value at a quarter is 2.5 + 0.75 = 3.25.
  double bei(double ort) const { return anfang + ort * (ende - anfang) + 4 * ort * (1 - ort) * bauch; }
};

void kraftverlauf_zeichnen(int links, int oben, const Kraftverlauf& verlauf, float groesster) {
  constexpr float unsichtbar = 1e-4f;
  constexpr int halbe_linie = 2;
  const int W = plotbreite(), H = plothoehe(), null = oben + H / 4;
  const auto [anfang, ende, bauch] = verlauf;
  // The minus sign puts positive values above the zero line, and a value equal to `groesster`
  // reaches H / 12. `groesster` must not be 0.
  const auto hoehe = [&](double wert) { return null + std::trunc(-wert * H / (12 * groesster)); };
  const double x1 = links + W / 30, y1 = hoehe(anfang), x2 = links + 8 * W / 30, y2 = hoehe(ende);
  stift({.farbe = farbton(1, 0, 0.4f), .breite = 2 * halbe_linie, .tiefe = IMMER, .raum = BILD});
  // A straight course needs one line; a parabola is drawn as 16 short ones.
  const int stuecke = std::abs(bauch) / groesster > unsichtbar ? 16 : 1;
  const auto punkt = [&](int i) {
    const double ort = static_cast<double>(i) / stuecke;
    return bildort(x1 + ort * (x2 - x1), hoehe(verlauf.bei(ort)));
  };
  for (int i = 0; i < stuecke; ++i) linie(punkt(i), punkt(i + 1));

  // Positive values stand above the line, negative ones below it, clear of it over their whole width; where there is no room
  // for two beside one another, the second stands farther off.
  const auto beschriften = [&](double x, float wert, const std::string& text, bool weiter_weg = false) {
    // Height of the course under a place in the view; beyond its ends the end value is used.
    const auto linie_bei = [&](double ort) { return hoehe(verlauf.bei(std::clamp((ort - x1) / (x2 - x1), 0., 1.))); };
    // A text that is moved away must clear the whole course, because it also has to clear the
    // other text.
    const double von = weiter_weg ? x1 : x, bis = weiter_weg ? x2 : x + schriftbreite(text);
    // Tests the beginning, middle and end of the width. The smaller number is the higher place in
    // the view, so `oben` serves positive values and `unten` negative ones.
    const auto [oben, unten] = std::minmax({linie_bei(von), linie_bei((von + bis) / 2), linie_bei(bis)});
    const int abstand = halbe_linie + (weiter_weg ? zeilenhoehe : 0);
    // Values that vanish beside the largest one get no number.
    if (std::abs(wert) / groesster > unsichtbar) bildtext(x, wert > 0 ? oben - abstand : unten + zeilenhoehe + abstand, text);
  };
  const std::string erster = zahltext(anfang), zweiter = zahltext(ende);
  // The second number ends where the course ends, but does not start before the first one.
  const double innen = x1 + textabstand, aussen = std::max(x2 - schriftbreite(zweiter), innen);
  // With -8 at both ends and a belly of 12 the middle is 4, and both products are negative, so it
  // gets a number of its own.
  if (const float mitte = verlauf.mitte(); stuecke > 1 && mitte * anfang <= 0 && mitte * ende <= 0) {
    const std::string text = zahltext(mitte);  // on the other side of the axis, where the ends have no texts
    beschriften((x1 + x2 - schriftbreite(text)) / 2, mitte, text);
  }
  // Heights are compared in whole points, so a course that looks level carries one number in the
  // middle.
  if (y1 == y2 && stuecke == 1) return beschriften((x1 + x2 - schriftbreite(erster)) / 2, anfang, erster);
  beschriften(innen, anfang, erster);
  // Moved away only if the two texts would overlap and stand on the same side of the zero line.
  beschriften(aussen, ende, zweiter, innen + schriftbreite(erster) > aussen && (anfang > 0) == (ende > 0));
}

std::string aufgerundet(float fehler) {
  // Rounds up to one digit: 0.034 has the unit 0.01, 3.4 of them become 4, and the text shows
  // 0.04. An error of 0 takes the unit 1, as it has no logarithm.
  const float ziffer = fehler > 0 ? std::pow(10.f, std::floor(std::log10(fehler))) : 1;
  return zahltext(std::ceil(fehler / ziffer) * ziffer);
}

// Below the diagrams, where it shows beside the largest force.
void kraftfehler_zeichnen(float laengs, float quer, float groesste_kraft) {
  constexpr float merklich = 0.05f;
  // With a largest force of 200, errors up to 10 are not mentioned. Written as a negation, the
  // test also leaves when the comparison involves something that is not a number.
  if (!(std::max(laengs, quer) > merklich * groesste_kraft)) return;
  const std::string N = aufgerundet(laengs), Q = aufgerundet(quer);
  const std::string deutsch[] = {"Moegliche Fehler: N " + N + ", Qy und Qz " + Q,
                                 "Querkraefte gelten nur in Balkenelementen, die",
                                 "laenger sind als ein Fuenfzigstel des Traegers."},
                    englisch[] = {"Possible errors: N " + N + ", Qy and Qz " + Q, "Shear forces only mean something in beam",
                                  "elements longer than a fiftieth of the girder."};
  stift({.farbe = schriftfarbe(), .tiefe = IMMER, .raum = BILD});
  double y = hoehenrand + 9 * plothoehe() / 10 + 2 * zeilenhoehe;
  for (const std::string& zeile : Sprache_lesen() == 1 ? englisch : deutsch) bildtext(seitenrand, y, zeile), y += zeilenhoehe;
}

}  // namespace

void viewer_info_funktionsverlaeufe(int eintrag) {
  const Eintrag e = eintrag_lesen(eintrag);
  const auto bereich = [&e](int i) {
    return std::isfinite(e.gleit(i)) && e.gleit(i) <= e.gleit(i + 1) && std::isfinite(e.gleit(i + 1));
  };
  bild_verschleiern(bildkopie);  // the next node is picked on the model, but not in a report
  stift({.farbe = schriftfarbe(), .tiefe = IMMER, .raum = BILD});
  // Both ranges must be finite and in order, or no axis could be made from them.
  if (!bereich(6) || !bereich(8)) {
    bildtext(60, 60, "es stehen keine Daten zur Verfuegung!!");
    return;
  }
  // One word holds both counts of intervals: 5010 means 5 for x and 10 for y. In the next word,
  // bit 1 makes x logarithmic and bit 2 makes y so.
  const Achse x = achse_bestimmen(e.gleit(6), e.gleit(7), e[4] / 1000, e[5] & 1);
  const Achse y = achse_bestimmen(e.gleit(8), e.gleit(9), e[4] % 1000, e[5] & 2);
  const std::vector<Kurve> kurven = kurven_lesen(e);
  // Changes only the width of the current pen, which the names then share with the curves.
  stift().breite = 5;
  for (std::size_t c = 0; c < kurven.size(); ++c) {
    stift().farbe = kurvenfarbe(c + 1);
    kurve_zeichnen(e, kurven[c], x, y);
  }
  namen_zeichnen(kurven);
  stift({.farbe = schriftfarbe(), .tiefe = IMMER, .raum = BILD});  // numbers lie over the curves
  // The x axis runs where y is 0, or along the nearer edge if 0 is out of range. From -1 to 3 that
  // is a quarter of the way up; a logarithmic y axis has no 0, so there it lies at the bottom.
  const double null = y.dekaden ? 0 : std::clamp(anteil(y, 0), 0., 1.);
  y_achse_zeichnen(y);
  x_achse_zeichnen(x, static_cast<int>((1 - null) * plothoehe()) + hoehenrand);
}

void info_innere_kraefte(int eintrag) {
  // `paar` is the place of the quantity in the entry, which differs from the order on the screen:
  // Qz is shown before Qy but stored after it.
  const struct {
    const char* name;
    int paar;
  } reihen[2][3] = {{{"N", 0}, {"Qz", 2}, {"Qy", 1}}, {{"Mt", 3}, {"My", 4}, {"Mz", 5}}};
  const Eintrag e = eintrag_lesen(eintrag);
  const int element = e[2];
  // Left before anything is drawn, since the element may no longer exist.
  if (element < 1 || element > element_anzahl()) return;
  bild_verschleiern();
  stift({.farbe = rot, .tiefe = IMMER});
  info_element(elementtyp_lesen(element), elementknoten_lesen(element));
  // A load between the nodes, the weight, changes the shear force on the way: the moment is a parabola.
  const int* knoten = elementknoten_lesen(element);
  // Only an element of two nodes has a length here; for others the moments stay straight lines.
  const float achtel = knoten[0] == 2 ? knotenabstand(knoten[1], knoten[2]) / 8 : 0;
  const auto verlauf_lesen = [&](int paar) {
    // Each pair holds the value at the first node and then the one at the second, starting with
    // word 3.
    const auto abnahme = [&](int p) { return e.gleit(3 + 2 * p) - e.gleit(4 + 2 * p); };
    // Under an even load the moment rises above the straight line by the change of shear force
    // times an eighth of the length. With length 8 and Qz going from 6 to -2 that is 1 * 8 = 8. My
    // goes with Qz, and Mz with Qy under the opposite sign.
    const float bauch = paar == 4 ? achtel * abnahme(2) : paar == 5 ? -achtel * abnahme(1) : 0;
    return Kraftverlauf{e.gleit(3 + 2 * paar), e.gleit(4 + 2 * paar), bauch};
  };
  for (int reihe = 0; reihe < 2; ++reihe) {
    // Found anew for each row, so forces share one scale and moments another.
    float groesster = 0;
    for (int paar = 3 * reihe; paar < 3 * reihe + 3; ++paar)
      for (const double ort : {0., 0.5, 1.})
        groesster = std::max(groesster, static_cast<float>(std::abs(verlauf_lesen(paar).bei(ort))));
    for (int spalte = 0; spalte < 3; ++spalte) {
      const auto& [name, paar] = reihen[reihe][spalte];
      const int links = seitenrand + spalte * (plotbreite() / 3), oben = hoehenrand + reihe * (plothoehe() / 2);
      kraftachsen_zeichnen(links, oben, name);
      // If a whole row is 0, the scale becomes 1 to avoid dividing by zero.
      kraftverlauf_zeichnen(links, oben, verlauf_lesen(paar), groesster > 0 ? groesster : 1);
    }
    // The two errors follow the twelve values. They belong to the first row, where `groesster` is
    // the largest force.
    if (reihe == 0) kraftfehler_zeichnen(e.gleit(15), e.gleit(16), groesster);
  }
}

std::vector<int> kurveneintrag(std::vector<float> x, std::vector<Kurvenwerte> liste, int y_abschnitte, int logarithmisch) {
  constexpr int x_abschnitte = 5;
  const bool einzeln = x.size() == 1;
  // A single point would give no line, so it becomes a level one from x = 0 to the point, with its
  // y value doubled below.
  if (einzeln) x.insert(x.begin(), 0.f);
  std::vector<float> alle;
  for (Kurvenwerte& k : liste) {
    if (einzeln) k.y.push_back(k.y.front());
    alle.insert(alle.end(), k.y.begin(), k.y.end());
  }
  // Needs at least one x and one curve, and each curve needs a y for every x.
  const auto [links, rechts] = std::ranges::minmax(x);
  auto [unten, oben] = std::ranges::minmax(alle);
  // Differences of up to a ten-thousandth of the values count as none, and the range is then drawn
  // out to 0: 5 to 5.0002 becomes 0 to 5.0002, and values that are all negative end at 0.
  const bool eben = oben - unten <= 1e-4f * std::max(std::abs(unten), std::abs(oben));
  if (eben) (oben < 0 ? oben : unten) = 0;
  // A logarithmic axis is dropped if its range goes below 0.
  const int achsen = (links >= 0 ? logarithmisch & 1 : 0) | (unten >= 0 ? logarithmisch & 2 : 0);

  // The reader finds these words two places further on: the number of curves is its e[2].
  // y_abschnitte must stay below 1000, or it would spill into the count for x.
  std::vector<int> eintrag = {static_cast<int>(liste.size()), 1, 1000 * x_abschnitte + y_abschnitte, achsen};
  for (const float grenze : {links, rechts, unten, oben}) eintrag.push_back(float2integer(grenze));
  for (const Kurvenwerte& k : liste) {
    const std::vector<int> titel = packname(k.titel);
    // kurven_lesen expects this order, with the length of the name as the first word of `titel`.
    eintrag.push_back(static_cast<int>(x.size()));
    eintrag.insert(eintrag.end(), titel.begin(), titel.end());
  }
  // One row for each x, which is the table form announced by the 1 in the second word.
  for (std::size_t i = 0; i < x.size(); ++i) {
    eintrag.push_back(float2integer(x[i]));
    for (const Kurvenwerte& k : liste) eintrag.push_back(float2integer(k.y[i]));
  }
  return eintrag;
}

}  // namespace korvex
