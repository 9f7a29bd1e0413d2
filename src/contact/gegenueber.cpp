#include "contact/gegenueber.h"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <functional>
#include <map>
#include <ranges>
#include <unordered_map>
#include <utility>

#include "mesh/seiten.h"
#include "model/element.h"

namespace korvex {

namespace {

constexpr int rueckseite = 5;     // as the number of a sheet's edge
constexpr double gesehen = 0.03;  // nearly across, there is nothing to touch
constexpr double genau = 0.01;    // of a face
constexpr double schief = 0.75;   // a chamfer is seen under 45 degrees,
constexpr double hinab = 0.1;     // and goes on behind the face if it leads down so steeply

Vektor aussennormale(int seite, bool verformt) {
  const Vektor n = seitennormale(seite_lesen(seite, verformt), verformt);
  return ist_blech(seite) ? n : -1 * n;
}

int blechkante(int blick) { return ist_blech(blick) && blick % 10 - 1 < rueckseite ? blick % 10 - 1 : 0; }  // 0 = none

Vektor blickrichtung(int blick, bool verformt) {
  if (!blick) return {0, 0, 0};
  const int kante = blechkante(blick);
  if (!kante) return (ist_blech(blick) && blick % 10 - 1 == rueckseite ? -1 : 1) * aussennormale(blick, verformt);
  const Formpunkte seite = seite_lesen(blick, verformt);
  return normiert(kreuzprodukt(seite.punkt(kante % seite.ecken + 1) - seite.punkt(kante), seitennormale(seite, verformt)));
}

// ---- The search. Boxes tell between what limits a scalar product lies

double kleinstes(const Gegenueber::Richtungen& n, const Vektor& r) {
  return std::min(n.unten.x * r.x, n.oben.x * r.x) + std::min(n.unten.y * r.y, n.oben.y * r.y) +
         std::min(n.unten.z * r.z, n.oben.z * r.z);
}

// The farthest that a point may stand before one of the faces.
double hoechstens_davor(const Gegenueber::Richtungen& n, const Flaechensuche::Baumkasten& kasten, const Vektor& punkt) {
  const auto teil = [](double n0, double n1, double w0, double w1) { return std::max({n0 * w0, n0 * w1, n1 * w0, n1 * w1}); };
  return teil(n.unten.x, n.oben.x, punkt.x - kasten.oben[0], punkt.x - kasten.unten[0]) +
         teil(n.unten.y, n.oben.y, punkt.y - kasten.oben[1], punkt.y - kasten.unten[1]) +
         teil(n.unten.z, n.oben.z, punkt.z - kasten.oben[2], punkt.z - kasten.unten[2]);
}

// By the axis along which it looks most. Faces that look elsewhere would widen the limits of a box.
int blickgruppe(const Gegenueber::Flaeche& f) {
  const double n[] = {f.normale.x, f.normale.y, f.normale.z};
  const auto achse = std::ranges::max_element(n, {}, [](double wert) { return std::abs(wert); });
  return 1 + 3 * static_cast<int>(achse - n) + (f.blech ? 2 : *achse < 0);
}

double davor(const Gegenueber::Flaeche& f, const Vektor& punkt) { return punktprodukt(f.normale, punkt - f.mitte); }

// A place of a surface, where this one looks, and the middles of its faces there. The edge of a sheet has none.
struct Auge {
  Vektor ort, richtung;
  std::vector<Formpunkte> seiten = {};
  std::vector<Vektor> mitten = {};
  std::vector<Vektor> ecken = {};  // of all outer faces there, but for itself: rounding would give that a direction
  bool waehlt = false;             // and doesn't see what the solid goes on behind
};

Auge auge_bilden(const Blick& blick, std::span<const int> eigene, bool verformt) {
  Auge a = {knotenort(blick.knoten, verformt), blickrichtung(blick.flaeche, verformt)};
  for (const int flaeche : eigene) {
    const Formpunkte f = seite_lesen(flaeche, verformt);
    for (int i = 1; i <= f.ecken; ++i)
      if (f.knoten[i] != blick.knoten) a.ecken.push_back(f.punkt(i));
    const double gleich = punktprodukt(aussennormale(flaeche, verformt), a.richtung);
    if ((ist_blech(flaeche) ? std::abs(gleich) : gleich) < glatt_weiter) continue;
    a.seiten.push_back(f);
    a.mitten.push_back(seitenmitte(f));
  }
  return a;
}

bool liegt_darueber(const Gegenueber& andere, const Flaechentreffer& t, float rand) {
  return t.flaeche && ueber_der_seite(andere.suche.flaechen[t.flaeche - 1].form, t.lokal, rand);
}

// No surface goes down through the face that it touches: it belongs to what is beside that.
//
//     ▓▓▓▓▓▓▓▓▓o
//     ▓▓▓▓▓▓▓▓/  a cone in its seat, flush with it: its edge doesn't stand on the seat
//     ▓▓▓▓▓▓▓/
//
bool geht_hindurch(const Gegenueber::Flaeche& f, const Auge& a) {
  constexpr double schraeg = 0.5;  // six faces are a circle
  const double hier = davor(f, a.ort);
  return !f.blech && hier < genau * f.groesse && !a.mitten.empty() && std::ranges::all_of(a.mitten, [&](const Vektor& m) {
    const double dort = davor(f, m);
    return dort < 0 && dort - hier < -schraeg * laenge(m - a.ort);
  });
}

// The flat triangles of a round surface lean. So one of a pin sees the flat side of its plate, which may be nearer than the wall
// of the hole. But the pin goes on behind that. Where a tip or an edge stands on a face, none of its corners lies lower.
//
//      pin │ │
//    ▓▓▓▓▓▓│o│▓▓▓▓▓▓
//    ▓plate│ │▓▓▓▓▓▓
//    ──────│ │──────
//
bool geht_dahinter_weiter(const Gegenueber::Flaeche& f, const Auge& a) {
  if (f.blech || punktprodukt(f.normale, a.richtung) < -schief) return false;
  return std::ranges::any_of(a.ecken, [&](const Vektor& ecke) {
    const Vektor weg = ecke - a.ort;
    return punktprodukt(f.normale, weg) < -hinab * laenge(weg);
  });
}

// The same of all faces in a box. Sheets look to both sides, and never give such limits.
bool geht_dahinter_weiter(const Gegenueber::Richtungen& n, const Auge& a) {
  return kleinstes(n, a.richtung) >= -schief && std::ranges::any_of(a.ecken, [&](const Vektor& ecke) {
           const Vektor weg = ecke - a.ort;
           return -kleinstes(n, -1 * weg) < -hinab * laenge(weg);
         });
}

// -1: it looks straight at the place.
double blickwinkel(const Gegenueber::Flaeche& f, const Auge& a) {
  const double gleich = punktprodukt(f.normale, a.richtung);
  return f.blech ? -std::abs(gleich) : gleich;
}

bool wird_gesehen(const Gegenueber::Flaeche& f, const Auge& a) {
  return blickwinkel(f, a) < -gesehen && !geht_hindurch(f, a) && !(a.waehlt && geht_dahinter_weiter(f, a));
}

// The nearest face that looks this way, if nothing that looks the other way is nearer; or the nearest one of those that the place
// stands before. At an edge of the other part several are as near: of those that the place stands over, or else of all, the one
// that is seen straightest. Only between alike ones the nearest is taken, and a load that bends them a little leaves them alike.
//
//      │ slave's body        ▓▓▓▓▓▓▓▓
//   ───o──────────                      A thin tongue is nearer to the lower wall of its slot, with its upper nodes as well.
//                            ───o────   These touch the wall that they see.
//                            ▓▓▓▓▓▓▓▓
//
enum Suchart { NAECHSTE, DAVOR };

Flaechentreffer gesehene_flaeche(const Gegenueber& andere, const Auge& a, Suchart art) {
  float ort[3];
  ablegen(a.ort, ort);
  if (laenge(a.richtung) == 0) return naechste_flaeche(andere.suche, ort);
  const auto blick = [&](int i) { return blickwinkel(andere.flaechen[i], a); };
  const auto sieht = [&](int i) {
    const Gegenueber::Flaeche& f = andere.flaechen[i];
    return wird_gesehen(f, a) && (art == NAECHSTE || f.blech || davor(f, a.ort) > -genau * f.groesse);
  };
  const auto sieht_hin = [&](int kasten) {
    const Gegenueber::Richtungen& n = andere.kaesten[kasten];
    return kleinstes(n, a.richtung) < -gesehen && !(a.waehlt && geht_dahinter_weiter(n, a));
  };
  const auto sieht_weg = [&](int kasten) { return kleinstes(andere.kaesten[kasten], -1 * a.richtung) < -gesehen; };
  const auto steht_davor = [&](int kasten) {
    return hoechstens_davor(andere.kaesten[kasten], andere.nach_blick.baum[kasten], a.ort) > -genau * andere.groesste;
  };
  const Flaechentreffer beste =
      art == DAVOR ? naechste_flaeche(andere.nach_blick, ort, {[&](int k) { return sieht_hin(k) && steht_davor(k); }, sieht})
                   : naechste_flaeche(andere.nach_blick, ort,
                                      {[&](int k) { return sieht_hin(k) || sieht_weg(k); },
                                       [&](int i) { return blick(i) > gesehen || sieht(i); }});
  if (!beste.flaeche || blick(beste.flaeche - 1) > 0) return {};
  const double groesse = andere.flaechen[beste.flaeche - 1].groesse;
  if (blick(beste.flaeche - 1) < genau - 1 || beste.abstand > groesse) return beste;  // straight, or far: that has time
  std::vector<Flaechentreffer> nahe = nahe_flaechen(andere.suche, ort, beste.abstand + static_cast<float>(genau * groesse));
  nahe.push_back(beste);
  std::erase_if(nahe, [&](const Flaechentreffer& t) { return !sieht(t.flaeche - 1); });
  const auto darueber = [&](const Flaechentreffer& t) { return liegt_darueber(andere, t, genau); };
  if (std::ranges::any_of(nahe, darueber)) std::erase_if(nahe, std::not_fn(darueber));
  const auto richtung = [&](const Flaechentreffer& t) { return blick(t.flaeche - 1); };
  const double gerade = std::ranges::min(nahe | std::views::transform(richtung));
  std::erase_if(nahe, [&](const Flaechentreffer& t) { return richtung(t) > gerade + genau; });
  return *std::ranges::min_element(nahe, {}, &Flaechentreffer::abstand);
}

// Where the node stands at the end of a face, its own surface has to go on over that, or over the next one. Else they meet in a
// line alone, as the sides of two blocks that lie flush on each other.
bool liegt_auf(const Gegenueber& andere, const Flaechentreffer& t, const Auge& a, Suchart art) {
  constexpr double schritt = 0.05;  // of the face
  if (!t.flaeche) return false;
  if (a.seiten.empty() || liegt_darueber(andere, t, -genau)) return true;
  Auge daneben = a;
  for (std::size_t s = 0; s < a.seiten.size(); ++s)
    for (int i = 0; i <= a.seiten[s].ecken; ++i) {
      const Vektor weg = i ? 0.5 * (a.mitten[s] + a.seiten[s].punkt(i)) - a.ort : a.mitten[s] - a.ort;
      daneben.ort = a.ort + std::min(1., schritt * andere.flaechen[t.flaeche - 1].groesse / laenge(weg)) * weg;
      if (liegt_darueber(andere, gesehene_flaeche(andere, daneben, art), 0)) return true;
    }
  return false;
}

struct Fund {
  Flaechentreffer treffer;  // .flaeche 0: nothing is touched
  Suchart art;
};

Fund flaeche_suchen(const Gegenueber& andere, const Auge& a) {
  for (const Suchart art : {NAECHSTE, DAVOR})
    if (const Flaechentreffer t = gesehene_flaeche(andere, a, art); liegt_auf(andere, t, a, art)) return {t, art};
  return {{}, NAECHSTE};
}

// From the nearest point of the face. Beside a slanted triangle the search measures more, 1.16 for 0.29.
double wahrer_abstand(const Flaechensuche& suche, int flaeche, const Vektor& ort) {
  const Flaechensuche::Flaeche& f = suche.flaechen[flaeche];
  double kleinster = kein_abstand;
  for (int dreieck = 0; dreieck < f.form - 2; ++dreieck) {
    Vektor ecken[3];
    for (int i = 0; i < 3; ++i)
      ecken[i] = vektor(&suche.punkte[f.ecken + 3 * static_cast<std::size_t>((2 * dreieck + i) % f.form)]);
    const Vektor n = flaechennormale(ecken);
    bool darueber = true;
    for (int i = 0; i < 3; ++i) {
      const Vektor kante = ecken[(i + 1) % 3] - ecken[i], weg = ort - ecken[i];
      const double stelle = std::clamp(punktprodukt(weg, kante) / punktprodukt(kante, kante), 0., 1.);
      kleinster = std::min(kleinster, laenge(weg - stelle * kante));
      darueber = darueber && spatprodukt(n, kante, weg) > 0;
    }
    if (darueber) kleinster = std::min(kleinster, std::abs(punktprodukt(n, ort - ecken[0])));
  }
  return kleinster;
}

// Another surface than that of this face, no farther away than so much.
bool sieht_andere_flaeche(const Gegenueber& andere, const Auge& a, const Gegenueber::Flaeche& f, double grenze) {
  float ort[3];
  ablegen(a.ort, ort);
  const auto ist_nah = [&](int k) {
    const Flaechensuche::Baumkasten& kasten = andere.nach_blick.baum[k];
    const auto weg = [&](int i) { return ort[i] - std::clamp(ort[i], kasten.unten[i], kasten.oben[i]); };
    return std::hypot(weg(0), weg(1), weg(2)) < grenze && kleinstes(andere.kaesten[k], a.richtung) < -gesehen;
  };
  const auto weicht_ihr = [&](int i) {
    const Gegenueber::Flaeche& g = andere.flaechen[i];
    return punktprodukt(f.normale, g.normale) < glatt_weiter && wird_gesehen(g, a) &&
           wahrer_abstand(andere.suche, i, a.ort) < grenze;
  };
  return naechste_flaeche(andere.nach_blick, ort, {ist_nah, weicht_ihr}).flaeche != 0;
}

// A flat surface that leads past the end of a face lies on a corner there, which tells the gap, and not on the face.
//
//        / /
//       / o        A ramp goes over an edge. Pushed away from the wall, its nodes would be caught there, and it couldn't rise.
//      / ▓▓▓▓▓▓
//     / /▓▓▓▓▓▓
//
bool liegt_auf_ecke(const Gegenueber& andere, int flaeche, const Auge& a) {
  constexpr double eben = 0.05;
  const Flaechensuche::Flaeche& form = andere.suche.flaechen[flaeche];
  const auto ist_flach = [&](const Formpunkte& f) {
    return laenge(kreuzprodukt(seitennormale(f, andere.verformt), a.richtung)) < eben;
  };
  const auto geht_weiter = [&](double sinn) {  // 1 before the face, -1 behind it
    return std::ranges::any_of(a.ecken, [&](const Vektor& ecke) {
      const Vektor weg = ecke - a.ort;
      return std::abs(punktprodukt(a.richtung, weg)) < eben * laenge(weg) &&
             sinn * punktprodukt(andere.flaechen[flaeche].normale, weg) > hinab * laenge(weg);
    });
  };
  const auto hat_ecke = [&](Formpunkte f) {
    for (int i = 0; i < form.form; ++i) {
      const float* ecke = &andere.suche.punkte[form.ecken + 3 * static_cast<std::size_t>(i)];
      f.x[0] = ecke[0], f.y[0] = ecke[1], f.z[0] = ecke[2];
      float lokal[3];
      if (formkoordinaten_bestimmen(f, lokal) < kein_abstand && ueber_der_seite(f.ecken, lokal)) return true;
    }
    return false;
  };
  return std::ranges::all_of(a.seiten, ist_flach) && geht_weiter(1) && geht_weiter(-1) && std::ranges::any_of(a.seiten, hat_ecke);
}

// A face with the node's body behind it gives way to any other surface that is about as near. A soft plate goes on behind both
// flanks of a ridge that dents it, and has nothing else to touch. Nor has the rim of a hole that carries a ball: it goes on
// behind the plane of each facet, but not behind the ball, which the next facets belong to as well.
Fund beruehrte_flaeche(const Gegenueber& andere, Auge a) {
  constexpr double nah = 0.1;  // of the face: by so much chords of a circle may overlap
  const Fund fund = flaeche_suchen(andere, a);
  if (!fund.treffer.flaeche) return fund;
  const Gegenueber::Flaeche& f = andere.flaechen[fund.treffer.flaeche - 1];
  if (!geht_dahinter_weiter(f, a)) return fund;
  a.waehlt = true;
  const double grenze = wahrer_abstand(andere.suche, fund.treffer.flaeche - 1, a.ort) + nah * f.groesse;
  return sieht_andere_flaeche(andere, a, f, grenze) || liegt_auf_ecke(andere, fund.treffer.flaeche - 1, a)
             ? flaeche_suchen(andere, a)
             : fund;
}

// Where a sheet goes on beyond the end of the face, and lower, it can't be caught there with a node: it rests on the edge, and is
// pushed along its own normal.
bool liegt_auf_kante(const Gegenueber& andere, const Flaechentreffer& t, const Auge& a, Suchart art) {
  constexpr double schritt = 0.05, schraeg = 0.1;
  const Gegenueber::Flaeche& f = andere.flaechen[t.flaeche - 1];
  if (f.blech || liegt_darueber(andere, t, -genau)) return false;
  Auge daneben = a;
  return std::ranges::any_of(a.mitten, [&](const Vektor& m) {
    const Vektor weg = m - a.ort;
    if (punktprodukt(f.normale, weg) > -schraeg * laenge(weg)) return false;
    daneben.ort = a.ort + std::min(1., schritt * f.groesse / laenge(weg)) * weg;
    return !liegt_darueber(andere, gesehene_flaeche(andere, daneben, art), 0);
  });
}

// Each looks at the other one, as the walls of a corner do.
bool bilden_winkel(int blick, int anderer, bool verformt) {
  const Vektor weg = seitenmitte(seite_lesen(anderer, verformt)) - seitenmitte(seite_lesen(blick, verformt));
  return punktprodukt(blickrichtung(blick, verformt), weg) > 0 && punktprodukt(blickrichtung(anderer, verformt), weg) < 0;
}

// Of two faces that go on smoothly a node touches the one that it sees straighter. Where an edge meets an edge, it has passed the
// one with the smaller gap:
//
//      │ slave    ──────┐
//   o──┘                o──┐     the slave's corner in a corner of the other body touches both, and so the other way round
//      ──┐              │  │ slave
//        │
//
enum Wahl { BEIDE, ERSTE, ZWEITE };

Wahl waehlen(const Gegenueber& andere, std::span<const Blick> blicke, const Anblick& a, const Anblick& b) {
  const Gegenueber::Flaeche &f = andere.flaechen[a.flaeche], &g = andere.flaechen[b.flaeche];
  if (punktprodukt(f.normale, g.normale) > glatt_weiter) return b.gerade < a.gerade - genau ? ZWEITE : ERSTE;
  const bool kante = !f.blech && !g.blech && davor(f, g.mitte) < 0 && davor(g, f.mitte) < 0;
  if (!kante || bilden_winkel(blicke[a.blick].flaeche, blicke[b.blick].flaeche, andere.verformt)) return BEIDE;
  return b.luft > a.luft ? ZWEITE : ERSTE;
}

}  // namespace

std::vector<int> blechraender_bestimmen(std::span<const int> seiten) {
  std::map<std::pair<int, int>, std::vector<int>> kanten;  // by their ends
  for (const int flaeche : seiten) {
    if (!ist_blech(flaeche)) continue;
    const Formpunkte f = seite_lesen(flaeche);
    for (int i = 1; i <= f.ecken; ++i) kanten[std::minmax({f.knoten[i], f.knoten[i % f.ecken + 1]})].push_back(flaeche + i);
  }
  std::vector<int> raender;
  for (const auto& [enden, bleche] : kanten)
    if (bleche.size() == 1) raender.push_back(bleche[0]);
  return raender;
}

std::vector<Blick> blicke_bestimmen(std::span<const int> knoten, const Knotenelemente& netz) {
  const std::vector<int> seiten = aussenseiten_an(knoten, netz);
  std::map<int, std::vector<std::pair<int, Vektor>>> am_knoten;
  const auto aufnehmen = [&](int k, int blick, const Vektor& richtung) {
    std::vector<std::pair<int, Vektor>>& blicke = am_knoten[k];
    if (std::ranges::none_of(blicke, [&](const auto& b) { return punktprodukt(b.second, richtung) > glatt_weiter; }))
      blicke.emplace_back(blick, richtung);
  };
  for (const int flaeche : seiten) {
    const Formpunkte f = seite_lesen(flaeche);
    const Vektor n = blickrichtung(flaeche, false);
    for (int i = 1; i <= f.anzahl(); ++i) {
      aufnehmen(f.knoten[i], flaeche, n);
      if (ist_blech(flaeche)) aufnehmen(f.knoten[i], flaeche + rueckseite, -1 * n);
    }
  }
  for (const int rand : blechraender_bestimmen(seiten)) {
    const Formpunkte f = seite_lesen(rand);
    const int i = blechkante(rand);
    const Vektor n = blickrichtung(rand, false);
    for (const int k : {f.knoten[i], f.knoten[i % f.ecken + 1]}) aufnehmen(k, rand, n);
    if (f.mitten) aufnehmen(f.knoten[f.ecken + i], rand, n);
  }
  const auto hat_flaechen = [](int e) { return elementgestalt(elementtyp_lesen(e)).dimension > 1; };
  std::vector<Blick> alle;
  for (const int k : knoten) {
    if (const auto blicke = am_knoten.find(k); blicke != am_knoten.end()) {
      for (const auto& [blick, richtung] : blicke->second) alle.push_back({k, blick});
    } else if (std::ranges::none_of(netz.am_knoten(k), hat_flaechen)) {
      alle.push_back({k, 0});
    }
  }
  return alle;
}

Gegenueber gegenueber_bilden(std::span<const int> flaechen, bool verformt) {
  Gegenueber g;
  g.verformt = verformt;
  for (const int flaeche : flaechen) {
    const Formpunkte f = seite_lesen(flaeche, verformt);
    g.flaechen.push_back({seitenmitte(f), aussennormale(flaeche, verformt), seitengroesse(f, verformt), ist_blech(flaeche)});
    flaeche_anfuegen(g.suche, f.ecken, f.x, f.y, f.z, blickgruppe(g.flaechen.back()));
    g.groesste = std::max(g.groesste, g.flaechen.back().groesse);
  }
  g.nach_blick = g.suche;
  flaechensuche_aufbauen(g.suche);
  flaechensuche_aufbauen(g.nach_blick, true);
  g.kaesten.resize(g.nach_blick.baum.size());
  for (int i = static_cast<int>(g.kaesten.size()) - 1; i >= 0; --i) {  // both halves of a box stand behind it
    const Flaechensuche::Baumkasten& kasten = g.nach_blick.baum[i];
    Kasten normalen;
    if (kasten.zweiter) {
      for (const int halb : {i + 1, kasten.zweiter})
        normalen.aufnehmen(g.kaesten[halb].unten), normalen.aufnehmen(g.kaesten[halb].oben);
    } else {
      for (int j = kasten.anfang; j < kasten.ende; ++j) {
        const Gegenueber::Flaeche& f = g.flaechen[g.nach_blick.folge[j]];
        normalen.aufnehmen(f.normale);
        if (f.blech) normalen.aufnehmen(-1 * f.normale);
      }
    }
    g.kaesten[i] = {normalen.unten, normalen.oben};
  }
  return g;
}

bool sieht(int seite, const Gegenueber& andere, int flaeche) {
  const Gegenueber::Flaeche& f = andere.flaechen[flaeche];
  const double gleich = punktprodukt(aussennormale(seite, andere.verformt), f.normale);
  return (f.blech || ist_blech(seite) ? -std::abs(gleich) : gleich) < -gesehen;
}

std::vector<int> glatt_ausbreiten(std::span<const int> flaechen, std::vector<int> von) {
  std::unordered_map<std::uint64_t, std::vector<int>> an_kante;  // its faces
  std::unordered_map<int, Vektor> offen;                         // those of solids, with their normals
  const auto kante = [](const Formpunkte& f, int i) { return kantenschluessel(f.knoten[i], f.knoten[i % f.ecken + 1]); };
  std::vector<int> ergebnis;
  for (const int flaeche : flaechen) {
    if (ist_blech(flaeche)) {
      ergebnis.push_back(flaeche);
      continue;
    }
    const Formpunkte f = seite_lesen(flaeche);
    offen.emplace(flaeche, seitennormale(f, false));
    for (int i = 1; i <= f.ecken; ++i) an_kante[kante(f, i)].push_back(flaeche);
  }
  while (!von.empty()) {
    const auto hier = offen.extract(von.back());
    von.pop_back();
    if (hier.empty()) continue;
    ergebnis.push_back(hier.key());
    const Formpunkte f = seite_lesen(hier.key());
    for (int i = 1; i <= f.ecken; ++i)
      for (const int nachbar : an_kante.at(kante(f, i)))
        if (const auto n = offen.find(nachbar); n != offen.end() && punktprodukt(n->second, hier.mapped()) > glatt_weiter)
          von.push_back(nachbar);
  }
  std::ranges::sort(ergebnis);
  return ergebnis;
}

std::vector<Anblick> anblicke_bestimmen(const Gegenueber& andere, std::span<const Blick> blicke, std::span<const int> eigene,
                                        bool flach) {
  std::vector<Anblick> anblicke;
  for (int i = 0; i < std::ssize(blicke); ++i) {
    const Auge auge = auge_bilden(blicke[i], eigene, andere.verformt);
    const Fund fund = beruehrte_flaeche(andere, auge);
    const Flaechentreffer& t = fund.treffer;
    if (!t.flaeche) continue;
    const Gegenueber::Flaeche& f = andere.flaechen[t.flaeche - 1];
    const bool blech = ist_blech(blicke[i].flaeche);
    if (!flach && f.blech && blech && !blechkante(blicke[i].flaeche)) continue;
    const double gleich = punktprodukt(f.normale, auge.richtung);
    Anblick neu = {i, t.flaeche - 1, f.blech ? -std::abs(gleich) : gleich, davor(f, auge.ort), {}};
    if (blech && liegt_auf_kante(andere, t, auge, fund.art)) neu.auf_kante = auge.richtung;
    Wahl wahl = BEIDE;
    for (Anblick& a : anblicke) {
      wahl = waehlen(andere, blicke, a, neu);
      if (wahl == ZWEITE) a = neu;
      if (wahl != BEIDE) break;
    }
    if (wahl == BEIDE) anblicke.push_back(neu);
  }
  return anblicke;
}

}  // namespace korvex
