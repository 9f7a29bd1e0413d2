/*
 * Estimates, as a matrix B, how far forces at contact places open the gaps, so that good forces
 * can be guessed without a solve of the whole model. geschlossene_zerlegen() factorises B for the
 * closed places, and kraefte_schaetzen() solves with that factor. lernen() corrects B by what
 * solves have shown, but leaves the factor as it is: this counts from the next factorisation on.
 * All state is in the Halbraum that is handed over.
 */
#include "contactforces/halbraum.h"

#include <cblas.h>

#include <algorithm>
#include <cmath>
#include <utility>

#include "contactforces/wertevektor.h"
#include "model/matrizen.h"
#include "platform/faeden.h"

namespace korvex {

namespace {

// Two places at one point, both with a width of 2, get 1 / 2 = 0.5 beside 1.05 / 2 = 0.525 on the
// diagonal. Were these equal, so would be their rows, and B could not be factorised.
double halbraumwert(const Halbraum& h, std::size_t i, std::size_t k) {
  constexpr double eigenanteil = 1.05;  // above 1, since two places may coincide
  const Vektor r = h.ort[i] - h.ort[k];
  return (i == k ? eigenanteil : 1) / std::sqrt(punktprodukt(r, r) + h.weite[i] * h.weite[k]);
}

// Both lists go together, as each answer adds one vector to either. The scale stays, so B falls
// back to s H.
void vergessen(Halbraum& h) {
  h.weniger.clear();
  h.mehr.clear();
}

}  // namespace

void geschlossene_zerlegen(Halbraum& h, const std::vector<char>& zu) {
  constexpr std::size_t hoechstens = 5000, merkbar = 1000;
  constexpr long long stueck = 50;
  if (h.mehr.size() > merkbar) vergessen(h);
  h.stellen.clear();
  h.faktor.clear();
  for (std::size_t i = 0; i < zu.size(); ++i)
    if (zu[i]) h.stellen.push_back(i);
  const std::size_t n = h.stellen.size();
  if (n > hoechstens) return;
  h.faktor.resize(n * n);
  // Row i from the diagonal on is, read by columns, column i downwards: the lower half, to which
  // cblas_dsyrk adds below.
  parallel_schleife(0, static_cast<long long>(n) - 1, stueck, [&](long long von, long long bis) {
    for (auto i = static_cast<std::size_t>(von); i <= static_cast<std::size_t>(bis); ++i)
      for (std::size_t k = i; k < n; ++k)
        h.faktor[n * i + k] = (h.anteil > 0 ? h.anteil : 1) * halbraumwert(h, h.stellen[i], h.stellen[k]);
  });
  for (const auto& [vektoren, vorzeichen] : {std::pair(&h.mehr, 1.), std::pair(&h.weniger, -1.)}) {
    Werte spalten;
    for (const Werte& v : *vektoren)
      for (const std::size_t i : h.stellen) spalten.push_back(v[i]);
    const int zeilen = static_cast<int>(n), anzahl = static_cast<int>(vektoren->size());
    if (anzahl > 0 && n > 0)
      cblas_dsyrk(CblasColMajor, CblasLower, CblasNoTrans, zeilen, anzahl, vorzeichen, spalten.data(), zeilen, 1, h.faktor.data(),
                  zeilen);
  }
  if (cholesky_zerlegen(static_cast<int>(n), h.faktor.data())) return;
  h.faktor.clear();
  if (h.mehr.empty()) return;
  // Without learnt vectors the second try can't get here again, so the recursion ends after one.
  vergessen(h);  // rounding has spoilt it
  geschlossene_zerlegen(h, zu);
}

Werte kraefte_schaetzen(const Halbraum& h, const Werte& luft) {
  if (h.faktor.empty()) return luft;
  Werte x, kraft(luft.size());
  for (const std::size_t i : h.stellen) x.push_back(luft[i]);
  cholesky_einsetzen(static_cast<int>(x.size()), h.faktor.data(), x.data());
  // Open places keep a force of 0.
  for (std::size_t i = 0; i < x.size(); ++i) kraft[h.stellen[i]] = x[i];
  return kraft;
}

void lernen(Halbraum& h, const std::vector<Kontaktantwort>& antworten) {
  constexpr long long stueck = 50;
  if (antworten.empty()) return;
  std::vector<std::size_t> belastet;
  for (std::size_t i = 0; i < h.ort.size(); ++i)
    if (std::ranges::any_of(antworten, [i](const Kontaktantwort& a) { return a.kraft[i] != 0; })) belastet.push_back(i);
  Werte kraefte;
  for (const Kontaktantwort& a : antworten)
    for (const std::size_t i : belastet) kraefte.push_back(a.kraft[i]);
  std::vector<Werte> wege(antworten.size(), Werte(h.ort.size()));
  parallel_schleife(0, static_cast<long long>(h.ort.size()) - 1, stueck, [&](long long von, long long bis) {
    Werte zeile(belastet.size());
    for (auto i = static_cast<std::size_t>(von); i <= static_cast<std::size_t>(bis); ++i) {
      for (std::size_t k = 0; k < zeile.size(); ++k) zeile[k] = halbraumwert(h, i, belastet[k]);
      for (std::size_t a = 0; a < wege.size(); ++a)
        wege[a][i] = cblas_ddot(static_cast<int>(zeile.size()), zeile.data(), 1, &kraefte[a * zeile.size()], 1);
    }
  });
  // Set once and then kept, since each b that is stored below was made with this scale.
  if (h.anteil == 0) {  // the mean of logarithms: a strip that bends has both far stiffer and far softer ways to move
    double summe = 0;
    for (std::size_t a = 0; a < wege.size(); ++a)
      summe += std::log(produkt(antworten[a].kraft, antworten[a].oeffnung) / produkt(antworten[a].kraft, wege[a]));
    h.anteil = std::exp(summe / static_cast<double>(wege.size()));
  }
  // One after the other: b = B p has to contain the pairs that earlier answers have just added.
  // For a single place with B = 1, p = 2 and q = 6, b is 2, and 1 and 6 / sqrt(12) are stored. B
  // becomes 1 - 1 + 3 = 3, which gives 3 * 2 = 6 = q.
  for (std::size_t a = 0; a < wege.size(); ++a) {
    const auto& [p, q] = antworten[a];
    Werte b(p.size());
    addieren(b, h.anteil, wege[a]);
    for (std::size_t i = 0; i < h.mehr.size(); ++i) {
      addieren(b, -produkt(h.weniger[i], p), h.weniger[i]);
      addieren(b, produkt(h.mehr[i], p), h.mehr[i]);
    }
    const double bisher = produkt(p, b), richtig = produkt(p, q);
    // Roots are taken of both, and B has to stay positive for its factorisation.
    if (!(bisher > 0 && richtig > 0)) continue;
    addieren(h.weniger.emplace_back(p.size()), 1 / std::sqrt(bisher), b);
    addieren(h.mehr.emplace_back(p.size()), 1 / std::sqrt(richtig), q);
  }
}

}  // namespace korvex
