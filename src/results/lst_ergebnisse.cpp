// The partner's stress file (.lst), a text file whose header tells what its columns mean:
//
//   Number_of_headlines 4
//   Number_of_columns 5
//   Kind_of_delimiter ';'
//   Meaning_of_parameters_begin num tc sx sy sz
//   12;4;1.5;;2.0                    node 12
//
// Attributes of nodes and elements become records of the model.
#include <algorithm>
#include <array>
#include <cmath>

#include "formats/fremddatei.h"
#include "formats/modellimport.h"
#include "model/einstellungen.h"
#include "model/element.h"
#include "model/knoten.h"
#include "model/modelldatei.h"
#include "model/nummernkarte.h"
#include "model/randbedingung.h"
#include "model/text.h"
#include "model/verweise.h"
#include "platform/datei.h"
#include "results/fremdformate.h"

namespace korvex {

namespace {

// Where a column goes. SX to TYZ is the stress of a solid or of a shell's upper face, SXU to TXYU that of the lower one.
enum Spalte { KEINE, NUMMER, ZEILENART, SX, SY, SZ, TXY, TXZ, TYZ, SXU, SYU, TXYU, ATTRIBUT };
// ATTRIBUT is 12, so a row has 22 places. SX to TYZ must stay next to each other, as they are
// copied as six values in one go.
constexpr int attribute = 10, spalten = ATTRIBUT + attribute;

struct Spaltenname {
  std::string_view name;
  int spalte;
};
// The offset behind ATTRIBUT decides the record, not the place in this list: wln, at offset 9,
// becomes attribute 10.
constexpr Spaltenname spaltennamen[] = {  // longer ones first
    {"txyu", TXYU},
    {"sxu", SXU},
    {"syu", SYU},
    {"txy", TXY},
    {"txz", TXZ},
    {"tyz", TYZ},
    {"num", NUMMER},
    {"temp", ATTRIBUT},
    {"fat", ATTRIBUT + 2},
    {"wno", ATTRIBUT + 3},
    {"wnr", ATTRIBUT + 7},
    {"wld", ATTRIBUT + 8},
    {"wln", ATTRIBUT + 9},
    {"ra ", ATTRIBUT + 1},
    {"bd", ATTRIBUT + 4},
    {"kv", ATTRIBUT + 5},
    {"ks", ATTRIBUT + 6},
    {"sx", SX},
    {"sy", SY},
    {"sz", SZ},
    {"tc", ZEILENART}};

enum Zeilenart { ELEMENTZEILE = 1, KNOTENZEILE = 4, SCHALENKNOTENZEILE = 7 };

// The last name within the word counts.
int spalte_bestimmen(const std::string& wort) {
  int spalte = KEINE;
  for (std::size_t i = 0; i < wort.size(); ++i) {
    const auto* n =
        std::ranges::find_if(spaltennamen, [&](const Spaltenname& s) { return wort.compare(i, s.name.size(), s.name) == 0; });
    // Passes over txy right behind sg, so sgtxy stays without a meaning, while sgtxyu still counts
    // as TXYU.
    if (n == std::end(spaltennamen) || (n->spalte == TXY && i >= 2 && wort.compare(i - 2, 2, "sg") == 0)) continue;
    spalte = n->spalte;
    // Goes on behind the name found: in tempsx, temp is followed by sx, and SX is the result.
    i += n->name.size() - 1;
  }
  return spalte;
}

using Zeilenwerte = std::array<float, spalten>;
struct Lstdatei {
  Umwandlung& u;
  long long kopfzeilen = -1;  // without the key there are no data
  std::size_t anzahl = 0;
  std::string trenner = {};
  std::vector<int> bedeutung = {};
  int achse = 0;  // in which a shell's stresses are given; 0 = ours

