// Records of the journal and what is drawn for them.
#include "graphics/eintragsbilder.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <iterator>
#include <random>

#include "graphics/grundformen.h"
#include "model/einstellungen.h"
#include "model/geometrie.h"
#include "model/mpc.h"
#include "model/pruefnetz.h"
#include "model/randbedingung.h"

namespace korvex {
namespace {

// Records consist of whole words, so a float is passed on as its bits.
int w(float x) { return float2integer(x); }

// Model that the numbers in the records refer to: a flat grid of two quadrilaterals, a hexahedron
// beside it, a coupling of nodes 1, 2 and 3, and one support and one pressure. The expected
// pictures depend on this numbering, so anything added in between would shift them. The journal is
// opened last and closed by the destructor.
struct Eintragsbilder : testing::Test {
  Pruefnetz netz;
  Eintragsbilder() {
    netz.gitter(E_VIERECK4, 2, 1);  // nodes 1 to 6, elements 1 and 2
    netz.element(E_HEXAEDER8, zelle(4, 0, 0));
    const int rbe2[] = {MPC_RBE2, 63, 0, 9, 6, 1, 0, 2, 0, 3, 0};
    mpcshow_setzen(mpc_schreiben(rbe2), 1);
    const int lager[] = {5, R_VERSCHIEBUNG, 4, 7, 0, 0}, druck[] = {5, R_FLAECHENLAST, 3, 1, 0, 0};
    randbedingungen_schreiben(lager);
    randbedingungen_schreiben(druck);
    prepost_definieren();
  }
  ~Eintragsbilder() { prepost_loeschen(); }

