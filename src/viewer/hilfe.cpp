// The help button and the choice of the language.
#include "viewer/hilfe.h"

#include <cstdio>
#include <fstream>
#include <string>

#include "model/einstellungen.h"
#include "model/text.h"
#include "platform/datei.h"
#include "platform/prozess.h"
#include "toolkit/dienste.h"
#include "viewer/bausteine.h"
#include "viewer/befehle.h"
#include "viewer/rueckfragen.h"

namespace korvex {

namespace {

// Without a program for PDF files xdg-open ends in silence, unless it finds one in places of its own.
bool pdf_programm_fehlt() {
  std::string programm;
  return prozess_befragen({"xdg-mime", "query", "default", "application/pdf"}, programm) >= 0 && gekuerzt(programm).empty();
}

void hilfe_oeffnen(int) {
  const std::string programm = programmdatei();
  const std::string ordner = programm.substr(0, programm.rfind('/') + 1) + "onlinehilfe/" + std::string(sprachordner[sprache()]),
                    pfad = ordner + "/" + std::string(hilfeseite(key_lesen())) + ".pdf";
  if (!datei_vorhanden(pfad)) return melden("diese Seite der Hilfe gibt es nicht: ", pfad);
  if (prozess_starten({"xdg-open", pfad}) != 0 || pdf_programm_fehlt()) melden("die Hilfe kann nicht geoeffnet werden: ", pfad);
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

Text hilfekapitel(const Dialog& d, const Dialogmodus& m) { return m.hilfe.empty() ? d.hilfe : m.hilfe; }

Text hilfeseite(int schluessel) {
  for (const Dialog* d : alle_dialoge())
    for (const Dialogmodus& m : d->modi)
      if (const Text kapitel = hilfekapitel(*d, m); m.schluessel == schluessel && !kapitel.empty())
        return kapitel.substr(0, kapitel.find('#'));
  return startseite;
}

extern const std::span<const Befehl> befehle_hilfe = tabelle;

}  // namespace korvex
