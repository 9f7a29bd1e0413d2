#include "analysis/loesung.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <memory>
#include <numbers>
#include <ranges>
#include <span>
#include <string>
#include <vector>

#include "analysis/anfangswerte.h"
#include "analysis/gleichgewicht.h"
#include "analysis/inertia_relief.h"
#include "analysis/lasten.h"
#include "analysis/physik.h"
#include "checks/stroemungspruefung.h"
#include "contactforces/kontakt.h"
#include "contactforces/kontaktfedern.h"
#include "couplings/abhaengige.h"
#include "couplings/hebelarme.h"
#include "couplings/koerperhalt.h"
#include "elements/direktor.h"
#include "elements/strukturelement.h"
#include "flow/stroemungsloesung.h"
#include "mesh/elementmass.h"
#include "model/anforderung.h"
#include "model/arbeitsfelder.h"
#include "model/element.h"
#include "model/fensterwarnungen.h"
#include "model/knoten.h"
#include "model/protokoll.h"
#include "model/randbedingung.h"
#include "model/randbedingungsziele.h"
#include "model/topologie.h"
#include "model/vektor.h"
#include "solver/drehhalt.h"
#include "solver/gradientenverfahren.h"
#include "solver/ilu.h"
#include "solver/ldlt.h"
#include "solver/prozesse.h"

