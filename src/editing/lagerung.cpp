#include "editing/lagerung.h"

#include <algorithm>
#include <cmath>
#include <numeric>
#include <set>
#include <utility>
#include <vector>

#include "mesh/netzrand.h"
#include "model/element.h"
#include "model/knoten.h"
#include "model/mpc.h"
#include "model/property.h"
#include "model/randbedingungsziele.h"
#include "model/speicher.h"
#include "model/topologie.h"
#include "model/vektor.h"
#include "model/verweise.h"

namespace korvex {

namespace {

using Knoten = std::span<const int>;

// Which sets or conditions name each of the nodes that are asked for.
using Nennungen = Knotenelemente;

template <class Besuchen>
Nennungen nennungen_bestimmen(const std::vector<bool>& gefragt, Besuchen alle_besuchen) {
  return knotentabelle(knoten_anzahl(), [&](auto f) {
    alle_besuchen([&](int k, int i) {
      if (gefragt[k]) f(k, i);
    });
  });
}

// Sets that may grow.
Nennungen sets_bestimmen(const std::vector<bool>& gefragt) {
  std::vector<bool> belastet(static_cast<std::size_t>(knotenset_anzahl()) + 1);
  for (int i = 1; i <= randbedingungen_anzahl(); ++i) {
    const int* b = randbedingungen_lesen(i);
    if (b[RW_TYP] == R_PUNKTLAST && b[RW_ZIEL] < 0) belastet[-b[RW_ZIEL]] = true;
  }
  return nennungen_bestimmen(gefragt, [&](auto f) {
    for (int s = 1; s <= knotenset_anzahl(); ++s)
      for (const int k : zaehlinhalt(knotensetknoten_lesen(s)))
        if (!belastet[s]) f(k, s);
  });
}

bool haelt(const int* b) { return randbedingungsart(b[RW_TYP]).ziel == ZIEL_KNOTEN && b[RW_TYP] != R_PUNKTLAST; }

Nennungen bedingungen_bestimmen(const std::vector<bool>& gefragt) {
  return nennungen_bestimmen(gefragt, [](auto f) {
    for (int i = 1; i <= randbedingungen_anzahl(); ++i) {
      const int* b = randbedingungen_lesen(i);
      if (!haelt(b)) continue;
      for (const int k : zielknoten(b)) f(k, i);
    }
  });
}

Nennungen starre_kopplungen_bestimmen(const std::vector<bool>& gefragt) {
  return nennungen_bestimmen(gefragt, [](auto f) {
    for (int m = 1; m <= mpc_anzahl(); ++m) {
      const std::span<const int> paare = zaehlinhalt(mpcknoten_lesen(m));
      for (std::size_t i = 0; i < paare.size() && mpctyp_lesen(m) == MPC_RBE2; i += 2) f(paare[i], m);
    }
  });
}

bool hat_maske(const int* b) { return randbedingungsart(b[RW_TYP]).stelle == STELLENMASKE; }
int stellen(const int* b) { return hat_maske(b) ? b[RW_STELLE] : 1; }
bool gilt(const int* b, int typ, int stelle) { return b[RW_TYP] == typ && stellen(b) & stelle; }

// The condition of this type that holds the node there; the last one counts. 0 = none.
int halterung_suchen(const Nennungen& bedingungen, int knoten, int typ, int stelle) {
  int letzte = 0;
  for (const int i : bedingungen.am_knoten(knoten))
    if (gilt(randbedingungen_lesen(i), typ, stelle)) letzte = i;
  return letzte;
}

float wert(const int* b) { return integer2float(b[RW_WERT]); }

// Between them the value goes evenly. Those with an axis or a path can only be the same ones.
bool vereinbar(const int* a, const int* b) {
  if (a[0] > RW_WERT) return a[0] == b[0] && std::equal(a + RW_STELLE, a + a[0] + 1, b + RW_STELLE);
  return a[RW_AMPLITUDE] == b[RW_AMPLITUDE] || wert(a) == 0 || wert(b) == 0;
}

float zwischenwert(int neu, Knoten nachbarn, std::span<const float> werte) {
  if (std::ranges::count(werte, werte[0]) == std::ssize(werte)) return werte[0];
  const double ganz = knotenabstand(nachbarn[0], nachbarn[1]);
  if (werte.size() == 2 && ganz > 0)
    return std::lerp(werte[0], werte[1], static_cast<float>(knotenabstand(nachbarn[0], neu) / ganz));
  return std::accumulate(werte.begin(), werte.end(), 0.f) / static_cast<float>(werte.size());
}

// What holds the new node there as its neighbours are held; empty when one of them is free.
using Bedingung = std::vector<int>;
Bedingung halterung_bilden(const Nennungen& bedingungen, int neu, Knoten nachbarn, int typ, int stelle) {
  const int* vorbild = nullptr;
  std::vector<float> werte;
  for (const int k : nachbarn) {
    const int halterung = halterung_suchen(bedingungen, k, typ, stelle);
    const int* b = halterung ? randbedingungen_lesen(halterung) : nullptr;
    if (!b || (vorbild && !vereinbar(vorbild, b))) return {};
    if (!vorbild || wert(vorbild) == 0) vorbild = b;  // 0 goes with any curve
    werte.push_back(wert(b));
  }
  Bedingung neue(vorbild, vorbild + vorbild[0] + 1);
  neue[RW_ZIEL] = neu;
  if (hat_maske(vorbild)) neue[RW_STELLE] = stelle;
  if (vorbild[0] == RW_WERT) neue[RW_WERT] = float2integer(zwischenwert(neu, nachbarn, werte));
  return neue;
}

// Two places with a temperature each: those of their sets where both are equally warm. Single nodes are one place then.
using Orte = std::set<std::pair<int, int>>;
Orte orte(const Nennungen& bedingungen, Knoten knoten, bool gleich_warm) {
  Orte alle;
  for (const int k : knoten) {
    const int* b = randbedingungen_lesen(halterung_suchen(bedingungen, k, R_TEMPERATUR, 1));
    alle.insert(gleich_warm ? std::pair(std::min(b[RW_ZIEL], 0), 0) : std::pair(b[RW_WERT], b[RW_AMPLITUDE]));
  }
  return alle;
}

// By new node: whether it lies inside a wall, in an element between two places with a temperature each. There the run computes
// it. More temperatures are a field that goes on between them, and an element with a free node has its wall behind that one.
std::vector<bool> wandinneres_bestimmen(std::span<const int> zwischen, const Nennungen& bedingungen) {
  std::vector<bool> innen(static_cast<std::size_t>(knoten_anzahl()) + 1);
  const auto temperatur = [](int i) { return randbedingungstyp_lesen(i) == R_TEMPERATUR; };
  if (!ersten_suchen(randbedingungen_anzahl(), temperatur)) return innen;
  std::vector<Knoten> nachbarn(innen.size());
  zwischenknoten_besuchen(zwischen, [&](int neu, Knoten alte) { nachbarn[neu] = alte; });
  for (int e = 1; e <= element_anzahl(); ++e) {
    const int property = elementproperty_lesen(e);
    if (!property || !(propertyphysik_lesen(property) & PHYSIK_TEMPERATUR)) continue;
    const Knoten knoten = zaehlinhalt(elementknoten_lesen(e));
    std::vector<int> ecken;  // of the element that was cut
    for (const int& k : knoten) {
      const Knoten alte = nachbarn[k].empty() ? Knoten(&k, 1) : nachbarn[k];
      ecken.insert(ecken.end(), alte.begin(), alte.end());
    }
    if (!std::ranges::all_of(ecken, [&](int k) { return halterung_suchen(bedingungen, k, R_TEMPERATUR, 1); })) continue;
    const bool gleich_warm = orte(bedingungen, ecken, false).size() == 1;
    if (orte(bedingungen, ecken, gleich_warm).size() != 2) continue;
    for (const int k : knoten)
      if (orte(bedingungen, nachbarn[k], gleich_warm).size() == 2) innen[k] = true;
  }
  return innen;
}

// Who draws beams in a plane holds each of their nodes in what a frame there leaves out, the way across it and the turns about
// the axes in it, or in what a grillage leaves out, the rest. Whatever else all of them are held in are supports. Frames that
// lean out of their plane, or have short links across it, hardly feel it, but a grillage would have to stretch where it sags.
bool laesst_ebene_aus(int gehalten) {
  constexpr int alle = 63, drehungen = 56;
  constexpr double rahmen_lehnt = 0.1, rost_lehnt = 1e-3;  // rounded places do
  constexpr double kurzes_glied = 0.01;                    // of the whole model
  Kasten modell;
  for (int e = 1; e <= element_anzahl(); ++e)
    if (elementtyp_lesen(e) == E_BALKEN)
      for (const int k : zaehlinhalt(elementknoten_lesen(e))) modell.aufnehmen(knotenort(k));
  for (int i = 0; i < 3; ++i) {
    const int rahmen = 1 << i | (drehungen & ~(8 << i));
    if (gehalten != rahmen && gehalten != (alle & ~rahmen)) continue;
    const double grenze = gehalten == rahmen ? rahmen_lehnt : rost_lehnt;
    const double glied = gehalten == rahmen ? kurzes_glied * modell.diagonale() : 0;
    return !ersten_suchen(element_anzahl(), [=](int e) {
      if (elementtyp_lesen(e) != E_BALKEN) return false;
      const int* knoten = elementknoten_lesen(e);
      const Vektor weg = knotenort(knoten[2]) - knotenort(knoten[1]);
      return std::abs(punktprodukt(weg, modellachsen[i])) > std::max(glied, grenze * laenge(weg));
    });
  }
  return false;
}

// By new node: the degrees of freedom in which it is free, though its neighbours are held. Between its supports a beam sags, but
// in a plane model each of its nodes is held in what that leaves out.
std::vector<int> balkenfreiheiten(std::span<const int> zwischen) {
  constexpr int alle = 63;
  const std::size_t anzahl = static_cast<std::size_t>(knoten_anzahl()) + 1;
  std::vector<int> frei(anzahl), gehalten(anzahl);
  std::vector<bool> am_balken(anzahl), an_anderen(anzahl), neu(anzahl);
  for (int e = 1; e <= element_anzahl(); ++e)
    for (const int k : zaehlinhalt(elementknoten_lesen(e))) (elementtyp_lesen(e) == E_BALKEN ? am_balken : an_anderen)[k] = true;
  for (int i = 1; i <= randbedingungen_anzahl(); ++i) {
    const int* b = randbedingungen_lesen(i);
    if (b[RW_TYP] != R_VERSCHIEBUNG) continue;
    for (const int k : zielknoten(b)) gehalten[k] |= b[RW_STELLE];
  }
  zwischenknoten_besuchen(zwischen, [&](int k, Knoten) { neu[k] = true; });
  int ueberall = alle;
  for (std::size_t k = 1; k < anzahl; ++k)
    if (am_balken[k] && !neu[k]) ueberall &= gehalten[k];
  const int freiheiten = laesst_ebene_aus(ueberall) ? alle & ~ueberall : alle;
  for (std::size_t k = 1; k < anzahl; ++k)
    if (am_balken[k] && !an_anderen[k] && neu[k]) frei[k] = freiheiten;
  return frei;
}

// By set: the degrees of freedom that it holds.
std::vector<int> setlager_bestimmen() {
  std::vector<int> lager(static_cast<std::size_t>(knotenset_anzahl()) + 1);
  for (int i = 1; i <= randbedingungen_anzahl(); ++i)
    if (const int* b = randbedingungen_lesen(i); b[RW_TYP] == R_VERSCHIEBUNG && b[RW_ZIEL] < 0)
      lager[-b[RW_ZIEL]] |= b[RW_STELLE];
  return lager;
}

// Degrees of freedom that are held alike share a condition.
void aufnehmen(std::vector<Bedingung>& eigene, const Bedingung& neue) {
  for (Bedingung& b : eigene) {
    if (b[RW_TYP] != neue[RW_TYP] || b[RW_AMPLITUDE] != neue[RW_AMPLITUDE] || b[RW_WERT] != neue[RW_WERT]) continue;
    b[RW_STELLE] |= neue[RW_STELLE];
    return;
  }
  eigene.push_back(neue);
}

void halten(const Nennungen& bedingungen, int neu, Knoten nachbarn, std::span<const int> sets, bool im_wandinneren, int frei) {
  const auto durch_set = [&](int typ, int stelle) {
    return std::ranges::any_of(bedingungen.am_knoten(nachbarn[0]), [&](int i) {
      const int* b = randbedingungen_lesen(i);
      return gilt(b, typ, stelle) && b[RW_ZIEL] < 0 && std::ranges::binary_search(sets, -b[RW_ZIEL]);
    });
  };
  std::vector<Bedingung> eigene;
  const auto gehalten = [&](int typ, int stelle) {
    return halterung_suchen(bedingungen, neu, typ, stelle) ||
           std::ranges::any_of(eigene, [=](const Bedingung& b) { return gilt(b.data(), typ, stelle); });
  };
  for (const int i : bedingungen.am_knoten(nachbarn[0])) {
    const int typ = randbedingungstyp_lesen(i), maske = stellen(randbedingungen_lesen(i));
    if (typ == R_TEMPERATUR && im_wandinneren) continue;
    for (int stelle = 1; stelle && stelle <= maske; stelle <<= 1) {
      if (!(maske & stelle) || (typ == R_VERSCHIEBUNG && frei & stelle) || durch_set(typ, stelle) || gehalten(typ, stelle))
        continue;
      const Bedingung neue = halterung_bilden(bedingungen, neu, nachbarn, typ, stelle);
      if (!neue.empty()) aufnehmen(eigene, neue);
    }
  }
  for (const Bedingung& b : eigene) randbedingungen_schreiben(b.data());
}

// New members of each set or coupling, by its index.
using Neuzugaenge = std::vector<std::vector<int>>;
Neuzugaenge neuzugaenge(int anzahl) { return Neuzugaenge(static_cast<std::size_t>(anzahl) + 1); }

void sets_erweitern(const Neuzugaenge& neue) {
  for (int s = 1; s <= knotenset_anzahl(); ++s) {
    const std::vector<int>& dazu = neue[s];
    if (dazu.empty()) continue;
    const std::span<const int> alte = zaehlinhalt(knotensetknoten_lesen(s));
    std::vector<int> alle(alte.begin(), alte.end());
    alle.insert(alle.end(), dazu.begin(), dazu.end());
    knotensetknoten_ersetzen(s, alle);
  }
}

void kopplungen_erweitern(const Neuzugaenge& neue) {
  for (int m = 1; m <= mpc_anzahl(); ++m) {
    const std::vector<int>& dazu = neue[m];
    if (dazu.empty()) continue;
    const std::span<const int> alte = zaehlinhalt(mpcknoten_lesen(m));
    std::vector<int> paare(alte.begin(), alte.end());
    for (const int k : dazu) paare.insert(paare.end(), {k, float2integer(1)});
    mpcknoten_ersetzen(m, paare);
  }
}

}  // namespace

void zwischenknoten_lagern(std::span<const int> zwischen) {
  std::vector<bool> gefragt(static_cast<std::size_t>(knoten_anzahl()) + 1);
  zwischenknoten_besuchen(zwischen, [&](int neu, Knoten nachbarn) {
    gefragt[neu] = true;
    for (const int k : nachbarn) gefragt[k] = true;
  });
  const Nennungen sets = sets_bestimmen(gefragt), bedingungen = bedingungen_bestimmen(gefragt),
                  kopplungen = starre_kopplungen_bestimmen(gefragt);
  const std::vector<bool> wandinneres = wandinneres_bestimmen(zwischen, bedingungen);
  const std::vector<int> freiheiten = balkenfreiheiten(zwischen), setlager = setlager_bestimmen();
  Neuzugaenge in_sets = neuzugaenge(knotenset_anzahl()), in_kopplungen = neuzugaenge(mpc_anzahl());
  zwischenknoten_besuchen(zwischen, [&](int neu, Knoten nachbarn) {
    std::vector<int> gemeinsame_sets = gemeinsame_verwender(sets, nachbarn);
    std::erase_if(gemeinsame_sets, [&](int s) { return (setlager[s] & freiheiten[neu]) != 0; });
    const auto beitreten = [neu](const Nennungen& nennungen, std::span<const int> neue, Neuzugaenge& in) {
      for (const int i : neue)
        if (!std::ranges::binary_search(nennungen.am_knoten(neu), i)) in[i].push_back(neu);
    };
    beitreten(sets, gemeinsame_sets, in_sets);
    beitreten(kopplungen, gemeinsame_verwender(kopplungen, nachbarn), in_kopplungen);
    halten(bedingungen, neu, nachbarn, gemeinsame_sets, wandinneres[neu], freiheiten[neu]);
  });
  sets_erweitern(in_sets);
  kopplungen_erweitern(in_kopplungen);
}

void lagerung_aufheben(const std::vector<bool>& knoten) {
  const auto frei = [&](int k) { return knoten[k]; };
  for (int s = 1; s <= knotenset_anzahl(); ++s) {
    const std::span<const int> alte = zaehlinhalt(knotensetknoten_lesen(s));
    std::vector<int> uebrige(alte.begin(), alte.end());
    if (std::erase_if(uebrige, frei)) knotensetknoten_ersetzen(s, uebrige);
  }
  for (int m = 1; m <= mpc_anzahl(); ++m) {
    const std::span<const int> alte = zaehlinhalt(mpcknoten_lesen(m));
    std::vector<int> uebrige;
    for (std::size_t i = 0; i < alte.size() && mpctyp_lesen(m) == MPC_RBE2; i += 2)
      if (i == 0 || !frei(alte[i])) uebrige.insert(uebrige.end(), {alte[i], alte[i + 1]});
    if (!uebrige.empty() && uebrige.size() < alte.size()) mpcknoten_ersetzen(m, uebrige);
  }
  for (int i = 1; i <= randbedingungen_anzahl(); ++i) {
    const int* b = randbedingungen_lesen(i);
    if (haelt(b) && b[RW_ZIEL] > 0 && frei(b[RW_ZIEL])) randbedingungen_markieren(i, GEWAEHLT);
  }
  markierte_randbedingungen_loeschen();
}

}  // namespace korvex
