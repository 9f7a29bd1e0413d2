/*
 * Checks what processes exchange when they share one matrix: vector entries from the process that
 * owns them, and the matrix rows a helper needs. The matrices are made before the fork, so every
 * copy starts with the same one, and beschreiben gives them the form the solver expects.
 * Comparisons are exact, as values are only passed on or computed again in the same way.
 */
#include "solver/revier.h"

#include <numeric>

#include "solver/prozessgruppe.h"
#include "solver/pruefmatrix.h"
#include "solver/zeilen.h"

using namespace korvex;

namespace {

// Graph, addresses and values are borrowed from m, which must live longer than the result. The
// other pointers lead into vectors of g itself, so these must keep their buffers.
Gesamtmatrix beschreiben(const Pruefmatrix& m) {
  Gesamtmatrix g;
  g.freiheitsgrad = m.freiheitsgrad;
  g.physik.resize(m.diagonal.size());
  g.fest = m.fest;
  g.diagonal = m.diagonal;
  g.matrix = {{m.knoten(), m.zeiger.data(), m.feld.data(), g.freiheitsgrad.data()},
              m.adresse.data(),
              m.werte.data(),
              g.fest.data(),
              g.diagonal.data()};
  return g;
}

// One part for each area, as long as the others.
Teile gleich_lange(int knoten) {
  Teile t;
  for (int g = 0; g <= gebiete; ++g) t.anfang.push_back(1 + g * (knoten / gebiete)), t.gebiet.push_back(g);
  // The last part takes the remainder if the nodes do not divide evenly.
  t.anfang.back() = knoten + 1;
  return t;
}

}  // namespace

// Every node is linked with one node of every other area: more values between two processes than a pipe can hold.
TEST(Revier, WerteKommenVonIhremBesitzer) {
  constexpr int je_gebiet = 20'000, knoten = gebiete * je_gebiet;
  std::vector<std::pair<int, int>> kanten;
  for (int i = 1; i <= je_gebiet; ++i)
    for (int a = 0; a < gebiete; ++a)
      for (int b = 0; b < a; ++b) kanten.emplace_back(i + a * je_gebiet, i + b * je_gebiet);
  const Pruefmatrix m = pruefmatrix_anlegen(knoten, kanten, {3, 1});
  auf_prozessen(4, [&](int nummer) {
    const auto revier = revier_abstecken(beschreiben(m), gleich_lange(knoten), 4);
    // Every entry of alle is its own index, while v knows only the stretch of this process and has
    // -1 elsewhere. Since each node has neighbours in all areas, every process needs all values,
    // and the whole vector can be compared.
    std::vector<double> v(m.freiheitsgrad.back(), -1), alle(v.size());
    std::iota(alle.begin(), alle.end(), 0.);
    std::copy(alle.begin() + revier->wertgrenze(nummer - 1), alle.begin() + revier->wertgrenze(nummer),
              v.begin() + revier->wertgrenze(nummer - 1));
    parallele_vektor_kommunikation(*revier, v.data());
    EXPECT_TRUE(std::equal(v.begin() + 1, v.end(), alle.begin() + 1));
  });
}

// A helper that gets its rows through the pipe has the same products as process 1, bit by bit.
TEST(Revier, ZeilenDerMatrixKommenAn) {
  Pruefmatrix m = pruefmatrix_anlegen(9, {{1, 2}, {1, 9}, {2, 5}, {3, 4}, {4, 8}, {5, 6}, {6, 9}, {7, 8}, {3, 9}}, {3, 1, 6},
                                      {0, 0, 1, 0, 0, 1, 0, 0, 1, 0});
  // All values differ, so a block that ends up in the wrong place changes the product.
  for (std::size_t i = 1; i < m.werte.size(); ++i) m.werte[i] = 1. / static_cast<double>(i);
  std::vector<double> x(m.freiheitsgrad.back()), y(x.size());
  std::iota(x.begin(), x.end(), 1.);
  matrix_mal_vektor(beschreiben(m).matrix, 1, m.knoten(), 1, x.data(), y.data());
  // Nodes 2, 4, 5 and 9 are the helper's; entry 0 belongs to no node.
  const std::vector<char> eigen = {0, 0, 1, 0, 1, 1, 0, 0, 0, 1};
  auf_prozessen(2, [&](int nummer) {
    Gesamtmatrix g = beschreiben(m);
    if (nummer == 1) return zeilen_senden(2, g.matrix, eigen);
    std::vector<long long> adresse(m.adresse.size());
    // The helper works out the addresses from the graph alone and must arrive at the order in
    // which process 1 sends. One more value is for the unused entry 0.
    std::vector<double> werte(zeilen_adressieren(g.matrix, eigen, adresse.data()) + 1), eigenes(y.size());
    EXPECT_LT(werte.size(), m.werte.size());
    parallel_empfangen(1, werte.data() + 1, static_cast<long long>(8 * (werte.size() - 1)));
    // From here on the product reads the received values with the helper's own addresses, no
    // longer the copy inherited through the fork.
    g.matrix.adresse = adresse.data();
    g.matrix.werte = werte.data();
    for (int i = 1; i <= m.knoten(); ++i)
      if (eigen[i]) matrix_mal_vektor(g.matrix, i, i, 1, x.data(), eigenes.data());
    for (int i = 1; i <= m.knoten(); ++i)
      for (int d = m.freiheitsgrad[i]; d < m.freiheitsgrad[i + 1] && eigen[i]; ++d) EXPECT_EQ(eigenes[d], y[d]) << i;
  });
}
