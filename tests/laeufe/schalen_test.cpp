// Whole runs of shells against known solutions.
#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <functional>
#include <numbers>

#include "formats/ergebnisgroessen.h"
#include "laeufe/lauf.h"
#include "laeufe/quader.h"
#include "model/fensterwarnungen.h"

namespace {

using std::numbers::pi;
using Ort = std::array<double, 3>;

// n x m cells of four nodes; node (i, j) has the number 1 + i + j (n + 1), behind `davor`. S6 and S8R get nodes in the middle of
// the edges.
struct Schalennetz {
  // The offset `davor` shifts node and element numbers alike, so two nets can stand in one deck as
  // long as the second starts beyond the last number of the first. With `davor` = 1000 both the
  // first node and the first element are 1001.
  int n, m, davor;
  // Holds corners and middles of edges, sorted by number. After construction the numbers run from
  // davor + 1 without a gap, which lets tests name the whole net by a GENERATE range up to
  // `knoten.size()`.
  std::map<int, Ort> knoten;
  // The finished *NODE and *ELEMENT blocks, ready to be put in front of a deck. The element set is
  // named E in each net, so one section covers two nets that share a deck.
  std::ostringstream text;

  // Takes `ort` as a map from the unit square to space and calls it once per node. Middles of
  // edges go through the same map, so on a curved shape they lie on the curve and not on the chord
  // between their corners.
  Schalennetz(const std::string& typ, int n, int m, const std::function<Ort(double, double)>& ort, int davor = 0)
      : n(n), m(m), davor(davor) {
    // Elements are gathered apart from the nodes, because the middles of edges come into being
    // while the elements are written. The node block has to stand first in the deck, yet is
    // complete only after the last element.
    std::ostringstream elemente;
    // Keyed by position in half cells, so that two elements with a common edge find the same
    // middle node. Without this the net would fall apart along its edges.
    std::map<std::pair<int, int>, int> mitten;
    const auto mitte = [&](int i, int j) {  // in half cells
      // Looking up an unknown place inserts it with 0, which marks it as not yet numbered. The
      // size read below therefore counts the new entry already: with n = m = 2 and no offset there
      // are nine corners, and the first middle becomes 10.
      int& k = mitten[{i, j}];
      if (!k) {
        k = davor + (n + 1) * (m + 1) + static_cast<int>(mitten.size());
        // Half cells divided by twice the number of cells: for n = 4, i = 3 gives 0.375, halfway
        // between the corners at 0.25 and 0.5.
        knoten[k] = ort(i / 2. / n, j / 2. / m);
      }
      return k;
    };
    // The quotients are exactly 0 and 1 at the borders, which is why several tests may pick border
    // nodes by comparing coordinates with ==.
    for (int j = 0; j <= m; ++j)
      for (int i = 0; i <= n; ++i) knoten[nummer(i, j)] = ort(static_cast<double>(i) / n, static_cast<double>(j) / m);
    int element = davor;
    for (int j = 0; j < m; ++j)
      for (int i = 0; i < n; ++i) {
        // The corners run round the cell in the order a, b, c, d, which fixes the side its normal
        // points to. For n = 8 the first cell is 1, 2, 11, 10.
        const int a = nummer(i, j), b = a + 1, c = nummer(i + 1, j + 1), d = c - 1;
        if (typ == "S3") {
          // Both triangles share the diagonal from a to c and go round in the same sense as the
          // four-node cell. Cells give two elements here, so a net has 2 n m triangles, and
          // element ranges in the tests must be doubled for S3 and S6.
          elemente << ++element << ", " << a << ", " << b << ", " << c << "\n";
          elemente << ++element << ", " << a << ", " << c << ", " << d << "\n";
          continue;
        }
        if (typ == "S6") {
          // The middle of the diagonal belongs to both triangles. It sits at odd half cells in
          // both directions, a place that S8R leaves empty.
          const int schraege = mitte(2 * i + 1, 2 * j + 1);
          // Three corners come first, then the middles of the edges a-b, b-c and c-a in that
          // order.
          elemente << ++element << ", " << a << ", " << b << ", " << c << ", " << mitte(2 * i + 1, 2 * j) << ", "
                   << mitte(2 * i + 2, 2 * j + 1) << ", " << schraege << "\n";
          // For the second triangle the diagonal is its first edge, so the shared node moves to
          // the first place among the middles, followed by those of c-d and d-a.
          elemente << ++element << ", " << a << ", " << c << ", " << d << ", " << schraege << ", " << mitte(2 * i + 1, 2 * j + 2)
                   << ", " << mitte(2 * i, 2 * j + 1) << "\n";
          continue;
        }
        elemente << ++element << ", " << a << ", " << b << ", " << c << ", " << d;
        // The pairs are steps in half cells from corner a to the middles of a-b, b-c, c-d and d-a.
        // S4 and S4R pass by here and end with their four corners.
        if (typ == "S8R")
          for (const auto& [x, y] : {std::pair{1, 0}, {2, 1}, {1, 2}, {0, 1}}) elemente << ", " << mitte(2 * i + x, 2 * j + y);
        elemente << "\n";
      }
    // The default of six digits would move nodes of curved or slightly uneven shapes: 96.12345
    // would be written as 96.1235.
    text.precision(9);
    text << "*NODE\n";
    for (const auto& [k, x] : knoten) text << k << ", " << x[0] << ", " << x[1] << ", " << x[2] << "\n";
    text << "*ELEMENT, TYPE=" << typ << ", ELSET=E\n" << elemente.str();
  }
  // Valid for corners only, with i running fastest; middles of edges have no formula and are
  // reached through `knoten`. For n = 8 and no offset, node (8, 8) is 1 + 8 + 72 = 81.
  int nummer(int i, int j) const { return davor + 1 + i + j * (n + 1); }

  // "node, first, last" for every node that `gilt` picks.
  std::string lager(const std::function<bool(const Ort&)>& gilt, std::initializer_list<int> freiheitsgrade) const {
    // Goes through the middles of edges as well as the corners, so an edge of S6 or S8R is held
    // along its whole length. The result has no keyword line, so several calls can be joined under
    // one *BOUNDARY; it is empty if no node matches.
    std::ostringstream zeilen;
    for (const auto& [k, x] : knoten)
      for (const int d : freiheitsgrade)
        if (gilt(x)) zeilen << k << ", " << d << ", " << d << "\n";
    return zeilen.str();
  }

  // A load per area in one direction on four-node cells of equal size.
  std::string flaechenlast(int richtung, double gesamt) const {
    std::ostringstream zeilen;
    for (int j = 0; j <= m; ++j)
      for (int i = 0; i <= n; ++i) {
        // A node gets a quarter of a cell's load from each cell it touches. `i % n` is 0 at both
        // ends, so a border halves the share and a corner halves it twice. On 8 x 8 cells these
        // are 1/64, 1/128 and 1/256, and the sum over the net is 1, so the nodes bear exactly
        // `gesamt`.
        const double anteil = (i % n ? 1 : 0.5) * (j % m ? 1 : 0.5) / n / m;
        zeilen << nummer(i, j) << ", " << richtung << ", " << anteil * gesamt << "\n";
      }
    return zeilen.str();
  }
};

// Ends inside the material M on purpose: a caller can append *EXPANSION or *DENSITY straight after
// it, and the card still belongs to M. What is appended must come before any other material is
// opened.
std::string section(double E, double nu, double dicke) {
  std::ostringstream text;
  text << "*SHELL SECTION, ELSET=E, MATERIAL=M\n" << dicke << "\n*MATERIAL, NAME=M\n*ELASTIC\n" << E << ", " << nu << "\n";
  return text.str();
}

// Both arguments are bare data lines, since the keywords are put in front of them here. The step
// asks for displacements and reactions, which the tests read back as records 231 and 251.
std::string schritt(const std::string& lager, const std::string& lasten) {
  return "*STEP\n*STATIC\n*BOUNDARY\n" + lager + "*CLOAD\n" + lasten + "*NODE FILE\nU, RF\n*END STEP\n";
}

// Planes that lie across an axis, for the supports.
std::function<bool(const Ort&)> bei(std::size_t achse, double wert) {
  // The axis and value are copied into the function, so it can be kept after this call. The
  // tolerance is absolute near zero and grows with the value: 1e-6 at 0, but 2.6e-5 at 25.
  // Coordinates from sines and cosines, such as 10 cos(pi/2), miss zero by rounding and would fail
  // an exact test.
  return [=](const Ort& x) { return std::abs(x[achse] - wert) < 1e-6 * (1 + std::abs(wert)); };
}

}  // namespace

// A quarter of a thin square plate under uniform load: the deflection of its centre times D / q L^4.
TEST(Schalen, PlatteUnterFlaechenlast) {
  // Length and load are 1, so the deflection times D is already the dimensionless factor. The
  // triangles are measured against a slightly lower value than the four-node cells on the same 8 x
  // 8 mesh.
  struct {
    const char* typ;
    bool eingespannt;
    double soll;
  } constexpr faelle[] = {
      {"S4", false, 0.00406}, {"S4R", false, 0.00406}, {"S3", false, 0.00403}, {"S4", true, 0.00126}, {"S4R", true, 0.00126}};
  for (const auto& fall : faelle) {
    // The quarter reaches from the outer edges at 0 to the centre lines at 0.5, so node (8, 8) is
    // the centre of the plate.
    const Schalennetz netz(fall.typ, 8, 8, [](double x, double y) { return Ort{x / 2, y / 2, 0}; });
    // Symmetry at the two centre lines: no way across the plane and no rotation about the axis
    // that lies in it. At x = 0.5 these are 1 and 5, at y = 0.5 they are 2 and 4.
    std::string lager = netz.lager(bei(0, 0.5), {1, 5}) + netz.lager(bei(1, 0.5), {2, 4});
    // A simply supported edge holds the deflection and also the rotation that would tilt the
    // normal along the edge: 4 on the edge that runs along y, 5 on the one along x. Rotation about
    // the edge itself stays free there, which is the whole difference to the clamped case.
    if (fall.eingespannt)
      lager += netz.lager(bei(0, 0), {1, 2, 3, 4, 5, 6}) + netz.lager(bei(1, 0), {1, 2, 3, 4, 5, 6});
    else
      lager += netz.lager(bei(0, 0), {3, 4}) + netz.lager(bei(1, 0), {3, 5});
    Lauf lauf;
    // The total of 0.25 is a unit load per area on the quarter of 0.5 by 0.5.
    ASSERT_EQ(lauf.rechnen(netz.text.str() + section(1e7, 0.3, 0.01) + schritt(lager, netz.flaechenlast(3, 0.25))), 0)
        << lauf.protokoll;
    // Bending stiffness E t^3 / (12 (1 - nu^2)) with t = 0.01 and nu = 0.3: about 0.916.
    const double D = 1e7 * 1e-6 / 12 / 0.91;
    EXPECT_NEAR(lauf.werte(231)[netz.nummer(8, 8)][2] * D, fall.soll, 2e-5) << fall.typ;
    EXPECT_EQ(lauf.anzahl("WARNING"), 0) << lauf.protokoll;
  }
}

// Half of a sheet that leans, flat and with a slight rise. Its plane of symmetry holds the rotation about y, and the one about z
// or not: the normal lies between these two, and what its nodes spin about it changes nothing.
TEST(Schalen, SymmetrieebeneEinesGeneigtenBlechs) {
  // The rise is a twentieth of this thickness, 0.001 on a length of 1. So small a curve must not
  // change how the held rotation is understood.
  constexpr double dicke = 0.02;
  for (const std::string typ : {"S3", "S4", "S4R", "S6", "S8R"})
    for (const double grad : {10., 45., 60.})
      for (const double stich : {0., dicke / 20}) {
        const double c = std::cos(grad * pi / 180), s = std::sin(grad * pi / 180);
        // The sheet is turned about the x axis, so its edge at x = 0 stays in the plane of
        // symmetry whatever the angle, and its normal becomes (0, -s, c).
        const Schalennetz netz(typ, 6, 4, [&](double x, double y) {
          // A parabola with its top at x = 0: it is level there, as the mirrored half demands, and
          // falls to zero at the supported edge.
          const double z = stich * (1 - x * x);
          return Ort{x, c * y - s * z, s * y + c * z};
        });
        double weg[2];
        for (const bool auch_um_z : {false, true}) {
          // With only rotation 5 held, a node on the cut can still turn about z. That turn has the
          // share s along the sheet, where it would break the symmetry, and c about its normal,
          // where it is mere spin. At 45 degrees both shares are equal, so neither reading follows
          // from the angle alone.
          std::string lager = netz.lager(bei(0, 1), {1, 2, 3}) + netz.lager(bei(0, 0), {1, 5});
          if (auch_um_z) lager += netz.lager(bei(0, 0), {6});
          Lauf lauf;
          // Six by four cells are 24 elements, or 48 when they are cut into triangles; the set
          // ALLE has to cover them all for the pressure to be even.
          ASSERT_EQ(lauf.rechnen(netz.text.str() + section(210000, 0.3, dicke) + "*ELSET, ELSET=ALLE, GENERATE\n1, " +
                                 (typ == "S3" || typ == "S6" ? "48" : "24") + "\n*STEP\n*STATIC\n*BOUNDARY\n" + lager +
                                 "*DLOAD\nALLE, P, 0.01\n*NODE FILE\nU\n*END STEP\n"),
                    0)
              << lauf.protokoll;
          const std::vector<double> u = lauf.werte(231)[netz.nummer(0, 2)];
          // The way along the normal of the leaning sheet, u times (0, -s, c). The flag serves as
          // index: 0 without the rotation about z, 1 with it.
          weg[auch_um_z] = c * u[2] - s * u[1];
        }
        EXPECT_NEAR(weg[0], weg[1], 0.03 * std::abs(weg[1])) << typ << ", " << grad << " degrees, rise " << stich;
      }
}

