/*
 * Checks what viewer_info_lebensdauer_protokoll() and viewer_info_globusdatei() put into the
 * drawing list for result records built by hand. A test starts the record store afresh, appends
 * one record word by word, empties the drawing list, calls the viewer and looks at the texts or
 * vertices it left. Store and list are global, so this order has to be kept: without the two
 * resets a case would also see what the one before it wrote.
 */
#include "graphics/lebensprotokoll.h"

#include <algorithm>
#include <random>
#include <string>

#include "graphics/listenbild.h"

namespace korvex {
namespace {

// A record as the fatigue module writes it; `klassen` rows of 8 words and 7 sums follow the 20 words of the head.
struct Protokoll {
  int verfahren = 1, ebenenart = 1, neigung2 = 9, transformation = 1, hypothese = 1, akkumulation = 2, klassen = 3;
  float sigma = 100, schaedigung = 0.02f;
};
// The first entry opens the record under its key, and each later one with key 0 appends a single
// word to it. The order of the calls is therefore the layout of the record.
void eintragen(const Protokoll& p) {
  const auto ganz = [](std::initializer_list<int> woerter) {
    for (const int w : woerter) prepost_eintrag(0, w);
  };
  const auto gleit = [](std::initializer_list<float> werte) {
    for (const float w : werte) prepost_eintrag(0, float2integer(w));
  };
  prepost_definieren();
  prepost_eintrag(200102, 0);
  ganz({p.verfahren, 4711, p.ebenenart, 5, 18});
  gleit({0});
  ganz({2});
  gleit({p.sigma, 2e6f});
  ganz({5, p.neigung2, 20, p.transformation});
  gleit({3, 500});
  ganz({p.hypothese, p.akkumulation});
  // With verfahren 3 the class count, the rows and the sums are left out. Six floats end the
  // record instead, and 0.0004 and 0.95 among them return as expected damage and irregularity
  // factor.
  if (p.verfahren == 3) return gleit({0.0004f, 1, 2, 3, 4, 0.95f});
  ganz({p.klassen});
  for (int j = 1; j <= p.klassen; ++j) {
    ganz({j, j, 20 - j, 1000 * j});
    gleit({-100.f / static_cast<float>(j), 250.f / static_cast<float>(j), 175.f / static_cast<float>(j), 1e-3f});
  }
  gleit({p.schaedigung, 180, 0, 12.5f, 1.25f, 0});
  ganz({2000000});
}

// "text@x,y" of everything that is written.
std::vector<std::string> geschrieben() {
  std::vector<std::string> texte;
  for (const Schriftzug& s : zeichenliste().texte)
    texte.push_back(s.text + "@" + std::to_string(static_cast<int>(s.ecke.ort[0])) + "," +
                    std::to_string(static_cast<int>(s.ecke.ort[1])));
  return texte;
}

class Lebensprotokoll : public ::testing::Test {
 protected:
  void SetUp() override {
    daten_initialisieren();
    parameter_initialisieren();
    eW_schreiben(1200), eH_schreiben(900);
  }
};

}  // namespace

// Each case lists lines that must appear; others may stand beside them. Repeatability is the
// reciprocal of the damage: 0.02 gives 50, 0.5 gives 2.0000, and 0 gives the sentence about
// endless repetition. With 25 classes the table ends at row 10 and a row of dots, which moves the
// sum from y 350 to 510.
TEST_F(Lebensprotokoll, lines_by_method_and_hypothesis) {
  const struct {
    Protokoll protokoll;
    std::vector<std::string> zeilen;
  } faelle[] = {
      {{},
       {"Knotennummer: 4711 Schicht: 2, Schnittebene: 5 von 18 (Schnittwinkel: 40.00)@30,100",
        "Woehlerlinie: sigma_d: 100.0, ND: 2000000, k: 5, kII: 9@30,120",
        "Klassenanzahl: 20, Woehlertransformation: m = 3.00 Rm = 500.0@30,140", "Vergleichsspannung: Hauptspannung@30,160",
        "Schadensakkumulation: Modifizierte Form@30,180", "2.00e-002@930,350", "Wiederholbarkeit des Lastzyklus (c) = 50@30,380",
        "Sicherheit gegen Dauerfestigkeit = 1.25@30,440"}},
      {{.ebenenart = 4, .klassen = 25, .sigma = -2.5f, .schaedigung = 0.5f},
       {"Knotennummer: 4711 Schnittebene: 5 von 0(18) (Schnittwinkel: 0.00 0.00)@30,100",
        "Woehlerlinie: Findley-Materialfaktor f: 2.5, ND: 2000000, k: 5, kII: 9@30,120", "10@30,460", "    ..... @30,480",
        "5.00e-001@930,510", "Wiederholbarkeit des Lastzyklus (c) = 2.0000@30,540",
        "Aequivalente Amplitude fuer ND Lastspiele (Dauerfestigkeit bei 2000000) = 12.50@30,580"}},
      {{.neigung2 = 9999, .hypothese = 7, .schaedigung = 0},
       {"Vergleichsspannung: modifizierte Misesspannung@30,160",
        "Der Lastzyklus (c) kann unendlich oft wiederholt werden@30,380"}},
      {{.hypothese = 101, .schaedigung = 0.75f}, {"Vergleichsspannung: FKM allgemein@30,160", "Auslastungsgrad: 0.7500@30,220"}},
      {{.verfahren = 3, .hypothese = 7},
       {"Woehlerlinie: sigma_d: 100.0, ND: 2000000, k: 5@30,120", "Vergleichsspannung: Misesspannung@30,160",
        "Erwartungswert der Schaedigung: 4.0000e-004@30,200", "Unregelmaessigkeitsfaktor: 0.9500@30,300"}},
  };
  for (const auto& fall : faelle) {
    eintragen(fall.protokoll);
    zeichenliste_leeren();
    viewer_info_lebensdauer_protokoll(1);
    const std::vector<std::string> texte = geschrieben();
    // Counting instead of searching makes a line that is written twice fail too.
    for (const std::string& zeile : fall.zeilen) EXPECT_EQ(std::ranges::count(texte, zeile), 1) << zeile;
    const bool mit_woehlerlinie = std::ranges::any_of(texte, [](const std::string& t) { return t.starts_with("Woehlerlinie"); });
    EXPECT_EQ(mit_woehlerlinie, fall.protokoll.neigung2 != 9999);
  }
}

TEST_F(Lebensprotokoll, broken_records) {
  eintragen({});
  // Word 1 holds the number of words after the first two, hence the + 2. For three classes that is
  // 20 + 3 * 8 + 7 = 51 words in all.
  const std::vector<int> ganz(prepost_lesen(1), prepost_lesen(1) + prepost_lesen(1)[1] + 2);
  std::mt19937 zufall(1);
  // Nothing is compared: the viewers only have to return. The first 51 attempts cut the record off
  // after `versuch` words; the later ones keep its length but replace about one word in eight by a
  // random one. The fixed seed makes a failure repeatable.
  for (std::size_t versuch = 0; versuch < 2000; ++versuch) {
    prepost_definieren();
    prepost_eintrag(200102, 0);
    for (std::size_t i = 2; i < (versuch < ganz.size() ? versuch : ganz.size()); ++i)
      prepost_eintrag(0, zufall() % 8 || versuch < ganz.size() ? ganz[i] : static_cast<int>(zufall()));
    zeichenliste_leeren();
    viewer_info_lebensdauer_protokoll(1);
    viewer_info_globusdatei(1);
  }
}

// The six floats are the points (0,0), (1,0) and (1,2), and the pairs after them join 1-2, 2-3 and
// 3-4. The last pair is dropped, so two lines with four vertices remain, and the fourth vertex is
// point 3.
TEST_F(Lebensprotokoll, lines_of_a_map) {
  prepost_definieren();
  prepost_eintrag(903002, 0);
  for (const int wort : {3, 0}) prepost_eintrag(0, wort);
  for (const float wert : {0.f, 0.f, 1.f, 0.f, 1.f, 2.f}) prepost_eintrag(0, float2integer(wert));
  for (const int punkt : {1, 2, 2, 3, 3, 4}) prepost_eintrag(0, punkt);  // there is no point 4
  zeichenliste_leeren();
  viewer_info_globusdatei(1);
  const auto& ecken = zeichenliste().ecken;
  ASSERT_EQ(ecken.size(), 4u);
  EXPECT_EQ(ecken[3].ort[0], 1);
  EXPECT_EQ(ecken[3].ort[1], 2);
  EXPECT_EQ(ecken[3].farbe, rot);
}

TEST(Protokollszenen, protocol) {
  for (const auto& [breite, hoehe] : {std::pair(1000, 800), {800, 1001}})
    liste_aufnehmen(
        breite < hoehe ? "protokoll_hoch" : "protokoll",
        [] {
          // The record is entered in here because liste_aufnehmen() initialises the data before it
          // calls the lambda.
          eintragen({.klassen = 25});
          viewer_info_lebensdauer_protokoll(1);
        },
        breite, hoehe);
}

}  // namespace korvex
