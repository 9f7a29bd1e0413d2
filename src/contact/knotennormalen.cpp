#include "contact/knotennormalen.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numeric>
#include <optional>
#include <tuple>
#include <utility>

#include "mesh/seiten.h"
#include "model/knoten.h"
#include "model/speicher.h"

namespace korvex {

namespace {

int vorige_ecke(const Formpunkte& seite, int ecke) { return (ecke + seite.ecken - 2) % seite.ecken + 1; }
std::array<int, 2> nachbarknoten(const Formpunkte& seite, int ecke) {
  return {seite.knoten[naechste_ecke(seite, ecke)], seite.knoten[vorige_ecke(seite, ecke)]};
}
Vektor weg_bestimmen(int von, int nach, bool verformt) { return normiert(knotenort(nach, verformt) - knotenort(von, verformt)); }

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
  bool getrennt = false;  // it has a fold, and the normal is that of its side
};

// Cosines of the angle by which faces of one surface may turn: where they turn evenly, and anywhere.
constexpr double sechseck = 0.48, grober_kreis = 0.6, fast_flach = 0.85;  // six faces, seven and twelve
constexpr double eine_ebene = 0.9999;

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
    for (const int nachbar : nachbarknoten(form, ecken[i].ecke))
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
    for (const int nachbar : nachbarknoten(form, e.ecke)) {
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
    const Vektor weg = weg_bestimmen(knoten, nachbar, verformt);
    schief = std::max(schief, std::abs(punktprodukt(e.rund + dort.rund, weg)));
    kruemmung = std::max(kruemmung, std::abs(punktprodukt(e.rund - dort.rund, weg)));
  });
  return mitte.am_rand && kundige ? im_bogen == kundige : !neben_flachem && schief < ungleich * kruemmung + rundung;
}

// The neighbours on whose way the surface bends.
template <class Tat>
void quer_besuchen(int knoten, const std::vector<Ecke>& ecken, const Ecke& mitte, const std::vector<Seite>& seiten,
                   const Flaechenecken& alle, bool verformt, Tat tat) {
  constexpr double quer = 0.75, merklich = 0.1;
  nachbarn_besuchen(ecken, mitte, seiten, alle, [&](int nachbar, const Ecke& e, const auto&, const Ecke& dort) {
    const Vektor weg = weg_bestimmen(knoten, nachbar, verformt), drehung = e.rund - dort.rund;
    if (laenge(drehung) > merklich && std::abs(punktprodukt(drehung, weg)) > quer * laenge(drehung)) tat(nachbar, weg, dort);
  });
}

// Two chamfers beside a narrow face look like a coarse circle, too. But beyond them the surface goes on flat.
bool ist_fase(int knoten, const std::vector<Ecke>& ecken, const Ecke& mitte, const std::vector<Seite>& seiten,
              const Flaechenecken& alle, bool verformt) {
  const double halb = std::sqrt(0.5 + 0.5 * fast_flach);
  const auto grob = [&](const Ecke& e) {
    return e.gruppe == mitte.gruppe && std::abs(punktprodukt(e.rund, seiten[e.seite].eben)) < halb;
  };
  if (!mitte.im_bogen || std::ranges::none_of(ecken, grob)) return false;
  bool am_ende = false;
  quer_besuchen(knoten, ecken, mitte, seiten, alle, verformt,
                [&](int, const Vektor&, const Ecke& dort) { am_ende = am_ende || !dort.im_bogen; });
  return am_ende;
}

// So many faces of an arc follow on this way, up to the next fold or the end of the surface.
int bogenlaenge(int knoten, const Ecke& mitte, const Vektor& richtung, const std::vector<Seite>& seiten,
                const Flaechenecken& alle, bool verformt, int hoechstens) {
  int laengste = 0;
  if (!mitte.im_bogen || hoechstens == 0) return 0;
  quer_besuchen(knoten, alle.at(knoten), mitte, seiten, alle, verformt, [&](int nachbar, const Vektor& weg, const Ecke& dort) {
    if (punktprodukt(weg, richtung) > 0)
      laengste = std::max(laengste, 1 + bogenlaenge(nachbar, dort, weg, seiten, alle, verformt, hoechstens - 1));
  });
  return laengste;
}

