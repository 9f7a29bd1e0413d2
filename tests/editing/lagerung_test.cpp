#include "editing/lagerung.h"

#include <gtest/gtest.h>

#include <numeric>

#include "editing/elementumbau.h"
#include "editing/elementzerlegung.h"
#include "mesh/netzrand.h"
#include "model/geometrie.h"
#include "model/mpc.h"
#include "model/netzmass.h"
#include "model/property.h"
#include "model/randbedingungsziele.h"

using namespace korvex;

namespace {

void bedingung(int typ, int ziel, int stelle, int amplitude, float wert) {
  const int b[] = {5, typ, ziel, stelle, amplitude, float2integer(wert)};
  randbedingungen_schreiben(b);
}

int set(const char* name, const std::vector<int>& knoten) {
  const int s = knotenset_schreiben(name);
  for (const int k : knoten) knotensetknoten_schreiben(k);
  return s;
}

// The degrees of freedom in which a node is held.
int gehalten(int knoten, int typ = R_VERSCHIEBUNG) {
  int maske = 0;
  for (int i = 1; i <= randbedingungen_anzahl(); ++i) {
    const int* b = randbedingungen_lesen(i);
    const std::span<const int> ziele = zielknoten(b);
    if (b[RW_TYP] == typ && std::ranges::count(ziele, knoten)) maske |= b[RW_STELLE];
  }
  return maske;
}

void alle_halbieren() {
  Zerlegung zerlegung = zerlegung_beginnen();
  for (int e = element_anzahl(); e >= 1; --e) element_zerlegen(zerlegung, e, 2, 1, ALLE_KANTEN);
  zerlegung_abschliessen(zerlegung);
}
void in_schichten() {
  Zerlegung zerlegung = zerlegung_beginnen();
  for (int e = element_anzahl(); e >= 1; --e) element_zerlegen(zerlegung, e, 3, 2, 2);
  zerlegung_abschliessen(zerlegung);
}
void alle_quadratisch() {
  prepost_definieren();
  prepost_eintrag(ZU_QUADRATISCH, 0);
  for (int e = 1; e <= element_anzahl(); ++e) prepost_eintrag(0, e);
  element_typ_modifizieren_speichern(ZU_QUADRATISCH);
}

}  // namespace

// The face x = 0 is held, through a set, through a set that is loaded too, or node by node: then all of its nodes are, and no
// other one. The load acts on the old nodes alone.
TEST(Lagerung, EingespannteSeiteBleibtEingespannt) {
  enum { DURCH_SET, DURCH_BELASTETEN_SET, EINZELN, arten };
  for (void (*verfeinern)() : {alle_halbieren, in_schichten, alle_quadratisch})
    for (int art = 0; art < arten; ++art) {
      SCOPED_TRACE(art);
      Pruefnetz netz;
      netz.wuerfel(112, 2);
      std::vector<int> seite;
      for (int k = 1; k <= knoten_anzahl(); ++k)
        if (knotenkoordinaten(k)[0] == 0) seite.push_back(k);
      const int s = set("SEITE", seite), vorher = knoten_anzahl();
      if (art == DURCH_BELASTETEN_SET) bedingung(R_PUNKTLAST, -s, 3, 0, 4);
      if (art != EINZELN) bedingung(R_VERSCHIEBUNG, -s, 7, 0, 0);
      for (const int k : seite)
        if (art == EINZELN) bedingung(R_VERSCHIEBUNG, k, 3, 0, 0), bedingung(R_VERSCHIEBUNG, k, 4, 0, 0);
      verfeinern();
      ASSERT_GT(knoten_anzahl(), vorher);
      int auf_der_seite = 0;
      for (int k = 1; k <= knoten_anzahl(); ++k) {
        const bool innen = knotenkoordinaten(k)[0] == 0;
        auf_der_seite += innen;
        EXPECT_EQ(gehalten(k), innen ? 7 : 0) << k;
      }
      EXPECT_EQ(knotensetknoten_lesen(s)[0], art == DURCH_BELASTETEN_SET ? std::ssize(seite) : auf_der_seite);
    }
}

