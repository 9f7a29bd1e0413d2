/*
 * Keeps processes 2 to P in step with process 1. An order number goes down the pipes, and then
 * both ends run the same transfer functions, in which process 1 sends and the others receive. GRAF
 * has to come before any rows, since it creates the arrays and addresses that the rows are
 * received into. A transfer needs its partner at the other end, in the same order and with the
 * same length; one added on a single side would leave the ends out of step.
 */
#include "solver/helfer.h"

#include <algorithm>
#include <utility>
#include <vector>

#include "model/arbeitsfelder.h"
#include "model/matrizen.h"
#include "platform/faeden.h"
#include "solver/gradientenverfahren.h"
#include "solver/ilu.h"
#include "solver/ldlt.h"
#include "solver/prozesse.h"
#include "solver/revier.h"
#include "solver/zeilen.h"

namespace korvex {

namespace {

// What the solvers do with the same messages.
struct Loeser {
  Gesamtmatrix& (*matrix)();
  std::vector<char> (*knoten)(int prozess);
  void (*planen)(Gesamtmatrix gesamt, Teile teile);
  void (*zerlegen)();
};

std::vector<char> knoten_im_revier(int prozess) {
  const Revier& r = *laufzustand.revier;
  std::vector<char> eigen(r.gesamt.matrix.graf.knoten + 1);
  std::fill(eigen.begin() + r.knotengrenze(prozess - 1), eigen.begin() + r.knotengrenze(prozess), 1);
  return eigen;
}

Gesamtmatrix& matrix_im_revier() { return laufzustand.revier->gesamt; }
// The size is read before gesamt is moved away; afterwards back() would look into an emptied
// vector.
void revier_uebernehmen(Gesamtmatrix gesamt, Teile teile) {
  bvek_erzeugen(5ll * gesamt.freiheitsgrad.back());
  laufzustand.revier = revier_abstecken(std::move(gesamt), std::move(teile), parallel_prozesse());
}

constexpr Loeser iterativ = {matrix_im_revier, knoten_im_revier, revier_uebernehmen, [] { vorkonditionierung_berechnen({}); }};
constexpr Loeser direkt = {ldlt_matrix, ldlt_knoten, [](Gesamtmatrix gesamt, Teile) { ldlt_planen(std::move(gesamt)); },
                           ldlt_zerlegen_helfen};

const Loeser& loeser() { return vorkonditionierung() == 1 ? iterativ : direkt; }

// --- Both ends of the same pipes: process 1 has what the others get ---

void an_alle(std::vector<int>& feld) {
  // The length travels first, so that the receivers have room before the contents arrive.
  int laenge = static_cast<int>(feld.size());
  parallel_integer_verschicken(1, 0, 1, &laenge);
  feld.resize(laenge);
  parallel_integer_verschicken(1, 0, laenge, feld.data());
}

void parameter_uebergeben() {
  // The parameters of process 1 overwrite the whole field, the process number included, so a
  // receiver notes its own beforehand and writes it back.
  const int nummer = parallel_nummer();
  parallel_integer_verschicken(1, 0, parameteranzahl, parameterfeld);
  parameter_schreiben(P_PROZESSNUMMER, nummer);
  if (nummer != 1) parameter_schreiben(P_DEBUG, 0);
}

void graf_uebergeben() {
  parameter_uebergeben();
  const bool erster = parallel_nummer() == 1;
  Gesamtmatrix gesamt;
  Teile teile;
  if (erster) gesamt.freiheitsgrad = loeser().matrix().freiheitsgrad, gesamt.physik = loeser().matrix().physik;
  if (erster && laufzustand.teile) teile = *laufzustand.teile;
  for (std::vector<int>* feld :
       {&gesamt.freiheitsgrad, &gesamt.physik, &teile.anfang, &teile.gebiet, &laufzustand.loeserwahl.eliminationsfolge})
    an_alle(*feld);
  int iteriert = laufzustand.loeserwahl.iteriert;
  parallel_integer_verschicken(1, 0, 1, &iteriert);
  laufzustand.loeserwahl.iteriert = iteriert;
  const int knoten = static_cast<int>(gesamt.physik.size()) - 1;
  int* zeiger = erster ? grafzeiger_lesen() : grafzeiger_erzeugen(knoten + 1);
  // Positions count from 1: three nodes with seven entries send five pointers, and the last of
  // them, 8, is also the length of the field with its place 0.
  parallel_integer_verschicken(1, 0, knoten + 2, zeiger);
  int* feld = erster ? graffeld_lesen() : graffeld_erzeugen(zeiger[knoten + 1]);
  parallel_integer_verschicken(1, 0, zeiger[knoten + 1], feld);
  if (erster) return;
  berechnungsdateien_loeschen();  // what a solver before this one has left
  long long* adresse = grafadresse_erzeugen(zeiger[knoten + 1]);
  auf_felder_zeigen(gesamt, knoten, nullptr);
  loeser().planen(std::move(gesamt), std::move(teile));
  Blockmatrix& matrix = loeser().matrix().matrix;
  // Place 0 of the addresses holds the number of values in the helper's rows. The arrays below are
  // sized by it, and zeilen_uebergeben takes the byte count from it.
  adresse[0] = zeilen_adressieren(matrix, loeser().knoten(parallel_nummer()), adresse);
  matrix.werte = Amat_erzeugen(adresse[0]);
  if (std::ranges::any_of(loeser().matrix().physik, [](int p) { return (p & FLUIDKNOTEN) != 0; })) Smat_erzeugen(adresse[0]);
}

// The rows of a matrix that has the layout of the graph: from process 1 into the array of each helper.
void zeilen_uebergeben(const double* ganze, double* eigene) {
  if (parallel_nummer() != 1) return void(parallel_empfangen(1, eigene + 1, 8 * grafadresse_lesen()[0]));
  // A copy of the description, so that pointing it at other values leaves the solver's own matrix
  // alone.
  Blockmatrix matrix = loeser().matrix().matrix;
  matrix.werte = ganze;
  parallel_aufgaben(parallel_prozesse() - 1, [&](int i, int) { zeilen_senden(i + 2, matrix, loeser().knoten(i + 2)); });
}

void matrix_uebergeben() {
  parameter_uebergeben();
  std::vector<char>& fest = loeser().matrix().fest;
  const auto bytes = static_cast<long long>(fest.size());
  if (parallel_nummer() != 1) parallel_empfangen(1, fest.data(), bytes);
  for (int p = 2; p <= parallel_prozesse() && parallel_nummer() == 1; ++p) parallel_senden(p, fest.data(), bytes);
  zeilen_uebergeben(loeser().matrix().matrix.werte, Amat_lesen());
}

void auftrag_geben(Auftrag auftrag) {
  int nummer = auftrag;
  parallel_integer_verschicken(1, 0, 1, &nummer);
}

}  // namespace

void helfer_beauftragen(Auftrag auftrag) {
  // The factor needs the current rows, so ZERLEGEN first sends ZEILEN with its transfer; the
  // helper sees two orders.
  if (auftrag == ZERLEGEN) helfer_beauftragen(ZEILEN);
  auftrag_geben(auftrag);
  if (auftrag == GRAF) graf_uebergeben();
  if (auftrag == ZEILEN) matrix_uebergeben();
  if (auftrag == TRANSPORTIEREN) zeilen_uebergeben(Smat_lesen(), Smat_lesen());
}

void auftraege_ausfuehren() {
  blas_speicher_sichern();
  // The loop has no exit of its own. For ZERLEGEN, EINSETZEN and ITERIEREN process 1 must enter
  // the matching computation itself after giving the order.
  for (int auftrag;;) {
    parallel_integer_verschicken(1, 0, 1, &auftrag);
    if (auftrag == GRAF) graf_uebergeben();
    if (auftrag == ZEILEN) matrix_uebergeben();
    if (auftrag == ZERLEGEN) loeser().zerlegen();
    if (auftrag == EINSETZEN) ldlt_einsetzen_helfen();
    if (auftrag == ITERIEREN) gemeinsam_iterieren(bvek_lesen());
    if (auftrag == TRANSPORTIEREN)
      zeilen_uebergeben(Smat_lesen(), Smat_lesen()), gemeinsam_transportieren(bvek_lesen(), Smat_lesen());
  }
}

}  // namespace korvex
