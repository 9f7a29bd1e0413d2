#include "formats/ergebnisverbindung.h"

#include <algorithm>

#include "formats/bof_datei.h"
#include "model/text.h"
#include "platform/datei.h"

namespace korvex {

namespace {

struct Schritt {
  int nummer = 0;
  float zeit = 0;
  std::string name;
};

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
                        .name = block.von > 0 ? bof_elementliste(block.von, block.bis) : bof_name(schritt.name)};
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
  for (std::size_t i = 0; i < quellen.size() && geschrieben; ++i) {
    const float beginn = schritt.zeit;
    int fall = 0;
    for (const Bofblock& block : bloecke[i]) {
      if (block.fall != fall) {
        fall = block.fall;
        schritt = {schritt.nummer + 1, beginn + block.zeit, quellen[i]};  // results at time 0 have no better name
        if (block.zeit != 0) schritt.name = std::string(verbundene_zeit) + formatiert("%.4e", static_cast<double>(schritt.zeit));
      }
      if (wird_uebernommen(block.schluessel)) geschrieben = geschrieben && block_kopieren(quellen[i], block, schritt, datei.neu);
    }
  }
  if (std::ranges::all_of(quellen, bof_vollstaendig)) geschrieben = geschrieben && ergebnisdatei_schliessen(datei.neu);
  return geschrieben && datei_schliessen(datei) ? "" : ziel;
}

}  // namespace korvex
