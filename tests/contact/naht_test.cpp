#include "contact/naht.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <iterator>
#include <map>
#include <set>
#include <utility>
#include <vector>

#include "mesh/seiten.h"
#include "model/property.h"
#include "model/pruefnetz.h"

using namespace korvex;

namespace {

// A grid of elements from one corner to the other, given with all of its nodes and faces, as a set of a whole part does.
Nahtpartner teil(Pruefnetz& netz, int typ, const Ort& von, const Ort& schritt, const Ort& teile) {
  Nahtpartner seite;
  std::set<int> knoten;
  const bool blech = elementgestalt(typ).dimension == 2;
  for (int z = 0; z < teile[2]; ++z)
    for (int y = 0; y < teile[1]; ++y)
      for (int x = 0; x < teile[0]; ++x) {
        std::vector<Ort> ecken;
        for (const Ort& e : {Ort{0, 0, 0}, {1, 0, 0}, {1, 1, 0}, {0, 1, 0}, {0, 0, 1}, {1, 0, 1}, {1, 1, 1}, {0, 1, 1}})
          ecken.push_back({von[0] + schritt[0] * (x + e[0]), von[1] + schritt[1] * (y + e[1]), von[2] + schritt[2] * (z + e[2])});
        if (blech && schritt[2]) ecken = {ecken[0], ecken[1], ecken[5], ecken[4]};  // upright
        const int e = netz.element(typ, ecken);
        for (int s = 1; s <= (blech ? 1 : 6); ++s) seite.seiten.push_back(10 * e + s);
        for (const int k : zaehlinhalt(elementknoten_lesen(e))) knoten.insert(k);
      }
  seite.knoten.assign(knoten.begin(), knoten.end());
  return seite;
}

// Who hangs on which face.
std::set<std::pair<int, int>> haengende(const Naht& naht) {
  std::set<std::pair<int, int>> paare;
  for (const Auflage& a : naht.auflagen) paare.emplace(a.knoten(), a.seite);
  return paare;
}

void anfuegen(Nahtpartner& seite, const Nahtpartner& weitere) {
  seite.knoten.insert(seite.knoten.end(), weitere.knoten.begin(), weitere.knoten.end());
  seite.seiten.insert(seite.seiten.end(), weitere.seiten.begin(), weitere.seiten.end());
}

struct Bau {
  int typ;
  Ort von, schritt, teile;
};

}  // namespace

