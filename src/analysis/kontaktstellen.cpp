#include "analysis/kontaktstellen.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdlib>
#include <functional>
#include <iterator>
#include <map>
#include <numeric>
#include <optional>
#include <span>
#include <string>
#include <unordered_map>
#include <utility>
#include <vector>

#include "analysis/lastpruefung.h"
#include "elements/formfunktionen.h"
#include "model/arbeitsfelder.h"
#include "model/element.h"
#include "model/fensterwarnungen.h"
#include "model/flaechensuche.h"
#include "model/gegenueber.h"
#include "model/kontaktpartner.h"
#include "model/mathe.h"
#include "model/mpcgewichte.h"
#include "model/naht.h"
#include "model/protokoll.h"
#include "model/randbedingung.h"
#include "model/randbedingungsziele.h"
#include "model/rundflaeche.h"
#include "model/seiten.h"
#include "model/sets.h"
#include "model/text.h"
#include "model/topologie.h"
#include "model/vektor.h"
#include "solver/kopplungen.h"

namespace korvex {

bool kann_sich_oeffnen(int typ) { return typ == R_KONTAKT || typ == R_KONTAKT_KLEINES_GLEITEN; }

namespace {

int slave_lesen(const Kontaktstelle& s) { return kontaktpaare(s.satz)[s.paar].knoten; }

// The slave's own share comes first, and is the normal.
Vektor schub(const Kontaktstelle& s) { return {s.richtung[0].wert, s.richtung[1].wert, s.richtung[2].wert}; }

// ---- Geometry: small sliding keeps that of the undeformed bodies

Vektor mitte(int element, bool verformt) {
  Vektor summe{0, 0, 0};
  const int *knoten = elementknoten_lesen(element), ecken = elementgestalt(elementtyp_lesen(element)).ecken;
  for (int i = 1; i <= ecken; ++i) summe = summe + knotenort(knoten[i], verformt);
  return 1. / ecken * summe;
}

// ---- Sides of shells. The face word of a pair keeps the one that was chosen, as the sign of the face's place

// A slave over a face, seen along the face's own normal.
struct Lage {
  int slave, flaeche;
  Vektor fuss, normale;
  double abstand, groesse;  // of the slave, and of the face
  bool verformt;
};

// Where the slave's own body is. Shells and beams that lie along the face say nothing.
double seite_des_koerpers(const Lage& l, const Knotenelemente& netz, bool auch_duenne) {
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

// A sheet has two sides, however it is folded. By face: the sheet that it belongs to, > 0 where its normal points to the first.
using Blechseiten = std::unordered_map<int, int>;

Blechseiten blechseiten_bestimmen(std::span<const int> flaechen) {
  std::map<std::pair<int, int>, std::vector<std::pair<int, bool>>> kanten;  // by their ends; faces that look alike run against
  const auto kanten_lesen = [&](int flaeche, const auto& je_kante) {        // each other there
    const Formpunkte f = seite_lesen(flaeche);
    for (int i = 1; i <= f.ecken; ++i) {
      const int a = f.knoten[i], b = f.knoten[i % f.ecken + 1];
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

// The side of the iteration before, carried over to the face that is the nearest now. 0 around a sharp corner of another sheet.
double bisherige_seite(const Lage& l, int flaeche, bool davor, const Blechseiten& seiten) {
  constexpr double scharf = 0.1;
  const auto jetzt = seiten.find(l.flaeche), zuvor = seiten.find(flaeche);
  const bool dasselbe = jetzt != seiten.end() && zuvor != seiten.end() && std::abs(jetzt->second) == std::abs(zuvor->second);
  if (dasselbe) return (jetzt->second == zuvor->second) == davor ? 1 : -1;
  const double gleich = punktprodukt(l.normale, seitennormale(seite_lesen(flaeche, l.verformt), l.verformt));
  return std::abs(gleich) < scharf ? 0 : davor ? gleich : -gleich;
}

// > 0: the slave belongs where the normal points; 0: the load will tell. `bisher` is the face word.
double seite_bestimmen(const Lage& l, const int* rb, int bisher, const Knotenelemente& netz, const Blechseiten& seiten) {
  constexpr double spaltlos = 1e-3;
  if (!ist_blech(l.flaeche)) return -1;
  const double seite = bisher ? bisherige_seite(l, rb[std::abs(bisher)], bisher > 0, seiten) : 0;
  if (seite != 0) return seite;
  const double volumen = seite_des_koerpers(l, netz, false);
  if (std::abs(volumen) > std::abs(l.abstand)) return volumen;  // a shaft may be too thick for its ring
  return std::abs(l.abstand) > spaltlos * l.groesse ? l.abstand : seite_des_koerpers(l, netz, true);
}

// ---- The slaves' own bodies

// Outer faces with slaves. Sets that hold a whole part have nodes inside of it, too.
struct Slaveseiten {
  std::vector<int> ganze;  // all of whose nodes are in the set, ascending
  std::unordered_map<int, std::vector<int>> am_knoten;
};

Slaveseiten slaveseiten_bestimmen(int satz, const Knotenelemente& netz) {
  Slaveseiten slaves;
  std::vector<int> knoten;
  for (const Kontaktpaar& p : kontaktpaare(satz)) slaves.am_knoten[p.knoten], knoten.push_back(p.knoten);
  for (const int flaeche : aussenseiten_an(knoten, netz)) {
    const Formpunkte seite = seite_lesen(flaeche);
    int dabei = 0;
    for (int i = 1; i <= seite.anzahl(); ++i)
      if (const auto slave = slaves.am_knoten.find(seite.knoten[i]); slave != slaves.am_knoten.end())
        slave->second.push_back(flaeche), ++dabei;
    if (dabei == seite.anzahl()) slaves.ganze.push_back(flaeche);
  }
  if (const int feiner = kontakt_des_randes(satz)) {
    const int* rb = randbedingungen_lesen(feiner);
    slaves.ganze.assign(rb + rb[KONTAKT_SEITEN], rb + rb[0] + 1);
  }
  return slaves;
}

// For nodes at a coarse edge: by node the places of the finer mesh, where it is pushed to and its gap.
using Reihe = std::unordered_map<int, std::vector<std::pair<Vektor, double>>>;

// Of the faces now and in the model, and of the slaves' own.
struct Rundungen {
  Knotennormalen normalen, anfangs, eigene, eigene_anfangs;
};

// What the places of a condition are computed from.
struct Kontaktflaechen {
  Rundungen runde;                  // six flats are a circle
  std::optional<Rundungen> eckige;  // and here they are flats, if both sides have them
  Slaveseiten slaves;
  Reihe reihe;
  Blechseiten blechseiten;
};

// The nodes at the edge of a coarse mesh have a record of their own, behind that of the finer one, with its sets exchanged.
//
//   ┌─────────┐
//   └───o─────o       Where the edge lies on a row of the finer mesh, it has the places of that row.
//  ──o───o────o──
//
// Others there would differ from them by rounding alone, and take the force from them in turn. But the row may leave the coarse
// face: soft parts bulge under a load, and others slide.
Reihe reihe_bestimmen(int satz) {
  Reihe reihe;
  const int feiner = kontakt_des_randes(satz);
  for (const Kontaktstelle& s : laufzustand.kontakt.stellen)
    if (s.satz == feiner) reihe[slave_lesen(s)].emplace_back(schub(s), s.abstand);
  return reihe;
}

// Where the edge stands out between two rows, these pass by on both sides of it, and a foot would rock on the one below its sole.
// Rows that overlap carry it, too, and so do those that are as near but for a hundredth of a face: arcs differ by that much.
bool wird_getragen(const Formpunkte& seite, const float* gewichte, const Vektor& richtung, double abstand, const Reihe& reihe) {
  constexpr double traegt = 0.05, genau = 0.01, gleich = 0.95;
  if (reihe.empty()) return false;
  const auto spalt = [&](int knoten) {
    double kleinster = 1e30;
    if (const auto stellen = reihe.find(knoten); stellen != reihe.end())
      for (const auto& [gegen, luft] : stellen->second)
        if (punktprodukt(gegen, richtung) < -gleich) kleinster = std::min(kleinster, luft);
    return kleinster;
  };
  double dort = 0, summe = 0;
  for (int i = 1; i <= seite.anzahl(); ++i)
    if (const double w = gewichte[i - 1]; w > traegt) summe += w, dort += w * spalt(seite.knoten[i]);
  return dort <= summe * (std::max(abstand, 0.) + genau * seitengroesse(seite, true));
}

Kontaktflaechen kontaktflaechen_bestimmen(int satz, const std::vector<int>& flaechen, Slaveseiten slaves) {
  const bool verformt = randbedingungstyp_lesen(satz) == R_KONTAKT;
  const auto rundungen = [&](bool auch_sechseck) {
    const auto normalen = [=](const std::vector<int>& seiten, bool jetzt) {
      return knotennormalen_bestimmen(seiten, jetzt, true, auch_sechseck);
    };
    return Rundungen{normalen(flaechen, verformt), normalen(flaechen, false), normalen(slaves.ganze, verformt),
                     normalen(slaves.ganze, false)};
  };
  Kontaktflaechen k{rundungen(true), {}, {}, reihe_bestimmen(satz), verformt ? blechseiten_bestimmen(flaechen) : Blechseiten()};
  if (k.runde.anfangs.sechseck && k.runde.eigene_anfangs.sechseck) k.eckige = rundungen(false);
  k.slaves = std::move(slaves);
  return k;
}

// The face of the slave's own body that looks at the other one, 0 = none.
int zugewandte_seite(int slave, const Vektor& eben, bool am_blech, bool verformt, const Slaveseiten& slaves) {
  std::pair<double, int> beste = {0, 0};
  for (const int flaeche : slaves.am_knoten.at(slave)) {
    if (!std::ranges::binary_search(slaves.ganze, flaeche)) continue;
    const double gleich = punktprodukt(seitennormale(seite_lesen(flaeche, verformt), verformt), eben);
    beste = std::min(beste, {am_blech || ist_blech(flaeche) ? -std::abs(gleich) : gleich, flaeche});
  }
  return beste.second;
}

// A coarse pin of six faces needs its rounder hole to show that it is round. Six flats in six flats are a key in its socket,
// where they fit: no end of a flat leans farther in than its middle is away. Two coarse circles whose meshes begin elsewhere
// would pinch each other.
bool ist_schluessel(const Formpunkte& eigene, const Formpunkte& seite, const Rundungen& runde) {
  constexpr double genau = 1e-3;
  if (!ist_sechseckseite(eigene, runde.eigene_anfangs) || !ist_sechseckseite(seite, runde.anfangs)) return false;
  const Vektor eben = seitennormale(seite, false), mitte = seitenmitte(eigene);
  const double platz = std::abs(punktprodukt(eben, mitte - knotenort(seite.knoten[1]))) + genau * seitengroesse(eigene);
  return std::all_of(eigene.knoten + 1, eigene.knoten + 1 + eigene.ecken,
                     [&](int k) { return std::abs(punktprodukt(eben, knotenort(k) - mitte)) < platz; });
}

// How round both sides are where the slave stands over a face.
struct Rundung {
  const Rundungen* flaechen;
  Rundanteil anteil, eigener;
  int eigene = 0;  // face of the slave
};

Rundung rundung_lesen(int slave, int flaeche, bool verformt, const Kontaktflaechen& flaechen) {
  constexpr double schraeg = 0.5;  // the flat side of a sheet looks along the pin in its hole, and says nothing about it
  const Formpunkte seite = seite_lesen(flaeche, verformt);
  const Vektor eben = seitennormale(seite, verformt);
  Rundung r{.flaechen = &flaechen.runde, .anteil = {}, .eigener = {}};
  r.eigene = zugewandte_seite(slave, eben, ist_blech(flaeche), verformt, flaechen.slaves);
  if (!r.eigene) return r;
  const Formpunkte eigene = seite_lesen(r.eigene, verformt);
  if (std::abs(punktprodukt(seitennormale(eigene, verformt), eben)) < schraeg) return r;
  if (flaechen.eckige && ist_schluessel(seite_lesen(r.eigene), seite_lesen(flaeche), flaechen.runde))
    r.flaechen = &*flaechen.eckige;
  r.anteil = gemeinsame_rundung({seite, r.flaechen->anfangs, false}, {eigene, r.flaechen->eigene, verformt});
  r.eigener = gemeinsame_rundung({eigene, r.flaechen->eigene_anfangs, false}, {seite, r.flaechen->normalen, verformt});
  return r;
}

// A slave in the middle of a straight edge stands behind the surface of its own body: by so much along `richtung`, the way on
// which the contact pushes it.
double eigene_rundung_bestimmen(int slave, const Vektor& richtung, bool verformt, const Rundung& r) {
  if (!r.eigene) return 0;
  const Formpunkte seite = seite_lesen(r.eigene);
  return punktprodukt(seitennormale(seite, verformt), richtung) *
         rundung_am_knoten(seite, r.flaechen->eigene_anfangs, slave, r.eigener);
}

// What gefundene_kontakte tells of a condition.
enum Fund : char { NICHTS, ZU_TIEF, GEFUNDEN };

void fund_merken(int satz, Fund fund) {
  for (const int i : {satz, kontakt_des_randes(satz)}) {
    char& bisher = laufzustand.gefundene_kontakte[i];
    bisher = std::max<char>(bisher, fund);
  }
}

// Adds what the slave has to keep to, unless it is beside the face or came from behind a solid.
void stelle_anfuegen(int satz, int paar, int ort_der_flaeche, const Knotenelemente& netz, const Kontaktflaechen& flaechen,
                     const std::optional<Vektor>& auf_kante = {}) {
  const int* rb = randbedingungen_lesen(satz);
  Kontaktpaar& p = kontaktpaare(satz)[paar];
  const bool klein = rb[RW_TYP] == R_KONTAKT_KLEINES_GLEITEN, verformt = !klein;
  const int slave = p.knoten, flaeche = rb[ort_der_flaeche], bisher = std::exchange(p.flaeche, 0);
  if (!flaeche || !strukturknoten(slave)) return;
  Formpunkte seite = seite_lesen(flaeche, verformt);
  punkt_setzen(seite, 0, slave, verformt);
  float lokal[3], gewichte[groesste_seite];
  if (formkoordinaten_bestimmen(seite, lokal) >= kein_abstand || !ueber_der_seite(seite.ecken, lokal)) return;
  const Rundung rund = rundung_lesen(slave, flaeche, verformt, flaechen);
  Vektor roh = rundpunkt_bestimmen(seite, verformt, rund.flaechen->normalen, lokal, gewichte, rund.anteil);
  if (auf_kante) roh = *auf_kante;

  // Differences to the slave: a sum of places would lose the last digits, which are the gap.
  // Weights are rounded, and what moves as a whole must not open or close gaps.
  const double ganz = std::accumulate(gewichte, gewichte + seite.anzahl(), 0.);
  const Vektor zum_slave = 1 / ganz * hebel_bestimmen(seite, gewichte, verformt);
  Vektor bewegung{0, 0, 0};
  for (int i = 1; i <= seite.anzahl(); ++i)
    bewegung = bewegung + static_cast<double>(gewichte[i - 1]) / ganz * (verschiebung(slave) - verschiebung(seite.knoten[i]));
  const Vektor eben = seitennormale(seite, verformt), fuss = knotenort(slave, verformt) - zum_slave;
  const double groesse = seitengroesse(seite, verformt);
  const double rundung = rundung_bestimmen(seite, rund.flaechen->anfangs, gewichte, rund.anteil);
  const double abstand = punktprodukt(roh, zum_slave) - rundung;
  const double richtig =
      seite_bestimmen({slave, flaeche, fuss, eben, abstand, groesse, verformt}, rb, bisher, netz, flaechen.blechseiten);
  const double s = richtig < 0 ? -1 : 1;
  Kontaktstelle stelle{.satz = satz, .paar = paar, .flaeche = s < 0 ? -ort_der_flaeche : ort_der_flaeche};
  const double eigene = eigene_rundung_bestimmen(slave, s * roh, verformt, rund);
  stelle.abstand = s * abstand + eigene;
  if (wird_getragen(seite, gewichte, s * roh, stelle.abstand, flaechen.reihe)) return;
  const auto dreieckig = [](int f) { return seite_lesen(f).anzahl() == 6; };
  if (dreieckig(flaeche) || std::ranges::any_of(flaechen.slaves.am_knoten.at(slave), dreieckig))
    stelle.rundung = std::abs(rundung) + std::abs(eigene);
  if (klein) stelle.abstand = (rb[KONTAKT_OPTION] ? stelle.abstand : 0) + s * punktprodukt(roh, bewegung);
  if (stelle.abstand < -groesse && !ist_blech(flaeche)) return fund_merken(satz, ZU_TIEF);
  if (richtig != 0) p.flaeche = stelle.flaeche;

  const auto anteil = [&](int knoten, double faktor) {
    const double n[] = {faktor * roh.x, faktor * roh.y, faktor * roh.z};
    for (int i = 0; i < 3; ++i) stelle.richtung.push_back({ersterknotenfreiheitsgrad(knoten) + i, n[i]});
  };
  anteil(slave, s);
  for (int i = 1; i <= seite.anzahl(); ++i) anteil(seite.knoten[i], -s * static_cast<double>(gewichte[i - 1]) / ganz);
  laufzustand.kontakt.stellen.push_back(std::move(stelle));
}

// The nodes of one of two sheets hold them apart: those at the edge of the other one would choose their sides for themselves, and
// touch with their edges alone. How round both sides are is told by the faces that see each other, and what goes on smoothly from
// them: an edge beyond these bends nothing.
void gleitende_stellen_suchen(int satz, const Knotenelemente& netz) {
  const int* rb = randbedingungen_lesen(satz);
  const std::vector<int> flaechen(rb + rb[KONTAKT_SEITEN], rb + rb[0] + 1);
  const Gegenueber andere = gegenueber_bilden(flaechen);
  Slaveseiten slaves = slaveseiten_bestimmen(satz, netz);
  const std::span<const Kontaktpaar> paare = kontaktpaare(satz);
  const bool am_rand = kontakt_des_randes(satz) != 0;
  std::vector<std::pair<int, Anblick>> gesehene;  // by pair
  std::vector<int> beruehrte, eigene;
  std::vector<Blick> blicke;
  for (int erstes = 0; erstes < std::ssize(paare); erstes += static_cast<int>(blicke.size())) {
    const int slave = paare[erstes].knoten;
    blicke.clear();
    for (auto p = paare.begin() + erstes; p != paare.end() && p->knoten == slave; ++p) blicke.push_back({slave, p->blick});
    const std::vector<int>& am_slave = slaves.am_knoten.at(slave);
    for (const Anblick& a : anblicke_bestimmen(andere, blicke, am_slave, !am_rand)) {
      gesehene.emplace_back(erstes + a.blick, a);
      beruehrte.push_back(flaechen[a.flaeche]);
      std::ranges::copy_if(am_slave, std::back_inserter(eigene), [&](int f) { return sieht(f, andere.flaechen[a.flaeche]); });
    }
  }
  slaves.ganze = glatt_ausbreiten(slaves.ganze, std::move(eigene));
  const Kontaktflaechen kontakt =
      kontaktflaechen_bestimmen(satz, glatt_ausbreiten(flaechen, std::move(beruehrte)), std::move(slaves));
  for (const auto& [paar, a] : gesehene) stelle_anfuegen(satz, paar, rb[KONTAKT_SEITEN] + a.flaeche, netz, kontakt, a.auf_kante);
}

// ---- Sheets that lie in each other

bool seite_offen(const Kontaktstelle& s) { return kontaktpaare(s.satz)[s.paar].flaeche == 0; }

void umdrehen(Kontaktstelle& s) {
  s.flaeche = -s.flaeche;
  s.abstand = -s.abstand;
  s.gefuehrt = -s.gefuehrt;
  for (Kontaktanteil& a : s.richtung) a.wert = -a.wert;
}

bool gleiche_seite(const Kontaktstelle& a, const Kontaktstelle& b) { return punktprodukt(schub(a), schub(b)) > 0; }

// The places of one condition, and by node its first one; -1: none.
struct Beruehrung {
  std::span<Kontaktstelle> stellen;
  std::vector<int> am_knoten;

  // That of the node which lies most along this direction.
  int stelle(int knoten, const Vektor& richtung) const {
    const int erste = am_knoten[knoten];
    int beste = erste;
    for (int i = erste; i >= 0 && i < std::ssize(stellen) && slave_lesen(stellen[i]) == knoten; ++i)
      if (std::abs(punktprodukt(schub(stellen[i]), richtung)) > std::abs(punktprodukt(schub(stellen[beste]), richtung)))
        beste = i;
    return beste;
  }
};

Beruehrung beruehrung_ab(std::size_t erste) {
  auto& alle = laufzustand.kontakt.stellen;
  const auto ende = std::find_if(alle.begin() + static_cast<std::ptrdiff_t>(erste), alle.end(),
                                 [&](const Kontaktstelle& s) { return s.satz != alle[erste].satz; });
  Beruehrung b{{alle.begin() + static_cast<std::ptrdiff_t>(erste), ende}, {}};
  b.am_knoten.assign(static_cast<std::size_t>(knoten_anzahl()) + 1, -1);
  for (int i = static_cast<int>(b.stellen.size()) - 1; i >= 0; --i) b.am_knoten[slave_lesen(b.stellen[i])] = i;
  return b;
}

// How far a way opens the gap: 0 where only rounding does.
double oeffnung_bestimmen(const Kontaktstelle& s, const std::vector<double>& weg) {
  constexpr double rundung = 1e-9;
  double summe = 0, betrag = 0;
  for (const auto& [d, wert] : s.richtung) summe += wert * weg[d], betrag += std::abs(wert * weg[d]);
  return std::abs(summe) > rundung * betrag ? summe : 0;
}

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

// ---- Faces with eight nodes: an even pressure pulls at their corners, which a contact can't. So the corners alone have
// places, each put together from those of all nodes. Then an even pressure gives even forces:
//
//   place c = sum over i of W[c][i] place i / sum of W[c][i]       W[c][i] = integral of N_i L_c over the face
//
// N being the eight functions of the face, L the linear ones of its corners.

using Anteile = std::map<int, double>;  // by place

// L_c is N_c and half of both middles beside it.
void achtknotenseite_anfuegen(const Achtknotenseiten& acht, const Achtknotenseite& seite, std::map<int, Anteile>& ecken) {
  const Punkttabelle& t = schalen_punkttabelle(8, 9);
  for (int p = 0; p < t.punkte; ++p) {
    Vektor g1{}, g2{};
    for (int i = 0; i < 8; ++i) {
      const Vektor x = knotenort(slave_lesen(acht.stellen[seite[i]]));
      g1 = g1 + t.dn[p][i][0] * x, g2 = g2 + t.dn[p][i][1] * x;
    }
    const double flaeche = t.gewicht[p] * laenge(kreuzprodukt(g1, g2));
    for (int c = 0; c < 4; ++c) {
      const double linear = t.n[p][c] + 0.5 * (t.n[p][4 + c] + t.n[p][4 + (c + 3) % 4]);
      for (int i = 0; i < 8; ++i) ecken[seite[c]][seite[i]] += flaeche * linear * t.n[p][i];
    }
  }
}

// Only faces all of whose nodes have a place over them: at an edge they may touch something else. `erste` is that of the first
// one of this condition.
void achtknotenseiten_suchen(const Beruehrung& b, int erste, const Knotenelemente& netz, std::vector<Achtknotenseite>& seiten) {
  for (const int flaeche : slaveseiten_bestimmen(b.stellen[0].satz, netz).ganze) {
    const Formpunkte seite = seite_lesen(flaeche);
    if (seite.anzahl() != 8) continue;
    Achtknotenseite stellen;
    const Vektor normale = seitennormale(seite, true);
    const double schraeg = ist_blech(flaeche) ? 0.5 : 0.85;
    std::transform(seite.knoten + 1, seite.knoten + 9, stellen.begin(), [&](int k) { return b.stelle(k, normale); });
    const auto liegt_auf = [&](int s) { return s >= 0 && std::abs(punktprodukt(normale, schub(b.stellen[s]))) > schraeg; };
    if (!std::ranges::all_of(stellen, liegt_auf)) continue;
    for (int& s : stellen) s += erste;
    seiten.push_back(stellen);
  }
}

Kontaktstelle stelle_zusammenlegen(const Achtknotenseiten& acht, int ecke, const Anteile& anteile) {
  Kontaktstelle neu = acht.stellen[ecke];
  std::map<int, double> richtung;
  double summe = 0;
  neu.abstand = 0;
  for (const auto& [i, anteil] : anteile) {
    const Kontaktstelle& s = acht.stellen[i];
    summe += anteil;
    neu.abstand += anteil * s.abstand;
    for (const auto& [d, wert] : s.richtung) richtung[d] += anteil * wert;
  }
  neu.abstand /= summe;
  neu.richtung.clear();
  for (const auto& [d, wert] : richtung) neu.richtung.push_back({d, wert / summe});
  return neu;
}

std::vector<Kontaktstelle> achtknotenseiten_zusammenlegen(Achtknotenseiten& acht) {
  std::map<int, Anteile> ecken;
  acht.eigene.assign(acht.stellen.size(), 1);
  for (const Achtknotenseite& seite : acht.seiten) {
    achtknotenseite_anfuegen(acht, seite, ecken);
    for (const int i : seite) acht.eigene[i] = 0;
  }
  std::vector<Kontaktstelle> ergebnis;
  for (int i = 0; i < static_cast<int>(acht.stellen.size()); ++i)
    if (const auto ecke = ecken.find(i); ecke != ecken.end())
      ergebnis.push_back(stelle_zusammenlegen(acht, i, ecke->second));
    else if (acht.eigene[i])
      ergebnis.push_back(acht.stellen[i]);
  return ergebnis;
}

// By place: how far a node may get through. An even pressure leaves faces a little uneven, the more so the more it strains them,
// and to even them out as well would take more places than there are ways to move.
std::vector<double> unebenheiten_bestimmen(const Achtknotenseiten& acht, const std::vector<double>& weg) {
  constexpr double uneben = 1e-4;  // of a face
  std::map<std::pair<int, int>, double> kraft;
  for (const Kontaktstelle& s : laufzustand.kontakt.stellen) kraft.emplace(std::pair(s.satz, s.paar), s.kraft);
  std::vector<double> unebenheit(acht.stellen.size());
  for (const Achtknotenseite& seite : acht.seiten) {
    const auto drueckt = [&](int i) {
      const auto k = kraft.find({acht.stellen[i].satz, acht.stellen[i].paar});
      return k != kraft.end() && k->second > 0;
    };
    if (!std::ranges::all_of(std::span(seite).first(4), drueckt)) continue;
    double weite = 0;
    for (const int i : {0, 1}) {
      const int a = slave_lesen(acht.stellen[seite[i]]), b = slave_lesen(acht.stellen[seite[i + 2]]);
      const auto jetzt = [&](int k) { return knotenort(k, true) + vektor(&weg[ersterknotenfreiheitsgrad(k)]); };
      const double lang = laenge(knotenort(b) - knotenort(a));
      weite = std::max(weite, uneben * lang + std::abs(laenge(jetzt(b) - jetzt(a)) - lang));
    }
    for (const int i : seite) unebenheit[i] = std::max(unebenheit[i], weite);
  }
  return unebenheit;
}

// ---- What the places tell before the first load

void eckige_flaechen_melden(std::span<const Kontaktstelle> stellen) {
  constexpr double merklich = 0.1, nennenswert = 1e-4;
  const Kontaktstelle& tiefste = *std::ranges::min_element(stellen, {}, &Kontaktstelle::abstand);
  const double rundung = std::ranges::max_element(stellen, {}, &Kontaktstelle::rundung)->rundung;
  const Formpunkte seite = seite_lesen(randbedingungen_lesen(tiefste.satz)[std::abs(tiefste.flaeche)]);
  const double ueberschneidung = -tiefste.abstand, groesse = seitengroesse(seite);
  if (ueberschneidung < nennenswert * groesse || rundung < merklich * ueberschneidung) return;
  berechnung_fehler(
      WARNUNG, std::string(kontakt_eckig) +
                   formatiert("\n sie ueberschneiden sich am Knoten > %i < um > %.2e <, ihre Ecken stehen um > %.2e < ab\n"
                              " (eine gleiche Teilung beider Netze oder quadratische Elemente mit gebogenen Kanten vermeiden es)",
                              knotennummer_lesen(slave_lesen(tiefste)), ueberschneidung, rundung));
}

void halbe_blechdicke_melden(std::span<const Kontaktstelle> stellen, const Knotenelemente& netz) {
  const auto abstand = [](const Kontaktstelle& s) { return std::abs(s.abstand); };
  const Kontaktstelle& naechste = *std::ranges::min_element(stellen, {}, abstand);
  const double spalt = abstand(naechste);
  const int flaeche = randbedingungen_lesen(naechste.satz)[std::abs(naechste.flaeche)];
  if (!ist_halbe_blechdicke(spalt, slave_lesen(naechste), flaeche, netz)) return;
  berechnung_fehler(WARNUNG,
                    std::string(blech_ueber_kontakt) +
                        formatiert("\n am Knoten > %i < ist ein Spalt von > %.2e <, denn Bleche beruehren mit ihren Knoten\n"
                                   " (mit SMALL SLIDING gilt er als geschlossen)",
                                   knotennummer_lesen(slave_lesen(naechste)), spalt));
}

// Of a round side: how near a face and those beside it come to a flat one, which goes on beyond its edges, and how near their
// arcs do. `hin` leads to them.
//
//      .  o-------o  .      What was drawn by its circle touches in the middle of a chord, or anywhere on it.
//       ' .  _  . '
//   -----------------
//
struct Kreisabstand {
  double eckig = 1e300, rund = 1e300;
};

Kreisabstand kreisabstand_bestimmen(int flaeche, std::vector<int> seite, const Formpunkte& ebene, const Vektor& hin) {
  constexpr int schritte = 8, runden = 3;  // over the face, then around the best place
  const Formpunkte mitte = seite_lesen(flaeche);
  const std::vector<int> oberflaechen = oberflaechen_bestimmen(seite, knotennormalen_bestimmen(seite, false, true));
  const int diese = oberflaechen[std::ranges::find(seite, flaeche) - seite.begin()];
  std::size_t i = 0;
  std::erase_if(seite, [&](int) { return oberflaechen[i++] != diese; });
  const Knotennormalen normalen = knotennormalen_bestimmen(seite, false, true);
  const auto ecken = [](const Formpunkte& f) { return std::span(f.knoten + 1, f.ecken); };
  Kreisabstand naechster;
  for (const int andere : seite) {
    const Formpunkte f = seite_lesen(andere);
    if (std::ranges::find_first_of(ecken(f), ecken(mitte)) == ecken(f).end()) continue;
    const double sinn = punktprodukt(seitennormale(f, false), hin) < 0 ? -1 : 1;
    float beste[2] = {0.5f, 0.5f}, weite = 0.5f;
    for (int runde = 0; runde < runden; ++runde, weite *= 2.f / schritte) {
      const float um[] = {beste[0], beste[1]};
      for (int s = 0; s < (schritte + 1) * (schritte + 1); ++s) {
        const auto ort = [=](int achse, int schritt) { return um[achse] + weite * (2.f * schritt / schritte - 1); };
        const float lokal[] = {ort(0, s % (schritte + 1)), ort(1, s / (schritte + 1)), 0};
        if (!ueber_der_seite(f.ecken, lokal, 1e-5f)) continue;
        float gewichte[groesste_seite];
        formgewichte_berechnen(f, lokal, gewichte);
        Vektor weg{0, 0, 0};
        for (int k = 1; k <= f.anzahl(); ++k)
          weg = weg + static_cast<double>(gewichte[k - 1]) * (knotenort(f.knoten[k]) - knotenort(ebene.knoten[1]));
        const double eckig = punktprodukt(weg, hin), rund = eckig + sinn * rundung_bestimmen(f, normalen, gewichte);
        naechster.eckig = std::min(naechster.eckig, eckig);
        if (rund < naechster.rund) naechster.rund = rund, beste[0] = lokal[0], beste[1] = lokal[1];
      }
    }
  }
  return naechster;
}

// A roller that was drawn by its circle stands on its plate with a gap, as wide as the circle stands out over the mesh. True if
// it was told.
bool flachen_bogen_melden(std::span<const Kontaktstelle> stellen, const Knotenelemente& netz) {
  constexpr double genau = 0.1, merklich = 1e-4;
  const Kontaktstelle& naechste = *std::ranges::min_element(stellen, {}, &Kontaktstelle::abstand);
  const int *rb = randbedingungen_lesen(naechste.satz), flaeche = rb[std::abs(naechste.flaeche)], slave = slave_lesen(naechste);
  const Formpunkte seite = seite_lesen(flaeche);
  const double kleinster = merklich * seitengroesse(seite);
  if (naechste.abstand < kleinster) return false;
  const std::vector<int> flaechen(rb + rb[KONTAKT_SEITEN], rb + rb[0] + 1);
  Slaveseiten slaves = slaveseiten_bestimmen(naechste.satz, netz);
  const std::vector<int> ganze = slaves.ganze;
  const int eigene = zugewandte_seite(slave, seitennormale(seite, false), ist_blech(flaeche), false, slaves);
  if (!eigene) return false;
  slaves.ganze = glatt_ausbreiten(ganze, {eigene});
  const Kontaktflaechen kontakt =
      kontaktflaechen_bestimmen(naechste.satz, glatt_ausbreiten(flaechen, {flaeche}), std::move(slaves));
  const Rundung rund = rundung_lesen(slave, flaeche, false, kontakt);
  if (rund.anteil.ganz && rund.eigener.ganz) return false;  // a shaft has as much play as its circle
  const auto abstand = [](int runde, const std::vector<int>& ihre, const Formpunkte& ebene, const Vektor& hin) {
    const Vektor n = seitennormale(ebene, false);
    return kreisabstand_bestimmen(runde, ihre, ebene, (punktprodukt(n, hin) < 0 ? -1. : 1.) * n);
  };
  const Kreisabstand dieser = abstand(eigene, ganze, seite, schub(naechste)),
                     anderer = abstand(flaeche, flaechen, seite_lesen(eigene), -1 * schub(naechste));
  const double boegen = dieser.eckig - dieser.rund + anderer.eckig - anderer.rund;  // two rollers have one each
  for (const Kreisabstand& a : {dieser, anderer}) {
    if (a.eckig < kleinster || std::abs(a.eckig - boegen) > genau * a.eckig) continue;
    berechnung_fehler(
        WARNUNG,
        std::string(kreis_ueber_kontakt) +
            formatiert("\n am Knoten > %i < ist ein Spalt von > %.2e <, so weit stehen runde Flaechen ueber ihr Netz hinaus\n"
                       " (quadratische Elemente mit gebogenen Kanten beruehren mit ihrem Kreis)",
                       knotennummer_lesen(slave), a.eckig));
    return true;
  }
  return false;
}

bool ueberschneidet(const Kontaktstelle& s, double luft) {
  constexpr double rundungsfehler = 3e-7;  // of coordinates
  return luft < -rundungsfehler * laenge(knotenort(slave_lesen(s)));
}

}  // namespace

void blechseiten_vergessen() {
  for (int i = 1; i <= randbedingungen_anzahl(); ++i)
    if (kann_sich_oeffnen(randbedingungstyp_lesen(i)))
      for (Kontaktpaar& p : kontaktpaare(i)) p.kraft = p.flaeche = 0;
}

void kontaktstellen_suchen() {
  const Knotenelemente netz = knotenelemente_bestimmen();
  auto& stellen = laufzustand.kontakt.stellen;
  laufzustand.gefundene_kontakte.resize(static_cast<std::size_t>(randbedingungen_anzahl()) + 1);
  stellen.clear();
  for (int i = 1; i <= randbedingungen_anzahl(); ++i) {
    const int* rb = randbedingungen_lesen(i);
    if (rb[RW_TYP] == R_KONTAKT) gleitende_stellen_suchen(i, netz);
    if (rb[RW_TYP] != R_KONTAKT_KLEINES_GLEITEN) continue;
    const Kontaktflaechen flaechen =
        kontaktflaechen_bestimmen(i, {rb + rb[KONTAKT_SEITEN], rb + rb[0] + 1}, slaveseiten_bestimmen(i, netz));
    for (int paar = 0; paar < std::ssize(kontaktpaare(i)); ++paar)
      stelle_anfuegen(i, paar, rb[KONTAKT_SEITEN] + paar, netz, flaechen);
  }
  for (const Kontaktstelle& s : stellen) fund_merken(s.satz, GEFUNDEN);
}

void anfangslage_melden() {
  const Knotenelemente netz = knotenelemente_bestimmen();
  int als_kreis = 0;  // the last condition of which that was told: the one for the edge of the other side says the same
  for (std::size_t i = 0; i < laufzustand.kontakt.stellen.size();) {
    const Beruehrung b = beruehrung_ab(i);
    const int satz = b.stellen[0].satz;
    eckige_flaechen_melden(b.stellen);
    halbe_blechdicke_melden(b.stellen, netz);
    if (!(als_kreis && kontakt_des_randes(satz) == als_kreis) && flachen_bogen_melden(b.stellen, netz)) als_kreis = satz;
    i += b.stellen.size();
  }
  if (std::ranges::none_of(laufzustand.kontakt.stellen, [](const Kontaktstelle& s) { return ueberschneidet(s, s.abstand); }))
    fehlende_wirkung_melden();
}

void wirkungslose_kontakte_melden() {
  const std::vector<char>& gefunden = laufzustand.gefundene_kontakte;
  if (!ersten_suchen(knoten_anzahl(), strukturknoten)) return;
  for (int i = 1; i < std::ssize(gefunden); ++i) {
    const int* rb = randbedingungen_lesen(i);
    if (rb[RW_TYP] != R_KONTAKT || gefunden[i] == GEFUNDEN || kontakt_des_randes(i)) continue;
    const bool zu_tief = gefunden[i] == ZU_TIEF;
    berechnung_fehler(WARNUNG, std::string(zu_tief ? kontakt_zu_tief : kontakt_ohne_gegenueber) +
                                   formatiert("\n die Knotensets > %s < und > %s <\n (%s)", knotensetname(rb[KONTAKT_SLAVE]),
                                              knotensetname(rb[KONTAKT_MASTER]),
                                              zu_tief ? "getrennt gezeichnet und zusammengeschoben druecken sie aufeinander"
                                                      : "sie brauchen die Flaechen, die sich beruehren sollen"));
  }
}

Achtknotenseiten kontaktstellen_vollenden(const double* weg, const std::function<double()>& widerstand) {
  const Knotenelemente netz = knotenelemente_bestimmen();
  std::vector<double> ganzer_weg(weg, weg + vektorlaenge());
  abhaengige_werte_bestimmen(ganzer_weg.data());
  Achtknotenseiten acht;
  auto& stellen = laufzustand.kontakt.stellen;
  for (std::size_t i = 0; i < stellen.size();) {
    const Beruehrung b = beruehrung_ab(i);
    seiten_waehlen(b, netz, ganzer_weg, widerstand);
    achtknotenseiten_suchen(b, static_cast<int>(i), netz, acht.seiten);
    i += b.stellen.size();
  }
  if (acht.seiten.empty()) return acht;
  acht.stellen = std::move(stellen);
  stellen = achtknotenseiten_zusammenlegen(acht);
  return acht;
}

bool eingesunkene_anfuegen(Achtknotenseiten& acht, const double* weg) {
  if (acht.seiten.empty()) return false;
  std::vector<double> ganzer_weg(weg, weg + vektorlaenge());
  abhaengige_werte_bestimmen(ganzer_weg.data());
  auto& stellen = laufzustand.kontakt.stellen;
  const std::size_t bisher = stellen.size();
  const std::vector<double> unebenheit = unebenheiten_bestimmen(acht, ganzer_weg);
  for (std::size_t i = 0; i < acht.stellen.size(); ++i) {
    const Kontaktstelle& s = acht.stellen[i];
    if (acht.eigene[i] || !ueberschneidet(s, s.abstand + oeffnung_bestimmen(s, ganzer_weg) + unebenheit[i])) continue;
    acht.eigene[i] = 1;
    stellen.push_back(s);
  }
  return stellen.size() > bisher;
}

}  // namespace korvex
