/*
 * Replaces the mesh of a part by another one and checks what becomes of the properties, sets,
 * conditions and couplings that hung on the old one. Both tests build old and new bricks in the
 * same place but with separate nodes, attach things to the old ones, call netze_ersetzen once and
 * read the model back. Elements and nodes are renumbered by this, so numbers taken before the call
 * don't hold after it.
 */
#include "editing/teilersatz.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <string>

#include "model/material.h"
#include "model/modellpruefung.h"
#include "model/mpc.h"
#include "model/property.h"
#include "model/pruefnetz.h"
#include "model/randbedingung.h"
#include "model/sets.h"

using namespace korvex;

namespace {

using Woerter = std::vector<int>;

int set_anlegen(Speicherart art, const char* name, const Woerter& mitglieder) {
  const int set = set_schreiben(speicher[art], name);
  for (const int m : mitglieder) setmitglied_schreiben(speicher[art], m);
  return set;
}

// Gives each set as its name and its first member, so "ALLE2" is the set ALLE beginning with
// member 2. Every set needs at least one member here.
std::string setnamen(Speicherart art) {
  std::string namen;
  for (int s = 1; s <= satz_anzahl(speicher[art]); ++s)
    namen += std::string(setname(speicher[art], s)) + std::to_string(setmitglieder(speicher[art], s)[0]) + " ";
  return namen;
}

// How many there are of each kind, in their order.
std::string bedingungen() {
  std::string text;
  for (int i = 1; i <= randbedingungen_anzahl(); ++i) text += std::to_string(randbedingungstyp_lesen(i)) + " ";
  return text;
}

// One row of eight words serves all types, with the value 1; the leading 7 counts the words behind
// it.
void bedingung(int typ, int ziel, int stelle) {
  const int satz[] = {7, typ, ziel, stelle, 0, 1, 0, 0};
  randbedingungen_schreiben(satz);
}

}  // namespace

//   |===|===|---|    the old part, two bricks long, and its neighbour, which share their nodes
//   |=======|        the new one
TEST(Teilersatz, WasAmAltenNetzHingGehtMitIhm) {
  Pruefnetz netz;
  const int alt = property_schreiben("ALT", PROPERTY_SOLID, 0), nachbar = property_schreiben("NACHBAR", PROPERTY_SOLID, 0),
            neu = property_schreiben("NEU", PROPERTY_SOLID, 0);
  for (const int x : {0, 1, 2}) netz.element(E_HEXAEDER8, zelle(x, 0, 0), x < 2 ? alt : nachbar);
  // The node at grenze belongs to the old part and to the neighbour, so it must survive. The one
  // at hebel belongs to no brick.
  const int fuss = netz.ecke(0, 0), grenze = netz.ecke(2, 0), ende = netz.ecke(3, 0), hebel = netz.ecke(0, 0, 5);
  // Forgetting the places makes the next brick get nodes of its own instead of sharing those of
  // the old part.
  netz.orte.clear();
  std::vector<Ort> lang = zelle(0, 0, 0);
  for (Ort& o : lang) o[0] *= 2;
  netz.element(E_HEXAEDER8, lang, neu);

  // Elements 1 and 2 are the old part, 3 is the neighbour and 4 the new brick.
  const int alle = set_anlegen(ELEMENTSETS, "ALLE", {1, 2, 3}), gemischt = set_anlegen(ELEMENTSETS, "GEMISCHT", {1, 3}),
            druck = set_anlegen(ELEMENTSETS, "DRUCK", {1, 2, 3}), allein = set_anlegen(ELEMENTSETS, "ALLEIN", {2}),
            lager = set_anlegen(KNOTENSETS, "LAGER", {fuss}), beide = set_anlegen(KNOTENSETS, "BEIDE", {fuss, grenze, ende});
  bedingung(R_SCHWERKRAFT, -alle, 1);
  bedingung(R_FLAECHENLAST, -druck, 2);    // stays at the neighbour
  bedingung(R_SCHWERKRAFT, -gemischt, 1);  // likewise
  bedingung(R_SCHWERKRAFT, -allein, 1);    // goes
  bedingung(R_VERSCHIEBUNG, -lager, 7);    // goes
  bedingung(R_TEMPERATUR, -beide, 1);
  bedingung(R_VERSCHIEBUNG, fuss, 7);  // goes
  bedingung(R_PUNKTLAST, hebel, 1);
  // Couples hebel with fuss. When fuss goes the coupling goes too, while hebel stays with its
  // force.
  const int rbe2[] = {MPC_RBE2, 7, 0, 99, 4, hebel, 0, fuss, 0};
  mpc_schreiben(rbe2);
  mpcnamen_schreiben("A", "B");
  for (const int k : {hebel, fuss}) element_am_knoten(k);

  netze_ersetzen(std::array{Teilepaar{alt, neu}});
  EXPECT_EQ(modellfehler_bestimmen(), "");
  EXPECT_EQ(element_anzahl(), 2);
  // Eight nodes of the neighbour, eight of the new brick, and hebel.
  EXPECT_EQ(knoten_anzahl(), 8 + 8 + 1);
  ASSERT_EQ(property_anzahl(), 2);
  EXPECT_EQ(propertyname(elementproperty_lesen(2)), "ALT");
  // The neighbour is now element 1 and the new brick 2. The brick enters ALLE, which held the
  // whole old part, but not GEMISCHT, which held half of it, nor DRUCK, whose load names a side of
  // the old elements.
  EXPECT_EQ(setnamen(ELEMENTSETS), "ALLE2 GEMISCHT1 DRUCK1 ");
  EXPECT_EQ(setnamen(KNOTENSETS), "BEIDE2 ");
  EXPECT_EQ(bedingungen(), "62 61 62 401 51 ");
  EXPECT_EQ(mpc_anzahl(), 0);
}