// Two whole parts, named in either order: who hangs, and what is handed on.
TEST(Naht, WerAnWemHaengt) {
  const Bau platte = {112, {0, 0, 0}, {16, 16, 4}, {3, 3, 2}}, blech = {104, {0, 0, 9}, {8, 8, 0}, {6, 6, 1}};
  constexpr int unten = 9;  // the height above which the other part begins
  const struct {
    const char* fall;
    Bau erstes, zweites;
    int knoten, freiheitsgrade;
    bool immer_das_zweite;  // hangs, whoever is named first
  } faelle[] = {
      {"a block smaller than an element of the plate", platte, {112, {18, 18, unten}, {8, 8, 8}, {1, 1, 2}}, 4, 7, true},
      {"a block as fine as the one below",
       {112, {0, 0, 0}, {8, 8, 4}, {4, 4, 1}},
       {112, {0, 0, 5}, {8, 8, 4}, {4, 4, 1}},
       25,
       7,
       false},
      {"a block over several of them", platte, {112, {4, 4, unten}, {4, 4, 8}, {8, 8, 2}}, 81, 7, true},
      {"a sheet on a solid", platte, blech, 49, 7, true},
      {"a sheet on a sheet", {104, {0, 0, 0}, {8, 8, 0}, {6, 6, 1}}, {104, {8, 8, 4}, {4, 4, 0}, {5, 5, 1}}, 36, 63, true},
      {"a sheet that stands on a solid", platte, {104, {3, 20, unten}, {6, 0, 6}, {4, 1, 3}}, 5, 63, true},
      {"beside it", platte, {112, {80, 0, 40}, {8, 8, 8}, {2, 2, 2}}, 0, 0, true},
  };
  for (const auto& f : faelle)
    for (const bool getauscht : {false, true}) {
      Pruefnetz netz;
      const Nahtpartner erstes = teil(netz, f.erstes.typ, f.erstes.von, f.erstes.schritt, f.erstes.teile);
      const Nahtpartner zweites = teil(netz, f.zweites.typ, f.zweites.von, f.zweites.schritt, f.zweites.teile);
      const Knotenelemente elemente = knotenelemente_bestimmen();
      const std::vector<Auflage> auflagen =
          getauscht ? auflagen_bestimmen(erstes, zweites, elemente) : auflagen_bestimmen(zweites, erstes, elemente);
      const bool haengt_zweites = !getauscht || f.immer_das_zweite;
      if (haengt_zweites) {
        EXPECT_EQ(std::ssize(auflagen), f.knoten) << f.fall << getauscht;
        for (const Auflage& a : auflagen) EXPECT_EQ(a.freiheitsgrade, f.freiheitsgrade) << f.fall << getauscht;
      }
      EXPECT_EQ(auflagen.empty(), f.knoten == 0) << f.fall << getauscht;
      for (const Auflage& a : auflagen) {
        EXPECT_EQ(std::ranges::binary_search(zweites.knoten, a.knoten()), haengt_zweites) << f.fall << getauscht;
        EXPECT_EQ(std::ranges::binary_search(zweites.knoten, a.form.knoten[1]), !haengt_zweites) << f.fall << getauscht;
        EXPECT_LE(std::abs(hebel_bestimmen(a.form, a.gewichte).z), 1) << f.fall << getauscht << ": not the far side of a part";
      }
    }
}

// The upper arm of a fork looks at the block below too, but the lower one is between them.
TEST(Naht, NichtsLiegtDazwischen) {
  Pruefnetz netz;
  const Nahtpartner block = teil(netz, 112, {0, 0, 0}, {8, 8, 8}, {2, 2, 1});
  Nahtpartner gabel = teil(netz, 112, {0, 0, 9}, {4, 4, 2}, {4, 4, 1});
  const Nahtpartner oben = teil(netz, 112, {0, 0, 13}, {4, 4, 2}, {4, 4, 1});
  anfuegen(gabel, oben);
  const std::vector<Auflage> auflagen = auflagen_bestimmen(gabel, block, knotenelemente_bestimmen());
  EXPECT_EQ(auflagen.size(), 25u);
  for (const Auflage& a : auflagen) EXPECT_EQ(knotenkoordinaten(a.knoten())[2], 9 / 4.f);
}

// Circles of unlike division end a little beside each other: their rims belong to the joint.
TEST(Naht, RandLiegtEinWenigDaneben) {
  Pruefnetz netz;
  const Nahtpartner unten = teil(netz, 112, {0, 0, 0}, {16, 16, 8}, {1, 1, 1}),
                    oben = teil(netz, 112, {0, 0, 9}, {4, 4, 8}, {4, 4, 1});
  for (const int k : oben.knoten) {
    float* ort = knotenkoordinaten(k);
    for (int i = 0; i < 2; ++i) ort[i] += 0.02f * (ort[i] - 2);
    ort[2] -= 0.25f;
  }
  EXPECT_EQ(auflagen_bestimmen(oben, unten, knotenelemente_bestimmen()).size(), 25u);
}

// Half of its thickness reaches through the plate: the far side of that is as near as the top.
TEST(Naht, DickesBlechAufDuennerPlatte) {
  Pruefnetz netz;
  const Nahtpartner platte = teil(netz, 112, {0, 0, 0}, {8, 8, 1}, {4, 4, 2}),
                    blech = teil(netz, 104, {0, 0, 3}, {16, 16, 0}, {2, 2, 1});
  const int dicke[] = {2, float2integer(1.5f), 5}, section = property_schreiben("BLECH", PROPERTY_SCHALE, 0);
  propertywerte_schreiben(dicke);
  for (const int seite : blech.seiten) elementproperty_aendern(seite / 10, section);
  const std::vector<Auflage> auflagen = auflagen_bestimmen(platte, blech, knotenelemente_bestimmen());
  EXPECT_EQ(auflagen.size(), 25u);
  for (const Auflage& a : auflagen) EXPECT_EQ(knotenkoordinaten(a.knoten())[2], 0.5f);
}