// Rigid from the node 28 on: the whole face, with the names that it had.
TEST(Lagerung, StarreKopplungWaechstMit) {
  for (void (*verfeinern)() : {alle_halbieren, in_schichten, alle_quadratisch}) {
    Pruefnetz netz;
    netz.wuerfel(112, 2);
    std::vector<int> rbe2 = {MPC_RBE2, 63, 0, 99, 2, netz.knoten({0, 1, 1}), 0}, rbe3 = {MPC_RBE3, 7, 0, 98, 4, 1, 0, 2, 0};
    for (int k = 1; k <= 27; ++k)
      if (knotenkoordinaten(k)[0] == 0) rbe2.insert(rbe2.end(), {k, 0}), rbe2[4] += 2;
    for (const auto& satz : {rbe2, rbe3}) mpc_schreiben(satz.data()), mpcnamen_schreiben("DECKEL", "FLANSCH");
    verfeinern();
    int auf_der_seite = 0;
    for (int k = 1; k <= knoten_anzahl(); ++k) auf_der_seite += knotenkoordinaten(k)[0] == 0;
    EXPECT_EQ(mpcknoten_lesen(1)[0], 2 * auf_der_seite);
    EXPECT_EQ(mpcknoten_lesen(2)[0], 4);
    char name[recordpuffer] = "", flaeche[recordpuffer] = "";
    mpcnamen_lesen(1, name, flaeche);
    EXPECT_STREQ(name, "DECKEL");
    EXPECT_STREQ(flaeche, "FLANSCH");
  }
}

// A truss from x = 0 to 1, cut at 1/3 of its length or halved. Between two prescribed values the new node has the one in
// between; where one end is free, or follows another curve, it is free.
TEST(Lagerung, ZwischenZweiWerten) {
  struct {
    int stelle1, amplitude1;
    float wert1;
    int stelle2, amplitude2;
    float wert2;
    int gehalten;
    float wert;
  } faelle[] = {{3, 0, 2, 6, 0, 4, 2, 3}, {1, 9, 2, 1, 9, 2, 1, 2}, {1, 0, 0, 1, 9, 2, 1, 1},
                {1, 9, 2, 1, 0, 0, 1, 1}, {1, 8, 1, 1, 9, 2, 0, 0}, {1, 0, 5, 2, 0, 5, 0, 0}};
  for (const int typ : {R_VERSCHIEBUNG, R_FLUID})
    for (const auto& f : faelle) {
      Pruefnetz netz;
      netz.element(101, {{0, 0, 0}, {4, 0, 0}});
      bedingung(typ, 1, f.stelle1, f.amplitude1, f.wert1);
      bedingung(typ, 2, f.stelle2, f.amplitude2, f.wert2);
      alle_halbieren();
      ASSERT_EQ(knoten_anzahl(), 3);
      EXPECT_EQ(gehalten(3, typ), f.gehalten);
      ASSERT_EQ(randbedingungen_anzahl(), f.gehalten ? 3 : 2);
      if (!f.gehalten) continue;
      EXPECT_EQ(integer2float(randbedingungen_lesen(3)[RW_WERT]), f.wert);
      EXPECT_EQ(randbedingungen_lesen(3)[RW_AMPLITUDE], std::max(f.amplitude1, f.amplitude2));
    }
}

// Temperatures given node by node stay a linear field, also in uneven layers.
TEST(Lagerung, TemperaturfeldBleibtLinear) {
  Pruefnetz netz;
  netz.gitter(104, 2, 2);
  const auto feld = [](int k) { return 10 + 3 * knotenkoordinaten(k)[0] - 2 * knotenkoordinaten(k)[1]; };
  for (int k = 1; k <= knoten_anzahl(); ++k) bedingung(R_TEMPERATUR, k, 0, 0, feld(k));
  in_schichten();
  alle_halbieren();
  ASSERT_EQ(randbedingungen_anzahl(), knoten_anzahl());
  for (int i = 1; i <= knoten_anzahl(); ++i) {
    const int* b = randbedingungen_lesen(i);
    EXPECT_NEAR(integer2float(b[RW_WERT]), feld(b[RW_ZIEL]), 1e-5);
  }
}

