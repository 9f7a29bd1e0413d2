#include "model/rundflaeche.h"

#include <algorithm>
#include <cmath>
#include <numeric>
#include <tuple>
#include <utility>

#include "model/element.h"
#include "model/knoten.h"
#include "model/mathe.h"
#include "model/seiten.h"
#include "model/speicher.h"
#include "model/topologie.h"

namespace korvex {

namespace {

int naechste_ecke(const Formpunkte& seite, int ecke) { return ecke % seite.ecken + 1; }
int vorige_ecke(const Formpunkte& seite, int ecke) { return (ecke + seite.ecken - 2) % seite.ecken + 1; }

// ---- Faces around a node

struct Seite {
  Formpunkte form;
  Vektor eben, anfangs;  // its normal now, and in the model
  bool blech;
};

// A corner of a face, and the surface to which it belongs at its node.
struct Ecke {
  int seite, ecke;
  Vektor anteil;           // in the normal
  double sinn = 0;         // neighbouring shells may lie the other way round
  std::size_t gruppe = 0;  // the first corner of this surface
  int anzahl = 0;          // of its corners
  int vorher = 0;          // so many were no arc
  bool am_rand = false;    // an edge has the surface on one side alone
  Vektor rund = {};
  bool im_bogen = false;  // its surface is bent evenly around the node, or flat
};

// Cosines of the angle by which faces of one surface may turn: where they turn evenly, and anywhere.
constexpr double sechseck = 0.48, grober_kreis = 0.6, fast_flach = 0.85;  // six faces, seven and twelve

bool gehoeren_zusammen(const Seite& a, const Seite& b, double grenze) {
  const double gleich = punktprodukt(a.eben, b.eben);
  return (a.blech && b.blech ? std::abs(gleich) : gleich) > grenze;
}

// All around a node on a sphere these add up to its true normal, and between columns of unlike width on a cylinder.
Vektor eckenanteil(const Formpunkte& seite, int ecke, bool verformt) {
  const auto p = [&](int i) { return knotenort(seite.knoten[i], verformt); };
  const Vektor a = p(naechste_ecke(seite, ecke)) - p(ecke), b = p(vorige_ecke(seite, ecke)) - p(ecke);
  return 1 / std::max(punktprodukt(a, a) * punktprodukt(b, b), 1e-300) * kreuzprodukt(a, b);
}

// The corners that belong to one surface with this one.
std::vector<std::size_t> gruppe_bestimmen(std::vector<Ecke>& ecken, std::size_t erste, const std::vector<Seite>& seiten,
                                          double grenze) {
  const auto seite = [&](std::size_t i) -> const Seite& { return seiten[ecken[i].seite]; };
  std::vector<std::size_t> gruppe = {erste};
  ecken[erste].sinn = 1;
  for (std::size_t i = 0; i < gruppe.size(); ++i)
    for (std::size_t j = 0; j < ecken.size(); ++j) {
      if (ecken[j].sinn != 0 || !gehoeren_zusammen(seite(gruppe[i]), seite(j), grenze)) continue;
      ecken[j].sinn = punktprodukt(seite(gruppe[i]).eben, seite(j).eben) > 0 ? ecken[gruppe[i]].sinn : -ecken[gruppe[i]].sinn;
      gruppe.push_back(j);
    }
  return gruppe;
}

bool hat_rand(const std::vector<Ecke>& ecken, const std::vector<std::size_t>& gruppe, const std::vector<Seite>& seiten) {
  std::vector<int> einmal;  // the other ends of edges with one face
  for (const std::size_t i : gruppe) {
    const Formpunkte& form = seiten[ecken[i].seite].form;
    for (const int nachbar : {form.knoten[naechste_ecke(form, ecken[i].ecke)], form.knoten[vorige_ecke(form, ecken[i].ecke)]})
      if (std::erase(einmal, nachbar) == 0) einmal.push_back(nachbar);
  }
  return !einmal.empty();
}

// Of all corners that lie in no arc yet.
void gruppen_bilden(std::vector<Ecke>& ecken, const std::vector<Seite>& seiten, double grenze) {
  for (Ecke& e : ecken)
    if (!e.im_bogen) e.sinn = 0, e.vorher = e.anzahl;
  for (std::size_t erste = 0; erste < ecken.size(); ++erste) {
    if (ecken[erste].sinn != 0) continue;
    const std::vector<std::size_t> gruppe = gruppe_bestimmen(ecken, erste, seiten, grenze);
    const bool am_rand = hat_rand(ecken, gruppe, seiten);
    Vektor summe{0, 0, 0};
    for (const std::size_t i : gruppe) {
      const Ecke& e = ecken[i];  // where the sum isn't closed, a twisted face counts by its middle
      summe = summe + e.sinn * (am_rand ? laenge(e.anteil) * seiten[e.seite].eben : e.anteil);
    }
    for (const std::size_t i : gruppe) {
      Ecke& e = ecken[i];
      e.gruppe = erste, e.anzahl = static_cast<int>(gruppe.size()), e.am_rand = am_rand, e.rund = e.sinn * normiert(summe);
    }
  }
}

// ---- Between neighbours
//
// An arc meets its chord at both ends under the same angle:
//
//   n \   _____   / n'       (n + n') · (p' - p) = 0
//    p o'-------'o p'
//
// So a node learns from its neighbours what its own faces don't tell. Where the surface ends these are on one side alone, and
// tilt the normal by half of the angle between two of them.

using Flaechenecken = std::unordered_map<int, std::vector<Ecke>>;  // by node

// Flat faces seem round once they are deformed: only those count that are round in the model.
bool ist_rund(const std::vector<Ecke>& ecken, const Ecke& mitte, const std::vector<Seite>& seiten) {
  constexpr double merklich = 1e-3;
  const Vektor& eben = seiten[mitte.seite].anfangs;
  return std::ranges::any_of(ecken, [&](const Ecke& e) {
    return e.gruppe == mitte.gruppe && laenge(kreuzprodukt(eben, seiten[e.seite].anfangs)) > merklich;
  });
}

template <class Tat>
void nachbarn_besuchen(const std::vector<Ecke>& ecken, const Ecke& mitte, const std::vector<Seite>& seiten,
                       const Flaechenecken& alle, Tat tat) {
  for (const Ecke& e : ecken) {
    if (e.gruppe != mitte.gruppe) continue;
    const Formpunkte& form = seiten[e.seite].form;
    for (const int nachbar : {form.knoten[naechste_ecke(form, e.ecke)], form.knoten[vorige_ecke(form, e.ecke)]}) {
      const std::vector<Ecke>& am_nachbarn = alle.at(nachbar);
      tat(nachbar, e, am_nachbarn, *std::ranges::find(am_nachbarn, e.seite, &Ecke::seite));
    }
  }
}

// As far as the faces alone tell it. Where two flat faces meet, or a slanted one lies between them, the normals at the ends of an
// edge lean aside as much as they lean apart. At an edge of the surface the neighbours with more faces decide.
bool liegt_im_bogen(int knoten, const std::vector<Ecke>& ecken, const Ecke& mitte, const std::vector<Seite>& seiten,
                    const Flaechenecken& alle, bool verformt) {
  constexpr double ungleich = 0.45, rundung = 1e-3;
  const bool rund = ist_rund(ecken, mitte, seiten);
  if (!mitte.am_rand && !rund) return true;
  double schief = 0, kruemmung = 0;
  int kundige = 0, im_bogen = 0;
  bool neben_flachem = false;
  nachbarn_besuchen(ecken, mitte, seiten, alle, [&](int nachbar, const Ecke& e, const auto& am_nachbarn, const Ecke& dort) {
    neben_flachem = neben_flachem || (rund && !dort.am_rand && !ist_rund(am_nachbarn, dort, seiten));
    if (dort.anzahl > mitte.anzahl) ++kundige, im_bogen += dort.im_bogen;
    if (dort.am_rand && dort.anzahl < mitte.anzahl) return;
    const Vektor weg = normiert(knotenort(nachbar, verformt) - knotenort(knoten, verformt));
    schief = std::max(schief, std::abs(punktprodukt(e.rund + dort.rund, weg)));
    kruemmung = std::max(kruemmung, std::abs(punktprodukt(e.rund - dort.rund, weg)));
  });
  return mitte.am_rand && kundige ? im_bogen == kundige : !neben_flachem && schief < ungleich * kruemmung + rundung;
}

// Two chamfers beside a narrow face look like a coarse circle, too. But beyond them the surface goes on flat.
bool ist_fase(int knoten, const std::vector<Ecke>& ecken, const Ecke& mitte, const std::vector<Seite>& seiten,
              const Flaechenecken& alle, bool verformt) {
  constexpr double quer = 0.75, merklich = 0.1;
  const double halb = std::sqrt(0.5 + 0.5 * fast_flach);
  const auto grob = [&](const Ecke& e) {
    return e.gruppe == mitte.gruppe && std::abs(punktprodukt(e.rund, seiten[e.seite].eben)) < halb;
  };
  if (!mitte.im_bogen || std::ranges::none_of(ecken, grob)) return false;
  bool am_ende = false;
  nachbarn_besuchen(ecken, mitte, seiten, alle, [&](int nachbar, const Ecke& e, const auto&, const Ecke& dort) {
    const Vektor weg = normiert(knotenort(nachbar, verformt) - knotenort(knoten, verformt)), drehung = e.rund - dort.rund;
    const bool um_die_kante = laenge(drehung) > merklich && std::abs(punktprodukt(drehung, weg)) > quer * laenge(drehung);
    am_ende = am_ende || (um_die_kante && !dort.im_bogen);
  });
  return am_ende;
}

using Nachbarn = std::vector<std::pair<int, Vektor>>;  // and the normal there

// None where the surface is flat all around, or has a fold.
Nachbarn kundige_nachbarn(const std::vector<Ecke>& ecken, const Ecke& mitte, const std::vector<Seite>& seiten,
                          const Flaechenecken& alle, bool alle_nachbarn) {
  bool rund = ist_rund(ecken, mitte, seiten);
  Nachbarn kundige;
  if (!mitte.am_rand && !(rund && mitte.im_bogen)) return kundige;
  nachbarn_besuchen(ecken, mitte, seiten, alle, [&](int nachbar, const Ecke& e, const auto& am_nachbarn, const Ecke& dort) {
    if ((!alle_nachbarn && dort.anzahl <= mitte.anzahl) || (mitte.am_rand && !dort.im_bogen)) return;
    rund = rund || ist_rund(am_nachbarn, dort, seiten);
    kundige.emplace_back(nachbar, e.sinn * dort.rund);
  });
  return rund ? kundige : Nachbarn();
}

// Least squares in the tangent plane of n; a direction about which no neighbour knows anything stays.
Vektor an_die_nachbarn_anpassen(int knoten, Vektor n, const Nachbarn& nachbarn, bool verformt) {
  constexpr double sagt_nichts = 0.05;
  constexpr int schritte = 3;
  for (int schritt = 0; schritt < schritte; ++schritt) {
    const Vektor e1 = normiert(kreuzprodukt(n, std::abs(n.x) < 0.7 ? Vektor{1, 0, 0} : Vektor{0, 1, 0})),
                 e2 = kreuzprodukt(n, e1);
    double a11 = 0, a12 = 0, a22 = 0, r1 = 0, r2 = 0;
    for (const auto& [nachbar, normale] : nachbarn) {
      const Vektor weg = normiert(knotenort(nachbar, verformt) - knotenort(knoten, verformt));
      const double x = punktprodukt(weg, e1), y = punktprodukt(weg, e2), rest = -punktprodukt(n + normale, weg);
      a11 += x * x, a12 += x * y, a22 += y * y, r1 += x * rest, r2 += y * rest;
    }
    // Along the two main directions of the neighbours.
    const double winkel = 0.5 * std::atan2(2 * a12, a11 - a22), c = std::cos(winkel), s = std::sin(winkel);
    const double gross = c * c * a11 + 2 * c * s * a12 + s * s * a22, klein = a11 + a22 - gross;
    const double t1 = gross > 0 ? (c * r1 + s * r2) / gross : 0;
    const double t2 = klein > sagt_nichts * gross ? (c * r2 - s * r1) / klein : 0;
    n = normiert(n + (c * t1 - s * t2) * e1 + (s * t1 + c * t2) * e2);
  }
  return n;
}

using Gruppenfolge = std::vector<std::tuple<int, int, std::size_t>>;  // those with most faces first

Gruppenfolge gruppen_ordnen(const Flaechenecken& alle) {
  Gruppenfolge folge;
  for (const auto& [knoten, ecken] : alle)
    for (std::size_t i = 0; i < ecken.size(); ++i)
      if (ecken[i].gruppe == i) folge.emplace_back(-ecken[i].anzahl, knoten, i);
  std::ranges::sort(folge);
  return folge;
}

void fasen_auslassen(Flaechenecken& alle, const Gruppenfolge& folge, const std::vector<Seite>& seiten, bool verformt) {
  Gruppenfolge fasen;
  for (const auto& gruppe : folge) {
    const auto& [anzahl, knoten, i] = gruppe;
    if (const std::vector<Ecke>& ecken = alle.at(knoten); ist_fase(knoten, ecken, ecken[i], seiten, alle, verformt))
      fasen.push_back(gruppe);
  }
  for (const auto& [anzahl, knoten, i] : fasen)
    for (Ecke& e : alle.at(knoten))
      if (e.gruppe == i) e.im_bogen = false;
}

// A neighbour that has lost faces beyond an edge tells something else now.
bool neben_neuer_gruppe(const std::vector<Ecke>& ecken, const Ecke& mitte, const std::vector<Seite>& seiten,
                        const Flaechenecken& alle) {
  bool neu = false;
  nachbarn_besuchen(ecken, mitte, seiten, alle,
                    [&](int, const Ecke&, const auto&, const Ecke& dort) { neu = neu || dort.anzahl != dort.vorher; });
  return neu;
}

// The faces of a coarse circle turn as much as a chamfer does. So all are one surface at first, and where that has a fold they
// are grouped again. If these are the same faces as before, the fold is still there:
//
//      |          |     The flat sole between two roundings would look like the chord of an arc, did the slanted faces beside it
//       \________/      not turn on so much.
//
Gruppenfolge gruppen_suchen(Flaechenecken& alle, const std::vector<Seite>& seiten, bool verformt, bool beidseitig,
                            bool auch_sechseck) {
  Gruppenfolge folge;
  for (const double grenze : {sechseck, grober_kreis, fast_flach}) {
    if (grenze == sechseck && !auch_sechseck) continue;
    for (auto& [knoten, ecken] : alle) gruppen_bilden(ecken, seiten, grenze);
    folge = gruppen_ordnen(alle);
    for (const auto& [anzahl, knoten, i] : folge) {
      std::vector<Ecke>& ecken = alle.at(knoten);
      if (ecken[i].im_bogen || (ecken[i].anzahl == ecken[i].vorher &&
                                !(beidseitig && (ecken[i].am_rand || neben_neuer_gruppe(ecken, ecken[i], seiten, alle)))))
        continue;
      const bool im_bogen = liegt_im_bogen(knoten, ecken, ecken[i], seiten, alle, verformt);
      for (Ecke& e : ecken)
        if (e.gruppe == i) e.im_bogen = im_bogen;
    }
    if (!beidseitig && grenze == grober_kreis) fasen_auslassen(alle, folge, seiten, verformt);
  }
  return folge;
}

// At a fold each face has a normal of its own: its neighbours beside the fold tell it, and those of the faces that lie in one
// plane with it. One that has none of these is the beginning of a rounding, which goes on as the face beside it.
void falz_anpassen(int knoten, std::size_t gruppe, Flaechenecken& alle, const std::vector<Seite>& seiten, bool verformt) {
  constexpr double eine_ebene = 0.9999;
  std::vector<Ecke>& ecken = alle.at(knoten);
  if (ecken[gruppe].im_bogen) return;
  const auto gleich = [&](const Ecke& a, const Ecke& b) {
    return a.sinn * b.sinn * punktprodukt(seiten[a.seite].eben, seiten[b.seite].eben);
  };
  std::vector<std::pair<Ecke*, Vektor>> bekannt;
  std::vector<Ecke*> offen;
  for (Ecke& mitte : ecken) {
    if (mitte.gruppe != gruppe) continue;
    Nachbarn kundige;
    nachbarn_besuchen(ecken, mitte, seiten, alle, [&](int nachbar, const Ecke& e, const auto&, const Ecke& dort) {
      if (dort.im_bogen && gleich(e, mitte) > eine_ebene) kundige.emplace_back(nachbar, e.sinn * mitte.sinn * dort.rund);
    });
    if (kundige.empty())
      offen.push_back(&mitte);
    else
      bekannt.emplace_back(&mitte, an_die_nachbarn_anpassen(knoten, mitte.rund, kundige, verformt));
  }
  for (const auto& [ecke, rund] : bekannt) ecke->rund = rund;
  for (Ecke* e : offen) {
    const auto beste = std::ranges::max_element(bekannt, {}, [&](const auto& b) { return gleich(*b.first, *e); });
    if (beste != bekannt.end()) e->rund = e->sinn * beste->first->sinn * beste->second;
  }
}

// First the edges, from neighbours that have more faces around them. Then all together even out what unlike faces leave: in half
// steps, or an error would only change its sign.
void normalen_ausgleichen(Flaechenecken& alle, const std::vector<Seite>& seiten, bool verformt, bool beidseitig,
                          bool auch_sechseck) {
  const Gruppenfolge folge = gruppen_suchen(alle, seiten, verformt, beidseitig, auch_sechseck);
  for (const bool alle_nachbarn : {false, true, true, true})
    for (const auto& [anzahl, knoten, i] : folge) {
      std::vector<Ecke>& ecken = alle.at(knoten);
      if (!alle_nachbarn && !ecken[i].am_rand) continue;
      const Nachbarn kundige = kundige_nachbarn(ecken, ecken[i], seiten, alle, alle_nachbarn);
      if (kundige.empty()) continue;
      Vektor n = an_die_nachbarn_anpassen(knoten, ecken[i].rund, kundige, verformt);
      if (alle_nachbarn) n = normiert(n + ecken[i].rund);
      for (Ecke& e : ecken)
        if (e.gruppe == i) e.rund = e.sinn * n;
    }
  for (const auto& [anzahl, knoten, i] : folge) falz_anpassen(knoten, i, alle, seiten, verformt);
}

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
double biegung_bestimmen(const Biegung& b, double u1, double v1, double u2, double v2) {
  return u1 * u2 * b.uu + (u1 * v2 + v1 * u2) * b.uv + v1 * v2 * b.vv;
}

// A corner at a fold counts with the normal of its face, or a flat face beside a slope would seem bent.
Vektor bogennormale(const Formpunkte& seite, int ecke, const Vektor& eben, const Knotennormalen& normalen);

Biegung biegung_bestimmen(const Rundseite& s) {
  const Vektor eben = seitennormale(s.form, s.verformt);
  const Laengs weg = wege_bestimmen(s.form, s.verformt),
               n = laengs_bestimmen(s.form, [&](int i) { return bogennormale(s.form, i, eben, s.normalen); });
  return {punktprodukt(weg.u, n.u), 0.5 * (punktprodukt(weg.u, n.v) + punktprodukt(weg.v, n.u)), punktprodukt(weg.v, n.v)};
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
Rundteil anteil_zur_kante(const Rundseite& seite, const Vektor& blick, const Rundteil& beide) {
  const Vektor eben = seitennormale(seite.form, seite.verformt);
  const Flachmacher achsen({}, seite.form, eben, seite.verformt);
  const double lehne = std::hypot(punktprodukt(blick, achsen.u), punktprodukt(blick, achsen.v));
  if (lehne == 0) return beide;
  const double c = punktprodukt(blick, achsen.u) / lehne, s = punktprodukt(blick, achsen.v) / lehne;
  double ecke = 0;
  for (int i = 1; i <= seite.form.ecken; ++i)
    ecke = std::max(ecke, punktprodukt(bogennormale(seite.form, i, eben, seite.normalen), c * achsen.u + s * achsen.v));
  if (ecke == 0) return beide;

  // What doesn't count yet shrinks on this way, and stays across it.
  const double f = 1 - std::sqrt(1 - sanft(lehne / ecke)), u = c * (1 - beide.uu) - s * beide.uv,
               v = s * (1 - beide.vv) - c * beide.uv, ff = f * f * (c * u + s * v);
  return {beide.uu + 2 * f * c * u - ff * c * c, beide.uv + f * (c * v + s * u) - ff * c * s,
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
      am_eck[i] = bogen.aufrichten(bogen(am_eck[i]) + quer - beide(quer));
    }
    n = n + static_cast<double>(gewichte[i - 1]) * am_eck[i];
  }
  for (int i = 1; i <= seite.mitten; ++i)
    n = n + static_cast<double>(gewichte[seite.ecken + i - 1]) * mittennormale(seite, i, am_eck, verformt);
  return normiert(n);
}

// Edges along a cylinder and those of a flat face beside a rounding are straight by right, so a single one that is bent tells it
// for all.
bool hat_gebogene_kanten(const Formpunkte& seite) {
  constexpr double gerade = 1e-3;  // of the edge: flatter than the arc over one of 800 faces around
  for (int i = 1; i <= seite.mitten; ++i) {
    const Vektor a = knotenort(seite.knoten[i]), kante = knotenort(seite.knoten[naechste_ecke(seite, i)]) - a;
    const Vektor zur_mitte = knotenort(seite.knoten[seite.ecken + i]) - a;
    if (laenge(kreuzprodukt(kante, zur_mitte)) > gerade * punktprodukt(kante, kante)) return true;
  }
  return false;
}

const Knotennormale* normale_suchen(int knoten, const Vektor& eben, const Knotennormalen& normalen) {
  const auto am_knoten = normalen.find(knoten);
  if (am_knoten == normalen.end()) return nullptr;
  const auto gleich = [&](const Knotennormale& n) { return std::abs(punktprodukt(n.eben, eben)); };
  return &*std::ranges::max_element(am_knoten->second, {}, gleich);
}

Vektor bogennormale(const Formpunkte& seite, int ecke, const Vektor& eben, const Knotennormalen& normalen) {
  const Knotennormale* n = normale_suchen(seite.knoten[ecke], eben, normalen);
  return n && n->im_bogen ? eckennormale(seite, ecke, eben, normalen) : eben;
}

}  // namespace

Knotennormalen knotennormalen_bestimmen(std::vector<int> flaechen, bool verformt, bool beidseitig, bool auch_sechseck) {
  std::ranges::sort(flaechen);
  flaechen.erase(std::unique(flaechen.begin(), flaechen.end()), flaechen.end());
  std::vector<Seite> seiten;
  Flaechenecken alle;
  for (const int flaeche : flaechen) {
    if (!flaeche) continue;
    const Formpunkte seite = seite_lesen(flaeche, verformt);
    for (int i = 1; i <= seite.ecken; ++i)
      alle[seite.knoten[i]].push_back({static_cast<int>(seiten.size()), i, eckenanteil(seite, i, verformt)});
    seiten.push_back({seite, seitennormale(seite, verformt), seitennormale(seite, false), ist_blech(flaeche)});
  }
  normalen_ausgleichen(alle, seiten, verformt, beidseitig, beidseitig && auch_sechseck);

  Knotennormalen normalen;
  normalen.gebogen = std::ranges::any_of(seiten, [](const Seite& s) { return hat_gebogene_kanten(s.form); });
  for (const auto& [knoten, ecken] : alle)
    for (const Ecke& e : ecken) {
      const bool sechseck =
          e.im_bogen && std::ranges::any_of(ecken, [&](const Ecke& andere) {
            return andere.gruppe == e.gruppe && !gehoeren_zusammen(seiten[andere.seite], seiten[e.seite], grober_kreis);
          });
      normalen[knoten].push_back({seiten[e.seite].eben, e.rund, e.im_bogen, sechseck});
      normalen.sechseck = normalen.sechseck || sechseck;
    }
  return normalen;
}

Vektor eckennormale(const Formpunkte& seite, int ecke, const Vektor& eben, const Knotennormalen& normalen) {
  const Knotennormale* n = normale_suchen(seite.knoten[ecke], eben, normalen);
  return !n ? eben : punktprodukt(n->eben, eben) < 0 ? -1 * n->rund : n->rund;
}

bool ist_sechseckseite(const Formpunkte& seite, const Knotennormalen& normalen) {
  const Vektor eben = seitennormale(seite, false);
  for (int i = 1; i <= seite.ecken; ++i)
    if (const Knotennormale* n = normale_suchen(seite.knoten[i], eben, normalen); n && n->sechseck)
      return !hat_gebogene_kanten(seite);
  return false;
}

std::vector<int> oberflaechen_bestimmen(std::span<const int> flaechen, const Knotennormalen& normalen) {
  constexpr double glatt = 0.999;
  std::vector<int> weiter(flaechen.size());
  std::iota(weiter.begin(), weiter.end(), 0);
  std::unordered_map<int, std::vector<std::pair<int, Vektor>>> am_knoten;
  for (int f = 0; f < std::ssize(flaechen); ++f) {
    const Formpunkte form = seite_lesen(flaechen[f]);
    const Vektor eben = seitennormale(form, false);
    for (int i = 1; i <= form.ecken; ++i) {
      const Vektor n = eckennormale(form, i, eben, normalen);
      std::vector<std::pair<int, Vektor>>& nachbarn = am_knoten[form.knoten[i]];
      for (const auto& [nachbar, dort] : nachbarn)
        if (std::abs(punktprodukt(n, dort)) > glatt) weiter[wurzel(weiter, f)] = wurzel(weiter, nachbar);
      nachbarn.emplace_back(f, n);
    }
  }
  std::vector<int> oberflaechen(flaechen.size());
  for (int f = 0; f < std::ssize(flaechen); ++f) oberflaechen[f] = wurzel(weiter, f);
  return oberflaechen;
}

// Both bend along and across the same two directions, or nearly so: those in which the sum of both bends.
Rundanteil gemeinsame_rundung(const Rundseite& seite, const Rundseite& andere) {
  constexpr double genug = 2.5, kaum = 0.01, genau = 1e-9;  // times the bend of the other side; from one end to the other
  constexpr double nennenswert = 0.2;                       // of that: steel bends under its load, and would move its own gaps
  if (seite.form.mitten && seite.normalen.gebogen) return {};
  const Laengs hier = wege_bestimmen(seite.form, andere.verformt), dort = wege_bestimmen(andere.form, andere.verformt);
  const Vektor n = kreuzprodukt(hier.u, hier.v), m = kreuzprodukt(dort.u, dort.v);
  const double sinn = punktprodukt(n, m) < 0 ? -1 : 1, mm = std::max(punktprodukt(m, m), 1e-300);

  // Ways of one unit along u, and across it, in parts of those of either face.
  const double lang = laenge(hier.u), breit = laenge(n) / std::max(lang, 1e-300);
  if (!(lang > 0 && breit > 0)) return {};
  const double schief = punktprodukt(hier.v, hier.u) / (lang * lang);
  const Vektor quer = 1 / breit * (hier.v - schief * hier.u), laengs = 1 / lang * hier.u;
  const Biegung a = biegung_bestimmen(seite), b = biegung_bestimmen(andere);
  const auto u = [&](const Vektor& w) { return spatprodukt(m, w, dort.v) / mm; };
  const auto v = [&](const Vektor& w) { return spatprodukt(m, dort.u, w) / mm; };
  const double eigen[] = {biegung_bestimmen(a, 1 / lang, 0, 1 / lang, 0),
                          biegung_bestimmen(a, 1 / lang, 0, -schief / breit, 1 / breit),
                          biegung_bestimmen(a, -schief / breit, 1 / breit, -schief / breit, 1 / breit)};
  const double fremd[] = {sinn * biegung_bestimmen(b, u(laengs), v(laengs), u(laengs), v(laengs)),
                          sinn * biegung_bestimmen(b, u(laengs), v(laengs), u(quer), v(quer)),
                          sinn * biegung_bestimmen(b, u(quer), v(quer), u(quer), v(quer))};

  const double winkel = 0.5 * std::atan2(2 * (eigen[1] + fremd[1]), eigen[0] + fremd[0] - eigen[2] - fremd[2]);
  const auto anteil = [&](double c, double s) {
    const auto entlang = [&](const double* h) { return c * c * h[0] + 2 * c * s * h[1] + s * s * h[2]; };
    const double e = entlang(eigen), f = entlang(fremd), dreht = std::abs(e) * std::max(lang, breit);
    const double gemeinsam = e == 0 ? 0 : genug * f / e;
    return std::max(1 - sanft(dreht / kaum), sanft(gemeinsam) * sanft(gemeinsam / nennenswert));
  };
  const double c = std::cos(winkel), s = std::sin(winkel), erste = anteil(c, s), zweite = anteil(-s, c);
  const Rundteil beide = {c * c * erste + s * s * zweite, c * s * (erste - zweite), s * s * erste + c * c * zweite};
  const Vektor blick = sinn * normiert(m);
  return {std::min(erste, zweite) > 1 - genau, anteil_zur_kante(seite, blick, beide), beide, blick};
}

Vektor rundpunkt_bestimmen(const Formpunkte& seite, bool verformt, const Knotennormalen& normalen, float* lokal, float* gewichte,
                           const Rundanteil& anteil) {
  constexpr double genau = 1e-3, flach = 1e-4;  // of the face, and of a right angle
  constexpr int hoechstens = 10;
  const Vektor eben = seitennormale(seite, verformt);
  const double groesse = laenge(knotenort(seite.knoten[3], verformt) - knotenort(seite.knoten[1], verformt));
  formgewichte_berechnen(seite, lokal, gewichte);
  Vektor n = rundnormale(seite, gewichte, eben, normalen, anteil, verformt), hebel = hebel_bestimmen(seite, gewichte, verformt);
  if (laenge(kreuzprodukt(n, eben)) < flach) return n;

  // The point that is looked for stands straight over the place, also where the node is beside the face.
  Vektor weg = punktprodukt(hebel, eben) * eben - hebel;
  Formpunkte gesucht = seite;
  float p[3];
  for (int i = 0; i < hoechstens; ++i) {
    const Vektor quer = hebel - punktprodukt(hebel, n) * n;
    if (laenge(quer) < genau * groesse) break;
    weg = weg + quer;
    ablegen(knotenort(seite.knoten[0], verformt) + weg, p);
    gesucht.x[0] = p[0], gesucht.y[0] = p[1], gesucht.z[0] = p[2];
    formkoordinaten_bestimmen(gesucht, lokal);
    formgewichte_berechnen(seite, lokal, gewichte);
    n = rundnormale(seite, gewichte, eben, normalen, anteil, verformt), hebel = hebel_bestimmen(seite, gewichte, verformt);
  }
  return n;
}

// Over a place p between points x on a sphere or a cylinder, with weights w that add up to 1:
//
//   rise = sum of w n · (x - p) / (1 + length of the sum of w n)
//
// Places are counted from the first corner: a sum of whole coordinates would lose the last digits, which are the rise.
double rundung_bestimmen(const Formpunkte& seite, const Knotennormalen& normalen, const float* gewichte,
                         const Rundanteil& anteil_der_rundung) {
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
  const Flachmacher flacher(anteil_der_rundung.bogen, seite, eben, false);
  Vektor n[groesste_seite + 1], mittel{0, 0, 0};
  for (int i = 1; i <= seite.ecken; ++i) {
    n[i] = bogennormale(seite, i, eben, normalen), mittel = mittel + 1. / seite.ecken * n[i];
    if (!anteil_der_rundung.ganz) n[i] = flacher.aufrichten(flacher(n[i]));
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