  // The first word opens a record as its key; the others are appended to it by calls with key 0.
  // The list must hold at least the key.
  static void eintragen(const std::vector<int>& woerter) {
    prepost_eintrag(woerter[0], 0);
    for (std::size_t i = 1; i < woerter.size(); ++i) prepost_eintrag(0, woerter[i]);
  }
  // Points, lines and texts, and the colour of the first.
  static std::string zeichnen() {
    // The list is emptied first, so the counts belong to the current journal alone. Line vertices
    // are halved, as two of them make a line, and an empty list yields the colour 000000.
    zeichenliste_leeren();
    viewer_info_zeichnen(0);
    int anzahl[6] = {};
    for (const Stueck& s : zeichenliste().stuecke) anzahl[s.art] += s.anzahl;
    const Farbe f = zeichenliste().ecken.empty() ? Farbe{} : zeichenliste().ecken[0].farbe;
    char text[64];
    std::snprintf(text, sizeof text, "%i %i %i %02X%02X%02X", anzahl[PUNKTE], anzahl[LINIEN] / 2, anzahl[SCHRIFTEN], f.r, f.g,
                  f.b);
    return text;
  }
};

// Words of a record, key first, and the summary that zeichnen must return for it. The counts
// follow from the shapes: {2500, 3, 1, 0, 0} outlines a face with 4 edges, and {30460, 4, w(2), 1,
// 1} draws 4 hexahedra of 12 edges, 48 lines. The last two rows hold a key without a picture and a
// negated one, which draw nothing.
const std::vector<std::pair<std::vector<int>, std::string>> faelle = {
    {{101, 1, 2}, "2 0 0 CC0000"},
    {{2300, 1, 0, 0, 0, 2, 0, 0, 0}, "2 0 0 0000FF"},
    {{2310, 1}, "1 0 0 008080"},
    {{2500, 3, 1, 0, 0}, "0 4 0 0000FF"},
    {{2510, 2}, "0 4 0 008080"},
    {{2520, 1, 3, 1}, "0 4 1 FF0000"},
    {{10100, w(1), w(2), w(3)}, "1 0 0 0000FF"},
    {{12000, 2, 1, w(1), w(2), w(3)}, "1 0 0 0000FF"},
    {{12010, 1, 0, 1, w(5), w(5)}, "0 4 0 0000FF"},
    {{12100, 1, 0}, "1 0 0 008080"},
    {{12110, 1, 2, 3, 4}, "4 2 0 008080"},
    {{15110, 1, 1, 2}, "2 0 2 FF0000"},
    {{15120, 1, 2}, "2 0 0 FF0000"},
    {{18101, 0, 1}, "0 0 0 000000"},
    {{18101, 1, 1}, "1 0 0 FF0000"},
    {{30110, 4, 1, 2, 3, 4}, "0 4 0 0000FF"},
    {{30130, 4, 1, 2, 3, 4}, "0 6 0 0000FF"},
    {{30210, 63, 0, 0, 0, 6, 1, 0, 2, 0, 3, 0}, "1 2 0 0000FF"},
    {{30420, 3, w(1), w(0), w(0), 1, -1}, "0 18 0 0000FF"},
    {{30430, 2, w(90), w(0), w(0), w(0), w(0), w(0), w(1), 1}, "0 8 0 0000FF"},
    {{30440, 1, w(1), w(0), w(0), w(3), 1}, "0 4 0 0000FF"},
    {{30460, 4, w(2), 1, 1}, "0 48 0 0000FF"},
    {{30465, 2, w(90), w(0), w(0), w(0), w(0), w(1), w(0), 1, 1}, "0 24 0 0000FF"},
    {{30470, w(2), 1, 2}, "0 8 0 0000FF"},
    {{30490, -2, 'A', 'B', 1, 2, 3, 0, 1, 2, 3, 4}, "0 7 0 0000FF"},
    {{30510, 1, 1, w(0), w(0), w(1)}, "0 8 0 0000FF"},
    {{30520, 1, 3, 0, w(0), w(0), w(0), 0, w(1), w(0), w(0), 0, w(0), w(1), w(0), 1, 0, 1, 2, 3, 0}, "0 3 0 0000FF"},
    {{30410, 1, 1, 1, w(0), w(0), w(5), 1, 2, 3, 15}, "0 6 0 0000FF"},
    {{30480, 0, 0, 0, 0, 0, 6, 1, 0, 2, 0, 3, 0}, "1 2 0 0000FF"},
    {{32140, 3, w(2), 1, 1}, "0 6 0 0000FF"},
    {{32140, 3, w(2), 3, 3}, "0 20 0 0000FF"},
    {{32115, 0, 1}, "0 3 0 00FF00"},
    {{35500, 0x83, 1}, "1 7 5 00FF00"},
    {{901010, 1, w(9)}, "1 0 0 0000FF"},
    {{902020, 1, w(0), w(0), w(0), w(1), w(1), w(0), w(1), w(1), w(2), w(0), w(2), w(1)}, "0 8 0 0000FF"},
    {{902031, 1, 0, 1, w(1), w(1), w(1), 3, 0, 1, 2, w(1), w(1), w(1)}, "0 4 0 0000FF"},
    {{34100, 1, -1}, "0 6 0 008080"},
    {{35520, 3, 1}, "1 4 5 FF0000"},
    {{70101, 1, 2}, "2 0 2 FF0000"},
    {{200073, 31}, "0 4 0 FF0000"},
    {{12345, 1, 2}, "0 0 0 000000"},
    {{-34100, 1, 2}, "0 0 0 000000"},
};

TEST_F(Eintragsbilder, JederSchluesselHatSeinBild) {
  // Six nodes of the grid and eight of the hexahedron. New nodes in the records are numbered from
  // 15 on, so the cases make sense only if this holds.
  ASSERT_EQ(knoten_anzahl(), 14);
  for (const auto& [woerter, bild] : faelle) {
    // Starts an empty journal, so that no picture contains the record of the case before.
    prepost_definieren();
    eintragen(woerter);
    EXPECT_EQ(zeichnen(), bild) << woerter[0];
  }
}

// A record cut short at any length, or with numbers of what does not exist, is drawn as far as it makes sense.
TEST_F(Eintragsbilder, VerstuemmelteEintraege) {
  // The fixed seed repeats the same damaged records on every run.
  std::mt19937 zufall(11);
  std::uniform_int_distribution<int> zahl(-20, 20), gross(-2000000000, 2000000000), wahl(0, 4);
  for (const auto& [woerter, bild] : faelle)
    for (std::size_t laenge = 1; laenge <= woerter.size(); ++laenge)
      for (int versuch = 0; versuch < 20; ++versuch) {
        std::vector<int> teil(woerter.begin(), woerter.begin() + static_cast<std::ptrdiff_t>(laenge));
        // Round 0 only cuts the record short. In the later rounds each word after the key has one
        // chance in five of becoming a huge number and one in five of becoming a small one;
        // otherwise it stays. The key itself is kept, so the drawing code for it is reached.
        for (std::size_t i = 1; versuch && i < teil.size(); ++i)
          if (const int w = wahl(zufall)) teil[i] = w == 1 ? gross(zufall) : w == 2 ? zahl(zufall) : teil[i];
        prepost_definieren();
        eintragen(teil);
        // The pictures are not compared; what counts is that drawing copes with the damage and
        // returns.
        zeichnen();
        zeichenliste_leeren();
        info_zeichnen(0);
      }
}

// The number and value under the pointer show only while no dialog is open.
TEST_F(Eintragsbilder, WertUnterDemZeiger) {
  eintragen({901, 1, 2, w(1.5f)});
  EXPECT_EQ(zeichnen(), "1 0 1 FF0000");
  EXPECT_EQ(zeichenliste().texte[0].text, " 2, v: 1.5");
  // A key other than 0 stands for an open dialog. The record remains in the journal, but nothing
  // of it is drawn.
  key_schreiben(34100);
  EXPECT_EQ(zeichnen(), "0 0 0 000000");
  key_schreiben(0);
  prepost_definieren();
  // As a float, the word -1 is not a number, and the label consists of the number 3 alone.
  eintragen({901, 2, 3, -1});
  zeichnen();
  EXPECT_EQ(zeichenliste().texte[0].text, "3");
}

// Picks of a rigid constraint: a star from the reference node, whose followers wait under the negated key.
TEST_F(Eintragsbilder, KopplungInArbeit) {
  eintragen({30211, 1});
  eintragen({-30211, 2, 3});
  eintragen({-30211, 4});
  // The three lines lead from node 1 to 2, 3 and 4. Besides the four picked nodes there is one
  // more point, as the finished coupling 30210 in the table has one too.
  EXPECT_EQ(zeichnen(), "5 3 0 0000FF");
}

// The first word written is the number of words that follow, and it stays in the result, so
// formulas can be strung together in one record. The text must fit into 70 words.
std::vector<int> gepackt(const char* text) {
  int woerter[70];
  character2integer(text, woerter);
  return {woerter, woerter + woerter[0] + 1};
}

// A copy by formulas; layers that end at the full thickness.
TEST_F(Eintragsbilder, KopienUndSchichten) {
  std::vector<int> formeln = {30450};
  // One formula each for x, y and z, followed by the number of the element to be copied.
  for (const char* f : {"=$x+10", "=2*$y", "=$x*$y+1"}) std::ranges::copy(gepackt(f), std::back_inserter(formeln));
  formeln.push_back(1);
  eintragen(formeln);
  EXPECT_EQ(zeichnen(), "0 4 0 0000FF");
  // Vertices come in pairs, so index 3 is the end of the second edge. The formulas turn (1, 1, 0)
  // into 1 + 10 = 11, 2 * 1 = 2 and 1 * 1 + 1 = 2.
  const Ecke& dritte = zeichenliste().ecken[3];  // the corner (1, 1, 0)
  EXPECT_EQ(vektor(dritte.ort), (Vektor{11, 2, 2}));
  prepost_definieren();
  eintragen({30460, 4, w(2), 1, 1});
  zeichnen();
  // The grid lies at height 0, so the highest vertex shows the total thickness: the four layers
  // share the 2 between them rather than being 2 thick each.
  float hoechste = 0;
  for (const Ecke& e : zeichenliste().ecken) hoechste = std::max(hoechste, e.ort[2]);
  EXPECT_EQ(hoechste, 2);
}

// New nodes of an earlier record are counted before those of a later one.
TEST_F(Eintragsbilder, NeueNetzeZaehlenWeiter) {
  // Two nodes without an element become 15 and 16, after the 14 of the model. The node of the next
  // record is therefore 17, and its y of 8 must turn up in the last vertex drawn.
  eintragen({30410, 2, 0, 1, w(1), w(1), w(1), w(2), w(2), w(2)});
  eintragen({30419, 1, 1, 1, w(7), w(8), w(9), 1, 2, 3, 17, 0, 0, 0, 0});
  EXPECT_EQ(zeichnen(), "0 6 0 0000FF");
  EXPECT_EQ(zeichenliste().ecken.back().ort[1], 8);
}

}  // namespace
}  // namespace korvex
