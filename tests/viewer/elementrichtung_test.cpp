/*
 * Checks that shells can be turned over and volumes aligned by three nodes, and that loads follow
 * their elements. Each test builds a mesh with a known orientation, plays picks, Undo and Save,
 * and then compares node order, journal records and messages. The picks stand in the journal until
 * Save carries them out, so the record count is checked before it.
 */
#include "model/netzmass.h"
#include "model/randbedingung.h"
#include "viewer/spieler.h"

namespace korvex {
namespace {

struct Elementrichtung : Spieler {};

// The z part of the cross product of the edges from corner 1 to corners 2 and 3; corners count
// from 1. For a unit square in the plane it is exactly 1 or -1, so it can be compared without a
// tolerance.
double normale(int element) {
  const int* k = elementknoten_lesen(element);
  return kreuzprodukt(ort(k[2]) - ort(k[1]), ort(k[3]) - ort(k[1])).z;
}

// Three squares in a row, the middle one upside down.
TEST_F(Elementrichtung, Schalen) {
  const auto netz = [] {
    Pruefnetz n;
    n.gitter(E_VIERECK4, 3, 1);
    // Exchanging corners 2 and 4 reverses the way around the square while corners 1 and 3 keep
    // their places.
    std::swap(elementknoten_lesen(2)[2], elementknoten_lesen(2)[4]);
  };
  const auto stehen = [](const char* vorzeichen) {
    return [=] {
      for (int e = 1; e <= 3; ++e) EXPECT_EQ(normale(e), vorzeichen[e - 1] == '+' ? 1 : -1) << e;
    };
  };
  // The first Save turns square 2. In the second round 1 and 3 are picked for turning, while 2 is
  // picked under "anzeigen" and must stay as it is; Undo then takes back 3, which leaves one
  // record and only square 1 turned.
  const Spiel spiel =
      spielen(netz, {"MI_ElementFlaechenorientierung", "EY_Elementauswahl = A", "EY_Elementauswahl = 1 2", "BT_MenuSpeichern",
                     stehen("+++"), "CX_ElementorientierungAuswahl = Orientierung drehen", "EY_Elementauswahl = 1",
                     "EY_Elementauswahl = 3", "CX_ElementorientierungAuswahl = Orientierung anzeigen", "EY_Elementauswahl = 2",
                     "CX_ElementorientierungAuswahl = Orientierung drehen", "BT_ElementauswahlUndo",
                     [] { EXPECT_EQ(prepost_anzahl(), 1); }, "BT_MenuSpeichern", stehen("-++")});
  EXPECT_EQ(spiel.meldungen, "Nachricht: 1 Schalen sind gewendet, mit ihrem Druck und ihren Schichten\n");
}

// The pressure on the top of a hexahedron stands on side 1 when the top has become the bottom, at the same four nodes.
TEST_F(Elementrichtung, Volumen) {
  const auto netz = [] {
    Pruefnetz n;
    n.wuerfel(E_HEXAEDER8, 2);
    // Five words follow the first: the kind of load, element 5, its side 2, a zero and the
    // pressure 3.
    const int druck[] = {5, R_FLAECHENLAST, 5, 2, 0, float2integer(3)};
    randbedingungen_schreiben(druck);
  };
  // Needed before the list is put together: klick reads the nodes of element 5 at once, not when
  // the list is played. spielen then builds the same mesh for itself.
  netz();
  const auto klick = [](int ecke) { return "Klick Knoten " + std::to_string(elementknoten_lesen(5)[ecke]); };  // on the top
  // Nodes 1 and 27 are opposite corners of the whole cube and share no element, and 99 is beyond
  // its 27 nodes: two messages and no record. Three nodes make an alignment, whether clicked
  // singly or typed in two entries, as 19 20 and then 22. They lie on top, at height 2, and so
  // corners 1 to 4 of element 5 must end there.
  const Spiel spiel =
      spielen(netz, {"MI_ElementVolumenausrichtung", "EY_ElementausrichtungKnoten = 1 2 27", "EY_ElementausrichtungKnoten = 99",
                     [] { EXPECT_EQ(prepost_anzahl(), 0); }, klick(5), klick(6), klick(7),
                     [] {
                       EXPECT_EQ(prepostkey(1), 32151);
                       EXPECT_EQ(prepost_lesen(1)[1], 8);
                     },
                     "BT_NurUndo", [] { EXPECT_EQ(prepost_anzahl(), 0); }, "EY_ElementausrichtungKnoten = 19 20",
                     "EY_ElementausrichtungKnoten = 22", "Bild elementausrichtung", "BT_MenuSpeichern",
                     [] {
                       const int* b = randbedingungen_lesen(1);
                       EXPECT_EQ(b[RW_STELLE], 1);
                       for (int i = 1; i <= 4; ++i) EXPECT_EQ(ort(elementknoten_lesen(5)[i]).z, 2);
                     }});
  constexpr char kein_element[] =
      "Nachricht: es kann kein Element gefunden werden, das mit den Ausrichtungsknoten orientiert werden kann\n";
  EXPECT_EQ(spiel.meldungen, std::string(kein_element) + kein_element);
}

}  // namespace
}  // namespace korvex