// Their far sides are near, too, but no faces that somebody may have wanted to glue.
TEST(Naht, DuennePlattenAufeinander) {
  Pruefnetz netz;
  const Nahtpartner unten = teil(netz, E_HEXAEDER20, {0, 0, 0}, {80, 80, 2}, {3, 3, 1}),
                    oben = teil(netz, E_HEXAEDER20, {0, 0, 3}, {80, 80, 2}, {3, 3, 1});
  const Naht naht = naht_bestimmen(oben, unten, knotenelemente_bestimmen());
  EXPECT_EQ(naht.auflagen.size(), 40u);
  EXPECT_EQ(naht.ausgelassen, 0);
}

// A bridge on two feet: its middle stays free, however low the relief below it is. If it might be a bad fit, that is told.
//
//   +---+---+---+---+
//   +---+       +---+
// ==+===+=======+===+==
TEST(Naht, ReliefBleibtFrei) {
  for (const auto& [hoehe, ausgelassen] : {std::pair{4, 0.}, {1, 0.5}})  // above the feet, in quarters
    for (const bool getauscht : {false, true}) {
      Pruefnetz netz;
      const Nahtpartner platte = teil(netz, 112, {-8, -8, -9}, {16, 16, 8}, {5, 3, 1});
      Nahtpartner bruecke = teil(netz, 112, {0, 0, 0}, {16, 16, hoehe}, {1, 2, 1});
      anfuegen(bruecke, teil(netz, 112, {48, 0, 0}, {16, 16, hoehe}, {1, 2, 1}));
      anfuegen(bruecke, teil(netz, 112, {0, 0, hoehe}, {16, 16, 8}, {4, 2, 1}));
      const Knotenelemente elemente = knotenelemente_bestimmen();
      const Naht naht = getauscht ? naht_bestimmen(platte, bruecke, elemente) : naht_bestimmen(bruecke, platte, elemente);
      EXPECT_EQ(naht.auflagen.size(), 12u) << hoehe << getauscht;
      for (const Auflage& a : naht.auflagen) EXPECT_EQ(knotenkoordinaten(a.knoten())[2], 0) << hoehe << getauscht;
      EXPECT_NEAR(naht.ausgelassen, ausgelassen, 1e-6) << hoehe << getauscht;
    }
}

// A bench on a plate that is fine below one of its feet. There the plate's nodes hang where they lie on as much as the foot's do;
// else those between the foot's nodes hang, too, and stay where they are.
//
//   +---+---+---+---+
//   +---+       +---+
// ==+=+=+=+=+===+===+==
TEST(Naht, JedeSohleFuerSich) {
  for (const int versatz : {0, 2})
    for (const bool getauscht : {false, true}) {
      Pruefnetz netz;
      Nahtpartner platte = teil(netz, 112, {-8, -8, -8}, {4, 4, 8}, {10, 12, 1});
      Nahtpartner bank = teil(netz, 112, {versatz, 0, 1}, {16, 16, 16}, {1, 2, 1});
      anfuegen(platte, teil(netz, 112, {32, -8, -8}, {48, 48, 8}, {1, 1, 1}));
      anfuegen(bank, teil(netz, 112, {versatz + 48, 0, 1}, {16, 16, 16}, {1, 2, 1}));
      anfuegen(bank, teil(netz, 112, {versatz, 0, 17}, {16, 16, 8}, {4, 2, 1}));
      const Knotenelemente elemente = knotenelemente_bestimmen();
      const Naht naht = getauscht ? naht_bestimmen(platte, bank, elemente) : naht_bestimmen(bank, platte, elemente);
      int am_feinen = 0, am_groben = 0, von_der_platte = 0;
      for (const Auflage& a : naht.auflagen) {
        const bool oben = std::ranges::find(bank.knoten, a.knoten()) != bank.knoten.end();
        ++(!oben ? von_der_platte : knotenkoordinaten(a.knoten())[0] < 8 ? am_feinen : am_groben);
        EXPECT_EQ(a.traegt, oben || !versatz) << versatz << getauscht;
      }
      EXPECT_EQ(am_feinen, versatz ? 6 : 0) << getauscht;
      EXPECT_EQ(am_groben, 6) << versatz << getauscht;
      EXPECT_EQ(von_der_platte, versatz ? 4 * 9 - 6 : 5 * 9) << getauscht;
    }
}

