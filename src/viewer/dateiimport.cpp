/*
 * Runs two import dialogs, one for STL files and one for CAD files, from the entries the user
 * fills in to the elements in the model. On OK each dialog checks its entries, builds an import
 * job, determines the file, counts the data of the model and calls the importer; uebernehmen then
 * shows the result and may offer to replace an older mesh of the same part. Both share the file
 * laid before them and the record of which size was left in an entry by an import rather than
 * typed. Opening a dialog clears that file, so it has to be set after the dialog is open.
 */
#include "viewer/dateiimport.h"

#include <algorithm>
#include <map>
#include <vector>

#include "editing/teilersatz.h"
#include "geometry/cadimport.h"
#include "geometry/stepimport.h"
#include "geometry/stlimport.h"
#include "geometry/tetgen.h"
#include "graphics/ansichtsbild.h"
#include "graphics/blick.h"
#include "mesh/doppelte_teile.h"
#include "model/element.h"
#include "model/property.h"
#include "model/text.h"
#include "toolkit/ansicht.h"
#include "toolkit/button.h"
#include "toolkit/container.h"
#include "toolkit/dienste.h"
#include "toolkit/eingabe.h"
#include "toolkit/tastenfilter.h"
#include "toolkit/zeichnen.h"
#include "viewer/dateien.h"
#include "viewer/dialog.h"
#include "viewer/hauptfenster.h"
#include "viewer/rueckfragen.h"
#include "viewer/strukturbaum.h"
#include "viewer/teile.h"

