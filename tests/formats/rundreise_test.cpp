// A model of another program, written in each format and read back: the same loads and supports at the same places.
#include <gtest/gtest.h>

#include <map>
#include <set>

#include "formats/abaqus_schreiben.h"
#include "formats/ansys.h"
#include "formats/fremdlastfaelle.h"
#include "formats/lesemeldungen.h"
#include "formats/nastrandeck.h"
#include "mesh/elementmass.h"
#include "model/element.h"
#include "model/knoten.h"
#include "model/randbedingungsziele.h"
#include "model/topologie.h"

using namespace korvex;

namespace {

// Load case, numbers of the nodes of a place, and direction: to the sum of what acts there during the run. Pressures have
// direction 0, supports count from 11.
using Wirkungen = std::map<std::tuple<int, std::set<int>, int>, float>;

// Reduces the conditions of the model to what acts where. Formats may split, merge or reorder
// conditions, so comparing the records themselves would fail for equal models.
Wirkungen wirkungen() {
  Wirkungen alle;
  // Curves are numbered in the order they occur: the first becomes case 1, the second case 2,
  // whatever their index. Loads without a curve refer to 0 and stay in case 0.
  std::map<int, int> faelle = {{0, 0}};
  for (int i = 1; i <= randbedingungen_anzahl(); ++i)
    if (randbedingungstyp_lesen(i) == R_AMPLITUDE) faelle.emplace(i, static_cast<int>(faelle.size()));
  for (int i = 1; i <= randbedingungen_anzahl(); ++i) {
    const int* r = randbedingungen_lesen(i);
    const int typ = r[RW_TYP], stelle = r[RW_STELLE];
    // The record of a curve holds no single value at this place, so it is not decoded.
    const float wert = typ == R_AMPLITUDE ? 0 : i2f(&r[RW_WERT]);
    // A load whose case lies behind the end of the run never acts and is left out. The curve is
    // tested first, because 0 means that there is none.
    if (typ == R_PUNKTLAST && r[RW_AMPLITUDE] && lastfall_der_amplitude(r[RW_AMPLITUDE]) > berechnungsdauer()) continue;
    // Several loads at one node and direction add up, so it does not matter whether a format
    // writes them singly or as a sum.
    if (typ == R_PUNKTLAST)
      for (const int k : zielknoten(r)) alle[{faelle[r[RW_AMPLITUDE]], {knotennummer_lesen(k)}, stelle}] += wert;
    // The place of a support is a bit mask: bits 0 to 2 give the directions 11, 12 and 13. A
    // prescribed value is set and not added, as two supports at one place do not add up.
    if (typ == R_VERSCHIEBUNG)
      for (const int k : zielknoten(r))
        for (int d = 0; d < 6; ++d)
          if (stelle >> d & 1) alle[{0, {knotennummer_lesen(k)}, 11 + d}] = wert;
    if (typ == R_FLAECHENLAST)
      for (const int e : zielelemente(r)) {
        // The count and up to four corners.
        int seite[5];
        seitenknoten_ohne_physik_bestimmen(1, e, stelle, seite);
        // The element number goes in with a minus sign, so it cannot be confused with a node.
        std::set<int> ecken = {-elementnummer_lesen(e)};  // two elements may share the face
        for (int k = 1; k <= seite[0]; ++k) ecken.insert(knotennummer_lesen(seite[k]));
        alle[{faelle[r[RW_AMPLITUDE]], ecken, 0}] += wert;
      }
  }
  return alle;
}

// The marks are needed just while the deck is written. The result is kept aside so that they are
// switched off again before returning, whether or not the writing succeeded.
int deck_schreiben(const std::string& pfad) {
  ausgabegroessen_markieren(1);
  const int geschrieben = ausgabedatei_schreiben(pfad);
  ausgabegroessen_markieren(0);
  return geschrieben;
}

}  // namespace