// A strip that bends in its plane, and one that leans and bends across. Nothing resists the spin of their nodes: whether supports
// hold that as well changes neither the ways nor what the supports bear.
TEST(Schalen, EineGehalteneDrehungMehrAendertNichts) {
  struct Halt {
    // Directions held on the edge x = 0 only, and directions held at every node of the net.
    std::vector<int> am_rand, ueberall;
  };
  // The first set of supports in each case is the reference for the others. The flat strip is
  // loaded in its plane. At 40 degrees the load (0, -70, 80) is nearly square to the sheet: along
  // the slope it has -70 cos 40 + 80 sin 40, about -2, against 106 across it.
  const struct {
    double grad;
    Ort last;
    std::vector<Halt> halte;
  } faelle[] = {{0, {30, 100, 0}, {{{1, 2, 3}, {3}}, {{1, 2, 3}, {3, 5}}, {{1, 2, 3}, {3, 4, 5}}, {{1, 2, 3}, {3, 4, 5, 6}}}},
                {1, {0, 0, 100}, {{{1, 2, 3, 4, 5, 6}, {}}, {{1, 2, 3, 4, 5}, {}}}},
                {40, {0, -70, 80}, {{{1, 2, 3, 4, 5, 6}, {}}, {{1, 2, 3, 4, 5}, {}}}}};
  for (const std::string typ : {"S3", "S4", "S4R", "S6", "S8R"})
    for (const auto& f : faelle) {
      const double c = std::cos(f.grad * pi / 180), s = std::sin(f.grad * pi / 180);
      const Schalennetz netz(typ, 6, 2, [&](double x, double y) { return Ort{60 * x, 20 * c * y, 20 * s * y}; });
      // The load acts at the middle of the free end: node (6, 1), which is 14.
      std::string last;
      for (std::size_t i = 0; i < 3; ++i)
        last += std::to_string(netz.nummer(6, 1)) + ", " + std::to_string(i + 1) + ", " + std::to_string(f.last[i]) + "\n";
      std::vector<double> wege, kraefte;
      for (const Halt& h : f.halte) {
        std::string lager;
        // `lager` takes a list that is fixed where it is written, while these directions come from
        // a vector, so they are passed one by one.
        for (const int d : h.am_rand) lager += netz.lager(bei(0, 0), {d});
        for (const int d : h.ueberall) lager += netz.lager([](const Ort&) { return true; }, {d});
        Lauf lauf;
        ASSERT_EQ(lauf.rechnen(netz.text.str() + section(210000, 0.3, 2) + schritt(lager, last)), 0) << lauf.protokoll;
        std::vector<double> w, k;
        // Only the three translations are kept. The rotations may differ between the sets of
        // supports, since a spin that is held in one and free in another shows up there.
        for (const auto& [nummer, u] : lauf.werte(korvex::EB_VERSCHIEBUNG)) w.insert(w.end(), u.begin(), u.begin() + 3);
        const std::map<int, std::vector<double>> reaktionen = lauf.werte(korvex::EB_REAKTIONSKRAFT);
        // Reactions are taken from the three corner nodes of the clamped edge, with every
        // component that the record has.
        for (int j = 0; j <= 2; ++j)
          for (const double r : reaktionen.at(netz.nummer(0, j))) k.push_back(r);
        // Filled by the first set of supports, which is then compared with itself; later sets meet
        // these values.
        if (wege.empty()) wege = w, kraefte = k;
        SCOPED_TRACE(testing::Message() << typ << " " << f.grad << " " << &h - f.halte.data());
        // The tolerance refers to the largest magnitude in the whole list and not to the single
        // value, because many components are close to zero. For values between -5 and 3 it is a
        // fraction of 5.
        const auto vergleichen = [](const std::vector<double>& ist, const std::vector<double>& soll, double grenze) {
          const auto [kleinster, groesster] = std::ranges::minmax(soll);
          for (std::size_t i = 0; i < soll.size(); ++i)
            EXPECT_NEAR(ist[i], soll[i], grenze * std::max(groesster, -kleinster)) << i;
        };
        vergleichen(w, wege, 2e-3);
        // The flat strip is compared by its ways alone; the forces count for the two leaning
        // cases.
        if (f.grad > 0) vergleichen(k, kraefte, 0.01);
      }
    }
}

// One held rotation may be meant for the spin of a sheet or clamp it: where it lies between both, the log tells what it was taken
// for.
TEST(Schalen, EineDrehungAmSchraegenBlechWirdGedeutet) {
  // The held edges run along (c, 0, s), so rotation 6 has the share sin(grad) about the edge and
  // cos(grad) about the normal. At 10 degrees the first is 0.17 and it is spin, at 85 it is 0.996
  // and it clamps. At 45 both are 0.71, and a message is due. Holding no rotation, or 4 and 6
  // together, leaves no doubt.
  const struct {
    double grad;
    std::vector<int> gehalten;
    bool gemeldet;
  } faelle[] = {
      {10, {1, 3, 6}, false}, {45, {1, 3, 6}, true}, {85, {1, 3, 6}, false}, {45, {1, 3}, false}, {45, {1, 3, 4, 6}, false}};
  for (const auto& f : faelle) {
    const double c = std::cos(f.grad * pi / 180), s = std::sin(f.grad * pi / 180);
    const Schalennetz netz("S4", 4, 4, [&](double x, double y) { return Ort{100 * c * x, 100 * y, 100 * s * x}; });
    // The two held edges fix directions 1 and 3 but let the sheet slide along y; one corner stops
    // that.
    std::string lager = std::to_string(netz.nummer(0, 0)) + ", 2, 2\n";
    // The edges are y = 0 and y = 100. Inner rows begin 25 away, so the coarse limits of 1 and 99
    // can't catch them.
    for (const int d : f.gehalten) lager += netz.lager([&](const Ort& p) { return p[1] < 1 || p[1] > 99; }, {d});
    Lauf lauf;
    ASSERT_EQ(
        lauf.rechnen(netz.text.str() + section(210000, 0.3, 2) + schritt(lager, std::to_string(netz.nummer(2, 2)) + ", 3, 1.\n")),
        0)
        << lauf.protokoll;
    // The flag is compared with the number of messages: exactly one or none, so a message repeated
    // for each node would fail as well.
    EXPECT_EQ(lauf.anzahl("spannt ein schraeges Blech ein"), f.gemeldet) << f.grad << lauf.protokoll;
  }
}

// What clamps an edge, also one that may move in the plane of the sheet, does so when the sheet isn't quite flat.
TEST(Schalen, FastEbenIstWieEben) {
  for (const std::string typ : {"S3", "S4", "S6", "S8R"})
    for (const std::initializer_list<int>& rand : {std::initializer_list<int>{1, 2, 3, 4, 5}, {3, 4, 5}}) {
      double eben = 0;
      // Zero has to come first, since that run provides the value the uneven sheets are divided
      // by. The largest unevenness is 0.02 on a thickness of 3.
      for (const double hauch : {0., 1e-5, 0.02}) {
        const Schalennetz netz(typ, 6, 4, [&](double x, double y) {
          return Ort{200 * x, 150 * y, hauch * std::sin(37 * x + 71 * y)};
        });
        Lauf lauf;
        // Node 1 in x and y and node 29 in x hold the sheet in its plane, which the set {3, 4, 5}
        // alone would not do. Node 29 is the other end of the clamped edge, 1 + 4 * 7, and node 21
        // the middle of the free one, 1 + 6 + 2 * 7.
        ASSERT_EQ(lauf.rechnen(netz.text.str() + section(210000, 0.3, 3) +
                               schritt(netz.lager(bei(0, 0), rand) + "1, 1, 2\n29, 1, 1\n", "21, 3, -50.\n")),
                  0)
            << lauf.protokoll;
        const double weg = lauf.werte(231)[21][2];
        if (hauch == 0) eben = weg;
        EXPECT_NEAR(weg / eben, 1, 0.01) << typ << ", " << rand.size() << " held, noise " << hauch;
      }
    }
}

// A leaning sheet is clamped at one corner and rests at another one. Where that is kept from turning as well, the sheet gives way
// less, not more: it doesn't spin about the first.
TEST(Schalen, EinzelnGehalteneEckeHaeltDasBlech) {
  for (const std::string typ : {"S4", "S8R"}) {
    // The sheet leans by 30 degrees about x. Of its corners, node 1 is clamped, node 9 at the
    // other end of the same edge rests in z, and node 45 diagonally opposite bears the load along
    // y.
    const Schalennetz netz(typ, 8, 4, [](double x, double y) {
      return Ort{100 * x, 50 * std::cos(pi / 6) * y, 50 * std::sin(pi / 6) * y};
    });
    std::vector<double> wege;
    // The second support adds rotation 4 to what the first holds. More constraint can only make a
    // linear structure stiffer, so the way under the load has to shrink.
    for (const std::string auflage : {"9, 3, 3\n", "9, 3, 4\n"}) {
      Lauf lauf;
      ASSERT_EQ(lauf.rechnen(netz.text.str() + section(210000, 0.3, 2) + schritt("1, 1, 6\n" + auflage, "45, 2, 10.\n")), 0)
          << lauf.protokoll;
      // The length of the whole displacement, so that it doesn't matter in which direction the
      // loaded corner gives way.
      wege.push_back(std::hypot(lauf.werte(231)[45][0], lauf.werte(231)[45][1], lauf.werte(231)[45][2]));
    }
    EXPECT_LT(wege[1], wege[0]) << typ;
  }
}

// A sheet on edge rests on two single nodes. Their rotations are held as well, but nothing there needs that: it bends as on
// hinges.
TEST(Schalen, EinzelneKnotenSindGelenkeInDerEbene) {
  // The sheet is 200 long and 20 high and is loaded in its own plane. On the lower edge lie nodes
  // 1, 9 and 17 at the start, the middle and the end; node 77 is the middle of the upper edge, 1 +
  // 8 + 4 * 17.
  const Schalennetz netz("S4", 16, 4, [](double x, double y) { return Ort{200 * x, 20 * y, 0}; });
  std::vector<double> wege;
  // Nodes 1 and 17 support it like a beam on a hinge and a roller. The second variant holds their
  // rotations too, among them the one about the normal. Nodes 9 and 77 are kept in z so that the
  // sheet can't tip over sideways.
  for (const std::string lager : {"1, 1, 3\n17, 2, 3\n", "1, 1, 6\n17, 2, 6\n"}) {
    Lauf lauf;
    ASSERT_EQ(lauf.rechnen(netz.text.str() + section(210000, 0.3, 2) + schritt(lager + "9, 3, 3\n77, 3, 3\n", "77, 2, -100.\n")),
              0)
        << lauf.protokoll;
    wege.push_back(lauf.werte(231)[77][1]);
  }
  EXPECT_NEAR(wege[1] / wege[0], 1, 1e-3);
}

// One leg of an angle is clamped at its end, up to the fold. Whether the mesh begins at this leg or at the other doesn't matter.
TEST(Schalen, EinGeklemmterFaltenrandHatKeineReihenfolge) {
  for (const std::string typ : {"S3", "S4"}) {
    std::vector<double> wege;
    for (const bool gewendet : {false, true}) {
      // One parameter runs along the angle: up to 0.5 over the lying leg, from there up the
      // standing one. Reversing it gives the same shape, but numbers it from the other end and
      // turns the normals of the elements over.
      const Schalennetz netz(typ, 6, 8, [&](double x, double y) {
        const double weg = gewendet ? 1 - y : y;
        return Ort{100 * x, 80 * std::min(weg, 0.5), 80 * std::max(weg - 0.5, 0.)};
      });
      // Both numbers mean the same point, the free upper corner at x = 100: 1 + 6 + 8 * 7 = 63 in
      // the one mesh and 1 + 6 in the other. Reading different points would make the comparison
      // below meaningless.
      const int ecke = gewendet ? 7 : 63;  // of the upright leg
      Lauf lauf;
      // The nodes at x = 0 and z = 0 are the end of the lying leg including the fold itself, which
      // also belongs to the standing leg. The exact comparison holds because eighths and their
      // differences from 0.5 have no rounding.
      ASSERT_EQ(lauf.rechnen(netz.text.str() + section(210000, 0.3, 2) +
                             schritt(netz.lager([](const Ort& p) { return p[0] == 0 && p[2] == 0; }, {1, 2, 3, 4, 5, 6}),
                                     std::to_string(ecke) + ", 2, 10.\n")),
                0)
          << lauf.protokoll;
      wege.push_back(lauf.werte(231)[ecke][1]);
    }
    EXPECT_NEAR(wege[1] / wege[0], 1, 0.01) << typ << " " << wege[0];
  }
}

// Half of a sheet, cut in its plane of symmetry, bends as the whole one, whether its spin is held there or not: also where the
// cut runs along the ridge of a roof, or through a second sheet that is glued on a dome.
TEST(Schalen, HalbesBlechWieDasGanze) {
  // Each value is the highest direction held at the cut, and the loop over 1, 5 and 6 below stops
  // at it: none for the whole sheet, 1 and 5 for the half, and 6 as well when the spin is held.
  constexpr int ganz = 0, ohne_spin = 5, mit_spin = 6;
  // Each form is symmetric in its first parameter, which runs from -1 to 1 for the whole sheet and
  // from 0 to 1 for the half. `auflage` adds the second sheet that is glued on.
  const struct {
    std::function<Ort(double, double)> ort;
    bool auflage;
  } formen[] = {{[](double x, double y) {
                   return Ort{60 * x, 50 * y, 30 * y};
                 },
                 false},
                {[](double x, double y) {
                   return Ort{52 * x, 80 * y, -30 * std::abs(x)};
                 },
                 false},
                {[](double x, double y) {
                   return Ort{60 * std::sin(x), 80 * y, 60 * std::cos(x)};
                 },
                 false},
                {[](double x, double y) {
                   return Ort{60 * x, 80 * y, -9 * x * x - 16 * y * y};
                 },
                 true}};
  for (const std::string typ : {"S4", "S4R", "S8R"})
    for (const auto& form : formen) {
      std::map<int, std::vector<double>> soll;
      // The whole sheet has to be first, since it fills `soll` for the two halves that follow.
      for (const int art : {ganz, ohne_spin, mit_spin}) {
        const int links = art == ganz ? 1 : 0;  // so many halves lie there
        // Maps the unit interval of the net to -1..1 for the whole sheet and leaves it as it is
        // for the half. With eight cells against four, the cells of both have the same size and
        // their nodes coincide.
        const auto x_ort = [&](double x) { return (1 + links) * x - links; };
        const Schalennetz blech(typ, 4 + 4 * links, 4, [&](double x, double y) { return form.ort(x_ort(x), y); });
        // Covers the inner half of the width and y from 0.3 to 0.7, lifted by 2, the thickness of
        // the sheets. It is cut at the same place as the lower one, and its numbers start at 1001
        // to keep clear of it.
        const Schalennetz auflage(
            typ, 2 + 2 * links, 2,
            [&](double x, double y) {
              const Ort p = form.ort(x_ort(x) / 2, 0.3 + 0.4 * y);
              return Ort{p[0], p[1], p[2] + 2};
            },
            1000);
        std::ostringstream last;
        // The load acts on the far outer corner and not on the cut, so the half gets it in full.
        // The whole sheet gets its mirror image too, with the sign of the x component reversed.
        last << blech.nummer(blech.n, 4) << ", 1, 30\n" << blech.nummer(blech.n, 4) << ", 3, 100\n";
        if (links) last << blech.nummer(0, 4) << ", 1, -30\n" << blech.nummer(0, 4) << ", 3, 100\n";
        // Nodes at y = 0 are left out, as the clamped edge holds them already.
        const auto am_schnitt = [](const Ort& x) { return std::abs(x[0]) < 1e-6 && x[1] > 0; };
        std::string netz = blech.text.str(), lager = blech.lager([](const Ort&x) { return x[1] == 0; }, {1, 2, 3, 4, 5, 6});
        // The ranges include the middles of edges, because the numbers of a net are contiguous up
        // to `knoten.size()`.
        if (form.auflage)
          netz += auflage.text.str() + "*NSET, NSET=UNTEN, GENERATE\n1, " + std::to_string(blech.knoten.size()) +
                  "\n*NSET, NSET=OBEN, GENERATE\n1001, " + std::to_string(1000 + auflage.knoten.size()) +
                  "\n*CONTACT, NAME=K, FIXED\nOBEN, UNTEN\n";
        for (const int d : {1, 5, 6}) {
          if (d > art) break;
          lager += blech.lager(am_schnitt, {d});
          if (form.auflage) lager += auflage.lager(am_schnitt, {d});
        }
        Lauf lauf;
        ASSERT_EQ(lauf.rechnen(netz + section(210000, 0.3, 2) + schritt(lager, last.str())), 0) << lauf.protokoll;
        std::map<int, std::vector<double>> wege = lauf.werte(korvex::EB_VERSCHIEBUNG);
        // Compares the 25 corners of the half at positive x. In the whole net these begin four
        // columns further, and i and j form the key: 44 is the loaded corner, whose deflection
        // sets the scale for the tolerance of the others.
        for (int j = 0; j <= 4; ++j)
          for (int i = 0; i <= 4; ++i) {
            const std::vector<double>& weg = wege[blech.nummer(i + 4 * links, j)];
            if (art == ganz) soll[10 * i + j] = weg;
            for (std::size_t c = 0; c < 3 && art != ganz; ++c)
              EXPECT_NEAR(weg[c], soll[10 * i + j][c], 2e-3 * std::abs(soll[44][2]))
                  << typ << " " << &form - formen << " " << art << ": " << i << ", " << j;
          }
      }
    }
}

