#include "solver/zerlegung.h"

#include <algorithm>
#include <atomic>
#include <memory>
#include <queue>

#include "model/parameter.h"
#include "platform/faeden.h"

namespace korvex {

namespace {

// Subtrees are cut so small that the largest is no more than this share of the whole: enough of them for many threads.
constexpr double teilbaum_anteil = 1. / 64;

std::vector<int> tiefen_bestimmen(const Eliminationsbaum& baum) {
  std::vector<int> tiefe(baum.anzahl());
  for (int f = baum.anzahl() - 1; f >= 0; --f)
    if (baum.fronten[f].elter >= 0) tiefe[f] = tiefe[baum.fronten[f].elter] + 1;
  return tiefe;
}

// What the remainders of a subtree need at once, when each is dropped as soon as its parent has taken it in.
long long stapelhoehe(const Eliminationsbaum& baum, int von, int wurzel) {
  long long hoehe = 0, spitze = 0;
  for (int f = von; f <= wurzel; ++f) {
    hoehe += aufgerundet(restwerte(baum.fronten[f].rest()));
    spitze = std::max(spitze, hoehe);
    for (int k = baum.kindzeiger[f]; k < baum.kindzeiger[f + 1]; ++k)
      hoehe -= aufgerundet(restwerte(baum.fronten[baum.kinder[k]].rest()));
  }
  return spitze;
}

void teilbaeume_bestimmen(Zerlegung& z) {
  const Eliminationsbaum& baum = z.baum;
  std::vector<double> aufwand(baum.anzahl());
  std::vector<int> von(baum.anzahl());
  double gesamt = 0;
  std::priority_queue<std::pair<double, int>> offen;
  for (int f = 0; f < baum.anzahl(); ++f) {
    const int erstes = baum.kindzeiger[f];
    von[f] = erstes < baum.kindzeiger[f + 1] ? von[baum.kinder[erstes]] : f;
    aufwand[f] += baum.fronten[f].aufwand;
    gesamt += baum.fronten[f].aufwand;
    if (baum.fronten[f].elter >= 0)
      aufwand[baum.fronten[f].elter] += aufwand[f];
    else
      offen.emplace(aufwand[f], f);
  }
  while (!offen.empty() && offen.top().first > gesamt * teilbaum_anteil) {
    const int f = offen.top().second;
    offen.pop();
    z.obere.push_back(f);
    for (int k = baum.kindzeiger[f]; k < baum.kindzeiger[f + 1]; ++k) offen.emplace(aufwand[baum.kinder[k]], baum.kinder[k]);
  }
  for (; !offen.empty(); offen.pop()) {
    const int f = offen.top().second;
    z.teilbaeume.push_back({von[f], f, stapelhoehe(baum, von[f], f), aufwand[f]});
  }
  std::sort(z.obere.begin(), z.obere.end());
  std::sort(z.teilbaeume.begin(), z.teilbaeume.end(), [](const Teilbaum& a, const Teilbaum& b) { return a.von < b.von; });
}

// --- The steps, and the order in which they are begun ---

// SPALTE and KACHEL belong to an upper front: fill a block column, compute a tile.
struct Schritt {
  enum Art { TEILBAUM, BEGINN, SPALTE, KACHEL } art;
  int nummer, i = 0, j = 0;
};

void schritte_anhaengen(std::vector<Schritt>& schritte, const Front& f, int nummer) {
  schritte.push_back({Schritt::BEGINN, nummer});
  const int n = Kacheln(f.spalten).anzahl + Kacheln(f.rest()).anzahl;
  for (int j = 0; j < n; ++j) {
    schritte.push_back({Schritt::SPALTE, nummer, 0, j});
    for (int i = j; i < n; ++i) schritte.push_back({Schritt::KACHEL, nummer, i, j});
  }
}

// One thread follows the tree, which needs the least memory. Several take the large subtrees first, then the fronts above
// them, those that are ready earliest first.
std::vector<Schritt> schritte_ordnen(const Zerlegung& z, int faeden) {
  std::vector<int> teilbaeume(z.teilbaeume.size()), obere(z.obere.size()), stufe(z.baum.anzahl());
  for (std::size_t t = 0; t < teilbaeume.size(); ++t) teilbaeume[t] = static_cast<int>(t);
  for (std::size_t o = 0; o < obere.size(); ++o) {
    obere[o] = static_cast<int>(o);
    const int f = z.obere[o], elter = z.baum.fronten[f].elter;
    if (elter >= 0) stufe[elter] = std::max(stufe[elter], stufe[f] + 1);
  }
  if (faeden > 1) {
    std::stable_sort(teilbaeume.begin(), teilbaeume.end(),
                     [&](int a, int b) { return z.teilbaeume[a].aufwand > z.teilbaeume[b].aufwand; });
    std::stable_sort(obere.begin(), obere.end(), [&](int a, int b) { return stufe[z.obere[a]] < stufe[z.obere[b]]; });
  }
  std::vector<Schritt> schritte;
  std::size_t t = 0;
  for (const int o : obere) {
    for (; t < teilbaeume.size() && (faeden > 1 || z.teilbaeume[teilbaeume[t]].wurzel < z.obere[o]); ++t)
      schritte.push_back({Schritt::TEILBAUM, teilbaeume[t]});
    schritte_anhaengen(schritte, z.baum.fronten[z.obere[o]], o);
  }
  for (; t < teilbaeume.size(); ++t) schritte.push_back({Schritt::TEILBAUM, teilbaeume[t]});
  return schritte;
}

// --- Doing them ---

// Flags between the threads. Whoever waits does so for a step that has begun before its own.
using Signal = std::atomic<int>;

void setzen(Signal& s) {
  s.store(1, std::memory_order_release);
  s.notify_all();
}
void warten_auf(const Signal& s) {
  for (int i = 0; i < 1000; ++i) {
    if (s.load(std::memory_order_acquire)) return;
    __builtin_ia32_pause();
  }
  s.wait(0, std::memory_order_acquire);
}

struct ObereFront {
  Frontmatrix matrix;
  Signal bereit{0};
  std::vector<Signal> gefuellt, fertig;  // block columns; tiles of the factor, i + j * kacheln
  std::atomic<int> leere_spalten, offene_kacheln;

