/*
 * Turns multi-point constraints, supports, equations, contacts and solids computed as shells into
 * couplings, in each of which one dependent degree of freedom follows from others.
 * kopplungen_erzeugen collects them, makes sure that no degree of freedom depends on two, and
 * sorts them so that a coupling stands before those whose values it needs. Rings can't be sorted
 * and are errors. abhaengige_freiheitsgrade_bestimmen relies on that order: it walks the couplings
 * backwards and so finds the values it needs ready.
 */
#include "solver/kopplungen.h"

#include <algorithm>
#include <numeric>
#include <string>
#include <utility>
#include <vector>

#include "model/arbeitsfelder.h"
#include "model/kopplungssatz.h"
#include "model/protokoll.h"
#include "model/randbedingungsziele.h"
#include "model/rbe3.h"

namespace korvex {

namespace {

void mpcs_umwandeln() {
  for (int i = 1; i <= mpc_anzahl(); ++i) switch (mpctyp_lesen(i)) {
      case MPC_RBE2: rbe2_zu_kopplungen_umwandeln(i); break;
      case MPC_RBE3: rbe3_zu_kopplungen_umwandeln(1, i); break;
      case MPC_TRANSLATION: rbef_translation_zu_kopplungen_umwandeln(i); break;
      case MPC_ROTATION: rbef_rotation_zu_kopplungen_umwandeln(i); break;
    }
}

void randbedingungen_umwandeln() {
  for (int i = 1; i <= randbedingungen_anzahl(); ++i) switch (randbedingungstyp_lesen(i)) {
      case R_ZYLINDERLAGERUNG: zylinderlagerung_zu_kopplung_umwandeln(i); break;
      case R_GLEICHUNG: equation_zu_kopplung_umwandeln(i); break;
      case R_KONTAKT_KLEINES_GLEITEN:
      case R_KONTAKT_GESCHLOSSEN: smallkontakt_zu_kopplung_umwandeln(i); break;
      case R_KONTAKT_FEST: fixkontakt_zu_kopplung_umwandeln(i); break;
    }
}

// ---- Who depends on whom

int freiheitsgrad(int knotenkomponente) { return ersterknotenfreiheitsgrad(knotenkomponente / 10) + knotenkomponente % 10 - 1; }
// Word 2 holds node x 10 + component, the component counted from 1: 123 is component 3 of node 12.
int abhaengiger(int kopplung) { return kopplungen_lesen(kopplung)[2]; }

// "1, 3" for the bits 0 and 2.
std::string komponenten(int maske) {
  std::string text;
  for (int i = 0; maske >> i; ++i)
    if (maske >> i & 1) text += formatiert(text.empty() ? "%i" : ", %i", i + 1);
  return text;
}

// Degrees of freedom by node, as bits.
using Masken = std::vector<int>;
void vormerken(Masken& masken, int knotenkomponente) { masken[knotenkomponente / 10] |= 1 << (knotenkomponente % 10 - 1); }

void masken_melden(const Masken& masken, const char* text) {
  for (int k = 1; k <= knoten_anzahl(); ++k)
    if (masken[k]) berechnung_fehler(FEHLER, formatiert(text, komponenten(masken[k]), knotennummer_lesen(k)));
}

// The coupling of each degree of freedom, 0 = free. One that has two is an error.
std::vector<int> kopplung_je_freiheitsgrad() {
  std::vector<int> kopplung(ersterknotenfreiheitsgrad(knoten_anzahl() + 1));
  Masken doppelte(knoten_anzahl() + 1);
  // exchange returns the coupling that was entered before. Couplings count from 1, so anything but
  // 0 means that this degree of freedom already had one.
  for (int i = 1; i <= kopplungs_anzahl(); ++i)
    if (std::exchange(kopplung[freiheitsgrad(abhaengiger(i))], i)) vormerken(doppelte, abhaengiger(i));
  masken_melden(doppelte, " Die Freiheitsgrade > %s < des Knotens > %i < sind\n in mehreren RBE als abhhaengig definiert");
  return kopplung;
}

// Calls tat(i, used) for every dependent value that the couplings i = von to bis have as a term.
template <class Tat>
void verwendungen_besuchen(const std::vector<int>& kopplung, int von, int bis, Tat tat) {
  for (int i = von; i <= bis; ++i) {
    const int* k = kopplungen_lesen(i);
    // Terms are pairs from word 4 on, a node component and its coefficient; word 0 tells where the
    // record ends.
    for (int j = 4; j < k[0]; j += 2)
      if (const int verwendet = kopplung[freiheitsgrad(k[j])]) tat(i, verwendet);
  }
}

// Neighbouring couplings of one node move together, unless one of them needs another. The result names the first of each.
std::vector<int> laeufe_bestimmen(const std::vector<int>& kopplung) {
  std::vector<int> lauf(kopplungs_anzahl() + 1);
  // Dependent nodes 12, 12, 15, 12 give the runs 1, 1, 3, 4: only direct neighbours join.
  for (int i = 1; i <= kopplungs_anzahl(); ++i)
    lauf[i] = i > 1 && abhaengiger(i) / 10 == abhaengiger(i - 1) / 10 ? lauf[i - 1] : i;
  std::vector<char> verkettet(lauf.size());
  // A run that needs one of its own couplings can't move as a block, so it is split into single
  // ones below.
  verwendungen_besuchen(kopplung, 1, kopplungs_anzahl(), [&](int i, int verwendet) { verkettet[lauf[i]] |= lauf[i] == lauf[verwendet]; });
  for (int i = 1; i <= kopplungs_anzahl(); ++i)
    if (verkettet[lauf[i]]) lauf[i] = i;
  return lauf;
}

// Whoever depends on others comes before those. Among equals the order stays.
void kopplungen_ordnen(const std::vector<int>& kopplung) {
  const int anzahl = kopplungs_anzahl();
  const std::vector<int> lauf = laeufe_bestimmen(kopplung);
  std::vector<int> verwender(anzahl + 1), stufe(anzahl + 1), bereit;
  // Counted per term, as the loop below counts down per term; a run is ready once nobody is left
  // who uses it.
  verwendungen_besuchen(kopplung, 1, anzahl, [&](int, int verwendet) { ++verwender[lauf[verwendet]]; });
  for (int i = 1; i <= anzahl; ++i)
    if (lauf[i] == i && verwender[i] == 0) bereit.push_back(i);
  // By index, because bereit grows while it is read.
  for (std::size_t n = 0; n < bereit.size(); ++n) {
    const int erste = bereit[n];
    const int letzte = static_cast<int>(std::find_if(lauf.begin() + erste, lauf.end(), [=](int l) { return l != erste; }) - lauf.begin()) - 1;
    verwendungen_besuchen(kopplung, erste, letzte, [&](int, int verwendet) {
      const int naechste = lauf[verwendet];
      // One step behind its deepest user: if 3 needs 1 and 1 needs 2, their steps are 0, 1, 2 and
      // the order becomes 3, 1, 2.
      stufe[naechste] = std::max(stufe[naechste], stufe[erste] + 1);
      if (--verwender[naechste] == 0) bereit.push_back(naechste);
    });
  }

  // What still has users now lies in a ring or is needed by one; a coupling that uses itself
  // counts as a ring too.
  Masken ring(knoten_anzahl() + 1);
  for (int i = 1; i <= anzahl; ++i)
    if (verwender[lauf[i]] > 0) vormerken(ring, abhaengiger(i));
  masken_melden(ring, " Die Freiheitsgrade > %s < des Knotens > %i < sind\n in mehreren COUPLING/CONTACT-Definitionen in einem Abhaengigkeitsring\n"
                      " definiert (A abhaengig von B, B abhaengig von C, C abhaengig von A)");
  if (fehler_anzahl()) return;

  std::vector<int> folge(anzahl);
  std::iota(folge.begin(), folge.end(), 1);
  // Stable, so a run stays together: its couplings are neighbours and share one step.
  std::stable_sort(folge.begin(), folge.end(), [&](int a, int b) { return stufe[lauf[a]] < stufe[lauf[b]]; });
  // folge names the old coupling for each new place, not the reverse.
  for (int i = 1; i <= anzahl; ++i) kopplungen_markieren(i, folge[i - 1]);
  kopplungen_sortieren();
}

// Asks only whether there is a coupling, since the numbers in `kopplung` are from before the
// sorting.
void ersetzte_vorgaben_melden(const std::vector<int>& kopplung) {
  Masken ersetzt(knoten_anzahl() + 1);
  bool vorhanden = false;
  for (int i = 1; i <= randbedingungen_anzahl(); ++i) {
    const int* b = randbedingungen_lesen(i);
    if (b[1] != R_VERSCHIEBUNG) continue;
    for (const int k : zielknoten(b))
      for (int d = 0; d < knotenfreiheitsgradanzahl(k); ++d)
        if ((b[3] >> d & 1) && kopplung[ersterknotenfreiheitsgrad(k) + d]) ersetzt[k] |= 1 << d, vorhanden = true;
  }
  if (!vorhanden) return;
  berechnung_fehler(WARNUNG, " Vorgegebene Verschiebungen werden durch Kopplungen ersetzt:");
  for (int k = 1; k <= knoten_anzahl(); ++k)
    if (ersetzt[k]) berechnung_fehler(TEXT, formatiert(" Knoten %i, Freiheitsgrade %s", knotennummer_lesen(k), komponenten(ersetzt[k])));
}

}  // namespace

void kopplungen_erzeugen() {
  if (fehler_anzahl()) return;
  debug("  Kopplungen erzeugen");
  mpcs_umwandeln();
  if (fluid_3d_flaechen()) fluid_3d_flaechen_kopplungen();
  randbedingungen_umwandeln();
  // Comes last, as it looks through the couplings made so far for nodes that already depend on
  // others.
  solid_als_schalen_verwenden();
  if (kopplungs_anzahl() == 0) return;

  const std::vector<int> kopplung = kopplung_je_freiheitsgrad();
  if (fehler_anzahl()) return;
  kopplungen_ordnen(kopplung);
  if (fehler_anzahl()) return;
  ersetzte_vorgaben_melden(kopplung);
  abhaengige_freiheitsgrade_bestimmen(false);
}

void abhaengige_freiheitsgrade_bestimmen(bool nur_fixierte) {
  for (int i = kopplungs_anzahl(); i > 0; --i) {
    const int* k = kopplungen_lesen(i);
    const int knoten = k[2] / 10, komponente = k[2] % 10 - 1;
    // With nur_fixierte the other dependent values stay as they are.
    if (nur_fixierte && !(*knotenfixierung(knoten) >> komponente & 1)) continue;
    // The dependent value itself has the coefficient 1, the terms go to the other side: -0.5 x 4
    // and 0.25 x 4 give 2 - 1 = 1.
    double summe = 0;
    for (int j = 4; j < k[0]; j += 2)
      summe -= static_cast<double>(integer2float(k[j + 1])) * static_cast<double>(knotenberechnungsgroessen(k[j] / 10)[k[j] % 10 - 1]);
    knotenberechnungsgroessen(knoten)[komponente] = static_cast<float>(summe);
  }
}

}  // namespace korvex
