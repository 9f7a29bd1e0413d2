/*
 * Collects new nodes, elements and couplings in pieces apart from the model, then writes them into
 * it. Within a piece a negative number means a node of its own, -1 the first, and a positive one a
 * node of the model; zuwachsort reads either. Copying and layering fill a piece, and its solids
 * can be turned right or searched for outer ones before it is written. zuwachs_anfuegen adds nodes
 * first, then elements, then couplings, since the later ones refer to the earlier, and turns
 * negative numbers into model indices on the way.
 */
#include "editing/zuwachs.h"

#include <algorithm>
#include <array>
#include <string>
#include <utility>

#include "editing/nahtanpassung.h"
#include "editing/randerneuerung.h"
#include "mesh/flaechengewichte.h"
#include "mesh/netzrand.h"
#include "mesh/oberflaechen.h"
#include "mesh/rbe3.h"
#include "model/einstellungen.h"
#include "model/element.h"
#include "model/knoten.h"
#include "model/mpc.h"
#include "model/randbedingungsziele.h"
#include "model/topologie.h"

namespace korvex {

namespace {

// Numbers that were given last. Elements and couplings share theirs.
struct Nummernstand {
  int knoten = maximale_knotennummer_bestimmen(), element = maximale_elementnummer_bestimmen();
};

// Which nodes have been copied from each one, the last one first.
struct Kopien {
  // Chains of node indices that end with 0. If node 7 was copied to 101 and then to 205, letzte[7]
  // is 205, davor[205] is 101 and davor[101] is 0.
  std::vector<int> letzte, davor;

