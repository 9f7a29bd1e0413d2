// How the displacements or stresses of one node go over the load cases: a table, and curves in the 3D area.
//
//   journal   {70101, 1, node}         marks the node
//             {70105, ...}             the curves, see graphics/kurven.h
#include <algorithm>
#include <array>
#include <cmath>
#include <string>

#include "formats/bof_datei.h"
#include "formats/ergebnisverzeichnis.h"
#include "formats/lastfaelle.h"
#include "graphics/ansichtsbild.h"
#include "graphics/eintrag.h"
#include "graphics/kurven.h"
#include "mesh/knotenauswahl.h"
#include "model/anforderung.h"
#include "model/einstellungen.h"
#include "model/element.h"
#include "model/geometrie.h"
#include "model/knoten.h"
#include "model/text.h"
#include "results/hauptspannungen.h"
#include "toolkit/button.h"
#include "toolkit/container.h"
#include "toolkit/eingabe.h"
#include "toolkit/label.h"
#include "toolkit/tastenfilter.h"
#include "toolkit/textfeld.h"
#include "toolkit/zeichnen.h"
#include "viewer/dialog.h"

namespace korvex {

namespace {

// kurven_zeigen writes the two entries as a pair, the node first and the curves on top of it.
// kurven_loeschen relies on that order.
constexpr int schluessel = 70101, kurven = 70105;
// Event numbers of this dialog, given to the controls in steuerungen and told apart in auswerten.
// They share the switch with the general events, so they must differ from those.
enum { ART = 11, KURVEN = 13 };

constexpr Text typ = "CO_TypErgebnisverlauf", verschiebung = "CO_Verschiebungsverlauf", spannung = "CO_Spannungsverlauf",
               tabelle = "CO_ErgebnisverlaufTabelle", nummerncontainer = "CO_KnotenergebnisverlaufNummer",
               nummer = "EY_KnotenergebnisverlaufNummer", werte = "TB_ErgebnisverlaufTabelle",
               abschnitte = "EY_ErgebnisverlaufyAbschnitt", xlog = "CB_Ergebnisverlaufxlog", ylog = "CB_Ergebnisverlaufylog",
               spektraldichte = "CB_SpannungsverlaufSpektraldichte", mit_spannungen = "RB_Spannungsverlauf";

constexpr Dialogmodus modi[] = {
    {.schluessel = schluessel, .menue = "MI_Knotenergebnisverlauf", .titel = "Ergebnisverlauf eines Knoten", .knotenmodi = 1}};

// Index 0 is the key and index 1 the count, so the nodes begin at 2: of {70101, 1, node} just the
// last word is named.
void benannte_knoten(const Eintrag& e) {
  for (int i = 2; i < e.ende(); ++i) viewer_info_knoten(e[i], 1);
}

constexpr Vorschau vorschauen[] = {{.key = schluessel, .farbe = INFO_GEWAEHLT, .form = benannte_knoten},
                                   {.key = kurven, .nummer = viewer_info_funktionsverlaeufe}};
// The sizes here are those that anordnen sets for displacements: the four boxes take 25 to 125,
// the second radio button follows at 125, and the frame ends at 150. The stress boxes start
// hidden. Change a height here and the numbers in anordnen have to follow.
constexpr Dialogteil teile[] = {
    {typ, "", 0, 0, 215, 150},
    {"RB_Verschiebungsverlauf", typ, 10, 0, 204, 20, "Verschiebungen",
     "der zeitliche Verschiebungsverlauf eines Knotens wird grafisch dargestellt", 0, ANGEKREUZT},
    {mit_spannungen, typ, 10, 125, 204, 20, "Knotenspannungen",
     "der zeitliche Spannungsverlauf eines Knotens wird grafisch dargestellt"},
    {verschiebung, typ, 0, 25, 215, 100},
    {"CB_XVerschiebungsverlauf", verschiebung, 30, 0, 184, 20, "x-Richtung",
     "der zeitliche Verlauf der Verschiebungen in x-Richtung wird angezeigt"},
    {"CB_YVerschiebungsverlauf", verschiebung, 30, 25, 184, 20, "y-Richtung",
     "der zeitliche Verlauf der Verschiebungen in y-Richtung wird angezeigt"},
    {"CB_ZVerschiebungsverlauf", verschiebung, 30, 50, 184, 20, "z-Richtung",
     "der zeitliche Verlauf der Verschiebungen in z-Richtung wird angezeigt"},
    {"CB_BetragVerschiebungsverlauf", verschiebung, 30, 75, 184, 20, "Betrag",
     "der zeitliche Verlauf des Gesamtbetrags der Verschiebungen wird angezeigt", 0, ANGEKREUZT},
    {spannung, typ, 0, 50, 215, 295, "", "", 0, VERBORGEN},
    {"CB_SigmaXVerlauf", spannung, 30, 0, 184, 20, "sigma x",
     "der zeitliche Verlauf der Normalspannung in x-Richtung wird angezeigt"},
    {"CB_SigmaYVerlauf", spannung, 30, 25, 184, 20, "sigma y",
     "der zeitliche Verlauf der Normalspannung in y-Richtung wird angezeigt"},
    {"CB_SigmaZVerlauf", spannung, 30, 50, 184, 20, "sigma z",
     "der zeitliche Verlauf der Normalspannung in z-Richtung wird angezeigt"},
    {"CB_TauXYVerlauf", spannung, 30, 75, 184, 20, "tau xy", "der zeitliche Verlauf der Schubspannung tau xy wird angezeigt"},
    {"CB_TauXZVerlauf", spannung, 30, 100, 184, 20, "tau xz", "der zeitliche Verlauf der Schubspannung tau xz wird angezeigt"},
    {"CB_TauYZVerlauf", spannung, 30, 125, 184, 20, "tau yz", "der zeitliche Verlauf der Schubspannung tau yz wird angezeigt"},
    {"CB_MisesVerlauf", spannung, 30, 150, 184, 20, "Misesspannung",
     "der zeitliche Verlauf der Mises-Vergleichsspannung wird angezeigt", 0, ANGEKREUZT},
    {"CB_Sigma1Verlauf", spannung, 30, 175, 184, 20, "erste Hauptspannung",
     "der zeitliche Verlauf der ersten Hauptspannung wird angezeigt"},
    {"CB_Sigma2Verlauf", spannung, 30, 200, 184, 20, "zweite Hauptspannung",
     "der zeitliche Verlauf der zweiten Hauptspannung wird angezeigt"},
    {"CB_Sigma3Verlauf", spannung, 30, 225, 184, 20, "dritte Hauptspannung",
     "der zeitliche Verlauf der dritten Hauptspannung wird angezeigt"},
    {spektraldichte, spannung, 30, 270, 184, 20, "Spektraldichte",
     "zuerst werden die Wurzeln der Ausgangsgroessen gebildet, die daraus folgenden Mises-Vergleichspannung und "
     "Hauptspannungen werden quadriert, damit verhindert man negative Spektraldichten"},
    {tabelle, "", 0, 0, 215, 190},
    {"LB_ErgebnisverlaufTabelle", tabelle, 10, 0, 204, 20, "Zeit- und Verschiebungswerte:"},
    {werte, tabelle, 10, 25, 204, 80, "",
     "die Ausgangswerte Verschiebungen bzw. Spannungsmatrix werden tabellarisch im Textfeld gestellt"},
    {xlog, tabelle, 10, 115, 75, 20, "log(x)", "die x-Achse wird logarithmisch dargestellt"},
    {ylog, tabelle, 90, 115, 75, 20, "log(y)", "die y-Achse wird logarithmisch dargestellt"},
    {"LB_ErgebnisverlaufyAbschnitt", tabelle, 10, 140, 204, 20, "y-Abschnitte:"},
    {abschnitte, tabelle, 90, 165, 124, 20, "5", "die y-Achse wird in die angegebene Anzahl von Intervallen zerteilt",
     EINGABE_NUMMER},
    {nummerncontainer, "", 0, 0, 215, 50},
    {"LB_KnotenergebnisverlaufNummer", nummerncontainer, 10, 0, 204, 20, "ein Knoten:"},
    {nummer, nummerncontainer, 90, 25, 124, 20, "", "fuer den ausgewaehlten Knoten werden die Ergebnisverlaeufe dargestellt",
     EINGABE_NUMMER},
    {"CO_Knotenergebnisverlauf_NurUndo", "", 0, 0, 215, 50},
};

// ---- The rows of the table

// What a row holds: three displacements, a stress tensor, or sigma x, sigma y, tau xy of the lower and the upper face.
enum Zeilenart { VERSCHIEBUNGSWERTE, TENSOR, ZWEI_SEITEN };
// What the places in werte mean depends on zeilenart. A tensor is stored as x, y, z, xy, xz, yz;
// with two faces, places 0 to 2 are the lower face and 3 to 5 the upper one; of displacements the
// first three count.
struct Zeile {
  float zeit;
  std::array<float, 6> werte;
};
// zeilen_lesen sets the rows and zeilenart together, and the table and the curves read both. One
// kind holds for all rows, so whoever refills the one must set the other.
std::vector<Zeile> zeilen;
Zeilenart zeilenart = VERSCHIEBUNGSWERTE;
// This is the internal number; zeile_lesen translates it to the outer one for the results file,
// and eingeben translates the other way.
int knoten = 0;  // whose history is shown, 0 = none

// The row of the node in the first of these blocks that has one.
bool zeile_lesen(const std::vector<int>& saetze, std::span<float> ziel) {
  // any_of stops at the first block that holds the node, so the order of saetze decides whose
  // values end up in ziel. An empty list gives false, which the callers take as no row.
  const std::string pfad = ergebnispfad();
  return std::ranges::any_of(
      saetze, [&](int satz) { return knotenergebnisse_lesen(knotennummer_lesen(knoten), ergebnisanfang(satz), pfad, ziel); });
}

// Of a shell its two faces, where the file has them; a laminate's upper one is its last. A case without the values that are
// asked for has no row.
void zeilen_lesen(bool spannungen) {
  // The kind of row is settled once for all load cases before the first is read, because the table
  // and the curves need the same columns throughout.
  zeilen.clear();
  const int faelle = static_cast<int>(lastfaelle().size());
  const auto saetze = [=](int fall) { return ergebnissaetze(fall, spannungen ? EB_KNOTENSPANNUNG : EB_VERSCHIEBUNG); };
  // Looks at the last block alone: a layer above 1 there means that the case has more than one
  // face. This relies on the blocks standing in order of their layers.
  const auto hat_flaechen = [&](int fall) {
    const std::vector<int> alle = saetze(fall);
    return !alle.empty() && ergebnisschicht(alle.back()) > 1;
  };
  // These are bits of the node type. A node of shells alone gives 1 after the mask and may get two
  // faces; a node shared with solids gives 3, fails the comparison and is shown with one full
  // tensor.
  constexpr int schalen = 1, solids = 2;  // whose tensor holds where both meet
  const bool schale = spannungen && (knotentyp_bestimmen(knoten) & (schalen | solids)) == schalen;
  zeilenart = !spannungen ? VERSCHIEBUNGSWERTE : schale && ersten_suchen(faelle, hat_flaechen) ? ZWEI_SEITEN : TENSOR;
  for (int i = 1; i <= faelle; ++i) {
    std::vector<int> alle = saetze(i);
    Zeile z = {lastfaelle()[i - 1].zeit, {}};
    // A skipped case leaves no gap in zeilen, so a row's index is not the number of its load case.
    // That is why the time is stored in the row.
    if (!zeile_lesen(alle, z.werte)) continue;
    if (zeilenart == ZWEI_SEITEN) {
      // Without the blocks of layer 1 and in reverse order, the search meets the highest layer
      // first: layers 1, 2, 5 are tried as 5, 2. If layer 1 stayed in, a node found there alone
      // would get its lower face as the upper one too. With nothing left to search, the case is
      // dropped.
      std::erase_if(alle, [](int satz) { return ergebnisschicht(satz) == 1; });
      std::ranges::reverse(alle);
      float oben[6];
      if (!zeile_lesen(alle, oben)) continue;
      // Takes sigma x, sigma y and tau xy, places 0, 1 and 3, out of each tensor. Lower {10, 20,
      // 0, 5, 0, 0} and upper {-10, -20, 0, -5, 0, 0} become {10, 20, 5, -10, -20, -5}; seite
      // undoes this.
      z.werte = {z.werte[0], z.werte[1], z.werte[3], oben[0], oben[1], oben[3]};
    }
    zeilen.push_back(z);
  }
}

// The time and the values stand side by side in the width of the box. Who copies them wants to tell 1.005 from 1.006.
constexpr int zeitbreite = 51, spaltenbreite = 74, ziffern = 6;

// Three columns need 51 + 3 * 74 + 20 = 293, six need 515. anordnen sizes the box with this, while
// tabelle_fuellen pads with the same constants, so the columns fit.
int tabellenbreite(int spalten) {
  constexpr int raender = 20;  // and an arrow where there are more rows
  return zeitbreite + spalten * spaltenbreite + raender;
}

// The box is rebuilt from zeilen from the first line on, so calling this with no rows empties it;
// vergessen uses that.
void tabelle_fuellen() {
  kwTextbox_Zeilen_loeschen(werte, 1, textende);
  for (const Zeile& z : zeilen) {
    std::string text = kurze_zahl(z.zeit, ziffern);
    for (int i = 0; i < (zeilenart == VERSCHIEBUNGSWERTE ? 3 : 6); ++i) {
      // Pads with blanks until the text reaches the start of the column, at 51, 125, 199 and so
      // on. The loop body runs at least once, so a number that is too wide for its column still
      // keeps a blank before the next one.
      do text += ' ';
      while (kwTextbreite(text) < zeitbreite + i * spaltenbreite);
      text += kurze_zahl(z.werte[i], ziffern);
    }
    kwTextbox_Zeile_einfuegen(werte, textende, text);
  }
  kwTextbox_Update(werte);
}

// ---- Curves

using Tensor = std::array<float, 6>;

// The roots of spectral densities are stresses; what is computed from them is squared again.
template <class Funktion>
float aus_dichten(Tensor t, bool dichte, Funktion f) {
  // The tensor comes by value, so taking roots leaves the row as it is. A density of 4 for sigma x
  // alone becomes the stress 2, its Mises stress is 2, and 4 is returned.
  if (!dichte) return f(t);
  // A negative density counts as 0; its root would be NaN and spoil the whole result.
  for (float& wert : t) wert = std::sqrt(std::max(wert, 0.f));
  const float ergebnis = f(t);
  return ergebnis * ergebnis;
}

float mises(const Tensor& t) { return lstdatei_misesspannung_bestimmen(t.data()); }
float hauptspannung(Tensor t, int i) {
  // The principal stresses are written over the tensor, hence the parameter by value. i is 0, 1 or
  // 2.
  hauptspannungen_bestimmen(3, t.data());
  return t[i];
}
// Mohr's circle in the plane: sigma x 50, sigma y -10 and tau xy 40 give the centre 20 and the
// radius hypot(30, 40) = 50, so 70 for i = 0 and -30 otherwise. The shear is read from place 3,
// where seite puts it.
float ebene_hauptspannung(const Tensor& t, int i) {
  const float mitte = (t[0] + t[1]) / 2, radius = std::hypot((t[0] - t[1]) / 2, t[3]);
  return i == 0 ? mitte + radius : mitte - radius;
}

// These numbers are also places in spannungsboxen: 0 to 5 are the tensor components in their
// stored order, and the computed quantities follow from 6.
enum Groesse { MISES = 6, HAUPT1, HAUPT2, HAUPT3 };  // before them the components
// A component is returned as stored, also for spectral densities, since it is one already; roots
// matter where several components are combined.
float spannungswert(const Tensor& t, int groesse, bool eben, bool dichte) {
  if (groesse < MISES) return t[groesse];
  if (groesse == MISES) return aus_dichten(t, dichte, mises);
  if (eben) return ebene_hauptspannung(t, groesse - HAUPT1);
  return aus_dichten(t, dichte, [groesse](const Tensor& wurzeln) { return hauptspannung(wurzeln, groesse - HAUPT1); });
}

// Rebuilds a full tensor from the three values of a face, with zeros for what leads out of the
// plane, so that the functions above find their usual places. The upper face of {10, 20, 5, -10,
// -20, -5} becomes {-10, -20, 0, -5, 0, 0}.
Tensor seite(const Zeile& z, bool oben) {
  const std::size_t i = oben ? 3 : 0;
  return {z.werte[i], z.werte[i + 1], 0, z.werte[i + 2], 0, 0};
}

struct Groessenbox {
  Text box, titel;
  bool je_seite = false;  // a shell has one curve for each face; of what it has not, none
};
// The place in the list is the quantity: 0 to 2 are read from the row, and 3, the magnitude, is
// computed in kurve_bilden.
constexpr Groessenbox verschiebungsboxen[] = {{"CB_XVerschiebungsverlauf", "Verschiebung in x-Richtung"},
                                              {"CB_YVerschiebungsverlauf", "Verschiebung in y-Richtung"},
                                              {"CB_ZVerschiebungsverlauf", "Verschiebung in z-Richtung"},
                                              {"CB_BetragVerschiebungsverlauf", "Verschiebungsbetrag"}};
// The order must match the tensor components followed by Groesse, because kurven_bilden passes the
// index on as the quantity. A box put in between would shift the meaning of all that come after
// it.
constexpr Groessenbox spannungsboxen[] = {{"CB_SigmaXVerlauf", "Sigma x", true},
                                          {"CB_SigmaYVerlauf", "Sigma y", true},
                                          {"CB_SigmaZVerlauf", "Sigma z"},
                                          {"CB_TauXYVerlauf", "Tau xy", true},
                                          {"CB_TauXZVerlauf", "Tau xz"},
                                          {"CB_TauYZVerlauf", "Tau yz"},
                                          {"CB_MisesVerlauf", "Misesspannung", true},
                                          {"CB_Sigma1Verlauf", "1. Hauptspannung", true},
                                          {"CB_Sigma2Verlauf", "2. Hauptspannung", true},
                                          {"CB_Sigma3Verlauf", "3. Hauptspannung"}};

// Gives one value for each row in the order of zeilen, so the curve fits the times that
// eintrag_bilden collects from the same rows. The title is looked up for translation with its face
// already attached.
Kurvenwerte kurve_bilden(std::string titel, int groesse, bool oben) {
  const bool dichte = kwCheckbutton_Checkbox_lesen(spektraldichte);
  Kurvenwerte kurve = {std::string(einaus_sprache(titel)), {}};
  for (const Zeile& z : zeilen) {
    if (zeilenart == VERSCHIEBUNGSWERTE)
      kurve.y.push_back(groesse < 3 ? z.werte[groesse] : std::hypot(z.werte[0], z.werte[1], z.werte[2]));
    else
      kurve.y.push_back(zeilenart == TENSOR ? spannungswert(z.werte, groesse, false, dichte)
                                            : spannungswert(seite(z, oben), groesse, true, dichte));
  }
  return kurve;
}

std::vector<Kurvenwerte> kurven_bilden() {
  std::vector<Kurvenwerte> liste;
  // The two lists have different lengths and thus different types; the conversion to a span gives
  // both branches a common one.
  const std::span<const Groessenbox> boxen =
      zeilenart == VERSCHIEBUNGSWERTE ? std::span<const Groessenbox>(verschiebungsboxen) : spannungsboxen;
  for (int i = 0; i < static_cast<int>(boxen.size()); ++i) {
    const Groessenbox& b = boxen[i];
    if (!kwCheckbutton_Checkbox_lesen(b.box)) continue;
    const std::string titel(b.titel);
    // With sigma x and Mises ticked, a tensor gives two curves and two faces give four. A box
    // without faces adds nothing there, so ticking sigma z alone leaves the list empty and
    // kurven_zeigen refuses.
    if (zeilenart != ZWEI_SEITEN) {
      liste.push_back(kurve_bilden(titel, i, false));
    } else if (b.je_seite) {
      liste.push_back(kurve_bilden(titel + " (unten)", i, false));
      liste.push_back(kurve_bilden(titel + " (oben)", i, true));
    }
  }
  return liste;
}

std::vector<int> eintrag_bilden(std::vector<Kurvenwerte> liste, int y_abschnitte) {
  std::vector<float> zeiten;
  for (const Zeile& z : zeilen) zeiten.push_back(z.zeit);
  // Bit 1 stands for a logarithmic x axis and bit 2 for y, so both boxes together give 3.
  const int logarithmisch = (kwCheckbutton_Checkbox_lesen(xlog) ? 1 : 0) | (kwCheckbutton_Checkbox_lesen(ylog) ? 2 : 0);
  return kurveneintrag(std::move(zeiten), std::move(liste), y_abschnitte, logarithmisch);
}

// Just the last journal entry can be taken away, so the curves go first and uncover the node
// entry. The other way round the node entry would stay behind. Where something else lies on top,
// neither key matches and nothing is deleted.
void kurven_loeschen() {
  for (const int key : {kurven, schluessel})
    if (prepost_anzahl() && prepostkey(prepost_anzahl()) == key) letzter_preposteintrag_loeschen();
}

int kurven_zeigen() {
  // Without a node or rows this is no error: the boxes may be clicked before anything is picked.
  if (!knoten || zeilen.empty()) return 0;
  std::vector<Kurvenwerte> liste = kurven_bilden();
  if (liste.empty()) return ablehnen("es muss mindestens eine Ergebnisgroesse ausgewaehlt werden");
  int y_abschnitte = 0;
  // All refusals come before the old entries are deleted, so a wrong input leaves the curves as
  // they were. One interval is too few; 2 is the least accepted.
  if (nummern_lesen(abschnitte, {&y_abschnitte, 1}) != 1 || y_abschnitte < 2)
    return ablehnen("die Anzahl der y-Abschnitte muss groesser gleich zwei sein");
  kurven_loeschen();
  journal_eintragen(schluessel, {&knoten, 1});
  journal_eintragen(kurven, eintrag_bilden(std::move(liste), y_abschnitte));
  return 0;
}

// ---- The node

int vergessen(Text grund) {
  // Clears the state first and then fills the table from it, which empties the box. An empty
  // reason means a quiet reset with 0. The journal is left alone, so undo removes the curves
  // itself beforehand.
  knoten = 0;
  zeilen.clear();
  tabelle_fuellen();
  return grund.empty() ? 0 : ablehnen(grund);
}

// Picking, typing and changing the kind all come through here: read the rows, fill the table, draw
// the curves. The node is kept in knoten so that a change of kind can show it again.
int verlauf_zeigen(int gewaehlt) {
  knoten = gewaehlt;
  if (!knoten) return 0;
  const bool spannungen = kwRadiobutton_Markierung_lesen(mit_spannungen);
  zeilen_lesen(spannungen);
  // The node is forgotten as well, so later clicks on the boxes do nothing until another node is
  // chosen.
  if (zeilen.empty())
    return vergessen(spannungen ? "es sind keine Knotenspannungen vorhanden" : "es sind keine Knotenverschiebungen vorhanden");
  kwLabel_Text_setzen("LB_ErgebnisverlaufTabelle",
                      einaus_sprache(spannungen ? "Zeit- und Spannungswerte:" : "Zeit- und Verschiebungswerte:"));
  kwContainer_Update(tabelle);
  // The table is filled before the curves are tried, so the values can be read even if
  // kurven_zeigen refuses.
  tabelle_fuellen();
  return kurven_zeigen();
}

int eingeben() {
  int zahl = 0;
  // An entry without a number is a request to show nothing and gets no message; an unknown node,
  // found as 0 below, does.
  if (nummern_lesen(nummer, {&zahl, 1}) == 0) return vergessen("");
  const int gefunden = interne_knotennummer_bestimmen(zahl);
  if (!gefunden) return vergessen("der angegebene Knoten existieren nicht");
  // The field is emptied once the node is found. After a refusal the typed number stays and can be
  // corrected.
  kwEntry_Text_setzen(nummer, "");
  kwEntry_Update(nummer);
  return verlauf_zeigen(gefunden);
}

// The stress boxes stand between the two radio buttons' places: with stresses the second button
// moves up to 25 and its boxes fill 50 to 345; with displacements it goes back to 125, below the
// four boxes. Stress rows have six columns in both forms, so the table width depends on the radio
// button alone. The containers are arranged last, when their sizes are set.
void anordnen() {
  const bool spannungen = kwRadiobutton_Markierung_lesen(mit_spannungen);
  kwContainer_Sichtbarkeit_setzen(verschiebung, !spannungen);
  kwContainer_Sichtbarkeit_setzen(spannung, spannungen);
  kwRadiobutton_Abmessungen_setzen(mit_spannungen, 10, spannungen ? 25 : 125, 204, 20);
  kwContainer_Abmessungen_setzen(typ, 0, 0, 215, spannungen ? 345 : 150);
  const int breite = tabellenbreite(spannungen ? 6 : 3);
  kwContainer_Abmessungen_setzen(tabelle, 0, 0, breite + 11, 190);
  kwTextbox_Abmessungen_setzen(werte, 10, 25, breite, 80);
  dialog_anordnen();
}

int auswerten(int ereignis) {
  switch (ereignis) {
    case AUSWAHL: return verlauf_zeigen(knoten_uebernehmen().front());
    case EINGABE: return eingeben();
    // The rows hold one kind of result, so after the switch they are read again for the same node.
    // Without a node just the layout changes.
    case ART: anordnen(); return verlauf_zeigen(knoten);
    case KURVEN: return kurven_zeigen();
    case RUECKGAENGIG: kurven_loeschen(); return vergessen("");
    default: return -1;
  }
}

bool oeffnen(Text) {
  if (!Ergebnis_lesen()) return ablehnen("es sind keine Ergebnisse eingeblendet");
  // The node and the rows live outside the dialog and would still be there from its last use. The
  // layout is then matched to the radio button.
  vergessen("");
  anordnen();
  return true;
}

// Every box and entry draws the curves anew.
constexpr Steuerung eingaben[] = {{"RB_Verschiebungsverlauf", ART, true},
                                  {mit_spannungen, ART, true},
                                  {nummer, EINGABE, true},
                                  {abschnitte, KURVEN, true},
                                  {xlog, KURVEN, true},
                                  {ylog, KURVEN, true},
                                  {spektraldichte, KURVEN, true}};
// Joins the 7 fixed controls with the 4 displacement and 10 stress boxes at compile time. The size
// is the sum of the three lists, so a box added to one of them gets its event without a change
// here.
constexpr auto steuerungen = [] {
  std::array<Steuerung, std::size(eingaben) + std::size(verschiebungsboxen) + std::size(spannungsboxen)> alle;
  auto s = std::ranges::copy(eingaben, alle.begin()).out;
  for (const Groessenbox& b : verschiebungsboxen) *s++ = {b.box, KURVEN, true};
  for (const Groessenbox& b : spannungsboxen) *s++ = {b.box, KURVEN, true};
  return alle;
}();

}  // namespace

extern const Dialog dialog_knotenergebnisverlauf = {.name = "Knotenergebnisverlauf",
                                                    .auswerten = auswerten,
                                                    .oeffnen = oeffnen,
                                                    .modi = modi,
                                                    .teile = teile,
                                                    .steuerungen = steuerungen,
                                                    .merkmale = NUR_ANSICHT,
                                                    .sprache = einaus_sprache,
                                                    .vorschauen = vorschauen,
                                                    .hilfe = "physik/ErgebnisseKnotenverlauf"};

}  // namespace korvex
