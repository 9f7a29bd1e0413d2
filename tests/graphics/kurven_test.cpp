/*
 * Builds the records from which curve diagrams and inner forces are drawn, and checks the lines
 * and texts in the drawing list. kurven_eintragen and Kraefte::eintragen write a record word by
 * word, the viewer functions draw it by its number, and the tests pick lines by pen width: 2 for
 * axes, 5 for curves, 4 for forces. Heights count from the top of the picture, so larger values
 * have smaller heights. The scenes at the end store pictures and check that texts do not overlap.
 * The record store and the drawing list are global, so both are emptied between cases.
 */
#include "graphics/kurven.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <random>
#include <string>

#include "graphics/ansichtsbild.h"
#include "graphics/beschriftung.h"
#include "graphics/blick.h"
#include "graphics/listenbild.h"
#include "model/element.h"
#include "model/knoten.h"
#include "model/topologie.h"

namespace korvex {
namespace {

struct Kurve {
  std::string name;
  std::vector<float> y;
};

// A record as the dialogs write it; x counts from 0.
void kurven_eintragen(const std::vector<Kurve>& kurven, int intervalle = 0, int logarithmisch = 0, int art = 1) {
  float xmax = 0, ymin = std::numeric_limits<float>::infinity(), ymax = -ymin;
  for (const Kurve& k : kurven)
    for (const float y : k.y) {
      // Inside the loop over the values, so that an empty curve never reaches size() - 1, which
      // would wrap round to a huge number.
      xmax = std::max(xmax, static_cast<float>(k.y.size() - 1));
      ymin = std::min(ymin, y), ymax = std::max(ymax, y);
    }
  // The key 0 appends a word to the record that was begun last; a key such as 70105 begins a new
  // one.
  const auto eintragen = [](int wort) { prepost_eintrag(0, wort); };
  const auto gleit = [&](float wert) { eintragen(float2integer(wert)); };
  prepost_eintrag(70105, 0);
  for (const int wort : {static_cast<int>(kurven.size()), art, intervalle, logarithmisch}) eintragen(wort);
  for (const float wert : {0.f, xmax, ymin, ymax}) gleit(wert);
  for (const Kurve& k : kurven) {
    eintragen(static_cast<int>(k.y.size()));
    for (const int wort : packname(k.name)) eintragen(wort);
  }
  // The table has a row for each x up to the longest curve, so shorter curves are filled up with
  // 0. The number of points in the head tells which values count.
  const auto wert = [](const Kurve& k, std::size_t i) { return i < k.y.size() ? k.y[i] : 0; };
  for (std::size_t i = 0; art == 1 && i <= static_cast<std::size_t>(xmax); ++i) {
    gleit(static_cast<float>(i));
    for (const Kurve& k : kurven) gleit(wert(k, i));
  }
  for (const Kurve& k : kurven)
    for (std::size_t i = 0; art == 2 && i < k.y.size(); ++i) gleit(static_cast<float>(i)), gleit(k.y[i]);
}

class Kurven : public ::testing::Test {
 protected:
  void SetUp() override {
    daten_initialisieren();
    parameter_initialisieren();
    prepost_definieren();
    eW_schreiben(1000), eH_schreiben(800);
    zeichenliste_leeren();
  }
  // Corners of the lines of this width, in drawing order.
  std::vector<Ecke> linienecken(float breite) const {
    // Corners come in pairs, one pair for each line: 0 and 1 are the first line, 2 and 3 the
    // second.
    std::vector<Ecke> ecken;
    for (const Stueck& s : zeichenliste().stuecke)
      if (s.art == LINIEN && s.stift.breite == breite)
        for (int i = s.anfang; i < s.anfang + s.anzahl; ++i) ecken.push_back(zeichenliste().ecken[i]);
    return ecken;
  }
  // Exactly once: a text drawn twice fails as well.
  bool hat_text(std::string_view text) const { return std::ranges::count(zeichenliste().texte, text, &Schriftzug::text) == 1; }
};

TEST_F(Kurven, the_x_axis_stands_at_zero) {
  const struct {
    std::vector<float> y;
    int logarithmisch;
    float hoehe;
  } faelle[] = {{{-2, 6}, 0, 550}, {{1, 6}, 0, 700}, {{-6, -1}, 0, 100}, {{5, 5}, 0, 700}, {{1, 900}, 2, 700}};
  // The diagram reaches from height 100 at the top to 700 at the bottom. For -2 to 6 zero lies at
  // 100 + 600 * 6 / 8 = 550. If zero is outside the range the axis goes to the nearer edge; a
  // logarithmic diagram has it at the bottom. The axis ends at 870, 20 beyond the curves.
  for (const auto& fall : faelle) {
    prepost_schliessen();
    zeichenliste_leeren();
    kurven_eintragen({{"v", fall.y}}, 0, fall.logarithmisch);
    viewer_info_funktionsverlaeufe(1);
    const std::vector<Ecke> ecken = linienecken(2);
    EXPECT_TRUE(std::ranges::any_of(ecken, [&](const Ecke& e) { return e.ort[0] == 870 && e.ort[1] == fall.hoehe; }))
        << fall.hoehe;
  }
}

TEST_F(Kurven, logarithmic_axis_ends_at_the_power_of_ten_that_reaches_the_largest_value) {
  const struct {
    float groesster;
    // The upper end is the next power of ten, 1000 for 900, and the lower end lies three powers
    // below. A tiny excess is ignored: 100.05 still ends at 100, but 100.2 needs 1000.
    const char *unten, *oben;
  } faelle[] = {{900, "1.0e0", "1.0e3"}, {100.05f, "1.0e-1", "1.0e2"}, {100.2f, "1.0e0", "1.0e3"}, {3e13f, "1.0e11", "1.0e14"}};
  for (const auto& fall : faelle) {
    prepost_schliessen();
    zeichenliste_leeren();
    kurven_eintragen({{"N", {0, fall.groesster}}}, 5003, 2);
    viewer_info_funktionsverlaeufe(1);
    EXPECT_TRUE(hat_text(fall.unten) && hat_text(fall.oben)) << fall.groesster;
    // Zero has no logarithm; the curve must start at the lower edge instead of leaving the
    // diagram.
    EXPECT_EQ(linienecken(5)[0].ort[1], 700) << "0 lies on the bottom edge";
  }
}

TEST_F(Kurven, both_layouts_and_curves_of_different_length) {
  const std::vector<Kurve> kurven = {{"lang", {0, 1, 2, 4}}, {"kurz", {4, 0}}};
  std::vector<Ecke> erste;
  for (const int art : {1, 2}) {
    prepost_schliessen();
    zeichenliste_leeren();
    kurven_eintragen(kurven, 0, 0, art);
    viewer_info_funktionsverlaeufe(1);
    const std::vector<Ecke> ecken = linienecken(5);
    ASSERT_EQ(ecken.size(), 2u * (3 + 1 + 2)) << "four lines, and one beside each name";
    // x from 0 to 3 is spread over 150 to 850, and corner 5 ends the third line at x = 3 with the
    // largest value, 4, at the top. The short curve has one line only, so the zeros that fill up
    // the table are not drawn.
    EXPECT_EQ(ecken[0].ort[0], 150);
    EXPECT_EQ(ecken[5].ort[0], 850);
    EXPECT_EQ(ecken[5].ort[1], 100);
    EXPECT_EQ(ecken[5].farbe, rot);
    EXPECT_EQ(ecken[6].farbe, blau);
    // The first pass keeps its corners, and the second layout must give exactly the same.
    if (art == 1) erste = ecken;
    EXPECT_EQ(ecken, erste);
  }
}

TEST_F(Kurven, without_values_there_is_a_message_instead) {
  // Such a record still has a head and one table row, but zero points.
  kurven_eintragen({{"leer", {}}});
  viewer_info_funktionsverlaeufe(1);
  EXPECT_TRUE(hat_text("es stehen keine Daten zur Verfuegung!!"));
  EXPECT_EQ(zeichenliste().texte.size(), 1u);
}

// Shortened at every length, and with arbitrary words: nothing is read beyond the record.
TEST_F(Kurven, broken_records) {
  kurven_eintragen({{"eine", {0, 1, 2, 4}}, {"andere", {4, 0}}}, 3004, 1);
  // Word 0 is the key and word 1 the number of words after it, so the whole record is that number
  // plus 2.
  const std::vector<int> ganz(prepost_lesen(1), prepost_lesen(1) + prepost_lesen(1)[1] + 2);
  std::mt19937 zufall(1);
  for (int versuch = 0; versuch < 2000; ++versuch) {
    prepost_schliessen();
    prepost_eintrag(70105, 0);
    // The first attempts cut the record at each length in turn, the later ones keep its full
    // length. From attempt 100 on, about one word in eight is replaced by a random one, so counts,
    // names and limits can be wrong in any combination.
    const std::size_t laenge = versuch < static_cast<int>(ganz.size()) ? static_cast<std::size_t>(versuch) : ganz.size();
    for (std::size_t i = 2; i < laenge; ++i)
      prepost_eintrag(0, zufall() % 8 || versuch < 100 ? ganz[i] : static_cast<int>(zufall()));
    zeichenliste_leeren();
    viewer_info_funktionsverlaeufe(1);
    // This function expects another kind of record and has to cope with this one too.
    info_innere_kraefte(1);
  }
}

class Kraefte : public Kurven {
 protected:
  void SetUp() override {
    Kurven::SetUp();
    // A beam of length 1 along x. Its two nodes are written while the array is filled, so they
    // exist before element_schreiben refers to them.
    const float a[] = {0, 0, 0}, b[] = {1, 0, 0};
    const int balken[] = {E_BALKEN, 1, 0, 2, knoten_schreiben(1, a), knoten_schreiben(2, b)};
    element_schreiben(balken);
  }

