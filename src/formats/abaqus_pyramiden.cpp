#include "formats/abaqus_pyramiden.h"

#include <algorithm>
#include <array>
#include <limits>
#include <string>

#include "mesh/rbe3.h"
#include "model/einstellungen.h"
#include "model/element.h"
#include "model/knoten.h"
#include "model/mpc.h"
#include "model/topologie.h"
#include "model/vektor.h"

namespace korvex {

namespace {

constexpr int teile = 4;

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

struct {
  std::vector<int> erste;  // tetrahedra of each pyramid, ascending
  std::vector<Zwischenknoten> knoten;
  int knotennummer = 0;  // the last one that was given; 0: none yet
} pyramiden;

int pyramide_zwischenknoten(const std::array<int, 8>& traeger, const Gewichte& gewichte, Bindung bindung = VERSCHIEBUNGEN) {
  Vektor ort{0, 0, 0};
  for (std::size_t i = 0; i < traeger.size(); ++i)
    if (traeger[i]) ort = ort + static_cast<double>(gewichte[i]) * knotenort(traeger[i]);
  float xyz[3];
  ablegen(ort, xyz);
  int& nummer = pyramiden.knotennummer;
  if (nummer == 0) nummer = maximale_knotennummer_bestimmen();
  nummer += nummer < std::numeric_limits<int>::max();  // a node may have the highest number itself
  const int knoten = knoten_schreiben(nummer, xyz);
  pyramiden.knoten.push_back({knoten, traeger, gewichte, bindung});
  return knoten;
}

void teil_schreiben(const int* pyramide, int nummer, int code, const std::vector<int>& knoten) {
  const int typ = knoten.size() == 4 ? E_TETRAEDER4 : E_TETRAEDER10;
  std::vector<int> satz = {typ, nummer, pyramide[2], static_cast<int>(knoten.size())};
  satz.insert(satz.end(), knoten.begin(), knoten.end());
  element_markieren(element_schreiben(satz.data()), code);
}

}  // namespace

void pyramiden_vergessen() { pyramiden = {}; }

void pyramide_zerlegen(const int* satz, int code) {
  pyramiden.erste.push_back(element_anzahl() + 1);
  const int *ecken = satz + 4, *kanten = ecken + 5, *grate = ecken + 9, spitze = ecken[4];
  const bool quadratisch = satz[0] == E_PYRAMIDE13;
  std::array<int, 8> boden{};
  std::copy_n(ecken, 4, boden.begin());
  if (quadratisch) std::copy_n(kanten, 4, boden.begin() + 4);
  const int mitte = pyramide_zwischenknoten(boden, quadratisch ? mitte_quadratisch : mitte_linear);
  std::array<int, 4> diagonalen{};
  for (std::size_t i = 0; quadratisch && i < 4; ++i) diagonalen[i] = pyramide_zwischenknoten(boden, diagonalenmitte(i));
  const int achse = quadratisch ? pyramide_zwischenknoten({mitte, spitze}, {0.5f, 0.5f}, NUR_DIE_TEMPERATUR) : 0;

  for (std::size_t a = 0; a < teile; ++a) {
    const std::size_t b = (a + 1) % 4;
    std::vector<int> knoten = {ecken[a], ecken[b], mitte, spitze};
    if (quadratisch) knoten.insert(knoten.end(), {kanten[a], diagonalen[b], diagonalen[a], grate[a], grate[b], achse});
    teil_schreiben(satz, a == 0 ? satz[1] : -satz[1], code, knoten);
  }
}

void pyramidenteile_nummerieren() {
  if (pyramiden.erste.empty()) return;
  int nummer = maximale_elementnummer_bestimmen();
  for (int e = 1; e <= element_anzahl(); ++e)
    if (elementnummer_lesen(e) < 0) elementnummer_modifizieren(e, nummer < std::numeric_limits<int>::max() ? ++nummer : nummer);
}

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
    z.elemente += teile - 1;
  }
  return z;
}

int erster_pyramidenteil(int element) {
  const auto danach = std::ranges::upper_bound(pyramiden.erste, element);
  if (danach == pyramiden.erste.begin()) return 0;
  const int erster = *std::prev(danach);
  return element < erster + teile ? erster : 0;
}

int naechster_pyramidenteil(int element) {
  const int erster = erster_pyramidenteil(element);
  return erster && element + 1 < erster + teile ? element + 1 : 0;
}

std::vector<Elementflaeche> pyramidenseite(int erster, int seite) {
  constexpr int im_boden = 1, an_der_kante = 2;  // faces of each tetrahedron
  if (erster != erster_pyramidenteil(erster) || seite < 1 || seite > elementgestalt(E_PYRAMIDE5).seiten) return {};
  if (seite > 1) return {{erster + seite - 2, an_der_kante}};
  std::vector<Elementflaeche> boden;
  for (int teil = 0; teil < teile; ++teil) boden.push_back({erster + teil, im_boden});
  return boden;
}

}  // namespace korvex
