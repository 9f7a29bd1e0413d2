/*
 * Writes the course of a computation to the run log and the console, and on request element and
 * global matrices and vectors to the log. For an iteration the flow values are first scaled in the
 * report itself; then each physics adds its own part, worded separately for log and console. The
 * matrix output walks the sparse graph of the nodes, where a pointer array gives the neighbours of
 * a node and an address array the place of each block. Bits of one parameter decide what is
 * printed of the system.
 */
#include "analysis/rechenprotokoll.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <string>

#include "analysis/physik.h"
#include "model/anforderung.h"
#include "model/arbeitsfelder.h"
#include "model/element.h"
#include "model/knoten.h"
#include "model/mathe.h"
#include "model/protokoll.h"
#include "model/randbedingungsziele.h"

namespace korvex {

namespace {

const std::string sterne = " ***********************************************************************\n";
const std::string striche = " -----------------------------------------------------------------------\n";

// Bits of P_MATRIXAUSGABE that work together: the global stiffness matrix needs GESAMT,
// STEIFIGKEIT and MATRIX, 0x2 + 0x4 + 0x10 = 0x16, while the global vector needs just GESAMT and
// VEKTOR, 0x22.
enum Matrixausgabe { ELEMENTWEISE = 0x1, GESAMT = 0x2, STEIFIGKEIT = 0x4, MASSE = 0x8, MATRIX = 0x10, VEKTOR = 0x20 };

bool struktur_bewegt(const Iterationsbericht& b) { return b.knoten[6] || b.knoten[7] || b.knoten[8]; }
bool stroemung_bewegt(const Iterationsbericht& b) { return b.knoten[0] || b.knoten[1] || b.knoten[3]; }

std::string konvergenzblock(const Iterationsbericht& b) {
  std::string text;
  // A negative value stands for no contact to report; 0 is a result and gets printed.
  if (b.kontaktkonvergenz >= 0)
    text += striche + formatiert(" Kontaktkonvergenz: %10.2e\n", b.kontaktkonvergenz) + striche + "\n";
  const int ja = parameter_lesen(P_PLASTISCH_KONVERGIERT), nein = parameter_lesen(P_PLASTISCH_NICHT_KONVERGIERT);
  if (ja || nein)
    text += striche + formatiert(" Innere Konvergenz der Plastizitaet: %i konvergiert, %i nicht\n", ja, nein) + striche + "\n";
  return text;
}

double ohne_rauschen(double x, double grenze) { return std::abs(x) < grenze ? 0 : x; }

// Does a request name this element, for its matrix (1) or its vector (2)?
bool ausgabe_verlangt(int element, int was) {
  // A request holds 1 or 2 in a[3] and its element set in a[4]; one without a set names no
  // element. Several requests may name the same element, the first match is enough.
  for (int i = 1; i <= berechnungen_anzahl(); ++i) {
    const int* a = berechnungen_lesen(i);
    if (a[1] != B_ELEMENTMATRIZEN || a[3] != was || a[4] <= 0) continue;
    const std::span<const int> elemente = zaehlinhalt(elementsetelement_lesen(a[4]));
    if (std::find(elemente.begin(), elemente.end(), element) != elemente.end()) return true;
  }
  return false;
}

// The lines about a node, by what it computes: index, external number, number and first of its degrees of freedom.
struct Ausgabezeilen {
  std::string_view matrixknoten, block, vektorknoten;
} constexpr strukturzeilen = {" Struktur-Knotennummer: %i (%i), Freiheitsgradanzahl: %i, erster Freiheitsgrad: %i\n",
                              "   Grafknoten: %i (%i), Graffeld: %i, Grafadresse: %i\n",
                              " Struktur-Knotennummer: %i (%i), Freiheitsgradanzahl: %i, erster Freiheitsgrad: %i\n"},
            fluidzeilen = {" Fluid-Knotennummer: %i (%i), Freiheitsgradanzahl: %i, erster Freiheitsgrad: %i\n",
                           "   Grafzeiger: %i (%i), Graffeld: %i, Grafadresse: %i\n",
                           " FLUID-KNOTENNUMMER: %i (%i), FREIHEITSGRADANZAHL: %i, ERSTERFREIHEITSGRAD: %i\n"},
            diagonalzeilen =
                {" Fluid-Knotennummer: %i (%i) (Diagonalknoten), Freiheitsgradanzahl: %i, erster Freiheitsgrad: %i\n",
                 fluidzeilen.block, fluidzeilen.vektorknoten},
            temperaturzeilen = {" TEMPERATUR-KNOTENNUMMER: %i (%i), FREIHEITSGRADANZAHL: %i, ERSTERFREIHEITSGRAD: %i\n",
                                "   GRAFKNOTEN: %i (%i), GRAFFELD: %i, GRAFADRESSE: %i\n",
                                " TEMPERATUR-KNOTENNUMMER: %i (%i), FREIHEITSGRADANZAHL: %i, ERSTERFREIHEITSGRAD: %i\n"};

const Ausgabezeilen& ausgabezeilen(int k) {
  // The order decides for nodes with more than one physics: a structural node that also has a
  // temperature gets the structural lines, and the temperature lines are left for nodes with
  // neither structure nor flow.
  if (strukturknoten(k)) return strukturzeilen;
  if (fluidknoten(k)) return diagonalknoten(k) ? diagonalzeilen : fluidzeilen;
  return temperaturzeilen;
}

std::string knotenkopf(std::string_view zeile, int k) {
  return formatiert(zeile, k, knotennummer_lesen(k), knotenfreiheitsgradanzahl(k), ersterknotenfreiheitsgrad(k));
}

// The triangle of a node's own block, the rows of one with a neighbour; between diagonal nodes one row has all there is.
std::string block_in_zeilen(int k, int nachbar, const double* wert) {
  const bool diagonal = diagonalknoten(k) && diagonalknoten(nachbar);
  std::string text;
  for (int zeile = 1; zeile <= (diagonal ? 1 : knotenfreiheitsgradanzahl(k)); ++zeile) {
    text += "  ";
    // The values lie one after another and are read in that order. In a node's own block row 1 has
    // one value, row 2 two and so on: 3 degrees of freedom give 1 + 2 + 3 = 6 values. With a
    // neighbour of 4 degrees of freedom, each of the 3 rows has 4. Between diagonal nodes the
    // single row has one value for each degree of freedom of the neighbour.
    for (int n = nachbar == k && !diagonal ? zeile : knotenfreiheitsgradanzahl(nachbar); n > 0; --n)
      text += formatiert(" %14.6e", ohne_rauschen(*wert++, 1e-20));
    text += "\n";
  }
  return text;
}

void gesamtmatrix_ausgeben(const char* titel, const double* matrix) {
  const int *zeiger = grafzeiger_lesen(), *feld = graffeld_lesen();
  const long long* adresse = grafadresse_lesen();
  std::string text = sterne + sterne + titel;
  // The first entry of the pointer array is the number of nodes; the neighbours of node k stand
  // from zeiger[k] up to, but not including, zeiger[k + 1].
  for (int k = 1; k <= zeiger[0]; ++k) {
    if (knotenfreiheitsgradanzahl(k) == 0) {
      text += formatiert(" Knotennummer: %i (%i), freier Knoten\n\n", k, knotennummer_lesen(k));
      continue;
    }
    text += knotenkopf(ausgabezeilen(k).matrixknoten, k);
    // Stops at the first neighbour with a number above k, so this relies on ascending neighbours.
    // What is printed is the lower triangle: the block of nodes 2 and 5 appears under node 5.
    for (int j = zeiger[k]; j < zeiger[k + 1] && feld[j] <= k; ++j)
      text += formatiert(ausgabezeilen(k).block, feld[j], knotennummer_lesen(feld[j]), j, adresse[j]) +
              block_in_zeilen(k, feld[j], matrix + adresse[j]);
    text += "\n";
    // Written node by node, so that the text of a large matrix doesn't pile up in memory.
    protokoll_schreiben(text);
    text.clear();
  }
  // Free nodes skip the write in the loop; those after the last node with degrees of freedom are
  // still waiting here.
  protokoll_schreiben(text);
}

void gesamtvektor_ausgeben() {
  std::string text = sterne + sterne + " Gesamtvektor:\n\n";
  for (int k = 1; k <= grafzeiger_lesen()[0]; ++k) {
    const int d = knotenfreiheitsgradanzahl(k), erster = ersterknotenfreiheitsgrad(k);
    if (d == 0) {
      text += formatiert(" Knotennummer: %i (%i), freier Knoten\n", k, knotennummer_lesen(k));
      continue;
    }
    text += knotenkopf(ausgabezeilen(k).vektorknoten, k);
    // Entries below 1e-10 in magnitude are shown as 0; for the matrices the limit is 1e-20.
    for (int i = 0; i < d; ++i) text += formatiert(" %14.6e", ohne_rauschen(bvek_lesen()[erster + i], 1e-10));
    text += "\n";
  }
  protokoll_schreiben(text);
}

}  // namespace

void rechenbeginn_protokollieren() {
  // In a parallel run process 1 speaks for the others.
  if (prepost() || parallel_nummer() != 1) return;
  const std::string start = parallel_prozesse() == 1
                                ? " **** Start der Berechnung *********************************************\n"
                                : formatiert(" **** Start der Berechnung mit %i Prozessoren\n", parallel_prozesse());
  std::printf("\n%s%s%s\n", sterne.c_str(), start.c_str(), sterne.c_str());
  protokoll_schreiben("\n" + sterne + start + sterne);
}

void protokoll_berechnung(int iteration, float zeit, Iterationsbericht& b) {
  if (parallel_nummer() != 1) {
    b.aenderung[0] = 1.f;  // process 1 alone judges the convergence
    return;
  }
  float skala[6];
  stroemungsskalierung(skala);
  // Changes the caller's report, and does so before the return for prepost(), so whoever reads it
  // afterwards finds scaled values in silent runs too. A second call with the same report would
  // scale it twice.
  for (int i = 0; i < stroemungsgroessen; ++i) b.aenderung[i] *= skala[i], b.groesste_stroemung[i] *= skala[i];
  if (prepost()) return;

  const std::string kopf = formatiert("\n Iteration: %i, Zeit: %.3e\n\n", iteration, zeit);
  // The log leaves out the two lines of stars at iteration 0, the console has them each time.
  std::string log = (iteration > 0 ? "\n" + sterne + sterne : "") + kopf, konsole = sterne + sterne + kopf;
  for (const Physik* p : physiken) {
    log += p->protokoll(b, false);
    konsole += p->protokoll(b, true);
  }
  protokoll_schreiben(log);
  std::fputs(konsole.c_str(), stdout);
}

std::string strukturprotokoll(const Iterationsbericht& b, bool konsole) {
  std::string text = konsole ? " Struktur      dx_max     dy_max     dz_max\n" : " Struktur       dx_max     dy_max     dz_max\n";
  text += striche + formatiert(" Aenderung: %10.2e %10.2e %10.2e\n", b.aenderung[6], b.aenderung[7], b.aenderung[8]);
  // A node number of 0 means that no change was recorded in that direction. A structure at rest
  // adds nothing to the log. On the console it still shows its row of changes when neither flow
  // nor temperature has something to show, so that an iteration isn't left without a table; the
  // convergence lines follow in either case.
  if (struktur_bewegt(b))
    return text + formatiert(" Knoten:    %10i %10i %10i\n\n", b.knoten[6], b.knoten[7], b.knoten[8]) + konvergenzblock(b);
  if (!konsole) return "";
  return (stroemung_bewegt(b) || b.temperaturknoten ? "" : text + "\n") + konvergenzblock(b);
}

std::string waermeprotokoll(const Iterationsbericht& b, bool) {
  // Node 0 means that no temperature has changed, and the part is dropped from both outputs.
  if (b.temperaturknoten == 0) return "";
  return " Temperatur    dT_max\n" + striche +
         formatiert(" Aenderung: %10.2e\n Knoten:    %10i\n\n", b.temperaturaenderung, b.temperaturknoten);
}

std::string stroemungsprotokoll(const Iterationsbericht& b, bool konsole) {
  if (!(konsole ? stroemung_bewegt(b) : b.knoten[0] != 0)) return "";
  float konti = 0, tau[] = {1e9f, 0}, gamma[] = {1e9f, 0};
  for (const Stroemungskennwerte& e : laufzustand.stroemung.elemente) {
    // Entries with tau 0 are left out, as they would pull tau_min down to 0. The minima start at
    // 1e9 so that the first element counted replaces them.
    if (e.tau == 0) continue;
    konti += e.volumenfehler * charakteristische_geschwindigkeit() / charakteristische_laenge();
    tau[0] = std::min(tau[0], e.tau), tau[1] = std::max(tau[1], e.tau);
    gamma[0] = std::min(gamma[0], e.gamma), gamma[1] = std::max(gamma[1], e.gamma);
  }
  std::string text = konsole ? " Fluid         du_max     dv_max     dw_max     dp_max     konti\n"
                             : "  Fluid        du_max     dv_max     dw_max     dp_max     konti\n";
  text += striche;
  const float* a = b.aenderung;
  // The changes are already scaled by protokoll_berechnung; konti is scaled here, with velocity
  // over length.
  text += formatiert(" Aenderung: %10.2e %10.2e %10.2e %10.2e %10.2e\n", a[0], a[1], a[2], a[3], konti);
  text += formatiert(" Knoten:    %10i %10i %10i %10i\n", b.knoten[0], b.knoten[1], b.knoten[2], b.knoten[3]);
  if (turbulenz()) {
    text += "\n               dk_max     df_max\n" + striche + formatiert(" Aenderung: %10.2e %10.2e\n", a[4], a[5]);
    text += formatiert(" Knoten:    %10i %10i\n", b.knoten[4], b.knoten[5]);
  }
  return text +
         formatiert("\n tau_min: %.4f tau_max: %.4f gamma_min: %.4f gamma_max: %.4f\n\n", tau[0], tau[1], gamma[0], gamma[1]);
}

bool elementausgabe_verlangt() { return parameter_lesen(P_MATRIXAUSGABE) & ELEMENTWEISE; }

void elementsystem_ausgeben(int element, int freiheitsgrade, const double* matrix, const double* vektor) {
  const bool mit_matrix = ausgabe_verlangt(element, 1), mit_vektor = ausgabe_verlangt(element, 2);
  if (!mit_matrix && !mit_vektor) return;
  const std::span<const int> knoten = zaehlinhalt(elementknoten_lesen(element));
  const int d = freiheitsgrade, n = d * static_cast<int>(knoten.size());
  std::string text = sterne + sterne +
                     formatiert(" Elementnummer: %i, Elementknotenanzahl: %i, Elementfreiheitsgrade: %i\n",
                                elementnummer_lesen(element), static_cast<int>(knoten.size()), d);
  text += " Knoten des Elements:";
  // The loop variable must stay a reference: its address tells the first node, which gets no comma
  // before it.
  for (const int& k : knoten) text += formatiert(&k == knoten.data() ? " %i" : ", %i", knotennummer_lesen(k));
  text += "\n";
  if (mit_matrix) {
    text += "\n Steifigkeitsmatrix:\n  ";
    for (int i = 0; i < n; ++i) {
      // The matrix is full, n x n by rows, but the lower triangle is what gets printed, four
      // values to a line. Row i = 5 has six values: a break after j = 3, then two more. The test j
      // < i avoids an empty line when a row ends on a full one, as with i = 3.
      for (int j = 0; j <= i; ++j) text += formatiert(" %14.6e", matrix[i * n + j]) + (j % 4 == 3 && j < i ? "\n  " : "");
      text += "\n  ";
    }
    text += "\n";
  }
  if (mit_vektor) {
    text += "\n Elementvektor:\n  ";
    // One line for each node, with its d values.
    for (int i = 0; i < n; ++i) text += formatiert(" %14.6e", vektor[i]) + (i % d == d - 1 ? "\n  " : "");
    text += "\n";
  }
  protokoll_schreiben(text);
}

void gesamtsystem_ausgeben() {
  const int ausgabe = parameter_lesen(P_MATRIXAUSGABE);
  if (!(ausgabe & GESAMT)) return;
  if ((ausgabe & STEIFIGKEIT) && (ausgabe & MATRIX)) gesamtmatrix_ausgeben(" Gesamtsteifigkeitsmatrix:\n\n", Amat_lesen());
  // The mass matrix is asked for from BERECHNUNG_EIGENWERTE upwards in the kinds of computation;
  // below that the request is passed over.
  if ((ausgabe & MASSE) && (ausgabe & MATRIX) && berechnungsart() >= BERECHNUNG_EIGENWERTE)
    gesamtmatrix_ausgeben(" Gesamtmassenmatrix:\n\n", Mmat_lesen());
  if (ausgabe & VEKTOR) gesamtvektor_ausgeben();
}

}  // namespace korvex
