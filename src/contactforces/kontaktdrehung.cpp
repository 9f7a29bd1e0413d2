/*
 * For each place that presses, works out how its force on the slave and on the corners of the face
 * changes when the nodes move by a small way. The place is first read at the displaced positions.
 * The weights of the corners are then won back from their shares in the gap, and from them come
 * the edges, the tilt of the normal and the slide of the slave over the face. The size of the
 * force stays fixed: only its direction and its split among the corners change.
 */
#include "contactforces/kontaktdrehung.h"

#include <cstdlib>

#include "contactforces/beruehrung.h"
#include "mesh/seiten.h"
#include "model/arbeitsfelder.h"
#include "model/knoten.h"
#include "model/randbedingung.h"
#include "model/vektor.h"

namespace korvex {

namespace {

// The slave and the corners of its face, with the share that each has in the opening of the gap.
struct Lage {
  int ecken = 0, freiheitsgrad[5] = {};
  Vektor ort[5] = {}, anteil[5] = {};
};

Lage lage_bestimmen(const Kontaktstelle& s) {
  const int* rb = randbedingungen_lesen(s.satz);
  const int flaeche = rb[std::abs(s.flaeche)];
  const Formpunkte seite = seite_lesen(flaeche);
  Lage l;
  // Three shares for the slave and three for each corner, or the place is skipped; the reads of
  // a[0] to a[2] below rely on this.
  if (s.richtung.size() != static_cast<std::size_t>(3 * seite.ecken + 3)) return l;
  for (int i = 0; i <= seite.ecken; ++i) {
    const int knoten = i ? seite.knoten[i] : kontaktpaare(s.satz)[s.paar].knoten;
    const Kontaktanteil* a = &s.richtung[3 * i];
    if (a->freiheitsgrad != ersterknotenfreiheitsgrad(knoten)) return l;  // several places have become one
    l.freiheitsgrad[i] = a->freiheitsgrad;
    l.ort[i] = knotenort(knoten) + vektor(knotenverschiebungen(knoten));
    l.anteil[i] = {a[0].wert, a[1].wert, a[2].wert};
  }
  // Set last, so that each early return leaves 0, which the caller takes as nothing to add.
  l.ecken = seite.ecken;
  return l;
}

// How the weights of the corners change along the two edges at the first one.
void ableitungen_bestimmen(int ecken, const double* w, double (*ableitung)[2]) {
  // Turns the weights back into the position on the face, 0 to 1 along each edge. Weights 0.375,
  // 0.125, 0.125, 0.375 give a = 0.25 and b = 0.5, so the first corner changes by -0.5 and -0.75.
  // A triangle's are constant.
  const double a = w[2] + w[3], b = ecken == 4 ? w[3] + w[4] : 0;
  const double dreieck[][2] = {{-1, -1}, {1, 0}, {0, 1}}, viereck[][2] = {{b - 1, a - 1}, {1 - b, -a}, {b, a}, {-b, 1 - a}};
  for (int i = 1; i <= ecken; ++i)
    for (int k = 0; k < 2; ++k) ableitung[i][k] = ecken == 3 ? dreieck[i - 1][k] : viereck[i - 1][k];
}

}  // namespace

void kontaktdrehung_addieren(const double* weg, double* kraft) {
  for (const Kontaktstelle& s : laufzustand.kontakt.stellen) {
    const Lage l = s.kraft > 0 ? lage_bestimmen(s) : Lage();
    if (!l.ecken) continue;
    const Vektor n = l.anteil[0];
    double w[5] = {}, ableitung[5][2];
    for (int i = 1; i <= l.ecken; ++i) w[i] = -punktprodukt(l.anteil[i], n);
    ableitungen_bestimmen(l.ecken, w, ableitung);

    Vektor kante[2] = {}, gleiten = vektor(weg + l.freiheitsgrad[0]);
    double kippen[2] = {};  // of the edges, out of the face
    for (int i = 1; i <= l.ecken; ++i) {
      const Vektor u = vektor(weg + l.freiheitsgrad[i]);
      gleiten = gleiten - w[i] * u;
      for (int k = 0; k < 2; ++k) {
        kante[k] = kante[k] + ableitung[i][k] * l.ort[i];
        kippen[k] += ableitung[i][k] * punktprodukt(n, u);
      }
    }
    const Vektor senkrecht = kreuzprodukt(kante[0], kante[1]);
    const double quadrat = punktprodukt(senkrecht, senkrecht);
    // Edges that are parallel or have no length span no face, and the division below would fail;
    // written this way it skips NaN, too.
    if (!(quadrat > 0)) continue;
    // Each has product 1 with its own edge and 0 with the other, so skewed edges of unequal length
    // need no special case.
    const Vektor dual[] = {(1 / quadrat) * kreuzprodukt(kante[1], senkrecht), (1 / quadrat) * kreuzprodukt(senkrecht, kante[0])};
    const Vektor drehung = -kippen[0] * dual[0] - kippen[1] * dual[1];  // of the normal

    for (int i = 0; i <= l.ecken; ++i) {
      Vektor f = drehung;
      if (i) {
        // How much the weight of this corner grows as the slave slides.
        const double verlagert =
            ableitung[i][0] * punktprodukt(dual[0], gleiten) + ableitung[i][1] * punktprodukt(dual[1], gleiten);
        f = -w[i] * drehung - verlagert * n;
      }
      double* ziel = kraft + l.freiheitsgrad[i];
      ziel[0] += s.kraft * f.x, ziel[1] += s.kraft * f.y, ziel[2] += s.kraft * f.z;
    }
  }
}

}  // namespace korvex
