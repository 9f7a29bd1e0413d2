#include "solver/zerlegung.h"

#include <algorithm>
#include <queue>

#include "model/parameter.h"
#include "platform/faeden.h"
#include "solver/frontenablauf.h"

namespace korvex {

namespace {

// Subtrees are cut so small that the largest is no more than this share of the whole: enough of them for many threads.
constexpr double teilbaum_anteil = 1. / 128;

// What the remainders of a subtree need at once, when each is dropped as soon as its parent has taken it in.
long long stapelhoehe(const Eliminationsbaum& baum, int von, int wurzel) {
  long long hoehe = 0, spitze = 0;
  for (int f = von; f <= wurzel; ++f) {
    hoehe += aufgerundet(restwerte(baum.fronten[f].rest()));
    spitze = std::max(spitze, hoehe);
    for (const int kind : baum.kinder_von(f)) hoehe -= aufgerundet(restwerte(baum.fronten[kind].rest()));
  }
  return spitze;
}

void teilbaeume_bestimmen(Matrixzerlegung& z) {
  const Eliminationsbaum& baum = z.baum;
  const std::vector<double> aufwand = aufwand_der_baeume(baum);
  const double gesamt = gesamtaufwand(z);
  std::priority_queue<std::pair<double, int>> offen;
  for (int f = 0; f < baum.anzahl(); ++f)
    if (baum.fronten[f].elter < 0) offen.emplace(aufwand[f], f);
  while (!offen.empty() && offen.top().first > gesamt * teilbaum_anteil) {
    const int f = offen.top().second;
    offen.pop();
    z.obere.push_back(f);
    for (const int kind : baum.kinder_von(f)) offen.emplace(aufwand[kind], kind);
  }
  for (; !offen.empty(); offen.pop()) {
    const int f = offen.top().second;
    const int von = erste_front(baum, f);
    z.teilbaeume.push_back({von, f, stapelhoehe(baum, von, f - 1), aufwand[f]});
  }
  std::sort(z.obere.begin(), z.obere.end());
  std::sort(z.teilbaeume.begin(), z.teilbaeume.end(), [](const Teilbaum& a, const Teilbaum& b) { return a.von < b.von; });
}

// Address space for everything that could ever lie in the arena.
long long arenawerte(const Matrixzerlegung& z, bool auslagern) {
  long long werte = auslagern ? z.baum.faktorwerte() + 8 * z.baum.anzahl() : 0;
  for (const Teilbaum& t : z.teilbaeume) werte += t.stapel + aufgerundet(restwerte(z.baum.fronten[t.wurzel].rest()));
  for (const int f : z.obere) werte += aufgerundet(restwerte(z.baum.fronten[f].rest()));
  return werte;
}

}  // namespace

void zerlegung_planen(Matrixzerlegung& z, const Knotengraf& graf, const std::vector<int>& knotenfolge) {
  z.baum = eliminationsbaum_bestimmen(graf, knotenfolge);
  z.teilbaeume.clear();
  z.obere.clear();
  teilbaeume_bestimmen(z);
  z.freiheitsgrad.clear();
  for (const int k : z.baum.folge)
    for (int d = graf.freiheitsgrad[k]; d < graf.freiheitsgrad[k + 1]; ++d) z.freiheitsgrad.push_back(d);
}

double gesamtaufwand(const Matrixzerlegung& z) {
  double summe = 0;
  for (const Front& f : z.baum.fronten) summe += f.aufwand;
  return summe;
}

long long faktorspeicher(const Matrixzerlegung& z) { return 8 * z.baum.faktorwerte(); }

// One thread follows the tree; every other one may have a subtree in work at the worst moment.
long long restespeicher(const Matrixzerlegung& z, int faeden) {
  long long groesster = 0;
  for (const Teilbaum& t : z.teilbaeume) groesster = std::max(groesster, t.stapel);
  return 8 * (stapelhoehe(z.baum, 0, z.baum.anzahl() - 1) + (faeden - 1) * groesster);
}

long long speicherbedarf(const Matrixzerlegung& z) { return faktorspeicher(z) + restespeicher(z, faeden_anzahl()); }

bool zerlegen(Matrixzerlegung& z, const Blockmatrix& matrix, bool auslagern, const std::string& ordner) {
  z.pivots.assign(z.freiheitsgrad.size(), 0.);
  z.ausgelagert = auslagern;
  if (auslagern) {
    bereich_freigeben(z.faktor);
    if (!hilfsdatei_oeffnen(z.datei, ordner)) return false;
  } else if (z.faktor.bereit < faktorspeicher(z)) {
    if (!bereich_reservieren(z.faktor, faktorspeicher(z)) || !bereich_bereitstellen(z.faktor, faktorspeicher(z)))
      fehlender_arbeitsspeicher(1);
  }
  z.reste.reservieren(arenawerte(z, auslagern), auslagern ? 0 : z.baum.faktorwerte() / 6);
  return fronten_abarbeiten(z, matrix, faeden_anzahl());
}

void pivots_lesen(const Matrixzerlegung& z, double* pivots) {
  for (std::size_t r = 0; r < z.pivots.size(); ++r) pivots[z.freiheitsgrad[r]] = z.pivots[r];
}

}  // namespace korvex
