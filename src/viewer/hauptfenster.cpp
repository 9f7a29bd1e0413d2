/*
 * Builds the viewer's window once from tables and wires its events to the commands of the other
 * modules. hauptfenster_erzeugen sets the order: empty the registries, make the bar, then the
 * split area with tree and 3D view, then hide what has no command, and connect the callbacks last.
 * Events of buttons, check boxes, sliders, combo boxes and menus, and the return key in entries,
 * pass through one function, which looks at the open result file before it runs the command of
 * that name. Parts are known by their text names, so a name in a table here has to match the one
 * in the command table that answers it.
 */
#include "viewer/hauptfenster.h"

#include "geometry/tetgen.h"
#include "graphics/ansichtsbild.h"
#include "model/text.h"
#include "platform/buchstaben.h"
#include "toolkit/ansicht.h"
#include "toolkit/auswahlliste.h"
#include "toolkit/button.h"
#include "toolkit/container.h"
#include "toolkit/dienste.h"
#include "toolkit/menue.h"
#include "toolkit/opengl.h"
#include "toolkit/slider.h"
#include "toolkit/zeichnen.h"
#include "viewer/ergebniswahl.h"
#include "viewer/auswahltafel.h"
#include "viewer/bausteine.h"
#include "viewer/befehle.h"
#include "viewer/bildzeichen.h"
#include "viewer/dateien.h"
#include "viewer/maus.h"
#include "viewer/partner.h"
#include "viewer/rueckfragen.h"
#include "viewer/sicherung.h"
#include "viewer/strukturbaum.h"
#include "viewer/teile.h"

