/*
 * Keeps one factor of the global matrix in the run state and renews it only when a checksum over
 * matrix values and fixation marks has changed. A plan must come first, then the factorisation,
 * then the solves, which take the pivots from Dmat. When the work is shared, the helpers are
 * called before a factorisation or solve and join it through the functions ending in `_helfen`. A
 * failure clears `gueltig`, and solves then give NaN until a factorisation succeeds.
 */
#include "solver/ldlt.h"

#include <algorithm>
#include <atomic>
#include <cmath>
#include <cstring>
#include <limits>
#include <memory>
#include <string>

#include "model/arbeitsfelder.h"
#include "model/matrizen.h"
#include "model/protokoll.h"
#include "model/text.h"
#include "platform/datei.h"
#include "platform/faeden.h"
#include "platform/uhr.h"
#include "solver/drehhalt.h"
#include "solver/helfer.h"
#include "solver/knotensortierung.h"
#include "solver/prozesse.h"

namespace korvex {

// Two independent 64-bit sums over words: for matrices that differ in a single bit they differ as well.
struct Pruefsumme {
  std::uint64_t a = 0, b = 0;
  bool operator==(const Pruefsumme&) const = default;
};

// The factor may be reused only while `gueltig` is set and `zerlegt` equals the sum of the matrix
// at hand. An empty `gewaehlte_fronten` stands for a solve over all fronts.
struct Gleichungsloeser {
  Matrixzerlegung zerlegung;
  Gesamtmatrix gesamt;
  Pruefsumme zerlegt;  // what the factor belongs to
  bool gueltig = false;
  std::vector<char> gewaehlte_fronten;
};

namespace {

constexpr double allein_schneller = 1e9;  // multiplications

// Folds both halves of the 128-bit product into one word. If summe equals wort the product is 0,
// and the last xor still carries the word on.
std::uint64_t gemischt(std::uint64_t summe, std::uint64_t wort, std::uint64_t faktor) {
  const auto produkt = static_cast<unsigned __int128>(summe ^ wort) * faktor;
  return static_cast<std::uint64_t>(produkt) ^ static_cast<std::uint64_t>(produkt >> 64) ^ wort;
}

// Takes eight bytes at a time and fills a short last word with zeros: 13 bytes make words of 8 and
// 5. Only `b` mixes in the offset.
Pruefsumme pruefsumme_bilden(const void* daten, long long bytes) {
  Pruefsumme p{0x9e3779b97f4a7c15, 0xd1b54a32d192ed03};
  const char* ort = static_cast<const char*>(daten);
  for (long long i = 0; i < bytes; i += 8) {
    std::uint64_t wort = 0;
    std::memcpy(&wort, ort + i, static_cast<std::size_t>(std::min<long long>(8, bytes - i)));
    p = {gemischt(p.a, wort, 0xa0761d6478bd642f), gemischt(p.b, wort + i, 0xe7037ed1a0b428db)};
  }
  return p;
}

// Each piece writes the slot of its own number, so the order of the threads does not matter. With
// 65537 values, slots 0 and 1 are filled and slot 2 takes the fixation marks, which change the
// factor though no matrix value changes.
Pruefsumme matrix_pruefen(const Gleichungsloeser& l, const double* matrix) {
  constexpr long long stueck = 1 << 16;
  const long long werte = grafadresse_lesen()[0];
  std::vector<Pruefsumme> teile(static_cast<std::size_t>(werte / stueck) + 2);
  parallel_schleife(1, werte, stueck, [&](long long von, long long bis) {
    teile[(von - 1) / stueck] = pruefsumme_bilden(matrix + von, 8 * (bis - von + 1));
  });
  teile.back() = pruefsumme_bilden(l.gesamt.fest.data(), static_cast<long long>(l.gesamt.fest.size()));
  return pruefsumme_bilden(teile.data(), static_cast<long long>(teile.size() * sizeof(Pruefsumme)));
}

// The factor as told: gigabytes for all processes together. Otherwise what is free, less what the run has yet to fill.
long long budget_bestimmen(long long noch_zu_fuellen) {
  const long long gigabytes = parameter_lesen(P_SPEICHER_GB);
  // With 50 GB free and 10 yet to be filled, the factor gets 36. Below zero, any factor is over
  // the budget and goes to files.
  const long long frei = freier_arbeitsspeicher() - noch_zu_fuellen;
  return gigabytes > 0 ? gigabytes * 1'000'000'000 : frei - frei / 10;
}

bool geteilt(const Gleichungsloeser& l) { return !l.zerlegung.prozess.empty(); }

bool passt_in_den_speicher(const Gleichungsloeser& l) {
  return restespeicher(l.zerlegung, 1) < freier_arbeitsspeicher();  // without these no scratch file helps
}

// All that the solver has beside the matrix. false, with an error: there is no memory for it.
bool ldlt_vorbereiten(long long noch_zu_fuellen) {
  debug("  Superknoten ermitteln");
  debug("  LDLT-Superknotengraf ermitteln");
  ldlt_planen(gesamtmatrix_beschreiben(nullptr));
  debug("  Anzahl der Teilgebiete ermitteln");
  const Gleichungsloeser& loeser = *laufzustand.gleichungsloeser;
  if (!passt_in_den_speicher(loeser)) {
    berechnung_fehler(FEHLER, prepost() ? " Das Berechnungsmodell ist fuer eine interne Berechnung zu gross"
                                        : " Das Berechnungsmodell ist fuer eine Berechnung zu gross");
    return false;
  }
  feld_erzeugen(laufzustand.felder.Dmat, gesamtfreiheitsgrade_lesen());
  feld_erzeugen(laufzustand.felder.teilgebietzeiger, 2);
  std::fill_n(laufzustand.felder.teilgebietzeiger.werte, 2, 1);                // one part, from the first front on
  const long long bei_helfern = geteilt(loeser) ? grafadresse_lesen()[0] : 0;  // their rows of the matrix
  laufzustand.faktorbudget = budget_bestimmen(noch_zu_fuellen + 8 * bei_helfern);
  return true;
}

void schreibfehler_melden() {
  if (parallel_gestoert()) return parallel_stoerung_melden();
  berechnung_fehler(FEHLER, " Die Hilfsdatei des Gleichungsloesers in > " + arbeitsverzeichnis() +
                                " <\n kann nicht geschrieben oder gelesen werden");
}

// Process 1 decides for all whether factors go to files; each has its own.
bool gemeinsam_zerlegen(Gleichungsloeser& l, int auslagern) {
  if (geteilt(l)) parallel_integer_verschicken(1, 0, 1, &auslagern);
  return zerlegen(l.zerlegung, l.gesamt.matrix, auslagern, arbeitsverzeichnis());
}

// The fixations come first because the sum covers them. The sum is taken before rotations are held
// in the matrix and halt_loesen takes that back, so the next call with the same values finds the
// same sum. Contact and inertia paths are discarded only with the old factor.
void faktor_berechnen(Gleichungsloeser& l, double* matrix) {
  fixierungen_uebernehmen(l.gesamt);
  l.gesamt.matrix.werte = matrix;
  const Pruefsumme summe = matrix_pruefen(l, matrix);
  if (!l.gueltig || l.zerlegt != summe) {
    const std::vector<Haltewert> halt = freie_drehungen_halten(matrix);
    laufzustand.kontaktwege.reset();
    laufzustand.traegheitswege.clear();
    if (geteilt(l)) helfer_beauftragen(ZERLEGEN);
    l.gueltig = gemeinsam_zerlegen(l, speicherbedarf(l.zerlegung) > laufzustand.faktorbudget);
    halt_loesen(halt);
    l.zerlegt = summe;
    if (!l.gueltig) return schreibfehler_melden();
  }
  pivots_lesen(l.zerlegung, laufzustand.felder.Dmat.werte);
}

// Reports only while `gueltig` is still set, so a series of failing solves gives one message.
void aufgeben(Gleichungsloeser& loeser, double* werte, long long anzahl) {
  if (loeser.gueltig) schreibfehler_melden();
  loeser.gueltig = false;
  std::fill_n(werte, anzahl, std::numeric_limits<double>::quiet_NaN());  // nothing that could pass for a solution
}

// With an invalid factor neither the helpers nor the solve are started. Entry 0 is left alone: on
// failure, 2 vectors of 100 unknowns get NaN in entries 1 to 200.
void an_fronten_einsetzen(const std::vector<char>& fronten, int anzahl, double* werte) {
  if (anzahl <= 0) return;
  const long long n = gesamtfreiheitsgrade_lesen();
  Gleichungsloeser& loeser = *laufzustand.gleichungsloeser;
  if (loeser.gueltig && einsetzen_braucht_helfer(loeser.zerlegung, fronten)) helfer_beauftragen(EINSETZEN);
  if (loeser.gueltig && einsetzen(loeser.zerlegung, laufzustand.felder.Dmat.werte, anzahl, werte, n, fronten)) return;
  aufgeben(loeser, werte + 1, anzahl * n);
}

}  // namespace

// Replaces the old solver, so its factor, checksum and chosen fronts are gone. Only process 1
// calls the helpers; all must reach the same decision here, or their shares would not fit
// together.
void ldlt_planen(Gesamtmatrix gesamt) {
  const auto loeser = laufzustand.gleichungsloeser = std::make_shared<Gleichungsloeser>();
  loeser->gesamt = std::move(gesamt);
  zerlegung_planen(loeser->zerlegung, loeser->gesamt.matrix.graf, laufzustand.loeserwahl.eliminationsfolge);
  if (parallel_prozesse() < 2 || gesamtaufwand(loeser->zerlegung) < allein_schneller) return;
  if (parallel_nummer() == 1) helfer_beauftragen(GRAF);  // they make the same plan
  anteile_bestimmen(loeser->zerlegung, parallel_prozesse());
}

void speicherbedarf_ldlt_zerlegung() {
  const long long werte = grafadresse_lesen()[0], vektoren = 7ll * (gesamtfreiheitsgrade_lesen() + 1);
  // These fields are created only after the preparation has succeeded, yet the budget must leave
  // room for them: 999 unknowns make 7000 vector values, 56000 bytes.
  if (!ldlt_vorbereiten(8 * (werte + vektoren + laufzustand.felder.Mmat.anzahl))) return;
  Amat_erzeugen(werte);
  bvek_erzeugen(vektoren);
}

bool auf_ldlt_wechseln() {
  debug("  Der direkte Gleichungsloeser uebernimmt");
  parameter_schreiben(P_GLEICHUNGSLOESER, 2);
  parameter_schreiben(P_CG_ITERATIONEN, 1);
  // Frees what the iteration kept before ldlt_vorbereiten measures the free memory, on which the
  // budget may depend.
  berechnungsdateien_loeschen();
  std::vector<int>& folge = laufzustand.loeserwahl.eliminationsfolge;
  if (folge.empty()) folge = eliminationsfolge_suchen();
  return ldlt_vorbereiten(0);
}

void ldlt_zerlegung(double* matrix) {
  const Zeitmessung zeit(ZEIT_ZERLEGUNG);
  const double start = uhr_sekunden();
  Gleichungsloeser& loeser = *laufzustand.gleichungsloeser;
  const int fronten = loeser.zerlegung.baum.anzahl();
  debug("  Beginn LDLt-Zerlegung");
  debug(formatiert("    Diagonalblock Teilgebiet: 1 Anfangsuperknoten: 1 Endsuperknoten: %i Prozess: %i", fronten,
                   parallel_nummer()));
  faktor_berechnen(loeser, matrix);
  debug(formatiert("    - Berechnungsdauer: %.2f sec - Anzahl der Superknoten: %i", uhr_sekunden() - start, fronten));
  debug("  Ende LDLt-Zerlegung");
}

void ldlt_nichts_bereithalten() {
  const Speicherbereich& reste = laufzustand.gleichungsloeser->zerlegung.reste.bereich;
  bereich_leeren(reste.anfang, reste.bereit);
}

// `grenze` drops to each smaller ratio, so the smallest one wins: a pivot of 1e-9 on a diagonal of
// 1e6 gives 1e-15, and a later one must lie below that.
Schwachstelle schwachstelle_suchen(const double* matrix, double grenze) {
  const Gesamtmatrix& gesamt = laufzustand.gleichungsloeser->gesamt;
  Schwachstelle s;
  for (int k = 1; k <= grafzeiger_lesen()[0]; ++k) {
    const double* block = matrix + grafdiagonaladresse(k);
    for (int d = 0; d < knotenfreiheitsgradanzahl(k); ++d) {
      const int g = ersterknotenfreiheitsgrad(k) + d;
      // A diagonal node stores its diagonal alone, at 0, 1, 2; any other stores a packed triangle
      // with the diagonal at 0, 2, 5, 9.
      const double eigener = std::abs(block[diagonalknoten(k) ? d : d * (d + 3) / 2]);
      if (gesamt.fest[g] || eigener == 0) continue;
      const double anteil = std::abs(Dmat_lesen()[g - 1]) / eigener;
      if (anteil < grenze) grenze = anteil, s = {k, d + 1};
    }
  }
  return s;
}

void ldlt_einsetzen(int anzahl, double* werte) { an_fronten_einsetzen({}, anzahl, werte); }

// The choice belongs to the present plan and must be made again after ldlt_planen.
void ldlt_knoten_waehlen(const std::vector<char>& knoten) {
  Gleichungsloeser& loeser = *laufzustand.gleichungsloeser;
  loeser.gewaehlte_fronten = fronten_waehlen(loeser.zerlegung, knoten);
}

void ldlt_einsetzen_an_gewaehlten(int anzahl, double* werte) {
  an_fronten_einsetzen(laufzustand.gleichungsloeser->gewaehlte_fronten, anzahl, werte);
}

void ldlt_wege_bestimmen(const std::vector<Einzelkraft>& kraefte, std::vector<Kraftgruppe>& gruppen, double* wege,
                         std::size_t schritt) {
  constexpr int anteil = 4;  // of what is free
  Gleichungsloeser& loeser = *laufzustand.gleichungsloeser;
  long long frei = freier_arbeitsspeicher();
  // What the groups already hold counts as free, so that earlier results do not shrink the limit
  // for this call.
  for (const Kraftgruppe& g : gruppen) frei += static_cast<long long>(8 * g.werte.size());
  if (loeser.gueltig && einsetzen_braucht_helfer(loeser.zerlegung, {})) helfer_beauftragen(EINSETZEN);
  if (loeser.gueltig &&
      wege_bestimmen(loeser.zerlegung, laufzustand.felder.Dmat.werte, kraefte, gruppen, wege, schritt, frei / anteil))
    return;
  // Columns are `schritt` apart: 3 forces with a step of 5 get NaN at 0 to 2, 5 to 7 and 10 to 12.
  for (std::size_t i = 0; i < kraefte.size(); ++i) aufgeben(loeser, wege + schritt * i, static_cast<long long>(kraefte.size()));
}

const Matrixzerlegung& ldlt_faktor() { return laufzustand.gleichungsloeser->zerlegung; }
Gesamtmatrix& ldlt_matrix() { return laufzustand.gleichungsloeser->gesamt; }
std::vector<char> ldlt_knoten(int prozess) { return knoten_des_anteils(laufzustand.gleichungsloeser->zerlegung, prozess); }
// The 0 is only a start value: in a shared factorisation the decision sent by process 1 overwrites
// it.
void ldlt_zerlegen_helfen() { gemeinsam_zerlegen(*laufzustand.gleichungsloeser, 0); }
void ldlt_einsetzen_helfen() { einsetzen_helfen(laufzustand.gleichungsloeser->zerlegung); }

// The solver itself goes too, so no solve or query may follow until ldlt_planen has made a new
// one.
int berechnungsdateien_loeschen() {
  laufzustand.kontaktwege.reset();
  laufzustand.traegheitswege.clear();
  laufzustand.gleichungsloeser.reset();
  laufzustand.grobraum.reset();
  laufzustand.ilufaktor.reset();
  laufzustand.revier.reset();
  return 0;
}

}  // namespace korvex
