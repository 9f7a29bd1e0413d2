#include "solver/faktorschaetzung.h"

namespace korvex {

namespace {

constexpr int schnitte = 7;                  // the pieces below cost next to nothing
constexpr unsigned erstes = 1u << schnitte;  // of the last pieces
constexpr int klumpen_je_stueck_mindestens = 4;

// Each node that is still free, with whoever is free around it. Where they lie says nothing: thin fins have flat elements.
Teilefolge klumpen_bilden(const Knotengraf& graf) {
  Teilefolge t{{}, {{1}, {}}};
  std::vector<char> vergeben(graf.knoten + 1);
  const auto aufnehmen = [&](int k) {
    if (!vergeben[k]) vergeben[k] = 1, t.folge.push_back(k);
  };
  for (int i = 1; i <= graf.knoten; ++i) {
    if (vergeben[i]) continue;
    aufnehmen(i);
    for (int e = graf.zeiger[i]; e < graf.zeiger[i + 1]; ++e) aufnehmen(graf.feld[e]);
    t.teile.anfang.push_back(static_cast<int>(t.folge.size()) + 1);
  }
  return t;
}

// Every node, from 1, in its last piece.
std::vector<unsigned> stuecke_bestimmen(const Knotengraf& graf, const Teilefolge& f) {
  const std::vector<int> stueck = mehrfach_halbieren(teile_verbinden(graf, f), schnitte);
  std::vector<unsigned> platz(graf.knoten + 1);
  for (int t = 0; t < f.teile.anzahl(); ++t)
    for (int i = f.teile.anfang[t]; i < f.teile.anfang[t + 1]; ++i)
      platz[f.folge[i - 1]] = erstes + static_cast<unsigned>(stueck[t]);
  return platz;
}

// Cuts all pieces that are `hoehe` cuts above the last ones: nodes along the cuts get these as their place.
struct Schnitt {
  const Knotengraf& graf;
  std::vector<unsigned>& platz;
  int hoehe;
  std::vector<int> knoten = {};       // along the cuts
  std::vector<unsigned> heimat = {};  // where they came from

  unsigned haelfte(unsigned stueck) const { return stueck >> (hoehe - 1); }

  // Neighbours in the half that a node lies in, or comes from, and in the other one; and the last one of each.
  struct Nachbarschaft {
    int hier = 0, dort = 0, einer_hier = 0, einer_dort = 0;
  };
  Nachbarschaft nachbarschaft(int i, unsigned eigene) const {
    Nachbarschaft n;
    for (int e = graf.zeiger[i]; e < graf.zeiger[i + 1]; ++e) {
      const int k = graf.feld[e];
      if (platz[k] < erstes) continue;
      if (haelfte(platz[k]) == eigene) ++n.hier, n.einer_hier = k;
      if (haelfte(platz[k]) == (eigene ^ 1)) ++n.dort, n.einer_dort = k;
    }
    return n;
  }
  void aufnehmen(int i) {
    knoten.push_back(i);
    heimat.push_back(platz[i]);
    platz[i] >>= hoehe;
  }

  // Of both halves the one with fewer nodes at the other one gives these.
  void legen() {
    std::vector<int> rand, anzahl(2 * erstes);
    for (int i = 1; i <= graf.knoten; ++i)
      if (platz[i] >= erstes && nachbarschaft(i, haelfte(platz[i])).dort > 0) rand.push_back(i), ++anzahl[haelfte(platz[i])];
    for (const int i : rand) {
      const unsigned h = haelfte(platz[i]);
      if (anzahl[h] < anzahl[h ^ 1] || (anzahl[h] == anzahl[h ^ 1] && h % 2 == 0)) aufnehmen(i);
    }
  }

  // The cut follows the lumps, so it is rough. Who touches one half alone goes there; who has a single neighbour in his own half
  // leaves the cut to that one. false: nobody has moved.
  bool glaetten() {
    bool bewegt = false;
    for (std::size_t j = 0; j < knoten.size(); ++j) {
      const int i = knoten[j];
      if (platz[i] != heimat[j] >> hoehe) continue;  // has left it
      const Nachbarschaft n = nachbarschaft(i, haelfte(heimat[j]));
      if (n.hier > 1 && n.dort > 0) continue;
      platz[i] = n.dort > 0 ? platz[n.einer_dort] : heimat[j];
      if (n.hier == 1 && n.dort > 0) aufnehmen(n.einer_hier);
      bewegt = true;
    }
    return bewegt;
  }
};

}  // namespace

double faktoraufwand_schaetzen(const Knotengraf& graf) {
  constexpr int durchgaenge = 8;
  constexpr double zu_teuer = 1.5;  // rough cuts beside good ones: 0.7 to 2.5 times. Too low costs less than too high
  const Teilefolge klumpen = klumpen_bilden(graf);
  if (klumpen.teile.anzahl() < klumpen_je_stueck_mindestens * static_cast<int>(erstes)) return 0;
  std::vector<unsigned> platz = stuecke_bestimmen(graf, klumpen);
  for (int hoehe = schnitte; hoehe > 0; --hoehe) {
    Schnitt schnitt{graf, platz, hoehe};
    schnitt.legen();
    for (int i = 0; i < durchgaenge && schnitt.glaetten(); ++i) {
    }
  }
  std::vector<double> spalten(2 * erstes), rest(2 * erstes);
  std::vector<int> gesehen(2 * erstes);
  for (int i = 1; i <= graf.knoten; ++i) {
    spalten[platz[i]] += graf.breite(i);
    for (int e = graf.zeiger[i]; e < graf.zeiger[i + 1]; ++e)
      for (unsigned p = platz[graf.feld[e]]; p > platz[i] && gesehen[p] != i; p /= 2) gesehen[p] = i, rest[p] += graf.breite(i);
  }
  double aufwand = 0;
  for (unsigned p = 1; p < erstes; ++p) aufwand += frontaufwand(spalten[p], spalten[p] + rest[p]);
  return aufwand / zu_teuer;
}

}  // namespace korvex