  explicit ObereFront(const Front& f)
      : matrix(f, nullptr, nullptr),
        gefuellt(matrix.kacheln()),
        fertig(static_cast<std::size_t>(matrix.kacheln()) * matrix.eigene.anzahl),
        leere_spalten(matrix.kacheln()),
        offene_kacheln(matrix.kacheln() * (matrix.kacheln() + 1) / 2) {}
};

struct Ablauf {
  Zerlegung& z;
  const Blockmatrix& matrix;
  std::vector<int> tiefe;
  std::vector<double*> reste;  // remainder of each front while it exists
  std::vector<Signal> fertig;  // fronts
  std::vector<std::unique_ptr<ObereFront>> obere;
  std::vector<Arbeitsplatz> plaetze;
  std::atomic<bool> fehler{false};

  Ablauf(Zerlegung& z, const Blockmatrix& matrix, int faeden)
      : z(z), matrix(matrix), tiefe(tiefen_bestimmen(z.baum)), reste(z.baum.anzahl()), fertig(z.baum.anzahl()), plaetze(faeden) {
    for (const int f : z.obere) obere.push_back(std::make_unique<ObereFront>(z.baum.fronten[f]));
  }

  double* pivots(const Front& f) { return z.pivots.data() + z.baum.stelle[f.anfang]; }
  long long restlaenge(int f) const { return restwerte(z.baum.fronten[f].rest()); }

  // The place of the factor from front `von` to before front `bis`.
  double* faktor_holen(int von, int bis) {
    const long long anfang = z.baum.fronten[von].faktor;
    if (z.ausgelagert) return z.reste.holen(z.baum.fronten[bis].faktor - anfang);
    return reinterpret_cast<double*>(z.faktor.anfang) + anfang;
  }
  void faktor_ablegen(int von, int bis, double* werte) {
    if (!z.ausgelagert) return;
    const long long anfang = z.baum.fronten[von].faktor, laenge = z.baum.fronten[bis].faktor - anfang;
    if (!hilfsdatei_schreiben(z.datei, 8 * anfang, werte, 8 * laenge)) fehler = true;
    z.reste.zurueckgeben(werte, laenge);
  }

