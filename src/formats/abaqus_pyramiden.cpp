#include "formats/abaqus_pyramiden.h"

#include <algorithm>
#include <array>
#include <limits>
#include <span>
#include <string>
#include <utility>

#include "elements/volumen.h"
#include "mesh/rbe3.h"
#include "model/einstellungen.h"
#include "model/element.h"
#include "model/knoten.h"
#include "model/mpc.h"
#include "model/topologie.h"
#include "model/vektor.h"

namespace korvex {

namespace {

constexpr int hoechstens = 4;  // parts of one

// Of a place in the base: the corners A to D, then the middles of their edges, beginning with that from A to B.
using Gewichte = std::array<float, 8>;
constexpr Gewichte mitte_linear = {0.25f, 0.25f, 0.25f, 0.25f};
constexpr Gewichte mitte_quadratisch = {-0.25f, -0.25f, -0.25f, -0.25f, 0.5f, 0.5f, 0.5f, 0.5f};

// Halfway from M to a corner the shape functions of the face are 0, -9, -6, -9 and 27, 9, 9, 27, divided by 48. These here give
// the same ways wherever they grow with the square of the place, and the same forces wherever the stress grows evenly. So a bend
// comes out exactly.
constexpr Gewichte diagonalenmitte(std::size_t ecke) {
  constexpr float ecken[] = {1, -9, -7, -9}, mitten[] = {26, 10, 10, 26}, summe = 48;
  Gewichte g{};
  for (std::size_t i = 0; i < 4; ++i) {
    g[(ecke + i) % 4] = ecken[i] / summe;
    g[4 + (ecke + i) % 4] = mitten[i] / summe;
  }
  return g;
}

enum Bindung { NUR_DIE_TEMPERATUR = 0, VERSCHIEBUNGEN = 7 };
struct Zwischenknoten {
  int knoten;
  std::array<int, 8> traeger;  // 0 = none
  Gewichte gewichte;
  Bindung bindung;
};

struct Pyramide {
  int typ, nummer, property, code;
  std::array<int, 13> knoten;  // as in the deck

