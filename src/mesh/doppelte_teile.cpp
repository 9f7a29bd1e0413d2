#include "mesh/doppelte_teile.h"

#include <algorithm>
#include <array>
#include <map>
#include <set>
#include <utility>

#include "model/element.h"
#include "model/knoten.h"
#include "model/mathe.h"
#include "model/property.h"
#include "model/topologie.h"
#include "model/vektor.h"

namespace korvex {

namespace {

struct Teil {
  std::vector<int> elemente;
  Kasten kasten;
  bool koerper = false;  // else a skin
};

constexpr double hauch = 1e-4;
double spielraum(const Teil& teil) {  // by which few decimals shift a place
  return hauch * teil.kasten.diagonale();
}

std::vector<Teil> teile_bestimmen() {  // by property
  std::vector<Teil> teile(static_cast<std::size_t>(property_anzahl()) + 1);
  for (int e = 1; e <= element_anzahl(); ++e) {
    const Elementgestalt& gestalt = elementgestalt(elementtyp_lesen(e));
    if (gestalt.dimension < 2) continue;
    Teil& t = teile[elementproperty_lesen(e)];
    t.elemente.push_back(e);
    t.koerper |= gestalt.dimension == 3;
    for (int i = 1; i <= gestalt.ecken; ++i) t.kasten.aufnehmen(knotenort(elementknoten_lesen(e)[i]));
  }
  return teile;
}

// Whether `a` reaches from end to end of `b`, or at least not beyond it. A part that is read again may have grown. A foil on a
// plate has only one end in common with it.
bool passt_in(const Teil& a, const Teil& b, bool ganz) {
  const double anteil = a.koerper == b.koerper ? 0.5 : 0.1;
  return std::ranges::all_of(std::array{&Vektor::x, &Vektor::y, &Vektor::z}, [&](double Vektor::*d) {
    const double breite = std::min(a.kasten.oben.*d - a.kasten.unten.*d, b.kasten.oben.*d - b.kasten.unten.*d);
    const double unten = b.kasten.unten.*d - a.kasten.unten.*d, oben = a.kasten.oben.*d - b.kasten.oben.*d;
    const double daneben = ganz ? std::max(std::abs(unten), std::abs(oben)) : std::max(unten, oben);
    return daneben < anteil * breite + spielraum(b);
  });
}

// The corners from entry 1 on, as for mpcwerte_berechnen. A pyramid is a hexahedron whose upper corners are one.
struct Element {
  int form;
  float x[9], y[9], z[9];
  Kasten kasten;
  Vektor mitte{};

  explicit Element(int element) {
    const Elementgestalt& gestalt = elementgestalt(elementtyp_lesen(element));
    form = gestalt.ecken == 5 ? E_HEXAEDER8 : gestalt.linear;
    for (int i = 1; i <= 8; ++i) {
      const Vektor p = knotenort(elementknoten_lesen(element)[std::min(i, gestalt.ecken)]);
      x[i] = static_cast<float>(p.x), y[i] = static_cast<float>(p.y), z[i] = static_cast<float>(p.z);
      kasten.aufnehmen(p);
      if (i <= gestalt.ecken) mitte = mitte + 1. / gestalt.ecken * p;
    }
  }

