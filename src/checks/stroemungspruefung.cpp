#include "checks/stroemungspruefung.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <map>
#include <numeric>
#include <set>
#include <span>
#include <string>
#include <utility>
#include <vector>

#include "elements/fluidwerte.h"
#include "elements/materialwerte.h"
#include "elements/stroemung.h"
#include "elements/stroemungsrand.h"
#include "mesh/oberflaechen.h"
#include "model/arbeitsfelder.h"
#include "model/einstellungen.h"
#include "model/element.h"
#include "model/fensterwarnungen.h"
#include "model/knoten.h"
#include "model/material.h"
#include "model/property.h"
#include "model/protokoll.h"
#include "model/randbedingungsziele.h"
#include "model/text.h"
#include "model/topologie.h"
#include "model/vektor.h"

namespace korvex {

namespace {

// ---- Conditions and the physics of their nodes

// A condition does something at nodes of one kind, and nothing at others. Sets may hold both: one that fits is enough.
struct Wirkungsort {
  int typ;
  bool (*wirkt)(int knoten);
  bool (*vergeblich)(int knoten);
  std::string_view warnung;
};
bool in_struktur(int k) { return strukturknoten(k) != 0; }
bool in_stroemung(int k) { return fluidknoten(k) != 0; }
bool in_stroemung_ohne_waerme(int k) { return fluidknoten(k) && !temperaturknoten(k); }
constexpr Wirkungsort wirkungsorte[] = {
    {R_VERSCHIEBUNG, in_struktur, in_stroemung, lager_ohne_fluid},
    {R_FLUID, in_stroemung, in_struktur, stroemungsgroesse_an_struktur},
    {R_TEMPERATUR, in_struktur, in_stroemung_ohne_waerme, temperatur_ohne_waerme},  // a warm wall may share nodes with the flow
};

void wirkungslose_bedingung_melden(const Wirkungsort& ort) {
  for (int i = 1; i <= randbedingungen_anzahl(); ++i) {
    const int* b = randbedingungen_lesen(i);
    if (b[RW_TYP] != ort.typ || std::ranges::any_of(zielknoten(b), ort.wirkt)) continue;
    const auto erster = std::ranges::find_if(zielknoten(b), ort.vergeblich);
    if (erster == zielknoten(b).end()) continue;
    return berechnung_fehler(WARNUNG,
                             std::string(ort.warnung) + formatiert("\n zuerst am Knoten > %i <", knotennummer_lesen(*erster)));
  }
}

// ---- What conditions say about the edge of a flow

constexpr double laengs = 0.01;  // what deviates less from a direction goes along it

enum Randwand { OFFEN, GLATT, RAU };  // by *DWALL

struct Randknoten {
  Vektor u{}, schwere{};           // the given velocity, the acceleration by GRAV
  float druck = 0;                 // the given one
  int vorgegeben = 0, ruhend = 0;  // bits of the quantities that are given, and given as 0
  bool folgt = false;              // a structure, by *CFSI
  double gefaelle = 0;             // g h, where an edge of the height h has the same given pressure
  bool schraeg = false;            // the flow that was computed comes in here askew, and no condition says so