// A tongue stands in a slot, with some play at its sides. Given as a whole it is glued to the floor alone; who picks its sides
// and the walls wants these glued, though each corner of the tongue lies on one of them.
TEST(Naht, FederInIhrerNut) {
  constexpr int feder_ab = 1000;
  for (const bool ausgewaehlt : {false, true})
    for (const bool getauscht : {false, true}) {
      Pruefnetz netz;
      Nahtpartner nut = teil(netz, 112, {0, 0, -8}, {20, 20, 8}, {3, 2, 1}),
                  feder = teil(netz, 112, {feder_ab, 0, 0}, {20, 20, 20}, {1, 2, 4});
      for (const int x : {0, 40}) anfuegen(nut, teil(netz, 112, {x, 0, 0}, {20, 20, 20}, {1, 2, 3}));
      for (const auto& [ort, k] : netz.orte)
        if (ort[0] >= feder_ab) knotenkoordinaten(k)[0] = ort[0] == feder_ab ? 5.1f : 9.8f;
      std::ranges::sort(nut.knoten), nut.knoten.erase(std::ranges::unique(nut.knoten).begin(), nut.knoten.end());
      if (ausgewaehlt)
        for (Nahtpartner* p : {&nut, &feder}) {
          const auto an_der_wand = [&](int k) {
            const float* x = knotenkoordinaten(k);
            return x[0] > 4.9f && x[0] < 10.1f && x[2] >= 0;
          };
          std::erase_if(p->knoten, [&](int k) { return !an_der_wand(k); });
          std::erase_if(p->seiten, [&](int seite) {
            const Formpunkte f = seite_lesen(seite);
            return !std::all_of(f.knoten + 1, f.knoten + 1 + f.ecken, an_der_wand) || std::abs(seitennormale(f, false).x) < 0.9;
          });
        }
      const Knotenelemente elemente = knotenelemente_bestimmen();
      const Naht naht = getauscht ? naht_bestimmen(nut, feder, elemente) : naht_bestimmen(feder, nut, elemente);
      std::set<float> hoehen;
      for (const Auflage& a : naht.auflagen) hoehen.insert(knotenkoordinaten(a.knoten())[2]);
      EXPECT_EQ(hoehen, ausgewaehlt ? (std::set<float>{0, 5, 10, 15}) : (std::set<float>{0})) << getauscht;
      EXPECT_NEAR(naht.ausgelassen, ausgewaehlt ? 0 : 0.1, 1e-6) << getauscht;
    }
}

