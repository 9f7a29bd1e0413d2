// A deck and its results in the window: what a user reads there. The decks stand in tests/laeufe/ansicht/.
//
//   Lauf lauf;
//   ASSERT_EQ(lauf.rechnen(beispiel("welle")), 0) << lauf.protokoll;
//   oeffnen(lauf);
//   for (const int satz : letzter_fall(EB_VERSCHIEBUNG)) ergebnis_markieren(satz, GEZEIGT);
#pragma once

#include <gtest/gtest.h>

#include "formats/ergebnisgroessen.h"
#include "formats/ergebnisverzeichnis.h"
#include "formats/lastfaelle.h"
#include "formats/modellimport.h"
#include "laeufe/lauf.h"
#include "model/anforderung.h"
#include "model/einstellungen.h"
#include "results/ergebnisanzeige.h"

inline std::string beispiel(const std::string& name) {
  return dateiinhalt(std::string(KORVEX_QUELLE) + "/tests/laeufe/ansicht/" + name + ".inp");
}

inline void oeffnen(const Lauf& lauf) {
  korvex::parameter_initialisieren();
  korvex::parameter_schreiben(korvex::P_PREPOST, 1);
  korvex::daten_initialisieren();
  korvex::modell_importieren(lauf.ordner / "teil.inp");
  ASSERT_EQ(korvex::ergebniskopf_einlesen((lauf.ordner / "teil.bof").string()), 1);
  korvex::lastfaelle_bestimmen();
}

// The blocks of this quantity in the last load case; nothing is chosen any more.
inline std::vector<int> letzter_fall(int schluessel) {
  marken_loeschen(korvex::speicher[korvex::ERGEBNISSE]);
  return korvex::ergebnissaetze(static_cast<int>(korvex::lastfaelle().size()), schluessel);
}