TEST(Rundreise, LastenUndLagerUeberstehenJedesFormat) {
  const Testnastran deck;
  std::string karten =
      "MAT1,1,210000.,,0.3\nPSOLID,1,1\nPSHELL,2,1,2.\nPROD,3,1,4.\nPBAR,4,1,1.,2.,2.,1.\n"
      "CHEXA,1,1,1,2,3,4,5,6\n,7,8\nCPENTA,2,1,2,9,3,6,10,7\nCTETRA,3,1,5,6,7,11\nCQUAD4,4,2,1,2,6,5\nCTRIA3,5,2,2,9,6\n"
      "CROD,6,3,8,11\nCBAR,7,4,4,12,0.,0.,1.\nSPC1,1,123,1,2,3\nSPC,1,4,2,0.25\n"
      "FORCE,1,5,,10.,1.,0.,2.\nMOMENT,2,12,,7.,0.,1.,0.\nFORCE,2,5,,3.,1.,0.,0.\n"
      "PLOAD4,2,4,5.\nPLOAD4,1,5,6.\nPLOAD4,1,3,8.,,,,5,11\nPLOAD4,2,2,9.,,,,2\nPLOAD4,2,2,4.,,,,10\nPLOAD4,1,2,3.,,,,2,7\n";
  // Two opposite corners name a face of the hexahedron; the six pairs cover all its faces. 2,7 is
  // also the face of the wedge, which has its own pressure of 3 in the same case.
  for (const char* ecken : {"1,3", "5,7", "1,6", "2,7", "3,8", "4,5"}) karten += "PLOAD4,1,1,2.,,,," + std::string(ecken) + "\n";
  const float orte[12][3] = {{0, 0, 0}, {1, 0, 0}, {1, 1, 0}, {0, 1, 0}, {0, 0, 1},     {1, 0, 1},
                             {1, 1, 1}, {0, 1, 1}, {2, 0, 0}, {2, 0, 1}, {.5, .5, 2.f}, {0, 3, 0}};
  for (int k = 0; k < 12; ++k) karten += formatiert("GRID,%i,,%.3f,%.3f,%.3f\n", k + 1, orte[k][0], orte[k][1], orte[k][2]);

  // All writers are brought to one signature. The lambda captures nothing and so converts to the
  // function pointer.
  const struct {
    const char* name;
    int (*schreiben)(const std::string&);
  } formate[] = {{"neu.inp", deck_schreiben}, {"neu.dat", nastrandaten_schreiben}, {"neu.cdb", [](const std::string& p) {
                                                                                      return ansysdaten_schreiben(p, 1);
                                                                                    }}};
  for (const auto& format : formate) {
    SCOPED_TRACE(format.name);
    deck.importieren("SPC = 1\nSUBCASE 1\nLOAD = 1\nSUBCASE 2\nLOAD = 2\n", karten);
    // Has to be taken before the model is cleared for reading back.
    const Wirkungen vorher = wirkungen();
    // Three nodes with three directions and one with a single one make 10. The first force has two
    // components, 10 * 1 and 10 * 2, the moment and the second force one each.
    ASSERT_EQ(vorher.size(), 26u);  // 10 supports, 4 forces and moments, 12 pressures
    const int elemente = element_anzahl();
    // Drops the messages of the import, so that the check after writing sees those of the writer
    // alone.
    lesemeldungen_abholen();
    ASSERT_TRUE(format.schreiben(deck.pfad(format.name)));
    EXPECT_TRUE(lesemeldungen_abholen().erste.empty());
    // The parameters are reset too, so the load case setting checked below has to come from the
    // file just read.
    parameter_initialisieren();
    parameter_schreiben(P_PREPOST, 1);
    daten_initialisieren();
    modell_importieren(deck.pfad(format.name));
    EXPECT_EQ(element_anzahl(), elemente);
    EXPECT_EQ(parameter_lesen(P_LASTFAELLE), 1);
    const Wirkungen nachher = wirkungen();
    for (const auto& [ort, wert] : vorher) {
      const auto eintrag = nachher.find(ort);
      const auto& [fall, knoten, richtung] = ort;
      // The values went through text, hence the tolerance. The iterator is read only if the entry
      // was found.
      EXPECT_TRUE(eintrag != nachher.end() && std::abs(eintrag->second - wert) < 1e-5)
          << "case " << fall << ", element or node " << *knoten.begin() << ", direction " << richtung << ": " << wert;
    }
    // The loop finds what was lost or changed; the equal count rules out additional effects.
    EXPECT_EQ(nachher.size(), vorher.size());
  }
}

