#include "geometry/stlimport.h"

#include <gtest/gtest.h>

#include "formats/deck.h"
#include "geometry/modellinhalt.h"
#include "orte.h"

using namespace korvex;

namespace {

std::string teil(const char* name) { return std::string(KORVEX_TEILE) + "/" + name + ".stl"; }

}  // namespace

TEST(Stlimport, JederModusMitJederElementart) {
  struct Fall {
    Stlmodus modus;
    int arten;
    bool schalen, tetraeder;
  };
  for (const Fall& fall :
       {Fall{FACETTEN_UEBERNEHMEN, FLAECHEN, true, false}, Fall{FACETTEN_UEBERNEHMEN, VOLUMEN, false, true},
        Fall{ELEMENTGROESSE_VORGEBEN, FLAECHEN, false, true}, Fall{ELEMENTGROESSE_VORGEBEN_UND_OPTIMIEREN, FLAECHEN, true, false},
        Fall{ELEMENTGROESSE_VORGEBEN_UND_OPTIMIEREN, FLAECHEN | VOLUMEN, true, true}}) {
    SCOPED_TRACE(::testing::Message() << fall.modus << " " << fall.arten);
    const Testdeck deck(IMPORT);
    EXPECT_STREQ(stldatei_importieren({teil("hohlkasten"), fall.modus, 5, fall.arten, 2}).meldung, nullptr);
    const Teilinhalt ergebnis = summe(modell_messen());
    EXPECT_EQ(ergebnis.schalen > 0, fall.schalen);
    EXPECT_EQ(ergebnis.tetraeder > 0, fall.tetraeder);
    EXPECT_NEAR(ergebnis.volumen, fall.tetraeder ? 8 * 784 : 0, 0.1);
  }
}

TEST(Stlimport, WasNichtGeht) {
  const Testdeck deck(IMPORT);
  deck.schreiben("leer.stl", "solid\nendsolid\n");
  EXPECT_STREQ(stldatei_importieren({deck.pfad("leer.stl"), FACETTEN_UEBERNEHMEN, 1, FLAECHEN, 1}).meldung,
               MELDUNG_KEINE_GEOMETRIE);
  for (const Stlmodus modus : {ELEMENTGROESSE_VORGEBEN, ELEMENTGROESSE_VORGEBEN_UND_OPTIMIEREN})
    EXPECT_STREQ(stldatei_importieren({teil("flansch"), modus, 0.005, FLAECHEN, 1}).meldung, MELDUNG_ZU_FEIN);
  EXPECT_EQ(knoten_anzahl() + element_anzahl() + property_anzahl(), 0);

  // A box that lacks a facet, beside a whole one: its surface comes in though only volumes were asked for.
  const std::string zwei = dateiinhalt(teil("quader")), ohne = zwei.substr(0, zwei.rfind("facet normal"));
  deck.schreiben("offen.stl", ohne);
  const Importergebnis e = stldatei_importieren({deck.pfad("offen.stl"), FACETTEN_UEBERNEHMEN, 1, VOLUMEN, 1});
  EXPECT_STREQ(e.meldung, MELDUNG_OHNE_VOLUMEN);
  EXPECT_EQ(e.betroffene, "STL-Flaechen1");
  EXPECT_EQ(summe(modell_messen()).schalen, 11);
}
