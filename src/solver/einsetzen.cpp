// Forward and backward substitution, front by front. The right-hand sides stand side by side, a row per row of the matrix,
// in the order of elimination: what belongs to one front lies together.
#include <cblas.h>

#include <algorithm>
#include <atomic>
#include <cmath>
#include <memory>

#include "model/einstellungen.h"
#include "platform/faeden.h"
#include "solver/prozesse.h"
#include "solver/vierer.h"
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
  else if (n <= vierer_maximal)
    vierer_abziehen(transponiert, zeilen, spalten, a, schritt, x, y, n);
  else
    cblas_dgemm(CblasColMajor, CblasNoTrans, transponiert ? CblasNoTrans : CblasTrans, n, transponiert ? spalten : zeilen,
                transponiert ? zeilen : spalten, -1, x, n, a, schritt, 1, y, n);
}

// X := inv(L) X or inv(L') X
void dreieck(bool transponiert, int zeilen, const double* l, int schritt, double* x, int n) {
  if (n == 1)
    cblas_dtrsv(CblasColMajor, CblasLower, transponiert ? CblasTrans : CblasNoTrans, CblasNonUnit, zeilen, l, schritt, x, 1);
  else if (n <= vierer_maximal)
    vierer_teilen(transponiert, zeilen, l, schritt, x, n);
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
  Matrixzerlegung& z;
  long long anfang, laenge;
  double* werte;
  bool gelesen = true;

  Faktorstueck(Matrixzerlegung& z, int von, int bis)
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
  Matrixzerlegung& z;
  const std::vector<char>& gewaehlt;         // by front; empty: all
  int n;                                     // right-hand sides: one, or filled up to a multiple of 4
  double* x;                                 // row * n; where others work, memory that nobody touches
  std::vector<double> pivots;                // by row
  std::vector<std::vector<double>> beitrag;  // by front: what its subtree subtracts from the rows below it
  std::atomic<bool> fehler{false};

  Loesung(Matrixzerlegung& z, const std::vector<char>& gewaehlt, int n)
      : z(z),
        gewaehlt(gewaehlt),
        n(n),
        x(z.loesung.holen(z.freiheitsgrad.size() * n)),
        pivots(z.freiheitsgrad.size()),
        beitrag(z.baum.anzahl()) {}

  bool dabei(int front) const { return gewaehlt.empty() || gewaehlt[front]; }  // then all above it are as well
  bool selbst(int front) const { return dabei(front) && eigene_front(z, front); }
  template <class F>
  void zeilen_besuchen(F f) const {
    for (int i = 0; i < z.baum.anzahl(); ++i) {
      if (!dabei(i)) continue;
      const int erste = z.baum.stelle[z.baum.fronten[i].anfang];
      for (int r = erste; r < erste + z.baum.fronten[i].spalten; ++r) f(i, r);
    }
  }

  double* zeile(int platz) { return x + static_cast<long long>(z.baum.stelle[platz]) * n; }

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
    const int ende = z.baum.fronten[baum.wurzel].ende;
    const Faktorstueck faktor(z, baum.von, baum.wurzel + 1);
    std::vector<double>& oberhalb = beitrag[baum.wurzel];
    oberhalb.assign(static_cast<std::size_t>(z.baum.fronten[baum.wurzel].rest()) * n, 0.);
    std::vector<int> oben;  // places above the subtree, and where they stand in the contribution
    std::vector<long long> stelle = {0};
    untere_zeilen(baum.wurzel, oberhalb.data(), [&](int platz, double*, int w) {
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
        addieren(oberhalb.data() + stelle[o++], w, anzahl);
      });
    }
  }

  void teilbaum_rueckwaerts(int t) {
    const Teilbaum& baum = z.teilbaeume[t];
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
      fertig[i].store(1);  // in one order with what notify_all() reads: released alone, it may miss who is about to wait
      fertig[i].notify_all();
    });
  }

  // What the children of a front subtract, into its own rows and into those below it.
  void beitraege_sammeln(const Frontloesung& f, int nummer) {
    const int spalten = f.front->spalten;
    for (const int kind : z.baum.kinder_von(nummer)) {
      if (!dabei(kind)) continue;
      for (const Lauf& l : z.baum.laeufe_von(kind)) {
        const double* w = beitrag[kind].data() + static_cast<long long>(l.von) * n;
        const int eigene = std::clamp(spalten - l.nach, 0, l.laenge);
        addieren(f.x + static_cast<long long>(l.nach) * n, w, eigene * n);
        if (eigene < l.laenge)
          addieren(f.unten + static_cast<long long>(l.nach + eigene - spalten) * n, w + eigene * n, (l.laenge - eigene) * n);
      }
      beitrag[kind] = {};
    }
  }

  // The upper fronts by their height over the subtrees: those of one level have nothing to do with each other.
  std::vector<std::vector<int>> ebenen() const {
    std::vector<std::vector<int>> ebenen;
    std::vector<std::size_t> hoehe(z.baum.anzahl() + 1);  // also a place for the parent of a root
    for (const int i : z.obere) {
      if (!selbst(i)) continue;
      if (hoehe[i] == ebenen.size()) ebenen.emplace_back();
      ebenen[hoehe[i]].push_back(i);
      std::size_t& elter = hoehe[z.baum.fronten[i].elter < 0 ? z.baum.anzahl() : z.baum.fronten[i].elter];
      elter = std::max(elter, hoehe[i] + 1);
    }
    return ebenen;
  }

  // A front alone is shared by all threads; of several each thread takes whole ones, which need not wait for each other.
  template <class F>
  void ebene_rechnen(const std::vector<int>& fronten, F rechnen) {
    if (fronten.size() == 1) return rechnen(fronten[0], true);
    parallel_aufgaben(static_cast<int>(fronten.size()), [&](int k, int) { rechnen(fronten[k], false); });
  }

  // From front to front up the tree: so the sums are the same whoever works off which subtree.
  void obere_vorwaerts() {
    for (const std::vector<int>& ebene : ebenen())
      ebene_rechnen(ebene, [&](int i, bool gemeinsam) {
        const Faktorstueck faktor(z, i, i + 1);
        const Frontloesung f = front(i, faktor, beitrag[i]);
        beitraege_sammeln(f, i);
        if (gemeinsam) return kacheln_gemeinsam(f.kacheln(), [&](int k, auto warten) { kachel_vorwaerts(f, k, warten); });
        for (int k = 0; k < f.kacheln(); ++k) kachel_vorwaerts(f, k, [](int) {});
      });
  }

  void obere_rueckwaerts() {
    const std::vector<std::vector<int>> alle = ebenen();
    for (auto ebene = alle.rbegin(); ebene != alle.rend(); ++ebene)
      ebene_rechnen(*ebene, [&](int i, bool gemeinsam) {
        std::vector<double> unten;
        const Faktorstueck faktor(z, i, i + 1);
        const Frontloesung f = front(i, faktor, unten);
        untere_zeilen(i, f.unten, [&](int platz, double* w, int anzahl) { std::copy_n(zeile(platz), anzahl, w); });
        const int letzte = f.eigene.anzahl - 1;
        if (gemeinsam)
          return kacheln_gemeinsam(letzte + 1, [&](int k, auto warten) {
            kachel_rueckwaerts(f, letzte - k, [&](int fertige) { warten(letzte - fertige); });
          });
        for (int j = letzte; j >= 0; --j) kachel_rueckwaerts(f, j, [](int) {});
      });
  }

  // The pivot of the factorisation is in the triangles; what the caller has put in its place counts instead.
  double zwischenfaktor(std::size_t r) const {
    const double d = pivots[r], eigener = std::abs(z.pivots[r]);
    return std::abs(d) > kleinster_pivot ? eigener / d : eigener;
  }
  void durch_pivots_teilen() {
    zeilen_besuchen([&](int front, std::size_t r) {
      if (!eigene_front(z, front)) return;
      const double faktor = zwischenfaktor(r);
      for (int i = 0; i < n; ++i) x[r * n + i] *= faktor;
    });
  }

  // --- Shares of other processes ---

  bool erster() const { return !hilft(z); }
  int erste_zeile(const Prozessanteil& a) const { return z.baum.stelle[z.baum.fronten[a.von].anfang]; }
  int letzte_zeile(const Prozessanteil& a) const { return z.baum.stelle[z.baum.fronten[a.wurzel].ende]; }

  // Process 1 walks through all shares, a helper through its own.
  template <class F>
  void fuer_anteile(F f) {
    for (const Prozessanteil& a : z.anteile)
      if (dabei(a.wurzel) && (erster() || a.prozess == parallel_nummer())) f(a);
  }
  void hin(const Prozessanteil& a, double* ort, long long werte) {
    erster() ? parallel_senden(a.prozess, ort, 8 * werte) : parallel_empfangen(1, ort, 8 * werte);
  }
  void zurueck(const Prozessanteil& a, double* ort, long long werte) {
    erster() ? parallel_empfangen(a.prozess, ort, 8 * werte) : parallel_senden(1, ort, 8 * werte);
  }
  double* zeilen(const Prozessanteil& a) { return x + static_cast<long long>(erste_zeile(a)) * n; }
  long long zeilenwerte(const Prozessanteil& a) const { return static_cast<long long>(letzte_zeile(a) - erste_zeile(a)) * n; }

  void aufgaben_austauschen() {
    fuer_anteile([&](const Prozessanteil& a) {
      hin(a, zeilen(a), zeilenwerte(a));
      hin(a, pivots.data() + erste_zeile(a), letzte_zeile(a) - erste_zeile(a));
    });
  }
  void beitraege_austauschen() {
    fuer_anteile([&](const Prozessanteil& a) {
      beitrag[a.wurzel].resize(static_cast<std::size_t>(z.baum.fronten[a.wurzel].rest()) * n);
      zurueck(a, beitrag[a.wurzel].data(), static_cast<long long>(beitrag[a.wurzel].size()));
    });
  }
  void obere_werte_austauschen() {
    fuer_anteile([&](const Prozessanteil& a) {
      std::vector<double> werte(static_cast<std::size_t>(z.baum.fronten[a.wurzel].rest()) * n);
      const auto kopieren = [&](bool heraus) {
        untere_zeilen(a.wurzel, werte.data(), [&](int platz, double* w, int anzahl) {
          heraus ? std::copy_n(zeile(platz), anzahl, w) : std::copy_n(w, anzahl, zeile(platz));
        });
      };
      if (erster()) kopieren(true);
      hin(a, werte.data(), static_cast<long long>(werte.size()));
      if (!erster()) kopieren(false);
    });
  }
  void ergebnisse_austauschen() {
    double gelungen = !fehler;
    fuer_anteile([&](const Prozessanteil& a) {
      zurueck(a, zeilen(a), zeilenwerte(a));
      zurueck(a, &gelungen, 1);
      if (gelungen == 0) fehler = true;
    });
  }

  // The same in every process: the shares below, and on process 1 what stands above them. `halb`: inv(L) alone.
  void rechnen(bool halb = false) {
    std::vector<int> folge;
    for (int t = 0; t < static_cast<int>(z.teilbaeume.size()); ++t)
      if (selbst(z.teilbaeume[t].wurzel)) folge.push_back(t);
    std::ranges::stable_sort(folge, [&](int a, int b) { return z.teilbaeume[a].aufwand > z.teilbaeume[b].aufwand; });
    const int anzahl = static_cast<int>(folge.size());
    aufgaben_austauschen();
    parallel_aufgaben(anzahl, [&](int t, int) { teilbaum_vorwaerts(folge[t]); });
    if (erster()) beitraege_austauschen();
    obere_vorwaerts();
    if (!erster()) beitraege_austauschen();
    if (halb) return ergebnisse_austauschen();
    durch_pivots_teilen();
    if (!erster()) obere_werte_austauschen();
    obere_rueckwaerts();
    if (erster()) obere_werte_austauschen();
    parallel_aufgaben(anzahl, [&](int t, int) { teilbaum_rueckwaerts(folge[t]); });
    ergebnisse_austauschen();
  }
};

