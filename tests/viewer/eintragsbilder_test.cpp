// Records of the journal and what is drawn for them.
#include "graphics/eintragsbilder.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <iterator>
#include <random>

#include "graphics/blick.h"
#include "graphics/ergebnisformen.h"
#include "graphics/grundformen.h"
#include "graphics/haut.h"
#include "mesh/oberflaechen.h"
#include "model/anforderung.h"
#include "model/einstellungen.h"
#include "model/geometrie.h"
#include "model/mpc.h"
#include "model/pruefnetz.h"
#include "model/randbedingung.h"
#include "model/sets.h"
#include "viewer/bausteine.h"

namespace korvex {
namespace {

// Enters records word by word into the journal, draws them and compares a short text of counts and
// a colour with the expected one. One fixture builds a small mesh with a constraint and two
// boundary conditions; a second, derived from it, adds geometry, sets and results for pictures
// meant for files. Most tests walk a table or list of records: define the journal anew, enter a
// record, draw, read the drawing list. Journal, drawing list and chosen dialog previews are shared
// state, so that order matters. Floats enter the integer records through float2integer.
int w(float x) { return float2integer(x); }

// The tables name nodes, elements, constraint 1 and the boundary conditions by number. Another
// order of creation here would change what their rows refer to.
struct Eintragsbilder : testing::Test {
  Pruefnetz netz;
  Eintragsbilder() {
    netz.gitter(E_VIERECK4, 2, 1);  // nodes 1 to 6, elements 1 and 2
    netz.element(E_HEXAEDER8, zelle(4, 0, 0));
    // The fifth word counts the words after it: 6 for the three pairs that begin with nodes 1, 2
    // and 3.
    const int rbe2[] = {MPC_RBE2, 63, 0, 9, 6, 1, 0, 2, 0, 3, 0};
    mpcshow_setzen(mpc_schreiben(rbe2), 1);
    // The first word counts those after it, so 5 stands before a type and four more words.
    const int lager[] = {5, R_VERSCHIEBUNG, 4, 7, 0, 0}, druck[] = {5, R_FLAECHENLAST, 3, 1, 0, 0};
    randbedingungen_schreiben(lager);
    randbedingungen_schreiben(druck);
    prepost_definieren();
  }
  ~Eintragsbilder() {
    prepost_loeschen();
    // The previews outlive the fixture, and without this the next test would start with those of
    // the last key drawn here.
    dialogvorschauen = {};
  }

