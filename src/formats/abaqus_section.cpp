/*
 * Turns section and mass blocks into properties with a material and a list of value words, then
 * gives the properties their physics. abaqussection_einlesen first reads the blocks in
 * sectionkeywords, each creating one property named after its element set, and after that the
 * physics and rotation blocks, which look those properties up by name. Faults are reported and
 * reading goes on with defaults or 0, so one pass shows as many as it can. section_verfeinerung
 * checks the fluid bit and therefore has to be called after abaqussection_einlesen.
 */
#include "formats/abaqus_section.h"

#include <algorithm>
#include <cmath>
#include <span>
#include <string>
#include <vector>

#include "formats/abaqus_meldungen.h"
#include "formats/abaqus_namen.h"
#include "formats/abaqus_token.h"
#include "formats/abaqus_woerter.h"
#include "model/einstellungen.h"
#include "model/koordinatensystem.h"
#include "model/property.h"
#include "model/text.h"

namespace korvex {

namespace {

constexpr int composite = -1;  // in place of a material: every layer has its own

using Parameterwert = std::optional<std::string_view>;

// What the section readers say about the same faults, each in its own words.
struct Meldungen {
  // A 0 stands where the reader has no such case: beams and masses read no orientation, and masses
  // no material.
  int kein_elset, kein_material, material_fehlt, orientierung_fehlt;
};
constexpr Meldungen balkenmeldungen = {50101, 50102, 50105, 0};
constexpr Meldungen schalenmeldungen = {50201, 50202, 50206, 50213};
constexpr Meldungen volumenmeldungen = {50301, 50302, 50305, 50308};
constexpr Meldungen massenmeldungen = {50401, 0, 0, 0};

std::string propertyname_bestimmen(const Parameterwert& elset, const Meldungen& m, const Deckstelle& stelle) {
  // The element set gives the property its name. Without one the name stays empty and the caller
  // goes on, so later faults in the block are still found.
  if (!elset) abaqus_fehler(m.kein_elset, stelle);
  const std::string name(elset.value_or(""));
  if (elset && abaqusname_vergeben(DECK_PROPERTY, name)) abaqus_fehler(SECTION_DOPPELT, stelle, name);
  return name;
}

int material_bestimmen(std::string_view name, int fehler, const Deckstelle& stelle) {
  const int material = abaqusnummer_bestimmen(DECK_MATERIAL, name);
  if (!material) abaqus_fehler(fehler, stelle, name);
  return material;
}

int material_bestimmen(const Parameterwert& name, const Meldungen& m, const Deckstelle& stelle) {
  // A missing parameter and a name that leads nowhere have different messages. Both give 0, and
  // the callers store that as the material.
  if (name) return material_bestimmen(*name, m.material_fehlt, stelle);
  abaqus_fehler(m.kein_material, stelle);
  return 0;
}

void orientierung_einlesen(int property, const Parameterwert& name, const Meldungen& m, const Deckstelle& stelle) {
  if (!name) return;
  int system = abaqusnummer_bestimmen(DECK_KOORDINATENSYSTEM, *name, stelle);
  if (!system) system = koordinatensystemnummer_bestimmen(*name);  // a name may be cut short
  // Reported, but the 0 is still written to the property below.
  if (!system) abaqus_fehler(m.orientierung_fehlt, stelle, *name);
  propertykoordinatensystem_schreiben(property, system);
}

// Reads up to n values of a line; what stands behind them is not needed.
void werte_einlesen(const Deckzeile& zeile, std::size_t n, float* werte) {
  for (std::size_t i = 0; i < zeile.felder.size(); ++i) {
    // With n = 0 nothing is stored and werte may be null; the section readers use that to have the
    // fields of surplus lines reported.
    if (i < n)
      deckzahl_lesen(zeile, zeile.felder[i], &werte[i]);
    else
      abaqus_fehler(-1, zeile, zeile.felder[i]);
  }
}

void werte_anhaengen(std::vector<int>& feld, const float* werte, std::size_t n) {
  for (std::size_t i = 0; i < n; ++i) feld.push_back(float2integer(werte[i]));
}

void propertywerte_anhaengen(std::vector<int>& feld) {
  // The first word holds the number of words behind it, so callers reserve it with a 0: two
  // composite layers of 4 words make 9 entries and give 8. propertywerte_schreiben gets no
  // property number, so keep this call behind its own property_schreiben and in front of the next
  // one.
  feld[0] = static_cast<int>(feld.size()) - 1;
  propertywerte_schreiben(feld.data());
}

// ---- *BEAM SECTION

void allgemein_pruefen(const float* w, const Deckstelle& stelle) {  // A, I11, I12, I22, J
  groesser_null(w[0], 50107, stelle);
  groesser_null(w[1], 50108, stelle);
  // I12 squared may reach I11 times I22 but not pass it: the values 1, 2, 1 fail with 4 > 1, while
  // 1, 1, 1 pass.
  if (w[2] * w[2] > w[1] * w[3]) abaqus_fehler(50109, stelle, w[2]);
  groesser_null(w[3], 50108, stelle);
  groesser_null(w[4], 50110, stelle);
}
void kreis_pruefen(const float* w, const Deckstelle& stelle) { groesser_null(w[0], 50111, stelle); }
void rohr_pruefen(const float* w, const Deckstelle& stelle) {  // radius, wall thickness
  groesser_null(w[0], 50111, stelle);
  groesser_null(w[1], 50113, stelle);
  // A wall as thick as the radius is refused too: radius 1 with wall 1 is an error, with wall 0.1
  // it is not.
  if (w[1] >= w[0]) abaqus_fehler(50114, stelle, w[1]);
}

// werte holds the defaults, which the data line overwrites from the left. A null pruefen marks a
// kind that was not recognised; its dimensions are not read.
struct Querschnittsart {
  int kennung;
  float werte[5];
  void (*pruefen)(const float* werte, const Deckstelle& stelle);
};
// The first row is also what a block without SECTION gets, so its place matters.
constexpr Querschnittsart querschnitte[] = {
    {QUERSCHNITT_ALLGEMEIN, {1, 1, 0, 1, 2}, allgemein_pruefen},
    {QUERSCHNITT_KREIS, {1}, kreis_pruefen},
    {QUERSCHNITT_ROHR, {1, 0.1f}, rohr_pruefen},
};

// A model that was read so must not be computed by accident: zeros stay an error when it is saved as a deck.
constexpr Querschnittsart fremder_querschnitt = {QUERSCHNITT_ALLGEMEIN, {}, nullptr};

const Querschnittsart& querschnitt_bestimmen(const Parameterwert& section, const Deckstelle& stelle) {
  if (!section) return querschnitte[0];
  const int kennung = zahl_des_wortes(querschnittsnamen, grossbuchstaben(*section));
  for (const Querschnittsart& q : querschnitte)
    if (q.kennung == kennung) return q;
  abaqus_fehler(50106, stelle, *section);
  return fremder_querschnitt;
}

// {n, kind, section values, direction of the first axis}
void abaqusbeamsection_einlesen(int block) {
  Deckzeile zeile = keywordzeile(block);
  const Meldungen& m = balkenmeldungen;
  const auto [elset, material, section] = parameter_einlesen(zeile, {"ELSET", "MATERIAL", "SECTION"}, 50103, -50101);
  // A copy, because the data values overwrite the defaults in it.
  Querschnittsart q = querschnitt_bestimmen(section, zeile);
  const std::size_t anzahl = querschnittswerte(q.kennung);
  const std::string name = propertyname_bestimmen(elset, m, zeile);
  property_schreiben(name, PROPERTY_BALKEN, material_bestimmen(material, m, zeile));

  const Deckstelle kopf = zeile;
  // The first data line is consumed even for an unknown kind; otherwise its dimensions would be
  // taken for the axis.
  const bool abmessungen = datenzeile_lesen(zeile), bekannt = q.pruefen != nullptr;
  if (abmessungen && bekannt) {
    werte_einlesen(zeile, anzahl, q.werte);
    q.pruefen(q.werte, zeile);
  }
  // Defaults fill what is missing, and the message shows the values in use: a pipe given only 2
  // keeps its wall of 0.1. The message goes to the keyword line, which is why kopf was saved
  // before reading on.
  if (bekannt && (!abmessungen || zeile.felder.size() < anzahl))
    abaqus_fehler(-50115, kopf, zahlentext(std::span(q.werte, anzahl)));
  // Holds when there is no second data line. Components left off the end of that line keep these
  // values too, so a lone 1 gives 1, 0, 1.
  float achse[3] = {0, 0, 1};
  if (datenzeile_lesen(zeile)) {
    werte_einlesen(zeile, 3, achse);
    if (std::all_of(achse, achse + 3, [](float x) { return std::abs(x) < 1e-6f; })) abaqus_fehler(50112, zeile);
  }
  while (datenzeile_lesen(zeile)) werte_einlesen(zeile, 0, nullptr);

  std::vector<int> feld = {0, q.kennung};
  werte_anhaengen(feld, q.werte, anzahl);
  werte_anhaengen(feld, achse, 3);
  propertywerte_anhaengen(feld);
}

// ---- *SHELL SECTION, *SHELL GENERAL SECTION

int schalenmaterial_bestimmen(const Deckzeile& zeile, const Parameterwert& material, const Parameterwert& schichten) {
  if (!schichten) return material_bestimmen(material, schalenmeldungen, zeile);
  if (!material) return composite;
  abaqus_fehler(50203, zeile);
  const int nummer = material_bestimmen(*material, schalenmeldungen.material_fehlt, zeile);
  // The order in the deck is found by comparing the addresses of the two views, so both must still
  // point into the same line; with copied text the comparison would mean nothing.
  return material->data() > schichten->data() ? nummer : composite;  // the later one holds
}

// One row: thickness, integration points, material, angle, as far as `breite` goes.
void schicht_einlesen(const Deckzeile& zeile, std::size_t breite, std::vector<int>& feld) {
  float dicke = 1, winkel = 0;
  int punkte = 5, material = 0;
  const Deckstelle stelle = zeile;
  for (std::size_t i = 0; i < zeile.felder.size(); ++i) {
    const std::string_view text = zeile.felder[i];
    if (i >= breite)
      abaqus_fehler(-1, stelle, text);
    else if (i == 0)
      deckzahl_lesen(stelle, text, &dicke);
    else if (i == 1 && !text.empty())
      deckganzzahl_lesen(stelle, text, &punkte);
    else if (i == 2 && !text.empty())
      material = material_bestimmen(text, 50206, stelle);
    else if (i == 3)
      deckzahl_lesen(stelle, text, &winkel);
  }
  // A thickness written as 0,5 falls apart into thickness 0 and 5 points, and both pass the checks
  // below, so it has to be caught here.
  if (breite == 2 && dezimalkomma(zeile, 0)) abaqus_fehler(-50205, stelle, zeile.felder[0], zeile.felder[1]);
  if (dicke < 0) abaqus_fehler(50209, stelle, dicke);
  if (breite >= 2 && (punkte < 2 || punkte > 5)) abaqus_fehler(50210, stelle, punkte);
  if (breite == 4 && !material) abaqus_fehler(50211, stelle);
  if (breite == 4 && (winkel < -90 || winkel > 90)) abaqus_fehler(50212, stelle, winkel);

  const int werte[] = {float2integer(dicke), punkte, material, float2integer(winkel)};
  // The words stand in the order of the fields, so the first breite of them are what this kind of
  // shell stores.
  feld.insert(feld.end(), werte, werte + breite);
}

void abaqusshellsection_einlesen(int block, int typ) {
  Deckzeile zeile = keywordzeile(block);
  const Meldungen& m = schalenmeldungen;
  const auto [elset, material, schichten, orientierung] =
      parameter_einlesen(zeile, {"ELSET", "MATERIAL", "COMPOSITE", "ORIENTAT"}, 50204, -50201);
  const int materialnummer = schalenmaterial_bestimmen(zeile, material, schichten);
  const int property = property_schreiben(propertyname_bestimmen(elset, m, zeile), typ, materialnummer);
  orientierung_einlesen(property, orientierung, m, zeile);

  // A composite row has 4 values, a plain *SHELL SECTION row 2, and a *SHELL GENERAL SECTION row
  // just the thickness.
  const std::size_t breite = materialnummer == composite ? 4 : typ == PROPERTY_SCHALE ? 2 : 1;
  const Deckstelle kopf = zeile;
  std::vector<int> feld = {0};
  while (datenzeile_lesen(zeile)) schicht_einlesen(zeile, breite, feld);
  if (feld.size() == 1) abaqus_fehler(50207, kopf);
  // Only a composite may have several rows: at 2 values a row, a second one makes 5 words where 3
  // are allowed.
  if (breite < 4 && feld.size() > 1 + breite) abaqus_fehler(50208, kopf);
  propertywerte_anhaengen(feld);
}

// ---- *SOLID SECTION, *MASS

void abaqussolidsection_einlesen(int block) {
  Deckzeile zeile = keywordzeile(block);
  const Meldungen& m = volumenmeldungen;
  const auto [elset, material, orientierung, nur_druck, schale] =
      parameter_einlesen(zeile, {"ELSET", "MATERIAL", "ORIENTAT", "COMPRESSION", "INTERNAL SHELL"});
  const std::string name = propertyname_bestimmen(elset, m, zeile);
  const int property = property_schreiben(name, PROPERTY_SOLID, material_bestimmen(material, m, zeile));
  // This sets the word afresh, while the physics keywords add bits to it through physik_ergaenzen,
  // so they must come later.
  propertyphysik_schreiben(property, (nur_druck ? PHYSIK_NUR_DRUCK : 0) | (schale ? PHYSIK_ALS_SCHALE : 0));
  orientierung_einlesen(property, orientierung, m, zeile);

  std::vector<int> feld = {0};
  // The area may be left out; the property then gets a value list of length 0.
  if (datenzeile_lesen(zeile)) {
    float flaeche;  // of trusses
    werte_einlesen(zeile, 1, &flaeche);
    groesser_null(flaeche, 50307, zeile);
    werte_anhaengen(feld, &flaeche, 1);
  }
  while (datenzeile_lesen(zeile)) werte_einlesen(zeile, 0, nullptr);
  propertywerte_anhaengen(feld);
}

void abaqusmass_einlesen(int block) {
  Deckzeile zeile = keywordzeile(block);
  const Deckstelle kopf = zeile;
  const auto [elset] = parameter_einlesen(zeile, {"ELSET"}, EINTRAG_DOPPELT, -50401);
  property_schreiben(propertyname_bestimmen(elset, massenmeldungen, zeile), PROPERTY_MASSE, 0);

  std::vector<int> feld = {0};
  while (datenzeile_lesen(zeile)) {
    float masse;
    werte_einlesen(zeile, 1, &masse);
    groesser_null(masse, 50404, zeile);
    // Each line replaces the one before, so the last mass counts.
    feld = {0, float2integer(masse)};
  }
  if (feld.size() == 1) abaqus_fehler(DATEN_FEHLEN, kopf);
  propertywerte_anhaengen(feld);
}

// ---- Physics of properties named in data lines

void physik_ergaenzen(int property, int bits) { propertyphysik_schreiben(property, propertyphysik_lesen(property) | bits); }

// Calls f(property, name, line) for every property that the data lines name.
template <class F>
void properties_durchlaufen(Deckzeile& zeile, F f) {
  while (datenzeile_lesen(zeile)) {
    for (std::string_view name : zeile.felder) {
      // The lookup finds only properties that exist by now. An unknown name is reported and the
      // next one is taken.
      const int property = abaqusnummer_bestimmen(DECK_PROPERTY, name);
      if (property)
        f(property, name, zeile);
      else
        abaqus_fehler(PROPERTY_FEHLT, zeile, name);
    }
  }
}

void sectionphysik_einlesen(int block) {
  Deckzeile zeile = keywordzeile(block);
  const auto [typ] = parameter_einlesen(zeile, {"TYPE"});
  // Structure holds when TYPE is missing, and also after the message about an unknown word.
  int physik = PHYSIK_STRUKTUR;
  if (typ) {
    if (const int genannt = zahl_des_wortes(physiknamen, grossbuchstaben(*typ)))
      physik = genannt;
    else
      abaqus_fehler(51001, zeile, *typ);
  }
  properties_durchlaufen(zeile, [&](int property, std::string_view name, const Deckstelle& stelle) {
    // Property types below 50200 cannot be fluid; they are reported and keep the physics they had.
    if (physik == PHYSIK_FLUID && propertytyp_lesen(property) < 50200)
      abaqus_fehler(51004, stelle, name);
    else
      physik_ergaenzen(property, physik);
  });
}

void sectionrotation_einlesen(int block) {
  Deckzeile zeile = keywordzeile(block);
  const auto [achstext, drehtext, amplitude] = parameter_einlesen(zeile, {"AXIS", "OMEGA", "AMPLITUDE"});
  float achse = 0, drehzahl = 0;
  int amplitudennummer = 0;
  if (achstext) {
    floatwert_lesen(*achstext, &achse);
    // The fraction is cut before the check: 2.7 becomes axis 2, while 0.9 becomes 0 and is
    // refused.
    achse = std::trunc(achse);
    if (achse < 1 || achse > 3) abaqus_fehler(51011, zeile, *achstext);
  }
  if (drehtext) {
    floatwert_lesen(*drehtext, &drehzahl);
    if (drehzahl == 0) abaqus_fehler(51013, zeile, *drehtext);
  }
  if (amplitude) {
    amplitudennummer = abaqusnummer_bestimmen(DECK_AMPLITUDE, *amplitude, zeile);
    if (!amplitudennummer) abaqus_fehler(AMPLITUDE_FEHLT, zeile, *amplitude);
  }
  // The system is written only with a valid axis and a speed other than 0; without an amplitude
  // its number goes in as 0. The solids named below get their bit either way.
  if (achse >= 1 && achse <= 3 && drehzahl != 0)
    rotierendes_koordinatensystem_schreiben(static_cast<int>(achse), amplitudennummer, drehzahl);

  properties_durchlaufen(zeile, [](int property, std::string_view name, const Deckstelle& stelle) {
    if (propertytyp_lesen(property) != PROPERTY_SOLID)
      abaqus_fehler(51016, stelle, name);
    else
      physik_ergaenzen(property, PHYSIK_ROTIERT);
  });
}

void sectionverfeinerung_einlesen(int block) {
  Deckzeile zeile = keywordzeile(block);
  parameter_schreiben(P_VERFEINERUNGEN, parameter_lesen(P_VERFEINERUNGEN) + 1);
  const auto [text] = parameter_einlesen(zeile, {"LEVEL"});
  float level = 1;
  if (text && deckzahl_lesen(zeile, *text, &level) && level != 1) abaqus_fehler(51021, zeile, *text);
  abaqus_fehler(-51022, zeile);  // no run refines anything
  properties_durchlaufen(zeile, [](int property, std::string_view name, const Deckstelle& stelle) {
    // This only checks and changes nothing on the property. The bit it looks for is set by the
    // physics blocks, which must have been read before.
    if (!(propertyphysik_lesen(property) & PHYSIK_FLUID)) abaqus_fehler(51024, stelle, name);
  });
  abaqusblock_erledigt(block);
}

struct Sectionkeyword {
  std::string_view keyword;
  void (*einlesen)(int block);
};
// The two shell keywords share one reader. Lambdas without a capture turn into plain function
// pointers, so they can fix the property type and still fit the table.
constexpr Sectionkeyword sectionkeywords[] = {
    {"*BEAM SECTION", abaqusbeamsection_einlesen},
    {"*SHELL SECTION", [](int block) { abaqusshellsection_einlesen(block, PROPERTY_SCHALE); }},
    {"*SHELL GENERAL SECTION", [](int block) { abaqusshellsection_einlesen(block, PROPERTY_ALLGEMEINE_SCHALE); }},
    {"*SOLID SECTION", abaqussolidsection_einlesen},
    {"*MASS", abaqusmass_einlesen},
};

}  // namespace

void abaqussection_einlesen() {
  for (int block = 1; block <= abaqusblock_anzahl(); ++block) {
    for (const Sectionkeyword& s : sectionkeywords) {
      if (abaquskeyword(block) != s.keyword) continue;
      s.einlesen(block);
      abaqusblock_erledigt(block);
    }
  }
  // A second pass, because these blocks may name a property whose section stands further down in
  // the deck.
  for (int block = 1; block <= abaqusblock_anzahl(); ++block) {
    if (abaquskeyword(block) == "*SECTION PHYSICS") sectionphysik_einlesen(block);
    if (abaquskeyword(block) == "*SECTION ROTATION") sectionrotation_einlesen(block);
  }
  // Comes last, since a physics block may still have set a bit until here. It covers the
  // properties of the whole model and adds structure only where no bit of alle_physiken is set, so
  // a property marked as fluid stays without it.
  for (int property = 1; property <= property_anzahl(); ++property)
    if (!(propertyphysik_lesen(property) & alle_physiken)) physik_ergaenzen(property, PHYSIK_STRUKTUR);
}

void section_verfeinerung() {
  for (int block : abaqusbloecke("*SECTION REFINEMENT")) sectionverfeinerung_einlesen(block);
}

}  // namespace korvex
