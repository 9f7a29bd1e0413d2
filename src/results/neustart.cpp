#include "results/neustart.h"

#include <algorithm>
#include <cmath>
#include <vector>

#include "formats/bof_datei.h"
#include "model/arbeitsfelder.h"
#include "model/knoten.h"
#include "model/mathe.h"
#include "model/nummernkarte.h"
#include "model/text.h"

namespace korvex {

namespace {

// A row's values, and where they go: set `satz` of the node's values, from position `stelle` on.
void werte_setzen(int knoten, int satz, int stelle, const float* werte, int anzahl) {
  float* ziel = knotenberechnungsgroessen(knoten) + satz * knotenfreiheitsgradanzahl(knoten) + stelle;
  std::copy_n(werte, anzahl, ziel);
}

bool verschiebung_setzen(int knoten, const float* werte) {
  if (!strukturknoten(knoten)) return false;
  for (int satz = 0; satz <= (stationaer() ? 0 : 1); ++satz)
    werte_setzen(knoten, satz, 0, werte, bewegungsfreiheitsgrade(knoten));
  return true;
}

template <int satz>
bool ableitung_setzen(int knoten, const float* werte) {
  if (stationaer() || !strukturknoten(knoten)) return false;
  werte_setzen(knoten, satz, 0, werte, bewegungsfreiheitsgrade(knoten));
  return true;
}

bool dichte_setzen(int knoten, const float* werte) {
  if (!topologie_optimierung() || !strukturknoten(knoten)) return false;
  *knotenoptimierung(knoten) = werte[0];
  return true;
}

void in_alle_zeitebenen(int knoten, int stelle, const float* werte, int anzahl) {
  for (int satz = 0; satz <= (stationaer() ? 0 : fluid_zeitdiskretisierung()); ++satz)
    werte_setzen(knoten, satz, stelle, werte, anzahl);
}

bool stroemung_setzen(int knoten, const float* werte) {
  constexpr float kleinste_turbulenz = 1e-5f;
  if (!fluidknoten(knoten)) return false;
  float skala[6], eigene[6];
  stroemungsskalierung(skala);
  const int anzahl = std::min(4 + turbulenz(), 6);
  for (int i = 0; i < anzahl; ++i) {
    eigene[i] = werte[i] / skala[i];
    if (i >= 4) eigene[i] = std::max(eigene[i], kleinste_turbulenz);
  }
  in_alle_zeitebenen(knoten, 0, eigene, anzahl);
  return true;
}

bool fluidanteil_setzen(int knoten, const float* werte) {
  if (!freie_oberflaeche() || !fluidknoten(knoten)) return false;
  in_alle_zeitebenen(knoten, 4 + turbulenz(), werte, 1);
  return true;
}

bool temperatur_setzen(int knoten, const float* werte) {
  if (!temperaturknoten(knoten)) return false;
  temperatur_in_alle_zeitebenen(knoten, werte[0]);
  return true;
}

struct Neustartblock {
  int schluessel;
  bool (*setzen)(int knoten, const float* werte);
};
constexpr Neustartblock bloecke[] = {
    {EB_VERSCHIEBUNG, verschiebung_setzen},    {EB_STROEMUNG, stroemung_setzen},         {EB_FLUIDANTEIL, fluidanteil_setzen},
    {EB_GESCHWINDIGKEIT, ableitung_setzen<2>}, {EB_BESCHLEUNIGUNG, ableitung_setzen<3>}, {EB_OPTIMIERUNGSDICHTE, dichte_setzen},
    {EB_TEMPERATUR, temperatur_setzen},
};

}  // namespace

void temperatur_in_alle_zeitebenen(int knoten, float temperatur) {
  in_alle_zeitebenen(knoten, knotenfreiheitsgradanzahl(knoten) - 1, &temperatur, 1);
  *knotentemperatur(knoten) = temperatur;
}

int restart_knotenergebnisse_zuweisen(const std::string& pfad, long long blockanfang) {
  Bofleser leser;
  if (!bof_block_oeffnen(leser, pfad, blockanfang)) return 0;
  const auto* art = std::ranges::find(bloecke, leser.block.schluessel, &Neustartblock::schluessel);
  int anzahl = 0;
  while (const int* zeile = art == std::end(bloecke) ? nullptr : bof_zeile_lesen(leser)) {
    const int knoten = interne_knotennummer[zeile[0]];
    float werte[6] = {};
    for (int i = 1; i < std::min(leser.block.woerter, 7); ++i) werte[i - 1] = integer2float(zeile[i]);
    if (knoten && art->setzen(knoten, werte)) ++anzahl;
  }
  return anzahl;
}

std::optional<float> neustart_lesen(const std::string& pfad, float zeit) {
  constexpr int nur_neue_oberflaeche = 2;  // of slot 302: the free surface has its values already
  std::vector<Bofblock> datei;
  if (!bof_bloecke_lesen(pfad, datei) || datei.empty()) return {};
  if (zeit == 0) zeit = std::ranges::max(datei, {}, &Bofblock::zeit).zeit;
  std::optional<float> gefunden;
  for (const Neustartblock& art : bloecke) {
    const Bofblock* naechster = nullptr;
    for (const Bofblock& b : datei)  // of two at the same distance the later one
      if (b.schluessel == art.schluessel && (!naechster || std::abs(b.zeit - zeit) <= std::abs(naechster->zeit - zeit)))
        naechster = &b;
    if (!naechster || restart_knotenergebnisse_zuweisen(pfad, naechster->anfang) == 0) continue;
    if (!gefunden) gefunden = naechster->zeit;
    if (art.schluessel == EB_FLUIDANTEIL) parameter_schreiben(302, nur_neue_oberflaeche);
  }
  return gefunden;
}

}  // namespace korvex
