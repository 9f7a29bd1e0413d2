#include "geometry/kantennetz.h"

#include <gtest/gtest.h>

using namespace korvex;

// Every step that smooths a mesh asks this for every element. A corner far away, as damaged files have it, ends most of the mesh:
// walking around it each time took for ever.
TEST(Kantennetz, EinKnotenMitUnzaehligenElementenGiltAlsRand) {
  for (const int anzahl : {3, 500, 2000}) {
    Kantennetz netz;
    for (int i = 0; i < anzahl; ++i) netzelement_anfuegen(netz, {1, 2 + i, 2 + (i + 1) % anzahl, 0});
    EXPECT_EQ(elemente_um_knoten(netz, 1, 1).size(), anzahl < 1000 ? anzahl : 0);
  }
}
