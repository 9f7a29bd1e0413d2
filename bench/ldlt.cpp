// The direct solver against CHOLMOD on the same matrices: blocks of hexahedra, clamped on one side.
//
//   bench_ldlt [threads] [nx ny nz]
//
// Best of several runs each, in turn, since other work on the machine disturbs both alike. Four right-hand sides at once, as
// the search for modes has them, should hardly take longer than one: the factor is read once for all.
#include <cblas.h>
#include <sys/resource.h>
#include <unistd.h>

#include <algorithm>
#include <cstdio>
#include <cstdlib>

#include "platform/faeden.h"
#include "platform/uhr.h"
#include "solver/zerlegung.h"

#include "../tests/solver/pruefmatrix.h"

#ifdef KORVEX_CHOLMOD
#include <suitesparse/cholmod.h>
#endif

using namespace korvex;

namespace {

constexpr int laeufe = 5;

template <class F>
double sekunden(F f) {
  const double start = uhr_sekunden();
  f();
  return uhr_sekunden() - start;
}

// The times start at 1e9 so that the first measurement replaces them; after that only shorter ones
// do. `werte` is no minimum but is set anew in each run.
struct Messung {
  double planen = 1e9, zerlegen = 1e9, einsetzen = 1e9, vier_einsetzen = 1e9, werte = 0;
};

// One full round: plan, factor, read the pivots, then solve. Each step works on what the one
// before left in `z`. The vectors are one longer than the number of unknowns, which count from 1.
void eigene_messen(const Pruefmatrix& m, Messung& bestes) {
  Matrixzerlegung z;
  std::vector<double> pivots(m.freiheitsgrade() + 1), x;
  bestes.planen = std::min(bestes.planen, sekunden([&] { zerlegung_planen(z, m.graf()); }));
  // Two factorizations on the same plan, the faster one counts; `cholmod_messen` does the same.
  for (int i = 0; i < 2; ++i) bestes.zerlegen = std::min(bestes.zerlegen, sekunden([&] { zerlegen(z, m.sicht(), false); }));
  pivots_lesen(z, pivots.data());
  const auto einsetzen_messen = [&](int anzahl, double& dauer) {
    // Refilled with ones before each solve and outside the clock, so that filling four columns
    // does not count as solving.
    x.assign(static_cast<std::size_t>(anzahl) * m.freiheitsgrade() + 1, 1.);
    dauer = std::min(dauer, sekunden([&] { einsetzen(z, pivots.data(), anzahl, x.data(), m.freiheitsgrade()); }));
  };
  einsetzen_messen(1, bestes.einsetzen);
  einsetzen_messen(4, bestes.vier_einsetzen);
  bestes.werte = static_cast<double>(z.baum.faktorwerte());
}

#ifdef KORVEX_CHOLMOD
// The same matrix, entry by entry, in the same node order.
cholmod_sparse* als_cholmod(Pruefmatrix& m, cholmod_common* c) {
  const std::size_t n = m.freiheitsgrade();
  // Room for every stored value plus one diagonal entry per unknown, an upper bound. The -1
  // declares a symmetric matrix of which the lower triangle is stored.
  cholmod_triplet* t = cholmod_l_allocate_triplet(n, n, m.werte.size() + n, -1, CHOLMOD_REAL, c);
  const auto eintragen = [&](int zeile, int spalte, double w) {
    static_cast<SuiteSparse_long*>(t->i)[t->nnz] = zeile - 1;
    static_cast<SuiteSparse_long*>(t->j)[t->nnz] = spalte - 1;
    static_cast<double*>(t->x)[t->nnz++] = w;
  };
  // Walks the neighbours of node i up to i itself; stopping at the first larger one needs them in
  // ascending order. The diagonal block gives only columns 0 to r, 6 of its 9 values, since the
  // rest follows from symmetry.
  for (int i = 1; i <= m.knoten(); ++i)
    for (int e = m.zeiger[i]; e < m.zeiger[i + 1] && m.feld[e] <= i; ++e)
      for (int r = 0; r < 3; ++r)
        for (int s = 0; s < (m.feld[e] == i ? r + 1 : 3); ++s) {
          const int z = m.freiheitsgrad[i] + r, sp = m.freiheitsgrad[m.feld[e]] + s;
          // A fixed unknown loses its row and column and gets a 1 on the diagonal. The matrix
          // keeps its size that way and does not become singular through an empty row.
          if (!m.fest[z] && !m.fest[sp]) eintragen(z, sp, *wert_lesen(m, i, r, m.feld[e], s));
          if (m.fest[z] && z == sp) eintragen(z, z, 1.);
        }
  cholmod_sparse* a = cholmod_l_triplet_to_sparse(t, t->nnz, c);
  cholmod_l_free_triplet(&t, c);
  return a;
}

// Analyses, factors and solves with a right-hand side of ones, as `eigene_messen` does. The factor
// and both vectors belong to this call and are freed at its end; `a` stays with the caller.
void cholmod_messen(cholmod_sparse* a, cholmod_common* c, Messung& bestes) {
  cholmod_factor* l = nullptr;
  bestes.planen = std::min(bestes.planen, sekunden([&] { l = cholmod_l_analyze(a, c); }));
  for (int i = 0; i < 2; ++i) bestes.zerlegen = std::min(bestes.zerlegen, sekunden([&] { cholmod_l_factorize(a, l, c); }));
  cholmod_dense *b = cholmod_l_ones(a->nrow, 1, CHOLMOD_REAL, c), *x = nullptr;
  bestes.einsetzen = std::min(bestes.einsetzen, sekunden([&] { x = cholmod_l_solve(CHOLMOD_A, l, b, c); }));
  bestes.werte = static_cast<double>(l->xsize);
  cholmod_l_free_dense(&b, c);
  cholmod_l_free_dense(&x, c);
  cholmod_l_free_factor(&l, c);
}
#endif

// A value takes 8 bytes, so the factor 8e-6 turns their number into megabytes: 50 million values
// are 400 MB.
void zeile(const char* name, const Messung& m) {
  std::printf("  %-8s plan %7.3f s   factor %7.3f s   solve %7.3f s   %6.0f MB\n", name, m.planen, m.zerlegen, m.einsetzen,
              m.werte * 8e-6);
}

void vergleichen(int nx, int ny, int nz) {
  Pruefmatrix m = hexaederblock(nx, ny, nz);
  std::printf("%d x %d x %d hexahedra, %d unknowns, %d threads\n", nx, ny, nz, m.freiheitsgrade(), faeden_anzahl());
  Messung eigene;
#ifdef KORVEX_CHOLMOD
  cholmod_common c;
  cholmod_l_start(&c);
  // Supernodal factorization is forced, and the natural ordering is the only one tried. Otherwise
  // CHOLMOD would choose its own ordering and the two solvers would factor differently permuted
  // matrices.
  c.supernodal = CHOLMOD_SUPERNODAL;
  c.nmethods = 1;
  c.method[0].ordering = CHOLMOD_NATURAL;
  c.postorder = true;
  cholmod_sparse* a = als_cholmod(m, &c);
  Messung fremde;
  for (int i = 0; i < laeufe; ++i) {
    eigene_messen(m, eigene);
    // CHOLMOD draws on the threads of the BLAS, so it gets as many as the own solver has.
    // Afterwards the BLAS goes back to one, the setting under which `eigene_messen` runs in the
    // next round.
    openblas_set_num_threads(faeden_anzahl());
    cholmod_messen(a, &c, fremde);
    openblas_set_num_threads(1);
  }
  cholmod_l_free_sparse(&a, &c);
  cholmod_l_finish(&c);
  zeile("KORVEX", eigene);
  zeile("CHOLMOD", fremde);
  std::printf("  ratio    factor %.2f   solve %.2f\n", eigene.zerlegen / fremde.zerlegen, eigene.einsetzen / fremde.einsetzen);
#else
  for (int i = 0; i < laeufe; ++i) eigene_messen(m, eigene);
  zeile("KORVEX", eigene);
#endif
  // Near 4 the columns gain nothing from being solved together; near 1 the extra three cost almost
  // nothing.
  std::printf("  four right-hand sides against one: %.2f\n", eigene.vier_einsetzen / eigene.einsetzen);
}

}  // namespace