  void front_allein(const Frontmatrix& f, int nummer, Arbeitsplatz& platz) {
    double* d = pivots(*f.front);
    for (int j = 0; j < f.kacheln(); ++j) {
      blockspalte_fuellen(z.baum, matrix, f, nummer, j, reste.data(), platz);
      for (int i = j; i < f.kacheln(); ++i) {
        for (int k = 0; k < std::min(j, f.eigene.anzahl); ++k) kachel_abziehen(f, i, j, k, d, platz);
        if (j < f.eigene.anzahl) kachel_abschliessen(f, i, j, d, platz);
      }
    }
  }

  void teilbaum(const Teilbaum& t, Arbeitsplatz& platz) {
    double* faktor = faktor_holen(t.von, t.wurzel + 1);
    double* bereich = z.reste.holen(t.stapel);
    Doppelstapel stapel{bereich, bereich + t.stapel};
    for (int f = t.von; f <= t.wurzel; ++f) {
      const Front& front = z.baum.fronten[f];
      reste[f] = stapel.auflegen(tiefe[f] - tiefe[t.wurzel], aufgerundet(restlaenge(f)));
      front_allein({front, faktor + (front.faktor - z.baum.fronten[t.von].faktor), reste[f]}, f, platz);
      for (int k = z.baum.kindzeiger[f]; k < z.baum.kindzeiger[f + 1]; ++k)
        stapel.abnehmen(tiefe[f] + 1 - tiefe[t.wurzel], aufgerundet(restlaenge(z.baum.kinder[k])));
    }
    const long long bleibt = aufgerundet(restlaenge(t.wurzel));  // the root's remainder, at the left end
    z.reste.zurueckgeben(bereich + bleibt, t.stapel - bleibt);
    faktor_ablegen(t.von, t.wurzel + 1, faktor);
    setzen(fertig[t.wurzel]);
  }

  void beginn(ObereFront& o, int nummer) {
    for (int k = z.baum.kindzeiger[nummer]; k < z.baum.kindzeiger[nummer + 1]; ++k) warten_auf(fertig[z.baum.kinder[k]]);
    o.matrix.faktor = faktor_holen(nummer, nummer + 1);
    o.matrix.rest = reste[nummer] = z.reste.holen(restlaenge(nummer));
    setzen(o.bereit);
  }

  void spalte(ObereFront& o, int nummer, int j, Arbeitsplatz& platz) {
    warten_auf(o.bereit);
    blockspalte_fuellen(z.baum, matrix, o.matrix, nummer, j, reste.data(), platz);
    setzen(o.gefuellt[j]);
    if (--o.leere_spalten > 0) return;
    for (int k = z.baum.kindzeiger[nummer]; k < z.baum.kindzeiger[nummer + 1]; ++k)
      z.reste.zurueckgeben(reste[z.baum.kinder[k]], restlaenge(z.baum.kinder[k]));
  }

  void kachel(ObereFront& o, int nummer, int i, int j, Arbeitsplatz& platz) {
    const Frontmatrix& f = o.matrix;
    const auto signal = [&](int zeile, int spalte) -> Signal& { return o.fertig[zeile + spalte * f.kacheln()]; };
    double* d = pivots(*f.front);
    warten_auf(o.gefuellt[j]);
    for (int k = 0; k < std::min(j, f.eigene.anzahl); ++k) {
      warten_auf(signal(i, k));
      warten_auf(signal(j, k));
      kachel_abziehen(f, i, j, k, d, platz);
    }
    if (j < f.eigene.anzahl) {
      if (i > j) warten_auf(signal(j, j));
      kachel_abschliessen(f, i, j, d, platz);
      setzen(signal(i, j));
    }
    if (--o.offene_kacheln > 0) return;
    faktor_ablegen(nummer, nummer + 1, f.faktor);
    setzen(fertig[nummer]);
  }

