/*
 * Checks on random meshes whether one contact side counts as finer than the other in places only.
 * Two layers of wedges are laid over each other with a small gap, and their sides and nodes go to
 * the choice of partners. Evenly meshed layers must give no such places, a layer refined towards
 * one corner must, in either order of the two.
 */
#include "contact/kontaktpartner.h"

#include <gtest/gtest.h>

#include <cmath>
#include <functional>
#include <random>
#include <set>
#include <utility>

#include "model/pruefnetz.h"

using namespace korvex;

namespace {

constexpr int breite = 12000;  // of the lattice

// A layer of wedges as a mesher makes them: triangles of all shapes, so many cells across. `form` moves the nodes together.
Nahtpartner freies_netz(
    Pruefnetz& netz, int zellen, int unten, std::minstd_rand& zufall,
    const std::function<double(double)>& form = [](double u) { return u; }) {
  constexpr int dicke = 500;
  const int schritt = breite / zellen;
  std::map<std::pair<int, int>, std::pair<int, int>> ecken;
  // Nodes on the rim stay in place, inner ones move by up to a quarter of a cell. With 12 cells
  // that is -250 to 249 of 1000, so neighbours in a row never change places.
  const auto versatz = [&](int i) { return i % zellen ? static_cast<int>(zufall() % (schritt / 2)) - schritt / 4 : 0; };
  for (int x = 0; x <= zellen; ++x)
    for (int y = 0; y <= zellen; ++y) {
      const auto ort = [&](int i) {
        // Dividing by zellen * schritt instead of the width puts the last node at exactly 1, even
        // where 12000 / 14 was rounded down. A form must keep 0 and 1 and rise between them.
        return static_cast<int>(breite * form((i * schritt + versatz(i)) / (1. * zellen * schritt)));
      };
      const int laengs = ort(x);
      ecken[{x, y}] = {laengs, ort(y)};
    }
  Nahtpartner seite;
  std::set<int> knoten;
  for (int x = 0; x < zellen; ++x)
    for (int y = 0; y < zellen; ++y) {
      std::vector<std::pair<int, int>> z = {ecken[{x, y}], ecken[{x + 1, y}], ecken[{x + 1, y + 1}], ecken[{x, y + 1}]};
      // Turning the corners by one makes the cut run along the other diagonal.
      if (zufall() % 2) std::ranges::rotate(z, z.begin() + 1);
      for (const auto& [a, b, c] : {std::array{0, 1, 2}, std::array{0, 2, 3}}) {
        std::vector<Ort> keil;
        for (const int hoch : {0, dicke})
          for (const int i : {a, b, c}) keil.push_back({z[i].first, z[i].second, unten + hoch});
        const int e = netz.element(E_KEIL6, keil);
        for (int s = 1; s <= 5; ++s) seite.seiten.push_back(10 * e + s);
        for (const int k : zaehlinhalt(elementknoten_lesen(e))) knoten.insert(k);
      }
    }
  seite.knoten.assign(knoten.begin(), knoten.end());
  return seite;
}

// Whether the side that doesn't give the nodes on the whole gives them somewhere.
bool stellenweise(const Nahtpartner& erste, const Nahtpartner& zweite) {
  auto [slave, master] = kontaktpartner_bestimmen(erste, zweite);
  // After this the second side gives the nodes, and the question is put to the other.
  if (gibt_die_knoten(master, slave)) std::swap(slave, master);
  return ist_stellenweise_feiner(master, slave);
}

}  // namespace

// Its triangles differ from each other by more than that, but nowhere do all around a node.
TEST(Kontaktpartner, EinGleichmaessigesNetzGibtAlleKnotenOderKeine) {
  std::minstd_rand zufall(7);
  for (const int zellen : {12, 14, 20, 36})
    for (const bool vertauscht : {false, true}) {
      Pruefnetz netz;
      // The lower layer ends at 500, the upper starts at 501, so they share no nodes.
      const Nahtpartner unten = freies_netz(netz, vertauscht ? 12 : zellen, 0, zufall),
                        oben = freies_netz(netz, vertauscht ? zellen : 12, 501, zufall);
      EXPECT_FALSE(stellenweise(unten, oben)) << zellen << vertauscht;
    }
}

TEST(Kontaktpartner, EinVerfeinertesGibtSieStellenweise) {
  std::minstd_rand zufall(7);
  Pruefnetz netz;
  // Squaring shrinks the first of 8 cells to about 187 and stretches the last to about 2812,
  // against 1000 in the even layer.
  const Nahtpartner fein_an_der_ecke = freies_netz(netz, 8, 0, zufall, [](double u) { return u * u; }),
                    gleichmaessig = freies_netz(netz, 12, 501, zufall);
  EXPECT_TRUE(stellenweise(fein_an_der_ecke, gleichmaessig));
  EXPECT_TRUE(stellenweise(gleichmaessig, fein_an_der_ecke));
}
