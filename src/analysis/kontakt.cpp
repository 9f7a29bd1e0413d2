#include "analysis/kontakt.h"

#include <cblas.h>

#include <algorithm>
#include <cmath>
#include <iterator>
#include <ranges>
#include <string>
#include <utility>
#include <vector>

#include "analysis/achtknotenseiten.h"
#include "analysis/gleichgewicht.h"
#include "analysis/halbraum.h"
#include "analysis/koerperhalt.h"
#include "analysis/kontaktdrehung.h"
#include "analysis/kontaktmeldungen.h"
#include "analysis/kontaktstellen.h"
#include "analysis/loesung.h"
#include "elements/schale_drehung.h"
#include "model/arbeitsfelder.h"
#include "model/fensterwarnungen.h"
#include "model/knoten.h"
#include "model/kopplungssatz.h"
#include "model/matrizen.h"
#include "model/protokoll.h"
#include "model/randbedingung.h"
#include "model/vektor.h"
#include "platform/uhr.h"
#include "solver/kontakthalt.h"
#include "solver/kopplungen.h"
#include "solver/ldlt.h"

namespace korvex {

namespace {

using Werte = std::vector<double>;  // by degree of freedom from 1, or by place

// ---- Forces as vectors

Werte beweglichkeit_bestimmen() {
  Werte beweglich(vektorlaenge(), 1.);
  feste_entlasten(beweglich.data());
  for (int i = kopplungs_anzahl(); i > 0; --i) {  // whoever leads comes later
    const int* k = kopplungen_lesen(i);
    double groesste = 0;
    for (int j = 4; j < k[0]; j += 2) groesste = std::max(groesste, beweglich[termfreiheitsgrad(k[j])]);
    beweglich[termfreiheitsgrad(k[2])] = groesste;
  }
  return beweglich;
}

// By degree of freedom of a node's displacement: its node.
std::vector<int> knoten_der_wege() {
  std::vector<int> knoten(vektorlaenge());
  for (int k = 1; k <= grafzeiger_lesen()[0]; ++k)
    for (int i = 0; strukturknoten(k) && i < 3; ++i) knoten[ersterknotenfreiheitsgrad(k) + i] = k;
  return knoten;
}

// What supports hold by themselves, or through couplings.
Kontaktlager lager_bestimmen(const std::vector<int>& knoten) {
  const Werte beweglich = beweglichkeit_bestimmen();
  std::vector<Halteachsen> gehalten = gehaltene_achsen(HAELT_WEGE);
  for (std::size_t d = 1; d < knoten.size(); ++d)
    if (const int k = knoten[d]; k && beweglich[d] == 0)
      achse_hinzufuegen(gehalten[k], modellachsen[static_cast<int>(d) - ersterknotenfreiheitsgrad(k)]);
  return kontaktlager_bestimmen(std::move(gehalten));
}

// By place: supports hold both sides there.
std::vector<char> gehaltene_suchen(const std::vector<Kontaktstelle>& stellen) {
  const std::vector<int> knoten = knoten_der_wege();
  const Kontaktlager lager = lager_bestimmen(knoten);
  std::vector<char> gehalten;
  for (auto erste = stellen.begin(), ende = erste; erste != stellen.end(); erste = ende) {
    std::vector<Haltestelle> kontakt;
    for (; ende != stellen.end() && ende->satz == erste->satz; ++ende) {
      Haltestelle& h = kontakt.emplace_back(Haltestelle{.slave = kontaktpaare(ende->satz)[ende->paar].knoten});
      const auto& r = ende->richtung;
      for (std::size_t i = 0; i < r.size(); i += 3)
        h.knoten_anfuegen(lager, knoten[r[i].freiheitsgrad], {r[i].wert, r[i + 1].wert, r[i + 2].wert});
    }
    std::ranges::copy(gehaltene_stellen(kontakt), std::back_inserter(gehalten));
  }
  return gehalten;
}

void gehaltene_weglassen() {
  auto& stellen = laufzustand.kontakt.stellen;
  const std::vector<char> gehalten = gehaltene_suchen(stellen);
  std::size_t i = 0;
  std::erase_if(stellen, [&](const Kontaktstelle&) { return gehalten[i++]; });
}

void gehaltene_auslassen(Achtknotenseiten& acht) {
  const std::vector<char> gehalten = gehaltene_suchen(acht.stellen);
  for (std::size_t i = 0; i < gehalten.size(); ++i) acht.eigene[i] |= gehalten[i];
}

// The forces of all places on the solver's unknowns.
Werte druck_bestimmen(const Werte& kraft) {
  const auto& stellen = laufzustand.kontakt.stellen;
  Werte f(vektorlaenge());
  for (std::size_t i = 0; i < stellen.size(); ++i)
    for (const auto& [d, wert] : stellen[i].richtung) f[d] += kraft[i] * wert;
  abhaengige_entlasten(f.data());
  return f;
}

Werte kraefte_lesen() {
  Werte kraft;
  for (const Kontaktstelle& s : laufzustand.kontakt.stellen) kraft.push_back(s.kraft);
  return kraft;
}

// How far a way opens the gap at each place.
Werte oeffnung_bestimmen(Werte weg) {
  abhaengige_werte_bestimmen(weg.data());
  Werte oeffnung;
  for (const Kontaktstelle& s : laufzustand.kontakt.stellen) {
    double& summe = oeffnung.emplace_back(0);
    for (const auto& [d, wert] : s.richtung) summe += wert * weg[d];
  }
  return oeffnung;
}

Werte loesen(Werte f) {
  feste_entlasten(f.data());
  ldlt_einsetzen(1, f.data());
  return f;
}

// By degree of freedom: where contact forces act, on a body itself or on whoever leads it.
std::vector<char> beteiligte_bestimmen() {
  std::vector<char> beteiligt(vektorlaenge());
  for (const Kontaktstelle& s : laufzustand.kontakt.stellen)
    for (const Kontaktanteil& a : s.richtung) beteiligt[a.freiheitsgrad] = 1;
  for (int i = 1; i <= kopplungs_anzahl(); ++i) {
    const int* k = kopplungen_lesen(i);
    for (int j = 4; beteiligt[termfreiheitsgrad(k[2])] && j < k[0]; j += 2) beteiligt[termfreiheitsgrad(k[j])] = 1;
  }
  return beteiligt;
}

// How far forces at the places open each of them. Nothing else has to be solved for.
void kontaktloesung_vorbereiten() {
  const double start = uhr_sekunden();
  debug(formatiert("    Berechnung T-Matrix mit %i Konatktpunkten", static_cast<int>(laufzustand.kontakt.stellen.size())));
  const std::vector<char> beteiligt = beteiligte_bestimmen();
  std::vector<char> knoten(static_cast<std::size_t>(knoten_anzahl()) + 1);
  for (int k = 1; k <= grafzeiger_lesen()[0]; ++k)
    for (int i = 0; i < knotenfreiheitsgradanzahl(k); ++i) knoten[k] |= beteiligt[ersterknotenfreiheitsgrad(k) + i];
  ldlt_knoten_waehlen(knoten);
  debug(formatiert("    - Berechnungsdauer: %.2f sec -", uhr_sekunden() - start));
}

Werte oeffnung_unter_kraft(const Werte& kraft) {
  Werte f = druck_bestimmen(kraft);
  feste_entlasten(f.data());
  ldlt_einsetzen_an_gewaehlten(1, f.data());
  return oeffnung_bestimmen(std::move(f));
}

double produkt(const Werte& a, const Werte& b) { return cblas_ddot(static_cast<int>(a.size()), a.data(), 1, b.data(), 1); }
double norm(const Werte& f) { return std::sqrt(produkt(f, f)); }
double groesster_betrag(const Werte& f) {
  return f.empty() ? 0 : std::abs(f[cblas_idamax(static_cast<int>(f.size()), f.data(), 1)]);
}

void addieren(Werte& a, double faktor, const Werte& b) {  // b may be empty
  cblas_daxpy(static_cast<int>(b.size()), faktor, b.data(), 1, a.data(), 1);
}
Werte summe(Werte a, double faktor, const Werte& b) {
  addieren(a, faktor, b);
  return a;
}

// ---- Which places touch

// Gaps and forces of all places, and which of them are closed.
//
// More places may touch than the bodies have ways to give way: a node between two corners does so besides both. Rounding of the
// gaps would then decide the forces, beyond any bound, and with them who touches. So each place gives way a little by itself.
struct Fuge {
  Werte luft, kraft;
  std::vector<char> zu;
  Werte weich, erhalten;  // what a place gives way by a force of 1, and the forces for which that was given back
};

void kraft_aendern(Fuge& f, const Werte& kraft, double faktor, const Werte& oeffnung) {
  addieren(f.kraft, faktor, kraft);
  addieren(f.luft, faktor, oeffnung);
}

Werte oeffnung_unter_kraft(const Fuge& f, const Werte& kraft) {
  Werte oeffnung = oeffnung_unter_kraft(kraft);
  for (std::size_t i = 0; i < oeffnung.size(); ++i) oeffnung[i] += f.weich[i] * kraft[i];
  return oeffnung;
}

// Gives back what the places gave way by themselves: the most that is open again then of those that touch.
double weiches_zurueckgeben(Fuge& f) {
  double offen = 0;
  for (std::size_t i = 0; i < f.luft.size(); ++i) {
    const double weg = f.weich[i] * (f.kraft[i] - f.erhalten[i]);
    f.luft[i] -= weg;
    if (f.zu[i]) offen = std::max(offen, std::abs(weg));
  }
  f.erhalten = f.kraft;
  return offen;
}

// By place: how far it gives way to a force of 1 where nothing else does. 0: nothing is known of it.
Werte nachgiebigkeiten_bestimmen() {
  Werte nachgiebigkeit(vektorlaenge()), ergebnis;
  for (int k = 1; k <= grafzeiger_lesen()[0]; ++k)
    for (int i = 0; strukturknoten(k) && i < knotenfreiheitsgradanzahl(k); ++i) {
      const double steifigkeit = Amat_lesen()[grafdiagonaladresse(k) + i * (i + 3) / 2];
      if (steifigkeit > 0 && !(*knotenfixierung(k) >> i & 1)) nachgiebigkeit[ersterknotenfreiheitsgrad(k) + i] = 1 / steifigkeit;
    }
  for (const Kontaktstelle& s : laufzustand.kontakt.stellen) {
    double& summe = ergebnis.emplace_back(0);
    for (const auto& [d, wert] : s.richtung) summe += wert * wert * nachgiebigkeit[d];
  }
  return ergebnis;
}

// Soft places spread their force less. On the mean it is what belongs to the distance of the places.
Werte weiten_bestimmen(const std::vector<Vektor>& ort) {
  constexpr std::size_t proben = 500;  // tell the mean distance
  constexpr double dichte = 3.5;
  const auto& stellen = laufzustand.kontakt.stellen;
  Werte weite = nachgiebigkeiten_bestimmen();
  double weich = 0, weich_anzahl = 0, weit = 0, weit_anzahl = 0;  // sums of logarithms
  for (const double w : weite)
    if (w > 0) weich += std::log(w), ++weich_anzahl;
  for (std::size_t i = 0; i < ort.size(); i += ort.size() / proben + 1) {
    double naechste = 1e300;
    for (std::size_t k = 0; k < ort.size(); ++k)
      if (const double r = laenge(ort[i] - ort[k]); r > 0 && stellen[i].satz == stellen[k].satz) naechste = std::min(naechste, r);
    if (naechste < 1e300) weit += std::log(naechste / dichte), ++weit_anzahl;
  }
  const double mittel = weit_anzahl > 0 ? std::exp(weit / weit_anzahl) : 1,
               mittlere = std::exp(weich / std::max(weich_anzahl, 1.));
  for (double& w : weite) w = w > 0 ? mittel * mittlere / w : mittel;
  return weite;
}

// Before anything was solved with the matrix as it is.
Halbraum halbraum_bestimmen() {
  std::vector<Vektor> ort;
  for (const Kontaktstelle& s : laufzustand.kontakt.stellen) {
    const int slave = kontaktpaare(s.satz)[s.paar].knoten;
    ort.push_back(knotenort(slave) + vektor(knotenverschiebungen(slave)));
  }
  Werte weite = weiten_bestimmen(ort);
  return {.ort = std::move(ort), .weite = std::move(weite)};
}

// Conjugate gradients: the forces of closed places change until they have no gap. One solve a step, for ten places as for
// a hundred thousand. Rounding makes them forget where they have been, what was learned doesn't.
void zudruecken(Fuge& f, double genau, Halbraum& halbraum) {
  constexpr int hoechstens = 1000;
  constexpr std::size_t am_stueck = 30;
  constexpr double nichts = 1e-13;
  const auto ueberstand = [&] {
    Werte r(f.luft.size());
    for (std::size_t i = 0; i < r.size(); ++i) r[i] = f.zu[i] ? -f.luft[i] : 0;
    return r;
  };
  std::vector<Kontaktantwort> antworten;
  Werte r = ueberstand(), p;
  double quadrat = 0, groesste = 0;
  for (int i = 0; i < hoechstens && groesster_betrag(r) > genau; ++i) {
    const bool von_vorn = i == 0 || antworten.size() == am_stueck;
    if (von_vorn) {
      lernen(halbraum, std::exchange(antworten, {}));
      geschlossene_zerlegen(halbraum, f.zu);
    }
    Werte z = kraefte_schaetzen(halbraum, r);
    const double vorher = std::exchange(quadrat, produkt(r, z));
    p = von_vorn ? std::move(z) : summe(std::move(z), quadrat / vorher, p);
    Werte oeffnung = oeffnung_unter_kraft(f, p);
    const double arbeit = produkt(p, oeffnung), nachgiebigkeit = arbeit / produkt(p, p);
    groesste = std::max(groesste, nachgiebigkeit);
    if (!(nachgiebigkeit > nichts * groesste)) break;  // a rigid part touches in more places than it has ways to move
    kraft_aendern(f, p, quadrat / arbeit, oeffnung);
    r = ueberstand();
    if (!halbraum.faktor.empty()) antworten.push_back({p, std::move(oeffnung)});
  }
  lernen(halbraum, antworten);
}

// Closed places that pull, and open ones that get through.
std::vector<std::size_t> falsche_stellen(const Fuge& f, double genau) {
  const double zug = -1e-8 * groesster_betrag(f.kraft);
  std::vector<std::size_t> falsch;
  for (std::size_t i = 0; i < f.zu.size(); ++i)
    if (f.zu[i] ? f.kraft[i] < zug : f.luft[i] < -genau) falsch.push_back(i);
  return falsch;
}

// They change sides, and whoever opens loses its force.
void seiten_wechseln(Fuge& f, const std::vector<std::size_t>& stellen) {
  Werte weg(f.kraft.size());
  for (const std::size_t i : stellen) {
    f.zu[i] = !f.zu[i];
    if (!f.zu[i]) weg[i] = -f.kraft[i];
  }
  if (groesster_betrag(weg) > 0) kraft_aendern(f, weg, 1, oeffnung_unter_kraft(f, weg));
}

// One change at a time, from forces that push to others that push: the energy that is left shrinks with each, so this ends, if
// closed gaps are exactly 0. On the way to forces that would pull, the first place to lose its own opens. Where all push, the
// deepest gap closes.
void vorsichtig_wechseln(Fuge& f, const Fuge& vorher, const std::vector<std::size_t>& falsch) {
  double weit = 1;
  std::vector<std::size_t> stellen;
  for (const std::size_t i : falsch) {
    if (!f.zu[i]) continue;
    const double kraft = std::max(vorher.kraft[i], 0.), anteil = kraft / (kraft - f.kraft[i]);
    if (anteil < weit) stellen.clear();
    if (anteil <= weit) weit = anteil, stellen.push_back(i);
  }
  if (stellen.empty())
    return seiten_wechseln(f, {*std::ranges::min_element(falsch, {}, [&](std::size_t i) { return f.luft[i]; })});
  f.kraft = summe(vorher.kraft, weit, summe(std::move(f.kraft), -1, vorher.kraft));
  f.luft = summe(vorher.luft, weit, summe(std::move(f.luft), -1, vorher.luft));
  seiten_wechseln(f, stellen);
}

// Forces >= 0 with gaps >= 0, and one of both 0 at each place; `luft` are the gaps under the forces so far. All places that are
// wrong change sides at once, as long as that helps. Who touches is soon clear: the gaps are only closed exactly when it is.
void stellen_schliessen(const Werte& luft, double genau, Halbraum& halbraum) {
  constexpr int versuche = 1000, langmut = 10, rueckgaben = 20;
  constexpr double grob = 0.1, feiner = 0.01, weicher = 1e-5;
  auto& stellen = laufzustand.kontakt.stellen;
  kontaktloesung_vorbereiten();
  Fuge f{luft, kraefte_lesen(), {}, nachgiebigkeiten_bestimmen(), kraefte_lesen()};
  for (double& w : f.weich) w *= weicher;
  const bool bekannt = groesster_betrag(f.kraft) > 0;
  for (std::size_t i = 0; i < luft.size(); ++i) f.zu.push_back(f.kraft[i] > 0 || (!bekannt && luft[i] < -genau));
  std::size_t wenigste = luft.size() + 1;
  double grenze = std::max(genau, grob * groesster_betrag(luft));
  for (int versuch = 1, geduld = langmut, zurueck = 0; versuch <= versuche && !fehler_anzahl(); ++versuch) {
    debug(formatiert("    %i. Kontaktiteration, Bestimmung der Kontaktpunkte", versuch));
    const Fuge vorher = f;
    zudruecken(f, geduld < 0 ? genau : grenze, halbraum);
    const std::vector<std::size_t> falsch = falsche_stellen(f, grenze);
    if (falsch.empty() && grenze <= genau) {
      if (weiches_zurueckgeben(f) > genau && ++zurueck < rueckgaben) continue;
      for (std::size_t i = 0; i < f.kraft.size(); ++i) stellen[i].kraft = std::max(f.kraft[i], 0.);
      return;
    }
    geduld = falsch.size() < wenigste ? langmut : geduld - 1;
    wenigste = std::min(wenigste, falsch.size());
    if (falsch.empty())
      grenze = std::max(genau, feiner * grenze), wenigste = luft.size() + 1;
    else if (geduld < 0)
      vorsichtig_wechseln(f, vorher, falsch);
    else
      seiten_wechseln(f, falsch);
  }
  if (!fehler_anzahl()) berechnung_fehler(FEHLER, " Es ist nicht zu bestimmen, welche Kontaktpunkte sich beruehren");
}

// Where a node has two places, the first one counts.
void kraefte_ablegen() {
  for (int i = 1; i <= randbedingungen_anzahl(); ++i)
    if (kann_sich_oeffnen(randbedingungstyp_lesen(i)))
      for (Kontaktpaar& p : kontaktpaare(i)) p.kraft = 0;
  for (const Kontaktstelle& s : std::views::reverse(laufzustand.kontakt.stellen))
    if (s.kraft > 0) kontaktpaare(s.satz)[s.paar].kraft = float2integer(static_cast<float>(s.kraft));
}

// Those of the last iteration are almost right.
void kraefte_wiederfinden() {
  for (Kontaktstelle& s : laufzustand.kontakt.stellen)
    s.kraft = static_cast<double>(integer2float(kontaktpaare(s.satz)[s.paar].kraft));
}

double groesster_weg(const auto& weg) {  // of a node
  double groesster = 0;
  for (int k = 1; k <= knoten_anzahl(); ++k)
    if (strukturknoten(k)) groesster = std::max(groesster, laenge(vektor(weg(k))));
  return groesster;
}
double groesste_verschiebung() { return groesster_weg(knotenverschiebungen); }

// What the faces take from the way that the load would have without them: the work of half their forces.
double widerstand_bestimmen(const Werte& weg) {
  constexpr double genau = 1e-10;
  auto& stellen = laufzustand.kontakt.stellen;
  std::vector<Kontaktstelle> gemerkt = stellen;
  std::swap(gemerkt, stellen);  // whoever asks holds on to the places themselves
  gehaltene_weglassen();
  Werte luft = oeffnung_bestimmen(weg);
  for (std::size_t i = 0; i < luft.size(); ++i) luft[i] += stellen[i].abstand;
  Halbraum halbraum = halbraum_bestimmen();
  stellen_schliessen(luft, genau * groesster_betrag(weg), halbraum);
  const double arbeit = -0.5 * produkt(kraefte_lesen(), luft);
  std::swap(gemerkt, stellen);
  return arbeit;
}

constexpr double weiche_federn = 1e-8;  // hardly stiffer than a sheet that is 600 times as long as it is thick

// Springs at the places of all bodies, or of those that nothing else holds.
void federn_anbringen() {
  Werte& federn = laufzustand.kontakt.federn;
  const double federanteil = laufzustand.kontakt.federanteil;
  const bool alle = federanteil > weiche_federn;
  const std::vector<char> lose = alle ? std::vector<char>() : knoten_ohne_halt(), beteiligt = beteiligte_bestimmen();
  for (int k = 1; k <= grafzeiger_lesen()[0]; ++k)
    for (int i = 0; strukturknoten(k) && (alle || lose[k]) && i < knotenfreiheitsgradanzahl(k); ++i) {
      const int g = ersterknotenfreiheitsgrad(k) + i;
      if (!beteiligt[g] || *knotenfixierung(k) >> i & 1) continue;
      double& diagonale = Amat_lesen()[grafdiagonaladresse(k) + i * (i + 3) / 2];
      const double neu = federanteil * (diagonale - federn[g]);
      diagonale += neu - federn[g];
      federn[g] = neu;
    }
}

void mit_neuer_matrix_loesen(double* x) {
  ldlt_zerlegung(Amat_lesen());
  const Werte loesung = loesen(laufzustand.reaktionen.rechte_seite);
  std::copy(loesung.begin() + 1, loesung.end(), x + 1);
}

void federn_verstaerken(double faktor, double* x) {
  laufzustand.kontakt.federanteil *= faktor;
  federn_anbringen();
  mit_neuer_matrix_loesen(x);
}

// A stressed body that turns takes its stress along: with large strains it is as if it wanted to fall over, and an arch that
// snaps through gives way to any force. Contact could prevent neither in a solve that knows forces only: the springs have to be
// stiffer than that. Pressed foam gives way sideways by itself, and needs as much as its own stiffness.
void gegen_umfallen_halten(double* x) {
  constexpr double hoechstens = 1, staerker = 10;
  const auto faellt_um = [] {
    const double* pivot = Dmat_lesen();
    return std::any_of(pivot, pivot + gesamtfreiheitsgrade_lesen(), [](double p) { return p < 0; });
  };
  double& federanteil = laufzustand.kontakt.federanteil;
  while (stationaer() && geometrisch_nichtlinear() && federanteil < hoechstens && faellt_um()) federn_verstaerken(staerker, x);
}

// How a loose body begins to move where springs let go of these forces: along its contact, or away from it.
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
  const Werte oeffnung = oeffnung_bestimmen(std::move(weg));
  const bool gleitet = std::ranges::all_of(oeffnung, [=](double o) { return o < am_kontakt / 2; });
  return formatiert(gleitet ? "\n es gleitet am Knoten > %i <, denn Kontakte haben keine Reibung."
                              "\n Eine Lagerung quer zum Kontakt haelt es"
                            : "\n es loest sich am Knoten > %i < von ihm",
                    knotennummer_lesen(knoten));
}

// The gaps that a way leaves.
Werte spalte_bestimmen(const Werte& weg) {
  Werte luft = oeffnung_bestimmen(weg);
  for (std::size_t i = 0; i < luft.size(); ++i) luft[i] += laufzustand.kontakt.stellen[i].abstand;
  return luft;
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

// Let go of this force, the springs let bodies go this way. Do these only move along their contact then, or away from it?
bool bewegt_sich_frei(const Werte& kraft, const Werte& weg) {
  constexpr double fast_nichts = 1e-3;
  const auto& [stellen, kraefte, federn, federanteil, beschleunigung, halt, gemeldet] = laufzustand.kontakt;
  Werte gebogen = kraft;
  for (std::size_t d = 1; d < gebogen.size(); ++d) gebogen[d] -= federn[d] * weg[d];
  if (!(norm(gebogen) < fast_nichts * norm(kraft))) return false;
  const Werte oeffnung = oeffnung_bestimmen(weg);
  for (std::size_t s = 0; s < stellen.size(); ++s)
    if (stellen[s].kraft > 0 && std::abs(oeffnung[s]) > fast_nichts * groesster_betrag(weg)) return false;
  return true;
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
  if (stationaer() && geometrisch_nichtlinear() && groesster_betrag(federn) > 0) {
    Werte alle = weg;
    abhaengige_werte_bestimmen(alle.data());
    kontaktdrehung_addieren(alle.data(), getragen.data());
    abhaengige_entlasten(getragen.data());
    feste_entlasten(getragen.data());
  }
  for (std::size_t d = 1; d < getragen.size(); ++d) getragen[d] += federn[d] * weg[d];
  return getragen;
}

// What is tried until no spring carries anything.
struct Federlos {
  Werte last, loesung;
  Werte ausgleich;                // what the springs carry, given back as a load
  Werte getragen, fehlend, weg;   // what they carried at the last try, what is left of that, and where this would push the bodies
  std::vector<Versuch> versuche;  // until something else touches
  double bisher, weit = 0;        // the largest ways, before all tries and now
  double rest = 0, alles = 0;     // of `fehlend`, and of all forces
  bool geschlossen = false;       // nothing flies off any more
  bool leer = false, fast_leer = false;  // the springs carry nothing, and did so at the try before

  Federlos(double* x, Werte kraefte)
      : last(std::move(kraefte)), loesung(x, x + last.size()), ausgleich(last.size()), bisher(groesste_verschiebung()) {}
};

constexpr double federrest = 1e-7, kaum_etwas = 1e-5;  // of all forces: what springs may carry, and what nobody has to know

void rest_messen(Federlos& v, double fluglaenge) {
  v.getragen = zu_viel_getragen(v.loesung);
  v.fehlend = summe(v.getragen, -1, v.ausgleich);
  v.weit = groesster_betrag(v.loesung), v.alles = norm(v.last) + norm(laufzustand.kontakt.kraefte), v.rest = norm(v.fehlend);
  v.geschlossen = fluglaenge <= 10 * v.weit;
  v.fast_leer = std::exchange(v.leer, v.geschlossen && v.rest <= federrest * v.alles);
  v.weg = v.rest > 0 ? loesen(v.fehlend) : v.fehlend;
}

// A body that nothing holds along its contact goes on at once to where it is stopped. One that hardly anything pushes is held
// where it is: faces that have bent push more than flat ones, but far less than friction would hold. False for one that flies
// away.
bool koerper_gleitet(Federlos& v) {
  constexpr double reibung = 1e-2;
  auto& [stellen, kraefte, federn, federanteil, beschleunigung, halt, gemeldet] = laufzustand.kontakt;
  const double haltbar = v.bisher > 0 ? reibung : kaum_etwas;
  const double mal = bis_zur_beruehrung(v.weg, spalte_bestimmen(v.loesung)), strecke = mal * groesster_betrag(v.weg);
  if (v.leer || (v.rest <= haltbar * v.alles && strecke > std::max(v.bisher, v.weit))) {
    if (!gemeldet && v.rest > (v.bisher == 0 ? federrest : kaum_etwas) * v.alles) {
      gemeldet = true;
      berechnung_fehler(WARNUNG, std::string(kontakt_gleitet) + bewegung_beschreiben(v.fehlend));
    }
    for (Werte* f : {&halt, &v.last}) addieren(*f, -1, v.fehlend);
    std::ranges::fill(v.ausgleich, 0);
  } else if (strecke <= bauteilgroesse()) {
    for (std::size_t d = 1; d < v.weg.size(); ++d) v.ausgleich[d] += mal * federn[d] * v.weg[d];
  } else {
    return false;
  }
  v.versuche.clear();
  return true;
}

bool koerper_ruht(const Federlos& v) {
  return v.leer && (v.fast_leer || groesster_betrag(v.weg) <= federrest * std::max(v.bisher, v.weit));
}

void neu_versuchen(Federlos& v) {
  constexpr std::size_t gemischt = 8;
  if (!v.geschlossen || (!v.versuche.empty() && v.rest > 2 * norm(v.versuche.back().fehlend)))
    v.versuche.clear();  // others touch
  if (v.versuche.size() > gemischt) v.versuche.erase(v.versuche.begin());
  v.versuche.push_back({std::move(v.getragen), v.fehlend});
  v.ausgleich = versuche_mischen(v.versuche);
}

// The springs must not carry anything: what they do is given back as a load, until nothing is left of it. Returns what they can't
// let go of, since a body would fly away: empty where contact holds all of them.
Werte ohne_federn_loesen(Achtknotenseiten& acht, double* x) {
  constexpr int hoechstens = 100;
  constexpr double fugenrest = 1e-7;
  auto& [stellen, kraefte, federn, federanteil, beschleunigung, halt, gemeldet] = laufzustand.kontakt;
  Federlos v(x, laufzustand.reaktionen.rechte_seite);  // the solve has used up its own
  feste_entlasten(v.last.data());
  kraefte_wiederfinden();
  kraefte = druck_bestimmen(kraefte_lesen());
  if (groesster_betrag(kraefte) > 0) v.loesung = loesen(summe(v.last, 1, kraefte));
  const double steifste = std::max(groesster_betrag(federn), 1e-300);
  Halbraum halbraum = halbraum_bestimmen();
  for (int i = 0; i < hoechstens && !fehler_anzahl(); ++i) {
    const Werte luft = spalte_bestimmen(v.loesung);
    const double fluglaenge = groesster_betrag(v.loesung);  // of a loose body far more than what it is pressed together by
    const double tiefste = luft.empty() ? 0 : -std::ranges::min(luft);  // a part that is too thick has not moved yet
    const double grob = fugenrest * std::max({fluglaenge, v.bisher, tiefste});
    const double spuerbar =
        federrest / 10 * (norm(v.last) + norm(kraefte)) / steifste;  // stiff springs feel what is left of a gap
    stellen_schliessen(luft, std::clamp(spuerbar, grob / 1000, grob), halbraum);
    kraefte = druck_bestimmen(kraefte_lesen());
    v.loesung = loesen(summe(summe(v.last, 1, v.ausgleich), 1, kraefte));

    rest_messen(v, fluglaenge);
    const bool frei = v.geschlossen && bewegt_sich_frei(v.fehlend, v.weg);
    if (frei ? koerper_gleitet(v) : !koerper_ruht(v)) {
      if (!frei) neu_versuchen(v);
    } else if (eingesunkene_anfuegen(acht, v.loesung.data())) {  // before that neither rest nor fall is certain
      kraefte = druck_bestimmen(kraefte_lesen());
      halbraum = halbraum_bestimmen();
      v.versuche.clear();
    } else if (frei) {
      break;
    } else {
      std::copy(v.loesung.begin() + 1, v.loesung.end(), x + 1);
      addieren(halt, -1, v.fehlend);
      return {};
    }
    v.loesung = loesen(summe(summe(v.last, 1, v.ausgleich), 1, kraefte));
  }
  return std::move(v.fehlend);
}

// When a step begins, supports have moved their nodes already, maybe through the other part, and nothing has followed them. So
// the places are those that the parts had before.
void stellen_vor_dem_sprung_suchen() {
  auto& [schritt, weg] = laufzustand.lagersprung;
  const double* sprung = bvek_lesen() + gesamtfreiheitsgrade_lesen() + 1;
  if (std::exchange(schritt, zeitschritt_lesen()) != zeitschritt_lesen()) weg.assign(sprung, sprung + vektorlaenge());
  std::vector<std::pair<float*, float>> gefuehrte;
  for (int k = 1; k <= knoten_anzahl(); ++k)
    for (int i = 0; i < 3 && strukturknoten(k); ++i)
      if (const double w = weg[ersterknotenfreiheitsgrad(k) + i]; w != 0) {
        float& u = knotenverschiebungen(k)[i];
        gefuehrte.emplace_back(&u, u);
        u = static_cast<float>(static_cast<double>(u) - w);
      }
  kontaktstellen_suchen();
  for (const auto& [u, wert] : gefuehrte) *u = wert;
  for (Kontaktstelle& s : laufzustand.kontakt.stellen) {
    for (const auto& [d, wert] : s.richtung) s.gefuehrt += wert * weg[d];
    s.abstand += s.gefuehrt;
  }
}

Werte mit_kontakt_loesen(double* x) {
  gegen_umfallen_halten(x);
  Achtknotenseiten acht = kontaktstellen_vollenden(x, [x] { return widerstand_bestimmen({x, x + vektorlaenge()}); });
  gehaltene_weglassen();
  gehaltene_auslassen(acht);
  return ohne_federn_loesen(acht, x);
}

// Small strains no longer tell where a part has turned that far, even if it came to rest.
bool weit_bewegt() {
  constexpr double weit = 0.01;
  return std::max(groesste_verschiebung(), laufzustand.letzte_aenderung) > weit * bauteilgroesse();
}

// Iterations get shorter. One that goes much farther than the last turns a part in its hollow, and the next would throw it out.
// Only then does the matrix get to know hollows. Without that, a part that may turn freely is held where it is; with it, it is no
// longer free, and would follow the rounding of each iteration.
bool dreht_durch(const double* x) {
  constexpr double ploetzlich = 3;
  return stationaer() && !geometrisch_nichtlinear() && iteration_lesen() > 1 && !laufzustand.muldensteif && !fehler_anzahl() &&
         groesster_weg([=](int k) { return x + ersterknotenfreiheitsgrad(k); }) > ploetzlich * laufzustand.letzte_aenderung &&
         !weit_bewegt();
}

}  // namespace

bool kontakt_vorhanden() {
  return ersten_suchen(randbedingungen_anzahl(), [](int i) { return kann_sich_oeffnen(randbedingungstyp_lesen(i)); }) != 0;
}

void kontaktkraefte_einbauen(double* b) {
  for (const Werte* f : {&laufzustand.kontakt.kraefte, &laufzustand.kontakt.halt})
    for (std::size_t d = 1; d < f->size(); ++d) b[d] += (*f)[d];
}

void kontakt_vorbereiten() {
  if (!kontakt_vorhanden()) return;
  auto& [stellen, kraefte, federn, federanteil, beschleunigung, halt, gemeldet] = laufzustand.kontakt;
  for (std::size_t d = 1; d < kraefte.size(); ++d) bvek_lesen()[d] -= kraefte[d];  // they are found anew
  if (iteration_lesen() == 1) {
    for (std::size_t d = 1; d < halt.size(); ++d) bvek_lesen()[d] -= halt[d];
    halt.assign(vektorlaenge(), 0.);
    stellen_vor_dem_sprung_suchen();
  } else {
    kontaktstellen_suchen();
  }
  if (zeitschritt_lesen() == 1 && iteration_lesen() == 1) anfangslage_melden();

  federn.assign(vektorlaenge(), 0.);
  if (federanteil == 0) federanteil = weiche_federn;
  if (!stationaer()) return;  // inertia holds every body
  federn_anbringen();
  if (iteration_lesen() == 1) laufzustand.muldensteif = false;
  if (laufzustand.muldensteif && !weit_bewegt()) mulden_versteifen(Amat_lesen());
}

bool kontakt_trifft(const double* weg) {
  constexpr double rundung = 1e-5;
  kontaktstellen_suchen();
  return std::ranges::any_of(laufzustand.kontakt.stellen, [&](const Kontaktstelle& s) {
    double oeffnung = 0, betrag = 0;
    for (const auto& [d, wert] : s.richtung) oeffnung += wert * weg[d], betrag += std::abs(wert * weg[d]);
    return std::max(s.abstand, 0.) + oeffnung < -rundung * betrag;
  });
}

void vor_beruehrung_bremsen(double* weg) {
  constexpr double fugenrest = 1e-10;
  const Werte frei(weg, weg + vektorlaenge());
  kontaktstellen_vollenden(weg, [&] { return widerstand_bestimmen(frei); });
  gehaltene_weglassen();
  Werte luft = oeffnung_bestimmen(frei);
  for (std::size_t i = 0; i < luft.size(); ++i) luft[i] += std::max(laufzustand.kontakt.stellen[i].abstand, 0.);
  Halbraum halbraum = halbraum_bestimmen();
  stellen_schliessen(luft, fugenrest * groesster_betrag(frei), halbraum);
  const Werte dazu = loesen(druck_bestimmen(kraefte_lesen()));
  for (std::size_t d = 1; d < dazu.size(); ++d) weg[d] += dazu[d];
  abhaengige_werte_bestimmen(weg);
}

float kontakt_verschiebungen_hinzufuegen(double* x) {
  if (!kontakt_vorhanden()) return -1;
  const Zeitmessung zeit(ZEIT_LOESUNG);
  debug("  Beginn der Kontaktberechnung");
  auto& [stellen, kraefte, federn, federanteil, beschleunigung, halt, gemeldet] = laufzustand.kontakt;
  const Werte zuvor = kraefte, gehalten = halt;
  Werte losgelassen = mit_kontakt_loesen(x);
  if (dreht_durch(x)) {  // once more from where it was
    laufzustand.muldensteif = true;
    kraefte = zuvor, halt = gehalten;
    kontaktstellen_suchen();
    mulden_versteifen(Amat_lesen());
    mit_neuer_matrix_loesen(x);
    losgelassen = mit_kontakt_loesen(x);
  }
  if (!losgelassen.empty() && !fehler_anzahl())
    berechnung_fehler(FEHLER, " Ein Bauteil wird weder durch Lager noch durch seinen Kontakt gehalten" +
                                  bewegung_beschreiben(std::move(losgelassen)));
  for (std::size_t d = 1; d < kraefte.size(); ++d) laufzustand.reaktionen.rechte_seite[d] += kraefte[d];
  kraefte_ablegen();

  const auto zahl = std::ranges::count_if(stellen, [](const Kontaktstelle& s) { return s.kraft > 0; });
  debug(formatiert("    - Berechnungsdauer: %.2f sec -", zeit.sekunden()));
  debug(formatiert("  Ende der Kontaktberechnung, Anzahl der aktiven Kontaktpunkte: %i", static_cast<int>(zahl)));
  return zahl ? static_cast<float>(norm(summe(kraefte, -1, zuvor)) / norm(kraefte)) : 0;
}

}  // namespace korvex
