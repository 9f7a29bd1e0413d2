/*
 * Provides the building blocks for making elements: records of elements and properties, corner
 * orders, and the planes and divisions of borders. The element and property functions write to the
 * model's stores, while the corner functions work in place on a {n, nodes} list handed in. For a
 * border, marked two-node elements are gathered as lines and ebene_bestimmen lays a plane through
 * them; ebene_flaeche_lineinzug_geschlossen checks closure before flatness and adds the bounding
 * rectangle. verzerrungsfaktor stands apart and depends on its arguments alone.
 */
#include "editing/elementbau.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <numeric>
#include <string_view>
#include <utility>
#include <vector>

#include "mesh/elementmass.h"
#include "mesh/oberflaechen.h"
#include "model/element.h"
#include "model/geometrie.h"
#include "model/knoten.h"
#include "model/property.h"
#include "model/topologie.h"
#include "model/vektor.h"

namespace korvex {

namespace {

struct Vorlage {
  int vorlage, typ;
};
constexpr Vorlage vorlagen[] = {{NEUE_SCHALE, PROPERTY_SCHALE},
                                {NEUER_SOLID, PROPERTY_SOLID},
                                {NEUER_STAB, PROPERTY_STAB},
                                {NEUER_BALKEN, PROPERTY_BALKEN},
                                {NEUE_MASSE, PROPERTY_MASSE}};

bool hat_flaechenfarbe(int propertytyp) { return propertytyp >= PROPERTY_SCHALE && propertytyp <= PROPERTY_SOLID; }

// The colour after that of the last shell or solid.
int naechste_farbe() {
  constexpr int farben = 15;
  // Searched from the newest backwards, past kinds without a face colour. After colour 15 comes 1
  // again.
  for (int p = property_anzahl(); p >= 1; --p)
    if (hat_flaechenfarbe(propertytyp_lesen(p))) return propertyfarbe_lesen(p) == farben ? 1 : propertyfarbe_lesen(p) + 1;
  return 1;
}

int property_nach_vorlage(int typ, std::string_view name) {
  // Taken before the property is written, or the search for the last one could find the new entry
  // itself.
  const int farbe = hat_flaechenfarbe(typ) ? naechste_farbe() : 0;
  const int p = property_schreiben(name, typ, 0);
  propertywerte_schreiben(propertyvorgabe(typ).data());
  propertyfarbe_schreiben(p, farbe);
  propertyphysik_schreiben(p, PHYSIK_STRUKTUR);
  return p;
}

template <class Funktion>
void markierte_linien_besuchen(Funktion f) {
  // Two nodes make a line here, whatever the type of the element.
  for (int e = 1; e <= element_anzahl(); ++e)
    if (element_markieren(e, 0) && elementknoten_lesen(e)[0] == 2) f(elementknoten_lesen(e)[1], elementknoten_lesen(e)[2]);
}

struct Ebene {
  // The axes have unit length and s x t = normale, a right-handed frame.
  Vektor ursprung, s, t, normale;
};

struct Linie {
  Vektor anfang, ende;
};
std::vector<Linie> markierte_linien() {  // those that have a length
  std::vector<Linie> linien;
  markierte_linien_besuchen([&](int a, int b) {
    // ebene_bestimmen divides by the lengths of lines, so one whose ends coincide may not get in.
    if (knotenort(a) != knotenort(b)) linien.push_back({knotenort(a), knotenort(b)});
  });
  return linien;
}

template <class Abstand>
Vektor fernster_punkt(const std::vector<Linie>& linien, Abstand abstand) {
  // Needs at least one line. Of equally distant points the first one wins.
  Vektor fernster = linien[0].anfang;
  for (const Linie& l : linien)
    for (const Vektor& p : {l.anfang, l.ende})
      if (abstand(p) > abstand(fernster)) fernster = p;
  return fernster;
}

// What rounding alone may do to the coordinates.
double genauigkeit(const std::vector<Linie>& linien) {
  const auto groesste = [](const Vektor& p) { return std::max({std::abs(p.x), std::abs(p.y), std::abs(p.z)}); };
  // Relative to the largest coordinate: points up to 5000 allow 0.005.
  return 1e-6 * groesste(fernster_punkt(linien, groesste));
}

// Spanned by three points far apart, since neighbouring lines of a fine border say little about it. The first axis runs along
// the first line, and the normal looks to where the next other direction turns off to the left.
bool ebene_bestimmen(const std::vector<Linie>& linien, Ebene& ebene) {
  if (linien.empty()) return false;
  ebene.ursprung = linien[0].anfang;
  const auto vom_ursprung = [&](const Vektor& p) { return laenge(p - ebene.ursprung); };
  // Not zero, because markierte_linien keeps only lines with a length; the distances below divide
  // by it.
  const Vektor a = fernster_punkt(linien, vom_ursprung) - ebene.ursprung;
  const auto von_der_geraden = [&](const Vektor& p) { return laenge(kreuzprodukt(a, p - ebene.ursprung)) / laenge(a); };
  const Vektor b = fernster_punkt(linien, von_der_geraden);
  // Fails when all points lie on one straight line within the tolerance. Two parallel lines side
  // by side still span a plane.
  if (!(von_der_geraden(b) > std::max(genauigkeit(linien), 1e-6 * laenge(a)))) return false;

  const Vektor n = kreuzprodukt(a, b - ebene.ursprung), erste = linien[0].ende - linien[0].anfang;
  ebene.normale = normiert(n);
  const auto links = [&](const Linie& l) {
    const Vektor richtung = l.ende - l.anfang;
    // The sine of the angle from the first line to this one, positive for a turn to the left when
    // the normal points at the viewer.
    return punktprodukt(kreuzprodukt(erste, richtung), ebene.normale) / laenge(erste) / laenge(richtung);
  };
  constexpr double andere_richtung = 0.014;  // the sine of a good half degree
  const auto l = std::ranges::find_if(linien, [&](const Linie& l) { return std::abs(links(l)) > andere_richtung; });
  if (l != linien.end() && links(*l) < 0) ebene.normale = -1. * ebene.normale;
  // Takes out what runs along the normal, so that s lies in the plane and t comes out with unit
  // length.
  const Vektor s = erste - punktprodukt(erste, ebene.normale) * ebene.normale;
  ebene.s = normiert(s);
  ebene.t = kreuzprodukt(ebene.normale, ebene.s);
  return true;
}

void ebene_eintragen(const Ebene& ebene, float* ziel) {
  ablegen(ebene.s, ziel);
  ablegen(ebene.t, ziel + 3);
  ablegen(ebene.normale, ziel + 6);
  ablegen(ebene.ursprung, ziel + 9);
}

// Ends and branches of the marked lines.
std::vector<int> offene_knoten() {
  // Lines are counted by node and not by position: two nodes at the same spot do not close a loop.
  // A node passed by exactly two lines is in order.
  std::vector<int> linien(knoten_anzahl() + 1), offene;
  markierte_linien_besuchen([&](int a, int b) { ++linien[a], ++linien[b]; });
  for (int k = 1; k <= knoten_anzahl(); ++k)
    if (linien[k] && linien[k] != 2) offene.push_back(k);
  return offene;
}

// 1 + q + ... + q^(n - 1), where q = e^l
double geometrische_summe(int n, double l) { return l == 0 ? n : std::expm1(n * l) / std::expm1(l); }

// What elements without a section get.
constexpr struct {
  int typ;
  const char* name;
} zusatzproperties[] = {
    {PROPERTY_STAB, "PTUBE"}, {PROPERTY_BALKEN, "PBAR"}, {PROPERTY_SCHALE, "PSHELL"}, {PROPERTY_SOLID, "PSOLID"}};

}  // namespace

int element_anlegen(int typ, int nummer, int property, std::span<const int> knoten) {
  const int kopf[] = {0, typ, nummer, property, 1, 0, static_cast<int>(knoten.size())};
  const int element = satz_schreiben(speicher[ELEMENTE], kopf, knoten);
  for (const int k : knoten) element_am_knoten(k);
  return element;
}

int property_anlegen(int vorlage, int* verweis) {
  if (verweis[0] > 0) return verweis[0];
  // The caller's array stays changed: -2 becomes 2, and a second call with it would take 2 for an
  // index.
  verweis[0] = -verweis[0];
  const std::string_view name = satzname(verweis);
  // A property of this name is taken whatever its kind; `vorlage` only matters for a new one.
  if (const int vorhandene = propertynummer_bestimmen(name)) return vorhandene;
  const auto zeile = std::ranges::find(vorlagen, vorlage, &Vorlage::vorlage);
  return zeile == std::end(vorlagen) ? 0 : property_nach_vorlage(zeile->typ, name);
}

int propertytyp_des_elements(int typ) {
  if (typ == E_STAB) return PROPERTY_STAB;
  return typ == E_BALKEN ? PROPERTY_BALKEN : ist_schale(typ) ? PROPERTY_SCHALE : PROPERTY_SOLID;
}

int zusatzproperty_bestimmen(int typ, int id) {
  // The search finds a row in each case, since the four kinds that propertytyp_des_elements
  // returns are the four of the table. A new kind there needs a row here.
  const auto& vorgabe =
      *std::ranges::find_if(zusatzproperties, [=](const auto& z) { return z.typ == propertytyp_des_elements(typ); });
  const std::string name = id ? vorgabe.name + ("_" + std::to_string(id)) : vorgabe.name;
  if (const int vorhanden = propertynummer_bestimmen(name)) return vorhanden;
  const int property = property_schreiben(name, vorgabe.typ, 0);
  propertywerte_schreiben(propertyvorgabe(vorgabe.typ).data());
  propertyphysik_schreiben(property, PHYSIK_STRUKTUR);
  return property;
}

void gespiegelte_knoten_anpassen(int* satz) { elementknoten_spiegeln(satz[0], satz + 3); }

// The second corner of each layer changes places with the last one.
void elementknoten_spiegeln(int typ, int* knoten) {
  const Elementgestalt& gestalt = elementgestalt(typ);
  // A line has no side to look from, so its nodes stay in order.
  if (gestalt.dimension < 2) return;
  // With four corners per layer 2 and 4 trade places, then 6 and 8. An incomplete second layer,
  // such as the tip of a pyramid, is left alone.
  const int lage = gestalt.dimension == 3 ? gestalt.seite[0].anzahl : gestalt.ecken;
  int ecken[9];
  std::iota(ecken, ecken + 9, 0);
  for (int letzte = lage; letzte <= gestalt.ecken; letzte += lage) std::swap(ecken[letzte], ecken[letzte - lage + 2]);
  elementecken_umstellen(typ, ecken + 1, knoten);
}

// `ecken` has to carry edges onto edges, as turns and mirrors do, because the search for the old
// mid-side node counts on a hit. For {1, 4, 3, 2} the new edge 1-2 joins the old corners 1 and 4
// and takes the node between those.
void elementecken_umstellen(int typ, const int* ecken, int* knoten) {
  const Elementgestalt& gestalt = elementgestalt(typ);
  int alte[21];
  std::copy_n(knoten, gestalt.knoten + 1, alte);
  for (int i = 0; i < gestalt.ecken; ++i) knoten[i + 1] = alte[ecken[i]];
  for (const Kantenmitte& neu : gestalt.mitten) {
    // Ordered by size, because an edge may now run the other way.
    const auto enden = std::minmax({ecken[neu.ecke1 - 1], ecken[neu.ecke2 - 1]});
    const auto alt = std::ranges::find_if(gestalt.mitten, [&](const Kantenmitte& k) {
      return std::minmax({k.ecke1, k.ecke2}) == enden;
    });
    knoten[neu.knoten] = alte[alt->knoten];
  }
}

void umgestuelpte_knoten_anpassen(int* satz) {
  if (elementgestalt(satz[0]).dimension == 3 && elementvolumen_bestimmen(satz[0], satz + 3) < 0)
    gespiegelte_knoten_anpassen(satz);
}

int element_erzeugen_parallel_normalen(int kopf, const int* eintrag, float* tabelle) {
  std::fill_n(tabelle, 4 * static_cast<std::size_t>(knoten_anzahl()) + 1, 0.f);
  // Skips the count itself and the `kopf` values behind it.
  for (const int e : zaehlfeld(eintrag + 1).subspan(static_cast<std::size_t>(kopf) + 1)) {
    float normale[3];
    elementnormale(e, normale);
    for (const int k : zaehlinhalt(elementknoten_lesen(e))) {
      float* werte = &tabelle[4 * static_cast<std::size_t>(k) - 3];
      ++werte[0];
      for (int i = 0; i < 3; ++i) werte[1 + i] += normale[i];
    }
  }
  for (int k = 1; k <= knoten_anzahl(); ++k) {
    float* werte = &tabelle[4 * static_cast<std::size_t>(k) - 3];
    // Nodes without a listed shell keep their zeros. The mean is not normalized: (1, 0, 0) and (0,
    // 1, 0) give (0.5, 0.5, 0).
    for (int i = 1; i <= 3 && werte[0] > 0; ++i) werte[i] /= werte[0];
  }
  return knoten_anzahl();
}

int transformationmatrix_in_ebene(float* ziel) {
  Ebene ebene;
  if (!ebene_bestimmen(markierte_linien(), ebene)) return 1;
  ebene_eintragen(ebene, ziel);
  return 0;
}

int ebene_flaeche_lineinzug_geschlossen(int* anzahl, float* ziel) {
  const std::vector<int> offene = offene_knoten();
  *anzahl = static_cast<int>(offene.size());
  if (!offene.empty()) {
    prepost_eintrag(OFFENE_UMRANDUNG, 0);
    for (const int k : offene) prepost_eintrag(0, k);
    return 1;
  }
  Ebene ebene;
  const std::vector<Linie> linien = markierte_linien();
  if (!ebene_bestimmen(linien, ebene)) return 2;

  constexpr double unendlich = std::numeric_limits<double>::infinity();
  double unten[] = {unendlich, unendlich}, oben[] = {-unendlich, -unendlich}, abstand = 0;
  const auto umfassen = [&](int knoten) {
    const Vektor d = knotenort(knoten) - ebene.ursprung;
    const double st[] = {punktprodukt(d, ebene.s), punktprodukt(d, ebene.t)};
    abstand = std::max(abstand, std::abs(punktprodukt(d, ebene.normale)));
    for (int i = 0; i < 2; ++i) unten[i] = std::min(unten[i], st[i]), oben[i] = std::max(oben[i], st[i]);
  };
  markierte_linien_besuchen([&](int a, int b) { umfassen(a), umfassen(b); });
  // The plane was laid through three points only, so whether the others lie in it shows here.
  if (abstand > std::max(1e-4, genauigkeit(linien))) return 2;

  // `ziel` is written only from here on; the failing returns above leave it as it was.
  ebene_eintragen(ebene, ziel);
  const double ecken[4][2] = {{unten[0], unten[1]}, {oben[0], unten[1]}, {oben[0], oben[1]}, {unten[0], oben[1]}};
  for (int i = 0; i < 4; ++i) {
    const auto& [s, t] = ecken[i];
    // The corners start at 12, 17, 22 and 27, which fills the 32 floats.
    float* ecke = ziel + 12 + 5 * i;
    ablegen(ebene.ursprung + s * ebene.s + t * ebene.t, ecke);
    ecke[3] = static_cast<float>(s);
    ecke[4] = static_cast<float>(t);
  }
  return 0;
}

float verzerrungsfaktor(int c, int n, float verzerrung) {
  if (n == 1 || c == n) return 1;
  // Steps in length from the first part to the last, or from an end to the middle: 3 for n = 4,
  // but 1 with a negative value. Where no step is left, as for n = 2 with a negative value, the
  // parts become equal.
  const int stufen = verzerrung < 0 ? (n - 1) / 2 : n - 1;
  const double l = verzerrung == 0 || stufen == 0 ? 0 : std::log(std::abs(double{verzerrung})) / stufen;
  if (verzerrung >= 0) return static_cast<float>(geometrische_summe(c, l) / geometrische_summe(n, l));

  // Both halves run from their end to the middle, where an odd number of parts has a single one.
  if (2 * c > n) return 1 - verzerrungsfaktor(n - c, n, verzerrung);
  // An odd middle part lies in both half sums and comes off once. For n = 5 and -4 the parts are
  // 1, 1/2, 1/4, 1/2, 1 with the sum 2 * 1.75 - 0.25 = 3.25, so point 1 lies at 4/13.
  const double mitte = n % 2 ? std::exp(-stufen * l) : 0;
  return static_cast<float>(geometrische_summe(c, -l) / (2 * geometrische_summe((n + 1) / 2, -l) - mitte));
}

}  // namespace korvex
