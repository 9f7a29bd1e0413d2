/*
 * Moves node sets like the levers of a plane mechanism, described by lines of text.
 * kinematik_berechnen reads the start values of the joints, solves the constraint formulas from
 * there, and evaluates the two points of each set before and after; from these pairs it computes
 * where the nodes go. The result is a list of integers: the plane, the number of joint values,
 * these values, then node and two new coordinates in turn. kinematik_anwenden and
 * kinematik_endwerte work from that list alone, so nothing is solved again when it is applied or
 * shown.
 */
#include "dialogs/knotenkinematik.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <limits>

#include "editing/knotenkinematik.h"
#include "model/knoten.h"
#include "model/randbedingungsziele.h"
#include "toolkit/formel.h"

namespace korvex {

namespace {

// 200 values are 100 joints, u00 to v99, which is as far as the two digits of a name reach.
constexpr std::size_t hoechstens_werte = 200, hoechstens_systeme = 100;
// Plane 1 is x and y, 2 is y and z, 3 is z and x. Place 0 just fills the gap, so a plane must be 1
// to 3.
constexpr int achsen[][2] = {{}, {0, 1}, {1, 2}, {2, 0}};  // of each plane

// "u07" and "v07" are the joint 7.
std::string bezugsname(std::size_t i) {
  // Even places are u, odd ones v, and two places share a joint: 15 gives v, 15 / 20 = 0 and 15 /
  // 2 % 10 = 7, so "v07". From 200 on the first digit would run past '9'.
  return {i % 2 ? 'v' : 'u', static_cast<char>('0' + i / 20), static_cast<char>('0' + i / 2 % 10)};
}

std::vector<std::string> bezugsnamen(std::size_t anzahl) {
  std::vector<std::string> namen;
  for (std::size_t i = 0; i < anzahl; ++i) namen.push_back(bezugsname(i));
  return namen;
}

// What the names stand for at the moment.
struct Bezugswerte {
  std::vector<Variable> variablen;
  // Names and values belong together by position, so werte must be at least as long as namen.
  Bezugswerte(std::span<const std::string> namen, std::span<const double> werte) {
    for (std::size_t i = 0; i < namen.size(); ++i) variablen.push_back({namen[i], werte[i]});
  }
  // No number where the formula has no value.
  double operator()(Text formel) const {
    float wert = 0;
    // A failed formula becomes NaN, which carries on through later arithmetic; kinematik_berechnen
    // looks for it in the conditions. The value itself passes through a float and has no more than
    // its precision.
    return kwFunktion(formel, &wert, variablen) ? std::numeric_limits<double>::quiet_NaN() : static_cast<double>(wert);
  }
};

// The lines may stand in any order, but each name has its own.
bool startwerte_lesen(std::span<const std::string> zeilen, std::span<const std::string> namen, std::vector<double>& werte) {
  werte.clear();
  for (const std::string& name : namen) {
    // The values are stored in the order of the names, whatever the order of the lines, so place i
    // belongs to bezugsname(i). The name must be followed directly by '='; of two lines with the
    // same name the first counts.
    const auto zeile = std::ranges::find_if(zeilen, [&](const std::string& z) { return z.find(name + "=") != z.npos; });
    float wert = 0;
    // This also enforces names without gaps: four lines with u00, v00, u02, v02 fail, because u01
    // is looked for.
    if (zeile == zeilen.end()) return false;
    if (floatwert_lesen(gekuerzt(Text(*zeile).substr(zeile->find('=') + 1)), &wert)) return false;
    werte.push_back(static_cast<double>(wert));
  }
  return true;
}

// The set with the longest name that the line begins with; 0 = none.
int knotenset_der_zeile(Text zeile) {
  // With the sets "Hebel" and "HebelP2", a line starting with "HebelP2" matches both, and the
  // longer name wins. Comparing whole names instead of the first word also allows names with
  // blanks.
  int set = 0;
  for (int s = 1; s <= knotenset_anzahl(); ++s)
    if (zeile.starts_with(knotensetname(s)) && (!set || knotensetname(s).size() > knotensetname(set).size())) set = s;
  return set;
}

std::vector<std::string> woerter(Text text) {
  std::vector<std::string> liste;
  // Trimming before each round makes the rest begin with a word, so at least one character is
  // removed and the loop ends. As blanks separate the words, a point's formula cannot contain any.
  for (Text rest = gekuerzt(text); !rest.empty(); rest = gekuerzt(rest)) {
    const auto ende = static_cast<std::size_t>(std::ranges::find_if(rest, ist_leerzeichen) - rest.begin());
    liste.emplace_back(rest.substr(0, ende));
    rest.remove_prefix(ende);
  }
  return liste;
}

struct Punktpaar {
  Ebenenpunkt erster, zweiter;
};
Punktpaar punkte_lesen(const std::vector<std::string>& formeln, const Bezugswerte& werte) {
  // A line without exactly four formulas gives two equal points, which bilden_system then refuses.
  if (formeln.size() != 4) return {};
  return {{werte(formeln[0]), werte(formeln[1])}, {werte(formeln[2]), werte(formeln[3])}};
}
// The direction from the first point to the second fixes the local system, so they must lie apart.
// The comparison is also false for NaN, so a faulty formula is refused here too.
bool bilden_system(const Punktpaar& p) { return punktabstand(p.erster, p.zweiter) >= 1e-4; }

struct Knotenhebel {
  int set;
  Hebel hebel;
};

Text hebel_lesen(std::span<const std::string> zeilen, const Bezugswerte& anfang, const Bezugswerte& ende,
                 std::vector<Knotenhebel>& alle) {
  // Indexed by node number from 1, hence one place more. A node in two sets would get two new
  // positions, so the second claim is refused.
  std::vector<bool> vergeben(static_cast<std::size_t>(knoten_anzahl()) + 1);
  for (const std::string& eingabe : zeilen) {
    const Text zeile = gekuerzt(eingabe);
    const int set = knotenset_der_zeile(zeile);
    if (!set) return "ein oder mehr angegebene Knotensets existieren nicht";
    for (const int k : zaehlinhalt(knotensetknoten_lesen(set))) {
      if (vergeben[k]) return "ein oder mehr Knoten sind in mehreren Knotensets";
      vergeben[k] = true;
    }
    const std::vector<std::string> formeln = woerter(zeile.substr(knotensetname(set).size()));
    // The same formulas are evaluated with the start and the solved values. Plain numbers such as
    // "78.698 0.0038" give the same point both times, a fixed pivot.
    const Punktpaar vorher = punkte_lesen(formeln, anfang), nachher = punkte_lesen(formeln, ende);
    if (!bilden_system(vorher)) return "mit zwei angegebenen Punkten kann kein lokales Koordinatensystem definiert werden";
    if (!bilden_system(nachher)) return "mit zwei berechneten Punkten kann kein lokales Koordinatensystem definiert werden";
    // After a refusal further down the list, earlier levers are still in alle; the caller drops
    // them because a reason was returned.
    alle.push_back({set, {vorher.erster, vorher.zweiter, nachher.erster, nachher.zweiter}});
  }
  return {};
}

// The journal holds integers, so the number is cut to a float and its bits are stored.
void gleitwert_anfuegen(std::vector<int>& eintrag, double wert) { eintrag.push_back(float2integer(static_cast<float>(wert))); }

std::vector<int> eintrag_bilden(int ebene, std::span<const double> werte, std::span<const Knotenhebel> alle) {
  // With 22 joint values the first node stands at 2 + 22 = 24. The readers compute that place from
  // the second word, so the header must stay in this form.
  std::vector<int> eintrag = {ebene, static_cast<int>(werte.size())};
  for (const double w : werte) gleitwert_anfuegen(eintrag, w);
  for (const Knotenhebel& h : alle)
    for (const int k : zaehlinhalt(knotensetknoten_lesen(h.set))) {
      const float* xyz = knotenkoordinaten(k);
      // The new coordinates are stored, not the shift, and the model is not changed here. Applying
      // the entry twice therefore gives the same positions.
      const Ebenenpunkt neu = mitbewegen(h.hebel, {xyz[achsen[ebene][0]], xyz[achsen[ebene][1]]});
      eintrag.push_back(k);
      gleitwert_anfuegen(eintrag, neu.x);
      gleitwert_anfuegen(eintrag, neu.y);
    }
  return eintrag;
}

}  // namespace

// 11 joints make 22 start values, and there are 22 conditions, as kinematik_berechnen demands. A
// condition is met when it is zero; most are a squared distance minus the squared length of a
// lever: from joint 1 to joint 4 the start values give about 20067 + 21499 = 41566. The sets named
// at the end must exist in the model.
Kinematikeingabe kinematikbeispiel() {
  return {{"u00=17.34",     "v00=-6.7206",  "u01=16.247",    "v01=59.3015",   "u02=69.77",     "v02=137.0",
           "u03=153.05122", "v03=11.9546",  "u04=157.90579", "v04=205.92659", "u05=326.37378", "v05=86.98251",
           "u06=364.12808", "v06=151.7016", "u07=244.90419", "v07=213.1696",  "u08=473.62448", "v08=113.26495",
           "u09=445.02448", "v09=44.0452",  "u10=608.1145",  "v10=-131.1084"},
          {"$u00+61.725*cos(0.2)-78.698",
           "$v00+61.725*sin(0.2)-0.0038",
           "$u01-73.781*cos(1.39)+3.0975",
           "$v01-73.781*sin(1.39)+13.298",
           "quad($u01-$u04)+quad($v01-$v04)-41566.0",
           "quad($u04-78.698)+quad($v04-0.0038)-48678.0",
           "quad($u03-78.698)+quad($v03-0.0038)-5671.2",
           "quad($u05-78.698)+quad($v05-0.0038)-68909.0",
           "quad($u06-78.698)+quad($v06-0.0038)-104480.0",
           "quad($u05-$u03)+quad($v05-$v03)-35670.0",
           "quad($u05-$u04)+quad($v05-$v04)-42529.0",
           "quad($u06-$u04)+quad($v06-$v04)-45468.0",
           "quad($u00-$u02)+quad($v00-$v02)-23405.0",
           "quad($u03-$u02)+quad($v03-$v02)-22572.0",
           "quad($u02-$u07)+quad($v02-$v07)-36474.0",
           "quad($u05-$u07)+quad($v05-$v07)-22560.0",
           "quad($u07-$u08)+quad($v07-$v08)-62294.0",
           "quad($u05-$u08)+quad($v05-$v08)-22374.0",
           "quad($u08-$u09)+quad($v08-$v09)-5609.3",
           "quad($u06-$u09)+quad($v06-$v09)-18134.0",
           "quad($u08-$u10)+quad($v08-$v10)-77806.0",
           "quad($u09-$u10)+quad($v09-$v10)-57277.0"},
          {"HebelP2P4 78.698 0.0038 $u00 $v00", "HebelP3P5 3.0975 -13.298 $u01 $v01", "HebelP4P6 $u00 $v00 $u02 $v02",
           "HebelP6P11 $u02 $v02 $u07 $v07", "HebelP5P8 $u01 $v01 $u04 $v04", "HebelP6P7 $u02 $v02 $u03 $v03",
           "HebelP10P13 $u06 $v06 $u09 $v09", "Oben $u08 $v08 $u10 $v10", "Mitte $u05 $v05 $u08 $v08",
           "Unten 78.698 0.0038 $u06 $v06"}};
}

// Returns the reason for a refusal, or an empty text on success. The refusals before the levers
// are read leave eintrag untouched, so look at the reason first.
Text kinematik_berechnen(const Kinematikeingabe& eingabe, std::vector<int>& eintrag) {
  const std::size_t anzahl = eingabe.startwerte.size();
  if (anzahl > hoechstens_werte) return "es duerfen maximal 200 Bezugskoordinaten (u00,v00,u01,v01,...,u99,v99) definiert werden";
  // The solver needs as many conditions as unknowns.
  if (eingabe.bedingungen.size() != anzahl)
    return "die Anzahl der mit den Startwerten definierten Bezugskoordinaten muss identisch sein mit der Anzahl der "
           "Zwangsbedingungen";
  const std::vector<std::string> namen = bezugsnamen(anzahl);
  std::vector<double> startwerte;
  if (!startwerte_lesen(eingabe.startwerte, namen, startwerte))
    return "die Bezugskoordinaten muessen paarweise und fortlaufend ueber die Startbedingungen mit u00,v00,u01,v01,.. angegeben "
           "werden";
  const auto auswerten = [&](std::span<const double> unbekannte, std::span<double> werte) {
    std::ranges::transform(eingabe.bedingungen, werte.begin(), Bezugswerte(namen, unbekannte));
  };
  // The solver starts from a copy and overwrites it; the start values are needed again for the
  // points before the movement.
  std::vector<double> endwerte = startwerte, proben(anzahl);
  auswerten(startwerte, proben);
  // One trial run finds faulty formulas before solving, so they get their own message and are not
  // mistaken for a mechanism without a solution.
  if (std::ranges::any_of(proben, [](double w) { return std::isnan(w); }))
    return "eine oder mehr Zwangsbedingungen sind fehlerhaft";
  if (!mechanismus_loesen(endwerte, auswerten))
    return "die Zwangsbedingungen koennen nicht ausgewertet werden, wodurch keine Transformation moeglich ist";
  if (eingabe.systeme.size() > hoechstens_systeme) return "es duerfen maximal 100 Koordinatensysteme definiert werden";
  std::vector<Knotenhebel> alle;
  const Text grund = hebel_lesen(eingabe.systeme, {namen, startwerte}, {namen, endwerte}, alle);
  // Without any set there is nothing to move: the entry is then empty although no reason is given.
  eintrag = grund.empty() && !alle.empty() ? eintrag_bilden(eingabe.ebene, endwerte, alle) : std::vector<int>{};
  return grund;
}

// Needs a list built by eintrag_bilden, not an empty one. It skips the two header words and the
// joint values, then takes three words for each node. The coordinate across the plane is left as
// it is.
void kinematik_anwenden(std::span<const int> eintrag) {
  const auto& [a, b] = achsen[eintrag[0]];
  for (std::size_t i = 2 + static_cast<std::size_t>(eintrag[1]); i < eintrag.size(); i += 3) {
    float* xyz = knotenkoordinaten(eintrag[i]);
    xyz[a] = integer2float(eintrag[i + 1]);
    xyz[b] = integer2float(eintrag[i + 2]);
  }
}

std::vector<std::string> kinematik_endwerte(std::span<const int> eintrag) {
  std::vector<std::string> zeilen;
  // The names are not stored but follow from the position. The lines have the form of the start
  // values, such as "u00=18.2034", so they can be entered as such again.
  for (std::size_t i = 0; i < static_cast<std::size_t>(eintrag[1]); ++i)
    zeilen.push_back(bezugsname(i) + formatiert("=%.4f", integer2float(eintrag[i + 2])));
  return zeilen;
}

}  // namespace korvex
