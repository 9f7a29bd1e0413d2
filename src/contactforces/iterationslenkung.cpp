#include "contactforces/iterationslenkung.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "model/arbeitsfelder.h"
#include "model/einstellungen.h"
#include "model/laufzustand.h"

namespace korvex {

namespace {

// How this iteration goes on from the last one: 1 as far again, -1 all the way back.
struct Fortgang {
  double laenger = 0, weiter = 0;  // the lengths of both ways, and how much of it lies along the last one

  bool kehrt_um() const { return weiter < -0.9 * laenger; }
};
Fortgang fortgang_bestimmen(const Werte& weg) {
  const Werte& letzter = laufzustand.kontakt.schwung.weg;
  const double bisher = iteration_lesen() > 2 && !letzter.empty() ? norm(letzter) : 0;
  return bisher > 0 ? Fortgang{norm(weg) / bisher, produkt(weg, letzter) / (bisher * bisher)} : Fortgang();
}

// A block on a table that tilts slides to and fro before it rests, and its spring needs the push: what swings gives up only where
// it still goes far.
bool neigung_aufgeben(double* x, const Werte& weg, const Fortgang& f) {
  constexpr double kaum_kuerzer = 0.3, merklich = 1e-4, weit = 0.03;
  Kontaktzustand& k = laufzustand.kontakt;
  const bool schleicht = f.weiter > kaum_kuerzer || f.laenger > 1;
  if (k.neigung_ruht || !schleicht || groesster_betrag(weg) <= (k.schwung.schwingt ? weit : merklich) * groesste_verschiebung())
    return false;
  for (std::size_t d = 1; d < weg.size(); ++d) x[d] = -k.erste_iteration.seither[d];
  k.kraefte = std::move(k.erste_iteration.kraefte), k.halt = std::move(k.erste_iteration.halt);
  k.neigung_ruht = true;
  k.erste_iteration = {}, k.schwung = {.anteil = 0};
  return true;
}

void schwung_bremsen(double* x, const Werte& weg, const Fortgang& f, const Werte& kraefte, const Werte& halt) {
  constexpr double schrumpft = 0.5, waechst = 2, kuerzester = 0.1;
  Kontaktzustand& k = laufzustand.kontakt;
  auto& [letzter, anteil, schwingt] = k.schwung;
  schwingt |= f.kehrt_um() && f.laenger > schrumpft && f.laenger < waechst;
  anteil = schwingt && f.weiter < 1 ? std::clamp(anteil / (1 - f.weiter), kuerzester, 1.) : 1;
  letzter = weg;
  if (anteil == 1) return;
  for (std::size_t d = 1; d < weg.size(); ++d) x[d] *= anteil;
  k.kraefte = summe(kraefte, anteil, summe(k.kraefte, -1, kraefte));
  k.halt = summe(halt, anteil, summe(k.halt, -1, halt));
}

}  // namespace

bool iteration_lenken(double* x, const Werte& kraefte, const Werte& halt) {
  Kontaktzustand& k = laufzustand.kontakt;
  if (iteration_lesen() == 1) k.schwung = {};
  Werte weg(x, x + vektorlaenge());
  weg[0] = 0;
  const Fortgang f = fortgang_bestimmen(weg);
  if (neigung_aufgeben(x, weg, f)) return true;
  schwung_bremsen(x, weg, f, kraefte, halt);
  if (k.neigung_ruht) return false;
  if (iteration_lesen() == 1)
    k.erste_iteration = {k.kraefte, k.halt, Werte(weg.size())};
  else
    for (std::size_t d = 1; d < weg.size(); ++d) k.erste_iteration.seither[d] += x[d];
  return false;
}

}  // namespace korvex
