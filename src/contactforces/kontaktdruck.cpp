#include "contactforces/kontaktdruck.h"

#include <algorithm>
#include <cmath>
#include <numeric>
#include <span>
#include <utility>

#include "contactforces/beruehrung.h"
#include "contactforces/fuge.h"
#include "contactforces/kontaktwege.h"
#include "contactforces/verklebt.h"
#include "couplings/abhaengige.h"
#include "model/arbeitsfelder.h"
#include "model/knoten.h"
#include "model/kopplungssatz.h"
#include "model/protokoll.h"
#include "model/randbedingung.h"
#include "model/vektor.h"
#include "platform/uhr.h"
#include "solver/drehhalt.h"
#include "solver/ldlt.h"

namespace korvex {

namespace {

// ---- Forces, and what they open

// The forces of all places on the solver's unknowns.
Werte druck_bestimmen(const Werte& kraft) {
  const auto& stellen = laufzustand.kontakt.stellen;
  Werte f(vektorlaenge());
  for (std::size_t i = 0; i < stellen.size(); ++i)
    for (const auto& [d, wert] : stellen[i].richtung) f[d] += kraft[i] * wert;
  abhaengige_entlasten(f.data());
  return f;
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

void kraefte_schreiben(const Werte& kraft) {
  auto& stellen = laufzustand.kontakt.stellen;
  for (std::size_t i = 0; i < stellen.size(); ++i) stellen[i].kraft = kraft[i];
}

// How far each of the solver's unknowns gives way to a force of 1 where nothing else does. Of one that leads a whole body the
// matrix knows nothing but its spring.
Werte unbekannte_nachgiebigkeiten() {
  Werte nachgiebigkeit(vektorlaenge()), federn = laufzustand.kontakt.federn;
  const Werte gefedert = groesster_betrag(federn) > 0 ? steifigkeit_bestimmen() : Werte(vektorlaenge());
  federn.resize(vektorlaenge());
  for (int k = 1; k <= grafzeiger_lesen()[0]; ++k)
    for (int i = 0; strukturknoten(k) && i < knotenfreiheitsgradanzahl(k); ++i) {
      const int g = ersterknotenfreiheitsgrad(k) + i;
      double steifigkeit = Amat_lesen()[grafdiagonaladresse(k) + i * (i + 3) / 2];
      if (federn[g] > 0) steifigkeit = std::max(steifigkeit, gefedert[g]);
      if (steifigkeit > 0 && !(*knotenfixierung(k) >> i & 1)) nachgiebigkeit[g] = 1 / steifigkeit;
    }
  return nachgiebigkeit;
}

// The same by place. 0: nothing is known of it.
Werte nachgiebigkeiten_bestimmen() {
  Werte nachgiebigkeit = unbekannte_nachgiebigkeiten(), ergebnis;
  for (int i = kopplungs_anzahl(); i > 0; --i) {  // whoever leads comes later, and lends what it gives way by
    const int* k = kopplungen_lesen(i);
    double& eigene = nachgiebigkeit[termfreiheitsgrad(k[2])] = 0;
    for (const Kopplungsterm& t : kopplungsterme(k)) eigene += t.anteil() * t.anteil() * nachgiebigkeit[t.freiheitsgrad()];
  }
  for (const Kontaktstelle& s : laufzustand.kontakt.stellen) {
    double& summe = ergebnis.emplace_back(0);
    for (const auto& [d, wert] : s.richtung) summe += wert * wert * nachgiebigkeit[d];
  }
  return ergebnis;
}

// ---- Few touch: C tells the solver's answers beforehand

// The gaps that forces leave, counted from where both were known.
struct Lage {
  Werte luft, kraft;
};

Fuge fuge_der_wege(const Kontaktwege& w, const Lage& anfang, const Lage& jetzt, double genau) {
  Fuge f{.luft = {}, .kraft = {}, .zu = {}, .eigene = w.eigene};
  Werte dazu;
  for (std::size_t i = 0; i < w.stellen.size(); ++i) {
    const std::size_t s = w.stellen[i];
    const bool da = s != keine_stelle;
    dazu.push_back(da ? jetzt.kraft[s] - anfang.kraft[s] : 0);
    f.luft.push_back(beweglich(w, i) ? anfang.luft[s] : 0);
    f.kraft.push_back(da ? jetzt.kraft[s] : 0);
    f.zu.push_back(beweglich(w, i) && (jetzt.kraft[s] > 0 || jetzt.luft[s] < -genau));
  }
  addieren(f.luft, 1, oeffnung_unter_kraft(w, dazu));
  return f;
}

// Who gets through, or has a force, and is not among them yet.
std::vector<std::size_t> neue_stellen(const Kontaktwege& w, const Lage& jetzt, double genau) {
  std::vector<char> bekannt(jetzt.luft.size());
  for (const std::size_t s : w.stellen)
    if (s != keine_stelle) bekannt[s] = 1;
  std::vector<std::size_t> neue;
  for (std::size_t s = 0; s < bekannt.size(); ++s)
    if (!bekannt[s] && (jetzt.kraft[s] > 0 || jetzt.luft[s] < -genau)) neue.push_back(s);
  return neue;
}

// Bodies that nothing holds apart get through everywhere: some places do at first, of neighbours the deepest. Any of them tell
// better how many will touch.
std::vector<std::size_t> auswaehlen(const std::vector<std::size_t>& neue, const Lage& jetzt, std::size_t auf_einmal,
                                    bool beliebige) {
  const std::size_t schritt = (neue.size() + auf_einmal - 1) / auf_einmal;
  std::vector<std::size_t> auswahl;
  for (std::size_t i = 0; i < neue.size(); i += schritt) {
    const std::span<const std::size_t> nachbarn(&neue[i], std::min(schritt, neue.size() - i));
    const auto tiefster = std::ranges::min_element(nachbarn, {}, [&](std::size_t s) { return jetzt.luft[s]; });
    const std::size_t einer = beliebige ? nachbarn.front() : *tiefster;
    for (const std::size_t s : nachbarn)
      if (s == einer || jetzt.kraft[s] > 0) auswahl.push_back(s);
  }
  return auswahl;
}

Nachgeben nachgeben_der_wege(Kontaktwege& w) {
  return {.oeffnung = [&w](const Werte& kraft) { return oeffnung_unter_kraft(w, kraft); },
          .zerlegen = [&w](const std::vector<char>& zu) { return geschlossene_zerlegen(w, zu); },
          .schaetzen = [&w](const Werte& luft) { return kraefte_schaetzen(w, luft); }};
}

// How far the places of C are wrong, since it is rounded.
double abweichung(const Kontaktwege& w, const Lage& jetzt) {
  double groesste = 0;
  for (std::size_t i = 0; i < w.stellen.size(); ++i) {
    if (!beweglich(w, i)) continue;
    const double luft = jetzt.luft[w.stellen[i]];
    groesste = std::max(groesste, jetzt.kraft[w.stellen[i]] > 0 ? std::abs(luft) : -luft);
  }
  return groesste;
}

// How many will touch if those that get through are like those in C.
double erwartete(const Kontaktwege& w, const Lage& jetzt, std::size_t neue) {
  const auto zahl = static_cast<double>(w.stellen.size());
  const auto zu = std::ranges::count_if(w.stellen, [&](std::size_t s) { return s != keine_stelle && jetzt.kraft[s] > 0; });
  return zahl > 0 ? static_cast<double>(zu) * (1 + static_cast<double>(neue) / zahl) : 0;
}

// One solve tells the gaps of all places. Whoever gets through joins, until nobody does. false: too many touch, or C is of
// another iteration and not right enough.
bool mit_wegen_schliessen(const Werte& luft, double genau, const Werte& nachgiebigkeit, Kontaktwege& w) {
  constexpr std::size_t auf_einmal = 500, zur_probe = 250;
  Lage jetzt{luft, kraefte_lesen()}, anfang = jetzt;
  double zuletzt = 1e300;
  for (int runde = 1; !fehler_anzahl(); ++runde) {
    const bool nur_bekannte = runde == 1 && w.von_frueher;
    const std::vector<std::size_t> neue = nur_bekannte ? std::vector<std::size_t>() : neue_stellen(w, jetzt, genau);
    const bool probe = w.stellen.empty() && neue.size() > viele_stellen;
    if (erwartete(w, jetzt, neue.size()) > static_cast<double>(w.hoechstens)) return false;
    if (w.von_frueher) anfang = jetzt;
    if (neue.empty() && runde > 1) {
      const double falsch = abweichung(w, jetzt);
      const bool kaum_besser = falsch > zuletzt / 2;
      if (falsch > genau && kaum_besser && w.von_frueher) return false;
      if (falsch <= genau || kaum_besser) break;
      zuletzt = falsch;
      anfang = jetzt;
    }
    if (!stellen_dazunehmen(w, auswaehlen(neue, jetzt, probe ? zur_probe : auf_einmal, probe), nachgiebigkeit)) return false;
    if (w.stellen.empty()) break;
    debug(formatiert("    %i. Kontaktiteration, Bestimmung der Kontaktpunkte", runde));
    const Werte kraft = fuge_schliessen(fuge_der_wege(w, anfang, jetzt, genau), genau, nachgeben_der_wege(w));
    for (std::size_t i = 0; i < w.stellen.size(); ++i)
      if (w.stellen[i] != keine_stelle) jetzt.kraft[w.stellen[i]] = kraft[i];
    jetzt.luft = summe(anfang.luft, 1, oeffnung_unter_kraft(summe(jetzt.kraft, -1, anfang.kraft)));
  }
  kraefte_schreiben(jetzt.kraft);
  return true;
}

// What was told in the iteration before will do while it is about right.
bool mit_wegen_schliessen(const Werte& luft, double genau, const Werte& nachgiebigkeit, Fugenwissen& wissen) {
  std::shared_ptr<Kontaktwege>& wege = laufzustand.kontaktwege;
  const bool neu_gefunden = !std::exchange(wissen.wiedergefunden, true);
  if (wege && neu_gefunden && !stellen_wiederfinden(*wege)) wege.reset();
  for (;;) {
    const bool von_frueher = wege && wege->von_frueher;
    if (!wege) wege = std::make_shared<Kontaktwege>();
    if (mit_wegen_schliessen(luft, genau, nachgiebigkeit, *wege)) return true;
    wege.reset();
    if (!von_frueher) return false;
  }
}

// ---- Many touch: one solve for each step

std::shared_ptr<Verklebt> verklebt_anlegen(const Werte& nachgiebigkeit) {
  std::vector<std::size_t> alle(nachgiebigkeit.size());
  std::iota(alle.begin(), alle.end(), 0);
  std::vector<Einzelkraft> kraefte = einzelkraefte_bestimmen(alle);
  std::vector<char> starr = starre_bestimmen(kraefte, nachgiebigkeit, unbekannte_nachgiebigkeiten());
  const Matrixzerlegung& faktor = ldlt_faktor();
  return std::shared_ptr<Verklebt>(
      new Verklebt{.matrix = ldlt_matrix().matrix,
                   .kraefte = std::move(kraefte),
                   .starr = std::move(starr),
                   .eigene = nachgiebigkeit,
                   .speicher = laufzustand.faktorbudget - (faktor.ausgelagert ? 0 : speicherbedarf(faktor)),
                   .schritte_ohne = schritte_statt_kleber(faktor)});
}

Nachgeben nachgeben_der_koerper(Verklebt& v) {
  return {.oeffnung =
              [&v](const Werte& kraft) {
                Werte oeffnung = oeffnung_unter_kraft(kraft);
                for (std::size_t i = 0; i < oeffnung.size(); ++i)
                  if (v.starr[i]) oeffnung[i] = 0;
                return oeffnung;
              },
          .zerlegen = [&v](const std::vector<char>& zu) { return geschlossene_zerlegen(v, zu); },
          .schaetzen = [&v](const Werte& luft) { return kraefte_schaetzen(v, luft); }};
}

// Where no force opens a place, one that tries to would grow to many times the load. What little it does to the bodies changes
// with each iteration, and would throw places near it open and shut for ever.
void alle_schliessen(const Werte& luft, double genau, Werte nachgiebigkeit, Verklebt& v) {
  Fuge f{.luft = luft, .kraft = kraefte_lesen(), .zu = {}, .eigene = std::move(nachgiebigkeit)};
  const bool bekannt = groesster_betrag(f.kraft) > 0;
  v.genau = genau;
  for (std::size_t i = 0; i < luft.size(); ++i) {
    if (v.starr[i]) f.luft[i] = 0;
    f.zu.push_back(!v.starr[i] && (f.kraft[i] > 0 || (!bekannt && luft[i] < -genau)));
  }
  const std::vector<Haltewert> halt = freie_drehungen_halten(Amat_lesen());  // as in the factor of the run
  kraefte_schreiben(fuge_schliessen(std::move(f), genau, nachgeben_der_koerper(v)));
  halt_loesen(halt);
}

// Nobody gets through, and whoever has a force touches. Later iterations often begin like that: C would tell nothing new.
bool kraefte_stimmen(const Werte& luft, double genau) {
  return std::ranges::equal(laufzustand.kontakt.stellen, luft,
                            [=](const Kontaktstelle& s, double l) { return l >= -genau && (l <= genau || s.kraft == 0); });
}

}  // namespace

// Once too many have touched, they go on like that: places and matrix are still the same.
void stellen_schliessen(const Werte& luft, double genau, Fugenwissen& wissen) {
  if (kraefte_stimmen(luft, genau)) return;
  kontaktloesung_vorbereiten();
  Werte nachgiebigkeit = nachgiebigkeiten_bestimmen();
  if (!wissen.verklebt) {
    if (mit_wegen_schliessen(luft, genau, nachgiebigkeit, wissen)) return;
    wissen = {.verklebt = verklebt_anlegen(nachgiebigkeit)};
  }
  alle_schliessen(luft, genau, std::move(nachgiebigkeit), *wissen.verklebt);
}

Werte kraefte_lesen() {
  Werte kraft;
  for (const Kontaktstelle& s : laufzustand.kontakt.stellen) kraft.push_back(s.kraft);
  return kraft;
}

Werte druck_bestimmen() { return druck_bestimmen(kraefte_lesen()); }

Werte oeffnung_bestimmen(Werte weg) {
  abhaengige_werte_bestimmen(weg.data());
  Werte oeffnung;
  for (const Kontaktstelle& s : laufzustand.kontakt.stellen) {
    double& summe = oeffnung.emplace_back(0);
    for (const auto& [d, wert] : s.richtung) summe += wert * weg[d];
  }
  return oeffnung;
}

Werte spalte_bestimmen(const Werte& weg) {
  Werte luft = oeffnung_bestimmen(weg);
  for (std::size_t i = 0; i < luft.size(); ++i) luft[i] += laufzustand.kontakt.stellen[i].abstand;
  return luft;
}

std::vector<char> beteiligte_bestimmen() {
  std::vector<char> beteiligt(vektorlaenge());
  for (const Kontaktstelle& s : laufzustand.kontakt.stellen)
    for (const Kontaktanteil& a : s.richtung) beteiligt[a.freiheitsgrad] = 1;
  for (int i = 1; i <= kopplungs_anzahl(); ++i) {
    const int* k = kopplungen_lesen(i);
    if (!beteiligt[termfreiheitsgrad(k[2])]) continue;
    for (const Kopplungsterm& t : kopplungsterme(k)) beteiligt[t.freiheitsgrad()] = 1;
  }
  return beteiligt;
}

Werte steifigkeit_bestimmen() {
  const std::vector<char> beteiligt = beteiligte_bestimmen();
  Werte steifigkeit = laufzustand.kontakt.steifigkeit;
  for (int i = 1; i <= kopplungs_anzahl(); ++i) {  // whoever leads comes later
    const int* k = kopplungen_lesen(i);
    if (const int g = termfreiheitsgrad(k[2]); beteiligt[g])
      for (const Kopplungsterm& t : kopplungsterme(k)) steifigkeit[t.freiheitsgrad()] += t.anteil() * t.anteil() * steifigkeit[g];
  }
  return steifigkeit;
}

void kraefte_ablegen() {
  for (int i = 1; i <= randbedingungen_anzahl(); ++i)
    if (kann_sich_oeffnen(randbedingungstyp_lesen(i)))
      for (Kontaktpaar& p : kontaktpaare(i)) p.kraft = 0;
  for (const Kontaktstelle& s : laufzustand.kontakt.stellen)
    if (s.kraft > 0) kontaktpaare(s.satz)[s.paar].kraft = float2integer(static_cast<float>(s.kraft));
}

// Those of the last iteration are almost right.
void kraefte_wiederfinden() {
  for (Kontaktstelle& s : laufzustand.kontakt.stellen)
    s.kraft = static_cast<double>(integer2float(kontaktpaare(s.satz)[s.paar].kraft));
}

}  // namespace korvex