// A sole and its two flanks, no more.
bool ist_trapez(int knoten, const Ecke& mitte, const std::vector<Seite>& seiten, const Flaechenecken& alle, bool verformt) {
  constexpr int drei = 3;
  Vektor richtung{0, 0, 0};
  quer_besuchen(knoten, alle.at(knoten), mitte, seiten, alle, verformt,
                [&](int, const Vektor& weg, const Ecke&) { richtung = weg; });
  return bogenlaenge(knoten, mitte, richtung, seiten, alle, verformt, drei + 1) +
             bogenlaenge(knoten, mitte, -1 * richtung, seiten, alle, verformt, drei + 1) <=
         drei;
}

using Nachbarn = std::vector<std::pair<int, Vektor>>;  // and the normal there

// None where the surface is flat all around, or has a fold. A node at a fold tells nothing: its normal is that of no side.
Nachbarn kundige_nachbarn(const std::vector<Ecke>& ecken, const Ecke& mitte, const std::vector<Seite>& seiten,
                          const Flaechenecken& alle, bool alle_nachbarn) {
  if (!mitte.am_rand && !mitte.im_bogen) return {};
  bool rund = ist_rund(ecken, mitte, seiten);
  Nachbarn kundige;
  nachbarn_besuchen(ecken, mitte, seiten, alle, [&](int nachbar, const Ecke& e, const auto& am_nachbarn, const Ecke& dort) {
    if ((!alle_nachbarn && dort.anzahl <= mitte.anzahl) || !dort.im_bogen) return;
    rund = rund || ist_rund(am_nachbarn, dort, seiten);
    kundige.emplace_back(nachbar, e.sinn * dort.rund);
  });
  return rund ? kundige : Nachbarn();
}

// One of the two directions that span the plane across n. The other one is the cross product of both.
Vektor tangente(const Vektor& n) { return normiert(kreuzprodukt(n, std::abs(n.x) < 0.7 ? Vektor{1, 0, 0} : Vektor{0, 1, 0})); }

