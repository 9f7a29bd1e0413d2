#include "couplings/naehte.h"

#include <algorithm>
#include <cmath>
#include <span>
#include <utility>

#include "couplings/hebelarme.h"
#include "couplings/klebschicht.h"
#include "couplings/kopplungen_mpc.h"
#include "couplings/mittelbewegung.h"
#include "elements/schale_drehung.h"
#include "mesh/rbe3.h"
#include "model/einstellungen.h"
#include "model/fensterwarnungen.h"
#include "model/kopplungssatz.h"
#include "model/mathe.h"
#include "model/protokoll.h"
#include "model/randbedingungsziele.h"
#include "model/vektor.h"

namespace korvex {

namespace {

constexpr double gerundet = 1e-4;        // of what it comes from: places are rounded
constexpr double kurzer_hebel = 1e-3;    // of the size of the joint
constexpr double kleiner_anteil = 0.05;  // what shapes of unlike meshes leave of an equation
constexpr double vernachlaessigbar = 1e-6;

using Satz = std::vector<int>;
using Terme = std::vector<Nahtterm>;

int bit(int stelle) { return 1 << (stelle % 10 - 1); }
bool haengt(const Naehte& n, int stelle) { return n.kopplung[termfreiheitsgrad(stelle)] != 0; }
bool ist_gehalten(const Naehte& n, int stelle) { return n.gehalten[stelle / 10] & bit(stelle); }
bool ist_frei(const Naehte& n, int stelle) { return !haengt(n, stelle) && !ist_gehalten(n, stelle); }
bool ist_drehung(int stelle) {
  const int k = stelle / 10;
  return strukturknoten(k) && stelle % 10 > 3 && stelle % 10 <= bewegungsfreiheitsgrade(k);
}

Nahtterm nahtterm(int stelle, double faktor) { return {stelle, faktor, std::abs(faktor), 1, std::abs(faktor)}; }

// All terms of a record from word `ab`.
Terme terme_lesen(const int* satz, int ab, double vorzeichen = 1) {
  Terme terme;
  for (int j = ab; j < satz[0]; j += 2)
    terme.push_back(nahtterm(satz[j], vorzeichen * static_cast<double>(integer2float(satz[j + 1]))));
  return terme;
}

// ---- Expressions in what depends on nothing

void zusammenfassen(Terme& terme) {
  std::ranges::sort(terme, {}, &Nahtterm::stelle);
  std::size_t letzter = 0;
  for (std::size_t i = 1; i < terme.size(); ++i) {
    if (terme[i].stelle != terme[letzter].stelle) {
      terme[++letzter] = terme[i];
      continue;
    }
    terme[letzter].faktor += terme[i].faktor;
    terme[letzter].teile += terme[i].teile;
    terme[letzter].anzahl += terme[i].anzahl;
    terme[letzter].herkunft += terme[i].herkunft;
  }
  terme.resize(std::min(terme.size(), letzter + 1));
}

Nahtausdruck& ausdruck_lesen(Naehte& n, int stelle) {
  const auto [ort, neu] = n.ausdruecke.try_emplace(stelle);
  if (neu) ort->second.terme = terme_lesen(kopplungen_lesen(n.kopplung[termfreiheitsgrad(stelle)]), 4, -1);
  return ort->second;
}

Terme einsetzen(Naehte& n, const Terme& terme) {
  Terme summe;
  for (const Nahtterm& t : terme) {
    if (!haengt(n, t.stelle)) {
      summe.push_back(t);
      continue;
    }
    for (const Nahtterm& s : ausdruck_lesen(n, t.stelle).terme)
      summe.push_back({s.stelle, t.faktor * s.faktor, std::abs(t.faktor * s.faktor), 1, std::abs(t.faktor) * s.herkunft});
  }
  zusammenfassen(summe);
  return summe;
}

// Chains may be long, so this doesn't call itself. Couplings that lead in a ring are refused later, and have to end here too.
void ausdruck_vollenden(Naehte& n, int stelle) {
  const auto unfertig = [&](const Nahtterm& t) { return haengt(n, t.stelle); };
  std::vector<int> offen = {stelle};
  while (!offen.empty()) {
    Nahtausdruck& a = ausdruck_lesen(n, offen.back());
    const std::size_t davor = offen.size();
    if (!std::exchange(a.in_arbeit, true))
      for (const Nahtterm& t : a.terme)
        if (unfertig(t))
          if (const Nahtausdruck& b = ausdruck_lesen(n, t.stelle); !b.in_arbeit && std::ranges::any_of(b.terme, unfertig))
            offen.push_back(t.stelle);
    if (offen.size() > davor) continue;
    if (std::ranges::any_of(a.terme, unfertig)) a.terme = einsetzen(n, a.terme);
    a.in_arbeit = false;
    offen.pop_back();
  }
}

Terme aufloesen(Naehte& n, const Terme& terme) {
  for (const Nahtterm& t : terme)
    if (haengt(n, t.stelle)) ausdruck_vollenden(n, t.stelle);
  return einsetzen(n, terme);
}

// ---- Who follows

// How large a factor has to be to count, of ways and of rotations.
struct Grenzen {
  double weg, drehung;
};

double groesse_bestimmen(const Terme& terme) {
  double groesse = 0;
  for (const Nahtterm& t : terme) groesse = std::max(groesse, laenge(knotenort(t.stelle / 10) - knotenort(terme[0].stelle / 10)));
  return groesse;
}

// Ways and rotations have one measure: what they do across the joint. `dreht`: the equation is that of a rotation.
double mass_bestimmen(const Nahtterm& t, bool dreht, double groesse) {
  if (groesse == 0 || ist_drehung(t.stelle) == dreht) return 1;
  return dreht ? groesse : 1 / groesse;
}

Grenzen grenzen_bestimmen(const Terme& terme, const Terme& rest) {
  double weg = 0, drehung = 0, herkunft = 0;
  for (const Nahtterm& t : rest)
    if (ist_drehung(t.stelle))
      drehung = std::max(drehung, t.teile);
    else
      weg = std::max(weg, t.teile), herkunft = std::max(herkunft, t.herkunft);
  return {vernachlaessigbar * herkunft, std::max(vernachlaessigbar * drehung, kurzer_hebel * groesse_bestimmen(terme) * weg)};
}

bool ist_rundung(const Nahtterm& t) { return std::abs(t.faktor) <= gerundet * t.herkunft; }

bool zaehlt(const Naehte& n, const Nahtterm& t, const Grenzen& g) {
  return !ist_rundung(t) && ist_frei(n, t.stelle) && std::abs(t.faktor) > (ist_drehung(t.stelle) ? g.drehung : g.weg);
}

// A support of one node that others lead: without what it only seems to ask of them. A node that they move across its support
// slips past this, by no more than a bearing has play. What is left there is rounding of places, or the 1e-9 that supports write
// for 0. It would hold the whole way.
//
//   r ------- o --> support       r turns, and leads the node along v
//             |
//             v
Terme ohne_spiel(Naehte& n, const Terme& terme, Terme rest) {
  constexpr double spiel = 5e-3, auf_der_achse = 1e-5;  // of the way, and of the lever
  const int k = terme[0].stelle / 10;
  const bool dreht = ist_drehung(terme[0].stelle);
  const auto gleichartig = [=](const Nahtterm& t) { return strukturknoten(t.stelle / 10) && ist_drehung(t.stelle) == dreht; };
  if (!std::ranges::all_of(terme, [&](const Nahtterm& t) { return t.stelle / 10 == k && gleichartig(t); })) return rest;
  double eigenes = 0, summe = 0;
  for (const Nahtterm& t : terme) eigenes = std::max(eigenes, std::abs(t.faktor));
  for (const Nahtterm& t : rest) summe += gleichartig(t) ? std::abs(t.faktor) : 0;
  std::map<int, double> wege;  // of the node, by who leads it
  for (int i = 1; i <= 3; ++i)
    for (const Nahtterm& t : aufloesen(n, {nahtterm(10 * k + i + 3 * dreht, 1)}))
      wege[t.stelle] = std::hypot(wege[t.stelle], t.faktor);
  const double kleiner_weg = summe <= spiel * eigenes ? summe : 0;
  std::erase_if(rest, [&](const Nahtterm& t) {
    const double kurzer_arm = dreht ? 0 : auf_der_achse * laenge(knotenort(t.stelle / 10) - knotenort(k)) * eigenes;
    return std::abs(t.faktor) <= std::max(gleichartig(t) ? kleiner_weg : kurzer_arm, spiel * eigenes * wege[t.stelle]);
  });
  for (Nahtterm& t : rest) t.herkunft = std::abs(t.faktor);
  return rest;
}

// The glued node if it can, else who moves the joint most: a rotation by what it does across it. Where one of the equation itself
// can follow, it stays as it is: rigid arms go on turning, and supports know what they bear.
const Nahtterm* folgenden_waehlen(const Naehte& n, const Terme& terme, const Terme& rest) {
  constexpr double vorrang = 100;
  const double groesse = groesse_bestimmen(terme), drehung = groesse > 0 ? 1 / groesse : 1e-20;
  const Grenzen g = grenzen_bestimmen(terme, rest);
  const auto eigener = [&](const Nahtterm& t) {
    return t.anzahl == 1 && std::ranges::count(terme, t.stelle, &Nahtterm::stelle) == 1;
  };
  const Nahtterm* folgender = nullptr;
  double groesster = 0;
  for (const Nahtterm& t : rest) {
    if (!zaehlt(n, t, g)) continue;
    const double wert = std::abs(t.faktor) * (eigener(t) ? vorrang : 1) * (ist_drehung(t.stelle) ? drehung : 1);
    if (t.stelle == terme[0].stelle && eigener(t)) return &t;
    if (wert > groesster) groesster = wert, folgender = &t;
  }
  return folgender;
}

// Whatever else is given, this one is 0: a coupling needs a second term.
int anderer(const Naehte& n, int stelle) {
  for (int k = 1; k <= knoten_anzahl(); ++k)
    for (int i = 1; i <= knotenfreiheitsgradanzahl(k); ++i)
      if (10 * k + i != stelle && !haengt(n, 10 * k + i)) return 10 * k + i;
  return stelle;
}

int schreiben(const Naehte& n, int typ, const Nahtterm& folgender, const Terme& terme) {
  Satz satz = kopplung_beginnen(typ, folgender.stelle / 10, folgender.stelle % 10);
  for (const Nahtterm& t : terme)
    if (t.stelle != folgender.stelle && t.faktor != 0)
      kopplungsterm_anfuegen(satz, t.stelle / 10, t.stelle % 10, t.faktor / folgender.faktor);
  if (satz.size() <= 4)
    if (const int a = anderer(n, folgender.stelle); a != folgender.stelle) kopplungsterm_anfuegen(satz, a / 10, a % 10, 0);
  return kopplung_speichern(satz);
}

void eintragen(Naehte& n, int kopplung) {
  if (!kopplung) return;
  const int* k = kopplungen_lesen(kopplung);
  n.kopplung[termfreiheitsgrad(k[2])] = kopplung;
  for (const Kopplungsterm& t : kopplungsterme(k)) n.fuehrt[t.freiheitsgrad()] = 1;
  n.bekannte = kopplung;
}

// The prescribed values have to fulfil an equation by themselves that is dropped. Each curve does so for its own part.
bool vorgaben_passen(const Naehte& n, const Terme& rest, double genauigkeit) {
  std::map<int, std::pair<double, double>> summen;  // by curve, with signs and without
  for (const Nahtterm& t : rest)
    if (const auto v = n.vorgaben.find(t.stelle); v != n.vorgaben.end() && !ist_rundung(t)) {
      auto& [summe, teile] = summen[v->second.amplitude];
      summe += t.faktor * v->second.wert;
      teile += std::abs(t.faktor * v->second.wert);
    }
  return std::ranges::all_of(summen, [=](const auto& s) { return std::abs(s.second.first) <= genauigkeit * s.second.second; });
}

void fallenlassen(Naehte& n, const std::string& name, int knoten, const Terme& rest, double genauigkeit) {
  if (vorgaben_passen(n, rest, genauigkeit)) return;
  std::vector<int>& offene = n.offene[name];
  if (offene.empty() || offene.back() != knoten) offene.push_back(knoten);
}

// Where joints and supports hold a place or a direction already, shapes that don't quite agree leave a small rest. It isn't a
// bond: it would hold nodes that have nothing to do with each other, and supports would press against each other by many times
// the load. A place that many nodes share has small factors, too, but little of them has cancelled.
bool ist_nur_rest(const Naehte& n, const Terme& terme, const Terme& rest) {
  const Grenzen hebel = {0, kurzer_hebel * groesse_bestimmen(terme)};
  double frei = 0, ganz = 0;
  for (const Nahtterm& t : rest) {
    if (ist_drehung(t.stelle)) {
      if (zaehlt(n, t, hebel)) return false;
      continue;
    }
    ganz += t.teile;
    if (ist_frei(n, t.stelle)) frei += std::abs(t.faktor);
  }
  return frei <= kleiner_anteil * ganz;
}

// The coupling alone has floats, and no longer tells which of its factors are rounding.
void ausdruck_merken(Naehte& n, const Nahtterm& folgender, const Terme& rest) {
  Terme& terme = n.ausdruecke[folgender.stelle].terme;
  const double f = folgender.faktor;
  for (const Nahtterm& t : rest)
    if (t.stelle != folgender.stelle)
      terme.push_back({t.stelle, -t.faktor / f, std::abs(t.faktor / f), 1, t.herkunft / std::abs(f)});
}

// Its lever is that of the first term, and turns only where this follows by what its own record says.
int typ_ohne_hebel(const Satz& satz) { return satz[1] == KOPPLUNG_EIGENER_HEBEL ? KOPPLUNG_RBE3 : satz[1]; }

// Of what leads the node in its place: that has no axis to go round.
int typ_ohne_knoten(const Satz& satz) { return satz[1] == KOPPLUNG_ZYLINDERLAGER ? KOPPLUNG_GLEICHUNG : typ_ohne_hebel(satz); }

int satz_einbauen(Naehte& n, const Satz& satz, const std::string& name, bool genau) {
  const Terme terme = terme_lesen(satz.data(), 2), rest = aufloesen(n, terme);
  const Terme neue = ohne_spiel(n, terme, rest);
  const Nahtterm* folgender = folgenden_waehlen(n, terme, neue);
  const bool nur_rest = !genau && ist_nur_rest(n, terme, rest);
  if (!folgender || nur_rest) {
    constexpr double fein = 1e-3;
    fallenlassen(n, name, satz[2] / 10, rest, nur_rest ? kleiner_anteil : fein);
    return 0;
  }
  const auto eigener = std::ranges::find(terme, folgender->stelle, &Nahtterm::stelle);
  const bool bleibt = folgender->anzahl == 1 && eigener != terme.end();
  for (const Nahtterm& t : terme)
    if (!bleibt && haengt(n, t.stelle) && kopplungstyp_lesen(n.kopplung[termfreiheitsgrad(t.stelle)]) == KOPPLUNG_ZYLINDERLAGER)
      n.starres_lager = t.stelle / 10;
  const int kopplung = bleibt && eigener == terme.begin() ? kopplungen_schreiben(satz.data())
                       : bleibt                           ? schreiben(n, typ_ohne_hebel(satz), *eigener, terme)
                                                          : schreiben(n, typ_ohne_knoten(satz), *folgender, rest);
  eintragen(n, kopplung);
  if (!bleibt && kopplung) ausdruck_merken(n, *folgender, rest);
  return kopplung;
}

// The first term can follow at once: only where it leads others already might they lead back to it.
bool passt(const Naehte& n, const int* k) {
  if (!ist_frei(n, k[2])) return false;
  const bool fuehrt = n.fuehrt[termfreiheitsgrad(k[2])];
  return std::ranges::none_of(kopplungsterme(k),
                              [&](const Kopplungsterm& t) { return t.stelle == k[2] || (fuehrt && haengt(n, t.stelle)); });
}

Satz satz_lesen(int kopplung) {
  const std::span<const int> k = zaehlfeld(kopplungen_lesen(kopplung));
  return {k.begin(), k.end()};
}

std::vector<Satz> neue_zuruecknehmen(const Naehte& n) {
  std::vector<Satz> saetze;
  for (int i = n.bekannte + 1; i <= kopplungs_anzahl(); ++i) saetze.push_back(satz_lesen(i));
  kopplungen_kuerzen(n.bekannte);
  return saetze;
}

// Registers new couplings up to the first that doesn't fit, and takes that and all behind it back.
std::vector<Satz> unpassende_zuruecknehmen(Naehte& n) {
  while (n.bekannte < kopplungs_anzahl() && passt(n, kopplungen_lesen(n.bekannte + 1))) eintragen(n, n.bekannte + 1);
  return neue_zuruecknehmen(n);
}

// ---- Ties

// What is no joint is told by its own name.
std::string verbindungsname(int mpc) {
  if (ist_naht(mpc)) return nahtname_lesen(mpc);
  char name[recordpuffer] = "", flaeche[recordpuffer] = "";
  mpcnamen_lesen(mpc, name, flaeche);
  return name;
}

// What the couplings behind `davor` are for a node that turns far with its face.
std::vector<Satz> mitgehende_saetze(int mpc, int davor) {
  std::vector<Satz> kleine, weite;
  for (int i = davor + 1; i <= kopplungs_anzahl(); ++i) kleine.push_back(satz_lesen(i));
  ist_auf_blech(mpc) ? hebel_am_blech_merken(mpc, davor) : mittelbewegung_merken(mpc, davor);
  for (int i = davor + 1; i <= kopplungs_anzahl(); ++i) weite.push_back(satz_lesen(i));
  kopplungen_kuerzen(davor);
  for (Satz& satz : kleine) kopplung_speichern(satz);
  return weite;
}

// An equation of a tied node: by small ways, and as it is where the node turns far.
struct Nahtsatz {
  Satz klein, weit;
};

// Where the tied node lies on one of the face, this one can follow it as well.
//
//   o  s  held        u(s) - u(j) = 0:  j follows
//   o--j--o
Satz andersherum(const Satz& satz) {
  constexpr double ganz = 0.999;
  for (std::size_t j = 4; j < satz.size(); j += 2) {
    const double faktor = integer2float(satz[j + 1]);
    if (satz[j] % 10 != satz[2] % 10 || std::abs(faktor + 1) > 1 - ganz) continue;
    Satz neu = kopplung_beginnen(typ_ohne_hebel(satz), satz[j] / 10, satz[j] % 10);
    for (std::size_t i = 2; i < satz.size(); i += 2)
      if (i != j)
        kopplungsterm_anfuegen(neu, satz[i] / 10, satz[i] % 10, static_cast<double>(integer2float(satz[i + 1])) / faktor);
    neu[0] = satz[0];
    return neu;
  }
  return {};
}

// Beside a node that a rigid piece leads, the other one hangs on this piece as well. Its record is an arm that turns as far.
bool ist_am_starren_teil(const Naehte& n, const Satz& satz) {
  constexpr std::size_t mit_drehungen = 12;
  bool starr = satz.size() == mit_drehungen && satz[4] % 10 == satz[2] % 10;
  for (std::size_t j = 4; starr && j < satz.size(); j += 2) {
    const int kopplung = n.kopplung[termfreiheitsgrad(satz[j])];
    starr = satz[j] / 10 == satz[4] / 10 && (j == 4 || ist_drehung(satz[j])) && kopplung &&
            kopplungstyp_lesen(kopplung) == KOPPLUNG_RBE2;
  }
  return starr;
}

// The record by which the node follows exactly, or the one that it lies on; empty where neither can.
Satz exakter_satz(Naehte& n, const Nahtsatz& s) {
  if (passt(n, s.weit.data())) return s.weit;
  Satz neu = andersherum(s.klein);
  if (neu.empty()) return {};
  if (ist_am_starren_teil(n, neu) && ist_frei(n, neu[2])) {
    neu[1] = KOPPLUNG_RBE2;
    const Terme fuehrende = aufloesen(n, terme_lesen(neu.data(), 4));
    return std::ranges::count(fuehrende, neu[2], &Nahtterm::stelle) ? Satz{} : neu;
  }
  const bool dreht_weit = geometrisch_nichtlinear() && neu.size() > 6;
  return dreht_weit || !passt(n, neu.data()) ? Satz{} : neu;
}

// How much of this side of a joint nothing holds yet: of its ways, or of its rotations.
double freier_teil(Naehte& n, const Terme& seite) {
  double frei[2] = {}, ganz[2] = {};
  for (const Nahtterm& t : aufloesen(n, seite)) {
    ganz[ist_drehung(t.stelle)] += t.teile;
    if (ist_frei(n, t.stelle)) frei[ist_drehung(t.stelle)] += t.teile;
  }
  return std::max(ganz[0] > 0 ? frei[0] / ganz[0] : 0, ganz[1] > 0 ? frei[1] / ganz[1] : 0);
}

// How strong the glue is: as much as is free on the freer side. Where both sides are held, levers are left between them, and
// these alone hold nothing:
//
//      s            the sheet lies above its partner. Both are clamped at k1, so the place below s can't move. The joint would
//      |            still ask the face to turn by k2.
//      +------
//     k1     k2     A sheet below has rotations of its own, and they count: two that are hinged here clamp each other.
double freier_teil_der_naht(Naehte& n, const Satz& satz, int mpc) {
  Terme eigene, andere;
  for (const Nahtterm& t : terme_lesen(satz.data(), 2))
    if (t.stelle == satz[2] || ist_drehung(t.stelle)) (t.stelle / 10 == satz[2] / 10 ? eigene : andere).push_back(t);
  const int* liste = mpcknoten_lesen(mpc);
  const bool dreht = ist_drehung(satz[2]), mit_wegen = !dreht || andere.empty();  // a solid turns as its ways say
  for (int i = 3; mit_wegen && i < liste[0]; i += 2)
    for (int c = 1; c <= 3; ++c)
      if (dreht || c == satz[2] % 10) andere.push_back(nahtterm(10 * liste[i] + c, integer2float(liste[i + 1])));
  return std::max(freier_teil(n, eigene), freier_teil(n, andere));
}

// Where both sides hang on the same nodes already, the joint repeats what others say: most of it cancels, and what is left tells
// how far the meshes disagree. Sheets that are glued to each other all over would lock by that, so glue gets weak there. Two
// sides of their own cancel nothing, however small the place where they meet.
double neue_kraft(const Terme& terme, const Terme& rest) {
  constexpr double eigenstaendig = 0.7, steil = 4;
  const bool dreht = ist_drehung(terme[0].stelle);
  const double groesse = groesse_bestimmen(terme);
  double neu = 0, ganz = 0;
  for (const Nahtterm& t : rest) {
    const double mass = mass_bestimmen(t, dreht, groesse);
    neu += mass * std::abs(t.faktor), ganz += mass * t.teile;
  }
  return ganz > 0 ? std::pow(std::min(1., neu / ganz / eigenstaendig), steil) : 0;
}

// Without what is small beside the whole equation: levers that cancel leave single small ones.
Terme ohne_kleine(Terme rest, const Terme& terme, double klein) {
  const bool dreht = ist_drehung(terme[0].stelle);
  const double groesse = groesse_bestimmen(terme);
  std::erase_if(rest, [&](const Nahtterm& t) { return mass_bestimmen(t, dreht, groesse) * std::abs(t.faktor) <= klein; });
  return rest;
}

// 0 where nothing is left to glue.
double klebkraft_bestimmen(Naehte& n, const Satz& satz, int mpc, const Terme& terme, const Terme& rest) {
  const double kraft = freier_teil_der_naht(n, satz, mpc) * neue_kraft(terme, rest);
  return kraft > gerundet && std::ranges::any_of(rest, [&](const Nahtterm& t) { return zaehlt(n, t, {}); }) ? kraft : 0;
}

// What can follow does so exactly. What others hold or lead already is glued on: where joints repeat each other small rests are
// left, and nobody can tell these from bonds. Where nothing is free there is nothing to glue. `saetze`: all ways of a node, or
// all rotations. Glue that turns far needs them together.
void folgen_oder_kleben(Naehte& n, std::vector<Nahtsatz> saetze, int mpc) {
  constexpr double fast = 0.01;
  const auto wird_geklebt = [&](const Nahtsatz& s) {
    const Terme terme = terme_lesen(s.klein.data(), 2);
    return exakter_satz(n, s).empty() && klebkraft_bestimmen(n, s.klein, mpc, terme, aufloesen(n, terme)) > 0;
  };
  const bool einzeln = !geometrisch_nichtlinear() || std::ranges::none_of(saetze, wird_geklebt);
  std::vector<Klebsatz> geklebte;
  for (Nahtsatz& s : saetze) {
    if (Satz exakt = einzeln ? exakter_satz(n, s) : Satz{}; !exakt.empty()) {
      eintragen(n, kopplung_speichern(exakt));
      continue;
    }
    const Terme terme = terme_lesen(s.klein.data(), 2);
    const Terme rest = aufloesen(n, terme);
    if (const double kraft = klebkraft_bestimmen(n, s.klein, mpc, terme, rest); kraft > 0)
      geklebte.push_back({std::move(s.klein), kraft});
    else
      fallenlassen(n, verbindungsname(mpc), s.klein[2] / 10, ohne_kleine(rest, terme, fast), fast);
  }
  if (!geklebte.empty()) klebschicht_anfuegen(geklebte);
}

// ---- What is held

int vorgegebene(const int* b, int knoten) {
  if (b[RW_TYP] == R_TEMPERATUR) return temperaturknoten(knoten) ? zwei_hoch(knotenfreiheitsgradanzahl(knoten) - 1) : 0;
  const bool meint_ihn = b[RW_TYP] == R_FLUID ? fluidknoten(knoten) : strukturknoten(knoten);
  return meint_ihn ? b[RW_STELLE] & (zwei_hoch(bewegungsfreiheitsgrade(knoten)) - 1) : 0;
}

// Of two for one place the later counts.
void vorgabe_eintragen(Naehte& n, const int* b, int knoten) {
  const int maske = vorgegebene(b, knoten);
  n.gehalten[knoten] |= maske;
  for (int i = 0; maske >> i; ++i) {
    if (!(maske >> i & 1)) continue;
    n.vorgaben.erase(10 * knoten + i + 1);
    if (const double wert = integer2float(b[RW_WERT]); wert != 0) n.vorgaben[10 * knoten + i + 1] = {b[RW_AMPLITUDE], wert};
  }
}

}  // namespace

Naehte naehte_beginnen() {
  Naehte n;
  const auto grade = static_cast<std::size_t>(ersterknotenfreiheitsgrad(knoten_anzahl() + 1));
  n.kopplung.resize(grade);
  n.fuehrt.resize(grade);
  n.gehalten.resize(static_cast<std::size_t>(knoten_anzahl()) + 1);
  for (int i = 1; i <= randbedingungen_anzahl(); ++i) {
    const int typ = randbedingungstyp_lesen(i);
    if (typ != R_VERSCHIEBUNG && typ != R_FLUID && typ != R_TEMPERATUR) continue;
    for (const int k : zielknoten(randbedingungen_lesen(i))) vorgabe_eintragen(n, randbedingungen_lesen(i), k);
  }
  for (int i = 1; i <= kopplungs_anzahl(); ++i) eintragen(n, i);
  return n;
}

void schnitte_halten(Naehte& n) {
  constexpr double fast = 0.999;
  const std::vector<Halteachsen> schnitte = schnittebenen_suchen();
  for (std::size_t k = 1; k < schnitte.size(); ++k)
    for (const Vektor& a : schnitte[k])
      for (int j = 0; j < 3; ++j)
        if (std::abs(punktprodukt(a, modellachsen[j])) > fast) n.gehalten[k] |= (7 ^ 1 << j) << 3;
}

std::vector<int> einbauen(Naehte& n, const std::string& name, bool genau) {
  const int davor = n.bekannte;
  const std::vector<Satz> saetze = unpassende_zuruecknehmen(n);
  std::vector<int> neue;
  for (int i = davor + 1; i <= n.bekannte; ++i) neue.push_back(i);
  for (const Satz& satz : saetze) neue.push_back(satz_einbauen(n, satz, name, genau));
  return neue;
}

void naht_einbauen(Naehte& n, int mpc, bool geht_mit) {
  const int davor = kopplungs_anzahl();
  rbe3_zu_kopplungen_umwandeln(1, mpc);
  const std::vector<Satz> weite = geht_mit ? mitgehende_saetze(mpc, davor) : std::vector<Satz>{};
  temperaturen_der_mpc_koppeln(mpc);
  std::vector<Nahtsatz> wege, drehungen;
  std::vector<Satz> weitere;
  for (Satz& satz : neue_zuruecknehmen(n)) {
    const int k = satz[2] / 10;
    if (!strukturknoten(k) || satz[2] % 10 > bewegungsfreiheitsgrade(k)) {
      weitere.push_back(std::move(satz));
      continue;
    }
    const auto weit = std::ranges::find(weite, satz[2], [](const Satz& s) { return s[2]; });
    (ist_drehung(satz[2]) ? drehungen : wege).push_back({satz, weit == weite.end() ? satz : *weit});
  }
  folgen_oder_kleben(n, std::move(wege), mpc);
  folgen_oder_kleben(n, std::move(drehungen), mpc);
  for (Satz& satz : weitere)
    if (passt(n, satz.data()))
      eintragen(n, kopplung_speichern(satz));
    else
      satz_einbauen(n, satz, verbindungsname(mpc), false);
}

void offene_nahtstellen_melden(const Naehte& n) {
  constexpr std::size_t hoechstens = 10;
  if (n.starres_lager && geometrisch_nichtlinear())
    berechnung_fehler(WARNUNG,
                      std::string(lager_dreht_nicht) +
                          formatiert("\n am Knoten > %i <. Soll sich dort etwas drehen: *KINEMATIC an einem Knoten auf der Achse",
                                     knotennummer_lesen(n.starres_lager)));
  for (const auto& [name, knoten] : n.offene) {
    std::string text = formatiert(werte_passen_nicht.data(), name);
    for (std::size_t i = 0; i < std::min(knoten.size(), hoechstens); ++i)
      text += formatiert(i ? ", %i" : "\n Knoten %i", knotennummer_lesen(knoten[i]));
    berechnung_fehler(WARNUNG, text + (knoten.size() > hoechstens ? ", ..." : ""));
  }
}

}  // namespace korvex
