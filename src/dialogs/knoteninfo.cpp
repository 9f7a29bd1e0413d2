// What is known about picked nodes, a line for each; and the menu item that asks for the shown results.
//
//   journal   {15100 + kind, n, numbers shown, nodes}
//             {15104, n, numbers shown, node and outward normal, ...}
#include <algorithm>
#include <array>
#include <cmath>
#include <string>

#include "graphics/eintragsformen.h"
#include "mesh/aussennormalen.h"
#include "model/einstellungen.h"
#include "model/geometrie.h"
#include "model/knoten.h"
#include "results/ergebnisanzeige.h"
#include "results/hauptspannungen.h"
#include "results/infotexte.h"
#include "results/nahtrahmen.h"
#include "results/oberflaechennormalen.h"
#include "toolkit/auswahlliste.h"
#include "toolkit/button.h"
#include "toolkit/textfeld.h"
#include "viewer/befehle.h"
#include "viewer/dialog.h"
#include "viewer/partner.h"
#include "viewer/teile.h"

namespace korvex {

namespace {

// The keys of this dialog run from just above schluessel to letzte_art. flaechenkoordinaten must
// agree with number 4 in infoarten, as its entries are longer and are undone differently.
constexpr int schluessel = 15100, flaechenkoordinaten = 15104, letzte_art = 15109, elementinfo = 35500;
constexpr int alle_arten = 255;

constexpr Text art = "CX_Knoteninfo", zeilenbox = "TB_KnoteninfoTextbox", nummern = "CB_KnoteninfoAnzeige";

constexpr Dialogmodus modi[] = {
    {.schluessel = schluessel, .menue = "MI_KnotenInfoNummer", .titel = "Knoteninfo", .knotenmodi = alle_arten}};
constexpr Vorschau vorschauen[] = {{.key = schluessel, .bis = letzte_art, .farbe = INFO_GEWAEHLT, .form = knoteninfo_zeichnen}};
constexpr Dialogteil teile[] = {
    {"CO_KnoteninfoInfotyp", "", 0, 0, 215, 45},
    {"LB_KnoteninfoInfotyp", "CO_KnoteninfoInfotyp", 10, 0, 204, 20, "Infotyp:"},
    {art, "CO_KnoteninfoInfotyp", 10, 25, 204, 20, "Knotennummer"},
    {"CI_KnoteninfoNummer", art, 0, 0, 0, 0, "Knotennummer"},
    {"CI_KnoteninfoKoordinaten", art, 0, 0, 0, 0, "Koordinaten"},
    {"CI_KnoteninfoErgebnisse", art, 0, 0, 0, 0, "Ergebnisse"},
    {"CI_KnoteninfoOberflaechenkoordinaten", art, 0, 0, 0, 0, "Oberflaechenkoordinaten"},
    {"CI_KnoteninfoSpannungstensor", art, 0, 0, 0, 0, "Spannungstensor"},
    {"CI_KnoteninfoSchweisskoordinaten", art, 0, 0, 0, 0, "Schweisskoordinatensystem", "", 0, NUR_PARTNER},
    {"CO_KnoteninfoTextbox", "", 0, 0, 551, 120},
    {zeilenbox, "CO_KnoteninfoTextbox", 10, 0, 540, 120},
    {"CO_KnoteninfoAnzeige", "", 0, 0, 215, 20},
    {nummern, "CO_KnoteninfoAnzeige", 10, 0, 204, 20, "Nummern anzeigen",
     "die Nummern der ausgewaehlten Knoten werden in der Darstellungsflaeche angezeigt"},
    {"CO_Knoteninfo_Knotenauswahl", "", 0, 0, 215, 165},
};

// ---- The lines. Each function adds what the journal needs of a node behind it.

using Knotenliste = std::vector<int>;
using Zeilen = std::vector<std::string>;

// Gives one line for each node in the order of the list, the outer node number first; zeile
// therefore begins its text with a blank. The list is not changed, since the node itself is all
// that the journal needs here.
Zeilen je_knoten(const Knotenliste& knoten, std::string (*zeile)(int knoten)) {
  Zeilen zeilen;
  for (const int k : knoten) zeilen.push_back(std::to_string(knotennummer_lesen(k)) + zeile(k));
  return zeilen;
}

std::string koordinaten(int knoten) { return " xyz: " + zahlentext({knotenkoordinaten(knoten), 3}); }

std::string ergebnis(int knoten) {
  const std::string wert = knotenwerttext(knoten);
  return " " + (wert.empty() ? "no node results" : wert);
}

std::string achsentext(const double* achse) {
  constexpr double fast_nichts = 1e-4;
  std::array<float, 3> werte;
  // Rounding leftovers such as -3e-17 in an axis are shown as plain 0.
  std::transform(achse, achse + 3, werte.begin(),
                 [](double x) { return std::abs(x) < fast_nichts ? 0.f : static_cast<float>(x); });
  return zahlentext(werte);
}
std::string flaechenachsen(const float* normale) {
  // A zero normal marks a node without a surface direction; no axes can be built on it, so a text
  // stands in their place.
  if (std::all_of(normale, normale + 3, [](float x) { return x == 0; }))
    return " " + std::string(knoten_sprache("keine Oberflaechenkoordinaten"));
  double achsen[9];
  oberflaechenkoordinatensystem_bestimmen(normale, achsen);
  return " lx: " + achsentext(achsen) + " ly: " + achsentext(achsen + 3) + " lz: " + achsentext(achsen + 6);
}
// Replaces the list by four words for each node, the node and the bits of its normal as integers,
// so two nodes become eight words. A node without a normal gets its four words too; zuruecknehmen
// divides by four and needs that.
Zeilen flaechenrahmen(Knotenliste& eintrag) {
  // The normals are computed once for the whole model and then looked up by internal node number.
  const std::vector<Vektor> normalen = viewer_oberflaechennormalen_bestimmen();
  Zeilen zeilen;
  Knotenliste mit_normalen;
  for (const int k : eintrag) {
    float normale[3];
    ablegen(normalen[k], normale);
    mit_normalen.insert(mit_normalen.end(), {k, f2i(normale), f2i(normale + 1), f2i(normale + 2)});
    zeilen.push_back(std::to_string(knotennummer_lesen(k)) + flaechenachsen(normale));
  }
  // Assigned after the loop, which still runs over the old list.
  eintrag = mit_normalen;
  return zeilen;
}

Zeilen spannungstensoren(Knotenliste& knoten) {
  Zeilen texte = knotenspannungstexte(knoten);
  // The texts come in the order of the nodes, so the index joins the two. An empty text means that
  // the node has no stress, and still gets a line, or undo would remove too many.
  for (std::size_t i = 0; i < texte.size(); ++i)
    texte[i] = std::to_string(knotennummer_lesen(knoten[i])) + " " + (texte[i].empty() ? "no node stress" : texte[i]);
  return texte;
}

// The frame that the partner's weld results brought along.
std::string schweissrahmen(int knoten) {
  // Starting from zeros lets one test catch both cases: nothing was read, or the node has no
  // frame.
  float achsen[9] = {};
  if (Ergebnis_lesen() && Normalenausgabe_lesen()) normale_komprimieren(0, achsen, knotenprepostverformung(knoten));
  if (std::ranges::all_of(achsen, [](float x) { return x == 0; })) return " no weld coordinate system";
  std::string text;
  // 'x' + i runs through x, y, z, while 3 * i steps to the three numbers of that axis.
  for (int i = 0; i < 3; ++i)
    text += formatiert(" %c: %.2f %.2f %.2f", 'x' + i, achsen[3 * i], achsen[3 * i + 1], achsen[3 * i + 2]);
  return text;
}

// zeilen may rewrite the list it is given: it returns the lines for the text box and leaves in the
// list what the journal has to store.
struct Infoart {
  int nummer;  // behind the key of the dialog
  Text name;
  Zeilen (*zeilen)(Knotenliste& knoten);
};
// nummer is added to schluessel, so the numbers are part of the journal's format and have to stay
// as they are. name must equal the text of the item in the selection list.
constexpr Infoart infoarten[] = {
    {1, "Knotennummer", [](Knotenliste& k) { return je_knoten(k, [](int) { return std::string(); }); }},
    {2, "Koordinaten", [](Knotenliste& k) { return je_knoten(k, koordinaten); }},
    {3, "Ergebnisse", [](Knotenliste& k) { return je_knoten(k, ergebnis); }},
    {4, "Oberflaechenkoordinaten", flaechenrahmen},
    {5, "Spannungstensor", spannungstensoren},
    {7, "Schweisskoordinatensystem", [](Knotenliste& k) { return je_knoten(k, schweissrahmen); }},
};
// aufnehmen uses what it finds without a check. This makes sure at compile time that each item of
// the list has its entry in infoarten.
static_assert(std::ranges::all_of(teile, [](const Dialogteil& t) {
  return t.mutter != art || std::ranges::find(infoarten, t.text, &Infoart::name) != std::end(infoarten);
}));

// ---- Events

int aufnehmen() {
  // The box shows translated text, so the names are translated the same way before they are
  // compared.
  const auto gewaehlt =
      std::ranges::find_if(infoarten, [](const Infoart& a) { return text_lesen(art) == knoten_sprache(a.name); });
  Knotenliste eintrag = knoten_uebernehmen();
  if (eintrag.empty()) return 0;
  // Order matters: the lines are made first, as that may extend the list, and the flag for shown
  // numbers goes in front afterwards. Put in earlier, it would be taken for a node.
  kwTextbox_Zeilen_anfuegen(zeilenbox, gewaehlt->zeilen(eintrag));
  kwTextbox_Update(zeilenbox);
  eintrag.insert(eintrag.begin(), kwCheckbutton_Checkbox_lesen(nummern));
  journal_eintragen(schluessel + gewaehlt->nummer, eintrag);
  return 0;
}

int zuruecknehmen() {
  const int letzter = prepost_anzahl();
  // Undoes nothing unless the last journal entry is of this dialog, so a foreign entry and the
  // lines in the box stay.
  if (!letzter || prepostkey(letzter) <= schluessel || prepostkey(letzter) > letzte_art) return 0;
  // The count in the journal includes the flag, hence - 1. Three nodes with coordinates have the
  // count 4 and give 3 lines; with surface frames it is 13, and 12 / 4 is again 3.
  const int woerter = prepost_lesen(letzter)[1] - 1;
  eintrag_mit_zeilen_loeschen(zeilenbox, prepostkey(letzter) == flaechenkoordinaten ? woerter / 4 : woerter);
  return 0;
}

int auswerten(int ereignis) {
  switch (ereignis) {
    case AUSWAHL:
    case EINGABE: return aufnehmen();
    case RUECKGAENGIG: return zuruecknehmen();
    // Cancelling clears the lines but still returns -1, like an event that is not handled here.
    case ABBRUCH: kwTextbox_Zeilen_loeschen(zeilenbox, 1, textende); return -1;
    default: return -1;
  }
}

// The dialog that can tell the shown values, and asks for them.
void ergebniswerte_zeigen(int) {
  if (!Ergebnis_lesen()) return;
  // Results by element belong to the element dialog, all others to this one. The selection is set
  // before the dialog opens, in that dialog's own language, because aufnehmen compares translated
  // names.
  const bool elemente = elementweises_ergebnis(Ergebniskey_lesen());
  kwCombobox_Text_setzen(elemente ? "CX_Elementinfo" : art, (elemente ? element_sprache : knoten_sprache)("Ergebnisse"));
  dialog_oeffnen(elemente ? elementinfo : schluessel);
}
constexpr Befehl tabelle[] = {{"MI_Ergebniswerte", ergebniswerte_zeigen}};

}  // namespace

extern const std::span<const Befehl> befehle_ergebniswerte = tabelle;

extern const Dialog dialog_knoteninfo = {.name = "Knoteninfo",
                                         .auswerten = auswerten,
                                         .oeffnen = ohne_sets_oeffnen,
                                         .modi = modi,
                                         .teile = teile,
                                         .sprache = knoten_sprache,
                                         .vorschauen = vorschauen,
                                         .hilfe = "knoten/KnotenInfoNummer"};

}  // namespace korvex
