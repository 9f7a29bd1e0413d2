// Two dialogs that mesh a file: facets of an STL file, and bodies of a CAD file.
#include <string>

#include "geometry/cadimport.h"
#include "geometry/stlimport.h"
#include "geometry/tetgen.h"
#include "graphics/blick.h"
#include "model/text.h"
#include "toolkit/button.h"
#include "toolkit/container.h"
#include "toolkit/dienste.h"
#include "viewer/dialog.h"
#include "viewer/rueckfragen.h"
#include "viewer/strukturbaum.h"

namespace korvex {

namespace {

constexpr int dezimalzahl = 21;  // type of an entry
enum { MODUS_GEWAEHLT = 11 };

constexpr Text stl_groesse = "CO_ElementSTLGroesse", stl_typ = "CO_ElementSTLTyp", stl_faktor = "CO_ElementSTLSkalierung",
               stl_vorgeben = "CO_ElementSTLVorgeben";
constexpr Text stl_modusknoepfe[] = {"RB_ElementSTLUebernehmen", "RB_ElementSTLVorgeben", "RB_ElementSTLOptimiert"};

constexpr Dialogmodus stl_modi[] = {{.schluessel = 38000,
                                     .menue = "MI_GeometrieErzeugenSTL",
                                     .titel = "STL-Datei einlesen",
                                     .speichern = "STL-Datei auswaehlen"}};
constexpr Dialogteil stl_teile[] = {
    {stl_groesse, "", 0, 0, 215, 100},
    {"LB_ElementSTLGroesse", stl_groesse, 10, 0, 205, 20, "Elementgroesse:"},
    {stl_modusknoepfe[FACETTEN_UEBERNEHMEN], stl_groesse, 30, 25, 185, 20, "uebernehmen",
     "die Oberflaechendreiecke der stl-Datei werden unveraendert uebernommen", 0, ANGEKREUZT},
    {stl_modusknoepfe[ELEMENTGROESSE_VORGEBEN], stl_groesse, 30, 50, 185, 20, "vorgeben",
     "die Oberflaechendreiecke der stl-Datei werden mit Tetraedern aufefuellt, die die im Eingabefeld Kantenlaenge angegebene "
     "Seitenlaengen besitzen"},
    {stl_modusknoepfe[ELEMENTGROESSE_VORGEBEN_UND_OPTIMIEREN], stl_groesse, 30, 75, 185, 20, "vorgeben und optimieren",
     "die Oberflaechendreiecke der stl-Datei werden in Drei- und Vierecke zerlegt, die die im Eingabefeld Kantenlaenge "
     "angegebene Seitenlaengen besitzen"},
    {stl_vorgeben, stl_groesse, 0, 75, 215, 50, "", "", 0, VERBORGEN},
    {"LB_ElementSTLVorgeben", stl_vorgeben, 50, 0, 165, 20, "Kantenlaenge:"},
    {"EY_ElementSTLVorgeben", stl_vorgeben, 90, 25, 125, 20, "1.0",
     "die Kantenlaenge der erzeugten Elemente, sie muss sinnvoll gewaehlt werden, dass nicht zu wenige, aber auch nicht zu viele "
     "Elemente erzeugt werden",
     dezimalzahl},
    {stl_typ, "", 0, 0, 215, 75},
    {"LB_ElementSTLTyp", stl_typ, 10, 0, 205, 20, "Elementtypen:"},
    {"CB_ElementSTLFlaechen", stl_typ, 30, 25, 185, 20, "Flaechen",
     "die Oberflaechenelemente (Dreiecke und Vierecke) werden uebernommen oder erzeugt und sind verfuegbar", 0, ANGEKREUZT},
    {"CB_ElementSTLVolumen", stl_typ, 30, 50, 185, 20, "Volumen", "die Oberflaeche wird mit Tetraedern aufgefuellt"},
    {stl_faktor, "", 0, 0, 215, 50},
    {"LB_ElementSTLSkalierung", stl_faktor, 10, 0, 205, 20, "Skalierungsfaktor:"},
    {"EY_ElementSTLSkalierung", stl_faktor, 90, 25, 125, 20, "1.0",
     "alle Koordinaten der eingelesenen Dreiecksecken und erzeugten Knoten werden mit dem Skalierungsfaktor multipliziert",
     dezimalzahl},
    {"CO_ElementSTL_OkAbbrechen", "", 0, 0, 215, 40},
};
constexpr Steuerung stl_steuerungen[] = {{stl_modusknoepfe[FACETTEN_UEBERNEHMEN], MODUS_GEWAEHLT},
                                         {stl_modusknoepfe[ELEMENTGROESSE_VORGEBEN], MODUS_GEWAEHLT},
                                         {stl_modusknoepfe[ELEMENTGROESSE_VORGEBEN_UND_OPTIMIEREN], MODUS_GEWAEHLT}};

constexpr Text cad_groesse = "CO_ElementVDAGroesse", cad_typ = "CO_ElementVDATyp", cad_faktor = "CO_ElementVDASkalierung";

constexpr Dialogmodus cad_modi[] = {
    {.schluessel = 38010, .menue = "MI_GeometrieErzeugenVDA", .titel = "VDA-Datei einlesen", .speichern = "VDA-Datei aufrufen"}};
constexpr Dialogteil cad_teile[] = {
    {cad_groesse, "", 0, 0, 215, 50},
    {"LB_ElementVDAGroesse", cad_groesse, 10, 0, 205, 20, "Elementgroesse:"},
    {"EY_ElementVDAGroesse", cad_groesse, 90, 25, 125, 20, "1.0",
     "Kantenlaenge der erzeugten Elemente, sie muss sinnvoll gewaehlt werden, dass nicht zu wenige, aber auch nicht zu viele "
     "Elemente erzeugt werden",
     dezimalzahl},
    {cad_typ, "", 0, 0, 215, 75},
    {"LB_ElementVDATyp", cad_typ, 10, 0, 205, 20, "Elementtypen:"},
    {"CB_ElementVDAFlaechen", cad_typ, 30, 25, 185, 20, "Flaechen",
     "Oberflaechenelemente (Dreiecke und Vierecke) werden erzeugt und sind verfuegbar", 0, ANGEKREUZT},
    {"CB_ElementVDAVolumen", cad_typ, 30, 50, 185, 20, "Volumen", "die Oberflaeche wird mit Tetraedern aufgefuellt"},
    {cad_faktor, "", 0, 0, 215, 50},
    {"LB_ElementVDASkalierung", cad_faktor, 10, 0, 205, 20, "Skalierungsfaktor:"},
    {"EY_ElementVDASkalierung", cad_faktor, 90, 25, 125, 20, "1.0",
     "alle Koordinaten der erzeugten Knoten werden mit dem Skalierungsfaktor multipliziert", dezimalzahl},
    {"CO_ElementVDA_OkAbbrechen", "", 0, 0, 215, 40},
};

int arten_lesen(Text flaechen, Text volumen) {
  return (kwCheckbutton_Checkbox_lesen(flaechen) ? FLAECHEN : 0) |
         (tetgen_existiert() && kwCheckbutton_Checkbox_lesen(volumen) ? VOLUMEN : 0);
}

bool positive_zahl_lesen(Text entry, double* zahl) {
  float wert = 0;
  const bool gelesen = zahlen_lesen(entry, {&wert, 1}) == 1 && wert > 0;
  *zahl = wert;
  return gelesen;
}

constexpr Text keine_groesse = "die Elementgroesse muss groesser null sein",
               keine_art = "es muss ein oder beide Elementtypen ausgewaehlt werden",
               kein_faktor = "der Skalierungsfaktor muss groesser gleich null sein";

// Shows what an import has brought into the model, and what it has to say.
int uebernehmen(const Datenanzahlen& vorher, const Importergebnis& ergebnis) {
  strukturbaum_anpasssen(1, vorher);
  modell_geaendert();
  bildschirm_zentrieren();
  if (ergebnis.meldung) {
    const std::string muster(stl_sprache(ergebnis.meldung)), text = formatiert(muster, ergebnis.betroffene);
    const bool danach = !ergebnis.betroffene.empty() && text == muster;
    kwNachricht(1, danach ? text + ": " + ergebnis.betroffene : text);
  }
  return 1;
}

Stlmodus stlmodus() {
  for (const Stlmodus m : {ELEMENTGROESSE_VORGEBEN, ELEMENTGROESSE_VORGEBEN_UND_OPTIMIEREN})
    if (kwRadiobutton_Markierung_lesen(stl_modusknoepfe[m])) return m;
  return FACETTEN_UEBERNEHMEN;
}

// The edge length stands below the use that asks for it. Tetrahedra of one size are volumes in any case.
void stl_anordnen() {
  constexpr int zeile = 25, feld = 50;
  const Stlmodus modus = stlmodus();
  const bool mit_laenge = modus != FACETTEN_UEBERNEHMEN, dazwischen = modus == ELEMENTGROESSE_VORGEBEN;
  kwContainer_Abmessungen_setzen(stl_groesse, 0, 0, 215, 4 * zeile + (mit_laenge ? feld : 0));
  kwContainer_Abmessungen_setzen(stl_vorgeben, 0, (dazwischen ? 3 : 4) * zeile, 215, feld);
  kwContainer_Sichtbarkeit_setzen(stl_vorgeben, mit_laenge);
  kwRadiobutton_Abmessungen_setzen(stl_modusknoepfe[ELEMENTGROESSE_VORGEBEN_UND_OPTIMIEREN], 30,
                                   3 * zeile + (dazwischen ? feld : 0), 185, 20);
  kwContainer_Sichtbarkeit_setzen(stl_typ, !dazwischen);
}

int stl_einlesen() {
  Stlauftrag auftrag = {"", stlmodus(), 1, arten_lesen("CB_ElementSTLFlaechen", "CB_ElementSTLVolumen"), 1};
  if (auftrag.modus == ELEMENTGROESSE_VORGEBEN) auftrag.arten = VOLUMEN;
  if (auftrag.modus != FACETTEN_UEBERNEHMEN && !positive_zahl_lesen("EY_ElementSTLVorgeben", &auftrag.kantenlaenge))
    return ablehnen(keine_groesse);
  if (!auftrag.arten) return ablehnen(keine_art);
  if (!positive_zahl_lesen("EY_ElementSTLSkalierung", &auftrag.faktor)) return ablehnen(kein_faktor);
  auftrag.datei = datei_erfragen(DATEI_OEFFNEN, ".stl", stl_sprache(stl_modi[0].titel));
  if (auftrag.datei.empty()) return 0;
  const Datenanzahlen vorher = datenanzahlen_bestimmen();
  return uebernehmen(vorher, stldatei_importieren(auftrag));
}

int stl_auswerten(int ereignis) {
  if (ereignis == OK) return stl_einlesen();
  if (ereignis != MODUS_GEWAEHLT) return -1;
  stl_anordnen();
  dialog_anordnen();
  return 0;
}

bool stl_oeffnen(Text) {
  kwCheckbutton_Sichtbarkeit_setzen("CB_ElementSTLVolumen", tetgen_existiert());
  stl_anordnen();
  return true;
}

int cad_auswerten(int ereignis) {
  if (ereignis != OK) return -1;
  Cadauftrag auftrag = {"", 1, arten_lesen("CB_ElementVDAFlaechen", "CB_ElementVDAVolumen"), 1};
  if (!positive_zahl_lesen("EY_ElementVDAGroesse", &auftrag.groesse)) return ablehnen(keine_groesse);
  if (!positive_zahl_lesen("EY_ElementVDASkalierung", &auftrag.faktor)) return ablehnen(kein_faktor);
  auftrag.datei = datei_erfragen(DATEI_OEFFNEN, ".vda", stl_sprache(cad_modi[0].titel));
  if (auftrag.datei.empty()) return 0;
  if (!auftrag.arten && !ist_stepdatei(auftrag.datei)) return ablehnen(keine_art);  // a STEP file leaves its geometry
  const Datenanzahlen vorher = datenanzahlen_bestimmen();
  return uebernehmen(vorher, caddatei_importieren(auftrag));
}

bool cad_oeffnen(Text) {
  kwCheckbutton_Sichtbarkeit_setzen("CB_ElementVDAVolumen", tetgen_existiert());
  return true;
}

}  // namespace

extern const Dialog dialog_stlimport = {.name = "ElementSTL",
                                        .auswerten = stl_auswerten,
                                        .oeffnen = stl_oeffnen,
                                        .modi = stl_modi,
                                        .teile = stl_teile,
                                        .steuerungen = stl_steuerungen,
                                        .merkmale = ERGEBNIS_AUS,
                                        .sprache = stl_sprache,
                                        .hilfe = "physik/STLDatei"};
extern const Dialog dialog_cadimport = {.name = "ElementVDA",
                                        .auswerten = cad_auswerten,
                                        .oeffnen = cad_oeffnen,
                                        .modi = cad_modi,
                                        .teile = cad_teile,
                                        .merkmale = ERGEBNIS_AUS,
                                        .sprache = stl_sprache,
                                        .hilfe = "physik/VDADatei"};

}  // namespace korvex