// Half of a sheet with a second one glued on it, whose plane of symmetry lies askew. Equations hold both sheets there, though the
// second one hangs on the first.
TEST(Schalen, GeklebteBlecheInEinerSchraegenSymmetrieebene) {
  for (const std::string typ : {"S3", "S4", "S8R"}) {
    // Set by the first angle, 0, where plain supports can describe the symmetry; the askew
    // positions are measured against it.
    double gerade = 0;
    for (const double grad : {0., 30., 75.}) {
      const double c = std::cos(grad * pi / 180), s = std::sin(grad * pi / 180);
      const auto gedreht = [&](double x, double y, double z) { return Ort{c * x - s * y, s * x + c * y, z}; };
      // The upper sheet follows the lower one at a distance of 2. Its x reaches half as far, so -8
      // (x/2)^2 becomes -2 x^2, and its y in units of 80 is 0.375 (1 + y), whose square gives the
      // factor 0.14.
      const Schalennetz unten(typ, 4, 4, [&](double x, double y) { return gedreht(60 * x, 80 * y, -8 * x * x - 8 * y * y); }),
          oben(
              typ, 2, 2,
              [&](double x, double y) { return gedreht(30 * x, 30 + 30 * y, 2 - 2 * x * x - 8 * 0.14 * (1 + y) * (1 + y)); },
              1000);
      std::ostringstream fest, schnitt;
      for (const Schalennetz* n : {&unten, &oben})
        for (const auto& [k, p] : n->knoten) {
          // Turns the node back into the unrotated position, so the edge and the plane of symmetry
          // can be recognised by plain coordinates.
          const double x = c * p[0] + s * p[1], y = c * p[1] - s * p[0];
          if (std::abs(y) < 1e-6) fest << k << ", 1, 6\n";
          // Skips nodes off the cut, and those of the clamped edge: these have all six directions
          // held and must not get an equation on top.
          if (std::abs(x) > 1e-6 || std::abs(y) < 1e-6) continue;
          // The keyword is repeated for each node because the one before may have ended with an
          // *EQUATION block.
          schnitt << "*BOUNDARY\n" << k << ", 6, 6\n";
          // The normal of the plane is (c, s, 0). No way across it means c u1 + s u2 = 0, and no
          // rotation about the horizontal line in it means -s r4 + c r5 = 0. At 30 degrees the
          // first reads 0.866 u1 + 0.5 u2 = 0. At 0 degrees the factor s vanishes, so the same
          // conditions are written as supports.
          if (grad == 0)
            schnitt << k << ", 1, 1\n" << k << ", 5, 5\n";
          else
            schnitt << "*EQUATION\n2\n"
                    << k << ", 1, " << c << ", " << k << ", 2, " << s << "\n*EQUATION\n2\n"
                    << k << ", 4, " << -s << ", " << k << ", 5, " << c << "\n";
        }
      Lauf lauf;
      ASSERT_EQ(
          lauf.rechnen(unten.text.str() + oben.text.str() + section(210000, 0.3, 2) + "*NSET, NSET=UNTEN, GENERATE\n1, " +
                       std::to_string(unten.knoten.size()) + "\n*NSET, NSET=OBEN, GENERATE\n1001, " +
                       std::to_string(1000 + oben.knoten.size()) + "\n*CONTACT, NAME=K, FIXED\nOBEN, UNTEN\n*STEP\n*STATIC\n" +
                       "*BOUNDARY\n" + fest.str() + schnitt.str() + "*CLOAD\n" + std::to_string(oben.nummer(1, 1)) +
                       ", 3, 100\n*NODE FILE\nU\n*END STEP\n"),
          0)
          << typ << grad << lauf.protokoll;
      // The end of the cut at y = 80, away from the clamped edge. The deflection is along z, the
      // axis of the turning, so it can be compared between angles without converting it.
      const double weg = lauf.werte(korvex::EB_VERSCHIEBUNG)[unten.nummer(0, 4)][2];
      if (grad == 0) gerade = weg;
      EXPECT_NEAR(weg, gerade, 5e-3 * std::abs(gerade)) << typ << grad;
    }
  }
}

// Two sheets that lean, each held at one corner only. That holds the sheet, whatever spins there.
TEST(Schalen, WarmeBlecheAnJeEinerEcke) {
  // The expansion 1e-5 times the 100 degrees that the nodes get.
  constexpr double dehnung = 1e-3;
  for (const std::string typ : {"S3", "S4", "S4R", "S6", "S8R"}) {
    // The two sheets lie apart and have separate number ranges but the same element set, so one
    // section serves both.
    const Schalennetz erstes(typ, 4, 3,
                             [](double x, double y) {
                               return Ort{30 * x, 20 * y, 20 * y};
                             }),
        zweites(
            typ, 3, 3,
            [](double x, double y) {
              return Ort{100 + 20 * x, 30 * y, 10 * x};
            },
            1000);
    std::string warm, lager;
    for (const Schalennetz* n : {&erstes, &zweites}) {
      // Six directions at a single node are just enough against rigid motion, so the sheet is held
      // without being strained.
      lager += std::to_string(n->nummer(0, 0)) + ", 1, 6\n";
      for (const auto& [k, x] : n->knoten) warm += std::to_string(k) + ", 100.\n";
    }
    Lauf lauf;
    // *EXPANSION follows the elastic constants directly and so belongs to material M, which
    // `section` leaves open.
    ASSERT_EQ(lauf.rechnen(erstes.text.str() + zweites.text.str() + section(210000, 0.3, 1) + "*EXPANSION\n1e-5\n" +
                           "*STEP\n*STATIC\n*BOUNDARY\n" + lager + "*TEMPERATURE\n" + warm + "*NODE FILE\nU\n*END STEP\n"),
              0)
        << lauf.protokoll;
    EXPECT_EQ(lauf.anzahl("WARNING"), 1) << lauf.protokoll;  // nothing joins the two
    const std::map<int, std::vector<double>> wege = lauf.werte(korvex::EB_VERSCHIEBUNG);
    // Free growth moves a point by the strain times its distance from the held corner, in each
    // direction. The far corner of the first sheet is (30, 20, 20) away and moves by (0.03, 0.02,
    // 0.02). If a sheet spun about its corner, the error would grow with this distance.
    for (const Schalennetz* n : {&erstes, &zweites})
      for (const auto& [k, x] : n->knoten)
        for (std::size_t c = 0; c < 3; ++c)
          EXPECT_NEAR(wege.at(k)[c], dehnung * (x[c] - n->knoten.at(n->nummer(0, 0))[c]), 1e-5) << typ << " " << k;
  }
}

// Free to grow, a sheet has no stress when it gets warm, though its triangles have bent edges: rolled askew, and flat around a
// hole.
TEST(Schalen, WarmeDreieckeMitGebogenenKanten) {
  // The first form lies on a cylinder of radius 20, with mesh lines that run askew over it. The
  // second is a flat quarter of a ring between the radii 10 and 30.
  const std::function<Ort(double, double)> formen[] = {
      [](double x, double y) {
        return Ort{20 * std::sin(x + 0.3 * y), 20 * y - 5 * x * y, 20 * std::cos(x + 0.3 * y)};
      },
      [](double x, double y) {
        const double r = 10 + 20 * x, winkel = pi / 2 * y;
        return Ort{r * std::cos(winkel), r * std::sin(winkel), 0};
      }};
  for (const auto& ort : formen) {
    const Schalennetz netz("S6", 3, 3, ort);
    std::ostringstream warm;
    // The middles of the edges are warmed too; a triangle with cold middles would have stresses of
    // its own.
    for (const auto& [k, x] : netz.knoten) warm << k << ", 50\n";
    const std::string lager = std::to_string(netz.nummer(0, 0)) + ", 1, 6\n";
    Lauf lauf;
    ASSERT_EQ(lauf.rechnen(netz.text.str() + section(210000, 0.3, 1) + "*EXPANSION\n1.2e-5\n*STATIC\n*BOUNDARY\n" + lager +
                           "*TEMPERATURE\n" + warm.str() + "*NODE FILE\nU, NS\n"),
              0)
        << lauf.protokoll;
    // For comparison: fully hindered in its plane, this warming would cause 210000 * 1.2e-5 * 50 /
    // 0.7 = 180. The bound below is a tiny fraction of that.
    double groesste = 0;
    for (const Lauf::Zeile& knoten : lauf.zeilen(korvex::EB_KNOTENSPANNUNG))
      for (std::size_t i = 0; i < 6; ++i) groesste = std::max(groesste, std::abs(knoten.werte[i]));
    EXPECT_LT(groesste, 0.01);
    // Without any stress record the maximum would stay 0 and the check above would pass with
    // nothing to look at.
    EXPECT_FALSE(lauf.zeilen(korvex::EB_KNOTENSPANNUNG).empty());
  }
}

// Clamped and very thin, under pressure, on a mesh of crooked cells: what is too stiff there hides its stresses.
TEST(Schalen, DuennePlatteAusSchiefenZellen) {
  constexpr int n = 6;
  // The shift is zero on the border, so the supports still find straight edges there. Inside it is
  // at most a quarter of a cell.
  const auto versatz = [](int i, int j) { return i % n && j % n ? 0.25 / n * std::sin(5. * i + 3. * j * j) : 0; };
  const auto schief = [&](double x, double y) {  // corners are moved, the middles of edges lie between them
    // Recovers the place in half cells from the parameters; rounding is needed because a quotient
    // like 4/12 times 12 need not come out whole.
    const int i = static_cast<int>(std::lround(2 * n * x)), j = static_cast<int>(std::lround(2 * n * y));
    // For an even index both halves are equal and the corner gets its own shift. For an odd one
    // the two neighbours are averaged: (3, 2) takes the mean of corners (1, 1) and (2, 1). This
    // keeps the edges of S8R straight with their nodes in the middle.
    const auto mittel = [&](const auto& f) { return (f(i / 2, j / 2) + f((i + 1) / 2, (j + 1) / 2)) / 2; };
    // The indices are swapped for y, so corners move differently in the two directions. Halving
    // reduces the unit square to the quarter of the plate.
    return Ort{(x + mittel(versatz)) / 2, (y + mittel([&](int a, int b) { return versatz(b, a); })) / 2, 0};
  };
  for (const std::string typ : {"S4", "S4R", "S3", "S8R"}) {
    const Schalennetz netz(typ, n, n, schief);
    // The same quarter as in the plate test above: symmetry at 0.5, clamped at 0. The thickness is
    // a thousandth of the side.
    const std::string lager = netz.lager(bei(0, 0.5), {1, 5}) + netz.lager(bei(1, 0.5), {2, 4}) +
                              netz.lager(bei(0, 0), {1, 2, 3, 4, 5, 6}) + netz.lager(bei(1, 0), {1, 2, 3, 4, 5, 6});
    std::ostringstream druck;
    // The pressure is given per element, so triangles need twice as many lines. The negative sign
    // makes it push towards positive z, as the expected signs below show.
    for (int e = 1; e <= n * n * (typ == "S3" ? 2 : 1); ++e) druck << e << ", P, -1.\n";
    Lauf lauf;
    ASSERT_EQ(lauf.rechnen(netz.text.str() + section(1e7, 0.3, 0.001) + "*STEP\n*STATIC\n*BOUNDARY\n" + lager + "*DLOAD\n" +
                           druck.str() + "*NODE FILE\nU, RF\n*END STEP\n"),
              0)
        << lauf.protokoll;
    EXPECT_NEAR(lauf.werte(231)[netz.nummer(n, n)][2] * 1e7 * 1e-9 / 12 / 0.91, 0.00126, 4e-5) << typ;
    // The supports carry the whole pressure: 1 on an area of 0.25. This holds for any mesh, so it
    // checks the load apart from the stiffness.
    EXPECT_NEAR(lauf.summe(251, 2), -0.25, 1e-5) << typ;
  }
}

// On four corners a plate of single integration points has only its stabilisation to keep its shape.
TEST(Schalen, PlatteAufVierEcken) {
  // The deflection of the centre depends on the mesh here, so each one has its own value.
  for (const auto& [n, soll] : {std::pair{4, 0.0218}, {6, 0.0239}}) {
    const Schalennetz netz("S4R", n, n, [](double x, double y) { return Ort{x, y, 0}; });
    std::ostringstream lager;
    for (const int i : {0, n})
      for (const int j : {0, n}) lager << netz.nummer(i, j) << ", 3, 3\n";
    // Node 1 held in x and y and the next corner in y stop the three rigid motions in the plane,
    // without hindering the plate from stretching.
    lager << "1, 1, 2\n" << netz.nummer(n, 0) << ", 2, 2\n";
    Lauf lauf;
    ASSERT_EQ(lauf.rechnen(netz.text.str() + section(1e7, 0.3, 0.01) + schritt(lager.str(), netz.flaechenlast(3, 1))), 0)
        << lauf.protokoll;
    // Needs an even n, so that a node lies at the centre. The factor is 1 / D times the load as in
    // the first plate test, inverted to make the result dimensionless.
    EXPECT_NEAR(lauf.werte(231)[netz.nummer(n / 2, n / 2)][2] * 1e7 * 1e-6 / 12 / 0.91, soll, 2e-4) << n;
  }
}

// The well-known trials of curved and twisted shells.
TEST(Schalen, ZylinderdachUnterEigengewicht) {
  constexpr double halber_winkel = 40 * pi / 180;
  for (const std::string typ : {"S4", "S4R"}) {
    // A quarter of the roof: x runs from the crown to the free edge, y from the end to the middle
    // of the span.
    const Schalennetz netz(typ, 16, 16, [](double x, double y) {
      return Ort{25 * std::sin(x * halber_winkel), 25 * y, 25 * std::cos(x * halber_winkel)};
    });
    // At y = 0 the roof rests on a diaphragm that is stiff in its own plane and lets it move
    // lengthwise. The other two lines are planes of symmetry, at midspan and along the crown.
    const std::string lager =
        netz.lager(bei(1, 0), {1, 3}) + netz.lager(bei(1, 25), {2, 4, 6}) + netz.lager(bei(0, 0), {1, 5, 6});
    // The weight is 90 per area on 25 times the arc 25 * 0.698, so about 39270 in total. The cells
    // are equal in size, which `flaechenlast` relies on.
    const std::string gewicht = netz.flaechenlast(3, -90 * 25 * 25 * halber_winkel);
    Lauf lauf;
    ASSERT_EQ(lauf.rechnen(netz.text.str() + section(4.32e8, 0, 0.25) + schritt(lager, gewicht)), 0) << lauf.protokoll;
    // The middle of the free edge, where the roof sinks furthest in this trial.
    EXPECT_NEAR(lauf.werte(231)[netz.nummer(16, 16)][2], -0.3024, 0.003) << typ;
  }
}

