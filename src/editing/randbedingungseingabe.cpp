#include "editing/randbedingungseingabe.h"

#include <map>

#include "editing/bedingungsrand.h"
#include "model/parameter.h"
#include "model/randbedingungsziele.h"
#include "model/verweise.h"

namespace korvex {

namespace {

constexpr Stellen einzelne = 0x3F;

// What a condition loses where these places are taken. It comes in single degrees of freedom or as a whole.
Stellen verlorene_stellen(const int* bedingung, Stellen vergeben) {
  const Stellen eigene = bedingungsstellen(bedingung);
  return eigene & ~vergeben && randbedingungsart(bedingung[RW_TYP]).stelle != STELLENMASKE ? 0 : eigene & vergeben;
}

int kurve(const int* bedingung) { return randbedingungsart(bedingung[RW_TYP]).amplitude ? bedingung[RW_AMPLITUDE] : 0; }

// Whether one of two curves is 0 whenever their tables name a time.
bool wechseln_sich_ab(int kurve, int andere) {
  if (!ist_funktion(kurve) || !ist_funktion(andere)) return false;
  for (const int k : {kurve, andere}) {
    const std::span<const int> paare = zaehlinhalt(randbedingungen_lesen(k) + 3);
    for (std::size_t i = 0; i + 1 < paare.size(); i += 2) {
      const float t = integer2float(paare[i]);
      if (amplitudenwert_bestimmen(t, kurve) != 0 && amplitudenwert_bestimmen(t, andere) != 0) return false;
    }
  }
  return true;
}

// New conditions, and at each target a chain of them from the oldest to the newest.
struct Eingabe {
  struct Satz {
    const int* bedingung;
    Stellen stellen;  // what newer ones leave to it
    int naechster;    // at the same target, 0 = none
  };
  std::vector<Satz> saetze = {{}};
  std::vector<int> erster;                                // by target
  mutable std::map<std::pair<int, int>, bool> getrennte;  // pairs of curves that were compared

