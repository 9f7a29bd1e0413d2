/*
 * Ties a reference node to the mean way and rotation of a group of nodes, by couplings whose
 * coefficients change as the group turns. mittelbewegung_merken replaces the linear records of a
 * constraint, mittelbewegung_anpassen fills in the derivatives at the present positions, and
 * mittelbewegung_bestimmen gives the value without linearising. Where the reference node is held,
 * nodes of the group follow it instead. The groups live in laufzustand and are rebuilt from
 * records and constraints when missing. The matrix routines use the rotation that the last
 * mittelbewegung_anpassen stored, so that call has to come first.
 */
#include "couplings/mittelbewegung.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cmath>
#include <cstdlib>
#include <map>
#include <numeric>
#include <span>
#include <utility>

#include "couplings/mittelgruppe.h"
#include "couplings/nahtstand.h"
#include "elements/direktor.h"
#include "mesh/netzrand.h"
#include "mesh/rbe3.h"
#include "model/kopplungssatz.h"

namespace korvex {

// Where the reference node is held in any direction, its ways lead, or its rotations, and nodes of the group follow for all: in
// three of their degrees of freedom for each.
struct Mittelkopplung {
  Mittelgruppe gruppe;
  // As many as fuehrende, or the set is incomplete and no longer counts as turning. Empty where
  // the reference node itself follows.
  std::vector<int> folgende;   // node x 10 + component
  std::vector<int> fuehrende;  // of the reference node, 0 to 5
};

struct Mittelbewegungen {
  std::map<int, Mittelkopplung> kopplungen;  // by reference node
  // Holds complete sets only, which is what mittelbewegung_dreht_sich asks for.
  std::map<int, int> referenz;               // by who follows for all
};

namespace {

// The couplings of a held mean name the nodes that follow, all others, and the reference node.
void gehaltene_finden(Mittelbewegungen& alle, const std::vector<int>& mpc_am_knoten, const Knotenelemente& netz) {
  for (int i = 1; i <= kopplungs_anzahl(); ++i) {
    const int* k = kopplungen_lesen(i);
    if (k[1] != KOPPLUNG_GEHALTENES_MITTEL) continue;
    int referenz = 0;
    std::vector<int> fuehrende;
    for (const Kopplungsterm& t : kopplungsterme(k))
      if (mpc_am_knoten[t.knoten()]) referenz = t.knoten(), fuehrende.push_back(t.stelle % 10 - 1);
    if (!referenz) continue;
    Mittelkopplung& m = alle.kopplungen[referenz];
    if (m.gruppe.knoten.empty()) m.gruppe = mittelgruppe_bilden(mpc_am_knoten[referenz], &netz);
    // A complete record has 3 n terms for n nodes: those who follow are left out of the group, and
    // as many of the reference node stand in their place. With two words for a term after words 0
    // to 3, word 0 is 3 + 6 n, or 27 for 4 nodes.
    if (k[0] != static_cast<int>(3 + 6 * m.gruppe.knoten.size())) continue;  // a joint has changed it
    m.folgende.push_back(k[2]);
    m.fuehrende = fuehrende;
    alle.referenz[k[2]] = referenz;
  }
  // If a record of a set has dropped out, the others cannot be solved together any more, so all
  // who follow in it leave the map.
  std::erase_if(alle.referenz, [&](const auto& r) {
    const Mittelkopplung& m = alle.kopplungen.at(r.second);
    return m.folgende.size() != m.fuehrende.size();
  });
}

// Made from the constraints again when the nodes have been put in another order.
Mittelbewegungen& alle_lesen() {
  std::shared_ptr<Mittelbewegungen>& alle = laufzustand.mittelbewegungen;
  if (alle) return *alle;
  alle = std::make_shared<Mittelbewegungen>();
  const Knotenelemente netz = knotenelemente_bestimmen();
  std::vector<int> naht = mitgehende_naehte(), verteilte(naht.size());  // by reference node
  for (int m = 1; m <= mpc_anzahl(); ++m)
    if (mpctyp_lesen(m) == MPC_RBE3 && !ist_naht(m)) verteilte[mpcknoten_lesen(m)[1]] = m;
  // A reference node has a record for each component that follows but gets one group, from its
  // distributing constraint or else from its seam.
  for (int i = 1; i <= kopplungs_anzahl(); ++i)
    if (const int knoten = kopplungen_lesen(i)[2] / 10;
        kopplungstyp_lesen(i) == KOPPLUNG_MITTELBEWEGUNG && !alle->kopplungen.contains(knoten))
      alle->kopplungen[knoten].gruppe = mittelgruppe_bilden(verteilte[knoten] ? verteilte[knoten] : naht[knoten], &netz);
  gehaltene_finden(*alle, verteilte, netz);
  return *alle;
}

// ---- A reference node that follows

std::vector<int> freie_mittelbewegung(int stelle, const Mittelgruppe& g) {
  // The coefficients start at 0 and come from freie_anpassen. A node that stands several times in
  // a row in the group, with several rods, gets its terms once.
  std::vector<int> satz = kopplung_beginnen(KOPPLUNG_MITTELBEWEGUNG, stelle / 10, stelle % 10);
  for (std::size_t i = 0; i < g.knoten.size(); ++i)
    for (int c = 1; c <= (g.stab.empty() ? 3 : 6) && (i == 0 || g.knoten[i] != g.knoten[i - 1]); ++c)
      kopplungsterm_anfuegen(satz, g.knoten[i], c, 0);
  return satz;
}

// By term: what rods do is done by the ways and rotations of their nodes.
std::map<int, double> anteile_mit_drehungen(const Mittelgruppe& g, const std::vector<Vektor>& anteile) {
  std::map<int, double> summen;
  // The end of a rod moves with its node and with the rotation of that node, so its share goes to
  // both by the chain rule. Rods at the same node add up.
  for (std::size_t i = 0; i < anteile.size(); ++i) {
    double J[3][3];
    direktorweg(g.stab[i], knotendrehung(g.knoten[i], JETZT), true, J);
    for (int c = 0; c < 3; ++c) {
      const double anteil = komponente(anteile[i], c);
      summen[10 * g.knoten[i] + c + 1] += anteil;
      for (int r = 0; r < 3; ++r) summen[10 * g.knoten[i] + r + 4] += anteil * J[c][r];
    }
  }
  return summen;
}

// Word 2 is node x 10 + component: 125 is component 5 of node 12, so grad is 4 and the second
// component of the rotation is returned.
double freien_wert_bestimmen(const int* kopplung, Knotenstand stand) {
  const Mittelgruppe& g = alle_lesen().kopplungen.at(kopplung[2] / 10).gruppe;
  const auto [weg, drehung] = mittelstand_bestimmen(g, mittelwege_lesen(g, stand));
  const int grad = kopplung[2] % 10 - 1;
  return grad < 3 ? komponente(weg, grad) : komponente(drehung, grad - 3);
}

void freie_anpassen(int* kopplung) {
  Mittelgruppe& g = alle_lesen().kopplungen.at(kopplung[2] / 10).gruppe;
  const std::vector<Vektor> wege = mittelwege_lesen(g, JETZT);
  // Kept in the group for the matrix routines, which do not determine it themselves.
  g.drehung = mittelstand_bestimmen(g, wege).drehung;
  const std::vector<Vektor> anteile = mittelanteile_bestimmen(g, wege, kopplung[2] % 10 - 1);
  if (!g.stab.empty()) {
    const std::map<int, double> summen = anteile_mit_drehungen(g, anteile);
    // Negative, because the record sums to zero with the one who follows on the same side.
    for (int j = 4; j < kopplung[0]; j += 2) kopplung[j + 1] = float2integer(static_cast<float>(-summen.at(kopplung[j])));
    return;
  }
  // Without rods the terms stand node by node as x, y, z, with their values in every second word
  // from 5 on: i = 4 is y of the second node, in word 13.
  for (int i = 0; i < 3 * static_cast<int>(anteile.size()); ++i)
    kopplung[5 + 2 * i] = float2integer(static_cast<float>(-komponente(anteile[i / 3], i % 3)));
}

// ---- One that is held

using Zeile = std::vector<double>;

double produkt(const Zeile& a, const Zeile& b) { return std::inner_product(a.begin(), a.end(), b.begin(), 0.); }

void abziehen(Zeile& a, double faktor, const Zeile& b) {
  for (std::size_t i = 0; i < a.size(); ++i) a[i] -= faktor * b[i];
}

// The derivatives of its held degrees of freedom by the ways of the nodes, one behind the other.
std::vector<Zeile> zeilen_bestimmen(const Mittelkopplung& m, const std::vector<Vektor>& wege) {
  // One row for each leading degree of freedom, three columns for each node in the order of the
  // group. The ways may be those of a trial position.
  std::vector<Zeile> zeilen;
  for (const int grad : m.fuehrende)
    for (Zeile& zeile = zeilen.emplace_back(); const Vektor& a : mittelanteile_bestimmen(m.gruppe, wege, grad))
      zeile.insert(zeile.end(), {a.x, a.y, a.z});
  return zeilen;
}

// The binary search needs the nodes in ascending order. In a group of the nodes 4, 7 and 9, 72 has
// column 4.
std::size_t platz_bestimmen(const Mittelgruppe& g, int stelle) {
  return 3 * static_cast<std::size_t>(std::ranges::lower_bound(g.knoten, stelle / 10) - g.knoten.begin()) +
         static_cast<std::size_t>(stelle % 10 - 1);
}

// Turns the rows into those of who follows: 1 in its own place, 0 in those of the others. `rechts` goes along.
void nach_folgenden_aufloesen(std::vector<Zeile>& zeilen, std::vector<Zeile>& rechts, const std::vector<std::size_t>& plaetze) {
  // Gauss-Jordan elimination over the columns in `plaetze`, which must be independent. A single
  // row (0.5, 0.5) with `rechts` (1) becomes (1, 1) and (2): the first way is twice the mean less
  // the second way.
  for (std::size_t p = 0; p < zeilen.size(); ++p) {
    std::size_t beste = p;
    for (std::size_t i = p; i < zeilen.size(); ++i)
      if (std::abs(zeilen[i][plaetze[p]]) > std::abs(zeilen[beste][plaetze[p]])) beste = i;
    // Both sides swap the same rows, or the right side would belong to other equations.
    std::swap(zeilen[p], zeilen[beste]), std::swap(rechts[p], rechts[beste]);
    const double pivot = zeilen[p][plaetze[p]];
    for (double& w : zeilen[p]) w /= pivot;
    for (double& w : rechts[p]) w /= pivot;
    for (std::size_t i = 0; i < zeilen.size(); ++i)
      if (const double faktor = zeilen[i][plaetze[p]]; i != p && faktor != 0)
        abziehen(zeilen[i], faktor, zeilen[p]), abziehen(rechts[i], faktor, rechts[p]);
  }
}

std::vector<Zeile> einheitszeilen(std::size_t n) {
  std::vector<Zeile> zeilen(n, Zeile(n));
  for (std::size_t i = 0; i < n; ++i) zeilen[i][i] = 1;
  return zeilen;
}

std::vector<std::size_t> plaetze_bestimmen(const Mittelkopplung& m) {
  std::vector<std::size_t> plaetze;
  for (const int stelle : m.folgende) plaetze.push_back(platz_bestimmen(m.gruppe, stelle));
  return plaetze;
}

// One free degree of freedom for each row, all as independent of each other as can be: three far corners hold a face. None where
// not enough are free.
std::vector<int> folgende_waehlen(const Mittelkopplung& m, const Naehte& naehte) {
  constexpr double zu_klein = 1e-3, fuehrt_andere = 0.01;
  std::vector<Zeile> zeilen = zeilen_bestimmen(m, mittelwege_lesen(m.gruppe, JETZT));
  // Makes the rows orthonormal, so that ways and rotations, which differ in size, weigh alike in
  // the choice.
  for (std::size_t i = 0; i < zeilen.size(); ++i) {
    for (std::size_t j = 0; j < i; ++j) abziehen(zeilen[i], produkt(zeilen[i], zeilen[j]), zeilen[j]);
    const double laenge = std::sqrt(produkt(zeilen[i], zeilen[i]));
    for (double& w : zeilen[i]) w /= laenge;
  }
  std::vector<Zeile> spalten;
  for (std::size_t i = 0; i < 3 * m.gruppe.knoten.size(); ++i) {
    const int knoten = m.gruppe.knoten[i / 3], grad = static_cast<int>(i % 3), d = ersterknotenfreiheitsgrad(knoten) + grad;
    // 0 shuts out what is held or follows already. What leads others may still be chosen, but
    // counts only a hundredth.
    const double eignung = naehte.kopplung[d] || naehte.gehalten[knoten] >> grad & 1 ? 0 : naehte.fuehrt[d] ? fuehrt_andere : 1;
    for (Zeile& spalte = spalten.emplace_back(); const Zeile& z : zeilen) spalte.push_back(eignung * z[i]);
  }
  std::vector<int> folgende;
  for (double groesste = 0; folgende.size() < zeilen.size();) {
    // The longest column is the most independent of those already chosen, since their directions
    // have been taken out of it.
    const auto beste = std::ranges::max_element(spalten, {}, [](const Zeile& s) { return produkt(s, s); });
    const double laenge = std::sqrt(produkt(*beste, *beste));
    groesste = std::max(groesste, laenge);
    // Negated so that a NaN ends the choice as well. On an empty result the caller keeps its
    // linear records.
    if (!(laenge > zu_klein * groesste)) return {};
    const std::size_t platz = static_cast<std::size_t>(beste - spalten.begin());
    folgende.push_back(10 * m.gruppe.knoten[platz / 3] + static_cast<int>(platz % 3) + 1);
    // A copy, because the loop below changes this column too and brings it to 0.
    const Zeile richtung = *beste;
    for (Zeile& s : spalten) abziehen(s, produkt(s, richtung) / (laenge * laenge), richtung);
  }
  return folgende;
}

// No record names another one of those who follow, so they do not depend on each other. The
// coefficients are placeholders until gehaltene_anpassen has run.
std::vector<int> gehaltenes_mittel(const Mittelkopplung& m, int referenz, int stelle) {
  std::vector<int> satz = kopplung_beginnen(KOPPLUNG_GEHALTENES_MITTEL, stelle / 10, stelle % 10);
  for (const int k : m.gruppe.knoten)
    for (int c = 1; c <= 3; ++c)
      if (!std::ranges::count(m.folgende, 10 * k + c)) kopplungsterm_anfuegen(satz, k, c, 0);
  for (const int grad : m.fuehrende) kopplungsterm_anfuegen(satz, referenz, grad + 1, 0);
  return satz;
}

// at() throws for a record of an incomplete set, so mittelbewegung_dreht_sich has to be asked
// first.
const Mittelkopplung& gehaltene_lesen(const int* kopplung) {
  const Mittelbewegungen& alle = alle_lesen();
  return alle.kopplungen.at(alle.referenz.at(kopplung[2]));
}

// The position among those who follow is also the row in the solved equations.
std::size_t nummer_des_folgenden(const Mittelkopplung& m, const int* kopplung) {
  return static_cast<std::size_t>(std::ranges::find(m.folgende, kopplung[2]) - m.folgende.begin());
}

// Those who follow move until the reference node is where it is held. Far from any balance there may be no such place: then a
// first step has to do.
double gehaltenen_wert_bestimmen(const int* kopplung, Knotenstand stand) {
  constexpr int hoechstens = 20;
  constexpr double genau = 1e-13;
  const Mittelkopplung& m = gehaltene_lesen(kopplung);
  const int referenz = alle_lesen().referenz.at(kopplung[2]);
  const std::vector<std::size_t> plaetze = plaetze_bestimmen(m);
  const std::size_t eigener = plaetze[nummer_des_folgenden(m, kopplung)];
  // Newton's method: all who follow move together while the other nodes stay, and only the way of
  // the one asked for is returned. The equations are set up anew at each trial position.
  std::vector<Vektor> wege = mittelwege_lesen(m.gruppe, stand);
  double erster = 0, weite = HUGE_VAL;
  for (int i = 0; i < hoechstens; ++i) {
    std::vector<Zeile> zeilen = zeilen_bestimmen(m, wege), loesung = einheitszeilen(plaetze.size());
    nach_folgenden_aufloesen(zeilen, loesung, plaetze);
    const auto [weg, drehung] = mittelstand_bestimmen(m.gruppe, wege);
    // How far the mean still is from where the reference node is held.
    Zeile fehlt;
    for (const int grad : m.fuehrende)
      fehlt.push_back(komponente(knotenbewegung(referenz, grad < 3 ? 0 : 3, stand), grad % 3) -
                      komponente(grad < 3 ? weg : drehung, grad % 3));
    double groesster = 0;
    for (std::size_t p = 0; p < plaetze.size(); ++p) {
      // `loesung` is the inverse of the block of those who follow, so its row p times the gap is
      // the step of p.
      const double schritt = produkt(loesung[p], fehlt);
      Vektor& w = wege[plaetze[p] / 3];
      (plaetze[p] % 3 == 0 ? w.x : plaetze[p] % 3 == 1 ? w.y : w.z) += schritt;
      groesster = std::max(groesster, std::abs(schritt));
    }
    const double wert = komponente(wege[eigener / 3], static_cast<int>(eigener % 3));
    if (i == 0) erster = wert;
    // A step has to stay below twice the one before. Otherwise, or with a NaN, the search is given
    // up for the result of its first step.
    if (!(groesster < weite)) return erster;
    if (groesster <= genau * std::sqrt(m.gruppe.groesse)) return wert;
    weite = 2 * groesster;
  }
  // After the last permitted step the value counts even if the limit was not reached.
  return komponente(wege[eigener / 3], static_cast<int>(eigener % 3));
}

void gehaltene_anpassen(int* kopplung) {
  Mittelbewegungen& alle = alle_lesen();
  const int referenz = alle.referenz.at(kopplung[2]);
  Mittelkopplung& m = alle.kopplungen.at(referenz);
  const std::vector<Vektor> wege = mittelwege_lesen(m.gruppe, JETZT);
  m.gruppe.drehung = mittelstand_bestimmen(m.gruppe, wege).drehung;
  std::vector<Zeile> zeilen = zeilen_bestimmen(m, wege), loesung = einheitszeilen(m.folgende.size());
  nach_folgenden_aufloesen(zeilen, loesung, plaetze_bestimmen(m));
  const std::size_t eigener = nummer_des_folgenden(m, kopplung);
  for (int j = 4; j < kopplung[0]; j += 2) {
    // The solved row reads: own way + row x other ways = loesung x held values. Brought to one
    // side, the nodes keep their sign and the reference node gets a minus. `gehalten` has a
    // meaning for terms of the reference node only.
    const bool am_lager = kopplung[j] / 10 == referenz;
    const auto gehalten = std::ranges::find(m.fuehrende, kopplung[j] % 10 - 1) - m.fuehrende.begin();
    const double wert = am_lager ? -loesung[eigener][gehalten] : zeilen[eigener][platz_bestimmen(m.gruppe, kopplung[j])];
    kopplung[j + 1] = float2integer(static_cast<float>(wert));
  }
}

// Of these columns, without its sign.
double determinante(const std::vector<Zeile>& zeilen, const std::vector<std::size_t>& spalten) {
  std::vector<Zeile> A;
  for (const Zeile& z : zeilen)
    for (Zeile& a = A.emplace_back(); const std::size_t s : spalten) a.push_back(z[s]);
  double produkt = 1;
  // Swapping rows changes only the sign, which is dropped. A pivot of 0 means dependent columns
  // and returns before the division.
  for (std::size_t p = 0; p < A.size(); ++p) {
    std::swap(A[p], *std::max_element(A.begin() + static_cast<std::ptrdiff_t>(p), A.end(),
                                      [p](const Zeile& a, const Zeile& b) { return std::abs(a[p]) < std::abs(b[p]); }));
    if (A[p][p] == 0) return 0;
    produkt *= std::abs(A[p][p]);
    for (std::size_t i = p + 1; i < A.size(); ++i) abziehen(A[i], A[i][p] / A[p][p], A[p]);
  }
  return produkt;
}

// All ways to let as many components of the same nodes follow. Between nodes nothing changes by that: the graph serves them all.
template <class Frei>
std::vector<std::vector<int>> andere_folgende(const std::vector<int>& folgende, Frei frei) {
  std::map<int, int> anzahl;  // by node
  for (const int stelle : folgende) ++anzahl[stelle / 10];
  // The selections grow node by node. For 11, 12 and 41 node 1 offers three pairs and node 4 three
  // single components: nine selections if all are free.
  std::vector<std::vector<int>> auswahlen = {{}};
  for (const auto& [knoten, n] : anzahl) {
    std::vector<std::vector<int>> laengere;
    for (const std::vector<int>& bisher : auswahlen)
      for (unsigned maske = 1; maske < 8; ++maske) {
        std::vector<int> auswahl = bisher;
        for (int c = 1; c <= 3; ++c)
          if (maske >> (c - 1) & 1 && frei(10 * knoten + c)) auswahl.push_back(10 * knoten + c);
        // A component that is not free was left out above, so its mask fails by the number. A node
        // without any fitting mask makes the whole result empty.
        if (std::popcount(maske) == n && auswahl.size() == bisher.size() + static_cast<std::size_t>(n))
          laengere.push_back(auswahl);
      }
    auswahlen = std::move(laengere);
  }
  return auswahlen;
}

// The best of them, without those that other couplings name. The records keep their places.
void folgende_wechseln(Mittelbewegungen& alle, int referenz, Mittelkopplung& m) {
  // Marks what couplings outside this set name. The set's own records are collected as pointers,
  // because they are overwritten in place.
  std::vector<char> genannt(vektorlaenge());
  std::vector<int*> eigene;
  for (int i = 1; i <= kopplungs_anzahl(); ++i) {
    int* k = kopplungen_lesen(i);
    if (std::ranges::count(m.folgende, k[2]))
      eigene.push_back(k);
    else
      for (const Kopplungsterm& t : gleichungsterme(k)) genannt[t.freiheitsgrad()] = 1;
  }
  const auto frei = [&](int stelle) {
    return !genannt[termfreiheitsgrad(stelle)] && !(*knotenfixierung(stelle / 10) >> (stelle % 10 - 1) & 1);
  };
  const std::vector<Zeile> zeilen = zeilen_bestimmen(m, mittelwege_lesen(m.gruppe, JETZT));
  double beste = 0;
  std::vector<int> neue;
  for (const std::vector<int>& auswahl : andere_folgende(m.folgende, frei)) {
    std::vector<std::size_t> plaetze;
    for (const int stelle : auswahl) plaetze.push_back(platz_bestimmen(m.gruppe, stelle));
    // By Cramer's rule the coefficients are ratios with this determinant below the line, so the
    // largest one keeps them small.
    if (const double d = determinante(zeilen, plaetze); d > beste) beste = d, neue = auswahl;
  }
  // With no usable selection the present one stays.
  if (neue.empty()) return;
  // The old entries go first: a new selection may share some of them, which would be lost if they
  // were erased later.
  for (const int stelle : m.folgende) alle.referenz.erase(stelle);
  m.folgende = neue;
  for (std::size_t i = 0; i < neue.size(); ++i) {
    alle.referenz[neue[i]] = referenz;
    const std::vector<int> satz = gehaltenes_mittel(m, referenz, neue[i]);
    // The new record has as many terms as the old one and fits into its place; word 0 stays. Its
    // coefficients are 0 until mittelbewegung_anpassen has run.
    std::copy(satz.begin() + 1, satz.end(), eigene[i] + 1);
  }
}

// One value of the matrix, whose block (i, k) has the rows of the higher node. Its mirror has the same place.
void wert_addieren(double* matrix, int i, int a, int k, int b, double wert) {
  if (i < k) std::swap(i, k), std::swap(a, b);
  const int eintrag = grafeintrag_bestimmen(i, k);
  // Without an entry in the graph the value is dropped silently, so the graph has to know the
  // pairs within versteifte_gruppen.
  if (!eintrag || (i == k && a < b)) return;
  double* block = matrix + std::abs(grafadresse_lesen()[eintrag]);
  // A diagonal block is a packed lower triangle, any other has full rows. For a = 2 and b = 1 the
  // place is 4 on the diagonal, and 13 beside it if k has 6 degrees of freedom.
  block[i == k ? a * (a + 1) / 2 + b : a * knotenfreiheitsgradanzahl(k) + b] += wert;
}

}  // namespace

// Expects the linear records of this constraint as the last ones, after number `davor`. The
// returns ahead of kopplungen_kuerzen leave those in force.
void mittelbewegung_merken(int mpc, int davor, const Naehte* naehte, const Knotenelemente* netz) {
  if (kopplungs_anzahl() == davor) return;
  const int referenz = mpcknoten_lesen(mpc)[1];
  Mittelkopplung m;
  m.gruppe = mittelgruppe_bilden(mpc, netz);
  // Fewer than three nodes, or nodes on one line, do not define a rotation.
  if (m.gruppe.knoten.size() < 3 || m.gruppe.auf_einer_linie()) return;
  std::vector<int> stellen;
  bool gehalten[2] = {};  // any of its ways, any of its rotations
  for (int i = davor + 1; i <= kopplungs_anzahl(); ++i) {
    const int stelle = stellen.emplace_back(kopplungen_lesen(i)[2]), grad = stelle % 10 - 1;
    // One held component lets all of its kind lead: with records for 121 to 126 and 121 held, 121
    // to 123 lead, while 124 to 126 still follow if none of them is held.
    gehalten[grad / 3] |= naehte && (naehte->kopplung[termfreiheitsgrad(stelle)] || naehte->gehalten[referenz] >> grad & 1);
  }
  for (const int stelle : stellen)
    if (gehalten[(stelle % 10 - 1) / 3]) m.fuehrende.push_back(stelle % 10 - 1);
  std::erase_if(stellen, [&](int stelle) { return gehalten[(stelle % 10 - 1) / 3]; });
  if (!m.fuehrende.empty() && !m.gruppe.stab.empty()) return;
  // `naehte` is not null here: without it nothing counts as held, and nothing leads.
  if (!m.fuehrende.empty() && (m.folgende = folgende_waehlen(m, *naehte)).empty()) return;
  kopplungen_kuerzen(davor);
  Mittelbewegungen& alle = alle_lesen();
  // The group has to be in both maps before the records are written, since filling in their values
  // looks it up there.
  for (const int stelle : m.folgende) alle.referenz[stelle] = referenz;
  const Mittelkopplung& neue = alle.kopplungen.insert_or_assign(referenz, std::move(m)).first->second;
  const auto schreiben = [](std::vector<int> satz) { mittelbewegung_anpassen(kopplungen_lesen(kopplung_speichern(satz))); };
  for (const int stelle : neue.folgende) schreiben(gehaltenes_mittel(neue, referenz, stelle));
  for (const int stelle : stellen) schreiben(freie_mittelbewegung(stelle, neue.gruppe));
}

// The span starts at word 1 of the list, so the pairs of the other nodes begin at 2. An empty list
// gives true.
bool ist_auf_blech(int mpc) {
  const std::span<const int> paare = zaehlinhalt(mpcknoten_lesen(mpc));
  for (std::size_t i = 2; i < paare.size(); i += 2)
    if (bewegungsfreiheitsgrade(paare[i]) != 6) return false;
  return true;
}

// 0x38 are the bits of components 4 to 6. One listed node with three degrees of freedom is enough,
// but the reference node needs more than three.
bool steht_auf_solids(int mpc) {
  constexpr int drehungen = 0x38;
  if (!ist_naht(mpc) || ist_netzrand(mpc) || !(mpcfreiheitsgrad_lesen(mpc) & drehungen)) return false;
  const std::span<const int> paare = zaehlinhalt(mpcknoten_lesen(mpc));
  bool auf_solid = false;
  for (std::size_t i = 2; i < paare.size(); i += 2) auf_solid |= bewegungsfreiheitsgrade(paare[i]) == 3;
  return auf_solid && bewegungsfreiheitsgrade(paare[0]) > 3;
}

namespace {

// A solid's node that lies beside or above the face of another part.
bool hat_hebel(int mpc) {
  constexpr double gerundet = 1e-6;  // of the size of the face
  const std::span<const int> paare = zaehlinhalt(mpcknoten_lesen(mpc));
  if (!ist_naht(mpc) || bewegungsfreiheitsgrade(paare[0]) != 3) return false;
  Vektor hebel = knotenort(paare[0]);
  double groesse = 0;
  for (std::size_t i = 2; i < paare.size(); i += 2) {
    // What remains after taking off the weighted places is the lever, provided that the weights
    // add up to 1.
    hebel = hebel - static_cast<double>(integer2float(paare[i + 1])) * knotenort(paare[i]);
    groesse = std::max(groesse, laenge(knotenort(paare[i]) - knotenort(paare[2])));
  }
  return laenge(hebel) > gerundet * groesse;
}

}  // namespace

std::vector<int> mitgehende_naehte() {
  std::vector<int> naht(static_cast<std::size_t>(knoten_anzahl()) + 1), anzahl(naht.size());
  for (int m = 1; m <= mpc_anzahl(); ++m) {
    if (mpctyp_lesen(m) != MPC_RBE3 || ist_netzrand(m)) continue;
    const int knoten = mpcknoten_lesen(m)[1];
    // Only a single constraint at a reference node counts: the second one sets the entry back to
    // 0, and later ones leave it there.
    naht[knoten] = ++anzahl[knoten] == 1 && (steht_auf_solids(m) || hat_hebel(m)) ? m : 0;
  }
  return naht;
}

bool mittelbewegung_dreht_sich(const int* kopplung) {
  return kopplung[1] == KOPPLUNG_MITTELBEWEGUNG ||
         (kopplung[1] == KOPPLUNG_GEHALTENES_MITTEL && alle_lesen().referenz.contains(kopplung[2]));
}

double mittelbewegung_bestimmen(const int* kopplung, Knotenstand stand) {
  return kopplung[1] == KOPPLUNG_MITTELBEWEGUNG ? freien_wert_bestimmen(kopplung, stand)
                                                : gehaltenen_wert_bestimmen(kopplung, stand);
}

// A solved row tells how far one who follows moves for a unit way of another node. If an entry
// exceeds 4, other components of the same nodes are tried. The records then need
// mittelbewegung_anpassen, as a change leaves them with coefficients of 0.
void mittelbewegungen_wenden() {
  constexpr double zu_viel = 4;  // of the way of another node
  Mittelbewegungen& alle = alle_lesen();
  for (auto& [referenz, m] : alle.kopplungen) {
    if (m.folgende.empty() || m.folgende.size() != m.fuehrende.size()) continue;  // a joint has changed some of them
    std::vector<Zeile> zeilen = zeilen_bestimmen(m, mittelwege_lesen(m.gruppe, JETZT)),
                       loesung = einheitszeilen(m.folgende.size());
    nach_folgenden_aufloesen(zeilen, loesung, plaetze_bestimmen(m));
    const auto ruhig = [](const Zeile& z) { return std::ranges::all_of(z, [](double w) { return std::abs(w) <= zu_viel; }); };
    if (!std::ranges::all_of(zeilen, ruhig)) folgende_wechseln(alle, referenz, m);
  }
}

void mittelbewegung_anpassen(int* kopplung) {
  kopplung[1] == KOPPLUNG_MITTELBEWEGUNG ? freie_anpassen(kopplung) : gehaltene_anpassen(kopplung);
}

// Also true for a reference node that is held and leads, since both kinds are in this map.
bool folgt_mittelbewegung(int knoten) { return alle_lesen().kopplungen.contains(knoten); }

namespace {

// A degree of freedom from which the matrix learns how all nodes turn: by so much, and against such a moment of their forces.
struct Stuetzgrad {
  Vektor drehung{}, moment{};
};

using Stuetzen = std::map<int, Stuetzgrad>;  // by term

// The force and the moment that arrive at the reference node.
Stuetzen stuetzen_bestimmen(double* matrix, const Mittelgruppe& g, const Vektor& kraft, const Vektor& moment) {
  const Richtungen r = richtungen_drehen(g.drehung);
  double summe = 0;
  Vektor mitte{};
  for (const int i : g.stuetzen) summe += g.drehgewicht[i], mitte = mitte + g.arm[i];
  std::vector<Vektor> arme;  // of now, times the weight
  Traegheit traegheit;
  // Taking out the weighted mean makes the arms add up to 0, so the forces formed from them below
  // carry a moment but no net force.
  for (const int i : g.stuetzen) {
    const Vektor daneben = 1 / summe * mitte;
    arme.push_back(zusammensetzen(r, g.arm[i] - g.drehgewicht[i] * daneben));
    traegheit.aufnehmen(zusammensetzen(r, g.ort(i) - g.mitte - daneben), arme.back());
  }
  Stuetzen s;
  // Unless `flaeche` is set, arms on one line cannot carry every moment. The empty map then adds
  // nothing to the matrix.
  if (!g.flaeche && traegheit.auf_einer_linie()) return s;
  const Vektor v = traegheit.teilen(moment);
  for (std::size_t n = 0; n < arme.size(); ++n) {
    const int i = g.stuetzen[n], knoten = g.knoten[i];
    const Vektor f = kreuzprodukt(v, arme[n]);  // the nodes carry the moment by such forces
    const auto aufnehmen = [&](int komponente, const Vektor& weg) {
      // A node with several rods comes by more than once, so its shares are added to what is
      // there.
      Stuetzgrad& grad = s[10 * knoten + komponente];
      grad.drehung = grad.drehung + traegheit.teilen(kreuzprodukt(arme[n], weg));
      grad.moment = grad.moment + kreuzprodukt(weg, f);
    };
    for (int a = 0; a < 3; ++a) aufnehmen(a + 1, modellachsen[a]);
    if (g.stab.empty()) continue;
    double J[3][3], H[3][3];
    const Vektor drehung = knotendrehung(knoten, JETZT);
    direktorweg(g.stab[i], drehung, true, J);
    // The end of a rod moves on a curve when its node turns. This second derivative concerns that
    // node alone and goes straight into the matrix.
    direktorkruemmung(g.stab[i], drehung, -1 * (f + g.gewicht[i] * kraft), H);
    for (int a = 0; a < 3; ++a) {
      // Column a of J is the way of the rod's end for a unit of rotation a.
      aufnehmen(a + 4, {J[0][a], J[1][a], J[2][a]});
      for (int b = 0; b <= a; ++b) wert_addieren(matrix, knoten, a + 3, knoten, b + 3, H[a][b]);
    }
  }
  return s;
}

// The arm a of the force F turns by w:   F (w x (w x a)) = (w a) (w F) - w^2 (a F)
// The forces of the nodes turn with them.
void hebel_versteifen(double* matrix, const Stuetzen& s, const Vektor& arm, const Vektor& kraft) {
  const double laengs = punktprodukt(arm, kraft);
  // The map is sorted by node and component, so running k only up to i covers the lower triangle
  // once.
  for (auto i = s.begin(); i != s.end(); ++i)
    for (auto k = s.begin(); k != std::next(i); ++k) {
      const Vektor &v = i->second.drehung, &w = k->second.drehung;
      // For an arm (0, 0, 2), a force (0, 0, 5) and v = w = (1, 0, 0) this is 10 before the
      // moments: a pull along the arm stiffens, while a push of -5 gives -10.
      const double wert = laengs * punktprodukt(v, w) -
                          0.5 * (punktprodukt(v, arm) * punktprodukt(w, kraft) + punktprodukt(v, kraft) * punktprodukt(w, arm)) +
                          0.5 * (punktprodukt(v, k->second.moment) + punktprodukt(w, i->second.moment));
      wert_addieren(matrix, i->first / 10, i->first % 10 - 1, k->first / 10, k->first % 10 - 1, wert);
    }
}

}  // namespace

// Passes no force or moment for the nodes, so only the given arm and force count. The reference
// node must have a group, or at() throws: folgt_mittelbewegung tells.
void arm_am_mittel_versteifen(double* matrix, int referenz, const Vektor& arm, const Vektor& kraft) {
  hebel_versteifen(matrix, stuetzen_bestimmen(matrix, alle_lesen().kopplungen.at(referenz).gruppe, {}, {}), arm, kraft);
}

void mittelbewegungen_versteifen(double* matrix, const double* kraefte, const double* lasten) {
  for (const auto& [referenz, m] : alle_lesen().kopplungen) {
    const int erster = ersterknotenfreiheitsgrad(referenz);
    double last[6] = {};
    for (int i = 0; i < bewegungsfreiheitsgrade(referenz); ++i)  // what arrives at a support comes back from there
      last[i] = std::ranges::count(m.fuehrende, i) ? lasten[erster + i] - kraefte[erster + i] : kraefte[erster + i];
    // The lever turns along with the group, by the rotation that mittelbewegung_anpassen stored
    // last.
    const Vektor arm = gedreht(m.gruppe.hebel, m.gruppe.drehung), kraft = vektor(last);
    const Vektor moment = kreuzprodukt(arm, kraft) + moment_im_raum(vektor(last + 3), m.gruppe.drehung);
    if (moment == Vektor{} && kraft == Vektor{}) continue;
    hebel_versteifen(matrix, stuetzen_bestimmen(matrix, m.gruppe, kraft, moment), arm, kraft);
  }
}

// Any two nodes of such a group can get a common block in the matrix. A node with several rods is
// listed once.
std::vector<std::vector<int>> versteifte_gruppen() {
  std::vector<std::vector<int>> gruppen;
  for (const auto& [referenz, m] : alle_lesen().kopplungen)
    for (std::vector<int>& gruppe = gruppen.emplace_back(); const int i : m.gruppe.stuetzen)
      if (const int k = m.gruppe.knoten[i]; !std::ranges::count(gruppe, k)) gruppe.push_back(k);
  return gruppen;
}

}  // namespace korvex
