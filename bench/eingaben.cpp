// What the dialogs of supports and equations take for a large model, beside the least that it needs.
//
//   bench_eingaben [nodes]      default 1000000
//
//   Lager         OK for as many supports / appending as many records               at most 4
//   Formel        a pick with a formula of the place / with numbers in its place    at most 1.5
//   Gleichungen   OK for a tenth as many / reading their lines as numbers           at most 6
#include <cstdio>
#include <cstdlib>

#include "graphics/ansichtsbild.h"
#include "messung.h"
#include "model/einstellungen.h"
#include "model/geometrie.h"
#include "model/randbedingung.h"
#include "platform/fenster.h"
#include "toolkit/ansicht.h"
#include "toolkit/eingabe.h"
#include "toolkit/textfeld.h"
#include "viewer/dialog.h"
#include "viewer/hauptfenster.h"

using namespace korvex;

namespace {

constexpr int lager = 2300, gleichungen = 2920;
constexpr int versuche = 3;

void modell_anlegen(int knoten) {
  parameter_initialisieren();
  daten_initialisieren();
  ausschnitt_definieren();
  prepost_definieren();
  parameter_schreiben(P_PREPOST, 1);
  FreieKnoten_schreiben(0);  // the picture is not measured
  fenster_ohne_anzeige();
  hauptfenster_erzeugen(1000, 800);
  saetze_erwarten(speicher[KNOTEN], knoten, knotenwoerter);
  for (int k = 1; k <= knoten; ++k) {
    const float xyz[] = {static_cast<float>(k % 100), static_cast<float>(k / 100 % 100), static_cast<float>(k / 10000)};
    knoten_schreiben(k, xyz);
  }
}

void bedingungen_leeren() {  // the memory stays
  speicher[RANDBEDINGUNGEN].zeiger.woerter[0] = speicher[RANDBEDINGUNGEN].feld.woerter[0] = 0;
}

void alle_waehlen() {
  for (int k = 1; k <= knoten_anzahl(); ++k) knoten_markieren(k, GEWAEHLT);
  dialog_melden(AUSWAHL);
}

void melden(const char* was, double sekunden, double vergleich) {
  std::printf("%-12s %8.0f ms / %8.0f ms   x %5.2f\n", was, 1e3 * sekunden, 1e3 * vergleich, sekunden / vergleich);
}

void lager_messen() {
  dialog_oeffnen(lager);
  double speichern = 1e9;
  for (int i = 0; i < versuche; ++i) {
    bedingungen_leeren();
    alle_waehlen();
    speichern = std::min(speichern, dauer([] { dialog_melden(OK); }));
  }
  dialog_schliessen();
  const double anhaengen = dauer(
      [] {
        bedingungen_leeren();
        for (int k = 1; k <= knoten_anzahl(); ++k) {
          const int satz[] = {5, R_VERSCHIEBUNG, k, 7, 0, 0};
          randbedingungen_schreiben(satz);
        }
      },
      versuche);
  melden("Lager", speichern, anhaengen);
}

double auswahl_messen(Text formel) {
  kwEntry_Text_setzen("EY_LagerungXVerschiebung", formel);
  double beste = 1e9;
  for (int i = 0; i < versuche; ++i) {
    beste = std::min(beste, dauer(alle_waehlen));
    prepost_schliessen();
  }
  return beste;
}

void formel_messen() {
  dialog_oeffnen(lager);
  const double zahlen = auswahl_messen("=0.01*(25.5+2*31.7)*SIN(12.3/99.9)");
  melden("Formel", auswahl_messen("=0.01*($x+2*$y)*SIN($z/99.9)"), zahlen);
  dialog_schliessen();
}

void gleichungen_messen(int anzahl) {
  for (int i = 1; i <= anzahl; ++i) {
    const int satz[] = {7, R_GLEICHUNG, i, 1, float2integer(1), i + anzahl, 1, float2integer(-0.3333f)};
    randbedingungen_schreiben(satz);
  }
  constexpr Text box = "TB_MultipointGleichungen";
  dialog_oeffnen(gleichungen);
  const double speichern = dauer(
      [] {
        kwTextbox_Zeile_einfuegen(box, textende, "");  // something was touched
        dialog_melden(OK);
      },
      versuche);
  float summe = 0;
  const double lesen = dauer(
      [&] {
        char zeile[kwtextpuffer];
        for (int i = 1; i <= kwTextbox_Zeilenanzahl(box); ++i) {
          float werte[3] = {};
          kwTextbox_Zeile_lesen(box, i, zeile);
          floatfeld_einlesen(3, zeile, werte);
          summe += werte[2];
        }
      },
      versuche);
  melden("Gleichungen", speichern, lesen);
  if (summe == 0) std::printf("no weights\n");
}

}  // namespace

int main(int argc, char** argv) {
  const int knoten = argc > 1 ? std::atoi(argv[1]) : 1000000;
  modell_anlegen(knoten);
  eingabe_aufruf([=] {
    lager_messen();
    formel_messen();
    gleichungen_messen(knoten / 10);
    kwView_beenden();
  });
  return kwView_starten(0);
}
