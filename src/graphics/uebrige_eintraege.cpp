/*
 * Ties keys of journal entries to the functions that draw their preview. Each row of the table
 * names a key or a range of keys, the function, and where needed a colour and the layout of the
 * numbers in the entry. The small functions above the table take such an entry apart and pass its
 * nodes, elements, sides or geometries on one by one, most of them through liste_besuchen, which
 * gets the row as well. Function and row therefore have to agree on the layout of the entry. Other
 * rows point directly to drawing functions of the included headers. The table leaves this place as
 * the span uebrige_vorschauen.
 */
#include "graphics/uebrige_eintraege.h"

#include "graphics/bedingungseintraege.h"
#include "graphics/eintragsformen.h"
#include "graphics/ergebniseintraege.h"
#include "graphics/geometrieeintraege.h"
#include "graphics/lebensprotokoll.h"
#include "graphics/modellbild.h"
#include "graphics/netzeintraege.h"
#include "model/element.h"
#include "model/sets.h"

namespace korvex {

namespace {

void seitencodes(const Eintrag& e, const Vorschau& v) {  // element x 10 + side
  // The last digit is the side and the rest the element: 1234 is side 4 of element 123. One digit
  // leaves room for sides up to 9.
  liste_besuchen(e, v, [&](int i) { viewer_info_elementseite(e[i] / 10, e[i] % 10, 0); });
}

void gelaendeknoten(const Eintrag& e, const Vorschau& v) {  // of the odd keys
  // The row of this function spans 901011 to 901049, so the key has to be looked at again here:
  // 901013 shows its nodes, 901012 shows nothing. 901020 lies within that span too, but has a row
  // of its own, which stands ahead of it in the table.
  if (e[0] % 2) knoten_zeigen(e, v);
}
void nummerierte_teile(const Eintrag& e, const Vorschau& v) {
  // One switch for the whole list: e[2] tells for all members whether they are shown with the
  // second argument set. That is why the row of this function has .erstes = 3; with the list
  // starting at 2 the switch would be taken for an element.
  liste_besuchen(e, v, [&](int i) { viewer_info_element(e[i], e[2] != 0); });
}
void geometrien(const Eintrag& e, const Vorschau& v) {
  // Sets no colour itself. The same function serves lists with INFO_WEG, with INFO_GEWAEHLT and
  // without a colour in their row, so a difference between these belongs in the table.
  liste_besuchen(e, v, [&](int i) { info_geometrie(e[i]); });
}
void flusskanten(const Eintrag& e, const Vorschau& v) {  // of shells; solids have faces
  // Two neighbouring numbers make one edge, hence .schritt = 2 in the rows. With .erstes = 5 the
  // first pair is e[5] and e[6], the next e[7] and e[8]. A step of 1 would mix the second number
  // of a pair with the first of the next.
  liste_besuchen(e, v, [&](int i) { info_elementseite(0, e[i], e[i + 1]); });
}
void knoten_oder_sets(const Eintrag& e, const Vorschau& v) {  // a negative number is a set
  liste_besuchen(e, v, [&](int i) {
    // A 0 meets neither condition and draws nothing, so an unused place in the list does no harm.
    if (e[i] > 0) info_knoten(e[i]);
    // The bound is checked on the negative number, before its sign is turned: with 4 sets, -3
    // shows the nodes of set 3 and -5 is passed over. Without this check a number beyond the last
    // set would reach knotensetknoten_lesen.
    if (e[i] < 0 && e[i] >= -knotenset_anzahl())
      for (const int k : zaehlinhalt(knotensetknoten_lesen(-e[i]))) info_knoten(k);
  });
}

// {key, n, set, whether its members are numbered}
void knotenset(const Eintrag& e, const Vorschau&) {
  // The entry names a single set in e[2], so there is no list to walk and the row isn't needed.
  // Sets count from 1; for a number outside of them nothing is drawn. e[3] goes on unchanged as
  // the second argument for every node of the set.
  if (e[2] >= 1 && e[2] <= knotenset_anzahl())
    for (const int k : zaehlinhalt(knotensetknoten_lesen(e[2]))) viewer_info_knoten(k, e[3]);
}
// The counterpart of knotenset for elements, with the same layout of the entry and the same
// bounds. Its two rows, 39120 and 39130, differ in their colour alone, INFO_WEG and INFO_GEWAEHLT.
void elementset(const Eintrag& e, const Vorschau&) {
  // Unlike for nodes, e[3] is turned into yes or no first, so that any number but 0 counts as yes.
  if (e[2] >= 1 && e[2] <= elementset_anzahl())
    for (const int i : zaehlinhalt(elementsetelement_lesen(e[2]))) viewer_info_element(i, e[3] != 0);
}
void property_elemente(const Eintrag& e, const Vorschau&) {
  // The entry holds the property and not its elements, so the whole model is searched each time
  // the preview is drawn, and what appears follows the present assignment. A property that no
  // element has needs no check: the loop finds nothing.
  for (int i = 1; i <= element_anzahl(); ++i)
    if (elementproperty_lesen(i) == e[2]) viewer_info_element(i, 0);
}

void klassen(const Eintrag& e, const Vorschau& v) {  // nodes or elements of the partner product; the key ends in their class
  // The order is that of the classes 0, 1 and 2. The ranges in the table, 100100 to 100102 and
  // 101100 to 101102, end where this array does; a wider range needs further colours here.
  constexpr Farbe farben[] = {weiss, farbton(0.4f, 0.4f, 0.4f), blau};
  // 100102 gives class 2 and so blue. The colour has to be in the pen before the list is drawn.
  // The thousands then decide on the kind: 100102 / 1000 is 100 and means nodes, 101102 / 1000 is
  // 101 and means elements.
  stift().farbe = farben[e[0] % 100];
  (e[0] / 1000 == 100 ? knoten_zeigen : elemente_zeigen)(e, v);
}

// clang-format off
constexpr Vorschau vorschauen[] = {
    // Conditions
    {.key = 2220, .form = faserrichtungen_zeichnen, .nur_im_bild = true},
    {.key = 2330, .form = neue_gleichung_zeichnen, .nur_im_bild = true},
    {.key = 2340, .farbe = INFO_GEWAEHLT, .form = gleichungen_zeichnen, .nur_im_bild = true},
    {.key = 2350, .farbe = INFO_GEWAEHLT, .form = gleichungen_zeichnen, .nur_im_bild = true},
    {.key = 2405, .liste = knoten_oder_sets, .erstes = 7, .schritt = 4, .nur_im_bild = true},
    {.key = 2610, .farbe = INFO_WEG, .liste = knoten_oder_sets, .nur_im_bild = true},
    {.key = 2620, .farbe = INFO_GEWAEHLT, .form = stroemungsgroessen_zeichnen, .nur_im_bild = true},
    {.key = 2700, .liste = flusskanten, .erstes = 5, .schritt = 2, .nur_im_bild = true},
    {.key = 2710, .liste = flusskanten, .erstes = 5, .schritt = 2, .nur_im_bild = true},
    {.key = 2720, .farbe = INFO_WEG, .liste = elemente_zeigen, .nur_im_bild = true},
    {.key = 2730, .farbe = INFO_GEWAEHLT, .form = waende_zeichnen, .nur_im_bild = true},
    {.key = 2740, .liste = flusskanten, .erstes = 5, .schritt = 2, .nur_im_bild = true},
    {.key = 2900, .form = neue_fsi_kopplungen_zeichnen, .nur_im_bild = true},
    {.key = 2910, .farbe = INFO_WEG, .liste = knoten_zeigen, .nur_im_bild = true},
    {.key = 2920, .farbe = INFO_GEWAEHLT, .form = fsi_kopplungen_zeichnen, .nur_im_bild = true},
    // CAD geometry
    {.key = 7010, .form = neue_linie_zeichnen, .nur_im_bild = true},
    {.key = 7011, .liste = knoten_zeigen, .nur_im_bild = true},
    {.key = 7020, .form = neue_linie_zeichnen, .nur_im_bild = true},
    {.key = 7021, .liste = knoten_zeigen, .nur_im_bild = true},
    {.key = 7030, .form = neue_linie_zeichnen, .nur_im_bild = true},
    {.key = 7031, .liste = knoten_zeigen, .nur_im_bild = true},
    {.key = 7110, .form = neue_flaeche_zeichnen, .nur_im_bild = true},
    {.key = 7111, .liste = geometrien, .nur_im_bild = true},
    {.key = 7120, .form = neue_flaeche_zeichnen, .nur_im_bild = true},
    {.key = 7121, .liste = geometrien, .nur_im_bild = true},
    {.key = 7130, .form = neue_flaeche_zeichnen, .nur_im_bild = true},
    {.key = 7131, .liste = geometrien, .nur_im_bild = true},
    {.key = 7140, .form = neue_flaeche_zeichnen, .nur_im_bild = true},
    {.key = 7141, .liste = geometrien, .nur_im_bild = true},
    {.key = 7310, .farbe = INFO_GEWAEHLT, .form = bauteilwechsel_zeichnen, .nur_im_bild = true},
    {.key = 7510, .farbe = INFO_WEG, .liste = geometrien, .nur_im_bild = true},
    {.key = 7600, .farbe = INFO_GEWAEHLT, .liste = geometrien, .nur_im_bild = true},
    {.key = 7700, .farbe = INFO_GEWAEHLT, .liste = geometrien, .nur_im_bild = true},
    {.key = 7800, .farbe = INFO_GEWAEHLT, .liste = geometrien, .nur_im_bild = true},
    {.key = 7900, .farbe = INFO_GEWAEHLT, .liste = geometrien, .nur_im_bild = true},
    {.key = 8000, .farbe = INFO_GEWAEHLT, .form = geometrieinfo_zeichnen, .nur_im_bild = true},
    {.key = 8210, .farbe = INFO_GEWAEHLT, .form = bauteillage_zeichnen, .nur_im_bild = true},
    // Nodes
    {.key = 10130, .liste = punkte_zeigen, .schritt = 3, .nur_im_bild = true},
    {.key = 10140, .liste = punkte_zeigen, .schritt = 3, .nur_im_bild = true},
    {.key = 10150, .liste = punkte_zeigen, .schritt = 3, .nur_im_bild = true},
    {.key = 12020, .form = knotenverschiebung_zeichnen, .nur_im_bild = true},
    {.key = 12101, .farbe = INFO_WEG, .liste = knoten_zeigen, .nur_im_bild = true},
    {.key = 15112, .bis = 15119, .farbe = INFO_GEWAEHLT, .liste = knoten_zeigen},
    {.key = 15200, .form = knotenachsen_zeichnen, .nur_im_bild = true},
    {.key = 15201, .form = schweissspannungen_zeichnen, .nur_im_bild = true},
    {.key = 15202, .form = knotenabstaende_zeichnen, .nur_im_bild = true},
    {.key = 18000, .bis = 18100, .liste = knoten_zeigen, .erstes = 3},
    {.key = 18101, .bis = 18199, .farbe = INFO_GEWAEHLT, .liste = knoten_zeigen, .erstes = 3, .geschaltet = true},
    {.key = 19120, .farbe = INFO_WEG, .liste = knotenset, .nur_im_bild = true},
    {.key = 19130, .farbe = INFO_GEWAEHLT, .liste = knotenset, .nur_im_bild = true},
    // Elements
    {.key = 30230, .form = neue_kopplung_zeichnen, .nur_im_bild = true},
    {.key = 30231, .nummer = kopplungswahl_zeichnen, .nur_im_bild = true},
    {.key = 30240, .form = neue_kopplung_zeichnen, .nur_im_bild = true},
    {.key = 30241, .nummer = kopplungswahl_zeichnen, .nur_im_bild = true},
    {.key = 30485, .form = netzverbindung_zeichnen, .nur_im_bild = true},
    {.key = 30810, .form = freiformnetz_zeichnen, .nur_im_bild = true},
    {.key = 30820, .form = freiformnetz_zeichnen, .nur_im_bild = true},
    {.key = 30830, .form = linienelemente_zeichnen, .nur_im_bild = true},
    {.key = 30910, .form = fugen_zeichnen, .nur_im_bild = true},
    {.key = 30920, .form = fugen_zeichnen, .nur_im_bild = true},
    {.key = 30930, .form = fugen_zeichnen, .nur_im_bild = true},
    {.key = 30940, .form = fugen_zeichnen, .nur_im_bild = true},
    {.key = 31010, .form = periodische_kopplungen_zeichnen, .nur_im_bild = true},
    {.key = 31020, .form = periodische_kopplungen_zeichnen, .nur_im_bild = true},
    {.key = 32160, .form = groessere_dreiecke_zeichnen, .nur_im_bild = true},
    {.key = 32235, .liste = elemente_zeigen, .nur_im_bild = true},
    {.key = 32410, .farbe = INFO_GEWAEHLT, .liste = property_elemente, .nur_im_bild = true},
    {.key = 35100, .farbe = INFO_GEWAEHLT, .liste = elemente_zeigen, .nur_im_bild = true},
    {.key = 35200, .farbe = INFO_GEWAEHLT, .liste = elemente_zeigen, .nur_im_bild = true},
    {.key = 35300, .farbe = INFO_GEWAEHLT, .liste = elemente_zeigen, .nur_im_bild = true},
    {.key = 35400, .farbe = INFO_GEWAEHLT, .liste = elemente_zeigen, .nur_im_bild = true},
    {.key = 35550, .farbe = INFO_GEWAEHLT, .liste = nummerierte_teile, .erstes = 3, .nur_im_bild = true},
    {.key = 39000, .bis = 39050, .liste = elemente_zeigen, .erstes = 3},
    {.key = 39051, .bis = 39099, .farbe = INFO_GEWAEHLT, .liste = elemente_zeigen, .erstes = 3, .geschaltet = true},
    {.key = 39120, .farbe = INFO_WEG, .liste = elementset, .nur_im_bild = true},
    {.key = 39130, .farbe = INFO_GEWAEHLT, .liste = elementset, .nur_im_bild = true},
    // Results and fatigue
    {.key = 70110, .farbe = INFO_GEWAEHLT, .form = ergebniswerte_zeichnen, .nur_im_bild = true},
    {.key = 70113, .farbe = INFO_GEWAEHLT, .form = schweissachsen_zeichnen, .nur_im_bild = true},
    {.key = 70120, .farbe = INFO_GEWAEHLT, .form = durchfluss_zeichnen, .nur_im_bild = true},
    {.key = 70130, .farbe = INFO_GEWAEHLT, .form = durchfluss_zeichnen, .nur_im_bild = true},
    {.key = 70140, .farbe = INFO_GEWAEHLT, .form = durchfluss_zeichnen, .nur_im_bild = true},
    {.key = 70150, .farbe = INFO_GEWAEHLT, .form = durchfluss_zeichnen, .nur_im_bild = true},
    {.key = 70200, .farbe = INFO_GEWAEHLT, .liste = knoten_zeigen, .erstes = 5, .schritt = 8, .nur_im_bild = true},
    {.key = 70210, .liste = knoten_zeigen, .schritt = 2, .nur_im_bild = true},
    {.key = 70300, .farbe = INFO_GEWAEHLT, .form = stromlinien_zeichnen, .nur_im_bild = true},
    {.key = 70310, .form = gespeicherte_stromlinien_zeichnen, .nur_im_bild = true},
    {.key = 70400, .farbe = INFO_GEWAEHLT, .form = isoflaechen_zeichnen, .nur_im_bild = true},
    {.key = 100100, .bis = 100102, .liste = klassen, .nur_im_bild = true},
    {.key = 101100, .bis = 101102, .liste = klassen, .nur_im_bild = true},
    {.key = 200073, .farbe = INFO_GEWAEHLT, .liste = seitencodes},
    {.key = 200101, .farbe = INFO_GEWAEHLT, .liste = knoten_zeigen},
    {.key = 200102, .nummer = viewer_info_lebensdauer_protokoll},
    // The ground
    {.key = 901010, .form = hoehen_zeichnen},
    {.key = 901020, .liste = punkte_zeigen, .erstes = 3, .schritt = 4},
    {.key = 901011, .bis = 901049, .liste = gelaendeknoten},
    {.key = 902010, .farbe = INFO_GEWAEHLT, .liste = elemente_zeigen},
    {.key = 902020, .form = gelaendeband_zeichnen},
    {.key = 902021, .farbe = INFO_GEWAEHLT, .liste = elemente_zeigen},
    {.key = 902030, .liste = elemente_zeigen},
    {.key = 902031, .form = gelaendeformen_zeichnen},
    {.key = 903002, .nummer = viewer_info_globusdatei},
};
// clang-format on

}  // namespace

// The span owns nothing; it looks at the array above, which lives as long as the program, and
// takes its length from it, so a new row needs no count to be changed. A row has to name its
// fields in the order in which Vorschau declares them, as C++ demands of designated initialisers.
// The extern gives the constant a name that other sources can link to, which a const at namespace
// level doesn't have by itself.
extern const std::span<const Vorschau> uebrige_vorschauen = vorschauen;

}  // namespace korvex
