/*
 * Draws whole models and checks some pixels, while the rest of each picture is for looking at.
 * Each builder function sets up a mesh, the settings and view angles for one scene, and the tests
 * pass them to the scene helpers, which fit, draw, store and probe the picture. The journal
 * entries are written as plain integers, with floats packed into them. Previews and the copy mode
 * are global, so the test that sets them has to put them back.
 */
#include "graphics/szene.h"

#include "graphics/eintragsbilder.h"
#include "graphics/eintragsformen.h"
#include "graphics/eintragszuwachs.h"
#include "model/einstellungen.h"
#include "model/mpc.h"
#include "model/pruefnetz.h"
#include "model/property.h"
#include "model/randbedingung.h"
#include "model/sets.h"

namespace korvex {
namespace {

void ansicht_drehen() {
  alpha_schreiben(-20);
  beta_schreiben(30);
  gamma_schreiben(-60);
}

void wuerfel() {
  Pruefnetz().wuerfel(E_HEXAEDER8, 3);
  ansicht_drehen();
}

// Every type of element in a row of its own colour, each kind of coupling behind them, a free node.
void elemente() {
  constexpr int typen[] = {E_STAB,   E_BALKEN,    E_DREIECK3,   E_VIERECK4, E_VIERECK8,  E_TETRAEDER4, E_TETRAEDER10, E_KEIL6,
                           E_KEIL15, E_HEXAEDER8, E_HEXAEDER20, E_DREIECK6, E_PYRAMIDE5, E_PYRAMIDE13, E_PUNKTMASSE};
  constexpr int kopplungen[] = {MPC_RBE2, MPC_RBE3, MPC_TRANSLATION, MPC_ROTATION, 103};
  constexpr int spalten = 5, abstand = 6;
  Pruefnetz netz;
  for (int i = 0; i < std::ssize(typen); ++i) {
    // The elements below name their property as i + 1, so the properties have to be written in the
    // same order as the types.
    propertyfarbe_schreiben(property_schreiben("P" + std::to_string(i), PROPERTY_SOLID, 0), i + 1);
    std::vector<Ort> ecken = einzelecken(typen[i]);
    // Five to a row and 6 apart: type 7 goes to column 2 of row 1, so it is moved by 12 in x and 6
    // in y.
    for (Ort& o : ecken) o = {o[0] + abstand * (i % spalten), o[1] + abstand * (i / spalten), o[2]};
    netz.element(typen[i], ecken, i + 1);
  }
  for (int i = 0; i < std::ssize(kopplungen); ++i) {
    const int x = abstand * i, y = 3 * abstand, halb = float2integer(0.5f);
    // The word after the header, 6, is the length of what follows: three nodes, each with one word
    // behind it. Values in braces are evaluated from left to right, so the nodes are created in
    // the order in which they stand here.
    const int satz[] = {kopplungen[i],
                        63,
                        3,
                        100 + i,
                        6,
                        netz.knoten({x, y, 0}),
                        0,
                        netz.knoten({x + 3, y + 3, 0}),
                        halb,
                        netz.knoten({x + 3, y + 5, 0}),
                        halb};
    const int mpc = mpc_schreiben(satz);
    mpcshow_setzen(mpc, 1);
    for (int k = 5; k < 11; k += 2) element_am_knoten(satz[k]);
  }
  // Nothing refers to this node, which is what makes it free.
  netz.knoten({-4, 2 * abstand, 0});
  alpha_schreiben(10);
  beta_schreiben(20);
  gamma_schreiben(-30);
}

// Records and journal entries hold just integers, so a float has to travel as one.
int w(float x) { return float2integer(x); }
// The first call opens the entry with its key, and each further one passes key 0 and appends a
// word. The key therefore has to come first, and the words of two entries can't be mixed.
void eintragen(const std::vector<int>& woerter) {
  prepost_eintrag(woerter[0], 0);
  for (std::size_t i = 1; i < woerter.size(); ++i) prepost_eintrag(0, woerter[i]);
}

// What several dialogs show, over a plate and a block.
constexpr Vorschau vorschauen[] = {
    {.key = 2520, .farbe = INFO_GEWAEHLT, .liste = seiten_zeigen, .erstes = 3, .schritt = 2, .beschriftung = jedes_bit},
    {.key = 12110, .farbe = INFO_WEG, .form = verschmelzung_zeichnen},
    {.key = 15110, .farbe = INFO_GEWAEHLT, .liste = knoten_zeigen, .erstes = 3, .beschriftung = jedes_bit},
    {.key = 30211, .nummer = kopplungswahl_zeichnen},
    {.key = 32140, .form = teilung_zeichnen},
    {.key = 34100, .farbe = INFO_WEG, .liste = elemente_zeigen},
    {.key = 35500,
     .farbe = INFO_GEWAEHLT,
     .liste = elemente_zeigen,
     .erstes = 3,
     .beschriftung = zwei_bits,
     .form = elementachsen_zeichnen},
};
void eintraege() {
  // Stays in force for the scenes that follow, until the test empties it again.
  dialogvorschauen = vorschauen;
  Pruefnetz netz;
  // The plate has 6 * 4 = 24 elements, so the three blocks beside it are 25 to 27. The entries
  // below rely on these numbers, and adding elements before them would shift what they show.
  netz.gitter(E_VIERECK4, 6, 4);
  for (int x = 0; x < 3; ++x) netz.element(E_HEXAEDER8, zelle(7, x, 0));
  eintragen({34100, 1, 2, 8});
  eintragen({12110, netz.ecke(5, 0), netz.ecke(6, 1)});
  eintragen({35500, 0x83, 10, 11});
  eintragen({32140, 4, w(3), 2, 22, 21});
  eintragen({32140, 3, w(1), 1, 25});
  // The corners lie at x = 6 and x = 7, so this remembered element bridges the gap between the
  // plate and the blocks.
  zuwachs_merken(30110, {.elemente = {E_VIERECK4, 0, 4, netz.ecke(6, 3), netz.ecke(7, 3), netz.ecke(7, 2), netz.ecke(6, 2)}});
  eintragen({30211, netz.ecke(3, 4)});
  eintragen({-30211, netz.ecke(2, 3), netz.ecke(4, 3)});
  eintragen({15110, 1, netz.ecke(0, 2), netz.ecke(0, 3)});
  eintragen({2520, 1, 27, 2});
  gamma_schreiben(-30);
  beta_schreiben(-15);
}

// What only pictures for files show: labels of conditions, joints, arcs, stresses, streamlines.
void eintraege_im_bild() {
  Pruefnetz netz;
  netz.gitter(E_VIERECK4, 8, 5);
  const auto k = [&netz](int x, int y) { return netz.ecke(x, y); };
  // The first word of each record is the number of words behind it. The equation has its kind and
  // three terms of node, direction and factor, 1 + 3 * 3 = 10; a new term needs 3 more.
  const int gleichung[] = {10, R_GLEICHUNG, k(0, 5), 1, w(1), k(1, 4), 1, w(-1), k(0, 5), 2, w(0.5f)},
            wand[] = {5, R_WAND, 12, 3, 3, 0}, fluid[] = {5, R_FLUID, k(4, 5), 9, 0, w(3)};
  for (const int* b : {gleichung, wand, fluid}) randbedingungen_schreiben(b);
  eintragen({2350, 1});
  eintragen({2730, 12, -2});
  eintragen({2620, k(4, 5), -3});
  eintragen({2220, 0, 17, 18, 19});
  eintragen({15200, k(7, 4), 0, 0, w(1)});
  eintragen({15201, k(2, 0), 1, 0, 0, 0, 0, 0, 0, 0, 0, w(1), 0, 0, 0, w(1), 0, k(3, 0), 0});
  eintragen({15202, k(4, 1), -k(7, 2)});
  eintragen({31020, 0, 0, 3, 0, 4, k(5, 0), 0, k(3, 4), w(1)});
  eintragen({70120, w(2.5f), 39, 3, 40, 3});
  std::vector<int> fuge = {30920, 0, 0, w(0.3f)};
  // Eight points, at x = 8.5 and 9.5, y = 1 and 3, z = 0 and 1, each with a 0 in front. They lie
  // beyond the plate, which is 8 elements wide.
  for (const float x : {8.5f, 9.5f})
    for (const auto& [y, z] : {std::pair{1.f, 0.f}, {1.f, 1.f}, {3.f, 0.f}, {3.f, 1.f}})
      fuge.insert(fuge.end(), {0, w(x), w(y), w(z)});
  eintragen(fuge);
  std::vector<int> stromlinie = {70300, 0, 0, 0, 0};
  // 31 points along a sine wave from x = 0 to 7.5. The fourth word is 1 for all of them but the
  // last, where it is 0, and a -1 closes the entry.
  for (int i = 0; i <= 30; ++i)
    stromlinie.insert(stromlinie.end(),
                      {w(0.25f * static_cast<float>(i)), w(2.5f + std::sin(0.3f * static_cast<float>(i))), w(0.1f), i < 30});
  stromlinie.push_back(-1);
  eintragen(stromlinie);
  gamma_schreiben(-30);
  beta_schreiben(-15);
}

// A face of two triangles with its border, and a curve across it.
void geometrie() {
  Pruefnetz netz;
  Geometriedarstellung_schreiben(1);
  std::vector<int> flaeche = {0, GEOMETRIE_FLAECHE, 1, 3, 8, 0, 10, 31, 2, 1, 4};
  // Each point is written as x, y, 0 and then x and y once more.
  for (const auto& [x, y] : {std::pair{0.f, 0.f}, {4.f, 0.f}, {4.f, 3.f}, {0.f, 3.f}})
    flaeche.insert(flaeche.end(), {w(x), w(y), 0, w(x), w(y)});
  // Two triangles, each led by its number of corners: 1, 2, 3 and 3, 4, 1. They share the diagonal
  // between points 1 and 3.
  flaeche.insert(flaeche.end(), {2, 3, 1, 2, 3, 3, 3, 4, 1});
  // The length can be set just now that the record is complete: 11 + 20 + 9 = 40 words, less the
  // length itself, is 39.
  flaeche[0] = static_cast<int>(flaeche.size()) - 1;
  const int kurve[] = {15, GEOMETRIE_KURVE, 0, 0, 0, 6, 3, 0, w(3), w(.5f), w(2), w(1), w(.5f), w(4), w(0), w(.5f)};
  geometrieshow_setzen(geometrie_schreiben(flaeche.data()), 1);
  geometrieshow_setzen(geometrie_schreiben(kurve), 1);
}

// All solids in a row, cut obliquely under a result: closed sections, on which the bands go on.
void schnitt() {
  constexpr int typen[] = {E_TETRAEDER10, E_KEIL6, E_PYRAMIDE13, E_HEXAEDER20};
  Pruefnetz netz;
  for (int i = 0; i < std::ssize(typen); ++i) {
    std::vector<Ort> ecken = einzelecken(typen[i]);
    // Each solid is enlarged four times and set 24 further along x than the one before.
    for (Ort& o : ecken) o = {4 * o[0] + 24 * i, 4 * o[1], 4 * o[2]};
    netz.element(typen[i], ecken);
  }
  for (int z = 0; z < 4; ++z)
    for (int y = 0; y < 4; ++y)
      for (int x = 0; x < 4; ++x) netz.element(E_HEXAEDER8, zelle(x + 24, y, z));
  // Drawn places equal the coordinates, so nothing is displaced. The result y + z is linear, so
  // the bands on a section have to meet those on the faces around it.
  for (int k = 1; k <= knoten_anzahl(); ++k) {
    const float* p = knotenkoordinaten(k);
    std::copy_n(p, 3, knotenprepostverformung(k));
    *knotenprepostergebnis(k) = p[1] + p[2];
  }
  Ergebnis_schreiben(3);
  Ergebniskey_schreiben(619);
  Ergebnismaximum_schreiben(8);
  Schnittflaeche_schreiben(1);
  // A point of the plane, then its normal. The tilt is slight along the row: at y = 2 the plane
  // lies at z = 2.48 for x = 0 and at 1.92 for x = 28.
  const float ebene[] = {14, 2, 2.2f, 0.02f, 0.2f, 1};
  for (int i = 0; i < 6; ++i) Schnittflaechenparameter_schreiben(i + 1, ebene[i]);
  gamma_schreiben(-50);
  beta_schreiben(-10);
}

// Shown sets: a dot on each node, a frame around each element.
void sets() {
  Pruefnetz().wuerfel(E_HEXAEDER8, 3);
  knotenset_schreiben("K");
  // The cube has 64 nodes and 27 elements, so 999 exists as neither. Sets may name what the model
  // lacks, and drawing has to cope with it.
  for (const int k : {16, 32, 48, 64, 999}) knotensetknoten_schreiben(k);
  knotensetdarstellung_schreiben(1, SET_SICHTBAR);
  elementset_schreiben("E");
  for (const int e : {27, 24, 999}) elementsetelement_schreiben(e);
  elementsetdarstellung_schreiben(1, SET_SICHTBAR);
  // This set is never switched to visible, so node 1 must get no dot.
  knotenset_schreiben("UNSICHTBAR");
  knotensetknoten_schreiben(1);
}

TEST(Szenen, Modell) {
  // Scenes without probes still have to be drawn and read back, and are otherwise judged by eye.
  // The last one repeats the cube in an upright window with an odd height.
  const Szene szenen[] = {
      {"wuerfel", wuerfel, {{10, 10, 0xFDFEFE}}},
      {"elemente",
       elemente,
       {{760, 368, 0x0066FF},
        {756, 364, 0xFF3300},  // point mass
        {102, 485, 0x000000},
        {98, 481, 0xFF0000},  // free node
        {156, 342, 0xE68080},
        {299, 318, 0x00E61A},
        {438, 294, 0x3380CC},
        {575, 271, 0xB3B399},
        {709, 249, 0x99661A}}},
      {"schnitt", schnitt},
      {"eintraege", eintraege},
      {"sets", sets},
      {"geometrie", geometrie, {{500, 250, 0xFFF5F5}}},
      {"wuerfel_hoch", wuerfel, {}, 800, 1001},
  };
  for (const Szene& s : szenen) szene_pruefen(s);
  // The next scene is to be drawn without the dialogs' previews and as a copy for a file. Both
  // switches are global, so bildkopie is turned off again after it.
  dialogvorschauen = {};
  bildkopie = true;
  szene_pruefen({"eintraege_im_bild", eintraege_im_bild});
  bildkopie = false;
}

// The rear of a plate that is ten thousand times as wide as thick doesn't shine through its front.
TEST(Szenen, DuennePlatte) {
  constexpr int breite = 40000, dicke = 8;
  // The builder is a plain function pointer, so the lambda can't capture anything. It can use
  // breite and dicke because they are constants.
  const Szene platte = {"duenne_platte", [] {
                          Pruefnetz netz;
                          for (int schicht = 0; schicht < 2; ++schicht) {
                            propertyfarbe_schreiben(property_schreiben("P" + std::to_string(schicht), PROPERTY_SOLID, 0),
                                                    schicht + 1);
                            FEMfarbe_schreiben(schicht + 1, schicht ? 0x00FF00 : 0xFF00FF);
                            for (int i = 0; i < 16; ++i) {
                              std::vector<Ort> ecken = zelle(i % 4, i / 4, schicht);
                              // Four cells across and two layers deep: (4 * 40000) / (2 * 8) =
                              // 10000 times as wide as thick.
                              for (Ort& e : ecken) e = {e[0] * breite / 16, e[1] * breite / 16, e[2] * dicke / 16};
                              netz.element(E_HEXAEDER8, ecken, schicht + 1);
                            }
                          }
                          ansicht_drehen();
                        }};
  szene_aufnehmen(platte);
  // The model stays as built and just the perspective changes. The share of the depth range that
  // the thin plate gets changes with it, and so does the risk that its rear wins.
  for (const float blickwinkel : {1.f, 12.f, 40.f}) {
    viewer_perspektive_aendern(blickwinkel);
    const Bild bild = ansicht_lesen();
    szene_ablegen("duenne_platte_" + std::to_string(static_cast<int>(blickwinkel)), bild);
    int vorn = 0, hinten = 0;
    for (int y = 0; y < platte.hoehe; ++y)
      for (int x = 0; x < platte.breite; ++x) {
        const std::uint32_t farbe = bild_farbe(bild, x, y);
        // Shading darkens the colours, so hues are matched instead of exact values: 0x009A00 has
        // no red and enough green and counts as front. Black edges count for neither.
        vorn += farbe < 0x010000 && farbe > 0x003000;
        // Magenta of some brightness: red equals blue and green is 0, as in 0x800080. A single
        // such pixel fails the test.
        hinten += farbe > 0x300000 && (farbe & 0xFF00) == 0 && farbe >> 16 == (farbe & 0xFF);
      }
    EXPECT_GT(vorn, 50000) << blickwinkel;
    EXPECT_EQ(hinten, 0) << blickwinkel;
  }
}

}  // namespace
}  // namespace korvex