  bool hat(int groesse) const { return vorgegeben >> groesse & 1; }
};

struct Randseite {
  std::vector<int> knoten;  // corners, in ascending order
  Randwand wand;
};

struct Stroemungsrand {
  std::vector<Randknoten> knoten;       // by node
  std::vector<Randseite> seiten;        // free ones, and walls inside the flow
  int richtungen = 0;                   // bits of the velocities that a node has
  double tempoquadrat = 0;              // of the largest given velocity, or of what given pressures drive at least
  float niedrigster_druck = HUGE_VALF;  // of the given ones
};

// How much of a velocity goes through a side: 0 along it, 1 straight on.
double durchtritt(std::span<const int> seite, const Vektor& u) {
  const Vektor a = knotenort(seite[0]), kante = knotenort(seite[1]) - a;
  if (seite.size() == 2) return laenge(kreuzprodukt(normiert(u), normiert(kante)));
  return std::abs(punktprodukt(normiert(u), normiert(kreuzprodukt(kante, knotenort(seite[2]) - a))));
}

void groesse_vorgeben(Randknoten& k, int stelle, float wert) {
  k.vorgegeben |= stelle;
  wert == 0 ? k.ruhend |= stelle : k.ruhend &= ~stelle;
  if (stelle & 1) k.u.x = static_cast<double>(wert);
  if (stelle & 2) k.u.y = static_cast<double>(wert);
  if (stelle & 4) k.u.z = static_cast<double>(wert);
  if (stelle >> DRUCK & 1) k.druck = wert;
}

// Joins the nodes between which GRAV pulls though they have the same pressure, and measures how far up each group goes.
void gefaelle_messen(Stroemungsrand& rand) {
  std::vector<int> gruppe(rand.knoten.size());
  std::iota(gruppe.begin(), gruppe.end(), 0);
  const auto ohne_gewicht = [&rand](int a, int b) {
    const Randknoten &p = rand.knoten[a], &q = rand.knoten[b];
    const Vektor weg = knotenort(b) - knotenort(a);
    return p.hat(DRUCK) && q.hat(DRUCK) && p.druck == q.druck &&
           std::abs(punktprodukt(p.schwere, weg)) > laengs * laenge(p.schwere) * laenge(weg);
  };
  for (const Randseite& seite : rand.seiten)
    for (const int a : seite.knoten)
      for (const int b : seite.knoten)
        if (a < b && ohne_gewicht(a, b)) gruppe[wurzel(gruppe, a)] = wurzel(gruppe, b);
  std::vector<Kasten> hoehen(gruppe.size());  // g h along their first axis
  for (int k = 1; k <= knoten_anzahl(); ++k)
    hoehen[wurzel(gruppe, k)].aufnehmen({punktprodukt(rand.knoten[k].schwere, knotenort(k)), 0, 0});
  for (int k = 1; k <= knoten_anzahl(); ++k) rand.knoten[k].gefaelle = hoehen[wurzel(gruppe, k)].diagonale();
}

// Half of the largest difference of p / density - g x within one body of fluid: friction takes the rest of what could be twice as
// much. Pressures that only carry the weight drive nothing.
double druckantrieb(const Stroemungsrand& rand, std::span<const int> elemente) {
  std::vector<int> gruppe(rand.knoten.size());
  std::iota(gruppe.begin(), gruppe.end(), 0);
  for (const int e : elemente)
    for (const int k : zaehlinhalt(elementknoten_lesen(e))) gruppe[wurzel(gruppe, k)] = wurzel(gruppe, elementknoten_lesen(e)[1]);
  std::vector<Kasten> energien(gruppe.size());  // along their first axis
  double groesste = 0;
  for (const int e : elemente) {
    const double dichte = fluid_dichte(fluidmaterial(elementproperty_lesen(e)));
    for (const int k : zaehlinhalt(elementknoten_lesen(e))) {
      const Randknoten& r = rand.knoten[k];
      if (!r.hat(DRUCK)) continue;
      Kasten& kasten = energien[wurzel(gruppe, k)];
      kasten.aufnehmen({static_cast<double>(r.druck) / dichte - punktprodukt(r.schwere, knotenort(k)), 0, 0});
      groesste = std::max(groesste, kasten.diagonale());
    }
  }
  return groesste / 2;
}

Stroemungsrand stroemungsrand_bestimmen() {
  std::vector<int> elemente;
  for (int e = 1; e <= element_anzahl(); ++e)
    if (stroemungselement(e)) elemente.push_back(e);
  const bool raeumlich = !elemente.empty() && elementgestalt(elementtyp_lesen(elemente[0])).dimension == 3;
  Stroemungsrand rand;
  rand.knoten.resize(static_cast<std::size_t>(knoten_anzahl()) + 1);
  rand.richtungen = raeumlich || fluid_3d_flaechen() ? 7 : 3;

  std::map<std::vector<int>, Randwand> seiten;
  const auto seite_aufnehmen = [&seiten](std::vector<int> ecken, Randwand wand) {
    std::ranges::sort(ecken);
    seiten[ecken] = wand;
  };
  const std::vector<int> freie = freie_seiten_der_auswahl(elemente);
  for (auto i = freie.begin(); i != freie.end(); i += raeumlich ? 4 : 2)
    seite_aufnehmen({i, i + (!raeumlich ? 2 : i[3] ? 4 : 3)}, OFFEN);

  std::vector<Vektor> schwere(static_cast<std::size_t>(element_anzahl()) + 1);
  for (int i = 1; i <= randbedingungen_anzahl(); ++i) {
    const int* b = randbedingungen_lesen(i);
    if (b[RW_TYP] == R_FSI_KNOTEN) rand.knoten[b[RW_ZIEL]].folgt = true;
    if (b[RW_TYP] == R_FLUID)
      for (const int k : zielknoten(b)) groesse_vorgeben(rand.knoten[k], b[RW_STELLE], integer2float(b[RW_WERT]));
    if (b[RW_TYP] == R_SCHWERKRAFT)
      for (const int e : zielelemente(b)) schwere[e] = schwere[e] + vektor(reinterpret_cast<const float*>(b + RW_WERT));
    if (b[RW_TYP] == R_WAND)
      for (const int e : zielelemente(b)) {
        int seite[5] = {};
        if (stroemungselement(e)) seitenknoten_bestimmen(e, b[RW_STELLE], seite);
        if (seite[0] > 0) seite_aufnehmen({seite + 1, seite + 1 + seite[0]}, integer2float(b[RW_WERT]) == 0 ? GLATT : RAU);
        for (const int k : zaehlinhalt(seite)) rand.knoten[k].vorgegeben |= 7;  // what no condition says, the wall does
      }
  }
  for (const int e : elemente)
    for (const int k : zaehlinhalt(elementknoten_lesen(e)))
      if (schwere[e] != Vektor{}) rand.knoten[k].schwere = schwere[e];
  for (const Randknoten& k : rand.knoten) {
    rand.tempoquadrat = std::max(rand.tempoquadrat, punktprodukt(k.u, k.u));
    if (k.hat(DRUCK)) rand.niedrigster_druck = std::min(rand.niedrigster_druck, k.druck);
  }
  rand.tempoquadrat = std::max(rand.tempoquadrat, druckantrieb(rand, elemente));
  for (const auto& [ecken, wand] : seiten) rand.seiten.push_back({ecken, wand});
  gefaelle_messen(rand);
  return rand;
}

// A wall may move as well, but along itself. Where a lid meets a resting one, only one end of an edge has a velocity.
bool fluss_vorgegeben(const Stroemungsrand& rand) {
  return std::ranges::any_of(rand.seiten, [&rand](const Randseite& seite) {
    Vektor summe{};
    for (const int k : seite.knoten) summe = summe + rand.knoten[k].u;
    return std::ranges::none_of(seite.knoten, [&](int k) { return rand.knoten[k].u == Vektor{}; }) &&
           durchtritt(seite.knoten, summe) > laengs;
  });
}

// The law of the wall gives its nodes the velocity that the flow has a little off it. Where they rest, it falls to 0 within one
// element, and that brakes far more.
bool wand_ruht(const Stroemungsrand& rand, const Randseite& seite) {
  return turbulenz() && seite.wand == RAU &&
         std::ranges::all_of(seite.knoten, [&](int k) { return (~rand.knoten[k].ruhend & rand.richtungen) == 0; });
}

// What follows a structure is a wall, but an edge without a condition lets everything out.
bool bauteil_ist_offen(const Stroemungsrand& rand, const Randseite& seite) {
  const auto offen = [&](int k) {
    const int frei = rand.knoten[k].hat(DRUCK) ? 0 : rand.richtungen & ~rand.knoten[k].vorgegeben;
    for (int c = 0; c < 3; ++c)
      if (frei >> c & 1 && durchtritt(seite.knoten, modellachsen[c]) > laengs) return true;
    return false;
  };
  return seite.wand == OFFEN && std::ranges::all_of(seite.knoten, [&](int k) { return rand.knoten[k].folgt; }) &&
         std::ranges::any_of(seite.knoten, offen);
}

// What flows out at u through such an edge gets faster below and slower above, by g h / 2 u.
bool druck_ist_gleich(const Stroemungsrand& rand, const Randseite& seite) {
  constexpr double merklich = 0.1;  // of u
  return !freie_oberflaeche() &&
         std::ranges::all_of(seite.knoten, [&](int k) { return rand.knoten[k].gefaelle > 2 * merklich * rand.tempoquadrat; });
}

// What a pressure drives in has no direction of its own: where the deck gives none, any that fits goes on, and its energy is
// missing further on. Slow fluids come in straight all the same. An edge counts as a whole, since vortices also draw fluid in
// through outlets.
void schraegen_zustrom_suchen(Stroemungsrand& rand) {
  constexpr double merklich = 0.01;  // of the energy that the pressures can bring about
  std::vector<int> gruppe(rand.knoten.size());
  std::iota(gruppe.begin(), gruppe.end(), 0);
  std::vector<const Randseite*> seiten;  // where a pressure is given
  for (const Randseite& seite : rand.seiten)
    if (seite.wand == OFFEN && std::ranges::all_of(seite.knoten, [&](int k) { return rand.knoten[k].hat(DRUCK); }))
      seiten.push_back(&seite);
  for (const Randseite* seite : seiten)
    for (const int k : seite->knoten) gruppe[wurzel(gruppe, k)] = wurzel(gruppe, seite->knoten[0]);

  struct Randstrom {
    double hinaus = 0, gerade = 0, quer = 0;  // volume; squares of the mean velocities of its sides
    int seiten = 0;
  };
  std::vector<Randstrom> stroeme(gruppe.size());
  const std::vector<Vektor> flaechen = randflaechen_bestimmen();
  for (const Randseite* seite : seiten) {
    Randstrom& strom = stroeme[wurzel(gruppe, seite->knoten[0])];
    const double anteil = 1. / static_cast<double>(seite->knoten.size());
    Vektor mittel{}, frei{};
    for (const int k : seite->knoten) {
      const Vektor u = vektor(knotenstroemungsgroessen(k));
      const int fest = rand.knoten[k].vorgegeben;
      strom.hinaus += punktprodukt(u, flaechen[k]);
      mittel = mittel + anteil * u;
      frei = frei + anteil * Vektor{fest & 1 ? 0 : u.x, fest & 2 ? 0 : u.y, fest & 4 ? 0 : u.z};
    }
    if (mittel != Vektor{}) strom.gerade += punktprodukt(mittel, mittel) * std::pow(durchtritt(seite->knoten, mittel), 2);
    if (frei != Vektor{}) strom.quer += punktprodukt(frei, frei) * (1 - std::pow(durchtritt(seite->knoten, frei), 2));
    ++strom.seiten;
  }
  const double energie = std::pow(laufzustand.stroemung.geschwindigkeit, 2);
  for (int k = 1; k <= knoten_anzahl(); ++k) {
    const Randstrom& strom = stroeme[wurzel(gruppe, k)];
    rand.knoten[k].schraeg =
        strom.hinaus < 0 && strom.gerade > laengs * laengs * strom.quer && strom.quer > merklich * energie * strom.seiten;
  }
}

bool stroemt_schraeg_herein(const Stroemungsrand& rand, const Randseite& seite) {
  return std::ranges::all_of(seite.knoten, [&](int k) { return rand.knoten[k].schraeg; });
}

// Of a flow that was refused no velocity tells anything. Fluid comes in where the higher pressure is given.
bool zustrom_hat_keine_richtung(const Stroemungsrand& rand, const Randseite& seite) {
  const auto treibt = [&](int k) { return rand.knoten[k].hat(DRUCK) && rand.knoten[k].druck > rand.niedrigster_druck; };
  const auto frei_laengs = [&](int k) {
    return std::ranges::any_of(std::array{0, 1, 2}, [&](int c) {
      return (rand.richtungen & ~rand.knoten[k].vorgegeben) >> c & 1 && durchtritt(seite.knoten, modellachsen[c]) < laengs;
    });
  };
  return seite.wand == OFFEN && std::ranges::all_of(seite.knoten, treibt) && std::ranges::any_of(seite.knoten, frei_laengs);
}

// The remedy may name the element, the number of its side, and the weight of the fluid over the height of the edge.
struct Randfrage {
  bool (*trifft_zu)(const Stroemungsrand& rand, const Randseite& seite);
  std::string_view warnung, abhilfe;
};
constexpr Randfrage randfragen[] = {
    {wand_ruht, wand_gehalten, "\n zuerst am Element > %i <. *DWALL allein genuegt, ohne *BOUNDARY"},
    {bauteil_ist_offen, strom_durch_bauteil, "\n zuerst am Element > %i <, Seite > P%i <. *DWALL macht sie zur Wand"},
    {druck_ist_gleich, druck_ohne_gewicht, "\n zuerst am Element > %i <, Seite > P%i <. Nach unten nimmt er zu, dort um > %s <"},
};
constexpr std::string_view gerade_richten =
    "\n zuerst am Element > %i <, Seite > P%i <. Vorgegebene 0 laengs des Randes richten es gerade";
constexpr Randfrage fragen_nach_dem_lauf[] = {{stroemt_schraeg_herein, zustrom_schraeg, gerade_richten}},
                    fragen_nach_dem_abbruch[] = {{zustrom_hat_keine_richtung, zustrom_ohne_richtung, gerade_richten}};

void rand_pruefen(const Stroemungsrand& rand, std::span<const Randfrage> fragen) {
  for (const Randfrage& frage : fragen) {
    const auto seite = std::ranges::find_if(rand.seiten, [&](const Randseite& s) { return frage.trifft_zu(rand, s); });
    if (seite == rand.seiten.end()) continue;
    std::vector<int> ecken = seite->knoten;
    ecken.insert(ecken.begin(), static_cast<int>(ecken.size()));
    const int e =
        ersten_suchen(element_anzahl(), [&](int i) { return stroemungselement(i) && seitennummer_bestimmen(i, ecken.data()); });
    const double gewicht = fluid_dichte(fluidmaterial(elementproperty_lesen(e))) * rand.knoten[ecken[1]].gefaelle;
    berechnung_fehler(WARNUNG, std::string(frage.warnung) + formatiert(frage.abhilfe, elementnummer_lesen(e),
                                                                       seitennummer_bestimmen(e, ecken.data()),
                                                                       zahltext(static_cast<float>(gewicht))));
  }
}

// ---- What a flow takes no notice of

// Warm fluid would rise where nothing blows it: its weight changes by a part of g h at most.
void auftrieb_pruefen(const Stroemungsrand& rand) {
  constexpr double eben = 1e-4;
  Kasten warm, hoehe;  // its place, and g h along the first axis
  double g = 0;
  for (int e = 1; e <= element_anzahl(); ++e) {
    if (!stroemungselement(e) || !(propertyphysik_lesen(elementproperty_lesen(e)) & PHYSIK_TEMPERATUR)) continue;
    for (const int k : zaehlinhalt(elementknoten_lesen(e))) {
      const Vektor schwere = rand.knoten[k].schwere;
      if (schwere == Vektor{}) continue;
      warm.aufnehmen(knotenort(k));
      hoehe.aufnehmen({punktprodukt(schwere, knotenort(k)), 0, 0});
      g = std::max(g, laenge(schwere));
    }
  }
  if (!warm.leer() && hoehe.diagonale() > std::max(rand.tempoquadrat, eben * g * warm.diagonale()))
    berechnung_fehler(WARNUNG, std::string(warmes_steigt_nicht));
}

void tabellen_pruefen() {
  constexpr std::pair<int, std::string_view> tabellen[] = {
      {MATERIAL_DICHTE, "*DENSITY"}, {MATERIAL_PLASTIZITAET, "*VISCOSITY"}, {MATERIAL_PERMEABILITAET, "*PERMEABILITY"}};
  constexpr int ORTHO = 2;
  std::set<int> materialien;
  for (int p = 1; p <= property_anzahl(); ++p)
    if (propertyphysik_lesen(p) & PHYSIK_FLUID) materialien.insert(fluidmaterial(p));
  std::string erste;
  for (const int m : materialien)
    for (const auto& [block, keyword] : tabellen) {
      const int* tabelle = m > 0 ? materialwerte_lesen(m, block) : nullptr;
      const int breite = tabelle && tabelle[1] == ORTHO ? 4 : 2;
      if (!tabelle || materialzeilen(tabelle, breite) < 2) continue;
      float werte[3];
      std::transform(tabelle + 2, tabelle + 1 + breite, werte, integer2float);
      erste += formatiert("\n > %s <, %s > %s <", materialname(m), keyword, zahlentext(std::span(werte).first(breite - 1)));
    }
  if (!erste.empty()) berechnung_fehler(WARNUNG, std::string(nur_erste_zeile) + erste);
}

// ---- Flow and structure side by side

constexpr std::string_view wand_leitet =
    "\n Eine Wand auf den Knoten der Stroemung leitet, mit TYPE=TEMPERATURE.\n"
    " Ihre Temperaturen stehen dann als *TEMPERATURE in der Berechnung der Spannungen";

// What moves there, the fluid or the part? Between the two stands a coupling, and each has nodes of its own.
void fluid_und_struktur_trennen() {
  const auto beides = [](int k) { return fluidknoten(k) && strukturknoten(k); };
  const int k = ersten_suchen(knoten_anzahl(), beides);
  if (k)
    berechnung_fehler(FEHLER, formatiert(" Der Knoten > %i < gehoert zu einer Stroemung und zu einer Struktur. Beide\n"
                                         " brauchen eigene Knoten: *CFSI verbindet sie",
                                         knotennummer_lesen(k)) +
                                  (temperaturknoten(k) ? ", leitet aber keine Waerme." + std::string(wand_leitet) : ""));
}

void kopplung_ohne_waerme_melden() {
  const auto beide_warm = [](int i) {
    const int* b = randbedingungen_lesen(i);
    if ((b[RW_TYP] != R_FSI_KNOTEN && b[RW_TYP] != R_FSI_DRUCKKRAFT) || !temperaturknoten(b[RW_ZIEL])) return false;
    for (int n = 6; n <= b[0]; n += 2)
      if (temperaturknoten(b[n])) return true;
    return false;
  };
  if (const int i = ersten_suchen(randbedingungen_anzahl(), beide_warm))
    berechnung_fehler(WARNUNG,
                      std::string(kopplung_ohne_waerme) +
                          formatiert("\n zuerst am Knoten > %i <.", knotennummer_lesen(randbedingungen_lesen(i)[RW_ZIEL])) +
                          std::string(wand_leitet));
}

// Held nowhere, k and omega run away from where the flow comes in.
bool zuflussturbulenz_fehlt(const Stroemungsrand& rand) {
  const auto gegeben = [](const Randknoten& k) { return k.hat(WIRBELENERGIE) && k.hat(WIRBELFREQUENZ); };
  return fluss_vorgegeben(rand) && std::ranges::none_of(rand.knoten, gegeben);
}

}  // namespace

bool zuflussturbulenz_fehlt() { return turbulenz() && zuflussturbulenz_fehlt(stroemungsrand_bestimmen()); }

void stroemungseinstellungen_pruefen() {
  for (const Wirkungsort& ort : wirkungsorte) wirkungslose_bedingung_melden(ort);
  const bool stroemt = ersten_suchen(property_anzahl(), [](int p) { return (propertyphysik_lesen(p) & PHYSIK_FLUID) != 0; });
  if (kontifehler_gewichtung() > 0 && !stroemt) berechnung_fehler(WARNUNG, " CONTINUITY REINFORCEMENT wirkt nur in Stroemungen");
  if (kuenstliche_kompressibilitaet() > 0 && !fsi_kopplung())
    berechnung_fehler(WARNUNG, " ARTIFICAL COMPRESSIBILITY wirkt nur, wo Stroemung und Struktur gekoppelt sind");
  if (!stroemt) return;
  const auto warm = [](int p) { return (~propertyphysik_lesen(p) & (PHYSIK_FLUID | PHYSIK_TEMPERATUR)) == 0; };
  if (turbulenz() && ersten_suchen(property_anzahl(), warm))
    berechnung_fehler(WARNUNG,
                      " Die Wirbel einer turbulenten Stroemung verteilen keine Waerme, nur ihr Material\n"
                      " leitet sie: Temperaturen gleichen sich viel zu langsam aus");
  if (!stationaer() && fluid_zeitdiskretisierung() == 1)
    berechnung_fehler(TEXT, " Die Zeitschritte der Stroemung daempfen Wirbel: mit *PARAMETER, BDF2 bleiben sie");
  fluid_und_struktur_trennen();
  kopplung_ohne_waerme_melden();
  tabellen_pruefen();
  if (fehler_anzahl()) return;  // elements of several kinds have no common edge
  const Stroemungsrand rand = stroemungsrand_bestimmen();
  rand_pruefen(rand, randfragen);
  auftrieb_pruefen(rand);
  if (turbulenz() && zuflussturbulenz_fehlt(rand))
    berechnung_fehler(WARNUNG, std::string(zufluss_ohne_turbulenz) +
                                   "\n *BOUNDARY, TYPE=FLUID gibt sie dort mit den Groessen 5 (k) und 6 (omega) vor:\n"
                                   " meist passen k = (0.06 u)^2 und omega = 25 k^0.5 / Breite");
}

void zustrom_pruefen() {
  if (!stroemung_vorhanden() || freie_oberflaeche()) return;
  Stroemungsrand rand = stroemungsrand_bestimmen();
  if (fehler_anzahl()) return rand_pruefen(rand, fragen_nach_dem_abbruch);
  schraegen_zustrom_suchen(rand);
  rand_pruefen(rand, fragen_nach_dem_lauf);
}

}  // namespace korvex
