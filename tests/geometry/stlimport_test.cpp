/*
 * Imports whole STL files into the model and checks the message, the properties and the measured
 * volume for the three modes. Each case opens a Testdeck, imports with stldatei_importieren and
 * then measures the model with modell_messen, summed up where the single property does not matter.
 * Where messages depend on the mode, the expected one comes from meldung_ueber_facetten. A message
 * does not always mean that nothing was imported, so several tests check both the message and the
 * elements.
 */
#include "geometry/stlimport.h"

#include <gtest/gtest.h>

#include <numeric>

#include "formats/deck.h"
#include "geometry/modellinhalt.h"
#include "orte.h"

using namespace korvex;

namespace {

std::string teil(const char* name) { return std::string(KORVEX_TEILE) + "/" + name + ".stl"; }

std::string probe(const char* name) { return std::string(KORVEX_QUELLE) + "/tests/geometry/stl/" + name + ".stl"; }

// Of elements that hang together by their nodes.
int stuecke_zaehlen() {
  // Nodes count from 1; entry 0 stays unused. Each node starts as a piece of its own and points to
  // itself.
  std::vector<int> ganzes(knoten_anzahl() + 1);
  std::iota(ganzes.begin(), ganzes.end(), 0);
  // Follows the links to the node that stands for the piece and shortens the path on the way.
  const auto erster = [&](int k) {
    while (ganzes[k] != k) k = ganzes[k] = ganzes[ganzes[k]];
    return k;
  };
  // Joins all nodes of an element to the piece of its first node, which stands at index 1.
  for (int e = 1; e <= element_anzahl(); ++e)
    for (const int k : zaehlinhalt(elementknoten_lesen(e))) ganzes[erster(k)] = erster(elementknoten_lesen(e)[1]);
  int stuecke = 0;
  // Only nodes that still point to themselves stand for a piece. A node without an element would
  // count as one too, so stray nodes also show up in the result.
  for (int k = 1; k <= knoten_anzahl(); ++k) stuecke += ganzes[k] == k;
  return stuecke;
}

// Boxes of twelve facets would be far too stiff.
const char* meldung_ueber_facetten(Stlmodus modus, int arten) {
  // nullptr stands for no message. EXPECT_STREQ tells it apart from an empty text.
  return modus == FACETTEN_UEBERNEHMEN && arten & VOLUMEN ? MELDUNG_FACETTEN_ZU_LANG : nullptr;
}

constexpr Stlmodus alle_modi[] = {FACETTEN_UEBERNEHMEN, ELEMENTGROESSE_VORGEBEN, ELEMENTGROESSE_VORGEBEN_UND_OPTIMIEREN};

}  // namespace

TEST(Stlimport, JederModusMitJederElementart) {
  struct Fall {
    Stlmodus modus;
    int arten;
    bool schalen, tetraeder;
  };
  // The kinds asked for are not always the kinds that come out: with ELEMENTGROESSE_VORGEBEN,
  // asking for FLAECHEN yields tetrahedra and no shells.
  for (const Fall& fall :
       {Fall{FACETTEN_UEBERNEHMEN, FLAECHEN, true, false}, Fall{FACETTEN_UEBERNEHMEN, VOLUMEN, false, true},
        Fall{ELEMENTGROESSE_VORGEBEN, FLAECHEN, false, true}, Fall{ELEMENTGROESSE_VORGEBEN_UND_OPTIMIEREN, FLAECHEN, true, false},
        Fall{ELEMENTGROESSE_VORGEBEN_UND_OPTIMIEREN, FLAECHEN | VOLUMEN, true, true}}) {
    SCOPED_TRACE(::testing::Message() << fall.modus << " " << fall.arten);
    const Testdeck deck(IMPORT);
    // The 5 is the element size and the 2 the factor for lengths, hence 2³ = 8 times the volume of
    // 784 below.
    EXPECT_STREQ(stldatei_importieren({teil("hohlkasten"), fall.modus, 5, fall.arten, 2}).meldung,
                 meldung_ueber_facetten(fall.modus, fall.arten));
    const Teilinhalt ergebnis = summe(modell_messen());
    EXPECT_EQ(ergebnis.schalen > 0, fall.schalen);
    EXPECT_EQ(ergebnis.tetraeder > 0, fall.tetraeder);
    EXPECT_NEAR(ergebnis.volumen, fall.tetraeder ? 8 * 784 : 0, 0.1);
  }
}

