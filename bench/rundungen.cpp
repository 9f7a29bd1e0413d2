// What it costs that elements follow fillets and holes over their whole face, and not only along their edges: from the file to
// ten-node tetrahedra.
//
//   bench_rundungen
//
//                       Elemente     gegen nur Kanten     Sekunden     gegen nur Kanten
//   9 Bohrungen            23166                 1.23         1.08                 1.59
//   576 Bohrungen          42316                 1.00         4.62                 1.00
//   Welle mit Absatz       56007                 1.62         1.30                 2.58
#include <cstdio>
#include <cstdlib>
#include <fstream>
#include <string>

#include "geometry/elementgroesse.h"
#include "geometry/kantenmass.h"
#include "geometry/stepimport.h"
#include "geometry/stlflaechen.h"
#include "geometry/stlnetz.h"
#include "geometry/stltetraeder.h"
#include "geometry/tetraederkanten.h"
#include "messung.h"
#include "model/einstellungen.h"
#include "model/speicher.h"
#include "platform/faeden.h"
#include "platform/hilfsordner.h"

using namespace korvex;

namespace {

// Plates with holes of diameter 2, and a shaft with a fillet at its shoulder.
std::string lochplatte(int n, int weite) {
  // Surface 1 is the plate, so the disks are numbered from 2 to n * n + 1. For n = 3 and w = 40
  // the plate measures 120 x 120, and i = 4 puts a hole of radius 1 at (60, 60), in the middle of
  // its cell.
  return "n = " + std::to_string(n) + "; w = " + std::to_string(weite) +
         ";\nRectangle(1) = {0, 0, 0, n * w, n * w};\n"
         "For i In {0 : n * n - 1}\nDisk(2 + i) = {(i % n + 0.5) * w, (Floor(i / n) + 0.5) * w, 0, 1};\nEndFor\n"
         "s() = BooleanDifference{ Surface{1}; Delete; }{ Surface{2 : n * n + 1}; Delete; };\n"
         "Extrude {0, 0, 3} { Surface{s()}; }\n";
}
// Half of the lengthwise section, turned about the x axis: radius 20 up to x = 100, then 15 up to
// x = 200. Curve 4 is the fillet, a quarter circle from point 4 to point 5 around point 8.
const char welle[] =
    "r = 0.5;\nPoint(1) = {0, 0, 0};\nPoint(2) = {0, 20, 0};\nPoint(3) = {100, 20, 0};\nPoint(4) = {100, 15 + r, 0};\n"
    "Point(5) = {100 + r, 15, 0};\nPoint(6) = {200, 15, 0};\nPoint(7) = {200, 0, 0};\nPoint(8) = {100 + r, 15 + r, 0};\n"
    "Line(1) = {1, 2};\nLine(2) = {2, 3};\nLine(3) = {3, 4};\nCircle(4) = {4, 8, 5};\nLine(5) = {5, 6};\nLine(6) = {6, 7};\n"
    "Line(7) = {7, 1};\nCurve Loop(1) = {1 : 7};\nPlane Surface(1) = {1};\n"
    "Extrude { {1, 0, 0}, {0, 0, 0}, 2 * Pi } { Surface{1}; }\n";

struct Ergebnis {
  double sekunden;
  int tetraeder;
};
// Runs the whole way from the STEP file to the tetrahedra, all of it timed. Each round resets the
// model first, so the count from the last round stands for all three.
Ergebnis einlesen(const std::string& step, bool nur_kanten) {
  Ergebnis e = {};
  e.sekunden = dauer(
      [&] {
        parameter_initialisieren();
        daten_initialisieren();
        stepdatei_einlesen(step);
        std::vector<Freiformflaeche> flaechen = bauteilflaechen(1);
        Bauteilmass mass;
        for (Freiformflaeche& f : flaechen) {
          mass.flaeche += f.inhalt;
          // The only difference between the two runs. It has to come before the faces are meshed
          // and before their smallest radius is determined, as both read this list. The area is
          // summed either way, so the general element size comes from the same measure.
          if (nur_kanten) f.hohlradius = 0;
        }
        const double groesse = groesse_festlegen(0, mass, VOLUMEN).groesse;
        stlfelder_definieren(1);
        freiformflaechen_vernetzen(flaechen, groesse, bauteillage(1),
                                   {.kleinster_radius = kleinster_radius_bestimmen({{&flaechen, groesse}})});
        viewer_stldatei_elemente_nachbarelement_bestimmen();
        stlelemente_ausrichten();
        viewer_stldatei_elemente_ebene_flaechen(TEILE);
        // Triangles of the surface and tetrahedra are counted together, so the number before is
        // taken off afterwards. That must happen before stlfelder_definieren(0) ends the work on
        // these fields.
        const int vorher = stlelement_anzahl();
        viewer_stldatei_tetraedervernetzung({.kantenlaenge = 1});
        tetraederkanten_bestimmen();
        e.tetraeder = stlelement_anzahl() - vorher;
        stlfelder_definieren(0);
      },
      3);
  return e;
}

}  // namespace

int main() {
  // One thread, so that the seconds compare the work and not how well it is shared out.
  faeden_setzen(1);
  const Hilfsordner ordner;
  std::printf("%28s %20s %12s %20s\n", "Elemente", "gegen nur Kanten", "Sekunden", "gegen nur Kanten");
  // Only the first entry names its type; the others, in bare braces, take it over.
  for (const auto& [name, form] : {std::pair("9 Bohrungen", lochplatte(3, 40)),
                                   {"576 Bohrungen", lochplatte(24, 10)},
                                   {"Welle mit Absatz", std::string(welle)}}) {
    const std::string geo = ordner.pfad + "/teil.geo", step = ordner.pfad + "/teil.step";
    // The stream is a temporary that closes at the end of this statement, so the file is complete
    // when gmsh opens it. Disks and Boolean operations need the OpenCASCADE kernel, and so does
    // the STEP output.
    std::ofstream(geo) << "SetFactory(\"OpenCASCADE\");\n" << form;
    if (std::system(("gmsh -0 " + geo + " -format step -o " + step + " > /dev/null 2>&1").c_str()) != 0) return 1;
    const Ergebnis mit = einlesen(step, false), ohne = einlesen(step, true);
    // The factor 1. makes the division one of reals; integers would cut 1.23 down to 1.
    std::printf("%-17s %10i %20.2f %12.2f %20.2f\n", name, mit.tetraeder, 1. * mit.tetraeder / ohne.tetraeder, mit.sekunden,
                mit.sekunden / ohne.sekunden);
  }
}
