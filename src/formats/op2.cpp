#include "formats/op2.h"

#include <algorithm>
#include <span>
#include <string_view>
#include <utility>
#include <vector>

#include "editing/elementbau.h"
#include "formats/lesemeldungen.h"
#include "formats/nastran_elemente.h"
#include "formats/nastran_ungelesenes.h"
#include "formats/op2_saetze.h"
#include "model/element.h"
#include "model/knoten.h"
#include "model/nummernkarte.h"
#include "model/protokoll.h"
#include "model/topologie.h"

namespace korvex {

namespace {

using Datensaetze = std::vector<std::vector<int>>;

// Stands behind the name of the first table from there on that begins so.
bool tabelle_suchen(Op2saetze& s, std::string_view anfang, long long von = 0) {
  if (!ort_setzen(s.datei, von)) return false;
  for (std::string name; tabellenname_lesen(s, name);) {
    if (name.starts_with(anfang)) return true;
    for (int schluss = -1; schluss != 0;)
      if (!op2satz_lesen(s, nullptr, schluss)) return false;
  }
  return false;
}

// Of the first table, which others of its kind may repeat, or of all. Of one that is cut the records up to there.
Datensaetze tabelle_lesen(Op2saetze& s, std::string_view anfang, bool alle = false) {
  Datensaetze saetze;
  for (long long von = 0; tabelle_suchen(s, anfang, von); von = s.datei.ort) {
    int schluss = -1;
    for (int satz = 0; schluss != 0; ++satz)
      if (!op2satz_lesen(s, satz < op2kopfsaetze ? nullptr : &saetze.emplace_back(), schluss)) return saetze;
    if (!alle) break;
  }
  return saetze;
}

struct Op2grid {
  int nummer, system, eigenes;  // the system of its place, and that of its degrees of freedom
  float xyz[3];
};
struct Op2knoten {
  std::vector<Op2grid> grids = {};
  Systemangaben systeme = {};
};

// Entries of grids: number, system, three coordinates of one word or two, the node's own system, and two words more.
void gridsatz_einlesen(std::span<const int> satz, int worte, Op2knoten& netz) {
  const std::size_t w = static_cast<std::size_t>(worte), eigenes = 2 + 3 * w, breite = eigenes + 3;
  for (; satz.size() >= breite; satz = satz.subspan(breite)) {
    Op2grid grid{satz[0], satz[1], satz[eigenes], {}};
    for (std::size_t i = 0; i < 3; ++i)
      grid.xyz[i] = w == 1 ? i2f(&satz[2 + i]) : static_cast<float>(integer2double(&satz[2 + 2 * i]));
    netz.grids.push_back(grid);
  }
}

// Entries of systems: number, kind, one word, the system they are given in, and nine coordinates; or three grids at once.
void systemsatz_einlesen(std::span<const int> satz, int art, bool knoten, Op2knoten& netz) {
  constexpr std::size_t mit_knoten = 6, mit_floats = 13, mit_doubles = 22;
  const bool floats = satz.size() % mit_floats == 0 && (satz.size() <= mit_floats || satz[mit_floats + 1] == art);
  const std::size_t breite = knoten ? mit_knoten : floats ? mit_floats : mit_doubles;
  for (; satz.size() >= breite; satz = satz.subspan(breite)) {
    Systemangabe angabe{art, knoten ? 0 : satz[3], {}, {}};
    const auto wert = [&](std::size_t i) {
      return breite == mit_floats ? double{i2f(&satz[4 + i])} : integer2double(&satz[4 + 2 * i]);
    };
    for (std::size_t i = 0; i < 3; ++i)
      if (knoten)
        angabe.knoten[i] = satz[3 + i];
      else
        angabe.punkte[i] = {wert(3 * i), wert(3 * i + 1), wert(3 * i + 2)};
    netz.systeme.emplace(satz[0], angabe);
  }
}

struct Systemschluessel {
  int schluessel[2], art;
  bool knoten;
} constexpr systemschluessel[] = {
    {{2101, 21}, SYSTEM_RECHTWINKLIG, false}, {{2001, 20}, SYSTEM_ZYLINDRISCH, false}, {{2201, 22}, SYSTEM_SPHAERISCH, false},
    {{1801, 18}, SYSTEM_RECHTWINKLIG, true},  {{1701, 17}, SYSTEM_ZYLINDRISCH, true},  {{1901, 19}, SYSTEM_SPHAERISCH, true},
};

// A double fills two short words, or a long one. Files of short words may hold floats too: the key tells.
Op2knoten knoten_lesen(Op2saetze& s, bool alle = false) {
  constexpr int lange_worte = 8, mit_floats = 1;
  Op2knoten netz;
  for (const std::vector<int>& satz : tabelle_lesen(s, "GEOM1", alle)) {
    if (satz.size() < 3) continue;
    const std::span<const int> eintraege = std::span(satz).subspan(3);
    if (satz[0] == 4501 && satz[1] == 45)
      gridsatz_einlesen(eintraege, s.wortbreite == lange_worte || satz[2] == mit_floats ? 1 : 2, netz);
    for (const Systemschluessel& k : systemschluessel)
      if (std::equal(k.schluessel, k.schluessel + 2, satz.begin())) systemsatz_einlesen(eintraege, k.art, k.knoten, netz);
  }
  return netz;
}

// Entries of elements: number, property, grids, and values that differ in number between programs and versions. A third word
// of the key is the version too. Elements without a type are only named.
struct Elementschluessel {
  int schluessel[2];
  std::string_view name;
  std::size_t breiten[3];
  int typ = 0, grids = 0;
} constexpr elementschluessel[] = {
    {{5959, 59}, "CTRIA3", {13, 10}, E_DREIECK3, 3},
    {{2958, 51}, "CQUAD4", {14, 11}, E_VIERECK4, 4},
    {{4801, 48}, "CTRIA6", {14, 13}, E_DREIECK6, 6},
    {{4701, 47}, "CQUAD8", {17, 16, 15}, E_VIERECK8, 8},
    {{5508, 55}, "CTETRA", {12}, E_TETRAEDER10, 10},
    {{4108, 41}, "CPENTA", {17}, E_KEIL15, 15},
    {{7308, 73}, "CHEXA", {22}, E_HEXAEDER20, 20},
    {{3001, 30}, "CROD", {4}, E_STAB, 2},
    {{2408, 24}, "CBAR", {16}, E_BALKEN, 2},
    {{5408, 54}, "CBEAM", {18}, E_BALKEN, 2},
    {{201, 2}, "CDAMP1", {6}},
    {{301, 3}, "CDAMP2", {6}},
    {{401, 4}, "CDAMP3", {4}},
    {{501, 5}, "CDAMP4", {4}},
    {{601, 6}, "CELAS1", {6}},
    {{701, 7}, "CELAS2", {8}},
    {{801, 8}, "CELAS3", {4}},
    {{901, 9}, "CELAS4", {5}},
    {{1001, 10}, "CMASS1", {6}},
    {{1101, 11}, "CMASS2", {6}},
    {{1201, 12}, "CMASS3", {4}},
    {{1301, 13}, "CMASS4", {4}},
    {{1401, 14}, "CONM1", {24}},
    {{1501, 15}, "CONM2", {13}},
    {{1601, 16}, "CONROD", {8}},
    {{1908, 19}, "CGAP", {9}},
    {{2608, 26}, "CBUSH", {14}},
    {{3101, 31}, "CSHEAR", {6}},
    {{3701, 37}, "CTUBE", {4}},
    {{3901, 39}, "CVISC", {4}},
    {{5201, 52}, "PLOTEL", {3}},
};

// The width at which every entry has a number and corners where they belong; 0 = none.
std::size_t eintragsbreite(const Elementschluessel& art, std::span<const int> eintraege) {
  const auto ecken = static_cast<std::size_t>(std::min(art.grids, 3));
  const auto passt = [&](std::size_t breite) {
    if (!breite || eintraege.size() % breite) return false;
    constexpr int groesste_nummer = 100'000'000;  // a float is larger
    const auto nummer = [](int wort) { return wort > 0 && wort <= groesste_nummer; };
    for (std::size_t i = 0; i < eintraege.size(); i += breite)
      if (!nummer(eintraege[i]) || !std::ranges::all_of(eintraege.subspan(i + 2, ecken), nummer)) return false;
    return true;
  };
  const auto* breite = std::ranges::find_if(art.breiten, passt);
  return breite == std::end(art.breiten) ? 0 : *breite;
}

// A hexahedron is a wedge when an edge has no length, neither below nor above.
void keil_erkennen(std::vector<int>& element) {
  if (elementgestalt(element[0]).grundtyp != E_HEXAEDER8) return;
  const auto unten = element.begin() + 4, oben = unten + 4;
  for (int i = 0; i < 4; ++i) {
    const int naechste = (i + 1) % 4;
    if (unten[i] != unten[naechste] || oben[i] != oben[naechste]) continue;
    element.erase(oben + i);
    element.erase(unten + i);
    element[0] = E_KEIL6;
    element[3] = 6;
    return;
  }
}

void elementsatz_einlesen(std::span<const int> satz) {
  constexpr std::size_t schluesselworte = 3;
  if (satz.size() <= schluesselworte) return;  // the end of the table
  const auto* art = std::ranges::find_if(
      elementschluessel, [&](const Elementschluessel& e) { return std::equal(e.schluessel, e.schluessel + 2, satz.begin()); });
  if (art == std::end(elementschluessel)) return auslassung(AUSGELASSENES_ELEMENT, "Elementart " + std::to_string(satz[0]));
  satz = satz.subspan(schluesselworte);
  const std::size_t breite = eintragsbreite(*art, satz);
  if (breite == 0 || !art->typ) {
    for (std::size_t i = 0; i < (breite ? satz.size() / breite : 1); ++i) auslassung(art_der_karte(art->name), art->name);
    return;
  }
  const int property = zusatzproperty_bestimmen(art->typ, 0);
  std::vector<int> element;
  for (; !satz.empty(); satz = satz.subspan(breite)) {
    const std::span<const int> grids = satz.subspan(2, static_cast<std::size_t>(art->grids));
    if (!nastranelement_zusammenstellen(art->typ, satz[0], grids, element)) {
      auslassung(AUSGELASSENES_ELEMENT, std::string(art->name) + " mit fehlenden Knoten");
      continue;
    }
    keil_erkennen(element);
    element[2] = property;
    element_schreiben(element.data());
  }
}

}  // namespace

int geometrie_aus_op2_datei(int modus, const std::string& pfad) {
  Datenleser datei;
  if (!daten_oeffnen(datei, pfad)) return 0;
  Op2saetze saetze{datei};
  if (modus == 0) return tabelle_suchen(saetze, "GEOM2");

  const int erster = knoten_anzahl() + 1, erstes = element_anzahl() + 1;
  Op2knoten netz = knoten_lesen(saetze);
  std::vector<int> systemnummern;
  for (const Op2grid& grid : netz.grids) {
    knoten_schreiben(grid.nummer, grid.xyz);
    systemnummern.push_back(grid.system);
  }
  knotennummern_anlegen(erster);
  knoten_ins_basissystem(std::move(netz.systeme), erster, std::move(systemnummern));
  for (const std::vector<int>& satz : tabelle_lesen(saetze, "GEOM2")) elementsatz_einlesen(satz);
  nummernkarten_loeschen();
  if (netz.grids.empty() && tabelle_suchen(saetze, "O"))  // OUGV1, OES1X1, ...
    lesemeldung_merken(true, [](Wortwahl wort) { return std::string(wort("die Datei enthaelt Ergebnisse, aber kein Modell")); });
  debug("    " + std::to_string(knoten_anzahl() - erster + 1) + " Knoten eingelesen");
  debug("    " + std::to_string(element_anzahl() - erstes + 1) + " Elemente eingelesen");
  return 0;
}

std::optional<Knotensysteme> op2_knotensysteme(const std::string& pfad) {
  Datenleser datei;
  if (!daten_oeffnen(datei, pfad)) return {};
  Op2saetze saetze{datei};
  Op2knoten netz = knoten_lesen(saetze, true);  // each superelement has a table; of a node that comes again the first one counts
  if (netz.grids.empty()) return {};
  std::unordered_map<int, int> eigene;
  for (const Op2grid& grid : netz.grids)
    if (const int knoten = interne_knotennummer[grid.nummer]) eigene.emplace(knoten, grid.eigenes);
  std::erase_if(eigene, [](const auto& e) { return e.second == 0; });
  return modell_knotensysteme(std::move(netz.systeme), std::move(eigene));
}

}  // namespace korvex
