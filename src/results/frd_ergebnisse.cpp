// Results of CalculiX (.frd), a text file:
//
//     3C                             2                                     1      elements, as the solver has computed them
//  -1         1    1    0    1
//  -2         7        10        19        16         9        12        21        18
//  -3
//     1PSTEP                         1           1           1                    one table
//   100CL  101 1.000000000          12                     0    1           1
//  -4  DISP        4    1
//  -5  D1          1    2    1    0
//  -1        10 7.86899E-03 2.29952E-04 7.89375E-02
//  -3
//
// Shells and beams are computed as solids with nodes of their own, which have no number in the model. The list of elements
// tells where they belong: a shell's first corners are those of its lower face.
#include <algorithm>
#include <array>
#include <limits>
#include <span>
#include <utility>

#include "elements/schale_normalen.h"
#include "formats/fremddatei.h"
#include "formats/modellimport.h"
#include "model/element.h"
#include "model/knoten.h"
#include "model/nummernkarte.h"
#include "model/text.h"
#include "model/topologie.h"
#include "results/abschnitte.h"
#include "results/fremdformate.h"
#include "results/umwandlung.h"

namespace korvex {

namespace {

struct Dateiknoten {
  int knoten;  // of the model
  bool hat_werte = false;
  std::array<float, 6> werte = {};  // of the table at hand
  Vektor weg{};                     // its displacement in the output moment at hand
};

// The faces of a shell at one of its nodes, as its section has them (results/abschnitte.h): nodes of the file, by their place in
// `knoten`. With plane output it has one for both.
struct Schalenknoten {
  int element, knoten, unten, oben;
  Zeilenanteil abschnitt;
};

struct Frddatei {
  Umwandlung& u;
  Nummernkarte plaetze = {};             // node number of the file: its place in `knoten`
  std::vector<Dateiknoten> knoten = {};  // those of the model at their index
  std::vector<Schalenknoten> schalen = {};
  std::vector<std::size_t> erster = {};  // in `schalen`, by element
  std::vector<Vektor> normalen = {};     // of `schalen`, without load
  std::string_view zeile = {};
  std::size_t breite = 10;  // of a number; 5 in the short form

