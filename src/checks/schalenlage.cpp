/*
 * Warns about neighbouring shells whose facing or layers don't match across their common edge.
 * Both checks take the same path: schalenkanten_sammeln lists the edges of the shells,
 * nachbarn_zaehlen picks those that exactly two share and asks the check's own condition, and
 * melden writes one warning with the count and the lowest element. Whether two shells face the
 * same way is read from the direction in which each runs along the edge. Layers are compared once
 * lagen_an_der_kante has turned their fibres into angles from that edge.
 */
#include "checks/schalenlage.h"

#include <algorithm>
#include <cmath>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "elements/formfunktionen.h"
#include "elements/materialwerte.h"
#include "elements/schale_schnitt.h"
#include "model/element.h"
#include "model/fensterwarnungen.h"
#include "model/knoten.h"
#include "model/property.h"
#include "model/protokoll.h"
#include "model/randbedingungsziele.h"
#include "model/text.h"
#include "model/topologie.h"

namespace korvex {

namespace {

// Shells 1-2-5-4 and 2-3-6-5 share the edge 2-5: the first runs from 2 to 5, the second from 5 to
// 2. Their flags differ, so both face the same way; equal flags mean opposite normals.
struct Schalenkante {
  int ecke1, ecke2;  // ascending
  int element;
  bool absteigend;  // in the element's own order
  auto ecken() const { return std::pair(ecke1, ecke2); }
};

std::vector<Schalenkante> schalenkanten_sammeln() {
  std::vector<Schalenkante> kanten;
  for (int e = 1; e <= element_anzahl(); ++e) {
    const int typ = elementtyp_lesen(e), *knoten = elementknoten_lesen(e);
    if (elementgestalt(typ).dimension == 2 && strukturknoten(knoten[1]))
      elementkanten_besuchen(typ, knoten, [&](int a, int b, int) {
        kanten.push_back({std::min(a, b), std::max(a, b), e, a > b});
      });
  }
  // Brings equal edges together, as nachbarn_zaehlen needs them. Being stable, it keeps the
  // elements of an edge in ascending order.
  std::ranges::stable_sort(kanten, {}, &Schalenkante::ecken);
  return kanten;
}

struct Kantenzahl {
  int anzahl = 0, erstes = 0;  // the first element concerned
};

// Edges of two shells for which passt(one, the other) is true.
template <class F>
Kantenzahl nachbarn_zaehlen(F passt) {
  Kantenzahl gefunden;
  const std::vector<Schalenkante> kanten = schalenkanten_sammeln();
  for (auto a = kanten.begin(), ende = a; a != kanten.end(); a = ende) {
    ende = std::find_if(a, kanten.end(), [&](const Schalenkante& k) { return k.ecken() != a->ecken(); });
    // A run of one is a free edge. passt gets nothing but pairs, the lower element first.
    if (ende - a != 2 || !passt(a[0], a[1])) continue;
    if (++gefunden.anzahl == 1 || a->element < gefunden.erstes) gefunden.erstes = a->element;
  }
  return gefunden;
}

void melden(std::string_view warnung, const Kantenzahl& k, const char* abhilfe) {
  if (k.anzahl)
    berechnung_fehler(WARNUNG, std::string(warnung) +
                                   formatiert("\n zuerst am Element > %i <, insgesamt an %i Kanten.\n",
                                              elementnummer_lesen(k.erstes), k.anzahl) +
                                   abhilfe);
}

constexpr const char* angleichen = " 'Orientierung angleichen' wendet die Schalen, die anders herum liegen";

// ---- Layers

struct Lage {
  int material;
  double dicke;
  bool faser;
  double richtung;  // of its fibres, in degrees from the edge, with both shells laid flat
};

// A fibre has no head or tail, so angles count modulo 180: 170 and 10 differ by 160, the remainder
// is -20, and they agree. Only a is asked for fibres, so the materials must have been compared
// before.
bool gleich_gerichtet(const Lage& a, const Lage& b) {
  constexpr double quer = 45;
  return !a.faser || std::abs(std::remainder(a.richtung - b.richtung, 180)) <= quer;
}

bool gleich_gestapelt(const Lage& a, const Lage& b) {
  constexpr double gleich = 1e-3;
  return a.material == b.material && std::abs(a.dicke - b.dicke) <= gleich * a.dicke && gleich_gerichtet(a, b);
}

// From the bottom up. `hinueber`: whether the shell lies beyond the edge, or in front of it.
std::vector<Lage> lagen_an_der_kante(const Schalenkante& k, bool hinueber) {
  const int property = elementproperty_lesen(k.element), *knoten = elementknoten_lesen(k.element);
  const int ecken = elementgestalt(elementtyp_lesen(k.element)).ecken;
  Vektor mitte{};
  for (int i = 1; i <= ecken; ++i) mitte = mitte + 1. / ecken * knotenort(knoten[i]);
  const Vektor a = knotenort(k.ecke1), kante = knotenort(k.ecke2) - a;
  const Vektor normale =
      kreuzprodukt(knotenort(knoten[2]) - knotenort(knoten[1]), knotenort(knoten[ecken]) - knotenort(knoten[1]));
  // Without length or area there are no directions. The empty list makes schichten_pruefen count
  // nothing, whether the other shell's list is empty too or not.
  if (!(laenge(kante) > 0 && laenge(normale) > 0)) return {};
  const Vektor n = normiert(normale), e1 = flaechenachse(n), e2 = kreuzprodukt(n, e1);
  const Vektor laengs = normiert(kante), seitlich = kreuzprodukt(n, laengs);
  // Makes seite * seitlich point from the first shell into the second, whichever of the two this
  // is and wherever its normal points. A fibre that goes straight on thus gets the same angle on
  // both sides.
  const double seite = (punktprodukt(seitlich, mitte - a) > 0) == hinueber ? 1 : -1;
  const double bezug = schichtbezug(property, e1, e2);
  std::vector<Lage> lagen;
  schichten_durchlaufen(property, [&](const Schicht& s) {
    const double winkel = (bezug + s.winkel) * M_PI / 180;
    const Vektor faser = std::cos(winkel) * e1 + std::sin(winkel) * e2;
    const int art = elastizitaet_bestimmen(s.material);
    lagen.push_back({s.material, s.oben - s.unten, art == LAMINA || art == INGENIEURKONSTANTEN,
                     std::atan2(seite * punktprodukt(faser, seitlich), punktprodukt(faser, laengs)) * 180 / M_PI});
  });
  return lagen;
}

}  // namespace

void gegenlaeufigen_druck_melden() {
  std::vector<float> druck(static_cast<std::size_t>(element_anzahl()) + 1);
  for (int i = 1; i <= randbedingungen_anzahl(); ++i)
    if (const int* b = randbedingungen_lesen(i); b[RW_TYP] == R_FLAECHENLAST && b[RW_STELLE] == 1)
      for (const int e : zielelemente(b)) druck[e] += integer2float(b[RW_WERT]);
  if (std::ranges::count(druck, 0.f) == std::ssize(druck)) return;
  const auto vorzeichen = [&](const Schalenkante& k) {
    const float p = druck[k.element];
    return (p > 0) - (p < 0);
  };
  melden(druck_gegenlaeufig, nachbarn_zaehlen([&](const Schalenkante& a, const Schalenkante& b) {
           // Equal flags mean opposite normals, so pressures of one sign push to opposite sides: 2
           // and 3 count, 2 and -3 don't, nor does a shell without pressure, whose sign is 0.
           return a.absteigend == b.absteigend && vorzeichen(a) * vorzeichen(b) > 0;
         }),
         angleichen);
}

void schichten_pruefen() {
  std::vector<char> geschichtet(static_cast<std::size_t>(property_anzahl()) + 1);
  for (int p = 1; p <= property_anzahl(); ++p)
    if (propertytyp_lesen(p) == PROPERTY_SCHALE)
      schichten_durchlaufen(p, [&](const Schicht& s) {
        const int art = elastizitaet_bestimmen(s.material);
        // A single layer is enough if its material has a direction.
        geschichtet[p] |= s.nummer > 0 || art == LAMINA || art == INGENIEURKONSTANTEN;
      });
  if (std::ranges::count(geschichtet, 0) == std::ssize(geschichtet)) return;
  const auto vergleichen = [&](bool gewendete) {
    return nachbarn_zaehlen([&](const Schalenkante& a, const Schalenkante& b) {
      const int property = elementproperty_lesen(a.element);
      if (!geschichtet[property] || elementproperty_lesen(b.element) != property || (a.absteigend == b.absteigend) != gewendete)
        return false;
      const std::vector<Lage> hier = lagen_an_der_kante(a, false);
      std::vector<Lage> dort = lagen_an_der_kante(b, true);
      if (hier.size() != dort.size()) return false;
      if (!gewendete)  // layers may change places: a fabric looks the same when it is turned
        return std::ranges::any_of(hier, [&](const Lage& l) {
          return std::ranges::none_of(dort, [&](const Lage& m) { return l.material == m.material && gleich_gerichtet(l, m); });
        });
      // A turned shell lists its layers from the other side. A, B on both becomes A, B against B,
      // A and counts; A, B, A stays as it is and passes if thicknesses and fibres agree.
      std::ranges::reverse(dort);
      return !std::ranges::equal(hier, dort, gleich_gestapelt);
    });
  };
  melden(schichten_gewendet, vergleichen(true), angleichen);
  melden(fasern_quer, vergleichen(false), " Im Blech quer zu x zaehlt ihr Winkel von z aus: dort hilft eine eigene Property");
}

}  // namespace korvex