  std::vector<float> elementwerte = {};  // six for each, as those of the nodes
  // Nodes that have had a line of kind KNOTENZEILE; shell lines that come later for them are
  // ignored.
  std::vector<bool> aus_knotenzeile = {};
  bool hat_knoten = false, hat_elemente = false;
  std::array<std::vector<std::pair<int, float>>, attribute> am_knoten = {}, am_element = {};  // index and value
};

constexpr std::size_t groesste_spalte = 99;

void kopfzeile_lesen(Lstdatei& d, std::string_view zeile) {
  std::vector<std::string_view> worte;
  wortfelder_lesen(zeile, worte);
  const std::string_view wert = worte.size() > 1 ? worte[1] : std::string_view();
  if (worte[0] == "Number_of_headlines") d.kopfzeilen = fremdganzzahl(wert);
  // Clamped before the cast, as a negative count would turn into a huge one.
  if (worte[0] == "Number_of_columns") d.anzahl = static_cast<std::size_t>(std::clamp(fremdganzzahl(wert), 0, 100));
  if (worte[0] == "Kind_of_delimiter") {
    // Without an opening quote anfang + 1 wraps to 0 and the second search fails too, so a missing
    // quote gives an empty delimiter and lines are split into words.
    const std::size_t anfang = zeile.find('\''), ende = zeile.find('\'', anfang + 1);
    d.trenner = ende == std::string_view::npos ? "" : gekuerzt(zeile.substr(anfang + 1, ende - anfang - 1));
  }
  if (worte[0] == "Meaning_of_parameters_begin") {
    d.bedeutung.clear();
    // The added blank lets ra match at the end of a word only. For num tc sx the list becomes
    // KEINE, NUMMER, ZEILENART, SX: place 0 belongs to the key itself, so columns count from 1.
    for (const std::string_view wort : worte) d.bedeutung.push_back(spalte_bestimmen(std::string(wort) + ' '));
    d.bedeutung[0] = KEINE;
  }
  if (worte[0] == "Shell_stress_orientation") {
    if (gleiches_wort(wert, "NASTRAN")) d.achse = ACHSE_NASTRAN;
    if (gleiches_wort(wert, "ANSYS")) d.achse = ACHSE_ANSYS;
  }
}

void felder_bestimmen(const Lstdatei& d, std::string_view zeile, std::vector<std::string_view>& felder) {
  if (d.trenner.empty()) return wortfelder_lesen(zeile, felder);
  felder.clear();
  // Empty fields are kept, or later columns would move: 12;4;1.5;;2.0 gives five, the fourth of
  // them empty.
  for (std::size_t ende; (ende = zeile.find(d.trenner)) != std::string_view::npos; zeile.remove_prefix(ende + d.trenner.size()))
    felder.push_back(gekuerzt(zeile.substr(0, ende)));
  felder.push_back(gekuerzt(zeile));
}

void elementzeile_eintragen(Lstdatei& d, int element, const Zeilenwerte& w) {
  // Elements count from 1, values from 0: element 3 starts at place 12.
  float* ziel = &d.elementwerte[6 * (static_cast<std::size_t>(element) - 1)];
  const int klasse = elementklasse(element);
  if (klasse == KLASSE_OHNE) return;
  d.hat_elemente = true;
  std::copy_n(&w[SX], 6, ziel);
  if (klasse == KLASSE_SOLID) return;
  // A shell keeps two plane states instead of a tensor: x, y and xy of the upper face, then of the
  // lower.
  const float flaechen[] = {w[SX], w[SY], w[TXY], w[SXU], w[SYU], w[TXYU]};
  std::copy_n(flaechen, 6, ziel);
  if (d.achse == 0) return;
  const float winkel = schalenwinkel_bestimmen(static_cast<Schalenachse>(d.achse), element);
  nastran_und_ansys_schalenspannungen_umrechnen(winkel, ziel);
  nastran_und_ansys_schalenspannungen_umrechnen(winkel, ziel + 3);
}

void knotenzeile_eintragen(Lstdatei& d, int knoten, int art, const Zeilenwerte& w) {
  float* ziel = wertezeile(d.u, knoten);
  const bool schale = knotenklasse(d.u, knoten) == KLASSE_SCHALE;
  d.hat_knoten = true;
  if (art == SCHALENKNOTENZEILE) {
    if (d.aus_knotenzeile[knoten]) return;
    const float flaechen[] = {w[SX], w[SY], w[SZ], w[SXU], w[SYU], w[TXYU]};  // the shear has the column of the third stress
    std::copy_n(flaechen, 6, ziel);
    return;
  }
  d.aus_knotenzeile[knoten] = true;
  // Of several lines each component keeps the value of largest magnitude with its sign: 3, -5 and
  // 4 leave -5. The six may thus come from different lines.
  for (std::size_t i = 0; i < 6 && !schale; ++i)
    if (std::abs(w[SX + i]) > std::abs(ziel[i])) ziel[i] = w[SX + i];
}

void datenzeile_lesen(Lstdatei& d, const std::vector<std::string_view>& felder) {
  Zeilenwerte w{};
  int nummer = 0, art = 0;
  // Runs to the shortest of line, announced columns and meanings, so nothing is read outside them.
  // Columns that are missing leave their value at 0.
  for (std::size_t i = 1; i <= std::min({felder.size(), d.anzahl, groesste_spalte}) && i < d.bedeutung.size(); ++i) {
    const int spalte = d.bedeutung[i];
    if (spalte == NUMMER) nummer = fremdganzzahl(felder[i - 1]);
    if (spalte == ZEILENART) art = fremdganzzahl(felder[i - 1]);
    // Columns without a meaning land in place KEINE, which nobody reads.
    w[spalte] = fremdzahl(felder[i - 1]);
  }
  const bool element = art == ELEMENTZEILE;
  if (!element && art != KNOTENZEILE && art != SCHALENKNOTENZEILE) return;
  const int index = zuordnen(d.u, element ? interne_elementnummer : interne_knotennummer, nummer);
  // A number that finds no index drops the line with its attributes.
  if (index == 0) return;
  if (element)
    elementzeile_eintragen(d, index, w);
  else
    knotenzeile_eintragen(d, index, art, w);
  // All ten are noted, with 0 for those without a column; attribute_speichern picks the ones the
  // header names.
  for (std::size_t k = 0; k < attribute; ++k) (element ? d.am_element : d.am_knoten)[k].emplace_back(index, w[ATTRIBUT + k]);
}

// Nodes take the mean of their elements that have values.
void elemente_auf_knoten_mitteln(Lstdatei& d) {
  constexpr float null = 1e-6f;
  werte_leeren(d.u);
  for (int e = 1; e <= element_anzahl(); ++e) {
    const float* s = &d.elementwerte[6 * (static_cast<std::size_t>(e) - 1)];
    const int* knoten = elementknoten_lesen(e);
    // An element with nothing but zeros counts as one without values: 12 and 0 at a node give 12,
    // not 6.
    if (std::all_of(s, s + 6, [](float x) { return std::abs(x) <= null; })) continue;
    for (int i = 1; i <= knoten[0]; ++i) {
      // Only elements of the node's class count, since the same six places hold a tensor in a
      // solid and two plane states in a shell.
      if (knotenklasse(d.u, knoten[i]) != elementklasse(e)) continue;
      for (int j = 0; j < 6; ++j) wertezeile(d.u, knoten[i])[j] += s[j];
      ++beitragszahl(d.u, knoten[i]);
    }
  }
  werte_mitteln(d.u);
}

// One record for each attribute; of two values for one node the last one counts.
void attribut_speichern(int typ, int anzahl, const std::vector<std::pair<int, float>>& werte) {
  // Old values are copied into alt before their records are deleted. Pointers tell which indices
  // have a value at all, since 0 can be one, and they stay good because alt keeps its size.
  std::vector<const float*> neu(static_cast<std::size_t>(anzahl) + 1);
  std::vector<float> alt(neu.size());
  for (int r = 1; r <= randbedingungen_anzahl(); ++r) {
    const int* satz = randbedingungen_lesen(r);
    if (satz[1] != typ) continue;
    for (int i = 2; i + 1 <= satz[0]; i += 2)
      if (satz[i] >= 1 && satz[i] <= anzahl) {
        float& wert = alt[satz[i]];
        wert = i2f(satz + i + 1);
        neu[satz[i]] = &wert;
      }
    // Deleted after the loop, so the numbers of the records don't change while it runs.
    randbedingungen_markieren(r, 1);
  }
  markierte_randbedingungen_loeschen();
  for (const auto& [index, wert] : werte) neu[index] = &wert;
  std::vector<int> satz = {0, typ};
  for (int i = 1; i <= anzahl; ++i)
    if (const float* wert = neu[i]) satz.insert(satz.end(), {i, f2i(wert)});
  // Word 0 counts the words behind it: values at 3 and 7 give type, 3, value, 7, value, so 5.
  satz[0] = static_cast<int>(satz.size()) - 1;
  randbedingungen_schreiben(satz.data());
}

void attribute_speichern(const Lstdatei& d, bool an_knoten) {
  bool gespeichert = false;
  for (int k = 0; k < attribute; ++k) {
    // Without its column an attribute is skipped, and its earlier records stay as they are.
    if (std::ranges::find(d.bedeutung, ATTRIBUT + k) == d.bedeutung.end()) continue;
    gespeichert = true;
    const std::size_t i = static_cast<std::size_t>(k);
    if (an_knoten)
      lstdatei_knotenattribute_speichern(k + 1, d.am_knoten[i]);
    else
      lstdatei_elementattribute_speichern(k + 1, d.am_element[i]);
  }
  // The partner reads them there. Nobody else wants a saved model to change because results were looked at.
  const std::string modell = korvex_geometriedatei();
  if (gespeichert && viewer4tolvare() && !modell.empty() &&
      !korvexdaten_schreiben(modell.substr(0, endungspunkt(modell)) + ".kvx"))
    d.u.schaden = "das Modell mit ihren Attributen kann nicht gespeichert werden";
}

void lst_lesen(Umwandlung& u) {
  constexpr std::string_view lastfall = "L_1";
  if (u.nur_namen) return knotenspannungen_ablegen(u, 1, lastfall);
  Lstdatei d{u};
  d.elementwerte.resize(u.werte.size());
  d.aus_knotenzeile.resize(static_cast<std::size_t>(knoten_anzahl()) + 1);
  std::vector<std::string_view> felder;
  std::string_view zeile;
  // Empty lines count too, since the length of the header is compared with the line number in the
  // file.
  for (long long nummer = 1; zeile_lesen(u.datei, zeile); ++nummer) {
    zeile = gekuerzt(zeile);
    if (zeile.empty()) continue;
    // A key line is known by a capital letter in front and an underscore, wherever in the file it
    // stands; data lines are taken only behind the header.
    const bool schluessel = (zeile[0] >= 'A' && zeile[0] <= 'Z') && zeile.find('_') != std::string_view::npos;
    if (schluessel) {
      kopfzeile_lesen(d, zeile);
    } else if (d.kopfzeilen >= 0 && nummer > d.kopfzeilen) {
      felder_bestimmen(d, zeile, felder);
      datenzeile_lesen(d, felder);
    }
  }
  if (!u.getroffen) return;
  const bool an_knoten = u.anforderung & UM_KNOTENSPANNUNGEN, umrechnen = an_knoten ? !d.hat_knoten : !d.hat_elemente;
  // Comes first, as the part for the elements puts its own values into u.werte.
  if (an_knoten) {
    if (umrechnen) elemente_auf_knoten_mitteln(d);
    knotenspannungen_ablegen(u, 1, lastfall);
  }
  if (u.anforderung & UM_ELEMENTSPANNUNGEN) {
    if (d.hat_elemente)
      u.werte = d.elementwerte;
    else
      ansysergebnisse_von_knoten_auf_elemente_projizieren(u);
    elementspannungen_ablegen(u, 1, lastfall);
  }
  // Attributes are stored only if the file had lines of the kind asked for: element lines read for
  // node stresses leave them out.
  if (!umrechnen) attribute_speichern(d, an_knoten);
}

constexpr Fremdformat lst{
    .nummer = ERGEBNIS_LST, .wort = "lst-", .fortschritt = OHNE_ZEILEN, .lesen = lst_lesen, .datei = "Datei"};

}  // namespace

// The attribute counts from 1, and each pair holds an internal index and its value.
void lstdatei_knotenattribute_speichern(int attribut, const std::vector<std::pair<int, float>>& werte) {
  attribut_speichern(R_KNOTENATTRIBUT + attribut, knoten_anzahl(), werte);
}

void lstdatei_elementattribute_speichern(int attribut, const std::vector<std::pair<int, float>>& werte) {
  attribut_speichern(R_ELEMENTATTRIBUT + attribut, element_anzahl(), werte);
}

int lst_ergebnisdatei_in_bof_datei(int anforderung, std::string& pfad) { return ergebnisdatei_umwandeln(lst, anforderung, pfad); }

int lst_ergebnislastfallname_in_bof_datei(std::string& pfad) { return lastfallnamen_auflisten(lst, pfad); }

}  // namespace korvex
