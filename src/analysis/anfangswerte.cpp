#include "analysis/anfangswerte.h"

#include "analysis/freie_oberflaeche.h"
#include "elements/materialwerte.h"
#include "elements/stroemung.h"
#include "model/anforderung.h"
#include "model/arbeitsfelder.h"
#include "model/knoten.h"
#include "model/material.h"
#include "model/nummernkarte.h"
#include "model/protokoll.h"
#include "model/text.h"
#include "platform/datei.h"
#include "results/neustart.h"

namespace korvex {

namespace {

// Time levels per node: now, last step, velocity and acceleration for structures; the steps back of the flow otherwise.
int zeitebenen() {
  if (berechnungsart() == BERECHNUNG_MODAL_DYNAMISCH) return 4;
  if (stationaer()) return 1;
  return ersten_suchen(knoten_anzahl(), strukturknoten) ? 4 : fluid_zeitdiskretisierung() + 1;
}

void anfangstemperaturen_setzen() {
  for (int k = 1; k <= knoten_anzahl(); ++k)
    if (temperaturknoten(k)) temperatur_in_alle_zeitebenen(k, *knotentemperatur(k));
}

// A slight turbulence everywhere: it finds its own.
void anfangsturbulenz_setzen() {
  constexpr float energie = 0.00375f, frequenz = 2.78518f;
  for (int k = 1; turbulenz() && k <= knoten_anzahl(); ++k) {
    if (!fluidknoten(k)) continue;
    for (int satz = 0; satz < zeitebenen(); ++satz) {
      float* werte = knotenstroemungsgroessen(k) + satz * knotenfreiheitsgradanzahl(k);
      werte[WIRBELENERGIE] = energie, werte[WIRBELFREQUENZ] = frequenz;
    }
  }
}

// Without a name the file is the one that this run will replace.
void neustart_einlesen() {
  const int i = neustartanforderung();
  if (i == 0) return;
  const int* anforderung = berechnungen_lesen(i);
  const std::string name(packtext(anforderung + 3));
  const std::string pfad = name.empty() ? korvex_ergebnisdatei() : pfad_neben_datei(korvex_ergebnisdatei(), name);
  if (gleiche_datei(pfad, alte_ergebnisse(korvex_ergebnisdatei())))
    return berechnung_fehler(
        FEHLER,
        " > " + pfad + " < geht mit dieser Berechnung verloren:\n fuer den Neustart braucht die Datei einen anderen Namen");
  knotennummern_anlegen();
  if (const auto zeit = neustart_lesen(pfad, i2f(anforderung + 2)))
    berechnung_fehler(TEXT, " Neustart aus > " + pfad + " <, Zeitpunkt " + zahltext(*zeit));
  else
    berechnung_fehler(FEHLER, " Die Ergebnisdatei > " + pfad + " < enthaelt nichts,\n womit dieses Modell neu starten kann");
  nummernkarten_loeschen();
  if (ersten_suchen(material_anzahl(), plastisch))
    berechnung_fehler(
        WARNUNG,
        " Plastische Dehnungen stehen in keiner Ergebnisdatei:\n der Neustart beginnt mit Materialien, die noch nicht fliessen");
}

}  // namespace

int neustartanforderung() {
  return ersten_suchen(berechnungen_anzahl(), [](int i) { return berechnungstyp_lesen(i) == B_RESTART; });
}

void berechnungsgroessen_einlesen() {
  if (fehler_anzahl()) return;
  debug("  Berechnungsgroessen einlesen");
  const int freiheitsgrade = ersterknotenfreiheitsgrad(knoten_anzahl() + 1) - 1;
  berechnungsgroessen_dimensionieren(zeitebenen(), freiheitsgrade);
  if (!stationaer()) laufzustand.bewegungen.resize(static_cast<std::size_t>(freiheitsgrade) + 1);
  anfangstemperaturen_setzen();
  anfangsturbulenz_setzen();
  oberflaeche_anlegen();
  neustart_einlesen();
}

}  // namespace korvex
