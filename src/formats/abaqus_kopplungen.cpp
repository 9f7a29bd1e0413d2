/*
 * Turns the deck's couplings and equations into constraint and condition records.
 * abaquscoupling_einlesen goes through the blocks of both coupling keywords in deck order and
 * hands them one Kopplungsleser, which carries the surfaces, the last constraint number and a mark
 * per node from block to block. A block fills a vector of words, the reference node first and the
 * dependent nodes behind it, and mpc_speichern writes it once kind, mask and nodes are there.
 * Errors are reported while reading goes on, and the incomplete record is dropped at the end.
 * Equations share none of this state: they are built and written one by one.
 */
#include "formats/abaqus_kopplungen.h"

#include <algorithm>
#include <climits>
#include <cmath>
#include <string>
#include <vector>

#include "formats/abaqus_fremdwoerter.h"
#include "formats/abaqus_meldungen.h"
#include "formats/abaqus_surface.h"
#include "formats/abaqus_token.h"
#include "mesh/flaechengewichte.h"
#include "mesh/rbe3.h"
#include "model/element.h"
#include "model/knoten.h"
#include "model/mpc.h"
#include "model/nummernkarte.h"
#include "model/randbedingung.h"
#include "model/topologie.h"

namespace korvex {

namespace {

// *KINEMATIC COUPLING wants whole numbers, the others take "11.0" too.
using Zahlleser = bool(const Deckstelle& stelle, std::string_view feld, int* wert);

// Gives 0 after the report when the deck number belongs to no node. Callers have to test for that,
// since 0 also lands in records that are still being filled, as in the place of the reference
// node.
int knoten_bestimmen(const Deckzeile& zeile, std::string_view feld, int fehler, Zahlleser* lesen = deckganzzahl_lesen) {
  int nummer = 0;
  lesen(zeile, feld, &nummer);
  const int knoten = interne_knotennummer[nummer];
  if (!knoten) abaqus_fehler(fehler, zeile, feld);
  return knoten;
}

// ---- *COUPLING, *KINEMATIC COUPLING

constexpr int alle_freiheitsgrade = 63;

// A constraint while it is read, as mpc_schreiben wants it. The pairs follow; the first one is the reference node.
enum Mpcwort { TYP, MASKE, ACHSE, NUMMER, ANZAHL, PAARE, ERSTES_GEWICHT = PAARE + 3 };
using Mpcsatz = std::vector<int>;

// One for all coupling blocks of a deck. zuletzt_in starts with zeros, and since blocks count from
// 1 no node is marked at first. nummer starts at the highest element number, which puts the
// constraints behind the elements. netz stays empty until a surface without weights needs it;
// later couplings then use it again.
struct Kopplungsleser {
  Surfaces surfaces;
  std::vector<int> zuletzt_in;  // by node: the block that named it last
  int nummer;                   // of the last constraint
  std::optional<Knotenelemente> netz = {};
};

// ANZAHL counts words and not nodes: a reference node with two dependent ones makes 6. The weight
// goes in as the bits of a float, so it has to be read back with integer2float.
void knoten_anhaengen(Mpcsatz& satz, int knoten, float gewicht) {
  satz.insert(satz.end(), {knoten, float2integer(gewicht)});
  satz[ANZAHL] += 2;
}

// Asks and marks in one step, so a second call for the same node and block gives true. The block
// number as mark saves clearing the vector between blocks: a mark of block 4 means nothing to
// block 7.
bool schon_genannt(Kopplungsleser& leser, int knoten, int block) {
  return std::exchange(leser.zuletzt_in[knoten], block) == block;
}

// The number has to be in the record before mpc_schreiben gets it. At INT_MAX the counter stands
// still instead of overflowing.
void mpc_speichern(Kopplungsleser& leser, Mpcsatz& satz, std::string_view name, std::string_view surface) {
  leser.nummer += leser.nummer < INT_MAX;  // an element may have the highest number itself
  satz[NUMMER] = leser.nummer;
  mpc_schreiben(satz.data());
  mpcnamen_schreiben(name, surface);
}

// An empty optional means that the deck leaves the entry out, which is reported for three of them;
// an entry without a value still counts as given.
struct Couplingzeile {
  std::optional<std::string_view> name, referenz, surface, achse;
};

// The table holds references to the members of c, so what the loop assigns through it lands in the
// result. Entries are known by their beginning. Of two equal ones the first counts and the second
// is reported. A 0 under fehlt marks AXIS as optional.
Couplingzeile couplingzeile_lesen(const Deckzeile& zeile) {
  Couplingzeile c;
  const struct {
    std::string_view name;
    std::optional<std::string_view>& wert;
    int doppelt, fehlt;
  } angaben[] = {{"CONSTRAINT NAME", c.name, 35001, 35006},
                 {"REF NODE", c.referenz, 35003, 35008},
                 {"SURFACE", c.surface, 35004, 35007},
                 {"AXIS", c.achse, 35022, 0}};
  for (const std::string_view feld : parameterfelder(zeile)) {
    const auto a = std::ranges::find_if(angaben, [&](const auto& x) { return feld.starts_with(x.name); });
    if (a == std::end(angaben))
      abaqus_fehler(fremde_angabe_aendert_das_modell("*COUPLING", feld) ? 3 : -35001, zeile, feld);
    else if (a->wert)
      abaqus_fehler(a->doppelt, zeile, parameterwert(feld));
    else
      a->wert = parameterwert(feld);
  }
  for (const auto& a : angaben)
    if (!a.wert && a.fehlt) abaqus_fehler(a.fehlt, zeile);
  return c;
}

// 0 stands for no axis, both here after an error and in coupling_einlesen when AXIS isn't given.
int achse_bestimmen(const Deckzeile& zeile, std::string_view wert) {
  int achse = 0;
  deckganzzahl_lesen(zeile, wert, &achse);
  if (achse >= 1 && achse <= 3) return achse;
  abaqus_fehler(35021, zeile, wert);
  return 0;
}

// 0 = not between one and six
int freiheitsgrad_lesen(const Deckzeile& zeile, std::size_t feld, int fehler, Zahlleser* lesen = deckganzzahl_lesen) {
  int grad = 0;
  lesen(zeile, parameterwert(zeile.felder[feld]), &grad);
  if (grad >= 1 && grad <= 6) return grad;
  abaqus_fehler(fehler, zeile, zeile.felder[feld]);
  return 0;
}

// Degree of freedom i is bit i - 1, and the ranges of several lines are joined: "1, 2" and "5"
// give 3 + 16 = 19. A line with one number means this degree alone. If no line sets a bit, as when
// there are no data lines, all six are tied.
int maske_einlesen(Deckzeile& zeile) {
  int maske = 0;
  while (datenzeile_lesen(zeile)) {
    const int erster = freiheitsgrad_lesen(zeile, 0, 35011);
    const int letzter = zeile.felder.size() > 1 ? freiheitsgrad_lesen(zeile, 1, 35012) : erster;
    if (letzter && letzter < erster) abaqus_fehler(35013, zeile);
    // For "2, 4" this is 16 - 2 = 14, the bits of 2, 3 and 4. An end that was rejected is 0 and
    // fails the test, so the line adds nothing.
    if (erster && letzter >= erster) maske |= (1 << letzter) - (1 << (erster - 1));
    for (std::size_t i = 2; i < zeile.felder.size(); ++i) abaqus_fehler(-1, zeile, zeile.felder[i]);
  }
  return maske ? maske : alle_freiheitsgrade;
}

// The keyword behind *COUPLING tells its kind, and its data lines the degrees of freedom. Any other block is left alone.
bool kopplungsart_einlesen(int block, const Deckstelle& stelle, Mpcsatz& satz) {
  constexpr struct {
    std::string_view anfang;
    int typ;
  } arten[] = {
      {"*KINEMATIC", MPC_RBE2}, {"*DISTRIBUTING", MPC_RBE3}, {"*TRANSLATIO", MPC_TRANSLATION}, {"*ROTATION", MPC_ROTATION}};
  // The coupling may be the last block of the deck, and then there is no keyword behind it to look
  // at.
  if (block <= abaqusblock_anzahl()) {
    Deckzeile zeile = keywordzeile(block);
    const std::string_view keyword = abaquskeyword(block);
    const auto art = std::ranges::find_if(arten, [&](const auto& a) { return keyword.starts_with(a.anfang); });
    // "*KINEMATIC COUPLING" begins with "*KINEMATIC" too, but it is a coupling of its own with its
    // own reader. Taken for the kind of the one before, it would be lost.
    if (art != std::end(arten) && keyword != "*KINEMATIC COUPLING") {
      for (const std::string_view feld : parameterfelder(zeile)) abaqus_fehler(-35002, zeile, feld);
      satz[TYP] = art->typ;
      satz[MASKE] = maske_einlesen(zeile);
      abaqusblock_erledigt(block);
      return true;
    }
    abaqus_fehler(35009, zeile, zeile.felder[0]);
  }
  abaqus_fehler(35010, stelle);
  return false;
}

// Without a TYPE the surface counts as one of nodes. An unknown type is reported here and then
// gives false, so the caller adds its own message. The name is read just to notice a second one.
bool ist_knotensurface(const Deckzeile& zeile) {
  std::optional<std::string_view> name, typ;
  for (const std::string_view feld : parameterfelder(zeile)) {
    const bool ist_typ = feld.starts_with("TYPE");
    if (!ist_typ && !feld.starts_with("NAME")) continue;
    std::optional<std::string_view>& wert = ist_typ ? typ : name;
    if (wert)
      abaqus_fehler(ist_typ ? 35016 : 35014, zeile, parameterwert(feld));
    else
      wert = parameterwert(feld);
  }
  if (!typ) return true;
  const std::string art = grossbuchstaben(*typ);
  if (!art.starts_with("NODE") && !art.starts_with("ELEMENT")) abaqus_fehler(35015, zeile, *typ);
  return art.starts_with("NODE");
}

// "5, 0.25": a node and its weight, 1.0 when there is none but others have one
void surfaceknoten_einlesen(Kopplungsleser& leser, int coupling, int surface, std::string_view name, Mpcsatz& satz) {
  Deckzeile zeile = keywordzeile(surface);
  // Only the distributing kind gets weights from the mesh, and a single weight in the data lines
  // is enough to switch that off; lines without one then keep their 1.0.
  bool ohne_gewichte = satz[TYP] == MPC_RBE3;
  if (!ist_knotensurface(zeile)) return abaqus_fehler(35017, zeile, name);
  while (datenzeile_lesen(zeile)) {
    const auto& felder = zeile.felder;
    float gewicht = 1;
    const int knoten = knoten_bestimmen(zeile, felder[0], 35018);
    if (felder.size() > 1 && !felder[1].empty()) {
      deckzahl_lesen(zeile, felder[1], &gewicht);
      ohne_gewichte = false;
    }
    for (std::size_t i = 2; i < felder.size(); ++i) abaqus_fehler(-35003, zeile, felder[i]);
    // Negative weights pass only in surfaces whose name begins with nahtname. This test comes
    // before schon_genannt, so a line left out here doesn't mark its node, and a later line may
    // still name it.
    if (!knoten || (gewicht < 0 && !name.starts_with(nahtname))) continue;
    if (schon_genannt(leser, knoten, coupling))
      abaqus_fehler(KNOTEN_DOPPELT, zeile, felder[0]);
    else
      knoten_anhaengen(satz, knoten, gewicht);
  }
  if (!ohne_gewichte) return;
  // Built at most once per deck and kept in the reader for the couplings that follow.
  if (!leser.netz) leser.netz = knotenelemente_bestimmen();
  flaechengewichte_einsetzen(satz, *leser.netz);
}

// A node can't follow itself, so the caller drops the constraint when this gives true. The first
// pair is the reference node, hence the count less one and the loop from 1. If the reference is
// the sole dependent node, the code of the message is negative.
bool referenz_ist_abhaengig(const Mpcsatz& satz, std::string_view name, const Deckstelle& stelle) {
  const int referenz = satz[PAARE], anzahl = satz[ANZAHL] / 2 - 1;
  for (int i = 1; i <= anzahl; ++i) {
    if (satz[PAARE + 2 * i] != referenz) continue;
    abaqus_fehler(anzahl == 1 ? -35025 : 35025, stelle, name, std::to_string(knotennummer_lesen(referenz)));
    return true;
  }
  return false;
}

// Scales the weights of the dependent nodes to a sum of 1: 1 and 3 become 0.25 and 0.75. The -1 of
// the reference node stands before ERSTES_GEWICHT and stays out of it. Weights that already sum to
// 1 within the tolerance keep their bits.
bool gewichte_normieren(Mpcsatz& satz, const Deckstelle& stelle) {
  constexpr double gerundet = 1e-6;
  double summe = 0;
  for (std::size_t i = ERSTES_GEWICHT; i < satz.size(); i += 2) summe += integer2float(satz[i]);
  // Written as a negation so that a NaN ends here too, as does a sum of zero, by which nothing
  // could be divided.
  if (!(summe > 0 && std::isfinite(summe))) {
    abaqus_fehler(35020, stelle, static_cast<float>(summe));
    return false;
  }
  if (std::abs(summe - 1) < gerundet) return true;
  for (std::size_t i = ERSTES_GEWICHT; i < satz.size(); i += 2)
    satz[i] = float2integer(static_cast<float>(integer2float(satz[i]) / summe));
  return true;
}

// Reads keyword line, kind and surface even after an error, so that their messages appear as well;
// whether the record is fit to be written is decided at the end.
void coupling_einlesen(Kopplungsleser& leser, int block) {
  const Deckzeile zeile = keywordzeile(block);
  const Couplingzeile c = couplingzeile_lesen(zeile);
  abaqusblock_erledigt(block);
  Mpcsatz satz(PAARE);
  // The reference takes the first pair even when it is missing, then as node 0. Otherwise the
  // first dependent node would slip into its place.
  knoten_anhaengen(satz, c.referenz ? knoten_bestimmen(zeile, *c.referenz, 35002) : 0, -1);
  const int achse = c.achse ? achse_bestimmen(zeile, *c.achse) : 0;
  const bool mit_art = kopplungsart_einlesen(block + 1, zeile, satz);
  if (satz[TYP] == MPC_TRANSLATION || satz[TYP] == MPC_ROTATION) satz[ACHSE] = achse;

  if (!c.surface) return;
  // The search gets the block behind those already used. If the next one told no kind it may be
  // the surface itself, so it must not be skipped.
  const int ab = mit_art ? block + 2 : block + 1;
  int surface = surface_suchen(leser.surfaces, *c.surface, ab);
  if (!surface) surface = surface_mit_anfang_suchen(leser.surfaces, *c.surface, ab);
  if (!surface) return abaqus_fehler(35024, zeile, *c.surface);
  surfaceknoten_einlesen(leser, block, surface, *c.surface, satz);

  // With the reference alone the record has 7 words, with one dependent node 9, so a size above
  // ERSTES_GEWICHT = 8 means that at least one follows.
  const bool vollstaendig = mit_art && satz[PAARE] && satz.size() > ERSTES_GEWICHT;
  const std::string_view name = c.name.value_or("");
  if (!vollstaendig || referenz_ist_abhaengig(satz, name, zeile)) return;
  // The kinematic kind is written with its weights as read. For the others a failed normalisation
  // has been reported and nothing is written.
  if (satz[TYP] == MPC_RBE2 || gewichte_normieren(satz, zeile)) mpc_speichern(leser, satz, name, *c.surface);
}

// The range of degrees of freedom that all lines of a *KINEMATIC COUPLING span.
struct Freiheitsgradbereich {
  int erster = 0, letzter = 0;  // 0 = not given

