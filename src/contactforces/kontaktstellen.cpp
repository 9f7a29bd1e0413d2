#include "contactforces/kontaktstellen.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <functional>
#include <iterator>
#include <map>
#include <numeric>
#include <optional>
#include <set>
#include <span>
#include <unordered_map>
#include <utility>
#include <vector>

#include "contact/gegenueber.h"
#include "contact/maschenweite.h"
#include "contact/rundflaeche.h"
#include "contact/schmiegung.h"
#include "contactforces/beruehrung.h"
#include "contactforces/blechseiten.h"
#include "contactforces/drehlager.h"
#include "contactforces/gleiten.h"
#include "contactforces/neigung.h"
#include "couplings/abhaengige.h"
#include "mesh/mpcgewichte.h"
#include "mesh/seiten.h"
#include "model/arbeitsfelder.h"
#include "model/knoten.h"
#include "model/mathe.h"
#include "model/randbedingung.h"
#include "model/topologie.h"
#include "model/vektor.h"
#include "platform/faeden.h"

namespace korvex {

namespace {

// By node the places that other records of the contact have given it: where it is pushed to and its gap.
using Reihe = std::unordered_map<int, std::vector<std::pair<Vektor, double>>>;

// What the places of a condition are computed from.
struct Kontaktflaechen : Kontaktseiten {
  Reihe reihe;
  Blechseiten blechseiten;
  bool bewegt;  // places are where the nodes are now, not where they were drawn

