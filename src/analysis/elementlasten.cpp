/*
 * Loads on an element become forces at its nodes here, and elements are measured for size, middle,
 * volume and mass. A pressure starts from the list of the side's nodes with zero forces, which is
 * then filled by integrating over a surface or along an edge. Gravity goes through the element's
 * mass matrix instead. Pressure sees the moved nodes when displacements are large; sizes and
 * middles come from knotenort alone, without displacements added.
 */
#include "analysis/elementlasten.h"

#include <algorithm>
#include <array>
#include <cstdlib>

#include "elements/aufbauart.h"
#include "elements/balken.h"
#include "elements/formfunktionen.h"
#include "elements/materialwerte.h"
#include "elements/punktmasse.h"
#include "elements/schale_schnitt.h"
#include "elements/stab.h"
#include "elements/strukturelement.h"
#include "mesh/elementmass.h"
#include "model/arbeitsfelder.h"
#include "model/element.h"
#include "model/knoten.h"
#include "model/topologie.h"

namespace korvex {

namespace {

// The corners of a side, then the middles of its edges: the order of a surface's shape functions. Empty: no such side.
std::vector<Knotenkraft> seite_bestimmen(int element, int seite) {
  int knoten[9] = {0};
  seitenknoten_bestimmen(element, seite, knoten);
  if (knoten[0] < 2) return {};
  const int anzahl = knoten[0] + seitenmitten_anfuegen(element, knoten);
  std::vector<Knotenkraft> kraefte;
  for (int i = 1; i <= anzahl; ++i) kraefte.push_back({knoten[i], {}});
  return kraefte;
}

// A pressure stays on its surface when that moves far.
Vektor ort(int knoten) {
  const Vektor ruhe = knotenort(knoten);
  return aufbau_mit_grossen_wegen() ? ruhe + aufbau_weg(knoten) : ruhe;
}

void druck_auf_flaeche(double druck, std::vector<Knotenkraft>& seite) {
  const int n = static_cast<int>(seite.size());
  const Punkttabelle& t = schalen_punkttabelle(n, n == 3 ? 1 : n == 4 ? 4 : n == 6 ? 7 : 9);
  for (int p = 0; p < t.punkte; ++p) {
    Vektor g1{}, g2{};
    for (std::size_t k = 0; k < seite.size(); ++k) {
      g1 = g1 + t.dn[p][k][0] * ort(seite[k].knoten);
      g2 = g2 + t.dn[p][k][1] * ort(seite[k].knoten);
    }
    // The cross product of both tangents is normal to the surface and as long as the area it
    // stands for, so it must not be normalised. The order of the nodes decides which way a
    // positive pressure pushes.
    const Vektor kraft = druck * t.gewicht[p] * kreuzprodukt(g1, g2);
    for (std::size_t k = 0; k < seite.size(); ++k) seite[k].kraft = seite[k].kraft + t.n[p][k] * kraft;
  }
}

// linienlast: force per length of the edge. The share of a node is the integral of its function along the edge, which may be
// a parabola.
void druck_auf_kante(int element, double linienlast, std::vector<Knotenkraft>& kante) {
  const int* knoten = elementknoten_lesen(element);
  const Vektor a = ort(kante[0].knoten), b = ort(kante[1].knoten);
  const Vektor normale = kreuzprodukt(ort(knoten[2]) - ort(knoten[1]), ort(knoten[3]) - ort(knoten[1]));
  std::array<Vektor, 3> anteile = {0.5 * (b - a), 0.5 * (b - a)};
  if (kante.size() == 3) {
    const Vektor mitte = ort(kante[2].knoten);
    // Each share is the node's function times the tangent, integrated. A straight edge from 0 to 6
    // with its middle at 3 gives 1, 1 and 4, which add up to b - a however the edge bends.
    anteile = {1. / 6 * (4 * mitte - 3 * a - b), 1. / 6 * (a + 3 * b - 4 * mitte), 2. / 3 * (b - a)};
  }
  // Only the direction of the normal may count, hence the division by its length. With the normal
  // along z and an edge running along x, the force points along y.
  for (std::size_t k = 0; k < kante.size(); ++k)
    kante[k].kraft = linienlast / laenge(normale) * kreuzprodukt(normale, anteile[k]);
}

double mittlere_temperatur(const int* knoten) {
  double summe = 0;
  for (int k = 1; k <= knoten[0] && aufbau_mit_temperatur(); ++k) summe += *knotentemperatur(knoten[k]);
  return summe / knoten[0];
}

}  // namespace

// Two nodes are an edge and more than three a surface, but three can be either: a triangular face
// of a solid, side 1 of a shell, or a shell's edge with its middle. A side that does not exist
// gives an empty list.
std::vector<Knotenkraft> flaechenlast_auf_knoten_projizieren(int element, int seite, double druck) {
  std::vector<Knotenkraft> kraefte = seite_bestimmen(element, seite);
  const bool schale = elementgestalt(elementtyp_lesen(element)).dimension == 2;
  if (kraefte.size() > 3 || (kraefte.size() == 3 && (!schale || seite == 1)))
    druck_auf_flaeche(schale ? -druck : druck, kraefte);
  else if (!kraefte.empty())
    druck_auf_kante(element, druck * schalendicke(elementproperty_lesen(element)), kraefte);
  return kraefte;
}

std::vector<Knotenkraft> schwerkraft_auf_knoten_projizieren(int element, const Vektor& beschleunigung) {
  const int *knoten = elementknoten_lesen(element), d = strukturfreiheitsgrade(elementtyp_lesen(element)), n = d * knoten[0];
  std::vector<Knotenkraft> kraefte;
  double M[elementmatrix_woerter], f[6] = {};
  if (d == 0) return kraefte;
  struktur_massenmatrix_erzeugen(element, M);
  for (int k = 0; k < knoten[0]; ++k) {
    for (int i = 0; i < d; ++i) {
      // Row of direction i at node k, in a full square matrix. For two nodes with d = 6, k = 1 and
      // i = 2 it starts at word 96. The loop below takes the three displacement columns of each
      // node; rows 3 to 5 yield moments, which stay 0 when d = 3.
      const double* zeile = M + n * (d * k + i);
      f[i] = 0;
      for (int j = 0; j < n; j += d) f[i] += punktprodukt(vektor(zeile + j), beschleunigung);
    }
    kraefte.push_back({knoten[k + 1], vektor(f), vektor(f + 3)});
  }
  return kraefte;
}

Elementausdehnung elementausdehnung_bestimmen(int typ, const int* knoten) {
  const Elementgestalt& gestalt = elementgestalt(typ);
  Vektor mitte = {};
  for (int i = 1; i <= knoten[0]; ++i) mitte = mitte + knotenort(knoten[i]);
  mitte = 1. / knoten[0] * mitte;
  if (!hat_kantenmitten(typ) || gestalt.typ == E_PYRAMIDE13) return {elementvolumen_bestimmen(typ, knoten), mitte};
  const int n = gestalt.knoten;
  const Punkttabelle& t = gestalt.dimension == 3 ? solid_punkttabelle(n, n == 10   ? 14
                                                                         : n == 15 ? 21
                                                                                   : 27)
                                                 : schalen_punkttabelle(n, n == 6 ? 7 : 9);
  double groesse = 0;
  Vektor moment = {};
  for (int p = 0; p < t.punkte; ++p) {
    Vektor ort = {}, g[3] = {};  // from the middle: so it counts in full
    for (int k = 0; k < n; ++k) {
      const Vektor x = knotenort(knoten[k + 1]) - mitte;
      ort = ort + t.n[p][k] * x;
      for (int a = 0; a < 3; ++a) g[a] = g[a] + t.dn[p][k][a] * x;
    }
    // The triple product keeps its sign, so a solid numbered inside out gets a negative size. The
    // area of a surface cannot become negative.
    const double anteil =
        t.gewicht[p] * (gestalt.dimension == 3 ? spatprodukt(g[0], g[1], g[2]) : laenge(kreuzprodukt(g[0], g[1])));
    groesse += anteil;
    moment = moment + anteil * ort;
  }
  return {groesse, groesse != 0 ? mitte + 1 / groesse * moment : mitte};
}

void elementvolumen_und_elementmasse(int element, const int* knoten, float* volumen, float* masse) {
  const int typ = std::abs(elementtyp_lesen(element)), property = elementproperty_lesen(element);
  *volumen = *masse = 0;
  if (!property) {  // only a solid has a volume without one
    if (elementgestalt(typ).dimension == 3) *volumen = static_cast<float>(elementausdehnung_bestimmen(typ, knoten).groesse);
    return;
  }
  if (typ == E_PUNKTMASSE) {
    *masse = static_cast<float>(punktmasse_lesen(property));
    return;
  }
  const double groesse = elementausdehnung_bestimmen(typ, knoten).groesse, temperatur = mittlere_temperatur(knoten);
  // Runs once for each layer of a shell, so it adds to outputs that were set to 0 before. An area
  // of 50 with layers 1 and 2 thick gives a volume of 150. Without a material the volume still
  // counts, but the density stays 0.
  const auto hinzufuegen = [&](double querschnitt, int material) {
    double dichte = 0;
    if (material > 0) strukturdichte(material, temperatur, &dichte);
    *volumen += static_cast<float>(groesse * querschnitt);
    *masse += static_cast<float>(dichte * groesse * querschnitt);
  };
  if (elementgestalt(typ).dimension == 2)
    schichten_durchlaufen(property, [&](const Schicht& s) { hinzufuegen(s.oben - s.unten, s.material); });
  else
    hinzufuegen(typ == E_STAB     ? zugstabflaeche(property)
                : typ == E_BALKEN ? balkenflaeche(property)
                                  : 1,
                propertymaterial_lesen(property));
}

}  // namespace korvex