namespace korvex {

namespace {

constexpr Text fenster = "Viewer4KORVEX", leiste = "MB_Menubar";

// Everything in the menu bar, in the order in which it stands there.
constexpr Dialogteil leistenteile[] = {
    {"MI_Datei", "", 1, 1, 50, 34, "", "", 0, NUR_ALLEIN, "Oeffnen"},
    {"BT_Speichern", "", 1, 1, 32, 32, "", "die Geometrie wird in einer kvx-Datei gespeichert", 0, NUR_ALLEIN},
    {"BT_Hilfe", "", 1, 1, 32, 32, "", "die Online-Hilfe wird aufgerufen", 0, NUR_ALLEIN},
    {"CO_Menubarspalt", "", 0, 0, 10, 32, "", "", 0, NUR_ALLEIN},
    {"BT_Lupe", "", 1, 1, 32, 32, "",
     "mit der linken Maustaste ist eine Box aufzuziehen, beim Loslassen der Taste wird der Inhalt der Box vergroessert "
     "dargestellt"},
    {"BT_Drehpunkt", "", 1, 1, 32, 32, "", "der angeklickte Punkt der Geometrie wird der neue Bildmittelpunkt"},
    {"BT_Zentrieren", "", 1, 1, 32, 32, "", "Zentrierung der Darstellung die gesamte Geometrie wird dargestellt"},
    {"BT_xyKoordinaten", "", 1, 1, 32, 32, "", "die Geometrie wird in die xy-Ebene projiziert"},
    {"BT_xzKoordinaten", "", 1, 1, 32, 32, "", "die Geometrie wird in die xz-Ebene projiziert"},
    {"BT_yzKoordinaten", "", 1, 1, 32, 32, "", "die Geometrie wird in die yz-Ebene projiziert"},
    {"EY_Ansichtswinkel", "", 5, 5, 100, 32, "0.0  0.0  0.0",
     "die drei Ansichtswinkel alpha, beta und gamma, sie koennen geaendert werden und mit der enter-Taste angewandt werden"},
    {"BT_Umrandungslinien", "", 1, 1, 32, 32, "", "die Darstellung der Elementseiten wird ein- oder ausgeblendet"},
    {"BT_Flaechenkanten", "", 1, 1, 32, 32, "",
     "schliessen die Normalen von benachbarten Elementseiten einen Winkel ein, der kleiner als ein Grenzwinkel ist, werden "
     "die dazwischen liegenden Kanten ein- oder ausgeblendet"},
    {"BT_FreieKnoten", "", 1, 1, 32, 32, "", "Knoten, die zu keinem Element gehoeren, werden ein- oder ausgeblendet"},
    {"BT_RBE", "", 1, 1, 32, 32, "", "alle RBE-Elemente werden ein- oder ausgeblendet"},
    {"BT_Randbedingungen", "", 1, 1, 32, 32, "", "die Darstellung der Randbedingungen wird aktiviert oder deaktiviert"},
    {"BT_PropertyAusblenden", "", 1, 1, 32, 32, "",
     "ein Element in der Zeichnenflaeche ist anzuklicken, alle Elemente mit der gleichen Property werden ausgeblendet"},
    {"BT_AusschnittAusblenden", "", 1, 1, 32, 32, "",
     "mit der linken Maustaste ist eine Box aufzuziehen, beim Loslassen der Taste wird der Inhalt der Box ausgeblendet"},
    {"BT_AllesEinblenden", "", 1, 1, 32, 32, "", "alle Elemente werden eingeblendet"},
    {"BT_ShowNoshow", "", 1, 1, 32, 32, "",
     "die dargestellten Elemente werden ausgeblendet, die bisher ausgeblendeten dargestellt"},
    {"BT_Schnittebene", "", 1, 1, 32, 32, "", "es wird eine Schnittflaeche, parallel zur xy-, xz- oder yz-Ebene dargestellt"},
    {"CO_Schnittebene", "", 0, 0, 220, 32, "", "", 0, GERAHMT | VERBORGEN},
    {"CX_Schnittebene", "CO_Schnittebene", 5, 5, 35, 22, "x"},
    {"CI_XSchnittebene", "CX_Schnittebene", 0, 0, 0, 0, "x"},
    {"CI_YSchnittebene", "CX_Schnittebene", 0, 0, 0, 0, "y"},
    {"CI_ZSchnittebene", "CX_Schnittebene", 0, 0, 0, 0, "z"},
    {"SL_Schnittebene", "CO_Schnittebene", 50, 3, 90, 26, "", "", 10},
    {"CB_Schnittebene", "CO_Schnittebene", 150, 5, 65, 22, "invers"},
    {"BT_Ergebnisse", "", 1, 1, 32, 32, "", "die Ergebnisdarstellung wird aktiviert oder deaktiviert"},
};
// Kept apart from leistenteile because the two result boxes are made between the tables: the bar
// shows its parts in the order in which they are made.
constexpr Dialogteil leistenende[] = {
    {"MI_Foto", "", 1, 1, 50, 34},
    {"MI_Einstellungen", "", 1, 1, 50, 34},
    {"BT_KORVEX", "", 1, 1, 32, 32, "", "KORVEX wird unabhaengig von tolVARE aufgerufen", 0, NUR_PARTNER, "FEM"}};

// Each line names the item, its parent and its text. A parent has to stand above its children; the
// topmost parents MI_Datei, MI_Foto and MI_Einstellungen are not in this table but come from the
// two bar tables, which must therefore be built first.
constexpr Menuezeile leistenmenues[] = {
    {"MI_Geometrie", "MI_Datei", "Geometrie"},
    {"MI_GeometrieEinlesen", "MI_Geometrie", "Einlesen"},
    {"MI_GeometrieSchreiben", "MI_Geometrie", "Exportieren"},
    {"MI_GeometrieErzeugenSTL", "MI_Geometrie", "STL-Datei einlesen"},
    {"MI_GeometrieErzeugenVDA", "MI_Geometrie", "VDA-Datei einlesen"},
    {"MI_GeometrieEinfuegen", "MI_Geometrie", "Geometrie hinzufuegen"},
    {"MI_GeometrieShowSchreiben", "MI_Geometrie", "Show exportieren"},
    {"MI_Ergebnisdatei", "MI_Datei", "Ergebnisdatei einlesen"},
    {"MI_ErgebnisVerbinden", "MI_Datei", "Ergebnisdateien vereinen"},
    {"MI_Schliessen", "MI_Datei", "Daten initialisieren"},
    {"MI_Sicherung", "MI_Datei", "Sicherungsdatei"},
    {"MI_Ende", "MI_Datei", "Viewer beenden"},
    {"MI_PNG", "MI_Foto", "Speichern in Datei"},
    {"MI_Zwischenspeicher", "MI_Foto", "in Zwischenablage kopieren"},
    {"MI_Perspektive", "MI_Einstellungen", "Darstellungsperspektive"},
    {"MI_Klein", "MI_Perspektive", "klein"},
    {"MI_Normal", "MI_Perspektive", "normal"},
    {"MI_Gross", "MI_Perspektive", "gross"},
    {"MI_Tooltips", "MI_Einstellungen", "Tooltips de- und aktivieren"},
    {"MI_Sprache", "MI_Einstellungen", "Sprachauswahl", NUR_ALLEIN},
    {"MI_SpracheDeutsch", "MI_Sprache", "deutsch"},
    {"MI_SpracheEnglisch", "MI_Sprache", "englisch"},
    // The context menu of the 3D area.
    {"MI_Zeichenflaeche", "", ""},
    {"MI_ZeichenflaecheKnotenwerte", "MI_Zeichenflaeche", "Knotenwerte anzeigen"},
    {"MI_ZeichenflaecheElementwerte", "MI_Zeichenflaeche", "Elementwerte anzeigen"},
    {"MI_ZeichenflaecheErgebnisparameter", "MI_Zeichenflaeche", "Ergebnisparameter"},
    {"MI_ZeichenflaecheZentrieren", "MI_Zeichenflaeche", "Ansicht zentrieren"},
    {"MI_ZeichenflaecheAnsichten", "MI_Zeichenflaeche", "Ansichten"},
    {"MI_ZeichenflaecheXAchse", "MI_ZeichenflaecheAnsichten", "Rotieren um x-Achse"},
    {"MI_ZeichenflaecheYAchse", "MI_ZeichenflaecheAnsichten", "Rotieren um y-Achse"},
    {"MI_ZeichenflaecheZAchse", "MI_ZeichenflaecheAnsichten", "Rotieren um z-Achse"},
    {"MI_ZeichenflaecheIsometric", "MI_ZeichenflaecheAnsichten", "Isometric Ansicht"},
    {"MI_ZeichenflaecheDimetric", "MI_ZeichenflaecheAnsichten", "Dimetric Ansicht"},
    {"MI_ZeichenflaecheTrimetric", "MI_ZeichenflaecheAnsichten", "Trimetric Ansicht"},
    {"MI_OK", "MI_Zeichenflaeche", "ok"},
    {"MI_Rueckgaengig", "MI_Zeichenflaeche", "rueckgaengig"},
    {"MI_Abbrechen", "MI_Zeichenflaeche", "abbrechen"},
};

// What dialogs dock: a title with the button that closes them, and the button that applies them.
constexpr Dialogteil dialogleisten[] = {
    {"CO_Menutitel", "", 0, 0, 215, 50},
    {"CO_MenutitelStrich1", "CO_Menutitel", 0, 0, 215, 5},
    {"CO_MenutitelTextVerlassen", "CO_Menutitel", 0, 10, 215, 30},
    {"LB_Menutitel", "CO_MenutitelTextVerlassen", 10, 5, 180, 20},
    {"BT_MenuVerlassen", "CO_MenutitelTextVerlassen", 190, 3, 24, 23, "",
     "das Menu wird verlassen, nicht gespeicherte Eingaben gehen verloren", BUTTON_WEISS},
    {"CO_MenutitelStrich2", "CO_Menutitel", 0, 45, 215, 5},
    {"CO_OkAbbrechen", "", 0, 0, 215, 40},
    {"BT_MenuSpeichern", "CO_OkAbbrechen", 10, 10, 204, 25, "", "", BUTTON_WEISS},
};

// The same three numbers are also given directly to the window and to the menu bar, which are not
// containers. Change them in all three places, or seams become visible between the areas.
void blaugrau(Text container) { kwContainer_Hintergrundfarbe_setzen(container, 191, 205, 219); }

// The order of the calls is the order on the screen: leistenteile, the two result boxes,
// leistenende. The menus come after both tables since they hang on items from each of them.
void menueleiste_erzeugen() {
  kwMenubar_erzeugen(leiste, fenster);
  kwMenubar_Abmessungen_setzen(leiste, 5, 5, 3000, 50);
  kwMenubar_Hintergrundfarbe_setzen(leiste, 191, 205, 219);
  kwMenubar_Orientierung_setzen(leiste, MENUBAR_REIHE | MENUBAR_UMBRUCH);
  teile_erzeugen(leistenteile, leiste, viewer_sprache);
  // The whole bar is one row in a window of the usual size, and "Verschiebungen" and "Misesspannung" are not cut.
  for (const auto& [box, breite] : {std::pair("CB_Ergebnisart", 114), std::pair("CB_Ergebniskomponente", 112)}) {
    // With the partner both boxes are 150 wide; otherwise they have the tighter widths from the
    // list above.
    kwCombobox_erzeugen(box, leiste);
    kwCombobox_Abmessungen_setzen(box, 5, 45, tolvare() ? 150 : breite, 32);
  }
  // Fills both boxes with their "nothing there" texts and hides them together with BT_Ergebnisse,
  // so it can't run before these three exist. It also drops any results still held, which gives a
  // newly built window a defined start.
  ergebnisauswahl_leeren();
  teile_erzeugen(leistenende, leiste, viewer_sprache);
  menue_erzeugen(leistenmenues);
  // The tick marks the perspective that is set at the start, and its item exists only after
  // menue_erzeugen.
  kwMenuItem_Pixmap_setzen("MI_Normal", "Haken", 2, 3);
}

// These parts are made without a parent, because they belong to no single dialog: whichever dialog
// is open docks them. One title bar and one apply button thus serve them all.
void dialogleisten_erzeugen() {
  teile_erzeugen(dialogleisten, "", viewer_sprache);
  for (const Text container : {"CO_MenutitelStrich1", "CO_MenutitelStrich2"}) blaugrau(container);
  kwButton_Pixmap_setzen("BT_MenuVerlassen", "Verlassen", 1, 1);
  // The table leaves this button without a text. The empty argument gives it the standard label,
  // and its position is worked out from the width of that label.
  speicherknopf_beschriften({});
}

void zeichenflaeche_erzeugen() {
  kwContainer_erzeugen("CO_Blau", "CO_Splitter");
  kwContainer_Abmessungen_setzen("CO_Blau", 0, 0, 10, 2000);
  blaugrau("CO_Blau");
  kwContainer_erzeugen("CO_Zeichenflaeche", "CO_Splitter");
  kwContainer_Abmessungen_setzen("CO_Zeichenflaeche", 0, 0, 3000, 2000);
  // Makes this container the second field of CO_Splitter, so CO_Splitter has to exist already.
  kwContainer_Splitterfeld_zwei_setzen("CO_Zeichenflaeche");
  blaugrau("CO_Zeichenflaeche");
  kwOpenGL_erzeugen("OpenGL", "CO_Zeichenflaeche");
}

// A control of the bar that nothing answers yet would look broken.
void leiste_bereinigen() {
  // Walks only the direct children of the bar. What lies inside a container, such as the slider in
  // CO_Schnittebene, is not visited, and containers themselves are passed over because they answer
  // no command.
  for (int t = kwElementtochter_lesen(kwElementnummer_bestimmen(KW_MENUBAR, leiste)); t; t = kwElementschwester_lesen(t)) {
    const bool menue = kwElementtyp_lesen(t) == KW_MENUITEM, container = kwElementtyp_lesen(t) == KW_CONTAINER;
    // A menu item counts by what menue_brauchbar says of it, since a menu that only opens others
    // needs no command of its own. Any other control needs a command under exactly its name.
    if (!container && !(menue ? menue_brauchbar(t) : befehl_vorhanden(element(t).name))) element(t).zustand = KW_VERBORGEN;
  }
}

void ausfuehren(const char* name) {
  // Comes first so that the command meets the results as they are on disk now. If the file has
  // grown, its new load cases are entered before the command runs; if it has gone, the results are
  // closed. Without load cases this returns at once.
  ergebnisstand_pruefen();
  befehl_ausfuehren(name);
}

// Silently left out, it would make another number: "2*50".
void abgelehntes_melden(const char*, unsigned zeichen) {
  // Zero stands for no character at all: the input was refused for its length.
  if (!zeichen) return melden("hoechstens 255 Zeichen, die Liste in zwei Teilen eingeben");
  // A digit is a valid character in the wrong place, anything else doesn't belong there at all,
  // hence two sentences. The sentence is translated with its %s still in it and filled afterwards,
  // so a translation must keep that %s.
  const Text text = viewer_sprache(zeichen >= '0' && zeichen <= '9' ? "die Ziffer > %s < passt nicht an diese Stelle"
                                                                    : "das Zeichen > %s < gehoert nicht in diese Eingabe");
  kwNachricht(1, formatiert(text, buchstabe_schreiben(zeichen)));
}

// Most events carry just the name of their control and go to ausfuehren. The 3D area and the timer
// have handlers of their own and so skip the look at the result file.
void rueckrufe_verbinden() {
  kwRueckrufe.kwUserButton_Mausevent = [](const char* name, const Mausevent&) { ausfuehren(name); };
  kwRueckrufe.kwUserRadiobutton_Markierevent = ausfuehren;
  kwRueckrufe.kwUserCheckbutton_Checkevent = ausfuehren;
  kwRueckrufe.kwUserSlider_Schieberevent = ausfuehren;
  // Typing only notes the change. The command waits for the return key, or "45" would already be
  // carried out as "4".
  kwRueckrufe.kwUserEntry_Text_geaendert = [](const char* name) { teil_geaendert(name); };
  kwRueckrufe.kwUserEntry_Returnevent = ausfuehren;
  kwRueckrufe.kwUserEntry_abgelehnt = abgelehntes_melden;
  kwRueckrufe.kwUserCombobox_Text_geaendert = ausfuehren;
  kwRueckrufe.kwUserMenuItem_ausgewaehlt = ausfuehren;
  kwRueckrufe.kwUserOpenGL_konfigurieren = kwUserOpenGL_konfigurieren;
  kwRueckrufe.kwUserOpenGL_zeichnen = kwUserOpenGL_zeichnen;
  kwRueckrufe.kwUserOpenGL_Mausevent = kwUserOpenGL_Mausevent;
  kwRueckrufe.kwUserTimer = uhr_ausfuehren;
  kwRueckrufe.kwUserSchliessen = [] { programm_beenden(0); };
  // Ends by way of programm_beenden, like closing the window, only while ungesichert() holds;
  // otherwise the view is ended directly.
  kwRueckrufe.kwUserUnterbrochen = [] { ungesichert() ? programm_beenden(0) : kwView_beenden(); };
  kwRueckrufe.kwUserAnzeige_verloren = viewer_letzte_sicherung;
}

// Both buttons report to the same function and differ only in the value handed over.
constexpr Befehl dialogbefehle[] = {{"BT_MenuSpeichern", dialog_melden, OK}, {"BT_MenuVerlassen", dialog_melden, ABBRUCH}};

}  // namespace

// The window becomes larger than the size passed in, to leave room for the bar above and the tree
// at the side: 1000 by 700 gives 1260 by 770.
void hauptfenster_erzeugen(int breite, int hoehe) {
  kwView_initialisieren(fenster, breite + 260, hoehe + 70);
  kwView_Hintergrundfarbe_setzen(fenster, 191, 205, 219);
  kwView_Randabstand_setzen(fenster, 10);
  // The registries are emptied before anything enters itself. Moved further down, this would throw
  // away dialogbefehle and whatever the modules below have registered.
  befehle_leeren();
  dialoge_leeren();
  dateien_vergessen();
  befehle_eintragen(dialogbefehle);
  bildzeichen_erzeugen();
  menueleiste_erzeugen();
  kwContainer_erzeugen("CO_Splitter", fenster);
  kwContainer_Abmessungen_setzen("CO_Splitter", 0, 60, 3000, 2000);
  blaugrau("CO_Splitter");
  kwContainer_Splitter_setzen("CO_Splitter", 1, 240, 10);
  strukturbaum_erzeugen();
  dialogleisten_erzeugen();
  auswahltafeln_erzeugen();
  bausteine_anlegen();
  zeichenflaeche_erzeugen();
  // Both clean-ups have to follow the calls that create menus and commands, or they would judge by
  // an unfinished state.
  menues_bereinigen();
  // This item is not in leistenmenues, so the line must stay behind the calls that build the other
  // menus. Without tetgen the item is disabled.
  if (!tetgen_existiert()) kwMenuItem_aktivieren("MI_ElementErzeugenTetraeder", 0);
  leiste_bereinigen();
  // Last, so that in a first build no event can start a command while parts of the window are
  // still to be made.
  rueckrufe_verbinden();
}

// Text and picture together stand in the middle.
void speicherknopf_beschriften(Text text) {
  // The width has to agree with the 204 of this button in dialogleisten.
  constexpr Text knopf = "BT_MenuSpeichern";
  constexpr int breite = 204, bild = 12, abstand = 8;
  // The standard labels are translated here, but a text passed in is shown as it is, so the caller
  // translates it.
  const Text beschriftung = text.empty() ? viewer_sprache(tolvare() ? "Auswahl uebernehmen" : "Eingabe speichern") : text;
  // What the picture, the gap and the text leave free is halved. A text 104 wide gives (204 - 12 -
  // 8 - 104) / 2 = 40: the picture starts at 40, the text at 60 and ends at 164, with 40 left
  // again. Up to a text width of 184 the start stays at zero or above.
  const int links = (breite - bild - abstand - kwTextbreite(beschriftung)) / 2;
  kwButton_Text_setzen(knopf, beschriftung);
  kwButton_Textposition_setzen(knopf, links + bild + abstand, 18);
  kwButton_Pixmap_setzen(knopf, "Ok", links, 7);
}

}  // namespace korvex
