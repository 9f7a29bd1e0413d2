// Which node and element sets are drawn: the check boxes of the tree, and the menus of its groups.
#include "graphics/ansichtsbild.h"
#include "model/sets.h"
#include "toolkit/ansicht.h"
#include "toolkit/baum.h"
#include "viewer/befehle.h"
#include "viewer/strukturbaum.h"

namespace korvex {

namespace {

struct Setart {
  Speicherart art;
  Baumgruppe gruppe;
};
constexpr Setart knoten = {KNOTENSETS, BAUM_KNOTENSET}, elemente = {ELEMENTSETS, BAUM_ELEMENTSET};

int& darstellung(Speicherart art, int set) { return setmitglieder(speicher[art], set)[-1]; }

enum Auswahl { ALLE, KEINE, UMGEKEHRT };
void sets_zeigen(const Setart& sets, int auswahl) {
  for (int s = 1; s <= satz_anzahl(speicher[sets.art]); ++s) {
    int& wort = darstellung(sets.art, s);
    const bool sichtbar = auswahl == ALLE || (auswahl == UMGEKEHRT && !(wort & SET_SICHTBAR));
    wort = (wort & ~SET_SICHTBAR) | (sichtbar ? SET_SICHTBAR : 0);
    baumeintrag_ankreuzen(sets.gruppe, setname(speicher[sets.art], s), sichtbar);
  }
  kwTreeview_Update("TV_Strukturbaum");
  viewer_zeichnen(1);
}

// The user ticked the box of one set.
void set_zeigen(const Setart& sets) {
  const int set = setnummer_bestimmen(speicher[sets.art], menueobjekt());
  if (!set) return;
  int& wort = darstellung(sets.art, set);
  wort = (wort & ~SET_SICHTBAR) | (baumeintrag_angekreuzt(sets.gruppe, menueobjekt()) ? SET_SICHTBAR : 0);
  viewer_zeichnen(1);
}

constexpr Befehl tabelle[] = {
    {"TI_Kset_", [](int) { set_zeigen(knoten); }},
    {"TI_Eset_", [](int) { set_zeigen(elemente); }},
    {"MI_Knotenset1AlleMarkieren", [](int auswahl) { sets_zeigen(knoten, auswahl); }, ALLE},
    {"MI_Knotenset1KeinenMarkieren", [](int auswahl) { sets_zeigen(knoten, auswahl); }, KEINE},
    {"MI_Knotenset1MarkierungUmkehren", [](int auswahl) { sets_zeigen(knoten, auswahl); }, UMGEKEHRT},
    {"MI_Elementset1AlleMarkieren", [](int auswahl) { sets_zeigen(elemente, auswahl); }, ALLE},
    {"MI_Elementset1KeinenMarkieren", [](int auswahl) { sets_zeigen(elemente, auswahl); }, KEINE},
    {"MI_Elementset1MarkierungUmkehren", [](int auswahl) { sets_zeigen(elemente, auswahl); }, UMGEKEHRT},
};

}  // namespace

extern const std::span<const Befehl> befehle_sets = tabelle;

}  // namespace korvex