void an_helfer(const void* daten, std::size_t bytes) {
  for (int p = 2; p <= parallel_prozesse(); ++p) parallel_senden(p, daten, static_cast<long long>(bytes));
}
void an_helfer(int zahl) { an_helfer(&zahl, sizeof zahl); }

int breite(std::size_t spalten) { return spalten > 1 ? static_cast<int>(spalten + 3) / 4 * 4 : 1; }

struct Wegerechnung {
  Matrixzerlegung& z;
  const double* pivots;
  const std::vector<Einzelkraft>& kraefte;
  std::size_t schritt;
  std::vector<int> zeile = {}, front = {};  // by degree of freedom
  std::vector<double> geteilt = {};         // S Y of the last group; empty where S is 1
  bool gelungen = true;

  void freiheitsgrade_suchen() {
    zeile.resize(z.freiheitsgrad.size() + 1), front.resize(zeile.size());
    for (int f = 0; f < z.baum.anzahl(); ++f) {
      const int erste = z.baum.stelle[z.baum.fronten[f].anfang];
      for (int r = erste; r < erste + z.baum.fronten[f].spalten; ++r)
        zeile[z.freiheitsgrad[r]] = r, front[z.freiheitsgrad[r]] = f;
    }
  }

  void gruppen_anfuegen(std::vector<Kraftgruppe>& gruppen) const {
    std::size_t bekannt = 0;
    for (const Kraftgruppe& g : gruppen) bekannt += g.kraefte.size();
    std::vector<std::pair<int, std::size_t>> neue;  // first row, force
    for (; bekannt < kraefte.size(); ++bekannt) {
      neue.emplace_back(static_cast<int>(zeile.size()), bekannt);
      for (const auto& [d, wert] : kraefte[bekannt]) neue.back().first = std::min(neue.back().first, zeile[d]);
    }
    std::ranges::sort(neue);
    for (std::size_t i = 0; i < neue.size(); ++i) {
      if (i % spalten_maximal == 0) gruppen.push_back({.fronten = std::vector<char>(z.baum.anzahl())});
      gruppen.back().kraefte.push_back(neue[i].second);
      for (const auto& [d, wert] : kraefte[neue[i].second])
        for (int f = front[d]; f >= 0 && !gruppen.back().fronten[f]; f = z.baum.fronten[f].elter) gruppen.back().fronten[f] = 1;
    }
  }

