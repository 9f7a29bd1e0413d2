/*
 * Finds for each surface node how steeply the stress falls into the part, relative to its value at
 * the surface. A solid gets this twice: from the derivative of the interpolated von Mises stress,
 * averaged over the elements at a node, and from the difference to a point inside, whose result
 * replaces the first in GR_GESAMT. Shells compare their faces with the mean of both. The order
 * matters: derivatives of the whole model, then the nodes one by one, then free edges if parameter
 * 942 asks for them, and at last midside nodes, which take the mean of their corners.
 */
#include "results/spannungsgradient.h"

#include <algorithm>
#include <cmath>

#include "elements/formfunktionen.h"
#include "elements/schale_schnitt.h"
#include "model/einstellungen.h"
#include "model/element.h"
#include "model/topologie.h"
#include "model/knoten.h"
#include "model/vektor.h"
#include "results/hauptspannungen.h"

namespace korvex {

namespace {

constexpr float keine_spannung = 1e-6f;
constexpr int kantengradient_gewuenscht = 942;  // slot

using Spannung = std::array<float, 6>;

// The weights are not normalised, so callers pass weights that add up to 1. Sums run in double and
// are narrowed to float once at the end.
Spannung mischen(std::initializer_list<std::pair<double, const Spannung*>> anteile) {
  double summe[6] = {};
  for (const auto& [gewicht, s] : anteile)
    for (std::size_t i = 0; i < 6; ++i) summe[i] += gewicht * static_cast<double>((*s)[i]);
  Spannung gemischt;
  std::ranges::copy(summe, gemischt.begin());
  return gemischt;
}

// Relative drop per length: 200 outside and 150 at a distance of 0.5 give (1 - 0.75) / 0.5 = 0.5.
// Two compressive stresses give the same, and a stress that grows inwards gives a negative value.
// The distance must not be 0, which callers rule out beforehand.
float gefaelle(float aussen, float innen, double abstand) {
  return std::abs(aussen) > keine_spannung
             ? static_cast<float>((1 - static_cast<double>(innen) / static_cast<double>(aussen)) / abstand)
             : 0.f;
}

// ---- By the derivative of the interpolated von Mises stress

std::vector<Vektor> ableitungen_bestimmen(const Knotenspannungen& spannungen) {
  // Both vectors are indexed by node number, which counts from 1, so place 0 stays unused.
  std::vector<Vektor> summen(spannungen.size());
  std::vector<int> anzahl(spannungen.size());
  for (int e = 1; e <= element_anzahl(); ++e) {
    const Elementgestalt& gestalt = elementgestalt(elementtyp_lesen(e));
    if (gestalt.dimension != 3 || gestalt.ecken == 5) continue;  // pyramids have no functions here
    const int* knoten = elementknoten_lesen(e);
    const Punkttabelle& t = solid_punkttabelle(gestalt.knoten, an_den_knoten);
    double x[20], y[20], z[20], mises[20];
    for (int i = 0; i < knoten[0]; ++i) {
      const float* ort = knotenkoordinaten(knoten[i + 1]);
      x[i] = ort[0], y[i] = ort[1], z[i] = ort[2];
      mises[i] = lstdatei_misesspannung_bestimmen(spannungen[knoten[i + 1]].data());
    }
    for (int k = 0; k < knoten[0]; ++k) {
      double jacobi[10], lokal[3] = {}, global[3] = {};
      elementjacobimatrix(gestalt.knoten, t.xi[k][0], t.xi[k][1], t.xi[k][2], x, y, z, jacobi);
      // Derivative along the element's own coordinates at its node k: the nodal stresses weighted
      // with the derivatives of their shape functions.
      for (int l = 0; l < knoten[0]; ++l)
        for (int a = 0; a < 3; ++a) lokal[a] += mises[l] * t.dn[k][l][a];
      // Chain rule: entry 1 + 3a + b is read as the derivative of local coordinate a along global
      // axis b. The array counts from 1, hence ten places for nine entries.
      for (int a = 0; a < 3; ++a)
        for (int b = 0; b < 3; ++b) global[b] += lokal[a] * jacobi[1 + 3 * a + b];
      const std::size_t n = static_cast<std::size_t>(knoten[k + 1]);
      summen[n] = summen[n] + vektor(global);
      ++anzahl[n];
    }
  }
  // Nodes that no such element touches keep a zero vector, and are not divided by their count of
  // 0.
  for (std::size_t k = 1; k < summen.size(); ++k)
    if (anzahl[k] > 1) summen[k] = 1. / anzahl[k] * summen[k];
  return summen;
}

// ---- Through the part: the stress at the point where the node's normal leaves an element behind it. Beside a re-entrant edge
// the normal of one face runs along the other, and meets elements in front, too.

struct Innenpunkt {
  double abstand = 0;  // 0: there is none
  Spannung spannung{};
};

// Holds only a reference to the stresses, and the pointers it hands out lead into them, so they
// must outlive it.
struct Oberflaechenknoten {
  Vektor ort, normale;
  const Knotenspannungen& spannungen;
  const Spannung* spannung(int knoten) const { return &spannungen[knoten]; }
};

// Solves ort - p = u e1 + v e2 + t normale by Cramer's rule. The point is left untouched unless
// the line along the normal hits the triangle behind the node.
bool dreieck_treffen(const Oberflaechenknoten& o, const int* k, Innenpunkt& punkt) {
  const Vektor p = knotenort(k[0]), e1 = knotenort(k[1]) - p, e2 = knotenort(k[2]) - p;
  const double det = spatprodukt(e1, e2, o.normale);
  // Measured against the edge lengths, so that the size of the model doesn't matter. It also
  // catches edges of no length, before anything is divided by det.
  if (std::abs(det) <= 1e-9 * laenge(e1) * laenge(e2)) return false;
  const double u = spatprodukt(o.ort - p, e2, o.normale) / det, v = spatprodukt(e1, o.ort - p, o.normale) / det;
  // One percent of tolerance keeps a line that runs through an edge between two triangles from
  // slipping past both.
  if (u <= -0.01 || v <= -0.01 || u + v >= 1.01) return false;
  const Vektor tiefe = o.ort - (p + u * e1 + v * e2);
  // The vector from the hit to the node must point along the normal; otherwise the hit lies in
  // front of the surface.
  if (punktprodukt(tiefe, o.normale) < 0) return false;
  punkt.abstand = laenge(tiefe);
  punkt.spannung = mischen({{1 - u - v, o.spannung(k[0])}, {u, o.spannung(k[1])}, {v, o.spannung(k[2])}});
  return true;
}

// A side of no width, in a body of revolution: everything lies in one plane.
bool linie_treffen(const Oberflaechenknoten& o, const int* k, Innenpunkt& punkt) {
  const Vektor a = knotenort(k[0]), b = knotenort(k[1]) - a, d = o.ort - a;
  const bool xz = rotationssymmetrisch_lesen() == 1;
  const auto kreuz = [xz](const Vektor& p, const Vektor& q) { return xz ? p.x * q.z - p.z * q.x : p.x * q.y - p.y * q.x; };
  // The same solution in two dimensions: the product with the normal removes the part along it,
  // and u remains.
  const double det = kreuz(b, o.normale);
  if (std::abs(det) <= 1e-9 * laenge(b)) return false;
  const double u = kreuz(d, o.normale) / det;
  if (u <= -1e-4 || u >= 1.0001 || punktprodukt(d - u * b, o.normale) < 0) return false;
  punkt.abstand = laenge(d - u * b);
  punkt.spannung = mischen({{1 - u, o.spannung(k[0])}, {u, o.spannung(k[1])}});
  return true;
}

bool element_durchqueren(const Oberflaechenknoten& o, int knoten, int element, Innenpunkt& punkt) {
  for (int s = 1; s <= elementgestalt(elementtyp_lesen(element)).seiten; ++s) {
    int ecken[9] = {};
    seitenknoten_ohne_physik_bestimmen(1, element, s, ecken);
    const int* k = ecken + 1;
    // Sides that contain the node itself would be met at distance 0, so only the others count.
    if (std::find(k, k + ecken[0], knoten) != k + ecken[0]) continue;
    if (ecken[0] == 4 && k[0] == k[3] && rotationssymmetrisch_lesen()) {
      if (linie_treffen(o, k, punkt)) return true;
      continue;
    }
    // A quadrilateral is cut along the diagonal from its first to its third corner; this is the
    // second half.
    const int zweites[] = {k[2], k[3], k[0]};
    if (dreieck_treffen(o, k, punkt) || (ecken[0] == 4 && dreieck_treffen(o, zweites, punkt))) return true;
  }
  return false;
}

// Where one layer bends, its far side has the same von Mises stress again.
Innenpunkt auf_halbem_weg(const Spannung& aussen, const Innenpunkt& innen) {
  // Pure bending with 100 outside and -100 at a depth of 10 gives 0 at a depth of 5, thus a
  // gradient of 0.2; the far side itself would show no drop in von Mises stress. A distance of 0
  // stays 0 and still means that there is no point.
  return {innen.abstand / 2, mischen({{0.5, &aussen}, {0.5, &innen.spannung}})};
}

void ebene_hauptspannungen(const float* ebene, float* haupt) {
  std::copy_n(ebene, 3, haupt);
  hauptspannungen_bestimmen(2, haupt);
}

// Of the principal stresses the one that is farthest from both in the surface.
std::size_t querrichtung(const float* raeumlich, const float* in_der_flaeche) {
  std::size_t quer = 0;
  float groesster = -1;
  for (std::size_t i = 0; i < 3; ++i) {
    const auto abweichung = [&](float s) { return std::abs((raeumlich[i] - s) / raeumlich[i]); };
    // A free surface bears no stress along its normal, so a vanishing principal stress is taken as
    // the transverse one, and isn't divided by. With 100, 40, 0 in space and 100, 40 in the
    // surface the deviations are 0, 0 and 1e6: the third is chosen.
    const float q = std::abs(raeumlich[i]) <= keine_spannung
                        ? 1e6f
                        : std::min({1e9f, abweichung(in_der_flaeche[0]), abweichung(in_der_flaeche[1])});
    if (q > groesster) groesster = q, quer = i;
  }
  return quer;
}

void solid_gradienten(const Spannung& aussen, const Innenpunkt& innen, const float* normale, std::array<float, 8>& g) {
  float ebene_a[3], ebene_i[3], haupt_a[3], raum_a[6], raum_i[6];
  lstdatei_oberflaechenspannungen_bestimmen(ebene_a, aussen.data(), normale);
  ebene_hauptspannungen(ebene_a, haupt_a);
  lstdatei_hauptspannungen_bestimmen(3, raum_a, aussen.data());
  const std::size_t quer = querrichtung(raum_a, haupt_a);
  g[GR_QUERRICHTUNG] = static_cast<float>(quer + 1);
  // Without a point inside, GR_GESAMT keeps the value from the derivative that the caller has put
  // there.
  if (innen.abstand <= 0) return;
  lstdatei_oberflaechenspannungen_bestimmen(ebene_i, innen.spannung.data(), normale);
  lstdatei_hauptspannungen_bestimmen(3, raum_i, innen.spannung.data());
  for (std::size_t i = 0; i < 3; ++i) g[GR_11 + i] = gefaelle(ebene_a[i], ebene_i[i], innen.abstand);
  // The two that remain move up: if the second is transverse, the first and third fill GR_HAUPT1
  // and the place after it. Outer and inner values are paired by their position.
  for (std::size_t i = 0, ziel = GR_HAUPT1; i < 3; ++i)
    if (i != quer) g[ziel++] = gefaelle(raum_a[i], raum_i[i], innen.abstand);
  const float mises = lstdatei_misesspannung_bestimmen(aussen.data());
  g[GR_MISES] = gefaelle(mises, lstdatei_misesspannung_bestimmen(innen.spannung.data()), innen.abstand);
  if (mises > keine_spannung) g[GR_GESAMT] = g[GR_MISES];
}

// Compares magnitudes but keeps the sign: of -120 and 100 it returns -120.
float groesserer(float a, float b) { return std::abs(b) > std::abs(a) ? b : a; }

// From the face with the larger stress to the middle of the shell. With one face only nothing is known of the other.
void schalen_gradienten(const Spannung& s, double dicke, std::array<float, 8>& g) {
  const float *eine = s.data(), *andere = s.data() + 3;
  if (dicke <= 0 || std::ranges::all_of(andere, andere + 3, [](float x) { return x == 0; })) return;
  const double abstand = dicke / 2;
  float mitte[3], haupt[3][3];
  for (int i = 0; i < 3; ++i) {
    // Faces with 200 and 100 in a sheet of thickness 4 have 150 in the middle, which gives (1 -
    // 0.75) / 2 = 0.125.
    mitte[i] = (eine[i] + andere[i]) / 2;
    g[GR_11 + static_cast<std::size_t>(i)] = gefaelle(groesserer(eine[i], andere[i]), mitte[i], abstand);
  }
  ebene_hauptspannungen(eine, haupt[0]);
  ebene_hauptspannungen(andere, haupt[1]);
  ebene_hauptspannungen(mitte, haupt[2]);
  for (std::size_t i = 0; i < 2; ++i) g[GR_HAUPT1 + i] = gefaelle(groesserer(haupt[0][i], haupt[1][i]), haupt[2][i], abstand);
  const float v1 = ebene_vergleichsspannung(eine), v2 = ebene_vergleichsspannung(andere), vm = ebene_vergleichsspannung(mitte);
  // The face that counts is the one whose equivalent stress differs more from that of the middle,
  // which needn't be the larger.
  const float aussen = std::abs(v2 - vm) > std::abs(v1 - vm) ? v2 : v1;
  g[GR_MISES] = gefaelle(aussen, vm, abstand);
  if (aussen > keine_spannung) g[GR_GESAMT] = g[GR_MISES];
}

void spannungsgradient_nach_fkm(int knoten, std::span<const int> elemente, const float* normale,
                                const Knotenspannungen& spannungen, std::array<float, 8>& g) {
  const Spannung& aussen = spannungen[knoten];
  const Oberflaechenknoten o{knotenort(knoten), vektor(normale), spannungen};
  Innenpunkt innen;
  bool solid = false;
  double dicke = 0;
  for (const int e : elemente) {
    const int dimension = elementgestalt(elementtyp_lesen(e)).dimension, property = elementproperty_lesen(e);
    if (dimension == 2 && property) dicke += schalendicke(property) / static_cast<double>(elemente.size());
    if (dimension != 3) continue;
    solid = true;
    // The first hit ends the search. The thickness may then be incomplete, but it is used only
    // where no solid was met.
    if (element_durchqueren(o, knoten, e, innen)) break;
  }
  if (solid)
    solid_gradienten(aussen, auf_halbem_weg(aussen, innen), normale, g);
  else
    schalen_gradienten(aussen, dicke, g);
}

// Overwrites what the node loop found for midside nodes, so the corners must be finished before.
// Midside nodes without stress are left alone.
void spannungsgradient_der_zwischenknoten(const Knotenspannungen& spannungen, Knotengradienten& gradienten) {
  for (int e = 1; e <= element_anzahl(); ++e) {
    const int* knoten = elementknoten_lesen(e);
    for (const auto& [mitte, ecke1, ecke2] : kantenmitten(elementtyp_lesen(e))) {
      const std::size_t m = static_cast<std::size_t>(knoten[mitte]);
      if (std::ranges::all_of(spannungen[m], [](float x) { return x == 0; })) continue;
      const auto &a = gradienten[knoten[ecke1]], &b = gradienten[knoten[ecke2]];
      for (std::size_t i = 0; i < 8; ++i) gradienten[m][i] = 0.5f * (a[i] + b[i]);
    }
  }
}

}  // namespace

float ebene_vergleichsspannung(const float* s) { return std::sqrt(s[0] * s[0] + s[1] * s[1] - s[0] * s[1] + 3 * s[2] * s[2]); }

Knotengradienten lstdatei_knoten_spannungsgradient_bestimmen(const Normalenfeld& normalen, const Knotenspannungen& spannungen) {
  constexpr float zu_klein = 1e-4f;
  const Knotenelemente elemente = knotenelemente_bestimmen();
  const std::vector<Vektor> ableitungen = ableitungen_bestimmen(spannungen);
  Knotengradienten gradienten(spannungen.size());
  for (int k = 1; k <= knoten_anzahl(); ++k) {
    const std::size_t n = static_cast<std::size_t>(k);
    const Vektor normale = vektor(normalen[n].data());
    const float mises = lstdatei_misesspannung_bestimmen(spannungen[n].data());
    // Normals are expected to have length 1 or 0, and 0.5 tells them apart. Skipped nodes keep
    // their initial values.
    if (punktprodukt(normale, normale) <= 0.5 || mises <= zu_klein) continue;
    gradienten[n][GR_GESAMT] = static_cast<float>(std::abs(punktprodukt(ableitungen[n], normale)) / static_cast<double>(mises));
    spannungsgradient_nach_fkm(k, elemente.am_knoten(k), normalen[n].data(), spannungen, gradienten[n]);
  }
  if (parameter_lesen(kantengradient_gewuenscht)) {
    // Cleared at once, so that a request holds for one run only.
    parameter_schreiben(kantengradient_gewuenscht, 0);
    kantengradient_freier_rand(elemente, spannungen, gradienten);
  }
  spannungsgradient_der_zwischenknoten(spannungen, gradienten);
  return gradienten;
}

int schreiben_bestimmen(int element) {
  const int dimension = elementgestalt(elementtyp_lesen(element)).dimension;
  return dimension == 3 ? MARKE_SOLID : dimension == 2 ? MARKE_SCHALE : 0;
}

void schalenknoten_fuer_gradient_markieren(int flag) {
  if (!ergebnisse_zu_tolVARE_umwandeln_lesen()) return;
  marken_loeschen(speicher[KNOTEN]);
  for (int e = 1; e <= element_anzahl() && flag == 1; ++e) {
    const int* knoten = elementknoten_lesen(e);
    for (int i = 1; i <= knoten[0]; ++i) {
      // A solid's mark stays, so a node shared by shell and solid counts as solid in whatever
      // order the elements come.
      if (knoten_markieren(knoten[i], 0) == MARKE_SOLID) continue;
      knoten_markieren(knoten[i], -1);
      knoten_markieren(knoten[i], schreiben_bestimmen(e));
    }
  }
}

void standard_und_fkm_spannungsgradient_bestimmen(const Knotenspannungen& spannungen) {
  const int komponente = Ergebniskomponente_lesen();
  if (!ist_gradient(komponente)) return;
  // Must be set before the call below, which reads and clears it.
  if (komponente == 23) parameter_schreiben(kantengradient_gewuenscht, 1);
  const Knotengradienten gradienten = lstdatei_knoten_spannungsgradient_bestimmen(lstdatei_normale_bestimmen(), spannungen);
  // Component 10 is the first value of a node, and from 18 on the number less 17 is the place: 23
  // leads to 6.
  const std::size_t stelle = static_cast<std::size_t>(komponente == 10 ? 0 : komponente - 17);
  for (int k = 1; k <= knoten_anzahl(); ++k) *knotenprepostergebnis(k) = gradienten[k][stelle];
}

}  // namespace korvex
