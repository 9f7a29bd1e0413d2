// A mechanism of levers as the user types it. Each lever is a node set that moves as one piece in a coordinate plane.
//
//   start values         u00=17.34, v00=-6.72, u01=...         two for each joint, a line each
//   constraints          quad($u00-$u01)+quad($v00-$v01)-100   as many formulas, which are to become 0
//   frames               LEVER 78.698 0.0038 $u00 $v00         a set and two points that it goes along with
//
//   std::vector<int> eintrag;
//   if (const Text grund = kinematik_berechnen(eingabe, eintrag); !grund.empty()) return ablehnen(grund);
//   journal_eintragen(KNOTENKINEMATIK, eintrag);
//   ...
//   kinematik_anwenden(eintrag);
#pragma once

#include <span>
#include <string>
#include <vector>

#include "viewer/sprache.h"

namespace korvex {

constexpr int KNOTENKINEMATIK = 12010;  // journal: {plane, n, n solved values, node and its two new coordinates, ...}

enum Ebene { EBENE_XY = 1, EBENE_YZ, EBENE_ZX };
struct Kinematikeingabe {
  std::vector<std::string> startwerte, bedingungen, systeme;
  int ebene = EBENE_XY;
};

Kinematikeingabe kinematikbeispiel();  // ten levers, to be changed into the own ones

// Returns why it can't be, or an empty text. Without frames there is no entry.
Text kinematik_berechnen(const Kinematikeingabe& eingabe, std::vector<int>& eintrag);
void kinematik_anwenden(std::span<const int> eintrag);
std::vector<std::string> kinematik_endwerte(std::span<const int> eintrag);  // as lines of start values

}  // namespace korvex
