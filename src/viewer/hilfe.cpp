// The help button and the choice of the language.
#include "viewer/hilfe.h"

#include <algorithm>
#include <cstdio>
#include <fstream>
#include <string>

#include "model/einstellungen.h"
#include "platform/datei.h"
#include "platform/prozess.h"
#include "toolkit/dienste.h"
#include "viewer/bausteine.h"
#include "viewer/befehle.h"
#include "viewer/rueckfragen.h"

namespace korvex {

namespace {

constexpr Hilfeseite seiten[] = {
    {2100, 2100, "physik/MaterialNeu"},
    {2110, 2110, "physik/MaterialNeu"},
    {2210, 2210, "physik/PropertyBearbeiten"},
    {2220, 2220, "physik/PropertyFarbeDefinieren"},
    {2221, 2221, "physik/PropertyFarbeZuweisen"},
    {2280, 2280, "physik/FestigkeitsberechnungFunktionsverlauf"},
    {2285, 2285, "physik/FestigkeitsberechnungFunktionsverlauf"},
    {2300, 2301, "physik/FestigkeitsberechnungLagerungenErzeugen"},
    {2310, 2310, "physik/FestigkeitsberechnungLagerungenLoeschen"},
    {2320, 2320, "physik/FestigkeitsberechnungLagerungenInfo"},
    {2400, 2400, "physik/FestigkeitsberechnungKraefteErzeugen"},
    {2410, 2410, "physik/FestigkeitsberechnungKraefteLoeschen"},
    {2420, 2420, "physik/FestigkeitsberechnungKraefteInfo"},
    {2500, 2500, "physik/FestigkeitsberechnungFlaechenlastenErzeugen"},
    {2510, 2510, "physik/FestigkeitsberechnungFlaechenlastenLoeschen"},
    {2520, 2520, "physik/FestigkeitsberechnungFlaechenlastenInfo"},
    {2530, 2530, "physik/FestigkeitsberechnungSchwerkraftErzeugen"},
    {2540, 2540, "physik/FestigkeitsberechnungSchwerkraftLoeschen"},
    {2550, 2550, "physik/FestigkeitsberechnungSchwerkraftInfo"},
    {2800, 2800, "physik/FestigkeitsberechnungTemperaturenErzeugen"},
    {2810, 2810, "physik/FestigkeitsberechnungTemperaturenLoeschen"},
    {2820, 2820, "physik/FestigkeitsberechnungTemperaturenInfo"},
    {2900, 2900, "physik/FestigkeitsberechnungInertiaRelief"},
    {2910, 2911, "physik/FestigkeitsberechnungKontakte"},
    {2920, 2920, "physik/FestigkeitsberechnungMultipointConstraints"},
    {10100, 10100, "knoten/KnotenErzeugenXYZ"},
    {10110, 10110, "knoten/KnotenErzeugenZwischenknoten"},
    {10120, 10120, "knoten/KnotenErzeugenVerschieben"},
    {10480, 10480, "elemente/ElementeErzeugenInkompatibel"},
    {12000, 12000, "knoten/KnotenModifizieren"},
    {12100, 12100, "knoten/KnotenVerschmelzen"},
    {12110, 12110, "knoten/KnotenVerschmelzen"},
    {14100, 14100, "knoten/KnotenLoeschen"},
    {15100, 15109, "knoten/KnotenInfoNummer"},
    {15110, 15110, "knoten/KnotenInfoAbstand"},
    {15120, 15120, "knoten/KnotenInfoAnzahl"},
    {19100, 19100, "knoten/KnotensetNeu"},
    {19110, 19110, "knoten/KnotensetBearbeiten"},
    {30100, 30399, "elemente/ElementeErzeugenMitKnoten"},
    {30410, 30410, "elemente/ElementeErzeugenTetraeder"},
    {30420, 30450, "elemente/ElementeErzeugenVerschieben"},
    {30460, 30470, "elemente/ElementeErzeugenExtrudieren"},
    {30480, 30480, "elemente/ElementeErzeugenInkompatibel"},
    {30490, 30500, "elemente/ElementeErzeugenUmrandung"},
    {30510, 30510, "elemente/ElementeErzeugenPyramiden"},
    {32010, 32010, "elemente/ElementeModifizierenNummer"},
    {32020, 32020, "elemente/ElementeModifizierenNummer"},
    {32110, 32120, "elemente/ElementeModifizierenFlaechenorientierung"},
    {32130, 32130, "elemente/ElementeModifizierenHalbieren"},
    {32210, 32250, "elemente/ElementeModifizierenTyp"},
    {34100, 34100, "elemente/ElementeLoeschen"},
    {34110, 34110, "elemente/ElementeDegeneriert"},
    {35100, 35104, "elemente/ElementeShow"},
    {35500, 35500, "elemente/ElementeInfoNummer"},
    {35520, 35520, "elemente/ElementeInfoAnzahl"},
    {35530, 35530, "elemente/ElementeInfoRBE"},
    {38000, 38000, "physik/STLDatei"},
    {38010, 38010, "physik/VDADatei"},
    {39100, 39100, "elemente/ElementsetNeu"},
    {39110, 39110, "elemente/ElementsetBearbeiten"},
    {39999, 39999, "elemente/ElementeParameter"},
    {70100, 70100, "physik/ErgebnisseInnereKraefte"},
    {70101, 70101, "physik/ErgebnisseKnotenverlauf"},
    {100001, 100001, "physik/ErgebnisseParameter"},
    {100002, 100002, "physik/ErgebnisseAnimation"},
    {110001, 110001, "physik/Sicherungsdatei"},
    {500001, 500001, "physik/FestigkeitsberechnungBerechnungsparameter"},
    {500002, 500002, "physik/FestigkeitsberechnungBerechnen"},
};

void hilfe_oeffnen(int) {
  const std::string programm = programmdatei();
  const std::string pfad =
      programm.substr(0, programm.rfind('/') + 1) + "onlinehilfe/" + std::string(hilfeseite(key_lesen())) + ".pdf";
  if (!datei_vorhanden(pfad)) return melden("diese Seite der Hilfe gibt es nicht: ", pfad);
  if (prozess_starten({"xdg-open", pfad}) != 0) melden("die Hilfe kann nicht geoeffnet werden: ", pfad);
}

// The next start asks for this file. The answer comes in the language that was chosen.
void sprache_waehlen(int wahl) {
  constexpr char datei[] = "english.dat";
  if (wahl == DEUTSCH) {
    std::remove(datei);
    kwNachricht(1, "das Programm muss neu gestartet werden, damit die Sprachanpassung erfolgt");
    return;
  }
  std::ofstream marke(datei);
  marke << "if this file exists, the program language is english. The content is thereby without influence\n";
  marke.close();
  kwNachricht(1, marke ? "the program must be restarted for the language adaptation to take place"
                       : "the language cannot be changed: english.dat cannot be written");
}

constexpr Befehl tabelle[] = {{"BT_Hilfe", hilfe_oeffnen},
                              {"MI_SpracheDeutsch", sprache_waehlen, DEUTSCH},
                              {"MI_SpracheEnglisch", sprache_waehlen, ENGLISCH}};

}  // namespace

std::span<const Hilfeseite> hilfeseiten() { return seiten; }

Text hilfeseite(int schluessel) {
  for (const Dialog* d : alle_dialoge())
    for (const Dialogmodus& m : d->modi)
      if (m.schluessel == schluessel && !(d->hilfe.empty() && m.hilfe.empty())) return m.hilfe.empty() ? d->hilfe : m.hilfe;
  const auto seite =
      std::ranges::find_if(seiten, [&](const Hilfeseite& s) { return s.von <= schluessel && schluessel <= s.bis; });
  return seite == std::end(seiten) ? startseite : seite->datei;
}

extern const std::span<const Befehl> befehle_hilfe = tabelle;

}  // namespace korvex
