/*
 * Turns the marked blocks of a result file into one displayed number per node or element, and into
 * displaced node positions. ergebnis_einlesen empties the display, picks the blocks, reads the
 * displacements, then the coloured quantity from the highest layer down, and may spread element
 * values to the nodes at the end. Blocks go through prepost_ergebnis_einlesen, which hands their
 * rows to the node or element functions. These share file-wide state: surface data and covered
 * entries, which hold only while blocks are read, and two flags that stay for later queries.
 */
#include "results/ergebnisanzeige.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <limits>
#include <span>
#include <utility>
#include <vector>

#include "formats/bof_datei.h"
#include "formats/ergebnisverzeichnis.h"
#include "formats/lastfaelle.h"
#include "model/anforderung.h"
#include "model/einstellungen.h"
#include "model/element.h"
#include "model/geometrie.h"
#include "model/knoten.h"
#include "model/mathe.h"
#include "model/nummernkarte.h"
#include "model/protokoll.h"
#include "model/topologie.h"
#include "results/abschnitte.h"
#include "results/attribute.h"
#include "results/elementmittel.h"
#include "results/hauptspannungen.h"
#include "results/spannungsgradient.h"

namespace korvex {

namespace {

constexpr int ergebnis_gezeigt = 3;  // slot 612

// Both are reset by ergebnis_einlesen and then only switched on, so one fitting block among
// several is enough.
bool elementmitten = false, amplituden = false;

float vektorbetrag(const float* v) { return std::sqrt(quadrat(v[0]) + quadrat(v[1]) + quadrat(v[2])); }

// Values without their row's numbers; a component that the row does not have is 0.
struct Zeilenwerte {
  // Points behind the numbers at the start of the row, so index 0 is the first value.
  const int* woerter;
  int anzahl;
  bool quadriert = false;
  float operator[](int i) const { return i >= 0 && i < anzahl ? ergebniswert(woerter[i], quadriert) : 0.f; }
};

// Component 0 takes the length of the first three values only, though six are passed. The others
// count from 1: component 2 gives v[1].
float vektorwert(const float* v, int komponente) {
  if (komponente == 0) return vektorbetrag(v);
  return komponente >= 1 && komponente <= 6 ? v[komponente - 1] : 0.f;
}

// The principal stresses are computed in a copy, because the solver overwrites its input and
// callers still need the six components. Component 17 is half the distance between the first and
// the third: 120, 30 and -40 give 80. Numbers not handled here give 0, not an empty value.
float spannungswert(const float* s, int komponente) {
  if (komponente >= 1 && komponente <= 6) return s[komponente - 1];
  if (komponente == 0 || komponente == -10 || komponente == 10) return lstdatei_misesspannung_bestimmen(s);
  float haupt[6];
  std::copy_n(s, 6, haupt);
  hauptspannungen_bestimmen(3, haupt);
  if (komponente >= 7 && komponente <= 9) return haupt[komponente - 7];
  return komponente == 17 ? (haupt[0] - haupt[2]) * 0.5f : 0.f;
}

// Marks an empty place in the display. It is not equal even to itself, so it has to be tested with
// std::isnan.
constexpr float ohne_wert = std::numeric_limits<float>::quiet_NaN();

// For the partner the components 1 to 3 hold the plane state of a shell's first surface, 4 to 6 that of the last one read.
bool schalenebene_zeigen(float* anzeige, const float* s, int komponente) {
  // Of the six components only x, y and xy lie in the plane. Component 5 therefore shows (5 - 1) %
  // 3 = 1, the y stress of the last surface.
  const float ebene[] = {s[0], s[1], s[3]};
  if (komponente < 1 || komponente > 6) return false;
  // Components 1 to 3 are written only while the place is empty, which keeps the first surface.
  // Components 4 to 6 overwrite, so the last row stays.
  if (komponente > 3 || std::isnan(*anzeige)) *anzeige = ebene[(komponente - 1) % 3];
  return true;
}

// Stresses in the surface, and gradients: both ask for the normals of the nodes, and shells have their stresses in the
// surface already. Gradients need both faces, so they come behind the last block.
constexpr bool in_der_oberflaeche(int komponente) { return komponente >= 11 && komponente <= 16; }

// Filled by oberflaeche_vorbereiten before the first block and emptied after the last. Only one of
// normalen and spannungen is filled, depending on the component, and the vectors are indexed by
// node number with place 0 unused.
struct Oberflaeche {
  Normalenfeld normalen;
  Knotenspannungen spannungen;
  std::vector<char> schalen;   // nodes of shells alone
  std::vector<char> flaechen;  // of a shell's two how many have been read
} oberflaeche;

void oberflaeche_vorbereiten(int komponente) {
  oberflaeche = {};
  if (!in_der_oberflaeche(komponente) && !ist_gradient(komponente)) return;
  const std::size_t anzahl = static_cast<std::size_t>(knoten_anzahl()) + 1;
  if (in_der_oberflaeche(komponente))
    oberflaeche.normalen = lstdatei_normale_bestimmen();
  else
    oberflaeche.spannungen.resize(anzahl);
  // A node can belong to solids and shells at once, so both are collected first and compared
  // afterwards.
  std::vector<char> solid(anzahl);
  oberflaeche.schalen.resize(anzahl);
  oberflaeche.flaechen.resize(anzahl);
  for (int e = 1; e <= element_anzahl(); ++e) {
    const int dimension = elementgestalt(elementtyp_lesen(e)).dimension;
    const int* knoten = elementknoten_lesen(e);
    // Place 0 of the node list holds the count, the nodes follow from 1. Elements of dimension 1
    // or less leave no mark, so a node that only beams use counts as neither.
    for (int i = 1; i <= knoten[0]; ++i) (dimension == 3 ? solid : oberflaeche.schalen)[knoten[i]] |= dimension > 1 ? 2 : 0;
  }
  // Where a solid shares the node, the solid wins and the node is treated like any other node of a
  // solid.
  for (std::size_t k = 1; k < anzahl; ++k)
    if (solid[k]) oberflaeche.schalen[k] = 0;
}

// Needs the normals, which are there only for components 11 to 16. For a node of shells alone the
// normal goes in a hundred times as long, which is the sign that its stress already lies in the
// surface.
float oberflaechenspannung(int knoten, const float* s) {
  const std::size_t k = static_cast<std::size_t>(knoten);
  float normale[3], spannung[6], wert = 0;
  constexpr float schon_in_der_flaeche = 100;
  for (std::size_t i = 0; i < 3; ++i)
    normale[i] = oberflaeche.normalen[k][i] * (oberflaeche.schalen[k] ? schon_in_der_flaeche : 1);
  std::copy_n(s, 6, spannung);
  vergleich_oberflaechenspannungen_bestimmen(normale, spannung, &wert);
  return wert;
}

// Only stores the row; the gradient follows in gradienten_zeigen when all blocks are read. The 0
// in the display is a placeholder that tells a node with stresses from one without.
void fuer_gradienten_sammeln(int knoten, const float* s) {
  const std::size_t k = static_cast<std::size_t>(knoten);
  *knotenprepostergebnis(knoten) = 0;  // will have one
  float* ziel = oberflaeche.spannungen[k].data();
  char& flaechen = oberflaeche.flaechen[k];
  if (oberflaeche.schalen[k]) {
    const float ebene[] = {s[0], s[1], s[3]};
    // The first row fills places 0 to 2, the second 3 to 5. Further rows of a shell node are
    // ignored, which also keeps the copy inside the six places.
    if (flaechen < 2) std::copy_n(ebene, 3, ziel + 3 * flaechen++);
  } else {
    // In solids each component keeps its own largest magnitude, so the six may come from different
    // rows.
    for (int i = 0; i < 6; ++i) groesseren_betrag_zeigen(ziel + i, s[i]);
  }
}

// Gradients are put aside, surface stresses need the normal, the rest is shown directly. The order
// of the tests matters because spannungswert would answer component 10 with von Mises.
void knotenspannung_zeigen(int knoten, const float* s, int komponente) {
  if (ist_gradient(komponente)) return fuer_gradienten_sammeln(knoten, s);
  if (in_der_oberflaeche(komponente))
    return groesseren_betrag_zeigen(knotenprepostergebnis(knoten), oberflaechenspannung(knoten, s),
                                    lstdatei_misesspannung_bestimmen(s));
  float* anzeige = knotenprepostergebnis(knoten);
  const bool schale = knoten_markieren(knoten, 0) == MARKE_SCHALE;
  // schalenebene_zeigen declines components outside 1 to 6, and von Mises or principal stresses of
  // a shell then take the ordinary way.
  if (!ergebnisse_zu_tolVARE_umwandeln_lesen() || !schale || !schalenebene_zeigen(anzeige, s, komponente))
    groesseren_betrag_zeigen(anzeige, spannungswert(s, komponente), lstdatei_misesspannung_bestimmen(s));
}

void elementspannung_zeigen(int element, const float* s, int komponente) {
  float* anzeige = elementprepostergebnis(element);
  // The sign of the element type plays no part in its shape.
  const bool schale = elementgestalt(std::abs(elementtyp_lesen(element))).dimension == 2;
  if (!ergebnisse_zu_tolVARE_umwandeln_lesen() || !schale || !schalenebene_zeigen(anzeige, s, komponente))
    groesseren_betrag_zeigen(anzeige, spannungswert(s, komponente), lstdatei_misesspannung_bestimmen(s));
}

// Overwrites the first three of the values passed in, so the caller must not use them for the node
// itself afterwards. A partner number of 0 means that there is nothing to fill.
void stroemung_spiegeln(int knoten, float* werte, int komponente) {
  const int partner = Ergebnis_spiegelbar_lesen() ? spiegelknoten_lesen(knoten) : 0;
  if (!partner) return;
  ergebnisse_spiegeln(werte);
  *knotenprepostergebnis(partner) = vektorwert(werte, komponente);
}

// Columns count from 0 but vector components from 1: component 2 is the third value of a SPALTEN
// row and the second of a vector. Stresses must be handled before the call, otherwise the entry
// stays empty.
float zeilenwert(Werteform form, const Zeilenwerte& zeile, int komponente) {
  const float vektor[] = {zeile[0], zeile[1], zeile[2], zeile[3], zeile[4], zeile[5]};
  switch (form) {
    case EINZELWERT: return zeile[0];
    case VEKTORWERT: return vektorwert(vektor, komponente);
    case SPALTEN: return zeile[komponente];
    case SPANNUNG: break;  // of several rows the largest counts: knotenspannung_zeigen, elementspannung_zeigen
  }
  return ohne_wert;
}

// Stress rows compete with what is already displayed, while a row of another form replaces it. The
// component is asked for on each row and is the same setting for all blocks.
void knotenzeile_zeigen(int knoten, const Ergebnisgroesse& groesse, const Zeilenwerte& zeile) {
  const int komponente = Ergebniskomponente_lesen();
  float werte[6];
  for (int i = 0; i < 6; ++i) werte[i] = zeile[i];
  if (groesse.form == SPANNUNG) return knotenspannung_zeigen(knoten, werte, komponente);
  *knotenprepostergebnis(knoten) = zeilenwert(groesse.form, zeile, komponente);
  if (groesse.schluessel == EB_STROEMUNG) stroemung_spiegeln(knoten, werte, komponente);
  // Life results that came with a surface frame keep it where the drawing looks for it.
  if (groesse.form == SPALTEN && zeile.anzahl == groesse.werte + 3)
    for (int i = 0; i < 3; ++i) knotenprepostverformung(knoten)[i] = zeile[groesse.werte + i];
}

void elementzeile_zeigen(int element, const Ergebnisgroesse& groesse, const Zeilenwerte& zeile) {
  const int komponente = Ergebniskomponente_lesen();
  if (groesse.form != SPANNUNG) {
    *elementprepostergebnis(element) = zeilenwert(groesse.form, zeile, komponente);
    return;
  }
  float werte[6];
  for (int i = 0; i < 6; ++i) werte[i] = zeile[i];
  elementspannung_zeigen(element, werte, komponente);
}

// Starts from the undeformed coordinate, so a second displacement block replaces the first instead
// of adding to it. With coordinate 10, scale factor 50 and displacement 0.02 the node is drawn at
// 11.
void verformen(int knoten, const Zeilenwerte& weg) {
  for (int i = 0; i < 3; ++i) knotenprepostverformung(knoten)[i] = knotenkoordinaten(knoten)[i] + Ueberhoehung_lesen() * weg[i];
}

// The blocks of the index that are shown, the lowest layer first.
struct Auswahl {
  // Both hold positions in the results index. A displacement block can stand in both lists and is
  // then read twice, once for the shape and once for the colours.
  std::vector<int> verformung, ergebnis;
  bool oberste_schicht = false;  // else the largest magnitude of all
};

// Displacements give the shape. The last block of another quantity tells what the colours show, and all blocks of that
// quantity belong to it: other sets of nodes, other layers.
Auswahl bloecke_auswaehlen(int bits) {
  Auswahl auswahl;
  // Stays at the displacements if no other quantity is marked, so that they give the colours too.
  int schluessel = EB_VERSCHIEBUNG;
  const auto gezeigt = [bits](int i) { return ergebnis_markieren(i, 0) & bits; };
  for (int i = 1; i < ergebnis_anzahl(); ++i)
    if (gezeigt(i) && ergebnis_lesen(i)[2] != EB_VERSCHIEBUNG) schluessel = ergebnis_lesen(i)[2];
  for (int i = 1; i < ergebnis_anzahl(); ++i) {
    if (!gezeigt(i)) continue;
    if (ergebnis_lesen(i)[2] == EB_VERSCHIEBUNG) auswahl.verformung.push_back(i);
    if (ergebnis_lesen(i)[2] == schluessel) auswahl.ergebnis.push_back(i);
    // One such mark on a shown block switches the whole display, even if that block only gives the
    // shape.
    if (ergebnis_markieren(i, 0) & OBERSTE_SCHICHT) auswahl.oberste_schicht = true;
  }
  // The stable sort keeps the index order within a layer. The reader walks the list backwards, so
  // back() is the topmost block and is read first.
  std::ranges::stable_sort(auswahl.ergebnis, {}, ergebnisschicht);
  return auswahl;
}

// Gives each node the plain mean of the elements around it: 10, 20 and 60 become 30. Elements
// without a value are not counted, and a node with no counted element keeps what it had.
void anzeige_mitteln() {
  std::vector<int> anzahl(static_cast<std::size_t>(knoten_anzahl()) + 1);
  for (int e = 1; e <= element_anzahl(); ++e) {
    const float wert = *elementprepostergebnis(e);
    for (const int k : zaehlinhalt(elementknoten_lesen(e))) {
      if (std::isnan(wert)) continue;
      float* summe = knotenprepostergebnis(k);
      *summe = anzahl[k]++ == 0 ? wert : *summe + wert;
    }
  }
  for (int k = 1; k <= knoten_anzahl(); ++k)
    if (const int n = anzahl[k]) *knotenprepostergebnis(k) /= static_cast<float>(n);
}

// Element stresses are averaged from the blocks themselves, with a function that turns six
// components into the shown value. Other quantities, and stresses with the conversion switched on,
// average the numbers already displayed.
void elementwerte_auf_knoten_mitteln(const Auswahl& auswahl) {
  const int schluessel = Ergebniskey_lesen(), komponente = Ergebniskomponente_lesen();
  if (schluessel == EB_ELEMENTSPANNUNG && !ergebnisse_zu_tolVARE_umwandeln_lesen())
    elementspannungen_mitteln(auswahl.ergebnis, auswahl.oberste_schicht,
                              [komponente](const float* s) { return spannungswert(s, komponente); });
  else
    anzeige_mitteln();
  // From here on the result counts as one of nodes, and elementweises_ergebnis and the range
  // search follow this key. The caller has checked that such a node quantity exists.
  Ergebniskey_schreiben(ergebnisgroesse(schluessel)->an_knoten);
}

// What already has a value of a layer above.
std::vector<char> ueberdeckt;

// A snapshot taken before each block. If it were updated row by row, the second stress row of a
// node in the same block would be dropped instead of being compared with the first.
void ueberdeckte_merken(bool elemente) {
  const int anzahl = elemente ? element_anzahl() : knoten_anzahl();
  ueberdeckt.assign(static_cast<std::size_t>(anzahl) + 1, 0);
  for (int i = 1; i <= anzahl; ++i)
    ueberdeckt[i] = !std::isnan(elemente ? *elementprepostergebnis(i) : *knotenprepostergebnis(i));
}

// A gradient runs through the part, or along a shell from its edge. Where stresses were asked for at the surface alone, nobody
// knows how they go on.
void gradienten_zeigen() {
  constexpr int kantengradient = 23;
  // Remembers the gaps before the gradients are computed, because afterwards the display no longer
  // tells which nodes had stresses.
  std::vector<char> ohne(static_cast<std::size_t>(knoten_anzahl()) + 1);
  const auto fehlt = [](int k) { return std::isnan(*knotenprepostergebnis(k)); };
  for (int k = 1; k <= knoten_anzahl(); ++k) ohne[k] = fehlt(k);
  for (int e = 1; e <= element_anzahl(); ++e) {
    const Elementgestalt& gestalt = elementgestalt(elementtyp_lesen(e));
    const std::span<const int> knoten = zaehlinhalt(elementknoten_lesen(e));
    // Only solids can spoil a gradient through the part; for the gradient along an edge, shells
    // count too.
    if (gestalt.dimension < (Ergebniskomponente_lesen() == kantengradient ? 2 : 3)) continue;
    // One corner without stresses empties all nodes of the element. A missing node between corners
    // empties only itself, through the copy made above.
    if (std::ranges::any_of(knoten.first(static_cast<std::size_t>(gestalt.ecken)), fehlt))
      for (const int k : knoten) ohne[k] = 1;
  }
  standard_und_fkm_spannungsgradient_bestimmen(oberflaeche.spannungen);
  for (int k = 1; k <= knoten_anzahl(); ++k)
    if (ohne[k]) *knotenprepostergebnis(k) = ohne_wert;
}

// The list must not be empty, since back() is taken at once.
void ergebnisbloecke_einlesen(const Auswahl& auswahl, const std::string& pfad) {
  const int oberster = auswahl.ergebnis.back(), schluessel = ergebnis_lesen(oberster)[2];
  Ergebniskey_schreiben(schluessel);
  // Surface stresses and gradients exist for node stresses alone. With 0 the preparation is
  // skipped for every other quantity.
  const int komponente = schluessel == EB_KNOTENSPANNUNG ? Ergebniskomponente_lesen() : 0;
  oberflaeche_vorbereiten(komponente);
  for (auto satz = auswahl.ergebnis.rbegin(); satz != auswahl.ergebnis.rend(); ++satz) {
    // For gradients nothing may be covered, as the second face of a shell would then be lost.
    if (auswahl.oberste_schicht && !ist_gradient(komponente)) ueberdeckte_merken(bof_schluesselart(schluessel) == BOF_ELEMENT);
    prepost_ergebnis_einlesen(0, pfad, ergebnisanfang(*satz));
  }
  if (ist_gradient(komponente)) gradienten_zeigen();
  oberflaeche = {};
  // An empty list means that no row is skipped. Left filled, it would hide rows from the next
  // block read, displacements included.
  ueberdeckt.clear();
  Ergebnis_schreiben(ergebnis_gezeigt);
  Ergebniszeit_schreiben(integer2float(ergebnis_lesen(oberster)[5]));
}

}  // namespace

// The order is fixed: displacement blocks come before the others because life results may
// overwrite displayed positions with their surface frame.
void ergebnis_einlesen(int bits) {
  debug("  Beginn Ergebnisse einlesen");
  for (int k = 1; k <= knoten_anzahl(); ++k) *knotenprepostergebnis(k) = ohne_wert;
  for (int e = 1; e <= element_anzahl(); ++e) *elementprepostergebnis(e) = ohne_wert;
  elementmitten = amplituden = false;

  // Kept because reading the blocks replaces the key with that of the quantity found.
  const int gewaehlt = Ergebniskey_lesen();
  const Auswahl auswahl = bloecke_auswaehlen(bits);
  const std::string pfad = ergebnispfad();
  // Nodes without a displacement row stay at their undeformed place.
  for (int k = 1; k <= knoten_anzahl(); ++k) std::copy_n(knotenkoordinaten(k), 3, knotenprepostverformung(k));
  for (const int satz : auswahl.verformung) prepost_ergebnis_einlesen(1, pfad, ergebnisanfang(satz));
  if (!auswahl.ergebnis.empty()) {
    ergebnisbloecke_einlesen(auswahl, pfad);
    const Ergebnisgroesse* groesse = ergebnisgroesse(Ergebniskey_lesen());
    if (groesse && groesse->an_knoten && stetige_Elementergebnisse_lesen()) elementwerte_auf_knoten_mitteln(auswahl);
  }
  if (attributnummer(gewaehlt)) attribut_einlesen(gewaehlt);  // no block has it
  debug(formatiert("  Ende Ergebnisse einlesen, Ergebniskey: %i, Ergebniskomponente: %i", Ergebniskey_lesen(),
                   Ergebniskomponente_lesen()));
}

// Adds one block to whatever is displayed and empties nothing first. If the block cannot be
// opened, the display stays as it is.
void prepost_ergebnis_einlesen(int art, const std::string& pfad, long long blockanfang) {
  Bofleser leser;
  if (!bof_block_oeffnen(leser, pfad, blockanfang)) return;
  knotennummern_anlegen();
  elementnummern_anlegen();
  const Bofblock& block = leser.block;
  const Ergebnisgroesse& groesse = *ergebnisgroesse(block.schluessel);
  // With art 1 velocities and accelerations also move the nodes, as their keys lie in this range.
  // Any other quantity goes to the display values in spite of art 1.
  const bool verschiebung = art == 1 && block.schluessel >= EB_VERSCHIEBUNG && block.schluessel <= EB_BESCHLEUNIGUNG;
  // The value of ort doubles as the number of words in front of the values.
  const int vorspann = groesse.ort;
  const bool quadriert = ergebnis_quadriert(block);
  bool elementmitte = groesse.schluessel == EB_ELEMENTSPANNUNG;
  int letztes = 0;
  while (const int* woerter = bof_zeile_lesen(leser)) {
    const int index = (groesse.ort == BOF_ELEMENT ? interne_elementnummer : interne_knotennummer)[woerter[0]];
    const Zeilenwerte zeile{woerter + vorspann, block.woerter - vorspann, quadriert};
    // A number that the model does not have maps to 0, and its row is passed over.
    if (index == 0) continue;
    // Rows stand for the middle only if their second word is 0 and no element comes twice in a
    // row. This is tested before covered rows are skipped, so those count as well.
    if (woerter[1] != 0 || index == std::exchange(letztes, index)) elementmitte = false;
    if (!ueberdeckt.empty() && ueberdeckt[index]) continue;
    if (groesse.ort == BOF_ELEMENT)
      elementzeile_zeigen(index, groesse, zeile);
    else if (verschiebung)
      verformen(index, zeile);
    else
      knotenzeile_zeigen(index, groesse, zeile);
  }
  elementmitten |= elementmitte;
  amplituden |= quadriert && !verschiebung;
  nummernkarten_loeschen();
}

// Returns 2 for the query event 4, -1 for events it does not know and 1 after showing. The journal
// gets the range as it was before the results are read again.
int ergebnis_darstellen(int ereignis, std::string_view text) {
  constexpr int darstellungseintrag = 70001, aufgezeichnet = 11, angezeigt = 12, abgefragt = 4;
  if (ereignis == abgefragt) return 2;
  if (ereignis != aufgezeichnet && ereignis != angezeigt) return -1;
  if (ereignis == aufgezeichnet) {
    prepost_eintrag(darstellungseintrag, float2integer(Ueberhoehung_lesen()));
    prepost_eintrag(0, float2integer(Ergebnisminimum_lesen()));
    prepost_eintrag(0, float2integer(Ergebnismaximum_lesen()));
  }
  ergebnis_einlesen(1);
  if (text.starts_with('1')) ergebnis_defaultminmax_bestimmen();
  return 1;
}

// Attributes of elements have the keys from EB_ELEMENTATTRIBUT + 1 to + 99; both ends are
// excluded.
bool elementweises_ergebnis(int schluessel) {
  return bof_schluesselart(schluessel) == BOF_ELEMENT ||
         (schluessel > EB_ELEMENTATTRIBUT && schluessel < EB_ELEMENTATTRIBUT + 100);
}

bool elementmitten_gezeigt() { return elementmitten; }
bool amplituden_gezeigt() { return amplituden; }

void ergebnis_defaultminmax_bestimmen() {
  const bool elemente = elementweises_ergebnis(Ergebniskey_lesen());
  // Starts inverted, so the first finite value sets both ends. If none comes, minimum stays above
  // maximum, which is the sign for the range 0 to 0.
  float minimum = std::numeric_limits<float>::infinity(), maximum = -minimum;
  const auto beachten = [&](float wert) {
    if (!std::isfinite(wert)) return;
    minimum = std::min(minimum, wert);
    maximum = std::max(maximum, wert);
  };
  for (int e = 1; e <= element_anzahl(); ++e) {
    if (elementshow_lesen(e) != 1) continue;
    if (elemente) beachten(*elementprepostergebnis(e));
    for (const int k : zaehlinhalt(elementknoten_lesen(e)))
      if (!elemente) beachten(*knotenprepostergebnis(k));
  }
  if (minimum > maximum) minimum = maximum = 0;
  // Moves both ends outwards by about a millionth, so that the extreme values lie inside: -200
  // becomes about -200.0002 as minimum, and 200 about 199.9998.
  minimum *= minimum < 0 ? 1.000001f : 0.999999f;
  maximum *= maximum > 0 ? 1.000001f : 0.999999f;
  // This scaling starts at 0. If all values are negative, the range becomes 0 to 1.
  if (Ergebnisskalierung_lesen() == 1) {
    minimum = 0;
    if (maximum < 0) maximum = 1;
  }
  Ergebnisminimum_schreiben(minimum);
  Ergebnismaximum_schreiben(maximum);
}

// Moves the point by twice its distance along the unit normal. With normal (0, 0, 2) and fourth
// value 5, a point at z = 8 is 3 away and lands at z = 2. The fourth value is a true distance and
// is not divided by the length, which must not be 0.
void ergebnisse_spiegeln(float* punkt) {
  const float* ebene = spiegelwerte_lesen();
  const float laenge = vektorbetrag(ebene);
  const float n[] = {ebene[0] / laenge, ebene[1] / laenge, ebene[2] / laenge};
  const float abstand = n[0] * punkt[0] + n[1] * punkt[1] + n[2] * punkt[2] - ebene[3];
  for (int i = 0; i < 3; ++i) punkt[i] -= 2 * abstand * n[i];
}

}  // namespace korvex