  bool enthaelt(const Vektor& p, double nah) {
    const Vektor u = kasten.unten - p, o = p - kasten.oben;
    if (std::max({u.x, u.y, u.z, o.x, o.y, o.z}) > nah) return false;
    x[0] = static_cast<float>(p.x), y[0] = static_cast<float>(p.y), z[0] = static_cast<float>(p.z);
    float lokal[3], abstand;
    mpcwerte_berechnen(form, x, y, z, lokal, &abstand);
    return static_cast<double>(abstand) <= nah;
  }
};

struct Probe {  // the middle of an element
  Vektor ort;
  int teil;
  std::vector<int> liegt_in;  // other parts
};

// Of each part the middles of some elements, which tell for all.
std::map<int, std::vector<Probe>> proben_suchen(const std::vector<Teil>& teile, const std::set<int>& gefragte) {
  constexpr std::size_t hoechstens = 200;
  std::vector<Probe> proben;  // from left to right, so that one pass over all elements finds them
  for (const int p : gefragte) {
    const std::vector<int>& elemente = teile[p].elemente;
    for (std::size_t i = 0; i < elemente.size(); i += (elemente.size() + hoechstens - 1) / hoechstens)
      proben.push_back({Element(elemente[i]).mitte, p, {}});
  }
  const auto links = [](const Probe& p) { return p.ort.x; };
  std::ranges::sort(proben, {}, links);
  for (const int p : gefragte) {
    const double nah = spielraum(teile[p]);
    for (const int e : teile[p].elemente) {
      Element element(e);
      auto probe = std::ranges::lower_bound(proben, element.kasten.unten.x - nah, {}, links);
      for (; probe != proben.end() && probe->ort.x <= element.kasten.oben.x + nah; ++probe)
        if (probe->teil != p && (probe->liegt_in.empty() || probe->liegt_in.back() != p) &&
            element.enthaelt(probe->ort, teile[probe->teil].koerper ? hauch * nah : nah))
          probe->liegt_in.push_back(p);
    }
  }
  std::map<int, std::vector<Probe>> je_teil;
  for (Probe& p : proben) je_teil[p.teil].push_back(std::move(p));
  return je_teil;
}

// Whether most of a part lies in these: nested tubes overlap by half where their circles are coarse polygons.
bool meist_in(const std::vector<Probe>& proben, const std::vector<int>& teile) {
  const auto treffer = std::ranges::count_if(
      proben, [&](const Probe& p) { return std::ranges::find_first_of(p.liegt_in, teile) != p.liegt_in.end(); });
  return 3 * treffer > 2 * std::ssize(proben);
}

}  // namespace

std::vector<Teilepaar> doppelte_teile(const std::function<bool(int, int)>& gefragt) {
  const std::vector<Teil> teile = teile_bestimmen();
  std::vector<int> folge;  // from left to right
  for (int p = 1; p < std::ssize(teile); ++p)
    if (!teile[p].elemente.empty()) folge.push_back(p);
  const auto links = [&](int p) { return teile[p].kasten.unten.x; };
  std::ranges::sort(folge, {}, links);

  // Of each part those that may be pieces of it, or all of it.
  std::map<int, std::vector<int>> stuecke;
  const auto eintragen = [&](int stueck, int ganzes) {
    const Teil &s = teile[stueck], &g = teile[ganzes];
    if (s.koerper <= g.koerper && passt_in(s, g, s.koerper != g.koerper)) stuecke[ganzes].push_back(stueck);
  };
  for (auto a = folge.begin(); a != folge.end(); ++a)
    for (auto b = a + 1; b != folge.end() && links(*b) <= teile[*a].kasten.oben.x + spielraum(teile[*a]); ++b)
      if (gefragt(std::min(*a, *b), std::max(*a, *b))) eintragen(*a, *b), eintragen(*b, *a);
  std::set<int> beteiligte;
  std::erase_if(stuecke, [&](const auto& eintrag) {
    const auto& [ganzes, seine] = eintrag;
    Teil alle{.elemente = {}, .kasten = {}, .koerper = teile[ganzes].koerper};
    for (const int s : seine) alle.kasten.aufnehmen(teile[s].kasten.unten), alle.kasten.aufnehmen(teile[s].kasten.oben);
    if (!passt_in(alle, teile[ganzes], true)) return true;
    beteiligte.insert(ganzes), beteiligte.insert(seine.begin(), seine.end());
    return false;
  });
  if (stuecke.empty()) return {};

  const std::map<int, std::vector<Probe>> proben = proben_suchen(teile, beteiligte);
  const auto in = [&](int a, const std::vector<int>& b) { return meist_in(proben.at(a), b); };
  std::set<std::pair<int, int>> paare;
  for (const auto& [ganzes, moegliche] : stuecke) {
    std::vector<int> gefundene, gleiche, seine;
    for (const int s : moegliche)
      if (in(s, {ganzes})) (teile[s].koerper == teile[ganzes].koerper ? gleiche : gefundene).push_back(s);
    // A pin that was drawn into another piece is none.
    std::ranges::copy_if(gleiche, std::back_inserter(seine), [&](int s) {
      return std::ranges::none_of(gleiche, [&](int t) { return t != s && in(s, {t}) && !in(t, {s}); });
    });
    if (in(ganzes, seine)) gefundene.insert(gefundene.end(), seine.begin(), seine.end());
    for (const int s : gefundene) paare.insert(std::minmax(s, ganzes));
  }
  std::vector<Teilepaar> ergebnis;
  for (const auto& [erstes, zweites] : paare) ergebnis.push_back({erstes, zweites});
  return ergebnis;
}

}  // namespace korvex
