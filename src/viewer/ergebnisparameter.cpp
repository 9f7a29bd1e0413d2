/*
 * Lets the user set how results are coloured and drawn: limits, number of bands, logarithmic
 * scale, palette and magnification of the displacements. The values in force live in global
 * settings; the entries are filled from them and written back as a whole by uebernehmen at each
 * change, which then redraws. Limits that were typed are also kept aside in eingegeben, so that
 * ergebnisgrenzen_bestimmen can lay them over newly found defaults. They last until they are reset
 * or forgotten.
 */
#include "viewer/ergebnisparameter.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <optional>

#include "graphics/ansichtsbild.h"
#include "mesh/knotenauswahl.h"
#include "model/einstellungen.h"
#include "model/element.h"
#include "model/knoten.h"
#include "results/ergebnisanzeige.h"
#include "toolkit/button.h"
#include "toolkit/container.h"
#include "toolkit/eingabe.h"
#include "toolkit/tastenfilter.h"
#include "viewer/dialog.h"

namespace korvex {

namespace {

enum { ZURUECKSETZEN = 11 };

// These are names of controls. The members called minimum and maximum in eingegeben and Eingabe
// hold the numbers, so minimum and e.minimum are different things.
constexpr Text minimum = "EY_ErgebnisMin", maximum = "EY_ErgebnisMax", baender = "EY_ErgebnisIntervalle",
               ueberhoehung = "EY_ErgebnisUeberhoehung", extremwerte = "CB_ErgebnisExtremwert",
               logarithmus = "CB_ErgebnisLogarithmus", palette = "CB_ErgebnisPaletteEinAus", invers = "CB_ErgebnisPaletteInvers",
               knotenspannungen = "CB_ErgebnisKnotenspannungen", werte = "CO_ErgebnisParameterwerte";

// Two menu items lead to the same mode, hence the same key twice; the second names only its menu
// item.
constexpr Dialogmodus modi[] = {
    {.schluessel = 100001, .menue = "MI_Ergebnisparameter", .titel = "Ergebnisparameter", .speichern = "Parameter speichern"},
    {.schluessel = 100001, .menue = "MI_ZeichenflaecheErgebnisparameter"}};
constexpr Dialogteil teile[] = {
    {werte, "", 0, 0, 215, 350},
    {"LB_ErgebnisMin", werte, 10, 10, 75, 20, "Minimum:"},
    {minimum, werte, 90, 10, 124, 20, "", "minimaler Wert der Ergebnispalette, kleinere Werte werden weiss dargestellt",
     EINGABE_ZAHL},
    {"LB_ErgebnisMax", werte, 10, 40, 75, 20, "Maximum:"},
    {maximum, werte, 90, 40, 124, 20, "", "maximaler Wert der Ergebnispalette, groessere Werte werden weiss dargestellt",
     EINGABE_ZAHL},
    {"BT_ErgebnisDefault", werte, 10, 80, 204, 20, "Min/Max zuruecksetzen",
     "der kleinste und der groesste vorhandene Ergebniswert ergeben das Minimum und das Maximum", BUTTON_WEISS},
    {"LB_ErgebnisIntervalle", werte, 10, 115, 204, 20, "Anzahl der Ergebnisintervalle:"},
    {baender, werte, 90, 140, 124, 20, "", "Anzahl der Farbabstufungen der Farbpalette", EINGABE_NUMMER},
    {extremwerte, werte, 10, 175, 204, 20, "Extremwerte anzeigen",
     "die Knoten/Elemente mit den kleinsten und groessten Ergebniswerten werden markiert"},
    {logarithmus, werte, 10, 200, 204, 20, "logarithmische Darstellung", "die Ergebnisse werden logarithmisch dargestellt"},
    {palette, werte, 10, 225, 204, 20, "Palette ein-/ausschalten",
     "die Darstellung der Farbpalette wird aktiviert oder deaktiviert"},
    {invers, werte, 10, 250, 204, 20, "Palette invertiert",
     "die Farbzuweisung minimaler Wert blau, maximaler Wert rot wird invertiert"},
    {knotenspannungen, werte, 10, 275, 204, 20, "El.- zu Knotenspannungen",
     "liegen Elementspannungen vor, werden diese auf die Knoten projiziert"},
    {"LB_ErgebnisUeberhoehung", werte, 10, 300, 204, 20, "Verschiebungsueberhoehung:"},
    {ueberhoehung, werte, 90, 325, 124, 20, "",
     "die Verschiebungswerte des verformten Bauteils werden mit dem Ueberhoehungsfaktor multipliziert, dadurch werden "
     "Verformungen deutlicher sichtbar",
     EINGABE_GROESSE},
    {"CO_Ergebnisparameter_OkAbbrechen", "", 0, 0, 215, 40},
};
// Every change is applied at once.
constexpr Steuerung steuerungen[] = {
    {minimum, OK},     {maximum, OK}, {baender, OK}, {ueberhoehung, OK},     {extremwerte, OK},
    {logarithmus, OK}, {palette, OK}, {invers, OK},  {knotenspannungen, OK}, {"BT_ErgebnisDefault", ZURUECKSETZEN}};

// An empty optional means that the user has not set this limit and the default applies. The two
// limits are independent of each other.
struct {
  std::optional<float> minimum, maximum;
} eingegeben;

// A logarithmic scale begins at 0 and ends above it.
void grenzen_anpassen() {
  // A linear scale is left alone. With a logarithmic one, limits -5 and 8 become 0 and 8, and -5
  // and -2 become 0 and 1. Only the settings change, not the typed limits in eingegeben.
  if (!Ergebnisskalierung_lesen()) return;
  Ergebnisminimum_schreiben(0);
  if (Ergebnismaximum_lesen() < 0) Ergebnismaximum_schreiben(1);
}

// The smallest and the largest value that can be seen, whatever was typed: hidden parts do not count.
void grenzen_zuruecksetzen() {
  // Without this the next call of ergebnisgrenzen_bestimmen would bring the typed limits back.
  eingegeben = {};
  // The range starts inverted, so the first finite value replaces both ends.
  float kleinster = std::numeric_limits<float>::infinity(), groesster = -kleinster;
  const auto aufnehmen = [&](float wert) {
    // One infinite value would stretch the palette without bound, so it is left out, as is a value
    // that is not a number. From 3, NaN and -1 come the limits -1 and 3.
    if (!std::isfinite(wert)) return;
    kleinster = std::min(kleinster, wert);
    groesster = std::max(groesster, wert);
  };
  // Results per element are taken from elements whose show value is 1; element numbers start at 1.
  if (elementweises_ergebnis(Ergebniskey_lesen())) {
    for (int e = 1; e <= element_anzahl(); ++e)
      if (elementshow_lesen(e) == 1) aufnehmen(*elementprepostergebnis(e));
  } else {
    // The nodes must be marked before knoten_uebernehmen fetches them.
    showknoten_markieren();
    for (const int k : knoten_uebernehmen()) aufnehmen(*knotenprepostergebnis(k));
  }
  // If no finite value was seen, the range is still inverted. Both limits then become 0, as
  // infinities must not reach the settings.
  const bool leer = kleinster > groesster;
  Ergebnisminimum_schreiben(leer ? 0 : kleinster);
  Ergebnismaximum_schreiben(leer ? 0 : groesster);
  grenzen_anpassen();
}

// The number of bands is a float too, because all four entries go through the same reader;
// uebernehmen rounds it down.
struct Eingabe {
  float minimum, maximum, baender, ueberhoehung;
};
// Stops at the first entry that does not yield a number. The rest of e is then unset and must not
// be used.
bool eingabe_lesen(Eingabe& e) {
  const auto lesbar = [](Text entry, float& wert) { return zahlen_lesen(entry, {&wert, 1}) == 1; };
  return lesbar(minimum, e.minimum) && lesbar(maximum, e.maximum) && lesbar(baender, e.baender) &&
         lesbar(ueberhoehung, e.ueberhoehung);
}

int uebernehmen() {
  Eingabe e;
  // All entries are read before any setting is written, so a bad one changes nothing. The entries
  // go back to the values in force.
  if (!eingabe_lesen(e)) {
    ergebnisparameter_zeigen();
    return ablehnen("eine Eingabe ist keine Zahl");
  }
  const auto an = [](Text box) { return kwCheckbutton_Checkbox_lesen(box); };
  // These three flags compare the boxes and entries with the old settings, so they must be worked
  // out before the writes below.
  const bool logarithmus_aus = Ergebnisskalierung_lesen() && !an(logarithmus);
  const bool andere_werte = an(knotenspannungen) != stetige_Elementergebnisse_lesen();
  // A tiny difference in the factor is not worth reloading: from 1 to 1.00005 the setting stays as
  // it was. A negative factor counts as 0.
  const bool neu_laden = std::abs(std::max(e.ueberhoehung, 0.f) - Ueberhoehung_lesen()) > 1e-4f || andere_werte;
  // Every change reads both limits, so only one that differs from the setting counts as typed.
  // Otherwise ticking the palette box would pin both limits.
  if (e.minimum != Ergebnisminimum_lesen()) eingegeben.minimum = e.minimum;  // the entries come back to the bit
  if (e.maximum != Ergebnismaximum_lesen()) eingegeben.maximum = e.maximum;
  Ergebnisminimum_schreiben(e.minimum);
  Ergebnismaximum_schreiben(e.maximum);
  // Clamped before the cast, so that a huge number still fits an int: 30 gives 25, 7.9 gives 7 and
  // 0 gives 2.
  Ergebnisintervalle_schreiben(static_cast<int>(std::clamp(e.baender, 2.f, 25.f)));
  if (Ergebnis_lesen()) Ergebnis_schreiben(an(palette) ? 3 : 1);  // what is hidden stays hidden
  Inverse_Palette_schreiben(an(invers));
  Extremstellen_kennzeichnen_schreiben(an(extremwerte));
  Ergebnisskalierung_schreiben(an(logarithmus));
  stetige_Elementergebnisse_schreiben(an(knotenspannungen));
  // The factor and the choice of node stresses are already written when the results are read in
  // again.
  if (neu_laden) {
    Ueberhoehung_schreiben(std::max(e.ueberhoehung, 0.f));
    ergebnis_einlesen(1);
  }
  // Other values have another range, so the limits are found anew; typed ones are laid over them.
  if (andere_werte) ergebnisgrenzen_bestimmen();
  // The logarithmic scale had forced the minimum to 0, so the former limits are lost. They are
  // taken from what is visible, which also drops typed ones.
  if (logarithmus_aus) grenzen_zuruecksetzen();
  grenzen_anpassen();
  ergebnisparameter_zeigen();
  viewer_zeichnen(1);
  return 0;  // the model is as it was
}

int auswerten(int ereignis) {
  if (ereignis == OK) return uebernehmen();
  if (ereignis != ZURUECKSETZEN) return -1;
  grenzen_zuruecksetzen();
  ergebnisparameter_zeigen();
  return 1;
}

// Refuses to open while no result is shown. The box for node stresses has to be set here since
// ergebnisparameter_zeigen leaves it out; if it differed from the setting, the first change of any
// entry would cause a reload.
bool oeffnen(Text) {
  if (!Ergebnis_lesen()) return ablehnen("es sind keine Ergebnisse eingeblendet");
  kwCheckbutton_Checkbox_setzen(knotenspannungen, stetige_Elementergebnisse_lesen());
  ergebnisparameter_zeigen();
  return true;
}

}  // namespace

extern const Dialog dialog_ergebnisparameter = {.name = "Ergebnisparameter",
                                                .auswerten = auswerten,
                                                .oeffnen = oeffnen,
                                                .modi = modi,
                                                .teile = teile,
                                                .steuerungen = steuerungen,
                                                .merkmale = NUR_ANSICHT,
                                                .sprache = einaus_sprache,
                                                .hilfe = "physik/ErgebnisseParameter"};

// The defaults must come first, as they overwrite both settings.
void ergebnisgrenzen_bestimmen() {
  ergebnis_defaultminmax_bestimmen();
  if (eingegeben.minimum) Ergebnisminimum_schreiben(*eingegeben.minimum);
  if (eingegeben.maximum) Ergebnismaximum_schreiben(*eingegeben.maximum);
}

// The limits in force stay as they are; the next determination no longer finds typed ones.
void eingegebene_grenzen_vergessen() { eingegeben = {}; }

// Limits that were not typed can only widen: 0 to 10 followed by new values from -2 to 8 gives -2
// to 10. A typed maximum of 9 would stay 9.
void ergebnisgrenzen_erweitern() {
  if (!Ergebnis_lesen()) return;
  // Read before the call below, which overwrites both settings.
  const float kleinster = Ergebnisminimum_lesen(), groesster = Ergebnismaximum_lesen();
  ergebnisgrenzen_bestimmen();
  if (!eingegeben.minimum) Ergebnisminimum_schreiben(std::min(kleinster, Ergebnisminimum_lesen()));
  if (!eingegeben.maximum) Ergebnismaximum_schreiben(std::max(groesster, Ergebnismaximum_lesen()));
  ergebnisparameter_zeigen();
}

// The entries show what they will be read as: a limit that lost digits would hide the spot that matters most.
void ergebnisparameter_zeigen() {
  zahl_zeigen(minimum, Ergebnisminimum_lesen());
  zahl_zeigen(maximum, Ergebnismaximum_lesen());
  kwEntry_Text_setzen(baender, std::to_string(Ergebnisintervalle_lesen()));
  zahl_zeigen(ueberhoehung, Ueberhoehung_lesen());
  kwCheckbutton_Checkbox_setzen(extremwerte, Extremstellen_kennzeichnen_lesen() != 0);
  kwCheckbutton_Checkbox_setzen(logarithmus, Ergebnisskalierung_lesen() != 0);
  kwCheckbutton_Checkbox_setzen(palette, Ergebnis_lesen() == 3);
  kwCheckbutton_Checkbox_setzen(invers, Inverse_Palette_lesen() != 0);
  // This also runs through ergebnisgrenzen_erweitern when the dialog may be closed, so only a
  // visible container is updated.
  if (kwContainer_Sichtbarkeit_lesen("CO_Ergebnisparameter")) kwContainer_Update("CO_Ergebnisparameter");
}

}  // namespace korvex
