#include "editing/verschmelzung.h"

#include <algorithm>
#include <array>
#include <functional>
#include <numeric>
#include <utility>

#include "mesh/oberflaechen.h"
#include "mesh/seiten.h"
#include "model/element.h"
#include "model/knoten.h"
#include "model/mpc.h"
#include "model/topologie.h"
#include "model/vektor.h"

namespace korvex {

namespace {

struct Verschmelzung {
  std::span<const int> ziele;
  std::vector<bool> beteiligt;  // who took others in, and who was taken in
  float weite = 0;              // the farthest way to a partner

  explicit Verschmelzung(std::span<const int> ziele) : ziele(ziele), beteiligt(ziele.size()) {
    for (int k = 1; k < static_cast<int>(ziele.size()); ++k)
      if (const int ziel = ziele[k]) {
        beteiligt[k] = beteiligt[ziel] = true;
        weite = std::max(weite, knotenabstand(k, ziel));
      }
  }
  int bleibender(int knoten) const { return ziele[knoten] ? ziele[knoten] : knoten; }
};

// ---- sides

// A face of a solid, or an edge, as it is when all is merged.
struct Seite {
  int element;
  Formpunkte form;
  float kante;  // the shortest one
};

// Edges of solids carry what stands on them, as a sheet does. Only between merged nodes is this sure.
std::vector<Seite> seiten_bestimmen(const Verschmelzung& v) {
  std::vector<Seite> seiten;
  const auto anfuegen = [&](int element, std::span<const int> ecken) {
    Seite s = {element, {}, kein_abstand};
    for (const int k : ecken) formpunkt_setzen(s.form, ++s.form.ecken, v.bleibender(k));
    const int* k = s.form.knoten;
    for (int i = 1; i <= s.form.ecken; ++i) s.kante = std::min(s.kante, knotenabstand(k[i], k[i % s.form.ecken + 1]));
    if (s.kante > 0) seiten.push_back(s);  // or it has collapsed
  };
  std::vector<int> alle(static_cast<std::size_t>(element_anzahl()));
  std::iota(alle.begin(), alle.end(), 1);
  for (const int e : aeussere_der_auswahl(alle)) {
    const int* knoten = elementknoten_lesen(e);
    const Elementgestalt& gestalt = elementgestalt(elementtyp_lesen(e));
    if (gestalt.dimension < 2) continue;
    elementkanten_besuchen(gestalt.typ, knoten, [&](int a, int b, int) {
      if (gestalt.dimension == 2 || (v.beteiligt[a] && v.beteiligt[b])) anfuegen(e, std::array{a, b});
    });
    for (int s = 0; s < gestalt.seiten && gestalt.dimension == 3; ++s) {
      int ecken[4];
      for (int i = 0; i < gestalt.seite[s].anzahl; ++i) ecken[i] = knoten[gestalt.seite[s].ecken[i]];
      anfuegen(e, {ecken, static_cast<std::size_t>(gestalt.seite[s].anzahl)});
    }
  }
  return seiten;
}

// Those that may be part of the seam, and how far beside one of them a node still lies on it.
struct Saum {
  std::vector<const Seite*> seiten;
  std::vector<float> spiele;
  float groesstes = 0;
  Flaechensuche suche;

