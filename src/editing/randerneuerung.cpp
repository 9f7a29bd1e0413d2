#include "editing/randerneuerung.h"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <string>

#include "editing/elementzerlegung.h"
#include "editing/lagerung.h"
#include "mesh/mpcgewichte.h"
#include "mesh/netzrand.h"
#include "mesh/rbe3.h"
#include "model/element.h"
#include "model/knoten.h"
#include "model/mpc.h"
#include "model/topologie.h"
#include "model/vektor.h"
#include "model/verweise.h"

namespace korvex {

namespace {

// Where the nodes of the list came up.
struct Herkunft {
  std::vector<const int*> nachbarn;  // {n, nodes} by node; null for those that were there before

  explicit Herkunft(std::span<const int> zwischen) : nachbarn(static_cast<std::size_t>(knoten_anzahl()) + 1) {
    zwischenknoten_besuchen(zwischen, [this](int k, std::span<const int> um) {
      if (!nachbarn[k]) nachbarn[k] = um.data() - 1;
    });
  }
  bool ist_neu(int knoten) const { return nachbarn[knoten] != nullptr; }

  // Adds the node, those between which it lies, those between which these lie, and so on.
  void ahnen_anfuegen(int knoten, std::vector<int>& ahnen) const {
    if (std::ranges::find(ahnen, knoten) != ahnen.end()) return;
    ahnen.push_back(knoten);
    if (!ist_neu(knoten)) return;
    for (const int k : zaehlinhalt(nachbarn[knoten])) ahnen_anfuegen(k, ahnen);
  }

