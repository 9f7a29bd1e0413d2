#include "formats/ergebnisverbindung.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>

#include "formats/bof_datei.h"
#include "model/element.h"
#include "model/text.h"
#include "model/topologie.h"
#include "platform/datei.h"

namespace korvex {

namespace {

struct Schritt {
  int nummer = 0;
  float zeit = 0;
  std::string name;
  int knotenspannungen = 0, elementspannungen = 0;  // blocks so far
};

bool hat_schalen() {
  return ersten_suchen(element_anzahl(), [](int e) { return elementgestalt(std::abs(elementtyp_lesen(e))).dimension == 2; }) != 0;
}

// Shells have stresses on two faces; whatever else a step holds twice is the same once more.
bool wird_uebernommen(const Bofblock& block, Schritt& schritt, int flaechen) {
  switch (block.schluessel) {
    case EB_VERSCHIEBUNG: return true;
    case EB_KNOTENSPANNUNG: return ++schritt.knotenspannungen <= flaechen;
    case EB_ELEMENTSPANNUNG: return ++schritt.elementspannungen <= flaechen;
    default: return false;
  }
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
                        .name = bof_name(schritt.name)};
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

  const int flaechen = hat_schalen() ? 2 : 1;
  Ausgabedatei datei;
  bool geschrieben = datei_oeffnen(datei, ziel) && ergebnisdatei_initialisieren(1, datei.neu, ziel);
  Schritt schritt;
  for (std::size_t i = 0; i < quellen.size() && geschrieben; ++i) {
    const float beginn = schritt.zeit;
    float vorher = 0;
    schritt.name = quellen[i];  // of results at time 0
    for (const Bofblock& block : bloecke[i]) {
      if (std::abs(block.zeit - vorher) > 1e-6f) {
        vorher = block.zeit;
        schritt = {schritt.nummer + 1, beginn + vorher, formatiert("Zeit=%.4e", static_cast<double>(beginn + vorher))};
      }
      if (wird_uebernommen(block, schritt, flaechen))
        geschrieben = geschrieben && block_kopieren(quellen[i], block, schritt, datei.neu);
    }
  }
  return geschrieben && ergebnisdatei_schliessen(datei.neu) && datei_schliessen(datei) ? "" : ziel;
}

}  // namespace korvex
