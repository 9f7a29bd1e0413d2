// ANSYS archives compute here as there, also after they have been exported.
#include <gtest/gtest.h>

#include <array>

#include "laeufe/importlauf.h"

using namespace korvex;

namespace {

// A part of a section, from corner to corner.
struct Rechteck {
  double y0, z0, y1, z1;
};

struct Traegheit {
  double yy, yz, zz;  // integrals of y y, y z and z z about the centre
};

Traegheit aus(const std::vector<Rechteck>& teile) {
  double a = 0, y = 0, z = 0;
  Traegheit t{};
  for (const Rechteck& r : teile) {
    const double b = r.y1 - r.y0, h = r.z1 - r.z0, my = (r.y0 + r.y1) / 2, mz = (r.z0 + r.z1) / 2;
    a += b * h, y += b * h * my, z += b * h * mz;
    t.yy += b * h * (b * b / 12 + my * my);
    t.yz += b * h * my * mz;
    t.zz += b * h * (h * h / 12 + mz * mz);
  }
  return {t.yy - y * y / a, t.yz - y * z / a, t.zz - z * z / a};
}

constexpr double modul = 210000, kraft = 100, lang = 100;

// A cantilever along x whose section has its y and z along the global ones, with a force at its end along both.
std::string kragbalken(const std::string& querschnitt) {
  std::string text =
      "/PREP7\nET,1,188\nMP,EX,1,210000\nMP,NUXY,1,0.3\nMP,DENS,1,8e-9\nSECTYPE,1,BEAM," + querschnitt + "\nN,12,50,0,100\n";
  for (int i = 0; i <= 10; ++i) text += formatiert("N,%i,%i\n", i + 1, 10 * i);
  text += "TYPE,1\nMAT,1\nSECNUM,1\n";
  for (int i = 1; i <= 10; ++i) text += formatiert("EN,%i,%i,%i,12\n", i, i, i + 1);
  return text + "D,1,ALL,0\nF,11,FY,100\nF,11,FZ,100\nFINISH\n";
}

}  // namespace

TEST(Ansysarchive, BalkenJederQuerschnittsform) {
  constexpr double pi = 3.14159265358979;
  const double kreis = pi * 256 / 4, rohr = pi * (256 - 81) / 4;
  const struct {
    const char* querschnitt;
    Traegheit traegheit;
  } faelle[] = {
      {"RECT\nSECDATA,10,20,2,2", aus({{0, 0, 10, 20}})},
      {"CSOLID\nSECDATA,4,8", {kreis, 0, kreis}},
      {"CTUBE\nSECDATA,3,4,8", {rohr, 0, rohr}},
      {"ASEC\nSECDATA,100,800,300,500,0,900", {500, 300, 800}},
      {"I\nSECDATA,10,14,20,1,2,1.5", aus({{-5, 0, 5, 1}, {-7, 18, 7, 20}, {-0.75, 1, 0.75, 18}})},
      {"CHAN\nSECDATA,10,14,20,1,2,1.5", aus({{0, 0, 10, 1}, {0, 18, 14, 20}, {0, 1, 1.5, 18}})},
      {"L\nSECDATA,10,20,1,2", aus({{0, 0, 10, 1}, {0, 1, 2, 20}})},
      {"T\nSECDATA,10,20,1,2", aus({{-5, 19, 5, 20}, {-1, 0, 1, 19}})},
      {"HREC\nSECDATA,10,20,1,1,1,1", aus({{0, 0, 10, 1}, {0, 19, 10, 20}, {0, 1, 1, 19}, {9, 1, 10, 19}})},
  };
  for (const auto& f : faelle) {
    SCOPED_TRACE(f.querschnitt);
    const auto& [yy, yz, zz] = f.traegheit;
    const double c = kraft * lang * lang * lang / (3 * modul) / (yy * zz - yz * yz), y = c * (zz - yz), z = c * (yy - yz);
    Importlauf lauf;
    ASSERT_EQ(lauf.importieren_und_rechnen("teil.cdb", kragbalken(f.querschnitt)), 0) << lauf.protokoll;
    EXPECT_EQ(lauf.meldung, "");
    EXPECT_NEAR(lauf.verschiebung(11, 1) / y, 1, 0.002);
    EXPECT_NEAR(lauf.verschiebung(11, 2) / z, 1, 0.002);
    for (const char* name : {"neu.cdb", "neu.dat"}) {
      ASSERT_EQ(lauf.exportieren_und_rechnen(name), 0) << lauf.protokoll;
      EXPECT_NEAR(lauf.verschiebung(11, 1) / y, 1, 0.002) << name;
      EXPECT_NEAR(lauf.verschiebung(11, 2) / z, 1, 0.002) << name;
    }
  }
}

// The faces of a plane element are its edges. Pressed on one, with the opposite one held, a square gets shorter by p L / E.
TEST(Ansysarchive, DruckAufDieKantenEbenerElemente) {
  constexpr double druck = 210, seite = 10;
  const struct {
    const char* lager;  // of the opposite edge
    int knoten, richtung;
    double vorzeichen;
  } kanten[] = {{"D,3,UY\nD,4,UY\nD,4,UX", 1, 1, 1},
                {"D,1,UX\nD,4,UX\nD,1,UY", 2, 0, -1},
                {"D,1,UY\nD,2,UY\nD,1,UX", 3, 1, -1},
                {"D,2,UX\nD,3,UX\nD,2,UY", 1, 0, 1}};
  for (int k = 0; k < 4; ++k) {
    SCOPED_TRACE(k + 1);
    Importlauf lauf;
    ASSERT_EQ(lauf.importieren_und_rechnen("teil.cdb",
                                           "/PREP7\nET,1,182\nKEYOPT,1,3,3\nR,1,2.5\nMP,EX,1,210000\nMP,NUXY,1,0.3\nN,1,0,0\n"
                                           "N,2,10,0\nN,3,10,10\nN,4,0,10\nTYPE,1\nMAT,1\nREAL,1\nEN,1,1,2,3,4\n" +
                                               std::string(kanten[k].lager) + "\nD,1,UZ,0.,,4,1,ROTX,ROTY,ROTZ" +
                                               formatiert("\nSFE,1,%i,PRES,1,%i\nFINISH\n", k + 1, static_cast<int>(druck))),
              0)
        << lauf.protokoll;
    EXPECT_NEAR(lauf.verschiebung(kanten[k].knoten, static_cast<std::size_t>(kanten[k].richtung)),
                kanten[k].vorzeichen * druck * seite / modul, 1e-6);
  }
}