// The second body would silently have the material of the first.
TEST(Stlimport, ZweiDateienHabenVerschiedeneProperties) {
  const Testdeck deck(IMPORT);
  // Both imports go into the same model. The second finds the names taken and gets them with "(1)"
  // appended.
  for (const char* name : {"quader", "keil"}) stldatei_importieren({teil(name), FACETTEN_UEBERNEHMEN, 0, FLAECHEN | VOLUMEN, 1});
  const auto inhalt = modell_messen();
  EXPECT_NEAR(inhalt.at("STL-Volumen1").volumen, 240, 0.01);
  EXPECT_NEAR(inhalt.at("STL-Volumen1(1)").volumen, 312, 0.01);
  EXPECT_GT(inhalt.at("STL-Flaechen1(1)").schalen, 0);
}

TEST(Stlimport, WasNichtGeht) {
  const Testdeck deck(IMPORT);
  deck.schreiben("leer.stl", "solid\nendsolid\n");
  EXPECT_STREQ(stldatei_importieren({deck.pfad("leer.stl"), FACETTEN_UEBERNEHMEN, 1, FLAECHEN, 1}).meldung,
               MELDUNG_KEINE_GEOMETRIE);
  for (const Stlmodus modus : {ELEMENTGROESSE_VORGEBEN, ELEMENTGROESSE_VORGEBEN_UND_OPTIMIEREN})
    EXPECT_STREQ(stldatei_importieren({teil("flansch"), modus, 0.005, FLAECHEN, 1}).meldung, MELDUNG_ZU_FEIN);
  // None of the refused imports may leave a node, an element or a property behind.
  EXPECT_EQ(knoten_anzahl() + element_anzahl() + property_anzahl(), 0);

  // A box that lacks a facet, beside a whole one: its surface comes in though only volumes were asked for.
  const std::string zwei = dateiinhalt(teil("quader")), ohne = zwei.substr(0, zwei.rfind("facet normal"));
  // Cutting before the last "facet normal" takes one of the twelve facets away, so 11 shells are
  // expected.
  deck.schreiben("offen.stl", ohne);
  const Importergebnis e = stldatei_importieren({deck.pfad("offen.stl"), FACETTEN_UEBERNEHMEN, 1, VOLUMEN, 1});
  EXPECT_STREQ(e.meldung, MELDUNG_NICHT_GESCHLOSSEN);
  EXPECT_EQ(e.betroffene, "STL-Flaechen1");
  EXPECT_EQ(summe(modell_messen()).schalen, 11);
}

TEST(Stlimport, DateienWieProgrammeSieSchreiben) {
  struct Fall {
    const char *name, *was;
    int koerper;
    double volumen;
  };
  for (const Fall& fall : {Fall{"nadel", "three corners of a facet on one line", 1, 1000},
                           Fall{"auf_winkel", "a block stands on the leg of an angle", 2, 1966},
                           Fall{"einlage", "a part fills the pocket of another, far from the origin", 2, 8},
                           Fall{"blatt", "two triangles back to back beside the body", 1, 1000}})
    for (const Stlmodus modus : alle_modi) {
      SCOPED_TRACE(::testing::Message() << fall.was << ", " << modus);
      const Testdeck deck(IMPORT);
      // Size 0 has to work in every mode, also in those that take a size.
      const Importergebnis e = stldatei_importieren({probe(fall.name), modus, 0, VOLUMEN, 1});
      EXPECT_STREQ(e.meldung, meldung_ueber_facetten(modus, VOLUMEN)) << e.betroffene;
      const auto inhalt = modell_messen();
      // There is one entry for each property, so a body too many shows here even if it adds hardly
      // any volume, like the two triangles of "blatt".
      EXPECT_EQ(static_cast<int>(inhalt.size()), fall.koerper);
      EXPECT_EQ(summe(inhalt).schalen, 0);
      EXPECT_NEAR(summe(inhalt).volumen, fall.volumen, 0.001 * fall.volumen);
    }
}

