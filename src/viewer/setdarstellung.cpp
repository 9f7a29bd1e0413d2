// What the tree does with node and element sets: the check boxes that draw them, and their menus.
#include <algorithm>
#include <string>

#include "graphics/ansichtsbild.h"
#include "model/anforderung.h"
#include "model/randbedingung.h"
#include "model/sets.h"
#include "model/verweise.h"
#include "toolkit/ansicht.h"
#include "toolkit/baum.h"
#include "toolkit/dienste.h"
#include "viewer/befehle.h"
#include "viewer/partner.h"
#include "viewer/strukturbaum.h"

namespace korvex {

namespace {

struct Setart {
  Speicherart art;
  Baumgruppe gruppe;
  void (*gebrauchte_markieren)(int flag);
  void (*markierte_loeschen)(int flag);
};
constexpr Setart knoten = {KNOTENSETS, BAUM_KNOTENSET, loeschbare_knotenset_markieren, markierte_knotenset_loeschen};
constexpr Setart elemente = {ELEMENTSETS, BAUM_ELEMENTSET, loeschbare_elementset_markieren, markierte_elementset_loeschen};

// What is turned round is what the user has ticked: in a partner's window that is not what is shown.
enum Auswahl { ALLE, KEINE, UMGEKEHRT };
void sets_zeigen(const Setart& sets, int auswahl) {
  for (int s = 1; s <= satz_anzahl(speicher[sets.art]); ++s) {
    int& wort = setdarstellung(speicher[sets.art], s);
    const bool sichtbar =
        auswahl == ALLE || (auswahl == UMGEKEHRT && !baumeintrag_angekreuzt(sets.gruppe, setname(speicher[sets.art], s)));
    wort = (wort & ~SET_SICHTBAR) | (sichtbar ? SET_SICHTBAR : 0);
    baumeintrag_ankreuzen(sets.gruppe, setname(speicher[sets.art], s), sichtbar);
  }
  kwTreeview_Update("TV_Strukturbaum");
  viewer_zeichnen(1);
}

// The user ticked the box of one set.
void set_zeigen(const Setart& sets) {
  if (tolvare()) return;  // there a tick is a choice, and a click shows the set
  const int set = setnummer_bestimmen(speicher[sets.art], menueobjekt());
  if (!set) return;
  int& wort = setdarstellung(speicher[sets.art], set);
  wort = (wort & ~SET_SICHTBAR) | (baumeintrag_angekreuzt(sets.gruppe, menueobjekt()) ? SET_SICHTBAR : 0);
  viewer_zeichnen(1);
}

bool in_gebrauch(const Setart& sets, int set) {
  sets.gebrauchte_markieren(1);
  const bool gebraucht = satz_markieren(speicher[sets.art], set, 0);
  sets.gebrauchte_markieren(0);
  return gebraucht;
}

bool in_kontakt(int knotenset) {
  return ersten_suchen(randbedingungen_anzahl(), [&](int i) {
    const int* b = randbedingungen_lesen(i);
    return randbedingungsart(b[RW_TYP]).ziel == ZIEL_KNOTENSETS && (b[RW_ZIEL] == knotenset || b[RW_ZIEL + 1] == knotenset);
  });
}

// The store keeps what a condition names, so the tree has to keep it too. Outputs of the set go with it.
void set_loeschen(const Setart& sets) {
  const std::string name = menueobjekt();
  const int set = setnummer_bestimmen(speicher[sets.art], name);
  if (!set) return;
  const bool kontakt = sets.art == KNOTENSETS && in_kontakt(set);
  if (kontakt || in_gebrauch(sets, set)) {
    kwNachricht(1, knoten_sprache(kontakt ? "der Knotenset ist Teil einer Kontaktdefinition und kann nicht geloescht werden"
                                          : "der Set wird noch verwendet und kann nicht geloescht werden"));
    return;
  }
  const bool sichtbar = setdarstellung(speicher[sets.art], set) & SET_SICHTBAR;
  const int anforderungen = berechnungen_anzahl();
  satz_markieren(speicher[sets.art], set, GEWAEHLT);
  sets.markierte_loeschen(0);
  baumeintrag_loeschen(sets.gruppe, name);
  kwTreeview_Update("TV_Strukturbaum");
  if (sichtbar) viewer_zeichnen(1);
  if (const int geloeschte = anforderungen - berechnungen_anzahl())
    kwNachricht(1, formatiert(knoten_sprache("%i Ausgabeanforderungen des Sets wurden mit geloescht"), geloeschte));
}

constexpr Befehl tabelle[] = {
    {"TI_Kset_", [](int) { set_zeigen(knoten); }},
    {"TI_Eset_", [](int) { set_zeigen(elemente); }},
    {"MI_Knotenset1AlleMarkieren", [](int auswahl) { sets_zeigen(knoten, auswahl); }, ALLE},
    {"MI_Knotenset1KeinenMarkieren", [](int auswahl) { sets_zeigen(knoten, auswahl); }, KEINE},
    {"MI_Knotenset1MarkierungUmkehren", [](int auswahl) { sets_zeigen(knoten, auswahl); }, UMGEKEHRT},
    {"MI_Knotenset2Loeschen", [](int) { set_loeschen(knoten); }},
    {"MI_Elementset1AlleMarkieren", [](int auswahl) { sets_zeigen(elemente, auswahl); }, ALLE},
    {"MI_Elementset1KeinenMarkieren", [](int auswahl) { sets_zeigen(elemente, auswahl); }, KEINE},
    {"MI_Elementset1MarkierungUmkehren", [](int auswahl) { sets_zeigen(elemente, auswahl); }, UMGEKEHRT},
    {"MI_Elementset2Loeschen", [](int) { set_loeschen(elemente); }},
};

}  // namespace

extern const std::span<const Befehl> befehle_sets = tabelle;

}  // namespace korvex
