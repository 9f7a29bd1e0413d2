/*
 * Compares the chosen kind of computation with the settings, loads and materials of the deck. What
 * cannot be computed becomes an error; what is corrected or has no effect becomes a warning. The
 * one public function runs the checks in turn, and none stops the next, so one pass can report
 * several problems. They share the global parameters, and some are rewritten on the way: the step
 * length is settled before the check of optimisations compares it with the duration. Most checks
 * fill a table of conditions and texts first, then report each row that holds.
 */
#include "checks/verfahrenspruefung.h"

#include <set>
#include <string>

#include "checks/lastpruefung.h"
#include "checks/materialpruefung.h"
#include "elements/materialwerte.h"
#include "model/anforderung.h"
#include "model/einstellungen.h"
#include "model/element.h"
#include "model/fensterwarnungen.h"
#include "model/material.h"
#include "model/property.h"
#include "model/protokoll.h"
#include "model/randbedingung.h"
#include "model/text.h"
#include "model/topologie.h"

namespace korvex {

namespace {

void fehler(const std::string& text) { berechnung_fehler(FEHLER, text); }

// One factor other than 0 is enough.
bool rayleigh_gedaempft() { return rayleigh_daempfung_lesen(1) != 0 || rayleigh_daempfung_lesen(2) != 0; }

// Parts of a computation that this program does not carry out yet: better no result than a wrong one.
void nicht_berechenbares_melden() {
  struct Ausschluss {
    bool vorhanden;
    const char* was;
  };
  const auto bedingung = [](int typ) {
    // The search counts from 1 and gives 0 where nothing fits, so the comparison with 0 means
    // "there is one".
    return ersten_suchen(randbedingungen_anzahl(), [=](int i) { return randbedingungstyp_lesen(i) == typ; }) != 0;
  };
  // Tests a bit, since a property may carry several kinds of physics at once.
  const auto physik = [](int bit) {
    return ersten_suchen(property_anzahl(), [=](int p) { return (propertyphysik_lesen(p) & bit) != 0; }) != 0;
  };
  // The comparisons with >= rely on the order of the constants: eigenvalues come first among the
  // kinds that work with modes, and all above them count as well.
  const Ausschluss ausschluesse[] = {
      {physik(PHYSIK_FLUID) && berechnungsart() >= BERECHNUNG_EIGENWERTE, "Eigenwerte mit Stroemungen"},
      {physik(PHYSIK_FLUID) && freie_oberflaeche() && stationaer(), "Stationaere Stroemungen mit freier Oberflaeche"},
      {bedingung(R_KONTAKT) && berechnungsart() >= BERECHNUNG_EIGENWERTE,
       "Eigenwerte mit gleitenden Kontakten (mit SMALL SLIDING bleiben sie, wie sie am Anfang sind)"},
  };
  for (const Ausschluss& a : ausschluesse)
    if (a.vorhanden) fehler(formatiert(" Noch nicht berechnet werden: %s", a.was));
}

// A run is at least one step long.
void zeitschritte_pruefen() {
  const int art = berechnungsart();
  // Kinds without a course in time pass, even with a step of 0.
  if (art != BERECHNUNG_STATISCH && art != BERECHNUNG_DYNAMISCH && art != BERECHNUNG_MODAL_DYNAMISCH) return;
  // Written as a negation so that a value that is not a number fails too. The branch below can
  // then rely on both being positive.
  if (!(schrittweite() > 0 && berechnungsdauer() > 0))
    fehler(" Schrittweite und Dauer der Berechnung muessen groesser als null sein");
  else if (schrittweite() > berechnungsdauer()) {
    berechnung_fehler(
        WARNUNG, std::string(schritt_zu_lang) +
                     formatiert("\n > %s < statt > %s <. Unter *STATIC und *DYNAMIC steht zuerst der Schritt, dann die Dauer",
                                zahltext(berechnungsdauer()), zahltext(schrittweite())));
    // Has to follow the message, which quotes the old step. A step of 5 in a duration of 2 becomes
    // 2: the run is one step long.
    gleitparameter_schreiben(P_SCHRITTWEITE, berechnungsdauer());
  }
}

// An optimisation solves for a linear part at rest, with whole masses, under one load at a time.
void optimierung_pruefen() {
  const bool moden = berechnungsart() >= BERECHNUNG_EIGENWERTE, topologie = topologie_optimierung() != 0;
  const auto bedingung = [](auto gilt) {
    return ersten_suchen(randbedingungen_anzahl(), [=](int i) { return gilt(randbedingungen_lesen(i)); }) != 0;
  };
  // Whatever brings masses into play: modes, motion, inertia relief, or gravity that counts as a
  // load.
  const bool schwer = moden || !stationaer() || inertiarelief_lesen() ||
                      bedingung([](const int* b) { return b[RW_TYP] == R_SCHWERKRAFT && ist_last(b); });
  std::set<int> amplituden;  // all loads that grow alike ask for one shape
  for (int i = 1; i <= randbedingungen_anzahl(); ++i)
    if (const int* b = randbedingungen_lesen(i); ist_last(b)) amplituden.insert(b[RW_AMPLITUDE]);
  // Loads on the curves 2, 2 and 5 leave two entries in the set, so with a step of 0.5 in a
  // duration of 1 the shape would follow a changing mix. Curves 2, 2 and 2 leave one entry and
  // give no hint, nor does a run of a single step.
  const bool wechselnd = !moden && schrittweite() < berechnungsdauer() && amplituden.size() > 1;
  const auto volumen_dehnt_sich = [](int e) {
    const int material = propertymaterial_lesen(elementproperty_lesen(e));
    // A property may have no material: the test for > 0 must stand before its table is read.
    return elementgestalt(elementtyp_lesen(e)).dimension == 3 && material > 0 &&
           materialwerte_lesen(material, MATERIAL_AUSDEHNUNG);
  };
  const bool dehnt_sich = topologie && temperatur_definiert() && ersten_suchen(element_anzahl(), volumen_dehnt_sich);
  const struct {
    bool gilt;
    const char* text;
  } hinweise[] = {
      {moden && radius_optimierung(),
       " *RADIUS OPTIMIZATION wirkt nicht in Berechnungen mit Eigenformen:\n es zaehlen die Radien der Sections"},
      {topologie && moden && !neustartanforderung(),
       " Ohne *RESTART aus einer Topologieoptimierung hat das Bauteil ueberall\n den gleichen Fuellgrad"},
      {topologie && schwer, " Massen zaehlen ganz, auch wo die Topologieoptimierung Material wegnimmt"},
      {topologie && !moden && (geometrisch_nichtlinear() || ersten_suchen(material_anzahl(), plastisch)),
       " Mit *TOPOLOGY OPTIMIZATION wird linear und elastisch gerechnet"},
      {!moden && dehnt_sich, " Mit *TOPOLOGY OPTIMIZATION dehnen sich Volumenelemente nicht durch Waerme"},
      {(topologie || radius_optimierung()) && berechnungsart() == BERECHNUNG_DYNAMISCH,
       " Bauteile werden in Ruhe geformt, mit *STATIC"},
      {(topologie || radius_optimierung()) && wechselnd,
       " Die Optimierung folgt den Lasten jedes Zeitschritts: am Ende ist das Bauteil\n"
       " fuer die des letzten geformt, nicht fuer alle"},
  };
  for (const auto& h : hinweise)
    if (h.gilt) berechnung_fehler(WARNUNG, h.text);
  // Stays behind the table, where the hint on linear computation asks for the same setting.
  // Cleared earlier, a deck with large strains but nothing plastic would lose that hint.
  if (topologie && !moden) parameter_schreiben(P_GEOMETRISCH_NICHTLINEAR, 0);  // strains of no load would steer it
}

// What the deck says, and this kind of computation takes no notice of.
void unbeachtetes_melden() {
  const int art = berechnungsart();
  // Eigenvalues alone are "formen"; "bewegung" is every kind above them, and "moden" covers both.
  const bool formen = art == BERECHNUNG_EIGENWERTE, moden = art >= BERECHNUNG_EIGENWERTE,
             bewegung = moden && !formen;  // put together from modes
  const bool modal_gedaempft = amplitude_der_modalen_daempfung() != 0, gross = geometrisch_nichtlinear() != 0;
  // A restart with large strains brings a state already computed, so neither these nor rubber are
  // listed as ignored below. Plasticity still is.
  const bool vorgespannt = gross && neustartanforderung();
  const auto dehnt_sich = [](int m) { return materialwerte_lesen(m, MATERIAL_AUSDEHNUNG) != nullptr; };
  // Takes both: a condition that heats, and a material that expands.
  const bool waerme = ersten_suchen(randbedingungen_anzahl(), erwaermt) && ersten_suchen(material_anzahl(), dehnt_sich);

  // Only motion from modes asks for the real behaviour. The empty one keeps the lines on
  // plasticity and rubber silent for other kinds, as they do not test the kind themselves.
  const Materialverhalten material = bewegung ? materialverhalten() : Materialverhalten{};
  std::string nichtlineares;
  // Puts a comma before every name but the first: large strains and rubber give "NONLINEAR STRAIN,
  // *HYPERELASTIC".
  const auto nennen = [&](bool gilt, const char* was) {
    nichtlineares += gilt ? (nichtlineares.empty() ? "" : ", ") + std::string(was) : "";
  };
  nennen(bewegung && gross && !vorgespannt, "NONLINEAR STRAIN");
  nennen(material.fliesst, "*PLASTIC");
  nennen(material.gummi && !vorgespannt, "*HYPERELASTIC");

  // Must come after the names are collected, since one row tests the list and copies it into its
  // text.
  const struct {
    bool gilt;
    std::string text;
  } hinweise[] = {
      {art == BERECHNUNG_DYNAMISCH && modal_gedaempft, std::string(modale_daempfung_wirkungslos)},
      {moden && parameter_lesen(P_INERTIARELIEF), " Inertia Relief wirkt nicht in Berechnungen mit Eigenformen"},
      {art == BERECHNUNG_RANDOM_RESPONSE && bewegte_lager(),
       std::string(lager_ohne_anregung) + "\n GRAV auf allen Elementen ist die Beschleunigung des Fusspunkts,\n"
                                          " und Verschiebungen zaehlen von ihm aus"},
      // Modes see loads only as what swings. Who wants a stretched string has to stretch it first.
      {formen && gross && !vorgespannt && (ersten_suchen(randbedingungen_anzahl(), bedingung_wirkt) || bewegte_lager()),
       " Das Bauteil schwingt um seinen Zustand ohne Lasten und Temperaturen.\n"
       " Mit *RESTART zaehlt der, den eine Berechnung mit ihnen ergeben hat"},
      {!nichtlineares.empty(), std::string(bewegung_linear) + "\n " + nichtlineares + "\n *DYNAMIC rechnet damit"},
      {bewegung && waerme && !neustartanforderung(),
       std::string(bewegung_ohne_waerme) + "\n *DYNAMIC dehnt es, und mit *RESTART schwingt es um einen gedehnten Zustand"},
      {bewegung && modal_gedaempft && rayleigh_gedaempft(), std::string(rayleigh_wirkungslos)},
  };
  for (const auto& h : hinweise)
    if (h.gilt) berechnung_fehler(WARNUNG, h.text);
}

}  // namespace

void verfahren_pruefen() {
  // At rest nothing is damped: both factors go to 0, without a message.
  if (berechnungsart() == BERECHNUNG_STATISCH) {
    rayleigh_daempfung_schreiben(1, 0);
    rayleigh_daempfung_schreiben(2, 0);
  }
  // With a factor of 0.5 and a start from zero, a displacement of 2 would come out as 1. A factor
  // of 1 takes the solution whole.
  if (gesamtiterationen() < 2 || topologie_optimierung())    // which starts every iteration from zero
    gleitparameter_schreiben(P_VERSCHIEBUNGSRELAXATION, 1);  // half of the only solution is none
  // 0 means that no kind was chosen. The checks below still run and may add messages.
  if (berechnungsart() == 0) fehler(" Es wurde keine Berechnungsart festgelegt");
  zeitschritte_pruefen();
  // Holds for motion from modes as well, which has nothing to be put together from without them.
  if (berechnungsart() >= BERECHNUNG_EIGENWERTE && eigenwertanzahl() < 1)
    fehler(" Es muss mindestens ein Eigenwert verlangt werden");
  nicht_berechenbares_melden();
  optimierung_pruefen();
  unbeachtetes_melden();
  // Without damping the response at a resonance has no bound. Either sort will do; where both are
  // given, the check above has already warned that the Rayleigh part has no effect.
  if (berechnungsart() == BERECHNUNG_RANDOM_RESPONSE && amplitude_der_modalen_daempfung() == 0 && !rayleigh_gedaempft())
    fehler(" Bei einer stochastischen Anregung muss eine modale Daempfung oder eine\n Rayleigh-Daempfung definiert werden");
}

}  // namespace korvex
