/*
 * Draws what explains a coloured result: the legend with the bounds of its bands, the axis cross,
 * and the marks at the largest and smallest value. For the legend the bounds become texts first,
 * since the widest text sets the width of the boxes. For the marks the elements are searched in
 * parallel, the places found are projected into the picture, and the labels are moved apart before
 * anything is drawn. Labels and legend are tied by legendenplatz, which tells how much of the
 * right edge a label must leave free.
 */
#include "graphics/legende.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "graphics/beschriftung.h"
#include "graphics/blick.h"
#include "graphics/grundformen.h"
#include "graphics/palettentitel.h"
#include "graphics/schnittebene.h"
#include "model/einstellungen.h"
#include "model/element.h"
#include "model/knoten.h"
#include "platform/faeden.h"
#include "results/attribute.h"
#include "results/ergebnisanzeige.h"

namespace korvex {

namespace {

// Points. The legend stands in the lower right corner, its smallest value and its name below it.
constexpr int legendenrand = 20, legendenfuss = 30 + glyphenhoehe, rahmenstaerke = 3, kastenhoehe = 22,
              kleinste_kastenbreite = 90, einzug = 5;
constexpr int letzte_luecke = 2;  // behind a text's last character

// The corners pass through doubles because braces do not allow an int variable to narrow to
// double.
void rechteck(int links, int unten, int rechts, int oben) {
  const double l = links, u = unten, r = rechts, o = oben;
  viereck({l, u, 0}, {r, u, 0}, {r, o, 0}, {l, o, 0});
}

// A carrier of 0 means that nothing was found, as elements and nodes count from 1.
struct Extremwert {
  float wert;
  int traeger = 0;  // node or element
};
// The infinities let the first finite value become both maximum and minimum. As beachten skips
// values that are not finite, an Extreme that found nothing can be merged without effect.
struct Extreme {
  Extremwert maximum{-std::numeric_limits<float>::infinity()}, minimum{std::numeric_limits<float>::infinity()};
  void beachten(float wert, int traeger) {  // of equal values the first one counts
    if (!std::isfinite(wert)) return;
    if (wert > maximum.wert) maximum = {wert, traeger};
    if (wert < minimum.wert) minimum = {wert, traeger};
  }
};

// Only the nodes count that the cutting plane leaves.
void element_durchsuchen(int element, const Schnittebene& ebene, bool elementweise, Extreme& extreme) {
  if (elementshow_lesen(element) != 1) return;
  const int* knoten = elementknoten_lesen(element);
  for (int i = 1; i <= knoten[0]; ++i) {
    if (ueberstand(ebene, knotenkoordinaten(knoten[i])) > 0) continue;
    // An element has one value, so it counts once, as soon as one of its nodes is left by the
    // plane. Node values go on through all nodes; a node shared by several elements is met again,
    // which changes nothing.
    if (elementweise) return extreme.beachten(*elementprepostergebnis(element), element);
    extreme.beachten(*knotenprepostergebnis(knoten[i]), knoten[i]);
  }
}

Extreme extreme_suchen(bool elementweise) {
  constexpr int elemente_je_stueck = 20000;
  const Schnittebene ebene = schnittebene_lesen();
  // One slot per piece, so the threads share no result and need no lock. 45000 elements give 3
  // slots for the pieces from 1, 20001 and 40001; with exactly 40000 the third slot stays empty
  // and is ignored.
  std::vector<Extreme> stuecke(static_cast<std::size_t>(element_anzahl() / elemente_je_stueck + 1));
  parallel_schleife(1, element_anzahl(), elemente_je_stueck, [&](long long von, long long bis) {
    Extreme& stueck = stuecke[(von - 1) / elemente_je_stueck];
    for (int e = static_cast<int>(von); e <= bis; ++e) element_durchsuchen(e, ebene, elementweise, stueck);
  });
  // Merged in the order of the elements, not in that of the threads' finishing, so among equal
  // values the first one wins in every run.
  Extreme alle;
  for (const Extreme& stueck : stuecke)
    for (const Extremwert& e : {stueck.maximum, stueck.minimum}) alle.beachten(e.wert, e.traeger);
  return alle;
}

// An extreme value of exactly 0 is not marked either.
bool sichtbar(const Extremwert& stelle) { return stelle.traeger && stelle.wert != 0; }

struct Beschriftung {
  double x = 0, y = 0;
  std::string text = {};  // empty: none
};

// Above the place in the picture, but inside the view and not over the legend.
Beschriftung beschriften(const Extremwert& stelle, bool elementweise, const char* muster) {
  constexpr int abstand = 8;
  if (!sichtbar(stelle)) return {};
  Transformationsmatrix blick;
  transformationsmatrix_berechnen(blick);
  const Vektor auge = augpunkt(blick, elementweise ? info_elementmittelpunkt(stelle.traeger) : ort(stelle.traeger)),
               bild = bildpunkt(blick, auge);
  // The eye looks along negative z: a place nearer than the near plane, or behind the eye, could
  // still land inside the picture when projected. Without a text the place itself is still drawn
  // by extremstelle_zeichnen.
  if (auge.z > -blick.nah || bild.x < 0 || bild.x > eW_lesen() || bild.y < 0 || bild.y > eH_lesen()) return {};
  const int nummer = elementweise ? elementnummer_lesen(stelle.traeger) : knotennummer_lesen(stelle.traeger);
  const std::string text = formatiert(muster, nummer, zahltext(stelle.wert));
  // The right limit for the end of the text. A view 1000 wide with a legend leaves 1000 - 5 - 113
  // = 882, so a text 200 wide starts at 682 at the latest. If it does not fit at all, the left
  // edge wins.
  const double ende = eW_lesen() - einzug - legendenplatz();
  return {std::max(std::min(bild.x, ende - schriftbreite(text)), 1. * einzug), std::max(bild.y - abstand, 1. * glyphenhoehe),
          text};
}

// A line below the other one where they touch; above it at the lower edge.
void ausweichen(Beschriftung& b, const Beschriftung& andere) {
  // Two labels are apart if they differ by a full glyph height, or if one starts where the other
  // has ended.
  const bool getrennt = std::abs(b.y - andere.y) >= glyphenhoehe || b.x >= andere.x + schriftbreite(andere.text) ||
                        andere.x >= b.x + schriftbreite(b.text);
  if (!getrennt) b.y = andere.y + (andere.y + glyphenhoehe < eH_lesen() ? glyphenhoehe : -glyphenhoehe);
}

void extremstelle_zeichnen(const Extremwert& stelle, bool elementweise, Farbe farbe, const Beschriftung& beschriftung) {
  if (!sichtbar(stelle)) return;
  stift({.farbe = farbe, .tiefe = IMMER});
  if (elementweise)
    info_element(elementtyp_lesen(stelle.traeger), elementknoten_lesen(stelle.traeger));
  else
    punkt(ort(stelle.traeger));
  if (!beschriftung.text.empty()) bildtext(beschriftung.x, beschriftung.y, beschriftung.text);
}

// Numbers with as many digits before the point get as many behind it: 0.230 between 0.201 and 0.258.
void dezimalen_angleichen(std::vector<std::string>& texte) {
  // The sign does not count, so "-1.5" and "2.25" belong together and the first becomes "-1.50".
  // Texts without a point, with an exponent, or "0.0" give 0 and are never padded.
  const auto stellen = [](const std::string& text) {  // before the point; 0 = left as it is
    const std::size_t punkt = text.find('.');
    return punkt == std::string::npos || text.find('e') != std::string::npos || text == "0.0" ? 0 : punkt - (text[0] == '-');
  };
  // Includes the point itself, which cancels out as only differences are used. It is asked only
  // after stellen has shown that both texts have a point.
  const auto dezimalen = [](const std::string& text) { return text.size() - text.find('.'); };
  for (std::string& text : texte)
    for (const std::string& anderer : texte)
      if (stellen(text) > 0 && stellen(text) == stellen(anderer) && dezimalen(text) < dezimalen(anderer))
        text.append(dezimalen(anderer) - dezimalen(text), '0');
}

}  // namespace

int legendenplatz() { return Ergebnis_lesen() & LEGENDE ? kleinste_kastenbreite + legendenrand + rahmenstaerke : 0; }

// Digits are cut, not rounded.
std::string palettenwert_darstellen(float wert) {
  std::string text = exponent_kuerzen(zahltext(wert));
  // Without a point find gives npos, and adding 1 wraps to 0; the test for 0 below relies on this.
  const std::size_t anfang = text.find('.') + 1, e = text.find('e'), ende = std::min(e, text.size());
  const float betrag = std::abs(wert);
  // Two digits before an exponent or from 10 to below 100, one from 100 on, otherwise three:
  // 12.345 becomes 12.34, 123.456 becomes 123.4 and 0.2589 becomes 0.258.
  const std::size_t stellen = e < text.size() || (betrag >= 10 && betrag < 100) ? 2 : betrag >= 100 ? 1 : 3;
  if (anfang == 0) return text;
  // Only the digits between are removed, so an exponent behind them survives.
  if (ende > anfang + stellen) text.erase(anfang + stellen, ende - anfang - stellen);
  return text;
}

std::vector<std::string> palettenbeschriftung(const Farbskala& skala) {
  constexpr double rundung = 1e-5;  // of the whole scale: a bound at 0 is 0
  std::vector<double> werte;
  // Bounds, not bands: there is one text more than bands, which Palette_zeichnen relies on.
  for (int grenze = 0; grenze <= skala.baender; ++grenze) {
    const double wert = skalenwert(skala, static_cast<float>(grenze));
    // On a scale from -1 to 1 anything closer to 0 than 0.00002 is a rounding residue and becomes
    // 0. A logarithmic scale is left out, since small bounds are real values there. The cast keeps
    // the difference of two large floats from overflowing.
    const bool null = !skala.logarithmisch && std::abs(wert) < rundung * (static_cast<double>(skala.maximum) - skala.minimum);
    werte.push_back(null ? 0 : wert);
  }
  std::vector<std::string> texte = wertbeschriftung(werte, palettenwert_darstellen);
  dezimalen_angleichen(texte);
  return texte;
}

void Palette_zeichnen() {
  const Farbskala skala = farbskala_lesen();
  const std::vector<std::string> texte = palettenbeschriftung(skala);
  int breite = kleinste_kastenbreite;
  for (const std::string& text : texte) breite = std::max(breite, schriftbreite(text) + 2 * einzug);

  // The result is out of date if the model has changed since; attributes are exempt. The note
  // takes the lowest line, so the legend and its title move up by one glyph height.
  const bool veraltet = modellaenderungen != aenderungen_im_ergebnis && !attributnummer(Ergebniskey_lesen());
  const int unterkante = eH_lesen() - (veraltet ? glyphenhoehe : 0), fuss = unterkante - legendenfuss;
  const int rechts = eW_lesen() - legendenrand, links = rechts - breite;
  stift({.tiefe = IMMER, .raum = BILD});
  // The frame is one larger rectangle drawn first; the boxes cover all but a rim of 3 points, so
  // the order matters.
  rechteck(links - rahmenstaerke, fuss + rahmenstaerke, rechts + rahmenstaerke,
           fuss - skala.baender * kastenhoehe - rahmenstaerke);
  // y grows downwards, so the bands are stacked from the smallest value up: with the foot at 700,
  // band 0 fills 700 to 678 and band 1 starts at 678.
  for (int band = 0, unten = fuss; band < skala.baender; ++band, unten -= kastenhoehe) {
    stift().farbe = bandfarbe(skala, band);
    rechteck(links, unten, rechts, unten - kastenhoehe);
    // Each box carries the upper bound of its band; the lowest bound, texte[0], has no box and
    // stands below them.
    schrift({1. * links + einzug, 1. * unten, 0}, texte[band + 1], lesbar_auf(stift().farbe));
  }
  bildtext(links + einzug, fuss + kastenhoehe, texte[0]);
  const auto unterschrift = [&](std::string_view text, int y) {
    // Ends flush with the frame, the gap behind the last character being added back. A title wider
    // than the view starts at the left edge instead.
    bildtext(std::max(rechts + rahmenstaerke + letzte_luecke - schriftbreite(text), einzug), y - einzug, text);
  };
  unterschrift(anzeigetitel(), unterkante);
  if (veraltet) unterschrift(Sprache_lesen() == 1 ? "older than the model" : "aelter als das Modell", eH_lesen());
}

void Koordinatensystem_zeichnen() {
  const struct {
    Vektor spitze;
    Farbe farbe;
    const char* name;
  } achsen[] = {{{1, 0, 0}, gruen, "x"}, {{0, 1, 0}, rot, "y"}, {{0, 0, 1}, blau, "z"}};
  const double breite = eW_lesen(), hoehe = eH_lesen();
  // The length falls as the longer side of the view grows: 2.5 at a width of 1000, 1.25 at 2000,
  // before the factor for the angle of view.
  const double laenge = (breite > hoehe ? 2500 / breite : 2000 / hoehe) * blickwinkel_beruecksichtigen();
  for (const auto& achse : achsen) {
    stift({.farbe = achse.farbe, .breite = 5, .tiefe = IMMER, .raum = ACHSENKREUZ});
    pfeil_zeichnen({0, 0, 0}, laenge * achse.spitze);
    schrift(laenge * achse.spitze, achse.name, schriftfarbe());
  }
}

void Extremstellen_kennzeichnen() {
  // Indexed by language, then node or element, then maximum or minimum. Each pattern takes the
  // number first and the value as text second, as beschriften passes them.
  constexpr const char* muster[2][2][2] = {{{"Maximum, Knotennummer: %i, Wert: %s", "Minimum, Knotennummer: %i, Wert: %s"},
                                            {"Maximum, Elementnummer: %i, Wert: %s", "Minimum, Elementnummer: %i, Wert: %s"}},
                                           {{"maximum, Node nr: %i, Value: %s", "minimum, Node: %i, Value: %s"},
                                            {"maximum, Element nr: %i, Value: %s", "minimum, Element nr: %i, Value: %s"}}};
  // Leaves before the search through all elements, so none takes place while the view is being
  // turned.
  if (!Ergebnis_lesen() || !Extremstellen_kennzeichnen_lesen() || Drehen_lesen()) return;
  const bool elementweise = elementweises_ergebnis(Ergebniskey_lesen());
  const Extreme extreme = extreme_suchen(elementweise);
  const auto& texte = muster[Sprache_lesen() == 1][elementweise];
  const Beschriftung maximum = beschriften(extreme.maximum, elementweise, texte[0]);
  Beschriftung minimum = beschriften(extreme.minimum, elementweise, texte[1]);
  // Both labels must be placed by now; only that of the minimum gives way.
  ausweichen(minimum, maximum);
  extremstelle_zeichnen(extreme.minimum, elementweise, farbton(0.5f, 0.5f, 0), minimum);
  extremstelle_zeichnen(extreme.maximum, elementweise, farbton(0.5f, 0.5f, 0.5f), maximum);  // last: it lies on top
}

}  // namespace korvex
