#include "contactforces/kontaktfedern.h"

#include <algorithm>
#include <cmath>
#include <set>
#include <string>
#include <utility>
#include <vector>

#include "contactforces/kontaktdrehung.h"
#include "contactforces/kontaktdruck.h"
#include "contactforces/kontaktstellen.h"
#include "couplings/abhaengige.h"
#include "couplings/koerperhalt.h"
#include "mesh/elementmass.h"
#include "model/arbeitsfelder.h"
#include "model/element.h"
#include "model/fensterwarnungen.h"
#include "model/knoten.h"
#include "model/koerper.h"
#include "model/matrizen.h"
#include "model/protokoll.h"
#include "model/randbedingung.h"
#include "model/topologie.h"
#include "model/vektor.h"
#include "solver/ldlt.h"

namespace korvex {

namespace {

constexpr double weiche_federn = 1e-8;  // hardly stiffer than a sheet that is 600 times as long as it is thick

// Over time inertia holds bodies: then springs are only there for those that seem to fall over, and for a single solve.
bool nur_umfallende_gefedert() { return !laufzustand.kontakt.umfallende.empty(); }

// By node: its body may touch others, and has a negative pivot. Empty where none does. A rotation at a node that no sheet has is
// that of a thin beam, which buckles by itself.
std::vector<char> umfallende_bestimmen() {
  const std::vector<int> koerper = verbundene_koerper_bestimmen();
  std::vector<char> am_blech(koerper.size()), umfallende(koerper.size());
  for (int e = 1; e <= element_anzahl(); ++e)
    if (ist_schale(elementtyp_lesen(e)))
      for (const int k : zaehlinhalt(elementknoten_lesen(e))) am_blech[k] = 1;
  const std::vector<char> beteiligt = beteiligte_bestimmen();
  std::set<int> beruehrende, gefundene;
  for (int k = 1; k <= grafzeiger_lesen()[0]; ++k)
    for (int i = 0, g = ersterknotenfreiheitsgrad(k); strukturknoten(k) && i < bewegungsfreiheitsgrade(k); ++i, ++g) {
      if (beteiligt[g]) beruehrende.insert(koerper[k]);
      if ((i < 3 || am_blech[k]) && Dmat_lesen()[g - 1] < 0) gefundene.insert(koerper[k]);
    }
  std::erase_if(gefundene, [&](int k) { return !beruehrende.contains(k); });
  if (gefundene.empty()) return {};
  for (std::size_t k = 1; k < koerper.size(); ++k) umfallende[k] = gefundene.contains(koerper[k]);
  return umfallende;
}

// By degree of freedom: it moves a body that springs hold. Soft ones hold those that nothing else does.
std::vector<char> gefederte_bestimmen() {
  const Kontaktzustand& kontakt = laufzustand.kontakt;
  const bool alle = !nur_umfallende_gefedert() && kontakt.federanteil > weiche_federn;
  const std::vector<char> lose = alle ? std::vector<char>() : nur_umfallende_gefedert() ? kontakt.umfallende : knoten_ohne_halt();
  std::vector<char> gefedert(vektorlaenge());
  for (int k = 1; k <= grafzeiger_lesen()[0]; ++k)
    if (strukturknoten(k) && (alle || lose[k]))
      std::fill_n(gefedert.begin() + ersterknotenfreiheitsgrad(k), bewegungsfreiheitsgrade(k), 1);
  return gefedert;
}

// Springs at the places of these bodies, as stiff as they have to be now. Those of a soft foot below a steel block would be lost
// in the rounding of the block.
void federn_angleichen() {
  constexpr double gerundet = 1e-12;
  Werte& federn = laufzustand.kontakt.federn;
  const double federanteil = laufzustand.kontakt.federanteil;
  const std::vector<char> gefedert = gefederte_bestimmen(), beteiligt = beteiligte_bestimmen();
  const Werte steifigkeit = steifigkeit_bestimmen();
  double steifste = 0;
  for (int k = 1; k <= grafzeiger_lesen()[0]; ++k)
    for (int i = 0; strukturknoten(k) && i < 3; ++i)
      steifste = std::max(steifste, laufzustand.kontakt.steifigkeit[ersterknotenfreiheitsgrad(k) + i]);
  for (int k = 1; k <= grafzeiger_lesen()[0]; ++k)
    for (int i = 0; i < knotenfreiheitsgradanzahl(k); ++i) {
      const int g = ersterknotenfreiheitsgrad(k) + i;
      if (!gefedert[g] || !beteiligt[g] || *knotenfixierung(k) >> i & 1) continue;
      const double neu = std::max(federanteil * steifigkeit[g], i < 3 ? gerundet * steifste : 0.);
      Amat_lesen()[grafdiagonaladresse(k) + i * (i + 3) / 2] += neu - federn[g];
      federn[g] = neu;
    }
}

void neu_zerlegen_und_loesen(double* x) {
  ldlt_zerlegung(Amat_lesen());
  const Werte loesung = loesen(laufzustand.reaktionen.rechte_seite);
  std::copy(loesung.begin() + 1, loesung.end(), x + 1);
}

void federn_verstaerken(double faktor, double* x) {
  laufzustand.kontakt.federanteil *= faktor;
  federn_angleichen();
  neu_zerlegen_und_loesen(x);
}

void federn_wegnehmen(double* x) {
  Kontaktzustand& kontakt = laufzustand.kontakt;
  for (int k = 1; k <= grafzeiger_lesen()[0]; ++k)
    for (int i = 0; i < knotenfreiheitsgradanzahl(k); ++i)
      Amat_lesen()[grafdiagonaladresse(k) + i * (i + 3) / 2] -=
          std::exchange(kontakt.federn[ersterknotenfreiheitsgrad(k) + i], 0.);
  kontakt.umfallende.clear(), kontakt.federanteil = 0;
  neu_zerlegen_und_loesen(x);
}

// What the springs have carried, and how much of it had not been given back.
struct Versuch {
  Werte getragen, fehlend;
};

// What to give back next: the mix of the last tries that would have left least. A single one gives hardly anything back where a
// part bends more easily than its springs do.
Werte versuche_mischen(const std::vector<Versuch>& versuche) {
  constexpr double gerundet = 1e-8;
  const Versuch& neuester = versuche.back();
  const std::size_t n = versuche.size() - 1;
  std::vector<Werte> mehr;
  for (std::size_t i = 0; i < n; ++i) mehr.push_back(summe(versuche[i].fehlend, -1, neuester.fehlend));
  Werte gleichungen(n * n), anteil(n), ausgleich = neuester.getragen;
  for (std::size_t i = 0; i < n; ++i) {
    anteil[i] = -produkt(mehr[i], neuester.fehlend);
    for (std::size_t k = 0; k < n; ++k) gleichungen[n * i + k] = (i == k ? 1 + gerundet : 1) * produkt(mehr[i], mehr[k]);
  }
  if (n == 0 || !cholesky_zerlegen(static_cast<int>(n), gleichungen.data())) return ausgleich;
  cholesky_einsetzen(static_cast<int>(n), gleichungen.data(), anteil.data());
  for (std::size_t i = 0; i < n; ++i) addieren(ausgleich, anteil[i], summe(versuche[i].getragen, -1, neuester.getragen));
  return ausgleich;
}

// Let go of this force, the springs let bodies go this way. How much of it do others hold then?
double anteil_der_anderen(const Werte& kraft, const Werte& weg) {
  Werte gebogen = kraft;
  for (std::size_t d = 1; d < gebogen.size(); ++d) gebogen[d] -= laufzustand.kontakt.federn[d] * weg[d];
  return norm(gebogen) / norm(kraft);
}

// How many times they go this way until they touch something new.
double bis_zur_beruehrung(const Werte& weg, const Werte& luft) {
  const Werte oeffnung = oeffnung_bestimmen(weg);
  double mal = 1e300;
  for (std::size_t s = 0; s < luft.size(); ++s)
    if (laufzustand.kontakt.stellen[s].kraft == 0 && oeffnung[s] < 0) mal = std::min(mal, luft[s] / -oeffnung[s]);
  return std::max(mal, 1.);
}

// What the matrix has too much on this way: the springs, and that contact forces stay as they are while a body turns.
Werte zu_viel_getragen(const Werte& weg) {
  const Werte& federn = laufzustand.kontakt.federn;
  Werte getragen(weg.size());
  if (geometrisch_nichtlinear() && groesster_betrag(federn) > 0) {
    Werte alle = weg;
    abhaengige_werte_bestimmen(alle.data());
    kontaktdrehung_addieren(alle.data(), getragen.data());
    abhaengige_entlasten(getragen.data());
    feste_entlasten(getragen.data());
  }
  for (std::size_t d = 1; d < getragen.size(); ++d) getragen[d] += federn[d] * weg[d];
  return getragen;
}

// Where bodies were at a try, how hard each place pressed, and what the springs did.
struct Federstand {
  Werte loesung, kraft, getragen, fehlend;
};

// What is tried until no spring carries anything.
struct Federlos {
  Werte last, loesung;
  std::vector<char> gefedert;     // empty without springs
  Werte ausgleich;                // what the springs carry, given back as a load
  Werte getragen, fehlend, weg;   // what they carried at the last try, what is left of that, and where this would push the bodies
  std::vector<Versuch> versuche;  // since the body went on
  Federstand letzter = {};        // the last of them, while the body moves on
  double bisher, weit = 0;        // the largest ways, before all tries and so far
  double rest = 0, alles = 0;     // of `fehlend`, and of all forces
  double nichts = 0;              // a force that is rounding beside the largest ones of the run
  bool allein = false;            // a good part of what acts on loose bodies is left to their springs
  bool geschlossen = false;       // nothing flies off any more
  bool gehalten = false;          // a body slid
  bool leer = false, fast_leer = false;  // the springs carry nothing, and did so at the try before