// A peg with a head, tight in its hole. Where wall and top meet, no node may hang on one that hangs on it by the other surface.
TEST(Naht, KeinRingUeberZweiFlaechen) {
  constexpr int zapfen_ab = 1000;
  Pruefnetz netz;
  Nahtpartner platte, zapfen = teil(netz, 112, {zapfen_ab + 16, 16, -16}, {16, 16, 16}, {1, 1, 1});
  for (const int x : {0, 16, 32})
    for (const int y : {0, 16, 32})
      if (x != 16 || y != 16) anfuegen(platte, teil(netz, 112, {x, y, -16}, {8, 8, 8}, {2, 2, 2}));
  for (const auto& [x, breite] : {std::pair{12, 4}, {16, 16}, {32, 4}})
    for (const auto& [y, tiefe] : {std::pair{12, 4}, {16, 16}, {32, 4}})
      anfuegen(zapfen, teil(netz, 112, {zapfen_ab + x, y, 0}, {breite, tiefe, 8}, {1, 1, 1}));
  for (const auto& [ort, k] : netz.orte) knotenkoordinaten(k)[0] = static_cast<float>(ort[0] % zapfen_ab) / 4;
  std::map<std::pair<int, int>, bool> haengt;  // on whom, and whether by the top
  const Naht naht = naht_bestimmen(zapfen, platte, knotenelemente_bestimmen());
  for (const Auflage& a : naht.auflagen)
    for (const auto& [traeger, gewicht] : a.traeger)
      if (gewicht > 0) haengt[{a.knoten(), traeger}] = std::abs(seitennormale(a.form, false).z) > 0.5;
  std::set<bool> flaechen;
  for (const auto& [wer, oben] : haengt) {
    flaechen.insert(oben);
    if (const auto umgekehrt = haengt.find({wer.second, wer.first}); umgekehrt != haengt.end()) {
      EXPECT_EQ(umgekehrt->second, oben) << wer.first << " " << wer.second;
    }
  }
  EXPECT_EQ(flaechen.size(), 2u);
}

// The sole of a foot rises by half a percent, and is glued as a whole. Between the nodes of the plate and the foot there is a gap
// everywhere, but no face that is left out.
TEST(Naht, SohleSteigtEinWenig) {
  for (const bool getauscht : {false, true}) {
    Pruefnetz netz;
    const Nahtpartner platte = teil(netz, 112, {0, 0, -8}, {20, 20, 8}, {12, 8, 1});
    const Nahtpartner fuss = teil(netz, 112, {85, 44, 0}, {14, 16, 8}, {5, 4, 1});
    for (const int k : fuss.knoten)
      if (float* p = knotenkoordinaten(k); p[2] == 0) p[2] = 0.005f * (p[0] - 85 / 4.f);
    const Knotenelemente elemente = knotenelemente_bestimmen();
    const Naht naht = getauscht ? naht_bestimmen(platte, fuss, elemente) : naht_bestimmen(fuss, platte, elemente);
    EXPECT_EQ(naht.auflagen.size(), 30u) << getauscht;
    EXPECT_EQ(naht.ausgelassen, 0) << getauscht;
  }
}

// Of a sheet that leans on another one only its lowest row is glued, and clamped.
TEST(Naht, SchraegesBlechStehtAufSeinerKante) {
  Pruefnetz netz;
  const Nahtpartner platte = teil(netz, 104, {0, 0, 0}, {8, 8, 0}, {6, 6, 1});
  Nahtpartner blech;
  for (int y = 4; y < 36; y += 8)
    for (int x = 12; x < 24; x += 4) {
      const int z = x - 12, e = netz.element(104, {{x, y, z}, {x + 4, y, z + 4}, {x + 4, y + 8, z + 4}, {x, y + 8, z}});
      const std::span<const int> knoten = zaehlinhalt(elementknoten_lesen(e));
      blech.knoten.insert(blech.knoten.end(), knoten.begin(), knoten.end());
      blech.seiten.push_back(10 * e + 1);
    }
  const std::vector<Auflage> auflagen = auflagen_bestimmen(platte, blech, knotenelemente_bestimmen());
  EXPECT_EQ(auflagen.size(), 5u);
  for (const Auflage& a : auflagen) {
    EXPECT_EQ(knotenkoordinaten(a.knoten())[0], 12 / 4.f);
    EXPECT_EQ(a.freiheitsgrade, 63);
  }
}

