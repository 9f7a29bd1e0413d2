#include "contact/rundflaeche.h"

#include <algorithm>
#include <cmath>

#include "mesh/seiten.h"
#include "model/knoten.h"

namespace korvex {

namespace {

// ---- As round as the other side lets it be

// From side to side through the middle of a face: what changes along its first edge, and along the one that ends there.
struct Laengs {
  Vektor u, v;
};
template <class Wert>
Laengs laengs_bestimmen(const Formpunkte& seite, Wert wert) {
  if (seite.ecken == 3) return {wert(2) - wert(1), wert(3) - wert(1)};
  const Vektor a = wert(3) - wert(1), b = wert(2) - wert(4);
  return {0.5 * (a + b), 0.5 * (a - b)};
}
Laengs wege_bestimmen(const Formpunkte& seite, bool verformt) {
  return laengs_bestimmen(seite, [&](int i) { return knotenort(seite.knoten[i], verformt); });
}

// How the normals turn on a way, seen along this way.
struct Biegung {
  double uu, uv, vv;
};
struct Anteile {
  double u, v;  // of the face's two ways, which make up another one
};
double biegung_bestimmen(const Biegung& b, const Anteile& x, const Anteile& y) {
  return x.u * y.u * b.uu + (x.u * y.v + x.v * y.u) * b.uv + x.v * y.v * b.vv;
}
Biegung biegung_umrechnen(const Biegung& b, const Anteile& x, const Anteile& y) {  // to these two ways
  return {biegung_bestimmen(b, x, x), biegung_bestimmen(b, x, y), biegung_bestimmen(b, y, y)};
}

Biegung biegung_bestimmen(const Rundseite& s) {
  const Vektor eben = seitennormale(s.form, s.verformt);
  const Laengs weg = wege_bestimmen(s.form, s.verformt),
               n = laengs_bestimmen(s.form, [&](int i) { return bogennormale(s.form, i, eben, s.normalen); });
  return {punktprodukt(weg.u, n.u), 0.5 * (punktprodukt(weg.u, n.v) + punktprodukt(weg.v, n.u)), punktprodukt(weg.v, n.v)};
}

// With as much of what has come since the model as counts.
Biegung geltende_biegung(const Rundseite& s) {
  const Biegung jetzt = biegung_bestimmen(s);
  if (!s.anfangs) return jetzt;
  const Biegung vorher = biegung_bestimmen({s.form, *s.anfangs, false});
  const auto gebogen = [&](double Biegung::*x) { return vorher.*x + s.seither * (jetzt.*x - vorher.*x); };
  return {gebogen(&Biegung::uu), gebogen(&Biegung::uv), gebogen(&Biegung::vv)};
}

// From 0 to 1, without a bend at either end: what the load bends a little counts next to nothing.
double sanft(double x) {
  x = std::clamp(x, 0., 1.);
  return x * x * (3 - 2 * x);
}

// The part of a normal's lean that counts.
struct Flachmacher {
  Rundteil anteil;
  Vektor eben, u = {}, v = {};