// What is inside a wall gets its temperature from the run, where heat flows. Its sides stay as warm as they are between the old
// nodes, also where each half of a side is a set.
TEST(Lagerung, InDerWandWirdDieTemperaturBerechnet) {
  enum Angabe { SEITEN, HALBE_SEITEN, KNOTEN };
  const struct {
    int physik, dicke;  // in elements
    Angabe angabe;
    float links[2], rechts;
    bool innen;  // is held there
  } faelle[] = {
      {PHYSIK_TEMPERATUR, 1, SEITEN, {20, 20}, 0, false},       {PHYSIK_TEMPERATUR, 1, SEITEN, {20, 20}, 20, false},
      {PHYSIK_TEMPERATUR, 1, HALBE_SEITEN, {20, 20}, 0, false}, {PHYSIK_TEMPERATUR, 1, KNOTEN, {20, 20}, 0, false},
      {PHYSIK_STRUKTUR, 1, SEITEN, {20, 20}, 0, true},           // a load
      {PHYSIK_TEMPERATUR, 1, HALBE_SEITEN, {20, 30}, 0, true},   // a field
      {PHYSIK_TEMPERATUR, 2, HALBE_SEITEN, {20, 30}, 0, false},  // likewise, but free nodes are behind it
  };
  for (const auto& f : faelle) {
    SCOPED_TRACE(&f - faelle);
    Pruefnetz netz;
    const int property = property_schreiben("WAND", PROPERTY_SOLID, 0);
    propertyphysik_schreiben(property, f.physik);
    for (int i = 0; i < f.dicke; ++i) netz.element(112, zelle(i, 0, 0), property);
    const float rechts = static_cast<float>(f.dicke);
    const auto halten = [&](const char* name, float wert, auto dort) {
      std::vector<int> knoten;
      for (int k = 1; k <= knoten_anzahl(); ++k)
        if (dort(knotenkoordinaten(k))) knoten.push_back(k);
      if (f.angabe != KNOTEN) knoten = {-set(name, knoten)};
      for (const int ziel : knoten) bedingung(R_TEMPERATUR, ziel, 1, 0, wert);
    };
    halten("LINKS", f.links[0], [&](const float* ort) { return ort[0] == 0 && (f.angabe != HALBE_SEITEN || ort[1] == 0); });
    if (f.angabe == HALBE_SEITEN) halten("HINTEN", f.links[1], [](const float* ort) { return ort[0] == 0 && ort[1] > 0; });
    halten("RECHTS", f.rechts, [&](const float* ort) { return ort[0] == rechts; });
    alle_halbieren();
    for (int k = 1; k <= knoten_anzahl(); ++k) {
      const float x = knotenkoordinaten(k)[0];
      EXPECT_EQ(gehalten(k, R_TEMPERATUR) != 0, f.innen || x == 0 || x == rechts) << k;
    }
  }
}