// At the edge of a plate two faces are equally near to a sheet that ends there. It stands on the one that its edge looks at, and
// lies on the other one only when it reaches over that.
TEST(Naht, BlechAmRandDerPlatte) {
  constexpr Ort hoch{6, 0, 8}, flach{6, 8, 0}, oben{0, 0, 1}, vorn{0, -1, 0};
  const struct {
    const char* fall;
    Ort von, schritt, normale;  // of the faces that carry it
    bool ganz;                  // or its edge alone
  } faelle[] = {{"upright", {3, 0, 8}, hoch, oben, true},
                {"upright, half of its thickness inside", {3, 1, 8}, hoch, oben, true},
                {"upright, over the narrow side", {3, 0, 0}, hoch, vorn, true},
                {"goes on from the top", {3, -24, 8}, flach, vorn, true},
                {"goes on from the top, its edge", {3, -24, 8}, flach, vorn, false}};
  for (const auto& f : faelle) {
    SCOPED_TRACE(f.fall);
    Pruefnetz netz;
    const Nahtpartner platte = teil(netz, 112, {0, 0, 0}, {16, 16, 8}, {3, 3, 1});
    Nahtpartner blech = teil(netz, 104, f.von, f.schritt, {4, f.schritt[1] ? 3 : 1, f.schritt[2] ? 3 : 1});
    if (!f.ganz) {
      blech.seiten.clear();
      std::erase_if(blech.knoten, [](int k) { return knotenkoordinaten(k)[1] < 0; });
    }
    const std::vector<Auflage> auflagen = auflagen_bestimmen(blech, platte, knotenelemente_bestimmen());
    EXPECT_GE(auflagen.size(), 5u);
    for (const Auflage& a : auflagen) {
      const Vektor n = seitennormale(a.form, false);
      EXPECT_NEAR(std::abs(n.y * f.normale[1] + n.z * f.normale[2]), 1, 1e-6) << a.knoten();
    }
  }
}

// A web on a round sheet of coarse triangles: half of both thicknesses overlaps with the round surface, and isn't play.
TEST(Naht, StegAufRundemBlechAusDreiecken) {
  constexpr int steg_ab = 100;
  constexpr double radius = 60;
  Pruefnetz netz;
  const auto blech = [](const char* name, float dicke) {
    const int werte[] = {2, float2integer(dicke), 5}, property = property_schreiben(name, PROPERTY_SCHALE, 0);
    propertywerte_schreiben(werte);
    return property;
  };
  const int unten = blech("UNTEN", 2), oben = blech("OBEN", 3);
  Nahtpartner rund, steg;
  for (int x = 0; x < 4; ++x)
    for (int y = 0; y < 2; ++y) {
      rund.seiten.push_back(10 * netz.element(103, {{x, y, 0}, {x + 1, y, 0}, {x + 1, y + 1, 0}}, unten) + 1);
      rund.seiten.push_back(10 * netz.element(103, {{x, y, 0}, {x + 1, y + 1, 0}, {x, y + 1, 0}}, unten) + 1);
      const int z = steg_ab + y;
      steg.seiten.push_back(10 * netz.element(104, {{x, 0, z}, {x + 1, 0, z}, {x + 1, 0, z + 1}, {x, 0, z + 1}}, oben) + 1);
    }
  for (const auto& [ort, k] : netz.orte) {
    const bool ist_steg = ort[2] >= steg_ab;
    const double winkel = (ort[0] - 2) * (ist_steg ? 0.225 : 0.6), r = ist_steg ? radius + 1 + 12.5 * (ort[2] - steg_ab) : radius;
    ablegen({r * std::sin(winkel), ist_steg ? 43. : 40. * ort[1], r * std::cos(winkel)}, knotenkoordinaten(k));
    (ist_steg ? steg : rund).knoten.push_back(k);
  }
  std::ranges::sort(steg.knoten), std::ranges::sort(rund.knoten);
  EXPECT_EQ(auflagen_bestimmen(steg, rund, knotenelemente_bestimmen()).size(), 5u);
}

// Two blocks that overlap by less than an element: one row of nodes would be a hinge.
TEST(Naht, ZweiReihenHaltenSichGegenseitig) {
  Pruefnetz netz;
  const Nahtpartner unten = teil(netz, 112, {0, 0, 0}, {8, 8, 8}, {4, 2, 1}),
                    oben = teil(netz, 112, {28, 0, 8}, {8, 8, 8}, {4, 2, 1});
  const std::vector<Auflage> auflagen = auflagen_bestimmen(unten, oben, knotenelemente_bestimmen());
  std::multiset<float> orte;
  for (const Auflage& a : auflagen) orte.insert(knotenkoordinaten(a.knoten())[0]);
  EXPECT_EQ(orte, (std::multiset<float>{7, 7, 7, 8, 8, 8}));
}