 public:
  // The element number comes first, then twelve values: six forces, each with one value for either
  // end. Two more may follow for the possible errors. Static and public, because the scenes use it
  // without the fixture.
  static void eintragen(const std::vector<float>& werte) {
    prepost_eintrag(70100, 0);
    prepost_eintrag(0, 1);
    for (const float w : werte) prepost_eintrag(0, float2integer(w));
  }
};

TEST_F(Kraefte, equal_forces_at_both_ends) {
  eintragen({10, 10, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0});
  info_innere_kraefte(1);
  // The second axis line runs from 150 to 360 at height 250. The force line lies level at 200, 50
  // above it, since both ends have the same value.
  const std::vector<Ecke> achsen = linienecken(2), verlaeufe = linienecken(4);
  EXPECT_EQ(achsen[2].ort[0], 150);
  EXPECT_EQ(achsen[3].ort[0], 360);
  EXPECT_EQ(achsen[3].ort[1], 250);
  EXPECT_EQ(verlaeufe[0].ort[1], 200);
  EXPECT_EQ(verlaeufe[1].ort[1], 200);
  // Six diagrams with two axis names each. Equal values at both ends are written once, and the
  // forces that are zero get no number.
  EXPECT_EQ(zeichenliste().texte.size(), 6 * 2 + 1u) << "axis names, and one value";
  EXPECT_TRUE(hat_text("10.0"));
}

// Only where it matters beside the largest force.
TEST_F(Kraefte, error_of_the_shear_forces) {
  // The largest force is 5000. An error of 200 is 4 percent and stays unmentioned, 300 is 6
  // percent and is reported.
  for (const float fehler : {0.f, 200.f, 300.f}) {
    prepost_schliessen();
    zeichenliste_leeren();
    eintragen({0, 0, 5000, 5000, 0, 0, 0, 0, 0, 0, 0, 0, 20, fehler});
    info_innere_kraefte(1);
    EXPECT_EQ(hat_text("Moegliche Fehler: N 20.0, Qy und Qz 300.0"), fehler > 250) << fehler;
  }
}

// The model and its colour scale show faintly behind the diagram.
TEST_F(Kraefte, diagrams_lie_over_a_veil) {
  kurven_eintragen({{"v", {1, 2}}});
  eintragen({10, 10, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0});
  // The curves were written first and are record 1, the forces are record 2.
  for (const auto& [zeichnen, eintrag] : {std::pair(&viewer_info_funktionsverlaeufe, 1), {&info_innere_kraefte, 2}}) {
    zeichenliste_leeren();
    zeichnen(eintrag);
    // The veil has to be the first piece in the list, since what is drawn after it lies on top.
    // Two triangles, six corners, cover the whole picture.
    const Stueck& schleier = zeichenliste().stuecke.front();
    EXPECT_TRUE(schleier.art == DREIECKE && schleier.stift.gemischt && schleier.stift.raum == BILD);
    const auto ecken = std::span(zeichenliste().ecken).subspan(schleier.anfang, 6);
    for (const auto& [rand_x, rand_y] : {std::pair(0, 0), {1000, 0}, {1000, 800}, {0, 800}})
      EXPECT_TRUE(std::ranges::any_of(
          ecken, [&](const Ecke& x) { return x.ort[0] == rand_x && x.ort[1] == rand_y && x.farbe.a > 200 && x.farbe.a < 255; }));
  }
  bildkopie = true;  // a report shows the curve alone
  zeichenliste_leeren();
  viewer_info_funktionsverlaeufe(1);
  // The switch is global and must go back, or later diagrams would be drawn for a report too.
  bildkopie = false;
  EXPECT_EQ(zeichenliste().ecken.front().farbe, weiss);
}

// What stands in the pictures is looked at; here no two texts may cover one another.
void texte_pruefen(int breite) {
  const auto& texte = zeichenliste().texte;
  for (std::size_t i = 0; i < texte.size(); ++i) {
    EXPECT_GE(texte[i].ecke.ort[0], 0) << texte[i].text;
    EXPECT_LE(texte[i].ecke.ort[0] + static_cast<float>(schriftbreite(texte[i].text)), breite) << texte[i].text;
    for (std::size_t k = 0; k < i; ++k) {
      // Two texts are apart if one ends before the other begins, or if their heights differ by at
      // least 16 pixels. The width comes from schriftbreite, as the position marks the left end.
      const float *a = texte[i].ecke.ort, *b = texte[k].ecke.ort;
      const bool nebeneinander = a[0] >= b[0] + static_cast<float>(schriftbreite(texte[k].text)) ||
                                 b[0] >= a[0] + static_cast<float>(schriftbreite(texte[i].text));
      EXPECT_TRUE(nebeneinander || std::abs(a[1] - b[1]) >= 16) << texte[i].text << " and " << texte[k].text;
    }
  }
}

TEST(Kurvenszenen, curves) {
  // Seven sine curves with long names: curve k has k times the frequency and 1/k of the height, so
  // many lines cross and the names need much room.
  const auto sieben = [] {
    std::vector<Kurve> kurven;
    for (int k = 1; k <= 7; ++k) {
      kurven.push_back({"Knoten " + std::to_string(4710 + k) + ": Mises-Spannung", {}});
      for (int i = 0; i <= 50; ++i)
        kurven.back().y.push_back(123456 * std::sin(0.1f * static_cast<float>(i * k)) / static_cast<float>(k));
    }
    kurven_eintragen(kurven, 10010);
  };
  const struct {
    const char* name;
    void (*eintragen)();
  } szenen[] = {{"kurven_sieben", sieben},
                {"kurven_konstant",
                 [] {
                   kurven_eintragen({{"E-Modul", {210000, 210000, 210000}}});
                 }},
                {"kurven_logarithmisch", [] {
                   kurven_eintragen({{"Kollektiv", {2e6f, 1e5f, 3e3f, 20, 0}}}, 4008, 2);
                 }}};
  for (const auto& szene : szenen)
    for (const auto& [breite, hoehe] : {std::pair(1000, 800), {800, 1001}}) {
      liste_aufnehmen((std::string(szene.name) + (breite < hoehe ? "_hoch" : "")).c_str(),
                      [&] {
                        // There is no fixture here, so the scene sets up the record store itself;
                        // its record is then number 1.
                        prepost_definieren();
                        szene.eintragen();
                        viewer_info_funktionsverlaeufe(1);
                      },
                      breite, hoehe);
      // The drawing list still holds the scene just taken, so its texts can be checked here.
      texte_pruefen(breite);
    }
}

TEST(Kurvenszenen, inner_forces) {
  // Ordinary values, very large beside very small ones, opposite signs at the two ends, possible
  // errors in two extra values, and no force at all.
  const std::vector<float> faelle[] = {{1200, 1200, -35.5f, -35.5f, 120, -80, 15000, 15000, -2500, 7800, 0, 910},
                                       {-123456, -98765, 1, 999, 3, -3, 1e-5f, 2e-5f, 1e-5f, 1e-5f, 0, 0},
                                       {0, 0, 0, 0, 60, -60, 0, 0, -5, -5, 0, 0},
                                       {0, 0, -7117, -7117, 0, 0, 0, 0, 0, 0, -1.682e6f, -1.468e6f, 717, 19240},
                                       std::vector<float>(12)};
  for (const auto& werte : faelle)
    for (const auto& [breite, hoehe] : {std::pair(1000, 800), {800, 1001}}) {
      // Each case gets its own picture name from its values. The length is tested first, because
      // the case with 14 values also starts with zeros and would otherwise be called kraefte_null.
      // A new case needs a mark of its own here.
      const std::string name = std::string(werte.size() > 12 ? "kraefte_kurzer_balken"
                                           : werte[0] > 0    ? "kraefte"
                                           : werte[0] < 0    ? "kraefte_breit"
                                           : werte[4] > 0    ? "kraefte_gewicht"
                                                             : "kraefte_null") +
                               (breite < hoehe ? "_hoch" : "");
      liste_aufnehmen(
          name.c_str(),
          [&] {
            const float a[] = {0, 0, 0}, b[] = {1, 0, 0};
            const int balken[] = {E_BALKEN, 1, 0, 2, knoten_schreiben(1, a), knoten_schreiben(2, b)};
            element_schreiben(balken);
            // The view is centred once the beam is there, because it is the model behind the
            // diagrams.
            bildschirm_zentrieren();
            prepost_definieren();
            Kraefte::eintragen(werte);
            info_innere_kraefte(1);
          },
          breite, hoehe);
      texte_pruefen(breite);
    }
}

}  // namespace
}  // namespace korvex
