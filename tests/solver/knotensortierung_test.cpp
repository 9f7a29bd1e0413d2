/*
 * Checks the renumbering of nodes before a matrix is factorised: the result as seen in the model,
 * the dissection that finds an order, the estimate of the cost of a factor, and an external
 * program that can supply the order. Model tests create nodes, degrees of freedom and the element
 * graph in this sequence, then renumber. The others work on bare graphs; those for dissection
 * count from 0 without the node itself, those for the factorisation from 1 with it.
 */
#include "solver/knotensortierung.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <filesystem>
#include <fstream>

#include "lauf.h"
#include "mesh/elementgraf.h"
#include "platform/faeden.h"
#include "solver/dissektion.h"
#include "solver/faktorschaetzung.h"
#include "solver/matrixgraf.h"
#include "solver/zerlegung.h"

using namespace korvex;

namespace {

// Two strips of quadrilaterals that do not touch, and between them nodes that belong to nothing.
void zwei_streifen(int laenge, int freie) {
  for (int teil = 0; teil < 2; ++teil) {
    const int erster = knoten_anzahl() + 1;
    for (int i = 0; i <= laenge; ++i) knoten(i, 0, teil), knoten(i, 1, teil);
    for (int i = 0, k = erster; i < laenge; ++i, k += 2) element(104, 1, {k, k + 2, k + 3, k + 1});
    for (int i = 0; teil == 0 && i < freie; ++i) knoten(-1, i, 0);
  }
  // The free nodes follow the first strip of 2 * (laenge + 1) nodes. With a length of 20 they
  // begin at 43 and the second strip at 51, so the renumbering has to move them to the end.
  const int erster_freier = 2 * laenge + 3;
  int naechster = 1;
  for (int k = 1; k <= knoten_anzahl(); ++k) {
    const bool frei = k >= erster_freier && k < erster_freier + freie;
    *knotenfreiheitsgrad(k) = naechster;
    naechster += frei ? 0 : 3;
    knotenphysik_schreiben(k, frei ? 0 : STRUKTURKNOTEN);
  }
  // A node's degrees of freedom run up to the first of the next node, so the last node needs this
  // closing value.
  zusatzknoten_schreiben(-1, naechster);
  elementgraf_erzeugen();
}

int bandbreite() {
  // The nodes have changed places since the graph was built, so it is built again. The last
  // neighbour in a row is taken as the farthest, which relies on rows in ascending order.
  elementgraf_erzeugen();
  const int *zeiger = grafzeiger_lesen(), *feld = graffeld_lesen();
  int breite = 0;
  for (int i = 1; i <= zeiger[0]; ++i) breite = std::max(breite, feld[zeiger[i + 1] - 1] - i);
  return breite;
}

void programm_anlegen(const std::string& inhalt) {
  const std::string eigenes = programmdatei(), ordner = eigenes.substr(0, eigenes.rfind('/')) + "/EXTERN";
  // Clears what an earlier call left behind; with empty contents that is all this does.
  std::filesystem::remove_all(ordner);
  if (inhalt.empty()) return;
  std::filesystem::create_directories(ordner);
  std::ofstream(ordner + "/nummerierung") << "#!/bin/sh\n" << inhalt;
  std::filesystem::permissions(ordner + "/nummerierung", std::filesystem::perms::owner_all);
}

}  // namespace

// Whatever orders them: every node is there once, the free ones last, elements follow their nodes.
TEST(Knotensortierung, OrdnetUmUndMeldet) {
  for (const int sortierung : {1, 2, 3}) {
    const Protokoll protokoll;
    parameter_schreiben(P_KNOTENSORTIERUNG, sortierung);
    zwei_streifen(20, 8);
    std::vector<int> nummern;
    knotennummerierung_optimieren();
    for (int k = 1; k <= knoten_anzahl(); ++k) {
      nummern.push_back(knotennummer_lesen(k));
      // Two strips of 42 nodes make 84 with three degrees of freedom each. Here k is the new place
      // and knotennummer_lesen gives the number the node had before.
      EXPECT_EQ(knotenfreiheitsgradanzahl(k), k <= 84 ? 3 : 0);
    }
    for (int i = 0; i < 8; ++i) EXPECT_EQ(nummern[84 + i], 43 + i);
    std::sort(nummern.begin(), nummern.end());
    for (int i = 0; i < 92; ++i) EXPECT_EQ(nummern[i], i + 1);
    // Entries 1 and 2 are the first two nodes of an element, which were created as k and k + 2.
    // The difference survives only if the elements were renumbered along with the nodes.
    for (int e = 1; e <= element_anzahl(); ++e)
      EXPECT_EQ(knotennummer_lesen(elementknoten_lesen(e)[2]), knotennummer_lesen(elementknoten_lesen(e)[1]) + 2);
    EXPECT_TRUE(sortierung != 1 || bandbreite() <= 4);

    EXPECT_EQ(parameter_lesen(P_WARNUNGEN), 2);
    EXPECT_NE(protokoll.text().find(" Das Modell besteht aus Teilen, die nichts verbindet:\n es sind 2."), std::string::npos);
    EXPECT_NE(protokoll.text().find("\n Die Berechnungsgeometrie besitzt 8 freie Knoten\n"
                                    "       43,       44,       45,       46,       47,       48,       49\n       50\n"),
              std::string::npos);
  }
}

