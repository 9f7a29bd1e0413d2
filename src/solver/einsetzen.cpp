// Forward and backward substitution, front by front. The right-hand sides stand side by side, a row per row of the matrix,
// in the order of elimination: what belongs to one front lies together.
#include <cblas.h>

#include <algorithm>
#include <atomic>
#include <cmath>

#include "platform/faeden.h"
#include "solver/zerlegung.h"

namespace korvex {

namespace {

constexpr int spalten_maximal = 48;  // right-hand sides at a time: enough for the products to run at full speed

// Y -= A X or Y -= A' X with A column-major and n values per row of X and Y.
void produkt_abziehen(bool transponiert, int zeilen, int spalten, const double* a, int schritt, const double* x, double* y,
                      int n) {
  if (zeilen == 0 || spalten == 0) return;
  if (n == 1)
    cblas_dgemv(CblasColMajor, transponiert ? CblasTrans : CblasNoTrans, zeilen, spalten, -1, a, schritt, x, 1, 1, y, 1);
  else
    cblas_dgemm(CblasColMajor, CblasNoTrans, transponiert ? CblasNoTrans : CblasTrans, n, transponiert ? spalten : zeilen,
                transponiert ? zeilen : spalten, -1, x, n, a, schritt, 1, y, n);
}

// X := inv(L) X or inv(L') X
void dreieck(bool transponiert, int zeilen, const double* l, int schritt, double* x, int n) {
  if (n == 1)
    cblas_dtrsv(CblasColMajor, CblasLower, transponiert ? CblasTrans : CblasNoTrans, CblasNonUnit, zeilen, l, schritt, x, 1);
  else
    cblas_dtrsm(CblasColMajor, CblasRight, CblasLower, transponiert ? CblasNoTrans : CblasTrans, CblasNonUnit, n, zeilen, 1, l,
                schritt, x, n);
}

// One front in the solve: its own rows of the solution, and those below gathered in `unten`.
struct Frontloesung {
  const Front* front;
  Kacheln eigene, untere;
  const double* faktor;
  double *x, *unten;
  int n;

  int kacheln() const { return eigene.anzahl + untere.anzahl; }
  int schritt(int spalte) const { return front->hoehe - eigene.anfang(spalte); }
  const double* block(int zeile, int spalte) const {
    return faktor + spaltenanfang(eigene, front->hoehe, spalte) + (zeile - eigene.anfang(spalte));
  }
};

// Row tile i takes the finished tiles above it; `bereit(k)` returns when tile k is finished.
template <class Warten>
void kachel_vorwaerts(const Frontloesung& f, int i, Warten bereit) {
  const bool eigen = i < f.eigene.anzahl;
  const Kacheln& k = eigen ? f.eigene : f.untere;
  const int nummer = eigen ? i : i - f.eigene.anzahl, zeile = k.anfang(nummer);
  double* ziel = (eigen ? f.x : f.unten) + static_cast<long long>(zeile) * f.n;
  for (int j = 0; j < std::min(i, f.eigene.anzahl); ++j) {
    bereit(j);
    const double* a = f.block(eigen ? zeile : f.eigene.laenge + zeile, j);
    const double* x = f.x + static_cast<long long>(f.eigene.anfang(j)) * f.n;
    produkt_abziehen(false, k.groesse(nummer), f.eigene.groesse(j), a, f.schritt(j), x, ziel, f.n);
  }
  if (eigen) dreieck(false, k.groesse(nummer), f.block(zeile, i), f.schritt(i), ziel, f.n);
}

// Block column j takes everything below it, from the bottom up.
template <class Warten>
void kachel_rueckwaerts(const Frontloesung& f, int j, Warten bereit) {
  const int spalten = f.eigene.groesse(j), spalte = f.eigene.anfang(j);
  double* ziel = f.x + static_cast<long long>(spalte) * f.n;
  const int schritt = f.schritt(j);
  produkt_abziehen(true, f.untere.laenge, spalten, f.block(f.eigene.laenge, j), schritt, f.unten, ziel, f.n);
  for (int i = f.eigene.anzahl - 1; i > j; --i) {
    bereit(i);
    const int zeile = f.eigene.anfang(i);
    const double* x = f.x + static_cast<long long>(zeile) * f.n;
    produkt_abziehen(true, f.eigene.groesse(i), spalten, f.block(zeile, j), schritt, x, ziel, f.n);
  }
  dreieck(true, spalten, f.block(spalte, j), schritt, ziel, f.n);
}

// The factor of some consecutive fronts: where it stands, or read from the file into memory of the arena.
struct Faktorstueck {
  Zerlegung& z;
  long long anfang, laenge;
  double* werte;
  bool gelesen = true;

