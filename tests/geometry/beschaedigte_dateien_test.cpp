#include <gtest/gtest.h>
#include <sys/resource.h>

#include <cctype>
#include <cstdlib>
#include <filesystem>
#include <random>
#include <set>

#include "dateiinhalt.h"
#include "formats/deck.h"
#include "geometry/cadimport.h"
#include "orte.h"

using namespace korvex;

namespace {

// Cuts the file off, or gives some of its references and numbers other values.
std::string beschaedigt(std::string text, unsigned saat) {
  constexpr const char* zahlen[] = {"0.", "-1.", "1.E300", "1.E-300", "1.E9", "-1.E6", "1.E-9", "NAN", "7.5", "100000."};
  std::mt19937 zufall(saat);
  const std::size_t anfang = text.find("DATA;");
  const auto stelle = [&] { return anfang + zufall() % (text.size() - anfang); };
  if (saat % 8 == 0) return text.substr(0, stelle());
  for (unsigned n = 1 + zufall() % 4; n > 0; --n) {
    const bool verweis = zufall() % 2;
    std::size_t von = text.find(verweis ? '#' : '.', stelle());
    if (von == std::string::npos) continue;
    std::size_t bis = von + 1;
    if (verweis) ++von;
    while (!verweis && std::isdigit(text[von - 1])) --von;
    while (std::isdigit(text[bis])) ++bis;
    text.replace(von, bis - von, verweis ? std::to_string(zufall() % 400) : zahlen[zufall() % std::size(zahlen)]);
  }
  return text;
}

void einlesen(const std::string& datei) {
  constexpr rlim_t sekunden = 20;
  const rlimit grenze = {sekunden, sekunden};
  setrlimit(RLIMIT_CPU, &grenze);
  caddatei_importieren({datei, 0, FLAECHEN, 1});
  std::_Exit(0);
}

}  // namespace

// Each in a process of its own, which ends in time. It starts anew: a copy of this one would lack the threads of earlier tests,
// and wait for ever for what they hold.
TEST(BeschaedigteDateien, EndenOhneAbsturz) {
  GTEST_FLAG_SET(death_test_style, "threadsafe");
  constexpr unsigned je_datei = 3;
  unsigned saat = 0;
  const Testdeck deck(IMPORT);
  std::set<std::filesystem::path> dateien;
  for (const auto& eintrag : std::filesystem::directory_iterator(std::string(KORVEX_TEILE) + "/proben"))
    if (eintrag.path().extension() == ".step") dateien.insert(eintrag.path());
  EXPECT_FALSE(dateien.empty());
  for (const std::filesystem::path& datei : dateien) {
    const std::string text = dateiinhalt(datei);
    for (unsigned i = 0; i < je_datei; ++i, ++saat) {
      SCOPED_TRACE(::testing::Message() << datei.stem() << " " << saat);
      deck.schreiben("teil.step", beschaedigt(text, saat));
      EXPECT_EXIT(einlesen(deck.pfad("teil.step")), testing::ExitedWithCode(0), "");
    }
  }
}
