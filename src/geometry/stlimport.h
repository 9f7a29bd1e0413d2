// A facet file becomes part of the model: read, meshed and filled as the import dialog asks.
//
//   const Importergebnis e = stldatei_importieren({"halter.stl", ELEMENTGROESSE_VORGEBEN_UND_OPTIMIEREN, 2.5, FLAECHEN | VOLUMEN,
//   1}); if (e.meldung) ...       // with the bodies concerned: "STL-Flaechen2, STL-Flaechen5"
#pragma once

#include <string>

namespace korvex {

enum Stlmodus {
  FACETTEN_UEBERNEHMEN,
  ELEMENTGROESSE_VORGEBEN,                // tetrahedra of this edge length, the surface is divided with them
  ELEMENTGROESSE_VORGEBEN_UND_OPTIMIEREN  // new surface elements of this edge length
};
enum Elementarten { FLAECHEN = 1, VOLUMEN = 2 };

struct Stlauftrag {
  std::string datei;
  Stlmodus modus;
  double kantenlaenge;  // 0 = from the part. Facets that stay have no use for it
  int arten;
  double faktor;
};

struct Importergebnis {
  const char* meldung = nullptr;  // the system's own words, to be translated
  std::string betroffene = {};    // stands in the place of its %s, or follows after a colon; may be empty
  double groesse = 0;             // the element size that was taken, 0 = there was none
  std::string einheit = {};       // of the lengths in the file, when it isn't mm: they have been converted
};

inline constexpr char MELDUNG_KEINE_GEOMETRIE[] = "die Datei enthaelt keine lesbare Geometrie";  // the model is as before
inline constexpr char MELDUNG_NUR_BAUGRUPPE[] =                                                  // likewise
    "die Datei enthaelt keine lesbare Geometrie. Sie ist eine Baugruppe, deren Teile in anderen Dateien stehen";
inline constexpr char MELDUNG_ZU_FEIN[] = "die Elementgroesse ist zu klein: moeglich ist %s";  // likewise
inline constexpr char MELDUNG_OHNE_VOLUMEN[] =
    "bei Teilbauteilen koennen keine Volumenelemente erzeugt werden. Die Oberflaechen werden ausgegeben";
inline constexpr char MELDUNG_NICHT_GESCHLOSSEN[] =
    "bei Teilbauteilen koennen keine Volumenelemente erzeugt werden, da sie nicht geschlossen sind. Die Oberflaechen werden "
    "ausgegeben";
inline constexpr char MELDUNG_ZU_GROB[] =  // the surfaces are closed, but cross where a wall is thin, or take too long
    "bei Teilbauteilen koennen keine Volumenelemente erzeugt werden. Die Oberflaechen werden ausgegeben: %s. Eine andere "
    "Elementgroesse kann helfen";
inline constexpr char MELDUNG_VOLLER_ORDNER[] =
    "bei Teilbauteilen koennen keine Volumenelemente erzeugt werden: in den Ordner %s kann nicht geschrieben werden. Die "
    "Oberflaechen werden ausgegeben";
inline constexpr char MELDUNG_VERZERRT[] =
    "eine Berechnung lehnt Elemente ab, da sie zu verzerrt sind: %s. Eine andere Elementgroesse kann helfen";
inline constexpr char MELDUNG_FACETTEN_VERZERRT[] =
    "eine Berechnung lehnt Elemente ab, da sie zu verzerrt sind: %s. \"vorgeben und optimieren\" vernetzt die Oberflaeche neu";
inline constexpr char MELDUNG_FACETTEN_ZU_LANG[] =
    "die Dreiecke der Datei sind viel zu lang fuer eine Berechnung: das Bauteil waere zu steif, seine Spannungen zu klein. "
    "\"vorgeben und optimieren\" vernetzt die Oberflaeche neu";
inline constexpr char MELDUNG_VOLUMEN_UNGENAU[] =
    "die Elemente sind zu gross fuer die Form, das Volumen weicht ab: %s. Eine kleinere Elementgroesse hilft";
inline constexpr char MELDUNG_RADIEN_GROB[] =  // the largest of them
    "kleine Radien sind grob vernetzt, die Spannungen dort sind zu klein: bis %s mm. Eine kleinere Elementgroesse hilft";
inline constexpr char MELDUNG_WAENDE_GROB[] =
    "duenne Waende sind grob vernetzt, ihre Spannungen sind zu klein. Eine Elementgroesse von %s hilft";
inline constexpr char MELDUNG_ZU_WEIT_WEG[] =
    "das Bauteil liegt so weit vom Ursprung, dass seine Koordinaten gerundet werden: Form und Ergebnisse stimmen nicht. Im "
    "CAD-Programm naeher an den Ursprung legen";

Importergebnis stldatei_importieren(const Stlauftrag& auftrag);

}  // namespace korvex
