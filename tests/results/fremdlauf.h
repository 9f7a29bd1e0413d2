// A foreign result file beside its model, and what the conversion makes of it.
//
//   Fremdlauf lauf("platte.inp");                 // the model, from tests/results/fremd
//   lauf.kopieren("platte.frd");
//   ASSERT_TRUE(lauf.umwandeln("platte.frd"));
//   lauf.zeilen(2, EB_VERSCHIEBUNG)[4711][0]      // load case 2
#pragma once

#include <gtest/gtest.h>
#include <unistd.h>

#include <filesystem>
#include <map>

#include "dateiinhalt.h"
#include "formats/bof_datei.h"
#include "formats/modellimport.h"
#include "model/einstellungen.h"
#include "model/element.h"
#include "model/knoten.h"
#include "model/text.h"
#include "model/topologie.h"
#include "orte.h"
#include "results/fremdformate.h"

namespace korvex {

// Owns the folder in which a conversion runs, from construction to destruction. Its path depends
// on the process alone, so two objects alive at once would share it, and the first to go would
// delete the files of the other.
struct Fremdlauf {
  std::filesystem::path ordner = std::filesystem::temp_directory_path() / ("korvex_fremd_" + std::to_string(getpid()));
  std::string bof;

  explicit Fremdlauf(const std::string& modell = {}) {
    // Clears what a run with the same process id may have left behind.
    std::filesystem::remove_all(ordner);
    std::filesystem::create_directories(ordner);
    parameter_initialisieren();
    parameter_schreiben(P_PREPOST, 1);
    daten_initialisieren();
    if (modell.empty()) return;
    kopieren(modell);
    modell_importieren(ordner / modell);
  }
  ~Fremdlauf() { std::filesystem::remove_all(ordner); }
  // The destructor of a copy would remove the folder while the original still uses it.
  Fremdlauf(const Fremdlauf&) = delete;
  Fremdlauf& operator=(const Fremdlauf&) = delete;

  static std::string vorlage(const std::string& name) {
    return dateiinhalt(std::filesystem::path(KORVEX_QUELLE) / "tests/results/fremd" / name);
  }
  void schreiben(const std::string& name, const std::string& inhalt) const {
    // The temporary stream closes at the end of the statement, so the next call finds the file
    // complete.
    std::ofstream(ordner / name, std::ios::binary) << inhalt;
  }
  void kopieren(const std::string& name) const { schreiben(name, vorlage(name)); }

  int umwandeln(const std::string& name, int anforderung = UM_VERSCHIEBUNGEN | UM_SPANNUNGEN) {
    // The path of the foreign file goes in. bloecke() and zeilen() read whatever file bof names
    // after the call, so they belong behind umwandeln().
    bof = ordner / name;
    return fremdergebnis_umwandeln(ergebnisformat_bestimmen(name), anforderung, bof);
  }

  std::vector<Bofblock> bloecke() const {
    std::vector<Bofblock> liste;
    bof_bloecke_lesen(bof, liste);
    return liste;
  }

  // Rows by node or element; the title tells the faces of shells apart.
  using Zeilen = std::map<int, std::vector<float>>;
  // The first matching block that has rows counts, since a filled map shuts out later ones. A
  // number that comes twice within it gets its values appended. The leading words of a row are
  // skipped according to the kind of key.
  Zeilen zeilen(int lastfall, int schluessel, std::string_view titel = "") const {
    Zeilen werte;
    Bofleser leser;
    for (const Bofblock& b : bloecke()) {
      if (b.schluessel != schluessel || b.lastfall != lastfall || !std::string_view(b.titel).starts_with(titel)) continue;
      if (!werte.empty() || !bof_block_oeffnen(leser, bof, b.anfang)) continue;
      while (const int* zeile = bof_zeile_lesen(leser))
        for (int i = bof_schluesselart(schluessel); i < b.woerter; ++i) werte[zeile[0]].push_back(integer2float(zeile[i]));
    }
    return werte;
  }
};

// Compares as many values as are expected: {100} checks just the first one of a row. A tolerance
// of 0 demands equality.
inline void nahe(const std::vector<float>& werte, const std::vector<float>& erwartet, float genau, const std::string& wo = {}) {
  ASSERT_GE(werte.size(), erwartet.size()) << wo;
  for (std::size_t i = 0; i < erwartet.size(); ++i) EXPECT_NEAR(werte[i], erwartet[i], genau) << wo << " [" << i << "]";
}

// What every format is made to hold: xx, yy, zz, xy, xz, yz.
inline const std::vector<float> pruefspannung = {888.462f, 1050, 1211.54f, 161.538f, 484.615f, 323.077f};

}  // namespace korvex
