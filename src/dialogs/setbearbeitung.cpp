// Two dialogs of one kind: new sets of nodes or elements, and the members of an existing one.
//
//   journal   {19100, n, numbers shown, picked nodes}    of a new set
//             {19110, n, numbers shown, members}         of the set that is edited, as it is in the model
//             {19111, ...}, {19112, ...}                 likewise: what shall join it, what shall leave it
//
// Element sets have the same records under 39100 to 39112.
#include <algorithm>
#include <string>

#include "model/einstellungen.h"
#include "model/geometrie.h"
#include "model/knoten.h"
#include "model/randbedingung.h"
#include "model/sets.h"
#include "toolkit/button.h"
#include "toolkit/dienste.h"
#include "toolkit/eingabe.h"
#include "toolkit/tastenfilter.h"
#include "viewer/dialog.h"
#include "viewer/partner.h"
#include "viewer/setdateien.h"
#include "viewer/strukturbaum.h"
#include "viewer/teile.h"

namespace korvex {

namespace {

// The event of the check box that shows the numbers.
enum { NUMMERN = 21 };

// All that differs between node sets and element sets. The functions below get one of the two
// constants and have no other knowledge of the kind, apart from the free nodes in
// mitglieder_zeigen. A new text or key belongs here, not in a branch there.
struct Setart {
  Speicherart sets, mitglieder;
  Baumgruppe gruppe;
  std::vector<int> (*uebernehmen)();
  // The first two are keys of dialog modes as well as of records, the other two of records alone.
  // They must ascend in this order without foreign keys between them, because nummern_umschalten
  // treats everything from neu to weg as its own.
  int neu, bearbeiten, hinzu, weg;  // dialog and journal keys
  Text name, hinzufuegen, entfernen, nummern;
  Text vorgabe, namenlos, vorhanden, leer;
  Bedingungsziel ziel;  // of the conditions that a set may have
  Text mitbetroffen;
};
constexpr Setart knoten = {.sets = KNOTENSETS,
                           .mitglieder = KNOTEN,
                           .gruppe = BAUM_KNOTENSET,
                           .uebernehmen = knoten_uebernehmen,
                           .neu = 19100,
                           .bearbeiten = 19110,
                           .hinzu = 19111,
                           .weg = 19112,
                           .name = "EY_KnotensetName",
                           .hinzufuegen = "RB_KnotensetHinzufuegen",
                           .entfernen = "RB_KnotensetEntfernen",
                           .nummern = "CB_KnotensetAnzeige",
                           .vorgabe = "neuer_Knotenset",
                           .namenlos = "es ist kein Knotensetname angegeben",
                           .vorhanden = "der Knotenset besteht bereits",
                           .leer = "es ist kein Knoten ausgewaehlt",
                           .ziel = ZIEL_KNOTEN,
                           .mitbetroffen = "Lasten und Lagerungen dieses Sets gelten jetzt auch fuer die neuen Knoten"};
constexpr Setart elemente = {.sets = ELEMENTSETS,
                             .mitglieder = ELEMENTE,
                             .gruppe = BAUM_ELEMENTSET,
                             .uebernehmen = elemente_uebernehmen,
                             .neu = 39100,
                             .bearbeiten = 39110,
                             .hinzu = 39111,
                             .weg = 39112,
                             .name = "EY_ElementsetName",
                             .hinzufuegen = "RB_ElementsetHinzufuegen",
                             .entfernen = "RB_ElementsetEntfernen",
                             .nummern = "CB_ElementsetAnzeige",
                             .vorgabe = "neuer_Elementset",
                             .namenlos = "es ist kein Elementsetname angegeben",
                             .vorhanden = "der Elementset besteht bereits",
                             .leer = "es ist kein Element ausgewaehlt",
                             .ziel = ZIEL_ELEMENT,
                             .mitbetroffen = "Lasten dieses Sets gelten jetzt auch fuer die neuen Elemente"};

constexpr int alle_knotenarten = 255, alle_elementarten = 127, elemente_ohne_mpc = 0x607F;

constexpr Dialogmodus knotenmodi[] = {{.schluessel = knoten.neu,
                                       .menue = "MI_Knotenset1Neu",
                                       .titel = "Knotenset",
                                       .speichern = "Knotenset speichern",
                                       .knotenmodi = alle_knotenarten,
                                       .hilfe = "knoten/KnotensetNeu"},
                                      {.schluessel = knoten.bearbeiten,
                                       .menue = "MI_Knotenset2Bearbeiten",
                                       .titel = "Knotenset",
                                       .speichern = "Knotenset speichern",
                                       .zeigen = "CO_KnotensetAddieren",
                                       .knotenmodi = alle_knotenarten,
                                       .hilfe = "knoten/KnotensetBearbeiten"}};
// Members start at index 3, behind key, n and the flag for the numbers. The edited set has a
// colour of its own as background, and one preview covers both hinzu and weg through its range of
// keys.
constexpr Vorschau knotenvorschauen[] = {
    {.key = knoten.neu, .liste = knoten_zeigen, .erstes = 3, .beschriftung = jedes_bit},
    {.key = knoten.bearbeiten, .farbe = INFO_NEBENBEI, .liste = knoten_zeigen, .erstes = 3, .beschriftung = jedes_bit},
    {.key = knoten.hinzu, .bis = knoten.weg, .liste = knoten_zeigen, .erstes = 3, .beschriftung = jedes_bit}};
constexpr Dialogteil knotenteile[] = {
    {"CO_KnotensetName", "", 0, 0, 215, 30},
    {"LB_KnotensetName", "CO_KnotensetName", 10, 5, 78, 20, "Setname:"},
    {knoten.name, "CO_KnotensetName", 90, 5, 124, 20},
    {"CO_KnotensetAddieren", "", 0, 0, 215, 50},
    {knoten.hinzufuegen, "CO_KnotensetAddieren", 10, 0, 204, 20, "Knoten hinzufuegen",
     "die ausgewaehlten Knoten werden dem Knotenset hinzugefuegt"},
    {knoten.entfernen, "CO_KnotensetAddieren", 10, 25, 204, 20, "Knoten entfernen",
     "die ausgewaehlten Knoten werden aus dem Knotenset entfernt"},
    {"CO_KnotensetAnzeige", "", 0, 0, 215, 20},
    {knoten.nummern, "CO_KnotensetAnzeige", 10, 0, 204, 20, "Nummern anzeigen",
     "die Nummern der Knoten des Knotensets werden in der Darstellungsflaeche angezeigt"},
    {"CO_Knotenset_OkAbbrechen", "", 0, 0, 215, 40},
    {"CO_Knotenset_Knotenauswahl", "", 0, 0, 215, 180},
};
constexpr Steuerung knotensteuerungen[] = {{knoten.nummern, NUMMERN, true}};

constexpr Dialogmodus elementmodi[] = {{.schluessel = elemente.neu,
                                        .menue = "MI_Elementset1Neu",
                                        .titel = "Elementset",
                                        .speichern = "Elementset speichern",
                                        .elementmodi = alle_elementarten,
                                        .elementfilter = elemente_ohne_mpc,
                                        .hilfe = "elemente/ElementsetNeu"},
                                       {.schluessel = elemente.bearbeiten,
                                        .menue = "MI_Elementset2Bearbeiten",
                                        .titel = "Elementset",
                                        .speichern = "Elementset speichern",
                                        .zeigen = "CO_ElementsetAddieren",
                                        .elementmodi = alle_elementarten,
                                        .elementfilter = elemente_ohne_mpc,
                                        .hilfe = "elemente/ElementsetBearbeiten"}};
constexpr Vorschau elementvorschauen[] = {
    {.key = elemente.neu, .liste = elemente_zeigen, .erstes = 3, .beschriftung = zwei_bits},
    {.key = elemente.bearbeiten, .farbe = INFO_NEBENBEI, .liste = elemente_zeigen, .erstes = 3, .beschriftung = zwei_bits},
    {.key = elemente.hinzu, .bis = elemente.weg, .liste = elemente_zeigen, .erstes = 3, .beschriftung = zwei_bits}};
constexpr Dialogteil elementteile[] = {
    {"CO_ElementsetName", "", 0, 0, 215, 30},
    {"LB_ElementsetName", "CO_ElementsetName", 10, 5, 78, 20, "Setname:"},
    {elemente.name, "CO_ElementsetName", 90, 5, 124, 20},
    {"CO_ElementsetAddieren", "", 0, 0, 215, 50},
    {elemente.hinzufuegen, "CO_ElementsetAddieren", 10, 0, 204, 20, "Element hinzufuegen",
     "die ausgewaehlten Elemente werden dem Elementset hinzugefuegt"},
    {elemente.entfernen, "CO_ElementsetAddieren", 10, 25, 204, 20, "Element entfernen",
     "die ausgewaehlten Elemente werden aus dem Elementset entfernt"},
    {"CO_ElementsetAnzeige", "", 0, 0, 215, 20},
    {elemente.nummern, "CO_ElementsetAnzeige", 10, 0, 204, 20, "Nummern anzeigen",
     "die Nummern der Elemente des Elementsets werden in der Darstellungsflaeche angezeigt"},
    {"CO_Elementset_OkAbbrechen", "", 0, 0, 215, 40},
    {"CO_Elementset_Elementauswahl", "", 0, 0, 215, 207},
};
constexpr Steuerung elementsteuerungen[] = {{elemente.nummern, NUMMERN, true}};

// The dialog has two modes, and the key of the current one tells which: true for an existing set,
// false for a new one.
bool wird_bearbeitet(const Setart& s) { return key_lesen() == s.bearbeiten; }
// The set is looked up by the name in the entry each time, so no number has to be kept. This works
// because the entry is locked while a set is edited. 0 means that there is no such set.
int bearbeiteter_set(const Setart& s) { return setnummer_bestimmen(speicher[s.sets], text_lesen(s.name)); }

// Which records of the model the set would hold after an OK, by their index from 1.
std::vector<char> kuenftige_mitglieder(const Setart& s) {
  // One more than there are records, since indices count from 1; place 0 stays unused. All start
  // as 0, not a member.
  std::vector<char> mitglied(static_cast<std::size_t>(satz_anzahl(speicher[s.mitglieder])) + 1);
  const auto setzen = [&](std::span<const int> indizes, char wert) {
    for (const int i : indizes) mitglied[i] = wert;
  };
  // An existing set starts from its members in the model. A new set starts empty.
  if (wird_bearbeitet(s)) setzen(zaehlinhalt(setmitglieder(speicher[s.sets], bearbeiteter_set(s))), 1);
  // The records are replayed in their order, so the last word on an index counts: if 5 is in a
  // hinzu record and then in a weg record, it ends as 0. From {19111, n, 1, 5, 6, 7} the count and
  // the flag are skipped, which leaves 5, 6 and 7. The bearbeiten record is left out: it is there
  // for display and may lack free nodes that are members.
  for (int i = 1; i <= prepost_anzahl(); ++i)
    if (const int key = prepostkey(i); key == s.neu || key == s.hinzu || key == s.weg)
      setzen(zaehlfeld(prepost_lesen(i) + 1).subspan(2), key != s.weg);
  return mitglied;
}
// The marks become a list in ascending order, with each index once, however often it was picked.
std::vector<int> mitglieder_nach_ok(const Setart& s) {
  const std::vector<char> mitglied = kuenftige_mitglieder(s);
  std::vector<int> indizes;
  for (std::size_t i = 1; i < mitglied.size(); ++i)
    if (mitglied[i]) indizes.push_back(static_cast<int>(i));
  return indizes;
}

// Puts the state of the check box before the members: 5 and 6 become 1, 5, 6 if numbers are shown.
// The list is taken by value, so the caller's own stays unchanged.
void eintragen(const Setart& s, int schluessel, std::vector<int> indizes) {
  indizes.insert(indizes.begin(), kwCheckbutton_Checkbox_lesen(s.nummern));
  journal_eintragen(schluessel, indizes);
}

// Free nodes are drawn only while they are shown at all. They stay members either way.
void mitglieder_zeigen(const Setart& s) {
  const std::span<const int> alle = zaehlinhalt(setmitglieder(speicher[s.sets], bearbeiteter_set(s)));
  std::vector<int> gezeigt(alle.begin(), alle.end());
  // A free node is one without elements. It is dropped from the record for display alone;
  // kuenftige_mitglieder reads the set from the model and so doesn't lose it on saving.
  if (s.mitglieder == KNOTEN && !FreieKnoten_lesen()) std::erase_if(gezeigt, [](int k) { return !elementanzahl_am_knoten(k); });
  eintragen(s, s.bearbeiten, gezeigt);
}

// Used for both modes: a new set gets a suggested name that can be changed, an existing one its
// own name, locked. An existing set that isn't found keeps the dialog from opening.
bool oeffnen(const Setart& s, Text set) {
  viewer_sets_ausblenden();
  const bool bearbeiten = wird_bearbeitet(s);
  // Must come before bearbeiteter_set and mitglieder_zeigen, which find the set through this
  // entry.
  kwEntry_Text_setzen(s.name, bearbeiten ? set : offener_dialog()->sprache(s.vorgabe));
  kwEntry_Typ_setzen(s.name, bearbeiten ? EINGABE_GESPERRT : EINGABE_FREI);
  if (!bearbeiten) return true;
  if (!bearbeiteter_set(s)) return false;
  // Editing starts with adding, so a first selection can't take members out by surprise.
  kwRadiobutton_Markierung_setzen(s.hinzufuegen);
  mitglieder_zeigen(s);
  return true;
}

// Only what changes something: members can't join, and others can't leave.
int aufnehmen(const Setart& s) {
  std::vector<int> gewaehlt = s.uebernehmen();
  int schluessel = s.neu;
  if (wird_bearbeitet(s)) {
    const bool entfernen = kwRadiobutton_Markierung_lesen(s.entfernen);
    // Counts the records not yet saved as well: a node that is already to leave can be picked
    // again to join, and one that was just added can be removed again.
    const std::vector<char> mitglied = kuenftige_mitglieder(s);
    // The marks are exactly 0 or 1, so they compare directly with the flag. When adding, a member
    // has 1 against 0 and is dropped; when removing, a node outside the set has 0 against 1 and is
    // dropped.
    std::erase_if(gewaehlt, [&](int i) { return mitglied[i] != entfernen; });
    schluessel = entfernen ? s.weg : s.hinzu;
  }
  // An empty record would look like a change to set_aendern, so none is made.
  if (!gewaehlt.empty()) eintragen(s, schluessel, gewaehlt);
  return 0;
}

// Three checks come before anything is made: a name is there, it isn't taken, and at least one
// member is picked. The records stay in the journal after a refusal, so the user can correct the
// name and press OK again.
int neuen_set_speichern(const Setart& s) {
  const std::string name(gekuerzt(text_lesen(s.name)));
  if (name.empty()) return ablehnen(s.namenlos);
  if (setnummer_bestimmen(speicher[s.sets], name)) return ablehnen(s.vorhanden);
  // The members come from the journal records, so they must be gathered before prepost_schliessen.
  const std::vector<int> mitglieder = mitglieder_nach_ok(s);
  if (mitglieder.empty()) return ablehnen(s.leer);
  set_anlegen(s.sets, s.gruppe, name, mitglieder);
  prepost_schliessen();
  // The suggested name comes back, ready for another new set.
  kwEntry_Text_setzen(s.name, offener_dialog()->sprache(s.vorgabe));
  kwEntry_Update(s.name);
  return 0;
}

// A condition on a set has the negative set number as its target: set 3 is found as -3, while a
// positive number isn't a set. The kind is compared too, because node set 3 and element set 3
// would otherwise look the same.
bool hat_bedingungen(const Setart& s, int set) {
  return ersten_suchen(randbedingungen_anzahl(), [&](int i) {
    const int* r = randbedingungen_lesen(i);
    return randbedingungsart(r[RW_TYP]).ziel == s.ziel && r[RW_ZIEL] == -set;
  });
}

// Without a record that adds or removes, there is nothing to save and it returns 0. Otherwise the
// new member list replaces the old one as a whole.
int set_aendern(const Setart& s) {
  // Kept now, because the message at the end depends on it and comes after prepost_schliessen.
  const bool neue = !journal_lesen(s.hinzu).empty();
  if (!neue && journal_lesen(s.weg).empty()) return 0;
  const int set = bearbeiteter_set(s);
  // mitglieder_nach_ok combines the old members with the journal, so it has to run before the set
  // is replaced and the journal is closed.
  setmitglieder_ersetzen(speicher[s.sets], set, mitglieder_nach_ok(s));
  prepost_schliessen();
  // Enters the record for display anew, now from the changed set.
  mitglieder_zeigen(s);
  // Only joining extends a load or support to more nodes or elements, so after mere removals there
  // is no message.
  if (neue && hat_bedingungen(s, set)) kwNachricht(1, offener_dialog()->sprache(s.mitbetroffen));
  return 1;
}

// Writes the flag straight into the existing records, at index 2 behind key and n, so the change
// also holds for what was picked earlier. For nodes the range is 19100 to 19112, which takes in
// the record of the edited set.
int nummern_umschalten(const Setart& s) {
  for (int i = 1; i <= prepost_anzahl(); ++i)
    if (prepostkey(i) >= s.neu && prepostkey(i) <= s.weg) prepost_lesen(i)[2] = kwCheckbutton_Checkbox_lesen(s.nummern);
  return 0;
}

// Takes back the last pick alone. If the last record is that of the edited set, or belongs to
// something else, nothing is deleted, so the display of the set survives.
int zuruecknehmen(const Setart& s) {
  // An empty journal gives 0, which is none of the keys, and prepostkey isn't asked for a record
  // 0.
  const int letzter = prepost_anzahl() ? prepostkey(prepost_anzahl()) : 0;
  if (letzter == s.neu || letzter == s.hinzu || letzter == s.weg) letzter_preposteintrag_loeschen();
  return 0;
}

// Both ways of picking, by selection and by entry, end in aufnehmen. OK depends on the mode, and
// events that aren't handled here give -1.
int auswerten(const Setart& s, int ereignis) {
  switch (ereignis) {
    case AUSWAHL:
    case EINGABE: return aufnehmen(s);
    case NUMMERN: return nummern_umschalten(s);
    case OK: return wird_bearbeitet(s) ? set_aendern(s) : neuen_set_speichern(s);
    case RUECKGAENGIG: return zuruecknehmen(s);
    default: return -1;
  }
}

}  // namespace

// The lambdas capture nothing; they just bind the shared functions to the constant for nodes.
extern const Dialog dialog_knotenset = {.name = "Knotenset",
                                        .auswerten = [](int ereignis) { return auswerten(knoten, ereignis); },
                                        .oeffnen = [](Text set) { return oeffnen(knoten, set); },
                                        .modi = knotenmodi,
                                        .teile = knotenteile,
                                        .steuerungen = knotensteuerungen,
                                        .merkmale = NUR_ANSICHT | MIT_ZWISCHENKNOTEN,
                                        .sprache = knoten_sprache,
                                        .vorschauen = knotenvorschauen};
// The same functions again, bound to the constant for elements.
extern const Dialog dialog_elementset = {.name = "Elementset",
                                         .auswerten = [](int ereignis) { return auswerten(elemente, ereignis); },
                                         .oeffnen = [](Text set) { return oeffnen(elemente, set); },
                                         .modi = elementmodi,
                                         .teile = elementteile,
                                         .steuerungen = elementsteuerungen,
                                         .merkmale = NUR_ANSICHT,
                                         .vorschauen = elementvorschauen};

}  // namespace korvex
