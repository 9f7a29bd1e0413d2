/*
 * Turns the element cards and SET statements of a NASTRAN deck into elements, rigid links and sets
 * of the model. Each card is assembled into a record, gets its property, is adjusted for beam
 * direction or shell thickness and is then written. What a card gives per element but belongs to
 * the property here ends in copies of that property, shared by elements with equal values. Beam
 * offsets are only noted in the loop and built after it. Nodes must be read before, because grids
 * are looked up by number, and sets come after the elements for the same reason.
 */
#include "formats/nastran_elemente.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <string>
#include <unordered_map>
#include <utility>
#include <vector>

#include "editing/elementbau.h"
#include "formats/fremddatei.h"
#include "formats/fremdquerschnitt.h"
#include "formats/lesemeldungen.h"
#include "formats/nastran_woerter.h"
#include "model/einstellungen.h"
#include "model/element.h"
#include "model/knoten.h"
#include "model/mpc.h"
#include "model/nummernkarte.h"
#include "model/property.h"
#include "model/protokoll.h"
#include "model/sets.h"
#include "model/topologie.h"

namespace korvex {

namespace {

const Elementkarte* elementkarte(std::uint64_t name) {
  const auto* karte = std::ranges::find(elementkarten, name, &Elementkarte::kennung);
  return karte == std::end(elementkarten) ? nullptr : karte;
}

// The first plane element tells the plane of the model.
void rotationssymmetrie_bestimmen(std::span<const int> knoten) {
  const auto null = [&](int achse) {
    return std::ranges::all_of(knoten, [=](int k) { return std::abs(knotenkoordinaten(k)[achse]) < 1e-6f; });
  };
  constexpr int xz_ebene = 1, xy_ebene = 2;
  // The plane is xy only when each z is below 1e-6 in size and some y is not; everything else
  // counts as xz.
  rotationssymmetrisch_schreiben(null(2) && !null(1) ? xy_ebene : xz_ebene);
}

// The node numbers of a card, as many as its element can have.
void grids_lesen(const Elementkarte& karte, const Kartenfelder& f, std::vector<int>& grids) {
  grids.resize(static_cast<std::size_t>(elementgestalt(karte.typ).knoten));
  // A plane element is stored with each of its grids twice: for a shape of 8 nodes the card holds
  // 4, and places 4 to 7 repeat fields 3 to 6.
  const std::size_t verschiedene = karte.eben ? grids.size() / 2 : grids.size();
  for (std::size_t i = 0; i < grids.size(); ++i) grids[i] = fremdganzzahl(f[3 + i % verschiedene]);
}

// Without a number it is the property that has that of the element. One that the deck does not define is made.
int elementproperty(Propertyverzeichnis& properties, const Kartenfelder& f, int typ) {
  const int eigene = fremdganzzahl(f[1]);
  const int nummer = f[2].empty() && properties.contains({0, eigene}) ? eigene : fremdganzzahl(f[2]);
  // An entry for this type of element goes before the general one under 0. The property made below
  // is stored under its number, so the next element of this type that names it finds it.
  for (const int art : {propertytyp_des_elements(typ), 0})
    if (const auto eintrag = properties.find({art, nummer}); eintrag != properties.end()) return eintrag->second;
  return properties[{propertytyp_des_elements(typ), nummer}] = zusatzproperty_bestimmen(typ, nummer);
}

// ---- What other programs give an element, and belongs to its property here

std::string freier_name(int property, std::size_t nummer) {
  const std::string name = std::string(propertyname(property)) + "_" + std::to_string(nummer);
  return propertynummer_bestimmen(name) ? freier_name(property, nummer + 1) : name;
}

// For each property those that its elements have: itself, and copies of it, PBAR_2_2 and so on.
using Propertyvarianten = std::unordered_map<int, std::vector<int>>;

// The first variant is the deck's own property, which is changed in place unless the caller has
// entered it in the list beforehand. Each further set of values gets a copy, numbered from 2.
// Since the search comes first, elements with the same values share one variant.
template <class Passt, class Setzen>
int propertyvariante(Propertyvarianten& alle, int property, Passt passt, Setzen setzen) {
  std::vector<int>& varianten = alle[property];
  for (int p : varianten)
    if (passt(propertywerte_lesen(p))) return p;
  varianten.push_back(varianten.empty() ? property : property_kopieren(property, freier_name(property, varianten.size() + 1)));
  setzen(propertywerte_lesen(varianten.back()));
  return varianten.back();
}

// ---- The direction of a beam

// "GGG": the direction and the offsets of both ends count along the axes of their nodes, which is the rule. "B" stands for
// those of the basic system, "O" for those of the beam.
constexpr std::size_t achsenfeld = 8;

// "CBAR, 7, 2, 11, 12, 0., 1., 0." gives a vector, "CBAR, 7, 2, 11, 12, 13" a grid to which it points from the first node.
Vektor balkenrichtung(const Karte& karte, const Kartenfelder& f, int erster_knoten, const Knotensysteme& systeme) {
  // A number with a point is a coordinate, so "13" alone is a grid and "13." a vector along x.
  const bool grid = f[5].find('.') == std::string_view::npos && f[6].empty() && f[7].empty();
  if (!grid) {
    const Vektor v = {fremdzahl(f[5]), fremdzahl(f[6]), fremdzahl(f[7])};
    return beginnt_mit(f[achsenfeld], "B") ? v : aus_knotenachsen(systeme, erster_knoten, v);
  }
  const int nummer = fremdganzzahl(f[5]), ziel = interne_knotennummer[nummer];
  if (nummer && !ziel) auslassung(ANDERE_STEIFIGKEIT, karte, ohne_knoten);
  return ziel ? knotenort(ziel) - knotenort(erster_knoten) : Vektor{};
}

int balkenproperty(Propertyvarianten& varianten, int property, const Vektor& richtung, const int* knoten) {
  const Vektor balken = knotenort(knoten[1]) - knotenort(knoten[0]);
  // The cross product is zero when the direction is missing or runs along the beam; neither says
  // how the section lies, so the property stays as it is.
  const bool bestimmt = laenge(kreuzprodukt(balken, richtung)) > 0;
  if (!bestimmt || propertytyp_lesen(property) != PROPERTY_BALKEN || querschnitt_drehbar(propertywerte_lesen(property)))
    return property;
  const Vektor achse = normiert(balken);
  return propertyvariante(
      varianten, property, [&](const int* werte) { return querschnittsrichtung_passt(werte, achse, richtung); },
      [&](int* werte) { querschnittsrichtung_setzen(werte, richtung); });
}

// ---- The thickness of a shell at its corners

// Where a card tells that the values are shares of the thickness that the property has.
constexpr std::size_t anteilsfeld(int typ) { return typ == E_VIERECK8 ? 17 : typ == E_DREIECK6 ? 14 : 10; }

// One thickness for the whole element: the mean of the corners. 0 = that of the property.
float schalendicke(const Karte& karte, const Kartenfelder& f, int typ, float dicke_der_property) {
  constexpr std::size_t erste_ecke = 11;
  constexpr float gleich = 1e-3f;
  const std::size_t ecken = static_cast<std::size_t>(elementgestalt(typ).ecken);
  const float einheit = fremdganzzahl(f[anteilsfeld(typ)]) == 1 ? dicke_der_property : 1;
  float kleinste = 0, groesste = 0, summe = 0;
  bool gegeben = false;
  for (std::size_t i = 0; i < ecken; ++i) {
    const std::string_view feld = f[erste_ecke + i];
    // An empty corner has the thickness of the property and is not scaled. With a property
    // thickness of 2, shares switched on and 0.5 in the first two corners of a quadrilateral, the
    // corners have 1, 1, 2, 2: the mean is 1.5, and the difference is reported.
    const float dicke = feld.empty() ? dicke_der_property : einheit * fremdzahl(feld);
    gegeben |= !feld.empty();
    kleinste = i == 0 ? dicke : std::min(kleinste, dicke);
    groesste = std::max(groesste, dicke);
    summe += dicke;
  }
  if (!gegeben) return 0;
  if (groesste - kleinste > gleich * groesste) auslassung(ANDERE_STEIFIGKEIT, karte, "mit ungleicher Dicke");
  return summe / static_cast<float>(ecken);
}

int schalenproperty(Propertyvarianten& varianten, int property, const Karte& karte, const Kartenfelder& f, int typ) {
  constexpr float gleich = 1e-4f;
  if (propertytyp_lesen(property) != PROPERTY_SCHALE || propertymaterial_lesen(property) < 0) return property;
  const float vorgabe = i2f(&propertywerte_lesen(property)[1]), dicke = schalendicke(karte, f, typ, vorgabe);
  if (dicke <= 0) return property;
  // Enters the deck's own property as the first variant, so that propertyvariante compares it and
  // does not overwrite it; elements without corner values still rely on its thickness.
  varianten.try_emplace(property, 1, property);  // the others have the thickness of the deck's own
  // Word 1 holds the thickness as the bits of a float. The tolerance is relative: at 2.0 a
  // difference of up to 0.0002 still shares the variant.
  return propertyvariante(
      varianten, property, [=](const int* werte) { return std::abs(i2f(&werte[1]) - dicke) <= gleich * dicke; },
      [=](int* werte) { werte[1] = float2integer(dicke); });
}

// ---- Offsets

// The second line of a beam: pin flags, and vectors from each grid to the end of the beam. A rigid link joins both.
constexpr std::size_t gelenkfelder = 9, versatzfelder = 11;

// Makes a node at the grid plus its offset, ties the two with a rigid link and returns the new
// node's index for the element. The caller's two counters go up by one, so the next end gets
// numbers of its own.
int versetztes_ende(int knoten, const Vektor& versatz, int& knotennummer, int& mpcnummer) {
  float xyz[3];
  ablegen(knotenort(knoten) + versatz, xyz);
  const int ende = knoten_schreiben(knotennummer++, xyz);
  const int hebel[] = {MPC_RBE2, 63, 0, mpcnummer, 4, knoten, float2integer(-1), ende, float2integer(1)};
  mpc_schreiben(hebel);
  const std::string name = "VERSATZ_" + std::to_string(mpcnummer++);
  mpcnamen_schreiben(name, name);
  return ende;
}

using Balkenversaetze = std::vector<std::pair<int, std::array<Vektor, 2>>>;  // elements, and the offsets of their ends

void versatz_vormerken(Balkenversaetze& v, int element, const Karte& karte, const Kartenfelder& f, const Knotensysteme& systeme) {
  // End 0 reads fields 11 to 13, end 1 fields 14 to 16. The node stands one place further than the
  // end, because word 0 of the list is the count.
  const auto versatz = [&](std::size_t ende) {
    const std::size_t i = versatzfelder + 3 * ende;
    const Vektor am_knoten = {fremdzahl(f[i]), fremdzahl(f[i + 1]), fremdzahl(f[i + 2])};
    return aus_knotenachsen(systeme, elementknoten_lesen(element)[ende + 1], am_knoten);
  };
  const std::array<Vektor, 2> enden = {versatz(0), versatz(1)};
  if (fremdganzzahl(f[gelenkfelder]) || fremdganzzahl(f[gelenkfelder + 1]))
    auslassung(ANDERE_STEIFIGKEIT, "Gelenke von Balken", karte.zeile);
  if (laenge(enden[0]) == 0 && laenge(enden[1]) == 0) return;
  const std::string_view achsen = f[achsenfeld];
  // The first letter concerns the direction only and is ignored here: "BGG" is taken, while "GOO"
  // is reported and the beam stays on its grids.
  if (!achsen.empty() && !gleiches_wort(achsen.substr(1), "GG"))
    return auslassung(ANDERE_STEIFIGKEIT, "Balkenversatz " + std::string(achsen), karte.zeile);
  v.push_back({element, enden});
}

void versaetze_anlegen(const Balkenversaetze& v) {
  if (v.empty()) return;
  // Known only when all elements are written, which is why the offsets wait in a list. Links are
  // numbered above the highest element, so the two do not clash.
  int knotennummer = maximale_knotennummer_bestimmen() + 1, mpcnummer = maximale_elementnummer_bestimmen() + 1;
  for (const auto& [element, enden] : v)
    for (std::size_t i = 0; i < 2; ++i)
      if (laenge(enden[i]) > 0) {
        const int ende = versetztes_ende(elementknoten_lesen(element)[i + 1], enden[i], knotennummer, mpcnummer);
        elementknoten_lesen(element)[i + 1] = ende;
      }
}

// ---- Sets

struct Setart {
  std::string_view inhalt, schluessel, standard;
  Speicherart sets, mitglieder;
  const Nummernkarte& nummern;
};

void set_einlesen(const Karte& anweisung, const Setart& art, int nummer, std::span<const std::string_view> felder) {
  if (nummer <= 0) nummer = satz_anzahl(speicher[art.sets]) + 1;
  set_schreiben(speicher[art.sets], name_im_kommentar_lesen(anweisung, {art.schluessel}, art.standard, nummer));
  std::vector<int> neue;
  for (std::string_view feld : felder) {
    const int index = art.nummern[fremdganzzahl(feld)];
    // The marks remember what this set has already, so 17, 18, 17 gives two members; they are
    // taken back at the end for the next set. An index of 0 means that no such node or element was
    // read.
    if (!index || satz_markieren(speicher[art.mitglieder], index, 0)) continue;
    satz_markieren(speicher[art.mitglieder], index, GEWAEHLT);
    neue.push_back(index);
  }
  for (int index : neue) {
    setmitglied_schreiben(speicher[art.sets], index);
    satz_markieren(speicher[art.mitglieder], index, -1);
  }
}

}  // namespace

void nastranelemente_einlesen(Propertyverzeichnis properties, const Knotensysteme& systeme) {
  const int erstes = element_anzahl() + 1;
  saetze_erwarten(speicher[ELEMENTE], std::ranges::count_if(nastrankarten(), elementkarte, &Karte::name), 15);
  bool ebene_bekannt = false;
  std::vector<int> grids, satz;
  Propertyvarianten varianten;
  Balkenversaetze versaetze;
  Kartenfelder f;
  for (const Karte& karte : nastrankarten()) {
    const Elementkarte* art = elementkarte(karte.name);
    if (!art) continue;
    karte_lesen(karte, f);
    grids_lesen(*art, f, grids);
    if (!nastranelement_zusammenstellen(art->typ, fremdganzzahl(f[1]), grids, satz)) {
      auslassung(AUSGELASSENES_ELEMENT, karte, ohne_knoten);
      continue;
    }
    const auto mitten = std::span(grids).subspan(static_cast<std::size_t>(elementgestalt(art->typ).ecken));
    const auto fehlende = std::ranges::count(mitten, 0);
    // No mid node at all is a linear card and all of them a full one; only a mix loses nodes. With
    // 3 of 4 given the element becomes linear, and that is reported.
    if (fehlende > 0 && fehlende < std::ssize(mitten)) auslassung(ANDERE_STEIFIGKEIT, karte, ohne_mitten);  // it is linear now
    satz[2] = elementproperty(properties, f, satz[0]);
    if (satz[0] == E_BALKEN)
      satz[2] = balkenproperty(varianten, satz[2], balkenrichtung(karte, f, satz[4], systeme), satz.data() + 4);
    // The card's type is passed, not that of the record: where the thickness fields stand depends
    // on the card, even when the element has become linear.
    if (ist_schale(satz[0])) satz[2] = schalenproperty(varianten, satz[2], karte, f, art->typ);
    const int element = element_schreiben(satz.data());
    if (satz[0] == E_BALKEN) versatz_vormerken(versaetze, element, karte, f, systeme);
    if (art->eben && !ebene_bekannt) rotationssymmetrie_bestimmen(std::span(satz).subspan(4));
    ebene_bekannt |= art->eben;
  }
  versaetze_anlegen(versaetze);
  elementnummern_anlegen(erstes);
  debug("    " + std::to_string(element_anzahl() - erstes + 1) + " Elemente eingelesen");
}

bool nastranelement_zusammenstellen(int typ, int nummer, std::span<const int> grids, std::vector<int>& satz) {
  const Elementgestalt& voll = elementgestalt(typ);
  if (std::ranges::count(grids.subspan(static_cast<std::size_t>(voll.ecken)), 0)) typ = elementgestalt(typ).linear;
  const int anzahl = elementgestalt(typ).knoten;
  // Type, number, property and count, then the nodes from word 4. The caller fills in the
  // property, which is 0 until then.
  satz.assign({typ, nummer, 0, anzahl});
  for (int grid : grids.first(static_cast<std::size_t>(anzahl))) {
    satz.push_back(interne_knotennummer[grid]);
    // A corner that is blank or unknown ends the assembly; `satz` is then incomplete and must not
    // be written.
    if (!satz.back()) return false;
  }
  nastran_kanten_tauschen(typ, satz.data() + 4);
  umgestuelpte_knoten_anpassen(satz.data());
  return true;
}

// SET 1 = GRID POINTS, 17, 18, or SET 1 = 17, 18 below "$ NSET=Rand". Without either nobody knows what the numbers are.
void nastranset_einlesen() {
  const Setart arten[] = {
      {"GRID POINTS", "NSET", "Knotenset", KNOTENSETS, KNOTEN, interne_knotennummer},
      {"ELEMENTS", "ELSET", "Elementset", ELEMENTSETS, ELEMENTE, interne_elementnummer},
  };
  std::vector<std::string_view> felder;
  for (const Karte& anweisung : nastransteuerung()) {
    if (anweisung.name != kartenname("SET")) continue;
    anweisung_lesen(anweisung, felder);
    const std::string_view kopf = felder[0].substr(0, felder[0].find('='));
    if (kopf.size() == felder[0].size()) continue;
    felder[0] = gekuerzt(felder[0].substr(kopf.size() + 1));
    // With a number right behind '=' the kind must come from the comment above; "SET 1 = GRID
    // POINTS, 17, 18" names it itself.
    const bool nummern = fremdganzzahl(felder[0]) > 0;
    for (const Setart& art : arten)
      if (nummern ? !name_im_kommentar_suchen(anweisung, {art.schluessel}).empty() : beginnt_mit(felder[0], art.inhalt))
        set_einlesen(anweisung, art, fremdganzzahl(gekuerzt(kopf.substr(3))), felder);
  }
}

}  // namespace korvex
