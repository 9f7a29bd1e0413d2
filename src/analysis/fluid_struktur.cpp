#include "analysis/fluid_struktur.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <utility>
#include <vector>

#include "analysis/aufbau.h"
#include "analysis/augenblick.h"
#include "analysis/gleichgewicht.h"
#include "analysis/inertia_relief.h"
#include "analysis/liniensuche.h"
#include "analysis/lasten.h"
#include "analysis/loesung.h"
#include "analysis/physik.h"
#include "analysis/radius_optimierung.h"
#include "analysis/rechenprotokoll.h"
#include "analysis/topologie_optimierung.h"
#include "analysis/umdrehung.h"
#include "checks/stroemungspruefung.h"
#include "contactforces/blechseiten.h"
#include "contactforces/gleiten.h"
#include "contactforces/kontakt.h"
#include "contactforces/kontaktmeldungen.h"
#include "contactforces/kontaktstellen.h"
#include "couplings/drehabweichung.h"
#include "couplings/hebelarme.h"
#include "elements/biegefliessen.h"
#include "elements/fluidwerte.h"
#include "elements/plastizitaet.h"
#include "elements/stab.h"
#include "elements/volumen_gummi.h"
#include "flow/bewegte_raender.h"
#include "flow/freie_oberflaeche.h"
#include "flow/fsi_hintergrundnetz.h"
#include "flow/stroemungsloesung.h"
#include "formats/bof_datei.h"
#include "mesh/elementmass.h"
#include "model/arbeitsfelder.h"
#include "model/fensterwarnungen.h"
#include "model/knoten.h"
#include "model/protokoll.h"
#include "results/beobachtung.h"
#include "results/ergebnisausgabe.h"
#include "results/reaktionskraefte.h"
#include "solver/gradientenverfahren.h"
#include "solver/ldlt.h"

