/*
 * Checks the colour legend and the labels at the extreme values by reading the drawing list
 * instead of pixels. The fixture fixes view, result key and value range, a test changes some of
 * these settings and draws, and then looks at texts, their places and the colour of the topmost
 * triangle at a point. Settings and list are global, so the list has to be emptied before each
 * further drawing within a test. The second fixture builds on the first and adds a small model
 * with known values.
 */
#include "graphics/legende.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <limits>

#include "graphics/beschriftung.h"
#include "graphics/blick.h"
#include "graphics/grundformen.h"
#include "graphics/palettentitel.h"
#include "model/einstellungen.h"
#include "model/element.h"
#include "model/knoten.h"
#include "model/topologie.h"

using namespace korvex;

namespace {

// The colour that the drawing list leaves at a point of the view: that of the last triangle over it.
Farbe farbe_bei(double x, double y) {
  Farbe farbe = weiss;
  const auto& ecken = zeichenliste().ecken;
  // Only triangles given in view coordinates count; pieces of other kinds fail the loop condition
  // at once.
  for (const Stueck& s : zeichenliste().stuecke)
    for (int i = s.anfang; s.art == DREIECKE && s.stift.raum == BILD && i < s.anfang + s.anzahl; i += 3) {
      const Ecke* e = &ecken[i];
      double seiten[3];
      for (int k = 0; k < 3; ++k) {
        const float *p = e[k].ort, *q = e[(k + 1) % 3].ort;
        // The sign tells on which side of the edge the point lies. If all three agree, the point
        // is inside, whichever way the triangle is wound; a zero, on the border, counts as inside.
        seiten[k] = (q[0] - p[0]) * (y - p[1]) - (q[1] - p[1]) * (x - p[0]);
      }
      const auto [kleinste, groesste] = std::ranges::minmax(seiten);
      if (kleinste >= 0 || groesste <= 0) farbe = e->farbe;
    }
  return farbe;
}

}  // namespace

class Legende : public ::testing::Test {
 protected:
  void SetUp() override {
    daten_initialisieren();
    parameter_initialisieren();
    zeichenliste_leeren();
    // The viewport is a square of 1000 centred on a view 800 high, hence its start at (800 - 1000)
    // / 2 = -100.
    eW_schreiben(1000), eH_schreiben(800), vX_schreiben(0), vY_schreiben(-100), vW_schreiben(1000), vH_schreiben(1000);
    Ansichtsperspektive_schreiben(1, 12);
    Ergebnis_schreiben(3), Ergebniskey_schreiben(231), Ergebniskomponente_schreiben(0);
    Ergebnisminimum_schreiben(0), Ergebnismaximum_schreiben(15);
  }
};

// The range 0 to 15 gives 15 labels from 1.0 to 15.0, each the upper limit of its band. The lower
// end of the range follows as text 15 and the name of the result as text 16.
TEST_F(Legende, colours_from_the_lowest_band_up) {
  Palette_zeichnen();
  EXPECT_EQ(farbe_bei(935, 730), blau);
  EXPECT_EQ(farbe_bei(935, 576), gruen);
  EXPECT_EQ(farbe_bei(935, 422), rot);
  EXPECT_EQ(farbe_bei(935, 418.5), schwarz) << "frame";
  EXPECT_EQ(farbe_bei(935, 410), weiss);
  const auto& texte = zeichenliste().texte;
  ASSERT_EQ(texte.size(), 17u);
  EXPECT_EQ(texte[0].text, "1.0");
  EXPECT_EQ(texte[0].ecke.farbe, weiss) << "black on blue cannot be read";
  EXPECT_EQ(texte[14].text, "15.0");
  EXPECT_EQ(texte[14].ecke.farbe, schwarz);
  EXPECT_EQ(texte[15].text, "0.0") << "where the lowest band begins";
  // y grows downwards and a text reaches 18 up from its place, so subtracting 18 gives its upper
  // edge.
  EXPECT_GT(texte[15].ecke.ort[1] - 18, 753) << "below the frame";
  EXPECT_LE(texte[15].ecke.ort[1], texte[16].ecke.ort[1] - 18) << "above the name";
}

// Digits are cut off, not rounded: 234.56 reads 234.5 and 0.56789 reads 0.567. Small values such
// as 0.05 and large ones such as 123456 change to an exponent.
TEST_F(Legende, values_as_labels) {
  const std::pair<float, const char*> faelle[] = {
      {123456, "1.23e+05"}, {0.05f, "5.0e-02"},    {234.56f, "234.5"},  {0.56789f, "0.567"}, {0, "0.0"},
      {12.3456f, "12.34"},  {-12.3456f, "-12.34"}, {1e12f, "1.00e+12"}, {72.0008f, "72.00"}, {0.1207f, "0.120"}};
  for (const auto& [wert, text] : faelle) EXPECT_EQ(palettenwert_darstellen(wert), text);
}

