/*
 * Copies displacement and stress blocks of several result files into one, shifting times so that
 * each file begins where the one before ended. The block lists of the sources are read before the
 * target is opened, so a source without results leaves the target untouched. schritt_bestimmen
 * gives each load case its number, time and name, and block_kopieren carries the rows over.
 * ergebnisse_verbunden recognizes such a file later by these names and numbers.
 */
#include "formats/ergebnisverbindung.h"

#include <algorithm>

#include "formats/bof_datei.h"
#include "formats/ergebnisverzeichnis.h"
#include "formats/lastfaelle.h"
#include "model/text.h"
#include "platform/datei.h"

namespace korvex {

namespace {

constexpr std::string_view verbundene_zeit = "Zeit=";  // begins the names of such load cases

struct Schritt {
  int nummer = 0;
  float zeit = 0;  // or its frequency
  std::string name;
  Bofschritt art = SCHRITT_UNBEKANNT;

  bool hat_frequenz() const { return art == SCHRITT_EIGENFORM || art == SCHRITT_SPEKTRUM; }
};

// `beginn`: the time that the files before have reached.
Schritt schritt_bestimmen(const Bofblock& block, int nummer, float beginn, const std::string& quelle) {
  Schritt s = {nummer, block.zeit, quelle, block.schritt};  // results at time 0 have no better name
  // 0.1 behind a file that ended at 0.2 becomes 0.3, named "Zeit=3.0000e-01"; a frequency isn't a
  // time and stays.
  if (!s.hat_frequenz()) s.zeit += beginn;
  const double zeit = static_cast<double>(s.zeit);
  if (s.hat_frequenz())
    s.name = std::string(zeitpunkt) + formatiert("%.6f", zeit);
  else if (block.zeit != 0)
    s.name = std::string(verbundene_zeit) + formatiert("%.4e", zeit);
  return s;
}

bool wird_uebernommen(int schluessel) {
  return schluessel == EB_VERSCHIEBUNG || schluessel == EB_KNOTENSPANNUNG || schluessel == EB_ELEMENTSPANNUNG;
}

bool block_kopieren(const std::string& quelle, const Bofblock& block, const Schritt& schritt, const std::string& ziel) {
  Bofleser leser;
  if (!bof_block_oeffnen(leser, quelle, block.anfang)) return false;
  const Bofkopf kopf = {.schluessel = block.schluessel,
                        .zeilen = block.zeilen,
                        .woerter = block.woerter,
                        .titel = block.titel,
                        .lastfall = schritt.nummer,
                        .zeit = schritt.zeit,
                        .name = block.von > 0 ? bof_elementliste(block.von, block.bis) : bof_name(schritt.name),
                        .schritt = schritt.art};
  // The callback can't return a failure, so a source that ends early is noted here.
  bool ganz = true;
  const bool geschrieben = bof_block_schreiben(ziel, kopf, [&](long long, int anzahl, int* woerter) {
    for (; anzahl > 0; --anzahl, woerter += block.woerter) {
      const int* zeile = bof_zeile_lesen(leser);
      if (!zeile) {
        ganz = false;
        return;
      }
      std::copy_n(zeile, block.woerter, woerter);
    }
  });
  return geschrieben && ganz;
}

}  // namespace

std::string ergebnisdateien_verbinden(const std::vector<std::string>& quellen, const std::string& ziel) {
  std::vector<std::vector<Bofblock>> bloecke(quellen.size());
  for (std::size_t i = 0; i < quellen.size(); ++i)
    if (!bof_bloecke_lesen(quellen[i], bloecke[i]) || bloecke[i].empty()) return quellen[i];

  Ausgabedatei datei;
  bool geschrieben =
      !datei_wird_geschrieben(ziel) && datei_oeffnen(datei, ziel) && ergebnisdatei_initialisieren(1, datei.neu, ziel);
  Schritt schritt;
  float erreicht = 0;
  for (std::size_t i = 0; i < quellen.size() && geschrieben; ++i) {
    // Held fixed for the file, as `erreicht` moves with each step: with that, 0.2 behind 0.3 would
    // become 0.5 instead of 0.4.
    const float beginn = erreicht;
    int fall = 0;
    for (const Bofblock& block : bloecke[i]) {
      // Cases count from 1, so the first block starts one. Number and time advance even where none
      // of its blocks is copied.
      if (block.fall != fall) {
        fall = block.fall;
        schritt = schritt_bestimmen(block, schritt.nummer + 1, beginn, quellen[i]);
        if (!schritt.hat_frequenz()) erreicht = schritt.zeit;
      }
      if (wird_uebernommen(block.schluessel)) geschrieben = geschrieben && block_kopieren(quellen[i], block, schritt, datei.neu);
    }
  }
  // One source without a trailer leaves the target without it, and that still counts as done.
  if (std::ranges::all_of(quellen, bof_vollstaendig)) geschrieben = geschrieben && ergebnisdatei_schliessen(datei.neu);
  return geschrieben && datei_schliessen(datei) ? "" : ziel;
}

bool ergebnisse_verbunden() {
  const auto verbunden = [](const Lastfall& f) { return f.name.starts_with(verbundene_zeit); };
  // An empty list gives false, a joined name true.
  if (lastfaelle().empty() || std::ranges::any_of(lastfaelle(), verbunden)) return !lastfaelle().empty();
  Bofleser leser;  // a run doesn't number its modes
  // Joined modes carry running numbers, so the last of two has 2.
  return lastfaelle().back().name.starts_with(zeitpunkt) &&
         bof_block_oeffnen(leser, ergebnispfad(), ergebnisanfang(lastfaelle().back().erster)) && leser.block.lastfall > 1;
}

}  // namespace korvex
