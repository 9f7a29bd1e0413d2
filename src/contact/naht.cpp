#include "contact/naht.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <map>
#include <memory>
#include <set>
#include <span>
#include <tuple>
#include <unordered_map>
#include <utility>

#include "contact/knotennormalen.h"
#include "contact/nahtkoerper.h"
#include "contact/nahtlage.h"
#include "contact/nahtteil.h"
#include "contact/passung.h"
#include "mesh/flaechensuche.h"
#include "mesh/rbe3.h"
#include "mesh/seiten.h"
#include "model/element.h"
#include "model/knoten.h"
#include "model/mathe.h"
#include "model/mpc.h"
#include "model/sets.h"
#include "model/speicher.h"
#include "model/vektor.h"

namespace korvex {

namespace {

// ---- Who belongs to the joint

bool ist_dabei(Nahtteil& s, int nummer) {
  const Nahtknoten* k = knoten_suchen(s, nummer);
  return k && k->dabei;
}

// Who picks the nodes of a sheet that lie over a block means the faces that reach over its edge, too. None: there are no such
// faces.
std::shared_ptr<Nahtteil> mit_ueberstehenden_blechen(const Nahtteil& s, const Nahtteil& andere, const Knotenelemente& netz) {
  Nahtpartner naht;
  for (const auto& [seite, ecken] : s.ueberstand)
    if (std::ranges::all_of(ecken, [&](int ecke) { return liegt_daneben(ecke, andere); })) naht.seiten.push_back(seite);
  if (naht.seiten.empty()) return nullptr;
  for (const Nahtflaeche& f : s.flaechen) naht.seiten.push_back(f.seite);
  for (const Nahtknoten& k : s.knoten) naht.knoten.push_back(k.nummer);
  return nahtteil_bilden(naht, netz);
}

// Calls f(node, neighbour) for the edges between nodes that have a place on the other part, in both directions. A node in the
// middle makes two of one edge.
template <class Funktion>
void nachbarn_besuchen(Nahtteil& s, const Knotenelemente& netz, Funktion f) {
  for (Nahtknoten* k : s.nahe) {
    const auto besuchen = [&](int a, int b) {
      if (a != k->nummer && b != k->nummer) return;
      if (Nahtknoten* nachbar = knoten_suchen(s, a == k->nummer ? b : a); nachbar && nachbar->unter) f(*k, *nachbar);
    };
    for (const int e : netz.am_knoten(k->nummer))
      elementkanten_besuchen(elementtyp_lesen(e), elementknoten_lesen(e), [&](int a, int b, int mitte) {
        if (mitte && knoten_suchen(s, mitte))
          besuchen(a, mitte), besuchen(mitte, b);
        else
          besuchen(a, b);
      });
  }
}

// Its neighbour is nearer by more than half of the edge between them: it stands above the joint.
void stehende_auslassen(Nahtteil& s, const Knotenelemente& netz) {
  nachbarn_besuchen(s, netz, [](Nahtknoten& k, const Nahtknoten& nachbar) {
    k.steht |= k.abstand - nachbar.abstand > static_cast<double>(knotenabstand(k.nummer, nachbar.nummer)) / 2;
  });
}

double kleinster_spalt(const Nahtteil& s) {
  double spalt = s.eingelassene->empty() ? kein_abstand : 0;
  for (const Nahtknoten* k : s.nahe)
    if (k->kommt_in_frage()) spalt = std::min(spalt, k->spalt);
  return spalt;
}

// Whether its part ends before the other one: all of its elements lie behind it. The edge of a sheet may end beside a face, too.
//
//   ---+---+---x  o---+---+---
bool endet_davor(const Nahtknoten& k, const Knotenelemente& netz) {
  constexpr double schraeg = 0.1;  // what lies flat over the other part ends there, too
  if (k.steht || !(k.darueber || std::ranges::any_of(k.eigene, &Nahtflaeche::blech))) return false;
  const Auflage a = auflage_bilden(k.nummer, *k.unter);
  const Vektor weg = normiert(hebel_bestimmen(a.form, a.gewichte));
  return std::ranges::all_of(netz.am_knoten(k.nummer), [&](int e) {
    Vektor hinein{0, 0, 0};
    for (const int ecke : ecken_lesen(e)) hinein = hinein + knotenort(ecke) - knotenort(k.nummer);
    return punktprodukt(normiert(hinein), weg) > (k.darueber ? -schraeg : schraeg);
  });
}

// Those that are as near as the nearest one. Between picked faces any gap counts, but not beside them: a plate's nodes would hang
// on the edge of a small block. Within a distance that somebody has typed all that ends there belongs to the joint; what goes on
// past the other part doesn't.
void anliegende_bestimmen(Nahtteil& s, double naechster, double abstand, bool ausgewaehlt, const Knotenelemente& netz) {
  for (Nahtknoten* k : s.nahe) {
    const double wenig = liegt_darin * k->unter->diagonale;
    const bool liegt_an = k->kommt_in_frage() && k->spalt <= naechster + wenig;
    if (abstand < 0)
      k->dabei = liegt_an || (k->kommt_in_frage() && ausgewaehlt && k->genau);
    else if (abstand < kein_abstand)
      k->dabei = k->abstand <= abstand + wenig && (liegt_an || endet_davor(*k, netz));
    else
      k->dabei = k->kommt_in_frage();
  }
}

// Plates are seldom flat and parallel: from those that lie close the joint grows while the gap changes slowly.
void wachsen(Nahtteil& s, const Knotenelemente& netz) {
  constexpr double langsam = 0.01;
  std::vector<std::pair<Nahtknoten*, Nahtknoten*>> kanten;
  nachbarn_besuchen(s, netz, [&](Nahtknoten& a, Nahtknoten& b) {
    if (a.kommt_in_frage() && b.kommt_in_frage() &&
        std::abs(a.spalt - b.spalt) < langsam * static_cast<double>(knotenabstand(a.nummer, b.nummer)))
      kanten.emplace_back(&a, &b);
  });
  std::ranges::sort(kanten);
  std::vector<Nahtknoten*> offen;
  std::ranges::copy_if(s.nahe, std::back_inserter(offen), &Nahtknoten::dabei);
  while (!offen.empty()) {
    Nahtknoten* k = offen.back();
    offen.pop_back();
    for (const auto& [von, nach] : std::ranges::equal_range(kanten, k, {}, &std::pair<Nahtknoten*, Nahtknoten*>::first))
      if (!std::exchange(nach->dabei, true)) offen.push_back(nach);
  }
}

std::vector<const Nahtflaeche*> beteiligte_flaechen(const Nahtteil& s) {  // of nodes that have a place on the other part
  std::vector<const Nahtflaeche*> flaechen;
  for (const Nahtknoten* k : s.nahe) flaechen.insert(flaechen.end(), k->eigene.begin(), k->eigene.end());
  std::ranges::sort(flaechen);
  flaechen.erase(std::ranges::unique(flaechen).begin(), flaechen.end());
  return flaechen;
}

// 1 / radius, 0 = flat. Along a cylinder the normals differ only by the part of an edge that leads around it.
double kruemmung_bestimmen(const Nahtflaeche& f, const Knotennormalen& normalen) {
  const Vektor eben = seitennormale(f.form, false);
  double drehungen = 0, wege = 0;
  for (int i = 1; i <= f.form.ecken; ++i) {
    const int j = i % f.form.ecken + 1;
    const Vektor drehung = eckennormale(f.form, j, eben, normalen) - eckennormale(f.form, i, eben, normalen);
    drehungen += punktprodukt(drehung, drehung), wege += std::abs(punktprodukt(drehung, f.form.punkt(j) - f.form.punkt(i)));
  }
  return wege > 0 ? drehungen / wege : 0;
}

bool liegt_ganz(Nahtteil& s, const Nahtflaeche& f) {
  return std::all_of(f.form.knoten + 1, f.form.knoten + 1 + f.form.ecken, [&](int k) { return ist_dabei(s, k); });
}

// Of a whole face that lies close, and yet doesn't belong to the joint, nor does what it lies on. A bolt in its hole has play on
// purpose, and a web stands across the flange beside its foot.
double ausgelassener_spalt(Nahtteil& s, Nahtteil& andere, double naechster) {
  constexpr double nah = 0.05, spiel = 0.03;  // of the face, and of the radius
  double kleinster = kein_abstand;
  for (const Nahtflaeche* f : beteiligte_flaechen(s)) {
    double spalt = 0;
    for (int i = 1; i <= f->form.ecken; ++i) {
      const Nahtknoten* k = knoten_suchen(s, f->form.knoten[i]);
      const bool frei = k && k->kommt_in_frage() && !k->dabei && sehen_sich(*f, *k->unter) && !liegt_ganz(andere, *k->unter);
      spalt = std::max(spalt, frei ? k->spalt : kein_abstand);
    }
    if (spalt < naechster + nah * f->diagonale && (spalt - naechster) * kruemmung_bestimmen(*f, *s.normalen) < spiel)
      kleinster = std::min(kleinster, spalt);
  }
  return kleinster;
}

// ---- Who hangs on whom

bool dreht_sich(int knoten, const Knotenelemente& netz) {
  return std::ranges::any_of(netz.am_knoten(knoten),
                             [](int e) { return elementgestalt(elementtyp_lesen(e)).freiheitsgrade == 6; });
}

// From sheet to sheet, and where neither a face nor two beams of the node lie whole on the other part. A tube along the edge of a
// sheet makes no hinge of it.
bool gibt_drehungen_weiter(Nahtteil& s, const Nahtknoten& k, const Knotenelemente& netz) {
  const std::span<const int> elemente = netz.am_knoten(k.nummer);
  if (!elemente.empty() && !dreht_sich(k.nummer, netz)) return false;
  if (k.unter->blech) return true;
  const auto liegender_balken = [&](int e) {
    const int* enden = elementknoten_lesen(e);
    return dimension(e) == 1 && ist_dabei(s, enden[1]) && ist_dabei(s, enden[2]);
  };
  return std::ranges::none_of(k.eigene, [&](const Nahtflaeche* f) { return liegt_ganz(s, *f); }) &&
         (std::ranges::any_of(elemente, [](int e) { return ist_schale(elementtyp_lesen(e)); }) ||
          std::ranges::count_if(elemente, liegender_balken) < 2);
}

// A sheet between two others hangs once:
//
//   --o---------o---------o--  C     x hangs on A by an earlier joint. If it hung on C, too, two coarse meshes would have to
//   --x---x---x---x---x---x--  B     agree at each x, and could only move as one rigid body. So C's nodes hang on B.
//   --o-------o-------o------  A
//
// Named again on the same face, it isn't between others. Nor is a sheet that stands on one of them by its edge.
bool haengt_schon(const Nahtknoten& k, const Angebundene& angebundene) {
  constexpr double schraeg = 0.5;
  const auto h = angebundene.knoten.find(k.nummer);
  if (h == angebundene.knoten.end()) return false;
  const auto& [traeger, normale] = h->second;
  const auto liegt_auf_beiden = [&](const Nahtflaeche* f) {
    return f->blech && sehen_sich(*f, *k.unter) && std::abs(punktprodukt(f->normale, normale)) > schraeg;
  };
  const Formpunkte& f = k.unter->form;
  return std::ranges::any_of(k.eigene, liegt_auf_beiden) && std::ranges::none_of(traeger, [&](int t) {
           return std::find(f.knoten + 1, f.knoten + 1 + f.anzahl(), t) != f.knoten + 1 + f.anzahl();
         });
}

// A solid without a whole face on a small sheet would hang as on a hinge. There the sheet hangs on it as well, and makes it too
// stiff, but only as far as one of its faces goes.
bool kann_haengen(Nahtteil& s) {
  return std::ranges::any_of(beteiligte_flaechen(s), [&](const Nahtflaeche* f) { return f->blech || liegt_ganz(s, *f); });
}

// In the middle of an edge that leads out of the joint, of a sheet that lies flat. If it turned as the end does, the element
// would be a rigid one.
//
//   o---x---x        x  lie on the other part
//      =========
bool liegt_am_halben(Nahtteil& s, const Nahtknoten& k, const Nahtteil& andere) {
  // Of the edge that hangs over. The free middle lets half of the edge bend: below this a rigid one is nearer to the truth.
  constexpr double wenig = 0.3;
  const auto ragt_hinaus = [&](int innen, int aussen) {
    if (ist_dabei(s, innen) == ist_dabei(s, aussen)) return false;
    if (ist_dabei(s, aussen)) std::swap(innen, aussen);
    const int treffer = naechste_flaeche(andere.suche, knotenkoordinaten(aussen)).flaeche;
    const Auflage a = auflage_bilden(aussen, andere.flaechen[static_cast<std::size_t>(treffer) - 1]);
    const Vektor weg = hebel_bestimmen(a.form, a.gewichte), n = k.unter->normale, ueber = weg - punktprodukt(weg, n) * n;
    return punktprodukt(ueber, ueber) > wenig * punktprodukt(ueber, knotenort(aussen) - knotenort(innen));
  };
  return std::ranges::any_of(k.eigene, [&](const Nahtflaeche* f) {
    const int *ecken = f->form.knoten + 1, *mitten = ecken + f->form.ecken;
    const auto i = std::find(mitten, mitten + f->form.mitten, k.nummer) - mitten;
    return f->blech && i < f->form.mitten && sehen_sich(*f, *k.unter) && ragt_hinaus(ecken[i], ecken[(i + 1) % f->form.ecken]);
  });
}

bool ist_ecke(const Nahtknoten& k) {
  return std::ranges::any_of(k.eigene, [&](const Nahtflaeche* f) {
    const int *ecken = f->form.knoten + 1, *ende = ecken + f->form.ecken;
    return std::find(ecken, ende, k.nummer) != ende;
  });
}

struct Haengende {
  std::vector<Auflage> auflagen;
  std::vector<int> ganze;                   // of these nodes those that hang, too, where they carry nobody, ascending
  std::vector<int> halbe;                   // in the middle of an edge of which only one end hangs, ascending
  std::vector<const Nahtknoten*> fruehere;  // who hangs already, and isn't among them
  int ecken = 0;                            // of faces, that hang
  bool haelt = false;                       // by a whole face or by rotations
  double flaeche = 0;                       // of their faces that lie whole on the other part
  double kanten = 0;                        // the length of their edges there
  double dichte = 0;  // nodes of these faces, each shared with its neighbours: half a model has half of them
};

Haengende haengende_bestimmen(Nahtteil& s, Nahtteil& andere, const Knotenelemente& netz, const Angebundene& angebundene) {
  Haengende h;
  const auto haengt_ganz = [&](const Formpunkte& f) {
    return std::all_of(f.knoten + 1, f.knoten + 1 + f.ecken, [&](int ecke) {
      const Nahtknoten* k = knoten_suchen(andere, ecke);
      return k && k->dabei && haengt_schon(*k, angebundene);
    });
  };
  for (const Nahtknoten* k : s.nahe) {
    if (!k->dabei) continue;
    if (haengt_schon(*k, angebundene)) {
      h.fruehere.push_back(k);
      continue;
    }
    Auflage a = auflage_bilden(k->nummer, *k->unter);
    const bool dreht = gibt_drehungen_weiter(s, *k, netz);
    if (dreht) drehungen_weitergeben(a, andere, netz);
    h.haelt |= dreht;
    h.auflagen.push_back(a);
    if (haengt_ganz(k->unter->form) || std::ranges::any_of(k->eigene, [&](const Nahtflaeche* f) { return liegt_ganz(s, *f); }))
      h.ganze.push_back(k->nummer);
    h.ecken += ist_ecke(*k);
    if (liegt_am_halben(s, *k, andere)) h.halbe.push_back(k->nummer);
  }
  for (const Nahtflaeche* f : beteiligte_flaechen(s))
    if (liegt_ganz(s, *f)) {
      h.haelt = true;
      h.flaeche += f->inhalt;
      h.dichte += (f->form.ecken - 2 + (f->form.mitten ? f->form.ecken : 0)) / 2.;
    }
  std::set<std::pair<int, int>> kanten;
  nachbarn_besuchen(s, netz, [&](const Nahtknoten& k, const Nahtknoten& nachbar) {
    if (k.dabei && nachbar.dabei && k.nummer < nachbar.nummer && kanten.emplace(k.nummer, nachbar.nummer).second)
      h.kanten += static_cast<double>(knotenabstand(k.nummer, nachbar.nummer));
  });
  return h;
}

bool haengen_die_zweiten(const Haengende& a, const Haengende& b) {
  constexpr double etwas_mehr = 1.05;  // as circles of unlike division have; a strip as narrow holds hardly anything
  const auto ungleich = [](double m, double n) { return std::max(m, n) > etwas_mehr * std::min(m, n); };
  if (a.haelt != b.haelt) return b.haelt;
  if (ungleich(a.flaeche, b.flaeche)) return b.flaeche > a.flaeche;
  if (a.flaeche == 0 && ungleich(a.kanten, b.kanten)) return b.kanten > a.kanten;
  return a.dichte > 0 && b.dichte > 0 ? b.dichte > a.dichte : b.auflagen.size() > a.auflagen.size();
}

// Those hang that lie on more of the other surface, and where both are alike, those with more nodes. What carries none of them
// would be free between them, and hangs, too. If neither holds by itself, both hang: two rows of nodes hold what each alone would
// let turn.
std::vector<Auflage> seite_waehlen(Haengende a, Haengende b) {
  constexpr double niemanden = 0.01;  // of a node
  constexpr int verschiebungen = 7;
  const bool beide = !a.haelt && !b.haelt;
  if (!beide && haengen_die_zweiten(a, b)) std::swap(a, b);
  if (a.ecken > 1)  // one alone would be a hinge
    for (Auflage& auflage : a.auflagen)
      if (std::ranges::binary_search(a.halbe, auflage.knoten())) auflage.freiheitsgrade = verschiebungen;
  std::unordered_map<int, double> last;
  for (const Auflage& auflage : a.auflagen)
    for (const auto& [knoten, gewicht] : auflage.traeger) last[knoten] += std::abs(static_cast<double>(gewicht));
  for (Auflage& auflage : b.auflagen) {
    auflage.traegt = beide;
    if (beide || (last[auflage.knoten()] < niemanden && std::ranges::binary_search(b.ganze, auflage.knoten())))
      a.auflagen.push_back(std::move(auflage));
  }
  return a.auflagen;
}

// A small sheet may lie between the nodes of a coarse one, and in a stack both sides of the last joint may hang already. Of such
// nodes that one hangs once more that is nearest to a node of the other part: one for each, as no more can follow. Where others
// hold the joint already, faces that take part in it need none.
void zweite_halte_anfuegen(std::vector<Auflage>& auflagen, const std::vector<const Nahtknoten*>& fruehere, bool gehalten) {
  constexpr int alle = 63;
  std::set<int> haengende;
  for (const Auflage& a : auflagen) haengende.insert(a.knoten());
  std::map<int, std::pair<float, Auflage>> naechste;  // by node of the other part
  for (const Nahtknoten* k : fruehere) {
    Auflage a = auflage_bilden(k->nummer, *k->unter);
    a.freiheitsgrade = alle;
    std::vector<std::pair<int, float>> freie;
    std::ranges::copy_if(a.traeger, std::back_inserter(freie), [&](const auto& t) { return !haengende.contains(t.first); });
    if (freie.empty() || (gehalten && freie.size() < a.traeger.size())) continue;
    const auto& [knoten, gewicht] = *std::ranges::max_element(freie, {}, &std::pair<int, float>::second);
    if (auto& [bisher, auflage] = naechste[knoten]; gewicht > bisher) bisher = gewicht, auflage = std::move(a);
  }
  for (auto& [knoten, n] : naechste)
    if (n.first > 0) auflagen.push_back(std::move(n.second));
}

// ---- A joint is the sum of its pairs of surfaces
//
//      ┌───────────────┐
//      │ ┌───────────┐ │      Who hangs is asked for each sole: below the one the plate's nodes, where
//      └─┘           └─┘      they are close together, at the other one the foot's.
//    ──┴┴┴──────────┴─────┴──

using Flaechenpaar = std::pair<int, int>;  // the numbers of surfaces that touch

bool sind_getrennt(const Formpunkte& a, const Formpunkte& b) {
  const int *von = a.knoten + 1, *bis = von + a.anzahl();
  return std::find_first_of(von, bis, b.knoten + 1, b.knoten + 1 + b.anzahl()) == bis;
}

// At a corner several surfaces meet: a block in a corner has a pair with the floor and one with the wall. The edge of a sheet
// looks at nobody. A beam's node hangs on all bodies of the other part that touch there.
void flaechenpaare_anfuegen(const Nahtknoten& k, const Nahtteil& andere, std::vector<Flaechenpaar>& paare) {
  const std::size_t bisher = paare.size();
  for (const Nahtflaeche* f : k.eigene)
    if (liegen_aufeinander(*f, *k.unter)) paare.emplace_back(f->oberflaeche, k.unter->oberflaeche);
  if (paare.size() > bisher) return;
  const double nah = liegt_darin * k.unter->diagonale;
  if (k.eigene.empty() && k.abstand <= nah)
    for (const Flaechentreffer& t : nahe_flaechen(andere.suche, knotenkoordinaten(k.nummer), static_cast<float>(nah)))
      if (const Nahtflaeche& f = andere.flaechen[static_cast<std::size_t>(t.flaeche) - 1]; sind_getrennt(f.form, k.unter->form))
        paare.emplace_back(einzelne, f.oberflaeche);
  const auto ueber = std::ranges::max_element(
      k.eigene, {}, [&](const Nahtflaeche* f) { return std::abs(punktprodukt(f->normale, k.unter->normale)); });
  paare.emplace_back(k.eigene.empty() ? einzelne : (*ueber)->oberflaeche, k.unter->oberflaeche);
}

std::vector<Flaechenpaar> flaechenpaare_bestimmen(const Nahtteil& a, const Nahtteil& b) {
  std::vector<Flaechenpaar> paare, umgekehrte;
  for (const Nahtknoten* k : a.nahe)
    if (k->dabei) flaechenpaare_anfuegen(*k, b, paare);
  for (const Nahtknoten* k : b.nahe)
    if (k->dabei) flaechenpaare_anfuegen(*k, a, umgekehrte);
  for (const auto& [dort, hier] : umgekehrte) paare.emplace_back(hier, dort);
  std::ranges::sort(paare);
  paare.erase(std::ranges::unique(paare).begin(), paare.end());
  return paare;
}

void lagen_bestimmen(Nahtteil& a, Nahtteil& b, const Knotenelemente& netz, double weite) {
  lagen_einer_seite_bestimmen(a, b, netz, weite);
  lagen_einer_seite_bestimmen(b, a, netz, weite);
  spiel_ausgleichen(a, b);
  for (Nahtteil* s : {&a, &b}) stehende_auslassen(*s, netz);
}

// The joint of one pair, and how much of its surfaces lies on each other.
struct Paarnaht {
  std::vector<Auflage> auflagen;
  double flaeche = 0;
  bool reihe = false;  // of beams: its nodes have no faces
};

// Through which pair a node hangs, and on whom.
struct Haltepunkt {
  int paar;
  std::vector<int> traeger;
};
using Haltepunkte = std::unordered_map<int, Haltepunkt>;  // by node

// By way of another pair a node could hang on itself, and forces would come from nothing: the rim of a hole on the bolt in it,
// and the head of the bolt on this rim. Within one pair both sides may hang on each other.
bool haengt_an_sich(int knoten, const Haltepunkt& neuer, const Haltepunkte& bisherige) {
  std::set<std::pair<int, bool>> besucht;  // with whether another pair lies on the way
  std::vector<std::pair<int, bool>> offen;
  const auto weitergehen = [&](const Haltepunkt& h, bool anderes) {
    for (const int t : h.traeger)
      if (besucht.emplace(t, anderes).second) offen.emplace_back(t, anderes);
  };
  weitergehen(neuer, false);
  while (!offen.empty()) {
    const auto [k, anderes] = offen.back();
    offen.pop_back();
    if (k == knoten && anderes) return true;
    if (const auto h = bisherige.find(k); h != bisherige.end()) weitergehen(h->second, anderes || h->second.paar != neuer.paar);
  }
  return false;
}

// A beam's node where two bodies touch: it lies in faces of both, and these have no node in common.
bool haelt_auch_hier(const Auflage& a, const Haltepunkt& neuer, const Haltepunkt& bisheriger) {
  return laenge(hebel_bestimmen(a.form, a.gewichte)) <= liegt_darin * seitengroesse(a.form) &&
         std::ranges::find_first_of(neuer.traeger, bisheriger.traeger) == neuer.traeger.end();
}

// The larger ones first, in whatever order the parts were named.
std::vector<Auflage> paare_vereinen(std::vector<Paarnaht> paare) {
  std::erase_if(paare, [](const Paarnaht& p) { return p.auflagen.empty(); });
  std::ranges::sort(paare, {}, [](const Paarnaht& p) {
    const Auflage& erste = *std::ranges::min_element(p.auflagen, {}, &Auflage::knoten);
    return std::tuple(-p.flaeche, -std::ssize(p.auflagen), erste.knoten(), erste.seite);
  });
  std::vector<Auflage> auflagen;
  Haltepunkte haltepunkte;
  for (int paar = 0; paar < std::ssize(paare); ++paar)
    for (Auflage& a : paare[paar].auflagen) {
      Haltepunkt h = {paar, {}};
      for (const auto& [knoten, gewicht] : a.traeger)
        if (gewicht != 0) h.traeger.push_back(knoten);
      const auto bisheriger = haltepunkte.find(a.knoten());
      if (bisheriger != haltepunkte.end() && !(paare[paar].reihe && haelt_auch_hier(a, h, bisheriger->second))) continue;
      if (haengt_an_sich(a.knoten(), h, haltepunkte)) continue;
      std::vector<int>& traeger = haltepunkte.try_emplace(a.knoten(), Haltepunkt{paar, {}}).first->second.traeger;
      traeger.insert(traeger.end(), h.traeger.begin(), h.traeger.end());
      auflagen.push_back(std::move(a));
    }
  return auflagen;
}

// abstand: below 0 the smallest gap counts.
Paarnaht paar_verbinden(Nahtteil& a, Nahtteil& b, const Knotenelemente& netz, double abstand, bool ausgewaehlt, double weite,
                        const Angebundene& angebundene) {
  lagen_bestimmen(a, b, netz, weite);
  const double spalt = std::min(kleinster_spalt(a), kleinster_spalt(b));
  for (Nahtteil* s : {&a, &b}) {
    anliegende_bestimmen(*s, spalt, abstand, ausgewaehlt, netz);
    wachsen(*s, netz);
  }
  const Angebundene keine, &fruehere_halte = kann_haengen(a) && kann_haengen(b) ? angebundene : keine;
  Haengende ha = haengende_bestimmen(a, b, netz, fruehere_halte), hb = haengende_bestimmen(b, a, netz, fruehere_halte);
  Paarnaht naht = {{}, std::max(ha.flaeche, hb.flaeche)};
  const bool gehalten = ha.haelt || hb.haelt;
  std::vector<const Nahtknoten*> viele = std::move(ha.fruehere), wenige = std::move(hb.fruehere);
  const auto rang = [](const std::vector<const Nahtknoten*>& k) {
    return std::pair(-std::ssize(k), k.empty() ? 0 : k[0]->nummer);
  };
  if (rang(wenige) < rang(viele)) std::swap(viele, wenige);
  naht.auflagen = seite_waehlen(std::move(ha), std::move(hb));
  for (const auto& fruehere : {viele, wenige}) zweite_halte_anfuegen(naht.auflagen, fruehere, gehalten);
  return naht;
}

void beteiligte_uebernehmen(Nahtteil& s, const Nahtteil& oberflaeche) {
  for (const Nahtknoten* k : oberflaeche.nahe)
    if (Nahtknoten* ganz = k->dabei ? knoten_suchen(s, k->nummer) : nullptr; ganz && ganz->unter) ganz->dabei = true;
}

// They have no place on the faces: from there a lever of chance would hold them.
std::vector<Auflage> eingelassene_auslassen(Nahtteil& s, Nahtteil& andere, const Knotenelemente& netz, bool fest) {
  std::vector<Auflage> auflagen = fest ? eingelassene_auflegen(s, andere, netz) : std::vector<Auflage>();
  s.eingelassene->clear();
  for (const Auflage& a : auflagen) s.eingelassene->push_back(a.knoten());
  return auflagen;
}

// Only nodes near the other part are looked at. How near is known when the smallest gap is.
Naht teile_verbinden(Nahtteil& erstes, Nahtteil& zweites, const Knotenelemente& netz, double abstand, Angebundene* angebundene) {
  const std::shared_ptr<Nahtteil> breites = mit_ueberstehenden_blechen(erstes, zweites, netz);
  Nahtteil& a = breites ? *breites : erstes;
  const std::shared_ptr<Nahtteil> zweites_breites = mit_ueberstehenden_blechen(zweites, a, netz);
  Nahtteil& b = zweites_breites ? *zweites_breites : zweites;
  const bool ausgewaehlt = a.ausgewaehlt && b.ausgewaehlt, ueberall = abstand >= 0 || ausgewaehlt;
  const double reserve = std::max(reserve_bestimmen(a, b), reserve_bestimmen(b, a));
  const bool fest = abstand < 0 && angebundene;
  std::vector<Auflage> in_b = eingelassene_auslassen(a, b, netz, fest), in_a = eingelassene_auslassen(b, a, netz, fest);
  double weite = ueberall ? HUGE_VAL : reserve, spalt = HUGE_VAL;
  for (bool genug = false; !genug; weite = spalt < kein_abstand ? spalt : HUGE_VAL) {
    lagen_bestimmen(a, b, netz, weite + reserve);
    spalt = std::min(kleinster_spalt(a), kleinster_spalt(b));
    genug = spalt <= weite;
  }
  for (Nahtteil* s : {&a, &b}) anliegende_bestimmen(*s, spalt, abstand, ausgewaehlt, netz);
  const std::vector<Flaechenpaar> flaechenpaare = flaechenpaare_bestimmen(a, b);
  for (const Nahtteil* s : {&a, &b})
    for (Nahtknoten* k : s->nahe) k->dabei = false;
  std::vector<Paarnaht> paare;
  Angebundene keine, &bisherige = angebundene ? *angebundene : keine;
  for (const auto& [hier, dort] : flaechenpaare) {
    Nahtteil &u = oberflaeche_herausloesen(a, hier), &v = oberflaeche_herausloesen(b, dort);
    paare.push_back(paar_verbinden(u, v, netz, abstand, ausgewaehlt, ueberall ? HUGE_VAL : spalt + reserve, bisherige));
    paare.back().reihe = hier == einzelne || dort == einzelne;
    if (angebundene)  // known to the next pairs: a sheet may lie between two others of one set
      for (const Auflage& auflage : paare.back().auflagen) anbinden(bisherige, nahtpaare(auflage));
    beteiligte_uebernehmen(a, u), beteiligte_uebernehmen(b, v);
  }
  drehungen_eingelassener_weitergeben(in_b, a, netz), drehungen_eingelassener_weitergeben(in_a, b, netz);
  for (std::vector<Auflage>* eingelassene : {&in_b, &in_a}) paare.push_back({std::move(*eingelassene)});
  const double ausgelassen =
      abstand < 0 ? std::min(ausgelassener_spalt(a, b, spalt), ausgelassener_spalt(b, a, spalt)) : kein_abstand;
  Naht naht = {paare_vereinen(std::move(paare)), ausgelassen < kein_abstand ? ausgelassen : 0};
  naht.in_bohrung = fest && std::ranges::any_of(naht.auflagen, [&](const Auflage& auflage) {
                      return liegt_in_bohrung(auflage, knoten_suchen(a, auflage.knoten()) ? b : a, netz);
                    });
  return naht;
}

}  // namespace

Nahtpartner nahtpartner_bestimmen(int set, const Knotenelemente& netz) {
  const std::span<const int> knoten = zaehlinhalt(knotensetknoten_lesen(set));
  Nahtpartner naht = {{knoten.begin(), knoten.end()}, seiten_zwischen(knoten, netz)};
  for (const int seite : naht.seiten) {
    const Formpunkte f = seite_lesen(seite);
    naht.knoten.insert(naht.knoten.end(), f.knoten + 1, f.knoten + 1 + f.anzahl());
  }
  std::ranges::sort(naht.knoten);
  naht.knoten.erase(std::ranges::unique(naht.knoten).begin(), naht.knoten.end());
  return naht;
}

std::vector<Auflage> auflagen_bestimmen(const Nahtpartner& erste, const Nahtpartner& zweite, const Knotenelemente& netz,
                                        double abstand) {
  return naht_bestimmen(erste, zweite, netz, abstand).auflagen;
}

Naht naht_bestimmen(const Nahtpartner& erste, const Nahtpartner& zweite, const Knotenelemente& netz, double abstand) {
  Nahtteile teile;
  return naht_bestimmen(erste, zweite, netz, teile, abstand);
}

Naht naht_bestimmen(const Nahtpartner& erste, const Nahtpartner& zweite, const Knotenelemente& netz, Nahtteile& teile,
                    double abstand, Angebundene* angebundene) {
  const std::shared_ptr<Nahtteil> a = nahtteil_merken(erste, netz, teile), b = nahtteil_merken(zweite, netz, teile);
  return teile_verbinden(*a, *b, netz, abstand, angebundene);
}

std::vector<Auflage> naechste_auflagen(const std::vector<int>& knoten, const std::vector<int>& seiten,
                                       const Knotenelemente& netz) {
  Nahtteil s;
  flaechen_auflisten(s, seiten);
  flaechen_zuordnen(s);
  std::vector<Auflage> auflagen;
  for (const int k : knoten) {
    const int treffer = naechste_flaeche(s.suche, knotenkoordinaten(k)).flaeche;
    auflagen.push_back(treffer ? auflage_bilden(k, s.flaechen[static_cast<std::size_t>(treffer) - 1]) : Auflage{});
    if (treffer) drehungen_weitergeben(auflagen.back(), s, netz);
  }
  return auflagen;
}

void anbinden(Angebundene& a, std::span<const int> paare) {
  const auto [h, neu] = a.knoten.try_emplace(paare[0]);
  if (!neu) return;
  auto& [traeger, normale] = h->second;
  for (std::size_t i = 2; i < paare.size(); i += 2) traeger.push_back(paare[i]);
  if (traeger.size() < 3) return;
  const Vektor ecke = knotenort(traeger[0]);
  normale = normiert(kreuzprodukt(knotenort(traeger[1]) - ecke, knotenort(traeger[2]) - ecke));
}

void angebundene_lesen(Angebundene& a) {
  while (a.gelesen < mpc_anzahl())
    if (ist_naht(++a.gelesen)) anbinden(a, zaehlinhalt(mpcknoten_lesen(a.gelesen)));
}

std::vector<int> nahtpaare(const Auflage& a) {
  std::vector<int> paare = {a.knoten(), float2integer(-1)};
  for (const auto& [knoten, gewicht] : a.traeger) paare.insert(paare.end(), {knoten, float2integer(gewicht)});
  return paare;
}

void naht_schreiben(const std::string& name, int nummer, const Auflage& a) {
  const std::vector<int> paare = nahtpaare(a);
  std::vector<int> satz = {MPC_RBE3, a.freiheitsgrade, 0, nummer, static_cast<int>(paare.size())};
  satz.insert(satz.end(), paare.begin(), paare.end());
  mpc_schreiben(satz.data());
  const std::string ganz = std::string(nahtname) + (name.empty() ? "" : name + "_") + std::to_string(nummer);
  mpcnamen_schreiben(ganz, ganz);
}

}  // namespace korvex
