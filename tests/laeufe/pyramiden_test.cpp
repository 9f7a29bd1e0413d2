// Pyramids whose bases lie on the surface of a part, as free meshers leave them: what pulls, presses or is glued there finds
// their whole faces.
#include <gtest/gtest.h>

#include <array>
#include <map>

#include "formats/ergebnisgroessen.h"
#include "laeufe/lauf.h"

namespace {

using Stelle = std::array<int, 3>;  // in quarters of a cell
// Edge length of a cell. Places in quarters are multiplied by zelle / 4: 4 becomes 10, the middle
// of an edge at 2 becomes 5, and 1, halfway between a corner and the centre, becomes 2.5.
constexpr double zelle = 10;

// Cells of six parts around a node in their middle, 2 x 2 of them: pyramids, or on the upper and lower side of some of them two
// tetrahedra.
struct Block {
  int ebene = 0;  // of the cells
  bool dreiecke = false;
  std::map<Stelle, int> knoten = {};
  std::string elemente = {};

  // A place that is already known keeps its number, so neighbouring elements share their nodes.
  // New ones count on from 1000 in layer 0 and from 2000 in layer 1; two layers therefore have
  // separate nodes where they meet.
  int nummer(const Stelle& s) {
    return knoten.try_emplace(s, 1000 * (ebene + 1) + static_cast<int>(knoten.size())).first->second;
  }

  // Writes the corners first and then the middle of each edge, in the order of the list of edges,
  // which has to be that of the element type.
  void element(const char* typ, const std::vector<Stelle>& ecken, const std::vector<std::array<std::size_t, 2>>& kanten) {
    std::vector<int> alle;
    for (const Stelle& s : ecken) alle.push_back(nummer(s));
    for (const auto& [a, b] : kanten) {
      Stelle mitte;
      // Divides without remainder: corners are at multiples of 4 and centres at 2 more, so the sum
      // of two ends is even.
      for (std::size_t i = 0; i < 3; ++i) mitte[i] = (ecken[a][i] + ecken[b][i]) / 2;
      alle.push_back(nummer(mitte));
    }
    // Counts on over blocks and cases, which keeps the element numbers of two layers in one deck
    // apart.
    static int letztes = 0;
    elemente += std::string("*ELEMENT, ELSET=V, TYPE=") + typ + "\n" + std::to_string(++letztes);
    for (const int k : alle) elemente += "," + std::to_string(k);
    elemente += "\n";
  }

  void vernetzen() {
    constexpr Stelle ecken[] = {{0, 0, 0}, {4, 0, 0}, {4, 4, 0}, {0, 4, 0}, {0, 0, 4}, {4, 0, 4}, {4, 4, 4}, {0, 4, 4}};
    // Bottom and top come first, which the choice of triangles below relies on. Corners run so
    // that the right-hand normal points into the cell, towards the tip; reversing one would turn
    // its element inside out.
    constexpr std::array<int, 4> seiten[] = {{0, 1, 2, 3}, {4, 7, 6, 5}, {0, 4, 5, 1}, {1, 5, 6, 2}, {2, 6, 7, 3}, {3, 7, 4, 0}};
    for (int i = 0; i < 4; ++i) {
      const auto ort = [&](const Stelle& s) { return Stelle{s[0] + 4 * (i / 2), s[1] + 4 * (i % 2), s[2] + 4 * ebene}; };
      for (int s = 0; s < 6; ++s) {
        std::vector<Stelle> e;
        for (const int c : seiten[s]) e.push_back(ort(ecken[c]));
        const Stelle mitte = ort({2, 2, 2});
        // Only the bottom and top faces of cells 0 and 3, which lie diagonally opposite, are
        // split. No other cell of the same layer touches these faces, so the mesh within the layer
        // still fits together.
        if (dreiecke && s < 2 && i % 3 == 0) {
          for (const auto& drei : {std::array{0, 1, 2}, std::array{0, 2, 3}})
            element("C3D10", {e[drei[0]], e[drei[1]], e[drei[2]], mitte}, {{0, 1}, {1, 2}, {2, 0}, {0, 3}, {1, 3}, {2, 3}});
          continue;
        }
        e.push_back(mitte);
        element("C3D13", e, {{0, 1}, {1, 2}, {2, 3}, {3, 0}, {0, 4}, {1, 4}, {2, 4}, {3, 4}});
      }
    }
  }

  std::string auf_hoehe(int z) const {
    std::string liste;
    for (const auto& [s, k] : knoten)
      if (s[2] == z) liste += std::to_string(k) + "\n";
    return liste;
  }
};

const std::string material = "*MATERIAL, NAME=M\n*ELASTIC\n210000., 0.3\n*SOLID SECTION, ELSET=V, MATERIAL=M\n";

}  // namespace