// Half pins with heads stand in the holes of plates, all of coarse, uneven tetrahedra with straight edges. One fills its hole.
// The second one has play, and is held by its head alone. The third one has play in the lower plate.
//
//    ___________      ___________
//   |___     ___|    |___     ___|       _____
//  ====|     |=========||     ||========|     |====
//  ====|_____|=========||_____||=======||_____||===
//
TEST(Naht, StifteMitUndOhneSpiel) {
  constexpr int neben = 1000, unten = 500, teile = 4, stift = 5;  // places of the lattice, faces of half a pin, its radius
  for (const double spiel : {0.2, 0.5}) {
    Pruefnetz netz;
    const auto halbring = [&](Nahtpartner& seite, int x, int y, int z, int breite, int hoehe) {
      for (int i = 0; i < breite * teile * hoehe; ++i) {
        std::vector<Ort> e = zelle(i % breite, i / breite % teile, i / breite / teile);
        for (Ort& o : e) o = {o[0] + x, o[1] + y, o[2] + z};
        for (const auto& [a, b] : {std::pair{1, 2}, {2, 3}, {3, 7}, {7, 4}, {4, 5}, {5, 1}}) {
          const int t = netz.element(107, {e[0], e[a], e[b], e[6]});
          for (int s = 1; s <= 4; ++s) seite.seiten.push_back(10 * t + s);
        }
      }
    };
    Nahtpartner stifte, platten;
    for (const int x : {0, neben}) {
      halbring(stifte, x, 0, 0, 1, 4);   // shaft and
      halbring(stifte, x, 0, 16, 2, 1);  // head
      halbring(platten, x, unten, 0, 2, 4);
    }
    halbring(stifte, 2 * neben, 0, 0, 1, 4);
    halbring(platten, 2 * neben, unten, 0, 2, 2);
    halbring(platten, 3 * neben, unten, 8, 2, 2);
    // Nodes between the ends of a surface lie on it wherever a mesher put them.
    const auto form = [&](const Ort& o) {
      const int stelle = o[0] / neben;
      const bool lose = stelle == 1 || stelle == 2, platte = o[1] >= unten;
      const int r = (o[0] % neben) / 4, w = (o[1] % unten) / 4, h = o[2] / 4;
      const double radien[] = {1, 1. * stift, 9}, loch[] = {stift + (lose ? spiel : 0), 9, 14};
      const bool am_rand = w == 0 || w == teile || h == 0 || h >= 4 || (stelle > 1 && h == 2);
      const double schief = am_rand ? 0 : (platte ? 0.2 : -0.15) * std::sin(5. * w + 3 * h);
      const double winkel = M_PI * (w + schief) / teile, radius = platte ? loch[r] : radien[r];
      return Vektor{radius * std::cos(winkel) + 100 * std::min(stelle, 2), radius * std::sin(winkel), 4 * (h + 2 * schief) - 16};
    };
    for (const auto& [ort, k] : netz.orte) {
      const auto eben = [&](int seite) {
        Ort o = ort;
        for (int& c : o) c += seite * (c % 4);
        return form(o);
      };
      ablegen(0.5 * (eben(-1) + eben(1)), knotenkoordinaten(k));
      (ort[1] >= unten ? platten : stifte).knoten.push_back(k);
    }
    std::ranges::sort(stifte.knoten), std::ranges::sort(platten.knoten);
    for (const bool getauscht : {false, true}) {
      const Knotenelemente elemente = knotenelemente_bestimmen();
      const Naht naht = getauscht ? naht_bestimmen(platten, stifte, elemente) : naht_bestimmen(stifte, platten, elemente);
      int am_festen = 0, am_losen = 0, am_halben = 0;
      for (const Auflage& a : naht.auflagen)
        if (const float* p = knotenkoordinaten(a.knoten()); p[2] < -0.01f)
          ++(p[0] > 150 && p[2] > -8.01f ? am_halben : p[0] > 50 ? am_losen : am_festen);
      EXPECT_GE(am_festen, 9 * 8) << spiel << getauscht;  // all of the wall but its upper edge
      EXPECT_GE(am_halben, 9 * 4) << spiel << getauscht;
      EXPECT_EQ(am_losen, 0) << spiel << getauscht;
      EXPECT_EQ(naht.ausgelassen, 0) << spiel << getauscht;
    }
  }
}

