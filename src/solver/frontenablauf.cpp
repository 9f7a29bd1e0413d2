#include "solver/frontenablauf.h"

#include <algorithm>
#include <atomic>
#include <condition_variable>
#include <memory>
#include <mutex>
#include <queue>
#include <tuple>

#include "model/einstellungen.h"
#include "platform/faeden.h"
#include "solver/prozesse.h"

namespace korvex {

namespace {

// A piece of work: a subtree, a block column of an upper front to be filled, or a tile that has got as far as step k.
struct Arbeit {
  enum Art { TEILBAUM, SPALTE, KACHEL } art;
  int vorrang;  // smaller first, then column by column
  int nummer, j = 0, i = 0, k = 0;
};
struct Spaeter {
  bool operator()(const Arbeit& a, const Arbeit& b) const {
    return std::tie(a.vorrang, a.j, a.i) > std::tie(b.vorrang, b.j, b.i);
  }
};

// A front above the subtrees, shared by all threads.
struct ObereFront {
  Frontmatrix matrix;
  int vorrang = 0;
  int kinder, leere_spalten, offene_kacheln;  // still to be done
  std::vector<std::atomic<char>> fertig;      // tiles of the factor, i + j * kacheln
  std::vector<std::vector<Arbeit>> wartende;  // tiles that cannot go on without them

  ObereFront(const Eliminationsbaum& baum, int nummer)
      : matrix(baum, nummer, nullptr, nullptr),
        kinder(static_cast<int>(baum.kinder_von(nummer).size())),
        leere_spalten(matrix.kacheln()),
        offene_kacheln(matrix.kacheln() * (matrix.kacheln() + 1) / 2),
        fertig(static_cast<std::size_t>(matrix.kacheln()) * matrix.eigene.anzahl),
        wartende(fertig.size()) {}
};

// clang-format off
struct Ablauf {
  Matrixzerlegung& z;
  const Eliminationsbaum& baum;
  const Blockmatrix& matrix;
  std::vector<int> tiefe;
  std::vector<double*> reste;                      // remainder of each front while it exists
  std::vector<std::unique_ptr<ObereFront>> obere;  // by front; null inside the subtrees
  std::vector<Arbeitsplatz> plaetze;

  std::mutex sperre;  // guards what follows, and the counts and lists of the upper fronts
  std::condition_variable neues;
  std::priority_queue<Arbeit, std::vector<Arbeit>, Spaeter> bereit;
  int offen = 0;  // subtrees, upper fronts, and shares of others that are still on their way
  bool fehler = false;

  Ablauf(Matrixzerlegung& z, const Blockmatrix& matrix, int faeden)
      : z(z), baum(z.baum), matrix(matrix), tiefe(baum.anzahl()), reste(baum.anzahl()), obere(baum.anzahl()), plaetze(faeden) {
    for (int f = baum.anzahl() - 1; f >= 0; --f)
      if (baum.fronten[f].elter >= 0) tiefe[f] = tiefe[baum.fronten[f].elter] + 1;
    // clang-format on
    std::vector<int> eigene;
    for (const int f : z.obere)
      if (eigene_front(z, f)) eigene.push_back(f), obere[f] = std::make_unique<ObereFront>(baum, f);
    vorrang_bestimmen(eigene);
    int vorrang = static_cast<int>(eigene.size());  // upper fronts first: they use up memory that is waiting for them
    for (int t = 0; t < static_cast<int>(z.teilbaeume.size()); ++t)
      if (eigene_front(z, z.teilbaeume[t].wurzel)) bereit.push({Arbeit::TEILBAUM, vorrang++, t});
    offen = vorrang + (hilft(z) ? 0 : static_cast<int>(z.anteile.size()));
    for (const int f : eigene)
      if (obere[f]->kinder == 0) front_beginnen(*obere[f]);
  }

  // Before others comes the front with the most work on its way to the root.
  void vorrang_bestimmen(std::vector<int> folge) {
    std::vector<double> weg(baum.anzahl());
    for (auto f = folge.rbegin(); f != folge.rend(); ++f) {
      const Front& front = baum.fronten[*f];
      weg[*f] = front.aufwand + (front.elter >= 0 ? weg[front.elter] : 0);
    }
    std::stable_sort(folge.begin(), folge.end(), [&](int a, int b) { return weg[a] > weg[b]; });
    for (std::size_t i = 0; i < folge.size(); ++i) obere[folge[i]]->vorrang = static_cast<int>(i);
  }

  long long restlaenge(int f) const { return restwerte(baum.fronten[f].rest()); }
  double* pivots(int f) { return z.pivots.data() + baum.stelle[baum.fronten[f].anfang]; }

  // --- Memory of the factor, fronts von to bis - 1 ---

