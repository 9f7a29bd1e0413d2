/*
 * Turns the node and element commands of an ANSYS archive, single or in blocks, into nodes,
 * elements and element sets of the model. Nodes must be read first: elements name theirs by file
 * number and find them through interne_knotennummer, which is complete only when
 * ansysknoten_einlesen returns. Elements follow the order of the commands, since TYPE, MAT, REAL,
 * SECNUM and the selection act on what comes after them. Single and block elements meet in
 * element_aufnehmen, which fits the nodes to the element form, asks ansys_property.cpp for the
 * property and writes the element.
 */
#include "formats/ansys_netz.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>
#include <set>
#include <string>

#include "formats/ansys_befehle.h"
#include "formats/fremddatei.h"
#include "model/element.h"
#include "model/knoten.h"
#include "model/nummernkarte.h"
#include "model/protokoll.h"
#include "model/sets.h"
#include "model/verweise.h"

namespace korvex {

namespace {

using Felder = std::vector<std::string_view>;
constexpr int elementwoerter = 15;  // of one with eight nodes

// ---- Nodes

void knoten_aufnehmen(Ansysknotenachsen& achsen, int nummer, const std::array<float, 3>& xyz,
                      const std::array<float, 3>& winkel) {
  if (nummer <= 0) return;
  const int knoten = knoten_schreiben(nummer, xyz.data());
  if (std::ranges::any_of(winkel, [](float w) { return w != 0; })) achsen[knoten] = ansysachsen_bestimmen(winkel);
}

// N,17,x,y,z or N,R5.3,LOC,17,0,0.0,x,y,z; there may be one more field before the number. N,R5.3,ANG turns the last node.
void knotenbefehl_einlesen(Ansysknotenachsen& achsen, const Felder& f) {
  // In the plain form the number is f[1] and x is f[2]. With N,R5.3,LOC,17,0,0.0,x,y,z the number
  // is f[3] and x is f[6]; where f[3] reads as 0 the number is taken from f[4] and x from f[7].
  std::size_t nummer = 1, abstand = 1;
  if (ist_archivform(f[1])) {
    nummer = fremdganzzahl(f[3]) ? 3 : 4;
    abstand = 3;
  }
  const std::size_t x = nummer + abstand;
  const auto drei = [&](std::size_t i) { return std::array{fremdzahl(f[i]), fremdzahl(f[i + 1]), fremdzahl(f[i + 2])}; };
  // ANG turns the node with the highest index, so the commands must be handled in file order,
  // before another node is written.
  if (abstand == 3 && gleiches_wort(f[2], "ANG")) {
    if (const std::array<float, 3> winkel = drei(x); winkel != std::array<float, 3>{} && knoten_anzahl() > 0)
      achsen[knoten_anzahl()] = ansysachsen_bestimmen(winkel);
    return;
  }
  // Only the plain form has angles behind the coordinates; with LOC they are 0 here and come by
  // ANG.
  knoten_aufnehmen(achsen, fremdganzzahl(f[nummer]), drei(x), abstand == 1 ? drei(x + 3) : std::array<float, 3>{});
}

void knotenblock_einlesen(Ansysknotenachsen& achsen, const Ansysbefehl& befehl) {
  saetze_erwarten(speicher[KNOTEN], befehl.letzte - befehl.zeile, knotenwoerter);
  Zahlenblock block = zahlenblock(befehl);
  std::size_t x = 0;
  while (zahlenzeile_lesen(block) && spaltenganzzahl(block, 1) != blockende) {
    if (x == 0) {
      // Coordinates begin at the first real column, however many integer columns stand before it.
      // With three of them the index is 3 and x becomes 4, as spaltenzahl counts from 1. It is
      // looked up once for the block, since x is never 0 afterwards.
      const auto reelle = std::ranges::find(block.spalten, true, &Spalte::reell);
      x = reelle == block.spalten.end() ? 4 : static_cast<std::size_t>(reelle - block.spalten.begin()) + 1;
    }
    const auto drei = [&](std::size_t i) {
      return std::array{spaltenzahl(block, i), spaltenzahl(block, i + 1), spaltenzahl(block, i + 2)};
    };
    knoten_aufnehmen(achsen, spaltenganzzahl(block, 1), drei(x), drei(x + 3));
  }
}

// ---- Elements

using Ansysknoten = std::array<int, 20>;  // first their numbers, then their indices

// What the commands hand on to later ones. satz is the record being built:
// ansys_elementknoten_anpassen must have filled it before element_aufnehmen puts the number in [1]
// and the property in [2].
struct Elementleser {
  Ansysmerkmale merkmale;
  Elementattribute attribute;  // of TYPE, MAT, REAL and SECNUM
  Elementattribute letzte;     // of the last element that is no beam, and its property
  int letzte_property = 0;
  Ansysbefehl befehl = {};    // that is read; in a block with the line of the element
  int erstes_gewaehltes = 0;  // from this element on all are selected; 0 = it is not known which are
  std::vector<int> satz;
  std::set<int> mit_druck = {};  // numbers
  Ansyselemente ergebnis = {};
};

// Without an orientation node the axis y of a beam is parallel to the plane x-y, or to y where the beam stands upright.
Balkenachsen uebliche_balkenachsen(const Vektor& d) {
  // quer is as long as the sine of the angle between the beam and the global z, so the limit below
  // catches beams that are almost upright. A beam along x gets y = (0,1,0) and z = (0,0,1); an
  // upright one gets z = (-1,0,0).
  const Vektor x = normiert(d), quer = kreuzprodukt({0, 0, 1}, x);
  constexpr double aufrecht = 1e-4;
  return {x, kreuzprodukt(x, laenge(quer) > aufrecht ? normiert(quer) : Vektor{0, 1, 0})};
}

// Takes indices, not file numbers: two ends and perhaps an orientation node. Empty axes mean that
// no direction can be told; richtung_egal then lets the beam share a property whatever its
// direction.
Balkenachsen balkenachsen(const Ansysknoten& knoten) {
  const auto ort = [&](std::size_t i) { return knotenort(knoten[i]); };
  const Vektor d = ort(1) - ort(0);
  if (laenge(d) == 0) return {};
  if (!knoten[2]) return uebliche_balkenachsen(d);
  const Vektor k = ort(2) - ort(0);
  // What is left of k without its part along the beam: d = (2,0,0) and k = (1,0,3) leave (0,0,3),
  // so z = (0,0,1). If almost nothing is left, the third node lies on the line of the beam; the
  // limit is relative to k, so units do not matter.
  const Vektor x = normiert(d), z = k - punktprodukt(k, x) * x;
  constexpr double auf_der_achse = 1e-6;
  return laenge(z) > auf_der_achse * laenge(k) ? Balkenachsen{x, normiert(z)} : Balkenachsen{};
}

// Goes past the memory of elementproperty, because two beams with the same attributes may need
// different properties when they lie in different directions.
int balkenproperty(Elementleser& leser, const Elementattribute& attribute, const Ansysknoten& knoten) {
  if (knoten[2]) leser.ergebnis.orientierungsknoten.push_back(knoten[2]);
  return ansys_property_bestimmen(leser.merkmale, attribute, leser.befehl.zeile, balkenachsen(knoten));
}

// Neighbouring elements mostly share their attributes, so the last answer is kept and the search
// saved. 0 means that there is none yet.
int elementproperty(Elementleser& leser, const Elementattribute& attribute) {
  if (leser.letzte_property && attribute == leser.letzte) return leser.letzte_property;
  leser.letzte = attribute;
  return leser.letzte_property = ansys_property_bestimmen(leser.merkmale, attribute, leser.befehl.zeile);
}

// Mass elements often stand for a point alone, such as the reference node of a coupling.
void ungelesenes_element_nennen(const Elementleser& leser, const Elementattribute& attribute) {
  const int zeile = leser.befehl.zeile;
  const auto art = leser.merkmale.elementtypen.find(attribute.typ);
  const int nummer = art == leser.merkmale.elementtypen.end() ? 0 : art->second;
  // A point mass whose real constants are all 0 or not given adds nothing, and is passed over
  // without a message.
  if (nummer == MASS21 && !leser.merkmale.belegte_realwerte.contains(attribute.real)) return;
  if (nummer == MASS21) return auslassung(AUSGELASSENE_MASSE, "MASS21", zeile);
  const std::string name = nummer == 0                               ? "ohne ET"
                           : nummer == PLANE182_ROTATIONSSYMMETRISCH ? "182, rotationssymmetrisch"
                                                                     : std::to_string(nummer);
  auslassung(AUSGELASSENES_ELEMENT, "Elementtyp " + name, zeile);
}

// Works on a copy, as sorting destroys the order of the nodes. Zeros are empty places and sort to
// the front, where they count as one value that is taken off again: 5, 7, 9, 9, 0 gives 3.
int verschiedene(Ansysknoten knoten) {
  std::ranges::sort(knoten);
  return static_cast<int>(std::unique(knoten.begin(), knoten.end()) - knoten.begin()) - (knoten[0] == 0);
}

// The nodes come as file numbers. They are counted before they become indices, because a number
// without a node turns into 0 and the loss shows only by comparing: ten named and nine found is
// reported, yet the element is still written.
void element_aufnehmen(Elementleser& leser, const Elementattribute& attribute, int nummer, Ansysknoten knoten) {
  if (nummer == 0) return;
  const Ansyselementart* art = ansyselementtyp_bestimmen(leser.merkmale, attribute.typ);
  if (!art) return ungelesenes_element_nennen(leser, attribute);
  const auto genannte = std::ranges::count_if(knoten, [](int k) { return k != 0; });
  std::ranges::transform(knoten, knoten.begin(), [](int k) { return interne_knotennummer[k]; });
  const std::string_view fehler = ansys_elementknoten_anpassen(*art, knoten, leser.satz);
  if (!fehler.empty()) return auslassung(AUSGELASSENES_ELEMENT, leser.befehl, fehler);
  if (std::ranges::count_if(knoten, [](int k) { return k != 0; }) < genannte)  // a mid-side node, or where a beam points to
    auslassung(ANDERE_STEIFIGKEIT, leser.befehl, ohne_knoten);
  else if (art->form != ANSYS_LINIE && verschiedene(knoten) > leser.satz[3])  // it is linear now
    auslassung(ANDERE_STEIFIGKEIT, leser.befehl, ohne_mitten);
  leser.satz[1] = nummer;
  leser.satz[2] = art->form == ANSYS_LINIE ? balkenproperty(leser, attribute, knoten) : elementproperty(leser, attribute);
  const int element = element_schreiben(leser.satz.data());
  // Only the corners are kept for the pressures. With a tetrahedron the places 4 to 7 stay 0, as a
  // new entry of the map begins with zeros.
  const int ecken = art->form == ANSYS_TETRAEDER ? 4 : 8;  // what follows lies on the edges
  if (!leser.mit_druck.contains(nummer)) return;
  std::copy_n(knoten.begin(), ecken, leser.ergebnis.druckecken[element].begin());
  if (art->nummer == PLANE182 || art->nummer == PLANE183) leser.ergebnis.ebene.insert(element);
}

// EN,17, nodes 1 to 8, and the others in EMORE. In EN,R5.5,ATTR and EN,R5.5,NODE an archive without blocks has them otherwise.
void elementbefehl_einlesen(Elementleser& leser, Felder& f, const Ansysbefehl* naechster) {
  // ATTR is passed over silently, so that an element in this form is named once, by its NODE.
  if (gleiches_wort(f[2], "ATTR")) return;
  if (gleiches_wort(f[2], "NODE")) return auslassung(AUSGELASSENES_ELEMENT, leser.befehl, f[1]);
  Ansysknoten knoten{};
  const int nummer = fremdganzzahl(f[1]);
  for (std::size_t i = 0; i < 8; ++i) knoten[i] = fremdganzzahl(f[2 + i]);
  // Only an EMORE directly behind belongs to this element. Reading it overwrites f, so the number
  // and the first eight nodes must have been taken before.
  if (naechster && naechster->art == A_EMORE) {
    befehl_lesen(*naechster, f);
    for (std::size_t i = 0; i < 12; ++i) knoten[8 + i] = fremdganzzahl(f[1 + i]);
  }
  element_aufnehmen(leser, leser.attribute, nummer, knoten);
}

// Columns: 1 material, 2 type, 3 real constants, 4 section, 9 count of the nodes, 11 number, 12 to 19 the first nodes. The
// others follow on a second line.
void elementblock_einlesen(Elementleser& leser, const Ansysbefehl& befehl) {
  saetze_erwarten(speicher[ELEMENTE], befehl.letzte - befehl.zeile, elementwoerter);
  Zahlenblock block = zahlenblock(befehl);
  while (zahlenzeile_lesen(block) && spaltenganzzahl(block, 1) != blockende) {
    const auto spalte = [&](std::size_t i) { return spaltenganzzahl(block, i); };
    // Messages then point to the line of the element instead of the head of the block.
    leser.befehl.zeile = block.zeile;
    // Elements in a block bring their own attributes, and those set by TYPE or MAT do not count.
    // Type comes first here, but second in the columns.
    const Elementattribute attribute{spalte(2), spalte(1), spalte(3), spalte(4)};
    const int anzahl = spalte(9), nummer = spalte(11);
    Ansysknoten knoten{};
    for (std::size_t i = 0; i < 8; ++i) knoten[i] = spalte(12 + i);
    // The second line must be consumed even if its nodes are not needed, or it would be taken for
    // the next element.
    if (anzahl > 8 && zahlenzeile_lesen(block))
      for (std::size_t i = 0; i < 12; ++i) knoten[8 + i] = spalte(1 + i);
    // A triangle with mid-side nodes becomes a quadrilateral with eight, whose third and fourth
    // corners coincide, as does the middle between them: 11,12,13,14,15,16 gives
    // 11,12,13,13,14,15,13,16.
    if (anzahl == 6) knoten = {knoten[0], knoten[1], knoten[2], knoten[2], knoten[3], knoten[4], knoten[2], knoten[5]};
    if (anzahl > 0) element_aufnehmen(leser, attribute, nummer, knoten);
  }
}

// A block without the word SOLID is in other columns, and holds contact and surface elements.
bool ist_netzblock(const Felder& f) { return gleiches_wort(f[2], "SOLID"); }

// ---- Components of what has just been read
//
//   EBLOCK ...  CM,DECKEL,ELEM  ESEL,NONE  EBLOCK ...  CM,FLANSCH,ELEM  ESEL,ALL

void auswahl_beachten(Elementleser& leser, int erstes, const Felder& f) {
  // New elements join the selection, so after ESEL,NONE it is just what follows: with 100 elements
  // present it begins at 101, and a CM after 50 more takes 101 to 150. Another selection cannot be
  // followed and gives 0, until ALL or NONE comes.
  const bool alle = gleiches_wort(f[0], "ALLSEL") || (gleiches_wort(f[0], "ESEL") && gleiches_wort(f[1], "ALL"));
  const bool keine = gleiches_wort(f[0], "ESEL") && gleiches_wort(f[1], "NONE");
  leser.erstes_gewaehltes = alle ? erstes : keine ? element_anzahl() + 1 : 0;
}

void komponente_aufnehmen(const Elementleser& leser, const Felder& f) {
  if (!beginnt_mit(f[2], "ELEM") || leser.erstes_gewaehltes == 0) return;
  elementset_schreiben(f[1]);
  for (int e = leser.erstes_gewaehltes; e <= element_anzahl(); ++e) elementsetelement_schreiben(e);
}

}  // namespace

// Gives the turned axes in global coordinates. Angles 90, 0, 0 turn x to (0,1,0) and y to
// (-1,0,0), while z stays.
Knotenachsen ansysachsen_bestimmen(const std::array<float, 3>& winkel) {
  const auto bogen = [&](std::size_t i) { return double{winkel[i]} * std::numbers::pi / 180; };
  const double cz = std::cos(bogen(0)), sz = std::sin(bogen(0)), cx = std::cos(bogen(1)), sx = std::sin(bogen(1)),
               cy = std::cos(bogen(2)), sy = std::sin(bogen(2));
  return {Vektor{cz * cy - sz * sx * sy, sz * cy + cz * sx * sy, -cx * sy}, Vektor{-sz * cx, cz * cx, sx},
          Vektor{cz * sy + sz * sx * cy, sz * sy - cz * sx * cy, cx * cy}};
}

Ansysknotenachsen ansysknoten_einlesen() {
  Ansysknotenachsen achsen;
  // The model may already hold nodes; those of this archive begin here.
  const int erster = knoten_anzahl() + 1;
  saetze_erwarten(speicher[KNOTEN], std::ranges::count(ansysbefehle(), A_N, &Ansysbefehl::art), knotenwoerter);
  Felder f;
  for (const Ansysbefehl& befehl : ansysbefehle()) {
    if (befehl.art == A_NBLOCK) knotenblock_einlesen(achsen, befehl);
    if (befehl.art != A_N) continue;
    befehl_lesen(befehl, f);
    knotenbefehl_einlesen(achsen, f);
  }
  knotennummern_anlegen(erster);
  debug("    " + std::to_string(knoten_anzahl() - erster + 1) + " Knoten eingelesen");
  return achsen;
}

Ansyselemente ansyselemente_einlesen(Ansysmerkmale merkmale) {
  const int erstes = element_anzahl() + 1;
  Elementleser leser;
  leser.merkmale = std::move(merkmale);
  leser.erstes_gewaehltes = erstes;
  const std::span<const Ansysbefehl> befehle = ansysbefehle();
  saetze_erwarten(speicher[ELEMENTE], std::ranges::count(befehle, A_EN, &Ansysbefehl::art), elementwoerter);
  Felder f;
  // Pressures may stand behind the elements they act on, so a first pass gathers the element
  // numbers; element_aufnehmen keeps corners for these alone.
  for (const Ansysbefehl& befehl : befehle)
    if (befehl.art == A_SFE) lasten_besuchen(befehl, f, [&] { leser.mit_druck.insert(fremdganzzahl(f[1])); });
  for (std::size_t i = 0; i < befehle.size(); ++i) {
    // Relies on the order of Befehlsart: a command handled below must lie between A_EN and
    // A_AUSWAHL.
    if (befehle[i].art < A_EN || befehle[i].art > A_AUSWAHL) continue;
    befehl_lesen(befehle[i], f);
    leser.befehl = befehle[i];
    switch (befehle[i].art) {
      case A_TYPE: leser.attribute.typ = fremdganzzahl(f[1]); break;
      case A_MAT: leser.attribute.material = fremdganzzahl(f[1]); break;
      case A_REAL: leser.attribute.real = fremdganzzahl(f[1]); break;
      case A_SECNUM: leser.attribute.querschnitt = fremdganzzahl(f[1]); break;
      case A_EN: elementbefehl_einlesen(leser, f, i + 1 < befehle.size() ? &befehle[i + 1] : nullptr); break;
      case A_EBLOCK:
        if (ist_netzblock(f))
          elementblock_einlesen(leser, befehle[i]);
        else
          auslassung(AUSGELASSENES_ELEMENT, befehle[i], "ohne SOLID");
        break;
      case A_AUSWAHL: auswahl_beachten(leser, erstes, f); break;
      case A_CM: komponente_aufnehmen(leser, f); break;
      default: break;
    }
  }
  elementnummern_anlegen(erstes);
  debug("    " + std::to_string(element_anzahl() - erstes + 1) + " Elemente eingelesen");
  return leser.ergebnis;
}

void orientierungsknoten_loeschen(const std::vector<int>& knoten) {
  if (knoten.empty()) return;
  for (int k : knoten) knoten_markieren(k, GEWAEHLT);
  markierte_knoten_loeschen();
}

void freie_serendipityknoten_loeschen() {
  // Marks every node of the whole model, not just those of the archive, then takes the mark from
  // those that an element has.
  for (int k = 1; k <= knoten_anzahl(); ++k) knoten_markieren(k, GEWAEHLT);
  for (int e = 1; e <= element_anzahl(); ++e)
    for (const int k : zaehlinhalt(elementknoten_lesen(e))) knoten_markieren(k, -1);
  markierte_knoten_loeschen();
}

}  // namespace korvex
