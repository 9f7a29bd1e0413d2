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
      // Its density is half as much at 0 degrees.
      {{"balken_dichte_warm"}, weg, 0.0951, 0.002},
  };
  for (const Fall& f : faelle) {
    Lauf lauf;
    for (const std::string deck : f.decks) {
      ASSERT_EQ(lauf.rechnen(dateiinhalt(std::string(KORVEX_QUELLE) + "/tests/laeufe/sollwerte/" + deck + ".inp")), 0)
          << deck << lauf.protokoll;
      std::filesystem::copy(lauf.ordner / "teil.bof", lauf.ordner / (deck + ".bof"));
    }
    EXPECT_NEAR(ergebnis(lauf, f.schluessel), f.soll, f.genau * f.soll) << f.decks.back();
  }
}