// A box of so many nodes, made of hexahedra with 8 nodes each, or with 27: then the even ones of each axis are corners.
void quader_anfuegen(Nachbarn& graf, int nx, int ny, int nz, bool quadratisch) {
  // Indices continue behind the nodes already there, so a second call adds a body with no link to
  // the first.
  const int erster = graf.knoten();
  const auto reichweite = [&](int x, int n) {
    // A corner reaches across the whole element on either side, a middle node only to its ends.
    // With 27-node elements x = 4 reaches from 2 to 6, x = 3 from 2 to 4.
    const int weite = quadratisch && x % 2 == 0 ? 2 : 1;
    return std::pair{std::max(x - weite, 0), std::min(x + weite, n - 1)};
  };
  for (int i = 0; i < nx * ny * nz; ++i) {
    const auto [x, x_ende] = reichweite(i % nx, nx);
    const auto [y, y_ende] = reichweite(i / nx % ny, ny);
    const auto [z, z_ende] = reichweite(i / nx / ny, nz);
    for (int c = z; c <= z_ende; ++c)
      for (int b = y; b <= y_ende; ++b)
        for (int a = x; a <= x_ende; ++a)
          if (const int k = a + nx * (b + ny * c); k != i) graf.feld.push_back(erster + k);
    graf.zeiger.push_back(static_cast<int>(graf.feld.size()));
  }
}

// Nodes of each part that is left when the last ones of the order are taken away, the largest part first.
std::vector<int> teile_bestimmen(const Nachbarn& graf, const std::vector<int>& folge, int ohne) {
  std::vector<char> offen(graf.knoten());
  for (std::size_t i = 0; i + static_cast<std::size_t>(ohne) < folge.size(); ++i) offen[folge[i]] = 1;
  std::vector<int> teile, stapel;
  for (int start = 0; start < graf.knoten(); ++start) {
    if (!offen[start]) continue;
    teile.push_back(0);
    offen[start] = 0;
    for (stapel = {start}; !stapel.empty(); ++teile.back()) {
      const int k = stapel.back();
      stapel.pop_back();
      for (int e = graf.zeiger[k]; e < graf.zeiger[k + 1]; ++e)
        if (std::exchange(offen[graf.feld[e]], 0)) stapel.push_back(graf.feld[e]);
    }
  }
  std::ranges::sort(teile, std::greater());
  return teile;
}

// The cuts and the order do not depend on the cores, and what comes last parts the rest: one layer of the large body at most,
// and then two halves.
TEST(Knotensortierung, DissektionUnabhaengigVonDenKernen) {
  Nachbarn linear, quadratisch;
  quader_anfuegen(linear, 20, 20, 30, false);
  quader_anfuegen(linear, 10, 10, 10, false);
  quader_anfuegen(quadratisch, 21, 21, 31, true);
  std::vector<char> mitten;
  // A node with at least one odd coordinate is not a corner.
  for (int i = 0; i < quadratisch.knoten(); ++i) mitten.push_back((i % 21 | i / 21 % 21 | i / 441) & 1);
  // Without its 400 last nodes the large linear body should fall into halves of 5800, with the
  // small body as third part. The quadratic one has 13671 nodes, and less 441 that leaves 6615 on
  // each side.
  const struct {
    const Nachbarn& graf;
    std::vector<char> mitten;
    int schicht, teile, hoechstens;
  } faelle[] = {{linear, {}, 400, 3, 8000}, {quadratisch, mitten, 441, 2, 8000}};
  for (const auto& f : faelle) {
    faeden_setzen(1);
    std::vector<int> folge = dissektionsfolge(f.graf, f.mitten);
    faeden_setzen(8);
    EXPECT_EQ(dissektionsfolge(f.graf, f.mitten), folge);
    faeden_setzen(0);
    const std::vector<int> teile = teile_bestimmen(f.graf, folge, f.schicht);
    EXPECT_GE(std::ssize(teile), f.teile);
    EXPECT_LT(teile[0], f.hoechstens);
    std::ranges::sort(folge);
    for (int i = 0; i < f.graf.knoten(); ++i) ASSERT_EQ(folge[i], i);
  }
}

// A body of bricks, told by the places of its nodes on a grid.
struct Koerpergraf {
  // Entry 0 of each list is filler, as nodes count from 1. The graph returned by graf() only
  // points into these vectors, so it must not outlive them or be kept while they grow.
  std::vector<int> zeiger = {0, 1}, feld = {0}, freiheitsgrad = {0, 1};
  Knotengraf graf() const { return {static_cast<int>(zeiger.size()) - 2, zeiger.data(), feld.data(), freiheitsgrad.data()}; }
};