// Least squares in the tangent plane of n; a direction about which no neighbour knows anything stays.
Vektor an_die_nachbarn_anpassen(int knoten, Vektor n, const Nachbarn& nachbarn, bool verformt) {
  constexpr double sagt_nichts = 0.05;
  constexpr int schritte = 3;
  for (int schritt = 0; schritt < schritte; ++schritt) {
    const Vektor e1 = tangente(n), e2 = kreuzprodukt(n, e1);
    double a11 = 0, a12 = 0, a22 = 0, r1 = 0, r2 = 0;
    for (const auto& [nachbar, normale] : nachbarn) {
      const Vektor weg = weg_bestimmen(knoten, nachbar, verformt);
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

// The faces of a coarse circle turn as much as a chamfer does. So all are one surface at first, and where that has a fold they
// are grouped again. In a joint the fold is still there if these are the same faces as before:
//
//      |          |     The flat sole between two roundings would look like the chord of an arc, did the slanted faces beside it
//       \________/      not turn on so much.
//
// In open contact the neighbours count, too: one that has lost faces beyond an edge tells something else now.
Gruppenfolge gruppen_suchen(Flaechenecken& alle, const std::vector<Seite>& seiten, Normalenart art) {
  Gruppenfolge folge;
  for (const double grenze : {art.beidseitig ? sechseck : grober_kreis, fast_flach}) {
    if (grenze == sechseck && !art.auch_schluessel) continue;  // flats of a key turn by more than faces of a fine circle
    for (auto& [knoten, ecken] : alle) gruppen_bilden(ecken, seiten, grenze);
    folge = gruppen_ordnen(alle);
    for (const auto& [anzahl, knoten, i] : folge) {
      std::vector<Ecke>& ecken = alle.at(knoten);
      if (ecken[i].im_bogen || (!art.beidseitig && ecken[i].anzahl == ecken[i].vorher)) continue;
      const bool im_bogen = liegt_im_bogen(knoten, ecken, ecken[i], seiten, alle, art.verformt);
      for (Ecke& e : ecken)
        if (e.gruppe == i) e.im_bogen = im_bogen;
    }
    if (grenze == grober_kreis) fasen_auslassen(alle, folge, seiten, art.verformt);
  }
  return folge;
}

// Two flat flanks that meet in a fold keep their normals there, though neither may go on flat beside it:
//
//    |      |
//     \    /      a rail with one element on each flank
//      \__/
//
// Not where a rounding begins, or where only the load has bent one plane.
bool flanken_trennen(int knoten, std::size_t gruppe, Flaechenecken& alle, const std::vector<Seite>& seiten) {
  std::vector<Ecke>& ecken = alle.at(knoten);
  const auto in_ebene = [&](const Ecke& a, const Ecke& b) {
    return a.sinn * b.sinn * punktprodukt(seiten[a.seite].anfangs, seiten[b.seite].anfangs) > eine_ebene;
  };
  const Ecke& erste = ecken[gruppe];
  const auto zweite = std::ranges::find_if(ecken, [&](const Ecke& e) { return e.gruppe == gruppe && !in_ebene(e, erste); });
  if (zweite == ecken.end()) return false;
  bool geht_weiter = false, rundung = false;
  nachbarn_besuchen(ecken, erste, seiten, alle, [&](int, const Ecke&, const auto& am_nachbarn, const Ecke& dort) {
    const bool rund = ist_rund(am_nachbarn, dort, seiten);
    geht_weiter = geht_weiter || !rund, rundung = rundung || (rund && dort.im_bogen);
  });
  if (rundung || !geht_weiter) return false;
  Vektor summe[] = {{0, 0, 0}, {0, 0, 0}};
  const auto flanke = [&](const Ecke& e) -> Vektor& { return summe[in_ebene(e, *zweite)]; };
  for (const Ecke& e : ecken)
    if (e.gruppe == gruppe) flanke(e) = flanke(e) + e.sinn * laenge(e.anteil) * seiten[e.seite].eben;
  for (Ecke& e : ecken)
    if (e.gruppe == gruppe) e.rund = e.sinn * normiert(flanke(e));
  return true;
}

// At a fold each face has a normal of its own, which its neighbours beside the fold tell.
void falz_anpassen(int knoten, std::size_t gruppe, Flaechenecken& alle, const std::vector<Seite>& seiten, bool verformt) {
  std::vector<Ecke>& ecken = alle.at(knoten);
  std::vector<std::pair<Ecke*, Vektor>> bekannt;
  for (Ecke& mitte : ecken) {
    if (mitte.gruppe != gruppe) continue;
    Nachbarn kundige;
    nachbarn_besuchen(ecken, mitte, seiten, alle, [&](int nachbar, const Ecke& e, const auto&, const Ecke& dort) {
      if (dort.im_bogen && e.seite == mitte.seite) kundige.emplace_back(nachbar, dort.rund);
    });
    if (!kundige.empty()) bekannt.emplace_back(&mitte, an_die_nachbarn_anpassen(knoten, mitte.rund, kundige, verformt));
  }
  for (const auto& [ecke, rund] : bekannt) ecke->rund = rund;
}

// ---- Folds of open contact
//
// Where another side asks how round this one is, both surfaces at a fold keep their bend up to it: along the fold they turn as
// the node's normal does, and across it each goes on as it does beside it.
//
//    ____         ____      a dish is round up to its rim, and flat beyond it
//        `-.___.-'

struct Falz {
  Vektor entlang;     // at the node
  double anteil = 0;  // 1: it runs this way; 0: several meet
};

// Along a straight fold no normal leans, but unlike triangles beside it make it seem so, and 0.001 opens a gap as large as steel
// moves. It is straight where an edge lies in the planes of all faces at both of its ends.
std::optional<Vektor> gerade_suchen(int knoten, std::size_t gruppe, const Flaechenecken& alle, const std::vector<Seite>& seiten) {
  constexpr double gerade = 1e-3;
  const auto halten = [&](const std::vector<Ecke>& ecken, std::size_t diese, const Vektor& weg) {
    return std::ranges::all_of(ecken, [&](const Ecke& e) {
      const Seite& seite = seiten[e.seite];
      return e.gruppe != diese || (!seite.blech && std::abs(punktprodukt(seite.anfangs, weg)) < gerade);
    });
  };
  std::optional<Vektor> gefunden;
  const std::vector<Ecke>& ecken = alle.at(knoten);
  nachbarn_besuchen(ecken, ecken[gruppe], seiten, alle, [&](int nachbar, const Ecke&, const auto& am_nachbarn, const Ecke& dort) {
    const Vektor weg = weg_bestimmen(knoten, nachbar, false);
    if (!gefunden && halten(ecken, gruppe, weg) && halten(am_nachbarn, dort.gruppe, weg)) gefunden = weg;
  });
  return gefunden;
}

// Where the normal leans aside from what its neighbours know. At the open end of a bore only rounding does, and knows no
// direction.
std::optional<Falz> falz_suchen(int knoten, std::size_t gruppe, const Flaechenecken& alle, const std::vector<Seite>& seiten,
                                bool verformt) {
  constexpr double gerade = 1e-6;  // the square of an angle
  if (const auto weg = verformt ? std::nullopt : gerade_suchen(knoten, gruppe, alle, seiten)) return Falz{*weg, 0};
  const std::vector<Ecke>& ecken = alle.at(knoten);
  const Vektor n = ecken[gruppe].sinn * ecken[gruppe].rund;
  const Vektor e1 = tangente(n), e2 = kreuzprodukt(n, e1);
  double a11 = 0, a12 = 0, a22 = 0;
  nachbarn_besuchen(ecken, ecken[gruppe], seiten, alle, [&](int nachbar, const Ecke& e, const auto&, const Ecke& dort) {
    const Vektor weg = weg_bestimmen(knoten, nachbar, verformt);
    const double schief = punktprodukt(e.rund + dort.rund, weg), x = schief * punktprodukt(weg, e1),
                 y = schief * punktprodukt(weg, e2);
    a11 += x * x, a12 += x * y, a22 += y * y;
  });
  const double summe = a11 + a22, winkel = 0.5 * std::atan2(2 * a12, a11 - a22);
  if (summe < 2 * gerade) return {};
  return Falz{std::cos(winkel) * e2 - std::sin(winkel) * e1, std::hypot(a11 - a22, 2 * a12) / summe};
}

// A face at a fold, and the normal of its surface there.
struct Falzseite {
  Ecke* ecke;
  Vektor eben, normale;  // all turned the same way
  bool bekannt;          // a neighbour on this surface has told how it bends across the fold
};

Falzseite falzseite_bestimmen(int knoten, Ecke& ecke, const Falz& falz, const Flaechenecken& alle,
                              const std::vector<Seite>& seiten, bool verformt) {
  constexpr double genug = 0.1;  // of an edge across the fold
  const Formpunkte& form = seiten[ecke.seite].form;
  const Vektor eben = ecke.sinn * seiten[ecke.seite].eben,
               entlang = normiert(falz.entlang - punktprodukt(falz.entlang, eben) * eben);
  const Vektor n = normiert(eben + falz.anteil * punktprodukt(ecke.sinn * ecke.rund - eben, entlang) * entlang),
               quer = normiert(kreuzprodukt(n, entlang));
  double lehne = 0, gewicht = 0;
  for (const int nachbar : nachbarknoten(form, ecke.ecke)) {
    const Ecke& dort = *std::ranges::find(alle.at(nachbar), ecke.seite, &Ecke::seite);
    if (!dort.im_bogen) continue;
    const Vektor weg = weg_bestimmen(knoten, nachbar, verformt);
    const double w = punktprodukt(weg, quer);
    lehne -= w * punktprodukt(n + ecke.sinn * dort.rund, weg), gewicht += w * w;
  }
  const bool bekannt = gewicht > genug;
  return {&ecke, eben, bekannt ? normiert(n + lehne / gewicht * quer) : n, bekannt};
}

// The last rows before a fold look as if they had one, too. But one side leans half the way to the other there: that is no fold.
bool geht_glatt_weiter(const std::vector<Falzseite>& alle) {
  constexpr double von = 0.3, bis = 0.7, gleich = 0.999;
  const auto passt = [&](const Falzseite& offen) {
    const Falzseite* nachbar = nullptr;
    for (const Falzseite& f : alle)
      if (f.bekannt && (!nachbar || punktprodukt(f.eben, offen.eben) > punktprodukt(nachbar->eben, offen.eben))) nachbar = &f;
    if (!nachbar) return false;
    const Vektor weg = offen.eben - nachbar->eben;
    const double dort = punktprodukt(nachbar->normale - nachbar->eben, weg), ganz = punktprodukt(weg, weg);
    return dort > von * ganz && dort < bis * ganz;
  };
  const auto eine = std::ranges::find_if(alle, &Falzseite::bekannt);
  return eine != alle.end() && !std::ranges::all_of(alle, &Falzseite::bekannt) &&
         std::ranges::all_of(
             alle, [&](const Falzseite& f) { return f.bekannt ? punktprodukt(f.normale, eine->normale) > gleich : passt(f); });
}

// In rounds, as a row that goes on smoothly tells the next one how it bends.
void falze_trennen(const std::vector<std::pair<int, std::size_t>>& falze, Flaechenecken& alle, const std::vector<Seite>& seiten,
                   bool verformt) {
  constexpr int runden = 3;
  for (int runde = 1; runde <= runden; ++runde) {
    std::vector<std::pair<Ecke*, Vektor>> bekannt, getrennt;
    for (const auto& [knoten, gruppe] : falze) {
      std::vector<Ecke>& ecken = alle.at(knoten);
      if (ecken[gruppe].im_bogen) continue;
      const std::optional<Falz> falz = falz_suchen(knoten, gruppe, alle, seiten, verformt);
      std::vector<Falzseite> hier;
      for (Ecke& e : ecken) {
        if (e.gruppe != gruppe) continue;
        if (falz)
          hier.push_back(falzseite_bestimmen(knoten, e, *falz, alle, seiten, verformt));
        else
          getrennt.emplace_back(&e, e.rund);
      }
      const bool glatt = geht_glatt_weiter(hier);
      Vektor summe{0, 0, 0};
      for (const Falzseite& f : hier)
        if (f.bekannt) summe = summe + f.normale;
      for (const Falzseite& f : hier)
        (glatt ? bekannt : getrennt).emplace_back(f.ecke, f.ecke->sinn * (glatt ? normiert(summe) : f.normale));
    }
    for (const auto& [ecke, normale] : bekannt) ecke->rund = normale, ecke->im_bogen = true;
    if (runde == runden)
      for (const auto& [ecke, normale] : getrennt) ecke->rund = normale, ecke->getrennt = true;
  }
}

// First the edges, from neighbours that have more faces around them. Then all together even out what unlike faces leave: in half
// steps, or an error would only change its sign.
void normalen_ausgleichen(Flaechenecken& alle, const Gruppenfolge& folge, const std::vector<Seite>& seiten, bool verformt) {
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
}

// In open contact each fold in the way that fits it: between flat flanks, or between surfaces that bend up to it.
void falze_beachten(Flaechenecken& alle, const Gruppenfolge& folge, const std::vector<Seite>& seiten, bool verformt,
                    bool beidseitig) {
  std::vector<std::pair<int, std::size_t>> falze;
  for (const auto& [anzahl, knoten, i] : folge) {
    const std::vector<Ecke>& ecken = alle.at(knoten);
    if (ecken[i].im_bogen || (beidseitig && flanken_trennen(knoten, i, alle, seiten))) continue;
    if (beidseitig)
      falze.emplace_back(knoten, i);
    else
      falz_anpassen(knoten, i, alle, seiten, verformt);
  }
  falze_trennen(falze, alle, seiten, verformt);
}

// Marks the faces of arcs that turn as far at a node as the flats of a key do.
std::vector<char> schluesselseiten_bestimmen(const Flaechenecken& alle, const std::vector<Seite>& seiten, bool verformt) {
  std::vector<char> schluessel(seiten.size());
  for (const auto& [knoten, ecken] : alle)
    for (const Ecke& e : ecken) {
      const auto knickt = [&](double grenze) {
        return e.im_bogen && std::ranges::any_of(ecken, [&](const Ecke& andere) {
                 return andere.gruppe == e.gruppe && !gehoeren_zusammen(seiten[andere.seite], seiten[e.seite], grenze);
               });
      };
      if (knickt(grober_kreis) || (knickt(fast_flach) && ist_trapez(knoten, e, seiten, alle, verformt))) schluessel[e.seite] = 1;
    }
  return schluessel;
}

// ---- Reading them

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

}  // namespace

Knotennormalen knotennormalen_bestimmen(std::vector<int> flaechen, Normalenart art) {
  const bool verformt = art.verformt, beidseitig = art.beidseitig;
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
  const Gruppenfolge folge = gruppen_suchen(alle, seiten, art);
  normalen_ausgleichen(alle, folge, seiten, verformt);
  falze_beachten(alle, folge, seiten, verformt, beidseitig);

  Knotennormalen normalen;
  normalen.gebogen = std::ranges::any_of(seiten, [](const Seite& s) { return hat_gebogene_kanten(s.form); });
  const std::vector<char> schluessel = schluesselseiten_bestimmen(alle, seiten, verformt);
  normalen.schluessel = std::ranges::count(schluessel, 1) > 0;
  for (const auto& [knoten, ecken] : alle)
    for (const Ecke& e : ecken) {
      const Seite& seite = seiten[e.seite];  // a flat that is cut into triangles is one
      const bool flach = std::ranges::any_of(ecken, [&](const Ecke& andere) {
        return schluessel[andere.seite] && std::abs(punktprodukt(seiten[andere.seite].anfangs, seite.anfangs)) > eine_ebene;
      });
      normalen[knoten].push_back({seite.eben, e.rund, e.im_bogen || e.getrennt, flach});
    }
  return normalen;
}

Vektor eckennormale(const Formpunkte& seite, int ecke, const Vektor& eben, const Knotennormalen& normalen) {
  const Knotennormale* n = normale_suchen(seite.knoten[ecke], eben, normalen);
  return !n ? eben : punktprodukt(n->eben, eben) < 0 ? -1 * n->rund : n->rund;
}

Vektor bogennormale(const Formpunkte& seite, int ecke, const Vektor& eben, const Knotennormalen& normalen) {
  const Knotennormale* n = normale_suchen(seite.knoten[ecke], eben, normalen);
  return n && n->im_bogen ? eckennormale(seite, ecke, eben, normalen) : eben;
}

bool ist_schluesselseite(const Formpunkte& seite, const Knotennormalen& normalen) {
  const Vektor eben = seitennormale(seite, false);
  for (int i = 1; i <= seite.ecken; ++i)
    if (const Knotennormale* n = normale_suchen(seite.knoten[i], eben, normalen); n && n->schluessel)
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

}  // namespace korvex
