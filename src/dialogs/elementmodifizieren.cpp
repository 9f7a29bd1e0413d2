// Gives picked elements another property, or new numbers from a first one on.
//
//   journal   {32010, n, property, elements}           an index, or a packed name as dialogs/propertywahl.h has it
//             {32020, 2m, element, its new number, ...}
#include <algorithm>
#include <string>

#include "dialogs/propertywahl.h"
#include "editing/elementbau.h"
#include "model/einstellungen.h"
#include "model/element.h"
#include "model/geometrie.h"
#include "model/mpc.h"
#include "model/nummernkarte.h"
#include "model/property.h"
#include "model/topologie.h"
#include "toolkit/auswahlliste.h"
#include "toolkit/eingabe.h"
#include "viewer/dialog.h"
#include "viewer/ergebniswahl.h"
#include "viewer/strukturbaum.h"

namespace korvex {

namespace {

// Events of the two comboboxes, tied to them in steuerungen and told apart in auswerten. They
// share that switch with AUSWAHL, EINGABE, OK and RUECKGAENGIG, so their values must stay
// different from those.
enum { BENUTZUNG = 11, PROPERTY_GEWAEHLT = 12 };
// Each key serves as the mode's key, as the first number of its journal entries and as the key of
// its preview, so the three tables and the journal readers have to agree on it.
constexpr int neue_property = 32010, neue_nummer = 32020, alle_arten = 511, alle_typen = 0x607F;

constexpr Text propertybereich = "CO_ElementmodifizierenProperty", nummernbereich = "CO_ElementmodifizierenNummer",
               modusbox = "CX_ElementmodifizierenAuswahl", propertybox = "CX_ElementmodifizierenProperty",
               propertyeingabe = "EY_ElementmodifizierenProperty", nummer = "EY_ElementmodifizierenNummer";
constexpr Propertywahl propertywahl = {propertybox, propertyeingabe, {}};

constexpr Dialogmodus modi[] = {{.schluessel = neue_property,
                                 .menue = "MI_ElementPropertyNummer",
                                 .auswahl = "Property",
                                 .titel = "Element modifizieren",
                                 .speichern = "Aenderung speichern",
                                 .zeigen = propertybereich,
                                 .elementmodi = alle_arten,
                                 .elementfilter = alle_typen},
                                {.schluessel = neue_nummer,
                                 .menue = "MI_ElementPropertyNummer",
                                 .auswahl = "Elementnummer",
                                 .titel = "Element modifizieren",
                                 .speichern = "Aenderung speichern",
                                 .zeigen = nummernbereich,
                                 .elementmodi = alle_arten,
                                 .elementfilter = alle_typen}};
// In a neue_nummer entry a new number follows each element, hence the step of two.
constexpr Vorschau vorschauen[] = {{.key = neue_property, .liste = elemente_zeigen, .property = true},
                                   {.key = neue_nummer, .liste = elemente_zeigen, .schritt = 2}};
// The property's combobox and its text entry take the same place, and the entry starts hidden. The
// labels of the two choices are the same words as .auswahl in modi.
constexpr Dialogteil teile[] = {
    {"CO_ElementmodifizierenAuswahl", "", 0, 0, 215, 30},
    {modusbox, "CO_ElementmodifizierenAuswahl", 10, 5, 204, 20, "Property"},
    {"CI_ElementmodifizierenProperty", modusbox, 0, 0, 0, 0, "Property"},
    {"CI_ElementmodifizierenNummer", modusbox, 0, 0, 0, 0, "Elementnummer"},
    {propertybereich, "", 0, 0, 215, 50},
    {"LB_ElementmodifizierenProperty", propertybereich, 10, 0, 200, 20, "neue Property:"},
    {propertybox, propertybereich, 90, 25, 124, 20},
    {propertyeingabe, propertybereich, 90, 25, 124, 20, "", "", 0, VERBORGEN},
    {nummernbereich, "", 0, 0, 215, 50},
    {"LB_ElementmodifizierenNummer", nummernbereich, 10, 0, 200, 20, "erste Elementnummer:"},
    {nummer, nummernbereich, 90, 25, 124, 20, "",
     "die ausgewaehlten Elemente werden fortlaufend nummeriert, die angegebene Elementnummer ist die erste vergebene"},
    {"CO_Elementmodifizieren_OkAbbrechen", "", 0, 0, 215, 40},
    {"CO_Elementmodifizieren_Elementauswahl", "", 0, 0, 215, 210},
};
constexpr Steuerung steuerungen[] = {{modusbox, BENUTZUNG}, {propertybox, PROPERTY_GEWAEHLT}};

// Runs on opening and again on each change of mode, so a half-made choice does not carry over. The
// unused parameter lets it stand as .oeffnen; the result is always true, which auswerten turns
// into 0 by subtracting one.
bool felder_fuellen(Text = {}) {
  viewer_elementproperty_in_combobox_eintragen(propertywahl);
  kwCombobox_Text_setzen(propertybox, element_sprache("Property waehlen"));
  kwEntry_Text_setzen(nummer, "");
  return true;
}

// ---- property

struct Vorlage {
  int propertytyp, vorlage;
};
// Kinds that are missing here yield 0 in vorlage_bestimmen, so a new property can't be named for
// their elements. A kind added here becomes available without further changes in this dialog.
constexpr Vorlage vorlagen[] = {{PROPERTY_SCHALE, NEUE_SCHALE},
                                {PROPERTY_SOLID, NEUER_SOLID},
                                {PROPERTY_STAB, NEUER_STAB},
                                {PROPERTY_BALKEN, NEUER_BALKEN},
                                {PROPERTY_MASSE, NEUE_MASSE}};

// 0 = no new property can be made of this kind.
int vorlage_bestimmen(int propertytyp) {
  const auto v = std::ranges::find(vorlagen, propertytyp, &Vorlage::propertytyp);
  return v == std::end(vorlagen) ? 0 : v->vorlage;
}

// An assigned property decides the kind; the element's type only counts while the property index
// is 0.
int bisheriger_propertytyp(int element) {
  const int property = elementproperty_lesen(element);
  return property ? propertytyp_lesen(property) : propertytyp_des_elements(elementtyp_lesen(element));
}

// Shells with each other, and solids; every other type only with itself.
int elementklasse(int element) {
  // Types with degrees of freedom and at least two dimensions are reduced to their dimension, so a
  // triangular and a quadrilateral shell both give 2 and may be picked together. A reduced shell
  // is excepted and keeps its own type, as do elements of lower dimension.
  const int typ = elementtyp_lesen(element);
  const Elementgestalt& gestalt = elementgestalt(typ);
  return gestalt.dimension >= 2 && gestalt.freiheitsgrade && !(ist_schale(typ) && ist_reduziert(typ)) ? gestalt.dimension : typ;
}

// An entry's property and the elements that are to get it.
struct Zuweisung {
  // Both are views into the journal entry, not copies, so they must not be used once that entry is
  // deleted or the journal closed.
  std::span<const int> verweis, elemente;
};
Zuweisung zuweisung_lesen(int eintrag) {
  // The key is skipped, so that the count n comes first, as zaehlinhalt needs it.
  const std::span<const int> werte = zaehlinhalt(prepost_lesen(eintrag) + 1);
  // A positive first value is an index and stands alone. Otherwise its negative tells how many
  // values of the packed name follow: in {32010, 6, -3, a, b, c, 17, 18} the reference takes 1 + 3
  // = 4 values, and 17 and 18 are the elements.
  const auto laenge = static_cast<std::size_t>(werte[0] > 0 ? 1 : 1 - werte[0]);
  return {werte.first(laenge), werte.subspan(laenge)};
}

// The kind of property that the choice stands for. A new name that an earlier pick has taken has that one's kind.
int verlangter_propertytyp(std::span<const int> verweis, int element) {
  if (verweis[0] > 0) return propertytyp_lesen(verweis[0]);
  // A new name has no property to ask before OK. The model is still unchanged too, so the first
  // element of the earlier entry still tells the kind for which that name was taken. Entries are
  // never without elements, as property_waehlen leaves on an empty pick.
  for (int i = 1; i <= prepost_anzahl(); ++i) {
    if (prepostkey(i) != neue_property) continue;
    const Zuweisung z = zuweisung_lesen(i);
    if (std::ranges::equal(z.verweis, verweis)) return bisheriger_propertytyp(z.elemente[0]);
  }
  // The name is used for the first time: the first picked element sets the kind, provided a
  // template exists for it.
  const int typ = bisheriger_propertytyp(element);
  return vorlage_bestimmen(typ) ? typ : 0;
}

// Everything is checked before the entry is written, because at OK property_der_zuweisung looks at
// the first element alone and takes it to speak for all of them. Class and kind are separate
// checks: the first compares the elements with each other, the second compares each with the
// property.
int property_waehlen() {
  const std::vector<int> elemente = elemente_uebernehmen();
  if (elemente.empty()) return 0;
  std::vector<int> eintrag = viewer_property_bestimmen(propertywahl);
  if (eintrag.empty()) return 0;
  const int klasse = elementklasse(elemente[0]), typ = verlangter_propertytyp(eintrag, elemente[0]);
  if (!std::ranges::all_of(elemente, [=](int e) { return elementklasse(e) == klasse; }))
    return ablehnen("alle ausgewaehlten Elemente muessen vom gleichen Typ sein");
  if (!std::ranges::all_of(elemente, [=](int e) { return bisheriger_propertytyp(e) == typ; }))
    return ablehnen("die angegebene Property passt nicht zum Typ eines gewaehlten Elements");
  // The reference stays in front and the elements go behind it; zuweisung_lesen splits the entry
  // at exactly this point.
  eintrag.insert(eintrag.end(), elemente.begin(), elemente.end());
  journal_eintragen(neue_property, eintrag);
  return 0;
}

int property_der_zuweisung(const Zuweisung& z) {
  std::vector<int> verweis(z.verweis.begin(), z.verweis.end());  // changed by the call, and the journal is not to be
  const int vorher = property_anzahl();
  const int property = property_anlegen(vorlage_bestimmen(bisheriger_propertytyp(z.elemente[0])), verweis.data());
  // Only a property that was really added goes into the tree. With 7 properties before, a result
  // of 8 is new, while 3 was there already.
  if (property > vorher) strukturbaum_property(property);
  return property;
}

// Returns the last one.
int properties_zuweisen() {
  // Stays 0 if the journal has no such entry, which tells uebernehmen that no property was
  // assigned. Entries are carried out in the order of the picks, so for an element picked twice
  // the last one counts.
  int property = 0;
  for (int i = 1; i <= prepost_anzahl(); ++i) {
    if (prepostkey(i) != neue_property) continue;
    const Zuweisung z = zuweisung_lesen(i);
    property = property_der_zuweisung(z);
    for (const int e : z.elemente) elementproperty_aendern(e, property);
  }
  return property;
}

// ---- numbers

// What elements and constraints will be called after OK, without those that get another number now.
std::vector<int> vergebene_nummern(std::span<const int> elemente) {
  std::vector<int> nummern(static_cast<std::size_t>(element_anzahl()) + 1);
  for (int e = 1; e <= element_anzahl(); ++e) nummern[e] = elementnummer_lesen(e);
  const std::vector<int> paare = journal_lesen(neue_nummer);
  // Numbers from earlier picks replace those of the model, which thereby become free: if element 5
  // changes from 40 to 100, then 40 may be given again and 100 may not.
  for (std::size_t i = 0; i < paare.size(); i += 2) nummern[paare[i]] = paare[i + 1];
  // Has to come after the journal's numbers, so that an element picked once more gives up its
  // pending number as well.
  for (const int e : elemente) nummern[e] = 0;
  for (int m = 1; m <= mpc_anzahl(); ++m) nummern.push_back(mpcnummer_lesen(m));
  return nummern;
}

// Takes 64 bits because the number after the largest int must still be shown.
void naechste_nummer_zeigen(std::int64_t naechste) {
  kwEntry_Text_setzen(nummer, std::to_string(naechste));
  kwEntry_Update(nummer);
}

// The entry is checked before the pick, so a missing or bad number is reported even if no elements
// were picked.
int nummerieren() {
  const std::vector<int> elemente = elemente_uebernehmen();
  int erste = 0;
  if (nummern_lesen(nummer, {&erste, 1}) != 1) return ablehnen("es muss eine erste Elementnummer angegeben werden");
  if (erste < 1) return ablehnen("die Elementnummer muss groesser null sein");
  if (elemente.empty()) return 0;
  // The picked elements don't block their own numbers, so a group can be numbered anew over its
  // old range. An empty pick must have left by now, since an empty result is read as a number too
  // large and neue.back() needs an element.
  const std::vector<int> neue = freie_nummern(erste, elemente.size(), vergebene_nummern(elemente));
  if (neue.empty()) return ablehnen("die Elementnummer ist zu gross");
  std::vector<int> eintrag;
  for (std::size_t i = 0; i < elemente.size(); ++i) eintrag.insert(eintrag.end(), {elemente[i], neue[i]});
  journal_eintragen(neue_nummer, eintrag);
  // Widened before adding: after 2147483647 an int would overflow. The next pick then goes on
  // where this one ended.
  naechste_nummer_zeigen(std::int64_t{neue.back()} + 1);
  return 0;
}

// The numbers of the pick that is taken back are free again.
int zuruecknehmen() {
  const int letzter = prepost_anzahl();
  // Index 3 is the first number given: in {32020, 4, 7, 100, 8, 101} it is 100. The entry is only
  // read here, not deleted; -1 is the same answer that unhandled events get.
  if (letzter && prepostkey(letzter) == neue_nummer) naechste_nummer_zeigen(prepost_lesen(letzter)[3]);
  return -1;
}

// Returns whether there were any.
bool nummern_vergeben() {
  const std::vector<int> paare = journal_lesen(neue_nummer);
  for (std::size_t i = 0; i < paare.size(); i += 2) elementnummer_modifizieren(paare[i], paare[i + 1]);
  return !paare.empty();
}

// Properties and numbers both come from the journal, so it may be closed only after both are
// carried out. Results are closed only if numbers changed.
int uebernehmen() {
  const int property = properties_zuweisen();
  const bool neue_nummern = nummern_vergeben();
  if (neue_nummern) ergebnisse_schliessen_nach_umnummerierung();
  prepost_schliessen();
  if (!property) return neue_nummern;
  // The list is filled anew, as it may lack names made just now, and then shows the property
  // assigned last.
  viewer_elementproperty_in_combobox_eintragen(propertywahl);
  kwCombobox_Text_setzen(propertybox, propertyname(property));
  return 1;
}

// Both modes share the pick events; the current key decides which of them handles a pick.
int auswerten(int ereignis) {
  switch (ereignis) {
    case AUSWAHL:
    case EINGABE: return key_lesen() == neue_property ? property_waehlen() : nummerieren();
    case BENUTZUNG: return felder_fuellen() - 1;
    case PROPERTY_GEWAEHLT: propertywahl_geaendert(propertywahl); return dialog_anordnen(), 0;
    case OK: return uebernehmen();
    case RUECKGAENGIG: return zuruecknehmen();
    default: return -1;
  }
}

}  // namespace

// A const object at namespace scope is local to its file unless declared extern, so the word is
// needed for others to reach the dialog.
extern const Dialog dialog_elementmodifizieren = {.name = "Elementmodifizieren",
                                                  .auswerten = auswerten,
                                                  .oeffnen = felder_fuellen,
                                                  .modi = modi,
                                                  .teile = teile,
                                                  .steuerungen = steuerungen,
                                                  .modusbox = modusbox,
                                                  .merkmale = ERGEBNIS_AUS | AUSWAHL_HAT_WERTE,
                                                  .vorschauen = vorschauen,
                                                  .hilfe = "elemente/ElementeModifizierenNummer"};

}  // namespace korvex