  // As while the dialog is open that draws this key.
  static void dialog_waehlen(int key) {
    // A preview covers the keys from key to bis. Where bis is smaller than key, the maximum leaves
    // a range of just that one key.
    const auto zeigt = [key](const Dialog* d) {
      return std::ranges::any_of(d->vorschauen,
                                 [key](const Vorschau& v) { return key >= v.key && key <= std::max(v.key, v.bis); });
    };
    const auto d = std::ranges::find_if(alle_dialoge(), zeigt);
    // A key that no dialog draws gives an empty span, so the previews of the dialog chosen before
    // cannot stay in effect.
    dialogvorschauen = d == alle_dialoge().end() ? std::span<const Vorschau>() : (*d)->vorschauen;
  }
  static void eintragen(const std::vector<int>& woerter) {
    // Records under a negated key belong to the dialog of the positive one, hence the absolute
    // value. The list needs at least the key.
    dialog_waehlen(std::abs(woerter[0]));
    prepost_eintrag(woerter[0], 0);
    // Key 0 marks a word that continues the record begun by the call above, so the words must
    // follow in their order.
    for (std::size_t i = 1; i < woerter.size(); ++i) prepost_eintrag(0, woerter[i]);
  }
  // Points, lines and texts, and the colour of the first.
  static std::string zeichnen() {
    zeichenliste_leeren();
    viewer_info_zeichnen(0);
    int anzahl[6] = {};
    // Pieces count vertices, not shapes. The frame of a quadrilateral adds 8 under LINIEN, which
    // the text below gives as 4 lines.
    for (const Stueck& s : zeichenliste().stuecke) anzahl[s.art] += s.anzahl;
    // An empty list has no first vertex to ask. The default colour then stands in for it, as
    // 000000 in the rows that expect no picture.
    const Farbe f = zeichenliste().ecken.empty() ? Farbe{} : zeichenliste().ecken[0].farbe;
    char text[64];
    std::snprintf(text, sizeof text, "%i %i %i %02X%02X%02X", anzahl[PUNKTE], anzahl[LINIEN] / 2, anzahl[SCHRIFTEN], f.r, f.g,
                  f.b);
    return text;
  }
};

// Each row holds a record, key first, and its picture. In {34100, 1, -1} the negative number means
// constraint 1: four edges of element 1 and two lines of the constraint make 6 lines.
const std::vector<std::pair<std::vector<int>, std::string>> faelle = {
    {{101, 1, 2}, "2 0 0 CC0000"},
    {{2300, 1, 0, 0, 0, 2, 0, 0, 0}, "2 0 0 0000FF"},
    {{2310, 1, 4}, "1 0 0 008080"},
    {{2500, 3, 1, 0, 0}, "0 4 0 0000FF"},
    {{2510, 2, 3}, "0 4 0 008080"},
    {{2520, 1, 3, 1}, "0 4 1 FF0000"},
    {{12000, 2, 1, w(1), w(2), w(3)}, "1 0 0 0000FF"},
    {{12010, 1, 0, 1, w(5), w(5)}, "0 4 0 0000FF"},
    {{12100, 1, 0}, "1 0 0 008080"},
    {{12110, 1, 2, 3, 4}, "4 2 0 008080"},
    {{15110, 1, 1, 2}, "2 0 2 FF0000"},
    {{15120, 1, 2}, "2 0 0 FF0000"},
    {{18101, 0, 1}, "0 0 0 000000"},
    {{18101, 1, 1}, "1 0 0 FF0000"},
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
  // Six nodes of the grid and eight of the hexahedron, which shares none with it. If this fails,
  // the node numbers in the table mean something else, so the test stops here.
  ASSERT_EQ(knoten_anzahl(), 14);
  for (const auto& [woerter, bild] : faelle) {
    // Starts each row with a new journal, as the expected counts are for one record alone.
    prepost_definieren();
    eintragen(woerter);
    EXPECT_EQ(zeichnen(), bild) << woerter[0];
  }
}

// What no dialog of the window writes appears in pictures for files only.
std::vector<int> rechteck() {  // a plane face, 4 x 3, of component 7
  std::vector<int> satz = {0, GEOMETRIE_FLAECHE, 7, 3, 8, 0, 11, 32, 3, 1, 31, 4};
  for (const auto& [x, y] : {std::pair{0.f, 0.f}, {4.f, 0.f}, {4.f, 3.f}, {0.f, 3.f}})
    satz.insert(satz.end(), {w(x), w(y), 0, w(x), w(y)});
  // Two facets follow, each led by its number of corners: 1 2 3 and 3 4 1. Together they cover the
  // rectangle.
  satz.insert(satz.end(), {2, 3, 1, 2, 3, 3, 3, 4, 1});
  // The count leaves out its own word: 12 + 20 + 9 = 41 words give 40. It can be set only after
  // everything has been added.
  satz[0] = static_cast<int>(satz.size()) - 1;
  return satz;
}

// The additions continue the numbering of the base fixture, so new boundary conditions start at 3
// and geometry at 1.
struct Nur_im_bild : Eintragsbilder {
  Nur_im_bild() {
    // Node 4 appears in two terms of the equation, with factors 1 and 0.5. The row for 2350
    // expects both in one text, "f1=1.0, f2=0.5".
    const int gleichung[] = {10, R_GLEICHUNG, 4, 1, w(1), 6, 1, w(-1), 4, 2, w(0.5f)}, wand[] = {5, R_WAND, 1, 2, 3, 0},
              fluid[] = {5, R_FLUID, 2, 9, 0, w(3)}, druck[] = {5, R_FLUID, 2, 8, 0, w(7)},
              fsi[] = {8, R_FSI_KNOTEN, 1, 0, 0, 0, 2, 0, 3};
    for (const int* b : {gleichung, wand, fluid, druck, fsi}) randbedingungen_schreiben(b);  // 3 to 7
    // The curve runs through (0,0,0), (3,0,0) and (3,4,0), which gives the length 3 + 4 = 7
    // expected under key 8000.
    const int kurve[] = {18, GEOMETRIE_KURVE, 7, 0, 6, 9, 2, 1, 21, 3, 0, 0, 0, w(3), 0, 0, w(3), w(4), 0},
              bauteil[] = {17, GEOMETRIE_BAUTEIL, 7, 0, 6, 0, 0, w(1), 0, w(-1), 0, 0, 0, 0, w(1), w(10), 0,
                           0};  // a quarter turn
    // The order fixes the numbers used by the records: the face is 1, the curve 2, the component
    // 3.
    geometrie_schreiben(rechteck().data());
    for (const int* g : {kurve, bauteil}) geometrie_schreiben(g);
    const int linie[] = {14, FORM_LINIE, 0, 1, 0, 0, 0, 1, w(1), 0, 0, 1, w(2), 0, 0};
    ergebnisdarstellung_schreiben(linie);
    knotenset_schreiben("K");
    // Node 999 does not exist. The row for 19130 expects two points and two texts, so it must be
    // passed over.
    for (const int k : {5, 6, 999}) knotensetknoten_schreiben(k);
    elementset_schreiben("E");
    elementsetelement_schreiben(2);
    *knotenprepostergebnis(1) = 150000;
    *elementprepostergebnis(2) = 1.5f;
  }
  // Points, lines, triangles and texts, the colour of the first piece, the first text.
  static std::string bild(void (*zeichnen)(int)) {
    // The drawing function is a parameter, so that screen and file pictures are measured in the
    // same way. The list stays filled afterwards, and tests read vertices and texts from it.
    zeichenliste_leeren();
    zeichnen(0);
    int anzahl[6] = {};
    for (const Stueck& s : zeichenliste().stuecke) anzahl[s.art] += s.anzahl;
    const Farbe f = zeichenliste().ecken.empty() ? Farbe{} : zeichenliste().ecken[0].farbe;
    char text[200];
    // The space before the text is written even when there is none, which is why so many expected
    // strings end in a space.
    std::snprintf(text, sizeof text, "%i %i %i %i %02X%02X%02X %s", anzahl[PUNKTE], anzahl[LINIEN] / 2, anzahl[DREIECKE] / 3,
                  anzahl[SCHRIFTEN], f.r, f.g, f.b, zeichenliste().texte.empty() ? "" : zeichenliste().texte[0].text.c_str());
    return text;
  }
};

// Several rows can be checked by hand from the fixture: 8000 gives the area 4 x 3 = 12.0 of the
// face, and 70110 shows 150000 at node 1 as 1.50e+5 and 1.5 at element 2.
const std::vector<std::pair<std::vector<int>, std::string>> bildfaelle = {
    {{2220, 0, 1}, "0 1 16 0 FF0000 "},
    {{2330, 0, 1, 0, 0, 2, 0, 0, 3}, "1 2 0 0 0000FF "},
    {{2340, 3}, "1 2 0 0 FF0000 "},
    {{2350, 3}, "1 2 0 2 FF0000 f1=1.0, f2=0.5"},
    {{2405, 0, 0, 0, 0, 0, 1, 0, 0, 0, -1}, "3 0 0 0 0000FF "},
    {{2600, 1, 63, 0, 0, 2, 63, 0, 0}, "2 0 0 0 0000FF "},
    {{2620, 2, -5, -6, 3, -1000}, "1 0 0 1 FF0000  ux=3.0 p=7.0"},
    {{2700, 0, 0, 0, 1, 2, 3, 1}, "0 5 0 0 0000FF "},
    {{2730, 1, -4}, "0 1 0 1 FF0000 keine Wandhaftung, Wanddruck aufzeichnen, Wand mit rotierend"},
    {{2900, 1, 0, 0, 0, 2, 0, 3, 0, 0, 0, 4, 0}, "1 2 0 0 0000FF "},
    {{2920, 1, -7}, "1 2 0 3 FF0000 1"},
    {{7010, 0, 0, 0, 0, 5, w(0), 0, 0, w(1), 0, 0, w(2), 0, 0}, "0 2 0 0 0000FF "},
    {{7510, 1, 2}, "0 6 0 0 008080 "},
    {{8000, 1, 2}, "0 4 0 1 FF0000 Ebene"},
    {{8000, 1, 3}, "0 4 0 1 FF0000  Flaecheninhalt: 12.0"},
    {{8000, 2, 3}, "0 2 0 1 FF0000  Linienlaenge: 7.0"},
    {{12020, 4, 3, w(1), w(2), w(5)}, "2 1 0 0 008080 "},
    {{15200, 1, 0, 0, 0, 2, 0, 0, w(1)}, "0 3 48 0 00FF00 "},
    {{15201, 1, 0, 2, 1, 0, 0, 0, 0, 0, 0, 0, 0, w(1), 0, 0, 0, w(1), 0}, "1 2 32 0 0000FF "},
    {{15202, 1, -2, 3, 0}, "3 1 0 0 0000FF "},
    {{19130, 1, 1}, "2 0 0 2 FF0000 5"},
    {{39120, 1}, "0 4 0 0 008080 "},
    {{30230, 63, 0, 0, 0, 6, 1, 0, 2, 0, 3, 0}, "1 2 0 0 0000FF "},
    {{30810, 0, 1, 99, 3, 0, 0, 0, 0, 0, w(1), 0, 0, 0, 0, w(1), 0, 2, 0, 1, 2, 0, 3, 0, 1, 2, 0, 0, 0}, "0 4 0 0 0000FF "},
    {{30830, 2, 0, 1, 1, 99, 0, 0, 0, 0, w(1), 0, 0, w(2), 0, 0}, "0 2 0 0 0000FF "},
    {{31010, 0, 0, 3, 0, 6, 1, 0, 2, w(0.5f), 3, w(0.5f)}, "2 3 0 0 0000FF "},
    {{31020, 0, 0, 3, 0, 4, 2, 0, 3, w(1)}, "2 21 0 0 0000FF "},
    {{32160, 1, 1, 99, 0, 1, 2, 3}, "0 3 0 0 0000FF "},
    {{32410, 0}, "0 20 0 0 FF0000 "},
    {{35550, 2, 1}, "0 4 0 1 FF0000 1"},
    {{70110, 1, 1}, "1 0 0 1 FF0000 1.50e+5"},
    {{70110, 2, 2}, "0 4 0 1 FF0000 1.5"},
    {{70110, -2, 2}, "0 4 0 0 FF0000 "},
    {{70120, w(2.5f), 1, 1, 1, 2}, "0 2 0 1 FF0000 Q=2.5"},
    {{70150, w(1), w(2), w(3), 1, 1}, "0 4 0 1 FF0000 Fx=1.0, Fy=2.0, Fz=3.0"},
    {{70200, 0, 0, 0, 1, 0, 0, 0, 0, 0, 0, 0, 2}, "2 0 0 0 FF0000 "},
    {{70300, 0, 0, 0, 0, 0, 0, 0, 1, w(1), 0, 0, 0, -1, 0, 0, 0, 0, 0, 0, 0, 1, w(1), 0, 0, 1, w(2), 0, 0, 0, 0, 0, 0, 0},
     "0 3 0 0 FF0000 "},
    {{70310, 1, 1}, "1 2 0 0 0000FF "},
    {{70400, 0, 0, 0, 3, 0, 0, 0, w(1), 0, 0, 0, w(1), 0}, "0 3 0 0 FF0000 "},
    {{70410, 0, 0, 0, 3, 0, 0, 0, w(1), 0, 0, 0, w(1), 0}, "0 0 0 0 000000 "},
    {{100100, 1}, "1 0 0 0 FFFFFF "},
    {{101101, 1}, "0 4 0 0 666666 "},
};

TEST_F(Nur_im_bild, JederSchluesselHatSeinBild) {
  for (const auto& [woerter, erwartet] : bildfaelle) {
    prepost_definieren();
    eintragen(woerter);
    EXPECT_EQ(bild(info_zeichnen), erwartet) << woerter[0];
    // The same record must leave the screen empty, otherwise its key would belong in the other
    // table.
    EXPECT_EQ(bild(viewer_info_zeichnen), "0 0 0 0 000000 ") << woerter[0];
  }
}

// A saved picture tells what the dialog's own fields tell on the screen, and has its own colour for what will be changed.
TEST_F(Nur_im_bild, MehrAlsAmSchirm) {
  // Each entry holds the record, the picture on the screen and the one for files. The 1.4142 is
  // the distance between nodes 1 and 3, the diagonal of a unit cell.
  const std::tuple<std::vector<int>, std::string, std::string> eintraege[] = {
      {{15110, 0, 1, 3}, "2 0 0 0 FF0000 ", "2 1 0 1 FF0000 1.4142"},
      {{15111, 0, 1}, "1 0 0 0 FF0000 ", "1 0 0 0 FF0000 "},
      {{15120, 1, 2, 3}, "3 0 0 0 FF0000 ", "3 0 0 1 FF0000 Knotenanzahl: 3"},
      {{10111, 1}, "1 0 0 0 0000FF ", "1 0 0 0 FF0000 "},
      {{32110, 1}, "0 4 0 0 0000FF ", "0 4 0 0 FF0000 "},
      {{32120, 1}, "0 4 0 0 0000FF ", "0 4 0 0 FF0000 "},
      {{32130, 1}, "0 4 0 0 0000FF ", "0 4 0 0 FF0000 "},
  };
  for (const auto& [woerter, schirm, datei] : eintraege) {
    prepost_definieren();
    eintragen(woerter);
    EXPECT_EQ(bild(viewer_info_zeichnen), schirm) << woerter[0];
    EXPECT_EQ(bild(info_zeichnen), datei) << woerter[0];
  }
}

// Plots, forces, protocols and maps look the same on the screen and in files.
TEST_F(Nur_im_bild, PlotsStehenInBeiden) {
  const std::vector<int> eintraege[] = {
      {70100, 1, w(10), w(10)}, {70105, 0, 1, 0, 0, 0, w(1), 0, w(1)}, {200102, 1, 4711}, {903002, 2, 0, 0, 0, w(1), w(1), 1, 2}};
  for (const std::vector<int>& woerter : eintraege) {
    prepost_definieren();
    eintragen(woerter);
    EXPECT_EQ(bild(info_zeichnen), bild(viewer_info_zeichnen)) << woerter[0];
    // Two empty pictures would also be equal, so the list left by the last drawing must hold
    // something.
    EXPECT_FALSE(zeichenliste().stuecke.empty()) << woerter[0];
  }
}

// A component that stood at x = 10, turned by a right angle, is seen in its own axes, and taken back to the origin.
TEST_F(Nur_im_bild, BauteileWerdenBewegt) {
  for (const std::vector<int>& woerter :
       {std::vector<int>{7310, 3, 0, 1}, {8210, 7, 3, w(1), 0, 0, 0, w(1), 0, 0, 0, w(1), 0, 0, 0}}) {
    prepost_definieren();
    eintragen(woerter);
    EXPECT_EQ(bild(info_zeichnen), "0 4 0 0 FF0000 ");
    // The corner (0,0,0) lies at (-10,0,0) from the component's origin, and the quarter turn takes
    // that to (0,10,0). The next corner, (4,0,0), lies at (-6,0,0) and comes to (0,6,0).
    EXPECT_EQ(vektor(zeichenliste().ecken[0].ort), (Vektor{0, 10, 0})) << woerter[0];
    EXPECT_EQ(vektor(zeichenliste().ecken[1].ort), (Vektor{0, 6, 0})) << woerter[0];
  }
}

// Joints between two faces 1 apart in z; the second goes on from the first. Thick ones reach as far as told to both sides.
TEST_F(Nur_im_bild, Fugen) {
  // Adds the four points of one cross-section at x. Those with equal y follow each other, so each
  // pair spans the gap from z = 0 to z = 1.
  const auto punkte = [](float x, std::vector<int>& satz) {
    for (const auto& [y, z] : {std::pair{0.f, 0.f}, {0.f, 1.f}, {1.f, 0.f}, {1.f, 1.f}})
      satz.insert(satz.end(), {0, w(x), w(y), w(z)});
  };
  for (const int key : {30910, 30940}) {
    std::vector<int> satz = {key, -1, 99, 0, w(4)};
    punkte(0, satz);
    punkte(1, satz);
    // The second joint brings only its end at x = 2, since its start is the section at x = 1
    // already in the record.
    satz.insert(satz.end(), {1, w(4)});
    punkte(2, satz);
    prepost_definieren();
    eintragen(satz);
    EXPECT_EQ(bild(info_zeichnen), key == 30910 ? "0 24 0 0 0000FF " : "0 32 0 0 0000FF ");
    // The start values lie outside the expected box, so the first vertex replaces them. With no
    // vertices they would stay and fail the comparison.
    Vektor kleinste{9, 9, 9}, groesste{-9, -9, -9};
    for (const Ecke& e : zeichenliste().ecken) {
      const Vektor p = vektor(e.ort);
      kleinste = {std::min(kleinste.x, p.x), std::min(kleinste.y, p.y), std::min(kleinste.z, p.z)};
      groesste = {std::max(groesste.x, p.x), std::max(groesste.y, p.y), std::max(groesste.z, p.z)};
    }
    // The thickness 4 is laid evenly about the middle of the gap at 0.5, so the thick joint
    // reaches from 0.5 - 2 = -1.5 to 0.5 + 2 = 2.5.
    EXPECT_EQ(kleinste, (Vektor{0, 0, key == 30910 ? 0 : -1.5}));
    EXPECT_EQ(groesste, (Vektor{2, 1, key == 30910 ? 1 : 2.5}));
  }
}

// A face that is to be made is filled; its record is the one that will be stored.
TEST_F(Nur_im_bild, NeueFlaeche) {
  std::vector<int> satz = rechteck();
  // The key takes the place of the count; all other words stay where they are in the stored
  // record.
  satz[0] = 7110;
  eintragen(satz);
  EXPECT_EQ(bild(info_zeichnen), "0 0 2 0 0000FF ");
}

// A record cut short at any length, or with numbers of what does not exist, is drawn as far as it makes sense.
TEST_F(Nur_im_bild, VerstuemmelteEintraege) {
  // The fixed seed repeats the same numbers in each run, so a failure can be reproduced. Nothing
  // is compared: the test passes if drawing gets through all records.
  std::mt19937 zufall(11);
  std::uniform_int_distribution<int> zahl(-20, 20), gross(-2000000000, 2000000000), wahl(0, 4);
  std::vector<std::pair<std::vector<int>, std::string>> alle = faelle;
  alle.insert(alle.end(), bildfaelle.begin(), bildfaelle.end());
  for (const auto& [woerter, _] : alle)
    for (std::size_t laenge = 1; laenge <= woerter.size(); ++laenge)
      for (int versuch = 0; versuch < 20; ++versuch) {
        std::vector<int> teil(woerter.begin(), woerter.begin() + static_cast<std::ptrdiff_t>(laenge));
        // Attempt 0 only cuts the record. Later ones replace about two words in five, one by a
        // huge number and one by a small one. The key at index 0 is kept, so its dialog is still
        // found.
        for (std::size_t i = 1; versuch && i < teil.size(); ++i)
          if (const int w = wahl(zufall)) teil[i] = w == 1 ? gross(zufall) : w == 2 ? zahl(zufall) : teil[i];
        prepost_definieren();
        eintragen(teil);
        zeichnen();
        zeichenliste_leeren();
        info_zeichnen(0);
      }
}

// The number and value under the pointer show only while no dialog is open.
TEST_F(Eintragsbilder, WertUnterDemZeiger) {
  eW_schreiben(1000), eH_schreiben(800), vX_schreiben(0), vY_schreiben(-100), vW_schreiben(1000), vH_schreiben(1000);
  bildschirm_zentrieren();
  eintragen({901, 1, 2, w(1.5f)});
  EXPECT_EQ(zeichnen(), "1 0 1 FF0000");
  EXPECT_EQ(zeichenliste().texte[0].text, " 2, v: 1.5");
  // A key other than 0 stands for an open dialog. The record stays in the journal and must vanish
  // from the picture all the same.
  key_schreiben(34100);
  EXPECT_EQ(zeichnen(), "0 0 0 000000");
  key_schreiben(0);
  prepost_definieren();
  eintragen({901, 2, 3, -1});
  zeichnen();
  EXPECT_EQ(zeichenliste().texte[0].text, "3");
  prepost_definieren();
  // With kind 2 a negative number means a constraint, here number 1 with its two lines.
  eintragen({901, 2, -1, -1});
  EXPECT_EQ(zeichnen(), "0 2 1 FF0000") << "a constraint";
}

// Of a shown set the element in the middle of a cube is left out, until one can look inside or the outer ones are hidden.
TEST(Setbilder, WasInnenLiegt) {
  Pruefnetz().wuerfel(E_HEXAEDER8, 3);
  elementset_schreiben("ALLE");
  for (int e = 1; e <= 27; ++e) elementsetelement_schreiben(e);
  elementsetdarstellung_schreiben(1, SET_SICHTBAR);
  const auto rahmen = [] {
    // Surfaces and skin are determined anew before each drawing, because what counts as inside
    // changes with the transparency and the hidden elements between the calls.
    oberflaechen_bestimmen();
    haut_bestimmen();
    zeichenliste_leeren();
    markierte_knoten_und_elementsets_zeichnen();
    // A hexahedron has 12 edges of 2 vertices each, so 24 vertices make one frame.
    return std::ssize(zeichenliste().ecken) / 24;
  };
  EXPECT_EQ(rahmen(), 26);
  Transparenz_schreiben(1);
  EXPECT_EQ(rahmen(), 27);
  Transparenz_schreiben(0);
  elementshow_setzen(13, -1);
  // Hiding element 13 lays the middle one open. The set still frames the hidden element too, hence
  // 27 and not 26.
  EXPECT_EQ(rahmen(), 27);
}

// Picks of a rigid constraint: a star from the reference node, whose followers wait under the negated key.
TEST_F(Eintragsbilder, KopplungInArbeit) {
  eintragen({30211, 1});
  // Two records under the negated key add to the same star: nodes 2, 3 and 4 give the three lines.
  eintragen({-30211, 2, 3});
  eintragen({-30211, 4});
  EXPECT_EQ(zeichnen(), "5 3 0 0000FF");
}

// Of very many picked solids the outer ones are drawn, also after Undo has let another pick take the place.
TEST_F(Eintragsbilder, GrosseAuswahlZeigtIhreHuelle) {
  netz = Pruefnetz();
  netz.wuerfel(E_HEXAEDER8, 22);
  // The second round picks one layer less, so its hull differs from the first and one kept from
  // before would be noticed.
  for (const int ebenen : {22, 21}) {
    std::vector<int> eintrag = {34100};
    for (int e = 1; e <= 22 * 22 * ebenen; ++e) eintrag.push_back(e);
    eintragen(eintrag);
    // All picked elements less the inner ones: 10648 - 8000 = 2648 for 22 layers, 10164 - 7600 =
    // 2564 for 21. Each adds 12 lines.
    const int aussen = 22 * 22 * ebenen - 20 * 20 * (ebenen - 2);
    EXPECT_EQ(zeichnen(), "0 " + std::to_string(12 * aussen) + " 0 008080");
    letzter_preposteintrag_loeschen();
  }
}

}  // namespace
}  // namespace korvex