  double* faktor_holen(int von, int bis) {
    const long long anfang = baum.fronten[von].faktor;
    if (z.ausgelagert) return z.reste.holen(baum.fronten[bis].faktor - anfang);
    return reinterpret_cast<double*>(z.faktor.anfang) + anfang;
  }
  void faktor_ablegen(int von, int bis, double* werte) {
    if (!z.ausgelagert) return;
    const long long anfang = baum.fronten[von].faktor, laenge = baum.fronten[bis].faktor - anfang;
    const bool geschrieben = hilfsdatei_schreiben(z.datei, 8 * anfang, werte, 8 * laenge);
    z.reste.aufgeben(werte, laenge);
    if (!geschrieben) aufgeben();
  }
  void aufgeben() {
    std::lock_guard schloss(sperre);
    fehler = true;
    neues.notify_all();
  }
  bool aufgegeben() {
    std::lock_guard schloss(sperre);
    return fehler;
  }

  // --- Subtrees ---

  void front_allein(const Frontmatrix& f, Arbeitsplatz& platz) {
    double* d = pivots(f.nummer);
    const int n = f.kacheln();
    for (int j = 0; j < n; ++j) {
      blockspalte_fuellen(baum, matrix, f, j, reste.data(), platz);
      for (const auto& [von, bis] : {std::pair{j, j + 1}, {j + 1, n}}) {
        if (von == n) continue;
        for (int k = 0; k < std::min(j, f.eigene.anzahl); ++k) kacheln_abziehen(f, von, bis, j, k, d, platz);
        if (j < f.eigene.anzahl) kacheln_abschliessen(f, von, bis, j, d, platz);
      }
    }
  }

  void teilbaum(const Teilbaum& t, Arbeitsplatz& platz) {
    double *faktor = faktor_holen(t.von, t.wurzel + 1), *bereich = z.reste.holen(t.stapel);
    Doppelstapel stapel{bereich, bereich + t.stapel};
    for (int f = t.von; f <= t.wurzel; ++f) {
      reste[f] = f == t.wurzel ? z.reste.holen(restlaenge(f)) : stapel.auflegen(tiefe[f], aufgerundet(restlaenge(f)));
      front_allein({baum, f, faktor + (baum.fronten[f].faktor - baum.fronten[t.von].faktor), reste[f]}, platz);
      for (const int kind : baum.kinder_von(f)) stapel.abnehmen(tiefe[kind], aufgerundet(restlaenge(kind)));
    }
    z.reste.zurueckgeben(bereich, t.stapel);
    faktor_ablegen(t.von, t.wurzel + 1, faktor);
    abgeschlossen(t.wurzel);
  }

  // --- Upper fronts ---

  void front_beginnen(ObereFront& o) {
    const int f = o.matrix.nummer;
    o.matrix.faktor = faktor_holen(f, f + 1);
    o.matrix.rest = reste[f] = z.reste.holen(restlaenge(f));
    std::lock_guard schloss(sperre);
    for (int j = 0; j < o.matrix.kacheln(); ++j) bereit.push({Arbeit::SPALTE, o.vorrang, f, j});
    neues.notify_all();
  }

  void abgeschlossen(int f) {
    const int elter = baum.fronten[f].elter >= 0 && obere[baum.fronten[f].elter] ? baum.fronten[f].elter : -1;
    bool beginnen = false;
    {
      std::lock_guard schloss(sperre);
      if (--offen == 0) neues.notify_all();
      beginnen = elter >= 0 && --obere[elter]->kinder == 0;
    }
    if (beginnen) front_beginnen(*obere[elter]);
  }

  void spalte_fuellen(ObereFront& o, int j, Arbeitsplatz& platz) {
    blockspalte_fuellen(baum, matrix, o.matrix, j, reste.data(), platz);
    bool voll;
    {
      std::lock_guard schloss(sperre);
      for (int i = j; i < o.matrix.kacheln(); ++i) bereit.push({Arbeit::KACHEL, o.vorrang, o.matrix.nummer, j, i});
      voll = --o.leere_spalten == 0;
      neues.notify_all();
    }
    if (!voll) return;
    // Towards the root ever less is needed, while the factor is still growing.
    for (const int kind : baum.kinder_von(o.matrix.nummer)) z.reste.aufgeben(reste[kind], restlaenge(kind));
  }

  // false: tile (i, j) of the factor is not finished; `a` goes on when it is.
  bool liegt_vor(ObereFront& o, int i, int j, const Arbeit& a) {
    const std::size_t kachel = i + static_cast<std::size_t>(j) * o.matrix.kacheln();
    if (o.fertig[kachel].load(std::memory_order_acquire)) return true;
    std::lock_guard schloss(sperre);
    if (o.fertig[kachel].load(std::memory_order_relaxed)) return true;
    o.wartende[kachel].push_back(a);
    return false;
  }

