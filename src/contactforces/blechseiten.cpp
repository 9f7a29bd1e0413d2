#include "contactforces/blechseiten.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <string>
#include <utility>

#include "mesh/seiten.h"
#include "model/element.h"
#include "model/knoten.h"
#include "model/protokoll.h"
#include "model/randbedingung.h"
#include "model/sets.h"
#include "model/text.h"

namespace korvex {

namespace {

// ---- One slave over a face

Vektor mitte(int element, bool verformt) {
  Vektor summe{0, 0, 0};
  const int *knoten = elementknoten_lesen(element), ecken = elementgestalt(elementtyp_lesen(element)).ecken;
  for (int i = 1; i <= ecken; ++i) summe = summe + knotenort(knoten[i], verformt);
  return 1. / ecken * summe;
}

// Where the slave's own body is. Shells and beams that lie along the face say nothing.
double seite_des_koerpers(const Slavelage& l, const Knotenelemente& netz, bool auch_duenne) {
  constexpr double schraeg = 0.3;
  double summe = 0;
  for (const int e : netz.am_knoten(l.slave)) {
    const Vektor zur_mitte = mitte(e, l.verformt) - l.fuss;
    const double hoehe = punktprodukt(l.normale, zur_mitte);
    const bool dick = elementgestalt(elementtyp_lesen(e)).dimension == 3;
    if (dick || (auch_duenne && std::abs(hoehe) > schraeg * laenge(zur_mitte))) summe += hoehe;
  }
  return summe;
}

// The side of the iteration before, carried over to the face that is the nearest now. 0 around a sharp corner of another sheet.
double bisherige_seite(const Slavelage& l, int flaeche, bool davor, const Blechseiten& seiten) {
  constexpr double scharf = 0.1;
  const auto jetzt = seiten.find(l.flaeche), zuvor = seiten.find(flaeche);
  const bool dasselbe = jetzt != seiten.end() && zuvor != seiten.end() && std::abs(jetzt->second) == std::abs(zuvor->second);
  if (dasselbe) return (jetzt->second == zuvor->second) == davor ? 1 : -1;
  const double gleich = punktprodukt(l.normale, seitennormale(seite_lesen(flaeche, l.verformt), l.verformt));
  return std::abs(gleich) < scharf ? 0 : davor ? gleich : -gleich;
}

// ---- Sheets that lie in each other, whose slaves choose together

bool seite_offen(const Kontaktstelle& s) { return kontaktpaare(s.satz)[s.paar].flaeche == 0; }

void umdrehen(Kontaktstelle& s) {
  s.flaeche = -s.flaeche;
  s.abstand = -s.abstand;
  s.gefuehrt = -s.gefuehrt;
  for (Kontaktanteil& a : s.richtung) a.wert = -a.wert;
}

bool gleiche_seite(const Kontaktstelle& a, const Kontaktstelle& b) { return punktprodukt(schub(a), schub(b)) > 0; }

// Slaves without a side that hang together, all turned to that of the first. `nachbarn` > 0: those beside them that know
// theirs are on it too.
struct Fleck {
  std::vector<Kontaktstelle*> stellen;
  int nachbarn = 0;
};

Fleck fleck_bestimmen(const Beruehrung& b, std::size_t erste, const Knotenelemente& netz, std::vector<char>& besucht) {
  Fleck fleck{{&b.stellen[erste]}};
  besucht[erste] = 1;
  for (std::size_t i = 0; i < fleck.stellen.size(); ++i) {
    const Kontaktstelle& s = *fleck.stellen[i];
    for (const int e : netz.am_knoten(slave_lesen(s)))
      for (const int k : zaehlinhalt(elementknoten_lesen(e))) {
        const int n = b.stelle(k, schub(s));
        if (n < 0 || besucht[n]) continue;
        if (!seite_offen(b.stellen[n])) {
          fleck.nachbarn += gleiche_seite(s, b.stellen[n]) ? 1 : -1;
          continue;
        }
        if (!gleiche_seite(s, b.stellen[n])) umdrehen(b.stellen[n]);
        besucht[n] = 1;
        fleck.stellen.push_back(&b.stellen[n]);
      }
  }
  return fleck;
}

void umdrehen(const Fleck& fleck) {
  for (Kontaktstelle* s : fleck.stellen) umdrehen(*s);
}

// The answers below: > 0: they stay where they are; < 0: they belong on the other side; 0: it says nothing.

// A gap that is even was meant, however small. Rounding and the edges of bent faces make uneven ones.
double seite_nach_spalt(const Fleck& fleck) {
  constexpr double eben = 0.5, rundung = 1e-6;
  double kleinster = 1e300, groesster = -1e300, weite = 0;
  for (const Kontaktstelle* s : fleck.stellen) {
    const double abstand = s->abstand - s->gefuehrt;
    kleinster = std::min(kleinster, abstand), groesster = std::max(groesster, abstand);
    weite = std::max(weite, laenge(knotenort(slave_lesen(*s))));
  }
  const double spalt = kleinster + groesster;
  return std::abs(spalt) > 2 * rundung * weite && groesster - kleinster < eben * std::abs(spalt) ? spalt : 0;
}

void seitenwahl_melden(const Fleck& fleck, bool unentschieden) {
  const int* rb = randbedingungen_lesen(fleck.stellen[0]->satz);
  berechnung_fehler(unentschieden ? FEHLER : WARNUNG,
                    formatiert(" Die Bleche im Kontakt der Knotensets > %s < und > %s < liegen in einer Ebene.\n"
                               " Die Last drueckt sie auf beiden Seiten aneinander%s.\n"
                               " Ein kleiner Abstand im Modell legt die Seite fest",
                               std::string(knotensetname(rb[2])).c_str(), std::string(knotensetname(rb[3])).c_str(),
                               unentschieden ? ", gleich stark" : "; es gilt die, auf der sie mehr traegt"));
}

// The load presses them against the face. Where it moves some of them up and some down, either side might do: a sheet that bends
// lifts off in places, and one that rocks may rise higher at its loose end than it sinks under the load. The face is where it
// does more against the load.
double seite_nach_last(const Fleck& fleck, const std::vector<double>& weg, const std::function<double()>& widerstand) {
  constexpr double merklich = 0.01, gleich = 1e-6;
  double seite = 0;
  bool einig = true;
  for (const Kontaktstelle* s : fleck.stellen) {
    const double o = s->gefuehrt + oeffnung_bestimmen(*s, weg);
    einig = einig && o * seite <= 0;
    seite -= o;
  }
  if (einig) return seite;
  const double diesseits = widerstand();
  umdrehen(fleck);
  const double jenseits = widerstand();
  umdrehen(fleck);
  const double mehr = std::max(diesseits, jenseits), weniger = std::min(diesseits, jenseits);
  if (weniger > merklich * mehr) seitenwahl_melden(fleck, mehr - weniger < gleich * mehr);
  return diesseits - jenseits;
}

}  // namespace

Blechseiten blechseiten_bestimmen(std::span<const int> flaechen) {
  std::map<std::pair<int, int>, std::vector<std::pair<int, bool>>> kanten;  // by their ends; faces that look alike run against
  const auto kanten_lesen = [&](int flaeche, const auto& je_kante) {        // each other there
    const Formpunkte f = seite_lesen(flaeche);
    for (int i = 1; i <= f.ecken; ++i) {
      const int a = f.knoten[i], b = f.knoten[naechste_ecke(f, i)];
      je_kante(kanten[std::minmax(a, b)], a < b);
    }
  };
  for (const int flaeche : flaechen)
    if (ist_blech(flaeche)) kanten_lesen(flaeche, [&](auto& kante, bool hin) { kante.emplace_back(flaeche, hin); });
  Blechseiten seiten;
  int blech = 0;
  for (const int erste : flaechen) {
    if (!ist_blech(erste) || !seiten.emplace(erste, blech + 1).second) continue;
    ++blech;
    for (std::vector<int> offen = {erste}; !offen.empty();) {
      const int flaeche = offen.back(), seite = seiten.at(flaeche);
      offen.pop_back();
      kanten_lesen(flaeche, [&](const auto& kante, bool hin) {
        if (kante.size() != 2) return;
        for (const auto& [andere, dort] : kante)
          if (seiten.emplace(andere, dort == hin ? -seite : seite).second) offen.push_back(andere);
      });
    }
  }
  return seiten;
}

void blechseiten_vergessen() {
  for (int i = 1; i <= randbedingungen_anzahl(); ++i)
    if (kann_sich_oeffnen(randbedingungstyp_lesen(i)))
      for (Kontaktpaar& p : kontaktpaare(i)) p.kraft = p.flaeche = 0;
}

double seite_bestimmen(const Slavelage& l, const int* rb, int bisher, const Knotenelemente& netz, const Blechseiten& seiten) {
  constexpr double spaltlos = 1e-3;
  if (!ist_blech(l.flaeche)) return -1;
  const double seite = bisher ? bisherige_seite(l, rb[std::abs(bisher)], bisher > 0, seiten) : 0;
  if (seite != 0) return seite;
  const double volumen = seite_des_koerpers(l, netz, false);
  if (std::abs(volumen) > std::abs(l.abstand)) return volumen;  // a shaft may be too thick for its ring
  return std::abs(l.abstand) > spaltlos * l.groesse ? l.abstand : seite_des_koerpers(l, netz, true);
}

void seiten_waehlen(const Beruehrung& b, const Knotenelemente& netz, const std::vector<double>& weg,
                    const std::function<double()>& widerstand) {
  std::vector<char> besucht(b.stellen.size());
  for (std::size_t i = 0; i < b.stellen.size(); ++i) {
    if (besucht[i] || !seite_offen(b.stellen[i])) continue;
    const Fleck fleck = fleck_bestimmen(b, i, netz, besucht);
    double seite = fleck.nachbarn;
    if (seite == 0) seite = seite_nach_spalt(fleck);
    if (seite == 0) seite = seite_nach_last(fleck, weg, widerstand);
    if (seite == 0) continue;
    for (Kontaktstelle* s : fleck.stellen) {
      if (seite < 0) umdrehen(*s);
      kontaktpaare(s->satz)[s->paar].flaeche = s->flaeche;
    }
  }
}

}  // namespace korvex
