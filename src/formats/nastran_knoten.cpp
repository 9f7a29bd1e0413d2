/*
 * Reads the GRID, GRDSET and CORD cards of a deck and brings positions and directions into the
 * basic system. nastranknoten_einlesen stores the coordinates as the cards give them, builds the
 * number table and then lets knoten_umrechnen build the systems and convert the nodes.
 * modell_knotensysteme and deck_knotensysteme take the same path through knoten_ins_basissystem,
 * for nodes that are converted already. Systems are built recursively, as each may stand on points
 * or nodes given in another one; an Umrechnung carries the state. With the resulting
 * Knotensysteme, knotenachsen and aus_knotenachsen turn vectors at a node.
 */
#include "formats/nastran_knoten.h"

#include <algorithm>
#include <array>
#include <numbers>
#include <vector>

#include "formats/fremddatei.h"
#include "formats/nastran_karten.h"
#include "model/knoten.h"
#include "model/nummernkarte.h"
#include "model/protokoll.h"
#include "model/randbedingung.h"

namespace korvex {

namespace {

// Reading and checking both go by this table, so a card entered here takes part in both.
struct Systemkarte {
  std::uint64_t name;
  int art;
  bool knoten;  // three nodes in place of three points
} constexpr systemkarten[] = {
    {kartenname("CORD2R"), SYSTEM_RECHTWINKLIG, false}, {kartenname("CORD2C"), SYSTEM_ZYLINDRISCH, false},
    {kartenname("CORD2S"), SYSTEM_SPHAERISCH, false},   {kartenname("CORD1R"), SYSTEM_RECHTWINKLIG, true},
    {kartenname("CORD1C"), SYSTEM_ZYLINDRISCH, true},   {kartenname("CORD1S"), SYSTEM_SPHAERISCH, true},
};

double bogenmass(double grad) { return grad * std::numbers::pi / 180; }

// Components along the axes, from those that the kind of system gives.
Vektor rechtwinklig(int art, const Vektor& p) {
  const double v = bogenmass(p.y), w = bogenmass(p.z);
  if (art == SYSTEM_ZYLINDRISCH) return {p.x * std::cos(v), p.x * std::sin(v), p.z};
  // The first angle is measured from the third axis, the second about it, both in degrees: {2, 90,
  // 90} gives {0, 2, 0}.
  if (art == SYSTEM_SPHAERISCH) return {p.x * std::sin(v) * std::cos(w), p.x * std::sin(v) * std::sin(w), p.x * std::cos(v)};
  return p;
}

Vektor nach_achsen(const Basissystem& s, const Vektor& p) { return p.x * s.achsen[0] + p.y * s.achsen[1] + p.z * s.achsen[2]; }

// A is the origin, B lies on the third axis, C in the plane of the first and third.
Basissystem system_aufstellen(int art, const Vektor& a, const Vektor& b, const Vektor& c) {
  // With A = {0, 0, 0}, B = {0, 0, 1} and C = {1, 0, 0} the second axis is {0, 1, 0} and the first
  // {1, 0, 0}. C may lie at a slant, since only the plane through it counts.
  const Vektor dritte = b - a, zweite = kreuzprodukt(dritte, c - a);
  // B on A, or C on the third axis, fixes no axes. The result then has no kind and leaves points
  // as they are.
  if (laenge(dritte) == 0 || laenge(zweite) == 0) return {};
  Basissystem s{art, a, {{}, normiert(zweite), normiert(dritte)}};
  s.achsen[0] = kreuzprodukt(s.achsen[1], s.achsen[2]);
  return s;
}

// Everything that is needed to bring the nodes of a deck into the basic system.
struct Umrechnung {
  Systemangaben angaben;
  Basissysteme systeme = {};
  int erster = 1;                       // node of this deck
  std::vector<int> systemnummern = {};  // of the nodes from there on; 0 once a node is in the basic system

