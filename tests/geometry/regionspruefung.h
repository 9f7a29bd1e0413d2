// What holds for every region that the plane mesher has filled, whatever its shape.
#pragma once

#include <gtest/gtest.h>

#include <cmath>
#include <map>
#include <set>
#include <utility>
#include <vector>

#include "geometry/geonetz.h"
#include "geometry/plannetz.h"
#include "geometry/region.h"

namespace korvex {

using Umriss = std::vector<Planpunkt>;

// Positive when the outline runs counterclockwise, negative when clockwise.
inline double inhalt(const Umriss& umriss) {
  double summe = 0;
  for (std::size_t i = 0; i < umriss.size(); ++i) summe += kreuzprodukt(umriss[i], umriss[(i + 1) % umriss.size()]) / 2;
  return summe;
}

// Every side is cut into parts of about one element size.
inline Umriss geteilt(const Umriss& ecken, double groesse) {
  Umriss punkte;
  for (std::size_t i = 0; i < ecken.size(); ++i) {
    const Planpunkt seite = ecken[(i + 1) % ecken.size()] - ecken[i];
    // A side shorter than half an element still gets one part. At size 3 a side of 10 gets three
    // parts, each 1.11 long after scaling.
    const int teile = std::max(1, static_cast<int>(std::lround(laenge(seite) / groesse)));
    // The end of a side is left to the next one as its start, so no point comes twice.
    for (int k = 0; k < teile; ++k) punkte.push_back((1 / groesse) * (ecken[i] + (static_cast<double>(k) / teile) * seite));
  }
  return punkte;
}

// Runs counterclockwise from the angle drehung, which is in radians.
inline Umriss kreis(const Planpunkt& mitte, double radius, int ecken, double drehung = 0) {
  Umriss umriss;
  for (int i = 0; i < ecken; ++i) {
    const double w = drehung + 2 * M_PI * i / ecken;
    umriss.push_back(mitte + radius * Planpunkt{std::cos(w), std::sin(w)});
  }
  return umriss;
}

// The outlines in units of the element size, the outer one first.
inline void region_anlegen(const std::vector<Umriss>& umrisse) {
  geofelder_definieren(1);
  for (const Umriss& umriss : umrisse) {
    // The nodes of an outline follow each other without a gap, since the ring is given by its
    // first and last one. region_pruefen reads them back in this same order.
    const int erster = geoknoten_anzahl() + 1;
    for (const Planpunkt& p : umriss) {
      // The height of 7 and the number from 100 up are marks, by which region_pruefen sees that
      // boundary nodes have kept their data.
      const float rs[] = {static_cast<float>(p.r), static_cast<float>(p.s)}, xyz[] = {rs[0], rs[1], 7};
      geoknoten_schreiben(100 + erster, rs, xyz);
    }
    georing_schreiben(erster, geoknoten_anzahl());
  }
}

// Only the last fault found is kept in the text; each one replaces that before it.
struct Regionsergebnis {
  int vierecke = 0, dreiecke = 0;
  double flaeche = 0, groesster_winkel = 0;
  std::string fehler;  // empty when the mesh is sound
};

// Of several outlines one tells how many there are, and how large the whole is.
inline Regionsergebnis region_pruefen(const std::vector<Umriss>& umrisse, int umrandungen = 1, double flaeche = 0) {
  Regionsergebnis ergebnis;
  std::map<std::pair<int, int>, int> kanten;
  std::set<int> benutzte;
  for (int i = 1; i <= geoelement_anzahl(); ++i) {
    int e[4], n = 4;
    geoelement_lesen(i, e, e + 1, e + 2, e + 3);
    // A fourth node of 0 marks a triangle.
    if (!e[3]) n = 3;
    Umriss ecken;
    for (int k = 0; k < n; ++k) {
      int nummer;
      float rs[2], xyz[3];
      geoknoten_lesen(e[k], &nummer, rs, xyz);
      ecken.push_back({rs[0], rs[1]});
      benutzte.insert(e[k]);
      // Neighbours run along their common edge in opposite directions. The same direction twice
      // means that elements overlap or one is turned over.
      if (++kanten[{e[k], e[(k + 1) % n]}] > 1) ergebnis.fehler = "Kante doppelt";
    }
    for (int k = 0; k < n; ++k) {
      const double w = winkel(ecken[k], ecken[(k + 1) % n], ecken[(k + n - 1) % n]);
      if (w >= 180 || w == 0) ergebnis.fehler = "umgeklapptes Element";
      ergebnis.groesster_winkel = std::max(ergebnis.groesster_winkel, w);
    }
    ergebnis.flaeche += inhalt(ecken);
    ++(n == 4 ? ergebnis.vierecke : ergebnis.dreiecke);
  }

  double soll = 0;
  int knoten = 0, randkanten = 0, offene = 0;
  for (const Umriss& umriss : umrisse) {
    // The first outline adds its area and the later ones take theirs away, whichever way they run.
    soll += (knoten ? -1 : 1) * std::abs(inhalt(umriss));
    for (const Planpunkt& p : umriss) {
      int nummer = 0;
      float rs[2], xyz[3];
      geoknoten_lesen(++knoten, &nummer, rs, xyz);
      // Compared exactly, as boundary nodes must not move at all.
      if (nummer < 100 || rs[0] != static_cast<float>(p.r) || rs[1] != static_cast<float>(p.s) || xyz[2] != 7)
        ergebnis.fehler = "Randknoten bewegt";
    }
    randkanten += static_cast<int>(umriss.size());
  }
  for (const auto& [kante, anzahl] : kanten) offene += !kanten.contains({kante.second, kante.first});
  // Inner edges are in the map in both directions, boundary edges in one. Two triangles in a
  // square have 6 entries, 4 of them open, which makes 5 edges.
  const int alle = (static_cast<int>(kanten.size()) + offene) / 2;
  if (offene != randkanten) ergebnis.fehler = "Rand nicht getroffen";
  if (umrandungen > 1) soll = flaeche;
  if (std::abs(ergebnis.flaeche - soll) > 1e-4 * soll) ergebnis.fehler = "Flaeche fehlt oder ist doppelt";
  // Nodes less edges plus elements gives the number of separate pieces less that of their holes.
  // The holes are the outlines beyond the outer ones: one piece with one hole gives 2 - 2 = 0, and
  // four pieces with one hole 8 - 5 = 3.
  if (static_cast<int>(benutzte.size()) - alle + geoelement_anzahl() != 2 * umrandungen - static_cast<int>(umrisse.size()))
    ergebnis.fehler = "Netz haengt nicht zusammen";
  if (static_cast<int>(benutzte.size()) != geoknoten_anzahl()) ergebnis.fehler = "unbenutzte Knoten";
  return ergebnis;
}

}  // namespace korvex
