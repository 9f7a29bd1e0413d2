#include "contact/nahtkoerper.h"

#include <gtest/gtest.h>

#include <cmath>
#include <map>

#include "mesh/seiten.h"
#include "model/property.h"
#include "model/pruefnetz.h"

using namespace korvex;

namespace {

// All nodes move a little, so that no face is even and no edge straight.
void verbiegen() {
  for (int k = 1; k <= knoten_anzahl(); ++k)
    for (int i = 0; i < 3; ++i) knotenkoordinaten(k)[i] += 0.06f * std::sin(static_cast<float>(7 * k + 3 * i));
}

std::shared_ptr<Nahtteil> ganzes_teil(int knoten, const Knotenelemente& netz) {
  Nahtpartner p;
  for (int k = 1; k <= knoten; ++k) p.knoten.push_back(k);
  p.seiten = seiten_zwischen(p.knoten, netz);
  return nahtteil_bilden(p, netz);
}

}  // namespace

// The weights lead back to the place of the node: what grows evenly doesn't press on it.
TEST(Nahtkoerper, GewichteFuehrenZumOrtZurueck) {
  for (const int typ : {E_TETRAEDER4, E_TETRAEDER10, E_KEIL6, E_KEIL15, E_HEXAEDER8, E_HEXAEDER8_REDUZIERT, E_HEXAEDER20}) {
    SCOPED_TRACE(typ);
    Pruefnetz netz;
    const int element = netz.element(typ, einzelecken(typ)), ecken = knoten_anzahl();
    verbiegen();
    const float innen[] = {0.3f, 0.2f, 0.25f}, aussen[] = {0.7f, 0.6f, 1.4f};
    const int k = knoten_schreiben(1000, innen), weg = knoten_schreiben(1001, aussen);
    const Knotenelemente elemente = knotenelemente_bestimmen();
    const int beide[] = {k, weg};
    const Nahtkoerper koerper = koerper_auflisten(beide, *ganzes_teil(ecken, elemente), elemente);
    const Auflage a = in_koerper_auflegen(k, koerper);
    EXPECT_EQ(a.seite / 10, element);
    Vektor ort{0, 0, 0};
    for (const auto& [traeger, gewicht] : a.traeger) ort = ort + static_cast<double>(gewicht) * knotenort(traeger);
    EXPECT_LT(laenge(ort - vektor(innen)), 1e-5);
    EXPECT_EQ(in_koerper_auflegen(weg, koerper).seite, 0);
  }
}

// A row of beams goes into a cube from above, another one lies inside. The first is held by its section where it passes through
// the face, the second by the cube alone.
TEST(Nahtkoerper, NurFreieReihenGebenDrehungenWeiter) {
  constexpr int wege = 7, alle = 63;
  Pruefnetz netz;
  netz.element(E_HEXAEDER8, zelle(0, 0, 0));
  Nahtpartner block, balken;
  for (int k = 1; k <= knoten_anzahl(); ++k) block.knoten.push_back(k);
  netz.element(E_BALKEN, {{1, 1, 2}, {1, 1, 4}});
  netz.element(E_BALKEN, {{1, 1, 4}, {1, 1, 9}});
  netz.element(E_BALKEN, {{3, 1, 1}, {3, 2, 3}});
  const int rund[] = {5, 2, float2integer(0.05f), float2integer(1), float2integer(1), 0};  // radius, and where the section looks
  const int property = property_schreiben("STAB", PROPERTY_BALKEN, 0);
  propertywerte_schreiben(rund);
  for (int e = 2; e <= element_anzahl(); ++e) elementproperty_aendern(e, property);
  for (int k = block.knoten.back() + 1; k <= knoten_anzahl(); ++k) balken.knoten.push_back(k);
  const Knotenelemente elemente = knotenelemente_bestimmen();
  block.seiten = seiten_zwischen(block.knoten, elemente);
  Nahtteile teile;
  Angebundene angebundene;
  std::map<int, int> grade;
  for (const Auflage& a : naht_bestimmen(balken, block, elemente, teile, -1, &angebundene).auflagen)
    grade[a.knoten()] = a.freiheitsgrade;
  const std::map<int, int> soll = {{netz.knoten({1, 1, 2}), wege},
                                   {netz.knoten({1, 1, 4}), alle},
                                   {netz.knoten({3, 1, 1}), alle},
                                   {netz.knoten({3, 2, 3}), alle}};
  EXPECT_EQ(grade, soll);
}
