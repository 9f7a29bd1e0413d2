/*
 * Treats nodes that hang together as rigid bodies and finds which of the six rigid motions of each
 * are stopped. A possible hold becomes a row of six numbers, and halt_waehlen() picks independent
 * rows until a body has six. Bodies grow by union-find over elements and couplings, then get a box
 * and a tolerance, by which halt_der_koerper() judges supports and couplings. For what is still
 * loose, lose_bewegungen() picks free degrees of freedom to hold, which needs a matrix with its
 * stiffness in it. ist_ein_koerper() goes another way and joins solids by common faces, then by
 * fixed joints.
 */
#include "couplings/koerperhalt.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <iterator>
#include <map>
#include <numeric>
#include <set>
#include <utility>
#include <vector>

#include "model/arbeitsfelder.h"
#include "model/element.h"
#include "model/knoten.h"
#include "model/kopplungssatz.h"
#include "model/property.h"
#include "model/randbedingung.h"
#include "model/randbedingungsziele.h"
#include "model/topologie.h"
#include "model/vektor.h"

namespace korvex {

namespace {

using Wege = std::array<double, starre_bewegungen>;

// By node, as bits. Where a coupling gives the displacement, a support does nothing.
std::vector<int> wirksame_lager() {
  std::vector<int> lager = vorgegebene_freiheitsgrade();
  // Runs to kopplungs_anzahl(), not to verbindungs_anzahl() as the other loops do: glue adds
  // stiffness but gives no displacement, so a support under it keeps its bit.
  for (int i = 1; i <= kopplungs_anzahl(); ++i) {
    const int abhaengiger = kopplungen_lesen(i)[2];
    // Node and degree of freedom share one number, the latter counted from 1: 123 is node 12 and
    // its third one, so bit 2 is cleared.
    lager[abhaengiger / 10] &= ~(1 << (abhaengiger % 10 - 1));
  }
  return lager;
}

// How far each rigid motion moves a degree of freedom at the place p.
Wege starre_wege(int freiheitsgrad, const Vektor& p) {
  // Row of u = t + w × p for a displacement, of w alone for a rotation. The columns are three
  // translations, then three rotations. At p = (0, 2, 0) a turn about z moves x by -2.
  switch (freiheitsgrad) {
    case 0: return {1, 0, 0, 0, p.z, -p.y};
    case 1: return {0, 1, 0, -p.z, 0, p.x};
    case 2: return {0, 0, 1, p.y, -p.x, 0};
    case 3: return {0, 0, 0, 1, 0, 0};
    case 4: return {0, 0, 0, 0, 1, 0};
    default: return {0, 0, 0, 0, 0, 1};
  }
}

double produkt(const Wege& a, const Wege& b) { return std::inner_product(a.begin(), a.end(), b.begin(), 0.); }

void addieren(Wege& a, double faktor, const Wege& b) {
  for (std::size_t i = 0; i < a.size(); ++i) a[i] += faktor * b[i];
}

bool haelt_alles(const std::vector<Haltezeile>& zeilen) { return halt_waehlen(zeilen).size() == starre_bewegungen; }

// A body of one node has a box without extent. The tiny bound keeps the division in eingepasst()
// finite, and as p is then the middle itself, its lever stays 0.
double groesse(const Kasten& k) { return std::max(k.diagonale(), 1e-300); }
// With levers of at most about 0.5, translations and rotations weigh alike, and one tolerance does
// for millimetres and metres. Whoever uses such places must divide factors of rotations by
// groesse(), too.
Vektor eingepasst(const Kasten& k, const Vektor& p) { return 1 / groesse(k) * (p - k.mitte()); }  // its diagonal becomes 1

// Where a coupling has but one term that counts, its second one has the factor 0.
bool verbindet(const Kopplungsterm& t) { return t.faktor() != 0; }

// What joins two bodies: the terms that one of them has in each coupling, and the nodes that both share. They tell how it may
// still move against the other.
struct Fuge {
  struct Term {
    int kopplung, freiheitsgrad;  // of a shared node none: 0 and below
    double faktor;
    Vektor ort;
  };
  std::vector<Term> terme;
  Kasten kasten;

