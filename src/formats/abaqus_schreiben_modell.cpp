/*
 * Writes the blocks that describe the model itself, from heading, nodes and elements to contacts,
 * optimisation and inertia relief. Most public functions take the entries that im_deck or
 * bedingungen_im_deck picks from a store and add keyword lines, parameters and data lines for each
 * to the Deckausgabe, which is all that they share. Blocks refer to each other by the names that
 * deckname gives: *ELEMENT collects its elements under the name of their property, and the section
 * line takes that name as its ELSET. Nodes and elements go out with their own numbers, not with
 * their index in the store.
 */
#include "formats/abaqus_schreiben_modell.h"

#include <algorithm>
#include <cmath>
#include <unordered_map>
#include <utility>

#include "formats/abaqus_elemente.h"
#include "formats/abaqus_material.h"
#include "formats/abaqus_woerter.h"
#include "mesh/flaechengewichte.h"
#include "mesh/rbe3.h"
#include "model/einstellungen.h"
#include "model/element.h"
#include "model/knoten.h"
#include "model/koordinatensystem.h"
#include "model/material.h"
#include "model/mpc.h"
#include "model/property.h"
#include "model/randbedingung.h"
#include "model/sets.h"
#include "model/topologie.h"
#include "model/verweise.h"

namespace korvex {

namespace {

constexpr int nummern_je_zeile = 7, terme_je_zeile = 4, namen_je_zeile = 4;

// ---- *ELEMENT

// Elements of one type and section, in the order in which the first of each stands in the store.
struct Elementgruppe {
  int typ, property;
  std::vector<int> elemente = {};
};

std::vector<Elementgruppe> elementgruppen_bestimmen() {
  std::vector<Elementgruppe> gruppen;
  // Maps a key to a position in gruppen and not to a pointer, since push_back may move the groups.
  std::unordered_map<long long, std::size_t> nummern;
  for (const int e : im_deck(ELEMENTE)) {
    const int typ = elementtyp_lesen(e), property = elementproperty_lesen(e);
    // Property 12 and type 5 give the key 12005, which is unique as long as types stay between 0
    // and 999. The LL keeps the product from overflowing an int. For a new key the stored value is
    // the place that push_back fills next.
    const auto [gruppe, neu] = nummern.try_emplace(1000LL * property + typ, gruppen.size());
    if (neu) gruppen.push_back({typ, property});
    gruppen[gruppe->second].elemente.push_back(e);
  }
  return gruppen;
}

// Six nodes in the first line, the others in the second.
void elementzeilen_schreiben(Deckausgabe& d, int element) {
  const int* knoten = elementknoten_lesen(element);
  datenzeile(d, Nummer{elementnummer_lesen(element)});
  for (int i = 1; i <= knoten[0]; ++i) {
    if (i == nummern_je_zeile) {
      // The comma at the end says that the element goes on in the next line, so it must be added
      // before that line is begun. With ten nodes, the first six follow the element number and the
      // other four stand below.
      d.zeile += ',';
      zeile_beginnen(d);
    }
    feld(d, Nummer{knotennummer_lesen(knoten[i])});
  }
}

// ---- *COUPLING

constexpr struct {
  int typ;
  std::string_view keyword;
} kopplungsarten[] = {
    {MPC_RBE2, "*KINEMATIC"}, {MPC_RBE3, "*DISTRIBUTING"}, {MPC_TRANSLATION, "*TRANSLATION"}, {MPC_ROTATION, "*ROTATION"}};

void coupling_schreiben(Deckausgabe& d, int mpc, std::string_view art, const Knotenelemente& netz) {
  char name[recordpuffer], surface[recordpuffer];
  mpcnamen_lesen(mpc, name, surface);
  // Word 1 is the reference node. The coupled nodes begin at word 3, each with its weight as float
  // bits behind it.
  const int* paare = mpcknoten_lesen(mpc);
  keyword(d, "*COUPLING");
  parameter(d, "REF NODE", knotennummer_lesen(paare[1]));
  parameter(d, "CONSTRAINT NAME", name);
  parameter(d, "SURFACE NAME", surface);
  const bool mit_achse = mpctyp_lesen(mpc) == MPC_TRANSLATION || mpctyp_lesen(mpc) == MPC_ROTATION;
  // An axis of 0 stands for none and gives no parameter.
  if (mit_achse && mpcachse_lesen(mpc)) parameter(d, "AXIS", mpcachse_lesen(mpc));

  keyword(d, art);
  for (const auto& [erster, letzter] : gradbereiche(mpcfreiheitsgrad_lesen(mpc), 6))
    datenzeile(d, Nummer{erster}, Nummer{letzter});

  keyword(d, "*SURFACE");
  parameter(d, "NAME", surface);
  parameter(d, "TYPE", "NODE");
  bool mit_gewichten = !flaechengewichte_wiederzufinden(mpc, netz);  // and a deck has none below 0
  // One weight below 0 drops the weights of the whole surface: 0.5, 0.75 and -0.25 give three
  // lines with only a node. Where ist_naht holds, the sign doesn't count. All lines of a surface
  // thus have the same form.
  for (int i = 3; i < paare[0]; i += 2) mit_gewichten &= integer2float(paare[i + 1]) >= 0 || ist_naht(mpc);
  for (int i = 3; i < paare[0]; i += 2) {
    const Nummer knoten{knotennummer_lesen(paare[i])};
    mit_gewichten ? datenzeile(d, knoten, integer2float(paare[i + 1])) : datenzeile(d, knoten);
  }
}

// ---- Sections

void sectionkopf_schreiben(Deckausgabe& d, std::string_view name, int property) {
  keyword(d, name);
  parameter(d, "ELSET", deckname(d, DECK_PROPERTY, property));
  const int material = propertymaterial_lesen(property);
  // A section without a material has 0 here, and schale_schreiben takes a negative value as the
  // mark of a layered shell; neither can be named.
  if (material > 0) parameter(d, "MATERIAL", deckname(d, DECK_MATERIAL, material));
}

void orientierung_schreiben(Deckausgabe& d, int property) {
  if (const int system = propertykoordinatensystem_lesen(property))
    parameter(d, "ORIENTATION", deckname(d, DECK_KOORDINATENSYSTEM, system));
}

std::span<const int> propertywerte(int property) {
  const int* werte = propertywerte_lesen(property);
  // A property without values gives an empty span, so that callers can loop or ask for the size
  // without a test for null.
  return werte ? zaehlinhalt(werte) : std::span<const int>();
}

void balken_schreiben(Deckausgabe& d, int property) {
  sectionkopf_schreiben(d, "*BEAM SECTION", property);
  const Querschnitt q = querschnitt_lesen(property);
  // Without a kind of cross-section only the keyword line with its set and material is written.
  if (!q.art) return;
  parameter(d, "SECTION", wort_der_zahl(querschnittsnamen, q.art));
  zahlenzeile(d, q.werte);
  float richtung[3];
  ablegen(q.orientierung, richtung);
  zahlenzeile(d, richtung);
}

// The same fibre at an angle that decks may name, from -90 to 90 degrees.
float faserwinkel(float winkel) { return std::abs(winkel) <= 90 ? winkel : std::remainder(winkel, 180.f); }

void schale_schreiben(Deckausgabe& d, int property) {
  const bool allgemein = propertytyp_lesen(property) == PROPERTY_ALLGEMEINE_SCHALE;
  // The sign of the material decides the layout: below 0 the materials come from the layers, and
  // the property's own values aren't written.
  const bool geschichtet = propertymaterial_lesen(property) < 0;
  sectionkopf_schreiben(d, allgemein ? "*SHELL GENERAL SECTION" : "*SHELL SECTION", property);
  if (geschichtet) feld(d, "COMPOSITE");
  orientierung_schreiben(d, property);
  const std::span<const int> werte = propertywerte(property);
  if (!geschichtet && !werte.empty()) datenzeile(d, integer2float(werte[0]));
  // The second word is a plain integer, unlike the first, which holds float bits. It joins the
  // same data line, and *SHELL GENERAL SECTION goes without it.
  if (!geschichtet && !allgemein && werte.size() > 1) feld(d, werte[1]);
  for (const Laminatlage& l : lagen_lesen(property)) {
    datenzeile(d, l.dicke, l.punkte);
    feld(d, deckname(d, DECK_MATERIAL, l.material));
    // A layer at 135 degrees is written as -45 and one at 200 as 20, while 60 stays.
    feld(d, faserwinkel(l.winkel));
  }
}

// One bit means both: without a rotating frame it is a truss that takes no tension.
bool rotiert(int property) {
  const bool gekennzeichnet = propertyphysik_lesen(property) & PHYSIK_ROTIERT;
  // solid_schreiben and sectionrotation_schreiben both ask here, so a property gets either
  // COMPRESSION or a place below *SECTION ROTATION, but not both.
  return gekennzeichnet && parameter_lesen(P_ROTATION) && propertytyp_lesen(property) == PROPERTY_SOLID;
}

// Solids, and trusses with their cross-section.
void solid_schreiben(Deckausgabe& d, int property) {
  const int physik = propertyphysik_lesen(property);
  sectionkopf_schreiben(d, "*SOLID SECTION", property);
  if (physik & PHYSIK_NUR_DRUCK && !rotiert(property)) feld(d, "COMPRESSION");
  if (physik & PHYSIK_ALS_SCHALE) feld(d, "INTERNAL SHELL");
  orientierung_schreiben(d, property);
  for (const int wert : propertywerte(property)) datenzeile(d, integer2float(wert));
}

void masse_schreiben(Deckausgabe& d, int property) {
  sectionkopf_schreiben(d, "*MASS", property);
  for (const int wert : propertywerte(property)) datenzeile(d, integer2float(wert));
}

// Shells of both kinds share a writer, as do solids and trusses. A property whose type has no row
// here gets no section line, and nothing reports it.
constexpr struct {
  int typ;
  void (*schreiben)(Deckausgabe& d, int property);
} sectionarten[] = {{PROPERTY_BALKEN, balken_schreiben}, {PROPERTY_SCHALE, schale_schreiben},
                    {PROPERTY_SOLID, solid_schreiben},   {PROPERTY_ALLGEMEINE_SCHALE, schale_schreiben},
                    {PROPERTY_STAB, solid_schreiben},    {PROPERTY_MASSE, masse_schreiben}};

// Structure alone is what a section has without being named here. Names in a row share a keyword line.
void sectionphysik_schreiben(Deckausgabe& d, const std::vector<int>& properties) {
  // The physics of the keyword line that is still open for more names; 0 means that the next name
  // needs a new one.
  int aktuell = 0;
  for (const int p : properties) {
    int offen = propertyphysik_lesen(p) == PHYSIK_STRUKTUR ? 0 : propertyphysik_lesen(p) & alle_physiken;
    if (!offen) aktuell = 0;
    for (const auto& [name, physik] : physiknamen) {
      // A name is taken only if all of its bits are still open, and it uses them up. So 5 with
      // names for 1 and 4 is listed under both. Where names share bits, the one that stands first
      // in physiknamen wins.
      if ((offen & physik) != physik) continue;
      offen -= physik;
      // The exchange stores the new physics in the test itself. Two properties in a row with the
      // same single name share a line, but one with two names switches twice, so the next begins
      // anew.
      if (std::exchange(aktuell, physik) != physik) {
        keyword(d, "*SECTION PHYSICS");
        parameter(d, "TYPE", name);
        zeile_beginnen(d);
      }
      listenfeld(d, namen_je_zeile, deckname(d, DECK_PROPERTY, p));
    }
  }
}

void sectionrotation_schreiben(Deckausgabe& d, const std::vector<int>& properties) {
  int achse, amplitude;
  float drehzahl;
  rotierendes_koordinatensystem(&achse, &amplitude, &drehzahl);
  // Without an axis there is no rotating frame, and the block stays out.
  if (!achse) return;
  keyword(d, "*SECTION ROTATION");
  parameter(d, "AXIS", achse);
  parameter(d, "OMEGA", drehzahl);
  if (amplitude) parameter(d, "AMPLITUDE", deckname(d, DECK_AMPLITUDE, amplitude));
  zeile_beginnen(d);
  for (const int p : properties)
    if (rotiert(p)) listenfeld(d, namen_je_zeile, deckname(d, DECK_PROPERTY, p));
}

// ---- Materials

// A row without a temperature holds for every one; behind the first row only those of *PLASTIC may leave it out.
void materialtabelle_schreiben(Deckausgabe& d, const Materialtabelle& t) {
  constexpr int werte_je_zeile = 8;
  const bool fliesskurve = t.keyword == "*PLASTIC";
  keyword(d, t.keyword);
  // Equal texts mean that the law is a bare word without "=", and two empty ones add nothing to
  // the keyword line.
  if (t.gesetz != t.parameter)
    parameter(d, t.parameter, t.gesetz);
  else if (!t.gesetz.empty())
    feld(d, t.gesetz);
  // Rows begin at word 2, and werte[0] counts the words behind itself. With 7 words and a width of
  // 3 there are rows at 2 and 5; with 6 words the second isn't complete and is left out.
  for (int i = 2; i + t.breite <= t.werte[0] + 1; i += t.breite) {
    const std::span<const float> reihe = gleitwoerter(t.werte + i, t.breite);
    // The temperature is the last value of a row. Anything less than 0.01 above the marker counts
    // as none, so the test doesn't hang on an exact float.
    const bool ohne_temperatur = (i == 2 || fliesskurve) && reihe.back() < keine_temperatur + 0.01f;
    zeile_beginnen(d);
    // The bool counts as 1 in the subtraction: a row of three values without a temperature gives
    // two.
    for (const float wert : reihe.first(reihe.size() - ohne_temperatur)) listenfeld(d, werte_je_zeile, wert);
  }
}

// ---- Contacts and optimisation

// A contact of a batch run keeps its pairs where others have their name.
void kontakt_schreiben(Deckausgabe& d, const int* r, int nummer) {
  // The length is asked before word 5 is read, so that a short record isn't taken for one with a
  // name.
  const bool mit_namen = !parameter_lesen(P_STAPELLAUF) && r[0] > 5 && r[5] == 0;
  keyword(d, "*CONTACT");
  // The number counts all contacts that are written, those with names too: if the first has a name
  // and the second none, the second becomes KONTAKT2.
  parameter(d, "NAME", mit_namen ? std::string(packtext(r + KONTAKT_NAME)) : "KONTAKT" + std::to_string(nummer));
  // The option word depends on the type: a friction value in float bits for R_KONTAKT, but a plain
  // flag for small sliding. The type must be tested before the word is read.
  if (r[1] == R_KONTAKT && integer2float(r[KONTAKT_OPTION]) != 0) parameter(d, "FRICTION", integer2float(r[KONTAKT_OPTION]));
  if (r[1] == R_KONTAKT_KLEINES_GLEITEN) feld(d, "SMALL SLIDING");
  if (r[1] == R_KONTAKT_KLEINES_GLEITEN && r[KONTAKT_OPTION]) feld(d, "INITIAL OPEN");
  if (r[1] == R_KONTAKT_GESCHLOSSEN) feld(d, "CLOSED SMALL SLIDING");
  if (r[1] == R_KONTAKT_FEST) feld(d, "FIXED");
  datenzeile(d, deckname(d, DECK_KNOTENSET, r[2]), deckname(d, DECK_KNOTENSET, r[3]));
}

// {8, 801, iterations, filling, property, casting direction, set of fixed elements}
void topologieoptimierung_schreiben(Deckausgabe& d, const int* r) {
  keyword(d, "*TOPOLOGY OPTIMIZATION");
  parameter(d, "ITERATION", r[2]);
  parameter(d, "FILLING", integer2float(r[3]));
  parameter(d, "SECTION", deckname(d, DECK_PROPERTY, r[4]));
  std::string richtung;
  for (const float x : gleitwoerter(r + 5, 3)) {
    if (!richtung.empty()) richtung += ' ';
    text_anfuegen(richtung, x);
  }
  // The comparison is one of text, so it relies on text_anfuegen writing 0 as "0.0". Whoever
  // changes that number format must change this line too, or a direction of zeros would appear in
  // the deck.
  if (richtung != "0.0 0.0 0.0") parameter(d, "CASTING DIRECTION", richtung);
  if (r[8]) parameter(d, "FIXED", deckname(d, DECK_ELEMENTSET, r[8]));
}

void radiusoptimierung_schreiben(Deckausgabe& d, const int* r) {
  keyword(d, "*RADIUS OPTIMIZATION");
  parameter(d, "ITERATION", r[2]);
  // The property is word 3 here, where a topology record has its filling; there it is word 4.
  parameter(d, "SECTION", deckname(d, DECK_PROPERTY, r[3]));
}

}  // namespace

void abaqusheader_schreiben(Deckausgabe& d) {
  trennlinien(d);
  keyword(d, "*HEADING");
}

void abaqusknoten_schreiben(Deckausgabe& d) {
  const std::vector<int> knoten = abschnitt_beginnen(d, im_deck(KNOTEN));
  if (!knoten.empty()) keyword(d, "*NODE, NSET=ALL");
  for (const int k : knoten) {
    const float* x = knotenkoordinaten(k);
    datenzeile(d, Nummer{knotennummer_lesen(k)}, Koordinate{x[0]}, Koordinate{x[1]}, Koordinate{x[2]});
  }
}

void abaqusknotenset_schreiben(Deckausgabe& d) {
  for (const int set : abschnitt_beginnen(d, im_deck(KNOTENSETS))) {
    // The keyword line comes before the nodes are sorted out, so a set with none of its nodes in
    // the deck still appears under its name.
    keyword(d, "*NSET");
    parameter(d, "NSET", deckname(d, DECK_KNOTENSET, set));
    zeile_beginnen(d);
    for (const int k : zaehlinhalt(knotensetknoten_lesen(set)))
      if (im_deck(KNOTEN, k)) listenfeld(d, nummern_je_zeile, Nummer{knotennummer_lesen(k)});
  }
}

void abaquselement_schreiben(Deckausgabe& d) {
  // This asks for the whole store and not for the marked part, so the separator may stand without
  // any element below it.
  if (element_anzahl()) trennlinien(d);
  for (const Elementgruppe& gruppe : elementgruppen_bestimmen()) {
    keyword(d, "*ELEMENT");
    parameter(d, "ELSET", deckname(d, DECK_PROPERTY, gruppe.property));
    // A type that has no word in the deck is left out, and the elements are written without it.
    if (const std::string_view typ = elementtyp_im_deck(gruppe.typ); !typ.empty()) parameter(d, "TYPE", typ);
    for (const int element : gruppe.elemente) elementzeilen_schreiben(d, element);
  }
}

void abaquselementset_schreiben(Deckausgabe& d) {
  for (const int set : abschnitt_beginnen(d, im_deck(ELEMENTSETS))) {
    keyword(d, "*ELSET");
    parameter(d, "ELSET", deckname(d, DECK_ELEMENTSET, set));
    zeile_beginnen(d);
    for (const int e : zaehlinhalt(elementsetelement_lesen(set)))
      if (im_deck(ELEMENTE, e)) listenfeld(d, nummern_je_zeile, elementnummer_lesen(e));
  }
}

// A constraint without degrees of freedom stays out: the reader would couple all six.
void abaquscoupling_schreiben(Deckausgabe& d) {
  // Built once for all couplings, since each of them needs the same table to tell whether its
  // weights can be found again.
  const Knotenelemente netz = knotenelemente_bestimmen();
  for (const int mpc : abschnitt_beginnen(d, im_deck(MPCS)))
    for (const auto& [typ, art] : kopplungsarten)
      if (typ == mpctyp_lesen(mpc) && mpcfreiheitsgrad_lesen(mpc)) coupling_schreiben(d, mpc, art, netz);
}

// The number of terms, then each as node, degree of freedom and coefficient.
void abaqusequation_schreiben(Deckausgabe& d) {
  const std::vector<int> gleichungen = bedingungen_im_deck({R_GLEICHUNG});
  if (!gleichungen.empty()) keyword(d, "*EQUATION");
  for (const int i : gleichungen) {
    const int* r = randbedingungen_lesen(i);
    // The record is {n, type, terms of three words}. With n = 7 there are (7 - 1) / 3 = 2 terms,
    // at words 2 and 5.
    datenzeile(d, Nummer{(r[0] - 1) / 3});
    zeile_beginnen(d);
    for (int term = 2; term < r[0]; term += 3) {
      // Only the first field of a term asks whether the line is full, at 12 fields or four terms.
      // The other two follow by feld, so a term isn't torn apart.
      listenfeld(d, 3 * terme_je_zeile, Nummer{knotennummer_lesen(r[term])});
      feld(d, Nummer{r[term + 1], 2});
      feld(d, integer2float(r[term + 2]));
    }
  }
}

// What an extruded skin leaves behind has neither elements nor a material: a run would refuse it.
void abaqussection_schreiben(Deckausgabe& d) {
  if (property_anzahl()) trennlinien(d);
  std::vector<int> properties = im_deck(PROPERTIES);
  const std::vector<bool> benannt = benannte_saetze(PROPERTIES);
  // A property without a material stays if benannte_saetze marks it, since other records still
  // name it. The shortened list also serves the physics and the rotation below, so neither lists a
  // section that was dropped here.
  std::erase_if(properties, [&](int p) { return property_ohne_material(p) && !benannt[p]; });
  for (const int p : properties)
    for (const auto& [typ, schreiben] : sectionarten)
      if (typ == propertytyp_lesen(p)) schreiben(d, p);

  const auto nur_struktur = [](int p) { return (propertyphysik_lesen(p) & alle_physiken) == PHYSIK_STRUKTUR; };
  // A single property with other physics is enough to call the writer for all; it then passes over
  // those with structure alone by itself.
  if (!std::ranges::all_of(properties, nur_struktur)) sectionphysik_schreiben(d, properties);
  sectionrotation_schreiben(d, properties);
}

void abaqusmaterial_schreiben(Deckausgabe& d) {
  for (const int material : abschnitt_beginnen(d, im_deck(MATERIALIEN))) {
    keyword(d, "*MATERIAL");
    parameter(d, "NAME", deckname(d, DECK_MATERIAL, material));
    for (const Materialtabelle& t : materialtabellen(material)) materialtabelle_schreiben(d, t);
  }
}

// Six values, and the origin where there is one.
void abaqusorientation_schreiben(Deckausgabe& d) {
  for (const int system : abschnitt_beginnen(d, im_deck(KOORDINATENSYSTEME))) {
    const std::span<const float> werte(koordinatensystemachsen_lesen(system), 9);
    // The last three of the nine floats are the origin. One at 0, 0, 0 is left out, and the line
    // ends after the six values of the axes.
    const bool mit_ursprung = std::ranges::any_of(werte.last(3), [](float x) { return x != 0; });
    keyword(d, "*ORIENTATION");
    parameter(d, "NAME", deckname(d, DECK_KOORDINATENSYSTEM, system));
    zahlenzeile(d, werte.first(mit_ursprung ? 9 : 6));
  }
}

void abaquskontakt_schreiben(Deckausgabe& d) {
  const auto kontakte = bedingungen_im_deck({R_KONTAKT, R_KONTAKT_KLEINES_GLEITEN, R_KONTAKT_GESCHLOSSEN, R_KONTAKT_FEST});
  // One counter runs over all four kinds, so that contacts without a name of their own get
  // different ones.
  int nummer = 0;
  for (const int i : abschnitt_beginnen(d, kontakte)) kontakt_schreiben(d, randbedingungen_lesen(i), ++nummer);
}

void abaqusoptimierung_schreiben(Deckausgabe& d) {
  for (const int i : abschnitt_beginnen(d, bedingungen_im_deck({R_TOPOLOGIEOPTIMIERUNG, R_RADIUSOPTIMIERUNG}))) {
    // The list holds just these two kinds, so whatever isn't a topology optimisation is written as
    // a radius optimisation. A third kind in the list would need a branch of its own.
    const int* r = randbedingungen_lesen(i);
    (r[1] == R_TOPOLOGIEOPTIMIERUNG ? topologieoptimierung_schreiben : radiusoptimierung_schreiben)(d, r);
  }
}

// The released degrees of freedom, then the reference point where one is given.
void abaqusinertiarelief_schreiben(Deckausgabe& d) {
  // The setting is the index of the record itself, and 0 means that the run has no inertia relief.
  if (!parameter_lesen(P_INERTIARELIEF)) return;
  const int* r = randbedingungen_lesen(parameter_lesen(P_INERTIARELIEF));
  trennlinien(d);
  keyword(d, "*INERTIA RELIEF");
  const std::vector<Gradbereich> bereiche = gradbereiche(r[2], 6);
  if (bereiche.empty()) return;  // the point would be read in their place
  zeile_beginnen(d);
  // Ranges are spelled out, unlike under *BOUNDARY: 1 to 3 gives the fields 1, 2, 3.
  for (const auto& [erster, letzter] : bereiche)
    for (int grad = erster; grad <= letzter; ++grad) feld(d, grad);
  // A coordinate that isn't given has the word -1. It is compared as an integer because these bits
  // are no number as a float and would equal nothing. A point at 0, 0, 0 therefore counts as given
  // and is written.
  const bool mit_punkt = std::any_of(r + 3, r + 6, [](int wort) { return wort != -1; });
  if (mit_punkt) zahlenzeile(d, gleitwoerter(r + 3, 3));
}

}  // namespace korvex
