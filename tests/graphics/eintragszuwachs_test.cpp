#include "graphics/eintragszuwachs.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <set>

#include "model/mpc.h"
#include "model/netzmass.h"
#include "model/oberflaechen.h"

namespace korvex {
namespace {

int w(float x) { return float2integer(x); }

void eintragen(const std::vector<float>& orte) {
  prepost_eintrag(10100, 0);
  for (const float x : orte) prepost_eintrag(0, w(x));
}

// Appends what the record adds; returns the new elements.
std::vector<int> anfuegen(int schluessel, const std::vector<int>& werte) {
  std::vector<int> woerter = {schluessel, static_cast<int>(werte.size())};
  woerter.insert(woerter.end(), werte.begin(), werte.end());
  const int vorhandene = element_anzahl();
  const Zuwachs neu = zuwachs_lesen({woerter});
  EXPECT_EQ(neu.verdrehte, 0);
  zuwachs_anfuegen({&neu, 1});
  std::vector<int> neue;
  for (int e = vorhandene + 1; e <= element_anzahl(); ++e) neue.push_back(e);
  return neue;
}

std::vector<int> formeln(std::initializer_list<const char*> texte) {
  std::vector<int> woerter;
  for (const char* t : texte) {
    const std::vector<int> text = packname(t);
    woerter.insert(woerter.end(), text.begin(), text.end());
  }
  return woerter;
}

// What stands in its place after Undo is another record, and so is one that goes on.
TEST(Eintragszuwachs, WirdJeEintragEinmalGebildet) {
  Pruefnetz netz;
  prepost_definieren();
  eintragen({1, 2, 3});
  eintragen({4, 5, 6});
  const Vektor* erster = journalzuwachs()[0].knoten.data();
  EXPECT_EQ(journalzuwachs()[1].knoten[0], (Vektor{4, 5, 6}));
  letzter_preposteintrag_loeschen();
  eintragen({7, 8, 9});
  EXPECT_EQ(journalzuwachs()[1].knoten[0], (Vektor{7, 8, 9}));
  for (const float x : {1.f, 1.f, 1.f}) prepost_eintrag(0, float2integer(x));
  EXPECT_EQ(journalzuwachs()[1].knoten.size(), 2u);
  EXPECT_EQ(journalzuwachs()[0].knoten.data(), erster) << "formed anew though nothing has changed";
  prepost_schliessen();
  EXPECT_TRUE(journalzuwachs().empty());
  prepost_loeschen();
}

// Squares turned by 90 degrees about an axis that touches them nowhere, at an edge, at a corner or along a diagonal. Every inner
// face belongs to two solids: only the outer ones are free.
TEST(Eintragszuwachs, DrehkoerperAnDerAchse) {
  constexpr int schichten = 9;
  const double keil = schichten * std::sin(M_PI / 2 / schichten) / 2;  // times the square of a radius, and the height
  const struct {
    const char* name;
    int spalten;
    float punkt[3], richtung[3];
    double volumen;
    int freie;
  } faelle[] = {{"away from the axis", 1, {-1, 0, 0}, {0, 1, 0}, 3 * keil, 2 + 4 * schichten},
                {"an edge on the axis", 2, {0, 0, 0}, {0, 1, 0}, 4 * keil, 4 + 5 * schichten},
                {"a corner on the axis", 2, {0, 0, 0}, {1, -1, 0}, 0, 6 + 6 * schichten},
                {"a diagonal on the axis", 1, {0, 0, 0}, {1, 1, 0}, 0, 4 + 4 * schichten}};
  for (const auto& f : faelle)
    for (const float winkel : {90.f, -90.f}) {
      SCOPED_TRACE(f.name + (" " + std::to_string(winkel)));
      Pruefnetz netz;
      netz.gitter(E_VIERECK4, f.spalten, 1);
      std::vector<int> werte = {schichten, w(winkel)};
      for (const float x : f.punkt) werte.push_back(w(x));
      for (const float x : f.richtung) werte.push_back(w(x));
      werte.push_back(1);  // the property
      for (int e = 1; e <= f.spalten; ++e) werte.push_back(e);
      const std::vector<int> neue = anfuegen(30465, werte);
      double summe = 0;
      for (const int e : neue) {
        EXPECT_GT(volumen(e), 0);
        const std::span<const int> knoten = zaehlfeld(elementknoten_lesen(e)).subspan(1);
        EXPECT_EQ(std::set<int>(knoten.begin(), knoten.end()).size(), knoten.size()) << "a node stands twice";
        summe += volumen(e);
      }
      EXPECT_NEAR(summe, f.volumen > 0 ? f.volumen : summe, 1e-5);
      EXPECT_EQ(freie_seiten_der_auswahl(neue).size(), 4u * static_cast<unsigned>(f.freie));
    }
}

// Whichever way the shell looks and the height points.
TEST(Eintragszuwachs, SchichtenHabenPositivesVolumen) {
  for (const bool umgedreht : {false, true})
    for (const float hoehe : {3.f, -3.f}) {
      Pruefnetz netz;
      netz.gitter(E_VIERECK4, 2, 1);
      netz.element(E_DREIECK3, {{8, 0, 0}, {12, 0, 0}, {8, 4, 0}});
      if (umgedreht)
        for (int e = 1; e <= 3; ++e) elementknoten_spiegeln(elementtyp_lesen(e), elementknoten_lesen(e));
      const std::vector<int> neue = anfuegen(30460, {3, w(hoehe), 1, 1, 2, 3});
      ASSERT_EQ(neue.size(), 9u);
      EXPECT_EQ(knoten_anzahl(), 7 + 3 * 7);
      double summe = 0;
      for (const int e : neue) {
        EXPECT_GT(volumen(e), 0);
        summe += volumen(e);
      }
      EXPECT_NEAR(summe, 7.5, 1e-5);
    }
}

// A copy in the mirror and by the same formula: solids stay right, the normals of shells are the mirror image.
TEST(Eintragszuwachs, GespiegelteKopienAllerTypen) {
  for (const Elementgestalt& gestalt : elementgestalten) {
    if (gestalt.dimension < 2) continue;
    SCOPED_TRACE(gestalt.name);
    Pruefnetz netz;
    const int quelle = netz.element(gestalt.typ, einzelecken(gestalt.typ), 0);
    std::vector<int> werte = formeln({"=-$x", "=$y", "$z"});
    werte.push_back(quelle);
    for (const int kopie : {anfuegen(30440, {1, w(1), w(0), w(0), w(0), quelle})[0], anfuegen(30450, werte)[0]}) {
      EXPECT_EQ(elementtyp_lesen(kopie), gestalt.typ);
      EXPECT_NEAR(volumen(kopie), volumen(quelle), 1e-6);
      float alt[3], neu[3];
      elementnormale(quelle, alt);
      elementnormale(kopie, neu);
      EXPECT_TRUE(gestalt.dimension == 3 || vektor(neu) == vektor(alt)) << "the mirror image of (0, 0, 1) is the same";
      for (const auto& [mitte, a, b] : kantenmitten(gestalt.typ)) {
        const int* k = elementknoten_lesen(kopie);
        EXPECT_LT(laenge(knotenort(k[mitte]) - 0.5 * (knotenort(k[a]) + knotenort(k[b]))), 1e-6);
      }
    }
  }
}

// Formulas see all digits of a coordinate. Copies share their nodes among themselves, and couplings come along.
TEST(Eintragszuwachs, Kopien) {
  Pruefnetz netz;
  netz.gitter(E_VIERECK4, 2, 1);
  for (int k = 1; k <= knoten_anzahl(); ++k) knotenkoordinaten(k)[0] = 0.001f / 3 * static_cast<float>(k);
  for (const auto& hin_und_her : {formeln({"=2*$x", "=$y", "=$z"}), formeln({"=$x/2", "=$y", "=$z"})}) {
    std::vector<int> werte = hin_und_her;
    werte.insert(werte.end(), {element_anzahl() - 1, element_anzahl()});
    anfuegen(30450, werte);
  }
  ASSERT_EQ(knoten_anzahl(), 18);
  for (int k = 1; k <= 6; ++k) EXPECT_EQ(knotenort(k + 12), knotenort(k));

  const int rbe2[] = {MPC_RBE2, 7, 0, 9, 4, 1, 0, 2, 0};
  mpc_schreiben(rbe2);
  EXPECT_EQ(anfuegen(30420, {3, w(10), w(0), w(0), 1, -1}).size(), 3u);
  EXPECT_EQ(mpc_anzahl(), 4);
  EXPECT_EQ(knoten_anzahl(), 18 + 3 * 4);
  EXPECT_EQ(mpcfreiheitsgrad_lesen(4), 7);
  EXPECT_NEAR(knotenort(mpcknoten_lesen(4)[1]).x, 30 + knotenort(1).x, 1e-5);
}

}  // namespace
}  // namespace korvex
