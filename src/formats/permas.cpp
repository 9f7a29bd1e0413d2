/*
 * Reads a PERMAS file into the model, one kind of block after the other, whatever their order in
 * the file. Nodes come first and leave the number map that elements and node sets look up;
 * elements leave theirs for the element sets. Sets gather in a `Setliste`, filled by $ELEMENT and
 * $ESET alike, since $ELPROP later finds its elements there by name. Materials and GEODAT go into
 * directories from name to index, which $ELPROP joins to set a property and material on each
 * element. New properties that end up without use are cleared at the end.
 */
#include "formats/permas.h"

#include <algorithm>
#include <map>
#include <numeric>
#include <unordered_map>
#include <vector>

#include "editing/elementbau.h"
#include "formats/fremddatei.h"
#include "formats/lesemeldungen.h"
#include "formats/permas_bloecke.h"
#include "model/element.h"
#include "model/knoten.h"
#include "model/material.h"
#include "model/nummernkarte.h"
#include "model/property.h"
#include "model/protokoll.h"
#include "model/sets.h"
#include "model/topologie.h"
#include "model/verweise.h"
#include "platform/buchstaben.h"

namespace korvex {

namespace {

using Bloecke = std::vector<Permasblock>;

// Each call takes up to `permas_zahlen` numbers off the front and returns the rest, so a line may
// hold more than one buffer. `zahlen` is emptied first: callers reuse it from line to line.
void ganzzahlen_lesen(std::string_view zeile, std::vector<int>& zahlen) {
  zahlen.clear();
  for (int anzahl, teil[permas_zahlen]; !zeile.empty();) {
    zeile = permas_integerzeile_einlesen(zeile, &anzahl, teil);
    zahlen.insert(zahlen.end(), teil, teil + anzahl);
  }
}

// ---- Names of the file: the case of their letters does not count

using Namensverzeichnis = std::unordered_map<std::string, int>;  // to the index

// 0 means that the name is unknown, which is why the indexes kept in these directories start at 1.
int nachschlagen(const Namensverzeichnis& namen, std::string_view name) {
  const auto eintrag = namen.find(grossbuchstaben(name));
  return eintrag == namen.end() ? 0 : eintrag->second;
}

// ---- Sets grow here, since the model can add members only to its last one

struct Setliste {
  struct Set {
    std::string name;
    std::vector<int> mitglieder;
  };
  std::vector<Set> sets;
  Namensverzeichnis namen;  // to the place in `sets`, from 1
};

// Finds the set or opens an empty one, which keeps the spelling it was first named with. The
// reference holds only until the next new set, as `sets` may then move in memory.
std::vector<int>& mitglieder(Setliste& liste, std::string_view name) {
  const auto [eintrag, neu] = liste.namen.try_emplace(grossbuchstaben(name), static_cast<int>(liste.sets.size()) + 1);
  if (neu) liste.sets.push_back({std::string(name), {}});
  return liste.sets[static_cast<std::size_t>(eintrag->second) - 1].mitglieder;
}

void setblock_einlesen(const Permasblock& block, const Nummernkarte& nummern, Setliste& liste) {
  std::vector<int>& set = mitglieder(liste, permas_option(permaskopf(block), "NAME"));
  std::vector<int> zahlen;
  datenzeilen_besuchen(block, [&](std::string_view zeile, int) {
    ganzzahlen_lesen(zeile, zahlen);
    // Numbers that the model does not have map to 0 and are left out without a message.
    for (int nummer : zahlen)
      if (nummern[nummer]) set.push_back(nummern[nummer]);
  });
}

// A member counts once, however often it is named.
void sets_schreiben(Setliste& liste, Speicherpaar& sets, const Speicherpaar& art) {
  for (auto& [name, mitglieder] : liste.sets) {
    // The first mention marks the record and stays, a repeat finds the mark and goes: 3 5 3
    // becomes 3 5.
    std::erase_if(mitglieder, [&](int i) { return satz_markieren(art, i, 0) || satz_markieren(art, i, GEWAEHLT); });
    // The marks must go before the next set, or members that both share would be dropped from it.
    for (int i : mitglieder) satz_markieren(art, i, -1);
    if (mitglieder.empty()) continue;
    set_schreiben(sets, name);
    for (int i : mitglieder) setmitglied_schreiben(sets, i);
  }
}

// `elementsets` already holds the sets that $ELEMENT blocks named; an $ESET of the same name adds
// to them. Nothing is written before the last block, because a set may be spread over several.
void permasset_einlesen(const Bloecke& bloecke, Setliste& elementsets) {
  Setliste knotensets;
  for (const Permasblock& block : bloecke) {
    if (block.art == P_NSET) setblock_einlesen(block, interne_knotennummer, knotensets);
    if (block.art == P_ESET) setblock_einlesen(block, interne_elementnummer, elementsets);
  }
  sets_schreiben(knotensets, speicher[KNOTENSETS], speicher[KNOTEN]);
  sets_schreiben(elementsets, speicher[ELEMENTSETS], speicher[ELEMENTE]);
}

// ---- Nodes

void permasknoten_einlesen(const Bloecke& bloecke) {
  const int erster = knoten_anzahl() + 1;
  for (const Permasblock& block : bloecke) {
    if (block.art != P_COOR) continue;
    // After "7 1. 2. 3." the line "8 5." puts node 8 at 5, 2, 3. Each block starts again from
    // zero.
    float xyz[3] = {};  // what a line leaves out stays as it was
    datenzeilen_besuchen(block, [&](std::string_view zeile, int) {
      const int nummer = fremdganzzahl(wort_abtrennen(zeile));
      if (nummer <= 0) return;
      int anzahl;
      float werte[permas_zahlen];
      permas_floatzeile_einlesen(zeile, &anzahl, werte);
      std::copy_n(werte, std::min(anzahl, 3), xyz);
      knoten_schreiben(nummer, xyz);
    });
  }
  // Only now can file numbers be turned into internal ones, which elements and node sets rely on.
  knotennummern_anlegen(erster);
}

// ---- Elements

//   5--4--3     Nodes come around each face, corner and mid-side node in turn. `folge` lists them in the order of the store;
//   6     2     none: as they stand. A name may go on: TRIA3S.
//   1--2--3
struct Elementart {
  // Compared as the beginning of the type in the file, and the first match counts: an entry that
  // continues the name of another must stand before it.
  std::string_view name;
  int typ;
  // Positions count from 1, as the element's number stands at 0 of its line. TRIM6 with nodes 11
  // 12 13 14 15 16 is stored as 11 13 15 12 14 16: corners, then middles.
  int folge[20];
} constexpr elementarten[] = {
    {"TRIA3", E_DREIECK3, {}},
    {"TRIM3", E_DREIECK3, {}},
    {"TRIMS3", E_DREIECK3, {}},
    {"SHELL3", E_DREIECK3, {}},
    {"TRIM6", E_DREIECK6, {1, 3, 5, 2, 4, 6}},
    {"TRIMS6", E_DREIECK6, {1, 3, 5, 2, 4, 6}},
    {"QUAD4", E_VIERECK4, {}},
    {"QUAM4", E_VIERECK4, {}},
    {"QUAMS4", E_VIERECK4, {}},
    {"SHELL4", E_VIERECK4, {}},
    {"QUAM8", E_VIERECK8, {1, 3, 5, 7, 2, 4, 6, 8}},
    {"QUAMS8", E_VIERECK8, {1, 3, 5, 7, 2, 4, 6, 8}},
    {"TET4", E_TETRAEDER4, {}},
    {"TET10", E_TETRAEDER10, {1, 3, 5, 10, 2, 4, 6, 7, 8, 9}},
    {"PYRA5", E_PYRAMIDE5, {}},
    {"PYRA13", E_PYRAMIDE13, {1, 3, 5, 7, 13, 2, 4, 6, 8, 9, 10, 11, 12}},
    {"PENTA6", E_KEIL6, {}},
    {"PENTA15", E_KEIL15, {1, 3, 5, 10, 12, 14, 2, 4, 6, 11, 13, 15, 7, 8, 9}},
    {"HEXE8", E_HEXAEDER8_REDUZIERT, {}},
    {"HEXE20", E_HEXAEDER20, {1, 3, 5, 7, 13, 15, 17, 19, 2, 4, 6, 8, 14, 16, 18, 20, 9, 10, 11, 12}},
};

// From number and nodes to {type, number, property, count, nodes}; false when their count is wrong or a node does not exist.
bool element_zusammenstellen(const Elementart& art, const std::vector<int>& zahlen, std::vector<int>& satz) {
  const int anzahl = elementgestalt(art.typ).knoten;
  // The element's own number comes on top of its nodes: a QUAD4 needs exactly five numbers.
  if (zahlen.size() != static_cast<std::size_t>(anzahl) + 1) return false;
  satz.assign({art.typ, zahlen[0], 0, anzahl});
  for (int i = 0; i < anzahl; ++i) {
    satz.push_back(interne_knotennummer[zahlen[art.folge[0] ? art.folge[i] : i + 1]]);
    // `satz` is left half filled here, so a caller must not use it after false.
    if (!satz.back()) return false;
  }
  return true;
}

int property_anlegen(std::string_view name, int typ, int material, const std::vector<int>& werte) {
  const int property = property_schreiben(name, typ, material);
  // The values are passed without a property number, so this has to follow directly on the writing
  // of their property.
  propertywerte_schreiben(werte.data());
  propertyphysik_schreiben(property, PHYSIK_STRUKTUR);
  return property;
}

// Counted arrays.
std::vector<int> schalenwerte(float dicke) { return {2, float2integer(dicke), 5}; }  // with the integration points
const std::vector<int> solidwerte = {0};

// That of the element set. Shells and solids of one set need one each.
int blockproperty(std::string_view eset, int typ) {
  if (eset.empty()) return zusatzproperty_bestimmen(typ, 0);
  const int art = elementgestalt(typ).dimension == 2 ? PROPERTY_SCHALE : PROPERTY_SOLID;
  // Further blocks of the same set find the property of the first. The kind is compared as well,
  // so a set of shells and solids gets two of the same name.
  if (const int vorhanden =
          ersten_suchen(property_anzahl(), [=](int p) { return propertytyp_lesen(p) == art && propertyname(p) == eset; }))
    return vorhanden;
  // Without a material as yet, and shells with thickness 1; $ELPROP can bring the material and, by
  // way of GEODAT, another property.
  return property_anlegen(eset, art, 0, art == PROPERTY_SCHALE ? schalenwerte(1) : solidwerte);
}

void elementblock_einlesen(const Permasblock& block, Setliste& elementsets) {
  // Kept in a variable because `typ` and `eset` are views drawn from this text and are used down
  // to the end.
  const std::string kopf = permaskopf(block);
  const std::string_view typ = permas_option(kopf, "TYPE"), eset = permas_option(kopf, "ESET");
  const auto* art = std::ranges::find_if(elementarten, [=](const Elementart& a) { return beginnt_mit(typ, a.name); });
  const bool bekannt = art != std::end(elementarten);
  const int property = bekannt ? blockproperty(eset, art->typ) : 0, erstes = element_anzahl() + 1;
  const std::string verloren = bekannt ? std::string("$ELEMENT ").append(ohne_knoten) : "Elementtyp " + std::string(typ);
  std::vector<int> zahlen, satz;
  datenzeilen_besuchen(block, [&](std::string_view text, int zeile) {
    ganzzahlen_lesen(text, zahlen);
    if (!bekannt || !element_zusammenstellen(*art, zahlen, satz)) return auslassung(AUSGELASSENES_ELEMENT, verloren, zeile);
    // The slot that element_zusammenstellen left at 0.
    satz[2] = property;
    umgestuelpte_knoten_anpassen(satz.data());
    element_schreiben(satz.data());
  });
  if (eset.empty()) return;
  std::vector<int>& set = mitglieder(elementsets, eset);  // also there when none of its elements could be read
  // Elements are numbered in the order they are written, and skipped lines take no number. With 40
  // elements before the block and three read from it, 41 to 43 join the set.
  for (int e = erstes; e <= element_anzahl(); ++e) set.push_back(e);
}

Setliste permaselemente_einlesen(const Bloecke& bloecke) {
  const int erstes = element_anzahl() + 1;
  Setliste elementsets;
  for (const Permasblock& block : bloecke)
    if (block.art == P_ELEMENT) elementblock_einlesen(block, elementsets);
  // Once for all blocks; $ESET looks its members up in this map.
  elementnummern_anlegen(erstes);
  return elementsets;
}

// ---- Materials

struct Materialwertblock {
  Permasblockart art;
  int block;
  std::size_t werte;
} constexpr materialwertbloecke[] = {
    {P_ELASTIC, MATERIAL_ELASTIZITAET, 2},  // E and Poisson's ratio
    {P_DENSITY, MATERIAL_DICHTE, 1},
    {P_THERMEXP, MATERIAL_AUSDEHNUNG, 1},
};

// Empty for one that is not isotropic.
std::string materialblock_einlesen(const Permasblock& block) {
  const std::string kopf = permaskopf(block);
  const std::string_view typ = permas_option(kopf, "TYPE");
  std::string_view text = permas_option(kopf, "NAME");
  const std::string name(wort_abtrennen(text));
  // A missing TYPE counts as isotropic.
  if (typ.empty() || beginnt_mit(typ, "ISO")) return name;
  auslassung(AUSGELASSENE_ANGABE, "$MATERIAL " + name, block.kopf);
  // The empty name makes permasmaterial_einlesen pass over the value blocks that follow.
  return {};
}

// The counted array of a material's block; of several lines the last one counts. Empty when there is none, and for a table:
// its lines begin with the temperature, or whatever else the values depend on.
std::vector<int> materialwerte_einlesen(const Permasblock& block, std::size_t anzahl) {
  const std::string kopf = permaskopf(block);
  if (gleiches_wort(permas_option(kopf, "INPUT"), "TABLE")) {
    std::string_view text = kopf;
    auslassung(AUSGELASSENE_ANGABE, std::string(wort_abtrennen(text)) + " INPUT = TABLE", block.kopf);
    return {};
  }
  std::vector<int> zeile;
  datenzeilen_besuchen(block, [&](std::string_view text, int) {
    int gelesen;
    // Zeros stand in for values that the line leaves out.
    float werte[permas_zahlen] = {};
    permas_floatzeile_einlesen(text, &gelesen, werte);
    // The count covers all words behind it. E and Poisson's ratio give {4, 1, E, ratio,
    // temperature}, a density {3, 1, density, temperature}.
    zeile = {static_cast<int>(anzahl) + 2, 1};
    std::transform(werte, werte + anzahl, std::back_inserter(zeile), float2integer);
    zeile.push_back(float2integer(keine_temperatur));
  });
  return zeile;
}

Namensverzeichnis permasmaterial_einlesen(const Bloecke& bloecke) {
  Namensverzeichnis materialien;
  std::string name;  // empty: not isotropic, or complete
  int material = 0;
  for (const Permasblock& block : bloecke) {
    // Both the start and the end of a material reset the state, so value blocks outside of one
    // find no name and are skipped.
    if (block.art == P_MATERIAL || block.art == P_ENDE_MATERIAL) {
      name = block.art == P_MATERIAL ? materialblock_einlesen(block) : "";
      material = 0;
    }
    const auto* art = std::ranges::find(materialwertbloecke, block.art, &Materialwertblock::art);
    if (name.empty() || art == std::end(materialwertbloecke)) continue;
    const std::vector<int> werte = materialwerte_einlesen(block, art->werte);
    if (werte.empty()) continue;
    // A material is created with its first usable values. One without any stays out of the
    // directory, and an $ELPROP that names it is reported.
    if (!material) materialien.try_emplace(grossbuchstaben(name), material = material_schreiben(name));
    // Takes no material number either: the values belong to the material written last, so no other
    // may be written in between.
    materialwerte_schreiben(art->block, werte.data());
  }
  return materialien;
}

// ---- Properties

// BLECH 2.5, or a value for each corner: BLECH 1. 9. 9. 1.
float schalendicke_einlesen(const Permasblock& block, std::string_view werte, int zeile) {
  int anzahl;
  float dicken[permas_zahlen] = {};
  permas_floatzeile_einlesen(werte, &anzahl, dicken);
  const std::string kopf = permaskopf(block);
  const bool nur_dicken = gleiches_wort(permas_option(kopf, "CONT"), "THICK");
  // Unless CONT says that all numbers are thicknesses, only the first one is taken.
  if (!nur_dicken || anzahl < 2) return dicken[0];
  if (std::count(dicken, dicken + anzahl, dicken[0]) == anzahl) return dicken[0];
  auslassung(ANDERE_STEIFIGKEIT, "Schale mit ungleicher Dicke", zeile);
  // The mean stands for the whole shell: 1. 9. 9. 1. gives 20 / 4 = 5.
  return std::accumulate(dicken, dicken + anzahl, 0.f) / static_cast<float>(anzahl);
}

Namensverzeichnis geodat_einlesen(const Bloecke& bloecke) {
  Namensverzeichnis geodat;
  for (const Permasblock& block : bloecke) {
    if (block.art != P_GEODAT_SHELL && block.art != P_GEODAT_SOLID) continue;
    datenzeilen_besuchen(block, [&](std::string_view text, int zeile) {
      const std::string name = grossbuchstaben(wort_abtrennen(text));
      // When a name comes again, the later entry replaces the earlier one in the directory.
      geodat[name] = block.art == P_GEODAT_SOLID
                         ? property_anlegen(name, PROPERTY_SOLID, 0, solidwerte)
                         : property_anlegen(name, PROPERTY_SCHALE, 0, schalenwerte(schalendicke_einlesen(block, text, zeile)));
    });
  }
  return geodat;
}

// A property can serve several sets, each with its own material: further ones get a copy, THICK2_ALU. So does one that was
// there before this file.
struct Varianten {
  // The number of properties before this file; those up to it are not changed, only copied.
  int vorher;
  std::map<std::pair<int, int>, int> kopien;  // by property and material
};

int property_mit_material(Varianten& varianten, int property, int material) {
  // The first material goes into the property itself. If THICK2 serves STEEL first, it becomes the
  // steel one; ALU then finds a different material and gets the copy.
  if (propertymaterial_lesen(property) == 0 && property > varianten.vorher) propertymaterial_aendern(property, material);
  if (propertymaterial_lesen(property) == material) return property;
  // A new entry starts at 0, which means that the copy has yet to be made. Later elements with the
  // same pair get the same copy.
  int& kopie = varianten.kopien[{property, material}];
  if (kopie) return kopie;
  const std::string name = std::string(propertyname(property)) + "_" + std::string(materialname(material));
  kopie = property_kopieren(property, name);
  propertymaterial_aendern(kopie, material);
  return kopie;
}

// DECKEL  GEODAT = THICK2  MATERIAL = STEEL      solids need no GEODAT
void permasproperty_einlesen(const Bloecke& bloecke, const Setliste& elementsets, const Namensverzeichnis& materialien,
                             int vorher) {
  const Namensverzeichnis properties = geodat_einlesen(bloecke);
  Varianten varianten = {vorher, {}};
  for (const Permasblock& block : bloecke) {
    if (block.art != P_ELPROP) continue;
    datenzeilen_besuchen(block, [&](std::string_view text, int zeile) {
      const std::string_view geodat = permas_option(text, "GEODAT"), name = wort_abtrennen(text);
      const int material = nachschlagen(materialien, permas_option(text, "MATERIAL"));
      const int property = nachschlagen(properties, geodat), set = nachschlagen(elementsets.namen, name);
      const std::vector<int> keine, &elemente = set ? elementsets.sets[static_cast<std::size_t>(set) - 1].mitglieder : keine;
      if (set && elemente.empty()) return;  // they are named already
      // A GEODAT may be missing but not unknown. One unknown name makes the whole line count as
      // left out, and its elements keep what they have.
      if (!set || !material || (!property && !geodat.empty()))
        return auslassung(AUSGELASSENE_ANGABE, std::string("$ELPROP ").append(name), zeile);
      // Without GEODAT each element keeps the property of its block and only gains the material,
      // so shells and solids of one set stay apart.
      for (int e : elemente)
        elementproperty_aendern(e, property_mit_material(varianten, property ? property : elementproperty_lesen(e), material));
    });
  }
}

// Has to run after the last assignment: elements that moved to a GEODAT property may leave that of
// their block empty. What the model had before is not marked.
void unbenutzte_properties_loeschen(int vorher) {
  for (int p = vorher + 1; p <= property_anzahl(); ++p) property_markieren(p, GEWAEHLT);
  markierte_properties_loeschen();
}

}  // namespace

int permasdaten_einlesen(const std::string& pfad) {
  debug("Beginn PERMAS-Datei einlesen");
  // A failed read does not end the import: the steps below run over whatever blocks there are, the
  // cleaning up still happens, and the result is returned last.
  const bool gelesen = fremddatei_lesen(pfad);
  const Bloecke bloecke = permasbloecke_bestimmen();
  // Taken before the elements are read, since their blocks already create properties.
  const int properties = property_anzahl();
  permasknoten_einlesen(bloecke);
  Setliste elementsets = permaselemente_einlesen(bloecke);
  permasset_einlesen(bloecke, elementsets);
  const Namensverzeichnis materialien = permasmaterial_einlesen(bloecke);
  permasproperty_einlesen(bloecke, elementsets, materialien, properties);
  unbenutzte_properties_loeschen(properties);
  // Only after the last step that goes through the blocks.
  fremddatei_loeschen();
  nummernkarten_loeschen();
  debug("Ende PERMAS-Datei einlesen");
  return gelesen;
}

}  // namespace korvex
