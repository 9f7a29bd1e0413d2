// A sheet or a post 10 thick that stands on a block of any mesh, and is pulled at its upper end.
#pragma once

#include <sstream>
#include <string>

#include "laeufe/quader.h"

struct Stehend {
  bool blech = true;    // 20 wide and 80 high, else a square post 100 high
  double element = 10;  // of the block; those of the sheet are always as large as it is thick
  std::string typ = "C3D8R", fuge = "*CONTACT, NAME=FUGE, FIXED\nFUSS, OBEN\n", kraft = "1, 1000.";
  double hoehe = 0;  // of the foot over the block

  static constexpr int spitze = 99999, fuss = 90000;

  std::string deck() const {
    const double breite = blech ? 20 : 50;
    const auto teile = [&](double laenge) { return static_cast<int>(laenge / element + 0.5); };
    const Quader klotz{
        .typ = typ, .teile = {teile(50), teile(breite), teile(20)}, .laenge = {50, breite, 20}, .ecke = {0, 0, -20}};
    std::ostringstream text;
    text << klotz.netz("KLOTZ") << "*NSET, NSET=UNTEN\n"
         << klotz.ebene(2, 0) << "*NSET, NSET=OBEN\n"
         << klotz.ebene(2, 2 * klotz.teile[2]) << "*ELSET, ELSET=DECKE, GENERATE\n"
         << 1 + klotz.teile[0] * klotz.teile[1] * (klotz.teile[2] - 1) << ", " << klotz.teile[0] * klotz.teile[1] * klotz.teile[2]
         << "\n*NODE\n";
    const int reihen = blech ? 9 : 5, je_reihe = blech ? 3 : 1;
    const auto knoten = [&](int i, int j) { return j == reihen - 1 && i == je_reihe / 2 ? spitze : fuss + 10 * j + i; };
    for (int j = 0; j < reihen; ++j)
      for (int i = 0; i < je_reihe; ++i)
        text << knoten(i, j) << ", 25., " << (blech ? 10 * i : 25) << ", " << hoehe + (blech ? 10 : 25) * j << "\n";
    text << "*ELEMENT, ELSET=TEIL, TYPE=" << (blech ? "S4\n" : "B31\n");
    for (int j = 0; j + 1 < reihen; ++j)
      for (int i = 0; i + (blech ? 1 : 0) < je_reihe; ++i) {
        text << fuss + 10 * j + i << ", " << knoten(i, j) << ", ";
        if (blech) text << knoten(i + 1, j) << ", " << knoten(i + 1, j + 1) << ", ";
        text << knoten(i, j + 1) << "\n";
      }
    text << "*NSET, NSET=FUSS\n";
    for (int i = 0; i < je_reihe; ++i) text << knoten(i, 0) << ",\n";
    text << "*SOLID SECTION, ELSET=KLOTZ, MATERIAL=M\n"
         << (blech ? "*SHELL SECTION, ELSET=TEIL, MATERIAL=M\n10.\n"
                   : "*BEAM SECTION, ELSET=TEIL, MATERIAL=M, SECTION=GENERAL\n100., 833.333, 0., 833.333, 1410.\n1., 0., 0.\n")
         << "*MATERIAL, NAME=M\n*ELASTIC\n210000., 0.3\n"
         << fuge << "*STEP\n*STATIC\n*BOUNDARY\nUNTEN, 1, 3\n*CLOAD\n"
         << spitze << ", " << kraft << "\n*NODE FILE\nU\n*END STEP\n";
    return text.str();
  }
};