namespace korvex {

namespace {

enum { MODUS_GEWAEHLT = 11, VOLUMEN_GEWAEHLT = 12 };
constexpr Text laenge_erklaert =
    "Kantenlaenge der erzeugten Elemente. Bleibt das Feld leer, ergibt sie sich aus dem Bauteil und steht danach hier";

constexpr Text stl_groesse = "CO_ElementSTLGroesse", stl_typ = "CO_ElementSTLTyp", stl_faktor = "CO_ElementSTLSkalierung",
               stl_vorgeben = "CO_ElementSTLVorgeben", stl_laenge = "EY_ElementSTLVorgeben",
               stl_flaechen = "CB_ElementSTLFlaechen", stl_volumen = "CB_ElementSTLVolumen";
// Indexed by Stlmodus, here, in the tables below and in stlmodus(), so the order of the names must
// follow the values of that enumeration.
constexpr Text stl_modusknoepfe[] = {"RB_ElementSTLUebernehmen", "RB_ElementSTLVorgeben", "RB_ElementSTLOptimiert"};

// The button shows .titel while a file is laid before the dialog and .speichern while one must
// still be asked for. Since .speichern does not end in "speichern", dialog_hat_offenes never
// counts this dialog as holding unsaved work.
constexpr Dialogmodus stl_modi[] = {{.schluessel = 38000,
                                     .menue = "MI_GeometrieErzeugenSTL",
                                     .titel = "STL-Datei einlesen",
                                     .speichern = "STL-Datei auswaehlen"}};
// Positions are only those of the start: stl_anordnen moves the length field and the third radio
// button. The last container must be called "CO_" + dialog name + "_OkAbbrechen", since
// dialog_oeffnen finds the slot for the shared OK panel by that name.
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
    {stl_laenge, stl_vorgeben, 90, 25, 125, 20, "", laenge_erklaert, EINGABE_GROESSE},
    {stl_typ, "", 0, 0, 215, 75},
    {"LB_ElementSTLTyp", stl_typ, 10, 0, 205, 20, "Elementtypen:"},
    {stl_flaechen, stl_typ, 30, 25, 185, 20, "Flaechen",
     "die Oberflaechenelemente (Dreiecke und Vierecke) werden uebernommen oder erzeugt und sind verfuegbar", 0, ANGEKREUZT},
    {stl_volumen, stl_typ, 30, 50, 185, 20, "Volumen", "die Oberflaeche wird mit Tetraedern aufgefuellt"},
    {stl_faktor, "", 0, 0, 215, 50},
    {"LB_ElementSTLSkalierung", stl_faktor, 10, 0, 205, 20, "Skalierungsfaktor:"},
    {"EY_ElementSTLSkalierung", stl_faktor, 90, 25, 125, 20, "1.0",
     "alle Koordinaten der eingelesenen Dreiecksecken und erzeugten Knoten werden mit dem Skalierungsfaktor multipliziert",
     EINGABE_GROESSE},
    {"CO_ElementSTL_OkAbbrechen", "", 0, 0, 215, 40},
};
// The three radio buttons may send the same event because stl_anordnen looks up for itself which
// one is marked. The box for surfaces sends none, so ticking it again after "Volumen" stays as the
// user wants it.
constexpr Steuerung stl_steuerungen[] = {{stl_modusknoepfe[FACETTEN_UEBERNEHMEN], MODUS_GEWAEHLT},
                                         {stl_modusknoepfe[ELEMENTGROESSE_VORGEBEN], MODUS_GEWAEHLT},
                                         {stl_modusknoepfe[ELEMENTGROESSE_VORGEBEN_UND_OPTIMIEREN], MODUS_GEWAEHLT},
                                         {stl_volumen, VOLUMEN_GEWAEHLT}};

constexpr Text cad_groesse = "CO_ElementVDAGroesse", cad_typ = "CO_ElementVDATyp", cad_faktor = "CO_ElementVDASkalierung",
               cad_laenge = "EY_ElementVDAGroesse", cad_flaechen = "CB_ElementVDAFlaechen", cad_volumen = "CB_ElementVDAVolumen";

constexpr Dialogmodus cad_modi[] = {
    {.schluessel = 38010, .menue = "MI_GeometrieErzeugenVDA", .titel = "VDA-Datei einlesen", .speichern = "VDA-Datei aufrufen"}};
constexpr Dialogteil cad_teile[] = {
    {cad_groesse, "", 0, 0, 215, 50},
    {"LB_ElementVDAGroesse", cad_groesse, 10, 0, 205, 20, "Elementgroesse:"},
    {cad_laenge, cad_groesse, 90, 25, 125, 20, "", laenge_erklaert, EINGABE_GROESSE},
    {cad_typ, "", 0, 0, 215, 75},
    {"LB_ElementVDATyp", cad_typ, 10, 0, 205, 20, "Elementtypen:"},
    {cad_flaechen, cad_typ, 30, 25, 185, 20, "Flaechen",
     "Oberflaechenelemente (Dreiecke und Vierecke) werden erzeugt und sind verfuegbar", 0, ANGEKREUZT},
    {cad_volumen, cad_typ, 30, 50, 185, 20, "Volumen", "die Oberflaeche wird mit Tetraedern aufgefuellt"},
    {cad_faktor, "", 0, 0, 215, 50},
    {"LB_ElementVDASkalierung", cad_faktor, 10, 0, 205, 20, "Skalierungsfaktor:"},
    {"EY_ElementVDASkalierung", cad_faktor, 90, 25, 125, 20, "1.0",
     "alle Koordinaten der erzeugten Knoten werden mit dem Skalierungsfaktor multipliziert", EINGABE_GROESSE},
    {"CO_ElementVDA_OkAbbrechen", "", 0, 0, 215, 40},
};
constexpr Steuerung cad_steuerungen[] = {{cad_volumen, VOLUMEN_GEWAEHLT}};

// Gives a set of bits, 0 when neither kind is chosen. Volumes count only where tetgen_existiert(),
// the same test that decides whether their box is shown, so a tick in a hidden box has no effect.
int arten_lesen(Text flaechen, Text volumen) {
  return (kwCheckbutton_Checkbox_lesen(flaechen) ? FLAECHEN : 0) |
         (tetgen_existiert() && kwCheckbutton_Checkbox_lesen(volumen) ? VOLUMEN : 0);
}

// A skin of shells around a body is seldom meant. Who ticks it again gets it.
int nur_volumen(Text flaechen, Text volumen) {
  // Only ticking the volumes unticks the surfaces; unticking them leaves the surfaces as they are.
  // The 0 returned below tells the dialog that the event is dealt with and the model unchanged.
  if (kwCheckbutton_Checkbox_lesen(volumen)) kwCheckbutton_Checkbox_setzen(flaechen, 0);
  kwElement_Update(KW_CHECKBUTTON, flaechen);
  return 0;
}

// Exactly one number above zero is accepted. The target is written even when the answer is false,
// so a caller must not use it without looking at the answer.
bool positive_zahl_lesen(Text entry, double* zahl) {
  float wert = 0;
  const bool gelesen = zahlen_lesen(entry, {&wert, 1}) == 1 && wert > 0;
  *zahl = wert;
  return gelesen;
}

// ---- The element size: that of the part, until the user types one

std::map<Text, std::string> aus_bauteil;  // what the last import has left in an entry

// A size of 0 with the answer true leaves the choice to the importer. That holds for an empty
// entry and for one that still shows what the last import left: after "2.5" from a part, an
// untouched "2.5" gives 0 again, while a typed "3" gives 3.
bool groesse_lesen(Text entry, double* groesse) {
  *groesse = 0;
  const std::string text = text_lesen(entry);
  return gekuerzt(text).empty() || text == aus_bauteil[entry] || positive_zahl_lesen(entry, groesse);
}

void groesse_zeigen(Text entry, double gewaehlt, double genommen) {
  // A size of the user's own is no longer that of a part: it must reach the next import as a
  // number, and groessen_leeren must not wipe it.
  if (gewaehlt > 0) aus_bauteil.erase(entry);
  if (gewaehlt > 0 || !(genommen > 0)) return;
  zahl_zeigen(entry, static_cast<float>(genommen));
  kwEntry_Update(entry);
  // Read back from the entry instead of formatted again, because groesse_lesen and groessen_leeren
  // compare texts; a digit of difference would turn the part's size into a typed one.
  aus_bauteil[entry] = text_lesen(entry);
}

// That of the last part would look as if it held for the next one.
void groessen_leeren() {
  // Only entries that still show the text of an import are emptied; a size that the user typed
  // over it stays for the next file.
  for (const auto& [entry, text] : aus_bauteil)
    if (text_lesen(entry) == text) kwEntry_Text_setzen(entry, ""), kwEntry_Update(entry);
}

// ---- The file: the one that the dialog was opened with, then the one that the user is asked for

std::string vorgelegte_datei;

// Sets the file that the next OK reads and labels the button to match. An empty path means that OK
// will ask for a file.
void datei_vorlegen(const Dialogmodus& modus, const std::string& pfad) {
  constexpr int platz = 170;
  // Must come before the assignment, which overwrites the path it compares with. The same path
  // again, as after a refusal for the size, keeps the entry, and so does an empty one, so that the
  // size taken can still be read after the import.
  if (!pfad.empty() && pfad != vorgelegte_datei) groessen_leeren();
  vorgelegte_datei = pfad;
  // Without a slash rfind gives npos, and npos + 1 wraps to 0: the whole path is then the name.
  // "teile/halter.step" becomes "halter.step".
  const std::string knopf = formatiert(std::string(stl_sprache("%s einlesen")), pfad.substr(pfad.rfind('/') + 1));
  speicherknopf_beschriften(stl_sprache(pfad.empty() ? modus.speichern : modus.titel));
  // A name too wide for the button leaves the general title that was set just before.
  if (!pfad.empty() && kwTextbreite(knopf) <= platz) speicherknopf_beschriften(knopf);
  kwButton_Update("BT_MenuSpeichern");
}

// Reading and meshing take their time.
void arbeit_anzeigen() {
  // Has to be shown before the importer is called, which returns only when it is done. The label
  // stays until uebernehmen sets the next one through datei_vorlegen.
  speicherknopf_beschriften(stl_sprache("wird eingelesen ..."));
  kwButton_Update("BT_MenuSpeichern");
  kwView_anzeigen();
}

std::string datei_bestimmen(Text endung, const Dialogmodus& modus) {
  return vorgelegte_datei.empty() ? datei_erfragen(DATEI_OEFFNEN, endung, stl_sprache(modus.titel)) : vorgelegte_datei;
}

constexpr Text keine_groesse = "die Elementgroesse muss groesser null sein",
               keine_art = "es muss ein oder beide Elementtypen ausgewaehlt werden",
               kein_faktor = "der Skalierungsfaktor muss groesser gleich null sein";

// "Zoll, Einheiten von 2.5 mm"
std::string einheiten_uebersetzt(Text namen) {
  std::string text;
  while (!namen.empty()) {
    // Only the part before the first digit is translated. "Einheiten von 2.5 mm" is looked up as
    // "Einheiten von ", with its trailing space, and "2.5 mm" is put behind it unchanged.
    const Text name = namen.substr(0, namen.find(", ")), wort = name.substr(0, name.find_first_of("0123456789"));
    text += (text.empty() ? "" : ", ") + std::string(stl_sprache(wort)) + std::string(name.substr(wort.size()));
    // The last name has no ", " behind it, so the step is capped at what is left.
    namen.remove_prefix(std::min(name.size() + 2, namen.size()));
  }
  return text;
}

std::string meldungstext(const Importergebnis& ergebnis) {
  std::string text;
  if (!ergebnis.einheit.empty())
    text = formatiert(std::string(stl_sprache("Die Datei ist in %s. Alle Laengen sind in mm umgerechnet")),
                      einheiten_uebersetzt(ergebnis.einheit));
  if (!ergebnis.meldung) return text;
  const std::string muster(stl_sprache(ergebnis.meldung)), meldung = formatiert(muster, ergebnis.betroffene);
  // A pattern without a place for the names comes out of formatiert unchanged; they then follow
  // behind a colon instead of being lost.
  const bool danach = !ergebnis.betroffene.empty() && meldung == muster;
  return text + (text.empty() ? "" : "\n") + (danach ? meldung + ": " + ergebnis.betroffene : meldung);
}

// A part that was read again, with smaller elements perhaps, lies on its old mesh. A skin never replaces a solid.
bool altes_netz_ersetzen(int alte_properties) {
  // Numbers up to alte_properties were there before the import, higher ones came with it. With 3
  // before, 2 and 4 can be a pair, but 2 and 3 or 4 and 5 cannot, so duplicates within the old
  // model or within the new file are left alone.
  const auto ersetzbar = [=](int altes, int neues) {
    return altes <= alte_properties && neues > alte_properties &&
           (propertytyp_lesen(altes) != PROPERTY_SOLID || propertytyp_lesen(neues) == PROPERTY_SOLID);
  };
  const std::vector<Teilepaar> paare = doppelte_teile(ersetzbar);
  std::vector<std::string> namen;
  for (const Teilepaar& t : paare)
    if (const std::string name(propertyname(t.erstes)); !std::ranges::count(namen, name)) namen.push_back(name);
  constexpr Text frage =
      "Zweimal im Modell, beide Netze tragen zusammen: %s. Das alte Netz loeschen, mit seinen Lagern, Lasten, Verbindungen und "
      "Sets? Das Material bleibt";
  // Without a pair nothing is asked. A refusal keeps both meshes.
  if (namen.empty() || !bestaetigen(formatiert(std::string(einaus_sprache(frage)), aufzaehlung(namen)))) return false;
  netze_ersetzen(paare);
  strukturbaum_erneuern();
  modell_geaendert();
  return true;
}

// Shows what an import has brought into the model, and what it has to say. What was refused for its size can be tried again
// with another one.
int uebernehmen(const Datenanzahlen& vorher, const Dialogmodus& modus, const std::string& datei, const Importergebnis& ergebnis) {
  const bool zu_fein = ergebnis.meldung == MELDUNG_ZU_FEIN;
  // These three messages mean that nothing came into the model. Any other message accompanies an
  // import that is shown and counted as a change.
  const bool wie_vorher = zu_fein || ergebnis.meldung == MELDUNG_KEINE_GEOMETRIE || ergebnis.meldung == MELDUNG_NUR_BAUGRUPPE;
  // Only a refusal for the size keeps the file, so that the next OK reads it again with another
  // one.
  datei_vorlegen(modus, zu_fein ? vorgelegte_datei : "");
  if (!wie_vorher) {
    bauteil_merken(datei);
    strukturbaum_anpasssen(1, vorher);
    // dialog_melden does this again after a successful OK, but the drawing and the question below
    // come earlier and need the new surfaces.
    modell_geaendert();
    bildschirm_zentrieren();
    viewer_zeichnen(1);
  }
  if (const std::string text = meldungstext(ergebnis); !text.empty()) kwNachricht(1, text);
  // Asked after drawing, so that the new part is already on the screen when the user decides.
  if (!wie_vorher && altes_netz_ersetzen(vorher.properties)) viewer_zeichnen(1);
  return !wie_vorher;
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
  // With rows of 25, the second use puts the field at 75 and the third button at 125; the third
  // use keeps its button at 75 and has the field at 100. Both make the box 150 high, while plain
  // facets need 100.
  kwContainer_Abmessungen_setzen(stl_groesse, 0, 0, 215, 4 * zeile + (mit_laenge ? feld : 0));
  kwContainer_Abmessungen_setzen(stl_vorgeben, 0, (dazwischen ? 3 : 4) * zeile, 215, feld);
  kwContainer_Sichtbarkeit_setzen(stl_vorgeben, mit_laenge);
  kwRadiobutton_Abmessungen_setzen(stl_modusknoepfe[ELEMENTGROESSE_VORGEBEN_UND_OPTIMIEREN], 30,
                                   3 * zeile + (dazwischen ? feld : 0), 185, 20);
  // Hidden for the second use, where stl_einlesen sets the kind itself.
  kwContainer_Sichtbarkeit_setzen(stl_typ, !dazwischen);
}

int stl_einlesen() {
  Stlauftrag auftrag = {"", stlmodus(), 0, arten_lesen(stl_flaechen, stl_volumen), 1};
  // Has to precede the check of the kinds: the boxes are hidden in this use and may both be empty.
  if (auftrag.modus == ELEMENTGROESSE_VORGEBEN) auftrag.arten = VOLUMEN;
  // Plain facets need no length, so whatever stands in the hidden field is neither read nor
  // refused.
  if (auftrag.modus != FACETTEN_UEBERNEHMEN && !groesse_lesen(stl_laenge, &auftrag.kantenlaenge)) return ablehnen(keine_groesse);
  if (!auftrag.arten) return ablehnen(keine_art);
  if (!positive_zahl_lesen("EY_ElementSTLSkalierung", &auftrag.faktor)) return ablehnen(kein_faktor);
  auftrag.datei = datei_bestimmen(".stl", stl_modi[0]);
  if (auftrag.datei.empty()) return 0;
  // Counted directly before the import: the tree and the search for old meshes tell new data from
  // old by these numbers.
  const Datenanzahlen vorher = datenanzahlen_bestimmen();
  arbeit_anzeigen();
  const Importergebnis ergebnis = stldatei_importieren(auftrag);
  groesse_zeigen(stl_laenge, auftrag.kantenlaenge, ergebnis.groesse);
  return uebernehmen(vorher, stl_modi[0], auftrag.datei, ergebnis);
}

int stl_auswerten(int ereignis) {
  if (ereignis == OK) return stl_einlesen();
  if (ereignis == VOLUMEN_GEWAEHLT) return nur_volumen(stl_flaechen, stl_volumen);
  // A negative answer means not handled; on Undo dialog_melden then takes back the last journal
  // entry itself.
  if (ereignis != MODUS_GEWAEHLT) return -1;
  stl_anordnen();
  // Needed after stl_anordnen, which changes the height of a box: the containers below it must
  // move along.
  dialog_anordnen();
  return 0;
}

bool stl_oeffnen(Text) {
  // The file of an earlier opening would otherwise be read by a dialog that was opened from the
  // menu.
  vorgelegte_datei.clear();
  kwCheckbutton_Sichtbarkeit_setzen(stl_volumen, tetgen_existiert());
  stl_anordnen();
  return true;
}

int cad_einlesen() {
  Cadauftrag auftrag = {"", 0, arten_lesen(cad_flaechen, cad_volumen), 1};
  if (!groesse_lesen(cad_laenge, &auftrag.groesse)) return ablehnen(keine_groesse);
  if (!positive_zahl_lesen("EY_ElementVDASkalierung", &auftrag.faktor)) return ablehnen(kein_faktor);
  auftrag.datei = datei_bestimmen(".vda", cad_modi[0]);
  if (auftrag.datei.empty()) return 0;
  // Can be checked only now, since it depends on the file: STEP may come in without any elements,
  // other files may not.
  if (!auftrag.arten && !ist_stepdatei(auftrag.datei)) return ablehnen(keine_art);  // a STEP file leaves its geometry
  const Datenanzahlen vorher = datenanzahlen_bestimmen();
  arbeit_anzeigen();
  Importergebnis ergebnis = caddatei_importieren(auftrag);
  // Speaks up only where the importer itself had nothing to say. The import still counts as
  // successful, since this message is not among those that uebernehmen treats as a refusal.
  if (!auftrag.arten && !ergebnis.meldung && element_anzahl() == vorher.elemente)
    ergebnis.meldung = "es sind keine Elemente entstanden. \"Flaechen\" oder \"Volumen\" vernetzt das Bauteil";
  groesse_zeigen(cad_laenge, auftrag.groesse, ergebnis.groesse);
  return uebernehmen(vorher, cad_modi[0], auftrag.datei, ergebnis);
}

int cad_auswerten(int ereignis) {
  if (ereignis == OK) return cad_einlesen();
  return ereignis == VOLUMEN_GEWAEHLT ? nur_volumen(cad_flaechen, cad_volumen) : -1;
}

bool cad_oeffnen(Text) {
  vorgelegte_datei.clear();
  kwCheckbutton_Sichtbarkeit_setzen(cad_volumen, tetgen_existiert());
  return true;
}

}  // namespace

// A const at namespace scope is otherwise visible in its own source only. The name is also the
// stem of the container names, "CO_ElementSTL" and its slots, so it must match the table of parts.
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
                                        .steuerungen = cad_steuerungen,
                                        .merkmale = ERGEBNIS_AUS,
                                        .sprache = stl_sprache,
                                        .hilfe = "physik/VDADatei"};

bool wird_vernetzt(const std::string& pfad) {
  const std::string art = dateiart(pfad);
  return art == ".stl" || art == ".vda" || ist_stepdatei(pfad);
}

// True says that the file belongs to one of these dialogs, even if the dialog did not open.
bool importdialog_oeffnen(const std::string& pfad) {
  if (!wird_vernetzt(pfad)) return false;
  const Dialogmodus& modus = dateiart(pfad) == ".stl" ? stl_modi[0] : cad_modi[0];
  // In this order, because opening clears the file and labels the button anew.
  if (dialog_oeffnen(modus.schluessel)) datei_vorlegen(modus, pfad);
  return true;
}

}  // namespace korvex
