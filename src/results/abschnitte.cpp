#include "results/abschnitte.h"

#include <algorithm>
#include <cmath>
#include <span>
#include <utility>

#include "elements/formfunktionen.h"
#include "elements/schale_normalen.h"
#include "mesh/einbettung.h"
#include "mesh/oberflaechen.h"
#include "model/element.h"
#include "model/knoten.h"
#include "model/property.h"
#include "results/hauptspannungen.h"
#include "results/spannungsgradient.h"
#include "results/umwandlung.h"

namespace korvex {

struct Abschnittszeilen {
  Abschnitte abschnitte;
  // Of the nodes that have more than one section, or a section with axes of its own: the place of their first share, 0 = none.
  // The sections of these have rows behind those of all nodes and elements.
  std::vector<int> erster;
  std::vector<Abschnittsanteil> anteile;
  std::vector<int> zeilen;  // of each share; 0 behind the last one of a node
};

namespace {

constexpr Vektor x_achse{1, 0, 0};

bool sind_gleich(int a, int b) {
  if (propertymaterial_lesen(a) != propertymaterial_lesen(b)) return false;
  if (propertykoordinatensystem_lesen(a) != propertykoordinatensystem_lesen(b)) return false;
  const auto werte = [](int property) {
    const int* w = propertywerte_lesen(property);
    return w ? zaehlfeld(w) : std::span<const int>();
  };
  return std::ranges::equal(werte(a), werte(b));
}

std::vector<int> gleiche_properties() {
  std::vector<int> gleiche(static_cast<std::size_t>(property_anzahl()) + 1);
  for (int p = 1; p <= property_anzahl(); ++p) {
    int& erste = gleiche[p] = 1;
    while (!sind_gleich(erste, p)) ++erste;
  }
  return gleiche;
}

int gleiche_property(const Abschnitte& a, int element) { return a.gleiche[elementproperty_lesen(element)]; }

bool sind_nachbarn(const Abschnitte& a, int element, int anderes) {
  const auto kennt = [&a](int e, int f) { return std::ranges::any_of(a.nachbarn[e], [f](int n) { return std::abs(n) == f; }); };
  return kennt(element, anderes) || kennt(anderes, element);
}

// Where ribs stand on a sheet it has sections on either side, but its faces go on.
Schalennachbarn ueber_rippen_fortsetzen(const Abschnitte& a) {
  Schalennachbarn nachbarn = a.nachbarn;
  for (int e = 1; e <= element_anzahl(); ++e) {
    if (a.art[e] != ABSCHNITT_SCHALE) continue;
    const Elementgestalt& gestalt = elementgestalt(elementtyp_lesen(e));
    const int* knoten = elementknoten_lesen(e);
    for (int i = 0; i < gestalt.seiten; ++i) {
      int& nachbar = nachbarn[e][i];
      const int* ecken = gestalt.seite[i].ecken;
      if (nachbar) continue;
      gemeinsame_besuchen(a.am_knoten, knoten[ecken[0]], knoten[ecken[1]], [&](int n) {
        if (n == e || a.art[n] != ABSCHNITT_SCHALE) return;
        const double neigung = punktprodukt(gewoelbte_normale(e, 0), gewoelbte_normale(n, 0));
        if (std::abs(neigung) >= glatte_kante) nachbar = neigung > 0 ? n : -n;
      });
    }
  }
  return nachbarn;
}

// A sheet that lies in a solid has the stress of the solid, and the row that clamps one has only a part of what the sheet brings.
// But a skin of another material bears on its own: the faces of a sandwich are its strength. So does every beam and bar.
bool zaehlt_neben_volumen(const Abschnitte& a, std::span<const int> am_knoten, int element) {
  const auto art = [&a](int e) { return a.art[e]; };
  if (art(element) != ABSCHNITT_SCHALE || !liegt_im_volumen(element, a.am_knoten)) return true;
  const auto material = [](int e) { return propertymaterial_lesen(elementproperty_lesen(e)); };
  return std::ranges::none_of(am_knoten, [&](int e) {
    return art(e) == ABSCHNITT_SOLID ? material(e) == material(element)
                                     : art(e) == ABSCHNITT_SCHALE && !liegt_im_volumen(e, a.am_knoten);
  });
}

// The x axis of a section: the mean of those at the corners of its shells, as lines. Where these don't agree, as at the top of a
// dome, or all of them look along x, that of the mean surface.
//
//      y ^  .-'''-.        On this line the pipe looks along x, which has no part in its surface there.
//        | /       \       But on both sides of it the axis is that along y.
//        +-|-------|-> x
Vektor abschnittsachse(std::span<const int> schalen, const Vektor& mittlere_normale) {
  constexpr double laengs = 0.99999;
  Vektor summe{};
  for (const int e : schalen)
    for (int i = 1; i <= elementgestalt(elementtyp_lesen(e)).ecken; ++i) {
      const Vektor normale = gewoelbte_normale(e, i);
      if (std::abs(normale.x) >= laengs) continue;
      Vektor achse = flaechenachse(normale);
      achse = achse - punktprodukt(achse, mittlere_normale) * mittlere_normale;
      const double richtung = punktprodukt(summe, achse);
      if (std::abs(richtung) < glatte_kante * laenge(summe) * laenge(achse)) return flaechenachse(mittlere_normale);
      summe = summe + (richtung < 0 ? -1 : 1) * achse;
    }
  return laenge(summe) > 0 ? normiert(summe) : flaechenachse(mittlere_normale);
}

// Numbers the sections by their first elements, and gives each its x axis. That of the model will do but where one of its shells
// almost faces it.
void schalen_einteilen(const Abschnitte& a, int knoten, std::vector<Abschnittsanteil>& anteile) {
  std::vector<Vektor> normalen;
  for (const Abschnittsanteil& t : anteile) {
    if (t.art != ABSCHNITT_SCHALE) {
      normalen.push_back({});
      continue;
    }
    normalen.push_back((t.gewendet ? -1 : 1) * gewoelbte_normale(t.element, stelle_suchen(t.element, knoten)));
  }
  for (std::size_t i = 0; i < anteile.size(); ++i)
    for (std::size_t j = 0; j < i; ++j) {
      const int alter = anteile[i].abschnitt, neuer = anteile[j].abschnitt;
      if (alter == neuer || punktprodukt(normalen[i], normalen[j]) < glatte_kante) continue;
      const int e = anteile[i].element, f = anteile[j].element;
      if (gleiche_property(a, e) != gleiche_property(a, f) || !sind_nachbarn(a, e, f)) continue;
      for (Abschnittsanteil& t : anteile)
        if (t.abschnitt == alter || t.abschnitt == neuer) t.abschnitt = std::min(alter, neuer);
    }
  if (std::ranges::none_of(normalen, [](const Vektor& n) { return std::abs(n.x) > glatte_kante; })) return;
  for (std::size_t i = 0; i < anteile.size(); ++i) {
    Vektor summe{};
    std::vector<int> schalen;
    for (std::size_t j = 0; j < anteile.size(); ++j) {
      if (anteile[j].abschnitt != anteile[i].abschnitt) continue;
      summe = summe + normalen[j];
      schalen.push_back(anteile[j].element);
    }
    if (laenge(summe) > 0) anteile[i].achse = abschnittsachse(schalen, normiert(summe));
  }
}

// The angle from the x axis of a surface to that of its section; 0 where they are the same line.
float achsenwinkel(const Abschnittsanteil& a, int stelle) {
  constexpr double gerundet = 1e-5;
  if (a.achse == x_achse) return 0;
  const Vektor normale = gewoelbte_normale(a.element, stelle), e1 = flaechenachse(normale);
  const double x = punktprodukt(a.achse, e1), y = punktprodukt(a.achse, kreuzprodukt(normale, e1));
  return std::abs(y) <= gerundet * std::abs(x) ? 0 : static_cast<float>(std::atan2(y, x));
}

void drehen(float winkel, float* ebenen) {
  if (winkel == 0) return;
  nastran_und_ansys_schalenspannungen_umrechnen(winkel, ebenen);
  nastran_und_ansys_schalenspannungen_umrechnen(winkel, ebenen + 3);
}

void wenden(const Abschnittsanteil& a, float* ebenen) {
  if (!a.gewendet) return;
  std::swap_ranges(ebenen, ebenen + 3, ebenen + 3);
  for (const int xy : {2, 5}) ebenen[xy] = -ebenen[xy];
}

// ---- Results of other programs

int art_der_klasse(int element) {
  switch (elementklasse(element)) {
    case KLASSE_SOLID: return ABSCHNITT_SOLID;
    case KLASSE_SCHALE: return ABSCHNITT_SCHALE;
    default: return ABSCHNITT_OHNE;
  }
}

}  // namespace

Abschnitte abschnitte_bestimmen(int (*art)(int element)) {
  Abschnitte a{std::vector<char>(static_cast<std::size_t>(element_anzahl()) + 1),
               knotenelemente_bestimmen(),
               gleiche_properties(),
               {},
               {}};
  std::vector<bool> schalen(a.art.size());
  for (int e = 1; e <= element_anzahl(); ++e) {
    a.art[e] = static_cast<char>(art(e));
    schalen[e] = a.art[e] == ABSCHNITT_SCHALE;
  }
  if (std::ranges::find(schalen, true) == schalen.end()) {
    a.gewendet.resize(schalen.size());
  } else {
    a.nachbarn = schalennachbarn_bestimmen(schalen);
    a.gewendet = gewendete_schalen(ueber_rippen_fortsetzen(a));
  }
  return a;
}

std::vector<Abschnittsanteil> anteile_am_knoten(const Abschnitte& a, int knoten) {
  const std::span<const int> elemente = a.am_knoten.am_knoten(knoten);
  std::vector<Abschnittsanteil> anteile;
  int arten = 0;
  for (const int e : elemente) arten |= 1 << a.art[e];
  const bool solid = arten >> ABSCHNITT_SOLID & 1;
  for (const int e : elemente) {
    const int art = a.art[e];
    if (art == ABSCHNITT_OHNE || (solid && art != ABSCHNITT_SOLID && !zaehlt_neben_volumen(a, elemente, e))) continue;
    int abschnitt = static_cast<int>(anteile.size());
    for (const Abschnittsanteil& t : anteile)
      if (art == ABSCHNITT_SOLID && t.art == art && gleiche_property(a, t.element) == gleiche_property(a, e)) {
        abschnitt = t.abschnitt;
        break;
      }
    anteile.push_back({e, art, abschnitt, a.gewendet[e], x_achse});
  }
  if (arten >> ABSCHNITT_SCHALE & 1) schalen_einteilen(a, knoten, anteile);
  return anteile;
}

void in_den_abschnitt_drehen(const Abschnittsanteil& a, int stelle, float* ebenen) {
  drehen(-achsenwinkel(a, stelle), ebenen);
  wenden(a, ebenen);
}

void aus_dem_abschnitt_drehen(const Abschnittsanteil& a, int stelle, float* ebenen) {
  wenden(a, ebenen);
  drehen(achsenwinkel(a, stelle), ebenen);
}

int stelle_suchen(int element, int knoten) {
  const std::span<const int> liste = zaehlfeld(elementknoten_lesen(element));
  return static_cast<int>(std::find(liste.begin() + 1, liste.end(), knoten) - liste.begin());
}

bool ist_groesser(float spannung, float bisherige) {
  constexpr float gerundet = 1e-5f;
  return !std::isnan(bisherige) && !(spannung <= (1 + gerundet) * bisherige);  // what is no number is not to be hidden
}

void groesseren_betrag_zeigen(float* anzeige, float wert, float vergleich) {
  constexpr float merklich = 1e-3f;  // coordinates with six digits make faces differ by more than the digits of a float
  const float bisher = std::abs(*anzeige);
  if (std::isnan(bisher) || std::abs(wert) > bisher + merklich * std::max(bisher, vergleich)) *anzeige = wert;
}

float vergleichsspannung_bestimmen(bool ebenen, bool an_solids, float* s, float* spaet) {
  const auto spannung = [=](float (*art)(const float*), int ab) {
    return spaet ? std::hypot(art(s + ab), art(spaet + ab)) : art(s + ab);
  };
  if (!ebenen) return spannung(lstdatei_misesspannung_bestimmen, 0);
  const float unten = spannung(ebene_vergleichsspannung, 0), oben = spannung(ebene_vergleichsspannung, 3);
  const int groessere = ist_groesser(oben, unten) ? 3 : 0;
  for (float* feld : {s, spaet})
    if (an_solids && feld) std::ranges::copy(ebener_tensor(feld + groessere), feld);
  return std::max(unten, oben);
}

void abschnittszeilen_anlegen(Umwandlung& u) {
  auto z = std::make_shared<Abschnittszeilen>(Abschnittszeilen{abschnitte_bestimmen(art_der_klasse), {}, {{}}, {0}});
  z->erster.resize(static_cast<std::size_t>(knoten_anzahl()) + 1);
  int letzte = static_cast<int>(u.beitraege.size()) - 1;
  for (int k = 1; k <= knoten_anzahl(); ++k) {
    const std::vector<Abschnittsanteil> anteile = anteile_am_knoten(z->abschnitte, k);
    if (std::ranges::all_of(anteile, [](const Abschnittsanteil& t) { return t.abschnitt == 0 && t.achse == x_achse; })) continue;
    z->erster[k] = static_cast<int>(z->anteile.size());
    const int vorher = letzte + 1;
    for (const Abschnittsanteil& t : anteile) {
      z->anteile.push_back(t);
      z->zeilen.push_back(vorher + t.abschnitt);
      letzte = std::max(letzte, vorher + t.abschnitt);
    }
    z->anteile.push_back({});
    z->zeilen.push_back(0);
  }
  u.werte.resize(6 * static_cast<std::size_t>(letzte));
  u.beitraege.resize(static_cast<std::size_t>(letzte) + 1);
  u.abschnitte = std::move(z);
}

Zeilenanteil zeilenanteil_bestimmen(const Umwandlung& u, int element, int knoten) {
  const Abschnittszeilen* z = u.abschnitte.get();
  int i = z ? z->erster[knoten] : 0;
  if (i == 0) {
    if (elementklasse(element) != knotenklasse(u, knoten)) return {};
    return {knoten, {element, 0, 0, z && z->abschnitte.gewendet[element], x_achse}};
  }
  while (z->zeilen[i] && z->anteile[i].element != element) ++i;
  return {z->zeilen[i], z->anteile[i]};
}

int abschnittszeile(Umwandlung& u, int element, int knoten, float* werte) {
  const auto [zeile, anteil] = zeilenanteil_bestimmen(u, element, knoten);
  if (u.abschnitte && zeile && elementklasse(element) == KLASSE_SCHALE) in_den_abschnitt_drehen(anteil, 0, werte);
  u.nach_abschnitten = u.abschnitte != nullptr;
  return zeile;
}

int abschnittswerte_lesen(Umwandlung& u, int element, int knoten, float* werte) {
  const auto [zeile, anteil] = zeilenanteil_bestimmen(u, element, knoten);
  const bool eigene = u.nach_abschnitten || elementklasse(element) == knotenklasse(u, knoten);
  if (!zeile || !eigene) return 0;
  const int quelle = u.nach_abschnitten ? zeile : knoten;
  std::copy_n(wertezeile(u, quelle), 6, werte);
  if (u.nach_abschnitten && elementklasse(element) == KLASSE_SCHALE) aus_dem_abschnitt_drehen(anteil, 0, werte);
  return quelle;
}

void groesste_abschnitte_waehlen(Umwandlung& u) {
  if (!u.abschnitte || !u.nach_abschnitten) return;
  const Abschnittszeilen& z = *u.abschnitte;
  for (int k = 1; k <= knoten_anzahl(); ++k) {
    if (z.erster[k] == 0) continue;
    const bool schale = knotenklasse(u, k) == KLASSE_SCHALE;
    float groesste = -1;
    for (std::size_t i = static_cast<std::size_t>(z.erster[k]); z.zeilen[i]; ++i) {
      std::array<float, 6> s;
      std::copy_n(wertezeile(u, z.zeilen[i]), 6, s.begin());
      const float vergleich = vergleichsspannung_bestimmen(z.anteile[i].art == ABSCHNITT_SCHALE, !schale, s.data());
      if (beitragszahl(u, z.zeilen[i]) == 0 || !ist_groesser(vergleich, groesste)) continue;
      groesste = vergleich;
      std::ranges::copy(s, wertezeile(u, k));
      beitragszahl(u, k) = beitragszahl(u, z.zeilen[i]);
    }
  }
}

}  // namespace korvex
