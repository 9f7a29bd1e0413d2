/*
 * Keeps a table of how far a unit force at one contact place opens the gap at another, and
 * estimates contact forces from it. Places become forces on free degrees of freedom,
 * stellen_dazunehmen adds their columns, and after a new search stellen_wiederfinden ties old
 * columns to the new indices. geschlossene_zerlegen has to run before kraefte_schaetzen, which
 * reads the `zu` and the factor it leaves behind. The table is symmetric, and its lower triangle
 * alone is read.
 */
#include "contactforces/kontaktwege.h"

#include <cblas.h>

#include <algorithm>
#include <cmath>
#include <iterator>
#include <map>
#include <numeric>
#include <set>
#include <utility>

#include "couplings/abhaengige.h"
#include "model/arbeitsfelder.h"
#include "model/kopplungssatz.h"
#include "model/matrizen.h"
#include "platform/arbeitsspeicher.h"

namespace korvex {

namespace {

using Werte = std::vector<double>;

// A search may change the indices, so columns are found again by name: two places of pair 4 in
// record 2 become {2, 4, 0} and {2, 4, 1}.
std::vector<Stellenname> stellen_benennen() {
  std::vector<Stellenname> namen;
  std::map<std::pair<int, int>, int> zahl;
  for (const Kontaktstelle& s : laufzustand.kontakt.stellen) namen.push_back({s.satz, s.paar, zahl[{s.satz, s.paar}]++});
  return namen;
}

// How much of a force has changed, by its square.
double unterschied(const Einzelkraft& a, const Einzelkraft& b) {
  // Relative to `a`: 1 against 0.8 on one degree of freedom gives 0.04. An empty `a` divides by
  // zero, and the result passes no test with <.
  std::map<int, double> anders;
  double ganze = 0, rest = 0;
  for (const auto& [d, wert] : a) anders[d] += wert, ganze += wert * wert;
  for (const auto& [d, wert] : b) anders[d] -= wert;
  for (const auto& [d, wert] : anders) rest += wert * wert;
  return rest / ganze;
}

// It takes no part any more.
void spalte_leeren(Kontaktwege& w, std::size_t i) {
  // In the lower triangle row i lies in the columns before i, hence min and max.
  for (std::size_t k = 0; k < w.stellen.size(); ++k) w.spalte(std::min(i, k))[std::max(i, k)] = 0;
}

// More places may touch than the bodies have ways to give way. So each gives way a little by itself in the factor.
constexpr double weicher = 0.01;

// A place that no force opens gives way by less than this share of what its nodes do.
constexpr double starr = 1e-6;

}  // namespace

std::vector<Einzelkraft> einzelkraefte_bestimmen(const std::vector<std::size_t>& stellen) {
  Werte frei(vektorlaenge(), 1.);
  feste_entlasten(frei.data());
  std::vector<int> kopplung(vektorlaenge());
  for (int i = 1; i <= kopplungs_anzahl(); ++i) kopplung[termfreiheitsgrad(kopplungen_lesen(i)[2])] = i;
  std::vector<Einzelkraft> kraefte;
  for (const std::size_t s : stellen) {
    std::map<int, double> f;
    std::set<int> abhaengige;
    const auto belasten = [&](int d, double wert) {
      f[d] += wert;
      if (kopplung[d]) abhaengige.insert(kopplung[d]);
    };
    for (const auto& [d, wert] : laufzustand.kontakt.stellen[s].richtung) belasten(d, wert);
    // A term may depend on others itself, so its coupling queues up again. A force of 2 with two
    // shares of 0.5 moves on as 1 and 1. Couplings must not lead in a circle.
    while (!abhaengige.empty()) {
      const int* k = kopplungen_lesen(abhaengige.extract(abhaengige.begin()).value());
      const double kraft = std::exchange(f[termfreiheitsgrad(k[2])], 0.);
      if (kraft == 0) continue;
      for (const Kopplungsterm& t : kopplungsterme(k)) belasten(t.freiheitsgrad(), t.anteil() * kraft);
    }
    // A place that pushes on fixed nodes alone keeps an empty entry, so the results stay in the
    // order of `stellen`.
    Einzelkraft& kraft = kraefte.emplace_back();
    for (const auto& [d, wert] : f)
      if (frei[d] != 0 && wert != 0) kraft.emplace_back(d, wert);
  }
  return kraefte;
}

std::vector<char> starre_bestimmen(const std::vector<Einzelkraft>& kraefte, const Werte& nachgiebigkeit,
                                   const Werte& der_unbekannten) {
  std::vector<char> starre;
  for (const Einzelkraft& kraft : kraefte) {
    double weg = 0;
    for (const auto& [d, wert] : kraft) weg += wert * wert * der_unbekannten[d];
    // Here `nachgiebigkeit` goes by position in `kraefte`, but in stellen_dazunehmen by place.
    starre.push_back(weg <= starr * nachgiebigkeit[starre.size()]);
  }
  return starre;
}

std::size_t hoechste_wegezahl() {
  constexpr double quadrate = 3, anteil = 0.25;  // squares of C that fit into this share of what is free
  const auto frei = static_cast<double>(freier_arbeitsspeicher());
  // With 2.4e9 bytes free, 0.25 * 2.4e9 / 3 / 8 = 2.5e7 numbers fit, a square of 5000 places.
  return std::min({viele_stellen, laufzustand.kontakt.stellen.size(),
                   static_cast<std::size_t>(std::sqrt(anteil * frei / quadrate / sizeof(double)))});
}

bool stellen_dazunehmen(Kontaktwege& w, const std::vector<std::size_t>& stellen, const Werte& nachgiebigkeit) {
  const std::size_t alte = w.stellen.size(), n = alte + stellen.size();
  if (n > w.hoechstens) return false;
  if (stellen.empty()) return true;
  std::ranges::move(einzelkraefte_bestimmen(stellen), std::back_inserter(w.kraefte));
  ldlt_wege_bestimmen(w.kraefte, w.gruppen, w.wege.holen(w.hoechstens * w.hoechstens), w.hoechstens);
  // Columns follow the groups, not the request: with 3 old ones, places {7, 9} and a group {4, 3},
  // column 3 belongs to place 9.
  for (const Kraftgruppe& g : w.gruppen)
    for (const std::size_t k : g.kraefte)
      if (k >= alte) w.stellen.push_back(stellen[k - alte]), w.eigene.push_back(nachgiebigkeit[w.stellen.back()]);
  const std::vector<Stellenname> namen = stellen_benennen();
  for (std::size_t i = alte; i < n; ++i) w.namen.push_back(namen[w.stellen[i]]);
  // Negated so that a NaN on the diagonal empties the column, too.
  for (std::size_t i = 0; i < n; ++i)
    if (!(w.spalte(i)[i] > starr * w.eigene[i])) spalte_leeren(w, i);
  return true;
}

bool stellen_wiederfinden(Kontaktwege& w) {
  constexpr double kaum = 0.01;
  constexpr std::size_t wenige = 500, mehrfach = 4;  // a load that wanders would leave more and more open places behind
  std::map<Stellenname, std::size_t> jetzige;
  for (const Stellenname& name : stellen_benennen()) jetzige.emplace(name, jetzige.size());
  std::vector<std::size_t> spalten, stellen, kraft;
  for (const Kraftgruppe& g : w.gruppen) kraft.insert(kraft.end(), g.kraefte.begin(), g.kraefte.end());
  for (std::size_t i = 0; i < w.stellen.size(); ++i) {
    const auto jetzt = jetzige.find(w.namen[i]);
    // Each column loses its index here and gets it back below if its force is nearly the same. One
    // given up earlier stays so, even when its name is back.
    const bool da = std::exchange(w.stellen[i], keine_stelle) != keine_stelle && jetzt != jetzige.end();
    if (da) spalten.push_back(i), stellen.push_back(jetzt->second);
  }
  const std::vector<Einzelkraft> jetzige_kraefte = einzelkraefte_bestimmen(stellen);
  for (std::size_t i = 0; i < spalten.size(); ++i)
    if (unterschied(w.kraefte[kraft[spalten[i]]], jetzige_kraefte[i]) < kaum) w.stellen[spalten[i]] = stellen[i];
  std::size_t vergessene = 0, geschlossene = 0;
  for (std::size_t i = 0; i < w.stellen.size(); ++i) {
    if (w.stellen[i] == keine_stelle)
      spalte_leeren(w, i), ++vergessene;
    else if (laufzustand.kontakt.stellen[w.stellen[i]].kraft > 0)
      ++geschlossene;
  }
  w.von_frueher = true;
  // Old columns may stand for other places now, so the next factor must start afresh.
  w.zu.clear();
  w.zerlegte.clear();
  // False means the table isn't worth keeping: half of it is forgotten, or it has outgrown the
  // closed places, as 1000 columns do with 100 closed (500 + 4 * 100 = 900).
  return 2 * vergessene < w.stellen.size() && w.stellen.size() <= wenige + mehrfach * geschlossene;
}

Werte oeffnung_unter_kraft(const Kontaktwege& w, const Werte& kraft) {
  const int n = static_cast<int>(kraft.size());
  Werte weg(kraft.size());
  cblas_dsymv(CblasColMajor, CblasLower, n, 1, w.spalte(0), static_cast<int>(w.hoechstens), kraft.data(), 1, 0, weg.data(), 1);
  return weg;
}

bool geschlossene_zerlegen(Kontaktwege& w, const std::vector<char>& zu) {
  constexpr std::size_t merkbar = 300;  // so many times fewer others aren't
  if (w.zu == zu) return false;
  w.zu = zu;
  std::vector<std::size_t> stellen;
  for (std::size_t i = 0; i < zu.size(); ++i)
    if (zu[i]) stellen.push_back(i);
  std::vector<std::size_t> andere;
  std::ranges::set_symmetric_difference(stellen, w.zerlegte, std::back_inserter(andere));
  // With 900 closed places up to 3 changes keep the old factor. kraefte_schaetzen makes up for
  // them by `zu`, which is already the new one.
  if (merkbar * andere.size() <= stellen.size()) return false;
  const std::size_t n = stellen.size();
  double* faktor = w.faktor.holen(n * n);
  for (std::size_t i = 0; i < n; ++i) {
    for (std::size_t k = i; k < n; ++k) faktor[n * i + k] = w.spalte(stellen[i])[stellen[k]];
    faktor[(n + 1) * i] += weicher * w.eigene[stellen[i]];
  }
  // Without a factor each closed place is estimated by itself, from its diagonal.
  if (!cholesky_zerlegen(static_cast<int>(n), faktor)) stellen.clear();
  w.zerlegte = std::move(stellen);
  return true;
}

// Who is open gets no force, and who is new counts for itself.
Werte kraefte_schaetzen(const Kontaktwege& w, const Werte& luft) {
  const std::size_t n = w.zerlegte.size();
  Werte kraft(luft.size()), x;
  // This value stays for closed places outside the factor; the last loop overwrites the others. A
  // gap of 0.01 with diagonal 0.099 and own way 0.1 gives 0.01 / (0.099 + 0.001) = 0.1.
  for (std::size_t i = 0; i < luft.size(); ++i)
    if (w.zu[i]) kraft[i] = luft[i] / (w.spalte(i)[i] + weicher * w.eigene[i]);
  for (const std::size_t i : w.zerlegte) x.push_back(w.zu[i] ? luft[i] : 0);
  if (n > 0) cholesky_einsetzen(static_cast<int>(n), w.faktor.werte.get(), x.data());
  for (std::size_t i = 0; i < n; ++i) kraft[w.zerlegte[i]] = w.zu[w.zerlegte[i]] ? x[i] : 0;
  return kraft;
}

}  // namespace korvex
