// How a computation runs: its kind with times or frequencies, topology optimisation, results, iterations and damping.
//
// The panels of the dialog unfold one at a time. OK reads every part that was touched, and writes when all of them are right;
// a refusal shows the panel of its entry.
#include <algorithm>
#include <array>
#include <limits>

#include "dialogs/funktionswahl.h"
#include "mesh/knotenauswahl.h"
#include "model/ausgabewahl.h"
#include "model/einstellungen.h"
#include "model/property.h"
#include "model/randbedingung.h"
#include "model/verweise.h"
#include "toolkit/auswahlliste.h"
#include "toolkit/button.h"
#include "toolkit/container.h"
#include "toolkit/eingabe.h"
#include "toolkit/tastenfilter.h"
#include "viewer/dialog.h"
#include "viewer/rueckfragen.h"
#include "viewer/teile.h"

namespace korvex {

namespace {

// The dialog is described by constant tables of widgets, events and fields, with handlers that
// move values between them and the model. Opening fills the widgets through the functions ending
// in _zeigen and then calls anordnen(), which derives visibility and heights from what is ticked.
// On OK, speichern() lets the functions ending in _eingeben parse touched entries into local
// buffers; the model is changed only after those checks have passed. No mutable state is kept at
// file level, so everything between two events lives in the widgets or in the model. The numbers
// here are what steuerungen assigns and auswerten() switches on.
enum { TAFEL = 11, ART = 21, DAEMPFUNGSART = 22, KNOTENSPANNUNG = 31, ELEMENTSPANNUNG = 32 };
// What may be typed: a whole number, a decimal one, three with signs.

constexpr Text tafelwahl = "CX_BerechnungsparameterTyp", arten = "CO_BerechnungsartTyp",
               ergebnisse = "CO_BerechnungsartErgebnisse", iterationen = "CO_BerechnungIteration",
               daempfung = "CO_BerechnungDaempfung";
// Widget names are also the keys that join the tables: a name is repeated as parent in teile, as
// trigger in steuerungen and as entry in berechnungsarten. They are plain texts, so a literal that
// is spelled differently in one of these places still compiles.
constexpr Text statik = "CO_BerechnungsartStatik", dynamik = "CO_BerechnungsartDynamik", eigenwert = "CO_BerechnungsartEigenwert",
               modal = "CO_BerechnungsartModaldynamik", spektral = "CO_BerechnungsartSpektraldichte",
               mit_statik = "RB_BerechnungsartStatik", schritt = "EY_BerechnungsartStatikZeitschritt",
               dauer = "EY_BerechnungsartStatikDauer", lastfall = "CB_BerechnungsartLastfall";
// The container optimierung is a child of statik and is therefore hidden along with it, but the
// tick in optimieren outlives a change of the kind. That is why wird_optimiert() asks for the
// static radio button as well.
constexpr Text optimieren = "CB_Topologieoptimierung", optimierung = "CO_Topologieoptimierung",
               property = "CX_Optimierungsproperty", fuellgrad = "EY_Optimierungsfuellgrad",
               durchlaeufe = "EY_Optimierungsiteration", auszug = "EY_Optimierungsrichtung";
constexpr Text frequenz = "EY_BerechnungsartFrequenz", knotenspannungen = "CB_BerechnungsartKnotenspannungen",
               elementspannungen = "CB_BerechnungsartElementspannungen", beobachtet = "EY_BerechnungsartBeobachtungsknoten",
               gesamt = "EY_BerechnungIterationGesamt", relaxation = "EY_BerechnungIterationRelaxation",
               kontakt = "EY_BerechnungIterationKontakt";
// Several names differ by one letter but stand for different widgets: konstant is a radio button
// and konstante its entry, numerisch is a container and numerische the entry in it, modale is a
// container chosen by the radio button mit_modaler. All have the same type, so the compiler does
// not notice a mix-up.
constexpr Text ungedaempft = "RB_BerechnungKeineDaempfung", mit_rayleigh = "RB_BerechnungRayleighDaempfung",
               mit_modaler = "RB_BerechnungModaleDaempfung", rayleigh = "CO_BerechnungRayleighDaempfung",
               modale = "CO_BerechnungModaleDaempfung", masse = "EY_BerechnungRayleighMasse",
               steifigkeit = "EY_BerechnungRayleighSteifigkeit", konstant = "RB_BerechnungKonstanteDaempfung",
               konstante = "EY_BerechnungKonstanteDaempfung", variabel = "RB_BerechnungVariableDaempfung",
               verlauf = "CX_BerechnungVariableDaempfung", numerisch = "CO_BerechnungNumerischeDaempfung",
               numerische = "EY_BerechnungNumerischeDaempfung";

constexpr Dialogmodus modi[] = {{.schluessel = 500001,
                                 .menue = "MI_BerechnungsparameterFEMDefinieren",
                                 .titel = "Berechnungsparameter",
                                 .speichern = "Parameter speichern"}};
// Positions count from the parent, and the rows of a container start again at y = 0. Heights
// follow from the last row: in statik, optimieren lies at 125 and is 20 high, which gives 145.
// Some of these heights are repeated as numbers in anordnen(), so a row added to statik,
// optimierung or numerisch has to be followed up there.
constexpr Dialogteil teile[] = {
    {"CO_BerechnungsparameterTyp", "", 0, 0, 215, 30},
    {tafelwahl, "CO_BerechnungsparameterTyp", 10, 5, 204, 20, "Berechnungsart"},
    {"CI_BerechnungsparameterArt", tafelwahl, 0, 0, 0, 0, "Berechnungsart"},
    {"CI_BerechnungsparameterErgebnis", tafelwahl, 0, 0, 0, 0, "Ergebnisse"},
    {"CI_BerechnungsparameterIteration", tafelwahl, 0, 0, 0, 0, "Iterationen"},
    {"CI_BerechnungsparameterDaempfung", tafelwahl, 0, 0, 0, 0, "Daempfung"},

    {arten, "", 0, 0, 215, 270},
    {mit_statik, arten, 10, 0, 204, 20, "statische Berechnung", "eine statische Berechnung wird durchgefuehrt", 0, ANGEKREUZT},
    {"RB_BerechnungsartDynamik", arten, 10, 0, 204, 20, "dynamische Berechnung",
     "eine dynamische Berechnung wird im Zeitbereich durchgefuehrt"},
    {"RB_BerechnungsartEigenwert", arten, 10, 0, 204, 20, "Eigenwertberechnung",
     "eine Modalanalyse mit Bestimmung der Eigenfrequenzen wird durchgefuehrt"},
    {"RB_BerechnungsartModaldynamik", arten, 10, 0, 204, 20, "Modaldynamik",
     "eine lineare dynamische Berechnung im Modalraum wird durchgefuehrt"},
    {"RB_BerechnungsartSpektraldichte", arten, 10, 0, 204, 20, "Spektraldichte",
     "die Spektraldichten von Verschiebungen und Spannungen werden bestimmt"},
    {statik, arten, 0, 25, 215, 145},
    {"LB_BerechnungsartStatikZeitschritt", statik, 30, 0, 184, 20, "Schrittweite:"},
    {schritt, statik, 90, 25, 124, 20, "1.0",
     "mit dem kuenstlichen Zeitschritt kann eine zunehmende Last umgesetzt werden, im Normalfall ist die Schrittweite gleich "
     "der Berechnungsdauer",
     EINGABE_GROESSE},
    {"LB_BerechnungsartStatikDauer", statik, 30, 50, 184, 20, "Berechnungsdauer:"},
    {dauer, statik, 90, 75, 124, 20, "1.0", "kuenstliche Berechnungsdauer um eine Lastzunahme umzusetzen", EINGABE_GROESSE},
    {lastfall, statik, 30, 100, 184, 20, "mit Lastfaellen",
     "nach jedem Berechnungsschritt werden die Berechnungsgroessen auf null gesetzt, dadurch resultieren einzelne unabhaengige "
     "Lastfaelle"},
    {optimieren, statik, 30, 125, 184, 20, "Topologieoptimierung", "eine Topologieoptimierung wird durchgefuehrt"},
    {optimierung, statik, 0, 150, 215, 195, "", "", 0, VERBORGEN},
    {"LB_Optimierungsproperty", optimierung, 50, 0, 164, 20, "Optimierungsproperty:"},
    {property, optimierung, 90, 25, 124, 20, "Property waehlen"},
    {"LB_Optimierungsfuellgrad", optimierung, 50, 50, 164, 20, "Fuellgrad:"},
    {fuellgrad, optimierung, 90, 75, 124, 20, "0.5",
     "der Fuellgrad (zwischen 0.0 und 1.0) gibt an, wieviel Prozent vom urspruenglichen Bauraum bei der Optimierung erhalten "
     "bleibt",
     EINGABE_GROESSE},
    {"LB_Optimierungsiteration", optimierung, 50, 100, 164, 20, "Iterationen:"},
    {durchlaeufe, optimierung, 90, 125, 124, 20, "10", "Anzahl der Iterationen, die die Optimierung durchlaeuft", EINGABE_NUMMER},
    {"LB_Optimierungsrichtung", optimierung, 50, 150, 164, 20, "Auszugsrichtung:"},
    {auszug, optimierung, 90, 175, 124, 20, "", "", EINGABE_DREI_ZAHLEN},
    {dynamik, arten, 0, 0, 215, 95},
    {"LB_BerechnungsartDynamikZeitschritt", dynamik, 30, 0, 184, 20, "Schrittweite:"},
    {"EY_BerechnungsartDynamikZeitschritt", dynamik, 90, 25, 124, 20, "",
     "Schrittweite zwischen den einzelnen betrachteten Zeitpunkten", EINGABE_GROESSE},
    {"LB_BerechnungsartDynamikDauer", dynamik, 30, 50, 184, 20, "Berechnungsdauer:"},
    {"EY_BerechnungsartDynamikDauer", dynamik, 90, 75, 124, 20, "", "gesamte Berechnungszeit, die in Teilschritte zerteilt wird",
     EINGABE_GROESSE},
    {eigenwert, arten, 0, 0, 215, 95},
    {"LB_BerechnungsartEigenwert", eigenwert, 30, 0, 184, 20, "Anzahl der Eigenwerte:"},
    {"EY_BerechnungsartEigenwert", eigenwert, 90, 25, 124, 20, "", "Anzahl der berechneten Eigenwerte und Eigenvektoren",
     EINGABE_NUMMER},
    {"LB_BerechnungsartShiftEigenwert", eigenwert, 30, 50, 184, 20, "Shiftparameter:"},
    {"EY_BerechnungsartShiftEigenwert", eigenwert, 90, 75, 124, 20, "",
     "bei statisch unterbestimmt gelagerten Bauteilen muss ein Shiftparameter ungleich null angegeben werden", EINGABE_GROESSE},
    {modal, arten, 0, 0, 215, 145},
    {"LB_BerechnungsartModaldynamikZeitschritt", modal, 30, 0, 184, 20, "Schrittweite:"},
    {"EY_BerechnungsartModaldynamikZeitschritt", modal, 90, 25, 124, 20, "",
     "Schrittweite zwischen den einzelnen betrachteten Zeitpunkten", EINGABE_GROESSE},
    {"LB_BerechnungsartModaldynamikDauer", modal, 30, 50, 184, 20, "Berechnungsdauer:"},
    {"EY_BerechnungsartModaldynamikDauer", modal, 90, 75, 124, 20, "",
     "gesamte Berechnungszeit, die in Teilschritte zerteilt wird", EINGABE_GROESSE},
    {"LB_BerechnungsartModaldynamikEigenwert", modal, 30, 100, 184, 20, "Anzahl der Eigenwerte:"},
    {"EY_BerechnungsartModaldynamikEigenwert", modal, 90, 125, 124, 20, "",
     "Anzahl der beruecksichtigten Eigenwerte und Eigenvektoren", EINGABE_NUMMER},
    {spektral, arten, 0, 0, 215, 245},
    {"LB_BerechnungsartStartfrequenz", spektral, 30, 0, 184, 20, "Startfrequenz:"},
    {"EY_BerechnungsartStartfrequenz", spektral, 90, 25, 124, 20, "0.0", "Untergrenze des betrachteten Frequenzbereich",
     EINGABE_GROESSE},
    {"LB_BerechnungsartEndfrequenz", spektral, 30, 50, 184, 20, "Endfrequenz:"},
    {"EY_BerechnungsartEndfrequenz", spektral, 90, 75, 124, 20, "", "Obergrenze des betrachteten Frequenzbereich",
     EINGABE_GROESSE},
    {"LB_BerechnungsartSpektraldichteEigenwert", spektral, 30, 100, 184, 20, "Anzahl der Eigenwerte:"},
    {"EY_BerechnungsartSpektraldichteEigenwert", spektral, 90, 125, 124, 20, "",
     "Anzahl der beruecksichtigten Eigenwerte und Eigenfrequenzen, nur die Frequenzen zwischen Start- und Endfrequenz werden "
     "ausgewertet",
     EINGABE_NUMMER},
    {"LB_BerechnungsartStuetzstellen", spektral, 30, 150, 184, 20, "Anzahl der Stuetzstellen:"},
    {"EY_BerechnungsartStuetzstellen", spektral, 90, 175, 124, 20, "5",
     "Anzahl der Auswertpunkte zwischen den einzelnen Eigenfrequenzen", EINGABE_NUMMER},
    {"LB_BerechnungsartBias", spektral, 30, 200, 184, 20, "Bias:"},
    {"EY_BerechnungsartBias", spektral, 90, 225, 124, 20, "5.0", "Grad der Verschiebung der Auswertpunkte zu den Eigenfrequenzen",
     EINGABE_GROESSE},

    {ergebnisse, "", 0, 0, 215, 275, "", "", 0, VERBORGEN},
    {"CB_BerechnungsartVerschiebungen", ergebnisse, 10, 0, 204, 20, "Verschiebungen",
     "die Ergebnisdatei enthaelt die Verschiebungen der Knoten"},
    {knotenspannungen, ergebnisse, 10, 25, 204, 20, "Knotenspannungen",
     "die Ergebnisdatei enthaelt die auf die Knoten extrapolierten Spannungen"},
    {elementspannungen, ergebnisse, 10, 50, 204, 20, "Elementspannungen",
     "die Ergebnisdatei enthaelt die Spannungen an den Elementmittelpunkten"},
    {"LB_BerechnungsartFrequenz", ergebnisse, 10, 75, 204, 20, "Frequenz:"},
    {frequenz, ergebnisse, 90, 100, 124, 20, "1",
     "die Ergebnisse werden nach der angegeben Anzahl an Zeitschritten in die Ergebnisdatei geschrieben", EINGABE_NUMMER},
    {"LB_BerechnungsartBeobachtungsknoten", ergebnisse, 10, 125, 204, 20, "Beobachtungsknoten:"},
    {beobachtet, ergebnisse, 90, 150, 124, 20, "",
     "die Ergebnisse des angegebenen Knotens werden an jedem Zeitschritt in einer Datei gespeichert", EINGABE_NUMMER},
    {"CB_BerechnungsartBeobachtenVerschiebungen", ergebnisse, 30, 175, 184, 20, "Verschiebungen",
     "die Verschiebungen werden in der Datei gespeichert"},
    {"CB_BerechnungsartBeobachtenSpannungen", ergebnisse, 30, 200, 184, 20, "Spannungen",
     "die Spannungsmatrix wird in der Datei gespeichert"},
    {"CB_BerechnungsartBeobachtenMises", ergebnisse, 30, 225, 184, 20, "Misesspannung",
     "die Mises-Vergleichsspannung wird in der Datei gespeichert"},
    {"CB_BerechnungsartBeobachtenHaupt", ergebnisse, 30, 250, 184, 20, "Hauptspannungen",
     "die Hauptspannungen werden in der Datei gespeichert"},

    {iterationen, "", 0, 0, 215, 150, "", "", 0, VERBORGEN},
    {"LB_BerechnungIterationGesamt", iterationen, 10, 0, 204, 20, "Iterationen pro Zeitschritt:"},
    {gesamt, iterationen, 90, 25, 124, 20, "",
     "Anzahl der Iterationen pro Zeitschritt, sollte nur bei nichtlinearer Rechnung ungleich eins sein", EINGABE_NUMMER},
    {"LB_BerechnungIterationRelaxation", iterationen, 10, 50, 204, 20, "Verschiebungsrelaxation:"},
    {relaxation, iterationen, 90, 75, 124, 20, "",
     "Relaxation sollte zwischen 0 und 1.0 liegen und gibt den Grad der Beruecksichtigung der Neuwerte an", EINGABE_GROESSE},
    {"LB_BerechnungIterationKontakt", iterationen, 10, 100, 204, 20, "Kontaktiterationen:"},
    {kontakt, iterationen, 90, 125, 124, 20, "",
     "aendert nichts: Kontakt wird immer zu Ende gerechnet. Es zaehlen die Iterationen pro Zeitschritt", EINGABE_NUMMER},

    {daempfung, "", 0, 0, 215, 125, "", "", 0, VERBORGEN},
    {ungedaempft, daempfung, 10, 0, 204, 20, "keine Daempfung", "eine dynamische Berechnung wird ohne Daempfung durchgefuehrt", 0,
     ANGEKREUZT},
    {mit_rayleigh, daempfung, 10, 25, 204, 20, "Rayleigh-Daempfung",
     "eine dynamische Berechnung wird mit einer Rayleigh-Daempfung durchgefuehrt"},
    {mit_modaler, daempfung, 10, 50, 204, 20, "modale Daempfung",
     "eine dynamische Berechnung wird mit einer modalen Daempfung durchgefuehrt"},
    {rayleigh, daempfung, 0, 50, 215, 95},
    {"LB_BerechnungRayleighMasse", rayleigh, 30, 0, 184, 20, "Faktor Massenmatrix:"},
    {masse, rayleigh, 90, 25, 124, 20, "", "Gewichtung der Massenmatrix in der Daempfungsmatrix", EINGABE_GROESSE},
    {"LB_BerechnungRayleighSteifigkeit", rayleigh, 30, 50, 184, 20, "Faktor Steifigkeitsmatrix:"},
    {steifigkeit, rayleigh, 90, 75, 124, 20, "", "Gewichtung der Steifigkeitsmatrix in der Daempfungsmatrix", EINGABE_GROESSE},
    {modale, daempfung, 0, 75, 215, 75},
    {konstant, modale, 30, 0, 184, 20, "konstanter Wert", "der modale Daempfungswert ist konstant", 0, ANGEKREUZT},
    {variabel, modale, 30, 50, 184, 20, "Funktionsverlauf",
     "der modale Daempfungsfaktor ist vom Eigenwert abhaengig. Die Abhaengigkeit wird durch einen Funktionsverlauf definiert. "
     "Der erste Funktionswert ist die Nummer des Eigenwerts (1, 2, ...), der zweite der dazugehoerende Daempfungsfaktor"},
    {konstante, modale, 90, 25, 124, 20, "", "konstanter Daempfungsfaktor, 0.02 steht fuer 2 %", EINGABE_GROESSE},
    {verlauf, modale, 90, 50, 124, 20},
    {numerisch, daempfung, 0, 75, 215, 45},
    {"LB_BerechnungNumerischeDaempfung", numerisch, 10, 0, 204, 20, "Faktor numerische Daempfung:"},
    {numerische, numerisch, 90, 25, 124, 20, "",
     "kuenstliche nicht physikalische Daempfung, der Wert 0.5 bedeutet keine Daempfung", EINGABE_GROESSE},
    {"CO_Berechnungsparameter_OkAbbrechen", "", 0, 0, 215, 40},
};
// Ticking optimieren raises the same event as the radio buttons of the kinds, because it too has
// to reset step and duration and lay out the panel anew. Boxes that change nothing else in the
// dialog, such as lastfall or the watched quantities, have no event and are read when OK is
// pressed.
constexpr Steuerung steuerungen[] = {{tafelwahl, TAFEL},
                                     {mit_statik, ART},
                                     {"RB_BerechnungsartDynamik", ART},
                                     {"RB_BerechnungsartEigenwert", ART},
                                     {"RB_BerechnungsartModaldynamik", ART},
                                     {"RB_BerechnungsartSpektraldichte", ART},
                                     {optimieren, ART},
                                     {ungedaempft, DAEMPFUNGSART},
                                     {mit_rayleigh, DAEMPFUNGSART},
                                     {mit_modaler, DAEMPFUNGSART},
                                     {konstant, DAEMPFUNGSART},
                                     {variabel, DAEMPFUNGSART},
                                     {knotenspannungen, KNOTENSPANNUNG},
                                     {elementspannungen, ELEMENTSPANNUNG}};

// ---- The panels

struct Tafel {
  // The text is the untranslated caption. It has to be the same as that of the matching row under
  // tafelwahl in teile, since anordnen() finds the open panel by comparing the translated caption
  // with what the chooser shows.
  Text text, container;
};
// A new panel needs a row here: anordnen() shows and hides just these containers, and
// ablehnen_auf() looks up its panel in this table.
constexpr Tafel tafeln[] = {
    {"Berechnungsart", arten}, {"Ergebnisse", ergebnisse}, {"Iterationen", iterationen}, {"Daempfung", daempfung}};

// The position in this table is also the index into berechnungsarten. The third radio button, at
// index 2, thus stands for BERECHNUNG_EIGENWERTE, and a row moved or inserted here has to be moved
// or inserted there too.
constexpr Klappzeile artzeilen[] = {{mit_statik, statik},
                                    {"RB_BerechnungsartDynamik", dynamik},
                                    {"RB_BerechnungsartEigenwert", eigenwert},
                                    {"RB_BerechnungsartModaldynamik", modal},
                                    {"RB_BerechnungsartSpektraldichte", spektral}};
// Without damping there is nothing to unfold, so the first row names no container.
constexpr Klappzeile daempfungszeilen[] = {{ungedaempft}, {mit_rayleigh, rayleigh}, {mit_modaler, modale}};
// These rows unfold a single entry each, not a container: the constant value, or the chooser for
// the function.
constexpr Klappzeile modalzeilen[] = {{konstant, konstante}, {variabel, verlauf}};

// Works out the whole layout from the present state of the widgets and keeps nothing from the last
// call. It can therefore be called after any switch, but whatever it reads (optimieren, the radio
// buttons, the chooser of the panel) has to be set before.
void anordnen() {
  const bool mit_optimierung = kwCheckbutton_Checkbox_lesen(optimieren);
  kwContainer_Sichtbarkeit_setzen(optimierung, mit_optimierung);
  // With optimisation, statik also has to hold the container optimierung, which starts at 150 and
  // is 195 high: 150 + 195 = 345. Without it, the panel ends below the checkbox at 125 + 20 = 145.
  kwContainer_Abmessungen_setzen(statik, 0, 25, 215, mit_optimierung ? 345 : 145);
  // An optimisation runs with the 1.0 that art_gewaehlt() puts into both entries, so they are
  // locked meanwhile. Without it they get back the type that teile gives them.
  for (const Text entry : {schritt, dauer}) kwEntry_Typ_setzen(entry, mit_optimierung ? EINGABE_GESPERRT : EINGABE_GROESSE);
  kwContainer_Abmessungen_setzen(arten, 0, 0, 215, aufklappen(artzeilen));

  aufklappen(modalzeilen);
  // numerisch belongs to no radio button and has to be placed by hand below the unfolded rows. Its
  // top is the height these rows take, and its own height of 45 is added for the panel: with y =
  // 75 the panel becomes 75 + 45 = 120 high.
  const int y = aufklappen(daempfungszeilen);
  kwContainer_Abmessungen_setzen(numerisch, 0, y, 215, 45);
  kwContainer_Abmessungen_setzen(daempfung, 0, 0, 215, y + 45);

  // Both sides of the comparison are translated texts, because the chooser holds the caption in
  // the language of the user. A text that matches no row would hide all four panels. The dialog
  // itself is laid out last, when sizes and visibility of its parts are settled.
  const std::string text = text_lesen(tafelwahl);
  for (const Tafel& t : tafeln) kwContainer_Sichtbarkeit_setzen(t.container, physik_sprache(t.text) == text);
  dialog_anordnen();
}

// The user has to see the entry that the message is about.
bool ablehnen_auf(Text tafel, Text meldung) {
  // The panel has to be one of the containers in tafeln, as the result of the search is used
  // without a check for the end.
  const auto t = std::ranges::find(tafeln, tafel, &Tafel::container);
  // The chooser is set before anordnen(), which reads it to decide on the visible panel.
  kwCombobox_Text_setzen(tafelwahl, physik_sprache(t->text));
  anordnen();
  // Callers take the result as their own refusal, as in "wort || ablehnen_auf(...)", and so depend
  // on its being false.
  return ablehnen(meldung);
}

// ---- Kinds of computation, and the slots that their entries fill

struct Feld {
  // An empty name marks an unused place: Berechnungsart has room for five fields, and kinds with
  // fewer leave the rest like this. Loops over felder have to skip them.
  Text entry = {};
  int slot = 0;
  // Tells how the word in the slot is to be understood: true for an integer stored as it is, false
  // for a number packed by float2integer(). Reading and writing both go by this flag, so a wrong
  // one would garble the value in both directions.
  bool ganz = false;
  // The bound itself is allowed. A field that must be greater than zero uses positiv instead of 0.
  float mindestens = 0;
  Text zu_klein = {};  // without a message less counts as not given
};
// The smallest normal positive float, about 1.2e-38. Used as an inclusive lower bound it means
// "greater than zero": 0 fails, 0.001 passes.
constexpr float positiv = std::numeric_limits<float>::min();
struct Berechnungsart {
  // The kind as it is stored in P_BERECHNUNGSART. art_zeigen() searches for it, while the other
  // functions reach the row by the index of the radio button.
  int art;
  std::array<Feld, 5> felder;  // the first two are in order: step and duration, lowest and highest frequency
  // An empty ungeordnet switches off the comparison of the first two fields. The eigenvalue row
  // needs this, since its first two are a count and a shift, which have no order between them.
  Text unvollstaendig, ungeordnet = {};
};
constexpr Text eigenwerte_fehlen = "die Anzahl der Eigenwerte muss groesser null sein",
               schritt_zu_gross = "die Schrittweite muss kleiner gleich der Berechnungsdauer sein",
               zeiten_fehlen = "es muss eine Schrittweite und eine Berechnungsdauer angegeben werden";

// In the order of artzeilen.
constexpr Berechnungsart berechnungsarten[] = {
    {BERECHNUNG_STATISCH,
     {{{schritt, P_SCHRITTWEITE, false, positiv}, {dauer, P_DAUER, false, positiv}}},
     zeiten_fehlen,
     schritt_zu_gross},
    {BERECHNUNG_DYNAMISCH,
     {{{"EY_BerechnungsartDynamikZeitschritt", P_SCHRITTWEITE, false, positiv},
       {"EY_BerechnungsartDynamikDauer", P_DAUER, false, positiv}}},
     zeiten_fehlen,
     schritt_zu_gross},
    {BERECHNUNG_EIGENWERTE,
     {{{"EY_BerechnungsartEigenwert", P_EIGENWERTE, true, 1, eigenwerte_fehlen},
       {"EY_BerechnungsartShiftEigenwert", P_SHIFT, false, 0, "der Shiftparameter muss groesser gleich null sein"}}},
     "es muss die Anzahl der Eigenwerte angegeben werden"},
    {BERECHNUNG_MODAL_DYNAMISCH,
     {{{"EY_BerechnungsartModaldynamikZeitschritt", P_SCHRITTWEITE, false, positiv},
       {"EY_BerechnungsartModaldynamikDauer", P_DAUER, false, positiv},
       {"EY_BerechnungsartModaldynamikEigenwert", P_EIGENWERTE, true, 1, eigenwerte_fehlen}}},
     "es muss eine Schrittweite, die Berechnungsdauer und die Anzahl der Eigenwerte angegeben werden",
     schritt_zu_gross},
    {BERECHNUNG_RANDOM_RESPONSE,
     {{{"EY_BerechnungsartStartfrequenz", P_DAUER},
       {"EY_BerechnungsartEndfrequenz", P_SCHRITTWEITE},
       {"EY_BerechnungsartSpektraldichteEigenwert", P_EIGENWERTE, true, 1, eigenwerte_fehlen},
       {"EY_BerechnungsartStuetzstellen", P_STUETZSTELLEN, true, 1, "die Anzahl der Stuetzstellen muss groesser null sein"},
       {"EY_BerechnungsartBias", P_STUETZSTELLENBIAS}}},
     "Startfrequenz kleiner Endfrequenz, Anzahl der Eigenwerte, Anzahl der Stutzstellen und ein Bias muessen angegeben werden",
     "die Startfrequenz muss kleiner als die Endfrequenz sein"},
};

// Gives an index that fits artzeilen and berechnungsarten alike. Callers use it unchecked, so one
// of the radio buttons has to be marked; with none the result would be 5, one past the last row.
// teile marks mit_statik from the start.
std::size_t gewaehlte_art() {
  const auto z = std::ranges::find_if(artzeilen, [](const Klappzeile& z) { return kwRadiobutton_Markierung_lesen(z.radio); });
  return static_cast<std::size_t>(z - std::begin(artzeilen));
}

// Slots hold integer words, whatever they mean. The flag ganz decides whether the word is printed
// directly or unpacked to a float first.
void feld_zeigen(const Feld& f) {
  const int wort = parameter_lesen(f.slot);
  if (f.ganz)
    kwEntry_Text_setzen(f.entry, std::to_string(wort));
  else
    zahl_zeigen(f.entry, integer2float(wort));
}

void art_zeigen() {
  // Stored kinds below 100 are shown as static and those from 100 to 199 as dynamic, so a stored
  // 142 selects the dynamic row. From 200 on the number has to match a row exactly.
  const int art = berechnungsart() < 100   ? int{BERECHNUNG_STATISCH}
                  : berechnungsart() < 200 ? int{BERECHNUNG_DYNAMISCH}
                                           : berechnungsart();
  const auto b = std::ranges::find(berechnungsarten, art, &Berechnungsart::art);
  // A kind without a row leaves the widgets of this panel as they are, the box for load cases
  // included.
  if (b == std::end(berechnungsarten)) return;
  kwRadiobutton_Markierung_setzen(artzeilen[b - std::begin(berechnungsarten)].radio);
  for (const Feld& f : b->felder)
    if (!f.entry.empty()) feld_zeigen(f);
  // The entries of the static kind are filled for every kind, so that a change to it starts from
  // usable values. For the dynamic kinds and the spectral density, the two slots hold values with
  // another meaning (the end frequency even lies in P_SCHRITTWEITE and the start frequency in
  // P_DAUER), so 1.0 is shown instead. It also replaces a stored zero, which art_eingeben() would
  // refuse.
  for (const Feld& f : {berechnungsarten[0].felder[0], berechnungsarten[0].felder[1]}) {
    if (art == BERECHNUNG_EIGENWERTE) feld_zeigen(f);  // those of the load cases are still there
    if ((art != BERECHNUNG_STATISCH && art != BERECHNUNG_EIGENWERTE) || text_lesen(f.entry) == "0.0")
      kwEntry_Text_setzen(f.entry, "1.0");
  }
  kwCheckbutton_Checkbox_setzen(lastfall, parameter_lesen(P_LASTFAELLE) != 0);
}

// ---- What OK will write: checks come first

struct Eingaben {
  std::vector<std::pair<int, int>> einstellungen;  // slot and word
  // Words are only collected here and written in this order by speichern(), so a refusal at any
  // check can simply drop them.
  void setzen(int slot, int wort) { einstellungen.emplace_back(slot, wort); }
  // The type of the argument picks the overload and with it the form in the slot. For a float slot
  // a constant has to be written 0.f or 1.f, because a plain 0 or 1 would be stored as an integer
  // word.
  void setzen(int slot, float wert) { einstellungen.emplace_back(slot, float2integer(wert)); }
};

// Blanks alone count as empty.
bool ist_leer(Text entry) { return gekuerzt(text_lesen(entry)).empty(); }

// An entry that has to hold one number. A whole one goes into the slot as it is.
bool feld_lesen(const Feld& f, float& wert, Eingaben& neu) {
  // The value is put into neu even if reading failed. That does no harm as long as callers refuse
  // on false, since speichern() then returns without writing neu.
  int ganze = 0;
  const int gelesen = f.ganz ? nummern_lesen(f.entry, {&ganze, 1}) : zahlen_lesen(f.entry, {&wert, 1});
  // The copy as float serves the comparison with mindestens. The slot gets the integer itself, so
  // large numbers lose no digits by the conversion.
  if (f.ganz) wert = static_cast<float>(ganze);
  f.ganz ? neu.setzen(f.slot, ganze) : neu.setzen(f.slot, wert);
  // Two numbers in one entry are refused just like none.
  return gelesen == 1;
}

// Reads all fields of the chosen kind first and then judges them in three steps: whether all are
// given, whether the first two are in order, whether each reaches its minimum. After the first
// refusal the later messages are held back, except the one for the shift.
bool art_eingeben(Eingaben& neu) {
  const Berechnungsart& b = berechnungsarten[gewaehlte_art()];
  // Unused fields and an empty shift keep their 0 here, which matches the default minimum of 0.
  std::array<float, 5> werte{};
  bool vollstaendig = true, richtig = true;
  // The operator &= evaluates its right side even after a failure, so each field is read and lands
  // in werte. A value below its minimum counts as missing only if the field has no message of its
  // own: a step of 0 leads to unvollstaendig, while 0 eigenvalues pass here and are refused
  // further down with their own text.
  for (std::size_t i = 0; i < werte.size(); ++i) {
    const Feld& f = b.felder[i];
    if (f.entry.empty()) continue;
    // The shift is the one field that may be left empty; it is then stored as zero.
    if (f.slot == P_SHIFT && ist_leer(f.entry))
      neu.setzen(f.slot, 0.f);
    else
      vollstaendig &= feld_lesen(f, werte[i], neu) && (werte[i] >= f.mindestens || !f.zu_klein.empty());
  }
  if (!vollstaendig) richtig = ablehnen_auf(arten, b.unvollstaendig);
  // Equal values pass: a step of 1.0 with a duration of 1.0 is one single step, while 2.0 with 1.0
  // is refused.
  if (richtig && !b.ungeordnet.empty() && werte[0] > werte[1]) richtig = ablehnen_auf(arten, b.ungeordnet);
  for (std::size_t i = 0; i < werte.size(); ++i) {
    const Feld& f = b.felder[i];
    const bool zu_klein = !f.zu_klein.empty() && werte[i] < f.mindestens;
    // The message about the shift comes even if another one was shown before. With 0 eigenvalues
    // and a shift of -1 the user gets both.
    if (zu_klein && (richtig || f.slot == P_SHIFT)) richtig = ablehnen_auf(arten, f.zu_klein);
  }
  neu.setzen(P_BERECHNUNGSART, b.art);
  // Asks for the kind still stored in the model, which works because nothing is written before all
  // checks are done. After a static or an eigenvalue computation the two slots hold step and
  // duration of the load cases and stay. After a dynamic one they would hold a time step such as
  // 0.001, so they are reset to 1.0.
  const bool mit_lastfaellen = berechnungsart() == BERECHNUNG_STATISCH || berechnungsart() == BERECHNUNG_EIGENWERTE;
  for (const int slot : {P_SCHRITTWEITE, P_DAUER})  // modes leave them to the load cases, and other steps are none
    if (b.art == BERECHNUNG_EIGENWERTE && !mit_lastfaellen) neu.setzen(slot, 1.f);
  return richtig;
}

// ---- Topology optimisation: {8, 801, iterations, filling, property, casting direction, set of fixed elements}

enum Optimierungswort { DURCHLAEUFE = 2, FUELLGRAD, PROPERTY, AUSZUG, FEST = 8 };

// Conditions are numbered from 1, so 0 can stand for "none" and callers test the result directly.
// If there are several optimisations, the last is the one that is shown and changed.
int letzte_optimierung() {
  int letzte = 0;
  for (int i = 1; i <= randbedingungen_anzahl(); ++i)
    if (randbedingungstyp_lesen(i) == R_TOPOLOGIEOPTIMIERUNG) letzte = i;
  return letzte;
}

// Puts the defaults into the entries first and then overwrites them from the record, so nothing
// remains from an earlier opening if the model has no optimisation.
void optimierung_zeigen() {
  // The rows are built anew at each opening; without the deletion, the old ones would still be in
  // the list.
  kwElementtoechter_loeschen(property);
  for (int p = 1; p <= property_anzahl(); ++p)
    if (propertytyp_lesen(p) == PROPERTY_SCHALE || propertytyp_lesen(p) == PROPERTY_SOLID)
      boxzeile_anlegen(property, propertyname(p));
  kwCombobox_Text_setzen(property, physik_sprache("Property waehlen"));
  kwEntry_Text_setzen(fuellgrad, "0.5");
  kwEntry_Text_setzen(durchlaeufe, "10");
  kwEntry_Text_setzen(auszug, "");
  const int i = letzte_optimierung();
  // The tick needs both the switch in the parameters and a record. With a record but the switch
  // off, the box stays empty, yet the values of the record are shown below and are there again
  // when it is ticked.
  kwCheckbutton_Checkbox_setzen(optimieren, topologie_optimierung() && i);
  if (!i) return;
  const int* r = randbedingungen_lesen(i);
  kwEntry_Text_setzen(durchlaeufe, std::to_string(r[DURCHLAEUFE]));
  zahl_zeigen(fuellgrad, integer2float(r[FUELLGRAD]));
  // Without a valid property in the record, the prompt set above remains, and OK then asks for a
  // choice.
  if (r[PROPERTY] > 0) kwCombobox_Text_setzen(property, propertyname(r[PROPERTY]));
  const float richtung[] = {integer2float(r[AUSZUG]), integer2float(r[AUSZUG + 1]), integer2float(r[AUSZUG + 2])};
  // A direction of three zeros means that none is given, so the entry stays empty instead of
  // showing zeros.
  if (std::ranges::any_of(richtung, [](float x) { return x != 0; })) zahlen_zeigen(auszug, richtung);
}

// Both widgets have to be asked, since the box keeps its tick while another kind is chosen and
// statik is hidden.
bool wird_optimiert() { return kwRadiobutton_Markierung_lesen(mit_statik) && kwCheckbutton_Checkbox_lesen(optimieren); }

using Optimierung = std::array<int, 9>;

// Checks the entries and builds the record in neu, but leaves the model alone;
// optimierung_schreiben() takes the record over once the remaining checks have passed.
bool optimierung_eingeben(Optimierung& neu) {
  float anteil = 0;
  std::array<float, 3> richtung{};
  // Zero is taken as "no property chosen", which covers the case that the list still shows its
  // prompt.
  const int gewaehlt = propertynummer_bestimmen(text_lesen(property));
  int anzahl = 0;
  if (!gewaehlt) return ablehnen_auf(arten, "fuer die Topologieoptimierung muss eine Property gewaehlt werden");
  // Both limits are excluded: 0 and 1 are refused, 0.5 passes.
  if (zahlen_lesen(fuellgrad, {&anteil, 1}) != 1 || anteil <= 0 || anteil >= 1)
    return ablehnen_auf(arten, "der Fuellgrad der Topologieoptimierung muss zwischen null und eins liegen");
  if (nummern_lesen(durchlaeufe, {&anzahl, 1}) != 1 || anzahl < 1)
    return ablehnen_auf(arten, "die Iterationanzahl bei der Topologieoptimierung muss groesser null sein");
  if (!werte_lesen(auszug, richtung)) return false;
  // The initialiser sets words 0 to 4 and the language fills the other four with zero. The loop
  // then packs the direction into words 5 to 7, and word 8, the set of fixed elements, stays 0 for
  // a new record.
  neu = {8, R_TOPOLOGIEOPTIMIERUNG, anzahl, float2integer(anteil), gewaehlt};
  for (std::size_t i = 0; i < 3; ++i) neu[AUSZUG + i] = float2integer(richtung[i]);
  return true;
}

// The record that the dialog shows takes the new values; its fixed elements and optimisations of other properties stay.
void optimierung_schreiben(const Optimierung& neu) {
  if (const int i = letzte_optimierung())
    std::copy(neu.begin(), neu.begin() + FEST, randbedingungen_lesen(i));
  else
    randbedingungen_schreiben(neu.data());
  // The density is requested here because the dialog has no box for it. optimierung_entfernen()
  // takes the request back.
  ausgabe_verlangen(B_KNOTENDATEI, KG_OPTIMIERUNGSDICHTE, true);
}

// Only a deck can name the elements that stay solid.
bool feste_elemente_aufgeben() {
  // All optimisations are searched, not just the last one shown, because removal deletes them all.
  // The length in r[0] is tested before r[FEST], as a shorter record does not have that word.
  const bool vorhanden = ersten_suchen(randbedingungen_anzahl(), [](int i) {
    const int* r = randbedingungen_lesen(i);
    return r[RW_TYP] == R_TOPOLOGIEOPTIMIERUNG && r[0] >= FEST && r[FEST];
  });
  // True if there is nothing to lose or the user agrees. On false, speichern() stops before its
  // first write.
  return !vorhanden || bestaetigen(
                           "die Topologieoptimierung und ihre festen Elemente werden geloescht. Ein Dialog kann diese nicht "
                           "wieder angeben, nur eine Eingabedatei. Trotzdem aendern?");
}

// Marks every optimisation first and deletes them in one go, so the numbers the loop runs over do
// not shift under it. The density is then withdrawn from both the node file and the node protocol,
// although this dialog requests it only for the file.
void optimierung_entfernen() {
  for (int i = 1; i <= randbedingungen_anzahl(); ++i)
    if (randbedingungstyp_lesen(i) == R_TOPOLOGIEOPTIMIERUNG) randbedingungen_markieren(i, GEWAEHLT);
  markierte_randbedingungen_loeschen();
  for (const int typ : {B_KNOTENDATEI, B_KNOTENPROTOKOLL}) ausgabe_verlangen(typ, KG_OPTIMIERUNGSDICHTE, false);
}

// ---- Results

struct Ergebnis {
  Text box;
  // Only the pair of output kind and quantity identifies a result; typ says where it is put out
  // and groesse what.
  int typ, groesse;
};
// speichern() names the three boxes by index when it asks what was touched, so a further row has
// to be added there as well. The two boxes for stresses exclude each other through
// eine_spannung().
constexpr Ergebnis ergebniswahl[] = {{"CB_BerechnungsartVerschiebungen", B_KNOTENDATEI, KG_VERSCHIEBUNG},
                                     {knotenspannungen, B_KNOTENDATEI, KG_SPANNUNG},
                                     {elementspannungen, B_ELEMENTDATEI, EG_SPANNUNG}};
// In the order of Beobachtung.
constexpr Text beobachtungen[] = {"CB_BerechnungsartBeobachtenVerschiebungen", "CB_BerechnungsartBeobachtenSpannungen",
                                  "CB_BerechnungsartBeobachtenMises", "CB_BerechnungsartBeobachtenHaupt"};

// If the model asks for no output yet, the boxes show a proposal: the rows of the node file are
// ticked, that is displacements and nodal stresses, and element stresses are not. Otherwise they
// show what is stored.
void ergebnisse_zeigen() {
  const bool vorgabe = ausgaben_fehlen();
  for (const Ergebnis& e : ergebniswahl)
    kwCheckbutton_Checkbox_setzen(e.box, vorgabe ? e.typ == B_KNOTENDATEI : ausgabe_verlangt(e.typ, e.groesse));
  kwEntry_Text_setzen(frequenz, std::to_string(ausgabefrequenz()));
  const int knoten = beobachteter_knoten(), groessen = beobachtete_groessen(knoten);
  // The model refers to nodes by internal numbers, with 0 for none, while the user sees and types
  // the numbers of the mesh. beobachtung_eingeben() converts in the other direction.
  kwEntry_Text_setzen(beobachtet, knoten ? std::to_string(knotennummer_lesen(knoten)) : "");
  // The quantities are bits that start at bit 1, in the order of beobachtungen. A value of 10 = 2
  // + 8 ticks displacements and Mises stress.
  for (int i = 0; i < 4; ++i) kwCheckbutton_Checkbox_setzen(beobachtungen[i], groessen >> (i + 1) & 1);
}

// Anything that is put out besides what the boxes stand for.
bool weitere_ausgaben() {
  // Goes through the output kinds as a range of numbers, so it depends on the constants from
  // B_KNOTENDATEI to B_ELEMENTPROTOKOLL following each other. A box stands for one pair only:
  // displacements in a protocol count as further output, even though those in the node file have a
  // box.
  for (int typ = B_KNOTENDATEI; typ <= B_ELEMENTPROTOKOLL; ++typ)
    for (int groesse = 0; groesse < KG_ENDE; ++groesse) {
      const auto gezeigt = [&](const Ergebnis& e) { return e.typ == typ && e.groesse == groesse; };
      // These two do not count as results in their own right. Otherwise a density left from an
      // optimisation would be enough to let OK pass with no box ticked.
      const bool nebenbei = groesse == KG_SCHALENSPANNUNG || groesse == KG_OPTIMIERUNGSDICHTE;
      if (!nebenbei && std::ranges::none_of(ergebniswahl, gezeigt) && ausgabe_verlangt(typ, groesse)) return true;
    }
  return false;
}

// Both checks run even if the first one fails, so a bad frequency and missing results are reported
// one after the other.
bool ergebnisse_eingeben(int& neue_frequenz) {
  bool richtig = true;
  if (nummern_lesen(frequenz, {&neue_frequenz, 1}) != 1 || neue_frequenz < 1)
    richtig = ablehnen_auf(ergebnisse, "die Ergebnisfrequenz muss groesser null sein");
  // Having no box ticked is allowed if an optimisation will put out its density, or if the model
  // has outputs that this dialog does not show and does not touch.
  if (std::ranges::none_of(ergebniswahl, [](const Ergebnis& e) { return kwCheckbutton_Checkbox_lesen(e.box); }) &&
      !wird_optimiert() && !weitere_ausgaben())
    richtig = ablehnen_auf(ergebnisse, "es wurden keine Ergebnisse ausgewaehlt");
  return richtig;
}

// The defaults are set before the comparison, so each box is compared with the state they leave.
// Only differences are written; what agrees with the model is not requested again.
void ergebnisse_schreiben(int neue_frequenz) {
  ausgaben_vorgeben();
  for (const Ergebnis& e : ergebniswahl)
    if (const bool ja = kwCheckbutton_Checkbox_lesen(e.box); ja != ausgabe_verlangt(e.typ, e.groesse))
      ausgabe_verlangen(e.typ, e.groesse, ja);
  if (neue_frequenz != ausgabefrequenz()) ausgabefrequenz_setzen(neue_frequenz);
}

// An empty entry is valid and means that no node is watched: knoten and groessen stay 0, and
// speichern() then withdraws the node watched so far.
bool beobachtung_eingeben(int& knoten, int& groessen) {
  knoten = groessen = 0;
  if (ist_leer(beobachtet)) return true;
  int nummer = 0;
  // An unreadable entry and a number that is not in the mesh both leave knoten at 0 and share one
  // message.
  if (nummern_lesen(beobachtet, {&nummer, 1}) == 1) knoten = interne_knotennummer_bestimmen(nummer);
  if (!knoten) return ablehnen_auf(ergebnisse, "der angegebene Beobachtungsknoten existiert nicht");
  // Builds the same bits that ergebnisse_zeigen() takes apart: displacements and principal
  // stresses give 2 | 16 = 18. The shift needs the box to be read as 0 or 1.
  for (int i = 0; i < 4; ++i) groessen |= kwCheckbutton_Checkbox_lesen(beobachtungen[i]) << (i + 1);
  return groessen || ablehnen_auf(ergebnisse, "beim Beobachtungsknoten muss mindestens eine Ergebnisgroessee ausgewaehlt werden");
}

// ---- Iterations

constexpr int kontaktvorgabe = 5;
// Each row needs its message zu_klein, because iterationen_eingeben() uses it both for an
// unreadable entry and for a value that is too small.
constexpr Feld iterationsfelder[] = {
    {gesamt, P_ITERATIONEN, true, 1, "die Anzahl der Iterationen pro Zeitschritt muss groesser null sein"},
    {relaxation, P_VERSCHIEBUNGSRELAXATION, false, positiv, "die Relaxation muss groesser null sein"},
    {kontakt, P_KONTAKTITERATIONEN, true, 1, "die Anzahl der Kontaktiterationen muss groesser null sein"}};

bool hat_kontakte() {
  return ersten_suchen(randbedingungen_anzahl(), [](int i) {
    return randbedingungstyp_lesen(i) == R_KONTAKT || randbedingungstyp_lesen(i) == R_KONTAKT_KLEINES_GLEITEN;
  });
}

void iterationen_zeigen() {
  for (const Feld& f : iterationsfelder) feld_zeigen(f);
  // Overrides what feld_zeigen() has just put into the entry. Without contact conditions the
  // number has no meaning and the entry is emptied; with contact and a stored 0, the default of 5
  // is shown.
  if (!hat_kontakte())
    kwEntry_Text_setzen(kontakt, "");
  else if (kontaktiterationen_lesen() == 0)
    kwEntry_Text_setzen(kontakt, std::to_string(kontaktvorgabe));  // what a run takes
}

bool iterationen_eingeben(Eingaben& neu) {
  for (const Feld& f : iterationsfelder) {
    float wert = 0;
    // Untouched entries are skipped, so the default shown for contact is not written into the
    // model by a mere OK, and an old stored value cannot block it. Without contact conditions the
    // entry is ignored even if something was typed.
    if (!beruehrt({f.entry}) || (f.entry == kontakt && !hat_kontakte())) continue;
    // The short circuit matters: wert is compared only after it has been read successfully.
    if (!feld_lesen(f, wert, neu) || wert < f.mindestens) return ablehnen_auf(iterationen, f.zu_klein);
  }
  return true;
}

// ---- Damping

void daempfung_zeigen() {
  const float faktoren[] = {gleitparameter(P_RAYLEIGH_MASSE), gleitparameter(P_RAYLEIGH_STEIFIGKEIT)};
  // One word holds three cases, told apart by its sign: positive is the number of a function,
  // negative a packed constant with its sign turned, and zero means no modal damping. A 3, for
  // instance, selects the third function. modale_eingeben() produces the same coding.
  const int modal = amplitude_der_modalen_daempfung();
  const bool mit_faktoren = faktoren[0] != 0 || faktoren[1] != 0;
  // Emptied first, because a factor of zero is shown as an empty entry and must not leave the text
  // of an earlier opening.
  for (const Text entry : {masse, steifigkeit, konstante}) kwEntry_Text_setzen(entry, "");
  if (faktoren[0] != 0) zahl_zeigen(masse, faktoren[0]);
  if (faktoren[1] != 0) zahl_zeigen(steifigkeit, faktoren[1]);
  if (modal < 0) zahl_zeigen(konstante, integer2float(-modal));
  // A constant arrives here as a negative word and is passed on as 0, so it is not taken for the
  // number of a function.
  funktionen_eintragen(verlauf, std::max(modal, 0));
  kwRadiobutton_Markierung_setzen(modal > 0 ? variabel : konstant);
  // If the model has both Rayleigh factors and modal damping, Rayleigh is marked. The radio button
  // of the line above belongs to the inner choice and is set in any case, so that modale shows a
  // valid choice when it unfolds.
  kwRadiobutton_Markierung_setzen(mit_faktoren ? mit_rayleigh : modal ? mit_modaler : ungedaempft);
  zahl_zeigen(numerische, newmark_geschwindigkeitsrelaxation());
}

// Leaves in wort the signed coding that daempfung_zeigen() takes apart. It is called only when
// modal damping is marked.
bool modale_eingeben(int& wort) {
  float wert = 0;
  if (kwRadiobutton_Markierung_lesen(variabel)) {
    // Zero means that no function is chosen; stored, it would read as "no modal damping", so it is
    // refused.
    wort = funktion_lesen(verlauf);
    return wort || ablehnen_auf(daempfung, "eine variable modale Dichte benoetigt einen Funktionsverlauf");
  }
  if (ist_leer(konstante))
    return ablehnen_auf(daempfung, "es muss eine konstante modale Daempfung groesser null angegeben werden");
  if (zahlen_lesen(konstante, {&wert, 1}) != 1 || wert <= 0)
    return ablehnen_auf(daempfung, "die konstante modale Daempfung muss groesser null sein");
  // The turned sign keeps the constant apart from function numbers. This works because the value
  // was checked to be greater than zero.
  wort = -float2integer(wert);
  return true;
}

// Only the marked kind is read; the values of the others keep their zeros. A mistake in an entry
// that is folded away therefore does not stop OK.
bool daempfung_eingeben(Eingaben& neu) {
  std::array<float, 2> faktoren{};
  int modal = 0;
  if (kwRadiobutton_Markierung_lesen(mit_rayleigh)) {
    if (!werte_lesen(masse, {&faktoren[0], 1}) || !werte_lesen(steifigkeit, {&faktoren[1], 1})) return false;
    // One factor of zero is fine, for damping by mass or by stiffness alone. Two zeros would be
    // shown as undamped at the next opening.
    if (faktoren[0] == 0 && faktoren[1] == 0)
      return ablehnen_auf(daempfung, "mindestens ein Rayleighfaktor muss ungleich null sein");
  }
  if (kwRadiobutton_Markierung_lesen(mit_modaler) && !modale_eingeben(modal)) return false;
  // All three slots are written whatever kind is chosen, which clears the one used before. A
  // change from Rayleigh to modal thus stores 0, 0 and the modal word, and without damping all
  // three become zero.
  neu.setzen(P_RAYLEIGH_MASSE, faktoren[0]);
  neu.setzen(P_RAYLEIGH_STEIFIGKEIT, faktoren[1]);
  neu.setzen(P_MODALE_DAEMPFUNG, modal);
  return true;
}

bool numerische_eingeben(Eingaben& neu) {
  float faktor = 0;
  // Both limits are allowed, 0.5 as well as 1. This factor is separate from the radio buttons and
  // is checked only if its own entry was touched.
  if (zahlen_lesen(numerische, {&faktor, 1}) != 1 || faktor < 0.5f || faktor > 1)
    return ablehnen_auf(daempfung,
                        "der Faktor fuer die numerische Daempfung muss zwischen 0.5 (keine Daempfung) und eins liegen");
  neu.setzen(P_NUMERISCHE_DAEMPFUNG, faktor);
  return true;
}

// ---- The dialog

bool beruehrt_art() {
  // Only the entries of the chosen kind are asked about; what was typed for another kind is left
  // unread. Kinds with fewer than five fields pass empty names here.
  const std::array<Feld, 5>& f = berechnungsarten[gewaehlte_art()].felder;
  return beruehrt({artzeilen[gewaehlte_art()].radio, f[0].entry, f[1].entry, f[2].entry, f[3].entry, f[4].entry});
}

// Runs in two phases, divided by the blank line after the question about fixed elements: up to
// there each failure returns 0 with the model unchanged, after it everything is written without
// further checks. Zero is also the result if nothing was touched.
int speichern() {
  Eingaben neu;
  Optimierung neue_optimierung{};
  int neue_frequenz = 0, knoten = 0, groessen = 0;
  const bool andere_art = beruehrt({artzeilen[gewaehlte_art()].radio});
  // A change of the kind counts as a change of the optimisation too, since leaving the static kind
  // has to remove it and returning to it with the box still ticked has to write it again.
  const bool andere_optimierung = andere_art || beruehrt({optimieren, property, fuellgrad, durchlaeufe, auszug});
  // While the model asks for no output, the boxes show only a proposal. A new optimisation
  // requests its density, and after that the model might no longer count as without outputs, so
  // the proposal is written along with it.
  const bool andere_ergebnisse = beruehrt({ergebniswahl[0].box, ergebniswahl[1].box, ergebniswahl[2].box, frequenz}) ||
                                 (andere_optimierung && wird_optimiert() && ausgaben_fehlen());
  const bool andere_beobachtung = beruehrt({beobachtet, beobachtungen[0], beobachtungen[1], beobachtungen[2], beobachtungen[3]});
  const bool statisch = kwRadiobutton_Markierung_lesen(mit_statik);

  if (beruehrt_art() && !art_eingeben(neu)) return 0;
  if (andere_optimierung && wird_optimiert() && !optimierung_eingeben(neue_optimierung)) return 0;
  if (andere_ergebnisse && !ergebnisse_eingeben(neue_frequenz)) return 0;
  if (andere_beobachtung && !beobachtung_eingeben(knoten, groessen)) return 0;
  if (!iterationen_eingeben(neu)) return 0;
  if (beruehrt({ungedaempft, mit_rayleigh, mit_modaler, masse, steifigkeit, konstant, variabel, konstante, verlauf}) &&
      !daempfung_eingeben(neu))
    return 0;
  if (beruehrt({numerische}) && !numerische_eingeben(neu)) return 0;
  // Asked last, so that the user does not agree to a deletion that a wrong entry would then
  // prevent.
  if (andere_optimierung && !wird_optimiert() && !feste_elemente_aufgeben()) return 0;

  // Load cases exist only for the static kind, so a change to another one clears the flag.
  // Eigenvalues are left out, because modes keep the settings of the load cases, as with step and
  // duration.
  if ((andere_art || beruehrt({lastfall})) && berechnungsarten[gewaehlte_art()].art != BERECHNUNG_EIGENWERTE)
    neu.setzen(P_LASTFAELLE, statisch && kwCheckbutton_Checkbox_lesen(lastfall));
  if (andere_optimierung) neu.setzen(P_TOPOLOGIEOPTIMIERUNG, int{wird_optimiert()});
  if (andere_ergebnisse) ergebnisse_schreiben(neue_frequenz);
  // Comes after the results, so that the request for the density is made or withdrawn on top of
  // the outputs chosen in the boxes.
  if (andere_optimierung) wird_optimiert() ? optimierung_schreiben(neue_optimierung) : optimierung_entfernen();
  if (andere_beobachtung) {
    const int vorher = beobachteter_knoten();
    // Quantities of 0 withdraw the old node. This covers both a new number and an emptied entry,
    // where knoten is 0 and nothing is requested in its place.
    if (vorher && vorher != knoten) beobachtung_verlangen(vorher, 0);
    if (knoten) beobachtung_verlangen(knoten, groessen);
  }
  for (const auto& [slot, wort] : neu.einstellungen) parameter_schreiben(slot, wort);
  // The optimisation needs no mention here, since a change of it puts P_TOPOLOGIEOPTIMIERUNG into
  // the list and the list is then not empty.
  return !neu.einstellungen.empty() || andere_ergebnisse || andere_beobachtung;
}

// The choice of a kind brings what goes with it: an optimisation has one step, modes and densities are all put out.
int art_gewaehlt() {
  // The radio button is already set when the event arrives, so this is the newly chosen kind. The
  // event also comes from the box optimieren, with the kind unchanged.
  const int art = berechnungsarten[gewaehlte_art()].art;
  // anordnen() only locks the two entries and does not change their text, so the single step of an
  // optimisation has to be entered here.
  if (kwCheckbutton_Checkbox_lesen(optimieren))
    for (const Text entry : {schritt, dauer}) kwEntry_Text_setzen(entry, "1.0");
  if (art == BERECHNUNG_EIGENWERTE || art == BERECHNUNG_RANDOM_RESPONSE) kwEntry_Text_setzen(frequenz, "1");
  anordnen();
  return 0;
}

// Clears the other box whether the clicked one was ticked or unticked, so both can be off but not
// both on. No panel changes its size, and laying out the dialog is enough.
int eine_spannung(Text andere) {
  kwCheckbutton_Checkbox_setzen(andere, 0);
  dialog_anordnen();
  return 0;
}

// Events without a case give -1, which tells them apart from the 0 of those handled here.
int auswerten(int ereignis) {
  switch (ereignis) {
    case TAFEL:
    case DAEMPFUNGSART: return anordnen(), 0;
    case ART: return art_gewaehlt();
    case KNOTENSPANNUNG: return eine_spannung(elementspannungen);
    case ELEMENTSPANNUNG: return eine_spannung(knotenspannungen);
    case OK: return speichern();
    default: return -1;
  }
}

// anordnen() has to come last, because it reads the radio buttons and boxes that the calls before
// it set from the model.
bool oeffnen(Text) {
  art_zeigen();
  optimierung_zeigen();
  ergebnisse_zeigen();
  iterationen_zeigen();
  daempfung_zeigen();
  anordnen();
  return true;
}

}  // namespace

// A const object at namespace level is visible only in its own file unless it is declared extern;
// without the word, other files could not link to the dialog. The designated members have to stay
// in the order in which Dialog declares them.
extern const Dialog dialog_berechnungsparameter = {.name = "Berechnungsparameter",
                                                   .auswerten = auswerten,
                                                   .oeffnen = oeffnen,
                                                   .modi = modi,
                                                   .teile = teile,
                                                   .steuerungen = steuerungen,
                                                   .sprache = physik_sprache,
                                                   .hilfe = "physik/FestigkeitsberechnungBerechnungsparameter"};

}  // namespace korvex
