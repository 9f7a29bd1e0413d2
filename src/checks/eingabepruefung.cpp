/*
 * Checks the model that has been read and reports what cannot be calculated as errors and what is
 * doubtful as warnings. One entry runs the checks in a fixed order, and a finding does not stop
 * those that follow, so a single run tells about many problems. Conditions are arrays of words
 * whose first one is the index of the last, with floats stored by their bits. The checks mostly
 * read, but the one for the coupling of fluid and structure also sets a parameter and may change
 * the type of its condition.
 */
#include "checks/eingabepruefung.h"

#include <algorithm>
#include <map>
#include <set>
#include <string>
#include <utility>
#include <vector>

#include "checks/lastpruefung.h"
#include "checks/materialpruefung.h"
#include "checks/schalenlage.h"
#include "checks/solidschalen.h"
#include "checks/stroemungspruefung.h"
#include "checks/verfahrenspruefung.h"
#include "checks/waermepruefung.h"
#include "elements/stroemung.h"
#include "mesh/doppelt_tragende.h"
#include "mesh/doppelte_teile.h"
#include "mesh/elementmass.h"
#include "mesh/mpcgewichte.h"
#include "model/anforderung.h"
#include "model/einstellungen.h"
#include "model/element.h"
#include "model/fensterwarnungen.h"
#include "model/knoten.h"
#include "model/mpc.h"
#include "model/property.h"
#include "model/protokoll.h"
#include "model/randbedingungsziele.h"
#include "model/topologie.h"
#include "model/vektor.h"

namespace korvex {

namespace {

void fehler(const std::string& text) { berechnung_fehler(FEHLER, text); }

// freiheitsgrad counts from 1; lager_pruefen, which walks through bits from 0, adds 1 before it
// passes one on.
std::string freiheitsgrad_fehlt(const char* was, int knoten, int freiheitsgrad, int anzahl) {
  return formatiert(
      " Am Knoten > %i < ist fuer den Freiheitsgrad > %i < eine %s\n"
      " definiert. Der Knoten hat aber nur > %i < Freiheitsgrade",
      knotennummer_lesen(knoten), freiheitsgrad, was, anzahl);
}

// One warning tells the first one and how many there are.
struct FehlendeFreiheitsgrade {
  std::string erster;
  int anzahl = 0;

