/*
 * Writes everything that is due at one output moment. ergebnisdatei_schreiben collects the due
 * requests, computes the quantities they share, writes each request to the result file or the log,
 * and then serves the observed nodes. Node stresses live from the shared computation until the end
 * of the call, so the observation has to come before they are released.
 */
#include "results/ergebnisausgabe.h"

#include <algorithm>
#include <cmath>
#include <vector>

#include "model/anforderung.h"
#include "model/einstellungen.h"
#include "model/protokoll.h"
#include "platform/uhr.h"
#include "results/beobachtung.h"
#include "results/elementergebnisse.h"
#include "results/ergebnistabellen.h"
#include "results/knotenergebnisse.h"
#include "results/knotenspannungen.h"
#include "results/kontaktkraefte.h"
#include "results/reaktionskraefte.h"

namespace korvex {

namespace {

struct Anforderung {
  int typ, set, ausgabepunkt, groessen, intervall;
};

// What counts as the end depends on the analysis: the number of the mode, the frequency, or the
// time.
bool letzter_zeitpunkt() {
  switch (berechnungsart()) {
    case BERECHNUNG_EIGENWERTE: return zeitschritt_lesen() == eigenwertanzahl();
    case BERECHNUNG_RANDOM_RESPONSE: return zeit_lesen() >= random_response_endfrequenz();
    // A sum of time steps rarely hits the duration exactly, so a tenth of a step is allowed. With
    // duration 1 and step 0.01 a time of 0.9995 is the last moment.
    default: return !(berechnungsdauer() - zeit_lesen() > schrittweite() / 10);
  }
}

// Load cases and the last moment of a run are always due. Tables belong to the log, which only a batch run has.
bool faellig(const Anforderung& a) {
  // Comes first, so that neither load cases nor the last moment bring tables into an interactive
  // run.
  if (prepost() && (a.typ == B_KNOTENPROTOKOLL || a.typ == B_ELEMENTPROTOKOLL)) return false;
  if (berechnungsart() == BERECHNUNG_STATISCH && lastfaelle_getrennt()) return true;
  // Interval 0 means every step, and testing it first avoids a division by zero. Interval 5 gives
  // steps 5, 10 and so on, and the last one.
  return a.intervall == 0 || zeitschritt_lesen() % a.intervall == 0 || letzter_zeitpunkt();
}

// Log requests are never joined; each keeps its own tables.
bool eine_ausgabe(const Anforderung& a, const Anforderung& b) {
  return (a.typ == B_KNOTENDATEI || a.typ == B_ELEMENTDATEI) && a.typ == b.typ && a.set == b.set &&
         a.ausgabepunkt == b.ausgabepunkt;
}

// In the result file a quantity that comes again at the same time belongs to the next load case. So "U" and "U, NS" are written
// as one.
std::vector<Anforderung> faellige_anforderungen() {
  std::vector<Anforderung> liste;
  for (int i = 1; i <= berechnungen_anzahl(); ++i) {
    const int* w = berechnungen_lesen(i);
    if (w[1] < B_KNOTENDATEI || w[1] > B_ELEMENTPROTOKOLL) continue;
    const Anforderung a = {w[1], w[2], w[3], w[4], w[5]};
    if (!faellig(a)) continue;
    // The joined request keeps the place of the first one. One that is not due at this moment has
    // been dropped before and adds nothing.
    const auto bisherige = std::ranges::find_if(liste, [&](const Anforderung& b) { return eine_ausgabe(a, b); });
    if (bisherige == liste.end())
      liste.push_back(a);
    else
      bisherige->groessen |= a.groessen;
  }
  return liste;
}

// Whether there are node stresses.
bool gemeinsame_groessen_berechnen(const std::vector<Anforderung>& anforderungen) {
  // Stresses are counted from file requests only, since the log prints no table for them.
  int groessen = 0, dateigroessen = 0;
  for (const Anforderung& a : anforderungen) {
    if (a.typ == B_KNOTENDATEI || a.typ == B_KNOTENPROTOKOLL) groessen |= a.groessen;
    if (a.typ == B_KNOTENDATEI) dateigroessen |= a.groessen;
  }
  if (groessen >> KG_REAKTION & 1) reaktionskraefte_berechnen();
  if (groessen >> KG_KONTAKT & 1) kontaktkraefte_berechnen();
  const bool spannungen = dateigroessen >> KG_SPANNUNG & 1;
  if (spannungen) knotenspannungen_bestimmen();
  return spannungen;
}

// Without stresses from the requests, only the observed nodes are computed.
void beobachten(bool spannungen_vorhanden) {
  const std::vector<int> knoten = beobachtete_spannungsknoten();
  if (!knoten.empty() && !spannungen_vorhanden) knotenspannungen_bestimmen(knoten);
  beobachtungsknoten_schreiben();
}

// A block that cannot be written has reported itself.
void anforderung_schreiben(const Anforderung& a, const std::string& datei) {
  const float zeit = zeit_lesen();
  switch (a.typ) {
    case B_KNOTENDATEI: binaere_knotenergebnisse(a.set, a.groessen, zeit, datei); break;
    case B_ELEMENTDATEI: binaere_elementergebnisse(a.set, a.ausgabepunkt, a.groessen, zeit, datei); break;
    case B_KNOTENPROTOKOLL: protokoll_schreiben(asci_knotenergebnisse(a.set, a.groessen, zeit)); break;
    case B_ELEMENTPROTOKOLL: protokoll_schreiben(asci_elementergebnisse(a.set, a.ausgabepunkt, a.groessen, zeit)); break;
  }
}

}  // namespace

void ergebnisdatei_schreiben(const std::string& ergebnisdatei) {
  // Of parallel processes only number 1 writes.
  if (parallel_nummer() != 1) return;
  debug("  Beginn Ergebnisdaten schreiben");
  const double start = uhr_sekunden();
  {
    Zeitmessung zeit(ZEIT_DATEIEN);
    const std::vector<Anforderung> anforderungen = faellige_anforderungen();
    const bool spannungen = gemeinsame_groessen_berechnen(anforderungen);
    for (const Anforderung& a : anforderungen) anforderung_schreiben(a, ergebnisdatei);
    beobachten(spannungen);
    stroemung_wanddruckkraft_schreiben();
    knotenspannungen_freigeben();
  }
  debug(formatiert("    - Schreibdauer: %.2f sec -", uhr_sekunden() - start));
  debug("  Ende Ergebnisdaten schreiben");
}

}  // namespace korvex