  std::size_t wertezahl(const Kraftgruppe& g) const {
    std::size_t zeilen = 0;
    for (int f = 0; f < z.baum.anzahl(); ++f) zeilen += g.fronten[f] ? z.baum.fronten[f].spalten : 0;
    return zeilen * breite(g.kraefte.size());
  }

  void halb_einsetzen(Kraftgruppe& g) {
    Loesung l(z, g.fronten, breite(g.kraefte.size()));
    l.zeilen_besuchen([&](int, std::size_t r) {
      l.pivots[r] = pivots[z.freiheitsgrad[r]];
      std::fill_n(l.x + r * l.n, l.n, 0.);
    });
    for (std::size_t i = 0; i < g.kraefte.size(); ++i)
      for (const auto& [d, wert] : kraefte[g.kraefte[i]]) l.x[static_cast<std::size_t>(zeile[d]) * l.n + i] += wert;
    if (einsetzen_braucht_helfer(z, g.fronten)) an_helfer(-l.n), an_helfer(g.fronten.data(), g.fronten.size());
    l.rechnen(true);
    gelungen = gelungen && !l.fehler;
    g.werte.reserve(wertezahl(g));
    bool eins = true;
    l.zeilen_besuchen([&](int, std::size_t r) {
      g.werte.insert(g.werte.end(), l.x + r * l.n, l.x + (r + 1) * l.n);
      eins = eins && l.zwischenfaktor(r) == 1;
    });
    geteilt.clear();
    if (eins) return;
    geteilt = g.werte;
    double* wert = geteilt.data();
    l.zeilen_besuchen([&](int, std::size_t r) {
      for (int i = 0; i < l.n; ++i) *wert++ *= l.zwischenfaktor(r);
    });
  }

