/*
 * Packs curves, faces and components into flat runs of ints and hands them to the model. Each
 * writer lays down a head with zeros where places belong, appends block after block, and enters
 * the current length as the place of the block that comes next; satz_ablegen fills in the first
 * word and stores the record. The readers follow these places back to the definitions.
 */
#include "geometry/geometriesatz.h"

#include <cstdlib>

#include "geometry/satzwoerter.h"
#include "model/einstellungen.h"
#include "model/geometrie.h"

namespace korvex {

namespace {

constexpr int farben = 15, kurvenfarbe = 4;

int platz(const std::vector<int>& satz) { return static_cast<int>(satz.size()); }

void definition_anfuegen(std::vector<int>& satz, const std::vector<int>& definition) {
  // The length counts its own word, so adding it to a block's place gives the place of the next
  // block; grundlinien_im_satz walks on this.
  satz.push_back(platz(definition) + 1);
  satz.insert(satz.end(), definition.begin(), definition.end());
}

int satz_ablegen(std::vector<int>& satz) {
  satz[0] = platz(satz) - 1;
  const int i = geometrie_schreiben(satz.data());
  geometrieshow_setzen(i, 1);
  Geometriedarstellung_schreiben(1);
  return i;
}

}  // namespace

int kurvensatz_schreiben(const Grundlinie& linie) {
  std::vector<int> satz = {0, GEOMETRIE_KURVE, 0, kurvenfarbe, 6, 0};
  definition_anfuegen(satz, linie_ablegen(linie));
  satz[5] = platz(satz);
  // A straight curve is drawn by its 2 end points, other curves by 101 points.
  const int sehnen = linie.typ == GERADE ? 1 : 100;
  satz.push_back(sehnen + 1);
  for (int i = 0; i <= sehnen; ++i) anfuegen(satz, linienpunkt_bestimmen(linie, static_cast<double>(i) / sehnen));
  return satz_ablegen(satz);
}

int flaechensatz_schreiben(int bauteil, const Grundflaeche& flaeche, const std::vector<Grundlinie>& linien,
                           const Flaechendreiecke& dreiecke) {
  // Colours repeat after 15 components: 1 gets 0, 15 gets 14, and 16 gets 0 again.
  std::vector<int> satz = {0, GEOMETRIE_FLAECHE, bauteil, (bauteil - 1) % farben, 8, 0, 0, 0};
  definition_anfuegen(satz, flaeche_ablegen(flaeche));
  satz[5] = platz(satz);
  for (const Grundlinie& linie : linien) definition_anfuegen(satz, linie_ablegen(linie));
  satz[6] = platz(satz);
  satz.push_back(static_cast<int>(dreiecke.punkte.size()));
  for (const auto& [ort, uv] : dreiecke.punkte) anfuegen(satz, {ort.x, ort.y, ort.z, uv[0], uv[1]});
  satz[7] = platz(satz);
  satz.push_back(static_cast<int>(dreiecke.dreiecke.size()));
  for (const auto& [rand, punkt] : dreiecke.dreiecke) satz.insert(satz.end(), {rand, punkt[0], punkt[1], punkt[2]});
  return satz_ablegen(satz);
}

int bauteilsatz_schreiben(int bauteil, const std::string& name, const Achsen& lage) {
  std::vector<int> satz = {0, GEOMETRIE_BAUTEIL, bauteil, 5, 0};
  const std::vector<int> text = packname(name);
  satz.insert(satz.end(), text.begin(), text.end());
  satz[4] = platz(satz);
  // Twelve words, in the order in which randknoten_koordinatensystem_wechsel copies them out.
  for (const Vektor& v : {lage.x, lage.y, lage.z, lage.ursprung}) anfuegen(satz, v);
  return satz_ablegen(satz);
}

Grundflaeche grundflaeche_im_satz(const int* satz) { return flaeche_lesen(satz + satz[4] + 1); }

std::vector<Grundlinie> grundlinien_im_satz(const int* satz) {
  std::vector<Grundlinie> linien;
  // The place of the points also ends the curves. A face without curves has satz[5] == satz[6] and
  // gives an empty list.
  for (int i = satz[5]; i < satz[6]; i += satz[i]) linien.push_back(linie_lesen(satz + i + 1));
  return linien;
}

Linieninfo linieninfo(const int* block) { return {std::abs(block[1]), block[2], block[1] < 0 ? -1 : 1, block[3], block[4]}; }

}  // namespace korvex
