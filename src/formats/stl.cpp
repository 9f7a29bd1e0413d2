/*
 * Writes the surface list of the model as an ASCII STL file. The list has to be built beforehand,
 * as it is only read here. Each face is split into triangles and put into the right sense of
 * rotation first; the normal is then computed from the corners in that final order, so both agree.
 */
#include "formats/stl.h"

#include <array>
#include <span>
#include <string_view>

#include "mesh/oberflaechen.h"
#include "model/element.h"
#include "model/knoten.h"
#include "model/mathe.h"
#include "model/protokoll.h"
#include "model/topologie.h"
#include "platform/datei.h"

namespace korvex {

namespace {

using Dreieck = std::array<int, 3>;

void zeile(Ausgabedatei& datei, std::string_view anfang, const float* xyz) {
  datei_schreiben(datei, anfang);
  for (int i = 0; i < 3; ++i) {
    char zahl[recordpuffer] = " ";
    // The number is printed behind the blank, so that both go out in one call; the 1 added below
    // counts the blank.
    const int laenge = festkomma_ausgeben(xyz[i], 6, zahl + 1);
    datei_schreiben(datei, zahl, static_cast<std::size_t>(laenge) + 1);
  }
  datei_schreiben(datei, "\n");
}

void facette(Ausgabedatei& datei, const Dreieck& ecken) {
  float x[3], y[3], z[3], normale[3];
  for (std::size_t i = 0; i < 3; ++i) {
    const float* ort = knotenkoordinaten(ecken[i]);
    x[i] = ort[0], y[i] = ort[1], z[i] = ort[2];
  }
  flaechennormale_bestimmen(1, 3, x, y, z, normale);
  zeile(datei, "facet normal", normale);
  datei_schreiben(datei, "outer loop\n");
  for (int ecke : ecken) zeile(datei, "vertex", knotenkoordinaten(ecke));
  datei_schreiben(datei, "endloop\nendfacet\n");
}

// The faces of solids are numbered from inside; a facet is seen from outside.
void flaeche_schreiben(Ausgabedatei& datei, const int* flaeche) {
  const std::span<const int> ecken = oberflaechenecken(flaeche);
  const bool koerper = elementgestalt(elementtyp_lesen(flaeche[0])).dimension == 3;
  const auto schreiben = [&](int a, int b, int c) { facette(datei, koerper ? Dreieck{a, c, b} : Dreieck{a, b, c}); };
  // A quadrangle 0 1 2 3 is cut from corner 0 to corner 2. In a solid its triangles become 0 2 1
  // and 2 0 3. Faces with fewer than three corners write nothing.
  if (ecken.size() >= 3) schreiben(ecken[0], ecken[1], ecken[2]);
  if (ecken.size() == 4) schreiben(ecken[2], ecken[3], ecken[0]);
}

}  // namespace

int stldaten_schreiben(const std::string& pfad) {
  debug("Beginn STL-Datei schreiben");
  Ausgabedatei datei;
  if (!datei_oeffnen(datei, pfad)) return 0;
  datei_schreiben(datei, "solid Exported from KORVEX\n");
  for (int i = 1; i <= oberflaechen_anzahl(); ++i) flaeche_schreiben(datei, oberflaechen_lesen(i));
  datei_schreiben(datei, "endsolid Exported from KORVEX\n");
  // The single writes aren't checked; the result of closing the file decides what the caller is
  // told.
  const bool geschrieben = datei_schliessen(datei);
  debug("Ende STL-Datei schreiben");
  return geschrieben;
}

}  // namespace korvex