  // What the last group and one before it do to each other, at the fronts that both have.
  void multiplizieren(const Kraftgruppe& a, const Kraftgruppe& b, double* block) const {
    const int n = static_cast<int>(a.kraefte.size()), m = static_cast<int>(b.kraefte.size());
    const double *x = geteilt.empty() ? a.werte.data() : geteilt.data(), *y = b.werte.data();
    for (int k = 0; k < m; ++k) std::fill_n(block + schritt * k, n, 0.);
    for (int f = 0; f < z.baum.anzahl(); ++f) {
      const int zeilen = z.baum.fronten[f].spalten;
      if (a.fronten[f] && b.fronten[f])
        cblas_dgemm(CblasColMajor, CblasNoTrans, CblasTrans, n, m, zeilen, 1, x, breite(n), y, breite(m), 1, block,
                    static_cast<int>(schritt));
      if (a.fronten[f]) x += static_cast<long long>(zeilen) * breite(n);
      if (b.fronten[f]) y += static_cast<long long>(zeilen) * breite(m);
    }
  }
};

}  // namespace

std::vector<char> fronten_waehlen(const Matrixzerlegung& z, const std::vector<char>& knoten) {
  const Eliminationsbaum& baum = z.baum;
  std::vector<char> gewaehlt(baum.anzahl());
  for (int i = 0; i < baum.anzahl(); ++i) {  // children come first
    const Front& f = baum.fronten[i];
    for (int p = f.anfang; p < f.ende; ++p) gewaehlt[i] |= knoten[baum.folge[p]];
    if (gewaehlt[i] && f.elter >= 0) gewaehlt[f.elter] = 1;
  }
  return gewaehlt;
}