//   |===|===|    two pieces of the old part
//   |=======|    the new one: it takes over what both agree on
TEST(Teilersatz, StueckeMitEigenerProperty) {
  // The values are material numbers in the order in which the materials are written below; 0 is
  // none.
  enum { OHNE, STAHL, GUSS };
  for (const int zweites : {STAHL, OHNE, GUSS}) {
    SCOPED_TRACE(zweites);
    // A piece without a material contradicts nobody, so only GUSS beside STAHL is a conflict.
    const bool einig = zweites != GUSS;
    Pruefnetz netz;
    for (const char* name : {"STAHL", "GUSS"}) material_schreiben(name);
    const int teil = property_schreiben("TEIL", PROPERTY_SOLID, STAHL),
              naht = property_schreiben("NAHT", PROPERTY_SOLID, zweites), neu = property_schreiben("NEU", PROPERTY_SOLID, OHNE);
    netz.element(E_HEXAEDER8, zelle(0, 0, 0), teil);
    netz.element(E_HEXAEDER8, zelle(1, 0, 0), naht);
    netz.orte.clear();
    std::vector<Ort> lang = zelle(0, 0, 0);
    for (Ort& o : lang) o[0] *= 2;
    netz.element(E_HEXAEDER8, lang, neu);
    set_anlegen(ELEMENTSETS, "ALLE", {1, 2, 3});
    set_anlegen(ELEMENTSETS, "NAHT", {2});

    // Both pieces name the same new part, so their two bricks give way to one.
    netze_ersetzen(std::array{Teilepaar{teil, neu}, Teilepaar{naht, neu}});
    EXPECT_EQ(modellfehler_bestimmen(), "");
    ASSERT_EQ(element_anzahl(), 1);
    EXPECT_EQ(propertyname(elementproperty_lesen(1)), einig ? "TEIL" : "NEU");
    // In agreement only TEIL is left, now on the new brick. In conflict the brick keeps NEU and
    // the two old properties stay as well, though no element uses them.
    EXPECT_EQ(property_anzahl(), einig ? 1 : 3);
    EXPECT_EQ(setnamen(ELEMENTSETS), "ALLE1 ");
  }
}