  template <class Funktion>
  void darunter_besuchen(const float* punkt, Funktion f) const {
    for (const Flaechentreffer& t : nahe_flaechen(suche, punkt, groesstes))
      if (const std::size_t i = static_cast<std::size_t>(t.flaeche - 1); t.abstand < spiele[i]) f(*seiten[i], t.abstand);
  }
};

template <class Spiel>
Saum saum_bestimmen(const std::vector<Seite>& seiten, const std::vector<bool>& dabei, Spiel spiel) {
  Saum saum;
  for (const Seite& s : seiten) {
    const int* ecken = s.form.knoten + 1;
    if (!std::all_of(ecken, ecken + s.form.ecken, [&](int k) { return dabei[k]; })) continue;
    saum.seiten.push_back(&s);
    saum.spiele.push_back(spiel(s.kante));
    saum.groesstes = std::max(saum.groesstes, saum.spiele.back());
    flaeche_anfuegen(saum.suche, s.form.ecken, s.form.x, s.form.y, s.form.z);
  }
  flaechensuche_aufbauen(saum.suche);
  return saum;
}

// ---- nodes

struct Fund {
  int knoten;
  const Seite* seite;      // the coarsest one on which it lies, null = none
  std::vector<int> ecken;  // between which it lies there
};

// At a single corner it does not lie between any: these two were to stay apart.
Fund fund_bilden(const Verschmelzung& v, const Saum& saum, int knoten, float hoechstens = kein_abstand) {
  constexpr float ohne_gewicht = 1e-3f;
  Fund fund = {knoten, nullptr, {}};
  saum.darunter_besuchen(knotenkoordinaten(knoten), [&](const Seite& s, float abstand) {
    const std::span<const int> eigene = zaehlinhalt(elementknoten_lesen(s.element));
    if (abstand > hoechstens || (fund.seite && s.kante <= fund.seite->kante) ||
        std::ranges::any_of(eigene, [&](int k) { return v.bleibender(k) == knoten; }))
      return;
    Formpunkte form = s.form;
    float gewichte[groesste_seite];
    formpunkt_setzen(form, 0, knoten);
    if (!formgewichte_bestimmen(form, gewichte)) return;
    std::vector<int> ecken;
    for (int i = 1; i <= form.ecken; ++i)
      if (gewichte[i - 1] > ohne_gewicht) ecken.push_back(form.knoten[i]);
    if (ecken.size() > 1) fund.seite = &s, fund.ecken = std::move(ecken);
  });
  return fund;
}

// Of sheets, beams and the surface of solids. What lies deeper belongs to its own mesh alone, however near a side may be.
std::vector<bool> aeussere_knoten() {
  std::vector<bool> aussen(static_cast<std::size_t>(knoten_anzahl()) + 1);
  std::vector<int> seiten;
  for (int e = 1; e <= element_anzahl(); ++e) {
    const Elementgestalt& gestalt = elementgestalt(elementtyp_lesen(e));
    for (int s = 1; s <= gestalt.seiten && gestalt.dimension == 3; ++s) seiten.push_back(10 * e + s);
    if (gestalt.dimension == 3) continue;
    for (const int k : zaehlinhalt(elementknoten_lesen(e))) aussen[k] = true;
  }
  for (const int seite : aussenseiten(std::move(seiten))) {
    const Formpunkte form = seite_lesen(seite);
    for (int i = 1; i <= form.anzahl(); ++i) aussen[form.knoten[i]] = true;
  }
  return aussen;
}

// From the merged nodes along edges that lie on the sides. Where three meshes meet, a merged node may lie on the third one.
std::vector<Fund> entlanggehen(const Verschmelzung& v, const Saum& saum, const Knotenelemente& elemente,
                               const std::vector<bool>& aussen) {
  constexpr float schraeg = 0.25f;  // what leads away from the side more steeply goes through an element, however thin it is
  std::vector<Fund> funde;
  std::vector<bool> besucht = v.beteiligt;
  std::vector<int> offene;
  for (int k = 1; k <= knoten_anzahl(); ++k) {
    if (!besucht[k]) continue;
    offene.push_back(k);
    if (Fund fund = fund_bilden(v, saum, k); fund.seite && v.bleibender(k) == k) funde.push_back(std::move(fund));
  }
  const auto weitergehen = [&](int von, int nach) {
    if (besucht[nach] || !aussen[nach]) return;
    Fund fund = fund_bilden(v, saum, nach, schraeg * knotenabstand(von, nach));
    if (!fund.seite) return;
    float mitte[3];
    bool darauf = false;
    ablegen(0.5 * (knotenort(von) + knotenort(nach)), mitte);
    saum.darunter_besuchen(mitte, [&](const Seite&, float) { darauf = true; });
    if (!darauf) return;
    besucht[nach] = true;
    offene.push_back(nach);
    funde.push_back(std::move(fund));
  };
  while (!offene.empty()) {
    const int k = offene.back();
    offene.pop_back();
    for (const int e : elemente.am_knoten(k))
      elementkanten_besuchen(elementtyp_lesen(e), elementknoten_lesen(e), [&](int a, int b, int mitte) {
        for (const auto& [von, nach] : {std::pair{a, mitte ? mitte : b}, {b, mitte ? mitte : a}}) {
          if (von == k) weitergehen(von, nach);
          if (nach == k) weitergehen(nach, von);
        }
      });
  }
  return funde;
}

// ---- ties

// What hangs on others already, and still does when all is merged. What hangs in its own mesh (mesh/netzrand.h) is tied anew.
std::vector<Fund> bindungen_lesen(const Verschmelzung& v) {
  std::vector<Fund> bindungen;
  for (int m = 1; m <= mpc_anzahl(); ++m) {
    if (mpctyp_lesen(m) != MPC_RBE3) continue;
    const int* paare = mpcknoten_lesen(m);
    Fund& bindung = bindungen.emplace_back(Fund{v.bleibender(paare[1]), nullptr, {}});
    for (int i = 3; i < paare[0]; i += 2)
      if (integer2float(paare[i + 1]) != 0) bindung.ecken.push_back(v.bleibender(paare[i]));
    if (std::ranges::find(bindung.ecken, bindung.knoten) != bindung.ecken.end()) bindungen.pop_back();
  }
  return bindungen;
}

// Coarse sides come first, and nobody hangs on himself.
std::vector<int> haengende_auflisten(std::vector<Fund>& funde, const std::vector<Fund>& bindungen) {
  std::vector<const Fund*> haengt(static_cast<std::size_t>(knoten_anzahl()) + 1);
  for (const Fund& bindung : bindungen) haengt[bindung.knoten] = &bindung;
  const auto haengt_an = [&](const auto& selbst, int knoten, int anderer) -> bool {
    const Fund* fund = haengt[knoten];
    return knoten == anderer || (fund && std::ranges::any_of(fund->ecken, [&](int k) { return selbst(selbst, k, anderer); }));
  };
  std::ranges::stable_sort(funde, std::greater{}, [](const Fund& f) { return f.seite->kante; });
  std::vector<int> liste;
  for (const Fund& fund : funde) {
    if (haengt[fund.knoten] || std::ranges::any_of(fund.ecken, [&](int k) { return haengt_an(haengt_an, k, fund.knoten); }))
      continue;
    haengt[fund.knoten] = &fund;
    liste.insert(liste.end(), {fund.knoten, static_cast<int>(fund.ecken.size())});
    liste.insert(liste.end(), fund.ecken.begin(), fund.ecken.end());
  }
  return liste;
}

// Those beside the seam, but not on parts that nobody merges, and not where the parts are glued.
int lose_zaehlen(const std::vector<Fund>& nahe, std::vector<bool> dabei, const std::vector<Fund>& bindungen) {
  std::vector<bool> erreicht = dabei;
  for (const Fund& fund : nahe) erreicht[fund.knoten] = true;
  for (const Fund& bindung : bindungen) {
    dabei[bindung.knoten] = true;
    for (const int k : bindung.ecken) dabei[k] = true;
  }
  return static_cast<int>(std::ranges::count_if(nahe, [&](const Fund& fund) {
    return !dabei[fund.knoten] && std::ranges::any_of(fund.ecken, [&](int k) { return erreicht[k]; });
  }));
}

}  // namespace

// At first every side may be part of the seam. Where a corner is neither merged nor lies on the other mesh it is none, and who
// lies on it has to find another one.
Partnerlose partnerlose_bestimmen(std::span<const int> ziele) {
  constexpr float genau = 1e-3f, ungefaehr = 0.1f;  // of the shortest edge of a side
  const Verschmelzung v(ziele);
  const std::vector<Seite> seiten = seiten_bestimmen(v);
  const Knotenelemente elemente = knotenelemente_bestimmen();
  const std::vector<bool> aussen = aeussere_knoten();
  std::vector<bool> dabei(ziele.size(), true);
  const auto suchen = [&](auto spiel) {
    std::vector<Fund> funde = entlanggehen(v, saum_bestimmen(seiten, dabei, spiel), elemente, aussen);
    dabei = v.beteiligt;
    for (const Fund& fund : funde) dabei[fund.knoten] = true;
    return funde;
  };
  const std::vector<Fund> nahe = suchen([=](float kante) { return (ungefaehr + genau) * kante; });
  std::vector<Fund> funde = nahe;
  for (std::vector<bool> vorher; !funde.empty() && vorher != dabei;) {
    vorher = dabei;
    funde = suchen([&](float kante) { return std::min(v.weite, ungefaehr * kante) + genau * kante; });
  }
  const std::vector<Fund> bindungen = bindungen_lesen(v);
  return {haengende_auflisten(funde, bindungen), lose_zaehlen(nahe, dabei, bindungen)};
}

}  // namespace korvex
