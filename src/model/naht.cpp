#include "model/naht.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <utility>

#include "model/element.h"
#include "model/flaechensuche.h"
#include "model/knoten.h"
#include "model/mpc.h"
#include "model/netzkopplung.h"
#include "model/rbe3.h"
#include "model/topologie.h"
#include "model/vektor.h"

namespace korvex {

namespace {

Vektor punkt(const Formpunkte& f, int i) { return {f.x[i], f.y[i], f.z[i]}; }

struct Flaeche {
  int seite;  // element x 10 + side
  Formpunkte form;
  Vektor mitte, normale, nach_innen;  // the normal of a solid leads out of it; nach_innen ends in its middle, and is 0 in a sheet
  double inhalt;
  bool blech, zugewandt = false;  // whether it looks at the other part
};

double diagonale(const Formpunkte& f) {
  double d = laenge(punkt(f, 3) - punkt(f, 1));
  if (f.ecken == 3) d = std::max({d, laenge(punkt(f, 2) - punkt(f, 1)), laenge(punkt(f, 3) - punkt(f, 2))});
  return d;
}

Vektor elementmitte(int element) {
  const int ecken = elementgestalt(elementtyp_lesen(element)).ecken, *knoten = elementknoten_lesen(element);
  Vektor summe{0, 0, 0};
  for (int i = 1; i <= ecken; ++i) summe = summe + knotenort(knoten[i]);
  return 1. / ecken * summe;
}

Flaeche flaeche_bilden(int seite) {
  const int element = seite / 10;
  Flaeche f = {};
  f.seite = seite;
  f.form = elementseite_lesen(element, seite % 10);
  f.blech = ist_schale(elementtyp_lesen(element));
  for (int i = 1; i <= f.form.ecken; ++i) f.mitte = f.mitte + 1. / f.form.ecken * punkt(f.form, i);
  float n[3];
  flaechennormale_bestimmen(0, f.form.ecken, f.form.x + 1, f.form.y + 1, f.form.z + 1, n);
  f.inhalt = laenge(vektor(n));
  if (f.inhalt > 0) f.normale = 1 / f.inhalt * vektor(n);
  if (f.blech) return f;
  f.nach_innen = elementmitte(element) - f.mitte;
  if (punktprodukt(f.normale, f.nach_innen) > 0) f.normale = -1 * f.normale;
  return f;
}

// ---- Sets that hold more than the joint

bool haelt_ganze_koerper(std::span<const int> seiten) {
  for (std::size_t i = 0, ende; i < seiten.size(); i = ende) {
    for (ende = i; ende < seiten.size() && seiten[ende] / 10 == seiten[i] / 10;) ++ende;
    const Elementgestalt& gestalt = elementgestalt(elementtyp_lesen(seiten[i] / 10));
    if (gestalt.dimension == 3 && std::cmp_equal(ende - i, gestalt.seiten)) return true;
  }
  return false;
}

// Two solids share each of them.
void innere_flaechen_entfernen(std::vector<int>& seiten) {
  std::vector<std::pair<std::array<int, 4>, int>> nach_ecken;
  for (const int seite : seiten) {
    if (ist_schale(elementtyp_lesen(seite / 10))) continue;
    int liste[5] = {0};
    seitenknoten_ohne_physik_bestimmen(1, seite / 10, seite % 10, liste);
    std::array<int, 4> ecken = {};
    std::copy_n(liste + 1, liste[0], ecken.begin());
    std::ranges::sort(ecken);
    nach_ecken.emplace_back(ecken, seite);
  }
  std::ranges::sort(nach_ecken);
  std::vector<int> innere;
  for (std::size_t i = 1; i < nach_ecken.size(); ++i)
    if (nach_ecken[i].first == nach_ecken[i - 1].first)
      innere.insert(innere.end(), {nach_ecken[i - 1].second, nach_ecken[i].second});
  std::ranges::sort(innere);
  std::erase_if(seiten, [&](int seite) { return std::ranges::binary_search(innere, seite); });
}

// All outer faces of a part, or most of them: they look in all directions.
bool geht_ringsum(const std::vector<Flaeche>& flaechen) {
  constexpr double offen = 0.5;
  Vektor summe{0, 0, 0};
  double inhalt = 0;
  for (const Flaeche& f : flaechen)
    if (!f.blech) summe = summe + f.inhalt * f.normale, inhalt += f.inhalt;
  return laenge(summe) < offen * inhalt;
}

// ---- One of the two sides

struct Seite {
  std::vector<int> knoten;
  std::vector<Flaeche> flaechen;
  Flaechensuche suche;
  bool ganz;  // it holds more of a solid than the joint