  Faktorstueck(Zerlegung& z, int von, int bis)
      : z(z), anfang(z.baum.fronten[von].faktor), laenge(z.baum.fronten[bis].faktor - anfang) {
    werte = z.ausgelagert ? z.reste.holen(laenge) : reinterpret_cast<double*>(z.faktor.anfang) + anfang;
    if (z.ausgelagert) gelesen = hilfsdatei_lesen(z.datei, 8 * anfang, werte, 8 * laenge);
  }
  ~Faktorstueck() {
    if (z.ausgelagert) z.reste.zurueckgeben(werte, laenge);
  }
  Faktorstueck(const Faktorstueck&) = delete;
  Faktorstueck& operator=(const Faktorstueck&) = delete;

  const double* ab(int front) const { return werte + (z.baum.fronten[front].faktor - anfang); }
};

struct Loesung {
  Zerlegung& z;
  const std::vector<char>& gewaehlt;         // by front; empty: all
  int n;                                     // right-hand sides
  std::vector<double> x;                     // row * n
  std::vector<std::vector<double>> beitrag;  // what each subtree subtracts from the rows above it
  std::atomic<bool> fehler{false};

  Loesung(Zerlegung& z, const std::vector<char>& gewaehlt, int n)
      : z(z), gewaehlt(gewaehlt), n(n), x(z.freiheitsgrad.size() * n), beitrag(z.teilbaeume.size()) {}

  bool dabei(int front) const { return gewaehlt.empty() || gewaehlt[front]; }  // then all above it are as well
  template <class F>
  void zeilen_besuchen(F f) const {
    for (int i = 0; i < z.baum.anzahl(); ++i) {
      if (!dabei(i)) continue;
      const std::size_t erste = z.baum.stelle[z.baum.fronten[i].anfang];
      for (std::size_t r = erste; r < erste + z.baum.fronten[i].spalten; ++r) f(r);
    }
  }

  double* zeile(int platz) { return x.data() + static_cast<long long>(z.baum.stelle[platz]) * n; }

  Frontloesung front(int nummer, const Faktorstueck& faktor, std::vector<double>& unten) {
    if (!faktor.gelesen) fehler = true;
    const Front& f = z.baum.fronten[nummer];
    unten.assign(static_cast<std::size_t>(f.rest()) * n, 0.);
    return {&f, Kacheln(f.spalten), Kacheln(f.rest()), faktor.ab(nummer), zeile(f.anfang), unten.data(), n};
  }

  // Calls f(values of the solution, values in `unten`, count) for each node below a front.
  template <class F>
  void untere_zeilen(int nummer, double* unten, F f) {
    for (const int platz : z.baum.reihen_von(nummer)) {
      const int werte = z.baum.breite(platz) * n;
      f(platz, unten, werte);
      unten += werte;
    }
  }
  static void addieren(double* ziel, const double* quelle, int werte) {
    for (int i = 0; i < werte; ++i) ziel[i] += quelle[i];
  }

  void teilbaum_vorwaerts(int t) {
    const Teilbaum& baum = z.teilbaeume[t];
    if (!dabei(baum.wurzel)) return;
    const int ende = z.baum.fronten[baum.wurzel].ende;
    const Faktorstueck faktor(z, baum.von, baum.wurzel + 1);
    beitrag[t].assign(static_cast<std::size_t>(z.baum.fronten[baum.wurzel].rest()) * n, 0.);
    std::vector<int> oben;  // places above the subtree, and where they stand in the contribution
    std::vector<long long> stelle = {0};
    untere_zeilen(baum.wurzel, beitrag[t].data(), [&](int platz, double*, int w) {
      oben.push_back(platz);
      stelle.push_back(stelle.back() + w);
    });
    std::vector<double> unten;
    for (int i = baum.von; i <= baum.wurzel; ++i) {
      if (!dabei(i)) continue;
      const Frontloesung f = front(i, faktor, unten);
      for (int k = 0; k < f.kacheln(); ++k) kachel_vorwaerts(f, k, [](int) {});
      std::ptrdiff_t o = 0;
      untere_zeilen(i, f.unten, [&](int platz, double* w, int anzahl) {
        if (platz < ende) return addieren(zeile(platz), w, anzahl);
        if (oben[o] != platz) o = std::lower_bound(oben.begin() + o, oben.end(), platz) - oben.begin();
        addieren(beitrag[t].data() + stelle[o++], w, anzahl);
      });
    }
  }

  void teilbaum_rueckwaerts(int t) {
    const Teilbaum& baum = z.teilbaeume[t];
    if (!dabei(baum.wurzel)) return;
    const Faktorstueck faktor(z, baum.von, baum.wurzel + 1);
    std::vector<double> unten;
    for (int i = baum.wurzel; i >= baum.von; --i) {
      if (!dabei(i)) continue;
      const Frontloesung f = front(i, faktor, unten);
      untere_zeilen(i, f.unten, [&](int platz, double* w, int anzahl) { std::copy_n(zeile(platz), anzahl, w); });
      for (int j = f.eigene.anzahl - 1; j >= 0; --j) kachel_rueckwaerts(f, j, [](int) {});
    }
  }