  // 0 is the basic system and needs no card; negative numbers are not reported either.
  bool unbekannt(int nummer) const { return nummer > 0 && !angaben.contains(nummer); }
};

Vektor punkt_lesen(const Kartenfelder& f, std::size_t i) { return {fremdzahl(f[i]), fremdzahl(f[i + 1]), fremdzahl(f[i + 2])}; }

Systemangaben systemangaben_lesen() {
  Systemangaben angaben;
  Kartenfelder f;
  for (const Karte& karte : nastrankarten())
    for (const Systemkarte& s : systemkarten) {
      if (karte.name != s.name) continue;
      karte_lesen(karte, f);
      // CORD2 cards hold the number, the system of reference and three points from fields 3, 6 and
      // 9, the last one on the second line. emplace keeps the first of two systems with the same
      // number.
      if (!s.knoten)
        angaben.emplace(fremdganzzahl(f[1]),
                        Systemangabe{s.art, fremdganzzahl(f[2]), {punkt_lesen(f, 3), punkt_lesen(f, 6), punkt_lesen(f, 9)}, {}});
      else
        for (std::size_t i : {1, 5}) {  // a card holds up to two
          const int a = fremdganzzahl(f[i + 1]), b = fremdganzzahl(f[i + 2]), c = fremdganzzahl(f[i + 3]);
          angaben.emplace(fremdganzzahl(f[i]), Systemangabe{s.art, 0, {}, {a, b, c}});
        }
    }
  return angaben;
}

// A system that stands on nothing is not the one that was meant.
void systembezuege_pruefen(const Umrechnung& u) {
  Kartenfelder f;
  for (const Karte& karte : nastrankarten()) {
    const auto* s = std::ranges::find(systemkarten, karte.name, &Systemkarte::name);
    if (s == std::end(systemkarten)) continue;
    karte_lesen(karte, f);
    // Empty fields pass, because the second half of a CORD1 card may be unused.
    const auto knoten_fehlt = [&](std::size_t i) { return !f[i].empty() && !interne_knotennummer[fremdganzzahl(f[i])]; };
    if (s->knoten && std::ranges::any_of(std::array<std::size_t, 6>{2, 3, 4, 6, 7, 8}, knoten_fehlt))
      auslassung(ANDERE_STEIFIGKEIT, karte, ohne_knoten);
    if (!s->knoten && u.unbekannt(fremdganzzahl(f[2]))) auslassung(ANDERE_STEIFIGKEIT, karte, ohne_system);
  }
}

// Bounds the recursion, which goes one level deeper with each system in a chain.
constexpr int groesste_tiefe = 1000;  // of systems that build on each other

const Basissystem& basissystem_bestimmen(Umrechnung& u, int nummer, int tiefe);

// The i-th point of a system's definition in the basic system; false: it is a node that does not exist.
bool stuetzpunkt(Umrechnung& u, const Systemangabe& a, int i, int tiefe, Vektor* punkt) {
  int bezug = a.bezug;
  *punkt = a.punkte[i];
  // Only CORD1 systems have node numbers here. Their reference is the system in which the node
  // itself was given, not one named on the card.
  if (a.knoten[0]) {
    const int knoten = interne_knotennummer[a.knoten[i]];
    if (!knoten) return false;
    bezug = u.systemnummern[knoten - u.erster];
    *punkt = knotenort(knoten);
  }
  *punkt = basispunkt(basissystem_bestimmen(u, bezug, tiefe), *punkt);
  return true;
}

// While a system is being built it counts as the basic one, so that a circle of systems ends.
const Basissystem& basissystem_bestimmen(Umrechnung& u, int nummer, int tiefe) {
  static constexpr Basissystem basis;
  const auto angabe = u.angaben.find(nummer);
  if (nummer == 0 || angabe == u.angaben.end() || tiefe > groesste_tiefe) return basis;
  // An entry that exists is returned as it stands, finished or not. If 1 refers to 2 and 2 to 1, a
  // start at 1 builds 2 on the basic system and then 1 on 2.
  const auto [system, neu] = u.systeme.emplace(nummer, basis);
  Basissystem& ergebnis = system->second;  // stays in its place while others are added
  Vektor p[3];
  for (int i = 0; neu && i < 3; ++i)
    if (!stuetzpunkt(u, angabe->second, i, tiefe + 1, &p[i])) return ergebnis;
  if (neu) ergebnis = system_aufstellen(angabe->second.art, p[0], p[1], p[2]);
  return ergebnis;
}

// GRDSET: what a GRID leaves out.
struct Knotenvorgabe {
  int lage = 0, eigenes = 0;  // systems
};
Knotenvorgabe knotenvorgabe_lesen() {
  // The iterator outlives the temporary span, since it points into the list of cards itself.
  // Without a GRDSET the fields stay empty.
  const auto karte = std::ranges::find(nastrankarten(), kartenname("GRDSET"), &Karte::name);
  Kartenfelder f;
  if (karte != nastrankarten().end()) karte_lesen(*karte, f);
  return {fremdganzzahl(f[2]), fremdganzzahl(f[6])};
}

int eigenes_system(const Kartenfelder& grid, const Knotenvorgabe& vorgabe) {
  // A written 0 is not empty: it chooses the basic system even where GRDSET names another.
  return grid[6].empty() ? vorgabe.eigenes : fremdganzzahl(grid[6]);
}

void knoten_umrechnen(Umrechnung& u) {
  // All systems must stand before the first node is moved: stuetzpunkt reads the coordinates as
  // given and would otherwise convert a node twice.
  for (const auto& [nummer, angabe] : u.angaben) basissystem_bestimmen(u, nummer, 0);
  for (std::size_t i = 0; i < u.systemnummern.size(); ++i) {
    const auto system = u.systeme.find(u.systemnummern[i]);
    // Number 0 and unknown numbers never get an entry, so these nodes keep their coordinates.
    if (system == u.systeme.end()) continue;
    float* xyz = knotenkoordinaten(u.erster + static_cast<int>(i));
    ablegen(basispunkt(system->second, vektor(xyz)), xyz);
  }
}

}  // namespace

Vektor basispunkt(const Basissystem& system, const Vektor& punkt) {
  return system.art == SYSTEM_OHNE ? punkt : system.ursprung + nach_achsen(system, rechtwinklig(system.art, punkt));
}

Vektor basisrichtung(const Basissystem& system, const Vektor& ort, const Vektor& richtung) {
  if (system.art == SYSTEM_OHNE) return richtung;
  if (system.art == SYSTEM_RECHTWINKLIG) return nach_achsen(system, richtung);
  const Vektor r = ort - system.ursprung, achse = system.achsen[2];
  const double hoehe = punktprodukt(r, achse);
  const Vektor quer = r - hoehe * achse;
  // On the axis no direction points outwards, so the first axis stands in. For a cylinder about z
  // and a place {0, 3, 5}, radial is {0, 1, 0} and umfang {-1, 0, 0}.
  const Vektor radial = laenge(quer) > 0 ? normiert(quer) : system.achsen[0], umfang = kreuzprodukt(achse, radial);
  if (system.art == SYSTEM_ZYLINDRISCH) return richtung.x * radial + richtung.y * umfang + richtung.z * achse;
  const double neigung = std::atan2(laenge(quer), hoehe);  // from the third axis
  const Vektor aussen = std::sin(neigung) * radial + std::cos(neigung) * achse;
  // The second component points towards a growing angle from the third axis, the third one around
  // that axis.
  return richtung.x * aussen + richtung.y * kreuzprodukt(umfang, aussen) + richtung.z * umfang;
}

std::optional<Knotenachsen> knotenachsen(const Knotensysteme& k, int knoten) {
  const auto eigenes = k.eigene.find(knoten);
  const auto system = eigenes == k.eigene.end() ? k.systeme.end() : k.systeme.find(eigenes->second);
  // A system without a kind counts as none, which spares callers a turn that changes nothing.
  if (system == k.systeme.end() || system->second.art == SYSTEM_OHNE) return {};
  // The axes of curved systems depend on the place, so the node must be in the basic system by
  // now.
  const auto achse = [&](const Vektor& v) { return basisrichtung(system->second, knotenort(knoten), v); };
  return Knotenachsen{achse({1, 0, 0}), achse({0, 1, 0}), achse({0, 0, 1})};
}

Vektor aus_knotenachsen(const Knotensysteme& k, int knoten, const Vektor& v) {
  const std::optional<Knotenachsen> achsen = knotenachsen(k, knoten);
  return achsen ? aus_knotenachsen(*achsen, v) : v;
}

Basissysteme knoten_ins_basissystem(Systemangaben angaben, int erster, std::vector<int> systemnummern) {
  Umrechnung u{std::move(angaben)};
  u.erster = erster;
  u.systemnummern = std::move(systemnummern);
  knoten_umrechnen(u);
  // A member of a local variable is copied on return unless it is moved.
  return std::move(u.systeme);
}

Knotensysteme modell_knotensysteme(Systemangaben angaben, std::unordered_map<int, int> eigene) {
  // One 0 for each node of the model: none is moved, and stuetzpunkt takes their places as basic
  // ones.
  return {knoten_ins_basissystem(std::move(angaben), 1, std::vector<int>(static_cast<std::size_t>(knoten_anzahl()))),
          std::move(eigene)};
}

std::optional<Knotensysteme> deck_knotensysteme(const std::string& pfad) {
  std::optional<Knotensysteme> systeme;
  // This replaces a deck that is still loaded.
  if (nastrandaten_lesen(pfad)) {
    const Knotenvorgabe vorgabe = knotenvorgabe_lesen();
    std::unordered_map<int, int> eigene;
    Kartenfelder f;
    for (const Karte& karte : nastrankarten()) {
      if (karte.name != kartenname("GRID")) continue;
      karte_lesen(karte, f);
      const int knoten = interne_knotennummer[fremdganzzahl(f[1])], eigenes = eigenes_system(f, vorgabe);
      // Nodes that the model does not have are left out.
      if (knoten && eigenes) eigene.emplace(knoten, eigenes);
    }
    systeme = modell_knotensysteme(systemangaben_lesen(), std::move(eigene));
  }
  // Runs after a failed reading too. The result holds numbers only and no views into the text that
  // goes away here.
  nastrandaten_loeschen();
  auslassungen_vergessen();  // they were told when the model was read
  return systeme;
}

Knotensysteme nastranknoten_einlesen() {
  Umrechnung u{systemangaben_lesen()};
  // Must be taken before the first node is written; nodes already in the model stay untouched.
  u.erster = knoten_anzahl() + 1;
  saetze_erwarten(speicher[KNOTEN], std::ranges::count(nastrankarten(), kartenname("GRID"), &Karte::name), knotenwoerter);
  const Knotenvorgabe vorgabe = knotenvorgabe_lesen();
  std::unordered_map<int, int> eigene;
  Kartenfelder f;
  for (const Karte& karte : nastrankarten()) {
    if (karte.name != kartenname("GRID")) continue;
    karte_lesen(karte, f);
    // Still in the node's own system: the second value may be an angle in degrees.
    const float xyz[] = {fremdzahl(f[3]), fremdzahl(f[4]), fremdzahl(f[5])};
    const int knoten = knoten_schreiben(fremdganzzahl(f[1]), xyz);
    // One entry for each GRID, in the order of writing, because the place in this list stands for
    // the node's index.
    u.systemnummern.push_back(f[2].empty() ? vorgabe.lage : fremdganzzahl(f[2]));
    const int eigenes = eigenes_system(f, vorgabe);
    if (eigenes) eigene.emplace(knoten, eigenes);
    if (u.unbekannt(u.systemnummern.back()) || u.unbekannt(eigenes)) auslassung(ANDERE_STEIFIGKEIT, karte, ohne_system);
  }
  // The check and the conversion look up nodes by their number, so the table has to come first.
  knotennummern_anlegen(u.erster);
  systembezuege_pruefen(u);
  knoten_umrechnen(u);
  debug("    " + std::to_string(knoten_anzahl() - u.erster + 1) + " Knoten eingelesen");
  return {std::move(u.systeme), std::move(eigene)};
}

}  // namespace korvex
