#include "graphics/eintragsbilder.h"

#include <algorithm>
#include <iterator>

#include "graphics/bedingungseintraege.h"
#include "graphics/eintragsformen.h"
#include "graphics/eintragszuwachs.h"
#include "graphics/ergebniseintraege.h"
#include "graphics/geometrieeintraege.h"
#include "graphics/grobhaut.h"
#include "graphics/grundformen.h"
#include "graphics/haut.h"
#include "graphics/kurven.h"
#include "graphics/lebensprotokoll.h"
#include "graphics/modellbild.h"
#include "graphics/netzeintraege.h"
#include "model/einstellungen.h"
#include "model/element.h"
#include "model/knoten.h"
#include "model/mpc.h"
#include "model/oberflaechen.h"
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
  const auto aussen = [&](int k) {
    return static_cast<std::size_t>(k) >= ecken.size() || ecken[static_cast<std::size_t>(k)] != ohne_ecke;
  };
  return elementshow_lesen(element) == 1 && elementgestalt(elementtyp_lesen(element)).dimension == 3 &&
         std::ranges::none_of(zaehlfeld(elementknoten_lesen(element)).subspan(1), aussen);
}
void element_markiert_zeichnen(int element) {
  const int* knoten = elementknoten_lesen(element);
  if (!knoten_vertreten(knoten[1]) && !(flaechen_verdecken() && liegt_innen(element)))
    info_element(elementtyp_lesen(element), knoten);
}

template <class Funktion>
void liste_besuchen(const Eintrag& e, const Vorschau& v, Funktion f) {
  if (v.geschaltet && !e[2]) return;
  for (int i = v.property ? hinter_property(e, 2) : v.erstes; i < e.ende(); i += v.schritt) f(i);
}

// Of a large pick those elements that are seen from outside, and the constraints. Determined once for each record.
struct Auswahlhuelle {
  std::int64_t stand;
  std::vector<int> teile;
};
std::vector<Auswahlhuelle> auswahlhuellen;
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
  if (e.ende() > viele) return (void)std::ranges::for_each(auswahlhuelle(e, v), zeichnen);
  liste_besuchen(e, v, [&](int i) { zeichnen(e[i]); });
}
void kopplungen_zeigen(const Eintrag& e, const Vorschau& v) {
  liste_besuchen(e, v, [&](int i) {
    info_mpc(e[i]);
    if (e[i] < 1 || e[i] > mpc_anzahl() || !(e[2] & v.beschriftung)) return;
    const int* paare = mpcknoten_lesen(e[i]);
    for (int k = 1; k <= paare[0]; k += 2) schrift(ort(paare[k]), std::to_string(knotennummer_lesen(paare[k])));
  });
}
void seiten_zeigen(const Eintrag& e, const Vorschau& v) {
  liste_besuchen(e, v, [&](int i) { viewer_info_elementseite(e[i], e[i + 1], e[2] & v.beschriftung); });
}
void bedingungen_zeigen(const Eintrag& e, const Vorschau& v) {
  liste_besuchen(e, v, [&](int i) {
    if (e[i] < 1 || e[i] > randbedingungen_anzahl()) return;
    const int *b = randbedingungen_lesen(e[i]), beschriftung = e[2] & v.beschriftung;
    if (randbedingungsart(b[RW_TYP]).ziel == ZIEL_KNOTEN)
      for (const int k : zielknoten(b)) viewer_info_knoten(k, beschriftung);
    if (randbedingungsart(b[RW_TYP]).ziel != ZIEL_ELEMENT) return;
    for (const int element : zielelemente(b))
      if (b[RW_TYP] == R_FLAECHENLAST)
        viewer_info_elementseite(element, b[RW_STELLE], beschriftung);
      else
        viewer_info_element(element, beschriftung);
  });
}