  // Widens one common range instead of joining bits as maske_einlesen does: lines with "1, 2" and
  // "5, 6" tie 3 and 4 as well.
  void aufnehmen(int von, int bis) {
    if (von && (!erster || von < erster)) erster = von;
    letzter = std::max(letzter, bis);
  }
  int maske(const Deckstelle& stelle) const {
    // An end that no line gives is open. A lone "2" therefore reaches up to 6 and gives 64 - 2 =
    // 62, whereas under *COUPLING it would mean degree 2 alone.
    const int von = erster ? erster : 1, bis = letzter ? letzter : 6;
    if (von <= bis) return (1 << bis) - (1 << (von - 1));
    abaqus_fehler(35038, stelle);
    return 0;
  }
};

// Here the nodes stand in the block's own data lines, each with an optional range of degrees, but
// one mask serves them all. It is therefore set after the last line.
void kinematic_coupling_einlesen(Kopplungsleser& leser, int block) {
  Deckzeile zeile = keywordzeile(block);
  const Deckstelle kopf = zeile;
  const auto [angabe] = parameter_einlesen(zeile, {"REF NODE"}, 35032);
  const int referenz = angabe ? knoten_bestimmen(zeile, *angabe, 35031, decknummer_lesen) : 0;
  if (!angabe) abaqus_fehler(35033, kopf);
  // Marks the reference first, so that a data line which names it again is reported as a duplicate
  // and doesn't make it dependent on itself.
  if (referenz) schon_genannt(leser, referenz, block);

  Mpcsatz satz = {MPC_RBE2, 0, 0, 0, 0};
  knoten_anhaengen(satz, referenz, -1);
  Freiheitsgradbereich grade;
  while (datenzeile_lesen(zeile)) {
    const std::size_t anzahl = zeile.felder.size();
    const int knoten = knoten_bestimmen(zeile, zeile.felder[0], 35034, decknummer_lesen);
    if (knoten && schon_genannt(leser, knoten, block))
      abaqus_fehler(KNOTEN_DOPPELT, zeile, zeile.felder[0]);
    else if (knoten)
      knoten_anhaengen(satz, knoten, 1);
    grade.aufnehmen(anzahl > 1 ? freiheitsgrad_lesen(zeile, 1, 35036, decknummer_lesen) : 0,
                    anzahl > 2 ? freiheitsgrad_lesen(zeile, 2, 35037, decknummer_lesen) : 0);
  }
  satz[MASKE] = grade.maske(kopf);
  abaqusblock_erledigt(block);
  if (!referenz || !satz[MASKE] || satz.size() < ERSTES_GEWICHT) return;
  // Takes the number that mpc_speichern is about to give, so it has to be built before that call.
  // The sum is a long long and can't overflow at INT_MAX.
  const std::string name = "RBE2_" + std::to_string(leser.nummer + 1LL);
  mpc_speichern(leser, satz, name, name);
}

// ---- *EQUATION

// "10, 1, 1.0": node, degree of freedom and coefficient. False when one of them is none.
bool term_einlesen(const Deckzeile& zeile, std::size_t ab, std::vector<int>& satz) {
  constexpr int groesster_freiheitsgrad = 9;  // those of flow and temperature included
  // Past the end of the line a field is empty, so a term cut short runs into the reports below and
  // not beyond the vector.
  const auto feld = [&](std::size_t i) { return ab + i < zeile.felder.size() ? zeile.felder[ab + i] : std::string_view(); };
  int grad = 0;
  float faktor = 0;
  const int knoten = knoten_bestimmen(zeile, feld(0), KNOTEN_FEHLT);
  deckganzzahl_lesen(zeile, feld(1), &grad);
  deckzahl_lesen(zeile, feld(2), &faktor);
  const bool mit_grad = grad >= 1 && grad <= groesster_freiheitsgrad;
  if (!mit_grad) abaqus_fehler(80802, zeile, feld(0));
  if (faktor == 0) abaqus_fehler(80803, zeile, feld(0));
  satz.insert(satz.end(), {knoten, grad, float2integer(faktor)});
  return knoten && mit_grad && faktor != 0;
}

// {n, 1101, terms}. The first line tells how many terms follow.
void gleichung_einlesen(Deckzeile& zeile) {
  const Deckstelle kopf = zeile;
  int terme = 0;
  deckganzzahl_lesen(kopf, zeile.felder[0], &terme);
  // The next line would hold the terms. It is read and dropped, or the caller would take it for
  // the first line of another equation.
  if (terme < 2) {
    abaqus_fehler(80804, kopf);
    datenzeile_lesen(zeile);
    return;
  }
  std::vector<int> satz = {0, R_GLEICHUNG};
  bool gueltig = true;
  // The count is tested first: once the terms are complete no further line may be read, since it
  // belongs to the next equation.
  while (terme > 0 && datenzeile_lesen(zeile)) {
    std::size_t i = 0;
    // Terms may be spread over several lines. The &= doesn't stop at a bad term, so the errors of
    // the later ones are reported too.
    for (; i < zeile.felder.size() && terme > 0; i += 3, --terme) gueltig &= term_einlesen(zeile, i, satz);
    for (; i < zeile.felder.size(); ++i) abaqus_fehler(-1, zeile, zeile.felder[i]);
  }
  if (terme > 0) abaqus_fehler(80804, kopf);
  // The first word counts those behind it: two terms make 2 + 2 * 3 = 8 words and so a 7.
  satz[0] = static_cast<int>(satz.size()) - 1;
  if (gueltig && terme == 0) randbedingungen_schreiben(satz.data());
}

}  // namespace

// Sorting puts the blocks of both keywords back into deck order, on which the numbers of the
// constraints depend. Without a block it returns before surfaces and element numbers are gathered.
void abaquscoupling_einlesen() {
  std::vector<int> bloecke = abaqusbloecke("*COUPLING");
  const std::vector<int> weitere = abaqusbloecke("*KINEMATIC COUPLING");
  bloecke.insert(bloecke.end(), weitere.begin(), weitere.end());
  if (bloecke.empty()) return;
  std::sort(bloecke.begin(), bloecke.end());
  Kopplungsleser leser = {surfaces_auflisten(), std::vector<int>(knoten_anzahl() + 1), maximale_elementnummer_bestimmen()};
  for (const int block : bloecke)
    (abaquskeyword(block) == "*COUPLING" ? coupling_einlesen : kinematic_coupling_einlesen)(leser, block);
}

// A block may hold several equations. The loop reads the line with the count and
// gleichung_einlesen the lines of its terms from the same zeile, so each round starts at the next
// equation.
void abaqusequation_einlesen() {
  for (const int block : abaqusbloecke("*EQUATION"))
    for (Deckzeile zeile = keywordzeile(block); datenzeile_lesen(zeile);) gleichung_einlesen(zeile);
}

}  // namespace korvex