  // At this place, for an earlier piece; 0 = none.
  int suchen(int herkunft, const Vektor& ort, int vorhandene) const {
    // The tolerance grows with the coordinates and the way of the copy: 100 from the origin and 50
    // moved give 1.5e-4.
    constexpr double gerundet = 1e-6;
    const Vektor alt = knotenort(herkunft);
    // Copies beyond vorhandene come from the piece being added now. They are skipped, so two nodes
    // of one piece at the same place stay apart.
    for (int k = letzte[herkunft]; k; k = davor[k])
      if (k <= vorhandene && laenge(knotenort(k) - ort) <= gerundet * (laenge(alt) + laenge(ort - alt))) return k;
    return 0;
  }
  void eintragen(int herkunft, int kopie) {
    // Indices have to rise from call to call, or resize would cut off earlier entries.
    davor.resize(static_cast<std::size_t>(kopie) + 1);
    davor.back() = std::exchange(letzte[herkunft], kopie);
  }
};

// Returns the index in the model that each of the new nodes has.
std::vector<int> knoten_anfuegen(const Zuwachs& neu, int& nummer, Kopien& kopien) {
  const int vorhandene = knoten_anzahl();
  std::vector<int> indizes;
  saetze_erwarten(speicher[KNOTEN], std::ssize(neu.knoten), knotenwoerter);
  for (std::size_t i = 0; i < neu.knoten.size(); ++i) {
    // The list of origins may be shorter than that of the nodes. A node without origin is always
    // written anew.
    const int herkunft = i < neu.herkunft.size() ? neu.herkunft[i] : 0;
    if (const int kopie = herkunft ? kopien.suchen(herkunft, neu.knoten[i], vorhandene) : 0) {
      indizes.push_back(kopie);
      continue;
    }
    float xyz[3];
    ablegen(neu.knoten[i], xyz);
    indizes.push_back(knoten_schreiben(++nummer, xyz));
    if (herkunft) kopien.eintragen(herkunft, indizes.back());
  }
  return indizes;
}

int modellknoten(const std::vector<int>& indizes, int k) { return k < 0 ? indizes[-k - 1] : k; }

void elemente_anfuegen(const Zuwachs& neu, const std::vector<int>& indizes, int& nummer) {
  if (neu.elemente.empty()) return;
  std::vector<int> verweis = neu.property, knoten;
  // If neu.property is empty no property is made, and elements without one of their own get 0.
  const int gewaehlte = verweis.empty() ? 0 : property_anlegen(neu.vorlage, verweis.data());
  const int laenge = neu.elemente[2];  // of the first, as a guess for all
  saetze_erwarten(speicher[ELEMENTE], std::ssize(neu.elemente) / (3 + laenge), 7 + laenge);
  neue_elemente_besuchen(neu, [&](const int* e) {
    knoten.assign(e + 3, e + 3 + e[2]);
    for (int& k : knoten) k = modellknoten(indizes, k);
    element_anlegen(e[0], ++nummer, e[1] ? e[1] : gewaehlte, knoten);
  });
}

void kopplungen_anfuegen(const std::vector<int>& saetze, std::string_view vorsilbe, const std::vector<int>& indizes, int& nummer,
                         bool gleichmaessig = false) {
  kopplungssaetze_besuchen(saetze, [&](const int* m) {
    // Five words of head, the fourth being the number and the fifth the count of words that
    // follow, then pairs of node and value.
    std::vector<int> satz(m, m + 5 + m[4]);
    satz[3] = ++nummer;
    for (std::size_t i = 5; i < satz.size(); i += 2) satz[i] = modellknoten(indizes, satz[i]);
    // Weights by area need the elements in the model and its own node indices, so the nodes are
    // translated before.
    if (gleichmaessig) flaechengewichte_einsetzen(satz, knotenelemente_bestimmen());
    for (std::size_t i = 5; i < satz.size(); i += 2) element_am_knoten(satz[i]);
    mpcshow_setzen(mpc_schreiben(satz.data()), 1);
    const std::string_view eigene = !vorsilbe.empty() ? vorsilbe : m[0] == MPC_RBE3 ? "RBE3_" : "RBE2_";
    const std::string name = std::string(eigene) + std::to_string(nummer);
    mpcnamen_schreiben(name, name);
  });
}

// The three edges at each corner of a solid, such that their triple product is positive in an element that is right.
struct Dreibein {
  // Corners count from 0. In a unit cube corner 0 has edges to 1, 3 and 4, and their product is 1.
  int ecke, a, b, c;
};
// One corner will do, since the triple product of a tetrahedron has the same size at all four.
constexpr Dreibein tetraeder[] = {{0, 1, 2, 3}};
// The tip is left out: four edges meet there, not three.
constexpr Dreibein pyramide[] = {{0, 1, 3, 4}, {1, 2, 0, 4}, {2, 3, 1, 4}, {3, 0, 2, 4}};
constexpr Dreibein keil[] = {{0, 1, 2, 3}, {1, 2, 0, 4}, {2, 0, 1, 5}, {3, 5, 4, 0}, {4, 3, 5, 1}, {5, 4, 3, 2}};
constexpr Dreibein hexaeder[] = {{0, 1, 3, 4}, {1, 2, 0, 5}, {2, 3, 1, 6}, {3, 0, 2, 7},
                                 {4, 7, 5, 0}, {5, 4, 6, 1}, {6, 5, 7, 2}, {7, 6, 4, 3}};

std::span<const Dreibein> dreibeine(int typ) {
  const Elementgestalt& gestalt = elementgestalt(typ);
  if (gestalt.dimension != 3) return {};
  if (gestalt.ecken == 4) return tetraeder;
  return gestalt.ecken == 5   ? std::span<const Dreibein>(pyramide)
         : gestalt.ecken == 6 ? std::span<const Dreibein>(keil)
                              : hexaeder;
}

// Corners by the sign of their triple product. Only positive ones mean right, only negative ones
// inside out, both together twisted.
struct Ecklage {
  int richtige = 0, verkehrte = 0;
  double summe = 0;
  bool verdreht() const { return (richtige > 0) == (verkehrte > 0); }  // flat ones too
};
template <class Ort>
Ecklage ecklage(int typ, const int* knoten, Ort ort) {
  constexpr double flach = 1e-6;
  Vektor ecken[8];
  for (int i = 0; i < elementgestalt(typ).ecken; ++i) ecken[i] = ort(knoten[i]);
  Ecklage lage;
  for (const Dreibein& d : dreibeine(typ)) {
    const Vektor a = ecken[d.a] - ecken[d.ecke], b = ecken[d.b] - ecken[d.ecke], c = ecken[d.c] - ecken[d.ecke];
    const double volumen = spatprodukt(a, b, c);
    // Measured against the edges, the limit holds at any size: three edges of 2 at right angles
    // give 64 > 1e-12 * 64. Flat corners count on neither side.
    const bool steht = volumen * volumen > flach * flach * punktprodukt(a, a) * punktprodukt(b, b) * punktprodukt(c, c);
    lage.richtige += steht && volumen > 0;
    lage.verkehrte += steht && volumen < 0;
    lage.summe += volumen;
  }
  return lage;
}

// Of a shell, as long as its edges.
Vektor schalennormale(std::span<const Vektor> ecken) {
  // The diagonals of a quadrilateral; in a triangle back() is corner 2 again, so two edges are
  // crossed. Legs of 2 give a product of length 4, and dividing by its root leaves 2.
  const Vektor n = kreuzprodukt(ecken[2] - ecken[0], ecken.back() - ecken[1]);
  return laenge(n) > 0 ? 1 / std::sqrt(laenge(n)) * n : n;
}

// A point above the shell is carried along: does it arrive below the copy?
bool schale_umgedreht(const Zuwachs& neu, int element, const int* kopie, const Abbildung& wohin) {
  constexpr double darueber = 0.1;
  const int* quelle = elementknoten_lesen(element) + 1;
  const std::size_t ecken = static_cast<std::size_t>(elementgestalt(std::abs(elementtyp_lesen(element))).ecken);
  std::array<Vektor, 4> alt, an_der_kopie;
  Vektor mitte{0, 0, 0};
  for (std::size_t i = 0; i < ecken; ++i) {
    alt[i] = knotenort(quelle[i]);
    an_der_kopie[i] = zuwachsort(neu, kopie[i]);
    mitte = mitte + 1. / static_cast<double>(ecken) * alt[i];
  }
  // Take a shell at z = 5 mirrored at z = 0, with its normal up: the order of the nodes still
  // gives a normal up, but the point above arrives below -5, so the product is negative.
  const Vektor oben = wohin(mitte + darueber * schalennormale({alt.data(), ecken}), 0) - wohin(mitte, 0);
  return punktprodukt(oben, schalennormale({an_der_kopie.data(), ecken})) < 0;
}

// Does the copy {n, nodes} look the other way? Solids that have become twisted are counted.
bool umgedreht(Zuwachs& neu, int element, const int* kopie, const Abbildung& wohin) {
  const int typ = std::abs(elementtyp_lesen(element));
  if (ist_schale(typ)) return schale_umgedreht(neu, element, kopie + 1, wohin);
  if (elementgestalt(typ).dimension != 3) return false;
  const auto ort = [&neu](int k) { return zuwachsort(neu, k); };
  const Ecklage nachher = ecklage(typ, kopie + 1, ort);
  // A copy that is right already is neither turned nor counted, even if its source was inside out.
  if (nachher.richtige && !nachher.verkehrte) return false;
  const Ecklage vorher = ecklage(typ, elementknoten_lesen(element) + 1, ort);
  neu.verdrehte += nachher.verdreht() && !vorher.verdreht();
  // A unit cube sums to 8 and its mirror image to -8, so the product is negative. A source that is
  // inside out and stays so gives 64 and is left alone.
  return vorher.summe * nachher.summe < 0;
}

void element_kopieren(Zuwachs& neu, int element, const std::vector<int>& kopien, const Abbildung& wohin, Drehsinn sinn) {
  const int typ = elementtyp_lesen(element);
  const std::span<const int> quelle = zaehlfeld(elementknoten_lesen(element));
  const std::size_t kopf = neu.elemente.size();
  neu.elemente.resize(kopf + 2 + quelle.size());
  // Taken after resize, which may move the whole vector.
  int* kopie = &neu.elemente[kopf];
  *kopie++ = typ;
  *kopie++ = elementproperty_lesen(element);
  *kopie = quelle[0];
  for (std::size_t i = 1; i < quelle.size(); ++i) kopie[i] = kopien[quelle[i]];
  // The test reads the places of the copied nodes, so they must be in the piece by now. With a
  // known sense it is left out, and twisted solids are not counted.
  if (sinn == DREHSINN_WECHSELT || (sinn == DREHSINN_UNBEKANNT && umgedreht(neu, element, kopie, wohin)))
    elementknoten_spiegeln(std::abs(typ), kopie);
}

void kopplung_kopieren(std::vector<int>& saetze, int mpc, std::span<const int> paare, const std::vector<int>& kopien) {
  // The number stays 0 until kopplungen_anfuegen gives one.
  saetze.insert(saetze.end(), {mpctyp_lesen(mpc), mpcfreiheitsgrad_lesen(mpc), mpckoordinatensystem_lesen(mpc), 0,
                               static_cast<int>(paare.size())});
  for (std::size_t i = 0; i < paare.size(); i += 2) saetze.insert(saetze.end(), {kopien[paare[i]], paare[i + 1]});
}

// Picked or not, when the copy has all of the nodes that carry them: the rest of the side may come with another piece. Those that
// have nothing to hang on go as soon as all is in the model.
void bindungen_kopieren(std::vector<int>& saetze, bool (*gefragt)(int), const std::vector<int>& kopien) {
  for (int m = 1; m <= mpc_anzahl(); ++m) {
    if (!gefragt(m)) continue;
    const std::span<const int> alle = zaehlinhalt(mpcknoten_lesen(m));
    std::vector<int> paare;
    // Nodes without weight are dropped, so the tie can come along without them.
    for (std::size_t i = 0; i < alle.size(); i += 2)
      if (integer2float(alle[i + 1]) != 0) paare.insert(paare.end(), {alle[i], alle[i + 1]});
    bool da = true;
    for (std::size_t i = 0; i < paare.size(); i += 2) da &= kopien[paare[i]] != 0;
    if (da) kopplung_kopieren(saetze, m, paare, kopien);
  }
}

// One solid between a shell's place in one layer and in the next; two where only one of four corners, or two opposite ones,
// stay in their place.
void solid_anfuegen(Zuwachs& neu, int typ, std::initializer_list<int> knoten) {
  element_anfuegen(neu, typ, {knoten.begin(), knoten.size()});
}
using Schalenecken = std::array<int, 4>;
void schicht_anfuegen(Zuwachs& neu, std::size_t n, Schalenecken u, Schalenecken o) {
  const auto bleibt = [&](std::size_t i) { return u[i % n] == o[i % n]; };
  std::size_t feste = 0;
  for (std::size_t i = 0; i < n; ++i) feste += bleibt(i);
  if (feste == 0 && n == 3) return solid_anfuegen(neu, E_KEIL6, {u[0], u[1], u[2], o[0], o[1], o[2]});
  if (feste == 0) return solid_anfuegen(neu, E_HEXAEDER8_REDUZIERT, {u[0], u[1], u[2], u[3], o[0], o[1], o[2], o[3]});
  if (feste > 2) return;
  // The corners that stay come first: one, two neighbours, or the ends of a diagonal.
  const bool nachbarn = feste == 2 && (n == 3 || bleibt(0) != bleibt(2));
  // Both layers turn together, so the corners stay above each other and keep their order. With 3
  // and 0 fixed in a quadrilateral, three turns lead to 3, 0, 1, 2.
  while (!bleibt(0) || (nachbarn && !bleibt(1)))
    for (Schalenecken* ecken : {&u, &o}) std::rotate(ecken->begin(), ecken->begin() + 1, ecken->begin() + n);
  if (feste == 1) {
    // The fixed corner is the tip, and what the edges opposite it sweep over are the bases: one in
    // a triangle, two in a quadrilateral.
    for (std::size_t i = 1; i + 1 < n; ++i) solid_anfuegen(neu, E_PYRAMIDE5, {u[i + 1], u[i], o[i], o[i + 1], u[0]});
  } else if (n == 3) {
    solid_anfuegen(neu, E_TETRAEDER4, {u[0], u[1], u[2], o[2]});
  } else if (nachbarn) {
    solid_anfuegen(neu, E_KEIL6, {u[0], u[3], o[3], u[1], u[2], o[2]});
  } else {
    // Both tetrahedra share the fixed diagonal from 0 to 2, one for each corner that moves.
    for (const std::size_t i : {1, 3}) solid_anfuegen(neu, E_TETRAEDER4, {u[0], u[2], u[i], o[i]});
  }
}

// Whether a step has left a node in its place, as far as coordinates and the size of the shell can tell.
bool steht(const Vektor& vorher, const Vektor& nachher, double kante) {
  const double groesste = std::max({std::abs(vorher.x), std::abs(vorher.y), std::abs(vorher.z)});
  // The second term covers the rounding of coordinates: at 1000 it is 2e-4, against 1e-6 for an
  // edge of 1.
  return laenge(nachher - vorher) < 1e-6 * kante + 2e-7 * groesste;
}

// Nodes by their place, in the order of a direction in which hardly two of them are level.
struct Ortsverzeichnis {
  std::vector<std::pair<double, int>> knoten;

