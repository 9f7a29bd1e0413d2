#include "mesh/oberflaechen.h"

#include <array>
#include <bit>
#include <cmath>
#include <span>

#include "mesh/elementmass.h"
#include "model/einstellungen.h"
#include "model/element.h"
#include "model/knoten.h"
#include "model/mathe.h"
#include "model/property.h"
#include "model/protokoll.h"

namespace korvex {

namespace {

bool gezeigter_koerper(int element) {
  return elementshow_lesen(element) == 1 && elementgestalt(elementtyp_lesen(element)).dimension == 3;
}

// A side {n, corners} is inside when another element that counts holds all of its corners: also one of another type, on whose
// side there is more than this one.
template <class Bedingung>
bool seite_ist_innen(const Knotenelemente& tabelle, int element, const int* ecken, Bedingung zaehlt) {
  // Of all pairs of corners, those across a square have the fewest elements in common.
  return gemeinsames_suchen(tabelle, ecken[1], ecken[std::min(ecken[0], 3)], [=](int anderes) {
    if (anderes == element || !zaehlt(anderes)) return false;
    const std::span<const int> knoten = zaehlinhalt(elementknoten_lesen(anderes));
    const auto enthaelt = [=](int ecke) { return std::ranges::find(knoten, ecke) != knoten.end(); };
    return enthaelt(ecken[2]) && (ecken[0] <= 3 || enthaelt(ecken[4]));
  });
}

int freie_seiten(const Knotenelemente& tabelle, int element) {
  int frei = 0;
  for (int s = 1; s <= elementgestalt(elementtyp_lesen(element)).seiten; ++s) {
    int ecken[5];
    seitenknoten_ohne_physik_bestimmen(1, element, s, ecken);
    if (!seite_ist_innen(tabelle, element, ecken, gezeigter_koerper)) frei |= 1 << (s - 1);
  }
  return frei;
}

// The sides that each element shows, as bits; whatever is no solid has the one side 1.
std::vector<unsigned char> gezeigte_seiten_bestimmen() {
  const Knotenelemente tabelle = knotenelemente_bestimmen();
  std::vector<unsigned char> seiten(element_anzahl() + 1);
  for (int e = 1; e <= element_anzahl(); ++e) {
    const Elementgestalt& gestalt = elementgestalt(elementtyp_lesen(e));
    if (elementshow_lesen(e) != 1 || !gestalt.typ) continue;
    const bool flach =
        gestalt.typ != E_HEXAEDER8_REDUZIERT && solid_ist_flach(gestalt.typ, elementknoten_lesen(e));  // drawn as that one face
    const bool koerper = gestalt.dimension == 3 && !flach;
    seiten[e] = static_cast<unsigned char>(koerper ? freie_seiten(tabelle, e) : 1);
  }
  return seiten;
}

int elementfarbe(int element, const Elementgestalt& gestalt) {
  const int property = elementproperty_lesen(element);
  if (gestalt.dimension == 1) return Balkenfarbe_lesen() ? property % 16 : gestalt.typ;
  return property ? propertyfarbe_lesen(property) : 0;
}

Oberflaeche elementoberflaeche(int element, int seite) {
  const Elementgestalt& gestalt = elementgestalt(elementtyp_lesen(element));
  const int* knoten = elementknoten_lesen(element);
  Oberflaeche flaeche = {element, elementfarbe(element, gestalt), {}};
  if (gestalt.dimension < 3) {
    std::copy_n(knoten + 1, gestalt.ecken, flaeche.knoten);
  } else {
    const Elementseite& ecken = gestalt.seite[seite - 1];
    for (int i = 0; i < ecken.anzahl; ++i) flaeche.knoten[i] = knoten[ecken.ecken[i]];
  }
  return flaeche;
}

// Solids and eight-node and six-node shells are one kind, the other shells the other; a crease between them always shows.
bool koerperart(const int* flaeche) {
  const int typ = elementtyp_lesen(flaeche[0]);
  return elementgestalt(typ).dimension == 3 || hat_kantenmitten(typ);
}

// A display face as it is bent: its normal, how far it bends away from its corners as a share of its edges, and the mid-side
// nodes behind its corners, which tell that. A linear one has none.
struct Flaechenform {
  std::array<float, 3> normale;
  float biegung;
  std::array<int, 4> mitten;
};

std::array<int, 4> flaechenmitten(const int* flaeche) {
  const std::span<const int> ecken = oberflaechenecken(flaeche);
  std::array<int, 4> mitten{};
  if (ecken.empty() || !hat_kantenmitten(elementtyp_lesen(flaeche[0]))) return mitten;
  const int n = static_cast<int>(ecken.size());
  int liste[20] = {n};  // edges that have collapsed bring the middles of others
  std::ranges::copy(ecken, liste + 1);
  if (seitenmitten_anfuegen(flaeche[0], liste) == n) std::copy_n(liste + 1 + n, n, mitten.begin());
  return mitten;
}

Flaechenform flaechenform_bestimmen(const int* flaeche) {
  Flaechenform form = {{}, 0, flaechenmitten(flaeche)};
  oberflaechennormale(flaeche, form.normale.data());
  if (!form.mitten[0]) return form;
  const std::span<const int> ecken = oberflaechenecken(flaeche);
  const Vektor normale = vektor(form.normale.data());
  double groesste = 0;
  for (std::size_t i = 0; i < ecken.size(); ++i) {
    const Vektor a = knotenort(ecken[i]), b = knotenort(ecken[(i + 1) % ecken.size()]), m = knotenort(form.mitten[i]);
    if (const double l = laenge(b - a); l > 0)
      groesste = std::max(groesste, std::abs(punktprodukt(m - 0.5 * (a + b), normale)) / l);
  }
  form.biegung = static_cast<float>(groesste);
  return form;
}

// The normal in the middle of the edge a-b, where bent faces of a smooth part agree however coarse they are. t leads from there
// into the face: it is the derivative of its shape functions.
//
//   c3--m2--c2
//   |   ^    |
//   m3  t   m1
//   |   |    |
//   c0--m0--c1
Vektor kantennormale(const int* flaeche, const Flaechenform& form, int a, int b) {
  if (!form.mitten[0]) return vektor(form.normale.data());
  const std::span<const int> ecken = oberflaechenecken(flaeche);
  const std::size_t n = ecken.size();
  std::size_t kante = 0;
  while (kante < n && std::minmax(ecken[kante], ecken[(kante + 1) % n]) != std::minmax(a, b)) ++kante;
  if (kante == n) return vektor(form.normale.data());
  const auto c = [&](std::size_t i) { return knotenort(ecken[(kante + i) % n]); };
  const auto m = [&](std::size_t i) { return knotenort(form.mitten[(kante + i) % n]); };
  const Vektor t = n == 3 ? 2. * (m(1) + m(2) - m(0)) - 0.5 * (c(0) + c(1)) - c(2)
                          : m(1) + m(3) + 0.5 * (m(2) - m(0) - c(0) - c(1) - c(2) - c(3));
  const Vektor normale = kreuzprodukt(c(1) - c(0), t);
  const double l = laenge(normale);
  return l > 0 ? 1 / l * normale : vektor(form.normale.data());
}

// Where a plane runs into a fillet there is no crease, and yet one face of the part ends.
bool beginnt_rundung(float biegung, float andere) {
  constexpr float eben = 0.001f, rund = 0.01f;
  return std::min(biegung, andere) < eben && std::max(biegung, andere) > rund;
}

// Display faces with what tells whether one goes on behind the edge of another.
struct Flaechennetz {
  Knotenflaechen tabelle;
  std::vector<Flaechenform> formen;
  double grenze;  // smallest cosine between neighbours
};
Flaechennetz flaechennetz_bestimmen(float winkel) {
  constexpr double grad = 0.017453292;
  Flaechennetz netz = {knotenflaechen_bestimmen(), std::vector<Flaechenform>(oberflaechen_anzahl() + 1),
                       std::cos(winkel * grad) + 1e-5};
  for (int i = 1; i <= oberflaechen_anzahl(); ++i) netz.formen[i] = flaechenform_bestimmen(oberflaechen_lesen(i));
  return netz;
}

// The only other face of the same kind across the edge, if it bends by less than the angle; else 0.
int glatter_nachbar(const Flaechennetz& netz, int flaeche, int a, int b) {
  int nachbarn = 0, nachbar = 0;
  const bool art = koerperart(oberflaechen_lesen(flaeche));
  gemeinsame_besuchen(netz.tabelle, a, b, [&](int andere) {
    if (andere != flaeche && koerperart(oberflaechen_lesen(andere)) == art) ++nachbarn, nachbar = andere;
  });
  if (nachbarn != 1 || beginnt_rundung(netz.formen[flaeche].biegung, netz.formen[nachbar].biegung)) return 0;
  const auto normale = [&](int i) { return kantennormale(oberflaechen_lesen(i), netz.formen[i], a, b); };
  return std::abs(punktprodukt(normale(flaeche), normale(nachbar))) > netz.grenze ? nachbar : 0;
}

// This face and all that hang together with it, outwards. They are marked, and marked ones are left out.
std::vector<int> glatte_flaeche(const Flaechennetz& netz, int flaeche, std::vector<int>& marken, int marke) {
  std::vector<int> erreicht = {flaeche};
  marken[flaeche] = marke;
  for (std::size_t i = 0; i < erreicht.size(); ++i) {
    const std::span<const int> ecken = oberflaechenecken(oberflaechen_lesen(erreicht[i]));
    for (std::size_t k = 0; k < ecken.size(); ++k) {
      const int nachbar = glatter_nachbar(netz, erreicht[i], ecken[k], ecken[(k + 1) % ecken.size()]);
      if (!nachbar || marken[nachbar]) continue;
      marken[nachbar] = marke;
      erreicht.push_back(nachbar);
    }
  }
  return erreicht;
}

}  // namespace

void oberflaechen_bestimmen() {
  debug("Beginn Darstellungsoberflaechen erzeugen");
  oberflaechen_ermitteln();
  darstellung_flaechenkanten();
  debug("Ende Darstellungsoberflaechen erzeugen");
}

void oberflaechen_ermitteln() {
  debug("  Freie Oberflaechen bestimmen");
  const std::vector<unsigned char> seiten = gezeigte_seiten_bestimmen();
  int anzahl = 0;
  for (const unsigned char s : seiten) anzahl += std::popcount(s);
  oberflaechenfeld_definieren(anzahl);
  int naechste = 0;
  for (int e = 1; e <= element_anzahl(); ++e)
    for (unsigned rest = seiten[e]; rest; rest &= rest - 1)
      oberflaechen_schreiben(++naechste, elementoberflaeche(e, std::countr_zero(rest) + 1));
}

void darstellung_flaechenkanten() {
  debug("  Kanten der Oberflaechen");
  const Flaechennetz netz = flaechennetz_bestimmen(Flaechenwinkel_lesen());
  for (int i = 1; i <= oberflaechen_anzahl(); ++i) {
    int* flaeche = oberflaechen_lesen(i);
    const std::span<const int> ecken = oberflaechenecken(flaeche);
    int kanten = 0;
    for (std::size_t k = 0; k < ecken.size(); ++k)
      if (!glatter_nachbar(netz, i, ecken[k], ecken[(k + 1) % ecken.size()])) kanten |= 1 << k;
    if (!ecken.empty()) flaeche[1] = flaeche[1] % 100 + 100 * kanten;
  }
}

void oberflaechennormale(const int* flaeche, float* normale) {
  float x[4] = {}, y[4] = {}, z[4] = {};
  int anzahl = 0;
  for (const int k : oberflaechenecken(flaeche)) {
    const float* ort = knotenkoordinaten(k);
    x[anzahl] = ort[0], y[anzahl] = ort[1], z[anzahl++] = ort[2];
  }
  flaechennormale_bestimmen(1, anzahl, x, y, z, normale);
}

void elementnormale(int element, float* normale) {
  const int ecken = std::min(elementgestalt(elementtyp_lesen(element)).ecken, 4);
  int flaeche[6] = {element};
  std::copy_n(elementknoten_lesen(element) + 1, ecken, flaeche + 2);
  oberflaechennormale(flaeche, normale);
}

Flaechenstuecke oberflaechenstuecke(const int* flaeche, bool ueber_mitten) {
  const std::span<const int> ecken = oberflaechenecken(flaeche);
  const std::size_t n = ecken.size();
  Flaechenstuecke f{1, {}, {}};
  std::copy_n(flaeche, 6, f.stuecke[0].begin());
  if (n == 0 || !ueber_mitten) return f;
  f.mitten = flaechenmitten(flaeche);
  if (!f.mitten[0]) return f;
  const int farbe = flaeche[1] % 100, kanten = flaeche[1] / 100;
  for (std::size_t i = 0; i < n; ++i) {
    const std::size_t davor = (i + n - 1) % n;
    const int halbe = (kanten >> davor & 1) | (kanten >> i & 1) << 1;
    f.stuecke[i] = {flaeche[0], farbe + 100 * halbe, f.mitten[davor], ecken[i], f.mitten[i], 0};
  }
  f.stuecke[n] = {flaeche[0], farbe, f.mitten[0], f.mitten[1], f.mitten[2], f.mitten[3]};
  f.anzahl = n + 1;
  return f;
}

constexpr auto ecken_besuchen = [](auto f) {
  for (int i = 1; i <= oberflaechen_anzahl(); ++i)
    for (const int k : oberflaechenecken(oberflaechen_lesen(i))) f(k, i);
};

int oberflaechenanzahl_pro_knoten(int durchgang, int* start, int* liste) {
  return verwender_pro_knoten(durchgang, knoten_anzahl(), start, liste, ecken_besuchen);
}

Knotenflaechen knotenflaechen_bestimmen() { return knotentabelle(knoten_anzahl(), ecken_besuchen); }

// Calls f(element, corners {n, nodes}) for each side that no other of these elements has.
template <class Funktion>
void freie_seiten_besuchen(std::span<const int> elemente, Funktion f) {
  const Knotenelemente tabelle = knotentabelle(knoten_anzahl(), [=](auto zaehlen) {
    for (const int e : elemente)
      for (const int k : zaehlinhalt(elementknoten_lesen(e))) zaehlen(k, e);
  });
  for (const int e : elemente) {
    const Elementgestalt& gestalt = elementgestalt(elementtyp_lesen(e));
    for (int s = 1; s <= (gestalt.dimension < 2 ? 0 : gestalt.seiten); ++s) {
      int ecken[5] = {};
      seitenknoten_ohne_physik_bestimmen(0, e, s, ecken);
      if (!seite_ist_innen(tabelle, e, ecken, [](int) { return true; })) f(e, ecken);
    }
  }
}

std::vector<int> freie_seiten_der_auswahl(std::span<const int> elemente) {
  std::vector<int> freie;
  freie_seiten_besuchen(elemente, [&freie](int e, const int* ecken) {
    freie.insert(freie.end(), ecken + 1, ecken + 1 + (elementgestalt(elementtyp_lesen(e)).dimension == 3 ? 4 : 2));
  });
  return freie;
}

std::vector<int> aeussere_der_auswahl(std::span<const int> elemente) {
  std::vector<int> koerper, aussen;
  for (const int e : elemente) (elementgestalt(elementtyp_lesen(e)).dimension == 3 ? koerper : aussen).push_back(e);
  freie_seiten_besuchen(koerper, [&aussen](int e, const int*) {
    if (aussen.empty() || aussen.back() != e) aussen.push_back(e);
  });
  return aussen;
}

std::vector<int> flaechen_ueber_flaechenwinkel(int flaeche) {
  std::vector<int> marken(static_cast<std::size_t>(oberflaechen_anzahl()) + 1);
  return glatte_flaeche(flaechennetz_bestimmen(std::abs(Absolutwert_Flaechenwinkel_lesen())), flaeche, marken, 1);
}

std::vector<int> bauteilflaechen_bestimmen() {
  const Flaechennetz netz = flaechennetz_bestimmen(std::abs(Absolutwert_Flaechenwinkel_lesen()));
  std::vector<int> nummern(static_cast<std::size_t>(oberflaechen_anzahl()) + 1);
  for (int anzahl = 0, i = 1; i <= oberflaechen_anzahl(); ++i)
    if (!nummern[i]) glatte_flaeche(netz, i, nummern, ++anzahl);
  return nummern;
}

}  // namespace korvex
