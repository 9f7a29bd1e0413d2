/*
 * Turns a numbered finding of the deck reader into German text with its place in the deck, and
 * delivers it. A message starts in one of the abaqus_fehler overloads, which end in the one taking
 * texts; that one copies the values, the name of the definition and the place into an Angaben.
 * With prepost() set, a callback that builds the text later is handed on; otherwise a counter goes
 * up and the text is appended at once to the log beside the deck. The sign of the code decides the
 * severity on both ways: positive is an error, negative a warning. Reporting does not end the
 * reading, so a caller that cannot go on has to return by itself.
 */
#include "formats/abaqus_meldungen.h"

#include <algorithm>
#include <string>

#include "formats/abaqus_token.h"
#include "formats/lesemeldungen.h"
#include "model/einstellungen.h"
#include "model/fensterwarnungen.h"
#include "model/protokoll.h"
#include "model/text.h"

namespace korvex {

namespace {

// One entry of the message table, found by its code alone. The table is not in ascending order
// (10005 stands before 10004) and holds named constants among the numbers, so it is searched from
// the front, and of two entries with one code the first would win.
struct Meldung {
  // The sign belongs to the key. 1 and -1 are two unrelated texts, so turning an error into a
  // warning by flipping the sign at the call also picks another entry, or none. A changed severity
  // needs its own entry here.
  int code;
  // At most three output lines. Entries that are not given become null through aggregate
  // initialisation and are skipped when the lines are joined. Each pointer is read as a C string,
  // which is why the shared texts that enter through data() + 1 have to end in a null character.
  // The numbers refer to values and not to their order in the sentence: 35112 names %2 before %1.
  const char* zeilen[3];  // %1 and %2 take the texts of the caller, %3 the name of the definition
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
    // What is said of any definition
    {EINTRAG_DOPPELT, {"Der Eintrag > %1 < in der %3-Definition ist doppelt"}},
    {EINTRAG_UNBEKANNT, {"Der Eintrag > %1 < in der %3-Definition ist unbekannt", "und wird ignoriert"}},
    {EINTRAG_UEBERZAEHLIG, {"Der Eintrag > %1 < in der %3-Definition ist ueberzaehlig", "und wird ignoriert"}},
    {ANGABE_UNBEKANNT, {"In der %3-Definition ist der Eintrag > %1 < unbekannt", "und wird ignoriert"}},
    {ANGABE_UEBERZAEHLIG, {"In der %3-Definition ist der Eintrag > %1 < ueberzaehlig", "und wird ignoriert"}},
    {ANGABEN_FEHLEN, {"In der %3-Definition fehlen Angaben, es zaehlt > %1 <"}},
    {DEZIMALKOMMA,
     {"In der %3-Definition zaehlen der Wert > %1 < und die Temperatur > %2 <.", "Eine einzige Zahl hat einen Dezimalpunkt"}},
    {DATEN_FEHLEN, {"In der %3-Definition sind keine Daten definiert"}},
    {TYP_UNBEKANNT, {"In der %3-Definition ist der Typ > %1 < unbekannt"}},
    {TYP_DOPPELT, {"In der %3-Definition ist die Typdefinition > %1 < doppelt"}},
    {TEMPERATUR_FAELLT, {"In der %3-Definition muss die Temperatur > %1 < im", "Vergleich zur vorigen Zeile aufsteigend sein"}},
    {NAHT_OHNE_KNOTEN, {naht_ohne_knoten.data() + 1, "(%3-Definition > %1 <)"}},  // the blank in front comes below
    {NAHT_MIT_LUECKE,
     {naht_mit_luecke.data() + 1,
      "sie liegt > %2 < entfernt und ist nicht geklebt. Wer sie kleben will, waehlt die Flaechen selbst",
      "(%3-Definition > %1 <)"}},
    {BALKEN_OHNE_HALT, {balken_ohne_halt.data() + 1, "(%3-Definition > %1 <)"}},
    {TABELLE_DOPPELT,
     {"In der MATERIAL-Definition mit dem Materialnamen > %1 < ist bereits", "eine %3-Definition vorhanden, die erste gilt"}},
    {KNOTEN_FEHLT, {"Der Knoten > %1 < in der %3-Definition existiert nicht"}},
    {KNOTEN_DOPPELT, {"In der %3-Definition ist der Knoten > %1 < doppelt"}},
    {KNOTENSET_FEHLT, {"Der Knotenset > %1 < in der %3-Definition existiert nicht"}},
    {ELEMENT_FEHLT, {"Das Element > %1 < in der %3-Definition existiert nicht"}},
    {ELEMENTSET_FEHLT, {"Der Elementset > %1 < in der %3-Definition existiert nicht"}},
    {ELEMENTSEITE_FEHLT, {"Die Elementseite > %1 < kann in der %3-Definition nicht zugeordnet werden"}},
    {PROPERTY_FEHLT, {"Die Property > %1 < in der %3-Definition existiert nicht"}},
    {AMPLITUDE_FEHLT, {"Die Amplitude > %1 < in der %3-Definition existiert nicht"}},
    {SECTION_DOPPELT, {"Es ist bereits eine Section mit dem Elset > %1 < definiert"}},
    {ITERATIONEN_FEHLEN, {"Die Anzahl > %1 < der Iterationen in der %3-Definition", "muss groesser null sein"}},
    {GROESSE_UNBEKANNT, {"In der %3-Definition ist der Ergebnistyp > %1 < unbekannt", "und wird ignoriert"}},
    {POSITION_UNBEKANNT, {"Die Position > %1 < in der %3-Definition ist unbekannt"}},
    {FREQUENZ_NEGATIV, {"Der Frequency-Parameter > %1 < in der %3-Definition", "muss groesser gleich null nicht"}},
    {BALKEN_IN_BOHRUNG,
     {"Balken in der Achse einer Bohrung haelt > %1 < nur an einer Seite.",
      "Je Bohrung verbindet *COUPLING mit *KINEMATIC einen ihrer Knoten mit der Wand"}},
    // *NODE
    {10002, {"Die Knotennummer > %1 < in der NODE-Definition muss groesser null sein"}},
    {-10002, {"Die Zuweisung des Knotensets > %1 < wird in der NODE-Definition ignoriert"}},
    {10003, {"Es ist mehr als ein Knoten mit der Nummer > %1 < definiert"}},
    {10005, {"In der SYSTEM-Definition spannen die Richtungen der ersten beiden Achsen keine Ebene auf"}},
    {10004, {"In der NODE-Definition ist der SYSTEM-Eintrag  > %1 < nicht zulaessig"}},
    // *NSET
    {20002, {"Es existiert eine NSET-Definition ohne Knotensetnamen"}},
    {-20002, {"Der Knoten > %1 < in der NSET-Definition ist doppelt"}},
    {20003, {"Der in der NSET-Definition angegebene Knoten > %1 < existiert nicht"}},
    {20004,
     {"Das Increment > %1 < in der NSET-Definition vom Type GENERATE muss groesser",
      "null und der Quotient (Endknoten-Anfangsknoten)/Increment eine ganze Zahl sein"}},
    {20005, {"Der in der NSET-Definition angegebene Knoten > %1 < existiert nicht,", "dem Set fehlen %2 Knoten"}},
    // *ELEMENT
    {30001, {"In der Element-Definition passt der Elementtyp > %1 < nicht zur ", "definierten Section > %2 <"}},
    {30002, {"Es existiert eine ELEMENT-Definition ohne Elset"}},
    {30003, {"Es existiert eine ELEMENT-Definition ohne TYPE"}},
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
    {30019, {"Rotationssymmetrische Elemente werden nicht berechnet, sie zeigen nur Ergebnisse"}},
    {30020, {"Aus Quadern mit doppelten Knoten macht 'Element', 'degeneriert' Keile"}},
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
    {35032, {"In der KINEMATIC COUPLING-Definition ist der Referenzknoten > %1 < doppelt"}},
    {35033, {"In der KINEMATIC COUPLING-Definition ist kein Referenzknoten definiert"}},
    {35034, {"In der KINEMATIC COUPLING-Definition existiert der Knoten > %1 < nicht"}},
    {35036, {"In der KINEMATIC COUPLING-Definition miss der erste", "Freiheitsgrad > %1 < zwischen eins und sechs liegen"}},
    {35037, {"In der KINEMATIC CUOPLING-Definition miss der letzte", "Freiheitsgrad > %1 < zwischen eins und sechs liegen"}},
    {35038, {"In der KINEMATIC COUPLING-Definition muss der erste Freiheitsgrad", "kleiner gleich dem letzten sein"}},
    // *TIE
    {35102, {"In der TIE-Definition muss die Adjustdefinition  > %1 < YES oder NO sein"}},
    {35103, {"In der TIE-Definition ist kein Tiename definiert"}},
    {35104, {"Die Surface > %1 < in der TIE-Definition existiert nicht"}},
    // *SURFACE
    {35111, {"Der Eintrag > %1 < in der Surface-Definition ist doppelt"}},
    {35112, {"Der Knotenset > %2 < in der Surface-Definition > %1 < existiert nicht"}},
    {35113, {"Der Elementset > %2 < in der Surface-Definition > %1 < existiert nicht"}},
    {35114, {"Die Seite > %2 < in der Surface-Definition > %1 < muss S1,S2,.. oder S6 sein"}},
    {35115, {"Die Surface > %1 < muss vom Typ NODE oder ELEMENT sein"}},
    {35116, {"Die Surface > %1 < ist eine Mastersurface einer TIE-Definition", "und muss vom Typ ELEMENT sein"}},
    // Nodes of a *TIE
    {-35121,
     {"Der Knoten > %2 < in der TIE-Definition > %1 < wurde bereits in", "einer vorausgegangenen TIE-Definition angebunden"}},
    {-35123,
     {"Der Knoten > %2 < in der TIE-Definition > %1 < ist Teil der",
      "Slavesurface und Teil der Mastersurface und kann nicht angebunden werden"}},
    {-35124,
     {"Der Knotenset > %2 < in der TIE-Definition > %1 < nennt nur Ecken von",
      "Elementflaechen: die Knoten zwischen ihnen sind frei"}},
    // *ELSET
    {40002, {"Es existiert eine ELSET-Definition ohne Elsetnamen"}},
    {-40002, {"Das Element > %1 < in der ELSET-Definition ist doppelt"}},
    {40003, {"Das in der ELSET-Definition angegebene Element > %1 < existiert nicht"}},
    {40004,
     {"Das Increment > %1 < in der ELSET-Definition vom Type GENERATE muss groesser",
      "null und der Quotient (Endelement-Anfangselement)/Increment eine ganze Zahl sein"}},
    {40005, {"Das in der ELSET-Definition angegebene Element > %1 < existiert nicht,", "dem Set fehlen %2 Elemente"}},
    // *BEAM SECTION
    {50101, {"Es ist eine BEAM SECTION ohne Elset definiert"}},
    {-50101, {"Der Eintrag > %1 < in der BEAM SECTION-Definition ist unbekannt ", "und wird ignoriert"}},
    {50102, {"Es ist eine BEAM SECTION ohne Material definiert"}},
    {50103, {"Der Eintrag > %1 < in der BEAM SECTION ist doppelt"}},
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
    {-50205,
     {"In der SHELL SECTION-Definition zaehlen die Dicke > %1 < und > %2 < Punkte ueber die Dicke.",
      "Eine einzige Zahl hat einen Dezimalpunkt"}},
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
    {50302, {"Es ist eine SOLID SECTION-Definition ohne Material definiert"}},
    {50305, {"Das in der SOLID SECTION-Definition angegebene", "Material > %1 < existiert nicht"}},
    {50306, {"In der SOLID SECTION-Definition sind mehr als eine Datenzeile angegeben"}},
    {50307,
     {"Die in der SOLID SECTION-Definition angegebene Querschnittsflaeche", "fuer Zugstaebe > %1 < muss groesser null sein"}},
    {50308, {"Die in der SOLID SECTION-Definition angegebene", "Orientation > %1 < existiert nicht"}},
    // *MASS
    {50401, {"Es ist eine MASS-Definition ohne Elset definiert"}},
    {-50401, {"Der Eintrag > %1 < in der MASS-Definition ist unbekannt und ", "wird ignoriert"}},
    {50404, {"Die Masse > %1 < in der MASS-Definition muss groesser null sein"}},
    // *SECTION PHYSICS
    {51001, {"Der Physiktyp > %1 < in der SECTION PHYSICS-Definition ist unbekannt"}},
    {51004, {"Der Physiktyp Fluid ist fuer die Property > %1 < nicht zulaessig"}},
    // *SECTION ROTATION
    {51011, {"Die Achsennummer > %1 < in der SECTION ROTATION-Definition muss 1, 2 oder 3 sein"}},
    {51013, {"Die Winkelgeschwindigkeit > %1 < in der SECTION ROTATION-Definition muss ungleich null sein"}},
    {51016, {"Die Property > %1 < in der SECTION ROTATION-Definition ist keine Volumenproperty"}},
    // *SECTION REFINEMENT
    {51021, {"Der Level > %1 < in der SECTION REFINEMENT-Definition ist nicht zulaessig"}},
    {-51022, {"Die SECTION REFINEMENT-Definition hat keine Wirkung: gerechnet wird", "mit den Elementen, wie sie sind"}},
    {51024, {"Die Property > %1 < in der SECTION REFINEMENT-Definition", "muss vom Physiktyp Fluid sein"}},
    // *MATERIAL
    {60001, {"Es ist ein Material ohne Namen definiert"}},
    {60002, {"Es ist bereits eine Material mit dem Namen > %1 < definiert"}},
    // *ELASTIC
    {-60101,
     {"In der MATERIAL-Definition mit dem Materialnamen > %1 < ist bereits",
      "eine ELASTIC-Definition oder eine HYPERELASTIC-Definition vorhanden, die erste gilt"}},
    {60104, {"In der ELASTIC-Definition muss der E-Modul > %1 < groesser", "null sein"}},
    {60105, {"In der ELASTIC-Definition muss die Querkontraktionszahl > %1 <", "groesser -1 und kleiner, gleich 0.5 sein"}},
    {-60106, {"In der ELASTIC-Definition fehlt die Querkontraktion, es zaehlt 0"}},
    {60107, {"In der ELASTIC-Definition muss die Querkontraktionszahl > %1 <", "kleiner der Wurzel der beide E-Module sein"}},
    {60108, {"In der ELASTIC-Definition muss der G-Modul > %1 < groesser", "null sein"}},
    {60109,
     {"In der ELASTIC-Definition muss die Querkontraktionszahl > %1 < die",
      "Kompatibiltaetsformel 1-v12*v21-v23*v32-v31*v31-2*v21*v32*v13 > 0 erfuellen"}},
    // *HYPERELASTIC
    {60123, {"In der HYPERELASTIC-Definition muss die Konstante C10 > %1 < groesser", "null sein"}},
    {60124, {"In der HYPERELASTIC-Definition muss die Konstante D1 > %1 < groesser", "null sein"}},
    // *DENSITY
    {60202, {"In der DENSITY-Definition muss die Dichte > %1 <", "groesser null sein"}},
    // *VISCOSITY
    {60402, {"In der VISCOSITY-Definition muss die Viskositaet > %1 <", "groesser null sein"}},
    // *PERMEABILITY
    {60505, {"In der PERMEABILITY-Definition muss die", "Permeabilitaet > %1 < groesser null sein"}},
    // *SPECIFIC HEAT
    {60702, {"In der SPECIFIC HEAT-Definition muss die Waermekapazitaet > %1 <", "groesser null sein"}},
    // *PLASTIC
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
    {-80003,
     {"In der BOUNDARY-Definition vom Typ ROTATION ist die Angabe der", "Amplitude > %1 < unzulaessig. Sie wird ignoriert"}},
    {80005, {"Der erste Freiheitsgrad > %1 < in der BOUNDARY-Definition muss", "zwischen eins und sechs liegen"}},
    {80006, {"Der letzte Freiheitsgrad > %1 < in der BOUNDARY-Definition muss", "zwischen eins und %2 liegen"}},
    {80007, {"In der BOUNDARY-Definition muss der erste Freiheitsgrad kleiner", "gleich dem letzten sein"}},
    {80009, {"Die Drehachsendefinition > %1 < muss eins, zwei oder drei sein"}},
    // *CLOAD
    {80103, {"Der Freiheitsgrad > %1 < in der CLOAD-Definition muss zwischen", "eins und sechs liegen"}},
    // *DLOAD and *DWALL
    {80203, {"Die Angabe > %1 < in der DLOAD-Definition ist nicht zulaessig"}},
    {80206, {"Die Seitenzurodnung > %1 < in der DWALL-Definition ist nicht zulaessig"}},
    {80207, {"Der Wandabstand > %1 < in der DWALL-Definition muss groesser null sein"}},
    {80208, {"Die Flaechenlast > %1 < in der DLOAD-Definition muss ungleich null sein"}},
    {80213, {"Die Richtung der Schwerkraft in der DLOAD-Definition ist ein Nullvektor"}},
    {80214,
     {"Vier Zahlen hinter GRAV sind in der DLOAD-Definition der Betrag und die Richtung",
      "der Schwerkraft. Der Betrag ist null"}},
    {80215, {"In der DWALL-Definition fehlt der Wandabstand, oder NO FRICTION fuer", "eine Wand ohne Reibung"}},
    // *TEMPERATURE
    {80401, {"In der TEMPERATURE-Definition ist die Amplitude > %1 < unbekannt"}},
    // *FSI NODE
    {80502, {"In der FSI NODE-Definition ist der Eintrag > %1 < doppelt"}},
    // *CFSI
    {80512, {"In der CFSI-Definition muss der Knotenflaechenvektor > 0.0 0.0 0.0 < ungleich", "null sein"}},
    // *MOVING INTERFACE
    {80551, {"In der MOVING INTERFACE-Definition ist der TYPE > %1 < unbekannt"}},
    {80552, {"In der MOVING INTERFACE-Definition ist der Eintrag > %1 < doppelt"}},
    {80553, {"In der MOVING INTERFACE-Definition muss die Richtung > %1 < 1, 2 oder 3 sein"}},
    {80554, {"In der MOVING INTERFACE-Definition muss die Teilung > %1 < grosser null sein"}},
    {80555, {"In der MOVING INTERFACE-Definition muss die Laenge > %1 < ungleich null sein"}},
    {80558, {"Die Freiheitsgradangabe > %1 < in der MOVING INTERFACE-Definition muss", "VELOCITY, PRESSURE oder ALL sein"}},
    // *AMPLITUDE
    {80602, {"Der Definitiontyp > %1 < in der AMPLITUDE-Definition ist unbekannt"}},
    {-80602, {"In der AMPLITUDE-Definition vom Typ PERIODIC ist der", "Eintrag > %1 < ueberzaehlig und wird ignoriert"}},
    {-80603, {"Die Kurve einer AMPLITUDE-Definition multipliziert die Last, auch mit > %1 <"}},
    {80603, {"In einer AMPLITUDE-Definition ist kein Name angegeben"}},
    {80604, {"In der AMPLITUDE-Definition vom TYP TABULAR muss der", " Zeitwert > %1 < aufsteigend sein"}},
    {80605, {"In der AMPLITUDE-Definition vom Typ TABULAR muessen mindestens zwei", "Eintraege angegeben werden"}},
    {80606, {"In der AMPLITUDE-Definition vom Typ PERIODIC muss zumindest ein", "konstanter Wert angegeben werden"}},
    {80607, {"In der AMPLITUDE-Definition vom Typ TABULAR fehlt zum", "Zeitwert > %1 < der Faktor"}},
    // *TOPOLOGY OPTIMIZATION
    {80703, {"Der Fuellgrad > %1 < in der TOPOLOGY OPTIMIZATION-Definition", "muss groesser null sein"}},
    {80704, {"Die Section > %1 < in der TOPOLOGY OPTIMIZATION-Definition", "existiert nicht"}},
    {80705, {"Die Auszugsrichtung > %1 < in der TOPOLOGY OPTIMIZATION-Definition", "muss ungleich null sein"}},
    {80706, {"In der %3-Definition muss eine Property angegeben werden"}},
    {80708,
     {"Wird in einer TOPOLOGY OPTIMIZATION-Definition eine FIXED-Elementset definiert,",
      "muss auch eine CASTING DIRECTION angegeben sein"}},
    // *RADIUS OPTIMIZATION
    {80722, {"Die Section > %1 < in der RADIUS OPTIMIZATION-Definition", "existiert nicht"}},
    {80723,
     {"Die Section > %1 < in der RADIUS OPTIMIZATION-Definition",
      "muss eine BEAM SECTION-Property mit SECTION=CIRC oder SECTION=PIPE sein"}},
    // *EQUATION
    {80802, {"In der EQUATION-Definition muss am Knoten > %1 < der Freiheitsgrad groeser null sein"}},
    {80803, {"In der EQUATION-Definition muss am Knoten > %1 < ein Faktor ungleich null", "verwendet werden"}},
    {80804, {"In der EQUATION-Definition muessen mindestens 2 Eintrage definiert werden"}},
    // *INERTIA RELIEF
    {80811, {"In der INERTIA RELIEF-Definition muss der Freiheitsgrad > %1 < zwischen eins und sechs liegen"}},
    {80812, {"In der INERTIA RELIEF-Definition muss ein Freiheitsgrad angegeben sein"}},
    {80813, {"Es darf nur eine INERTIA RELIEF-Definition angegeben werden"}},
    // *CONTACT
    {80901, {"Es existiert eine CONTACT-Definition ohne Namen"}},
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
    {90215, {"Es wurde keine Ergebnisausgabe definiert"}},
    // *OBSERVATION
    {-90302,
     {"Der Eintrag > %1 < in der OBSERVATION-Definition kann nicht",
      "beruecksichtigt werden, da der Knoten zu Flaechen- und Elementknoten gehoert"}},
    {90303,
     {"Der Eintrag > %1 < in der OBSERVATION-Definition ist zu viel, es",
      "darf entweder nur NODE=Knotennummer oder TYPE=Ergebnistyp angegeben werden"}},
};

// Every line begins with a blank.
std::string eingesetzt(std::string_view muster, const std::string (&werte)[3]) {
  // This blank covers the first line only; those after a line break get theirs in the loop.
  // Patterns therefore come without a leading blank, and shared texts that have one are entered
  // from their second character on.
  std::string text(" ");
  // A placeholder uses up two characters: the body moves i on to the digit, and the loop then
  // steps past it. "Knoten > %1 <" with "7" becomes " Knoten > 7 <".
  for (std::size_t i = 0; i < muster.size(); ++i) {
    // The digit is used as an index without a check, '1' - '1' = 0 up to '3' - '1' = 2. A '%' in a
    // pattern must therefore be followed by 1, 2 or 3, and there is no way to write a literal
    // percent sign. The values go in as they are and are not searched again, so a '%' in a name
    // from the deck does no harm to the text.
    if (muster[i] == '%')
      text += werte[muster[++i] - '1'];
    else
      text.push_back(muster[i]);
    // After a placeholder muster[i] is its digit, so this looks at line breaks of the pattern
    // only, not at those inside an inserted value. A break at the very end gets no blank: the
    // pattern of 90105 ends in one, and its message closes with an empty line instead of a line
    // holding a single blank.
    if (muster[i] == '\n' && i + 1 < muster.size()) text.push_back(' ');
  }
  // The closing line break lets the place of the message, or the next message, start on a line of
  // its own.
  return text.append("\n");
}

// The slot is one of the run's numbered parameters, so the count lives outside this file and goes
// on from whatever stands there. Nothing here sets it back to zero.
void zaehlen(int slot) { parameter_schreiben(slot, parameter_lesen(slot) + 1); }

// "/home/x/beam.inp" -> "/home/x/beam.aof"; empty before the first deck
std::string protokollname() {
  // Index 0 is used whatever file the message is about. A finding in the file with index 2 names
  // that file in its text but still lands in the log that belongs to file 0.
  const std::string& deck = abaqusdateiname(0);
  // The last three characters are replaced without a look at them, so the name has to end in an
  // extension of three letters. The length test comes first because size() - 3 is unsigned: for an
  // empty name it would wrap to a huge number, substr would cut nothing, and the log would be
  // called "aof".
  return deck.size() < 3 ? "" : deck.substr(0, deck.size() - 3) + "aof";
}

// The texts of a message, and its place: the interface fetches it when the deck has gone.
struct Angaben {
  // The placeholder digit minus one is the index. eingesetzt takes a reference to an array of
  // exactly three strings, so a fourth placeholder needs a change in both places. They are owning
  // strings because the views of the caller may point into a line or a temporary that is gone when
  // the text is built.
  std::string werte[3];  // %1 and %2, and %3, the definition
  // The place code without its last decimal digit.
  int zeile;             // 0: no line to name
  // Stays empty when the place code is 0. It is kept as a name and not as an index, so the text
  // can still be built after the list of deck files has changed.
  std::string datei;
};

// Builds the complete text of a message without its heading: the pattern with its values, then the
// place. It reads nothing but its arguments and the constant table, which is what allows it to run
// long after the deck was read. The wording is chosen by `wort` at that moment, not when the
// message was raised.
std::string meldungstext(int meldung, const Angaben& a, Wortwahl wort) {
  // `text` is the result, `muster` the joined pattern before any value is put in. They are kept
  // apart because `wort` has to see the pattern with its placeholders.
  std::string text, muster;
  // The code is compared with its sign, and a linear search is needed because the entries are not
  // sorted.
  const auto* m = std::find_if(std::begin(meldungen), std::end(meldungen), [&](const Meldung& x) { return x.code == meldung; });
  // A code without an entry is a normal case and no failure: `text` stays empty and the place
  // below is all that is shown. An *ORIENTATION without NAME, reported as 70001, is one of them.
  if (m != std::end(meldungen)) {
    // The line break goes between the parts only, never in front of the first or behind the last,
    // as eingesetzt adds the last one. {"a", "b"} becomes "a\nb", and the unused third pointer is
    // passed over. The std::string around `zeile` is needed: the sum of two plain pointers would
    // not compile.
    for (const char* zeile : m->zeilen)
      if (zeile) muster += (muster.empty() ? "" : "\n") + std::string(zeile);
    // The order matters: first the wording, then the values. `wort` thus gets one and the same
    // pattern for a code, whatever node or name it is about, and what it returns has to keep the
    // placeholders %1 to %3. Inserting first would hand it a different text for each value.
    text = eingesetzt(wort(muster), a.werte);
  }
  if (a.zeile) text += " " + formatiert(wort("(Zeile %i der ABAQUS Eingabedatei %s)"), a.zeile, a.datei) + "\n";
  // Empty when the code has no entry and there is no line to name; in the log only the heading is
  // left then.
  return text;
}

}  // namespace

// The one way out for messages; the overloads for numbers end here. `erster` fills %1, `zweiter`
// %2, and the definition in `stelle` %3. A second *DENSITY in the material STAHL comes with the
// definition "DENSITY" and the value "STAHL" and reads "... Materialnamen > STAHL < ist bereits",
// "eine DENSITY-Definition vorhanden, die erste gilt". Code 0 is neither error nor warning: it is
// not counted, and in the log it shows an empty line and the place.
void abaqus_fehler(int meldung, const Deckstelle& stelle, std::string_view erster, std::string_view zweiter) {
  const Angaben a = {{std::string(erster), std::string(zweiter), std::string(stelle.definition)},
                     stelle.code / 10,
                     stelle.code ? abaqusdateiname(stelle.code % 10) : ""};
  // Decides between the two ways a message can go. They exclude each other: this branch touches
  // neither the counters nor the log, so P_FEHLER and P_WARNUNGEN tell nothing about messages
  // raised here.
  if (prepost()) {  // which has no run log
    // The capture by value is essential, as the callback runs after this call has returned; with
    // [&] it would read dead locals. `stelle`, `erster` and `zweiter` must not be used inside it,
    // because a copied view still points at the caller's memory. The first argument tells errors
    // (true) from warnings (false), and code 0 is dropped altogether.
    if (meldung != 0) lesemeldung_merken(meldung > 0, [=](Wortwahl wort) { return meldungstext(meldung, a, wort); });
    // Without this return the message would be counted and written to a log as well.
    return;
  }
  // Each message raises one counter by one, chosen by the sign: 60104 goes to P_FEHLER, -60106 to
  // P_WARNUNGEN. Repeated messages are not merged, so ten bad rows count as ten errors.
  if (meldung != 0) zaehlen(meldung > 0 ? P_FEHLER : P_WARNUNGEN);
  // Each heading begins with a line break, which leaves an empty line between a message and the
  // one before it. Code 0 gets that break alone.
  const char* kopf = meldung > 0 ? "\n  >>> ERROR <<<\n" : meldung < 0 ? "\n  >>> WARNING <<<\n" : "\n";
  // The log takes the wording auf_deutsch, while the deferred way leaves the choice to whoever
  // fetches the text. The name of the log is worked out anew for each message, so it follows the
  // current deck. A row with modulus 0 adds the error heading, the two lines of 60104 and then the
  // place.
  meldung_anhaengen(protokollname(), kopf + meldungstext(meldung, a, auf_deutsch));
}
// For node, element and freedom numbers. A third argument of type double or std::size_t fits
// neither this overload nor the one for float better and does not compile, so callers convert it
// first.
void abaqus_fehler(int meldung, const Deckstelle& stelle, int nummer, std::string_view zweiter) {
  // The std::string result picks the overload for texts, so this is no call of itself. The
  // temporary lives until that call returns, which is enough because the texts are copied there.
  abaqus_fehler(meldung, stelle, std::to_string(nummer), zweiter);
}

// For measured values such as a modulus or a strain. The argument has to be a float already: an
// int variable would go to the overload above and be shown as a whole number.
void abaqus_fehler(int meldung, const Deckstelle& stelle, float wert, std::string_view zweiter) {
  abaqus_fehler(meldung, stelle, zahltext(wert), zweiter);
}

// The shared check for values that must be positive, such as moduli, density or viscosity. The
// caller gives the code, so one check serves many definitions, and the refused value itself
// becomes %1. It only reports: nothing is returned and the value is not corrected, so the caller
// goes on with it. In orthotrop_pruefen one row can therefore raise several messages.
void groesser_null(float wert, int meldung, const Deckstelle& stelle) {
  // Written as a negation so that NaN is refused along with 0 and negative values; `wert <= 0` is
  // false for NaN and would let it pass. There is no tolerance, so 1e-30 is accepted.
  if (!(wert > 0)) abaqus_fehler(meldung, stelle, wert);
}

}  // namespace korvex