  bool aus_blech() const { return !flaechen.empty() && std::ranges::all_of(flaechen, &Flaeche::blech); }
  bool fraglich(const Flaeche& f) const { return f.blech || ganz; }
};

void suche_aufbauen(Seite& s) {
  s.suche = {};
  for (const Flaeche& f : s.flaechen) flaeche_anfuegen(s.suche, f.form.ecken, f.form.x, f.form.y, f.form.z);
  flaechensuche_aufbauen(s.suche);
}

Seite seite_bilden(const Nahtseite& naht) {
  std::vector<int> seiten = naht.seiten;
  std::ranges::sort(seiten);
  seiten.erase(std::ranges::unique(seiten).begin(), seiten.end());
  Seite s = {naht.knoten, {}, {}, haelt_ganze_koerper(seiten)};
  if (s.ganz) innere_flaechen_entfernen(seiten);
  for (const int seite : seiten)
    if (Flaeche f = flaeche_bilden(seite); f.form.ecken >= 3) s.flaechen.push_back(std::move(f));
  s.ganz = s.ganz || geht_ringsum(s.flaechen);
  suche_aufbauen(s);
  return s;
}

Flaechentreffer suchen(const Seite& s, const Vektor& ort) {
  float xyz[3];
  ablegen(ort, xyz);
  return naechste_flaeche(s.suche, xyz);
}

Flaeche& getroffene(Seite& s, const Flaechentreffer& t) { return s.flaechen[static_cast<std::size_t>(t.flaeche) - 1]; }

// Leaves the faces that pass, and their nodes.
template <class Bleibt>
void beschraenken(Seite& s, Bleibt bleibt) {
  if (std::erase_if(s.flaechen, [&](const Flaeche& f) { return !bleibt(f); }) == 0) return;
  suche_aufbauen(s);
  std::vector<int> behalten;
  for (const Flaeche& f : s.flaechen) behalten.insert(behalten.end(), f.form.knoten + 1, f.form.knoten + 1 + f.form.anzahl());
  std::ranges::sort(behalten);
  std::erase_if(s.knoten, [&](int k) { return !std::ranges::binary_search(behalten, k); });
}

// ---- What looks at the other part

bool einander_zugewandt(const Flaeche& a, const Flaeche& b) {
  constexpr double schraeg = 0.5;
  const double richtung = punktprodukt(a.normale, b.normale);
  return a.blech || b.blech ? std::abs(richtung) > schraeg : richtung < -schraeg;
}

// Marks the faces of both sides between which is nothing. A point of each face looks for the nearest one over there, and from the
// place below it back: that may be another face, in front of the first one.
//
//   o-----o     The points lie a little inside of the solids, since the edge of two faces is as near as each of them. Where the
//   |·.·.·|     other part is small, only a corner may be over it.
//   o-----o
void blicke_suchen(Seite& von, Seite& nach) {
  constexpr double ein_wenig = 0.01, zur_mitte = 0.1;
  for (const Flaeche& f : von.flaechen)
    for (int i = 0; i <= f.form.ecken; ++i) {
      const Vektor ort = i ? punkt(f.form, i) + zur_mitte * (f.mitte - punkt(f.form, i)) : f.mitte;
      const Flaechentreffer hin = suchen(nach, ort + ein_wenig * f.nach_innen);
      if (!hin.flaeche) continue;
      Flaeche& gegenueber = getroffene(nach, hin);
      if (!ueber_der_seite(gegenueber.form.ecken, hin.lokal)) continue;
      if (!einander_zugewandt(f, gegenueber)) break;
      gegenueber.zugewandt = true;
      const Vektor fuss = ort - punktprodukt(ort - gegenueber.mitte, gegenueber.normale) * gegenueber.normale;
      const Flaechentreffer zurueck = suchen(von, fuss + ein_wenig * gegenueber.nach_innen);
      if (zurueck.flaeche && einander_zugewandt(getroffene(von, zurueck), gegenueber)) getroffene(von, zurueck).zugewandt = true;
      break;
    }
}

// ---- Sheets that are glued by their edge

struct Rand {
  std::vector<int> knoten;
  float abstand = 0;  // of the farthest one
};

Rand rand_bestimmen(const Seite& blech, const Seite& andere) {
  const std::vector<int> ohne_property(static_cast<std::size_t>(knoten_anzahl()) + 1);
  const std::vector<bool> zugewandt = der_naht_zugewandte(andere.suche, blech.knoten, ohne_property);
  Rand rand;
  for (const int k : blech.knoten) {
    if (!zugewandt[static_cast<std::size_t>(k)]) continue;
    rand.knoten.push_back(k);
    rand.abstand = std::max(rand.abstand, naechste_flaeche(andere.suche, knotenkoordinaten(k)).abstand);
  }
  return rand;
}

// No face looks at the other part: then a sheet's edge is glued. Where two sheets meet, it is the edge that lies on the other
// one.
void rand_ankleben(Seite& slave, Seite& master) {
  constexpr float deutlich = 0.5f;
  if (!slave.aus_blech() && !master.aus_blech()) return;
  bool tauschen = !slave.aus_blech();
  Rand rand = tauschen ? Rand{} : rand_bestimmen(slave, master);
  if (tauschen || master.aus_blech()) {
    Rand anderer = rand_bestimmen(master, slave);
    tauschen |= anderer.abstand < deutlich * rand.abstand;
    if (tauschen) rand = std::move(anderer);
  }
  if (tauschen) std::swap(slave, master);
  slave.knoten = std::move(rand.knoten);
  slave.flaechen.clear();
}

// Nodes alone have no face that could look. At the edge of a solid two of its faces are equally near: it is the one on which the
// nodes further in lie.
void unter_knoten_suchen(const std::vector<int>& knoten, Seite& master) {
  constexpr double ein_wenig = 0.01;
  Vektor mitte{0, 0, 0};
  for (const int k : knoten) mitte = mitte + 1. / static_cast<double>(knoten.size()) * knotenort(k);
  for (const int k : knoten)
    if (const Flaechentreffer t = suchen(master, knotenort(k) + ein_wenig * (mitte - knotenort(k))); t.flaeche)
      getroffene(master, t).zugewandt = true;
  beschraenken(master, [](const Flaeche& f) { return f.zugewandt; });
}

// ---- Who lies on which face

std::vector<Auflage> naechste_auflagen(const Seite& slave, const Seite& master) {
  constexpr int verschiebungen = 7, alle = 63;
  const bool nur_knoten = slave.flaechen.empty(), bleche = std::ranges::any_of(slave.flaechen, &Flaeche::blech);
  std::vector<Auflage> auflagen(slave.knoten.size());
  for (std::size_t i = 0; i < auflagen.size(); ++i) {
    const Flaechentreffer t = naechste_flaeche(master.suche, knotenkoordinaten(slave.knoten[i]));
    if (!t.flaeche) continue;
    const Flaeche& f = master.flaechen[static_cast<std::size_t>(t.flaeche) - 1];
    Auflage& a = auflagen[i];
    a.form = f.form;
    a.freiheitsgrade = nur_knoten || (bleche && f.blech) ? alle : verschiebungen;
    formpunkt_setzen(a.form, 0, slave.knoten[i]);
    if (formgewichte_bestimmen(a.form, a.gewichte)) a.seite = f.seite;
  }
  return auflagen;
}

std::vector<Auflage> auflagen_suchen(const Seite& slave, const Seite& master) {
  std::vector<Auflage> auflagen = naechste_auflagen(slave, master);
  const auto gehoert_dazu = [](const Auflage& a) {  // the parts are one there
    return std::find(a.form.knoten + 1, a.form.knoten + 1 + a.form.anzahl(), a.knoten()) != a.form.knoten + 1 + a.form.anzahl();
  };
  std::erase_if(auflagen, [&](const Auflage& a) { return !a.seite || !liegt_darueber(a) || gehoert_dazu(a); });
  return auflagen;
}

bool haelt_eine_flaeche(const std::vector<Auflage>& auflagen, const Seite& slave) {
  std::vector<int> knoten;
  for (const Auflage& a : auflagen) knoten.push_back(a.knoten());
  std::ranges::sort(knoten);
  return std::ranges::any_of(slave.flaechen, [&](const Flaeche& f) {
    return std::all_of(f.form.knoten + 1, f.form.knoten + 1 + f.form.ecken,
                       [&](int k) { return std::ranges::binary_search(knoten, k); });
  });
}

}  // namespace

std::vector<int> aussenseiten(std::vector<int> seiten) {
  innere_flaechen_entfernen(seiten);
  return seiten;
}

std::vector<Auflage> auflagen_bestimmen(const Nahtseite& erste, const Nahtseite& zweite, const Knotenelemente&, double) {
  constexpr double deutlich = 1.2;  // so many more nodes
  Seite slave = seite_bilden(erste), master = seite_bilden(zweite);
  const auto fraglich = [](const Seite& s) {
    return std::ranges::any_of(s.flaechen, [&](const Flaeche& f) { return s.fraglich(f); });
  };
  if (!slave.flaechen.empty() && !master.flaechen.empty() && (fraglich(slave) || fraglich(master))) {
    blicke_suchen(slave, master);
    blicke_suchen(master, slave);
    if (std::ranges::any_of(slave.flaechen, &Flaeche::zugewandt))
      for (Seite* s : {&slave, &master}) beschraenken(*s, [s](const Flaeche& f) { return f.zugewandt || !s->fraglich(f); });
    else
      rand_ankleben(slave, master);
  }
  if (master.flaechen.empty()) std::swap(slave, master);
  if (slave.flaechen.empty()) {
    if (!master.aus_blech()) unter_knoten_suchen(slave.knoten, master);
    return auflagen_suchen(slave, master);
  }
  std::vector<Auflage> auflagen = auflagen_suchen(slave, master);
  const auto genug = deutlich * static_cast<double>(auflagen.size());
  const bool haelt = haelt_eine_flaeche(auflagen, slave);
  if (haelt && static_cast<double>(master.knoten.size()) <= genug) return auflagen;
  std::vector<Auflage> andere = auflagen_suchen(master, slave);
  const bool besser = haelt_eine_flaeche(andere, master) && (!haelt || static_cast<double>(andere.size()) > genug);
  return auflagen.empty() || besser ? andere : auflagen;
}

Vektor hebel_bestimmen(const Auflage& a) {
  Vektor hebel{0, 0, 0};
  for (int i = 1; i <= a.form.anzahl(); ++i)
    hebel = hebel + static_cast<double>(a.gewichte[i - 1]) * (punkt(a.form, 0) - punkt(a.form, i));
  return hebel;
}

bool liegt_darueber(const Auflage& a) {
  constexpr double daneben = 0.1, je_abstand = 0.5;
  const Vektor weg = hebel_bestimmen(a);
  float n[3];
  flaechennormale_bestimmen(1, a.form.ecken, a.form.x + 1, a.form.y + 1, a.form.z + 1, n);
  const double abstand = punktprodukt(weg, vektor(n));
  return laenge(weg - abstand * vektor(n)) <= std::max(daneben * diagonale(a.form), je_abstand * std::abs(abstand));
}

std::vector<Auflage> naechste_auflagen(const Nahtseite& slave, const Nahtseite& master) {
  return naechste_auflagen(seite_bilden(slave), seite_bilden(master));
}

std::vector<int> nahtpaare(const Auflage& a) {
  std::vector<int> paare = {a.knoten(), float2integer(-1)};
  for (int i = 1; i <= a.form.anzahl(); ++i) paare.insert(paare.end(), {a.form.knoten[i], float2integer(a.gewichte[i - 1])});
  return paare;
}

void naht_schreiben(const std::string& name, int nummer, const Auflage& a) {
  const std::vector<int> paare = nahtpaare(a);
  std::vector<int> satz = {MPC_RBE3, a.freiheitsgrade, 0, nummer, static_cast<int>(paare.size())};
  satz.insert(satz.end(), paare.begin(), paare.end());
  mpc_schreiben(satz.data());
  const std::string ganz = std::string(nahtname) + name + "_" + std::to_string(nummer);
  mpcnamen_schreiben(ganz, ganz);
}

}  // namespace korvex
