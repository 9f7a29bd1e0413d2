#include "formats/marc.h"

#include <algorithm>
#include <string>
#include <vector>

#include "editing/elementbau.h"
#include "formats/fremddatei.h"
#include "formats/lesemeldungen.h"
#include "mesh/elementmass.h"
#include "model/element.h"
#include "model/knoten.h"
#include "model/nummernkarte.h"
#include "model/protokoll.h"
#include "model/topologie.h"
#include "model/vektor.h"

namespace korvex {

namespace {

using Felder = std::vector<std::string_view>;

// ---- Lines
//
//   sizing              0         1         8         0
//   extended                                              numbers are 10 columns wide, else 5; coordinates twice as much
//   ...
//   connectivity
//            0         0         1                        options of the block
//            1         7         1         2         3    number, type, nodes
//   $ a comment
//   coordinates
//            3         8         0         1
//            1 0.000000000000000+0 0.000000000000000+0 0.000000000000000+0

bool beginnt_die_zeile_mit(int zeile, std::string_view wort) { return beginnt_mit(gekuerzt(fremdzeile(zeile)), wort); }

int naechste_zeile(int zeile) {
  do ++zeile;
  while (zeile <= fremdzeilen_anzahl() && beginnt_die_zeile_mit(zeile, "$"));
  return zeile;
}

// A block ends at the first line without numbers.
bool ist_zahlenzeile(int zeile) {
  if (zeile > fremdzeilen_anzahl()) return false;
  const std::string_view text = gekuerzt(fremdzeile(zeile));
  return !text.empty() && (text[0] == '-' || (text[0] >= '0' && text[0] <= '9'));
}

// One at the very end separates nothing.
bool mit_komma(std::string_view zeile) {
  zeile = gekuerzt(zeile);
  return zeile.find(',') < zeile.size() - 1;
}

// Between commas or tabs, else in columns of which only the first one may have another width.
void zahlenfelder_lesen(std::string_view zeile, std::size_t erste, std::size_t breite, Felder& felder) {
  if (mit_komma(zeile)) return kommafelder_lesen(zeile, felder);
  if (zeile.find('\t') != std::string_view::npos) return wortfelder_lesen(zeile, felder);
  felder.assign({spaltenfeld(zeile, 0, erste)});
  for (std::size_t anfang = erste; anfang < zeile.size(); anfang += breite) felder.push_back(spaltenfeld(zeile, anfang, breite));
}

struct Marcgroessen {
  bool erweitert = false;
  int elemente = 0, knoten = 0;
  std::size_t breite() const { return erweitert ? 10 : 5; }
};

// SIZING, memory, elements, nodes. In columns the numbers may touch each other.
void marcsizing_einlesen(std::string_view zeile, Marcgroessen& g) {
  const bool getrennt = g.erweitert || zeile.find_first_of(",\t") != std::string_view::npos;
  g.elemente = fremdganzzahl(spaltenfeld(zeile, 20, 5));
  g.knoten = fremdganzzahl(spaltenfeld(zeile, 25, 5));
  if (!getrennt && g.elemente > 0 && g.knoten > 0) return;
  Felder f;
  zeile.find(',') != std::string_view::npos ? kommafelder_lesen(zeile, f) : wortfelder_lesen(zeile, f);
  f.resize(std::max<std::size_t>(f.size(), 4));
  g.elemente = fremdganzzahl(f[2]);
  g.knoten = fremdganzzahl(f[3]);
}

Marcgroessen marcgroessen_bestimmen() {
  Marcgroessen g;
  int sizing = 0;
  for (int z = 1; z <= fremdzeilen_anzahl(); ++z) {
    g.erweitert |= beginnt_die_zeile_mit(z, "EXTENDED");
    if (beginnt_die_zeile_mit(z, "SIZING")) sizing = z;
  }
  if (sizing) marcsizing_einlesen(fremdzeile(sizing), g);
  return g;
}

// Visits the number lines of all blocks with this name, at most `anzahl` in each. `lesen` returns the line behind the last
// one that it has read.
template <class Lesen>
void bloecke_besuchen(std::string_view name, int anzahl, Lesen lesen) {
  for (int block = 1; block <= fremdzeilen_anzahl(); ++block) {
    if (!beginnt_die_zeile_mit(block, name)) continue;
    int zeile = naechste_zeile(naechste_zeile(block));
    for (int i = 0; i < anzahl && ist_zahlenzeile(zeile); ++i) zeile = lesen(zeile);
  }
}

// Blocks that change a model and are not read. Other lines of words may be names.
struct Auslassungsblock {
  std::string_view name;
  Auslassungsart art;
} constexpr auslassungsbloecke[] = {
    {"FIXED DISP", AUSGELASSENES_LAGER},  {"POINT LOAD", AUSGELASSENE_LAST},     {"DIST LOADS", AUSGELASSENE_LAST},
    {"INITIAL STATE", AUSGELASSENE_LAST}, {"RBE2", AUSGELASSENES_ELEMENT},       {"RBE3", AUSGELASSENES_ELEMENT},
    {"TYING", AUSGELASSENES_ELEMENT},     {"SERVO LINK", AUSGELASSENES_ELEMENT}, {"SPRINGS", AUSGELASSENES_ELEMENT},
    {"CONTACT", AUSGELASSENES_ELEMENT},   {"ISOTROPIC", AUSGELASSENE_ANGABE},    {"ORTHOTROPIC", AUSGELASSENE_ANGABE},
    {"GEOMETRY", AUSGELASSENE_ANGABE},
};

void ungelesene_bloecke_nennen() {
  for (int z = 1; z <= fremdzeilen_anzahl(); ++z) {
    const auto* block = std::ranges::find_if(auslassungsbloecke, [=](const auto& a) { return beginnt_die_zeile_mit(z, a.name); });
    if (block != std::end(auslassungsbloecke)) auslassung(block->art, block->name, z);
  }
}

void marcknoten_einlesen(const Marcgroessen& g) {
  const int erster = knoten_anzahl() + 1;
  saetze_erwarten(speicher[KNOTEN], std::clamp(g.knoten, 0, fremdzeilen_anzahl()), knotenwoerter);
  Felder f;
  bloecke_besuchen("COORDINATES", g.knoten, [&](int zeile) {
    zahlenfelder_lesen(fremdzeile(zeile), g.breite(), 2 * g.breite(), f);
    f.resize(4);
    const float xyz[] = {fremdzahl(f[1]), fremdzahl(f[2]), fremdzahl(f[3])};
    knoten_schreiben(fremdganzzahl(f[0]), xyz);
    return naechste_zeile(zeile);
  });
  knotennummern_anlegen(erster);
}

// ---- Elements: their shape follows from the nodes

// Repeated nodes, in pairs, make another shape of a quadrilateral or hexahedron. Positions count from 1.
struct Knotenmuster {
  std::size_t knoten;
  int typ;
  int gleich[4];
  int folge[8];  // none: all nodes as they stand
} constexpr knotenmuster[] = {
    {3, E_DREIECK3, {}, {}},
    {4, E_DREIECK3, {1, 2}, {1, 3, 4}},
    {4, E_DREIECK3, {3, 4}, {1, 2, 3}},
    {4, E_VIERECK4, {}, {}},
    {6, E_DREIECK6, {}, {}},
    {6, E_KEIL6, {}, {}},
    {8, E_TETRAEDER4, {4, 5}, {1, 2, 3, 4}},
    {8, E_TETRAEDER4, {3, 4, 5, 6}, {1, 2, 3, 5}},
    {8, E_KEIL6, {1, 2, 5, 6}, {1, 3, 4, 5, 7, 8}},
    {8, E_KEIL6, {3, 4, 7, 8}, {1, 2, 3, 5, 6, 7}},
    {8, E_VIERECK8, {}, {}},
    {8, E_HEXAEDER8_REDUZIERT, {}, {}},
    {10, E_TETRAEDER10, {}, {}},
    {15, E_KEIL15, {}, {}},
    {20, E_HEXAEDER20, {}, {}},
};

// MARC types whose shape the nodes don't tell.
constexpr int dreiecke[] = {6, 8, 37, 138, 158, 201};      // other elements of three nodes are lines
constexpr int schalen[] = {4, 18, 75, 85, 139, 140, 147};  // quadrilaterals that may be warped
constexpr int tetraeder[] = {134, 135};                    // may be flat
constexpr int mit_innenknoten[] = {155};                   // a triangle with a node inside, not at a corner
constexpr int rotationssymmetrische[] = {2,  10, 20, 28, 33, 38, 40,  42,  55,  59,  62,  63, 66,
                                         67, 70, 73, 74, 95, 96, 116, 122, 126, 129, 132, 156};
constexpr int dehnungszustaende[] = {6, 11, 27, 32, 54, 58, 115, 125, 128};  // they can't get thinner or thicker

//   1--5--2     A quadrilateral with mid-side nodes has as many nodes as a hexahedron, a triangle as many as a wedge.
//               A mid-side node sees the ends of its edge at more than a right angle.
bool kantenmitten_passen(int typ, const std::vector<int>& knoten) {
  const auto ort = [&](int i) { return knotenort(knoten[static_cast<std::size_t>(i) - 1]); };
  return std::ranges::all_of(kantenmitten(typ), [&](const Kantenmitte& m) {
    return punktprodukt(ort(m.ecke1) - ort(m.knoten), ort(m.ecke2) - ort(m.knoten)) <= 0;
  });
}

bool muster_passt(const Knotenmuster& muster, const std::vector<int>& knoten) {
  if (muster.knoten != knoten.size()) return false;
  for (std::size_t i = 0; i < 4 && muster.gleich[i]; i += 2)
    if (knoten[static_cast<std::size_t>(muster.gleich[i]) - 1] != knoten[static_cast<std::size_t>(muster.gleich[i + 1]) - 1])
      return false;
  return kantenmitten_passen(muster.typ, knoten);
}

bool ist_verwunden(const std::vector<int>& knoten) {
  const int liste[] = {4, knoten[0], knoten[1], knoten[2], knoten[3]};
  constexpr float grenze = 2;  // degrees
  float winkel[4];
  extreme_elementwinkel_bestimmen(E_VIERECK4, liste, winkel);
  return winkel[3] > grenze;
}

template <std::size_t N>
bool ist_einer_von(const int (&typen)[N], int marctyp) {
  return std::ranges::find(typen, marctyp) != std::end(typen);
}

// Fills {type, number 0, property 0, count, nodes}; false: there is no such element.
bool marcelement_zusammenstellen(int marctyp, const std::vector<int>& knoten, std::vector<int>& satz) {
  const auto ist = [=](const auto& typen) { return ist_einer_von(typen, marctyp); };
  const auto* muster = std::ranges::find_if(knotenmuster, [&](const Knotenmuster& m) { return muster_passt(m, knoten); });
  if (muster == std::end(knotenmuster) || (knoten.size() == 3 && !ist(dreiecke))) return false;
  if (ist(rotationssymmetrische) || ist(mit_innenknoten)) return false;
  int typ = muster->typ;
  if (typ == E_VIERECK4 && (ist(tetraeder) || (!ist(schalen) && ist_verwunden(knoten)))) typ = E_TETRAEDER4;

  satz.assign({typ, 0, 0, elementgestalt(typ).knoten});
  for (std::size_t i = 0; i < static_cast<std::size_t>(satz[3]); ++i)
    satz.push_back(knoten[muster->folge[0] ? static_cast<std::size_t>(muster->folge[i]) - 1 : i]);
  return true;
}

// Number, type and nodes of the element in this line; returns the line behind it.
int elementzeilen_lesen(int zeile, std::size_t breite, std::vector<int>& werte) {
  constexpr std::size_t volle_zeile = 16;
  Felder f;
  werte.clear();
  do {
    zahlenfelder_lesen(fremdzeile(zeile), breite, breite, f);
    std::ranges::transform(f, std::back_inserter(werte), fremdganzzahl);
    while (!werte.empty() && werte.back() == 0) werte.pop_back();  // blanks up to the end of the line
    zeile = naechste_zeile(zeile);
  } while (werte.size() % volle_zeile == 0 && !werte.empty() && ist_zahlenzeile(zeile));
  return zeile;
}

// Elements of one MARC type mostly come in a row.
struct Letzte_property {
  int typ = 0, marctyp = 0, index = 0;
};

// In front of the nodes stand number and type, as elementzeilen_lesen gives them.
void element_aufnehmen(Letzte_property& property, int zeile, std::vector<int>& knoten, std::vector<int>& satz) {
  const int nummer = knoten[0], marctyp = knoten[1];
  knoten.erase(knoten.begin(), knoten.begin() + 2);
  std::ranges::transform(knoten, knoten.begin(), [](int k) { return interne_knotennummer[k]; });
  if (std::ranges::count(knoten, 0))
    return auslassung(AUSGELASSENES_ELEMENT, std::string("CONNECTIVITY ").append(ohne_knoten), zeile);
  if (!marcelement_zusammenstellen(marctyp, knoten, satz)) {
    const std::string art = ist_einer_von(rotationssymmetrische, marctyp) ? ", rotationssymmetrisch" : "";
    return auslassung(AUSGELASSENES_ELEMENT, "Elementtyp " + std::to_string(marctyp) + art, zeile);
  }
  if (ist_einer_von(dehnungszustaende, marctyp)) auslassung(ANDERE_STEIFIGKEIT, "ebener Dehnungszustand", zeile);
  if (satz[0] != property.typ || marctyp != property.marctyp)
    property = {satz[0], marctyp, zusatzproperty_bestimmen(satz[0], marctyp)};
  satz[1] = nummer;
  satz[2] = property.index;
  umgestuelpte_knoten_anpassen(satz.data());
  element_schreiben(satz.data());
}

void marcelemente_einlesen(const Marcgroessen& g) {
  saetze_erwarten(speicher[ELEMENTE], std::clamp(g.elemente, 0, fremdzeilen_anzahl()), 15);
  Letzte_property property;
  std::vector<int> werte, satz;
  bloecke_besuchen("CONNECTIVITY", g.elemente, [&](int zeile) {
    const int naechste = elementzeilen_lesen(zeile, g.breite(), werte);
    if (werte.size() > 2) element_aufnehmen(property, zeile, werte, satz);
    return naechste;
  });
}

}  // namespace

int marcdaten_einlesen(const std::string& pfad) {
  debug("Beginn MARC-Datei einlesen");
  const bool gelesen = fremddatei_lesen(pfad);
  const Marcgroessen groessen = marcgroessen_bestimmen();
  marcknoten_einlesen(groessen);
  marcelemente_einlesen(groessen);
  ungelesene_bloecke_nennen();
  fremddatei_loeschen();
  nummernkarten_loeschen();
  debug("Ende MARC-Datei einlesen");
  return gelesen;
}

}  // namespace korvex
