/*
 * Checks the run protocol, the debug output and the way errors take when no protocol can be
 * written. File names are derived from the geometry file in the parameters, so that name has to be
 * set before anything is written. The protocol is opened, collects messages and gets its times,
 * counts and closing line from protokolldatei_schliessen.
 */
#include "model/protokoll.h"

#include <gtest/gtest.h>

#include "dateiinhalt.h"
#include "model/einstellungen.h"
#include "platform/datei.h"

using namespace korvex;

TEST(Protokoll, VomKopfBisZurEndzeile) {
  // The point in the folder-free stem must survive: only the ending .inp is exchanged for .aof.
  const std::string stamm = testing::TempDir() + "v1.2_lauf";
  parameter_initialisieren();
  parameter_schreiben(P_DEBUG, 2);
  record_setzen(korvex_geometriedatei(), stamm + ".inp");
  ASSERT_EQ(protokolldatei_initialisieren(), 0);
  debug("Beginn X");
  berechnung_fehler(WARNUNG, "Knoten > 3 < ist frei");
  // TEXT adds a line without a heading and does not count as a warning, so the total below stays
  // 1.
  berechnung_fehler(TEXT, "nur Text");
  *rechendauer_lesen(ZEIT_GESAMT) = 0.004f;
  protokolldatei_schliessen();

  const std::string stern = " ***********************************************************************\n";
  const std::string text = dateiinhalt(stamm + ".aof");
  EXPECT_EQ(text.find("\n" + stern + " **** Start KORVEX *****************************************************\n" + stern), 0u);
  EXPECT_NE(text.find(stern + "  >> DEBUG >> Beginn X\n\n  >>> WARNING <<<\nKnoten > 3 < ist frei\nnur Text\n\n" + stern),
            std::string::npos);
  // A time above zero that would round to 0.00 is shown as < 0.01, which keeps it apart from a
  // step that took no time.
  EXPECT_NE(text.find(" **** Gesamte Berechnungszeit:                               < 0.01 sec\n"), std::string::npos);
  EXPECT_NE(text.find(" **** Zeit fuer das Loesen des Gleichungssystems:              0.00 sec\n"), std::string::npos);
  EXPECT_EQ(text.find("Schurkomplement"), std::string::npos);
  EXPECT_NE(text.find(" **** Anzahl der Warnungen: 1\n"), std::string::npos);
  EXPECT_TRUE(text.ends_with(stern + " **** KORVEX erfolgreich beendet ***************************************\n" + stern));

  // An error reported after closing still reaches the file, and closing again ends it with the
  // failure line.
  berechnung_fehler(FEHLER, "Ende");
  protokolldatei_schliessen();
  EXPECT_TRUE(dateiinhalt(stamm + ".aof")
                  .ends_with(" **** KORVEX mit Fehlern vorzeitig beendet *****************************\n" + stern));
  // The parameters outlive the test; debug mode 2 must not stay on for the next one.
  parameter_initialisieren();
}

TEST(Protokoll, DebugSchreibtNurMitNamenUndModus) {
  const std::string ordner = testing::TempDir() + "v1.3";
  parameter_initialisieren();
  record_setzen(korvex_geometriedatei(), ordner + "/teil");  // the point belongs to the folder
  parameter_schreiben(P_DEBUG, 99);
  debug("verloren");
  EXPECT_FALSE(datei_vorhanden(testing::TempDir() + "v1.bug"));
  record_setzen(korvex_geometriedatei(), testing::TempDir() + "modell.kvx");
  // The content is compared as a whole, so nothing from an earlier run may be left in the file.
  datei_loeschen(testing::TempDir() + "modell.bug");
  debug("da");
  EXPECT_EQ(dateiinhalt(testing::TempDir() + "modell.bug"), "  >> DEBUG >> da\n");

  char name[recordpuffer];
  record_setzen(name, ordner + "/fehlt/partner.txt");
  viewer_tolvare_debugdateiname(1, name);
  parameter_schreiben(P_DEBUG, 999);
  debug("verloren");
  // When the debug file cannot be opened, debugging switches itself off.
  EXPECT_EQ(parameter_lesen(P_DEBUG), 0);
}

// On a full disk or after the folder has gone the user still learns why the run failed.
TEST(Protokoll, WasDasProtokollNichtFasstGehtAnDieFehlerausgabe) {
  parameter_initialisieren();
  record_setzen(korvex_geometriedatei(), testing::TempDir() + "fehlt/teil.inp");
  testing::internal::CaptureStderr();
  berechnung_fehler(FEHLER, " Kein Platz");
  EXPECT_EQ(testing::internal::GetCapturedStderr(), "\n  >>> ERROR <<<\n Kein Platz\n");
  EXPECT_EQ(fehler_anzahl(), 1);
  parameter_initialisieren();
}