  void ausfuehren(const Schritt& s, int faden) {
    if (s.art == Schritt::TEILBAUM) return teilbaum(z.teilbaeume[s.nummer], plaetze[faden]);
    ObereFront& o = *obere[s.nummer];
    const int nummer = z.obere[s.nummer];
    if (s.art == Schritt::BEGINN) beginn(o, nummer);
    if (s.art == Schritt::SPALTE) spalte(o, nummer, s.j, plaetze[faden]);
    if (s.art == Schritt::KACHEL) kachel(o, nummer, s.i, s.j, plaetze[faden]);
  }
};

// Address space for everything that could ever lie in the arena.
long long arenawerte(const Zerlegung& z, bool auslagern) {
  long long werte = auslagern ? z.baum.faktorwerte() + 8 * z.baum.anzahl() : 0;
  for (const Teilbaum& t : z.teilbaeume) werte += aufgerundet(t.stapel);
  for (const int f : z.obere) werte += aufgerundet(restwerte(z.baum.fronten[f].rest()));
  return werte;
}

}  // namespace

void zerlegung_planen(Zerlegung& z, const Knotengraf& graf) {
  z.baum = eliminationsbaum_bestimmen(graf);
  z.teilbaeume.clear();
  z.obere.clear();
  teilbaeume_bestimmen(z);
  z.freiheitsgrad.clear();
  for (const int k : z.baum.folge)
    for (int d = graf.freiheitsgrad[k]; d < graf.freiheitsgrad[k + 1]; ++d) z.freiheitsgrad.push_back(d);
}

long long faktorspeicher(const Zerlegung& z) { return 8 * z.baum.faktorwerte(); }

long long restespeicher(const Zerlegung& z, int faeden) {
  std::vector<long long> arbeit(faeden);  // stacks of the subtrees in work, the newest in place of the oldest
  long long liegend = 0, spitze = 0, runde = 0;
  const auto rest = [&](int f) { return aufgerundet(restwerte(z.baum.fronten[f].rest())); };
  for (const Schritt& s : schritte_ordnen(z, faeden)) {
    if (s.art == Schritt::TEILBAUM) {
      const Teilbaum& t = z.teilbaeume[s.nummer];
      arbeit[runde++ % faeden] = t.stapel - rest(t.wurzel);
      liegend += rest(t.wurzel);
      long long summe = liegend;
      for (const long long a : arbeit) summe += a;
      spitze = std::max(spitze, summe);
    } else if (s.art == Schritt::BEGINN) {
      std::fill(arbeit.begin(), arbeit.end(), 0);
      const int f = z.obere[s.nummer];
      spitze = std::max(spitze, liegend += rest(f));
      for (int k = z.baum.kindzeiger[f]; k < z.baum.kindzeiger[f + 1]; ++k) liegend -= rest(z.baum.kinder[k]);
    }
  }
  return 8 * spitze;
}

bool zerlegen(Zerlegung& z, const Blockmatrix& matrix, bool auslagern, const std::string& ordner) {
  z.pivots.assign(z.freiheitsgrad.size(), 0.);
  z.ausgelagert = auslagern;
  if (auslagern) {
    bereich_freigeben(z.faktor);
    if (!hilfsdatei_oeffnen(z.datei, ordner)) return false;
  } else if (z.faktor.bereit < faktorspeicher(z)) {
    if (!bereich_reservieren(z.faktor, faktorspeicher(z)) || !bereich_bereitstellen(z.faktor, faktorspeicher(z)))
      fehlender_arbeitsspeicher(1);
  }
  z.reste.reservieren(arenawerte(z, auslagern));

  const int faeden = faeden_anzahl();
  Ablauf ablauf(z, matrix, faeden);
  const std::vector<Schritt> schritte = schritte_ordnen(z, faeden);
  parallel_aufgaben(static_cast<int>(schritte.size()), [&](int s, int faden) { ablauf.ausfuehren(schritte[s], faden); });
  return !ablauf.fehler;
}

void pivots_lesen(const Zerlegung& z, double* pivots) {
  for (std::size_t r = 0; r < z.pivots.size(); ++r) pivots[z.freiheitsgrad[r]] = z.pivots[r];
}

}  // namespace korvex