// Then the facet lies over its neighbour, back to back, or over the gap beside it, which is so narrow that a run refuses what
// fills it.
TEST(Stlimport, DieMittlereVonDreiEckenIstGerundet) {
  for (const char* daneben : {"1e-6", "-1e-6", "1e-8"})
    for (const Stlmodus modus : alle_modi) {
      SCOPED_TRACE(::testing::Message() << daneben << ", " << modus);
      const Testdeck deck(IMPORT);
      std::string text = dateiinhalt(probe("nadel"));
      // Replaces only the middle 0, the y of the corner: "5 0 10" becomes "5 1e-6 10". The new
      // text no longer matches, so the search ends.
      for (std::size_t i; (i = text.find("5 0 10")) != std::string::npos;) text.replace(i + 2, 1, daneben);
      deck.schreiben("teil.stl", text);
      // Only the gap, and only with the facets kept as they are, leads to the message about
      // distortion.
      const bool schmal = modus == FACETTEN_UEBERNEHMEN && std::string(daneben) == "-1e-6";
      EXPECT_STREQ(stldatei_importieren({deck.pfad("teil.stl"), modus, 0, VOLUMEN, 1}).meldung,
                   schmal ? MELDUNG_FACETTEN_VERZERRT : meldung_ueber_facetten(modus, VOLUMEN));
      // The volume must be right even where a message is expected.
      EXPECT_NEAR(summe(modell_messen()).volumen, 1000, 0.01);
    }
}

// Facets of blocks that touch end in the same corners: by these alone they would hang together.
TEST(Stlimport, KoerperDieSichBeruehrenHaengenNichtZusammen) {
  struct Fall {
    std::string datei;
    int stuecke;
  };
  // Shells and tetrahedra are both written, so they must share nodes, or the surface would count
  // as a further piece. In "hohlkasten" the filling joins the outer surface to that of the cavity,
  // which makes one piece.
  for (const Fall& f : {Fall{probe("cad_zwei"), 2}, Fall{probe("auf_winkel"), 2}, Fall{teil("hohlkasten"), 1}})
    for (const Stlmodus modus : alle_modi) {
      SCOPED_TRACE(f.datei + std::to_string(modus));
      const Testdeck deck(IMPORT);
      stldatei_importieren({f.datei, modus, 0, FLAECHEN | VOLUMEN, 1});
      EXPECT_EQ(stuecke_zaehlen(), f.stuecke);
    }
}

// Reading the model checks every element.
TEST(Stlimport, EinOffenerKoerperNebenEinemGefuellten) {
  for (const Stlmodus modus : alle_modi) {
    SCOPED_TRACE(modus);
    const Testdeck deck(IMPORT);
    EXPECT_STREQ(stldatei_importieren({probe("zwei_koerper_einer_offen"), modus, 0, VOLUMEN, 1}).meldung,
                 MELDUNG_NICHT_GESCHLOSSEN);
    // The closed body is filled although the message names an open one; the facets of the open one
    // come in as shells.
    const Teilinhalt ergebnis = summe(modell_messen());
    EXPECT_GT(ergebnis.schalen, 10);
    EXPECT_NEAR(ergebnis.volumen, 1000, 0.01);
  }
}

// A bar with rounded edges, whose facets are as long as itself.
TEST(Stlimport, FacettenDieEineBerechnungAblehntWerdenGenannt) {
  struct Fall {
    Stlmodus modus;
    int arten;
    const char *meldung, *betroffene;
  };
  for (const Fall& f : {Fall{FACETTEN_UEBERNEHMEN, VOLUMEN, MELDUNG_FACETTEN_VERZERRT, "STL-Volumen1"},
                        Fall{ELEMENTGROESSE_VORGEBEN_UND_OPTIMIEREN, FLAECHEN | VOLUMEN, nullptr, ""}}) {
    const Testdeck deck(IMPORT);
    const Importergebnis e = stldatei_importieren({probe("leiste"), f.modus, 0, f.arten, 1});
    EXPECT_STREQ(e.meldung, f.meldung);
    EXPECT_EQ(e.betroffene, f.betroffene);
    // The same volume is expected with and without a message: the distorted elements are reported
    // but still written.
    EXPECT_NEAR(summe(modell_messen()).volumen, 23973.6, 1);
  }
}