  // Of the slaves' mesh and of the other one, where its nodes have places only if it is finer there.
  std::optional<std::array<Maschenweiten, 2>> weiten = {};
};

// At each place the finer mesh gives the nodes, and those of the coarser one have none, as it carries them.
//
//   ┌─────────┐
//   └───o─────o       At its edge these have a record of their own: it may end between two rows.
//  ──o───o────o──
//
// Others there would differ from them by rounding alone, and take the force from them in turn. But the row may leave the coarse
// face: soft parts bulge under a load, and others slide.
Reihe reihe_bestimmen(int satz) {
  Reihe reihe;
  if (!kontaktsatz_davor(satz)) return reihe;
  const int erster = erster_kontaktsatz(satz);
  for (const Kontaktstelle& s : laufzustand.kontakt.stellen)
    if (s.satz >= erster && s.satz < satz) reihe[slave_lesen(s)].emplace_back(schub(s), s.abstand);
  return reihe;
}

// The least gap of a node's places on this way, `kein_abstand` where it has none.
double spalt_der_reihe(const Reihe& reihe, int knoten, const Vektor& richtung) {
  constexpr double gleich = 0.95;
  double kleinster = kein_abstand;
  if (const auto stellen = reihe.find(knoten); stellen != reihe.end())
    for (const auto& [schub, luft] : stellen->second)
      if (punktprodukt(schub, richtung) > gleich) kleinster = std::min(kleinster, luft);
  return kleinster;
}

// Where the edge stands out between two rows, these pass by on both sides of it, and a foot would rock on the one below its sole.
// Rows that overlap carry it, too, and so do those that are as near but for a part of the face.
//
//   ──o─────o─────o─────.─────.──      o  has a place
//   ────────┬─────────o─o─o─o─o──      .  is carried, as all corners below it have one. Between both zones no node is left out
bool wird_getragen(const Formpunkte& seite, const float* gewichte, const Vektor& richtung, double abstand, const Reihe& reihe) {
  constexpr double traegt = 0.05, genau = 0.01;
  if (reihe.empty()) return false;
  const auto spalt = [&](int i) { return spalt_der_reihe(reihe, seite.knoten[i], -1 * richtung); };
  double dort = 0, summe = 0;
  for (int i = 1; i <= seite.anzahl(); ++i)
    if (const double w = gewichte[i - 1]; w > traegt) summe += w, dort += w * spalt(i);
  return dort <= summe * (abstand + genau * seitengroesse(seite, true));
}

Kontaktflaechen kontaktflaechen_bestimmen(int satz, const std::vector<int>& flaechen, Slaveseiten slaves) {
  const bool klein = randbedingungstyp_lesen(satz) == R_KONTAKT_KLEINES_GLEITEN;
  return {kontaktseiten_bestimmen(flaechen, std::move(slaves), !klein), reihe_bestimmen(satz), blechseiten_bestimmen(flaechen),
          folgt_den_knoten(satz)};
}

// A slave in the middle of a straight edge stands behind the surface of its own body: by so much along `richtung`, the way on
// which the contact pushes it.
double eigene_rundung_bestimmen(int slave, const Vektor& richtung, bool verformt, const Rundung& r) {
  if (!r.eigene) return 0;
  const Formpunkte seite = seite_lesen(r.eigene);
  return punktprodukt(seitennormale(seite, verformt), richtung) *
         rundung_am_knoten(seite, r.flaechen->eigene_anfangs, slave, r.eigener);
}

void fund_merken(int satz, Kontaktfund fund) {
  char& bisher = laufzustand.gefundene_kontakte[erster_kontaktsatz(satz)];
  bisher = std::max<char>(bisher, fund);
}

// The surface of its body goes on all around it, without an end or a sharp edge.
bool liegt_innen(int slave, const Slaveseiten& slaves) {
  std::map<int, std::vector<Vektor>> an_kante;  // by their other end the normals of its faces, in a middle by the first end
  for (const int flaeche : slaves.am_knoten.at(slave)) {
    if (!std::ranges::binary_search(slaves.ganze, flaeche)) continue;
    const Formpunkte f = seite_lesen(flaeche);
    const Vektor eben = seitennormale(f, false);
    for (int i = 1; i <= f.ecken; ++i) {
      const int a = f.knoten[i], b = f.knoten[naechste_ecke(f, i)];
      if (a == slave) an_kante[b].push_back(eben);
      if (b == slave) an_kante[a].push_back(eben);
      if (f.mitten && f.knoten[f.ecken + i] == slave) an_kante[std::min(a, b)].push_back(eben);
    }
  }
  return std::ranges::all_of(an_kante, [](const auto& kante) {
    return kante.second.size() == 2 && punktprodukt(kante.second[0], kante.second[1]) > glatt_weiter;
  });
}

// It bends there, however little.
bool biegt_sich(int slave, const Rundung& rund, const Slaveseiten& slaves) {
  constexpr double genau = 1e-3;
  const Vektor eben = seitennormale(seite_lesen(rund.eigene), false);
  return std::ranges::any_of(slaves.am_knoten.at(slave), [&](int f) {
    return std::ranges::binary_search(slaves.ganze, f) &&
           laenge(kreuzprodukt(seitennormale(seite_lesen(f), false), eben)) > genau;
  });
}

// Whatever meets the face at this corner lies in its plane.
bool ist_eben_am_knoten(int ecke, const Vektor& eben, const Knotennormalen& anfangs) {
  constexpr double genau = 1e-3;
  const auto am_knoten = anfangs.find(ecke);
  return am_knoten == anfangs.end() || std::ranges::all_of(am_knoten->second, [&](const Knotennormale& n) {
           return laenge(kreuzprodukt(n.eben, eben)) < genau;
         });
}

bool ist_eben_ringsum(const Formpunkte& seite, const Knotennormalen& anfangs) {
  const Vektor eben = seitennormale(seite, false);
  return std::all_of(seite.knoten + 1, seite.knoten + 1 + seite.ecken,
                     [&](int ecke) { return ist_eben_am_knoten(ecke, eben, anfangs); });
}

// A coarse edge that bends a little is a ridge on a flat plate, and stands there by itself: whether a row below carries it would
// change with the least tilt. Where the other side isn't flat, it is an arc that both share, and has no edges but its ends.
bool hat_eigenen_platz(int satz, int slave, const Formpunkte& seite, const float* gewichte, const Vektor& richtung,
                       double abstand, const Rundung& rund, const Kontaktflaechen& flaechen) {
  if (kontaktsatz_davor(satz) && rund.eigene) {
    if (biegt_sich(slave, rund, flaechen.slaves) && ist_eben_ringsum(seite, rund.flaechen->anfangs)) return true;
    if (kontakt_des_randes(satz) && liegt_innen(slave, flaechen.slaves)) return false;
  }
  return !wird_getragen(seite, gewichte, richtung, abstand, flaechen.reihe);
}

// The same seen from the plate: below the flank of a single ridge it has the gap that was drawn. An arc goes on beyond the next
// fold, also where a half model ends, unless the fold is what comes nearest to the plate, as at a sole with chamfers. The ridge
// of a folded sheet may have no places of its own, and would sink until a flank touches.
bool liegt_unter_grat(int flaeche, const Rundung& rund, const Knotenelemente& netz) {
  constexpr double genau = 1e-3;
  if (!rund.eigene || ist_blech(rund.eigene) || ist_blech(flaeche)) return false;
  const auto ecken_am_falz = [&](int f) {
    const Formpunkte seite = seite_lesen(f);
    const Vektor eben = seitennormale(seite, false);
    std::vector<int> ecken(seite.knoten + 1, seite.knoten + 1 + seite.ecken);
    std::erase_if(ecken, [&](int ecke) { return ist_eben_am_knoten(ecke, eben, rund.flaechen->anfangs); });
    return ecken;
  };
  const auto ist_bogen = [&, eben = seitennormale(seite_lesen(flaeche), false)](int f) {  // not the end of a wedge
    const Formpunkte seite = seite_lesen(f);
    return punktprodukt(seitennormale(seite, false), eben) > glatt_weiter && std::ssize(ecken_am_falz(f)) == seite.ecken;
  };
  const std::vector<int> falz = ecken_am_falz(flaeche);
  const Formpunkte seite = seite_lesen(flaeche), platte = seite_lesen(rund.eigene);
  double tiefe = 0;  // of the fold below the middle of its face
  for (const int ecke : falz) tiefe += punktprodukt(seitennormale(platte, false), knotenort(ecke, false) - seitenmitte(seite));
  return !falz.empty() && ist_eben_ringsum(platte, rund.flaechen->eigene_anfangs) &&
         (tiefe > genau * seitengroesse(seite) || std::ranges::none_of(aussenseiten_an(falz, netz), ist_bogen));
}

// Whether the slave's mesh is the finer one there. Inside of a part there is none.
bool ist_feiner(const Kontaktpaar& p, int flaeche, const Formpunkte& seite, const float* lokal,
                const std::array<Maschenweiten, 2>& weiten) {
  if (!p.blick) return false;
  float gewichte[groesste_seite];
  formgewichte_berechnen(seite, lokal, gewichte);
  const int eigene = ist_blech(p.blick) ? 10 * (p.blick / 10) + 1 : p.blick;  // whichever of its edges
  return weiten[0].am_knoten(eigene, p.knoten).feiner_als(weiten[1].an_stelle(flaeche, std::span(gewichte, seite.anzahl())));
}

// From the foot of the slave, which is point 0 of the face. Differences: a sum of places would lose the last digits, which are
// the gap. Weights are rounded, and what moves as a whole must not open or close it.
Vektor zum_slave(const Formpunkte& seite, const float* gewichte, bool verformt) {
  return 1 / std::accumulate(gewichte, gewichte + seite.anzahl(), 0.) * hebel_bestimmen(seite, gewichte, verformt);
}

// The way of the slave over the face since the model.
Vektor gleitweg_bestimmen(const Formpunkte& seite, const float* gewichte, const Vektor& normale) {
  const Vektor weg = zum_slave(seite, gewichte, true) - zum_slave(seite, gewichte, false);
  return weg - punktprodukt(normale, weg) * normale;
}

// How far a way of each node opens the gap.
std::vector<Kontaktanteil> richtung_bestimmen(const Formpunkte& seite, const float* gewichte, const Vektor& schub) {
  const double n[] = {schub.x, schub.y, schub.z}, ganz = std::accumulate(gewichte, gewichte + seite.anzahl(), 0.);
  std::vector<Kontaktanteil> richtung;
  for (int i = 0; i <= seite.anzahl(); ++i) {
    const double anteil = i == 0 ? 1 : -static_cast<double>(gewichte[i - 1]) / ganz;
    for (int a = 0; a < 3; ++a) richtung.push_back({ersterknotenfreiheitsgrad(seite.knoten[i]) + a, anteil * n[a]});
  }
  return richtung;
}

struct Stellensuche {
  std::optional<Kontaktstelle> stelle = {};  // none: the slave is beside the face, or
  bool zu_tief = false;                      // came from behind a solid
  int bekannte_seite = 0;                    // the face word of its pair
};

// What the slave of a pair has to keep to over the face that it sees.
Stellensuche stelle_suchen(int satz, const Anblick& a, const Knotenelemente& netz, const Kontaktflaechen& flaechen) {
  const int* rb = randbedingungen_lesen(satz);
  const Kontaktpaar& p = kontaktpaare(satz)[a.blick];
  const int slave = p.knoten, ort = rb[KONTAKT_SEITEN] + a.flaeche, flaeche = rb[ort];
  const bool verformt = flaechen.bewegt;
  if (!flaeche || !strukturknoten(slave)) return {};
  Formpunkte seite = seite_lesen(flaeche, verformt);
  punkt_setzen(seite, 0, slave, verformt);
  float lokal[3], gewichte[groesste_seite];
  if (formkoordinaten_bestimmen(seite, lokal) >= kein_abstand || !ueber_der_seite(seite.ecken, lokal)) return {};
  if (flaechen.weiten && !ist_feiner(p, flaeche, seite, lokal, *flaechen.weiten)) return {};

  Rundung rund = rundung_lesen(slave, flaeche, verformt, flaechen, netz);
  const Seitennormalen& n = *rund.flaechen;
  const Vektor runde = rundpunkt_bestimmen(seite, verformt, verformt ? n.normalen : n.anfangs, lokal, gewichte, rund.anteil);
  if (liegt_unter_grat(flaeche, rund, netz)) rund.anteil.bogen = rund.anteil.beide;  // for the gap: the push is found already
  const Vektor normale = a.auf_kante.value_or(runde), hebel = zum_slave(seite, gewichte, verformt);
  const double rundung = rundung_bestimmen(seite, n.anfangs, gewichte, rund.anteil);

  const Vektor fuss = knotenort(slave, verformt) - hebel, eben = seitennormale(seite, verformt);
  const double groesse = seitengroesse(seite, verformt), hoehe = punktprodukt(normale, hebel) - rundung;
  const double richtig =
      seite_bestimmen({slave, flaeche, fuss, eben, hoehe, groesse, verformt}, rb, p.flaeche, netz, flaechen.blechseiten);
  const double s = richtig < 0 ? -1 : 1;
  const double eigene = eigene_rundung_bestimmen(slave, s * normale, verformt, rund);
  const int auf_seite = s < 0 ? -ort : ort, bekannte = richtig != 0 ? auf_seite : 0;
  Kontaktstelle stelle{.satz = satz, .paar = a.blick, .flaeche = auf_seite, .abstand = s * hoehe + eigene};
  if (!hat_eigenen_platz(satz, slave, seite, gewichte, s * normale, stelle.abstand, rund, flaechen)) return {};
  if (rb[RW_TYP] == R_KONTAKT_KLEINES_GLEITEN && !rb[KONTAKT_OPTION]) stelle.abstand = 0;
  if (stelle.abstand < -groesse && !ist_blech(flaeche)) return {.zu_tief = true};

  const auto dreieckig = [](int f) { return seite_lesen(f).ecken == 3; };
  if (dreieckig(flaeche) || std::ranges::any_of(flaechen.slaves.am_knoten.at(slave), dreieckig))
    stelle.rundung = std::abs(rundung) + std::abs(eigene);
  const Vektor schub = ohne_neigung(normale, flaeche, rund.eigene);
  stelle.richtung = richtung_bestimmen(seite, gewichte, s * schub);
  const double kleinere = rund.eigene ? std::min(groesse, seitengroesse(seite_lesen(rund.eigene))) : groesse;
  stelle.geglitten = 1 / kleinere * gleitweg_bestimmen(seite, gewichte, normale);
  return {.stelle = std::move(stelle), .bekannte_seite = bekannte};
}

void stellen_anfuegen(int satz, const std::vector<Anblick>& gesehene, const Knotenelemente& netz,
                      const Kontaktflaechen& flaechen) {
  constexpr int stueck = 32;
  std::vector<Stellensuche> gefundene(gesehene.size());
  parallel_schleife(0, std::ssize(gesehene) - 1, stueck, [&](long long von, long long bis) {
    for (long long i = von; i <= bis; ++i) gefundene[i] = stelle_suchen(satz, gesehene[i], netz, flaechen);
  });
  for (std::size_t i = 0; i < gefundene.size(); ++i) {
    Stellensuche& g = gefundene[i];
    kontaktpaare(satz)[gesehene[i].blick].flaeche = g.bekannte_seite;
    if (g.zu_tief) fund_merken(satz, ZU_TIEF);
    if (g.stelle) laufzustand.kontakt.stellen.push_back(*std::move(g.stelle));
  }
}

std::vector<int> seiten_der_slaves(const Slaveseiten& slaves) {
  std::set<int> seiten;
  for (const auto& [slave, hier] : slaves.am_knoten) seiten.insert(hier.begin(), hier.end());
  return {seiten.begin(), seiten.end()};
}

// What the surfaces of all pairs see, each no more than one face. `blick` is the pair.
std::vector<Anblick> blicke_richten(int satz, const Gegenueber& andere, const Slaveseiten& slaves) {
  constexpr int stueck = 32;
  const std::span<const Kontaktpaar> paare = kontaktpaare(satz);
  const bool nebensatz = kontakt_des_randes(satz) || gibt_feinere_stellen(satz);
  std::vector<int> erste;  // of each slave
  for (int i = 0; i < std::ssize(paare); ++i)
    if (i == 0 || paare[i].knoten != paare[i - 1].knoten) erste.push_back(i);
  erste.push_back(static_cast<int>(paare.size()));
  std::vector<std::vector<Anblick>> anblicke(erste.size() - 1);
  parallel_schleife(0, std::ssize(anblicke) - 1, stueck, [&](long long von, long long bis) {
    std::vector<Blick> blicke;
    for (long long i = von; i <= bis; ++i) {
      const int slave = paare[erste[i]].knoten;
      blicke.clear();
      for (int p = erste[i]; p < erste[i + 1]; ++p) blicke.push_back({slave, paare[p].blick});
      anblicke[i] = anblicke_bestimmen(andere, blicke, slaves.am_knoten.at(slave), !nebensatz);
      for (Anblick& a : anblicke[i]) a.blick += erste[i];
    }
  });
  std::vector<Anblick> gesehene;
  for (const std::vector<Anblick>& hier : anblicke) gesehene.insert(gesehene.end(), hier.begin(), hier.end());
  return gesehene;
}

// The nodes of one of two sheets hold them apart: those of the other one would choose their sides for themselves, and touch with
// their edges alone. How round both sides are is told by the faces that see each other, and what goes on smoothly from
// them: an edge beyond these bends nothing.
void gleitende_stellen_suchen(int satz, const Knotenelemente& netz) {
  const int* rb = randbedingungen_lesen(satz);
  const std::vector<int> flaechen(rb + rb[KONTAKT_SEITEN], rb + rb[0] + 1);
  const Gegenueber andere = gegenueber_bilden(flaechen, folgt_den_knoten(satz));
  Slaveseiten slaves = slaveseiten_bestimmen(satz, netz);
  const std::vector<Anblick> gesehene = blicke_richten(satz, andere, slaves);
  std::vector<int> beruehrte, eigene;
  for (const Anblick& a : gesehene) {
    const int slave = kontaktpaare(satz)[a.blick].knoten;
    beruehrte.push_back(flaechen[a.flaeche]);
    std::ranges::copy_if(slaves.am_knoten.at(slave), std::back_inserter(eigene),
                         [&](int f) { return sieht(f, andere, a.flaeche); });
  }
  slaves.ganze = glatt_ausbreiten(slaves.ganze, std::move(eigene));
  Kontaktflaechen kontakt = kontaktflaechen_bestimmen(satz, glatt_ausbreiten(flaechen, std::move(beruehrte)), std::move(slaves));
  if (gibt_feinere_stellen(satz))
    kontakt.weiten = {maschenweiten_bestimmen(seiten_der_slaves(kontakt.slaves)), maschenweiten_bestimmen(flaechen)};
  stellen_anfuegen(satz, gesehene, netz, kontakt);
}

// What the nodes have moved since opens or closes the gap along its normal.
void wege_hinzufuegen() {
  const std::vector<double> wege = knotenwege_bestimmen();
  for (Kontaktstelle& s : laufzustand.kontakt.stellen)
    if (!folgt_den_knoten(s.satz)) s.abstand += oeffnung_bestimmen(s, wege);
}

void stellen_suchen(const Knotenelemente& netz) {
  laufzustand.kontakt.stellen.clear();
  for (int i = 1; i <= randbedingungen_anzahl(); ++i) {
    const int* rb = randbedingungen_lesen(i);
    if (rb[RW_TYP] == R_KONTAKT) ungedreht_suchen(i, [&] { gleitende_stellen_suchen(i, netz); });
    if (rb[RW_TYP] != R_KONTAKT_KLEINES_GLEITEN) continue;
    const Kontaktflaechen flaechen =
        kontaktflaechen_bestimmen(i, {rb + rb[KONTAKT_SEITEN], rb + rb[0] + 1}, slaveseiten_bestimmen(i, netz));
    std::vector<Anblick> gesehene;  // each pair has a face of its own
    for (int paar = 0; paar < std::ssize(kontaktpaare(i)); ++paar) gesehene.push_back({paar, paar, 0, 0, {}});
    stellen_anfuegen(i, gesehene, netz, flaechen);
  }
  drehlager_finden();
  wege_hinzufuegen();
}

}  // namespace

void kontaktstellen_suchen() {
  const Knotenelemente netz = knotenelemente_bestimmen();
  laufzustand.gefundene_kontakte.resize(static_cast<std::size_t>(randbedingungen_anzahl()) + 1);
  stellen_suchen(netz);
  if (den_knoten_folgen_lassen(gleitende_suchen())) stellen_suchen(netz);
  for (const Kontaktstelle& s : laufzustand.kontakt.stellen) fund_merken(s.satz, GEFUNDEN);
}

std::set<int> wirkungslose_kontakte() {
  const std::vector<char>& gefunden = laufzustand.gefundene_kontakte;
  std::set<int> kontakte;
  for (int i = 1; i < std::ssize(gefunden); ++i)
    if (randbedingungstyp_lesen(i) == R_KONTAKT && gefunden[i] != GEFUNDEN && erster_kontaktsatz(i) == i) kontakte.insert(i);
  return kontakte;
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
    if (!kontakt_des_randes(b.stellen[0].satz))  // its nodes stand out one by one
      achtknotenseiten_suchen(b, static_cast<int>(i), slaveseiten_bestimmen(b.stellen[0].satz, netz).ganze, acht.seiten);
    i += b.stellen.size();
  }
  if (acht.seiten.empty()) return acht;
  acht.stellen = std::move(stellen);
  stellen = achtknotenseiten_zusammenlegen(acht);
  return acht;
}

}  // namespace korvex