// The second load is ten times the first: the sphere stiffens on the one side and gives way on the other.
TEST(Schalen, HalbkugelMitLoch) {
  for (const std::string typ : {"S4", "S4R", "S3", "S6", "S8R"}) {
    // The eight-node cells get half as many divisions, which gives them as many nodes along an
    // edge as the others.
    const int n = typ == "S8R" ? 8 : 16;
    // A quarter of the hemisphere up to a latitude of 72 degrees, which leaves a hole of 18
    // degrees around the pole.
    const Schalennetz netz(typ, n, n, [](double x, double y) {
      const double a = x * pi / 2, b = y * 72 * pi / 180;
      return Ort{10 * std::cos(b) * std::cos(a), 10 * std::cos(b) * std::sin(a), 10 * std::sin(b)};
    });
    // Node 1 lies at (10, 0, 0) and is pulled outwards along x. The other lies at (0, 10, 0) and
    // is pushed inwards along y. Both are on planes of symmetry.
    const int zug = 1, druck = netz.nummer(n, 0);
    // The two planes of symmetry leave only the rigid motion along z, which the single support at
    // node 1 takes.
    const std::string lager = netz.lager(bei(1, 0), {2, 4, 6}) + netz.lager(bei(0, 0), {1, 5, 6}) + "1, 3, 3\n";
    // An ASSERT leaves only this lambda and not the test, so the checks after the call still run
    // when the calculation has failed. The load is passed as text because it is used with and
    // without a minus sign.
    const auto rechnen = [&](Lauf& lauf, const std::string& parameter, const std::string& last) {
      const std::string lasten = std::to_string(zug) + ", 1, " + last + "\n" + std::to_string(druck) + ", 2, -" + last + "\n";
      ASSERT_EQ(lauf.rechnen(netz.text.str() + section(6.825e7, 0.3, 0.04) + "*STEP\n" + parameter + "*STATIC\n*BOUNDARY\n" +
                             lager + "*CLOAD\n" + lasten + "*NODE FILE\nU\n*END STEP\n"),
                0)
          << lauf.protokoll;
      EXPECT_EQ(lauf.anzahl("WARNING"), 0) << typ << lauf.protokoll;
    };
    Lauf klein, gross;
    // The linear answer to the load 1 is 0.094, so ten times the load would give 0.94 at both
    // points. The nonlinear run ends at 0.855 where it is pulled and 0.955 where it is pushed.
    rechnen(klein, "", "1.");
    EXPECT_NEAR(klein.werte(231)[zug][0], 0.0940, 0.0015) << typ;
    rechnen(gross, "*PARAMETER, ITERATION=12, NONLINEAR STRAIN\n", "10.");
    EXPECT_NEAR(gross.werte(231)[zug][0], 0.855, 0.01) << typ;
    EXPECT_NEAR(gross.werte(231)[druck][1], -0.955, 0.02) << typ;
  }
}

// A beam of length 12 and width 1.1 that is twisted by 90 degrees from its clamped end to its tip.
// Bending and stretching are coupled by the twist, which makes the tip deflection a sensitive
// measure. The two unit loads act along z and y; at the tip the first lies in the plane of the
// strip, the second square to it.
TEST(Schalen, VerdrehterBalken) {
  for (const std::string typ : {"S4", "S4R", "S6", "S8R"})
    for (const auto& [richtung, soll] : {std::pair{3, 0.005424}, {2, 0.001754}}) {
      const Schalennetz netz(typ, 24, 4, [](double x, double y) {
        const double a = x * pi / 2, s = 1.1 * (y - 0.5);
        return Ort{12 * x, s * std::cos(a), s * std::sin(a)};
      });
      std::ostringstream last;
      // The unit load is spread over the five corner nodes of the tip: three times 0.25 and two
      // times 0.125.
      for (int j = 0; j <= 4; ++j) last << netz.nummer(24, j) << ", " << richtung << ", " << (j % 4 ? 0.25 : 0.125) << "\n";
      const std::string lager = netz.lager(bei(0, 0), {1, 2, 3, 4, 5, 6});
      Lauf lauf;
      ASSERT_EQ(lauf.rechnen(netz.text.str() + section(2.9e7, 0.22, 0.32) + schritt(lager, last.str())), 0) << lauf.protokoll;
      EXPECT_NEAR(lauf.werte(231)[netz.nummer(24, 2)][richtung - 1], soll, 0.01 * soll) << typ;
    }
}

// Even pressure inside a quarter of a tube and of a belt of a sphere, whose upper edge follows: the same stress everywhere.
TEST(Schalen, BehaelterUnterDruck) {
  constexpr double R = 100, E = 210000;
  // Exact membrane values for pressure 1 and thickness 1. The tube has the hoop stress R and none
  // along its axis, hence the strains R/E and -0.3 R/E. The sphere has R/2 both ways, hence (1 -
  // 0.3) R/2 / E = 0.35 R/E.
  struct {
    bool kugel;
    double soll, quer, laengs;  // Mises stress, strains across and along z
  } constexpr faelle[] = {{false, R, R / E, -0.3 * R / E}, {true, R / 2, 0.35 * R / E, 0.35 * R / E}};
  for (const auto& fall : faelle)
    for (const std::string typ : {"S4", "S4R", "S6", "S8R"}) {
      const int n = typ == "S6" || typ == "S8R" ? 8 : 16;
      // The belt of the sphere reaches from the equator to 45 degrees; the tube is as high as its
      // radius.
      const Schalennetz netz(typ, n, n, [&](double x, double y) {
        const double a = x * pi / 2, b = fall.kugel ? y * pi / 4 : 0, r = R * std::cos(b);
        return Ort{r * std::cos(a), r * std::sin(a), fall.kugel ? R * std::sin(b) : R * y};
      });
      std::ostringstream lager;
      // Three planes of symmetry, one across each axis.
      lager << netz.lager(bei(0, 0), {1, 5, 6}) << netz.lager(bei(1, 0), {2, 4, 6}) << netz.lager(bei(2, 0), {3, 4, 5});
      // The upper edge is no plane of symmetry, so it is led along the exact solution: each node
      // moves by strain times coordinate, without turning. Its height is read from a node of the
      // net, so the middles of the edges are found too.
      for (const auto& [k, x] : netz.knoten)
        if (bei(2, netz.knoten.at(netz.nummer(0, n))[2])(x))
          lager << k << ", 4, 6\n"
                << k << ", 1, 1, " << fall.quer * x[0] << "\n"
                << k << ", 2, 2, " << fall.quer * x[1] << "\n"
                << k << ", 3, 3, " << fall.laengs * x[2] << "\n";
      Lauf lauf;
      // The sign of P makes the pressure act outwards, so that the vessel grows as the prescribed
      // edge does.
      ASSERT_EQ(lauf.rechnen(netz.text.str() + section(E, 0.3, 1) + "*ELSET, ELSET=ALLE, GENERATE\n1, " +
                             std::to_string(n * n * (typ == "S6" ? 2 : 1)) + "\n*STEP\n*STATIC\n*BOUNDARY\n" + lager.str() +
                             "*DLOAD\nALLE, P, -1.\n*NODE FILE\nU, NS\n*END STEP\n"),
                0)
          << lauf.protokoll;
      // Mises stress of a plane state, from the two normal stresses and the shear at index 3.
      for (const auto& [k, s] : lauf.zeilen(619))
        EXPECT_NEAR(std::sqrt(s[0] * s[0] - s[0] * s[1] + s[1] * s[1] + 3 * s[3] * s[3]), fall.soll, 0.02 * fall.soll)
            << typ << " " << k;
    }
}

// A strip of two metals bends about their common neutral axis, and iterations and time steps beyond the first change nothing.
// It lies obliquely, where the spin about the normal has stiffness in no global direction alone.
TEST(Schalen, GeschichteterKragarmBleibtInRuhe) {
  // Three unit vectors at right angles, each with at most two decimals so that the position is
  // exact by design. The normal has parts along y and z, the length parts along all three axes.
  constexpr Ort laengs = {0.6, 0.64, 0.48}, quer = {-0.8, 0.48, 0.36}, normale = {0, -0.6, 0.8};
  const std::string metalle = "*MATERIAL, NAME=A\n*ELASTIC\n210000., 0.\n*MATERIAL, NAME=B\n*ELASTIC\n70000., 0.\n";
  // Measured from the middle of the layer A, the neutral axis lies 70000 / 280000 = 0.25 towards
  // B, as the middles are 1 apart. The stiffness per width sums t^3/12 and the squared distance
  // for both layers: 30625 + 45208 = 75833.
  const double achse = 70000. / 280000,
               biegung = 210000 * (1. / 12 + achse * achse) + 70000 * (1. / 12 + (1 - achse) * (1 - achse));
  for (const std::string art : {"*SHELL SECTION", "*SHELL GENERAL SECTION"})
    for (const std::string typ : {"S4", "S4R", "S3"}) {
      const Schalennetz netz(typ, 20, 2, [&](double x, double y) {
        Ort ort;
        // The shift by 3 moves the strip off the origin, so nothing can depend on the clamped end
        // being there.
        for (std::size_t d = 0; d < 3; ++d) ort[d] = 3 + 100 * x * laengs[d] + 10 * y * quer[d];
        return ort;
      });
      std::ostringstream lager, lasten;
      for (int j = 0; j <= 2; ++j) {
        lager << netz.nummer(0, j) << ", 1, 6\n";
        // Shares of 0.5, 1 and 0.5 over the width make a force of 2 along the normal.
        for (std::size_t d = 0; d < 3; ++d)
          lasten << netz.nummer(20, j) << ", " << d + 1 << ", " << (j == 1 ? 1 : 0.5) * normale[d] << "\n";
      }
      Lauf lauf;
      // The load has no amplitude and so acts in full from the first of the four increments. With
      // up to five iterations each, a residual that is wrongly built would make the strip creep
      // from one increment to the next.
      ASSERT_EQ(lauf.rechnen(netz.text.str() + art + ", ELSET=E, COMPOSITE\n1., 3, A, 0.\n1., 3, B, 0.\n" + metalle +
                             "*STEP\n*PARAMETER, ITERATION=5\n*STATIC\n0.25, 1.\n*BOUNDARY\n" + lager.str() + "*CLOAD\n" +
                             lasten.str() + "*NODE FILE, FREQUENCY=1\nU, RF\n*END STEP\n"),
                0)
          << lauf.protokoll;
      for (int s = 0; s < 4; ++s) {
        double w = 0;
        for (std::size_t d = 0; d < 3; ++d) w += normale[d] * lauf.werte(231, s)[netz.nummer(20, 1)][d];
        // F L^3 / (3 B b) with F = 2, L = 100, width 10 and the stiffness from above: 0.879, the
        // same in each of the four increments.
        EXPECT_NEAR(w, 2 * 1e6 / (3 * biegung * 10), 0.004) << art << typ << s;
        // The reactions balance the load in each global direction.
        for (std::size_t d = 0; d < 3; ++d) EXPECT_NEAR(lauf.summe(251, d, s), -2 * normale[d], 1e-3) << art << typ << s;
      }
      EXPECT_EQ(lauf.anzahl("WARNING"), 0) << lauf.protokoll;
    }
}

// Fibres, and what conducts along them, lie where the coordinate system of the section says, and a layer turns them further. Or
// the strip is turned below them.
TEST(Schalen, FasernFolgenDemKoordinatensystem) {
  const auto streifen = [](double grad) {
    const double c = std::cos(grad * pi / 180), s = std::sin(grad * pi / 180);
    return Schalennetz("S4", 8, 2, [=](double x, double y) {
      return Ort{100 * c * x - 20 * s * y, 100 * s * x + 20 * c * y, 0};
    });
  };
  // Both strips have the same node numbers. That is why the supports, written from the straight
  // one, can be used for the turned one as well.
  const Schalennetz gerade = streifen(0), gedreht = streifen(-30);
  // The bending case reads the deflection, the heat case the temperature, both at node 20, which
  // is (1, 2). The bending load acts along z, so turning the strip in its plane leaves the load
  // unchanged.
  const struct {
    const char *physik, *material;
    std::string schritt;
    int schluessel;
    std::size_t wert;
  } faelle[] = {{"STRUCTURE", "*ELASTIC, TYPE=LAMINA\n140000., 10000., 0.3, 5000., 5000., 4000.\n",
                 "*STATIC\n*BOUNDARY\n" + gerade.lager(bei(0, 0), {1, 2, 3, 4, 5, 6}) + "*CLOAD\n27, 3, 10.\n*NODE FILE\nU\n",
                 korvex::EB_VERSCHIEBUNG, 2},
                {"TEMPERATURE", "*CONDUCTIVITY, TYPE=ORTHO\n50., 1., 1.\n",
                 "*STATIC\n*TEMPERATURE\n1, 0.\n9, 100.\n*NODE FILE\nNT\n", korvex::EB_TEMPERATUR, 0}};
  // The first four put the fibres at 30 degrees to the strip: by the layer, by the coordinate
  // system, by 50 less 20, and by turning the strip by -30 below fibres that stay along x.
  const struct {
    const Schalennetz& netz;
    const char* section;
  } fassungen[] = {{gerade, "COMPOSITE\n2., 3, M, 30.\n"},
                   {gerade, "MATERIAL=M, ORIENTATION=F30\n2.\n"},
                   {gerade, "COMPOSITE, ORIENTATION=F50\n2., 3, M, -20.\n"},
                   {gedreht, "MATERIAL=M\n2.\n"},
                   {gerade, "MATERIAL=M\n2.\n"}};  // the only one that differs
  for (const auto& fall : faelle) {
    std::vector<double> werte;
    for (const auto& f : fassungen) {
      Lauf lauf;
      ASSERT_EQ(lauf.rechnen(f.netz.text.str() + "*MATERIAL, NAME=M\n" + fall.material +
                             "*ORIENTATION, NAME=F30\n0.8660254, 0.5, 0., -0.5, 0.8660254, 0.\n"
                             "*ORIENTATION, NAME=F50\n0.6427876, 0.7660444, 0., -0.7660444, 0.6427876, 0.\n"
                             "*SHELL SECTION, ELSET=E, " +
                             f.section + "*SECTION PHYSICS, TYPE=" + fall.physik + "\nE\n*STEP\n" + fall.schritt + "*END STEP\n"),
                0)
          << lauf.protokoll;
      EXPECT_EQ(lauf.anzahl("WARNING"), 0) << lauf.protokoll;
      werte.push_back(lauf.werte(fall.schluessel)[20][fall.wert]);
    }
    for (int i = 1; i < 4; ++i) EXPECT_NEAR(werte[i] / werte[0], 1, 1e-4) << fall.physik << i;
    // Shows that the value reacts to the fibre angle at all; otherwise the agreement above would
    // prove nothing.
    EXPECT_GT(std::abs(werte[4] / werte[0] - 1), 0.01) << fall.physik;
  }
}

