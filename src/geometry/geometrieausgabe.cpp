/*
 * Prints faces and lines of the stored geometry as text on standard output, and writes a sampled
 * surface as a small shell mesh to a file. For a stored face, advanced_face_ausgeben decodes the
 * record, has the surface printed first and then its lines one by one. Both printers look up a
 * type's name in a table and then choose by type which fields are worth printing. Nothing here
 * changes the geometry.
 */
#include "geometry/geometrieausgabe.h"

#include <cstdio>

#include "geometry/geometriesatz.h"
#include "model/geometrie.h"
#include "model/text.h"
#include "platform/datei.h"

namespace korvex {

namespace {

struct Artname {
  int typ;
  const char* name;
};
// A line type that is missing here isn't printed at all by linie_ausgeben; a surface type missing
// in the next table only loses its heading.
constexpr Artname liniennamen[] = {
    {GERADE, "LINE"}, {KREIS, "CIRCLE"}, {SPLINELINIE, "B_SPLINE_CURVE"}, {RATIONALE_SPLINELINIE, "BOUNDED_CURVE"}};
constexpr Artname flaechennamen[] = {
    {EBENE, "LINE"},
    {ZYLINDER, "CYLINDRICAL_SURFACE"},
    {KEGEL, "CONICAL_SURFACE"},
    {KUGEL, "SPHERICAL_SURFACE"},
    {TORUS, "TOROIDAL_SURFACE"},
    {SPLINEFLAECHE, "B_SPLINE_SURFACE"},
    {RATIONALE_SPLINEFLAECHE, "BOUNDED_SURFACE"},
    {ZUGFLAECHE, "SURFACE_OF_LINEAR_EXTRUSION"},
};

// The array's length comes from its type, so a table can grow without a count to maintain. Callers
// have to expect nullptr.
template <std::size_t n>
const char* name_suchen(const Artname (&namen)[n], int typ) {
  for (const Artname& a : namen)
    if (a.typ == typ) return a.name;
  return nullptr;
}

void vektor_ausgeben(const char* ueberschrift, const Vektor& v) {
  std::printf("%s: %.4f %.4f %.4f\n", ueberschrift, v.x, v.y, v.z);
}

void traeger_ausgeben(std::initializer_list<const Spline*> splines) {
  constexpr int je_zeile = 5;
  std::printf("     TRAEGER:\n     ");
  int anzahl = 0;
  for (const Spline* s : splines)
    for (const double t : s->traeger) std::printf(++anzahl % je_zeile ? " %8.4f" : " %8.4f\n     ", t);
  std::printf("\n");
}

void punkte_ausgeben(const std::vector<Splinepunkt>& punkte) {
  int nummer = 0;
  for (const Splinepunkt& p : punkte) {
    const Vektor v = ort(p);
    std::printf("     PUNKT: %i XYZ: %.4f %.4f %.4f %.4f\n", ++nummer, v.x, v.y, v.z, p[3]);
  }
}

}  // namespace

int interne_geometrienummer_bestimmen(int nummer) {
  // Records of type GEOMETRIE_BAUTEIL are passed over, so one with the same number can't be taken
  // for the geometry that is wanted.
  return ersten_suchen(geometrie_anzahl(),
                       [=](int i) { return geometrietyp_lesen(i) != GEOMETRIE_BAUTEIL && geometrienummer_lesen(i) == nummer; });
}

void linie_ausgeben(const Grundlinie& l) {
  const char* name = name_suchen(liniennamen, l.typ);
  if (!name) return;
  std::printf("\n     LINIENNUMMER: #%i LINIENTYP: %s (%i) ANFANG: %i ENDE: %i ORIENTIERUNG: %i", l.nummer, name, l.typ, l.anfang,
              l.ende, l.rueckwaerts ? -1 : 1);
  if (l.typ == KREIS) std::printf(" RADIEN: %.4f %.4f", l.radius[0], l.radius[1]);
  std::printf("\n");
  // Relies on the order of the type constants: those above ELLIPSE are printed as splines, with
  // knots and control points in place of the end points.
  if (l.typ > ELLIPSE) {
    std::printf("     PUNKTE: %i ORDNUNG: %i\n", l.spline.punktanzahl(), l.spline.ordnung);
    traeger_ausgeben({&l.spline});
    return punkte_ausgeben(l.punkte);
  }
  if (l.typ == KREIS) {
    vektor_ausgeben("     ZENTRUMSKOORDINATEN", l.achsen.ursprung);
    vektor_ausgeben("     DREHACHSE", l.achsen.z);
    vektor_ausgeben("     Y-ACHSE", l.achsen.x);
  }
  vektor_ausgeben("     ANFANGSKOORDINATEN", l.anfangspunkt);
  vektor_ausgeben("     ENDKOORDINATEN", l.endpunkt);
}

void flaeche_ausgeben(const Grundflaeche& f) {
  if (const char* name = name_suchen(flaechennamen, f.typ)) {
    std::printf("\n\n   FLAECHENNUMMER: #%i FLAECHENTYP: %s (%i)", f.nummer, name, f.typ);
    // Another dependence on the order of the constants: the types from ZYLINDER to TORUS have
    // radii, and the test below adds the plane to those described by their axes.
    if (f.typ >= ZYLINDER && f.typ <= TORUS) std::printf(" RADIEN: %.4f %.4f", f.radius[0], f.radius[1]);
    if (f.typ == ZUGFLAECHE) std::printf(" VEKTOR: %.4f %.4f %.4f %.4f", f.weg, f.achsen.z.x, f.achsen.z.y, f.achsen.z.z);
    std::printf("\n");
  }
  if (f.typ <= TORUS) {
    vektor_ausgeben("   STUETZPUNKT", f.achsen.ursprung);
    vektor_ausgeben("   RICHTUNG1", f.achsen.z);
    vektor_ausgeben("   RICHTUNG2", f.achsen.x);
  } else if (f.typ == ZUGFLAECHE) {
    linie_ausgeben(f.linie);
  } else if (f.typ != DREHFLAECHE) {
    std::printf("     PUNKTE: %i %i ORDNUNG: %i %i\n", f.spline[0].punktanzahl(), f.spline[1].punktanzahl(), f.spline[0].ordnung,
                f.spline[1].ordnung);
    traeger_ausgeben({&f.spline[0], &f.spline[1]});
    punkte_ausgeben(f.punkte);
  }
  // Comes last for each type, since the caller prints the face's lines right below.
  std::printf("\n  LINIEN DER FLAECHE #%i:\n", f.nummer);
}

void advanced_face_ausgeben(int geometrie) {
  // Valid numbers start at 1. Others, and records that are no face, are passed over without a
  // message.
  if (geometrie < 1 || geometrie > geometrie_anzahl() || geometrietyp_lesen(geometrie) != GEOMETRIE_FLAECHE) return;
  flaeche_ausgeben(grundflaeche_im_satz(geometrie_lesen(geometrie)));
  for (const Grundlinie& linie : grundlinien_im_satz(geometrie_lesen(geometrie))) linie_ausgeben(linie);
}

// Samples 6 by 6 points with both parameters from 0 to 1, whatever part of the surface a face
// would use. Returns 0 when the file can't be opened, otherwise the result of closing it.
int grundflaeche_ausgeben(const Grundflaeche& f, const std::string& pfad) {
  constexpr int n = 6;
  Ausgabedatei datei;
  if (!datei_oeffnen(datei, pfad)) return 0;
  datei_schreiben(datei, "*NODE, NSET=ALL\n");
  for (int k = 0; k < n * n; ++k) {
    // The remainder runs along the first parameter, the quotient along the second: k = 8 gives
    // (0.4, 0.2) and becomes node 9.
    const Vektor p = flaechenpunkt_bestimmen(f, {k % n / (n - 1.), k / n / (n - 1.)});
    datei_schreiben(datei, formatiert(" %8i, %14.6f, %14.6f, %14.6f\n", k + 1, p.x, p.y, p.z));
  }
  datei_schreiben(datei, "*ELEMENT, ELSET=VIERECK, TYPE=S4\n");
  // The last node of a row starts no element, and the last row is left out by the loop's end,
  // which makes 25 elements. k = 0 joins nodes 1, 2, 8, 7; k = 5 is skipped, and k = 6 gives
  // element 6 with 7, 8, 14, 13.
  for (int k = 0, nummer = 0; k < n * (n - 1); ++k)
    if (k % n < n - 1)
      datei_schreiben(datei, formatiert(" %8i, %8i, %8i, %8i, %8i\n", ++nummer, k + 1, k + 2, k + n + 2, k + n + 1));
  datei_schreiben(datei, "*SHELL SECTION, ELSET=VIERECK\n, 1.0, 5\n");
  return datei_schliessen(datei);
}

}  // namespace korvex
