// The nearest of many faces or solids, found through a tree of boxes; the answer is that of the plain loop over all
// of them with mpcwerte_berechnen: on equal distances the one added first.
//
//   Flaechensuche suche;
//   for (...) flaeche_anfuegen(suche, ecken, x, y, z);   // corners from entry 1, as for mpcwerte_berechnen
//   flaechensuche_aufbauen(suche);                       // once, after the last face
//   const Flaechentreffer treffer = naechste_flaeche(suche, knotenkoordinaten(knoten));
//   treffer.flaeche   // 1 = the first face added, 0 = none
//
// Searching changes nothing: several threads may search at once.
#pragma once

#include <cstddef>
#include <functional>
#include <vector>

#include "model/mathe.h"

namespace korvex {

struct Flaechensuche {
  struct Flaeche {
    int form, gruppe;
    std::size_t ecken;  // position of the first corner in `punkte`
  };
  struct Baumkasten {
    float unten[3], oben[3];
    int anfang, ende;  // range in `folge`
    int zweiter;       // second half of this box, 0 for a leaf; the first half follows right behind
    int gruppe;        // that of all its faces, `gemischt` when they differ
  };
  static constexpr int gemischt = -1;

  std::vector<float> punkte;
  std::vector<Flaeche> flaechen;
  std::vector<int> folge;  // faces in the order of the tree
  std::vector<Baumkasten> baum;
  double spielraum = 0;  // rounding of distances, so that no tie is cut off
};

struct Flaechentreffer {
  int flaeche = 0;
  float lokal[3] = {0, 0, 0};  // not clipped
  float abstand = kein_abstand;
};

// gruppe: any number above 0, for instance the property, by which searches can leave faces out.
void flaeche_anfuegen(Flaechensuche& suche, int form, const float* x, const float* y, const float* z, int gruppe = 0);

// `nach_gruppen`: boxes below the first few hold one group each, for searches that leave out many.
void flaechensuche_aufbauen(Flaechensuche& suche, bool nach_gruppen = false);

// Nearer than `grenze`, and not of the group `ohne_gruppe`.
Flaechentreffer naechste_flaeche(const Flaechensuche& suche, const float* punkt, float grenze = kein_abstand,
                                 int ohne_gruppe = 0);

// The nearest of those that somebody wants. Whole boxes of the tree are left out where `kasten` says that none of their faces is.
struct Flaechenwahl {
  std::function<bool(int kasten)> kasten;
  std::function<bool(int flaeche)> flaeche;  // 0 = the first face added
};
Flaechentreffer naechste_flaeche(const Flaechensuche& suche, const float* punkt, const Flaechenwahl& wahl);

// All that are nearer, in no order.
std::vector<Flaechentreffer> nahe_flaechen(const Flaechensuche& suche, const float* punkt, float grenze);

}  // namespace korvex