  // Whether a newer condition leaves an older one, since each holds in a load case of its own.
  bool verschiedene_lastfaelle(int kurve, int andere) const {
    if (!kurve || !andere || kurve == andere) return false;
    if (parameter_lesen(P_LASTFAELLE)) return true;
    if (!randbedingungsart(saetze[1].bedingung[RW_TYP]).last) return false;
    const auto [paar, neu] = getrennte.try_emplace(std::minmax(kurve, andere));
    if (neu) paar->second = wechseln_sich_ab(kurve, andere);
    return paar->second;
  }
};

constexpr int jede_kurve = -1;

// The places at a target that the new ones take from a condition with this curve.
Stellen vergebene_stellen(const Eingabe& eingabe, int ziel, int alte_kurve) {
  Stellen vergeben = 0;
  for (int i = eingabe.erster[ziel]; i;) {
    const Eingabe::Satz& s = eingabe.saetze[i];
    if (alte_kurve == jede_kurve || !eingabe.verschiedene_lastfaelle(kurve(s.bedingung), alte_kurve))
      vergeben |= bedingungsstellen(s.bedingung);
    i = s.naechster;
  }
  return vergeben;
}

Eingabe eingabe_ordnen(std::span<const int> neu) {
  Eingabe e;
  const Bedingungsziel art = randbedingungsart(neu[RW_TYP]).ziel;
  e.erster.resize(static_cast<std::size_t>(satz_anzahl(speicher[art == ZIEL_ELEMENT ? ELEMENTE : KNOTEN])) + 1);
  for (const int* b = neu.data(); b < neu.data() + neu.size(); b += b[0] + 1) e.saetze.push_back({b, 0, 0});
  for (std::size_t i = e.saetze.size(); --i > 0;) {
    Eingabe::Satz& s = e.saetze[i];
    const Stellen eigene = bedingungsstellen(s.bedingung);
    const Stellen vergeben = vergebene_stellen(e, s.bedingung[RW_ZIEL], kurve(s.bedingung));
    if (eigene == alle_stellen && vergeben && vergeben != alle_stellen) continue;  // a cylinder comes whole or not at all
    s.stellen = eigene & ~vergeben;
    s.naechster = std::exchange(e.erster[s.bedingung[RW_ZIEL]], static_cast<int>(i));
  }
  return e;
}

std::span<const int> bedingungsziele(const int* b) {
  return randbedingungsart(b[RW_TYP]).ziel == ZIEL_ELEMENT ? zielelemente(b) : zielknoten(b);
}

// Whether a new condition at the target carries on with the curve of this part of an old one.
bool kurve_bleibt(const Eingabe& eingabe, const Bedingungsteil& t) {
  for (int i = eingabe.erster[t.ziel]; i;) {
    const Eingabe::Satz& s = eingabe.saetze[i];
    if (s.stellen & t.stellen && kurve(s.bedingung) == kurve(randbedingungen_lesen(t.bedingung))) return true;
    i = s.naechster;
  }
  return false;
}

std::set<int> endende_kurven(const Eingabe& eingabe, std::span<const Bedingungsteil> teile) {
  std::set<int> kurven;
  for (const Bedingungsteil& t : teile)
    if (const int k = kurve(randbedingungen_lesen(t.bedingung)); !kurven.contains(k) && !kurve_bleibt(eingabe, t))
      kurven.insert(k);
  return kurven;
}

// The parts that belong to faces beside those that the new conditions take.
std::vector<Bedingungsteil> nachbarn_abtrennen(const Eingabe& eingabe, std::vector<Bedingungsteil>& teile) {
  std::vector<Stellen> gewaehlt(eingabe.erster.size());
  for (std::size_t k = 1; k < gewaehlt.size(); ++k) gewaehlt[k] = vergebene_stellen(eingabe, static_cast<int>(k), jede_kurve);
  return nachbarteile_abtrennen(teile, gewaehlt, true);
}

void alte_vergleichen(const Eingabe& eingabe, Abgleich& a) {
  const int typ = eingabe.saetze[1].bedingung[RW_TYP];
  const bool am_knoten = randbedingungsart(typ).ziel == ZIEL_KNOTEN;
  for (int i = 1; i <= randbedingungen_anzahl(); ++i) {
    const int* alt = randbedingungen_lesen(i);
    if (randbedingungsart(alt[RW_TYP]).anzeige != randbedingungsart(typ).anzeige) continue;
    for (const int ziel : bedingungsziele(alt)) {
      if (!eingabe.erster[ziel]) continue;
      const Stellen weg = verlorene_stellen(alt, vergebene_stellen(eingabe, ziel, kurve(alt)));
      // A node moves in all its directions at once, but another side of an element has nothing to do with this one.
      const Stellen beachtet = am_knoten ? alle_stellen : vergebene_stellen(eingabe, ziel, jede_kurve);
      const Stellen rest = bedingungsstellen(alt) & beachtet & ~weg;
      if (weg) a.weichen.push_back({i, ziel, weg});
      if (rest) a.bleiben.push_back({i, ziel, rest});
    }
  }
  std::vector<Bedingungsteil> eigene = a.weichen;
  if (am_knoten) {
    const std::vector<Bedingungsteil> fremde = nachbarn_abtrennen(eingabe, eigene);
    if (randbedingungsart(typ).last) {
      a.weichen = eigene;
      a.bleiben.insert(a.bleiben.end(), fremde.begin(), fremde.end());
    }
  }
  for (const Bedingungsteil& t : eigene) a.kurven.insert(kurve(randbedingungen_lesen(t.bedingung)));
  a.endende = endende_kurven(eingabe, a.weichen);
}

// The word RW_STELLE of a condition at a target where it loses these places.
constexpr int nichts = -1;
int rest(const int* bedingung, Stellen weg) {
  const Stellen eigene = bedingungsstellen(bedingung);
  if (!(eigene & weg)) return bedingung[RW_STELLE];
  return eigene & ~weg ? bedingung[RW_STELLE] & ~(weg & einzelne) : nichts;
}

// A copy for one target, with what is left there.
void einzeln_schreiben(std::vector<int> bedingung, int ziel, int stelle) {
  if (stelle == nichts) return;
  bedingung[RW_ZIEL] = ziel;
  bedingung[RW_STELLE] = stelle;
  randbedingungen_schreiben(bedingung.data());
}

void alte_zuruecknehmen(int i, const std::vector<Stellen>& weg) {
  int* alt = randbedingungen_lesen(i);
  const auto weg_an = [&weg](int ziel) { return weg[ziel]; };
  if (alt[RW_ZIEL] > 0) {
    const int stelle = rest(alt, weg_an(alt[RW_ZIEL]));
    if (stelle == nichts)
      randbedingungen_markieren(i, GEWAEHLT);
    else
      alt[RW_STELLE] = stelle;
    return;
  }
  const std::span<const int> woerter = zaehlfeld(alt);
  const std::vector<int> bedingung(woerter.begin(), woerter.end());
  for (const int ziel : bedingungsziele(bedingung.data()))
    einzeln_schreiben(bedingung, ziel, rest(bedingung.data(), weg_an(ziel)));
  randbedingungen_markieren(i, GEWAEHLT);
}

// The value 0 takes a load away. Its record would go on with its curve.
bool ist_leere_last(const int* bedingung) {
  const std::span werte(bedingung + RW_WERT, bedingung + bedingung[0] + 1);
  return randbedingungsart(bedingung[RW_TYP]).last && std::ranges::all_of(werte, [](int w) { return integer2float(w) == 0; });
}

// What has nothing left is marked.
void teile_zuruecknehmen(std::span<const Bedingungsteil> teile) {
  std::vector<Bedingungsteil> geordnet(teile.begin(), teile.end());
  std::ranges::sort(geordnet, {}, &Bedingungsteil::bedingung);
  std::vector<Stellen> weg(static_cast<std::size_t>(std::max(satz_anzahl(speicher[KNOTEN]), satz_anzahl(speicher[ELEMENTE]))) +
                           1);
  for (auto von = geordnet.begin(); von != geordnet.end();) {
    const auto bis = std::find_if(von, geordnet.end(), [von](const auto& t) { return t.bedingung != von->bedingung; });
    std::for_each(von, bis, [&](const auto& t) { weg[t.ziel] |= t.stellen; });
    alte_zuruecknehmen(von->bedingung, weg);
    for (; von != bis; ++von) weg[von->ziel] = 0;
  }
}

}  // namespace

Stellen bedingungsstellen(const int* bedingung) {
  switch (randbedingungsart(bedingung[RW_TYP]).stelle) {
    case STELLENMASKE: return static_cast<Stellen>(bedingung[RW_STELLE] & einzelne);
    case STELLENNUMMER: return static_cast<Stellen>(1 << (std::clamp(bedingung[RW_STELLE], 1, 6) - 1));
    default: return alle_stellen;
  }
}

Abgleich randbedingungen_abgleichen(std::span<const int> neu) {
  Abgleich a;
  if (neu.empty()) return a;
  const Eingabe eingabe = eingabe_ordnen(neu);
  for (const Eingabe::Satz& s : std::span(eingabe.saetze).subspan(1)) {
    if (!s.stellen) continue;
    const std::size_t stelle = a.neue.size() + RW_STELLE;
    a.neue.insert(a.neue.end(), s.bedingung, s.bedingung + s.bedingung[0] + 1);
    a.neue[stelle] = rest(s.bedingung, bedingungsstellen(s.bedingung) & ~s.stellen);
  }
  alte_vergleichen(eingabe, a);
  return a;
}

void randbedingungen_anwenden(std::span<const int> neu) {
  if (neu.empty()) return;
  const Abgleich a = randbedingungen_abgleichen(neu);
  teile_zuruecknehmen(a.weichen);
  saetze_erwarten(speicher[RANDBEDINGUNGEN], std::ssize(a.neue) / (neu[0] + 1), neu[0] + 2);
  for (const int* b = a.neue.data(); b < a.neue.data() + a.neue.size(); b += b[0] + 1)
    if (!ist_leere_last(b)) randbedingungen_schreiben(b);
  markierte_randbedingungen_loeschen();
}

void randbedingungen_wegnehmen(std::span<const Bedingungsteil> teile) {
  teile_zuruecknehmen(teile);
  markierte_randbedingungen_loeschen();
}

}  // namespace korvex
