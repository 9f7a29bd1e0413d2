/*
 * Takes a run from its deck to its exit status: the input is read and completed, the equations get
 * their numbering, graph and memory, and then either the modal analysis or the coupled solution
 * runs. Errors are counted rather than thrown, so the steps of the preparation ask for the count
 * before they begin. Their order matters, since each builds on what the ones before have left in
 * the shared model.
 */
#include "analysis/berechnung.h"

#include <string>

#include "analysis/anfangswerte.h"
#include "analysis/aufbau.h"
#include "analysis/bleibende_matrix.h"
#include "analysis/fluid_struktur.h"
#include "analysis/knotenphysik.h"
#include "analysis/loeserwahl.h"
#include "analysis/modalanalyse.h"
#include "checks/doppelte_haut.h"
#include "checks/eingabepruefung.h"
#include "checks/offene_naht.h"
#include "checks/scharniere.h"
#include "checks/waermepruefung.h"
#include "couplings/kopplungen.h"
#include "couplings/schurgraf.h"
#include "formats/abaqus.h"
#include "mesh/elementgraf.h"
#include "model/arbeitsfelder.h"
#include "model/knoten.h"
#include "model/matrizen.h"
#include "model/protokoll.h"
#include "platform/prozess.h"
#include "solver/knotensortierung.h"
#include "solver/ldlt.h"
#include "solver/matrixgraf.h"
#include "solver/prozesse.h"

namespace korvex {

namespace {

// "teil.inp" gives "teil.aof" and "teil.bof"
void dateinamen_ableiten(const std::string& deck) {
  // The dot stays: of the 8 characters of "teil.inp" the first 5 are kept. The extension must
  // therefore have three letters.
  const std::string stamm = deck.substr(0, deck.size() - 3);
  record_setzen(korvex_protokolldatei(), stamm + "aof");
  record_setzen(korvex_ergebnisdatei(), stamm + "bof");
}

void eingabe_kontrollieren_und_vervollstaendigen() {
  // The count is looked at only here; an error in one of the checks below doesn't keep the later
  // ones from running.
  if (fehler_anzahl()) return;
  debug("Beginn Eingabe kontollieren und vervollstaendigen");
  knotenphysik_und_knotenfreiheitsgrade_bestimmen();
  eingabegroessen_ueberpruefen();
  elementgraf_erzeugen();
  berechnungsgroessen_einlesen();
  kopplungen_erzeugen();
  scharniere_melden();
  offene_naehte_melden();
  doppelte_haut_melden();
  schurgraf_durch_kopplungen_ergaenzen();
  komega_wandabstand_bestimmen();
  debug("Ende Eingabe kontollieren und vervollstaendigen");
}

void berechnungsfelder_dimensionieren() {
  if (fehler_anzahl()) return;
  debug("Beginn Berechnungsfelder dimensionieren");
  const long long werte = grafadresse_lesen()[0], n = gesamtfreiheitsgrade_lesen();
  if (massenmatrix_noetig()) Mmat_erzeugen(werte);
  // Matrix values count from 1 to werte, as the loop in schrittmatrix_bilden does, hence one place
  // more.
  if (matrix_bleibt()) laufzustand.bleibende_matrix.K.resize(static_cast<std::size_t>(werte) + 1);
  if (ersten_suchen(knoten_anzahl(), fluidknoten)) Smat_erzeugen(werte);
  if (vorkonditionierung() == 2) {
    speicherbedarf_ldlt_zerlegung();
  } else {
    Amat_erzeugen(werte);
    // Vectors of n + 1 values lie one behind the other, since degrees of freedom count from 1.
    // With n = 100 there are 505 values, and the solution, which follows the right-hand side,
    // begins at 101.
    bvek_erzeugen(5 * n + 5);
  }
  plastizitaet_definieren();
  reaktionskraft_erzeugen(3 * n + 1);
  debug("Ende Berechnungsfelder dimensionieren");
}

void vorbereiten() {
  const Zeitmessung zeit(ZEIT_VORBEREITUNG);
  eingabe_kontrollieren_und_vervollstaendigen();
  if (fehler_anzahl()) return;
  const int loesungen = loesungen_je_faktor();
  // The numbering has to be settled before the graph is built from it, and the graph before the
  // fields, whose size is its number of values.
  knotennummerierung_optimieren(loesungen, loesungen == 1 && !matrix_aendert_sich());
  kalte_teile_melden();
  matrixgraf_erzeugen();
  berechnungsfelder_dimensionieren();
}

}  // namespace

int standard_berechnung() {
  lauf_beginnen();
  {
    const Zeitmessung zeit(ZEIT_GESAMT);
    if (protokolldatei_initialisieren() != 0) return 1;
    // The log is open by now, so a run that is stopped from outside can still say so in it.
    bei_abbruch([] { abbruch_protokollieren(" Die Berechnung wurde von aussen beendet"); });
    blas_speicher_sichern();
    parallel_initialisieren();
    const std::string deck = korvex_geometriedatei();
    eingabedatei_lesen(deck);
    dateinamen_ableiten(deck);
    vorbereiten();
    if (berechnungsart() >= BERECHNUNG_EIGENWERTE)
      modalanalyse();
    else
      fluid_struktur();
    parallel_beenden();
  }
  // The block above has ended the measuring of the total time while the log was still open.
  protokolldatei_schliessen();
  return fehler_anzahl() != 0;
}

}  // namespace korvex
