/*
 * Builds a general beam section from a shape's name and measures. A table leads from the name to a
 * function that lays out up to three rectangles, whose areas, moments and torsion are then summed
 * about the common centroid. The rectangles may be placed from any origin, as the shift to the
 * centroid comes last. Round and solid shapes are known by their number of measures alone.
 */
#include "formats/fremdprofil.h"

#include <algorithm>
#include <array>
#include <utility>

#include "formats/fremddatei.h"
#include "formats/fremdquerschnitt.h"

namespace korvex {

namespace {

// Parts of a section: middle, height along y and width along z. A negative width is cut out.
struct Rechteck {
  double y, z, hoehe, breite;
};
using Masse = std::span<const float>;

constexpr std::size_t hoechstens = 3;
struct Profil {
  // Shapes with fewer parts leave the rest at zero, where they add nothing to the sums.
  Rechteck teile[hoechstens] = {};
  double torsion = -1;  // of a closed section; an open one has the sum of its parts
};

// The torsion of a thin closed wall is 4 A² over the sum of length by thickness, taken along the
// middle of the wall. For 10 x 20 with walls of 1 the middle line is 9 x 19, the sum 56 and the
// torsion 4 · 81 · 361 / 56 = 2089.
Profil kasten(double b, double h, double oben, double unten, double links, double rechts) {
  const double innen_b = b - links - rechts, innen_h = h - oben - unten;
  const double mitte_b = b - (links + rechts) / 2, mitte_h = h - (oben + unten) / 2;
  const double umfang = mitte_b / oben + mitte_b / unten + mitte_h / links + mitte_h / rechts;
  // The hole moves away from the thicker wall. Left is towards positive z, hence the opposite
  // signs.
  return {{{0, 0, h, b}, {(unten - oben) / 2, (rechts - links) / 2, innen_h, -innen_b}},
          4 * mitte_b * mitte_b * mitte_h * mitte_h / umfang};
}

// Flanges below and above a web, each with its shift along z.
Profil steg(double h, double dicke, const Rechteck& unten, const Rechteck& oben) {
  // The web fills what the flanges leave of the height, and y counts from the lower edge. An empty
  // flange has height 0, so T and L use this too.
  const double hoehe = h - unten.hoehe - oben.hoehe;
  return {{{unten.hoehe / 2, unten.z, unten.hoehe, unten.breite},
           {unten.hoehe + hoehe / 2, 0, hoehe, dicke},
           {h - oben.hoehe / 2, oben.z, oben.hoehe, oben.breite}}};
}

Profil box(Masse d) { return kasten(d[0], d[1], d[2], d[2], d[3], d[3]); }
Profil box1(Masse d) { return kasten(d[0], d[1], d[2], d[3], d[4], d[5]); }
Profil i(Masse d) { return steg(d[0], d[3], {0, 0, d[4], d[1]}, {0, 0, d[5], d[2]}); }
// The shift brings the flange flush with the back of the web: web 1 and flange 5 give -2, so the
// flange runs from -4.5 to 0.5 and the web from -0.5 to 0.5.
Profil u(Masse d) { return steg(d[0], d[3], {0, (d[3] - d[1]) / 2, d[4], d[1]}, {0, (d[3] - d[2]) / 2, d[5], d[2]}); }
// Here d[0] is the flange width without the web and d[2] the height between the flanges, so both
// outer sizes are derived.
Profil i1(Masse d) {
  const double gurt = (d[3] - d[2]) / 2, breite = d[0] + d[1];
  return steg(d[3], d[1], {0, 0, gurt, breite}, {0, 0, gurt, breite});
}
Profil t(Masse d) { return steg(d[1], d[3], {}, {0, 0, d[2], d[0]}); }
Profil t1(Masse d) { return {{{0, 0, d[0], d[2]}, {0, (d[2] + d[1]) / 2, d[3], d[1]}}}; }
Profil t2(Masse d) { return steg(d[1], d[3], {0, 0, d[2], d[0]}, {}); }
// Put into the order of U: height, both flange widths, web, both flange thicknesses.
Profil chan(Masse d) { return u(std::array{d[1], d[0], d[0], d[2], d[3], d[3]}); }
Profil chan1(Masse d) {
  const double gurt = (d[3] - d[2]) / 2, breite = d[0] + d[1];
  return steg(d[3], d[1], {0, -d[0] / 2, gurt, breite}, {0, -d[0] / 2, gurt, breite});
}
Profil chan2(Masse d) {
  // The base lies along z at the bottom, and both legs stand on its ends; d[2] is the full height,
  // so a leg is shorter by the base.
  const double schenkel = d[2] - d[1], mitte = d[1] + schenkel / 2, rand = (d[3] - d[0]) / 2;
  return {{{d[1] / 2., 0, d[1], d[3]}, {mitte, rand, schenkel, d[0]}, {mitte, -rand, schenkel, d[0]}}};
}
Profil l(Masse d) { return steg(d[1], d[3], {0, (d[3] - d[0]) / 2, d[2], d[0]}, {}); }
Profil h(Masse d) {
  // Half the crossbar plus half of an upright, which is d[1] / 2 wide.
  const double rand = d[0] / 2 + d[1] / 4;
  return {{{0, 0, d[3], d[0]}, {0, rand, d[2], d[1] / 2.}, {0, -rand, d[2], d[1] / 2.}}};
}
Profil kreuz(Masse d) {
  const double rand = (d[1] + d[0] / 2) / 2;
  return {{{0, 0, d[2], d[1]}, {0, rand, d[3], d[0] / 2.}, {0, -rand, d[3], d[0] / 2.}}};
}

struct Profilform {
  std::string_view name;
  std::size_t masse;
  Profil (*teile)(Masse);
} constexpr profilformen[] = {{"BOX", 4, box},     {"BOX1", 6, box1},   {"I", 6, i},         {"I1", 4, i1}, {"T", 4, t},
                              {"T1", 4, t1},       {"T2", 4, t2},       {"CHAN", 4, chan},   {"L", 4, l},   {"H", 4, h},
                              {"CHAN1", 4, chan1}, {"CHAN2", 4, chan2}, {"CROSS", 4, kreuz}, {"U", 6, u}};

// I1 resists bending in the plane of y.
std::vector<int> querschnitt_zusammensetzen(const Profil& p) {
  double a = 0, sy = 0, sz = 0, i1 = 0, i2 = 0, i12 = 0, torsion = 0;
  for (const Rechteck& r : p.teile) {
    // A negative width turns the area and both moments into deductions, but spoils the torsion
    // sum. A shape with a cut-out must therefore bring its own torsion.
    const double flaeche = r.hoehe * r.breite, dicke = std::min(r.hoehe, r.breite), laenge = std::max(r.hoehe, r.breite);
    a += flaeche, sy += flaeche * r.y, sz += flaeche * r.z;
    i1 += flaeche * (r.hoehe * r.hoehe / 12 + r.y * r.y);
    i2 += flaeche * (r.breite * r.breite / 12 + r.z * r.z);
    i12 += flaeche * r.y * r.z;
    torsion += laenge * dicke * dicke * dicke / 3;
  }
  if (!(a > 0)) return {};
  // The moments so far are about the origin of the layout; this moves them to the centroid.
  i1 -= sy * sy / a, i2 -= sz * sz / a, i12 -= sy * sz / a;
  // Symmetric shapes get an exact 0 here, since querschnitt_drehbar compares with 0 without a
  // tolerance.
  if (std::abs(i12) < 1e-9 * (i1 + i2)) i12 = 0;
  const auto f = [](double x) { return static_cast<float>(x); };
  // i2, from the widths along z, goes in as I11, just as querschnitt_rechteck has I11 grow with
  // the cube of b.
  return querschnitt_allgemein(f(a), f(i2), f(i12), f(i1), f(p.torsion >= 0 ? p.torsion : torsion));
}

}  // namespace

std::vector<int> profilquerschnitt(std::string_view form, std::span<const float> masse) {
  for (const Profilform& p : profilformen)
    if (gleiches_wort(form, p.name) && masse.size() >= p.masse)
      return std::all_of(masse.begin(), masse.begin() + static_cast<std::ptrdiff_t>(p.masse), [](float d) { return d > 0; })
                 ? querschnitt_zusammensetzen(p.teile(masse))
                 : std::vector<int>();
  return {};
}

std::size_t profilmasse(std::string_view form) {
  // These have no row in the table, so profilquerschnitt returns nothing for them.
  constexpr std::pair<std::string_view, std::size_t> volle[] = {{"ROD", 1}, {"TUBE", 2}, {"TUBE2", 2}, {"BAR", 2}};
  for (const auto& [name, masse] : volle)
    if (gleiches_wort(form, name)) return masse;
  const auto* p = std::ranges::find_if(profilformen, [=](const Profilform& q) { return gleiches_wort(form, q.name); });
  return p == std::end(profilformen) ? 0 : p->masse;
}

}  // namespace korvex