bool einsetzen_braucht_helfer(const Matrixzerlegung& z, const std::vector<char>& fronten) {
  return std::ranges::any_of(z.anteile, [&](const Prozessanteil& a) { return fronten.empty() || fronten[a.wurzel]; });
}

bool einsetzen(Matrixzerlegung& z, const double* pivots, int anzahl, double* werte, long long abstand,
               const std::vector<char>& fronten) {
  const bool mit_helfern = einsetzen_braucht_helfer(z, fronten);
  if (mit_helfern) an_helfer(static_cast<int>(fronten.size())), an_helfer(fronten.data(), fronten.size());
  for (int erste = 0; erste < anzahl; erste += spalten_maximal) {
    const int spalten = std::min(spalten_maximal, anzahl - erste);
    Loesung l(z, fronten, breite(spalten));
    l.zeilen_besuchen([&](int, std::size_t r) {
      l.pivots[r] = pivots[z.freiheitsgrad[r]];
      for (int i = 0; i < l.n; ++i) l.x[r * l.n + i] = i < spalten ? werte[(erste + i) * abstand + z.freiheitsgrad[r]] : 0;
    });
    if (mit_helfern) an_helfer(l.n);
    l.rechnen();
    if (l.fehler) return false;
    l.zeilen_besuchen([&](int, std::size_t r) {
      for (int i = 0; i < spalten; ++i) werte[(erste + i) * abstand + z.freiheitsgrad[r]] = l.x[r * l.n + i];
    });
  }
  if (mit_helfern) an_helfer(0);  // no more right-hand sides
  return !parallel_gestoert();
}

void einsetzen_helfen(Matrixzerlegung& z) {
  int anzahl;
  parallel_empfangen(1, &anzahl, sizeof anzahl);
  std::vector<char> fronten(anzahl);
  parallel_empfangen(1, fronten.data(), anzahl);
  for (;;) {
    parallel_empfangen(1, &anzahl, sizeof anzahl);
    if (anzahl == 0) return;
    const bool halb = anzahl < 0;  // each time at other fronts
    if (halb) fronten.resize(z.baum.anzahl()), parallel_empfangen(1, fronten.data(), z.baum.anzahl());
    Loesung l(z, fronten, std::abs(anzahl));
    l.rechnen(halb);
  }
}

// Groups meet those that are in memory together. While not all of them fit, the others pass by one after the other.
bool wege_bestimmen(Matrixzerlegung& z, const double* pivots, const std::vector<Einzelkraft>& kraefte,
                    std::vector<Kraftgruppe>& gruppen, double* wege, std::size_t schritt, long long platz) {
  const bool mit_helfern = einsetzen_braucht_helfer(z, {});
  if (mit_helfern) an_helfer(0);  // no fronts yet
  Wegerechnung w{z, pivots, kraefte, schritt};
  w.freiheitsgrade_suchen();
  const std::size_t alte = gruppen.size();
  w.gruppen_anfuegen(gruppen);
  std::vector<std::size_t> platz_in_wege = {0};
  for (const Kraftgruppe& g : gruppen) platz_in_wege.push_back(platz_in_wege.back() + g.kraefte.size());
  for (std::size_t von = 0, bis = 0; von < gruppen.size() && w.gelungen; von = bis) {
    for (long long belegt = 0; bis < gruppen.size(); ++bis) {
      belegt += static_cast<long long>(8 * w.wertezahl(gruppen[bis]));
      if (bis > von && belegt > platz) break;
    }
    for (std::size_t i = 0; i < gruppen.size(); ++i)
      if (i < von || i >= bis) gruppen[i].werte = {};
    for (std::size_t i = von; i < gruppen.size(); ++i) {
      if (i < alte && (i >= bis || !gruppen[i].werte.empty())) continue;
      w.halb_einsetzen(gruppen[i]);
      if (i >= alte)
        parallel_aufgaben(static_cast<int>(std::min(i + 1, bis) - von), [&](int k, int) {
          w.multiplizieren(gruppen[i], gruppen[von + k], &wege[schritt * platz_in_wege[von + k] + platz_in_wege[i]]);
        });
      if (i >= bis) gruppen[i].werte = {};
    }
  }
  if (mit_helfern) an_helfer(0);  // no more forces
  return w.gelungen && !parallel_gestoert();
}

}  // namespace korvex
