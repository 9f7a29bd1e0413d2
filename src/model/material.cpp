/*
 * Keeps each material as one record whose nine leading words say where its name and blocks begin;
 * blocks are added to the last material alone, so one must be complete before the next is written.
 */
#include "model/material.h"

namespace korvex {

int material_schreiben(std::string_view name) {
  // The name follows the header at word 9; a zero means no such block.
  constexpr int kopf[MATERIAL_ENDE + 1] = {0, MATERIAL_ENDE + 1};
  static_assert(std::size(kopf) == 9, "saved models have materials of nine words: modellbild_lesen has to widen them");
  return satz_schreiben(speicher[MATERIALIEN], kopf, packname(name));
}

int materialwerte_schreiben(int block, const int* werte) {
  const int letztes = material_anzahl();
  // The present length is where the block will begin, so it is noted before the words are
  // appended.
  if (block >= 1 && block < MATERIAL_ENDE)
    satz_lesen(speicher[MATERIALIEN], letztes)[1 + block] = static_cast<int>(satzwoerter(speicher[MATERIALIEN], letztes).size());
  woerter_schreiben(speicher[MATERIALIEN].feld, zaehlfeld(werte));
  return 0;
}

std::string_view materialname(int material) {
  const int* satz = satz_lesen(speicher[MATERIALIEN], material);
  return satz[1] ? satzname(satz + satz[1]) : std::string_view();
}

int materialnummer_bestimmen(std::string_view name) {
  return ersten_suchen(material_anzahl(), [&](int i) { return materialname(i) == name; });
}

}  // namespace korvex