  static double stelle(const Vektor& p) { return 0.531 * p.x + 0.619 * p.y + 0.578 * p.z; }
  explicit Ortsverzeichnis(std::span<const int> elemente) {
    for (const int e : elemente)
      for (const int k : zaehlinhalt(elementknoten_lesen(e))) knoten.emplace_back(stelle(knotenort(k)), k);
    std::ranges::sort(knoten);
  }
  int suchen(const Vektor& p, double kante) const {
    const double weite = 0.01 * kante;
    // The window along the direction only narrows the search; steht decides.
    for (auto k = std::ranges::lower_bound(knoten, std::pair(stelle(p) - weite, 0)); k != knoten.end(); ++k) {
      if (k->first > stelle(p) + weite) break;
      if (steht(knotenort(k->second), p, kante)) return k->second;
    }
    return 0;
  }
};

}  // namespace

Vektor zuwachsort(const Zuwachs& neu, int knoten) { return knoten < 0 ? neu.knoten[-knoten - 1] : knotenort(knoten); }

void element_anfuegen(Zuwachs& neu, int typ, std::span<const int> knoten) {
  neu.elemente.insert(neu.elemente.end(), {typ, 0, static_cast<int>(knoten.size())});
  neu.elemente.insert(neu.elemente.end(), knoten.begin(), knoten.end());
}

void kopie_bilden(Zuwachs& neu, std::span<const int> auswahl, const Abbildung& wohin, Drehsinn sinn) {
  // 0 = not needed, 1 = needed, and after the second loop the negative number of the copy.
  std::vector<int> kopien(static_cast<std::size_t>(knoten_anzahl()) + 1);  // of each node
  for (const int teil : auswahl) {
    const std::span<const int> knoten = zaehlfeld(teil > 0 ? elementknoten_lesen(teil) : mpcknoten_lesen(-teil));
    // Couplings have negative numbers in the selection, and their lists alternate nodes and
    // values: hence the steps of 2.
    for (std::size_t i = 1; i<knoten.size(); i += teil> 0 ? 1 : 2) kopien[knoten[i]] = 1;
  }
  for (int k = 1; k <= knoten_anzahl(); ++k) {
    int& kopie = kopien[k];
    if (!kopie) continue;
    neu.knoten.push_back(wohin(knotenort(k), k));
    neu.herkunft.push_back(k);
    kopie = -static_cast<int>(neu.knoten.size());
  }
  // Couplings that ist_naht recognizes are passed over here, as ties are gathered below whether
  // picked or not.
  for (const int teil : auswahl)
    if (teil > 0)
      element_kopieren(neu, teil, kopien, wohin, sinn);
    else if (!ist_naht(-teil))
      kopplung_kopieren(neu.kopplungen, -teil, zaehlinhalt(mpcknoten_lesen(-teil)), kopien);
  bindungen_kopieren(neu.naehte, verbindet_teile, kopien);
  bindungen_kopieren(neu.netzrand, ist_netzrand, kopien);
}

void schichten_bilden(Zuwachs& neu, std::span<const int> schalen, int schichten, const Abbildung& schritt, bool hinab) {
  // 0 = no stack yet, the node itself = it stays in place, negative = its copy in layer 1.
  std::vector<int> erste(static_cast<std::size_t>(knoten_anzahl()) + 1);  // of each node in the first layer
  std::vector<int> ende(erste.size());                                    // who stands there already in the last one
  const Ortsverzeichnis anfang(schalen);
  const auto knoten_in = [&](int knoten, int schicht) {
    const int erster = erste[knoten];
    const int letzter = schicht == schichten ? ende[knoten] : 0;
    // The nodes of a stack are consecutive: from -5 in layer 1 comes -5 - 3 + 1 = -7 in layer 3.
    return letzter ? letzter : erster > 0 ? knoten : erster - schicht + 1;
  };
  const auto stapel_anlegen = [&](int knoten, double kante) {
    Vektor p = schritt(knotenort(knoten), knoten);
    if (steht(knotenort(knoten), p, kante)) {
      erste[knoten] = knoten;
      return;
    }
    neu.knoten.push_back(p);
    erste[knoten] = -static_cast<int>(neu.knoten.size());
    for (int s = 2; s <= schichten; ++s) neu.knoten.push_back(p = schritt(p, knoten));
    // After a full turn the last layer meets the first shells, whose nodes then close the ring.
    // With a single layer this also removes the node that erste names, but knoten_in asks ende
    // first.
    if ((ende[knoten] = anfang.suchen(p, kante))) neu.knoten.pop_back();
    neu.herkunft.resize(neu.knoten.size(), knoten);
  };
  for (const int e : schalen) {
    const std::span<const int> ecken = zaehlinhalt(elementknoten_lesen(e));
    const double kante = laenge(knotenort(ecken[0]) - knotenort(ecken[1]));
    for (const int k : ecken)
      if (!erste[k]) stapel_anlegen(k, kante);
    Schalenecken unten{}, oben{};
    std::ranges::copy(ecken, oben.begin());
    for (int s = 1; s <= schichten; ++s) {
      unten = oben;
      std::ranges::transform(ecken, oben.begin(), [&](int k) { return knoten_in(k, s); });
      // Downwards the new layer lies below the old one, so the two change places; otherwise the
      // solids would be inside out.
      hinab ? schicht_anfuegen(neu, ecken.size(), oben, unten) : schicht_anfuegen(neu, ecken.size(), unten, oben);
    }
  }
  for (int s = 1; s <= schichten; ++s) {
    std::vector<int> kopien = erste;
    // Whoever has a stack is replaced by its node in this layer, so the ties among the shells are
    // repeated in each one.
    for (int k = 1; k <= knoten_anzahl(); ++k)
      if (int& kopie = kopien[k]) kopie = knoten_in(k, s);
    bindungen_kopieren(neu.netzrand, ist_netzrand, kopien);
  }
}

// Returns where the records start in neu.elemente. Elements of the model don't count as
// neighbours, and what isn't a solid is always outer.
std::vector<int> aeussere_elemente(const Zuwachs& neu) {
  std::vector<int> anfaenge = {0};  // counted from 1
  neue_elemente_besuchen(neu, [&](const int* e) { anfaenge.push_back(static_cast<int>(e - neu.elemente.data())); });
  const int anzahl = static_cast<int>(anfaenge.size()) - 1;
  const auto satz = [&](int i) { return &neu.elemente[anfaenge[i]]; };
  const auto knoten = [&](int i) { return std::span(satz(i) + 3, static_cast<std::size_t>(satz(i)[2])); };
  // New nodes are numbered behind those of the model: with 100 there, -1 becomes 101.
  const auto stelle = [](int k) { return k < 0 ? knoten_anzahl() - k : k; };
  const Knotenelemente tabelle = knotentabelle(knoten_anzahl() + static_cast<int>(neu.knoten.size()), [&](auto f) {
    for (int i = 1; i <= anzahl; ++i)
      for (const int k : knoten(i)) f(stelle(k), i);
  });
  const auto innen = [&](int i, const Elementseite& seite) {
    const auto ecke = [&](int n) { return knoten(i)[static_cast<std::size_t>(seite.ecken[n]) - 1]; };
    // Three corners are enough to tell a side. In a quadrilateral 0 and 2 are a diagonal, which
    // fewer elements share than an edge.
    return gemeinsames_suchen(tabelle, stelle(ecke(0)), stelle(ecke(2)), [&](int anderes) {
      return anderes != i && std::ranges::find(knoten(anderes), ecke(1)) != knoten(anderes).end();
    });
  };
  std::vector<int> aussen;
  for (int i = 1; i <= anzahl; ++i) {
    const Elementgestalt& gestalt = elementgestalt(satz(i)[0]);
    const std::span<const Elementseite> seiten(gestalt.seite, static_cast<std::size_t>(gestalt.seiten));
    if (gestalt.dimension != 3 || !std::ranges::all_of(seiten, [&](const Elementseite& s) { return innen(i, s); }))
      aussen.push_back(anfaenge[i]);
  }
  return aussen;
}

void volumen_ausrichten(Zuwachs& neu) {
  neue_elemente_besuchen(neu, [&neu](int* e) {
    if (elementgestalt(e[0]).dimension != 3) return;
    const Ecklage lage = ecklage(e[0], e + 3, [&neu](int k) { return zuwachsort(neu, k); });
    // Mirroring can't help where corners disagree: it would only exchange the right ones and the
    // wrong ones.
    if (lage.verdreht())
      ++neu.verdrehte;
    else if (lage.verkehrte)
      elementknoten_spiegeln(e[0], e + 2);
  });
}

void zuwachs_anfuegen(std::span<const Zuwachs> neue) {
  Nummernstand stand;
  // Sized before anything is added, so an origin has to be a node that was in the model at the
  // start.
  Kopien kopien = {std::vector<int>(static_cast<std::size_t>(knoten_anzahl()) + 1), {}};
  for (const Zuwachs& neu : neue) {
    const std::vector<int> indizes = knoten_anfuegen(neu, stand.knoten, kopien);
    elemente_anfuegen(neu, indizes, stand.element);
    kopplungen_anfuegen(neu.kopplungen, "", indizes, stand.element, neu.gleichmaessig);
    kopplungen_anfuegen(neu.naehte, nahtname, indizes, stand.element);
    kopplungen_anfuegen(neu.netzrand, netzrandname, indizes, stand.element);
    if (!neu.knoten.empty() && neu.elemente.empty() && !hat_kopplungen(neu)) FreieKnoten_schreiben(1);
    if (hat_kopplungen(neu)) RBE_schreiben(2);
  }
  // Once at the end, since the side on which a node hangs may come with a later piece.
  if (std::ranges::any_of(neue, [](const Zuwachs& neu) { return !neu.netzrand.empty(); })) raender_erneuern();
}

}  // namespace korvex
