// Structures: displacements and rotations that grow by increments until inner and outer forces are in balance.
#include <algorithm>
#include <array>
#include <cmath>

#include "analysis/gleichgewicht.h"
#include "analysis/lasten.h"
#include "analysis/linearfehler.h"
#include "analysis/loesung.h"
#include "analysis/newmark.h"
#include "analysis/physik.h"
#include "analysis/rechenprotokoll.h"
#include "elements/strukturelement.h"
#include "mesh/elementmass.h"
#include "model/arbeitsfelder.h"
#include "model/element.h"
#include "model/knoten.h"
#include "model/protokoll.h"
#include "model/randbedingungsziele.h"
#include "model/topologie.h"

namespace korvex {

namespace {

// A temperature comes last.
Anteil am_knoten(int knoten) { return {0, bewegungsfreiheitsgrade(knoten)}; }

// ---- Element system

struct Elementsystem {
  int element, freiheitsgrade, n;  // degrees of freedom of each node, and of all
};

// f += A w, and A is scaled: how damping and inertia enter both sides.
void anteil_einrechnen(int n, double* matrix, const double* w, double faktor, double* f) {
  for (int i = 0; i < n; ++i) {
    double* zeile = matrix + static_cast<std::size_t>(i) * static_cast<std::size_t>(n);
    for (int j = 0; j < n; ++j) {
      f[i] += zeile[j] * w[j];
      zeile[j] *= faktor;
    }
  }
}

void verlauf_bilden(const Elementsystem& s, const Newmarkanteil& anteil, double* w) {
  const int* knoten = elementknoten_lesen(s.element);
  for (int k = 1; k <= knoten[0]; ++k)
    for (int i = 0; i < s.freiheitsgrade; ++i)
      *w++ = newmark_verlauf(anteil, knotenberechnungsgroessen(knoten[k]) + i, knotenfreiheitsgradanzahl(knoten[k]));
}

void steifigkeitsdaempfung(const Elementsystem& s, const Newmarkanteil& anteil, double* K, double* f) {
  if (anteil.matrix == 0 || elementtyp_lesen(s.element) == E_PUNKTMASSE) return;
  std::array<double, elementvektor_woerter> w;
  verlauf_bilden(s, anteil, w.data());
  anteil_einrechnen(s.n, K, w.data(), 1 + anteil.matrix, f);
}

void traegheit(const Elementsystem& s, const Newmarkanteil& anteil, double* M, double* K, double* f) {
  std::array<double, elementvektor_woerter> w;
  verlauf_bilden(s, anteil, w.data());
  anteil_einrechnen(s.n, M, w.data(), anteil.matrix, f);
  for (int i = 0; i < s.n * s.n; ++i) K[i] += M[i];
}

// A transient analysis adds the mass and damping terms of the Newmark method:
//   K' = (1 + d) K + m M,   d = stiffness damping,   m = 1 / (beta dt^2) + mass damping
void elementsystem(int element, double* K, double* M, double* f) {
  const int freiheitsgrade = strukturfreiheitsgrade(elementtyp_lesen(element));
  const Elementsystem s = {element, freiheitsgrade, elementknoten_lesen(element)[0] * freiheitsgrade};
  struktur_steifigkeitsmatrix_und_vektor_erzeugen(element, K, f);
  if (!stationaer() && !laufzustand.aufbauart.ruhend) {
    const Newmark nm = newmark_lesen();
    std::array<double, elementmatrix_woerter> masse;
    steifigkeitsdaempfung(s, daempfungsanteil(nm), K, f);
    struktur_massenmatrix_erzeugen(element, masse.data());
    traegheit(s, traegheitsanteil(nm), masse.data(), K, f);
  }
  if (M) struktur_massenmatrix_erzeugen(element, M);
}

// What the conditions demand: x = e - u at each prescribed degree of freedom, whose value becomes e.
// Two conditions may name the same one; the second then adds what is still missing.
bool vorgaben(double* x) {
  bool vorhanden = false;
  for (const int i : bedingungsfolge(zeit_lesen())) {
    const int* b = randbedingungen_lesen(i);
    if (b[RW_TYP] != R_VERSCHIEBUNG) continue;
    const float wert =
        integer2float(b[RW_WERT]) == 0 ? 0 : integer2float(b[RW_WERT]) * amplitudenwert_bestimmen(zeit_lesen(), b[RW_AMPLITUDE]);
    for (int k : zielknoten(b)) {
      if (!strukturknoten(k)) continue;
      float* u = knotenberechnungsgroessen(k);
      for (int j = 0; j < am_knoten(k).anzahl; ++j) {
        if (!(b[RW_STELLE] >> j & 1) || u[j] == wert) continue;
        x[ersterknotenfreiheitsgrad(k) + j] += static_cast<double>(wert) - static_cast<double>(u[j]);
        u[j] = wert;
        vorhanden = true;
      }
    }
  }
  return vorhanden;
}

// ---- Update and history

void aktualisieren(int knoten, const double* x, Iterationsbericht& bericht) {
  float* u = knotenberechnungsgroessen(knoten);
  const float relaxation = relaxation_lesen(6);
  const int z = knotenfreiheitsgradanzahl(knoten);
  Bewegung* bewegung = stationaer() ? nullptr : &laufzustand.bewegungen[ersterknotenfreiheitsgrad(knoten)];
  for (int i = 0; i < am_knoten(knoten).anzahl; ++i) {
    float zuwachs = static_cast<float>(x[i]);
    if (bewegung) {
      const double zuvor = u[z + i], schritt = u[i] - zuvor + relaxation * x[i];
      if (iteration_lesen() > 1) zuwachs = static_cast<float>(schritt - bewegung[i].schritt);  // x takes `rest` back each time
      bewegung[i].schritt = schritt;
      u[i] = static_cast<float>(zuvor + bewegung[i].rest + bewegung[i].schritt);
    } else {
      u[i] += relaxation * zuwachs;
    }
    if (i < 3) bericht.groesster_weg = std::max(bericht.groesster_weg, std::abs(u[i]));
    if (i < 3 && std::abs(zuwachs) > std::abs(bericht.aenderung[6 + i])) {
      bericht.aenderung[6 + i] = zuwachs;
      bericht.knoten[6 + i] = knotennummer_lesen(knoten);
    }
  }
}

// A body without support runs off as far as rounding lets it. No part moves by a million times its own size. One that was held
// in its first iteration has lost its strength since: the load is too high for it, or the step too long for the iterations.
bool bauteil_haelt(const Iterationsbericht& bericht) {
  constexpr double weit = 1e6;
  const double weg = bericht.groesster_weg;
  if (weg <= weit * bauteilgroesse()) return true;
  if (nichtlinear() && (zeitschritt_lesen() > 1 || iteration_lesen() > 1))
    auseinanderlaufen_melden(weg);
  else
    bewegungsfehler_melden(
        formatiert(" Die Verschiebung von %e zeigt, dass das Bauteil nicht gehalten wird,\n"
                   " oder dass seine Einheiten nicht zusammenpassen (mit mm und N: Dichten in t/mm3)",
                   weg));
  return false;
}

void verlauf(int knoten) {
  const Newmark nm = newmark_lesen();
  const int z = knotenfreiheitsgradanzahl(knoten);
  float *u = knotenberechnungsgroessen(knoten), *un = u + z, *v = un + z, *a = v + z;
  for (int i = 0; i < am_knoten(knoten).anzahl; ++i) {
    auto& [schritt, rest] = laufzustand.bewegungen[ersterknotenfreiheitsgrad(knoten) + i];
    const double jetzt = u[i], zuvor = un[i], beschleunigung = a[i];
    const double neu = newmark_beschleunigung(nm, schritt, v[i], beschleunigung);
    v[i] = static_cast<float>(v[i] + (neu * nm.gamma + beschleunigung * (1 - nm.gamma)) * nm.dt);
    a[i] = static_cast<float>(neu);
    rest += zuvor + schritt - jetzt;
    un[i] = u[i];
  }
}

}  // namespace

constinit const Physik strukturphysik = {
    .knotenbit = STRUKTURKNOTEN,
    .am_knoten = am_knoten,
    .am_element = strukturfreiheitsgrade,
    .vorbereiten = strukturelemente_vorbereiten,
    .elementsystem = elementsystem,
    .stroemt = false,
    .vorgaben = vorgaben,
    .aktualisieren = aktualisieren,
    .pruefen = bauteil_haelt,
    .verlauf = verlauf,
    .ende_pruefen =
        [](bool ruht) {
          const bool haelt = (ruht || struktur_im_gleichgewicht()) && volumen_sind_heil();
          if (haelt)
            knicken_melden(), gelagerte_last_melden(), weite_bewegung_melden(), verfaelschte_kraefte_melden(),
                grosse_wege_melden();
          return haelt;
        },
    .protokoll = strukturprotokoll,
};

}  // namespace korvex