  // One body is thought to stand still while the other tries its six motions. Three common nodes
  // off a line give nine rows, six of them independent, so the joint is fixed. Two nodes give only
  // five: it is a hinge.
  bool ist_fest() const {
    std::vector<Haltezeile> zeilen;
    for (std::size_t i = 0; i < terme.size(); ++i) {
      // Terms of one coupling must stand next to each other, as they add up to a single row. A new
      // number opens the next row.
      if (i == 0 || terme[i - 1].kopplung != terme[i].kopplung) zeilen.emplace_back();
      addieren(zeilen.back().weg, terme[i].faktor, starre_wege(terme[i].freiheitsgrad, eingepasst(kasten, terme[i].ort)));
    }
    return haelt_alles(zeilen);
  }
};

// `am_knoten`: an element of each, or a place behind the elements for a node that has none.
std::map<std::pair<int, int>, Fuge> fugen_bestimmen(std::vector<int>& koerper, const std::vector<int>& am_knoten) {
  std::map<std::pair<int, int>, Fuge> fugen;
  for (int i = 1; i <= verbindungs_anzahl(); ++i) {
    const int *k = verbindungen_lesen(i), erster = wurzel(koerper, am_knoten[k[2] / 10]);
    int anderer = erster;
    bool zwei = true;
    for (const Kopplungsterm& t : kopplungsterme(k))
      if (const int w = wurzel(koerper, am_knoten[t.knoten()]); w != erster && t.anteil() != 0)
        zwei &= std::exchange(anderer, w) == erster || anderer == w;
    if (anderer == erster || !zwei) continue;
    // Either side tells the same about the motion between the two, so the terms of the body with
    // the smaller root will do. The key has the smaller one first, too, so that all couplings of a
    // pair meet in one joint.
    const int einer = std::min(erster, anderer);
    Fuge& fuge = fugen[std::minmax(erster, anderer)];
    for (const Kopplungsterm& t : gleichungsterme(k)) {
      if (wurzel(koerper, am_knoten[t.knoten()]) != einer) continue;
      const Vektor p = knotenort(t.knoten());
      fuge.terme.push_back({i, t.komponente() - 1, t.faktor(), p});
      fuge.kasten.aufnehmen(p);
    }
  }
  return fugen;
}

// As triangles of one body share them with quadrangles of the other.
void gemeinsame_knoten_aufnehmen(std::vector<int>& koerper, const std::vector<int>& am_knoten,
                                 std::map<std::pair<int, int>, Fuge>& fugen) {
  std::set<std::pair<int, int>> stellen;  // node and body
  for (int e = 1; e <= element_anzahl(); ++e)
    for (const int k : koerper[e] ? zaehlinhalt(elementknoten_lesen(e)) : std::span<const int>())
      if (const int a = wurzel(koerper, am_knoten[k]), b = wurzel(koerper, e); a != b) stellen.insert({{k, a}, {k, b}});
  // The set is sorted by node, then by body. So the bodies at a node are neighbours, and each pair
  // comes out with the smaller one first, which is the order of the keys in fugen_bestimmen().
  for (auto s = stellen.begin(); s != stellen.end(); ++s)
    for (auto t = std::next(s); t != stellen.end() && t->first == s->first; ++t) {
      Fuge& fuge = fugen[{s->second, t->second}];
      const Vektor p = knotenort(s->first);
      // Each direction is a row of its own. The numbers 0, -1, -2 differ from those of couplings,
      // which start at 1, and from their neighbours: after -2 of one node comes 0 of the next.
      for (const int d : {0, 1, 2}) fuge.terme.push_back({-d, d, 1, p});
      fuge.kasten.aufnehmen(p);
    }
}

void feste_fugen_schliessen(std::vector<int>& koerper) {
  std::vector<int> am_knoten(static_cast<std::size_t>(knoten_anzahl()) + 1);
  // Each node gets a place of its own behind the elements, and is its own root there. One without
  // elements can so be a body between two others. The size is read before the place is added, so
  // it is the index of the new one.
  for (int k = 1; k <= knoten_anzahl(); ++k) koerper.push_back(am_knoten[k] = static_cast<int>(koerper.size()));
  for (int e = 1; e <= element_anzahl(); ++e)
    if (koerper[e])
      for (const int k : zaehlinhalt(elementknoten_lesen(e))) am_knoten[k] = e;
  // Closing one joint can make another one fixed: if C shares two nodes with A and one with B,
  // neither holds it, but once A and B are one, all three count together. The loop ends, as each
  // merger leaves one root less.
  for (bool weiter = true; weiter;) {
    weiter = false;
    std::map<std::pair<int, int>, Fuge> fugen = fugen_bestimmen(koerper, am_knoten);
    gemeinsame_knoten_aufnehmen(koerper, am_knoten, fugen);
    for (const auto& [paar, fuge] : fugen) {
      // The keys are roots from the start of this round. Mergers since then may have made them
      // outdated, or put both into one body already.
      const int a = wurzel(koerper, paar.first), b = wurzel(koerper, paar.second);
      if (a == b || !fuge.ist_fest()) continue;
      koerper[a] = b;
      weiter = true;
    }
  }
}

// ---- Bodies, and what holds them

struct Koerper {
  std::vector<int> am_knoten;  // number of the body that each node belongs to
  std::vector<Kasten> kasten;  // by body
  std::vector<double> unschaerfe;
};

// By node: the longest of its arms, where a coupling uses its rotations; else 0.
std::vector<double> arme_messen() {
  // Terms with the factor 0 give no arm, as their node has no part in the equation. A node that is
  // turned by several couplings keeps the longest arm of them all.
  std::vector<double> arme(static_cast<std::size_t>(knoten_anzahl()) + 1);
  for (int i = 1; i <= verbindungs_anzahl(); ++i) {
    const std::span<const Kopplungsterm> terme = gleichungsterme(verbindungen_lesen(i));
    std::set<int> gedrehte;
    for (const Kopplungsterm& t : terme)
      if (t.komponente() > 3 && t.komponente() <= bewegungsfreiheitsgrade(t.knoten())) gedrehte.insert(t.knoten());
    for (const int g : gedrehte)
      for (const Kopplungsterm& t : terme)
        if (verbindet(t)) arme[g] = std::max(arme[g], laenge(knotenort(t.knoten()) - knotenort(g)));
  }
  return arme;
}

// Coordinates may be rounded, but nobody rounds a mesh out of shape. So a lever far shorter than all edges and arms of a body may
// be none.
void unschaerfe_bestimmen(Koerper& koerper) {
  // A tenth of the shortest length, relative to the size of the body: with a shortest edge of 0.5
  // and a diagonal of 100 it is 0.1 * 0.5 / 100 = 5e-4. A body without any length keeps HUGE_VAL
  // and ends at the upper bound, 1e-3.
  constexpr double anteil = 0.1, wenigstens = 1e-5, hoechstens = 1e-3;
  std::vector<double>& kuerzeste = koerper.unschaerfe;
  kuerzeste.assign(koerper.kasten.size(), HUGE_VAL);
  const auto aufnehmen = [&](int knoten, double laenge) {
    // Lengths of 0 are left out: they come from corners in the same place and from nodes without
    // arms, and would push every tolerance to its lower bound.
    if (double& k = kuerzeste[koerper.am_knoten[knoten]]; laenge > 0) k = std::min(k, laenge);
  };
  for (int e = 1; e <= element_anzahl(); ++e) {
    const auto anzahl = static_cast<std::size_t>(elementgestalt(elementtyp_lesen(e)).ecken);
    // Only the corners, which come first among the nodes, are compared, each with all that follow
    // it. Nodes in the middle of an edge would halve the length.
    for (auto ecken = zaehlinhalt(elementknoten_lesen(e)).first(anzahl); !ecken.empty(); ecken = ecken.subspan(1))
      for (const int k : ecken)
        if (koerper.am_knoten[k] == koerper.am_knoten[ecken[0]]) aufnehmen(k, laenge(knotenort(k) - knotenort(ecken[0])));
  }
  const std::vector<double> arme = arme_messen();
  for (int k = 1; k <= knoten_anzahl(); ++k) aufnehmen(k, arme[k]);
  for (std::size_t n = 0; n < kuerzeste.size(); ++n)
    kuerzeste[n] = std::clamp(anteil * kuerzeste[n] / groesse(koerper.kasten[n]), wenigstens, hoechstens);
}

// Takes a union-find over nodes, with place 0 unused, and numbers the roots from 0 in the order of
// their first nodes. The tolerances come last, since they need the finished boxes and the number
// of each node.
Koerper koerper_zaehlen(std::vector<int> vorgaenger) {
  Koerper koerper{std::vector<int>(vorgaenger.size()), {}, {}};
  std::vector<int> nummer(vorgaenger.size(), -1);
  for (int k = 1; k <= knoten_anzahl(); ++k) {
    int& n = nummer[wurzel(vorgaenger, k)];
    if (n < 0) n = static_cast<int>(koerper.kasten.size()), koerper.kasten.emplace_back();
    koerper.kasten[koerper.am_knoten[k] = n].aufnehmen(knotenort(k));
  }
  unschaerfe_bestimmen(koerper);
  return koerper;
}

LosesTeil teil_beginnen(const Koerper& koerper, std::size_t n, std::vector<int> knoten) {
  LosesTeil teil;
  teil.knoten = std::move(knoten);
  teil.kasten = koerper.kasten[n], teil.groesse = groesse(koerper.kasten[n]), teil.unschaerfe = koerper.unschaerfe[n];
  return teil;
}

std::vector<int> einzelne_knoten() {
  std::vector<int> vorgaenger(static_cast<std::size_t>(knoten_anzahl()) + 1);
  std::iota(vorgaenger.begin(), vorgaenger.end(), 0);
  return vorgaenger;
}

// Elements and couplings hold a body together. Bars and beams may turn at their ends: what they join can tilt all the same.
Koerper koerper_bestimmen(bool durch_balken) {
  // With `durch_balken` false, elements of two nodes join nothing, so what is at either end has to
  // be held by itself. That is stricter, and knoten_ohne_halt() wants it so. The other callers let
  // bars and beams join.
  std::vector<int> vorgaenger = einzelne_knoten();
  const auto verbinden = [&](int a, int b) { vorgaenger[wurzel(vorgaenger, a)] = wurzel(vorgaenger, b); };
  for (int e = 1; e <= element_anzahl(); ++e) {
    const std::span<const int> knoten = zaehlinhalt(elementknoten_lesen(e));
    if (knoten.size() == 2 && !durch_balken) continue;
    for (const int k : knoten) verbinden(knoten[0], k);
  }
  for (int i = 1; i <= verbindungs_anzahl(); ++i) {
    const int* k = verbindungen_lesen(i);
    for (const Kopplungsterm& t : kopplungsterme(k))
      if (t.anteil() != 0) verbinden(k[2] / 10, t.knoten());
  }
  return koerper_zaehlen(std::move(vorgaenger));
}

// Leaves out couplings of degrees of freedom behind the mechanical ones of their node, since no
// rigid motion says anything about those.
bool koppelt_bewegungen(const int* kopplung) { return kopplung[2] % 10 <= bewegungsfreiheitsgrade(kopplung[2] / 10); }

// By body: what supports hold, and where these are too few, couplings that a rigid motion would break. Their factors are floats.
std::vector<std::vector<Haltezeile>> halt_der_koerper(const Koerper& koerper) {
  std::vector<std::vector<Haltezeile>> zeilen(koerper.kasten.size()), halt;
  const std::vector<int> lager = wirksame_lager();
  for (int k = 1; k <= knoten_anzahl(); ++k)
    for (int d = 0, n = koerper.am_knoten[k]; lager[k] >> d; ++d)
      if (lager[k] >> d & 1) zeilen[n].push_back({starre_wege(d, eingepasst(koerper.kasten[n], knotenort(k))), {k, d}});
  // Supports are chosen first, and the lists emptied for the couplings. These can then only add
  // what supports leave open and never take the place of one.
  for (std::size_t n = 0; n < zeilen.size(); ++n)
    halt.push_back(halt_waehlen(std::exchange(zeilen[n], {}), {}, koerper.unschaerfe[n]));
  for (int i = 1; i <= verbindungs_anzahl(); ++i) {
    const int *k = verbindungen_lesen(i), n = koerper.am_knoten[k[2] / 10];
    if (halt[n].size() == starre_bewegungen || !koppelt_bewegungen(k)) continue;
    const Kasten& kasten = koerper.kasten[n];
    double groesster = 0;
    // Filled with what the coupling's equation gives under each rigid motion. If it moves along
    // with the body, all six are 0 and it holds nothing.
    Haltezeile zeile{{}, {k[2] / 10, k[2] % 10 - 1}};
    for (const Kopplungsterm& t : gleichungsterme(k)) {
      const int d = t.komponente() - 1;
      // In fitted coordinates a rotation is measured by the way it makes at the distance of the
      // body's size, so its factor is divided by that. Example: y of two nodes set equal, 1 apart
      // along x on a body of size 10, leaves 0.1 in the last column. This stops the turn about z.
      const double faktor = t.faktor() / (d < 3 ? 1 : groesse(kasten));
      addieren(zeile.weg, faktor, starre_wege(d, eingepasst(kasten, knotenort(t.knoten()))));
      groesster = std::max(groesster, std::abs(faktor));
    }
    // Scaled by the largest factor, the row has no unit and can be compared with the tolerance.
    // What rounding of floats leaves, some 1e-7, stays below its least value of 1e-5.
    for (double& weg : zeile.weg) weg /= groesster;
    zeilen[n].push_back(zeile);
  }
  for (std::size_t n = 0; n < halt.size(); ++n)
    std::ranges::move(halt_waehlen(std::move(zeilen[n]), halt[n], koerper.unschaerfe[n]), std::back_inserter(halt[n]));
  return halt;
}

// By node.
std::vector<char> knoten_am_kontakt() {
  std::vector<char> beruehrt(static_cast<std::size_t>(knoten_anzahl()) + 1);
  for (int i = 1; i <= randbedingungen_anzahl(); ++i) {
    const int* b = randbedingungen_lesen(i);
    if (!kann_sich_oeffnen(b[RW_TYP])) continue;
    for (const int set : {b[KONTAKT_SLAVE], b[KONTAKT_MASTER]})
      for (const int k : zaehlinhalt(knotensetknoten_lesen(set))) beruehrt[k] = 1;
  }
  return beruehrt;
}

// Three degrees of freedom of each node, from the first one on, where nothing holds them yet and they have a stiffness.
std::vector<Haltezeile> freie_zeilen(const std::vector<int>& knoten, const Kasten& kasten, int erster) {
  // Reads the diagonal of the matrix, so the stiffness has to be in there. A node's block holds
  // its lower triangle row by row, with the diagonal at d * (d + 3) / 2: 0, 2, 5, 9 and so on.
  std::vector<Haltezeile> zeilen;
  for (const int k : knoten)
    for (int d = erster; strukturknoten(k) && d < std::min(erster + 3, bewegungsfreiheitsgrade(k)); ++d)
      if (!(*knotenfixierung(k) >> d & 1) && Amat_lesen()[grafdiagonaladresse(k) + d * (d + 3) / 2] != 0)
        zeilen.push_back({starre_wege(d, eingepasst(kasten, knotenort(k))), {k, d}});
  return zeilen;
}

// ---- Rows of beams that can spin about themselves, or swing while the rest is held
//
//   o────────o      spins: no node of it moves        ▓▓▓o────────      swings about the edge of the solid
//
// Where anything else has a part in a displacement, it counts as held. What else holds them: supports and couplings of rotations.

// Pairs of nodes that a rigid coupling turns together.
std::vector<std::pair<int, int>> gemeinsam_gedrehte() {
  // Bits 3 to 5, for the degrees of freedom 4 to 6. A pair counts only once all three rotations
  // are coupled one to one; with fewer, one node could still turn against the other.
  constexpr int alle_drehungen = 0x38;
  std::map<std::pair<int, int>, int> drehungen;  // as bits
  std::vector<std::pair<int, int>> paare;
  for (int i = 1; i <= verbindungs_anzahl(); ++i) {
    const int *k = verbindungen_lesen(i), grad = k[2] % 10;
    if (k[0] != 5 || grad <= 3 || k[4] % 10 != grad || integer2float(k[5]) != -1) continue;
    const std::pair<int, int> paar = {k[2] / 10, k[4] / 10};
    if ((drehungen[paar] |= 1 << (grad - 1)) == alle_drehungen) paare.push_back(paar);
  }
  return paare;
}

struct Reihen : Koerper {
  std::vector<char> frei;  // by row: it has beams, and no sheet touches it
};

Reihen reihen_bestimmen() {
  std::vector<int> vorgaenger = einzelne_knoten();
  const auto verbinden = [&](int a, int b) { vorgaenger[wurzel(vorgaenger, a)] = wurzel(vorgaenger, b); };
  std::vector<int> am_balken, am_blech;
  for (int e = 1; e <= element_anzahl(); ++e) {
    const std::span<const int> knoten = zaehlinhalt(elementknoten_lesen(e));
    if (elementtyp_lesen(e) == E_BALKEN) verbinden(knoten[0], knoten[1]), am_balken.push_back(knoten[0]);
    if (ist_schale(elementtyp_lesen(e))) am_blech.insert(am_blech.end(), knoten.begin(), knoten.end());
  }
  // Without beams the result is empty, and drehbare_reihen() stops at once.
  if (am_balken.empty()) return {};
  for (const auto& [a, b] : gemeinsam_gedrehte()) verbinden(a, b);
  Reihen reihen{koerper_zaehlen(std::move(vorgaenger)), {}};
  reihen.frei.resize(reihen.kasten.size());
  for (const int k : am_balken) reihen.frei[reihen.am_knoten[k]] = 1;
  // Must come after the beams: a row that a shell touches at any node loses its mark again.
  for (const int k : am_blech) reihen.frei[reihen.am_knoten[k]] = 0;
  return reihen;
}

// What a coupling does to the rotations of the rows that it names, parts of its largest term.
void kopplung_aufnehmen(const int* k, const Reihen& reihen, std::vector<std::vector<Haltezeile>>& zeilen) {
  // Equal and opposite rotations within one row cancel, so a coupling that only ties the row to
  // itself holds nothing.
  double weg = 0, drehung = 0;  // the largest factors
  std::map<int, Wege> je_reihe;
  for (const Kopplungsterm& t : gleichungsterme(k)) {
    const int d = t.komponente() - 1, n = reihen.am_knoten[t.knoten()];
    (d < 3 ? weg : drehung) = std::max(d < 3 ? weg : drehung, std::abs(t.faktor()));
    if (d >= 3 && reihen.frei[n]) je_reihe[n][d] += t.faktor();
  }
  for (auto& [n, wege] : je_reihe) {
    // A displacement counts as much as a rotation over the length of the row. With factors 1 and
    // 0.5 and a row of size 10, the entry is 0.5 / max(0.5, 10) = 0.05: such a short arm hardly
    // holds a long row.
    for (double& w : wege) w /= std::max(drehung, weg * groesse(reihen.kasten[n]));
    zeilen[n].push_back({wege, {k[2] / 10, k[2] % 10 - 1}});
  }
}

// By node, as bits: displacements in which supports, couplings, contacts or other elements than beams have a part.
std::vector<int> beteiligte_wege() {
  constexpr int alle = 7;
  std::vector<int> wege = wirksame_lager();
  for (int i = 1; i <= verbindungs_anzahl(); ++i)
    for (const Kopplungsterm& t : gleichungsterme(verbindungen_lesen(i)))
      if (t.komponente() <= 3 && verbindet(t)) wege[t.knoten()] |= 1 << (t.komponente() - 1);
  // Bars count here as well, since only E_BALKEN is left out.
  for (int e = 1; e <= element_anzahl(); ++e)
    if (elementtyp_lesen(e) != E_BALKEN)
      for (const int k : zaehlinhalt(elementknoten_lesen(e))) wege[k] |= alle;
  const std::vector<char> beruehrt = knoten_am_kontakt();
  for (std::size_t k = 1; k < wege.size(); ++k)
    if (beruehrt[k]) wege[k] |= alle;
  return wege;
}

// `im_ganzen_fest`, by node: its body can't move as a whole.
std::vector<LosesTeil> drehbare_reihen(const std::vector<char>& im_ganzen_fest) {
  const Reihen reihen = reihen_bestimmen();
  std::vector<std::vector<Haltezeile>> zeilen(reihen.kasten.size()), wege(zeilen.size());
  std::vector<std::vector<int>> knoten(zeilen.size());
  if (knoten.empty()) return {};
  const std::vector<int> lager = wirksame_lager(), beteiligte = beteiligte_wege();
  for (int k = 1; k <= knoten_anzahl(); ++k) {
    const int n = reihen.am_knoten[k];
    if (!reihen.frei[n]) continue;
    knoten[n].push_back(k);
    for (int d = 0; d < static_cast<int>(starre_bewegungen); ++d) {
      const Haltezeile zeile = {starre_wege(d, eingepasst(reihen.kasten[n], knotenort(k))), {k, d}};
      // `wege` gets every displacement, held or not, and tells which motions move a node at all.
      // `zeilen` gets only what something holds.
      if (d < 3) wege[n].push_back(zeile);
      if ((d < 3 ? beteiligte[k] : lager[k]) >> d & 1) zeilen[n].push_back(zeile);
    }
  }
  for (int i = 1; i <= verbindungs_anzahl(); ++i)
    if (const int* k = verbindungen_lesen(i); koppelt_bewegungen(k)) kopplung_aufnehmen(k, reihen, zeilen);
  std::vector<LosesTeil> teile;
  for (std::size_t n = 0; n < knoten.size(); ++n) {
    if (!reihen.frei[n]) continue;
    LosesTeil reihe = teil_beginnen(reihen, n, std::move(knoten[n]));
    // `halt` is what is held, `wege_dazu` what else would move a node. What both leave open moves
    // no node: for a straight row along x that is the turn {0, 0, 0, 1, 0, 0}. The nodes of a bent
    // row stop all six, so it can't spin.
    std::vector<Haltezeile> halt = halt_waehlen(std::move(zeilen[n]), {}, reihe.unschaerfe), unbewegt = halt;
    const std::vector<Haltezeile> wege_dazu = halt_waehlen(std::move(wege[n]), halt, reihe.unschaerfe);
    unbewegt.insert(unbewegt.end(), wege_dazu.begin(), wege_dazu.end());
    LosesTeil drehung = reihe;
    drehung.halte = halt_waehlen(freie_zeilen(reihe.knoten, reihe.kasten, 3), unbewegt, reihe.unschaerfe);
    if (!drehung.halte.empty()) drehung.achse = normiert(vektor(&drehung.halte[0].weg[3]));
    // Swinging is looked for only if the body as a whole is fixed. Otherwise lose_bewegungen()
    // holds the whole body, and its displacements with it.
    if (!wege_dazu.empty() && im_ganzen_fest[reihe.knoten[0]]) {
      std::vector<int> gelenke = reihe.knoten;  // held there it keeps its direction, and the message names them
      std::erase_if(gelenke, [&](int k) { return !beteiligte[k]; });
      reihe.halte = halt_waehlen(freie_zeilen(gelenke, reihe.kasten, 3), halt, reihe.unschaerfe);
    }
    // If the row only spins, the spin itself is reported. If it swings, too, the swing goes first
    // and the spin follows in `danach`. If neither needs a hold, nothing is added.
    if (reihe.halte.empty()) std::swap(reihe, drehung);
    if (!drehung.halte.empty()) reihe.danach.push_back(std::move(drehung));
    if (!reihe.halte.empty()) teile.push_back(std::move(reihe));
  }
  return teile;
}

}  // namespace

// True only for a structure of solids, with or without temperature, that form one body. Point
// masses are passed over, and bars are allowed if both ends are at solids. Without any solid the
// count is 0 and the answer false.
bool ist_ein_koerper() {
  constexpr std::size_t ecken = 4;
  std::vector<std::array<int, ecken + 1>> seiten;  // corners in ascending order, after zeros, and the element
  std::vector<int> koerper(static_cast<std::size_t>(element_anzahl()) + 1);
  std::vector<char> im_volumen(static_cast<std::size_t>(knoten_anzahl()) + 1);
  const auto ist_stab = [](int e) { return elementtyp_lesen(e) == E_STAB; };
  for (int e = 1; e <= element_anzahl(); ++e) {
    const Elementgestalt& g = elementgestalt(elementtyp_lesen(e));
    if (g.typ == E_PUNKTMASSE) continue;
    if ((propertyphysik_lesen(elementproperty_lesen(e)) & ~PHYSIK_TEMPERATUR) != PHYSIK_STRUKTUR) return false;
    if (ist_stab(e)) continue;
    if (g.dimension != 3) return false;
    for (const int k : zaehlinhalt(elementknoten_lesen(e))) im_volumen[k] = 1;
    koerper[e] = e;
    for (const Elementseite& s : std::span(g.seite, static_cast<std::size_t>(g.seiten))) {
      auto& seite = seiten.emplace_back();
      for (int i = 0; i < s.anzahl; ++i) seite[i] = elementknoten_lesen(e)[s.ecken[i]];
      // The zeros of a triangle move to the front: corners 7, 3, 9 of element 12 become {0, 3, 7,
      // 9, 12}. Equal faces thus have equal beginnings and are neighbours once all are sorted, and
      // a triangle never equals a quadrangle.
      std::sort(seite.begin(), seite.begin() + ecken);
      seite[ecken] = e;
    }
  }
  const auto endet_im_freien = [&](int e) {
    return ist_stab(e) && !(im_volumen[elementknoten_lesen(e)[1]] && im_volumen[elementknoten_lesen(e)[2]]);
  };
  // Needs its own pass, as im_volumen is complete only after the last element.
  if (ersten_suchen(element_anzahl(), endet_im_freien)) return false;
  std::ranges::sort(seiten);
  for (std::size_t i = 1; i < seiten.size(); ++i) {
    if (!std::equal(seiten[i].begin(), seiten[i].begin() + ecken, seiten[i - 1].begin())) continue;
    koerper[wurzel(koerper, seiten[i - 1][ecken])] = wurzel(koerper, seiten[i][ecken]);
  }
  const auto anzahl = [&] {
    std::set<int> verschiedene;
    // Elements with 0, which are bars and point masses, don't count, nor do the places that
    // feste_fugen_schliessen() adds for nodes.
    for (int e = 1; e <= element_anzahl(); ++e)
      if (koerper[e]) verschiedene.insert(wurzel(koerper, e));
    return verschiedene.size();
  };
  if (anzahl() > 1) feste_fugen_schliessen(koerper);
  return anzahl() == 1;
}

bool haengt_zusammen() {
  const std::vector<int> am_knoten = koerper_bestimmen(true).am_knoten;
  const int erster = ersten_suchen(knoten_anzahl(), strukturknoten);
  return !ersten_suchen(knoten_anzahl(), [&](int k) { return strukturknoten(k) && am_knoten[k] != am_knoten[erster]; });
}

// Gram-Schmidt with the longest remaining row first. From {1, 0, 0, 0, 0, 0.5} and {1, 0, 0, 0, 0,
// -0.5} the first is taken, and 0.6 of it leaves {0.4, 0, 0, 0, 0, -0.8} of the second: both
// count. The chosen rows are perpendicular to each other and to `davor`, whose own rows have to be
// so, too, and not zero.
std::vector<Haltezeile> halt_waehlen(std::vector<Haltezeile> zeilen, const std::vector<Haltezeile>& davor, double zu_kurz) {
  const auto abziehen = [&](const Wege& weg) {
    const double quadrat = produkt(weg, weg);
    for (Haltezeile& z : zeilen) addieren(z.weg, -produkt(z.weg, weg) / quadrat, weg);
  };
  for (const Haltezeile& z : davor) abziehen(z.weg);
  std::vector<Haltezeile> gewaehlte;
  while (davor.size() + gewaehlte.size() < starre_bewegungen && !zeilen.empty()) {
    // A copy, since abziehen() changes all rows, this one included. It becomes about 0 there, so
    // it isn't chosen twice.
    const Haltezeile beste = *std::ranges::max_element(zeilen, {}, [](const Haltezeile& z) { return produkt(z.weg, z.weg); });
    if (produkt(beste.weg, beste.weg) < zu_kurz * zu_kurz) break;
    gewaehlte.push_back(beste);
    abziehen(beste.weg);
  }
  return gewaehlte;
}

// Adds up all forces as one on the rigid motions and splits it along the holds. This works row by
// row only because halt_waehlen() made them perpendicular. Moments are divided by the size, as
// levers are: 10 in y at a fitted x of 0.5 adds 10 to the second column and 5 to the last.
std::vector<double> haltkraefte_bestimmen(const LosesTeil& teil, const std::vector<double>& kraefte) {
  Wege summe{};
  for (const int k : teil.knoten)
    for (int d = 0; strukturknoten(k) && d < bewegungsfreiheitsgrade(k); ++d)
      addieren(summe, kraefte[ersterknotenfreiheitsgrad(k) + d] / (d < 3 ? 1 : teil.groesse),
               starre_wege(d, eingepasst(teil.kasten, knotenort(k))));
  std::vector<double> haltkraefte;
  for (const Haltezeile& z : teil.halte) haltkraefte.push_back(produkt(summe, z.weg) / produkt(z.weg, z.weg));
  return haltkraefte;
}

std::vector<char> knoten_ohne_halt() {
  const Koerper koerper = koerper_bestimmen(false);
  const std::vector<std::vector<Haltezeile>> halt = halt_der_koerper(koerper);
  std::vector<char> lose(koerper.am_knoten.size());
  for (std::size_t k = 1; k < lose.size(); ++k) lose[k] = halt[koerper.am_knoten[k]].size() < starre_bewegungen;
  return lose;
}

std::vector<LosesTeil> lose_bewegungen() {
  const Koerper koerper = koerper_bestimmen(true);
  const std::vector<std::vector<Haltezeile>> halt = halt_der_koerper(koerper);
  const std::vector<char> am_kontakt = knoten_am_kontakt();
  std::vector<char> beruehrt(halt.size()), im_ganzen_fest(am_kontakt.size()), dreht_sich(am_kontakt.size());
  for (std::size_t k = 1; k < am_kontakt.size(); ++k) beruehrt[koerper.am_knoten[k]] |= am_kontakt[k];
  std::vector<std::vector<int>> knoten(halt.size());
  for (int k = 1; k <= knoten_anzahl(); ++k) {
    const int n = koerper.am_knoten[k];
    im_ganzen_fest[k] = halt[n].size() == starre_bewegungen;
    // Bodies at a contact that may open get no nodes here, so no hold is found for them and they
    // aren't reported.
    if (!im_ganzen_fest[k] && !beruehrt[n]) knoten[n].push_back(k);
  }
  std::vector<LosesTeil> lose = drehbare_reihen(im_ganzen_fest);
  for (const LosesTeil& reihe : lose)
    for (const int k : reihe.knoten) dreht_sich[k] = 1;
  for (std::size_t n = 0; n < halt.size(); ++n) {
    LosesTeil teil = teil_beginnen(koerper, n, std::move(knoten[n]));
    // A rotation is only held where displacements can't do it, as about the axis of a straight beam, unless it is already.
    const bool gerade_reihe = std::ranges::any_of(teil.knoten, [&](int k) { return dreht_sich[k] != 0; });
    std::vector<Haltezeile> gehalten = halt[n];
    // Displacements come first. Their rows go into `gehalten`, so that the second round finds only
    // rotations that they leave open.
    for (const int erster : {0, 3})
      for (const Haltezeile& z : halt_waehlen(freie_zeilen(teil.knoten, teil.kasten, erster), gehalten, teil.unschaerfe))
        if (erster == 0 || !gerade_reihe) gehalten.push_back(z), teil.halte.push_back(z);
    if (!teil.halte.empty()) lose.push_back(std::move(teil));
  }
  return lose;
}

}  // namespace korvex