TEST_F(Legende, neighbours_never_read_the_same) {
  using Texte = std::vector<std::string>;
  // A logarithmic scale cannot start at 0, so the labels go down from the maximum, here by a
  // decade per band.
  EXPECT_EQ(palettenbeschriftung({.minimum = 0, .maximum = 100, .baender = 3, .logarithmisch = true}),
            (Texte{"0.1", "1.0", "10.0", "100.0"}));
  // Written singly these values would all need an exponent and look alike; the labels of one scale
  // get as many digits as their steps of 200 require.
  EXPECT_EQ(palettenbeschriftung({.minimum = 206100, .maximum = 206900, .baender = 4}),
            (Texte{"206100", "206300", "206500", "206700", "206900"}));
  EXPECT_EQ(palettenbeschriftung({.minimum = 0.9f, .maximum = 1.2f, .baender = 4}),
            (Texte{"0.900", "0.975", "1.050", "1.125", "1.200"}));
  // The exception: an empty range has nothing to tell apart, so its labels may repeat.
  EXPECT_EQ(palettenbeschriftung({.minimum = 7, .maximum = 7, .baender = 2}), (Texte{"7.0", "7.0", "7.0"}));
  // The middle of this range is about 0.00005, which is nothing beside 216 and therefore reads
  // 0.0.
  EXPECT_EQ(palettenbeschriftung({.minimum = -216.0002f, .maximum = 216.0003f, .baender = 2}), (Texte{"-216.0", "0.0", "216.0"}));
  const std::pair<float, float> bereiche[] = {{206100, 206900},    {1, 1.0001f}, {2e-7f, 2.01e-7f},
                                              {-3e12f, -2.99e12f}, {0, 1e-30f},  {-1, 1}};
  for (const auto& [minimum, maximum] : bereiche) {
    const Texte texte = palettenbeschriftung({minimum, maximum});
    EXPECT_EQ(std::ranges::adjacent_find(texte), texte.end()) << texte[0];
  }
}

TEST_F(Legende, the_column_is_as_wide_as_its_labels) {
  Ergebnisminimum_schreiben(-2.99e12f), Ergebnismaximum_schreiben(-2.98e12f);
  Palette_zeichnen();
  for (const Schriftzug& s : zeichenliste().texte)
    EXPECT_LE(s.ecke.ort[0] + static_cast<float>(schriftbreite(s.text)), 985) << s.text;
}

// An empty title stands for a key and component without a name; then the 0.0 of the lowest band is
// the last text. Key 239 keeps its German title under language 1 too.
TEST_F(Legende, titles_end_at_the_frame) {
  const struct {
    int schluessel, komponente, sprache;
    const char* titel;
  } faelle[] = {
      {231, 2, 0, "y-Verschiebung"},
      {231, 2, 1, "y-displacement"},
      {599, 0, 1, "Mises equivalent stress"},
      {619, 99, 0, ""},
      {232, 0, 0, "Geschwindigkeit"},
      {233, 1, 1, "x-acceleration"},
      {251, 5, 0, ""},
      {702, 4, 0, "Auslastungsgrad"},
      {702, 4, 1, "Degree of utilization"},
      {702, 5, 0, ""},
      {722, 0, 1, "Amplitude"},
      {752, 0, 0, "Schadenssumme"},
      {18005, 3, 1, "Sheet thickness"},
      {19011, 0, 0, ""},
      {239, 0, 1, "Optimierungsdichte"},
  };
  for (const auto& fall : faelle) {
    Ergebniskey_schreiben(fall.schluessel), Ergebniskomponente_schreiben(fall.komponente), Sprache_schreiben(fall.sprache);
    zeichenliste_leeren();
    Palette_zeichnen();
    const Schriftzug& letzter = zeichenliste().texte.back();
    if (*fall.titel == 0) {
      EXPECT_EQ(letzter.text, "0.0") << fall.schluessel;
      continue;
    }
    EXPECT_EQ(letzter.text, fall.titel);
    EXPECT_EQ(letzter.ecke.ort[0] + static_cast<float>(schriftbreite(fall.titel)) - 2, 983);
  }
}

// Below the title, which gives way. Pictures for files are drawn likewise.
TEST_F(Legende, results_that_do_not_know_the_last_change_say_so) {
  Palette_zeichnen();
  const float ende = zeichenliste().texte.back().ecke.ort[1];
  // The counter is global and is set back at the end. The checks in between are EXPECT, which
  // carry on after a failure, so that the step back is reached.
  ++modellaenderungen;
  for (const int sprache : {0, 1}) {
    Sprache_schreiben(sprache);
    zeichenliste_leeren();
    Palette_zeichnen();
    const auto& texte = zeichenliste().texte;
    EXPECT_EQ(texte.back().text, sprache ? "older than the model" : "aelter als das Modell");
    EXPECT_EQ(texte.back().ecke.ort[1], ende);
    // The note takes the place of the title, and title and bands move up by 20: the blue found at
    // 730 before is now looked for at 710.
    EXPECT_EQ(texte[texte.size() - 2].ecke.ort[1], ende - 20);
    EXPECT_EQ(farbe_bei(935, 710), blau);
  }
  --modellaenderungen;
}

