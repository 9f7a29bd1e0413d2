// A coupling record while it is made: {n, type, node x 10 + component and coefficient, ...}, see model/mpc.h.
//
//   std::vector<int> satz = kopplung_beginnen(KOPPLUNG_GLEICHUNG, k1, 3);   // z of k1 is the dependent one: 1 u1 ...
//   kopplungsterm_anfuegen(satz, k2, 3, -0.5);
//   kopplungsterm_anfuegen(satz, k3, 3, -0.5);
//   kopplung_speichern(satz);                                               // u1 - 0.5 u2 - 0.5 u3 = 0
#pragma once

#include <span>
#include <vector>

#include "model/knoten.h"
#include "model/laufzustand.h"
#include "model/mpc.h"

namespace korvex {

enum Kopplungstyp {
  KOPPLUNG_RBE2 = 1,
  KOPPLUNG_RBE3 = 2,
  KOPPLUNG_MITTELBEWEGUNG = 3,     // of a distributing one that turns far: couplings/mittelbewegung.h
  KOPPLUNG_GEHALTENES_MITTEL = 4,  // the same where the reference node is held
  KOPPLUNG_HEBEL_AM_BLECH = 5,     // of a solid's node above a sheet that turns far: couplings/hebelarme.h
  KOPPLUNG_EIGENER_HEBEL = 6,      // of a sheet's or beam's node beside a face, which turns its lever itself: mesh/rbe3.cpp
  KOPPLUNG_FLUIDTRANSLATION = 101,
  KOPPLUNG_FLUIDROTATION = 102,
  KOPPLUNG_BALKENREIHE = 104,   // couplings/balkenreihen.h
  KOPPLUNG_GLEICHUNG = 105,     // also solids computed as shells, and small sliding
  KOPPLUNG_ZYLINDERLAGER = 106  // couplings/zylinderlager.h
};

// The global degree of freedom that a term names.
inline int termfreiheitsgrad(int term) { return ersterknotenfreiheitsgrad(term / 10) + term % 10 - 1; }

struct Kopplungsterm {
  int stelle;       // node x 10 + component
  int koeffizient;  // a float

  int knoten() const { return stelle / 10; }
  int komponente() const { return stelle % 10; }  // from 1
  int freiheitsgrad() const { return termfreiheitsgrad(stelle); }
  double faktor() const { return integer2float(koeffizient); }
  double anteil() const { return -faktor(); }
};
// The whole equation, the dependent one first: the sum of faktor() times the value at freiheitsgrad() is 0.
inline std::span<const Kopplungsterm> gleichungsterme(const int* kopplung) {
  return {reinterpret_cast<const Kopplungsterm*>(kopplung + 2), static_cast<std::size_t>(kopplung[0] - 1) / 2};
}
// Whom the dependent one follows, and how far: u1 is the sum of anteil() times the value at freiheitsgrad().
inline std::span<const Kopplungsterm> kopplungsterme(const int* kopplung) { return gleichungsterme(kopplung).subspan(1); }

inline void kopplungsterm_anfuegen(std::vector<int>& satz, int knoten, int komponente, double koeffizient) {
  satz.push_back(10 * knoten + komponente);
  satz.push_back(float2integer(static_cast<float>(koeffizient)));
}

inline std::vector<int> kopplung_beginnen(int typ, int knoten, int komponente) {
  std::vector<int> satz = {0, typ};
  kopplungsterm_anfuegen(satz, knoten, komponente, 1);
  return satz;
}

// Where the three rotations stand by which a tied node turns its lever, whatever their factors are. 0 = the record has no lever.
inline int eigenen_hebel_suchen(const int* kopplung) {
  const int drehung = kopplung[2] / 10 * 10 + 4;
  for (int j = 4; kopplung[1] == KOPPLUNG_EIGENER_HEBEL && j < kopplung[0]; j += 2)
    if (kopplung[j] == drehung) return j;
  return 0;
}

// The index of the coupling; 0 when it has no term besides the dependent one, which then stays free.
inline int kopplung_speichern(std::vector<int>& satz) {
  if (satz.size() <= 4) return 0;
  satz[0] = static_cast<int>(satz.size()) - 1;
  return kopplungen_schreiben(satz.data());
}

// What joins degrees of freedom: all couplings, and behind them the equations of joints that give way a little.
inline int verbindungs_anzahl() { return kopplungs_anzahl() + static_cast<int>(laufzustand.klebschicht.saetze.size()); }
inline const int* verbindungen_lesen(int verbindung) {
  const int weitere = verbindung - kopplungs_anzahl();
  return weitere > 0 ? laufzustand.klebschicht.saetze[static_cast<std::size_t>(weitere) - 1].data()
                     : kopplungen_lesen(verbindung);
}

}  // namespace korvex
