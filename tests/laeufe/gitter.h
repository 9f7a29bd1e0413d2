// Decks on a grid of nodes: bodies of bricks and sheets of shells in any shape, clamped at one end.
//
//   const Gitter stab{{12, 3, 3}, [](int i, int j, int k) { return Ort{1. * i, 1. * j, 1. * k}; }};
//   lauf.rechnen(deck({koerper(stab)}, "*PARAMETER, PRECONDITIONING=ILU\n"));
#pragma once

#include <array>
#include <cmath>
#include <functional>
#include <sstream>
#include <string>

using Ort = std::array<double, 3>;

inline Ort um_y_drehen(const Ort& p, double winkel) {
  const double c = std::cos(winkel), s = std::sin(winkel);
  return {c * p[0] + s * p[2], p[1], c * p[2] - s * p[0]};
}

// A grid of nodes with the elements of one type between them: bricks, or shells where n[2] = 0.
struct Gitter {
  std::array<int, 3> n;
  std::function<Ort(int, int, int)> ort;

  int nummer(int i, int j, int k) const { return 1 + i + (n[0] + 1) * (j + (n[1] + 1) * k); }

  std::string netz() const {
    std::ostringstream text;
    text.precision(9);
    text << "*NODE\n";
    for (int k = 0; k <= n[2]; ++k)
      for (int j = 0; j <= n[1]; ++j)
        for (int i = 0; i <= n[0]; ++i) {
          const Ort p = ort(i, j, k);
          text << nummer(i, j, k) << ", " << p[0] << ", " << p[1] << ", " << p[2] << "\n";
        }
    text << "*ELEMENT, TYPE=" << (n[2] ? "C3D8" : "S4") << ", ELSET=ALLE\n";
    int element = 0;
    for (int k = 0; k < std::max(1, n[2]); ++k)
      for (int j = 0; j < n[1]; ++j)
        for (int i = 0; i < n[0]; ++i) {
          text << ++element;
          for (int oben = k; oben <= k + (n[2] > 0); ++oben)
            text << ", " << nummer(i, j, oben) << ", " << nummer(i + 1, j, oben) << ", " << nummer(i + 1, j + 1, oben) << ", "
                 << nummer(i, j + 1, oben);
          text << "\n";
        }
    return text.str() + "*NSET, NSET=FEST\n" + seite(0) + "*NSET, NSET=LAST\n" + seite(n[0]);
  }
  std::string seite(int i, const std::string& dahinter = "") const {
    std::ostringstream text;
    for (int k = 0; k <= n[2]; ++k)
      for (int j = 0; j <= n[1]; ++j) text << nummer(i, j, k) << ", " << dahinter << "\n";
    return text.str();
  }
};

inline std::string material(const std::string& modul = "210000.") {
  return "*MATERIAL, NAME=M\n*ELASTIC\n" + modul + ", 0.3\n*DENSITY\n7.85e-9\n";
}
inline std::string koerper(const Gitter& g, const std::string& modul = "210000.") {
  return material(modul) + g.netz() + "*SOLID SECTION, ELSET=ALLE, MATERIAL=M\n";
}
inline std::string blech(const Gitter& g, const std::string& dicke) {
  return material() + g.netz() + "*SHELL SECTION, ELSET=ALLE, MATERIAL=M\n" + dicke + "\n";
}

struct Fall {
  std::string modell;  // all but the step
  std::string last = "*BOUNDARY\nFEST, 1, 6\n*CLOAD\nLAST, 3, 1.\n";
};

inline std::string deck(const Fall& fall, const std::string& parameter) {
  return fall.modell + "*STEP\n" + parameter + "*STATIC\n" + fall.last + "*NODE FILE\nU\n*END STEP\n";
}