namespace {

void seitencodes(const Eintrag& e, const Vorschau& v) {  // element x 10 + side
  liste_besuchen(e, v, [&](int i) { viewer_info_elementseite(e[i] / 10, e[i] % 10, 0); });
}

void gelaendeknoten(const Eintrag& e, const Vorschau& v) {  // of the odd keys
  if (e[0] % 2) knoten_zeigen(e, v);
}

void nummerierte_teile(const Eintrag& e, const Vorschau& v) {
  liste_besuchen(e, v, [&](int i) { viewer_info_element(e[i], e[2] != 0); });
}
void geometrien(const Eintrag& e, const Vorschau& v) {
  liste_besuchen(e, v, [&](int i) { info_geometrie(e[i]); });
}
void flusskanten(const Eintrag& e, const Vorschau& v) {  // of shells; solids have faces
  liste_besuchen(e, v, [&](int i) { info_elementseite(0, e[i], e[i + 1]); });
}
void knoten_oder_sets(const Eintrag& e, const Vorschau& v) {  // a negative number is a set
  liste_besuchen(e, v, [&](int i) {
    if (e[i] > 0) info_knoten(e[i]);
    if (e[i] < 0 && e[i] >= -knotenset_anzahl())
      mitglieder_besuchen(knotensetknoten_lesen(-e[i]), knoten_anzahl(), [](int k) { info_knoten(k); });
  });
}

// {key, n, set, whether its members are numbered}
void knotenset(const Eintrag& e, const Vorschau&) {
  if (e[2] >= 1 && e[2] <= knotenset_anzahl())
    mitglieder_besuchen(knotensetknoten_lesen(e[2]), knoten_anzahl(), [&](int k) { viewer_info_knoten(k, e[3]); });
}
void elementset(const Eintrag& e, const Vorschau&) {
  if (e[2] >= 1 && e[2] <= elementset_anzahl())
    mitglieder_besuchen(elementsetelement_lesen(e[2]), element_anzahl(), [&](int i) { viewer_info_element(i, e[3] != 0); });
}
void property_elemente(const Eintrag& e, const Vorschau&) {
  for (int i = 1; i <= element_anzahl(); ++i)
    if (elementproperty_lesen(i) == e[2]) viewer_info_element(i, 0);
}

void klassen(const Eintrag& e, const Vorschau& v) {  // nodes or elements of the partner product; the key ends in their class
  constexpr Farbe farben[] = {weiss, farbton(0.4f, 0.4f, 0.4f), blau};
  stift().farbe = farben[e[0] % 100];
  (e[0] / 1000 == 100 ? knoten_zeigen : elemente_zeigen)(e, v);
}

// clang-format off
constexpr Vorschau vorschauen[] = {
    {.key = 101, .bis = 102, .farbe = INFO_ZUG, .liste = knoten_zeigen},
    {.key = 901, .farbe = INFO_GEWAEHLT, .form = wertanzeige_zeichnen},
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

constexpr Vorschau neues_netz = {.key = 0, .nummer = zuwachs_zeichnen};

const Vorschau* zeile_suchen(std::span<const Vorschau> zeilen, int key) {
  const auto v = std::ranges::find_if(zeilen, [key](const Vorschau& r) { return key >= r.key && key <= std::max(r.key, r.bis); });
  return v == zeilen.end() ? nullptr : &*v;
}

const Vorschau* vorschau_zu(int eintrag) {
  const int key = prepostkey(eintrag);
  if (const Vorschau* v = zeile_suchen(dialogvorschauen, key)) return v;
  if (const Vorschau* v = zeile_suchen(vorschauen, key)) return v;
  return key > 0 && hat_zuwachs(eintrag) ? &neues_netz : nullptr;
}

// In journal order, so that the newest lies on top. A negated key hides its record.
void eintraege_zeichnen(Tiefe tiefe, bool im_bild) {
  for (int i = 1; i <= prepost_anzahl(); ++i) {
    const Vorschau* v = vorschau_zu(i);
    if (!v || (v->nur_im_bild && !im_bild)) continue;
    stift({.tiefe = tiefe, .vorgezogen = Infodarstellung_verschieben_lesen()});
    info_farbe(v->farbe);
    if (v->liste) v->liste(eintrag_lesen(i), *v);
    if (v->form) v->form(eintrag_lesen(i));
    if (v->nummer) v->nummer(i);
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
  Infodarstellung_verschieben_schreiben(Infodarstellung_verschieben_lesen() / schritt);
}
void info_zeichnen(int) {
  if (!prepost_anzahl()) return;
  Infodarstellung_verschieben_schreiben(Infodarstellung_verschieben_lesen() * schritt);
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
