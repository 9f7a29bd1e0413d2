/*
 * Looks for loads, curves and supports that would not do in the run what they seem to promise, and
 * reports them as errors or warnings. lasten_pruefen runs the searches in turn, and each reads the
 * records of the conditions afresh. What one search leaves to the next is the count of errors:
 * loads without effect come first, since the curves are skipped once an error is there. The
 * records are plain int arrays with the index of their last word in front, and integer2float turns
 * their value words into numbers. The predicates near the end judge a single record, and the
 * searches build on them.
 */
#include "checks/lastpruefung.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <utility>
#include <vector>

#include "checks/innerer_druck.h"
#include "checks/teilgewicht.h"
#include "mesh/fuehrungsknoten.h"
#include "mesh/mpcgewichte.h"
#include "mesh/netzrand.h"
#include "model/anforderung.h"
#include "model/einstellungen.h"
#include "model/element.h"
#include "model/fensterwarnungen.h"
#include "model/knoten.h"
#include "model/mpc.h"
#include "model/property.h"
#include "model/protokoll.h"
#include "model/randbedingung.h"
#include "model/randbedingungsziele.h"
#include "model/topologie.h"
#include "model/zeitschritte.h"

namespace korvex {

namespace {

// By node: whether it hangs on an element, be it through couplings and equations.
std::vector<char> getragene_knoten() {
  // A node that an element uses starts as carried. The passes below hand this on to nodes that
  // only a coupling or an equation ties to it.
  const std::vector<int> am_element = elementfreiheitsgrade_bestimmen();
  std::vector<char> getragen(am_element.begin(), am_element.end());
  bool neue = true;
  // A list with some carried nodes and some others makes all of them carried. One with none has
  // nothing to hand on yet, one with all has nothing left to do, and only a real change asks for
  // another pass.
  const auto weitergeben = [&](const int* liste, int erster, int abstand) {
    bool einer = false, alle = true;
    for (int i = erster; i <= liste[0]; i += abstand) einer |= getragen[liste[i]] != 0, alle &= getragen[liste[i]] != 0;
    if (!einer || alle) return;
    for (int i = erster; i <= liste[0]; i += abstand) getragen[liste[i]] = 1;
    neue = true;
  };
  // Passes repeat until one changes nothing, so the order of the lists doesn't matter. With node 1
  // on an element and the lists (2 3) and (1 2), the first pass carries 2, the second 3, and the
  // third ends the loop. Each change carries at least one more node, so there is an end.
  while (std::exchange(neue, false)) {
    // Nodes stand at 1, 3, 5 of a coupling, but at 2, 5, 8 of an equation.
    for (int m = 1; m <= mpc_anzahl(); ++m) weitergeben(mpcknoten_lesen(m), 1, 2);
    for (int i = 1; i <= randbedingungen_anzahl(); ++i)
      if (randbedingungstyp_lesen(i) == R_GLEICHUNG) weitergeben(randbedingungen_lesen(i), 2, 3);
  }
  return getragen;
}

// One node or element that can take the load is enough, the rest of a set may miss it. A point
// load needs a node that moves in its direction: direction 4 finds nothing where there are three
// degrees of freedom.
bool wirkt(const int* b) {
  const auto am_knoten = [=](int k) {
    return strukturknoten(k) && b[RW_STELLE] >= 1 && b[RW_STELLE] <= bewegungsfreiheitsgrade(k);
  };
  // The first node speaks for its whole element. Gravity acts on fluid as well, a pressure only on
  // structure, and only if its side has nodes: their count is in seite[0].
  const auto am_element = [b](int e) {
    const int knoten = elementknoten_lesen(e)[1];
    if (b[RW_TYP] == R_SCHWERKRAFT && fluidknoten(knoten)) return true;
    if (!strukturknoten(knoten)) return false;
    int seite[5] = {};
    if (b[RW_TYP] == R_FLAECHENLAST) seitenknoten_bestimmen(e, b[RW_STELLE], seite);
    return b[RW_TYP] == R_SCHWERKRAFT || seite[0] > 0;
  };
  return b[RW_TYP] == R_PUNKTLAST ? std::ranges::any_of(zielknoten(b), am_knoten)
                                  : std::ranges::any_of(zielelemente(b), am_element);
}

// What was picked together has a record for each node, and is one load all the same.
struct Lastvergleich {
  // Compares the type and then the words from RW_STELLE to the last one, but not the target.
  // Records that agree in these make one entry in a set, and the one inserted first lends the
  // message its place.
  bool operator()(const int* a, const int* b) const {
    if (a[RW_TYP] != b[RW_TYP]) return a[RW_TYP] < b[RW_TYP];
    return std::lexicographical_compare(a + RW_STELLE, a + a[0] + 1, b + RW_STELLE, b + b[0] + 1);
  }
};

// A negative target is the number of a set with its sign turned, any other one a single node or
// element.
std::string lastort(const int* b) {
  const bool knoten = b[RW_TYP] == R_PUNKTLAST;
  const int ziel = b[RW_ZIEL];
  if (ziel < 0) return formatiert("auf dem Set > %s <", knoten ? knotensetname(-ziel) : elementsetname(-ziel));
  return knoten ? formatiert("am Knoten > %i <", knotennummer_lesen(ziel))
                : formatiert("am Element > %i <", elementnummer_lesen(ziel));
}

// By node, also where no element is: bits of the directions that a support holds.
std::vector<int> gehaltene_richtungen() {
  // A support keeps its directions as bits in RW_STELLE, a point load keeps the number of one
  // direction there. Direction 3 is bit 2 with the value 4, so whoever compares them has to shift
  // by one less.
  std::vector<int> masken(knoten_anzahl() + 1);
  for (int i = 1; i <= randbedingungen_anzahl(); ++i)
    if (const int* b = randbedingungen_lesen(i); b[RW_TYP] == R_VERSCHIEBUNG)
      for (const int k : zielknoten(b)) masken[k] |= b[RW_STELLE];
  return masken;
}

// Each load is sorted into one of four: it hangs in the void, it acts, it ends in supports, or it
// finds nothing. The void is asked first, since wirkt looks only at degrees of freedom and would
// let such a load pass.
void wirkungslose_lasten_melden() {
  const std::vector<int> gehalten = gehaltene_richtungen();
  const std::vector<char> getragen = getragene_knoten();
  const auto ist_gehalten = [&](const int* b, int k) { return (gehalten[k] >> (b[RW_STELLE] - 1) & 1) != 0; };
  const auto geht_ins_lager = [&](const int* b) {
    return b[RW_TYP] == R_PUNKTLAST && !zielknoten(b).empty() &&
           std::ranges::all_of(zielknoten(b), [&](int k) { return ist_gehalten(b, k); });
  };
  // What nothing holds has no place of rest: the run would end at some node that has nothing to do with it.
  const auto geht_ins_leere = [&](const int* b) {
    // One loose node is enough, even if others of the same target are carried. A support in the
    // direction of the load keeps the node at rest.
    const auto frei = [&](int k) { return strukturknoten(k) && !getragen[k] && !ist_gehalten(b, k); };
    return b[RW_TYP] == R_PUNKTLAST && std::ranges::any_of(zielknoten(b), frei);
  };
  std::set<const int*, Lastvergleich> wirkungslose, in_lagern, im_leeren;  // those in supports do no harm beside others
  bool eine_wirkt = false;
  const auto besuchen = [](auto f) {
    for (int i = 1; i <= randbedingungen_anzahl(); ++i)
      if (const int* b = randbedingungen_lesen(i); ist_last(b)) f(b);
  };
  besuchen([&](const int* b) {
    if (geht_ins_leere(b))
      im_leeren.insert(b);
    else if (wirkt(b))
      eine_wirkt = true;
    else
      (geht_ins_lager(b) ? in_lagern : wirkungslose).insert(b);
  });
  // Loads that end in supports are reported only if no load acts at all.
  if (!eine_wirkt) wirkungslose.merge(in_lagern);
  if (!wirkungslose.empty())
    besuchen([&](const int* b) {
      // A load that was picked at several nodes may act at only one of them. The set compares by
      // content, not by address, so the record that acts takes out the entry that another one of
      // the same load has made.
      if (wirkungslose.contains(b) && wirkt(b)) wirkungslose.erase(b);
    });
  // Merged only now: the pass above would take such loads out again wherever wirkt holds for them.
  wirkungslose.merge(im_leeren);
  for (const int* b : wirkungslose)
    berechnung_fehler(FEHLER, formatiert(" Die Last %s findet nichts, auf das sie wirkt", lastort(b)));
}

bool bewegtes_lager(int randbedingung) {
  const int* b = randbedingungen_lesen(randbedingung);
  return b[RW_TYP] == R_VERSCHIEBUNG && integer2float(b[RW_WERT]) != 0;
}

// ---- Curves and load cases

std::string namen_der_kurven(const std::set<int>& kurven) {
  std::string namen;
  for (const int a : kurven) namen += formatiert("\n > %s <", amplitudenname(a));
  return namen;
}

// How far a curve goes to either side of 0.
struct Ausschlag {
  // Both start at 0, so unten is never above it and oben never below: values from 2 to 5 give 0
  // and 5.
  float unten = 0, oben = 0;
  void aufnehmen(float wert) { unten = std::min(unten, wert), oben = std::max(oben, wert); }
  float groesster() const { return std::max(-unten, oben); }
};

struct Kurvenpunkt {
  float zeit, wert;
};
std::vector<Kurvenpunkt> kurvenpunkte(int amplitude) {
  const int* a = randbedingungen_lesen(amplitude);
  std::vector<Kurvenpunkt> punkte;
  // a[3] counts words, two for each point, and the first point starts at word 4: with a[3] = 4 the
  // points are at 4 and 6. A curve that isn't a table has no points, and the checks that go by
  // points pass it over.
  for (int i = 4; a[2] == AMPLITUDE_TABELLE && i < 3 + a[3]; i += 2)
    punkte.push_back({integer2float(a[i]), integer2float(a[i + 1])});
  return punkte;
}

// Between its points a curve is straight: the steps beside these have the largest values that any step has. No step of *STATIC
// ends at 0.
Ausschlag ausschlag_der_schritte(const Zeitschritte& schritte, int amplitude) {
  // Index 0 is the start of the run, which counts as a state of its own except in a static run.
  const long long erster = berechnungsart() == BERECHNUNG_STATISCH ? 1 : 0;
  Ausschlag a;
  const auto aufnehmen = [&](long long i) {
    a.aufnehmen(amplitudenwert_bestimmen(schritte.ende(std::clamp(i, erster, schritte.anzahl)), amplitude));
  };
  aufnehmen(erster), aufnehmen(schritte.anzahl);
  // Rounding gives the step nearest to a point, and one more to either side makes sure that its
  // neighbours before and after are both there. With steps of 0.1 a point at 0.24 asks for 1, 2
  // and 3. Clamping keeps them within the run.
  for (const Kurvenpunkt& p : kurvenpunkte(amplitude))
    if (p.zeit >= 0 && p.zeit <= schritte.dauer)
      for (const int daneben : {-1, 0, 1}) aufnehmen(std::llround(p.zeit / schritte.weite) + daneben);
  return a;
}

// A curve that is 0 throughout is meant so.
bool wirkt_nie(int amplitude, const Ausschlag& erreicht) {
  return erreicht.groesster() == 0 &&
         std::ranges::any_of(kurvenpunkte(amplitude), [](const Kurvenpunkt& p) { return p.wert != 0; });
}

// Where no step comes near the top of a curve, to either side; otherwise null.
std::optional<Kurvenpunkt> verfehlte_spitze(const Zeitschritte& schritte, int amplitude, const Ausschlag& erreicht) {
  constexpr float merklich = 0.05f;
  const bool ab_null = berechnungsart() != BERECHNUNG_STATISCH;
  std::vector<Kurvenpunkt> punkte = kurvenpunkte(amplitude);
  // Points that no step can reach, beyond the end or at time 0 of a static run, aren't held
  // against the step width.
  std::erase_if(punkte, [&](const Kurvenpunkt& p) { return p.zeit > schritte.dauer || (ab_null ? p.zeit < 0 : p.zeit <= 0); });
  Ausschlag ganz = erreicht;
  for (const Kurvenpunkt& p : punkte) ganz.aufnehmen(p.wert);
  // The side that falls further short counts. If the points go up to 1 and the steps only to 0.8,
  // 0.2 is missing, which is more than 0.05 * 1.
  const float fehlt = std::max(ganz.oben - erreicht.oben, erreicht.unten - ganz.unten);
  if (fehlt <= merklich * ganz.groesster()) return std::nullopt;
  // max hands back one of its two arguments unchanged, so comparing with == tells which side it
  // was. Something is missing here, so the extreme came from a point and find has to meet it.
  const float spitze = fehlt == ganz.oben - erreicht.oben ? ganz.oben : ganz.unten;
  return *std::ranges::find(punkte, spitze, &Kurvenpunkt::wert);
}

void ungenutzte_kurven_melden(const Zeitschritte& schritte) {
  std::set<int> kurven, nie;
  // Curves on supports with the value 0 are left to lager_der_lastfaelle_melden, as there is
  // nothing that they could scale.
  for (int i = 1; i <= randbedingungen_anzahl(); ++i)
    if (bedingung_wirkt(i) || bewegtes_lager(i)) kurven.insert(randbedingungen_lesen(i)[RW_AMPLITUDE]);
  kurven.erase(0);
  std::string spitzen;
  for (const int a : kurven) {
    const Ausschlag erreicht = ausschlag_der_schritte(schritte, a);
    if (wirkt_nie(a, erreicht))
      nie.insert(a);
    else if (const auto spitze = verfehlte_spitze(schritte, a, erreicht))
      spitzen += formatiert("\n > %s <, sie liegt bei > %s <", amplitudenname(a), zahltext(spitze->zeit));
  }
  const std::string zeiten = formatiert("\n die Berechnungsdauer ist > %s <, die Schrittweite > %s <",
                                        zahltext(berechnungsdauer()), zahltext(schrittweite()));
  if (!nie.empty()) berechnung_fehler(WARNUNG, std::string(kurve_wirkt_nie) + namen_der_kurven(nie) + zeiten);
  if (!spitzen.empty()) berechnung_fehler(WARNUNG, std::string(spitze_verfehlt) + spitzen + zeiten);
}

// A curve scales a value, and 0 times 0 still holds. A displacement of one load case that rests in the others is meant so.
void lager_der_lastfaelle_melden(const Zeitschritte& schritte) {
  const auto lager = [](int i) { return randbedingungstyp_lesen(i) == R_VERSCHIEBUNG; };
  std::set<int> kurven;
  // Each step is one load case. What is held in it has to be complete before a resting support is
  // judged, since another support may hold the same direction.
  for (long long fall = 1; fall <= schritte.anzahl; ++fall) {
    const auto ruht = [t = schritte.ende(fall)](const int* b) { return amplitudenwert_bestimmen(t, b[RW_AMPLITUDE]) == 0; };
    std::vector<int> gehalten(knoten_anzahl() + 1);  // by supports of this load case
    for (int i = 1; i <= randbedingungen_anzahl(); ++i)
      if (const int* b = randbedingungen_lesen(i); lager(i) && !ruht(b))
        for (const int k : zielknoten(b)) gehalten[k] |= b[RW_STELLE];
    for (int i = 1; i <= randbedingungen_anzahl(); ++i) {
      const int* b = randbedingungen_lesen(i);
      if (!lager(i) || integer2float(b[RW_WERT]) != 0 || !ruht(b)) continue;
      const auto haelt = [&](int k) {
        // Directions that the node doesn't have are dropped. With three degrees of freedom
        // vorhandene is 7; a support of 7 where others hold 3 leaves 4, the third direction, which
        // the resting support holds alone.
        const int vorhandene = (1 << bewegungsfreiheitsgrade(k)) - 1;
        return strukturknoten(k) && (b[RW_STELLE] & vorhandene & ~gehalten[k]);
      };
      if (std::ranges::any_of(zielknoten(b), haelt)) kurven.insert(b[RW_AMPLITUDE]);
    }
  }
  if (!kurven.empty())
    berechnung_fehler(WARNUNG, std::string(lager_in_allen_lastfaellen) + namen_der_kurven(kurven) +
                                   "\n ein Lastfall ohne sie braucht eine eigene Berechnung");
}

void kurven_pruefen() {
  const int art = berechnungsart();
  if (art != BERECHNUNG_STATISCH && art != BERECHNUNG_DYNAMISCH && art != BERECHNUNG_MODAL_DYNAMISCH) return;
  // Errors counted so far, also those that wirkungslose_lasten_melden has just reported, end the
  // search here.
  if (!ersten_suchen(randbedingungen_anzahl(), ist_funktion) || fehler_anzahl()) return;
  const Zeitschritte schritte;
  ungenutzte_kurven_melden(schritte);
  if (lastfaelle_getrennt()) lager_der_lastfaelle_melden(schritte);
}

// ---- Supports

// Who held the corners of a face meant the face, and who warmed the ends of a bar meant the bar: the nodes between them know
// nothing of it. But a deck may mean what it says.
void gelagerte_ecken_pruefen() {
  constexpr int alle_verschiebungen = 0x7;
  const std::vector<int> gehalten = vorgegebene_freiheitsgrade();
  const std::vector<bool> haengend = haengende_knoten();
  std::set<int> freie;
  for (int e = 1; e <= element_anzahl(); ++e) {
    const Elementgestalt& gestalt = elementgestalt(elementtyp_lesen(e));
    if (gestalt.dimension != 3 || gestalt.mitten.empty()) continue;
    const std::span<const int> eckknoten = zaehlinhalt(elementknoten_lesen(e)).first(static_cast<std::size_t>(gestalt.ecken));
    // The smallest face has three corners. Counting first spares reading the sides of elements
    // that cannot have a held one.
    if (std::ranges::count_if(eckknoten, [&](int k) { return gehalten[k] != 0; }) < 3) continue;  // no face is
    for (int seite = 1; seite <= gestalt.seiten; ++seite) {
      const Formpunkte f = elementseite_lesen(e, seite);
      int nur_ecken = alle_verschiebungen;
      // What remains are the directions that all corners of the side hold and none of its other
      // nodes does. Corners with 7, one midside node with 4 and the others with 0 leave 3.
      // Starting from 7 drops all bits beyond the displacements.
      for (int i = 1; i <= f.anzahl(); ++i) nur_ecken &= i <= f.ecken ? gehalten[f.knoten[i]] : ~gehalten[f.knoten[i]];
      for (int i = f.ecken + 1; nur_ecken && i <= f.anzahl(); ++i)
        if (!haengend[f.knoten[i]]) freie.insert(f.knoten[i]);
    }
  }
  if (!freie.empty()) berechnung_fehler(WARNUNG, std::string(freie_zwischenknoten) + erster_von(freie));
}

}  // namespace

// Gravity is a vector of three words, and one of them other than 0 is enough. The other two kinds
// have a single value.
bool ist_last(const int* b) {
  if (b[RW_TYP] == R_SCHWERKRAFT) return std::any_of(b + RW_WERT, b + RW_WERT + 3, [](int w) { return integer2float(w) != 0; });
  return (b[RW_TYP] == R_PUNKTLAST || b[RW_TYP] == R_FLAECHENLAST) && integer2float(b[RW_WERT]) != 0;
}

bool erwaermt(int randbedingung) {
  const int* b = randbedingungen_lesen(randbedingung);
  return b[RW_TYP] == R_TEMPERATUR && integer2float(b[RW_WERT]) != 0;
}

bool bedingung_wirkt(int randbedingung) { return ist_last(randbedingungen_lesen(randbedingung)) || erwaermt(randbedingung); }

bool bewegte_lager() { return ersten_suchen(randbedingungen_anzahl(), bewegtes_lager) != 0; }

// The set must not be empty. Its first entry is the smallest internal number, and the message
// shows the number that this node has outside.
std::string erster_von(const std::set<int>& knoten) {
  return formatiert("\n (%i ist der erste von %i)", knotennummer_lesen(*knoten.begin()), static_cast<int>(knoten.size()));
}

// What was lost on the way from another program is noticed here at the latest.
void fehlende_wirkung_melden(std::string_view befund) {
  const auto andere_physik = [](int p) { return (propertyphysik_lesen(p) & (PHYSIK_FLUID | PHYSIK_TEMPERATUR)) != 0; };
  // Silent unless the run is static and nothing drives it. Fluid or temperature in a property is
  // enough to drive it, and a restart is let off as well.
  if (berechnungsart() != BERECHNUNG_STATISCH || bewegte_lager()) return;
  if (ersten_suchen(randbedingungen_anzahl(), bedingung_wirkt) || ersten_suchen(property_anzahl(), andere_physik) ||
      neustartanforderung())
    return;
  berechnung_fehler(WARNUNG, std::string(befund) + "\n Keine Last, keine vorgegebene Verschiebung, keine Temperatur");
}

void lasten_pruefen() {
  wirkungslose_lasten_melden();
  if (!kontakt_vorhanden()) fehlende_wirkung_melden();
  kurven_pruefen();
  inneren_druck_melden();
  teilgewicht_melden();
  gelagerte_ecken_pruefen();
}

}  // namespace korvex