// A joint asks neither what else hangs on the part, nor how far that goes on. Blocks like wedges: the gap grows slowly.
TEST(Naht, TeilMitVielenNaehten) {
  constexpr int bloecke = 12;
  for (const double steigung : {0., 0.005}) {
    Pruefnetz netz;
    Nahtpartner kurze = teil(netz, 112, {0, 0, -8}, {16, 16, 8}, {4, 2, 1}), platte = kurze;
    anfuegen(platte, teil(netz, 112, {64, 0, -8}, {16, 16, 8}, {4 * bloecke, 2, 1}));
    std::vector<Nahtpartner> auf_der_platte;
    for (int i = 0; i < bloecke; ++i) auf_der_platte.push_back(teil(netz, 112, {64 * i + 4, 4, 400}, {8, 8, 8}, {5, 2, 1}));
    for (const auto& [ort, k] : netz.orte)
      if (ort[2] >= 400) knotenkoordinaten(k)[2] += static_cast<float>(0.01 - 100 + steigung * (ort[0] % 64 / 4. - 1));
    const Knotenelemente elemente = knotenelemente_bestimmen();
    Nahtteile teile;
    for (int i = bloecke - 1; i > 0; --i) naht_bestimmen(auf_der_platte[i], platte, elemente, teile);
    const auto alle = haengende(naht_bestimmen(auf_der_platte[0], platte, elemente, teile));
    EXPECT_EQ(alle.size(), 18u) << steigung;
    EXPECT_EQ(alle, haengende(naht_bestimmen(auf_der_platte[0], platte, elemente))) << steigung;
    EXPECT_EQ(alle, haengende(naht_bestimmen(auf_der_platte[0], kurze, elemente))) << steigung;
  }
}

// The faces of a sheet that reach over the edge of a block belong to that joint alone.
TEST(Naht, BlechAufZweiBloecken) {
  Pruefnetz netz;
  const Nahtpartner ganzes = teil(netz, 104, {0, 0, 1}, {8, 8, 0}, {12, 2, 1});
  const Nahtpartner links = teil(netz, 112, {4, 0, -8}, {8, 8, 8}, {3, 2, 1}),
                    rechts = teil(netz, 112, {60, 0, -8}, {8, 8, 8}, {3, 2, 1});
  Nahtpartner blech;  // the nodes over the blocks, and the faces between them
  const auto liegt_auf = [](int k) {
    const float x = knotenkoordinaten(k)[0];
    return (x > 1 && x < 7) || (x > 15 && x < 21);
  };
  std::ranges::copy_if(ganzes.knoten, std::back_inserter(blech.knoten), liegt_auf);
  std::ranges::copy_if(ganzes.seiten, std::back_inserter(blech.seiten),
                       [&](int seite) { return std::ranges::all_of(zaehlinhalt(elementknoten_lesen(seite / 10)), liegt_auf); });
  const Knotenelemente elemente = knotenelemente_bestimmen();
  const auto am_linken = haengende(naht_bestimmen(blech, links, elemente)),
             am_rechten = haengende(naht_bestimmen(blech, rechts, elemente));
  EXPECT_EQ(am_linken.size(), 12u);  // all nodes on top of the block
  for (const bool rechts_zuerst : {false, true}) {
    Nahtteile teile;
    if (rechts_zuerst) naht_bestimmen(blech, rechts, elemente, teile);
    EXPECT_EQ(haengende(naht_bestimmen(blech, links, elemente, teile)), am_linken);
    EXPECT_EQ(haengende(naht_bestimmen(blech, rechts, elemente, teile)), am_rechten);
  }
}
