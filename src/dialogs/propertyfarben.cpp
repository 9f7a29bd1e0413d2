// The colours of shells and solids: what the fifteen colours look like, and which of them a property has. Every change is to
// be seen at once.
#include <algorithm>
#include <array>

#include "mesh/oberflaechen.h"
#include "model/einstellungen.h"
#include "model/parameter.h"
#include "model/property.h"
#include "toolkit/auswahlliste.h"
#include "toolkit/eingabe.h"
#include "toolkit/tastenfilter.h"
#include "viewer/dialog.h"
#include "viewer/teile.h"

namespace korvex {

namespace {

// The colours are numbered 1 to 15. gewaehlte_farbe uses 0 for a text without a readable number,
// so 0 is no entry of the list.
constexpr int farben = 15;
// FARBE is a choice in a colour box, and both dialogs use it. WERTE and VORGABE come from the
// entry and the button of the palette alone.
enum { FARBE = 11, WERTE = 21, VORGABE = 31 };

constexpr Text palette = "CX_PropertyRGBFarbe", rgb = "EY_PropertyRGBFarbe", name = "EY_PropertyFarbeNummer",
               nummer = "CX_PropertyFarbeNummer";

constexpr Dialogmodus palettenmodi[] = {
    {.schluessel = 2220, .menue = "MI_Property1RGB", .titel = "Propertyfarben", .speichern = "Farbe speichern"}};
constexpr Dialogteil palettenteile[] = {
    {"CO_PropertyRGBFarbe", "", 0, 0, 215, 110},
    {palette, "CO_PropertyRGBFarbe", 90, 0, 124, 20},
    {"LB_PropertyRGBFarbe", "CO_PropertyRGBFarbe", 10, 25, 204, 20, "RGB-Werte:"},
    {rgb, "CO_PropertyRGBFarbe", 90, 50, 124, 20, "", "", EINGABE_DREI_GANZE},
    {"BT_PropertyRGBFarbe", "CO_PropertyRGBFarbe", 10, 85, 204, 20, "Defaultfarben"},
    {"CO_PropertyRGB_OkAbbrechen", "", 0, 0, 215, 40},
};
constexpr Steuerung palettensteuerungen[] = {{palette, FARBE}, {rgb, WERTE}, {"BT_PropertyRGBFarbe", VORGABE}};

constexpr Dialogmodus farbmodi[] = {
    {.schluessel = 2221, .menue = "MI_Property2Farbe", .titel = "Propertyfarbe", .speichern = "Farbe speichern"}};
constexpr Dialogteil farbteile[] = {
    {"CO_PropertyFarbeNummer", "", 0, 0, 215, 100},
    {"LB_PropertyFarbeName", "CO_PropertyFarbeNummer", 10, 0, 204, 20, "Property:"},
    {name, "CO_PropertyFarbeNummer", 90, 25, 124, 20, "", "", 0, NUR_LESEN},
    {"LB_PropertyFarbeNummer", "CO_PropertyFarbeNummer", 10, 50, 204, 20, "Farbnummer:"},
    {nummer, "CO_PropertyFarbeNummer", 90, 75, 124, 20},
    {"CO_PropertyFarbe_OkAbbrechen", "", 0, 0, 215, 40},
};
constexpr Steuerung farbsteuerungen[] = {{nummer, FARBE}};

// The number has to stand after the last blank, because gewaehlte_farbe reads it back from there.
std::string farbtext(int farbe) { return std::string(physik_sprache("Farbe")) + " " + std::to_string(farbe); }

// Reads what farbtext wrote: in "Farbe 12" the last blank is at 5, so the text from 6 on gives 12.
// Without a blank, rfind returns npos, npos + 1 wraps to 0 and the whole text is read as a number.
int gewaehlte_farbe(Text box) {
  const std::string text = text_lesen(box);
  int farbe = 0;
  return integerwert_lesen(Text(text).substr(text.rfind(' ') + 1), &farbe) == 0 ? farbe : 0;
}

// Each line of the list has the colour that it stands for.
void farben_eintragen(Text box, int gewaehlt) {
  // The box is filled again after each change of the palette, so the old lines have to go first.
  kwElementtoechter_loeschen(box);
  for (int i = 1; i <= farben; ++i) {
    // A colour is one integer with red in bits 16 to 23, green in 8 to 15 and blue in 0 to 7.
    // 0xFF8000 gives 255, 128 and 0.
    const int farbe = FEMfarbe_lesen(i);
    kwComboboxItem_Hintergrundfarbe_setzen(boxzeile_anlegen(box, farbtext(i)), farbe >> 16 & 255, farbe >> 8 & 255, farbe & 255);
  }
  kwCombobox_Text_setzen(box, farbtext(gewaehlt));
}

// Each event that changed a colour ends here, so that the surfaces are built anew with it. The 1
// sets these events apart from those that just show something and return 0.
int neu_gefaerbt() {
  oberflaechen_bestimmen();
  return 1;
}

// ---- The palette

int farbwerte_zeigen() {
  const int farbe = FEMfarbe_lesen(gewaehlte_farbe(palette));
  kwEntry_Text_setzen(rgb, formatiert("%i %i %i", farbe >> 16 & 255, farbe >> 8 & 255, farbe & 255));
  return 0;
}

// The list comes first: farbwerte_zeigen takes the colour number from the text of the box, which
// farben_eintragen has just set.
int palette_zeigen(int farbe) {
  farben_eintragen(palette, farbe);
  farbwerte_zeigen();
  dialog_anordnen();
  return 0;
}

// The entry must hold exactly three integers from 0 to 255. A refusal comes before anything is
// written, so the palette stays as it was.
int farbwerte_uebernehmen() {
  std::array<int, 3> w{};
  if (nummern_lesen(rgb, w) != 3 || !std::ranges::all_of(w, [](int x) { return x >= 0 && x <= 255; }))
    return ablehnen("die drei RGB-Farben muessen Werte zwischen 0 und 255 haben");
  // Read before palette_zeigen empties the box, and handed back to it, so that the same colour
  // stays chosen.
  const int farbe = gewaehlte_farbe(palette);
  // The reverse of the splitting above: 255 128 0 becomes 0xFF8000, which is 16744448. A value
  // above 255 would spill into the bits of its neighbour, hence the check before.
  FEMfarbe_schreiben(farbe, w[0] << 16 | w[1] << 8 | w[2]);
  palette_zeigen(farbe);
  return neu_gefaerbt();
}

// A choice in the box shows the values of that colour and changes nothing. The entry and OK write
// them by the same path, and the default button resets the whole palette and goes back to colour
// 1.
int palette_auswerten(int ereignis) {
  switch (ereignis) {
    case FARBE: return farbwerte_zeigen();
    case WERTE:
    case OK: return farbwerte_uebernehmen();
    case VORGABE:
      FEMfarben_initialisieren();
      palette_zeigen(1);
      return neu_gefaerbt();
    default: return -1;
  }
}

bool palette_oeffnen(Text) {
  palette_zeigen(1);
  return true;
}

// ---- The colour of a property

int farbe_auswerten(int ereignis) {
  // A choice in the box already assigns the colour, and OK does the same once more.
  if (ereignis != FARBE && ereignis != OK) return -1;
  // The property isn't kept in a variable: its name stands in the read-only entry that
  // farbe_oeffnen filled, and the number is looked up from there.
  propertyfarbe_schreiben(propertynummer_bestimmen(text_lesen(name)), gewaehlte_farbe(nummer));
  return neu_gefaerbt();
}

// An unknown name ends without a message, a property that can't have a colour with one. Entry and
// box are filled only after both checks, and the list starts at the colour that the property has
// now.
bool farbe_oeffnen(Text objekt) {
  const int property = propertynummer_bestimmen(objekt);
  if (!property) return false;
  if (!property_hat_farbe(property)) return ablehnen("es koennen nur Flaechen- und Volumenelemente Farben zugeordnet werden");
  kwEntry_Text_setzen(name, objekt);
  farben_eintragen(nummer, propertyfarbe_lesen(property));
  return true;
}

}  // namespace

extern const Dialog dialog_farbpalette = {.name = "PropertyRGB",
                                          .auswerten = palette_auswerten,
                                          .oeffnen = palette_oeffnen,
                                          .modi = palettenmodi,
                                          .teile = palettenteile,
                                          .steuerungen = palettensteuerungen,
                                          .merkmale = NUR_ANSICHT,
                                          .sprache = physik_sprache,
                                          .hilfe = "physik/PropertyFarbeDefinieren"};
extern const Dialog dialog_propertyfarbe = {.name = "PropertyFarbe",
                                            .auswerten = farbe_auswerten,
                                            .oeffnen = farbe_oeffnen,
                                            .modi = farbmodi,
                                            .teile = farbteile,
                                            .steuerungen = farbsteuerungen,
                                            .merkmale = NUR_ANSICHT,
                                            .sprache = physik_sprache,
                                            .hilfe = "physik/PropertyFarbeZuweisen"};

}  // namespace korvex
