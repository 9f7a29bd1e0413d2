// Two dialogs about the way elements face: shells are made consistent, turned over or shown with their normals, solids are
// aligned in layers by three nodes of a face.
//
//   journal   {32110, n, shells}  consistent      {32120, n, shells}  turned over
//             {32115, n, 0, shells}  shown; -32115: not any more
//             {32150, n, nodes}   until there are three. Then {32151, 2m, element, steps, ...}
#include <algorithm>

#include "editing/elementrichtung.h"
#include "graphics/eintragsformen.h"
#include "mesh/elementgebiet.h"
#include "mesh/knotenauswahl.h"
#include "model/einstellungen.h"
#include "model/element.h"
#include "model/geometrie.h"
#include "toolkit/dienste.h"
#include "toolkit/eingabe.h"
#include "toolkit/tastenfilter.h"
#include "viewer/dialog.h"

namespace korvex {

namespace {

enum { BENUTZUNG = 11 };
// AUSRICHTUNG is no mode. It is the key under which ausrichten() puts its result once three
// entries of AUSRICHTUNGSKNOTEN values are complete.
enum Schluessel { ANGLEICHEN = 32110, ANZEIGEN = 32115, UMKEHREN = 32120, AUSRICHTUNGSKNOTEN = 32150, AUSRICHTUNG = 32151 };

// Loops that delete entries stop on this. An entry without values counts as none.
bool letzter_eintrag(int schluessel) { return !gezeigter_eintrag(schluessel).empty(); }

// Skips the key and lets the count behind it set the length: {32120, 2, 7, 9} gives 7 and 9.
std::span<const int> eintragswerte(int i) { return zaehlinhalt(prepost_lesen(i) + 1); }

// ---- shells

constexpr Text modusbox = "CX_ElementorientierungAuswahl";

constexpr Dialogmodus modus(int schluessel, Text auswahl) {
  return {.schluessel = schluessel,
          .menue = "MI_ElementFlaechenorientierung",
          .auswahl = auswahl,
          .titel = "Flaechenorientierung",
          .speichern = "Aenderung speichern",
          .elementmodi = 511,
          .elementfilter = 0x3};
}
constexpr Dialogmodus schalenmodi[] = {modus(ANGLEICHEN, "Orientierung angleichen"), modus(UMKEHREN, "Orientierung drehen"),
                                       modus(ANZEIGEN, "Orientierung anzeigen")};
// There is no row for -ANZEIGEN, so an entry whose key was negated has no preview here.
constexpr Vorschau schalenvorschauen[] = {{.key = ANGLEICHEN, .liste = elemente_zeigen, .bildfarbe = INFO_GEWAEHLT},
                                          {.key = ANZEIGEN, .form = elementachsen_zeichnen},
                                          {.key = UMKEHREN, .liste = elemente_zeigen, .bildfarbe = INFO_GEWAEHLT}};
constexpr Dialogteil schalenteile[] = {
    {"CO_ElementorientierungAuswahl", "", 0, 0, 215, 30},
    {modusbox, "CO_ElementorientierungAuswahl", 10, 5, 204, 20, "Orientierung angleichen"},
    {"CI_ElementorientierungAngleichen", modusbox, 0, 0, 0, 0, "Orientierung angleichen"},
    {"CI_ElementorientierungDrehen", modusbox, 0, 0, 0, 0, "Orientierung drehen"},
    {"CI_ElementorientierungAnzeigen", modusbox, 0, 0, 0, 0, "Orientierung anzeigen"},
    {"CO_Elementorientierung_OkAbbrechen", "", 0, 0, 215, 40},
    {"CO_Elementorientierung_Elementauswahl", "", 0, 0, 215, 210},
};
// Changing the mode raises BENUTZUNG, which is what takes shown normals away.
constexpr Steuerung schalensteuerungen[] = {{modusbox, BENUTZUNG}};

// Whoever goes on to change something has seen enough.
int normalen_ausblenden() {
  // Entries count from 1. Turning the sign of the key leaves the entry where it is, so no index
  // shifts during the loop. In the showing mode itself nothing changes.
  for (int i = 1; i <= prepost_anzahl(); ++i)
    if (key_lesen() != ANZEIGEN && prepostkey(i) == ANZEIGEN) prepost_lesen(i)[0] = -ANZEIGEN;
  return 0;
}

int schalen_waehlen() {
  std::vector<int> eintrag = elemente_uebernehmen();
  // An empty selection leaves no entry behind.
  if (eintrag.empty()) return 0;
  // The 0 counts as a value: shells 7 and 9 become {32115, 3, 0, 7, 9}.
  if (key_lesen() == ANZEIGEN) eintrag.insert(eintrag.begin(), 0);  // no single layer: the three axes
  journal_eintragen(key_lesen(), eintrag);
  return 0;
}

// Those that face the other way than most of their sheet.
std::vector<int> verkehrte_schalen(std::span<const int> schalen) {
  // The marks carry the question and the answer. GEWAEHLT says which shells take part, and
  // UMDREHEN is read back from the same word afterwards.
  for (const int e : schalen) element_markieren(e, GEWAEHLT);
  flaechenorientierung_anpassen_elemente_markieren();
  std::vector<int> verkehrte;
  std::ranges::copy_if(schalen, std::back_inserter(verkehrte), [](int e) { return element_markieren(e, 0) & UMDREHEN; });
  // Only after the copying, which still reads the marks. Left standing, they would mix into the
  // next entry, for schalen_aendern calls this once for each one.
  marken_loeschen(speicher[ELEMENTE]);
  return verkehrte;
}

// Whose pressure was right as it was has to hear that it turned.
int schalen_aendern() {
  int angeglichene = 0;
  // Entries are carried out in the order of the journal. Which shells face the wrong way is found
  // only when an entry's turn comes, so turns made by earlier entries are taken into account.
  // Entries that merely show normals are passed over.
  for (int i = 1; i <= prepost_anzahl(); ++i) {
    if (prepostkey(i) == UMKEHREN) schalen_umdrehen(eintragswerte(i));
    if (prepostkey(i) != ANGLEICHEN) continue;
    const std::vector<int> verkehrte = verkehrte_schalen(eintragswerte(i));
    schalen_umdrehen(verkehrte);
    // Counts what was really turned: ten shells with three wrong ones add 3. Shells turned by
    // UMKEHREN aren't counted, as the user named each of them.
    angeglichene += static_cast<int>(verkehrte.size());
  }
  if (angeglichene)
    kwNachricht(1, formatiert(element_sprache("%i Schalen sind gewendet, mit ihrem Druck und ihren Schichten"), angeglichene));
  return 1;
}

int schalen_auswerten(int ereignis) {
  switch (ereignis) {
    case AUSWAHL:
    case EINGABE: return schalen_waehlen();
    case BENUTZUNG: return normalen_ausblenden();
    case OK: return schalen_aendern();
    // Entries with hidden normals at the end go first. Otherwise Undo would use itself up on one
    // of them and nothing would seem to happen.
    case RUECKGAENGIG:
      while (letzter_eintrag(-ANZEIGEN)) letzter_preposteintrag_loeschen();  // nobody sees them
      // Still -1, because the step the user wants back has not been taken yet.
      return -1;
    default: return -1;
  }
}

// ---- solids

constexpr Text ausrichtungsknoten = "EY_ElementausrichtungKnoten";

// Nodes are picked here, not elements, so AUSWAHL is answered with knoten_uebernehmen().
constexpr Dialogmodus volumenmodi[] = {{.schluessel = AUSRICHTUNGSKNOTEN,
                                        .menue = "MI_ElementVolumenausrichtung",
                                        .titel = "Ausrichtung Volumenelemente",
                                        .speichern = "Aenderung speichern",
                                        .knotenmodi = 1}};
// The values of AUSRICHTUNG are pairs of element and steps. A step of 2 lists the elements and
// leaves the steps out.
constexpr Vorschau volumenvorschauen[] = {{.key = AUSRICHTUNGSKNOTEN, .liste = knoten_zeigen},
                                          {.key = AUSRICHTUNG, .liste = elemente_zeigen, .schritt = 2}};
constexpr Dialogteil volumenteile[] = {
    {"CO_ElementausrichtungKnoten", "", 0, 0, 215, 50},
    {"LB_ElementausrichtungKnoten", "CO_ElementausrichtungKnoten", 10, 0, 204, 20, "drei Ausrichtungsknoten:"},
    {ausrichtungsknoten, "CO_ElementausrichtungKnoten", 90, 25, 124, 20, "", "", EINGABE_DREI_NUMMERN},
    {"CO_Elementausrichtung_OkAbbrechen", "", 0, 0, 215, 40},
    {"CO_Elementausrichtung_NurUndo", "", 0, 0, 215, 50},
};
constexpr Steuerung volumensteuerungen[] = {{ausrichtungsknoten, EINGABE, true}};

// Also the answer to a node number that doesn't exist.
constexpr Text kein_element = "es kann kein Element gefunden werden, das mit den Ausrichtungsknoten orientiert werden kann";

// With the third node the elements are looked for. A third one that fits none is dropped, the others stay.
int ausrichten() {
  // Collects the nodes of all entries under this key, so clicked and typed ones add up: one click
  // and two typed numbers make three.
  const std::vector<int> knoten = journal_lesen(AUSRICHTUNGSKNOTEN);
  // Not a failure, the dialog waits for more nodes.
  if (knoten.size() < 3) return 0;
  // With more than three nodes the first three count.
  const std::vector<int> paare = ausrichtung_bestimmen(std::span(knoten).first<3>());
  if (paare.empty()) {
    // The last entry is one node after a click, but all the typed ones after an input.
    letzter_preposteintrag_loeschen();
    return ablehnen(kein_element);
  }
  while (letzter_eintrag(AUSRICHTUNGSKNOTEN)) letzter_preposteintrag_loeschen();
  // Comes after the node entries are gone, so the next selection starts again from zero nodes and
  // one Undo takes the whole alignment back.
  journal_eintragen(AUSRICHTUNG, paare);
  return 0;
}

int knoten_anklicken() {
  // One entry for each node, so that ausrichten() can drop the last one alone.
  for (const int k : knoten_uebernehmen()) journal_eintragen(AUSRICHTUNGSKNOTEN, {&k, 1});
  return ausrichten();
}

int knoten_lesen() {
  int nummern[3] = {};
  const int anzahl = nummern_lesen(ausrichtungsknoten, nummern);
  // The field is emptied whatever comes of the numbers, which are already in nummern.
  kwEntry_Text_setzen(ausrichtungsknoten, "");
  kwEntry_Update(ausrichtungsknoten);
  std::vector<int> knoten;
  for (int i = 0; i < anzahl; ++i) knoten.push_back(interne_knotennummer_bestimmen(nummern[i]));
  // A negative count is a failed reading; the loop above has then not run. 0 stands for an unknown
  // number. One such number refuses the whole input, and nothing is entered.
  if (anzahl < 0 || std::ranges::count(knoten, 0)) return ablehnen(kein_element);
  // One, two or three numbers go into a single entry. With fewer than three, ausrichten() waits
  // for the rest.
  journal_eintragen(AUSRICHTUNGSKNOTEN, knoten);
  return ausrichten();
}

// Nodes that still wait for a third one have another key and are passed over without a message.
int volumen_aendern() {
  for (int i = 1; i <= prepost_anzahl(); ++i)
    if (prepostkey(i) == AUSRICHTUNG) elemente_ausrichten(eintragswerte(i));
  return 1;
}

int volumen_auswerten(int ereignis) {
  switch (ereignis) {
    case AUSWAHL: return knoten_anklicken();
    case EINGABE: return knoten_lesen();
    case OK: return volumen_aendern();
    // An alignment is taken back here as a whole. Single nodes are left to the general handling by
    // -1.
    case RUECKGAENGIG: return letzter_eintrag(AUSRICHTUNG) ? (letzter_preposteintrag_loeschen(), 0) : -1;
    default: return -1;
  }
}

}  // namespace

extern const Dialog dialog_elementorientierung = {.name = "Elementorientierung",
                                                  .auswerten = schalen_auswerten,
                                                  .modi = schalenmodi,
                                                  .teile = schalenteile,
                                                  .steuerungen = schalensteuerungen,
                                                  .modusbox = modusbox,
                                                  .merkmale = ERGEBNIS_AUS,
                                                  .vorschauen = schalenvorschauen,
                                                  .hilfe = "elemente/ElementeModifizierenFlaechenorientierung"};
extern const Dialog dialog_elementausrichtung = {.name = "Elementausrichtung",
                                                 .auswerten = volumen_auswerten,
                                                 .modi = volumenmodi,
                                                 .teile = volumenteile,
                                                 .steuerungen = volumensteuerungen,
                                                 .merkmale = ERGEBNIS_AUS,
                                                 .vorschauen = volumenvorschauen,
                                                 .hilfe = "onlinehilfeKORVEX#ElementeModifizierenAusrichten"};

}  // namespace korvex
