#include "solver/helfer.h"

#include <algorithm>
#include <vector>

#include "model/arbeitsfelder.h"
#include "platform/faeden.h"
#include "solver/gradientenverfahren.h"
#include "solver/ilu.h"
#include "solver/prozesse.h"
#include "solver/revier.h"
#include "solver/zeilen.h"

namespace korvex {

namespace {

void an_alle(std::vector<int>& feld) {
  int laenge = static_cast<int>(feld.size());
  parallel_integer_verschicken(1, 0, 1, &laenge);
  feld.resize(laenge);
  parallel_integer_verschicken(1, 0, laenge, feld.data());
}

std::vector<char> knoten_eines_prozesses(const Revier& r, int prozess) {
  std::vector<char> eigen(r.gesamt.matrix.graf.knoten + 1);
  std::fill(eigen.begin() + r.knotengrenze(prozess - 1), eigen.begin() + r.knotengrenze(prozess), 1);
  return eigen;
}

// --- Both ends of the same pipes: process 1 has what the others get ---

void graf_uebergeben() {
  const bool erster = parallel_nummer() == 1;
  Gesamtmatrix gesamt;
  Teile teile;
  if (erster) gesamt.freiheitsgrad = laufzustand.revier->gesamt.freiheitsgrad, gesamt.physik = laufzustand.revier->gesamt.physik;
  if (erster) teile = laufzustand.revier->teile;
  an_alle(gesamt.freiheitsgrad);
  an_alle(gesamt.physik);
  an_alle(teile.anfang);
  an_alle(teile.gebiet);
  const int knoten = static_cast<int>(gesamt.physik.size()) - 1;
  int* zeiger = erster ? grafzeiger_lesen() : grafzeiger_erzeugen(knoten + 1);
  parallel_integer_verschicken(1, 0, knoten + 2, zeiger);
  int* feld = erster ? graffeld_lesen() : graffeld_erzeugen(zeiger[knoten + 1]);
  parallel_integer_verschicken(1, 0, zeiger[knoten + 1], feld);
  if (erster) return;
  long long* adresse = grafadresse_erzeugen(zeiger[knoten + 1]);
  auf_felder_zeigen(gesamt, knoten, nullptr);
  laufzustand.revier = revier_abstecken(std::move(gesamt), std::move(teile), parallel_prozesse());
  Blockmatrix& matrix = laufzustand.revier->gesamt.matrix;
  adresse[0] = zeilen_adressieren(matrix, knoten_eines_prozesses(*laufzustand.revier, parallel_nummer()), adresse);
  matrix.werte = Amat_erzeugen(adresse[0]);
  bvek_erzeugen(5ll * matrix.graf.freiheitsgrad[knoten + 1]);
}

void zeilen_uebergeben() {
  const int nummer = parallel_nummer();
  parallel_integer_verschicken(1, 0, parameteranzahl, parameterfeld);
  parameter_schreiben(P_PROZESSNUMMER, nummer);
  if (nummer != 1) parameter_schreiben(P_DEBUG, 0);
  Revier& r = *laufzustand.revier;
  const auto fest = [&r](int p) { return r.gesamt.fest.data() + r.wertgrenze(p - 1); };
  const auto werte = [&r](int p) { return r.wertgrenze(p) - r.wertgrenze(p - 1); };
  if (nummer == 1) {
    parallel_aufgaben(r.prozesse - 1, [&](int i, int) {
      const int p = i + 2;
      parallel_senden(p, fest(p), werte(p));
      zeilen_senden(p, r.gesamt.matrix, knoten_eines_prozesses(r, p));
    });
    return;
  }
  parallel_empfangen(1, fest(nummer), werte(nummer));
  parallel_empfangen(1, Amat_lesen() + 1, 8 * grafadresse_lesen()[0]);
}

void auftrag_geben(Auftrag auftrag) {
  int nummer = auftrag;
  parallel_integer_verschicken(1, 0, 1, &nummer);
}

}  // namespace

void helfer_beauftragen(Auftrag auftrag, bool neuer_graf) {
  if (parallel_prozesse() < 2) return;
  if (neuer_graf) auftrag_geben(GRAF), graf_uebergeben();
  if (auftrag == ZERLEGEN) auftrag_geben(ZEILEN), zeilen_uebergeben();
  auftrag_geben(auftrag);
}

void auftraege_ausfuehren() {
  for (int auftrag;;) {
    parallel_integer_verschicken(1, 0, 1, &auftrag);
    if (auftrag == GRAF) graf_uebergeben();
    if (auftrag == ZEILEN) zeilen_uebergeben();
    if (auftrag == ZERLEGEN) vorkonditionierung_berechnen({});
    if (auftrag == ITERIEREN) gemeinsam_iterieren(bvek_lesen());
  }
}

}  // namespace korvex
