/*
 * Keeps the points, elements and bent edges of an import in containers that exist once in the
 * program, so all callers work on the same store. Numbers given out start at 1 and are shifted on
 * access, which leaves 0 free for "none".
 */
#include "geometry/stlnetz.h"

#include <algorithm>
#include <cassert>
#include <cstdint>
#include <cstdio>
#include <unordered_map>

#include "model/topologie.h"

namespace korvex {

namespace {

std::vector<Vektor> knoten;
std::vector<Stlelement> elemente;

std::unordered_map<std::uint64_t, Vektor> kurvenmitten;

}  // namespace

// Both flags empty the store. With 1 the vectors keep their memory for the import to come, with 0
// they are asked to give it back.
void stlfelder_definieren(int flag) {
  knoten.clear();
  elemente.clear();
  kurvenmitten.clear();
  if (flag) return;
  knoten.shrink_to_fit();
  elemente.shrink_to_fit();
}

int stlknoten_anzahl() { return static_cast<int>(knoten.size()); }
int stlknoten_schreiben(const Vektor& ort) {
  knoten.push_back(ort);
  return stlknoten_anzahl();
}
const Vektor& stlknoten(int i) {
  assert(i >= 1 && i <= stlknoten_anzahl());
  return knoten[static_cast<std::size_t>(i) - 1];
}
void stlknoten_anpassen(int i, const Vektor& ort) {
  assert(i >= 1 && i <= stlknoten_anzahl());
  knoten[static_cast<std::size_t>(i) - 1] = ort;
}

void stlkantenmitte_schreiben(int a, int b, const Vektor& ort) { kurvenmitten[kantenschluessel(a, b)] = ort; }
const Vektor* stlkantenmitte(int a, int b) {
  const auto mitte = kurvenmitten.find(kantenschluessel(a, b));
  return mitte == kurvenmitten.end() ? nullptr : &mitte->second;
}

int stlelement_anzahl() { return static_cast<int>(elemente.size()); }
int stlelement_schreiben(const Ecken& ecken, int gruppe, bool volumen) {
  elemente.push_back({ecken, {}, gruppe, volumen, 0});
  return stlelement_anzahl();
}
Stlelement& stlelement(int i) {
  assert(i >= 1 && i <= stlelement_anzahl());
  return elemente[static_cast<std::size_t>(i) - 1];
}

void stlelement_anzahl_anpassen(int n) { elemente.resize(static_cast<std::size_t>(n)); }
// Neighbours are element numbers and don't move along, so they have to be determined anew.
void stlelemente_bis_loeschen(int n) { elemente.erase(elemente.begin(), elemente.begin() + n); }

void stlknoten_aufraeumen() {
  std::vector<int> neu(knoten.size() + 1);
  for (const Stlelement& e : elemente)
    for (const int k : e.ecken) neu[k] = k;
  int anzahl = 0;
  // Nodes move up in place, which is safe as none moves behind its old position: if 2 of 4 nodes
  // is unused, 3 becomes 2 and 4 becomes 3. Entry 0 stays 0 and with it the fourth corner of
  // triangles.
  for (std::size_t k = 1; k < neu.size(); ++k)
    if (neu[k]) knoten[anzahl] = knoten[k - 1], neu[k] = ++anzahl;
  knoten.resize(static_cast<std::size_t>(anzahl));
  for (Stlelement& e : elemente)
    for (int& k : e.ecken) k = neu[k];
  // Their keys are made from the old node numbers.
  kurvenmitten.clear();
}

int groesste_stlgruppe() {
  int groesste = 0;
  for (const Stlelement& e : elemente) groesste = std::max(groesste, e.gruppe);
  return groesste;
}

Vektor stlnormale(int element) {
  const Ecken& e = stlelement(element).ecken;
  // The diagonals serve for a quadrilateral: in a unit square (1,1,0) and (-1,1,0) give (0,0,2).
  if (e[3]) return kreuzprodukt(stlknoten(e[2]) - stlknoten(e[0]), stlknoten(e[3]) - stlknoten(e[1]));
  return kreuzprodukt(stlknoten(e[1]) - stlknoten(e[0]), stlknoten(e[2]) - stlknoten(e[0]));
}

void stlelement_ausgeben(int i) {
  const auto& [k, n, gruppe, volumen, bauteil] = stlelement(i);
  std::printf(" STLELEMENT: %i KNT: %i %i %i %i NCH: %i %i %i %i PROPERTY: %i\n", i, k[0], k[1], k[2], k[3], n[0], n[1], n[2],
              n[3], gruppe);
}

}  // namespace korvex
