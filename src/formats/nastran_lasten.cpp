#include "formats/nastran_lasten.h"

#include <algorithm>
#include <cmath>
#include <set>
#include <string>
#include <unordered_map>
#include <vector>

#include "elements/formfunktionen.h"
#include "formats/fremddatei.h"
#include "formats/fremdlastfaelle.h"
#include "formats/lesemeldungen.h"
#include "formats/nastran_karten.h"
#include "mesh/elementmass.h"
#include "model/einstellungen.h"
#include "model/element.h"
#include "model/knoten.h"
#include "model/mpc.h"
#include "model/nummernkarte.h"
#include "model/randbedingung.h"
#include "model/topologie.h"

namespace korvex {

namespace {

int knoten_lesen(std::string_view feld) { return interne_knotennummer[fremdganzzahl(feld)]; }
bool ist_reell(std::string_view feld) { return feld.find('.') != std::string_view::npos; }

// ---- Rigid elements

struct Starrkoerper {
  int typ, maske;
  std::vector<int> knoten;           // the reference node first; 0 = it does not exist
  std::vector<float> gewichte = {};  // of the others, when they differ
  std::string_view anders = {};      // what is stiffer or softer here
};

Starrkoerper rbe2(const Kartenfelder& f) {
  Starrkoerper s{MPC_RBE2, freiheitsgradmaske(f[3]), {knoten_lesen(f[2])}};
  bool vollstaendig = true;
  std::set<int> gebunden = {s.knoten[0]};
  for (int k : nummernliste(f, 4, interne_knotennummer, &vollstaendig))
    if (gebunden.insert(k).second) s.knoten.push_back(k);
  if (!vollstaendig) s.knoten.push_back(0);
  return s;
}

constexpr int alle_richtungen = 63, verschiebungen = 7;
int maske_oder_alle(std::string_view feld) { return freiheitsgradmaske(feld) ? freiheitsgradmaske(feld) : alle_richtungen; }

// Behind the ends A and B stand the six directions that lead, and those that follow at either end, all when left out:
//
//   RBAR, 5, A, B, 123456, , , 123      B follows A in x, y and z, and may turn: a ball joint
//   RBAR, 5, A, B, 123, 456             A and B are one body
Starrkoerper rbar(const Kartenfelder& f) {
  const int a = knoten_lesen(f[2]), b = knoten_lesen(f[3]), fuehrt_a = freiheitsgradmaske(f[4]),
            fuehrt_b = freiheitsgradmaske(f[5]);
  if (fuehrt_b == alle_richtungen) return {MPC_RBE2, maske_oder_alle(f[6]), {b, a}};
  if (fuehrt_a == alle_richtungen) return {MPC_RBE2, maske_oder_alle(f[7]), {a, b}};
  if (fuehrt_a && fuehrt_b) return {MPC_RBE2, alle_richtungen, {a, b}};
  return fuehrt_a ? Starrkoerper{MPC_RBE2, fuehrt_a, {a, b}} : Starrkoerper{MPC_RBE2, fuehrt_b, {b, a}};
}

Starrkoerper rbar1(const Kartenfelder& f) { return {MPC_RBE2, maske_oder_alle(f[4]), {knoten_lesen(f[2]), knoten_lesen(f[3])}}; }

// Groups of a weight, its components and grids: "1.0, 123, 11, 12, 2.0, 123, 13". A word begins what is no grid. A grid may
// stand in several groups, for other components: here all of them have one weight, the largest, and carry x, y and z.
Starrkoerper rbe3(const Kartenfelder& f) {
  Starrkoerper s{MPC_RBE3, freiheitsgradmaske(f[4]), {knoten_lesen(f[3])}};
  std::unordered_map<int, std::size_t> plaetze;
  std::vector<int> masken;  // by node
  float gewicht = 1;
  int maske = verschiebungen;
  for (std::size_t i = 5; i < f.ende(); ++i) {
    if (f[i].empty()) continue;
    if (ist_reell(f[i])) {
      gewicht = fremdzahl(f[i++]);
      maske = freiheitsgradmaske(f[i]);
    } else {
      if (f[i].front() >= 'A') break;
      const auto [platz, neu] = plaetze.emplace(knoten_lesen(f[i]), s.gewichte.size());
      if (neu) {
        s.knoten.push_back(platz->first);
        s.gewichte.push_back(gewicht);
        masken.push_back(0);
      }
      masken[platz->second] |= maske;
      s.gewichte[platz->second] = std::max(s.gewichte[platz->second], gewicht);
    }
  }
  if (!std::ranges::all_of(masken, [](int m) { return (m & verschiebungen) == verschiebungen; }))
    s.anders = "mit einzelnen Richtungen";
  return s;
}

struct Starrkarte {
  std::uint64_t name;
  Starrkoerper (*lesen)(const Kartenfelder&);
} constexpr starrkarten[] = {
    {kartenname("RBE2"), rbe2}, {kartenname("RBE3"), rbe3}, {kartenname("RBAR"), rbar}, {kartenname("RBAR1"), rbar1}};

// Turned nodes leave the rigid body where their own axes count, and follow it by equations.
void achsen_beachten(const Karte& karte, Starrkoerper& s, const Knotensysteme& systeme) {
  const auto gedreht = [&](int k) { return knotenachsen(systeme, k).has_value(); };
  if (s.typ == MPC_RBE3 && s.maske != alle_richtungen && s.maske != verschiebungen && std::ranges::any_of(s.knoten, gedreht))
    auslassung(AUSGELASSENE_ANGABE, karte, "in Knotensystemen");
  if (s.typ != MPC_RBE2) return;
  const auto folgt_in_achsen = [&](int k) {
    const std::optional<Knotenachsen> achsen = knotenachsen(systeme, k);
    return starre_bindung_vormerken(achsen ? &*achsen : nullptr, k, s.knoten[0], s.maske, karte.zeile);
  };
  s.knoten.erase(std::remove_if(s.knoten.begin() + 1, s.knoten.end(), folgt_in_achsen), s.knoten.end());
}

// Nothing when a node is missing: the rest would tie other things together than the deck does.
void starrkoerper_schreiben(const Karte& karte, int nummer, Starrkoerper s, const Knotensysteme& systeme) {
  if (std::ranges::count(s.knoten, 0)) return auslassung(AUSGELASSENES_ELEMENT, karte, ohne_knoten);
  if (!s.anders.empty()) auslassung(ANDERE_STEIFIGKEIT, karte, s.anders);
  achsen_beachten(karte, s, systeme);
  if (s.knoten.size() < 2) return;
  std::vector<int> satz = {s.typ, s.maske, 0, nummer, static_cast<int>(2 * s.knoten.size())};
  for (std::size_t i = 0; i < s.knoten.size(); ++i) {
    const float gewicht = i == 0 ? -1 : s.gewichte.empty() ? 1 : s.gewichte[i - 1];
    satz.insert(satz.end(), {s.knoten[i], float2integer(gewicht)});
  }
  const bool starr = s.typ == MPC_RBE2;
  const std::string name = name_im_kommentar_lesen(karte, {starr ? "RBE2" : "RBE3"}, starr ? "RBE2_" : "RBE3_", nummer);
  mpc_schreiben(satz.data());
  mpcnamen_schreiben(name, name);
}

// Several sets are often there to choose from. Without a choice all of them act, which is more than each of them says.
void fehlende_auswahl_melden(std::string_view anweisung, const std::set<int>& saetze) {
  if (saetze.size() < 2) return;
  constexpr std::size_t hoechstens = 10;
  std::string nummern;
  for (std::size_t i = 0; const int satz : saetze)
    if (i++ <= hoechstens) nummern += i > hoechstens ? ", ..." : (i > 1 ? ", " : "") + std::to_string(satz);
  lesemeldung_merken(false, [=](Wortwahl wort) {
    return formatiert(wort("%s waehlt keinen der Saetze %s: alle wirken zugleich"), anweisung, nummern);
  });
}

// ---- Sets of supports and equations

// SPC = 2 in the case control, and SPCADD, 2, 7, 8 in the bulk data: the supports of the sets 2, 7 and 8 hold, in every load
// case. Others are left over from other analyses. Where nothing belongs to the chosen sets, all of them hold.
struct Satzauswahl {
  std::set<int> saetze, uebrige;
  bool enthaelt(int satz) const { return saetze.empty() || saetze.contains(satz); }
};

bool ist_in_der_steuerung(std::uint64_t anweisung) {
  return std::ranges::find(nastransteuerung(), anweisung, &Karte::name) != nastransteuerung().end();
}

// That of the first subcase, which is the one above all subcases where it has none of its own.
int gewaehlter_satz(std::uint64_t anweisung) {
  int satz = 0, fall = 0;
  for (const Karte& a : nastransteuerung()) {
    if (a.name == kartenname("SUBCASE")) ++fall;
    if (a.name != anweisung) continue;
    const int dieser = fremdganzzahl(anweisungswert(a));
    if (fall <= 1 || satz == 0)
      satz = dieser;
    else if (dieser != satz)
      auslassung(AUSGELASSENES_LAGER, a, "eines weiteren Lastfalls");
  }
  return satz;
}

Satzauswahl satzauswahl_bestimmen(std::uint64_t anweisung, std::uint64_t summe, std::initializer_list<std::uint64_t> karten) {
  std::set<int> gewaehlte;
  Satzauswahl auswahl;
  Kartenfelder f;
  if (const int satz = gewaehlter_satz(anweisung)) gewaehlte.insert(satz);
  for (const Karte& karte : nastrankarten()) {
    if (karte.name != summe) continue;
    karte_lesen(karte, f);
    for (std::size_t i = 2; i < f.ende() && gewaehlte.contains(fremdganzzahl(f[1])); ++i) gewaehlte.insert(fremdganzzahl(f[i]));
  }
  for (const Karte& karte : nastrankarten()) {
    if (std::ranges::find(karten, karte.name) == karten.end()) continue;
    karte_lesen(karte, f);
    const int satz = fremdganzzahl(f[1]);
    (gewaehlte.contains(satz) ? auswahl.saetze : auswahl.uebrige).insert(satz);
  }
  return auswahl;
}

// ---- Equations

// Two terms to a line: grid, degree of freedom and coefficient. An empty field is as in the term before.
void gleichung_einlesen(const Karte& karte, const Kartenfelder& f, const Knotensysteme& systeme) {
  std::vector<int> satz = {0, R_GLEICHUNG};
  bool gedreht = false;
  int knotennummer = 0, grad = 0;
  float koeffizient = 0;
  for (std::size_t zeile = 0; zeile < f.ende(); zeile += 8)
    for (std::size_t i : {zeile + 2, zeile + 5}) {
      if (f[i].empty() && f[i + 1].empty() && f[i + 2].empty()) continue;
      if (!f[i].empty()) knotennummer = fremdganzzahl(f[i]);
      if (!f[i + 1].empty()) grad = fremdganzzahl(f[i + 1]);
      if (!f[i + 2].empty()) koeffizient = fremdzahl(f[i + 2]);
      const int knoten = interne_knotennummer[knotennummer];
      if (!knoten) return auslassung(AUSGELASSENES_ELEMENT, karte, ohne_knoten);
      if (grad < 1 || grad > 6) return auslassung(AUSGELASSENES_ELEMENT, karte, "ohne Freiheitsgrad");
      const std::optional<Knotenachsen> achsen = knotenachsen(systeme, knoten);
      term_in_achsen_anfuegen(satz, achsen ? &*achsen : nullptr, knoten, grad, koeffizient);
      gedreht |= achsen.has_value();
    }
  if (satz.size() > 2) gleichung_schreiben(std::move(satz), gedreht, karte.zeile);
}

// ---- Load cases

struct Lastfall {
  int nummer = 0, last = 0;
  std::string titel = {};
};

// Where a load set acts: with which amplitude, and how strongly.
struct Wirkung {
  int amplitude;
  float faktor;
};
using Wirkungen = std::unordered_map<int, std::vector<Wirkung>>;

// Entry 0 is what stands above all subcases and holds for each that says nothing else.
std::vector<Lastfall> lastfaelle_lesen() {
  std::vector<Lastfall> faelle(1);
  for (const Karte& anweisung : nastransteuerung()) {
    const std::string_view wert = anweisungswert(anweisung);
    if (anweisung.name == kartenname("SUBCASE"))
      faelle.push_back({fremdganzzahl(wert), faelle[0].last});
    else if (anweisung.name == kartenname("SUBTITLE") && faelle.size() > 1)
      faelle.back().titel = wert;
    else if (anweisung.name == kartenname("LOAD"))
      faelle.back().last = fremdganzzahl(wert);
  }
  return faelle;
}

int amplitude_anlegen(int k, const Lastfall& fall) {
  return lastfallamplitude_schreiben(k, fall.titel.empty() ? "Lastfall" + std::to_string(fall.nummer) : fall.titel);
}

bool ist_lastkarte(std::uint64_t name) {
  return name == kartenname("FORCE") || name == kartenname("MOMENT") || name == kartenname("PLOAD4");
}

// LOAD, 7, 2.0, 1.5, 11, 0.5, 12 makes load 7 of 3 times set 11 and once set 12.
struct Anteil {
  int satz;
  float faktor;
};
struct Lastsaetze {
  std::unordered_map<int, std::vector<Anteil>> summen;
  std::set<int> belegt;  // sets that hold a load
};

Lastsaetze lastsaetze_lesen() {
  Lastsaetze saetze;
  Kartenfelder f;
  for (const Karte& karte : nastrankarten()) {
    if (!ist_lastkarte(karte.name) && karte.name != kartenname("LOAD")) continue;
    karte_lesen(karte, f);
    const int nummer = fremdganzzahl(f[1]);
    if (karte.name != kartenname("LOAD")) {
      saetze.belegt.insert(nummer);
      continue;
    }
    for (std::size_t i = 3; i < f.ende(); i += 2)
      if (!f[i + 1].empty()) saetze.summen[nummer].push_back({fremdganzzahl(f[i + 1]), fremdzahl(f[2]) * fremdzahl(f[i])});
  }
  return saetze;
}

// A set that no load case selects does not act: it gets a load case of its own behind the end of the run. When none is
// selected at all, every set acts from the beginning.
Wirkungen lastwirkungen_bestimmen() {
  const std::vector<Lastfall> faelle = lastfaelle_lesen();
  const Lastsaetze saetze = lastsaetze_lesen();
  lastfaelle_einstellen(static_cast<int>(faelle.size()) - 1);
  Wirkungen wirkungen;
  for (std::size_t k = faelle.size() > 1; k < faelle.size(); ++k) {
    const auto summe = saetze.summen.find(faelle[k].last);
    const std::vector<Anteil> anteile = summe == saetze.summen.end() ? std::vector<Anteil>{{faelle[k].last, 1}} : summe->second;
    int amplitude = 0;
    for (const auto& [satz, faktor] : anteile) {
      if (!saetze.belegt.contains(satz)) continue;
      if (k > 0 && !amplitude) amplitude = amplitude_anlegen(static_cast<int>(k), faelle[k]);
      wirkungen[satz].push_back({amplitude, faktor});
    }
  }
  if (std::ranges::all_of(faelle, [](const Lastfall& fall) { return fall.last == 0; }))
    return fehlende_auswahl_melden("LOAD", saetze.belegt), wirkungen;
  int k = std::max(static_cast<int>(faelle.size()) - 1, 1);
  for (int satz : saetze.belegt)
    if (!wirkungen.contains(satz)) wirkungen[satz] = {{amplitude_anlegen(++k, {satz}), 1}};
  return wirkungen;
}

// ---- Supports and loads

void bedingung_schreiben(int typ, int ziel, int wort, int amplitude, float wert) {
  const int satz[] = {5, typ, ziel, wort, amplitude, float2integer(wert)};
  randbedingungen_schreiben(satz);
}

void lager_schreiben(const Knotensysteme& systeme, int knoten, int maske, float wert, int zeile) {
  const std::optional<Knotenachsen> achsen = knotenachsen(systeme, knoten);
  lager_in_achsen_schreiben(achsen ? &*achsen : nullptr, knoten, maske, wert, zeile);
}

void spc_einlesen(const Karte& karte, const Kartenfelder& f, const Knotensysteme& systeme) {
  for (std::size_t i : {2, 5}) {
    const int knoten = knoten_lesen(f[i]), maske = freiheitsgradmaske(f[i + 1]);
    if (!knoten && !f[i].empty()) auslassung(AUSGELASSENES_LAGER, karte, ohne_knoten);
    if (knoten && maske) lager_schreiben(systeme, knoten, maske, fremdzahl(f[i + 2]), karte.zeile);
  }
}

void spc1_einlesen(const Karte& karte, const Kartenfelder& f, const Knotensysteme& systeme) {
  const int maske = freiheitsgradmaske(f[2]);
  if (!maske) return;
  bool vollstaendig = true;
  for (int knoten : nummernliste(f, 3, interne_knotennummer, &vollstaendig))
    lager_schreiben(systeme, knoten, maske, 0, karte.zeile);
  if (!vollstaendig) auslassung(AUSGELASSENES_LAGER, karte, ohne_knoten);
}

// GRID field 8, and GRDSET for the nodes that leave it empty.
void staendige_lager_einlesen(const Knotensysteme& systeme) {
  Kartenfelder f;
  int vorgabe = 0;
  for (const Karte& karte : nastrankarten())
    if (karte.name == kartenname("GRDSET")) karte_lesen(karte, f), vorgabe = freiheitsgradmaske(f[7]);
  for (const Karte& karte : nastrankarten()) {
    if (karte.name != kartenname("GRID")) continue;
    karte_lesen(karte, f);
    const int maske = f[7].empty() ? vorgabe : freiheitsgradmaske(f[7]);
    if (maske) lager_schreiben(systeme, knoten_lesen(f[1]), maske, 0, karte.zeile);
  }
}

// The system that a field names: the basic one for 0 and for an empty field, none for a number that nothing has.
const Basissystem* lastsystem(const Basissysteme& systeme, std::string_view feld) {
  static constexpr Basissystem basis;
  const int nummer = fremdganzzahl(feld);
  const auto system = systeme.find(nummer);
  return nummer == 0 ? &basis : system == systeme.end() ? nullptr : &system->second;
}

// Forces and moments; `erster` is the first degree of freedom that they act on.
void punktlast_einlesen(const Karte& karte, const Kartenfelder& f, int erster, const Basissysteme& systeme,
                        std::span<const Wirkung> wirkungen) {
  const int knoten = knoten_lesen(f[2]);
  const Basissystem* system = lastsystem(systeme, f[3]);
  if (!knoten || !system) return auslassung(AUSGELASSENE_LAST, karte, knoten ? ohne_system : ohne_knoten);
  const Vektor im_system = static_cast<double>(fremdzahl(f[4])) * Vektor{fremdzahl(f[5]), fremdzahl(f[6]), fremdzahl(f[7])};
  const Vektor last = basisrichtung(*system, knotenort(knoten), im_system);
  const float komponenten[] = {static_cast<float>(last.x), static_cast<float>(last.y), static_cast<float>(last.z)};
  for (const Wirkung& w : wirkungen)
    for (int i = 0; i < 3; ++i)
      if (const float wert = w.faktor * komponenten[i]) bedingung_schreiben(R_PUNKTLAST, knoten, erster + i, w.amplitude, wert);
}

// Each node's share of the area of a face, whatever its edges are like.
std::vector<std::pair<int, double>> knotenflaechen(int element, int seite) {
  int knoten[9] = {0};
  seitenknoten_ohne_physik_bestimmen(1, element, seite, knoten);
  const int n = knoten[0] + seitenmitten_anfuegen(element, knoten);
  const Punkttabelle& t = schalen_punkttabelle(n, n == 3 ? 1 : n == 4 ? 4 : n == 6 ? 7 : 9);
  std::vector<std::pair<int, double>> anteile;
  for (int k = 1; k <= n; ++k) anteile.emplace_back(knoten[k], 0);
  for (int p = 0; p < t.punkte; ++p) {
    Vektor g1{}, g2{};
    for (int k = 0; k < n; ++k) {
      g1 = g1 + t.dn[p][k][0] * knotenort(knoten[k + 1]);
      g2 = g2 + t.dn[p][k][1] * knotenort(knoten[k + 1]);
    }
    const double flaeche = t.gewicht[p] * laenge(kreuzprodukt(g1, g2));
    for (int k = 0; k < n; ++k) anteile[k].second += t.n[p][k] * flaeche;
  }
  return anteile;
}

// A load along a direction instead of the normal becomes forces on the nodes.
void gerichteten_druck_schreiben(int element, int seite, const Vektor& druck, const Wirkung& w) {
  const double komponenten[] = {druck.x, druck.y, druck.z};
  for (const auto& [knoten, flaeche] : knotenflaechen(element, seite))
    for (int i = 0; i < 3; ++i)
      if (const float wert = static_cast<float>(w.faktor * flaeche * komponenten[i]))
        bedingung_schreiben(R_PUNKTLAST, knoten, i + 1, w.amplitude, wert);
}

// "PLOAD4, 7, 1, 3.0,,,, THRU, 25" loads the shells 1 to 25. The second line may hold a system and a direction in it.
void pload4_einlesen(const Karte& karte, const Kartenfelder& f, const Basissysteme& systeme, std::span<const Wirkung> wirkungen) {
  const float druck = fremdzahl(f[3]);
  for (std::size_t ecke : {4, 5, 6})
    if (!f[ecke].empty() && fremdzahl(f[ecke]) != druck) return auslassung(AUSGELASSENE_LAST, karte, "mit ungleichem Druck");
  if (druck == 0) return;
  const Vektor n = {fremdzahl(f[10]), fremdzahl(f[11]), fremdzahl(f[12])};
  const Basissystem* system = lastsystem(systeme, f[9]);
  if (!system && laenge(n) > 0) return auslassung(AUSGELASSENE_LAST, karte, ohne_system);
  const bool reihe = gleiches_wort(f[7], "THRU");
  const int erstes = fremdganzzahl(f[2]), letztes = reihe ? fremdganzzahl(f[8]) : erstes;
  bool gefunden = false;
  nummern_besuchen(interne_elementnummer, erstes, letztes, 1, [&](int element) {
    gefunden = true;
    int last[] = {5, R_FLAECHENLAST, element, 0, 0, 0, reihe ? 0 : fremdganzzahl(f[7]), reihe ? 0 : fremdganzzahl(f[8])};
    pload4_seite_zuweisen(1, last);
    if (!last[3]) return auslassung(AUSGELASSENE_LAST, karte, "mit fehlender Seite");
    for (const Wirkung& w : wirkungen)
      if (laenge(n) > 0)
        gerichteten_druck_schreiben(element, last[3],
                                    druck / laenge(n) * basisrichtung(*system, knotenort(elementknoten_lesen(element)[1]), n), w);
      else
        bedingung_schreiben(R_FLAECHENLAST, element, last[3], w.amplitude, pload4_vorzeichen(element) * w.faktor * druck);
  });
  if (!gefunden) auslassung(AUSGELASSENE_LAST, karte, ohne_element);
}

// ---- Faces

// Corners by which the faces are named when they are written.
struct Seitenecken {
  int ecken;  // of the element
  int paare[6][2];
} constexpr seitenecken[] = {
    {4, {{1, 4}, {1, 3}, {2, 1}, {3, 2}}},
    {5, {{1, 0}, {2, 1}, {3, 2}, {4, 3}, {1, 4}}},
    {6, {{1, 0}, {4, 0}, {1, 5}, {2, 6}, {3, 4}}},
    {8, {{1, 3}, {5, 7}, {1, 6}, {2, 7}, {3, 8}, {4, 5}}},
};

int platz_in_seite(const Elementseite& seite, int ecke) {
  const int* ende = seite.ecken + seite.anzahl;
  const int* platz = std::find(seite.ecken, ende, ecke);
  return ecke && platz != ende ? static_cast<int>(platz - seite.ecken) + 1 : 0;
}

// Corners count from 1 in the element. 0 = none was named, -1 = one that the element does not have.
bool seite_gemeint(const Elementgestalt& g, const Elementseite& seite, int ecke1, int ecke3) {
  const int platz1 = platz_in_seite(seite, ecke1), platz3 = platz_in_seite(seite, ecke3);
  const bool pyramide = g.ecken == 5, allein = ecke3 == 0;
  if (!platz1) return false;
  if (seite.anzahl == 4) return platz3 ? std::abs(platz1 - platz3) == 2 : pyramide && allein;
  if (pyramide) return platz1 + platz3 == 3;  // the lower edge comes first in its triangles
  return g.ecken == 4 ? ecke3 > 0 && !platz3 : allein;
}

int seite_bestimmen(int element, int g1, int g3) {
  const Elementgestalt& g = elementgestalt(elementtyp_lesen(element));
  if (g.dimension == 2) return 1;
  if (g.dimension != 3) return 0;
  const int* knoten = elementknoten_lesen(element) + 1;
  const auto ecke = [&](int nummer) {
    const int k = interne_knotennummer[nummer];
    const int* platz = std::find(knoten, knoten + g.ecken, k);
    if (nummer == 0) return 0;
    return k && platz != knoten + g.ecken ? static_cast<int>(platz - knoten) + 1 : -1;
  };
  return ersten_suchen(g.seiten, [&](int s) { return seite_gemeint(g, g.seite[s - 1], ecke(g1), ecke(g3)); });
}

void seitenknoten_benennen(int* last) {
  const Elementgestalt& g = elementgestalt(elementtyp_lesen(last[2]));
  const int seite = last[3];
  const int* paar = nullptr;
  constexpr int schale[] = {1, 3};
  if (g.dimension == 2) paar = schale;
  for (const Seitenecken& s : seitenecken)
    if (g.dimension == 3 && g.ecken == s.ecken && seite >= 1 && seite <= g.seiten) paar = s.paare[seite - 1];
  for (int i = 0; i < 2; ++i) last[6 + i] = paar && paar[i] ? knotennummer_lesen(elementknoten_lesen(last[2])[paar[i]]) : 0;
}

}  // namespace

void nastranrbe_einlesen(const Knotensysteme& systeme) {
  Kartenfelder f;
  for (const Karte& karte : nastrankarten()) {
    const auto* art = std::ranges::find(starrkarten, karte.name, &Starrkarte::name);
    if (art == std::end(starrkarten)) continue;
    karte_lesen(karte, f);
    starrkoerper_schreiben(karte, fremdganzzahl(f[1]), art->lesen(f), systeme);
  }
  const Satzauswahl gleichungen = satzauswahl_bestimmen(kartenname("MPC"), kartenname("MPCADD"), {kartenname("MPC")});
  // Who selects supports or loads has thought of the equations too. Bulk data alone select nothing.
  const bool keine_gewaehlt = !ist_in_der_steuerung(kartenname("MPC")) &&
                              (ist_in_der_steuerung(kartenname("SPC")) || ist_in_der_steuerung(kartenname("LOAD")));
  if (!keine_gewaehlt && gleichungen.saetze.empty()) fehlende_auswahl_melden("MPC", gleichungen.uebrige);
  for (const Karte& karte : nastrankarten()) {
    if (karte.name != kartenname("MPC")) continue;
    karte_lesen(karte, f);
    if (keine_gewaehlt)
      auslassung(AUSGELASSENES_ELEMENT, karte, "ohne Auswahl");
    else if (gleichungen.enthaelt(fremdganzzahl(f[1])))
      gleichung_einlesen(karte, f, systeme);
  }
}

void nastranrandbedingungen_einlesen(const Knotensysteme& systeme) {
  staendige_lager_einlesen(systeme);
  const Satzauswahl lager =
      satzauswahl_bestimmen(kartenname("SPC"), kartenname("SPCADD"), {kartenname("SPC"), kartenname("SPC1")});
  if (lager.saetze.empty()) fehlende_auswahl_melden("SPC", lager.uebrige);
  const Wirkungen wirkungen = lastwirkungen_bestimmen();
  const std::vector<Wirkung> staendig = {{0, 1}};
  Kartenfelder f;
  for (const Karte& karte : nastrankarten()) {
    if (karte.name != kartenname("SPC") && karte.name != kartenname("SPC1") && !ist_lastkarte(karte.name)) continue;
    karte_lesen(karte, f);
    const int satz = fremdganzzahl(f[1]);
    const auto eintrag = wirkungen.find(satz);
    const std::vector<Wirkung>& hier = eintrag == wirkungen.end() ? staendig : eintrag->second;
    switch (karte.name) {
      case kartenname("SPC"):
        if (lager.enthaelt(satz)) spc_einlesen(karte, f, systeme);
        break;
      case kartenname("SPC1"):
        if (lager.enthaelt(satz)) spc1_einlesen(karte, f, systeme);
        break;
      case kartenname("FORCE"): punktlast_einlesen(karte, f, 1, systeme.systeme, hier); break;
      case kartenname("MOMENT"): punktlast_einlesen(karte, f, 4, systeme.systeme, hier); break;
      case kartenname("PLOAD4"): pload4_einlesen(karte, f, systeme.systeme, hier); break;
    }
  }
}

void pload4_seite_zuweisen(int modus, int* last) {
  if (modus == 1)
    last[3] = seite_bestimmen(last[2], last[6], last[7]);
  else
    seitenknoten_benennen(last);
}

float pload4_vorzeichen(int element) { return elementgestalt(elementtyp_lesen(element)).dimension == 2 ? -1 : 1; }

}  // namespace korvex
