// Small parts whose right answer is known, and the sentences that would be wrong about them.
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <filesystem>
#include <vector>

#include "laeufe/lauf.h"

namespace {

constexpr int weg = 231, spannung = 599, frequenz = 0;

struct Fall {
  std::vector<const char*> decks;  // each one may start from the results of those before
  int schluessel;
  double soll, genau;  // the largest value of all times, and by how much of it the result may be off
};

int rechnen(Lauf& lauf, const std::vector<const char*>& decks) {
  int status = 0;
  for (const std::string deck : decks) {
    status = lauf.rechnen(dateiinhalt(std::string(KORVEX_QUELLE) + "/tests/laeufe/sollwerte/" + deck + ".inp"));
    std::filesystem::copy(lauf.ordner / "teil.bof", lauf.ordner / (deck + ".bof"));
  }
  return status;
}

double ergebnis(const Lauf& lauf, int schluessel) {
  if (schluessel == frequenz) return lauf.bloecke.empty() ? 0 : static_cast<double>(lauf.bloecke[0].zeit);
  double groesstes = 0;
  for (int n = 0; n < std::ranges::count(lauf.bloecke, schluessel, &korvex::Bofblock::schluessel); ++n)
    for (const Lauf::Zeile& zeile : lauf.zeilen(schluessel, n)) {
      const std::size_t anzahl = schluessel == spannung ? 6 : 3;
      for (std::size_t i = 0; i < anzahl; ++i) groesstes = std::max(groesstes, std::abs(zeile.werte[i]));
    }
  return groesstes;
}

}  // namespace

TEST(Sollwerte, GroessterWertOderErsteFrequenz) {
  const Fall faelle[] = {
      // What has yielded rings as elastically as before, and answers so.
      {{"geflossen_biegung_last", "geflossen_biegung_moden"}, frequenz, 835, 0.01},
      {{"geflossen_zug_last", "geflossen_zug_moden"}, frequenz, 1011, 0.01},
      {{"geflossen_antwort_last", "geflossen_antwort"}, spannung, 0.92, 0.01},
      // A sheet that is held in its plane, and flies there.
      {{"blech_eben_frei_statisch"}, weg, 3.276e-4, 0.002},
      {{"blech_eben_frei"}, weg, 3.277e-4, 0.002},
      // Free over time, in steps much longer than its swings: as at rest.
      {{"frei_lange_schritte"}, weg, 4.65e-4, 0.002},
      {{"frei_lange_schritte_ilu"}, weg, 4.65e-4, 0.002},
      {{"frei_weit_ilu"}, weg, 0.00876, 0.002},
      // Two free blocks are pressed on each other, and no friction holds them: as without NONLINEAR STRAIN, not two kilometres.
      {{"zwei_bloecke_frei"}, spannung, 0.716, 0.01},
      // Its density is half as much at 0 degrees.
      {{"balken_dichte_warm"}, weg, 0.0951, 0.002},
  };
  for (const Fall& f : faelle) {
    Lauf lauf;
    ASSERT_EQ(rechnen(lauf, f.decks), 0) << f.decks.back() << lauf.protokoll;
    EXPECT_NEAR(ergebnis(lauf, f.schluessel), f.soll, f.genau * f.soll) << f.decks.back();
  }
}

TEST(Sollwerte, MeldungenSindWahr) {
  const struct {
    std::vector<const char*> decks;
    int status;
    const char* text;
    int anzahl;
  } faelle[] = {
      // A ring is shrunk on a shaft, and slides on it: the supports carry nothing but what is left of its own forces.
      {{"schrumpfring_gleitet"}, 0, "Verbindungen veraendern die Kraefte", 0},
      // A press fit, drawn where a float rounds by as much as it overlaps.
      {{"block_bei_25000"}, 0, "alle Ergebnisse sind 0", 0},
      {{"block_bei_25000"}, 0, "wirkt nur, was seine Kontakte durch gerundete Koordinaten ueberschneidet", 1},
      {{"weiche_schicht_zerdrueckt"}, 1, "Gummi braucht *HYPERELASTIC", 1},
      // Ropes that hang slack after a load take no part in the modes.
      {{"seil_last", "seil_moden"}, 0, ">>> WARNING <<<", 0},
      {{"entlastet_last", "entlastet_moden"}, 0, "ein entlastetes Bauteil schwingt wie ohne *RESTART", 1},
  };
  for (const auto& f : faelle) {
    Lauf lauf;
    EXPECT_EQ(rechnen(lauf, f.decks), f.status) << f.decks.back() << lauf.protokoll;
    EXPECT_EQ(lauf.anzahl(f.text), f.anzahl) << f.decks.back() << lauf.protokoll;
  }
}