TEST(Pyramiden, EinZugAnIhrerGrundseiteIstUeberallGleich) {
  const std::vector<std::vector<Block>> faelle = {
      {{}}, {{.ebene = 0}, {.ebene = 1}}, {{.ebene = 0}, {.ebene = 1, .dreiecke = true}}};
  // Copied, since meshing fills the blocks.
  for (std::vector<Block> bloecke : faelle) {
    SCOPED_TRACE(std::to_string(bloecke.size()) + (bloecke.back().dreiecke ? " with triangles" : ""));
    std::string deck = material + "*NODE\n", lager;
    for (Block& b : bloecke) {
      b.vernetzen();
      for (const auto& [s, k] : b.knoten) {
        deck += korvex::formatiert("%i, %.4f, %.4f, %.4f\n", k, s[0] * zelle / 4, s[1] * zelle / 4, s[2] * zelle / 4);
        // Nodes on the three coordinate planes are held only at right angles to them, so the part
        // can contract sideways and the stress stays uniaxial.
        for (std::size_t i = 0; i < 3; ++i)
          if (s[i] == 0) lager += korvex::formatiert("%i, %i, %i\n", k, static_cast<int>(i) + 1, static_cast<int>(i) + 1);
      }
    }
    const int oben = 4 * static_cast<int>(bloecke.size());
    // The reference node sits over the middle of the 20 x 20 end face, so the pull has no lever
    // arm.
    deck += korvex::formatiert("9, %.4f, %.4f, %.4f\n", zelle, zelle, oben * zelle / 4);
    for (const Block& b : bloecke) deck += b.elemente;
    // Both sets lie at height 4, the top of the lower layer and the bottom of the upper one. The
    // fixed contact is what holds the layers together.
    if (bloecke.size() > 1)
      deck += "*NSET, NSET=U\n" + bloecke[0].auf_hoehe(4) + "*NSET, NSET=O\n" + bloecke[1].auf_hoehe(4) +
              "*CONTACT, NAME=C, FIXED\nU, O\n";
    deck += "*SURFACE, NAME=F, TYPE=NODE\n" + bloecke.back().auf_hoehe(oben) +
            "*COUPLING, CONSTRAINT NAME=K, REF NODE=9, SURFACE=F\n*DISTRIBUTING\n1, 6\n*STEP\n*STATIC\n*BOUNDARY\n" + lager +
            "*CLOAD\n9, 3, 4000.\n*NODE FILE\nU, NS\n*END STEP\n";
    Lauf lauf;
    ASSERT_EQ(lauf.rechnen(deck), 0) << lauf.protokoll;
    auto spannungen = lauf.werte(korvex::EB_KNOTENSPANNUNG);
    spannungen.erase(9);  // it stands in no element
    // One layer has 18 corners, 33 middles of cell edges, 4 centres and 32 nodes halfway to them:
    // 87. The bound keeps the loop below from passing on a nearly empty result.
    EXPECT_GT(spannungen.size(), 80u);
    // 4000 on 20 x 20 gives 10 in the third component and nothing in the others.
    for (const auto& [knoten, s] : spannungen)
      for (std::size_t i = 0; i < 6; ++i) ASSERT_NEAR(s[i], i == 2 ? 10 : 0, 0.01) << "node " << knoten << ", component " << i;
  }
}

// A quadratic one has the middles of its edges behind the corners.
TEST(Pyramiden, DruckAufJedeSeiteKommtGanzAn) {
  const std::string netz =
      "*NODE\n1, 0., 0., 0.\n2, 10., 0., 0.\n3, 10., 10., 0.\n4, 0., 10., 0.\n5, 5., 5., 10.\n6, 5., 0., 0.\n7, 10., 5., 0.\n"
      "8, 5., 10., 0.\n9, 0., 5., 0.\n10, 2.5, 2.5, 5.\n11, 7.5, 2.5, 5.\n12, 7.5, 7.5, 5.\n13, 2.5, 7.5, 5.\n*ELEMENT, ELSET=V, TYPE=";
  // The base has an area of 100, so it is pushed up with 200. For the side at y = 0, half the
  // cross product of (10, 0, 0) and (5, 5, 10) is (0, -50, 25); pressure acts against this outward
  // normal, which gives (0, 100, -50). The five forces add up to zero.
  constexpr Stelle kraefte[] = {{0, 0, 200}, {0, 100, -50}, {-100, 0, -50}, {0, -100, -50}, {100, 0, -50}};  // 2 MPa times area
  for (const char* element : {"C3D5\n1, 1, 2, 3, 4, 5\n", "C3D13\n1, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13\n"})
    for (int seite = 1; seite <= 5; ++seite) {
      Lauf lauf;
      ASSERT_EQ(
          lauf.rechnen(material + netz + element + "*STEP\n*STATIC\n*BOUNDARY\n1, 1, 3\n2, 1, 3\n3, 1, 3\n4, 1, 3\n*DLOAD\n1, P" +
                       std::to_string(seite) + ", 2.\n*NODE FILE\nRF\n*END STEP\n"),
          0)
          << lauf.protokoll;
      // Only the corners of the base are held, so their reactions together have to balance the
      // load, whatever its split among the nodes.
      for (std::size_t i = 0; i < 3; ++i)
        EXPECT_NEAR(lauf.summe(korvex::EB_REAKTIONSKRAFT, i), -kraefte[seite - 1][i], 0.01) << element << seite;
    }
}
