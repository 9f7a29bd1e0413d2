/*
 * Turns supports, equations and rigid couplings given in a node's own axes into conditions on
 * global degrees of freedom. What isn't turned is written at once; the rest waits as rows in offen
 * until achsengleichungen_schreiben solves them together, so that call has to follow the last
 * condition. Rows within one node are solved first, and their results then go into the rows that
 * join several nodes. What remains is written as supports where a row has one term, else as
 * equations.
 */
#include "formats/knotenachsen.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <ranges>
#include <span>
#include <tuple>
#include <unordered_map>
#include <utility>

#include "formats/lesemeldungen.h"
#include "mesh/fuehrungsknoten.h"
#include "model/knoten.h"
#include "model/randbedingung.h"

namespace korvex {

namespace {

constexpr double keiner = 1e-7;  // a share of a direction, or what rounding leaves of a coefficient

// Degrees of freedom, as node x 10 + component, whose sum is a value.
struct Achsenzeile {
  int knoten;  // gives way before others do
  std::map<int, double> terme;
  double wert;
  int zeile;       // of the file
  int weicht = 0;  // the term that the others stand for; it has the coefficient 1
};

// The degrees of freedom are determined at the first question and kept until the rows are taken
// out.
struct {
  std::vector<Achsenzeile> zeilen;
  std::vector<int> freiheitsgrade;  // of the nodes, by their elements
} offen;

void lager_schreiben(int knoten, int maske, float wert) {
  // Bit 0 of the mask is component 1, so a mask of 5 holds the components 1 and 3.
  const int satz[] = {5, R_VERSCHIEBUNG, knoten, maske, 0, float2integer(wert)};
  randbedingungen_schreiben(satz);
}

// One that stands for itself gets what it needs.
bool dreht_sich(int knoten) {
  if (offen.freiheitsgrade.empty()) offen.freiheitsgrade = elementfreiheitsgrade_bestimmen();
  return offen.freiheitsgrade[knoten] != 3;
}

// What cancels out leaves no rounding error.
void addieren(double& wert, double dazu) {
  const double vorher = wert;
  wert += dazu;
  // Relative to the value before: 1 - 0.9999999 becomes 0. A first value added to 0 is kept
  // however small it is.
  if (std::abs(wert) < 10 * keiner * std::abs(vorher)) wert = 0;
}

void term_addieren(Achsenzeile& z, int grad, double koeffizient) {
  double& eigener = z.terme[grad];
  addieren(eigener, koeffizient);
  // A term left at zero would still count, and a support would pass for an equation.
  if (eigener == 0) z.terme.erase(grad);
}

void richtung_anfuegen(Achsenzeile& z, int knoten, int erster, const Vektor& v) {
  const double anteile[] = {v.x, v.y, v.z};
  for (int i = 0; i < 3; ++i)
    if (std::abs(anteile[i]) > keiner) term_addieren(z, 10 * knoten + erster + i, anteile[i]);
}

// ---- Solving

struct Loesung {
  std::unordered_map<int, const Achsenzeile*> weichende = {};  // by the term that gave way
  std::unordered_map<int, float> gehaltene = {};               // by supports, with their values
};

// Terms that gave way in other rows leave this one.
void einsetzen(Achsenzeile& z, const Loesung& l) {
  for (auto t = z.terme.begin(); t != z.terme.end();) {
    const auto andere = l.weichende.find(t->first);
    if (andere == l.weichende.end() || andere->second == &z) {
      ++t;
      continue;
    }
    const double faktor = t->second;
    for (const auto& [grad, koeffizient] : andere->second->terme) term_addieren(z, grad, -faktor * koeffizient);
    addieren(z.wert, -faktor * andere->second->wert);
    // Adding and erasing terms may have removed the one t points to, and may have brought in
    // others that gave way, so the search starts again.
    t = z.terme.begin();
  }
}

// Gaussian elimination. The solution keeps pointers to the rows, so their vector must neither grow
// nor be reordered while it is in use.
void aufloesen(std::span<Achsenzeile> zeilen, Loesung& l) {
  for (Achsenzeile& z : zeilen) {
    einsetzen(z, l);
    const auto rang = [&](const auto& term) {
      // Preferred is a term that no support holds, then one of the row's own node, then the
      // largest coefficient, which keeps rounding errors small.
      return std::tuple(!l.gehaltene.contains(term.first), term.first / 10 == z.knoten, std::abs(term.second));
    };
    const auto erster = std::ranges::max_element(z.terme, {}, rang);
    if (erster == z.terme.end()) continue;
    if (l.gehaltene.contains(erster->first)) {  // all of them: the supports count
      z.terme.clear();
      continue;
    }
    const double teiler = erster->second;
    for (auto& [grad, koeffizient] : z.terme) koeffizient /= teiler;
    z.wert /= teiler;
    l.weichende[z.weicht = erster->first] = &z;
  }
  // A row may still hold terms for which later rows were solved. Going backwards, those rows are
  // already reduced when they are put in.
  for (Achsenzeile& z : zeilen | std::views::reverse) einsetzen(z, l);
}

// Each term of the conditions at hand that a support holds.
void lager_aufnehmen(Loesung& l) {
  for (int i = 1; i <= randbedingungen_anzahl(); ++i)
    if (const int* r = randbedingungen_lesen(i); r[RW_TYP] == R_VERSCHIEBUNG)
      for (int grad = 1; grad <= 6; ++grad)
        if (r[RW_STELLE] >> (grad - 1) & 1) l.gehaltene[10 * r[RW_ZIEL] + grad] = i2f(&r[RW_WERT]);
}

// ---- Writing

void zeilen_schreiben(std::span<const Achsenzeile> zeilen) {
  // Directions of a node with the same value share one support: 51 and 53, both 0, give node 5 the
  // mask 1 | 4 = 5.
  std::map<std::pair<int, float>, int> lager;  // node and value, and its directions
  for (const Achsenzeile& z : zeilen)
    if (z.terme.size() == 1) lager[{z.weicht / 10, static_cast<float>(z.wert)}] |= 1 << (z.weicht % 10 - 1);
  for (const auto& [ort, maske] : lager) lager_schreiben(ort.first, maske, ort.second);
  for (const Achsenzeile& z : zeilen) {
    if (z.terme.size() < 2) continue;
    // The term that gave way comes first with coefficient 1; gleichung_schreiben fills in the
    // length.
    std::vector<int> satz = {0, R_GLEICHUNG, z.weicht / 10, z.weicht % 10, float2integer(1)};
    for (const auto& [grad, koeffizient] : z.terme)
      if (grad != z.weicht) satz.insert(satz.end(), {grad / 10, grad % 10, float2integer(static_cast<float>(koeffizient))});
    gleichung_schreiben(std::move(satz), false, z.zeile);
  }
}

}  // namespace

void term_in_achsen_anfuegen(std::vector<int>& satz, const Knotenachsen* achsen, int knoten, int freiheitsgrad, float faktor) {
  if (faktor == 0) return;
  if (!achsen) {
    satz.insert(satz.end(), {knoten, freiheitsgrad, float2integer(faktor)});
    return;
  }
  // Component 5 turns about the second axis, so its terms begin at 4. With the axis (0.6, 0.8, 0)
  // and the factor 2, component 1 becomes 1.2 and 1.6 on the components 1 and 2.
  const Vektor& r = (*achsen)[(freiheitsgrad - 1) % 3];
  const int erster = freiheitsgrad > 3 ? 4 : 1;
  const double anteile[] = {r.x, r.y, r.z};
  for (int i = 0; i < 3; ++i)
    if (std::abs(anteile[i]) > keiner)
      satz.insert(satz.end(), {knoten, erster + i, float2integer(static_cast<float>(faktor * anteile[i]))});
}

void gleichung_schreiben(std::vector<int> satz, bool gedreht, int zeile) {
  constexpr std::size_t ein_term = 5;
  satz[0] = static_cast<int>(satz.size()) - 1;
  // A single term that must be zero is a support, whatever its coefficient.
  if (!gedreht && satz.size() == ein_term) return lager_schreiben(satz[2], 1 << (satz[3] - 1), 0);
  if (!gedreht) {
    randbedingungen_schreiben(satz.data());
    return;
  }
  // The node of the first term is the one to give way. Terms that name the same degree of freedom
  // twice are added up.
  Achsenzeile& z = offen.zeilen.emplace_back(satz[2], std::map<int, double>(), 0, zeile);
  for (std::size_t i = 2; i + 2 < satz.size(); i += 3) term_addieren(z, 10 * satz[i] + satz[i + 1], integer2float(satz[i + 2]));
}

void lager_in_achsen_schreiben(const Knotenachsen* achsen, int knoten, int maske, float wert, int zeile) {
  if (!achsen) return lager_schreiben(knoten, maske, wert);
  for (int grad = 1; grad <= (dreht_sich(knoten) ? 6 : 3); ++grad) {
    if (!(maske >> (grad - 1) & 1)) continue;
    // One row for each held axis: the displacement along it, or the rotation about it, equals the
    // value.
    Achsenzeile& z = offen.zeilen.emplace_back(knoten, std::map<int, double>(), wert, zeile);
    richtung_anfuegen(z, knoten, grad > 3 ? 4 : 1, (*achsen)[(grad - 1) % 3]);
  }
}

// Along each axis a: a · (u - u0 - w0 x r) = 0, and a · (w - w0) = 0.
bool starre_bindung_vormerken(const Knotenachsen* achsen, int knoten, int referenz, int maske, int zeile) {
  const auto alle_oder_keine = [=](int drei) { return (maske & drei) == 0 || (maske & drei) == drei; };
  // Three directions held together are the same condition in any axes. False means that nothing
  // was noted and the coupling can be written without them.
  if (!achsen || (alle_oder_keine(7) && alle_oder_keine(7 << 3))) return false;
  const bool drehend = dreht_sich(referenz);
  const Vektor arm = knotenort(knoten) - knotenort(referenz);
  for (int grad = 1; grad <= (drehend && dreht_sich(knoten) ? 6 : 3); ++grad) {
    if (!(maske >> (grad - 1) & 1)) continue;
    const Vektor& a = (*achsen)[(grad - 1) % 3];
    const int erster = grad > 3 ? 4 : 1;
    Achsenzeile& z = offen.zeilen.emplace_back(knoten, std::map<int, double>(), 0, zeile);
    richtung_anfuegen(z, knoten, erster, a);
    richtung_anfuegen(z, referenz, erster, -1 * a);
    // -a · (w0 x r) equals w0 · (a x r), hence the positive sign.
    if (drehend && grad <= 3) richtung_anfuegen(z, referenz, 4, kreuzprodukt(a, arm));
  }
  return true;
}

void achsengleichungen_schreiben() {
  // Taking the rows out leaves offen empty for the next file, and drops the degrees of freedom of
  // this model with them.
  std::vector<Achsenzeile> zeilen = std::exchange(offen, {}).zeilen;
  const auto an_einem_knoten = [](const Achsenzeile& z) {
    // The keys are sorted, so the first and the last having the same node means that all have it.
    return z.terme.empty() || z.terme.rbegin()->first / 10 == z.terme.begin()->first / 10;
  };
  const auto mehrere_ab = std::stable_partition(zeilen.begin(), zeilen.end(), an_einem_knoten);
  const std::span einzelne(zeilen.begin(), mehrere_ab), mehrere(mehrere_ab, zeilen.end());
  Loesung l;
  aufloesen(einzelne, l);
  for (Achsenzeile& z : einzelne) {
    // A value that still hangs on several components would need an equation with a right-hand
    // side, and the equations written here carry none. So it is reported and dropped.
    if (z.terme.size() != 1 && z.wert != 0) {
      auslassung(AUSGELASSENES_LAGER, "Verschiebung in schraeger Richtung", z.zeile);
      z.terme.clear();
    }
    if (z.terme.size() == 1) l.gehaltene[z.weicht] = static_cast<float>(z.wert);
    // Not put into other rows, as its value would end up on their right-hand side. Held at zero it
    // is removed from them below; with another value it stays there as a term.
    if (z.terme.size() < 2) l.weichende.erase(z.weicht);
  }
  // Supports without axes went straight to the model and have to be fetched from there, so that
  // the couplings don't solve for what they hold.
  if (!mehrere.empty()) lager_aufnehmen(l);
  for (Achsenzeile& z : mehrere)
    std::erase_if(z.terme, [&](const auto& term) {
      const auto lager = l.gehaltene.find(term.first);
      return lager != l.gehaltene.end() && lager->second == 0;
    });
  aufloesen(mehrere, l);
  zeilen_schreiben(zeilen);
}

}  // namespace korvex