  // The text is made for the first node only and the others just count, so a set of thousands of
  // nodes gives one message.
  void aufnehmen(int knoten, int freiheitsgrad, int vorhandene) {
    if (++anzahl == 1) erster = freiheitsgrad_fehlt("Randbedingung", knoten, freiheitsgrad, vorhandene);
  }
  void melden(const std::string& davor = "") const {
    if (anzahl) berechnung_fehler(WARNUNG, davor + erster + (anzahl > 1 ? formatiert("\n (insgesamt %i mal)", anzahl) : ""));
  }
};

// Here RW_STELLE is a direction counted from 1. A load in direction 4 on a set of 50 nodes with 3
// movements each gives one warning that names the first node and the total of 50.
void punktlasten_pruefen() {
  FehlendeFreiheitsgrade fehlende;
  for (int i = 1; i <= randbedingungen_anzahl(); ++i)
    if (const int* b = randbedingungen_lesen(i); b[RW_TYP] == R_PUNKTLAST)
      for (const int knoten : zielknoten(b))
        if (const int anzahl = bewegungsfreiheitsgrade(knoten); b[RW_STELLE] > anzahl)
          fehlende.aufnehmen(knoten, b[RW_STELLE], anzahl);
  fehlende.melden(std::string(last_ohne_freiheitsgrad) + "\n");
}

// It is the custom to hold all six directions, also of solids.
void lager_pruefen() {
  FehlendeFreiheitsgrade fehlende;
  for (int i = 1; i <= randbedingungen_anzahl(); ++i) {
    const int* b = randbedingungen_lesen(i);
    if (b[RW_TYP] != R_VERSCHIEBUNG && b[RW_TYP] != R_FLUID) continue;
    for (int knoten : zielknoten(b)) {
      const int anzahl = bewegungsfreiheitsgrade(knoten);  // a temperature has conditions of its own
      // For supports RW_STELLE is a set of bits. With 0x3f on a node that has 3 movements, bits 3
      // to 5 are told as freedoms 4, 5 and 6 and count three times.
      for (int k = anzahl; k < 6; ++k)
        if (b[RW_STELLE] >> k & 1) fehlende.aufnehmen(knoten, k + 1, anzahl);
    }
  }
  fehlende.melden();
}

// A lead node of one physics needs partners of the other.
void fsi_kopplung_pruefen(int* b) {
  parameter_schreiben(P_FSI_KOPPLUNG, 1);
  const int fuehrung = b[2];
  const bool struktur = strukturknoten(fuehrung) != 0;
  // The type of the condition is changed in place, which is why the pointer is not const. A
  // condition that already has this type comes through here again with the same result.
  if (struktur) b[1] = R_FSI_DRUCKKRAFT;
  // A lead node of neither physics gives no measure for its partners, so they are not looked at.
  if (!struktur && !fluidknoten(fuehrung)) return;
  // The partners stand at every second word from 6 on, up to and including word b[0].
  for (int i = 6; i <= b[0]; i += 2) {
    if (struktur ? fluidknoten(b[i]) : strukturknoten(b[i])) continue;
    fehler(formatiert(" In der Fluidstrukturkopplungsrandbedingung mit dem\n %s > %i < muessen die\n anderen Knoten %s sein",
                      struktur ? "Strukturfuehrungsknoten" : "Fluidfuehrungsknoten", knotennummer_lesen(fuehrung),
                      struktur ? "Fluidknoten" : "Strukturknoten"));
  }
}

// Only a round section is described by its radius.
void radiusoptimierung_pruefen(int property) {
  // The comparison relies on the order of the section kinds: what comes after the general one is
  // taken as round, so a new kind must be put in with that in mind.
  if (propertytyp_lesen(property) == PROPERTY_BALKEN && querschnitt_lesen(property).art > QUERSCHNITT_ALLGEMEIN) return;
  fehler(
      formatiert(" Die Section > %s < in der RADIUS OPTIMIZATION-Definition\n"
                 " muss eine BEAM SECTION-Property mit SECTION=CIRC oder SECTION=PIPE sein",
                 std::string(propertyname(property)).c_str()));
}

// Forty percent are 0.4: beyond 1 the whole region would be full.
void fuellgrad_pruefen(float fuellgrad) {
  if (fuellgrad > 1)
    fehler(formatiert(" Der Fuellgrad > %s < in der TOPOLOGY OPTIMIZATION-Definition\n darf hoechstens 1 sein",
                      zahltext(fuellgrad)));
}

// A load on an empty set would vanish without a word.
void leeres_ziel_melden(const int* b) {
  // A set is stored as a negative target: -3 is set 3. Targets that are not negative name no set
  // and leave below.
  const int typ = b[RW_TYP], set = -b[RW_ZIEL];
  const bool knoten = typ == R_VERSCHIEBUNG || typ == R_PUNKTLAST || typ == R_TEMPERATUR;
  if (set <= 0 || !(knoten || typ == R_FLAECHENLAST || typ == R_SCHWERKRAFT)) return;
  // Loads on faces and gravity reach elements, the other kinds nodes, so the same number means
  // another set in each.
  if (!(knoten ? zielknoten(b) : zielelemente(b)).empty()) return;
  berechnung_fehler(WARNUNG, formatiert(" Der Set > %s < ist leer: Lasten und Lager auf ihm wirken nicht",
                                        knoten ? knotensetname(set) : elementsetname(set)));
}

void randbedingung_pruefen(int* b) {
  leeres_ziel_melden(b);
  switch (b[1]) {
    case R_RADIUSOPTIMIERUNG: return radiusoptimierung_pruefen(b[3]);
    case R_TOPOLOGIEOPTIMIERUNG: return fuellgrad_pruefen(i2f(b + 3));
    case R_FSI_KNOTEN:
    case R_FSI_DRUCKKRAFT: return fsi_kopplung_pruefen(b);
    case R_GLEICHUNG:
      // Terms of three words start at word 2, node and direction first. The count includes all
      // freedoms of the node, not only its movements as in the checks of loads and supports, so a
      // coupled temperature passes.
      for (int i = 2; i + 2 <= b[0]; i += 3)
        if (const int anzahl = knotenfreiheitsgradanzahl(b[i]); b[i + 1] > anzahl)
          fehler(freiheitsgrad_fehlt("Kopplungs-Randbedingung", b[i], b[i + 1], anzahl));
      return;
    case R_GLEITFLAECHE_ROTATION:
      for (int knoten : zielknoten(b))
        if (!fluidknoten(knoten))
          fehler(formatiert(" Der Knoten > %i < in der Kopplung ueber bewegte Randbedingung ist kein Fluidknoten",
                            knotennummer_lesen(knoten)));
      return;
    default: return;
  }
}

// Bits 0 to 2 are the translations, 3 to 5 the rotations.
constexpr int alle_verschiebungen = 0x7, alle_drehungen = 0x38;  // as bits of a coupling

bool liegen_am_selben_ort(std::span<const int> paare, double abstand) {
  // Every second entry is a node; the number after it is not needed here. The first one is the
  // reference node, from which the distances are measured.
  for (std::size_t i = 2; i < paare.size(); i += 2)
    if (laenge(knotenort(paare[i]) - knotenort(paare[0])) > abstand) return false;
  return true;
}

// The node of a solid or truss has no rotations: the nodes coupled to it move with it, but the face that they form cannot turn.
// In other programs it does, also where the coupling names translations alone.
void starre_kopplung_pruefen(int mpc, double selber_ort) {
  const int* knoten = mpcknoten_lesen(mpc);
  const int maske = mpcfreiheitsgrad_lesen(mpc);
  // All translations together (0x7) are enough, and so is a single rotation such as 0x10, but two
  // translations alone (0x3) are not.
  const bool ganz = maske & alle_drehungen || (maske & alle_verschiebungen) == alle_verschiebungen;
  // With fewer than two nodes, or with all nodes at one place, there is no face that could turn.
  if (mpctyp_lesen(mpc) != MPC_RBE2 || !ganz || knoten[0] < 4 || liegen_am_selben_ort(zaehlinhalt(knoten), selber_ort)) return;
  if (!strukturknoten(knoten[1]) || bewegungsfreiheitsgrade(knoten[1]) > 3) return;
  berechnung_fehler(WARNUNG,
                    formatiert(" Der Referenzknoten > %i < einer starren Kopplung gehoert zu Elementen\n"
                               " ohne Drehungen: die gekoppelte Flaeche dreht sich nicht. Ein eigener Knoten laesst sie drehen",
                               knotennummer_lesen(knoten[1])));
}

void kopplungen_pruefen() {
  constexpr double gerundet = 1e-4;  // by which few decimals shift a place, of the whole model
  Kasten modell;
  // The box has to hold all nodes before its diagonal is used. A model with a diagonal of 500 lets
  // nodes up to 0.05 apart count as one place.
  for (int k = 1; k <= knoten_anzahl(); ++k) modell.aufnehmen(knotenort(k));
  for (int m = 1; m <= mpc_anzahl(); ++m) starre_kopplung_pruefen(m, gerundet * modell.diagonale());
}

bool reibung_verlangt(int randbedingung) {
  const int* b = randbedingungen_lesen(randbedingung);
  return b[RW_TYP] == R_KONTAKT && integer2float(b[4]) != 0;
}

bool spannungen_verlangt(int anforderung) {
  const int typ = berechnungstyp_lesen(anforderung);
  const bool knoten = typ == B_KNOTENDATEI || typ == B_KNOTENPROTOKOLL,
             elemente = typ == B_ELEMENTDATEI || typ == B_ELEMENTPROTOKOLL;
  // Node and element output have their own numbers for the stresses, so the bit depends on the
  // kind. The unary plus makes both names plain numbers, so that the two branches have one type.
  return (knoten || elemente) && berechnungen_lesen(anforderung)[4] >> (knoten ? +KG_SPANNUNG : +EG_SPANNUNG) & 1;
}

bool kontaktkraefte_verlangt(int anforderung) {
  const int typ = berechnungstyp_lesen(anforderung);
  return (typ == B_KNOTENDATEI || typ == B_KNOTENPROTOKOLL) && berechnungen_lesen(anforderung)[4] >> KG_KONTAKT & 1;
}

std::string knotensets_nennen(const int* kontakt) {
  return formatiert("\n die Knotensets > %s < und > %s <", knotensetname(kontakt[KONTAKT_SLAVE]),
                    knotensetname(kontakt[KONTAKT_MASTER]));
}

// What holds them together is couplings. Only contacts that may open know their forces.
void fehlende_kontaktkraefte_melden() {
  // Who has not asked for contact forces will not miss them.
  if (!ersten_suchen(berechnungen_anzahl(), kontaktkraefte_verlangt)) return;
  std::string kontakte;
  for (int i = 1; i <= randbedingungen_anzahl(); ++i)
    if (const int* b = randbedingungen_lesen(i); b[RW_TYP] == R_KONTAKT_FEST || b[RW_TYP] == R_KONTAKT_GESCHLOSSEN)
      kontakte += knotensets_nennen(b);
  if (!kontakte.empty()) berechnung_fehler(WARNUNG, std::string(kontakt_ohne_kraefte) + kontakte);
}

// Of one kind the reader takes the first. Of two both hold: a part may be glued at its foot, and touch where a gap closes above.
void doppelte_kontakte_melden() {
  std::map<std::pair<int, int>, int> arten;  // by their sets; 0 = told
  std::string kontakte;
  for (int i = 1; i <= randbedingungen_anzahl(); ++i) {
    const int* b = randbedingungen_lesen(i);
    if (randbedingungsart(b[RW_TYP]).ziel != ZIEL_KNOTENSETS) continue;
    // minmax makes the pair (5, 3) the same key as (3, 5), and try_emplace keeps the kind that was
    // found first. When another kind follows, the entry turns to 0, so a third contact between
    // these sets is not told again.
    int& art = arten.try_emplace(std::minmax(b[KONTAKT_SLAVE], b[KONTAKT_MASTER]), b[RW_TYP]).first->second;
    if (art && art != b[RW_TYP]) art = 0, kontakte += knotensets_nennen(b);
  }
  if (!kontakte.empty()) berechnung_fehler(WARNUNG, std::string(doppelte_kontakte) + kontakte);
}

// Moments of inertia do not tell how far the edge is from the axis.
void balkenspannungen_pruefen() {
  if (!ersten_suchen(berechnungen_anzahl(), spannungen_verlangt)) return;
  const auto ohne_abmessungen = [](int e) {
    return elementtyp_lesen(e) == E_BALKEN && querschnitt_lesen(elementproperty_lesen(e)).art == QUERSCHNITT_ALLGEMEIN;
  };
  if (ersten_suchen(element_anzahl(), ohne_abmessungen))
    berechnung_fehler(WARNUNG,
                      std::string(balken_ohne_abmessungen) + "\n ihren Spannungen fehlt der Anteil aus Biegung und Torsion");
}

void zugstaebe_pruefen() {
  const auto ohne_flaeche = [](int e) {
    // The values may be absent altogether or have a count of 0; both mean that no area was given.
    const int* werte = propertywerte_lesen(elementproperty_lesen(e));
    return elementtyp_lesen(e) == E_STAB && (!werte || werte[0] < 1);
  };
  if (const int e = ersten_suchen(element_anzahl(), ohne_flaeche))
    berechnung_fehler(WARNUNG, formatiert(" Die Property > %s < nennt keine Querschnittsflaeche:\n ihre Zugstaebe rechnen mit 1",
                                          propertyname(elementproperty_lesen(e))));
}

void elemente_pruefen() {
  bool flaechen = false, volumen = false;
  // Gathered first and told after the loop, so 200 elements of one unfit type give one error with
  // the total and not 200.
  std::map<int, std::vector<int>> ungeeignet;  // by type
  for (int e = 1; e <= element_anzahl(); ++e) {
    const int* knoten = elementknoten_lesen(e);
    const int typ = elementtyp_lesen(e), grundtyp = elementgestalt(typ).grundtyp;
    if (propertyphysik_lesen(elementproperty_lesen(e)) & PHYSIK_FLUID) {
      if (stroemungsfreiheitsgrade(typ) == 0) ungeeignet[typ].push_back(elementnummer_lesen(e));
      flaechen |= grundtyp == E_DREIECK3 || grundtyp == E_VIERECK4;
      volumen |= grundtyp == E_TETRAEDER4 || grundtyp == E_KEIL6 || grundtyp == E_HEXAEDER8;
    }
    if (typ != E_BALKEN || !strukturknoten(knoten[1])) continue;
    float parallel = 0;
    balken_orientierung_ueberprufen(E_BALKEN, elementproperty_lesen(e), knoten, &parallel);
    // A vector along the beam leaves the directions of the cross-section open, hence an error and
    // not a warning.
    if (parallel > 0.9999f)
      fehler(formatiert(" Im Balkenelement > %i < zeigt der Elementvektor in Balkenrichtung", elementnummer_lesen(e)));
  }
  for (const auto& [typ, elemente] : ungeeignet)
    fehler(
        formatiert(" Das Element > %i < vom Typ > %s < kann keine Stroemung berechnen", elemente[0], elementgestalt(typ).name) +
        (elemente.size() > 1 ? formatiert("\n (insgesamt %i mal)", static_cast<int>(elemente.size())) : ""));
  if (flaechen && volumen)
    fehler(
        " Fuer die Stroemungsberechnung duerfen nur Flaechen-\n"
        " oder lineare Volumenelemente (Tetraeder4, Pentaeder6, Hexaeder8)\n definiert sein");
}

// Whole parts that are there twice: read again, or in two meshes of one deck. The answer are their properties.
std::set<int> doppelte_teile_melden() {
  const auto traegt = [](int p) { return propertytyp_lesen(p) == PROPERTY_SOLID && propertyphysik_lesen(p) & PHYSIK_STRUKTUR; };
  const std::vector<Teilepaar> paare = doppelte_teile([=](int a, int b) { return traegt(a) && traegt(b); });
  if (paare.empty()) return {};
  berechnung_fehler(WARNUNG, std::string(teil_zweimal) +
                                 formatiert("\n die Properties > %s < und > %s <", propertyname(paare[0].erstes),
                                            propertyname(paare[0].zweites)) +
                                 (paare.size() > 1 ? formatiert("\n (insgesamt %i mal)", static_cast<int>(paare.size())) : "") +
                                 "\n Eine davon loescht 'Elemente loeschen'. Sie zu verbinden hilft nicht");
  std::set<int> teile;
  // The warning names only the first pair, but the answer holds the parts of all pairs:
  // doppelte_elemente_melden leaves their elements out.
  for (const Teilepaar& t : paare) teile.insert({t.erstes, t.zweites});
  return teile;
}

void doppelte_elemente_melden(const std::set<int>& genannte_teile) {
  constexpr std::size_t hoechstens = 7;
  std::vector<int> doppelte = doppelt_tragende();
  std::erase_if(doppelte, [&](int e) { return genannte_teile.contains(elementproperty_lesen(e)); });
  if (doppelte.empty()) return;
  std::string nummern;
  // Of eight doubled elements seven numbers are listed, then the dots; the count before them still
  // says 8.
  for (std::size_t i = 0; i < std::min(doppelte.size(), hoechstens); ++i)
    nummern += (i ? ", " : "") + std::to_string(elementnummer_lesen(doppelte[i]));
  if (doppelte.size() > hoechstens) nummern += ", ...";
  berechnung_fehler(
      WARNUNG, std::string(doppelte_elemente) + formatiert("\n es sind %i: > %s <", static_cast<int>(doppelte.size()), nummern));
}

// Flow nodes that belong to a resting and to a moving region, seven numbers a line.
void bewegte_gebiete_pruefen() {
  constexpr int ruhend = 1, bewegt = 2;
  std::vector<char> gebiet(static_cast<std::size_t>(knoten_anzahl()) + 1);
  for (int e = 1; e <= element_anzahl(); ++e) {
    const bool dreht = propertyphysik_lesen(elementproperty_lesen(e)) & PHYSIK_ROTIERT;
    // The bits gather over the elements of a node: 3 means that it belongs to both a resting and a
    // moving one.
    for (int k : zaehlinhalt(elementknoten_lesen(e)))
      if (fluidknoten(k)) gebiet[k] |= dreht ? bewegt : ruhend;
  }

  std::string zeile;
  int anzahl = 0;
  for (int k = 1; k <= knoten_anzahl(); ++k) {
    if (gebiet[k] != (ruhend | bewegt)) continue;
    if (anzahl == 0) fehler(" Es existieren Knoten, die zu ruhenden und bewegten Properties gehoeren:");
    zeile += formatiert(anzahl % 7 == 0 ? " %8i" : ", %8i", knotennummer_lesen(k));
    // After seven numbers the line goes out and starts anew. 16 nodes give lines of 7, 7 and 2,
    // the last one after the loop.
    if (++anzahl % 7 == 0) {
      berechnung_fehler(TEXT, zeile);
      zeile.clear();
    }
  }
  if (!zeile.empty()) berechnung_fehler(TEXT, zeile);
}

}  // namespace

void eingabegroessen_ueberpruefen() {
  if (fehler_anzahl()) return;
  debug("  Eingabegroessen kontollieren");
  if (element_anzahl() == 0) fehler(" Das Modell enthaelt keine Elemente");
  verfahren_pruefen();
  materialien_pruefen();
  // These come before the other checks of conditions, as the coupling check may change types that
  // those read.
  for (int i = 1; i <= randbedingungen_anzahl(); ++i) randbedingung_pruefen(randbedingungen_lesen(i));
  punktlasten_pruefen();
  lager_pruefen();
  lasten_pruefen();
  gegenlaeufigen_druck_melden();
  schichten_pruefen();
  querliegende_solidschalen_melden();
  if (ersten_suchen(randbedingungen_anzahl(), reibung_verlangt)) berechnung_fehler(WARNUNG, std::string(kontakt_ohne_reibung));
  fehlende_kontaktkraefte_melden();
  doppelte_kontakte_melden();
  waerme_pruefen();
  kopplungen_pruefen();
  elemente_pruefen();
  // The argument is evaluated first, so whole parts are told before single elements.
  doppelte_elemente_melden(doppelte_teile_melden());
  balkenspannungen_pruefen();
  zugstaebe_pruefen();
  bewegte_gebiete_pruefen();
  stroemungseinstellungen_pruefen();
}

}  // namespace korvex