// A cantilever of length 10 under a load that bends it to two thirds of its length.
TEST(Schalen, GrosseDurchbiegung) {
  // The bending stiffness is 1.2e6 * 0.1^3 / 12 = 100 and the load 4, so F L^2 / EI = 4. For this
  // the elastica gives the ways that are expected at the tip.
  for (const std::string typ : {"S4", "S4R", "S3", "S6", "S8R"}) {
    const Schalennetz netz(typ, 16, 1, [](double x, double y) { return Ort{10 * x, y, 0}; });
    const std::string lager = netz.lager(bei(0, 0), {1, 2, 3, 4, 5, 6});
    Lauf lauf;
    // Nodes 17 and 34 are the two corners of the tip and bear 2 each. The amplitude raises the
    // load evenly over ten increments, as the full load in one go is far from the linear range.
    ASSERT_EQ(lauf.rechnen(netz.text.str() + section(1.2e6, 0, 0.1) + "*AMPLITUDE, NAME=A\n0., 0., 1., 1.\n*STEP\n" +
                           "*PARAMETER, ITERATION=12, NONLINEAR STRAIN\n*STATIC\n0.1, 1.\n*BOUNDARY\n" + lager +
                           "*CLOAD, AMPLITUDE=A\n17, 3, 2.\n34, 3, 2.\n*NODE FILE\nU\n*END STEP\n"),
              0)
        << lauf.protokoll;
    // Index 9 is the last of the ten increments, when the amplitude has reached 1.
    EXPECT_NEAR(lauf.werte(231, 9)[17][2], 6.698, 0.02) << typ;
    EXPECT_NEAR(lauf.werte(231, 9)[17][0], -3.286, 0.02) << typ;
  }
}

// Channels as an automatic mesher lays them, 13 elements around a whole pipe: inner corners lie anywhere within a quarter of a
// cell. Turned without a load they have no stress, and loaded they bend as with an even mesh, the first one.
TEST(Schalen, FreieNetzeDrehenUndBiegenSich) {
  // The channel spans 1.2 pi, or 216 degrees, with 8 cells.
  constexpr int um = 8, laengs = 12;
  const std::string parameter = "*PARAMETER, NONLINEAR STRAIN, ITERATION=40\n*STATIC\n*BOUNDARY\n";
  for (const std::string typ : {"S3", "S4", "S4R"}) {
    double soll = 0;
    for (unsigned netznummer = 0; netznummer < 3; ++netznummer) {
      SCOPED_TRACE(typ + ", mesh " + std::to_string(netznummer));
      // A generator of its own instead of one from the library: the seed is the number of the mesh
      // and unsigned arithmetic wraps round in a defined way, so the meshes are the same in each
      // run.
      unsigned zufall = netznummer;
      const auto versatz = [&] {
        zufall = 1664525 * zufall + 1013904223;
        // The upper 24 bits become a number from 0 to 1, then -0.25 to 0.25. The first mesh stays
        // even.
        return netznummer ? ((zufall >> 8) / 16777216. - 0.5) / 2 : 0;
      };
      const Schalennetz netz(typ, um, laengs, [&](double u, double v) {
        // Only inner corners move. The nodes at both ends stay in place, which the prescribed ways
        // and the support at z = 0 need.
        if (u > 0 && u < 1 && v > 0 && v < 1) u += versatz() / um, v += versatz() / laengs;
        return Ort{20 * std::cos(1.2 * pi * u), 20 * std::sin(1.2 * pi * u), 160 * v};
      });
      const std::string anfang = netz.text.str() + section(210000, 0.3, 1) + parameter;
      std::ostringstream gedreht, last;
      for (int i = 0; i <= um; ++i) {
        const int k = netz.nummer(i, 0);
        // A rigid turn by 0.1 about the x axis: at z = 0 a point moves by (cos - 1) y along y and
        // sin y along z. The one is already taken off in `c`.
        const double winkel = 0.1, y = netz.knoten.at(k)[1], c = std::cos(winkel) - 1, s = std::sin(winkel);
        // The first line holds all six directions at zero, and those after it give 2, 3 and 4 the
        // values of the turn. Only this end is led; the rest of the channel has to follow without
        // strain.
        gedreht << k << ", 1, 6\n"
                << k << ", 2, 2, " << c * y << "\n"
                << k << ", 3, 3, " << s * y << "\n"
                << k << ", 4, 4, " << winkel << "\n";
        last << netz.nummer(i, laengs) << ", 1, 60\n";
      }
      Lauf lauf;
      ASSERT_EQ(lauf.rechnen(anfang + gedreht.str() + "*EL FILE\nS\n"), 0) << lauf.protokoll;
      EXPECT_EQ(lauf.anzahl("WARNING"), 0) << lauf.protokoll;
      // The turn is large enough for a linear strain to see it: 1 - cos 0.1 = 0.005, times 210000,
      // would be a stress of about 1000.
      for (const Lauf::Zeile& element : lauf.zeilen(korvex::EB_ELEMENTSPANNUNG))
        for (const double x : element.werte) ASSERT_NEAR(x, 0, 0.1) << element.nummer;

      ASSERT_EQ(lauf.rechnen(anfang + netz.lager(bei(2, 0), {1, 2, 3, 4, 5, 6}) + "*CLOAD\n" + last.str() + "*NODE FILE\nU\n"), 0)
          << lauf.protokoll;
      EXPECT_EQ(lauf.anzahl("WARNING"), 0) << lauf.protokoll;
      // The middle of the free end, where u = 0.5.
      const double weg = lauf.werte(korvex::EB_VERSCHIEBUNG)[netz.nummer(um / 2, laengs)][0];
      if (!netznummer) soll = weg;
      EXPECT_NEAR(weg, soll, 0.1 * soll);  // S4R is coarse here: 7 %
    }
  }
}

// The same under a pressure that stays square to it. The elastica ends at -1.3499 and 4.6602, and its clamp carries what rests on
// the shadows of the bent strip.
TEST(Schalen, DruckFolgtDerFlaeche) {
  for (const std::string typ : {"S4", "S8R"}) {
    const Schalennetz netz(typ, 16, 1, [](double x, double y) { return Ort{10 * x, y, 0}; });
    Lauf lauf;
    // A pressure of 0.4 on a width of 1 gives the total load 4 again. The negative sign makes it
    // lift the strip. Output comes once, after the fourth increment.
    ASSERT_EQ(lauf.rechnen(netz.text.str() + section(1.2e6, 0, 0.1) + "*AMPLITUDE, NAME=A\n0., 0., 1., 1.\n" +
                           "*ELSET, ELSET=ALLE, GENERATE\n1, 16\n*STEP\n*PARAMETER, ITERATION=20, NONLINEAR STRAIN\n*STATIC\n" +
                           "0.25, 1.\n*BOUNDARY\n" + netz.lager(bei(0, 0), {1, 2, 3, 4, 5, 6}) +
                           "*DLOAD, AMPLITUDE=A\nALLE, P, -0.4\n*NODE FILE, FREQUENCY=4\nU, RF\n*END STEP\n"),
              0)
        << lauf.protokoll;
    EXPECT_NEAR(lauf.werte(231)[17][0], -1.3499, 0.004) << typ;
    EXPECT_NEAR(lauf.werte(231)[17][2], 4.6602, 0.005) << typ;
    // Pressure square to a bent strip pushes along x with its height times 0.4 and along z with
    // its remaining length times 0.4. The reactions are 1.864 and -3.460.
    EXPECT_NEAR(lauf.summe(251, 0), 0.4 * 4.6602, 0.005) << typ;
    EXPECT_NEAR(lauf.summe(251, 2), -0.4 * (10 - 1.3499), 0.005) << typ;
  }
}

// Here the last digit of a displacement makes larger forces than the load: they are no sign of a run that has failed.
TEST(Schalen, SchlankerStreifenEndetImGleichgewichtOderMitFehler) {
  const Schalennetz netz("S4", 40, 2, [](double x, double y) { return Ort{1000 * x, 50 * y, 0}; });
  // Within four iterations the single big step doesn't reach equilibrium and has to end with
  // status 1. Twenty small steps do reach it and must not be turned down for their rounding
  // residue.
  for (const auto& [schritte, im_gleichgewicht] : {std::pair{"*STATIC\n", false}, {"*STATIC\n0.05, 1.\n", true}}) {
    Lauf lauf;
    const int status = lauf.rechnen(netz.text.str() + section(210000, 0.3, 2) + "*AMPLITUDE, NAME=A\n0., 0., 1., 1.\n*STEP\n" +
                                    "*PARAMETER, ITERATION=4, NONLINEAR STRAIN\n" + schritte + "*BOUNDARY\n" +
                                    netz.lager(bei(0, 0), {1, 2, 3, 4, 5, 6}) +
                                    "*CLOAD, AMPLITUDE=A\n41, 3, 10.\n123, 3, 10.\n*NODE FILE\nU\n*END STEP\n");
    EXPECT_EQ(status, im_gleichgewicht ? 0 : 1) << lauf.protokoll;
  }
}

// Couples at its end roll the same cantilever up to half a circle.
TEST(Schalen, StreifenRolltSichEin) {
  for (const std::string typ : {"S4", "S4R", "S3"}) {
    const Schalennetz netz(typ, 16, 1, [](double x, double y) { return Ort{10 * x, y, 0}; });
    // A bending moment M rolls a strip to the angle M L / EI. For half a circle it is pi * 100 /
    // 10 = 31.4, halved for the two corners of the tip. The sign lifts the strip towards positive
    // z.
    const std::string moment = std::to_string(-pi * 1.2e6 * 1e-3 / 12 / 10 / 2);
    Lauf lauf;
    ASSERT_EQ(lauf.rechnen(netz.text.str() + section(1.2e6, 0, 0.1) + "*AMPLITUDE, NAME=A\n0., 0., 1., 1.\n*STEP\n" +
                           "*PARAMETER, ITERATION=15, NONLINEAR STRAIN\n*STATIC\n0.2, 1.\n*BOUNDARY\n" +
                           netz.lager(bei(0, 0), {1, 2, 3, 4, 5, 6}) + "*CLOAD, AMPLITUDE=A\n17, 5, " + moment + "\n34, 5, " +
                           moment + "\n*NODE FILE\nU\n*END STEP\n"),
              0)
        << lauf.protokoll;
    EXPECT_EQ(lauf.anzahl("WARNING"), 0) << typ << lauf.protokoll;
    // After the fifth increment the strip is half a circle of length 10: its tip stands above the
    // clamp, so it has moved by -10, at the height of the diameter 2 * 10 / pi = 6.37.
    EXPECT_NEAR(lauf.werte(231, 4)[17][0], -10, 0.1) << typ;
    EXPECT_NEAR(lauf.werte(231, 4)[17][2], 20 / pi, 0.05) << typ;
  }
}

// The same in two halves, whose meshes don't match and are joined by a tie.
TEST(Schalen, VerbundeneHaelftenBiegenSichWeit) {
  for (const std::string typ : {"S4", "S4R", "S3", "S8R"}) {
    // The left half has one cell over the width and the right one two, so the middle node of the
    // seam at y = 0.5 meets no node on the other side.
    const Schalennetz links(typ, 8, 1,
                            [](double x, double y) {
                              return Ort{5 * x, y, 0};
                            }),
        rechts(
            typ, 8, 2,
            [](double x, double y) {
              return Ort{5 + 5 * x, y, 0};
            },
            1000);
    std::string naht;
    // Picks the nodes of the right half at the seam; x is exactly 5 there because the parameter is
    // 0.
    for (const auto& [k, x] : rechts.knoten)
      if (x[0] == 5) naht += std::to_string(k) + "\n";
    Lauf lauf;
    // The nodes of the right half are tied to the faces of the left elements, whose number doubles
    // for S3. The corners of the tip are now 1009 and 1027, and load and expected ways are those
    // of the undivided strip.
    ASSERT_EQ(
        lauf.rechnen(links.text.str() + rechts.text.str() + section(1.2e6, 0, 0.1) + "*AMPLITUDE, NAME=A\n0., 0., 1., 1.\n" +
                     "*NSET, NSET=NAHT\n" + naht + "*SURFACE, NAME=S, TYPE=NODE\nNAHT\n*ELSET, ELSET=LINKS, GENERATE\n1, " +
                     (typ == "S3" ? "16" : "8") + "\n*SURFACE, NAME=M\nLINKS, S1\n*TIE, NAME=T\nS, M\n*STEP\n" +
                     "*PARAMETER, ITERATION=20, NONLINEAR STRAIN\n*STATIC\n0.1, 1.\n*BOUNDARY\n" +
                     links.lager(bei(0, 0), {1, 2, 3, 4, 5, 6}) +
                     "*CLOAD, AMPLITUDE=A\n1009, 3, 2.\n1027, 3, 2.\n*NODE FILE, FREQUENCY=10\nU\n*END STEP\n"),
        0)
        << lauf.protokoll;
    EXPECT_NEAR(lauf.werte(231)[1009][2], 6.698, 0.03) << typ;
    EXPECT_NEAR(lauf.werte(231)[1009][0], -3.286, 0.03) << typ;
  }
}

// What is glued on a leaf spring turns with it, by 8 degrees: the spring sinks as much for its load as under a small one. The
// sheets lie a hair beside each other.
TEST(Schalen, GeklebtesDrehtSichMit) {
  // Writes the nodes one by one, so it fits a net with an offset as well as one without.
  const auto knotenset = [](const char* name, const Schalennetz& netz) {
    std::string text = std::string("*NSET, NSET=") + name + "\n";
    for (const auto& [k, x] : netz.knoten) text += std::to_string(k) + "\n";
    return text;
  };
  // The doubler lies flat above the spring, about one thickness away; the rib stands upright on it
  // and runs askew to its mesh. Neither shares a node position with the spring.
  const std::function<Ort(double, double)> lamelle =
                                               [](double x, double y) {
                                                 return Ort{22.3 + 40 * x, 3.1 + 12 * y, 1.00004};
                                               },
                                           rippe = [](double x, double y) {
                                             return Ort{96 + 8 * x, 3.07 + 13.86 * x, 8 * y + 0.00004};
                                           };
  for (const std::string typ : {"S3", "S4", "S8R"})
    for (const auto& [name, form] : {std::pair{"doubler", lamelle}, {"rib", rippe}}) {
      const Schalennetz feder(typ, 24, 4,
                              [](double x, double y) {
                                return Ort{120 * x, 20 * y, 0};
                              }),
          teil(typ, 4, 2, form, 2000);
      // Way per load. A part that didn't turn with the spring would resist it, and this would show
      // as a smaller value under the large load.
      std::vector<double> nachgiebigkeit;
      // The small load leaves the spring in its linear range and so provides the reference for the
      // one a hundred times larger.
      for (const double kraft : {0.1, 10.}) {
        Lauf lauf;
        ASSERT_EQ(
            lauf.rechnen(feder.text.str() + teil.text.str() + section(210000, 0.3, 1) + knotenset("FEDER", feder) +
                         knotenset("TEIL", teil) + "*CONTACT, NAME=K, FIXED\nFEDER, TEIL\n" +
                         "*AMPLITUDE, NAME=A\n0., 0., 1., 1.\n*PARAMETER, NONLINEAR STRAIN, ITERATION=30\n" +
                         "*STEP\n*STATIC\n0.25, 1.\n*BOUNDARY\n" + feder.lager(bei(0, 0), {1, 2, 3, 4, 5, 6}) +
                         "*CLOAD, AMPLITUDE=A\n75, 3, " + std::to_string(kraft) + "\n*NODE FILE, FREQUENCY=4\nU\n*END STEP\n"),
            0)
            << lauf.protokoll;
        EXPECT_EQ(lauf.protokoll.find("WARNING"), std::string::npos) << lauf.protokoll;
        nachgiebigkeit.push_back(lauf.werte(231)[75][2] / kraft);
      }
      EXPECT_NEAR(nachgiebigkeit[1] / nachgiebigkeit[0], 1, 0.03) << typ << ", " << name;
    }
}

