/*
 * Adds a small matrix Z' K Z in which a whole part of the mesh counts as one node that shifts,
 * turns and changes its temperature or pressure as a unit. grobraum_zerlegen measures the parts,
 * condenses the fine matrix onto their motions and factors the result; grobraum_uebergeben then
 * hands arms and sizes to the other processes. For a residual the order is grobraum_sammeln,
 * grobraum_loesen, grobraum_verteilen, which pass their numbers on through g.bewegungen.
 * Condensing, collecting and distributing must describe the same motions, or the correction is no
 * longer symmetric. The plan stays in laufzustand.grobraum and is reused; only the values are
 * computed anew.
 */
#include "solver/grobraum.h"

#include <algorithm>
#include <cmath>
#include <memory>
#include <numeric>

#include "elements/stroemung.h"
#include "model/arbeitsfelder.h"
#include "platform/faeden.h"
#include "solver/dissektion.h"
#include "solver/matrixgraf.h"
#include "solver/prozesse.h"

namespace korvex {

namespace {

// Six rigid motions and one temperature, the largest sum a Grobbreite can have.
constexpr int breite_maximal = 7;           // motions of a part
constexpr int freiheitsgrade_maximal = 10;  // of a node
constexpr int allein_schneller = 10'000;    // unknowns: below, threads would mostly wait for each other
constexpr int kleine_stroemung = 10'000;    // nodes: below, a few large parts need no help
constexpr double anhebung = 1e-9;           // of the diagonal: nodes in a line cannot turn about it

// How a node moves with its part: rows are its degrees of freedom, columns the motions of the part.
struct Knotenbewegung {
  double z[freiheitsgrade_maximal][breite_maximal];
};

// One node's rows of Z. Since the arms are divided by the size of the part, a turn of 1 shifts its
// outermost node by 1, and shifts and turns give entries of similar magnitude.
Knotenbewegung knotenbewegung(const Grobraum& g, int teil, int i) {
  const Gesamtmatrix& gesamt = g.revier->gesamt;
  const Knotengraf& graf = gesamt.matrix.graf;
  const int breite = graf.breite(i), verschiebungen = gesamt.struktur(i) ? std::min(breite, 3) : 0;
  const bool dreht = gesamt.struktur(i) && breite >= 6;
  const std::array<float, 3>& a = g.hebel[i];
  Knotenbewegung b;  // of the degrees of freedom that there are
  // Only the rows the node has are cleared. The others may stay unset, so callers must stop at
  // graf.breite(i).
  std::fill_n(b.z[0], breite * breite_maximal, 0.);
  for (int d = 0; d < verschiebungen; ++d) {
    b.z[d][d] = 1;
    // The cross product by cyclic indices: for d = 0 the turn about y (column 4) gets a[2] and the
    // turn about z (column 5) gets -a[1].
    b.z[d][3 + (d + 1) % 3] = static_cast<double>(a[(d + 2) % 3]);  // turn x arm
    b.z[d][3 + (d + 2) % 3] = -static_cast<double>(a[(d + 1) % 3]);
  }
  for (int d = 0; d < 3 && dreht; ++d)
    for (int s = 0; s < 3; ++s) {
      // A node with a held rotation follows the turn of its part through its own 3x3 matrix; an
      // empty table or -1 means the identity.
      const double anteil = g.drehung.empty() || g.drehung[i] < 0 ? d == s : g.drehungen[g.drehung[i]][3 * d + s];
      // Undoes the scaling of the arm. In a part of size 50, a turn of 1 is a rotation of 0.02; a
      // node 25 from the middle has the arm 0.5 and shifts by 0.5 = 0.02 * 25.
      b.z[3 + d][3 + s] = anteil / static_cast<double>(g.groesse[teil]);
    }
  if (Smat_lesen()) {  // of a flow only the pressure reaches through the whole
    // Replaces whatever the loops above have written. A node with a single degree of freedom has
    // its pressure in row 0.
    if (gesamt.physik[i] & FLUIDKNOTEN) b = {}, b.z[breite == 1 ? 0 : +DRUCK][0] = 1;  // which may stand alone
  } else if (gesamt.physik[i] & TEMPERATURKNOTEN && breite > 0 && g.breite.temperaturen) {
    // The temperature is the last degree of freedom. With three or fewer in all, the loop for the
    // shifts has already written into this row, hence the clearing.
    std::fill_n(b.z[breite - 1], breite_maximal, 0.);
    b.z[breite - 1][g.breite.bewegungen] = 1;
  }
  // What is fixed must not follow the part. With a row of zeros it neither adds to the sums nor
  // receives a correction.
  for (int d = 0; d < breite; ++d)
    if (gesamt.fest[graf.freiheitsgrad[i] + d]) std::fill_n(b.z[d], breite_maximal, 0.);
  return b;
}

// The node of a solid: it moves by shift + turn x arm, and needs no table.
bool schiebt_sich_nur(const Grobraum& g, int i) {
  const Gesamtmatrix& gesamt = g.revier->gesamt;
  // With a temperature among the three, the last one would not be a shift. The shortcut must give
  // exactly what knotenbewegung would give for such a node.
  return g.breite.bewegungen && gesamt.matrix.graf.breite(i) == 3 && gesamt.struktur(i) && !(gesamt.physik[i] & TEMPERATURKNOTEN);
}

// Without what is fixed.
Vektor freier_anteil(const Grobraum& g, int i, const Vektor& v) {
  // Reads three entries, so the node must have at least three degrees of freedom.
  const char* fest = &g.revier->gesamt.fest[g.revier->gesamt.matrix.graf.freiheitsgrad[i]];
  return {fest[0] ? 0 : v.x, fest[1] ? 0 : v.y, fest[2] ? 0 : v.z};
}

// A large displacement turns the body: its motions are those of the deformed shape.
Vektor lage(int k) {
  const Vektor ort = knotenort(k);
  return geometrisch_nichtlinear() && strukturknoten(k) && knotenfreiheitsgradanzahl(k) >= 3
             ? ort + vektor(knotenverschiebungen(k))
             : ort;
}

// The middle is the plain mean of the nodes, the size the largest distance from it: nodes at x = 0
// and x = 10 give the middle 5, the size 5 and the arms -1 and 1. A part owns a contiguous range
// of nodes, so the threads write to separate places.
void hebel_bestimmen(Grobraum& g) {
  const Teile& teile = g.revier->teile;
  parallel_schleife(0, teile.anzahl() - 1, 64, [&](long long von, long long bis) {
    for (long long t = von; t <= bis; ++t) {
      const int anfang = teile.anfang[t], ende = teile.anfang[t + 1];
      Vektor mitte{0, 0, 0};
      double groesse = 0;
      for (int i = anfang; i < ende; ++i) mitte = mitte + (1. / (ende - anfang)) * lage(i);
      for (int i = anfang; i < ende; ++i) groesse = std::max(groesse, laenge(lage(i) - mitte));
      // A part with a single node, or with all nodes in one place, has no extent; 1 avoids a
      // division by zero, and the arms become 0.
      if (groesse == 0) groesse = 1;
      g.groesse[t] = static_cast<float>(groesse);
      for (int i = anfang; i < ende; ++i) ablegen((1 / groesse) * (lage(i) - mitte), g.hebel[i].data());
    }
  });
}

// Solves A X = B for three rows by elimination; A has no direction without stiffness.
std::array<double, 9> drehungen_loesen(std::array<double, 9> a, std::array<double, 9> b) {
  for (int p = 0; p < 3; ++p)
    for (int r = 0; r < 3; ++r) {
      // Rows above and below the pivot are both cleared, so no back substitution is needed. A
      // pivot of exactly 0 is passed over.
      if (r == p || a[4 * p] == 0) continue;
      const double f = a[3 * r + p] / a[4 * p];
      for (int s = 0; s < 3; ++s) a[3 * r + s] -= f * a[3 * p + s], b[3 * r + s] -= f * b[3 * p + s];
    }
  // b[r] belongs to row r / 3, whose pivot is at 4 * (r / 3). A direction without a pivot gets a
  // row of zeros: no turn about it.
  for (int r = 0; r < 9; ++r) b[r] = a[4 * (r / 3)] == 0 ? 0 : b[r] / a[4 * (r / 3)];
  return b;
}

// Where a rotation is held, the node turns with its part except about the direction without stiffness: inv(B held) B.
void gehaltene_drehungen_bestimmen(Grobraum& g, const std::vector<Haltewert>& halt) {
  g.drehungen.clear();
  g.drehung.clear();
  // The empty table is itself a signal: knotenbewegung then turns every node fully with its part.
  if (halt.empty()) return;
  const Blockmatrix& matrix = g.revier->gesamt.matrix;
  g.drehung.assign(matrix.graf.knoten + 1, -1);
  // Entries of one node must stand next to each other in halt; a second group for the same node
  // would replace the first matrix.
  for (auto h = halt.begin(); h != halt.end();) {
    const int i = h->knoten;
    const double* block = matrix.werte + grafdiagonaladresse(i);
    std::array<double, 9> gehalten, frei;
    for (int r = 0; r < 3; ++r)
      for (int s = 0; s < 3; ++s) {
        // Only the lower triangle is stored, so the larger index is the row: r = 2, s = 0 is row
        // 5, column 3, at place 5 * 6 / 2 + 3 = 18.
        const int zeile = 3 + std::max(r, s), spalte = 3 + std::min(r, s);
        gehalten[3 * r + s] = block[zeile * (zeile + 1) / 2 + spalte];
      }
    frei = gehalten;
    // The right-hand side is the same block with the recorded value on each held diagonal place.
    // With diagonal blocks, (8, 8, 2) held and 0 recorded for the third give the factors 1, 1 and
    // 0.
    for (; h != halt.end() && h->knoten == i; ++h) frei[4 * h->drehung] = h->wert;
    g.drehung[i] = static_cast<int>(g.drehungen.size());
    g.drehungen.push_back(drehungen_loesen(gehalten, frei));
  }
}

using Grobblock = std::array<std::array<double, breite_maximal>, breite_maximal>;

// Zi' B Zk for one block of the matrix
Grobblock block_verdichten(const Blockmatrix& m, int e, int i, int k, const Knotenbewegung& zi, const Knotenbewegung& zk,
                           int breite) {
  const int zeilen = m.graf.breite(i), spalten = m.graf.breite(k);
  // Blocks come in three layouts: the diagonal alone between two diagonal nodes, a packed lower
  // triangle for a node with itself, and full rows otherwise.
  const bool diagonal = m.diagonal[i] && m.diagonal[k];
  const double* block = m.werte + m.adresse[e];
  Grobblock ergebnis{};
  for (int r = 0; r < zeilen; ++r) {
    // First one row of B Zk, then its share in each motion of node i; this saves multiplying all
    // four indices at once.
    double zeile[breite_maximal] = {};
    for (int s = 0; s < spalten; ++s) {
      const double w = diagonal ? (r == s ? block[r] : 0)
                       : i == k ? block[std::max(r, s) * (std::max(r, s) + 1) / 2 + std::min(r, s)]
                                : block[r * spalten + s];
      for (int b = 0; b < breite; ++b) zeile[b] += w * zk.z[s][b];
    }
    for (int a = 0; a < breite; ++a)
      for (int b = 0; b < breite; ++b) ergebnis[a][b] += zi.z[r][a] * zeile[b];
  }
  return ergebnis;
}

// What couples a part with earlier ones, and its own block: no other part writes there.
void teil_verdichten(Grobraum& g, const std::vector<int>& teil, int t) {
  const Blockmatrix& matrix = g.revier->gesamt.matrix;
  const Knotengraf& graf = matrix.graf;
  const std::vector<int>& anfang = g.revier->teile.anfang;
  const int n = g.breite.summe();
  for (int i = anfang[t]; i < anfang[t + 1]; ++i) {
    const Knotenbewegung zi = knotenbewegung(g, t, i);
    // Relies on ascending neighbours: the loop ends at the first one behind i. As k <= i, its part
    // is t or an earlier one, which is why the tasks for different parts need no lock.
    for (int e = graf.zeiger[i]; e < graf.zeiger[i + 1] && graf.feld[e] <= i; ++e) {
      const int k = graf.feld[e], a = g.platz[t], b = g.platz[teil[k]];
      const Grobblock w = block_verdichten(matrix, e, i, k, zi, knotenbewegung(g, teil[k], k), n);
      // The factor numbers the parts differently, so the earlier part may have the higher place.
      // The block is kept in the row of the higher one.
      const int hoeher = std::max(a, b);
      const auto eintrag =
          std::lower_bound(g.feld.begin() + g.zeiger[hoeher], g.feld.begin() + g.zeiger[hoeher + 1], std::min(a, b));
      double* ziel = &g.werte[g.adresse[eintrag - g.feld.begin()]];
      // Within one part only the lower triangle is filled. For i != k the mirrored block (k, i) is
      // not visited, so its transpose is added here. Between two parts the block is transposed
      // when t has the lower place.
      for (int r = 0; r < n; ++r)
        for (int s = 0; s < (a == b ? r + 1 : n); ++s)
          *ziel++ += a == b ? (i == k ? w[r][s] : w[r][s] + w[s][r]) : a > b ? w[r][s] : w[s][r];
    }
  }
}

void diagonale_anheben(Grobraum& g) {
  const int n = g.breite.summe();
  for (int a = 1; a <= g.revier->teile.anzahl(); ++a) {
    const auto eintrag = std::lower_bound(g.feld.begin() + g.zeiger[a], g.feld.begin() + g.zeiger[a + 1], a);
    double* block = &g.werte[g.adresse[eintrag - g.feld.begin()]];
    for (int d = 0; d < n; ++d) {
      // The diagonal of a packed triangle: d = 0, 1, 2 stand at 0, 2, 5.
      double& wert = block[d * (d + 3) / 2];
      // A motion without stiffness, such as one whose nodes are all fixed, is taken out as fixed.
      // The negated comparison also catches a value that is not a number. It has to be read before
      // the diagonal is raised.
      g.fest[g.freiheitsgrad[a] + d] = !(wert > 0);
      wert *= 1 + anhebung;
    }
  }
}

// Room that every process needs, with or without the factor. Nodes count from 1, parts from 0.
void bewegungen_anlegen(Grobraum& g, const Revier& r) {
  g.hebel.resize(r.gesamt.matrix.graf.knoten + 1);
  g.groesse.resize(r.teile.anzahl());
  g.bewegungen.resize(static_cast<std::size_t>(r.teile.anzahl()) * g.breite.summe());
}

// The factor has the parts in an order of its own.
void bewegungen_loesen(Grobraum& g) {
  const int n = g.breite.summe(), teile = g.revier->teile.anzahl();
  for (int t = 0; t < teile; ++t) {
    // bewegungen is sorted by part, loesung by place in the factor; platz leads from one to the
    // other, here and on the way back.
    const int erster = g.freiheitsgrad[g.platz[t]];
    for (int s = 0; s < n; ++s)
      g.loesung[erster + s] = g.fest[erster + s] ? 0 : g.bewegungen[static_cast<std::size_t>(t) * n + s];
  }
  {
    // The braces limit the life of this thread count to the substitution.
    const Fadenzahl faeden(static_cast<int>(g.fest.size()) < allein_schneller ? 1 : faeden_anzahl());
    einsetzen(g.zerlegung, g.pivots.data(), 1, g.loesung.data(), static_cast<long long>(g.loesung.size()));
  }
  for (int t = 0; t < teile; ++t)
    std::copy_n(&g.loesung[g.freiheitsgrad[g.platz[t]]], n, &g.bewegungen[static_cast<std::size_t>(t) * n]);
}

}  // namespace

Grobbreite grobbreite_bestimmen(int knoten) {
  Grobbreite b;
  for (int k = 1; k <= knoten; ++k) {
    // One fluid node settles it, whatever other kinds there are. In a small flow the sum is 0, and
    // grobraum_zerlegen then keeps no common motions at all.
    if (fluidknoten(k)) return {0, knoten > kleine_stroemung ? 1 : 0};
    if (strukturknoten(k)) b.bewegungen = 6;
    if (temperaturknoten(k)) b.temperaturen = 1;
  }
  return b;
}

void grobraum_planen(Grobraum& g, const Knotengraf& graf, const Teilefolge& teile, const Grobbreite& breite) {
  const Nachbarn nachbarn = teile_verbinden(graf, teile);
  const std::vector<int> folge = dissektionsfolge(nachbarn);
  const int anzahl = teile.teile.anzahl();
  g.breite = breite;
  g.platz.resize(anzahl);
  // The inverse of the order, counted from 1: folge = {2, 0, 1} gives platz[2] = 1, platz[0] = 2,
  // platz[1] = 3.
  for (int i = 0; i < anzahl; ++i) g.platz[folge[i]] = i + 1;
  g.zeiger = {anzahl, 1};
  // Place 0 of feld and freiheitsgrad is unused, so that rows, entries and unknowns count from 1.
  g.feld = {0};
  g.freiheitsgrad = {0};
  for (int i = 0; i < anzahl; ++i) {
    const int t = folge[i];
    const std::size_t anfang = g.feld.size();
    // The part itself belongs to its row; teil_verdichten and diagonale_anheben look for this
    // entry without checking that it exists.
    g.feld.push_back(i + 1);
    for (int e = nachbarn.zeiger[t]; e < nachbarn.zeiger[t + 1]; ++e) g.feld.push_back(g.platz[nachbarn.feld[e]]);
    // Both find their block by binary search, which needs the row in ascending order.
    std::sort(g.feld.begin() + static_cast<std::ptrdiff_t>(anfang), g.feld.end());
    g.zeiger.push_back(static_cast<int>(g.feld.size()));
    g.freiheitsgrad.push_back(1 + i * breite.summe());
  }
  // One beyond the last unknown, which also serves as array length: three parts with six motions
  // give 0, 1, 7, 13, 19.
  g.freiheitsgrad.push_back(1 + anzahl * breite.summe());
  zerlegung_planen(g.zerlegung, {anzahl, g.zeiger.data(), g.feld.data(), g.freiheitsgrad.data()});
}

void grobraum_zerlegen(const std::shared_ptr<const Revier>& revier, const std::vector<Haltewert>& halt) {
  const Knotengraf& knotengraf = revier->gesamt.matrix.graf;
  const Teile& teile = revier->teile;
  const Grobbreite breite = grobbreite_bestimmen(knotengraf.knoten);
  if (breite.summe() == 0) return laufzustand.grobraum.reset();
  // Planning and allocating happen once. Later calls must therefore bring the same graph and the
  // same parts; only the values of K, the positions and the held rotations may change.
  if (!laufzustand.grobraum) {
    laufzustand.grobraum = std::make_shared<Grobraum>();
    Grobraum& neu = *laufzustand.grobraum;
    std::vector<int> folge(knotengraf.knoten);
    std::iota(folge.begin(), folge.end(), 1);
    // The nodes already stand in the order of the parts, so the order passed on is the identity.
    grobraum_planen(neu, knotengraf, {folge, teile}, breite);
    neu.adresse.resize(neu.feld.size());
    const int n = breite.summe();
    const long long werte = blockadressen_vergeben(teile.anzahl(), neu.zeiger.data(), neu.feld.data(), neu.adresse.data(),
                                                   [n](int a, int b) { return a == b ? n * (n + 1) / 2 : n * n; });
    neu.werte.resize(werte + 1);
    neu.fest.resize(neu.freiheitsgrad.back());
    neu.diagonal.resize(teile.anzahl() + 1);
    neu.pivots.resize(neu.freiheitsgrad.back());
    neu.loesung.resize(neu.freiheitsgrad.back());
    bewegungen_anlegen(neu, *revier);
  }
  Grobraum& g = *laufzustand.grobraum;
  g.revier = revier;
  // Arms, sizes and held rotations must be ready before condensing, because knotenbewegung reads
  // all three.
  hebel_bestimmen(g);
  gehaltene_drehungen_bestimmen(g, halt);
  // teil_verdichten only adds, so the values of the last factor have to go.
  std::fill(g.werte.begin(), g.werte.end(), 0.);
  std::vector<int> teil(knotengraf.knoten + 1);
  for (int t = 0; t < teile.anzahl(); ++t) std::fill(teil.begin() + teile.anfang[t], teil.begin() + teile.anfang[t + 1], t);
  parallel_aufgaben(teile.anzahl(), [&](int t, int) { teil_verdichten(g, teil, t); });
  // Only now are the diagonal sums complete, and zerlegen needs the marks in fest that are set
  // here.
  diagonale_anheben(g);
  const Knotengraf graf{teile.anzahl(), g.zeiger.data(), g.feld.data(), g.freiheitsgrad.data()};
  zerlegen(g.zerlegung, {graf, g.adresse.data(), g.werte.data(), g.fest.data(), g.diagonal.data()}, false);
  pivots_lesen(g.zerlegung, g.pivots.data());
}

// How its nodes move with their parts: nothing else of the common motions is computed elsewhere.
void grobraum_uebergeben(const std::shared_ptr<const Revier>& revier) {
  std::shared_ptr<Grobraum>& grobraum = laufzustand.grobraum;
  int kopf[3] = {};
  if (grobraum) kopf[0] = grobraum->breite.bewegungen, kopf[1] = grobraum->breite.temperaturen;
  if (grobraum) kopf[2] = static_cast<int>(grobraum->drehungen.size());
  // The widths travel first: from them the others learn whether there are common motions and how
  // much room to make.
  parallel_integer_verschicken(1, 0, 3, kopf);
  if (kopf[0] + kopf[1] == 0) return grobraum.reset();
  // A process without the factor gets only the arrays for the motions, no plan and no values.
  if (!grobraum) {
    grobraum = std::make_shared<Grobraum>();
    grobraum->breite = {kopf[0], kopf[1]};
    bewegungen_anlegen(*grobraum, *revier);
  }
  Grobraum& g = *grobraum;
  g.revier = revier;
  g.drehungen.resize(kopf[2]);
  g.drehung.resize(kopf[2] ? g.hebel.size() : 0);
  for (int p = 2; p <= revier->prozesse; ++p) {
    // A process receives arms, sizes and places for its own range alone, so it may only handle its
    // own parts afterwards.
    const int knoten = revier->knotengrenze(p - 1), anzahl = revier->knotengrenze(p) - knoten, teil = revier->teilgrenze(p - 1);
    parallel_float_verschicken(1, p, 3ll * anzahl, g.hebel[0].data() + 3ll * knoten);
    parallel_float_verschicken(1, p, revier->teilgrenze(p) - teil, g.groesse.data() + teil);
    if (kopf[2]) parallel_integer_verschicken(1, p, anzahl, g.drehung.data() + knoten);
  }
  // The matrices go out whole, since the places in drehung count through the entire table.
  if (kopf[2]) parallel_double_verschicken(1, 0, 9ll * kopf[2], g.drehungen[0].data());
}

// Writes only into the slot of this part, overwriting what was there. r is indexed by the degrees
// of freedom of the whole matrix.
void grobraum_sammeln(Grobraum& g, int teil, const double* r) {
  const int n = g.breite.summe();
  double* summe = &g.bewegungen[static_cast<std::size_t>(teil) * n];
  const Knotengraf& graf = g.revier->gesamt.matrix.graf;
  std::fill_n(summe, n, 0.);
  Vektor kraft{}, moment{};
  for (int i = g.revier->teile.anfang[teil]; i < g.revier->teile.anfang[teil + 1]; ++i) {
    const double* ri = r + graf.freiheitsgrad[i];
    if (schiebt_sich_nur(g, i)) {
      // The transpose of shift + turn x arm: the force adds to the shifts, arm x force to the
      // turns. Fixed components are dropped first, like the zero rows in knotenbewegung.
      const Vektor frei = freier_anteil(g, i, vektor(ri));
      kraft = kraft + frei;
      moment = moment + kreuzprodukt(vektor(g.hebel[i].data()), frei);
      continue;
    }
    const Knotenbewegung b = knotenbewegung(g, teil, i);
    for (int d = 0; d < graf.breite(i); ++d)
      for (int s = 0; s < n; ++s) summe[s] += b.z[d][s] * ri[d];
  }
  // With a temperature or pressure alone the slot has one number, and adding six would run into
  // the following parts.
  if (!g.breite.bewegungen) return;
  const double starr[] = {kraft.x, kraft.y, kraft.z, moment.x, moment.y, moment.z};
  for (int s = 0; s < 6; ++s) summe[s] += starr[s];
}

// Called by every process between collecting and distributing: the sums go to process 1, the
// motions come back into the same places. Those of process 1 never leave it.
void grobraum_loesen(Grobraum& g) {
  const Revier& r = *g.revier;
  const int n = g.breite.summe();
  const auto fuer_helfer = [&](auto tun) {
    for (int p = 2; p <= r.prozesse; ++p) {
      const std::size_t von = static_cast<std::size_t>(r.teilgrenze(p - 1)) * n,
                        bis = static_cast<std::size_t>(r.teilgrenze(p)) * n;
      tun(p, static_cast<long long>(bis - von), g.bewegungen.data() + von);
    }
  };
  fuer_helfer([](int p, long long werte, double* ort) { parallel_double_verschicken(p, 1, werte, ort); });
  if (parallel_nummer() == 1) bewegungen_loesen(g);
  fuer_helfer([](int p, long long werte, double* ort) { parallel_double_verschicken(1, p, werte, ort); });
}

void grobraum_verteilen(const Grobraum& g, int teil, double* z) {
  const int n = g.breite.summe();
  const double* bewegung = &g.bewegungen[static_cast<std::size_t>(teil) * n];
  const Knotengraf& graf = g.revier->gesamt.matrix.graf;
  for (int i = g.revier->teile.anfang[teil]; i < g.revier->teile.anfang[teil + 1]; ++i) {
    double* zi = z + graf.freiheitsgrad[i];
    if (schiebt_sich_nur(g, i)) {
      // The first three numbers are the shift, the next three the scaled turn, which matches the
      // scaled arm.
      const Vektor weg = vektor(bewegung) + kreuzprodukt(vektor(bewegung + 3), vektor(g.hebel[i].data()));
      // Fixed components are removed after shift and turn are combined, so a held direction keeps
      // its value in z.
      const Vektor frei = freier_anteil(g, i, weg);
      zi[0] += frei.x, zi[1] += frei.y, zi[2] += frei.z;
      continue;
    }
    const Knotenbewegung b = knotenbewegung(g, teil, i);
    for (int d = 0; d < graf.breite(i); ++d)
      for (int s = 0; s < n; ++s) zi[d] += b.z[d][s] * bewegung[s];
  }
}

}  // namespace korvex
