// Contacts between two node sets. The tree lists them and deletes them.
#include <algorithm>
#include <string>

#include "model/einstellungen.h"
#include "model/randbedingung.h"
#include "model/sets.h"
#include "model/verweise.h"
#include "toolkit/auswahlliste.h"
#include "toolkit/baum.h"
#include "toolkit/button.h"
#include "toolkit/eingabe.h"
#include "toolkit/tastenfilter.h"
#include "viewer/befehle.h"
#include "viewer/dialog.h"
#include "viewer/rueckfragen.h"
#include "viewer/strukturbaum.h"
#include "viewer/teile.h"

namespace korvex {

namespace {

// Edits a contact as a record among the boundary conditions, whose name links the tree line, the
// dialog and the record. oeffnen fills the fields, from defaults for a new contact or from the
// record found by name. speichern builds the complete record in a vector, checks it and only then
// writes it, so a refusal leaves the model as it was. No record number is kept between calls:
// speichern and loeschen search by name again. Which of the two modes is active is read from
// key_lesen() each time.
constexpr int neuer_kontakt = 2910, vorhandener_kontakt = 2911;

constexpr Text namensteil = "CO_KontaktName", name = "EY_KontaktName", typteil = "CO_KontaktTyp",
               setteil = "CO_KontaktSlaveMaster", slave = "CX_KontaktSlave", master = "CX_KontaktMaster",
               set_waehlen = "Knotenset waehlen";

struct Kontaktart {
  int typ;
  Text knopf;
};
// The order counts: teile gives each button its caption by index, and speichern asks for all four
// by index. Another kind between two node sets needs a line here, since oeffnen looks up the
// button for the type of the record.
constexpr Kontaktart arten[] = {{R_KONTAKT, "RB_AllgemeinerKontakt"},
                                {R_KONTAKT_KLEINES_GLEITEN, "RB_SmallSliding"},
                                {R_KONTAKT_GESCHLOSSEN, "RB_ClosedSmallSliding"},
                                {R_KONTAKT_FEST, "RB_FixedKontakt"}};

constexpr Dialogmodus modi[] = {
    {.schluessel = neuer_kontakt, .menue = "MI_Kontakt1Neu", .titel = "Kontakt", .speichern = "Kontakt speichern"},
    {.schluessel = vorhandener_kontakt, .menue = "MI_Kontakt2Bearbeiten", .titel = "Kontakt", .speichern = "Kontakt speichern"}};
constexpr Dialogteil teile[] = {
    {namensteil, "", 0, 0, 215, 50},
    {"LB_KontaktName", namensteil, 10, 0, 205, 20, "Kontaktname:"},
    {name, namensteil, 90, 25, 125, 20, "", "", EINGABE_FREI},
    {typteil, "", 0, 0, 215, 125},
    {"LB_KontaktTyp", typteil, 10, 0, 205, 20, "Kontaktart:"},
    {arten[0].knopf, typteil, 10, 25, 205, 20, "ohne Einschraenkung",
     "die Slaveknoten koennen parallel zu der durch die Masterknoten definierten Oberflaeche ohne Reibung gleiten, sich loesen, "
     "aber die Flaeche nicht durchdringen"},
    {arten[1].knopf, typteil, 10, 50, 205, 20, "kleine Verschiebung",
     "wie ohne Einschraenkung, allerdings sind nur kleine Relativverschiebungen moeglich"},
    {arten[2].knopf, typteil, 10, 75, 205, 20, "nur Parallelverschiebung",
     "die Slaveknoten koennen sich nur mit kleinen Relativverschiebungen parallel zur Oberflaeche, die durch die Masterknoten "
     "definiert ist, ohne Reibung bewegen"},
    {arten[3].knopf, typteil, 10, 100, 205, 20, "fixiert",
     "die Slaveknoten sind fest an der durch die Masterknoten definierten Oberflaeche angebunden", 0, ANGEKREUZT},
    {setteil, "", 0, 0, 215, 100},
    {"LB_KontaktSlave", setteil, 10, 0, 205, 20, "Slave Knotenset:"},
    {slave, setteil, 10, 25, 205, 20},
    {"LB_KontaktMaster", setteil, 10, 50, 205, 20, "Master Knotenset:"},
    {master, setteil, 10, 75, 205, 20},
    {"CO_Kontakt_OkAbbrechen", "", 0, 0, 215, 40},
};

// Number of the first contact of this name, counted from 1, or 0 if there is none. The kind is
// tested before the name, because other boundary conditions need not hold a name at KONTAKT_NAME.
int kontakt_suchen(Text gesucht) {
  return ersten_suchen(randbedingungen_anzahl(), [=](int i) {
    const int* satz = randbedingungen_lesen(i);
    return randbedingungsart(satz[RW_TYP]).ziel == ZIEL_KNOTENSETS && satzname(satz + KONTAKT_NAME) == gesucht;
  });
}

// Used on opening and again after a new contact is stored. The kind is left alone here, so the
// next contact starts with the kind chosen last.
void felder_leeren() {
  kwEntry_Text_setzen(name, physik_sprache("neuer_Kontakt"));
  for (const Text box : {slave, master}) kwCombobox_Text_setzen(box, physik_sprache(set_waehlen));
}

// Gives false if the contact is not found, or if there is no node set to choose from.
bool oeffnen(Text objekt) {
  const bool neu = key_lesen() == neuer_kontakt;
  const int kontakt = neu ? 0 : kontakt_suchen(objekt);
  if (!neu && !kontakt) return false;
  if (!knotenset_anzahl())
    return ablehnen("ein Kontakt verbindet zwei Knotensets. Sie entstehen im Baum unter \"Knotenset\", \"neu\"");
  // The boxes are emptied first, or the sets of the last opening would be listed twice.
  for (const Text box : {slave, master}) {
    kwElementtoechter_loeschen(box);
    for (int s = 1; s <= knotenset_anzahl(); ++s) boxzeile_anlegen(box, knotensetname(s));
  }
  felder_leeren();
  // The name of an existing contact is locked, because speichern finds the record to be replaced
  // by this very text.
  kwEntry_Typ_setzen(name, neu ? EINGABE_FREI : EINGABE_GESPERRT);
  kwRadiobutton_Markierung_setzen("RB_FixedKontakt");
  if (neu) return true;
  const int* satz = randbedingungen_lesen(kontakt);
  kwEntry_Text_setzen(name, objekt);
  kwRadiobutton_Markierung_setzen(std::ranges::find(arten, satz[RW_TYP], &Kontaktart::typ)->knopf);
  kwCombobox_Text_setzen(slave, knotensetname(satz[KONTAKT_SLAVE]));
  kwCombobox_Text_setzen(master, knotensetname(satz[KONTAKT_MASTER]));
  return true;
}

// The chosen set. A file may hold several of one name: what was not touched keeps its own.
int set_lesen(Text box, int bisher) { return bisher && !beruehrt({box}) ? bisher : knotensetnummer_bestimmen(text_lesen(box)); }

// One button has to be marked, as the result of the search is used at once. oeffnen sees to that
// by marking one in either mode.
int gewaehlte_art() {
  return std::ranges::find_if(arten, [](const Kontaktart& a) { return kwRadiobutton_Markierung_lesen(a.knopf); })->typ;
}

// Both would hold: who wants another kind changes the first one.
bool darf_hinzukommen(const std::vector<int>& satz, int abgeloester) {
  // Slave and master are compared without regard to their roles: 3 with 5 is the same pair as 5
  // with 3. The result refers into the record and does not copy the numbers.
  const auto sets = [](const int* kontakt) { return std::minmax(kontakt[KONTAKT_SLAVE], kontakt[KONTAKT_MASTER]); };
  // The contact being edited does not count as its own rival. For a new one abgeloester is 0,
  // which no record has as its number.
  const auto verbindet_sie = [&](int i) {
    const int* anderer = randbedingungen_lesen(i);
    return i != abgeloester && randbedingungsart(anderer[RW_TYP]).ziel == ZIEL_KNOTENSETS && sets(anderer) == sets(satz.data());
  };
  if (abgeloester && sets(randbedingungen_lesen(abgeloester)) == sets(satz.data())) return true;  // it was there already
  return !ersten_suchen(randbedingungen_anzahl(), verbindet_sie) ||
         bestaetigen("diese Knotensets verbindet schon ein Kontakt. Wo beide anliegen, gilt der festere. Trotzdem speichern?");
}

// Gives 1 once a record is written; 0 if the input is refused, nothing was touched or the question
// is answered with no.
int speichern() {
  const std::string eingabe = text_lesen(name);
  const Text kontaktname = gekuerzt(eingabe);
  const bool neu = key_lesen() == neuer_kontakt;
  // An existing name is looked up exactly as oeffnen put it into the field; only a newly typed one
  // goes through gekuerzt first.
  const int vorhanden = kontakt_suchen(neu ? kontaktname : Text(eingabe));
  if (kontaktname.empty()) return ablehnen("es muss eine Kontaktname angegeben werden");
  if (neu && vorhanden) return ablehnen("der gewaehlte Kontaktname existiert bereits");
  if (!neu && !beruehrt({arten[0].knopf, arten[1].knopf, arten[2].knopf, arten[3].knopf, slave, master})) return 0;

  // Six words precede the name, and word 0 counts those that follow it. A name packed into 3 words
  // makes 9 in all, so word 0 becomes 8.
  std::vector<int> satz = {0, 0, 0, 0, 0, 0};
  if (neu) {
    const std::vector<int> worte = packname(kontaktname);
    satz.insert(satz.end(), worte.begin(), worte.end());
    satz[0] = static_cast<int>(satz.size()) - 1;
  } else {
    // The old record is the starting point, so that words the dialog does not show survive the
    // change.
    const std::span<const int> bisher = zaehlfeld(randbedingungen_lesen(vorhanden));
    satz.assign(bisher.begin(), bisher.end());
  }
  satz[KONTAKT_SLAVE] = set_lesen(slave, satz[KONTAKT_SLAVE]);
  satz[KONTAKT_MASTER] = set_lesen(master, satz[KONTAKT_MASTER]);
  // A set number of 0 means that nothing valid was chosen, for instance because the box still
  // shows its prompt.
  if (!satz[KONTAKT_SLAVE] || !satz[KONTAKT_MASTER])
    return ablehnen("es muss ein Slave und ein Master Knotenset gewaehlt werden");
  // This has to come before the new type is entered, or the two would never differ and the option
  // of the old kind would stay.
  if (satz[RW_TYP] != gewaehlte_art()) satz[KONTAKT_OPTION] = 0;  // friction, or open at first: of the other kind
  satz[RW_TYP] = gewaehlte_art();
  if (!darf_hinzukommen(satz, vorhanden)) return 0;

  randbedingungen_schreiben(satz.data());
  // An edit needs no new tree line, since its name cannot change. The old record goes only after
  // the new one is written.
  if (!neu) return satz_abloesen(RANDBEDINGUNGEN, vorhanden), 1;
  baumeintrag_hinzufuegen(BAUM_KONTAKT, kontaktname);
  felder_leeren();
  dialog_anordnen();
  return 1;
}

int auswerten(int ereignis) { return ereignis == OK ? speichern() : -1; }

// The record is searched first, so the tree keeps its line if there is none. Deletion works on
// marked records, hence the mark on this one.
void loeschen(int) {
  const int kontakt = kontakt_suchen(menueobjekt());
  if (!kontakt) return;
  baumeintrag_loeschen(BAUM_KONTAKT, menueobjekt());
  randbedingungen_markieren(kontakt, GEWAEHLT);
  markierte_randbedingungen_loeschen();
  kwTreeview_Update("TV_Strukturbaum");
}
constexpr Befehl befehle[] = {{"MI_Kontakt2Loeschen", loeschen}};

}  // namespace

// A const object at namespace scope is visible in its own file only, unless it is declared extern.
extern const std::span<const Befehl> befehle_kontakt = befehle;
extern const Dialog dialog_kontakt = {.name = "Kontakt",
                                      .auswerten = auswerten,
                                      .oeffnen = oeffnen,
                                      .modi = modi,
                                      .teile = teile,
                                      .merkmale = NUR_ANSICHT,
                                      .sprache = physik_sprache,
                                      .hilfe = "physik/FestigkeitsberechnungKontakte"};

}  // namespace korvex