template <class Drinnen>
Koerpergraf koerpergraf(int n, Drinnen drinnen) {
  Koerpergraf g;
  // A border one cell wide holds 0 for no node, so neighbours at -1 and n can be looked up without
  // a range check.
  std::vector<int> nummer((n + 2) * (n + 2) * (n + 2));
  const auto platz = [&](int x, int y, int z) -> int& { return nummer[(x + 1) + (n + 2) * ((y + 1) + (n + 2) * (z + 1))]; };
  const auto fuer_alle = [&](auto tun) {
    for (int z = 0; z < n; ++z)
      for (int y = 0; y < n; ++y)
        for (int x = 0; x < n; ++x)
          if (drinnen(x, y, z)) tun(x, y, z);
  };
  int knoten = 0;
  fuer_alle([&](int x, int y, int z) { platz(x, y, z) = ++knoten; });
  // A second pass is needed because neighbours may lie ahead and must have their numbers already.
  fuer_alle([&](int x, int y, int z) {
    for (int c = z - 1; c <= z + 1; ++c)
      for (int b = y - 1; b <= y + 1; ++b)
        for (int a = x - 1; a <= x + 1; ++a)
          if (const int k = platz(a, b, c)) g.feld.push_back(k);
    g.zeiger.push_back(static_cast<int>(g.feld.size()));
    g.freiheitsgrad.push_back(g.freiheitsgrad.back() + 3);
  });
  return g;
}

double aufwand_mit_bester_folge(const Knotengraf& graf) {
  Nachbarn nachbarn;
  for (int i = 1; i <= graf.knoten; ++i) {
    for (int e = graf.zeiger[i]; e < graf.zeiger[i + 1]; ++e)
      if (graf.feld[e] != i) nachbarn.feld.push_back(graf.feld[e] - 1);
    nachbarn.zeiger.push_back(static_cast<int>(nachbarn.feld.size()));
  }
  std::vector<int> folge = dissektionsfolge(nachbarn);
  // The dissection counts from 0, the factorisation from 1.
  for (int& k : folge) ++k;
  Matrixzerlegung z;
  zerlegung_planen(z, graf, folge);
  return gesamtaufwand(z);
}

// Cuts must cross arms, bars and fins, not follow them: those would be thirty times as dear.
TEST(Knotensortierung, GrobeSchnitteSagenWasDerFaktorKostet) {
  const auto wuerfel = [](int, int, int) { return true; };
  const auto balkenkreuz = [](int x, int y, int z) {
    const auto mitten = [](int a) { return a >= 27 && a < 34; };
    return mitten(x) + mitten(y) + mitten(z) >= 2;
  };
  const auto kuehlrippen = [](int, int y, int z) { return z < 5 || y % 4 < 3; };
  // The cube is the compact case. The cross has three bars 7 wide that meet in the middle, and the
  // fins are 3 thick with gaps of 1 on a base of 5 layers.
  for (const Koerpergraf& g : {koerpergraf(22, wuerfel), koerpergraf(61, balkenkreuz), koerpergraf(32, kuehlrippen)}) {
    const double anteil = faktoraufwand_schaetzen(g.graf()) / aufwand_mit_bester_folge(g.graf());
    EXPECT_GT(anteil, 0.5) << g.graf().knoten;
    EXPECT_LT(anteil, 1.6) << g.graf().knoten;
  }
}

TEST(Knotensortierung, DasProgrammAntwortetInDerselbenDatei) {
  // The script finds 4 nodes and 8 neighbours in the first line, two for each edge of the ring.
  // Its answer counts from 0, so 3 1 0 2 means 4, 2, 1, 3. An answer without the leading -9999,
  // with a node given twice, or a missing file counts as one error and leaves the order as it was.
  struct {
    const char* antwort;
    int fehler;
    std::vector<int> nummern;
  } faelle[] = {
      {"head -1 \"$1\" | grep -qx '4 8' && echo '-9999 3 1 0 2' > \"$1\"", 0, {4, 2, 1, 3}},
      {"echo '0 3 1 0 2' > \"$1\"", 1, {1, 2, 3, 4}},
      {"echo '-9999 3 1 1 2' > \"$1\"", 1, {1, 2, 3, 4}},
      {"rm \"$1\"", 1, {1, 2, 3, 4}},
  };
  for (const auto& fall : faelle) {
    const Protokoll protokoll;
    programm_anlegen(fall.antwort);
    parameter_schreiben(P_KNOTENSORTIERUNG, 3);
    for (int k = 0; k < 4; ++k) knoten(k, 0, 0);
    for (const auto& [a, b] : {std::pair{1, 2}, {2, 3}, {3, 4}, {4, 1}}) element(101, 1, {a, b});
    knotenwerte_anlegen(3);
    elementgraf_erzeugen();
    knotennummerierung_optimieren();
    EXPECT_EQ(fehler_anzahl(), fall.fehler) << fall.antwort;
    for (int k = 1; k <= 4; ++k) EXPECT_EQ(knotennummer_lesen(k), fall.nummern[k - 1]) << fall.antwort;
    // The exchange file must be gone after success and failure alike.
    EXPECT_FALSE(datei_vorhanden("nummerierung.dat"));
  }
  // Takes the program away again, so that other tests run without it.
  programm_anlegen("");
}
