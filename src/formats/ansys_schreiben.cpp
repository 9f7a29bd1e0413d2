#include <algorithm>
#include <charconv>
#include <cmath>
#include <span>

#include "formats/ansys.h"
#include "formats/ansys_ausgabe.h"
#include "model/element.h"
#include "model/knoten.h"
#include "model/material.h"
#include "model/property.h"
#include "model/protokoll.h"
#include "model/text.h"
#include "model/topologie.h"
#include "model/vektor.h"

namespace korvex {

void anfuegen(std::string& zeile, std::string_view text) { zeile += text; }

void anfuegen(std::string& zeile, int wert) { anfuegen(zeile, Ganz{wert, 0}); }

void anfuegen(std::string& zeile, float wert) { anfuegen(zeile, Reell{wert, 0}); }

namespace {

void rechts_anfuegen(std::string& zeile, const char* text, std::size_t laenge, int breite) {
  if (laenge < static_cast<std::size_t>(breite)) zeile.append(static_cast<std::size_t>(breite) - laenge, ' ');
  zeile.append(text, laenge);
}

}  // namespace

void anfuegen(std::string& zeile, Ganz wert) {
  char text[16];
  rechts_anfuegen(zeile, text, static_cast<std::size_t>(std::to_chars(text, text + sizeof text, wert.wert).ptr - text), wert.breite);
}

void anfuegen(std::string& zeile, Reell wert) {
  char text[recordpuffer];
  const int laenge = floatwert_genau_ausgeben(wert.wert, text);
  rechts_anfuegen(zeile, text, static_cast<std::size_t>(laenge), wert.breite);
}

void anfuegen(std::string& zeile, Ort wert) {
  char text[recordpuffer];
  rechts_anfuegen(zeile, text, static_cast<std::size_t>(exponentzahl_ausgeben(wert.wert, 12, text)), 20);
}

namespace {

// ---- Element types
//
// The elements of a property have its index as their type. Where linear and quadratic ones share a property, the latter
// have a type of their own behind those of all properties.

enum Elementform { LINEAR = 1, QUADRATISCH = 2, KEIN_TETRAEDER = 4 };
constexpr int gemischt = LINEAR | QUADRATISCH;

bool ist_quadratisch(int typ) { return elementgestalt(typ).knoten > elementgestalt(typ).ecken; }
bool ist_tetraeder(int typ) { return typ == 106 || typ == 107; }

std::vector<int> elementformen_bestimmen() {
  std::vector<int> formen(static_cast<std::size_t>(property_anzahl()) + 1);
  for (int e = 1; e <= element_anzahl(); ++e) {
    const int typ = elementtyp_lesen(e), property = elementproperty_lesen(e);
    if (property <= 0 || elementgestalt(typ).dimension == 0 || typ == 101) continue;
    formen[static_cast<std::size_t>(property)] |= (ist_quadratisch(typ) ? QUADRATISCH : LINEAR) | (ist_tetraeder(typ) ? 0 : KEIN_TETRAEDER);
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

bool ist_schale(int property) {
  return propertytyp_lesen(property) == PROPERTY_SCHALE || propertytyp_lesen(property) == PROPERTY_ALLGEMEINE_SCHALE;
}
bool ist_laminat(int property) { return ist_schale(property) && propertymaterial_lesen(property) < 0; }

int elementtypnummer(int property, int form, int ordnung) {
  if (propertytyp_lesen(property) == PROPERTY_BALKEN) return 188;
  if (propertytyp_lesen(property) == PROPERTY_SOLID) return solidtyp(form, ordnung);
  if (!ist_schale(property)) return 0;
  if (ist_laminat(property)) return ordnung == QUADRATISCH ? 281 : 181;  // only these have layers
  return ordnung == QUADRATISCH ? 93 : 63;
}

// Calls tat(type number, property, order) for every element type of the file.
template <class Tat>
void elementtypen_besuchen(const std::vector<int>& formen, Tat tat) {
  const int anzahl = property_anzahl();
  for (int p = 1; p <= anzahl; ++p)
    if (const int form = formen[static_cast<std::size_t>(p)]) tat(p, p, form & LINEAR ? LINEAR : QUADRATISCH);
  for (int p = 1; p <= anzahl; ++p)
    if ((formen[static_cast<std::size_t>(p)] & gemischt) == gemischt) tat(anzahl + p, p, QUADRATISCH);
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
    if (const int* e = materialwerte_lesen(m, MATERIAL_ELASTIZITAET); e && e[0] >= 4) {
      materialwert_schreiben(a, "EX", m, i2f(&e[2]));
      materialwert_schreiben(a, "NUXY", m, i2f(&e[e[1] == 1 ? 3 : 4]));
    }
    if (const int* dichte = materialwerte_lesen(m, MATERIAL_DICHTE)) materialwert_schreiben(a, "DENS", m, i2f(&dichte[2]));
    if (const int* dehnung = materialwerte_lesen(m, MATERIAL_AUSDEHNUNG)) materialwert_schreiben(a, "ALPX", m, i2f(&dehnung[2]));
  }
}

float schalendicke(int property) {
  const int* werte = ist_schale(property) && !ist_laminat(property) ? propertywerte_lesen(property) : nullptr;
  return werte && werte[0] > 0 ? i2f(&werte[1]) : 0;
}

void realwerte_schreiben(Ansysausgabe& a, const std::vector<int>& formen) {
  const int properties = property_anzahl();
  int anzahl = properties, letzter = 0;
  elementtypen_besuchen(formen, [&](int nummer, int p, int) {
    anzahl += nummer > properties;
    if (propertytyp_lesen(p) == PROPERTY_SOLID || ist_schale(p)) letzter = nummer;
  });
  if (!letzter) return;
  const auto zeile = [&](int nummer, int p) {
    schreiben(a, Ganz{nummer}, Ganz{6}, Reell{schalendicke(p)});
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
// against y.
void balkenquerschnitt_schreiben(Ansysausgabe& a, int nummer, const int* werte) {
  const auto w = [&](int i) { return Reell{i2f(&werte[i]), 12}; };
  if (werte[1] == 1) {
    schreiben(a, "SECTYPE,", Ganz{nummer}, ",BEAM,ASEC\nSECDATA,", w(2), ",", w(5), ",", Reell{0 - i2f(&werte[4]), 12}, ",", w(3),
              ",,", w(6), ", 0.0, 0.0, 0.8333, 0.8333\n");
  } else if (werte[1] == 2) {
    schreiben(a, "SECTYPE,", Ganz{nummer}, ",BEAM,CSOLID\nSECDATA,", w(2), ", 8\n");
  } else if (werte[1] == 3) {
    schreiben(a, "SECTYPE,", Ganz{nummer}, ",BEAM,CTUBE\nSECDATA,", Reell{i2f(&werte[2]) - i2f(&werte[3]), 12}, ",", w(2), ", 8\n");
  }
}

void laminat_schreiben(Ansysausgabe& a, int nummer, const int* werte) {
  schreiben(a, "SECTYPE,", Ganz{nummer}, ",SHELL\n");
  for (int i = 1; i + 3 <= werte[0]; i += 4)
    schreiben(a, "SECDATA,", i2f(&werte[i]), ",", werte[i + 2], ",", i2f(&werte[i + 3]), ",", werte[i + 1], "\n");
}

void ansysproperty_schreiben(Ansysausgabe& a, const std::vector<int>& formen) {
  elementtypen_besuchen(formen, [&](int nummer, int p, int ordnung) {
    const int typ = elementtypnummer(p, formen[static_cast<std::size_t>(p)], ordnung);
    if (!typ) return;
    schreiben(a, "ET,", nummer, ",", typ, "\n");
    if (typ == 188) schreiben(a, "KEYOPT, ", nummer, ", 2, 1\n");
    if (a.modus == ANSYS_BEFEHLE && ist_schale(p)) schreiben(a, "R,", nummer, ",", schalendicke(p), "\n");
  });
  if (a.modus == ANSYS_BEFEHLE) return;
  realwerte_schreiben(a, formen);
  elementtypen_besuchen(formen, [&](int nummer, int p, int) {
    const int* werte = propertywerte_lesen(p);
    if (!werte) return;
    if (propertytyp_lesen(p) == PROPERTY_BALKEN && werte[0] >= 5) balkenquerschnitt_schreiben(a, nummer, werte);
    if (ist_laminat(p)) laminat_schreiben(a, nummer, werte);
  });
}

// ---- Nodes

// The last three values of a beam section.
Vektor balkenrichtung(int element) {
  const int property = elementproperty_lesen(element);
  const int* werte = property > 0 && propertytyp_lesen(property) == PROPERTY_BALKEN ? propertywerte_lesen(property) : nullptr;
  return werte && werte[0] >= 5 ? vektor(reinterpret_cast<const float*>(werte + werte[0] - 2)) : Vektor{1, 2, 3};
}

//       K            K lies beside the middle of the beam, as far off as the beam is long, on the side to which the first
//       |            section axis points.
//   1---+---2
Vektor balken_zusatzknoten_bestimmen(int element) {
  const int* knoten = elementknoten_lesen(element);
  const Vektor p1 = vektor(knotenkoordinaten(knoten[1])), p2 = vektor(knotenkoordinaten(knoten[2]));
  const Vektor d = p2 - p1, n = -1 * kreuzprodukt(d, kreuzprodukt(d, balkenrichtung(element)));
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
    if (elementtyp_lesen(e) == 102) tat(e);
}

void ansysknoten_schreiben(Ansysausgabe& a) {
  if (a.modus == ANSYS_BEFEHLE) {
    for (int k = 1; k <= knoten_anzahl(); ++k) {
      const float* xyz = knotenkoordinaten(k);
      schreiben(a, "N,", knotennummer_lesen(k), ",", xyz[0], ",", xyz[1], ",", xyz[2], "\n");
    }
    return;
  }
  int balken = 0, nummer = maximale_knotennummer_bestimmen();
  balken_besuchen([&](int) { ++balken; });
  const int breite = spaltenbreite(nummer + balken);
  schreiben(a, "NBLOCK,6,SOLID,", Ganz{nummer + balken}, ",", Ganz{knoten_anzahl() + balken}, "\n(3i", breite, ",6e20.12)\n");
  for (int k = 1; k <= knoten_anzahl(); ++k) knotenzeile_schreiben(a, breite, knotennummer_lesen(k), vektor(knotenkoordinaten(k)));
  balken_besuchen([&](int e) { knotenzeile_schreiben(a, breite, ++nummer, balken_zusatzknoten_bestimmen(e)); });
  schreiben(a, "N,R5.3,LOC,       -1,\n");
}

// ---- Elements

// Where the nodes of an element stand in the list of ANSYS. Lower shapes are written as bricks with repeated nodes.
struct Knotenfolge {
  int typ;
  bool tetraeder;
  int anzahl;
  int folge[20];
} constexpr knotenfolgen[] = {
    {102, false, 2, {1, 2}},
    {103, false, 4, {1, 2, 3, 3}},
    {203, false, 4, {1, 2, 3, 3}},
    {191, false, 8, {1, 2, 3, 3, 4, 5, 3, 6}},
    {104, false, 4, {1, 2, 3, 4}},
    {204, false, 4, {1, 2, 3, 4}},
    {105, false, 8, {1, 2, 3, 4, 5, 6, 7, 8}},
    {106, true, 4, {1, 3, 2, 4}},
    {106, false, 8, {1, 3, 2, 2, 4, 4, 4, 4}},
    {107, true, 10, {1, 3, 2, 4, 7, 6, 5, 8, 10, 9}},
    {107, false, 20, {1, 3, 2, 2, 4, 4, 4, 4, 7, 6, 2, 5, 4, 4, 4, 4, 8, 10, 9, 9}},
    {109, false, 8, {4, 5, 6, 6, 1, 2, 3, 3}},
    {110, false, 20, {4, 5, 6, 6, 1, 2, 3, 3, 10, 11, 6, 12, 7, 8, 3, 9, 13, 14, 15, 15}},
    {112, false, 8, {5, 6, 7, 8, 1, 2, 3, 4}},
    {212, false, 8, {5, 6, 7, 8, 1, 2, 3, 4}},
    {113, false, 20, {5, 6, 7, 8, 1, 2, 3, 4, 13, 14, 15, 16, 9, 10, 11, 12, 17, 18, 19, 20}},
    {192, false, 8, {1, 4, 3, 2, 5, 5, 5, 5}},
    {193, false, 20, {1, 4, 3, 2, 5, 5, 5, 5, 9, 8, 7, 6, 5, 5, 5, 5, 10, 13, 12, 11}},
};

// The node numbers of an element in the order of ANSYS.
void ansys_element_ausgeben(int element, bool tetraeder, std::vector<int>& nummern) {
  const int* knoten = elementknoten_lesen(element);
  const int typ = elementtyp_lesen(element);
  const auto* folge = std::ranges::find_if(
      knotenfolgen, [=](const Knotenfolge& f) { return f.typ == typ && (f.tetraeder == tetraeder || !ist_tetraeder(typ)); });
  const int anzahl = folge == std::end(knotenfolgen) ? knoten[0] : folge->anzahl;
  nummern.clear();
  for (int i = 0; i < anzahl; ++i)
    nummern.push_back(knotennummer_lesen(knoten[folge == std::end(knotenfolgen) ? i + 1 : folge->folge[i]]));
}

struct Elementzeile {
  int breite, typ, material, nummer;
  std::vector<int> knoten;
};

// Type, real constants and section have the same number.
void elementblockzeile_schreiben(Ansysausgabe& a, const Elementzeile& e) {
  const int anzahl = static_cast<int>(e.knoten.size());
  for (int wert : {e.material, e.typ, e.typ, e.typ, 0, 0, 0, 0, anzahl, 0, e.nummer}) schreiben(a, Ganz{wert, e.breite});
  for (int i = 0; i < anzahl; ++i) schreiben(a, i == 8 ? "\n" : "", Ganz{e.knoten[static_cast<std::size_t>(i)], e.breite});
  schreiben(a, "\n");
}

void elementbefehl_schreiben(Ansysausgabe& a, const Elementzeile& e) {
  schreiben(a, "EN,", e.nummer);
  for (std::size_t i = 0; i < e.knoten.size(); ++i) schreiben(a, i == 8 ? "\nEMORE," : ",", e.knoten[i]);
  schreiben(a, "\n");
}

// A layered shell names the materials in its section: any one will do here.
int materialnummer(int property) {
  if (property <= 0) return 0;
  const int* werte = ist_laminat(property) ? propertywerte_lesen(property) : nullptr;
  return werte && werte[0] >= 4 ? werte[3] : std::max(propertymaterial_lesen(property), 0);
}

void elementliste_schreiben(Ansysausgabe& a, const std::vector<int>& formen, int breite) {
  Elementzeile zeile{breite, 0, 0, 0, {}};
  int zusatzknoten = maximale_knotennummer_bestimmen();
  const auto schreiben_mit_typ = [&](int e, int typ) {
    const int property = elementproperty_lesen(e), form = property > 0 ? formen[static_cast<std::size_t>(property)] : 0;
    const int ordnung = ist_quadratisch(elementtyp_lesen(e)) ? QUADRATISCH : LINEAR;
    if (a.modus == ANSYS_BEFEHLE && typ != zeile.typ)
      schreiben(a, "TYPE,", typ, "\nREAL,", typ, "\nMAT,", materialnummer(property), "\n");
    ansys_element_ausgeben(e, als_tetraeder(form, ordnung), zeile.knoten);
    if (a.modus == ANSYS_BLOECKE && elementtyp_lesen(e) == 102) zeile.knoten.push_back(++zusatzknoten);
    zeile.typ = typ;
    zeile.material = materialnummer(property);
    zeile.nummer = elementnummer_lesen(e);
    (a.modus == ANSYS_BLOECKE ? elementblockzeile_schreiben : elementbefehl_schreiben)(a, zeile);
  };
  const auto im_zweiten_durchgang = [&](int e) {
    const int property = elementproperty_lesen(e);
    return property > 0 && (formen[static_cast<std::size_t>(property)] & gemischt) == gemischt && ist_quadratisch(elementtyp_lesen(e));
  };
  for (int e = 1; e <= element_anzahl(); ++e)
    if (!im_zweiten_durchgang(e)) schreiben_mit_typ(e, elementproperty_lesen(e));
  for (int e = 1; e <= element_anzahl(); ++e)
    if (im_zweiten_durchgang(e)) schreiben_mit_typ(e, property_anzahl() + elementproperty_lesen(e));
}

void ansyselemente_schreiben(Ansysausgabe& a, const std::vector<int>& formen) {
  if (a.modus == ANSYS_BEFEHLE) return elementliste_schreiben(a, formen, 0);
  int groesste = 0;
  for (int e = 1; e <= element_anzahl(); ++e) groesste = std::max(groesste, elementnummer_lesen(e));
  const int breite = spaltenbreite(std::max(groesste, maximale_knotennummer_bestimmen() + element_anzahl()));
  schreiben(a, "EBLOCK,19,SOLID,", Ganz{groesste}, ",", Ganz{element_anzahl()}, "\n(19i", breite, ")\n");
  elementliste_schreiben(a, formen, breite);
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
  ansysknoten_schreiben(a);
  ansyselemente_schreiben(a, formen);
  if (a.modus == ANSYS_BLOECKE) ansysknotenundelementeset_schreiben(a);
  ansysrbe_schreiben(a);
  if (a.modus == ANSYS_BLOECKE) ansysrandbedingungen_schreiben(a);
  schreiben(a, a.modus == ANSYS_BLOECKE ? "/GO\nFINISH\n" : "/GOPR\nFINISH\n");
  const bool geschrieben = datei_schliessen(a.datei);
  debug("Ende ANSYS-Datei schreiben");
  return geschrieben;
}

}  // namespace korvex