  void kachel_melden(ObereFront& o, int i, int j) {
    const std::size_t kachel = i + static_cast<std::size_t>(j) * o.matrix.kacheln();
    std::lock_guard schloss(sperre);
    o.fertig[kachel].store(1, std::memory_order_release);
    if (o.wartende[kachel].empty()) return;
    for (const Arbeit& a : o.wartende[kachel]) bereit.push(a);
    o.wartende[kachel].clear();
    neues.notify_all();
  }

  void kachel_rechnen(ObereFront& o, Arbeit a, Arbeitsplatz& platz) {
    const Frontmatrix& f = o.matrix;
    double* d = pivots(f.nummer);
    for (; a.k < std::min(a.j, f.eigene.anzahl); ++a.k) {
      if (!liegt_vor(o, a.i, a.k, a) || !liegt_vor(o, a.j, a.k, a)) return;
      kacheln_abziehen(f, a.i, a.i + 1, a.j, a.k, d, platz);
    }
    if (a.j < f.eigene.anzahl) {
      if (a.i > a.j && !liegt_vor(o, a.j, a.j, a)) return;
      kacheln_abschliessen(f, a.i, a.i + 1, a.j, d, platz);
      kachel_melden(o, a.i, a.j);
    }
    {
      std::lock_guard schloss(sperre);
      if (--o.offene_kacheln > 0) return;
    }
    faktor_ablegen(f.nummer, f.nummer + 1, f.faktor);
    abgeschlossen(f.nummer);
  }

  // --- Shares: a helper hands on the pivots and what remains of its subtrees, and keeps the factor ---

  void anteil_uebertragen(const Prozessanteil& a, bool (*uebertragen)(int, double*, long long)) {
    const int partner = hilft(z) ? 1 : a.prozess;
    const int anfang = baum.stelle[baum.fronten[a.von].anfang], ende = baum.stelle[baum.fronten[a.wurzel].ende];
    const bool da = uebertragen(partner, z.pivots.data() + anfang, 8ll * (ende - anfang)) &&
                    uebertragen(partner, reste[a.wurzel], 8 * restlaenge(a.wurzel));
    if (!da) aufgeben();
  }

  // On a thread that does nothing else: both sides would otherwise wait for each other.
  void empfangen(int von) {
    int gelungen = 0;
    if (!parallel_empfangen(von, &gelungen, sizeof gelungen) || !gelungen) return aufgeben();
    for (const Prozessanteil& a : z.anteile) {
      if (a.prozess != von) continue;
      reste[a.wurzel] = z.reste.holen(restlaenge(a.wurzel));
      anteil_uebertragen(a, [](int p, double* ort, long long bytes) { return parallel_empfangen(p, ort, bytes); });
      if (aufgegeben()) return;
      abgeschlossen(a.wurzel);
    }
  }

  void abgeben() {
    const int gelungen = !fehler;
    parallel_senden(1, &gelungen, sizeof gelungen);
    for (const Prozessanteil& a : z.anteile) {
      if (a.prozess != parallel_nummer() || !gelungen) continue;
      anteil_uebertragen(a, [](int p, double* ort, long long bytes) { return parallel_senden(p, ort, bytes); });
      z.reste.aufgeben(reste[a.wurzel], restlaenge(a.wurzel));
    }
  }

  // --- Threads ---

  bool arbeit_holen(Arbeit& a) {
    std::unique_lock schloss(sperre);
    neues.wait(schloss, [&] { return !bereit.empty() || offen == 0 || fehler; });
    if (bereit.empty() || fehler) return false;
    a = bereit.top();
    bereit.pop();
    return true;
  }

  void arbeiten(Arbeitsplatz& platz) {
    for (Arbeit a; arbeit_holen(a);) {
      if (a.art == Arbeit::TEILBAUM) teilbaum(z.teilbaeume[a.nummer], platz);
      if (a.art == Arbeit::SPALTE) spalte_fuellen(*obere[a.nummer], a.j, platz);
      if (a.art == Arbeit::KACHEL) kachel_rechnen(*obere[a.nummer], a, platz);
    }
  }
};

}  // namespace

bool fronten_abarbeiten(Matrixzerlegung& z, const Blockmatrix& matrix, int faeden) {
  Ablauf ablauf(z, matrix, faeden);
  const int lesende = z.prozess.empty() || hilft(z) ? 0 : parallel_prozesse() - 1;
  {
    const Fadenzahl alle(faeden + lesende);
    parallel_aufgaben(faeden + lesende, [&](int i, int) {
      if (i < lesende)
        ablauf.empfangen(i + 2);
      else
        ablauf.arbeiten(ablauf.plaetze[i - lesende]);
    });
  }
  if (hilft(z)) ablauf.abgeben();
  return !ablauf.fehler;
}

}  // namespace korvex