// A sheet, cut by a plane of symmetry, and a beam stand on a block that turns by 40 degrees: they turn with it, and nothing is
// stressed.
TEST(Schalen, WasAufSolidsStehtDrehtSichMit) {
  constexpr double winkel = 40 * pi / 180;
  // The sheet stands upright at x = 21.3, between the mesh lines of the block, and its lower edge
  // of nodes 1 to 5 lies on the top of the block at z = 0.
  const Schalennetz blech("S4", 4, 3, [](double x, double y) { return Ort{21.3, 17 * x, 15 * y}; });
  const std::map<int, Ort> balken = {{501, {43, 14, 0}}, {502, {43, 14, 10}}, {503, {43, 14, 20}}};
  std::string balkenknoten = "*NODE\n";
  for (const auto& [k, x] : balken)
    balkenknoten += std::to_string(k) + ", " + std::to_string(x[0]) + ", 14, " + std::to_string(x[2]) + "\n";
  for (const char* typ : {"C3D8R", "C3D20"}) {
    // The corner at z = -8 and the height of 8 put the top face at z = 0. Numbers from 1001 on
    // keep it clear of the sheet, the beam and the reference node 900.
    const Quader block{.typ = typ, .teile = {6, 3, 1}, .laenge = {60, 30, 8}, .ecke = {0, 0, -8}, .erster = 1001};
    Lauf lauf;
    // Node 900 leads the end face of the block and turns it about y in five increments; nothing
    // else loads the model. The symmetry set leaves out the nodes at x = 0, since the coupling
    // already governs them.
    ASSERT_EQ(lauf.rechnen(
                  block.netz("BLOCK") + "*SOLID SECTION, ELSET=BLOCK, MATERIAL=M\n" + blech.text.str() + section(210000, 0.3, 2) +
                  balkenknoten + "*ELEMENT, TYPE=B31, ELSET=B\n501, 501, 502\n502, 502, 503\n" +
                  "*BEAM SECTION, ELSET=B, MATERIAL=M, SECTION=CIRC\n2.\n1., 0., 0.\n*NSET, NSET=UNTEN\n" + block.alle() +
                  "*NSET, NSET=SCHNITT\n" + block.knoten([](const Stelle& s) { return s[0] > 0 && s[1] == 0; }) +
                  "*NSET, NSET=OBEN\n1, 2, 3, 4, 5, 501\n*CONTACT, NAME=K, FIXED\nOBEN, UNTEN\n*NODE\n900, 0, 0, 0\n" +
                  "*SURFACE, NAME=STIRN, TYPE=NODE\n" + block.ebene(0, 0) +
                  "*COUPLING, CONSTRAINT NAME=C, REF NODE=900, SURFACE=STIRN\n*KINEMATIC\n1, 6\n*AMPLITUDE, NAME=A\n" +
                  "0., 0., 1., 1.\n*PARAMETER, NONLINEAR STRAIN, ITERATION=30\n*STEP\n*STATIC\n0.2, 1.\n*BOUNDARY\n" +
                  blech.lager(bei(1, 0), {2, 4, 6}) + "SCHNITT, 2, 2\n900, 1, 4\n900, 6, 6\n*BOUNDARY, AMPLITUDE=A\n900, 5, 5, " +
                  std::to_string(winkel) + "\n*NODE FILE, FREQUENCY=5\nU\n*EL FILE, FREQUENCY=5\nS\n*END STEP\n"),
              0)
        << lauf.protokoll;
    EXPECT_EQ(lauf.anzahl("WARNING"), 0) << lauf.protokoll;
    const auto wege = lauf.werte(231);
    for (const auto& knoten : {blech.knoten, balken})
      for (const auto& [k, x] : knoten) {
        // A rigid turn about the y axis: x becomes x cos + z sin and z becomes z cos - x sin. The
        // sheet and the beam have to follow it exactly, not just with their feet.
        EXPECT_NEAR(wege.at(k)[0], (std::cos(winkel) - 1) * x[0] + std::sin(winkel) * x[2], 1e-4) << typ << k;
        EXPECT_NEAR(wege.at(k)[1], 0, 1e-4) << typ << k;
        EXPECT_NEAR(wege.at(k)[2], (std::cos(winkel) - 1) * x[2] - std::sin(winkel) * x[0], 1e-4) << typ << k;
      }
    for (const auto& [element, spannungen] : lauf.werte(599))
      for (std::size_t i = 1; i < 7; ++i) EXPECT_NEAR(spannungen.at(i), 0, 1) << typ << element;
  }
}

// A sheet that lies in a plane of symmetry stands on half of a block. Under a small load NONLINEAR STRAIN changes nothing.
TEST(Schalen, BlechInDerSymmetrieebeneFolgtSeinemBlock) {
  // The sheet stands on the top face of the block at z = 0, in its face y = 0. Both are halves cut
  // by the same plane.
  const Quader block{.typ = "C3D8R", .teile = {8, 4, 2}, .laenge = {100, 50, 10}, .ecke = {0, 0, -10}, .erster = 1001};
  const Schalennetz blech("S4", 6, 4, [](double x, double y) { return Ort{60 * x, 0, 40 * y}; });
  double wege[2] = {};
  for (const bool weit : {false, true}) {
    Lauf lauf;
    // The foot of the sheet is nodes 1 to 7, its upper corners are 29 and 35. At the far end x =
    // 100 the block is held; places are counted in half cells, so 16 is the end of eight cells.
    ASSERT_EQ(lauf.rechnen(
                  block.netz("BLOCK") + "*SOLID SECTION, ELSET=BLOCK, MATERIAL=M\n" + blech.text.str() + section(210000, 0.3, 2) +
                  "*NSET, NSET=UNTEN\n" + block.alle() + "*NSET, NSET=SCHNITT\n" + block.ebene(1, 0) + "*NSET, NSET=ENDE\n" +
                  block.ebene(0, 16) + "*NSET, NSET=OBEN, GENERATE\n1, 7\n*CONTACT, NAME=K, FIXED\nOBEN, UNTEN\n" +
                  (weit ? "*PARAMETER, NONLINEAR STRAIN, ITERATION=40\n" : "") +
                  schritt(blech.lager(bei(1, 0), {2, 4, 6}) + "SCHNITT, 2, 2\nENDE, 1, 3\n", "29, 1, 0.1\n35, 1, 0.1\n")),
              0)
        << lauf.protokoll;
    // The flag serves as index: 0 for the linear run, 1 for the one with NONLINEAR STRAIN.
    wege[weit] = lauf.werte(231)[29][0];
  }
  EXPECT_NEAR(wege[1] / wege[0], 1, 0.01);
}

// A beam on the border of two blocks follows the one, but the other holds it by small ways: that is told.
TEST(Schalen, AufZweiSolidsStehtEsSchief) {
  // The blocks touch at x = 0, and the foot of the beam lies on that border at y = 7. They are not
  // joined to each other but are led together by their outer ends.
  const Quader links{.typ = "C3D8R", .teile = {3, 2, 1}, .laenge = {30, 20, 8}, .ecke = {-30, 0, -8}, .erster = 1001},
      rechts{.typ = "C3D8R", .teile = {3, 2, 1}, .laenge = {30, 20, 8}, .ecke = {0, 0, -8}, .erster = 2001};
  Lauf lauf;
  // The foot is glued twice, first to the left block and then to the right one. Node 900 turns the
  // outer faces of both by 0.3 and 0.6, far enough for the difference between small and large ways
  // to matter.
  ASSERT_EQ(lauf.rechnen(links.netz("L") + rechts.netz("R") + "*SOLID SECTION, ELSET=L, MATERIAL=M\n" +
                         "*SOLID SECTION, ELSET=R, MATERIAL=M\n*MATERIAL, NAME=M\n*ELASTIC\n210000., 0.3\n*NODE\n" +
                         "1, 0, 7, 0\n2, 0, 7, 20\n900, 0, 0, 0\n*ELEMENT, TYPE=B31, ELSET=B\n1, 1, 2\n" +
                         "*BEAM SECTION, ELSET=B, MATERIAL=M, SECTION=CIRC\n2.\n1., 0., 0.\n*NSET, NSET=FUSS\n1\n" +
                         "*NSET, NSET=LINKS\n" + links.alle() + "*NSET, NSET=RECHTS\n" + rechts.alle() +
                         "*CONTACT, NAME=A, FIXED\nFUSS, LINKS\n*CONTACT, NAME=B, FIXED\nFUSS, RECHTS\n" +
                         "*SURFACE, NAME=ENDEN, TYPE=NODE\n" + links.ebene(0, 0) + rechts.ebene(0, 6) +
                         "*COUPLING, CONSTRAINT NAME=C, REF NODE=900, SURFACE=ENDEN\n*KINEMATIC\n1, 6\n*AMPLITUDE, NAME=A\n" +
                         "0., 0., 1., 1.\n*PARAMETER, NONLINEAR STRAIN, ITERATION=30\n*STEP\n*STATIC\n0.2, 1.\n*BOUNDARY\n" +
                         "900, 1, 3\n*BOUNDARY, AMPLITUDE=A\n900, 4, 4, 0.3\n900, 5, 5, 0.6\n*NODE FILE\nU\n*END STEP\n"),
            0)
      << lauf.protokoll;
  EXPECT_EQ(lauf.anzahl(std::string(korvex::naht_neigt_sich_nicht)), 1) << lauf.protokoll;
}

// A fin stands on a plate by its edge, both are whole parts of the joint. Drawn askew, its flat triangles are round by what their
// coordinates are rounded.
TEST(Schalen, StegAufEinerPlatteInJederRichtung) {
  // Each row holds the images of the three axes, again unit vectors at right angles. Thirds can't
  // be written exactly, so in the second position the coordinates in the deck are rounded and flat
  // triangles are no longer quite in a plane.
  const Ort achsen[][3] = {{{1, 0, 0}, {0, 1, 0}, {0, 0, 1}},
                           {{2. / 3, 2. / 3, 1. / 3}, {-2. / 3, 1. / 3, 2. / 3}, {1. / 3, -2. / 3, 2. / 3}},
                           {{0.36, 0.48, -0.8}, {-0.8, 0.6, 0}, {0.48, 0.64, 0.6}}};
  double gerade = 0;
  for (const auto& e : achsen) {
    const auto gedreht = [&e](double x, double y, double z) {
      return Ort{x * e[0][0] + y * e[1][0] + z * e[2][0], x * e[0][1] + y * e[1][1] + z * e[2][1],
                 x * e[0][2] + y * e[1][2] + z * e[2][2]};
    };
    // The fin stands at y = 18, between the mesh lines at 10 and 20, and starts at x = 5, so its
    // nodes don't meet those of the plate.
    const Schalennetz platte("S3", 4, 4, [&](double x, double y) { return gedreht(40 * x, 40 * y, 0); }),
        steg(
            "S3", 5, 3, [&](double x, double y) { return gedreht(5 + 30 * x, 18, 30 * y); }, 1000);
    std::ostringstream lager, last;
    // The plate is clamped at its edges x = 0 and x = 40 in its own axes, and the fin is pushed
    // square to its face at the top edge: six nodes with 10 each.
    for (int j = 0; j <= 4; ++j) lager << platte.nummer(0, j) << ", 1, 6\n" << platte.nummer(4, j) << ", 1, 6\n";
    for (int i = 0; i <= 5; ++i)
      for (std::size_t c = 0; c < 3; ++c) last << steg.nummer(i, 3) << ", " << c + 1 << ", " << 10 * e[1][c] << "\n";
    Lauf lauf;
    ASSERT_EQ(lauf.rechnen(platte.text.str() + steg.text.str() + section(210000, 0.3, 2) +
                           "*NSET, NSET=PLATTE, GENERATE\n1, 25\n*NSET, NSET=STEG, GENERATE\n1001, 1024\n"
                           "*CONTACT, NAME=K, FIXED\nSTEG, PLATTE\n" +
                           schritt(lager.str(), last.str())),
              0)
        << lauf.protokoll;
    const std::vector<double> u = lauf.werte(231)[steg.nummer(2, 3)];
    // The length of the displacement is the same in each position, so no turning back is needed.
    const double weg = std::hypot(u[0], u[1], u[2]);
    if (gerade == 0) gerade = weg;
    EXPECT_NEAR(weg, gerade, 0.02 * gerade);
  }
}

// A block that is glued on a sheet turns with it. In metres no rotation of the joint is too small to count, and in micrometres no
// moment too large.
TEST(Schalen, KlotzAufEinemBlechInJederEinheit) {
  const Ort e[] = {{0.36, 0.48, -0.8}, {-0.8, 0.6, 0}, {0.48, 0.64, 0.6}};
  double in_mm = 0;
  // The factor is the length of a millimetre in the unit of the deck: 1, 0.001 for metres and 1000
  // for micrometres. The first one sets the reference.
  for (const double mm : {1., 1e-3, 1e3}) {
    const auto gedreht = [&](double x, double y, double z) {
      return Ort{mm * (x * e[0][0] + y * e[1][0] + z * e[2][0]), mm * (x * e[0][1] + y * e[1][1] + z * e[2][1]),
                 mm * (x * e[0][2] + y * e[1][2] + z * e[2][2])};
    };
    const Schalennetz blech("S8R", 8, 6, [&](double x, double y) { return gedreht(60 * x, 50 * y, 0); });
    std::ostringstream klotz, lager, last;
    klotz.precision(9);
    klotz << "*NODE\n";
    for (int k = 0; k < 8; ++k) {
      // Gives the corners in the order of a hexahedron: round the lower face at z = 1, then round
      // the upper one at z = 15. The lower face lies on the surface of the sheet, half its
      // thickness of 2 above the middle.
      const Ort x = gedreht(k % 4 == 1 || k % 4 == 2 ? 35 : 20, k % 4 < 2 ? 10 : 22, k < 4 ? 1 : 15);
      klotz << 1001 + k << ", " << x[0] << ", " << x[1] << ", " << x[2] << "\n";
      // The four upper nodes are pushed sideways with 50 and down with 30 each, in the axes of the
      // sheet. Forces keep their numbers in each unit.
      for (std::size_t c = 0; c < 3 && k >= 4; ++c)
        last << 1001 + k << ", " << c + 1 << ", " << 50 * e[1][c] - 30 * e[2][c] << "\n";
    }
    klotz << "*ELEMENT, TYPE=C3D8, ELSET=KLOTZ\n1001, 1001, 1002, 1003, 1004, 1005, 1006, 1007, 1008\n"
             "*SOLID SECTION, ELSET=KLOTZ, MATERIAL=M\n";
    for (int i = 0; i <= 8; ++i) lager << blech.nummer(i, 6) << ", 1, 6\n";
    Lauf lauf;
    // Force per area scales the modulus by 1 / mm^2 and the thickness by mm. With equal forces the
    // strains are then the same and the ways grow with mm, which the division below takes out
    // again.
    ASSERT_EQ(lauf.rechnen(blech.text.str() + section(210000 / (mm * mm), 0.3, 2 * mm) + klotz.str() +
                           "*NSET, NSET=KLOTZ, GENERATE\n1001, 1008\n*NSET, NSET=BLECH, GENERATE\n1, " +
                           std::to_string(blech.knoten.size()) + "\n*CONTACT, NAME=K, FIXED\nKLOTZ, BLECH\n" +
                           schritt(lager.str(), last.str())),
              0)
        << mm << lauf.protokoll;
    const std::vector<double> u = lauf.werte(231)[1007];
    const double weg = std::hypot(u[0], u[1], u[2]) / mm;
    if (mm == 1) in_mm = weg;
    EXPECT_NEAR(weg, in_mm, 1e-4 * in_mm) << mm;
  }
}