// A load without a curve acts in each load case. One that no load case chooses must not act in the place of another, which is
// not read.
TEST(Rundreise, LastenWirkenInIhrenLastfaellen) {
  const Testnastran deck;
  const struct {
    const char *steuerung, *lasten;
    bool staendige;
    // The load of 5 on node 8 is given once without a curve and must come back in case 1 and in
    // case 2.
    Wirkungen erwartet;
  } faelle[] = {
      {"SUBCASE 1\nLOAD = 1\nSUBCASE 2\nLOAD = 2\n",
       "FORCE,1,7,,1.,1.,0.,0.\nFORCE,2,7,,2.,1.,0.,0.\n",
       true,
       {{{1, {7}, 1}, 1.f}, {{2, {7}, 1}, 2.f}, {{1, {8}, 3}, 5.f}, {{2, {8}, 3}, 5.f}}},
      {"LOAD = 9\n", "GRAV,9,,9.81,1.,0.,0.\nFORCE,1,7,,1.,1.,0.,0.\n", false, {}},
  };
  for (const auto& f : faelle)
    for (const char* name : {"neu.dat", "neu.cdb"}) {
      SCOPED_TRACE(std::string(name) + ": " + f.steuerung);
      parameter_initialisieren();
      parameter_schreiben(P_PREPOST, 1);
      deck.importieren(f.steuerung, std::string("GRID,7,,0.,0.,0.\nGRID,8,,1.,0.,0.\nCROD,1,1,7,8\nPROD,1,1,1.\n") +
                                        "MAT1,1,1.,,0.3\n" + f.lasten);
      // Five values follow: type, node, direction, curve and the bits of the value. The node is
      // given by its position, so 2 means the node numbered 8; curve 0 means none.
      const int staendig[] = {5, R_PUNKTLAST, 2, 3, 0, float2integer(5)};
      if (f.staendige) randbedingungen_schreiben(staendig);
      ASSERT_TRUE(std::string(name).ends_with("dat") ? nastrandaten_schreiben(deck.pfad(name))
                                                     : ansysdaten_schreiben(deck.pfad(name), 1));
      daten_initialisieren();
      modell_importieren(deck.pfad(name));
      // Compared exactly, which works because the loads are small whole numbers.
      EXPECT_EQ(wirkungen(), f.erwartet);
    }
}

// One element of each shape, with another pressure on each of its faces.
TEST(Rundreise, DruckBleibtAufSeinerSeite) {
  const Testnastran deck;
  const float orte[8][3] = {{0, 0, 0}, {2, 0, 0}, {2, 2, 0}, {0, 2, 0}, {0, 0, 2}, {2, 0, 2}, {2, 2, 2}, {0, 2, 2}};
  // Corners of the cube for each shape, found by its number of corners. The tetrahedron takes 1,
  // 2, 4 and 5, so its faces differ in their nodes.
  const std::map<int, std::vector<int>> ecken = {
      {4, {1, 2, 4, 5}}, {5, {1, 2, 3, 4, 5}}, {6, {1, 2, 4, 5, 6, 8}}, {8, {1, 2, 3, 4, 5, 6, 7, 8}}};
  for (const int typ : {E_TETRAEDER4, E_TETRAEDER10, E_PYRAMIDE5, E_PYRAMIDE13, E_KEIL6, E_KEIL15, E_HEXAEDER8,
                        E_HEXAEDER8_REDUZIERT, E_HEXAEDER20}) {
    const Elementgestalt& g = elementgestalt(typ);
    for (const char* name : {"neu.dat", "neu.cdb"}) {
      SCOPED_TRACE(std::string(g.name) + " " + name);
      // Brings material and property but no nodes, so the numbers given below start at 1.
      deck.importieren("MAT1,1,210000.,,0.3\nPSOLID,1,1");
      std::vector<int> satz = {typ, 1, 1, g.knoten};
      // Nodes are numbered in the order of the element, not of the cube: corner 5 of the cube
      // becomes node 4 of the tetrahedron.
      for (const int e : ecken.at(g.ecken)) satz.push_back(knoten_schreiben(knoten_anzahl() + 1, orte[e - 1]));
      // Positions within the element serve directly as node numbers here, which holds only because
      // the model was empty. The edge nodes have to come in the order of the element, since each
      // is appended to the record.
      for (const auto& [knoten, ecke1, ecke2] : kantenmitten(typ)) {
        float mitte[3];
        ablegen(0.5 * (knotenort(ecke1) + knotenort(ecke2)), mitte);
        satz.push_back(knoten_schreiben(knoten, mitte));
      }
      element_schreiben(satz.data());
      for (int seite = 1; seite <= g.seiten; ++seite) {
        // The pressure equals the number of the face, so two exchanged faces give different values
        // and cannot cancel out.
        const int last[] = {5, R_FLAECHENLAST, 1, seite, 0, float2integer(static_cast<float>(seite))};
        randbedingungen_schreiben(last);
      }
      const Wirkungen vorher = wirkungen();
      ASSERT_TRUE(std::string(name).ends_with("dat") ? nastrandaten_schreiben(deck.pfad(name))
                                                     : ansysdaten_schreiben(deck.pfad(name), 1));
      daten_initialisieren();
      lesemeldungen_abholen();
      modell_importieren(deck.pfad(name));
      EXPECT_TRUE(lesemeldungen_abholen().erste.empty());
      EXPECT_EQ(wirkungen(), vorher);
    }
  }
}
