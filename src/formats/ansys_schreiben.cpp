#include <algorithm>
#include <climits>

#include "elements/materialwerte.h"
#include "formats/ansys.h"
#include "formats/ansys_ausgabe.h"
#include "formats/ansys_elementart.h"
#include "formats/ansys_schreiben_lasten.h"
#include "formats/fremdquerschnitt.h"
#include "formats/ungeschriebenes.h"
#include "mesh/fuehrungsknoten.h"
#include "model/element.h"
#include "model/knoten.h"
#include "model/material.h"
#include "model/property.h"
#include "model/protokoll.h"
#include "model/topologie.h"
#include "model/vektor.h"

namespace korvex {

namespace {

// ---- Element types
//
// The elements of a property have its index as their type. Where linear and quadratic ones share a property, the latter
// have a type of their own behind those of all properties.

enum Elementform { LINEAR = 1, QUADRATISCH = 2, KEIN_TETRAEDER = 4, BIEGSAMER_QUADER = 8 };

bool ist_gemischt(int form) { return form & LINEAR && form & QUADRATISCH; }
bool ist_tetraeder(int typ) { return typ == E_TETRAEDER4 || typ == E_TETRAEDER10; }
int ordnung(int typ) { return elementgestalt(typ).knoten > elementgestalt(typ).ecken ? QUADRATISCH : LINEAR; }

// Point masses and switched-off elements are not.
bool wird_geschrieben(int element) { return elementgestalt(elementtyp_lesen(element)).dimension > 0; }

// By property, 0 = none of its elements is written.
std::vector<int> elementformen_bestimmen() {
  std::vector<int> formen(property_anzahl() + 1);
  for (int e = 1; e <= element_anzahl(); ++e) {
    const int typ = elementtyp_lesen(e), property = elementproperty_lesen(e);
    if (property <= 0 || !wird_geschrieben(e)) continue;
    formen[property] |= ordnung(typ) | (ist_tetraeder(typ) ? 0 : KEIN_TETRAEDER);
    if (typ == E_HEXAEDER8_REDUZIERT) formen[property] |= BIEGSAMER_QUADER;
  }
  return formen;
}

// Linear tetrahedra beside others are bricks with repeated nodes; among themselves they are a type 187 without mid-side
// nodes. Quadratic ones need a type of their own to stay tetrahedra.
bool als_tetraeder(int form, int ordnung) { return !(form & KEIN_TETRAEDER) && (ordnung == QUADRATISCH || form == LINEAR); }

int solidtyp(int form, int ordnung) {
  if (als_tetraeder(form, ordnung)) return 187;
  return ordnung == QUADRATISCH ? 186 : 185;
}

bool ist_schalenproperty(int property) {
  return propertytyp_lesen(property) == PROPERTY_SCHALE || propertytyp_lesen(property) == PROPERTY_ALLGEMEINE_SCHALE;
}
bool ist_laminat(int property) { return ist_schalenproperty(property) && propertymaterial_lesen(property) < 0; }

int elementtypnummer(int property, int form, int ordnung) {
  if (propertytyp_lesen(property) == PROPERTY_BALKEN) return 188;
  if (propertytyp_lesen(property) == PROPERTY_STAB) return 180;
  if (propertytyp_lesen(property) == PROPERTY_SOLID) return solidtyp(form, ordnung);
  if (!ist_schalenproperty(property)) return 0;
  if (ist_laminat(property)) return ordnung == QUADRATISCH ? 281 : 181;  // only these have layers
  return ordnung == QUADRATISCH ? 93 : 63;
}

// Without these options ANSYS takes other formulations than ours.
struct Schluesseloption {
  int typ, form;  // form: only where the property has such elements
  int option, wert;
} constexpr schluesseloptionen[] = {
    {188, 0, 2, 1},                 // the section keeps its size
    {188, 0, 3, 3},                 // cubic: one beam bends exactly, by default it is a quarter too stiff
    {181, 0, 3, 2},                 // all points, with incompatible modes
    {185, BIEGSAMER_QUADER, 2, 2},  // enhanced strains; by default a brick hardly bends, as our plain one
    {186, 0, 2, 1},                 // all points
};

// Calls tat(type number, property, order) for every element type of the file.
template <class Tat>
void elementtypen_besuchen(const std::vector<int>& formen, Tat tat) {
  const int anzahl = property_anzahl();
  for (int p = 1; p <= anzahl; ++p)
    if (formen[p]) tat(p, p, formen[p] & LINEAR ? LINEAR : QUADRATISCH);
  for (int p = 1; p <= anzahl; ++p)
    if (ist_gemischt(formen[p])) tat(anzahl + p, p, QUADRATISCH);
}

// ---- Materials, thicknesses and sections

void materialwert_schreiben(Ansysausgabe& a, std::string_view label, int material, float wert) {
  if (a.modus == ANSYS_BEFEHLE)
    schreiben(a, "MP,", label, ",", material, ",", wert, "\n");
  else
    schreiben(a, "MPTEMP,R5.0, 1, 1,  0.00000000    ,\nMPDATA,R5.0, 1,", label, std::string(4 - label.size(), ' '), ",",
              Ganz{material}, ", 1, ", wert, ",\n");
}

void ansysmaterial_schreiben(Ansysausgabe& a) {
  for (int m = 1; m <= material_anzahl(); ++m) {
    if (elastizitaet_bestimmen(m)) {
      const Isotroper_ersatz elastizitaet = isotroper_ersatz(m);
      materialwert_schreiben(a, "EX", m, static_cast<float>(elastizitaet.e));
      materialwert_schreiben(a, "NUXY", m, static_cast<float>(elastizitaet.nu));
    }
    if (const int* dichte = materialwerte_lesen(m, MATERIAL_DICHTE)) materialwert_schreiben(a, "DENS", m, i2f(&dichte[2]));
    if (const int* dehnung = materialwerte_lesen(m, MATERIAL_AUSDEHNUNG)) materialwert_schreiben(a, "ALPX", m, i2f(&dehnung[2]));
  }
}

void realwerte_schreiben(Ansysausgabe& a, const std::vector<int>& formen) {
  const int properties = property_anzahl();
  int anzahl = properties, letzter = 0;
  elementtypen_besuchen(formen, [&](int nummer, int p, int) {
    anzahl += nummer > properties;
    if (propertytyp_lesen(p) == PROPERTY_SOLID || ist_schalenproperty(p)) letzter = nummer;
  });
  if (!letzter) return;
  const auto zeile = [&](int nummer, int p) {
    schreiben(a, Ganz{nummer}, Ganz{6}, Reell{static_cast<float>(schalendicke(p))});
    for (int i = 0; i < 5; ++i) schreiben(a, Reell{0});
    schreiben(a, "\n");
  };
  schreiben(a, "RLBLOCK,", Ganz{anzahl}, ",", Ganz{letzter}, ",", Ganz{6}, ",", Ganz{7}, "\n(2i8,6g16.9)\n(7g16.9)\n");
  for (int p = 1; p <= properties; ++p) zeile(p, p);
  elementtypen_besuchen(formen, [&](int nummer, int p, int) {
    if (nummer > properties) zeile(nummer, p);
  });
  schreiben(a, "TYPE,", Ganz{letzter}, "\nREAL,", Ganz{letzter}, "\n");
}

// The orientation node lies on the side of the first section axis: it shows the axis z of ANSYS, the second one lies
// against y. The zeros behind J are the places of centroid and shear centre.
void balkenquerschnitt_schreiben(Ansysausgabe& a, int nummer, const Querschnitt& q) {
  const auto w = [](double wert) { return Reell{static_cast<float>(wert), 12}; };
  if (q.art == QUERSCHNITT_ALLGEMEIN) {
    schreiben(a, "SECTYPE,", Ganz{nummer}, ",BEAM,ASEC\nSECDATA,", w(q.A), ",", w(q.I22), ",", w(0 - q.I12), ",", w(q.I11), ",,",
              w(q.J), ", 0.0, 0.0, 0.0, 0.0\n");
  } else if (q.art == QUERSCHNITT_KREIS) {
    schreiben(a, "SECTYPE,", Ganz{nummer}, ",BEAM,CSOLID\nSECDATA,", w(q.radius), ", 8\n");
  } else if (q.art == QUERSCHNITT_ROHR) {
    schreiben(a, "SECTYPE,", Ganz{nummer}, ",BEAM,CTUBE\nSECDATA,", w(q.radius - q.wand), ",", w(q.radius), ", 8\n");
  }
}

void laminat_schreiben(Ansysausgabe& a, int nummer, int property) {
  schreiben(a, "SECTYPE,", Ganz{nummer}, ",SHELL\n");
  for (const Laminatlage& l : lagen_lesen(property))
    schreiben(a, "SECDATA,", l.dicke, ",", l.material, ",", l.winkel, ",", l.punkte | 1, "\n");
}

// ---- Nodes that no element holds
//
// A mass element without a mass gives them their degrees of freedom: couplings and loads would pass them by in ANSYS.

struct Punktelement {
  int knoten, typ, nummer;
};
constexpr int irgendein_material = 1;

// Behind the types of all properties there is one that only moves, and one that turns as well.
int punkttyp(bool drehend) { return 2 * property_anzahl() + (drehend ? 2 : 1); }

std::vector<Punktelement> punktelemente_bestimmen() {
  std::vector<char> gehalten(static_cast<std::size_t>(knoten_anzahl()) + 1);
  for (int e = 1; e <= element_anzahl(); ++e)
    for (const int k : zaehlinhalt(elementknoten_lesen(e)))
      if (wird_geschrieben(e)) gehalten[k] = 1;
  const std::vector<int> freiheitsgrade = fuehrungsknoten_bestimmen(gehalten);
  std::vector<Punktelement> elemente;
  int nummer = std::min(maximale_elementnummer_bestimmen(), INT_MAX - knoten_anzahl());
  for (int k = 1; k <= knoten_anzahl(); ++k)
    if (const int anzahl = freiheitsgrade[k]) elemente.push_back({k, punkttyp(anzahl == 6), ++nummer});
  return elemente;
}

void punkttypen_schreiben(Ansysausgabe& a, const std::vector<Punktelement>& elemente) {
  for (const bool drehend : {false, true}) {
    const int typ = punkttyp(drehend);
    if (!std::ranges::count(elemente, typ, &Punktelement::typ)) continue;
    schreiben(a, "ET,", typ, ",", MASS21, "\n", "KEYOPT, ", typ, ", 3, ", drehend ? 0 : 2, "\n", "R,", typ, ",0.0\n");
  }
}

void ansysproperty_schreiben(Ansysausgabe& a, const std::vector<int>& formen) {
  elementtypen_besuchen(formen, [&](int nummer, int p, int ordnung) {
    const int typ = elementtypnummer(p, formen[p], ordnung);
    if (!typ) return;
    schreiben(a, "ET,", nummer, ",", typ, "\n");
    for (const Schluesseloption& s : schluesseloptionen)
      if (s.typ == typ && (formen[p] & s.form) == s.form) schreiben(a, "KEYOPT, ", nummer, ", ", s.option, ", ", s.wert, "\n");
    if (const int* werte = propertywerte_lesen(p); a.modus == ANSYS_BEFEHLE && typ == 180 && werte && werte[0] >= 1)
      schreiben(a, "R,", nummer, ",", i2f(&werte[1]), "\n");
    if (a.modus == ANSYS_BEFEHLE && ist_schalenproperty(p))
      schreiben(a, "R,", nummer, ",", static_cast<float>(schalendicke(p)), "\n");
  });
  if (a.modus == ANSYS_BEFEHLE) return;
  realwerte_schreiben(a, formen);
  elementtypen_besuchen(formen, [&](int nummer, int p, int) {
    const int* werte = propertywerte_lesen(p);
    if (!werte) return;
    if (propertytyp_lesen(p) == PROPERTY_BALKEN) balkenquerschnitt_schreiben(a, nummer, querschnitt_lesen(p));
    if (propertytyp_lesen(p) == PROPERTY_STAB && werte[0] >= 1)
      schreiben(a, "SECTYPE,", Ganz{nummer}, ",LINK\nSECDATA,", i2f(&werte[1]), "\n");
    if (ist_laminat(p)) laminat_schreiben(a, nummer, p);
  });
}

// ---- Nodes

//       K            K lies beside the middle of the beam, as far off as the beam is long, on the side to which the first
//       |            section axis points.
//   1---+---2
Vektor balken_zusatzknoten_bestimmen(int element) {
  const int* knoten = elementknoten_lesen(element);
  const Vektor p1 = knotenort(knoten[1]), p2 = knotenort(knoten[2]);
  const Vektor d = p2 - p1, v = querschnittsrichtung(elementproperty_lesen(element));
  const Vektor n = -1 * kreuzprodukt(d, kreuzprodukt(d, v));
  return 0.5 * (p1 + p2) + (laenge(n) > 0 ? laenge(d) / laenge(n) : 0) * n;
}

// Columns of a block whose largest number is this one.
int spaltenbreite(int groesste) { return groesste > 99999999 ? 10 : 8; }

void knotenzeile_schreiben(Ansysausgabe& a, int breite, int nummer, const Vektor& ort) {
  schreiben(a, Ganz{nummer, breite}, Ganz{0, breite}, Ganz{0, breite}, Ort{ort.x}, Ort{ort.y}, Ort{ort.z}, "\n");
}

template <class Tat>
void balken_besuchen(Tat tat) {
  for (int e = 1; e <= element_anzahl(); ++e)
    if (elementtyp_lesen(e) == E_BALKEN) tat(e);
}

// The orientation nodes of beams are numbered behind all others.
int letzte_knotennummer() { return std::min(maximale_knotennummer_bestimmen(), INT_MAX - element_anzahl()); }

void ansysknoten_schreiben(Ansysausgabe& a) {
  if (a.modus == ANSYS_BEFEHLE) {
    for (int k = 1; k <= knoten_anzahl(); ++k) {
      const float* xyz = knotenkoordinaten(k);
      schreiben(a, "N,", knotennummer_lesen(k), ",", xyz[0], ",", xyz[1], ",", xyz[2], "\n");
    }
    return;
  }
  int balken = 0, nummer = letzte_knotennummer();
  balken_besuchen([&](int) { ++balken; });
  const int breite = spaltenbreite(nummer + balken);
  schreiben(a, "NBLOCK,6,SOLID,", Ganz{nummer + balken}, ",", Ganz{knoten_anzahl() + balken}, "\n(3i", breite, ",6e20.12)\n");
  for (int k = 1; k <= knoten_anzahl(); ++k) knotenzeile_schreiben(a, breite, knotennummer_lesen(k), knotenort(k));
  balken_besuchen([&](int e) { knotenzeile_schreiben(a, breite, ++nummer, balken_zusatzknoten_bestimmen(e)); });
  schreiben(a, "N,R5.3,LOC,       -1,\n");
}

// ---- Elements

// Where the nodes of an element stand in the list of ANSYS. Lower shapes are written as bricks with repeated nodes. Solids
// stand upside down in it, which ANSYS allows: a reader has to turn over what comes with a negative volume, as ours does.
struct Knotenfolge {
  int typ;
  bool tetraeder;
  int anzahl;
  int folge[20];
} constexpr knotenfolgen[] = {
    {E_BALKEN, false, 2, {1, 2}},
    {E_DREIECK3, false, 4, {1, 2, 3, 3}},
    {E_DREIECK3_REDUZIERT, false, 4, {1, 2, 3, 3}},
    {E_DREIECK6, false, 8, {1, 2, 3, 3, 4, 5, 3, 6}},
    {E_VIERECK4, false, 4, {1, 2, 3, 4}},
    {E_VIERECK4_REDUZIERT, false, 4, {1, 2, 3, 4}},
    {E_VIERECK8, false, 8, {1, 2, 3, 4, 5, 6, 7, 8}},
    {E_TETRAEDER4, true, 4, {1, 3, 2, 4}},
    {E_TETRAEDER4, false, 8, {1, 3, 2, 2, 4, 4, 4, 4}},
    {E_TETRAEDER10, true, 10, {1, 3, 2, 4, 7, 6, 5, 8, 10, 9}},
    {E_TETRAEDER10, false, 20, {1, 3, 2, 2, 4, 4, 4, 4, 7, 6, 2, 5, 4, 4, 4, 4, 8, 10, 9, 9}},
    {E_KEIL6, false, 8, {4, 5, 6, 6, 1, 2, 3, 3}},
    {E_KEIL15, false, 20, {4, 5, 6, 6, 1, 2, 3, 3, 10, 11, 6, 12, 7, 8, 3, 9, 13, 14, 15, 15}},
    {E_HEXAEDER8, false, 8, {5, 6, 7, 8, 1, 2, 3, 4}},
    {E_HEXAEDER8_REDUZIERT, false, 8, {5, 6, 7, 8, 1, 2, 3, 4}},
    {E_HEXAEDER20, false, 20, {5, 6, 7, 8, 1, 2, 3, 4, 13, 14, 15, 16, 9, 10, 11, 12, 17, 18, 19, 20}},
    {E_PYRAMIDE5, false, 8, {1, 4, 3, 2, 5, 5, 5, 5}},
    {E_PYRAMIDE13, false, 20, {1, 4, 3, 2, 5, 5, 5, 5, 9, 8, 7, 6, 5, 5, 5, 5, 10, 13, 12, 11}},
};

// The node numbers of an element in the order of ANSYS.
void ansys_element_ausgeben(int element, const std::vector<int>& formen, std::vector<int>& nummern) {
  const int* knoten = elementknoten_lesen(element);
  const int typ = elementtyp_lesen(element);
  const bool tetraeder = ist_tetraeder(typ) && als_tetraeder(formen[std::max(elementproperty_lesen(element), 0)], ordnung(typ));
  const auto passt = [=](const Knotenfolge& f) { return f.typ == typ && f.tetraeder == tetraeder; };
  const auto* f = std::ranges::find_if(knotenfolgen, passt);
  const bool bekannt = f != std::end(knotenfolgen);
  nummern.clear();
  for (int i = 0; i < (bekannt ? f->anzahl : knoten[0]); ++i)
    nummern.push_back(knotennummer_lesen(knoten[bekannt ? f->folge[i] : i + 1]));
}

// A layered shell names the materials in its section: any one will do here.
int materialnummer(int property) {
  if (property <= 0) return 0;
  const std::span<const Laminatlage> lagen = lagen_lesen(property);
  return lagen.empty() ? std::max(propertymaterial_lesen(property), 0) : lagen[0].material;
}

// Type, real constants and section have the same number.
void elementblockzeile_schreiben(Ansysausgabe& a, int breite, int material, int typ, int nummer, std::span<const int> knoten) {
  const int anzahl = static_cast<int>(knoten.size());
  for (int wert : {material, typ, typ, typ, 0, 0, 0, 0, anzahl, 0, nummer}) schreiben(a, Ganz{wert, breite});
  for (std::size_t i = 0; i < knoten.size(); ++i) schreiben(a, i == 8 ? "\n" : "", Ganz{knoten[i], breite});
  schreiben(a, "\n");
}

void elementbefehl_schreiben(Ansysausgabe& a, int nummer, std::span<const int> knoten) {
  schreiben(a, "EN,", nummer);
  for (std::size_t i = 0; i < knoten.size(); ++i) schreiben(a, i == 8 ? "\nEMORE," : ",", knoten[i]);
  schreiben(a, "\n");
}

// Calls tat(element, type number): first those whose type is their property, then the quadratic ones of mixed properties.
template <class Tat>
void elemente_besuchen(const std::vector<int>& formen, Tat tat) {
  for (const bool zweiter_typ : {false, true})
    for (int e = 1; e <= element_anzahl(); ++e) {
      if (!wird_geschrieben(e)) continue;
      const int property = std::max(elementproperty_lesen(e), 0);
      if ((ist_gemischt(formen[property]) && ordnung(elementtyp_lesen(e)) == QUADRATISCH) == zweiter_typ)
        tat(e, property + (zweiter_typ ? property_anzahl() : 0));
    }
}

void elementbefehle_schreiben(Ansysausgabe& a, const std::vector<int>& formen, const std::vector<Punktelement>& punkte) {
  int letzter_typ = 0;
  const auto typ_waehlen = [&](int typ, int material) {
    if (typ != letzter_typ) schreiben(a, "TYPE,", typ, "\nREAL,", typ, "\nMAT,", material, "\n");
    letzter_typ = typ;
  };
  std::vector<int> knoten;
  elemente_besuchen(formen, [&](int e, int typ) {
    typ_waehlen(typ, materialnummer(elementproperty_lesen(e)));
    ansys_element_ausgeben(e, formen, knoten);
    elementbefehl_schreiben(a, elementnummer_lesen(e), knoten);
  });
  for (const Punktelement& p : punkte) {
    typ_waehlen(p.typ, irgendein_material);
    elementbefehl_schreiben(a, p.nummer, {{knotennummer_lesen(p.knoten)}});
  }
}

void elementblock_schreiben(Ansysausgabe& a, const std::vector<int>& formen, const std::vector<Punktelement>& punkte) {
  int groesste = punkte.empty() ? 0 : punkte.back().nummer, anzahl = static_cast<int>(punkte.size());
  int zusatzknoten = letzte_knotennummer();
  elemente_besuchen(formen, [&](int e, int) {
    groesste = std::max(groesste, elementnummer_lesen(e));
    ++anzahl;
  });
  const int breite = spaltenbreite(std::max(groesste, zusatzknoten + element_anzahl()));
  schreiben(a, "EBLOCK,19,SOLID,", Ganz{groesste}, ",", Ganz{anzahl}, "\n(19i", breite, ")\n");
  // The orientation nodes have been numbered in the order of the store.
  std::vector<int> zusatz(element_anzahl() + 1), knoten;
  balken_besuchen([&](int e) { zusatz[e] = ++zusatzknoten; });
  elemente_besuchen(formen, [&](int e, int typ) {
    ansys_element_ausgeben(e, formen, knoten);
    if (zusatz[e]) knoten.push_back(zusatz[e]);
    elementblockzeile_schreiben(a, breite, materialnummer(elementproperty_lesen(e)), typ, elementnummer_lesen(e), knoten);
  });
  for (const Punktelement& p : punkte)
    elementblockzeile_schreiben(a, breite, irgendein_material, p.typ, p.nummer, {{knotennummer_lesen(p.knoten)}});
  schreiben(a, Ganz{-1, breite}, "\n");
}

}  // namespace

int ansysdaten_schreiben(const std::string& pfad, int modus) {
  debug("Beginn ANSYS-Datei schreiben");
  Ansysausgabe a{{}, modus == 0 ? ANSYS_BEFEHLE : ANSYS_BLOECKE, {}};
  if (!datei_oeffnen(a.datei, pfad)) return 0;
  schreiben(a, "/TITLE KORVEX\n/COM Finite Element Mesh\n/PREP7\n/NOPR\n");
  const std::vector<int> formen = elementformen_bestimmen();
  ansysmaterial_schreiben(a);
  ansysproperty_schreiben(a, formen);
  const std::vector<Punktelement> punkte = punktelemente_bestimmen();
  punkttypen_schreiben(a, punkte);
  ansysknoten_schreiben(a);
  if (a.modus == ANSYS_BEFEHLE) {
    elementbefehle_schreiben(a, formen, punkte);
    ansysrbe_schreiben(a);
    ungeschriebenes_melden({});
    schreiben(a, "/GOPR\nFINISH\n");
  } else {
    elementblock_schreiben(a, formen, punkte);
    ansysknotenundelementeset_schreiben(a);
    ansysrbe_schreiben(a);
    ansysrandbedingungen_schreiben(a, [&](int element) {
      std::vector<int> nummern;
      ansys_element_ausgeben(element, formen, nummern);
      return nummern;
    });
    schreiben(a, "/GO\nFINISH\n");
  }
  const bool geschrieben = datei_schliessen(a.datei);
  debug("Ende ANSYS-Datei schreiben");
  return geschrieben;
}

}  // namespace korvex