int main(int anzahl, char** argumente) {
  // Setting the variables now is too late for libraries already loaded, so the program replaces
  // itself with a fresh copy that inherits them. The copy finds OMP_WAIT_POLICY set and goes on
  // below, which ends the loop. Whoever sets that variable beforehand skips the restart, and the
  // thread limit with it.
  if (!std::getenv("OMP_WAIT_POLICY")) {  // read when the libraries are loaded: threads that spin would stall a shared machine
    setenv("OMP_WAIT_POLICY", "passive", 1);
    setenv("OMP_THREAD_LIMIT", anzahl > 1 ? argumente[1] : "64", 1);
    execv("/proc/self/exe", argumente);
  }
  openblas_set_num_threads(1);
  if (anzahl > 1) faeden_setzen(std::atoi(argumente[1]));
  // The block size counts only when all three edges are given; otherwise both default blocks run.
  if (anzahl > 4) {
    vergleichen(std::atoi(argumente[2]), std::atoi(argumente[3]), std::atoi(argumente[4]));
  } else {
    vergleichen(60, 20, 20);
    vergleichen(40, 40, 40);
  }
  rusage verbrauch;
  getrusage(RUSAGE_SELF, &verbrauch);
  // Linux reports the peak in kilobytes, hence the shift by 10. It covers the whole process, so
  // both blocks and, if built in, CHOLMOD.
  std::printf("peak memory %ld MB\n", verbrauch.ru_maxrss >> 10);
}