// Turned about its short axis in free flight it keeps its length, however often. Steps that are too long end in an error.
TEST(Schalen, FreierStreifenDrehtSich) {
  const Schalennetz netz("S8R", 4, 1, [](double x, double y) { return Ort{100 * x, 10 * y, 0}; });
  // The nodes of each end share the force as 1/6, 4/6 and 1/6, the weights of a quadratic edge.
  // The ends are pushed in opposite directions, so the sum is zero and the strip turns without
  // flying off.
  std::string kraefte;
  for (const auto& [k, x] : netz.knoten)
    if (x[0] == 0 || x[0] == 100)
      kraefte += std::to_string(k) + ", 3, " + std::to_string((x[0] == 0 ? -0.8329 : 0.8329) * (x[1] == 5 ? 4 : 1) / 6) + "\n";
  // The first case has short steps and damping and must succeed. The second has steps twice as
  // long without it and must end with a message and status 1.
  for (const auto& [schritt, gelingt] :
       {std::pair{", NUMERICAL DAMPING=0.55\n*DYNAMIC\n0.0003, 0.12\n", true}, {"\n*DYNAMIC\n0.0006, 0.3\n", false}}) {
    Lauf lauf;
    const int status =
        lauf.rechnen(netz.text.str() + section(210000, 0.3, 2) + "*DENSITY\n7.85e-9\n*AMPLITUDE, NAME=A\n" +
                     "0., 0., 0.0157, 1., 0.0314, 0., 1., 0.\n*STEP\n" + "*PARAMETER, ITERATION=40, NONLINEAR STRAIN" + schritt +
                     "*CLOAD, AMPLITUDE=A\n" + kraefte + "*NODE FILE, FREQUENCY=40\nU\n*END STEP\n");
    EXPECT_EQ(status, gelingt ? 0 : 1) << lauf.protokoll;
    EXPECT_EQ(lauf.anzahl("Es sind kleinere Zeitschritte noetig"), gelingt ? 0 : 1) << lauf.protokoll;
    double hoechste = 0;
    // 400 increments with output at every 40th make ten states. When the run is meant to fail,
    // none is read.
    for (int i = 0; gelingt && i < 10; ++i) {
      const std::vector<double> a = lauf.werte(231, i)[1], b = lauf.werte(231, i)[5];
      // Nodes 1 and 5 are the corners of one long edge, 100 apart at the start. Their present
      // distance shows whether the turning stretches the strip.
      EXPECT_NEAR(std::hypot(100 + b[0] - a[0], b[1] - a[1], b[2] - a[2]), 100, 0.2) << i;
      hoechste = std::max(hoechste, b[2] - a[2]);
    }
    // The ends have to differ by 90 of 100 in height at some time, so the strip stands nearly
    // upright. For the failed run the maximum stays 0 and the bound of -1 lets it pass.
    EXPECT_GT(hoechste, gelingt ? 90 : -1);  // it does turn
  }
}

// One pressure on a strip. Where every second shell is turned over it presses from both sides, unless its sign changes too.
TEST(Schalen, DruckAufGewendetenSchalen) {
  const Schalennetz netz("S4", 10, 1, [](double x, double y) { return Ort{100 * x, 10 * y, 0}; });
  // The cases: all shells alike, every second one turned over, and turned over with the sign of
  // its pressure reversed. Only the middle one really presses from both sides.
  for (const auto& [gewendet, wechselnd, warnungen] : {std::tuple{false, false, 0}, {true, false, 1}, {true, true, 0}}) {
    std::string elemente = "*ELEMENT, TYPE=S4, ELSET=E\n", druck = "*DLOAD\n";
    for (int i = 1; i <= 10; ++i) {
      const bool anders = gewendet && i % 2 == 0;
      // The same four nodes in the opposite sense, which reverses the normal. With 11 nodes in a
      // row, element 1 is 1, 2, 13, 12 and a turned one like 2 reads 2, 13, 14, 3.
      elemente += anders ? korvex::formatiert("%i, %i, %i, %i, %i\n", i, i, i + 11, i + 12, i + 1)
                         : korvex::formatiert("%i, %i, %i, %i, %i\n", i, i, i + 1, i + 12, i + 11);
      druck += std::to_string(i) + (anders && wechselnd ? ", P1, -0.01\n" : ", P1, 0.01\n");
    }
    // The net brings elements of its own, which are cut off here; only its nodes are used with the
    // list built above.
    const std::string knoten = netz.text.str().substr(0, netz.text.str().find("*ELEMENT"));
    Lauf lauf;
    ASSERT_EQ(lauf.rechnen(knoten + elemente + section(210000, 0.3, 2) + "*STEP\n*STATIC\n*BOUNDARY\n" +
                           netz.lager(bei(0, 0), {1, 2, 3, 4, 5, 6}) + druck + "*NODE FILE\nU\n*END STEP\n"),
              0)
        << lauf.protokoll;
    // Ten shells in a row have nine edges between them, and with every second one turned over each
    // of these is a change of direction. They are gathered into one message.
    EXPECT_EQ(lauf.anzahl("Derselbe Druck wirkt auf benachbarte Schalen in entgegengesetzte Richtungen:\n"
                          " zuerst am Element > 1 <, insgesamt an 9 Kanten"),
              warnungen)
        << lauf.protokoll;
    EXPECT_EQ(lauf.anzahl("WARNING"), warnungen) << lauf.protokoll;
  }
}

// Layers count from the bottom of each shell, and their angles from the projection of x: of z in a sheet across x.
TEST(Schalen, SchichtenDieAndersLiegenAlsBeimNachbarn) {
  const std::string gewendet = "stapeln ihre Schichten in entgegengesetzte Richtungen", quer = "liegen quer zueinander";
  const auto flach = [](double x, double y) { return Ort{100 * x, 10 * y, 0}; };
  // Lies flat up to x = 50 and then stands upright, with the fold between the fifth and the sixth
  // element. In the upright part the surface is across x.
  const auto winkelprofil = [](double x, double y) { return Ort{std::min(100 * x, 50.), std::max(0., 100 * x - 50), 100 * y}; };
  const auto rohr = [](double x, double y) { return Ort{50 * std::sin(1.5 * x), 50 * std::cos(1.5 * x), 100 * y}; };
  // Turning a shell over reverses the order of its layers and the sign of their angles. A
  // symmetric stack of metals is unchanged by that, and so is 30 over -30: reversed it is -30 over
  // 30, and with the signs changed 30 over -30 again. A single layer at 30 degrees becomes one at
  // -30.
  const struct {
    const char* fall;
    std::function<Ort(double, double)> form;
    bool wenden;
    const char* schichten;
    std::string meldung;
  } faelle[] = {
      {"steel on aluminium", flach, false, "1., 3, ST, 0.\n1., 3, AL, 0.\n", ""},
      {"some turned over", flach, true, "1., 3, ST, 0.\n1., 3, AL, 0.\n", gewendet},
      {"the same from both sides", flach, true, "1., 3, AL, 0.\n1., 3, ST, 0.\n1., 3, AL, 0.\n", ""},
      {"fibres at 30 degrees, turned over", flach, true, "1., 3, UD, 30.\n", gewendet},
      {"at 30 and -30: the same from both sides", flach, true, "1., 3, UD, 30.\n1., 3, UD, -30.\n", ""},
      {"fibres along an angle profile", winkelprofil, false, "1., 3, UD, 90.\n", quer},
      {"a fabric there", winkelprofil, false, "1., 3, UD, 0.\n1., 3, UD, 90.\n", ""},
      {"a wound pipe", rohr, false, "1., 3, UD, 0.\n1., 3, UD, 60.\n", ""},
  };
  for (const auto& f : faelle) {
    const Schalennetz netz("S4", 10, 1, f.form);
    std::string deck = netz.text.str();
    // Turns over elements 2, 5 and 8, so that each has unturned neighbours.
    for (int i = 2; f.wenden && i <= 10; i += 3) {
      // The line break in front is part of the pattern, so that the line is matched from its first
      // number on. The text has to match what the net writes, since a pattern that isn't found
      // makes `replace` throw.
      const std::string alt = korvex::formatiert("\n%i, %i, %i, %i, %i\n", i, i, i + 1, i + 12, i + 11);
      deck.replace(deck.find(alt), alt.size(), korvex::formatiert("\n%i, %i, %i, %i, %i\n", i, i, i + 11, i + 12, i + 1));
    }
    Lauf lauf;
    ASSERT_EQ(lauf.rechnen(deck +
                           "*MATERIAL, NAME=ST\n*ELASTIC\n210000., 0.3\n*MATERIAL, NAME=AL\n*ELASTIC\n70000., 0.3\n"
                           "*MATERIAL, NAME=UD\n*ELASTIC, TYPE=LAMINA\n130000., 10000., 0.3, 5000., 5000., 4000.\n"
                           "*SHELL SECTION, ELSET=E, COMPOSITE\n" +
                           f.schichten + "*STEP\n*STATIC\n*BOUNDARY\n" +
                           netz.lager([](const Ort& x) { return x[0] == 0; }, {1, 2, 3, 4, 5, 6}) +
                           "*CLOAD\n11, 2, 1.\n*NODE FILE\nU\n*END STEP\n"),
              0)
        << f.fall << lauf.protokoll;
    EXPECT_EQ(lauf.anzahl("WARNING"), !f.meldung.empty()) << f.fall << lauf.protokoll;
    // If a message is expected it has to occur exactly once; together with the line above it is
    // then the only warning.
    EXPECT_TRUE(f.meldung.empty() || lauf.anzahl(f.meldung) == 1) << f.fall << lauf.protokoll;
  }
}

// Their nodes 1 to 4 and 5 to 8 are the faces of the sheet. A strip that was extruded along its length has them across.
TEST(Schalen, InternalShellQuerZumBlech) {
  // In the first case the cells are stacked along z, the length of the strip, so their first and
  // last four nodes lie across it. In the other two they are stacked along the thickness or the
  // short side, and no message may come.
  for (const auto& [teile, laenge, warnungen] : {std::tuple{std::array{4, 1, 10}, std::array{10., 1., 100.}, 1},
                                                 {{10, 4, 1}, {100., 10., 1.}, 0},
                                                 {{10, 1, 2}, {100., 4., 10.}, 0}}) {
    const Quader streifen{.typ = "C3D8", .teile = teile, .laenge = laenge};
    // The length is x or z, whichever has more cells. Ten cells are 20 half cells, hence the 20
    // for the far end.
    const int laengs = teile[0] < teile[2] ? 2 : 0;
    Lauf lauf;
    ASSERT_EQ(lauf.rechnen(streifen.netz("E") + "*NSET, NSET=FEST\n" + streifen.ebene(laengs, 0) + "*NSET, NSET=ENDE\n" +
                           streifen.ebene(laengs, 20) +
                           "*MATERIAL, NAME=M\n*ELASTIC\n210000., 0.3\n*SOLID SECTION, ELSET=E, MATERIAL=M, INTERNAL SHELL\n"
                           "*STEP\n*STATIC\n*BOUNDARY\nFEST, 1, 3\n*CLOAD\nENDE, 2, 0.1\n*NODE FILE\nU\n*END STEP\n"),
              0)
        << lauf.protokoll;
    EXPECT_EQ(lauf.anzahl("stehen wohl quer zum Blech"), warnungen) << lauf.protokoll;
    EXPECT_EQ(lauf.anzahl("WARNING"), warnungen) << lauf.protokoll;
  }
}

// Half of a clamped strip that lies askew: equations hold it in its plane of symmetry, along the sheet and not across it.
TEST(Schalen, InternalShellInEinerSchraegenSymmetrieebene) {
  for (const double neigung : {0., 45., 80.})
    for (const double grad : {10., 45., 80.}) {
      const double c = std::cos(grad * pi / 180), s = std::sin(grad * pi / 180), cn = std::cos(neigung * pi / 180),
                   sn = std::sin(neigung * pi / 180);
      // First tilts the strip about its length by `neigung`, then turns it about z by `grad`.
      const auto gedreht = [&](double x, double y, double z) {
        return Ort{c * x - s * (cn * y - sn * z), s * x + c * (cn * y - sn * z), sn * y + cn * z};
      };
      // The direction along the strip is the normal of the plane of symmetry, and the one through
      // its thickness is that of the load. As z is the last axis of turning, `laengs` is (cos,
      // sin, 0).
      const Ort laengs = gedreht(1, 0, 0), quer = gedreht(0, 0, 1);
      double weg[2];
      for (const bool halb : {false, true}) {
        // Places count half cells, so the whole strip is 24 * 2.5 = 60 long, 10 wide and 1 thick.
        // The half ends at place 12, where the whole one has its middle.
        const Quader q{.typ = "C3D8R", .teile = {halb ? 6 : 12, 2, 1}, .form = [&](const Stelle& p) {
                         return gedreht(2.5 * p[0], 2.5 * p[1], 0.5 * p[2]);
                       }};
        std::ostringstream deck;
        deck << q.netz("E") << "*NSET, NSET=FEST\n"
             << q.ebene(0, 0) << (halb ? "" : q.ebene(0, 24)) << "*NSET, NSET=MITTE\n"
             << q.ebene(0, 12)
             << "*MATERIAL, NAME=M\n*ELASTIC\n210000., 0.3\n*SOLID SECTION, ELSET=E, MATERIAL=M, INTERNAL SHELL\n*STEP\n*STATIC\n"
                "*BOUNDARY\nFEST, 1, 3\n";
        // The half is held on both faces at its three rows of corners, hence the even places. The
        // equation says that the way along `laengs` is zero. As its z part vanishes here it has
        // two terms, at 10 degrees 0.985 u1 + 0.174 u2 = 0. The across direction is left free.
        for (int j = 0; halb && j <= 4; j += 2)
          for (const int k : {0, 2}) {
            deck << "*EQUATION\n" << (std::abs(laengs[2]) > 1e-9 ? 3 : 2) << "\n";
            for (std::size_t i = 0; i < 3; ++i)
              if (std::abs(laengs[i]) > 1e-9)
                deck << (i ? ", " : "") << q.nummer({12, j, k}) << ", " << i + 1 << ", " << laengs[i];
            deck << "\n";
          }
        deck << "*CLOAD\n";
        // The load acts on the cut itself, so the half bears half of it.
        for (std::size_t i = 0; i < 3; ++i) deck << "MITTE, " << i + 1 << ", " << (halb ? 5 : 10) * quer[i] << "\n";
        Lauf lauf;
        ASSERT_EQ(lauf.rechnen(deck.str() + "*NODE FILE\nU\n*END STEP\n"), 0) << grad << " " << neigung << lauf.protokoll;
        const std::vector<double> u = lauf.werte(korvex::EB_VERSCHIEBUNG)[q.nummer({12, 2, 0})];
        // The way along the thickness, which is the deflection of the strip in its own axes.
        weg[halb] = u[0] * quer[0] + u[1] * quer[1] + u[2] * quer[2];
      }
      EXPECT_NEAR(weg[1], weg[0], 2e-3 * std::abs(weg[0])) << grad << " " << neigung;
    }
}