namespace korvex {

namespace {

constexpr double ruheanteil = 1e-6;  // of the largest: what changes by less rests

// One iteration; true when the step may end with it.
bool iteration_rechnen(int iteration, bool optimieren = true) {
  Iterationsbericht bericht;
  iteration_setzen(iteration);
  system_aufbauen();
  zuwachs_verkuerzen([] { system_aufbauen(); });
  if (fehler_anzahl()) return true;
  kontakt_vorbereiten();
  lose_teile_halten();
  reaktion_rechte_seite_merken(bvek_lesen());
  lineares_gleichungssystem_loesen();
  if (fehler_anzahl()) return true;
  double* zuwachs = bvek_lesen() + gesamtfreiheitsgrade_lesen() + 1;
  bericht.kontaktkonvergenz = kontakt_verschiebungen_hinzufuegen(zuwachs, !nichtlinear(), gummihinweis);
  reaktion_loesung_merken(zuwachs);
  if (!lose_teile_freigeben()) return fehler_anzahl() || iteration_rechnen(iteration, optimieren);
  if (inertia_relief_verlangt()) inertia_relief_starrbewegung_abziehen(zuwachs);
  zuwachs_merken();
  if (!berechnungsgroessen_zuweisen(bericht)) return true;
  ueberdrehungen_abziehen();
  protokoll_berechnung(iteration, zeit_lesen(), bericht);
  bewegte_randbedingungen_anpassen();
  fsi_hintergrundknoten_anpassen();
  if (optimieren) topologie_optimierung_anpassen(), radius_optimierung_anpassen();
  return konvergenz_pruefen(bericht);
}

// What is left over after the last step goes into no next one.
void ende_pruefen(bool ruht) {
  for (const Physik* p : physiken) p->ende_pruefen(ruht);
}

void werkstoffe_melden() {
  ueberdehnung_melden();
  biegefliessen_melden();
  gummischritt_melden();
}

// Nothing is left of the load case before.
void lastfall_beginnen() {
  for (int k = 1; k <= knoten_anzahl(); ++k)
    if (strukturknoten(k)) std::fill_n(knotenberechnungsgroessen(k), bewegungsfreiheitsgrade(k), 0.f);
  std::fill_n(plastizitaetsfeld_lesen() + 1, plastizitaet_anzahl(), 0.f);
  laufzustand.kontakt = {};
  laufzustand.lose_teile = {};
  blechseiten_vergessen();
}

// How much speed the flow still lacks after a step without rest: changes that shrink from iteration to iteration add up to no
// more than their series.
double fehlende_geschwindigkeit() {
  constexpr double ohne_ende = std::numeric_limits<double>::infinity();
  const std::vector<double>& unruhe = laufzustand.stroemung.unruhe;
  if (unruhe.size() < 3) return ohne_ende;
  const double letzte = unruhe.back(), verhaeltnis = std::sqrt(letzte / unruhe[unruhe.size() - 3]);
  return verhaeltnis < 1 ? ruheanteil * letzte * verhaeltnis / (1 - verhaeltnis) * laufzustand.stroemung.schnellste : ohne_ende;
}

// Returns false when the step used up its iterations without coming to rest.
bool schritt_rechnen() {
  if (lastfaelle_getrennt()) lastfall_beginnen();
  laufzustand.stroemung.unruhe.clear();
  const int optimierung = std::max(topologie_optimierung(), radius_optimierung());
  bool konvergiert = true, fertig = false;
  int k = 1;
  for (; k <= std::max(gesamtiterationen(), optimierung) && !fertig && !fehler_anzahl(); ++k) {
    konvergiert = iteration_rechnen(k) && druckstaebe_ruhen();
    fertig = konvergiert && (k >= 2 || gesamtiterationen() == 0);
  }
  if (optimierung && !fehler_anzahl()) konvergiert = iteration_rechnen(k, false);  // what the new shape bears is written
  return konvergiert || topologie_optimierung();  // which solves anew from zero each time, and never comes to rest
}

// The largest change by what counts as none: a millionth of the fastest, and for the pressure of what stops it. A flow that turns
// round is measured by its full speed.
double stroemungsunruhe(const Iterationsbericht& bericht) {
  const float *a = bericht.aenderung, *w = bericht.groesste_stroemung;
  auto& s = laufzustand.stroemung;
  const double u = std::max({w[0], w[1], w[2], s.hoechste}), dichte = charakteristische_dichte() / groesster_druckfaktor();
  const double v = std::max(ruheanteil * u, s.rauschen), druck = ruheanteil * std::max<double>(w[3], dichte * u * u);
  const double ruhig[stroemungsgroessen] = {v, v, v, druck, ruheanteil * w[4], ruheanteil * w[5]};
  s.schnellste = static_cast<float>(u);
  double unruhe = 0;
  for (int i = 0; i < stroemungsgroessen; ++i)
    if (a[i] != 0) unruhe = std::max(unruhe, std::abs(a[i]) / ruhig[i]);
  if (unruhe <= 1) s.hoechste = s.schnellste;
  return unruhe;
}

}  // namespace

// Displacements are floats: of 200 mm the seventh digit is noise. A small part in metres moves by less than the limit itself.
// What moves by no more than the rounding of its size has not moved. Near a buckling load the part gives way so easily that noise
// moves it to and fro by more than the limit: then the forces tell, as they do where places of a contact follow their own
// rounding. A part that has cooled down, or was let go, is measured by how hot it has been and how far it has gone.
int konvergenz_pruefen(const Iterationsbericht& bericht) {
  constexpr double grenze = ruheanteil, hoechster_anteil = 1e-5, nichts = 1e-14, entlastet = 1e-8;
  const double ganz = laufzustand.kontakt.schwung.anteil, gerundet = ganz < 1 ? 1e-3 : 1e-4;
  const double weg = bericht.groesster_weg, weitester = laufzustand.weitester_weg = std::max(laufzustand.weitester_weg, weg);
  const double ruhig = std::max(std::min(grenze * std::max(1., weg), hoechster_anteil * weg), nichts * bauteilgroesse());
  float& heisseste = laufzustand.hoechste_temperatur;
  heisseste = std::max(heisseste, bericht.hoechste_temperatur);
  const float* struktur = bericht.aenderung + stroemungsgroessen;
  const double gegangen = std::max({std::abs(struktur[0]), std::abs(struktur[1]), std::abs(struktur[2])}),
               aenderung = ganz > 0 ? gegangen / ganz : weg, vorher = std::exchange(laufzustand.letzte_aenderung, aenderung);
  const bool gleicher_kontakt = bericht.kontaktkonvergenz > 0 && bericht.kontaktkonvergenz <= gerundet;
  const bool pendelt = aenderung <= std::max(gerundet * weg, entlastet * weitester) && aenderung > vorher / 2 &&
                       (gleicher_kontakt || nur_rundung_uebrig());
  const bool uebriges_ruht = (aenderung <= ruhig || pendelt) && std::abs(bericht.temperaturaenderung) <= grenze * heisseste;
  std::vector<double>& unruhe = laufzustand.stroemung.unruhe;
  unruhe.push_back(stroemungsunruhe(bericht));
  const bool stroemung_ruht = unruhe.back() <= 1;
  if (!uebriges_ruht) unruhe.clear();  // what it does next moves the flow anew
  return stroemung_ruht && uebriges_ruht;
}

int fluid_struktur() {
  if (fehler_anzahl()) return fehler_anzahl();
  debug("Beginn Fluid-Strukturberechnung");
  rechenbeginn_protokollieren();
  ergebnisdatei_initialisieren(1, korvex_ergebnisdatei());
  beobachtungsknoten_initialisieren();
  stroemung_wanddruckkraft_initialisieren();
  fsi_hintergrundnetz_erzeugen();
  blechseiten_vergessen();

  constexpr double unerheblich = 1e-3;  // of the highest speed
  double hoechste = 0;
  std::vector<double> fehlend;  // by step without rest
  double zeit = 0;              // a float would be off by a tenth of a percent after 100 000 steps
  const double voller_schritt = wie_geschrieben(schrittweite());
  const auto weiter = [&] { return berechnungsdauer() - zeit > voller_schritt / 10; };
  const bool lastfaelle = lastfaelle_getrennt();
  for (int schritt = 1; weiter() && !fehler_anzahl(); ++schritt) {
    augenblick_rechnen(schritt);
    const double rest = berechnungsdauer() - zeit;
    if (rest < 0.999 * voller_schritt) gleitparameter_schreiben(P_SCHRITTWEITE, static_cast<float>(rest));  // the last one
    zeit = std::min<double>(zeit + voller_schritt, berechnungsdauer());
    zeit_setzen(schritt, static_cast<float>(zeit));
    lager_fuehren();
    druck_nachfuehren([] { randbedingungen_einbauen(); },
                      [] {
                        system_aufbauen();
                        if (!fehler_anzahl()) matrix_zerlegen();
                      });
    const bool ruht = schritt_rechnen();
    if (!ruht) fehlend.push_back(fehlende_geschwindigkeit());
    hoechste = std::max<double>(hoechste, laufzustand.stroemung.schnellste);
    if (!ruht && !fehler_anzahl()) unfertige_bewegung_melden();
    if ((lastfaelle || !weiter()) && !fehler_anzahl()) ende_pruefen(ruht);
    if (!fehler_anzahl()) biegefliessen_pruefen();
    if (lastfaelle && weiter() && !fehler_anzahl()) werkstoffe_melden();
    schrittloesung_pruefen();
    if (!weiter() || fehler_anzahl()) zustrom_pruefen();
    if (fehler_anzahl()) break;
    instationaere_berechnungsgroessen_zuweisen();
    beruehrung_abrechnen();
    pendeln_melden();
    aufschaukeln_melden();
    umdrehungen_abziehen();
    nulllevel_reinitialisieren();
    ergebnisdatei_schreiben(korvex_ergebnisdatei());
  }
  const auto nicht_konvergiert = std::ranges::count_if(fehlend, [&](double v) { return !(v <= unerheblich * hoechste); });
  const bool iteriert = gesamtiterationen() >= 2 || stroemung_vorhanden();  // else one solve is the solution
  if (nicht_konvergiert && iteriert && !fehler_anzahl()) {
    constexpr int genug = 100;  // for most flows over time
    const int k = gesamtiterationen();
    berechnung_fehler(
        WARNUNG,
        std::string(schritte_ohne_konvergenz) +
            formatiert("\n es sind %i, mit ITERATION=%i", static_cast<int>(nicht_konvergiert), k) +
            (stroemung_vorhanden() && k < genug ? formatiert("\n (Stroemungen brauchen meist ITERATION=%i)", genug) : ""));
  }
  ungenaue_loesungen_melden();
  if (den_knoten_folgen_lassen(wirkungslose_kontakte())) kontaktstellen_suchen();  // they may face each other where they are now
  wirkungslose_kontakte_melden();
  if (!fehler_anzahl()) verlorenes_moment_melden(), drehabweichung_melden(), kurze_stoesse_melden();
  if (!fehler_anzahl()) werkstoffe_melden(), weichere_topologie_melden();

  ergebnisdatei_schliessen(korvex_ergebnisdatei());
  berechnungsdateien_loeschen();
  debug("Ende Fluid-Strukturberechnung");
  return fehler_anzahl();
}

}  // namespace korvex
