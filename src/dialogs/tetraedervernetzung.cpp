// Fills picked surfaces with tetrahedra, or with hexahedra first. The button shows a filling before OK takes all of them into the
// model.
//
//   journal   {30410} {30411, n, shells}     as dialogs/fuellungen tells them
//             {30412, n, places}             where the last attempt failed, as geometry/tetraederauswahl tells them
#include "dialogs/tetraedervernetzung.h"

#include <string>
#include <utility>

#include "dialogs/fuellungen.h"
#include "dialogs/propertywahl.h"
#include "geometry/tetraederauswahl.h"
#include "graphics/eintragsformen.h"
#include "graphics/eintragszuwachs.h"
#include "mesh/elementauswahl.h"
#include "model/geometrie.h"
#include "model/property.h"
#include "toolkit/button.h"
#include "toolkit/container.h"
#include "toolkit/dienste.h"
#include "toolkit/label.h"
#include "toolkit/tooltip.h"
#include "viewer/dialog.h"

namespace korvex {

namespace {

// The three keys follow one another without a gap. Undo in auswerten tests the range from the
// first to the last, so a further key of this dialog has to extend that test.
constexpr int schluessel = 30410, flaechenauswahl = 30411, fehlerstellen = 30412;
enum { PROPERTY_GEWAEHLT = 12, ERZEUGEN = 13 };

constexpr Text bereich = "CO_ElementtetraederProperty", propertybox = "CX_ElementtetraederProperty",
               propertyeingabe = "EY_ElementtetraederProperty", erzeugen = "BT_ElementtetraederErzeugen",
               hexaeder = "CB_ElementtetraederHexaeder";
constexpr int propertytypen[] = {PROPERTY_SOLID};
constexpr Propertywahl propertywahl = {propertybox, propertyeingabe, propertytypen};

constexpr Dialogmodus modi[] = {{.schluessel = schluessel,
                                 .menue = "MI_ElementErzeugenTetraeder",
                                 .titel = "Tetraedervernetzung",
                                 .speichern = "Elemente speichern",
                                 .elementmodi = 511,
                                 .elementfilter = FILTER_DREIECKE | FILTER_VIERECKE}};
constexpr Vorschau vorschauen[] = {{.key = flaechenauswahl, .liste = elemente_zeigen},
                                   {.key = fehlerstellen, .farbe = INFO_NEBENBEI, .form = netzfehler_zeichnen}};
// Two pairs of parts share a place here. The property box and its entry lie on each other, the
// entry hidden at first. The hexahedra checkbox and the button both start at 60, until
// form_einrichten moves the button down for the form that shows the checkbox.
constexpr Dialogteil teile[] = {
    {bereich, "", 0, 0, 215, 90},
    {"LB_ElementtetraederProperty", bereich, 10, 0, 200, 20, "Tetraederproperty:"},
    {propertybox, bereich, 90, 25, 125, 20},
    {propertyeingabe, bereich, 90, 25, 125, 20, "", "", 0, VERBORGEN},
    {hexaeder, bereich, 10, 60, 200, 20, "bevorzugt Hexaeder",
     "bevorzugt werden Hexaeder und Prismen verwendet. Der Rest wir mit Pyramiden und Tetraedern aufgefuellt. Die Funktion ist "
     "zeitaufwendig und nicht immer erfolgreich",
     0, VERBORGEN | ANGEKREUZT},
    {erzeugen, bereich, 10, 60, 205, 20, "Tetraeder erzeugen",
     "die ausgewaehlten Flaechenelement werden mit Tetraedern ausgefuellt", BUTTON_WEISS},
    {"CO_Elementtetraeder_OkAbbrechen", "", 0, 0, 215, 40},
    {"CO_Elementtetraeder_Elementauswahl", "", 0, 0, 215, 210},
};
// The checkbox has no event of its own, because hexaeder_bevorzugt reads it at the moment of
// filling.
constexpr Steuerung steuerungen[] = {{propertybox, PROPERTY_GEWAEHLT}, {erzeugen, ERZEUGEN, true}};

struct Grund {
  int bit;
  Text text;
};
// Texts are added in the order of this table, and more than one bit may be set. They begin with a
// comma because they continue the sentence that hindernis_melden starts.
constexpr Grund gruende[] = {
    {HUELLE_OFFEN, ", da sie nicht geschlossen ist bzw. degenerierte Elemente vorhanden sind (magenta markiert)"},
    {HUELLE_GEFALTET, ", da Elemente uebereinander liegen (silber markiert)"},
    {WINKEL_ZU_GROSS, ", da Elementwinkel groessser 180 Grad bestehen (gold markiert)"},
};

int hexaederschalter = 0;

// The two forms of the dialog: with tetrahedra alone, and with the choice of hexahedra.
struct Form {
  // hoehe is the height of the container, knopf the vertical place of the button in it. The second
  // form is 25 higher in both, 115 for 90 and 85 for 60, which makes room for the checkbox.
  int hoehe, knopf;
  Text titel, property, erzeugen, hinweis;
};
constexpr Form formen[] = {{90, 60, "Tetraedervernetzung", "Tetraederproperty:", "Tetraeder erzeugen",
                            "die ausgewaehlten Flaechenelement werden mit Tetraedern ausgefuellt"},
                           {115, 85, "Volumenvernetzung", "Volumenproperty:", "Volumenelemente erzeugen",
                            "die ausgewaehlten Flaechenelement werden mit Volumenelementen ausgefuellt"}};

// Sets everything in which the two forms differ, whichever is chosen, so that nothing of the other
// form remains after the switch has changed between two openings.
void form_einrichten(const Form& f) {
  kwContainer_Abmessungen_setzen(bereich, 0, 0, 215, f.hoehe);
  kwLabel_Text_setzen("LB_Menutitel", element_sprache(f.titel));
  kwLabel_Text_setzen("LB_ElementtetraederProperty", element_sprache(f.property));
  kwCheckbutton_Sichtbarkeit_setzen(hexaeder, hexaederschalter != 0);
  kwButton_Abmessungen_setzen(erzeugen, 10, f.knopf, 205, 20);
  kwButton_Text_setzen(erzeugen, element_sprache(f.erzeugen));
  kwTooltip_Text_setzen("TP_ElementtetraederErzeugen", element_sprache(f.hinweis));
}

// The switch is asked first: the checkbox is created ticked and hidden, and without this test its
// tick would count although the user was offered no choice.
bool hexaeder_bevorzugt() { return hexaederschalter && kwCheckbutton_Checkbox_lesen(hexaeder); }

// Entries count from 1, so the number of entries is also the place of the last one. An empty
// journal gives 0, which lies below the keys of this dialog.
int letzter_schluessel() { return prepost_anzahl() ? prepostkey(prepost_anzahl()) : 0; }

// The first two hindrances have a message of their own and end the matter. The others are joined
// into one: with HUELLE_OFFEN and HUELLE_GEFALTET set, both reasons follow the same opening
// sentence. The result 0 becomes the false of fuellen.
int hindernis_melden(int hindernis) {
  if (hindernis & NICHTS_GEWAEHLT) return ablehnen("es sind keine Elemente ausgewaehlt");
  if (hindernis & NICHT_FUELLBAR)
    return ablehnen(
        hexaeder_bevorzugt()
            ? "die externe Volumenvernetzung ist nicht erfolgreich, eventuell funktioniert eine reine Tetraedervernetzung"
            : "die externe Tetraedervernetzung ist nicht erfolgreich, leider kennt KORVEX den Fehler nicht");
  std::string text(element_sprache("die Oberflaeche kann nicht mit Tetraedern gefuellt werden"));
  for (const Grund& g : gruende)
    if (hindernis & g.bit) text += element_sprache(g.text);
  kwNachricht(1, text);
  return 0;
}

// Without a property the picks stay, so that only that has to be mended. False: refused.
bool fuellen(const std::vector<int>& schalen) {
  // Asked before the filling and before the journal is touched, so a missing property leaves both
  // the picks and the earlier marks as they are.
  const std::vector<int> property = viewer_property_bestimmen(propertywahl);
  if (property.empty()) return false;
  Volumenfuellung fuellung = tetraeder_erzeugen(schalen, hexaeder_bevorzugt());
  // From here on the picks are used up, whether the attempt succeeded or not, and the marks of the
  // attempt before make way for the new ones.
  for (const int key : {flaechenauswahl, fehlerstellen}) preposteintraege_loeschen(key);
  // Has to come before the test of the hindrance, or a failed attempt would return without the
  // marks its message speaks of.
  journal_eintragen(fehlerstellen, fuellung.stellen);
  if (fuellung.hindernis) return hindernis_melden(fuellung.hindernis);
  fuellung.neu.property = property;
  fuellung.neu.vorlage = NEUER_SOLID;
  return fuellung_eintragen(schluessel, schalen, std::move(fuellung.neu));
}

// The button and OK share fuellen. The button drops its result, as fuellen has already told the
// user of a refusal, while OK passes the function on to fuellungen_speichern.
int auswerten(int ereignis) {
  switch (ereignis) {
    case AUSWAHL:
    case EINGABE:  // places that an attempt has marked stay to be seen until the next one
      journal_eintragen(flaechenauswahl, elemente_uebernehmen());
      return 0;
    case PROPERTY_GEWAEHLT: propertywahl_geaendert(propertywahl); return dialog_anordnen(), 0;
    case ERZEUGEN: return fuellen(journal_lesen(flaechenauswahl)), 0;
    case OK: return fuellungen_speichern(schluessel, propertywahl, fuellen);
    case RUECKGAENGIG:
      // Takes back only when the last entry of the journal belongs to this dialog; entries with
      // other keys, or an empty journal, are left alone.
      if (letzter_schluessel() >= schluessel && letzter_schluessel() <= fehlerstellen) fuellung_zuruecknehmen();
      return 0;
    default: return -1;
  }
}

// The comparison turns a switch of 0 into index 0 and any other value into index 1, so formen is
// not read past its end.
bool oeffnen(Text) {
  viewer_elementproperty_in_combobox_eintragen(propertywahl);
  form_einrichten(formen[hexaederschalter != 0]);
  return true;
}

}  // namespace

// A negative value leaves the switch as it is. The result is the state after the call: 1 gives 1,
// a following -1 gives 1 again, and 0 turns it off.
int viewer_hexaeder_vernetzung(int wert) {
  if (wert >= 0) hexaederschalter = wert;
  return hexaederschalter;
}

extern const Dialog dialog_tetraedervernetzung = {.name = "Elementtetraeder",
                                                  .auswerten = auswerten,
                                                  .oeffnen = oeffnen,
                                                  .modi = modi,
                                                  .teile = teile,
                                                  .steuerungen = steuerungen,
                                                  .merkmale = ERGEBNIS_AUS | AUSWAHL_HAT_WERTE,
                                                  .vorschauen = vorschauen,
                                                  .hilfe = "elemente/ElementeErzeugenTetraeder"};

}  // namespace korvex
