#include "mesh/elementgebiet.h"

#include <algorithm>
#include <cstdlib>
#include <limits>
#include <numeric>
#include <span>
#include <vector>

#include "mesh/elementauswahl.h"
#include "mesh/elementmass.h"
#include "mesh/knotenzug.h"
#include "mesh/netzrand.h"
#include "mesh/oberflaechen.h"
#include "model/einstellungen.h"
#include "model/element.h"
#include "model/topologie.h"

namespace korvex {

namespace {

// The edge along which the shell runs from a to b, negative from b to a; 0 when it has none. Both belong to the shell or hang on
// it, so they may also be the ends of a part of an edge.
int kante_bestimmen(int element, int a, int b) {
  const Elementgestalt& gestalt = elementgestalt(elementtyp_lesen(element));
  const std::span<const int> ecken(elementknoten_lesen(element) + 1, static_cast<std::size_t>(gestalt.ecken));
  const auto ende = [&](int kante, int i) { return ecken[static_cast<std::size_t>(gestalt.seite[kante - 1].ecken[i]) - 1]; };
  for (int i = 1; i <= gestalt.seiten; ++i) {
    if (ende(i, 0) == a && ende(i, 1) == b) return i;
    if (ende(i, 0) == b && ende(i, 1) == a) return -i;
  }
  const auto ist_ecke = [=](int k) { return std::ranges::find(ecken, k) != ecken.end(); };
  if (ist_ecke(a) && ist_ecke(b)) return 0;
  float kuerzester = std::numeric_limits<float>::max();
  int kante = 0;
  for (int i = 1; i <= gestalt.seiten; ++i) {
    const auto umweg = [&](int k) { return knotenabstand(ende(i, 0), k) + knotenabstand(k, ende(i, 1)); };
    const float beide = umweg(a) + umweg(b) - 2 * knotenabstand(ende(i, 0), ende(i, 1));
    if (beide < kuerzester) kuerzester = beide, kante = i;
  }
  return knotenabstand(ende(kante, 0), a) < knotenabstand(ende(kante, 0), b) ? kante : -kante;
}

// The first shell of the group, negative where this one lies against it. Each knows one before it, the first itself.
int gruppenersten_suchen(std::vector<int>& vorige, int schale) {
  const auto vor = [&](int s) -> int& { return vorige[std::abs(s)]; };
  int gegen = 1;
  while (std::abs(vor(schale)) != schale) {
    int& voriger = vor(schale);
    voriger = voriger < 0 ? -vor(voriger) : vor(voriger);  // halves the way for all who come after
    if (voriger < 0) gegen = -gegen;
    schale = std::abs(voriger);
  }
  return gegen * schale;
}

// By shell the first one of its group, negative where it lies against that.
std::vector<int> gruppen_bestimmen(const Schalennachbarn& nachbarn) {
  std::vector<int> vorige(nachbarn.size());
  std::iota(vorige.begin(), vorige.end(), 0);
  for (int s = 1; s < static_cast<int>(vorige.size()); ++s)
    for (const int n : nachbarn[s]) {
      if (n == 0) continue;
      const int a = gruppenersten_suchen(vorige, s), b = gruppenersten_suchen(vorige, std::abs(n));
      const int erster = std::min(std::abs(a), std::abs(b)), zweiter = std::max(std::abs(a), std::abs(b));
      if (erster != zweiter) vorige[zweiter] = (a < 0) ^ (b < 0) ^ (n < 0) ? -erster : erster;
    }
  std::vector<int> gruppen(vorige.size());
  for (int s = 1; s < static_cast<int>(vorige.size()); ++s) gruppen[s] = gruppenersten_suchen(vorige, s);
  return gruppen;
}

// Which of these shells to turn over, so that each group faces one way: the one that the larger part of its area wants.
// `verkehrt`: those that want to be turned over, all others want to stay.
std::vector<bool> umzudrehende_schalen(const std::vector<bool>& schalen, const std::vector<bool>& verkehrt) {
  constexpr double rundung = 1e-5;
  struct Wunsch {
    double bleiben = 0, drehen = 0;  // area, by what becomes of the first shell then
  };
  const std::vector<int> gruppen = gruppen_bestimmen(schalennachbarn_bestimmen(schalen));
  std::vector<Wunsch> wuensche(gruppen.size());
  for (int s = 1; s < static_cast<int>(gruppen.size()); ++s) {
    if (!schalen[s]) continue;
    auto& [bleiben, drehen] = wuensche[std::abs(gruppen[s])];
    (verkehrt[s] == (gruppen[s] < 0) ? bleiben : drehen) +=
        static_cast<double>(elementvolumen_bestimmen(elementtyp_lesen(s), elementknoten_lesen(s)));
  }
  std::vector<bool> umzudrehen(gruppen.size());
  for (int s = 1; s < static_cast<int>(gruppen.size()); ++s) {
    const int erste = std::abs(gruppen[s]);
    const auto [bleiben, drehen] = wuensche[erste];
    const bool gleich = std::abs(bleiben - drehen) <= rundung * (bleiben + drehen);
    umzudrehen[s] = (gruppen[s] < 0) != (gleich ? verkehrt[erste] : drehen > bleiben);
  }
  return umzudrehen;
}

}  // namespace

Schalennachbarn schalennachbarn_bestimmen(const std::vector<bool>& schalen) {
  const Knotenelemente tabelle = knotenelemente_mit_raendern();
  Schalennachbarn nachbarn(schalen.size());
  std::vector<int*> verzweigte;  // a part of an edge may have a third shell that the whole edge doesn't see
  for (std::size_t e = 1; e < schalen.size(); ++e) {
    const Elementgestalt& gestalt = elementgestalt(schalen[e] ? elementtyp_lesen(static_cast<int>(e)) : 0);
    const int* knoten = elementknoten_lesen(static_cast<int>(e));
    for (int i = 0; i < gestalt.seiten; ++i) {
      const int von = knoten[gestalt.seite[i].ecken[0]], nach = knoten[gestalt.seite[i].ecken[1]];
      const std::size_t bisher = verzweigte.size();
      int nachbar = 0;
      gemeinsame_besuchen(tabelle, von, nach, [&](int n) {
        const int kante = schalen[n] && n != static_cast<int>(e) ? kante_bestimmen(n, von, nach) : 0;
        if (kante == 0) return;
        nachbar = kante > 0 ? -n : n;
        verzweigte.push_back(&nachbarn[n][static_cast<std::size_t>(std::abs(kante)) - 1]);
      });
      if (verzweigte.size() > bisher + 1) continue;
      verzweigte.resize(bisher);
      nachbarn[e][i] = nachbar;
    }
  }
  for (int* nachbar : verzweigte) *nachbar = 0;
  return nachbarn;
}

std::vector<bool> gewendete_schalen(const Schalennachbarn& nachbarn) {
  const std::vector<int> gruppen = gruppen_bestimmen(nachbarn);
  std::vector<bool> gewendet(gruppen.size());
  std::transform(gruppen.begin(), gruppen.end(), gewendet.begin(), [](int erste) { return erste < 0; });
  return gewendet;
}

void flaechenorientierung_anpassen_elemente_markieren() {
  const std::vector<bool> keine(static_cast<std::size_t>(element_anzahl()) + 1);
  std::vector<bool> gewaehlte = keine, schalen = keine, gewaehlte_schalen = keine;
  for (int e = 1; e <= element_anzahl(); ++e) {
    gewaehlte[e] = element_markieren(e, 0) == GEWAEHLT;
    schalen[e] = ist_schale(elementtyp_lesen(e));
    gewaehlte_schalen[e] = gewaehlte[e] && schalen[e];
  }
  const std::vector<bool> umzudrehen = umzudrehende_schalen(gewaehlte_schalen, umzudrehende_schalen(schalen, keine));
  for (int e = 1; e <= element_anzahl(); ++e)
    if (gewaehlte[e]) element_markieren(e, BESUCHT | (umzudrehen[e] ? UMDREHEN : 0));
}

int elemente_ueber_flaechenwinkel_markieren(int element, int seite, bool seiten) {
  const int start = ersten_suchen(oberflaechen_anzahl(), [=](int i) {
    const int* flaeche = oberflaechen_lesen(i);
    return flaeche[0] == element && oberflaeche_ist_elementseite(flaeche) == seite;
  });
  if (!start) return 0;
  const std::vector<int> flaechen = flaechen_ueber_flaechenwinkel(start);
  for (const int i : flaechen) flaechenelement_markieren(oberflaechen_lesen(i), seiten);
  return static_cast<int>(flaechen.size());
}

int elemente_ueber_knotenschleife_markieren(int knoten, bool seiten) {
  knotenzug_bestimmen(2, 0, knoten);
  return knotenschleife_auswerten(seiten ? SCHLEIFE_ELEMENTSEITEN : SCHLEIFE_ELEMENTE);
}

}  // namespace korvex
