#include "analysis/augenblick.h"

#include <algorithm>
#include <cmath>
#include <numeric>
#include <string>
#include <tuple>
#include <utility>
#include <vector>

#include "analysis/anfangswerte.h"
#include "analysis/aufbau.h"
#include "analysis/loesung.h"
#include "analysis/newmark.h"
#include "analysis/physik.h"
#include "contactforces/kontakt.h"
#include "couplings/abhaengige.h"
#include "model/anforderung.h"
#include "model/arbeitsfelder.h"
#include "model/fensterwarnungen.h"
#include "model/protokoll.h"
#include "model/randbedingung.h"
#include "model/randbedingungsziele.h"
#include "results/gleichungslager.h"
#include "results/reaktionskraefte.h"
#include "solver/gradientenverfahren.h"
#include "solver/ldlt.h"

namespace korvex {

namespace {

using Werte = std::vector<double>;  // by degree of freedom from 1

enum Ableitung { WEG = 0, GESCHWINDIGKEIT = 2, BESCHLEUNIGUNG };  // sets of the node values

template <class F>
void bewegungen_besuchen(Ableitung ableitung, F f) {
  for (int k = 1; k <= grafzeiger_lesen()[0]; ++k)
    for (int i = 0; strukturknoten(k) && i < strukturphysik.am_knoten(k).anzahl; ++i)
      f(ersterknotenfreiheitsgrad(k) + i, knotenberechnungsgroessen(k)[ableitung * knotenfreiheitsgradanzahl(k) + i]);
}

Werte bewegungen_lesen(Ableitung ableitung, double faktor = 1) {
  Werte werte(vektorlaenge());
  bewegungen_besuchen(ableitung, [&](int g, float w) { werte[g] = faktor * static_cast<double>(w); });
  return werte;
}

// A support keeps its own motion. Whoever depends on others goes with them.
void bewegungen_setzen(Ableitung ableitung, const double* werte, double faktor) {
  const std::vector<int> abhaengige = abhaengige_freiheitsgrade();
  for (int k = 1; k <= grafzeiger_lesen()[0]; ++k) {
    const int erster = ersterknotenfreiheitsgrad(k), z = knotenfreiheitsgradanzahl(k);
    for (int i = 0; strukturknoten(k) && i < strukturphysik.am_knoten(k).anzahl; ++i)
      if (!((*knotenfixierung(k) & ~abhaengige[k]) >> i & 1))
        knotenberechnungsgroessen(k)[ableitung * z + i] = static_cast<float>(faktor * werte[erster + i]);
  }
}

// How long an instant takes.
enum Augenblick {
  ANLAUF,  // until accelerations have begun
  LAGE,    // nothing has moved yet
  STOSS,   // nor has the fastest swing of the smallest element, in steps of hours: what is left of the system is M a = f
};

Newmark augenblick_lesen(Augenblick augenblick) {
  constexpr double anteil[] = {anlauf, 1e-8, 1e-12};  // of a time step
  Newmark nm = newmark_lesen();
  nm.dt = static_cast<double>(static_cast<float>(nm.dt * anteil[augenblick]));  // as the assembly takes it
  return nm;
}

// Heat takes longer than any swing: a hot surface must not throw the part, which then would go to and fro from step to step. A
// part that goes on from where another run has left it has given way to its heat already.
bool augenblick_aufbauen(Augenblick augenblick) {
  bool verformt = false;
  bewegungen_besuchen(WEG, [&](int, float u) { verformt |= u != 0; });
  return ohne_abhaengige_aufbauen(
      {.schrittweite = static_cast<float>(augenblick_lesen(augenblick).dt), .kalt = neustartanforderung() == 0 || !verformt});
}

// By degree of freedom, 0 at supports and where nothing has a mass.
Werte kehrwerte_der_diagonale() {
  Werte w(vektorlaenge());
  for (int k = 1; k <= grafzeiger_lesen()[0]; ++k)
    for (int i = 0; strukturknoten(k) && i < knotenfreiheitsgradanzahl(k); ++i)
      if (const double m = Amat_lesen()[grafdiagonaladresse(k) + i * (i + 3) / 2]; m > 0)
        w[ersterknotenfreiheitsgrad(k) + i] = 1 / m;
  feste_entlasten(w.data());
  return w;
}

// x of M x = f. Masses hang together so weakly that conjugate gradients need no more than the diagonal, and the factor of the
// time step stays.
Werte masse_teilen(Werte f) {
  constexpr int hoechstens = 1000;
  constexpr double genau = 1e-10;
  const Werte kehrwert = kehrwerte_der_diagonale();
  const std::size_t n = f.size();
  const auto vorkonditionieren = [&](Werte& z) {
    double quadrat = 0;
    for (std::size_t d = 1; d < n; ++d) z[d] = kehrwert[d] * f[d], quadrat += z[d] * f[d];
    return quadrat;
  };
  Werte x(n), z(n);
  double quadrat = vorkonditionieren(z);
  const double grenze = genau * genau * quadrat;
  Werte p = z;
  for (int i = 0; i < hoechstens && quadrat > grenze; ++i) {
    Werte q(n);  // - M p
    bvek_minus_Amat_mal_xvek(Amat_lesen(), q.data(), p.data());
    const double schritt = -quadrat / std::inner_product(p.begin(), p.end(), q.begin(), 0.);
    for (std::size_t d = 1; d < n; ++d) x[d] += schritt * p[d], f[d] += schritt * q[d];
    const double vorher = std::exchange(quadrat, vorkonditionieren(z));
    for (std::size_t d = 1; d < n; ++d) p[d] = z[d] + quadrat / vorher * p[d];
  }
  return x;
}

// A part that moves already is pulled from where it is, not from where it would get to in the meantime. One that lies on another
// is stopped by it at once; what this pushes with is taken out again, as between the steps.
void beschleunigungen_bestimmen() {
  const Newmark nm = augenblick_lesen(ANLAUF);
  double *b = bvek_lesen(), *x = b + gesamtfreiheitsgrade_lesen() + 1;
  Werte kraefte;
  if (const Werte weg = bewegungen_lesen(GESCHWINDIGKEIT, augenblick_lesen(LAGE).dt);
      std::ranges::any_of(weg, [](double w) { return w != 0; })) {
    if (!augenblick_aufbauen(LAGE)) return;
    bvek_minus_Amat_mal_xvek(Amat_lesen(), b, weg.data());
    kraefte.assign(b, x);
  }
  if (!augenblick_aufbauen(ANLAUF)) return;
  if (!kraefte.empty()) bewegungen_besuchen(WEG, [&](int g, float) { b[g] = kraefte[g]; });
  if (std::all_of(b + 1, x, [](double f) { return f == 0; })) return;
  std::fill_n(x, vektorlaenge(), 0.);
  lineares_gleichungssystem_loesen();
  if (fehler_anzahl()) return;
  abhaengige_werte_bestimmen(x);
  Werte a(x, x + vektorlaenge()), druck;
  if (kontakt_vorhanden() && kontakt_trifft(a.data())) druck = vor_beruehrung_bremsen(a.data());
  for (double& w : a) w /= nm.beta * nm.dt * nm.dt;
  if (!druck.empty()) {
    if (!augenblick_aufbauen(STOSS)) return;
    const Newmark kurz = augenblick_lesen(STOSS);
    Werte c = masse_teilen(druck);
    abhaengige_werte_bestimmen(c.data());
    for (std::size_t d = 1; d < a.size(); ++d) a[d] -= c[d] / (kurz.beta * kurz.dt * kurz.dt);
  }
  bewegungen_setzen(BESCHLEUNIGUNG, a.data(), 1);
}

void stossen() {
  const double dt = newmark_lesen().dt;
  Werte weg = bewegungen_lesen(GESCHWINDIGKEIT, dt);
  if (!kontakt_trifft(weg.data()) || !augenblick_aufbauen(STOSS)) return;
  debug("  Beginn Geschwindigkeiten nach Stoss bestimmen");
  ldlt_zerlegung(Amat_lesen());
  vor_beruehrung_bremsen(weg.data());
  bewegungen_setzen(GESCHWINDIGKEIT, weg.data(), 1 / dt);
  debug("  Ende Geschwindigkeiten nach Stoss bestimmen");
}

// What each contact has pushed with in this step, times its length.
void stoesse_merken() {
  const auto schritt = static_cast<std::size_t>(zeitschritt_lesen());
  for (const Kontaktstelle& s : laufzustand.kontakt.stellen) {
    std::vector<double>& stoss = laufzustand.kontaktstoesse[erster_kontaktsatz(s.satz)];
    stoss.resize(schritt);
    stoss.back() += s.kraft * newmark_lesen().dt;
  }
}

}  // namespace

void augenblick_rechnen(int schritt) {
  if (stationaer() || !ersten_suchen(knoten_anzahl(), strukturknoten)) return;
  Werte& c = laufzustand.kontakt.beschleunigung;
  if (!c.empty()) bewegungen_besuchen(BESCHLEUNIGUNG, [&](int g, float& a) { a = static_cast<float>(a - c[g]); });
  c.clear();
  const Werte a = bewegungen_lesen(BESCHLEUNIGUNG);
  if (schritt == 1 && (kontakt_vorhanden() || std::ranges::all_of(a, [](double w) { return w == 0; }))) {
    debug("  Beginn Beschleunigungen neu bestimmen");
    zeit_setzen(0, 0), iteration_setzen(1);
    bewegungen_besuchen(BESCHLEUNIGUNG, [](int, float& w) { w = 0; });
    beschleunigungen_bestimmen();
    bewegungen_besuchen(BESCHLEUNIGUNG, [&](int g, float& w) {
      if (w == 0) w = static_cast<float>(a[g]);  // a support keeps its own
    });
    debug("  Ende Beschleunigungen neu bestimmen");
  }
  if (kontakt_vorhanden() && !fehler_anzahl()) stossen();
}

void beruehrung_abrechnen() {
  const Werte& druck = laufzustand.kontakt.kraefte;
  if (stationaer() || std::ranges::all_of(druck, [](double f) { return f == 0; })) return;
  auto& r = laufzustand.reaktionen;
  reaktionskraefte_berechnen();  // from the matrix of the step
  if (!augenblick_aufbauen(STOSS)) return;
  Werte x = masse_teilen(druck), rest = druck;
  bvek_minus_Amat_mal_xvek(Amat_lesen(), rest.data(), x.data());
  abhaengige_werte_bestimmen(x.data());

  const Newmark nm = newmark_lesen(), kurz = augenblick_lesen(STOSS);
  const double anteil = 2 * nm.beta, beschleunigung = 1 / (kurz.beta * kurz.dt * kurz.dt);
  gleichungskraefte_verringern(1 - anteil, x.data());
  for (Kontaktstelle& s : laufzustand.kontakt.stellen) s.kraft *= anteil;
  stoesse_merken();
  for (std::size_t d = 1; d < rest.size(); ++d) r.rechte_seite[d] = -r.kraefte[d] - (1 - anteil) * rest[d], r.loesung[d] = 0;
  bewegungen_besuchen(GESCHWINDIGKEIT,
                      [&](int g, float& v) { v = static_cast<float>(v + nm.dt * (anteil - nm.gamma) * beschleunigung * x[g]); });
  bewegungen_besuchen(BESCHLEUNIGUNG, [&](int g, float& a) { a = static_cast<float>(a - (1 - anteil) * beschleunigung * x[g]); });
  for (double& w : x) w *= anteil * beschleunigung;
  laufzustand.kontakt.beschleunigung = std::move(x);
}

void pendeln_melden() {
  constexpr int genug = 4;
  constexpr double zurueck = 0.8, merklich = 0.01;  // squares, as are the sums
  auto& [wege, schritte] = laufzustand.pendeln;
  if (stationaer() || schritte == genug) return;
  wege.resize(laufzustand.bewegungen.size());
  double jetzt = 0, zuvor = 0, gemeinsam = 0, verschiebung = 0;
  bewegungen_besuchen(WEG, [&](int g, float u) {
    const double s = laufzustand.bewegungen[g].schritt, alt = std::exchange(wege[g], s);
    jetzt += s * s, zuvor += alt * alt, gemeinsam += s * alt, verschiebung += static_cast<double>(u) * u;
  });
  schritte = -gemeinsam > zurueck * std::max(jetzt, zuvor) && jetzt > merklich * verschiebung ? schritte + 1 : 0;
  if (schritte < genug) return;
  berechnung_fehler(WARNUNG, std::string(bauteil_pendelt) +
                                 "\n die Schritte sind zu lang fuer eine ploetzliche Last. Sie kann mit *AMPLITUDE ueber drei"
                                 " Schritte wachsen,\n oder *PARAMETER, NUMERICAL DAMPING=1. bringt das Bauteil zur Ruhe");
}

// Swings that the steps can't follow turn the accelerations round in each of them. What they say of speed is then far beyond that
// of the part.
void aufschaukeln_melden() {
  constexpr int genug = 10;
  constexpr double heftig = 80;
  auto& [beschleunigung, geschwindigkeit, schritte] = laufzustand.aufschaukeln;
  if (stationaer() || !geometrisch_nichtlinear() || schritte == genug || newmark_lesen().gamma > 0.5) return;
  const auto laenge = [](const Werte& w) { return std::sqrt(std::inner_product(w.begin(), w.end(), w.begin(), 0.)); };
  Werte jetzt = bewegungen_lesen(BESCHLEUNIGUNG), wechsel = jetzt;
  beschleunigung.resize(jetzt.size());
  for (std::size_t d = 1; d < jetzt.size(); ++d) wechsel[d] -= beschleunigung[d];
  geschwindigkeit = std::max(geschwindigkeit, laenge(bewegungen_lesen(GESCHWINDIGKEIT)));
  const bool gewendet = std::inner_product(jetzt.begin(), jetzt.end(), beschleunigung.begin(), 0.) < 0;
  schritte = gewendet && laenge(wechsel) * newmark_lesen().dt > heftig * geschwindigkeit ? schritte + 1 : 0;
  beschleunigung = std::move(jetzt);
  if (schritte == genug)
    berechnung_fehler(WARNUNG, std::string(schwingung_waechst) +
                                   "\n mit *PARAMETER, NUMERICAL DAMPING=0.55 bleiben Teile ruhig, die sich weit drehen");
}

// Contact gives back twice what it took in its first step. Chance decides over the rebound unless many steps share it.
void kurze_stoesse_melden() {
  constexpr std::ptrdiff_t nachbarn = 10;
  constexpr double zulaessig = 1. / 3;
  double groesster = zulaessig;
  int kontakt = 0;
  for (auto& [satz, stoss] : laufzustand.kontaktstoesse) {
    stoss.resize(static_cast<std::size_t>(zeitschritt_lesen()));
    if (std::ssize(stoss) < nachbarn + 2) continue;
    const auto mitte = std::max_element(stoss.begin() + 1, stoss.end() - nachbarn);
    const double summe = std::accumulate(mitte - std::min(nachbarn, mitte - stoss.begin()), mitte + nachbarn + 1, 0.);
    if (*mitte > groesster * summe) groesster = *mitte / summe, kontakt = satz;
  }
  if (!kontakt) return;
  const int* b = randbedingungen_lesen(kontakt);
  berechnung_fehler(WARNUNG,
                    std::string(stoss_zu_kurz) + formatiert("\n am Kontakt > %s, %s <. Dafuer sind kuerzere Zeitschritte noetig",
                                                            knotensetname(b[KONTAKT_SLAVE]), knotensetname(b[KONTAKT_MASTER])));
}

Lagerziel lagerziel_bestimmen(double dt, int amplitude) {
  constexpr double ganz = 0.999;  // times are floats
  const double zeit = zeit_lesen(), rest = static_cast<double>(berechnungsdauer()) - zeit;
  const auto faktor = [=](double t) { return static_cast<double>(amplitudenwert_bestimmen(static_cast<float>(t), amplitude)); };
  const double nach = faktor(zeit);
  if (rest < dt / 10) return {nach, std::nullopt};        // this step is the last one
  const double folgender = rest < ganz * dt ? rest : dt;  // the last step may be shorter
  return {nach, nach + dt / folgender * (faktor(zeit + folgender) - nach)};
}

Lagerbewegung lager_bewegen(double dt, double von, double a, const Lagerziel& ziel) {
  const double im_mittel = (ziel.nach - von) / dt;
  if (ziel.danach) a = ((*ziel.danach - ziel.nach) / dt - im_mittel) / dt;
  return {im_mittel + dt / 2 * a, a};
}

void lager_fuehren() {
  if (stationaer()) return;
  const double dt = newmark_lesen().dt;
  const Werte v = bewegungen_lesen(GESCHWINDIGKEIT), a = bewegungen_lesen(BESCHLEUNIGUNG);
  Werte dv(v.size()), da(a.size());
  bool bewegt = false;
  for (int i = 1; i <= randbedingungen_anzahl(); ++i) {
    const int* b = randbedingungen_lesen(i);
    if (b[RW_TYP] != R_VERSCHIEBUNG) continue;
    const double wert = integer2float(b[RW_WERT]);
    Lagerziel ziel = lagerziel_bestimmen(dt, b[RW_AMPLITUDE]);
    ziel.nach *= wert;
    if (ziel.danach) *ziel.danach *= wert;
    for (const int k : zielknoten(b))
      for (int j = 0; strukturknoten(k) && j < strukturphysik.am_knoten(k).anzahl; ++j) {
        if (!(b[RW_STELLE] >> j & 1)) continue;
        const int g = ersterknotenfreiheitsgrad(k) + j;
        const Lagerbewegung neu = lager_bewegen(dt, static_cast<double>(knotenaltwerte(k)[j]), a[g], ziel);
        dv[g] = neu.v - dt * neu.a - v[g], da[g] = neu.a - a[g];  // the last condition holds
        bewegt |= dv[g] != 0 || da[g] != 0;
      }
  }
  if (!bewegt) return;
  for (const auto& [ableitung, alt, neu] : {std::tuple(GESCHWINDIGKEIT, &v, &dv), {BESCHLEUNIGUNG, &a, &da}}) {
    abhaengige_werte_bestimmen(neu->data());
    bewegungen_besuchen(ableitung, [&](int g, float& w) {
      if ((*neu)[g] != 0) w = static_cast<float>((*alt)[g] + (*neu)[g]);
    });
  }
}

}  // namespace korvex
