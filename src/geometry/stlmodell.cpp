#include "geometry/stlmodell.h"

#include <map>
#include <utility>
#include <vector>

#include "geometry/stlnetz.h"
#include "model/element.h"
#include "model/elementbau.h"
#include "model/knoten.h"
#include "model/oberflaechen.h"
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

void viewer_stldatei_elemente_schreiben(double laenge, const Gruppenname& propertyname,
                                        const std::function<bool(const Stlelement&)>& auswahl) {
  std::vector<int> gewaehlte, knoten(stlknoten_anzahl() + 1);
  std::vector<char> benutzt(knoten.size());
  for (int i = 1; i <= stlelement_anzahl(); ++i) {
    if (!auswahl(stlelement(i))) continue;
    gewaehlte.push_back(i);
    for (const int k : stlelement(i).ecken) benutzt[k] = 1;
  }
  int nummer = maximale_knotennummer_bestimmen();
  for (int k = 1; k <= stlknoten_anzahl(); ++k) {
    if (!benutzt[k]) continue;
    float xyz[3];
    ablegen(laenge * stlknoten(k), xyz);
    knoten[k] = knoten_schreiben(++nummer, xyz);
  }
  std::map<std::pair<int, bool>, int> properties;
  nummer = maximale_elementnummer_bestimmen();
  for (const int i : gewaehlte) {
    const Stlelement& e = stlelement(i);
    int& property = properties[{e.gruppe, e.volumen}];
    if (!property) property = property_bestimmen(propertyname(e.gruppe, e.volumen), e.volumen);
    const std::size_t n = eckenzahl(e.ecken);
    const int ecken[] = {knoten[e.ecken[0]], knoten[e.ecken[1]], knoten[e.ecken[2]], knoten[e.ecken[3]]};
    element_anlegen(e.volumen ? E_TETRAEDER4 : n == 4 ? E_VIERECK4 : E_DREIECK3, ++nummer, property, {ecken, n});
  }
  oberflaechen_bestimmen();
}

}  // namespace korvex