  std::string satz = {}, name = {};  // number of the output moment and its value
  int lastfall = 0, gelesen = 0;     // what the load case has already
};

constexpr std::size_t spaltenanfang = 3, wertbreite = 12;

int ganzzahl(const Frddatei& d, std::size_t spalte) {
  return fremdganzzahl(spaltenfeld(d.zeile, spaltenanfang + spalte * d.breite, d.breite));
}

// The last number of a headline: 0 short, 1 long, above that binary.
bool form_bestimmen(Frddatei& d) {
  const std::string_view zeile = gekuerzt(d.zeile);
  const char form = zeile.empty() ? '1' : zeile.back();
  d.breite = form == '0' ? 5 : 10;
  if (form <= '1') return true;
  d.u.schaden = "binaere Tabellen werden nicht gelesen";
  return false;
}

int knoten_eintragen(Frddatei& d, int nummer, int knoten) {
  nummer_eintragen(d.plaetze, nummer, static_cast<int>(d.knoten.size()));
  if (d.plaetze[nummer] == std::ssize(d.knoten)) d.knoten.push_back({knoten});
  return d.plaetze[nummer];
}

// Solids in place of shells and beams. First and last place in their node lists (from 1), by the number of corners:
//
//   8---7     5 to 8 above 1 to 4; then the middles of the edges: below, upright, above
//   5---6
//   4---3     a beam runs from 1, 4, 5, 8 to 2, 3, 6, 7
//   1---2
void schalenknoten_eintragen(Frddatei& d, int element, std::size_t ecken, const std::vector<int>& nummern) {
  for (std::size_t i = 0; i < zaehlinhalt(elementknoten_lesen(element)).size(); ++i) {
    Schalenknoten& k = d.schalen[d.erster[element] + i];
    const std::size_t unten = i < ecken ? i : i + ecken, oben = unten + (i < ecken ? ecken : 2 * ecken);
    k.unten = knoten_eintragen(d, nummern[unten], k.knoten);
    k.oben = knoten_eintragen(d, nummern[oben], k.knoten);
    if (k.abschnitt.anteil.gewendet) std::swap(k.unten, k.oben);
  }
}

void balkenknoten_eintragen(Frddatei& d, const int* balken, const std::vector<int>& nummern) {
  constexpr int enden[] = {1, 2, 2, 1, 1, 2, 2, 1};
  for (std::size_t i = 0; i < std::size(enden) && nummern.size() >= std::size(enden); ++i)
    knoten_eintragen(d, nummern[i], balken[enden[i]]);
}

void element_eintragen(Frddatei& d, int nummer, const std::vector<int>& nummern) {
  const int element = interne_elementnummer[nummer];
  if (element == 0) return;
  const int* knoten = elementknoten_lesen(element);
  const Elementgestalt& gestalt = elementgestalt(elementtyp_lesen(element));
  constexpr std::size_t knoten_des_koerpers[] = {0, 0, 0, 6, 8, 0, 15, 0, 20};  // that a shell of so many becomes
  if (gestalt.dimension == 2 && nummern.size() == knoten_des_koerpers[gestalt.knoten])
    schalenknoten_eintragen(d, element, static_cast<std::size_t>(gestalt.ecken), nummern);
  if (gestalt.dimension == 1) balkenknoten_eintragen(d, knoten, nummern);
}

void elemente_lesen(Frddatei& d) {
  std::vector<int> nummern;
  int element = 0;
  while (zeile_lesen(d.u.datei, d.zeile)) {
    if (d.zeile.starts_with(" -2")) {
      const std::size_t anzahl = (d.zeile.size() - spaltenanfang) / d.breite;
      for (std::size_t i = 0; i < anzahl; ++i) nummern.push_back(ganzzahl(d, i));
      continue;
    }
    element_eintragen(d, element, nummern);
    nummern.clear();
    if (!d.zeile.starts_with(" -1")) return;
    element = ganzzahl(d, 0);
  }
}

void schalen_auflisten(Frddatei& d) {
  d.erster.resize(static_cast<std::size_t>(element_anzahl()) + 1);
  for (int e = 1; e <= element_anzahl(); ++e) {
    if (elementklasse(e) != KLASSE_SCHALE) continue;
    d.erster[e] = d.schalen.size();
    for (const int k : zaehlinhalt(elementknoten_lesen(e))) d.schalen.push_back({e, k, k, k, zeilenanteil_bestimmen(d.u, e, k)});
  }
}

// Shells that share a node of the file have one surface there, with the mean of their normals.
std::vector<Vektor> schalennormalen(const Frddatei& d, bool unter_last) {
  std::vector<Vektor> normalen, summen(d.knoten.size());
  for (std::size_t i = 0; i < d.schalen.size();) {
    const int element = d.schalen[i].element, anzahl = elementknoten_lesen(element)[0];
    const std::span<const Schalenknoten> knoten(&d.schalen[i], static_cast<std::size_t>(anzahl));
    std::vector<Vektor> wege;
    for (const Schalenknoten& k : knoten)
      if (unter_last) wege.push_back(0.5 * (d.knoten[k.unten].weg + d.knoten[k.oben].weg));
    for (int stelle = 1; stelle <= anzahl; ++stelle, ++i) {
      const Schalenknoten& k = d.schalen[i];
      normalen.push_back((k.abschnitt.anteil.gewendet ? -1 : 1) * gewoelbte_normale(element, stelle, wege));
      summen[k.oben] = summen[k.oben] + normalen.back();
    }
  }
  for (std::size_t i = 0; i < normalen.size(); ++i)
    if (d.schalen[i].oben != d.schalen[i].unten) normalen[i] = normiert(summen[d.schalen[i].oben]);
  return normalen;
}

// s: xx, yy, zz, xy, yz, zx in the axes of the model. What acts on a cut across the direction n.
Vektor schnittspannung(const std::array<float, 6>& s, const Vektor& n) {
  return {s[0] * n.x + s[3] * n.y + s[5] * n.z, s[3] * n.x + s[1] * n.y + s[4] * n.z, s[5] * n.x + s[4] * n.y + s[2] * n.z};
}

// Added to a row: xx, yy, xy in the axes of the section.
void flaechenspannung_addieren(const Vektor& e1, const Vektor& e2, const std::array<float, 6>& s, float* zeile) {
  zeile[0] += static_cast<float>(punktprodukt(e1, schnittspannung(s, e1)));
  zeile[1] += static_cast<float>(punktprodukt(e2, schnittspannung(s, e2)));
  zeile[2] += static_cast<float>(punktprodukt(e1, schnittspannung(s, e2)));
}

bool hat_spannungen(const Frddatei& d, const Schalenknoten& k) {
  return k.abschnitt.zeile && d.knoten[k.unten].hat_werte && d.knoten[k.oben].hat_werte;
}

// The normals of the sheets as the stresses have them: with NLGEOM those of the loaded part. The file doesn't tell whether it was
// computed so. But a sheet has no stress across itself: of both answers for the whole part that one holds which leaves less of
// it.
std::vector<Vektor> normalen_der_spannungen(const Frddatei& d) {
  std::vector<Vektor> neue = schalennormalen(d, true);
  double unterschied = 0;
  for (std::size_t i = 0; i < d.schalen.size(); ++i) {
    const Schalenknoten& k = d.schalen[i];
    if (!hat_spannungen(d, k)) continue;
    for (const int seite : {k.unten, k.oben}) {
      const Vektor alter = schnittspannung(d.knoten[seite].werte, d.normalen[i]),
                   neuer = schnittspannung(d.knoten[seite].werte, neue[i]);
      unterschied += punktprodukt(neuer, neuer) - punktprodukt(alter, alter);
    }
  }
  return unterschied < 0 ? neue : d.normalen;
}

// Turns a direction in a sheet as far as its normal has turned.
Vektor mitgedreht(const Vektor& richtung, const Vektor& alte, const Vektor& neue) {
  const Vektor summe = alte + neue;
  const double quadrat = punktprodukt(summe, summe);
  return quadrat > 0 ? normiert(richtung - 2 * punktprodukt(neue, richtung) / quadrat * summe) : richtung;
}

// The file has no rotations.
bool verschiebungen_eintragen(Frddatei& d) {
  bool getroffen = false;
  for (Dateiknoten& k : d.knoten) {
    if (!k.hat_werte) continue;
    k.weg = vektor(k.werte.data());
    for (std::size_t i = 0; i < 3; ++i) wertezeile(d.u, k.knoten)[i] += k.werte[i];
    std::fill_n(wertezeile(d.u, k.knoten) + 3, 3, std::numeric_limits<float>::quiet_NaN());
    ++beitragszahl(d.u, k.knoten);
    getroffen = true;
  }
  return getroffen;
}

constexpr std::string_view ohne_biegung =
    "den Schalen fehlt die Biegespannung, die Datei hat nur ihre Mittelflaeche. Mit OUTPUT=3D hat sie beide Seiten: ";

bool spannungen_eintragen(Frddatei& d) {
  bool getroffen = false;
  for (int e = 1; e <= element_anzahl(); ++e) {
    if (elementklasse(e) != KLASSE_SOLID) continue;
    for (const int k : zaehlinhalt(elementknoten_lesen(e))) {
      const std::array<float, 6>& s = d.knoten[k].werte;
      if (!d.knoten[k].hat_werte || beitragszahl(d.u, k) > 0) continue;  // another solid has brought the same
      knotenwerte_addieren(d.u, e, k, {s[0], s[1], s[2], s[3], s[5], s[4]});
      getroffen = true;
    }
  }
  if (d.normalen.empty()) d.normalen = schalennormalen(d, false);
  const std::vector<Vektor> normalen = normalen_der_spannungen(d);
  for (std::size_t i = 0; i < d.schalen.size(); ++i) {
    const Schalenknoten& k = d.schalen[i];
    const auto& [zeile, anteil] = k.abschnitt;
    if (!hat_spannungen(d, k)) continue;
    if (k.unten == k.oben) d.u.hinweis = ohne_biegung;
    const Vektor& n = d.normalen[i];
    const Vektor achse = normiert(anteil.achse - punktprodukt(anteil.achse, n) * n);
    const Vektor e1 = mitgedreht(achse, n, normalen[i]), e2 = kreuzprodukt(normalen[i], e1);
    flaechenspannung_addieren(e1, e2, d.knoten[k.oben].werte, wertezeile(d.u, zeile));
    flaechenspannung_addieren(e1, e2, d.knoten[k.unten].werte, wertezeile(d.u, zeile) + 3);
    ++beitragszahl(d.u, zeile);
    getroffen = true;
  }
  d.u.nach_abschnitten = true;
  return getroffen;
}

struct Tabelle {
  std::string_view name;
  int bit;
  std::size_t werte;
  bool (*eintragen)(Frddatei& d);  // true: some are of this model
  bool imaginaer = false;          // of a forced vibration: at its resonance nearly all is there
};
constexpr Tabelle tabellen[] = {{"DISP", UM_VERSCHIEBUNGEN, 3, verschiebungen_eintragen},
                                {"STRESS", UM_SPANNUNGEN, 6, spannungen_eintragen},
                                {"DISPI", UM_VERSCHIEBUNGEN, 3, verschiebungen_eintragen, true},
                                {"STRESSI", UM_SPANNUNGEN, 6, spannungen_eintragen, true}};

// False: the file ends before its table.
bool tabelle_lesen(Frddatei& d, const Tabelle& tabelle) {
  werte_leeren(d.u);
  for (Dateiknoten& k : d.knoten) k.hat_werte = false;
  while (zeile_lesen(d.u.datei, d.zeile)) {
    if (d.zeile.starts_with(" -5") || d.zeile.starts_with(" -2")) continue;
    if (!d.zeile.starts_with(" -1")) {
      const bool getroffen = tabelle.eintragen(d);
      werte_mitteln(d.u);
      return getroffen;
    }
    const int platz = zuordnen(d.u, d.plaetze, ganzzahl(d, 0));
    if (platz == 0) continue;
    Dateiknoten& k = d.knoten[platz];
    k.hat_werte = true;
    for (std::size_t i = 0; i < tabelle.werte; ++i)
      k.werte[i] = fremdzahl(spaltenfeld(d.zeile, spaltenanfang + d.breite + i * wertbreite, wertbreite));
  }
  d.u.schaden = "sie endet in einer Tabelle";
  return false;
}

void tabelle_ablegen(Frddatei& d, const Tabelle& tabelle) {
  if (d.gelesen & tabelle.bit) d.gelesen = 0;  // modes may have the same frequency, and both parts have
  if (tabelle.imaginaer && d.u.hinweis.empty()) d.u.hinweis = real_und_imaginaer;
  if (d.gelesen == 0) ++d.lastfall;
  d.gelesen |= tabelle.bit;
  if (tabelle.bit == UM_VERSCHIEBUNGEN)
    verschiebungen_ablegen(d.u, d.lastfall, d.name);
  else
    spannungen_ablegen(d.u, d.lastfall, d.name);
}

void kopfzeile_lesen(Frddatei& d) {
  const std::string satz(spaltenfeld(d.zeile, 7, 5)), name(spaltenfeld(d.zeile, 12, wertbreite));
  if (satz != d.satz || name != d.name) {
    d.gelesen = 0;
    for (Dateiknoten& k : d.knoten) k.weg = {};
  }
  d.satz = satz;
  d.name = name;
  if (!name.empty()) d.u.zeit = fremdzahl(name);
  d.u.schritt = d.zeile.find("MODAL") == d.zeile.npos ? SCHRITT_ZEIT : SCHRITT_EIGENFORM;
}

void frd_lesen(Umwandlung& u) {
  Frddatei d{u, {}, {{0}}};
  for (int k = 1; k <= knoten_anzahl(); ++k) {
    nummer_eintragen(d.plaetze, knotennummer_lesen(k), k);
    d.knoten.push_back({k});
  }
  schalen_auflisten(d);
  bool zu_ende = false, temperaturen = false, andere = false;
  while (!zu_ende && zeile_lesen(u.datei, d.zeile)) {
    zu_ende = d.zeile.starts_with(" 9999");
    const bool kopf = d.zeile.starts_with("  100C"), elemente = d.zeile.starts_with("    3C");
    if ((kopf || elemente) && !form_bestimmen(d)) return;
    if (kopf) kopfzeile_lesen(d);
    if (elemente) elemente_lesen(d);
    if (!d.zeile.starts_with(" -4")) continue;
    const std::string_view name = spaltenfeld(d.zeile, 5, 8);
    const auto* tabelle = std::ranges::find(tabellen, name, &Tabelle::name);
    (name == "NDTEMP" ? temperaturen : andere) |= name == "NDTEMP" || tabelle != std::end(tabellen);
    // Stresses of sheets want to know how far these have turned.
    if (tabelle != std::end(tabellen) && (tabelle->bit & (u.anforderung | UM_VERSCHIEBUNGEN)) && tabelle_lesen(d, *tabelle) &&
        (tabelle->bit & u.anforderung))
      tabelle_ablegen(d, *tabelle);
  }
  if (temperaturen && !andere) u.absage = "die Datei enthaelt nur Temperaturen: ";
  if (!zu_ende && u.schaden.empty()) u.schaden = "ihr Ende fehlt";
}

constexpr Fremdformat calculix{.nummer = ERGEBNIS_FRD,
                               .wort = "Calculix",
                               .fortschritt = ZEILEN_MIT_NAME,
                               .lesen = frd_lesen,
                               .partnerziel = false,
                               .abschnitte = true};

}  // namespace

int calculix_in_bof_datei(int anforderung, std::string& pfad) { return ergebnisdatei_umwandeln(calculix, anforderung, pfad); }

}  // namespace korvex
