/*
 * Writes chosen elements of the work store into the model, together with their nodes and
 * properties. It first marks which nodes and edge middles are used, then writes each of them once,
 * and last builds the elements from the new numbers. Whether an element gets middle nodes depends
 * on the table of tetrahedron edges that is passed in. A separate check compares the rounding of
 * float coordinates with the size of an edge.
 */
#include "geometry/stlmodell.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <map>
#include <utility>
#include <vector>

#include "editing/elementbau.h"
#include "mesh/elementmass.h"
#include "mesh/oberflaechen.h"
#include "model/element.h"
#include "model/knoten.h"
#include "model/namen.h"
#include "model/property.h"
#include "model/topologie.h"

namespace korvex {

namespace {

int property_bestimmen(const std::string& name, bool volumen) {
  std::vector<int> verweis = packname(name);
  verweis[0] = -verweis[0];  // a name, and no index
  return property_anlegen(volumen ? NEUER_SOLID : NEUE_SCHALE, verweis.data());
}

}  // namespace

std::string stl_propertyname(int gruppe, bool volumen) {
  return formatiert(volumen ? "STL-Volumen%i" : "STL-Flaechen%i", gruppe);
}

std::string vda_propertyname(int gruppe, bool volumen) {
  return formatiert(volumen ? "VDA-Volumen%i" : "VDA-Flaechen%i", gruppe);
}

// The number of properties is taken when the namer is made, so it has to be made before writing.
// Properties numbered above it don't count as taken, and a group therefore gets the same name
// again after its property has been created.
Gruppenname freie_propertynamen(const Gruppenname& name) {
  return [=, vorher = property_anzahl()](int gruppe, bool volumen) {
    return freier_name(name(gruppe, volumen), [=](const std::string& n) {
      const int property = propertynummer_bestimmen(n);
      return property > 0 && property <= vorher;
    });
  };
}

void viewer_stldatei_elemente_schreiben(double laenge, const Gruppenname& propertyname,
                                        const std::function<bool(const Stlelement&)>& auswahl, const Tetraederkanten& kanten) {
  std::vector<int> gewaehlte, knoten(stlknoten_anzahl() + 1), mitten(kanten.enden.size());
  std::vector<char> benutzt(knoten.size());
  for (int i = 1; i <= stlelement_anzahl(); ++i) {
    if (!auswahl(stlelement(i))) continue;
    gewaehlte.push_back(i);
    const Ecken& e = stlelement(i).ecken;
    // The empty fourth corner of a triangle marks entry 0, which does no harm: the nodes are
    // written from 1.
    for (const int k : e) benutzt[k] = 1;
    if (stlelement(i).volumen)
      for (const auto& [mitte, a, b] : kantenmitten(E_TETRAEDER10)) mitten[kante_suchen(kanten, e[a - 1], e[b - 1])] = 1;
  }
  int nummer = maximale_knotennummer_bestimmen();
  const auto schreiben = [&](const Vektor& p) {
    float xyz[3];
    ablegen(laenge * p, xyz);
    return knoten_schreiben(++nummer, xyz);
  };
  for (int k = 1; k <= stlknoten_anzahl(); ++k)
    if (benutzt[k]) knoten[k] = schreiben(stlknoten(k));
  // An entry of `mitten` is a mark up to here and the number of the model node from here on.
  for (int k = 0; k < static_cast<int>(mitten.size()); ++k)
    if (mitten[k]) mitten[k] = schreiben(kantenmitte(kanten, k));

  std::map<std::pair<int, bool>, int> properties;
  nummer = maximale_elementnummer_bestimmen();
  for (const int i : gewaehlte) {
    const auto& [e, nachbarn, gruppe, volumen, bauteil] = stlelement(i);
    // Made with the first element that needs it, so groups without chosen elements leave no empty
    // property. Surface and volume of one group are two keys.
    int& property = properties[{gruppe, volumen}];
    if (!property) property = property_bestimmen(propertyname(gruppe, volumen), volumen);
    const Elementgestalt& gestalt = elementgestalt(volumen ? E_TETRAEDER4 : e[3] ? E_VIERECK4 : E_DREIECK3);
    // The skin of tetrahedra has all of their nodes: with straight sides it would hold only the corners. An unfilled body that
    // touches a filled one has some of its edges.
    const bool mit_mitten = std::ranges::all_of(kantenmitten(gestalt.quadratisch), [&](const Kantenmitte& k) {
      return kante_suchen(kanten, e[k.ecke1 - 1], e[k.ecke2 - 1]) >= 0;
    });
    // All or nothing: a triangle with two of its three edges in the table stays a E_DREIECK3.
    const int typ = mit_mitten ? gestalt.quadratisch : gestalt.typ;
    std::vector<int> liste;
    for (int k = 0; k < gestalt.ecken; ++k) liste.push_back(knoten[e[k]]);
    for (const auto& [mitte, a, b] : kantenmitten(typ)) liste.push_back(mitten[kante_suchen(kanten, e[a - 1], e[b - 1])]);
    element_anlegen(typ, ++nummer, property, liste);
  }
  oberflaechen_bestimmen();
}

// The largest coordinate times the float epsilon, about 1.2e-7, estimates the rounding. For an
// edge of 1 the limit is near 83,900, for an edge of 2 twice that. Edge and store must be in the
// same unit.
bool liegt_zu_weit_weg(double kante) {
  constexpr double erlaubt = 0.01;
  double weite = 0;
  for (int k = 1; k <= stlknoten_anzahl(); ++k) {
    const Vektor& p = stlknoten(k);
    weite = std::max({weite, std::abs(p.x), std::abs(p.y), std::abs(p.z)});
  }
  return weite * std::numeric_limits<float>::epsilon() > erlaubt * kante;
}

}  // namespace korvex