  // The tiles of one front on all threads; each waits for those that began before it.
  template <class F>
  void kacheln_gemeinsam(int anzahl, F rechnen) {
    std::vector<std::atomic<int>> fertig(anzahl);
    parallel_aufgaben(anzahl, [&](int i, int) {
      rechnen(i, [&](int k) { fertig[k].wait(0, std::memory_order_acquire); });
      fertig[i].store(1, std::memory_order_release);
      fertig[i].notify_all();
    });
  }

  void obere_vorwaerts() {
    for (std::size_t t = 0; t < beitrag.size(); ++t) {
      if (!dabei(z.teilbaeume[t].wurzel)) continue;
      untere_zeilen(z.teilbaeume[t].wurzel, beitrag[t].data(),
                    [&](int platz, double* w, int anzahl) { addieren(zeile(platz), w, anzahl); });
      beitrag[t] = {};
    }
    std::vector<double> unten;
    for (const int i : z.obere) {
      if (!dabei(i)) continue;
      const Faktorstueck faktor(z, i, i + 1);
      const Frontloesung f = front(i, faktor, unten);
      kacheln_gemeinsam(f.kacheln(), [&](int k, auto warten) { kachel_vorwaerts(f, k, warten); });
      untere_zeilen(i, f.unten, [&](int platz, double* w, int anzahl) { addieren(zeile(platz), w, anzahl); });
    }
  }

  void obere_rueckwaerts() {
    std::vector<double> unten;
    for (auto i = z.obere.rbegin(); i != z.obere.rend(); ++i) {
      if (!dabei(*i)) continue;
      const Faktorstueck faktor(z, *i, *i + 1);
      const Frontloesung f = front(*i, faktor, unten);
      untere_zeilen(*i, f.unten, [&](int platz, double* w, int anzahl) { std::copy_n(zeile(platz), anzahl, w); });
      const int letzte = f.eigene.anzahl - 1;
      kacheln_gemeinsam(letzte + 1, [&](int k, auto warten) {
        kachel_rueckwaerts(f, letzte - k, [&](int fertige) { warten(letzte - fertige); });
      });
    }
  }

  // The pivot of the factorisation is in the triangles; what the caller has put in its place counts instead.
  void durch_pivots_teilen(const double* pivots) {
    zeilen_besuchen([&](std::size_t r) {
      const double d = pivots[z.freiheitsgrad[r]], eigener = std::abs(z.pivots[r]);
      const double faktor = std::abs(d) > kleinster_pivot ? eigener / d : eigener;
      for (int i = 0; i < n; ++i) x[r * n + i] *= faktor;
    });
  }
};

}  // namespace

std::vector<char> fronten_waehlen(const Zerlegung& z, const std::vector<char>& knoten) {
  const Eliminationsbaum& baum = z.baum;
  std::vector<char> gewaehlt(baum.anzahl());
  for (int i = 0; i < baum.anzahl(); ++i) {  // children come first
    const Front& f = baum.fronten[i];
    for (int p = f.anfang; p < f.ende; ++p) gewaehlt[i] |= knoten[baum.folge[p]];
    if (gewaehlt[i] && f.elter >= 0) gewaehlt[f.elter] = 1;
  }
  return gewaehlt;
}

bool einsetzen(Zerlegung& z, const double* pivots, int anzahl, double* werte, long long abstand,
               const std::vector<char>& fronten) {
  std::vector<int> reihenfolge(z.teilbaeume.size());
  for (std::size_t t = 0; t < reihenfolge.size(); ++t) reihenfolge[t] = static_cast<int>(t);
  std::stable_sort(reihenfolge.begin(), reihenfolge.end(),
                   [&](int a, int b) { return z.teilbaeume[a].aufwand > z.teilbaeume[b].aufwand; });
  const int teilbaeume = static_cast<int>(reihenfolge.size());
  for (int erste = 0; erste < anzahl; erste += spalten_maximal) {
    Loesung l(z, fronten, std::min(spalten_maximal, anzahl - erste));
    l.zeilen_besuchen([&](std::size_t r) {
      for (int i = 0; i < l.n; ++i) l.x[r * l.n + i] = werte[(erste + i) * abstand + z.freiheitsgrad[r]];
    });
    parallel_aufgaben(teilbaeume, [&](int t, int) { l.teilbaum_vorwaerts(reihenfolge[t]); });
    l.obere_vorwaerts();
    l.durch_pivots_teilen(pivots);
    l.obere_rueckwaerts();
    parallel_aufgaben(teilbaeume, [&](int t, int) { l.teilbaum_rueckwaerts(reihenfolge[t]); });
    if (l.fehler) return false;
    l.zeilen_besuchen([&](std::size_t r) {
      for (int i = 0; i < l.n; ++i) werte[(erste + i) * abstand + z.freiheitsgrad[r]] = l.x[r * l.n + i];
    });
  }
  return true;
}

}  // namespace korvex
