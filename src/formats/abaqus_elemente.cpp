#include "formats/abaqus_elemente.h"

#include <algorithm>
#include <array>
#include <vector>

#include "editing/elementbau.h"
#include "formats/abaqus_meldungen.h"
#include "formats/abaqus_namen.h"
#include "formats/abaqus_pyramiden.h"
#include "formats/abaqus_sets.h"
#include "formats/abaqus_token.h"
#include "mesh/elementmass.h"
#include "model/einstellungen.h"
#include "model/element.h"
#include "model/knoten.h"
#include "model/nummernkarte.h"
#include "model/property.h"
#include "model/protokoll.h"
#include "model/text.h"
#include "model/topologie.h"
#include "model/vektor.h"

namespace korvex {

namespace {

// Names of *ELEMENT, TYPE=. The first name of a type is the one that messages use.
struct Typname {
  std::string_view name;
  bool ganz;  // else a beginning: C3D20R is a C3D20
  int typ, knoten;
  bool mehrzeilig;          // a short line goes on in the next one
  bool geschrieben = true;  // the name that a written deck uses
};
// clang-format off
constexpr Typname typnamen[] = {
    {"T3D2", true, E_STAB, 2, false},          {"B31", true, E_BALKEN, 2, false},
    {"S3", true, E_DREIECK3, 3, false},            {"S3R", true, E_DREIECK3_REDUZIERT, 3, false},
    {"STRI65", true, E_DREIECK6, 6, false, false}, {"S4", true, E_VIERECK4, 4, false},
    {"S4R", true, E_VIERECK4_REDUZIERT, 4, false},           {"S6", true, E_DREIECK6, 6, false},
    {"S6R", true, E_DREIECK6, 6, false, false},    {"S8", true, E_VIERECK8, 8, true, false},
    {"S8R", true, E_VIERECK8, 8, true},            {"C3D4", false, E_TETRAEDER4, 4, false},
    {"C3D10", false, E_TETRAEDER10, 10, true},        {"C3D5", true, E_PYRAMIDE5, 5, false},
    {"C3D13", false, E_PYRAMIDE13, 13, true},        {"C3D6", false, E_KEIL6, 6, false},
    {"C3D15", false, E_KEIL15, 15, true},        {"C3D8", true, E_HEXAEDER8, 8, true},
    {"C3D8R", true, E_HEXAEDER8_REDUZIERT, 8, true},          {"C3D20", false, E_HEXAEDER20, 20, true},
    {"MASS", false, E_PUNKTMASSE, 1, false},
};
// clang-format on

const Typname* elementtyp_bestimmen(std::string_view text) {
  const std::string name = grossbuchstaben(text);
  for (const Typname& t : typnamen)
    if (t.ganz ? name == t.name : name.starts_with(t.name)) return &t;
  return nullptr;
}

bool ist_pyramide(int typ) { return typ == E_PYRAMIDE5 || typ == E_PYRAMIDE13; }
bool ist_volumen_oder_stab(int typ) { return typ == E_STAB || elementgestalt(typ).dimension == 3; }

struct Sectionart {
  int propertytyp;
  std::string_view name;
  bool (*passt)(int typ);
};
constexpr Sectionart sectionarten[] = {
    {PROPERTY_BALKEN, "BEAM SECTION", [](int typ) { return typ == E_BALKEN; }},
    {PROPERTY_SCHALE, "SHELL SECTION", ist_schale},
    {PROPERTY_ALLGEMEINE_SCHALE, "SHELL GENERAL SECTION", ist_schale},
    {PROPERTY_SOLID, "SOLID SECTION", ist_volumen_oder_stab},
    {PROPERTY_STAB, "SOLID SECTION", ist_volumen_oder_stab},
};

// Elements whose *ELEMENT line names no section wait for an element set that does.
constexpr int noch_keine_property = -1;

constexpr int elementkopf = 7;  // words of an element before its nodes

// An element while it is read, as element_schreiben wants it. A node is 0 where none was given and -1 where it does not
// exist.
enum Elementwort { TYP, NUMMER, PROPERTY, ANZAHL, KNOTENLISTE = ANZAHL, ERSTER_KNOTEN };
using Elementpuffer = std::array<int, ERSTER_KNOTEN + 20>;

// The section and type that hold for the lines of a block.
struct Elementblock {
  const Typname* typ;
  int property;
};

Elementblock elementblock_beginnen(const Deckzeile& zeile) {
  const auto [typname, elset] = parameter_einlesen(zeile, {"TYPE", "ELSET"});
  const bool im_fenster = prepost() != 0;  // a mesh gets its sections there
  Elementblock b = {nullptr, 0};
  if (typname) {
    b.typ = elementtyp_bestimmen(*typname);
    if (!b.typ) abaqus_fehler(30006, zeile, *typname);
  }
  if (elset) {
    b.property = abaqusnummer_bestimmen(DECK_PROPERTY, *elset);
    if (!b.property && !im_fenster) abaqus_fehler(30005, zeile, *elset);
  }
  std::string typtext, sectiontext;
  if (b.typ && kontrolle_ob_elementtyp_zur_property_passt(b.typ->typ, b.property, typtext, sectiontext))
    abaqus_fehler(30001, zeile, typtext, sectiontext);
  if (!elset && !im_fenster) abaqus_fehler(30002, zeile);
  if (!typname) abaqus_fehler(30003, zeile);
  if (!b.property) b.property = noch_keine_property;
  return b;
}

void feld_einlesen(Elementpuffer& e, int i, const Deckstelle& stelle, std::string_view feld) {
  if (i > e[ANZAHL]) return abaqus_fehler(30009, stelle, feld, std::to_string(e[NUMMER]));
  int nummer;
  decknummer_lesen(stelle, feld, &nummer);
  if (i == 0) {
    if (nummer <= 0) abaqus_fehler(30007, stelle, feld);
    e[NUMMER] = std::max(nummer, 0);
    return;
  }
  const int knoten = interne_knotennummer[nummer];
  if (!knoten) abaqus_fehler(30008, stelle, feld, std::to_string(e[NUMMER]));
  e[ERSTER_KNOTEN + i - 1] = knoten ? knoten : -1;
}

// Takes the line, and the next ones while nodes are missing.
void element_zusammenstellen(const Elementblock& b, Deckzeile& zeile, Elementpuffer& e) {
  e = {b.typ->typ, 0, b.property, b.typ->knoten};
  const Deckstelle stelle = zeile;
  int i = 0;
  do {
    for (std::string_view feld : zeile.felder) feld_einlesen(e, i++, stelle, feld);
  } while (b.typ->mehrzeilig && i <= b.typ->knoten && datenzeile_lesen(zeile));
}

// Faults that whole meshes have. What they mean is told once, behind all elements.
struct {
  bool rotationssymmetrisch, entartet;
} netzfehler;

// A flat element of an axisymmetric model is a brick or a wedge whose second face is the first one again.
bool ist_rotationssymmetrisch(const Elementpuffer& e) {
  const Elementgestalt& gestalt = elementgestalt(e[TYP]);
  const int *unten = &e[ERSTER_KNOTEN], *oben = unten + gestalt.ecken / 2;
  return gestalt.dimension == 3 && gestalt.ecken >= 6 && *unten > 0 && std::equal(unten, oben, oben);
}

// Every node given, existing and different from the others. Those that do not exist have been reported. The window takes elements
// that name a node twice, since there they can be mended: of bricks one hears only how, behind all elements.
bool knotenliste_pruefen(const Elementpuffer& e, const Deckstelle& stelle) {
  if (ist_rotationssymmetrisch(e)) {
    netzfehler.rotationssymmetrisch = true;
    return false;
  }
  const int* anfang = &e[ERSTER_KNOTEN];
  const int* ende = anfang + e[ANZAHL];
  if (std::find(anfang, ende, 0) != ende) abaqus_fehler(30010, stelle, e[NUMMER]);
  const bool quader = e[ANZAHL] == 8 && elementgestalt(e[TYP]).dimension == 3;
  bool gut = true;
  for (const int* k = anfang; k < ende; ++k) {
    const bool doppelt = *k > 0 && std::find(k + 1, ende, *k) != ende;
    if (doppelt && !(quader && prepost())) abaqus_fehler(30011, stelle, e[NUMMER], std::to_string(knotennummer_lesen(*k)));
    netzfehler.entartet |= doppelt && quader;
    gut = gut && *k > 0 && (!doppelt || prepost());
  }
  return gut;
}

std::vector<int> gewendete_tetraeder;  // ascending

// A tetrahedron that is inside out is turned; other faults of size and shape are reported and leave the element in.
void gestalt_pruefen(Elementpuffer& e, const Deckstelle& stelle) {
  const int typ = e[TYP];
  float volumen = elementvolumen_bestimmen(typ, &e[KNOTENLISTE]);
  if (typ == E_TETRAEDER4 && volumen < 0) {
    std::swap(e[ERSTER_KNOTEN + 1], e[ERSTER_KNOTEN + 2]);
    gewendete_tetraeder.push_back(element_anzahl() + 1);
    volumen = elementvolumen_bestimmen(typ, &e[KNOTENLISTE]);
  }
  if (prepost()) return;  // nobody would hear it
  if (!ist_pyramide(typ) && !(volumen > 0)) abaqus_fehler(30012, stelle, e[NUMMER], zahltext(volumen));

  constexpr int fehlernummern[] = {30013, 30014, 30015, 30016};
  Vektor ecken[8];
  const int eckenzahl = elementgestalt(typ).ecken;
  std::transform(&e[ERSTER_KNOTEN], &e[ERSTER_KNOTEN] + eckenzahl, ecken, knotenort);
  float masse[4];
  const int fehler = gestaltfehler(typ, {ecken, static_cast<std::size_t>(eckenzahl)}, masse);
  for (int i = 0; i < 4; ++i)
    if (fehler & 1 << i) abaqus_fehler(fehlernummern[i], stelle, e[NUMMER], zahltext(masse[i]));

  float parallel = 0;
  if (e[PROPERTY] > 0 && propertytyp_lesen(e[PROPERTY]) == PROPERTY_BALKEN)
    balken_orientierung_ueberprufen(typ, e[PROPERTY], &e[KNOTENLISTE], &parallel);
  if (parallel != 0) abaqus_fehler(30017, stelle, e[NUMMER]);
}

void elementblock_einlesen(int block) {
  Deckzeile zeile = keywordzeile(block);
  const Elementblock b = elementblock_beginnen(zeile);
  if (!b.typ) return;
  const bool teilen = ist_pyramide(b.typ->typ) && parameter_lesen(P_STAPELLAUF);
  saetze_erwarten(speicher[ELEMENTE], datenzeilen_anzahl(block), elementkopf + b.typ->knoten);
  while (datenzeile_lesen(zeile)) {
    const Deckstelle stelle = zeile;
    Elementpuffer e;
    element_zusammenstellen(b, zeile, e);
    if (!knotenliste_pruefen(e, stelle)) continue;
    gestalt_pruefen(e, stelle);
    if (teilen)
      pyramide_merken(e.data(), stelle.code);
    else
      element_markieren(element_schreiben(e.data()), stelle.code);
  }
}

void doppelte_nummern_melden(int erstes) {
  for (int e = erstes; e <= element_anzahl(); ++e) {
    const int nummer = elementnummer_lesen(e);
    if (nummer > 0 && interne_elementnummer[nummer] != e) abaqus_fehler(30018, {element_markieren(e, 0)}, nummer);
  }
}

// ---- Sections of elements whose *ELEMENT line names none

// A set that is called like a section gives it to its elements.
void section_zuweisen(int set, std::string_view name) {
  const int property = abaqusnummer_bestimmen(DECK_PROPERTY, name);
  if (!property) return;
  std::string typ, section;
  const int* elemente = elementsetelement_lesen(set);
  for (int i = 1; i <= elemente[0]; ++i) {
    const int e = elemente[i];
    if (elementproperty_lesen(e) == noch_keine_property &&
        !kontrolle_ob_elementtyp_zur_property_passt(elementtyp_lesen(e), property, typ, section))
      elementproperty_aendern(e, property);
  }
}

void zusatzproperties_zuweisen() {
  int typ = 0, property = 0;
  for (int e = 1; e <= element_anzahl(); ++e) {
    if (elementproperty_lesen(e) != noch_keine_property) continue;
    if (elementtyp_lesen(e) != typ) {
      typ = elementtyp_lesen(e);
      property = zusatzproperty_bestimmen(typ, 0);
    }
    elementproperty_aendern(e, property);
  }
}

// A solid section that only trusses use is a truss section.
void stabproperties_bestimmen() {
  enum { VON_STAEBEN = 2, VON_ANDEREN = 1 };
  for (int e = 1; e <= element_anzahl(); ++e) {
    const int typ = elementtyp_lesen(e), property = elementproperty_lesen(e);
    if (property <= 0) continue;
    if (typ == E_STAB) property_markieren(property, VON_STAEBEN);
    if (elementgestalt(typ).dimension == 3) property_markieren(property, VON_ANDEREN);
  }
  for (int p = 1; p <= property_anzahl(); ++p)
    if (property_markieren(p, 0) == VON_STAEBEN) propertytyp_schreiben(p, PROPERTY_STAB);
  marken_loeschen(speicher[PROPERTIES]);
}

}  // namespace

void abaquselement_einlesen() {
  const int erstes = element_anzahl() + 1;
  pyramiden_vergessen();
  gewendete_tetraeder.clear();
  netzfehler = {};
  for (int block : abaqusbloecke("*ELEMENT")) {
    elementblock_einlesen(block);
    abaqusblock_erledigt(block);
  }
  if (netzfehler.rotationssymmetrisch) abaqus_fehler(30019, {});
  if (netzfehler.entartet) abaqus_fehler(30020, {});
  pyramiden_zerlegen();
  elementnummern_anlegen(erstes);
  doppelte_nummern_melden(erstes);
  marken_loeschen(speicher[ELEMENTE]);
  debug("    " + std::to_string(element_anzahl() - erstes + 1) + " Elemente eingelesen");
}

std::string_view elementtyp_im_deck(int typ) {
  const auto* name = std::ranges::find_if(typnamen, [=](const Typname& t) { return t.typ == typ && t.geschrieben; });
  return name == std::end(typnamen) ? std::string_view() : name->name;
}

int seitenzahl_im_deck(int element) {
  return elementgestalt(erster_pyramidenteil(element) ? E_PYRAMIDE5 : elementtyp_lesen(element)).seiten;
}

std::vector<Elementflaeche> gespeicherte_seiten(int element, int seite) {
  if (erster_pyramidenteil(element)) return pyramidenseite(element, seite);
  constexpr int gewendet[] = {1, 4, 3, 2};  // with nodes 2 and 3 in each other's place
  const bool wenden = seite >= 1 && seite <= 4 && std::ranges::binary_search(gewendete_tetraeder, element);
  return {{element, wenden ? gewendet[seite - 1] : seite}};
}

void abaquselementset_einlesen() {
  const Setkeyword elset = {"*ELSET",
                            "ELSET",
                            DECK_ELEMENTSET,
                            speicher[ELEMENTSETS],
                            speicher[ELEMENTE],
                            interne_elementnummer,
                            40002,
                            naechster_pyramidenteil};
  abaqussets_einlesen(elset, section_zuweisen);
  zusatzproperties_zuweisen();
  stabproperties_bestimmen();
}

int kontrolle_ob_elementtyp_zur_property_passt(int typ, int property, std::string& typname, std::string& sectionname) {
  if (typ == 0 || property == 0) return 0;
  const int propertytyp = propertytyp_lesen(property);
  const auto* section = std::find_if(std::begin(sectionarten), std::end(sectionarten),
                                     [&](const Sectionart& s) { return s.propertytyp == propertytyp; });
  if (section == std::end(sectionarten) || section->passt(typ)) return 0;
  const auto* name = std::find_if(std::begin(typnamen), std::end(typnamen), [&](const Typname& t) { return t.typ == typ; });
  typname = name == std::end(typnamen) || typ == E_PUNKTMASSE ? "" : name->name;
  sectionname = section->name;
  return 1;
}

}  // namespace korvex
