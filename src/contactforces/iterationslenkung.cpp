#include "contactforces/iterationslenkung.h"

#include <algorithm>
#include <cmath>
#include <vector>

#include "contactforces/iterationsgruppen.h"
#include "mesh/seiten.h"
#include "model/arbeitsfelder.h"
#include "model/einstellungen.h"
#include "model/laufzustand.h"

namespace korvex {

namespace {

// How this iteration goes on from the last one: 1 as far again, -1 all the way back.
struct Fortgang {
  double weit = 0;                 // the longest way
  double laenger = 0, weiter = 0;  // the lengths of both ways, and how much of it lies along the last one
  double bisher = 0;               // the length of the last one
  double nach_zweien = 0;          // its length by that of the one before the last

  bool kehrt_um() const { return weiter < -0.9 * laenger; }
};
Fortgang fortgang_bestimmen(const Iterationsgruppe& g, const double* x) {
  Werte weg, letzter;
  for (const int d : g.freiheitsgrade) weg.push_back(x[d]), letzter.push_back(laufzustand.kontakt.schwung.weg[d]);
  const double weit = groesster_betrag(weg), lang = norm(weg), bisher = iteration_lesen() > 2 ? norm(letzter) : 0;
  if (bisher == 0) return {.weit = weit};
  return {weit, lang / bisher, produkt(weg, letzter) / (bisher * bisher), bisher, lang / g.vorletzter};
}

// Short ways and long ones may take turns: what shrinks fast enough over two iterations ends by itself, and its leans push aside
// as they do under NONLINEAR STRAIN. A block on a table that tilts slides to and fro before it rests, and its spring needs the
// push: what swings gives up only where it still goes far.
bool neigung_aufgeben(Iterationsgruppe& g, const Fortgang& f, double* x) {
  constexpr double kaum_kuerzer = 0.3, merklich = 1e-4, weit = 0.03;
  constexpr double endet = 0.6;  // thirty iterations leave less than a thousandth
  Kontaktzustand& k = laufzustand.kontakt;
  if (f.nach_zweien <= endet || (f.weiter <= kaum_kuerzer && f.laenger <= 1)) return false;
  if (std::ranges::all_of(g.knoten, [&](int i) { return k.neigung_ruht[i]; })) return false;
  double verschoben = 0;
  for (const int i : g.knoten)
    if (strukturknoten(i)) verschoben = std::max(verschoben, laenge(verschiebung(i)));
  if (f.weit <= (g.schwingt ? weit : merklich) * verschoben) return false;
  for (const int i : g.knoten) k.neigung_ruht[i] = 1;
  for (const int d : g.freiheitsgrade) {
    x[d] = -k.erste_iteration.seither[d], k.schwung.weg[d] = 0;
    k.kraefte[d] = k.erste_iteration.kraefte[d], k.halt[d] = k.erste_iteration.halt[d];
  }
  g.anteil = 0, g.schwingt = false, g.vorletzter = 0;
  return true;
}

void schwung_bremsen(Iterationsgruppe& g, const Fortgang& f, double* x, const Werte& kraefte, const Werte& halt) {
  constexpr double waechst = 2, kuerzester = 0.1;
  Kontaktzustand& k = laufzustand.kontakt;
  g.schwingt |= f.kehrt_um() && f.laenger < waechst;
  g.anteil = g.schwingt && f.weiter < 1 ? std::clamp(g.anteil / (1 - f.weiter), kuerzester, 1.) : 1;
  g.vorletzter = f.bisher;
  for (const int d : g.freiheitsgrade) {
    k.schwung.weg[d] = x[d];
    if (g.anteil == 1) continue;
    x[d] *= g.anteil;
    k.kraefte[d] = std::lerp(kraefte[d], k.kraefte[d], g.anteil), k.halt[d] = std::lerp(halt[d], k.halt[d], g.anteil);
  }
}

}  // namespace

bool iteration_lenken(double* x, const Werte& kraefte, const Werte& halt) {
  Kontaktzustand& k = laufzustand.kontakt;
  const bool erste = iteration_lesen() == 1;
  if (erste) k.gruppen = iterationsgruppen_bilden(x), k.schwung.weg.assign(vektorlaenge(), 0.);
  k.neigung_ruht.resize(static_cast<std::size_t>(knoten_anzahl()) + 1);
  k.schwung.anteil = 1;
  bool zurueck = false;
  for (Iterationsgruppe& g : k.gruppen) {
    const Fortgang f = fortgang_bestimmen(g, x);
    if (neigung_aufgeben(g, f, x))
      zurueck = true;
    else
      schwung_bremsen(g, f, x, kraefte, halt);
    k.schwung.anteil = std::min(k.schwung.anteil, g.anteil);
  }
  if (erste)
    k.erste_iteration = {k.kraefte, k.halt, Werte(vektorlaenge())};
  else
    for (std::size_t d = 1; d < vektorlaenge(); ++d) k.erste_iteration.seither[d] += x[d];
  return zurueck;
}

}  // namespace korvex