  Federlos(double* x, Werte kraefte)
      : last(std::move(kraefte)), loesung(x, x + last.size()), ausgleich(last.size()), bisher(groesste_verschiebung()) {
    if (groesster_betrag(laufzustand.kontakt.federn) > 0) gefedert = gefederte_bestimmen();
  }
};

// Of all forces: what springs may carry, what nobody has to know, and what friction would hold a hundred times.
constexpr double federrest = 1e-7, kaum_etwas = 1e-5, kaum_gehalten = 1e-3;

// Heat and moved supports of other parts need forces, too, beside which one that lifts a loose body off would be nothing. A sum,
// for one node may be pulled, and all springs of a fine mesh share that.
double kraft_auf_gefederte(const Federlos& v, const Werte& kraefte) {
  double summe = 0;
  for (std::size_t d = 1; d < kraefte.size(); ++d)
    if (v.gefedert[d]) summe += std::abs(kraefte[d]);
  return summe;
}

// With the contact forces as they are now.
void neu_loesen(Federlos& v) {
  laufzustand.kontakt.kraefte = druck_bestimmen();
  v.loesung = loesen(summe(summe(v.last, 1, v.ausgleich), 1, laufzustand.kontakt.kraefte));
}

// Whoever got through is pushed back, and none pulls.
void kontakt_schliessen(Federlos& v, Fugenwissen& wissen) {
  constexpr double fugenrest = 1e-7;
  const Kontaktzustand& k = laufzustand.kontakt;
  const Werte luft = spalte_bestimmen(v.loesung);
  const double fluglaenge = groesster_betrag(v.loesung);  // of a loose body far more than what it is pressed together by
  const double tiefste = luft.empty() ? 0 : -std::ranges::min(luft);  // a part that is too thick has not moved yet
  const double grob = fugenrest * std::max({fluglaenge, v.bisher, tiefste});
  const double steifste = std::max(groesster_betrag(k.federn), 1e-300);  // stiff springs feel what is left of a gap
  const double spuerbar = federrest / 10 * (norm(v.last) + norm(k.kraefte)) / steifste;
  stellen_schliessen(luft, std::clamp(spuerbar, grob / 1000, grob), wissen);
  neu_loesen(v);
  const double weit = groesster_betrag(v.loesung);
  v.geschlossen = fluglaenge <= 10 * weit;
  v.weit = std::max(v.bisher, weit);
}

// A part that has cooled down, or was let go, feels rounding alone: measured by itself this would look like a load.
void rest_messen(Federlos& v) {
  constexpr double gerundet = 1e-11, entlastet = 1e-7;  // of the largest forces of the run
  constexpr double viel = 0.1;
  const Werte& druck = laufzustand.kontakt.kraefte;
  const double groesste = laufzustand.gleichungsloesung.groesste_last[0];
  v.getragen = zu_viel_getragen(v.loesung);
  v.fehlend = summe(v.getragen, -1, v.ausgleich);
  v.rest = norm(v.fehlend);
  v.alles = norm(v.last) + norm(druck);
  v.nichts = gerundet * groesste;
  v.allein = v.rest > v.nichts &&
             kraft_auf_gefederte(v, v.fehlend) > viel * (kraft_auf_gefederte(v, v.last) + kraft_auf_gefederte(v, druck));
  const double leer = std::max(federrest * v.alles, v.alles <= entlastet * groesste ? v.nichts : 0);
  v.fast_leer = std::exchange(v.leer, v.geschlossen && !v.allein && v.rest <= leer);
  v.weg = v.rest > 0 ? loesen(v.fehlend) : v.fehlend;
}

// Do the bodies only move along their contact, or away from it? Inertia holds them over time.
bool koerper_frei(const Federlos& v) {
  constexpr double fast_nichts = 1e-3;
  if (nur_umfallende_gefedert()) return false;
  const bool ruht = v.leer && v.fast_leer && v.gehalten;  // free or not: it would be held for ever
  if (!v.geschlossen || ruht || !(anteil_der_anderen(v.fehlend, v.weg) < fast_nichts)) return false;
  const Werte oeffnung = oeffnung_bestimmen(v.weg), kraft = kraefte_lesen();
  const double genau = fast_nichts * groesster_betrag(v.weg);
  return std::ranges::equal(kraft, oeffnung, [=](double f, double o) { return !(f > 0 && std::abs(o) > genau); });
}

// What is held was little beside the forces of its try. But a body that had been thrown about was pressed by far more than its
// load, and nothing may hold a good part of that.
bool zu_viel_loslassen(Federlos& v) {
  constexpr double viel = 0.1;
  Werte& halt = laufzustand.kontakt.halt;
  if (v.gefedert.empty() || halt.empty()) return false;
  Werte ohne_halt = summe(v.last, -1, halt);
  if (kraft_auf_gefederte(v, halt) <= viel * kraft_auf_gefederte(v, ohne_halt)) return false;
  v.last = std::move(ohne_halt);
  std::ranges::fill(halt, 0);
  return true;
}

// Told if it isn't rounding alone.
void festhalten(Federlos& v) {
  Kontaktzustand& k = laufzustand.kontakt;
  const double unbemerkt = v.bisher > 0 ? kaum_etwas : federrest;
  if (k.hinweis.empty() && v.rest > std::max(unbemerkt * v.alles, v.nichts))
    k.hinweis = std::string(kontakt_gleitet) + bewegung_beschreiben(v.fehlend);
  v.gehalten = true;
  for (Werte* f : {&k.halt, &v.last}) addieren(*f, -1, v.fehlend);
  std::ranges::fill(v.ausgleich, 0);
}

// A free body goes on at once to where it is stopped. One that hardly anything pushes is held where it is: faces that have bent
// push more than flat ones, but far less than friction would hold. False for one that flies away, however hard it was jammed at
// this try: friction would have to hold it by what had pressed it before.
bool weiterschieben(Federlos& v) {
  constexpr double reibung = 1e-2;  // of all forces
  const double haltbar = v.bisher > 0 ? reibung : kaum_etwas;
  const double mal = bis_zur_beruehrung(v.weg, spalte_bestimmen(v.loesung)), strecke = mal * groesster_betrag(v.weg);
  const bool fliegt = strecke > bauteilgroesse();
  if (fliegt && v.bisher > 0 && kraft_auf_gefederte(v, v.fehlend) > reibung * kraft_auf_gefederte(v, v.last)) return false;
  if (v.leer || (v.rest <= haltbar * v.alles && !v.allein && strecke > v.weit)) {
    festhalten(v);
  } else if (!fliegt) {
    for (std::size_t d = 1; d < v.weg.size(); ++d) v.ausgleich[d] += mal * laufzustand.kontakt.federn[d] * v.weg[d];
  } else {
    return false;
  }
  v.letzter = {};
  v.versuche.clear();
  return true;
}

bool koerper_ruht(const Federlos& v) { return v.leer && (v.fast_leer || groesster_betrag(v.weg) <= federrest * v.weit); }

// What is left in the springs is held from now on: else it would push a free body along in the next iteration. Where something
// soft takes a good part of it, and it is hardly worth a way, it is left to that: held anew in each iteration it would add up,
// and the body would creep. One that has left its contact flies on.
bool muss_gehalten_werden(const Federlos& v) {
  constexpr double kaum = 1e-5, merklich = 0.1;  // of the way, and of the force
  if (nur_umfallende_gefedert() && groesster_betrag(kraefte_lesen()) == 0) return false;
  const bool weich = laufzustand.kontakt.federanteil <= weiche_federn;
  return !weich || groesster_betrag(v.weg) > kaum * v.weit || !(anteil_der_anderen(v.fehlend, v.weg) > merklich);
}

// A pressed layer needs stiff springs, and the tries end before these carry nothing. Beside the rounding of large ways, soft ones
// never do. What is left of them shrinks with the way, so the next iteration takes it on.
bool reicht_vorerst(const Federlos& v) {
  const bool weich = laufzustand.kontakt.federanteil <= weiche_federn;
  return v.geschlossen && !(weich && v.allein) && v.rest <= (weich ? kaum_etwas : kaum_gehalten) * v.alles;
}

// How many times as far as from the one to the other they go until the next gap closes or the first force is used up.
double bis_zum_wechsel(const Werte& weg, const Federstand& vorher, const Federstand& jetzt) {
  const Werte luft = spalte_bestimmen(jetzt.loesung), oeffnung = oeffnung_bestimmen(weg);
  double mal = 1e300;
  for (std::size_t s = 0; s < luft.size(); ++s) {
    const bool zu = jetzt.kraft[s] > 0;
    const double rest = zu ? jetzt.kraft[s] : std::max(luft[s], 0.);
    const double abnahme = zu ? vorher.kraft[s] - jetzt.kraft[s] : -oeffnung[s];
    if (abnahme > 0) mal = std::min(mal, rest / abnahme);
  }
  return mal;
}

// A small force pushes a body along, and hardly gets less on the way: no mix of tries would leave nothing of it. The body goes on
// at once until another place touches or lets go. False where something stops it before, or others bear most of that force. More
// than all of it they don't bear: then a bent sheet is about to snap through.
bool koerper_treibt(Federlos& v) {
  constexpr double gerade = 0.05;                 // farther on, faces and levers have turned
  constexpr double gehalten = 0.5, steif = 5e-5;  // beside stiffer springs hardly anything gets less
  const Federstand jetzt{v.loesung, kraefte_lesen(), v.getragen, v.fehlend}, vorher = std::exchange(v.letzter, jetzt);
  const double andere = anteil_der_anderen(v.fehlend, v.weg);
  if (v.leer || !v.geschlossen || laufzustand.kontakt.federanteil > steif || (andere > gehalten && andere <= 1) ||
      !std::ranges::equal(vorher.kraft, jetzt.kraft, [](double a, double b) { return (a > 0) == (b > 0); }))
    return false;
  const Werte weg = summe(jetzt.loesung, -1, vorher.loesung);
  const double schub = produkt(jetzt.fehlend, weg), bremst = produkt(vorher.fehlend, weg) - schub;  // so much less on this way
  const double mal = bis_zum_wechsel(weg, vorher, jetzt);
  if (schub <= std::max(mal * bremst, 0.) || mal * groesster_betrag(weg) > gerade * bauteilgroesse()) return false;
  v.ausgleich = summe(jetzt.getragen, mal, summe(jetzt.getragen, -1, vorher.getragen));
  v.versuche.clear();
  return true;
}

void neu_versuchen(Federlos& v) {
  constexpr std::size_t gemischt = 20;
  if (!nur_umfallende_gefedert() && koerper_treibt(v)) return;
  if (v.versuche.size() > gemischt) v.versuche.erase(v.versuche.begin());
  v.versuche.push_back({std::move(v.getragen), v.fehlend});
  v.ausgleich = versuche_mischen(v.versuche);
}

// True as soon as contact carries the bodies without springs. False for one that flies away, or never comes to rest.
bool federn_entlasten(Federlos& v, Achtknotenseiten& acht) {
  constexpr int hoechstens = 100;
  Fugenwissen wissen;
  for (int i = 1; i <= hoechstens && !fehler_anzahl(); ++i, neu_loesen(v)) {
    kontakt_schliessen(v, wissen);
    rest_messen(v);
    const bool frei = koerper_frei(v);
    if (i == hoechstens && !frei && reicht_vorerst(v)) return true;
    if (!frei && !koerper_ruht(v)) {
      neu_versuchen(v);
    } else if (!frei || !weiterschieben(v)) {
      if (!eingesunkene_anfuegen(acht, v.loesung.data())) return !frei;  // before that neither rest nor fall is certain
      wissen = {};
      v.versuche.clear();
    }
  }
  return false;
}

}  // namespace

void steifigkeit_merken() {
  if (!kontakt_vorhanden()) return;
  laufzustand.kontakt.steifigkeit.assign(vektorlaenge(), 0.);
  for (int k = 1; k <= grafzeiger_lesen()[0]; ++k)
    for (int i = 0; i < knotenfreiheitsgradanzahl(k); ++i)
      laufzustand.kontakt.steifigkeit[ersterknotenfreiheitsgrad(k) + i] = Amat_lesen()[grafdiagonaladresse(k) + i * (i + 3) / 2];
}

void federn_anbringen() {
  Kontaktzustand& k = laufzustand.kontakt;
  k.federn.assign(vektorlaenge(), 0.);
  if (nur_umfallende_gefedert()) k.umfallende.clear(), k.federanteil = 0;
  if (stationaer() && k.federanteil == 0) k.federanteil = weiche_federn;
  if (k.federanteil > 0) federn_angleichen();
}

bool traegheit_ersetzen() {
  Kontaktzustand& k = laufzustand.kontakt;
  if (stationaer() || k.federanteil > 0) return false;
  if (k.stellen.empty()) kontaktstellen_suchen();  // the first step has yet to begin
  k.federanteil = weiche_federn;
  federn_anbringen();
  return groesster_betrag(k.federn) > 0;
}

// A stressed body that turns takes its stress along: with large strains it is as if it wanted to fall over, and an arch that
// snaps through gives way to any force. Contact could prevent neither in a solve that knows forces only: the springs have to be
// stiffer than that. Pressed foam gives way sideways by itself, and needs as much as its own stiffness. Over time inertia does
// it in short steps. In longer ones springs come while the way leads through a face: who flies needs none. A body that seems to
// fall over may go away from what pushes it, so after a touch the way that it has with springs is asked, too.
void gegen_umfallen_halten(double* x) {
  constexpr double hoechstens = 1, staerker = 10;
  if (!geometrisch_nichtlinear()) return;
  Kontaktzustand& k = laufzustand.kontakt;
  const auto trifft = [x] {
    return std::ranges::any_of(spalte_bestimmen({x, x + vektorlaenge()}), [](double luft) { return luft < 0; });
  };
  const bool getroffen = k.federanteil == 0 && trifft();
  if (getroffen || (k.federanteil == 0 && groesster_betrag(k.kraefte) > 0)) {
    k.umfallende = umfallende_bestimmen();
    if (nur_umfallende_gefedert()) k.federanteil = weiche_federn;
  }
  const auto faellt_um = [] {
    if (nur_umfallende_gefedert()) return !umfallende_bestimmen().empty();
    const double* pivot = Dmat_lesen();
    return std::any_of(pivot, pivot + gesamtfreiheitsgrade_lesen(), [](double p) { return p < 0; });
  };
  while (k.federanteil > 0 && k.federanteil < hoechstens && faellt_um()) federn_verstaerken(staerker, x);
  if (nur_umfallende_gefedert() && !getroffen && !trifft()) federn_wegnehmen(x);
}

Werte ohne_federn_loesen(Achtknotenseiten& acht, double* x) {
  Kontaktzustand& k = laufzustand.kontakt;
  Federlos v(x, laufzustand.reaktionen.rechte_seite);  // the solve has used up its own
  feste_entlasten(v.last.data());
  kraefte_wiederfinden();
  k.kraefte = druck_bestimmen();
  if (zu_viel_loslassen(v) || groesster_betrag(k.kraefte) > 0) neu_loesen(v);
  if (!federn_entlasten(v, acht)) {
    if (!nur_umfallende_gefedert() || fehler_anzahl()) return std::move(v.fehlend);
    federn_wegnehmen(x);  // contact doesn't hold the body: its inertia does
    return ohne_federn_loesen(acht, x);
  }
  if (koerper_ruht(v) && muss_gehalten_werden(v)) addieren(k.halt, -1, v.fehlend);
  std::copy(v.loesung.begin() + 1, v.loesung.end(), x + 1);
  return {};
}

std::string bewegung_beschreiben(Werte losgelassen) {
  const std::vector<char> beteiligt = beteiligte_bestimmen();
  Werte weg = loesen(std::move(losgelassen));
  abhaengige_werte_bestimmen(weg.data());
  int knoten = 0;
  double weitester = 0, am_kontakt = 0;
  for (int k = 1; k <= grafzeiger_lesen()[0]; ++k) {
    if (!strukturknoten(k)) continue;
    const int erster = ersterknotenfreiheitsgrad(k);
    const double weite = laenge(vektor(&weg[erster]));
    if (weite > weitester) weitester = weite, knoten = k;
    if (beteiligt[erster] || beteiligt[erster + 1] || beteiligt[erster + 2]) am_kontakt = std::max(am_kontakt, weite);
  }
  if (!knoten) return "";  // ways beyond all numbers
  const Werte oeffnung = oeffnung_bestimmen(std::move(weg));
  const bool gleitet = std::ranges::all_of(oeffnung, [=](double o) { return o < am_kontakt / 2; });
  return formatiert(gleitet ? "\n es gleitet am Knoten > %i <, denn Kontakte haben keine Reibung."
                              "\n Eine Lagerung quer zum Kontakt haelt es"
                            : "\n es loest sich am Knoten > %i < von ihm",
                    knotennummer_lesen(knoten));
}

Werte loesen(Werte f) {
  feste_entlasten(f.data());
  ldlt_einsetzen(1, f.data());
  return f;
}

}  // namespace korvex
