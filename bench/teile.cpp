// Everyday parts through every road to a mesh, next to gmsh with the same part and element size. One thread each.
//
//   bench_teile [surface elements [of the filled bodies]]     default 20000 3000
//
//            aus Facetten gegen gmsh  aus CAD-Flaechen gegen gmsh  mit Tetraedern gegen gmsh  Datei bis Modell gegen gmsh
//   Mittel                      0.07                         0.01                       0.67                         0.39
//
// The last pair is the whole way of an import, from the STEP file to ten-node tetrahedra. 0 = one of the two did not fill the
// part.
#include <algorithm>
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <fstream>
#include <string>

#include "geometry/cadimport.h"
#include "geometry/freiformnetz.h"
#include "geometry/stepimport.h"
#include "geometry/stldatei.h"
#include "geometry/stlflaechen.h"
#include "geometry/stlnetz.h"
#include "geometry/stlpflege.h"
#include "geometry/stltetraeder.h"
#include "geometry/stlvernetzung.h"
#include "messung.h"
#include "model/einstellungen.h"
#include "model/speicher.h"
#include "model/text.h"
#include "platform/faeden.h"

using namespace korvex;

namespace {

// The seconds that gmsh says its steps have taken, without reading and writing; 0 when it doesn't come to the last one.
double zeit_von_gmsh(const std::string& step, double groesse, bool fuellen) {
  char befehl[1000];
  std::snprintf(befehl, sizeof befehl, "gmsh '%s' %s -nt 1 -clmin %g -clmax %g -v 4 -o /dev/null -format msh 2>&1", step.c_str(),
                fuellen ? "-3" : "-2 -string 'Mesh.RecombineAll=1;'", groesse, groesse);
  double summe = 0;
  bool fertig = false;
  FILE* lauf = popen(befehl, "r");
  for (char zeile[1000]; lauf && std::fgets(zeile, sizeof zeile, lauf);) {
    const std::string text = zeile;
    const std::size_t wall = text.find("(Wall ");
    if (text.find("Done meshing") == std::string::npos || wall == std::string::npos) continue;
    summe += std::atof(text.c_str() + wall + 6);
    fertig |= text.find(fuellen ? "meshing 3D" : "meshing 2D") != std::string::npos;
  }
  if (lauf) pclose(lauf);
  return fertig ? summe : 0;
}

// From the file to ten-node tetrahedra, without the start of the program: that is the time of an empty run.
double ganze_zeit_von_gmsh(const std::string& step, double groesse) {
  const auto messen = [](const std::string& befehl) {
    double sekunden = 0;
    FILE* lauf = popen((befehl + " -nt 1 -v 4 -o /dev/null -format msh 2>&1").c_str(), "r");
    for (char zeile[1000]; lauf && std::fgets(zeile, sizeof zeile, lauf);)
      if (const char* wall = std::strstr(zeile, "From start: Wall ")) sekunden = std::atof(wall + 17);
    if (lauf) pclose(lauf);
    return sekunden;
  };
  static const double start = std::min({messen("gmsh -0"), messen("gmsh -0"), messen("gmsh -0")});
  const std::string laenge = std::to_string(groesse);
  return messen("gmsh '" + step + "' -3 -order 2 -clmin " + laenge + " -clmax " + laenge) - start;
}

void flaechen_vernetzen(const std::string& stl, double groesse) {
  stlfelder_definieren(1);
  viewer_stldatei_einlesen(stl, 1 / groesse);
  viewer_stldatei_elemente_nachbarelement_bestimmen();
  stlelemente_ausrichten();
  viewer_stldatei_elemente_ebene_flaechen(EBENE_FLAECHEN);
  viewer_stldatei_flaechen_vernetzen();
  viewer_stldatei_elemente_nachbarelement_bestimmen();
  viewer_stldatei_nach_kleine_elementekanten_loeschen();
  viewer_stldatei_elemente_nachbarelement_bestimmen();
}

// The faces are in the model: reading them is no meshing.
void cadflaechen_vernetzen(int koerper, double groesse) {
  stlfelder_definieren(1);
  for (int k = 1; k <= koerper; ++k) freiformflaechen_vernetzen(bauteilflaechen(k), groesse, bauteillage(k));
}

bool fuellen() {
  viewer_stldatei_elemente_ebene_flaechen(TEILE);
  return viewer_stldatei_tetraedervernetzung({.kantenlaenge = 1}).empty();
}

struct Verhaeltnisse {
  double logarithmen = 0;
  int anzahl = 0;
  double eintragen(double eigene, double andere) {
    if (andere <= 0) return 0;
    logarithmen += std::log(eigene / andere);
    ++anzahl;
    return eigene / andere;
  }
  double mittel() const { return anzahl ? std::exp(logarithmen / anzahl) : 0; }
};

}  // namespace

int main(int argc, char** argv) {
  const double flaechenelemente = argc > 1 ? std::atof(argv[1]) : 20000, huellenelemente = argc > 2 ? std::atof(argv[2]) : 3000;
  const std::string eigenes = programmdatei(), ordner = eigenes.substr(0, eigenes.rfind('/')) + "/teile/";
  std::ifstream werte(ordner + "werte.tsv");
  std::string teil;
  std::getline(werte, teil);
  faeden_setzen(1);
  Verhaeltnisse flaechen, cadflaechen, volumen, einlesen;
  std::string tabelle = formatiert("%31s %13s %17s %13s %16s %13s %17s %13s\n", "aus Facetten", "gegen gmsh", "aus CAD-Flaechen",
                                   "gegen gmsh", "mit Tetraedern", "gegen gmsh", "Datei bis Modell", "gegen gmsh");
  for (double koerper, anzahl, inhalt, oberflaeche; werte >> teil >> koerper >> anzahl >> inhalt >> oberflaeche;) {
    const std::string stl = ordner + teil + ".stl", step = ordner + teil + ".step";
    const double fein = std::sqrt(oberflaeche / flaechenelemente), grob = std::sqrt(oberflaeche / huellenelemente);
    parameter_initialisieren();
    daten_initialisieren();
    stepdatei_einlesen(step);
    const double a = dauer([&] { flaechen_vernetzen(stl, fein); }, 3);
    const double c = dauer([&] { cadflaechen_vernetzen(static_cast<int>(koerper), fein); }, 3);
    bool gefuellt = false;
    const double b = dauer([&] { flaechen_vernetzen(stl, grob), gefuellt = fuellen(); });
    const double gmsh = zeit_von_gmsh(step, fein, false);
    const double va = flaechen.eintragen(a, gmsh), vc = cadflaechen.eintragen(c, gmsh);
    const double vb = gefuellt ? volumen.eintragen(b, zeit_von_gmsh(step, grob, true)) : 0;
    bool eingelesen = false;
    const double d = dauer([&] {
      daten_initialisieren();
      eingelesen = !caddatei_importieren({step, grob, VOLUMEN, 1}).meldung;
    });
    const double vd = eingelesen ? einlesen.eintragen(d, ganze_zeit_von_gmsh(step, grob)) : 0;
    tabelle +=
        formatiert("%-17s %13.3f %13.2f %17.3f %13.2f %16.3f %13.2f %17.3f %13.2f\n", teil.c_str(), a, va, c, vc, b, vb, d, vd);
  }
  std::printf("%s%-17s %27.2f %31.2f %30.2f %31.2f\n", tabelle.c_str(), "Mittel", flaechen.mittel(), cadflaechen.mittel(),
              volumen.mittel(), einlesen.mittel());
}
