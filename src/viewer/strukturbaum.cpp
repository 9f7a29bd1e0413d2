/*
 * Builds the tree widget from fixed tables and keeps its member items in step with the records of
 * the model. strukturbaum_erzeugen() has to run first: it lays down the branches, their menus and
 * the two callbacks, and a member can only hang below a branch that exists. The name of an item is
 * the prefix of its group plus the name of the member, put together by itemname() and taken apart
 * by mitglied_waehlen() when a click arrives. Items and ticks live in the toolkit; no copy of them
 * is kept here.
 */
#include "viewer/strukturbaum.h"

#include <algorithm>
#include <string>

#include "model/material.h"
#include "model/property.h"
#include "model/randbedingung.h"
#include "model/sets.h"
#include "toolkit/ansicht.h"
#include "toolkit/baum.h"
#include "toolkit/button.h"
#include "toolkit/container.h"
#include "toolkit/menue.h"
#include "viewer/befehle.h"
#include "viewer/dateien.h"
#include "viewer/ergebniswahl.h"
#include "viewer/partner.h"
#include "viewer/teile.h"

namespace korvex {

namespace {

constexpr Menuezeile menuezeilen[] = {
#include "viewer/baummenues.inc"
};

// One fixed branch. `text` passes through viewer_sprache() before it is shown, and `merkmale` goes
// to steht_hier(), which decides whether the branch exists in this window.
struct Ast {
  Text name, mutter, text, menue;
  unsigned merkmale = 0;
};
// A row has to stand behind its mother, because ast_anlegen() skips a branch whose mother is not
// there yet. The same check drops whole subtrees: where steht_hier() refuses
// TI_Festigkeitsberechnung, the loads and constraints below it go too, without flags of their own.
// No row may grow from a branch of `gruppen`, since emptying a group deletes the children of its
// branch.
constexpr Ast aeste[] = {
    {"TI_Knoten", "TV_Strukturbaum", "Knoten", "MI_Knoten"},
    {"TI_Elemente", "TV_Strukturbaum", "Elemente", "MI_Element"},
    {"TI_Knoteninformation", "TI_Knoten", "Knoteninformation", "MI_Knoteninformationen", NUR_PARTNER},
    {"TI_Elementinformation", "TI_Elemente", "Elementinformation", "MI_Elementinformationen", NUR_PARTNER},
    {"TI_Knotenset", "TV_Strukturbaum", "Knotenset", "MI_Knotenset1"},
    {"TI_Elementset", "TV_Strukturbaum", "Elementset", "MI_Elementset1"},
    {"TI_Material", "TV_Strukturbaum", "Material", "MI_Material1"},
    {"TI_Property", "TV_Strukturbaum", "Property", "MI_Property1"},
    {"TI_Festigkeitsberechnung", "TV_Strukturbaum", "Festigkeitsberechnung", "MI_FestigkeitsberechnungBerechnen", NUR_ALLEIN},
    {"TI_Funktion", "TI_Festigkeitsberechnung", "Funktionsverlaeufe", "MI_Funktion1"},
    {"TI_Lagerung", "TI_Festigkeitsberechnung", "Lagerungen", "MI_Lagerung"},
    {"TI_Zwangsbedingungen", "TI_Festigkeitsberechnung", "Zwangsbedingungen", ""},
    {"TI_Kontakt", "TI_Zwangsbedingungen", "Bauteilkontakte", "MI_Kontakt1"},
    {"TI_Inertia", "TI_Zwangsbedingungen", "Inertia Relief", "MI_Inertia"},
    {"TI_Multipoint", "TI_Zwangsbedingungen", "Multipoint Constraints", "MI_Multipoint"},
    {"TI_Kraft", "TI_Festigkeitsberechnung", "Kraefte und Momente", "MI_Kraft"},
    {"TI_Flaechenlast", "TI_Festigkeitsberechnung", "Flaechenlasten", "MI_Flaechenlast"},
    {"TI_Schwerkraft", "TI_Festigkeitsberechnung", "Schwerkraft", "MI_Schwerkraft"},
    {"TI_Temperatur", "TI_Festigkeitsberechnung", "Temperaturen", "MI_Temperatur"},
    {"TI_Berechnungsparameter", "TI_Festigkeitsberechnung", "Berechnungsparameter", "MI_Berechnungsparameter"},
    {"TI_Ergebnisse", "TV_Strukturbaum", "Ergebnisse", "MI_Ergebnis"},
};

// What a partner's user is here for comes first.
constexpr Text partnerfolge[] = {"TI_Knotenset", "TI_Elementset", "TI_Ergebnisse"};

// Groups with members, in the order of Baumgruppe: how a member is named, its menu, and what stands before its text.
struct Gruppe {
  // No prefix may begin the name of a branch. The underscore at its end sees to that: TI_Kontakt
  // does not start with TI_Kon_.
  Text ast, vorsilbe, menue;
  int checkbox = CHECKBOX_KEINE;
  Text bild = {};
  Text klick = {};  // command of a click in a partner's window
};
// Indexed directly with a Baumgruppe. The load cases have to stay last, because
// strukturbaum_erneuern() spares them by taking only the rows in front of BAUM_LASTFALL.
constexpr Gruppe gruppen[] = {
    {"TI_Knotenset", "TI_Kset_", "MI_Knotenset2", CHECKBOX_OHNE, {}, "KW_KnotensetAllein"},
    {"TI_Elementset", "TI_Eset_", "MI_Elementset2", CHECKBOX_OHNE, {}, "KW_ElementsetAllein"},
    {"TI_Material", "TI_Mat_", "MI_Material2"},
    {"TI_Property", "TI_Prop_", "MI_Property2"},
    {"TI_Funktion", "TI_Amp_", "MI_Funktion2", CHECKBOX_KEINE, "Funktion16"},
    {"TI_Kontakt", "TI_Kon_", "MI_Kontakt2", CHECKBOX_KEINE, "Kontakt"},
    {"TI_Ergebnisse", "TI_Erg_", "", CHECKBOX_OHNE},
};

struct Propertybild {
  int typ;
  Text bild;
};
// A property of a type without a row here is entered without a picture.
constexpr Propertybild propertybilder[] = {{PROPERTY_BALKEN, "Balken"},
                                           {PROPERTY_SCHALE, "Schale"},
                                           {PROPERTY_SOLID, "Solid"},
                                           {PROPERTY_STAB, "Zugstab"},
                                           {PROPERTY_MASSE, "Masse"}};

// BAUM_KNOTENSET and EINSPANNUNG give TI_Kset_EINSPANNUNG; cutting off the eight characters of the
// prefix gives the name back.
std::string itemname(const Gruppe& g, Text name) { return std::string(g.vorsilbe) + std::string(name); }

// The group of a member, which becomes the object of the menu.
const Gruppe* mitglied_waehlen(Text item) {
  const auto g = std::ranges::find_if(gruppen, [&](const Gruppe& g) { return item.starts_with(g.vorsilbe); });
  // Set in either case: an item outside of the groups clears the object, so that a command run
  // next does not act on the member of an earlier click.
  menueobjekt_setzen(g == std::end(gruppen) ? Text{} : item.substr(g->vorsilbe.size()));
  return g == std::end(gruppen) ? nullptr : g;
}

// Button 3 opens the context menu in either kind of window; another button counts only in a
// partner's window, where it runs the command of the member's group. The member is chosen before
// anything runs or opens, because commands learn of it through menueobjekt().
void item_gedrueckt(const char* name, const Mausevent& e) {
  if (e.taste != 3 && !tolvare()) return;
  const Gruppe* gruppe = mitglied_waehlen(name);
  if (e.taste != 3) return gruppe ? befehl_ausfuehren(gruppe->klick) : void();
  if (tolvare()) spannungshaken_zeigen(name);
  // Branches are found by their whole name, members by their prefix. An item that is neither opens
  // no menu.
  const auto ast = std::ranges::find(aeste, Text(name), &Ast::name);
  if (gruppe)
    kwMenuItem_aufrufen(gruppe->menue);
  else if (ast != std::end(aeste))
    kwMenuItem_aufrufen(ast->menue);
}

// The prefix of the group doubles as the name of the command, so a further group with check boxes
// needs a command of that name. The integer is not used.
void item_angekreuzt(const char* name, int) {
  ergebnisstand_pruefen();
  if (const Gruppe* gruppe = mitglied_waehlen(name)) befehl_ausfuehren(gruppe->vorsilbe);
}

// The search covers all kinds of elements, so the tree TV_Strukturbaum itself counts as a mother
// too.
bool gibt_ast(Text name) { return kwElementnummer_bestimmen(KW_ALLE, name) != 0; }

void ast_anlegen(const Ast& a) {
  // The last condition lets strukturbaum_erzeugen() go through the whole table after the partner's
  // branches are made, without making those twice.
  if (!steht_hier(a.merkmale) || !gibt_ast(a.mutter) || gibt_ast(a.name)) return;
  kwTreeviewItem_erzeugen(a.name, a.mutter);
  kwTreeviewItem_Text_setzen(a.name, viewer_sprache(a.text));
}

void mitglied_anlegen(Baumgruppe gruppe, Text name) {
  const Gruppe& g = gruppen[gruppe];
  const std::string item = itemname(g, name);
  // Without its branch a member is passed over silently, as happens to curves and contacts where
  // TI_Festigkeitsberechnung was left out.
  if (!gibt_ast(g.ast)) return;
  kwTreeviewItem_erzeugen(kwWiederholt(item), g.ast);  // files may repeat a name
  kwTreeviewItem_Text_setzen(item, name);
  kwTreeviewItem_Checkbox_setzen(item, g.checkbox);
  if (!g.bild.empty()) kwTreeviewItem_Pixmap_setzen(item, g.bild);
}

void property_eintragen(int property) {
  const Text name = propertyname(property);
  mitglied_anlegen(BAUM_PROPERTY, name);
  // The picture depends on the type and not on the group, which is why the row of BAUM_PROPERTY
  // has none. It can only be set once the item is there.
  const auto bild = std::ranges::find(propertybilder, propertytyp_lesen(property), &Propertybild::typ);
  if (bild != std::end(propertybilder)) kwTreeviewItem_Pixmap_setzen(itemname(gruppen[BAUM_PROPERTY], name), bild->bild);
}

// Records count from 1; when `erstes` lies behind the last one, nothing is added.
void sets_eintragen(Baumgruppe gruppe, const Speicherpaar& sets, int erstes) {
  for (int s = erstes; s <= satz_anzahl(sets); ++s) {
    mitglied_anlegen(gruppe, setname(sets, s));
    // The display word holds several flags, and the tick stands for a different one in each kind
    // of window. This replaces the unticked box that mitglied_anlegen() has just set.
    baumeintrag_ankreuzen(gruppe, setname(sets, s), setdarstellung(sets, s) & (tolvare() ? SET_GEWAEHLT : SET_SICHTBAR));
  }
}

// satz[1] holds the kind of the record; contacts fill the closed range from R_KONTAKT to
// R_KONTAKT_FEST. A record that is neither a curve nor a contact leaves the tree as it is.
void randbedingung_eintragen(int i) {
  const int* satz = randbedingungen_lesen(i);
  if (ist_funktion(i)) mitglied_anlegen(BAUM_FUNKTION, amplitudenname(i));
  if (satz[1] >= R_KONTAKT && satz[1] <= R_KONTAKT_FEST) mitglied_anlegen(BAUM_KONTAKT, satzname(satz + KONTAKT_NAME));
}

// In a partner's window the user leaves with one of two buttons above the tree.
Text verlassen_erzeugen() {
  // The tree gets this container of its own at y = 50, below the bar of buttons that is 40 high.
  // The caller gives scrolling to it alone, so the buttons stay in place while the tree moves.
  constexpr Text baum = "CO_StrukturbaumTolvare";
  constexpr Dialogteil teile[] = {{"CO_Verlassen", "CO_Strukturbaum", 0, 0, 3000, 40},
                                  {"BT_VerlassenOk", "CO_Verlassen", 0, 10, 75, 25, "OK",
                                   "der Viewer wird geschlossen, die Veraenderungen gespeichert", BUTTON_HELLBLAU},
                                  {"BT_VerlassenCancel", "CO_Verlassen", 85, 10, 75, 25, "Cancel",
                                   "der Viewer wird ohne Speicherung der Veraenderungen geschlossen", BUTTON_HELLBLAU},
                                  {baum, "CO_Strukturbaum", 10, 50, 3000, 2000}};
  teile_erzeugen(teile, "", viewer_sprache);
  kwContainer_Hintergrundfarbe_setzen("CO_Verlassen", 191, 205, 219);
  // teile_erzeugen() has centred the texts. They move to x = 25 here, which leaves room for the
  // pictures at x = 5.
  for (const auto& [knopf, bild] : {std::pair<Text, Text>("BT_VerlassenOk", "Ok"), {"BT_VerlassenCancel", "Abbrechen"}}) {
    kwButton_Textposition_setzen(knopf, 25, 18);
    kwButton_Pixmap_setzen(knopf, bild, 5, 7);
  }
  return baum;
}

}  // namespace

// Each element names its mother, so containers come before the tree and the tree before its
// branches. No members are added here; they follow through strukturbaum_anpasssen() or one by one.
void strukturbaum_erzeugen() {
  kwContainer_erzeugen("CO_Strukturbaum", "CO_Splitter");
  kwContainer_Abmessungen_setzen("CO_Strukturbaum", tolvare() ? 10 : 20, 0, 3000, 2000);
  kwContainer_Hintergrundfarbe_setzen("CO_Strukturbaum", 255, 255, 255);
  const Text baum = tolvare() ? verlassen_erzeugen() : "CO_Strukturbaum";
  kwContainer_Xscroll_setzen(baum);
  kwContainer_Yscroll_setzen(baum);
  kwContainer_Toechteranordnung_setzen(baum, 2, 10);
  kwTreeview_erzeugen("TV_Strukturbaum", baum);
  // Made ahead of the full pass, which then skips these three, so they end up in front of the
  // other branches.
  if (tolvare())
    for (const Text name : partnerfolge) ast_anlegen(*std::ranges::find(aeste, name, &Ast::name));
  for (const Ast& a : aeste) ast_anlegen(a);
  // The items marked NUR_PARTNER are below these two and show without a click.
  if (tolvare())
    for (const Text name : {"TI_Knoten", "TI_Elemente"}) kwTreeviewItem_Expandieren_setzen(name, 1);
  menue_erzeugen(menuezeilen);
  kwContainer_erzeugen("CO_Weiss", "CO_Splitter");  // the strip between the window's edge and the tree
  // Without a partner the tree begins at x = 20 and the strip fills 10 to 20. In a partner's
  // window the two offsets of 10 add up to the same 20, and the strip starts below the bar of
  // buttons.
  kwContainer_Abmessungen_setzen("CO_Weiss", 10, tolvare() ? 40 : 0, 10, 2000);
  kwContainer_Hintergrundfarbe_setzen("CO_Weiss", 255, 255, 255);
  kwRueckrufe.kwUserTreeviewItem_Mausevent = item_gedrueckt;
  kwRueckrufe.kwUserTreeviewItem_Checkevent = item_angekreuzt;
}

// A menu of members leads to the branch of their group; any other is looked up among the branches
// themselves. MI_Kontakt2 gives TI_Kontakt, then its mothers TI_Zwangsbedingungen and
// TI_Festigkeitsberechnung, and inserting at the front puts the outermost one first.
std::vector<std::string> baumweg(Text menue) {
  const auto g = std::ranges::find(gruppen, menue, &Gruppe::menue);
  auto a = g == std::end(gruppen) ? std::ranges::find(aeste, menue, &Ast::menue) : std::ranges::find(aeste, g->ast, &Ast::name);
  std::vector<std::string> weg;
  // An empty name would match rows that have no menu, such as the load cases, so it is ruled out
  // here. The climb ends at TV_Strukturbaum, which is no row of `aeste`.
  for (; !menue.empty() && a != std::end(aeste); a = std::ranges::find(aeste, a->mutter, &Ast::name))
    weg.emplace(weg.begin(), viewer_sprache(a->text));
  return weg;
}

// Commands outside of a dialog change the model by what they make or remove here. Load cases belong to the results, and come in
// thousands: whoever enters them arranges the tree once.
void baumeintrag_hinzufuegen(Baumgruppe gruppe, Text name) {
  mitglied_anlegen(gruppe, name);
  if (gruppe == BAUM_LASTFALL) return;
  kwTreeview_Update("TV_Strukturbaum");
  aenderung_merken();
}

void baumeintrag_loeschen(Baumgruppe gruppe, Text name) {
  kwElement_loeschen(itemname(gruppen[gruppe], name));
  if (gruppe != BAUM_LASTFALL) aenderung_merken();
}

// Both values show a box, so this is for groups that have one; a member of another group would
// gain a box by the call.
void baumeintrag_ankreuzen(Baumgruppe gruppe, Text name, bool an) {
  kwTreeviewItem_Checkbox_setzen(itemname(gruppen[gruppe], name), an ? CHECKBOX_MIT : CHECKBOX_OHNE);
}
bool baumeintrag_angekreuzt(Baumgruppe gruppe, Text name) {
  return kwTreeviewItem_Checkbox_lesen(itemname(gruppen[gruppe], name)) == CHECKBOX_MIT;
}

// baumeintrag_hinzufuegen() would leave out the picture of the type, so properties come this way.
// The property must be stored before, as its name and type are read by its number.
void strukturbaum_property(int property) {
  property_eintragen(property);
  kwTreeview_Update("TV_Strukturbaum");
  aenderung_merken();
}

// `anzahlen` holds the counts from before the new records came in: with 3 node sets then and 5
// now, sets 4 and 5 are added. Earlier records are not compared, so a change among them needs
// strukturbaum_erneuern().
void strukturbaum_anpasssen(int flag, const Datenanzahlen& anzahlen) {
  if (flag == 0) {
    // This empties the load cases as well; the branches themselves stay.
    for (const Gruppe& g : gruppen)
      if (gibt_ast(g.ast)) kwElementtoechter_loeschen(g.ast);
    return kwTreeview_Update("TV_Strukturbaum");
  }
  sets_eintragen(BAUM_KNOTENSET, speicher[KNOTENSETS], anzahlen.knotensets + 1);
  sets_eintragen(BAUM_ELEMENTSET, speicher[ELEMENTSETS], anzahlen.elementsets + 1);
  for (int m = anzahlen.materialien + 1; m <= material_anzahl(); ++m) mitglied_anlegen(BAUM_MATERIAL, materialname(m));
  for (int p = anzahlen.properties + 1; p <= property_anzahl(); ++p) property_eintragen(p);
  for (int r = anzahlen.randbedingungen + 1; r <= randbedingungen_anzahl(); ++r) randbedingung_eintragen(r);
  kwTreeview_Update("TV_Strukturbaum");
}

void strukturbaum_erneuern() {
  // The load cases are left out because the refill below adds none, and they would be lost.
  for (const Gruppe& g : std::span(gruppen).first(BAUM_LASTFALL))
    if (gibt_ast(g.ast)) kwElementtoechter_loeschen(g.ast);
  // Empty counts make the refill begin with the first record. The ticks of the sets come back from
  // their display words.
  strukturbaum_anpasssen(1, {});
}

}  // namespace korvex
