#include "geometry/netzuebernahme.h"

#include <gtest/gtest.h>

#include "formats/deck.h"
#include "geometry/modellinhalt.h"
#include "geometry/stlkoerper.h"
#include "platform/uhr.h"

using namespace korvex;

// Its elements are refused. Cleaned, its two sides lie back to back, and nothing would be left of it.
TEST(Netzuebernahme, EineFolieGehtNichtVerloren) {
  const Testdeck deck(IMPORT);
  Netzauftrag auftrag = {
      .arten = VOLUMEN, .groesse = 1, .vorgegeben = true, .anfang = uhr_sekunden(), .flaeche = 26, .bauteile = {0}};
  auftrag.vernetzen = [](const Durchgang&) {
    stlquader({0, 0, 0}, {2, 2, 2}, false, 2);
    stlquader({0, 0, 5}, {1, 1, 5.0005});
    return std::map<int, int>();
  };
  EXPECT_STREQ(netz_uebernehmen(auftrag).meldung, MELDUNG_VERZERRT);
  const auto inhalt = modell_messen();
  EXPECT_EQ(inhalt.size(), 2);
  EXPECT_GT(inhalt.at("VDA-Volumen2").tetraeder, 0);
}
