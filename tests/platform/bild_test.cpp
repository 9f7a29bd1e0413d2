/*
 * Draws into small pictures in memory and compares points, areas and bounding boxes with values
 * worked out by hand. Most drawing tests repeat at several scales: calls and bild_farbe use
 * unscaled coordinates, while rgb holds the scaled pixels, so the expected values stay the same.
 * The tests of text measure widths first and then hold the drawn letters against them.
 */
#include "platform/bild.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <fstream>
#include <random>

#include "platform/schrift.h"

namespace korvex {
namespace {

Bild leeres_bild(int breite, int hoehe, int massstab = 1) {
  Bild b;
  bild_groesse(b, breite, hoehe, massstab);
  return b;
}

// The picture as text: "#" for every point that is not 0.
std::string punkte(const Bild& b) {
  std::string text;
  for (int y = 0; y < b.hoehe; ++y) {
    for (int x = 0; x < b.breite; ++x) text += bild_farbe(b, x, y) ? '#' : '.';
    text += '\n';
  }
  return text;
}

TEST(Bild, LinienOhneEndpunkt) {
  // The start is drawn and the end is not: from x = 4 to 0 the points 4, 3, 2 and 1 are set. A
  // line whose ends coincide therefore draws nothing.
  struct {
    int x0, y0, x1, y1, dicke;
    const char* bild;
  } faelle[] = {
      {0, 0, 4, 0, 1, "####..\n......\n......\n"},   {4, 1, 0, 1, 1, "......\n.####.\n......\n"},
      {2, 0, 2, 2, 1, "..#...\n..#...\n......\n"},   {2, 2, 2, 0, 1, "......\n..#...\n..#...\n"},
      {1, 1, 3, 1, 2, "###...\n###...\n......\n"},  // a brush of two points that lies to the left and above
      {3, 1, 3, 1, 1, "......\n......\n......\n"},   {-5, 0, 99, 0, 1, "######\n......\n......\n"},
      {0, -1, 6, -1, 1, "......\n......\n......\n"},
  };
  for (const auto& f : faelle) {
    for (const int massstab : {1, 2, 3}) {
      Bild b = leeres_bild(6, 3, massstab);
      bild_linie(b, f.x0, f.y0, f.x1, f.y1, f.dicke, 1);
      EXPECT_EQ(punkte(b), f.bild) << f.x0 << "," << f.y0 << " scale " << massstab;
    }
  }
}

TEST(Bild, SchraegeLinienUndFlaechenHabenIhreGroesse) {
  // What a shape covers, summed over its mixed edge pixels, is its area.
  const auto flaeche = [](const Bild& b) {
    double summe = 0;
    // The shapes are white on 0, so the lowest byte of a pixel is its coverage from 0 to 255.
    // Dividing by the square of the scale turns pixels back into unscaled area.
    for (const std::uint32_t p : b.rgb) summe += (p & 0xFF) / 255.;
    return summe / (b.massstab * b.massstab);
  };
  for (const int massstab : {1, 2}) {
    Bild b = leeres_bild(60, 60, massstab);
    bild_pfad(b, 5, 5, {0xFFFFFF, 0, "O20 20 15"});
    EXPECT_NEAR(flaeche(b), 3.14159 * 15 * 15, 8);
    b = leeres_bild(60, 60, massstab);
    bild_pfad(b, 0, 0, {0xFFFFFF, 0, "M10 10 L40 10 L10 50 Z"});
    EXPECT_NEAR(flaeche(b), 600, 3);
    b = leeres_bild(60, 60, massstab);
    // The steps of 30 and 40 give the length 50; the round ends of radius 2 add one full circle, 4
    // pi, to 200.
    bild_pfad(b, 0, 0, {0xFFFFFF, 4, "M10 10 L40 50"});  // 50 long with two half circles
    EXPECT_NEAR(flaeche(b), 50 * 4 + 3.14159 * 4, 3);
    b = leeres_bild(60, 60, massstab);
    // Angles run from the right over the top to the left, since (20, 20) is covered and its mirror
    // image (40, 20) is not. A quarter of radius 20 has the area 100 pi.
    bild_bogen(b, 30, 30, 20, 90, 180, 0, 0xFFFFFF);  // a quarter, at the top left
    EXPECT_NEAR(flaeche(b), 3.14159 * 100, 4);
    EXPECT_EQ(bild_farbe(b, 20, 20), 0xFFFFFFu);
    EXPECT_EQ(bild_farbe(b, 40, 20), 0u);
  }
}

TEST(Bild, NichtsAusserhalbDesAusschnitts) {
  Bild b = leeres_bild(40, 30, 2);
  const Rechteck innen{10, 8, 15, 12};
  std::mt19937 zufall(3);
  // From -40 to 79, so shapes begin and end beyond each edge of the 40 x 30 picture, and widths
  // and heights also come out negative.
  const auto wert = [&] { return static_cast<int>(zufall() % 120) - 40; };
  const Bild quelle = [] {
    Bild q = leeres_bild(30, 30, 2);
    // No point of the source is 0, or a copy that strays outside would go unnoticed.
    bild_fuellen(q, {0, 0, 30, 30}, 0x777777);
    return q;
  }();
  b.ausschnitt = innen;
  for (int i = 0; i < 3000; ++i) {
    bild_fuellen(b, {wert(), wert(), wert(), wert()}, 0x10101);
    bild_linie(b, wert(), wert(), wert(), wert(), 1 + i % 5, 0x20202);
    bild_bogen(b, wert(), wert(), wert(), static_cast<float>(wert()), static_cast<float>(wert()), i % 4, 0x30303);
    bild_kopieren(b, wert(), wert(), quelle, {wert(), wert(), wert(), wert()});
    bild_text(b, wert(), wert(), "Wortlaut", 0x50505);
    const int ecken[] = {wert(), wert(), wert(), wert(), wert(), wert()};
    bild_vieleck(b, ecken, 0x60606);
  }
  // Counts points that have a colour though they share nothing with the clip rectangle.
  int draussen = 0;
  for (int y = 0; y < b.hoehe; ++y)
    for (int x = 0; x < b.breite; ++x) draussen += leer(schnittmenge(innen, {x, y, 1, 1})) && bild_farbe(b, x, y);
  EXPECT_EQ(draussen, 0);
}

TEST(Bild, KopierenTrifftDieselbenPunkte) {
  Bild quelle = leeres_bild(10, 10), ziel = leeres_bild(10, 10);
  // Different values from 1 to 100 show a shifted copy, and none of them looks like an untouched
  // point.
  for (int i = 0; i < 100; ++i) quelle.rgb[i] = i + 1;
  bild_kopieren(ziel, -2, 3, quelle, {-1, 4, 20, 20});
  for (int y = 0; y < 10; ++y)
    for (int x = 0; x < 10; ++x) {
      const int qx = x + 1, qy = y + 1;  // (-2, 3) shows (-1, 4)
      EXPECT_EQ(bild_farbe(ziel, x, y), y >= 3 ? bild_farbe(quelle, qx, qy) : 0) << x << ", " << y;
    }
  // A new size keeps the points that still fit, and the columns gained start at 0.
  bild_groesse(ziel, 12, 5, 1);
  EXPECT_EQ(bild_farbe(ziel, 4, 4), bild_farbe(quelle, 5, 5));
  EXPECT_EQ(bild_farbe(ziel, 11, 4), 0u);
}

TEST(Schrift, BreitenZaehlenZusammen) {
  const std::string text = "Vergleichsspannung AVTo 1.5e-003 (x;y)";
  for (std::size_t i = 0; i <= text.size(); ++i)
    EXPECT_EQ(textbreite(text.substr(0, i)) + textbreite(text.substr(i)), textbreite(text));
  // The literal is split before the e, which would otherwise be read as another digit of the hex
  // escape.
  EXPECT_EQ(textbreite("Gr\xC3\xB6\xC3\x9F"
                       "e"),
            textbreite("Gr\xF6\xDF"
                       "e"));  // UTF-8 and Latin-1
  EXPECT_EQ(textbreite("\xC3\xB6"), textbreite("o"));
}

// In a process of its own, whose list of fonts is empty.
TEST(Schrift, OhneSchriftEndetDasProgramm) {
  // This style starts the program afresh for the child, so no font loaded by an earlier test can
  // hide the empty list.
  GTEST_FLAG_SET(death_test_style, "threadsafe");
  const auto messen = [] {
    const std::string datei = testing::TempDir() + "/keine_schrift.conf";
    std::ofstream(datei) << "<fontconfig></fontconfig>";
    setenv("FONTCONFIG_FILE", datei.c_str(), 1);
    textbreite("a");
    // Reached only if measuring without a font returns; status 0 then fails the test.
    std::exit(0);
  };
  EXPECT_EXIT(messen(), testing::ExitedWithCode(1), "es ist keine Schrift installiert");
}

TEST(Schrift, SteigtNichtAusIhrerZeile) {
  for (const int massstab : {1, 2}) {
    Bild b = leeres_bild(200, 40, massstab);
    const std::string text = "Agjpq|(){}[]_Q$";
    bild_text(b, 20, 10, text, 0xFFFFFF);
    Rechteck r;
    for (int y = 0; y < 40; ++y)
      for (int x = 0; x < 200; ++x)
        if (bild_farbe(b, x, y)) r = umschliessend(r, {x, y, 1, 1});
    // Up and down there is no tolerance, as lines of text are stacked at zeilenhoehe; sideways one
    // point may stick out.
    EXPECT_GE(r.y, 10);
    EXPECT_LE(r.y + r.hoehe, 10 + zeilenhoehe);
    EXPECT_GE(r.x, 19);
    EXPECT_LE(r.x + r.breite, 21 + textbreite(text));
    EXPECT_GT(r.breite, textbreite(text) - 6);
  }
}

}  // namespace
}  // namespace korvex
