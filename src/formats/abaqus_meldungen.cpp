#include "formats/abaqus_meldungen.h"

#include <algorithm>
#include <string>

#include "formats/abaqus_token.h"
#include "formats/lesemeldungen.h"
#include "model/einstellungen.h"
#include "model/protokoll.h"
#include "model/text.h"

namespace korvex {

namespace {

struct Meldung {
  int code;
  const char* zeilen[3];  // %1 and %2 take the texts of the caller
};

// 70001, -70001, -35001 to -35003 and 90601 have no text: they show the line alone.
constexpr Meldung meldungen[] = {
    // General
    {1, {"Die ABAQUS Eingabedatei > %1 < kann nicht eingelesen werden"}},
    {-1, {"Die Dateneingabe > %1 < ist nicht notwendig und wird ignoriert"}},
    {2, {"Der Zahlenwert > %1 < kann nicht eingelesen werden"}},
    {-2, {"Das Keywort > %1 < ist nicht bekannt und wird ignoriert"}},
    {3, {"Die Angabe > %1 < aendert das Modell und wird nicht unterstuetzt"}},
    {4, {"Der Name > %1 < ist mehrfach vergeben und damit nicht eindeutig"}},
    // *NODE
    {10001, {"Der Eintrag > %1 < in der NODE-Definition ist doppelt"}},
    {-10001, {"Der Eintrag > %1 < in der NODE-Definition ist unbekannt", "und wird ignoriert"}},
    {10002, {"Die Knotennummer > %1 < in der NODE-Definition muss groesser null sein"}},
    {-10002, {"Die Zuweisung des Knotensets > %1 < wird in der NODE-Definition ignoriert"}},
    {10003, {"Es ist mehr als ein Knoten mit der Nummer > %1 < definiert"}},
    {10004, {"In der NODE-Definition ist der SYSTEM-Eintrag  > %1 < nicht zulaessig"}},
    // *NSET
    {20001, {"Der Eintrag > %1 < in der NSET-Definition ist doppelt"}},
    {-20001, {"Der Eintrag > %1 < in der NSET-Definition ist unbekannt", "und wird ignoriert"}},
    {20002, {"Es existiert eine NSET-Definition ohne Knotensetnamen"}},
    {-20002, {"Der Knoten > %1 < in der NSET-Definition ist doppelt"}},
    {20003, {"Der in der NSET-Definition angegebene Knoten > %1 < existiert nicht"}},
    {20004,
     {"Das Increment > %1 < in der NSET-Definition vom Type GENERATE muss groesser",
      "null und der Quotient (Endknoten-Anfangsknoten)/Increment eine ganze Zahl sein"}},
    // *ELEMENT
    {30001, {"In der Element-Definition passt der Elementtyp > %1 < nicht zur ", "definierten Section > %2 <"}},
    {-30001, {"Der Eintrag > %1 < in der ELEMENT-Definition ist unbekannt", "und wird ignoriert"}},
    {30002, {"Es existiert eine ELEMENT-Definition ohne Elset"}},
    {30003, {"Es existiert eine ELEMENT-Definition ohne TYPE"}},
    {30004, {"Der Eintrag > %1 < in der ELEMENT-Definition ist doppelt"}},
    {30005, {"Die in der ELEMENT-Definition angegebene Section > %1 < existiert nicht"}},
    {30006, {"Der in der Element-Definition angegebene Elementtyp > %1 < ist unbekannt"}},
    {30007, {"Die Elementnummer > %1 < muss groesser null sein"}},
    {30008, {"Der Knoten > %1 < im Element > %2 < existiert nicht"}},
    {30009, {"Der Knoten > %1 < ist im Element > %2 < zu viel"}},
    {30010, {"Im Element > %1 < sind zu wenig Knoten definiert"}},
    {30011, {"Im Element > %1 < ist der Knoten > %2 < doppelt"}},
    {30012, {"Das Element > %1 < hat ein Volumen > %2 < kleiner gleich null"}},
    {30013, {"Im Element > %1 < ist der kleinste Winkel > %2 < zu klein"}},
    {30014, {"Im Element > %1 < ist der groesste Winkel > %2 < zu gross"}},
    {30015, {"Im Element > %1 < ist das Kantenverhaeltnis > %2 < zu gross"}},
    {30016, {"Im Element > %1 < ist der Verwindungswinkel > %2 < zu gross"}},
    {30017, {"Das Balkenelement > %1 < ist parallel zum Orientierungsvektor"}},
    {30018, {"Es ist mehr als ein Element mit der Nummer > %1 < definiert"}},
    // *COUPLING and the definitions that follow it
    {35001, {"In der COUPLING-Definition ist die Constraintname > %1 < doppelt"}},
    {35002, {"In der COUPLING-Definition existiert der Referenzknoten > %1 < nicht"}},
    {35003, {"In der COUPLING-Definition ist der Referenzknoten > %1 < doppelt"}},
    {35004, {"In der COUPLING-Definition ist der Surfacename > %1 < doppelt"}},
    {35005, {"In der COUPLING-Definition ist der Orientierung > %1 < doppelt"}},
    {35006, {"In der COUPLING-Definition ist kein Constraintname definiert"}},
    {35007, {"In der COUPLING-Definition ist keine Surface definiert"}},
    {35008, {"In der COUPLING-Definition ist kein Referenzknoten definiert"}},
    {35009, {"Die Definition > %1 < darf einer COUPLING-Definition nicht folgen"}},
    {35010, {"Einer COUPLING-Definition muss eine KINEMATIC-, DISTRIBUTING-,", "TRANSLATION- oder ROTATION-Definition folgen"}},
    {35011,
     {"In der KINEMATIC-, DISTRIBUTING-, TRANSLATION- oder ROTATION-Definition",
      "muss der erste Freiheitsgrad > %1 < zwischen eins und sechs liegen"}},
    {35012,
     {"In der KINEMATIC-, DISTRIBUTING-, TRANSLATION- oder ROTATION-Definition",
      "muss der letzte Freiheitsgrad > %1 < zwischen eins und sechs liegen"}},
    {35013,
     {"In der KINEMATIC-, DISTRIBUTING-, TRANSLATION- oder ROTATION-Definition",
      "muss der erste Freiheitsgrad kleiner gleich dem letzten sein"}},
    {35014, {"In der SURFACE-Definition ist der Surfacename > %1 < doppelt"}},
    {35015, {"In der SURFACE-Definition ist der Typ > %1 < unzulaessig"}},
    {35016, {"In der SURFACE-Definition ist die Typangabe > %1 < doppelt"}},
    {35017, {"Die SURFACE > %1 < bezieht sich auf eine COUPLING-Definition", "und muss vom Typ=Node"}},
    {35018, {"In der SURFACE-Definition existiert der Knoten > %1 < nicht"}},
    {35019, {"In der SURFACE-Definition ist der Knoten > %1 < doppelt"}},
    {35020, {"In der SURFACE-Definition muss die Flaeche/Gewichtung > %1 < groesser", "null sein"}},
    {35021, {"In der Coupling-Definition muss die Achse > %1 < eins, zwei oder", "drei sein"}},
    {35022, {"In der Coupling-Definition ist die Achsdefinition > %1 < doppelt"}},
    {35023, {"Die Orientierung > %1 < in der COUPLING-Definition existiert nicht"}},
    {35024, {"Die SURFACE-Definition > %1 < ist nicht vorhanden"}},
    {35025,
     {"In der COUPLING-Definition > %1 < ist der Knoten > %2 < der REF NODE", "und ein Knoten der dazugehoerenden SURFACE"}},
    {-35025,
     {"In der COUPLING-Definition > %1 < ist der Knoten > %2 < der REF NODE",
      "und der einzige Knoten der dazugehoerenden SURFACE, die Definition wird vernachlaessigt"}},
    // *KINEMATIC COUPLING
    {35031, {"In der KINEMATIC COUPLING-Definition existiert der Referenzknoten > %1 < nicht"}},
    {-35031, {"Der Eintrag > %1 < in der KINEMATIC COUPLING-Definition ist unbekannt", "und wird ignoriert"}},
    {35032, {"In der KINEMATIC COUPLING-Definition ist der Referenzknoten > %1 < doppelt"}},
    {35033, {"In der KINEMATIC COUPLING-Definition ist kein Referenzknoten definiert"}},
    {35034, {"In der KINEMATIC COUPLING-Definition existiert der Knoten > %1 < nicht"}},
    {35035, {"In der KINEMATIC COUPLING-Definition ist der Knoten > %1 < doppelt"}},
    {35036, {"In der KINEMATIC COUPLING-Definition miss der erste", "Freiheitsgrad > %1 < zwischen eins und sechs liegen"}},
    {35037, {"In der KINEMATIC CUOPLING-Definition miss der letzte", "Freiheitsgrad > %1 < zwischen eins und sechs liegen"}},
    {35038, {"In der KINEMATIC COUPLING-Definition muss der erste Freiheitsgrad", "kleiner gleich dem letzten sein"}},
    // *TIE
    {35101, {"Der Eintrag > %1 < in der TIE-Definition ist doppelt"}},
    {-35101, {"Der Eintrag > %1 < in der TIE-Definition ist unbekannt", "und wird ignoriert"}},
    {35102, {"In der TIE-Definition muss die Adjustdefinition  > %1 < YES oder NO sein"}},
    {35103, {"In der TIE-Definition ist kein Tiename definiert"}},
    {35104, {"Die Surface > %1 < in der TIE-Definition existiert nicht"}},
    // *SURFACE
    {35111, {"Der Eintrag > %1 < in der Surface-Definition ist doppelt"}},
    {-35111, {"Der Eintrag > %1 < in der SURFACE-Definition ist unbekannt", "und wird ignoriert"}},
    {35112, {"Der Knotenset > %2 < in der Surface-Definition > %1 < existiert nicht"}},
    {35113, {"Der Elementset > %2 < in der Surface-Definition > %1 < existiert nicht"}},
    {35114, {"Die Seite > %2 < in der Surface-Definition > %1 < muss S1,S2,.. oder S6 sein"}},
    {35115, {"Die Surface > %1 < muss vom Typ NODE oder ELEMENT sein"}},
    {35116, {"Die Surface > %1 < ist eine Mastersurface einer TIE-Definition", "und muss vom Typ ELEMENT sein"}},
    // Nodes of a *TIE
    {-35121,
     {"Der Knoten > %2 < in der TIE-Definition > %1 < wurde bereits in", "einer vorausgegangenen TIE-Definition angebunden"}},
    {-35122,
     {"Der Knoten > %2 < in der TIE-Definition > %1 < hat einen zu großen",
      "Abstand zur Mastersurface und kann nicht angebunden werden"}},
    {-35123,
     {"Der Knoten > %2 < in der TIE-Definition > %1 < ist Teil der",
      "Slavesurface und Teil der Mastersurface und kann nicht angebunden werden"}},
    {-35124,
     {"Der Knotenset > %2 < in der TIE-Definition > %1 < nennt nur Ecken von",
      "Elementflaechen: die Knoten zwischen ihnen sind frei"}},
    // *ELSET
    {40001, {"Der Eintrag > %1 < in der ELSET-Definition ist doppelt"}},
    {-40001, {"Der Eintrag > %1 < in der ELSET-Definition ist unbekannt", "und wird ignoriert"}},
    {40002, {"Es existiert eine ELSET-Definition ohne Elsetnamen"}},
    {-40002, {"Das Element > %1 < in der ELSET-Definition ist doppelt"}},
    {40003, {"Das in der ELSET-Definition angegebene Element > %1 < existiert nicht"}},
    {40004,
     {"Das Increment > %1 < in der ELSET-Definition vom Type GENERATE muss groesser",
      "null und der Quotient (Endelement-Anfangselement)/Increment eine ganze Zahl sein"}},
    // *BEAM SECTION
    {50101, {"Es ist eine BEAM SECTION ohne Elset definiert"}},
    {-50101, {"Der Eintrag > %1 < in der BEAM SECTION-Definition ist unbekannt ", "und wird ignoriert"}},
    {50102, {"Es ist eine BEAM SECTION ohne Material definiert"}},
    {50103, {"Der Eintrag > %1 < in der BEAM SECTION ist doppelt"}},
    {50104, {"Es ist bereits eine Section mit dem Elset > %1 < definiert"}},
    {50105, {"Das in der BEAM SECTION-Definition angegebene", "Material > %1 < existiert nicht"}},
    {50106, {"Der in der BEAM SECTION-Definition angegebene Sectiontyp > %1 < ist", "nicht bekannt"}},
    {50107, {"Der in der BEAM SECTION-Definition angegebene Querschnitt > %1 < muss", "groesser null sein"}},
    {50108, {"Das in der BEAM SECTION-Definition angegebene", "Flaechentraegheitsmoment > %1 < muss groesser null sein"}},
    {50109,
     {"Das in der BEAM SECTION-Definition angegebene Deviationsmoment", "> %1 < erfuellt die Bedingung Iyz*Iyz < Iy*Iz nicht"}},
    {50110, {"Das in der BEAM SECTION-Definition angegebene", "Torsionstraegheitsmoment > %1 < muss groesser null sein"}},
    {50111, {"Der in der BEAM SECTION-Definition angegebene", "Radius > %1 < muss groesser null sein"}},
    {50112, {"Der in der BEAM SECTION-Definition angegebene Orientierungsvektor", "ist ein Nullvektor"}},
    {50113, {"Die in der BEAM SECTION-Definition angegebene", "Wandstaerke > %1 < muss groesser null sein"}},
    {50114, {"Die in der BEAM SECTION-Definition angegebene", "Wandstaerke > %1 < muss kleiner als der Radius sein"}},
    {-50115, {"In der BEAM SECTION-Definition fehlen Abmessungen. Gerechnet wird", "mit dem Querschnitt > %1 <"}},
    // *SHELL SECTION and *SHELL GENERAL SECTION
    {50201, {"Es ist eine SHELL SECTION oder eine SHELL GENERAL SECTION ohne Elset definiert"}},
    {-50201,
     {"Der Eintrag > %1 < in der SHELL SECTION- oder in der SHELL GENERAL",
      "SECTION-Definition ist unbekannt und wird ignoriert"}},
    {50202, {"Es ist eine SHELL SECTION oder eine SHELL GENERAL SECTION ohne Material definiert"}},
    {50203,
     {"Die SHELL SECTION- oder SHELL GENERAL SECTION-Definition hat", "eine Materialdefinition und eine Composite-Definition"}},
    {50204, {"Der Eintrag > %1 < in der SHELL SECTION- oder in der", "SHELL GENERAL SECTION-Definition ist doppelt"}},
    {50205, {"Es ist bereits eine Section mit dem Elset > %1 < definiert"}},
    {50206, {"Das in der SHELL SECTION- oder SHELL GENERAL SECTION-Definition", "angegebene Material > %1 < existiert nicht"}},
    {50207, {"In der SHELL SECTION- oder SHELL GENERAL SECTION-Definition", "sind keine Datenparameter definiert"}},
    {50208,
     {"In der SHELL GENERAL- oder SHELL GENERAL SECTION-Definition mit der",
      "Materialdefinition sind mehr als eine Datenzeilen angegeben"}},
    {50209,
     {"Die in der SHELL GENERAL- oder SHELL GENERAL SECTION-Definition", "angegebene Dicke > %1 < muss groesser null sein"}},
    {50210,
     {"Die in der SHELL SECTION-Definition angegebene Anzahl > %1 < von",
      "Integrationspunkten muss groesser gleich zwei und kleiner gleich fuenf sein"}},
    {50211,
     {"In der SHELL SECTION- oder SHELL GENERAL SECTION-Definition mit der",
      "Composite-Definition fehlt das notwendige Material"}},
    {50212,
     {"Der in der SHELL SECTION- oder SHELL GENERAL SECTION-Definition mit der",
      "Composite-Definition angegebene Orientierungswinkel > %1 <", "muss groesser gleich -90 und kleiner gleich 90 sein"}},
    {50213, {"Die in der SHELL SECTION- oder SHELL GENERAL SECTION-Definition", "angegebene Orientation > %1 < existiert nicht"}},
    // *SOLID SECTION
    {50301, {"Es ist eine SOLID SECTION-Definition ohne Elset definiert"}},
    {-50301, {"Der Eintrag > %1 < in der SOLID SECTION-Definition ist unbekannt", "und wird ignoriert"}},
    {50302, {"Es ist eine SOLID SECTION-Definition ohne Material definiert"}},
    {50303, {"Der Eintrag > %1 < in der SOLID SECTION-Definition ist doppelt"}},
    {50304, {"Es ist bereits eine Section mit dem Elset > %1 < definiert"}},
    {50305, {"Das in der SOLID SECTION-Definition angegebene", "Material > %1 < existiert nicht"}},
    {50306, {"In der SOLID SECTION-Definition sind mehr als eine Datenzeile angegeben"}},
    {50307,
     {"Die in der SOLID SECTION-Definition angegebene Querschnittsflaeche", "fuer Zugstaebe > %1 < muss groesser null sein"}},
    {50308, {"Die in der SOLID SECTION-Definition angegebene", "Orientation > %1 < existiert nicht"}},
    // *MASS
    {50401, {"Es ist eine MASS-Definition ohne Elset definiert"}},
    {-50401, {"Der Eintrag > %1 < in der MASS-Definition ist unbekannt und ", "wird ignoriert"}},
    {50402, {"Es ist bereits eine Section mit dem Elset > %1 < definiert"}},
    {50403, {"Der Eintrag > %1 < in der MASS-Definition ist doppelt"}},
    {50404, {"Die Masse > %1 < in der MASS-Definition muss groesser null sein"}},
    // *SECTION PHYSICS
    {51001, {"Der Physiktyp > %1 < in der SECTION PHYSICS-Definition ist unbekannt"}},
    {-51001, {"Der Eintrag > %1 < in der SECTION PHYSICS-Definition ist unbekannt", "und wird ignoriert"}},
    {51002, {"Der Eintrag > %1 < in der SECTION PHYSICS-Definition ist doppelt"}},
    {51003, {"Die Property > %1 < in der SECTION PHYSICS-Definition existiert nicht"}},
    {51004, {"Der Physiktyp Fluid ist fuer die Property > %1 < nicht zulaessig"}},
    // *SECTION ROTATION
    {51011, {"Die Achsennummer > %1 < in der SECTION ROTATION-Definition muss 1, 2 oder 3 sein"}},
    {-51011, {"Der Eintrag > %1 < in der SECTION ROTATION-Definition ist unbekannt", "und wird ignoriert"}},
    {51012, {"Der Eintrag > %1 < in der SECTION ROTATION-Definition ist doppelt"}},
    {51013, {"Die Winkelgeschwindigkeit > %1 < in der SECTION ROTATION-Definition muss ungleich null sein"}},
    {51014, {"Die Amplitude > %1 < in der SECTION ROTATION-Definition existiert nicht"}},
    {51015, {"Die Property > %1 < in der SECTION ROTATION-Definition existiert nicht"}},
    {51016, {"Die Property > %1 < in der SECTION ROTATION-Definition ist keine Volumenproperty"}},
    // *SECTION REFINEMENT
    {51021, {"Der Level > %1 < in der SECTION REFINEMENT-Definition ist nicht zulaessig"}},
    {-51021, {"Der Eintrag > %1 < in der SECTION REFINEMENT-Definition ist unbekannt", "und wird ignoriert"}},
    {51022, {"Der Eintrag > %1 < in der SECTION REFINEMENT-Definition ist doppelt"}},
    {-51022, {"Die SECTION REFINEMENT-Definition hat keine Wirkung: gerechnet wird", "mit den Elementen, wie sie sind"}},
    {51023, {"Die Property > %1 < in der SECTION REFINEMENT-Definition existiert nicht"}},
    {51024, {"Die Property > %1 < in der SECTION REFINEMENT-Definition", "muss vom Physiktyp Fluid sein"}},
    // *MATERIAL
    {60001, {"Es ist ein Material ohne Namen definiert"}},
    {-60001, {"Der Eintrag > %1 < in der MATERIAL-Definition ist unbekannt", "und wird ignoriert"}},
    {60002, {"Es ist bereits eine Material mit dem Namen > %1 < definiert"}},
    {60003, {"Der Eintrag > %1 < in der MATERIAL-Definition ist doppelt"}},
    // *ELASTIC
    {60101, {"In der ELASTIC-Definition ist der Typ > %1 < unbekannt"}},
    {-60101,
     {"In der MATERIAL-Definition mit dem Materialnamen > %1 < ist bereits",
      "eine ELASTIC-Definition oder eine HYPERELASTIC-Definition vorhanden"}},
    {60102, {"In der ELASTIC-Definition ist die Typdefinition > %1 < doppelt"}},
    {-60102, {"Der Eintrag > %1 < in der ELASTIC-Definition ist unbekannt", "und wird ignoriert"}},
    {60103, {"In der ELASTIC-Definition sind keine Daten definiert"}},
    {60104, {"In der ELASTIC-Definition muss der E-Modul > %1 < groesser", "null sein"}},
    {60105, {"In der ELASTIC-Definition muss die Querkontraktionszahl > %1 <", "groesser -1 und kleiner, gleich 0.5 sein"}},
    {60106, {"In der ELASTIC-Definition muss die Temperatur > %1 < im", "Vergleich zur vorigen Zeile aufsteigend sein"}},
    {60107, {"In der ELASTIC-Definition muss die Querkontraktionszahl > %1 <", "kleiner der Wurzel der beide E-Module sein"}},
    {60108, {"In der ELASTIC-Definition muss der G-Modul > %1 < groesser", "null sein"}},
    {60109,
     {"In der ELASTIC-Definition muss die Querkontraktionszahl > %1 < die",
      "Kompatibiltaetsformel 1-v12*v21-v23*v32-v31*v31-2*v21*v32*v13 > 0 erfuellen"}},
    // *HYPERELASTIC
    {60121, {"In der HYPERELASTIC-Definition ist die Typdefinition > %1 < doppelt"}},
    {-60121, {"Der Eintrag > %1 < in der HYPERELASTIC-Definition ist unbekannt", "und wird ignoriert"}},
    {60122, {"In der HYPERELASTIC-Definition sind keine Daten definiert"}},
    {60123, {"In der HYPERELASTIC-Definition muss die Konstante C10 > %1 < groesser", "null sein"}},
    {60124, {"In der HYPERELASTIC-Definition muss die Konstante D1 > %1 < groesser", "null sein"}},
    {60125, {"In der HYPERELASTIC-Definition muss die Temperatur > %1 < im", "Vergleich zur vorigen Zeile aufsteigend sein"}},
    // *DENSITY
    {60201, {"In der DENSITY-Definition sind keine Daten definiert"}},
    {-60201, {"In der MATERIAL-Definition mit dem Materialnamen > %1 < ist bereits", "eine DENSITY-Definition vorhanden"}},
    {60202, {"In der DENSITY-Definition muss die Dichte > %1 <", "groesser null sein"}},
    {-60202, {"Der Eintrag > %1 < in der DENSITY-Definition ist unbekannt", "und wird ignoriert"}},
    {60203, {"In der DICHTE-Definition muss die Temperatur > %1 < im", "Vergleich zur vorigen Zeile aufsteigend sein"}},
    // *EXPANSION
    {60301, {"In der EXPANSION-Definition ist der Typ > %1 < unbekannt"}},
    {-60301, {"In der MATERIAL-Definition mit dem Materialnamen > %1 < ist bereits", "eine EXPANSION-Definition vorhanden"}},
    {60302, {"In der EXPANSION-Definition ist die Typdefinition > %1 < doppelt"}},
    {-60302, {"Der Eintrag > %1 < in der EXPANSION-Definition ist unbekannt", "und wird ignoriert"}},
    {60303, {"In der EXPANSION-Definition sind keine Daten definiert"}},
    {60304, {"In der EXPANSION-Definition muss die Temperatur > %1 < im", "Vergleich zur vorigen Zeile aufsteigend sein"}},
    // *VISCOSITY
    {60401, {"In der VISCOITY-Definition sind keine Daten definiert"}},
    {-60401, {"In der MATERIAL-Definition mit dem Materialnamen > %1 < ist bereits", "eine VISCOSITY-Definition vorhanden"}},
    {60402, {"In der VISCOSITY-Definition muss die Viskositaet > %1 <", "groesser null sein"}},
    {-60402, {"Der Eintrag > %1 < in der VISCOSITY-Definition ist unbekannt", "und wird ignoriert"}},
    {60403, {"In der VISCOSITY-Definition muss die Temperatur > %1 < im", "Vergleich zur vorigen Zeile aufsteigend sein"}},
    // *PERMEABILITY
    {60501, {"In der PERMEABILITY-Definition ist der Typ > %1 < unbekannt"}},
    {-60501, {"In der MATERIAL-Definition mit dem Materialnamen > %1 < ist bereits", "eine PERMEABILITY-Definition vorhanden"}},
    {60502, {"In der PERMEABILITY-Definition ist die Typdefinition > %1 < doppelt"}},
    {-60502, {"Der Eintrag > %1 < in der PERMEABILITY-Definition ist unbekannt", "und wird ignoriert"}},
    {60503, {"In der PERMEABILITY-Definition sind keine Daten definiert"}},
    {60504, {"In der PERMEABILITY-Definition muss die Temperatur > %1 < im", "Vergleich zur vorigen Zeile aufsteigend sein"}},
    {60505, {"In der PERMEABILITY-Definition muss die", "Permeabilitaet > %1 < groesser null sein"}},
    // *CONDUCTIVITY
    {60601, {"In der CONDUCTIVITY-Definition ist der Typ > %1 < unbekannt"}},
    {-60601, {"In der MATERIAL-Definition mit dem Materialnamen > %1 < ist bereits", "eine CONDUCTIVITY-Definition vorhanden"}},
    {60602, {"In der CONDUCTIVITY-Definition ist die Typdefinition > %1 < doppelt"}},
    {-60602, {"Der Eintrag > %1 < in der CONDUCTIVITY-Definition ist unbekannt", "und wird ignoriert"}},
    {60603, {"In der CONDUCTIVITY-Definition sind keine Daten definiert"}},
    {60604, {"In der CONDUCTIVITY-Definition muss die Temperatur > %1 < im", "Vergleich zur vorigen Zeile aufsteigend sein"}},
    // *SPECIFIC HEAT
    {60701, {"In der SPECIFIC HEAT-Definition sind keine Daten definiert"}},
    {-60701, {"In der MATERIAL-Definition mit dem Materialnamen > %1 < ist bereits", "eine SPECIFIC HEAT-Definition vorhanden"}},
    {60702, {"In der SPECIFIC HEAT-Definition muss die Waermekapazitaet > %1 <", "groesser null sein"}},
    {-60702, {"Der Eintrag > %1 < in der SPECIFIC HEAT-Definition ist unbekannt", "und wird ignoriert"}},
    {60703, {"In der SPECIFIC HEAT-Definition muss die Temperatur > %1 < im", "Vergleich zur vorigen Zeile aufsteigend sein"}},
    // *PLASTIC
    {60801, {"In der PLASTIC-Definition sind keine Daten definiert"}},
    {-60801, {"Der Eintrag > %1 < in der PLASTIC-Definition ist unbekannt", "und wird ignoriert"}},
    {-60802, {"In der MATERIAL-Definition mit dem Materialnamen > %1 < ist bereits", "eine PLASTIC-Definition vorhanden"}},
    {60802, {"In der PLASTIC-Definition muss die Spannung > %1 < groesser", "null sein"}},
    {60803, {"In der PLASTIC-Definition muss die Dehnuung > %1 < groesser", "gleich null sein"}},
    {60804, {"In der PLASTIC-Definition muss die erste Dehnuung > %1 < gleich", "null sein"}},
    {60805,
     {"In der PLASTIC-Definition muss die Dehnung > %1 < innerhalb",
      "eines Temperaturbereiches im Vergleich zur vorigen Zeile aufsteigend sein"}},
    {60806,
     {"In der PLASTIC-Definition muss die Temperatur > %1 < innerhalb",
      "eines Spannungs-Dehnungsgraf, der mit der Dehnung null beginnt, konstant sein"}},
    {60811, {"In der PLASTIC-Definition ist die Verfestigung > %1 < unbekannt"}},
    {60812, {"In der PLASTIC-Definition ist die Verfestigung > %1 < doppelt"}},
    // *BOUNDARY
    {80001, {"In der BOUNDARY-Definition ist der TYPE > %1 < unbekannt"}},
    {-80001, {"Der Eintrag > %1 < in der BOUNDARY-Definition ist unbekannt", "und wird ignoriert"}},
    {80002, {"Der Eintrag > %1 < in der BOUNDARY-Definition ist doppelt"}},
    {-80002, {"In der BOUNDARY-Definition ist der Eintrag > %1 < ueberzaehlig", "und wird ignoriert"}},
    {80003, {"Der Knoten > %1 < in der BOUNDARY-Definition existiert nicht"}},
    {-80003,
     {"In der BOUNDARY-Definition vom Typ ROTATION ist die Angabe der", "Amplitude > %1 < unzulaessig. Sie wird ignoriert"}},
    {80004, {"Der Knotenset > %1 < in der BOUNDARY-Definition existiert nicht"}},
    {80005, {"Der erste Freiheitsgrad > %1 < in der BOUNDARY-Definition muss", "zwischen eins und sechs liegen"}},
    {80006, {"Der letzte Freiheitsgrad > %1 < in der BOUNDARY-Definition muss", "zwischen eins und %2 liegen"}},
    {80007, {"In der BOUNDARY-Definition muss der erste Freiheitsgrad kleiner", "gleich dem letzten sein"}},
    {80008, {"Die Amplitude > %1 < in der BOUNDARY-Definition existiert nicht"}},
    {80009, {"Die Drehachsendefinition > %1 < muss eins, zwei oder drei sein"}},
    // *CLOAD
    {80101, {"Der Knoten > %1 < in der CLOAD-Definition existiert nicht"}},
    {-80101, {"Der Eintrag > %1 < in der CLOAD-Definition ist unbekannt", "und wird ignoriert"}},
    {80102, {"Der Knotenset > %1 < in der CLOAD-Definition existiert nicht"}},
    {-80102, {"In der CLOAD-Definition ist der Eintrag > %1 < ueberzaehlig", "und wird ignoriert"}},
    {80103, {"Der Freiheitsgrad > %1 < in der CLOAD-Definition muss zwischen", "eins und sechs liegen"}},
    {80104, {"Die Amplitude > %1 < in der CLOAD-Definition existiert nicht"}},
    {80105, {"Der Eintrag > %1 < in der CLOAD-Definition ist doppelt"}},
    // *DLOAD and *DWALL
    {80201, {"Das Element > %1 < in der DLOAD-Definition existiert nicht"}},
    {-80201, {"Der Eintrag > %1 < in der DLOAD-Definition ist unbekannt", "und wird ignoriert"}},
    {80202, {"Die Elementseite > %1 < kann in der DLOAD-Definition nicht zugeordnet werden"}},
    {-80202, {"Der Eintrag > %1 < in der DWALL-Definition ist unbekannt", "und wird ignoriert"}},
    {80203, {"Die Angabe > %1 < in der DLOAD-Definition ist nicht zulaessig"}},
    {-80203, {"In der DLOAD-Definition ist der Eintrag > %1 < ueberzaehlig", "und wird ignoriert"}},
    {80204, {"Das Element > %1 < in der DWALL-Definition existiert nicht"}},
    {-80204, {"In der DWALL-Definition ist der Eintrag > %1 < ueberzaehlig", "und wird ignoriert"}},
    {80205, {"Die Elementseite > %1 < kann in der DWALL-Definition nicht zugeordnet werden"}},
    {80206, {"Die Seitenzurodnung > %1 < in der DWALL-Definition ist nicht zulaessig"}},
    {80207, {"Der Wandabstand > %1 < in der DWALL-Definition muss groesser null sein"}},
    {80208, {"Die Flaechenlast > %1 < in der DLOAD-Definition muss ungleich null sein"}},
    {80209, {"Der Elementset > %1 < in der DLOAD-Definition existiert nicht"}},
    {80210, {"Die Amplitude > %1 < in der DLOAD-Definition existiert nicht"}},
    {80211, {"Der Eintrag > %1 < in der DLOAD-Definition ist doppelt"}},
    {80212, {"Der Eintrag > %1 < in der DWALL-Definition ist doppelt"}},
    {80213, {"Die Richtung der Schwerkraft in der DLOAD-Definition ist ein Nullvektor"}},
    // *TEMPERATURE
    {80401, {"In der TEMPERATURE-Definition ist die Amplitude > %1 < unbekannt"}},
    {-80401, {"Der Eintrag > %1 < in der TEMPERATURE-Definition ist unbekannt", "und wird ignoriert"}},
    {80402, {"Der Eintrag > %1 < in der TEMPERATURE-Definition ist doppelt"}},
    {-80402, {"In der TEMPERATURE-Definition ist der Eintrag > %1 < ueberzaehlig", "und wird ignoriert"}},
    {80403, {"Der Knoten > %1 < in der TEMPERATURE-Definition existiert nicht"}},
    {80404, {"Der Knotenset > %1 < in der TEMPERATURE-Definition existiert nicht"}},
    // *FSI NODE
    {80501, {"Der Knotenset > %1 < in der FSI NODE-Definition existiert nicht"}},
    {-80501, {"Der Eintrag > %1 < in der FSI NODE-Definition ist ueberzaehlig", "und wird ignoriert"}},
    {80502, {"In der FSI NODE-Definition ist der Eintrag > %1 < doppelt"}},
    // *CFSI
    {80511, {"Der Knoten > %1 < in der CFSI-Definition existiert nicht"}},
    {-80511, {"Der Eintrag > %1 < in der CFSI-Definition ist ueberzaehlig", "und wird ignoriert"}},
    {80512, {"In der CFSI-Definition muss der Knotenflaechenvektor > 0.0 0.0 0.0 < ungleich", "null sein"}},
    {80513, {"In der CFSI-Definition ist der Knoten > %1 < doppelt"}},
    // *MOVING INTERFACE
    {80551, {"In der MOVING INTERFACE-Definition ist der TYPE > %1 < unbekannt"}},
    {-80551, {"Der Eintrag > %1 < in der MOVING INTERFACE-Definition ist ueberzaehlig", "und wird ignoriert"}},
    {80552, {"In der MOVING INTERFACE-Definition ist der Eintrag > %1 < doppelt"}},
    {80553, {"In der MOVING INTERFACE-Definition muss die Richtung > %1 < 1, 2 oder 3 sein"}},
    {80554, {"In der MOVING INTERFACE-Definition muss die Teilung > %1 < grosser null sein"}},
    {80555, {"In der MOVING INTERFACE-Definition muss die Laenge > %1 < ungleich null sein"}},
    {80556, {"Der Knoten > %1 < in der MOVING INTERFACE-Definition existiert nicht"}},
    {80557, {"Der Knotenset > %1 < in der MOVING INTERFACE-Definition existiert nicht"}},
    {80558, {"Die Freiheitsgradangabe > %1 < in der MOVING INTERFACE-Definition muss", "VELOCITY, PRESSURE oder ALL sein"}},
    {80559, {"Der Elementset > %1 < in der MOVING INTERFACE-Definition existiert nicht"}},
    // *AMPLITUDE
    {80601, {"Der Eintrag > %1 < in der AMPLITUDE-Definition ist doppelt"}},
    {-80601, {"Der Eintrag > %1 < in der AMPLITUDE-Definition ist unbekannt", "und wird ignoriert"}},
    {80602, {"Der Definitiontyp > %1 < in der AMPLITUDE-Definition ist unbekannt"}},
    {-80602, {"In der AMPLITUDE-Definition vom Typ PERIODIC ist der", "Eintrag > %1 < ueberzaehlig und wird ignoriert"}},
    {80603, {"In einer AMPLITUDE-Definition ist kein Name angegeben"}},
    {80604, {"In der AMPLITUDE-Definition vom TYP TABULAR muss der", " Zeitwert > %1 < aufsteigend sein"}},
    {80605, {"In der AMPLITUDE-Definition vom Typ TABULAR muessen mindestens zwei", "Eintraege angegeben werden"}},
    {80606, {"In der AMPLITUDE-Definition vom Typ PERIODIC muss zumindest ein", "konstanter Wert angegeben werden"}},
    {80607, {"In der AMPLITUDE-Definition vom Typ TABULAR fehlt zum", "Zeitwert > %1 < der Faktor"}},
    // *TOPOLOGY OPTIMIZATION
    {80701, {"Die Anzahl > %1 < der Iterationen in der TOPOLOGY OPTIMIZATION-Definition", "muss groesser null sein"}},
    {-80701, {"In der TOPOLOGY OPTIMIZATION-Definition ist der Eintrag > %1 < unbekannt", "und wird ignoriert"}},
    {80702, {"Der Definitiontyp > %1 < in der TOPOLOGY OPTIMIZATION-Definition ist unbekannt"}},
    {80703, {"Der Fuellgrad > %1 < in der TOPOLOGY OPTIMIZATION-Definition", "muss groesser null sein"}},
    {80704, {"Die Section > %1 < in der TOPOLOGY OPTIMIZATION-Definition", "existiert nicht"}},
    {80705, {"Die Auszugsrichtung > %1 < in der TOPOLOGY OPTIMIZATION-Definition", "muss ungleich null sein"}},
    {80706, {"In der TOPOLOGY OPTIMIZATION-Definition muss eine Property angegeben werden"}},
    {80707, {"Der Elementset > %1 < in der TOPOLOGY OPTIMIZATION-Definition existiert nicht"}},
    {80708,
     {"Wird in einer TOPOLOGY OPTIMIZATION-Definition eine FIXED-Elementset definiert,",
      "muss auch eine CASTING DIRECTION angegeben sein"}},
    // *RADIUS OPTIMIZATION
    {80721, {"Die Anzahl > %1 < der Iterationen in der RADIUS OPTIMIZATION-Definition", "muss groesser null sein"}},
    {-80721, {"In der RADIUS OPTIMIZATION-Definition ist der Eintrag > %1 < unbekannt", "und wird ignoriert"}},
    {80722, {"Die Section > %1 < in der RADIUS OPTIMIZATION-Definition", "existiert nicht"}},
    {80723,
     {"Die Section > %1 < in der RADIUS OPTIMIZATION-Definition",
      "muss eine BEAM SECTION-Property mit SECTION=CIRC oder SECTION=PIPE sein"}},
    {80724, {"In der TOPOLOGY OPTIMIZATION-Definition muss eine Property angegeben werden"}},
    // *EQUATION
    {80801, {"Der Knoten > %1 < in der EQUATION-Definition existiert nicht"}},
    {80802, {"In der EQUATION-Definition muss am Knoten > %1 < der Freiheitsgrad groeser null sein"}},
    {80803, {"In der EQUATION-Definition muss am Knoten > %1 < ein Faktor ungleich null", "verwendet werden"}},
    {80804, {"In der EQUATION-Definition muessen mindestens 2 Eintrage definiert werden"}},
    // *INERTIA RELIEF
    {80811, {"In der INERTIA RELIEF-Definition muss der Freiheitsgrad > %1 < zwischen eins und sechs liegen"}},
    {80812, {"In der INERTIA RELIEF-Definition muss ein Freiheitsgrad angegeben sein"}},
    {80813, {"Es darf nur eine INERTIA RELIEF-Definition angegeben werden"}},
    // *CONTACT
    {80901, {"Es existiert eine CONTACT-Definition ohne Namen"}},
    {-80901, {"Der Eintrag > %1 < in der CONTACT-Definition ist unbekannt", "und wird ignoriert"}},
    {80902, {"In der CONTACT-Definition > %1 < ist die Namensangabe doppelt"}},
    {-80902, {"Der Eintrag > %1 < in der CONTACT-Definition ist ueberfluessig", "und wird ignoriert"}},
    {80903, {"In der CONTACT-Definition > %1 < ist die Reibungsdefinition doppelt"}},
    {-80903, {"Die CONTACT-Definition > %1 < verbindet dieselben Knotensets noch einmal", "und wird ignoriert"}},
    {80904, {"In der CONTACT-Definition > %1 < ist der Reibkoeffizient negativ"}},
    {80905, {"In der CONTACT-Definition > %1 < ist der Reibungstyp doppelt"}},
    {80906, {"Der Knotenset > %2 < in der CONTACT-Definition > %1 < existiet nicht"}},
    {80907, {"In der CONTACT-Definition > %1 < sind beide Knotensets identisch"}},
    {80908, {"In der CONTACT-Definition > %1 < beinhalten die beiden Knotensets", "ein oder mehr gleiche Knoten"}},
    {80909, {"In der CONTACT-Definition > %1 < ist kein oder nur ein Knotenset angegeben"}},
    {80910, {"In der CONTACT-Definition > %1 < enthaelt der Knotenset > %2 < keine Flaeche", "mit allen ihren Ecken"}},
    // *STEP and the procedure keywords
    {90001, {"Mehrere STEP-Definitionen sind nicht zulaessig"}},
    {-90001,
     {"Der Eintrag > %1 < in der STEP-Definition ist unbekannt und wird ignoriert.",
      "Grosse Verschiebungen berechnet *PARAMETER, NONLINEAR STRAIN"}},
    {90002, {"Mehrere END STEP-Definition sind nicht zulaessig"}},
    {90003,
     {"Es wurde bereits eine Berechnungsart definiert", "(STATIC, DYNAMIC, FREQUENCY, MODAL DYNAMIC),",
      "die Berechnungsdefinition > %1 < ist ueberzaehlig"}},
    // Solver settings of *PARAMETER
    {90101, {"Die Eingabe > %1 < ist bei der Turbulenz-Definiton nicht zulaessig"}},
    {90102, {"Die Anzahl der Iterationen > %1 < muss groesser null sein"}},
    {90103, {"Die Anzahl der Iterationen beim CG-Verfahren > %1 < muss groesser null sein"}},
    {90104, {"Die Toleranz beim CG-Verfahren > %1 < muss groesser null sein"}},
    {90105, {"Die dynamische Toleranz beim CG-Verfahren > %1 < muss groesser", "gleich null sein\n"}},
    {90106, {"Die Vorkonditionierung > %1 < ist unbekannt"}},
    {90107, {"Die Druckrelaxation > %1 < muss groesser null sein"}},
    {90108, {"Die Turbulenzrelaxation > %1 < muss groesser null sein"}},
    {90109, {"Die Verschiebungsrelaxation > %1 < muss groesser null sein"}},
    {90110, {"Die Relaxation > %1 < der Oberflaeche muss groesser gleich null sein"}},
    {90111, {"Die charakteristische Laenge > %1 < muss groesser null sein"}},
    {90112, {"Die Verstaerkung > %1 < des Konitfehlers muss groesser null sein"}},
    {90113, {"Der Faktor der numerischen Daempfung > %1 < muss zwischen 0.5 und 1 liegen"}},
    {90114, {"Die Anzahl der Reinitialisierungsiterationen > %1 < muss groesser null sein"}},
    {90115, {"Die charakteristische Dichte > %1 < muss groesser null sein"}},
    {90116, {"Die Amplitude > %1 < der modalen Daempfung existiert nicht"}},
    {90117, {"Der konstante Wert > %1 < der modalen Daempfung muss groesser null sein"}},
    {90118, {"Die Geschwindigkeitsrelaxation > %1 < muss groesser null sein"}},
    {90119, {"Die Anzahl der Kontaktiterationen > %1 < muss groesser null sein"}},
    {90120, {"Die charakteristische Geschwindigkeit > %1 < muss groesser null sein"}},
    // *NODE FILE, *NODE PRINT, *EL FILE and *EL PRINT
    {90201, {"Der Knotenset > %1 < in der NODE FILE-Definition existiert nicht"}},
    {-90201, {"In der NODE FILE-Definition ist der Eintrag > %1 < unbekannt", "und wird ignoriert"}},
    {90202, {"Der Knotenset > %1 < in der NODE PRINT-Definition existiert nicht"}},
    {-90202, {"In der NODE PRINT-Definition ist der Eintrag > %1 < unbekannt", "und wird ignoriert"}},
    {90203, {"Der Eintrag > %1 < in der NODE FILE-Definition ist doppelt"}},
    {-90203, {"In der EL FILE-Definition ist der Eintrag > %1 < unbekannt", "und wird ignoriert"}},
    {90204, {"Der Eintrag > %1 < in der NODE PRINT-Definition ist doppelt"}},
    {-90204, {"In der EL PRINT-Definition ist der Eintrag > %1 < unbekannt", "und wird ignoriert"}},
    {90205, {"Der Elementset > %1 < in der EL FILE-Definition existiert nicht"}},
    {-90205, {"In der NODE FILE-Definition ist der Ergebnistyp > %1 < unbekannt", "und wird ignoriert"}},
    {90206, {"Der Elementset > %1 < in der EL PRINT-Definition existiert nicht"}},
    {-90206, {"In der NODE PRINT-Definition ist der Ergebnistyp > %1 < unbekannt", "und wird ignoriert"}},
    {90207, {"Der Eintrag > %1 < in der EL FILE-Definition ist doppelt"}},
    {-90207, {"In der EL FILE-Definition ist der Ergebnistyp > %1 < unbekannt", "und wird ignoriert"}},
    {90208, {"Der Eintrag > %1 < in der EL PRINT-Definition ist doppelt"}},
    {-90208, {"In der EL PRINT-Definition ist der Ergebnistyp > %1 < unbekannt", "und wird ignoriert"}},
    {90209, {"Die Position > %1 < in der EL FILE-Definition ist unbekannt"}},
    {90210, {"Die Position > %1 < in der EL PRINT-Definition ist unbekannt"}},
    {90211, {"Der Frequency-Parameter > %1 < in der NODE FILE-Definition", "muss groesser gleich null nicht"}},
    {90212, {"Der Frequency-Parameter > %1 < in der NODE PRINT-Definition", "muss groesser gleich null nicht"}},
    {90213, {"Der Frequency-Parameter > %1 < in der EL FILE-Definition", "muss groesser gleich null nicht"}},
    {90214, {"Der Frequency-Parameter > %1 < in der EL PRINT-Definition", "muss groesser gleich null nicht"}},
    {90215, {"Es wurde keine Ergebnisausgabe definiert"}},
    // *OBSERVATION
    {90301, {"Der Knoten > %1 < in der OBSERVATION-Definition existiert nicht"}},
    {-90301, {"In der OBSERVATION-Definition ist der Eintrag > %1 < unbekannt", "und wird ignoriert"}},
    {90302, {"Der Eintrag > %1 < in der OBSERVATION-Definition ist doppelt"}},
    {-90302,
     {"Der Eintrag > %1 < in der OBSERVATION-Definition kann nicht",
      "beruecksichtigt werden, da der Knoten zu Flaechen- und Elementknoten gehoert"}},
    {90303,
     {"Der Eintrag > %1 < in der OBSERVATION-Definition ist zu viel, es",
      "darf entweder nur NODE=Knotennummer oder TYPE=Ergebnistyp angegeben werden"}},
    // *RESTART
    {90401, {"Der Eintrag > %1 < in der RESTART-Definition ist doppelt"}},
    {-90401, {"In der RESTART-Definition ist der Eintrag > %1 < unbekannt", "und wird ignoriert"}},
    // *ELEMENT MATRIX OUTPUT
    {90501, {"Der Elementset > %1 < in der ELEMENT MATRIX OUTPUT-Definition ist doppelt"}},
    {-90501, {"In der ELEMENT MATRIX OUTPUT-Definition ist der Eintrag > %1 < unbekannt", "und wird ignoriert"}},
    {90502, {"Der Eintrag > %1 < in der ELEMENT MATRIX OUTPUT-Definition ist doppelt"}},
};

// Every line begins with a blank.
std::string eingesetzt(std::string_view muster, std::string_view erster, std::string_view zweiter) {
  std::string text(" ");
  for (std::size_t i = 0; i < muster.size(); ++i) {
    if (muster[i] == '%')
      text.append(muster[++i] == '1' ? erster : zweiter);
    else
      text.push_back(muster[i]);
    if (muster[i] == '\n' && i + 1 < muster.size()) text.push_back(' ');
  }
  return text.append("\n");
}

void zaehlen(int slot) { parameter_schreiben(slot, parameter_lesen(slot) + 1); }

// "/home/x/beam.inp" -> "/home/x/beam.aof"; empty before the first deck
std::string protokollname() {
  const std::string& deck = abaqusdateiname(0);
  return deck.size() < 3 ? "" : deck.substr(0, deck.size() - 3) + "aof";
}

struct Stelle {
  int zeile;  // 0: no line to name
  std::string datei;
};

std::string meldungstext(int meldung, const Stelle& stelle, std::string_view erster, std::string_view zweiter, Wortwahl wort) {
  std::string text, muster;
  const auto* m = std::find_if(std::begin(meldungen), std::end(meldungen), [&](const Meldung& x) { return x.code == meldung; });
  if (m != std::end(meldungen)) {
    for (const char* zeile : m->zeilen)
      if (zeile) muster += (muster.empty() ? "" : "\n") + std::string(zeile);
    text = eingesetzt(wort(muster), erster, zweiter);
  }
  if (stelle.zeile) text += " " + formatiert(wort("(Zeile %i der ABAQUS Eingabedatei %s)"), stelle.zeile, stelle.datei) + "\n";
  return text;
}

}  // namespace

void abaqus_fehler(int meldung, int zeilencode, std::string_view erster, std::string_view zweiter) {
  const Stelle stelle{zeilencode / 10, zeilencode ? abaqusdateiname(zeilencode % 10) : ""};
  if (prepost()) {  // which has no run log
    if (meldung != 0)
      lesemeldung_merken(meldung > 0, [=, a = std::string(erster), b = std::string(zweiter)](Wortwahl wort) {
        return meldungstext(meldung, stelle, a, b, wort);
      });
    return;
  }
  if (meldung != 0) zaehlen(meldung > 0 ? P_FEHLER : P_WARNUNGEN);
  const char* kopf = meldung > 0 ? "\n  >>> ERROR <<<\n" : meldung < 0 ? "\n  >>> WARNING <<<\n" : "\n";
  meldung_anhaengen(protokollname(), kopf + meldungstext(meldung, stelle, erster, zweiter, auf_deutsch));
}
void abaqus_fehler(int meldung, int zeilencode, int nummer, std::string_view zweiter) {
  abaqus_fehler(meldung, zeilencode, std::to_string(nummer), zweiter);
}

void abaqus_fehler(int meldung, int zeilencode, float wert, std::string_view zweiter) {
  abaqus_fehler(meldung, zeilencode, zahltext(wert), zweiter);
}

void groesser_null(float wert, int meldung, int zeilencode) {
  if (!(wert > 0)) abaqus_fehler(meldung, zeilencode, wert);
}

}  // namespace korvex