  Flachmacher(const Rundteil& a, const Formpunkte& seite, const Vektor& n, bool verformt) : anteil(a), eben(n) {
    const Vektor weg = wege_bestimmen(seite, verformt).u;
    u = normiert(weg - punktprodukt(weg, eben) * eben), v = kreuzprodukt(eben, u);
  }
  // What counts of the way from one normal to another.
  Vektor operator()(const Vektor& weg) const {
    const double x = punktprodukt(weg, u), y = punktprodukt(weg, v);
    return (anteil.uu * x + anteil.uv * y) * u + (anteil.uv * x + anteil.vv * y) * v;
  }
  Vektor aufrichten(const Vektor& neigung) const {
    return neigung + std::sqrt(std::max(1 - punktprodukt(neigung, neigung), 0.)) * eben;
  }
};

// Between two chords lies an edge. Who stands there is pushed as the other side looks, as far as both chords allow:
//
//    \     /
//     \_ _/        a row of nodes of a roller on its plate
//   ----'------
//
Vektor kantennormale(int knoten, const Vektor& rund, const Vektor& eben, const Vektor& blick, const Knotennormalen& normalen) {
  constexpr double dieselbe = 1 - 1e-9;
  const auto am_knoten = normalen.find(knoten);
  Vektor beste = rund;
  if (am_knoten == normalen.end()) return beste;
  for (const Knotennormale& n : am_knoten->second) {
    const Vektor dort = (punktprodukt(n.eben, eben) < 0 ? -1. : 1.) * n.eben, weg = dort - rund;
    if (punktprodukt(dort, eben) > dieselbe || punktprodukt(weg, weg) == 0) continue;
    const Vektor neu = normiert(rund + sanft(punktprodukt(blick - rund, weg) / punktprodukt(weg, weg)) * weg);
    if (punktprodukt(neu, blick) > punktprodukt(beste, blick)) beste = neu;
  }
  return beste;
}

// As far as the other side leans to where the corners do, it stands on the edge there, and the arc counts along this way.
void kante_beachten(const Rundseite& seite, const Vektor& blick, Rundanteil& anteil) {
  const Rundteil& beide = anteil.beide;
  const Vektor eben = seitennormale(seite.form, seite.verformt);
  const Flachmacher achsen({}, seite.form, eben, seite.verformt);
  const double lehne = std::hypot(punktprodukt(blick, achsen.u), punktprodukt(blick, achsen.v));
  if (lehne == 0) return;
  const double c = punktprodukt(blick, achsen.u) / lehne, s = punktprodukt(blick, achsen.v) / lehne;
  double ecke = 0;
  for (int i = 1; i <= seite.form.ecken; ++i)
    ecke = std::max(ecke, punktprodukt(bogennormale(seite.form, i, eben, seite.normalen), c * achsen.u + s * achsen.v));
  if (ecke == 0) return;

  // What doesn't count yet shrinks on this way, and stays across it.
  anteil.kante = sanft(lehne / ecke);
  const double f = 1 - std::sqrt(1 - anteil.kante), u = c * (1 - beide.uu) - s * beide.uv, v = s * (1 - beide.vv) - c * beide.uv,
               ff = f * f * (c * u + s * v);
  anteil.bogen = {beide.uu + 2 * f * c * u - ff * c * c, beide.uv + f * (c * v + s * u) - ff * c * s,
                  beide.vv + 2 * f * s * v - ff * s * s};
}

// ---- Normals within a face

// The middle of an edge has the mean of its ends: as long as it is where the edge is straight, and 1 where it is an arc. Then the
// sum with the weights of a place points to it from the middle of the arc.
Vektor mittennormale(const Formpunkte& seite, int ecke, const Vektor* am_eck, bool verformt) {
  const int i = ecke, j = naechste_ecke(seite, ecke);
  const Vektor a = knotenort(seite.knoten[i], verformt), kante = knotenort(seite.knoten[j], verformt) - a;
  const Vektor mitte = 0.5 * (am_eck[i] + am_eck[j]), m = normiert(mitte);
  const Vektor versatz = knotenort(seite.knoten[seite.ecken + i], verformt) - a - 0.5 * kante;
  const double kruemmung = punktprodukt(am_eck[j] - am_eck[i], kante) / std::max(punktprodukt(kante, kante), 1e-300);
  return (laenge(mitte) + kruemmung * punktprodukt(versatz, m)) * m;
}

Vektor rundnormale(const Formpunkte& seite, const float* gewichte, const Vektor& eben, const Knotennormalen& normalen,
                   const Rundanteil& anteil, bool verformt) {
  const Flachmacher bogen(anteil.bogen, seite, eben, verformt), beide(anteil.beide, seite, eben, verformt);
  Vektor am_eck[groesste_seite + 1], n{0, 0, 0};
  for (int i = 1; i <= seite.ecken; ++i) {
    am_eck[i] = eckennormale(seite, i, eben, normalen);
    if (!anteil.ganz) {
      const Vektor zur_kante = kantennormale(seite.knoten[i], am_eck[i], eben, anteil.blick, normalen) - am_eck[i];
      const Vektor quer = zur_kante - punktprodukt(zur_kante, eben) * eben;
      am_eck[i] = bogen.aufrichten(bogen(am_eck[i]) + anteil.kante * (quer - beide(quer)));
    }
    n = n + static_cast<double>(gewichte[i - 1]) * am_eck[i];
  }
  for (int i = 1; i <= seite.mitten; ++i)
    n = n + static_cast<double>(gewichte[seite.ecken + i - 1]) * mittennormale(seite, i, am_eck, verformt);
  return normiert(n);
}

}  // namespace

// Both bend along and across the same two directions, or nearly so: those in which the sum of both bends.
Rundanteil gemeinsame_rundung(const Rundseite& seite, const Rundseite& andere, bool bewegt) {
  constexpr double genug = 2.5, kaum = 0.01, genau = 1e-9;  // times the bend of the other side; from one end to the other
  if (seite.form.mitten && seite.normalen.gebogen) return {};
  const Laengs hier = wege_bestimmen(seite.form, bewegt), dort = wege_bestimmen(andere.form, bewegt);
  const Vektor n = kreuzprodukt(hier.u, hier.v), m = kreuzprodukt(dort.u, dort.v);
  const double sinn = punktprodukt(n, m) < 0 ? -1 : 1, mm = std::max(punktprodukt(m, m), 1e-300);

  // Ways of one unit along u, and across it, in parts of those of either face.
  const double lang = laenge(hier.u), breit = laenge(n) / std::max(lang, 1e-300);
  if (!(lang > 0 && breit > 0)) return {};
  const double schief = punktprodukt(hier.v, hier.u) / (lang * lang);
  const Vektor quer = 1 / breit * (hier.v - schief * hier.u), laengs = 1 / lang * hier.u;
  const auto anteile_dort = [&](const Vektor& w) {
    return Anteile{spatprodukt(m, w, dort.v) / mm, spatprodukt(m, dort.u, w) / mm};
  };
  const Biegung eigen = biegung_umrechnen(biegung_bestimmen(seite), {1 / lang, 0}, {-schief / breit, 1 / breit}),
                fremd = biegung_umrechnen(geltende_biegung(andere), anteile_dort(laengs), anteile_dort(quer));

  const double winkel =
      0.5 * std::atan2(2 * (eigen.uv + sinn * fremd.uv), eigen.uu + sinn * fremd.uu - eigen.vv - sinn * fremd.vv);
  const auto anteil = [&](double c, double s) {
    const double e = biegung_bestimmen(eigen, {c, s}, {c, s}), f = sinn * biegung_bestimmen(fremd, {c, s}, {c, s});
    const double dreht = std::abs(e) * std::max(lang, breit);
    const double gemeinsam = e == 0 ? 0 : genug * f / e;
    return std::max(1 - sanft(dreht / kaum), sanft(gemeinsam));
  };
  const double c = std::cos(winkel), s = std::sin(winkel), erste = anteil(c, s), zweite = anteil(-s, c);
  const Rundteil beide = {c * c * erste + s * s * zweite, c * s * (erste - zweite), s * s * erste + c * c * zweite};
  const Laengs weg = wege_bestimmen(andere.form, bewegt && !andere.anfangs);  // the slope of its own dent moves no gap
  Rundanteil ergebnis{std::min(erste, zweite) > 1 - genau, beide, beide, sinn * normiert(m)};
  kante_beachten(seite, sinn * normiert(kreuzprodukt(weg.u, weg.v)), ergebnis);
  return ergebnis;
}

Vektor rundpunkt_bestimmen(const Formpunkte& seite, bool verformt, const Knotennormalen& normalen, float* lokal, float* gewichte,
                           const Rundanteil& anteil) {
  constexpr double genau = 1e-6, flach = 1e-4;  // of the face or the way to it, and of a right angle
  constexpr double weit = 0.5;                  // of the face: so far the normal turns evenly
  constexpr float daneben = 0.01f;
  constexpr int hoechstens = 10;
  const Vektor eben = seitennormale(seite, verformt);
  const double groesse = laenge(knotenort(seite.knoten[3], verformt) - knotenort(seite.knoten[1], verformt));
  const auto normale = [&](const float* w) { return rundnormale(seite, w, eben, normalen, anteil, verformt); };
  formgewichte_berechnen(seite, lokal, gewichte);
  Vektor n = normale(gewichte);
  if (laenge(kreuzprodukt(n, eben)) < flach) return n;

  // Newton's method: the normal turns as the place moves.
  for (int i = 0; i < hoechstens; ++i) {
    const Vektor hebel = hebel_bestimmen(seite, gewichte, verformt);
    const double hoehe = punktprodukt(hebel, n);
    const Vektor quer = hebel - hoehe * n;
    Vektor drehung[2], weg[2];  // of the normal, and of where it points to, along both local coordinates
    for (int k = 0; k < 2; ++k) {
      float dort[] = {lokal[0], lokal[1]}, w[groesste_seite];
      dort[k] += lokal[k] > 0.5f ? -daneben : daneben;
      const double mal = 1 / (static_cast<double>(dort[k]) - static_cast<double>(lokal[k]));
      formgewichte_berechnen(seite, dort, w);
      drehung[k] = mal * (normale(w) - n);
      weg[k] = mal * (hebel - hebel_bestimmen(seite, w, verformt)) + hoehe * drehung[k];
      weg[k] = weg[k] - punktprodukt(weg[k], n) * n;
    }
    const double aa = punktprodukt(weg[0], weg[0]), ab = punktprodukt(weg[0], weg[1]), bb = punktprodukt(weg[1], weg[1]),
                 a = punktprodukt(weg[0], quer), b = punktprodukt(weg[1], quer), det = aa * bb - ab * ab;
    if (!(det > 0)) break;
    const double u = (a * bb - b * ab) / det, v = (b * aa - a * ab) / det;
    // What is left is less than weights can tell. A part that only its contact holds would roll by as much.
    if (laenge(quer) < genau * std::max(groesse, laenge(hebel))) return normiert(n + u * drehung[0] + v * drehung[1]);
    const double mal = std::min(1., weit / std::max({std::abs(u), std::abs(v), 1e-300}));
    lokal[0] += static_cast<float>(mal * u), lokal[1] += static_cast<float>(mal * v);
    formgewichte_berechnen(seite, lokal, gewichte);
    n = normale(gewichte);
  }
  return n;
}

// Over a place p between points x on a sphere or a cylinder, with weights w that add up to 1:
//
//   rise = sum of w n · (x - p) / (1 + length of the sum of w n)
//
// Places are counted from the first corner: a sum of whole coordinates would lose the last digits, which are the rise.
double rundung_bestimmen(const Formpunkte& seite, const Knotennormalen& normalen, const float* gewichte,
                         const Rundanteil& anteil) {
  const Vektor eben = seitennormale(seite, false), erste = knotenort(seite.knoten[1]);
  const auto ort = [&](int i) { return knotenort(seite.knoten[i]) - erste; };
  const auto hoehe = [&](const double* w, const Vektor* n, int punkte) {
    Vektor p{0, 0, 0}, summe{0, 0, 0};
    for (int i = 1; i <= punkte; ++i) p = p + w[i] * ort(i), summe = summe + w[i] * n[i];
    double h = 0;
    for (int i = 1; i <= punkte; ++i) h += w[i] * punktprodukt(n[i], ort(i) - p);
    return h / (1 + laenge(summe));
  };
  double an_den_ecken[groesste_seite + 1] = {}, an_allen[groesste_seite + 1] = {};
  for (int i = 1; i <= seite.anzahl(); ++i) an_allen[i] = gewichte[i - 1];
  for (int i = 1; i <= seite.ecken; ++i) an_den_ecken[i] = gewichte[i - 1];
  for (int i = 1; i <= seite.mitten; ++i)
    for (const int ecke : {i, naechste_ecke(seite, i)}) an_den_ecken[ecke] += 0.5 * an_allen[seite.ecken + i];
  const Flachmacher flacher(anteil.bogen, seite, eben, false);
  Vektor n[groesste_seite + 1], mittel{0, 0, 0};
  for (int i = 1; i <= seite.ecken; ++i) {
    n[i] = bogennormale(seite, i, eben, normalen), mittel = mittel + 1. / seite.ecken * n[i];
    if (!anteil.ganz) n[i] = flacher.aufrichten(flacher(n[i]));
  }
  if (!(seite.mitten && normalen.gebogen)) return hoehe(an_den_ecken, n, seite.ecken);

  // Bent edges are parabolas, which lie a little inside of their arc between their three nodes. That little is known from how far
  // the face is bent. Shafts that aren't quite round have normals that would make more of it.
  Vektor gebogen{0, 0, 0};
  for (int i = 1; i <= seite.anzahl(); ++i) gebogen = gebogen + (an_allen[i] - an_den_ecken[i]) * ort(i);
  for (int i = 1; i <= seite.mitten; ++i) n[seite.ecken + i] = normiert(n[i] + n[naechste_ecke(seite, i)]);
  const double hoechstens = 0.5 * (1 - laenge(mittel)) * laenge(gebogen);
  return std::clamp(hoehe(an_allen, n, seite.anzahl()), -hoechstens, hoechstens);
}

double rundung_am_knoten(const Formpunkte& seite, const Knotennormalen& normalen, int knoten, const Rundanteil& anteil) {
  float gewichte[groesste_seite] = {};
  for (int i = 1; i <= seite.mitten; ++i)
    if (seite.knoten[seite.ecken + i] == knoten) gewichte[seite.ecken + i - 1] = 1;
  return rundung_bestimmen(seite, normalen, gewichte, anteil);
}

}  // namespace korvex