  // Whether a node is one of these, or came up between nothing but them.
  bool liegt_zwischen(int knoten, std::span<const int> andere) const {
    const auto dabei = [=](int k) { return std::ranges::find(andere, k) != andere.end(); };
    if (dabei(knoten)) return true;
    std::vector<int> ahnen;
    ahnen_anfuegen(knoten, ahnen);
    std::erase_if(ahnen, [this](int k) { return ist_neu(k); });
    return !ahnen.empty() && std::ranges::all_of(ahnen, dabei);
  }
};

// ---- sides on which something may hang

struct Seite {
  int element, nummer;
};

std::uint64_t streuen(std::uint64_t x) {
  x = (x ^ x >> 30) * 0xbf58476d1ce4e5b9u;
  x = (x ^ x >> 27) * 0x94d049bb133111ebu;
  return x ^ x >> 31;
}

// How much a node tells of its sides: two named ones, or a single one to which another clings, make a side worth a look.
using Nennung = std::vector<unsigned char>;
constexpr unsigned char genannt = 1, genuegt = 2;

// What was divided leaves two of the old nodes on each side of its neighbours, and one on each side of its parts. That is too few
// where several nodes have come up on one edge, whether in one go or because two neighbours were divided unlike.
Nennung nennungen_bestimmen(std::span<const int> zwischen, std::size_t neue_ab) {
  Nennung nennung(static_cast<std::size_t>(knoten_anzahl()) + 1);
  const auto nennen = [&](int k, unsigned char wie) { nennung[k] = std::max(nennung[k], wie); };
  std::vector<std::pair<std::uint64_t, int>> nach_nachbarn;
  zwischenknoten_besuchen(zwischen, [&](int k, std::span<const int> um) {
    std::uint64_t nachbarn = 0;
    for (const int n : um) nennen(n, um.size() == 1 ? genuegt : genannt), nachbarn += streuen(static_cast<std::uint64_t>(n));
    if (static_cast<std::size_t>(um.data() - zwischen.data()) < neue_ab) nennen(k, genannt);
    nach_nachbarn.emplace_back(nachbarn, k);
  });
  std::ranges::sort(nach_nachbarn);
  for (std::size_t i = 1; i < nach_nachbarn.size(); ++i)
    if (const auto& a = nach_nachbarn[i - 1], &b = nach_nachbarn[i]; a.first == b.first && a.second != b.second)
      nennen(a.second, genannt), nennen(b.second, genannt);
  return nennung;
}

// Calls f(side, its corners) for those of the element that are worth a look.
template <class Funktion>
void seiten_besuchen(const Nennung& nennung, int element, Funktion f) {
  const Elementgestalt& gestalt = elementgestalt(elementtyp_lesen(element));
  const int* knoten = elementknoten_lesen(element);
  if (gestalt.dimension == 2)
    return f(Seite{element, 1}, std::span<const int>(knoten + 1, static_cast<std::size_t>(gestalt.ecken)));
  int mitten = 0;  // each lies on two of the sides: all of them are looked at
  for (int i = gestalt.ecken + 1; i <= knoten[0]; ++i) mitten += nennung[knoten[i]];
  for (int s = 1; s <= gestalt.seiten; ++s) {
    const Elementseite& seite = gestalt.seite[s - 1];
    int ecken[4], summe = mitten;
    for (int i = 0; i < seite.anzahl; ++i) summe += nennung[ecken[i] = knoten[seite.ecken[i]]];
    if (summe >= genuegt) f(Seite{element, s}, std::span<const int>(ecken, static_cast<std::size_t>(seite.anzahl)));
  }
}

std::vector<int> elemente_in_frage(const Nennung& nennung) {
  std::vector<int> elemente;
  for (int e = 1; e <= element_anzahl(); ++e) {
    int summe = 0;
    for (const int k : zaehlinhalt(elementknoten_lesen(e))) summe += nennung[k];
    if (summe >= genuegt && elementgestalt(elementtyp_lesen(e)).dimension >= 2) elemente.push_back(e);
  }
  return elemente;
}

// What hangs on a solid hangs on a side that no other solid shares. Two that share one cancel out its key at the corners, if
// both have the middles of its edges or both have none.
std::vector<Seite> moegliche_traeger(const Nennung& nennung) {
  std::vector<Seite> traeger;
  const std::vector<int> elemente = elemente_in_frage(nennung);
  if (elemente.empty()) return traeger;
  std::vector<std::uint64_t> freie(nennung.size());
  const auto ist_koerper = [](int e) { return !ist_schale(elementtyp_lesen(e)); };
  for (const int e : elemente)
    if (ist_koerper(e))
      seiten_besuchen(nennung, e, [&](const Seite&, std::span<const int> ecken) {
        std::uint64_t schluessel = hat_kantenmitten(elementtyp_lesen(e));
        for (const int k : ecken) schluessel += streuen(static_cast<std::uint64_t>(k));
        for (const int k : ecken) freie[k] ^= streuen(schluessel);
      });
  for (const int e : elemente)
    seiten_besuchen(nennung, e, [&](const Seite& s, std::span<const int> ecken) {
      if (!ist_koerper(e) || std::ranges::all_of(ecken, [&](int k) { return freie[k] != 0; })) traeger.push_back(s);
    });
  return traeger;
}

// ---- what hangs where

struct Fund {
  int knoten;
  double strecke;  // between the farthest of the nodes that carry it
  bool schale;
  std::vector<int> paare;  // node and weight, without the reference node
};

std::vector<bool> knoten_mit_drehungen() {
  std::vector<bool> dreht(static_cast<std::size_t>(knoten_anzahl()) + 1);
  for (int e = 1; e <= element_anzahl(); ++e)
    if (elementgestalt(elementtyp_lesen(e)).freiheitsgrade == 6)
      for (const int k : zaehlinhalt(elementknoten_lesen(e))) dreht[k] = true;
  return dreht;
}

// The node in the side: its weights there, and whether it lies in it at all. On a side with all the nodes between which it
// came up it hangs wherever it was moved since.
bool liegt_darauf(Formpunkte& f, int knoten, std::span<const int> um, float* gewichte) {
  constexpr double daneben = 1e-3, gerundet = 4e-7;
  formpunkt_setzen(f, 0, knoten);
  if (!formgewichte_bestimmen(f, gewichte)) return false;
  const int *erster = f.knoten + 1, *ende = erster + f.anzahl();
  if (std::ranges::all_of(um, [=](int k) { return std::find(erster, ende, k) != ende; })) return true;
  Vektor q{0, 0, 0};
  double groesse = 0;
  for (int i = 1; i <= f.anzahl(); ++i) {
    q = q + static_cast<double>(gewichte[i - 1]) * f.punkt(i);
    groesse = std::max(groesse, laenge(f.punkt(i) - f.punkt(1)));
  }
  return laenge(f.punkt(0) - q) < daneben * groesse + gerundet * laenge(q);
}

Fund fund_bilden(const Formpunkte& f, const float* gewichte, int knoten, bool schale) {
  Fund fund = {knoten, 0, schale, {}};
  for (int i = 1; i <= f.anzahl(); ++i) {
    const bool traegt = std::abs(gewichte[i - 1]) > ohne_randgewicht;
    if (traegt || schale) fund.paare.insert(fund.paare.end(), {f.knoten[i], float2integer(traegt ? gewichte[i - 1] : 0)});
    for (int k = 1; traegt && k < i; ++k)
      if (std::abs(gewichte[k - 1]) > ohne_randgewicht)
        fund.strecke = std::max(fund.strecke, static_cast<double>(knotenabstand(f.knoten[i], f.knoten[k])));
  }
  return fund;
}

struct Seitenkasten {
  float unten[3], oben[3];
};
Seitenkasten kasten_bestimmen(const Formpunkte& f) {
  constexpr float rand = 0.01f;  // of its size: more than what still counts as on the side
  Seitenkasten kasten;
  float groesse = 0;
  const float* orte[] = {f.x, f.y, f.z};
  for (int i = 0; i < 3; ++i) {
    const auto [unten, oben] = std::minmax_element(orte[i] + 1, orte[i] + 1 + f.anzahl());
    kasten.unten[i] = *unten, kasten.oben[i] = *oben;
    groesse = std::max(groesse, *oben - *unten);
  }
  for (int i = 0; i < 3; ++i) kasten.unten[i] -= rand * groesse, kasten.oben[i] += rand * groesse;
  return kasten;
}
bool liegt_im(const Seitenkasten& kasten, const float* p) {
  bool innen = true;
  for (int i = 0; i < 3; ++i) innen &= p[i] >= kasten.unten[i] && p[i] <= kasten.oben[i];
  return innen;
}

// Sides that may carry something, with all that their nodes came up between.
struct Traeger {
  std::vector<Seite> seiten;
  std::vector<Seitenkasten> kaesten;
  std::vector<std::vector<int>> ahnen;
  Knotenelemente am_knoten;  // by the old ones of these nodes
};

Traeger traeger_bestimmen(const Nennung& nennung, const Herkunft& herkunft) {
  Traeger t = {moegliche_traeger(nennung), {}, {}, {}};
  if (t.seiten.empty()) return t;
  for (const Seite& s : t.seiten) {
    const Formpunkte f = elementseite_lesen(s.element, s.nummer);
    t.kaesten.push_back(kasten_bestimmen(f));
    std::vector<int>& ahnen = t.ahnen.emplace_back();
    for (int k = 1; k <= f.anzahl(); ++k) herkunft.ahnen_anfuegen(f.knoten[k], ahnen);
  }
  t.am_knoten = knotentabelle(knoten_anzahl(), [&](auto f) {
    for (std::size_t i = 0; i < t.ahnen.size(); ++i)
      for (const int k : t.ahnen[i])
        if (!herkunft.ist_neu(k)) f(k, static_cast<int>(i));
  });
  return t;
}

std::vector<int> tragende(const Fund& fund) {
  std::vector<int> knoten;
  for (std::size_t i = 0; i < fund.paare.size(); i += 2)
    if (integer2float(fund.paare[i + 1]) != 0) knoten.push_back(fund.paare[i]);
  return knoten;
}

// A node and a side belong together when one of them came up between the nodes of the other. Parts that only touch have
// nothing to do with each other, nor have the faces of a crack.
std::vector<Fund> haengende_suchen(std::span<const int> zwischen, std::size_t neue_ab) {
  if (zwischen.empty()) return {};
  const Herkunft herkunft(zwischen);
  const Traeger traeger = traeger_bestimmen(nennungen_bestimmen(zwischen, neue_ab), herkunft);
  if (traeger.seiten.empty()) return {};
  const auto auf_schale = [](const Seite& s) { return ist_schale(elementtyp_lesen(s.element)); };
  const std::vector<bool> dreht = std::ranges::any_of(traeger.seiten, auf_schale) ? knoten_mit_drehungen() : std::vector<bool>();
  std::vector<Fund> funde;
  std::vector<int> eigene, dortige;
  zwischenknoten_besuchen(zwischen, [&](int knoten, std::span<const int> um) {
    if (herkunft.nachbarn[knoten] != um.data() - 1) return;  // listed twice
    const auto weit_weg = [&](int k) { return !herkunft.ist_neu(k) && traeger.am_knoten.am_knoten(k).empty(); };
    if (std::ranges::all_of(um, weit_weg)) return;
    eigene.clear();
    dortige.clear();
    herkunft.ahnen_anfuegen(knoten, eigene);
    for (const int k : eigene)
      for (const int i : traeger.am_knoten.am_knoten(k)) dortige.push_back(i);
    std::ranges::sort(dortige);
    dortige.erase(std::ranges::unique(dortige).begin(), dortige.end());
    for (const int i : dortige) {
      const Seite& seite = traeger.seiten[i];
      const std::span<const int> ihre = zaehlinhalt(elementknoten_lesen(seite.element));
      const auto hat = [=](int k) { return std::ranges::find(ihre, k) != ihre.end(); };
      if (hat(knoten) || !(liegt_im(traeger.kaesten[i], knotenkoordinaten(knoten)) || std::ranges::all_of(um, hat))) continue;
      Formpunkte f = elementseite_lesen(seite.element, seite.nummer);
      float gewichte[groesste_seite];
      if (!liegt_darauf(f, knoten, um, gewichte)) continue;
      const auto gehoert_dazu = [&](int k) { return herkunft.liegt_zwischen(k, eigene); };
      const Fund fund = fund_bilden(f, gewichte, knoten, auf_schale(seite) && dreht[knoten]);
      if (herkunft.liegt_zwischen(knoten, traeger.ahnen[i]) || std::ranges::all_of(tragende(fund), gehoert_dazu))
        funde.push_back(fund);
    }
  });
  return funde;
}

// ---- ties

// The tie of each node, null when it has none.
using Bindungen = std::vector<const Fund*>;

// Whether a node hangs on another, directly or through others.
bool haengt_an(const Bindungen& bindungen, int knoten, int anderer) {
  if (knoten == anderer) return true;
  const Fund* fund = bindungen[knoten];
  for (std::size_t i = 0; fund && i < fund->paare.size(); i += 2)
    if (haengt_an(bindungen, fund->paare[i], anderer)) return true;
  return false;
}

// The coarse sides come first. What would close a ring is left out: the nodes of the coarser side stay free.
Bindungen bindungen_waehlen(std::vector<Fund>& funde) {
  std::ranges::stable_sort(
      funde, [](const Fund& a, const Fund& b) { return a.strecke != b.strecke ? a.strecke > b.strecke : a.schale > b.schale; });
  Bindungen bindungen(static_cast<std::size_t>(knoten_anzahl()) + 1);
  for (const Fund& fund : funde) {
    bool ring = false;
    for (std::size_t i = 0; i < fund.paare.size(); i += 2) ring |= haengt_an(bindungen, fund.paare[i], fund.knoten);
    if (!ring && !bindungen[fund.knoten]) bindungen[fund.knoten] = &fund;
  }
  return bindungen;
}

void anbinden(const Fund& fund, int nummer) {
  constexpr int verschiebungen = 7, alle = 63;
  std::vector<int> satz = {MPC_RBE3,         fund.schale ? alle : verschiebungen,     0,
                           nummer,           static_cast<int>(fund.paare.size()) + 2, fund.knoten,
                           float2integer(-1)};
  satz.insert(satz.end(), fund.paare.begin(), fund.paare.end());
  mpcshow_setzen(mpc_schreiben(satz.data()), 1);
  const std::string name = std::string(netzrandname) + std::to_string(nummer);
  mpcnamen_schreiben(name, name);
  for (std::size_t i = 5; i < satz.size(); i += 2) element_am_knoten(satz[i]);
}

void raender_binden(std::span<const int> zwischen, std::size_t neue_ab) {
  std::vector<bool> offen = knoten_in_elementen();
  std::vector<Fund> funde = haengende_suchen(zwischen, neue_ab);
  std::erase_if(funde, [&](const Fund& fund) { return !offen[fund.knoten]; });
  if (funde.empty()) return;
  int nummer = maximale_elementnummer_bestimmen();
  const Bindungen bindungen = bindungen_waehlen(funde);
  zwischenknoten_besuchen(zwischen, [&](int k, std::span<const int>) {
    if (const Fund* fund = bindungen[k]; fund && offen[k]) anbinden(*fund, ++nummer);
    offen[k] = false;  // it may be listed twice
  });
}

}  // namespace

std::vector<int> raender_erneuern(std::span<const int> neue, std::span<const int> vorhandene) {
  std::vector<int> zwischen = gebundene_raender();
  const std::size_t gebundene = zwischen.size();
  zwischen.insert(zwischen.end(), vorhandene.begin(), vorhandene.end());
  const std::size_t neue_ab = zwischen.size();
  zwischen.insert(zwischen.end(), neue.begin(), neue.end());
  for (int m = 1; m <= mpc_anzahl(); ++m)
    if (ist_netzrand(m)) mpc_markieren(m, GEWAEHLT);
  markierte_elemente_und_mpc_loeschen();
  if (zwischen.empty()) return zwischen;
  raender_binden(zwischen, neue_ab);

  const std::vector<bool> haengt = haengende_knoten();
  std::vector<bool> offen = knoten_in_elementen(), neu(offen.size());
  zwischenknoten_besuchen(neue, [&](int k, std::span<const int>) { neu[k] = true; });
  const auto lagern = [&](std::span<const int> liste, auto gefragt) {
    std::vector<int> zu_lagern;
    zwischenknoten_besuchen(liste, [&](int k, std::span<const int> um) {
      if (!offen[k] || !gefragt(k)) return;
      offen[k] = false;
      zu_lagern.insert(zu_lagern.end(), um.data() - 2, um.data() + um.size());
    });
    if (!zu_lagern.empty()) zwischenknoten_lagern(zu_lagern);
  };
  // New nodes may have come up between those that were loosened: these come first.
  lagern(std::span(zwischen).first(gebundene), [&](int k) { return !neu[k] && !haengt[k]; });
  lagern(neue, [](int) { return true; });
  return zwischen;
}

// A node is tied to one side, and may lie in the middle of others too.
void haengende_knoten_eintragen() {
  constexpr float genau = 1e-3f;
  const std::vector<int> gebundene = gebundene_raender();
  for (const Fund& fund : haengende_suchen(gebundene, gebundene.size())) {
    const std::vector<int> um = tragende(fund);
    bool mitte = true;
    for (std::size_t i = 0; i < fund.paare.size(); i += 2)
      if (const float gewicht = integer2float(fund.paare[i + 1]); gewicht != 0)
        mitte &= std::abs(gewicht * static_cast<float>(um.size()) - 1) < genau;
    if (!mitte || (um.size() != 2 && um.size() != 4)) continue;
    const std::size_t kleinste = static_cast<std::size_t>(std::ranges::min_element(um) - um.begin());
    const int ecke = um[kleinste], gegenueber = um[(kleinste + um.size() / 2) % um.size()];
    zwischenknoten_speichern(ecke, gegenueber, fund.knoten);
    if (um.size() == 2) zwischenknoten_speichern(gegenueber, ecke, fund.knoten);  // the only cut of two layers
  }
}

}  // namespace korvex
