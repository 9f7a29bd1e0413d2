/*
 * Draws the records of the journal over the model, and the marks of shown sets and of coloured
 * classes. For a record, vorschau_zu finds the row that tells how it is drawn; eintraege_zeichnen
 * then sets the pen and the colour and calls the functions of that row. The list functions walk
 * the record with liste_besuchen and pass what they find to the drawing functions for nodes,
 * elements, sides and constraints. Screen and file pictures share this loop and differ in the
 * depth test, the colours and the additions. Between calls they share the shift of the markers in
 * the settings and the stored hulls of large picks.
 */
#include "graphics/eintragsbilder.h"

#include <algorithm>

#include "graphics/eintragsformen.h"
#include "graphics/eintragszuwachs.h"
#include "graphics/grobhaut.h"
#include "graphics/grundformen.h"
#include "graphics/haut.h"
#include "graphics/modellbild.h"
#include "graphics/uebrige_eintraege.h"
#include "mesh/oberflaechen.h"
#include "model/einstellungen.h"
#include "model/element.h"
#include "model/knoten.h"
#include "model/mpc.h"
#include "model/randbedingungsziele.h"
#include "model/topologie.h"

namespace korvex {

namespace {

constexpr float vor_der_flaeche = 0.999f;  // node markers of sets, whatever the previews have made of their own shift

// Members {n, indices} that no longer exist are left out.
template <class Funktion>
void mitglieder_besuchen(const int* mitglieder, int vorhanden, Funktion f) {
  for (int i = 1; i <= mitglieder[0]; ++i)
    if (mitglieder[i] >= 1 && mitglieder[i] <= vorhanden) f(mitglieder[i]);
}

void knoten_markiert_zeichnen(int knoten) {
  if (!knoten_vertreten(knoten)) info_knoten(knoten, vor_der_flaeche);
}

// A shown solid without a corner on the skin lies behind it.
bool liegt_innen(int element) {
  const std::vector<unsigned>& ecken = haut_lesen().knotenecke;
  // A node beyond the end of the table counts as outside, so an element with such a node is still
  // drawn.
  const auto aussen = [&](int k) { return static_cast<std::size_t>(k) >= ecken.size() || ecken[k] != ohne_ecke; };
  return elementshow_lesen(element) == 1 && elementgestalt(elementtyp_lesen(element)).dimension == 3 &&
         std::ranges::none_of(zaehlinhalt(elementknoten_lesen(element)), aussen);
}
void element_markiert_zeichnen(int element) {
  const int* knoten = elementknoten_lesen(element);
  // The first node alone decides whether the element counts as represented; the costlier look at
  // all its corners comes last.
  if (!knoten_vertreten(knoten[1]) && !(flaechen_verdecken() && liegt_innen(element)))
    info_element(elementtyp_lesen(element), knoten);
}

// Of a large pick those elements that are seen from outside, and the constraints. Determined once for each record.
struct Auswahlhuelle {
  std::int64_t stand;
  // Constraints first, as negative numbers, then the elements.
  std::vector<int> teile;
};
// A record that changes gets a further entry, and the old one stays until viewer_info_zeichnen
// meets an empty journal.
std::vector<Auswahlhuelle> auswahlhuellen;
// The reference holds only until the next hull is added, because the vector may then move its
// entries; elemente_zeigen uses it up at once.
const std::vector<int>& auswahlhuelle(const Eintrag& e, const Vorschau& v) {
  const auto vorhandene = std::ranges::find(auswahlhuellen, e.stand, &Auswahlhuelle::stand);
  if (vorhandene != auswahlhuellen.end()) return vorhandene->teile;
  std::vector<int> elemente, mpcs;
  liste_besuchen(e, v, [&](int i) {
    if (e[i] > 0 && e[i] <= element_anzahl()) elemente.push_back(e[i]);
    if (e[i] < 0 && e[i] >= -mpc_anzahl()) mpcs.push_back(e[i]);
  });
  std::ranges::sort(elemente);
  const std::vector<int> aussen = aeussere_der_auswahl(elemente);
  mpcs.insert(mpcs.end(), aussen.begin(), aussen.end());
  return auswahlhuellen.emplace_back(e.stand, mpcs).teile;
}

}  // namespace

void knoten_zeigen(const Eintrag& e, const Vorschau& v) {
  liste_besuchen(e, v, [&](int i) { viewer_info_knoten(e[i], e[2] & v.beschriftung); });
}
void punkte_zeigen(const Eintrag& e, const Vorschau& v) {
  liste_besuchen(e, v, [&](int i) { punkt(e.punkt(i)); });
}
void elemente_zeigen(const Eintrag& e, const Vorschau& v) {
  constexpr int viele = 10000;
  const auto zeichnen = [&](int teil) {
    teil > 0 ? viewer_info_element(teil, e[2] & v.beschriftung) : info_mpc(-std::max(teil, -mpc_anzahl()));
  };
  // The limit counts words, with key and count among them: 9998 values make 10000 words and are
  // still drawn one by one, 9999 values go through the hull.
  if (e.ende() > viele) return (void)std::ranges::for_each(auswahlhuelle(e, v), zeichnen);
  liste_besuchen(e, v, [&](int i) { zeichnen(e[i]); });
}
void kopplungen_zeigen(const Eintrag& e, const Vorschau& v) {
  liste_besuchen(e, v, [&](int i) {
    info_mpc(e[i]);
    if (e[i] < 1 || e[i] > mpc_anzahl() || !(e[2] & v.beschriftung)) return;
    const int* paare = mpcknoten_lesen(e[i]);
    // The nodes stand at the odd places: with paare[0] = 4, paare[1] and paare[3] get labels.
    for (int k = 1; k <= paare[0]; k += 2) schrift(ort(paare[k]), std::to_string(knotennummer_lesen(paare[k])));
  });
}
void seiten_zeigen(const Eintrag& e, const Vorschau& v) {
  // The row must have a step of 2. A side missing at the end of the record reads as 0.
  liste_besuchen(e, v, [&](int i) { viewer_info_elementseite(e[i], e[i + 1], e[2] & v.beschriftung); });
}
void bedingungen_zeigen(const Eintrag& e, const Vorschau& v) {
  liste_besuchen(e, v, [&](int i) {
    if (e[i] < 1 || e[i] > randbedingungen_anzahl()) return;
    const int *b = randbedingungen_lesen(e[i]), beschriftung = e[2] & v.beschriftung;
    // The order of the cases matters: a face load must come before the general element case, or
    // its element could be drawn whole instead of the side in RW_STELLE.
    if (randbedingungsart(b[RW_TYP]).ziel == ZIEL_KNOTEN)
      viewer_info_knoten(e[i + 1], beschriftung);
    else if (b[RW_TYP] == R_FLAECHENLAST)
      viewer_info_elementseite(e[i + 1], b[RW_STELLE], beschriftung);
    else if (randbedingungsart(b[RW_TYP]).ziel == ZIEL_ELEMENT)
      viewer_info_element(e[i + 1], beschriftung);
  });
}

namespace {

// Of no dialog: chains of edges, and the value under the pointer.
constexpr Vorschau allgemeine[] = {{.key = 101, .bis = 102, .farbe = INFO_ZUG, .liste = knoten_zeigen},
                                   {.key = 901, .farbe = INFO_GEWAEHLT, .form = wertanzeige_zeichnen}};
// Found by no search for a key; vorschau_zu returns it directly.
constexpr Vorschau neues_netz = {.key = 0, .nummer = zuwachs_zeichnen};

const Vorschau* zeile_suchen(std::span<const Vorschau> zeilen, int key) {
  // A row without `bis` has 0 there, so the maximum makes it match its own key alone: 901 to 901,
  // but 101 to 102 for the chains. The first matching row wins.
  const auto v = std::ranges::find_if(zeilen, [key](const Vorschau& r) { return key >= r.key && key <= std::max(r.key, r.bis); });
  return v == zeilen.end() ? nullptr : &*v;
}

}  // namespace

const Vorschau* vorschau_zu(int eintrag) {
  const int key = prepostkey(eintrag);
  // The rows of the dialog come first, so they can replace a general row or the drawing of new
  // mesh for the same key. Keys of 0 or less are not asked for new mesh.
  if (const Vorschau* v = zeile_suchen(dialogvorschauen, key)) return v;
  if (const Vorschau* v = zeile_suchen(allgemeine, key)) return v;
  return key > 0 && hat_zuwachs(eintrag) ? &neues_netz : zeile_suchen(uebrige_vorschauen, key);
}

namespace {

// In journal order, so that the newest lies on top. A negated key hides its record.
void eintraege_zeichnen(Tiefe tiefe, bool im_bild) {
  for (int i = 1; i <= prepost_anzahl(); ++i) {
    const Vorschau* v = vorschau_zu(i);
    if (!v || (v->nur_im_bild && !im_bild)) continue;
    // A fresh pen for each record, since functions of the rows change width, depth and colour and
    // would pass them on to the next one. The colour must follow, as this resets it too.
    stift({.tiefe = tiefe, .vorgezogen = Infodarstellung_verschieben_lesen()});
    info_farbe(im_bild && v->bildfarbe >= 0 ? v->bildfarbe : v->farbe);
    if (v->liste) v->liste(eintrag_lesen(i), *v);
    if (v->form) v->form(eintrag_lesen(i));
    if (v->nummer) v->nummer(i);
    if (im_bild && v->bildzusatz) v->bildzusatz(eintrag_lesen(i));
  }
}

}  // namespace

// Each picture for a file pulls the markers a little nearer to the eye than the screen had them, and the screen lets go again.
constexpr float schritt = 0.999f;
void viewer_info_zeichnen(int) {
  if (!prepost_anzahl()) {
    auswahlhuellen.clear();
    return (void)journalzuwachs();  // lets go of what OK has taken
  }
  eintraege_zeichnen(IMMER, false);
  // After the drawing, so that this picture still has the shift it found; info_zeichnen changes it
  // before drawing, so that its own picture has the new one.
  Infodarstellung_verschieben_schreiben(Infodarstellung_verschieben_lesen() / schritt);
}
void info_zeichnen(int) {
  if (!prepost_anzahl()) return;
  Infodarstellung_verschieben_schreiben(Infodarstellung_verschieben_lesen() * schritt);
  // An index and not a pointer, because the list grows while drawing. Pieces before it belong to
  // others and keep their depth.
  const std::size_t anfang = zeichenliste().stuecke.size();
  eintraege_zeichnen(VORNE_ODER_GLEICH, true);
  // Labels stay whole: they would sink into a slanting face, and the number of a solid stands inside it.
  for (Stueck& s : std::span(zeichenliste().stuecke).subspan(anfang))
    if (s.art == SCHRIFTEN) s.stift.tiefe = IMMER;
}

void markierte_knoten_und_elementsets_zeichnen() {
  stift({});
  for (int s = 1; s <= knotenset_anzahl(); ++s)
    if (knotensetdarstellung_lesen(s) & SET_SICHTBAR)
      mitglieder_besuchen(knotensetknoten_lesen(s), knoten_anzahl(), knoten_markiert_zeichnen);
  for (int s = 1; s <= elementset_anzahl(); ++s)
    if (elementsetdarstellung_lesen(s) & SET_SICHTBAR)
      mitglieder_besuchen(elementsetelement_lesen(s), element_anzahl(), element_markiert_zeichnen);
}

void markierte_knoten_und_elemente_darstellen() {
  constexpr int klassen = 10;
  const auto farbe_setzen = [](int klasse) {
    // A class outside 1 to 10 means no mark: the pen stays as it is and the caller draws nothing.
    if (klasse < 1 || klasse > klassen) return false;
    stift().farbe = farbwort(Tolvarefarbe_lesen(klasse));
    return true;
  };
  stift({});
  for (int k = 1; k <= knoten_anzahl(); ++k)
    if (farbe_setzen(knoten_tolvaredarstellen(k))) info_knoten(k, vor_der_flaeche);
  for (int e = 1; e <= element_anzahl(); ++e)
    if (farbe_setzen(element_tolvaredarstellen(e))) element_markiert_zeichnen(e);
}

}  // namespace korvex