namespace korvex {

struct Loseteile {
  std::vector<LosesTeil> teile;
  double gesamtlast = 0;               // the largest so far on the whole model
  std::vector<double> bisherige = {};  // what earlier steps have loaded it with, by degree of freedom
};

namespace {

template <class F>
void knoten_jeder_physik(F f) {
  for (int k = 1; k <= grafzeiger_lesen()[0]; ++k)
    for (const Physik* p : physiken)
      if (knotenphysik_lesen(k) & p->knotenbit) f(*p, k);
}

// ---- Does the solution carry the load?
//
// Of K x = f the solver leaves r = f - K x in the place of f. Where K has no stiffness against a load, no x makes r small.

// A moment counts as the pair of forces that it is across this size.
double kraft_messen(double f, int komponente, double groesse) { return std::abs(f) / (komponente < 3 ? 1 : groesse); }

// By kind of physics: newtons and watts have nothing in common.
std::vector<double> laengen_messen(const double* f) {
  const double arm = 0.01 * bauteilgroesse();  // 1 mm for usual parts
  std::vector<double> laengen;
  for (const Physik* p : physiken) {
    double summe = 0;
    for (int k = 1; k <= grafzeiger_lesen()[0]; ++k) {
      if (!(knotenphysik_lesen(k) & p->knotenbit)) continue;
      const auto [erster, anzahl] = p->am_knoten(k);
      const double* werte = f + ersterknotenfreiheitsgrad(k) + erster;
      for (int i = 0; i < anzahl; ++i) {
        const double wert = p == &strukturphysik ? kraft_messen(werte[i], i, arm) : werte[i];
        summe += wert * wert;
      }
    }
    laengen.push_back(std::sqrt(summe));
  }
  return laengen;
}

Schwachstelle groessten_rest_suchen(const double* rest) {
  double groesster = 0;
  Schwachstelle s;
  for (int k = 1; k <= grafzeiger_lesen()[0]; ++k)
    for (int i = 0; i < knotenfreiheitsgradanzahl(k); ++i)
      if (const double r = std::abs(rest[ersterknotenfreiheitsgrad(k) + i]); r > groesster) groesster = r, s = {k, i + 1};
  return s;
}

// Later iterations solve for what earlier ones have left over, which may be nothing but rounding: the largest load counts.
bool last_getragen(const std::vector<double>& last, const std::vector<double>& rest) {
  constexpr double zulaessig = 1e-3;  // good solutions leave less than 1e-8
  std::vector<double>& groesste = laufzustand.gleichungsloesung.groesste_last;
  groesste.resize(last.size());
  bool getragen = true;
  for (std::size_t i = 0; i < last.size(); ++i) {
    groesste[i] = std::max(groesste[i], last[i]);
    getragen &= !(rest[i] > zulaessig * groesste[i]);
  }
  return getragen;
}

bool haelt_nur(int typ, int knoten) {
  const Knotenelemente netz = knotenelemente_bestimmen();
  const std::span<const int> elemente = netz.am_knoten(knoten);
  return !elemente.empty() && std::ranges::all_of(elemente, [=](int e) { return elementtyp_lesen(e) == typ; });
}

// Couplings that leave the rotations of beams free make a truss of them.
bool balken_gelenkig_gekoppelt() {
  constexpr int wege = 0x7, drehungen = 0x38;
  const std::vector<int> abhaengige = abhaengige_freiheitsgrade();
  return ersten_suchen(element_anzahl(), [&](int e) {
    return elementtyp_lesen(e) == E_BALKEN && std::ranges::any_of(zaehlinhalt(elementknoten_lesen(e)), [&](int k) {
             return abhaengige[k] & wege && !(abhaengige[k] & drehungen);
           });
  });
}

// What helps where hinged members end.
std::string rat_geben(int knoten) {
  constexpr const char *fachwerk = "\n Ein ebenes Fachwerk braucht ein Lager quer zu seiner Ebene",
                       *seil =
                           "\n Dort enden nur Staebe: quer traegt ein Seil erst mit einer Vorspannung,\n"
                           " zum Beispiel durch *TEMPERATURE, und mit *PARAMETER, NONLINEAR STRAIN";
  if (haelt_nur(E_STAB, knoten)) return std::string(fachwerk) + seil;
  return haelt_nur(E_BALKEN, knoten) && balken_gelenkig_gekoppelt() ? fachwerk : "";
}

// A part that could move, but isn't driven to, has right results all the same: then a warning is enough. Whoever forgot to join
// it to the rest counts on it.
enum Lagerbefund { TEIL_IST_LOSE, DREHUNG_IST_FREI, LAST_TREIBT };

void lagerung_melden(Lagerbefund befund, const Schwachstelle& s, const std::string& rat) {
  laufzustand.gleichungsloesung.lagerung_gemeldet = true;
  berechnung_fehler(
      befund == LAST_TREIBT ? FEHLER : WARNUNG,
      (befund == TEIL_IST_LOSE ? std::string(loses_teil) + "\n" : " Das Bauteil ist nicht ausreichend gelagert:") +
          formatiert(" Knoten %i, Freiheitsgrad %i hat keine Steifigkeit", knotennummer_lesen(s.knoten), s.freiheitsgrad) + rat);
}

// No linear structure moves farther than it is large. Contacts are solved later.
bool fliegt_davon() {
  if (!stationaer() || geometrisch_nichtlinear() || kontakt_vorhanden()) return false;
  const double *zuwachs = bvek_lesen() + gesamtfreiheitsgrade_lesen() + 1, groesse = bauteilgroesse();
  return ersten_suchen(grafzeiger_lesen()[0], [=](int k) {
    return strukturknoten(k) && laenge(vektor(zuwachs + ersterknotenfreiheitsgrad(k))) > groesse;
  });
}

// Over time inertia holds loose parts until their contact is solved. Beside its stiffness it may be next to nothing.
bool traegheit_haelt(const std::vector<double>& last) {
  constexpr double fast_gerundet = 1e-11;
  return stationaer() || !kontakt_vorhanden() ||
         (last_getragen(last, laengen_messen(bvek_lesen())) && !schwachstelle_suchen(Amat_lesen(), fast_gerundet).knoten);
}

// Where a pivot is rounding, a part may lie anywhere: then what it seems to carry is rounding, too. Over time a free body
// under inertia relief is meant to have one.
void lagerung_pruefen(const std::vector<double>& last) {
  const bool getragen = last_getragen(last, laengen_messen(bvek_lesen())), brauchbar = getragen && !fliegt_davon();
  const bool frei = !stationaer() && inertia_relief_verlangt();
  if (brauchbar && (laufzustand.gleichungsloesung.lagerung_gemeldet || frei)) return;
  Schwachstelle s = schwachstelle_suchen(Amat_lesen());
  if (!getragen && !s.knoten) s = groessten_rest_suchen(bvek_lesen());
  const Lagerbefund befund = !brauchbar ? LAST_TREIBT : s.freiheitsgrad <= 3 ? TEIL_IST_LOSE : DREHUNG_IST_FREI;
  if (s.knoten) lagerung_melden(befund, s, rat_geben(s.knoten));
}

// ---- Parts that can move without any force

bool haelt_lose_teile() {
  return stationaer() && berechnungsart() < BERECHNUNG_EIGENWERTE && !stroemung_vorhanden() && !inertia_relief_verlangt();
}

bool dreht_sich_nur(const LosesTeil& teil) { return teil.achse != Vektor{}; }

// The axis has turned with the node: its spin is held where it changes most of the rotation vector.
int spin_komponente(const LosesTeil& teil) {
  const auto [knoten, komponente] = teil.halte[0].halt;
  const Vektor t = vektor(knotenberechnungsgroessen(knoten) + 3);
  double ableitung[3][3];
  const Vektor zuwachs = drehvektorzuwachs(teil.achse + direktorweg(teil.achse, t, true, ableitung), t);
  const double anteile[] = {std::abs(zuwachs.x), std::abs(zuwachs.y), std::abs(zuwachs.z)};
  int beste = komponente - 3;
  for (int i = 0; i < 3; ++i)
    if (!(*knotenfixierung(knoten) >> (3 + i) & 1) && anteile[i] > anteile[beste]) beste = i;
  return 3 + beste;
}

// Forces and moments add up, whichever way they point.
template <class Knotenliste>
double last_summieren(const Knotenliste& knoten, double groesse, const std::vector<double>& f) {
  double summe = 0;
  for (const int k : knoten)
    for (int i = 0; strukturknoten(k) && i < bewegungsfreiheitsgrade(k); ++i)
      if (!(*knotenfixierung(k) >> i & 1)) summe += kraft_messen(f[ersterknotenfreiheitsgrad(k) + i], i, groesse);
  return summe;
}

// f - K x: what nothing but a support carries. Prescribed values are part of f already.
std::vector<double> lagerkraefte_bestimmen() {
  std::vector<double> f = laufzustand.reaktionen.rechte_seite, x = laufzustand.reaktionen.loesung;
  feste_entlasten(x.data());
  bvek_minus_Amat_mal_xvek(Amat_lesen(), f.data(), x.data());
  return f;
}

// By degree of freedom: what the ends of beams feel when they move on as the solution tells. That is what acts on them there,
// whatever it comes from.
std::vector<double> balkenkraefte_bestimmen() {
  constexpr int werte = 12;
  std::vector<double> x = laufzustand.reaktionen.loesung, kraefte(x.size());
  abhaengige_werte_bestimmen(x.data(), true);
  for (int e = 1; e <= element_anzahl(); ++e) {
    if (elementtyp_lesen(e) != E_BALKEN) continue;
    double K[werte * werte], f[werte];
    struktur_steifigkeitsmatrix_und_vektor_erzeugen(e, K, f);
    const int* knoten = elementknoten_lesen(e);
    const auto freiheitsgrad = [&](int i) { return ersterknotenfreiheitsgrad(knoten[1 + i / 6]) + i % 6; };
    for (int i = 0; i < werte; ++i) {
      double kraft = -f[i];
      for (int j = 0; j < werte; ++j) kraft += K[werte * i + j] * x[freiheitsgrad(j)];
      kraefte[freiheitsgrad(i)] += kraft;
    }
  }
  return kraefte;
}

// Joints of a row whose places are rounded lie a little beside the line about which it spins. What arrives there turns it, and
// nothing but the hold carries that: so much of its force is none.
double drall_durch_rundung(const LosesTeil& teil, const Haltezeile& halt, const std::vector<double>& balkenkraefte) {
  const Vektor weg = vektor(halt.weg.data()), achse = vektor(halt.weg.data() + 3);
  double summe = 0;
  for (const int k : teil.knoten) {
    const double arm = laenge(weg + kreuzprodukt(achse, 1 / teil.groesse * (knotenort(k) - teil.kasten.mitte())));
    if (arm <= teil.unschaerfe * laenge(achse)) summe += arm * laenge(vektor(&balkenkraefte[ersterknotenfreiheitsgrad(k)]));
  }
  return std::numbers::sqrt3 * summe / laenge(achse);  // the hold is the largest component of the axis
}

double gesamtlast_summieren(const std::vector<double>& f) {
  return last_summieren(std::views::iota(1, knoten_anzahl() + 1), bauteilgroesse(), f);
}

// A load by degree of freedom, and its sum.
struct Last {
  std::vector<double> f;
  double summe = 0;
};

Last freie_last(std::vector<double> f) {  // without what is held
  abhaengige_entlasten(f.data());
  feste_entlasten(f.data());
  const double summe = gesamtlast_summieren(f);
  return {std::move(f), summe};
}

std::vector<double> gemessene_haltkraefte(const LosesTeil& teil, const std::vector<double>& lagerkraefte) {
  std::vector<double> kraefte;
  for (const Haltezeile& z : teil.halte) {
    const auto [knoten, komponente] = z.halt;
    kraefte.push_back(kraft_messen(lagerkraefte[ersterknotenfreiheitsgrad(knoten) + komponente], komponente, teil.groesse));
  }
  return kraefte;
}

// The hold that a load drives hardest, beyond what rounding explains: `ueberschuss` is 0 or less where all rest.
struct Antrieb {
  double ueberschuss = -HUGE_VAL;
  std::size_t halt = 0;
};

Antrieb antrieb_bestimmen(const LosesTeil& teil, const std::vector<double>& haltkraefte, double last, double gesamtlast) {
  constexpr double zulaessig = 1e-3, gerundet = 1e-6;  // of the load on the part, and on the whole model
  Antrieb staerkster;
  for (std::size_t i = 0; i < teil.halte.size(); ++i) {
    const double anteil = std::max(zulaessig, teil.unschaerfe / teil.halte[i].hebel());
    const double ueberschuss = std::abs(haltkraefte[i]) - std::max(anteil * last, gerundet * gesamtlast);
    if (ueberschuss > staerkster.ueberschuss) staerkster = {ueberschuss, i};
  }
  return staerkster;
}

// Heat, given displacements and a pressure from both sides are in balance, however large they are: beside them a force that
// drives the part looks like rounding. So a load is looked at by itself, unless the other one bears it.
Antrieb antrieb_der_last(const LosesTeil& teil, const Last& last, const Last& andere) {
  const std::vector<double> halt = haltkraefte_bestimmen(teil, last.f), gegenhalt = haltkraefte_bestimmen(teil, andere.f);
  const Antrieb a = antrieb_bestimmen(teil, halt, last_summieren(teil.knoten, teil.groesse, last.f), last.summe);
  return std::abs(halt[a.halt] + gegenhalt[a.halt]) > std::abs(halt[a.halt]) / 2 ? a : Antrieb{};
}

// Nothing has turned yet since the holds were chosen, and this load is looked at for the first time.
bool noch_unverformt() {
  if (iteration_lesen() > 1) return false;
  return !geometrisch_nichtlinear() || lastfaelle_getrennt() || (zeitschritt_lesen() == 1 && !neustartanforderung());
}

}  // namespace

void lose_teile_halten() {
  if (!haelt_lose_teile()) return;
  auto& lose = laufzustand.lose_teile;
  if (!lose) lose = std::make_shared<Loseteile>(lose_bewegungen());
  for (LosesTeil& teil : lose->teile) {
    if (geometrisch_nichtlinear() && dreht_sich_nur(teil)) teil.halte[0].halt.komponente = spin_komponente(teil);
    for (const Haltezeile& z : teil.halte) *knotenfixierung(z.halt.knoten) |= 1 << z.halt.komponente;
  }
}

bool lose_teile_freigeben() {
  if (!haelt_lose_teile() || laufzustand.lose_teile->teile.empty()) return true;
  auto& [teile, gesamtlast, bisherige] = *laufzustand.lose_teile;
  const std::vector<double> lagerkraefte = lagerkraefte_bestimmen();
  std::vector<double> last = laufzustand.reaktionen.rechte_seite;  // of a later step its increment, but holds carry all of it
  for (std::size_t d = 0; d < bisherige.size(); ++d) last[d] += bisherige[d];
  for (const LosesTeil& teil : teile)
    for (const Haltezeile& z : teil.halte) *knotenfixierung(z.halt.knoten) &= ~(1 << z.halt.komponente);

  gesamtlast = std::max(gesamtlast, gesamtlast_summieren(last));
  const bool allein = noch_unverformt();
  Last kraefte, druck;
  if (allein) {
    Aussenlasten lasten = aeussere_lasten();
    kraefte = freie_last(std::move(lasten.kraefte)), druck = freie_last(std::move(lasten.druck));
  }
  const std::vector<double> balkenkraefte =
      std::ranges::any_of(teile, dreht_sich_nur) ? balkenkraefte_bestimmen() : std::vector<double>{};
  std::vector<LosesTeil> danach;
  Schwachstelle lose, getrieben;
  std::string rat;
  for (LosesTeil& teil : teile) {
    const double groesste = std::max(teil.last, last_summieren(teil.knoten, teil.groesse, last));
    if (iteration_lesen() == 1) teil.last = groesste;  // later ones add what is out of balance, which isn't a load
    std::vector<double> haltkraefte = gemessene_haltkraefte(teil, lagerkraefte);
    if (dreht_sich_nur(teil))
      for (std::size_t i = 0; i < haltkraefte.size(); ++i)
        haltkraefte[i] = std::max(haltkraefte[i] - drall_durch_rundung(teil, teil.halte[i], balkenkraefte), 0.);
    Antrieb antrieb = antrieb_bestimmen(teil, haltkraefte, groesste, gesamtlast);
    if (allein)
      for (const Antrieb& a : {antrieb_der_last(teil, kraefte, druck), antrieb_der_last(teil, druck, kraefte)})
        if (antrieb.ueberschuss <= 0 && a.ueberschuss > 0) antrieb = a;
    const auto [knoten, komponente] = teil.halte[antrieb.halt].halt;
    const Schwachstelle stelle = {knoten, komponente + 1};
    const bool ruht = antrieb.ueberschuss <= 0, als_ganzes = !dreht_sich_nur(teil);
    if (ruht && als_ganzes && !lose.knoten) lose = stelle;
    if (!ruht && als_ganzes && geometrisch_nichtlinear())
      std::ranges::move(teil.danach, std::back_inserter(danach)), teil.halte.clear();
    else if (!ruht && !getrieben.knoten)
      getrieben = stelle, rat = als_ganzes ? rat_geben(knoten) : "";
  }
  if (getrieben.knoten) lagerung_melden(LAST_TREIBT, getrieben, rat);
  const bool geloest = std::erase_if(teile, [](const LosesTeil& teil) { return teil.halte.empty(); }) > 0;
  std::ranges::move(danach, std::back_inserter(teile));
  if (geloest || getrieben.knoten) return false;
  if (iteration_lesen() == 1) bisherige = std::move(last);
  if (!lose.knoten) return true;
  const bool brauchbar = !fliegt_davon();
  if (!brauchbar || !laufzustand.gleichungsloesung.lagerung_gemeldet)
    lagerung_melden(brauchbar ? TEIL_IST_LOSE : LAST_TREIBT, lose, rat_geben(lose.knoten));
  return brauchbar;
}

void weite_bewegung_melden() {
  bool& gemeldet = laufzustand.gleichungsloesung.lagerung_gemeldet;
  if (gemeldet || !stationaer() || nichtlinear() || topologie_optimierung() || radius_optimierung() || kontakt_vorhanden())
    return;
  double verformt = 0, gedreht = 0;  // all that beams bend and twist in themselves, and the farthest turn of one of them
  int balken = 0;
  for (int e = 1; e <= element_anzahl(); ++e) {
    if (elementtyp_lesen(e) != E_BALKEN) continue;
    const int* knoten = elementknoten_lesen(e);
    const float *a = knotenberechnungsgroessen(knoten[1]), *b = knotenberechnungsgroessen(knoten[2]);
    const Vektor laengs = knotenort(knoten[2]) - knotenort(knoten[1]), weg = vektor(b) - vektor(a);
    const double l = laenge(laengs);
    for (const float* ende : {a, b}) verformt += laenge(weg - kreuzprodukt(vektor(ende + 3), laengs)) / l;
    verformt += laenge(vektor(b + 3) - vektor(a + 3));
    const double drehung = laenge(kreuzprodukt(laengs, weg)) / (l * l);
    if (drehung > gedreht) gedreht = drehung, balken = e;
  }
  if (gedreht <= std::max(1., verformt)) return;
  gemeldet = true;
  berechnung_fehler(WARNUNG,
                    std::string(bewegt_sich_zu_weit) +
                        formatiert("\n ein Ende von Balken > %i < bewegt sich gegen das andere weiter, als er lang ist:\n"
                                   " vielleicht kann er sich frei drehen",
                                   elementnummer_lesen(balken)));
}

void matrix_zerlegen() {
  if (vorkonditionierung() == 1)
    unvollstaendige_ldlt_zerlegung(Amat_lesen());
  else
    ldlt_zerlegung(Amat_lesen());
}

void lineares_gleichungssystem_loesen() {
  if (selbst_gewaehlt() && ein_knoten_beweglich(Amat_lesen()) && !auf_ldlt_wechseln()) return;
  matrix_zerlegen();
  feste_entlasten(bvek_lesen());
  if (stroemung_vorhanden()) {
    stroemungsgleichungen_loesen();
  } else {
    const std::vector<double> f(bvek_lesen(), bvek_lesen() + vektorlaenge()), last = laengen_messen(f.data());
    const auto neu_loesen = [&] {
      std::ranges::copy(f, bvek_lesen());
      matrix_zerlegen();
      konjugiertes_gradientenverfahren(Amat_lesen());
    };
    konjugiertes_gradientenverfahren(Amat_lesen());
    if (iterieren_aufgegeben()) {
      if (!auf_ldlt_wechseln()) return;
      neu_loesen();
    }
    if (vorkonditionierung() == 2 && !fehler_anzahl()) {
      if (!traegheit_haelt(last) && traegheit_ersetzen()) neu_loesen();
      lagerung_pruefen(last);
    }
  }
  parallel_stoerung_melden();
}

bool berechnungsgroessen_zuweisen(Iterationsbericht& bericht) {
  debug("  Berechnungsgroessen aktualisieren");
  const double* x = bvek_lesen() + gesamtfreiheitsgrade_lesen() + 1;
  if (!std::all_of(x + 1, x + 1 + gesamtfreiheitsgrade_lesen(), [](double wert) { return std::abs(wert) < 1e30; })) {
    // A turbulence that begins in other units than the flow is nothing beside it. Where it is missing, a warning has said so.
    const bool ohne_geschwindigkeit = turbulenz() && charakteristische_geschwindigkeit() == 1 && !zuflussturbulenz_fehlt();
    bewegungsfehler_melden(std::string(" Die Loesung des Gleichungssystems enthaelt keine endlichen Werte") +
                           (ohne_geschwindigkeit ? "\n Eine turbulente Stroemung in mm braucht ihre Geschwindigkeit:\n"
                                                   " *PARAMETER, CHARACTERISTIC VELOCITY=<mm/s>"
                                                 : ""));
    return false;
  }
  knoten_jeder_physik([&](const Physik& p, int knoten) {
    p.aktualisieren(knoten, x + ersterknotenfreiheitsgrad(knoten) + p.am_knoten(knoten).erster, bericht);
  });
  abhaengige_freiheitsgrade_bestimmen(true);
  return std::all_of(physiken.begin(), physiken.end(), [&](const Physik* p) { return p->pruefen(bericht); });
}

void instationaere_berechnungsgroessen_zuweisen() {
  if (stationaer()) return;
  if (!laufzustand.bewegungen.empty()) abhaengige_schritte_bestimmen();
  knoten_jeder_physik([](const Physik& p, int knoten) { p.verlauf(knoten); });
  if (!laufzustand.bewegungen.empty()) hebelarme_beschleunigen();
}

}  // namespace korvex
