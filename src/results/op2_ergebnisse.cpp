// Results of Nastran (.op2), tables of formats/op2_saetze: behind the head of a table two records take turns,
//
//   {IDENT: subcase, element type ...}  {entries}  {IDENT}  {entries} ...
//
// The tables are listed first; then the load cases read what belongs to them.
#include <algorithm>
#include <array>
#include <cmath>
#include <cstdio>
#include <iterator>
#include <map>
#include <numbers>
#include <optional>
#include <span>
#include <tuple>
#include <utility>

#include "formats/modellimport.h"
#include "formats/op2.h"
#include "formats/op2_saetze.h"
#include "model/einstellungen.h"
#include "model/element.h"
#include "model/knoten.h"
#include "model/nummernkarte.h"
#include "model/text.h"
#include "model/topologie.h"
#include "results/abschnitte.h"
#include "results/fremdformate.h"

namespace korvex {

namespace {

// Displacements count along the axes of each node, or those of all along the basic ones.
enum Tabellenart { ANDERE, VERSCHIEBUNGSTABELLE, BASISVERSCHIEBUNGEN, SPANNUNGSTABELLE, NICHTLINEARE_SPANNUNGEN };
struct Tabellenname {
  std::string_view anfang;
  Tabellenart art;
};
constexpr Tabellenname tabellennamen[] = {
    {"OUGV", VERSCHIEBUNGSTABELLE},    {"OUGP", VERSCHIEBUNGSTABELLE},
    {"OUG1", VERSCHIEBUNGSTABELLE},    {"OPHI", VERSCHIEBUNGSTABELLE},
    {"BOUG", BASISVERSCHIEBUNGEN},     {"BOPH", BASISVERSCHIEBUNGEN},
    {"OES1", SPANNUNGSTABELLE},        {"OES@", SPANNUNGSTABELLE},
    {"OESP", SPANNUNGSTABELLE},        {"OESNO", ANDERE},  // counts how often the stress of a random response changes its sign
    {"OESN", NICHTLINEARE_SPANNUNGEN},
};

// What the words of an IDENT mean, from 0.
enum Identwort {
  ID_ANALYSE = 0,
  ID_TABELLE,
  ID_ELEMENTTYP,
  ID_SUBCASE,
  ID_ZEIT,
  ID_EIGENWERT,
  ID_BREITE = 9,
  ID_SPANNUNGSCODE,
  ID_THERMISCH = 22,
  ID_UNTERTITEL = 82
};
constexpr std::size_t identwoerter = 146, namenswoerter = 58;
enum Analyse { EIGENFORMEN = 2, KNICKEN = 8, FREQUENZGANG = 5, ZEITVERLAUF = 6, NICHTLINEAR = 10 };

struct Datensatz {
  Tabellenart tabelle;
  int code, elementtyp, breite;
  long long ort;  // of its first block
  bool zufall() const { return code == 4005 || code == 4605; }
  std::pair<Tabellenart, int> gruppe() const { return {tabelle, elementtyp}; }
};

// Subcases, and in them times or modes.
enum Fallart { RUHE, FORM, ZEITPUNKT };
struct Fall {
  int subcase;
  Fallart art;
  int zeitwort;  // the bits of a time, or the number of a mode
  std::optional<float> zeit;
  std::string name;
  std::vector<Datensatz> saetze;
};

std::string zeitname(float zeit) {
  char text[32];
  std::snprintf(text, sizeof text, "%.4e", static_cast<double>(zeit < 1e-6f ? 2e-6f : zeit));
  std::replace(text, text + sizeof text, '.', 'd');
  return text;
}

// Subtitle and label, as far as a file may be called like that.
std::string untertitel(const std::vector<int>& ident) {
  const std::string_view text(reinterpret_cast<const char*>(&ident[ID_UNTERTITEL]), 4 * namenswoerter);
  std::string name;
  for (std::size_t i = 0; i < text.size(); i += 4)
    if (text.substr(i, 4) != "    ") name += text.substr(i, 4);
  std::erase_if(name, [](char c) { return std::string_view("\"*/:<>?\\|").find(c) != std::string_view::npos; });
  return std::string(gekuerzt(name));
}

Fall& fall_suchen(std::vector<Fall>& faelle, const std::vector<int>& ident) {
  const int analyse = ident[ID_ANALYSE] / 10, subcase = ident[ID_SUBCASE];
  const bool formen = analyse == EIGENFORMEN || analyse == KNICKEN;
  const bool zeiten = analyse == FREQUENZGANG || analyse == ZEITVERLAUF || analyse == NICHTLINEAR;
  const Fallart art = formen ? FORM : zeiten ? ZEITPUNKT : RUHE;
  const int zeitwort = art == RUHE ? 0 : ident[ID_ZEIT];
  std::optional<float> zeit;
  if (zeiten || formen) zeit = integer2float(zeiten ? zeitwort : ident[ID_EIGENWERT]);
  if (analyse == EIGENFORMEN)  // in buckling it is the load
    zeit = static_cast<float>(std::sqrt(std::abs(double{*zeit})) / (2 * std::numbers::pi));
  const std::string name = zeit ? zeitname(*zeit) : untertitel(ident);
  const auto fall =
      std::ranges::find_if(faelle, [=](const Fall& f) { return f.subcase == subcase && f.art == art && f.zeitwort == zeitwort; });
  if (fall == faelle.end()) return faelle.emplace_back(Fall{subcase, art, zeitwort, zeit, name, {}});
  // An optimisation writes the modes of each design. The last one counts, with its own frequencies.
  if (formen && ident[ID_EIGENWERT]) fall->zeit = zeit, fall->name = name;
  return *fall;
}

Tabellenart tabellenart(std::string_view name) {
  const auto* t = std::ranges::find_if(tabellennamen, [name](const Tabellenname& n) { return name.starts_with(n.anfang); });
  return t == std::end(tabellennamen) ? ANDERE : t->art;
}

bool hat_verschiebungen(Tabellenart art) { return art == VERSCHIEBUNGSTABELLE || art == BASISVERSCHIEBUNGEN; }

// Some programs write strains into a table of that name, too.
bool hat_dehnungen(const std::vector<int>& ident) {
  constexpr int dehnungen = 2;  // a bit
  return ident[ID_SPANNUNGSCODE] & dehnungen;
}

// The table of displacements may hold whatever a node has: its code tells the quantity.
bool verschiebungen_oder_formen(Umwandlung& u, const std::vector<int>& ident) {
  const int groesse = ident[ID_TABELLE] % 100;
  const bool thermisch = ident[ID_THERMISCH] != 0;
  if (thermisch) u.absage = "die Datei enthaelt nur Temperaturen: ";
  return !thermisch && (groesse == 1 || groesse == 7);
}

bool tabelle_auflisten(Umwandlung& u, Op2saetze& saetze, Tabellenart art, std::vector<Fall>& faelle) {
  std::vector<int> ident;
  int schluss = -1;
  for (int satz = 0; schluss != 0; ++satz) {
    const bool im_kopf = satz < op2kopfsaetze, ist_ident = !im_kopf && art != ANDERE && (satz - op2kopfsaetze) % 2 == 0;
    if (ist_ident) ident.clear();
    const long long ort = saetze.datei.ort;
    if (!op2satz_lesen(saetze, ist_ident ? &ident : nullptr, schluss)) return false;
    if (schluss == 0 || im_kopf || ist_ident || ident.size() < identwoerter) continue;
    constexpr int nach_punkten = 2;  // bit of the thousands: one node or element with all its times, instead of the reverse
    if (ident[ID_TABELLE] / 1000 & nach_punkten) {
      u.schaden = "nach Punkten sortierte Tabellen (SORT2) werden nicht gelesen";
      continue;
    }
    if (hat_verschiebungen(art) ? !verschiebungen_oder_formen(u, ident) : hat_dehnungen(ident)) continue;
    fall_suchen(faelle, ident).saetze.push_back({art, ident[ID_TABELLE], ident[ID_ELEMENTTYP], ident[ID_BREITE], ort});
  }
  return true;
}

std::vector<Fall> faelle_auflisten(Umwandlung& u, Op2saetze& saetze) {
  std::vector<Fall> faelle;
  bool heil = true;
  for (std::string name; heil && tabellenname_lesen(saetze, name);)
    heil = tabelle_auflisten(u, saetze, tabellenart(name), faelle);
  if (!heil || u.datei.ort < u.datei.laenge) u.schaden = "eine Tabelle ist nicht lesbar";
  // Tables of stresses may lack the first time. Positive floats are in the order of their bits.
  std::ranges::stable_sort(faelle, {}, [](const Fall& f) { return std::tuple(f.subcase, f.art, f.zeitwort); });
  // Of two tables with the same displacements the one that has to be turned comes first, and the other one counts.
  for (Fall& fall : faelle) std::ranges::stable_sort(fall.saetze, {}, &Datensatz::tabelle);
  return faelle;
}

bool eintraege_lesen(Op2saetze& saetze, const Datensatz& satz, std::vector<int>& woerter) {
  int schluss;
  woerter.clear();
  return ort_setzen(saetze.datei, satz.ort) && op2satz_lesen(saetze, &woerter, schluss);
}

// ---- Coordinate systems

constexpr std::string_view achsen_unbekannt =
    "die Ergebnisdatei hat keine Knoten. Hat das Deck welche mit eigenem Koordinatensystem, dann bitte das Deck selbst oeffnen, "
    "sonst stehen deren Verschiebungen schief: ";

// They stand in the result file, or in what the open model was read from. A saved model doesn't know them, nor does a deck that
// is gone; other kinds of decks have none.
std::optional<Knotensysteme> knotensysteme_suchen(const Umwandlung& u) {
  std::optional<Knotensysteme> systeme = op2_knotensysteme(u.quelle);
  const std::string modell = korvex_geometriedatei();
  if (systeme || modell.empty()) return systeme ? std::move(systeme) : Knotensysteme{};
  switch (datenformat_bestimmen(modell)) {
    case FORMAT_NASTRAN: return modell.ends_with("op2") ? op2_knotensysteme(modell) : deck_knotensysteme(modell);
    case FORMAT_KORVEX:
    case FORMAT_UNBEKANNT: return {};
    default: return Knotensysteme{};
  }
}

// They are looked for once, when somebody needs them.
struct Systeme {
  Umwandlung& u;
  bool gesucht = false;
  std::optional<Knotensysteme> gefunden = {};
};
const std::optional<Knotensysteme>& systeme_erfragen(Systeme& s) {
  if (!std::exchange(s.gesucht, true)) s.gefunden = knotensysteme_suchen(s.u);
  return s.gefunden;
}

// Null: the number is that of no system, or nobody knows.
const Basissystem* system_suchen(Systeme& s, int nummer) {
  const std::optional<Knotensysteme>& k = systeme_erfragen(s);
  const auto system = k ? k->systeme.find(nummer) : Basissysteme::const_iterator{};
  if (k && system != k->systeme.end() && system->second.art != SYSTEM_OHNE) return &system->second;
  s.u.schaden = formatiert("das Koordinatensystem %i fehlt", nummer);
  return nullptr;
}

// ---- Stresses

// Places of xx, yy, zz, xy, xz, yz among the values of a grid (from 1; 0 = it has none), or of xx, yy, xy of a shell's upper and
// lower face. In front of those stands how far the face is above the middle, and a deck may have them the other way round.
using Wertorte = int[6];
constexpr Wertorte solid = {1, 9, 15, 2, 16, 10}, solid_kurz = {1, 2, 3, 4, 6, 5};
constexpr Wertorte eben_xy = {1, 2, 3, 4, 0, 0}, eben_xz = {1, 2, 3, 0, 4, 0};
constexpr Wertorte schale = {10, 11, 12, 2, 3, 4}, schale_zufall = {6, 7, 8, 2, 3, 4}, schale_345 = {10, 11, 13, 2, 3, 5},
                   schale_253 = {15, 14, 17, 3, 2, 5};

// An entry: `vorspann` words, then blocks {grid, values}; the first one is the element's centre where there is one more than
// it has corners.
struct Eintrag {
  int typ, vorspann, blockbreite, ecken;
  bool mitte;
  const Wertorte& orte;
  int klasse;
  int bloecke() const { return ecken + (mitte ? 1 : 0); }
  int breite() const { return vorspann + blockbreite * bloecke(); }
};
constexpr Eintrag eintraege[] = {
    {33, 0, 17, 0, true, schale, KLASSE_SCHALE},       {74, 0, 17, 0, true, schale, KLASSE_SCHALE},
    {144, 2, 17, 4, true, schale, KLASSE_SCHALE},      {64, 2, 17, 4, true, schale, KLASSE_SCHALE},
    {75, 2, 17, 3, true, schale, KLASSE_SCHALE},       {39, 4, 21, 4, true, solid, KLASSE_SOLID},
    {67, 4, 21, 8, true, solid, KLASSE_SOLID},         {68, 4, 21, 6, true, solid, KLASSE_SOLID},
    {255, 4, 21, 5, true, solid, KLASSE_SOLID},        {300, 3, 8, 8, false, solid_kurz, KLASSE_SOLID},
    {301, 3, 8, 6, false, solid_kurz, KLASSE_SOLID},   {302, 3, 8, 4, false, solid_kurz, KLASSE_SOLID},
    {303, 3, 8, 5, false, solid_kurz, KLASSE_SOLID},   {85, 2, 16, 4, true, solid_kurz, KLASSE_SOLID},
    {91, 2, 16, 6, true, solid_kurz, KLASSE_SOLID},    {93, 2, 16, 8, true, solid_kurz, KLASSE_SOLID},
    {253, 2, 25, 3, true, schale_253, KLASSE_SCHALE},  {254, 2, 25, 4, true, schale_253, KLASSE_SCHALE},
    {345, 3, 17, 3, false, schale_345, KLASSE_SCHALE}, {346, 3, 17, 4, false, schale_345, KLASSE_SCHALE},
    {242, 2, 8, 3, false, eben_xy, KLASSE_SOLID},      {243, 2, 8, 4, false, eben_xy, KLASSE_SOLID},
    {246, 2, 12, 3, false, eben_xy, KLASSE_SOLID},     {247, 2, 12, 4, false, eben_xy, KLASSE_SOLID},
};
// Random response has no principal stresses behind its components.
constexpr Eintrag zufallseintraege[] = {
    {33, 0, 9, 0, true, schale_zufall, KLASSE_SCHALE},  {74, 0, 9, 0, true, schale_zufall, KLASSE_SCHALE},
    {144, 2, 9, 4, true, schale_zufall, KLASSE_SCHALE}, {64, 2, 9, 4, true, schale_zufall, KLASSE_SCHALE},
    {75, 2, 9, 3, true, schale_zufall, KLASSE_SCHALE},  {39, 4, 7, 4, true, solid_kurz, KLASSE_SOLID},
    {67, 4, 7, 8, true, solid_kurz, KLASSE_SOLID},      {68, 4, 7, 6, true, solid_kurz, KLASSE_SOLID},
    {255, 4, 7, 5, true, solid_kurz, KLASSE_SOLID},
};

const Eintrag* eintrag_suchen(const Datensatz& satz) {
  const auto liste = satz.zufall() ? std::span<const Eintrag>(zufallseintraege) : std::span<const Eintrag>(eintraege);
  const auto e = std::ranges::find(liste, satz.elementtyp, &Eintrag::typ);
  return e == liste.end() || (satz.breite > 0 && satz.breite != e->breite()) ? nullptr : &*e;
}

// Values at the centre count at nodes where the section has none of their own.
struct Spannungen {
  Umwandlung& u;
  Systeme& systeme;
  bool an_knoten, zufall;
  std::vector<float> mitten = {};  // by row
  std::vector<int> mittenzahl = {};
};

// A random response stores squares. They are roots until each node has its stress.
float wurzel(float x) { return std::sqrt(std::max(x, 0.f)); }
float quadriert(float x) { return x * x; }

void hinzufuegen(float* zeile, int& anzahl, const float* werte) {
  for (int i = 0; i < 6; ++i) zeile[i] += werte[i];
  ++anzahl;
}

void mitte_eintragen(Spannungen& s, int element, const std::array<float, 6>& werte) {
  for (const int knoten : zaehlinhalt(elementknoten_lesen(element))) {
    std::array<float, 6> dort = werte;
    const std::size_t zeile = static_cast<std::size_t>(abschnittszeile(s.u, element, knoten, dort.data()));
    if (zeile) hinzufuegen(&s.mitten[6 * zeile], s.mittenzahl[zeile], dort.data());
  }
}

bool vertauscht(const Eintrag& art, const int* block) {
  const bool mit_hoehen = &art.orte == &schale || &art.orte == &schale_zufall;
  return mit_hoehen && integer2float(block[art.orte[0] - 1]) < integer2float(block[art.orte[3] - 1]);
}

// From the axes that a system has at this place into those of the model.
void spannung_ins_basissystem(const Basissystem& system, const Vektor& ort, float* s) {
  Vektor achsen[3];  // of the model, along those of the system
  for (int i = 0; i < 3; ++i)
    achsen[i] = {punktprodukt(basisrichtung(system, ort, modellachsen[0]), modellachsen[i]),
                 punktprodukt(basisrichtung(system, ort, modellachsen[1]), modellachsen[i]),
                 punktprodukt(basisrichtung(system, ort, modellachsen[2]), modellachsen[i])};
  tensor_drehen(achsen, s);
}

Vektor elementmitte(const int* knoten) {
  Vektor summe{};
  for (const int k : zaehlinhalt(knoten)) summe = summe + knotenort(k);
  return 1. / knoten[0] * summe;
}

// The node of that number, or the one that stands at this place of the element (from 1); 0: it has none.
int ecke_suchen(const int* knoten, int nummer, int stelle) {
  const int* ecke = std::find(knoten + 1, knoten + 1 + knoten[0], interne_knotennummer[nummer]);
  return ecke != knoten + 1 + knoten[0] ? *ecke : stelle <= knoten[0] ? knoten[stelle] : 0;
}

// The second word of a solid is the system of its stresses: 0 is the basic one.
const Basissystem* spannungssystem(Spannungen& s, const Eintrag& art, const int* woerter) {
  const bool genannt = &art.orte == &solid || (s.zufall && &art.orte == &solid_kurz);
  if (!genannt || woerter[1] == 0) return nullptr;
  if (!s.zufall) return system_suchen(s.systeme, woerter[1]);
  s.u.schaden = "Zufallsspannungen in eigenen Koordinatensystemen werden nicht umgerechnet";
  return nullptr;
}

// Numbers of elements and grids have the device of the output as their last digit; grids in stress tables have not.
void element_eintragen(Spannungen& s, const Eintrag& art, const int* woerter) {
  const int element = zuordnen(s.u, interne_elementnummer, woerter[0] / 10);
  if (element == 0 || elementklasse(element) != art.klasse) return;
  const int* knoten = elementknoten_lesen(element);
  const bool schale = art.klasse == KLASSE_SCHALE;
  const Wertorte& orte = &art.orte == &eben_xy && rotationssymmetrisch_lesen() == 1 ? eben_xz : art.orte;
  const float winkel = schale ? schalenwinkel_bestimmen(ACHSE_NASTRAN, element) : 0;
  const Basissystem* system = spannungssystem(s, art, woerter);
  for (int b = 0; b < art.bloecke(); ++b) {
    const int* block = woerter + art.vorspann + b * art.blockbreite;
    const bool mitte = art.mitte && b == 0;
    const int k = mitte ? 0 : ecke_suchen(knoten, block[0], b + (art.mitte ? 0 : 1));
    std::array<float, 6> werte;
    for (std::size_t i = 0; i < 6; ++i) werte[i] = orte[i] ? integer2float(block[orte[i]]) : 0;
    if (system) spannung_ins_basissystem(*system, k ? knotenort(k) : elementmitte(knoten), werte.data());
    if (vertauscht(art, block)) std::swap_ranges(werte.begin(), werte.begin() + 3, werte.begin() + 3);
    if (s.zufall && s.an_knoten) std::ranges::transform(werte, werte.begin(), wurzel);
    if (schale && (!s.zufall || s.an_knoten))
      for (const std::size_t flaeche : {0, 3}) nastran_und_ansys_schalenspannungen_umrechnen(winkel, &werte[flaeche]);
    if (!s.an_knoten) {
      if (mitte || !art.mitte) hinzufuegen(wertezeile(s.u, element), beitragszahl(s.u, element), werte.data());
    } else if (mitte) {
      mitte_eintragen(s, element, werte);
    } else if (k) {
      knotenwerte_addieren(s.u, element, k, werte);
    }
  }
}

// Calls f(entry) for each element of a record.
template <class Funktion>
void elemente_besuchen(const Eintrag& art, const std::vector<int>& woerter, Funktion f) {
  const std::size_t breite = static_cast<std::size_t>(art.breite());
  for (std::size_t i = 0; i + breite <= woerter.size(); i += breite) f(&woerter[i]);
}

// An optimization repeats its tables for each design, of which the last one counts. Superelements repeat them, too, but with
// other elements. So for each type that comes again in tables of one kind: the place of the last record that has element i.
using Letzte_saetze = std::map<std::pair<Tabellenart, int>, std::vector<long long>>;
Letzte_saetze letzte_saetze_bestimmen(Op2saetze& saetze, std::span<const Datensatz> tabellen) {
  Letzte_saetze letzte;
  std::vector<int> woerter;
  for (const Datensatz& satz : tabellen) {
    const Eintrag* art = eintrag_suchen(satz);
    if (!art || std::ranges::count(tabellen, satz.gruppe(), &Datensatz::gruppe) < 2) continue;
    if (!eintraege_lesen(saetze, satz, woerter)) continue;
    std::vector<long long>& orte = letzte[satz.gruppe()];
    orte.resize(static_cast<std::size_t>(element_anzahl()) + 1);
    elemente_besuchen(*art, woerter, [&](const int* eintrag) { orte[interne_elementnummer[eintrag[0] / 10]] = satz.ort; });
  }
  return letzte;
}

bool spannungen_lesen(Umwandlung& u, Op2saetze& saetze, Systeme& systeme, const Fall& fall, bool an_knoten) {
  werte_leeren(u);
  Spannungen s{u, systeme, an_knoten, std::ranges::any_of(fall.saetze, &Datensatz::zufall)};
  if (an_knoten) {
    s.mitten.resize(6 * u.beitraege.size());
    s.mittenzahl.resize(u.beitraege.size());
  }
  std::vector<Datensatz> tabellen;
  std::ranges::copy_if(fall.saetze, std::back_inserter(tabellen),
                       [](const Datensatz& satz) { return !hat_verschiebungen(satz.tabelle); });
  const Letzte_saetze letzte = letzte_saetze_bestimmen(saetze, tabellen);
  // Nonlinear runs have a table for the elements that are linear, too. These come first, and count where an element is in both.
  std::vector<bool> linear(static_cast<std::size_t>(element_anzahl()) + 1);
  std::vector<int> woerter;
  for (const Datensatz& satz : tabellen) {
    if (!eintraege_lesen(saetze, satz, woerter)) continue;
    const Eintrag* art = eintrag_suchen(satz);
    if (!art) {
      const int element = woerter.empty() ? 0 : interne_elementnummer[woerter[0] / 10];
      if (element && !linear[element] && elementklasse(element) != KLASSE_OHNE)
        u.schaden = formatiert("Spannungen der Elementart %i werden nicht gelesen", satz.elementtyp);
      continue;
    }
    const auto orte = letzte.find(satz.gruppe());
    elemente_besuchen(*art, woerter, [&](const int* eintrag) {
      const int element = interne_elementnummer[eintrag[0] / 10];
      if (satz.tabelle == NICHTLINEARE_SPANNUNGEN && linear[element]) return;
      linear[element] = linear[element] || satz.tabelle == SPANNUNGSTABELLE;
      if (orte == letzte.end() || orte->second[element] == satz.ort) element_eintragen(s, *art, eintrag);
    });
  }
  bool gefunden = false;
  for (int i = 1; i < static_cast<int>(u.beitraege.size()); ++i) {
    if (an_knoten && beitragszahl(u, i) == 0) {
      std::copy_n(&s.mitten[6 * static_cast<std::size_t>(i)], 6, wertezeile(u, i));
      beitragszahl(u, i) = s.mittenzahl[i];
    }
    gefunden |= beitragszahl(u, i) > 0;
  }
  werte_mitteln(u);
  if (an_knoten) knotenspannungen_zwischenknoten(u);
  if (an_knoten && s.zufall) {
    groesste_abschnitte_waehlen(u);
    u.nach_abschnitten = false;
    std::ranges::transform(u.werte, u.werte.begin(), quadriert);
  }
  return gefunden;
}

// ---- Displacements: {number, kind, three displacements, three rotations}

bool verschiebungen_lesen(Umwandlung& u, Op2saetze& saetze, const Knotensysteme& systeme, const Fall& fall) {
  constexpr std::size_t breite = 8;
  werte_leeren(u);
  bool gefunden = false;
  std::vector<int> woerter;
  for (const Datensatz& satz : fall.saetze) {
    if (!hat_verschiebungen(satz.tabelle)) continue;
    if (satz.breite > 0 && satz.breite != breite) {
      u.schaden = "komplexe Verschiebungen werden nicht gelesen";
      continue;
    }
    if (!eintraege_lesen(saetze, satz, woerter)) continue;
    for (std::size_t i = 0; i + breite <= woerter.size(); i += breite) {
      const int knoten = zuordnen(u, interne_knotennummer, woerter[i] / 10);
      if (knoten == 0) continue;
      float* zeile = wertezeile(u, knoten);
      beitragszahl(u, knoten) = 1;
      for (std::size_t j = 0; j < 6; ++j) zeile[j] = integer2float(woerter[i + 2 + j]);
      for (float* drei : {zeile, zeile + 3})
        if (satz.tabelle == VERSCHIEBUNGSTABELLE) ablegen(aus_knotenachsen(systeme, knoten, vektor(drei)), drei);
      gefunden = true;
    }
  }
  return gefunden;
}

// Not where the same displacements stand in the basic system as well.
bool braucht_knotensysteme(const Fall& fall) {
  const auto hat = [&fall](Tabellenart art) { return std::ranges::count(fall.saetze, art, &Datensatz::tabelle) > 0; };
  return hat(VERSCHIEBUNGSTABELLE) && !hat(BASISVERSCHIEBUNGEN);
}

void op2_lesen(Umwandlung& u) {
  Op2saetze saetze{u.datei};
  const std::vector<Fall> faelle = faelle_auflisten(u, saetze);
  Systeme systeme{u};
  Knotensysteme knotensysteme;
  if (u.anforderung & UM_VERSCHIEBUNGEN && std::ranges::any_of(faelle, braucht_knotensysteme)) {
    if (!systeme_erfragen(systeme)) u.hinweis = achsen_unbekannt;
    knotensysteme = systeme.gefunden.value_or(Knotensysteme{});
    for (const auto& [knoten, nummer] : knotensysteme.eigene)
      if (nummer > 0) system_suchen(systeme, nummer);
  }
  int lastfall = 0;
  for (const Fall& fall : faelle) {
    bool gezaehlt = false;
    u.zeit = fall.zeit;
    const auto ablegen = [&](bool gelesen, auto schreiben) {
      if (!gelesen) return;
      if (!gezaehlt) ++lastfall;
      gezaehlt = true;
      schreiben(u, lastfall, fall.name);
    };
    if (u.anforderung & UM_VERSCHIEBUNGEN) ablegen(verschiebungen_lesen(u, saetze, knotensysteme, fall), verschiebungen_ablegen);
    if (u.anforderung & UM_KNOTENSPANNUNGEN) ablegen(spannungen_lesen(u, saetze, systeme, fall, true), knotenspannungen_ablegen);
    if (u.anforderung & UM_ELEMENTSPANNUNGEN)
      ablegen(spannungen_lesen(u, saetze, systeme, fall, false), elementspannungen_ablegen);
  }
}

constexpr Fremdformat nastran{
    .nummer = ERGEBNIS_OP2, .wort = "Nastran", .fortschritt = ZEILEN_MIT_NUMMER, .lesen = op2_lesen, .abschnitte = true};

}  // namespace

int nastran_ergebnisdatei_in_bof_datei(int anforderung, std::string& pfad) {
  return ergebnisdatei_umwandeln(nastran, anforderung, pfad);
}

int nastran_ergebnislastfallname_in_bof_datei(std::string& pfad) { return lastfallnamen_auflisten(nastran, pfad); }

}  // namespace korvex