// Two quadrilaterals side by side, and a hexahedron behind them; labels stay inside the view.
class Extremstellen : public Legende {
 protected:
  void SetUp() override {
    Legende::SetUp();
    // The nodes 100 to 107 are the corners of a unit cube, four at z = 0 and then four at z = 1,
    // with values from 1e10 to 8e10. Body 7 refers to them by their indices 1 to 8, not by these
    // numbers.
    for (int i = 0; i < 8; ++i) {
      const float xyz[] = {static_cast<float>(i % 4 == 1 || i % 4 == 2), static_cast<float>(i % 4 > 1),
                           static_cast<float>(i / 4)};
      *knotenprepostergebnis(knoten_schreiben(100 + i, xyz)) = static_cast<float>(i + 1) * 1e10f;
    }
    const int koerper[] = {E_HEXAEDER8, 7, 0, 8, 1, 2, 3, 4, 5, 6, 7, 8};
    elementshow_setzen(element_schreiben(koerper), 1);
    Extremstellen_kennzeichnen_schreiben(1);
    Ergebniskey_schreiben(711);
    bildschirm_zentrieren();
  }
  // Draws the labels anew and returns their texts. It also checks on every call that they lie
  // within the view and, if there are two, that they are 20 apart in height or side by side.
  std::vector<std::string> texte() {
    zeichenliste_leeren();
    Extremstellen_kennzeichnen();
    std::vector<std::string> t;
    for (const Schriftzug& s : zeichenliste().texte) {
      t.push_back(s.text);
      EXPECT_GE(s.ecke.ort[0], 0);
      EXPECT_LE(s.ecke.ort[0] + static_cast<float>(schriftbreite(s.text)), 1000);
      EXPECT_GE(s.ecke.ort[1], 18);
    }
    if (t.size() == 2) {
      const auto &minimum = zeichenliste().texte[0], &maximum = zeichenliste().texte[1];
      const auto ende = [](const Schriftzug& s) { return s.ecke.ort[0] + static_cast<float>(schriftbreite(s.text)); };
      EXPECT_TRUE(std::abs(minimum.ecke.ort[1] - maximum.ecke.ort[1]) >= 20 || ende(minimum) <= maximum.ecke.ort[0] ||
                  ende(maximum) <= minimum.ecke.ort[0])
          << "one lies over the other";
    }
    return t;
  }
};

TEST_F(Extremstellen, largest_and_smallest_value_that_can_be_seen) {
  using Texte = std::vector<std::string>;
  EXPECT_EQ(texte(), (Texte{"Minimum, Knotennummer: 100, Wert: 1.000e+010", "Maximum, Knotennummer: 107, Wert: 8.000e+010"}));
  *knotenprepostergebnis(8) = std::numeric_limits<float>::infinity();
  *knotenprepostergebnis(1) = 0;
  Sprache_schreiben(1);
  // The infinite value at node 107 is passed over, so node 106 has the maximum.
  EXPECT_EQ(texte(), (Texte{"maximum, Node nr: 106, Value: 7.000e+010"})) << "a minimum of 0 says nothing";
  Schnittflaeche_schreiben(1);
  // Parameters 1 to 3 are a point of the plane and 4 to 6 its normal: z = 0.5, facing up. The
  // nodes at z = 1 are cut away, which leaves 103 with the largest value.
  for (int i = 1; i <= 6; ++i) Schnittflaechenparameter_schreiben(i, i == 3 ? 0.5f : i == 6 ? 1 : 0);
  EXPECT_EQ(texte(), (Texte{"maximum, Node nr: 103, Value: 4.000e+010"}));
  Ergebniskey_schreiben(712);
  *elementprepostergebnis(1) = -3;
  // Key 712 takes the values of the elements. With a single element, minimum and maximum are the
  // same one and both are labelled.
  EXPECT_EQ(texte(), (Texte{"minimum, Element nr: 7, Value: -3.0", "maximum, Element nr: 7, Value: -3.0"}));
  Drehen_schreiben(1);
  EXPECT_EQ(texte(), Texte{});
}

TEST_F(Extremstellen, labels_do_not_leave_the_view) {
  for (const float alpha : {0.f, 45.f, 90.f, 180.f, 270.f})
    for (const float zoom : {0.8f, 1.f, 1.4f}) {
      // Centring comes first in each pass, so that the factor acts on the fitted zoom and does not
      // pile up over the 15 views. The checks are those inside texte(), whose result is not
      // needed.
      bildschirm_zentrieren();
      alpha_schreiben(alpha);
      zoom_schreiben(zoom * zoom_lesen());
      texte();
    }
}
