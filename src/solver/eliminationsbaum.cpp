/*
 * Turns the graph of a symmetric matrix into the plan for its dense fronts, without touching a
 * matrix value. eliminationsbaum_bestimmen runs the steps in a fixed order: tree and postorder,
 * column heights, groups of columns with equal structure, merging of small groups, an order that
 * saves memory, and then the lists of the finished plan. Up to the opening of the fronts the work
 * is done on places in a first postorder; fronten_anlegen then gives out the final places, on
 * which rows and runs are based. Nearly every step is a single pass that relies on children having
 * smaller numbers than their parents. A given elimination order is handled by renumbering the
 * graph and planning that one instead.
 */
#include "solver/eliminationsbaum.h"

#include <algorithm>
#include <cstdint>
#include <numeric>
#include <utility>

#include "solver/kacheln.h"

namespace korvex {

namespace {

// A front takes a child in when few zeros come with it: small fronts are slow, zeros cost work and memory.
constexpr int knoten_klein = 8;
// The share of zeros that a merged front may hold: up to 40 % below 8 nodes, up to 1 % from 8
// nodes on.
constexpr double nullen_klein = 0.40, nullen_gross = 0.01;

// Lists of children, ascending: those of i are werte[zeiger[i]] to werte[zeiger[i + 1] - 1]. Index 0 of `elter` is -1 + 1.
struct Kinderlisten {
  std::vector<int> zeiger, werte;
};
Kinderlisten kinder_auflisten(const std::vector<int>& elter) {  // elter[i] = -1: a root, listed under elter.size()
  const int n = static_cast<int>(elter.size());
  // One list per node, one more for the roots, and the end of the last. Counts go in one index too
  // high so that the sums become starts: parents {2, 2, -1} give zeiger {0, 0, 0, 2, 3} and werte
  // {0, 1, 2}.
  Kinderlisten k{std::vector<int>(n + 2), std::vector<int>(n)};
  for (int i = 0; i < n; ++i) ++k.zeiger[(elter[i] < 0 ? n : elter[i]) + 1];
  std::partial_sum(k.zeiger.begin(), k.zeiger.end(), k.zeiger.begin());
  // A copy moves along as the lists fill; zeiger itself has to keep the starts.
  std::vector<int> ende(k.zeiger);
  for (int i = 0; i < n; ++i) k.werte[ende[elter[i] < 0 ? n : elter[i]]++] = i;
  return k;
}

// Children before parents, each subtree in one run.
std::vector<int> nachordnung(const Kinderlisten& k) {
  const int n = static_cast<int>(k.werte.size());
  // The walk starts at the list of the roots, n, which stands above them all and is not put out
  // itself. The path is kept here instead of in recursive calls, so a deep tree, such as a long
  // chain, does not use up the stack.
  std::vector<int> folge, weg = {n}, naechstes(k.zeiger);
  folge.reserve(n);
  while (!weg.empty()) {
    const int i = weg.back();
    if (naechstes[i] < k.zeiger[i + 1]) {
      weg.push_back(k.werte[naechstes[i]++]);
    } else {
      if (i < n) folge.push_back(i);
      weg.pop_back();
    }
  }
  return folge;
}

// The nodes in postorder, with the tree and the heights of the factor's columns.
struct Spaltenbaum {
  // Apart from platz, which goes by node, everything here is indexed by place, and elter holds
  // places too.
  std::vector<int> folge, platz, elter, breite;
  // Rows of a node's columns in the factor, its own included.
  std::vector<std::int64_t> hoehe;
};

Spaltenbaum spaltenbaum_bestimmen(const Knotengraf& g) {
  const std::vector<int> elterknoten = elternknoten_bestimmen(g);
  std::vector<int> knoten, nummer(g.knoten + 1, -1);  // nodes with degrees of freedom
  for (int i = 1; i <= g.knoten; ++i)
    if (g.breite(i) > 0) {
      nummer[i] = static_cast<int>(knoten.size());
      knoten.push_back(i);
    }
  std::vector<int> elter(knoten.size());
  // elternknoten_bestimmen gives 0 at a root, kinder_auflisten wants -1.
  for (std::size_t i = 0; i < knoten.size(); ++i) elter[i] = elterknoten[knoten[i]] ? nummer[elterknoten[knoten[i]]] : -1;

  Spaltenbaum b;
  b.folge = nachordnung(kinder_auflisten(elter));
  int groesster = g.knoten;  // rows may name nodes beyond the last one with degrees of freedom
  // Looking at the last entry alone is enough only because each row is ascending.
  for (int i = 1; i <= g.knoten; ++i) groesster = std::max(groesster, g.feld[g.zeiger[i + 1] - 1]);
  b.platz.assign(groesster + 1, -1);
  for (std::size_t p = 0; p < b.folge.size(); ++p) {
    b.folge[p] = knoten[b.folge[p]];
    b.platz[b.folge[p]] = static_cast<int>(p);
    b.breite.push_back(g.breite(b.folge[p]));
  }
  // Needs a loop of its own: a parent stands after its children, so its place is known only when
  // all places are given out.
  for (const int k : b.folge) b.elter.push_back(elterknoten[k] ? b.platz[elterknoten[k]] : -1);
  return b;
}

// Column heights without forming the factor (Gilbert, Ng and Peyton). The columns in which row i has a value form a subtree
// below i; it is counted by its leaves, less the nodes at which their ways up meet.
void spaltenhoehen_bestimmen(const Knotengraf& g, Spaltenbaum& b) {
  const int n = static_cast<int>(b.folge.size());
  // tiefster is the first place in the subtree of a place; since subtrees are runs, it is all that
  // is needed to tell whether an earlier place lies below.
  std::vector<int> tiefster(n), gesehen(n, -1), letztes_blatt(n, -1), ahn(n);
  std::iota(tiefster.begin(), tiefster.end(), 0);
  std::iota(ahn.begin(), ahn.end(), 0);
  for (int p = 0; p < n; ++p)
    if (b.elter[p] >= 0) tiefster[b.elter[p]] = std::min(tiefster[b.elter[p]], tiefster[p]);

  // Finished places are linked to their parents, so the end of the links is the lowest ancestor of
  // the earlier leaf that is not finished: the node where its way up meets that of the current
  // place. The second loop shortens the links for later searches.
  const auto treffpunkt = [&](int p) {
    int oben = p;
    while (ahn[oben] != oben) oben = ahn[oben];
    while (ahn[p] != p) p = std::exchange(ahn[p], oben);
    return oben;
  };
  b.hoehe.assign(n, 0);
  for (int p = 0; p < n; ++p) {
    // A leaf of the tree has no earlier neighbour that would bring in its own rows, so they are
    // added here.
    if (tiefster[p] == p) b.hoehe[p] += b.breite[p];
    // The rows of a node end with its own columns and must not be passed on to the parent.
    if (b.elter[p] >= 0) b.hoehe[b.elter[p]] -= b.breite[p];
    for (int e = g.zeiger[b.folge[p]]; e < g.zeiger[b.folge[p] + 1]; ++e) {
      const int i = b.platz[g.feld[e]];
      // Skips earlier neighbours and nodes without degrees of freedom, whose place is -1. It also
      // skips a place that has the previous leaf of row i below it: the row reaches it from there
      // and would be counted twice.
      if (i <= p || tiefster[p] <= gesehen[i]) continue;
      gesehen[i] = tiefster[p];
      b.hoehe[p] += b.breite[i];
      // Both leaves carry the row upwards, so it is taken off once where they meet.
      if (letztes_blatt[i] >= 0) b.hoehe[treffpunkt(letztes_blatt[i])] -= b.breite[i];
      letztes_blatt[i] = p;
    }
    // Only now, after the neighbours are done, or a search could run past a node that is still
    // being worked on.
    if (b.elter[p] >= 0) ahn[p] = b.elter[p];
  }
  // Until here hoehe holds differences. In a chain of three nodes of width 1 they are 2, 0, -1,
  // and adding them up towards the root gives 2, 2, 1.
  for (int p = 0; p < n; ++p)
    if (b.elter[p] >= 0) b.hoehe[b.elter[p]] += b.hoehe[p];
}

// A front in the making: a chain of runs of places that are eliminated together.
struct Gruppe {
  int anfang, ende;           // the run that it started with
  // Group numbers; -1 ends the chain. Appending needs letzte, so that the chain is not walked each
  // time.
  int naechste = -1, letzte;  // the chain
  int elter = -1, knoten;
  // Columns, rows below them, and the zeros that merging has added to the stored values.
  std::int64_t spalten, rest, nullen = 0;
  // The lower triangle of the columns and the block below: 3 columns with 4 rows below make 6 + 12
  // = 18.
  std::int64_t werte() const { return spalten * (spalten + 1) / 2 + spalten * rest; }
};

std::vector<Gruppe> gruppen_bilden(const Spaltenbaum& b) {
  const int n = static_cast<int>(b.folge.size());
  std::vector<int> kinderzahl(n), gruppe(n);
  for (const int e : b.elter)
    if (e >= 0) ++kinderzahl[e];
  std::vector<Gruppe> gruppen;
  for (int p = 0; p < n; ++p) {
    // The rows of a child below itself are all found in its parent, so equal numbers mean equal
    // rows: height 6 and width 2 must be followed by height 4. Requiring an only child means that
    // other groups feed into a group at its first node alone.
    const bool fortsetzung = p > 0 && b.elter[p - 1] == p && kinderzahl[p] == 1 && b.hoehe[p - 1] == b.hoehe[p] + b.breite[p - 1];
    if (!fortsetzung) {
      const int nummer = static_cast<int>(gruppen.size());
      gruppen.push_back({.anfang = p, .ende = p, .letzte = nummer, .knoten = 0, .spalten = 0, .rest = 0});
    }
    Gruppe& g = gruppen.back();
    ++g.ende, ++g.knoten;
    g.spalten += b.breite[p];
    // Overwritten with each node, so that the last one of the run decides.
    g.rest = b.hoehe[p] - b.breite[p];
    gruppe[p] = static_cast<int>(gruppen.size()) - 1;
  }
  for (Gruppe& g : gruppen)
    if (const int e = b.elter[g.ende - 1]; e >= 0) g.elter = gruppe[e];
  return gruppen;
}

// Tries the merged front on a copy and changes nothing if it holds too many zeros. The rows below
// stay those of the parent, since the child's lie among its columns and rows.
bool verschmelzen(std::vector<Gruppe>& gruppen, int kind, int elter) {
  Gruppe &k = gruppen[kind], &e = gruppen[elter];
  Gruppe neu = e;
  neu.spalten += k.spalten;
  neu.knoten += k.knoten;
  // A child with 2 columns and 3 rows below has 9 values, a parent with 3 and 2 has 12, and
  // together, with 5 and 2, they need 25. The 4 zeros are 16 %: accepted below 8 nodes, refused
  // from there on.
  neu.nullen += k.nullen + neu.werte() - k.werte() - e.werte();
  const double anteil = static_cast<double>(neu.nullen) / static_cast<double>(neu.werte());
  if (neu.nullen > 0 && anteil > (neu.knoten < knoten_klein ? nullen_klein : nullen_gross)) return false;
  e = neu;
  // After the assignment above, which would otherwise wipe out the link when the parent is still
  // the last of its own chain. The child's whole chain comes along.
  gruppen[e.letzte].naechste = kind;
  e.letzte = k.letzte;
  return true;
}

// Takes children into their parents, the ones with the most rows in common first. Returns where each group went.
std::vector<int> gruppen_verschmelzen(std::vector<Gruppe>& gruppen) {
  std::vector<int> elter, ziel(gruppen.size());
  for (const Gruppe& g : gruppen) elter.push_back(g.elter);
  const Kinderlisten listen = kinder_auflisten(elter);
  std::vector<int> kinder;
  // Going upwards, a child has already taken in its own children when its parent decides about it.
  for (int i = 0; i < static_cast<int>(gruppen.size()); ++i) {
    ziel[i] = i;
    kinder.assign(listen.werte.begin() + listen.zeiger[i], listen.werte.begin() + listen.zeiger[i + 1]);
    std::stable_sort(kinder.begin(), kinder.end(), [&](int a, int b) { return gruppen[a].rest > gruppen[b].rest; });
    for (const int k : kinder)
      if (verschmelzen(gruppen, k, i)) ziel[k] = i;
  }
  // From the top down, the target of a parent is final before its children ask for it, so one step
  // is enough: {1, 2, 2} becomes {2, 2, 2}.
  for (int i = static_cast<int>(gruppen.size()) - 1; i >= 0; --i) ziel[i] = ziel[i] == i ? i : ziel[ziel[i]];
  return ziel;
}

// The groups that remain, children before parents. Of several children the one that needs the most memory beyond what it
// leaves comes first, while the others' remainders do not exist yet.
std::vector<int> fronten_anordnen(std::vector<Gruppe>& gruppen, const std::vector<int>& ziel) {
  std::vector<int> bleibend, nummer(gruppen.size(), -1), elter;
  for (int i = 0; i < static_cast<int>(gruppen.size()); ++i)
    if (ziel[i] == i) {
      nummer[i] = static_cast<int>(bleibend.size());
      bleibend.push_back(i);
    }
  // The parent may itself have been taken in by another group, hence the way through ziel.
  for (const int i : bleibend) elter.push_back(gruppen[i].elter < 0 ? -1 : nummer[ziel[gruppen[i].elter]]);

  Kinderlisten listen = kinder_auflisten(elter);
  std::vector<std::int64_t> rest(bleibend.size()), spitze(bleibend.size());
  for (std::size_t i = 0; i < bleibend.size(); ++i) {
    const auto von = listen.werte.begin() + listen.zeiger[i], bis = listen.werte.begin() + listen.zeiger[i + 1];
    // With peak 10 and remainder 2 against peak 8 and remainder 6, the first goes ahead: the peak
    // is max(10, 2 + 8) = 10, the other way round 6 + 10 = 16. The lists are sorted in place, and
    // nachordnung below follows them.
    std::stable_sort(von, bis, [&](int a, int b) { return spitze[a] - rest[a] > spitze[b] - rest[b]; });
    std::int64_t liegend = 0;
    for (auto k = von; k != bis; ++k) {
      spitze[i] = std::max(spitze[i], liegend + spitze[*k]);
      liegend += rest[*k];
    }
    // About half of the square, as the remainder is symmetric. It exists beside those of the
    // children, which are still there when it is made.
    rest[i] = gruppen[bleibend[i]].rest * gruppen[bleibend[i]].rest / 2;
    spitze[i] = std::max(spitze[i], liegend + rest[i]);
  }
  std::vector<int> folge = nachordnung(listen);
  for (int& i : folge) i = bleibend[i];
  return folge;
}

// Gives every node its final place and opens the fronts.
Eliminationsbaum fronten_anlegen(const Spaltenbaum& b, const std::vector<Gruppe>& gruppen, const std::vector<int>& ziel,
                                 const std::vector<int>& reihenfolge) {
  Eliminationsbaum baum;
  baum.platz.assign(b.platz.size(), -1);
  baum.folge.reserve(b.folge.size());
  baum.stelle = {0};
  std::vector<int> nummer(gruppen.size()), teile;
  for (std::size_t f = 0; f < reihenfolge.size(); ++f) nummer[reihenfolge[f]] = static_cast<int>(f);
  for (const int i : reihenfolge) {
    teile.clear();
    for (int t = i; t >= 0; t = gruppen[t].naechste) teile.push_back(t);
    // Ascending group numbers bring back the postorder within the front, whereas the chain starts
    // with the parent.
    std::sort(teile.begin(), teile.end());
    Front front{};
    front.anfang = static_cast<int>(baum.folge.size());
    for (const int t : teile)
      for (int p = gruppen[t].anfang; p < gruppen[t].ende; ++p) {
        baum.platz[b.folge[p]] = static_cast<int>(baum.folge.size());
        baum.folge.push_back(b.folge[p]);
        baum.stelle.push_back(baum.stelle.back() + b.breite[p]);
      }
    front.ende = static_cast<int>(baum.folge.size());
    front.spalten = baum.stelle[front.ende] - baum.stelle[front.anfang];
    front.elter = gruppen[i].elter < 0 ? -1 : nummer[ziel[gruppen[i].elter]];
    baum.fronten.push_back(front);
  }
  std::vector<int> elter;
  for (const Front& f : baum.fronten) elter.push_back(f.elter);
  Kinderlisten listen = kinder_auflisten(elter);
  baum.kindzeiger = std::move(listen.zeiger);
  baum.kinder = std::move(listen.werte);
  // Added after the children are listed, or it would count as a root.
  baum.fronten.push_back({});
  return baum;
}

// The rows below a front are the later neighbours of its nodes and whatever its children leave
// beyond it. The children's lists must be complete, which the numbering of the fronts ensures.
void reihen_bestimmen(const Knotengraf& g, Eliminationsbaum& baum) {
  std::vector<int> gesehen(baum.folge.size(), -1), &reihen = baum.reihen;
  for (int f = 0; f < baum.anzahl(); ++f) {
    Front& front = baum.fronten[f];
    const std::size_t anfang = reihen.size();
    front.reihen = static_cast<long long>(anfang);
    const auto aufnehmen = [&](int p) {
      // Drops the front's own nodes, earlier ones and, with place -1, those left out. Marking with
      // the number of the front saves clearing the marks.
      if (p < front.ende || gesehen[p] == f) return;
      gesehen[p] = f;
      reihen.push_back(p);
    };
    for (int p = front.anfang; p < front.ende; ++p)
      for (int e = g.zeiger[baum.folge[p]]; e < g.zeiger[baum.folge[p] + 1]; ++e) aufnehmen(baum.platz[g.feld[e]]);
    for (const int kind : baum.kinder_von(f))  // by index, since the list is growing
      for (long long r = baum.fronten[kind].reihen; r < baum.fronten[kind + 1].reihen; ++r) aufnehmen(reihen[r]);
    // laeufe_bestimmen and reihen_von rely on ascending places.
    std::sort(reihen.begin() + static_cast<std::ptrdiff_t>(anfang), reihen.end());
    front.hoehe = front.spalten;
    for (std::size_t r = anfang; r < reihen.size(); ++r) front.hoehe += baum.breite(reihen[r]);
    baum.fronten[f + 1].reihen = static_cast<long long>(reihen.size());
  }
}

// Where the rows of each remainder lie in the parent's front.
void laeufe_bestimmen(Eliminationsbaum& baum) {
  // Row of a place within the current front. Entries of earlier fronts stay behind, but a child's
  // rows all lie in its parent, so only fresh ones are read.
  std::vector<int> zeile(baum.folge.size());
  std::vector<std::vector<Lauf>> laeufe(baum.anzahl());
  for (int f = 0; f < baum.anzahl(); ++f) {
    const Front& front = baum.fronten[f];
    for (int p = front.anfang; p < front.ende; ++p) zeile[p] = baum.stelle[p] - baum.stelle[front.anfang];
    int n = front.spalten;
    for (const int p : baum.reihen_von(f)) {
      zeile[p] = n;
      n += baum.breite(p);
    }
    for (const int kind : baum.kinder_von(f)) {
      std::vector<Lauf>& l = laeufe[kind];
      int von = 0;
      for (const int p : baum.reihen_von(kind)) {
        const int breite = baum.breite(p);
        // Rows that also follow each other in the parent extend the run. With nodes 5, 6, 7 of
        // width 3 in the parent, a child with 5 and 6 gets one run of 6; one with 5 and 7 gets {0,
        // 0, 3} and {3, 6, 3}.
        if (!l.empty() && l.back().nach + l.back().laenge == zeile[p])
          l.back().laenge += breite;
        else
          l.push_back({von, zeile[p], breite});
        von += breite;
      }
    }
  }
  // Runs are found when the parent's turn comes, so they are collected by child first and joined
  // here in the order of the fronts.
  for (int f = 0; f < baum.anzahl(); ++f) {
    baum.fronten[f].laeufe = static_cast<long long>(baum.laeufe.size());
    baum.laeufe.insert(baum.laeufe.end(), laeufe[f].begin(), laeufe[f].end());
  }
  baum.fronten.back().laeufe = static_cast<long long>(baum.laeufe.size());
}

void faktor_einteilen(Eliminationsbaum& baum) {
  long long stelle = 0;
  // Includes the closing entry, whose start is thereby the total that
  // Eliminationsbaum::faktorwerte returns.
  for (Front& f : baum.fronten) {
    f.faktor = stelle;
    stelle += faktorwerte(f.spalten, f.hoehe);
    f.aufwand = frontaufwand(f.spalten, f.hoehe);
  }
}

// With the nodes renumbered, and their own numbers in the plan that comes out.
Eliminationsbaum umnummeriert_bestimmen(const Knotengraf& g, const std::vector<int>& knotenfolge) {
  const int knoten = static_cast<int>(knotenfolge.size());
  // 0 marks nodes that are not in the order; their entries are dropped from the rows.
  std::vector<int> nummer(*std::max_element(g.feld + g.zeiger[1], g.feld + g.zeiger[g.knoten + 1]) + 1);
  // Index 0 is filler, since nodes and entries count from 1.
  std::vector<int> zeiger = {knoten, 1}, feld = {0}, freiheitsgrad = {0, 1};
  for (int i = 0; i < knoten; ++i) nummer[knotenfolge[i]] = i + 1;
  for (const int k : knotenfolge) {
    const auto anfang = static_cast<std::ptrdiff_t>(feld.size());
    for (int e = g.zeiger[k]; e < g.zeiger[k + 1]; ++e)
      if (nummer[g.feld[e]]) feld.push_back(nummer[g.feld[e]]);
    // Renumbering mixes up the rows, and elternknoten_bestimmen stops at the first entry that is
    // not earlier.
    std::sort(feld.begin() + anfang, feld.end());
    zeiger.push_back(static_cast<int>(feld.size()));
    freiheitsgrad.push_back(freiheitsgrad.back() + g.breite(k));
  }
  // Called without an order, so it does not come back here. Only folge and platz name nodes and
  // are translated back; the other lists hold places or fronts and stay valid.
  Eliminationsbaum baum = eliminationsbaum_bestimmen({knoten, zeiger.data(), feld.data(), freiheitsgrad.data()});
  baum.platz.assign(nummer.size(), -1);
  for (std::size_t p = 0; p < baum.folge.size(); ++p) {
    baum.folge[p] = knotenfolge[baum.folge[p] - 1];
    baum.platz[baum.folge[p]] = static_cast<int>(p);
  }
  return baum;
}

}  // namespace

// By Liu: each earlier neighbour sends the node to the top of the tree that it belongs to so far.
std::vector<int> elternknoten_bestimmen(const Knotengraf& g) {
  std::vector<int> elter(g.knoten + 1), ahn(g.knoten + 1);
  for (int i = 1; i <= g.knoten; ++i) {
    if (g.breite(i) == 0) continue;
    for (int e = g.zeiger[i]; e < g.zeiger[i + 1] && g.feld[e] < i; ++e) {
      if (g.breite(g.feld[e]) == 0) continue;
      // Climbs to the top and points everything on the way at i, which keeps later climbs short.
      // If 1 hangs below 2 and row 3 names both, 1 leads to 2, which gets 3 as its parent; entry 2
      // then finds itself already linked to 3.
      int k = g.feld[e];
      while (ahn[k] && ahn[k] != i) k = std::exchange(ahn[k], i);
      if (!ahn[k]) ahn[k] = elter[k] = i;
    }
  }
  return elter;
}

Eliminationsbaum eliminationsbaum_bestimmen(const Knotengraf& graf, const std::vector<int>& knotenfolge) {
  if (!knotenfolge.empty()) return umnummeriert_bestimmen(graf, knotenfolge);
  Spaltenbaum spalten = spaltenbaum_bestimmen(graf);
  spaltenhoehen_bestimmen(graf, spalten);
  std::vector<Gruppe> gruppen = gruppen_bilden(spalten);
  const std::vector<int> ziel = gruppen_verschmelzen(gruppen);
  const std::vector<int> reihenfolge = fronten_anordnen(gruppen, ziel);
  Eliminationsbaum baum = fronten_anlegen(spalten, gruppen, ziel, reihenfolge);
  // Sets the heights and rows that both following steps read.
  reihen_bestimmen(graf, baum);
  laeufe_bestimmen(baum);
  faktor_einteilen(baum);
  return baum;
}

std::vector<double> aufwand_der_baeume(const Eliminationsbaum& baum) {
  std::vector<double> aufwand(baum.anzahl());
  // A front has received everything from its children by the time it passes its sum on.
  for (int f = 0; f < baum.anzahl(); ++f) {
    aufwand[f] += baum.fronten[f].aufwand;
    if (baum.fronten[f].elter >= 0) aufwand[baum.fronten[f].elter] += aufwand[f];
  }
  return aufwand;
}

int erste_front(const Eliminationsbaum& baum, int wurzel) {
  while (!baum.kinder_von(wurzel).empty()) wurzel = baum.kinder_von(wurzel).front();
  return wurzel;
}

}  // namespace korvex