// Both faces rest at the ends of a board. One that falls by a hair from them must not be clamped there, nor pressed out.
TEST(Schalen, InternalShellAufgelegtMitGefaelle) {
  constexpr double laenge = 200, dicke = 4;
  // Returns the way of the middle node on the lower face. It returns a value, so it can't use
  // ASSERT and reports a failed run by EXPECT.
  const auto rechnen = [](double gefaelle, const std::string& lager, Lauf& lauf) {
    // The board is 200 long, 40 wide and 4 thick, and is tilted by a small angle for which the
    // sine is the slope itself.
    const Quader q{.typ = "C3D8", .teile = {8, 2, 1}, .form = [=](const Stelle& s) {
                     const double x = laenge * s[0] / 16, z = dicke * s[2] / 2;
                     return Ort{x - gefaelle * z, 10. * s[1], z + gefaelle * x};
                   }};
    std::string halt, last;
    // Two nodes at midspan hold the board in its plane: one in x and y, the other in x. They don't
    // touch the deflection.
    for (const int y : {0, 4}) halt += std::to_string(q.nummer({8, y, 0})) + (y ? ", 1, 1\n" : ", 1, 2\n");
    for (const int y : {0, 2, 4}) last += std::to_string(q.nummer({8, y, 2})) + ", 3, -30.\n";
    EXPECT_EQ(
        lauf.rechnen(q.netz("E") + "*NSET, NSET=ENDEN\n" + q.ebene(0, 0) + q.ebene(0, 16) + "*NSET, NSET=UNTEN\n" +
                     q.ebene(2, 0) + "*NSET, NSET=OBEN\n" + q.ebene(2, 2) +
                     "*MATERIAL, NAME=M\n*ELASTIC\n210000., 0.3\n*SOLID SECTION, ELSET=E, MATERIAL=M, INTERNAL SHELL\n*STEP\n" +
                     "*STATIC\n*BOUNDARY\n" + halt + lager + (lager[0] == 'E' ? "*CLOAD\n" + last : "") +
                     "*NODE FILE\nU, RF\n*END STEP\n"),
        0)
        << gefaelle << lauf.protokoll;
    return lauf.werte(korvex::EB_VERSCHIEBUNG).at(q.nummer({8, 2, 0}));
  };
  Lauf eben, schief, gepresst;
  const double weg = rechnen(0, "ENDEN, 3, 3\n", eben)[2];
  // A beam on two supports, F L^3 / (48 E I), with F = 90, L = 200 and I = 40 * 4^3 / 12 = 213:
  // about -0.335. If its ends were clamped it would sink by a quarter of that. The tolerance
  // carries a minus sign because the way is negative.
  EXPECT_NEAR(weg, -90 * laenge * laenge * laenge / (48 * 210000 * 40 * dicke * dicke * dicke / 12), -0.03 * weg);
  EXPECT_NEAR(rechnen(0.01, "ENDEN, 3, 3\n", schief)[2], weg, -0.1 * weg);

  // The lower face is held and the upper one pressed down by 0.01 on a thickness of 4. A tiny
  // slope must not turn this into a push along the board, so the sideways way has to stay below
  // what is pressed in.
  const std::vector<double> u = rechnen(1e-5, "UNTEN, 3, 3\nOBEN, 3, 3, -0.01\n", gepresst);
  EXPECT_LT(std::hypot(u[0], u[1]), 0.01);
}

// A clamped plate of one layer of hexahedra, computed as a shell, beside the same of shells.
TEST(Schalen, InternalShellRechnetWieEineSchale) {
  constexpr int oben = 100;  // from a node of the bottom face to that above it
  const Schalennetz schale("S4", 6, 6, [](double x, double y) { return Ort{100 * x, 100 * y, 0}; });
  // True at 0 and at 100, where the distance from the middle is exactly 50.
  const auto rand = [](const Ort& x) { return std::abs(x[0] - 50) == 50 || std::abs(x[1] - 50) == 50; };
  // Ends with *BOUNDARY, so the supports of either model can be appended directly.
  const std::string material = "*MATERIAL, NAME=M\n*ELASTIC\n210000., 0.3\n*STEP\n*PARAMETER, ITERATION=3\n*STATIC\n*BOUNDARY\n";
  const std::string ende = "*NODE FILE\nU, NS\n*END STEP\n";
  const int mitte = schale.nummer(3, 3);
  Lauf eben;
  ASSERT_EQ(eben.rechnen(schale.text.str() + "*SHELL SECTION, ELSET=E, MATERIAL=M\n1.\n" + material +
                         schale.lager(rand, {1, 2, 3, 4, 5, 6}) + "*CLOAD\n" + std::to_string(mitte) + ", 3, 100.\n" + ende),
            0)
      << eben.protokoll;

  // Builds the hexahedra from the net of shells: each node is doubled to z = -0.5 and 0.5, which
  // gives the thickness 1 of the shells. The net has 49 nodes, so the upper numbers from 101 on
  // don't collide with it.
  std::ostringstream knoten, elemente, lager, lasten;
  for (const auto& [k, x] : schale.knoten)
    for (const int seite : {0, 1}) {
      knoten << k + oben * seite << ", " << x[0] << ", " << x[1] << ", " << seite - 0.5 << "\n";
      // The solid has no rotations to hold. Fixing the ways of both faces at the rim does the
      // same, as the line between them can't tilt.
      if (rand(x)) lager << k + oben * seite << ", 1, 3\n";
      if (k == mitte) lasten << k + oben * seite << ", 3, 50.\n";
    }
  for (int j = 0, e = 0; j < 6; ++j)
    for (int i = 0; i < 6; ++i) {
      elemente << ++e;
      // Here the loop variable is the offset itself, 0 or 100, and not the flag used for the
      // nodes: four corners of the lower face, then the same four above them.
      for (const int seite : {0, oben})
        for (const auto& [x, y] : {std::pair{0, 0}, {1, 0}, {1, 1}, {0, 1}})
          elemente << ", " << schale.nummer(i + x, j + y) + seite;
      elemente << "\n";
    }
  for (const std::string typ : {"C3D8", "C3D8R"}) {
    Lauf solid;
    ASSERT_EQ(solid.rechnen("*NODE\n" + knoten.str() + "*ELEMENT, TYPE=" + typ + ", ELSET=E\n" + elemente.str() +
                            "*SOLID SECTION, ELSET=E, MATERIAL=M, INTERNAL SHELL\n" + material + lager.str() + "*CLOAD\n" +
                            lasten.str() + ende),
              0)
        << solid.protokoll;
    const double w = eben.werte(231)[mitte][2];
    // With C3D8 the result has to agree with the S4 plate almost to the digit, with C3D8R only to
    // one percent.
    EXPECT_NEAR(solid.werte(231)[mitte][2], w, (typ == "C3D8" ? 1e-5 : 0.01) * w) << typ;
    for (const int seite : {0, 1}) {
      // The run of shells has one set of nodal stresses per face, picked by the second argument.
      // The solid has both in one set, under the lower and the upper numbers.
      const auto soll = eben.werte(619, seite)[mitte], ist = solid.werte(619)[mitte + oben * seite];
      for (std::size_t i = 0; i < 6; ++i)
        EXPECT_NEAR(ist[i], soll[i], (typ == "C3D8" ? 1e-4 : 0.05) * std::abs(soll[0])) << typ << seite << i;
    }
  }
}

// A clamped board of wood, loaded and warm, bends and grows the same whichever axis of its material stands on it.
TEST(Schalen, InternalShellStehtInJederRichtung) {
  // Indices mean the axes of the board: 0 its length, 1 its width, 2 its thickness. G is indexed
  // by the axis square to the plane of shear, so 50 is the soft shear between width and thickness.
  constexpr double E[] = {11000, 500, 900}, nu[3][3] = {{0, 0.4, 0.35}, {0, 0, 0.25}}, G[] = {50, 600, 700};
  constexpr double ausdehnung[] = {5e-6, 4e-5, 2e-5};
  // Only the upper triangle of `nu` is given; the rest follows from the symmetry of the elastic
  // law, nu_ji = nu_ij E_j / E_i. For width and length it is 0.4 * 500 / 11000 = 0.018.
  const auto querzahl = [&](int i, int j) { return i < j ? nu[i][j] : nu[j][i] * E[i] / E[j]; };
  std::vector<double> soll;
  for (const int drehung : {-1, 0, 1, 2}) {  // first as solids in space, then as shells that face z, x and y
    const int davor = std::max(drehung, 0);
    // Turns the axes in a cycle, which keeps them right-handed. With `davor` = 1 the global x is
    // the thickness, y the length and z the width.
    const auto am_brett = [&](int achse) { return (achse + 3 - davor) % 3; };  // 0 its length, 1 its width, 2 its thickness
    Quader brett{.typ = drehung < 0 ? "C3D20" : "C3D8", .teile = {12, 4, 1}};
    // The cells are counted in the axes of the board in each position, and only the coordinates
    // are exchanged. The first and last four nodes of each cell therefore stay the faces of the
    // board, 60 by 20 by 2.
    brett.form = [&](const Stelle& s) {
      constexpr double schritt[] = {2.5, 2.5, 1};
      std::array<double, 3> ort;
      for (int a = 0; a < 3; ++a) ort[a] = schritt[am_brett(a)] * s[am_brett(a)];
      return ort;
    };
    const int x = am_brett(0), y = am_brett(1), z = am_brett(2);
    // The corners of the free end on both faces. Place 1 through the thickness is left out, as
    // C3D20 has nodes there.
    const auto ecke = [](const Stelle& s) { return s[0] == 24 && s[1] % 8 == 0 && s[2] != 1; };
    std::ostringstream deck;
    // The constants are listed for the global axes 1, 2, 3, so each is fetched through the axis of
    // the board that lies there. The shear moduli go in the order 12, 13, 23, which are the planes
    // square to z, y and x.
    deck << brett.netz("B") << "*NSET, NSET=FUSS\n"
         << brett.ebene(0, 0) << "*NSET, NSET=ECKEN\n"
         << brett.knoten(ecke) << "*NSET, NSET=ALLE\n"
         << brett.alle() << "*MATERIAL, NAME=M\n*ELASTIC, TYPE=ENGINEERING CONSTANTS\n"
         << E[x] << ", " << E[y] << ", " << E[z] << ", " << querzahl(x, y) << ", " << querzahl(x, z) << ", " << querzahl(y, z)
         << ", " << G[z] << ", " << G[y] << "\n"
         << G[x] << "\n*EXPANSION, TYPE=ORTHO\n"
         << ausdehnung[x] << ", " << ausdehnung[y] << ", " << ausdehnung[z] << "\n*SOLID SECTION, ELSET=B, MATERIAL=M"
         << (drehung < 0 ? "" : ", INTERNAL SHELL") << "\n*STEP\n*STATIC\n*BOUNDARY\nFUSS, 1, 3\n*TEMPERATURE\nALLE, 50.\n"
         << "*CLOAD\nECKEN, " << (2 + davor) % 3 + 1 << ", 2.5\n*NODE FILE\nU\n*END STEP\n";
    Lauf lauf;
    ASSERT_EQ(lauf.rechnen(deck.str()), 0) << lauf.protokoll;
    std::vector<double> weg = lauf.werte(231)[brett.nummer({24, 0, 0})];
    weg.resize(3);
    // Brings the way back to the order length, width, thickness: with `davor` = 1 the length is
    // the second component and moves to the front.
    std::ranges::rotate(weg, weg.begin() + davor);
    // The solids set the first reference, which the shells need to meet in bending within two
    // percent. After that the first run of shells takes its place, and the other two positions
    // have to agree with it far more closely in all three directions.
    if (drehung < 0) soll = weg;
    EXPECT_NEAR(weg[2], soll[2], 0.02 * soll[2]);
    if (drehung == 0) soll = weg;
    for (const std::size_t a : {0, 1, 2}) EXPECT_NEAR(weg[a], soll[a], 1e-4 * std::abs(soll[a])) << drehung << " " << a;
  }
}

// Held all round it has to stretch as it sinks: by half of its thickness it is much stiffer than a linear run knows, and says so.
TEST(Schalen, GehaltenesBlechStrecktSich) {
  const Schalennetz netz("S8R", 8, 8, [](double x, double y) { return Ort{500 * x, 500 * y, 0}; });
  const auto rand = [](const Ort& x) { return x[0] == 0 || x[0] == 500 || x[1] == 0 || x[1] == 500; };
  // By plate theory the clamped centre sinks by 0.00126 q L^4 / D, with D about 64900. The first
  // pressure gives 0.36, a quarter of the thickness 1.5, where bending dominates. The second gives
  // 3.6 in a linear run, far beyond the thickness.
  for (const auto& [druck, warnt] : {std::pair{0.0003, false}, {0.003, true}}) {
    std::ostringstream last;
    last << "*ELSET, ELSET=ALLE, GENERATE\n1, 64\n*DLOAD\nALLE, P1, " << druck << "\n";
    const std::string deck = netz.text.str() + section(210000, 0.3, 1.5) + "*STATIC\n*BOUNDARY\n" +
                             netz.lager(rand, {1, 2, 3, 4, 5, 6}) + last.str() + "*NODE FILE\nU\n";
    Lauf linear, weit;
    ASSERT_EQ(linear.rechnen(deck), 0) << linear.protokoll;
    ASSERT_EQ(weit.rechnen(deck + "*PARAMETER, NONLINEAR STRAIN, ITERATION=20\n"), 0) << weit.protokoll;
    const int mitte = netz.nummer(4, 4);
    // The linear way is divided by the one that takes the stretching into account. The warning of
    // the linear run is tied to this ratio: at the small pressure it stays below 1.12 and the log
    // is silent, at the large one it exceeds it and the log has the message once.
    EXPECT_EQ(linear.werte(231)[mitte][2] / weit.werte(231)[mitte][2] > 1.12, warnt);
    EXPECT_EQ(linear.anzahl(std::string(korvex::verformt_sich_weit)), warnt) << linear.protokoll;
  }
}