// New nodes of beams are held in what a plane model leaves out, and in no support: between these beams sag.
TEST(Lagerung, BalkenHaengenZwischenIhrenLagernDurch) {
  constexpr int rahmen = 2 | 8 | 32, rost = 1 | 2 | 32, auflager = 4;  // in xz, in xy
  const struct {
    const char* fall;
    int ueberall, lehnt;  // lehnt: how far every other node lies out of the row, in thousandths
    bool eben;
  } faelle[] = {
      {"a frame", rahmen, 0, true},
      {"a grillage", rost, 0, true},
      {"a grillage that leans would have to stretch", rost, 5, false},
      {"pins", 2, 0, false},
      {"forks", 2 | 8, 0, false},
      {"clamps that slide, held in more than a frame", rahmen | 16, 0, false},
      {"columns that sway: held along them, and against tilting", 1 | 16 | 32, 0, false},
  };
  for (const auto& f : faelle)
    for (const bool durch_sets : {true, false}) {
      SCOPED_TRACE(f.fall);
      Pruefnetz netz;
      const auto ort = [&](int i) { return Ort{4000 * i, 0, i % 2 * 4 * f.lehnt}; };
      for (int i = 0; i < 3; ++i) netz.element(E_BALKEN, {ort(i), ort(i + 1)});
      if (durch_sets) {
        bedingung(R_VERSCHIEBUNG, -set("ALLE", {1, 2, 3, 4}), f.ueberall, 0, 0);
        bedingung(R_VERSCHIEBUNG, -set("LAGER", {1, 2, 3}), auflager, 0, 0);
      } else {
        for (int k = 1; k <= 4; ++k) bedingung(R_VERSCHIEBUNG, k, k < 4 ? f.ueberall | auflager : f.ueberall, 0, 0);
      }
      alle_halbieren();
      ASSERT_EQ(knoten_anzahl(), 7);
      for (int k = 1; k <= 7; ++k) EXPECT_EQ(gehalten(k), k < 4 ? f.ueberall | auflager : k == 4 || f.eben ? f.ueberall : 0) << k;
    }
}

// Two beams of a plane frame lie beside each other, joined by a short link.
TEST(Lagerung, EinKurzesGliedLaesstDenRahmenEben) {
  constexpr int rahmen = 2 | 8 | 32;
  for (const int lang : {40, 4000}) {
    Pruefnetz netz;
    netz.element(E_BALKEN, {{0, 0, 0}, {4000, 0, 0}});
    netz.element(E_BALKEN, {{4000, 0, 0}, {4000, lang, 0}});
    netz.element(E_BALKEN, {{4000, lang, 0}, {8000, lang, 0}});
    bedingung(R_VERSCHIEBUNG, -set("ALLE", {1, 2, 3, 4}), rahmen, 0, 0);
    alle_halbieren();
    ASSERT_EQ(knoten_anzahl(), 7);
    for (int k = 5; k <= 7; ++k) EXPECT_EQ(gehalten(k), lang < 100 ? rahmen : 0) << lang << " " << k;
  }
}

// What becomes linear again gives its mid-side nodes up: sets forget them, and loads there are seen before.
TEST(Lagerung, KantenmittenVerlassenIhreSets) {
  Pruefnetz netz;
  netz.element(113, zelle(0, 0, 0));
  netz.element(113, zelle(1, 0, 0));
  std::vector<int> alle(knoten_anzahl());
  std::iota(alle.begin(), alle.end(), 1);
  const int s = set("ALLE", alle), nur_ecke = set("ECKE", {1});
  const std::vector<int> beide = {1, 2}, zweites = {2};
  const int mitte = elementknoten_lesen(1)[12];  // on the edge 4-1, which only the first one has
  bedingung(R_PUNKTLAST, -nur_ecke, 3, 0, 1);
  EXPECT_FALSE(kantenmitten_belastet(beide));
  bedingung(R_PUNKTLAST, mitte, 3, 0, 1);
  EXPECT_TRUE(kantenmitten_belastet(beide));
  EXPECT_FALSE(kantenmitten_belastet(zweites));
  prepost_definieren();
  prepost_eintrag(ZU_LINEAR, 0);
  prepost_eintrag(0, 2);
  element_typ_modifizieren_speichern(ZU_LINEAR);
  EXPECT_EQ(knotensetknoten_lesen(s)[0], 24);  // those of the common face hang on the second element now, and stay
  EXPECT_EQ(haengende_knoten(), [&] {
    std::vector<bool> mitten(knoten_anzahl() + 1);
    for (const int k : {10, 14, 18, 19}) mitten[elementknoten_lesen(1)[k]] = true;
    return mitten;
  }());
}
