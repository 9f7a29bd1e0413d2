// Keyword decks as strings, read into a fresh model.
//
//   Testdeck deck;                                  // a batch run; Testdeck deck(IMPORT) adds to the model as the interface does
//   deck.lesen("*NODE\n-5, 0., 0., 0.\n");
//   fehler_anzahl() == 1;  deck.protokoll()         // "...Die Knotennummer > -5 <..."
#pragma once

#include <unistd.h>

#include <filesystem>
#include <fstream>
#include <string>
#include <vector>

#include "dateiinhalt.h"
#include "formats/abaqus.h"
#include "model/einstellungen.h"
#include "model/speicher.h"

enum Leseart { STAPELLAUF, IMPORT };

struct Testdeck {
  std::filesystem::path ordner = std::filesystem::temp_directory_path() / ("korvex_deck_" + std::to_string(getpid()));

  explicit Testdeck(Leseart art = STAPELLAUF) {
    std::filesystem::remove_all(ordner);
    std::filesystem::create_directories(ordner);
    korvex::parameter_initialisieren();
    korvex::parameter_schreiben(korvex::P_PREPOST, art == IMPORT);
    korvex::parameter_schreiben(korvex::P_STAPELLAUF, art == IMPORT ? 0 : 2);
    korvex::daten_initialisieren();
  }
  ~Testdeck() { std::filesystem::remove_all(ordner); }
  Testdeck(const Testdeck&) = delete;
  Testdeck& operator=(const Testdeck&) = delete;

  std::string pfad(const std::string& name) const { return (ordner / name).string(); }
  void schreiben(const std::string& name, const std::string& text) const { std::ofstream(pfad(name), std::ios::binary) << text; }
  int lesen(const std::string& text) const {
    schreiben("teil.inp", text + "\n*NODE FILE\nU\n");  // a batch run insists on some output
    return korvex::eingabedatei_lesen(pfad("teil.inp"));
  }
  std::string protokoll() const { return dateiinhalt(pfad("teil.aof")); }
};

// The floats of a counted array from word `ab` on.
inline std::vector<float> gleitwerte(const int* feld, int ab) {
  std::vector<float> werte;
  for (int i = ab; i <= feld[0]; ++i) werte.push_back(korvex::i2f(&feld[i]));
  return werte;
}
