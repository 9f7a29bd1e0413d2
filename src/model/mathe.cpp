/*
 * Finds where a point lies in a line, face or solid and how far off it is, with small helpers for
 * normals, sorting and scaling beside it. The mpcwerte functions take coordinate arrays whose
 * entry 0 is the point and whose corners count from 1. They choose a shape, try each of its parts,
 * and translate the place in the nearest one into coordinates of the whole shape. Distances are
 * measured to a point clipped into the part, but the coordinates stay unclipped;
 * mpcwerte_begrenzen clips those, and mpcwerte_gewichten turns them into weights of corners.
 * Nothing is kept between calls.
 */
#include "model/mathe.h"

#include <algorithm>

#include "model/einstellungen.h"
#include "model/vektor.h"

namespace korvex {

namespace {

// Below this height, measured against its size, a target counts as degenerate.
constexpr double entartet = 1e-12;

// Only a view: the three arrays must outlive it. What entry 0 means is up to the caller: the point
// sought, or the first corner in flaechennormale_bestimmen.
struct Eckpunkte {
  const float *x, *y, *z;
  Vektor operator[](int i) const { return {x[i], y[i], z[i]}; }
};

// Every shape is cut into lines, triangles or tetrahedra. A point found in one of them has the coordinates of the
// whole shape that its corners give it.
struct Form {
  // The dimension is also the number of edges that leave the first corner of a part, so a part has
  // one corner more than that.
  int ecken, dimension, anzahl;
  int teile[5][4];        // corner numbers from 1
  double referenz[8][3];  // local coordinates of the corners
};
constexpr Form linie = {2, 1, 1, {{1, 2}}, {{0}, {1}}};
constexpr Form dreieck = {3, 2, 1, {{1, 2, 3}}, {{0, 0}, {1, 0}, {0, 1}}};
// Both triangles share the diagonal from corner 1 to 3, so a warped face is treated as two flat
// ones.
constexpr Form viereck = {4, 2, 2, {{1, 2, 3}, {3, 4, 1}}, {{0, 0}, {1, 0}, {1, 1}, {0, 1}}};
constexpr Form tetraeder = {4, 3, 1, {{1, 2, 3, 4}}, {{0, 0, 0}, {1, 0, 0}, {0, 1, 0}, {0, 0, 1}}};
constexpr Form prisma = {
    6, 3, 3, {{1, 2, 3, 5}, {4, 6, 5, 1}, {1, 5, 3, 6}}, {{0, 0, 0}, {1, 0, 0}, {0, 1, 0}, {0, 0, 1}, {1, 0, 1}, {0, 1, 1}}};
// Four tetrahedra cut off corners 1, 3, 6 and 8; the last one fills the middle between them.
constexpr Form hexaeder = {8,
                           3,
                           5,
                           {{1, 2, 4, 5}, {3, 4, 2, 7}, {5, 2, 7, 6}, {5, 7, 4, 8}, {5, 2, 4, 7}},
                           {{0, 0, 0}, {1, 0, 0}, {1, 1, 0}, {0, 1, 0}, {0, 0, 1}, {1, 0, 1}, {1, 1, 1}, {0, 1, 1}}};

// Only the last two digits count, so 203 is a triangle like 3. Unknown shapes give nullptr, which
// callers have to check.
const Form* form_bestimmen(int form) {
  switch (form % 100) {
    case 2: return &linie;
    case 3: return &dreieck;
    case 4: return &viereck;
    case 6: return &tetraeder;
    case 9: return &prisma;
    case 12: return &hexaeder;
    default: return nullptr;
  }
}

// A sum above 1 is brought back squarely onto the slanted edge, in local coordinates: (0.9, 0.5)
// becomes (0.7, 0.3). Clamping comes second, since that step may leave the range: (2, 0.5) becomes
// (1.25, -0.25), then (1, 0).
void dreieckswerte_begrenzen(double* w) {
  if (w[0] + w[1] > 1) {
    const double xi = (w[0] - w[1] + 1) / 2;
    w[0] = xi;
    w[1] = 1 - xi;
  }
  for (int i = 0; i < 2; ++i) w[i] = std::clamp(w[i], 0., 1.);
}

// Takes a third of what the sum has above 1 from each value: (0.6, 0.6, 0.4) becomes (0.4, 0.4,
// 0.2). A sum below 1 takes nothing away.
void tetraederwerte_begrenzen(double* w) {
  const double ueberschuss = (w[0] + w[1] + w[2] - 1) / 3;
  for (int i = 0; i < 3; ++i) w[i] = std::clamp(w[i] - std::max(ueberschuss, 0.), 0., 1.);
}

// Where a point lies in one part, and how far it is from the nearest point inside. false = degenerate.
struct Lage {
  double werte[3] = {0, 0, 0};
  // Starts at the value for "none", so that a part has to come nearer than that to count.
  float abstand = kein_abstand;
  float ebenenabstand = 0;
};

// A line without length isn't degenerate here: t stays 0 and the distance is that to its first
// end. For a = (2, 0, 0) and p = (3, 1, 0), t is 1.5, but the distance is taken from the end at t
// = 1.
bool in_linie(const Vektor& p, const Vektor& a, Lage& lage) {
  const double quadratlaenge = punktprodukt(a, a);
  const double t = quadratlaenge > 0 ? punktprodukt(p, a) / quadratlaenge : 0;
  lage.werte[0] = t;
  lage.abstand = static_cast<float>(laenge(p - std::clamp(t, 0., 1.) * a));
  return true;
}

bool in_dreieck(const Vektor& p, const Vektor& a, const Vektor& b, Lage& lage) {
  const Vektor normale = kreuzprodukt(a, b);
  const double flaeche = laenge(normale), grundseite = laenge(a);
  // Written as a negation so that NaN coordinates, too, count as degenerate.
  if (!(grundseite > entartet && flaeche > entartet * grundseite * std::max(1., laenge(b)))) return false;
  const Vektor n = 1 / flaeche * normale;
  // Ratios of areas: with a = (2, 0, 0), b = (0, 2, 0) and p = (1, 0.5, 3) they are 0.5 and 0.25.
  // The height of 3 drops out, as only the part along n counts.
  double w[] = {punktprodukt(kreuzprodukt(p, b), n) / flaeche, punktprodukt(kreuzprodukt(a, p), n) / flaeche};
  std::copy(w, w + 2, lage.werte);
  dreieckswerte_begrenzen(w);
  lage.abstand = static_cast<float>(laenge(p - w[0] * a - w[1] * b));
  lage.ebenenabstand = static_cast<float>(std::abs(punktprodukt(n, p)));
  return true;
}

bool in_tetraeder(const Vektor& p, const Vektor& a, const Vektor& b, const Vektor& c, Lage& lage) {
  const Vektor bc = kreuzprodukt(b, c);
  const double volumen = punktprodukt(a, bc);
  if (!(std::abs(volumen) > entartet * laenge(a) * laenge(b) * laenge(c))) return false;
  // Cramer's rule. The volume keeps its sign, which cancels in the quotients, so corners may run
  // either way round.
  double w[] = {punktprodukt(p, bc) / volumen, punktprodukt(a, kreuzprodukt(p, c)) / volumen,
                punktprodukt(a, kreuzprodukt(b, p)) / volumen};
  std::copy(w, w + 3, lage.werte);
  tetraederwerte_begrenzen(w);
  lage.abstand = static_cast<float>(laenge(p - w[0] * a - w[1] * b - w[2] * c));
  return true;
}

bool in_teil(const Form& form, const int* teil, const Eckpunkte& ecken, Lage& lage) {
  // All is measured from the first corner of the part, so the values belong to the edges that
  // leave it.
  const Vektor ursprung = ecken[teil[0]];
  const Vektor p = ecken[0] - ursprung, a = ecken[teil[1]] - ursprung;
  if (form.dimension == 1) return in_linie(p, a, lage);
  const Vektor b = ecken[teil[2]] - ursprung;
  if (form.dimension == 2) return in_dreieck(p, a, b, lage);
  return in_tetraeder(p, a, b, ecken[teil[3]] - ursprung, lage);
}

// The nearest part counts, the first one on ties. Without any, `lokal` stays as it is.
Lage projizieren(const Form& form, const Eckpunkte& ecken, float* lokal) {
  Lage beste;
  // A distance of 0 can't be beaten, so the remaining parts are skipped.
  for (int i = 0; i < form.anzahl && beste.abstand != 0; ++i) {
    const int* teil = form.teile[i];
    Lage lage;
    if (!in_teil(form, teil, ecken, lage) || !(lage.abstand < beste.abstand)) continue;
    beste = lage;
    const double* r0 = form.referenz[teil[0] - 1];
    for (int d = 0; d < form.dimension; ++d) {
      double wert = r0[d];
      // In the second triangle of a quadrilateral, values 0.5 and 0.25 start from corner 3 at (1,
      // 1) and lead to (0.25, 0.75).
      for (int k = 1; k <= form.dimension; ++k) wert += lage.werte[k - 1] * (form.referenz[teil[k] - 1][d] - r0[d]);
      lokal[d] = static_cast<float>(wert);
    }
  }
  return beste;
}

void in_flaeche(const Form& form, const Eckpunkte& ecken, float* lokal, float* abstand, float* ebenenabstand) {
  const Lage lage = projizieren(form, ecken, lokal);
  *abstand = lage.abstand;
  // Without a usable part the caller's value stays, so it has to be set beforehand if it is read
  // regardless.
  if (lage.abstand < kein_abstand) *ebenenabstand = lage.ebenenabstand;
}

void in_koerper(const Form& form, const Eckpunkte& ecken, float* lokal, float* abstand) {
  *abstand = projizieren(form, ecken, lokal).abstand;
  // Unlike a face, a solid without a usable part overwrites all three coordinates, so old ones
  // can't pass for a result.
  if (*abstand >= kein_abstand) std::fill(lokal, lokal + 3, -kein_abstand);
}

// Entry 0 holds the count, then come pairs of value and key, ordered by key: {2, 7, 30, 8, 10}
// becomes {2, 8, 10, 7, 30}. Pairs with equal keys keep their order.
template <class T>
void paare_sortieren(long long n, T* feld) {
  struct Paar {
    T wert, schluessel;
  };
  if (n < 2) return;
  Paar* paare = reinterpret_cast<Paar*>(feld + 1);
  std::stable_sort(paare, paare + n, [](const Paar& a, const Paar& b) { return a.schluessel < b.schluessel; });
}

}  // namespace

// Sums in double, where squares of small floats don't vanish. A length of 1e-12 or less gives the
// zero vector instead of a division by almost nothing.
void vektor_normieren(int n, float* v) {
  double summe = 0;
  for (int i = 0; i < n; ++i) summe += static_cast<double>(v[i]) * v[i];
  const double norm = std::sqrt(summe);
  for (int i = 0; i < n; ++i) v[i] = norm > 1e-12 ? static_cast<float>(v[i] / norm) : 0.f;
}

void vektor_sortieren(int n, int* werte) {
  if (n > 1 && !std::is_sorted(werte, werte + n)) std::sort(werte, werte + n);
}

// Only the array that `art` selects is read and changed; in the float array the count is a float
// as well.
void feld_sortieren(int art, int* paare, float* gleitpaare) {
  if (art == 0)
    paare_sortieren(paare[0], paare);
  else
    paare_sortieren(static_cast<long long>(gleitpaare[0]), gleitpaare);
}

// Corners count from 0 here. Without `einheit` the length of the normal is the area of the face:
// for a unit square u and v are both 2 long, and their product of 4 is divided by 4. A line gives
// its normal in the xy plane, as long as the line is there.
void flaechennormale_bestimmen(int einheit, int anzahl, const float* x, const float* y, const float* z, float* normale) {
  const Eckpunkte p{x, y, z};
  Vektor u = p[1] - p[0], v{0, 0, 1};
  double teiler = 1;
  if (anzahl == 3 || anzahl == 6) {
    v = p[2] - p[0];
    teiler = 2;
  } else if (anzahl != 2) {
    u = u + (p[2] - p[3]);
    v = (p[3] - p[0]) + (p[2] - p[1]);
    teiler = 4;
  }
  // A unit normal doesn't depend on the size of the face, however small the unit of length makes it.
  if (einheit) teiler = std::max(laenge(u) * laenge(v), 1e-300);
  // The lower bound of the divisor lets an edge of length 0 end in a zero normal, not in 0 / 0.
  const Vektor n = 1 / teiler * (anzahl == 2 ? Vektor{u.y, -u.x, 0} : kreuzprodukt(u, v));
  normale[0] = static_cast<float>(n.x);
  normale[1] = static_cast<float>(n.y);
  normale[2] = static_cast<float>(n.z);
  // Its threshold would wipe out the normal of a square with sides of 1e-7, whose area is 1e-14;
  // after the division above only the angle between u and v matters.
  if (einheit) vektor_normieren(3, normale);
}

// Fills six entries. With speed 2, length 4 and density 3 they are 2, 2, 2, 12, 4, and then 2 for
// type 1 or 0.5 for others.
void stroemungsskalierung(float* skala) {
  const float v = charakteristische_geschwindigkeit(), l = charakteristische_laenge();
  skala[0] = skala[1] = skala[2] = v;
  skala[3] = charakteristische_dichte() * v * v;
  skala[4] = v * v;
  skala[5] = turbulenztyp() == 1 ? v * v * v / l : v / l;
}

// Sets t first, as a projection without a result leaves it alone. Beyond the ends t is below 0 or
// above 1.
void mpcwerte_auf_gerade_berechnen(const float* x, const float* y, const float* z, float* t, float* abstand) {
  *t = 0;
  *abstand = projizieren(linie, {x, y, z}, t).abstand;
}
void mpcwerte_im_dreieck_berechnen(const float* x, const float* y, const float* z, float* lokal, float* abstand,
                                   float* ebenenabstand) {
  in_flaeche(dreieck, {x, y, z}, lokal, abstand, ebenenabstand);
}
void mpcwerte_im_viereck_berechnen(const float* x, const float* y, const float* z, float* lokal, float* abstand,
                                   float* ebenenabstand) {
  in_flaeche(viereck, {x, y, z}, lokal, abstand, ebenenabstand);
}
void mpcwerte_im_tetraeder_berechnen(const float* x, const float* y, const float* z, float* lokal, float* abstand) {
  in_koerper(tetraeder, {x, y, z}, lokal, abstand);
}
void mpcwerte_im_prisma_berechnen(const float* x, const float* y, const float* z, float* lokal, float* abstand) {
  in_koerper(prisma, {x, y, z}, lokal, abstand);
}
void mpcwerte_im_hexaeder_berechnen(const float* x, const float* y, const float* z, float* lokal, float* abstand) {
  in_koerper(hexaeder, {x, y, z}, lokal, abstand);
}

// Writes as many coordinates as the shape has dimensions. When nothing is found they stay as they
// were, for solids too, so the distance has to be checked first.
void mpcwerte_berechnen(int form, const float* x, const float* y, const float* z, float* lokal, float* abstand) {
  const Form* f = form_bestimmen(form);
  *abstand = f ? projizieren(*f, {x, y, z}, lokal).abstand : kein_abstand;
}

void mpcwerte_begrenzen(int form, float* lokal) {
  const Form* f = form_bestimmen(form);
  if (!f) return;
  double w[3] = {};
  std::copy(lokal, lokal + f->dimension, w);
  // In a prism the triangle's rule binds the first two coordinates; the third, its height, is
  // clamped alone below.
  if (f == &dreieck || f == &prisma) dreieckswerte_begrenzen(w);
  if (f == &tetraeder) {
    tetraederwerte_begrenzen(w);
    // Beside an edge the rule leaves a sum above 1, with which the weight of corner 1 would be negative.
    const double summe = std::max(1., w[0] + w[1] + w[2]);
    // (1, 0.6, -0.4) comes out of the rule as about (0.933, 0.533, 0), and ends as (0.636, 0.364,
    // 0).
    for (double& wert : w) wert /= summe;
  }
  for (int i = 0; i < f->dimension; ++i) lokal[i] = static_cast<float>(std::clamp(w[i], 0., 1.));
}

// The weights add up to 1. For four corners, (0.25, 0.75) gives 0.1875, 0.0625, 0.1875 and 0.5625.
// With two corners the second coordinate isn't read.
void mpcwerte_gewichten(int ecken, const float* lokal, float* gewichte) {
  const float u = lokal[0], v = ecken == 2 ? 0.f : lokal[1];
  if (ecken == 4) {
    gewichte[0] = (1 - u) * (1 - v);
    gewichte[1] = u * (1 - v);
    gewichte[2] = u * v;
    gewichte[3] = (1 - u) * v;
    return;
  }
  gewichte[0] = 1 - u - v;
  gewichte[1] = u;
  if (ecken == 3) gewichte[2] = v;
}

void mpcwerte_kasten(int form, const float* x, const float* y, const float* z, float* unten, float* oben) {
  const float* achsen[] = {x, y, z};
  const Form* f = form_bestimmen(form);
  for (int d = 0; d < 3; ++d) {
    const float* p = achsen[d];
    // Begins at corner 1, since entry 0 is the point; for an unknown shape the box holds just this
    // corner.
    double kleinster = p[1], groesster = p[1];
    for (int i = 0; f && i < f->anzahl; ++i) {
      const int* teil = f->teile[i];
      double u = p[teil[0]], o = u;
      for (int k = 1; k <= f->dimension; ++k) {
        const double kante = static_cast<double>(p[teil[k]]) - p[teil[0]];
        // The clipped point of a solid lies in the block that its edges span, that of a face in the face itself.
        u = f->dimension == 3 ? u + std::min(kante, 0.) : std::min<double>(u, p[teil[k]]);
        o = f->dimension == 3 ? o + std::max(kante, 0.) : std::max<double>(o, p[teil[k]]);
      }
      kleinster = std::min(kleinster, u);
      groesster = std::max(groesster, o);
    }
    // One float further out on each side, so that rounding from double can't cut anything off the
    // box.
    unten[d] = std::nextafter(static_cast<float>(kleinster), -HUGE_VALF);
    oben[d] = std::nextafter(static_cast<float>(groesster), HUGE_VALF);
  }
}

// Copies entries 5 to 7 over entries 2 to 4, in the same order in all three arrays so that they
// still match. For `art` 1 the sources are 5, 7, 6. Sources and targets don't overlap.
void permutation_zuweisen(int art, float* werte, int* a, int* b) {
  constexpr int reihenfolgen[][3] = {{5, 6, 7}, {5, 7, 6}, {6, 5, 7}};
  for (int i = 0; i < 3; ++i) {
    const int von = reihenfolgen[art == 0 || art == 1 ? art : 2][i];
    werte[2 + i] = werte[von], a[2 + i] = a[von], b[2 + i] = b[von];
  }
}

// Corners count from 1, as in the mpcwerte functions; entry 0 isn't used.
float vierecksumfang_berechnen(const float* x, const float* y, const float* z) {
  const Eckpunkte p{x, y, z};
  return static_cast<float>(laenge(p[2] - p[1]) + laenge(p[3] - p[2]) + laenge(p[4] - p[3]) + laenge(p[1] - p[4]));
}

}  // namespace korvex