  bool quadratisch() const { return typ == E_PYRAMIDE13; }
  std::span<const int> ecken() const { return std::span(knoten).first(5); }
};

struct {
  std::vector<Pyramide> gelesene;
  std::vector<int> erste;  // tetrahedra of each pyramid, ascending; the last entry is the end of all
  std::vector<std::vector<int>> innere_boeden;
  std::vector<Zwischenknoten> knoten;
  int knotennummer = 0;  // the last one that was given
} pyramiden;

// Every pyramid takes the numbers of four parts, so that a result goes on with the nodes that it was written for.
void nummern_uebergehen(int anzahl) {
  int& nummer = pyramiden.knotennummer;
  nummer += std::min(anzahl, std::numeric_limits<int>::max() - nummer);  // a node may have the highest number itself
}

int pyramide_zwischenknoten(const std::array<int, 8>& traeger, const Gewichte& gewichte, Bindung bindung = VERSCHIEBUNGEN) {
  Vektor ort{0, 0, 0};
  for (std::size_t i = 0; i < traeger.size(); ++i)
    if (traeger[i]) ort = ort + static_cast<double>(gewichte[i]) * knotenort(traeger[i]);
  float xyz[3];
  ablegen(ort, xyz);
  nummern_uebergehen(1);
  const int knoten = knoten_schreiben(pyramiden.knotennummer, xyz);
  pyramiden.knoten.push_back({knoten, traeger, gewichte, bindung});
  return knoten;
}

using Teile = std::vector<std::vector<int>>;  // {n, nodes} of each

int tetraedertyp(const Pyramide& p) { return p.quadratisch() ? E_TETRAEDER10 : E_TETRAEDER4; }

// `mitte`: of the diagonal from A to C, 0 in linear ones.
Teile zwei_teile(const Pyramide& p, int mitte) {
  const auto& [A, B, C, D, spitze, AB, BC, CD, DA, a, b, c, d] = p.knoten;
  if (!p.quadratisch()) return {{4, A, B, C, spitze}, {4, C, D, A, spitze}};
  return {{10, A, B, C, spitze, AB, BC, mitte, a, b, c}, {10, C, D, A, spitze, CD, DA, mitte, c, d, a}};
}

Teile vier_teile(const Pyramide& p, const std::array<int, 8>& boden, int mitte) {
  const int *kanten = &p.knoten[5], *grate = &p.knoten[9], spitze = p.knoten[4];
  std::array<int, 4> diagonalen{};
  for (std::size_t i = 0; p.quadratisch() && i < 4; ++i) diagonalen[i] = pyramide_zwischenknoten(boden, diagonalenmitte(i));
  const int achse = p.quadratisch() ? pyramide_zwischenknoten({mitte, spitze}, {0.5f, 0.5f}, NUR_DIE_TEMPERATUR) : 0;
  Teile teile;
  for (std::size_t a = 0; a < 4; ++a) {
    const std::size_t b = (a + 1) % 4;
    std::vector<int>& teil = teile.emplace_back(std::vector<int>{4, boden[a], boden[b], mitte, spitze});
    if (!p.quadratisch()) continue;
    teil[0] = 10;
    teil.insert(teil.end(), {kanten[a], diagonalen[b], diagonalen[a], grate[a], grate[b], achse});
  }
  return teile;
}

Teile zerlegen(const Pyramide& p, bool aussen) {
  constexpr int neue_knoten = 6;  // of four quadratic parts
  std::array<int, 8> boden{};
  std::copy_n(p.knoten.begin(), 4, boden.begin());
  if (p.quadratisch()) std::copy_n(p.knoten.begin() + 5, 4, boden.begin() + 4);
  const int mitte = p.quadratisch() ? pyramide_zwischenknoten(boden, mitte_quadratisch) : 0;
  if (aussen) {
    Teile teile = zwei_teile(p, mitte);
    if (std::ranges::none_of(teile, [&](const auto& t) { return solidform_ist_entartet(tetraedertyp(p), t.data()); })) {
      nummern_uebergehen(p.quadratisch() ? neue_knoten - 1 : 1);
      return teile;
    }
  }
  pyramiden.innere_boeden.emplace_back(boden.begin(), boden.begin() + (p.quadratisch() ? 8 : 4));
  return vier_teile(p, boden, mitte ? mitte : pyramide_zwischenknoten(boden, mitte_linear));
}

// By pyramid, from 1: whether another solid has three corners of its base. A skin of sheets doesn't hide it.
std::vector<char> innere_suchen() {
  const std::vector<Pyramide>& alle = pyramiden.gelesene;
  const Knotenelemente boeden = knotentabelle(knoten_anzahl(), [&](auto f) {
    for (std::size_t p = 0; p < alle.size(); ++p)
      for (const int k : alle[p].ecken().first(4)) f(k, static_cast<int>(p) + 1);
  });
  std::vector<char> innen(alle.size() + 1);
  std::vector<int> solid(innen.size()), gemeinsame(innen.size());  // who was there last, and with how many corners
  const auto vergleichen = [&](int nummer, std::span<const int> ecken, int eigener) {
    for (const int k : ecken)
      for (const int p : boeden.am_knoten(k)) {
        if (std::exchange(solid[p], nummer) != nummer) gemeinsame[p] = 0;
        innen[p] |= ++gemeinsame[p] == 3 && p != eigener;
      }
  };
  for (int e = 1; e <= element_anzahl(); ++e)
    if (const Elementgestalt& gestalt = elementgestalt(elementtyp_lesen(e)); gestalt.dimension == 3)
      vergleichen(e, zaehlinhalt(elementknoten_lesen(e)).first(static_cast<std::size_t>(gestalt.ecken)), 0);
  for (int p = 1; p < static_cast<int>(innen.size()); ++p) vergleichen(element_anzahl() + p, alle[p - 1].ecken(), p);
  return innen;
}

}  // namespace

void pyramiden_vergessen() { pyramiden = {}; }

void pyramide_merken(const int* satz, int code) {
  Pyramide& p = pyramiden.gelesene.emplace_back(Pyramide{satz[0], satz[1], satz[2], code, {}});
  std::copy_n(satz + 4, satz[3], p.knoten.begin());
}

void pyramiden_zerlegen() {
  const std::vector<Pyramide>& alle = pyramiden.gelesene;
  if (alle.empty()) return;
  const std::vector<char> innen = innere_suchen();
  pyramiden.knotennummer = maximale_knotennummer_bestimmen();
  int letzte = std::max(maximale_elementnummer_bestimmen(), std::ranges::max(alle, {}, &Pyramide::nummer).nummer);
  for (std::size_t i = 0; i < alle.size(); ++i) {
    const Pyramide& p = alle[i];
    pyramiden.erste.push_back(element_anzahl() + 1);
    for (int nummer = p.nummer; const std::vector<int>& teil : zerlegen(p, !innen[i + 1])) {
      std::vector<int> satz = {tetraedertyp(p), nummer, p.property};
      satz.insert(satz.end(), teil.begin(), teil.end());
      element_markieren(element_schreiben(satz.data()), p.code);
      nummer = letzte += letzte < std::numeric_limits<int>::max();
    }
  }
  pyramiden.erste.push_back(element_anzahl() + 1);
  pyramiden.gelesene.clear();
}

std::vector<std::vector<int>> innere_pyramidenboeden() { return pyramiden.innere_boeden; }

// Hanging nodes (mesh/netzrand.h) have such ties: there each of them also gets the temperature of those that carry it.
void pyramiden_binden() {
  const bool frei = pyramidenkondensation_lesen() != 0;
  int nummer = maximale_elementnummer_bestimmen();
  for (const Zwischenknoten& z : pyramiden.knoten) {
    std::vector<int> satz = {MPC_RBE3, frei ? NUR_DIE_TEMPERATUR : z.bindung, 0, ++nummer, 0, z.knoten, float2integer(-1)};
    for (std::size_t i = 0; i < z.traeger.size(); ++i)
      if (z.traeger[i]) satz.insert(satz.end(), {z.traeger[i], float2integer(z.gewichte[i])});
    satz[4] = static_cast<int>(satz.size()) - 5;
    mpc_schreiben(satz.data());
    const std::string name = std::string(netzrandname) + "PYRAMIDE_" + std::to_string(nummer);
    mpcnamen_schreiben(name, name);
  }
  pyramiden.knoten.clear();
}

Pyramidenzuwachs pyramidenzuwachs() {
  Pyramidenzuwachs z;
  for (int e = 1; e <= element_anzahl(); ++e) {
    const int typ = elementtyp_lesen(e);
    if (typ != E_PYRAMIDE5 && typ != E_PYRAMIDE13) continue;
    z.knoten += typ == E_PYRAMIDE5 ? 1 : 6;
    z.elemente += hoechstens - 1;
  }
  return z;
}

int erster_pyramidenteil(int element) {
  const auto naechste = std::ranges::upper_bound(pyramiden.erste, element);
  return naechste == pyramiden.erste.begin() || naechste == pyramiden.erste.end() ? 0 : *std::prev(naechste);
}

int naechster_pyramidenteil(int element) {
  const int erster = erster_pyramidenteil(element);
  return erster && erster == erster_pyramidenteil(element + 1) ? element + 1 : 0;
}

std::vector<Elementflaeche> pyramidenseite(int erster, int seite) {
  constexpr int im_boden = 1, an_der_kante = 2;  // faces of each tetrahedron
  if (erster != erster_pyramidenteil(erster) || seite < 1 || seite > elementgestalt(E_PYRAMIDE5).seiten) return {};
  std::vector<Elementflaeche> boden;
  for (int teil = erster; teil; teil = naechster_pyramidenteil(teil)) boden.push_back({teil, im_boden});
  if (seite == 1) return boden;
  const int kanten = 4 / static_cast<int>(boden.size()), kante = seite - 2;  // of the base, in each part
  return {{erster + kante / kanten, an_der_kante + kante % kanten}};
}

}  // namespace korvex
