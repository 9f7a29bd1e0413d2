/*
 * Sizes the computed values of the nodes for the kind of run and fills them with what it starts
 * from: temperatures, a slight turbulence, a free surface and, if asked for, the results of an
 * earlier run. The sizes come first, because the setters write into these fields; the restart
 * comes last, so that what it reads stands over the defaults. A restart that cannot work ends in
 * an error and an early return, whereas neustart_pruefen reports doubtful ones only as warnings.
 */
#include "analysis/anfangswerte.h"

#include "elements/materialwerte.h"
#include "elements/stroemung.h"
#include "flow/freie_oberflaeche.h"
#include "formats/ergebnisgroessen.h"
#include "model/anforderung.h"
#include "model/arbeitsfelder.h"
#include "model/fensterwarnungen.h"
#include "model/knoten.h"
#include "model/material.h"
#include "model/nummernkarte.h"
#include "model/property.h"
#include "model/protokoll.h"
#include "model/text.h"
#include "platform/datei.h"
#include "results/antwortfelder.h"
#include "results/neustart.h"

namespace korvex {

namespace {

// Time levels per node: now, last step, velocity and acceleration for structures; the steps back of the flow otherwise. Or the
// fields of a random response.
int zeitebenen() {
  if (berechnungsart() == BERECHNUNG_MODAL_DYNAMISCH) return 4;
  if (zwei_felder()) return 2;
  if (stationaer()) return 1;
  // One structural node is enough for four levels. Without one, the levels are the present and the
  // steps back: a value of 2 gives three.
  return ersten_suchen(knoten_anzahl(), strukturknoten) ? 4 : fluid_zeitdiskretisierung() + 1;
}

void anfangstemperaturen_setzen() {
  // The same temperature goes into all time levels, so that the first step sees no change where
  // there was none.
  for (int k = 1; k <= knoten_anzahl(); ++k)
    if (temperaturknoten(k)) temperatur_in_alle_zeitebenen(k, *knotentemperatur(k));
}

// A slight turbulence everywhere: it finds its own.
void anfangsturbulenz_setzen() {
  constexpr float energie = 0.00375f, frequenz = 2.78518f;
  // The question for turbulence stands in the loop condition: without it the loop ends before the
  // first node.
  for (int k = 1; turbulenz() && k <= knoten_anzahl(); ++k) {
    if (!fluidknoten(k)) continue;
    for (int satz = 0; satz < zeitebenen(); ++satz) {
      // The levels lie one behind the other, each as long as the node has degrees of freedom: with
      // 6 of them level 2 starts at 12.
      float* werte = knotenstroemungsgroessen(k) + satz * knotenfreiheitsgradanzahl(k);
      werte[WIRBELENERGIE] = energie, werte[WIRBELFREQUENZ] = frequenz;
    }
  }
}

// What would otherwise be missed: the run goes on from less than the one who wrote the deck may think.
void neustart_pruefen(const Neustart& stand, const std::string& pfad) {
  // This relies on the order of the constants: what counts as modes is numbered from
  // BERECHNUNG_EIGENWERTE upwards.
  const bool moden = berechnungsart() >= BERECHNUNG_EIGENWERTE, bewegt = stand.hat(EB_GESCHWINDIGKEIT);
  const bool dehnt_sich_warm =
      ersten_suchen(material_anzahl(), [](int m) { return materialwerte_lesen(m, MATERIAL_AUSDEHNUNG) != nullptr; }) != 0;
  const auto traegt_nur_druck = [](int p) {
    return propertytyp_lesen(p) == PROPERTY_STAB && propertyphysik_lesen(p) & PHYSIK_NUR_DRUCK;
  };
  const bool nur_druck = ersten_suchen(property_anzahl(), traegt_nur_druck) != 0;  // modes leave out those that hang slack
  // Each entry is a condition with its text. The texts are built whether they apply or not, and
  // several conditions can hold at once, so one restart may bring more than one warning.
  const struct {
    bool gilt;
    std::string text;
  } hinweise[] = {
      {stand.fremde_nummer != 0, formatiert(" > %s < hat auch Knoten, die es hier nicht gibt, zuerst > %i <:\n"
                                            " gehoert die Datei zu diesem Modell?",
                                            pfad, stand.fremde_nummer)},
      {stand.optimiert && !topologie_optimierung(),
       " Die Dichten der Topologieoptimierung wirken nicht: das Bauteil zaehlt ganz,\n"
       " solange die Definition *TOPOLOGY OPTIMIZATION fehlt"},
      {moden && topologie_optimierung() && !stand.hat(EB_OPTIMIERUNGSDICHTE),
       " > " + pfad + " < hat keine Dichten einer Topologieoptimierung:\n das Bauteil hat ueberall den gleichen Fuellgrad"},
      {moden && stand.hat(EB_VERSCHIEBUNG) && !geometrisch_nichtlinear() && !topologie_optimierung() && !nur_druck,
       " Der Neustart aendert die Eigenformen nicht: vorgespannt ist das Bauteil nur\n"
       " mit *PARAMETER, NONLINEAR STRAIN"},
      {geometrisch_nichtlinear() && stand.warm && !temperatur_definiert() && dehnt_sich_warm,
       " Die Temperaturen von > " + pfad + " < spannen das Bauteil nicht vor:\n dazu muss *TEMPERATURE auch hier stehen"},
      {berechnungsart() == BERECHNUNG_MODAL_DYNAMISCH && (bewegt || stand.hat(EB_VERSCHIEBUNG)),
       " *MODAL DYNAMIC beginnt in Ruhe und zaehlt alle Ergebnisse ab dem Neustart: seine\n"
       " Lasten kommen zu denen hinzu, die dort schon wirken. Nur *DYNAMIC setzt fort, was war"},
      {!stationaer() && stand.hat(EB_VERSCHIEBUNG) && !bewegt,
       " > " + pfad + " < hat keine Geschwindigkeiten:\n das Bauteil beginnt in Ruhe"},
      {!stationaer() && !stand.hat(EB_TEMPERATUR) && ersten_suchen(knoten_anzahl(), temperaturknoten),
       " > " + pfad + " < hat keine Temperaturen (NT):\n das Bauteil beginnt mit 0 Grad"},
      {berechnungsart() == BERECHNUNG_STATISCH && stand.hat(EB_TEMPERATUR) && ersten_suchen(knoten_anzahl(), temperaturknoten),
       std::string(temperaturen_neu) + "\n die von > " + pfad + " < zaehlen nicht"},
      {freie_oberflaeche() && !stand.hat(EB_FLUIDANTEIL),
       " > " + pfad + " < hat keine Oberflaeche (SF):\n sie beginnt mit dem Knotenset LIQUID"},
  };
  for (const auto& h : hinweise)
    if (h.gilt) berechnung_fehler(WARNUNG, h.text);
}

// Without a name the file is the one that this run will replace.
void neustart_einlesen() {
  const int i = neustartanforderung();
  if (i == 0) return;
  // The request holds the wanted time as a float in its third word and the packed file name from
  // the fourth on.
  const int* anforderung = berechnungen_lesen(i);
  const std::string name(packtext(anforderung + 3));
  const std::string pfad = name.empty() ? korvex_ergebnisdatei() : pfad_neben_datei(korvex_ergebnisdatei(), name);
  if (gleiche_datei(pfad, alte_ergebnisse(korvex_ergebnisdatei())))
    return berechnung_fehler(
        FEHLER,
        " > " + pfad + " < geht mit dieser Berechnung verloren:\n fuer den Neustart braucht die Datei einen anderen Namen");
  if (!datei_vorhanden(pfad)) return berechnung_fehler(FEHLER, " Die Ergebnisdatei > " + pfad + " < gibt es nicht");
  // The number map is made just for the reading and dropped before the outcome is checked, so no
  // early return below leaves it behind.
  knotennummern_anlegen();
  const Neustart stand = neustart_lesen(pfad, i2f(anforderung + 2));
  nummernkarten_loeschen();
  // This has to come before the message below, which dereferences stand.zeit.
  if (!stand.zeit)
    return berechnung_fehler(FEHLER,
                             " Die Ergebnisdatei > " + pfad + " < enthaelt nichts,\n womit dieses Modell neu starten kann");
  // Nodes of this model without values are an error; nodes of the file that the model lacks only
  // bring a warning in neustart_pruefen.
  if (stand.ohne_werte)
    return berechnung_fehler(FEHLER, formatiert(" Der Ergebnisdatei > %s < fehlen Werte fuer %i Knoten,\n zuerst fuer"
                                                " > %i <: sie gehoert zu einem anderen Modell oder nur zu einem Teil",
                                                pfad, stand.ohne_werte, knotennummer_lesen(stand.erster_ohne_werte)));
  const bool mit_zeit = berechnungsart() != BERECHNUNG_EIGENWERTE && berechnungsart() != BERECHNUNG_RANDOM_RESPONSE;
  // Empty means a state in time. Otherwise the value in stand.zeit is reported as a frequency.
  const std::string fremdes = stand.schritt == SCHRITT_EIGENFORM  ? "eine Eigenform"
                              : stand.schritt == SCHRITT_SPEKTRUM ? "eine stochastische Anregung"
                                                                  : "";
  // A mode shape or a spectrum is refused only here, where it would have to prestress the part;
  // otherwise the message below just names it.
  if (!fremdes.empty() && berechnungsart() >= BERECHNUNG_EIGENWERTE && geometrisch_nichtlinear())
    return berechnung_fehler(FEHLER, " > " + pfad + " < enthaelt " + fremdes +
                                         ", keinen Zustand unter Lasten:\n"
                                         " *RESTART, FILE= nennt die Ergebnisse der Berechnung, die das Bauteil vorspannt");
  berechnung_fehler(TEXT, " Neustart aus > " + pfad + " <, " + (fremdes.empty() ? "Zeitpunkt " : "Frequenz ") +
                              zahltext(*stand.zeit) +
                              (fremdes.empty() ? "" : "\n Das ist " + fremdes + ", kein Zustand unter Lasten") +
                              (mit_zeit ? "\n Zeit und *AMPLITUDE beginnen wieder bei 0" : ""));
  neustart_pruefen(stand, pfad);
  if (ersten_suchen(material_anzahl(), plastisch))
    berechnung_fehler(
        WARNUNG,
        " Plastische Dehnungen stehen in keiner Ergebnisdatei:\n der Neustart beginnt mit Materialien, die noch nicht fliessen" +
            std::string(berechnungsart() >= BERECHNUNG_EIGENWERTE ? ",\n ein entlastetes Bauteil schwingt wie ohne *RESTART"
                                                                  : ""));
}

}  // namespace

void berechnungsgroessen_einlesen() {
  if (fehler_anzahl()) return;
  debug("  Berechnungsgroessen einlesen");
  // The first number of a node after the last one, less one, is the total: 10 nodes with 3 each
  // would put node 11 at 31, which leaves 30.
  const int freiheitsgrade = ersterknotenfreiheitsgrad(knoten_anzahl() + 1) - 1;
  berechnungsgroessen_dimensionieren(zeitebenen(), freiheitsgrade);
  // One more than there are, as the numbers start at 1 and index 0 is left over.
  if (!stationaer()) laufzustand.bewegungen.resize(static_cast<std::size_t>(freiheitsgrade) + 1);
  anfangstemperaturen_setzen();
  anfangsturbulenz_setzen();
  oberflaeche_anlegen();
  neustart_einlesen();
}

}  // namespace korvex
